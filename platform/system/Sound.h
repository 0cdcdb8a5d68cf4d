#pragma once

#include <string_view>

// Plays a wave file with a player that the desktop has, and does not wait for it.
void PlaySoundFile(std::string_view file);
