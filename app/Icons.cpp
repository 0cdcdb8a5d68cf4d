#include <string>

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Picture.h"
#include "platform/system/Module.h"

// The program's icon, built into it. Every edition shows the same one; number 131 has none.

asm(".pushsection .rodata\nvelmora_icon_begin:\n.incbin \"" APP_RESOURCES
    "icon.png\"\nvelmora_icon_end:\n.popsection\n");
extern const char velmora_icon_begin[] asm("velmora_icon_begin");
extern const char velmora_icon_end[] asm("velmora_icon_end");

static const bool g_registered = [] {
    gdi::SetPictureSource(ThisModule(), [](UINT type, LPCSTR name) {
        const auto id = reinterpret_cast<uintptr_t>(name);
        const bool isIcon = type == IMAGE_ICON && id >= 128 && id <= 133 && id != 131;
        return isIcon ? std::string(velmora_icon_begin, velmora_icon_end) : std::string();
    });
    return true;
}();
