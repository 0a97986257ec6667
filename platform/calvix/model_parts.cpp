// Parts and loads of an analysis model, and what the analysis knows about each part.

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>

#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/objects/movement.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/store/follow_up.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace analysis {

namespace {

// The five load types, which together with DB_PART make up what an analysis model can hold. Ids of
// parts and loads travel in the same lists, and this tells them apart wherever such a list is
// sorted out.
bool isLoad(int type) {
    return type == DB_POINT_LOAD || type == DB_LINE_LOAD || type == DB_AREA_LOAD || type == DB_UNIFORM_LOAD || type == DB_TEMPERATURE_LOAD;
}

// An id that isn't in the store has type 0, so that a comparison with a wanted type also tells
// whether the object exists.
int typeOf(int id) {
    const model::store::Object_s* row = db().Find(id);
    return row ? row->type : 0;
}

// A brace that rises from the foot of a column, or from another one to its head, doesn't carry it, though its box lies there.
bool runsBelow(const std::vector<Vector_c>& axis, const model::ProfileSize_s& size, const Vector_c& foot) {
    // Only a straight axis of two points can be judged by its slope. For others the box that found
    // them has to do.
    if (axis.size() != 2) return true;
    const Vector_c run = axis[1] - axis[0], flat{run.x, run.y, 0};
    const double length = geometry::Length(flat), rise = std::abs(run.z), reach = std::max(size.height, size.width) + 50;
    if (length < rise / 10) return true;  // upright
    // The foot is projected onto the axis in plan and held between its ends. Over a run of 4000
    // along x, a foot 1000 from the start gives 0.25. Vertical parts have left above, as their
    // length in plan is zero.
    const double place = std::clamp(geometry::Dot(foot - axis[0], flat) / (length * length), 0.0, 1.0);
    const Vector_c at = axis[0] + run * place;
    // It doesn't count if it passes beside the foot, or above it, by more than its larger section
    // size plus 50.
    if (std::hypot(at.x - foot.x, at.y - foot.y) > reach || at.z > foot.z + reach) return false;
    const Vector_c& low = axis[run.z > 0 ? 0 : 1];
    // A part that rises by less than a quarter of its length in plan counts as running below. A
    // steeper one counts only if its low end is away from the foot, since a brace that starts
    // there is held at the same point itself.
    return rise < length / 4 || geometry::Distance(low, at) > reach;
}

// Keeps the list sorted and free of duplicates, on which the binary searches and the set
// operations on parts and loads depend. False means that the id was there already.
bool insert(Ids_t& sorted, int id) {
    const auto place = std::ranges::lower_bound(sorted, id);
    if (place != sorted.end() && *place == id) return false;
    sorted.insert(place, id);
    return true;
}

bool erase(Ids_t& sorted, int id) {
    const auto place = std::ranges::lower_bound(sorted, id);
    if (place == sorted.end() || *place != id) return false;
    sorted.erase(place);
    return true;
}

// A method other than ALL and WORK_AREA reads the selection in wantedBy, so SELECTED and
// SELECTED_2 give the same there.
enum CreationMethod_e { ALL = 1, WORK_AREA = 2, SELECTED_PARTS = 3, SELECTED = 4, SELECTED_2 = 11 };

// The parts in a component, also in one inside another. The plates of connections are no members.
void addInsideOf(int component, bool withPlates, Ids_t& ids) {
    for (const int id : state().model->GetChildren(component)) {
        const int type = typeOf(id);
        if (type == DB_JOINT || type == DB_MACRO) addInsideOf(id, withPlates, ids);
        if (type == DB_PART && (withPlates || !state().model->IsPlate(id))) ids.push_back(id);
    }
}

// Gathers candidates by the method and filters them once at the end. The result is in no certain
// order and may hold an id twice, as when a part is selected together with its component;
// insertion by AddObjects copes with both.
Ids_t wantedBy(int method, bool withPlates = false) {
    Ids_t ids;
    AnalysisCB_i* application = callbacks();
    if (method == ALL) {
        ids = db().Ids();
    } else if (method == WORK_AREA) {
        geometry::Extrema_c area;
        Vector_c low, high;
        // Without a view there is no work area, and the result stays empty.
        if (application && application->GetViewCamera(low, high)) {
            area.Add(low);
            area.Add(high);
            ids = state().model->ObjectsInBox(area);
            // Loads are looked up type by type and judged by their first point alone: one that
            // only reaches into the area isn't taken.
            for (const int type : {DB_POINT_LOAD, DB_LINE_LOAD, DB_AREA_LOAD, DB_UNIFORM_LOAD, DB_TEMPERATURE_LOAD})
                for (const int id : db().Ids(type))
                    if (const auto* load = db().Get<db_load_s>(id); load && !load->points.empty() && area.Contains(load->points[0]))
                        ids.push_back(id);
        }
    } else if (application) {
        // The selection is read through a cursor, which has to go back to the start before the
        // first fetch.
        application->ResetSelectCursor();
        for (int id = 0, type = 0, sub = 0; application->FetchNextSelected(&id, &type, &sub);) {
            if (typeOf(id) == DB_JOINT || typeOf(id) == DB_MACRO) addInsideOf(id, withPlates, ids);
            if (method != SELECTED_PARTS || typeOf(id) == DB_PART) ids.push_back(id);
        }
    }
    // Components that were pushed along with their parts fall out here, as do objects that stand
    // beside the model.
    std::erase_if(ids, [](int id) { return (typeOf(id) != DB_PART && !isLoad(typeOf(id))) || productmodel::IsBesideModel(id); });
    return ids;
}

// On an analysis part: at which of its ends the library has found the ground, 1 start, 2 end, 0 neither. As long as its supports are so,
// what is built or taken away below it changes them. Else a user has decided.
constexpr char groundAttribute[] = "__ground";
// groundOf gives 0 to 3, so this mark never equals a finding and isGroundKnown is false for it.
constexpr int layingDown = 4;  // in its place: it is a beam as long as it lies, and a column when it stands
// Each end with a support adds its bit: both together give 3, a support at the end alone 2.
int groundOf(const db_analysis_part_s& part) { return (part.start.kind ? 1 : 0) + (part.end.kind ? 2 : 0); }
std::optional<model::store::Value_t> knownGroundOf(const db_analysis_part_s& part) {
    const model::store::Object_s* row = db().Find(part.id);
    const model::store::Value_t* value = row ? row->Attribute(groundAttribute) : nullptr;
    return value ? std::optional(*value) : std::nullopt;
}
// The kept finding must match the present supports. If 1 was kept and a user frees the start,
// groundOf gives 0, the two differ, and the library leaves the supports alone from then on. A part
// without the attribute is never known.
bool isGroundKnown(const db_analysis_part_s& part) { return knownGroundOf(part) == model::store::Value_t(groundOf(part)); }
// To be called after supports were changed by the library, or the old number would make them look
// like a user's decision. With isKnown false no value is passed.
void keepGround(const db_analysis_part_s& part, bool isKnown = true) {
    db().SetAttribute(part.id, groundAttribute, isKnown ? std::optional(model::store::Value_t(groundOf(part))) : std::nullopt);
}

// Stored as numbers in analysisClass, where plates have 5 from classByShape.
enum Class_e { COLUMN = 1, BEAM = 2, WALL = 3, SECONDARY = 99 };

// With up of length 1, the limit of 0.7 allows a lean of about 45 degrees, in either direction. A
// run of {3000, 0, 4000} is 5000 long and rises 4000, more than 3500, so it is upright.
bool isUpright(const std::vector<Vector_c>& axis, const Vector_c& up = {0, 0, 1}) {  // it may lean
    const Vector_c run = axis.back() - axis.front();
    return std::abs(geometry::Dot(run, up)) >= 0.7 * geometry::Length(run);
}

// Where columns stand on the ground: nothing that belongs to the frame is below them.
class Ground_c {
public:
    // An instance remembers which parts are on the ground. It serves one pass over a building that
    // stays the same meanwhile, so make a new one after geometry or the parts of the frame have
    // changed.
    explicit Ground_c(AnalysisModel_i& of) : frame(of) {}

