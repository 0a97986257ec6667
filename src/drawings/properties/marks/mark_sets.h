#pragma once

// Marks: between the sets of dialogs and the settings of drawings and views, which keep them all in one form.

#include <cstdint>

#include "drawings/properties/attribute_records.h"
#include "plana/records/drawing.h"

enum class grMarkKind_e { part, neighbourPart, bolt, connection, reinforcement, surfacing };

void gr_mark_from_library(gr_mark_at_t&, const drMarkSet_s&);  // its check boxes are off
void gr_mark_to_library(const gr_mark_at_t&, drMarkSet_s&, grMarkKind_e);
void gr_placing_from_library(gr_txpl_at_t&, const drPlacing_s&);
void gr_placing_to_library(const gr_txpl_at_t&, drPlacing_s&);

// The values whose check box is on, where they differ.
struct grMarkChanges_s {
    bool mark = false, placing = false;
    bool leavesOtherViews = false;  // it stood in all views, and stands in one now
};
grMarkChanges_s gr_mark_modify_library(const gr_mark_at_t&, drMarkSet_s&, grMarkKind_e);
bool gr_placing_modify_library(const gr_txpl_at_t&, drPlacing_s&);

// Marks of a drawing. The changes are 64 bits: part marks 6, their placing 7, in one view 22; bolt marks 8, 9, 23; connection marks 17, 18;
// neighbour part marks 20, 21; reinforcement 31, 33; that of neighbours 34, 55; surface treatments 40, 41; protection 52.
void gr_dpm_from_flat(gr_mark_at_t&, const drDrawing_s&);
void gr_dnpm_from_flat(gr_mark_at_t&, const drDrawing_s&);
void gr_dsm_from_flat(gr_mark_at_t&, const drDrawing_s&);
void gr_djm_from_flat(gr_mark_at_t&, const drDrawing_s&);
void gr_dpro_from_flat(gr_dpro_at_t&, const drDrawing_s&);
void gr_dpro_put_flat(drDrawing_s&, const gr_dpro_at_t&);
void gr_dpm_to_flat(uint64_t& changes, drDrawing_s&, const gr_mark_at_t& edited);
void gr_dnpm_to_flat(uint64_t& changes, drDrawing_s&, const gr_mark_at_t& edited);
void gr_dsm_to_flat(uint64_t& changes, drDrawing_s&, const gr_mark_at_t& edited);
void gr_djm_to_flat(uint64_t& changes, drDrawing_s&, const gr_mark_at_t& edited);
void gr_drm_to_flat(uint64_t& changes, drDrawing_s&, const gr_mark_at_t& edited);
int gr_neighbor_rebar_mark_to_flat(uint64_t& changes, drDrawing_s&, const gr_mark_at_t& edited);  // 1 something was written
void gr_dsurfm_to_flat(uint64_t& changes, drDrawing_s&, const gr_mark_at_t& edited);
void gr_dpro_to_flat(uint64_t& changes, drDrawing_s&, const gr_dpro_at_t& edited);
