/*
 * Carries out one copy or move of a selection inside a savepoint, so that a failed or cancelled
 * one is taken back as a whole. The entry points refuse what goes too far away; the general one
 * also refuses too many copies and what the validator rejects. Run_c then moves single bolts and
 * handles itself, hands the remaining whole objects to the model or the sketch in one call, and
 * brings dependants, joints and pours up to date. Originals and copies are paired by position,
 * with 0 for an object without a copy. The warnings come last, from notes taken before the change.
 */
#include "model/copy_move/movement.h"
#include "model/components/steel_beside.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <variant>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/error_listener.h"
#include "base/messages/message_status.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/progress.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/contacts.h"
#include "corpa/objects/copying_by_hand.h"
#include "corpa/objects/joint_ends.h"
#include "corpa/objects/moved_bars.h"
#include "corpa/objects/pour_pieces.h"
#include "corpa/objects/unheld.h"
#include "corpa/records/crud.h"
#include "corpa/records/pour.h"
#include "corpa/records/types.h"
#include "dialogs/object/rebar_warnings.h"
#include "fundora/long_work.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/components/selected_parts.h"
#include "model/components/validation_answers.h"
#include "model/copy_move/bars_in_openings.h"
#include "model/copy_move/joints_left.h"
#include "model/lifecycle/command_validator.h"
#include "model/lifecycle/sketch_commands.h"
#include "view/drawers/shown_change.h"
#include "view/selection/operation_lists.h"

