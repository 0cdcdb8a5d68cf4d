/*
 * Holds a chart's formulas and calculates them on the chart's bars in m_source, or on a longer
 * history in m_all when a formula looks far back. CalcItem leads the way: WaitForData runs the
 * server fetches without the lock, then CalcFromBeginning calculates under it. m_subject is raised
 * when the security or period changes or all is reset, so that CalcItem notices that it waited for
 * the wrong data and starts over. Changes to the set of formulas go through a queue that each
 * CGuard works off while it has the lock.
 */
#include "formula/engine/FormulaCalc.h"

#include <algorithm>
#include <array>
#include <utility>

#include "diagram/foundation/TechLineData.h"
#include "formula/engine/LookBack.h"
#include "formula/engine/LostCalls.h"
#include "formula/service/IndexNotify.h"
#include "platform/system/WaitedWork.h"

namespace {

// A dividend changes all earlier prices. The first bar that both have tells, unless it is still running.
bool HaveSameAdjustment(const CCalcDataSource& a, const CCalcDataSource& b) {
    // Walks both lists in step, oldest bar first, and moves on whichever is behind. With times 1,
    // 2, 3 and 2, 3, 4 the first list moves to 2, and open and close are compared there. The `+ 1`
    // keeps the last bar of either list out, and lists without a common bar count as equal.
    int atA = 0, atB = 0;
    while (atA + 1 < a.GetBarCount() && atB + 1 < b.GetBarCount()) {
        const uint64_t timeA = a.GetBarTime(atA), timeB = b.GetBarTime(atB);
        if (timeA == timeB)
            return std::ranges::all_of(std::array{QUOTE_OPEN, QUOTE_CLOSE}, [&](unsigned short field) {
                return a.GetSeries(field)[atA] == b.GetSeries(field)[atB];
            });
        ++(timeA < timeB ? atA : atB);
    }
    return true;
}

}  // namespace

// Holds the calculator's lock. Changes that came in the meantime are done before it is let go; the loop catches those
// that come between the last look at the queue and the unlocking.
class CFormulaCalc::CGuard {
public:
    // Without `wait` the lock may be busy; the guard then owns nothing, and its destructor does
    // nothing.
    explicit CGuard(CFormulaCalc& calc, bool wait = true) : m_calc(calc) {
        m_owns = wait ? (calc.m_lock.lock(), true) : calc.m_lock.try_lock();
        if (m_owns)
            DoChanges();
    }
    ~CGuard() {
        while (m_owns) {
            DoChanges();
            m_calc.m_lock.unlock();
            // If try_lock fails here, the thread that has the lock now works off the queue itself.
            m_owns = HasChanges() && m_calc.m_lock.try_lock();
        }
    }
    CGuard(const CGuard&) = delete;
    CGuard& operator=(const CGuard&) = delete;

private:
    bool HasChanges() {
        const std::lock_guard lock(m_calc.m_queueLock);
        return !m_calc.m_changes.empty();
    }
    void DoChanges() {
        for (;;) {
            std::function<void()> change;
            {
                const std::lock_guard lock(m_calc.m_queueLock);
                if (m_calc.m_changes.empty())
                    return;
                change = std::move(m_calc.m_changes.front());
                m_calc.m_changes.pop_front();
            }
            // Runs under the calculator's lock but without m_queueLock, so other threads can queue
            // more while a change is at work.
            change();
        }
    }

    CFormulaCalc& m_calc;
    bool m_owns;
};

// m_references works on the chart's bars, m_allReferences on the long history. The later members
// read m_services after `services` was moved into it, so it must be declared before them.
CFormulaCalc::CFormulaCalc(IIndexNotify* listener, Services services)
    : m_listener(listener),
      m_services(std::move(services)),
      m_source(m_services.quotes),
      m_references(*m_services.store, m_services.quotes, m_source),
      m_all(m_services.quotes),
      m_allReferences(*m_services.store, m_services.quotes, m_all) {}

CFormulaCalc::~CFormulaCalc() {
    CIndexListenParam param{CString(), INDEX_TECHNICAL, this};
    SendIndexNotify(NOTIFY_LISTENER_GONE, &param);
}

