#include "corpa/objects/former_places.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "corpa/model/state.h"
#include "corpa/objects/access.h"

namespace model::objects {

namespace {

struct Place_s {
    int id = 0;
    double low = 0, high = 0;
};
using Places_t = std::vector<Place_s>;  // by their ids

struct Former_s {
    std::vector<double> lines;
    Places_t places;
};
std::vector<Former_s>& formerOf(const TypedLines_s& typed) {
    return perModel<std::map<std::pair<int, int>, std::vector<Former_s>>>()[{typed.grid, typed.axis}];
}

const Places_t* placesAt(const std::vector<double>& lines, const std::vector<Former_s>& among) {
    const auto isSame = [](double a, double b) { return std::abs(a - b) < PointTolerance; };
    const auto found = std::ranges::find_if(among, [&](const Former_s& one) { return std::ranges::equal(one.lines, lines, isSame); });
    return found == among.end() ? nullptr : &found->places;
}

const Place_s* placeOf(int id, const Places_t& among) {
    const auto found = std::ranges::lower_bound(among, id, {}, &Place_s::id);
    return found == among.end() || found->id != id ? nullptr : &*found;
}

}  // namespace

void GoBackWithLines(Ways_t& ways, const std::vector<Reach_s>& all, const TypedLines_s& typed) {
    if (typed.now.empty()) return;
    const std::vector<Former_s>& former = formerOf(typed);
    const Places_t *const left = placesAt(typed.then, former), *const before = placesAt(typed.now, former);
    if (!left || !before) return;
    for (const Reach_s& one : all) {
        const Place_s *const then = placeOf(one.id, *left), *const there = placeOf(one.id, *before);
        const auto way = ways.find(one.id);
        if (!then || !there || way == ways.end() || std::abs(then->low - one.low) + std::abs(then->high - one.high) > PointTolerance)
            continue;
        way->second = {there->low - one.low, there->high - one.high};
    }
}

void NotePlaces(const std::vector<Reach_s>& all, const TypedLines_s& typed, bool areNow) {
    constexpr size_t most = 4;  // changes that are remembered
    if (typed.now.empty()) return;
    std::vector<Former_s>& former = formerOf(typed);
    const std::vector<double>& lines = areNow ? typed.now : typed.then;
    std::erase_if(former, [places = placesAt(lines, former)](const Former_s& one) { return &one.places == places; });
    if (former.size() == most) former.erase(former.begin());
    Former_s& now = former.emplace_back(Former_s{lines, {}});
    for (const Reach_s& one : all) now.places.push_back({one.id, one.low, one.high});
    std::ranges::sort(now.places, {}, &Place_s::id);
}

}  // namespace model::objects
