/*
 * Checks the way between model and paper in views that are reflected or have gaps cut out of them,
 * then the way from one view to another and the search for a view at a point. Each case sets up a
 * view of its own, stores it and projects within its scope.
 */
#include <cmath>

#include "drawings_fixture.h"
#include "geometry/vector_math.h"

// Points go to the paper and come back, whatever the view does on the way.
TEST_F(Drawings, MapPointsToPaperAndBack) {
    struct Case_s {
        const char* name;
        unsigned flags;
        std::vector<drGap_s> x, y;
        Vector_c model, paper;
    };
    const Case_s cases[] = {
        {"plain", 0, {}, {}, {1000, 500, 0}, {100, 50, 0}},
        {"reflected", DR_VIEW_REFLECTED, {}, {}, {1000, 500, 0}, {-100, 50, 0}},
        {"in front of the gap", 0, {{400, 800}}, {}, {300, 0, 0}, {30, 0, 0}},
        {"behind the gap", 0, {{400, 800}}, {}, {1000, 0, 0}, {63, 0, 0}},  // 40 + 3 + 20
        {"inside the gap", 0, {{400, 800}}, {}, {600, 0, 0}, {41.5, 0, 0}},
        {"two gaps, below zero", 0, {{-900, -100}, {400, 800}}, {}, {-1000, 0, 0}, {-23, 0, 0}},  // 10 + 3 + 10
        {"gaps both ways, reflected", DR_VIEW_REFLECTED, {{400, 800}}, {{100, 400}}, {1000, 500, 0}, {-63, 23, 0}},
    };
    Draw("G   [1]", [&] {
        for (const Case_s& c : cases) {
            const int world = AddView();
            const auto view = all.GetViewObject(0, world);
            view->Fields().flags = c.flags;
            view->Fields().cuts_x = c.x;
            view->Fields().cuts_y = c.y;
            ASSERT_TRUE(view->Modify());
            // The projections name no view; they use the one that this scope sets.
            const drawings::ViewScope scope(world);
            const Vector_c paper = all.ProjectPoint(c.model), back = all.UnprojectPoint(paper), zero = all.ProjectPoint({});
            EXPECT_NEAR(geometry::Distance(paper, c.paper), 0, 1e-9) << c.name << ": " << paper.x << " " << paper.y;
            EXPECT_NEAR(geometry::Distance(back, c.model), 0, 1e-6) << c.name;
            // Gaps must not move the origin, even when they lie on both sides of it.
            EXPECT_NEAR(geometry::Length(zero), 0, 1e-9) << c.name;
        }
        // From one view into another by way of the sheet
        const int a = AddView({100, 100, 0}, 10), b = AddView({200, 150, 0}, 20);
        // 1000 / 10 + 100 = 200 and 500 / 10 + 100 = 150, which is just where b has its origin.
        Vector_c p{1000, 500, 0};
        all.ConvertPoint(a, b, p);
        EXPECT_EQ(p, (Vector_c{0, 0, 0}));
        EXPECT_EQ(all.GetViewAtPoint(250, 160), b) << "the later one lies above";
        EXPECT_EQ(all.GetViewAtPoint(5, 5), 10);
    });
}
