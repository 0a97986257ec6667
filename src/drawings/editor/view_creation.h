#pragma once

// New views and marks from picked points. Places are points of the sheet, the others lie in the view. They answer the new view or whether
// it was done, 0 when not.

#include "geometry/plain.h"

class grclaDetailMark_c;
class grclaView_c;

// The end of a cut that begins at `start`. Picks snap to what lies near, which turns a cut a little: one that is nearly square to its view
// becomes square. Along a part or a grid line that lies askew it stays.
Vector_c gr_square_cut_end(const Vector_c& start, const Vector_c& end, int view);
int gr_create_cut_view(const Vector_c& start, const Vector_c& end, const Vector_c& depth1, const Vector_c& depth2, const Vector_c& place,
                       int view);
int gr_create_curved_cut_view(const Vector_c& start, const Vector_c& middle, const Vector_c& end, const Vector_c& depth1,
                              const Vector_c& depth2, const Vector_c& place, int view);
int gr_create_view_from_view(const Vector_c& corner1, const Vector_c& corner2, const Vector_c& place, int view);
int gr_create_detail_mark(const Vector_c& centre, const Vector_c& boundary, const Vector_c& label, int view);
int gr_create_detail_mark_and_view(const Vector_c& centre, const Vector_c& boundary, const Vector_c& label, const Vector_c& place,
                                   int view);
int gr_insert_detail_mark_and_view(const Vector_c& place, grclaView_c&, grclaDetailMark_c&);  // both are made already
