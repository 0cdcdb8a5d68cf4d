#pragma once

#include <cstdint>

#include "common/CodeInfo.h"
#include "platform/text/CString.h"

// Feedora brings asynchronous answers, pushes and quotes to the trading core. The bytes of quote requests and replies
// are laid out in trade/QuotePackets.h.

// Prices in units of 1 / priceScale; 0: none. The limits of a stock are known from its first quote on.
struct StockUserInfo {
    CodeInfo key;
    CString name;
    int preClose = 0;
    int upperLimit = 0;
    int lowerLimit = 0;
    int priceScale = 1;
    int decimals = 0;

    void Reset() { *this = {}; }
    void CopyFrom(const StockUserInfo* other) {
        if (other && other != this)
            *this = *other;
    }
    CString GetText1() const { return name; }
};

struct FeedoraStatus {
    static constexpr int32_t c_dataFlow = 1;    // data flow again
    static constexpr int32_t c_codeTables = 2;  // and there are new code tables

    int32_t reserved;
    int32_t status;
};

// Called on a thread of the engine, one call after the other, and never from inside a call to the engine.
class IFeedoraSink {
public:
    virtual int OnStatus(const FeedoraStatus* status) = 0;
    virtual int OnDataArrive(const char* bytes, int length) = 0;  // null, 0: no answer will come

protected:
    ~IFeedoraSink() = default;
};

// "Feedora.QXDSEngine"; serves any thread.
class IQXDSEngine {
public:
    virtual int RegisterSink(IFeedoraSink* sink, int, const char* name) = 0;  // name may be null; 0: none
    virtual void UnregisterSink(int sink) = 0;                                // waits for a call that runs

    // To a gateway. 0: nothing left this machine. Else the request ends once: with its answer, or with (null, 0) after
    // 30 s or when the line ends. An answer to another function does not end it, though the sink sees it. The pushes
    // of a subscription follow until the sink is gone or sends again, or the line ends.
    virtual int SendRequest(int channel, int sink, const char* bytes, int length, uint32_t serial, int) = 0;
    // For quotes. 0: refused.
    virtual int SendRequest(int sink, const char* bytes, int length, int, int flags) = 0;

    // Non-zero: found. Market 0x1000: a stock, fund or bond of Shanghai or Shenzhen; 0x4000: a futures contract.
    virtual int QueryCodeInfo(const char* code, int length, int market, StockUserInfo* out, int) = 0;
    virtual int QueryCodeInfoByKey(const CodeInfo* key, StockUserInfo* out) = 0;

    virtual void RegisterChannel(int channel, int kind, int, int) = 0;  // kind 1001: futures quotes come from there
    virtual void MoveChannel(int channel, int kind, int previous) = 0;  // previous 0: as RegisterChannel
    virtual void OnLoginAnswer(int kind, const char* answer, int length) = 0;

protected:
    ~IQXDSEngine() = default;
};
