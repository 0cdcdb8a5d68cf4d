#pragma once

#include <cstdint>
#include <string_view>

namespace peers {

constexpr uint64_t Mix(uint64_t value) {
    value += 0x9E3779B97F4A7C15ull;
    value = (value ^ value >> 30) * 0xBF58476D1CE4E5B9ull;
    value = (value ^ value >> 27) * 0x94D049BB133111EBull;
    return value ^ value >> 31;
}

constexpr uint64_t SeedOf(std::string_view text) {
    uint64_t seed = 20;  // another number gives another market
    for (const char c : text)
        seed = Mix(seed ^ static_cast<unsigned char>(c));
    return seed;
}

// Random numbers that are the same at every run: a seed names what they are for.
class Dice {
public:
    explicit constexpr Dice(uint64_t seed) : m_state(seed) {}
    constexpr Dice(uint64_t seed, uint64_t what) : m_state(Mix(seed ^ Mix(what))) {}

    constexpr uint64_t Next() { return Mix(m_state++); }
    constexpr double Unit() { return static_cast<double>(Next() >> 11) * 0x1p-53; }  // 0 to 1
    constexpr int Below(int limit) { return static_cast<int>(Next() % static_cast<uint64_t>(limit)); }
    // About a normal distribution with mean 0 and deviation 1, never beyond 3.5.
    constexpr double Bell() {
        const uint64_t bits = Next();
        const auto part = [bits](int i) { return static_cast<double>(bits >> 16 * i & 0xFFFF) / 65535; };
        return (part(0) + part(1) + part(2) + part(3) - 2) * 1.732;
    }

private:
    uint64_t m_state;
};

}  // namespace peers
