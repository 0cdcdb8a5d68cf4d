/*
 * Turns a written key combination into one simulated key press: PressKeys cuts the text at its
 * plus signs, gathers modifiers as bits, and KeyNamed finds the code of the key itself.
 */
#include "platform/testing/RobotKeys.h"

#include <map>

#include "platform/testing/Hand.h"
#include "platform/text/Gbk.h"

namespace robot {
namespace {

const std::map<std::string, int> c_names{
    {"enter", VK_RETURN},  {"esc", VK_ESCAPE},    {"tab", VK_TAB},     {"space", VK_SPACE}, {"back", VK_BACK},
    {"delete", VK_DELETE}, {"insert", VK_INSERT}, {"home", VK_HOME},   {"end", VK_END},     {"pageup", VK_PRIOR},
    {"pagedown", VK_NEXT}, {"left", VK_LEFT},     {"right", VK_RIGHT}, {"up", VK_UP},       {"down", VK_DOWN},
};
const std::map<std::string, int> c_modifiers{{"ctrl", MK_CONTROL}, {"shift", MK_SHIFT}, {"alt", hand::c_alt}};

int KeyNamed(const std::string& name) {
    if (const auto found = c_names.find(name); found != c_names.end())
        return found->second;
    if (name.size() == 1)
        return VkKeyScan(name[0]) & 0xFF;
    // Needs more than one character, so the plain letter f was already answered above. f5 gives
    // VK_F1 + 4; f25 and foo give 0, which means no key.
    const int number = name.size() > 1 && name[0] == 'f' ? atoi(name.c_str() + 1) : 0;
    return number >= 1 && number <= 24 ? VK_F1 + number - 1 : 0;
}

}  // namespace

bool PressKeys(const std::string& keys) {
    int modifiers = 0, key = 0;
    for (const std::string& part : text::Split(text::Lower(keys), "+")) {
        if (const auto found = c_modifiers.find(part); found != c_modifiers.end())
            modifiers |= found->second;
        else
            key = KeyNamed(part);
    }
    // Modifiers alone, as in ctrl+shift, leave key at 0: nothing is pressed.
    if (key)
        hand::Key(key, modifiers);
    return key != 0;
}

}  // namespace robot
