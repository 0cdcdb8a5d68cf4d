#include "diagram/holder/DiagramViewBase.h"

#include <algorithm>
#include <cstdlib>
#include <set>

#include "app/Linkage.h"
#include "config/Color.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/LayoutDocuments.h"
#include "diagram/holder/Services.h"
#include "helpers/window/BizDialog.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/LinkageParam.h"

namespace {

int s_views = 0;

bool IsCompanyPage(const CString& name) {
    return name == "F10Info" || name == "F10InfoFullScreen";
}

ICodePropertyMng::List AllOfKind(int type, bool& known) {
    ICodePropertyMng& codes = *ICodePropertyMng::instance();
    ICodePropertyMng::List all;
    common::Result result{true};
    switch (type) {
        case common::TYPE_STOCK:
            result = codes.getStockCodeProperty(all);
            break;
        case common::TYPE_FUND:
            result = codes.getFundCodeProperty(all);
            break;
        case common::TYPE_INDEX:
            result = codes.getIndexCodeProperty(all);
            break;
        case common::TYPE_BOND:
            result = codes.getBondCodeProperty(all);
            break;
        case common::TYPE_BLOCK:
            result = codes.getSysBlockCodeProperty(all);
            break;
    }
    known = result.ok;
    return all;
}

}  // namespace

bool IsListLayout(const CString& name) {
    static const std::set<CString> lists{"QuoteBrowser",   "QuoteReport", "Self",           "Block",
                                         "StockAndInfo",   "Composition", "AnalyseReport",  "BlockMonitor",
                                         "AnalyseOption",  "AHRelated",   "SkyMap",         "DiagramSort",
                                         "HKStockConnect", "Home",        "FundMoveMonitor"};
    return lists.contains(name);
}

BEGIN_MESSAGE_MAP(CDiagramViewBase, CView)
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_MOUSEWHEEL()
ON_WM_ERASEBKGND()
ON_WM_MOUSEACTIVATE()
ON_WM_SETCURSOR()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
END_MESSAGE_MAP()

CDiagramViewBase::CDiagramViewBase() {
    if (s_views++ == 0)
        LoadLayoutDocuments();
}

CDiagramViewBase::~CDiagramViewBase() {
    m_pLayout = nullptr;
    m_backList.clear();
    m_layers.Clear();
    if (--s_views == 0)
        ReleaseLayoutDocuments();
}

BOOL CDiagramViewBase::CreateWindowIn(CQXBizDialog* host, UINT id, DWORD style) {
    m_host = host;
    return Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE | style, CRect(0, 0, 0, 0), host, id);
}

void CDiagramViewBase::ActivateView(BOOL active) {
    if (std::exchange(m_isHidden, !active) == !active || !m_pLayout)
        return;
    m_pLayout->SetLayerVisible(active);
    RequestStockData(GetCurStock(), TRUE);
}

CRect CDiagramViewBase::PageRect() {
    CRect client;
    GetClientRect(&client);
    return client;
}

void CDiagramViewBase::RegisterLinkages(std::initializer_list<int> messages) {
    for (int message : messages)
        m_host->RegisterLinkage(message);
}

bool CDiagramViewBase::IsCurrentLayer(const CString& name) const {
    return m_pLayout && m_pLayout->GetName() == name;
}

CDiagramViewBase::Layer CDiagramViewBase::SwitchLayer(const CString& name, const common::CodeProperty& stock,
                                                      BOOL record) {
    const common::CodeID wanted = stock.code.code.empty() ? GetCurStock().code : stock.code;
    const Layer layer = m_layers.GetLayer(name, IsListLayout(name) ? common::CodeID() : wanted);
    if (layer == m_pLayout)
        return layer;
    if (!layer || !LeaveLayer()) {
        TakeDiagramsBack();
        return nullptr;
    }
    if (m_pLayout && record)
        PushBackList(m_pLayout, layer->GetName());
    ShowLayer(layer);
    return layer;
}

bool CDiagramViewBase::LeaveLayer() {
    if (!m_pLayout)
        return true;
    CDrawBaseParam answer;
    m_pLayout->SendLayoutNotify(LAYOUT_PAGE_LEFT, &answer, "");
    if (answer.GetInt("return", 0) == 1)
        return false;
    m_pLayout->SetLayerVisible(FALSE);
    if (m_pLayout->HasSelection())
        m_pLayout->SetStocks(m_stocks);
    return true;
}

