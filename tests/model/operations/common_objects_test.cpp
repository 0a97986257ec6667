// Objects that one command makes for all kinds: from picks, and the values of the kind's dialog.

#include "model/operations/common_objects.h"

#include "base/model_library.h"
#include "commands/model/model_view.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/co_rebar.h"
#include "model/operations/xbc_object.h"

namespace {

class CommonObjects : public ModelView {
protected:
    // Goes through the steps of the command in their order: select the kind, begin the input, give
    // the picks, create. The result is -1 when a pick is refused and otherwise what
    // CreateCommonObject returns, with 0 for an object that could not be made.
    static int create(const char* kind, auto... picks) {
        EXPECT_TRUE(commonObjectSelect(kind)) << kind;
        BeginCommonObjectInput();
        const auto give = [](const auto& pick) {
            // The type of the pick chooses the input function while compiling: an int is an
            // object, a Vector_c a point, and the rest must be a list of points.
            if constexpr (std::is_same_v<decltype(pick), const int&>)
                return AddCommonObjectObjectInput(pick, 0);
            else if constexpr (std::is_same_v<decltype(pick), const Vector_c&>)
                return AddCommonObjectPointInput(pick, 1);
            else
                return AddCommonObjectPointListInput(pick, 1);
        };
        // The fold stops at the first refused pick, and then nothing is created.
        return (give(picks) && ...) ? CreateCommonObject() : -1;
    }
};

using Points_t = std::vector<Vector_c>;

}  // namespace

TEST_F(CommonObjects, AreMadeFromWhatTheirKindTakes) {
    system.Run("acmd_create_part_by_two_points", "beam", {"pos#0:0:0", "pos#4000:0:0"});
    const Ids_t parts = all(DB_PART);
    ASSERT_EQ(parts.size(), 1);
    const Points_t stirrup{{0, -100, -150}, {0, 100, -150}, {0, 100, 150}};

    const int group = create("CoRebar.Group", parts[0], stirrup, Vector_c{100, 0, 0}, Vector_c{3900, 0, 0});
    ASSERT_GT(group, 0);
    const auto bars = read<db_rebar_s>(group);
    EXPECT_EQ(bars.part, parts[0]);
    ASSERT_EQ(bars.polygons.size(), 2);
    // The two ends were picked one by one, but are kept together as the second polygon, after the
    // stirrup.
    EXPECT_EQ(bars.polygons[1].points, (Points_t{{100, 0, 0}, {3900, 0, 0}}));

    EXPECT_EQ(create("CoRebar.Group", parts[0], stirrup, Vector_c{100, 0, 0}), 0) << "the second end is missing";
    EXPECT_EQ(create("CoRebar.Group", group), -1) << "bars lie in parts";
    EXPECT_GT(create("loadm_lineload", Vector_c{0, 0, 0}, Vector_c{4000, 0, 0}), 0);
    EXPECT_GT(create("loadm_uniformload", stirrup), 0);
    EXPECT_FALSE(commonObjectSelect("loadm_unknown"));
    EXPECT_EQ(commonObjectTypeName(), "");
    // Still the one group from above: the two attempts that failed left nothing behind.
    EXPECT_EQ(all(DB_REBAR).size(), 1);
}

TEST_F(CommonObjects, TakeTheValuesOfTheirDialog) {
    // Static, so that the lambda can read it without a capture and sees the change made further
    // down.
    static bool hasValues = true;
    xbcObject_c::RegisterDialog(DB_AREA_LOAD, -1, [](coCommonObject_c& object) {
        static_cast<coLoad_c&>(object).Record().magnitudes[0] = {0, 0, -5};
        return int(hasValues);
    });
    const Vector_c a{0, 0, 0}, b{1000, 0, 0}, c{1000, 1000, 0};
    const int load = create("loadm_areaload", a, b, c);
    ASSERT_GT(load, 0);
    EXPECT_EQ(read<db_load_s>(load).magnitudes[0].z, -5);
    EXPECT_EQ(read<db_load_s>(load).points.size(), 3);
    hasValues = false;
    EXPECT_EQ(create("loadm_areaload", a, b, c), 0);
}
