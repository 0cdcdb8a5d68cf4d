#include "platform/system/Machine.h"

// The installed version, as shown to the user and compared by the updater.
VERSION_RECORD("Velmora", "1.0.0.0");
