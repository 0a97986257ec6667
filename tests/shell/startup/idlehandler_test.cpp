/*
 * Checks how the idle table hands out its turns: one call of the handler serves one entry, and
 * entries may come and go between calls or while they run. The functions write letters into a
 * shared trace, and a dot ends each call.
 */
#include "shell/startup/appl_idlehandler.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

namespace {

std::string trace;
void a() { trace += 'a'; }
void b() { trace += 'b'; }
void once() {
    trace += 'o';
    applRemoveIdleFunction(once);
}

std::string runIdle(int calls) {
    trace.clear();
    while (calls-- > 0) applIdleHandler(), trace += '.';
    return trace;
}

}  // namespace

TEST(IdleTable, SharesIdleCallsByTurnAndPeriod) {
    ASSERT_EQ(applAddIdleFunction(1, a), 1);
    ASSERT_EQ(applAddIdleFunction(2, b), 1);
    // Six calls are three passes of two turns; b's turn stays empty in the first and the third.
    EXPECT_EQ(runIdle(6), "a..a.b.a..") << "b runs in every second pass, in a call of its own";

    applAddIdleFunction(0, once);  // a period from an option that a user has set to 0
    EXPECT_EQ(std::ranges::count(runIdle(8), 'o'), 1) << "an entry may remove itself while it runs";

    applRemoveIdleFunction(a);
    applRemoveIdleFunction(b);
    EXPECT_EQ(runIdle(3), "...");
    EXPECT_EQ(applAddIdleFunction(1, nullptr), 0);
}