// Does not wait for a calculation that is under way: if the lock is free the change is done at
// once, else by the thread that has it. The inner block must let go of m_queueLock first, because
// the guard takes it again to read the queue.
void CFormulaCalc::Queue(std::function<void()> change) {
    {
        const std::lock_guard lock(m_queueLock);
        m_changes.push_back(std::move(change));
    }
    const CGuard guard(*this, false);
}

int CFormulaCalc::AddIndex(const CString& name, int indexType, const std::vector<double>& paramValues) {
    // The lambda has its own copies of key and parameters, since it may run after this call has
    // returned.
    Queue([this, key = Key(indexType, name), paramValues] { AddItem(key, paramValues); });
    if (m_listener) {
        CIndexListenParam param{name, indexType, this};
        SendIndexNotify(NOTIFY_LISTEN, &param);
    }
    return 1;
}

void CFormulaCalc::AddItem(const Key& key, const std::vector<double>& paramValues) {
    std::unique_ptr<CFormulaCalcItem>& item = m_items[key];
    if (!item) {
        const std::lock_guard lock(*m_services.store);
        const CIndexFormula* formula = m_services.store->FindReferred(key.second, key.first);
        if (!formula) {
            // The lookup with [] has already made an empty entry. Left in the map, it would make
            // HasIndex say yes and give ResetAll a null item.
            m_items.erase(key);
            return;
        }
        item = std::make_unique<CFormulaCalcItem>(formula->Clone(), m_services.specialNames
                                                                        ? m_services.specialNames(key.second, key.first)
                                                                        : CSpecialNameIndex());
    }
    // Reached for a formula that was already held, too: adding it again only changes its
    // parameters.
    item->GetFormula().SetParamValues(paramValues);
}

void CFormulaCalc::RemoveIndex(const CString& name, int indexType) {
    Queue([this, key = Key(indexType, name)] { m_items.erase(key); });
    CIndexListenParam param{name, indexType, this};
    SendIndexNotify(NOTIFY_LISTEN_END, &param);
}

bool CFormulaCalc::PrepareData(const common::KlineRequest& request) {
    CCalcDataSource::Fetch fetch;
    {
        const CGuard guard(*this);
        fetch = m_source.FetchBars(request);
    }
    // The server is waited for without the lock, so that other calls can go on. PrepareData then
    // takes the bars under the lock.
    fetch();
    const CGuard guard(*this);
    // m_all was joined with the chart's former bars, so FillAll has to join it anew.
    m_isAllFilled = false;
    return m_source.PrepareData(request);
}

void CFormulaCalc::SetRequest(const common::CodeProperty& code, short period, const std::vector<common::KlineBar>& bars,
                              int adjustKind, const CustomPeriod& custom) {
    const CGuard guard(*this);
    Follow(code, period, adjustKind, custom);
    m_source.SetBars(bars);
}

bool CFormulaCalc::SetCodeInfo(const common::CodeProperty& code, short period, int adjustKind) {
    const CGuard guard(*this);
    // Raised even if the security stays the same, so that a calculation that is waiting begins
    // again. SetRequest leaves this to Follow, which raises it only when something differs.
    ++m_subject;
    Follow(code, period, adjustKind, {});
    return true;
}

// All bars outlive a new beginning with the same security: a chart that is zoomed out begins anew.
void CFormulaCalc::Follow(const common::CodeProperty& code, short period, int adjustKind, const CustomPeriod& custom) {
    const common::TermInfo length = PeriodToKlineType(period, custom);
    const bool isOther = m_source.SetCodeInfo(code, period, adjustKind, length);
    m_all.SetCodeInfo(code, period, adjustKind, length);
    m_isAllFilled = false;
    if (!isOther)
        return;
    ++m_subject;
    // Nothing of the long history has been fetched for the new security, and it may once more be
    // asked for anew if the prices do not match.
    m_fetched = 0;
    m_isAskedAnew = false;
    m_all.Clear();
    m_allReferences.Clear();
}

unsigned short CFormulaCalc::GetPeriod() {
    const CGuard guard(*this);
    return static_cast<unsigned short>(m_source.GetPeriod());
}

