/*
 * Creates, chooses and fills combinations of stocks, exchanges them with workbooks and prepares
 * batches from them. CombineDesk supplies what is particular to combinations and inherits setting,
 * showing, sending and cancelling from PortfolioDesk, which gets at the batches through Record and
 * Lines. The chosen name is kept per account in a static map and looked up again whenever the
 * combination is needed. Preparing and listing batches also need a combination number, which
 * CombiNo asks of the broker each time.
 */
#include <map>

#include "drivers/trade/Console.h"
#include "drivers/trade/PortfolioDesk.h"
#include "drivers/trade/Session.h"
#include "trade/Account.h"
#include "trade/Combine.h"
#include "trade/StockBiz.h"
#include "trade/model/Catalogue.h"
#include "trade/model/RequestNumbers.h"

namespace {

class CombineDesk final : public PortfolioDesk {
public:
    explicit CombineDesk(Session& session)
        : PortfolioDesk(session, ManagerOf(session), s_choices[session.Account().GetAccountId()], c_combineByValue),
          m_combinations(ManagerOf(session)) {}

    void New(const Words& words) {
        const CString kind = words.size() > 1 ? words[1] : CString("amount");
        Require(kind == "amount" || kind == "weight", "the kind is amount or weight");
        // The result is unused: the call is there to have the combinations fetched before the name
        // is tried, as Use does before its own check.
        m_combinations.GetCombineList();
        // AddCombine answers with a text, and an empty one means failure. Without a second word
        // the kind is "amount".
        Require(
            !m_combinations.AddCombine(words[0], "", kind == "weight" ? PowerType_Weight : PowerType_Amount).IsEmpty(),
            "the name is used, or the broker has refused");
        m_choice.name = words[0];
    }

    void Use(const Words& words) {
        Require(m_combinations.GetCombineList() && m_combinations.IsCombineNameUsed(words[0]), "no such combination");
        m_choice.name = words[0];
    }

    // The one number goes into the amount field for both kinds; in a combination by weight it is
    // the weight. WholeNumber refuses 0 and fractions, so a weight of 0.5 cannot be typed.
    void Add(const Words& words) {
        ICombineDetailList details;
        ICombineDetailItem& detail = *details.AddCopy({});
        FillSecurity(detail, words[0]);
        detail.SetAmount(WholeNumber(words[1]));
        Save(details);
    }

    // The rows are saved as the workbook import delivers them; no security data is filled in here,
    // unlike in Add.
    void Import(const Words& words) {
        ICombineDetailList details;
        Require(Spreadsheet(words[0]).ImportCombineDetails(Columns(), &details), "the file cannot be read");
        Save(details);
    }

    void Export(const Words& words) {
        // Constituents are read by the combine id but saved by the model code. The two are
        // different keys of the same item and must not be swapped.
        ICombineDetailList* details = m_combinations.GetCombineDetailList(Chosen().GetCombineID());
        Require(details && Spreadsheet(words[0]).ExportCombineDetails(Columns(), details, m_choice.name),
                "the file cannot be written");
    }

    void Prepare(const Words&) {
        // Taken once, so that the trade begins on the very combination it was prepared from. A
        // missing choice ends the command here, before the broker is asked for a combination
        // number.
        const int id = Chosen().GetCombineID();
        int trade = 0;
        Require(m_combinations.PrepareEntrust(CombiNo(), id, TradeUnit(), trade), "no trade was prepared");
        BeginTrade(id, trade);
    }

    void List(const Words&) {
        console::Print("chosen\tcombination\tkind");
        const ICombineList* all = m_combinations.GetCombineList();
        // A null list counts as empty, so only the heading is printed.
        for (int i = 0; all && i < all->GetCount(); ++i) {
            const CString name = all->GetAt(i)->GetModelName();
            console::Print((name == m_choice.name ? "*\t" : "\t") + name +
                           (all->GetAt(i)->GetPowerType() == PowerType_Weight ? "\tweight" : "\tamount"));
        }
        // Chosen() fails on an empty name, so the test keeps the batches below visible when
        // nothing is chosen.
        if (const auto* details =
                m_choice.name.IsEmpty() ? nullptr : m_combinations.GetCombineDetailList(Chosen().GetCombineID()))
            PrintConstituents({details->begin(), details->end()});
        const Held<ICombineProcessList> trades(m_combinations.GetProcessList(CombiNo(), true));
        PrintTrades({trades->begin(), trades->end()});
    }

private:
    static ICombineTradeMng& ManagerOf(Session& session) {
        session.Stocks();
        return *session.Account().GetCombineTradeMng();
    }

