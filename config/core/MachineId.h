#pragma once

#include "platform/text/CString.h"

// A GUID in braces that names this user on this machine: made on first use, then kept for the product.
CString GetMachineUid(const CString& product);
CString NewGuidText();
