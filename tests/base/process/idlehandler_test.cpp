#include "base/process/appl_idlehandler.h"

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
    while (calls-- > 0) {
        applIdleHandler();
        trace += '.';
    }
    return trace;
}

}  // namespace

TEST(IdleTable, SharesIdleCallsByTurnAndPeriod) {
    ASSERT_EQ(applAddIdleFunction(1, a), 1);
    ASSERT_EQ(applAddIdleFunction(2, b), 1);
    const std::string calls = runIdle(60);  // a system that another test has started has entries of its own: '.' in between
    EXPECT_EQ(calls.find("ab"), std::string::npos) << "one entry a call";
    std::string order = calls;
    std::erase(order, '.');
    EXPECT_NE(std::string("aabaabaabaabaabaabaabaabaabaabaabaabaabaabaabaab").find(order.substr(0, 12)), std::string::npos)
        << "b runs in every second pass: " << calls;

    applAddIdleFunction(0, once);  // a period from an option that a user has set to 0
    EXPECT_EQ(std::ranges::count(runIdle(40), 'o'), 1) << "an entry may remove itself while it runs";

    applRemoveIdleFunction(a);
    applRemoveIdleFunction(b);
    EXPECT_EQ(runIdle(9), ".........");
    EXPECT_EQ(applAddIdleFunction(1, nullptr), 0);
}
