/*
 * Gives the platform a function that turns a picture's type and number into the bytes of an
 * embedded file.
 */
#include "lang/Pictures.h"

#include <string>

#include "lang/EmbeddedFiles.h"
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Picture.h"
#include "platform/system/Module.h"

// Files are named "bitmap3035.png" and "cursor3045.cur".
void OfferPictures() {
    gdi::SetPictureSource(ThisModule(), [](UINT type, LPCSTR name) -> std::string {
        const auto id = reinterpret_cast<uintptr_t>(name);
        // A number passed as a name fits in 16 bits: 3035 >> 16 is 0. Larger values are pointers
        // to real names and get nothing, as do icons.
        if (id >> 16 || type == IMAGE_ICON)
            return {};
        const std::string number = std::to_string(id);
        const std::string file = type == IMAGE_CURSOR ? "cursor" + number + ".cur" : "bitmap" + number + ".png";
        return std::string(EmbeddedFile(file));
    });
}
