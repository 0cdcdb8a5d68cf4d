/*
 * Lets the user set colours, font, speed and click way of the news in a modal sheet with one page.
 * The page works directly on the caller's NewsLook: colours and font change there as soon as their
 * own dialogs end with OK, speed and click way when the page saves its data. The sheet moves aside
 * when the news float above all windows, so that they don't cover it.
 */
#include "bars/status/NewsLookSheet.h"

#include "helpers/window/Monitor.h"
#include "platform/mfc/ColorDialog.h"
#include "platform/mfc/FontDialog.h"
#include "skin/Facette.h"

namespace {

// ID_TEXT and ID_BACKGROUND must stay neighbours, as OnColor is mapped to their range.
enum { ID_TEXT = 1000, ID_BACKGROUND, ID_FONT = 1008, ID_SPEED = 1010, ID_ONE_CLICK = 1013, ID_APPLY = 12321 };

// The order counts: DDX_Radio starts at the WS_GROUP button and numbers on from there, 0 for one
// click, 1 for a double click. Without SS_NOTIFY the font sample would send no STN_CLICKED.
constexpr DialogItem c_items[] = {
    {"Button", "配色方案", -1, 7, 5, 216, 34, BS_GROUPBOX},
    {"Static", "滚动字体颜色", 1004, 15, 21, 54, 9},
    {"Button", "", ID_TEXT, 70, 18, 36, 14, WS_TABSTOP},
    {"Static", "滚动背景颜色", 1005, 120, 21, 54, 9},
    {"Button", "", ID_BACKGROUND, 175, 18, 36, 14, WS_TABSTOP},
    {"Static", "窗口背景颜色", 1006, 15, 35, 54, 9, 0, 0, true},
    {"Button", "", 1002, 70, 32, 36, 14, 0, 0, true},
    {"Static", "设置显示字体", 1007, 15, 52, 54, 9},
    {"Static", "", ID_FONT, 70, 45, 141, 22, SS_NOTIFY | SS_CENTER | SS_CENTERIMAGE | WS_BORDER},
    {"Static", "文字滚动速度", 1009, 15, 78, 54, 9},
    {"Static", "慢", 1011, 70, 78, 10, 9},
    {TRACKBAR_CLASS, "", ID_SPEED, 81, 74, 119, 16, TBS_NOTICKS | WS_TABSTOP},
    {"Static", "快", 1012, 202, 78, 10, 9},
    {"Button", "查看详细内容方式", -1, 7, 97, 216, 32, BS_GROUPBOX},
    {"Button", "单击查看详细内容", ID_ONE_CLICK, 15, 111, 90, 11, BS_AUTORADIOBUTTON | WS_GROUP | WS_TABSTOP},
    {"Button", "双击查看详细内容", 1014, 120, 111, 90, 11, BS_AUTORADIOBUTTON},
};
constexpr DialogTemplate c_page{"外观设置", 0, 0, 230, 136, WS_CHILD, c_items};
const DialogResource c_res107(ThisModule(), 107, c_page);

}  // namespace

BEGIN_MESSAGE_MAP(CProp, CPropertyPage)
ON_CONTROL_RANGE(BN_CLICKED, ID_TEXT, ID_BACKGROUND, OnColor)
ON_CONTROL(STN_CLICKED, ID_FONT, OnFont)
END_MESSAGE_MAP()

void CProp::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, ID_SPEED, m_speed);
    DDX_Control(exchange, ID_TEXT, m_textButton);
    DDX_Control(exchange, ID_BACKGROUND, m_backgroundButton);
    DDX_Radio(exchange, ID_ONE_CLICK, m_look.clickWay);
    // Only read here; OnInitDialog sets the slider, after its range.
    if (exchange->m_bSaveAndValidate)
        m_look.speed = m_speed.GetPos();
}

BOOL CProp::OnInitDialog() {
    CPropertyPage::OnInitDialog();
    m_speed.SetRange(0, 100);
    m_speed.SetPos(m_look.speed);
    m_textButton.SetFaceColor(m_look.text);
    m_backgroundButton.SetFaceColor(m_look.background);
    Facette_Init(m_hWnd, TRUE);
    // These show a colour or font of their own, so they leave the skin again, which must be on the
    // page by then.
    for (const HWND ownLook : {m_textButton.m_hWnd, m_backgroundButton.m_hWnd, ::GetDlgItem(m_hWnd, ID_FONT)})
        Facette_UnsubclassWindow(ownLook);
    ShowFont();
    return TRUE;
}

void CProp::OnColor(UINT id) {
    COLORREF& color = id == ID_TEXT ? m_look.text : m_look.background;
    CColorDialog dialog(color, 0, this);
    if (dialog.DoModal() != IDOK)
        return;
    color = dialog.GetColor();
    (id == ID_TEXT ? m_textButton : m_backgroundButton).SetFaceColor(color);
}

void CProp::OnFont() {
    if (CFontDialog(&m_look.font, CF_SCREENFONTS, nullptr, this).DoModal() == IDOK)
        ShowFont();
}

void CProp::ShowFont() {
    // CreateFontIndirect needs an empty object. The control keeps just the handle, so the font has
    // to be a member.
    m_sample.DeleteObject();
    m_sample.CreateFontIndirect(&m_look.font);
    CClientDC dc(this);
    dc.SelectObject(&m_sample);
    CString text;
    text.Format("%s, %d", m_look.font.lfFaceName, dc.GetTextExtent("A").cy);
    GetDlgItem(ID_FONT)->SetFont(&m_sample);
    SetDlgItemText(ID_FONT, text);
}

BOOL CPropSheet::OnInitDialog() {
    const BOOL result = CPropertySheet::OnInitDialog();
    ::ShowWindow(::GetDlgItem(m_hWnd, ID_APPLY), SW_HIDE);
    Facette_Init(m_hWnd, TRUE);
    const CWnd* owner = GetOwner();
    if (CRect news; owner && owner->GetExStyle() & WS_EX_TOPMOST) {
        owner->GetWindowRect(&news);
        StandBeside(news);
    }
    return result;
}

// Floating news lie over all other windows, also over their own dialog.
void CPropSheet::StandBeside(const CRect& news) {
    const CRect work(MonitorOf(m_hWnd).rcWork);
    CRect own;
    GetWindowRect(&own);
    // Tried in this order: where it stands, below the news, above, right, left; if nothing fits,
    // it stays. With news from 900 to 930, a sheet 300 high and a work area ending at 1040, below
    // would end at 1230, so it goes above, from 600 to 900.
    for (const CPoint corner : {own.TopLeft(), CPoint(own.left, news.bottom), CPoint(own.left, news.top - own.Height()),
                                CPoint(news.right, own.top), CPoint(news.left - own.Width(), own.top)}) {
        const CRect place(corner, own.Size());
        CRect common, inside;
        inside.IntersectRect(&place, &work);
        if (inside != place || common.IntersectRect(&place, &news))
            continue;
        MoveWindow(&place);
        return;
    }
}
