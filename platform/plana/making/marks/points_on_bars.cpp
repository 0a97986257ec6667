// Marks of bars point to one that is drawn, each group at a place of its own.

#include "plana/making/marks/marked_point.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>
#include <utility>
#include <vector>

#include "corpa/records/rebar.h"
#include "geometry/vector_math.h"
#include "plana/making/clip.h"
#include "plana/making/curve.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"
#include "plana/visible_bars.h"
#include "voluma/query_interface.h"

namespace drawings {

// Gathers the bars' edges as segments in the view and scores each by its length and its distance
// from near. The drawn lines come first. The solid's edges stand in for them where the view is
// curved, the record can't be read or nothing was drawn. Without an edge to score, near itself
// comes back.
Vector_c onBars(int bars, const drView_s& view, const Vector_c& near) {
    std::vector<std::pair<Vector_c, Vector_c>> edges;
    drPart_s part;
    for (const std::vector<Vector_c>& line :
         !Curve_c(view) && all().ReadPartRecord(bars, view.world, part) ? DrawnOfSome(part, view) : std::vector<std::vector<Vector_c>>())
        for (size_t i = 1; i < line.size(); ++i) edges.emplace_back(line[i - 1], line[i]);
    const solids::Solid_t solid = edges.empty() && state().solids ? Curve_c(view).Flat(state().solids->sol_create(bars)) : nullptr;
    const geoTransformation_t system = systemOf(view.system);
    // The solid's vertices have to be brought into the view's system before they can be compared
    // with near and the view's box.
    const auto vertex = [&](int i) { return geometry::TransformPoint(system.toLocal, solid->vertices[size_t(i)]); };
    for (const solids::Edge_s& edge : solid ? solid->edges : std::vector<solids::Edge_s>())
        edges.emplace_back(vertex(edge.a), vertex(edge.b));
    Vector_c best = near;
    double highest = -1e300;
    for (auto [a, b] : edges) {
        // An edge outside the box can't be pointed to. Of one that crosses it the piece within
        // counts, so its score rests on the length that is seen.
        if (cutsOut(view)) {
            const auto piece = within(view.box, a, b);
            if (!piece) continue;
            std::tie(a, b) = *piece;
        }
        // An edge seen end on has almost no length: its middle is taken, which also avoids a
        // division by zero.
        const double length = std::hypot(b.x - a.x, b.y - a.y),
                     along = length < 1 ? 0.5 : ((near.x - a.x) * (b.x - a.x) + (near.y - a.y) * (b.y - a.y)) / (length * length);
        // Keeps the point a tenth of the length away from either end.
        const Vector_c at = a + (b - a) * std::clamp(along, 0.1, 0.9);
        // Long edges win unless they are far off: 1000 long at a distance of 100 scores 800 and
        // beats 500 long at no distance.
        const double score = length - 2 * std::hypot(at.x - near.x, at.y - near.y);
        if (score > highest) {
            highest = score;
            best = at;
        }
    }
    return best;
}

// Finds the uppermost edge of the plate's corners, goes the share along of it from the left, then
// the distance inside towards middle. From (0, 1000) to (4000, 1000) with along 0.25, middle
// (1000, 0) and inside 100 it gives (1000, 900). The features must hold three entries at least,
// even where corners are used.
Vector_c nearBorder(const std::vector<Feature_s>& features, bool hasCorners, double along, const Vector_c& middle, double inside) {
    Vector_c from{features[0].point.x, features[2].point.y, 0}, to = features[2].point;
    std::vector<Vector_c> outline;
    for (const Feature_s& f : features)
        if (hasCorners && f.word >= FIRST_PLATE_CORNER && f.word < FIRST_BOLT) outline.push_back(f.point);
    double highest = -1e300;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vector_c &a = outline[i], &b = outline[(i + 1) % outline.size()];
        // The sum of both heights ranks edges by their middles. Equal corners make no edge, so a
        // single one leaves the line from the features in force.
        if (a.y + b.y > highest && !(a == b)) {
            highest = a.y + b.y;
            from = a.x < b.x ? a : b;
            to = a.x < b.x ? b : a;
        }
    }
    const Vector_c on = from + (to - from) * along;
    return on + geometry::Normalised(middle - on) * inside;
}

// Groups of bars that lie one over the other in the view would all be marked at one spot: each gets its own along them. In a wide field of
// concrete that is near the border, from where its leader line is short.
Vector_c placeOfBars(int bars, const drView_s& view, Vector_c low, Vector_c high) {
    for (const auto axis : {&Vector_c::x, &Vector_c::y})
        if (cutsOut(view)) {  // the rest of them isn't there to point to
            low.*axis = std::clamp(low.*axis, view.box.min.*axis, view.box.max.*axis);
            high.*axis = std::clamp(high.*axis, view.box.min.*axis, view.box.max.*axis);
        }
    const Vector_c size = high - low, middle = (low + high) / 2;
    const auto* record = model().Get<db_rebar_s>(bars);
    constexpr double shortest = 40, nearBorder = 25;  // on paper
    geometry::Extrema_c part;
    // At a scale of 50 bars less than 2000 long are marked in their middle, as there is no room to
    // spread marks along them.
    if (!record || std::max(size.x, size.y) < shortest * view.scale || !extentIn(view.system, record->part, part)) return middle;
    const double besides = 4 * view.scale;
    size_t before = 0;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world)) {
        const auto* other = state().current->store.Get<drPart_s>(id);
        geometry::Extrema_c box;
        // Counting just the groups with a lower number gives those at one spot different ranks,
        // whatever the order in which they are marked.
        if (!other || other->kind != GR_K_REBAR || other->model >= bars || !extentIn(view.system, other->model, box)) continue;
        const Vector_c away = (box.min + box.max) / 2 - middle;
        before += std::abs(away.x) < size.x / 8 + besides && std::abs(away.y) < size.y / 8 + besides;
    }
    constexpr std::array places{0.5, 0.3, 0.7, 0.4, 0.6, 0.2, 0.8};  // not at the ends, where marks would make the view longer
    // With two groups before it a third one takes 0.7. The eighth starts again at 0.5.
    const Vector_c along = low + size * places[before % places.size()];
    const Vector_c at = size.x > size.y ? Vector_c{along.x, middle.y, 0} : Vector_c{middle.x, along.y, 0};
    const double inside = 8 * view.scale;
    // For each side: how far the bars stay from the part's border there, and a point on the bars a
    // little inwards from that side.
    const std::array<std::pair<double, Vector_c>, 4> sides{{{part.max.y - high.y, {along.x, high.y - inside, 0}},
                                                            {low.y - part.min.y, {along.x, low.y + inside, 0}},
                                                            {low.x - part.min.x, {low.x + inside, along.y, 0}},
                                                            {part.max.x - high.x, {high.x - inside, along.y, 0}}}};
    const double border = std::min({part.max.x - at.x, at.x - part.min.x, part.max.y - at.y, at.y - part.min.y});
    // Gaps are compared in steps of 100, so 30 and 45 count as equal and the earlier side in the
    // list wins: top, bottom, left, right.
    return border < nearBorder * view.scale
               ? at
               : std::ranges::min(sides, {}, [](const auto& side) { return std::round(side.first / 100); }).second;
}

}  // namespace drawings
