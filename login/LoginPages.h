#pragma once

#include "platform/text/CString.h"

// The platform's web pages that the login opens, each in a modal window. Without an address nothing opens.
namespace pages {

void ShowAgreement();
void FindPassword(int clientType);  // 0: the address stays as it is
void FindAccount();
void CorrectAccount(const CString& account);
void Register();

}  // namespace pages
