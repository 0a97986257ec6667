#include "mensura/chains.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "geometry/vector_math.h"

namespace dimensioning {

using geometry::Dot;
using geometry::Normalised;

namespace {

constexpr double tolerance = 0.01;

Vector_c leftOf(const Vector_c& direction) { return {-direction.y, direction.x, 0}; }

std::vector<ChainValue_s> valuesOf(const std::vector<Vector_c>& points, const Vector_c& direction, bool running) {
    std::vector<ChainValue_s> values;
    for (size_t i = 1; i < points.size(); ++i) values.push_back({Dot(points[i] - points[running ? 0 : i - 1], direction), 1});
    return values;
}

Chain_s chainAt(std::vector<Vector_c> points, const Vector_c& direction, double level, bool running) {
    Chain_s chain;
    chain.direction = direction, chain.level = level, chain.running = running;
    const Vector_c left = leftOf(direction);
    for (const Vector_c& p : points) chain.feet.push_back(p + left * (level - Dot(p, left)));
    chain.values = valuesOf(points, direction, running);
    chain.points = std::move(points);
    return chain;
}

double lengthOf(const Chain_s& chain) {
    return chain.points.empty() ? 0 : Dot(chain.points.back() - chain.points.front(), chain.direction);
}

}  // namespace

std::vector<int> SortAlong(std::span<const Vector_c> points, const Vector_c& direction, double near) {
    const Vector_c way = Normalised({direction.x, direction.y, 0}), left = leftOf(way);
    std::vector<int> order(points.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](int i) { return Dot(points[size_t(i)], way); });
    if (order.size() < 3) {
        if (order.size() == 2 && Dot(points[size_t(order[1])] - points[size_t(order[0])], way) < near) order.pop_back();
        return order;
    }
    // Of points at one place the one closest to the line through the outermost ones
    const Vector_c &first = points[size_t(order.front())], &last = points[size_t(order.back())];
    const double length = Dot(last - first, way);
    const auto off = [&](int i) {
        const Vector_c d = points[size_t(i)] - first;
        return std::fabs(Dot(d, left) - (length > near ? Dot(last - first, left) * Dot(d, way) / length : 0));
    };
    std::vector<int> kept;
    for (const int i : order) {
        if (kept.empty() || Dot(points[size_t(i)] - points[size_t(kept.back())], way) >= near)
            kept.push_back(i);
        else if (off(i) < off(kept.back()) - 1e-9)
            kept.back() = i;
    }
    return kept;
}

std::vector<Vector_c> SortedAlong(std::span<const Vector_c> points, const Vector_c& direction) {
    std::vector<Vector_c> sorted;
    for (const int i : SortAlong(points, direction)) sorted.push_back(points[size_t(i)]);
    return sorted;
}

Chain_s MakeChain(std::span<const Vector_c> points, const Vector_c& direction, double distance, bool relative) {
    const Vector_c way = Normalised({direction.x, direction.y, 0}), left = leftOf(way);
    std::vector<Vector_c> sorted = SortedAlong(points, way);
    if (sorted.empty() || geometry::Length(way) < 0.5) return {};
    double level = Dot(sorted[0], left);  // of the outermost point on that side
    for (const Vector_c& p : sorted) level = distance < 0 ? std::min(level, Dot(p, left)) : std::max(level, Dot(p, left));
    return chainAt(std::move(sorted), way, level + distance, !relative);
}

std::vector<Chain_s> Merge(std::vector<Chain_s> chains) {
    std::vector<Chain_s> merged;
    for (Chain_s& chain : chains) {
        const auto same = std::ranges::find_if(merged, [&](const Chain_s& m) {
            const double along = Dot(m.direction, chain.direction);  // the same line may be told in either direction
            return m.running == chain.running && std::fabs(along) > 1 - 1e-9 &&
                   std::fabs(m.level - chain.level * (along < 0 ? -1 : 1)) < tolerance;
        });
        if (same == merged.end()) {
            merged.push_back(std::move(chain));
            continue;
        }
        std::vector<Vector_c> all = same->points;
        all.insert(all.end(), chain.points.begin(), chain.points.end());
        *same = chainAt(SortedAlong(all, same->direction), same->direction, same->level, same->running);
    }
    for (Chain_s& chain : merged) {  // 3 × 200
        if (chain.running) continue;
        std::vector<ChainValue_s> grouped;
        for (const ChainValue_s& value : chain.values)
            if (!grouped.empty() && std::fabs(grouped.back().value - value.value) < tolerance)
                grouped.back().count += value.count;
            else
                grouped.push_back(value);
        chain.values = std::move(grouped);
    }
    return merged;
}

void Stack(std::vector<Chain_s>& chains, const Box2_s& object, double first, double next) {
    // The sides of the box, as a level to the left of a direction: chains beyond its middle go outside on that side.
    struct Place_s {
        size_t chain;
        Vector_c out;  // away from the box
    };
    std::vector<Place_s> places;
    const Vector_c middle{(object.xmin + object.xmax) / 2, (object.ymin + object.ymax) / 2, 0};
    for (size_t i = 0; i < chains.size(); ++i) {
        const Vector_c left = leftOf(chains[i].direction);
        places.push_back({i, chains[i].level >= Dot(middle, left) ? left : -left});
    }
    std::ranges::stable_sort(places, {}, [&](const Place_s& p) {
        return lengthOf(chains[p.chain]);
    });  // short ones inside: long lines then cross no extension lines
    std::vector<std::pair<Vector_c, int>> sides;
    for (const Place_s& place : places) {
        auto side = std::ranges::find_if(sides, [&](const auto& s) { return Dot(s.first, place.out) > 1 - 1e-9; });
        if (side == sides.end()) side = sides.insert(sides.end(), {place.out, 0});
        double edge = -1e300;
        for (const Vector_c& corner : {Vector_c{object.xmin, object.ymin, 0},
                                       {object.xmax, object.ymin, 0},
                                       {object.xmax, object.ymax, 0},
                                       {object.xmin, object.ymax, 0}})
            edge = std::max(edge, Dot(corner, place.out));
        Chain_s& chain = chains[place.chain];
        const double away = edge + first + next * side->second++;
        const std::vector<ChainValue_s> values = chain.values;
        chain = chainAt(chain.points, chain.direction, Dot(place.out, leftOf(chain.direction)) * away, chain.running);
        chain.values = values;
    }
}

TextPlace_s PlaceText(double length, double textWidth, double arrow, int rule) {
    const bool textFits = textWidth <= length, both = textWidth + 2 * arrow <= length;
    TextPlace_s text;
    text.offset = length / 2;
    text.arrowsOutside = 2 * arrow > length || (textFits && !both);
    if (rule == TextAlwaysBetween || (rule == TextFree && textFits)) return text;
    text.arrowsOutside = 2 * arrow > length;
    if (rule == TextAbove || (rule == TextFree && textWidth > 4 * length + 4 * arrow)) {  // so long that it would run over the neighbours
        text.place = TextPlace_s::AboveWithLeader;
        return text;
    }
    const double aside = (text.arrowsOutside ? 2 * arrow : arrow) + textWidth / 2;
    text.place = rule == TextOutsideLeft ? TextPlace_s::OutsideLeft : TextPlace_s::OutsideRight;
    text.offset = text.place == TextPlace_s::OutsideLeft ? -aside : length + aside;
    return text;
}

}  // namespace dimensioning
