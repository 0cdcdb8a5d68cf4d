#pragma once

#include <json/value.h>

#include <string>
#include <vector>

#include "common/Kline.h"
#include "common/Result.h"
#include "common/TableQuote.h"
#include "common/TimeShare.h"

// The HTTP service of the program's own index family. Every question blocks and is tried three times; after the third
// failure the result tells the last one and there is no data. A reply with a text that should be a number and is none
// counts as a failure.
class ExtendService {
public:
    explicit ExtendService(std::string address) : m_address(std::move(address)) {}
    void readPaths();  // those that the installation names

    common::Result queryKline(const common::KlineRequest& request, std::vector<common::KlineBar>& bars) const;
    common::Result queryTimeShare(const common::TimeShareRequest& request,
                                  std::vector<common::TimeSharePoint>& points) const;
    common::Result queryDealTick(std::vector<common::DealTick>& ticks) const;  // the service has one list of trades
    common::Result queryTableQuote(common::TableQuote& row) const;             // and one quote

private:
    enum Question { Kline, TimeShare, DealTick, TableQuote, QuestionCount };
    struct Path {
        const char* attribute;  // of the element ExtendMarket in ServerConfig.xml
        std::string path;
    };

    template <class Data, class Read>
    common::Result ask(Question question, const Json::Value& body, Data& data, Read read) const;

    std::string m_address;
    Path m_paths[QuestionCount] = {{"kline", "/getKsvValue"},
                                   {"timeShare", "/getKsvValueTime"},
                                   {"dealTick", "/getKsvTransDetail"},
                                   {"tableQuote", "/getKsvValuePrice"}};
};
