/*
 * Supplies the user id and the quote token for a login. Each token request goes through
 * loginToken, which checks the length and limits forced refreshes for the whole process by one
 * shared stamp.
 */
#include "marketdata/connection/LoginBody.h"

#include <mutex>
#include <optional>

#include "marketdata/Log.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/text/Wipe.h"

constexpr uint64_t c_refreshPause = 30000;

common::Result makeLoginUserId(std::string& userId) {
    LoginAccountInfo info;
    const common::Result result = ILoginAccount::instance()->GetAccountInfo(info);
    if (!result.ok) {
        theLog.Error("获取账户信息失败：ErrorInfo[%s].", result.message);
        return result;
    }
    userId = IVersionDefine::instance()->GetUserIdPrefix().Str() + info.userId.Str();
    // Keeps the end of the text, so the prefix is cut first: with room for 8, AB12345678 becomes
    // 12345678.
    if (userId.size() > c_userIdSize)
        userId.erase(0, userId.size() - c_userIdSize);
    return result;
}

static bool mayRefresh() {
    static std::mutex mutex;
    static std::optional<uint64_t> last;
    std::lock_guard lock(mutex);
    const uint64_t now = SteadyClock::Now();
    // After a grant at 100000, 129999 is refused and 130000 granted. The stamp is set on granting,
    // whether or not the refresh then succeeds.
    if (last && now < *last + c_refreshPause)
        return false;
    last = now;
    return true;
}

common::Result loginToken(bool refresh, std::string& token) {
    // mayRefresh is asked only when a refresh is wanted, so ordinary calls do not use up the
    // pause. A refused refresh still asks for a token, just without forcing a new one.
    token = ILoginAccount::instance()->GetQuoteToken(refresh && mayRefresh());
    if (token.size() == c_tokenSize)
        return {};
    text::Wipe(token);
    const common::Result result{false, "获取QuoteToken失败！"};
    theLog.Error("获取QuoteToken失败：ErrorInfo[%s].", result.message);
    return result;
}

common::Result awaitToken(bool refresh) {
    std::string token;
    const common::Result result = loginToken(refresh, token);
    // The caller learns only whether a token can be had; the token itself is wiped here.
    text::Wipe(token);
    return result;
}
