#include "tools/messages/InfoWnd.h"

#include <cstdlib>
#include <map>

#include "config/QuoteSys.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/Url.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/mfc/Dc.h"
#include "skin/Facette.h"
#include "tools/core/Log.h"
#include "tools/core/Services.h"
#include "tools/messages/MessageActions.h"

namespace {

constexpr char c_className[] = "XInfoWnd";
constexpr int c_closeId = 1000, c_titleHeight = 34;

void RegisterInfoClass() {
    WNDCLASS windowClass{};
    if (GetClassInfo(ThisModule(), c_className, &windowClass))
        return;
    windowClass.style = CS_DBLCLKS;
    windowClass.lpfnWndProc = DefWindowProc;
    windowClass.hInstance = ThisModule();
    windowClass.hCursor = LoadCursor(nullptr, IDC_ARROW);
    windowClass.hbrBackground = static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH));
    windowClass.lpszClassName = c_className;
    AfxRegisterClass(&windowClass);
}

void MakeFont(CFont& font, int weight) {
    font.CreateFont(18, 0, 0, 0, weight, 0, 0, 0, DEFAULT_CHARSET, OUT_DEFAULT_PRECIS, CLIP_DEFAULT_PRECIS,
                    DEFAULT_QUALITY, 0, "微软雅黑");
}

const char* PageOfAction(const std::string& action) {
    static const std::map<std::string, const char*> pages{
        {"3", "smart_gc/show"},     {"5", "zhibo"},        {"7", "reference"},      {"10", "stock_zhibo"},
        {"14", "excellent_course"}, {"16", "replay_work"}, {"17", "morning_notes"}, {"218", "thematic/thematicLayout"}};
    if (action == "210")
        return IVersionDefine::instance()->GetEdition() == 3 ? "strategy_plus" : "strategy";
    const auto found = pages.find(action);
    return found == pages.end() ? nullptr : found->second;
}

bool IsMusicOn(const std::string& address) {
    CString reply;
    HttpHelper::getInstance()->get(address, reply);
    const std::string text = reply.Str();
    const size_t first = text.find('{'), last = text.rfind('}');
    Json::Value object;
    if (first < last && last != text.npos)
        ParseJson(text.substr(first, last - first + 1), object);
    return TextMember(object, "isOpenMusic") == "1";
}

}  // namespace

