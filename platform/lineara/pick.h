#pragma once

// Picking: a pick fills the one list of hits, ziv_p_nextpic reads it. `types` are segment classes; count 0 means all. At most one hit for
// each segment and pick id of its primitives, the nearest. What is hidden, not detectable or outside its visible range is never hit.

struct dxkworld_s;
struct dxkwindow_s;
struct dxksegment_s;

int dxp_pick_window(dxkwindow_s*, const int* types, int count, double x, double y, double tolerance);
int ziv_p_picworld(dxkworld_s*, dxkwindow_s*, double x, double y, const int* types, int count, double tolerance);  // the window may be null
int dxp_pickarea_window(dxkwindow_s*, const int* types, int count, int crossing, double x0, double y0, double x1,
                        double y1);  // crossing 0: only what lies wholly inside

// The next hit, by layer descending, then by distance in world units; -1 at the end. Kind: the segment's class.
int ziv_p_nextpic(int* kind, int* pickId, dxksegment_s** segment, double* distance);
