#include "commands/acmd_context.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/kit/callback.h"
#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "commands/acmd_command_stack.h"
#include "commands/acmd_pick_commands.h"
#include "commands/model/key_in.h"
#include "commands/model/pick_helpers.h"
#include "corpa/model/model.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/geo_transformation.h"
#include "view/manipulation/notices.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/mouse3d/toleration.h"
#include "view/selection/highlight_sets.h"
#include "view/world/current_world.h"

namespace {

const acmd_input_t* findInput(const acmd_context_t* context, int index) {
    return context && index >= 1 && index <= acmd_context_count(context) ? &context->inputs[index - 1] : nullptr;
}

Vector_c toCurrent(const acmd_input_t& input, Vector_c point) {
    if (input.type == ACMD_POINT || input.type == ACMD_POINTS) geo_transform_point_to_local(point);
    return point;
}

double toWhole(double value) {
    const double whole = std::floor(value + 0.5);
    return std::abs(value - whole) < 1e-8 ? whole : value;
}

}  // namespace

int acmd_context_count(const acmd_context_t* context) { return context ? static_cast<int>(context->inputs.size()) : 0; }

int acmd_context_get_type(const acmd_context_t* context, int index) {
    const acmd_input_t* input = findInput(context, index);
    return input ? input->type : 0;
}

int acmd_context_get_world(const acmd_context_t* context, int index) {
    const acmd_input_t* input = findInput(context, index);
    return input ? input->world : 0;
}

bool acmd_context_get_point(const acmd_context_t* context, int index, Vector_c& point) {
    int id;
    return acmd_context_get_point_and_id(context, index, point, id);
}

bool acmd_context_get_point_and_id(const acmd_context_t* context, int index, Vector_c& point, int& id) {
    const acmd_input_t* input = findInput(context, index);
    if (!input || input->entries.empty() || (!input->IsObjects() && input->entries.size() > 1)) return false;
    point = toCurrent(*input, input->entries[0].point);
    id = input->entries[0].id;
    return true;
}

bool acmd_context_get_points(const acmd_context_t* context, int index, std::vector<Vector_c>& points) {
    std::vector<int> ids;
    return acmd_context_get_points_and_ids(context, index, points, ids);
}

bool acmd_context_get_points_and_ids(const acmd_context_t* context, int index, std::vector<Vector_c>& points, std::vector<int>& ids) {
    points.clear();
    ids.clear();
    const acmd_input_t* input = findInput(context, index);
    if (!input || !input->IsPointList()) return false;
    for (const acmd_entry_t& entry : input->entries) {
        points.push_back(toCurrent(*input, entry.point));
        ids.push_back(entry.id);
    }
    return !points.empty();
}

bool acmd_context_get_object(const acmd_context_t* context, int index, int& id, int* number) {
    const acmd_input_t* input = findInput(context, index);
    const bool isThere = input && input->IsObjects() && !input->entries.empty();
    id = isThere ? input->entries[0].id : 0;
    if (number) *number = isThere ? input->entries[0].number : 0;
    return isThere && input->entries.size() == 1;
}

bool acmd_context_get_objects(const acmd_context_t* context, int index, std::vector<int>& ids, std::vector<int>* numbers) {
    ids.clear();
    if (numbers) numbers->clear();
    const acmd_input_t* input = findInput(context, index);
    if (!input || !input->IsObjects()) return false;
    for (const acmd_entry_t& entry : input->entries) {
        ids.push_back(entry.id);
        if (numbers) numbers->push_back(entry.number);
    }
    return !ids.empty();
}

int acmd_context_get_single_object(const acmd_context_t* context) {
    const acmd_input_t* input = findInput(context, 1);
    return input && input->type == ACMD_OBJECT && !input->entries.empty() ? input->entries[0].id : 0;
}

bool acmd_context_get_last_polygon_point(Vector_c& point) {
    const acmd_stack_frame_t* top = acmd_stack_get_top();
    const acmd_input_t* input = top ? top->context->Last() : nullptr;
    if (!input || !input->IsPointList() || input->entries.empty()) return false;
    point = toCurrent(*input, input->entries.back().point);
    return true;
}

