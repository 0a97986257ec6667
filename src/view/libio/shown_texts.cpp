/*
 * Looks for a reason why the views could depend on data of the model: first in the open model
 * views, then in the applied representation. The search ends at the first reason found, so asksFor
 * may not be called for all filters.
 */
#include "view/libio/shown_texts.h"

#include <algorithm>

#include "groups/applied_representation.h"
#include "groups/representation/representation_rows.h"
#include "view/drawers/colour_by.h"
#include "view/selection/filters/view_filters.h"
#include "view/table/view_table.h"

bool io_views_tell(const std::function<bool(selViewFilter_c&)>& asksFor) {
    constexpr unsigned labels = 1;
    const auto tells = [&](int view) {
        applView_t record;
        // Ids that are no model view, or have no record, tell nothing. A view with the label bit
        // set counts without its filter being asked.
        if (view < 0 || !applIsModelViewIndex(view) || !applGetViewRecord(record, view)) return false;
        const auto filter = sel_get_view_filter(record);
        return record.flags_d & labels || (filter && asksFor(*filter));
    };
    return std::ranges::any_of(applGetOpenViewIds(), tells) || diaAppliedRepresentationHasFlaggedGroup() ||
           std::ranges::any_of(diaGetAppliedRepresentation(), [](const auto& row) { return diaIsAttributeColor(row.colour); });
}

bool io_views_tell_texts() {
    constexpr int byObject = 0, byClass = 2;
    // A colour mode other than these two answers yes before a view is looked at.
    if (const int mode = drGetColorByMode(); mode != byObject && mode != byClass) return true;
    return io_views_tell([](selViewFilter_c& filter) { return !filter.IsAlwaysTrue(); }) ||
           std::ranges::any_of(diaGetAppliedRepresentation(),
                               [](const auto& row) { return row.colour == diaColorByPhase || row.colour == diaColorByLot; });
}
