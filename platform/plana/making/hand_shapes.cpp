/*
 * Copies the user's shapes before an update and tells afterwards where a point on one of them has
 * gone, by comparing the copy with what the store holds now. An object must therefore be built
 * before the shapes change.
 */
#include "plana/making/hand_shapes.h"

#include "geometry/vector_math.h"
#include "plana/commands/path.h"
#include "plana/state.h"

namespace drawings {

HandShapes_c::HandShapes_c(int world) {
    for (const int id : all().GetObjectIds(GR_O_GRAPHIC_OBJECT, world))
        if (const auto* shape = state().current->store.Get<drGraphic_s>(id); shape && !shape->points.empty()) shapes.push_back(*shape);
}

std::optional<Vector_c> HandShapes_c::PlaceNow(const Vector_c& before) const {
    constexpr double same = 0.5;
    for (const drGraphic_s& was : shapes) {
        const auto* now = state().current->store.Get<drGraphic_s>(was.id);
        // With another number of points, places on the two paths no longer match.
        if (!now || now->points.size() != was.points.size()) continue;
        const Vector_c start = was.points[0].point;
        if (was.shape == GR_S_CIRCLE && geometry::Distance(before, start) < same) return before + now->points[0].point - start;
        const Path_c path(was);
        const double place = path.IsEmpty() ? 0 : path.Nearest(before);
        // Any offset from the old path, below 0.5, is carried over to the new one.
        if (!path.IsEmpty() && geometry::Distance(path.At(place), before) < same) return before + Path_c(*now).At(place) - path.At(place);
    }
    return {};
}

}  // namespace drawings
