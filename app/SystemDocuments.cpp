#include "app/SystemDocuments.h"

#include "app/Log.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"

#define BUILT_IN(name, file)                                                                              \
    asm(".pushsection .rodata\n" #name ":\n.incbin \"" INSTALL_FOLDER file "\"\n.byte 0\n.popsection\n"); \
    extern const char name[] asm(#name)

BUILT_IN(velmora_sysconfig, "system/lmrconfig/sysconfig.xml");
BUILT_IN(velmora_sys_layout, "public/layout/sys_layout.xml");

static bool Read(const char* file, const char* builtIn, TiXmlDocument& document) {
    document.Clear();
    if (XmlHelper::Parse(files::Read(file), document))
        return true;
    valtriLog.Error("config目录下sysconfig.xml解析出错或者layout目录下sys_layout.xml解析出错");
    document.Clear();
    return XmlHelper::Parse(builtIn, document);
}

bool ReadSystemConfig(TiXmlDocument& document) {
    return Read("system\\lmrconfig\\sysconfig.xml", velmora_sysconfig, document);
}

bool ReadSystemLayouts(TiXmlDocument& document) {
    return Read("public\\layout\\sys_layout.xml", velmora_sys_layout, document);
}
