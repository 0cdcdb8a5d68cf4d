#pragma once

#include "common/Result.h"

#define QUOVAULT_API __attribute__((visibility("default")))

// Start and end of the market data. The services are reached through the interfaces beside this header.
class QUOVAULT_API CQuovault {
public:
    static void readAhead();         // while the user logs in: init then takes less time
    static void init();              // once, while the program starts
    static void release();           // after every plug-in has been unloaded; harmless without init
    static common::Result reinit();  // reads the reference data anew and resets the connected servers
};
