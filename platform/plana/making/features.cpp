/*
 * Finds the points of model objects that a dimension can hold on to, and gives each a word by
 * which it is found again after the model has changed. Most of it rests on extentIn, which
 * measures an object's box in a view; featuresOf makes points from the box, bolts, contour and
 * lines, and finer ones are made where they are asked for. The picking functions lead from a
 * clicked point to an object and a word, featureAt leads back. Where no feature lies, PlaceInBox_c
 * packs the distance from the box's edges into a negative word.
 */
#include "plana/making/features.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numbers>
#include <set>
#include <tuple>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/model/round_bodies.h"
#include "corpa/objects/bars.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "corpa/records/rebar.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/arch_ties.h"
#include "plana/making/clip.h"
#include "plana/making/curve.h"
#include "plana/making/cut_bars.h"
#include "plana/making/end_offset.h"
#include "plana/making/kept_extents.h"
#include "plana/making/levels.h"
#include "plana/making/places.h"
#include "plana/making/pour_joints.h"
#include "plana/making/ring.h"
#include "plana/making/shapes.h"
#include "plana/making/sides.h"
#include "plana/making/slanting_plates.h"
#include "plana/making/sloping_edges.h"
#include "plana/making/taper.h"
#include "plana/making/unfolded.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/queries.h"
#include "voluma/query_interface.h"
#include "voluma/unroll.h"

namespace drawings {

// Answers mode flags for solids, not a yes or no: a part whose one deformation is its camber is
// measured as if it were straight. With a contour, radius, warping or shortening as well it
// answers 0, and the body is taken as it stands.
unsigned straightened(int object) {
    const auto* part = model().Get<db_part_s>(object);
    const bool isOnlyCambered = part && part->contour.empty() && part->cambering != 0 && part->radius == 0 && part->warping1 == 0 &&
                                part->warping2 == 0 && !part->shortening;
    return isOnlyCambered ? solids::ModeUndeformed : 0u;
}

namespace {

// Solids of tubes and round bars have corners, which need not lie on the sides of the view.
void widenToRound(int part, geometry::Extrema_c& box) {
    // Sizes between 97 and 100 percent of the diameter are taken for the thickness of the body: at
    // a diameter of 100 a size of 98.5 grows by 0.75 on both sides, while one of 96 stays as it
    // is.
    constexpr double leastShare = 0.97;
    const std::string& profile = model().Get<db_part_s>(part)->profile;
    if (!model::isRoundProfile(profile)) return;
    const double diameter = model::GetProfileSize(profile).height;
    std::vector<double Vector_c::*> across;
    for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z})
        if (const double size = box.max.*axis - box.min.*axis; size < diameter && size > diameter * leastShare) across.push_back(axis);
    if (across.size() > 2) return;  // it is as long as it is thick
    for (const auto axis : across) {
        const double missing = diameter - (box.max.*axis - box.min.*axis);
        box.min.*axis -= missing / 2;
        box.max.*axis += missing / 2;
    }
}

// The solid of an arch has corners, between which it reaches further.
void widenToArch(int part, geometry::Extrema_c& box) {
    const db_part_s& record = *model().Get<db_part_s>(part);
    // Parts that do not follow an arc get an empty line and leave at the size check. For the
    // others the first, middle and last points fix the circle.
    const std::vector<Vector_c> line = isAlongArc(part) ? state().modelLibrary->GetReferenceLine(part) : std::vector<Vector_c>();
    solids::Arc_s arc;
    if (line.size() < 3 || !solids::ArcThrough(line.front(), line[line.size() / 2], line.back(), arc)) return;
    const Vector_c centre = arc.middle - arc.out * arc.radius, &axis = arc.up;
    double inner = 1e300, outer = 0;
    for (const Vector_c& p : state().modelLibrary->GetVertices(part)) {
        const double away = geometry::Length(geometry::Cross(p - centre, axis));
        inner = std::min(inner, away);
        outer = std::max(outer, away);
    }
    // Corners of a round profile miss its rim inside and outside alike, so the radius of its
    // middle plus half the diameter is taken: vertices from 951 to 1049 away and a diameter of 100
    // give 1050.
    if (model::isRoundProfile(record.profile)) outer = (inner + outer + model::GetProfileSize(record.profile).height) / 2;
    // True if the direction leads from the centre to a point of the arc and not into its gap: the
    // angle to the arc's middle has to be less than half / radius.
    const auto isOnArch = [&arc](const Vector_c& way) { return geometry::Dot(way, arc.out) > std::cos(arc.half / arc.radius); };
    for (const auto side : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        // An axis that leans out of the plane of the arc is left alone, since the full outer
        // radius would be too much for it.
        if (std::abs(axis.*side) > 1e-4) continue;
        Vector_c way;
        way.*side = 1;
        // The box can only grow here. Where the arc does not reach the outermost point of the
        // circle, the value from the corners stays.
        if (isOnArch(way)) box.max.*side = std::max(box.max.*side, centre.*side + outer);
        if (isOnArch(way * -1.0)) box.min.*side = std::min(box.min.*side, centre.*side - outer);
    }
}

}  // namespace

Vector_c normalOfOutline(const std::vector<db_corner_s>& outline) {
    std::vector<Vector_c> points;
    for (const db_corner_s& corner : outline) points.push_back(corner.p);
    return geometry::NormalOf(points);
}

