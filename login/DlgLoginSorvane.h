/*
 * Sends one client type, from IVersionDefine, as both the SMS code type and the QR login type.
 */
#pragma once

#include "login/DlgLogin.h"

// Login by account name.
class CDlgLoginSorvane : public CDlgLogin {
protected:
    BOOL OnInitDialog() override;
    bool CheckInput() override;
    bool OffersScan() const override { return true; }
    // The scan tab gets 451, the other modes 551.
    int TabLeft(Mode mode) const override { return mode == BY_QR_CODE ? 451 : 551; }
    CString CodeType() const override { return ClientType(); }
    CString QRLoginType() const override { return ClientType(); }
    // Here 503 does not count as a refusal.
    bool IsCodeRefused(int code) const override { return code == 500 || code == -1; }
    int FindPasswordClientType() const override;

private:
    static CString ClientType();
};
