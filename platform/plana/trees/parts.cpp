// Objects of the model: their edges as the view sees them, hidden ones apart, sections, centre lines.

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <numbers>
#include <optional>
#include <set>
#include <tuple>
#include <unordered_map>

#include "corpa/model/model.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/changes.h"
#include "corpa/objects/tiles.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/connectors.h"
#include "corpa/records/rebar.h"
#include "corpa/records/reference.h"
#include "fundora/cancel.h"
#include "fundora/heap.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "plana/arcs.h"
#include "plana/cast_units.h"
#include "plana/firm_options.h"
#include "plana/hatches.h"
#include "plana/making/clip.h"
#include "plana/making/curve.h"
#include "plana/making/cut_faces.h"
#include "plana/making/plan_detail.h"
#include "plana/making/pour_joints.h"
#include "plana/making/reference_bodies.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/unfolded.h"
#include "plana/making_progress.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/trees/round_lines.h"
#include "plana/trees/signs.h"
#include "plana/trees/tree.h"
#include "plana/view_bits.h"
#include "tables/numbered.h"
#include "voluma/chords.h"
#include "voluma/form.h"
#include "voluma/hidden_lines.h"
#include "voluma/in_box.h"
#include "voluma/query_interface.h"
#include "voluma/shadows.h"

namespace drawings {

namespace {

// The member initialisers read the options, so a new Hiding_s is a snapshot of the present
// settings. solidsOf makes one per call and compares it with the one stored for the view: a
// changed option has the lines computed again. boltLength, warping, barsAsNamed and chords serve
// that comparison alone; the hiding rules don't use them.
struct Hiding_s {  // what the firm wants to hide what
    bool partsByNeighbours = isTurnedOn("QZ_CONSIDER_NEIGHBOUR_PARTS_IN_HIDDEN"),
         partsByReferences = !isTurnedOff("QZ_REFERENCE_MODELS_HIDE_PART_LINES"),
         referencesByThemselves = !isTurnedOff("QZ_REFERENCE_MODEL_LINES_HIDDEN_BY_ITSELF"),
         referencesByOthers = !isTurnedOff("QZ_REFERENCE_MODEL_LINES_HIDDEN_BY_OTHER_REFERENCE_MODELS"),
         referencesByParts = !isTurnedOff("QZ_REFERENCE_MODEL_LINES_HIDDEN_BY_PARTS");
    // Kept between 0.001 and 10 whatever the firm enters: 0 becomes 0.001 and 25 becomes 10. It
    // goes to the hidden line computation as the depth of its rules.
    double depth = std::clamp(doubleOption("QZ_HIDDEN_LINES_CHECK_TOLERANCE", 0.05), 0.001, 10.0);
    // What solids come out of the same model
    solids::Chords_s chords = solids::GetChords();
    double boltLength = doubleOption("QZ_BOLT_LENGTH_EPSILON", 0), warping = doubleOption("QZ_WARP_MAX_ANGLE_BETWEEN_CS", 0);
    bool barsAsNamed = !isTurnedOff("QZ_USE_ONLY_NOMINAL_REBAR_DIAMETER");
    bool operator==(const Hiding_s&) const = default;
    // If so, and if no coat is in the view, solidsOf sets no rule at all, and the computation is
    // spared a question for each pair of bodies.
    bool AreAllHiding() const {
        return partsByNeighbours && partsByReferences && referencesByThemselves && referencesByOthers && referencesByParts;
    }

    // What the rules need to know of a body. solidsOf fills a list of them in step with the solids
    // it hands over, so that one index finds both.
    struct Body_s {
        int object;
        bool isReference, isNeighbour, isCoat = false;
    };
    // Whether `body` may hide lines of `other`. The order of the tests matters: a coat first, then
    // what is hidden, then what hides. A part before a reference model is up to referencesByParts;
    // two bodies of the same reference object are up to referencesByThemselves, those of two
    // objects to referencesByOthers.
    bool Hides(const Body_s& body, const Body_s& other) const {
        if (body.isCoat) return body.object == other.object;  // nor the openings of its part
        if (other.isReference)
            return !body.isReference ? referencesByParts : body.object == other.object ? referencesByThemselves : referencesByOthers;
        // Between two objects of the model the rule fails in one case: a neighbour before
        // something that is no neighbour, while partsByNeighbours is off. Neighbours still hide
        // each other, and the view's own parts hide neighbours.
        return body.isReference ? partsByReferences : partsByNeighbours || !body.isNeighbour || other.isNeighbour;
    }
};

struct ViewSolids_s {  // of one view; computed once, whatever moves on the drawing
    Hiding_s hiding;
    uint64_t model = 0, drawing = 0;
    int readings = 0;    // of reference models
    // A running hash that solidsOf makes of the shown objects, their flags and the solid mode. If
    // it stays the same while the drawing's revision moves on, the lines are kept.
    uint64_t parts = 0;  // what is shown, and how it is built
    drView_s view;
    bool isMade = false;
    // By model object, in model coordinates. Those who draw them turn them into the view's system
    // first. A reference object has the edges of all its bodies in one list.
    std::map<int, std::vector<solids::HiddenEdge_s>> edges;
    // Objects with at least one visible edge, for isSeenIn. It is filled before edges at open
    // borders are taken out, so an object counts even if its visible edges go there.
    std::set<int> seenObjects;
    // Equal parts may share one solid: `like` holds that solid and how far it must be moved to
    // stand where this object is. The solid may thus carry the number of another object; solidOf
    // makes the object's own one when it is needed.
    struct Shown_s {
        solids::Like_s like;
        bool isCutOff = false;  // else it is as it is built
    };
    // Objects of the model that reach into the view. Reference models are missing here, so a
    // Body_c of one is false; they stand in `bodies` and `edges` alone.
    std::map<int, Shown_s> solids;
    std::vector<solids::PlacedSolid_s> bodies;                 // the same, with those of reference models
    std::vector<solids::Solid_t> seen{};                       // the same in their places, once it is asked for
    std::map<int, std::vector<solids::ShadowArea_t>> faces{};  // what is seen of them, once it is asked for
    bool isCutShort = false;                                   // the user has not waited: nothing hides anything
};
// solidsOf returns references into this map. They outlast the adding of other views, since the
// nodes of a std::map stay where they are, but not the erasing of their own entry by
// forgetViewSolids or computeCutShort.
std::map<int, ViewSolids_s> views;  // by identifier of the view

class Patience_c {  // of the user, who sees how far it is and may cancel
public:
    // isFirst has its value before this body runs, and must: once the dialog is open,
    // cncl_is_displayed would no longer tell whether somebody else had opened one.
    Patience_c() {
        if (isFirst) cncl_display_cancel_dialog(1000, "albl_Hidden_lines_are_computed", {}, {}, {}, 1);
    }
    // Closes the dialog on each way out of solidsOf, but just the one that this object opened:
    // that of a longer job goes on.
    ~Patience_c() {
        if (isFirst) cncl_delete_cancel_dialog();
    }
    // A copy would close the same dialog a second time.
    Patience_c(const Patience_c&) = delete;
    Patience_c& operator=(const Patience_c&) = delete;