// The facets of a round wall reach a little beyond its faces, or end a little before them. In the current system
static void reachFaces(int part, geometry::Extrema_c& box) {
    // Corners go to whole millimetres, counted from the start of the reference line and not from
    // the origin, if they are less than 0.15 off: a start at 0.4 and a corner at 100.3 give 100.4.
    constexpr double most = 0.15;
    const std::vector<Vector_c> line = isAlongArc(part) ? state().modelLibrary->GetReferenceLine(part) : std::vector<Vector_c>();
    for (Vector_c* corner : {&box.min, &box.max})
        for (const auto axis : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
            // Without a line the corner is its own start, the difference is 0 and nothing moves;
            // so parts that follow no arc pass unchanged.
            const double start = line.empty() ? corner->*axis : line.front().*axis, whole = start + std::round(corner->*axis - start);
            if (std::abs(whole - corner->*axis) < most) corner->*axis = whole;
        }
}

// The box is measured along the axes of `system`, which is the current one while `scope` lives.
// The corrections work in the same coordinates, so they have to run before it ends. They are for
// parts alone; surfacing and bars keep the box of their solid.
static bool extentOfBody(const drCoordinateSystem_s& system, int object, int type, geometry::Extrema_c& box) {
    const geometry::SystemScope scope(systemOf(system));
    // Adds to the mode already set instead of replacing it, so what extentIn asked for with
    // modeOfExtents still counts.
    const solids::SolidMode mode(solids::GetSolidMode() | straightened(object));
    const bool hasSolid = state().modelLibrary->GetSolidExtrema(object, box);
    if (hasSolid && type == DB_PART) {
        widenToRound(object, box);
        widenToArch(object, box);
        reachFaces(object, box);
    }
    return hasSolid;
}

static bool extentOfObject(const drCoordinateSystem_s& system, int object, int type, geometry::Extrema_c& box) {
    if (type == DB_PART || type == DB_SURFACING || type == DB_REBAR) return extentOfBody(system, object, type, box);
    const geometry::SystemScope scope(systemOf(system));
    return state().modelLibrary->GetExtrema(object, 4, box);
}

// Answers false without a library, for an unknown object and for one without a body. The points of
// a grid plane are added to what `box` holds already, so callers pass an empty one.
bool extentIn(const drCoordinateSystem_s& system, int object, geometry::Extrema_c& box) {
    const model::store::Object_s* row = state().modelLibrary ? model().Find(object) : nullptr;
    if (!row) return false;
    const int type = row->type;
    if (type == DB_PLANE) {
        const geometry::SystemScope scope(systemOf(system));
        for (const Vector_c& p : state().modelLibrary->GetAxisPoints(object)) box.Add(p);
        return !box.IsEmpty();
    }
    // Without a kept entry the object is measured at once in `system`. Otherwise the kept box is
    // in the coordinates of `view`, which may have another origin.
    const auto [kept, view] = keptExtent(system, object);
    const solids::SolidMode mode(modeOfExtents());
    if (!kept) return extentOfObject(system, object, type, box);
    // A failure is kept too, so an object without a body is not measured again and again.
    if (!kept->isKnown) {
        kept->hasBody = extentOfObject(view, object, type, kept->box);
        kept->isKnown = true;
    }
    if (!kept->hasBody) return false;
    box = kept->box;
    // Only a shift is applied, so both systems must have the same directions. If the origin of
    // `system` lies 1000 further along x than that of the kept view, the box moves by -1000 in x.
    if (!(view.origin == system.origin)) {
        const Vector_c by = geometry::TransformPoint(systemOf(system).toLocal, view.origin);
        box.min += by;
        box.max += by;
    }
    return true;
}

// Joints of pours and curved views have ways of their own. In a curved view the solid is flattened
// first and then its vertices are measured; without a solid there is no box. Here too points are
// added to `box`, so it has to come in empty.
bool extentIn(const drView_s& view, int object, geometry::Extrema_c& box) {
    const Unfolded_c flat(view);
    if (model().Get<db_pour_break_s>(object)) return extentOfJoint(object, view, box);
    const Curve_c curve(view);
    if (!curve) return extentIn(view.system, object, box);
    const solids::Solid_t solid = state().solids && model().Find(object) ? curve.Flat(state().solids->sol_create(object)) : nullptr;
    if (!solid) return false;
    const geoTransformation_t system = systemOf(view.system);
    for (const Vector_c& p : solid->vertices) box.Add(geometry::TransformPoint(system.toLocal, p));
    return true;
}

// True if the edge from a to b lies on a side of the view box and the object goes on beyond it, so
// that the edge is no end of the object. With a side at x = 5000 an object from 4000 to 6000 is
// cut off there, one that ends at 5000.01 is not.
bool isCutOffAt(const drView_s& view, int object, const Vector_c& a, const Vector_c& b) {
    constexpr double same = 0.02;
    geometry::Extrema_c whole;
    // The extent is asked for only when the edge does lie on a side, and `whole` then keeps it for
    // the sides still to be tried.
    const auto runsAlong = [&](double Vector_c::*axis, const Vector_c& side) {
        return std::abs(a.*axis - side.*axis) < same && std::abs(b.*axis - side.*axis) < same &&
               (!whole.IsEmpty() || extentIn(view, object, whole)) && whole.min.*axis < side.*axis - same &&
               whole.max.*axis > side.*axis + same;
    };
    return std::ranges::any_of(std::array{&Vector_c::x, &Vector_c::y},
                               [&](const auto axis) { return runsAlong(axis, view.box.min) || runsAlong(axis, view.box.max); });
}

// Visible grid planes square to `axis`, sorted by their place on it. A normal may lean by about
// 0.8 degrees, beyond that the plane is left out. The last field tells whether the plane is level
// in the model, whatever the view's directions are.
std::vector<GridPlace_s> gridPlaces(const drCoordinateSystem_s& view, double Vector_c::*axis) {
    std::vector<GridPlace_s> places;
    const geoTransformation_t system = systemOf(view);
    for (const int id : model().Ids(DB_PLANE)) {
        const auto* plane = model().Get<db_plane_s>(id);
        if (!plane || !plane->visible || !plane->grid) continue;
        const Vector_c normal = geometry::Normalised(geometry::Cross(plane->p[1] - plane->p[0], plane->p[2] - plane->p[0]));
        if (std::abs(geometry::TransformDirection(system.toLocal, normal).*axis) > 0.9999)
            places.push_back({id, geometry::TransformPoint(system.toLocal, plane->p[0]).*axis, std::abs(normal.z) > 0.9999});
    }
    std::ranges::sort(places, {}, &GridPlace_s::at);
    return places;
}

