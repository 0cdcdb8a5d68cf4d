#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "peers/market/Securities.h"

namespace peers {

enum class Order { Rising, Falling, AsGiven };

// Sorts by a value, equal ones by their code; what has no value (NAN) comes last, in the wanted order of the codes.
template <class Value>
void Rank(const Securities& all, std::vector<int>& securities, Order order, Value&& valueOf) {
    if (order == Order::AsGiven)
        return;
    struct Key {
        double value;
        int security;
    };
    std::vector<Key> keys;
    for (const int security : securities)
        keys.push_back({valueOf(security), security});
    const bool falling = order == Order::Falling;
    std::ranges::sort(keys, [&all, falling](const Key& a, const Key& b) {
        const bool noA = std::isnan(a.value), noB = std::isnan(b.value);
        if (noA != noB)
            return noB;
        if (!noA && a.value != b.value)
            return falling ? a.value > b.value : a.value < b.value;
        return noA && falling ? all[a.security].code > all[b.security].code
                              : all[a.security].code < all[b.security].code;
    });
    std::ranges::transform(keys, securities.begin(), &Key::security);
}

// Pages count from 0; one past the end is empty.
template <class Item>
std::vector<Item> PageOf(const std::vector<Item>& all, size_t page, size_t size) {
    const size_t begin = std::min(page * size, all.size()), end = std::min(begin + size, all.size());
    return {all.begin() + static_cast<long>(begin), all.begin() + static_cast<long>(end)};
}

}  // namespace peers
