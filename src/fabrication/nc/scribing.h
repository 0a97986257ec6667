#pragma once

// Scribing: the outlines of parts that are welded on, drawn onto the part that carries them, and their marks beside them.

#include <string>
#include <vector>

#include "fabrication/nc/nc_part.h"

enum ncScribingKind_e { NC_SCRIBE_BOTH = 0, NC_SCRIBE_PUNCH = 1, NC_SCRIBE_POWDER = 2 };

struct ncScribingRule_t {
    std::string mainCode, mainName, secondaryCode, secondaryName;  // patterns for profile codes and profile names
    bool onSecondary = false;                                      // lines on the part that is welded on, where it meets the main one
    int kind = NC_SCRIBE_PUNCH;
    bool hasStamp = false;  // with the mark of the other part
    bool atSite = false;    // also for parts that are welded on at the site
};
// A line for each rule: "I * B * 0 1 0 0", with the kind as second number
std::string NcScribingRuleText(const ncScribingRule_t&);
std::vector<ncScribingRule_t> NcParseScribingRules(const std::string& lines);
void NcSetScribingRules(const std::string& lines);

std::string NcScribingBlocks(const ncPart_t&, double stampHeight = 20);  // "KO", "PU" and "SI"

int NcScribingLinesCallback(int part, std::vector<Vector_c>& points);  // of all lines; else as NcPopMarkPointsCallback
void NcResetScribingSettings();                                        // takes the rules from the settings again