// The answer points into `places`, so that list has to outlive it. Null if the list is empty or
// the nearest plane is further away than gridReach.
const GridPlace_s* nearestOf(const std::vector<GridPlace_s>& places, double at) {
    const auto away = [at](const GridPlace_s& place) { return std::abs(place.at - at); };
    const auto nearest = std::ranges::min_element(places, {}, away);
    return nearest == places.end() || away(*nearest) > gridReach ? nullptr : &*nearest;
}

// Tells where a box lies among the grid planes, in tenths of a millimetre from its low side, so
// boxes placed alike give the same text wherever they are. A box from 1000 to 1400 with planes at
// 900 and 1200 gives "-1000 2000 ", if gridReach is at least 100.
std::string gridDistances(const drCoordinateSystem_s& view, const drBox_s& box, double Vector_c::*axis) {
    const std::vector<GridPlace_s> places = gridPlaces(view, axis);
    const double low = box.min.*axis, high = box.max.*axis;
    // A set, because one plane may be the nearest to several of the three places and also lie
    // between the ends; it puts the figures in order as well.
    std::set<long> distances;
    for (const double at : {low, (low + high) / 2, high})
        if (const GridPlace_s* nearest = nearestOf(places, at)) distances.insert(std::lround((nearest->at - low) * 10));
    for (const GridPlace_s& place : places)
        if (place.at > low && place.at < high) distances.insert(std::lround((place.at - low) * 10));
    std::string text;
    for (const long distance : distances) text += std::to_string(distance) + ' ';
    return text;
}

namespace {

std::vector<Feature_s> cutCornersOf(int part, const drView_s& view) {
    std::vector<Feature_s> corners;
    for (const Cut_s& cut : cutsOf(part, view.system)) corners.insert(corners.end(), cut.corners.begin(), cut.corners.end());
    std::ranges::copy(legEndsOf(part, view.system), std::back_inserter(corners));
    if (const auto taper = taperOf(part, view.system)) std::ranges::copy(taper->corners, std::back_inserter(corners));
    if (state().modelLibrary->IsConcrete(part) || slantingPlateIn(view))
        std::ranges::copy(sectionOf(part, view).corners, std::back_inserter(corners));
    return corners;
}

}  // namespace

// Corners of the box that is turned as the part is, by less than a right angle, counted as those of the other one. Which of its ends comes
// first makes no difference, nor does a quarter turn.
std::vector<Feature_s> turnedCornersOf(int part, const drView_s& view) {
    // The part's own system is asked for in model coordinates, from which the transformation into
    // the view starts.
    const geometry::SystemScope global{geoTransformation_t()};
    const std::optional<drCoordinateSystem_s> own = ownSystem(part);
    if (!own) return {};
    const geoTransformation_t system = systemOf(view.system);
    Vector_c along = geometry::TransformDirection(system.toLocal, geometry::Normalised(own->xPoint - own->origin));
    if (std::abs(along.z) > 0.9)  // seen from its end
        along = geometry::TransformDirection(system.toLocal, geometry::Normalised(own->yPoint - own->origin));
    if (const auto outwards = wayOfSpoke(part, view)) along = *outwards;
    along = geometry::Normalised(Vector_c{along.x, along.y, 0});
    // Quarter turns bring the angle into the range from about -41 to 49 degrees: 100 and -170 both
    // become 10. Slopes of 45 and -45 both become 45, clear of the limits, so a rounding error
    // does not renumber the corners.
    constexpr double lowest = -0.72, quarter = std::numbers::pi / 2;  // no usual slope, where a digit would decide
    const double angle = std::atan2(along.y, along.x), turn = angle - std::floor((angle - lowest) / quarter) * quarter;
    const Vector_c right{std::cos(turn), std::sin(turn), 0}, up{-right.y, right.x, 0};
    const auto inModel = [&](const Vector_c& p) { return geometry::TransformPoint(system.toGlobal, p); };
    geometry::Extrema_c box;
    // This system has the view's origin but turned axes; the sums below bring the corners back
    // into view coordinates. They count anticlockwise from the low left one, as the words 1 to 4
    // of the plain box do, and pickedOf relies on that.
    if (!extentIn({inModel({}), inModel(right), inModel(up)}, part, box)) return {};
    return {{part, TURNED_CORNER, right * box.min.x + up * box.min.y},
            {part, TURNED_CORNER + 1, right * box.max.x + up * box.min.y},
            {part, TURNED_CORNER + 2, right * box.max.x + up * box.max.y},
            {part, TURNED_CORNER + 3, right * box.min.x + up * box.max.y}};
}

