/*
 * Copies and moves the selection by a vector, by a drag, from plane to plane or onto another
 * object, and then has the results checked where they landed. A drag is turned into a vector and
 * goes the same way as one. Copying content pairs the parts of two assemblies, copies what hangs
 * on the paired parts, and then brings over the unpaired rest from main part to main part. Only
 * the start plane outlives a call; it is set by one call and used by later ones.
 */
#include "model/operations/copy_move.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <unordered_set>

#include "base/messages/error_listener.h"
#include "base/model_library.h"
#include "base/undo_steps.h"
#include "corpa/objects/seams.h"
#include "dialogs/views/copy_move_dialogs.h"
#include "dialogs/views/grid_followers.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/components/selected_parts.h"
#include "model/copy_move/movement.h"
#include "model/copy_move/placement_checks.h"
#include "model/operations/whole_change.h"
#include "view/mouse3d/mouse_events.h"
#include "view/selection/operation_lists.h"
#include "view/table/view_table.h"
#include "view/world/world_coordinates.h"

namespace {

// A null parameter equals nothing, so the command falls back to its default: copying by vector,
// but moving between planes and onto objects.
bool is(const char* parameter, std::string_view text) { return parameter && parameter == text; }
bool isPart(int id) { return models().dbGetObjectType(id) == DB_PART; }

bool checkPlaces(bool isMove, Ids_t objects) {  // whether there are any
    std::erase(objects, 0);                     // what could not be copied
    // No questions are put for an empty list. From {0, 51, 0} only 51 is checked and the answer is
    // true; {0, 0} answers false.
    if (!objects.empty()) cmdCheckCopiedObjects(isMove ? CMD_MOVING : CMD_COPYING, objects);
    return !objects.empty();
}

// --- The content of one object onto another

bool isMadeByComponent(int id) { return models().GetFather(id) != id; }

bool cmdCollectAssemblyContent(int object, Ids_t& members, int& mainPart) {  // the main part first
    const int assembly = models().GetAssemblyOf(object);
    mainPart = models().GetMainPart(assembly);
    if (!mainPart) return false;
    members = models().GetAssemblyService()->GetAssemblyObjects(assembly);
    // Taken out before it is put in front, so that it stands in the list just once.
    std::erase(members, mainPart);
    members.insert(members.begin(), mainPart);
    return true;
}

// Main parts belong together however they differ: what the one has and the other lacks is just what is to be copied.
model::ContentMatch_s matchContent(Ids_t source, Ids_t target, int sourceMain, int targetMain) {
    // The main parts are kept out of the matching and paired by hand afterwards, but only if the
    // source's main part is among the content. Otherwise what hangs on it is not copied through a
    // pair.
    const bool hasMain = std::erase(source, sourceMain);
    std::erase(target, targetMain);
    std::erase_if(target, std::not_fn(isPart));
    model::ContentMatch_s match;
    models().MatchContent(source, target, match);
    if (hasMain) match.pairs.insert(match.pairs.begin(), {sourceMain, targetMain});
    return match;
}

void cmdCollectPartChildren(int part, Ids_t& children) {  // cuts, fittings, added material, treatments, bars
    // A child with another object as its father is left out; one that is its own father is taken.
    std::ranges::remove_copy_if(models().GetChildren(part), std::back_inserter(children), isMadeByComponent);
}

void addConnectors(Ids_t& objects, int mainPart) {  // the welds and bolts that hold them to the main part
    // Fixed before the loop, so connectors added below do not count as known parts. If 12 is known
    // and 13 is not, a weld of the main part with 12 is added, one with 12 and 13 is not, nor is
    // one that names the main part alone.
    std::unordered_set<int> known(objects.begin(), objects.end());
    const auto isKnown = [&](int id) { return known.contains(id); };
    for (const Ids_t& connectors : {models().GetWelds(mainPart), models().GetBolts(mainPart)})
        for (const int id : connectors) {
            Ids_t others = models().GetConnection(id).parts;
            std::erase(others, mainPart);
            if (!isKnown(id) && !isMadeByComponent(id) && !others.empty() && std::ranges::all_of(others, isKnown)) objects.push_back(id);
        }
}

// The corbel of a high column has nothing to stick out of at a low one.
void tellOfLooseCopies(const Ids_t& parts, int mainPart, const Ids_t& copies, int newMain) {
    using model::objects::LieApart;
    // Parts and copies are compared by position, so both lists must have the same order. A copy is
    // reported only if its original did not lie apart from the old main part while the copy does
    // from the new one.
    Ids_t loose;
    for (size_t i = 0; i < std::min(parts.size(), copies.size()); ++i)
        if (isPart(parts[i]) && isPart(copies[i]) && !LieApart(parts[i], mainPart) && LieApart(copies[i], newMain))
            loose.push_back(copies[i]);
    if (!loose.empty()) msgShowWarning("parts_hanging", jointNamesOf(loose));
}

Ids_t cmdCopyContentPartByPart(model::ContentMatch_s match, int sourceMain, int targetMain) {
    const model::ChangeBracket bracket;
    Ids_t made;
    // What has gone over with a pair, so that it is not copied a second time with the rest.
    std::unordered_set<int> done;
    for (const auto& [source, target] : match.pairs) {
        Ids_t children;
        cmdCollectPartChildren(source, children);
        done.insert(children.begin(), children.end());
        std::ranges::copy(models().CopyBetween(source, target, children, true), std::back_inserter(made));
    }
    // The insertion fails for an id that is already there. This drops the children copied above
    // and also keeps just one of an id that is listed twice.
    std::erase_if(match.unmatched, [&](int id) { return !done.insert(id).second; });
    // Comes after the weeding, so connectors are tested against the unmatched objects alone. Those
    // that hold a matched part to the main part are not added, as that part is not in the list.
    addConnectors(match.unmatched, sourceMain);
    Ids_t others = models().CopyBetween(sourceMain, targetMain, match.unmatched, true);
    made.insert(made.end(), others.begin(), others.end());
    // Must come before the next step: dropping the copies that are not parts would shift the
    // positions by which originals and copies are compared.
    tellOfLooseCopies(match.unmatched, sourceMain, others, targetMain);

    std::erase_if(others, std::not_fn(isPart));
    if (unsigned flags = 0; !others.empty())
        models().CreateAssemblyAdder()->AddObjects(models().GetAssemblyOf(targetMain), others, true, flags);
    return made;
}

}  // namespace

