#pragma once

// Which objects get marks, and with which words. For the sources of this folder.

#include <map>
#include <set>
#include <string>

#include "corpa/records/connectors.h"
#include "plana/records.h"

namespace drawings {

enum Role_e { MAIN, SECONDARY, MAIN_BELOW, SECONDARY_BELOW };  // the last two in sub-assemblies

// In a plan: walls and columns of the storey below stand right under those of this one, which is all that it shows there.
class WallsBelow_c {
public:
    explicit WallsBelow_c(const drView_s&);
    bool Has(int part) const;

private:
    bool HasOwnPlan(const geometry::Extrema_c& column) const;

    std::map<int, geometry::Extrema_c> walls, columns;
    double lowest = 0;  // level with a plan
};

// wanted.cpp
bool isPlan(const drView_s&);
bool isConcrete(int part);
bool isMain(const drPart_s&);
Role_e roleOf(const drPart_s&, const drView_s&);
bool isFor(const drMarkSet_s&, const drPart_s&, const drView_s&);
bool wantsMark(const drMarkSet_s&, const drPart_s&, const drView_s&);

// usual_words.cpp
drFont_s fontOf(const drMarkSet_s&);
int contentFor(const drMarkSet_s&, const drPart_s&, int kind, const drView_s&, bool ofHoles);  // text store

// known_marks.cpp
std::string knownMarks(int viewId);
std::set<int> groupedWithoutMark();  // the mark of their dimension line stands for their own

// left_out.cpp
bool isOmitted(int object, const drView_s&);
bool isAmongLeaves(int part, const drView_s&);
bool goThroughNothing(const db_bolt_s&);
bool isBestViewOfLeaf(const drView_s&, const drPart_s&);  // another one shows them side by side
bool isBestViewOfTreatment(const drView_s&, int treatment);

// hidden.cpp
bool isHiddenByOthers(const drPart_s&, const drView_s&, const WallsBelow_c&);
void unmarkHidden(const drView_s&, const WallsBelow_c&);

// small_parts.cpp
bool isSmallerThanText(int object, const drView_s&);
void leaveOut(const std::set<int>& objects, const drView_s&);                  // as if they had never been seen there
std::set<int> deleteMarks(const std::set<int>& marks);                         // answers the objects for which they stood
std::set<int> coveringOthers(const std::vector<int>& marks, const drView_s&);  // in the full plan of a large building

}  // namespace drawings