void CDiagramViewBase::ShowLayer(const Layer& layer) {
    const common::CodeProperty before = GetCurStock();
    const CString name = layer->GetName();
    m_pLayout = layer;
    SetWindowText(layer->GetName());  // never shown: it tells a script which page is open
    layer->BindDiagrams();
    layer->SetLayerVisible(!m_isHidden);
    layer->SetLayerRect(PageRect());

    if (CDiagramLayer::IsChartPage(name)) {
        m_lastChartLayout = name;
        CDrawBaseParam kind;
        kind.SetString("tech_type", name == "FenShiChart" ? "1" : "2");
        layer->SendLayoutNotify(LAYOUT_CHART_KIND, &kind, "");
    } else if (name == "F10Info") {
        CDrawBaseParam page;
        page.SetString("id", "F10Info");
        page.SetCodeID(before.code);
        page.SetString("Name", before.name);
        layer->SendLayoutNotify(LAYOUT_WEB_PAGE, &page, "");
    }
    CDrawBaseParam shownFor;
    shownFor.SetCodeID(before.code);
    layer->SendLayoutNotify(LAYOUT_PAGE_STOCK, &shownFor, "");
    Invalidate(FALSE);
}

void CDiagramViewBase::TakeDiagramsBack() {
    if (m_pLayout)
        m_pLayout->RebindDiagrams();
}

// Each page stands in it once; the two kinds of chart count as one place, and so do the two company pages.
void CDiagramViewBase::PushBackList(const Layer& left, const CString& entered) {
    if (!entered.IsEmpty() && entered == m_homeLayout) {
        m_backList.clear();
        return;
    }
    const CString leftName = left->GetName();
    std::erase_if(m_backList, [&](const Layer& page) { return page->GetName() == leftName; });
    m_backList.push_back(left);
    std::erase_if(m_backList, [&](const Layer& page) {
        const CString& name = page->GetName();
        return name == entered || (CDiagramLayer::IsChartPage(entered) && CDiagramLayer::IsChartPage(name)) ||
               (IsCompanyPage(entered) && IsCompanyPage(name));
    });
}

void CDiagramViewBase::RequestStockData(const common::CodeProperty& stock, BOOL force) {
    if (!m_pLayout || m_isHidden)
        return;
    const Layer layer = m_pLayout;
    const common::CodeProperty kept = stock;  // it may stand in the list that a diagram replaces
    const bool isCurrent = kept.code == GetCurStock().code;
    const bool isNew = !isCurrent || layer->GetStocks() != m_stocks;
    layer->SetStocks(isCurrent ? std::optional(m_stocks) : std::nullopt);
    layer->SetOriginLayoutName(m_backList.empty() ? CString() : m_backList.back()->GetName());
    layer->GetRequestData(kept, isNew, force);
}

void CDiagramViewBase::RefreshLayer() {
    if (!m_pLayout)
        return;
    SwitchLayer(m_pLayout->GetName(), GetCurStock(), FALSE);
    RequestStockData(GetCurStock(), TRUE);
    theLog.Debug("--- 切换布局到 %s", m_pLayout->GetPath());
}

const common::CodeProperty& CDiagramViewBase::GetCurStock() const {
    static const common::CodeProperty& none = *new common::CodeProperty;
    const int current = m_stocks.current;
    return current >= 0 && current < m_stocks.Count() ? (*m_stocks.stocks)[current] : none;
}

int CDiagramViewBase::GetStockList(CCodePropertyArray& list) const {
    list.RemoveAll();
    if (m_stocks.stocks)
        list.Copy(*m_stocks.stocks);
    return m_stocks.Count();
}

void CDiagramViewBase::SetStockList(const CCodePropertyArray& list) {
    const auto stocks = std::make_shared<CCodePropertyArray>();
    stocks->Copy(list);
    m_stocks = {stocks, 0};
}

int CDiagramViewBase::IndexOf(const common::CodeID& code) const {
    for (int i = 0; i < m_stocks.Count(); ++i) {
        if ((*m_stocks.stocks)[i].code == code)
            return i;
    }
    return -1;
}

void CDiagramViewBase::LoadStockList(const common::CodeProperty& stock, BOOL reload) {
    const common::CodeProperty wanted = stock;  // it may stand in the list
    if (reload) {
        bool known;
        const auto all = AllOfKind(wanted.code.type, known);
        const auto stocks = std::make_shared<CCodePropertyArray>();
        stocks->SetSize(static_cast<INT_PTR>(all.size()));  // growing would copy thousands again and again
        for (size_t i = 0; i < all.size(); ++i)
            stocks->SetAt(static_cast<INT_PTR>(i), *all[i]);
        if (!known)
            stocks->Add(wanted);
        m_stocks = {stocks, 0};
    }
    const int index = IndexOf(wanted.code);
    if (index >= 0)
        m_stocks.current = index;
}

