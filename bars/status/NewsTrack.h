#pragma once

#include <vector>

// The news as an endless band, in one dimension: the items follow each other round and round, and the band is pulled
// past a window.
class CNewsTrack {
public:
    struct Seen {
        int item;
        int start, length;  // in the window
    };

    void SetItems(std::vector<int> lengths, int gap);  // the first one stands at the window's beginning
    void Move(int pixels);                             // towards the window's end
    std::vector<Seen> GetSeen(int window) const;

private:
    int Round() const;

    std::vector<int> m_lengths;
    int m_gap = 0;
    int m_passed = 0;  // of the band, before the window's beginning
};
