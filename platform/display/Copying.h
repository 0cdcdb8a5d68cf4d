#pragma once

namespace display {

// Notices when another program copies something. Display thread, once.
void WatchClipboard();
// Called on the display thread then; must not wait.
void SetClipboardSink(void (*sink)());

}  // namespace display
