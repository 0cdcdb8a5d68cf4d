/*
 * Pushes prepared notices to the clients that are logged in. Notify builds the message of a column
 * from a fixed table and hands it to the Tell of each connection. The connections are plain
 * JsonClients, so requests beyond login, logout and heartbeat are refused.
 */
#include "peers/information/MessageServer.h"

#include "peers/information/JsonClient.h"

namespace peers {

constexpr int c_pushedMessage = 1000;

struct Notice {
    int column;
    const char *columnName, *title, *content, *url, *code;
    int titleType;
};

// The last one serves for all other columns.
constexpr Notice c_notices[] = {
    {-1, "", u8"下线通知", u8"您的账号已在另一台设备上登录。", "", "", 0},
    {15, u8"盯盘消息", u8"600000 到达盯盘价", u8"您关注的股票已到达设定的价格，请留意。", "", "600000.SH", 0},
    {29, u8"个股异动", u8"快速拉升", u8"000001 五分钟内快速拉升，成交明显放大。", "", "000001.SZ", 100088},
    {59, u8"研报精选", u8"下半年策略：均衡配置，关注业绩", u8"研报全文", "news7And24", "", 100077},
    {16, u8"盘中快讯", u8"两市成交放量", u8"两市成交额较上一交易日同期放大，权重板块表现活跃。", "news7And24", "", 0}};

static Json::Value MessageOf(int column) {
    const Notice* notice = c_notices;
    // Stops at the last entry without a match, so the pointer stays within the table: column 99
    // gets that entry's text but is still told as 99.
    while (notice->column != column && notice + 1 != std::end(c_notices))
        ++notice;
    Json::Value message;
    message["columnId"] = column;
    message["columnName"] = notice->columnName;
    message["title"] = notice->title;
    message["content"] = notice->content;
    message["url"] = notice->url;
    message["stockExchangeCode"] = notice->code;
    message["titleType"] = notice->titleType;
    message["extendJson"] = R"({"soundSwitch":1})";
    return message;
}

std::shared_ptr<Connection> MessageServer::Greet(int socket) {
    return std::make_shared<JsonClient>(m_loop, socket, faults);
}

bool MessageServer::Notify(int column) {
    bool heard = false;
    // The cast holds because Greet makes nothing but JsonClients. The |= calls Tell for every
    // client, also after one has heard it.
    for (const auto& client : Connections())
        heard |= static_cast<JsonClient&>(*client).Tell(c_pushedMessage, 0, MessageOf(column));
    return heard;
}

}  // namespace peers