    // The first of those under which the account may send its batches.
    CString CombiNo() const {
        // A failed query and an empty answer end in the same message. The rows stay with the
        // query, which is freed on return, so the number is handed out as a text of its own.
        const auto query = RequestAs<ICommQuery>(m_session.Stocks().CreateRequest(Request_QueryCombineInfo));
        const IDataList* rows = m_session.Stocks().QueryCombineInfo(query.get()) ? query->GetAnswerList() : nullptr;
        Require(rows && rows->GetAt(0), "the broker names no combination number");
        return rows->GetAt(0)->GetString("combi_no");
    }

    // Returns a copy, so callers can go on using it when a later call renews the list. A null list
    // and an unknown name fail alike.
    ICombineItem Chosen() const {
        const ICombineList* all = m_combinations.GetCombineList();
        const ICombineItem* combination = all ? all->FindByModelName(m_choice.name) : nullptr;
        Require(combination, "no combination is chosen");
        return *combination;
    }

    void Save(ICombineDetailList& details) {
        Require(m_combinations.SaveCombineDetails(Chosen().GetModelCode(), &details, SaveMode_Merge),
                "the broker has not taken all");
    }

    // When a positive number is unknown, the batches are fetched for the sake of the manager's
    // records, and the returned list is released at once because nobody reads it. The second
    // lookup may then find the batch, or still give null. Numbers of 0 and below cause no fetch.
    const CTradeRecord* Record(int trade) override {
        if (trade > 0 && !m_combinations.GetProcessItem(trade))  // sent before this start
            m_combinations.GetProcessList(CombiNo(), true)->Release();
        return m_combinations.GetProcessItem(trade);
    }
    // Passes the refresh flag on, so the caller decides whether the lines are fetched anew; the
    // basket desk ignores that flag.
    std::vector<const CTradeLine*> Lines(int trade, bool refresh) override {
        const ICombineProcessDetailList& lines = *m_combinations.GetProcessDetailList(trade, refresh);
        return {lines.begin(), lines.end()};
    }

    // Shared by all desks and keyed by account id, so going back to an account brings back its own
    // choice.
    static inline std::map<int, Choice> s_choices;
    ICombineTradeMng& m_combinations;
};

const Commands commands{
    {"combine new", "NAME [amount|weight]", "it becomes the chosen one", AtDesk<CombineDesk, &CombineDesk::New>},
    {"combine use", "NAME", "chooses one", AtDesk<CombineDesk, &CombineDesk::Use>},
    {"combine add", "CODE AMOUNT", "or its weight", AtDesk<CombineDesk, &CombineDesk::Add>},
    {"combine import", "FILE", "adds the rows of a workbook", AtDesk<CombineDesk, &CombineDesk::Import>},
    {"combine export", "FILE", "", AtDesk<CombineDesk, &CombineDesk::Export>},
    {"combine prepare", "", "a new trade: one copy, at the last price, no side",
     AtDesk<CombineDesk, &CombineDesk::Prepare>},
    {"combine set", "NAME VALUE [TRADE]", c_settingsHelp, AtDesk<CombineDesk, &CombineDesk::Set>},
    {"combine show", "[TRADE]", "its lines", AtDesk<CombineDesk, &CombineDesk::Show>},
    {"combine send", "[TRADE]", "what waits", AtDesk<CombineDesk, &CombineDesk::Send>},
    {"combine cancel", "[TRADE]", "what is open", AtDesk<CombineDesk, &CombineDesk::Cancel>},
    {"combine list", "", "combinations, the chosen one's constituents, the batches",
     AtDesk<CombineDesk, &CombineDesk::List>},
};

}  // namespace
