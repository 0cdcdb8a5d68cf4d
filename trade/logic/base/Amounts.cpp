/*
 * Gives securities of the STAR board single shares, and others, also unknown codes, the hand of
 * their market.
 */
#include "trade/logic/base/Amounts.h"

#include "common/CodeInfo.h"
#include "marketdata/ICodePropertyMng.h"

int HandOf(const CString& code, int market) {
    const auto security = PropertyOf(CodeIDFromCodeInfo(CodeInfo::FromText(market, code)));
    return security && security->boardCode == common::BOARD_STAR ? c_singleShares : HandOf(market);
}
