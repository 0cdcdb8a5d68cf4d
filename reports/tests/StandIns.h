#pragma once

// A data center without servers: tests say what exists, and answer its questions when they please.

#include <atomic>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "common/Result.h"
#include "common/TableQuote.h"
#include "common/TimeShare.h"
#include "marketdata/CodeProperty.h"

class ISelfBlockCallBacker;

struct StandInMarket {
    using Codes = std::vector<common::CodeID>;

    static StandInMarket& Get();
    static common::CodeID Stock(int number);  // 600000 and on
    static common::CodeID List(const char* code) { return {common::TYPE_BLOCK, common::MARKET_OTHER, code}; }
    static common::TableQuote Quote(int number, double latest = 10500);  // its previous close is 10000

    void Reset(int stocks);  // in every list of the market; the default group has the first four
    // Also a request that was taken back.
    void Answer(int id, const std::vector<common::TableQuote>& rows, const common::Result& result = {});
    void ChangedGroups();
    const common::RTableQuoteSubscribe& Last() { return asked.at(lastId); }

    std::map<common::CodeID, std::shared_ptr<common::CodeProperty>> properties;
    Codes members;
    std::map<std::string, Codes> groups;
    bool knowsGroups = true;
    std::map<std::string, Codes> groupsOnServer;  // come when they are asked for; empty: nothing new
    int groupLimit = 100;
    std::optional<Codes> watched;  // none: the server has not told them
    bool refusesEdits = false;
    std::set<ISelfBlockCallBacker*> listeners;
    std::map<int, common::RTableQuoteSubscribe> asked;
    std::set<int> open;  // tables, after-hours figures and live trades
    std::map<common::CodeID, common::CodeID> industries;
    Codes blocks;  // of each category

    // The last request of its kind.
    struct Asked {
        int id = 0;
        std::shared_ptr<common::QuoteDataCallBacker> callback;
        Codes codes = {};
    };
    Asked afterHours, liveTrades, pastTrades, liveEvents, pastEvents;
    int tradesDate = 0;
    int lastId = 0;

    // Asked for in the background.
    static inline std::atomic<double common::DepthData::*> depthFigure = nullptr;  // the one that is 88; null: refused
    static inline std::atomic<bool> hasFundService = false;  // ranks the first three stocks
};