// The caller must hold a CGuard and use the pointer only as long as that lives: a queued change
// can erase the item or replace its formula.
CFormulaCalcItem* CFormulaCalc::FindItem(const CString& name, int indexType) {
    const auto found = m_items.find({indexType, name});
    return found == m_items.end() ? nullptr : found->second.get();
}

int CFormulaCalc::GetLineCount(const CString& name, int indexType) {
    const CGuard guard(*this);
    CFormulaCalcItem* item = FindItem(name, indexType);
    return item && item->GetFormula().GetCompiled() ? item->GetFormula().GetCompiled()->GetCount() : 0;
}

CString CFormulaCalc::GetIndexTitle(const CString& name, int indexType) {
    const CGuard guard(*this);
    CFormulaCalcItem* item = FindItem(name, indexType);
    return item ? item->GetFormula().GetTitle() : name;
}

bool CFormulaCalc::HasIndex(const CString& name) {
    const CGuard guard(*this);
    for (const auto& [key, item] : m_items) {
        if (key.second == name)
            return true;
    }
    return false;
}

bool CFormulaCalc::AsksServers(const CString& name, int indexType) {
    const CGuard guard(*this);
    CFormulaCalcItem* item = FindItem(name, indexType);
    if (!item)
        return false;
    // FillAll can also fail with the history already fetched, when no bars came or the prices do
    // not match. Then only the formula's own fetches decide.
    if (BeginningOf(*item) == Beginning::ofAllBars && !FillAll(Beginning::ofAllBars) && !IsAllFetched())
        return true;
    return !m_references.FindFetches(item->GetFormula()).empty();
}

// Chooses the bars to calculate on. FindLong gives the periods in which the formula looks far
// back, and only the chart's own period counts here. Minute points then start afresh each day;
// without a quote provider there is no long history to take.
CFormulaCalc::Beginning CFormulaCalc::BeginningOf(const CFormulaCalcItem& item) {
    if (!CLookBack(*m_services.store).FindLong(item.GetFormula(), m_source.GetPeriod()).contains(m_source.GetPeriod()))
        return Beginning::ofChart;
    if (m_source.GetPeriod() == PERIOD_MINUTE_POINTS)
        return Beginning::ofEachDay;
    // Of single trades the chart has all.
    return m_services.quotes && m_source.GetPeriod() != PERIOD_TICK ? Beginning::ofAllBars : Beginning::ofChart;
}

// Makes m_all ready and must run under the lock. False means that the history is not fetched yet,
// is empty, or has other prices than the chart; CalcItem decides whether another round can help.
bool CFormulaCalc::FillAll(Beginning beginning) {
    if (beginning == Beginning::ofEachDay) {
        // A full copy of the chart's bars, so that FindFetches sees the whole span; CalcEachDay
        // cuts it down to single days later.
        m_all.Cut(m_source, 0, m_source.GetBarCount());
        return true;
    }
    if (m_isAllFilled)
        return true;
    if (!IsAllFetched() || !m_all.PrepareData(m_all.BuildWholeRequest(GetWhole())))
        return false;
    if (!HaveSameAdjustment(m_all, m_source)) {
        // The first mismatch sets m_fetched to 0, which sends CalcItem round again to fetch the
        // history anew. The second leaves it, so the loop ends instead of asking for ever.
        if (!std::exchange(m_isAskedAnew, true)) {
            m_all.Clear();
            m_fetched = 0;
        }
        return false;  // else the chart's own are the old ones: they come anew, too
    }
    // Joined first and trimmed afterwards, so that the limit counts the chart's bars as well.
    m_all.ContinueWith(m_source);
    m_all.KeepWhole(GetWhole());
    return m_isAllFilled = true;
}

bool CFormulaCalc::CalcFromBeginning(CFormulaCalcItem& item) {
    const Beginning beginning = BeginningOf(item);
    if (beginning == Beginning::ofChart) {
        m_references.CalcFormula(item);
        return true;
    }
    if (!FillAll(beginning))
        return false;
    item.SetLines(beginning == Beginning::ofEachDay ? CalcEachDay(item) : CalcAllBars(item));
    return true;
}

