/*
 * Runs the commands of the drawing editor through their callbacks, with scripted picks and
 * dialogs, and checks the objects they leave behind. The fixture stores and opens a drawing with
 * one view, whose world number goes into each pick. Make creates an object by command and returns
 * its id, and Select sets the selection that the commands then work on. Closing the drawing is
 * left to the fixture's destructor.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "drawings/selection/selection_info.h"
#include "plana/drawings.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

class DrawingEditorCommands : public testing::Test {  // an open drawing with one view of 1000 x 500
protected:
    DrawingEditorCommands() {
        system.NewModel();
        // The view is inserted and the drawing stored while the scope and the tables are open.
        // Both are closed again, in reverse order, before the drawing is opened.
        all.BeginCreationScope();
        all.OpenTables();
        grclaView_c made;
        made.Fields().origin = {100, 100, 0};
        made.Fields().box = geometry::Extrema_c{{0, 0, -100}, {1000, 500, 100}};
        EXPECT_TRUE(made.Insert());
        const int drawing = all.StoreDrawing("G   [1]", 0, drawings::KIND_GENERAL, 0, {"Plan", "", "", ""}, 1);
        all.CloseTables();
        all.EndCreationScope();
        EXPECT_TRUE(all.OpenDrawing(drawing, 0));
        world = all.GetHighestWorld();
        view = all.GetIdentifierOfWorld(world);
    }
    ~DrawingEditorCommands() override {
        grseClearSelection();
        all.CloseDrawing("no");
    }

    // Finds the new object as the highest id of its type, so it relies on ids that grow. At least
    // one object of that type must exist by then, as the maximum of an empty range is undefined.
    int Make(int type, const char* callback, const char* parameter, const char* picks) {
        system.Run(callback, parameter, {"world#" + std::to_string(world), picks});
        return std::ranges::max(all.GetObjectIds(type));
    }
    int Line(const char* picks) { return Make(GR_O_GRAPHIC_OBJECT, "acmd_create_line", "", picks); }
    // Clears first, so the objects replace the selection instead of adding to it.
    static void Select(const Ids_t& objects) {
        grseClearSelection();
        EXPECT_TRUE(grseSelectObjects(objects));
    }

    // Declared first, so it is built before the drawings are asked for and destroyed last. The
    // fixture's destructor can still close the drawing in a running system.
    System system;
    drawings::Drawings_i& all = *drawings::Drawings_i::Get();
    int world = 0, view = 0;
};

}  // namespace

TEST_F(DrawingEditorCommands, DeleteWhatIsSelected) {
    const int first = Line("pos#0:0:0;100:0:0"), second = Line("pos#0:50:0;100:50:0");
    const int dimensions = Make(GR_O_DIM_SET, "acmd_create_dimension", "x", "poso#0:0:0;100:0:0;250:0:0;50:80:0");
    Select({first, dimensions});
    system.Run("acmd_delete_selected_dr");
    // The line that wasn't selected stays. The dimension set was selected as a whole, and its
    // single dimensions have to go with it.
    EXPECT_EQ(all.GetObjectIds(GR_O_GRAPHIC_OBJECT), Ids_t{second});
    EXPECT_EQ(all.GetObjectIds(GR_O_DIM_SET), Ids_t());
    EXPECT_EQ(all.GetObjectIds(GR_O_DIMENSION), Ids_t());
    EXPECT_TRUE(grseSelectionInfo_c().Items().empty());
}

TEST_F(DrawingEditorCommands, LeaveNothingSelectedThatIsGone) {
    const int line = Line("pos#0:0:0;100:0:0");
    Select({line, view});
    selt_select_object(SELT_ADD, line, 1, GR_O_GRAPHIC_OBJECT);  // and an end of it
    ASSERT_EQ(selt_count_selected(true), 3);
    // Deletes by id and not through the delete command, so the selection has to notice by itself.
    // All three entries must vanish, including the one for the end of the line.
    for (const int id : {line, view}) EXPECT_TRUE(all.DeleteObjectById(id));
    EXPECT_EQ(selt_count_selected(true), 0);
}

TEST_F(DrawingEditorCommands, HideItWhereTheyAreTold) {
    const int line = Line("pos#0:0:0;100:0:0");
    Select({line});
    // The rows build on each other, so their order matters. Hiding in the view and then in the
    // drawing sets both bits, and each unhide clears just its own. An unknown place such as
    // "elsewhere" changes nothing.
    for (const auto& [callback, where, hidden] : std::vector<std::tuple<const char*, const char*, uint32_t>>{
             {"acmdDrawingHideObject", "elsewhere", 0},
             {"acmdDrawingHideObject", "view", DR_HIDDEN_IN_VIEW},
             {"acmdDrawingHideObject", "drawing", DR_HIDDEN_IN_VIEW | DR_HIDDEN_IN_DRAWING},
             {"acmdDrawingUnhideObject", "view", DR_HIDDEN_IN_DRAWING},
             {"acmdDrawingUnhideObject", "drawing", 0}}) {
        system.Run(callback, where);
        EXPECT_EQ(all.GetLine(line)->Fields().hidden, hidden) << callback << ' ' << where;
    }

    Select({view});
    // The answer is prepared before the command runs, because the message appears during the call.
    system.Answer("This object can't be hidden", 1);
    system.Run("acmdDrawingHideObject", "view");
}

TEST_F(DrawingEditorCommands, CombineDimensionLines) {
    Select({Make(GR_O_DIM_SET, "acmd_create_dimension", "x", "poso#0:0:0;100:0:0;50:80:0"),
            Make(GR_O_DIM_SET, "acmd_create_dimension", "x", "poso#100:0:0;300:0:0;50:160:0")});
    system.Run("acmd_combine_dims");
    const Ids_t sets = all.GetObjectIds(GR_O_DIM_SET);
    ASSERT_EQ(sets.size(), 1u);
    // The dimension from 0 to 100 and the one from 100 to 300 end up as two members of the single
    // set that remains.
    EXPECT_EQ(all.GetMembers(sets[0]).size(), 2u);
}

TEST_F(DrawingEditorCommands, RotateViewsByTheAngleOfTheirDialog) {
    // Reads the record afresh at each call, so it gives the width as stored after the last
    // command.
    const auto width = [&] {
        drView_s record;
        EXPECT_TRUE(all.ReadRecord(view, record));
        return record.box.max.x - record.box.min.x;
    };
    grclaView_c container;
    container.Fields().view_type = GR_V_CONTAINER;
    ASSERT_TRUE(container.Insert());
    // The container was inserted last, so the highest world is now its own and no longer that of
    // the fixture's view.
    const int fixed = all.GetIdentifierOfWorld(all.GetHighestWorld());
    system.Run("acmd_display_rotate_view_dialog");
    ASSERT_TRUE(drive::Type("gr_rotate_view", "rotate_view_angle", "90"));
    Select({fixed});
    system.Press("gr_rotate_view", "rotate_view_rotate");
    EXPECT_NEAR(width(), 1000, 1e-6);
    EXPECT_NE(drive::Dump("Message dialog").find("can't be rotated"), std::string::npos);

    // A container in the selection doesn't keep the other view from turning. By 90 degrees the box
    // of 1000 x 500 becomes 500 wide.
    Select({view, fixed});
    system.Press("gr_rotate_view", "rotate_view_rotate");
    EXPECT_NEAR(width(), 500, 1e-6);
}

TEST_F(DrawingEditorCommands, AViewMovesOnlyToOneOtherDrawing) {
    Select({view});
    system.Run("acmdMoveToDrawing");
    system.Press("gr_MoveViewToDrawing", "move_view_move");
    // An empty dump means that the dialog is no longer there, although nothing was moved.
    EXPECT_EQ(drive::Dump("gr_MoveViewToDrawing"), "");
    EXPECT_EQ(all.GetWorldOfView(view), world) << "no drawing of the list is selected";
}