drSelection_t cmdGetObjectsToCopy() {
    drSelection_t selected;
    sel_get_objects_to_copy_or_move(selected);
    cmdRemoveAnalysisNodes(selected);
    cmdReplacePartHandlesByPoints(selected);
    return selected;
}

drSelection_t cmdGetObjectsToMove() { return sel_choose_objects_to_copy_or_move(sel_with_group_members(sel_get_selected_rows())); }

bool cmdCopyMoveByVector(const Vector_c& from, const Vector_c& to, const char* parameter) {
    const cmdMovement_t movement{.kind = cmdMovement_t::Translate, .isMove = is(parameter, "MOVE"), .by = to - from};
    // The largest component decides: (0.0005, 0, -0.0008) counts as no movement. A move then ends
    // without a word, while a copy in place goes on if the user confirms it.
    const bool isInPlace = std::max({std::abs(movement.by.x), std::abs(movement.by.y), std::abs(movement.by.z)}) <= 0.001;
    if (isInPlace && (movement.isMove || !dia_copy_confirm_zero_translation())) return false;
    cmdCopyMoveResult_t moved;
    // The watch has to start before anything moves. It tells its findings only if the change is
    // kept.
    const auto tellOfLines = movement.isMove ? diaWatchSelectedLines() : [] {};
    const bool isKept = mopChangeWhole(movement.isMove ? "albl_Moving_objects" : "albl_Copying_objects", [&] {
        moved = cmdCopyMoveSelected(movement.isMove ? cmdGetObjectsToMove() : cmdGetObjectsToCopy(), movement);
        checkPlaces(movement.isMove, moved.objects);
        cmdCloseUndoStep();  // only now: what the answers change belongs to the same step
    });
    if (isKept) tellOfLines();
    return isKept && moved.isChanged;
}

