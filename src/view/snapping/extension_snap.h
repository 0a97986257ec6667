#pragma once

// In 3-D views a point may lie on the prolongation of a part's line, on the perpendicular at its end, on a parallel to it through the last
// pick, or where two of these cross. An extension that was found stays in effect while the pointer follows it.

#include <functional>
#include <span>

#include "view/selection/snap_records.h"
#include "view/snapping/snap_geometry.h"

struct diaSnapSettings_t;

enum ioExtensionKind_e { IO_PROLONGED = 1, IO_PERPENDICULAR, IO_PARALLEL, IO_PROLONGED_IN_SPACE, IO_PERPENDICULAR_IN_SPACE };

struct ioExtensionLine_t {  // global
    int kind = 0;
    snapping::Line_t line, shown;
    Vector_c pair{};  // of a perpendicular: the other end of the part

    bool IsPerpendicular() const { return kind == IO_PERPENDICULAR || kind == IO_PERPENDICULAR_IN_SPACE; }
};
std::span<const ioExtensionLine_t> io_get_extension_lines();  // in effect: none, one, or two that cross
void io_reset_extension_points();                             // also forgets the line that the pointer has passed

// Changes what was found so far; points are in the current system. findNearest: the nearest point of a line under the pointer.
void io_extension_snap(const diaSnapSettings_t&, int view, const Vector_c& cursor,
                       const std::function<std::optional<ToleratedPoint_t>()>& findNearest, ToleratedPoint_t&, bool& isFound);
