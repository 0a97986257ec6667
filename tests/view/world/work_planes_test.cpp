/*
 * Runs the work plane commands as a user would, with clicks, typed positions and dialogs, and
 * compares the resulting plane, parts and work areas as text. The current coordinate system is the
 * shared state: the commands change it, typed positions are read in it, and the helpers turn it
 * into global coordinates. Later tests cover the planes of a part, views that take over a plane,
 * the fitting of work areas and the frame around a selected view.
 */
#include "view/world/work_planes.h"

#include "commands/model/model_view.h"
#include "corpa/records/types.h"
#include "dialogs/views/view_dialogs.h"
#include "fenestra/workareas.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "lineara/content.h"
#include "lineara/segments.h"
#include "view/selection/selection_table.h"
#include "view/world/view_extents.h"

namespace drive = fenestra::drive;

namespace {

std::string text(const Vector_c& p) { return tools::FormatText("%ld,%ld,%ld", std::lround(p.x), std::lround(p.y), std::lround(p.z)); }
std::string text(const geometry::Extrema_c& box) { return text(box.min) + " " + text(box.max); }

class WorkPlanes : public ModelView {
protected:
    void Type(std::initializer_list<std::string> positions) {
        for (const std::string& position : positions) {
            // The first character of the position, such as $, goes to the callback that opens the
            // key-in dialog; the whole text is then typed into it.
            system.Run("acmdKeyInCB", position.substr(0, 1));
            EXPECT_TRUE(drive::Type("KeyIn", "LocationTF", position));
            system.Press("KeyIn", "keyin_ok");
        }
    }
    void Act(const char* action, std::string_view clicks, std::initializer_list<std::string> typed = {}) {
        ASSERT_TRUE(drive::RunAction(action)) << action;
        Pick(clicks);
        Type(typed);
        // Ends the command, which might otherwise go on asking for points.
        das_sendmessage("INTERRUPT");
    }
    void ChangeInDialog(const char* floor, const char* coordinate) {
        ASSERT_TRUE(drive::RunAction("WorkPlane") && drive::Choose(diaWorkFloorDialog, "wf1_floor", floor) &&
                    drive::Type(diaWorkFloorDialog, "wf1_coordinate", coordinate));
        system.Press(diaWorkFloorDialog, "wf1_change");
    }

    // Directions are ten long so that rounding keeps one decimal: a slope of 0.8 and 0.6 reads as
    // 8 and 6.
    static std::string Plane() {  // origin, and the axes ten long
        return text(geometry::ToGlobal({})) + " x " + text(geometry::DirectionToGlobal({10, 0, 0})) + " y " +
               text(geometry::DirectionToGlobal({0, 10, 0}));
    }
    static std::string Parts() {  // where they begin; global
        // Part coordinates are given in the current system, so a global one is set until this
        // returns.
        const geometry::SystemScope global{geoTransformation_t()};
        std::string starts;
        for (const int part : all(DB_PART)) starts += (starts.empty() ? "" : " ") + text(library().GetAxisPoints(part)[0]);
        return starts;
    }
    static std::string WorkArea(int view) {
        geometry::Extrema_c box;
        applGetViewCamera(view, box.min, box.max);
        return text(box);
    }
};

}  // namespace

TEST_F(WorkPlanes, PartsAreTypedInThePlaneAndKeepTheirPlace) {
    // The second point gives the x axis and the third the side of y: x runs along global y, and y
    // along negative global x.
    Act("WorkPlaneByThreePoints", "6000,6000 6000,12000 0,6000");
    const std::string plane = "6000,6000,0 x 0,10,0 y -10,0,0";
    EXPECT_EQ(Plane(), plane);
    // Typed with $, the position counts in the plane: 1000 along x and 500 along y from (6000,
    // 6000) is (5500, 7000).
    Act("CreateColumn", "", {"$1000,500"});
    Act("CreateColumn", "12000,0");
    EXPECT_EQ(Parts(), "5500,7000,0 12000,0,0") << "a click means the same place in every plane";

    // Undo takes back the second column but leaves the plane as it is.
    ASSERT_TRUE(drive::RunAction("Undo") && system.SaveModel());
    EXPECT_EQ(Plane(), plane);
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(Parts(), "5500,7000,0");
    // The plane isn't kept with the model; opening it starts from the global one.
    EXPECT_EQ(Plane(), "0,0,0 x 10,0,0 y 0,10,0");
}

