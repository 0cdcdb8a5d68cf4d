#pragma once

#include "outside/journa/QXLoggerWrapper.h"

namespace skin {

inline constinit CQXLoggerWrapper g_log("Facette");

}  // namespace skin