    // Reports progress and asks for a cancel in one step. With 30 of 60 done the share is 0.5 and
    // the dialog shows 50. More done than there is counts as complete, and an `all` of 0 gives 0
    // instead of a division by zero.
    bool HasEnded(size_t done, size_t all) {
        const double share = double(std::min(done, all)) / double(std::max<size_t>(all, 1));
        isFirst ? cncl_set_progress_pos(1, static_cast<int>(100 * share)) : tellMaking(Making_e::Lines, share);
        // A cancel sticks: once it was seen, cncl_cancel_pressed is not asked again, so the loop
        // over the solids and the edge computation after it both stop.
        return hasEnded = hasEnded || cncl_cancel_pressed();
    }
    bool HasEnded() const { return hasEnded; }
    bool IsFirst() const { return isFirst; }

private:
    const bool isFirst = !cncl_is_displayed();  // else a longer job shows its own progress
    bool hasEnded = false;
};

// Such a reference model is left out by solidsOf, so it has no edges and hides nothing;
// drawModelObject gives it to drawBoxes. In a curved view the same setting is passed over and its
// bodies are drawn.
bool isBoxed(const drPart_s& part, const drView_s& view) {  // boxes can't follow a curve
    return part.kind == GR_K_REFERENCE && part.draw_as == 2 && !Curve_c{view};
}

// What the settings of a view leave out of what it shows.
bool isWanted(const drPart_s& part, const drView_s& view) {
    // Both solidsOf and drawModelObject ask this function, so what the settings leave out doesn't
    // hide anything either. A rule added to one of the two alone would leave gaps in lines behind
    // something that isn't drawn.
    model::Model_i* library = state().modelLibrary;
    switch (part.kind) {
        case GR_K_JOINT: return false;  // only marked
        // Zero is the value that shows surfacing, as it is for pour breaks below; for bars and
        // meshes it is any other value.
        case GR_K_SURFACING: return !view.surfacing.value.visibility;
        case GR_K_REBAR: {
            const auto* bars = model().Get<db_rebar_s>(part.model);
            // Meshes and single bars have settings of their own. Without a row in the model the
            // object counts as wanted, whereas a weld without one is left out.
            return !bars || (model::objects::IsMesh(*bars) ? part.mesh.value.visibility : part.bars.value.visibility) != 0;
        }
        case GR_K_POUR_BREAK: return !view.pour_breaks.value.Visibility;
        case GR_K_WELD: {
            const auto* weld = model().Get<db_weld_s>(part.model);
            const drWelds_s& wanted = view.welds.value;
            // With Subassembly off a weld goes if both of its parts belong to a subassembly; one
            // that joins a subassembly to something else stays.
            if (weld && !wanted.Subassembly && isOfSubAssembly(view, weld->main) && isOfSubAssembly(view, weld->secondary)) return false;
            // The larger of the two seams counts: sizes 4 and 6 pass a limit of 5 and fail one of
            // 7. A seam just as large as the limit is shown.
            return weld && wanted.create && std::max(weld->seams[0].size, weld->seams[1].size) >= wanted.size_limit;
        }
        case GR_K_BOLT: {
            // Bolts of neighbours, and all bolts while no model library is loaded, get no row here
            // and are shown without any of the tests below.
            const auto* bolts = part.neighbour || !library ? nullptr : model().Get<db_bolt_s>(part.model);
            const drBolts_s& wanted = view.bolts.value;
            if (!bolts) return true;
            // Comes before the settings for main and secondary parts: bolts too small for the
            // scale go whatever those say.
            if (isLessThanDot(*bolts, dotIn(view))) return false;
            const auto isBelow = [&](int id) { return isOfSubAssembly(view, id); };
            if (!wanted.Subassembly && std::ranges::all_of(bolts->parts, isBelow)) return false;
            if (wanted.main && wanted.sec) return true;
            // Reached with at most one of the two settings on. Bolts that hold the main part
            // follow `main`, the others `sec`; with both off the answer is no for either kind.
            return doBoltsHoldMain(part.model) ? wanted.main : wanted.sec;
        }
        case GR_K_PART: return !isFittingLessThanLine(view, part.model);
        default: return true;
    }
}

// Three things must hold: the assembly type is the one for the site, the bolts are anchors, and
// they are no studs. An object that is no bolt gives false, since it has no such row.
bool isAnchor(int object) {  // fitted on site
    const auto* bolts = model().Get<db_bolt_s>(object);
    constexpr int site = 0;
    return bolts && bolts->assemblyType == site && model::objects::AreAnchors(*bolts) && !isStud(object);
}

// Not where it stands, and what is written in it.
constexpr auto lookOf = [](const drView_s& v) { return std::tie(v.system, v.box, v.curve, v.flags, v.view_type, v.part_id); };

// Where a detail or a section ends, its parts don't: they stay open there.
void leaveOpenAtBorder(std::vector<solids::HiddenEdge_s>& edges, const drView_s& view, const geoTransformation_t& system) {
    // The edges are in model coordinates while isCutOffAt judges in those of the view, hence the
    // transformation of both ends. The edges are removed for good from what the view keeps, so
    // everything that draws from it later leaves these places open too.
    std::erase_if(edges, [&](const solids::HiddenEdge_s& edge) {
        const Vector_c a = geometry::TransformPoint(system.toLocal, edge.a), b = geometry::TransformPoint(system.toLocal, edge.b);
        return isCutOffAt(view, edge.object, a, b);
    });
}

// Nor does a plan show an edge where a stair or a brace goes on to the storey below.
void leaveOpenBelow(std::vector<solids::HiddenEdge_s>& edges, const drView_s& view, const geoTransformation_t& system) {
    // The list must hold edges of one object, since the extent is asked for the first one alone.
    // Nothing happens unless the object reaches at least 1 below the bottom of the view; one that
    // ends there by itself keeps its lower edges.
    constexpr double same = 0.02;
    geometry::Extrema_c whole;
    if (edges.empty() || !extentIn(view, edges.front().object, whole) || whole.min.z > view.box.min.z - 1) return;
    std::erase_if(edges, [&](const solids::HiddenEdge_s& edge) {
        const auto isAtDepth = [&](const Vector_c& p) {
            return std::abs(geometry::TransformPoint(system.toLocal, p).z - view.box.min.z) < same;
        };
        // Both ends must lie in the bottom plane, within 0.02. With the bottom at -500 an edge
        // from -500 to -500 goes, while one that rises from -500 to 0 stays: it is a real edge of
        // the object, shortened.
        return isAtDepth(edge.a) && isAtDepth(edge.b);
    });
}

// What a storey leaves of one column it leaves of all that are equal and as high.
class CutOff_c {
public:
    // `own` is how far the solid reaches in the view, `cut` what leaves what lies in the box.
    solids::Like_s Cut(const solids::Like_s& whole, const geometry::Extrema_c& own, const geometry::Extrema_c& box,
                       const std::function<solids::Solid_t()>& cut) {
        // A solid with a face whose name starts with 'c' or 'h' is cut for itself and not shared.
        // A shared cut would bring along the face names of the first object, and names beginning
        // with 'c' tell drawOpenings which cut a face belongs to.
        const auto isOfCut = [](const solids::Face_s& face) { return face.name.starts_with('c') || face.name.starts_with('h'); };
        if (std::ranges::any_of(whole.solid->faces, isOfCut)) return cut();  // it has the names of its own ones
        // Two objects share a cut if they share the solid and stand out of the box equally on all
        // six sides. The address of the solid does for its identity.
        Key_t key{whole.solid.get(), {}};
        // The order is low x, high x, low y, high y, low z, high z. A column from -300 up in a box
        // that starts at 0 gives 300 for low z, stored as 300000000. Where the solid ends inside
        // the box the difference is negative and becomes 0, so it doesn't matter by how much.
        // Rounding to a millionth keeps noise in the last digits from parting equal objects.
        for (size_t place = 0; const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
            for (const double beyond : {box.min.*axis - own.min.*axis, own.max.*axis - box.max.*axis})
                key.second[place++] = std::llround(std::max(beyond, 0.0) * 1e6);
        // The first of its kind is cut where it stands, and is remembered with its own
        // displacement. A cut that leaves nothing is remembered as well, so it isn't tried again
        // for the next one.
        const auto [known, isNew] = all.try_emplace(key);
        if (isNew) {
            known->second = {whole, cut()};
            return known->second.left;
        }
        const auto& [first, left] = known->second;
        // The stored cut stands in the place of the first object, so it moves by the difference
        // alone. If the first was displaced by 1000 along x and this one by 6000, the cut moves by
        // 5000.
        return {left, whole.by - first.by};
    }

private:
    using Key_t = std::pair<const solids::Solid_c*, std::array<long long, 6>>;  // by how much it stands out on each side
    struct Known_s {
        solids::Like_s first;
        solids::Solid_t left;
    };
    std::map<Key_t, Known_s> all;
};

// Gives what a view shows, computed anew only where it must be. The first check compares settings
// and revisions. If just the revisions or the scale have moved, a hash of the shown objects
// decides. Failing that, the solids are made, cut to the view and sent through the hidden line
// computation, whose edges are gathered by object. The result stays in `views` and is shared by
// all objects of the view.
ViewSolids_s& solidsOf(const drView_s& view) {
    constexpr double spoiled = 50;
    const DrawingDb_c& db = *state().current;
    ViewSolids_s& known = views[view.id];
    const Hiding_s hiding;
    // Has to be found out here, before known.view is overwritten further down; afterwards the two
    // views would be equal whatever had changed.
    const bool looksAsBefore = known.isMade && known.hiding == hiding && lookOf(known.view) == lookOf(view);
    const int readings = model::GetReferenceReadings();
    // The usual way out, as every object of a view comes through here when it is drawn. The scale
    // counts in this check but not in the next: it doesn't change edges, though it may change what
    // isWanted and the like let through, so the list must be gathered again.
    if (looksAsBefore && known.view.scale == view.scale && known.model == contentRevision() && known.drawing == db.store.Revision() &&
        known.readings == readings)
        return known;
    std::vector<int> shown;
    std::set<int> neighbours;
    tables::Numbers_c withoutHidden;  // whose hidden lines nobody draws: they would take most of the memory of a large plan
    // Each value goes into what came before, so the order counts too: the same objects listed in
    // another order give another key, and the lines are computed once more than needed.
    uint64_t key = 1469598103934665603u;
    const auto mix = [&key](uint64_t value) { key = (key ^ value) * 1099511628211u; };
    for (const uint64_t way : {uint64_t(solidModeIn(view)), solids::DropRevision(), model::objects::GeometryRevision()}) mix(way);
    Ids_t drawn = all().GetObjectIds(GR_O_DRAWING_PART, view.world);
    std::ranges::copy(all().GetObjectIds(GR_O_DRAWING_PART_WELD, view.world), std::back_inserter(drawn));
    // Chamfers are left out because their lines are edges of their part; drawChamfer picks them
    // from there. Objects without a model number have nothing to be built from.
    for (const int id : drawn)
        if (const auto* part = db.store.Get<drPart_s>(id);
            part && !part->hidden && part->model && part->kind != GR_K_CHAMFER && isWanted(*part, view) && !isBoxed(*part, view)) {
            shown.push_back(part->model);
            if (isNeighbour(*part)) neighbours.insert(part->model);
            // Only parts that want neither kind of hidden line. Bolts, bars and welds have
            // settings elsewhere, so their hidden edges are kept in any case.
            const bool isHiddenLeftOut = part->kind == GR_K_PART && !part->draw_own && !part->draw_hidden;
            if (isHiddenLeftOut) withoutHidden.Insert(part->model);
            // The two lowest bits are free for the flags, as the number is multiplied by 4. Part 7
            // as a neighbour with hidden lines gives 30, the same part with its hidden lines left
            // out 31. Switching either one therefore changes the key.
            mix(static_cast<uint64_t>(part->model) * 4 + isNeighbour(*part) * 2u + isHiddenLeftOut);
            // For these the key follows every change of the model's content and each new reading
            // of reference files. A view that shows one is thus computed again more often than
            // others.
            if (part->kind == GR_K_REFERENCE) {
                mix(contentRevision());
                mix(static_cast<uint64_t>(readings));
            }
        }
    // The stamps are renewed even if the lines turn out to be the same, so the next call leaves by
    // the first check instead of gathering the objects again.
    known.view = view;
    known.model = contentRevision();
    known.drawing = db.store.Revision();
    known.readings = readings;
    if (looksAsBefore && known.parts == key) return known;
    // Everything computed earlier goes, the solids and faces made on demand included, since they
    // belong to the old bodies. The entry counts as made from here on: without a solid modeller it
    // stays empty, and callers find no edges.
    known = {hiding, contentRevision(), db.store.Revision(), readings, key, view, true, {}, {}, {}, {}};
    if (!state().solids) return known;

    const geoTransformation_t system = systemOf(view.system);
    const solids::SolidMode mode(solidModeIn(view));
    const Unfolded_c flat(view);  // marks and dimensions may ask before the part is drawn
    const Curve_c curve(view);
    std::vector<solids::PlacedSolid_s>& seen = known.bodies;
    std::vector<Hiding_s::Body_s> bodies;                // the same
    // In the view of a single object and in a curved view each object gets a solid of its own in
    // its place. Elsewhere FindLike may give one solid for many objects, each with its own
    // displacement.
    const bool areCopiesNeeded = view.part_id || curve;  // else equal parts of a building share one solid
    const bool isStorey = !view.part_id && view.view_type == GR_V_MODEL && !curve && isFromAbove(view);
    std::set<int> deep;  // what may go on below the storey
    CutOff_c cutOff;
    Patience_c patience;
    size_t looked = 0;
    // No shown object is of concrete. An empty list counts as steel, and so does everything while
    // no library can be asked.
    const bool isOfSteel =
        view.part_id && std::ranges::none_of(shown, [](int id) { return state().modelLibrary && state().modelLibrary->IsConcrete(id); });
    for (const int object : shown) {
        // The solids make up the first half of the progress, hence twice the number: with 200
        // objects the last one stands near 50 percent. A break here leaves the lists short; the
        // cancel is dealt with at the end.
        if (patience.HasEnded(looked++, 2 * shown.size())) break;
        if (model().Get<db_reference_s>(object)) {
            if (isStorey) deep.insert(object);
            // One reference object may bring many bodies. They all go under its number in
            // `bodies`, which is how the rules tell its own bodies from those of another one; what
            // the curve flattens to nothing is passed over.
            for (const solids::Solid_t& body : bodiesOf(object, view))
                if (const solids::Solid_t flat = curve.Flat(body)) {
                    seen.push_back({flat, flat->object});
                    bodies.push_back({object, true, false});
                }
            continue;
        }
        // The object's own straightening is added to the mode set for the whole view, for this
        // round of the loop alone. solidOf must build with the same combination, or its solid
        // wouldn't fit the edges.
        const solids::SolidMode asMade(solids::GetSolidMode() | straightened(object));
        solids::Like_s like = areCopiesNeeded ? curve.Flat(state().solids->sol_create(object)) : solids::FindLike(object);
        if (!like) continue;
        geometry::Extrema_c own;  // in the view's system
        // A shared solid has the corners of another place, so the displacement is added before
        // they are turned into the view.
        for (const Vector_c& p : like.solid->vertices) own.Add(geometry::TransformPoint(system.toLocal, p + like.by));
        constexpr double asRound = 100;  // so much farther down than its corners something round may reach
        if (isStorey && own.min.z < view.box.min.z + asRound) deep.insert(object);
        geometry::Extrema_c box = view.box;
        // How much is shown above and below may differ from object to object, so the box is the
        // view's own at the sides only.
        box.max.z = isCutOnGridLine(view, object) ? 0 : topShownOf(view, object);
        box.min.z = bottomShownOf(view, object);
        // What lies outside altogether is neither drawn nor hides anything, and isSeenIn says no
        // for it.
        if (!own.Overlaps(box)) continue;
        const bool isWithin = box.Contains(own.min) && box.Contains(own.max);
        if (view.part_id && (isOfSteel || !isWithin) && isAnchor(object)) continue;  // a workshop needs its holes alone
        bool isCutOff = false;
        // Cutting is dear, so a solid that fits into the box with all its corners skips it and
        // remains the shared one.
        if (!isWithin) {  // what stands out of the view is cut off
            const auto cutAnew = [&] {
                bool isTooHard = false;
                const solids::Solid_t solid = areCopiesNeeded ? like.solid : solids::MakeForOnce(object);
                solids::Solid_t cut = solids::InBox(solid, system, box, &isTooHard);
                // A part that can't be cut is taken whole. Other objects keep what InBox gave, and
                // if that is nothing they drop out of the view below.
                if (isTooHard && model().Get<db_part_s>(object)) cut = solid;  // better too much of a part than nothing
                if (!cut && model().Get<db_rebar_s>(object)) {  // a stirrup that the far side cuts lengthwise spoils the whole group
                    // The second try moves the far side nearer by 50, or by half the depth of a
                    // shallow view: a depth of 400 gives 50, one of 60 gives 30. So the box can't
                    // be used up by it.
                    geometry::Extrema_c nearer = box;
                    nearer.min.z += std::min(spoiled, (view.box.max.z - view.box.min.z) / 2);
                    cut = solids::InBox(solid, system, nearer);
                }
                return cut;
            };
            // Without copies the cut is shared through cutOff: of a hundred equal columns that
            // stand out alike just the first is cut. That is also why cutAnew makes the solid in
            // its own place there.
            like = areCopiesNeeded ? cutAnew() : cutOff.Cut(like, own, box, cutAnew);
            if (!like) continue;
            // solidOf must know, because building the object again would bring back the parts that
            // were cut away.
            isCutOff = true;
        }
        known.solids[object] = {like, isCutOff};
        // The third value says whether hidden lines are wanted of this body. It and the entry in
        // `bodies` must be added together: the rules use the same index for both lists, and one
        // that is missing would shift all that follow.
        seen.push_back({like, object, !withoutHidden.Contains(object)});
        bodies.push_back({object, false, neighbours.contains(object), model::objects::IsCoat(object)});
    }
    solids::HiddenLine_s settings;
    settings.hidden = settings.own = true;
    solids::HidingRules_s rules{{}, hiding.depth};
    // The question is asked only where some pair may be exempt. Coats need it even if all options
    // are on, as they hide nothing but their own object.
    if (!hiding.AreAllHiding() || std::ranges::any_of(bodies, &Hiding_s::Body_s::isCoat))
        rules.hides = [&](size_t body, size_t other) { return hiding.Hides(bodies[body], bodies[other]); };
    size_t count = 0, done = 0;
    for (const solids::PlacedSolid_s& body : seen) count += body.like.solid->edges.size();
    // The second half of the progress: it starts at `count` of twice `count`. With 10000 edges it
    // goes from 10000 to 20000 of 20000, by edgesBetweenQuestions with each question.
    const auto isCancelled = [&] { return patience.HasEnded(count + (done += solids::edgesBetweenQuestions), 2 * count); };
    // Receives the finished edges of a body, and may come several times for one object, whose list
    // then grows. All edges of a call belong to one object, so the first tells which.
    const auto keep = [&](std::span<solids::HiddenEdge_s> edges) {  // of a body
        if (edges.empty()) return;
        tools::PrepareHeap();
        const int object = edges.front().object;
        // The rules speak of pairs of bodies; what a body hides of itself is marked by byItself.
        // If the firm doesn't want reference models to hide themselves, those edges are made
        // visible here, before seenObjects looks at them.
        if (!hiding.referencesByThemselves && model().Get<db_reference_s>(object))
            for (solids::HiddenEdge_s& edge : edges) edge.visible |= edge.byItself;
        std::vector<solids::HiddenEdge_s>& own = known.edges[object];
        own.insert(own.end(), edges.begin(), edges.end());
        // Must come before the two steps below, which take out edges: an object isn't unseen
        // merely because the view leaves it open at its border.
        if (std::ranges::any_of(edges, &solids::HiddenEdge_s::visible)) known.seenObjects.insert(object);
        if (endsInParts(view)) leaveOpenAtBorder(own, view, system);
        if (deep.contains(object)) leaveOpenBelow(own, view, system);
    };
    solids::HiddenLinesBetween(seen, system, settings, rules, keep, isCancelled);
    // The question without numbers reports no progress but gives the remembered cancel, so it also
    // tells of one that came while the solids were being made.
    if ((known.isCutShort = patience.HasEnded())) {
        if (patience.IsFirst()) callbacks().ShowByMode("drawing", "hidden_lines_cancelled", 2);
        // What was gathered until the cancel must go first, as `keep` appends: else those edges
        // would be there twice. The second run has hiding turned off and can't be cancelled. It
        // gives edges for the bodies collected so far, and the mark isCutShort lets them be
        // computed properly later.
        known.edges.clear();
        known.seenObjects.clear();
        settings.use = false;
        solids::HiddenLinesBetween(seen, system, settings, rules, keep);
    }
    return known;
}

// The solid of an object in its own place and with its own number, by the cheapest way: the stored
// one if it was made for this object, a moved copy if it was cut, otherwise one built anew. Each
// call may build one, so keep the result, as Body_c does.
solids::Solid_t solidOf(const ViewSolids_s& known, int object) {  // null: the view doesn't show it
    const auto found = known.solids.find(object);
    if (found == known.solids.end()) return nullptr;
    const auto& [like, isCutOff] = found->second;
    if (like.solid->object == object) return like.solid;
    if (isCutOff) return solids::Moved_s{like.solid, like.by, {}, {}}.Make(object);
    // The mode has to be the same as in solidsOf, where the edges came from: that of the view
    // together with the object's own straightening.
    const solids::SolidMode mode(solidModeIn(known.view) | straightened(object));
    return solids::MakeForOnce(object);
}

// What a view shows of an object. In its place it is there once somebody asks: most parts of a storey are drawn from their edges alone.
class Body_c {
public:
    // Keeps a reference to the solids of the view, so it must not outlive that entry. It may be
    // made for any object; the test as bool tells whether the view shows it, and must come before
    // the other two methods.
    Body_c(const ViewSolids_s& known, int object) : known(known), object(object) {}
    explicit operator bool() const { return known.solids.contains(object); }
    // std::map::at throws for an object that the view doesn't show.
    const solids::Like_s& Like() const { return known.solids.at(object).like; }
    // Built at the first call and kept, hence the mutable member in a const method. For many parts
    // of a storey it isn't called at all, which spares building them in their places.
    const solids::Solid_t& Solid() const {
        if (!solid) solid = solidOf(known, object);
        return solid;
    }

private:
    const ViewSolids_s& known;
    int object;
    mutable solids::Solid_t solid;
};

void drawSection(Tree_c& tree, const drPart_s& part, const drView_s& view, const Body_c& body) {
    const std::optional<double> cut = cutPlaneOf(view, part);
    if (!cut) return;
    // Not in the plane of the cut itself but behind it by behindCut, away from the viewer, as z
    // grows towards him. The three points span that plane in the view's system.
    const double z = *cut - behindCut;
    const Vector_c plane[3] = {{0, 0, z}, {1, 0, z}, {0, 1, z}};
    drHatch_s hatch = part.section_hatch;
    const auto fill = fillOf(hatch, hatchOfMaterial(part.model));
    // All loops of a polygon go into one area, the holes together with the outline; an area for
    // each loop would fill the holes as well.
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(body.Solid(), plane).polygons) {
        std::vector<std::vector<drVertex_s>> loops;
        for (const solids::SectionLoop_s& loop : polygon.loops) {
            std::vector<drVertex_s>& corners = loops.emplace_back();
            for (const Vector_c& p : loop.points) corners.push_back({tree.map.ToPaper(p), 0});
        }
        tree.Area(loops, fill);
    }
}

using Loops_t = std::vector<std::vector<drVertex_s>>;  // the outline and its holes, on paper

// Works in two stages: the solids of all bodies in their places are made once for the view, then
// the visible faces once for each object. Both stay in `known`. Only the way to paper is gone anew
// each time, so a changed scale needs no new faces.
std::vector<Loops_t> seenFacesOf(const drPart_s& part, const drView_s& view, ViewSolids_s& known, const Body_c& body) {
    if (known.seen.empty())
        for (const solids::PlacedSolid_s& body : known.bodies)
            known.seen.push_back(body.like.solid->object == body.object ? body.like.solid : solidOf(known, body.object));
    const auto [found, isNew] = known.faces.try_emplace(part.model);
    // The limit is the plane of the cut, as drawSection fills that one. Where the view doesn't cut
    // the part, 1e300 lies beyond anything, so no face is left out by it.
    if (isNew)  // the plane of a cut has a hatch of its own
        found->second = solids::GetVisibleFaces(known.seen, *body.Solid(), cutPlaneOf(view, part).value_or(1e300));
    const ViewMap_c map(view);
    std::vector<Loops_t> faces;
    for (const solids::ShadowArea_t& face : found->second) {
        Loops_t& loops = faces.emplace_back();
        for (const auto& loop : face) {
            std::vector<drVertex_s>& corners = loops.emplace_back();
            for (const Vector_c& p : loop) corners.push_back({map.ToPaper(p), 0});
        }
    }
    return faces;
}

void drawFaces(Tree_c& tree, const drPart_s& part, const drView_s& view, ViewSolids_s& known, const Body_c& body) {
    const auto fill = fillOf(part.hatch, hatchOfMaterial(part.model));
    // Must come before seenFacesOf, which builds all solids of the view in their places: a sheet
    // without hatches on its faces doesn't pay for that.
    if (!fill.style) return;
    for (const Loops_t& face : seenFacesOf(part, view, known, body)) tree.Area(face, fill);
}

// The joints between tiles that can be told apart on the sheet
std::vector<grprHatchFamily_s> jointsOf(const model::objects::Tiles_s& tiles, double scale) {
    constexpr double narrowest = 0.7, upright = std::numbers::pi / 2;
    std::vector<grprHatchFamily_s> joints;
    // One family of parallel lines on paper, made from an edge of a tile. The dash covers the tile
    // and one joint, the gap the rest of the period. A tile of 240 with a joint of 10 in a period
    // of 500 leaves 250: at scale 10 the dashes are 25 and -25. In a period of 250 nothing is
    // left, and the line runs through.
    const auto add = [&](double angle, const auto& tile, double length, double period, double across) {
        const double rest = period - length - tiles.joint;
        joints.push_back({angle, tile.x / scale, tile.y / scale, 0, across / scale, {}});
        if (rest > 0.01) joints.back().dashes = {(length + tiles.joint) / scale, -rest / scale};
    };
    for (const auto& tile : tiles.tiles) {
        // One tile too narrow on the sheet is enough to give up the whole pattern, and drawPattern
        // then draws nothing. At scale 100 a height of 60 is 0.6 on paper, less than 0.7; at scale
        // 50 it is 1.2 and passes.
        if (std::min(tile.width, tile.height) / scale < narrowest) return {};
        // A line along the width repeats by the height of the pattern, and the upright one by its
        // width.
        add(0, tile, tile.width, tiles.width, tiles.height);
        add(upright, tile, tile.height, tiles.height, tiles.width);
    }
    return joints;
}

void drawPattern(Tree_c& tree, const drPart_s& part, const drView_s& view, ViewSolids_s& known, const Body_c& body) {
    const auto* treatment = model().Get<db_surface_s>(part.model);
    if (!treatment) return;
    drHatch_s hatch;
    hatch.hatch_name = "diagonal 45";
    hatch.hatch_color = part.visible_colour;
    grprDrawState fill = fillOf(hatch);
    const auto tiles = model::objects::TilesOf(*treatment);
    // Tiles replace the diagonal hatch set up above by lines of their own, in the same colour. A
    // treatment without tiles keeps the hatch.
    if (tiles) {
        grprDrawState_Init(fill, static_cast<uint8_t>(hatch.hatch_color), 1);
        fill.brush.families = jointsOf(*tiles, view.scale);
        fill.brush.angle = tiles->rotation;
        if (fill.brush.families.empty()) return;
    }
    // The pattern starts at the lower left corner of the outline of each face, with the tiles' own
    // offset added on paper. So it moves along with the face instead of hanging on the origin of
    // the sheet.
    for (const Loops_t& face : seenFacesOf(part, view, known, body)) {
        geometry::Extrema_c box;
        for (const drVertex_s& corner : face.front()) box.Add(corner.point);
        fill.brush.originX = box.min.x + (tiles ? tiles->x / view.scale : 0);
        fill.brush.originY = box.min.y + (tiles ? tiles->y / view.scale : 0);
        tree.Area(face, fill);
    }
}

// A cross, or a line with a knee
void drawOpening(Tree_c& tree, const drView_s& view, const geometry::Extrema_c& box) {
    const double front = box.max.z;
    if (!isTurnedOff("QZ_USE_CROSS_FOR_OPENING_SYMBOL")) {
        drawOutsideGaps(tree, view, box.min, box.max);
        drawOutsideGaps(tree, view, {box.min.x, box.max.y, front}, {box.max.x, box.min.y, front});
        return;
    }
    // The knee is a quarter of the width from the left and a quarter of the height below the top:
    // in an opening of 400 by 400 it is at 100, 300. The line runs from the lower left corner over
    // it to the upper right one.
    const Vector_c size = box.max - box.min, knee{box.min.x + size.x / 4, box.max.y - size.y / 4, front};
    drawOutsideGaps(tree, view, box.min, knee);
    drawOutsideGaps(tree, view, knee, box.max);
}

// Cuts that take away a corner of the face, or a piece of one of its sides, as the firm wants them
void drawRecesses(Tree_c& tree, const drView_s& view, const solids::Solid_c& solid, const solids::Loop_s& outline) {
    const bool atBorder = boolOption("QZ_USE_OPENING_SYMBOL_IN_BORDER_HOLES"),
               atCorner = boolOption("QZ_USE_OPENING_SYMBOL_IN_CORNER_HOLES");
    if (!atBorder && !atCorner) return;
    struct Recess_s {
        geometry::Extrema_c box;
        int edges = 0;
    };
    // The name of a face up to its first underscore tells the cut, so "c12_1" and "c12_2" add to
    // the same recess "c12". A name without an underscore counts as a whole.
    std::map<std::string, Recess_s> recesses;  // by cut
    geometry::Extrema_c whole;
    for (const int number : outline.edges) {
        const solids::Edge_s& edge = solid.edges[size_t(number)];
        // An edge lies between two faces; the one that isn't the outline's own tells what made the
        // edge.
        const std::string& name = solid.faces[size_t(edge.left == outline.face ? edge.right : edge.left)].name;
        Recess_s* recess = name.starts_with('c') ? &recesses[name.substr(0, name.find('_'))] : nullptr;
        if (recess) ++recess->edges;
        // Each end goes into the box of the whole outline, and into that of the recess if a cut
        // made the edge. The two are compared afterwards, so the loop must have run to its end
        // first.
        for (const int end : {edge.a, edge.b}) {
            const Vector_c p = geometry::ToLocal(solid.vertices[size_t(end)]);
            whole.Add(p);
            if (recess) recess->box.Add(p);
        }
    }
    for (const auto& [cut, recess] : recesses) {
        constexpr double same = 0.1;
        int sides = 0;
        // Counts the sides of the whole box that the recess touches within 0.1. In a plate of 1000
        // by 500 a recess from 0 to 100 and 0 to 50 touches two and follows the setting for
        // corners; one from 400 to 500 and 0 to 50 touches one and follows that for borders.
        for (const auto axis : {&Vector_c::x, &Vector_c::y})
            sides += (recess.box.min.*axis < whole.min.*axis + same) + (recess.box.max.*axis > whole.max.*axis - same);
        // A cut that left a single edge is a straight one, such as a bevelled corner, with no
        // recess to mark. Three sides or more are no opening either: there the cut took off a
        // whole end.
        const bool isOpening = recess.edges > 1 && (sides == 1 ? atBorder : sides == 2 && atCorner);
        if (isOpening) drawOpening(tree, view, recess.box);
    }
}

// In each opening that was cut into a face which looks at the viewer
void drawOpenings(Tree_c& tree, const drView_s& view, const solids::Solid_c& solid) {
    // A single edge next to a face with a name in 'c' makes the loop an opening. Holes of another
    // origin get no symbol.
    const auto isCut = [&](const solids::Loop_s& loop) {
        return std::ranges::any_of(loop.edges, [&](int number) {
            const solids::Edge_s& edge = solid.edges[size_t(number)];
            return solid.faces[size_t(edge.left == loop.face ? edge.right : edge.left)].name.starts_with('c');
        });
    };
    const geoTransformation_t system = systemOf(view.system);
    for (const solids::Face_s& face : solid.faces) {
        // Only faces within some 8 degrees of the view's plane, since the cosine must be 0.99. The
        // back of a plate has a negative z and is passed over, so an opening isn't marked twice.
        if (geometry::TransformDirection(system.toLocal, face.normal).z < 0.99) continue;
        drawRecesses(tree, view, solid, solid.loops[size_t(face.firstLoop)]);
        // The first loop of a face is its outline, which drawRecesses has dealt with; the openings
        // start at 1.
        for (int i = 1; i < face.loopCount; ++i) {
            const solids::Loop_s& loop = solid.loops[size_t(face.firstLoop + i)];
            if (!isCut(loop)) continue;
            geometry::Extrema_c box;
            for (const int vertex : loop.vertices) box.Add(geometry::ToLocal(solid.vertices[size_t(vertex)]));
            constexpr size_t round = 8;  // corners; the arms end on the circle
            if (const Vector_c size = box.max - box.min; loop.vertices.size() > round) {
                // 0.1464 is half of 1 - cos 45°. In a circle 100 wide the corners move from 0 and
                // 100 to 14.64 and 85.36, which is 35.36 from the middle both ways and so 50 along
                // the diagonal: just the radius. `size` was taken before, so that the change of
                // box.min doesn't spoil box.max.
                box.min += size * 0.1464;
                box.max = box.max - size * 0.1464;
            }
            drawOpening(tree, view, box);
        }
    }
}

void drawBreakLines(Tree_c& tree, const drView_s& view, const Body_c& body) {  // at both sides of each gap, with a zigzag
    if (view.cuts_x.empty() && view.cuts_y.empty()) return;
    geometry::Extrema_c box;
    for (const Vector_c& p : body.Solid()->vertices) box.Add(geometry::ToLocal(p));
    const std::tuple<const std::vector<drGap_s>*, double Vector_c::*, const char*> ways[] = {
        {&view.cuts_x, &Vector_c::x, "QZ_DRAW_HORIZONTAL_VIEW_SHORTENING_SYMBOLS_TO_PARTS"},
        {&view.cuts_y, &Vector_c::y, "QZ_DRAW_VERTICAL_VIEW_SHORTENING_SYMBOLS_TO_PARTS"}};
    for (const auto& [gaps, axis, wanted] : ways) {
        if (isTurnedOff(wanted)) continue;
        for (const drGap_s& gap : *gaps)
            for (const double at : {gap.from, gap.to}) {
                // A gap's border beyond the body gets no line, nor does one exactly at its end,
                // where nothing is interrupted.
                if (at <= box.min.*axis || at >= box.max.*axis) continue;
                Vector_c low = box.min, high = box.max;
                low.*axis = high.*axis = at;
                low.z = high.z = 0;
                const Vector_c a = tree.map.ToPaper(low), b = tree.map.ToPaper(high), along = geometry::Normalised(b - a);
                // The zigzag sits at 35 percent of the line and is as large on paper at any scale.
                // For a line from 0, 0 up to 0, 20 the points are 0, -1.5; 0, 6; 1, 6.5; -1, 7.5;
                // 0, 8 and 0, 21.5. The ends stand out by 1.5.
                const Vector_c middle = a + (b - a) * 0.35, side{along.y, -along.x, 0};
                if (isTurnedOff("QZ_SHORTENING_SYMBOL_WITH_ZIGZAG"))
                    tree.Line(a - along * 1.5, b + along * 1.5);
                else
                    tree.Strip({a - along * 1.5, middle - along, middle - along / 2 + side, middle + along / 2 - side, middle + along,
                                b + along * 1.5});
            }
    }
}

void drawHoleCentres(Tree_c& tree, const drView_s& view, const Holes_s& holes) {
    for (const Feature_s& centre : holes.centres) {
        // The arm reaches 0.8 over the rim on paper, however small the hole: a diameter of 22 at
        // scale 10 gives 1.1 and 0.8, together 1.9.
        const double arm = holes.diameter / 2 / view.scale + 0.8;
        const Vector_c at = tree.map.ToPaper(centre.point);
        tree.Line(at - Vector_c{arm, 0, 0}, at + Vector_c{arm, 0, 0});
        tree.Line(at - Vector_c{0, arm, 0}, at + Vector_c{0, arm, 0});
    }
}

// The edges of holes that look at the viewer become circles, and the round ends of slots become arcs.
class Rims_c {
public:
    // Prepares the rims that may turn up, without drawing any. Take then gathers the edges that
    // lie on them, and Draw decides how much was there. So all visible edges must have been
    // offered before Draw is called.
    Rims_c(int part, const std::vector<Holes_s>& groups) {
        for (const Holes_s& holes : groups) {
            const auto* bolts = model().Get<db_bolt_s>(holes.bolts);
            const double radius = (holes.diameter + (bolts ? widenedIn(*bolts, {part}) : 0)) / 2;
            if (!bolts || !isSlottedIn(*bolts, {part})) {
                for (const Feature_s& centre : holes.centres) rims.push_back({centre.point, radius});
                continue;
            }
            const std::vector<model::BoltPlace_s> places = state().modelLibrary->GetBoltPositions(holes.bolts);
            const bool isTurned = state().modelLibrary->AreSlotSizesSwapped(holes.bolts, part);
            // The direction of the first bolt, flattened into the view, holds for the whole group.
            // Half of each slot size gives the way from the middle of the slot to the centres of
            // its round ends.
            const Vector_c along = geometry::Normalised({places.front().reference.x, places.front().reference.y, 0});
            const Vector_c x = along * ((isTurned ? bolts->slotY : bolts->slotX) / 2),
                           y = Vector_c{-along.y, along.x, 0} * ((isTurned ? bolts->slotX : bolts->slotY) / 2);
            for (const Feature_s& centre : holes.centres) AddSlot(centre.point, radius, x, y);
        }
    }
    // True means that the edge is now the rim's, and the caller must not draw it. Both ends have
    // to lie on the same rim; the first one that fits takes it.
    bool Take(const Vector_c& a, const Vector_c& b) {
        for (Rim_s& rim : rims)
            if (rim.Has(a) && rim.Has(b)) {
                rim.edges.emplace_back(a, b);
                return true;
            }
        return false;
    }
    void Draw(Tree_c& tree, const drView_s& view) const {
        for (const Rim_s& rim : rims) {
            double length = 0;
            for (const auto& [a, b] : rim.edges) length += std::hypot(b.x - a.x, b.y - a.y);
            // The chords are a little shorter than the circle, hence 95 percent. With a radius of
            // 10 the circle is 62.8 long and the limit 59.7: twelve chords make 62.1 and become a
            // circle, eleven of them make 56.9 and are drawn as they are, as something stands
            // before the rest.
            const bool isWhole = length > 0.95 * rim.sweep * rim.radius;  // nothing stands before a part of it
            if (!isWhole)
                for (const auto& [a, b] : rim.edges) drawOutsideGaps(tree, view, a, b);
            else if (rim.IsCircle())
                tree.Circle(tree.map.ToPaper(rim.centre), rim.radius / view.scale);
            else
                DrawArc(tree, rim);
        }
    }

private:
    struct Rim_s {
        Vector_c centre;
        double radius;
        double sweep = 2 * std::numbers::pi;
        Vector_c out{};  // of an arc, to its middle
        std::vector<std::pair<Vector_c, Vector_c>> edges{};
        // The arcs made here are a quarter or a half, up to 3.14, and a full circle is 6.28, so 6
        // parts them without comparing for equality.
        bool IsCircle() const { return sweep > 6; }
        // The angle counts from `out`, the direction to the middle of the arc: 0 gives that
        // middle, and plus and minus half the sweep the two ends.
        Vector_c At(double angle) const {  // from the middle
            const double c = std::cos(angle) * radius, s = std::sin(angle) * radius;
            return centre + Vector_c{out.x * c - out.y * s, out.x * s + out.y * c, 0};
        }
        // The distance from the centre may be off by a tenth of the radius. On an arc the point
        // must also lie on the right side: for a half circle the cosine is 0, so all points on the
        // outer side fit, and 0.01 lets the ends themselves through.
        bool Has(const Vector_c& p) const {
            const double x = p.x - centre.x, y = p.y - centre.y;
            return std::abs(std::hypot(x, y) - radius) < 0.1 * radius &&
                   (IsCircle() || x * out.x + y * out.y > radius * std::cos(sweep / 2) - 0.01);
        }
    };
    // A slot that is long both ways has four quarter rounds, each looking out of its corner. One
    // that is long in one direction has two half rounds, at plus and minus half its length. The
    // straight sides aren't taken by any rim and are drawn as edges.
    void AddSlot(const Vector_c& centre, double radius, const Vector_c& x, const Vector_c& y) {  // to the centres of its corners
        const double quarter = std::numbers::pi / 2;
        const bool isLong = geometry::Length(x) > 0, isWide = geometry::Length(y) > 0;
        if (isLong && isWide) {
            for (const auto& [u, v] : {std::pair(1, 1), {-1, 1}, {-1, -1}, {1, -1}})
                rims.push_back({centre + x * u + y * v, radius, quarter,
                                geometry::Normalised(geometry::Normalised(x) * u + geometry::Normalised(y) * v)});
        } else {
            const Vector_c way = isLong ? x : y;
            for (const int end : {1, -1}) rims.push_back({centre + way * end, radius, 2 * quarter, geometry::Normalised(way) * end});
        }
    }
    static void DrawArc(Tree_c& tree, const Rim_s& rim) {
        const Vector_c from = tree.map.ToPaper(rim.At(-rim.sweep / 2)), to = tree.map.ToPaper(rim.At(rim.sweep / 2));
        // The point in the middle of the arc settles how far it bulges and to which side, also if
        // the way to paper should turn it.
        tree.Arc(from, to, BulgeOf(from, tree.map.ToPaper(rim.At(0)), to));
    }
    std::vector<Rim_s> rims;
};

// Of bolts that are seen end-on only the heads or nuts in front tell something: the dashes of what lies behind would fill them with specks.
bool isEndOn(int bolts) {
    // The first bolt speaks for the group. Without any places the answer is no, and the group is
    // treated like bolts seen from the side.
    const std::vector<model::BoltPlace_s> places = state().modelLibrary->GetBoltPositions(bolts);
    return !places.empty() && std::abs(geometry::Normalised(places.front().axis).z) > 0.99;
}

// Options say for each kind of drawing whether bolts show hidden lines; those that their own bodies hide apart.
bool doBoltsShow(bool areOwn, bool otherwise) {
    constexpr const char* options[][2] = {
        {"QZ_DRAW_BOLT_HIDDEN_LINES_IN_SINGLE_DRAWINGS", "QZ_DRAW_BOLT_OWN_HIDDEN_LINES_IN_SINGLE_DRAWINGS"},
        {"QZ_DRAW_BOLT_HIDDEN_LINES_IN_ASSEMBLY_DRAWINGS", "QZ_DRAW_BOLT_OWN_HIDDEN_LINES_IN_ASSEMBLY_DRAWINGS"},
        {"QZ_DRAW_BOLT_HIDDEN_LINES_IN_GA_DRAWINGS", "QZ_DRAW_BOLT_OWN_HIDDEN_LINES_IN_GA_DRAWINGS"}};
    const auto* drawing = state().current->store.Get<drDrawing_s>(state().current->PropertiesId());
    const int kind = drawing ? drawing->kind : static_cast<int>(KIND_GENERAL);
    // A sheet with several drawings has no option of its own, so the setting of the bolts stands.
    if (kind == KIND_MULTI) return otherwise;
    std::string wish = option(options[kind == KIND_SINGLE_PART ? 0 : kind == KIND_GENERAL ? 2 : 1][areOwn]);
    // Clearing this bit turns small letters into capitals, so "true" and "True" are both taken.
    // Anything but TRUE and FALSE, an option that isn't set included, falls back on `otherwise`.
    for (char& c : wish) c &= ~0x20;
    return wish == "TRUE" || (wish != "FALSE" && otherwise);
}

// Within 0.6 of the diameter, which is a fifth beyond the rim: 12 from the centre for a hole of
// 20. What lies inside counts as well. The box, which includes depth, keeps out a rim at the same
// place in another plate.
bool isOnRim(const Holes_s& holes, const Vector_c& p) {
    return holes.box.Contains(p) && std::ranges::any_of(holes.centres, [&](const Feature_s& centre) {
               return std::hypot(p.x - centre.point.x, p.y - centre.point.y) < holes.diameter * 0.6;
           });
}

// Nothing is drawn twice, and nothing hidden below a visible line. A program that reads the sheet would find both.
class DrawnLines_c {
public:
    // Lines count as the same within 0.01 on paper. Squares are 5 wide on paper, but grow if an
    // edge would run through far more than 1000 of them: at scale 50 that is 250, and an edge
    // 400000 long makes it 400.
    DrawnLines_c(const drView_s& view, const std::vector<solids::HiddenEdge_s>& edges)
        : areFew(edges.size() < 40), tolerance(0.01 * view.scale), cellSize(std::max(5 * view.scale, 1.0)) {
        constexpr double mostCells = 1000;  // of a line that is far too long for any sheet
        for (const solids::HiddenEdge_s& edge : edges) cellSize = std::max(cellSize, geometry::Distance(edge.a, edge.b) / mostCells);
    }
    // Starts from the whole line as one stretch and takes away what each earlier line on the same
    // straight covers. What is left is both returned and remembered, so the order of calls decides
    // who wins: drawEdges therefore brings the visible lines first. An empty answer means that
    // nothing is to be drawn.
    std::vector<std::pair<Vector_c, Vector_c>> AddRest(const Vector_c& a, const Vector_c& b) {  // the pieces that are new
        if (isEachWanted) return {{a, b}};
        const double length = std::hypot(b.x - a.x, b.y - a.y);
        // This also drops edges that run straight into the depth, as they are mere points in the
        // view.
        if (length < tolerance) return {};
        const double ux = (b.x - a.x) / length, uy = (b.y - a.y) / length;
        std::vector<std::pair<double, double>> rest = {{0, length}}, next;
        if (!areFew) FindLinesNear(a, b);
        for (size_t i = 0, count = areFew ? lines.size() : linesNear.size(); i < count; ++i) {
            const auto& [c, d] = lines[areFew ? i : linesNear[i]];
            // The distance of both ends from the straight through a and b. If one of them is off
            // by more than the tolerance, the lines merely cross or run side by side, and the
            // earlier one covers nothing.
            if (std::abs(ux * (c.y - a.y) - uy * (c.x - a.x)) > tolerance || std::abs(ux * (d.y - a.y) - uy * (d.x - a.x)) > tolerance)
                continue;
            const auto [from, to] = std::minmax({ux * (c.x - a.x) + uy * (c.y - a.y), ux * (d.x - a.x) + uy * (d.y - a.y)});
            next.clear();
            // A line from 0 to 100 on which 30 to 50 is already drawn leaves 0 to 30 and 50 to
            // 100. Remains no longer than the tolerance are dropped, or they would show as specks.
            for (const auto& [start, end] : rest) {
                if (std::min(end, from) - start > tolerance) next.emplace_back(start, std::min(end, from));
                if (end - std::max(start, to) > tolerance) next.emplace_back(std::max(start, to), end);
            }
            rest.swap(next);
            if (rest.empty()) return {};
        }
        std::vector<std::pair<Vector_c, Vector_c>> pieces;
        for (const auto& [start, end] : rest) {
            pieces.emplace_back(a + (b - a) * (start / length), a + (b - a) * (end / length));
            // The number entered in the squares is the place that the piece takes just below, so
            // this must come before push_back.
            if (!areFew)
                EachCell(pieces.back().first, pieces.back().second, [this](const Cell_t& cell) { cells[cell].push_back(lines.size()); });
            lines.push_back(pieces.back());
        }
        return pieces;
    }

private:
    using Cell_t = std::pair<long, long>;  // a square of the view, at least some millimetres wide on the sheet
    struct Hash_s {
        size_t operator()(const Cell_t& cell) const { return static_cast<size_t>(cell.first) * 1000003 + static_cast<size_t>(cell.second); }
    };

