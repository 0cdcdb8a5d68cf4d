#pragma once

#include <algorithm>
#include <vector>

// What a user did when he put a list into another order: which members he moved, and behind what. The same can then be
// done to a list that has changed elsewhere.

// The fewest members whose moves make `before` into `after`: all but the longest run that keeps its order.
template <class Code>
std::vector<Code> movedMembers(const std::vector<Code>& before, const std::vector<Code>& after) {
    constexpr size_t none = -1;
    std::vector<size_t> places, previous, ends;  // ends[n]: where the best run of n + 1 members ends
    for (size_t i = 0; i < after.size(); ++i) {
        places.push_back(std::ranges::find(before, after[i]) - before.begin());
        const auto longer = std::ranges::lower_bound(ends, places[i], {}, [&](size_t end) { return places[end]; });
        previous.push_back(longer == ends.begin() ? none : *(longer - 1));
        if (longer == ends.end())
            ends.push_back(i);
        else
            *longer = i;
    }
    std::vector<bool> stays(after.size());
    for (size_t i = ends.empty() ? none : ends.back(); i != none; i = previous[i])
        stays[i] = true;
    std::vector<Code> moved;
    for (size_t i = 0; i < after.size(); ++i) {
        if (!stays[i])
            moved.push_back(after[i]);
    }
    return moved;
}

// Puts each of `moved` behind the member that it follows in `order`. No member comes or goes.
template <class Code>
void moveMembers(std::vector<Code>& list, const std::vector<Code>& order, const std::vector<Code>& moved) {
    std::vector<Code> taken;
    for (const Code& code : moved) {
        if (std::erase(list, code))
            taken.push_back(code);
    }
    size_t next = 0;
    for (const Code& code : order) {
        if (std::ranges::find(taken, code) != taken.end())
            list.insert(list.begin() + next++, code);
        else if (const auto known = std::ranges::find(list, code); known != list.end())
            next = known - list.begin() + 1;
    }
}
