/*
 * Drives portfolio trades through the portfolio manager: sets one up, changes its parameters,
 * prices it, sends or cancels its orders and prints the figures. The trade last chosen stays in
 * m_choice, so later commands may leave out its id. Showing and sending both refresh the lines and
 * then wait for prices, in that order. Sending also has the waiting orders confirmed and checks
 * that they are still the same before the manager acts. Failures leave as exceptions, mostly
 * through Require.
 */
#include "drivers/trade/PortfolioDesk.h"

#include <charconv>
#include <filesystem>
#include <stdexcept>

#include "app/MainWnd.h"
#include "drivers/trade/Console.h"
#include "drivers/trade/Session.h"
#include "platform/system/Paths.h"
#include "platform/text/Convert.h"
#include "trade/Account.h"
#include "trade/InfoCenter.h"
#include "trade/Orderix.h"
#include "trade/TradeData.h"
#include "trade/feedora/Feedora.h"
#include "trade/logic/base/OrderMark.h"
#include "trade/model/AccountLists.h"
#include "trade/model/ExchangeType.h"

namespace {

constexpr int c_quotesCome = 5000;

// Keeps the pointers and not the text, so both strings must outlive the column; the literals in
// CColumns do.
class CColumn final : public IExportColumn {
public:
    CColumn(const char* field, const char* caption) : m_field(field), m_caption(caption) {}
    CString GetFieldName() override { return m_field; }
    IExportFormatter* GetFormatter() override { return nullptr; }
    CString GetCaption() override { return m_caption; }

private:
    const char* m_field;
    const char* m_caption;
};

class CColumns final : public IExportColumnSet {
public:
    int GetColumnCount() override { return static_cast<int>(m_columns.size()); }
    // Points into the vector, which is not changed after construction, so the pointer holds as
    // long as the set does. The index is not checked.
    IExportColumn* GetColumn(int index) override { return &m_columns[index]; }

private:
    std::vector<CColumn> m_columns{{"StockCode", "证券代码"}, {"StockName", "证券名称"}, {"ExchangeType", "市场"},
                                   {"EntrustAmount", "数量"}, {"Ratio", "权重"},         {"AbsRatio", "比例"},
                                   {"EntrustBS", "买卖"}};
};

// Only its registration matters. FetchPrices looks at the lines themselves instead of reacting to
// these calls.
struct CSilentListener final : IVQNotify {
    void OnVQNotify(int, LPARAM) override {}
};

template <class Number>
Number AnyNumber(const CString& word) {
    Number number = 0;
    const char* end = word.GetString() + word.GetLength();
    // The whole word must be used up: "12a" stops at the letter and is refused, as are an empty
    // word and a number too large for the type. A minus sign is accepted, which the negative trade
    // ids need.
    if (const auto read = std::from_chars(word.GetString(), end, number); read.ec != std::errc() || read.ptr != end)
        throw std::runtime_error("no number: " + word.Str());
    return number;
}

const char* SideText(int side) {
    return side == EntrustSide_Buy ? "buy" : side == EntrustSide_Sell ? "sell" : "-";
}

// A side set on the whole trade overrides that of the line; zero leaves the line its own.
int SideOf(const CTradeRecord& trade, const CTradeLine& line) {
    return trade.GetEntrustBS() ? trade.GetEntrustBS() : line.GetEntrustBS();
}

template <class... Values>
void PrintLine(const char* pattern, const Values&... values) {
    CString line;
    line.Format(pattern, values...);
    console::Print(line);
}

}  // namespace

void PortfolioDesk::Require(bool done, const char* failure) {
    if (!done)
        throw std::runtime_error(failure);
}

int PortfolioDesk::Side(const CString& word) {
    // Unknown words must be refused first, as the last branch below would take them for "own".
    Require(word == "buy" || word == "sell" || word == "own", "the side is buy, sell or own");
    return word == "buy" ? EntrustSide_Buy : word == "sell" ? EntrustSide_Sell : EntrustSide_None;
}

IExportColumnSet* PortfolioDesk::Columns() {
    // Built on the first call and kept until the program ends, so callers may hold on to the
    // pointer.
    static CColumns columns;
    return &columns;
}

ILoadExcel& PortfolioDesk::Spreadsheet(const CString& file) const {
    ILoadExcel& excel = *m_session.Core().GetLoadExcel();
    // The path is laid down before the object is returned, so the next dialog that the caller's
    // operation opens is answered with it. It is made absolute so as not to depend on the current
    // folder at that time.
    excel.AnswerNextDialog(paths::FromNative(std::filesystem::absolute(text::GbkToUtf8(file.Str())).string()));
    return excel;
}

