// What the properties of a view say is what its drawing shows: objects that pass its filters, marks, and how they look.

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <set>
#include <sstream>

#include "base/model_library.h"
#include "corpa/records/connectors.h"
#include "corpa/store/store.h"
#include "drawings/editor/drawing_session.h"
#include "drawings/selection/selection_info.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "plana/making/making.h"
#include "plana/records.h"
#include "shell/script/appl_drawing_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }
// A line that fails is reported with its text, but the test goes on, so later failures may only
// follow from the first one reported.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

// The fixture leaves a test with a new model, the drawing of the girder's assembly open and a view
// of it selected, since the dialog view_dial is applied to the selection. Tests then set fields in
// the dialog, press modify and read the result back from the drawing's records, not from the
// dialog.
class ViewProperties : public testing::Test {
protected:
    ViewProperties() {  // a girder with an end plate and a stiffener, bolted to a column
        system.NewModel();
        db_part_s part;
        part.profile = "IPE300";
        part.material = "S355JR";
        part.name = "GIRDER";
        part.place.rotation = 1;
        // The girder runs along x from 0 to 3000. Its id is kept, as the drawing to open is later
        // found through its assembly.
        girder = models().CreateBeam(part, {0, 0, 0}, {3000, 0, 0});
        part.profile = "HEA300";
        part.name = "COLUMN";
        part.place.rotation = 0;
        // An HEA300 is 290 deep, so with its axis at x = -165 the column's flange face lies at
        // -165 + 145 = -20, where the end plate begins.
        const int column = models().CreateBeam(part, {-165, 0, -1000}, {-165, 0, 1000});
        const int endPlate = Plate("PL20", {{-10, -100, -170}, {-10, 100, -170}, {-10, 100, 170}, {-10, -100, 170}});
        // The corners follow the IPE300: half of its 7.1 web is 3.55, and half its height less the
        // flange is 150 - 10.7 = 139.3, so the plate fills one side between the flanges. Its place
        // at x = 2000 matters to the test that cuts the view off at 1000.
        const int stiffener = Plate("PL10", {{2000, 3.55, -139.3}, {2000, 70, -139.3}, {2000, 70, 139.3}, {2000, 3.55, 139.3}});
        // Both plates are welded to the girder and so belong to what its drawing shows. The column
        // is bolted instead, and stays out of the view until neighbour parts are asked for.
        for (const int plate : {endPlate, stiffener}) {
            db_weld_s weld;
            weld.seams[0].type = 10;
            weld.seams[0].size = 6;
            weld.shop = weld.connectAssemblies = 1;
            EXPECT_TRUE(models().CreateWeld(weld, girder, plate));
        }
        db_bolt_s bolts;
        bolts.size = 20;
        bolts.hole = 22;
        bolts.standard = "7990";
        bolts.distX = "100";
        bolts.distY = "110";
        bolts.shape = 1;
        bolts.cutLength = 100;
        // While this scope lives, points are given in a system on the column's face, with x along
        // the global z and y along the global y. The bolt line from 0 to 100 along x therefore
        // runs from z = -50 to z = 50.
        const geometry::SystemScope face(geometry::CoordinateSystem({-20, 0, -50}, {0, 0, 1}, {0, 1, 0}));
        EXPECT_TRUE(models().CreateBolts(bolts, {endPlate, column}, {}, {100, 0, 0}));
        models().CommitChanges();
        // The order counts: the model is committed first, then numbered, then the selected
        // assemblies get their drawings, and the selection is cleared before the drawing is
        // opened.
        for (const char* line : {"action NumberModified", "action SelectAll", "action CreateAssemblyDrawings", "action UnselectAll"})
            play(line);
        EXPECT_TRUE(gr_open_drawing_by_id(plana().GetDrawingOfObject(models().GetAssemblyOf(girder))));
        SelectView();
    }
    ~ViewProperties() override { gr_close_drawing_and_editor(); }

