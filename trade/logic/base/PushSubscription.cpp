/*
 * Sends a subscription on a transaction of its own and hands what comes back to the owner. Start
 * and Stop both go through Send, which first drops the former transaction and a waiting renewal. A
 * failed start or an answer with an error ends in NoteGap, whose timer asks the owner to begin
 * anew. An answer without an error sets the count of failures back to 0.
 */
#include "trade/logic/base/PushSubscription.h"

#include <algorithm>
#include <utility>

#include "trade/channel/Core.h"
#include "trade/logic/base/LogicLimits.h"
#include "trade/model/DataList.h"

CPushSubscription::CPushSubscription(IAccount& account, int requestNo, std::function<void(IDataList&)> onAnswer,
                                     std::function<void()> onGap)
    : m_account(account), m_requestNo(requestNo), m_onAnswer(std::move(onAnswer)), m_onGap(std::move(onGap)) {}

CPushSubscription::~CPushSubscription() {
    Drop();
}

void CPushSubscription::Start(const Fields& fields) {
    m_active = true;
    if (!Send(fields))
        NoteGap();
}

void CPushSubscription::Stop(const Fields& fields) {
    // The flag falls before Send, so that OnTradingResult ignores the answer to the cancellation.
    if (!std::exchange(m_active, false))
        return;
    Send(fields);
}

void CPushSubscription::Drop() {
    m_renewal.Stop();
    if (ITrading* trading = std::exchange(m_trading, nullptr)) {
        trading->Close();
        trading->Release();
    }
}

bool CPushSubscription::Send(const Fields& fields) {
    Drop();
    if (!m_account.GetConnectHandle())  // the transaction would log in
        return false;
    TradeFields units{{"packettype", "0"},
                      {"subscribeflag", "0"},
                      {"fund_account", m_account.GetFundAccount()},
                      {"fundaccount", m_account.GetFundAccount()},
                      {"password", m_account.GetPassword()},
                      {"branch_no", m_account.GetBranchNo()},
                      {"branch", m_account.GetBranchNo()},
                      {"division", "0"},
                      {"providertype", "0"},
                      {"entrust_safety", "1"}};
    // The owner's fields replace those of the same name above.
    for (const auto& [name, value] : fields.units)
        units[name] = value;

    m_trading = NewTrading(0);
    m_trading->SetRequestNo(m_requestNo);
    m_trading->SetAccount(&m_account);
    for (const auto& [name, value] : units)
        m_trading->SetValue(name.c_str(), value);
    for (const auto& [name, value] : fields.record)
        m_trading->SetRecordValue(name.c_str(), value);
    return m_trading->SendAsync(this);
}

void CPushSubscription::OnTradingResult(ITrading* trading, int) {
    if (!m_active)
        return;
    const Held<IDataList> answer(trading->DetachAnswerList());
    const IDataItem* first = answer ? answer->GetAt(0) : nullptr;
    if (!trading->GetAnswerStatus() || (first && first->GetErrorNo()))
        return NoteGap();
    m_failures = 0;
    if (answer)  // some brokers accept a subscription without a record
        m_onAnswer(*answer);
}

void CPushSubscription::NoteGap() {
    constexpr int c_mostDoublings = 5;
    // Further gaps while a renewal waits neither postpone it nor count as failures.
    if (m_renewal.IsRunning())
        return;
    // With a renewal of 1000 ms the pauses are 1000, 2000, 4000, 8000 and 16000, then 32000 for
    // each further failure in a row.
    const int pause = logicLimits.renewal << std::min(m_failures++, c_mostDoublings);
    // The timer does nothing if there was no line at the time of the gap, or if another has taken
    // its place.
    m_renewal.Start(pause, [this, line = m_account.GetConnectHandle()] {
        if (line && line == m_account.GetConnectHandle() && m_account.IsLoggedIn())
            m_onGap();
    });
}
