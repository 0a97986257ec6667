/*
 * Checks which parts of a line stay visible once triangles hide what lies behind them, and how
 * much a turn of the wheel counts at different speeds. The store is filled through AddObject,
 * AddLine and AddTriangle, then read back through Lines(), whose pieces are summed.
 */
#include "view/mouse3d/primitive_store.h"

#include <gtest/gtest.h>

#include "view/mouse3d/wheel.h"

TEST(PrimitiveStore, OpaqueTrianglesCutWhatIsBehindThemInEitherOrder) {
    const struct {
        const char* what;
        // The shadow spans x = -50 to 50, so 400 - 100 = 300 stays visible. In perspective the
        // line at z = -1000 is twice as far from the eye as the triangle, its shadow is 200 wide,
        // and 200 stays.
        int projection;
        double z, halfLength;  // of the line, which runs along x; the triangle is 100 wide there, at z = 0, seen from z = 1000
        bool isFacing, isSeenThrough, isTwoSided;
        size_t pieces;
        double visible;
    } cases[] = {{"behind the middle", GL_ORTHOGONAL, -1000, 200, true, false, false, 2, 300},
                 {"its shadow widens", GL_PERSPECTIVE, -1000, 200, true, false, false, 2, 200},
                 {"wholly behind", GL_ORTHOGONAL, -10, 20, true, false, false, 0, 0},
                 {"in its plane", GL_ORTHOGONAL, 0, 200, true, false, false, 1, 400},
                 {"in front", GL_PERSPECTIVE, 10, 200, true, false, false, 1, 400},
                 {"back of one side", GL_ORTHOGONAL, -10, 200, false, false, false, 1, 400},
                 {"back of two sides", GL_ORTHOGONAL, -10, 200, false, false, true, 2, 300},
                 {"glass", GL_ORTHOGONAL, -10, 200, true, true, false, 1, 400}};
    for (const auto& c : cases)
        for (const bool isLineFirst : {false, true}) {
            PrimitiveStore store({{0, 0, 1000}, {0, 0, -1}, {0, 1, 0}, c.projection});
            const int object = store.AddObject(c.isSeenThrough, c.isTwoSided);
            const PrimitiveStore::Segment_t line{{{-c.halfLength, 0, c.z}, {c.halfLength, 0, c.z}}};
            // A negative value swaps the two lower corners, which reverses the winding and turns
            // the back of the triangle to the eye.
            const double right = c.isFacing ? 100 : -100;
            if (isLineFirst) store.AddLine(object, line, line);
            store.AddTriangle(object, {{{-right, -100, 0}, {right, -100, 0}, {0, 100, 0}}});
            if (!isLineFirst) store.AddLine(object, line, line);
            double visible = 0;
            for (const auto& piece : store.Lines()) visible += geometry::Distance(piece.visible[0], piece.visible[1]);
            EXPECT_EQ(store.Lines().size(), c.pieces) << c.what;
            EXPECT_NEAR(visible, c.visible, 1e-6) << c.what;
        }
}

TEST(Wheel, StepsGrowWithItsSpeed) {
    // Four calls span three gaps: 100 apart gives 400 / 300, 300 apart 400 / 900. A span of 270
    // gives 1.5 instead of 400 / 270, and 1500 gives 0.4 instead of 0.27.
    for (const auto& [apart, expected] : {std::pair{90, 1.5}, {100, 400.0 / 300}, {300, 400.0 / 900}, {500, 0.4}}) {
        glWheelSpeed_c speed(0);
        for (int i = 0; i < 3; ++i) speed.Factor(i * apart);
        EXPECT_DOUBLE_EQ(speed.Factor(3 * apart), expected) << apart;
    }
}
