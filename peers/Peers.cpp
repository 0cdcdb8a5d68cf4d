#include "peers/Peers.h"

#include <future>
#include <sstream>

#include "peers/Control.h"
#include "peers/block/BlockServer.h"
#include "peers/gateway/Gateway.h"
#include "peers/gateway/PacketServer.h"
#include "peers/information/AnalysisServer.h"
#include "peers/information/MessageServer.h"
#include "peers/market/Calendar.h"
#include "peers/quote/QuoteServer.h"
#include "peers/web/AccountService.h"
#include "peers/web/AdvertisementService.h"
#include "peers/web/AgreementService.h"
#include "peers/web/BrokerPrograms.h"
#include "peers/web/CompanyService.h"
#include "peers/web/ExtendedMarket.h"
#include "peers/web/FundFlowService.h"
#include "peers/web/HolderService.h"
#include "peers/web/IndicatorService.h"
#include "peers/web/NewsService.h"
#include "peers/web/Pages.h"
#include "peers/web/ReferenceService.h"
#include "peers/web/UpdateService.h"
#include "peers/web/UserDataService.h"

namespace peers {

struct Peers::All {
    explicit All(const Options& options)
        : market(options.start, options.size),
          quote(loop, options.ports.quote, market),
          secondQuote(loop, options.ports.secondQuote, market),
          block(loop, options.ports.block, market),
          message(loop, options.ports.message),
          analysis(loop, options.ports.analysis, market),
          gateway(loop, options.ports.gateway, market),
          packets(loop, options.ports.packets),
          extended(loop, options.ports.extended),
          web(loop, options.ports.web),
          control(loop, options.ports.control),
          accounts(web, "http://127.0.0.1:" + std::to_string(web.Port())),
          userData(web, "/self", market.securities, options.keptFile) {
        AddPages(web, "/page/");
        AddAdvertisementService(web, "/adPop", control);
        AddAgreementService(web, control);
        AddReferenceService(web, "/sjzData", market);
        AddFundFlowService(web, "/fundFlow", market, [this] { return userData.OwnCodes(); });
        AddIndicatorService(web, "/indicators", market);
        AddSignalService(web, "/plmr", market);
        AddHolderService(web, market);
        AddCompanyService(web, "/zjlx", "/sjzData", market);
        AddNewsService(web, "/news", market);
        AddBrokerPrograms(web);
        if (!options.release.empty())
            AddUpdateService(web, options.release);
        AddExtendedMarket(extended, market);
        control.AddServer("quote", quote);
        control.AddServer("quote2", secondQuote);
        control.AddServer("block", block);
        control.AddServer("extended", extended);
        control.AddServer("web", web);
        control.AddServer("message", message);
        control.AddServer("analysis", analysis);
        AddTradingCommands();
        AddMarketCommands();
        control.AddCommand("notice", [this](const std::string& column) {
            return message.Notify(std::atoi(column.c_str())) ? std::string("ok") : "error: nobody is logged in";
        });
        control.AddCommand("subscriptions", [this](const std::string&) {
            return std::to_string(quote.Subscriptions() + secondQuote.Subscriptions() + block.Subscriptions());
        });
        control.AddCommand("skip", [this](const std::string& argument) {
            const int minutes = std::atoi(argument.c_str());
            if (minutes <= 0)
                return std::string("error: no number of minutes");
            market.clock.Skip(minutes);
            return std::string("ok");
        });
        control.AddCommand("phone", [this](const std::string& state) {
            return accounts.SetPictureState(state) ? std::string("ok") : "error: no code, or an unknown state";
        });
        control.AddCommand("account-status", [this](const std::string& status) {
            accounts.accountStatus = std::atoi(status.c_str());
            return std::string("ok");
        });
        control.AddCommand("end-logins", [this](const std::string&) {
            accounts.EndLogins();
            return std::string("ok");
        });
        control.AddCommand("new-user", [this](const std::string& on) {
            accounts.isNewUser = on != "0";
            return std::string("ok");
        });
        control.AddCommand("announce", [this](const std::string& on) {
            accounts.isAnnounced = on != "0";
            return std::string("ok");
        });
        control.Obey("late " + std::to_string(options.late));
        ports = {quote.Port(),   secondQuote.Port(), block.Port(),    extended.Port(), web.Port(),
                 control.Port(), message.Port(),     analysis.Port(), gateway.Port(),  packets.Port()};
    }

    void AddTradingCommands() {
        control.AddServer("gateway", gateway);
        control.AddServer("gateway", packets);
        control.AddCommand("broker", [this](const std::string& command) {
            constexpr std::string_view offline = "offline ";
            if (command.starts_with(offline) && packets.TakeOver(command.substr(offline.size())))
                return std::string("ok");
            return gateway.Obey(command);
        });
        control.AddCommand("price", [this](const std::string& command) { return gateway.HoldPrice(command); });
        control.AddCommand("push", [this](const std::string& json) {
            return packets.PushMessage(json) ? std::string("ok") : "error: nobody listens";
        });
    }

    // What happens overnight: told before the clock jumps to the next day.
    void AddMarketCommands() {
        const auto add = [this](const char* name, auto&& change) {
            control.AddCommand(name, [this, change](const std::string& arguments) {
                std::istringstream words(arguments);
                std::string code;
                words >> code;
                const int security = market.securities.Find(code);
                return security < 0 ? "error: unknown code" : change(security, words) ? "ok" : "error: what?";
            });
        };
        const auto nextDay = [this] {
            return TradingDays()[static_cast<size_t>(TradingDayIndex(market.clock.Now().date) + 1)];
        };
        add("ex-right", [this, nextDay](int security, std::istream& words) {
            ExRight event{nextDay(), 0, 0};
            const bool isRight = words >> event.bonus >> event.dividend && event.bonus >= 0 && event.dividend >= 0;
            if (isRight)
                market.securities.Declare(security, event);
            return isRight;
        });
        add("rename", [this](int security, std::istream& words) {
            std::string name;
            const bool isRight = bool(words >> name);
            if (isRight)
                market.securities.Rename(security, name);
            return isRight;
        });
        add("delist", [this](int security, std::istream&) {
            market.securities.Delist(security);
            return true;
        });
        control.AddCommand("holiday", [nextDay](const std::string&) {
            DeclareHoliday(nextDay());
            return std::string("ok");
        });
    }

    Loop loop;
    Market market;
    QuoteServer quote, secondQuote;
    BlockServer block;
    MessageServer message;
    AnalysisServer analysis;
    Gateway gateway;
    PacketServer packets;
    WebServer extended, web;
    Control control;
    AccountService accounts;
    UserDataService userData;
    Ports ports;
};

Peers::Peers(const Options& options) : m_all(std::make_unique<All>(options)) {}

Peers::~Peers() = default;

const Ports& Peers::TakenPorts() const {
    return m_all->ports;
}

void Peers::Run() {
    m_all->loop.Run();
}

void Peers::Stop() {
    m_all->loop.Stop();
}

std::string Peers::Command(const std::string& line) {
    std::promise<std::string> answer;
    m_all->loop.Post([&] { answer.set_value(m_all->control.Obey(line)); });
    return answer.get_future().get();
}

}  // namespace peers