namespace {

// Ids up to this one are not taken for the owner of a point or for the point of a handle.
constexpr int lastReservedId = 10;

constexpr int mostCopies =
    1'000'000;  // of objects by one command: a slip in their number would else use up the memory, and the work with it

bool isOfType(const drSelected_s& entry, int type) { return entry.type == type || entry.type == type + 100; }  // also in a component

int cmdReadPartHandlePoint(int part, int handle) {
    // Handles count from 1 and the list from 0. A handle of 0 or beyond the last point gives 0,
    // which callers take as no point.
    const Ids_t ends = models().GetPointIds(part);
    return handle >= 1 && handle <= std::ssize(ends) ? ends[handle - 1] : 0;
}

int ownerOf(int point) {
    // Either owner may be missing or reserved: the first usable one wins, and 0 means that there
    // is none.
    const auto [first, second] = models().GetPointOwners(point);
    return first > lastReservedId ? first : second > lastReservedId ? second : 0;
}

bool hasNoLength(int id) {  // one end of a beam has come to lie on the other; a polybeam may be closed
    if (db_part_s part; !models().ReadObjectRecord(id, DB_PART, part) || part.contour.size() > 1) return false;
    const std::vector<Vector_c> axis = models().GetAxisPoints(id);
    // An axis of fewer than two points counts as without length too. The two ends may differ by
    // less than 0.1 through rounding, so they are not compared for equality.
    return axis.size() < 2 || geometry::Distance(axis[0], axis[1]) < 0.1;
}

// Planes and construction lines need no entry: the library always drags what lies on them.
void cmdRegisterMoveDependant(int id, int sub, Ids_t& dependants) {
    const int type = models().dbGetObjectType(id);
    // A cut has no shape of its own to bring up to date: the object that it cuts is the one whose
    // dependants matter. Other objects count only if a piece of them moves.
    const bool isCut = type == DB_CUT || type == DB_ANTIMATERIAL;
    const bool isReshaped = sub && type != DB_FOREIGN_OBJECT && type != DB_PLANE && type != DB_LINE && type != DB_RASTER;
    const int dependant = isCut ? models().GetOwner(type, id) : isReshaped ? id : 0;
    if (dependant && models().HasDependants(dependant)) dependants.push_back(dependant);
}

// What moves by itself is not dragged along by its neighbours. Answers what has to be brought up to date afterwards.
Ids_t cmdPrepareMoveDependants(const drSelection_t& selected) {
    Ids_t moving, dependants;
    for (const drSelected_s& entry : selected) {
        moving.push_back(entry.id);
        cmdRegisterMoveDependant(entry.id, entry.sub, dependants);
    }
    // The dependants are recorded as moving too. The record stays until change() clears it after
    // the transformation, so this has to come before the first piece moves.
    moving.insert(moving.end(), dependants.begin(), dependants.end());
    models().RecordMoving(moving);
    return dependants;
}

// A gusset that hung on a chord by welds, and whose copy hangs on nothing
Ids_t weldsLostBy(int part, int copy) {
    // One weld on the copy is enough to say that it hangs on something. What isn't a part has no
    // welds to lose here.
    if (models().dbGetObjectType(part) != DB_PART || !models().GetWelds(copy).empty()) return {};
    // True for another part whose assembly has this part as its main one: there the weld holds the
    // other part, and this one doesn't hang on it.
    const auto hangsOnPart = [part](int other) { return other != part && models().GetMainPart(models().GetAssemblyOf(other)) == part; };
    Ids_t welds = models().GetWelds(part);
    // Drops welds made by a component, which have another father than themselves, and those that
    // hold something on this part.
    std::erase_if(welds, [&](int weld) {
        return models().GetFather(weld) != weld || std::ranges::any_of(models().GetConnection(weld).parts, hangsOnPart);
    });
    return welds;
}

std::string othersJoinedBy(int connector, const std::unordered_set<int>& copied) {  // " (GIRDER 130)"
    std::string others;
    for (const int part : models().GetConnection(connector).parts) {
        model::Value_t value;
        // Parts that were copied as well are not what the connector lacks, so they are left out of
        // the brackets.
        if (copied.contains(part) || !models().GetReportValue(part, "NAME", value)) continue;
        const auto* const name = std::get_if<std::string>(&value);
        others += (others.empty() ? " (" : ", ") + (name ? *name + ' ' : std::string()) + std::to_string(part);
    }
    return others.empty() ? others : others + ')';
}

std::vector<std::string> connectorsWithoutCopy(const Ids_t& objects, const Ids_t& copies) {
    static const std::map<int, const char*> labels{{DB_SCREW, "albl_Bolt"}, {DB_WELDING, "albl_Weld"}, {DB_JOINT, "albl_Connection"}};
    std::vector<std::string> names;
    const std::unordered_set<int> copied(objects.begin(), objects.end());
    const auto add = [&](int id) {
        const auto label = labels.find(models().dbGetObjectType(id));
        if (label == labels.end()) return;
        const std::string name = diaGetLabelText(label->second) + (" " + std::to_string(id)) + othersJoinedBy(id, copied);
        // After several copies the same connector turns up once for each round, but is named once.
        if (!std::ranges::count(names, name)) names.push_back(name);
    };
    for (size_t i = 0; i < copies.size(); ++i) {
        // Copies come in rounds of the whole list: with 3 objects copied twice, copy 4 belongs to
        // object 4 % 3 = 1. This holds only while both lists keep their order and the gaps stay in
        // as 0.
        const int id = objects[i % objects.size()];
        if (!copies[i])
            add(id);
        else
            std::ranges::for_each(weldsLostBy(id, copies[i]), add);
    }
    return names;
}

// A beam has come without the column at one of its ends, and the copy ends at another one there, or in the air.
void tellOfUnheld(const Ids_t& objects, const Ids_t& copies) {
    Ids_t apart, hanging;
    for (size_t i = 0; i < copies.size(); ++i) {
        const int original = objects[i % objects.size()];
        // Fewer components than the original has is the sign that a connection was left behind.
        // Copies that kept theirs need no look at their ends.
        if (!copies[i] || models().GetComponents(copies[i]).size() >= models().GetComponents(original).size()) continue;
        apart.push_back(copies[i]);
        if (model::objects::HangsOnOneEnd(copies[i], original)) hanging.push_back(copies[i]);
    }
    const auto isConnectable = [](int id) { return !jointConnectableParts({id}).empty(); };
    const Ids_t unheld = apart.empty() ? Ids_t() : model::objects::Unheld(apart, isConnectable);
    if (!unheld.empty()) msgShowWarning("copies_unheld", jointNamesOf(unheld));
    // A copy that is already named as unheld is not named again as hanging on one end.
    std::erase_if(hanging, [&unheld](int id) { return std::ranges::count(unheld, id) > 0; });
    if (!hanging.empty()) msgShowWarning("copies_hanging", jointNamesOf(hanging));
}

// One copy or move: sorts the entries into pieces, which it moves itself, and whole objects, which go to the transformation.
class Run_c {
public:
    using Transform_t = std::function<Ids_t(const Ids_t&)>;

