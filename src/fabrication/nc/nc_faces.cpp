/*
 * Describes one side of a part as a flat frame with a band of heights, and draws from the solid
 * the outlines of the material in that band. `NcFace` makes the frame that `NcOutlines` and
 * `NcHasBlindCuts` work on. The usual start is a section through the band: its edges are widened,
 * overhanging steps are added, and the band's shadow takes its place where the two still differ.
 * Tubes use the shadow or four computed corners instead. At the end the loops are rounded,
 * simplified, given a direction and a starting point, and sorted.
 */
#include "fabrication/nc/nc_faces.h"

#include <cmath>
#include <map>

#include "base/options/opt_options.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fabrication/nc/nc_bevels.h"
#include "geometry/convex_hull.h"
#include "geometry/current_system.h"
#include "geometry/geo_distance.h"
#include "geometry/geo_restored_boolean.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"
#include "voluma/queries.h"
#include "voluma/shadows.h"

using geometry::Cross, geometry::Dot;
using Points_t = std::vector<Vector_c>;

namespace {

constexpr double flat = 1e-4;  // sine of an angle that no saw can see

// Positive when the points run counterclockwise. The edge from the last point back to the first is
// implied, so loops here do not repeat their first point as the polygons of the curve search do.
double signedArea(const Points_t& points) {
    double area = 0;
    for (size_t i = 0; i < points.size(); ++i) {
        const Vector_c &a = points[i], &b = points[(i + 1) % points.size()];
        area += (a.x * b.y - b.x * a.y) / 2;
    }
    return area;
}

bool isRound(const ncPart_t& part) { return part.code[0] == 'R' || part.profile.IsTube(); }
bool hasWalls(const ncPart_t& part) { return !isRound(part) && std::string_view("CMS").find(part.code[0]) != std::string_view::npos; }

char referenceOf(int position, char one, char two) { return position == 1 ? one : position == 2 ? two : 's'; }

struct Region_s {  // outlines with their holes
    std::vector<std::vector<Points_t>> areas;
};

Region_s sectionOf(const ncPart_t& part, const ncFace_t& face, double height) {
    const geometry::SystemScope scope{geoTransformation_t()};  // the body lies in the part's own system
    const Vector_c at = face.origin + face.out * height, plane[3] = {at, at + Vector_c{1000, 0, 0}, at + face.y * 1000};
    Region_s region;
    for (const solids::SectionPolygon_s& polygon : solids::IntersectPlane(part.solid, plane).polygons) {
        region.areas.emplace_back();
        for (const solids::SectionLoop_s& loop : polygon.loops) {
            Points_t& points = region.areas.back().emplace_back();
            for (const Vector_c& p : loop.points) {
                const Vector_c q = face.ToFace(p);
                points.push_back({q.x, q.y, 0});
            }
        }
    }
    return region;
}

// Keeps what lies between two limits on one axis, one limit after the other. A point on a limit
// stays, and a crossing is added only between ends strictly on either side, so a touching point is
// not added twice. From -2 to 8 with the low limit 0 the factor is -2 / -10 = 0.2, which lands on
// 0. The other coordinates are interpolated with it, and the result may be empty.
Points_t clipped(Points_t points, double Vector_c::*axis, double low, double high) {
    for (const auto& [limit, sign] : {std::pair(low, 1.0), std::pair(high, -1.0)}) {
        Points_t inside;
        for (size_t i = 0; i < points.size(); ++i) {
            const Vector_c &a = points[i], &b = points[(i + 1) % points.size()];
            const double da = (a.*axis - limit) * sign, db = (b.*axis - limit) * sign;
            if (da >= 0) inside.push_back(a);
            if ((da > 0 && db < 0) || (da < 0 && db > 0)) inside.push_back(a + (b - a) * (da / (da - db)));
        }
        points = std::move(inside);
    }
    return points;
}

struct Overhangs_s {
    std::vector<Points_t> steps;
    bool hasSlants = false, hasSlantedCuts = false;  // the roundings of a profile are slants, too
    bool hasCutsAlong = false;                       // flat faces along the part, wherever they lie
};

// What overhangs the section: under the faces that look away from it. Steps come as pieces; slants only tell that there are some.
Overhangs_s overhangsOf(const ncPart_t& part, const ncFace_t& face) {
    Overhangs_s found;
    for (const solids::Face_s& one : part.solid->faces) {
        const double slope = Dot(one.normal, face.out);
        if (std::abs(slope) < flat) continue;
        if (!one.surface && std::abs(one.normal.x) < 0.3) found.hasCutsAlong = true;
        const solids::Loop_s& loop = part.solid->loops[size_t(one.firstLoop)];
        Points_t points;
        for (const int vertex : loop.vertices) points.push_back(face.ToFace(part.solid->vertices[size_t(vertex)]));
        // With a band from 0 to 20 and the section at 10, a ceiling at 15 counts, because the
        // section misses the material above it. A floor at 15 does not, as the material under it
        // reaches down to where the section looks.
        const auto [lowest, highest] = std::ranges::minmax(points, {}, &Vector_c::z);
        // A face that looks down counts as far as it lies above the section, one that looks up as far as it lies below.
        if (slope < 0 ? highest.z <= face.section + 0.001 || lowest.z >= face.high - 0.001
                      : lowest.z >= face.section - 0.001 || highest.z <= face.low + 0.001)
            continue;
        if (std::abs(slope) < 0.9999) {
            found.hasSlants = true;
            if (!one.surface) found.hasSlantedCuts = true;
            continue;
        }
        points = clipped(std::move(points), &Vector_c::z, face.low, face.high);
        for (Vector_c& p : points) p.z = 0;
        if (points.size() > 2 && std::abs(signedArea(points)) > 0.01) found.steps.push_back(std::move(points));
    }
    return found;
}

// Joins the areas of the section and then the pieces, one at a time. Whatever way the loops came,
// the first of an area goes in counterclockwise and its holes clockwise. `all` stays empty until
// the first area moves in, so no input gives an empty region.
Region_s united(const Region_s& section, const std::vector<Points_t>& pieces) {
    geoAreaList_t all;
    const auto add = [&](const std::vector<Points_t>& loops) {
        geoAreaList_t one = geo_area_list_new();
        geo_area_a* area = geo_area_new(*one);
        for (size_t i = 0; i < loops.size(); ++i) {
            const bool wanted = i == 0, isCounterClockwise = signedArea(loops[i]) > 0;
            geo_loop_a* loop = geo_loop_new(*area, i > 0, i > 0 ? 3 : 1);
            if (wanted == isCounterClockwise)
                geo_loop_fill(*loop, int(loops[i].size()), loops[i].data());
            else
                geo_loop_fill_reversed(*loop, int(loops[i].size()), loops[i].data());
        }
        geo_area_list_update_extrema(*one);
        if (!all)
            all = std::move(one);
        else if (geo_area_list_update_extrema(*all))
            geometry::UniteIntoAreaListByPolyBoolean(one.get(), all, 0.02);
    };
    for (const auto& area : section.areas) add(area);
    for (const Points_t& piece : pieces) add({piece});
    Region_s region;
    geo_area_cursor_a cursor = geo_area_cursor_new(all.get());
    while (all && geo_area_cursor_next_area(cursor)) {
        region.areas.emplace_back();
        for (Points_t points; geo_area_cursor_next_loop(cursor, points);) region.areas.back().push_back(points);
    }
    return region;
}

// The shadow itself, from the body between `low` and the upper end of the face.
Region_s shadowOf(const ncPart_t& part, const ncFace_t& face, double low) {
    const geometry::SystemScope scope{geoTransformation_t()};
    geometry::Extrema_c box;
    for (const Vector_c& vertex : part.solid->vertices) box.Add(face.ToFace(vertex));
    // The slice is a box that reaches 1 beyond the body on its four sides, so that no side of the
    // body coincides with one of the box. Across the face it ends exactly at `low` and
    // `face.high`.
    geometry::PolymeshData_s slice;
    for (const double z : {low, face.high})
        for (const auto& [x, y] : {std::pair(box.min.x, box.min.y), {box.max.x, box.min.y}, {box.max.x, box.max.y}, {box.min.x, box.max.y}})
            slice.vertices.push_back(face.origin + Vector_c{x + (x > box.min.x ? 1 : -1), 0, 0} + face.y * (y + (y > box.min.y ? 1 : -1)) +
                                     face.out * z);
    slice.faces = {{{3, 2, 1, 0}}, {{4, 5, 6, 7}}, {{0, 1, 5, 4}}, {{1, 2, 6, 5}}, {{2, 3, 7, 6}}, {{3, 0, 4, 7}}};
    // The faces above are listed for a right-handed frame. With y = (0, 1, 0) and out = (0, 0, -1)
    // the product is -1, and without turning the loops the box would be inside out.
    if (Dot(Cross({1, 0, 0}, face.y), face.out) < 0)
        for (auto& one : slice.faces) std::ranges::reverse(one[0]);
    const solids::Solid_t piece = solids::Common(part.solid, solids::FromMesh(slice));
    const geometry::SystemScope onFace(geometry::CoordinateSystem(face.origin, {1, 0, 0}, face.y));
    return {solids::GetShadow(std::span(&piece, 1))};
}

// Two regions match only if this holds both ways. All corners of a rectangle lie on the edges of
// one that has a notch in its side, but the inner corners of the notch lie on no edge of the
// rectangle. A region without corners passes.
bool isWithin(const Region_s& region, const Region_s& other) {  // each corner lies on an edge of the other
    constexpr double tolerance = 0.1;
    const auto isOnEdge = [&](const Vector_c& corner) {
        for (const auto& loops : other.areas)
            for (const Points_t& loop : loops)
                for (size_t i = 0; i < loop.size(); ++i)
                    if (geo_point_near_segment(loop[i], loop[(i + 1) % loop.size()], corner, tolerance)) return true;
        return false;
    };
    return std::ranges::all_of(region.areas, [&](const auto& loops) {
        return std::ranges::all_of(loops, [&](const Points_t& loop) { return std::ranges::all_of(loop, isOnEdge); });
    });
}

// Points in the middle of straight edges, and points that are there twice
void simplify(Points_t& points) {
    // Taking out a point gives its neighbours a new line, so the passes go on until nothing
    // changes or three points are left. When point 0 is erased the index wraps below 0, and the
    // loop's increment brings it back.
    for (bool changed = true; changed && points.size() > 3;) {
        changed = false;
        for (size_t i = 0; i < points.size() && points.size() > 3; ++i) {
            const Vector_c &a = points[(i + points.size() - 1) % points.size()], &p = points[i], &b = points[(i + 1) % points.size()];
            const double length = geometry::Distance(a, b);
            const double off = length > 0.01 ? std::abs(Cross(b - a, p - a).z) / length : geometry::Distance(a, p);
            if (off > 0.005 && geometry::Distance(a, p) > 0.01) continue;
            points.erase(points.begin() + ptrdiff_t(i--));
            changed = true;
        }
    }
}

// Moves each edge away from the material, as far as `distance` tells for its middle and the way out.
template <typename Distance_t>
void moveEdges(Points_t& points, bool isOuter, const Distance_t& distance) {
    const size_t n = points.size();
    // The outside lies to the right of a counterclockwise loop. Around an opening the material is
    // outside the loop, so away from it means inwards and the sign turns.
    const double side = (signedArea(points) > 0) == isOuter ? 1 : -1;
    std::vector<Vector_c> ways(n), shifts(n);
    for (size_t i = 0; i < n; ++i) {
        ways[i] = geometry::Normalised(points[(i + 1) % n] - points[i]);
        const Vector_c outward = Vector_c{ways[i].y, -ways[i].x, 0} * side;
        shifts[i] = outward * distance((points[i] + points[(i + 1) % n]) / 2, outward);
    }
    const Points_t before = points;
    for (size_t i = 0; i < n; ++i) {
        const size_t last = (i + n - 1) % n;
        const Vector_c a = before[i] + shifts[last], b = before[i] + shifts[i];
        const double slope = Cross(ways[last], ways[i]).z, along = std::abs(slope) > 1e-5 ? Cross(b - a, ways[i]).z / slope : 1e9;
        // Lines that nearly follow each other may meet far away.
        const bool doMeet = std::abs(slope) >= 0.01 || (along > -geometry::Distance(before[last], before[i]) &&
                                                        along < geometry::Distance(before[i], before[(i + 1) % n]));
        points[i] = doMeet ? a + ways[last] * along : (a + b) / 2;
    }
}

// Moves each edge out to where the material beside it ends.
void widen(const ncPart_t& part, const ncFace_t& face, Points_t& points, bool isOuter) {
    // The farthest point of the side decides, and never less than 0, so an edge stays or moves
    // away from the material. An empty side leaves it where it is.
    moveEdges(points, isOuter, [&](const Vector_c& at, const Vector_c& outward) {
        const auto profile = NcSideAt(part, face, at, outward, face.section);
        return profile.empty() ? 0.0 : std::max(0.0, std::ranges::max(profile, {}, &ncSidePoint_t::across).across);
    });
}

// Where an end runs out over a rounded corner of the profile, its line goes on straight to the side.
void squareCorners(Points_t& points, double width, double rounding) {
    const int n = int(points.size());
    const auto at = [&](int i) -> Vector_c& { return points[size_t((i % n + n) % n)]; };
    std::vector<bool> isRounding(points.size());
    const double turn = signedArea(points) > 0 ? 1 : -1;
    const auto isHollowAt = [&](int i) { return turn * Cross(at(i) - at(i - 1), at(i + 1) - at(i)).z < -0.001; };  // of a notch
    for (const double side : {0.0, width})
        for (const int way : {1, -1})
            for (int i = 0; i < n; ++i) {
                const auto isWithin = [&](int k, double distance) { return std::abs(at(k).y - side) < distance; };
                // Finds the last point on the side before the outline leaves it: the point behind
                // is on the side, too, the one ahead is not. From there `last` walks over the
                // facets of the rounding and stops before a hollow corner or where the rounding's
                // width is used up.
                if (!isWithin(i, 0.05) || !isWithin(i - way, 0.05) || isWithin(i + way, 0.05)) continue;
                int last = i;
                while (isWithin(last + way, rounding + 0.05) && std::abs(last - i) < n && !isHollowAt(last + way)) last += way;
                constexpr int leastFacets = 3;  // fewer are a cut
                const Vector_c &a = at(last), &b = at(last + way);
                if (std::abs(last - i) < leastFacets || std::abs(last - i) > n - 2 || std::abs(b.y - a.y) < 0.2 * std::abs(b.x - a.x))
                    continue;
                // Draws the line of the end from a to b on to the side. With side 0, a = (52, 10)
                // and b = (60, 90), x is 52 + 8 times -10 / 80 = 51. The facets between are only
                // marked here, because the remaining searches still use the old indices.
                at(i) = {a.x + (b.x - a.x) * (side - a.y) / (b.y - a.y), side, 0};
                for (int k = i + way; k != last + way; k += way) isRounding[size_t((k % n + n) % n)] = true;
            }
    size_t kept = 0;
    for (size_t i = 0; i < points.size(); ++i)
        if (!isRounding[i]) points[kept++] = points[i];
    points.resize(kept);
}

// The shadow of a hollow section's wall. It has its rounded corners, but not what a cut leaves of the walls behind them.
Region_s shadowOfWall(const ncPart_t& part, const ncFace_t& face) {
    // `section` lies half a wall below the surface, so this is the wall's inner side: with `high`
    // at 100 and a wall of 6, the section is at 97 and `inside` at 94. `low` may lie deeper, as it
    // takes in the rounded corners.
    const double inside = 2 * face.section - face.high;
    Region_s region = shadowOf(part, face, inside);
    for (auto& area : region.areas)
        for (Points_t& loop : area) {
            simplify(loop);
            moveEdges(loop, &loop == &area[0], [&](const Vector_c& at, const Vector_c& outward) {
                double reach = 0;
                if (std::abs(outward.x) > 0.1) return reach;  // an end
                for (const ncSidePoint_t& p : NcSideAt(part, face, at, outward, inside))
                    if (p.isCurved && p.height < inside) reach = std::max(reach, p.across);
                return reach;
            });
            squareCorners(loop, Dot(part.box.max - part.box.min, face.y), face.high - face.low);
        }
    return region;
}

// The same for an unwrapped tube: there the end of the wall's inside lies at the same place around it.
void widenTube(const ncPart_t& part, const ncFace_t& face, Points_t& points) {
    const size_t n = points.size();
    const double side = signedArea(points) > 0 ? 1 : -1;
    const Points_t before = points;
    for (size_t i = 0; i < n; ++i) {
        const Vector_c last = geometry::Normalised(before[i] - before[(i + n - 1) % n]),
                       next = geometry::Normalised(before[(i + 1) % n] - before[i]);
        // Tells how the two edges at the point run across the part. On a counterclockwise loop the
        // end with the larger x runs up, so a positive sum means that outwards is +x. Points
        // within the long sides give about 0 and stay.
        const double outward = (last.y + next.y) * side;
        if (std::abs(outward) < 0.1) continue;
        const Vector_c way{outward > 0 ? 1.0 : -1.0, 0, 0};
        const auto wall = NcSideAt(part, face, before[i], way, face.section);
        if (!wall.empty()) points[i] = before[i] + way * std::max(0.0, wall.front().across);
    }
}

// A tube that is only sawn off has straight ends, as a bar has them, out to its longest side.
std::optional<Points_t> outlineOfSawnTube(const ncPart_t& part, const ncFace_t& face) {
    // A tube that is only sawn has one flat ring at each end and no other flat face. A second flat
    // face towards the same end, a normal with less than 0.17 along x or a face without exactly
    // two loops gives no outline, and the callers then work with shadows.
    const solids::Face_s* ends[2] = {};
    for (const solids::Face_s& one : part.solid->faces) {
        if (one.surface) continue;
        const solids::Face_s*& end = ends[one.normal.x > 0];
        if (end || std::abs(one.normal.x) < 0.17 || one.loopCount != 2) return {};
        end = &one;
    }
    if (!ends[0] || !ends[1]) return {};
    const double width = part.Width(), radius = (face.high - face.low) / 2, middle = (part.box.min.z + part.box.max.z) / 2;
    const auto at = [&](const solids::Face_s& end, double y) {
        const Vector_c& out = end.normal;
        // Solves the plane of the end for x where the tube is longest. With normal (0.8, 0, 0.6),
        // distance 800, middle 0 and radius 50 it is (800 + 30) / 0.8 = 1037.5, against 1000 at
        // the axis. At the other end `out.x` is negative, so the same term leads outwards there as
        // well.
        const double x = (end.distance - out.y * (part.box.min.y + y) - out.z * middle + std::abs(out.z) * radius) / out.x;
        return Vector_c{x - part.box.min.x, y, 0};
    };
    return Points_t{at(*ends[0], 0), at(*ends[1], 0), at(*ends[1], width), at(*ends[0], width)};
}

// The sides of a round opening that runs askew through the wall have no angle in the file, so they are cut square. What passes through
// needs it as wide as it is anywhere in the wall.
void widenRoundOpenings(const ncPart_t& part, const ncFace_t& face, Region_s& region) {
    struct Side_s {
        Points_t points;
        geometry::Extrema_c box;
        const solids::Face_s* cut;
        double slope;
    };
    std::vector<Side_s> sides;
    for (const solids::Face_s& one : part.solid->faces) {
        const double slope = Dot(one.normal, face.out);
        if (!one.name.starts_with('c') || std::abs(slope) > 1 - flat) continue;
        Side_s side{{}, {}, &one, slope};
        for (const int vertex : part.solid->loops[size_t(one.firstLoop)].vertices)
            side.points.push_back(face.ToFace(part.solid->vertices[size_t(vertex)]));
        side.points = clipped(std::move(side.points), &Vector_c::z, face.Inside(), face.Surface());
        for (Vector_c& p : side.points) side.box.Add(p = {p.x, p.y, 0});
        if (!side.points.empty()) sides.push_back(std::move(side));
    }
    for (auto& area : region.areas)
        for (size_t i = 1; i < area.size(); ++i) {
            geometry::Extrema_c hole;
            for (const Vector_c& p : area[i]) hole.Add(Vector_c{p.x, p.y, 0});
            Points_t all;
            const solids::Face_s* cut = nullptr;
            double lowest = 0, highest = 0;  // a cone leans to one side alone
            bool isOneTube = true;
            for (const Side_s& side : sides) {
                if (!side.box.Overlaps(hole)) continue;
                isOneTube &= side.cut->surface && (!cut || cut->name == side.cut->name);
                cut = side.cut;
                lowest = std::min(lowest, side.slope);
                highest = std::max(highest, side.slope);
                all.insert(all.end(), side.points.begin(), side.points.end());
            }
            constexpr double askew = 0.01;
            // A round cut askew leans both ways, so its slopes pass both limits and the opening
            // becomes the hull of its side points within the wall. An upright one stays near 0,
            // and a cone leaves one of the limits at its starting 0, so both keep their outline. A
            // flat side or a second name among the overlapping faces prevents the hull, which
            // would fill hollow corners.
            if (isOneTube && lowest < -askew && highest > askew) area[i] = geometry::HullInPlan(std::move(all));
        }
}

// What someone sees of a section who looks at its web: heights over its middle
struct Seen_s {
    double web = 0;      // the surface that most of it has
    double deepest = 0;  // another one that is no edge or lip: the web may be folded
    double nearest = 0;
};

Seen_s seenOf(const std::string& profile, bool isFromBehind) {
    catalogs::Outlines_t section;
    catalogs::ProfileManager_i* catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    if (!catalog || !catalog->GetCrossSections(profile, 0, 1, 1, section)) return {};
    std::vector<double> levels;
    for (const auto& loop : section)
        for (const catalogs::OutlinePoint_s& p : loop) levels.push_back(p.z);
    std::ranges::sort(levels);

    std::map<double, double> surfaces;  // by their heights: how much of the section's height they take
    Seen_s seen;
    // No outline point lies between two neighbouring levels, so one line halfway finds the
    // outermost surface of the whole strip. Strips of the same surface are added up under its
    // height, rounded to three digits.
    for (size_t i = 0; i + 1 < levels.size(); ++i) {
        const double level = (levels[i] + levels[i + 1]) / 2;
        double highest = -1e9;
        bool isFlat = false;
        for (const auto& loop : section)
            for (size_t k = 0; k < loop.size(); ++k) {
                const catalogs::OutlinePoint_s &a = loop[k], &b = loop[(k + 1) % loop.size()];
                if ((a.z > level) == (b.z > level)) continue;
                const double across = std::lerp(a.y, b.y, (level - a.z) / (b.z - a.z)), height = isFromBehind ? across : -across;
                if (height > highest) {
                    highest = height;
                    isFlat = std::abs(a.y - b.y) < 0.001 && a.kind != 1;
                }
            }
        seen.nearest = std::max(seen.nearest, highest);
        if (isFlat) surfaces[NcRound(highest, 3)] += levels[i + 1] - levels[i];
    }
    double most = 0;
    seen.web = seen.nearest;  // of a round one
    // The heights rise, and a surface up to 0.01 smaller than the best so far still replaces it.
    // Of two equally large ones the web is therefore the one nearer to the viewer.
    for (const auto& [height, size] : surfaces)
        if (size > most - 0.01) {
            most = size;
            seen.web = height;
        }
    seen.deepest = seen.web;
    for (const auto& [height, size] : surfaces)
        if (size > most / 4) seen.deepest = std::min(seen.deepest, height);
    return seen;
}

}  // namespace

