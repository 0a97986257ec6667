#pragma once

// How a change of a grid has found the lines and the parts, and how it has left them.

#include <array>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "geometry/plain.h"

namespace movedgrid {

constexpr double Least = 0.1;  // by which a part is longer or elsewhere

struct Member_s {
    std::string name;
    std::vector<Vector_c> corners;  // of a bar its ends
    std::string profile;            // walls have their height in it
    bool isBent = false;            // a bar, along all of its corners

    double LongerThan(const Member_s& before) const;
    double TallerThan(const Member_s& before) const;  // of a wall
    // Have notches or teeth along its edges another size?
    bool IsDistorted(const Member_s& before) const;
    double MoreThan(const Member_s& before) const;  // the first, or else the second
};
using Members_t = std::map<int, Member_s>;
Members_t MembersNow();  // without what connections make

struct Line_s {
    int grid = 0;
    bool isMagnetic = false;
    Vector_c across;
    double at = 0;
};
using Lines_t = std::map<int, Line_s>;

Lines_t LinesNow();

struct Moved_s {
    double from, to;
    double Way() const { return to - from; }
};

struct Bays_s {  // in one direction of a grid
    int grid = 0;
    Vector_c across;
    std::vector<Moved_s> lines;                // in their order
    std::set<std::array<long, 4>> spans = {};  // which posts, diagonals and beams may divide evenly: the ends before and now

    void AddSpan(const Moved_s& a, const Moved_s& b);
    bool AreStoreys() const { return std::abs(across.z) > 0.5; }
    bool HaveMoved() const;
    const Moved_s* EndOfBay(double at) const;  // the line before it begins that bay. Null: it stands beside them all
    bool IsFar(double low, double high) const;
    // Are they no longer as far apart, nor share out what their bay has got wider?
    bool HaveParted(const Moved_s& a, const Moved_s& b) const;
    bool Keep(double low, double high, double way) const;  // its distance from the nearest line, or its share
    // Does it belong to a line of its bay that stays, though that may not be the nearest, as a step in the middle of its stair does?
    bool HoldAside(double low, double high) const;

    static constexpr double Hanging = 600;  // what hangs below a floor goes with that
    static constexpr double OnLevel = 150;  // and what lies on it, with a screed
};

std::vector<Bays_s> BaysBetween(const Lines_t& before, const Lines_t& now);

}  // namespace movedgrid
