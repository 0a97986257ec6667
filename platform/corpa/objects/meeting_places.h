#pragma once

// One law under all rules by which parts follow their grid: what met at one place of a member still does. Ends and corners count, and
// what passes there: a brace at the node of a truss, a purlin over its post, two joists on both sides of a girder. Who slides along the
// member without leaving it has left the others all the same.

#include <set>
#include <vector>

namespace model::objects {

struct StandingPart_s;

struct Strayed_s {
    int part, from;  // one of those that it has left
    double by;
};
// The fewest parts whose leaving explains all that no longer meets. Those of connections are made where they belong. `told`: named already.
std::vector<Strayed_s> StrayedFromMeetingPlaces(const std::vector<StandingPart_s>& then, const std::vector<StandingPart_s>& now,
                                                const std::set<int>& told);

}  // namespace model::objects
