#pragma once

#include "platform/mfc/Wnd.h"

// Which object stands for which window. Objects of their own are known to every thread, stand-ins only to the thread
// that asked for them. A stand-in lives as long as its window at least.
namespace window_map {

CWnd* Find(HWND window);  // an object of its own
void Add(CWnd* object);
void Remove(const CWnd* object);

CWnd* StandIn(HWND window);

}  // namespace window_map
