// Dimensions of a base in its large view.

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "corpa/records/connectors.h"
#include "geometry/vector_math.h"
#include "plana/making/axis.h"
#include "plana/making/bases/bases.h"
#include "plana/making/groups/points.h"
#include "plana/making/levels.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

// At its left edge, or that of the view; in a pocket below the anchors
std::optional<Feature_s> topOfConcrete(const Base_s& base, const drView_s& view) {
    constexpr int upperLeft = 4;
    constexpr double same = 0.5;
    const auto [concrete, top] = concreteUnder(base);
    const auto corner = concrete ? featureAt(concrete, upperLeft, view) : std::nullopt;
    if (!corner) return {};
    const double height = geometry::TransformPoint(systemOf(view.system).toLocal, {0, 0, top}).y;
    if (std::abs(height - corner->y) < same) return Feature_s{concrete, upperLeft, {std::max(corner->x, view.box.min.x), corner->y, 0}};
    geometry::Extrema_c rods;
    for (const Anchors_s& anchors : anchorsOf(base, view.system)) rods.Add(anchors.box);
    return Feature_s{concrete, 0, {rods.min.x, height, 0}};
}

}  // namespace

void dimensionBase(int viewId, const drDrawing_s& d) {  // each way the bolts and the grid lines or the column's axis between them
    const drView_s view = *state().current->ViewById(viewId);
    const std::vector<Base_s> bases = basesIn(view);  // its own, and what stands close to it
    if (bases.empty()) return;
    const Base_s& base = std::ranges::min(bases, {}, [&view](const Base_s& b) {
        const drBox_s box = viewOf(b, view, view.system, view.scale).box;
        return geometry::Distance(box.min, view.box.min) + geometry::Distance(box.max, view.box.max);
    });
    const drDimension_s pattern = patternOf(d.dimensions);
    const double step = std::clamp(pattern.spacing / 2, 5.0, 20.0);
    const auto addWhereFree = [&](const std::vector<Feature_s>& points, const Vector_c& up, double steps, double beyond,
                                  const std::vector<Rect_s>& taken) {
        constexpr double most = 6, farther = 0.4;
        for (; steps <= most; steps += farther) {
            const int set = tiedSet(view.world, points, up, steps * step + beyond, pattern);
            if (!set || !coversAny(set, taken)) return;
            if (steps + farther <= most) all().DeleteObjectById(set);
        }
    };
    if (!isFromAbove(view)) {  // how high its plates lie, how deep the anchors reach
        std::vector<Feature_s> edges;
        for (const Anchors_s& anchors : anchorsOf(base, view.system))
            for (const double end : {anchors.box.min.y, anchors.box.max.y}) edges.push_back({0, 0, {anchors.box.max.x, end, 0}});
        for (const int bolts : base.bolts)
            for (const int part : model().Get<db_bolt_s>(bolts)->parts)
                for (const int corner : {2, 3})
                    if (const auto at = featureAt(part, corner, view); at && part != base.column) edges.push_back({part, corner, *at});
        if (edges.empty()) return;
        edges = inOrder(edges, Y);
        double farthest = -1e300;
        for (const Feature_s& f : edges) farthest = std::max(farthest, f.point.x);
        const double beyond = (view.box.max.x - farthest) / view.scale;  // where no line of the grid runs through its figures
        const auto top = topOfConcrete(base, view);                      // by which the anchors are set
        const Feature_s face{0, 0, {farthest, top ? top->point.y : 0, 0}}, above = edges.back();
        if (top) {
            edges.push_back(face);
            edges = inOrder(edges, Y);
        }
        if (edges.size() > 1) tiedSet(view.world, edges, {1, 0, 0}, step + beyond, pattern);
        if (top)
            addWhereFree({face, above}, {1, 0, 0}, 2.6, beyond, takenIn(view.world));  // figures of thin plates stand beside their line
        constexpr Vector_c besideIt{-22, -10, 0};                                      // below the label of the storey
        if (top) markLevel(view, *top, besideIt);
        return;
    }
    for (const Axis_t axis : {X, Y}) {
        std::vector<Feature_s> bolts = boltsOf(base, view);
        const size_t count = bolts.size();
        addGridPoints(bolts, view, axis);
        if (bolts.size() == count)
            if (const Feature_s foot = footOf(base, view); foot.object) bolts.push_back(foot);
        const Vector_c up = axis == X ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0};
        const double border = Dot(view.box.max, up);
        double farthest = -1e300;
        bolts = inOrder(bolts, axis);
        for (const Feature_s& f : bolts) farthest = std::max(farthest, Dot(f.point, up));
        constexpr double ofCloud = 1.6;  // which may come around a figure
        std::vector<Rect_s> taken;
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world))
            for (const Rect_s& text : textsOf(id)) taken.push_back(text.Grown(ofCloud));
        addWhereFree(bolts, up, 1, (border - farthest) / view.scale, taken);
    }
}

}  // namespace drawings