    // 0 start, 1 end, -1 neither. wasGrounded: only what surely carries takes the support away
    int EndOf(int part, bool wasGrounded = false) {
        // Heights and slopes are compared with the vertical, so the points have to come in global
        // coordinates, whatever system is current.
        const geometry::SystemScope global{geoTransformation_t()};
        const std::vector<Vector_c> axis = library.GetAxisPoints(part);
        if (axis.size() < 2 || !isUpright(axis)) return -1;
        const bool startIsLow = axis.front().z <= axis.back().z;
        // The helpers below read these fields, so they must be set before the first search.
        column = part;
        foot = startIsLow ? axis.front() : axis.back();
        mustBeSure = wasGrounded;
        constexpr double next = 100, throughSlab = 1000;  // a slab or a base plate hands on to what lies below it
        // If nothing lies within 100 below the foot, the deeper search is skipped and a beam 600
        // down doesn't count. If something does, it is taken to hand on the load, and parts down
        // to 1000 are looked at.
        const Ids_t touched = Under(next), below = touched.empty() ? Ids_t() : Under(throughSlab);
        // Has to be known before Carries is asked, as a lying beam beside a footing doesn't hold
        // the column.
        standsOnFooting = std::ranges::any_of(touched, IsFooting);
        const auto carries = [this](int id) { return Carries(id); };
        const auto isFloor = [this](int id) { return IsFloor(id); };
        const bool isHeld = std::ranges::any_of(below, carries) || std::ranges::any_of(touched, isFloor) || HangsInTheAir(touched);
        return isHeld ? -1 : startIsLow ? 0 : 1;
    }

private:
    // The box ends 5 below the foot, so a part has to reach lower than that to be found.
    Ids_t Under(double depth) const { return Between(-depth, -5); }
    Ids_t Between(double low, double high) const {  // above the foot
        geometry::Extrema_c box;
        box.Add(foot + Vector_c{-50, -50, low});
        box.Add(foot + Vector_c{50, 50, high});
        Ids_t ids = library.ObjectsInBox(box);
        std::erase_if(ids, [this](int id) { return id == column || typeOf(id) != DB_PART; });
        return ids;
    }
    // A post that ends flush with the underside of a beam, as at the tip of a cantilever: others hold that beam, and at most a plate closes
    // the post.
    bool HangsInTheAir(const Ids_t& touched) {
        // Also true if nothing is below at all: a post that ends in free air is tested as well as
        // one closed by a thin plate.
        if (!std::ranges::all_of(touched, [this](int id) { return library.IsPlate(id) && !library.IsConcrete(id); })) return false;
        constexpr double flush = 50;
        // The beam has to lie beside the foot with its underside less than 50 below it, and
        // something else must hold it. If the beam is itself on the ground, the post isn't
        // hanging.
        return std::ranges::any_of(Between(0, flush), [this](int id) {
            const std::vector<Vector_c> axis = library.GetAxisPoints(id);
            geometry::Extrema_c box;
            return axis.size() > 1 && IsOfFrame(id) && lies(axis) && library.GetExtrema(id, 3, box) && box.min.z > foot.z - flush &&
                   !IsOnGround(id);
        });
    }
    // The rise may be up to a quarter of the length along the slope, about 14 degrees.
    static bool lies(const std::vector<Vector_c>& axis) {  // as ground beams, and those of a ramp
        const Vector_c run = axis.back() - axis.front();
        return std::abs(run.z) <= geometry::Length(run) / 4;
    }
    // The tens of kind give the group, so 31 and 34 are both pads.
    static bool IsFooting(int id) {
        const auto* part = db().Get<db_part_s>(id);
        constexpr int pad = 3, strip = 4;
        return part && (part->kind / 10 == pad || part->kind / 10 == strip);
    }
    // Concrete that the frame doesn't hold counts only below a concrete column. A steel column is
    // then taken to stand on it as on the ground.
    bool IsOfFrame(int id) const {  // not footings, plates and slabs, nor concrete that the frame doesn't include
        const bool isPlate = library.IsContourPlate(id) || (library.IsPlate(id) && !library.IsConcrete(id));  // 400*400 is a column
        return typeOf(id) == DB_PART && !IsFooting(id) && !isPlate && !library.IsItem(id) &&
               (frame.HasPart(id) || !library.IsConcrete(id) || library.IsConcrete(column));
    }
    // A part that has no analysis part in this frame is no wall, whatever its shape.
    bool IsWall(int id) const {
        const auto* const part = db().Get<db_analysis_part_s>(frame.FindPart(id));
        return part && part->analysisClass == WALL;
    }
    bool Carries(int id) {
        if (!IsOfFrame(id) || (IsWall(id) && IsOnGround(id))) return false;  // such walls hold nothing in the calculation
        const std::vector<Vector_c> axis = library.GetAxisPoints(id);
        // IsOfFrame comes first, because it makes sure that id is a part whose profile can be
        // read.
        if (!runsBelow(axis, model::GetProfileSize(db().Get<db_part_s>(id)->profile), foot)) return false;
        // A part without an axis of two points carries a new column, but isn't sure enough to take
        // a support away from one that has it.
        if (axis.size() < 2) return !mustBeSure;
        const Vector_c run = axis.back() - axis.front();
        const auto isAtFoot = [this](const Vector_c& end) { return std::hypot(end.x - foot.x, end.y - foot.y) < 300; };
        // Ends within 300 of the foot in plan speak for a ground beam that starts at the column. A
        // beam that passes on both sides is taken to carry even if it seems to be on the ground,
        // unless the column stands on a footing.
        const bool mayHang = !mustBeSure && !isAtFoot(axis.front()) && !isAtFoot(axis.back());  // it may be the chord of a truss
        if (lies(axis) && (standsOnFooting || (!mayHang && IsOnGround(id)))) return false;
        constexpr double shearKey = 300;
        // To take away a support that was found before, a part must belong to the frame and be
        // longer than 300, so that a short stub under a base plate doesn't do it.
        return !mustBeSure || (frame.HasPart(id) && geometry::Length(run) > shearKey);
    }
    bool IsFloor(int id) {  // a slab that parts of the frame lie below; columns that pass it have their own ground
        geometry::Extrema_c slab;
        if (!(library.IsPlate(id) || library.IsContourPlate(id)) || !library.GetExtrema(id, 3, slab)) return false;
        constexpr double leastWidth = 1500;  // smaller ones are base plates
        if (std::min(slab.max.x - slab.min.x, slab.max.y - slab.min.y) < leastWidth) return false;
        // The box of the slab becomes the space beneath it, so the top is set before the bottom
        // moves. With its underside at 2800, it reaches from 1800 to 2750.
        slab.max.z = slab.min.z - 50;
        slab.min.z -= 1000;
        return std::ranges::any_of(library.ObjectsInBox(slab), [&](int other) {
            geometry::Extrema_c box;
            // Only what ends no higher than the foot holds the slab for this column; columns that
            // go through it to higher levels don't count.
            return other != column && Carries(other) && library.GetExtrema(other, 3, box) && box.max.z < foot.z + 5;
        });
    }