std::vector<CIndexLine> CFormulaCalc::CalcEachDay(CFormulaCalcItem& item) {
    const std::vector<double>& dates = m_source.GetSeries(QUOTE_DATE);
    const int count = m_source.GetBarCount();
    std::vector<CIndexLine> lines;
    for (int first = 0, end = 0; first < count; first = end) {
        // The bars of a day lie side by side. With three bars of one day and two of the next, the
        // first pass covers 0 up to 3 and the second 3 up to 5, and each lands at its own place in
        // the lines.
        while (end < count && dates[end] == dates[first])
            ++end;
        m_all.Cut(m_source, first, end);
        m_allReferences.CalcFormula(item, first > 0);
        item.CopyLines(lines, count, first, end - first);
    }
    return lines;
}

// The newest figures are those of a short chart, however far this one was paged back: it is calculated with more bars
// for the older ones, and then again with fewer for the newest, which in a zigzag begin at a turn.
std::vector<CIndexLine> CFormulaCalc::CalcAllBars(CFormulaCalcItem& item) {
    const int count = m_source.GetBarCount(), most = GetWhole();
    std::vector<CIndexLine> lines;
    // The passes must go from large to small, since KeepWhole throws bars away. If GetWhole()
    // gives 24000, the first pass fills the newest 21000 bars and the second, with 12000 kept,
    // writes the newest 10500 again.
    for (int whole = most; whole >= CCalcDataSource::c_whole; whole /= 2) {
        m_all.KeepWhole(whole);
        m_allReferences.CalcFormula(item);
        // The offset lays the newest bar of m_all on the newest of the chart. It is negative when
        // m_all has more: 500 chart bars and 12000 in m_all give -11500.
        item.CopyLines(lines, count, count - m_all.GetBarCount(), CCalcDataSource::GetReach(whole));
    }
    m_isAllFilled = most == CCalcDataSource::c_whole;  // else the next formula would miss the older bars
    return lines;
}

// Works in two rounds, each of which collects its fetches under the lock and runs them without it.
// Returns the subject that it found at the start, for CalcItem to compare.
int CFormulaCalc::WaitForData(const CString& name, int indexType) {
    using Fetches = std::vector<std::function<void()>>;
    int subject = 0, whole = 0;
    const auto wait = [&](auto find) {
        Fetches fetches;
        {
            const CGuard guard(*this);
            CFormulaCalcItem* item = FindItem(name, indexType);
            if (subject == 0)
                subject = m_subject;
            // The lock was free between the rounds: the formula may be gone or the security
            // another. Then nothing more is asked for.
            if (item && subject == m_subject && !waits::WaitedWork::IsGivenUp())
                fetches = find(*item, BeginningOf(*item));
        }
        for (size_t i = 0; i < fetches.size() && !waits::WaitedWork::IsGivenUp(); ++i)
            fetches[i]();
    };
    // What else there is to ask for depends on where the bars begin.
    wait([&](CFormulaCalcItem&, Beginning beginning) {
        if (beginning != Beginning::ofAllBars || m_isAllFilled)
            return Fetches();
        whole = GetWhole();
        return Fetches{m_all.FetchBars(m_all.BuildWholeRequest(whole))};
    });
    wait([&](CFormulaCalcItem& item, Beginning beginning) {
        // Noted only now, when the first round's fetch has come through; had it been given up or
        // the security changed, this would not run. If that round asked for nothing, `whole` is
        // still 0 and the old figure stands.
        m_fetched = std::max(m_fetched, whole);
        if (beginning == Beginning::ofChart)
            return m_references.FindFetches(item.GetFormula());
        return FillAll(beginning) ? m_allReferences.FindFetches(item.GetFormula()) : Fetches();
    });
    return subject;
}

// Calls `use` while the lock is still held, so that no other thread can replace the item's lines
// before they are read.
bool CFormulaCalc::CalcItem(const CString& name, int indexType, const std::function<void(CFormulaCalcItem&)>& use) {
    for (;;) {
        const int subject = WaitForData(name, indexType);
        const CGuard guard(*this);
        if (waits::WaitedWork::IsGivenUp()) {
            m_fetched = 0;  // or a chart that comes back would wait for it with the lock
            return false;
        }
        if (subject != m_subject)
            continue;  // another one's data would be waited for with the lock
        CFormulaCalcItem* item = FindItem(name, indexType);
        if (!item || m_source.GetBarCount() == 0)
            return false;
        if (CalcFromBeginning(*item)) {
            use(*item);
            return true;
        }
        // Calculating failed though the history was fetched, so another round would bring nothing
        // new. If FillAll has just set m_fetched back, or the chart now needs a longer history,
        // the loop goes on.
        if (IsAllFetched())
            return false;
    }
}

