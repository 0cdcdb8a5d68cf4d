#pragma once

#include "common/Messages.h"
#include "platform/text/CString.h"

// What the login asks the web services itself. All of it blocks and may run on any thread. A field that a reply does
// not give, or gives as another type, keeps its initial value.
namespace exchanges {

struct VerifyCodeReply {
    int code = 0;
    CString message;
};
struct QRCode {
    CString uuid;
    CString imageUrl;
};
struct QRCodeState {
    CString state;  // "NOSCAN", "SCAN", "LOGIN" or "EXPIRE"
    CString token;
    CString ucId;
};

common::AnnouncePage AskAnnouncement(const CString& url, int clientType);

// False: no reply came, or none that can be read.
bool RequestVerifyCode(const CString& url, const CString& phone, const CString& type, VerifyCodeReply& reply);
bool CreateQRCode(const CString& url, const CString& loginType, QRCode& code);  // an empty type is not sent
bool AskQRCodeState(const CString& url, const CString& uuid, QRCodeState& state);

}  // namespace exchanges
