#pragma once

#include "charts/data/KLineData.h"

// The bars on the screen, the one under the cross cursor and the marked interval: indexes that move together. `room` is
// how many bars fit.
struct VisiblePart {
    int first = 0, last = 0;  // `last` is one past the end
    int count = 0;            // of all bars
    int oldest = 0;           // bars before it are never shown
    int cursor = 0;
    int markFirst = -1, markLast = -1;
    int edgeThen = 0, fillsUpTo = -1;  // while `last` is the second, the right edge waits to go back to the first
    bool isHeld = false;               // by the mouse: other bars leave it where that has pulled it

    int Size() const { return last - first; }
    bool IsAtNewest() const { return last == count; }  // new bars scroll into view
    bool IsMarked() const { return markFirst >= 0; }

    void Fit(int room);  // keeps the right edge; where older bars are missing, newer ones fill the room
    // Where Fit has moved the right edge away from there, it goes back with the next older bars. False: it has not.
    bool ReturnTo(int edge);
    // Towards the newest bar when positive. False: it stopped at the oldest one.
    bool Scroll(int bars, int room);
    // Other bars of the same security and period: everything keeps its time.
    void Follow(const CKLineData::Bars& before, const CKLineData::Bars& now, int oldestNow, int room);
};
