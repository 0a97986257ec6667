/*
 * Decides by the kind of object first and asks the filter last: points always pass, other planes
 * than grid planes need a flag of the view, and without a filter the remaining kinds pass.
 */
#include "view/selection/shown_objects.h"

#include "base/options/opt_options.h"
#include "corpa/records/service_records.h"
#include "corpa/records/types.h"
#include "view/selection/filters/filter_classes.h"

bool sel_view_filter_accepts(int id, int kind, int subKind, const applView_t& view, selViewFilter_c* filter) {
    constexpr int gridPlane = 3;
    constexpr unsigned showsGrids = 1u << 14, showsPlanes = 1u << 22;
    if (kind == DB_POINT) return true;
    // A raster that the filter lists by its identifier skips the view flag and is judged by
    // PassesFilter below.
    if (kind == DB_RASTER && !(filter && filter->HasObjectIdRow(id))) return view.flags_a & showsGrids;
    if (kind == DB_PLANE) return subKind == gridPlane || view.flags_a & showsPlanes;
    return !filter || filter->PassesFilter(id, optOptions_c::Get().GetBool("QZ_FILTER_UNUSED_TYPES_PASS_FILTER"));
}
