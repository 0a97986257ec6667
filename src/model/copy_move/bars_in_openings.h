#pragma once

// An opening takes only those bars along that trim it. So the status line tells which others stand in it when it has been made, moved or
// given another shape.

#include <array>
#include <map>
#include <set>
#include <vector>

#include "corpa/objects/co_rebar.h"
#include "corpa/objects/short_bars.h"
#include "corpa/records/object.h"
#include "plana/selection.h"
#include "voluma/query_interface.h"

class cmdBarsInOpenings_c {
public:
    explicit cmdBarsInOpenings_c(const drSelection_t& moving);  // made before they move
    void Tell() const;                                          // when they have; those that stood there before are known

    static void TellNew(const Ids_t& made);  // the openings among it. Those that came with their part are known

private:
    std::map<int, std::set<int>> openings;  // with the bars that stand in them
};

// Bars follow their part, but a square stirrup doesn't get round with its column.
class cmdBarsOfParts_c {
public:
    explicit cmdBarsOfParts_c(const Ids_t& parts);           // before they get another form
    explicit cmdBarsOfParts_c(const drSelection_t& moving);  // the same for those whose ends and corners are to move
    void Tell() const;                                       // of those that now stand outside the concrete
    static bool AreOutside(int bars);                        // of all concrete

private:
    static double outsideOf(int bars);  // share of the length of the one that stands out most
    std::map<int, double> before;
};

void cmdTellShortBars(const model::objects::ShortBars_s&);
void cmdTellPartedRows();     // that lay side by side before
void cmdTellCrampedLinks();   // whose column has come to an edge of its slab
void cmdTellBaredStarters();  // which have lost the wall, or their cover in it, since the last time

// Bars of other parts, such as starters, stay when the concrete is deleted into which they reach, and those that end at an opening when
// that is deleted.
class cmdBarsInDeleted_c {
public:
    explicit cmdBarsInDeleted_c(const drSelection_t& deleted);  // before that
    void Tell() const;                                          // of those that now stand in the open, or leave a gap

private:
    std::map<int, std::vector<solids::Solid_t>> concrete, besideOpenings;  // by bars
};

// The cover that a part asks for doesn't move its bars: who asks for more is told which have less.
class cmdCoverOfParts_c {
public:
    explicit cmdCoverOfParts_c(const Ids_t& parts);  // before it is changed
    void Tell() const;

private:
    std::map<int, std::array<double, 6>> before;
};

// The same for bars that are moved or changed themselves: out of the concrete, into an opening or too near to a face. What was so before is
// known, and whoever moves them with their part changes nothing.
class cmdChangedBars_c {
public:
    explicit cmdChangedBars_c(Ids_t selected);  // before that
    explicit cmdChangedBars_c(const drSelection_t& selected);
    void Tell() const;
    void TellCopies(const Ids_t&) const;

private:
    void tellNextLayers() const;

    std::map<int, int> before;  // what was wrong with each of them
    std::map<int, std::vector<BarLine_s>> linesBefore;
    std::map<int, std::vector<double>> coversBefore;
};

bool cmdStandInOpening(int bars);                // of their part, where no other concrete fills it
bool cmdLieInOtherConcrete(int bars);            // none of them in their own part or beside it: another one was picked by mistake
void cmdTellMisplacedBars(int bars);             // either of it, or too near to a face, when they have been made
void cmdTellBarsWithoutPart(const Ids_t& made);  // copies that lie beside all concrete
void cmdTellCopiesWithoutLap(const Ids_t& originals, const Ids_t& copies);  // walls and columns on concrete whose bars end below them
void cmdTellCopiedStarters(const Ids_t& made);  // that came with a wall or column and stand out into an opening there
