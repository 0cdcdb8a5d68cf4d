#pragma once

// How long a region wants to be along the side that its parent divides: 0 says nothing, below 1 is a share, the rest
// are pixels.
struct RegionSize {
    double size = 0;
    double least = 0;
    double most = 0;
};

// The first of two regions that share `total` pixels. Two that say nothing leave all to the second.
int DivideExtent(int total, const RegionSize& first, const RegionSize& second);
