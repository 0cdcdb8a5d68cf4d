#pragma once

#include <tinyxml.h>

// The two documents without which no window opens. Where the installation's file is missing or damaged, the one that
// the program was built with stands in, and the log says so.
bool ReadSystemConfig(TiXmlDocument& document);
bool ReadSystemLayouts(TiXmlDocument& document);
