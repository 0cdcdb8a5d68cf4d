/*
 * Converts a task to its fixed-size record in the store and back. Both directions run through one
 * template, so a member added there is carried both ways; the type of the target decides which
 * Copy fills a char array and which reads one.
 */
#include "trade/logic/monitor/StoredTask.h"

#include <cstring>

#include "platform/text/Gbk.h"

namespace {

// Cut between two letters.
template <size_t size>
void Copy(const CString& value, char (&field)[size]) {
    // Writes at most size - 1 bytes. The record starts zeroed, so the last byte still ends the
    // text.
    text::Cut(value.GetString(), size - 1).copy(field, size - 1);
}

template <size_t size>
void Copy(const char (&field)[size], CString& value) {
    // The search for the zero stops at the end of the field, even if a stored text fills it.
    value = std::string(field, strnlen(field, size));
}

// The two have their members under the same names.
template <class To, class From>
To Converted(const From& from) {
    To to;
    to.id = from.id;
    to.price = from.price;
    to.amount = from.amount;
    to.direction = from.direction;
    Copy(from.tradeUnit, to.tradeUnit);
    Copy(from.exchangeType, to.exchangeType);
    Copy(from.entrustProp, to.entrustProp);
    Copy(from.entrustType, to.entrustType);
    Copy(from.entrustNo, to.entrustNo);
    to.dealAmount = from.dealAmount;
    to.stopLoss = from.stopLoss;
    to.takeProfit = from.takeProfit;
    to.code = from.code;
    Copy(from.stockName, to.stockName);
    to.dealPrice = from.dealPrice;
    to.state = from.state;
    to.priceUnit = from.priceUnit;
    to.priceDecimals = from.priceDecimals;
    Copy(from.resultText, to.resultText);
    to.executedTime = from.executedTime;
    to.executedPrice = from.executedPrice;
    return to;
}

}  // namespace

StoredTask ToStoredRecord(const MonitorValues& task) {
    return Converted<StoredTask>(task);
}

MonitorValues FromStoredRecord(const StoredTask& stored) {
    return Converted<MonitorValues>(stored);
}
