// States and actions that change what is in the model, or ask about it: assemblies, cast units, groups, reinforcement, copies.

#include <algorithm>
#include <string_view>
#include <type_traits>

#include "analysis/dialogs/load_panel.h"
#include "analysis/manager/node_commands.h"
#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "commands/menu/idle_actions.h"
#include "commands/menu/menu_callback.h"
#include "commands/model/picks.h"
#include "corpa/model/checks.h"
#include "dialogs/views/copy_move_dialogs.h"
#include "drawings/properties/views/view_dialog.h"
#include "groups/object_group_dialog.h"
#include "misc/maintenance/identifier_limits.h"
#include "misc/objects/assembly_commands.h"
#include "misc/objects/assembly_highlight.h"
#include "misc/objects/cast_unit_commands.h"
#include "misc/objects/rebar_commands.h"
#include "model/components/validation_answers.h"
#include "model/lifecycle/command_validator.h"
#include "model/operations/copy_move.h"
#include "model/operations/inquiry.h"
#include "model/operations/members.h"
#include "model/operations/object_locks.h"
#include "model/operations/whole_change.h"
#include "shell/windows/view_commands.h"
#include "view/libio/highlight.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

namespace {

// Never a real identifier: onSelection passes it where an operation expects an object, and
// Addition_s uses it when the target alone was picked.
constexpr int selection = -1;  // in place of an object

// A missing parameter becomes an empty view, so callers can compare with a literal without testing
// for null first. The view doesn't own its characters.
std::string_view textOf(const char* text) { return text ? text : ""; }

// The branch is told by the name of the transition case. The return value is 0 whatever the name,
// so callers can't learn the outcome from it.
int answer(const char* transition) {
    kit_das_settransitioncase(transition);
    return 0;
}

// Commits only when something changed, and gives the same flag back as 1 or 0, so a caller can
// commit and test for failure in one expression.
int completeIf(bool isChanged) {
    if (isChanged) models().CommitChanges();
    return isChanged;
}

// --- What many of them do ------------------------------------------------------------------------

template <auto Operation>
int run() {
    // Whatever the operation returns is dropped here, so an operation bound with run must tell the
    // user itself if it did nothing.
    Operation();
    return 0;
}

// The operation gets -1 instead of a picked identifier, and its result is dropped, as in run.
template <auto Operation>
int onSelection() {
    Operation(selection);
    return 0;
}

template <auto Operation>  // on the object that was picked
int onPicked(acmd_context_t* context) {
    Picks_c picks(context);
    const int object = picks.Object(1);
    // A void operation has no result to hand on, so it goes through Do; one that returns something
    // goes through Try. The choice falls at compile time, and the callback returns 0 either way.
    if constexpr (std::is_void_v<decltype(Operation(object))>)
        picks.Do([&] { Operation(object); });
    else
        picks.Try([&] { return Operation(object); });
    return 0;
}

// Used as LeastId: with it a picked 10 is ignored and 11 is accepted.
constexpr int firstObject = 11;  // lower identifiers stand for the project and the like

// 0 stands for no pick as well as for two or more, so callers need one test to refuse both.
int onlyPicked(acmd_context_t* context) { return acmd_context_count(context) == 1 ? Picks_c(context).Object(1) : 0; }

// With two inputs onlyPicked gives 0, which is below the default LeastId of 1, so nothing runs and
// the callback returns 0 without a message.
template <auto Operation, int LeastId = 1>  // only when nothing else was picked
int onOnlyPicked(acmd_context_t* context) {
    return onlyPicked(context) >= LeastId ? onPicked<Operation>(context) : 0;
}

// Three cases: no input means the selection, one input means that object, and two or more do
// nothing. LeastId applies to the picked object alone; the -1 for the selection would fail it.
template <auto Operation, int LeastId = 1>  // without a pick on the selection
int onPickedOrSelection(acmd_context_t* context) {
    return acmd_context_count(context) ? onOnlyPicked<Operation, LeastId>(context) : onSelection<Operation>();
}

// One input, say 7, gives object -1 and target 7. Two inputs, 5 and 7, give object 5 and target 7.
// Check isPicked before using either member.
struct Addition_s {  // the selection, or the first of two objects, goes to the other one
    explicit Addition_s(acmd_context_t* context) {
        Picks_c picks(context);
        const int count = acmd_context_count(context);
        object = count == 1 ? selection : picks.Object(1);
        target = picks.Object(count == 1 ? 1 : 2);
        // Asked after both objects have been read. A third input makes the addition invalid even
        // if the first two are fine.
        isPicked = count <= 2 && picks.AreThere();
    }
    int object, target;
    bool isPicked;
};

// Unlike onPicked, this hands the result of Change back to the caller instead of a fixed 0.
template <auto Operation>
int changePicked(acmd_context_t* context) {
    Picks_c picks(context);
    const int object = picks.Object(1);
    return picks.Change([&] { return Operation(object); });
}

// The operation may return a flag or a count, since && turns it into true or false: three changed
// objects and one both count as a change, none doesn't. With no objects the operation isn't called
// at all.
template <class Operation_t>
int changeAll(acmd_context_t* context, Operation_t operation) {  // objects of all inputs
    const Ids_t objects = acmd_context_collect_object_ids(context);
    return Picks_c(context).Change([&] { return !objects.empty() && operation(objects); });
}

// --- Assemblies, cast units, added material ------------------------------------------------------

int acmdAddToAssembly(acmd_context_t* context) {
    const Addition_s addition(context);
    // Addition_s has only worked out who goes where; a second Picks_c on the same context carries
    // out the operation.
    if (addition.isPicked) Picks_c(context).Try([&] { return cmdAddToAssembly(addition.object, addition.target); });
    return 0;
}

int acmdAddToCastUnit(acmd_context_t* context) {
    Picks_c picks(context);
    if (const Addition_s addition(context); addition.isPicked)
        picks.Try([&] { return cmdAddToCastUnit(addition.object, addition.target); });
    // Stands outside the condition, so the inputs are also dropped when there were too many of
    // them and nothing was added.
    picks.Clear();
    return 0;
}

int acmdExplodeAssembly(acmd_context_t* context) {  // the pick stays in the context
    // Taken before the operation, so that anything the operation itself says counts as told
    // afterwards.
    const int told = acmdToldSoFar();
    // No pick, or several, give 0 and end quietly. The idle message is for one picked object whose
    // assembly couldn't be exploded.
    if (const int object = onlyPicked(context); object && !cmdExplodeAssembly(object)) acmdTellOfIdleCommand(told);
    return 0;
}

int acmdMakeIntoAssembly(acmd_context_t* context) {
    const Ids_t objects = acmd_context_collect_object_ids(context);
    // An empty list must not get through: that is the call acmdMakeSelectedObjectsIntoSubassembly
    // makes, and it would turn a command without picks into one of another kind.
    Picks_c(context).Try([&] { return !objects.empty() && cmdMakeIntoAssembly(objects); });
    return 0;
}

int acmdMakeSelectedObjectsIntoSubassembly() {
    cmdMakeIntoAssembly({});
    return 0;
}

int acmdCreateCastUnit(acmd_context_t* context) {
    const Ids_t objects = acmd_context_collect_object_ids(context);
    const int told = acmdToldSoFar();
    // The list is passed on even when it is empty, so the operation decides about that case.
    // Success commits; failure leads to the idle message.
    if (!completeIf(cmdCreateCastUnit(objects))) acmdTellOfIdleCommand(told);
    return 0;
}

int acmdAttachToPart(acmd_context_t* context) {
    // The list is taken by value because it is made unique in place, while changeAll hands over a
    // constant one.
    return changeAll(context, [](Ids_t objects) {
        acmd_id_array_unique(objects);
        int attached = 0;
        // The first object is the part that receives the others, hence the start at 1. With a
        // single object the loop doesn't run, the sum stays 0 and changeAll sees no change.
        for (size_t i = 1; i < objects.size(); ++i) attached += models().AttachToPart(objects[0], objects[i]);
        return attached;
    });
}

int acmdDetachFromPart(acmd_context_t* context) {
    // count_if visits each object, where any_of would stop at the first one detached and leave the
    // rest attached. One success among several is enough to count as a change.
    return changeAll(
        context, [](const Ids_t& objects) { return std::ranges::count_if(objects, [](int id) { return models().DetachFromPart(id); }); });
}

int acmdExplodeParts(acmd_context_t* context) {
    // Needs the full count for the same reason as detaching: each part has to be tried, also after
    // one has been exploded or has failed.
    return changeAll(context,
                     [](const Ids_t& parts) { return std::ranges::count_if(parts, [](int id) { return models().ExplodePart(id); }); });
}

int acmdShowAddedMaterial(acmd_context_t* context) {
    const Ids_t parts = acmd_context_collect_object_ids(context);
    // Goes through Try and not through Change like its neighbours, and passes the list on even
    // when it is empty.
    return Picks_c(context).Try([&] { return ShowAddedMaterial(parts); });
}

// --- Groups --------------------------------------------------------------------------------------

Ids_t wholeObjects(const acmd_context_t* context) {  // not their corners and faces
    Ids_t objects;
    // Inputs count from 1 as in the context functions, hence the i - 1 for the array. Inputs
    // without objects are skipped, and an entry counts when its number is 0: of {7, 0} and {7, 2}
    // the first is kept.
    for (int i = 1; i <= acmd_context_count(context); ++i)
        if (const acmd_input_t& input = context->inputs[i - 1]; input.IsObjects())
            for (const acmd_entry_t& entry : input.entries)
                if (!entry.number) objects.push_back(entry.id);
    // An object picked in two inputs would otherwise stand in the list twice.
    acmd_id_array_unique(objects);
    return objects;
}

// Grouping and releasing differ in the model's method alone, so that is passed as a pointer to
// member.
int changeGroup(acmd_context_t* context, bool (model::Model_i::*change)(const Ids_t&)) {
    const Ids_t objects = wholeObjects(context);
    // When just corners or faces were picked the list is empty; the model isn't called and this
    // counts as no change.
    return Picks_c(context).Change([&] { return !objects.empty() && (models().*change)(objects); });
}

int acmdGroupObjects(acmd_context_t* context) { return changeGroup(context, &model::Model_i::GroupObjects); }
int acmdReleaseGroupedObjects(acmd_context_t* context) { return changeGroup(context, &model::Model_i::ReleaseGroup); }

// The commit happens inside the callback given to mopChangeWhole, not after it, and only if the
// operation reports a change. An operation bound with it must therefore return something that
// converts to bool.
template <auto Operation>  // on all that is selected
int changeWhole() {
    mopChangeWhole({}, [] { completeIf(Operation()); });
    return 0;
}

// The selection is read when changeWhole runs this, not when the command is bound.
bool groupSelected() { return models().GroupObjects(selt_get_selected_ids()); }
bool releaseSelectedGroups() { return models().ReleaseGroup(selt_get_selected_ids()); }

// --- Reinforcement -------------------------------------------------------------------------------

int acmdCheckRebarSelected() {
    const auto isRebar = [](int id) { return models().dbGetObjectType(id) == DB_REBAR; };
    // One bar among other objects is enough. Without any, no transition case is set and the state
    // gets a plain 0.
    return std::ranges::any_of(selt_get_selected_ids(), isRebar) ? answer("OBJECT_SELECTED") : 0;
}

int acmdAttachRebar(acmd_context_t* context) {
    Picks_c picks(context);
    // The meaning of the first input depends on how many there are. With inputs 5 and 8 bar 5 goes
    // to part 8; with input 8 alone the selected bars go to part 8.
    const int first = picks.Object(1);  // the bars, or the part for the selected ones
    const int part = acmd_context_count(context) > 1 ? picks.Object(2) : 0;
    // Mind the order of arguments: AttachRebar wants the part before the bars, the reverse of the
    // picks.
    return picks.Change([&] { return part ? AttachRebar(part, first) : AttachSelectedRebars(first); });
}

int acmdDetachSelectedRebars() {
    // Commits here because there is no context, and so no Picks_c to go through.
    completeIf(DetachSelectedRebars());
    return 0;
}

int acmdGroupRebars(acmd_context_t* context) {  // the last one is the model for the group
    const int count = acmd_context_count(context);
    Picks_c picks(context);
    const int like = picks.Object(count);
    Ids_t bars = acmd_context_collect_object_ids(context);
    // Takes the model for the group out of the bars. Single picks 4, 5 and 9 give like 9 and bars
    // 4 and 5.
    if (!bars.empty()) bars.pop_back();
    // When the model was the only pick, no bars are left and no group is made.
    return picks.Change([&] { return !bars.empty() && GroupRebars(bars, like); });
}

int acmdGroupSelectedRebars(acmd_context_t* context) {
    Picks_c picks(context);
    const int like = picks.Object(1);
    // No bars are named here, just the model for them. acmdGroupRebars keeps its own empty list
    // from ending up in this form of the call.
    return picks.Change([&] { return GroupRebars({}, like); });
}

int acmdSplitRebar(acmd_context_t* context) {
    Picks_c picks(context);
    const Ids_t objects = picks.Objects(1);
    const Vector_c start = picks.Point(2), end = picks.Point(3);
    // The same two points split each object of the first input. The count is above 0 as soon as
    // one bar was split, and that makes it a change.
    return picks.TryChange([&] { return std::ranges::count_if(objects, [&](int id) { return SplitRebar(id, start, end); }); });
}

int acmdGetRebarMeshType() {
    // The order is tied to the numbers GetMeshType returns: each name stands at the index of its
    // type.
    constexpr const char* cases[] = {"UNKNOWN", "RECTANGLEMESH", "POLYGONMESH", "BENTMESH"};
    const int type = GetMeshType();
    // Types 1 to 3 pick their own name, so 2 answers POLYGONMESH. A negative number, 0, or 4 and
    // above falls back to UNKNOWN and never reads outside the array.
    return answer(cases[type > 0 && type < 4 ? type : 0]);
}

// --- Splitting and combining ---------------------------------------------------------------------

bool isAllowed(int operation, const Ids_t& objects) {
    // Filled in by the validator through a reference.
    int code = 0;
    const bool isAllowed = int_command_validator_Validate(operation, objects, code);
    // The code is handed on only after a refusal. This may already tell the user why, so callers
    // that add a message of their own should look at acmdToldSoFar first.
    if (!isAllowed) cmdCheckEditableObjects(code);
    return isAllowed;
}

int acmdCheckPartTypeForSplit(acmd_context_t* context) {
    Ids_t objects;
    // Without objects in the first input there is nothing to judge: the context stays as it is and
    // no message appears.
    if (!acmd_context_get_objects(context, 1, objects)) return 0;
    const int told = acmdToldSoFar();
    // 1 lets the split go on; both other ways out return 0.
    if (isAllowed(funCommandValidator_c::SPLIT, objects)) return 1;
    // The refused part must not stay behind as the first input of the next try.
    acmd_context_clear(*context);
    models().CommitChanges();
    // The general message appears only if nothing was said since told was taken. If the count was
    // 4 and is still 4, it is shown; at 5 the user already knows a reason.
    if (acmdToldSoFar() == told) msgShowByMode("idle", "unsplittable", msgPromptAndBell);
    return 0;
}

int acmdSplitMember(acmd_context_t* context) {
    Picks_c picks(context);
    const int part = picks.Object(1);
    const Vector_c point = picks.Point(2);
    return picks.TryChange([&] { return SplitMember(part, point); });
}

int acmdSplitPolygonPlate(acmd_context_t* context) {
    Picks_c picks(context);
    const int plate = picks.Object(1);
    // Points takes all points of the second input as one line, where acmdSplitMember reads a
    // single point from it.
    const std::vector<Vector_c> line = picks.Points(2);
    return picks.TryChange([&] { return SplitPolygonPlate(plate, line); });
}

int acmdCombineMember(acmd_context_t* context) {
    const Ids_t members = acmd_context_collect_object_ids(context);
    // The number of members isn't checked here, so CombineMembers also gets an empty list or a
    // single member and its result decides.
    return Picks_c(context).TryChange([&] { return CombineMembers(members); });
}

// --- Deforming axes: along them a part is warped -------------------------------------------------

int acmdSetPartDeformingAxis(acmd_context_t* context) {
    Picks_c picks(context);
    const int part = picks.Object(1);
    const Vector_c start = picks.Point(2), end = picks.Point(3);
    return picks.TryChange([&] { return models().SetDeformingAxis(part, start, end); });
}

int acmdClearPartDeformingAxis(acmd_context_t* context) {
    Picks_c picks(context);
    const int part = picks.Object(1);
    // Two default vectors, start and end alike, take the place of an axis; this is how clearing
    // goes through the same call as setting.
    return picks.TryChange([&] { return models().SetDeformingAxis(part, {}, {}); });
}

int acmdSetSelectedPartsDeformingAxis(acmd_context_t* context) {
    Picks_c picks(context);
    // No part is picked here, so the points are inputs 1 and 2 and not 2 and 3 as in
    // acmdSetPartDeformingAxis.
    const Vector_c start = picks.Point(1), end = picks.Point(2);
    return picks.TryChange(
        [&] { return std::ranges::count_if(selt_get_selected_ids(), [&](int id) { return models().SetDeformingAxis(id, start, end); }); });
}

int acmdSetPartDeformingFather(acmd_context_t* context) {  // 0 done
    Picks_c picks(context);
    const int part = picks.Object(1), father = picks.Object(2);
    // The result is turned round: success gives 0, the opposite of the neighbouring commands that
    // return TryChange directly.
    return !picks.TryChange([&] { return models().SetDeformingFather(part, father); });
}

int acmdDeletePartDeformingFather(acmd_context_t* context) {  // 0 done
    Picks_c picks(context);
    const int part = picks.Object(1);
    // Father 0 stands for none and removes the link.
    return !picks.TryChange([&] { return models().SetDeformingFather(part, 0); });
}

// --- Copying and moving --------------------------------------------------------------------------

int acmdCheckAnyValidObjectSelectedForCopyOrMove() {
    // A selection made up of this type alone is treated like an empty one.
    constexpr int neverCopied = 251;
    Ids_t objects, subs, types;
    selt_get_selected_arrays(objects, subs, types);
    // True when at least one type differs. For {251, 251} it is 2 < 2, so false; {251, 2} gives 1
    // < 2, so true; an empty selection gives 0 < 0, so false.
    const bool hasAny = std::ranges::count(types, neverCopied) < std::ssize(types);
    if (!hasAny) msgShowNumbered(msgSelectObjectsFirst, msgPromptAndBell);
    // The validator runs only if there is something to copy, so the user isn't told twice about an
    // empty selection. A refusal ends the command in the same way.
    return answer(hasAny && isAllowed(funCommandValidator_c::COPY_MOVE, objects) ? "OBJECT_SELECTED" : "END");
}

int acmdCopyOrMoveWithoutDialog(acmd_context_t* context, void*, const char* parameter) {
    Picks_c picks(context);
    const Vector_c from = picks.Point(1), to = picks.Point(2);
    // Leaves before the context is cut and before anything is copied while a point is missing.
    if (!picks.AreThere()) return 0;
    acmd_context_truncate(*context, 2);  // further copies have the same origin
    const int told = acmdToldSoFar();
    // The parameter goes on as it came, even when null. Nothing is committed at this place, also
    // after success.
    if (!cmdCopyMoveByVector(from, to, parameter)) acmdTellOfIdleCommand(told);
    return 0;
}

int acmdCopyOrMoveP2P(acmd_context_t* context, void*, const char* parameter) {
    Picks_c picks(context);
    // A braced list is evaluated from left to right, so the three points are read in the order of
    // the inputs.
    const Vector_c points[] = {picks.Point(1), picks.Point(2), picks.Point(3)};
    picks.Try([&] {
        const int isDone = cmdCopyMovePlaneToPlane(points, parameter);
        // Setting the start plane alone changes no objects, so it answers with the next state and
        // commits nothing: READY if the plane was accepted, START to pick it again. Any other
        // parameter copies or moves, and commits when done.
        textOf(parameter) == "SET_START_PLANE" ? answer(isDone ? "READY" : "START") : completeIf(isDone);
        return isDone;
    });
    return 0;
}

int acmdCopyOrMoveToObject(acmd_context_t* context, void*, const char* parameter) {
    if (!context) return 0;
    // They stay 0 if an input holds no object, and the operation is still called with what there
    // is.
    int source = 0, target = 0;
    acmd_context_get_object(context, 1, source);
    acmd_context_get_object(context, 2, target);
    // Declarators are evaluated in order, so told is taken before the operation can say anything.
    // Swapping them would spoil the test for an idle command.
    const int told = acmdToldSoFar(), isDone = cmdCopyMoveToObject(source, target, parameter);
    acmd_context_truncate(*context, 2);
    // Commits even if the operation reports failure; the idle message comes after that.
    completeIf(true);
    if (!isDone) acmdTellOfIdleCommand(told);
    return 0;
}

int acmdCopyAllContentToAnotherObject(acmd_context_t* context) {
    Picks_c picks(context);
    const int target = picks.Object(1);
    // Source 0 together with true stands for this form, in which only the target is picked. The
    // other one below names its source and passes false.
    return picks.Change([&] { return cmdCopyContentToObject(0, target, true); });
}

int acmdCopyAllContentToAnotherObjectEditMenu(acmd_context_t* context) {
    Picks_c picks(context);
    const int source = picks.Object(1);
    if (picks.AreThere() && acmd_context_count(context) == 1) return 0;  // the target is still to be picked
    const int target = picks.Object(2);
    return picks.Change([&] { return cmdCopyContentToObject(source, target, false); });
}

int acmdSetFieldInCopyOrMoveDialog(acmd_context_t* context, void*, const char* dialog) {
    Picks_c picks(context);
    // The second point is read only if the dialog needs more than one; otherwise a default vector
    // fills its place.
    const Vector_c first = picks.Point(1), second = dia_copy_rotate_point_count(dialog) > 1 ? picks.Point(2) : Vector_c();
    picks.Do([&] { dia_set_copy_fields_from_points(first, second, dialog); });
    return 0;
}

// --- Selecting -----------------------------------------------------------------------------------

template <auto SetFilter>
int setFilter(acmd_context_t* context) {
    Picks_c picks(context);
    Ids_t numbers;
    const Ids_t objects = picks.Objects(1);
    acmd_context_get_objects(context, 1, numbers, &numbers);
    // What Do returns becomes the result of the callback, unlike in onPicked.
    return picks.Do([&] { return SetFilter(objects, numbers); });
}

int acmdSelectParentWithPulldown(acmd_context_t* context) {
    Picks_c picks(context);
    const Ids_t objects = picks.Objects(1);
    return picks.TryChange([&] { return SelectParents(objects); });
}

int acmdMeasureSelectedParts() {  // once more ends it
    constexpr int in3d = 1;
    // ToggleMeasures must stay first: it does the switching, and behind the view test it would be
    // skipped in 3-D views. The hint appears only when the measures have just been turned on in a
    // view of another type.
    if (ToggleMeasures() && applGetViewType(wrld_get_current_world()) != in3d) {
        acmdNoticeEffect();
        msgShowInfo("info", "sizes_appear_in_3d_views");
    }
    return 0;
}

// --- Questions about objects ---------------------------------------------------------------------

int acmd_inquire_object(acmd_context_t* context) {
    Ids_t objects, numbers;
    acmd_context_get_objects(context, 1, objects, &numbers);
    // Identifiers and numbers run in parallel, so index 0 of both belongs to the same pick.
    // Further objects are ignored, which the next message admits.
    if (!objects.empty()) InquireObject(objects[0], numbers[0]);
    if (objects.size() > 1) msgShowNumbered(msgFirstOfSeveralShown, msgPrompt);
    // Cleared even if nothing was found, so the next inquiry starts without old picks.
    Picks_c(context).Clear();
    return 0;
}

int acmd_inquire_welding(acmd_context_t* context, void*, const char* which) {
    // Only the exact text ALL asks for all welds; a null or any other parameter asks for those of
    // the part.
    return textOf(which) == "ALL" ? onPicked<InquireAllPartWelds>(context) : onPicked<InquirePartWelds>(context);
}

int acmd_highlight_bolt_parts(acmd_context_t* context) {  // they are picked for what follows
    int bolts;
    // The variable has no value until the call succeeds, so it must not be read outside this
    // condition.
    if (acmd_context_get_object(context, 1, bolts)) io_highlight_bolt_parts(bolts, true);
    return 0;
}

int acmd_highlight_selected_bolt_parts() {
    // The selection may be mixed; everything but DB_SCREW is passed over.
    for (const int id : selt_get_selected_ids())
        if (models().dbGetObjectType(id) == DB_SCREW) io_highlight_bolt_parts(id, true);
    return 0;
}

// --- Analysis ------------------------------------------------------------------------------------

int acmdMergeNodesToNode(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c point = picks.Point(1);
    return picks.TryChange([&] { return analysisMergeNodesToNode(point); });
}

// Returns nothing, so onPicked runs it through Do. A pick of another type is therefore ignored
// without a message.
void setConnectivityPart(int object) {
    const int type = models().dbGetObjectType(object);
    if (type == DB_PART || type == DB_ANALYSIS_PART) analysisSetConnectivityPart(object);
}

int acmdSetLoadPanelDirection(acmd_context_t* context, void*, const char* dialog) {
    Picks_c picks(context);
    const int part = picks.Object(1);
    return picks.Do([&] { return diaSetPrimaryAxisFromPick(dialog, part); });
}

}  // namespace

