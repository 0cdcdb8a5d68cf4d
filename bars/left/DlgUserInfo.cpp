/*
 * Paints the user's picture and name over a stretched background and keeps both current. Opening
 * the window loads the pictures and asks for the user straight away; after that the refresher
 * repeats the question. What comes back changes m_name and m_head and has the panel painted anew.
 */
#include "bars/left/DlgUserInfo.h"

#include "app/Verbs.h"
#include "bars/toolbar/Requests.h"
#include "diagram/foundation/DrawGraph.h"
#include "platform/mfc/Dc.h"

namespace {

constexpr DialogTemplate c_panel{"", 0, 0, 316, 185, WS_CHILD | WS_CLIPSIBLINGS};
const DialogResource c_res1008(ThisModule(), 1008, c_panel);

}  // namespace

BEGIN_MESSAGE_MAP(CDlgUserInfo, CDialog)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

BOOL CDlgUserInfo::OnInitDialog() {
    CDialog::OnInitDialog();
    m_background.Load(ToolBarPicture("tool_bar_background.png"));
    LoadHead();
    AskForUser();
    m_refresher.Start(120000, 120000);
    return FALSE;
}

void CDlgUserInfo::LoadHead() {
    // The default picture stands in when HeadPicture() cannot be loaded; AskForUser tries that one
    // again after a request.
    if (!m_head.Load(HeadPicture()))
        m_head.Load(ToolBarPicture("default_head.png"));
}

void CDlgUserInfo::AskForUser() {
    m_refresher.Run([this] {
        // The outer function only sends the request; the window's members are touched in the
        // function it returns.
        return [this, name = SendUserInfoReq()] {
            // An empty name leaves the last known one standing.
            if (!name.IsEmpty())
                m_name = name;
            LoadHead();
            Invalidate(FALSE);
        };
    });
}

void CDlgUserInfo::OnPaint() {
    CPaintDC screen(this);
    CMemDC dc(&screen);
    const CRect edges(2, 2, 2, 2);
    CRect client, head(25, 5, 133, 113);
    GetClientRect(&client);
    CDrawGraph::DrawExtrudeBitmap(&dc, &m_background, client, edges);
    CDrawGraph::DrawExtrudeBitmap(&dc, &m_head, head, edges);
    CRect name(14, 116, 144, 140);
    dc.SelectObject(GetFont());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(RGB(255, 255, 255));
    dc.DrawText(m_name, &name, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void CDlgUserInfo::OnLButtonDown(UINT, CPoint) {
    OpenInBrowser("usercenter", Delivery::AtOnce);
}
