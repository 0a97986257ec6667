#pragma once

// Pop marks: punched points that show where another part is to be welded. Rules say which parts get them, and where.

#include <string>
#include <vector>

#include "fabrication/nc/nc_part.h"

// Two marks on a line along the contact of both parts, or one in its middle. Left is towards the start of the part that gets them.
enum ncMarkPosition_e {
    NC_MARK_LEFT = 1,
    NC_MARK_RIGHT,
    NC_MARK_CENTER,
    NC_MARK_CROSS_LEFT,  // the line goes on to the edges of the face, so that the other part doesn't cover its marks
    NC_MARK_CROSS_RIGHT,
    NC_MARK_HOLES_LEFT,  // under the holes of the other part that are nearest to this side
    NC_MARK_HOLES_RIGHT,
    NC_MARK_SEC_LEFT,  // as the other part runs from its start to its end
    NC_MARK_SEC_RIGHT,
    NC_MARK_ANGLE,  // along the heel of an angle
    NC_MARK_BOTH,
    NC_MARK_HOLES_BOTH,
    NC_MARK_MIDDLE
};

struct ncPopMarkRule_t {
    std::string mainCode, mainName, secondaryCode, secondaryName;  // patterns for profile codes and profile names
    int position = NC_MARK_LEFT;
    double edgeDistance = 30;   // from the ends of that line
    int flange = 0;             // the marks go onto a flange: 1 top, 2 bottom, 3 both
    bool forSecondary = false;  // marks on parts that are not the main one of their assembly
};
// A line for each rule: "I * B * LEFT NONE 30 0 ALL"
std::string NcPopMarkRuleText(const ncPopMarkRule_t&);
std::vector<ncPopMarkRule_t> NcParsePopMarkRules(const std::string& lines);  // without comments, and without lines that are no rule
void NcSetPopMarkRules(const std::string& lines);

struct ncPopMark_t {
    char face = 'v', reference = 's';
    Vector_c at;  // as the part file measures it
};
std::vector<ncPopMark_t> NcPopMarks(const ncPart_t&);

// In the current system, those of studs as well; how many. Numbering asks with part 0 for a number that tells the rules, 0 while no marks
// are made.
int NcPopMarkPointsCallback(int part, std::vector<Vector_c>& points);
bool NcResetPopMarkRules();  // takes them from the dialog's settings, with all else that these say about marks
