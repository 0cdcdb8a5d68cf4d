/*
 * Shows the three agreement documents of one order and reports their acceptance. The constructor
 * writes the documents as HTML files into the cache folder, before there is a window; m_isReadable
 * keeps whether that worked, and both the links and the button go by it. A click on a link opens
 * its file in a modal CDlgCefPop. The button posts the order number on the thread pool, and the
 * outcome comes back as a reminder message.
 */
#include "web/dialogs/DlgCCM.h"

#include "marketdata/LocalMessageServer.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/Url.h"
#include "skin/Facette.h"
#include "web/dialogs/Popups.h"

namespace {

// The link ids must stay consecutive: the message map takes them as a range, and an id less 4007
// is the index of the document and of its file. So 4008 means index 1, /InvestmentService.html.
constexpr int c_firstLink = 4007, c_lastLink = 4009, c_agree = 4010;
constexpr DWORD c_link = SS_NOTIFY | SS_LEFTNOWORDWRAP | SS_NOPREFIX;
// FitToTitles finds texts by their place in this list, so a change of order must be carried over
// to its indexes.
constexpr DialogItem c_items[] = {
    {"Static", "尊敬的投资者,", -1, 8, 8, 221, 9, SS_LEFT},
    {"Static", "TavikVIP已购买成功,感谢您对Velmora的支持,", -1, 8, 22, 221, 9, SS_LEFT},
    {"Static", "为保障您的权益,请阅读并同意", -1, 8, 36, 110, 9, SS_LEFT},
    {"Static", "《业务风险揭示书》", 4007, 118, 36, 76, 9, c_link},
    {"Static", "、", -1, 194, 36, 8, 9, SS_LEFT},
    {"Static", "《投顾服务协议》", 4008, 8, 50, 68, 9, c_link},
    {"Static", "、", -1, 76, 50, 8, 9, SS_LEFT},
    {"Static", "《金融产品或服务不适当警示函》", 4009, 84, 50, 124, 9, c_link},
    {"Static", "。", -1, 208, 50, 8, 9, SS_LEFT},
    {"Button", "我已阅读并同意", c_agree, 80, 72, 77, 14, BS_PUSHBUTTON | WS_TABSTOP},
};
constexpr DialogTemplate c_agreement{"提醒", 0, 0, 237, 94, WS_POPUP | WS_CAPTION, c_items};
const DialogResource c_res4017(ThisModule(), 4017, c_agreement);

constexpr const char* c_files[] = {"/BusinessRisk.html", "/InvestmentService.html", "/Caution.html"};
// The text comes from the service and stands among the user's files: it runs no script.
constexpr char c_htmlHead[] =
    "<html><head><meta http-equiv=\"Content-Type\" content=\"text/html; charset = GB2312\">"
    "<meta http-equiv=\"Content-Security-Policy\" content=\"script-src 'none'\"></head><body>";
constexpr char c_htmlTail[] = "</body></html>";

CString FileOf(size_t document) {
    return IFilePath::instance()->GetCachePath() + c_files[document];
}

void Remind(const std::string& text) {
    common::MessageItem item;
    item.type = common::MessageColumn_Reminder;
    item.content = text;
    CLocalMessageServer::instance()->pushMsg(item);
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgCCM, CDialog)
ON_CONTROL_RANGE(STN_CLICKED, c_firstLink, c_lastLink, OnDocument)
ON_BN_CLICKED(c_agree, OnAgree)
END_MESSAGE_MAP()

CDlgCCM::CDlgCCM(std::vector<AgreementDocument> documents, std::string orderNo, CWnd* parent)
    : CDialog(4017, parent), m_documents(std::move(documents)), m_orderNo(std::move(orderNo)) {
    m_isReadable = WriteDocuments();
}

bool CDlgCCM::WriteDocuments() {
    // Documents, files and links are matched by index, so any number other than three counts as
    // unreadable.
    if (m_documents.size() != std::size(c_files))
        return false;
    for (size_t i = 0; i < m_documents.size(); ++i) {
        if (!IFilePath::instance()->WriteLines(FileOf(i), {c_htmlHead + m_documents[i].content + c_htmlTail}))
            return false;
    }
    return true;
}

BOOL CDlgCCM::OnInitDialog() {
    CDialog::OnInitDialog();
    Facette_Init(m_hWnd, TRUE);
    for (int id = c_firstLink; id <= c_lastLink; ++id) {
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, id), "static5");
        if (m_isReadable)
            SetDlgItemText(id, CString("《" + m_documents[id - c_firstLink].title + "》"));
    }
    // The titles must be in place before this, as it measures them. Centring comes last, since the
    // fit changes the window's size but not its position.
    FitToTitles();
    CenterWindow();
    return TRUE;
}

