#pragma once

// Where bars meet, and how. For the sources of this folder.

#include <array>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "calvix/connectivity.h"
#include "calvix/frame.h"

namespace analysis::framing {

constexpr double packing = 20;  // parts that lie no farther apart touch
constexpr double merged = 10;   // nodes of one bar that lie nearer are one, unless the model says more

struct End_s {
    int bar, end;  // 0 start, 1 end
};

struct Crossing_s {  // of bars that keep their axes
    int bar[2];
    double place[2];
    bool hinges[2];
    bool slides = false;  // along the first one
};

struct Host_s {  // a bar that an end meets between that bar's own ends
    double distance;
    int bar;
    double place;
};

struct Beside_s {  // an end of a beam on the side of a column, or of that column: it stays, whatever else ends there
    End_s end;
    Vector_c at;  // of a beam: where it passes the column's axis
};

struct Neighbours_s {  // joined only when one of them would fall
    Crossing_s crossing;
    double gap;
    bool runAlong = false;
};

struct Meetings_s {
    std::vector<std::array<std::optional<Host_s>, 2>> hosts;  // the nearest one of each end of each bar
    std::vector<Beside_s> besides;
    std::vector<End_s> laden;                     // another beam lies on them
    std::vector<std::pair<End_s, End_s>> joints;  // ends that meet each other
    std::vector<Crossing_s> crossings;
    std::vector<Neighbours_s> neighbours;
    std::set<std::pair<int, int>> met;  // of the pairs of parts that are wanted
};

using Ends_t = std::vector<std::array<int, 2>>;  // the node at each end of each bar; -1: none yet

// Parts hold each other where they touch, where something connects them, and where the end of one points at the other. What passes at
// a distance is a neighbour.
struct Contact_s {
    std::array<size_t, 2> bar;
    std::array<double, 2> place;
    double distance;  // of their axes
    Join_s join;
    bool touches = true;           // or is connected, or wanted
    std::array<bool, 2> points{};  // its end at the other one
    bool isApart = false;          // no more than a neighbour
};

struct Splice_s {  // two bars that go on as one line
    int node;
    std::array<End_s, 2> ends;
};

struct Bend_s {  // a node where a bent part runs on
    int node;
    End_s from, to;  // the ends of the run
    Vector_c own;
    double place;  // on the run, from 0 to 1
};

double reachAtEnd(const Bar_s& bar, double onBar, const Bar_s& other, double onOther);
Bar_s besideAxis(Bar_s bar);
bool isAskedFor(const Join_s& join);
bool areAskew(const Bar_s& s, const Bar_s& t);
bool lieOnEachOther(const Bar_s& s, const Bar_s& t, double onS, double onT);
bool hasSupportAt(const Bar_s& bar, int end);
bool hasSupport(const db_analysis_part_s& part);
double steepnessOf(const Bar_s& bar);
bool isUpright(const Bar_s& bar);
bool staysFor(const Bar_s& s, const Bar_s& t);
bool isHingedAtItsEnds(const db_analysis_part_s& part);

}  // namespace analysis::framing
