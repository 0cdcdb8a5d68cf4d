#pragma once

#include <optional>

#include "app/MainWnd.h"
#include "trade/TradeData.h"
#include "trade/channel/UiThread.h"
#include "trade/data/PagedAnswer.h"
#include "trade/data/QueryLine.h"
#include "trade/model/Request.h"

// A query whose answer an account keeps.
struct StandingQuery {
    int kind;
    int requestNo;
    DWORD pause;       // milliseconds from the end of one load to the start of the next
    bool startsEmpty;  // there is a list, without rows, before the first load
};

// Keeps the answer of one standing query. It is loaded page by page; readers see the former one until it is whole.
class CTradeDataMng : public IVQNotify {
public:
    CTradeDataMng(const StandingQuery& query, ITradeDataCore& core, IQueryLine& line);
    virtual ~CTradeDataMng();

    IDataList* GetList() const { return m_current.get(); }
    int GetListLine() const { return m_currentLine; }
    uint64_t GetListTime() const { return m_currentTime; }

    // While a load runs, or too soon after one, it answers 1 and loads later: what led to the wish may be newer than
    // the list that is coming.
    virtual int Refresh(int synchronous);
    void ForgetRows();     // and a load that has begun
    void OnItemChanged();  // a load that runs would undo the change: another one follows it
    void OnVQNotify(int type, LPARAM request) override;

protected:
    virtual void OnLoaded() { m_core.NotifyAll(m_query.kind); }  // there is a new list
    bool Send(Held<ICommQuery> query, int type);                 // asynchronously; it comes back to OnVQNotify
    ITradeDataCore& Core() const { return m_core; }
    int Kind() const { return m_query.kind; }

private:
    enum class Progress { Failed, More, Complete };
    enum class Again { IfWanted, Soon, Later };
    struct Load {
        CString number;  // its pages carry it: those of a load that was given up can still come
        CPagedAnswer answer;
        int line;  // the account's when it began
        uint64_t time;
        DWORD sentAt = 0;
    };

    int Start(bool synchronous);
    int LoadAtOnce();
    int SendPage();
    Held<ICommQuery> NextPageQuery();
    bool GivesUpAfter(const ICommQuery& refused);
    Progress TakePage(ICommQuery& query);
    void Complete();
    void Fail(Again again);
    void LoadLater(DWORD milliseconds);

    const StandingQuery m_query;
    ITradeDataCore& m_core;
    IQueryLine& m_line;
    Held<IDataList> m_current;
    std::vector<Held<IDataList>> m_forgotten;  // listeners may point into these until they are told the next list
    int m_currentLine = 0;
    uint64_t m_currentTime = 0;
    std::optional<Load> m_load;
    int m_lastLoad = 0;
    std::optional<DWORD> m_completedAt;
    bool m_wanted = false;  // a further load, after the one that runs
    int m_failures = 0;     // since the last wish
    COneShotTimer m_later;
};
