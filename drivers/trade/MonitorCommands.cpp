// Stop-loss and take-profit tasks.
#include <memory>
#include <set>
#include <stdexcept>

#include "drivers/trade/Command.h"
#include "drivers/trade/Console.h"
#include "drivers/trade/Session.h"
#include "trade/Orderix.h"
#include "trade/ProfitMonitor.h"
#include "trade/feedora/Feedora.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/model/DataList.h"
#include "trade/model/EntrustSide.h"

namespace {

using Records = Held<ITradeProfitMonitorRecordGroup>;

ITradeProfitMonitor& Monitor(Session& session) {
    return *session.Core().GetTradeProfitMonitor();
}

// The pointer starts as null and is filled through the parameter, so an empty result means that
// the monitor handed out no group. Table takes that for a monitor that is switched off.
Records RecordsOf(Session& session, IAccount& account, int taskId) {
    ITradeProfitMonitorRecordGroup* records = nullptr;
    Monitor(session).GetRecords(&account, taskId, records);
    return Records(records);
}

// Prints what has come of the orders that tasks send, whenever that is.
class Reporter final : IProfitMonitorListener {
public:
    // The static pointer is weak, so the session alone keeps the reporter alive. Repeated calls
    // share one listener and print each result once; when the session has let go of it, the next
    // call makes a new one.
    static void Join(Session& session) {
        static std::weak_ptr<Reporter> s_reporter;
        if (s_reporter.expired())
            s_reporter = session.Keep(std::make_shared<Reporter>(session));
    }

    explicit Reporter(Session& session) : m_session(session), m_id(Monitor(session).AddListener(this)) {}
    ~Reporter() { Monitor(m_session).RemoveListener(m_id); }

private:
    void OnTaskListChanged(IAccount*, int, int) override {}
    // This callback only adds tasks in doubt; OnTaskTriggered takes them out again. The text is
    // compared as a CString, by content and not by address.
    void OnTaskStatesChanged(IAccount* account, const int* taskIds, const int*, int count) override {
        for (int i = 0; i < count; ++i) {
            const Records records = RecordsOf(m_session, *account, taskIds[i]);
            if (records && records->GetCount() && CString(records->GetAt(0)->GetResultText()) == c_orderInDoubtText)
                m_unknown.emplace(account, taskIds[i]);
        }
        m_session.SetAwaitsOutcome(!m_unknown.empty());
    }
    void OnTaskTriggered(IAccount* account, int taskId, const char* resultText) override {
        console::Print(CString("task " + std::to_string(taskId) + "\t") + resultText);
        // Any other result settles the task. If task 7 was the only one in doubt, erasing it
        // empties the set and the session no longer awaits an outcome. Erasing a task that was
        // never in doubt does nothing.
        if (CString(resultText) != c_orderInDoubtText)
            m_unknown.erase({account, taskId});
        m_session.SetAwaitsOutcome(!m_unknown.empty());
    }