    // `shift` moves the pieces; without one they stay.
    Run_c(bool isMove, std::optional<Vector_c> shift) : shift(isMove ? shift : std::nullopt), result{.isMove = isMove, .hasRun = true} {}

    cmdCopyMoveResult_t Do(const drSelection_t& selected, const Transform_t& transform) {
        // Made before the notes below, and given up at the end whether the change stayed or was
        // taken back.
        int before = models().CreateSavepoint();
        // The notes have to be taken while everything stands at its old place. Those that concern
        // moves alone get an empty selection when copying, so that they find nothing to tell.
        const cmdBarsInOpenings_c barsInOpenings(result.isMove ? selected : drSelection_t());
        const cmdBarsOfParts_c barsOfParts(result.isMove ? selected : drSelection_t());
        const cmdJointsLeft_c joints(result.isMove ? selected : drSelection_t());
        const cmdChangedBars_c bars(selected);
        const cmdSteelBeside_c steel(result.isMove ? cmdPartsOf(selected) : Ids_t(), cmdSteelBeside_c::MOVED);
        if (result.isMove) cmdNoteContacts(selected);
        if (!changeOrTakeBack(selected, transform, before)) {
            // The model is as it was by now. Pieces may have set isChanged before the failure, so
            // it is reset; hasRun stays true, which tells this from a refusal.
            tellWhyNot();
            result.isChanged = false;
        } else if (std::ranges::any_of(handles, isInvalidRebar)) {
            // The move stays, but this warning takes the place of the others. Handles are
            // collected for moves only, so copies don't come here.
            dia_warn_invalid_rebar_geometry();
        } else {
            barsInOpenings.Tell();
            barsOfParts.Tell();
            if (result.isMove) {
                bars.Tell();
                joints.Tell();
                steel.Tell();
            } else {
                bars.TellCopies(copies);
                // `whole` and `copies` must still match by position here, including the zeros;
                // result.objects has lost its zeros and can't be used for this.
                tellOfUnheld(whole, copies);
                model::objects::NoteCopies(whole, copies);
            }
            cmdBarsInOpenings_c::TellNew(copies);
            cmdTellBarsWithoutPart(copies);
            if (!result.isMove) {
                cmdTellCopiedStarters(copies);
                cmdTellCopiesWithoutLap(whole, copies);
            }
            cmdTellConnectorsLeftOut(whole, copies);
        }
        models().DeleteSavepoint(before);
        // A member isn't moved out on return without being told to, and the list of ids may be
        // long. The run has no result left afterwards.
        return std::move(result);
    }

private:
    void tellWhyNot() const {
        const auto isConnection = [](int id) { return models().dbGetObjectType(id) == DB_JOINT; };
        // The reasons are tried from the most certain to the general one: cancelled by the user, a
        // move of nothing but connections, connectors that found nothing to join, and then a plain
        // message that it was not done.
        const std::vector<std::string> leftOut = result.isMove ? std::vector<std::string>() : connectorsWithoutCopy(whole, copies);
        if (isCancelled)
            msgShowCancelled();
        else if (result.isMove && !whole.empty() && std::ranges::all_of(whole, isConnection))
            msgShowByMode("info", "connections_stay", msgPromptAndBell);
        else if (!leftOut.empty())
            msgShowTextByMode("info", "connectors_left_out", msgShortList(leftOut), msgPromptAndBell);
        else
            msgShowNumbered(msgNotCarriedOut, msgPromptAndBell);
    }

    static bool isInvalidRebar(const drSelected_s& entry) { return entry.type == SEL_REBAR && !models().IsRebarValid(entry.id); }

