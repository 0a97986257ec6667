/*
 * Carries out changes to the model that components ask for. Most commands check what was sent and
 * hand it on in a single call to models() or to a service, whose answer becomes their own. Points
 * and counts are checked before the model is touched, so a refusal for bad input leaves it as it
 * was. Copying in a series, recognising seams and executing a plan take several steps, and their
 * order matters.
 */
#include "components/commands/model_changes.h"

#include "base/messages/message_status.h"
#include "calvix/analysis.h"
#include "components/commands/library_access.h"
#include "components/rpc/command.h"
#include "dialogs/model/plan_mode.h"
#include "dialogs/questions/questions.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "misc/objects/cast_unit_commands.h"
#include "model/operations/delete_objects.h"
#include "view/selection/selection_table.h"

using namespace component;

namespace {

// An empty answer becomes 0, which tells the caller that there is no copy.
int firstOf(const Ids_t& ids) { return ids.empty() ? 0 : ids.front(); }

}  // namespace

int ucmdCopyObjectByVector(int id, const Vector_c& by) { return ucmdIsValid(by) ? firstOf(models().CopyObjects({id}, by)) : 0; }

int ucmdCopyObjectByThreePoints(int id, const Vector_c& origin, const Vector_c& x, const Vector_c& y, const Vector_c& toOrigin,
                                const Vector_c& toX, const Vector_c& toY) {
    const Vector_c points[] = {origin, x, y, toOrigin, toX, toY};
    // The six points are tested together, and the model takes them in this order: the three of the
    // source system, then the three of the target.
    return ucmdAreValid(points) ? firstOf(models().CopyByPlanes({id}, points)) : 0;
}

// Offsets add up: with base (10, 0, 0), direction (1, 0, 0) and factors 100 and 200, the copies
// lie at x 110 and x 310, not 210. The answer is 1 as soon as one object has been copied, even if
// others have not.
int ucmdCopyObjectsByVectors(std::span<const int> ids, int count, std::span<const double> factors, int copies, const Vector_c& direction,
                             const Vector_c& base) {
    // Must come first: first(copies) and begin() + count below are undefined beyond the arrays.
    if (!ucmdHolds(ids, count) || !ucmdHolds(factors, copies)) {
        logPrintf(1, "Error: %d copies of %d objects are more than one command takes - nothing copied\n", copies, count);
        return 0;
    }
    std::vector<Vector_c> offsets;
    for (const double factor : factors.first(copies)) offsets.push_back((offsets.empty() ? base : offsets.back()) + direction * factor);
    // The whole series is tested before the first copy, so one bad offset can't leave half of it
    // in the model.
    if (!ucmdAreValid(offsets)) return 0;
    // Opened after the checks, and held until the last copy is made.
    const model::ChangeBracket bracket;
    bool isCopied = false;
    for (const Vector_c& offset : offsets)
        for (const int copy : models().CopyObjects({ids.begin(), ids.begin() + count}, offset)) isCopied |= copy != 0;
    return isCopied;
}

int ucmd_move_object(int id, double dx, double dy, double dz) {
    return ucmdIsValid({dx, dy, dz}) && models().MoveObjects({id}, {dx, dy, dz});
}

// Both results tell the same: failed is 1 exactly when the answer is 0.
int ucmd_delobj(int id, int& failed) {
    failed = !mopDeleteObject(id);
    return !failed;
}

int ucmd_explode_joint(int id) { return models().ExplodeComponent(id); }

int ucmdCombineAssemblies(const qz_list_t& list) {
    const auto ids = list.Items();
    return ids.empty() ? 0 : models().GetAssemblyService()->MakeAssembly({ids.begin(), ids.end()});
}

int ucmdCreateCastUnit(int count, std::span<const int> objects) {
    // The iterators below rely on this check, as a count beyond the span would read past its end.
    if (!ucmdHolds(objects, count)) return 0;
    return CreateCastUnitFromObjects({objects.begin(), objects.begin() + count}, diaWarnCastUnitType);
}

