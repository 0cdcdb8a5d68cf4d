#pragma once

#include "platform/user/User.h"

// The pages that show each control in each state, a state a column: dialogs' controls, a window, the dark side.
void FillStates(HWND page);
void FillWindow(HWND page);
void FillMarket(HWND page);
// What only other programs' skins ask for (LoadLooks).
void FillLooks(HWND page);

// Gives the controls of these pages the looks that they name.
void DressStates(HWND page);
// Only one window is hovered, pressed or focused at a time: each is painted in its state, one after the other.
void PoseStates(HWND page);
