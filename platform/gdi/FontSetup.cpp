#include "platform/gdi/Surface.h"
#include "platform/system/Files.h"
#include "platform/system/Module.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"

void gdi::PrepareFonts() {
    const std::string settings = paths::Folder(GetModuleFileName(ThisModule())) + "fonts.conf";
    if (files::Exists(settings))  // without any there would be no letters at all
        process::SetOwnVariable("FONTCONFIG_FILE", paths::Native(settings));
}