    template <class Use_t>
    void EachCell(Vector_c a, Vector_c b, Use_t use) const {  // through which the line runs, or that it touches nearly
        // From here on x grows from a to b, so the columns can be run through upwards and the
        // width isn't negative.
        if (b.x < a.x) std::swap(a, b);
        const auto cellOf = [this](double at) { return static_cast<long>(std::floor(at / cellSize)); };
        const double width = b.x - a.x;
        const auto heightAt = [&](double x) { return a.y + (b.y - a.y) * std::clamp((x - a.x) / width, 0.0, 1.0); };
        for (long column = cellOf(a.x - tolerance), last = cellOf(b.x + tolerance); column <= last; ++column) {
            const double left = static_cast<double>(column) * cellSize;
            // The height of the line within this column, widened by the tolerance at both sides.
            // An upright line has no slope to reckon with, and takes its whole height instead.
            const auto [low, high] = width > tolerance ? std::minmax({heightAt(left - tolerance), heightAt(left + cellSize + tolerance)})
                                                       : std::minmax({a.y, b.y});
            for (long row = cellOf(low - tolerance), top = cellOf(high + tolerance); row <= top; ++row) use({column, row});
        }
    }

    void FindLinesNear(const Vector_c& a, const Vector_c& b) {  // in the order in which they were drawn
        std::vector<size_t>& near = linesNear;
        near.clear();
        EachCell(a, b, [&](const Cell_t& cell) {
            if (const auto found = cells.find(cell); found != cells.end())
                near.insert(near.end(), found->second.begin(), found->second.end());
        });
        // A line that runs through several squares is found in each of them, so doubles are thrown
        // out; sorting is what lets unique find them, and it restores the order of drawing.
        std::ranges::sort(near);
        near.erase(std::ranges::unique(near).begin(), near.end());
    }