    static int Plate(const char* profile, const std::vector<Vector_c>& corners) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.name = "PLATE";
        return models().CreatePlate(part, corners);
    }
    // Selects a view by a click, as a user would. All selection switches are turned off except the
    // one for views, so that the click cannot land on a part or a mark inside the view.
    static void SelectView() {
        play("option main_frame gr_sel_all 0");
        play("option main_frame gr_sel_drawing_view 1");
        std::istringstream lines(applGetDrawingObjects());
        std::string kind;
        // The listing is read until its first DRAWING_VIEWS line. That line gives the id, which is
        // kept in view for the other helpers, and the point to click. The kind is tested before
        // another line is read, so later views are not clicked.
        for (std::string line; kind != "DRAWING_VIEWS" && std::getline(lines, line);) {
            std::istringstream words(line);
            double x = 0, y = 0;
            if (words >> kind >> view >> x >> y && kind == "DRAWING_VIEWS") drive::Click("View_10 window_1", x, y);
        }
        play("option main_frame gr_sel_all 1");  // the switches are the process's
        // The selection must hold this view and nothing else, or the dialog would change something
        // other than what the tests read.
        ASSERT_EQ(grseSelectionInfo_c().Items(), (drSelection_t{{view, 0, GR_O_DRAWING_VIEWS}}));
    }
    // Names come sorted, with duplicates kept and a space after each, so the two plates give
    // "GIRDER PLATE PLATE " whatever order the drawing stores them in.
    static std::string Shown() {  // in the selected view
        std::multiset<std::string> names;
        for (const int id : plana().GetObjectIds(GR_O_DRAWING_PART, plana().GetWorldOfView(view))) {
            // The name is taken from the model object behind the drawing part. Where that is no
            // part record, BOLTS stands in for it, so an unexpected object would still show up in
            // the compared text.
            const auto* part = model::store::Db(model::store::DB_MODEL).Get<db_part_s>(plana().GetModelObject(id));
            names.insert(part ? part->name : "BOLTS");
        }
        std::string all;
        for (const std::string& name : names) all += name + ' ';
        return all;
    }
    // The caller gives the path below "View properties", with a slash between levels. The quotes
    // around it let names with spaces pass as one word of the script.
    static void Panel(const char* row) {
        play(std::string("tree view_dial gratCastUnitDrawingAttributesMenuTree select \"View properties/") + row + '"');
    }
    // Adds a rule to a filter table and fills in its three cells. The prefix picks the table:
    // empty for the filter of the view itself, "gr_vnpfilter_" for that of its neighbours. Rows
    // count from 1, and the row must be added before its cells can be edited.
    void Rule(const char* prefix, int row, const char* property, const char* condition, const char* value) {
        const std::string p = prefix;
        system.Press("view_dial", (p + "add_row_button").c_str());
        for (const auto& [column, text] : {std::pair{"Property", property}, {"Condition", condition}, {"Value", value}})
            EXPECT_TRUE(drive::EditCell("view_dial", (p + "RuleTable").c_str(), row, (p + column).c_str(), text)) << text;
    }

    System system;
    int girder = 0;
    // Static because SelectView and Shown are, and set anew by SelectView for each test's drawing.
    inline static int view = 0;
};

}  // namespace

// Neighbour parts and an uncut view both make the view larger, and the views must still have room
// afterwards.
TEST_F(ViewProperties, AViewThatGrowsCoversNoOther) {
    for (const auto& [panel, change] :
         {std::pair{"Objects/Neighbour part", "set view_dial vnp.np_which All"}, {"Attributes", "set view_dial gr_view_cut_on No"}}) {
        // Without room at the start the check after the change would prove nothing. In the second
        // round this also shows that Undo has put the views back.
        ASSERT_TRUE(drawings::viewsHaveRoom());
        system.Run("grDisplayAttrDialog", "view_dial");
        Panel(panel);
        play(change);
        system.Press("view_dial", "modify");
        EXPECT_TRUE(drawings::viewsHaveRoom()) << change;
        play("action Undo");
    }
}

