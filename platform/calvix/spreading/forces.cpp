#include "calvix/spreading/spreader.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "calvix/bodies.h"
#include "calvix/state.h"
#include "corpa/records/load.h"
#include "geometry/vector_math.h"

// Forces at one place, at a node or between two.

using geometry::Distance;
using geometry::Dot;

namespace analysis::spreading {

namespace {

bool isClamped(const Bar_s& bar) {  // by a support of its own
    const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
    const auto holds = [](const db_end_condition_s& end) {
        return end.kind == 1 && std::all_of(end.support.code.begin() + 3, end.support.code.end(), [](int code) { return code == 0; });
    };
    constexpr std::array rods{ANALYSIS_TRUSS, ANALYSIS_TENSION, ANALYSIS_COMPRESSION};
    return part && !std::ranges::count(rods, part->analysisType) && (holds(part->start) || holds(part->end));
}

}  // namespace

// What presses a column beside its axis bends it, and what a clamped beam carries on a bracket twists it. What was drawn at a beam's
// edge or lies on a floor gives no torsion, nor does what the ends may not take: `aside` tells how far away that is.
Vector_c Spreader_c::BesideAxis(const Hit_s& hit, const Vector_c& p, const Vector_c& force, const db_load_s& load, double& aside) {
    const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
    if (bar.IsBent() || !(geometry::Length(force) > 0)) return {};
    const Vector_c fromAxis = p - bar.At(hit.place), fromMiddle = fromAxis - bar.toMiddle, way = geometry::Normalised(force);
    const Vector_c lever = geometry::Length(fromMiddle) < geometry::Length(fromAxis) ? fromMiddle : fromAxis;
    const Vector_c along = geometry::Normalised(bar.b - bar.a), moment = geometry::Cross(lever, force);
    if (std::abs(Dot(along, way)) >= 0.9) return moment;
    const Vector_c across = geometry::Normalised(geometry::Cross(along, way));
    const double distance = std::abs(Dot(lever, across));
    constexpr double atEdge = 50;
    if (distance <= bodyOf(bar).HalfAlong(across) + atEdge || FloorAt(load, way, p)) return {};
    if (isClamped(bar)) return along * Dot(moment, along);
    aside = distance;
    return {};
}

// A force in one place: at a node, or between two
void Spreader_c::AddForce(const Vector_c& p, const Vector_c& force, const Vector_c& moment, const db_load_s& load) {
    if (const Hit_s hit = BarUnder(force, p, &load); hit.bar >= 0) {
        double aside = 0;
        Put(hit, force, moment + BesideAxis(hit, p, force, load, aside), &load);
        result.back().aside = aside;
        return;
    }
    if (CarrierOf(load) || !(geometry::Length(force) > 0)) return Miss(&load);
    const Panel_s panel = PanelAt(load, p, geometry::Normalised(force), {1, 0, 0}, every);  // between bars
    for (const auto& [hit, share] : SharesOf(panel, load, p, true)) Put(hit, force * share, moment * share, &load);
}

void Spreader_c::TakeIntoGround(const Hit_s& hit, const Vector_c& force, const db_load_s& load) {
    Grounded_s& sum = intoGround[{hit.wall, std::max(load.id, 0), load.loadGroup}];  // areas with their weight have an id below 0
    sum.force += force;
    sum.turned += hit.at * geometry::Length(force);
    sum.size += geometry::Length(force);
}

void Spreader_c::Put(const Hit_s& hit, const Vector_c& force, const Vector_c& moment, const db_load_s* load) {
    if (hit.bar == ground) return TakeIntoGround(hit, force, *load);
    const Bar_s& bar = frame.bars[static_cast<size_t>(hit.bar)];
    const auto isAside = [&](int node) {  // of a bar that keeps its axis
        return bar.keepsAxis && Distance(frame.nodes[static_cast<size_t>(node)].at, bar.At(hit.place)) > 10;
    };
    for (const auto& [place, node] : bar.nodes)
        if (std::abs(place - hit.place) * bar.Length() < 10 && !isAside(node)) {
            Load_s& made = Make(LOAD_NODE, node, load);
            made.force = force;
            made.moment = moment;
            return;
        }
    Load_s& made = Make(LOAD_BAR, hit.bar, load);
    made.from = made.to = hit.place;
    made.force = force;
    made.moment = moment;
}

}  // namespace analysis::spreading
