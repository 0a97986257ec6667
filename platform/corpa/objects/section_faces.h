#pragma once

// The faces of concrete sections with webs, flanges, ledges or hollows, and of round ones: bars keep to the one beside which they lie.

#include <optional>
#include <string>
#include <vector>

#include "geometry/plain.h"

namespace model::objects {

// Along one axis, between two faces that go elsewhere: what lies in the middle stays there, the rest as far from the nearer face.
double FollowBetween(double at, double low, double high, double newLow, double newHigh, int adaptivity);

struct Section_s {  // x along its height, y along its width, from the middle of both
    std::vector<std::vector<Vector_c>> loops;
    double radius = 0, innerRadius = 0;  // of a round one, which has no loops
    bool operator==(const Section_s&) const = default;
};
struct OnSection_s {
    Vector_c p;           // where it goes
    double distances[2];  // how far the faces were that it follows, along x and y
};

Section_s SectionOf(const std::string& profile);  // empty: a rectangle, or one that changes on its way; their box tells all
// None where the sections aren't alike.
std::optional<OnSection_s> FollowSection(const Vector_c& p, const Section_s& before, const Section_s& now, int adaptivity);

}  // namespace model::objects
