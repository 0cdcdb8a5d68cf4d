/*
 * Checks how a value is put into a text that may lack a placeholder or hold other percent signs.
 */
#include "helpers/text/StringTableRef.h"

#include <gtest/gtest.h>

#include "platform/testing/PrintGbk.h"

TEST(FillIn, PutsTheValueIntoWhateverTheUserHasWritten) {
    const struct {
        const char *text, *value, *filled;
    } cases[] = {{"10送%.3f股", "1.500", "10送1.500股"},
                 {"共 %d 只代码", "3", "共 3 只代码"},
                 {"涨5%的%s", "100%s", "涨5%的100%s"},
                 {"预警", "A", "预警A"},
                 {"", "A", "A"}};
    // A "%s" inside the value stays as it is; without a placeholder the value is appended.
    for (const auto& one : cases)
        EXPECT_EQ(FillIn(one.text, one.value), one.filled);
}
