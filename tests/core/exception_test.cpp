/*
 * Checks that Guarded passes on a result, and gives the fallback when the action throws.
 */
#include "core/exception.h"

#include <gtest/gtest.h>
#include <stdexcept>

TEST(Guarded, LetsNothingOut)
{
    EXPECT_EQ(Guarded("succeed", -1, [] { return 5; }), 5);
    EXPECT_EQ(Guarded("fail", -1, []() -> int { throw YException("message"); }), -1);
    EXPECT_EQ(Guarded("fail badly", -1, []() -> int { throw std::runtime_error("message"); }), -1);
    // Even a thrown int, which is no std::exception, is held back.
    Guarded("fail badly", [] { throw 5; });
}
