#pragma once

#include "platform/text/CString.h"

// The data center's servers as the status bar tells of them.

enum class Connection { None, Some, All };

CString GetServerKindName(int kind);  // empty for the kinds that the user is not told of
Connection CheckServers();            // a kind that never connected counts as well
CString DescribeServers();            // a line for each kind