common::CodeProperty CDiagramViewBase::SelectStockAt(int index) {
    const int last = m_stocks.Count() - 1;
    const int target = max(min(index, last), 0);
    if (last < 0 || target == m_stocks.current)
        return {};
    m_stocks.current = target;
    return GetCurStock();
}

BOOL CDiagramViewBase::SetCurStockIndex(int index, BOOL request) {
    if (index < 0 || index >= m_stocks.Count())
        return FALSE;
    m_stocks.current = index;
    if (request)
        RequestStockData(GetCurStock(), FALSE);
    return TRUE;
}

BOOL CDiagramViewBase::SetCurStock(const common::CodeProperty& stock, BOOL request) {
    const int index = stock.code.code.empty() ? -1 : IndexOf(stock.code);
    return index >= 0 && CDiagramViewBase::SetCurStockIndex(index, request);
}

void CDiagramViewBase::SendLayerNotify(CLinkageParam* bag) {
    SendLayerNotify(bag, bag->GetInt("diagram_msg_id"));
}

void CDiagramViewBase::SendLayerNotify(CLinkageParam* bag, UINT id) {
    if (!m_pLayout)
        return;
    CDrawBaseParam params;
    CString key, value;
    for (POSITION position = bag->GetStartPosition(); position;) {
        bag->GetNextAssoc(position, key, value);
        params.SetString(key, value);
    }
    const Layer layer = m_pLayout;
    layer->SendLayoutNotify(id, &params, "");
}

bool CDiagramViewBase::HandOnNews(CLinkageParam* event) {
    switch (event->m_nMsgId) {
        case LINKAGE_SETTINGS:
            SendLayerNotify(event, LAYOUT_SETTINGS_CHANGED);
            return true;
        case LINKAGE_QUOTES_RESET:
            SendLayerNotify(event, LAYOUT_QUOTES_RESET);
            return true;
        case LINKAGE_SELF_GROUPS:
            SendLayerNotify(event, LAYOUT_SELF_GROUPS_CHANGED);
            return true;
        default:
            return false;
    }
}

void CDiagramViewBase::NotifyCurStock() {
    if (GetCurStock().code.code.empty() || !m_host)
        return;
    CLinkageParam bag;
    bag.addParamCodeID(GetCurStock().code);
    m_host->PostLinkageMsg(LINKAGE_STOCK, &bag);
}

void CDiagramViewBase::RecordExposure(const common::CodeProperty& stock) {
    IUserLog::instance()->LogAction("个股曝光记录",
                                    {m_exposureSource, stock.name, stock.code.toString(), m_exposurePolicy}, 1, "");
}

// What is typed beside the main view leads there.
BOOL CDiagramViewBase::GetKeyboardContext(KeyboardAttachInfo* info) {
    info->searchFlags = 11;
    info->shortcutMode = 3;
    return TRUE;
}

BOOL CDiagramViewBase::OnKeyboardCommand(WPARAM kind, LPARAM value) {
    return m_host->CQXBizDialog::OnKeyboardCommand(kind, value);
}

void CDiagramViewBase::SetWindowCapture(ICaptureSink* sink) {
    if (!sink)
        return;
    m_captureSink = sink;
    SetCapture();
}

BOOL CDiagramViewBase::ReleaseWindowCapture() {
    if (!m_captureSink)
        return FALSE;
    std::exchange(m_captureSink, nullptr)->OnCaptureReleased();
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    return TRUE;
}

void CDiagramViewBase::OnDraw(CDC* dc) {
    if (!m_pLayout) {
        dc->FillSolidRect(PageRect(), RGB(18, 18, 18));
        return;
    }
    const Layer layer = m_pLayout;
    CMemDC memory(dc);
    layer->DrawLayer(&memory);
    layer->DrawLayerOverlay(&memory);
    InvertDragLine(&memory);
}

// Drawn inverted, so that the same call takes it away; what is painted meanwhile gets its part of the line at once.
void CDiagramViewBase::InvertDragLine(CDC* dc) {
    if (!m_dragLine)
        return;
    constexpr int dragLineItem = 137;
    IQxColor* colors = FindSettings(&IQXInterfaceMng::GetColor);
    const ColorProperty* item = colors ? colors->GetColorItem(dragLineItem, "") : nullptr;
    CPen pen(item ? max<int>(item->penStyle, PS_SOLID) : PS_SOLID, item ? item->penWidth : 1,
             item ? item->color : RGB(255, 255, 255));
    CPen* const oldPen = dc->SelectObject(&pen);
    const int oldMode = dc->SetROP2(R2_XORPEN);
    dc->MoveTo(m_dragLine->from);
    dc->LineTo(m_dragLine->to);
    dc->SetROP2(oldMode);
    dc->SelectObject(oldPen);
}

