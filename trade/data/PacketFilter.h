#pragma once

#include <map>
#include <mutex>

#include "trade/TradeData.h"

// What this client has seen of its own orders and of those of others, row by row. Any thread.
class CGATEXPacketFilterStrategy {
public:
    void OnRequestRow(int serial, const IDataItem& row);
    void OnAnswerRow(int serial, const IDataItem& row);
    bool FilterPushRow(const IDataItem& row);
    void Reset();

private:
    // Entrust numbers repeat between days and accounts. Not every row names these: what is not known fits all.
    struct Scope {
        int day = 0;
        CString account;

        static Scope Of(const IDataItem& row);
        bool Fits(const Scope& other) const;
        void Learn(const Scope& other);
    };
    struct Entrust {
        Scope scope;
        bool own = false;
        bool finalPassed = false;
    };

    Entrust* Find(const CString& number, const Scope& scope);
    Entrust& FindOrAdd(const CString& number, const Scope& scope);

    std::mutex m_lock;
    std::map<int, Scope> m_requests;  // by serial
    std::multimap<CString, Entrust> m_entrusts;
};

// Reads the rows out of the packets and leaves the judging to its strategy. What cannot be read passes.
class CTradePacketFilter : public ITradePacketFilter {
public:
    void OnSendPacket(int ignored, const char* bytes, int length) override;
    bool AcceptPacket(int ignored, const char* bytes, int length) override;
    void Reset() override { m_strategy.Reset(); }

private:
    CGATEXPacketFilterStrategy m_strategy;
};
