/*
 * Draws random numbers from one generator per thread, folded into range by a remainder.
 */
#include "formula/functions/Mathematics.h"

#include <random>

namespace math {

double Rand(double n) {
    thread_local std::minstd_rand generator(std::random_device{}());
    return std::fmod(std::uniform_int_distribution<int>(0, 32767)(generator), n);
}

}  // namespace math
