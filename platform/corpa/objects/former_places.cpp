#include "corpa/objects/former_places.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "corpa/model/state.h"
#include "corpa/objects/access.h"
#include "corpa/objects/magnets.h"

namespace model::objects {

namespace {

class Places_c {  // few bytes for each part, as there may be a hundred thousand
public:
    void Add(int id, const std::vector<Vector_c>& points) {
        parts.push_back({id, all.size(), points.size()});
        all.insert(all.end(), points.begin(), points.end());
    }
    void Sort() { std::ranges::sort(parts, {}, &Part_s::id); }
    std::vector<Vector_c> Of(int id) const {
        const auto part = std::ranges::lower_bound(parts, id, {}, &Part_s::id);
        if (part == parts.end() || part->id != id) return {};
        const auto first = all.begin() + std::ptrdiff_t(part->first);
        return {first, first + std::ptrdiff_t(part->count)};
    }
    // What has moved them since across the direction, as other bays of the other axis do, moves these places, too. Those that were moved
    // along it are forgotten.
    void Follow(const Places_c& left, const Vector_c& direction) {
        std::erase_if(parts, [&](const Part_s& part) {
            const std::vector<Vector_c> then = left.Of(part.id), now = find(part.id) ? PointsThatLie(part.id) : std::vector<Vector_c>();
            if (then.empty()) return false;
            const auto isAcross = [&](const Vector_c& a, const Vector_c& b) {
                return std::abs(geometry::Dot(a - b, direction)) < PointTolerance;
            };
            if (then.size() != part.count || !std::ranges::equal(now, then, isAcross)) return true;
            for (size_t i = 0; i < part.count; ++i) all[part.first + i] += now[i] - then[i];
            return false;
        });
    }
    bool AreThere(const Vector_c& direction) const {  // along it
        const auto isThere = [&direction](const Vector_c& a, const Vector_c& b) {
            return std::abs(geometry::Dot(a - b, direction)) < PointTolerance;
        };
        return std::ranges::all_of(
            parts, [&](const Part_s& part) { return !find(part.id) || std::ranges::equal(PointsThatLie(part.id), Of(part.id), isThere); });
    }
    std::vector<int> Ids() const {
        std::vector<int> ids;
        for (const Part_s& part : parts) ids.push_back(part.id);
        return ids;
    }

private:
    struct Part_s {
        int id;
        size_t first, count;
    };
    std::vector<Part_s> parts;
    std::vector<Vector_c> all;
};

struct Former_s {
    std::vector<double> lines;
    Places_c places;
};
std::vector<Former_s>& formerOf(const TypedLines_s& typed) {
    return perModel<std::map<std::pair<int, int>, std::vector<Former_s>>>()[{typed.grid, typed.axis}];
}

bool isSame(const std::vector<double>& a, const std::vector<double>& b) {
    return std::ranges::equal(a, b, [](double one, double other) { return std::abs(one - other) < PointTolerance; });
}

Places_c* placesAt(const std::vector<double>& lines, std::vector<Former_s>& among) {
    const auto found = std::ranges::find_if(among, [&](const Former_s& one) { return isSame(one.lines, lines); });
    return found == among.end() ? nullptr : &found->places;
}

}  // namespace

bool AreKnown(const TypedLines_s& typed, const Vector_c& direction) {
    std::vector<Former_s>& former = formerOf(typed);
    const Places_c* const left = placesAt(typed.then, former);
    return left && (placesAt(typed.now, former) || left->AreThere(direction));
}

PointsOfParts_t FormerPlaces(const TypedLines_s& typed, const Vector_c& direction) {
    PointsOfParts_t places;
    std::vector<Former_s>& former = formerOf(typed);
    Places_c* const left = typed.now.empty() ? nullptr : placesAt(typed.then, former);
    if (!left) return places;
    for (Former_s& one : former)
        if (&one.places != left) one.places.Follow(*left, direction);
    if (Places_c* const before = placesAt(typed.now, former))
        for (const int id : before->Ids())
            if (find(id) && !left->Of(id).empty()) places.emplace(id, before->Of(id));
    return places;
}

void NotePlaces(const std::vector<int>& parts, const TypedLines_s& typed, bool areNow) {
    constexpr size_t most = 4;  // changes that are remembered
    if (typed.now.empty()) return;
    std::vector<Former_s>& former = formerOf(typed);
    const std::vector<double>& lines = areNow ? typed.now : typed.then;
    std::erase_if(former, [&](const Former_s& one) { return isSame(one.lines, lines); });
    if (former.size() == most) former.erase(former.begin());
    Places_c& now = former.emplace_back(Former_s{lines, {}}).places;
    for (const int id : parts)
        if (find(id)) now.Add(id, PointsThatLie(id));
    now.Sort();
}

}  // namespace model::objects
