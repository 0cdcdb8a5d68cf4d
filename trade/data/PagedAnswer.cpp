#include "trade/data/PagedAnswer.h"

void CPagedAnswer::AskNext(ICommQuery& query) {
    query.SetRequestNum(m_pageSize);
    query.SetPositionStr(m_position);
    m_asked.insert(m_position);
}

void CPagedAnswer::Take(Held<IDataList> page) {
    const int count = page->GetCount();
    const IDataItem* last = page->GetAt(count - 1);
    m_position = last ? last->GetPositionStr() : CString();
    m_isWhole = count < m_pageSize;
    if (!m_rows) {
        m_rows = std::move(page);
    } else if (m_isWhole || m_position.IsEmpty() || HasNext()) {  // else it is a page that came before
        m_rows->AppendList(page.get(), 0);
        page->DetachAll();
    }
}