    static void takeBack(int savepoint) {
        // Has to live until the rollback has ended.
        const drTakingBack_c scope;
        models().RollbackToSavepoint(savepoint);
    }

    // Works in two stages. The change itself runs while component updates are held back; leaving
    // the inner block lets them run. Either stage can be cancelled, and both go back to the same
    // savepoint.
    bool changeOrTakeBack(const drSelection_t& selected, const Transform_t& transform, int before) {
        const Progress_c progress(result.isMove ? "albl_Moving_objects" : "albl_Copying_objects");
        const model::CancellableChange_c cancellable;
        // This assigns on purpose: tellWhyNot later reads the answer to say that the user stopped
        // it.
        const auto hasCancelled = [&] { return isCancelled = Progress_c::IsCancelled(); };
        {
            std::optional<model::ChangeBracket> buffering;  // components are made anew once, at its end
            if (!optOptions_c::Get().GetBool("QZ_DO_NOT_USE_MACRO_BUFFERING_IN_COPYING")) buffering.emplace();
            const bool isDone = [&] {
                const cnclShare_c share(50);
                return !hasCancelled() && change(selected, transform);
            }();
            if (hasCancelled() || !isDone) {
                takeBack(before);  // so that none of them runs for copies that go again
                return false;
            }
        }
        // Asked again because the components have run since the last look, at the end of the
        // bracket above.
        if (!hasCancelled()) return true;
        takeBack(before);
        return false;
    }

    static Ids_t idsOf(const drSelection_t& selected) {
        Ids_t ids;
        for (const drSelected_s& entry : selected) ids.push_back(entry.id);
        return ids;
    }

    bool change(const drSelection_t& selected, const Transform_t& transform) {
        // Must precede the first move, as it records what isn't to be dragged along by its
        // neighbours.
        const Ids_t dependants = result.isMove ? cmdPrepareMoveDependants(selected) : Ids_t();
        // Notes the state at the old place; Follow() below uses it after everything has moved.
        const model::objects::JointEnds_c endingThere(result.isMove ? idsOf(selected) : Ids_t());
        {
            const model::ObjectSet set;
            std::unordered_map<int, int> ends;  // of construction lines and circles: with both of them they move as a whole
            for (const drSelected_s& entry : selected) ends[entry.id] += entry.sub && isOfType(entry, SEL_LINE);
            for (const drSelected_s& entry : selected)
                if (!cmdHandleSubObjectEntry(entry) && (ends[entry.id] > 1 || !takeHandle(entry))) takeObject(entry);
            moveHandles();
        }
        // Not a failure: the message is shown, nothing is transformed, and the run ends with
        // isChanged still false.
        if (whole.empty() && handles.empty() && !hasBolts) msgShowNumbered(msgSelectObjectsFirst, msgPromptAndBell);
        // What has already moved through a handle or a point would else move a second time with
        // the whole objects. It has to go before takeJoints, which looks in this list for what
        // moves.
        std::erase_if(whole, [&](int id) { return isMovedOtherwise(id); });
        takeJoints();
        // Nothing may be added to or taken from `whole` after this, since the copies are matched
        // to it by position.
        std::ranges::sort(whole);
        // With no whole objects the transformation isn't called, so a run of handles and bolts
        // alone can't fail by its empty answer.
        if (const model::objects::CopyingByHand_c byHand; !whole.empty()) result.objects = transform(whole);
        // Taken before the zeros are erased below, to keep the places of those without a copy.
        if (!result.isMove) copies = result.objects;
        // Clears the record from cmdPrepareMoveDependants, so that later changes drag neighbours
        // along again.
        models().RecordMoving({});
        std::erase_if(result.objects, [&](int id) { return !id || (result.isMove && productmodel::RefuseLocked(id)); });
        // Fails if whole objects were given and none is left, or if moving a point has made a part
        // collapse. The caller then takes back the pieces as well.
        if ((!whole.empty() && result.objects.empty()) || std::ranges::any_of(ownersOfPoints, hasNoLength)) return false;
        // Only adds to the flag, as a bolt or handle may have set it while no whole object was
        // moved.
        result.isChanged |= !result.objects.empty();
        if (result.isChanged)
            for (const int id : dependants) models().UpdateDependant(id);
        endingThere.Follow();
        forJointsOfShares([](int copy, const auto& joint) { model::objects::LayCopiedJoint(copy, joint.first, joint.second); });
        const auto isPourBreak = [](int id) { return models().dbGetObjectType(id) == DB_POUR_BREAK; };
        // A break moved by its handle is in the selection but not in `whole`, so both are
        // searched. Without pours there is nothing to divide and the work is spared.
        if (result.isChanged && !productmodel::Structural().ObjectIds(DB_POUR_OBJECT).empty() &&
            (std::ranges::any_of(whole, isPourBreak) || std::ranges::any_of(selected, isPourBreak, &drSelected_s::id)))
            models().UpdatePours(0);
        // Comes after the pours are up to date, because it reads from them which breaks still part
        // something.
        if (!jointsOfShares.empty()) deleteIdleJoints();
        return true;
    }

