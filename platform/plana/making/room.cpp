#include "plana/making/room.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace drawings {

bool Rect_s::IsCrossedBy(const Vector_c& a, const Vector_c& b) const {
    double from = 0, to = 1;
    const auto limit = [&](double start, double way, double low, double high) {
        if (std::abs(way) < 1e-9) return start > low && start < high;
        const double s = (low - start) / way, t = (high - start) / way;
        from = std::max(from, std::min(s, t)), to = std::min(to, std::max(s, t));
        return from < to;
    };
    return limit(a.x, b.x - a.x, x0, x1) && limit(a.y, b.y - a.y, y0, y1);
}

std::optional<Vector_c> findRoomAround(const Vector_c& tip, const Rect_s& shape, double leader, const Obstacles_s& in, double reach) {
    for (double length = 6; length <= reach; length += 1.5)
        for (const double slope : {60, 45, 75, 30, 52, 68, 37, 82, 20, 10})  // never along the lines of the drawing
            for (const double up : {1, -1})
                for (const double side : {1, -1}) {
                    const double angle = slope * std::numbers::pi / 180;
                    const Vector_c knee{tip.x + side * length * std::cos(angle), tip.y + up * length * std::sin(angle), 0};
                    const Vector_c at{knee.x - (side > 0 ? shape.x0 : shape.x1), knee.y - leader, 0};
                    const Rect_s own{at.x + shape.x0, at.y + shape.y0, at.x + shape.x1, at.y + shape.y1};
                    const auto isInWay = [&](const Rect_s& text) {
                        return text.Touches(own) || (text.IsCrossedBy(knee, tip) && !text.Holds({tip.x, tip.y, tip.x, tip.y}));
                    };
                    if (std::ranges::none_of(in.bodies, [&](const Rect_s& r) { return r.Touches(own); }) &&
                        std::ranges::none_of(in.texts, isInWay) &&
                        std::ranges::none_of(in.lines, [&](const Segment_s& s) { return own.IsCrossedBy(s.a, s.b); }))
                        return at;
                }
    return {};
}

// The nearest free place lies against an edge of something taken, or at the wanted place itself: only such coordinates are tried.
std::optional<Vector_c> findRoom(double width, double height, const Vector_c& wanted, const Rect_s& inside,
                                 const std::vector<Rect_s>& taken, double reach) {
    if (const Rect_s own{wanted.x, wanted.y, wanted.x + width, wanted.y + height};
        inside.Holds(own) && std::ranges::none_of(taken, [&own](const Rect_s& r) { return r.Touches(own); }))
        return Vector_c{wanted.x, wanted.y, 0};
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