    // The box of a part as far as about the height of the foot: what holds the upper end of a ramp doesn't hold the lower one.
    bool BoxNearFoot(int part, geometry::Extrema_c& box) const {
        if (!library.GetExtrema(part, 3, box)) return false;
        const std::vector<Vector_c> axis = library.GetAxisPoints(part);
        constexpr double near = 500;
        const double top = foot.z + near;
        // Only a straight part that crosses the limit, 500 above the foot, is cut. The others keep
        // their whole box, also those that lie wholly above.
        if (axis.size() != 2 || std::max(axis[0].z, axis[1].z) <= top || std::min(axis[0].z, axis[1].z) >= top) return true;
        const Vector_c &low = axis[axis[0].z < axis[1].z ? 0 : 1], &high = axis[axis[0].z < axis[1].z ? 1 : 0];
        // For a ramp from 0 to 2000 with the foot at 0, the limit is 500 and the cut a quarter of
        // the way up. The other three quarters are gone, and the box shrinks by them on the side
        // to which the ramp rises.
        const Vector_c cut = low + (high - low) * ((top - low.z) / (high.z - low.z)), gone = high - cut;
        (gone.x > 0 ? box.max.x : box.min.x) -= gone.x;
        (gone.y > 0 ? box.max.y : box.min.y) -= gone.y;
        box.max.z -= gone.z;
        return true;
    }
    // Nothing of the frame holds it from below, nor the beams that it meets.
    bool IsOnGround(int beam) {
        // Findings are shared by feet at the same rounded height only, because BoxNearFoot cuts
        // the parts by that height.
        std::set<int>& known = onGround[std::lround(foot.z)];
        std::set<int> seen{beam};
        // Walks from part to part through those that touch. It ends with false at the first one
        // that reaches well below, and with true when no more are open.
        for (Ids_t open{beam}; !open.empty();) {
            const int part = open.back();
            open.pop_back();
            // A part that was found on the ground before settles the answer, and the walk needn't
            // be repeated from there.
            if (known.contains(part)) break;
            geometry::Extrema_c box, other;
            if (!BoxNearFoot(part, box)) continue;
            geometry::Extrema_c around = box;
            // Parts up to 100 apart count as meeting, since modelled ends seldom touch exactly.
            around.Grow(100);
            for (const int id : library.ObjectsInBox(around)) {
                constexpr double step = 500;
                if (typeOf(id) != DB_PART || seen.contains(id) || !IsOfFrame(id) || !library.GetExtrema(id, 3, other)) continue;
                const bool isWallBelow = IsWall(part) && IsWall(id) && other.max.z < box.min.z + step;
                // A neighbour whose bottom is more than 500 lower holds the part from below: with
                // a beam at 0, a column that starts at -3000 ends the walk. A wall on top of
                // another wall is let through, so that the lower one is examined in turn.
                if (other.min.z < box.min.z - step && !isWallBelow) return false;
                // Parts that rise more than 500 above this one, such as columns standing on it,
                // aren't followed: what holds them higher up says nothing about the beam.
                if (other.max.z < box.max.z + step) {
                    seen.insert(id);
                    open.push_back(id);
                }
            }
        }
        // Reached only if the ground was found, so the set never holds a part for which the answer
        // was no.
        known.merge(seen);
        return true;
    }

