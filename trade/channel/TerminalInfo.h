#pragma once

#include <string_view>

#include "platform/text/CString.h"

// What a broker wants to know of the terminal that logs in. A fact that the machine does not tell is an empty text.

CString GetOsDescription();  // "Linux版本：6.1(0)"
CString GetCpuIdString();    // 16 hexadecimal digits
CString GetHardDiskSerial();
// IPv4, of the interface with that hardware address ("00-1A-2B-3C-4D-5E"); else the first that is not the loopback's.
CString GetLocalIpAddress(const CString& macAddress = {});
CString GetDiskSpaceInfo();  // "#", then for each volume its root, the total MiB, "#", the free MiB, "#"

// A disk spells its serial number plainly or in pairs of hexadecimal digits. Empty when it is not printable.
CString DecodeDiskText(std::string_view text);
