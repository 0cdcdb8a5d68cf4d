#include "trade/channel/TradeBizEngine.h"

#include "trade/FundBiz.h"
#include "trade/FuturesBiz.h"
#include "trade/PrependOrderBiz.h"
#include "trade/StockBiz.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/Makers.h"

namespace {

template <class... Categories>
constexpr unsigned Bits(Categories... categories) {
    return (0u | ... | (1u << categories));
}

constexpr unsigned c_anyCategory = ~0u;

struct KindRule {
    unsigned served;  // categories, as bits
    unsigned registered;
    IBusinessLogic* (*make)();
};

const KindRule& RuleOf(CTradeBizEngine::Kind kind) {
    static constexpr KindRule c_rules[] = {
        {Bits(TradeCategory_Stock), Bits(TradeCategory_Stock), NewFundLogic},
        {Bits(TradeCategory_Stock, TradeCategory_Margin, TradeCategory_Operator, TradeCategory_OtherStock,
              TradeCategory_ManyFunds),
         Bits(TradeCategory_Stock, TradeCategory_Margin), NewStockLogic},
        {c_anyCategory, Bits(TradeCategory_Futures), NewFuturesLogic},
        {Bits(TradeCategory_Margin), Bits(TradeCategory_Margin), nullptr},
        {Bits(TradeCategory_Option), Bits(TradeCategory_Option), nullptr},
        {c_anyCategory, Bits(), NewPrependOrderLogic},
    };
    return c_rules[kind - CTradeBizEngine::Fund];
}

bool Fits(IAccount& account, unsigned categories) {
    const unsigned category = account.GetCategory();
    return categories == c_anyCategory || (category < 32 && (categories >> category & 1));
}

}  // namespace

int CTradeBizEngine::KeyOf(IAccount& account, Kind kind) {
    return account.GetAccountId() * 10 + kind;
}

IBusinessLogic* CTradeBizEngine::Find(int key) {
    const std::lock_guard guard(m_lock);
    const auto found = m_objects.find(key);
    return found == m_objects.end() ? nullptr : found->second;
}

std::vector<int> CTradeBizEngine::Keys() {
    const std::lock_guard guard(m_lock);
    std::vector<int> keys;
    for (const auto& [key, logic] : m_objects)
        keys.push_back(key);
    return keys;
}

void CTradeBizEngine::Remove(int key) {
    std::unique_lock lock(m_lock);
    const auto node = m_objects.extract(key);
    lock.unlock();
    if (node)
        node.mapped()->Release();
}

void CTradeBizEngine::Destroy() {
    m_createDisabled = true;
    for (const int key : Keys())
        Remove(key);
    delete this;
}

// All of its objects, whatever its category: none may outlive the account, or be called back after its own end.
void CTradeBizEngine::RemoveAccount(IAccount* account) {
    if (!account)
        return;
    account->CloseTransactions();
    for (const Kind kind : {PrependOrder, Stock, Fund, Futures, Margin, Option})
        Remove(KeyOf(*account, kind));
}

IBusinessLogic* CTradeBizEngine::GetBusinessLogic(IAccount* account) {
    if (!account)
        return nullptr;
    const int category = account->GetCategory();
    const Kind kind = category == TradeCategory_Futures ? Futures : category == TradeCategory_Option ? Option : Stock;
    return Find(KeyOf(*account, kind));
}

IBusinessLogic* CTradeBizEngine::Get(IAccount* account, Kind kind) {
    const KindRule& rule = RuleOf(kind);
    if (!account || !Fits(*account, rule.served))
        return nullptr;
    const int key = KeyOf(*account, kind);
    if (IBusinessLogic* found = Find(key))
        return found;
    if (!rule.make || m_createDisabled || static_cast<CAccount*>(account)->HasEnded())
        return nullptr;
    IBusinessLogic* made = rule.make();
    made->SetAccount(account);

    std::unique_lock lock(m_lock);
    IBusinessLogic* kept = m_objects.emplace(key, made).first->second;
    lock.unlock();
    if (kept != made)
        made->Release();
    return kept;
}

IStockBiz* CTradeBizEngine::GetStockBiz(IAccount* account) {
    return dynamic_cast<IStockBiz*>(Get(account, Stock));
}

IFuturesBiz* CTradeBizEngine::GetFuturesBiz(IAccount* account) {
    return dynamic_cast<IFuturesBiz*>(Get(account, Futures));
}

IFundBiz* CTradeBizEngine::GetFundBiz(IAccount* account) {
    return dynamic_cast<IFundBiz*>(Get(account, Fund));
}

IPrependOrderBiz* CTradeBizEngine::GetPrependOrderBiz(IAccount* account) {
    return dynamic_cast<IPrependOrderBiz*>(Get(account, PrependOrder));
}

int CTradeBizEngine::Add(IBusinessLogic* logic, IAccount* account, Kind kind) {
    if (!logic || !account)
        return -1;
    if (!Fits(*account, RuleOf(kind).registered))
        return -2;
    const int key = KeyOf(*account, kind);
    const std::lock_guard guard(m_lock);
    if (!m_objects.emplace(key, logic).second)
        return 1;
    logic->AddRef();
    return 0;
}

void CTradeBizEngine::BroadcastToStockBiz(int pushSwitch, int) {
    for (const int key : Keys()) {
        if (auto* stocks = key % 10 == Stock ? dynamic_cast<IStockBiz*>(Find(key)) : nullptr)
            stocks->SetPushSwitch(uint8_t(pushSwitch) != 0);
    }
}
