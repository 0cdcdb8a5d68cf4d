#pragma once

#include <memory>
#include <vector>

#include "common/CodeID.h"
#include "common/Result.h"
#include "marketdata/Quovault.h"

namespace common {

struct __attribute__((visibility("default"))) PLMRQuoteCallBacker {
    // Days YYYYMMDD; all of them each time. On the data center's threads.
    virtual void onPLMRQuoteData(int id, const Result& result, const std::vector<int>& dates) = 0;

protected:
    ~PLMRQuoteCallBacker() = default;
};

}  // namespace common

struct PLMRQuoteRequest {
    common::CodeID code;
    std::shared_ptr<common::PLMRQuoteCallBacker> callback;
};

// The days on which the advisory service gave a signal for a security.
class QUOVAULT_API IPLMRQuote {
public:
    static IPLMRQuote* create();  // the caller's; ended by release()
    virtual void release() = 0;
    virtual int generateRequestID() = 0;
    virtual common::Result subscribe(int id, const PLMRQuoteRequest& request) = 0;
    virtual common::Result unsubscribe(int id) = 0;

protected:
    virtual ~IPLMRQuote() = default;
};
