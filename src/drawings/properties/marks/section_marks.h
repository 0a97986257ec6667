#pragma once

#include "drawings/properties/attribute_records.h"
#include "plana/records/drawing.h"

// How the section marks of a drawing look
const char* gr_csym_check(const gr_csym_at_t&, bool onlyEnabled);          // the key of a message, or null
void gr_csym_modify_label(const gr_csym_at_t& edited, drLabel_s&);         // of the section's view
bool gr_csym_modify_drawing(const gr_csym_at_t& edited, drSectionSet_s&);  // the ticked values; true: something differs now