// --- Adding --------------------------------------------------------------------------------------

void acmd_context_add_point(acmd_context_t& context, Vector_c point, int id, int world, bool isFree, int advanceCount, bool isReported) {
    point = {toWhole(point.x), toWhole(point.y), toWhole(point.z)};
    acmdKeyInAdjustAlongLine(point);
    const bool isOnlyReference = acmd_get_pick_modifier();
    if (!isOnlyReference) {
        acmd_context_drop_unused(context);
        if (isReported && !context.isSnapLocked) dmNotifyPointPicked(dmPickedPoints, id, point);
        context.inputs.push_back({acmd_is_drawing_input() ? ACMD_DRAWING_POINT : ACMD_POINT, false, world, {{id, 0, point}}});
        context.advanceCount = advanceCount;
    }
    if (isOnlyReference || !isFree || !optOptions_c::Get().GetBool("QZ_DISABLE_FREE_PICK_AS_REFERENCE_POINT"))
        acmd_stack_add_pick(point, 1);
}

bool acmd_context_add_polygon_point(acmd_context_t& context, Vector_c point, int id, int world, int advanceCount) {
    acmdKeyInAdjustAlongLine(point);
    const bool isOnlyReference = acmd_get_pick_modifier();
    if (!isOnlyReference) {
        acmd_context_drop_unused(context);
        if (const acmd_input_t* last = context.Last(); !last || !last->IsPointList() || last->isFinished)
            context.inputs.push_back({acmd_is_drawing_input() ? ACMD_DRAWING_POINTS : ACMD_POINTS, false, world, {}});
        context.Last()->entries.push_back({id, 0, point});
        context.advanceCount = advanceCount;
        if (!context.isSnapLocked) dmNotifyPointPicked(dmPickedPoints, id, point);
    }
    acmd_stack_add_pick(point, 1);
    return !isOnlyReference;
}

void acmd_context_add_view(acmd_context_t& context, int world) { context.inputs.push_back({ACMD_VIEW, false, world, {}}); }

// --- Removing ------------------------------------------------------------------------------------

void acmd_context_remove_last(acmd_context_t& context, int count) {
    count = std::max(count, 0);
    context.inputs.resize(context.inputs.size() - std::min<size_t>(count, context.inputs.size()));
    if (context.cursor) acmd_cursor_remove_points(*context.cursor, count);
}

void acmd_context_drop_unused(acmd_context_t& context) {
    const int count = std::exchange(context.advanceCount, 0);
    if (count > 0 && context.Last() && context.Last()->IsPoint()) acmd_context_remove_last(context, count);
}

bool acmd_context_truncate(acmd_context_t& context, int index) {
    if (index < 1) return false;
    context.advanceCount = 0;
    const bool removes = static_cast<size_t>(index) <= context.inputs.size();
    if (removes) context.inputs.resize(index - 1);
    if (context.cursor) acmd_cursor_truncate(*context.cursor, index);
    return removes;
}

bool acmd_context_remove_last_polygon_point(acmd_context_t& context) {
    acmd_input_t* last = context.Last();
    if (!last || !last->IsPointList() || last->entries.empty()) return false;
    last->entries.pop_back();
    if (context.cursor) acmd_cursor_remove_points(*context.cursor, 1);
    return true;
}

void acmd_context_clear(acmd_context_t& context) {
    dmNotifyPickerEnded();
    context.inputs.clear();
    context.advanceCount = 0;
    if (context.cursor) acmd_cursor_clear(*context.cursor);
    sel_unhighlight_picker_set();
}

static int acmdUndoLastPolygonPick() {
    const acmd_stack_frame_t* top = acmd_stack_get_top();
    if (!top || !acmd_stack_pick_count()) return 0;
    if (acmd_stack_get_pick_id(-1) == 0 && !acmd_context_remove_last_polygon_point(*top->context)) {
        msgShowByMode("prompt", "only_corners_are_taken_back", msgPromptAndBell);
        return 0;
    }
    acmd_stack_remove_last_pick();
    Vector_c point;
    const bool hasPick = acmd_stack_get_last_pick(point);
    glSetSnappingReferencePoint(hasPick ? &point : nullptr, hasPick);
    if (top->command != "ailPickUserInput" && top->command != "ailGrPickUserInput") dmNotifyUndoLastObjectPicked();
    glRefreshDimensionCursors();
    return 0;
}
DA_CALLBACK(acmdUndoLastPolygonPick);

