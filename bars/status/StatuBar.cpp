/*
 * Runs the bar as a dialog that paints its own figures, icons and clock and hosts the news either
 * as a child window or in a floating frame. Setup has three stages: OnInitDialog creates the child
 * windows, OnBizInit fetches the settings and starts quotes, timers and the status listener, and
 * the posted WM_PLACE then puts the news in place and may hide the panel. Later events change
 * members and invalidate rectangles of m_layout, from which OnPaint draws and the mouse handlers
 * find their targets. Server checks run in the background and hand their result back through
 * m_mailbox.
 */
#include "bars/status/StatuBar.h"

#include "app/Verbs.h"
#include "bars/status/DialogCommStatus.h"
#include "config/FindSettings.h"
#include "config/QuoteSys.h"
#include "config/ScrollNews.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SettingsColor.h"
#include "diagram/foundation/SkinPicture.h"
#include "helpers/text/Paths.h"
#include "helpers/window/Background.h"
#include "lang/Lexicana.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/IConnectServer.h"
#include "marketdata/IQuoteLine.h"
#include "marketdata/ISystemBlockManager.h"
#include "outside/journa/QXLoggerWrapper.h"
#include "outside/sharedon/TimeHelper.h"
#include "tools/Utilane.h"

namespace {

constexpr DialogTemplate c_bar{"", 0, 0, 330, 16, WS_CHILD | WS_CLIPCHILDREN};
const DialogResource c_res103(ThisModule(), CStatuBar::IDD, c_bar);

constinit CQXLoggerWrapper g_log("Footline");

// WM_SERVER_STATUS carries the status type in its WPARAM; WM_PLACE carries nothing.
enum : UINT { WM_SERVER_STATUS = WM_USER + 100, WM_PLACE };
// TIMER_ROLL and TIMER_FADE take turns, TIMER_WELCOME ends itself at its first tick, and
// TIMER_CLOCK and TIMER_CHECK keep running.
enum : UINT_PTR { TIMER_CLOCK = 1, TIMER_ROLL, TIMER_FADE, TIMER_WELCOME, TIMER_CHECK };
constexpr int c_clockFont = 12;

IUtilane* Tools() {
    return FindService<IUtilane>("Utilane.MainInterface");
}

}  // namespace

// Holds the window handle and no pointer to the bar, so a status that comes late cannot touch a
// bar object that is gone.
class CStatuBar::StatusListener final : public common::StatusCallBacker {
public:
    explicit StatusListener(HWND bar) : m_bar(bar) {}
    // Posting returns at once: the caller does not wait for the bar, and OnServerStatus runs in
    // the window's own thread.
    void onStatus(common::StatusType status, const common::Result&, int) override {
        ::PostMessage(m_bar, WM_SERVER_STATUS, status, 0);
    }

private:
    const HWND m_bar;
};

BEGIN_MESSAGE_MAP(CStatuBar, CQXBizDialog)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_MESSAGE(WM_PLACE, OnPlace)
ON_MESSAGE(WM_SERVER_STATUS, OnServerStatus)
ON_WM_DESTROY()
END_MESSAGE_MAP()

// --- Life ------------------------------------------------------------------------------------------------------------

CStatuBar::CStatuBar() : CQXBizDialog(IDD), m_news(m_indices, [this] { PlaceNewsBar(); }), m_newsFrame(m_news) {
    // The first call fixes the start time, so it is made here and not left to whoever asks for the
    // time later.
    GetStartTime();
}

CTime CStatuBar::GetStartTime() {
    static const CTime start = CTime::GetCurrentTime();
    return start;
}

BOOL CStatuBar::OnInitDialog() {
    CQXBizDialog::OnInitDialog();
    m_indices.m_colors = StatusColors::Load();
    m_news.Create(this);
    m_tip.Create(this, 1, 0, -10);
    // The clock ticks before OnBizInit has fetched m_settings, which is why OnTimer tests the
    // pointer.
    SetTimer(TIMER_CLOCK, 1000);
    // FALSE keeps the dialog manager from giving the keyboard focus to a control of the bar.
    return FALSE;
}