// Mind the order: the command takes the object first, while AddToCastUnit takes the cast unit
// first.
int ucmdAddToCastUnit(int id, int castUnit) { return AddToCastUnit(castUnit, {id}, diaWarnCastUnitType); }
int ucmdExplodeCastUnit(int castUnit) { return models().ExplodeCastUnit(castUnit); }
int ucmdRemoveFromCastUnit(int id) { return models().RemoveFromCastUnit(id); }

int ucmdSetObjectLabel(const char* label) { return models().SetObjectLabel(label); }
int ucmdPushObjectConnectionLabel(int id) { return models().PushConnectionLabel(id); }
int ucmdPopObjectConnectionLabel() { return models().PopConnectionLabel(); }

int ucmd_clash_checking(int a, int b) { return models().TestCollision(a, b, true, 0); }

int ucmdInsertADResult(int type, int member, const char* guid, int loadCase, int position, double x, double y, double z, int valueType,
                       double value) {
    // The position must also lie nearer than 1e11; the value need only be finite and may be
    // larger.
    if (!ucmdIsValid({x, y, z}) || !std::isfinite(value)) return 0;
    return analysis::Analysis_i::Get()->InsertResult(type, member, guid, loadCase, position, x, y, z, valueType, value);
}

// The answer is that of the recognition and doesn't tell whether the lists were cut. Without a 0
// in others, the whole span is taken.
int ucmdSeamRecognition(int part, std::span<const int> others, const char* name, int mode, int& edgeCount, int& groups, int& partCount,
                        std::span<int> parts, std::span<Vector_c> starts, std::span<Vector_c> ends) {
    model::SeamLine_s seam;
    const int found = models().RecogniseSeam(part, {others.begin(), std::ranges::find(others, 0)}, name, mode, seam);
    groups = seam.groups;
    partCount = ucmdCopyOut(seam.parts, parts);
    // Start and end belong together, so the shortest of the three decides: 12 edges with room for
    // 10 starts and 8 ends give 8.
    edgeCount = int(std::min({seam.edges.size(), starts.size(), ends.size()}));
    for (int i = 0; i < edgeCount; ++i) std::tie(starts[i], ends[i]) = seam.edges[i];
    return found;
}

int ucmdOrganizeSeamPoints(const char* name, std::span<Vector_c> ends, int mode) {
    // The model gets a bare pointer without a length, so exactly two points are demanded here.
    return ends.size() == 2 && ucmdAreValid(ends) && models().OrganizeSeamPoints(name, ends.data(), mode);
}

int ucmd_start_plan(int plan) { return models().Plans().Select(plan); }

// On 1 the plan stays open in plan mode and End is not called. Any other result ends it here and
// answers 0: with false after -1, a cancellation that the user is told of, otherwise with true.
int ucmd_execute_plan(int plan) {
    selt_unselect_all();
    const int result = models().Plans().Execute(plan);
    if (result == 1) {
        diaPlanEnterPlanMode();
        return 1;
    }
    if (result == -1) msgShowByMode("info", "operation_canceled", msgPromptAndBell);
    models().Plans().End(result != -1);
    return 0;
}

RPC_COMMAND(ucmdCopyObjectByVector);
RPC_COMMAND(ucmdCopyObjectByThreePoints);
RPC_COMMAND(ucmdCopyObjectsByVectors);
RPC_COMMAND(ucmd_move_object);
RPC_COMMAND(ucmd_delobj);
RPC_COMMAND(ucmd_explode_joint);
RPC_COMMAND(ucmdCombineAssemblies);
RPC_COMMAND(ucmdCreateCastUnit);
RPC_COMMAND(ucmdAddToCastUnit);
RPC_COMMAND(ucmdExplodeCastUnit);
RPC_COMMAND(ucmdRemoveFromCastUnit);
RPC_COMMAND(ucmdSetObjectLabel);
RPC_COMMAND(ucmdPushObjectConnectionLabel);
RPC_COMMAND(ucmdPopObjectConnectionLabel);
RPC_COMMAND(ucmd_clash_checking);
RPC_COMMAND(ucmdInsertADResult);
RPC_COMMAND(ucmdSeamRecognition);
RPC_COMMAND(ucmdOrganizeSeamPoints);
RPC_COMMAND(ucmd_start_plan);
RPC_COMMAND(ucmd_execute_plan);
