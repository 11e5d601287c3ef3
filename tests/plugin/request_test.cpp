/*
 * Checks that a request keeps only the newest wish, hands it out once, and stays open until that
 * is finished, even if it is withdrawn meanwhile.
 */
#include "plugin/request.h"

#include <gtest/gtest.h>

TEST(Request, StaysOpenUntilTheNewestWishIsFulfilled)
{
    YRequest request;
    EXPECT_FALSE(request.Begin());
    request.Ask(-1);
    request.Ask(1);
    EXPECT_EQ(request.Begin(), 1);
    EXPECT_FALSE(request.Begin());
    request.Withdraw();
    EXPECT_TRUE(request.IsOpen()) << "is being fulfilled";
    request.Ask(2);
    request.Finish();
    EXPECT_EQ(request.Begin(), 2);
    request.Finish();
    EXPECT_FALSE(request.IsOpen());
}
