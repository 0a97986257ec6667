// To which place of an object its mark points.

#include "plana/making/marks/marked_point.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/curve.h"
#include "plana/making/features.h"
#include "plana/making/joints.h"
#include "plana/making/making.h"
#include "plana/making/marks/wanted.h"
#include "plana/making/openings.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/taper.h"
#include "plana/making/unfolded.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// A mark in the middle of a large slab would stand on its bars: it points to a place from where it finds room beyond the border.
constexpr double farthestBorder = 60;  // on paper

// Out of an opening: to the middle of the widest strip beside it.
Vector_c onMaterial(int part, const drView_s& view, const Vector_c& at) {
    // Answers at unchanged when no opening holds it or the part has no extent in this view.
    // Otherwise it tries the strips between each cut and the border of the part.
    geometry::Extrema_c whole;
    const std::vector<Cut_s> cuts = openingsOf(part, view.system);
    // The comparisons are strict: a point on the very edge of a cut still counts as on material.
    const auto isOpen = [&](const Vector_c& p) {
        return std::ranges::any_of(cuts, [&](const Cut_s& cut) {
            return cut.edgeOn >= 3 && cut.name.starts_with('c') && p.x > cut.box.min.x && p.x < cut.box.max.x && p.y > cut.box.min.y &&
                   p.y < cut.box.max.y;
        });
    };
    if (!isOpen(at) || !extentIn(view.system, part, whole)) return at;
    // Where the view cuts off, strips end at its frame, so that the point does not go to material
    // beyond it.
    for (const auto axis : {&Vector_c::x, &Vector_c::y})
        if (cutsOut(view)) {
            whole.min.*axis = std::max(whole.min.*axis, view.box.min.*axis);
            whole.max.*axis = std::min(whole.max.*axis, view.box.max.*axis);
        }
    Vector_c best = at;
    double widest = 0;
    // Each cut offers four strips, and a strip moves the point along one axis only. With a part of
    // 1000 by 300 and a cut over x 400 to 700 and y 100 to 250, the point (500, 200) has strips of
    // 400, 300, 100 and 50: the first wins and gives (200, 200).
    for (const Cut_s& cut : cuts)
        for (const auto axis : {&Vector_c::x, &Vector_c::y})
            for (const auto& [from, to] : {std::pair(whole.min.*axis, cut.box.min.*axis), std::pair(cut.box.max.*axis, whole.max.*axis)}) {
                Vector_c p = at;
                p.*axis = (from + to) / 2;
                // A cut that reaches past the border gives a negative width and cannot win.
                // Middles that fall into another opening are refused; if none is left, the point
                // stays where it was.
                if (to - from > widest && !isOpen(p)) {
                    widest = to - from;
                    best = p;
                }
            }
    return best;
}

// Beside its middle the border of its box lies in the air.
bool isDiagonal(int object, const drView_s& view) {
    if (!model().Get<db_part_s>(object)) return false;
    // The reference line has to come in the coordinates of the view, for its slope is measured as
    // the view shows it.
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(object);
    // Anything but a line of two points leaves a zero way and so counts as not diagonal.
    const Vector_c way = line.size() == 2 ? line[1] - line[0] : Vector_c();
    constexpr double least = 2;  // on paper
    // Both directions have to exceed the limit: at a scale of 10 that is more than 20 in the model
    // across and also upwards.
    return std::min(std::abs(way.x), std::abs(way.y)) > least * view.scale;
}