DA_CALLBACK(acmdAddToAssembly);
DA_CALLBACK(acmdAddToCastUnit);
DA_CALLBACK(acmdMakeIntoAssembly);
DA_CALLBACK(acmdMakeSelectedObjectsIntoSubassembly);
DA_CALLBACK(acmdCreateCastUnit);
// MENU_BIND takes the name of the callback, the template above that handles the input, the
// operation and, where needed, the least identifier.
MENU_BIND(acmdCreateCastUnitFromSelectedObjects, run, cmdCreateCastUnitFromSelectedObjects);
DA_CALLBACK(acmdExplodeAssembly);
MENU_BIND(acmdExplodeSelectedObjectsAssembly, onSelection, cmdExplodeAssembly);
MENU_BIND(acmdExplodeCastUnit, onOnlyPicked, cmdExplodeCastUnit);
MENU_BIND(acmdExplodeSelectedObjectsCastUnit, onSelection, cmdExplodeCastUnit);
// The least identifier matters for picks only; the line below for the selection does without it.
MENU_BIND(acmdExplodeSubassembly, onOnlyPicked, cmdExplodeSubassembly, firstObject);
MENU_BIND(acmdExplodeSelectedSubassembly, onSelection, cmdExplodeSubassembly);
// Prefers a pick and falls back to the selection, whereas the two callbacks below go straight to
// the selection.
MENU_BIND(acmdRemoveFromAssemblyCB, onPickedOrSelection, cmdRemoveFromAssembly);
MENU_BIND(acmdRemoveFromAssemblyActionCB, onSelection, cmdRemoveFromAssembly);
MENU_BIND(acmdRemoveSelectedObjectFromAssembly, onSelection, cmdRemoveFromAssembly);
MENU_BIND(acmdRemoveFromCastUnit, onOnlyPicked, cmdRemoveFromCastUnit);
MENU_BIND(acmdRemoveSelectedObjectFromCastUnit, onSelection, cmdRemoveFromCastUnit);
MENU_BIND(acmdChangeMainObjectCB, onPickedOrSelection, cmdChangeMainObject, firstObject);
MENU_BIND(acmdChangeMainObjectActionCB, onSelection, cmdChangeMainObject);
DA_CALLBACK(acmdAttachToPart);
DA_CALLBACK(acmdDetachFromPart);
DA_CALLBACK(acmdExplodeParts);
DA_CALLBACK(acmdShowAddedMaterial);
DA_CALLBACK(acmdGroupObjects);
DA_CALLBACK(acmdReleaseGroupedObjects);
MENU_BIND(acmdGroupSelectedObjects, changeWhole, groupSelected);
MENU_BIND(acmdReleaseSelectedGroupedObjects, changeWhole, releaseSelectedGroups);
DA_CALLBACK(acmdCheckRebarSelected);
DA_CALLBACK(acmdAttachRebar);
MENU_BIND(acmdDetachRebar, changePicked, DetachRebar);
DA_CALLBACK(acmdDetachSelectedRebars);
DA_CALLBACK(acmdGroupRebars);
DA_CALLBACK(acmdGroupSelectedRebars);
MENU_BIND(acmdUngroupRebarGroup, changePicked, UngroupRebarGroup);
DA_CALLBACK(acmdSplitRebar);
DA_CALLBACK(acmdGetRebarMeshType);
DA_CALLBACK(acmdCheckPartTypeForSplit);
DA_CALLBACK(acmdSplitMember);
DA_CALLBACK(acmdSplitPolygonPlate);
DA_CALLBACK(acmdCombineMember);
DA_CALLBACK(acmdSetPartDeformingAxis);
DA_CALLBACK(acmdClearPartDeformingAxis);
DA_CALLBACK(acmdSetSelectedPartsDeformingAxis);
DA_CALLBACK(acmdSetPartDeformingFather);
DA_CALLBACK(acmdDeletePartDeformingFather);
DA_CALLBACK(acmdCheckAnyValidObjectSelectedForCopyOrMove);
DA_CALLBACK(acmdCopyOrMoveWithoutDialog);
DA_CALLBACK(acmdCopyOrMoveP2P);
DA_CALLBACK(acmdCopyOrMoveToObject);
DA_CALLBACK(acmdCopyAllContentToAnotherObject);
DA_CALLBACK(acmdCopyAllContentToAnotherObjectEditMenu);
DA_CALLBACK(acmdSetFieldInCopyOrMoveDialog);
MENU_BIND(acmdSelectObjectForSelectFilter, setFilter, SetValueFieldFromPicked);
MENU_BIND(acmdSelectObjectForSelectFilterPanel, setFilter, dia_view_set_values);
DA_CALLBACK(acmdSelectParentWithPulldown);
MENU_BIND(acmdInvertSelection, run, selt_invert_selection);
MENU_BIND(acmdFindLargestBelowLimitCB, run, idLimitFindLargestBelow);
MENU_BIND(acmdFindSmallestAboveLimitCB, run, idLimitFindSmallestAbove);
MENU_BIND(acmdDisplayMinMaxIdsDialog, run, idLimitShowDialog);
// Locking and unlocking run as one whole change with a commit, while the check further down
// changes nothing and is bound with run.
MENU_BIND(acmdUnLockSelectedObjects, changeWhole, UnlockSelectedObjects);
MENU_BIND(acmdLockSelectedObjects, changeWhole, LockSelectedObjects);
MENU_BIND(acmdCheckLockForSelectedObjects, run, CheckLockForSelectedObjects);
MENU_BIND(acmdFindDistantObjects, run, FindDistantObjects);
DA_CALLBACK(acmdMeasureSelectedParts);
MENU_BIND(acmdPrintUnfoldingData, onPicked, applPrintUnfoldingData);
DA_CALLBACK(acmd_inquire_object);
MENU_BIND(acmd_inquire_assembly, onPicked, asmHighlightAssembly);
DA_CALLBACK(acmd_inquire_welding);
MENU_CALLS(acmdInquireSelectedWeldParts, InquireSelectedWeldParts);
DA_CALLBACK(acmd_highlight_bolt_parts);
DA_CALLBACK(acmd_highlight_selected_bolt_parts);
DA_CALLBACK(acmdMergeNodesToNode);
MENU_BIND(acmdPickAnalysisConnectivityPart, onPicked, setConnectivityPart);
DA_CALLBACK(acmdSetLoadPanelDirection);
