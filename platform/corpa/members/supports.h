#pragma once

// Which member carries another one, at its ends and between them.

#include <optional>
#include <utility>
#include <vector>

#include "corpa/objects/place.h"

namespace model::objects {

struct Support_s {  // what the end of a bar rests on
    int id, framing;
    double size;  // of its section
    bool isMain;  // of two bars that end at each other, only one is
};

// Of all bars at that end the one that carries it: a column before a beam that passes, that before a splice, that before a corner, and
// that before the end of a beam that bends into another section: a stair's stringer rests on the beam across, not on the one beyond.
std::optional<Support_s> SupportOf(int id, const PartAxes_s& own, const Vector_c& end, const Vector_c& outward);

// Of two beams that end at one corner the deeper one carries the other, unless only one of them was drawn up to the side of the other,
// which is high enough for its plate. Of equal ones the edge ends between those that cross it.
bool CarriesAtCorner(int main, const PartAxes_s& carrier, int other, const PartAxes_s& own, const Vector_c& place);

bool RestsOn(const PartAxes_s& own, int id, int other, const Vector_c& near);  // with the end that is nearer

// The beams on which this one lies between its ends, the columns along which it runs, and where it crosses them.
std::vector<std::pair<int, Vector_c>> CrossedUnder(int id, const PartAxes_s& own, bool isHeldAtEnds);

// An angle, flat, rod or round tube that leans against what holds it, at both ends: other bracing crosses it, but doesn't lie on it.
bool BracesAtBothEnds(int part);

}  // namespace model::objects