    AnalysisModel_i& frame;
    model::Model_i& library = *state().model;
    // This and the next three fields describe the column that EndOf was last asked about; onGround
    // stays from one call to the next.
    int column = 0;
    Vector_c foot;
    bool mustBeSure = false;
    bool standsOnFooting = false;
    std::map<long, std::set<int>> onGround;  // by the height of the foot: known so far
};

// Plates are tested first, so an upright plate isn't taken for a column.
int classByShape(int part) {
    model::Model_i& library = *state().model;
    constexpr int plate = 5;
    return library.IsPlate(part) || library.IsContourPlate(part) ? plate : library.IsColumn(part) ? COLUMN : BEAM;
}

// What kind of part it is follows from its shape. The application gives it the rest, also what was set for it among the part defaults.
bool createDefaults(AnalysisModel_i& frame, int physicalPart, Ground_c& ground) {
    // Refusing a part that has one already keeps a single analysis part for each physical part in
    // a model. To make it anew, the old one must be erased first.
    if (!frame.GetId() || typeOf(physicalPart) != DB_PART || frame.FindPart(physicalPart)) return false;
    model::Model_i& library = *state().model;
    db_analysis_part_s part;
    part.analysisModel = frame.GetId();
    part.part = physicalPart;
    const bool plate = library.IsPlate(physicalPart) || library.IsContourPlate(physicalPart);
    const bool column = library.IsColumn(physicalPart);
    const std::string secondary = frame.GetSecondaryFilter();
    const bool isSecondary = !secondary.empty() && call(state().callbacks.passesFilter, secondary, physicalPart);
    part.analysisClass = isSecondary ? SECONDARY : classByShape(physicalPart);
    // A part whose father isn't itself belongs to something larger. Concrete is left out of this,
    // so its plates stay in the calculation.
    const bool isOfConnection = library.GetFather(physicalPart) != physicalPart && !library.IsConcrete(physicalPart);
    if (plate && isOfConnection && !library.IsContourPlate(physicalPart)) part.analysisType = ANALYSIS_IGNORED;  // end plates, stiffeners
    if (column) {
        const int grounded = ground.EndOf(physicalPart);
        // EndOf gives 0 or 1 for the end that stands and -1 for neither, so at most one end gets a
        // support.
        part.start.kind = grounded == 0;
        part.end.kind = grounded == 1;
    }
    // The id has to be in the record before keepGround, which writes its attribute to that id.
    const int made = part.id = db().Insert(part);
    // Kept before the defaults are applied: if those change a support, it no longer matches the
    // finding and is treated as decided by the user.
    if (made && column) keepGround(part);
    if (made && state().partDefaults) state().partDefaults(made, true);
    return made;
}

// A column that its user has laid down is a beam from then on, and has no ground that the library has found.
void followShape(const db_analysis_part_s& stored) {
    const std::optional<model::store::Value_t> known = knownGroundOf(stored);
    if (!known) return;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> axis = state().model->GetAxisPoints(stored.part);
    const bool isLaidDown = stored.analysisClass == COLUMN && axis.size() > 1 && !isUpright(axis);
    // Only a beam with the mark of laying down becomes a column again. One that was made a beam in
    // another way stays so.
    const bool isSetUp = stored.analysisClass == BEAM && known == model::store::Value_t(layingDown) && state().model->IsColumn(stored.part);
    if (!isLaidDown && !isSetUp) return;
    db_analysis_part_s part = stored;
    if (isLaidDown) {
        part.analysisClass = BEAM;
        // To be asked before the supports are taken off, for afterwards they would no longer match
        // the finding. Supports that a user has set stay on the beam.
        const bool isOfLibrary = isGroundKnown(part);
        for (db_end_condition_s* end : {&part.start, &part.end})
            if (isOfLibrary && end->kind) {
                end->kind = 0;
                end->connection = {};
            }
        if (db().Update(part)) db().SetAttribute(part.id, groundAttribute, layingDown);
    } else {
        part.analysisClass = COLUMN;
        // Without supports the finding 0 is kept, and standOnGround goes on to look for the
        // ground. With supports set on the beam, no finding is kept and they remain.
        if (db().Update(part)) keepGround(part, !groundOf(part));
    }
}

void standOnGround(AnalysisModel_i& frame) {
    Ground_c ground(frame);
    for (const int id : frame.GetAnalysisParts()) {
        if (model::CancellableChange_c::IsCancelled()) return;
        const auto* found = db().Get<db_analysis_part_s>(id);
        // Frozen parts keep the supports they had, and analysis parts whose physical part is gone
        // can't be examined.
        if (!found || found->physicalFrozen || !db().Find(found->part)) continue;
        followShape(*found);
        // Read again, since followShape may have stored another class and other supports.
        found = db().Get<db_analysis_part_s>(id);
        if (!isGroundKnown(*found)) continue;
        // A column that had a support loses it only to something that surely carries. This keeps
        // the support from coming and going with doubtful parts nearby.
        const int grounded = ground.EndOf(found->part, groundOf(*found) != 0);
        db_analysis_part_s part = *found;
        // Each end is compared with what it should be: for grounded 1 the start gets 0 and the end
        // 1. An end that is right already keeps its connection.
        for (const int end : {0, 1})
            if (db_end_condition_s& condition = end ? part.end : part.start; condition.kind != (grounded == end)) {
                condition.kind = grounded == end;
                condition.connection = {};
            }
        // Nothing is written if the supports are the same, so that a refresh without changes
        // doesn't touch the store.
        if (groundOf(part) != groundOf(*found) && db().Update(part)) keepGround(part);
    }
}

}  // namespace

bool AnalysisModel_i::AddSelected(int update) { return AddObjects(wantedBy(GetCreationMethod()), update); }

// Tells whether anything was added or removed since the last time it was asked, and clears the
// flag with the same step.
bool AnalysisModel_i::CompleteAdd(int update) {
    if (update) Update();
    return std::exchange(data->modified, false);
}

// Plates inside selected components are included here, unlike on adding, so that those which got
// into the model can be removed with their component.
bool AnalysisModel_i::RemoveSelected() { return RemoveObjects(wantedBy(SELECTED, true), false); }
bool AnalysisModel_i::CompleteRemove() { return std::exchange(data->modified, false); }

// The contents are settled first, then the ground and the frame. CompleteAdd comes last and only
// clears the modified flag, so that a new model doesn't count as changed.
bool AnalysisModel_i::CompleteCreation() {
    if (GetCreationMethod() == WORK_AREA) TakeWanted();
    Refresh();
    CompleteAdd(0);
    return true;
}

// A model of everything follows the building model; the others hold what was put into them.
bool AnalysisModel_i::Refresh() {
    if (!GetPhysicalFrozen()) {
        const model::store::FollowUpScope_c apart(db());
        // Parts are taken before the ground is looked for, because what carries a column depends
        // on what the frame holds. A physically frozen model skips both and is only updated.
        if (GetCreationMethod() == ALL) TakeWanted();
        standOnGround(*this);
    }
    return Update();
}

Ids_t AnalysisModel_i::GetWanted() {
    Ids_t wanted = wantedBy(GetCreationMethod());
    // The filter applies to parts alone; loads pass whatever it says.
    if (const std::string filter = GetModelFilter(); !filter.empty() && state().callbacks.passesFilter)
        std::erase_if(wanted, [&](int id) { return typeOf(id) == DB_PART && !state().callbacks.passesFilter(filter, id); });
    // Comparison with what is held and the set differences need both sides in order.
    std::ranges::sort(wanted);
    return wanted;
}

bool AnalysisModel_i::HoldsWhatIsWanted() {
    if (GetCreationMethod() != ALL || GetPhysicalFrozen()) return true;
    Ids_t held;
    // Parts and loads are each sorted, so merging gives one sorted list that can be compared
    // directly.
    std::ranges::merge(GetParts(), GetLoads(), std::back_inserter(held));
    return held == GetWanted();
}

