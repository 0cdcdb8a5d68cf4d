#pragma once

#include <vector>

#include "drivers/trade/Command.h"
#include "trade/LoadExcel.h"
#include "trade/PortfolioRecords.h"
#include "trade/PortfolioTrade.h"

// What the commands for baskets and for combinations share. A desk lasts for one command.
class PortfolioDesk {
public:
    // What the user has chosen last, for one account.
    struct Choice {
        CString name;
        int trade = 0;
    };

    PortfolioDesk(Session& session, IPortfolioTradeMng& manager, Choice& choice, int byValue)
        : m_session(session), m_manager(manager), m_choice(choice), m_byValue(byValue) {}

    // `words` may end with the id of a trade, which becomes the chosen one.
    void Set(const Words& words);
    void Send(const Words& words);
    void Cancel(const Words& words);
    void Show(const Words& words);

protected:
    ~PortfolioDesk() = default;

    virtual const CTradeRecord* Record(int trade) = 0;
    virtual std::vector<const CTradeLine*> Lines(int trade, bool refresh) = 0;

    void BeginTrade(int portfolioId, int trade);  // one copy, at the last price
    CString TradeUnit() const;
    void FillSecurity(CConstituent& constituent, const CString& code) const;
    ILoadExcel& Spreadsheet(const CString& file) const;
    static IExportColumnSet* Columns();
    static int Side(const CString& word);
    static void Require(bool done, const char* failure);
    static void PrintConstituents(const std::vector<const CConstituent*>& constituents);
    static void PrintTrades(const std::vector<const CTradeRecord*>& trades);

    Session& m_session;
    IPortfolioTradeMng& m_manager;
    Choice& m_choice;

private:
    int ChooseTrade(const Words& words, size_t place);
    void FetchPrices(int trade);
    CString WaitingOrders(int trade);
    void Tell(const std::function<bool()>& operation);

    const int m_byValue;
};

// Makes a desk and calls one of its operations.
template <class Desk, auto operation>
void AtDesk(Session& session, const Words& words) {
    Desk desk(session);
    (desk.*operation)(words);
}

inline constexpr char c_settingsHelp[] =
    "copies N, value YUAN, side buy|sell|own, usehold 0|1, price 0..13 (5: the last), ticks N, percent X";
