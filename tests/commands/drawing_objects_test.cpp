/*
 * Checks two small helpers for drawing objects: the one that derives a code and a number of points
 * from the name of a kind, and the one that brings the points of an arc into a fixed direction.
 */
#include <gtest/gtest.h>

#include "commands/drawing/object_kinds.h"
#include "support/system.h"

TEST(DrawingObjects, KindsTellHowManyPointsTheyTake) {
    System system;
    struct Case {
        const char* kind;
        int code, points, pointsWithPlace;  // when the user places the revision mark, too
    };
    // An unknown kind gets code 1 and one point. Placing the text by hand costs one more point,
    // but only for GR_REVISION and GR_REVISION2; GR_REVISION0R stays at one.
    for (const auto& [kind, code, points, pointsWithPlace] :
         {Case{"GR_TEXT0", 0, 1, 1}, Case{"GR_TEXT3", 3, 2, 2}, Case{"GR_TEXT32", 5, 2, 2}, Case{"GR_TEXT4", 4, 4, 4},
          Case{"GR_LEVEL", 32, 1, 1}, Case{"GR_SYMBOL1", 8193, 1, 1}, Case{"GR_WLD", 1, 1, 1}, Case{"GR_NOTE_ALONG_LINE", 10003, 2, 2},
          Case{"GR_REVISION0R", 2048, 1, 1}, Case{"GR_REVISION", 256, 1, 2}, Case{"GR_REVISION2", 512, 2, 3},
          Case{"something else", 1, 1, 1}}) {
        gr_revision_at_t revision{};
        EXPECT_EQ(acmd_gr_object_code(kind), code) << kind;
        EXPECT_EQ(acmd_gr_points_needed(kind, revision), points) << kind;
        revision.txpl.text_placing_mode = 1;
        EXPECT_EQ(acmd_gr_points_needed(kind, revision), pointsWithPlace) << kind;
    }
}

TEST(DrawingObjects, ArcsRunOneWay) {
    Vector_c centre, start{10, 0, 5}, between{0, 10, 0}, end{-10, 0, 0};
    // From 10, 0 over 0, 10 to -10, 0 runs anticlockwise, so start and end are exchanged. The
    // second call finds them clockwise and must change nothing.
    acmd_orient_arc_points(centre, start, between, end);
    EXPECT_NEAR(centre.x, 0, 1e-9);
    EXPECT_EQ(start.x, -10);
    acmd_orient_arc_points(centre, start, between, end);
    EXPECT_EQ(start.x, -10);
}
