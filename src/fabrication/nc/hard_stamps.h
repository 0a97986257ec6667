#pragma once

// Hard stamps: what is punched into a part so that everybody knows it: marks, phase, material, texts of one's own.

#include <string>
#include <vector>

#include "fabrication/nc/nc_faces.h"
#include "fabrication/nc/nc_holes.h"
#include "fabrication/nc/nc_run_record.h"

bool NcIsStamped(int part, int hardStampMode);
// What a stamp tells that parts of the same mark need not share: phase, lot, finish, attributes. Empty: it tells none of these.
// Part 0: any part in phase 1 that has none of the others.
std::string NcStampVariant(int part, const ncStampSettings_t&);
std::string NcHardStampText(int part, const ncStampSettings_t&);  // empty when a piece of it has no value
// The block "SI", clear of holes and edges. Empty: nothing to stamp, or no room, which the log tells as a fault.
std::string NcWriteHardStamp(const ncPart_t&, const ncStampSettings_t&, const std::vector<ncHoleRecord_t>& holes);

// Pieces for stamps that others place
double NcStampTextLength(const std::string& text, double height);
bool NcStampLiesOn(const std::vector<ncOutline_t>&, const Vector_c& lowCorner, double length, double height);
std::string NcStampBlock(char face, char reference, const Vector_c& lowCorner, double height, const std::string& text);