Vector_c ncFace_t::ToFace(const Vector_c& p) const {
    const Vector_c from = p - origin;
    return {from.x, Dot(from, y), Dot(from, out)};
}

double NcCutPlaneHeight() {
    const double height = optOptions_c::Get().GetDouble("QZ_CNC_CUT_PLANE_HEIGHT");
    return height > 0 && height <= 1000 ? height : 0.3;
}

bool NcKeepsSections() { return optOptions_c::Get().GetBool("QZ_DISABLE_NC_FACET_FIX"); }

bool NcHasWallAngles(const ncPart_t& tube) {
    return tube.box.max.z - tube.box.min.z >= optOptions_c::Get().GetDouble("QZ_TUBE_UNWRAP_LIMIT_THICKNESS");
}

bool NcRunsCounterClockwise(const ncFace_t& face) {
    return face.IsVOrU() && !optOptions_c::Get().GetBool("QZ_DISABLE_CONTOUR_DIRECTION_FIX");
}

// Heights are counted from `origin` along `out`, starting at the far side of the part's box, so
// larger ones are nearer to the viewer. 'v' and 'h' look along z from opposite sides, 'o' and 'u'
// along y. The result is empty for other letters and for sides that the kind of section does not
// have, such as the flanges of a plate or a tube.
std::optional<ncFace_t> NcFace(const ncPart_t& part, char letter) {
    const db_part_s* record = model::store::Db().Get<db_part_s>(part.id);
    const db_place_s place = record ? record->place : db_place_s();
    const Vector_c &min = part.box.min, &max = part.box.max;
    const double depth = max.z - min.z, height = max.y - min.y;
    const ncProfileRecord_t& profile = part.profile;
    const char code = part.code[0];
    const bool isHollow = hasWalls(part);

    ncFace_t face;
    face.letter = letter;
    face.origin = min;
    const auto between = [&](double low, double high) {
        face.low = low;
        face.high = high;
        face.section = (low + high) / 2;
    };
    // With a depth of 100, a wall of 5 and a radius of 10 the band goes from 90 to 100, but the
    // section lies at 97.5, in the middle of the wall and not of the band. A thickness of 0, or
    // one that fills the depth, makes the whole depth the band.
    const auto wall = [&](double whole, double thickness) {  // with its rounded corners, which are as wide as the wall behind them
        if (thickness <= 0 || thickness >= whole) return between(0, whole);
        between(whole - std::min(whole, std::max(thickness, profile.radius)), whole);
        face.section = whole - thickness / 2;
    };
    if (letter == 'v' || letter == 'h') {
        const bool isBehind = letter == 'h';
        face.y = {0, 1, 0};
        face.out = {0, 0, isBehind ? -1.0 : 1.0};
        if (isBehind) face.origin.z = max.z;
        face.reference = isBehind ? referenceOf(place.plane, 'u', 'o') : isHollow ? 'o' : code == 'I' ? 's' : 'u';
        const double web = profile.webThickness > 0 ? profile.webThickness : depth;
        if (code == 'S' && isHollow && record && profile.webThickness > 0) {
            const Seen_s front = seenOf(record->profile, false);
            if (front.web < front.nearest - 0.01) {  // it stands back behind edges, as those of a Z do
                const double surface = isBehind ? seenOf(record->profile, true).web : front.web;
                // Heights from the front and from behind count in opposite directions from the
                // middle, so their sum is what lies between the two surfaces. If a web of 2 has
                // its surfaces at 1 and 1, the sum is 2: both sides show one web, and 'h' has no
                // face of its own.
                if (isBehind && surface + front.web < web + 0.01) return {};  // the same web
                // Turns a height over the section's middle into one over the origin of the face.
                // The band takes one radius more on either side, so its middle stays the middle of
                // the web.
                const double outside = surface + (isBehind ? max.z : -min.z);
                face.bends = profile.radius;
                between(outside - web - face.bends, outside + face.bends);
                return face;
            }
            // The front wall of a folded web reaches down to its deepest surface: a web of 2 with
            // surfaces at 50 and 44 counts as 2 + 50 - 44 = 8 thick.
            wall(depth, isBehind ? web : web + front.web - front.deepest);
        } else if (isHollow)
            wall(depth, profile.webThickness);
        else if (code == 'B' && (!isBehind || optOptions_c::Get().GetBool("QZ_DSTV_WRITE_BEHIND_FACE_FOR_PLATE")))
            between(0, depth);
        else if (isBehind)
            return {};
        else if (isRound(part))
            between(0, depth);
        else if (code == 'I')
            between(-min.z - web / 2, -min.z + web / 2);
        else
            between(0, code == 'T' ? std::min(depth, profile.flangeThickness) : std::min(depth, web));
        return face;
    }
    if (letter != 'o' && letter != 'u') return {};
    const bool isTop = letter == 'o';
    if (isRound(part) || code == 'B' || (code == 'L' && isTop) || (code == 'T' && !isTop)) return {};
    face.y = {0, 0, 1};
    face.out = {0, isTop ? 1.0 : -1.0, 0};
    if (!isTop) face.origin.y = max.y;
    face.reference = referenceOf(place.depth, 'o', 'u');
    if (code == 'T') {
        between(-min.y - profile.webThickness / 2, -min.y + profile.webThickness / 2);
        return face;
    }
    double flange = !isTop && code == 'I' && profile.flangeThickness2 > 0 ? profile.flangeThickness2 : profile.flangeThickness;
    // Sloped flanges are measured at a quarter of their width, or at half of it; their edges are thinner.
    if (profile.flangeSlope > 0.01) flange -= profile.width * profile.flangeSlope / (code == 'I' ? 4 : 2);
    if (isHollow)
        wall(height, flange);
    else
        between(flange > 0 ? std::max(0.0, height - flange) : 0, height);
    return face;
}