void AnalysisModel_i::TakeWanted() {
    if (!GetId()) return;
    const Ids_t wanted = GetWanted();
    Ids_t gone;
    // Parts and loads that are held but no longer wanted. With 3, 5, 8 held and 3, 8, 9 wanted, 5
    // goes and 9 comes.
    std::ranges::set_difference(GetParts(), wanted, std::back_inserter(gone));
    std::ranges::set_difference(GetLoads(), wanted, std::back_inserter(gone));
    // Removal comes first, so that the ground of new columns is searched for in a frame without
    // the parts that leave.
    RemoveObjects(gone, false);
    AddObjects(wanted, false);
}

bool AnalysisModel_i::AddObjects(const Ids_t& ids, bool update) {
    bool added = false;
    Ids_t parts;
    for (const int id : ids) {
        if (isLoad(typeOf(id)) && !HasLoad(id))
            added |= insert(data->Write().loads, id);
        else if (typeOf(id) == DB_PART && !HasPart(id) && GetId() && insert(data->Write().parts, id))
            parts.push_back(id);
    }
    // One instance serves all new parts, so that what is found about a ground beam needn't be
    // found again for the next column.
    Ground_c ground(*this);
    for (size_t seen = 0; const int id : parts) {  // only now: what a column stands on may come after it
        if (model::CancellableChange_c::IsCancelled(++seen, parts.size())) break;
        createDefaults(*this, id, ground);
        added = true;
    }
    if (!added) return false;
    data->modified = true;
    // The change is committed before the callbacks, which report the new counts.
    Commit();
    call(state().callbacks.partCount, GetId(), static_cast<int>(GetParts().size()));
    call(state().callbacks.loadCount, GetId(), static_cast<int>(GetLoads().size()));
    if (update) Update();
    return true;
}

bool AnalysisModel_i::RemoveObjects(const Ids_t& ids, bool update) {
    bool removed = false;
    for (const int id : ids) {
        if (!HasPart(id) && !HasLoad(id)) continue;
        // An id is either a part or a load, so the second erase runs only if the first one finds
        // nothing.
        removed |= erase(data->Write().parts, id) || erase(data->Write().loads, id);
        // The analysis part goes with its physical part, and with it the supports and design
        // values that were set.
        if (const int part = FindPart(id)) db().Erase(part);
    }
    if (!removed) return false;
    data->modified = true;
    Commit();
    call(state().callbacks.partCount, GetId(), static_cast<int>(GetParts().size()));
    call(state().callbacks.loadCount, GetId(), static_cast<int>(GetLoads().size()));
    if (update) Update();
    return true;
}

bool AnalysisModel_i::CreateDefaultsFor(int physicalPart) {
    Ground_c ground(*this);
    return createDefaults(*this, physicalPart, ground);
}

// The whole model is updated once, as soon as one of the parts turns out to belong to it.
bool AnalysisModel_i::UpdateParts(const Ids_t& parts) {
    return std::ranges::any_of(parts, [this](int id) { return HasPart(id); }) && Update();
}

bool AnalysisModel_i::RecreateParts(const Ids_t& parts) {
    bool done = false;
    for (size_t seen = 0; const int id : parts) {
        if (model::CancellableChange_c::IsCancelled(++seen, parts.size())) break;
        if (!HasPart(id)) continue;
        // createDefaults refuses a part that still has an analysis part. What a user has set on
        // the old one is lost with it.
        if (const int old = FindPart(id)) db().Erase(old);
        done |= CreateDefaultsFor(id);
    }
    return done;
}

// Gives both a revision that belongs to no built state. As soon as the frame has a real one again,
// the two differ and Loads() spreads the loads anew.
void AnalysisModel_i::Reset() { data->frameRevision = data->loadsRevision = ~uint64_t(0); }

bool AnalysisModel_i::ReapplySecondaryFilter() {  // without one: small parts between two others don't carry
    bool changed = false;
    const std::string filter = GetSecondaryFilter();
    if (!GetSecondaryAutodetect() && filter.empty()) return false;
    for (const int id : GetAnalysisParts()) {
        const auto* found = db().Get<db_analysis_part_s>(id);
        const auto* assembly = found ? db().Find(found->part) : nullptr;
        if (!assembly) continue;
        const bool plate = state().model->IsPlate(found->part) || state().model->IsContourPlate(found->part);
        const int owner = state().model->GetAssemblyOf(found->part);
        // A plate within an assembly whose main part is another one.
        const bool isSmall = plate && owner && state().model->GetMainPart(owner) != found->part;
        const bool secondary = filter.empty() ? isSmall : call(state().callbacks.passesFilter, filter, found->part);
        // Parts that are classed rightly are skipped, so the result tells of real changes only.
        // Without a filter only plates are judged, and a beam that was set to secondary by hand
        // stays so.
        if ((found->analysisClass == SECONDARY) == secondary || (filter.empty() && !plate)) continue;
        db_analysis_part_s part = *found;
        // The former class isn't kept anywhere, so a part that is no longer secondary gets the one
        // that its shape suggests.
        part.analysisClass = secondary ? SECONDARY : classByShape(found->part);
        changed |= db().Update(part);
    }
    return changed;
}

// Analysis parts
// ------------------------------------------------------------------------------------------------------------------------------------

int AnalysisModel_i::FindPart(int physicalPart) {
    // An object can refer to the part in other ways, and each model has its own analysis part for
    // it, so both fields are compared.
    for (const int id : db().Referrers(physicalPart, DB_ANALYSIS_PART))
        if (const auto* part = db().Get<db_analysis_part_s>(id); part && part->part == physicalPart && part->analysisModel == GetId())
            return id;
    return 0;
}

Ids_t AnalysisModel_i::GetAnalysisParts() { return GetId() ? db().Referrers(GetId(), DB_ANALYSIS_PART) : Ids_t(); }

bool AnalysisModel_i::InsertPart(coAnalysisPart_c& part) {
    const int physical = part.GetPhysicalPart();
    // An analysis part may have no physical part, and then it isn't tested for being double.
    if (!GetId() || (physical && (FindPart(physical) || typeOf(physical) != DB_PART))) return false;
    part.Record().analysisModel = GetId();
    if (!part.Insert()) return false;
    // Commits only if the part is new to the model's own list; the analysis part itself is stored
    // by then.
    if (physical && insert(data->Write().parts, physical)) Commit();
    return true;
}

bool AnalysisModel_i::ModifyPart(coAnalysisPart_c& part) { return part.GetModelId() == GetId() && part.Modify(); }