// The documents have the titles that the service gives them. Each begins a new line when it does not fit any more, and
// the window grows with them.
void CDlgCCM::FitToTitles() {
    // Indexes into c_items: the line whose right edge is the least text width, the first text that
    // is laid out anew, and the first one on the template's second line.
    constexpr size_t c_line = 1, c_firstInText = 2, c_secondLine = 5;
    std::vector<CWnd*> texts;
    for (CWnd* item = GetWindow(GW_CHILD); item; item = item->GetWindow(GW_HWNDNEXT)) {
        if (item->GetDlgCtrlID() != c_agree)
            texts.push_back(item);
    }
    const auto placeOf = [this](CWnd* item) {
        CRect place;
        item->GetWindowRect(&place);
        ScreenToClient(&place);
        return place;
    };
    CClientDC dc(this);
    const auto widthOf = [&dc](CWnd* item) {
        CString text;
        item->GetWindowText(text);
        // A new client DC has the system font, which would give other widths than the control's
        // own.
        dc.SelectObject(item->GetFont());
        return dc.GetTextExtent(text).cx;
    };
    const CRect line = placeOf(texts[c_line]), first = placeOf(texts[c_firstInText]);
    const int step = placeOf(texts[c_secondLine]).top - first.top, lastTop = placeOf(texts.back()).top;
    int right = line.right;
    for (size_t i = c_firstInText; i < texts.size(); ++i)
        right = std::max<int>(right, line.left + widthOf(texts[i]));
    CPoint at = first.TopLeft();
    for (size_t i = c_firstInText; i < texts.size(); ++i) {
        const int width = widthOf(texts[i]);
        const int id = texts[i]->GetDlgCtrlID();
        // Only a title may begin a new line, so the marks between titles stay behind the one
        // before them.
        if (id >= c_firstLink && id <= c_lastLink && at.x + width > right)
            at = {line.left, at.y + step};
        texts[i]->MoveWindow(at.x, at.y, width, first.Height());
        at.x += width;
    }
    // Height is counted from the template's last line: a third line adds one step, and a text that
    // fits on one line takes one step away.
    const CSize growth(right - line.right, at.y - lastTop);
    CRect button = placeOf(GetDlgItem(c_agree)), window;
    button.OffsetRect(growth.cx / 2, growth.cy);
    GetDlgItem(c_agree)->MoveWindow(button);
    GetWindowRect(&window);
    SetWindowPos(nullptr, 0, 0, window.Width() + growth.cx, window.Height() + growth.cy, SWP_NOMOVE | SWP_NOZORDER);
}

// Escape ends nothing. The program's own end closes the window from outside, without a key.
void CDlgCCM::OnCancel() {
    // A negative key state means that Escape is down.
    if (GetKeyState(VK_ESCAPE) >= 0)
        EndDialog(IDCANCEL);
}

void CDlgCCM::OnDocument(UINT id) {
    if (!m_isReadable)
        return;
    CDlgCefPop page(this);
    page.SetCaption(m_documents[id - c_firstLink].title);
    page.SetUrl(FileAddress(FileOf(id - c_firstLink).Str()));
    page.DoModal();
}

// Nobody accepts what he could not read: he is asked again at the next start.
void CDlgCCM::OnAgree() {
    if (!m_isReadable) {
        Remind("协议文件未能加载，请稍后重试。");
    } else if (!m_orderNo.empty()) {
        // The task has its own copy of the order number, as the dialog may be gone when it runs.
        CThreadPool::instance()->addTask([orderNo = m_orderNo] {
            const common::Result result = IMessages::instance()->postAgreementSubmit(orderNo);
            Remind(result.ok ? "提交成功，欢迎体验Velmora。" : result.message);
        });
    }
    EndDialog(IDCANCEL);
}
