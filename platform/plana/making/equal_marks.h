#pragma once

// Marks that say the same become one, and so do those of equal welds: "9x P/2 PL6*300". For the library's own sources.

#include <functional>
#include <map>
#include <set>
#include <string>
#include <tuple>
#include <vector>

#include "plana/making/bar_rows.h"
#include "plana/making/making.h"
#include "plana/selection.h"

namespace drawings {

// Marks of parts only become one with those of their neighbours: nobody follows a leader line across a whole plan. In the view of an
// object a row counts as one, however long it is; in a plan a row that leaves no room for its marks, whatever the settings say. Those of
// bars perhaps only side by side or above each other.
class EqualMarks_c {
public:
    static bool AreMerged(const drMarkSet_s&, int kind);  // the settings want it
    void Add(int mark, const drMarkSet_s&);
    std::set<int> Merge() const;  // answers the marks that stand for others now; they don't look for another place
    // The same; of marks that were there already none becomes one with another. New ones take the place of `free` ones.
    std::set<int> MergeNew(const std::vector<int>& made, const std::set<int>& free) const;

private:
    struct Place_s {
        Vector_c at;
        geometry::Extrema_c box;  // of the part, in the view
    };
    struct Group_s {
        std::vector<Place_s> places;  // of a row all, else the first one
        drSelection_t marks;
    };
    using Cell_t = std::tuple<int, int, std::string, long, long>;  // view, kind, text, and which piece of the view

    void AddToCovered(const drMark_s&, const drView_s&);
    void AddToNeighbours(const drMark_s&, const drView_s&, double room = 0);  // `room`: only those that stand so close

    std::map<long, drSelection_t> lines;  // of bars
    std::map<int, BarRows_c> rows;        // of each view
    std::map<Cell_t, std::vector<size_t>> cells;
    std::vector<Group_s> groups;
};

// Draws the leader lines of a mark anew: one to each object that it stands for, but only one to a row of equal parts.
void leadToMarked(int mark);

void freeCoveredMarks(int world);       // by other texts: they go to the nearest free place
int partOfMark(int object, int world);  // the drawing's, to which a mark is tied. Holes without bolts have that of a drilled part
// Marks that stand for several go on without those that are gone.
void leaveMerged(int world, const std::function<bool(int)>& isGone);

std::vector<int> equalWelds(int weldMark);  // for which it stands besides its own
void setEqualWelds(int weldMark, const std::vector<int>&);
size_t markedJoints(int weldMark);  // that a welder has to make for it

// Welds that the settings want to mark, in groups that share a mark: equal seams at equal parts that stand near one another.
struct EqualWelds_s {
    std::vector<int> welds;
    int mark = 0;  // they join those for which this one stands already
};
std::vector<EqualWelds_s> groupWelds(const drView_s&, const std::vector<int>& welds);
// Marks go on without the welds that are gone or have become different. Answers the latter: they want marks of their own.
std::set<int> leaveEqualWelds(const drView_s&);

}  // namespace drawings