// Leftmost point, and the lowest of those. x is compared in hundredths, so that tiny differences
// along a left edge do not decide: of (0.001, 50) and (0.004, 0) the second one is taken.
size_t NcContourStartIndex(const Points_t& points) {
    size_t best = 0;
    const auto hundredths = [&](size_t i) { return std::round(points[i].x * 100); };
    for (size_t i = 1; i < points.size(); ++i)
        if (hundredths(i) < hundredths(best) || (hundredths(i) == hundredths(best) && points[i].y < points[best].y)) best = i;
    return best;
}

namespace {

// In the plane of a cut's floor a section would show the material on one side of it only: near the middle there is a better height.
double heightWithoutFloors(const ncPart_t& part, const ncFace_t& face) {
    // Tries the middle first, then steps of a sixteenth of the way to the surface, up and down in
    // turn. With the middle at 5 and the surface at 10, a floor at 5 moves the section to 5.3125.
    // If all 13 heights meet a floor, the middle is used after all.
    const double step = (face.Surface() - face.section) / 16;
    const auto hasFloor = [&](double height) {
        return std::ranges::any_of(part.solid->faces, [&](const solids::Face_s& one) {
            if (std::abs(Dot(one.normal, face.out)) < 1 - flat) return false;
            const int corner = part.solid->loops[size_t(one.firstLoop)].vertices.front();
            return std::abs(face.ToFace(part.solid->vertices[size_t(corner)]).z - height) < std::min(0.01, step / 2);
        });
    };
    for (const int steps : {0, 1, -1, 2, -2, 3, -3, 4, -4, 5, -5, 6, -6})
        if (const double height = face.section + steps * step; !hasFloor(height)) return height;
    return face.section;
}

Region_s regionOf(const ncPart_t& part, const ncFace_t& whole) {
    if (part.profile.IsTube()) {
        const std::optional<Points_t> sawn = outlineOfSawnTube(part, whole);
        return sawn ? Region_s{{{*sawn}}} : shadowOf(part, whole, whole.low);
    }
    ncFace_t face = whole;
    // Only this copy gets the shifted height. The shadows below take `whole`, because
    // `shadowOfWall` works out the wall's inner side from the unshifted section.
    face.section = heightWithoutFloors(part, whole);
    Region_s region = sectionOf(part, face, face.section);
    if (NcKeepsSections()) return region;
    const Overhangs_s overhangs = overhangsOf(part, face);
    for (auto& area : region.areas)
        for (Points_t& loop : area) {
            simplify(loop);
            const bool isOuter = &loop == &area[0];
            if (part.isUnwrapped && isOuter && NcHasWallAngles(part)) widenTube(part, face, loop);
            if (overhangs.hasSlants && loop.size() > 2) widen(part, face, loop, isOuter);
        }
    if (!overhangs.steps.empty()) region = united(region, overhangs.steps);
    // A slight cut along the part moves an edge farther than its middle tells. A saw cut of a round bar keeps its straight line.
    const bool isHollow = hasWalls(part);
    const bool mayDiffer =
        isRound(part) ? overhangs.hasCutsAlong : (isHollow ? overhangs.hasSlantedCuts : overhangs.hasSlants) || !overhangs.steps.empty();
    // The shadow takes over only when a corner of one lies more than 0.1 off the edges of the
    // other; where they agree, the edges moved above are kept. An empty shadow would count as
    // different and wipe out the region, so it is ruled out first.
    if (mayDiffer && !part.isUnwrapped)
        if (Region_s shadow = isHollow ? shadowOfWall(part, whole) : shadowOf(part, whole, whole.low);
            !shadow.areas.empty() && (!isWithin(shadow, region) || !isWithin(region, shadow)))
            region = std::move(shadow);
    const bool hasRoundToes = part.profile.radius > 0 && (part.code == "L" || part.code == "U");
    for (auto& area : region.areas)
        for (Points_t& loop : area) {
            if (hasRoundToes) squareCorners(loop, Dot(part.box.max - part.box.min, face.y), part.profile.radius);
            // A sharp corner would lie farther out than the rounded one, up to which the bar is sawn off.
            if (!part.isUnwrapped) loop = clipped(std::move(loop), &Vector_c::x, 0, part.Length());
        }
    return region;
}

}  // namespace