bool AnalysisModel_i::DeletePart(coAnalysisPart_c& part) {
    if (part.GetModelId() != GetId()) return false;
    // RemoveObjects also takes the physical part out of the model and erases the analysis part.
    // Erasing the record alone would leave the part in the list without its properties.
    if (part.GetPhysicalPart()) return RemoveObjects({part.GetPhysicalPart()}, false);
    return db().Erase(part.GetId());
}

std::unique_ptr<coAnalysisPart_c> Analysis_i::NewPart() { return std::make_unique<coAnalysisPart_c>(); }
void Analysis_i::SetPartDefaultsCallback(std::function<bool(int, bool)> callback) { state().partDefaults = std::move(callback); }

// For the model library
// ---------------------------------------------------------------------------------------------------------------------------------

int Analysis_i::GetObjectNumber(int id) {  // place of its analysis model, for colours
    const auto* part = db().Get<db_analysis_part_s>(id);
    const Ids_t models = GetModelSet() ? GetModelSet()->GetIds() : Ids_t();
    // An id that is no analysis part is taken for that of a model. With models 12 and 40, a part
    // of 40 gives 2, and an unknown one 0.
    const auto place = std::ranges::find(models, part ? part->analysisModel : id);
    return place == models.end() ? 0 : static_cast<int>(place - models.begin()) + 1;
}

std::string Analysis_i::GetDesignGroup(int part) {
    for (const int id : GetAnalysisPartsOf(part))
        if (const auto* found = db().Get<db_analysis_part_s>(id); !found->designGroup.empty()) return found->designGroup;
    return {};
}

std::string Analysis_i::GetGroupText(int part) {
    const std::string group = GetDesignGroup(part);
    const auto* physical = db().Get<db_part_s>(part);
    // A part without a design group is grouped by name and profile: BEAM with IPE300 gives
    // BEAM-IPE300.
    return !group.empty() || !physical ? group : physical->name + '-' + physical->profile;
}

Ids_t Analysis_i::GetAnalysisPartsOf(int physicalPart) {
    Ids_t ids = db().Referrers(physicalPart, DB_ANALYSIS_PART);
    std::erase_if(ids, [physicalPart](int id) {
        const auto* part = db().Get<db_analysis_part_s>(id);
        return !part || part->part != physicalPart;
    });
    return ids;
}

int Analysis_i::GetPhysicalPartOf(int analysisPart) {
    const auto* part = db().Get<db_analysis_part_s>(analysisPart);
    return part ? part->part : 0;
}

void Analysis_i::FreezePart(db_analysis_part_s& part, bool on) {
    // Freezing twice keeps the axis of the first time, even if the building has moved since. The
    // record is only changed in memory, and the caller has to store it.
    if (part.physicalFrozen == on) return;
    const geometry::SystemScope global{geoTransformation_t()};
    part.physicalFrozen = false;  // so that its axis is that of the building
    part.frozenAxis = on ? axisOf(part) : std::vector<Vector_c>();
    part.physicalFrozen = on;
}

namespace {

// Refers into the analysis part that it was made from, so it must not outlive it, and assigning to
// its members changes that part.
struct End_s {
    db_end_condition_s& condition;
    double& offset;
};
End_s endOf(db_analysis_part_s& part, int end) { return {end ? part.end : part.start, part.longitudinalOffset[static_cast<size_t>(end)]}; }
void setEnd(db_analysis_part_s& part, int end, const End_s& as) {
    endOf(part, end).condition = as.condition;
    endOf(part, end).offset = as.offset;
}

void moveCoordinates(db_analysis_part_s& part, const geoMatrix4x3_t& by) {  // that a user has typed for its axis
    const double shift[] = {by.t.x, by.t.y, by.t.z};
    // Each typed coordinate goes to the axis onto which its own one is turned. After a quarter
    // turn that leads x to y, an x of 500 becomes a y of 500 plus the shift along y. An axis that
    // ends up oblique has no such place, and its coordinate is dropped.
    std::array<db_axis_modifier_s, 3> moved{};
    for (size_t i = 0; i < 3; ++i)
        for (size_t to = 0; to < 3; ++to)
            if (const double way = by.r[to][i]; part.axisModifiers[i].code && std::abs(way) > 1 - 1e-9)
                moved[to] = {part.axisModifiers[i].code, way * part.axisModifiers[i].coordinate + shift[to]};
    part.axisModifiers = moved;
}

// Ends are 0 for the start and 1 for the end. The huge gap stands for parts that don't meet or
// have no axis.
struct Meeting_s {
    int end[2] = {1, 0};  // of the one and the other part
    double gap = 1e300;
};
Meeting_s meetingOf(const db_analysis_part_s& one, const db_analysis_part_s& other) {
    const geometry::SystemScope global{geoTransformation_t()};
    const std::vector<Vector_c> first = axisOf(one), second = axisOf(other);
    Meeting_s nearest;
    if (first.empty() || second.empty()) return nearest;
    // The end of the one and the start of the other are tried first, and only a smaller gap
    // replaces them, so a tie keeps the usual order of pieces.
    for (const int i : {1, 0})
        for (const int j : {0, 1})
            if (const double gap = geometry::Distance(i ? first.back() : first.front(), j ? second.back() : second.front());
                gap < nearest.gap)
                nearest = {{i, j}, gap};
    return nearest;
}

}  // namespace

bool Analysis_i::IsGroundFound(int analysisPart) {
    const auto* part = db().Get<db_analysis_part_s>(analysisPart);
    return part && isGroundKnown(*part);
}

bool Analysis_i::CopyProperties(int fromPart, int toPart) {  // in every model that holds the first one
    bool copied = false;
    for (const int id : GetAnalysisPartsOf(fromPart)) {
        db_analysis_part_s from = *db().Get<db_analysis_part_s>(id), part = from;
        // Asked before any support is moved, for the answer has to apply to both parts afterwards.
        const bool isKnown = isGroundKnown(from);
        AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(part.analysisModel) : nullptr;
        // AddObjects gives false if the other part is in the model already, and then its own
        // properties are left as they are.
        if (!model || !model->AddObjects({toPart}, false)) continue;
        part.id = model->FindPart(toPart);
        part.part = toPart;
        part.physicalFrozen = false;
        part.frozenAxis.clear();
        // The copy overwrites the record that AddObjects has just made, so it has to keep that
        // record's id and guid.
        part.guid = db().Get<db_analysis_part_s>(part.id)->guid;
        // The ends are compared as they lie in the building, not on an axis frozen before.
        FreezePart(from, false);
        if (const Meeting_s joint = meetingOf(from, part);
            joint.gap < 1) {  // pieces of one part: supports and hinges are at its outer ends
            db_analysis_part_s rigid;
            // The inner ends become rigid, with the support data of the end that had a support. If
            // the end of the first piece meets the start of the second, the first keeps its start
            // and the second its end.
            rigid.start.support = (from.start.kind ? from.start : from.end).support;
            setEnd(from, joint.end[0], endOf(rigid, 0));
            setEnd(part, joint.end[1], endOf(rigid, 0));
            db().Update(from);
            keepGround(from, isKnown);
        }
        copied |= db().Update(part);
        keepGround(part, isKnown);
    }
    return copied;
}

