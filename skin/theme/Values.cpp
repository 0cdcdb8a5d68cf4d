#include "skin/theme/Values.h"

#include <array>
#include <cstdlib>

#include "platform/text/Gbk.h"

namespace skin {
namespace {

// The numbers between the first `lead` characters and the last one.
std::array<int, 4> Numbers(std::string_view value, size_t lead, int missing) {
    std::array<int, 4> numbers{missing, missing, missing, missing};
    if (value.size() <= lead)
        return numbers;
    size_t count = 0;
    for (const std::string& piece : text::Split(value.substr(lead, value.size() - lead - 1), ",")) {
        if (!piece.empty() && count < numbers.size())
            numbers[count++] = std::atoi(piece.c_str());
    }
    return numbers;
}

int Start(int offset, int size, int from, int to) {
    if (offset == Layout::c_center)
        return from + (to - size - from) / 2;
    return (offset < 0 ? to : from) + offset;
}

int End(int offset, int size, int start, int from, int to) {
    return size > 0 ? start + size : (offset > 0 ? from : to) + offset;
}

}  // namespace

COLORREF ParseColor(std::string_view value) {
    const auto numbers = Numbers(value, 4, 0);
    return RGB(numbers[0] & 0xFF, numbers[1] & 0xFF, numbers[2] & 0xFF);
}

RECT ParseRect(std::string_view value) {
    const auto numbers = Numbers(value, 1, -1);
    return {numbers[0], numbers[1], numbers[2], numbers[3]};
}

POINT ParsePair(std::string_view value) {
    const auto numbers = Numbers(value, 1, 0);
    return {numbers[0], numbers[1]};
}

std::string ColorText(COLORREF color) {
    return "RGB(" + std::to_string(GetRValue(color)) + "," + std::to_string(GetGValue(color)) + "," +
           std::to_string(GetBValue(color)) + ")";
}

unsigned ParseState(std::string_view value) {
    if (value.empty() || value == "all")
        return STATE_ALL;
    const auto has = [&](std::string_view name) { return value.find(name) != value.npos; };
    unsigned mask = value == "checked" ? unsigned{STATE_CHECKED} : 0;
    if (has("normal"))
        mask |= has("unchecknormal") ? STATE_UNCHECKED : has("checkednormal") ? STATE_CHECKED : STATE_NORMAL;
    if (has("over"))
        mask |= has("uncheckover") ? STATE_UNCHECKED_OVER : has("checkedover") ? STATE_CHECKED_OVER : STATE_OVER;
    if (has("down"))
        mask |= STATE_DOWN;
    if (has("disable"))
        mask |= STATE_DISABLED;
    if (has("checkeddisable"))
        mask |= STATE_CHECKED_DISABLED;
    return mask;
}

RECT Layout::In(const RECT& container) const {
    const int x = Start(left, width, container.left, container.right);
    const int y = Start(top, height, container.top, container.bottom);
    return {x, y, End(right, width, x, container.left, container.right),
            End(bottom, height, y, container.top, container.bottom)};
}

}  // namespace skin