bool NcHasBlindCuts(const ncPart_t& part, const ncFace_t& face) {
    if (!part.profile.IsTube()) {
        constexpr double least = 1;  // deep, or left
        // A flange may be cut off up to the middle of the web that it stands on: its own outline tells that.
        const double width = Dot(face.y, part.box.max - part.box.min);
        // With a flange of 10, a web of 8 and a radius of 12 the corner is 22 wide. A floor then
        // counts only if it reaches beyond 23 from one edge and also beyond 23 from the other.
        const double corner =
            isRound(part) || part.code == "B" ? 0 : std::max(part.profile.flangeThickness, part.profile.webThickness) + part.profile.radius;
        return std::ranges::any_of(part.solid->faces, [&](const solids::Face_s& one) {
            if (!one.name.starts_with('c') || std::abs(Dot(one.normal, face.out)) < 1 - flat) return false;
            geometry::Extrema_c floor;
            for (const int vertex : part.solid->loops[size_t(one.firstLoop)].vertices)
                floor.Add(face.ToFace(part.solid->vertices[size_t(vertex)]));
            return floor.min.z > face.Inside() + least && floor.max.z < face.Surface() - least && floor.max.y > corner + least &&
                   floor.min.y < width - corner - least;
        });
    }
    // The two halves of the band each cast a shadow of their own. A cut through both leaves the
    // same outline in each, so a difference means that one half was cut alone. Sawn tubes are
    // sorted out before, since slanted ends would also make the halves differ.
    if (outlineOfSawnTube(part, face)) return false;
    ncFace_t behind = face;
    behind.high = face.section;
    const Region_s a = shadowOf(part, face, face.section), b = shadowOf(part, behind, face.low);
    return !isWithin(a, b) || !isWithin(b, a);
}

