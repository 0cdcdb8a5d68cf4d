/*
 * Collects news items about one security from a web service and shows the page of the selected one
 * below the list. Fill starts three requests, one for each kind, and each adds its items and
 * redraws the list when it comes back, in any order. Selecting a row leads through OnItemChanged
 * to ShowPage. The address in m_shown ties the two halves together: it keeps the selection across
 * redraws and stops the same page from loading twice.
 */
#include "tools/stocks/RelatedInfoDlg.h"

#include <algorithm>

#include "config/QuoteSys.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/ServiceReply.h"
#include "outside/sharedon/Url.h"
#include "platform/text/Language.h"

namespace {

constexpr DialogItem c_items[] = {
    item::List(CRelatedInfoDlg::c_listId, 7, 7, 446, 104, LVS_OWNERDATA | LVS_SINGLESEL),
    {"Static", "", CRelatedInfoDlg::c_pageId, 7, 116, 446, 176, WS_BORDER},
    item::Label("", 7, 301, 380, CRelatedInfoDlg::c_stateId),
    item::Button("关闭", IDCANCEL, 403, 298),
};
constexpr DialogTemplate c_template{"信息地雷", 0, 0, 460, 319, item::c_dialog | WS_CLIPCHILDREN, c_items};
const DialogResource c_resource(ThisModule(), CRelatedInfoDlg::IDD, c_template);

}  // namespace

// Appends to out. Entries without a title are skipped, and an address that is not a web address is
// stored as empty. A good reply without entries is still true, so its kind is not reported as
// missing.
bool ReadRelatedItems(const CString& reply, const CString& kind, std::vector<RelatedItem>& out) {
    const ServiceReply answer = readServiceReply(reply);
    if (!answer.result.ok)
        return false;
    for (const Json::Value& entry : JsonMember(answer.reply, "result")) {
        const std::string title = JsonText(entry, "title"), address = JsonText(entry, "url");
        // Ten characters are the length of a YYYY-MM-DD date and cut off a time behind it.
        if (!title.empty())
            out.push_back({kind, CString(JsonText(entry, "info_publ_date")).Left(10), title,
                           IsWebAddress(address) ? address : ""});
    }
    return true;
}

BEGIN_MESSAGE_MAP(CRelatedInfoDlg, CPlainDialog)
ON_NOTIFY(LVN_ITEMCHANGED, c_listId, OnItemChanged)
END_MESSAGE_MAP()

void CRelatedInfoDlg::Run(const common::CodeProperty& security, CWnd* parent) {
    if (security.code.market != common::MARKET_SH && security.code.market != common::MARKET_SZ)
        return tools::Tell("暂无数据！");
    CRelatedInfoDlg(security, parent).DoModal();
}

void CRelatedInfoDlg::Fill() {
    SetWindowText(text::InUsersCharacters("信息地雷 - %s", tools::NameOf(m_security)));
    m_list.Take(*this, c_listId, {{"日期", 14}, {"类型", 8}, {"标题", 78}});
    // Stands before the requests, whose results replace it.
    SetDlgItemText(c_stateId, text::InUsersCharacters("正在获取数据..."));
    Request(1, "新闻");
    Request(2, "公告");
    Request(3, "研报");
}

void CRelatedInfoDlg::Request(int type, const CString& kind) {
    auto* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    const CString base = settings ? settings->GetStockNewsUrl() : CString();
    Json::Value body;
    body["stockCode"] = JsonFromGbk(m_security.code.toString());
    body["pageIndex"] = "1";
    body["pageSize"] = "50";
    body["type"] = std::to_string(type);

    // Counted before the work starts; the inner lambda takes it back whether the request succeeded
    // or not.
    ++m_pending;
    // The outer lambda works on copies and its own locals. The members are changed in the inner
    // one.
    InBackground(GetMailbox(), [=, this] {
        CString reply;
        std::vector<RelatedItem> items;
        // Without a base address nothing is sent, and the kind counts as missing.
        const bool isGood =
            !base.IsEmpty() &&
            HttpHelper::getInstance()->post(base + "/stockNewsNoticeReport/list", WriteJson(body), reply) &&
            ReadRelatedItems(reply, kind, items);
        return [=, this] {
            --m_pending;
            if (!isGood)
                m_missing += (m_missing.IsEmpty() ? "" : "、") + kind;
            m_items.insert(m_items.end(), items.begin(), items.end());
            ShowItems();
        };
    });
}

// What has come is shown at once; a line that the user is reading stays chosen.
void CRelatedInfoDlg::ShowItems() {
    // Newest first, compared as text. The sort is stable, so items of one date keep their order
    // when later replies are added.
    std::ranges::stable_sort(m_items, std::greater(), &RelatedItem::date);
    CRowList::Rows rows;
    // While replies are pending no row is chosen by default, which avoids loading a page for a row
    // that newer items may push down. After the last reply it is the first row, unless the page on
    // show is found in the list.
    int chosen = m_pending == 0 ? 0 : -1;
    for (const RelatedItem& item : m_items) {
        if (!m_shown.IsEmpty() && item.address == m_shown)
            chosen = static_cast<int>(rows.size());
        rows.push_back({item.date, item.kind, item.title});
    }
    m_list.Show(std::move(rows));
    m_list.Select(chosen);
    if (!m_missing.IsEmpty())
        SetDlgItemText(c_stateId, text::InUsersCharacters("未能获取%s", m_missing));
    else if (m_pending == 0)
        SetDlgItemText(c_stateId, m_items.empty() ? text::InUsersCharacters("暂无数据！") : CString());
}

void CRelatedInfoDlg::OnItemChanged(NMHDR*, LRESULT*) {
    // No selection gives -1, which as size_t is larger than any list.
    if (const size_t row = m_list.SelectedRow(); row < m_items.size())
        ShowPage(m_items[row].address);
}

// The browser is slow to start, so it comes with the first page.
void CRelatedInfoDlg::ShowPage(const CString& address) {
    // Each redraw selects the row again; without this the page would reload under the reader.
    if (address == m_shown)
        return;
    m_shown = address;
    // The placeholder control lends its place to the browser. Its rectangle comes in screen
    // coordinates and must be converted, because MoveWindow expects those of the parent. If
    // creation fails, the next page tries again.
    if (!m_page.m_hWnd && m_page.Create(CShowHtmlDlg::IDD, this)) {
        CRect place;
        GetDlgItem(c_pageId)->GetWindowRect(&place);
        GetDlgItem(c_pageId)->ShowWindow(SW_HIDE);
        ScreenToClient(&place);
        m_page.MoveWindow(&place);
        m_page.ShowWindow(SW_SHOWNA);
    }
    m_page.Navigate(address.IsEmpty() ? CString("about:blank") : address);
    m_list.SetFocus();  // the page has taken it
}
