#include "model/copy_move/movement.h"

#include <algorithm>
#include <optional>
#include <set>

#include "base/messages/message_status.h"
#include "base/options/opt_options.h"
#include "commands/kit/fenestra_interface.h"
#include "corpa/model/model.h"
#include "dialogs/object/rebar_warnings.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/components/validation_answers.h"
#include "model/lifecycle/command_validator.h"
#include "model/lifecycle/sketch_commands.h"

namespace {

constexpr int typeOfPoint = 3, typeOfBolt = 81, typeOfRebar = 87, typeOfReferenceContent = 88;  // selection types; in components + 100

model::Model_i& library() { return *model::Model_i::Get(); }

class Movement_c {
public:
    explicit Movement_c(const cmdMovement_t& movement) : movement(movement), by(geometry::DirectionToLocal(movement.by)) {}

    void Run(const drSelection_t& selected) {
        if (movement.isMove) announce(selected);
        {
            const model::ObjectSet set;
            for (const drSelected_s& entry : selected) takePiece(entry) || takeObject(entry);
        }
        if (whole.empty() && !hasPieces) msgShowNumbered(80, msgPromptAndBell);
        std::erase_if(whole, [&](int id) { return isMovedOtherwise(id); });
        std::ranges::sort(whole);
        if (!whole.empty()) result = moveWhole();
        std::erase(result, 0);  // what could not be copied
        isChanged |= !result.empty();
        for (const int id : dependants) library().UpdateDependant(id);
        if (std::ranges::any_of(selected, [&](const drSelected_s& entry) {
                return entry.type == typeOfRebar && ownersOfHandles.contains(entry.id) && !library().IsRebarValid(entry.id);
            }))
            dia_warn_invalid_rebar_geometry();
    }

    bool isChanged = false;
    Ids_t result;

private:
    void announce(const drSelection_t& selected) {  // what moves by itself is not dragged along by its neighbours
        Ids_t moving;
        for (const auto& [id, sub, type] : selected) {
            moving.push_back(id);
            const int kind = library().dbGetObjectType(id);
            const bool isCut = kind == DB_CUT || kind == DB_ANTIMATERIAL;
            const int dependant = isCut ? library().GetOwner(DB_PART, id) : sub && kind != DB_FOREIGN_OBJECT ? id : 0;
            if (dependant && library().HasDependants(dependant)) dependants.push_back(dependant);
        }
        moving.insert(moving.end(), dependants.begin(), dependants.end());
        library().RecordMoving(moving);
    }

    bool takePiece(const drSelected_s& entry) {
        if (!entry.sub) return false;
        if (entry.type % 100 == typeOfBolt && !library().IsWholeGroup(entry.id, entry.sub)) {
            hasPieces = true;
            if (movement.isMove && movement.kind == cmdMovement_t::Translate)
                isChanged |= library().MoveBolt(entry.id, entry.sub, by);
            else
                msgShowNumbered(421, msgPromptAndBell);
            return true;
        }
        if (!library().CanMoveSubObject(entry.type) || entry.type == typeOfReferenceContent) return false;
        if (movement.isMove) {
            hasPieces = true;
            isChanged |= library().MoveSubObject(entry.id, entry.sub, entry.type, by);
            ownersOfHandles.insert(entry.id);
        }
        return true;
    }

    bool takeObject(const drSelected_s& entry) {
        if (movement.isMove && entry.type % 100 == typeOfPoint)
            if (const int owner = ownerOf(entry.id)) ownersOfPoints.insert(owner);
        if (seen.insert(entry.id).second) whole.push_back(entry.id);
        return true;
    }

    static int ownerOf(int point) {
        const auto [first, second] = library().GetPointOwners(point);
        return first > 10 ? first : second > 10 ? second : 0;
    }

    bool isMovedOtherwise(int id) {
        return ownersOfHandles.contains(id) || ownersOfPoints.contains(id) ||
               (library().dbGetObjectType(id) == DB_POINT && ownersOfHandles.contains(ownerOf(id)));
    }

    Ids_t moveInSketch() {
        sketchMovement_t inSketch;
        inSketch.isMirrored = movement.kind == cmdMovement_t::Mirror;
        inSketch.isMoved = movement.kind == cmdMovement_t::Translate;
        inSketch.isTurned = movement.kind == cmdMovement_t::Rotate;
        inSketch.isCopied = !movement.isMove;
        inSketch.copies = movement.copies;
        inSketch.by = by;
        inSketch.mirror[0] = {movement.x, movement.y, 0};
        inSketch.mirror[1] = inSketch.mirror[0] + Vector_c{std::cos(movement.radians), std::sin(movement.radians), 0};
        inSketch.centre = movement.axis[0];
        inSketch.radians = movement.radians;
        return sketchCopyOrMoveItems(whole, inSketch);
    }

    Ids_t moveWhole() {
        if (library().GetCurrentSketch()) return moveInSketch();
        const auto& [kind, isMove, copies, ignored, axis, radians, rise, x, y] = movement;
        switch (kind) {
            case cmdMovement_t::Mirror: return library().Mirror(whole, isMove ? model::MIRROR_MOVE : model::MIRROR_COPY, x, y, radians);
            case cmdMovement_t::Rotate:
                if (!isMove) return library().RotateCopy(whole, axis[1], axis[0], radians, rise, copies);
                return library().RotateMove(whole, axis[1], axis[0], radians) ? whole : Ids_t();
            default:
                if (!isMove) return library().CopyObjects(whole, by, copies);
                return library().MoveObjects(whole, by) ? whole : Ids_t();
        }
    }

    const cmdMovement_t& movement;
    const Vector_c by;  // in the plane in which the objects are stored
    Ids_t whole, dependants;
    std::set<int> seen, ownersOfHandles, ownersOfPoints;
    bool hasPieces = false;
};

}  // namespace

cmdCopyMoveResult_t cmdCopyMoveSelected(const drSelection_t& selected, const cmdMovement_t& movement) {
    cmdCopyMoveResult_t result{.isMove = movement.isMove};
    Ids_t objects;
    for (const drSelected_s& entry : selected) objects.push_back(entry.id);
    int code = 0;
    if (!int_command_validator_Validate(funCommandValidator_c::COPY_MOVE, objects, code)) {
        cmdCheckEditableObjects(code);
        if (code == 2) das_sendmessage("INTERRUPT");
        return result;
    }
    result.hasRun = true;
    std::optional<model::ChangeBracket> bracket;  // components are made anew once, at the end
    if (!optOptions_c::Get().GetBool("QZ_DO_NOT_USE_MACRO_BUFFERING_IN_COPYING")) bracket.emplace();
    const model::BasePlaneScope plane(library().GetCurrentSketch());
    if (!plane) return result;
    Movement_c run(movement);
    run.Run(selected);
    result.isChanged = run.isChanged;
    result.objects = std::move(run.result);
    return result;
}