int CFormulaCalc::Calc(const CString& name, int indexType) {
    return CalcItem(name, indexType, [](CFormulaCalcItem&) {});
}

int CFormulaCalc::GetDrawData(const CString& name, int indexType, std::vector<CTechLineData*>* lines) {
    return lines && CalcItem(name, indexType,
                             [&](CFormulaCalcItem& item) { FillDrawData(item.GetLines(), m_services.colors, *lines); });
}

bool CFormulaCalc::GetLineInfo(const CString& name, int indexType, std::vector<CTechLineData*>* lines) {
    const CGuard guard(*this);
    CFormulaCalcItem* item = FindItem(name, indexType);
    if (!lines || !item)
        return false;
    // Needs neither bars nor a calculation, so a chart can learn names and styles beforehand.
    item->CreateLines();
    FillLineInfo(item->GetLines(), *lines);
    const std::shared_ptr<const CVariableTable> table = item->GetFormula().GetCompiled();
    // Blanks the name of each line whose statement has a lost call. The statements looked up here
    // were written by FillLineInfo, so this must follow it.
    for (CTechLineData* line : *lines) {
        if (table && CLostCalls(*m_services.store).AreIn(*table, table->Lookup(line->statement)))
            line->name.Empty();
    }
    return true;
}

int CFormulaCalc::GetLineData(const CString& name, const CString& lineName, CCalcSeries* values) {
    const CGuard guard(*this);
    CFormulaCalcItem* item = FindItem(name, INDEX_TECHNICAL);
    const CCalcDataInfo* line = item && m_source.GetBarCount() > 0 ? item->GetLineResult(lineName) : nullptr;
    // Copied, because the item's own series may change as soon as the guard is gone. When the line
    // is not found, `values` stays as it was.
    if (line)
        *values = *line;
    return line != nullptr;
}

const std::vector<double>& CFormulaCalc::GetSeries(unsigned short fieldId) {
    return m_source.GetSeries(fieldId);
}

void CFormulaCalc::ResetAll() {
    const CGuard guard(*this);
    // A calculation that is waiting for data sees the new number and starts over.
    ++m_subject;
    m_isAskedAnew = m_isAllFilled = false;
    m_source.Clear();
    m_references.Clear();
    m_allReferences.Clear();
    for (const auto& [key, item] : m_items)
        item->ResetResults();
}

void CFormulaCalc::OnIndexChanged(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) {
    Queue([this, oldKey = Key(indexType, oldName), newKey = Key(indexType, newName)] {
        // Taking the node out lets its key change while the item itself stays. If the store does
        // not know the new name, the node dies with `held` and the formula is gone from the chart.
        auto held = m_items.extract(oldKey);
        if (held.empty())
            return;
        const std::lock_guard lock(*m_services.store);
        const CIndexFormula* formula = m_services.store->Lookup(newKey.second, newKey.first);
        if (!formula)
            return;
        held.mapped()->GetFormula().CopyFrom(*formula);
        held.mapped()->ResetResults();
        held.key() = newKey;
        // If the new key is already taken, the entry that is there stays and the renamed one is
        // dropped.
        m_items.insert(std::move(held));
    });
    // The listener is told right away, even if the queued change still waits for the lock.
    if (m_listener)
        m_listener->OnIndexChanged(oldName, indexType, newName, changeFlags);
}

std::vector<CString> CFormulaCalc::GetFailedLines(const CString& name, int indexType) {
    const CGuard guard(*this);
    std::vector<CString> failed;
    if (CFormulaCalcItem* item = FindItem(name, indexType)) {
        // Reads the marks as they stand on the lines and starts no calculation; an unknown formula
        // gives an empty list.
        for (const CIndexLine& line : item->GetLines()) {
            if (line.failed)
                failed.push_back(line.statement);
        }
    }
    return failed;
}