    bool cmdHandleSubObjectEntry(const drSelected_s& entry) {  // single bolts
        db_bolt_s group;
        if (!entry.sub || !isOfType(entry, SEL_BOLT) || !models().ReadObjectRecord(entry.id, DB_SCREW, group)) return false;
        // With 4 bolts, sub 1 to 4 is a bolt, and 5 is left to takeHandle.
        if (entry.sub > std::ssize(group.positions)) return false;  // a handle of the group
        hasBolts = true;
        // Without a shift, as in a copy, a turn or a mirroring, the bolt stays and the user is
        // told. The entry still counts as dealt with, or the whole group would be taken in its
        // place.
        if (shift)
            result.isChanged |= models().MoveBolt(entry.id, entry.sub, *shift);
        else
            msgShowNumbered(msgNotCopiedAlone, msgPromptAndBell);
        return true;
    }

    bool takeHandle(const drSelected_s& entry) {
        // False sends the entry on to takeObject, which takes the object as a whole.
        if (!entry.sub || !models().CanMoveSubObject(entry.type) || entry.type == SEL_REFERENCE) return false;
        // When copying, a handle is passed over silently: it answers true without being noted, so
        // that its object isn't copied in full.
        if (result.isMove) {
            handles.push_back(entry);
            ownersOfHandles.insert(entry.id);
        }
        return true;
    }

    void takeObject(const drSelected_s& entry) {
        // The owner of a moved point is noted for two uses: it is kept out of the transformation,
        // and its length is checked afterwards.
        if (const int owner = result.isMove && isOfType(entry, SEL_POINT) ? ownerOf(entry.id) : 0) ownersOfPoints.insert(owner);
        // An object selected by several entries is taken once. takeJoints uses the same set, so a
        // break that the user has selected isn't added again.
        if (seen.insert(entry.id).second) whole.push_back(entry.id);
    }

    // Pour breaks go with the concrete that they divide, where all of it is moved. Copies are divided as what was copied, each for itself.
    void takeJoints() {
        struct Divided_s {
            std::set<int> parts[2];  // on either side
        };
        std::map<int, Divided_s> joints;
        for (const int id : productmodel::Structural().ObjectIds(DB_POUR_OBJECT)) {
            db_pour_s pour;
            if (!models().ReadObjectRecord(id, DB_POUR_OBJECT, pour)) continue;
            // A side of 1 puts the parts of the pour on the upper side alone, -1 on the lower side
            // alone, and 0 on both. The shorter of the two lists sets the end, so that neither is
            // read past it.
            for (size_t i = 0; i < std::min(pour.breaks.size(), pour.sides.size()); ++i)
                for (const int side : {-1, 1})
                    if (pour.sides[i] != -side) joints[pour.breaks[i]].parts[side > 0].insert(pour.parts.begin(), pour.parts.end());
        }
        const std::unordered_set<int> moved(whole.begin(), whole.end());
        for (const auto& [joint, divided] : joints) {
            Ids_t across;
            // The parts found on both sides are those that the break runs through. The
            // intersection needs sorted input, which std::set gives.
            std::ranges::set_intersection(divided.parts[0], divided.parts[1], std::back_inserter(across));
            // A break that runs through no part is not taken along; all_of alone would say yes to
            // an empty list.
            const bool isWhole = !across.empty() && std::ranges::all_of(across, [&](int part) { return moved.contains(part); });
            Outlines_t outlines;
            // Only a copy of some of the concrete gets outlines. If 1 of 2 divided parts is
            // copied, the break goes along with the outline through that one; if 1 of 2 is moved,
            // there are none and the break stays.
            for (const int part : isWhole || result.isMove ? Ids_t() : across)
                if (moved.contains(part)) std::ranges::move(model::objects::OutlinesOfJoint(joint, part), std::back_inserter(outlines));
            if ((!isWhole && outlines.empty()) || !seen.insert(joint).second) continue;
            whole.push_back(joint);
            // A break copied in full keeps its shape, so only the others are noted for being laid
            // anew.
            if (!isWhole) jointsOfShares.emplace(joint, std::move(outlines));
        }
    }