    const bool isEachWanted = isTurnedOff("QZ_HIDDEN_REMOVE_DOUBLE_LINES");
    // Below 40 edges no squares are filled or searched, as comparing with all lines costs less. It
    // is settled at the start and must not change, for lines added without squares would not be
    // found through them.
    const bool areFew;  // then each is compared with all
    double tolerance, cellSize;
    std::vector<std::pair<Vector_c, Vector_c>> lines;  // in the view's system, where z doesn't count
    std::unordered_map<Cell_t, std::vector<size_t>, Hash_s> cells;
    std::vector<size_t> linesNear;
};

// A line that is shorter than a dash and its gap would look like a visible one: it gets a gap of its own.
void drawHidden(Tree_c& tree, const drView_s& view, const Vector_c& a, const Vector_c& b, bool isDashed) {
    constexpr double shortest = 6;
    // Up to 6 on paper a dashed line is drawn as two pieces of 35 percent with 30 percent between:
    // a length of 4 gives 1.4, a gap of 1.2, and 1.4 again. Longer ones, and those with a
    // continuous line type, go as they are.
    if (!isDashed || geometry::Distance(tree.map.ToPaper(a), tree.map.ToPaper(b)) > shortest) return drawOutsideGaps(tree, view, a, b);
    drawOutsideGaps(tree, view, a, a + (b - a) * 0.35);
    drawOutsideGaps(tree, view, a + (b - a) * 0.65, b);
}

// The ends of a straight line, on paper, as far as the view goes. False: it is not in it.
bool clipToView(const std::vector<Vector_c>& line, const drView_s& view, std::vector<Vector_c>& paper) {
    // Narrows the stretch from 0 to 1 that lies between the borders, one axis after the other. A
    // line from -100 to 300 in a box from 0 to 200 keeps 0.25 to 0.75. Depth isn't looked at, and
    // `paper` isn't touched if the answer is false.
    double from = 0, to = 1;
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        const double start = line[0].*axis, way = line[1].*axis - start, low = view.box.min.*axis, high = view.box.max.*axis;
        // Parallel to these borders there is nothing to divide by: the line lies between them
        // along its whole length or not at all.
        if (std::abs(way) < 1e-6) {
            if (start < low || start > high) return false;
            continue;
        }
        const auto [first, last] = std::minmax({(low - start) / way, (high - start) / way});
        from = std::max(from, first);
        to = std::min(to, last);
    }
    if (from >= to) return from == to && from == 0 && line[0] == line[1];
    const ViewMap_c map(view);
    paper = {map.ToPaper(line[0] + (line[1] - line[0]) * from), map.ToPaper(line[0] + (line[1] - line[0]) * to)};
    return true;
}

void drawBoxes(Tree_c& tree, const drPart_s& part, const drView_s& view) {  // one around each piece, as far as the view goes
    tree.Pen(part.visible_colour, std::max(int(part.visible_linetype), 1));
    // Pieces are counted from 1. Empty ones, and those outside the view in any direction, are
    // passed over; the rest are trimmed to the view at the sides, so a border of the view may show
    // as a side of the box.
    for (int piece = 1, count = model::GetReferencePieceCount(part.model); piece <= count; ++piece) {
        const geometry::Extrema_c whole = model::GetReferenceBox(part.model, piece);
        if (whole.IsEmpty()) continue;
        geometry::Extrema_c box = geometry::TransformBox(systemOf(view.system).toLocal, whole);
        if (!box.Overlaps(view.box)) continue;
        for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
            box.min.*axis = std::max(box.min.*axis, view.box.min.*axis);
            box.max.*axis = std::min(box.max.*axis, view.box.max.*axis);
        }
        const Vector_c corners[] = {box.min, {box.max.x, box.min.y, 0}, box.max, {box.min.x, box.max.y, 0}};
        for (int i = 0; i < 4; ++i) drawOutsideGaps(tree, view, corners[i], corners[(i + 1) % 4]);
    }
}

