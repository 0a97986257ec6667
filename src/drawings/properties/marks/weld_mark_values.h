#pragma once

// Weld marks in drawings: those that were drawn by hand tell what their dialog says, those of the model's welds what of the weld is shown.

#include "drawings/properties/attribute_records.h"
#include "plana/records/objects.h"

void gr_wld_attr_get(gr_wld_at_t&, const drWeldMark_s&);
bool gr_wld_attr_apply(drWeldMark_s&, const gr_wld_at_t&);  // these write what is ticked, and answer whether something changed
void gr_weld_mark_attr_get(grat_weld_mark_at_t&, const drWeldMark_s&);
bool gr_weld_mark_attr_apply(drWeldMark_s&, const grat_weld_mark_at_t&);
bool gr_weld_placing_apply(drWeldMark_s&, const gr_wldpl_at_t&);
