#pragma once

#include <utility>

#include "platform/user/controls/Control.h"

namespace controls {

// The pictures for the states of a list's or tree's items: the program's, or else check boxes.
class StateImages {
public:
    // `first` is the picture of state 1: lists begin with it, trees have an unused one before.
    explicit StateImages(int first) : m_first(first) {}
    ~StateImages() { ImageList_Destroy(m_boxes); }
    StateImages(const StateImages&) = delete;

    HIMAGELIST Set(HIMAGELIST images) { return std::exchange(m_given, images); }
    HIMAGELIST Get(bool hasChecks);
    int Width(bool hasChecks) const;  // with the gap behind
    void Draw(HDC dc, bool hasChecks, UINT state, const RECT& room);

private:
    const int m_first;
    HIMAGELIST m_given = nullptr;
    HIMAGELIST m_boxes = nullptr;
};

}  // namespace controls
