/*
 * Checks who can hold back the deletion of a frame. Callbacks registered for a frame's name, or
 * with a null name, are asked from the newest to the oldest, and a 0 from one of them makes
 * frame_deleted_cb return 1. They note their calls in one shared string.
 */
#include "shell/settings/appl_frame_callbacks.h"

#include <gtest/gtest.h>

#include <string>

#include "support/system.h"

namespace {
std::string asked;
int keep(const char* frame) {
    asked += std::string("keep ") + frame + ';';
    return 0;
}

int agree(const char* frame) {
    asked += std::string("agree ") + frame + ';';
    return 1;
}

int agreeOnce(const char* frame) {
    applRemoveFrameCallback(nullptr, agreeOnce);
    return agree(frame);
}
}  // namespace

TEST(FrameCallbacks, TheNewestIsAskedFirstAndMayKeepTheFrame) {
    System system;
    EXPECT_EQ(applAddFrameCallback("tool", nullptr), 0);
    applAddFrameCallback("tool", agree);
    applAddFrameCallback("tool", keep);
    applAddFrameCallback(nullptr, agreeOnce);
    // agreeOnce answers first and takes itself off the list; keep's 0 then ends the round, so the
    // older agree isn't asked.
    EXPECT_EQ(frame_deleted_cb("tool"), 1);
    EXPECT_EQ(asked, "agree tool;keep tool;");
    EXPECT_EQ(frame_deleted_cb("other"), 0);

    EXPECT_EQ(applRemoveFrameCallback("other", keep), 0);
    EXPECT_EQ(applRemoveFrameCallback("tool", keep), 1);
    asked.clear();
    EXPECT_EQ(frame_deleted_cb("tool"), 0);
    EXPECT_EQ(asked, "agree tool;");
    EXPECT_EQ(frame_deleted_cb("View_10 window_1"), 1) << "the drawing editor removes its window itself";
    EXPECT_EQ(frame_deleted_cb(nullptr), 0);
    applRemoveFrameCallback("tool", agree);
}
