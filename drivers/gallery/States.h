#pragma once

#include "platform/user/User.h"

// A page with a row for each control and a column for each state.
void FillStates(HWND page);
// Hovers, presses and focuses one control after the other and paints it so. It holds until messages are served again.
void PoseStates(HWND page);
