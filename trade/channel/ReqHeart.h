#pragma once

#include <cstdlib>

#include "trade/channel/Trading.h"
#include "trade/model/RequestNumbers.h"

class CReqHeart final : public CTrading, public IReqHeart {
public:
    CReqHeart() : CTrading(1) { SetRequestNo(Request_Heartbeat); }

    CString GetVersion() override { return GetUnitString("version"); }
    int GetAnswerHeader5() override { return m_message.GetHeaderValue(ProtoHeader_Station); }
    CString GetJrid() override { return m_message.GetJrid(); }
    CString GetUpdateStrCrc() override { return GetUnitString("updatestr_crc"); }
    int GetOnlineNums() override { return std::atoi(GetUnitString("onlineNums")); }
    int GetMaxNums() override { return std::atoi(GetUnitString("maxnums")); }
};
