#include "diagram/holder/RegionSize.h"

#include <algorithm>

namespace {

double Pixels(int total, double size) {
    return size > 0 && size < 1 ? total * size : size;
}

// The first region's length when it asks for `first` or, without that, the second one for `second`.
int Wanted(int total, double first, double second) {
    const double pixels = first != 0 ? Pixels(total, first) : total - Pixels(total, second);
    return static_cast<int>(pixels + 1e-6);  // a dragged share times its extent must give the same pixel again
}

}  // namespace

int DivideExtent(int total, const RegionSize& first, const RegionSize& second) {
    const int least = first.least > 0 || second.most > 0 ? Wanted(total, first.least, second.most) : 0;
    const int most = first.most > 0 || second.least > 0 ? Wanted(total, first.most, second.least) : total;
    const int extent = std::min(std::max(Wanted(total, first.size, second.size), least), most);
    if (extent < total)
        return std::max(extent, 0);
    return first.size > 0 ? total : 0;
}