namespace {

// Where strands pierce the plane that a section cuts.
std::vector<Feature_s> strandsIn(int object, const drView_s& view) {
    const auto* pattern = model().Get<db_rebar_s>(object);
    if (!pattern || pattern->kind != REBAR_STRAND || !isSection(view)) return {};
    db_rebar_s whole = *pattern;
    whole.unbonding.clear();
    std::vector<Feature_s> places;
    for (const reinforcement::Bar_s& strand : model::objects::MakeBars(whole).longitudinal) {
        // Strands are numbered in the order in which MakeBars gives them, so a word means the same
        // strand only as long as that order holds.
        const int word = FIRST_BOLT + static_cast<int>(places.size());
        Feature_s& place = places.emplace_back(object, word);
        for (size_t i = 1; i < strand.points.size(); ++i) {
            const Vector_c a = geometry::TransformPoint(systemOf(view.system).toLocal, strand.points[i - 1]),
                           b = geometry::TransformPoint(systemOf(view.system).toLocal, strand.points[i]);
            // Skips stretches on one side of the plane and those nearly parallel to it, for which
            // the division below would fail. From depth -100 to 300 a plane at 0 is met a quarter
            // of the way along. If several stretches cross it, the last one counts.
            if ((a.z - view.box.max.z) * (b.z - view.box.max.z) > 0 || std::abs(b.z - a.z) < 1) continue;
            place.point = a + (b - a) * ((view.box.max.z - a.z) / (b.z - a.z));
        }
        // One strand that never meets the plane is enough to drop the whole pattern.
        if (place.point == Vector_c()) return {};  // seen from the side
    }
    return places;
}

std::vector<Feature_s> finerFeaturesOf(int part, const drView_s& view) {  // that featuresOf leaves out
    const Unfolded_c flat(view);
    if (Curve_c(view) || !model().Get<db_part_s>(part)) return {};
    std::vector<Feature_s> finer = rimsOf(part, view.system);
    // In the view of a part featuresOf has added the cut corners already; here they would come
    // twice.
    if (!view.part_id) std::ranges::copy(cutCornersOf(part, view), std::back_inserter(finer));
    std::ranges::copy(turnedCornersOf(part, view), std::back_inserter(finer));
    std::ranges::copy(allSidesOf(part, view), std::back_inserter(finer));
    return finer;
}

}  // namespace

// The order of the list is a rule: the box corners 1 to 4 stand one after another, anticlockwise
// from the low left, and partsAt recognises a box by a 1 with a 3 two places on. Unknown objects
// give an empty list, as do those without an extent, apart from bolts, which need none.
std::vector<Feature_s> featuresOf(int object, const drView_s& view) {
    const Unfolded_c flat(view);
    std::vector<Feature_s> all;
    const model::store::Object_s* row = model().Find(object);
    if (!row || !state().modelLibrary) return all;
    if (row->type == DB_SCREW) {
        const geometry::SystemScope scope(systemOf(view.system));
        const std::vector<model::BoltPlace_s> bolts = state().modelLibrary->GetBoltPositions(object);
        // Words count up from FIRST_BOLT in step with the list, so the loop over the holes can
        // find a bolt by its word as an index.
        for (const model::BoltPlace_s& bolt : bolts)
            all.push_back({object, FIRST_BOLT + static_cast<int>(all.size()), flatIn(view, bolt.at)});
        if (view.part_id && !bolts.empty() && leansIn(bolts.front().axis))
            for (const Holes_s& holes : holesOf(partsIn(view), view.system))
                for (const Feature_s& centre : holes.bolts == object ? holes.centres : std::vector<Feature_s>())
                    all[size_t(centre.word - FIRST_BOLT)].point = centre.point;
        return all;
    }
    geometry::Extrema_c box;
    if (!extentIn(view, object, box)) return all;
    // In place of the whole extent the box of the bars at the cut is used; if there are none, the
    // whole one stays.
    if (row->type == DB_REBAR)
        if (const geometry::Extrema_c cut = barsAtCut(object, view); !cut.IsEmpty()) box = cut;
    const Vector_c corners[] = {{box.min.x, box.min.y, 0}, {box.max.x, box.min.y, 0}, {box.max.x, box.max.y, 0}, {box.min.x, box.max.y, 0}};
    for (int i = 0; i < 4; ++i) all.push_back({object, i + 1, corners[i]});
    std::ranges::copy(strandsIn(object, view), std::back_inserter(all));
    // A grid plane gives both ends of its line, which runs from edge to edge of the view box. One
    // that slants, or is parallel to the view, fits neither axis and gives none.
    if (row->type == DB_PLANE)
        for (const auto& [along, across] : {std::pair(&Vector_c::x, &Vector_c::y), std::pair(&Vector_c::y, &Vector_c::x)})
            for (const GridPlace_s& place : gridPlaces(view.system, along)) {
                if (place.plane != object) continue;
                Vector_c low, high;
                low.*along = high.*along = place.at;
                low.*across = view.box.min.*across;
                high.*across = view.box.max.*across;
                all.insert(all.end(), {{object, GRID_LOW, low}, {object, GRID_HIGH, high}});
            }
    // Curved views stop here: the contours and work lines that follow come straight from the model
    // and are not laid out along the curve.
    if (Curve_c(view)) {
        const Vector_c centre = (box.min + box.max) / 2;
        all.push_back({object, CENTRE, {centre.x, centre.y, 0}});
        return all;
    }
    if (state().modelLibrary->IsContourPlate(object)) {
        const geometry::SystemScope scope(systemOf(view.system));
        // The words follow the order of the contour, so a corner put in shifts the words of those
        // after it.
        int word = FIRST_PLATE_CORNER;
        for (const db_corner_s& corner : state().modelLibrary->GetContour(object)) all.push_back({object, word++, corner.p});
    }
    if (view.part_id) std::ranges::copy(cutCornersOf(object, view), std::back_inserter(all));
    all.push_back({object, CENTRE, (box.min + box.max) / 2});
    if (row->type == DB_PART && !state().modelLibrary->IsContourPlate(object)) {
        const geometry::SystemScope scope(systemOf(view.system));
        const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(object);
        if (line.size() > 1) {
            all.push_back({object, WORK_START, line.front()});
            all.push_back({object, WORK_END, line.back()});
        }
    }
    // Depth is dropped, so points compare by their place on paper alone.
    for (Feature_s& feature : all) feature.point.z = 0;
    return all;
}

