/*
 * Describes parts whose profile changes along their length. taperOf gives the outline in a view as
 * a cut with numbered corners, if the part lies along an axis there and its outline isn't a plain
 * rectangle; heightAt tells how far a part reaches up and down at one x. Both read the solid and
 * turn its points into the view, and share the tolerance `same`.
 */
#include "plana/making/taper.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

constexpr double same = 0.05;  // millimetres

// Plates, polybeams and curved beams are ruled out before the catalogue is asked. More than one
// cross-section location means that the profile varies.
bool changesAlong(int part) {
    const auto* record = model().Get<db_part_s>(part);
    catalogs::ProfileManager_i* profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    model::Model_i* library = state().modelLibrary;
    std::vector<double> places;
    return record && profiles && !library->IsContourPlate(part) && !library->IsPolybeam(part) && !library->IsCurvedBeam(part) &&
           profiles->GetCrossSectionLocations(record->profile, places) && places.size() > 1;
}

// Goes along the lower side from left to right and back along the upper one. Sorting by x in steps
// of 0.05 keeps points of an upright edge together, in order of y.
std::vector<Vector_c> hullOf(std::vector<Vector_c> points) {  // as they are seen, counter-clockwise
    std::ranges::sort(points, {}, [](const Vector_c& p) { return std::pair(std::lround(p.x / same), p.y); });
    std::vector<Vector_c> hull;
    const auto wrap = [&hull](const Vector_c& p, size_t least) {
        const auto turnsLeft = [&] {
            const Vector_c &a = hull.end()[-2], &b = hull.back();
            // The cross product divided by the length from a to p is how far b stands out from
            // that line. Corners that stand out by 0.05 or less are dropped, so flat runs leave no
            // corners.
            return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x) > same * std::hypot(p.x - a.x, p.y - a.y);
        };
        while (hull.size() > least && !turnsLeft()) hull.pop_back();
        hull.push_back(p);
    };
    for (const Vector_c& p : points) wrap(p, 1);
    const size_t lower = hull.size();
    // `lower` protects the finished lower side from being taken apart on the way back. This run
    // ends at the first point again, and so the last one is removed below.
    for (size_t i = points.size(); i-- > 1;) wrap(points[i - 1], lower);
    if (hull.size() > 1) hull.pop_back();
    return hull;
}

}  // namespace

std::optional<Cut_s> taperOf(int part, const drCoordinateSystem_s& view) {
    const std::optional<drCoordinateSystem_s> own = state().solids && changesAlong(part) ? ownSystem(part) : std::nullopt;
    if (!own) return {};
    const geoTransformation_t system = systemOf(view);
    const auto seen = [&](const Vector_c& end) {
        return geometry::TransformDirection(system.toLocal, geometry::Normalised(end - own->origin));
    };
    const Vector_c along = seen(own->xPoint), across = seen(own->yPoint);
    // The part must run along x or y of the view, to about a quarter of a degree.
    if (std::max(std::abs(along.x), std::abs(along.y)) < 0.99999) return {};
    // Has to be in place before the solid is made, and stays until the function returns.
    const solids::SolidMode mode(solids::ModeBody | solids::ModeFittings | solids::ModePlaneCuts | straightened(part));
    const solids::Solid_t solid = state().solids->sol_create(part);
    if (!solid) return {};

    Cut_s taper;
    std::vector<Vector_c> points;
    for (const Vector_c& p : solid->vertices) {
        points.push_back(geometry::TransformPoint(system.toLocal, p));
        taper.box.Add(points.back());
    }
    const bool showsHeight = std::abs(across.z) < 0.7;  // one view tells how high it is, another how wide
    taper.name = showsHeight ? "height" : "width";
    taper.edgeOn = 1;
    std::vector<Vector_c> corners = hullOf(points);
    const auto isOfBox = [&box = taper.box](const Vector_c& p) {
        return std::min(p.x - box.min.x, box.max.x - p.x) < same && std::min(p.y - box.min.y, box.max.y - p.y) < same;
    };
    // A rectangle has all its corners at those of the box, and nothing tapers. With ends 300 and
    // 500 high on one base line, the corner at 300 is 200 below the top of the box, and the
    // outline is kept.
    if (std::ranges::all_of(corners, isOfBox)) return {};
    // Numbers go from left to right and then upwards, so that they don't depend on the way round
    // the hull.
    std::ranges::sort(corners, {}, [](const Vector_c& p) { return std::pair(std::lround(p.x / same), std::lround(p.y / same)); });
    int word = firstCornerOf(showsHeight ? -1 : -2);  // no cut has these
    for (const Vector_c& p : corners) taper.corners.push_back({part, word++, {p.x, p.y, 0}});
    return taper;
}

std::optional<std::pair<double, double>> heightAt(int part, const drCoordinateSystem_s& view, double x) {
    const solids::Solid_t solid = plainSolid(part);
    if (!solid) return {};
    const geoTransformation_t system = systemOf(view);
    geometry::Extrema_c reach;
    for (const solids::Edge_s& edge : solid->edges) {
        const Vector_c a = geometry::TransformPoint(system.toLocal, solid->vertices[size_t(edge.a)]),
                       b = geometry::TransformPoint(system.toLocal, solid->vertices[size_t(edge.b)]);
        // The tolerance lets an x right at the end of the part still find its edges.
        if (std::min(a.x, b.x) > x + same || std::max(a.x, b.x) < x - same) continue;
        const bool isUpright = std::abs(b.x - a.x) < 2 * same;
        // Between (0, 300) and (1000, 500), x = 250 gives 350. An edge that spans less than 0.1 in
        // x adds both its ends instead, as the division would blow up there.
        reach.Add(isUpright ? a : a + (b - a) * ((x - a.x) / (b.x - a.x)));
        if (isUpright) reach.Add(b);
    }
    // No edge at this x, as beyond the ends of the part, gives none and not a height of zero.
    return reach.IsEmpty() ? std::nullopt : std::optional(std::pair(reach.min.y, reach.max.y));
}

}  // namespace drawings