TEST_F(WorkPlanes, EachCommandStartsFromThePlaneBefore) {
    ChangeInDialog("2", "500");
    EXPECT_EQ(Plane(), "500,0,0 x 0,-10,0 y 0,0,10");
    // In the plane before, x is -y, y is z, and the normal is -x. So (100, 200, 300) is 500 - 300,
    // -100 and 200 globally. The new plane takes the global directions again.
    Act("WorkPlaneByOnePoint", "", {"$100,200,300"});
    EXPECT_EQ(Plane(), "200,-100,200 x 10,0,0 y 0,10,0");
    // Both points count in the plane just set. The direction (0, 4000, 3000) has length 5000,
    // which gives the x axis 0.8 and 0.6.
    Act("WorkPlaneByTwoPoints", "", {"$0,0,0", "$0,4000,3000"});
    const std::string roof = "200,-100,200 x 0,8,6 y -10,0,0";
    EXPECT_EQ(Plane(), roof);
    Act("WorkPlaneByThreePoints", "0,0 6000,0 12000,0");
    EXPECT_EQ(Plane(), roof) << "points on a line make no plane";
    Act("WorkPlaneToView", "3000,3000");
    EXPECT_EQ(Plane(), "0,0,0 x 10,0,0 y 0,10,0");
    ChangeInDialog("0", "0");
}

TEST_F(WorkPlanes, LieOnThePlanesOfAPart) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0");
    Vector_c axis[3];
    // Read before the plane is changed, because the origins expected below are counted from this
    // axis in the global system.
    ASSERT_TRUE(library().GetCoordinateSystem(all(DB_PART).at(0), axis));
    ChangeInDialog("0", "50");
    // On each side x and y are turned so that the normal points out of the part. For back and
    // bottom, x therefore runs backwards and the origin is at the far end, 6000.
    const struct {
        const char* name;
        Vector_c fromAxis;
        const char* axes;
    } planes[] = {{"front", {0, -50, 0}, " x 10,0,0 y 0,0,10"},
                  {"top", {0, 0, 50}, " x 10,0,0 y 0,10,0"},
                  {"back", {6000, 50, 0}, " x -10,0,0 y 0,0,10"},
                  {"bottom", {6000, 0, -50}, " x -10,0,0 y 0,10,0"}};
    for (const auto& plane : planes) {
        system.Run("acmd_change_work_plane_on_part_plane", plane.name, {"obj#" + std::to_string(all(DB_PART)[0])});
        EXPECT_EQ(Plane(), text(axis[0] + plane.fromAxis) + plane.axes) << plane.name;
    }
    ChangeInDialog("0", "0");
}

TEST_F(WorkPlanes, GiveViewsTheirPlaneAndEndWithTheModel) {
    Act("WorkPlaneByTwoPoints", "6000,6000 6000,12000");
    const std::string plane = Plane();
    ASSERT_TRUE(drive::RunAction("ViewToWorkPlane"));
    // Moves the work plane away, so that the next call really has to fetch it back from view 2.
    ChangeInDialog("1", "700");
    ASSERT_TRUE(wrld_set_work_plane_to_view_plane(2));
    EXPECT_EQ(Plane(), plane);
    EXPECT_EQ(WorkArea(2), WorkArea(1));

    const std::string area = WorkArea(1);
    ASSERT_TRUE(system.SaveModel());
    system.NewModel("next");
    EXPECT_EQ(Plane(), "0,0,0 x 10,0,0 y 0,10,0");
    EXPECT_EQ(WorkArea(1), area);
    ChangeInDialog("0", "99999999999");
    // The change is refused, and the plane stays where it was.
    EXPECT_EQ(Plane(), "0,0,0 x 10,0,0 y 0,10,0") << "no view would show what lies out there";
    ChangeInDialog("0", "0");
}

