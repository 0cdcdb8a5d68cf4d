#pragma once

#include <string>

// What the test modules were called for, one word each.
std::string& Notes();
std::string TakeNotes();
