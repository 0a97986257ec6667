#include "view/selection/shown_objects.h"

#include <gtest/gtest.h>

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
    constexpr struct {
        int id, kind, subKind;
        bool plain, inverted;
    } cases[] = {{7, DB_PART, 0, true, false},   {8, DB_PART, 0, false, true},    {8, DB_POINT, 1, true, true},
                 {7, DB_RASTER, 0, true, false}, {8, DB_RASTER, 0, false, false}, {8, DB_PLANE, 3, true, true},
                 {7, DB_PLANE, 0, false, false}};
    applView_t plain, inverted;  // neither shows grids or planes
    inverted.flags_e = 0x8;
    for (const auto& each : cases) {
        EXPECT_EQ(sel_view_filter_accepts(each.id, each.kind, each.subKind, plain, &filter), each.plain) << &each - cases;
        EXPECT_EQ(sel_view_filter_accepts(each.id, each.kind, each.subKind, inverted, &filter), each.inverted) << &each - cases;
    }
    EXPECT_TRUE(sel_view_filter_accepts(8, DB_PART, 0, inverted, nullptr));
}
