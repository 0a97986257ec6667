#pragma once

// Marks and lines of a part file, shown in the current view until it is drawn anew.

#include "fabrication/nc/nc_contacts.h"
#include "fabrication/nc/pop_marks.h"

void NcDrawMark(const ncPart_t&, const ncPopMark_t&);  // a pin that stands on the face
void NcDrawContact(const ncPart_t&, const ncContact_t&);
