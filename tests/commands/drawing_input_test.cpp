/*
 * Calls the callbacks that run between the picks of a drawing command and checks which transition
 * case they set. The fixture replaces the function pointer for setting it with noteWay, which
 * keeps the name in a shared string; Ask clears that string, calls the callback directly and
 * returns what was noted. The context belongs to the fixture, so picks add up from one Ask to the
 * next and a test can see which of them a callback has dropped.
 */
#include <gtest/gtest.h>

#include "base/kit/fenestra_interface.h"
#include "commands/acmd_context.h"
#include "commands/drawing/object_kinds.h"
#include "commands/drawing/user_input.h"
#include "support/system.h"

// Between the picks of a drawing command its callbacks tell the command where to go on.

namespace drive = fenestra::drive;

namespace {

std::string way;
fnk_error noteWay(const char* name) {
    // A null name is noted as "on", which keeps it apart from the "-" that Ask leaves if the
    // function is never called.
    way = name ? name : "on";
    return FNK_ERROR_OK;
}

class DrawingInput : public testing::Test {
protected:
    DrawingInput() { kit_das_settransitioncase = noteWay; }
    // The pointer is global and would otherwise lead later tests to noteWay.
    ~DrawingInput() override { kit_das_settransitioncase = das_settransitioncase; }

    std::string Ask(const char* callback, const char* parameter = "", void* data = nullptr) {
        way = "-";
        // The callback takes its arguments as integers, so pointers are passed as such. They are
        // valid only during the call.
        const auto place = [](const void* pointer) { return reinterpret_cast<intptr_t>(pointer); };
        da_call(da_findcallback(callback), DA_STATE, {place(&context), place(data), 0, place(parameter)});
        return way;
    }
    void Pick(double x, double y) { context.inputs.push_back({ACMD_DRAWING_POINT, false, 11, {{0, 0, {x, y, 0}}}}); }

    System system;
    acmd_context_t context;
};

}  // namespace

TEST_F(DrawingInput, TextsGetTheirPoints) {
    EXPECT_EQ(Ask("acmd_check_text_point_number", "GR_TEXT2"), "-") << "none yet";
    Pick(0, 0);
    Pick(1, 0);
    EXPECT_EQ(Ask("acmd_check_text_point_number", "GR_TEXT2"), "READY");
    // The text takes two points, so a third one starts over and empties the context.
    Pick(2, 0);
    EXPECT_EQ(Ask("acmd_check_text_point_number", "GR_TEXT2"), "START");
    EXPECT_TRUE(context.inputs.empty());
}

TEST_F(DrawingInput, AThirdPointOnTheLineIsPickedAgain) {
    Pick(0, 0);
    Pick(1, 0);
    EXPECT_EQ(Ask("acmdCheckCurveByThreePoints"), "-");
    Pick(2, 0);
    EXPECT_EQ(Ask("acmdCheckCurveByThreePoints"), "INVALID_CURVE");
    // Only the third point is dropped. The first two stay, so a single new pick off the line
    // completes the curve.
    ASSERT_EQ(context.inputs.size(), 2u);
    Pick(2, 2);
    EXPECT_EQ(Ask("acmdCheckCurveByThreePoints"), "CURVE_OK");
}

TEST_F(DrawingInput, ServesPicksOfOtherPrograms) {
    for (const auto& [wanted, next] : {std::pair{"PICK_TWO_POSITIONS", "CMD_PICK_N_POSITIONS"},
                                       {"PICK_OBJECT", "CMD_PICK_OBJECT"},
                                       {"PICK_N_OBJECTS", "CMD_INVALID_COMMAND"},
                                       {"pick_object", "CMD_INVALID_COMMAND"}})
        EXPECT_EQ(Ask("acmdGrGetUserCommandCB", wanted), next);

    UserInputRecord_t record{};
    Ask("acmdBeginGrPickUserInput", "", &record);
    EXPECT_TRUE(acmd_gr_query_flag());
    // With a wanted count of 0, comparing numbers alone would already call this ready.
    record.positionCount = 0;
    EXPECT_EQ(Ask("acmdCheckPositionCount", "", &record), "on") << "without a pick nothing is ready";
    record.positionCount = 2;
    // Points in one list count singly: one entry of two is too few, and the second makes it ready
    // although there is still one input.
    context.inputs = {{ACMD_DRAWING_POINTS, false, 11, {{0, 0, {}}}}};
    EXPECT_EQ(Ask("acmdCheckPositionCount", "", &record), "on");
    context.inputs[0].entries.emplace_back();
    EXPECT_EQ(Ask("acmdCheckPositionCount", "", &record), "READY");
    Ask("acmdGrUserInputPickPointsCB", "", &record);
    EXPECT_TRUE(context.inputs.empty());
    Ask("acmdEndGrPickUserInput", "", &record);
    EXPECT_FALSE(acmd_gr_query_flag());
}

TEST_F(DrawingInput, IncompletePicksAreDroppedAndNothingIsMade) {
    for (const char* callback :
         {"acmd_create_line", "acmd_create_polygon", "acmd_create_arc", "acmd_create_cut_view", "acmd_create_radius_dimension",
          "acmd_grTrimObject", "acmd_gr_copy_objects_by_two_points", "acmd_grCreateDetailView"}) {
        context.inputs.clear();
        // One point is too few for each of these commands, and each has to clear it away so that
        // the next start does not find it.
        Pick(0, 0);
        Ask(callback, "3p");
        EXPECT_TRUE(context.inputs.empty()) << callback;
    }
    Pick(0, 0);
    Pick(1, 0);
    Ask("acmd_gr_copy_objects_by_two_points_many_times");
    EXPECT_EQ(context.inputs.size(), 1u) << "each further point makes one more copy";
}

TEST_F(DrawingInput, TheNumberOfPartsIsKept) {
    // Opens the dialog anew each time, so the field shows the number that was kept and not what
    // was typed last.
    const auto count = [&] {
        system.Run("acmd_grDivideCB");
        return drive::Text("grDivide", "divide_number");
    };
    EXPECT_EQ(count(), "7");
    // Zero parts are impossible, so applying this must leave the 7 in place.
    ASSERT_TRUE(drive::Type("grDivide", "divide_number", "0"));
    system.Press("grDivide", "divide_apply");
    EXPECT_EQ(count(), "7");
    ASSERT_TRUE(drive::Type("grDivide", "divide_number", "3"));
    system.Press("grDivide", "divide_ok");
    EXPECT_EQ(count(), "3");
}
