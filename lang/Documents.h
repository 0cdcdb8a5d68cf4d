#pragma once

#include <string>

#include "platform/Types.h"

// A default settings document by number, in GBK. False when there is none.
bool DefaultDocument(UINT id, std::string& document);
