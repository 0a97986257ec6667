#pragma once

// How parts, surface treatments and reinforcement are drawn: between the sets of dialogs and the settings of drawings and views.
//
// from: fills a set, with its check boxes off. to, set: every value. modify: the values whose check box is on, where they differ.

#include <cstdint>

#include "drawings/properties/attribute_records.h"
#include "plana/records/drawing.h"
#include "plana/records/view.h"

class grclaView_c;

void gr_dp_from_drawing_record(gr_dp_at_t&, const drDrawing_s&);
void gr_dnp_from_drawing_record(gr_dp_at_t&, const drDrawing_s&);
void gr_dsurf_from_drawing_record(gr_vsurfacing_at_t&, const drDrawing_s&);
void gr_drebar_from_drawing_record(gr_vrebar_at_t&, const drDrawing_s&);
void gr_dnrebar_from_drawing_record(gr_vrebar_at_t&, const drDrawing_s&);
void gr_vp_from_view_record(gr_dp_at_t&, const drView_s&);
void gr_vnp_from_view_record(gr_dp_at_t&, const drView_s&);
void gr_vsurf_from_view_record(gr_vsurfacing_at_t&, const drView_s&);
void gr_vrebar_from_view_record(gr_vrebar_at_t&, const drView_s&);
void gr_vnrebar_from_view_record(gr_vrebar_at_t&, const drView_s&);

void gr_dp_to_drawing_record(drDrawing_s&, const gr_dp_at_t&);
void gr_dnp_to_drawing_record(drDrawing_s&, const gr_dp_at_t&);
void gr_dsurf_to_drawing_record(drDrawing_s&, const gr_vsurfacing_at_t&);
void gr_drebar_to_drawing_record(drDrawing_s&, const gr_vrebar_at_t&);
void gr_dnrebar_to_drawing_record(drDrawing_s&, const gr_vrebar_at_t&);

// They only set bits of the changes: 0 another representation of parts, 4 parts, 19 neighbour parts, 29 reinforcement, 32 that of
// neighbours, 39 surface treatments.
void gr_dp_modify_drawing_record(uint64_t& changes, drDrawing_s&, const gr_dp_at_t&);
void gr_dnp_modify_drawing_record(uint64_t& changes, drDrawing_s&, const gr_dp_at_t&);
void gr_dsurf_modify_drawing_record(uint64_t& changes, drDrawing_s&, const gr_vsurfacing_at_t&);
int gr_drebar_modify_drawing_record(uint64_t& changes, drDrawing_s&, const gr_vrebar_at_t&);  // 1 something was written
int gr_dnrebar_modify_drawing_record(uint64_t& changes, drDrawing_s&, const gr_vrebar_at_t&);

// Views. The caller stores the view; it is told to redraw what was modified.
void gr_vp_set_view(grclaView_c&, const gr_dp_at_t&);
void gr_vnp_set_view(grclaView_c&, const gr_dp_at_t&);
void gr_vsurf_set_view(grclaView_c&, const gr_vsurfacing_at_t&);
void gr_vrebar_set_view(grclaView_c&, const gr_vrebar_at_t&);
void gr_vnrebar_set_view(grclaView_c&, const gr_vrebar_at_t&);
void gr_vp_modify_view(grclaView_c&, const gr_dp_at_t&);
void gr_vnp_modify_view(grclaView_c&, const gr_dp_at_t&);
void gr_vsurf_modify_view(grclaView_c&, const gr_vsurfacing_at_t&);
void gr_vrebar_modify_view(grclaView_c&, const gr_vrebar_at_t&);
void gr_vnrebar_modify_view(grclaView_c&, const gr_vrebar_at_t&);
