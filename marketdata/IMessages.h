#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "common/Messages.h"
#include "common/Result.h"
#include "marketdata/Quovault.h"

struct AgreementOrder {
    std::string skuName;
    int serviceDuration = 0;
    std::string payTime;
};

struct AgreementDocument {
    int id = 0;
    std::string title;
    std::string content;  // an HTML body
};

struct AgreementFrameData {
    std::map<std::string, AgreementOrder> orders;  // by order number; empty: nothing to sign
    std::vector<AgreementDocument> documents;      // in the server's order
};

// Pushed messages, and what the service wants the user to answer or to sign. From any thread; the last four block.
class QUOVAULT_API IMessages {
public:
    static IMessages* instance();

    virtual int generateRequestID() = 0;
    virtual common::Result subscribeMessage(int id, common::MessageType kind,
                                            std::shared_ptr<common::IMessageCallbacker> who) = 0;
    virtual common::Result unsubscribeMessage(int id) = 0;
    virtual common::Result getQuestionnaire(bool* present, std::string* address, bool* closable) = 0;
    virtual common::Result postCloseQuestionnaireSyncToServer() = 0;
    virtual AgreementFrameData getAgreementFrame() = 0;
    virtual common::Result postAgreementSubmit(const std::string& orderNo) = 0;  // a refusal in the server's words

protected:
    ~IMessages() = default;
};