// Over the windows in the page too, which an ordinary context would leave out.
void CDiagramViewBase::MoveDragLine(std::optional<DragLine> line) {
    const HDC dc = ::GetDCEx(m_hWnd, nullptr, DCX_CACHE);
    InvertDragLine(CDC::FromHandle(dc));
    m_dragLine = line;
    InvertDragLine(CDC::FromHandle(dc));
    ::ReleaseDC(m_hWnd, dc);
}

void CDiagramViewBase::HideDragLine() {
    MoveDragLine({});
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);  // one may have painted under the line
}

void CDiagramViewBase::OnSize(UINT, int cx, int cy) {
    if (!m_pLayout || m_lastSize == CSize(cx, cy))
        return;
    m_lastSize = CSize(cx, cy);
    m_pLayout->SetLayerRect(PageRect());
}

// Handlers hold the page: what a diagram does may close the view.
void CDiagramViewBase::OnMouseMove(UINT flags, CPoint point) {
    CView::OnMouseMove(flags, point);
    TRACKMOUSEEVENT track{sizeof(track), TME_LEAVE, m_hWnd, 0};
    TrackMouseEvent(&track);
    if (const Layer layer = m_pLayout)
        layer->DispatchMouse(CDiagramLayer::MOUSE_MOVE, flags, point);
}

void CDiagramViewBase::OnMouseLeave() {
    const Layer layer = m_pLayout;
    if (layer && !::GetCapture())  // a menu has it
        layer->OnMouseLeft();
}

void CDiagramViewBase::OnLButtonDown(UINT flags, CPoint point) {
    if (const Layer layer = m_pLayout)
        layer->DispatchMouse(CDiagramLayer::MOUSE_DOWN, flags, point);
}

void CDiagramViewBase::OnLButtonUp(UINT flags, CPoint point) {
    CRect client;
    GetClientRect(&client);
    if (!client.PtInRect(point)) {
        ReleaseWindowCapture();
        return;
    }
    if (const Layer layer = m_pLayout)
        layer->DispatchMouse(CDiagramLayer::MOUSE_UP, flags, point);
}

void CDiagramViewBase::OnLButtonDblClk(UINT flags, CPoint point) {
    if (const Layer layer = m_pLayout)
        layer->DispatchMouse(CDiagramLayer::MOUSE_DOUBLE, flags, point);
}

void CDiagramViewBase::OnRButtonDown(UINT flags, CPoint point) {
    if (const Layer layer = m_pLayout)
        layer->DispatchMouse(CDiagramLayer::MOUSE_RIGHT_DOWN, flags, point);
}

BOOL CDiagramViewBase::OnMouseWheel(UINT flags, short delta, CPoint point) {
    const Layer layer = m_pLayout;
    return layer && layer->DispatchMouseWheel(flags, delta, point);
}

// A press on a part of the page, such as a calendar, leaves the focus to the part that has it.
int CDiagramViewBase::OnMouseActivate(CWnd* top, UINT hitTest, UINT message) {
    POINT point;
    GetCursorPos(&point);
    if (::WindowFromPoint(point) == m_hWnd || !::IsChild(m_hWnd, ::GetFocus()))
        SetFocus();
    return CView::OnMouseActivate(top, hitTest, message);
}

// The regions choose the cursor while the mouse moves.
BOOL CDiagramViewBase::OnSetCursor(CWnd* window, UINT hitTest, UINT message) {
    return (window->GetSafeHwnd() == m_hWnd && hitTest == HTCLIENT) || CView::OnSetCursor(window, hitTest, message);
}

void CDiagramViewBase::OnSetFocus(CWnd* lost) {
    CView::OnSetFocus(lost);
    ::SendMessage(::GetParent(m_hWnd), WM_VIEW_FOCUS, 1, reinterpret_cast<LPARAM>(m_hWnd));
}

void CDiagramViewBase::OnKillFocus(CWnd* gained) {
    ::SendMessage(::GetParent(m_hWnd), WM_VIEW_FOCUS, 0, reinterpret_cast<LPARAM>(m_hWnd));
    CView::OnKillFocus(gained);
}
