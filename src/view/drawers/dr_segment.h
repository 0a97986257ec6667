#pragma once

// In a 2-D view each object, and each piece of it that can be picked, has a segment of its own, found again by object and piece (0: the
// whole) in the table of the current view. At most one is open, and hidden until it is closed. Answers are 1 when done, 0 when not.

struct dxksegment_s;

int dr_create_segment(int object, int piece, int segmentClass);
int dr_extend_segment(int object, int piece, int segmentClass);  // opens it again; creates it when there is none
int dr_set_segment_pick_id(int piece);                           // of what is drawn from now on
int dr_close_segment();
int drDeleteObjectSegment(int object, int piece);

int dr_suspend_segment();  // closes the open one, if any, until it is resumed; these two nest
int dr_resume_segment();   // always 0

int dr_set_segment_area_invalidation(int on);  // on: around a deleted segment a wider area is painted again. The value before
void drInvalidateSegmentArea(dxksegment_s*);   // with a twentieth more on each side

// The layer of new segments: 5 usually, 10 for handles, 7 while picking. Higher ones lie on top.
int drGetSegmentLevel();
void drSetSegmentLevel(int level);

// The zoom, in per cent, at which new segments are shown (see dxg_setvisiblerange). (-1, -1): as the pen has it.
int drSetObjectVisibleRange(double upTo, double from);
int drGetObjectVisibleRange(double& upTo, double& from);  // 0: as the pen has it
double drGetVisibleRangeUnlimitedFirst();
double drGetVisibleRangeUnlimitedSecond();
