#pragma once

// How much a plan shows. On the sheet of a plant bolts and their holes are less than dots, and there are millions of lines in them.

#include <cstddef>
#include <set>
#include <vector>

#include "plana/records/view.h"

struct db_bolt_s;

namespace drawings {

double dotIn(const drView_s&);  // the largest bolt that is none there, in the model; 0 in views of an object
bool isLessThanDot(double diameter, const drView_s&);
bool isLessThanDot(const db_bolt_s&, double dot);       // all of the group
bool isOverview(const drView_s&);                       // so small that marks of parts would only blacken it
bool isFittingLessThanLine(const drView_s&, int part);  // there: an end plate, say, which would only thicken the end of its beam
void leaveOutSpecks(const drView_s&, std::vector<int>& objects);  // likewise: all that an overview never draws
bool isOfLargeBuilding(const drView_s&);                // its bays are narrower than a mark that tells the size of a footing
bool isCrowded(const drView_s&, size_t marks);          // so many have no room in it
unsigned solidModeIn(const drView_s&);                  // what the solids that it shows are made of

// Where a plan has no room for all marks, those of parts that are smaller than their text are left out, and in an overview all of them.
void leaveOutMarks(const drView_s&, std::set<int>& marks);  // `marks`: those that may go
void markWhatWasLeftOut(const drView_s&);                   // as far as it has room now

}  // namespace drawings
