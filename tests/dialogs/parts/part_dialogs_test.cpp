/*
 * Drives the property dialogs of parts as a user would: opening them, typing, and pressing their
 * buttons, then reading the parts back from the model. The tests keep three things apart: what is
 * typed, what is applied and used for new parts, and what a part has. Apply and OK move typed
 * values to the applied ones, Modify gives the ticked fields to the selected parts, and Get brings
 * a part's values into the fields. The fixture remembers which dialog was opened last, and its
 * helpers work on that one.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "commands/acmd_command_stack.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/parts/corner_chamfer.h"
#include "dialogs/parts/part_reading.h"
#include "dialogs/parts/part_values.h"
#include "fenestra/frames.h"
#include "fenestra/services.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "model/operations/part_creation.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

// Reads the part anew from the model at each call, so earlier copies don't follow later changes.
// It throws if the id isn't that of a part.
db_part_s partOf(int id) { return dia_read_part(id).value(); }

// Gives the heights of the first and second point in the order of modelling, so a column that was
// modelled downwards has the larger one first.
std::pair<double, double> levelsOf(int id) {
    Vector_c p[3];
    models().GetPoints(id, p);
    return {p[0].z, p[1].z};
}

geometry::Extrema_c boxOf(int id) {
    geometry::Extrema_c box;
    models().GetExtrema(id, 3, box);
    return box;
}

// The applied values belong to the dialogs and not to the model, so a new model doesn't reset
// them. The fixture copies them before each test and puts them back afterwards.
class PartDialogs : public testing::Test {
protected:
    PartDialogs() {
        system.NewModel();
        for (const auto& row : dia_part_dialogs()) before.push_back(row.values);
    }
    // A command that is still waiting for points is ended first, and the dialogs are closed before
    // their values are put back.
    ~PartDialogs() override {
        das_sendmessage("INTERRUPT");
        acmd_forget_last_pick_point();
        for (const auto& row : dia_part_dialogs()) drive::CloseFrame(row.dialog);
        for (size_t i = 0; i < before.size(); ++i) dia_part_dialogs()[i].values = before[i];
    }

    // Each call makes its part somewhere else.
    int Column(const char* kind = "") { return Done(cmdCreateColumn(kind, {x += 2000, 0, 0})); }
    // The beam runs 6000 along y. The x it shares with columns and plates grows by 2000 each time,
    // so the first part of a test stands at 2000.
    int Beam(const char* kind = "") {
        x += 2000;
        return Done(cmdCreateBeamByTwoPoints(kind, {x, 0, 0}, {x, 6000, 0}));
    }
    // Takes the values applied in the dialog of that kind, then creates a triangle with two sides
    // of 900. The kind has to be one of the plate family, as the row found for it is used without
    // a test.
    int Plate(const char* kind = "contourplate") {
        db_part_s plate;
        dia_new_plate_from_object_name(kind, plate);
        x += 2000;
        const int variant = dia_part_dialog_by_object_name(diaPartFamily_e::Plate, kind)->variant;
        return Done(models().CreatePlate(plate, {{x, 0, 0}, {x + 900, 0, 0}, {x + 900, 900, 0}}, variant));
    }
    // Commits, so that each creation is an undo step of its own, and passes the id through for use
    // within an expression.
    int Done(int id) {
        models().CommitChanges();
        return id;
    }

    // Replaces the selection. Corners count from 1, and 0 selects the part without a corner.
    void Select(const Ids_t& ids, int corner = 0) {
        selt_unselect_all();
        for (const int id : ids) selt_select_object(SELT_ADD, id, corner, SEL_PART);
    }
    // Sets the dialog that Set, Press, Shown and Number work on. It has to be called again when a
    // test moves to another dialog.
    void Open(const char* action, const char* name) {
        ASSERT_TRUE(drive::RunAction(action));
        ASSERT_TRUE(diaIsDialogDisplayed(dialog = name));
    }
    void OpenFrom(int id, const char* name) {
        Select({id});
        Open("acmd_display_selected_object_dialog", name);
    }
    // Sets the fields in the order given, which matters where one field enables another. A text
    // goes between quotes as it is, so it can't contain one itself.
    void Set(std::initializer_list<std::pair<std::string, std::string>> fields) {
        for (const auto& [field, text] : fields)
            EXPECT_TRUE(vgRunScriptLine(("set " + dialog + ' ' + field + " \"" + text + '"').c_str(), nullptr)) << field;
    }
    void Press(const char* button) { system.Press(dialog, button); }
    // Gives the parts only the listed fields. The button "all_values" switches all ticks on or
    // off, so the first press, if it is needed, brings them all on and the second brings them all
    // off. Set then ticks each field it fills. The selection is made last, just before Modify.
    void ModifyOnly(const Ids_t& ids, std::initializer_list<std::pair<std::string, std::string>> fields) {
        if (Shown("assembly_number_enable") != "1") Press("all_values");
        Press("all_values");
        Set(fields);
        Select(ids);
        Press("modify");
    }
    std::string Shown(const char* field) { return drive::Text(dialog, field); }
    // Reads the number at the beginning of the text and throws if there is none, as in an empty
    // field.
    double Number(const char* field) { return std::stod(Shown(field)); }
    static std::string Status() { return daf_getstatusbartext("main_frame", "status_text_1"); }

    System system;
    std::string dialog;
    double x = 0;
    // In the order of dia_part_dialogs(), since the destructor puts the values back by index.
    std::vector<dia_part_attr_t> before;
};

}  // namespace

// Follows typed values up to the part. "hea200" becomes the catalog's spelling, "s355" the full
// grade S355JR, and the group is cut from seven characters to six. Cancel drops the name typed
// after Apply but leaves what was applied.
TEST_F(PartDialogs, NewPartsTakeWhatWasApplied) {
    Open("ColumnProperties", "column_attrib");
    Set({{"profile", "hea200"}, {"material", "s355"}, {"bottom", "0"}, {"top", "3500"}, {"part_group", "1234567"}, {"rotation", "Top"}});
    EXPECT_EQ(partOf(Column()).profile, "HEA400") << "nothing is applied yet";
    Press("apply");
    Set({{"name", "FORGOTTEN"}});
    Press("cancel");
    EXPECT_FALSE(diaIsDialogDisplayed(dialog));
    const db_part_s column = partOf(Column());
    EXPECT_EQ(std::tie(column.name, column.profile, column.material, column.group, column.place.rotation),
              std::tuple("COLUMN", "HEA200", "S355JR", "123456", 1));
    EXPECT_EQ(levelsOf(column.id), std::pair(0.0, 3500.0));

    Open("PartProperties", "part_attrib");
    Set({{"profile", "IPE300"}, {"dx1", "-20"}, {"dz2", "5"}, {"part_number_prefix", " B"}, {"Cambering", "15"}});
    Press("ok");
    EXPECT_FALSE(diaIsDialogDisplayed(dialog));
    const db_part_s beam = partOf(Beam());
    EXPECT_EQ(std::tie(beam.profile, beam.place.d1[0], beam.place.d2[2], beam.partNumber.prefix, beam.cambering),
              std::tuple("IPE300", -20, 5, "B", 15));
    // Concrete beams have a dialog of their own, so the prefix "B" applied for steel beams doesn't
    // reach them.
    EXPECT_EQ(partOf(Beam("concrete_beam")).partNumber.prefix, "Concrete");
}

// Two quarter circles of radius 2500 meet at (0, 2500). The profile is 160 high and 70 wide and
// lies inside its line and below it, so its points must be between the radii 2430 and 2500 and
// between the heights 840 and 1000.
TEST_F(PartDialogs, CurvedBeamsLieBesideTheirLineAsStraightOnesDo) {
    Open("PartProperties", "part_attrib");
    Set({{"profile", "UPE160"}, {"position_plane", "Left"}, {"position_depth", "Behind"}});
    Press("apply");
    // The middle of the quarter, at 45 degrees, where x and y are both about 1767.8.
    const double r = 2500, onArc = r * std::sqrt(0.5);
    const auto quarter = [&](const Vector_c& a, const Vector_c& b, const Vector_c& c) { return Done(cmdCreateBeamByThreePoints(a, b, c)); };
    const int first = quarter({r, 0, 1000}, {onArc, onArc, 1000}, {0, r, 1000}),
              second = quarter({0, r, 1000}, {-onArc, onArc, 1000}, {-r, 0, 1000});
    for (const int id : {first, second}) {
        geometry::Extrema_c box;
        for (const Vector_c& p : models().GetVertices(id)) {
            box.Add(p);
            EXPECT_GT(std::hypot(p.x, p.y), r - 70 - 1.5);
            EXPECT_LT(std::hypot(p.x, p.y), r + 0.1);
        }
        EXPECT_NEAR(box.min.z, 840, 0.1);
        EXPECT_NEAR(box.max.z, 1000, 0.1);
        EXPECT_NEAR(id == first ? box.min.x : box.max.x, 0, 0.1) << "both end on the radius through their common point";
        // The length is measured along the middle of the profile, 35 inside the picked arc: 2465
        // times half of pi is about 3872.
        EXPECT_NEAR(models().GetLength(id), (r - 35) * std::numbers::pi / 2, 0.5);
    }

    Set({{"dx1", "-300"}, {"dx2", "100"}});  // on along the ring
    Press("apply");
    const int longer = quarter({r, 0, 1000}, {onArc, onArc, 1000}, {0, r, 1000});
    // Starting 300 earlier and ending 100 later adds 400 in all, measured along the curve and not
    // along a tangent.
    EXPECT_NEAR(models().GetLength(longer), (r - 35) * std::numbers::pi / 2 + 400, 0.5);
    for (const Vector_c& p : models().GetVertices(longer)) EXPECT_NEAR(std::hypot(p.x, p.y), r - 35, 35 + 1.5) << p.x << ' ' << p.y;
    for (const Vector_c& p : models().GetReferenceLine(longer)) EXPECT_NEAR(std::hypot(p.x, p.y), r, 0.01) << "the picked arc itself";
}

TEST_F(PartDialogs, CommandStartedWithShiftShowsItsDialog) {
    // The key stays down while three commands start, so each has to show its dialog, and it is
    // released before anything is typed.
    drive::Key(16, true);
    Open("CreateConcreteColumn", "diaConcreteColumn");
    Open("CreateStripFooting", "diaConcreteStripFooting");
    Open("CreateBeam", "part_attrib");
    drive::Key(16, false);
    Set({{"profile", "IPE200"}});
    Press("ok");
    // The beam command is still waiting behind its dialog. These two points finish it, and the new
    // beam must have the profile confirmed a moment ago.
    for (const char* line : {"keyin 0,0", "keyin 6000,0"}) ASSERT_TRUE(vgRunScriptLine(line, nullptr));
    EXPECT_EQ(partOf(models().db_last_object_id(DB_PART)).profile, "IPE200") << "the command has gone on";
}

// The model stays in millimetres whatever the user's unit: -0.6 in the field is a level of -600,
// and 0.25 becomes 250.
TEST_F(PartDialogs, LengthsAreInTheUnitsOfTheUser) {
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1002);  // metres
    Open("PadFootingProperties", "diaConcretePadFooting");
    EXPECT_EQ(Number("bottom"), -0.6);
    Set({{"top", "0.25"}});
    Press("ok");
    EXPECT_EQ(levelsOf(Column("pad_footing")), std::pair(-600.0, 250.0));
    // The option isn't among the values that the fixture restores, so the test sets it back to
    // millimetres itself.
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1000);
}

TEST_F(PartDialogs, NamedSetComesBackFromItsFile) {
    Open("ColumnProperties", "column_attrib");
    Set({{"profile", "HEB200"}, {"top", "2800"}, {"saveas_file", "storey"}});
    Press("save_as");
    // The file keeps the top level under the name dx2.
    EXPECT_NE(readFile(system / "hall/attributes/storey.clm").find("dx2 2800"), std::string::npos);
    // Applies another profile, so that HEB200 can later come only from the file.
    Set({{"profile", "HEA100"}});
    Press("ok");
    Open("ColumnProperties", "column_attrib");
    Set({{"get_menu", "storey"}});
    Press("load");
    EXPECT_EQ(std::tuple(Shown("profile"), Number("top")), std::tuple("HEB200", 2800));
    // Nothing was pressed after Load, so loading a set applies it as well.
    EXPECT_EQ(partOf(Column()).profile, "HEB200");
}

TEST_F(PartDialogs, ModifyChangesWhatIsSwitchedOnInOneStep) {
    const int a = Column(), b = Column(), other = Column(), beam = Beam(), plate = Plate();
    // Numbers all parts first. A part that loses its number was changed, and one that keeps it was
    // left alone.
    ASSERT_TRUE(drive::RunAction("NumberModified"));
    Open("ColumnProperties", "column_attrib");
    // Typed before ModifyOnly switches the ticks off, so neither value may reach a column.
    Set({{"name", "NOT WANTED"}, {"bottom", "-500"}});
    {
        // Raises the work plane by 700. If levels were taken in it, the top would end up at 4700
        // instead of 4000.
        geoTransformation_t raised;
        raised.toGlobal.t.z = 700;
        raised.toLocal.t.z = -700;
        const geometry::SystemScope workPlane(raised);
        // The beam and the plate are selected too, but the column dialog is not for them, so they
        // must keep their numbers.
        ModifyOnly({a, beam, plate, b}, {{"profile", "HEB300"}, {"top", "4000"}});
    }
    for (const int id : {a, b}) {
        EXPECT_EQ(partOf(id).profile + ' ' + partOf(id).name, "HEB300 COLUMN");
        EXPECT_EQ(levelsOf(id), std::pair(0.0, 4000.0)) << "levels are global";
        EXPECT_FALSE(models().IsNumbered(id));
    }
    for (const int id : {other, beam, plate}) EXPECT_TRUE(models().IsNumbered(id)) << partOf(id).name;
    EXPECT_EQ(partOf(Column()).profile, "HEA400") << "Modify applies nothing";

    // The first undo removes the column created just above. The second has to take back the whole
    // Modify, for both columns and with their numbers.
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(drive::RunAction("Undo"));
    for (const int id : {a, b}) EXPECT_EQ(std::pair(partOf(id).profile, levelsOf(id).second), std::pair(std::string("HEA400"), 3600.0));
    EXPECT_TRUE(models().IsNumbered(a));
}

// Opens every kind of part from the selection and changes one field. The comparison covers the
// values a careless Modify would lose: those without a field in the dialog would be reset from the
// applied ones.
TEST_F(PartDialogs, EachKindOfPartOpensItsDialogAndSurvivesModify) {
    const std::pair<int, const char*> cases[] = {
        {Beam(), "part_attrib"},
        {Done(cmdCreateBeamByThreePoints({0, 0, 0}, {-500, 900, 0}, {0, 2000, 0})), "part_attrib"},
        {Done(cmdCreatePolyBeam("", {{0, 0, 500}, {900, 0, 500}, {900, 900, 500}})), "part_attrib"},
        {Beam("concrete_beam"), "diaConcreteBeam"},
        {Beam("concrete_panel"), "diaConcretePanel"},
        {Beam("strip_footing"), "diaConcreteStripFooting"},
        {Beam("item"), "diaBrepPart"},
        {Beam("concrete_item"), "diaConcreteBrepPart"},
        {Column(), "column_attrib"},
        {Column("concrete_column"), "diaConcreteColumn"},
        {Column("pad_footing"), "diaConcretePadFooting"},
        {Plate(), "contour_plate_dialog"},
        {Plate("foldedplate"), "folded_plate_dialog"},
        {Plate("concrete_slab"), "diaConcreteSlab"}};
    for (const auto& [id, name] : cases) {
        SCOPED_TRACE(name);
        db_part_s odd = partOf(id);  // also in what its dialog has no field for
        odd.name = "ODD";
        odd.cover[2] = 30;
        odd.partNumber.start = 77;
        odd.pourPhase = 3;
        odd.cambering = 9;
        odd.place.depthOffset = 12;
        ASSERT_TRUE(models().db_update_Interface(odd));
        // Commits the odd values before the dialog reads the part.
        const auto levels = levelsOf(Done(id));
        OpenFrom(id, name);
        EXPECT_EQ(Shown("name"), "ODD");
        Set({{"finish", "PAINT"}});
        Press("modify");
        Press("cancel");
        const db_part_s now = partOf(id);
        EXPECT_EQ(now.finish, "PAINT");
        const auto values = [](const db_part_s& p) {
            return std::tuple(p.kind, p.name, p.profile, p.material, p.cover, p.partNumber.prefix, p.partNumber.start, p.pourPhase,
                              p.cambering, p.radius, p.place.depth, p.place.depthOffset, p.place.rotation, p.place.d1);
        };
        EXPECT_EQ(values(now), values(odd));
        EXPECT_EQ(levelsOf(id), levels);
        // Opening a dialog from a part shows the part's values but doesn't apply them, or the next
        // new part would be called "ODD".
        EXPECT_STRNE(dia_find_part_dialog(name)->values.name, "ODD");
    }
}

// Get followed by Modify must write nothing, even where the fields can't show a value exactly. The
// tilted work plane, feet and inches, uneven offsets and a name longer than its field all make the
// shown text differ from the stored value, so writing it back would alter the part.
TEST_F(PartDialogs, GetThenModifyChangesNothingInAnyWorkPlaneOrUnit) {
    // Brings the work plane back when the test ends, since the next line changes the current one
    // itself.
    const geometry::SystemScope restored(geometry::Current());
    ASSERT_TRUE(geo_set_transformation_by_three_points({100, 200, 700}, {1100, 500, 900}, {0, 1200, 1300}));
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1005);  // feet and inches
    // Bound by reference, so this changes the applied values themselves, and all parts created
    // below get the uneven offsets. The fixture's destructor undoes it.
    for (auto& [family, kit, object, extension, type, variant, values] : dia_part_dialogs()) {
        values.dx1 += 33.3;
        values.dy1 = 7.77;
        values.value_position_depth = 1.234;
        tools::CopyUtf8(values.part_group, "12345678");
    }
    const int cutBeam = Beam();
    const int cut = Done(cmdCreatePolygonCut(cutBeam, {{x - 300, 500, 0}, {x + 20, 500, 0}, {x + 20, 900, 0}}));
    db_part_s imported = partOf(Beam());
    imported.name = "A NAME THAT NO FIELD HAS ROOM FOR";
    ASSERT_TRUE(models().db_update_Interface(imported));
    const int newMain = Beam("item");
    // Makes the new part the main part of an assembly that began with another, a case that Get has
    // to read as well.
    ASSERT_TRUE(models().GetAssemblyService()->MakeAssembly({cutBeam, newMain}));
    ASSERT_TRUE(models().GetAssemblyService()->SetMainObject(newMain));

    const struct {
        int id;
        const char* dialog;
    } cases[] = {{Done(imported.id), "part_attrib"},
                 {Done(cmdCreateBeamByThreePoints({0, 0, 0}, {-500, 900, 0}, {0, 2000, 0})), "part_attrib"},
                 {Done(cmdCreatePolyBeam("", {{0, 0, 500}, {900, 0, 500}, {900, 900, 500}})), "part_attrib"},
                 {Beam("concrete_beam"), "diaConcreteBeam"},
                 {Beam("concrete_panel"), "diaConcretePanel"},
                 {Beam("strip_footing"), "diaConcreteStripFooting"},
                 {newMain, "diaBrepPart"},
                 {Beam("concrete_item"), "diaConcreteBrepPart"},
                 {Column(), "column_attrib"},
                 {Column("concrete_column"), "diaConcreteColumn"},
                 {Column("pad_footing"), "diaConcretePadFooting"},
                 {Plate(), "contour_plate_dialog"},
                 {cut, "contour_plate_dialog"},
                 {Plate("foldedplate"), "folded_plate_dialog"},
                 {Plate("concrete_slab"), "diaConcreteSlab"},
                 {Done(cmdCreateOrthoBeam({-3000, 0, 500})), "crosssection_attrib"},
                 {Done(cmdCreateTwinProfile({0, -900, 0}, {4000, -900, 0})), "diagon_attrib"}};
    for (const auto& [id, name] : cases) {
        SCOPED_TRACE(name + (' ' + partOf(id).name));
        // Opens the dialog with its applied values and not from the part, and then types a finish
        // that Get has to replace.
        dia_display_object_dialog((dialog = name).c_str());
        Set({{"finish", "NOT OF THIS PART"}});
        Select({id});
        Press("get");
        // The revision counts writes to the store, so an equal number means that Modify wrote
        // nothing at all and not merely the same values.
        const uint64_t revision = model::store::Db().Revision();
        Press("modify");
        EXPECT_EQ(model::store::Db().Revision(), revision);
        // The unchanged revision would also come from a dialog that ignores the part. A real
        // change shows that Modify does reach it.
        Set({{"finish", "PAINT"}});
        Press("modify");
        EXPECT_EQ(partOf(id).finish, "PAINT") << "the dialog is for this part";
        Press("cancel");
    }
    OpenFrom(Column(), "column_attrib");
    // A column's top of 3600 mm is about 11.8 feet, so the text begins with 11 feet.
    EXPECT_TRUE(Shown("top").starts_with("11'")) << Shown("top");
    optOptions_c::Get().SetInt("QZ_UNIT_INPUT_LENGTH", 1000);
}

TEST_F(PartDialogs, RefusedOkKeepsWhatWasTyped) {
    Open("ColumnProperties", "column_attrib");
    Set({{"name", "TYPED"}, {"bottom", "5000"}});
    // The bottom at 5000 is above the top, which raises a question. The answer 2 declines, so OK
    // must neither apply nor lose what was typed.
    system.Answer("bottom", 2);
    Press("ok");
    EXPECT_EQ(Shown("name"), "TYPED");

    Open("ContourPlateProperties", "contour_plate_dialog");
    Set({{"name", "TYPED"}, {"material", "ANTIMATERIAL"}});  // as after Get from a cut
    Press("ok");
    EXPECT_TRUE(drive::CloseFrame("dia_part_material_not_in_catalog"));
    EXPECT_EQ(Shown("name"), "TYPED");
    // The unknown material was not applied, so a new plate still gets the old one.
    EXPECT_EQ(partOf(Plate()).material, "S235JR");
}

TEST_F(PartDialogs, GetCarriesValuesFromOnePartToAnother) {
    const int straight = Beam(), curved = Done(cmdCreateBeamByThreePoints({0, 0, 0}, {-500, 900, 0}, {0, 2000, 0})), other = Beam();
    Open("PartProperties", "part_attrib");
    ModifyOnly({straight}, {{"profile", "IPE200"}, {"dy1", "12.5"}});
    // The curved beam is read first and the straight one after it. The second Get has to clear the
    // radius left by the first, or the third beam would be bent by Modify.
    for (const int id : {curved, straight}) {
        Select({id});
        Press("get");
    }
    EXPECT_EQ(Number("dy1"), 12.5);
    Select({other});
    Press("modify");
    EXPECT_EQ(std::tuple(partOf(other).profile, partOf(other).place.d1[1], partOf(other).radius), std::tuple("IPE200", 12.5, 0));
    // Neither Get nor Modify has applied anything, so a new beam keeps the old profile until Apply
    // is pressed.
    EXPECT_EQ(partOf(Beam()).profile, "HEA300");
    Press("apply");
    EXPECT_EQ(partOf(Beam()).profile, "IPE200");
}

TEST_F(PartDialogs, GetReadsTheFirstPartOfAMixedSelection) {
    const int curved = Done(cmdCreateBeamByThreePoints({0, 0, 0}, {-500, 900, 0}, {0, 2000, 0}));
    Open("PartProperties", "part_attrib");
    // Values that the curved beam doesn't have, so the checks below can't pass unless Get replaces
    // them.
    Set({{"name", "OTHER"}, {"radius", "0"}});
    ASSERT_TRUE(drive::RunAction("SelectAll"));
    ASSERT_NE(selt_get_selected_ids().front(), curved) << "the grid is selected, too";
    Press("get");
    EXPECT_EQ(Shown("name"), "BEAM");
    EXPECT_NE(Number("radius"), 0);
}

TEST_F(PartDialogs, WrongValuesReachNoPart) {
    const int beam = Beam(), column = Column(), plate = Plate();
    // A complaint is the dialog that must appear and be closed. Without one, either the field
    // refuses the text or Modify leaves the part as it was.
    const struct {
        int id;
        const char *dialog, *field, *text, *complaint;
    } cases[] = {{beam, "part_attrib", "profile", "NO SUCH", "dia_part_profile_not_in_catalog"},
                 {beam, "part_attrib", "part_group", "  ", "Message dialog"},
                 {beam, "part_attrib", "radius", "1e255", nullptr},  // the field refuses it
                 {beam, "part_attrib", "value_position_depth", "1e30", nullptr},
                 {beam, "part_attrib", "profile", "D50", nullptr},  // another type
                 {column, "column_attrib", "profile", "", "dia_part_profile_not_in_catalog"},
                 {column, "column_attrib", "profile", " NO SUCH", nullptr},
                 {column, "column_attrib", "material", "CHEESE", nullptr},  // the field refuses it
                 {column, "column_attrib", "top", "0", nullptr},
                 {column, "column_attrib", "top", "9000000000000", nullptr},
                 {plate, "contour_plate_dialog", "profile", "HEA300", "dia_part_profile_not_in_catalog"},
                 {plate, "contour_plate_dialog", "profile", " PL10", "dia_part_profile_not_in_catalog"}};
    for (const auto& [id, name, field, text, complaint] : cases) {
        SCOPED_TRACE(std::string(name) + ' ' + field + " '" + text + "'");
        const db_part_s old = partOf(id);
        const auto levels = levelsOf(id);
        OpenFrom(id, name);
        ASSERT_TRUE(drive::Type(name, field, text));
        Press("modify");
        const db_part_s now = partOf(id);
        EXPECT_EQ(std::tuple(now.profile, now.material, now.group, levelsOf(id)), std::tuple(old.profile, old.material, old.group, levels));
        if (!complaint) continue;
        EXPECT_TRUE(drive::CloseFrame(complaint));
        // Apply checks the same values as Modify and must complain again. The part was created
        // from the applied values, so its old profile is also the one that must still be applied.
        Press("apply");
        EXPECT_TRUE(drive::CloseFrame(complaint));
        EXPECT_EQ(dia_find_part_dialog(name)->values.profile, old.profile);
    }

    Open("PartProperties", "part_attrib");
    drive::Type("part_attrib", "profile", "NO SUCH");
    // The wrong profile is still in its field but its tick is off, so the name goes through. OK
    // applies all fields, ticked or not, and therefore has to refuse and stay open.
    ModifyOnly({beam, plate}, {{"name", "RENAMED"}});
    EXPECT_EQ(partOf(beam).name, "RENAMED") << "what is switched off is not checked";
    Press("ok");
    EXPECT_TRUE(diaIsDialogDisplayed(dialog));
    ModifyOnly({beam, plate}, {{"profile", "PL10*100"}});
    EXPECT_EQ(partOf(plate).profile, "PL20");
    // Both parts are counted: the plate profile is of another type than the beam's and doesn't
    // suit the contour plate.
    EXPECT_NE(Status().find("keep their profile, as the new one is of another type or does not suit them: 2."), std::string::npos)
        << Status();
}

TEST_F(PartDialogs, TellWhatOfAMixedSelectionTheyAreNotFor) {
    const int beam = Done(cmdCreateBeamByTwoPoints("", {0, 0, 0}, {2000, 0, 0})),
              post = Done(cmdCreateBeamByTwoPoints("", {0, 0, 0}, {0, 0, 2000}));
    // The two beams meet at the origin. The weld gives the selection an object that is no part,
    // which the status bar has to name with its count.
    const std::string weld = "run acmd_create_welding \"\" obj#" + std::to_string(beam) + " obj#" + std::to_string(post);
    ASSERT_TRUE(vgRunScriptLine(weld.c_str(), nullptr));
    const Ids_t welds = model::store::Db().Ids(DB_WELDING);
    ASSERT_EQ(welds.size(), 1u);
    Open("PartProperties", "part_attrib");
    ModifyOnly({beam, welds.front()}, {{"name", "RENAMED"}});
    EXPECT_NE(Status().find("These are as they were: Welds 1."), std::string::npos) << Status();
}

TEST_F(PartDialogs, ColumnsUpsideDownAreAskedAboutAndLockedOnesStay) {
    const int column = Column(), locked = Column();
    models().SetAttribute(locked, "OBJECT_LOCKED", 1);
    Open("ColumnProperties", "column_attrib");
    Set({{"top", "9000"}});  // switched off below: their own tops count
    // The column's own top is at 3600, so a bottom at 5000 turns it upside down. The answer 2
    // leaves it at 0, and the answer 1 goes ahead. The locked column stays in both rounds.
    for (const auto& [answer, bottom] : {std::pair(2, 0), std::pair(1, 5000)}) {
        system.Answer("bottom", answer);
        ModifyOnly({locked, column}, {{"bottom", "5000"}});
        EXPECT_EQ(levelsOf(column).first, bottom);
    }
    EXPECT_EQ(levelsOf(locked).first, 0);
}

// The column goes from 3600 down to 0, and its start is moved in by 100. The field "bottom"
// belongs to the first point and shows 3500, where the column really begins. Modify has to turn
// this back into the same points and the same offset.
TEST_F(PartDialogs, AColumnModelledDownwardsShowsWhereItEnds) {
    db_part_s column = partOf(Column());
    dia_reverse_part(column);
    column.place.d1[0] = 100;  // shorter at its top
    ASSERT_TRUE(models().db_update_Interface(column));
    const auto levels = levelsOf(column.id);
    ASSERT_GT(levels.first, levels.second);
    OpenFrom(column.id, "column_attrib");
    EXPECT_EQ(Number("bottom"), levels.first - 100);
    system.Answer("bottom", 1);
    Press("modify");
    EXPECT_EQ(levelsOf(column.id), levels);
    EXPECT_EQ(partOf(column.id).place.d1[0], 100);
}

TEST_F(PartDialogs, PartsThatAreSelectedTogetherGetWhatWasTouched) {
    Open("ColumnProperties", "column_attrib");
    Set({{"name", "HEAVY"}, {"profile", "HEB300"}, {"top", "4000"}});
    Press("apply");
    const int heavy = Column();
    Set({{"name", "LIGHT"}, {"profile", "HEA140"}, {"top", "3000"}});
    Press("ok");
    const int light = Column();
    const auto isLike = [&] {
        const db_part_s part = partOf(light);
        return part.name + ' ' + part.profile + ' ' + part.material + ' ' + std::to_string(std::lround(levelsOf(light).second));
    };
    const auto openForBoth = [&] {
        Select({heavy, light});
        Open("acmd_display_selected_object_dialog", "column_attrib");
        // The dialog shows the first selected part, and the "1" at the end is the tick beside the
        // profile.
        EXPECT_EQ(Shown("profile") + Shown("profile_enable"), "HEB3001");
    };
    openForBoth();
    Set({{"material", "S355JR"}});
    // The second press must give no more than the first: the name, profile and top of the heavy
    // column are shown and ticked, but nobody has touched them.
    for (int times = 0; times < 2; ++times) Press("modify");
    EXPECT_EQ(isLike(), "LIGHT HEA140 S355JR 3000");
    Set({{"profile", "HEB300"}});  // as it is shown, but typed
    Press("modify");
    EXPECT_EQ(isLike(), "LIGHT HEB300 S355JR 3000");

    openForBoth();
    // Once a tick is set by hand, the ticks decide. Everything that is ticked goes to both,
    // including the name and profile of the heavy column, and only the top is kept back.
    Set({{"top_enable", "0"}, {"material", "S235JR"}});  // ticks of his own
    Press("modify");
    EXPECT_EQ(isLike(), "HEAVY HEB300 S235JR 3000");
    openForBoth();
    Press("modify");  // nothing touched: as the one that is shown
    EXPECT_EQ(isLike(), "HEAVY HEB300 S235JR 4000");

    Set({{"name", "NEXT"}});
    Select({light});  // alone it gets all that the dialog shows
    Press("modify");
    EXPECT_EQ(isLike(), "NEXT HEB300 S235JR 4000");
}

// A choice and its offset share one tick. When only one of the two was changed, the other must not
// come along: the right beam gets the new offset 120 but stays on its side "Right", and takes the
// rotation "Top" but keeps its own 15.
TEST_F(PartDialogs, WhatSharesATickWithAChangedFieldIsNotGiven) {
    const int left = Beam(), right = Beam();
    OpenFrom(right, "part_attrib");
    Set({{"position_plane", "Right"},
         {"value_position_plane", "100"},
         {"rotation", "Below"},
         {"value_rotation", "15"},
         {"position_depth", "Front"},
         {"beam_curve", "Plane XZ"},
         {"radius", "9000"}});
    Press("modify");
    Select({left, right});
    // The left beam comes first in the selection, so its values are shown, and they differ from
    // those of the right one.
    Open("acmd_display_selected_object_dialog", "part_attrib");
    Set({{"value_position_plane", "120"}, {"rotation", "Top"}, {"value_position_depth", "30"}, {"radius", "8000"}});
    Press("modify");
    const db_part_s part = partOf(right);
    const db_place_s& place = part.place;
    EXPECT_EQ(std::tuple(place.plane, place.rotation, place.depth, part.curvePlane), std::tuple(2, 1, 1, 1));
    EXPECT_EQ(std::tuple(place.planeOffset, place.rotationOffset, place.depthOffset, part.radius), std::tuple(120, 15, 30, 8000));
}

// The grade decides the kind: C30/37 turns a steel beam from kind 0 to 60 and a column from 10 to
// 50. The steel grade given in the part dialog doesn't turn them back, but the same grade in the
// dialog of concrete beams does. The pad footing stays at 30 throughout.
TEST_F(PartDialogs, MaterialDecidesBetweenSteelAndConcrete) {
    const Ids_t parts{Beam(), Column(), Beam("concrete_item"), Column("pad_footing")};
    const auto kinds = [&] { return Ids_t{partOf(parts[0]).kind, partOf(parts[1]).kind, partOf(parts[2]).kind, partOf(parts[3]).kind}; };
    Open("PartProperties", "part_attrib");
    ModifyOnly(parts, {{"material", "C30/37"}});
    EXPECT_EQ(kinds(), (Ids_t{60, 50, 115, 30}));
    EXPECT_TRUE(models().IsInCastUnit(parts[0]));
    ModifyOnly(parts, {{"material", "S355JR"}});
    EXPECT_EQ(kinds(), (Ids_t{60, 50, 115, 30})) << "a grade for the steel of a frame";
    EXPECT_EQ(partOf(parts[3]).material, "C30/37");
    Open("ConcreteBeamProperties", "diaConcreteBeam");
    ModifyOnly(parts, {{"material", "S355JR"}});
    EXPECT_EQ(kinds(), (Ids_t{0, 10, 105, 30}));
}

TEST_F(PartDialogs, GiveSectionsOnlyToTheirOwnKindOfParts) {
    const Ids_t parts{Beam(),
                      Beam("concrete_beam"),
                      Beam("strip_footing"),
                      Beam("concrete_panel"),
                      Column(),
                      Column("concrete_column"),
                      Column("pad_footing"),
                      Plate(),
                      Plate("concrete_slab")};
    // Holds, for each dialog, the indices into parts that must get its profile; the other selected
    // parts have to stay as they were.
    struct Case_s {
        const char *action, *dialog, *profile, *material;
        std::vector<size_t> changed;
    };
    // Each case has a profile of its own. The parts keep what earlier cases gave them, so a
    // repeated profile would count parts that were not changed this time.
    const Case_s cases[] = {{"PartProperties", "part_attrib", "HEB200", "S355JR", {0, 4}},
                            {"ColumnProperties", "column_attrib", "HEB300", "S355JR", {4}},
                            {"ConcreteBeamProperties", "diaConcreteBeam", "500*250", "C30/37", {1, 5}},
                            {"StripFootingProperties", "diaConcreteStripFooting", "300*700", "C30/37", {2}},
                            {"ConcretePanelProperties", "diaConcretePanel", "2000*150", "C30/37", {3}},
                            {"ConcreteColumnProperties", "diaConcreteColumn", "350*350", "C30/37", {5}},
                            {"PadFootingProperties", "diaConcretePadFooting", "1000*1000", "C30/37", {6}},
                            {"ContourPlateProperties", "contour_plate_dialog", "PL30", "S355JR", {7}},
                            {"ConcreteSlabProperties", "diaConcreteSlab", "300", "C30/37", {8}}};
    for (const Case_s& one : cases) {
        Open(one.action, one.dialog);
        ModifyOnly(parts, {{"profile", one.profile}, {"material", one.material}});
        std::vector<size_t> changed;
        for (size_t i = 0; i < parts.size(); ++i) {
            // The steel beam, the steel column and the contour plate must stay steel after every
            // case, although the concrete dialogs offer them C30/37.
            const bool isSteel = i == 0 || i == 4 || i == 7;
            EXPECT_EQ(partOf(parts[i]).material[0], isSteel ? 'S' : 'C') << one.dialog << " on part " << i;
            if (partOf(parts[i]).profile == one.profile) changed.push_back(i);
        }
        EXPECT_EQ(changed, one.changed) << one.dialog;
    }
}

TEST_F(PartDialogs, CastUnitIsPrecastOnlyAsAWhole) {
    Open("ConcreteBeamProperties", "diaConcreteBeam");
    EXPECT_FALSE(drive::Type(dialog, "pour_phase", "2"));
    // The cast unit type comes first, because the pour phase takes no text while the unit is
    // precast.
    Set({{"optionmenu_cast_unit_type", "Cast in place"}, {"pour_phase", "2"}});
    Press("apply");
    const int a = Beam("concrete_beam"), b = Beam("concrete_beam");
    ASSERT_TRUE(Done(models().CreateCastUnit({a, b}, [] {})));
    EXPECT_EQ(partOf(b).pourPhase, 2);

    // The question is found by a part of its text; without its first letter, the word matches with
    // a capital and without one.
    system.Answer("ast unit", 1);
    ModifyOnly({a}, {{"optionmenu_cast_unit_type", "Precast"}, {"name", "HALF"}});
    // Only one of the two parts is selected, so nothing is changed, not even the name that came
    // with the type. With both selected, the same Modify goes through.
    EXPECT_EQ(std::pair(partOf(a).castUnitType, partOf(a).name), std::pair(1, std::string("BEAM")));
    Select({a, b});
    Press("modify");
    EXPECT_EQ(models().GetAssemblyKind(partOf(a).assembly), model::ASSEMBLY_PRECAST);
}

TEST_F(PartDialogs, PourPhaseFollowsTheLoadedSet) {
    Open("ConcreteItemProperties", "diaConcreteBrepPart");
    Set({{"optionmenu_cast_unit_type", "Cast in place"}, {"saveas_file", "poured"}});
    Press("save_as");
    // Closes the field for the pour phase, so that only the loaded set can open it again.
    Set({{"optionmenu_cast_unit_type", "Precast"}});
    Press("load");
    EXPECT_TRUE(drive::Type(dialog, "pour_phase", "2"));
}

TEST_F(PartDialogs, OrthogonalBeamsStayVerticalAndRunUpwards) {
    // Being 0.9 off over a height of 3000 still counts as vertical, while 1.5 off does not.
    const int down = Done(cmdCreateBeamByTwoPoints("", {0, 0, 3000}, {0.9, 0, 0}));
    const int leaning = Done(cmdCreateBeamByTwoPoints("", {900, 0, 0}, {901.5, 0, 3000}));
    Open("OrthogonalBeamProperties", "crosssection_attrib");
    Select({down});
    Press("get");
    // The beam was modelled from 3000 down to 0, but the dialog shows the lower end as its bottom.
    // Modify then turns the beam round, so its first point is at 0.
    EXPECT_EQ(std::tuple(Number("bottom"), Number("top"), Shown("position_horiz")), std::tuple(0, 3000, "Front"));
    ModifyOnly({leaning, down}, {{"name", "POST"}});
    EXPECT_EQ(partOf(down).name + ' ' + partOf(leaning).name, "POST BEAM");
    EXPECT_EQ(levelsOf(down), std::pair(0.0, 3000.0));
    EXPECT_NE(Status().find("not vertical"), std::string::npos) << Status();

    const int other = Done(cmdCreateBeamByTwoPoints("", {2000, 0, 3000}, {2000, 0, 0}));
    const Vector_c corner = boxOf(other).min;
    ModifyOnly({other}, {{"top", "3500"}});
    // Turning a beam round would mirror its position about its points, so the position has to be
    // turned with it.
    EXPECT_LT(geometry::Distance(boxOf(other).min, corner), 0.01) << "it stays on its side of its points";
    EXPECT_EQ(levelsOf(other), std::pair(0.0, 3500.0));
    EXPECT_EQ(levelsOf(Done(cmdCreateOrthoBeam({4000, 0, 500}))), std::pair(-1000.0, 1000.0)) << "at whatever height it was picked";
}

// The value dx is the gap between the two profiles, measured here between their boxes, and dx1 =
// 50 moves the start of the second one along the beam. Both values belong to the pair, so Modify
// works through the first part and refuses the second one alone.
TEST_F(PartDialogs, TwinProfileChangesAsAPair) {
    Open("TwinProfileProperties", "diagon_attrib");
    Set({{"dx", "10"}, {"diagon_type", "Mirrored"}, {"dx1", "50"}});
    Press("apply");
    const int first = Done(cmdCreateTwinProfile({0, 0, 0}, {4000, 0, 0})), second = models().GetTwin(first);
    EXPECT_NEAR(boxOf(first).min.y - boxOf(second).max.y, 10, 1e-6);
    EXPECT_NEAR(boxOf(second).min.x, 50, 1e-6);

    ModifyOnly({second}, {{"dx", "30"}, {"name", "PAIR"}});
    EXPECT_EQ(partOf(second).name, "DIAGON") << "it goes by its first part";
    EXPECT_NE(Status().find("Select the first part of the twin profile."), std::string::npos) << Status();
    ModifyOnly({first, second}, {{"dx", "30"}, {"name", "PAIR"}, {"diagon_type", "Parallel"}});
    EXPECT_EQ(partOf(second).name, "PAIR");
    EXPECT_NEAR(boxOf(first).min.y - boxOf(second).max.y, 30, 1e-6);
    // Changing the gap and the type must leave the start of the second part where it was.
    EXPECT_NEAR(boxOf(second).min.x, 50, 1e-6);

    Open("TwinProfileProperties", "diagon_attrib");
    Press("get");
    EXPECT_EQ(std::tuple(Number("dx"), Number("value_position_plane"), Shown("diagon_type")), std::tuple(30, 0, "Parallel"));
}

TEST_F(PartDialogs, CornerOpensItsChamfer) {
    const int plate = Plate();
    // Corners are counted from 1 in the selection, so this is contour[1] below.
    Select({plate}, 2);
    Open("acmd_display_selected_object_dialog", "dia_chamfer_dialog");
    EXPECT_FALSE(diaIsDialogDisplayed("contour_plate_dialog"));
    EXPECT_FALSE(drive::Type(dialog, "proCHAMFER_X", "1")) << "a sharp corner has no size";
    // The type comes first, because it opens the fields for the sizes. A text that begins with an
    // equals sign is calculated, so x becomes 40.
    Set({{"chamfer_type", "Line"}, {"proCHAMFER_X", "=2*20"}, {"proCHAMFER_Y", "25"}});
    Press("modify");
    const std::vector<db_corner_s> corners = partOf(plate).contour;
    EXPECT_EQ(std::tie(corners[0].chamfer, corners[1].chamfer, corners[1].x, corners[1].y), std::tuple(0, 1, 40, 25));
    // An unfinished formula has no result, and taking it as 0 would remove the chamfer.
    Set({{"proCHAMFER_X", "=2*"}});
    Press("modify");
    EXPECT_EQ(partOf(plate).contour[1].x, 40) << "a slip doesn't make it sharp";
    db_parameter_s edge;
    edge.name = "EDGE";
    edge.value = 60.0;
    model::store::Db().Insert(edge);
    Set({{"proCHAMFER_X", "=EDGE/2"}});
    Press("modify");
    // The variable has the value 60, and half of it is 30.
    EXPECT_EQ(partOf(plate).contour[1].x, 30) << "by a variable of the model";
    Set({{"proCHAMFER_X", "=2*20"}});
    Press("modify");

    // Get from a sharp corner must show "None" and not keep the last chamfer. The second corner is
    // read afterwards, and OK applies its chamfer.
    Select({plate}, 1);
    Press("get");
    EXPECT_EQ(Shown("chamfer_type"), "None");
    Select({plate}, 2);
    Press("get");
    Press("ok");
    ASSERT_TRUE(dia_chamfer_corner(plate, 3));
    // The third corner gets the applied chamfer without any dialog, with the x of 40 that was read
    // from the second.
    EXPECT_EQ(partOf(plate).contour[2].x, 40);
    // The applied chamfer isn't one of the values that the fixture restores, so it is reset here.
    dia_chamfer_get_attr() = {};
}