// Without the settings it stops early: m_settings and m_listener stay null, and no timer but the
// clock runs. LayoutItems, OnPaint and OnDestroy allow for that.
BOOL CStatuBar::OnBizInit() {
    CQXBizDialog::OnBizInit();
    m_settings = FindSettings(&IQXInterfaceMng::GetScrollNews);
    if (!m_settings) {
        g_log.Error("Footline.Dll加载IScrollNewCfg失败！");
        return FALSE;
    }
    m_settings->GetStatusName(&m_statusName);
    m_indices.LoadLists(*m_settings);
    LoadPictures();
    // Called by hand so that the time is there at once and not after the first second.
    OnTimer(TIMER_CLOCK);
    RequestRealTimeData();
    // The speed is in seconds, so 5 gives a tick each 5000 ms. The fade restarts this timer later,
    // but only a roll starts a fade, so a speed of zero here keeps the first list standing.
    if (m_indices.Rolls() && m_settings->GetStatusScrollSpeed() > 0)
        SetTimer(TIMER_ROLL, m_settings->GetStatusScrollSpeed() * 1000);
    // Needs the finished window, since the listener copies its handle. OnDestroy unregisters the
    // same object.
    m_listener = std::make_shared<StatusListener>(m_hWnd);
    IConnectServer::instance()->registerStatusCallBacker(m_listener);
    // With the line ready before the listener was registered, the message about the code tables
    // may have gone by already; waiting for it could leave the flag false.
    m_hasNewestCodes = IQuoteLine::instance()->get().state == IQuoteLine::Ready;  // maybe: they follow the login
    SetTimer(TIMER_CHECK, 5000);
    SetTimer(TIMER_WELCOME, 5000);
    if (IUtilane* tools = Tools())
        tools->WatchWarnings();
    RegisterLinkage(LINKAGE_SETTINGS);
    RegisterLinkage(LINKAGE_TOOL_BUTTON);
    PostMessage(WM_PLACE);
    return TRUE;
}

void CStatuBar::LoadPictures() {
    // Pairs each picture with its file name without folder and ending, as the two often differ:
    // the warning icon, for example, comes from alter.png.
    const std::pair<CxImage*, const char*> files[] = {
        {&m_pictures.great, "commGreat"},    {&m_pictures.good, "commGood"},   {&m_pictures.fail, "commFail"},
        {&m_pictures.warning, "alter"},      {&m_pictures.search, "keyboard"}, {&m_pictures.values, "interBackground"},
        {&m_pictures.normal, "imageNormal"}, {&m_pictures.over, "imageOver"},  {&m_pictures.down, "imageDown"}};
    for (const auto& [picture, name] : files)
        picture->Load(GetFolderByKind(1) + "StatusBar/" + name + ".png");
}

// The panel is not open yet while the bar is initialised.
LRESULT CStatuBar::OnPlace(WPARAM, LPARAM) {
    PlaceNewsBar();
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    // If the settings cannot be found, the bar stays visible.
    if (system && !system->GetStatusBarShow())
        HidePanel("status_bar");
    return 0;
}

// Stops what could still call into the bar before the base class finishes the window. The listener
// is null if OnBizInit gave up early.
void CStatuBar::OnDestroy() {
    m_feed.Cancel();
    if (m_listener)
        IConnectServer::instance()->unregisterStatusCallBacker(m_listener);
    m_newsFrame.DestroyWindow();
    // A server check may still be under way, and the function it hands back writes to this bar, so
    // the mailbox it was addressed to is renewed here.
    m_mailbox.Renew();
    CQXBizDialog::OnDestroy();
}

// The last branch looks at the parameter and not at the message id. The refresh that
// OnServerStatus sends out has the same form.
BOOL CStatuBar::OnLinkageMsg(CLinkageParam* bag) {
    if (bag->m_nMsgId == LINKAGE_SETTINGS) {
        m_indices.m_colors = StatusColors::Load();
        m_news.LoadLook();
        Invalidate(FALSE);
    } else if (bag->m_nMsgId == LINKAGE_QUOTES_RESET) {
        g_log.Info("[REINIT]重新初始化请求底部指数数据");
        RequestRealTimeData();
    } else if (bag->GetString("toolbar_id") == "refresh") {
        RequestRealTimeData();
    }
    return TRUE;
}

// --- Layout ----------------------------------------------------------------------------------------------------------

StatusLayout::Wishes CStatuBar::ReadWishes() const {
    // A panel width of zero or less, or of 10000 and more, counts as not set and becomes 350: four
    // panels then wish for 1400 pixels.
    constexpr int c_usualPanel = 350, c_widestPanel = 10000;
    // The values 1 and 2 are cast straight to RowAbove and RowBelow, so the order of the NewsRow
    // enumerators must not change. Other values mean SameRow. m_settings must be set before this
    // is called.
    const int row = m_settings->GetShowScrollAlone(), panel = m_settings->GetIndexWidth();
    return {!m_news.IsFixed()      ? StatusLayout::Floating
            : row == 1 || row == 2 ? static_cast<StatusLayout::NewsRow>(row)
                                   : StatusLayout::SameRow,
            m_statusName.GetLength(),
            m_settings->GetIndexPanelLeftOffset(),
            m_indices.GetCount() * (panel > 0 && panel < c_widestPanel ? panel : c_usualPanel),
            m_settings->GetAlter() != 0,
            m_settings->GetShowKeyBoard() != 0};
}

