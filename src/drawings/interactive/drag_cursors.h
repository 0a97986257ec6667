#pragma once

// What shows the mouse while it drags objects of a drawing: a cross-hair, and a sign where it snaps. The rubber band from the start is that
// of all commands.

#include "lineara/kept.h"
#include "view/selection/snap_records.h"

struct dxksegment_s;

class gruiDragCursors_c {  // points lie on the sheet
public:
    explicit gruiDragCursors_c(const Vector_c& start) : point(start) {}
    ~gruiDragCursors_c() { Erase(); }
    gruiDragCursors_c(const gruiDragCursors_c&) = delete;
    gruiDragCursors_c& operator=(const gruiDragCursors_c&) = delete;

    void MoveTo(const Vector_c& to, const ToleratedPoint_t&, int /*view*/) { point = to; }
    void Draw();
    void Erase();

private:
    Vector_c point;
    lineara::Kept_c<dxksegment_s> crossHair;
};
