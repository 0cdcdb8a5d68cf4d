#pragma once

#include <functional>

#include "common/Result.h"
#include "helpers/window/Mailbox.h"
#include "login/DoLogin.h"
#include "login/Exchanges.h"
#include "platform/gdi/Picture.h"
#include "platform/mfc/Containers.h"
#include "platform/mfc/Dialog.h"

// What the login dialogs share: three panels behind tabs (password, code by SMS, QR code), the login in the
// background and what follows it. The derived ones differ in what they ask for and in the order of their tabs.
class CDlgLogin : public CDialog {
public:
    enum {
        IDD = 6156,
        c_registerId = 6101,
        c_versionId = 6104,
        c_accountId = 6110,
        c_passwordId = 6118,
        c_rememberId = 6119,
        c_findPasswordId = 6120,
        c_loginId = 6121,
        c_findPasswordTooId = 6122,
        c_findAccountId = 6130,
        c_findAccountTooId = 6131,
        c_askCodeId = 6132,
        c_countdownId = 6134,
        c_acceptId = 6135,
        c_agreementId = 6136,
        c_passwordTabId = 6139,
        c_codeTabId = 6140,
        c_scanTabId = 6141,
        c_passwordTabShownId = 6142,  // of the open panel, no link
        c_codeTabShownId = 6143,
        c_scanTabShownId = 6144,
        c_scanHintId = 6145,
        c_scanCoverId = 6148,
        c_tabLineId = 6151,
        c_codePhoneId = 6153,
        c_codeId = 6154,
    };

    bool HasLoggedIn() const { return m_hasLoggedIn; }
    const LoginResult& GetResult() const { return m_result; }

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    enum Mode { BY_PASSWORD = 1, BY_CODE = 2, BY_QR_CODE = 3 };

    CDlgLogin();

    // What the derived dialogs say.
    virtual bool CheckInput() = 0;  // false: told, and the focus is where the fault is
    virtual bool OffersScan() const = 0;
    virtual int TabLeft(Mode mode) const = 0;
    virtual CString CodeType() const = 0;  // of a request for a code
    virtual CString QRLoginType() const = 0;
    virtual bool IsCodeRefused(int code) const = 0;
    virtual int FindPasswordClientType() const = 0;  // 0: the page is not told
    virtual void OnEnterInSecret() { OnLogin(); }

    void ShowText(int id, const char* literal);  // in the user's characters
    bool Refuse(const char* text, int focusId, UINT flags = MB_TOPMOST);
    bool CheckAgreement();
    void TidyInput();
    static bool IsValidPhone(const CString& phone);

    virtual void OnLogin();
    void ShowAccountPanel() { ShowPanel(BY_PASSWORD); }
    void ShowCodePanel() { ShowPanel(BY_CODE); }
    void ShowScanPanel();
    void RequestVerifyCode();
    void GetQRCode();
    void PollQRCodeState();

    void DoDataExchange(CDataExchange* dx) override;
    BOOL OnInitDialog() override;
    void OnOK() override;

    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnDestroy();
    afx_msg void OnAccountChanged();
    afx_msg void OnRememberPassword();
    afx_msg void OnAgreement();
    afx_msg void OnFindPassword();
    afx_msg void OnFindAccount();
    afx_msg void OnRegister();
    afx_msg void OnRefreshQRCode() { GetQRCode(); }
    DECLARE_MESSAGE_MAP()

    CString m_phone;  // or account
    CString m_password;
    CString m_codePhone;
    CString m_code;
    Mode m_mode = BY_PASSWORD;

private:
    enum Timer { TIMER_SCAN_STATE = 3, TIMER_END = 4, TIMER_COUNTDOWN = 5, TIMER_BUSY = 6 };

    static constexpr const char* FAILED = "FAILED";

    void FillInLastLogin();
    CString RememberedPassword(const CString& account) const;
    void TakeOverFrameLook();
    void SetFonts();
    void ShowPanel(Mode mode);
    void PlaceControls();
    void LogIn(int kind, const CString& account, const CString& secret);
    void OnLoginAnswer(int kind, const common::Result& result);
    bool HasUsableAccount();
    void SetBusy(bool busy);
    void OnVerifyCodeAnswer(bool arrived, const exchanges::VerifyCodeReply& reply);
    void ShowCountdown();
    void OnQRCode(bool loaded, const exchanges::QRCode& code);
    void OnQRCodeState(const exchanges::QRCodeState& state);
    void SetScanState(const CString& state);

    LoginResult m_result;
    bool m_hasLoggedIn = false;
    bool m_isRemembering = false;
    CStringArray m_accounts;  // known ones: of each the name, the password and two more
    CString m_filledIn;       // a remembered password
    bool m_isBusy = false;
    bool m_isAskingCode = false;
    int m_secondsToWait = 0;  // until another code may be asked for

    exchanges::QRCode m_qrCode;
    CxImage m_qrPicture;
    CString m_scanState;  // of the server, or FAILED
    bool m_isAskingScanState = false;
    bool m_isScanOpened = false;

    CMailbox m_mailbox;
    CFont m_font, m_tabFont, m_smallFont;
    CBrush m_field;
};
