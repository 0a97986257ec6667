/*
 * Opens a new model and checks that a part object comes out, an unsuitable id gives null, and one
 * drawing call gives nothing.
 */
#include <gtest/gtest.h>

#include "shell/callbacks/co_creator.h"
#include "shell/callbacks/drawings_calls.h"
#include "support/system.h"

TEST(Forwarders, GiveObjectsOfTheLibraries) {
    System system;
    system.NewModel();
    coCommonObject_c* part = coCreateByTypeId(DB_PART);
    ASSERT_NE(part, nullptr);
    EXPECT_EQ(coCreateFromObject(4711), nullptr);
    coDeleteObject(part);
    EXPECT_TRUE(drawingsCallOp44(254).empty());
}
