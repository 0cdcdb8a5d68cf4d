/*
 * Holds the fixed answers of the phone login, which sends constants where a client type could
 * stand.
 */
#pragma once

#include "login/DlgLogin.h"

// Login by phone number.
class CDlgLoginTESMIR : public CDlgLogin {
protected:
    bool CheckInput() override;
    bool OffersScan() const override;
    int TabLeft(Mode mode) const override { return mode == BY_CODE ? 451 : 551; }
    CString CodeType() const override { return "1"; }
    // CreateQRCode leaves an empty type out of its request.
    CString QRLoginType() const override { return ""; }
    bool IsCodeRefused(int code) const override { return code == 500 || code == 503; }
    // With 0, FindPassword adds no client_type.
    int FindPasswordClientType() const override { return 0; }
    void OnEnterInSecret() override;
};
