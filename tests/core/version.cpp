#include <gtest/gtest.h>

#include <cstring>

#include "vemcv.h"

TEST(Version, TextMatchesNumbers) {
    const VersionRecord* v = vemcvGetLibVersion();
    ASSERT_EQ(v, vemcvGetLibVersion());
    EXPECT_EQ(
        std::string(v->version)
            .find(std::to_string(v->major) + "." + std::to_string(v->minor) + "." + std::to_string(v->third) + " "),
        0u);
    EXPECT_EQ(std::string(v->name).rfind("vemCV ", 0), 0u);
    EXPECT_EQ(std::strlen(v->buildDate), std::strlen(__DATE__));
}
