// What stays of a chain when the model changes, and the signs of what is new in it.

#include "plana/making/groups/lines.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/making/axis.h"
#include "plana/making/groups/points.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/state.h"

using geometry::Dot;

namespace drawings {

namespace {

bool isBesideWall(int set) { return state().current->store.Find(set)->Attribute(besideWall) != nullptr; }

}  // namespace

bool tells(int set, const std::vector<Feature_s>& points, Axis_t axis) {
    std::vector<double> told;
    for (const Vector_c& p : pointsOfSet(set)) told.push_back(p.*axis);
    std::ranges::sort(told);
    return std::ranges::equal(told, points, [axis](double at, const Feature_s& f) { return std::abs(f.point.*axis - at) < 0.5; });
}

// The building may have got a bay on that side since, or lost one.
bool standsBeyond(const std::vector<int>& sets, const drView_s& view, const Vector_c& up, double distance) {
    constexpr double tooFar = 50;  // on paper
    const double border = std::max(Dot(view.box.min, up), Dot(view.box.max, up));
    return std::ranges::all_of(sets, [&](int set) {
        const std::vector<drDimension_s> own = dimensionsOf({set});
        if (own.empty() || isSetKept(set) || hasHandPlace(set) || isBesideWall(set)) return true;
        const double beyond = own.front().distance + (Dot(own.front().reference, up) - border) / view.scale;
        return beyond > 0 && beyond < distance + tooFar;
    });
}

// The signs of changes stay with their figures. One that was not there before gets them where nothing of the plan stood in `places`.
void signChanges(int set, const std::vector<drDimension_s>& before, const std::string& places, Axis_t axis) {
    constexpr double near = 0.5;
    std::vector<double> measured = measuredIn(places);
    for (const drDimension_s& d : before)
        for (const Vector_c& p : d.points) measured.push_back(p.*axis);
    const auto ends = [axis](const drDimension_s& d) { return std::minmax({d.points.front().*axis, d.points.back().*axis}); };
    for (drDimension_s& d : dimensionsOf({set})) {
        const auto isSame = [&](const drDimension_s& other) {
            const auto [from, to] = ends(other);
            return std::abs(from - ends(d).first) < near && std::abs(to - ends(d).second) < near;
        };
        const auto same = std::ranges::find_if(before, isSame);
        const auto isSigned = [&](const Vector_c& p) {
            return std::ranges::any_of(same->clouds, [&](const Vector_c& sign) { return std::abs(sign.*axis - p.*axis) < near; });
        };
        const auto isNew = [&](size_t i) {
            const std::string place = ',' + std::to_string(std::lround(d.points[i].*axis)) + ',';
            return i < d.objects.size() && d.objects[i] && (',' + places).find(place) == std::string::npos;
        };
        const auto wasDivided = [&] {
            return std::ranges::any_of(before, [&](const drDimension_s& other) {
                const auto isBetween = [&](double at) { return at > ends(d).first + near && at < ends(d).second - near; };
                return isBetween(ends(other).first) || isBetween(ends(other).second);
            });
        };
        const bool isOfGrid = std::ranges::all_of(d.objects, [](int object) { return object == 0; });  // whose own lines tell it, too
        const auto wasTold = [&] {  // from here to there, though maybe to something that has gone, beside what still stands
            const auto [from, to] = ends(d);
            const auto isAt = [](double place) { return [place](double at) { return std::abs(at - place) < 1; }; };
            return std::ranges::any_of(measured, isAt(from)) && std::ranges::any_of(measured, isAt(to)) &&
                   std::ranges::none_of(measured, [&](double at) { return at > from + 1 && at < to - 1; });
        };
        for (size_t i = 0; i < d.points.size(); ++i)
            if (same == before.end() ? isNew(i) : isSigned(d.points[i])) d.clouds.push_back(d.points[i]);
        if (same == before.end() && d.clouds.empty() && (!isOfGrid || wasDivided()) && !wasTold()) d.clouds.push_back(d.points.back());
        if (!d.clouds.empty()) state().current->store.Update(d);
    }
}

// What the user has made of a chain stays. Only what stands where nothing stood before comes into it.
void addNewPlaces(const std::vector<int>& sets, const std::vector<Feature_s>& points, const std::string& before, Axis_t axis) {
    const auto isTold = [&](const Feature_s& f) {
        return std::ranges::any_of(sets, [&](int set) {
            return std::ranges::any_of(pointsOfSet(set), [&](const Vector_c& p) { return std::abs(p.*axis - f.point.*axis) < 0.5; });
        });
    };
    const int changed = *std::ranges::find_if(sets, isSetKept);
    for (const Feature_s& f : points)
        if (!isAmong(before, f, axis) && !isTold(f)) addPoint(changed, f);
}

}  // namespace drawings