namespace {
// An end of the part's line as far as the view box shows it. A line of two points is first moved
// by its end offsets, both in the direction from start to end: offsets of 50 and -30 turn 0 to
// 6000 into 50 to 5970. A line with more points counts as the chord from its first to its last. If
// nothing lies in the box there is no answer.
std::optional<Vector_c> endOfPiece(int part, const drView_s& view, bool isStart) {
    if (!state().modelLibrary || !model().Get<db_part_s>(part) || Curve_c(view)) return {};
    const geometry::SystemScope scope(systemOf(view.system));
    std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    if (line.size() == 2) {
        const Vector_c x = geometry::Normalised(line[1] - line[0]);
        line[0] += x * endOffset(part, true);
        line[1] += x * endOffset(part, false);
    }
    const auto piece = line.size() < 2 ? std::nullopt : within(view.box, line.front(), line.back());
    if (!piece) return {};
    const Vector_c& end = isStart ? piece->first : piece->second;
    return Vector_c{end.x, end.y, 0};
}

// Across the part; along it both ends stay where they are.
std::optional<Vector_c> endOnBody(int part, const drView_s& view, bool isStart) {
    // The reference line may run beside the body; the end then goes to a side or the middle of it,
    // first to one whose distance equals an offset in the part's record, else to the nearest. With
    // the line at 0 and the body from -300 to -100, an offset of 200 gives -200; without a fitting
    // one it is -100.
    constexpr double same = 1;
    // featuresOf gives these words to rows of type DB_PART only, and not to contour plates, so for
    // others the function ends before it reads the record.
    const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
    geometry::Extrema_c box;
    if (!start || !end || !extentIn(view, part, box)) return {};
    Vector_c at = isStart ? *start : *end;
    const db_place_s& place = model().Get<db_part_s>(part)->place;
    const auto isOffset = [&](double distance) {
        return std::ranges::any_of(std::array{place.planeOffset, place.depthOffset, place.d1[1], place.d1[2]},
                                   [distance](double offset) { return std::abs(std::abs(offset) - std::abs(distance)) < same; });
    };
    for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
        // Where the ends differ the part runs along this axis, which is left alone. A part that
        // lies aslant in the view is therefore not moved at all.
        if (std::abs((*start).*axis - (*end).*axis) > same) continue;
        const double line = at.*axis, low = box.min.*axis, high = box.max.*axis;
        std::array lines{low, high, (low + high) / 2};
        // Nearest first, which also settles which one wins if several fit an offset. At equal
        // distance the low side goes before the high one.
        std::ranges::stable_sort(lines, {}, [line](double other) { return std::abs(other - line); });
        if (std::abs(lines.front() - line) < same) continue;
        const auto own = std::ranges::find_if(lines, [&](double other) { return isOffset(other - line); });
        at.*axis = own == lines.end() ? lines.front() : *own;
    }
    return at;
}

class PlaceInBox_c {  // as a word: which edges it is measured from, and how far it is from them
public:
    explicit PlaceInBox_c(const geometry::Extrema_c& box) : lines{box.min, (box.min + box.max) / 2, box.max} {}

    Vector_c WayTo(const Vector_c& p) const {  // from the nearest ones
        return {p.x - lines[LineNear(&Vector_c::x, p)].x, p.y - lines[LineNear(&Vector_c::y, p)].y, 0};
    }
    static bool IsExact(double way) { return std::abs(way) <= exact; }
    int WordOf(const Vector_c& p) const { return WordOf(p, LineNear(&Vector_c::x, p), LineNear(&Vector_c::y, p)); }
    int WordFromOtherEnd(const Vector_c& p) const {  // of its height; 0: it is beside this end, or counts from the middle
        const size_t near = LineNear(&Vector_c::y, p), middle = 1;
        return near == middle || IsExact(WayTo(p).y) ? 0 : WordOf(p, LineNear(&Vector_c::x, p), 2 - near);
    }
    // Undoes WordOf in reverse: y was packed last and comes out first. As the word is -1 minus the
    // packed number, it is always below 0 and apart from the positive words of features.
    Vector_c PlaceOf(int word) const {
        Vector_c p;
        int rest = -1 - word;
        for (const auto axis : {&Vector_c::y, &Vector_c::x}) {
            p.*axis = lines[size_t(rest / most % int(lines.size()))].*axis + WayOf(rest % most);
            rest /= most * int(lines.size());
        }
        return p;
    }

private:
    // Small steps as far as the figure of a dimension may need them, beyond that large ones: there only an extension line begins.
    static constexpr int most = 15000, small = 6000, smallInMillimetre = 20;
    // Up to 300 from a line a step is 1/20 mm, beyond that it is 8 mm.
    static constexpr double exact = double(small) / smallInMillimetre, large = 8;
    // Turns a distance into a number from 1 to 14999, where 7500 stands for none. 12.35 is 247
    // steps and gives 7747; 340 is 6000 small steps and 5 large ones and gives 13505, which WayOf
    // turns back into 340. Beyond 12292 the count stops, and the distance comes back shortened.
    static int StepsOf(double way) {
        const double beyond = std::abs(way) - exact;
        const int steps = beyond <= 0 ? int(std::lround(std::abs(way) * smallInMillimetre))
                                      : std::min(small + int(std::lround(beyond / large)), most / 2 - 1);
        return most / 2 + (way < 0 ? -steps : steps);
    }
    static double WayOf(int steps) {
        const int from = steps - most / 2, near = std::clamp(from, -small, small);
        return double(near) / smallInMillimetre + (from - near) * large;
    }
    // Line and steps of x, then those of y, in one number. The largest is 45000 * 45000 - 1 =
    // 2024999999, which just fits an int, so there is hardly room for more steps or lines.
    // Changing a constant also changes the meaning of words made before.
    int WordOf(const Vector_c& p, size_t fromX, size_t fromY) const {
        int word = 0;
        for (const auto& [axis, from] : {std::pair(&Vector_c::x, fromX), std::pair(&Vector_c::y, fromY)})
            word = (word * int(lines.size()) + int(from)) * most + StepsOf(p.*axis - lines[from].*axis);
        return -1 - word;
    }
    size_t LineNear(double Vector_c::*axis, const Vector_c& p) const {
        // Sections grow from their middle. A length grows at one end, and nothing stays half-way.
        const double size = lines.back().*axis - lines.front().*axis, middle = size > 4 * exact ? size : 0;
        // Above a size of 1200 the middle is charged the whole size, so an edge always wins: at
        // 2000 a point right in the middle costs 2000 there and 1000 from either edge. At equal
        // cost the low edge is taken, as it comes first.
        const auto away = [&](const Vector_c& line) { return std::abs(p.*axis - line.*axis) + (&line == &lines[1] ? middle : 0); };
        return size_t(std::ranges::min_element(lines, {}, away) - lines.begin());
    }
    std::array<Vector_c, 3> lines;
};

}  // namespace

