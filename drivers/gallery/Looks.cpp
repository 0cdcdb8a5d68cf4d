/*
 * Makes a small skin of its own, a picture and an XML document, in a temporary folder, loads it
 * through Facette and removes the folder again. LoadLooks returns true when both files were
 * written and the skin was loaded.
 */
#include "drivers/gallery/Looks.h"

#include <filesystem>

#include "platform/gdi/Picture.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "skin/Facette.h"

namespace {

// The two animations share one strip and differ in delay, 100 against 1000, so a quick and a slow
// one run side by side. The picture name must match the file that LoadLooks writes.
constexpr const char* c_document = R"x(<theme>
  <image><item id="gallery.strip" value="strip.png"/></image>
  <constrol>
    <item class="static" id="gallery.moving"><attribute toolTip="每次悬停都出现的提示"/>
      <animate picFile="gallery.strip" frameCount="4" delayTime="100" width="40" height="30"/>
      <animate picFile="gallery.strip" frameCount="4" delayTime="1000" left="60" width="40" height="30"/>
      <image picFile="gallery.strip" drawStyle="bitStretchBlt" partOffset="(4,4)" left="120" width="120" height="30"/>
    </item>
    <item class="progress" id="gallery.narrow">
      <attribute channelHorizNormal="slider.channelNormal" channelHorizActive="slider.channelActive" partOffset="8"/>
    </item>
    <item class="listbox" id="gallery.clear">
      <attribute drawItem="true" alpha="255" itemHeight="22" itemTextCheckedColor="#accent" borderColor="#line"/>
    </item>
  </constrol>
</theme>)x";

// Four frames of a bar that fills.
std::string Strip() {
    constexpr int c_size = 16, c_frames = 4;
    const gdi::PixelsPtr pixels = gdi::MakePixels(c_frames * c_size, c_size);
    for (int y = 0; y < c_size; ++y) {
        // Each frame is 16 wide, in quarters of 4; frame n fills quarters 0 to n. At x = 20,
        // quarter 1 of frame 1 is blue; at x = 24, quarter 2 is still grey.
        for (int x = 0; x < c_frames * c_size; ++x)
            pixels->Row(y)[x] = x % c_size / 4 <= x / c_size ? 0xFF2B62B5 : 0xFFBFC4CE;
    }
    std::string file;
    CxImage::FromPixels(pixels, true).Encode(file, CXIMAGE_FORMAT_PNG);
    return file;
}

}  // namespace

bool LoadLooks() {
    const std::filesystem::path native = std::filesystem::temp_directory_path() / "velmora-gallery-looks";
    const std::string folder = paths::FromNative(native.string());
    // Stops at the first failure, so the skin is loaded only from a complete folder.
    const bool isLoaded = files::Write(folder + "/strip.png", Strip()) &&
                          files::Write(folder + "/looks.xml", c_document) &&
                          Facette_LoadSkinResourceFromFolder(folder.c_str());
    std::error_code ignored;
    // Runs after success and failure alike; the error code keeps a failed removal from throwing or
    // changing the result.
    std::filesystem::remove_all(native, ignored);
    return isLoaded;
}
