#pragma once

#include <string_view>

// A file of resources/ by its name, as it was packed into the library; empty when there is none.
std::string_view EmbeddedFile(std::string_view name);
