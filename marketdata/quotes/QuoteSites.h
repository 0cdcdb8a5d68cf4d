#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "common/Server.h"

// The quote sessions as both quote services see them, and the one thread that speaks to them.
namespace sites {

using Session = std::shared_ptr<IQuoteServer>;

std::vector<Session> Connected();
Session Find(int serverId);
bool CanServe(const common::CodeID& code, common::QuoteDataType type);  // any site of the list, connected or not

// A session forgets all that it was asked with each login.
struct Login {
    int serverId = -1;
    int number = 0;
};
void CountLogin(int serverId);
Login PresentLogin(IQuoteServer& session);  // taken before sending: a later one then only costs a renewal
bool Lasts(const Login& login);

// Wishes, ends and renewals go out one after the other, so that an end never overtakes its beginning.
void Post(std::function<void()> work);
void AwaitPosted();  // not from posted work

}  // namespace sites
