/*
 * Draws lines in a sketch and passes them through the command that copies, moves, turns or mirrors
 * items, comparing where the resulting lines start. A sketch must be set as the current one first;
 * before that the command answers with no items. At the end one step back and one forward through
 * the history are checked by the number of children of the sketch.
 */
#include "model/lifecycle/sketch_commands.h"

#include <gtest/gtest.h>

#include <numbers>

#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "corpa/store/store.h"
#include "support/model_support.h"
#include "support/system.h"

TEST(SketchCommands, CopyMoveTurnAndMirrorItems) {
    System system;
    system.NewModel();
    db_sketch_s record;
    record.name = "LIP";
    const int sketch = model::store::Db().Insert(record);
    // Inserts a line from x = 100 to x = 200 and answers its id, or 0 when the insertion fails.
    const auto draw = [&] {
        const auto line = models().Sketches().Create("line");
        line->Record().points = {{100, 0, 0}, {200, 0, 0}};
        return models().Sketches().Insert(*line, sketch) ? line->Record().id : 0;
    };
    const int before = draw();
    EXPECT_TRUE(sketchCopyOrMoveItems({before}, sketchMovement_t{.isMoved = true, .by = {1, 0, 0}}).empty()) << "no sketch is edited";

    models().SetCurrentSketch(sketch);
    // Copies add up: two copies by 10 start at y = 10 and y = 20, and two quarter turns bring
    // (100, 0) to (0, 100) and then (-100, 0). Without copying there is one result, the item
    // itself moved. The mirror line runs along the y axis, so x changes its sign.
    const struct {
        sketchMovement_t movement;
        std::vector<Vector_c> starts;  // of the items that it answers
    } cases[] = {
        {{.isMoved = true, .copies = 2, .by = {0, 10, 0}}, {{100, 10, 0}, {100, 20, 0}}},
        {{.isMoved = true, .isCopied = false, .by = {0, 10, 0}}, {{100, 10, 0}}},
        {{.isTurned = true, .copies = 2, .radians = std::numbers::pi / 2}, {{0, 100, 0}, {-100, 0, 0}}},
        {{.isTurned = true, .isCopied = false, .radians = std::numbers::pi}, {{-100, 0, 0}}},
        {{.isMirrored = true, .mirror = {{0, -1, 0}, {0, 1, 0}}}, {{-100, 0, 0}}},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        const int line = draw();
        const Ids_t result = sketchCopyOrMoveItems({line}, cases[i].movement);
        ASSERT_EQ(result.size(), cases[i].starts.size()) << i;
        for (size_t k = 0; k < result.size(); ++k) {
            const Vector_c start = models().Sketches().Find(sketch, result[k])->Record().points.at(0), wanted = cases[i].starts[k];
            // Turning goes through sines and cosines of a rounded pi, so exact equality can't be
            // expected.
            EXPECT_NEAR(start.x, wanted.x, 1e-6) << i << ' ' << k;
            EXPECT_NEAR(start.y, wanted.y, 1e-6) << i << ' ' << k;
        }
    }
    const size_t count = model::store::Db().Children(sketch).size();
    sketchHistoryStepA();
    EXPECT_LT(model::store::Db().Children(sketch).size(), count);
    sketchHistoryStepB();
    EXPECT_EQ(model::store::Db().Children(sketch).size(), count);
}
