/*
 * Runs the commands for construction points, measures and construction lines, and compares what
 * they leave behind. In the table tests the cases share one model, so TakePoints reads the new
 * points as text and deletes them before the next case. Measures are read from the status line
 * while their command still runs. The lines are read back from the database after each press in
 * their dialog, since the dialog's fields alone would not show what was stored.
 */
#include <string>

#include "commands/model/model_view.h"
#include "dialogs/views/construction_dialogs.h"
#include "fenestra/frames.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

// Construction points: where they come out, with the values that the user gives for them.

namespace drive = fenestra::drive;

namespace {

class Points : public ModelView {
protected:
    // The text follows the order in which the ids come, so the expected texts depend on it.
    // Heights are left out, and no points give an empty text.
    static std::string TakePoints() {  // "0,0 100,0", and removes them
        std::string text;
        for (const int id : all(DB_POINT)) {
            const Vector_c p = read<db_point_s>(id).p;
            text += tools::FormatText(text.empty() ? "%g,%g" : " %g,%g", std::round(p.x), std::round(p.y));
        }
        library().DeleteObjects(all(DB_POINT));
        library().CommitChanges();
        return text;
    }
};

}  // namespace

TEST_F(Points, FromPicks) {
    struct Case {
        const char *command, *steps, *made;
    };
    for (const auto& [command, steps, made] : {
             // The projection drops 30,70 square onto the line, at 30,0. Parallel lines make no
             // point, nor does a line that lies within the plane. The circle has its centre at 0,0
             // and a radius of 100, so a line along x cuts it at -100 and 100. Seen from 200,0 it
             // is touched where the cosine is 100 / 200, at 60 degrees: 50,87 or 50,-87. The last
             // pick, 50,50, chooses the upper one.
             Case{"ail_create_vertex_point", "10,20 30,40", "10,20 30,40"},
             Case{"ail_create_projection_point", "0,0 100,0 30,70 60,-5", "30,0 60,0"},  // the line stays for further points
             Case{"ail_create_line_line_intersection_point", "0,0 100,0 50,-10 50,10 70,-10 70,10", "50,0 70,0"},
             Case{"ail_create_line_line_intersection_point", "0,0 100,0 0,10 100,10", ""},
             Case{"ail_create_circle_line_intersection_points", "0,0 100,0 -200,0 200,0", "-100,0 100,0"},
             Case{"ail_create_tangent_point", "0,0 100,0 200,0 50,50", "50,87"},
             Case{"ail_create_plane_line_intersection_point", "0,0 100,0 100,100 20,20 40,40", ""},
         }) {
        Do(command, "", steps);
        EXPECT_EQ(TakePoints(), made) << command << ": " << steps;
    }
}

TEST_F(Points, FromTypedDistances) {
    struct Case {
        const char *action, *dialog, *field, *text, *steps, *made;
    };
    for (const auto& [action, dialog, field, text, steps, made] : {
             // Distances add up from the end of the line: 1000 + 100, + 100, + 50. A huge distance
             // makes no point. Three points on a line cut it into four parts of 250. Angles add up
             // as well: 90 and then 180 degrees from the picked start at 1000,0.
             Case{"PointsAlongExtension", "dia_point_dist", "dia_pi_distances", "100 100 50", "0,0 1000,0", "1100,0 1200,0 1250,0"},
             Case{"PointsAlongExtension", "dia_point_dist", "dia_pi_distances", "99999999999", "0,0 1000,0", ""},
             Case{"PointsParallel", "dia_point_dist", "dia_pi_distances", "100", "0,0 1000,0", "0,100 1000,100"},
             Case{"PointsOnLine", "dia_point_number", "dia_pi_npoints", "3", "0,0 1000,0", "250,0 500,0 750,0"},
             Case{"PointsOnArcByCentre", "dia_point_angle", "dia_pi_angles", "90 90", "0,0 1000,0", "0,1000 -1000,0"},
         }) {
        ASSERT_TRUE(drive::RunAction(action)) << action;
        ASSERT_TRUE(drive::Type(dialog, field, text)) << drive::Dump(dialog);
        // These dialogs name their OK button after themselves. It is pressed before the picks, so
        // that the values are there when the points are made.
        system.Press(dialog, std::string(dialog) + "_ok");
        Pick(steps);
        das_sendmessage("INTERRUPT");
        EXPECT_EQ(TakePoints(), made) << action << ": " << text;
    }
}

