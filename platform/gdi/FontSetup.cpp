#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "platform/gdi/Surface.h"

namespace gdi {
namespace {

// Widths must not depend on the desktop's font settings. The bitmaps inside the fonts give crisp small letters.
constexpr char c_settings[] = R"(<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "urn:fontconfig:fonts.dtd">
<fontconfig>
  <dir>/usr/share/fonts</dir>
  <dir>/usr/local/share/fonts</dir>
  <cachedir prefix="xdg">fontconfig</cachedir>
  <match target="font">
    <edit name="embeddedbitmap" mode="assign"><bool>true</bool></edit>
    <edit name="antialias" mode="assign"><bool>true</bool></edit>
    <edit name="hinting" mode="assign"><bool>true</bool></edit>
    <edit name="autohint" mode="assign"><bool>false</bool></edit>
    <edit name="hintstyle" mode="assign"><const>hintfull</const></edit>
    <edit name="rgba" mode="assign"><const>none</const></edit>
    <edit name="lcdfilter" mode="assign"><const>lcdnone</const></edit>
  </match>
</fontconfig>
)";

std::string g_file;

}  // namespace

void PrepareFonts() {
    if (!g_file.empty())
        return;
    const char* const folder = std::getenv("TMPDIR");
    std::string path = std::string(folder && *folder ? folder : "/tmp") + "/velmora-fonts-XXXXXX";
    const int file = mkstemp(path.data());
    if (file < 0)
        return;
    const bool written = write(file, c_settings, sizeof(c_settings) - 1) == sizeof(c_settings) - 1;
    close(file);
    g_file = path;
    if (written)
        setenv("FONTCONFIG_FILE", path.c_str(), 1);
    // Read once when Qt starts; child processes read their own.
    std::atexit([] { unlink(g_file.c_str()); });
}

}  // namespace gdi
