#pragma once

// Pop marks: punched points that show where another part is to be welded. Rules say which parts get them, and where.

#include <string>
#include <vector>

#include "fabrication/nc/nc_part.h"

enum ncMarkPosition_e { NC_MARK_LEFT = 1, NC_MARK_RIGHT = 2, NC_MARK_CENTER = 3, NC_MARK_BOTH = 11, NC_MARK_MIDDLE = 13 };

struct ncPopMarkRule_t {
    std::string mainCode, mainName, secondaryCode, secondaryName;  // patterns for profile codes and profile names
    int position = NC_MARK_LEFT;
    double edgeDistance = 30;   // from the ends of the line along which the parts touch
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

int NcPopMarkPointsCallback(int part, std::vector<Vector_c>& points);  // in the current system; how many
bool NcResetPopMarkRules();  // takes them from the dialog's settings, with all else that these say about marks
