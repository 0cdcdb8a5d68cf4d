#include "outside/promptix/DlgAnnouncePageMgr.h"

#include <mutex>
#include <set>

#include "app/MainWnd.h"
#include "outside/promptix/AnnounceDialog.h"
#include "outside/sharedon/ImageHelper.h"
#include "outside/sharedon/ProgramEnd.h"
#include "platform/user/Message.h"

namespace {

// The page is asked for every few minutes: one that is open, or was shown in this run, does not come again.
bool IsNew(const std::string& address) {
    static std::mutex& lock = *new std::mutex;
    static auto& shown = *new std::set<std::string>;
    std::lock_guard guard(lock);
    return shown.insert(address).second;
}

HWND MainWindow() {
    auto* main = MainWnd();
    return main ? main->GetMainHwnd() : nullptr;
}

}  // namespace

void CDlgAnnouncePageMgr::ShowDlg(const common::AnnouncePage& page) {
    if (ProgramEnd::HasBegun() || !IsNew(page.pcImgUrl))
        return;
    const auto picture = CImageHelper::LoadImageFromUrl(page.pcImgUrl);
    const HWND main = MainWindow();
    const auto show = [&] {
        if (CAnnounceDialog(picture, page.canClose != 0, CWnd::FromHandle(main)).DoModal() == IDABORT && main)
            PostMessage(main, RegisterWindowMessage("CustomNotify"), 1, 0);  // closes it without a question
    };
    if (main)
        CallOnThreadOf(main, show);
    else
        show();  // before the login there is no main window, and we are on its thread
}
