#pragma once

#include "peers/broker/Desks.h"

// Orders and deals as answers and pushes show them.
namespace peers::broker {

constexpr char c_seat[] = "00001";

int TimeOf(Moment moment);  // HHMMSS

// The answer to something that was taken.
Row Receipt(House& house, const Row& request, int64_t number);
// The mark of a row or a leg within its request.
std::string MarkOf(const Row& request, size_t place);
// From the fields of a stock order; the book checks the rest.
Order StockWish(House& house, Account& account, const Row& fields);

// One of many orders in a request: its refusal leaves the others alone.
struct Outcome {
    int number = 0;  // 0: refused
    Refusal refusal{};
};
Outcome PlaceRow(House& house, Account& account, const Row& fields, int batch);
Row CancelOrder(House& house, const Account& account, const Row& request);

Row ShareholderRow(const OrderBook& book, const Account& account, const std::string& exchange, double assets);
Row OrderRow(const Order& order);
Row DealRow(const Deal& deal);
Row FuturesPushRow(const Change& change);

// Today's, filtered and paged as the request asks.
Rows ListOrders(const OrderBook& book, const Account& account, const Row& request);
Rows ListDeals(const OrderBook& book, const Account& account, const Row& request);
// The request with its trade unit checked and taken out of the fields that may name it in place of a shareholder.
Row WithoutUnit(const Account& account, Row request);

}  // namespace peers::broker