void drawReference(Tree_c& tree, const drPart_s& part, const drView_s& view, const ViewSolids_s& known) {
    const auto edges = known.edges.find(part.model);
    if (edges == known.edges.end()) return;
    for (const bool isVisible : {true, false}) {
        if (!isVisible && (!part.draw_hidden || isTurnedOff("QZ_SHOW_REFERENCE_MODEL_HIDDEN_LINES"))) break;
        // A line type given by the firm goes before that of the part, if it is above 0. The outer
        // max keeps the pen at 1 or more in either case.
        const int hidden = intOption("QZ_REFERENCE_MODEL_HIDDEN_LINE_TYPE", 0);
        tree.Pen(isVisible ? part.visible_colour : part.hidden_colour, std::max(isVisible    ? int(part.visible_linetype)
                                                                                : hidden > 0 ? hidden
                                                                                             : int(part.hidden_linetype),
                                                                                1));
        for (const solids::HiddenEdge_s& edge : edges->second)
            if (edge.visible == isVisible) drawOutsideGaps(tree, view, geometry::ToLocal(edge.a), geometry::ToLocal(edge.b));
    }
}

void drawPourBreak(Tree_c& tree, const drPart_s& part, const drView_s& view) {
    for (const JointEdge_s& edge : edgesOfJoint(part.model, view)) {
        std::vector<Vector_c> ends;
        // A hidden edge needs draw_hidden. The clipping stands last, so it is spared for edges
        // that aren't wanted, and `ends` is filled wherever the code goes on.
        if ((!edge.isVisible && !part.draw_hidden) || !clipToView({edge.a, edge.b}, view, ends)) continue;
        tree.Pen(edge.isVisible ? part.visible_colour : part.hidden_colour,
                 std::max(int(edge.isVisible ? part.visible_linetype : part.hidden_linetype), 1));
        tree.Line(ends[0], ends[1]);
    }
}

}  // namespace

