/*
 * Maps a 1-based position to a finance figure's number through a fixed table: 1 gives 40001, 36
 * gives 50010.
 */
#include "formula/engine/FinanceFields.h"

#include <iterator>

namespace {

constexpr int FINANCE_IDS[] = {
    40001, 40009, 40013, 40017, 40004, 40005, 40003, 40018, 40019, 50015, 50016, 50017,
    50018, 50036, 50019, 50020, 50023, 50008, 50022, 50028, 50029, 50037, 50030, 50031,
    50038, 50032, 50039, 50033, 50040, 50034, 50035, 50009, 50004, 50005, 50014, 50010,
};

}  // namespace

bool FinanceIdFromIndex(int index, int& id) {
    // Checked before the subtraction; on failure `id` stays untouched.
    if (index < 1 || index > static_cast<int>(std::size(FINANCE_IDS)))
        return false;
    id = FINANCE_IDS[index - 1];
    return true;
}
