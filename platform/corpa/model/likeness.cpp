#include "corpa/model/likeness.h"

#include <algorithm>

#include "corpa/model/compare.h"
#include "corpa/model/number_run.h"
#include "geometry/vector_math.h"

namespace model {

std::string ShapeText(int object) {
    const numbering::Settings_s settings;
    Comparer_c comparer(settings);
    const auto ofMember = [&comparer](int member) { return shapeKey(comparer, member, numberedMark); };
    return shapeKey(comparer, object, ofMember);
}

namespace {

bool isSameWay(const geoMatrix4x3_t& a, const geoMatrix4x3_t& b) {
    constexpr double same = 0.01;
    return std::ranges::all_of(std::array{Vector_c{1, 0, 0}, Vector_c{0, 1, 0}}, [&](const Vector_c& axis) {
        return geometry::Distance(geometry::TransformDirection(a, axis), geometry::TransformDirection(b, axis)) < same;
    });
}

}  // namespace

bool DoLieAlike(std::span<const int> equals) {
    if (equals.size() < 2) return true;
    const numbering::Settings_s settings;
    Comparer_c comparer(settings);
    const std::vector<geoMatrix4x3_t> first = comparer.PlacesOf(equals[0], numberedMark);
    return std::ranges::all_of(equals.subspan(1), [&](int other) {
        return std::ranges::any_of(comparer.PlacesOf(other, numberedMark), [&first](const geoMatrix4x3_t& place) {
            return std::ranges::any_of(first, [&place](const geoMatrix4x3_t& its) { return isSameWay(place, its); });
        });
    });
}

}  // namespace model