CString PortfolioDesk::TradeUnit() const {
    const IStockAccountList* accounts = m_session.Account().GetTradeDataCore()->GetStockAccountList();
    // Only the first stock account counts. A missing list and an empty first place are both
    // refused.
    Require(accounts && accounts->GetAt(0), "the account has no trade unit");
    return accounts->GetAt(0)->GetTradeUnit();
}

void PortfolioDesk::FillSecurity(CConstituent& constituent, const CString& code) const {
    const StockUserInfo security = m_session.FindSecurity(code);
    constituent.SetStockCode(code);
    constituent.SetStockName(security.name);
    constituent.SetExchangeType(security.key.type);
}

// The defaults, last price and one copy, are set before the details are loaded. The trade is also
// chosen before loading, so it stays the current one even if there are no constituents.
void PortfolioDesk::BeginTrade(int portfolioId, int trade) {
    m_manager.SetEntrustParam(trade, EntrustParam_PriceType, PriceType_Last);
    m_manager.SetEntrustParam(trade, EntrustParam_EntrustPiece, 1);
    m_choice.trade = trade;
    Require(m_manager.LoadEntrustDetails(portfolioId, trade), "there are no constituents");
    PrintLine("trade %d", trade);
}

// The place is where the optional id stands among the words; without one the last choice is used.
// An unknown id throws before m_choice is touched, so the former choice survives a typing error.
int PortfolioDesk::ChooseTrade(const Words& words, size_t place) {
    const int trade = words.size() > place ? AnyNumber<int>(words[place]) : m_choice.trade;
    Require(Record(trade), "no such trade");
    return m_choice.trade = trade;
}

void PortfolioDesk::Set(const Words& words) {
    const int trade = ChooseTrade(words, 2);
    const CString& name = words[0];
    const auto set = [&](int kind, double value) { m_manager.SetEntrustParam(trade, kind, value); };
    const bool isOfPrice = name == "price" || name == "ticks" || name == "percent";
    // Ids below zero belong to trades not yet sent. Once a trade has its lasting id, its amounts
    // and side are fixed and only the pricing may change.
    Require(isOfPrice || trade < 0, "a trade that was sent takes only price, ticks and percent");
    // Both names fill the same parameter, and the trade type tells how to read it: "value 50000"
    // stores 50000 with m_byValue, "copies 3" stores 3 with 0. Ticks and percent share one offset
    // in the same way.
    if (name == "copies" || name == "value") {
        set(EntrustParam_EntrustPiece, static_cast<double>(WholeNumber(words[1])));
        set(EntrustParam_TradeType, name == "value" ? m_byValue : 0);
    } else if (name == "ticks" || name == "percent") {
        set(EntrustParam_PricePY, AnyNumber<double>(words[1]));
        set(EntrustParam_PricePYUnit, name == "ticks" ? c_offsetInTicks : 0);
    } else if (name == "side") {
        set(EntrustParam_EntrustBS, Side(words[1]));
    } else {
        // Checked before the choice below, which would otherwise treat any unknown name as
        // "usehold".
        Require(name == "price" || name == "usehold", c_settingsHelp);
        set(name == "price" ? EntrustParam_PriceType : EntrustParam_UseHold, AnyNumber<int>(words[1]));
    }
}

// Nobody listens afterwards, so the prices stand still while they are shown.
void PortfolioDesk::FetchPrices(int trade) {
    m_manager.SetEntrustParam(trade, EntrustParam_PriceType, Record(trade)->GetPriceType());  // drops the former ones
    static CSilentListener listener;  // a trade that gets its lasting id meanwhile keeps it
    m_manager.AddEntrustCallback(&listener, 0, trade);
    const CTradeRecord* record = Record(trade);
    // Ends when every line has a price above zero, when the id no longer leads to a trade, or
    // after 5000 ms. A trade without lines is done at once. Missing prices are not an error here;
    // the session tells of them afterwards.
    console::WaitUntil(
        [&] {
            return !Record(trade) || std::ranges::all_of(Lines(trade, false), [](const CTradeLine* line) {
                return line->GetEntrustPrice() > 0;
            });
        },
        c_quotesCome);
    m_manager.RemoveEntrustCallback(&listener, 0, trade);
    m_session.TellMissingQuotes();
    // Compares addresses: the id must still lead to the very record that the prices were fetched
    // for.
    Require(Record(trade) == record, "the trade has another id now");
}

