#include "plana/making/cut_faces.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "indexa/catalogs.h"
#include "plana/making/family.h"
#include "plana/making/features.h"
#include "plana/making/lean_to.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/making/whole_flights.h"
#include "plana/state.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

bool isOfBuilding(const drView_s& view) {
    const bool isFlat = view.view_type == GR_V_MODEL || (view.view_type == GR_V_GRABBED && !(view.placement & DR_VIEW_OBLIQUE));
    return isFlat && !view.part_id && view.curve.empty();
}

bool isFooting(int id) { return isAnyFooting(familyOf(id)); }

constexpr double onLine = 0;

int partUnder(int object) {  // of bars and treatments; else it is the part itself
    const auto* bars = model().Get<db_rebar_s>(object);
    const auto* treatment = model().Get<db_surface_s>(object);
    return bars ? bars->part : treatment ? treatment->part : object;
}

bool standsOnGridLine(const drView_s& view) {
    return std::ranges::any_of(gridPlaces(view.system, &Vector_c::z), [](const GridPlace_s& place) { return std::abs(place.at) < 1; });
}

}  // namespace

bool isCutOnGridLine(const drView_s& view, int object) {
    constexpr double beyond = 500,
                     facade = 2000;  // columns and beams stand on their line; who looks from farther out wants to see the front
    if (hasCutPlane(view) || !isOfBuilding(view) || isFromAbove(view) || view.box.max.z < 1 || view.box.max.z > facade) return false;
    const int part = partUnder(object);
    geometry::Extrema_c box;
    return model().Get<db_part_s>(part) && hatchOfMaterial(part) != std::string_view("steel") && !isFooting(part) &&
           extentIn(view, part, box) && box.min.z < -beyond && box.max.z > beyond && standsOnGridLine(view);
}

namespace {

bool looksDown(const drView_s& view) { return geometry::TransformDirection(systemOf(view.system).toGlobal, {0, 0, 1}).z > 0.99; }

bool endsWithinStorey(const drView_s& view, const geometry::Extrema_c& box) {
    constexpr double shown = 500;  // by the plans of other levels
    return std::ranges::none_of(gridPlaces(view.system, &Vector_c::z), [&box](const GridPlace_s& level) {
        return std::abs(level.at) > 1 && level.at > box.min.z - shown && level.at < box.max.z + shown;
    });
}

// Of a floor, a beam of concrete or a rafter with its purlins against the plane of the view. 0: it is none
double slopeIn(const drView_s& view, int part) {
    const geometry::SystemScope scope(systemOf(view.system));
    if (state().modelLibrary->IsContourPlate(part)) {
        const std::vector<db_corner_s> corners = state().modelLibrary->GetContour(part);
        const Vector_c normal = corners.size() < 3 ? Vector_c() : normalOfOutline(corners);
        return std::hypot(normal.x, normal.y) / std::abs(normal.z);
    }
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    if (line.size() != 2 || std::abs(line.back().z - line.front().z) < 1 || familyOf(part) == Family_e::Wall) return 0;
    if (!state().modelLibrary->IsConcrete(part) && purlinsOn(part).empty()) return 0;
    const Vector_c way = line.back() - line.front();
    return std::abs(way.z) / std::hypot(way.x, way.y);
}

// Where it reaches out of the depth of the view: the extent of a floor that drains, of a roof or beam that no other plan shows, and of what
// lies in and on them. None: a ramp from storey to storey, stairs, and all else
std::optional<geometry::Extrema_c> extentOfGentleSlope(const drView_s& view, int object) {
    constexpr double level = 0.003, gentle = 0.1;
    const int part = partUnder(object);
    if (hasCutPlane(view) || !isOfBuilding(view) || !model().Get<db_part_s>(part)) return {};
    const bool isRafter = !state().modelLibrary->IsConcrete(part) && !state().modelLibrary->IsContourPlate(part);
    const double slope = slopeIn(view, part), steep = isRafter ? steepestRafter : 0.36;
    const bool isDrained = slope < gentle && state().modelLibrary->IsContourPlate(part),
               isRoof = slope > level && slope < steep && looksDown(view);
    geometry::Extrema_c box;
    if ((!isDrained && !isRoof) || !extentIn(view, part, box)) return {};
    if (geometry::Extrema_c own; model().Get<db_surface_s>(object) && extentIn(view, object, own)) box.Add(own);
    const bool reachesOut = box.min.z < view.box.min.z || box.max.z > view.box.max.z;
    return reachesOut && (isDrained || endsWithinStorey(view, box)) ? std::optional(box) : std::nullopt;
}

constexpr double beyondSlope = 1;

}  // namespace

