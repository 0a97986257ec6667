// How an object lies in its drawing: as it is made in the workshop, or as it is built.

#include "plana/making/views/axes.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <ranges>
#include <span>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/arcs.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/treated_faces.h"
#include "corpa/records/part.h"
#include "geometry/corner_chamfer.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/family.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"

using geometry::Cross;
using geometry::Dot;
using geometry::Normalised;

namespace drawings {

namespace {

// Which way the corners of an outline lie from their mirror images; of several ways the one that leans least against an axis, by angle.
std::optional<double> mirroredAlong(const std::vector<db_corner_s>& contour, const Vector_c& x, const Vector_c& y) {
    constexpr double same = 1;
    const size_t count = contour.size();
    std::optional<double> least;
    for (size_t pairing = 0; pairing < count; ++pairing) {
        const auto imageOf = [&](size_t i) { return contour[(pairing + count - i) % count].p; };
        Vector_c way;
        for (size_t i = 0; i < count; ++i)
            if (const Vector_c to = imageOf(i) - contour[i].p; geometry::Length(to) > geometry::Length(way)) way = to;
        const Vector_c along = Normalised(way), middle = contour[0].p + imageOf(0);
        const auto isMirrored = [&](size_t i) {
            const Vector_c to = imageOf(i) - contour[i].p;
            return geometry::Length(Cross(to, along)) < same && std::abs(Dot(contour[i].p + imageOf(i) - middle, along)) < 2 * same;
        };
        const double lean = std::remainder(std::atan2(Dot(along, y), Dot(along, x)), std::numbers::pi / 2) * 180 / std::numbers::pi;
        if ((!least || std::abs(lean) < std::abs(*least)) && std::ranges::all_of(std::views::iota(size_t{0}, count), isMirrored))
            least = lean;
    }
    return least;
}

// A plate whose outline was begun at a clipped corner lies square to its sides all the same, as its NC file has it. So does one that was
// begun along a side which hardly leans, as those of webs with a kink and of tapered flanges do, or on an arc.
void squareToSides(const db_part_s& plate, const Vector_c& origin, Vector_c& x, Vector_c& y) {
    constexpr double clearly = 1.1, hardly = 3;  // degrees
    model::objects::PlateFrame_s sides;
    geometry::Extrema_c askew, square;
    if (!model::objects::isPlate(plate) || !model::objects::LayPlate(plate, sides) ||
        !extentIn(systemWith(origin, x, y), plate.id, askew) || !extentIn(systemWith(origin, sides.x, sides.y), plate.id, square))
        return;
    const auto areaOf = [](const geometry::Extrema_c& box) { return (box.max.x - box.min.x) * (box.max.y - box.min.y); };
    const double quarter = std::numbers::pi / 2, angle = std::atan2(Dot(sides.x, y), Dot(sides.x, x)),
                 least = std::remainder(angle, quarter) * 180 / std::numbers::pi;
    const bool isBegunOnArc = std::ranges::any_of(std::span(plate.contour).first(2),
                                                  [](const db_corner_s& corner) { return corner.chamfer == geometry::CornerArcPoint; });
    if (!isBegunOnArc && std::abs(least) > hardly && areaOf(askew) < clearly * areaOf(square)) return;
    turn(x, y, least);
    constexpr double mostLeaning = 15;  // slabs that follow a curve may have no side that lies square to their axis
    const auto lean = state().modelLibrary->IsConcrete(plate.id) ? mirroredAlong(plate.contour, x, y) : std::nullopt;
    if (lean && std::abs(*lean) < mostLeaning) turn(x, y, *lean);
}

}  // namespace

bool isPadFooting(int id) { return familyOf(id) == Family_e::PadFooting; }

bool isCastWhereItStands(int id) {
    const auto* part = model().Get<db_part_s>(id);
    return part && familyOf(*part) == Family_e::Column && part->castUnitType == 1 && state().modelLibrary->IsConcrete(id);
}

// coord_sys: 0 as the object stands, turned so that it reads from left to right or from below; 1 along the axes of the model; 2 and above
// the object's own system as it is.
drCoordinateSystem_s mainSystem(int object, const drViews_s& settings) {
    const geometry::SystemScope global{geoTransformation_t()};
    const int of = mainPartOf(object);
    Vector_c p[3];
    if (!state().modelLibrary->GetCoordinateSystem(of, p)) return {};
    Vector_c x = Normalised(p[1] - p[0]);
    Vector_c z = Normalised(Cross(x, p[2] - p[0]));
    Vector_c y = Cross(z, x);
    if (const auto* part = model().Get<db_part_s>(of); part && settings.coord_sys == 0) {
        model::objects::LayOnChord(*part, x, y, z);
        if (model::objects::isPolybeam(*part) && state().modelLibrary->IsConcrete(of)) model::objects::LayOnLongestLeg(*part, x, y, z);
    }
    const bool isBuiltUpright = isPadFooting(of) || isCastWhereItStands(of);
    const bool plate = !isBuiltUpright && (state().modelLibrary->IsPlate(of) || state().modelLibrary->IsContourPlate(of));
    if (settings.coord_sys == 1) {
        x = {1, 0, 0};
        y = {0, 0, 1};
        if (std::abs(Normalised(p[1] - p[0]).y) > 0.7) x = {0, 1, 0};
    } else if (settings.coord_sys == 0 && !plate) {
        const bool upright = std::abs(x.z) > 0.7;
        if (upright && isBuiltUpright) {  // stands, seen from where x goes to the right
            x = std::abs(y.x) > std::abs(z.x) - 1e-6 ? y : z;
            y = {0, 0, 1};
            if (x.x < 0) x = -x;
        } else {  // columns from a workshop lie with their foot on the left
            const bool backwards = upright ? x.z < 0 : std::abs(x.x) > 0.7 ? x.x < 0 : x.y < 0;
            if (backwards) {
                x = -x;
                z = Cross(x, y);
            }
            if (!upright && y.z < -0.1) y = -y;
        }
        z = Cross(x, y);
    }
    const bool isStair = std::abs(z.z) < 0.01 && state().modelLibrary->IsContourPlate(of) && state().modelLibrary->IsConcrete(of);
    if (settings.coord_sys == 0 && isStair) {  // stands as it is built
        y = {0, 0, 1};
        x = Normalised(Cross(y, z));
        if (std::abs(x.x) > 0.7 ? x.x < 0 : x.y < 0) x = -x;
    }
    const auto* part = model().Get<db_part_s>(of);
    if (settings.coord_sys == 0 && part && model::objects::IsReadLevel(*part, z)) {
        y = {0, 0, 1};
        x = Cross(y, z);
    }
    Vector_c top[4];
    if (settings.coord_sys == 0 && part && part->topFace > 0 && state().modelLibrary->GetTopInFormFace(of, top)) {  // as in the form
        const Vector_c up = Normalised(Cross(top[1] - top[0], top[3] - top[0]));
        if (const Vector_c level = x - up * geometry::Dot(x, up); geometry::Length(level) > 0.5) {
            x = Normalised(level);
            y = Cross(up, x);
        }
    }
    // Slabs and plates of steel lie lengthwise, whichever edge was picked first.
    const bool isWorkedFlat = plate && (std::abs(z.z) > 0.99 || !state().modelLibrary->IsConcrete(of));
    const bool isSteel = plate && !state().modelLibrary->IsConcrete(of);
    if (settings.coord_sys == 0 && of == object && isSteel && model::objects::TreatedSide(of, z) < 0) {  // its ribs are seen
        y = -y;
        z = -z;
    }
    if (settings.coord_sys == 0 && isWorkedFlat) squareToSides(*part, p[0], x, y);
    geometry::Extrema_c flat;
    if (settings.coord_sys == 0 && isWorkedFlat && extentIn(systemWith(p[0], x, y), of, flat) &&
        flat.max.y - flat.min.y > 1.05 * (flat.max.x - flat.min.x))
        turn(x, y, 90);
    const bool isFloor = plate && z.z > 0.99 && part && !part->topFace && state().modelLibrary->IsConcrete(of);
    const bool isTurnedRound = std::abs(x.x) > 0.01 ? x.x < 0 : x.y < 0;  // against the plans, by the order of its corners
    if (settings.coord_sys == 0 && isFloor && isTurnedRound) turn(x, y, 180);
    const bool isUpright = std::abs(z.z) < 0.1 && plate && !state().modelLibrary->IsConcrete(of);
    const bool isUpsideDown = std::abs(y.z) > 0.1 ? y.z < 0 : x.z < 0;  // by the order in which its corners were picked
    if (settings.coord_sys == 0 && of != object && isUpright && isUpsideDown) turn(x, y, 180);
    z = Cross(x, y);
    if (settings.coord_sys_x_rotate) turn(y, z, settings.coord_sys_x_rotate);
    if (settings.coord_sys_y_rotate) turn(z, x, settings.coord_sys_y_rotate);
    if (settings.coord_sys_z_rotate != 0) turn(x, y, settings.coord_sys_z_rotate);
    return systemWith(p[0], x, y);
}

}  // namespace drawings