// The middle of a plate that goes round a corner may lie beside it: then the widest strip there
Vector_c intoOutline(const std::vector<Vector_c>& outline, const Vector_c& at) {
    Vector_c best = at;
    double widest = 0;
    // An L with corners (0,0), (300,0), (300,100), (100,100), (100,300), (0,300) has the mean
    // (133, 133), which is in the air. Along x the strip there goes from 0 to 100 and gives (50,
    // 133). Along y it is just as wide, and only a wider one would replace the first.
    for (const auto& [axis, other] : {std::pair(&Vector_c::x, &Vector_c::y), std::pair(&Vector_c::y, &Vector_c::x)}) {
        std::vector<double> edges;  // along the axis
        for (size_t i = 0; i < outline.size(); ++i) {
            const Vector_c &a = outline[i], &b = outline[(i + 1) % outline.size()];
            // One end counts as above only if it is strictly so. Thus a corner at the height of
            // the point is not counted twice, crossings come in pairs, and an edge parallel to the
            // axis is skipped before it could divide by zero.
            if ((a.*other > at.*other) != (b.*other > at.*other))
                edges.push_back(a.*axis + (b.*axis - a.*axis) * (at.*other - a.*other) / (b.*other - a.*other));
        }
        std::ranges::sort(edges);
        for (size_t i = 0; i + 1 < edges.size(); i += 2) {
            // The point is inside already, so whatever was found along the other axis is dropped.
            if (at.*axis >= edges[i] && at.*axis <= edges[i + 1]) return at;
            if (edges[i + 1] - edges[i] <= widest) continue;
            widest = edges[i + 1] - edges[i];
            best = at;
            best.*axis = (edges[i] + edges[i + 1]) / 2;
        }
    }
    return best;
}

}  // namespace

std::vector<Vector_c> holesThere(int bolts, const drView_s& view) {
    // Outside the view of an object, or for anything but bolts, the list stays empty and
    // markedPoint keeps the place it has from the features.
    const auto* record = view.part_id ? model().Get<db_bolt_s>(bolts) : nullptr;
    std::vector<int> parts = record ? partsIn(view) : std::vector<int>();
    std::erase_if(parts, [&](int part) { return !std::ranges::count(record->parts, part); });
    std::vector<Vector_c> centres;
    for (const Holes_s& holes : parts.empty() ? std::vector<Holes_s>() : holesOf(parts, view.system))
        if (holes.bolts == bolts)
            for (const Feature_s& hole : holes.centres) centres.push_back(hole.point);
    // If none of the holes is in the frame, all are kept, so that the mark still has something to
    // point to.
    if (std::ranges::any_of(centres, [&](const Vector_c& hole) { return isInFrame(hole, view); }))  // a detail may show some of them
        std::erase_if(centres, [&](const Vector_c& hole) { return !isInFrame(hole, view); });
    return centres;
}