// --- Picks written as texts ----------------------------------------------------------------------

namespace {

template <class Read>
void forEachToken(std::string_view list, Read read) {
    while (!list.empty()) {
        const size_t end = std::min(list.find(';'), list.size());
        if (end > 0) read(list.substr(0, end));
        list.remove_prefix(std::min(end + 1, list.size()));
    }
}

// "12", "12:1", "ID<GUID>", "ID<GUID>:1"
std::optional<acmd_entry_t> readObject(std::string_view token) {
    const size_t colon = token.find(':');
    const std::string name(token.substr(0, colon));
    const int number = colon == token.npos ? 0 : tools::ReadInteger(token.substr(colon + 1)).value_or(0);
    if (!name.starts_with("ID")) {
        const auto id = tools::ReadInteger(name);
        return id ? std::optional(acmd_entry_t{*id, number, {}}) : std::nullopt;
    }
    const int id = name.size() < 256 ? model::Model_i::Get()->GetObjectByGuid(name) : 0;
    if (id) return acmd_entry_t{id, number, {}};
    logPrintf(1, "GUID not found %s\n", name.c_str());
    return std::nullopt;
}

std::vector<acmd_entry_t> readObjects(std::string_view list) {
    std::vector<acmd_entry_t> objects;
    forEachToken(list, [&](std::string_view token) {
        const auto object = readObject(token);
        if (!object) return;
        objects.push_back(*object);
        logPrintf(1, " obj:(%d,%d)", object->id, object->number);
    });
    return objects;
}

std::optional<Vector_c> readPoint(std::string_view token) {
    double coordinates[3];
    for (double& coordinate : coordinates) {
        const size_t end = std::min(token.find(':'), token.size());
        const auto number = tools::ReadNumber(token.substr(0, end));
        if (!number || !acmd_is_coordinate(*number)) return std::nullopt;
        coordinate = *number;
        token.remove_prefix(std::min(end + 1, token.size()));
    }
    return Vector_c{coordinates[0], coordinates[1], coordinates[2]};
}

std::vector<acmd_entry_t> readPoints(std::string_view list) {
    std::vector<acmd_entry_t> points;
    forEachToken(list, [&](std::string_view token) {
        const auto point = readPoint(token);
        if (!point) return;
        points.push_back({0, 0, *point});
        logText(1, tools::FormatText(" pos:(%.2f,%.2f,%.2f)", point->x, point->y, point->z));
    });
    return points;
}

}  // namespace

bool acmd_context_add_from_text(acmd_context_t& context, const char* const* texts, int count) {
    int world = wrld_get_current_world();
    bool isAccepted = false;
    for (int i = 0; i < count; ++i) {
        logPrintf(1, " add to context: ");
        std::string_view text = texts[i] ? texts[i] : "";
        const auto begins = [&](std::string_view prefix) {
            if (!text.starts_with(prefix)) return false;
            text.remove_prefix(prefix.size());
            return true;
        };
        if (begins("world#")) {
            if (const auto number = tools::ReadInteger(text); number && *number >= 0 && wrld_set_current_world(*number)) world = *number;
        } else if (begins("obj#")) {
            std::vector<acmd_entry_t> objects = readObjects(text);
            context.inputs.push_back({objects.size() < 2 ? ACMD_OBJECT : ACMD_OBJECTS, false, world, std::move(objects)});
            isAccepted = true;
        } else if (begins("pos#")) {
            for (const acmd_entry_t& point : readPoints(text)) {
                context.inputs.push_back({ACMD_POINT, false, world, {point}});
                isAccepted = true;
            }
        } else if (const bool isOpen = begins("poso#"); isOpen || begins("posc#")) {
            logPrintf(1, " state:%d", !isOpen);
            context.inputs.push_back({ACMD_POINTS, !isOpen, world, readPoints(text)});
            isAccepted = true;
        }
        logPrintf(1, "\n");
    }
    return isAccepted;
}