void drawOutsideGaps(Tree_c& tree, const drView_s& view, const Vector_c& a, const Vector_c& b) {
    // Each gap becomes a stretch of the line, in shares of its length: for a line from 0 to 1000 a
    // gap from 400 to 600 is 0.4 to 0.6, and the pieces 0 to 0.4 and 0.6 to 1 are drawn. Gaps of
    // both axes go into one list.
    std::vector<std::pair<double, double>> left;  // stretches from 0 to 1 that are left out
    for (const auto& [gaps, axis] : {std::pair(&view.cuts_x, &Vector_c::x), std::pair(&view.cuts_y, &Vector_c::y)})
        for (const drGap_s& gap : *gaps) {
            const double way = b.*axis - a.*axis;
            // A line across the direction of the gap lies in it as a whole or not at all. If it
            // does, nothing is drawn; exactly on the border it still is, for that edge remains in
            // sight.
            if (std::abs(way) > 1e-9)
                left.push_back(std::minmax({(gap.from - a.*axis) / way, (gap.to - a.*axis) / way}));
            else if (a.*axis > gap.from && a.*axis < gap.to)
                return;
        }
    // An empty stretch at the very end makes the loop draw the last piece too; without it a line
    // would end at its last gap, and one without gaps wouldn't be drawn.
    left.push_back({1, 1});
    std::ranges::sort(left);
    // How far the line is drawn or left out. Stretches that overlap, or start before 0, can't set
    // it back, so no piece is drawn twice or in the wrong direction.
    double reached = 0;
    for (const auto& [from, to] : left) {
        if (const double end = std::min(from, 1.0); end > reached)
            tree.Line(tree.map.ToPaper(a + (b - a) * reached), tree.map.ToPaper(a + (b - a) * end));
        reached = std::max(reached, to);
    }
}

// The edges that it gives its part, where they are wanted.
void drawChamfer(Tree_c& tree, const drPart_s& chamfer, const drView_s& view, const ViewSolids_s& known) {
    const auto* row = model().Get<db_chamfer_s>(chamfer.model);
    // The part must be drawn in the same view, as the edges are taken from it. If anything is
    // missing, `edges` is the end of the map, and the test for that stands first below so that
    // `owner` isn't used while null.
    const auto* owner = row ? state().current->store.Get<drPart_s>(all().GetDrawingObjectOf(row->part, view.world)) : nullptr;
    const auto edges = owner ? known.edges.find(row->part) : known.edges.end();
    if (edges == known.edges.end() || owner->hidden || !(owner->switches & PART_CHAMFERS)) return;
    const solids::Solid_t solid = solidOf(known, row->part);
    if (!solid) return;
    const ChamferLines_c own(chamfer.model, view, *solid);
    tree.Pen(chamfer.visible_colour, std::max(static_cast<int>(chamfer.visible_linetype), 1));
    for (const solids::HiddenEdge_s& edge : edges->second)
        if (edge.visible && own.Has(edge.a, edge.b)) drawOutsideGaps(tree, view, geometry::ToLocal(edge.a), geometry::ToLocal(edge.b));
    // The visible pass uses the chamfer's own pen, this one the hidden pen of the part, and only
    // if the part wants hidden lines.
    if (!owner->draw_hidden) return;
    tree.Pen(owner->hidden_colour, std::max(static_cast<int>(owner->hidden_linetype), 1));  // it lies on the other side
    for (const solids::HiddenEdge_s& edge : edges->second)
        if (!edge.visible && own.Has(edge.a, edge.b)) drawOutsideGaps(tree, view, geometry::ToLocal(edge.a), geometry::ToLocal(edge.b));
}

// Entries that were cut short go in any case, so the next view that asks has its lines computed in
// full.
void forgetViewSolids(const DrawingDb_c& db) {
    forgetChain();
    forgetFigures();
    std::erase_if(views, [&db](const auto& entry) {  // its own ones stay until the next one closes: one that was just made is opened
        return entry.second.isCutShort || (!db.store.Find(entry.first) && !owner(entry.first));
    });
}

bool areLinesCutShort(const DrawingDb_c& db) {
    return std::ranges::any_of(views, [&db](const auto& entry) { return entry.second.isCutShort && db.store.Find(entry.first); });
}

// Computes nothing itself: it drops the entries of this drawing that a cancel left without hiding,
// and the next call of solidsOf makes them again.
void computeCutShort(const DrawingDb_c& db) {
    std::erase_if(views, [&db](const auto& entry) { return entry.second.isCutShort && db.store.Find(entry.first); });
}

// Fills the store for a view ahead of its drawing; the objects then find their lines ready.
void computeLines(const drView_s& view) { solidsOf(view); }

// May start the whole computation for the view if it isn't known yet. After a cancel nothing hides
// anything, so each object with edges counts as seen.
bool isSeenIn(const drView_s& view, int object) { return solidsOf(view).seenObjects.contains(object); }