// Lines with nothing waiting are left out, so an empty text means that nothing remains to be sent.
// Send relies on this, and also compares two such texts to notice a change in price or amount.
CString PortfolioDesk::WaitingOrders(int trade) {
    CString text;
    for (const CTradeLine* line : Lines(trade, false)) {
        if (line->GetWaitEntrustAmount() > 0) {
            const CString exchange = ExchangeTypeOfMarket(line->GetExchangeType());
            text.AppendFormat("%s %s %s (%s) %.3f x %I64d\n", SideText(SideOf(*Record(trade), *line)),
                              line->GetStockCode(), line->GetStockName(), ExchangeName(exchange),
                              line->GetEntrustPrice(), line->GetWaitEntrustAmount());
        }
    }
    return text;
}

// What has come of it stands in the information centre.
void PortfolioDesk::Tell(const std::function<bool()>& operation) {
    const IInfoCenter& notices = *m_session.Core().GetInfoCenter();
    const int before = notices.GetCount();
    const bool done = operation();
    console::DropTypedAhead();
    // New notices stand at the front, so counting down prints the oldest of them first. If the
    // count went from 3 to 5, indexes 1 and 0 are printed, in that order.
    for (int i = notices.GetCount() - before - 1; i >= 0; --i) {
        console::Print(notices.GetAt(i)->GetContent());
        if (notices.GetAt(i)->GetContent() == c_orderInDoubtText)
            m_session.NoteDoubt();
    }
    // Checked last, so that the notices explaining a failure are printed before the exception
    // leaves.
    Require(done, "not all was done");
}

void PortfolioDesk::Send(const Words& words) {
    const int trade = ChooseTrade(words, 0);
    Lines(trade, true);
    FetchPrices(trade);
    const CString shown = WaitingOrders(trade);
    if (!shown.IsEmpty())
        m_session.Confirm(shown + "send these");
    // Prices or amounts may move while the user reads the question. Only what was shown may be
    // sent, so the text is built again and must match exactly.
    Require(Record(trade) && WaitingOrders(trade) == shown, "the trade has changed meanwhile; nothing was sent");
    // The id is read from m_choice each time and not from the local copy, so a lasting id stored
    // there on sending is the one checked and printed. Success needs both the manager's consent
    // and no order left waiting.
    Tell([&] { return m_manager.SendEntrust(TradeUnit(), m_choice.trade) && WaitingOrders(m_choice.trade).IsEmpty(); });
    PrintLine("trade %d", m_choice.trade);
}

void PortfolioDesk::Cancel(const Words& words) {
    const int trade = ChooseTrade(words, 0);
    m_session.Confirm(CString("cancel what is open of trade ") + std::to_string(trade).c_str());
    Tell([&] { return m_manager.WithdrawEntrust(trade); });
}

void PortfolioDesk::Show(const Words& words) {
    const int trade = ChooseTrade(words, 0);
    Lines(trade, true);
    FetchPrices(trade);
    console::Print("code\tname\tside\tprice\tchange\tneeded\twaiting\topen\tdealt");
    // The lines are asked for again after the prices have come, and not kept from the first call.
    for (const CTradeLine* line : Lines(trade, false)) {
        PrintLine("%s\t%s\t%s\t%.3f\t%s\t%I64d\t%I64d\t%I64d\t%I64d", line->GetStockCode(), line->GetStockName(),
                  SideText(SideOf(*Record(trade), *line)), line->GetEntrustPrice(), line->GetRiseDownRate(),
                  line->GetNeedEntrustAmount(), line->GetWaitEntrustAmount(), line->GetHangAmount(),
                  line->GetBusinessAmount());
    }
}

void PortfolioDesk::PrintConstituents(const std::vector<const CConstituent*>& constituents) {
    console::Print("code\tname\tside\tamount\tweight\tshare");
    for (const CConstituent* one : constituents) {
        // The share is a fraction and the weight is printed as it is: 0.125 appears as 12.50%.
        PrintLine("%s\t%s\t%s\t%I64d\t%d\t%.2f%%", one->GetStockCode(), one->GetStockName(),
                  SideText(one->GetEntrustBS()), one->GetEntrustAmount(), one->GetRatio(), one->GetAbsRatio() * 100);
    }
}

void PortfolioDesk::PrintTrades(const std::vector<const CTradeRecord*>& trades) {
    console::Print("trade\tname\ttime\tcount\tfinished\tbought\tsold");
    for (const CTradeRecord* one : trades) {
        // The time is a number, padded to six digits so that the leading zero of a morning hour is
        // kept: 93005 prints as 093005.
        PrintLine("%d\t%s\t%06d\t%d\t%d\t%.2f\t%.2f", one->GetTradeID(), one->GetPortfolioName(), one->GetTradeTime(),
                  one->GetEntrustCount(), one->GetValueProgress(), one->GetBusinessBalance(), one->GetSellBalance());
    }
}
