#pragma once

// Marks and lines of a part file, shown in the current view until it is drawn anew.

#include "fabrication/nc/nc_contacts.h"
#include "fabrication/nc/nc_contour.h"
#include "fabrication/nc/pop_marks.h"

void NcDrawMark(const ncPart_t&, const ncPopMark_t&);  // a pin that stands on the face
// The section of a face and the contour made of it, with the option QZ_DRAW_CNC_CUTS
void NcDrawCut(const ncPart_t&, char face, std::vector<Vector_c> section, const std::vector<ncContourPoint_t>& contour);
void NcDrawContact(const ncPart_t&, const ncContact_t&);
