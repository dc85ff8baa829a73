/*
 * Checks that a non-zero silhouette stamps the current time and that older stamps are cleared,
 * including NaN and signed-zero input.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "vemcv.h"

TEST(UpdateMotionHistory, StampsAndForgets) {
    // At time 10 with duration 4 everything stamped before 6 is forgotten.
    const float silhouette[] = {1, -0.0f, 0, 0, 0, NAN, 0};
    // 6 stays because only values below 10 - 4 are cleared; 20 and NaN are not below it either. A
    // NaN silhouette counts as set.
    float history[] = {3, 3, 6, 5.9f, 20, 0, NAN};
    ASSERT_EQ(vemiUpdateMotionHistory_32f_C1IR(silhouette, 28, history, 28, {7, 1}, 10, 4), StatusOk);
    const float expected[] = {10, 0, 6, 0, 20, 10};
    for (int i = 0; i < 6; ++i) EXPECT_EQ(history[i], expected[i]) << i;
    EXPECT_TRUE(std::isnan(history[6]));

    const uint8_t still[] = {0, 2};
    float kept[] = {1, 1};
    EXPECT_EQ(vemiUpdateMotionHistory_8u32f_C1IR(still, 2, kept, 8, {2, 1}, 10, -1), StatusOutOfRange);
    EXPECT_EQ(vemiUpdateMotionHistory_8u32f_C1IR(still, 2, kept, 8, {2, 1}, 10, NAN), StatusOk);
    EXPECT_EQ(kept[0], 1) << "nothing is older than a NaN";
    EXPECT_EQ(kept[1], 10);
    // Negative zero passes as a duration, unlike -1, and puts the limit at 10, which clears the 1.
    EXPECT_EQ(vemiUpdateMotionHistory_8u32f_C1IR(still, 2, kept, 8, {2, 1}, 10, -0.0f), StatusOk);
    EXPECT_EQ(kept[0], 0);
}