namespace {

// Crosses and circles in place of bodies
void drawBoltSymbols(Tree_c& tree, const drPart_s& part, const drView_s& view) {
    tree.Pen(part.line_colour);
    for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(part.model)) {
        const Vector_c at = tree.map.ToPaper(flatIn(view, bolt.at));
        // The cross reaches out to twice the radius of the hole: a hole of 22 at scale 10 has a
        // circle of 1.1 and arms of 2.2.
        const double radius = bolt.hole / 2 / view.scale;
        if (part.sym_hole) tree.Circle(at, radius);
        if (part.sym_axis) {
            tree.Line(at - Vector_c{2 * radius, 0, 0}, at + Vector_c{2 * radius, 0, 0});
            tree.Line(at - Vector_c{0, 2 * radius, 0}, at + Vector_c{0, 2 * radius, 0});
        }
    }
}

// Figures of dimensions in the view of an object: a bar that crosses a digit would make another one of it, or hide it.
struct Figures_s {
    explicit Figures_s(const drView_s& view) {
        // In a view that doesn't belong to an object the list is empty, and so are the figures:
        // nothing is interrupted there. Otherwise each dimension is drawn once just to find its
        // texts.
        for (const int id : view.part_id ? all().GetObjectIds(GR_O_DIMENSION, view.world) : Ids_t())
            if (const auto object = all().GetObjectById(id); const Tree_t drawn = object ? drawDimension(*object) : nullptr)
                grprForEach(*drawn, [this](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
                    if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece)) Add(*text);
                });
    }
    bool Cover(const Vector_c& a, const Vector_c& b) const {  // all of a line: it stays, or an end of a bar would be missing
        const Rect_s line{std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
        return std::ranges::any_of(whole, [&line](const Rect_s& figure) { return figure.Holds(line); });
    }
    std::vector<Rect_s> whole, grounds;  // on paper; a slanted one has a row of small grounds

private:
    void Add(const grprTextPrimitive_ci& text) {
        constexpr double air = 0.5;
        const geometry::Extrema_c box = grprGetExtrema(text);
        whole.push_back(Rect_s{box.min.x, box.min.y, box.max.x, box.max.y}.Grown(air));
        const Vector_c along{std::cos(text.m_Angle), std::sin(text.m_Angle), 0}, up{-along.y, along.x, 0};
        // Text within some 2.5 degrees of level or upright is described well enough by its box.
        // For a slanted one the box would be far too large, and bars would break where no figure
        // stands.
        if (std::max(std::abs(along.x), std::abs(along.y)) > 0.999) {
            grounds.push_back(whole.back());
            return;
        }
        // A copy turned level gives the true length and height of the text, which the box of the
        // slanted one doesn't.
        grprTextPrimitive_ci level = text;
        level.m_Angle = 0;
        const geometry::Extrema_c read = grprGetExtrema(level);
        const double half = (read.max.y - read.min.y) / 2, length = read.max.x - read.min.x;
        // Squares along the middle of the text, a quarter of half its height apart. A height of 4
        // gives steps of 0.5 and squares that reach 2.25 to each side, so they overlap closely and
        // leave no steps between them.
        for (double at = -air; at < length + air; at += half / 4) {
            const Vector_c p = text.m_Position + along * at + up * half;
            grounds.push_back(Rect_s{p.x, p.y, p.x, p.y}.Grown(half + air / 2));
        }
    }
};

struct LastFigures_s {  // each group of bars asks for them in turn
    // The drawing, the view and the revisions of both drawing and model. If one differs the
    // figures are gathered again; just one set is kept, so changing between views costs a new one
    // each time.
    std::tuple<const DrawingDb_c*, int, uint64_t, uint64_t> key;
    std::optional<Figures_s> figures;
};
LastFigures_s& lastFigures() {
    static LastFigures_s last;
    return last;
}
// The reference holds until a call with another key, or until forgetFigures.
const Figures_s& figuresIn(const drView_s& view) {
    const DrawingDb_c* db = state().current;
    const decltype(LastFigures_s::key) key{db, view.world, db->store.Revision(), model().Revision()};
    if (LastFigures_s& last = lastFigures(); !last.figures || last.key != key) last = {key, Figures_s(view)};
    return *lastFigures().figures;
}

void drawBarEdges(Tree_c& tree, const drBars_s& bars, const drView_s& view, const std::vector<solids::HiddenEdge_s>& edges) {
    if (!bars.visibility) return;
    const Figures_s& figures = figuresIn(view);
    const auto isCovered = [&](const solids::HiddenEdge_s& edge) {
        return figures.Cover(tree.map.ToPaper(geometry::ToLocal(edge.a)), tree.map.ToPaper(geometry::ToLocal(edge.b)));
    };
    // Two rounds: lines that lie wholly under a figure first, without interruption, as they would
    // vanish otherwise; then all others, broken at the figures.
    for (const bool areCovered : {true, false}) {
        tree.InterruptLinesAt(areCovered ? std::vector<Rect_s>() : figures.grounds);
        for (const solids::HiddenEdge_s& edge : edges) {  // concrete hides bars only where the settings say so
            // An edge counts as hidden only if the setting for what hides it is on, a bar or a
            // part. With the setting off it is drawn like a visible one, in the bar's own colour
            // and line.
            const bool isHidden = !edge.visible && (edge.byItself ? bars.DrawHiddenLinesHiddenByRebar : bars.DrawHiddenLinesHiddenByPart);
            // A hidden line type of 0 leaves hidden edges out altogether, while for visible ones 0
            // is raised to 1 below.
            if ((isHidden && !bars.HiddenLineType) || isCovered(edge) != areCovered) continue;
            tree.Pen(isHidden ? bars.HiddenLineColour : bars.line_colour, std::max(isHidden ? bars.HiddenLineType : bars.line_type, 1));
            drawOutsideGaps(tree, view, geometry::ToLocal(edge.a), geometry::ToLocal(edge.b));
        }
    }
}

struct PartHoles_s {
    std::vector<Holes_s> own, far;  // those that look at the viewer: this view shows them best, or another one does
    std::vector<Holes_s> slanted;   // of those that this view shows best
};
PartHoles_s holesSeenIn(const drView_s& view, int part) {
    PartHoles_s found;
    constexpr double smallest = 30;  // scale of a plan at which a hole is more than a dot
    // Larger numbers mean a smaller picture: at 1:50 a plan gets no holes here, at 1:20 it does.
    // Views of an object get them at any scale.
    if (!view.part_id && view.scale > smallest) return found;
    for (Holes_s& holes : holesOf({part}, view.system)) {
        // The points of a rim lie on the very border of its box; without this margin rounding
        // could put them outside, and isOnRim would miss them.
        holes.box.Grow(0.01);
        const bool isBest = isBestViewOfHoles(view, holes.bolts);
        if (holes.facing > 0.99)
            (isBest ? found.own : found.far).push_back(holes);
        else if (isBest)
            found.slanted.push_back(holes);
    }
    return found;
}

// Figures of dimensions that stand on the main part: neither its centre line nor its hidden ones run through them.
std::vector<Rect_s> figuresOn(const drPart_s& part, const drView_s& view) {
    std::vector<Rect_s> figures;
    const std::vector<int> parts = view.part_id ? partsIn(view) : std::vector<int>();
    // The first entry is the main part. Other parts of the view get an empty list, and their lines
    // run on through the figures.
    if (parts.empty() || parts.front() != part.model) return figures;
    for (const int dimension : all().GetObjectIds(GR_O_DIMENSION, view.world))
        std::ranges::copy(textsOf(dimension), std::back_inserter(figures));
    return figures;
}

// Visible lines first, then what they leave of the hidden ones. The body is that of a part, null for other objects.
void drawEdges(Tree_c& tree, const drPart_s& part, const drView_s& view, const std::vector<solids::HiddenEdge_s>& edges, const Body_c* body,
               const PartHoles_s& holes, const std::vector<Rect_s>& figures) {
    // Bolts follow their own options and the rest the switches of the object. Bolts seen end-on
    // show no hidden lines of either kind, whatever the options say.
    const bool isBolt = part.kind == GR_K_BOLT, isBoltEnd = isBolt && state().modelLibrary && isEndOn(part.model);
    const bool showsOwn = isBolt ? !isBoltEnd && doBoltsShow(true, false) : part.draw_own != 0;
    const bool showsHidden = isBolt ? !isBoltEnd && doBoltsShow(false, part.draw_hidden != 0) : part.draw_hidden != 0;
    const int colour = isBolt ? part.line_colour : part.kind == GR_K_WELD ? part.weld.value.Colour : part.visible_colour;
    const auto unwanted =
        body && hasUnwantedLines(part) ? std::optional<UnwantedLines_c>(std::in_place, part, view, *body->Solid()) : std::nullopt;
    Rims_c rims(part.model, holes.own);
    auto round = body && !Curve_c(view) ? std::optional<RoundLines_c>(std::in_place, part.model, view, body->Like()) : std::nullopt;
    // Takes a line only if it is still in one piece; one that was partly drawn before stays a
    // straight piece, as a curve made of it would cover the other again.
    const auto isRound = [&round](const std::vector<std::pair<Vector_c, Vector_c>>& rest) {
        return round && rest.size() == 1 && round->Take(rest.front().first, rest.front().second);
    };
    DrawnLines_c drawn(view, edges);
    std::vector<std::pair<Vector_c, Vector_c>> hidden;
    tree.Pen(colour, std::max(static_cast<int>(part.visible_linetype), 1));
    // Taken once for all edges: it is the system of the view, which drawModelObject has set.
    const geoTransformation_t system = geometry::Current();
    for (const solids::HiddenEdge_s& edge : edges) {
        if (unwanted && unwanted->Has(edge.a, edge.b)) continue;
        const Vector_c from = geometry::TransformPoint(system.toLocal, edge.a), to = geometry::TransformPoint(system.toLocal, edge.b);
        if (edge.visible) {
            // AddRest comes before the rims and round lines, so the edge is remembered even if one
            // of them takes it. A hidden edge beneath the circle is then found to be drawn
            // already.
            const auto rest = drawn.AddRest(from, to);
            if (rest.empty() || rims.Take(from, to) || isRound(rest)) continue;
            for (const auto& [a, b] : rest) drawOutsideGaps(tree, view, a, b);
        } else if (edge.byItself ? showsOwn : showsHidden) {
            // Put off until all visible edges are known: drawn at once, it could lie below a
            // visible line that comes later in the list.
            hidden.emplace_back(from, to);
        }
    }
    // These have gathered visible edges and must be drawn before the pen changes. `round` is used
    // again for the hidden ones and drawn a second time after them, with the hidden pen.
    rims.Draw(tree, view);
    if (round) round->Draw(tree, view);

    // Small hidden circles can't be told from visible ones: holes that another view shows better would be drilled into the wrong flange.
    std::vector<Holes_s> silent = holes.far;
    std::ranges::copy_if(holes.own, std::back_inserter(silent),  // their bolts cover them
                         [&](const Holes_s& own) { return all().GetDrawingObjectOf(own.bolts, view.world) != 0; });
    tree.Pen(part.hidden_colour, std::max(static_cast<int>(part.hidden_linetype), 1));
    tree.InterruptLinesAt(figures);
    for (const auto& [a, b] : hidden) {
        // Both ends must lie on the rim of the same group of holes, so a hidden line that merely
        // starts at a hole remains.
        if (std::ranges::any_of(silent, [&](const Holes_s& of) { return isOnRim(of, a) && isOnRim(of, b); })) continue;
        const auto rest = drawn.AddRest(a, b);
        if (isRound(rest)) continue;
        for (const auto& [from, to] : rest) drawHidden(tree, view, from, to, part.hidden_linetype > 1);
    }
    if (round) round->Draw(tree, view);
    // Back to no interruptions, or whatever is drawn next into this tree would break at the
    // figures too.
    tree.InterruptLinesAt({});
}

