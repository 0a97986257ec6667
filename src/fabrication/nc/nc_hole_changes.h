#pragma once

// What the settings change in a part that was read back: sides, marks, slots, holes too large to be drilled.

#include "fabrication/nc/nc_translate.h"

struct ncMarkSettings_t {     // of the pop-mark settings
    int rotate = 0;           // 1: turns the part over when its marks ask for it, and drills; 2: only drills; 0: neither
    double holeDiameter = 0;  // of marks that are drilled through
    bool deletesOverlapping = false;
    bool marksHoles = false, drawsMarks = false;
};
ncMarkSettings_t& NcMarkSettings();  // as applied

void NcApplySettings(ncPartFile_t&, const ncClassification_t&, bool mayTurnOver = true);

// Lines that only this face can carry; what goes through counts for neither.
int NcCountFaceFeatures(const ncPartFile_t&, char face, bool withMarks);
int NcCountFaceMarks(const ncPartFile_t&, char face);

// Each tells the log what it did, and answers how often.
bool NcRotateAroundXAxis(ncPartFile_t&);  // false: parts of this kind can't be turned over
int NcDrillMarksThrough(ncPartFile_t&, double diameter);
int NcDeleteOverlappingMarks(ncPartFile_t&);
int NcModifyLongHoles(ncPartFile_t&, int code);  // of ncClassification_t::slots
int NcHolesToInnerContours(ncPartFile_t&, double largestDrilled);

ncBlock_t NcSlotToInnerContour(const ncBlockLine_t&);
void NcReverseContourBlock(ncBlock_t&);
