/*
 * Loads the pictures of the mark types and adds one menu entry per type. The picture list is
 * shared: only a weak reference stays here, so it is loaded again once its last holder has gone.
 */
#include "reports/table/Marks.h"

#include "lang/Lexicana.h"
#include "platform/mfc/GdiObjects.h"
#include "reports/PopupMenu.h"
#include "reports/Services.h"

std::shared_ptr<CImageList> LoadMarkPictures() {
    static std::weak_ptr<CImageList> loaded;
    if (auto pictures = loaded.lock())
        return pictures;
    CBitmap strip;
    if (!strip.Attach(LanguagePicture(3156)))
        return nullptr;
    auto pictures = std::make_shared<CImageList>();
    pictures->Create(16, 16, ILC_COLOR32 | ILC_MASK, c_markTypes + 1, 3);
    pictures->Add(&strip, RGB(255, 0, 255));
    loaded = pictures;
    return pictures;
}

void AddMarkTypes(CPopupMenu& menu, bool withKeys) {
    const auto pictures = LoadMarkPictures();
    for (int type = 1; type <= c_markTypes; ++type) {
        CString text;
        text.Format("%s-%d", LanguageText(COMMAND_MARK_TYPE), type);
        // Type 10 would be shown as CTRL+0.
        if (withKeys)
            text.AppendFormat("\tCTRL+%d", type % 10);
        menu.Add(COMMAND_MARK_TYPE + type, text);
        // Pictures count from zero: type 3 takes picture 2.
        menu.SetPicture(COMMAND_MARK_TYPE + type, pictures.get(), type - 1);
    }
}
