#pragma once

// What carries a load: bars and walls, seen from the plane in which it lies. For the sources of this folder.

#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "calvix/frame.h"
#include "corpa/records/load.h"
#include "geometry/vector_math.h"

namespace analysis::spreading {

constexpr double besideFloor = 100;  // what lies there is on it, too
constexpr int ground = -2;           // in place of a bar: a wall takes the force there

struct Hit_s {
    int bar = -1;
    double place = 0, distance = 1e300;
    bool isBeyond = false;  // the bar has left the plane of the load
    int wall = 0;           // the part that takes it into the ground
    Vector_c at = {};       // on a wall
    bool isBelow = false;   // the slab doesn't touch the bar
    bool Exists() const { return bar != -1; }
};

using Shares_t = std::vector<std::pair<Hit_s, double>>;  // who takes a force, and how much of it

// Forces of pieces, gathered in tenths of the bars that take them: their sums, and where in the tenth these act
struct Tenths_s {
    struct Sum_s {
        Vector_c force, turned;
    };
    std::map<std::pair<int, int>, Sum_s> forces;  // bar and tenth
    // half: how far along the bar the piece reaches to each side, as a share of the bar
    void Add(const Hit_s& hit, const Vector_c& force, double half = 0) {
        if (hit.bar == ground) return;
        half = std::min({half, hit.place, 1 - hit.place});
        const auto tenthOf = [](double place) { return std::clamp(static_cast<int>(place * 10), 0, 9); };
        const double from = hit.place - half, to = hit.place + half;
        const int first = tenthOf(from), last = tenthOf(to);
        for (int tenth = first; tenth <= last; ++tenth) {
            const double begin = std::max(from, tenth / 10.0), end = std::min(to, (tenth + 1) / 10.0);
            const double share = first == last ? 1 : std::max(end - begin, 0.0) / (2 * half);
            if (share < 1e-6) continue;
            Sum_s& sum = forces[{hit.bar, tenth}];
            sum.force += force * share;
            sum.turned += force * (share * ((begin + end) * 5 - tenth));
        }
    }
};

struct Line_s {  // a line load without what its ends leave free
    const db_load_s& load;
    Vector_c along, a, b;
    double Length() const { return geometry::Distance(a, b); }
    Vector_c Way() const {
        const Vector_c force = load.magnitudes[0] + load.magnitudes[1];
        return geometry::Length(force) > 0 ? geometry::Normalised(force) : Vector_c{0, 0, -1};
    }
    Vector_c ForceAt(const Vector_c& p) const {  // for each millimetre
        const double place = std::clamp(geometry::Dot(p - a, along) / Length(), 0.0, 1.0);
        return load.magnitudes[0] * (1 - place) + load.magnitudes[1] * place;
    }
};

// A wall that stands on the ground, or on such a wall: floors rest on it as on a bar.
struct Wall_s {
    int part = 0;
    double thickness = 0;
    std::vector<std::array<Vector_c, 2>> posts;  // its foot and its top, from one end to the other
    std::vector<int> columns;                    // on which it hangs, and which take its load
    double Foot() const { return posts.front()[0].z; }
    double Top() const { return posts.front()[1].z; }
};

struct Side_s {  // where a wall meets the plane of a load
    const Wall_s* wall;
    Vector_c a, b;
};

// The bars under a surface load, seen along its normal
struct Panel_s {
    Vector_c normal, primary, secondary;
    std::vector<int> bars;
    std::vector<int> near;  // those of them within the margin of the load: a bar found there at no greater distance is the nearest of all
    double margin = 0;
    double reach = 0;              // how far from its plane bars may lie
    std::set<int> leaving;         // bars that only come up to the plane, or brace it: they carry where nothing else does
    std::array<double, 2> ends{};  // of the load, along the primary direction
    std::set<int> arching;         // pieces of arches, which carry at whatever height
    std::set<int> sloping;         // so do rafters that leave its plane, and their purlins
    std::set<int> ceiling;         // below the roof on which the load lies
    std::set<int> joists;          // purlins and rails, too; known where the load doesn't say how it spans
    std::set<int> below;           // what the slab doesn't touch, though it may be meant to carry that
    std::set<int> spanned;         // and over what it goes, from one part that it touches to another
    std::vector<Side_s> sides;
    const Wall_s* standing = nullptr;  // its own weight goes into the ground with it
    struct Rows_s {                    // the bars by where they lie across a direction: who looks along it meets those of one row
        double first = 0, width = 1;
        std::vector<std::vector<int>> bars;
    };
    bool CarriesAtAnyHeight(int bar) const { return arching.contains(bar) || sloping.contains(bar); }
    mutable std::array<Rows_s, 2> rows;  // along the primary and the secondary direction; made when somebody looks
};

struct Floor_s {  // that carries a load
    db_load_s load;
    Panel_s panel;
    Vector_c corner;
};

// Whether an end of the bar is in a corner between deeper ones that lie in the same plane, at the foot of one, or meets its like on one
enum End_e { FREE, AT_FOOT, IN_CORNER, AT_TIP };

// What lies on a floor that spans both ways goes to the nearest beam around: lines of 45 degrees from its corners divide it.
constexpr int twoWays = 2;

struct Around_s {
    std::array<Hit_s, 4> hits;  // before and behind, left and right
    Vector_c way;               // to the first one
};

struct Piece_s {
    double area = 0;  // less than 0 where a polygon turns the other way
    std::array<double, 2> middle{}, size{};
};

struct Given_s {  // what a surface has brought to the bars
    Tenths_s tenths;
    std::map<int, double> onBarsBelow;  // which the slab doesn't touch: how much of it
};

using Counts_t = std::function<bool(const Vector_c&)>;  // whether a piece of the load is there

struct Grounded_s {
    Vector_c force, turned;  // each force by its place
    double size = 0;
};

std::vector<geometry::Extrema_c> boxesOfFloors(const Frame_s& frame);
bool runsAlong(const Bar_s& bar, const Vector_c& line);
bool isColumn(const Bar_s& bar);
double awayInPlan(const Vector_c& p, const Vector_c& a, const Vector_c& b);
Vector_c middleOf(const Wall_s& wall);
bool isOnGround(const Wall_s& wall, const std::vector<Vector_c>& feet);
bool liesIn(const Bar_s& bar, const Vector_c& n);
double heightOfTop(const Bar_s& bar, const Vector_c& up);
bool saysHowItSpans(const db_load_s& load, const Vector_c& normal);
bool isOnJoists(const db_load_s& load, const Vector_c& normal);
double awayFrom(const std::vector<Vector_c>& corners, const Vector_c& normal, const Vector_c& p);
bool touches(const std::vector<Vector_c>& corners, const Vector_c& a, const Vector_c& b, double reach);
Vector_c leastOf(const Vector_c& a, const Vector_c& b);
Vector_c mostOf(const Vector_c& a, const Vector_c& b);
bool isDividedAtCorners(const db_load_s& load);

}  // namespace analysis::spreading
