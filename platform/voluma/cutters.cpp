/*
 * Subtracts a list of cutters from one mesh and answers the sources of those that could not be
 * subtracted. From 24 cutters on, the body is clipped in two across its long direction, each half
 * recursively takes the cutters that reach into it, and the halves are joined again. If dividing
 * or joining fails, the mesh is still untouched and the cutters take their turn one after another.
 * The recursion shares one list of failures, which is cut back to its former length before a
 * second attempt.
 */
#include "voluma/cutters.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "geometry/vector_math.h"

namespace solids {

using geometry::Dot;

namespace {

constexpr size_t many = 24;  // cutters that are worth dividing the body

struct Reach_s {
    const Cutter_s* cutter;
    double from, to;
};
using Reaches_t = std::vector<Reach_s>;

class Divider_c {
public:
    Divider_c(const Vector_c& along, std::vector<int>& failed) : along(along), failed(failed) {}

    void TakeAway(Mesh_s& mesh, const Reaches_t& cutters) {
        if (cutters.size() >= many && byHalves(mesh, cutters)) return;
        // An empty cutter counts as failed, but once nothing is left of the body the remaining
        // cutters are neither tried nor reported.
        for (const Reach_s& reach : cutters) {
            if (mesh.polygons.empty()) return;
            const Mesh_s& other = reach.cutter->mesh;
            if (other.polygons.empty() || !Combine(mesh, other, BooleanSubtract)) failed.push_back(reach.cutter->source);
        }
    }

private:
    bool byHalves(Mesh_s& mesh, const Reaches_t& cutters) {
        const double place = placeBetween(mesh, cutters);
        Reaches_t lower, upper;
        for (const Reach_s& reach : cutters) {
            if (reach.from < place) lower.push_back(reach);
            if (reach.to > place) upper.push_back(reach);
        }
        // Cutters across the seam stand in both lists, so dividing pays, and the recursion ends,
        // only if the longer list has shrunk: of 24 cutters at most 18 may fall on one side.
        if (std::max(lower.size(), upper.size()) > cutters.size() * 3 / 4) return false;
        const std::string seam = "seam at " + std::to_string(place);
        Mesh_s low = mesh, high = mesh;
        if (ClipByPlane(low, along, place, seam) != ClipDone || ClipByPlane(high, -along, -place, seam) != ClipDone) return false;
        const size_t failedBefore = failed.size();
        TakeAway(low, lower);
        TakeAway(high, upper);
        Reaches_t once, whole;  // what failed on one side of the seam may have cut the other one: it takes its turn on the whole body
        for (const Reach_s& reach : cutters) {
            // Failures are known by source, so a cutter across the seam also counts as failed when
            // another of the same source did. Both new lists are shorter than `cutters`, so trying
            // them on the whole body comes to an end.
            const bool hasFailed = std::find(failed.begin() + long(failedBefore), failed.end(), reach.cutter->source) != failed.end();
            (hasFailed && reach.from < place && reach.to > place ? whole : once).push_back(reach);
        }
        if (!whole.empty()) {
            failed.resize(failedBefore);
            TakeAway(mesh, once);
            TakeAway(mesh, whole);
            return true;
        }
        if (join(low, std::move(high), seam, LastSurface(mesh))) {
            mesh = std::move(low);
            return true;
        }
        failed.resize(failedBefore);
        return false;
    }

    // Near the middle of the cutters, as far from all corners as can be: what is cut there looks the same from both sides.
    double placeBetween(const Mesh_s& mesh, const Reaches_t& cutters) const {
        std::vector<double> middles, corners;
        for (const Reach_s& reach : cutters) middles.push_back((reach.from + reach.to) / 2);
        std::ranges::sort(middles);
        // With 24 cutters these are the middles at index 9 and 14, which leaves at least ten
        // middles on either side of the seam.
        const double low = middles[middles.size() * 2 / 5], high = middles[middles.size() * 3 / 5];
        const auto add = [&](const Mesh_s& of) {
            for (const Vector_c& p : of.points)
                if (const double place = Dot(along, p); place > low && place < high) corners.push_back(place);
        };
        add(mesh);
        for (const Reach_s& reach : cutters) add(reach.cutter->mesh);
        corners.push_back(low);
        corners.push_back(high);
        std::ranges::sort(corners);
        size_t widest = 1;
        for (size_t i = 1; i < corners.size(); ++i)
            if (corners[i] - corners[i - 1] > corners[widest] - corners[widest - 1]) widest = i;
        return (corners[widest - 1] + corners[widest]) / 2;
    }

    static bool join(Mesh_s& low, Mesh_s high, const std::string& seam, int commonSurfaces) {
        geometry::Extrema_c region;
        for (Mesh_s* mesh : {&low, &high})
            std::erase_if(mesh->polygons, [&](const Polygon_s& polygon) {
                if (polygon.name != seam) return false;
                for (const int v : polygon.loops[0]) region.Add(mesh->points[size_t(v)]);
                return true;
            });
        // Numbers above the common ones may mean different surfaces in the two halves. With 10
        // common surfaces and `low` ending at 13, surface 11 of `high` becomes 14; numbers up to
        // 10 stay, as both halves hold pieces of those.
        const int offset = int(low.points.size()), newSurfaces = std::max(LastSurface(low) - commonSurfaces, 0);
        low.points.insert(low.points.end(), high.points.begin(), high.points.end());
        for (Polygon_s& polygon : high.polygons) {
            for (auto& loop : polygon.loops)
                for (int& v : loop) v += offset;
            if (polygon.surface > commonSurfaces) polygon.surface += newSurfaces;
            low.polygons.push_back(std::move(polygon));
        }
        // No face of the seam survived the cuts in either half, so there is nothing to sew.
        if (region.IsEmpty()) return true;
        region.Grow(5 * tolerance);
        return JoinFaces(low, region);
    }

    Vector_c along;
    std::vector<int>& failed;
};

}  // namespace

std::vector<int> TakeAway(Mesh_s& mesh, const std::vector<Cutter_s>& cutters) {
    Vector_c along;
    // Two searches, from the first corner to the farthest and on from there, find a long direction
    // without comparing all pairs. With fewer cutters `along` decides nothing.
    if (cutters.size() >= many && !mesh.polygons.empty()) {  // the corners farthest apart tell how the body lies
        const auto farthestFrom = [&](const Vector_c& from) {
            return std::ranges::max(mesh.points, {}, [&](const Vector_c& p) { return geometry::Distance(p, from); });
        };
        const Vector_c end = farthestFrom(mesh.points[0]);
        along = geometry::Normalised(farthestFrom(end) - end);
    }
    Reaches_t reaches;
    for (const Cutter_s& cutter : cutters) {
        Reach_s reach{&cutter, 0, 0};
        if (!cutter.mesh.points.empty()) {
            const auto [low, high] = std::ranges::minmax(cutter.mesh.points, {}, [&](const Vector_c& p) { return Dot(along, p); });
            reach.from = Dot(along, low);
            reach.to = Dot(along, high);
        }
        reaches.push_back(reach);
    }
    std::vector<int> failed;
    Divider_c(along, failed).TakeAway(mesh, reaches);
    return failed;
}

}  // namespace solids
