#pragma once

#include "platform/text/CString.h"

// The services by number and by the name of their elements in Server.xml.
namespace service {

inline constexpr int c_trade = 1000;  // trading as a whole; cell n is c_trade + n

inline bool IsTrade(int id) {
    return id >= c_trade && id <= 9000;
}
CString Name(int id);         // empty: no such service
int Id(const CString& name);  // 0: no such service
int CaptionText(int id);      // in section "quote" of the string table

}  // namespace service
