#pragma once

// How steel members lie, and where they end.

#include <cmath>
#include <optional>
#include <vector>

#include "corpa/objects/place.h"
#include "geometry/plain.h"

namespace model::objects {

constexpr double EndGap = 100;  // a part's end may stay this far from the other part

// False: it is a plate, or of a connection: an upright end plate is no column, and carries nobody else.
bool IsBar(int part, PartAxes_s&);
bool IsBarAt(int part, const Vector_c& place, PartAxes_s&);
bool IsBarEnding(int part, bool atEnd, PartAxes_s&);                 // as it is there: a bent one lies there as its first or its last leg
bool IsBarEndingNear(int part, const Vector_c& place, PartAxes_s&);  // with the end that is nearer to that place

// While it lives, loose plates across the ends of these parts are no bars, either: a connection is to take them for its own.
class PlatesAtEnds_c {
public:
    explicit PlatesAtEnds_c(const Ids_t& parts);
    ~PlatesAtEnds_c();
    PlatesAtEnds_c(const PlatesAtEnds_c&) = delete;
    PlatesAtEnds_c& operator=(const PlatesAtEnds_c&) = delete;
};

// A curved beam, or one with corners, is at each place like a straight one that lies along it there, and is as long.
class Bar_c {
public:
    explicit Bar_c(int part);
    explicit operator bool() const { return isOne; }
    const PartAxes_s& Chord() const { return axes; }
    std::vector<Vector_c> Line() const { return line.empty() ? std::vector{axes.frame.start, axes.frame.end} : line; }
    geometry::Extrema_c Box() const;  // of its axis
    PartAxes_s At(const Vector_c& place) const;

private:
    PartAxes_s axes;
    std::vector<Vector_c> line;  // of a bent one, through the middle of its section
    bool isOne;
};

int TypeOfProfile(int part);
bool IsTube(int part);  // where nobody gets at nuts
bool IsRod(int id);     // a round bar
bool IsColumn(const PartAxes_s&);

// A tube is the same however it was turned about its axis: the side that looks that way is its height.
void TurnTube(int part, PartAxes_s& tube, const Vector_c& way);

const Vector_c& EndNear(const PartAxes_s&, const Vector_c& place);
Vector_c DrawnEnd(int part, const PartAxes_s&, const Vector_c& place);  // the same, though it is longer now, as over a column
double Outside(const Vector_c& place, const PartAxes_s&);  // how far from the part's body, along its own axes; less than 0: it lies in that
double DistanceToBar(const Vector_c&, int part);           // the same

// Where the axis of a bar passes that of another one at such an angle or more, farther than that from its own ends.
std::optional<Vector_c> CrossingOf(const PartAxes_s& passing, const PartAxes_s& other, double fromEnds, double leastAngle = M_PI / 4);

// Where two beams end at one point, does one go on as the other? At a ridge, or where they bend a little.
bool GoesOnAs(const PartAxes_s& own, const Vector_c& outward, const PartAxes_s& other);

double HalfDepth(const PartAxes_s&, const Vector_c& way);  // of its section

// How much of a bar another one covers that stands at it, from their axes on
double HalfCovered(const PartAxes_s& bar, const PartAxes_s& by);

// Does a chord run past the end of that bar, which is welded to it with its whole section?
bool PassesEnd(const PartAxes_s& chord, const PartAxes_s& bar, const Vector_c& end);

// Of what ends at one support, at the same place: do they come from both sides of it?
bool StandOpposite(const Vector_c& at, const PartAxes_s& one, const Vector_c& end, const PartAxes_s& other, double supportSize);

}  // namespace model::objects