// In the middle of a part, inside a plate whatever its shape, at the first bolt.
std::optional<Vector_c> markedPoint(int object, const drView_s& view) {
    // A connection gives a single feature. The steps below that need the box of the object ask for
    // at least four and so pass it by.
    const auto connection = placeOfConnection(object, view);
    const std::vector<Feature_s> features = connection ? std::vector{Feature_s{object, CENTRE, *connection}} : featuresOf(object, view);
    if (features.empty()) return {};
    Vector_c at = features.front().point;
    const bool isCurved(Curve_c{view});
    // Height decides, and x only breaks ties: of holes at (100, 200) and (900, 200) the second
    // wins with 200.9 against 200.1.
    if (const std::vector<Vector_c> holes = isCurved ? std::vector<Vector_c>() : holesThere(object, view); !holes.empty())  // the uppermost
        at = std::ranges::max(holes, {}, [](const Vector_c& hole) { return hole.y + hole.x / 1000; });
    if (features.front().word == FIRST_BOLT && !isInFrame(at, view)) {
        const auto seen = std::ranges::find_if(features, [&](const Feature_s& bolt) { return isInFrame(bolt.point, view); });
        if (seen != features.end()) at = seen->point;
    }
    // Features 0 and 2 are used as opposite corners of the box, here and in the steps below.
    if (features.front().word == 1) at = (features[0].point + features[2].point) / 2;
    std::vector<Vector_c> corners;
    for (const Feature_s& f : features)
        if (f.word > 10 && f.word < 1000) corners.push_back(f.point);
    // The mean of the corners is but a first guess, which intoOutline moves onto the plate if need
    // be.
    if (!corners.empty()) at = intoOutline(corners, std::accumulate(corners.begin(), corners.end(), Vector_c()) / double(corners.size()));
    const std::optional<Vector_c> piece = middleOfPiece(object, view);
    const bool isAskew = !isCurved && corners.empty() && isDiagonal(object, view);
    if (piece) at = *piece;
    // Half of the shorter side decides: at a scale of 10 both sides have to be longer than 1200.
    if (const Vector_c size = features.size() < 4 ? Vector_c() : features[2].point - features[0].point;
        view.part_id && !piece && !isAskew && std::min(size.x, size.y) / 2 > farthestBorder * view.scale)
        at = nearBorder(features, !corners.empty(), 0.6, at, 8 * view.scale);
    if (view.part_id && model().Get<db_part_s>(object) && features.size() >= 4) {
        // A beam of 6000 by 300 is slender, since 6000 is more than 4 times 300, and its mark
        // points to the lower edge.
        const bool slender = features[2].point.x - features[0].point.x > 4 * (features[2].point.y - features[0].point.y);
        const bool isLeaf = !isCurved && std::ranges::count_if(partsIn(view), isConcrete) > 1 && isConcrete(object);
        if (slender && corners.empty() && !isLeaf && !piece && !isAskew)  // the edge of a leaf is also its neighbour's
            at.y = features[0].point.y;                                   // its middle may be an opening
        else
            at = onMaterial(object, view, at);
        // The height of a tapered part depends on x, so this has to follow the steps that may
        // still shift x.
        if (const auto height = isCurved || !taperOf(object, view.system) ? std::nullopt : heightAt(object, view.system, at.x))
            at.y = std::clamp(at.y, height->first, height->second);
    }
    if (!view.part_id && !isCurved && !piece && features.size() >= 4 && model().Get<db_part_s>(object) && isConcrete(object))
        at = onMaterial(object, view, at) + besideDoors(object, view);
    // The point leaves a hole by 1.1 diameters towards the middle of the height, so that it stays
    // on the part: with a hole of 20 in the upper half it goes down by 22.
    if (view.part_id && !isCurved && model().Get<db_part_s>(object) && features.size() >= 4)
        for (const Holes_s& holes : holesOf({object}, view.system))  // there it would point to nothing
            for (const Feature_s& hole : holes.centres)
                if (std::hypot(hole.point.x - at.x, hole.point.y - at.y) < holes.diameter)
                    at.y += 1.1 * holes.diameter * (at.y > (features[0].point.y + features[2].point.y) / 2 ? -1 : 1);
    if (model().Find(object)->type == DB_REBAR && view.part_id && features.size() >= 4)
        at = placeOfBars(object, view, features[0].point, features[2].point);
    // Whatever place was found before, the mark has to touch a bar that is drawn, so this comes
    // after placeOfBars.
    if (model().Find(object)->type == DB_REBAR) at = onBars(object, view, at);
    const bool isArc = isAlongArc(object), isBent = !isFlat(object) && (isArc || state().modelLibrary->IsPolybeam(object));
    if (!isCurved && !piece && isBent) {  // the middle of its box may be beside it
        const geometry::SystemScope scope(systemOf(view.system));
        const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(object);
        // An arc is marked about a third along its points, which are on the arc itself: of 7
        // points it takes the one with index 2.
        if (!line.empty()) at = isArc ? line[line.size() / 3] : middleOfLongestLeg(object, view, line);
    }
    // This and the next step start from the point found so far, so they have to stay behind the
    // others.
    if (const auto corner = piece ? std::nullopt : cornerOfFooting(object, view, at)) at = *corner;
    if (const auto seen = view.part_id || isCurved ? std::nullopt : besideWhatIsSeen(object, view, at)) at = *seen;
    // What lies in a gap is not drawn. The point goes just behind it: with a gap from 1000 to 4000
    // and a cut_min_dist of 80, x becomes 4010.
    for (const drGap_s& gap : view.cuts_x)
        if (at.x > gap.from && at.x < gap.to) at.x = gap.to + view.cut_min_dist / 8;
    for (const drGap_s& gap : view.cuts_y)
        if (at.y > gap.from && at.y < gap.to) at.y = gap.to + view.cut_min_dist / 8;
    at.z = 0;
    return at;
}

}  // namespace drawings