// Ties a point without a feature to a part there. With `along` the distance counts that the
// dimension would show, without it just how near the lines of the box are. If no part will do,
// object and word stay 0 and the point is loose.
Feature_s placeOnPart(const std::vector<Feature_s>& features, const Vector_c& p, const drView_s& view, const Vector_c* along) {
    Feature_s place{0, 0, p};
    constexpr double same = 0.5;
    std::pair least{true, 1e300};
    for (const int part : partsAt(features, p)) {
        geometry::Extrema_c box;
        if (!extentIn(view, part, box)) continue;
        const PlaceInBox_c inBox(box);
        const Vector_c way = inBox.WayTo(p);
        const SlopePlace_s slope = along ? placeOnSlope(part, p, *along, view) : SlopePlace_s();
        const double measured = slope.word ? slope.away : along ? std::abs(way.x * along->x) + std::abs(way.y * along->y) : 0;
        // The first member decides: a part with a line within 0.5 along the dimension beats one
        // without. After that the distance on paper adds a hundredth of itself. Along x, a way of
        // (0.2, 800) gives {false, 8.2} and wins over (12, 0) with {true, 12.12}.
        const std::pair away{measured > same, measured + geometry::Length(way) / 100};
        // Beyond 300 a word keeps steps of 8 only, too coarse for the figure of a dimension, so
        // such a part is passed over.
        if (away >= least || !PlaceInBox_c::IsExact(measured)) continue;
        least = away;
        place.object = part;
        place.word = slope.word ? slope.word : inBox.WordOf(p);
    }
    return place;
}

Feature_s placeOn(int part, const Vector_c& p, const drView_s& view) {
    geometry::Extrema_c box;
    return extentIn(view, part, box) ? Feature_s{part, PlaceInBox_c(box).WordOf(p), p} : Feature_s{0, 0, p};
}

// Moves the point to where its rounded word puts it: 338.5 from an edge is kept as 340, and the
// point goes there. If the word can't be resolved the point stays.
Feature_s asTold(Feature_s place, const drView_s& view) {
    if (place.word < 0) place.point = featureAt(place.object, place.word, view).value_or(place.point);
    return place;
}

// In views with heights a place is held by two words, one from each end of the part's height, so
// that WayIn can tell a part that moved from one that grew. The second stays empty for places
// within 300 of the nearer end and for those counted from the middle.
Held_s heldBy(const Feature_s& place, const drView_s& view) {
    geometry::Extrema_c box;
    const bool hasHeight = place.word < 0 && showsHeights(view) && extentIn(view, place.object, box);
    const SlopePlace_s slope = hasHeight ? placeOnSlope(place.object, place.point, upright, view) : SlopePlace_s();
    if (slope.word) return {{place.object, slope.word, place.point}, endBeside(place.object, place.point, view)};
    const int word = hasHeight ? PlaceInBox_c(box).WordFromOtherEnd(place.point) : 0;
    return {place, word ? Feature_s{place.object, word, PlaceInBox_c(box).PlaceOf(word)} : Feature_s()};
}

std::optional<Vector_c> Held_s::WayIn(const drView_s& view) const {
    // featureAt has no answer for a word on a slope, so alongSlope is tried first; if it fails,
    // the other end alone tells the way.
    if (isOnSlope(place.word))
        if (const auto now = alongSlope(place, otherEnd, view)) return Vector_c{now->x - place.point.x, now->y - place.point.y, 0};
    const auto wayOf = [&view](const Feature_s& f) -> std::optional<Vector_c> {
        const auto now = f.object ? featureAt(f.object, f.word, view) : std::nullopt;
        return now ? std::optional(Vector_c{now->x - f.point.x, now->y - f.point.y, 0}) : std::nullopt;
    };
    auto way = wayOf(isOnSlope(place.word) ? otherEnd : place);
    // Of two moves in height the smaller one counts, and none if they are opposed: 200 and 50 give
    // 50, 200 and -30 give 0. A part that grows by 200 at its top alone so leaves the place where
    // it was, as its lower end moved by 0.
    if (const auto other = wayOf(otherEnd); way && other)
        way->y = way->y * other->y <= 0 ? 0 : std::abs(other->y) < std::abs(way->y) ? other->y : way->y;
    return way;
}

// Words are compared, not points, so a shift of less than a step may pass as none. Words of
// features are not below 0 and get false.
bool isStillThere(int object, int word, const Vector_c& p, const drView_s& view) {
    geometry::Extrema_c box;
    return word < 0 && extentIn(view, object, box) && PlaceInBox_c(box).WordOf(p) == word;
}

