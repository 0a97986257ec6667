#pragma once

// Views that were cut out of others and the marks that lead to them: when things go or lie elsewhere. For the library's own sources.

#include <map>

#include "plana/records.h"

namespace drawings {

class Copies_c;
class DrawingDb_c;

void markShownArea(const drView_s& before, const drView_s& now);  // the user has made the view larger or smaller: its mark tells it
void showMarkedArea(const drDetailMark_s& before, const drDetailMark_s& now);  // and the other way round

// Sections that are marked in a plan or elevation go with what they show, and those whose lines ran through all of it still do. `now` is
// not stored yet.
void followSections(const drView_s& before, const drView_s& now);
void moveWithDetails(drView_s, const Vector_c& way);   // in the model
void turnInModel(int view, const geoMatrix4x3_t& by);  // with all that was cut out of it

void deleteCutView(int view);                    // with its marks
bool holdsWorkOfTheUser(const drView_s&);        // texts, symbols, dimensions by hand, and views cut out of it
void moveSection(const drView_s&, double away);  // and its line, by this along its sight; one that tells of cuts in the part stays

// A detail, and its mark, go with the ends of parts that it shows when all of them have moved one way, and grow with parts within them.
void followEnds(DrawingDb_c&);

void keepStirrupsInSight(const drView_s& section);  // they may have moved along their part
void keepBesideDoors(const drView_s& section);      // that have moved into it

// A section through a door would show its lintel alone. Beside it, it shows how high the wall is. `toward`: along the wall
double besideDoors(const drView_s&, const Vector_c& toward, double wanted);

// Sections and details of a clone show what they show in its pattern, wherever that lies now, and go where the clone has nothing of it.
// `roles`: what stands for each object of the pattern
void followTheirThings(const DrawingDb_c& pattern, const Copies_c&, const std::map<int, int>& roles, bool isSameModel);

}  // namespace drawings
