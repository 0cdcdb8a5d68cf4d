#pragma once

#include <list>
#include <string>
#include <vector>

#include "common/CodeID.h"
#include "common/Result.h"
#include "marketdata/Quovault.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// Hears of every change of the self-selected groups, and when the server tells other watched stocks, on the manager's
// own thread. It may call the manager; it must post to the user interface, never send and wait.
class QUOVAULT_API ISelfBlockCallBacker {
public:
    virtual ~ISelfBlockCallBacker() = default;
    virtual void onSelfBlockChanged() = 0;
};

// What the user has watched on one stock: decimal texts, empty = not set. Prices in yuan, ranges in percent.
struct DingPanData {
    std::string upPrice;
    std::string downPrice;
    std::string upRange;
    std::string downRange;

    bool operator==(const DingPanData&) const = default;
};

struct SelfGroupInfo {
    std::string name;
    int count = 0;
};

// Blanks around a new name, full-width ones too, are no part of it: nobody could tell the two groups apart.
inline CString GroupNameOf(CString typed) {
    return typed.Trim(" \t\r\n　");
}

// The user's self-selected groups and watched stocks. A group given as "" or "默认分组" is the default group.
class QUOVAULT_API ISelfBlockManager {
public:
    static ISelfBlockManager* instance();
    virtual void registerCallBacker(ISelfBlockCallBacker* who) = 0;
    virtual void unregisterCallBacker(ISelfBlockCallBacker* who) = 0;  // returns when no call of `who` is running
    virtual void updateSelfBlockFromServer(const CString& user) = 0;   // "" = the present user

    virtual common::Result getGroupNames(std::vector<std::string>& out) = 0;  // appends
    virtual std::vector<SelfGroupInfo> getGroupList() = 0;                    // the default group first
    virtual common::Result getGroupStocks(const CString& group, std::vector<common::CodeID>& out) = 0;  // appends
    virtual int getGroupStockCount(const std::string& group) = 0;                                       // -1 = unknown
    virtual int getGroupUpperLimit() = 0;
    virtual bool isGroupExist(const char* name) = 0;
    virtual bool isSelfStock(const common::CodeID& code) = 0;  // in any group
    virtual bool isStockInGroup(const common::CodeID& code, const CString& group) = 0;

    // addGroup and deleteGroup wait for the server's answer: never call them under a lock that a listener takes.
    virtual common::Result addGroup(const CString& name) = 0;
    virtual common::Result deleteGroup(const CString& name) = 0;
    virtual common::Result addStockToGroup(const CString& group, const common::CodeID& code) = 0;
    // Adds as many as fit.
    virtual common::Result addStocksToGroup(const CString& group, const CArray<common::CodeID>& codes) = 0;
    virtual common::Result deleteStockFromGroup(const CString& group, const common::CodeID& code) = 0;
    virtual common::Result deleteStocksFromGroup(const CString& group, const CArray<common::CodeID>& codes) = 0;
    virtual common::Result deleteStockFromAllGroups(const common::CodeID& code) = 0;
    // Mode 0: the stocks in this order. None comes or goes: another machine may have changed the group meanwhile.
    virtual common::Result editGroupStocks(const CString& group, const CArray<common::CodeID>& codes, int mode) = 0;
    virtual void switchCodeGroup(const std::string& from, const std::string& to, std::list<common::CodeID> codes) = 0;

    virtual common::Result getStockDingPanData(const common::CodeID& code, DingPanData& out) = 0;
    virtual void updateStockDingPanData(const common::CodeID& code) = 0;
    virtual common::Result getStocksDingPanStateCache(const std::vector<common::CodeID>& codes,
                                                      std::vector<int>& states) = 0;              // 1 watched, 0 not
    virtual common::Result refreshStockDingPanState(const common::CodeID& code, int& state) = 0;  // asks the server
    virtual common::Result deleteFocusStock(const CString& group, const common::CodeID& code) = 0;

protected:
    ~ISelfBlockManager() = default;
};