// Looks the word up in the model as it is now; no answer means that the object or its feature is
// gone, or that the word is on a slope. endOnBody calls this again for WORK_START and WORK_END,
// which go to the plain search at the end, so the calls do not run in a circle.
std::optional<Vector_c> featureAt(int object, int word, const drView_s& view) {
    if (isOnSlope(word)) return {};  // it has a level of its own
    if (word < 0) {
        geometry::Extrema_c box;
        return extentIn(view, object, box) ? std::optional(PlaceInBox_c(box).PlaceOf(word)) : std::nullopt;
    }
    if (word == PIECE_START || word == PIECE_END) return endOfPiece(object, view, word == PIECE_START);
    if (word == BODY_START || word == BODY_END) return endOnBody(object, view, word == BODY_START);
    // The edges and the middle line borrow points of the box: its left corners 1 and 4, and the
    // centre.
    if (word == LOWER_EDGE || word == UPPER_EDGE) word = word == LOWER_EDGE ? 1 : 4;
    if (word == MIDDLE_LINE) word = CENTRE;
    const auto find = [word](const std::vector<Feature_s>& features) -> std::optional<Vector_c> {
        const auto found = std::ranges::find(features, word, &Feature_s::word);
        return found == features.end() ? std::nullopt : std::optional(found->point);
    };
    if (isOfSide(word)) return find(allSidesOf(object, view));
    if (word == SPOKE) return spokeAt(object, view);
    if (word == TRACE_FOOT || word == TRACE_TIP) return traceAt(object, word, view);
    if (word == ARC_CUT) return cutOfArc(object, view.system);
    if (word == ARC_CENTRE) {
        const auto arc = arcIn(object, view);
        return arc ? std::optional(arc->centre) : std::nullopt;
    }
    const auto plain = find(featuresOf(object, view));
    if (word >= TURNED_CORNER && word < TURNED_CORNER + 4) return find(turnedCornersOf(object, view));
    // The finer features are made only if the plain ones lack the word and it is high enough to be
    // theirs. The plain search goes first because in the view of a part the cut corners are in it.
    return plain || word < FIRST_CUT_CORNER ? plain : find(finerFeaturesOf(object, view));
}

// Lists the objects in rising order, each once however often it is drawn. A single list is kept,
// that of the last view asked for; another view, another revision of the model or other objects
// replace it.
std::vector<Feature_s> featuresIn(const drView_s& view) {
    struct Known_s {  // kept: a dimension in the making asks for them at each move of the mouse
        uint64_t model = ~uint64_t(0);
        std::set<int> objects;
        drView_s view;
        std::vector<Feature_s> features;
    };
    static Known_s known;
    std::set<int> objects;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const int object = all().GetModelObject(id);
        // Something drawn as a joint is not measured itself, but its bolts are, which is why they
        // are fetched outside this condition.
        if (all().GetModelObjectKind(id) != GR_K_JOINT) objects.insert(object);
        if (state().modelLibrary && model().Find(object))
            for (const int bolts : state().modelLibrary->GetBolts(object)) objects.insert(bolts);
    }
    // What two views must share for the kept points to hold. Any other member that comes to
    // influence featuresOf belongs in here too, or old points are answered.
    constexpr auto look = [](const drView_s& v) { return std::tie(v.system, v.box, v.curve, v.flags, v.view_type, v.part_id); };
    if (known.model == model().Revision() && known.objects == objects && look(known.view) == look(view)) return known.features;
    known = {model().Revision(), objects, view, {}};
    for (const int object : objects)
        for (const Feature_s& feature : featuresOf(object, view)) known.features.push_back(feature);
    return known.features;
}

// Finds parts whose box reaches into the circle around p; with a radius of 0, those in which p
// lies, give or take half a millimetre. A box wholly inside the circle is left out. From (0, 0) a
// box from (10, 0) to (50, 20) is 10 away at its nearest and 53.9 at its farthest, so a radius of
// 15 finds it.
std::vector<int> partsAt(const std::vector<Feature_s>& features, const Vector_c& p, double radius) {
    constexpr double same = 0.5;
    std::vector<int> parts;
    // `features.size() - 2` would wrap round for a short list, hence the sum on the left. The list
    // must be as featuresOf made it: sorted or filtered, the corners no longer stand two places
    // apart.
    for (size_t i = 0; i + 2 < features.size(); ++i) {
        if (features[i].word != 1 || features[i + 2].word != 3) continue;
        const Vector_c low = features[i].point - p, high = features[i + 2].point - p;  // corners of a box
        const double nearest = std::hypot(std::max({low.x, -high.x, 0.0}), std::max({low.y, -high.y, 0.0})),
                     farthest = std::hypot(std::max(-low.x, high.x), std::max(-low.y, high.y));
        if (nearest < radius + same && farthest > radius - same && model().Get<db_part_s>(features[i].object))
            parts.push_back(features[i].object);
    }
    return parts;
}

std::vector<Feature_s> featuresAt(const drView_s& view, const std::vector<Vector_c>& places) {
    std::vector<Feature_s> features = featuresIn(view);
    // Finer points are fetched only for parts under places where no plain feature is near, and the
    // set keeps a part under several places from adding them twice.
    std::set<int> parts;
    for (const Vector_c& p : places)
        if (!nearestOf(features, p).object)
            for (const int part : partsAt(features, p)) parts.insert(part);
    for (const int part : parts) std::ranges::copy(finerFeaturesOf(part, view), std::back_inserter(features));
    return features;
}

