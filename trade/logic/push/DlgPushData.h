#pragma once

#include <mutex>

#include "platform/mfc/Dialog.h"
#include "trade/channel/AsyncWinHttp.h"
#include "trade/channel/Makers.h"

class IAutoPushInfoCenter;

// A hidden window that takes the pushed messages from the push library, has them shown, and renews the push token.
class CDlgPushData final : public CDialog, public IPushDialog, public IWinHttpNotify {
public:
    static constexpr UINT c_template = 1001;
    static constexpr UINT_PTR c_readTimer = 100;
    static constexpr UINT_PTR c_refreshTimer = 200;

    CDlgPushData();
    explicit CDlgPushData(IAutoPushInfoCenter* display);  // without one the messages are dropped
    ~CDlgPushData() override { DestroyWindow(); }

    // Does nothing while the library is missing.
    void StartPush(const CString& tokenAddress, const CString& token, const CString& host, const CString& port,
                   const CString& user, const CString& terminal);
    CString GetToken() override;  // from any thread

private:
    BOOL OnInitDialog() override;
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    void ShowNextMessage();
    void RenewToken();
    void OpenSession();
    void OnHttpResult(CString answer, int kind, int success) override;
    void SetToken(const CString& token);

    IAutoPushInfoCenter* const m_display;
    UINT_PTR m_readTimer = 0;  // both 0 while off
    UINT_PTR m_refreshTimer = 0;
    CString m_refreshAddress;
    std::mutex m_tokenLock;
    CString m_token;
    AsyncWinHttpHelper m_http{*this};  // the last, so that its thread ends first
};
