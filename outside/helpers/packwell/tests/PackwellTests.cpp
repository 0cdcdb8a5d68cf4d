#include <gtest/gtest.h>

#include "platform/system/Module.h"
#include "platform/testing/TemporaryInstallation.h"

TEST(Packwell, IsLoadedByNameAndAskedTwice) {
    TemporaryInstallation folder;
    const HMODULE module = LoadLibrary("/public/supportmodule/Packwell.dll");
    ASSERT_TRUE(module) << GetModuleError();
    for (const char* name : {"Packwell", "FileDecompress", "StrCompressToStr", "StrDecompressToStr"})
        EXPECT_TRUE(GetProcAddress(module, name)) << name;
    const auto pack = GetProcAddress<int(const char*, const char*)>(module, "StrCompressToFile");
    const auto unpack = GetProcAddress<int(const char*, char*, int*)>(module, "FileDecompressToStrEx");
    ASSERT_EQ(pack("<xml>昞</xml>", "a.xml"), 0);
    int length = 0;
    ASSERT_EQ(unpack("a.xml", nullptr, &length), 0);
    std::string text(length + 1, '\0');
    ASSERT_EQ(unpack("a.xml", text.data(), &length), 0);
    EXPECT_STREQ(text.c_str(), "<xml>昞</xml>");
    EXPECT_NE(unpack("none.xml", nullptr, &length), 0);
}
