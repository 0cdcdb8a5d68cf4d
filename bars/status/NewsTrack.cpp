/*
 * Turns the distance that the band has passed into the items a window shows, repeating them when
 * the window is longer than a round.
 */
#include "bars/status/NewsTrack.h"

#include <numeric>

void CNewsTrack::SetItems(std::vector<int> lengths, int gap) {
    m_lengths = std::move(lengths);
    m_gap = gap;
    m_passed = 0;
}

int CNewsTrack::Round() const {
    return std::accumulate(m_lengths.begin(), m_lengths.end(), m_gap * static_cast<int>(m_lengths.size()));
}

void CNewsTrack::Move(int pixels) {
    // % keeps the sign, hence the second one: with a round of 300 and 10 passed, moving by 30
    // gives -20, then 280.
    if (const int round = Round(); round > 0)
        m_passed = ((m_passed - pixels) % round + round) % round;
}

std::vector<CNewsTrack::Seen> CNewsTrack::GetSeen(int window) const {
    std::vector<Seen> seen;
    // With a round of zero the loop below would never end.
    if (Round() <= 0)
        return seen;
    for (int item = 0, at = -m_passed; at < window; item = (item + 1) % static_cast<int>(m_lengths.size())) {
        if (at + m_lengths[item] > 0)
            seen.push_back({item, at, m_lengths[item]});
        at += m_lengths[item] + m_gap;
    }
    return seen;
}
