#pragma once

#include <set>
#include <utility>

#include "trade/model/Request.h"

// The answer to a query that comes page by page. Each page is asked for with the mark of the last row before it.
class CPagedAnswer {
public:
    explicit CPagedAnswer(int pageSize) : m_pageSize(pageSize) {}

    void AskNext(ICommQuery& query);  // makes it ask for the next page
    void Take(Held<IDataList> page);

    // A broker that knows no pages sends full ones without end. Then there is no next one, and the answer is not whole.
    bool HasNext() const { return !m_isWhole && !m_asked.contains(m_position); }
    bool IsWhole() const { return m_isWhole; }
    Held<IDataList> TakeRows() { return std::move(m_rows); }

private:
    int m_pageSize;
    bool m_isWhole = false;
    CString m_position;
    std::set<CString> m_asked;
    Held<IDataList> m_rows;
};
