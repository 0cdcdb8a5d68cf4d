/*
 * Builds, lays out and paints a strip of menu captions, buttons and a logo, and turns mouse input
 * on it into commands. OnInitDialog takes menus and buttons from the settings and drops those not
 * granted. Arrange then gives out rectangles: buttons first, captions in what they leave, the logo
 * between, as each step reads the result of the one before. Painting and hit tests rely on these
 * rectangles alone, an empty one meaning that the item is hidden. The mouse handlers keep the
 * current caption and the hot and pressed buttons as indexes, with -1 for none.
 */
#include "bars/menu/MenuBar.h"

#include <algorithm>

#include "app/MainWnd.h"
#include "bars/menu/MenuFrame.h"
#include "bars/menu/Services.h"
#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "diagram/holder/Pages.h"
#include "helpers/window/Background.h"
#include "marketdata/IQuoteLine.h"
#include "outside/identra/ActivityMgr.h"
#include "outside/identra/LoginAccount.h"
#include "outside/journa/QXLoggerWrapper.h"
#include "outside/sharedon/ImageHelper.h"

namespace {

CQXLoggerWrapper g_log("Navrail");

constexpr UINT c_dialogId = 1007;
constexpr DialogTemplate c_bar{"", 0, 0, 330, 19, WS_CHILD | WS_VISIBLE};
const DialogResource c_resource(ThisModule(), c_dialogId, c_bar);

constexpr COLORREF c_warningColor = RGB(0xF0, 0xA8, 0x30);
constexpr int c_warningGap = 12;
// They hold the first places in m_buttons, so an index below this means a window button.
constexpr int c_windowButtons = 3;  // close, maximise or restore, minimise

std::shared_ptr<CxImage> Picture(const CString& name) {
    return GetSkinPicture("MenuBar\\" + name);
}

// Menus and buttons of a campaign are there while it runs; other grants are for other editions.
int ActivityOf(const CString& name) {
    // 0 stands for no campaign and makes IsGranted refuse an entry that asks for one.
    return name == "炒股大赛" ? 1 : 0;
}

// An empty grant lets the entry through. "ACTIVITY" does so only for a name that ActivityOf knows,
// while the answer is awaited or the campaign is open. Other grants are refused.
bool IsGranted(const CString& grant, const CString& name) {
    if (grant.IsEmpty())
        return true;
    IActivityMgr& activities = *IActivityMgr::instance();
    const int activity = ActivityOf(name);
    // The start does not wait for the service: an entry whose campaign has ended goes before its menu opens.
    return grant == "ACTIVITY" && activity && (activities.IsAwaited() || activities.IsActivityOpen(activity));
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgMenuBar, CDialog)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_MENUSELECT()
ON_WM_INITMENUPOPUP()
ON_WM_DESTROY()
END_MESSAGE_MAP()

CDlgMenuBar::CDlgMenuBar() : CDialog(c_dialogId) {}

CDlgMenuBar::~CDlgMenuBar() {
    // Done here, while this is still a CDlgMenuBar, so that OnDestroy runs and takes the key hook
    // away. In the base destructor the message would no longer reach it.
    DestroyWindow();
}

BOOL CDlgMenuBar::CreateBar(CWnd* parent) {
    return Create(c_dialogId, parent);
}

BOOL CDlgMenuBar::OnInitDialog() {
    CDialog::OnInitDialog();
    m_settings = services::Settings();
    // Without settings the bar stays empty; UpdateWindowButton tests this pointer because size
    // messages still arrive.
    m_menuSettings = m_settings ? m_settings->GetMenuBar() : nullptr;
    if (m_menuSettings) {
        LoadMenus();
        BuildButtons();
        LoadLogo();
    }
    InstallKeyHook();
    return TRUE;
}

void CDlgMenuBar::OnDestroy() {
    RemoveKeyHook();
    // LoadLogo's background work captures this bar and was addressed to the mailbox as it stood
    // before this renewal.
    m_mailbox.Renew();
    CDialog::OnDestroy();
}

void CDlgMenuBar::LoadMenus() {
    CPtrArray menus;
    m_menuSettings->GetMainMenu(&menus);
    m_captions.clear();
    for (int i = 0; i < menus.GetSize(); ++i)
        m_captions.push_back({static_cast<CMenuTopButton*>(menus[i]), CRect()});
    // Filtering comes first, so the lists are rebuilt for menus that are already pruned.
    FilterMenuItems();
    RebuildDynamicMenus("");
}

void CDlgMenuBar::FilterMenuItems() {
    for (Caption& caption : m_captions) {
        // The ids are gathered first and removed after the loop, as removing inside it would
        // change the container being walked.
        CWordArray dropped;
        for (const auto& [id, item] : caption.menu->items) {
            if (!item || !IsGranted(item->grant, item->name) ||
                !HasPage(PageOfAction((item->module + "." + item->command).Str(), item->extra)))
                dropped.Add(id);
        }
        if (dropped.GetSize() > 0)
            m_menuSettings->RemoveMenuItems(&caption.menu, &dropped);
    }
    // RemoveMenuItems gets the address of the menu pointer and may leave it null. Such captions go
    // here, so that layout and painting can use the menu without a test.
    std::erase_if(m_captions, [](const Caption& caption) { return !caption.menu; });
}

// The start has not waited for this.
void CDlgMenuBar::RemoveEndedCampaigns(CMenuTopButton* menu) {
    CWordArray ended;
    for (const auto& [id, item] : menu->items) {
        // Only the grant is tested again. Once the service has answered, IsAwaited no longer keeps
        // an entry and IsActivityOpen decides.
        if (item && !IsGranted(item->grant, item->name))
            ended.Add(id);
    }
    if (ended.GetSize() > 0)
        m_menuSettings->RemoveMenuItems(&menu, &ended);
}

CDlgMenuBar::Button CDlgMenuBar::MakeButton(MenuButtonRecord* record) const {
    return {record, Picture(record->img), Picture(record->imgOver), Picture(record->imgDown), CRect()};
}

// IsFrameMaximized tells of "full screen" only.
bool CDlgMenuBar::IsMainWindowZoomed() {
    // With no main window yet the answer is no, which gives the bar its maximise button.
    IMainWnd* mainWnd = MainWnd();
    return mainWnd && ::IsZoomed(mainWnd->GetMainHwnd());
}

void CDlgMenuBar::BuildButtons() {
    // The order matters: ArrangeButtons places from the right edge inwards, so close stands
    // outermost, and UpdateWindowButton exchanges the button at index 1.
    std::vector<MenuButtonRecord*> records = {
        m_menuSettings->GetCloseButton(),
        IsMainWindowZoomed() ? m_menuSettings->GetRestoreButton() : m_menuSettings->GetMaxButton(),
        m_menuSettings->GetMinButton()};
    CPtrArray configured;
    m_menuSettings->GetMenuButtons(&configured);
    for (int i = 0; i < configured.GetSize(); ++i)
        records.push_back(static_cast<MenuButtonRecord*>(configured[i]));
    m_buttons.clear();
    for (MenuButtonRecord* record : records) {
        if (!record)
            continue;
        // A refused button is taken out of the settings too, not just left off the bar.
        if (IsGranted(record->grant, record->caption))
            m_buttons.push_back(MakeButton(record));
        else
            m_menuSettings->RemoveMenuButton(&record);
    }
}

// The pointer leads into m_buttons and holds only until that vector is rebuilt.
CDlgMenuBar::Button* CDlgMenuBar::FindButton(int id) {
    for (Button& button : m_buttons) {
        if (button.record->id == id)
            return &button;
    }
    return nullptr;
}

// That of the settings, until the service's own has come.
void CDlgMenuBar::LoadLogo() {
    CPtrArray logos;
    m_menuSettings->GetLogos(&logos);
    // Only the first logo counts; with none the pointer is null and ArrangeLogo reserves no place.
    m_logo = logos.GetSize() > 0 ? Picture(static_cast<CToolBarLogo*>(logos[0])->img) : nullptr;
    const CString address = ILoginAccount::instance()->GetLogoUrl();
    if (!IsWebAddress(address))
        return;
    // The outer function only downloads; the member, the layout and the window are touched in the
    // function it returns. A failed download returns null and the logo of the settings stays.
    InBackground(m_mailbox.GetAddress(), [this, address]() -> CMailbox::Work {
        const auto logo = CImageHelper::LoadImageFromUrl(address.Str());
        if (!logo)
            return nullptr;
        return [this, logo] {
            m_logo = logo;
            Arrange();
            Invalidate(FALSE);
        };
    });
}

void CDlgMenuBar::OnSize(UINT kind, int width, int height) {
    CDialog::OnSize(kind, width, height);
    // Maximising and restoring arrive here as a new size. The button is exchanged before Arrange,
    // since its picture may have another width.
    UpdateWindowButton();
    Arrange();
    // The buttons have moved under the pointer, so the old index may be wrong until the next mouse
    // move.
    m_hotButton = -1;
    Invalidate(FALSE);
}

void CDlgMenuBar::Arrange() {
    CRect client;
    GetClientRect(&client);
    ArrangeButtons(client);
    ArrangeCaptions(client);
    ArrangeLogo(client);
}

void CDlgMenuBar::ArrangeButtons(const CRect& client) {
    m_separatorRect = CRect();
    // All rectangles are emptied first because the loop may return early; buttons it has not
    // reached then stay hidden.
    for (Button& button : m_buttons)
        button.rect = CRect();
    int right = client.right - 8;
    // Centres an item vertically and moves the right edge past it, so each call continues where
    // the last one ended.
    const auto place = [&](int width, int height) {
        const int top = client.top + (client.Height() - height) / 2;
        const CRect rect(right - width, top, right, top + height);
        right -= width;
        return rect;
    };
    CClientDC dc(this);
    if (CFont* font = SettingsFont(2))
        dc.SelectObject(font);
    for (size_t i = 0; i < m_buttons.size(); ++i) {
        Button& button = m_buttons[i];
        int width = button.normal->GetWidth();
        const int height = button.normal->GetHeight();
        if (i >= c_windowButtons) {
            // An invisible button takes neither room nor gap, which is why SetButtonPairState has
            // to call Arrange.
            if (!button.record->visible)
                continue;
            // The text gets 24 pixels of margin in all but the button is at least 76 wide: a text
            // of 40 gives 76, one of 60 gives 84.
            if (!button.record->caption.IsEmpty())
                width = std::max<int>(76, dc.GetTextExtent(button.record->caption).cx + 24);
        }
        // The first button that does not fit ends the row, even if a narrower one behind it would
        // fit.
        if (right - width < client.left || height > client.Height())
            return;
        button.rect = place(width, height);
        if (i >= c_windowButtons)
            right -= 6;
        // The separator follows the third button. If that one begins at 702 and the separator is 2
        // wide, it spans 692 to 694 and the next button ends at 678.
        if (i + 1 == c_windowButtons) {
            const auto separator = Picture("menu_bar_separator.png");
            right -= 8;
            m_separatorRect = place(separator->GetWidth(), separator->GetHeight());
            right -= 14;
        }
    }
}

// The limit for captions, logo and warning. With nothing placed it is the right edge of the strip.
int CDlgMenuBar::ButtonsLeft(const CRect& client) const {
    int left = m_separatorRect.IsRectEmpty() ? client.right : m_separatorRect.left;
    for (const Button& button : m_buttons) {
        if (!button.rect.IsRectEmpty())
            left = std::min<int>(left, button.rect.left);
    }
    return left;
}

void CDlgMenuBar::ArrangeCaptions(const CRect& client) {
    // Also keeps the division by the number of captions below from meeting zero.
    if (m_captions.empty())
        return;
    const int limit = ButtonsLeft(client);
    const int picture = Picture("menu_bar_item_normal.png")->GetHeight();
    const int height = picture > 0 ? picture : client.Height() - 6;
    CClientDC dc(this);
    if (CFont* font = SettingsFont(1))
        dc.SelectObject(font);
    std::vector<int> widths;
    int sum = 0;
    for (const Caption& caption : m_captions) {
        CRect text;
        dc.DrawText(caption.menu->caption, &text, DT_SINGLELINE | DT_CALCRECT);
        sum += widths.emplace_back(text.Width());
    }
    const int count = static_cast<int>(m_captions.size());
    // Spare room is shared out on both sides of each caption, within 5 to 11 pixels. Eight
    // captions of 400 in all get 11 at a limit of 700 (18 before clamping) and 6 at 500. At 440
    // they get 5, need 480, and the last ones are hidden.
    const int pad = std::clamp((limit - sum) / 2 / count, 5, 11);
    const int top = (client.Height() - height) / 2;
    int left = client.left;
    for (size_t i = 0; i < m_captions.size(); ++i) {
        const int right = left + widths[i] + 2 * pad;
        // The position advances past a hidden caption as well, so everything after it is hidden
        // too and no gap opens in the row.
        m_captions[i].rect = right <= limit ? CRect(left, top, right, top + height) : CRect();
        left = right;
    }
}

void CDlgMenuBar::ArrangeLogo(const CRect& client) {
    m_logoRect = CRect();
    if (!m_logo || !m_logo->IsValid())
        return;
    const int width = m_logo->GetWidth(), height = m_logo->GetHeight();
    const int left = m_captions.empty() ? client.left : m_captions.back().rect.right;
    const int right = ButtonsLeft(client);
    // A hidden last caption has an empty rectangle whose right is 0, which would look like plenty
    // of room; hence the separate test.
    const bool captionsShown = m_captions.empty() || !m_captions.back().rect.IsRectEmpty();
    if (width >= client.Width() || height > client.Height()) {
        g_log.Error("logo图片超过菜单栏大小");
        return;
    }
    if (right - left < width || !captionsShown) {
        g_log.Error("logo图片超过菜单和工具栏按钮的位置");
        return;
    }
    // Centred in the strip, then pushed clear of its neighbours. In a strip of 1000 a logo of 120
    // wants 440; with captions ending at 500 and buttons beginning at 700 it goes to 500.
    const int at = std::min(std::max((client.Width() - width) / 2, left), right - width);
    m_logoRect = CRect(CPoint(at, (client.Height() - height) / 2), CSize(width, height));
}

// The second button follows what the main window is at the moment.
void CDlgMenuBar::UpdateWindowButton() {
    if (!m_menuSettings || m_buttons.size() < 2)
        return;
    MenuButtonRecord* wanted =
        IsMainWindowZoomed() ? m_menuSettings->GetRestoreButton() : m_menuSettings->GetMaxButton();
    if (!wanted || m_buttons[1].record == wanted)
        return;
    // The new button inherits the rectangle, so a caller that does no layout afterwards still
    // finds it in place.
    const CRect rect = m_buttons[1].rect;
    m_buttons[1] = MakeButton(wanted);
    m_buttons[1].rect = rect;
    Redraw(rect);
}

void CDlgMenuBar::SetButtonPairState(int on) {
    // One of the pair shows at a time: the first for a nonzero value, the second for zero. Unless
    // both are on the bar nothing changes.
    Button *first = FindButton(90), *second = FindButton(92);
    if (!first || !second)
        return;
    first->record->visible = on != 0;
    second->record->visible = on == 0;
    Arrange();
    Invalidate(FALSE);
}

// Hidden captions cannot be hit, since an empty rectangle contains no point; the same holds for
// ButtonAt.
int CDlgMenuBar::CaptionAt(CPoint point) const {
    for (size_t i = 0; i < m_captions.size(); ++i) {
        if (m_captions[i].rect.PtInRect(point))
            return static_cast<int>(i);
    }
    return -1;
}

int CDlgMenuBar::ButtonAt(CPoint point) const {
    for (size_t i = 0; i < m_buttons.size(); ++i) {
        if (m_buttons[i].rect.PtInRect(point))
            return static_cast<int>(i);
    }
    return -1;
}

void CDlgMenuBar::Redraw(const CRect& rect) {
    // No erasing is asked for, because OnPaint covers the whole strip itself.
    if (m_hWnd && !rect.IsRectEmpty())
        InvalidateRect(&rect, FALSE);
}

void CDlgMenuBar::SetCurrentMenu(int index) {
    // While a menu is open, -1 is ignored, so its caption stays lit when the pointer leaves it.
    if (index == m_currentMenu || (index == -1 && m_tracking))
        return;
    // Both the caption losing the mark and the one gaining it need painting.
    for (int which : {m_currentMenu, index}) {
        if (which >= 0)
            Redraw(m_captions[which].rect);
    }
    m_currentMenu = index;
}

void CDlgMenuBar::OnPaint() {
    CPaintDC screen(this);
    CMemDC dc(&screen);
    CRect client;
    GetClientRect(&client);
    const auto background = Picture("menu_bar_background.png");
    if (background->IsValid())
        CDrawGraph::DrawExtrudeBitmap(&dc, background.get(), client, CRect(2, 0, 2, 0));
    else
        dc.FillSolidRect(&client, RGB(38, 41, 48));
    dc.SetBkMode(TRANSPARENT);
    DrawCaptions(dc);
    DrawButtons(dc);
    if (!m_logoRect.IsRectEmpty())
        m_logo->Draw(dc, m_logoRect.left, m_logoRect.top);
    const auto separator = Picture("menu_bar_separator.png");
    if (!m_separatorRect.IsRectEmpty() && separator->IsValid())
        separator->Draw(dc, m_separatorRect.left, m_separatorRect.top);
    // Asked anew at each paint and drawn last, so that the text lies on top.
    if (const CString trouble = IQuoteLine::instance()->getTrouble(); !trouble.IsEmpty())
        DrawLineWarning(dc, client, trouble);
}

// Beside the logo; in a narrow window before the buttons, over whatever stands there.
void CDlgMenuBar::DrawLineWarning(CDC& dc, const CRect& client, const CString& trouble) {
    CFont* font = SettingsFont(1);
    CFont* old = font ? dc.SelectObject(font) : nullptr;
    const int width = dc.GetTextExtent(trouble).cx + 2 * c_warningGap;
    const int wanted = m_logoRect.IsRectEmpty() ? client.right : m_logoRect.right;
    // With the logo ending at 560 and buttons from 700, a text of 100 is 124 wide and starts at
    // 560. One of 150 is 174 wide and moves back to 526, over the logo, so its ground is filled
    // first.
    const int left = std::min(wanted, ButtonsLeft(client) - width);
    CRect rect(left, client.top, left + width, client.bottom);
    if (left < wanted)
        dc.FillSolidRect(&rect, RGB(38, 41, 48));
    dc.SetTextColor(c_warningColor);
    dc.DrawText(trouble, &rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    if (old)
        dc.SelectObject(old);
}

void CDlgMenuBar::DrawCaptions(CDC& dc) {
    CFont* font = SettingsFont(1);
    CFont* old = font ? dc.SelectObject(font) : nullptr;
    for (size_t i = 0; i < m_captions.size(); ++i) {
        CRect rect = m_captions[i].rect;
        if (rect.IsRectEmpty())
            continue;
        const bool current = static_cast<int>(i) == m_currentMenu;
        // The pressed look lasts as long as menus are being tracked, not just while the mouse
        // button is down.
        const auto picture = Picture(current && m_tracking ? "menu_bar_item_down.png"
                                     : current             ? "menu_bar_item_over.png"
                                                           : "menu_bar_item_normal.png");
        CDrawGraph::DrawExtrudeBitmap(&dc, picture.get(), rect, CRect(4, 0, 4, 0));
        dc.SetTextColor(current ? SettingsColor(1007, 0xFFFFFF) : SettingsColor(1006, 0xDDDDDD));
        dc.DrawText(m_captions[i].menu->caption, &rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    }
    // The former font goes back, so that the next drawing step finds the DC as it was.
    if (old)
        dc.SelectObject(old);
}

void CDlgMenuBar::DrawButtons(CDC& dc) {
    CFont* font = SettingsFont(2);
    CFont* old = font ? dc.SelectObject(font) : nullptr;
    for (size_t i = 0; i < m_buttons.size(); ++i) {
        const Button& button = m_buttons[i];
        CRect rect = button.rect;
        // ArrangeButtons does not ask whether a window button is visible, so an invisible one
        // keeps its place and is merely left unpainted here.
        if (rect.IsRectEmpty() || !button.record->visible)
            continue;
        const bool pressed = static_cast<int>(i) == m_pressedButton, hot = static_cast<int>(i) == m_hotButton;
        const auto& picture = pressed ? button.down : hot ? button.over : button.normal;
        // Window buttons and those without text are drawn at the picture's own size; the others
        // stretch it to the width of their text.
        if (i < c_windowButtons || button.record->caption.IsEmpty()) {
            picture->Draw(dc, rect.left, rect.top);
            continue;
        }
        CDrawGraph::DrawExtrudeBitmap(&dc, picture.get(), rect, CRect(3, 0, 3, 0));
        dc.SetTextColor(pressed || hot ? SettingsColor(1009, 0xFFFFFF) : SettingsColor(1008, 0xDDDDDD));
        // DT_NOPREFIX shows an ampersand as it is; in the menu captions it underlines the next
        // letter instead.
        dc.DrawText(button.record->caption, &rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }
    if (old)
        dc.SelectObject(old);
}

void CDlgMenuBar::OnMouseMove(UINT flags, CPoint point) {
    CDialog::OnMouseMove(flags, point);
    m_lastPoint = point;
    CDlgMenuFrame::PostAutoToolBar(SW_SHOW);
    SetCurrentMenu(CaptionAt(point));
    // With a current caption no button is hot, so buttons do not light up while a menu is open.
    const int hot = m_currentMenu < 0 ? ButtonAt(point) : -1;
    if (hot != m_hotButton) {
        for (int which : {m_hotButton, hot}) {
            if (which >= 0)
                Redraw(m_buttons[which].rect);
        }
        m_hotButton = hot;
        // Leaving a pressed button cancels the press; coming back with the mouse button still down
        // does not revive it.
        if (m_pressedButton != hot)
            m_pressedButton = -1;
    }
    // Windows ends the tracking once it has reported a leave, so it is requested again on each
    // move.
    TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, m_hWnd, 0};
    TrackMouseEvent(&track);
}

void CDlgMenuBar::OnMouseLeave() {
    CDlgMenuFrame::PostAutoToolBar(SW_HIDE);
    // An open menu keeps its caption marked although the pointer is now over the pop-up.
    if (m_tracking)
        return;
    m_currentMenu = m_hotButton = m_pressedButton = -1;
    Invalidate(FALSE);
}

void CDlgMenuBar::OnLButtonDown(UINT flags, CPoint point) {
    CDialog::OnLButtonDown(flags, point);
    const int caption = CaptionAt(point), button = ButtonAt(point);
    if (caption >= 0) {
        SetCurrentMenu(caption);
        // The user may have moved on to another menu meanwhile, so the item belongs to
        // m_dispatchMenu and not to the caption clicked. Members are read only after a non-null
        // result, as the bar may be gone otherwise.
        if (CMenuItem* item = TrackMenus())
            Dispatch(*m_captions[m_dispatchMenu].menu, *item);
    } else if (button >= 0) {
        // A button is only marked here; it acts in OnLButtonUp.
        m_hotButton = m_pressedButton = button;
        Redraw(m_buttons[button].rect);
    } else if (IMainWnd* mainWnd = MainWnd()) {
        // The main window is told that its title bar was pressed, which starts the system's own
        // move. That message takes screen coordinates, and the capture must be free for the move
        // loop.
        ClientToScreen(&point);
        ReleaseCapture();
        ::SendMessage(mainWnd->GetMainHwnd(), WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(point.x, point.y));
    }
}

void CDlgMenuBar::OnLButtonUp(UINT flags, CPoint point) {
    CDialog::OnLButtonUp(flags, point);
    const int pressed = m_pressedButton;
    // Cleared before the command runs, and HandleBtnDown comes last, so nothing here depends on
    // the state it leaves behind.
    m_pressedButton = -1;
    if (pressed < 0)
        return;
    Redraw(m_buttons[pressed].rect);
    if (ButtonAt(point) == pressed)
        HandleBtnDown(m_buttons[pressed].record->id, pressed);
}

void CDlgMenuBar::OnLButtonDblClk(UINT flags, CPoint point) {
    CDialog::OnLButtonDblClk(flags, point);
    const int button = ButtonAt(point);
    // Windows sends this message in place of the second press, so it is passed on for quick
    // repeated clicks to count. On the free strip it maximises, with -1 as there is no button
    // index; on a caption it does nothing.
    if (button >= 0)
        OnLButtonDown(flags, point);
    else if (CaptionAt(point) < 0)
        HandleBtnDown(Button_Maximize, -1);
}
