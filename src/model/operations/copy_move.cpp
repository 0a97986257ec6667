#include "model/operations/copy_move.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "corpa/model/model.h"
#include "corpa/store/store.h"
#include "dialogs/dialog_kit_helpers.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/copy_move/movement.h"
#include "model/copy_move/placement_checks.h"
#include "model/lifecycle/warnings.h"
#include "view/selection/selection_table.h"

namespace {

model::Model_i& library() { return *model::Model_i::Get(); }
bool is(const char* parameter, std::string_view text) { return parameter && parameter == text; }

int pointOfHandle(int part, int handle) {
    const Ids_t ends = library().GetPointIds(part);
    return handle >= 1 && handle <= std::ssize(ends) ? ends[handle - 1] : 0;
}

drSelection_t selectedFor(bool isCopy) {
    constexpr int point = 3, part = 4;  // selection types
    drSelection_t selected;
    selt_get_selected_list(selected);
    if (!isCopy) return selected;
    std::erase_if(selected, [](const drSelected_s& entry) {
        const int type = library().dbGetObjectType(entry.id);
        return type == DB_ANALYSIS_NODE || type == DB_ANALYSIS_NODELINK;  // they follow the parts
    });
    for (drSelected_s& entry : selected)  // of a part's handle its point is copied
        if (const int id = entry.type == part && entry.sub ? pointOfHandle(entry.id, entry.sub) : 0; id > 10) entry = {id, 0, point};
    return selected;
}

void checkPlaces(bool isCopy, const Ids_t& objects) {
    if (!objects.empty()) cmdCheckCopiedObjects(isCopy ? CMD_COPYING : CMD_MOVING, objects);
}

// Cancelling takes the last step back: where nothing has moved, that would be the user's command before this one.
void checkPlacesIfChanged(bool isCopy, const Ids_t& objects) {
    if (model::store::Db().Journal().HasOpenChanges()) checkPlaces(isCopy, objects);
}

}  // namespace

void cmdCopyMoveByVector(const Vector_c& from, const Vector_c& to, const char* parameter) {
    const bool isCopy = !is(parameter, "MOVE");
    const Vector_c by = to - from;
    if (std::max({std::abs(by.x), std::abs(by.y), std::abs(by.z)}) <= 0.001) {
        if (!isCopy) return;
        const std::string question = diaGetLabelText("albl_copy_translate_confirm_text");
        if (cmdAskWarning("albl_Vorsk_Girdex__Copy", question, "albl__OK", "albl__Cancel") != 1) return;
    }
    cmdMovement_t movement;
    movement.isMove = !isCopy;
    movement.by = geometry::DirectionToGlobal(by);
    const cmdCopyMoveResult_t result = cmdCopyMoveSelected(selectedFor(isCopy), movement);
    library().CommitChanges();
    checkPlaces(isCopy, result.objects);
    library().CommitChanges();  // what the answers have changed
}

void cmdCopyMovePlaneToPlane(const Vector_c (&points)[3], const char* parameter) {
    static Vector_c start[3] = {{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}};  // global, as the end
    Vector_c end[3];
    std::ranges::transform(points, end, [](const Vector_c& point) { return geometry::ToGlobal(point); });
    if (is(parameter, "SET_START_PLANE")) {
        std::ranges::copy(end, start);
        return;
    }
    const bool isCopy = is(parameter, "COPY_P2P");
    Ids_t whole, placed;
    {
        const model::BasePlaneScope plane(library().GetCurrentSketch());
        if (!plane) return;
        Vector_c planes[6];
        std::ranges::transform(start, planes, [](const Vector_c& point) { return geometry::ToLocal(point); });
        std::ranges::transform(end, planes + 3, [](const Vector_c& point) { return geometry::ToLocal(point); });
        const model::ObjectSet set;
        for (const auto& [id, sub, type] : selectedFor(isCopy)) {
            if (!sub || !library().CanMoveSubObject(type)) {
                if (!std::ranges::count(whole, id)) whole.push_back(id);
            } else if (!isCopy) {
                library().MoveSubObject(id, sub, type, planes[3] - planes[0]);
            }
        }
        if (isCopy)
            placed = library().CopyByPlanes(whole, planes);
        else if (library().MoveByPlanes(whole, planes))
            placed = whole;
    }
    std::erase(placed, 0);
    checkPlacesIfChanged(isCopy, placed);
}

int cmdCopyMoveToObject(int source, int target, const char* parameter) {
    const bool isCopy = is(parameter, "COPY2OBJECT");
    Ids_t placed;
    {
        const model::BasePlaneScope plane(library().GetCurrentSketch());
        if (plane) placed = library().CopyBetween(source, target, selt_get_selected_ids(), isCopy);
    }
    std::erase(placed, 0);
    return checkPlacesIfChanged(isCopy, placed), 0;
}
