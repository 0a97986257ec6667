/*
 * Checks how a view filter and the view's own settings together decide whether an object is seen.
 * Each case runs with an untouched view and with one whose filter is marked as modified, and both
 * must agree.
 */
#include "view/selection/shown_objects.h"

#include <gtest/gtest.h>

#include "dialogs/views/view_settings.h"
#include "support/system.h"
#include "view/selection/filters/view_filters.h"

namespace {

struct OnlySeven_c : selViewFilter_c {
    bool PassesFilter(int id, bool) override { return id == 7; }
    bool HasObjectIdRow(int id) const override { return id == 7; }
};

}  // namespace

TEST(ViewFilter, DecidesOnAllButPointsPlanesAndGridsThatItDoesNotName) {
    System system;
    OnlySeven_c filter;
    // The filter can bring back a grid that the view hides, as with raster 7, but not plane 7.
    // Point 8 and plane 8 of sub kind 3 are seen although the filter rejects their id.
    constexpr struct {
        int id, kind, subKind;
        bool isSeen;
    } cases[] = {{7, DB_PART, 0, true},    {8, DB_PART, 0, false}, {8, DB_POINT, 1, true}, {7, DB_RASTER, 0, true},
                 {8, DB_RASTER, 0, false}, {8, DB_PLANE, 3, true}, {7, DB_PLANE, 0, false}};
    applView_t fresh, modified;  // neither shows grids or planes
    modified.flags_e = diaViewFilterActive;
    for (const auto& each : cases)
        for (const applView_t& view : {fresh, modified})
            EXPECT_EQ(sel_view_filter_accepts(each.id, each.kind, each.subKind, view, &filter), each.isSeen) << &each - cases;
    EXPECT_TRUE(sel_view_filter_accepts(8, DB_PART, 0, fresh, nullptr));
}
