#pragma once

// What a change of a grid has done to the parts, in groups that are read at a glance: "3 CANOPY: 200 lower".

#include <set>
#include <string>
#include <vector>

#include "base/messages/report_display.h"
#include "dialogs/views/moved_lines.h"

namespace movedgrid {

struct Surprises_s {
    std::set<int> behind;   // they lie on a line or level that has changed, and have stayed or gone another way
    std::set<int> along;    // they lie on none, but have gone after a neighbour, or with the nearest
    std::set<int> sharing;  // what their bay or storey has got more or less
};
Surprises_s SurprisesAmong(const Members_t& before, const Members_t& now, const std::vector<Bays_s>&);

// Of these, the ones that are equal to one that is known and have gone as far: nobody should look for a difference between them.
std::set<int> TakeAlike(std::set<int>& from, const std::set<int>& known, const Members_t& before, const Members_t& now);

enum class By_e { Name, Way, Kind };  // a way for many that do the same; a kind, where it doesn't matter how far each has gone
std::vector<qzListLine_s> GroupsOf(const std::set<int>&, const Members_t& before, const Members_t& now, By_e);  // odd ones out come first

}  // namespace movedgrid
