#pragma once

#include <string>

#include "trade/Trading.h"
#include "trade/channel/Core.h"
#include "trade/model/DataList.h"

inline std::string NextTestMark() {
    static int last = 0;
    return "CHANNEL" + std::to_string(++last);
}

// A buy at the lower limit, which stays open. The reference is the caller's.
inline ITrading* NewOrder(IAccount* account, const std::string& mark, int autoDelete = 0) {
    ITrading* trading = NewTrading(autoDelete);
    trading->SetRequestNo(20000);
    trading->SetAccount(account);
    for (const auto& [name, value] : TradeFields{{"exchange_type", "1"},
                                                 {"stock_code", "600000"},
                                                 {"entrust_bs", "1"},
                                                 {"entrust_amount", "100"},
                                                 {"entrust_prop", "0"},
                                                 {"entrust_price", "7.43"},
                                                 {"order_mark", mark}})
        trading->SetRecordValue(name.c_str(), value);
    return trading;
}

inline bool AnswersQuery(IAccount* account, int requestNo = 20100) {
    const Held<ITrading> query(NewTrading(0));
    query->SetRequestNo(requestNo);
    query->SetAccount(account);
    return query->SendSync(30) && query->IsAnswerOk();
}

struct Results : ITradingAsyncCallBack {
    void OnTradingResult(ITrading* trading, int) override {
        ++calls;
        status = trading->GetAnswerStatus();
        inDoubt = trading->IsInDoubt();
        error = trading->GetErrorInfo();
    }

    int calls = 0;
    int status = -1;
    bool inDoubt = false;
    CString error;
};