// Goes from no neighbours to all, then narrows with the view's filter and the neighbours' filter,
// walks back by Undo, and at last brings the first filter back from a saved setting.
TEST_F(ViewProperties, ShowOnlyWhatTheyLetThrough) {
    EXPECT_EQ(Shown(), "GIRDER PLATE PLATE ");
    system.Run("grDisplayAttrDialog", "view_dial");
    Panel("Objects/Neighbour part");
    play("set view_dial vnp.np_which All");
    system.Press("view_dial", "modify");
    EXPECT_EQ(Shown(), "COLUMN GIRDER PLATE PLATE ");

    Panel("Filter");
    Rule("", 1, "Name", "Equals", "GIRDER");
    // The filter is saved under a name before it is applied. The end of this test loads it again
    // under that name.
    ASSERT_TRUE(drive::Type("view_dial", "new_gr_view_filter_get_menu", "main part"));
    system.Press("view_dial", "attrib_save");
    system.Press("view_dial", "modify");
    EXPECT_EQ(Shown(), "COLUMN GIRDER ") << "a plate that the filter leaves out is no neighbour";
    Panel("Neighbour part filter");
    Rule("gr_vnpfilter_", 1, "Name", "Does not equal", "COLUMN");
    system.Press("view_dial", "modify");
    EXPECT_EQ(Shown(), "GIRDER ");
    // Each Undo takes back one press of modify: first the neighbours' filter, then the view's
    // filter. The neighbours themselves, switched on by the first modify, stay.
    play("action Undo");
    EXPECT_EQ(Shown(), "COLUMN GIRDER ");
    play("action Undo");
    EXPECT_EQ(Shown(), "COLUMN GIRDER PLATE PLATE ");

    // Gives the start of one table from the dialog's dump. The word "table " directly before the
    // name keeps "RuleTable" from matching "gr_vnpfilter_RuleTable". If the table is not in the
    // dump, substr throws and the test fails.
    const auto rules = [](const char* table) {
        const std::string all = drive::Dump("view_dial");
        return all.substr(all.find(std::string("table ") + table)).substr(0, 300);
    };
    Panel("Filter");
    // The dialog still holds the rules typed before the two Undos; get replaces them with those of
    // the view.
    system.Press("view_dial", "get");
    EXPECT_EQ(rules("RuleTable").find("GIRDER"), std::string::npos) << "the view has no rules";
    ASSERT_TRUE(drive::Choose("view_dial", "gr_view_filter_get_menu", "main part"));
    system.Press("view_dial", "load_gr_view_filter_get_menu");
    EXPECT_NE(rules("RuleTable").find("GIRDER"), std::string::npos);
    // Loading has filled the dialog alone. The view follows when modify is pressed.
    system.Press("view_dial", "modify");
    EXPECT_EQ(Shown(), "COLUMN GIRDER ");
}

// New dimensioning rules replace the sets that the former rules made, but a set made by hand must
// survive them.
TEST_F(ViewProperties, WhatIsDimensionedByHandOutlivesOtherRules) {
    const int world = plana().GetWorldOfView(view);
    const auto sets = [world] { return plana().GetObjectIds(GR_O_DIM_SET, world); };
    // Taken before the set by hand is made, so that it lists nothing but what the rules have made.
    const std::vector<int> before = sets();
    const int byHand = plana().CreateDimension(world, {{0, 0, 0}, {1000, 0, 0}, {500, 400, 0}}, "x");
    // With an empty list the loop at the end would check nothing and pass.
    ASSERT_FALSE(before.empty());
    system.Run("grDisplayAttrDialog", "view_dial");
    Panel("Dimensioning");
    for (const char* button : {"btnAddRule", "btnAddRule", "modify"}) system.Press("view_dial", button);
    const std::vector<int> after = sets();
    EXPECT_TRUE(std::ranges::count(after, byHand));
    for (const int set : before) EXPECT_FALSE(std::ranges::count(after, set)) << "made by the rules of before";
}

