/*
 * Builds one tool bar from two child strips that share its length. OnInitDialog sets the direction
 * of each strip, creates both and fills them from the settings, then fills them again once the
 * pictures have been downloaded. OnSize divides the length by m_beginSize, which FillStrips has
 * read from the same record as the buttons.
 */
#include "bars/toolbar/DlgToolBarEx.h"

#include "bars/toolbar/Requests.h"
#include "config/FindSettings.h"
#include "config/MenuBar.h"
#include "diagram/holder/Pages.h"
#include "helpers/window/Background.h"
#include "outside/sharedon/VersionDefine.h"

// Only pointers are removed, and from a copy of the list, so the record still holds all its
// buttons when it is released.
static std::vector<CToolBarButton*> Offered(std::vector<CToolBarButton*> buttons) {
    std::erase_if(buttons, [](const CToolBarButton* button) {
        // A button without an action is judged by its id.
        return !HasPage(PageOfAction((button->action.IsEmpty() ? button->id : button->action).Str(), button->option));
    });
    return buttons;
}

BEGIN_MESSAGE_MAP(CDlgToolBarEx, CDialog)
ON_WM_SIZE()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

BOOL CDlgToolBarEx::OnInitDialog() {
    CDialog::OnInitDialog();
    if (m_isVertical) {
        // Layouts are set before Create, because a strip reads its layout as soon as it is sized.
        // The bottom margin of 18 fits a page button 16 high with the 2 pixels that
        // PlaceOfPageButton leaves below it.
        m_begin.m_layout = {StripLayout::FromTop, IVersionDefine::instance()->GetEdition() == 3 ? 10 : 0, 18};
        m_end.m_layout = {StripLayout::FromBottom};
    } else {
        m_begin.m_layout = {StripLayout::FromLeft, 10};
        m_end.m_layout = {StripLayout::FromRight, 15};
    }
    m_begin.Create(this);
    m_end.Create(this);
    // Filled before the download starts, so the bar does not wait for the network.
    FillStrips();
    if (IQxMenuBar* settings = FindSettings(&IQXInterfaceMng::GetMenuBar);
        settings && !settings->GetToolBarImageUrls().empty()) {
        // The addresses are copied into the job, which then does not need the settings. The second
        // FillStrips makes new buttons, now that the files are there.
        InBackground(m_mailbox.GetAddress(), [this, addresses = settings->GetToolBarImageUrls()] {
            DownloadToolBarPictures(addresses);
            return [this] { FillStrips(); };
        });
    }
    return FALSE;
}

void CDlgToolBarEx::FillStrips() {
    IQxMenuBar* settings = FindSettings(&IQXInterfaceMng::GetMenuBar);
    if (!settings)
        return;
    ToolBarRecord record;
    settings->GetToolBar(m_isVertical ? "VerticalToolBar" : "HorizontalToolBar", &record);
    m_beginSize = record.beginSize;
    m_begin.SetButtons(Offered(record.beginButtons));
    m_end.SetButtons(Offered(record.endButtons));
    // SetButtons has copied the records by now, so nothing in the strips refers to them after the
    // release.
    settings->ReleaseToolBar(&record);
}

void CDlgToolBarEx::MarkButton(const CString& name) {
    m_begin.MarkButton(name);
    m_end.MarkButton(name);
}

void CDlgToolBarEx::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    // A size message can come while the dialog is being created, before the strips have windows.
    if (!m_begin.GetSafeHwnd() || !m_end.GetSafeHwnd())
        return;
    const int length = m_isVertical ? cy : cx;
    // With a length of 800, a size of 0.25 gives 200 pixels and a size of 300 gives 300. A size of
    // exactly 1 is a share, the whole length. A pixel size beyond the length is cut to it, which
    // leaves the end strip empty.
    const int split = static_cast<int>(m_beginSize <= 1 ? length * m_beginSize : min<double>(m_beginSize, length));
    m_begin.MoveWindow(m_isVertical ? CRect(0, 0, cx, split) : CRect(0, 0, split, cy));
    m_end.MoveWindow(m_isVertical ? CRect(0, split, cx, cy) : CRect(split, 0, cx, cy));
    // Shows the strips, which are created hidden, without activating them.
    m_begin.ShowWindow(SW_SHOWNA);
    m_end.ShowWindow(SW_SHOWNA);
}