double topShownOf(const drView_s& view, int object) {
    constexpr double throughWindows = 1100;  // above the floor
    constexpr double underFoot = 150;        // of a wall: screed and the like
    const double top = view.box.max.z;
    const auto* part = model().Get<db_part_s>(object);
    geometry::Extrema_c box;
    const bool isWall =
        part && familyOf(*part) == Family_e::Wall && top > 0 && top < throughWindows && state().modelLibrary->IsConcrete(object);
    if (!isWall) {
        if (!looksDown(view)) return top;
        const bool isAbove = isOfBuilding(view) && part && extentIn(view, object, box) && box.min.z > top;
        if (isAbove && isOnWholeRafter(view, object)) return box.max.z + beyondSlope;
        const auto slope = extentOfGentleSlope(view, object);
        const bool isOfStorey = slope && slope->min.z < std::min(top, throughWindows);  // else one walks below it
        return isOfStorey ? std::max(top, slope->max.z + beyondSlope) : top;
    }
    if (hasCutPlane(view) || !isOfBuilding(view) || !looksDown(view) || !extentIn(view, object, box)) return top;
    if (box.min.z >= top || box.max.z <= throughWindows + 1) return top;
    const bool isOnFloor = std::abs(box.min.z) < underFoot || standsOnGridLine(view);  // else it lies where it cuts what one wants to see
    return isOnFloor ? throughWindows : top;
}

double bottomShownOf(const drView_s& view, int object) {
    const double depth = view.box.min.z;
    geometry::Extrema_c box;
    if (isOfBuilding(view) && !hasCutPlane(view) && extentIn(view, object, box) && box.min.z < depth && isOfDeepFlight(view, object))
        return box.min.z - beyondSlope;
    const auto slope = extentOfGentleSlope(view, object);
    return slope && slope->max.z >= depth ? std::min(depth, slope->min.z - beyondSlope) : depth;
}

bool hasCutPlane(const drView_s& view) { return isSection(view) || view.placement & DR_VIEW_OF_SECTION; }

std::optional<double> cutPlaneOf(const drView_s& view, const drPart_s& part) {
    if (hasCutPlane(view)) return topShownOf(view, part.model);
    if (part.kind != GR_K_PART || !isOfBuilding(view)) return {};
    const std::string& hatch = part.section_hatch.value.hatch_name;
    if (hatch == "None") return {};
    if (hatch == "Automatic" && hatchOfMaterial(part.model) == std::string_view("steel")) return {};  // thinner than its lines
    geometry::Extrema_c box;
    if (!extentIn(view, part.model, box)) return {};
    const Vector_c size = box.max - box.min;
    // As a floor in its plan: its hatch would cover all the rest. Walls round a house only have the size of one.
    const bool isLyingInPlane = 2 * size.z < std::min(size.x, size.y) && !state().modelLibrary->IsPolybeam(part.model);
    const auto isCutAt = [&box](double z) { return box.min.z < z - 1 && box.max.z > z + 1; };
    if (isCutOnGridLine(view, part.model)) return onLine;
    const double front = topShownOf(view, part.model);
    if (isCutAt(front)) return isLyingInPlane ? std::nullopt : std::optional(front);
    const bool isInGround = isFooting(part.model) && !isFromAbove(view);  // where an elevation is a section along its line
    return isInGround && isCutAt(onLine) ? std::optional(onLine) : std::nullopt;
}

const char* hatchOfMaterial(int object) {
    const auto* part = model().Get<db_part_s>(object);
    int type = 1;
    if (part) catalogs::MaterialCatalog_i::Get()->GetMaterialType(part->material, type);
    const bool isInsulation = type == 6 && state().modelLibrary && state().modelLibrary->IsConcrete(object);  // a leaf that isn't poured
    return isInsulation ? "insulation" : type == 2 ? "concrete" : type == 5 ? "wood" : "steel";
}

}  // namespace drawings
