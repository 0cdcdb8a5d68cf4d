/*
 * Creates, chooses and fills stock baskets, exchanges them with workbooks and turns them into
 * trades. Each command runs a method of BasketDesk through AtDesk. The chosen basket is kept by
 * name in a static map, one entry per account, so it does not depend on the life of a desk.
 * Prepare has the manager make a trade and passes its number to BeginTrade; setting, showing,
 * sending and cancelling come from PortfolioDesk, which gets at the trades through Record and
 * Lines.
 */
#include <map>

#include "drivers/trade/Console.h"
#include "drivers/trade/PortfolioDesk.h"
#include "drivers/trade/Session.h"
#include "trade/Account.h"
#include "trade/Basket.h"
#include "trade/model/DataList.h"

namespace {

class BasketDesk final : public PortfolioDesk {
public:
    // Indexing the map creates an empty choice the first time an account is used.
    explicit BasketDesk(Session& session)
        : PortfolioDesk(session, ManagerOf(session), s_choices[session.Account().GetAccountId()], c_basketByValue),
          m_baskets(ManagerOf(session)) {}

    // The choice moves only after the manager has accepted the name; a refusal leaves the earlier
    // basket chosen.
    void New(const Words& words) {
        Require(m_baskets.AddBasket(words[0], words.size() > 1 ? words[1] : CString()),
                "the name is used, or cannot be stored");
        m_choice.name = words[0];
    }

    void Use(const Words& words) {
        Require(m_baskets.IsBasketNameUsed(words[0]), "no such basket");
        m_choice.name = words[0];
    }

    // Builds a list of one row and merges it into the chosen basket. The weight is 1 unless given,
    // and since the words go by position, a side can only follow a weight.
    void Add(const Words& words) {
        IBasketDetailList details;
        // The empty row is added first and then filled in place, so what is set on `detail` is
        // what Save passes on.
        IBasketDetailItem& detail = *details.AddCopy({});
        FillSecurity(detail, words[0]);
        detail.SetEntrustAmount(WholeNumber(words[1]));
        detail.SetRatio(words.size() > 2 ? static_cast<int>(WholeNumber(words[2])) : 1);
        if (words.size() > 3)
            detail.SetEntrustBS(Side(words[3]));
        Save(details);
    }

    void Import(const Words& words) {
        IBasketDetailList details;
        Require(Spreadsheet(words[0]).ImportBasketDetails(Columns(), &details), "the file cannot be read");
        for (IBasketDetailItem* detail : details) {
            // Only rows without an exchange type are completed from their code; the others keep
            // what the workbook gave them. This must come before Save.
            if (!detail->GetExchangeType())
                FillSecurity(*detail, detail->GetStockCode());
        }
        Save(details);
    }

    void Export(const Words& words) {
        IBasketDetailList* details = m_baskets.GetBasketDetailList(Chosen());
        Require(details && Spreadsheet(words[0]).ExportBasketDetails(Columns(), details, m_choice.name),
                "the file cannot be written");
    }

    void Prepare(const Words&) {
        int trade = 0;
        Require(m_baskets.PrepareEntrust(Chosen(), TradeUnit(), trade), "no trade was prepared");
        BeginTrade(Chosen(), trade);
    }

    void List(const Words&) {
        console::Print("chosen\tbasket\tremark");
        for (const IBasketItem* basket : *m_baskets.GetBasketList()) {
            const CString name = basket->GetBasketName();
            console::Print((name == m_choice.name ? "*\t" : "\t") + name + "\t" + basket->GetRemark());
        }
        // The name is tested first because Chosen() fails when nothing is chosen, which would cut
        // off the list of trades below.
        if (const auto* details = m_choice.name.IsEmpty() ? nullptr : m_baskets.GetBasketDetailList(Chosen()))
            PrintConstituents({details->begin(), details->end()});
        const Held<IBasketProcessList> trades(m_baskets.GetProcessList(TradeUnit()));
        // The pointers are copied out before DetachAll, as the list cannot be relied on to hold
        // them afterwards.
        const std::vector<const CTradeRecord*> records(trades->begin(), trades->end());
        trades->DetachAll();
        PrintTrades(records);
    }

private:
    // Refuses both a missing manager and a missing basket list, which is why List and Chosen use
    // GetBasketList() without a null test.
    static IBasketTradeMng& ManagerOf(Session& session) {
        session.Stocks();
        IBasketTradeMng* baskets = session.Account().GetBasketTradeMng();
        Require(baskets && baskets->GetBasketList(),
                "the baskets cannot be read; does another process trade on this account?");
        return *baskets;
    }

    // Looks the id up from the name at each call, so a basket that is no longer in the list is
    // refused instead of being used by a stale id.
    int Chosen() const {
        const IBasketItem* basket = m_baskets.GetBasketList()->FindByName(m_choice.name);
        Require(basket, "no basket is chosen");
        return basket->GetBasketID();
    }

    // Add and Import hand over only their new rows, so the mode has to be the merging one for the
    // rows already stored to stay.
    void Save(IBasketDetailList& details) {
        Require(m_baskets.SaveBasketDetails(Chosen(), &details, SaveMode_Merge), "it cannot be stored");
    }

    const CTradeRecord* Record(int trade) override { return m_baskets.GetProcessItem(trade); }
    // The refresh flag is ignored: the lines are those the manager holds. The result is
    // dereferenced at once, so the trade must be one the manager has lines for.
    std::vector<const CTradeLine*> Lines(int trade, bool) override {
        const IBasketProcessDetailList& lines = *m_baskets.GetProcessDetailList(trade);
        return {lines.begin(), lines.end()};
    }

    static inline std::map<int, Choice> s_choices;
    IBasketTradeMng& m_baskets;
};

const Commands commands{
    {"basket new", "NAME [REMARK]", "it becomes the chosen one", AtDesk<BasketDesk, &BasketDesk::New>},
    {"basket use", "NAME", "chooses one", AtDesk<BasketDesk, &BasketDesk::Use>},
    {"basket add", "CODE AMOUNT [WEIGHT] [SIDE]", "", AtDesk<BasketDesk, &BasketDesk::Add>},
    {"basket import", "FILE", "adds the rows of a workbook", AtDesk<BasketDesk, &BasketDesk::Import>},
    {"basket export", "FILE", "", AtDesk<BasketDesk, &BasketDesk::Export>},
    {"basket prepare", "", "a new trade: one copy, at the last price", AtDesk<BasketDesk, &BasketDesk::Prepare>},
    {"basket set", "NAME VALUE [TRADE]", c_settingsHelp, AtDesk<BasketDesk, &BasketDesk::Set>},
    {"basket show", "[TRADE]", "its lines", AtDesk<BasketDesk, &BasketDesk::Show>},
    {"basket send", "[TRADE]", "what waits", AtDesk<BasketDesk, &BasketDesk::Send>},
    {"basket cancel", "[TRADE]", "what is open", AtDesk<BasketDesk, &BasketDesk::Cancel>},
    {"basket list", "", "baskets, the chosen one's constituents, today's trades",
     AtDesk<BasketDesk, &BasketDesk::List>},
};

}  // namespace