bool Analysis_i::PartsCombined(int kept, int gone) {  // before the first one reaches over both
    bool any = false;
    for (const int id : GetAnalysisPartsOf(gone)) {
        db_analysis_part_s other = *db().Get<db_analysis_part_s>(id);
        AnalysisModel_i* model = GetModelSet() ? GetModelSet()->Get(other.analysisModel) : nullptr;
        if (!model) continue;
        // The kept part may be missing from this model, and then it first gets the properties of
        // the one that goes.
        if (!model->HasPart(kept)) CopyProperties(gone, kept);
        if (const auto* now = db().Get<db_analysis_part_s>(model->FindPart(kept))) {
            db_analysis_part_s whole = *now;
            const Meeting_s joint = meetingOf(whole, other);
            // The far end of the part that goes becomes the end of the whole at the joint. If its
            // start meets the end of the kept one, its own end is taken over there.
            setEnd(whole, joint.end[0], endOf(other, 1 - joint.end[1]));
            // The library goes on looking after the supports only if it had found those of both
            // parts.
            const bool isKnown = isGroundKnown(*now) && isGroundKnown(other);
            if (db().Update(whole) && isKnown) keepGround(whole);
        }
        // Removed last, as CopyProperties still reads its analysis parts.
        any |= model->RemoveObjects({gone}, false);
    }
    return any;
}

// Models of everything will take the copies anyway. The others hold what was put into them: for the day when a copy is, its properties
// wait among the defaults of parts.
void Analysis_i::PartsCopied(std::span<const model::CopiedParts_s> copies) {
    std::map<int, int> takers;  // analysis model → which one gets the properties, 0 none
    const auto takerOf = [&](int id) {
        // Each model is looked up once. A model without a taker stays at 0, and its parts are
        // passed over.
        const auto [known, isNew] = takers.try_emplace(id);
        AnalysisModel_i* model = isNew && GetModelSet() ? GetModelSet()->Get(id) : nullptr;
        // Models that won't take the copy by themselves hand its properties on to the part
        // defaults.
        if (model && (model->GetCreationMethod() != ALL || model->GetPhysicalFrozen())) model = GetModelSet()->GetPartDefaults();
        if (model) known->second = model->GetId();
        return known->second;
    };
    const auto isOfModel = [](int id) {
        const auto* model = db().Get<db_analysis_model_s>(db().Get<db_analysis_part_s>(id)->analysisModel);
        return model && !model->defaults;
    };
    std::map<int, Ids_t> taken;  // by the same
    const auto takeOver = [&](int original, int copy, const geoMatrix4x3_t& by) {
        Ids_t ids = GetAnalysisPartsOf(original);
        std::ranges::stable_partition(ids, isOfModel);  // what it has in a model comes before what it once got
        for (const int id : ids) {
            db_analysis_part_s part = *db().Get<db_analysis_part_s>(id);
            const int taker = takerOf(part.analysisModel);
            // The first properties that a copy gets in a taker win, since insert then refuses it.
            // This is why the order of ids above matters.
            if (!taker || !insert(taken[taker], copy)) continue;
            const std::optional<model::store::Value_t> ground = knownGroundOf(part);
            part.analysisModel = taker;
            part.part = copy;
            part.physicalFrozen = false;
            part.frozenAxis.clear();
            if (!model::objects::Turns(by)) moveCoordinates(part, by);  // else PartTurned() will
            part.id = db().Insert(part);
            // The attribute belongs to the stored object, not to the record, so it has to be
            // carried over once the new id is known.
            if (part.id && ground) db().SetAttribute(part.id, groundAttribute, ground);
        }
    };
    for (const auto& [parts, by] : copies)
        for (const model::CopiedParts_s::Part_s& part : parts) takeOver(part.original, part.copy, by);
    for (const auto& [id, parts] : taken) {
        AnalysisModel_i& model = *GetModelSet()->Get(id);
        // The lists are filled and committed once for each model, after all records exist, instead
        // of once for each copy.
        for (const int part : parts) insert(model.data->Write().parts, part);
        model.Commit();
        call(state().callbacks.partCount, id, static_cast<int>(model.GetParts().size()));
    }
}

void Analysis_i::PartTurned(int physicalPart, const geoMatrix4x3_t& by, bool runsBack) {
    const Ids_t ids = GetAnalysisPartsOf(physicalPart);
    if (ids.empty()) return;
    const geometry::SystemScope global{geoTransformation_t()};
    // The third column of the turn is where its vertical axis leads. Comparing the present axis
    // with it tells how the part stood before.
    const Vector_c formerUp{by.r[0][2], by.r[1][2], by.r[2][2]};  // where it points now
    const bool wasSetUp = state().model->IsColumn(physicalPart) && !isUpright(state().model->GetAxisPoints(physicalPart), formerUp);
    for (const int id : ids) {
        db_analysis_part_s part = *db().Get<db_analysis_part_s>(id);
        if (part.physicalFrozen) continue;
        const bool knowsGround = isGroundKnown(part);
        for (db_end_condition_s* end : {&part.start, &part.end}) {
            const auto& code = end->support.code;
            // A support with the same code in all directions acts alike however it is turned and
            // needs no axes.
            const bool isSameAllRound = std::ranges::count(code, code[0]) == std::ssize(code);
            // Axes of no length mean that none are set, and the support follows the global ones.
            // They are written out here so that they turn with the part.
            if (end->kind && !isSameAllRound && geometry::Length(end->x) < 0.5) {
                end->x = {1, 0, 0};
                end->y = {0, 1, 0};
                end->z = {0, 0, 1};
            }
        }
        constexpr int allDirections = 7;
        // An offset limited to some directions has no equal after a turn, which may mix them. It
        // is first brought to values that hold for all directions, and then the whole part is
        // transformed.
        for (std::vector<db_analysis_offset_s>* offsets : {&part.barNodes, &part.areaNodes, &part.areaEdges})
            for (db_analysis_offset_s& one : *offsets) {
                one.a = ownOffset(one.type, one.a);
                one.b = ownOffset(one.type, one.b);
                if (one.type) one.type = allDirections;
            }
        productmodel::Transform(part, by);
        moveCoordinates(part, by);
        if (runsBack) {
            const std::vector<Vector_c> axis = lineOf(physicalPart, false);
            // The length along all pieces of the line, needed to measure splits from the other
            // end: in 6000, a split at 2000 moves to 4000.
            double length = 0;
            for (size_t i = 1; i < axis.size(); ++i) length += geometry::Distance(axis[i - 1], axis[i]);
            const int last = static_cast<int>(axis.size()) - 1;
            // What belonged to the start now belongs to the end. Ends, offsets, nodes, splits and
            // inner releases have to change together, or they would describe different directions.
            std::swap(part.start, part.end);
            std::swap(part.longitudinalOffset[0], part.longitudinalOffset[1]);
            for (db_analysis_offset_s& node : part.barNodes) node.i = last - node.i;
            for (double& distance : part.splitDistances) distance = length - distance;
            for (db_member_release_s& inner : part.innerReleases) {
                // Three points make two segments, so last is 2: node 0 becomes 2, segment 0
                // becomes 1, and a place of 0.25 in it becomes 0.75.
                inner.segment = last - 1 - inner.segment;
                inner.place = 1 - inner.place;
                inner.end = 1 - inner.end;
            }
        }
        if (!db().Update(part)) continue;
        // Swapped supports give another number, 2 instead of 1. It is kept anew, or the library
        // would take its own finding for a user's decision.
        if (knowsGround) keepGround(part);
        // A beam that now stands gets the mark that lets followShape make it a column at the next
        // refresh.
        if (wasSetUp && part.analysisClass == BEAM && !knownGroundOf(part)) db().SetAttribute(part.id, groundAttribute, layingDown);
    }
}