BEGIN_MESSAGE_MAP(CInfoWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_NCHITTEST()
ON_WM_LBUTTONDOWN()
ON_BN_CLICKED(c_closeId, OnCloseButton)
END_MESSAGE_MAP()

HWND CInfoWnd::Open(std::unique_ptr<CInfoWnd> window, CSize size, HWND owner) {
    RegisterInfoClass();
    if (!window->CreateEx(WS_EX_TOOLWINDOW, c_className, "", WS_POPUP | WS_CLIPCHILDREN, 0, 0, size.cx, size.cy, owner,
                          nullptr))
        return nullptr;
    window->ShowAtCorner(size);
    return window.release()->m_hWnd;
}

void CInfoWnd::PostNcDestroy() {
    if (m_isOpen)
        delete this;
}

void CInfoWnd::PlayMusicWhenWanted() {
    LoginAccountInfo account;
    ILoginAccount::instance()->GetAccountInfo(account);
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    const std::string address = (settings ? settings->GetUserCenter().Str() : "") +
                                "/companyMessage/getIsOpenMusic?clientId=" + CUrlOperator::encode(account.userId.Str());
    CThreadPool::instance()->addTask([address] {
        if (IsMusicOn(address))
            PlayMessageSound();
    });
}

void CInfoWnd::InitParamFromJson(const char* json) {
    Json::Value message;
    ParseJson(json, message);
    m_title = TextMember(message, "title");
    m_content = TextMember(message, "content");
    m_action = TextMember(message, "param");
    m_address = TextMember(message, "url");
    const std::pair<const char*, const char*> logged[] = {{"content", "收到message------content:%s"},
                                                          {"param", "收到message------param:%s"},
                                                          {"url", "收到message------url:%s"},
                                                          {"market", "收到message------market:%s"}};
    for (const auto& [name, format] : logged) {
        if (JsonMember(message, name).isString())
            theLog.Info(format, JsonText(message, name));
    }
    theLog.Info("收到重启命令状态------bReLogin:%d", 0);
    if (m_action == "logout")
        ::MessageBox(nullptr, m_content.c_str(), "提示", MB_OK);
    if (m_action == "logout" || m_action == "timeOut")
        StartRestarter({"restart"});
    theLog.Info("strparam------m_strParam:%s", m_action);
    if (m_action == "10")
        theLog.Info("livemessag------true");
}

int CInfoWnd::OnCreate(CREATESTRUCT* create) {
    if (CWnd::OnCreate(create) == -1)
        return -1;
    m_close.Create("", WS_CHILD | WS_VISIBLE, CRect(0, 0, 16, 16), this, c_closeId);
    Facette_SubclassWindow(m_close.m_hWnd, "message.btn.close");
    MakeFont(m_titleFont, FW_BOLD);
    MakeFont(m_textFont, FW_NORMAL);
    return 0;
}

void CInfoWnd::OnDestroy() {
    Facette_UnsubclassWindow(m_close.m_hWnd);
    CWnd::OnDestroy();
}

void CInfoWnd::ShowAtCorner(CSize size) {
    m_isOpen = true;
    MoveWindow(GetSystemMetrics(SM_CXFULLSCREEN) - size.cx - 20, GetSystemMetrics(SM_CYFULLSCREEN) - size.cy + 20,
               size.cx, size.cy);
    m_close.MoveWindow(size.cx - 26, 9, 16, 16);
    ShowWindow(SW_SHOW);
}

CRect CInfoWnd::TitleRect() const {
    CRect title;
    GetClientRect(&title);
    title.bottom = c_titleHeight;
    return title;
}

void CInfoWnd::OnPaint() {
    CPaintDC dc(this);
    const int saved = dc.SaveDC();
    const int lineHeight = std::max<int>(1, dc.GetTextExtent("测").cy);
    CRect title = TitleRect(), body;
    dc.FillSolidRect(&title, RGB(225, 71, 59));
    title.left += 14;
    title.right -= 30;  // the close button
    title.top += std::abs(c_titleHeight - lineHeight) / 2;
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(RGB(255, 255, 255));
    dc.SelectObject(&m_titleFont);
    dc.DrawText(m_title.c_str(), -1, &title, DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);

    GetClientRect(&body);
    body.top = c_titleHeight;
    dc.FillSolidRect(&body, RGB(255, 255, 255));
    dc.Draw3dRect(&body, RGB(255, 0, 0), RGB(255, 0, 0));
    body.DeflateRect(18, 21, 18, 20);
    body.bottom = body.top + lineHeight * (body.Height() / lineHeight - 1);
    dc.SetTextColor(RGB(0, 0, 0));
    dc.SelectObject(&m_textFont);
    dc.DrawText(m_content.c_str(), -1, &body, DT_WORDBREAK | DT_NOPREFIX);
    dc.RestoreDC(saved);
}

LRESULT CInfoWnd::OnNcHitTest(CPoint point) {
    CPoint inside = point;
    ScreenToClient(&inside);
    return TitleRect().PtInRect(inside) ? HTCAPTION : CWnd::OnNcHitTest(point);
}

void CInfoWnd::OnLButtonDown(UINT keys, CPoint point) {
    const HWND window = m_hWnd;
    CWnd::OnLButtonDown(keys, point);
    if (RunAction())
        ::PostMessage(window, WM_CLOSE, 0, 0);
}

bool CInfoWnd::RunAction() {
    std::string action = m_action;  // what follows may serve messages, and so end this window
    IMainWnd* mainWnd = MainWnd();
    if (mainWnd)
        mainWnd->ToggleFrameMaximize();
    const char* page = PageOfAction(action);
    if (page && OpenInBrowser(page))
        ShowPanel("quote_diagram");
    if (action == "logout" && mainWnd)
        mainWnd->RestartApp(action.data());
    return page || action == "logout" || action == "999";
}
