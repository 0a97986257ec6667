/*
 * A second pendingCall with the same name must add nothing to standard output.
 */
#include "fundora/pending_call.h"

#include <gtest/gtest.h>

TEST(PendingCall, IsToldOnce) {
    testing::internal::CaptureStdout();
    pendingCall("CreateBridge");
    pendingCall("CreateBridge");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Not built yet: CreateBridge\n");
}
