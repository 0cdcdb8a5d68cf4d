#include <gtest/gtest.h>

#include <algorithm>

#include "platform/system/Machine.h"
#include "platform/system/Paths.h"

TEST(Verstamp, TellsTheInstalledVersion) {
    VersionRecord record;
    ASSERT_TRUE(ReadVersionRecord(paths::BinFolder() + "Verstamp.dll", record));
    EXPECT_EQ(record.product, "Velmora");
    EXPECT_EQ(std::count(record.version.begin(), record.version.end(), '.'), 3) << record.version;
}
