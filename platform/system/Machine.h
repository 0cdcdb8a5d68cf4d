#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/Types.h"

// number * numerator / denominator in 64 bits, halves away from zero; -1 when it does not fit or divides by zero.
int MulDiv(int number, int numerator, int denominator);

// The hardware address of the first real network adapter (not the loopback), empty when there is none.
std::vector<BYTE> GetAdapterAddress();

// What a program or module file says of itself, in place of a version resource.
struct VersionRecord {
    std::string product;
    std::string version;  // "5.2.0.17"
};
bool ReadVersionRecord(std::string_view file, VersionRecord& record);

// Once in a program or module, with literals.
#define VERSION_RECORD(product, version)                                                                              \
    extern "C" __attribute__((used, visibility("hidden"), section(".version_record"))) const char g_versionRecord[] = \
        "VELMORA"                                                                                                     \
        "\x01"                                                                                                        \
        "VERSION\0" product "\0" version
