#include "plana/making/room.h"

#include <algorithm>
#include <cmath>

namespace drawings {

// The nearest free place lies against an edge of something taken, or at the wanted place itself: only such coordinates are tried.
std::optional<Vector_c> findRoom(double width, double height, const Vector_c& wanted, const Rect_s& inside,
                                 const std::vector<Rect_s>& taken, double reach) {
    std::vector<double> xs{wanted.x, inside.x0, inside.x1 - width}, ys{wanted.y, inside.y0, inside.y1 - height};
    std::vector<const Rect_s*> near;
    const Rect_s range{wanted.x - reach, wanted.y - reach, wanted.x + reach + width, wanted.y + reach + height};
    for (const Rect_s& r : taken)
        if (r.Touches(range)) {
            near.push_back(&r);
            xs.insert(xs.end(), {r.x0 - width, r.x1});
            ys.insert(ys.end(), {r.y0 - height, r.y1});
        }
    struct Place_s {
        double distance, x, y;
    };
    std::vector<Place_s> places;
    places.reserve(xs.size() * ys.size());
    for (const double x : xs)
        for (const double y : ys)
            if (const double distance = std::hypot(x - wanted.x, y - wanted.y);
                distance <= reach && x >= inside.x0 && y >= inside.y0 && x + width <= inside.x1 + 1e-9 && y + height <= inside.y1 + 1e-9)
                places.push_back({distance, x, y});
    std::ranges::stable_sort(places, {}, &Place_s::distance);
    for (const Place_s& p : places) {
        const Rect_s own{p.x + 1e-9, p.y + 1e-9, p.x + width - 1e-9, p.y + height - 1e-9};
        if (std::ranges::none_of(near, [&own](const Rect_s* r) { return r->Touches(own); })) return Vector_c{p.x, p.y, 0};
    }
    return {};
}

}  // namespace drawings