// WM_SIZE can arrive while the dialog is being created, before there are settings; then there is
// nothing to lay out yet.
void CStatuBar::LayoutItems() {
    if (!m_settings)
        return;
    CRect client;
    GetClientRect(&client);
    // Assigning to m_layout changes the rectangles but not their addresses, so m_hoveredIcon still
    // points to the right icon afterwards.
    m_layout = StatusLayout(ReadWishes(), client.Size());
    if (m_news.IsFixed())
        m_news.MoveWindow(m_layout.news);
    Invalidate(FALSE);
}

void CStatuBar::PlaceNewsBar() {
    if (!m_news.IsFixed()) {
        m_newsFrame.Float(m_mainWnd ? CWnd::FromHandle(m_mainWnd->GetMainHwnd()) : nullptr);
    } else {
        m_news.SetParent(this);
        m_news.ShowWindow(SW_SHOWNA);
        if (m_newsFrame.GetSafeHwnd())
            m_newsFrame.ShowWindow(SW_HIDE);
    }
    // The host gets 56 pixels for two rows and 26 for one.
    if (ILayoutWindow* host = GetLayoutHost())
        host->ResizeHost(0, ReadWishes().Height());
    // Going from SameRow to Floating leaves the height at 26, so no WM_SIZE need follow; the
    // layout is therefore renewed explicitly.
    LayoutItems();
}

// --- Quotes and connections ------------------------------------------------------------------------------------------

void CStatuBar::RequestRealTimeData() {
    // The old subscription ends first, so a repeated request does not leave two running. Without
    // codes the bar then has none.
    m_feed.Cancel();
    const std::vector<common::CodeID> codes = m_indices.GetCodes();
    if (!codes.empty())
        m_feed.SubscribeTable({.field = common::FieldType_ChangeRate, .codes = codes, .pageSize = 100});
}

// A failed answer leaves the former figures standing. The repaint is not asked for here, because
// m_feed was given RedrawIndices for it.
void CStatuBar::onRealTimeQuoteTable(int, const common::Result& result, const std::vector<common::TableQuote>& quotes) {
    if (!result.ok)
        return;
    for (const common::TableQuote& quote : quotes)
        m_indices.UpdateIndexPanel(quote);
}

// The figures can stand in two places, on the bar itself and in the title strip of the news, so
// both are redrawn.
void CStatuBar::RedrawIndices() {
    InvalidateRect(m_layout.indices, FALSE);
    m_news.RedrawTitleStrip();
}

// Folds the code tables into one number and compares it with that of the last call. The order
// counts: from 1, the values 5 and 7 give 36 and then 1123, while 7 and 5 give 38 and then 1183.
// Empty tables give 1, which differs from the initial 0 of m_codes, so even then the first call
// answers true.
bool CStatuBar::AreCodesNew() {
    ICodePropertyMng& tables = *ICodePropertyMng::instance();
    size_t codes = 1;
    const auto add = [&codes](size_t value) { codes = codes * 31 + value; };
    for (const auto read : {&ICodePropertyMng::getStockCodeProperty, &ICodePropertyMng::getIndexCodeProperty,
                            &ICodePropertyMng::getFundCodeProperty, &ICodePropertyMng::getBondCodeProperty,
                            &ICodePropertyMng::getSysBlockCodeProperty}) {
        ICodePropertyMng::List table;
        (tables.*read)(table);
        for (const auto& property : table) {
            add(std::hash<std::string>()(property->code.code));
            add(std::hash<std::string>()(property->name));
            // With the previous close in the sum, tables with the same codes but new closing
            // prices count as new.
            add(std::hash<double>()(property->preClose));
            if (property->code.type == common::TYPE_BLOCK) {
                std::vector<common::CodeID> members;
                ISystemBlockManager::instance()->getBlockStock(property->code, members);
                // Of a block's members just the number goes in, so their order has no influence.
                add(members.size());
            }
        }
    }
    // Stores the new number while comparing, so a second call with unchanged tables answers false.
    return std::exchange(m_codes, codes) != codes;
}

