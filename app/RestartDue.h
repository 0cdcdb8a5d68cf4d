#pragma once

#include "platform/user/Message.h"

// Posted to the main window every minute while a restart is due and the hour is good. It restarts when nobody is there.
inline constexpr UINT WM_RESTART_DUE = WM_USER + 102;
