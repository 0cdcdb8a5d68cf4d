#include "diagram/foundation/SkinPicture.h"

#include <map>

#include "helpers/text/Paths.h"

std::shared_ptr<CxImage> GetSkinPicture(const CString& name) {
    static std::map<CString, std::shared_ptr<CxImage>>& known = *new std::map<CString, std::shared_ptr<CxImage>>;
    std::shared_ptr<CxImage>& picture = known[name];
    if (!picture) {
        picture = std::make_shared<CxImage>();
        picture->Load(GetFolderByKind(1) + "\\" + name);
    }
    return picture;
}
