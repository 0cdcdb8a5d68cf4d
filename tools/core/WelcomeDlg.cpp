/*
 * Decides whether the welcome page is due, shows it above a foot with a checkbox and a button, and
 * stores the user's choice on closing. ShowWhenDue reads the settings and the page and keeps the
 * page's CRC-32 in m_checksum, Fill lays out the window, and OnCancel saves that checksum with the
 * checkbox and the server's date. The next ShowWhenDue compares these with the page and the day it
 * finds.
 */
#include "tools/core/WelcomeDlg.h"

#include <zlib.h>

#include "config/QuoteSys.h"
#include "helpers/text/Paths.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/system/Files.h"
#include "tools/core/Services.h"

namespace {

constexpr int c_footHeight = 36, c_margin = 10;

constexpr DialogItem c_items[] = {
    item::Check("今天不再显示", CWelcomeDlg::c_notTodayId, 0, 0, 80),
    item::Button("关闭", IDCANCEL, 0, 0),
};
constexpr DialogTemplate c_template{"欢迎", 0, 0, 320, 220, item::c_dialog | WS_CLIPCHILDREN, c_items};
const DialogResource c_resource(ThisModule(), CWelcomeDlg::IDD, c_template);

CString PageFile() {
    return GetFolderByKind(FOLDER_SETTING) + "welcome.html";
}

}  // namespace

void CWelcomeDlg::ShowWhenDue(CWnd* owner) {
    auto* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    int never = 0, notToday = 0, checksum = 0, date = 0;
    std::string page;
    if (!settings || settings->GetWelcomeRequired() != 1 ||
        settings->GetWelcome(&never, &notToday, &checksum, &date) != 0 || never || !files::Read(PageFile().Str(), page))
        return;
    // The settings keep a signed int, so a CRC with its top bit set is stored and compared as a
    // negative number.
    m_checksum = static_cast<int>(crc32_z(0, reinterpret_cast<const Bytef*>(page.data()), page.size()));
    if (!notToday || date != TimeHelper::getServerDate() || checksum != m_checksum)
        ShowModeless(owner);
}

void CWelcomeDlg::Fill() {
    CRect window, client, check, button;
    int size[2] = {};
    GetWindowRect(&window);
    if (auto* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys))
        settings->GetWelcomeSize(size);
    if (size[0] > 0 && size[0] != c_settingAbsent && size[1] > c_footHeight && size[1] != c_settingAbsent)
        MoveWindow(window.left, window.top, size[0], size[1]);

    GetClientRect(&client);
    GetDlgItem(c_notTodayId)->GetWindowRect(&check);
    GetDlgItem(IDCANCEL)->GetWindowRect(&button);
    // The foot's centre line: in a client area 400 high it is 382, and a button 24 high runs from
    // 370 to 394.
    const int middle = client.bottom - c_footHeight / 2;
    GetDlgItem(c_notTodayId)->MoveWindow(c_margin, middle - check.Height() / 2, check.Width(), check.Height());
    GetDlgItem(IDCANCEL)->MoveWindow(client.right - c_margin - button.Width(), middle - button.Height() / 2,
                                     button.Width(), button.Height());
    if (!m_page.Create(CHtmlChildDlg::IDD, this))
        return;
    m_page.MoveWindow(0, 0, client.Width(), client.Height() - c_footHeight);
    m_page.ShowWindow(SW_SHOWNA);
    m_page.Navigate(PageFile());
}

void CWelcomeDlg::OnCancel() {
    if (auto* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys)) {
        // The checkbox must be read before DestroyWindow takes it away.
        settings->SetWelcome(IsDlgButtonChecked(c_notTodayId), m_checksum, TimeHelper::getServerDate());
        settings->Save();
    }
    DestroyWindow();
}
