/*
 * Runs a request for picks as a series of callbacks around one UserInputRecord_t. The begin
 * callback raises the query flag and fills the record with prompts and the wanted number of
 * positions. The name of the request then selects a branch of the command, where prompting and
 * counting alternate until enough positions are there. A pick callback passes the view and the
 * points to the picker and clears the context. The end callback must come last, as it frees the
 * prompts that the others read.
 */
#include "commands/drawing/user_input.h"

#include <algorithm>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "commands/drawing/object_kinds.h"
#include "commands/model/picks.h"
#include "drawings/interactive/text_creation.h"
#include "geometry/vector_math.h"
#include "model/operations/prompts.h"
#include "openapi/drawings/drawing_picker.h"
#include "plana/drawings.h"
#include "view/table/application_view.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

// Only the first input counts: the positions of one request gather there as its entries. Without
// inputs front() must not be called, hence the test.
int positionsOfFirstInput(const acmd_context_t* context) {
    return acmd_context_count(context) ? static_cast<int>(context->inputs.front().entries.size()) : 0;
}

// Expects a record without prompts of its own, since the pointer is overwritten. Without a record
// even the flag stays as it was.
int acmdBeginGrPickUserInput(acmd_context_t*, UserInputRecord_t* record) {
    if (!record) return 0;
    acmd_gr_set_query_flag(true);
    const std::vector<std::string> prompts = dotGrPickerPopPrompts();
    *record = {static_cast<int>(prompts.size()), new std::string[prompts.size()], dotGrPickerGetValue()};
    // The array was made with exactly prompts.size() elements, so the copy fits; with no prompts
    // it is empty but still has to be deleted.
    std::ranges::copy(prompts, record->prompts);
    return 0;
}

// The flag falls even without a record, so that a request can't stay pending.
int acmdEndGrPickUserInput(acmd_context_t*, UserInputRecord_t* record) {
    acmd_gr_set_query_flag(false);
    if (record) {
        // Must be delete[] to match the array of the begin callback. The zeros that follow make a
        // second call harmless, as deleting null does nothing.
        delete[] record->prompts;
        *record = {};
    }
    return 0;
}

int acmdGrGetUserCommandCB(acmd_context_t*, void*, const char* wanted) {
    struct Kind_s {
        std::string_view name;
        const char* transition;
    };
    // The requests for one, two, three or N positions share a branch, because the number comes
    // from the record.
    static constexpr Kind_s kinds[] = {{"PICK_POSITION", "CMD_PICK_N_POSITIONS"},
                                       {"PICK_TWO_POSITIONS", "CMD_PICK_N_POSITIONS"},
                                       {"PICK_THREE_POSITIONS", "CMD_PICK_N_POSITIONS"},
                                       {"PICK_N_POSITIONS", "CMD_PICK_N_POSITIONS"},
                                       {"PICK_POLYGON", "CMD_PICK_POLYGON"},
                                       {"PICK_ONE_LINE", "CMD_PICK_ONE_LINE"},
                                       {"PICK_ONE_FACE", "CMD_PICK_ONE_FACE"},
                                       {"PICK_OBJECT", "CMD_PICK_OBJECT"},
                                       {"PICK_OBJECT_WITH_TYPES", "CMD_PICK_OBJECT_WITH_TYPES"}};
    // Compares the text, not the pointers. A null name becomes an empty one, which isn't in the
    // table and so takes the invalid branch.
    const auto kind = std::ranges::find(kinds, wanted ? wanted : "", &Kind_s::name);
    kit_das_settransitioncase(kind != std::end(kinds) ? kind->transition : "CMD_INVALID_COMMAND");
    return 0;
}

int acmdDisplayUserPrompt(acmd_context_t* context, UserInputRecord_t* record, const char* usual) {
    if (!context || !record) return 0;
    // With two prompts and three positions picked, min(3, 1) gives the second prompt again. With
    // no prompts it gives -1, and the usual text is used.
    const int next = std::min(positionsOfFirstInput(context), record->promptCount - 1);  // the last prompt serves all that follow
    ShowPrompt(next >= 0 ? record->prompts[next].c_str() : usual && *usual ? usual : "Pick_point");
    return 0;
}

int acmdCheckPositionCount(acmd_context_t* context, UserInputRecord_t* record) {
    if (!context || !record) return 0;
    // The test for inputs keeps a wanted number of 0 from being ready before the first pick.
    const bool isReady = acmd_context_count(context) && positionsOfFirstInput(context) >= record->positionCount;
    kit_das_settransitioncase(isReady ? "READY" : nullptr);
    return 0;
}

// The view goes first, so that the picker knows it when the points arrive.
bool handOver(int view, const std::vector<Vector_c>& points) {
    dotGrPickerSetWorld(view);
    return dotGrPickerEndPick(points);
}

int acmdGrUserInputPickPointsCB(acmd_context_t* context) {
    // A view of 0 hands nothing over, but the picks are cleared all the same. Unlike the position
    // check, this gathers the points of all inputs, in order.
    if (const int view = acmd_context_get_world(context, 1)) {
        std::vector<Vector_c> points;
        for (const acmd_input_t& input : context->inputs)
            if (input.IsPoint() || input.IsPointList())
                for (const acmd_entry_t& entry : input.entries) points.push_back(entry.point);
        if (!points.empty()) handOver(view, points);
    }
    Picks_c(context).Clear();
    return 0;
}

int acmdGrUserInputPickObjectsCB(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    Vector_c point = picks.Point(1);
    const Ids_t objects = acmd_context_collect_object_ids(context);
    if (picks.AreThere() && !objects.empty()) {
        // The picker may refuse the objects; then no point is handed over and the command takes
        // the branch for an invalid object.
        if (dotGrPickerBeginPick(objects)) {
            applSetCurrentView(view);
            const drawings::ViewScope scope(view);
            // The point is made relative to the view's reference point and then converted while
            // the view is in scope. Picked positions, in contrast, are handed over unconverted.
            point = point - plana().GetViewReferencePoint(view);
            plana().PointFromView(point);
            handOver(view, {point});
            kit_das_settransitioncase(nullptr);
        } else {
            kit_das_settransitioncase("OBJECT_NOT_VALID");
        }
    }
    picks.Clear();
    return 0;
}

}  // namespace

DA_CALLBACK(acmdBeginGrPickUserInput);
DA_CALLBACK(acmdEndGrPickUserInput);
DA_CALLBACK(acmdGrGetUserCommandCB);
DA_CALLBACK(acmdDisplayUserPrompt);
DA_CALLBACK(acmdCheckPositionCount);
DA_CALLBACK(acmdGrUserInputPickPointsCB);
DA_CALLBACK(acmdGrUserInputPickObjectsCB);
