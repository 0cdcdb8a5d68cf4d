/*
 * Declares static calls that open a service address outside the client.
 */
#pragma once

#include "platform/text/CString.h"

// The customer-service client.
class CustomServiceHelper {
public:
    static bool Launch(const CString& address);
    static void ShutDown();
};
