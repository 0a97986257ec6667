#pragma once

// Free room on paper. For the library's own sources.

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "geometry/plain.h"

namespace drawings {

struct Rect_s {
    double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
    bool Touches(const Rect_s& o) const { return x0 < o.x1 && o.x0 < x1 && y0 < o.y1 && o.y0 < y1; }
    bool Holds(const Rect_s& o) const { return o.x0 >= x0 && o.x1 <= x1 && o.y0 >= y0 && o.y1 <= y1; }
    Rect_s Grown(double by) const { return {x0 - by, y0 - by, x1 + by, y1 + by}; }
    Rect_s With(const Rect_s& o) const { return {std::min(x0, o.x0), std::min(y0, o.y0), std::max(x1, o.x1), std::max(y1, o.y1)}; }
    bool IsCrossedBy(const Vector_c& a, const Vector_c& b) const {
        return Touches({std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)}) && Clip(a, b);
    }
    std::optional<std::pair<double, double>> Clip(const Vector_c& a, const Vector_c& b) const;  // from where to where, 0 at a and 1 at b
    double Width() const { return x1 - x0; }
    double Height() const { return y1 - y0; }
};

// Lower left corner for a rectangle of this size that touches none of the others and stays inside: the one nearest to `wanted`.
// None: there is no room within `reach`.
std::optional<Vector_c> findRoom(double width, double height, const Vector_c& wanted, const Rect_s& inside,
                                 const std::vector<Rect_s>& taken, double reach);

struct Segment_s {
    Vector_c a, b;
};
bool areCrossing(const Segment_s&, const Segment_s&);
struct Obstacles_s {
    std::vector<Rect_s> texts;     // neither a mark nor its leader line may meet them
    std::vector<Rect_s> bodies;    // leader lines may
    std::vector<Segment_s> lines;  // leader lines may cross them
};
enum class Along_e { Anywhere, Start, Middle, End };  // of a part
struct Allowed_s {                                    // where around what it points to a mark may stand
    double from = 6, to = 100;                        // how far away
    unsigned quarters = 15;                           // 1 upper right, 2 upper left, 4 lower left, 8 lower right
    Along_e along = Along_e::Anywhere;
    std::optional<Rect_s> sheet{};  // on which it stays
    std::vector<Rect_s> kept{};     // what stands there: tables, other views

    bool IsAnyQuarter() const { return quarters == 15; }
    bool HasQuarter(double side, double up) const { return quarters & (up > 0 ? (side > 0 ? 1u : 2u) : (side > 0 ? 8u : 4u)); }
    bool HasPlace(const Rect_s& own) const {
        return (!sheet || sheet->Holds(own)) && std::ranges::none_of(kept, [&own](const Rect_s& other) { return other.Touches(own); });
    }
};

// Where a mark can stand whose leader line ends at `tip`. `shape`: what it covers around its position; the line leaves at the nearer side,
// at the height `leader`. None: there is no room.
std::optional<Vector_c> findRoomAround(const Vector_c& tip, const Rect_s& shape, double leader, const Obstacles_s&, const Allowed_s&);

}  // namespace drawings