// A ring around each hole that is countersunk; dashed where it opens to the other side.
void drawCountersinks(Tree_c& tree, const drPart_s& part, const drView_s& view, const PartHoles_s& holes) {
    const auto draw = [&](const Holes_s& own) {
        if (all().GetDrawingObjectOf(own.bolts, view.world)) return;  // their heads lie in it
        for (const Sink_s& sink : countersinksOf(own.bolts, part.model, view.system)) {
            tree.Pen(sink.IsInFront() ? part.visible_colour : part.hidden_colour,
                     std::max(int(sink.IsInFront() ? part.visible_linetype : part.hidden_linetype), 1));
            const double radius = sink.diameter / 2;
            if (std::abs(sink.axis.z) > 0.99) {
                tree.Circle(tree.map.ToPaper(sink.centre), radius / view.scale);
                continue;
            }
            // Seen at a slant the ring is an ellipse. x lies in the plane of the sheet and y
            // across it, both square to the axis. The cross product can't vanish, as axes along z
            // were dealt with above. The 36 points stand 10 degrees apart, and the strip is
            // closed.
            const Vector_c x = geometry::Normalised(geometry::Cross({0, 0, 1}, sink.axis)), y = geometry::Cross(sink.axis, x);
            std::vector<Vector_c> ring;
            constexpr int steps = 36;
            for (int i = 0; i < steps; ++i) {
                const double angle = i * 2 * std::numbers::pi / steps;
                const Vector_c p = sink.centre + (x * std::cos(angle) + y * std::sin(angle)) * radius;
                ring.push_back(tree.map.ToPaper({p.x, p.y, 0}));
            }
            tree.Strip(ring, true);
        }
    };
    // Holes in `far` are left out, as another view shows them better.
    std::ranges::for_each(holes.own, draw);
    std::ranges::for_each(holes.slanted, draw);
}

void drawOutlines(Tree_c& tree, const drPart_s& part, const drView_s& view, const solids::Solid_t& solid) {
    tree.Pen(part.visible_colour, std::max(static_cast<int>(part.visible_linetype), 1));
    for (const solids::ShadowArea_t& area : solids::GetShadow(std::span(&solid, 1))) {
        // The first loop is the outer one; openings right through the body aren't drawn in this
        // way of showing a part.
        const std::vector<Vector_c>& outline = area.front();
        for (size_t i = 0; i < outline.size(); ++i) {
            const Vector_c &a = outline[i], &b = outline[(i + 1) % outline.size()];
            if (!endsInParts(view) || !isCutOffAt(view, part.model, a, b)) drawOutsideGaps(tree, view, a, b);
        }
    }
}

// On paper, of a curved line: it may leave the view and come back.
std::vector<std::vector<Vector_c>> piecesWithin(const drView_s& view, const std::vector<Vector_c>& line) {
    geometry::Extrema_c extent;
    for (const Vector_c& p : line) extent.Add(p);
    const Vector_c size = extent.max - extent.min;
    // True for a line that goes by more than 1 both sideways and in depth, such as a curved one
    // that climbs. The depth of the view cuts that one; a level one is cut at the frame alone.
    const bool runsThroughDepth = view.view_type != GR_V_3D && std::min(std::hypot(size.x, size.y), size.z) > 1;
    const drBox_s room = runsThroughDepth ? view.box : frameOf(view);
    const ViewMap_c map(view);
    std::vector<std::vector<Vector_c>> pieces;
    // Whether the last stretch ended inside at its own corner. If so the next one carries on the
    // same piece; if it was cut off, the line has left the view and a new piece begins where it
    // returns.
    bool goesOn = false;
    for (size_t i = 1; i < line.size(); ++i) {
        const auto seen = within(room, line[i - 1], line[i]);
        if (seen && !goesOn) pieces.push_back({map.ToPaper(seen->first)});
        if (seen) pieces.back().push_back(map.ToPaper(seen->second));
        goesOn = seen && geometry::Distance(seen->second, line[i]) < 1e-6;
    }
    return pieces;
}

void drawAxis(Tree_c& tree, const drPart_s& part, const drView_s& view, std::vector<Vector_c> line, int lineType) {
    // Zero for curved lines and in 3D views, so the test below fails and the line isn't cut by
    // depth here.
    const Vector_c way = line.size() == 2 && view.view_type != GR_V_3D ? line[1] - line[0] : Vector_c();
    if (std::min(std::hypot(way.x, way.y), std::abs(way.z)) > 1) {
        const auto seen = within(view.box, line[0], line[1]);  // it passes through the depth of the view
        if (!seen) return;
        line = {seen->first, seen->second};
    }
    tree.Pen(part.reference_colour, lineType > 0 ? lineType : std::max(static_cast<int>(part.reference_linetype), 1));
    const auto draw = [&](std::vector<Vector_c> points) {
        // Both directions point outwards, so the ends stand out by the offset, brought to paper:
        // 50 at scale 10 is 5. It is added after the clipping, so a line that the view cuts off
        // stands out by as much over its border.
        const Vector_c first = geometry::Normalised(points[0] - points[1]),
                       last = geometry::Normalised(points.back() - points[points.size() - 2]);
        points.front() += first * (part.offset / view.scale);
        points.back() += last * (part.offset / view.scale);
        tree.Strip(points);
    };
    if (std::vector<Vector_c> ends; line.size() == 2 && clipToView(line, view, ends)) draw(ends);
    if (line.size() > 2)
        for (const std::vector<Vector_c>& piece : piecesWithin(view, line)) draw(piece);
}

}  // namespace

void forgetFigures() { lastFigures() = {}; }

// The order of the cases matters. Those that need no hidden lines come first and return before
// solidsOf, which may compute the whole view. Afterwards hatches and the section go into the tree,
// then edges, then what is special to parts. Null means that the object isn't shown at all.
Tree_t drawModelObject(const drObject_c& object) {
    const auto& part = static_cast<const drPart_s&>(object.Record());
    const drView_s* view = state().current ? state().current->View(part.view) : nullptr;
    if (!view || part.hidden || !part.model || !isWanted(part, *view)) return nullptr;
    tools::PrepareHeap();
    Tree_c tree(object, LEVEL_PART);
    // From here on ToLocal gives coordinates of the view; most of the functions called below rely
    // on it.
    const geometry::SystemScope inView(systemOf(view->system));
    const Unfolded_c flat(*view);
    model::Model_i* library = state().modelLibrary;
    constexpr int asOutlines = 2, asSymbols = 3;
    if (part.kind == GR_K_BOLT && part.draw_as >= asSymbols && library) {
        drawBoltSymbols(tree, part, *view);
        return tree.Finish();
    }
    if (part.kind == GR_K_POUR_BREAK) {
        drawPourBreak(tree, part, *view);
        return tree.Finish();
    }
    const bool isCurved(Curve_c{*view});
    if (part.kind == GR_K_REBAR && !isCurved) drawSleeves(tree, part, *view);
    if (part.kind == GR_K_REBAR && !isCurved) {
        // Bars drawn as lines break at figures. If drawBars declines, the interruption is taken
        // back and the bars are drawn from their edges, where drawBarEdges sets its own.
        tree.InterruptLinesAt(figuresIn(*view).grounds);
        if (drawBars(tree, part, *view)) return tree.Finish();
        tree.InterruptLinesAt({});
    }
    // Must return before the edges are looked up: solidsOf has left such a reference model out, so
    // nothing would be found.
    if (isBoxed(part, *view)) {
        drawBoxes(tree, part, *view);
        return tree.Finish();
    }

    ViewSolids_s& known = solidsOf(*view);
    const auto edges = known.edges.find(part.model);
    const Body_c body(known, part.model);
    const bool isPart = part.kind == GR_K_PART;
    if (part.kind == GR_K_REFERENCE) {
        drawReference(tree, part, *view, known);
        return tree.Finish();
    }
    if (part.kind == GR_K_CHAMFER) {
        drawChamfer(tree, part, *view, known);
        return tree.Finish();
    }
    if (body && isPart && part.draw_as == asOutlines) {
        drawOutlines(tree, part, *view, body.Solid());
        drawBreakLines(tree, *view, body);
        return tree.Finish();
    }
    if (body && isPart) drawFaces(tree, part, *view, known, body);
    constexpr int showsPattern = 1;
    if (body && part.kind == GR_K_SURFACING && part.switches & showsPattern) drawPattern(tree, part, *view, known, body);
    if (body) drawSection(tree, part, *view, body);
    // Empty for anything but parts and in curved views; there the rims of holes are drawn as plain
    // edges, since a circle wouldn't follow the curve.
    const PartHoles_s holes = isPart && !isCurved ? holesSeenIn(*view, part.model) : PartHoles_s();
    const std::vector<Rect_s> figures = isPart ? figuresOn(part, *view) : std::vector<Rect_s>();
    if (edges != known.edges.end() && part.kind == GR_K_REBAR)
        drawBarEdges(tree, part.bars, *view, edges->second);
    else if (edges != known.edges.end())
        drawEdges(tree, part, *view, edges->second, isPart && body ? &body : nullptr, holes, figures);
    // All that follows, from countersinks to axes, belongs to parts.
    if (!isPart) return tree.Finish();
    drawCountersinks(tree, part, *view, holes);

    if (body) {
        tree.Pen(penOption("QZ_SHORTENING_SYMBOL_COLOR", part.reference_colour),
                 std::max(intOption("QZ_SHORTENING_SYMBOL_LINE_TYPE", 1), 1));
        drawBreakLines(tree, *view, body);
        tree.Pen(part.reference_colour);
        drawBendLines(tree, part, *view);
        tree.Pen(part.reference_colour);
        if (view->flags & DR_VIEW_HOLE_SYMBOL) drawOpenings(tree, *view, *body.Solid());
        if (view->part_id && view->bolts.value.sym_axis)
            for (const Holes_s& own : holes.own) drawHoleCentres(tree, *view, own);
        if (library && !isCurved && view->view_type != GR_V_3D) {
            drawNorth(tree, part, *view);
            if (hasSigns(part)) drawSigns(tree, part, *view, *body.Solid());
        }
    }
    if (library && !isCurved) {
        constexpr int centreLine = 1, referenceLine = 4;
        // The figures of dimensions on the main part break its axes as well; drawEdges has taken
        // back its own interruption, so it is set again.
        tree.InterruptLinesAt(figures);
        const bool isPicture = view->view_type == GR_V_3D && !view->part_id;  // of a building
        if (part.switches & centreLine && !isPicture)
            drawAxis(tree, part, *view, model::objects::MiddleLineOf(part.model), intOption("QZ_CENTER_LINE_TYPE", 0));
        if (part.switches & referenceLine)
            drawAxis(tree, part, *view, library->GetReferenceLine(part.model),
                     std::atoi(option("QZ_DRAWING_PART_REFERENCE_LINE_TYPE").c_str()));
    }
    return tree.Finish();
}

}  // namespace drawings
