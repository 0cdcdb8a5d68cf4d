#pragma once

#include <string_view>

#include "platform/text/CString.h"

// What a broker wants to know of the terminal that logs in. A fact that the machine does not tell is an empty text.

CString GetOsDescription();  // "Linux版本：6.1(0)"
CString GetCpuIdString();    // 16 hexadecimal digits
CString GetHardDiskSerial();
CString GetLocalIpAddress();
CString GetDiskSpaceInfo();  // "#", then for each volume its root, the total MiB, "#", the free MiB, "#"

// A disk spells its serial number plainly or in pairs of hexadecimal digits. Empty when it is not printable.
CString DecodeDiskText(std::string_view text);
