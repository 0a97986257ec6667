/*
 * Checks how picks become the inputs of a command context and how that context answers questions
 * about them. The first test registers a callback that writes its context down as text, then runs
 * it with picks given as strings. The second fills a context by hand, queries each input by its
 * number, and finally adds and removes inputs.
 */
#include "commands/acmd_context.h"

#include <gtest/gtest.h>

#include <string>

#include "base/kit/callback.h"
#include "commands/named_callbacks.h"
#include "fundora/text.h"
#include "geometry/geo_transformation.h"
#include "support/system.h"

namespace {

// "type world[!]: id/number(x y z) …" for each input.
std::string describe(const acmd_context_t& context) {
    std::string text;
    for (const acmd_input_t& input : context.inputs) {
        text += tools::FormatText("%d w%d%s:", input.type, input.world, input.isFinished ? "!" : "");
        for (const acmd_entry_t& entry : input.entries)
            text += tools::FormatText(" %d/%d(%g %g %g)", entry.id, entry.number, entry.point.x, entry.point.y, entry.point.z);
        text += '\n';
    }
    return text;
}

std::string seen;
// Appends to the text instead of replacing it, so a second call for the same picks would show. A
// reserved value other than 0 leaves a question mark, which no expected text contains.
int keepInputs(acmd_context_t* context, int reserved, const char* parameter) {
    seen += describe(*context) + parameter + (reserved ? "?" : "");
    return 0;
}
// The row of null pointers ends the table.
const da_userfunc_entry_t callbacks[] = {{"test_keep_inputs", da_bind<keepInputs>}, {nullptr, nullptr}};

}  // namespace

TEST(ScriptedCallback, GetsItsPicksFromTexts) {
    System system;
    system.NewModel();
    for (const int view : {2, 7}) system.OpenView(view);
    da_addcallbacks(callbacks);
    const std::string many = [] {
        std::string list = "posc#";
        for (int i = 0; i < 150; ++i) list += "0:0:" + std::to_string(i) + ';';
        return list;
    }();
    struct Case {
        std::vector<std::string> picks;
        std::string inputs;
    };
    // The prefix decides the grouping: pos# makes one input of each point, while posc# and poso#
    // make one list, finished or still open. Empty parts between semicolons are skipped, so
    // "obj#;12;;15:1;" gives the objects 12 and 15. Without a readable world# the inputs belong to
    // view 2.
    for (const auto& [picks, inputs] : std::vector<Case>{
             {{"world#7", "pos#1:2:3;4.5:5:6"}, "2 w7: 0/0(1 2 3)\n2 w7: 0/0(4.5 5 6)\n"},
             {{"world#2", "posc#1:2:3;4:5:6", "poso#1:1:1"}, "22 w2!: 0/0(1 2 3) 0/0(4 5 6)\n22 w2: 0/0(1 1 1)\n"},
             {{"obj#12:3"}, "1 w2: 12/3(0 0 0)\n"},
             {{"obj#;12;;15:1;"}, "11 w2: 12/0(0 0 0) 15/1(0 0 0)\n"},
             {{"obj#ID4B1C0C4E-0000-0000-0000-000000000000"}, "1 w2:\n"},  // gone: the handler runs all the same
             {{"world#", "world#x", "pos#1:2", "pos#a:b:c;1:2:3", "junk", ""}, "2 w2: 0/0(1 2 3)\n"},  // only what can be read
             {{"pos#1:2"}, ""},                                                                        // nothing picked: not called
         }) {
        seen.clear();
        system.Run("test_keep_inputs", "parameter", picks);
        EXPECT_EQ(seen, inputs.empty() ? "" : inputs + "parameter") << picks[0];
    }
    EXPECT_NE(system.TakeLog().find("GUID not found ID4B1C0C4E"), std::string::npos);

    seen.clear();
    system.Run("test_keep_inputs", "", {many});
    // Each entry is written with one slash between id and number, so the slashes count the points.
    EXPECT_EQ(std::ranges::count(seen, '/'), 150);
    // Empties the log, so that the next check sees only what the call with too few arguments
    // writes.
    system.TakeLog();
    const char* tooFew[] = {"test_keep_inputs", ""};
    acmd_execute_named_callback(tooFew, 2);
    EXPECT_EQ(system.TakeLog(), "");
    system.Run("test_unknown", "", {"pos#0:0:0"});
    EXPECT_EQ(system.TakeLog(), "vpicker_begin\n unknown function test_unknown\nvpicker_end\n");
}

