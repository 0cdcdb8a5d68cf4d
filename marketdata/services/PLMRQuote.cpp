#include "marketdata/IPLMRQuote.h"

#include "platform/text/CString.h"

namespace {

// No server for these signals is known yet: every subscription is refused.
class CPLMRQuote : public IPLMRQuote {
public:
    void release() override { delete this; }
    int generateRequestID() override { return ++m_lastId; }
    common::Result subscribe(int, const PLMRQuoteRequest&) override { return {false, "无可用服务器", 0}; }
    common::Result unsubscribe(int id) override {
        CString text;
        text.Format("没找到请求id[%d]！", id);
        return {false, text.GetString(), 0};
    }

private:
    int m_lastId = 0;
};

}  // namespace

IPLMRQuote* IPLMRQuote::create() {
    return new CPLMRQuote;
}