TEST_F(ViewProperties, MarksSayWhatIsChosen) {
    // Joins the texts of the marks of kind 0, each closed by a bar. They are read from the drawing
    // at each call, so the same function serves before and after a change.
    const auto marks = [] {
        std::string all;
        for (const int id : plana().GetObjectIds(GR_O_MARK, plana().GetWorldOfView(view))) {
            drMark_s mark;
            EXPECT_TRUE(plana().ReadRecord(id, mark));
            if (mark.kind == 0) all += mark.shown + '|';
        }
        return all;
    };
    const std::string before = marks();
    ASSERT_NE(before, "");
    system.Run("grDisplayAttrDialog", "view_dial");
    system.Press("view_dial", "get");
    Panel("Marks/Part mark");
    // Row 4 of the list adds the material, as the S355JR expected below shows. The get before it
    // fills the dialog from the view, so that the new element joins those already there.
    ASSERT_TRUE(drive::SelectRows("view_dial", "vpm.gr_mark_elements", {4}));
    system.Press("view_dial", "vpm.gr_add_element");
    system.Press("view_dial", "modify");
    EXPECT_NE(marks().find("S355JR"), std::string::npos) << marks();
    EXPECT_NE(marks().find("IPE300"), std::string::npos) << "what they said before stays: " << marks();
    play("action Undo");
    // Undo must bring back the same text and not merely drop the material.
    EXPECT_EQ(marks(), before);

    play("set view_dial vpm.create No");
    system.Press("view_dial", "modify");
    EXPECT_EQ(marks(), "");
    play("set view_dial vpm.create Yes");
    system.Press("view_dial", "modify");
    EXPECT_NE(marks(), "");
}

TEST_F(ViewProperties, PartsLookAsTheirViewSays) {
    // Counts the parts whose own record asks for hidden lines, so the test sees that the view's
    // setting has reached its parts.
    const auto hidden = [] {
        int count = 0;
        for (const int id : plana().GetObjectIds(GR_O_DRAWING_PART, plana().GetWorldOfView(view))) {
            drPart_s part;
            EXPECT_TRUE(plana().ReadRecord(id, part));
            count += part.draw_hidden.value != 0;
        }
        return count;
    };
    // The three are the girder and its two plates.
    EXPECT_EQ(hidden(), 3);
    system.Run("grDisplayAttrDialog", "view_dial");
    Panel("Objects/Part");
    play("set view_dial vp.draw_hidden No");
    system.Press("view_dial", "modify");
    EXPECT_EQ(hidden(), 0);
}

// The dialog is opened and changed with nothing selected, and the view is selected afterwards. The
// field must then go grey without the dialog being opened again.
TEST_F(ViewProperties, FollowTheSelection) {
    play("action UnselectAll");
    system.Run("grDisplayAttrDialog", "view_dial");
    Panel("Attributes");
    play("set view_dial gr_view_unfolded Yes");
    SelectView();
    // The space after the name keeps longer field names that begin alike from matching. The text
    // is then cut at the line's end, so that a greyed neighbour does not count.
    const std::string all = drive::Dump("view_dial"), row = all.substr(all.find("gr_view_unfolded "));
    EXPECT_NE(row.substr(0, row.find('\n')).find("(greyed)"), std::string::npos) << "only views of single parts can be unfolded";
}