Feature_s pickedOf(const std::vector<Feature_s>& features, const Vector_c& p, const drView_s& view) {
    const Feature_s nearest = nearestOf(features, p);
    // A corner of the plain box that coincides with one of the turned box takes the latter's word,
    // which follows the part's own direction. Word 3, at the upper right, becomes TURNED_CORNER +
    // 2.
    const bool isOfBox = nearest.word > 0 && nearest.word < LOWER_EDGE && !view.part_id && !Curve_c(view);
    const auto turned = isOfBox ? featureAt(nearest.object, TURNED_CORNER + nearest.word - 1, view) : std::nullopt;
    return turned && geometry::Distance(*turned, nearest.point) < 0.01
               ? Feature_s{nearest.object, TURNED_CORNER + nearest.word - 1, nearest.point}
               : nearest;
}

namespace {

// Grid lines count as endless, since the distance is that from the line through both points. Lines
// within half a millimetre of p cross there if they differ by more than about 0.6 degrees; the
// same line drawn twice is no crossing.
bool isCrossingOfGrid(const drView_s& view, const Vector_c& p) {
    constexpr double same = 0.5;
    std::vector<Vector_c> ways;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        const auto* line = state().current->store.Get<drGridLine_s>(id);
        if (!line || line->points[0] == line->points[1]) continue;
        const Vector_c along = geometry::Normalised(line->points[1] - line->points[0]), to = p - line->points[0];
        if (std::abs(geometry::Cross(along, {to.x, to.y, 0}).z) < same) ways.push_back(along);
    }
    // Comparing with the first one is enough: if all are parallel to it, nothing crosses. Without
    // lines the comparison is never called, so front() is not asked of an empty list.
    return std::ranges::any_of(ways, [&ways](const Vector_c& way) { return std::abs(geometry::Cross(ways.front(), way).z) > 0.01; });
}

}  // namespace

Feature_s measuredOf(const std::vector<Feature_s>& features, const Vector_c& p, const drView_s& view) {
    const Feature_s picked = pickedOf(features, p, view);
    // Rests on the order of the words: all from WORK_START to CENTRE count as unseen. At a
    // crossing of the grid they give way to it, and an empty feature is answered.
    const bool isUnseen = picked.word >= WORK_START && picked.word <= CENTRE;
    return isUnseen && !view.part_id && isCrossingOfGrid(view, p) ? Feature_s() : picked;
}

namespace {

// The order matters: placeInGrid keeps the largest value it meets, and OFF_LINES has to be 0 to
// count as false in measuredAlong.
enum OnGrid_e { OFF_LINES, ON_LINE, ON_LINE_ACROSS };  // which tells where p lies along the dimension
OnGrid_e placeInGrid(const drView_s& view, const Vector_c& along, const Vector_c& p) {
    OnGrid_e found = OFF_LINES;
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) {
        const auto* line = state().current->store.Get<drGridLine_s>(id);
        const Vector_c way = line ? geometry::Normalised(line->points[1] - line->points[0]) : Vector_c();
        if (way == Vector_c() || std::abs(geometry::Cross(way, p - line->points[0]).z) > 0.5) continue;
        found = std::max(found, std::abs(geometry::Dot(way, along)) < 0.001 ? ON_LINE_ACROSS : ON_LINE);
    }
    return found;
}

}  // namespace

// Tries in turn a feature at p, the grid, a feature of a near part that is level with p, and at
// last a place in the box of a part.
Feature_s measuredAlong(const Vector_c& along, const std::vector<Feature_s>& features, const Vector_c& p, const drView_s& view) {
    constexpr double near = 15, same = 0.5;
    const Feature_s picked = measuredOf(features, p, view);
    if (picked.object) return picked;
    const OnGrid_e inGrid = view.part_id ? OFF_LINES : placeInGrid(view, along, p);
    // A line across the dimension fixes p, and so does a crossing. A line that runs otherwise does
    // not tell where on it p lies, so the search goes on, though without the level features.
    if (inGrid == ON_LINE_ACROSS || (inGrid && isCrossingOfGrid(view, p))) return {0, 0, p};
    const bool isAskew = std::min(std::abs(along.x), std::abs(along.y)) > 1e-6;
    // Has to see the full list, before the corners are thinned out below. If it stays empty, so
    // does `level`, and placeOnPart decides.
    const std::vector<int> parts = isAskew || inGrid ? std::vector<int>() : partsAt(features, p, near);
    std::vector<Feature_s> level = features;
    // Along x with p at (100.3, 500), corners at (100, 0) and (100, 490) are both 0.3 off and
    // stay; the latter is nearer and gets taken. Its part begins 10 below p, within the 15 of
    // `near`.
    std::erase_if(level, [&](const Feature_s& f) {
        return f.word == CENTRE || std::abs(geometry::Dot(f.point - p, along)) > same || !std::ranges::count(parts, f.object);
    });
    // Practically without a limit, since a corner of a near part may still be far away.
    const Feature_s beside = nearestOf(level, p, 1e9);
    return beside.object ? beside : placeOnPart(features, p, view, &along);
}

// An object of 0 in the answer means that nothing lies within `tolerance`; a feature at exactly
// that distance still counts. Among equals the earlier one in the list stays, apart from centres.
Feature_s nearestOf(const std::vector<Feature_s>& features, const Vector_c& p, double tolerance) {
    Feature_s nearest;
    double least = tolerance;
    for (const Feature_s& feature : features) {
        constexpr double same = 0.01;
        const double distance = std::hypot(feature.point.x - p.x, feature.point.y - p.y);
        const bool isBeside = std::abs(distance - least) < same;  // nobody means the middle of a part where another one begins
        // Distances less than 0.01 apart count as equal, and then a centre gives way whichever
        // came first: one at 2.000 followed by a corner at 2.005 ends with the corner, although
        // that is further away.
        if (isBeside && nearest.object && nearest.word != CENTRE && feature.word == CENTRE) continue;
        if (distance < least || (distance == least && !nearest.object) || (isBeside && nearest.word == CENTRE && feature.word != CENTRE)) {
            least = distance;
            nearest = feature;
        }
    }
    return nearest;
}

}  // namespace drawings