std::vector<ncOutline_t> NcOutlines(const ncPart_t& part, const ncFace_t& face) {
    Region_s region = regionOf(part, face);
    if (!part.isUnwrapped && !part.profile.IsTube() && !NcKeepsSections()) widenRoundOpenings(part, face, region);
    std::vector<ncOutline_t> outlines;
    // The largest area comes first. Areas are compared as whole numbers and the sort is stable, so
    // two of nearly the same size keep their order instead of changing places over their last
    // digits.
    std::ranges::stable_sort(region.areas, std::greater(), [](const auto& area) { return std::round(std::abs(signedArea(area[0]))); });
    for (std::vector<Points_t>& loops : region.areas) {
        if (loops.empty() || std::abs(signedArea(loops[0])) <= 0.01) continue;
        const size_t first = outlines.size();
        for (size_t i = 0; i < loops.size(); ++i) {
            ncOutline_t outline{std::move(loops[i]), i == 0};
            // The same part gives the same file wherever it lies: no digit may hang on the last bits.
            for (Vector_c& p : outline.points) p = {NcRound(p.x, 5), NcRound(p.y, 5), 0};
            simplify(outline.points);
            if (outline.points.size() < 3 || std::abs(signedArea(outline.points)) <= 0.01) continue;
            // Openings run against their outer contour. Where the face asks for counterclockwise,
            // the outer loop gets that and the holes go clockwise; otherwise it is the other way
            // round.
            const bool isCounterClockwise = NcRunsCounterClockwise(face) == outline.isOuter;
            if ((signedArea(outline.points) > 0) != isCounterClockwise) std::ranges::reverse(outline.points);
            std::ranges::rotate(outline.points, outline.points.begin() + ptrdiff_t(NcContourStartIndex(outline.points)));
            outlines.push_back(std::move(outline));
        }
        // The outer loop was added first and keeps its place, while its holes are sorted by the x
        // and then the y of their starting points. That works only because each loop has been
        // rotated to its start by now. The limit keeps the range valid when every loop of the area
        // was dropped.
        const auto holes = outlines.begin() + ptrdiff_t(std::min(first + 1, outlines.size()));
        std::ranges::sort(holes, outlines.end(), {}, [](const ncOutline_t& hole) { return std::pair(hole.points[0].x, hole.points[0].y); });
    }
    return outlines;
}
