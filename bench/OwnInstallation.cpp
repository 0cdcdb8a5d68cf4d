#include "platform/testing/TemporaryInstallation.h"

// What a benchmark saves goes there, not into the built installation. Made before all other objects of the program, and
// gone after them.
const TemporaryInstallation g_installation __attribute__((init_priority(101)));
