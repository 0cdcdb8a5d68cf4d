// Cancel-and-replace. The new order must never add to what the old one has dealt.
#include <algorithm>

#include "platform/system/Clock.h"
#include "platform/user/Message.h"
#include "trade/WithdrawAndEntrust.h"
#include "trade/logic/base/BusinessLogicBase.h"
#include "trade/logic/base/LogicLimits.h"

namespace {

constexpr DWORD c_pause = 10;       // between two looks at the order
constexpr DWORD c_askAgain = 1000;  // a push may never come

// Serves messages for a moment. False when the program is closing; the quit message is left for the outer loop.
bool ServeMessages() {
    const DWORD start = GetTickCount();
    do {
        MSG message;
        if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
            Sleep(1);
        } else if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam));
            return false;
        } else {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    } while (GetTickCount() - start < c_pause);
    return true;
}

int NotReplaced(IBaseParam& record, const char* why) {
    record.SetResult(0);
    record.SetResultCode("");
    record.SetResultText(why);
    return 0;
}

}  // namespace

IWithdrawAndEntrust* CBusinessLogic::FindWithdrawAndEntrust(const CString& entrustNo) const {
    const auto found = std::ranges::find_if(
        m_replacing, [&](IWithdrawAndEntrust* record) { return record->GetEntrustNo() == entrustNo; });
    return found == m_replacing.end() ? nullptr : *found;
}

int CBusinessLogic::PassResult(int result, IBaseParam& request, IBaseParam& to) {
    to.SetResult(result);
    to.SetResultCode(request.GetResultCode());
    to.SetResultText(request.GetResultText());
    return result;
}

int CBusinessLogic::CancelAndReplace(IWithdrawAndEntrust& record, const Replacement& steps) {
    if (m_day.IsPast(record))  // its number is another order's today
        return NotReplaced(record, "不是当日委托，未撤单，新委托未发送！");
    // A second wish, come in through the messages served below, would see the same cancellation and order again.
    if (FindWithdrawAndEntrust(record.GetEntrustNo()))
        return NotReplaced(record, "该委托正在改单！");
    if (!record.IsSync())
        return steps.cancel(record);
    record.SetString("handle", "0");
    if (!steps.cancel(record))
        return 0;

    const std::weak_ptr alive = m_alive;
    const DWORD start = GetTickCount();
    DWORD asked = start - c_askAgain;
    std::optional<int64_t> cancelled;
    bool running = true;
    const auto waitsOn = [&] {
        const int64_t waited = GetTickCount() - start;
        return cancelled ? *cancelled > 0 && waited < record.GetDelay() : waited < logicLimits.cancellation;
    };
    m_replacing.push_back(&record);
    do {
        if (!cancelled && GetTickCount() - asked >= c_askAgain) {
            asked = GetTickCount();
            steps.askForOrder();
        }
        running = ServeMessages() && !alive.expired();
        // A message can hold the thread for minutes, with a box: the price that was wished for is too old by then.
        if (running && !cancelled && waitsOn() && (cancelled = steps.cancelledAmount()) > 0)
            record.SetString("handle", "1");
    } while (running && waitsOn());
    if (!alive.expired())
        std::erase(m_replacing, &record);

    if (!running)
        return NotReplaced(record, "改单已中止，新委托未发送！");
    if (!cancelled)
        return NotReplaced(record, "撤单未确认，新委托未发送！");
    if (*cancelled <= 0)
        return NotReplaced(record, "原委托已无可撤数量，新委托未发送！");
    const DWORD confirmed = GetTickCount();
    int64_t amount = record.GetEntrustAmount();
    if (amount >= *cancelled)
        amount = steps.orderableRest ? steps.orderableRest(*cancelled) : *cancelled;
    if (amount <= 0)
        return NotReplaced(record, "原委托已撤单，剩余数量不足一手，新委托未发送！");
    if (const int64_t waited = GetTickCount() - confirmed; waited >= logicLimits.cancellation)
        return NotReplaced(record, "原委托已撤单，服务器应答过慢，新委托未发送！");
    record.SetInt64("new_entrust_amount", amount);
    const int result = steps.order(amount, record);
    if (!result && record.GetResultCode() != c_inDoubtCode)
        record.SetResultText("原委托已撤单，新委托未成功：" + record.GetResultText());
    return result;
}
