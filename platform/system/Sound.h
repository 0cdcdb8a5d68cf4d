#pragma once

#include <string_view>

// Plays a wave file with the player that the desktop has; without one it answers false.
bool PlaySoundFile(std::string_view file, bool wait);
