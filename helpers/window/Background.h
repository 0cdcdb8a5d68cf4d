#pragma once

#include "helpers/window/Mailbox.h"

using BackgroundAsk = std::function<CMailbox::Work()>;

// Runs `ask` on a thread of the pool, where it must not touch the window or its object. What it returns, if anything,
// runs on the thread of the target's mailbox, between two messages, unless that has been renewed or is gone by then.
void InBackground(const CMailbox::Address& target, BackgroundAsk ask);

// For what belongs to no window of its own, on the main window's thread: what `ask` returns waits for the end of the
// dialogs that are open, and is dropped when the main window has gone.
void InBackground(BackgroundAsk ask);