Ids_t Analysis_i::GetPartLoads(int part) {
    // Loads attached to the part come first. Those that reach it through the frame of a model are
    // added, unless they are attached to a part, which then alone counts as their bearer.
    const Ids_t attached = db().Referrers(part);
    std::set<int> loads(attached.begin(), attached.end());
    std::erase_if(loads, [](int id) { return !isLoad(typeOf(id)); });
    for (const int id : GetModelSet() ? GetModelSet()->GetIds() : Ids_t()) {
        const auto& loadsOfParts = GetModelSet()->Get(id)->data->LoadsOfParts();
        const auto carried = loadsOfParts.find(part);
        if (carried == loadsOfParts.end()) continue;
        for (const int load : carried->second)
            if (const auto* record = db().Get<db_load_s>(load); record && !record->part) loads.insert(load);
    }
    return {loads.begin(), loads.end()};
}

Ids_t Analysis_i::GetLoadParts(int load) {
    const auto* found = db().Get<db_load_s>(load);
    // An attached load belongs to its part alone, without asking the models how it is spread.
    if (found && found->part) return {found->part};
    std::set<int> parts;
    for (const int id : GetModelSet() ? GetModelSet()->GetIds() : Ids_t())
        if (AnalysisModel_i* model = GetModelSet()->Get(id); model->HasLoad(load))
            for (const int part : model->GetLoadItems(load)) parts.insert(part);
    return {parts.begin(), parts.end()};
}

bool Analysis_i::HasModels() { return GetModelSet() && !GetModelSet()->GetIds().empty(); }

bool Analysis_i::IsInModel(int part, int analysisModel) {
    // A model of 0 asks for any model. Part defaults are stored as a model too, but don't count as
    // one here.
    return std::ranges::any_of(GetAnalysisPartsOf(part), [&](int id) {
        const int model = db().Get<db_analysis_part_s>(id)->analysisModel;
        const auto* record = db().Get<db_analysis_model_s>(model);
        return record && !record->defaults && (!analysisModel || model == analysisModel);
    });
}

std::string Analysis_i::GetModelName(int id) {
    const auto* model = db().Get<db_analysis_model_s>(id);
    return model ? model->name : std::string();
}

void Analysis_i::MarkOutOfDate(std::span<const int>) {}  // the store tells: what is computed carries its revision
void Analysis_i::NotifyObject(int, int id) {             // of a part nothing has to be known before a transfer
    if (db().Get<db_analysis_model_s>(id)) call(state().callbacks.modelChanged, id);
}

bool Analysis_i::ModifyPartProperties(int part, int, const AnalysisProperties_s& p, const AnalysisProperties2_s& ends) {
    bool done = false;
    for (const int id : GetAnalysisPartsOf(part)) {
        db_analysis_part_s changed = *db().Get<db_analysis_part_s>(id);
        changed.analysisType = p.analysisType;
        changed.memberAxis = p.memberAxis;
        changed.keepAxis = p.keepAxis;
        // Class 0 and an empty design group mean no change, while the other properties are
        // overwritten in every model that holds the part.
        if (p.analysisClass) changed.analysisClass = p.analysisClass;
        if (!p.designGroup.empty()) changed.designGroup = p.designGroup;
        changed.start.connection = ends.start;
        changed.end.connection = ends.end;
        changed.start.offset = ends.startOffset;
        changed.end.offset = ends.endOffset;
        done |= db().Update(changed);
    }
    return done;
}

bool Analysis_i::GetText(int id, const std::string& property, std::string& text) {
    const auto* part = db().Get<db_analysis_part_s>(id);
    if (!part) return false;
    if (property == "PROFILE") {
        text = profileOf(*part);
        return true;
    }
    if (property == "MATERIAL") {
        text = materialOf(*part);
        return true;
    }
    if (property == "DESIGN_GROUP") {
        text = part->designGroup;
        return true;
    }
    if (property == "ANALYSIS_MODEL_NAME") {
        text = GetModelName(part->analysisModel);
        return true;
    }
    return false;
}

std::vector<Vector_c> Analysis_i::GetObjectPoints(int id) {
    if (const auto* node = db().Get<db_analysis_node_s>(id)) return {node->position};
    const auto* part = db().Get<db_analysis_part_s>(id);
    AnalysisModel_i* model = part && GetModelSet() ? GetModelSet()->Get(part->analysisModel) : nullptr;
    std::vector<Vector_c> points;
    if (!model) return points;
    // Each bar gives its two ends, so bars that follow each other repeat the point between them.
    // Callers have to read these points in pairs.
    for (const Bar_s& bar : model->data->Frame().bars)
        if (bar.analysisPart == id) {
            points.push_back(bar.a);
            points.push_back(bar.b);
        }
    for (const Area_s& area : model->data->Frame().areas)
        if (area.analysisPart == id) points.insert(points.end(), area.corners.begin(), area.corners.end());
    return points;
}

}  // namespace analysis