    // Goes through the copies that belong to a break of jointsOfShares and skips the zeros. The
    // slot itself is handed over, so that the action can set it to 0.
    template <class Do>
    void forJointsOfShares(Do&& act) {
        for (size_t i = 0; i < copies.size() && !jointsOfShares.empty(); ++i)
            if (const auto joint = jointsOfShares.find(whole[i % whole.size()]); copies[i] && joint != jointsOfShares.end())
                act(copies[i], *joint);
    }

    void deleteIdleJoints() {  // the copy may stand where the joint itself goes on to
        std::set<int> parting;
        for (const int id : productmodel::Structural().ObjectIds(DB_POUR_OBJECT))
            if (db_pour_s pour; models().ReadObjectRecord(id, DB_POUR_OBJECT, pour)) parting.insert(pour.breaks.begin(), pour.breaks.end());
        forJointsOfShares([&](int& copy, const auto&) {
            if (parting.contains(copy)) return;
            // The copy has to vanish from three places: the model, the result, and its slot in
            // `copies`. The slot becomes 0 instead of being erased, which would shift the pairs
            // behind it.
            models().DeleteObject(copy);
            std::erase(result.objects, copy);
            copy = 0;
        });
    }

    void moveHandles() {
        // A turn or mirroring has no shift, so the handles stay. Their objects are still left out
        // of the transformation.
        if (!shift) return;
        // Where one handle of an object is selected, it may stand for another one, depending on
        // the shift. With several selected, they are taken as given.
        for (drSelected_s& handle : handles)
            if (std::ranges::count(handles, handle.id, &drSelected_s::id) == 1)
                handle.sub = model::objects::MeantHandle(handle.id, handle.sub, *shift);
        // A copy, since `handles` is needed in full below and again in Do for the check of bars.
        drSelection_t waiting = handles;
        // With ends at 0 and 100 and a shift of 100, the first end is refused while the other
        // stands at 100. That one goes to 200 in the same pass, and the second pass brings the
        // first to 100.
        for (int pass = 0; pass < 2; ++pass)  // an end can't go where the other one still stands
            result.isChanged |= std::erase_if(waiting, [&](const drSelected_s& handle) {
                                    return models().MoveSubObject(handle.id, handle.sub, handle.type, *shift);
                                }) > 0;
        for (const drSelected_s& handle : handles) model::objects::BeginAtHandle(handle.id, handle.sub);
    }

    bool isMovedOtherwise(int id) const {
        // Three cases: a handle of the object was moved, one of its points was, or it is itself a
        // point of an object whose handle was moved.
        return ownersOfHandles.contains(id) || ownersOfPoints.contains(id) || ownersOfHandles.contains(ownerOf(id));
    }

