/*
 * Opens views of parts in a fresh model and checks them by name, by plane and by extent. Parts
 * come from beam, whose result is handed on to the view functions as the part's number, and
 * openViews gathers the open model views into one text that can be searched and printed on
 * failure. The System and its new model have to come first, since the parts and views are made in
 * them.
 */
#include "dialogs/views/object_views.h"

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "geometry/vector_math.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"

namespace {

int beam(const Vector_c& a, const Vector_c& b) {
    db_part_s part;
    part.profile = "IPE300";
    part.material = "S235JR";
    return models().CreateBeam(part, a, b);
}

std::string openViews() {  // "name depth up/depth down; …"
    std::string text;
    for (const int number : applGetOpenViewIds())
        if (applView_t view; applIsModelViewIndex(number) && applGetViewRecord(view, number))
            text +=
                view.name + " " + std::to_string(std::lround(view.depth_up)) + "/" + std::to_string(std::lround(view.depth_down)) + "; ";
    return text;
}

}  // namespace

TEST(ObjectViews, ShowAPartFromItsSides) {
    System system;
    system.NewModel();
    const int girder = beam({1000, 2000, 3000}, {1000, 8000, 3000}), column = beam({0, 0, 0}, {0, 0, 4000});
    selt_select_object(SELT_ADD, girder, 0, SEL_PART);
    system.Run("acmd_create_selected_part_basic_views");
    const std::string views = openViews();
    for (const char* name : {"(Part front view)", "(Part top view)", "(Part end view)", "(Part perspective view)"})
        EXPECT_NE(views.find(name), std::string::npos) << views;
    selt_unselect_all();

    struct Case_s {
        int part, plane;
        Vector_c x, y;  // of the plane
    };
    // The girder runs along +y, so the x axis of its front plane follows it and y points up. In
    // the top plane y is the model's -x, because (0,1,0) x (-1,0,0) = (0,0,1) gives a normal that
    // points up.
    for (const Case_s& c :
         {Case_s{girder, 0, {0, 1, 0}, {0, 0, 1}}, {girder, 1, {0, 1, 0}, {-1, 0, 0}}, {girder, 2, {-1, 0, 0}, {0, 0, 1}}}) {
        Vector_c p[3];
        std::string name, set;
        diaGetAssemblyViewPlane(c.part, c.plane, p, name, set);
        // The second and third points lie one unit from the origin p[0] along the axes, so the
        // differences are the axes themselves.
        EXPECT_LT(geometry::Distance(p[1] - p[0], c.x), 1e-9) << name;
        EXPECT_LT(geometry::Distance(p[2] - p[0], c.y), 1e-9) << name;
    }
    EXPECT_EQ(diaCreateObjectBasicView(column), 1);
    EXPECT_EQ(diaCreateComponentView(column), 1) << "not a component: nothing opens";
}

TEST(ObjectViews, TheUndeformedOneByThreePointsShowsTheWholeModel) {
    System system;
    system.NewModel();
    beam({1000, 2000, 0}, {1000, 8000, 4000});
    // The points span the plane x = 0, away from the beam at x = 1000, and yet the box must reach
    // past both ends of the beam.
    ASSERT_TRUE(diaCreateUndeformedViewFromPoints({{0, 0, 0}, {0, 0, 1000}, {0, 1000, 0}}));
    Vector_c min, max;
    ASSERT_TRUE(applGetViewCamera(applGetOpenViewIds().back(), min, max));
    EXPECT_TRUE(min.x < 1000 && min.y < 2000 && min.z < 0);
    EXPECT_TRUE(max.x > 1000 && max.y > 8000 && max.z > 4000);
}
