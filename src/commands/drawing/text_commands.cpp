// Picked points become texts, symbols, marks and notes of a drawing.

#include <algorithm>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "commands/acmd_context.h"
#include "commands/drawing/object_kinds.h"
#include "drawings/interactive/text_creation.h"
#include "geometry/vector_math.h"

namespace {

// Show is passed while points may still be missing, Create with the final list, and Cancel with
// kind 0, view 0 and no points.
enum Phase_e { Show, Create, Cancel };

// Keeps pick order. One input may hold several entries, so the list can be longer than the inputs;
// a null context gives an empty list.
std::vector<InputItem_c> collectPoints(const acmd_context_t* context) {
    std::vector<InputItem_c> points;
    if (context)
        for (const acmd_input_t& input : context->inputs)
            for (const acmd_entry_t& entry : input.entries) points.push_back({entry.point, entry.id});
    return points;
}

bool isOneOf(int kind, std::initializer_list<int> kinds) { return std::ranges::count(kinds, kind) != 0; }
bool isLevel(int kind) { return isOneOf(kind, {16, 32, 64}); }

// Along a line the text stands between its ends, but never on the first one.
InputItem_c pointBetween(const InputItem_c& first, const InputItem_c& second) {
    InputItem_c middle{(first.m_Point + second.m_Point) / 2, first.m_ObjectId};
    // Ends up to 0.02 apart put the middle within 0.01 of the first one, so it moves by 1 along x.
    if (geometry::Distance(middle.m_Point, first.m_Point) <= 0.01) middle.m_Point.x += 1;
    return middle;
}

// A level mark shows its level already at the first point.
int acmdCreateLevelFirstPointCommand(acmd_context_t* context, void*, const char* name) {
    const std::vector<InputItem_c> points = collectPoints(context);
    const int kind = acmd_gr_object_code(name), view = acmd_context_get_world(context, 1);
    // The order matters: the kind, the single point and the view are checked before anything is
    // drawn. World 10 is the sheet, so only views pass.
    if (isLevel(kind) && points.size() == 1 && view > 10 && gr_create_text_with_leaderline(kind, Show, view, points)) {
        gr_revision_at_t revision{};
        gr_copy_revision_attrib(&revision);
        const bool isComplete = acmd_gr_points_needed(name, revision) == acmd_context_count(context);
        kit_das_settransitioncase(isComplete ? "INPUT_OK" : "MORE_POINTS");
    } else {
        // Dropping the picks lets the command ask for the first point again.
        if (context) acmd_context_clear(*context);
        msgShowByMode("drawing", view > 10 ? "levels_need_a_view_from_the_side" : "pick_inside_a_view", msgPromptAndBell);
        kit_das_settransitioncase("FAILED");
    }
    return 0;
}

int acmdStartDrawingTextCommand(acmd_context_t* context, void*, const char* name) {
    // Cancelling comes before the test for points, since it has to work with none picked.
    if (std::string_view(name ? name : "") == "CANCEL_TEXT") {
        gr_create_text_with_leaderline(0, Cancel, 0, {});
        return 0;
    }
    std::vector<InputItem_c> points = collectPoints(context);
    if (points.empty()) return 0;
    const int kind = acmd_gr_object_code(name), view = acmd_context_get_world(context, 1);
    // Picks at x = 0 and x = 100 get a third point at 50. After a single pick front and back are
    // the same point, so the added one lies at x + 1.
    if (isOneOf(kind, {2, 3, 5, 512, 8194, 10003}) && points.size() < 3) points.push_back(pointBetween(points.front(), points.back()));
    // Levels are left out because their first point has been shown by the other callback.
    if (!isLevel(kind)) gr_create_text_with_leaderline(kind, Show, view, points);
    // Comes after Show, so the preview gets the single pick and only Create gets it twice.
    if (isOneOf(kind, {1, 16, 32, 64, 8193, 10002}) && points.size() < 2) points.push_back(points.front());
    gr_create_text_with_leaderline(kind, Create, view, points);
    return 0;
}

}  // namespace

DA_CALLBACK(acmdCreateLevelFirstPointCommand);
DA_CALLBACK(acmdStartDrawingTextCommand);
