/*
 * Drives the property dialogs of parts, assemblies, connections, loads and other objects the way a
 * user would: select, open, type or choose, press, and then compare the store or the fields with
 * what is expected. The fixture sets up a new model with a column and a beam for every test, and
 * tests that need a connection add it with Connect. Much of it turns on one rule: Modify writes
 * what was changed in the dialog and leaves the other values of the selected objects alone, unless
 * Get was pressed or nothing was changed. Selection, open dialogs and applied values are shared by
 * the whole process, so the order of selecting, opening and pressing matters throughout.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "components/played_application.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/objects/rules.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/store/store.h"
#include "dialogs/object/dialog_classes.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/definitions.h"
#include "fenestra/commands.h"
#include "fundora/text.h"
#include "model/components/component_commands.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

// The dialogs that the shipped definitions make, for a beam, its assembly and its end plate.

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

class ShippedDialogs : public testing::Test {
protected:
    ShippedDialogs() {
        system.NewModel();
        // The beam starts on the axis of the column at a height of 3000, so the two meet there and
        // Connect can join them.
        column = Member("HEA240", {0, 0, 0}, {0, 0, 4000}, {0, 1, 0});
        beam = Member("IPE400", {0, 0, 3000}, {6000, 0, 3000}, {0, -1, 0});
    }
    // The running command is interrupted and the connections are closed in the body, while system
    // still exists; members are destroyed after it.
    ~ShippedDialogs() override {
        das_sendmessage("INTERRUPT");
        rpc_CloseAllConnections();
    }

    // The name MEMBER and the group 3 come back in the expectations of later tests, so changing
    // them here means changing those as well.
    static int Member(const char* profile, Vector_c a, Vector_c b, Vector_c side) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.name = "MEMBER";
        part.group = "3";
        part.up = side;
        const int id = models().CreateBeam(part, a, b);
        models().CommitChanges();
        return id;
    }
    // The column is the main part and whatever beam currently refers to is the secondary one. A
    // test can therefore make a second connection by assigning a new beam first.
    int Connect() {
        db_joint_c_tag joint;
        joint.joint_no = 101;
        const int id = models().InsertComponent(joint, column, {beam}, {});
        models().CommitChanges();
        return id;
    }
    // Replaces the whole selection, then lets the selection decide which dialog opens. The caller
    // has to pass the type that goes with the id, such as 5 for a connection or 97 for an
    // assembly.
    static void Open(int id, int selectionType) {
        selt_unselect_all();
        selt_select_object(SELT_ADD, id, 0, selectionType);
        EXPECT_TRUE(dia_set_dialog_from_selection(""));
    }
    // Fits dialogs whose buttons are called get_button and modify_button. Others, such as
    // part_attrib, have a button called modify and need their own calls.
    void GetAndModify(const char* dialog) {
        system.Press(dialog, "get_button");
        system.Press(dialog, "modify_button");
    }

    // Gives "name=value " for each attribute, with a blank after the last one too, which is why
    // expected texts end in a blank. Twelve significant digits are enough to show the loss of a
    // decimal that a field rounds away: 12345.678912 has eleven.
    static std::string Stored(int id) {
        std::string all;
        for (const model::AttributeRow_s& row : models().GetAttributes(id))
            if (!row.name.starts_with("__"))  // the program's own notes
                all += row.name + '=' + (row.type == 2 ? row.text : tools::FormatText("%.12g", row.number)) + ' ';
        return all;
    }
    // Describes what a connection has made, in the order of its children: the profile of a plate,
    // or the number and size of bolts, as in "PL15*180 4 M24 ". Children of other types are left
    // out.
    static std::string Made(int joint) {
        std::string text;
        for (const int id : Db().Children(joint)) {
            if (const auto* plate = Db().Get<db_part_s>(id)) text += plate->profile + ' ';
            if (const auto* bolts = Db().Get<db_bolt_s>(id))
                text += tools::FormatText("%zu M%g ", models().GetBoltPositions(id).size(), bolts->size);
        }
        return text;
    }

    System system;
    int column, beam;
};

}  // namespace

// The three values are ones that a field may not give back exactly: a number with six decimals, a
// large whole number and a text with blanks around it. Reading them into the dialog and pressing
// Modify must not write the shown form over the stored one.
TEST_F(ShippedDialogs, GetThenModifyLeavesWhatFieldsShowRounded) {
    models().SetAttribute(beam, "AD_start_shear", 12345.678912);
    models().SetAttribute(beam, "PLANNED_ERECTION", 1700000123);
    models().SetAttribute(beam, "comment", " padded ");
    models().CommitChanges();
    const std::string before = Stored(beam);
    Open(beam, 4);
    system.Press("part_attrib", "more");
    GetAndModify("beam_1");
    EXPECT_EQ(Stored(beam), before);
}

TEST_F(ShippedDialogs, GetThenModifyLeavesEachKindOfObjectAsItIs) {
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    // A minimal drawing with a single line from 0,0 to 1000,0, to serve as the reference model.
    // The answer to the file dialog is given beforehand, since the dialog comes up while the
    // script below is running.
    writeFile(system / "line.dxf", "0\nSECTION\n2\nENTITIES\n0\nLINE\n8\n0\n10\n0\n20\n0\n11\n1000\n21\n0\n0\nENDSEC\n0\nEOF\n");
    drive::AnswerFile("Import", system / "line.dxf");
    for (const char* line : {"action CreatePointLoad", "keyin 0,0,3001.25", "action CreateLineLoad", "keyin 0,0,3000", "keyin 6000,0,3000",
                             "action CreateAreaLoad", "keyin 0,0,3000", "keyin 6000,0,3000", "keyin 6000,5000,3000",
                             "action ConstructionLine", "keyin 0,0", "keyin 6000,5000", "action ConstructionCircle", "keyin 0,0",
                             "keyin 1000,0", "key 27", "action InsertReferenceModel", "keyin 10000,0", "key 27"})
        play(line);
    db_chamfer_s chamfer;
    chamfer.part = beam;
    chamfer.end = {1000, 0, 0};
    // The field shows two decimals, as the 7.00 in the next test tells, so 5.125 would change if
    // the shown text were written back.
    chamfer.x = 5.125;
    chamfer.y = 4;
    model::objects::Insert(chamfer);
    db_part_s poured;
    poured.kind = 60;
    poured.castUnitType = 1;
    poured.profile = "400*300";
    poured.material = "C25/30";
    models().CreateBeam(poured, {0, 9000, 0}, {6000, 9000, 0});
    // Comes after the cast part is created, as the table below expects exactly one pour object.
    models().UpdatePours(0);
    models().CommitChanges();

    const struct {
        int type;
        // The usual button names are defaults here, and a case names its own only where the dialog
        // differs.
        const char *dialog, *get = "get", *modify = "modify";
    } cases[] = {{DB_POINT_LOAD, "diaLoadMPointLoad"},
                 {DB_LINE_LOAD, "diaLoadMLineLoad"},
                 {DB_AREA_LOAD, "diaLoadMAreaLoad"},
                 {DB_LINE, "dia_construction_line", "line_get", "line_modify"},
                 {DB_CIRCLE, "dia_construction_circle", "circle_get", "circle_modify"},
                 {DB_CHAMFER, "chamfer"},
                 {DB_POUR_OBJECT, "pour_object_1", "get_button", "modify_button"},
                 {DB_REFERENCE_MODEL, "reference_object_dialog"},
                 {DB_VIEW, "dia_view_dialog", "v1_get", "v1_modify"}};
    for (const auto& [type, dialog, get, modify] : cases) {
        SCOPED_TRACE(dialog);
        // Views and reference models do not come from the general list of ids: the view is taken
        // by its number 1, and reference models have a query of their own.
        const Ids_t ids = type == DB_VIEW ? Ids_t{1} : type == DB_REFERENCE_MODEL ? models().GetReferenceModels() : Db().Ids(type);
        ASSERT_EQ(ids.size(), 1u);
        selt_unselect_all();
        selt_select_object(SELT_ADD, ids[0], 0, type == DB_REFERENCE_MODEL ? 88 : type);
        dia_set_dialog_from_selection("");
        // Saving after the dialog has opened and right before Get means that any unsaved change
        // found below was made by Get or Modify.
        ASSERT_TRUE(system.SaveModel());
        system.Press(dialog, get);
        system.Press(dialog, modify);
        EXPECT_FALSE(models().HasUnsavedChanges());
    }
}

// For each kind of object, one value is given to the second object alone and another to both. The
// first must survive the second, a change to both must be a single step for Undo, and a dialog
// left open must serve objects that are selected later.
TEST_F(ShippedDialogs, ObjectsThatAreSelectedTogetherKeepWhatNobodyHasChanged) {
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    for (const char* line :
         {"action ConstructionLine", "keyin 0,0", "keyin 6000,5000", "keyin 0,1000", "keyin 6000,6000", "key 27", "action CreateGrid",
          "push dia_grid_dialog grid_create", "action CreatePointLoad", "keyin 0,0,5000", "keyin 0,1000,5000", "key 27", "view3d"})
        play(line);
    // Two rounds, since each case needs at least two objects of its kind. Every cast part gets its
    // own bolts, weld, chamfer, surface and three kinds of reinforcement.
    for (const double y : {9000, 12000}) {
        db_part_s poured;
        poured.kind = 60;
        poured.castUnitType = 1;
        poured.profile = "400*300";
        poured.material = "C25/30";
        const int part = models().CreateBeam(poured, {0, y, 0}, {6000, y, 0});
        db_bolt_s bolts;
        bolts.standard = "7990";
        bolts.size = 20;
        bolts.hole = 22;
        bolts.extraLength = 500;
        EXPECT_TRUE(models().CreateBolts(bolts, {part}, {1000, y, 0}, {1100, y, 0}));
        db_weld_s weld;
        EXPECT_TRUE(models().CreateWeld(weld, part, beam));
        db_chamfer_s chamfer;
        chamfer.part = part;
        chamfer.end = {1000, 0, 0};
        chamfer.x = chamfer.y = 5;
        model::objects::Insert(chamfer);
        db_surface_s paint;
        paint.name = paint.surfacingName = "PAINT";
        paint.thickness = 1;
        EXPECT_TRUE(models().CreateSurface(paint, part, {{0, y, 0}, {900, y, 0}, {900, y + 90, 0}, {0, y + 90, 0}}));
        db_rebar_s bars;
        bars.part = part;
        bars.size = bars.crossSize = "8";
        bars.grade = "B500B";
        bars.name = "BAR";
        bars.group = 2;
        bars.polygons = {{{{30, y, 0}, {900, y, 0}, {900, y + 90, 0}}}, {{{30, y, 0}, {30, y + 90, 0}}}};
        bars.length = bars.width = 600;
        bars.spacings = bars.crossSpacings = {100};
        bars.overhangs = {50, 50, 50, 50};
        for (const int kind : {REBAR_SINGLE, REBAR_GROUP, REBAR_MESH_RECTANGLE}) {
            db_rebar_s one = bars;
            one.kind = kind;
            model::objects::Insert(one);
        }
    }
    models().UpdatePours(0);
    Connect();
    // beam is replaced between the two calls of Connect, so each connection has its own beam. From
    // here on it refers to the lower one, whose assembly is used in the last case.
    beam = Member("IPE400", {0, 0, 2000}, {6000, 0, 2000}, {0, -1, 0});
    Connect();

    // The kind matters for reinforcement alone, where three dialogs share one record type; for
    // other types it is ignored.
    const auto of = [](int type, int kind = 0) {
        Ids_t ids = Db().Ids(type);
        if (type == DB_REBAR) std::erase_if(ids, [=](int id) { return Db().Get<db_rebar_s>(id)->kind != kind; });
        return ids;
    };
    const struct {
        Ids_t objects;
        // own gets the text its in the second object only, while changed gets value in both. The
        // texts are compared with what the field shows, so they have to be written in its format:
        // 700.00, not 700.
        const char *dialog, *own, *its, *changed, *value, *modify = "modify";
    } cases[] = {{of(DB_REBAR, REBAR_SINGLE), "single_rebar", "txtFldSize", "16", "txtFldName", "LINK"},
                 {of(DB_REBAR, REBAR_GROUP), "rebar_group", "txtFldOffsetXY", "40", "txtFldRebarClass", "7"},
                 {of(DB_REBAR, REBAR_MESH_RECTANGLE), "rebar_mesh", "txtFldLength", "700.00", "txtFldName", "LINK"},
                 {of(DB_SURFACING), "surfacing_dialog", "name", "INSIDE", "value_position_depth", "4.00"},
                 {of(DB_SCREW), "screw_attrib", "sp_tolerance", "3.00", "sp_perflen", "120.00"},
                 {of(DB_WELDING), "welding_attrib", "txtFldSize", "8.00", "Text_352", "W1"},
                 {of(DB_POINT_LOAD), "diaLoadMPointLoad", "loadm_Px_input", "7.00", "loadm_Pz_input", "-3.00"},
                 {of(DB_CHAMFER), "chamfer", "x", "7.00", "chamfer_name", "EDGE"},
                 {of(DB_LINE), "dia_construction_line", "txtExtension", "70.00", "optMenuColour", "4", "line_modify"},
                 {of(DB_RASTER), "dia_grid_dialog", "dia_grid_ytext", "P Q R S", "dia_grid_xleft", "900.00", "grid_modify"},
                 {{1, 2}, "dia_view_dialog", "v1_depth_down", "70.00", "v1_depth_up", "900.00", "v1_modify"},
                 {of(DB_JOINT), "joint_101", "group_no", "5", "joint_code", "C1", "modify_button"},
                 {of(DB_POUR_OBJECT), "pour_object_1", "POUR_TYPE", "T", "POUR_NUMBER", "7", "modify_button"},
                 {{models().GetAssemblyOf(column), models().GetAssemblyOf(beam)},
                  "steelassembly_1",
                  "AssemblyName",
                  "GIRDER",
                  "comment",
                  "late",
                  "modify_button"}};
    for (const auto& [objects, dialog, own, its, changed, value, modify] : cases) {
        SCOPED_TRACE(dialog);
        ASSERT_GE(objects.size(), 2u);
        // Views are listed by their numbers 1 and 2, and an id below 10 is taken as the sign of a
        // view. Their selection type is given directly instead of being asked for by id.
        const bool areViews = objects[0] < 10;
        const auto open = [&](const Ids_t& ids) {
            selt_unselect_all();
            for (const int id : ids) selt_select_object(SELT_ADD, id, 0, areViews ? int(DB_VIEW) : sel_get_object_select_type(id));
            EXPECT_TRUE(dia_set_dialog_from_selection(""));
        };
        // Covers input fields and option menus alike: where typing fails, the text is chosen from
        // the list.
        const auto give = [&](const char* field, const char* text) {
            EXPECT_TRUE(drive::Type(dialog, field, text) || drive::Choose(dialog, field, text)) << field;
            system.Press(dialog, modify);
        };
        open({objects[1]});
        const std::string before = drive::Text(dialog, own);
        give(own, its);
        ASSERT_EQ(drive::Text(dialog, own), its);
        ASSERT_TRUE(drive::RunAction("Undo"));
        EXPECT_EQ(drive::Text(dialog, own), before) << "an open dialog shows what its object has now";
        // This is typed but not yet applied. The Redo that follows must renew the fields that show
        // the object and leave this one as it is.
        EXPECT_TRUE(drive::Type(dialog, changed, value) || drive::Choose(dialog, changed, value));
        const std::string typed = drive::Text(dialog, changed);
        ASSERT_TRUE(drive::RunAction("Redo"));
        EXPECT_EQ(drive::Text(dialog, own), its);
        EXPECT_EQ(drive::Text(dialog, changed), typed) << "what is typed there stays";
        open({objects[0], objects[1]});
        // The two objects differ in this value now, so the dialog must not show that of the second
        // as if it held for both.
        EXPECT_NE(drive::Text(dialog, own), its);
        give(changed, value);
        open({objects[1]});
        EXPECT_EQ(drive::Text(dialog, own), its);
        const std::string given = drive::Text(dialog, changed);
        ASSERT_TRUE(drive::RunAction("Undo"));
        // A single Undo must have taken the value back from both objects. If Modify made one step
        // per object, one of them would still have it.
        for (const int id : {objects[0], objects[1]}) {
            open({id});
            EXPECT_NE(drive::Text(dialog, changed), given) << "it was one step";
        }

        // Changes the selection without opening the dialog for it, so the dialog keeps showing the
        // object it was opened for while Modify goes to the newly selected one.
        const auto select = [&](int id) {  // while the dialog of objects[1] is open
            selt_unselect_all();
            selt_select_object(SELT_ADD, id, 0, areViews ? int(DB_VIEW) : sel_get_object_select_type(id));
        };
        // Takes back the value given to the second object alone. The Undo above has already
        // removed the common one, so both objects are as they were at the start.
        ASSERT_TRUE(drive::RunAction("Undo"));
        open({objects[0]});
        const std::string old = drive::Text(dialog, changed);
        open({objects[1]});
        select(objects[0]);
        // The dialog shows the second object, but the first one is selected and gets the value.
        // The field keeps it afterwards, so that more objects can be given the same.
        give(own, its);
        EXPECT_EQ(drive::Text(dialog, own), its) << "the next one may get it, too";
        select(objects[1]);
        give(changed, value);
        EXPECT_EQ(drive::Text(dialog, own), before) << "only others got that";
        EXPECT_EQ(drive::Text(dialog, changed), given);
        open({objects[1]});
        EXPECT_EQ(drive::Text(dialog, own), before);
        open({objects[0]});
        // The values have ended up crosswise. For single_rebar the first bar has size 16 and its
        // old name, while the second has its old size and the name LINK.
        EXPECT_EQ(drive::Text(dialog, own) + drive::Text(dialog, changed), its + old);
    }
}

// Three steps are made: the project is modified, a lot is inserted, the lot is renamed. The first
// Undo brings back FIRST, the next removes the lot, and the one after that reaches the project;
// both dialogs stay open and have to follow.
TEST_F(ShippedDialogs, OpenDialogsOfTheModelFollowUndo) {
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    for (const char* line : {"action ProjectProperties", "set dia_project_dialog Text_324 HALL", "push dia_project_dialog modify",
                             "action Lots", "set lot_attrib lot_number 1", "set lot_attrib lot_name FIRST", "push lot_attrib insert",
                             "set lot_attrib lot_name OTHER", "push lot_attrib modify", "action Undo"})
        play(line);
    EXPECT_EQ(drive::Text("lot_attrib", "lot_name"), "FIRST");
    EXPECT_EQ(drive::Text("dia_project_dialog", "Text_324"), "HALL");
    play("action Undo");
    play("action Undo");
    EXPECT_EQ(drive::Text("dia_project_dialog", "Text_324"), "");
    for (const char* line : {"push lot_attrib cancel", "push dia_project_dialog cancel"}) play(line);
}

// The same dialog can be opened for the selected objects or for a tool, and in the second case it
// holds the values for what is created next. Pressing Modify there must not pour all of those into
// the selection.
TEST_F(ShippedDialogs, TheDialogOfAToolGivesSelectedObjectsOnlyWhatIsChangedThere) {
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    const int post = Member("HEA240", {0, 9000, 0}, {0, 9000, 4000}, {0, 1, 0}), joint = Connect();
    db_rebar_s bars;
    bars.part = beam;
    bars.size = "8";
    bars.grade = "B500B";
    bars.name = "BAR";
    bars.kind = REBAR_SINGLE;
    bars.polygons = {{{{30, 0, 3000}, {900, 0, 3000}, {900, 90, 3000}}}};
    const int bar = model::objects::Insert(bars);
    models().CommitChanges();
    const auto select = [&](const Ids_t& ids) {
        selt_unselect_all();
        for (const int id : ids) selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    };
    const struct {
        Ids_t objects;
        const char *tool, *dialog, *own, *its, *changed, *value, *modify = "modify", *cancel = "cancel";
    } cases[] = {{{column, post}, "action ColumnProperties", "column_attrib", "name", "POST", "profile", "HEA300"},
                 {{bar}, "action SingleRebarProperties", "single_rebar", "txtFldName", "LINK", "txtFldRebarClass", "7"},
                 {{joint},
                  "toolproperties qz_joint_icon_menu1 \"Joint 101\"",
                  "joint_101",
                  "group_no",
                  "5",
                  "joint_code",
                  "C1",
                  "modify_button",
                  "CANCEL_button"}};
    for (const auto& [objects, tool, dialog, own, its, changed, value, modify, cancel] : cases) {
        SCOPED_TRACE(dialog);
        // Closes the dialog after Modify, so the next step opens it anew and does not continue
        // with the values of the last.
        const auto give = [&](const char* field, const char* text) {
            EXPECT_TRUE(drive::Type(dialog, field, text)) << field;
            system.Press(dialog, modify);
            system.Press(dialog, cancel);
        };
        select(objects);
        EXPECT_TRUE(dia_set_dialog_from_selection(""));
        give(own, its);
        play(tool);
        // The objects are still selected and have this value, but the dialog was opened through
        // the tool and must show the tool's own.
        EXPECT_NE(drive::Text(dialog, own), its);
        give(changed, value);
        // Each object is opened by itself, because a dialog for several could hide that one of
        // them lost its value.
        for (const int id : objects) {
            select({id});
            EXPECT_TRUE(dia_set_dialog_from_selection(""));
            EXPECT_EQ(drive::Text(dialog, own), its);
            EXPECT_EQ(drive::Text(dialog, changed), value);
            system.Press(dialog, cancel);
        }
    }

    // Compares name, profile and group of both columns in one text, such as "POST HEA300 8". The
    // records are fetched anew at every call.
    const auto columns = [&](const char* name, const char* profile, const char* group) {
        for (const int id : {column, post}) {
            const auto* part = Db().Get<db_part_s>(id);
            EXPECT_EQ(part->name + ' ' + part->profile + ' ' + part->group, std::string(name) + ' ' + profile + ' ' + group);
        }
    };
    select({column, post});
    // Apply settles the name NEXT for the tool and Modify then counts changes from there, so the
    // selected columns get group 8 and keep the name POST and the profile HEA300 from the loop
    // above.
    for (const char* line : {"action ColumnProperties", "set column_attrib name NEXT", "push column_attrib apply",
                             "set column_attrib part_group 8", "push column_attrib modify"})
        play(line);
    columns("POST", "HEA300", "8");  // the name was for the next one
    play("push column_attrib ok");
    play("action ColumnProperties");
    // The profile belongs to the tool and was not set in this test, so it is read from the dialog
    // before Modify hands it to the columns.
    const std::string profile = drive::Text("column_attrib", "profile");
    play("push column_attrib modify");
    columns("NEXT", profile.c_str(), "8");  // nothing was changed there: all of it is meant
}

// The dialog is opened for the column and the post is selected afterwards. Changing the group
// gives the post that alone: MEMBER HEB300 5. After Get on the column the whole dialog counts, so
// the post becomes PILLAR HEA240 3, with the group that the column has had all along.
TEST_F(ShippedDialogs, WhatIsSelectedWhileAnotherOnesDialogIsOpenGetsOnlyWhatIsChangedThen) {
    const int post = Member("HEB300", {0, 9000, 1000}, {0, 9000, 4000}, {0, 1, 0});
    const auto play = [](const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; };
    const auto look = [&] {
        const auto* part = Db().Get<db_part_s>(post);
        return part->name + ' ' + part->profile + ' ' + part->group;
    };
    const std::string first = "objects " + std::to_string(column), second = "objects " + std::to_string(post);
    for (const std::string& line : {first, std::string("action acmd_display_selected_object_dialog"),
                                    std::string("set column_attrib name PILLAR"), std::string("push column_attrib modify"), second,
                                    std::string("set column_attrib part_group 5"), std::string("push column_attrib modify")})
        play(line);
    EXPECT_EQ(look(), "MEMBER HEB300 5");
    for (const std::string& line : {first, std::string("push column_attrib get"), second, std::string("push column_attrib modify")})
        play(line);
    EXPECT_EQ(look(), "PILLAR HEA240 3") << "who presses Get means all of it";
}

// Corner 1 is raised by 30, then corners 1 and 2 are rounded together. The common change must
// reach both and must not level their heights.
TEST_F(ShippedDialogs, CornersThatAreSelectedTogetherKeepTheirHeights) {
    constexpr char dialog[] = "dia_chamfer_dialog";
    db_part_s slab;
    slab.profile = "200";
    slab.material = "C25/30";
    const int id = models().CreatePlate(slab, {{0, 6000, 0}, {2000, 6000, 0}, {2000, 9000, 0}, {0, 9000, 0}});
    models().CommitChanges();
    const auto open = [id](std::initializer_list<int> corners) {
        selt_unselect_all();
        // The third argument is the number of the corner, counted from 1, so corner 1 is
        // contour[0]. Elsewhere it is 0.
        for (const int corner : corners) selt_select_object(SELT_ADD, id, corner, SEL_PART);
        dia_set_dialog_from_selection("");
    };
    open({1});
    EXPECT_TRUE(drive::Type(dialog, "proCHAMFER_DZ1", "30"));
    system.Press(dialog, "modify");
    // The raised corner comes second on purpose of the check: if the values of the first selected
    // corner were written to both, its 30 would be lost.
    open({2, 1});
    EXPECT_TRUE(drive::Choose(dialog, "chamfer_type", "Rounding") && drive::Type(dialog, "proCHAMFER_X", "50"));
    system.Press(dialog, "modify");
    const std::vector<db_corner_s>& corners = Db().Get<db_part_s>(id)->contour;
    // 50 and 50 make 100 if both corners were rounded; the difference of 30 remains if only the
    // first one is raised.
    EXPECT_EQ(corners[0].x + corners[1].x, 100);
    EXPECT_EQ(corners[0].dz1 - corners[1].dz1, 30);
}

TEST_F(ShippedDialogs, ASavedSetOfBeamsHoldsTheirUserAttributes) {
    Open(beam, 4);
    system.Press("part_attrib", "more");
    ASSERT_TRUE(drive::Type("beam_1", "comment", "from the set"));
    // Apply, not Modify: the comment belongs to the dialog and can go into the saved set, but the
    // beam itself does not have it yet.
    system.Press("beam_1", "apply_button");
    ASSERT_TRUE(drive::Type("part_attrib", "saveas_file", "marked"));
    system.Press("part_attrib", "save_as");
    // Reads the beam again, which removes the typed comment from the dialog. When it shows up
    // after loading, it can have come from the set alone.
    system.Press("beam_1", "get_button");
    ASSERT_EQ(drive::Text("beam_1", "comment"), "");
    ASSERT_TRUE(drive::Choose("part_attrib", "get_menu", "marked"));
    system.Press("part_attrib", "load");
    EXPECT_EQ(drive::Text("beam_1", "comment"), "from the set");
    system.Press("beam_1", "modify_button");
    EXPECT_EQ(Stored(beam), "comment=from the set ");
}

TEST_F(ShippedDialogs, AnAssemblyGetsValuesOfItsOwnAlsoFromASavedSet) {
    constexpr char dialog[] = "steelassembly_1";
    const int assembly = models().GetAssemblyOf(beam), other = models().GetAssemblyOf(column);
    // Puts series, name and user attributes into one text, for example "G/40 GIRDER comment=first
    // ", so that one comparison covers the record and its attributes.
    const auto told = [](int id) {
        const db_assembly_s& record = *Db().Get<db_assembly_s>(id);
        return record.series.prefix + '/' + std::to_string(record.series.start) + ' ' + record.name + ' ' + Stored(id);
    };
    const std::string before = told(assembly);
    Open(assembly, 97);
    GetAndModify(dialog);
    EXPECT_EQ(told(assembly), before);

    for (const auto& [field, text] :
         {std::pair{"AssemblyPrefix", "G"}, {"AssemblyStartNumber", "40"}, {"AssemblyName", "GIRDER"}, {"comment", "first"}})
        EXPECT_TRUE(drive::Type(dialog, field, text)) << field;
    system.Press(dialog, "modify_button");
    EXPECT_EQ(told(assembly), "G/40 GIRDER comment=first ");
    // The beam is the part in this assembly, and the comment must be stored with the assembly and
    // not with the part.
    EXPECT_EQ(Stored(beam), "");
    ASSERT_TRUE(drive::Type(dialog, "saveas_file", "girder"));
    system.Press(dialog, "saveas");

    Open(other, 97);
    EXPECT_EQ(drive::Text(dialog, "comment"), "");
    ASSERT_TRUE(drive::Choose(dialog, "get_menu", "girder"));
    system.Press(dialog, "load");
    system.Press(dialog, "modify_button");
    EXPECT_EQ(told(other), told(assembly));
    ASSERT_TRUE(drive::RunAction("Undo"));
    // before was taken from the assembly of the beam. It serves for this one too, as both start
    // out alike. The Undo also shows that series, name and attribute were changed in one step.
    EXPECT_EQ(told(other), before);

    Open(assembly, 97);
    // The lock and three values are sent together in each round. With Yes and A the values still
    // get in; with Yes and B the assembly is already locked and stays at A; with No and C it is
    // opened first and takes the values.
    for (const auto& [lock, text, expected] : {std::tuple{"Yes", "A", "G/40 A OBJECT_LOCKED=1 USER_FIELD_1=A comment=A "},
                                               {"Yes", "B", "G/40 A OBJECT_LOCKED=1 USER_FIELD_1=A comment=A "},
                                               {"No", "C", "G/40 C OBJECT_LOCKED=0 USER_FIELD_1=C comment=C "}}) {
        ASSERT_TRUE(drive::Choose(dialog, "OBJECT_LOCKED", lock));
        for (const char* field : {"AssemblyName", "comment", "USER_FIELD_1"}) ASSERT_TRUE(drive::Type(dialog, field, text));
        system.Press(dialog, "modify_button");
        EXPECT_EQ(told(assembly), expected) << "a lock closes last and opens first";
    }
}

TEST_F(ShippedDialogs, AssembliesThatAreSelectedTogetherAreChangedTogether) {
    selt_unselect_all();
    for (const int part : {beam, column}) selt_select_object(SELT_ADD, models().GetAssemblyOf(part), 0, 97);
    // The dialog is opened by a command here, as a user would do it, so the listeners are told
    // about the selection first.
    sel_notify_listeners();
    EXPECT_TRUE(drive::RunAction("acmd_display_selected_object_dialog"));
    EXPECT_TRUE(drive::Type("steelassembly_1", "AssemblyName", "FRAME"));
    system.Press("steelassembly_1", "modify_button");
    for (const int part : {beam, column}) EXPECT_EQ(Db().Get<db_assembly_s>(models().GetAssemblyOf(part))->name, "FRAME");
}

// While the assembly has no series of its own, the prefix typed for the part becomes its prefix,
// GIRDER. After OWN is given in the dialog of the assembly, the field of the part must refuse
// input, which Type reports as false.
TEST_F(ShippedDialogs, APartNamesTheSeriesOfItsAssemblyUntilThatHasItsOwn) {
    const auto tell = [](const std::string& line) { return vgRunScriptLine(line.c_str(), nullptr); };
    for (const char* line : {"action CreateBeam", "keyin 0,5000", "keyin 6000,5000", "key 27"}) EXPECT_TRUE(tell(line)) << line;
    // Taken as the last id in the list right after the beam is created, so nothing else may create
    // a part in between.
    const int made = Db().Ids(DB_PART).back(), assembly = models().GetAssemblyOf(made);
    const auto series = [&] { return Db().Get<db_assembly_s>(assembly)->series.prefix; };
    Open(made, DB_PART);
    EXPECT_TRUE(drive::Type("part_attrib", "assembly_number_prefix", "GIRDER"));
    system.Press("part_attrib", "modify");
    EXPECT_EQ(series(), "GIRDER");

    Open(assembly, 97);
    EXPECT_TRUE(drive::Type("steelassembly_1", "AssemblyPrefix", "OWN"));
    system.Press("steelassembly_1", "modify_button");
    EXPECT_EQ(series(), "OWN");
    Open(made, DB_PART);
    EXPECT_FALSE(drive::Type("part_attrib", "assembly_number_prefix", "B")) << "it would do nothing";
}

// Get and Modify must rebuild the connection as it was. The saved set must then bring back the 15
// thick plate and the M24 bolts, and loading the defaults must lead to the first result again,
// since the connection was made with them.
TEST_F(ShippedDialogs, AnEndPlateKeepsItsValuesAndTakesThoseOfASet) {
    constexpr char dialog[] = "joint_101";
    const int joint = Connect();
    const std::string first = Made(joint);
    Open(joint, 5);
    GetAndModify(dialog);
    EXPECT_EQ(Made(joint), first);

    ASSERT_TRUE(drive::Type(dialog, "tpl1", "15"));
    ASSERT_TRUE(drive::Type(dialog, "saveas_file", "heavy"));
    EXPECT_TRUE(drive::Choose(dialog, "diameter", "24"));
    system.Press(dialog, "saveas");
    // Drops the unsaved input from the dialog, so that 15 and 24 can return only through the set
    // heavy.
    system.Press(dialog, "get_button");
    ASSERT_TRUE(drive::Choose(dialog, "get_menu", "heavy"));
    system.Press(dialog, "load");
    system.Press(dialog, "modify_button");
    EXPECT_EQ(Made(joint), "PL15*180 4 M24 ");
    ASSERT_TRUE(drive::Choose(dialog, "get_menu", "< Defaults >"));
    system.Press(dialog, "load");
    system.Press(dialog, "modify_button");
    EXPECT_EQ(Made(joint), first);
}

// The attribute BAY is first defined as text and later, in the changed file, as a whole number.
// The value 12b fits the first definition only, so what the field shows tells which of the two is
// in force.
TEST_F(ShippedDialogs, AConflictingDefinitionWaitsUntilItIsAccepted) {
    constexpr char conflicts[] = "diaObjectDialogConflicts";
    const auto reopenWith = [&](const std::string& type) {
        EXPECT_TRUE(system.SaveModel());
        system.CloseModel();
        // The model is closed before the file is written and opened after it. The stream is a
        // temporary that closes at the end of the statement, so the file is complete by then.
        std::ofstream(system / "hall/objects.inp")
            << "beam(0, \"Beam\") { tab_page(\"Site\", \"Site\", 20) { attribute(\"BAY\", \"Bay\", " + type +
                   ", \"%s\", no, none, \"0.0\", \"0.0\") { value(\"\", 0) } } modify(1) }\n";
        EXPECT_TRUE(system.OpenModel());
        Open(beam, 4);
        system.Press("part_attrib", "more");
    };
    reopenWith("string");
    ASSERT_TRUE(drive::Type("beam_1", "BAY", "12b"));
    system.Press("beam_1", "modify_button");

    reopenWith("integer");
    GetAndModify("beam_1");
    EXPECT_EQ(drive::Text("beam_1", "BAY"), "12b") << "the model's definition holds";
    system.Run("acmdDiagnoseAttributeDefinitions");
    ASSERT_TRUE(drive::SelectRows(conflicts, "table_attributes", {1}));
    ASSERT_TRUE(drive::SelectRows(conflicts, "table_differences", {1}));
    // The answer has to be ready before the button is pressed, because the question comes up
    // during the press.
    system.Answer("", 1);
    system.Press(conflicts, "pb_accept_inp");
    system.Press("part_attrib", "more");
    GetAndModify("beam_1");
    EXPECT_NE(drive::Text("beam_1", "BAY"), "12b");
    // The dialog no longer shows 12b, yet Get and Modify have left it in the store: a value that
    // the new definition cannot show is not overwritten.
    EXPECT_EQ(Stored(beam), "BAY=12b ");
}

TEST_F(ShippedDialogs, AValueWithoutAPlaceInTheRecordReachesDetailsAndRetypedConnections) {
    const int joint = Connect();
    dia_set_object_dialog_class("joint", 101);
    // The attribute is created in the dialog and object selected last, so both must be selected
    // before od_create_attribute.
    ASSERT_TRUE(od_select_object_dialog("joint") && od_select_object(101));
    od_create_attribute({.valueType = OD_STRING, .name = "SITE_NOTE"});
    // A reference to the applied value itself, not a copy: setting and unsetting it takes effect
    // at once for what is created in between.
    od_value_s& applied = od_find_attribute("SITE_NOTE")->applied;
    applied.Set(OD_KIND_TEXT, "grout");
    models().ChangeComponentType(joint, "");
    const int detail = jointCreateDetailAtPoint(column, models().StorePoint({0, 0, 0}, 1), 101);
    // Cleared before the checks, both to leave nothing applied behind and to show that the two
    // objects hold the text themselves.
    applied.Unset();
    for (const int id : {joint, detail}) EXPECT_EQ(Stored(id), "SITE_NOTE=grout ") << id;
}

TEST_F(ShippedDialogs, ADoubleClickOnAToolOpensTheProperties) {
    for (const auto& [bar, tool, dialog] : {std::tuple("qz_model2_toolbar_detailing", "ChamferCorner", "dia_chamfer_dialog"),
                                            {"qz_model2_toolbar_detailing", "ChamferEdge", "chamfer"}}) {
        EXPECT_TRUE(drive::DoubleClickToolButton(bar, tool));
        EXPECT_TRUE(diaIsDialogDisplayed(dialog)) << tool;
    }
}

TEST_F(ShippedDialogs, TheMenuSwitchesToolbarsAndFollowsThem) {
    // An entry whose state cannot be read counts as not ticked.
    const auto isTicked = [](const char* entry) {
        int value = 0;
        return diaGetCheckValue(entry, &value) && value;
    };
    for (const auto& [entry, toolbar] :
         {std::pair{"qz_joint_toolbar", "qz_joint_icon_menu1"}, {"qz_model2_toolbar_steel", "qz_model2_toolbar_steel"}}) {
        const auto choose = [&] { return drive::ChooseMenu("main_menu", "window/toolbars/" + std::string(entry)); };
        // The first choice hides the toolbar, which is why its frame cannot be closed, and the
        // second shows it again. After closing it by its frame, the menu must have noticed.
        ASSERT_TRUE(choose());
        EXPECT_FALSE(drive::CloseFrame(toolbar)) << "it is hidden";
        ASSERT_TRUE(choose());
        EXPECT_TRUE(drive::CloseFrame(toolbar));
        EXPECT_FALSE(isTicked(entry));
        // The two names differ for the first pair and are equal for the second, and this tells the
        // cases apart: closing the joint toolbar leaves the entry for all default toolbars ticked,
        // closing the steel one does not.
        EXPECT_EQ(isTicked("All_Default_Toolbars"), entry != std::string_view(toolbar));
        ASSERT_TRUE(choose());
    }
    EXPECT_TRUE(isTicked("All_Default_Toolbars"));
}
