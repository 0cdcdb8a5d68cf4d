#pragma once

#include <string>

namespace peers {

// A PNG in the look of a picture code. No phone reads it: the control port plays the phone.
std::string CodePicture(const std::string& text);

}  // namespace peers
