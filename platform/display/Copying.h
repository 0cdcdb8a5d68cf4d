#pragma once

namespace display {

// Notices when another program copies something. Display thread, once.
void WatchClipboard();

}  // namespace display