    const std::optional<Vector_c> shift;
    cmdCopyMoveResult_t result;
    Ids_t whole, copies;  // each time all of them anew, 0 for those that got no copy
    drSelection_t handles;
    std::unordered_set<int> seen, ownersOfHandles, ownersOfPoints;
    using Outlines_t = std::vector<std::vector<Vector_c>>;
    std::map<int, Outlines_t> jointsOfShares;  // pour breaks of which only some concrete is copied, and how they go through that
    bool hasBolts = false, isCancelled = false;
};

// The model takes places in the work plane; a sketch has global ones.
Ids_t transformInSketch(const Ids_t& items, const cmdMovement_t& movement) {
    // The mirror plane is given by a point and an angle. A second point at distance 1 along that
    // angle makes the pair that the sketch takes.
    const Vector_c onMirror{movement.x, movement.y, 0}, along{std::cos(movement.radians), std::sin(movement.radians), 0};
    // The shift is a direction and must not pick up the origin of the work plane; the centre is a
    // place and must.
    const Vector_c by = geometry::DirectionToGlobal(movement.by), centre = geometry::ToGlobal(movement.axis[1]);
    const Vector_c mirror[] = {geometry::ToGlobal(onMirror), geometry::ToGlobal(onMirror + along)};
    return sketchCopyOrMoveItems(items, {.isMirrored = movement.kind == cmdMovement_t::Mirror,
                                         .isMoved = movement.kind == cmdMovement_t::Translate,
                                         .isTurned = movement.kind == cmdMovement_t::Rotate,
                                         .isCopied = !movement.isMove,
                                         .copies = movement.copies,
                                         .by = by,
                                         .mirror = {mirror[0], mirror[1]},
                                         .centre = centre,
                                         .radians = movement.radians});
}

Ids_t cmdCopyMoveByRotation(const Ids_t& objects, const cmdMovement_t& movement) {
    // The axis holds the tip first, while the model takes the foot first. Exchanging them would
    // reverse the sense of the turn.
    const auto& [tip, foot] = movement.axis;
    if (!movement.isMove) return models().RotateCopy(objects, foot, tip, movement.radians, movement.rise, movement.copies);
    // A move answers yes or no. The objects themselves stand for yes, and an empty list makes
    // change() fail. The same holds for the other moves.
    return models().RotateMove(objects, foot, tip, movement.radians) ? objects : Ids_t();
}

Ids_t transform(const Ids_t& objects, const cmdMovement_t& movement) {
    // An open sketch takes over each kind of movement, so nothing below is reached.
    if (models().GetCurrentSketch()) return transformInSketch(objects, movement);
    switch (movement.kind) {
        case cmdMovement_t::Mirror:
            // The number of copies isn't passed on for a mirroring.
            return models().Mirror(objects, movement.isMove ? model::MIRROR_MOVE : model::MIRROR_COPY, movement.x, movement.y,
                                   movement.radians);
        case cmdMovement_t::Rotate: return cmdCopyMoveByRotation(objects, movement);
        case cmdMovement_t::Translate:
            if (!movement.isMove) return models().CopyObjects(objects, movement.by, movement.copies);
            return models().MoveObjects(objects, movement.by) ? objects : Ids_t();
        default: return {};
    }
}

// Parts have no body much further out. Surveys come in the coordinates of the country, and go to the model from there.
double farthestFor(const drSelection_t& selected) {  // mm
    const auto isReference = [](const drSelected_s& entry) { return models().dbGetObjectType(entry.id) == DB_FOREIGN_OBJECT; };
    // One entry that is no reference is enough for the smaller limit. An empty selection gets the
    // larger one.
    return std::ranges::all_of(selected, isReference) ? 1e11 : 1e9;
}

bool staysInModel(const cmdMovement_t& m, double farthest) {
    // The lengths are added up without regard to direction, which can't come out less than the
    // real distance. A step of 6,000 with 200,000 copies gives 1.2e9 and is refused at 1e9. A
    // coordinate that isn't a number fails the comparison as well; the angle isn't in the sum and
    // is checked by itself.
    const double step = geometry::Length(m.by) + std::abs(m.rise);  // of each copy
    return step * std::max(m.copies, 1) + geometry::Length(m.axis[0]) + geometry::Length(m.axis[1]) + std::abs(m.x) + std::abs(m.y) <
               farthest &&
           std::isfinite(m.radians);
}

cmdCopyMoveResult_t cmdCopyMoveObjects(const drSelection_t& selected, const cmdMovement_t& movement) {
    // Only a translation has one shift for the pieces; in a turn it would depend on where each one
    // lies.
    const auto shift = movement.kind == cmdMovement_t::Translate ? std::optional(movement.by) : std::nullopt;
    return Run_c(movement.isMove, shift).Do(selected, [&](const Ids_t& objects) { return transform(objects, movement); });
}

}  // namespace

