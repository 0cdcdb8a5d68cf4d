#pragma once

#include "platform/mfc/Dialog.h"
#include "platform/web/WebPage.h"

// What the account pages can ask of their window.
class CSimpleClient : public web::PageEvents {
public:
    static constexpr const char* CHANGE_CODE = "ChangeCode";

    explicit CSimpleClient(CDialog& owner) : m_owner(owner) {}

    // Nothing can show a security yet: the page only learns that its request was received.
    web::Value OnCall(const CString& function, const web::Values& arguments) override {
        const bool isRequest = function == CHANGE_CODE && arguments.size() == 2;
        return isRequest ? web::Value(web::Values{arguments[0].Text(), arguments[1].Int()}) : web::Value();
    }
    void OnMayClose() override { m_owner.EndDialog(IDCANCEL); }

private:
    CDialog& m_owner;
};
