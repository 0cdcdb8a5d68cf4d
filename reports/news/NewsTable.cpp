#include "reports/news/NewsTable.h"

#include <utility>

#include "outside/sharedon/Url.h"
#include "platform/mfc/Wnd.h"
#include "reports/Services.h"
#include "web/Webpane.h"

CNewsTable::CNewsTable() {
    SetStyle(TABLE_SHARE_WIDTH);
    CreateVerScroll(289);
    SetColCount(1);
    SetRowHeight(22);
}

void CNewsTable::ShowNews(std::vector<NewsRow> news) {
    if (std::exchange(m_isAnswered, true) && news == m_news)
        return;
    m_news = std::move(news);
    BuildTable();
}

void CNewsTable::AwaitNews() {
    if (std::exchange(m_isAnswered, false)) {
        m_news.clear();
        BuildTable();
    }
}

void CNewsTable::BuildTable() {
    const TextWidth widthOf = TableTextWidth();
    RemoveAllCell();
    int index = 0;
    for (const NewsRow& row : m_news) {
        CRowItems items;
        FillItems(row, widthOf, items);
        CreateCell(items, CELL_DOTTED_HORIZONTAL, index++);
    }
    SetRowCount(index + 1);
    InValidate(nullptr, FALSE);
}

BOOL CNewsTable::SetRect(CRect rect) {
    const BOOL changed = CDrawTableBase::SetRect(rect);
    if (changed && rect.Height() > 0)
        BuildTable();
    return changed;
}

int CNewsTable::MouseDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    if (!CDrawTableBase::MouseDown(flags, point, mouse) || GetNowCellID() < 0 || GetNowCellID() >= std::ssize(m_news) ||
        !m_pRegionNode)
        return 0;
    MarkRow(GetNowCellID());
    // The address comes from a server: it must not lead to a file of this machine.
    const std::string address = PageAddress(m_news[GetNowCellID()]);
    auto* browser = FindService<IWebpane>("Webpane.MainInterface");
    if (browser && IsWebAddress(address))
        browser->ShowWebDialog(CWnd::FromHandle(m_pRegionNode->GetHWnd()), PageCaption(), address.c_str());
    return 0;
}

void CNewsTable::MarkRow(int row) {
    SetCellType(std::exchange(m_markedRow, row), 0, CELL_HIGHLIGHT);
    SetCellType(row, CELL_HIGHLIGHT, 0);
    InValidate(nullptr, FALSE);
}

int CNewsTable::Draw(CDC* dc) {
    if (!CDrawTableBase::Draw(dc))
        return 0;
    if (!m_news.empty())
        return 1;
    DrawNotice(dc, m_isAnswered ? "暂无信息" : "正在加载", c_font, c_color);
    return 0;
}