TEST(InputContext, AnswersByTypeInCurrentCoordinates) {
    System system;
    // Moves the origin to x = 100 without turning the axes, so a global x of 110 is 10 in current
    // coordinates.
    geo_set_transformation_by_three_points_only({100, 0, 0}, {101, 0, 0}, {100, 1, 0});
    acmd_context_t context;
    context.inputs = {{ACMD_POINT, false, 1, {{5, 0, {110, 0, 0}}}},
                      {ACMD_DRAWING_POINT, false, 11, {{0, 0, {110, 0, 0}}}},
                      {ACMD_POINTS, false, 1, {{1, 0, {110, 0, 0}}, {2, 0, {120, 0, 0}}}},
                      {ACMD_OBJECT, false, 1, {{42, 3, {7, 7, 7}}}},
                      {ACMD_OBJECTS, false, 1, {{42, 3, {7, 7, 7}}, {43, 0, {}}}},
                      {ACMD_VIEW, false, 2, {}}};
    struct Case {
        int index;
        const char* answers;  // point, points, one object, objects, view
    };
    // Inputs are numbered from 1, so 0 and 7 lie outside the six. The model point at 110 is
    // answered as 10, the drawing point stays 110, and the point of a picked object stays 7. An
    // exclamation mark stands for exactly one object.
    for (const auto& [index, answers] :
         {Case{0, "- - 0 - 0"}, Case{1, "10 - 0 - 1"}, Case{2, "110 - 0 - 11"}, Case{3, "- 10,20 0 - 1"}, Case{4, "7 - 42! 42:3 1"},
          Case{5, "7 - 42 42:3,43:0 1"}, Case{6, "- - 0 - 2"}, Case{7, "- - 0 - 0"}}) {
        Vector_c point;
        std::vector<Vector_c> points;
        std::vector<int> ids, numbers;
        int id;
        std::string text = acmd_context_get_point(&context, index, point) ? tools::FormatText("%g ", point.x) : "- ";
        text += acmd_context_get_points(&context, index, points) ? tools::FormatText("%g,%g ", points[0].x, points[1].x) : "- ";
        const bool isSingle = acmd_context_get_object(&context, index, id);
        // The id is read even after a refusal, so the function has to set it in either case: 0
        // without an object, the first one for a list.
        text += std::to_string(id) + (isSingle ? "! " : " ");
        if (!acmd_context_get_objects(&context, index, ids, &numbers)) text += "-";
        for (size_t i = 0; i < ids.size(); ++i) text += tools::FormatText("%s%d:%d", i ? "," : "", ids[i], numbers[i]);
        text += ' ' + std::to_string(acmd_context_get_world(&context, index));
        EXPECT_EQ(text, answers) << "input " << index;
    }
    EXPECT_EQ(acmd_context_get_single_object(&context), 0) << "the first input is none";
    EXPECT_EQ(acmd_context_count(nullptr), 0);
    // The transformation is kept outside the context and would otherwise stay in force for what
    // follows.
    geo_reset_transformation_to_global();

    EXPECT_FALSE(acmd_context_truncate(context, 0));
    // Cuts from input 5 on, so four of the six remain. The new point makes five and removing two
    // leaves three, the last being the finished list of points. The polygon point must therefore
    // open a fourth input.
    EXPECT_TRUE(acmd_context_truncate(context, 5));
    acmd_context_add_point(context, {10.000000001, 10.00001, 5}, 0, 1, false, 0, true);
    EXPECT_EQ(context.Last()->entries[0].point, (Vector_c{10, 10.00001, 5})) << "what a snap should have made whole";
    context.inputs[2].isFinished = true;
    acmd_context_remove_last(context, 2);
    acmd_context_add_polygon_point(context, {1, 1, 1}, 0, 1, 0);
    EXPECT_EQ(context.inputs.size(), 4u) << "a finished list takes no more points";
    // Asking for more than there are empties the context.
    acmd_context_remove_last(context, 99);
    EXPECT_TRUE(context.inputs.empty());
}
