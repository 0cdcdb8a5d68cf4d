#pragma once

#include "marketdata/connection/PackageSession.h"
#include "marketdata/proto/block.pb.h"

namespace SystemBlockServerStruct {

struct BlockSubscribe {
    common::CodeID code;  // goes out without its market
    std::shared_ptr<common::QuoteDataCallBacker> callback;
    int32_t type = 0;    // a SUBSCRIBE_TYPE
    int32_t period = 0;  // a PERIOD
};

}  // namespace SystemBlockServerStruct

// One session with one block-quote server, which serves the system's blocks: their rankings, quotes, bars, minutes and
// ticks. Login and what the server sends: SystemBlockServer.cpp; requests: SystemBlockServerRequests.cpp.
class SystemBlockServer : public PackageSession {
public:
    explicit SystemBlockServer(const common::QuoteServerInfo& info);

    common::Result connect() override;
    int generateRequestID() override;  // 1, 2, 3, ...
    bool isSupportCode(const common::CodeID& code, common::QuoteDataType type) override;

    common::Result requestKlineData(int id, const common::KlineRequest& request) override;
    common::Result cancelKlineDataRequest(int id) override;
    common::Result requestTimeShareData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelTimeShareDataRequest(int id) override;
    common::Result requestDealTickData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelDealTickDataRequest(int id) override;
    common::Result subscribeKline(int id, const common::KlineSubscribe& subscription) override;
    common::Result unsubscribeKline(int id) override;
    common::Result subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeTimeShare(int id) override;
    common::Result subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeDealTick(int id) override;
    // One block category is answered with its ranking, anything else with the quotes of the blocks.
    common::Result subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) override;
    common::Result unsubscribeRTableQuoteBatch(int id) override;
    static bool SortsBy(int field);  // a common::FieldType; else tables come in the server's own order

    // This session's own: any kind of push, and the members of the first code as a table that is ended like any other.
    common::Result subscribeBlockData(int id, const SystemBlockServerStruct::BlockSubscribe& subscription);
    common::Result unsubscribeBlockData(int id) { return unsubscribe(id); }
    common::Result queryBlockComponent(int id, const common::RTableQuoteSubscribe& subscription);

private:
    common::Result makeLoginPackage(int requestId, const std::string& token, DataPackage& package) override;
    common::Result makeLogoutPackage(int requestId, DataPackage& package) override;
    DataPackage makeBeginPackage(const SubscribeMessage& key) override;
    DataPackage makeEndPackage(const SubscribeMessage& key) override;
    DataPackage makeProbePackage() override;
    void onPackage(int message, int requestId, std::string_view body) override;

    // Requests
    common::Result queryHistory(HistoryKind kind, int id, std::shared_ptr<common::QuoteDataCallBacker> callback,
                                const DataPackage& package);
    common::Result subscribe(int id, const std::string& code, blockhqtcp::SUBSCRIBE_TYPE type,
                             blockhqtcp::PERIOD period, std::shared_ptr<common::QuoteDataCallBacker> callback);
    common::Result unsubscribe(int id);
    common::Result queryBlock(int id, const common::RTableQuoteSubscribe& subscription);
    common::Result queryRanking(const Subscriber& subscriber, DataPackage package);
    common::Result queryBlockPK(int id, const common::RTableQuoteSubscribe& subscription);

    // Replies and pushes
    void onLogin(std::string_view body);
    void onErrorInfo(int requestId, std::string_view body);
    void onTable(int requestId, std::string_view body);
    void OnConstituentSortRsp(int requestId, std::string_view body);
    void OnKlineIndicators(int requestId, std::string_view body, bool plain);
    void onTimeShare(int requestId, std::string_view body, bool plain);
    void onDealTick(int requestId, std::string_view body);
    void onSubscribeData(int message, int requestId, std::string_view body);
    void onSubscribePK(const SubscriptionTable::Subscribers& subscribers, int requestId, std::string_view body);
    void OnSubKlineIndicatorsData(int requestId, std::string_view body);
    void OnSubTimeShareIndicatorsData(int requestId, std::string_view body);
    void OnUnsubscribeIndicators(int requestId, std::string_view body);
    template <class Reply>
    bool readHistory(HistoryKind kind, int requestId, std::string_view body, Reply& reply, bool plain);
};