bool cmdRemoveAnalysisNodes(drSelection_t& selected) {
    // The answer is about the list as it came: it is true even if the removal leaves nothing.
    if (selected.empty()) return false;
    std::erase_if(selected, [](const drSelected_s& entry) { return sel_is_made_for_analysed_part(entry.id); });
    return true;
}

void cmdReplacePartHandlesByPoints(drSelection_t& selected) {
    for (drSelected_s& entry : selected)
        if (const int point = entry.type == SEL_PART && entry.sub ? cmdReadPartHandlePoint(entry.id, entry.sub) : 0; point > lastReservedId)
            entry = {point, 0, SEL_POINT};
}

Ids_t cmdPartsOf(const drSelection_t& selected) {
    Ids_t parts;
    // Gives one id for each entry, in their order, with repeats kept and 0 for a point without an
    // owner.
    for (const drSelected_s& entry : selected) parts.push_back(isOfType(entry, SEL_POINT) ? ownerOf(entry.id) : entry.id);
    return parts;
}

void cmdNoteContacts(const drSelection_t& moving) { model::objects::NoteContactsOf(cmdPartsOf(moving)); }

void cmdTellConnectorsLeftOut(const Ids_t& objects, const Ids_t& copies) {
    const std::vector<std::string> names = connectorsWithoutCopy(objects, copies);
    if (!names.empty()) msgShowWarning("connectors_left_out", msgShortList(names));
}

cmdCopyMoveResult_t cmdCopyMoveSelected(const drSelection_t& selected, const cmdMovement_t& movement) {
    // hasRun stays false in this answer, by which callers know that nothing was tried.
    const cmdCopyMoveResult_t refused{.isMove = movement.isMove};
    if (!staysInModel(movement, farthestFor(selected))) {
        msgShowByMode("message", "too_far_away", msgPromptAndBell);
        return refused;
    }
    // The product is worked out in the wider type of std::ssize. 1,001 copies of 1,000 objects
    // make 1,001,000 and are refused; a single copy of a large selection is let through.
    if (!movement.isMove && movement.copies > 1 && movement.copies * std::ssize(selected) > mostCopies) {
        msgShowByMode("message", "too_many_copies", msgPromptAndBell);
        return refused;
    }
    Ids_t objects;
    for (const drSelected_s& entry : selected) objects.push_back(entry.id);
    int code = 0;
    // The validator sets `code` when it refuses, and the lines below choose the report by it.
    if (int_command_validator_Validate(funCommandValidator_c::COPY_MOVE, objects, code)) return cmdCopyMoveObjects(selected, movement);
    cmdCheckEditableObjects(code);
    if (constexpr int pourObjects = 2; code == pourObjects) das_sendmessage("INTERRUPT");
    return refused;
}

cmdCopyMoveResult_t cmdCopyMoveBetweenPlanes(const drSelection_t& selected, const Vector_c (&points)[6], bool isMove) {
    if (!std::ranges::all_of(points, [farthest = farthestFor(selected)](const Vector_c& p) { return geometry::Length(p) < farthest; })) {
        msgShowByMode("message", "too_far_away", msgPromptAndBell);
        return cmdCopyMoveResult_t{.isMove = isMove};
    }
    // Handles can't follow a change of system, so they get the way from the first origin to the
    // second, while whole objects go by all six points.
    return Run_c(isMove, points[3] - points[0]).Do(selected, [&](const Ids_t& objects) {
        if (!isMove) return models().CopyByPlanes(objects, points);
        return models().MoveByPlanes(objects, points) ? objects : Ids_t();
    });
}
