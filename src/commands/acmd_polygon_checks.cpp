// After each point of a polygon, line or outline: is it complete? READY lets the command go on; otherwise the next point is picked. The
// user ends a list by picking its first point, or the last one twice, or with the command that finishes it.

#include <cmath>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "commands/acmd_context.h"
#include "commands/acmd_pick_commands.h"
#include "model/operations/prompts.h"
#include "view/libio/highlight.h"

namespace {

bool isToBeFinished = false;  // the user has said so, for the check that follows
bool takeFinish() { return std::exchange(isToBeFinished, false); }

bool coincide(const acmd_entry_t& a, const acmd_entry_t& b) {
    return std::abs(a.point.x - b.point.x) < 0.1 && std::abs(a.point.y - b.point.y) < 0.1 && std::abs(a.point.z - b.point.z) < 0.1;
}

acmd_input_t* lastInput(acmd_context_t* context) { return context ? context->Last() : nullptr; }

// The last input when it is a list of two points or more.
acmd_input_t* lastList(acmd_context_t* context) {
    acmd_input_t* last = lastInput(context);
    return last && last->IsPointList() && last->entries.size() > 1 ? last : nullptr;
}

bool endsAtBegin(const acmd_input_t& list) { return coincide(list.entries.back(), list.entries.front()); }
bool endsTwice(const acmd_input_t& list) { return coincide(list.entries.back(), list.entries.end()[-2]); }

void complete(acmd_input_t& list) {
    list.isFinished = true;
    kit_das_settransitioncase("READY");
}

// The point that closes a polygon of the model is not one of its corners.
void completePolygon(acmd_input_t& list, bool isClosedByPoint) {
    if (isClosedByPoint && list.type == ACMD_POINTS) list.entries.pop_back();
    complete(list);
}

// A finished line ends with its last point twice, as when the user picks it twice.
void finishLine(acmd_context_t& context) {
    acmd_context_add_polygon_point(context, context.Last()->entries.back().point, 0, context.Last()->world, 0);
    if (context.cursor) acmd_cursor_clear(*context.cursor);
    complete(*context.Last());
}

int acmdSetFinishPolygonInput() {
    isToBeFinished = true;
    return 0;
}

int acmdSetPolygonClosed(acmd_context_t* context) {
    if (acmd_input_t* list = lastList(context)) list->isFinished = true;
    return 0;
}

void checkPolygon(acmd_input_t& list, bool isDone) {
    if (isDone || endsAtBegin(list) || endsTwice(list)) completePolygon(list, !isDone);
}

int acmd_check_strand_completed(acmd_context_t* context) {
    const bool isDone = takeFinish();
    if (acmd_input_t* list = lastList(context))
        checkPolygon(*list, isDone);
    else if (const acmd_input_t* last = lastInput(context); !last || !last->IsPointList())
        kit_das_settransitioncase(nullptr);
    return 0;
}

int acmd_check_cross_sec_polygon_closed(acmd_context_t* context) {
    const bool isDone = takeFinish();
    if (acmd_input_t* list = lastList(context); list && (isDone || endsAtBegin(*list))) completePolygon(*list, !isDone);
    return 0;
}

int acmd_check_polyline_completed(acmd_context_t* context) {
    const bool isDone = takeFinish();
    if (acmd_input_t* list = lastList(context)) {
        if (isDone)
            finishLine(*context);
        else if (endsTwice(*list))
            complete(*list);
    } else if (lastInput(context)) {
        kit_das_settransitioncase(nullptr);
    }
    return 0;
}

int acmd_check_welding_polygon_closed(acmd_context_t* context) {
    const bool isDone = takeFinish();
    acmd_input_t* list = lastList(context);
    if (!list || list->type != ACMD_POINTS) return 0;
    if (isDone)
        finishLine(*context);
    else if (endsTwice(*list))
        complete(*list);
    return 0;
}

// Prompts for the parts that a bolt joins.
int acmd_check_start_parts_picking(acmd_context_t* context) {
    const acmd_input_t* last = lastInput(context);
    if (!last) return 0;
    const auto& parts = last->entries;
    ShowPrompt(parts.size() == 1 ? "Pick_part_to_be_bolted" : "Pick_other_parts");
    if (parts.size() == 1) {
        io_redraw_highlighted();
        io_highlight_objects({&parts[0].id, 1}, true, 2);
    } else if (parts.size() == 2) {
        io_highlight_objects({&parts[1].id, 1}, true, 6);
    }
    return 0;
}

}  // namespace

int acmd_check_polygon_closed(acmd_context_t* context) {
    const bool isDone = takeFinish();
    if (acmd_input_t* list = lastList(context))
        checkPolygon(*list, isDone);
    else
        kit_das_settransitioncase(nullptr);
    return 0;
}

DA_CALLBACK(acmdSetFinishPolygonInput);
DA_CALLBACK(acmdSetPolygonClosed);
DA_CALLBACK(acmd_check_polygon_closed);
DA_CALLBACK(acmd_check_strand_completed);
DA_CALLBACK(acmd_check_cross_sec_polygon_closed);
DA_CALLBACK(acmd_check_polyline_completed);
DA_CALLBACK(acmd_check_welding_polygon_closed);
DA_CALLBACK(acmd_check_start_parts_picking);