TEST_F(ViewProperties, KeepTheSizeAndTheLabelThatTheyGet) {
    // Fetches the view again at each call, as modify may have changed its record since.
    const auto now = [] { return plana().GetViewObject(view, 0)->GetRecord(); };
    const double whole = now().box.max.x;
    system.Run("grDisplayAttrDialog", "view_dial");
    system.Press("view_dial", "get");
    for (const char* line : {"set view_dial gr_view_size_mode \"What lies between\"", "set view_dial gr_view_x_max 1000",
                             "set view_dial optionmenu_2 \"Below the view\"", "set view_dial optionmenu Circle"})
        play(line);
    system.Press("view_dial", "modify");
    EXPECT_DOUBLE_EQ(now().box.max.x, 1000);
    // The girder and the end plate reach into the range up to x = 1000; the stiffener stands at
    // 2000.
    EXPECT_EQ(Shown(), "GIRDER PLATE ") << "the stiffener lies beyond";
    EXPECT_EQ(std::pair(now().label.value.position, now().label.value.symbol_index), std::pair(1, 145));

    play("set view_dial gr_view_cut_min_dist 300");  // so that the view is fitted to its parts again
    system.Press("view_dial", "modify");
    EXPECT_DOUBLE_EQ(now().box.max.x, 1000) << "the size that the user gave stays";
    play("set view_dial gr_view_size_mode \"What fits its parts\"");
    system.Press("view_dial", "modify");
    // The fit is calculated afresh, so it is compared with the first size within a tolerance.
    EXPECT_NEAR(now().box.max.x, whole, 0.1);
    EXPECT_EQ(Shown(), "GIRDER PLATE PLATE ");

    // The size is set by hand once more, so that loading a setting has something it could
    // overwrite. Loading and modify must leave the 1000 alone.
    for (const char* line : {"set view_dial gr_view_size_mode \"What lies between\"", "set view_dial gr_view_x_max 1000"}) play(line);
    system.Press("view_dial", "modify");
    ASSERT_TRUE(drive::Choose("view_dial", "gr_view_get_menu", "standard"));
    system.Press("view_dial", "load");
    system.Press("view_dial", "modify");
    EXPECT_DOUBLE_EQ(now().box.max.x, 1000) << "a setting brings the size of another view";
}

TEST_F(ViewProperties, TurnViewsInSpace) {
    // Edits a copy of the view's record, writes it back and updates the drawing. This is done
    // without the dialog, before the dialog is opened.
    const auto change = [](const std::function<void(drView_s&)>& how) {
        const auto view3d = plana().GetViewObject(view, 0);
        drView_s changed = view3d->GetRecord();
        how(changed);
        view3d->SetRecord(changed);
        view3d->Modify();
        plana().Update();
    };
    change([](drView_s& v) { v.view_type = GR_V_3D; });
    // The view's normal, from the cross product of its two axes. It has length 1, so the dot
    // product of two of them is the cosine of the angle between the views.
    const auto toward = [] {
        const drCoordinateSystem_s s = plana().GetViewObject(view, 0)->GetRecord().system;
        return geometry::Normalised(geometry::Cross(s.xPoint - s.origin, s.yPoint - s.origin));
    };
    const Vector_c before = toward();
    system.Run("grDisplayAttrDialog", "view_dial");
    system.Press("view_dial", "get");
    // Sets both angles, applies them and returns the cosine of the angle to the first direction.
    const auto turn = [&](const char* x, const char* y) {
        play(std::string("set view_dial txtFldRotation3dX ") + x);
        play(std::string("set view_dial txtFldRotation3dY ") + y);
        system.Press("view_dial", "modify");
        return geometry::Dot(toward(), before);
    };
    // A turn of 60 degrees gives cos 60 = 0.5. With 90 about x as well, the normal ends square to
    // the first one in whichever order the turns are made, hence 0. Turns that added up would not
    // come back to 1 at 0 and 0, so the last check is the one that tells the two ways apart.
    EXPECT_NEAR(turn("0", "60"), 0.5, 1e-6);
    EXPECT_NEAR(turn("90", "60"), 0, 1e-6);
    EXPECT_NEAR(turn("0", "0"), 1, 1e-6) << "turned from how it was made, not from how it was";
}
