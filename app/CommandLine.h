#pragma once

#include "platform/text/CString.h"

// The words key=value that the program was started with; a word without "=" is the value of the empty key.
namespace commandline {

void Read(int argc, char** argv);
CString Get(const char* key, const char* absent = "");

}  // namespace commandline