    Session& m_session;
    const int m_id;
    // Keyed by account as well as task number, so equal numbers in two accounts stay apart, and a
    // task reported twice counts once.
    std::set<std::pair<IAccount*, int>> m_unknown;
};

// Of the named task, or of all.
CString Table(Session& session, const Words& words) {
    // Here -1 stands for all tasks.
    const int taskId = words.empty() ? -1 : static_cast<int>(WholeNumber(words[0]));
    const Records records = RecordsOf(session, session.Account(), taskId);
    if (!records)
        throw std::runtime_error("the setting IsProfitMonitor is off");
    // An empty group is an error only for a named task. Without a name it gives just the heading.
    if (taskId >= 0 && !records->GetCount())
        throw std::runtime_error("no such task: " + words[0].Str());
    CString table = "task\torder\tcode\tstate\tdealt\tprice\tloss\tprofit\tresult";
    for (int i = 0; i < records->GetCount(); ++i) {
        const ITradeProfitMonitorRecord& task = *records->GetAt(i);
        // Stopped is a flag beside the state proper, so it is tested on the unmasked value.
        // Finished wins over it, and it wins over monitoring: a stopped task that had been
        // watching shows as stopped.
        const int state = task.GetState() & MonitorState_Mask;
        const char* name = state == MonitorState_Finished           ? "finished"
                           : task.GetState() & MonitorState_Stopped ? "stopped"
                           : state == MonitorState_Monitoring       ? "watching"
                                                                    : "waiting";
        // The limits are kept in multiples of the price unit, unlike the price dealt. With a unit
        // of 1000, a limit of 9500 prints as 9.500.
        const double unit = task.GetPriceUnit();
        table.AppendFormat("\n%d\t%s\t%s\t%s\t%d\t%.3f\t%.3f\t%.3f\t%s", task.GetTaskId(), task.GetEntrustNo(),
                           task.GetStockCode(), name, task.GetDealAmount(), task.GetDealPrice(),
                           task.GetStopLossPrice() / unit, task.GetTakeProfitPrice() / unit, task.GetResultText());
    }
    return table;
}

// "5%" of the price dealt, "0.5" away from it, or "@9.5". The last price triggers; the order meets the other side.
void SetLimit(ITradeMonitorItemParam& task, const CString& name, const CString& word, int side) {
    // The bool serves as the start index for Mid: "@9.5" is read from index 1 as 9.5, and "0.5"
    // from index 0 as a whole. For "5%" the last character is cut off instead.
    const bool percent = word.Right(1) == "%", fixed = word.Left(1) == "@";
    const double value = Price(percent ? word.Left(word.GetLength() - 1) : word.Mid(fixed));
    const int kind = percent ? MonitorOffset_Percent : fixed ? MonitorOffset_Fixed : MonitorOffset_Difference;
    // The side is that of the watched order, and the task trades the opposite way: what was bought
    // is sold to the best buyer, what was sold is bought back from the best seller.
    const int otherSide = side == EntrustSide_Buy ? MonitorPrice_BestBuy : MonitorPrice_BestSell;
    if (name == "loss") {
        task.SetStopLossEnabled(true);
        task.SetStopLossOffset(kind, value);
        task.SetStopLossTriggerKind(MonitorPrice_Last);
        task.SetStopLossEntrustPrice(otherSide, 0);
    } else if (name == "profit") {
        task.SetTakeProfitEnabled(true);
        task.SetTakeProfitOffset(kind, value);
        task.SetTakeProfitTriggerKind(MonitorPrice_Last);
        task.SetTakeProfitEntrustPrice(otherSide, 0);
    } else {
        throw std::runtime_error("neither loss nor profit: " + name.Str());
    }
}

void List(Session& session, const Words& words) {
    console::Print(Table(session, words));
    session.TellMissingQuotes();
}

void Stop(Session& session, const Words& words) {
    // The order number is followed by pairs, so the count must be odd: "12 loss 5%" has three
    // words, while "12 loss" has two and is refused.
    if (words.size() % 2 == 0)
        throw std::runtime_error("a limit is missing");
    session.Stocks();
    const CDataItem order = session.FindOrder(words[0]);
    const CString code = order.GetString("stock_code");
    const int side = order.GetInt("entrust_bs");
    const Held<ITradeMonitorItemParam> task(Monitor(session).NewItemParam());
    task->SetEntrustNo(order.GetEntrustNo());
    task->SetTradeUnit(order.GetString("trade_unit"));
    task->SetExchangeType(order.GetString("exchange_type"));
    task->SetStock(code, session.FindSecurity(code).key.type);
    // This is the direction of the watched order, not of the one that the task will send; the
    // confirmation text below names the reverse.
    task->SetDirection(side);
    task->SetPrice(order.GetDouble("entrust_price"));
    task->SetAmount(order.GetInt64("entrust_amount"));
    task->SetEntrustProp("0");
    task->SetEntrustType("0");
    CString what = (side == EntrustSide_Buy ? "sell " : "buy back ") + code + " of order " + words[0] + " at";
    // The limits are parsed before the question is put, so a malformed one throws before anything
    // is confirmed or added.
    for (size_t i = 1; i < words.size(); i += 2) {
        SetLimit(*task, words[i], words[i + 1], side);
        what += " " + words[i] + " " + words[i + 1];
    }
    Table(session, {});  // throws while the monitor is off
    session.Confirm(what);
    // Joined before the task exists, so that a result arriving at once is not missed.
    Reporter::Join(session);
    const int taskId = Monitor(session).AddTask(&session.Account(), task.get());
    if (taskId <= 0)
        throw std::runtime_error("no task was made; does another process trade on this account?");
    List(session, {CString(std::to_string(taskId))});
}

void Start(Session& session, const Words& words) {
    // Building the table also checks the request: an unknown task or a monitor that is off throws
    // before the user is asked.
    session.Confirm(Table(session, words) + "\nstart");
    Reporter::Join(session);
    if (words.empty())
        Monitor(session).StartupAll(&session.Account());
    else
        Monitor(session).Startup(&session.Account(), static_cast<int>(WholeNumber(words[0])));
}

void Halt(Session& session, const Words& words) {
    if (words.empty())
        Monitor(session).StopAll(&session.Account());
    else
        Monitor(session).Stop(&session.Account(), static_cast<int>(WholeNumber(words[0])));
    // Halting asks for no confirmation. The table is built afterwards to show the new states, so
    // an unknown task number is reported only here.
    console::Print(Table(session, words));
}

const Commands commands{
    {"stop", "NO loss|profit LIMIT ...", "watches an order; a limit is 5%, a difference 0.5 or a price @9.5", Stop},
    {"tasks", "[TASK]", "", List},
    {"start", "[TASK]", "tasks stand still after a restart", Start},
    {"halt", "[TASK]", "", Halt},
};

}  // namespace