TEST_F(Points, GridLinesMeetWhateverTheWorkPlaneIs) {
    // Relies on a new model having a grid, since the first one is taken without a check.
    const std::string grid = "obj#" + std::to_string(all(DB_RASTER)[0]);
    {
        // An upright plane through y = 1000, with its second axis along global z. The grid lines
        // must meet at the same global place as ever. The block closes the scope before the points
        // are read.
        const geometry::SystemScope front(geometry::CoordinateSystem({0, 1000, 0}, {1, 0, 0}, {0, 0, 1}));
        system.Run("acmd_create_axis_intersection_point", "", {"world#1", grid + ":2", grid + ":9"});
    }
    EXPECT_EQ(TakePoints(), "6000,10000");
}

TEST_F(Points, MeasuresAreToldInTheStatusLine) {
    struct Case {
        const char *command, *parameter, *steps, *told;
    };
    for (const auto& [command, parameter, steps, told] : {
             // A right triangle with sides 300 and 400: straight across it is 500, and along one
             // axis just that side. The angle is 90 whichever arm is picked first.
             Case{"ail_create_measure", "b", "0,0 300,400", "500"},
             Case{"ail_create_measure", "x", "0,0 300,400", "300"},
             Case{"ail_create_measure", "y", "0,0 300,400", "400"},
             Case{"ail_create_angle_measure", "", "0,0 100,0 0,100", "90"},
             Case{"ail_create_angle_measure", "", "0,0 0,100 100,0", "90"},
         }) {
        ASSERT_EQ(das_startcommand(command, parameter), 0);
        Pick(steps);
        std::string line = daf_getstatusbartext("main_frame", "status_text_1");
        // Looks for the number anywhere in the line, so the words around it may change.
        EXPECT_NE(line.find(told), line.npos) << command << ' ' << parameter << ": " << line;
        das_sendmessage("INTERRUPT");
    }
}

TEST_F(Points, ConstructionLinesGetWhatTheirDialogSays) {
    constexpr char dialog[] = "dia_construction_line";
    // Reads the record anew at each call, so the checks see what is stored now. It needs at least
    // one line in the model.
    const auto line = [] { return read<db_construction_s>(all(DB_LINE).front()); };
    ASSERT_TRUE(drive::RunAction("ConstructionLine"));
    ASSERT_TRUE(diaShowConstructionDialog(dialog, dialog));
    drive::Type(dialog, "txtExtension", "500");
    drive::Choose(dialog, "optMenuColour", "albl_Green");
    system.Press(dialog, "line_apply");
    Pick("0,0 1000,0");
    das_sendmessage("INTERRUPT");
    EXPECT_EQ(line().extension, 500);
    EXPECT_EQ(line().group, 3);

    // No command runs any more, so this click on the line selects it for the dialog's buttons.
    Pick("300,0");
    drive::Type(dialog, "txtExtension", "200");
    drive::Choose(dialog, "optMenuColour", "albl_Red");
    // Red is chosen but its box is not ticked, so only the extension may change.
    drive::SetCheck(dialog, "EnableColor", false);
    system.Press(dialog, "line_modify");
    EXPECT_EQ(line().extension, 200);
    EXPECT_EQ(line().group, 3) << "its colour was not to change";
    drive::RunAction("Undo");
    EXPECT_EQ(line().extension, 500);
    // The field last held the typed 200, so 500.00 can only have come from the line.
    system.Press(dialog, "line_get");
    EXPECT_EQ(drive::Text(dialog, "txtExtension"), "500.00");

    db_construction_s second = line();
    ASSERT_TRUE(library().CreateConstructionLine(second));
    // The first line is locked and its copy, the last in the list, is not. With both selected,
    // only the copy may go from 500 to 300.
    library().SetAttribute(all(DB_LINE).front(), "OBJECT_LOCKED", 1);
    library().CommitChanges();
    ASSERT_TRUE(drive::RunAction("SelectAll"));
    drive::Type(dialog, "txtExtension", "300");
    system.Press(dialog, "line_modify");
    const auto other = [] { return read<db_construction_s>(all(DB_LINE).back()).extension; };
    EXPECT_EQ(std::pair(line().extension, other()), std::pair(500.0, 300.0)) << "a locked one keeps no other from changing";
    drive::RunAction("Undo");
    EXPECT_EQ(other(), 500);
    system.Press(dialog, "line_cancel");
}