// After a break the data center asks again for what is shown. The pages themselves begin anew with other code tables
// only: their questions would go out twice. All servers are ready once after the first login, and once more when its
// code tables have come.
LRESULT CStatuBar::OnServerStatus(WPARAM status, LPARAM) {
    CheckConnection();
    m_hasNewestCodes |= status == common::StatusType_CodeProperty;
    // AreCodesNew must stay last: it remembers what it saw, and asking before the newest tables
    // are there would use up the change.
    if (status == common::StatusType_AllReady && m_hasNewestCodes && AreCodesNew())
        TellWindows(LINKAGE_TOOL_BUTTON, {{"toolbar_id", "refresh"}});
    return 0;
}

void CStatuBar::CheckConnection() {
    // One check at a time: calls during a running check are dropped, not queued. The flag falls
    // when the result is applied.
    if (std::exchange(m_isChecking, true))
        return;
    // CheckServers runs in the capture of the inner function, that is, while the outer one works
    // in the background. The members are written by the inner function alone, once it is handed
    // back.
    InBackground(m_mailbox.GetAddress(), [this] {
        return [this, connection = CheckServers()] {
            m_isChecking = false;
            m_connection = connection;
            InvalidateRect(m_layout.connection, FALSE);
        };
    });
}

void CStatuBar::OnTimer(UINT_PTR id) {
    switch (id) {
        case TIMER_CLOCK:
            // In other modes m_time is left as it is, which means empty if it was never filled.
            if (m_settings && m_settings->GetDateTimeMode() == 0)
                m_time = TimeHelper::getFormatServerTime();
            InvalidateRect(m_layout.clock, FALSE);
            // Notices a broken line within a second instead of at the next five-second check. Once
            // the lamp shows less than All this stops, so a lasting break does not start a check
            // each second.
            if (m_connection == Connection::All && IQuoteLine::instance()->get().broken)
                CheckConnection();  // the title says so already
            break;
        case TIMER_ROLL:
            // A list stands still for one roll period, then fades in steps of 100 ms.
            KillTimer(id);
            SetTimer(TIMER_FADE, 100);
            break;
        case TIMER_FADE:
            // False means that the fade has ended. The speed is read anew here, so a changed
            // setting counts from the next round. The redraw below also follows the last step.
            if (!m_indices.StepFade()) {
                KillTimer(id);
                SetTimer(TIMER_ROLL, m_settings->GetStatusScrollSpeed() * 1000);
            }
            RedrawIndices();
            break;
        case TIMER_WELCOME:
            // Stopped before the call, so that a welcome which stays open longer than five seconds
            // is not asked for again.
            KillTimer(id);
            if (IUtilane* tools = Tools())
                tools->ShowWelcome();
            break;
        case TIMER_CHECK:
            CheckConnection();
            break;
    }
}

// --- Drawing ---------------------------------------------------------------------------------------------------------