bool cmdGetDragVector(const char* world, const char* workarea, double pressX, double pressY, double releaseX, double releaseY,
                      Vector_c& by) {
    Vector_c from, to;
    if (applGetViewType(applGetViewNumberFromName(world)) == 1) {
        // In a view of type 1 the press and release coordinates are not used; both ends come from
        // the stored mouse positions. If either end cannot be found, the vector stays untouched.
        if (!glGetToleratedMousePosition(0, from) || !glGetToleratedMousePosition(1, to)) return false;
    } else if (!pio_project_screen_point(world, workarea, pressX, pressY, from) ||
               !pio_project_screen_point(world, workarea, releaseX, releaseY, to)) {
        return false;
    }
    by = geometry::DirectionToLocal(to - from);
    return true;
}

int cmdMoveByDrag(const char* world, const char* workarea, double pressX, double pressY, double releaseX, double releaseY) {
    Vector_c by;
    if (!world || !workarea || !cmdGetDragVector(world, workarea, pressX, pressY, releaseX, releaseY, by)) return 0;
    // Starting from the origin makes the difference of the two points the vector itself. The
    // answer is not passed on, so the caller gets 1 even if nothing moved.
    cmdCopyMoveByVector({}, by, "MOVE");
    return 1;
}

bool cmdCopyMovePlaneToPlane(const Vector_c (&points)[3], const char* parameter) {
    // The cross product has no length for points in one line or for two that coincide. (0, 0, 0),
    // (1000, 0, 0), (2000, 0, 0) gives 0 and is refused; with (0, 1000, 0) as the third it gives
    // 1000000.
    if (geometry::Length(geometry::Cross(points[1] - points[0], points[2] - points[0])) < 1e-3) return false;  // they lie in one line
    static Vector_c start[3] = {{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}};  // global: the work plane may change in between
    if (is(parameter, "SET_START_PLANE")) {
        std::ranges::transform(points, start, geometry::ToGlobal);
        return true;
    }
    Vector_c planes[6];
    // The start plane fills places 0 to 2, and the end of that output is where the target points
    // go on, 3 to 5. The start plane is not cleared, so several copies can be made from it.
    std::ranges::copy(points, std::ranges::transform(start, planes, geometry::ToLocal).out);
    const bool isMove = !is(parameter, "COPY_P2P");
    const cmdCopyMoveResult_t moved = cmdCopyMoveBetweenPlanes(isMove ? cmdGetObjectsToMove() : cmdGetObjectsToCopy(), planes, isMove);
    checkPlaces(isMove, moved.objects);
    return moved.isChanged;
}

bool cmdCopyMoveToObject(int source, int target, const char* parameter) {
    const bool isMove = !is(parameter, "COPY2OBJECT");
    drSelection_t rows = isMove ? sel_with_group_members(sel_get_selected_rows()) : sel_get_selected_rows();
    if (!isMove) {
        std::erase_if(rows, [&](const drSelected_s& row) { return row.id == source; });  // it gets no copy, and so carries nothing
        cmdRemoveAnalysisNodes(rows);
    }
    Ids_t objects;
    for (const drSelected_s& entry : sel_choose_objects_to_copy_or_move(rows)) objects.push_back(entry.id);
    const Ids_t made = models().CopyBetween(source, target, objects, !isMove);
    // Compares what was asked for with what was made, which has a meaning for copies only.
    if (!isMove) cmdTellConnectorsLeftOut(objects, made);
    return checkPlaces(isMove, made);
}

bool cmdCopyContentToObject(int source, int target, bool fromSelection) {
    Ids_t content, members;
    int sourceMain = 0, targetMain = 0;
    const int assembly = models().GetAssemblyOf(source);  // what is welded and bolted to its main part belongs to that
    // A main part stands for its whole assembly here; any other part is taken by itself.
    if (assembly && models().GetMainPart(assembly) == source) source = assembly;
    // The order matters: the first two calls fill the lists and both main parts that the third
    // uses. If either fails, nothing is copied.
    return sel_get_objects_for_copy_to_object(source, content, sourceMain, fromSelection) &&
           cmdCollectAssemblyContent(target, members, targetMain) &&
           checkPlaces(false, cmdCopyContentPartByPart(matchContent(content, members, sourceMain, targetMain), sourceMain, targetMain));
}
