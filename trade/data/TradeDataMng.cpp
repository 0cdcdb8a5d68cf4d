#include "trade/data/TradeDataMng.h"

#include <algorithm>
#include <string>
#include <utility>

#include "outside/sharedon/TimeLimits.h"
#include "trade/model/Catalogue.h"

namespace {

constexpr DWORD c_giveUpAfter = 30000;
constexpr DWORD c_pauseAfterFailure = 1000;
constexpr DWORD c_pauseAfterRefusal = 30000;
constexpr int c_promptTries = 3;  // after these the pause doubles
constexpr int c_mostDoublings = 5;
constexpr int c_pageType = 0;

}  // namespace

CTradeDataMng::CTradeDataMng(const StandingQuery& query, ITradeDataCore& core, IQueryLine& line)
    : m_query(query),
      m_core(core),
      m_line(line),
      m_current(query.startsEmpty ? NewAnswerList(query.requestNo) : nullptr) {}

CTradeDataMng::~CTradeDataMng() {
    m_line.Forget(this);
}

int CTradeDataMng::Refresh(int synchronous) {
    m_failures = 0;
    return Start(synchronous);
}

void CTradeDataMng::ForgetRows() {
    m_load.reset();
    m_completedAt.reset();
    m_currentLine = 0;
    m_currentTime = 0;
    if (m_current)
        m_forgotten.push_back(std::exchange(m_current, Held<IDataList>(NewAnswerList(m_query.requestNo))));
}

void CTradeDataMng::OnItemChanged() {
    if (m_load)
        m_wanted = true;
}

int CTradeDataMng::Start(bool synchronous) {
    const DWORD now = m_line.Now();
    if (m_load && now - m_load->sentAt <= c_giveUpAfter) {
        m_wanted = true;
        return 1;
    }
    if (m_completedAt && now - *m_completedAt < m_query.pause) {
        LoadLater(m_query.pause - (now - *m_completedAt));
        return 1;
    }
    m_wanted = false;
    m_later.Stop();
    m_load = Load{std::to_string(++m_lastLoad), CPagedAnswer(m_line.GetPageSize()), m_line.GetConnectHandle(),
                  SteadyClock::Now()};
    return synchronous ? LoadAtOnce() : SendPage();
}

// Nothing that nobody has just asked for may bring a login about; the next login loads the lists anyway.
void CTradeDataMng::LoadLater(DWORD milliseconds) {
    m_later.Start(static_cast<int>(milliseconds), [this] {
        if (m_line.IsOnline())
            Start(false);
    });
}

Held<ICommQuery> CTradeDataMng::NextPageQuery() {
    Held<ICommQuery> query = RequestAs<ICommQuery>(NewRequest(m_query.requestNo));
    query->SetUserKey(m_load->number);
    m_load->answer.AskNext(*query);
    m_load->sentAt = m_line.Now();
    return query;
}

int CTradeDataMng::LoadAtOnce() {
    Progress progress = Progress::More;
    while (progress == Progress::More) {
        const Held<ICommQuery> query = NextPageQuery();
        progress = m_line.Execute(query.get()) ? TakePage(*query) : Progress::Failed;
        if (progress == Progress::Failed && GivesUpAfter(*query))
            return 0;
    }
    if (progress == Progress::Failed) {
        Fail(Again::IfWanted);
        return 0;
    }
    Complete();
    return 1;
}

int CTradeDataMng::SendPage() {
    if (Send(NextPageQuery(), c_pageType))
        return 1;
    Fail(Again::IfWanted);
    return 0;
}

bool CTradeDataMng::Send(Held<ICommQuery> query, int type) {
    query->SetNotifyCallback(this);
    query->SetNotifyParam(type);
    if (!m_line.Execute(query.get()))
        return false;
    query.release();
    return true;
}

void CTradeDataMng::OnVQNotify(int, LPARAM request) {
    const Held<ICommQuery> query = RequestAs<ICommQuery>(RequestOfNotify(request));
    if (!query || !m_load || query->GetUserKey() != m_load->number)
        return;
    if (GivesUpAfter(*query))
        return;
    // A refusal has a code, and may stand for a while. An answer that was lost or damaged on its way has none.
    if (!query->GetResult())
        return Fail(query->GetResultCode().IsEmpty() ? Again::Soon : Again::Later);
    switch (TakePage(*query)) {
        case Progress::Failed:
            return Fail(Again::IfWanted);
        case Progress::Complete:
            return Complete();
        case Progress::More:
            SendPage();
    }
}

// Each query carries the password. Once it was changed elsewhere, the broker would lock the account after a few.
bool CTradeDataMng::GivesUpAfter(const ICommQuery& refused) {
    if (refused.GetResult() || refused.GetResultCode().IsEmpty() || refused.GetResultText().Find("密码") < 0)
        return false;
    m_load.reset();
    m_wanted = false;
    m_line.GiveUp();
    return true;
}

CTradeDataMng::Progress CTradeDataMng::TakePage(ICommQuery& query) {
    Held<IDataList> page = query.TakeAnswerList();
    if (!page)
        return Progress::Failed;
    m_load->answer.Take(std::move(page));
    if (m_load->answer.IsWhole())
        return Progress::Complete;
    return m_load->answer.HasNext() ? Progress::More : Progress::Failed;
}

void CTradeDataMng::Complete() {
    // Listeners that are not yet told still point into the former list.
    const Held<IDataList> former = std::exchange(m_current, m_load->answer.TakeRows());
    const auto forgotten = std::exchange(m_forgotten, {});
    m_currentLine = m_load->line;
    m_currentTime = m_load->time;
    m_load.reset();
    m_completedAt = m_line.Now();
    if (m_wanted)
        LoadLater(m_query.pause);
    OnLoaded();
}

// It does not give up while the line stands: no push would tell again what has changed.
void CTradeDataMng::Fail(Again again) {
    m_load.reset();
    if (m_wanted || again == Again::Soon)
        LoadLater(c_pauseAfterFailure << std::clamp(++m_failures - c_promptTries, 0, c_mostDoublings));
    else if (again == Again::Later)
        LoadLater(c_pauseAfterRefusal);
}
