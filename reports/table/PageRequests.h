#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "helpers/quotes/WindowFeed.h"
#include "reports/Services.h"

// One sorted page of a list, as the server is asked for it.
struct PageRequest {
    int pageSize = 50;
    int pageIndex = -1;
    int sortField = common::FieldType_Unsorted;  // while it is this, nothing is asked for
    int direction = common::SORT_KEEP;
    CodeList codes;
    bool isAsListed = false;  // the codes themselves say what stands on it

    bool operator==(const PageRequest&) const = default;
    void Cover(int top, int rows);  // the smallest page that holds all these data rows
};

// The page of a live table that is on screen: one request at a time. `arrived` tells of its rows, `completed` of their
// figures from after the close, which come behind them.
class CPageRequests : private IQuoteWrapperCallBacker {
public:
    CPageRequests(std::function<void()> arrived, std::function<void()> completed)
        : m_arrived(std::move(arrived)), m_completed(std::move(completed)) {}

    bool Ask(const PageRequest& page);  // instead of the one before; false when nothing new was to ask
    void Renew();                       // the next one is sent although it was answered
    void Cancel();

    bool IsOpen() const { return m_page.has_value(); }
    const PageRequest& Page() const { return *m_page; }
    bool Holds(int top, int rows) const;
    int FirstRow() const { return m_firstRow; }  // of the table
    const std::vector<TableQuoteEx>& Rows() const { return m_rows; }
    bool HasRowsToCome() const;  // maybe before those that are there; not for ever, as while a server is out
    void FollowAfterHours();     // of those rows that trade then; once until others come

private:
    void onQuoteRTableQuoteEx(int id, const common::Result&, const std::vector<TableQuoteEx>& rows) override;

    const std::function<void()> m_arrived, m_completed;
    std::optional<PageRequest> m_page;
    int m_id = -1, m_afterHoursId = -1;
    int m_firstRow = 1;
    std::vector<TableQuoteEx> m_rows;
    bool m_hasRowsToCome = false;
    std::optional<DWORD> m_answeredAt;  // first
    std::set<common::CodeID> m_afterHoursCodes;
    const std::shared_ptr<IQuoteWrapper> m_quotes = IQuoteWrapper::create();
    CWindowFeed m_feed{*this, m_quotes};
};