TEST_F(WorkPlanes, WorkAreasArePickedAndFitted) {
    const std::string whole = WorkArea(1);
    Do("ail_create_vertex_point", "", "6000,6000");
    Act("WorkPlaneByTwoPoints", "6000,6000 12000,12000");
    // Sets how far the view reaches above and below its plane; the picked area below takes its
    // height from this, -200 to 5000.
    applSetViewRange(1, 5000, 200);
    // The plane is turned by 45 degrees here, yet the two clicks still span a box along the axes
    // of the view.
    Act("PickWorkArea", "12000,0 0,6000");
    const std::string picked = "0,0,-200 12000,6000,5000";
    EXPECT_EQ(WorkArea(1), picked);
    Act("PickWorkArea", "3000,0 3000,6000");
    EXPECT_EQ(WorkArea(1), picked) << "nothing would be seen in a line";
    ASSERT_TRUE(drive::RunAction("FitWorkAreaByParts"));
    EXPECT_EQ(WorkArea(1), picked) << "nothing is selected";

    selt_select_object(SELT_ADD, all(DB_RASTER).at(0), 0, SEL_GRID);
    geometry::Extrema_c box;
    EXPECT_TRUE(wrld_get_selection_extrema(box, 0, true) && box.max.x >= 30000) << "a grid alone counts";
    // Once something else is selected the grid no longer counts, so the area closes around the
    // point, 101 to each side of 6000.
    selt_select_object(SELT_ADD, all(DB_POINT).back(), 0, SEL_POINT);
    ASSERT_TRUE(drive::RunAction("FitWorkAreaByParts"));
    EXPECT_EQ(WorkArea(1), "5899,5899,-101 6101,6101,101");
    double shown[4] = {};
    // The original area has to follow the fit as well, or zooming back to it would show the old
    // one.
    daw_getoriginal(view.c_str(), shown);
    EXPECT_EQ(text(Vector_c{shown[1], shown[3], 0}), "5897,6109,0");
    daw_getworkareacoordinates(view.c_str(), shown);
    EXPECT_EQ(text(Vector_c{shown[1], shown[3], (shown[0] + shown[2]) / 2}), "5897,6109,6000");

    // A fit can be undone like a change to the model and gives back the picked area.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(WorkArea(1), picked);
    ASSERT_TRUE(drive::RunAction("FitWorkAreas") && system.SaveModel() && system.OpenModel());
    EXPECT_EQ(WorkArea(1), whole);
}

TEST_F(WorkPlanes, ASelectedViewHasOneFrameThatFollowsItsWindow) {
    const auto frames = [&] {  // their middles, in metres
        // Middles are strung together without a separator, so a second frame would show up as
        // extra text.
        std::string middles;
        for (const auto& group : daw_getworldpointer(daw_getworkareaworld(view.c_str()))->groups)
            for (const auto& segment : group->segments)
                if (double x0, y0, x1, y1; dxs_getsegmentclass(segment.get()) == -100) {
                    dxs_getsegmentboundingbox(segment.get(), &x0, &y0, &x1, &y1);
                    // Half of the sum is the middle, and a thousandth of that is metres, hence
                    // 0.0005. Rounding to metres hides small margins of the frame.
                    middles += text(Vector_c{x0 + x1, y0 + y1, 0} * 0.0005);
                }
        return middles;
    };
    selt_select_object(SELT_ADD, 1, 0, SEL_VIEW);
    const double area[] = {4000, 1000, 6000, 3000};
    // The window changes after the view was selected, so the frame must move with it, to the
    // middle of 4000 to 6000 and 1000 to 3000.
    daw_setworkareacoordinates(view.c_str(), area);
    EXPECT_EQ(frames(), "5,2,0");
    selt_unselect_all();
    EXPECT_EQ(frames(), "");
}