void CStatuBar::OnPaint() {
    CPaintDC screen(this);
    // The picture is built up in memory and starts from a filled background, so the window needs
    // no erasing and does not flicker.
    CMemDC dc(&screen);
    const StatusColors& colors = m_indices.m_colors;
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, colors.background);
    dc.SetBkMode(TRANSPARENT);
    dc.SelectObject(GetFont());
    dc.SetTextColor(colors.name);
    dc.DrawText(m_statusName, &m_layout.name, DT_LEFT | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    m_indices.DrawIndexPanels(dc, m_layout.indices, m_pictures.values);

    DrawIcon(dc, m_layout.connection,
             m_connection == Connection::All    ? m_pictures.great
             : m_connection == Connection::Some ? m_pictures.good
                                                : m_pictures.fail);
    DrawIcon(dc, m_layout.warning, m_pictures.warning);
    if (!m_layout.search.IsRectEmpty())
        m_pictures.search.Draw(dc, m_layout.search.left,
                               m_layout.search.CenterPoint().y - m_pictures.search.GetHeight() / 2);
    // Without this font the clock is drawn in the dialog's own.
    if (CFont* font = SettingsFont(c_clockFont))
        dc.SelectObject(font);
    dc.SetTextColor(colors.clock);
    dc.DrawText(m_time, &m_layout.clock, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    // The line between the rows is drawn after the index panels because with RowAbove they begin
    // at 26 and would cover it. In a bar 56 high it takes the pixel rows 28 and 29.
    if (m_settings && ReadWishes().HasTwoRows()) {
        const int left = m_layout.name.right, middle = client.CenterPoint().y;
        dc.FillSolidRect(left, middle, client.right - left, 1, colors.black);
        dc.FillSolidRect(left, middle + 1, client.right - left, 1, colors.grey);
    }
}

// The place must be the field of m_layout itself, not a copy, since hovering is recognised by its
// address.
void CStatuBar::DrawIcon(CDC& dc, const CRect& place, CxImage& picture) {
    if (place.IsRectEmpty())
        return;
    // The pressed look needs the mouse over the icon as well; an icon that is not hovered gets the
    // normal ground even while m_isPressed is set.
    CxImage& ground = m_hoveredIcon != &place ? m_pictures.normal : m_isPressed ? m_pictures.down : m_pictures.over;
    CRect box = place;
    CDrawGraph::DrawExtrudeBitmap(&dc, &ground, box, CRect(2, 2, 2, 2));
    // Centres the picture: one 16 wide in a place 28 wide starts 14 - 8 = 6 pixels from its left
    // edge.
    const CPoint corner(place.CenterPoint().x - picture.GetWidth() / 2,
                        place.CenterPoint().y - picture.GetHeight() / 2);
    // A hovered icon keeps its own colours, and so do the others while colour 1010 is as shipped.
    // Otherwise the picture is drawn in the colour of the clock.
    if (m_hoveredIcon == &place || IsColorAsShipped(1010))
        picture.Draw(dc, corner.x, corner.y);
    else
        WithInk(picture, m_indices.m_colors.clock)->Draw(dc, corner.x, corner.y);
}

// --- Mouse -----------------------------------------------------------------------------------------------------------

const CRect* CStatuBar::IconAt(CPoint point) const {
    // Returns addresses of m_layout's fields, which callers compare and keep. A warning icon that
    // is switched off has no width and so contains no point.
    for (const CRect* icon : {&m_layout.warning, &m_layout.connection}) {
        if (icon->PtInRect(point))
            return icon;
    }
    return nullptr;
}

void CStatuBar::OnMouseMove(UINT, CPoint point) {
    const CRect* icon = IconAt(point);
    if (icon == &m_layout.connection)
        m_tip.Show(this, 0);
    else
        m_tip.Hide();
    // Moves within the same icon, or outside both, end here without a repaint.
    if (std::exchange(m_hoveredIcon, icon) == icon)
        return;
    InvalidateRect(m_layout.warning | m_layout.connection, FALSE);
    // Windows reports leaving once per request, so it is asked for again at each change. If the
    // mouse is outside already, the report comes at once and ends at the comparison above.
    TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, m_hWnd, 0};
    TrackMouseEvent(&track);
}

void CStatuBar::GetTipInfo(CString& title, CString& body, int) {
    constexpr UINT c_connectionsText = 4052;
    title = LanguageText(c_connectionsText);
    // Put together when the tip asks for it, so the text is not kept in the bar.
    body = DescribeServers();
}

void CStatuBar::ShowSearch() {
    constexpr uint16_t c_commandsBlocksSecurities = 11;
    if (!m_keyboard || !m_mainWnd)
        return;
    const KeyboardAttachInfo attach{
        .owner = m_hWnd, .focusBack = m_mainWnd->GetMainHwnd(), .searchFlags = c_commandsBlocksSecurities};
    m_keyboard->Attach(&attach);
    m_keyboard->ShowWithMode(1);
}

void CStatuBar::OnLButtonDown(UINT, CPoint point) {
    if (m_layout.search.PtInRect(point))
        return ShowSearch();
    const CRect* icon = IconAt(point);
    if (!icon)
        return;
    // The dialogs opened below run message loops of their own, in which the bar may be destroyed.
    // The handle is kept in a local so that it can be tested without reading a member.
    const HWND self = m_hWnd;
    m_tip.Hide();
    m_isPressed = true;
    // Paints at once; an invalidated rectangle might not show the pressed look before the dialog
    // opens.
    RedrawWindow(icon);
    if (icon == &m_layout.connection)
        CDialogCommStatus(this).DoModal();
    else if (IUtilane* tools = Tools())
        tools->ShowWarningSystem(5);
    if (!::IsWindow(self))
        return;
    m_isPressed = false;
    InvalidateRect(icon, FALSE);
}

void CStatuBar::OnLButtonDblClk(UINT, CPoint point) {
    // Null where no index stands under the mouse; such a double click does nothing.
    const common::CodeID* code = m_indices.CodeAt(m_layout.indices, point);
    if (!code)
        return;
    CLinkageParam bag;
    bag.addParamCodeID(*code);
    SendLinkageMsg(LINKAGE_STOCK, &bag);
    HidePanel("quote_f10_browse");
}
