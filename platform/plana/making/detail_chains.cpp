#include "plana/making/detail_chains.h"

#include <algorithm>
#include <cmath>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/making.h"
#include "plana/making/places.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/types.h"
#include "plana/view_map.h"

using geometry::Dot;

namespace drawings {

namespace {

using Axis_t = double Vector_c::*;

bool isAskew(int part, const drView_s& view) {  // the corners of its box are no corners of the part
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    if (line.size() < 2) return false;
    const Vector_c way = line.back() - line.front();
    return std::abs(way.x) > 1 && std::abs(way.y) > 1;
}

// What the detail cuts through tells the joint; the building behind it doesn't.
std::vector<int> partsInPlane(const drView_s& view) {
    constexpr double near = 60;
    std::vector<int> parts, inPlane;
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const auto* part = state().current->store.Get<drPart_s>(id);
            part && part->kind == GR_K_PART && !part->neighbour && !part->hidden && !isAskew(part->model, view))
            parts.push_back(part->model);
    std::ranges::copy_if(parts, std::back_inserter(inPlane), [&](int part) {
        geometry::Extrema_c box;
        return extentIn(view.system, part, box) && box.min.z < near && box.max.z > -near;
    });
    return inPlane.empty() ? parts : inPlane;
}

}  // namespace

bool isDetailOfModel(const drView_s& view) { return view.view_type == GR_V_GRABBED && !view.part_id; }

std::vector<std::vector<Feature_s>> detailChains(const drView_s& view, Axis_t axis, const Vector_c& up) {
    std::vector<Feature_s> fittings, members;
    const auto isInside = [&](const Vector_c& p) {
        return p.x > view.box.min.x && p.x < view.box.max.x && p.y > view.box.min.y && p.y < view.box.max.y;
    };
    const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
    const bool isAtMaximum = Dot(up, {1, 1, 0}) > 0;
    for (const int part : partsInPlane(view)) {
        geometry::Extrema_c box;
        if (!extentIn(view.system, part, box)) continue;
        const bool isPlate = state().modelLibrary->IsPlate(part) || state().modelLibrary->IsContourPlate(part);
        const bool isFitting = isPlate && !state().modelLibrary->IsConcrete(part);
        for (const bool isEnd : {false, true}) {
            Vector_c p = isAtMaximum ? box.max : box.min;
            p.*axis = isEnd ? box.max.*axis : box.min.*axis;
            p.z = 0;
            const double beyond = Dot(p, up) - border;  // a column goes on there: its face is measured where the detail ends
            if (beyond > 0) p -= up * beyond;
            if (isInside(p - up)) (isFitting ? fittings : members).push_back(placeOn(part, p, view));
        }
    }
    for (const Holes_s& holes : holesAndStudsIn(view)) {
        const bool isAcross = std::abs(holes.axis.*axis) < 0.01;
        const bool isShown = holes.box.max.z > view.box.min.z && holes.box.min.z < view.box.max.z;  // others hold the next storey
        for (const Feature_s& hole : holes.centres)
            if (isShown && isAcross && isInside(hole.point)) fittings.push_back(hole);
    }
    return {fittings, members};
}

}  // namespace drawings
