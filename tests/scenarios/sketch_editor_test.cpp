/*
 * Draws cross sections in the sketch editor, saves them as parametric profiles and checks the
 * areas that the catalogue then reports. DrawAngle opens the editor and leaves a dimensioned angle
 * in it, Save stores the angle and closes the editor, and edobEditCrossSectionSketch opens it
 * again. Visible variables become the numbers in a profile's name, in their order, so many tests
 * are about what happens to parts whose names already hold such numbers. Questions of the program
 * are answered in advance, before the command that asks them.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <tuple>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "catalogs/components/package_exchange.h"
#include "catalogs/sketch/editor_view.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fenestra/frames.h"
#include "fenestra/lists.h"
#include "fundora/directory.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"
#include "lineara/lineara.h"
#include "lineara/presenter.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"

// An angle of 100 x 80 x 10 mm has 100·10 + 70·10 = 1700 mm², one with a long leg of 120 mm 1900 mm².

namespace drive = fenestra::drive;

namespace {

constexpr const char *table = "dobParameterTable", *variables = "dobSketchParameterTableDialog";

// Without numbers in the name, the area is that of the section as drawn. One test also takes a
// result above 0 as the sign that the profile exists.
double areaOf(const char* profile) {  // mm²
    return catalogs::ProfileCatalogs_i::Get()->GetProfileManager()->GetCrossSectionArea(profile, 0);
}

class SketchEditor : public testing::Test {
protected:
    SketchEditor() { system.NewModel(); }
    // The editor has to let go of its sketch before the system, a member, is destroyed after this
    // body.
    ~SketchEditor() override { crossSectionEditorModelClosed(); }

    static void Play(const std::string& line) {
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char*) {})) << line;
    }
    // Callers give the last corner twice: the first time closes the outline, the second ends the
    // chain of lines.
    static void Draw(std::initializer_list<const char*> corners) {
        ASSERT_TRUE(drive::RunAction("SketchLines"));
        for (const char* corner : corners) Play(std::string("keyin ") + corner);
        Play("action Interrupt");
    }
    // Finds a line by its ends, whichever way it was drawn, within 0.01 mm. It returns 0 when the
    // sketch has no such line, which the tests also use to check that a line is gone.
    static int Line(Vector_c a, Vector_c b) {
        for (const int id : models().GetChildren(models().GetCurrentSketch())) {
            const auto item = models().Sketches().Find(models().GetCurrentSketch(), id);
            if (!item || item->Record().kind != SKETCH_LINE) continue;
            const auto& p = item->Record().points;
            const auto isAt = [](const Vector_c& u, const Vector_c& v) { return std::hypot(u.x - v.x, u.y - v.y) < 0.01; };
            if ((isAt(p[0], a) && isAt(p[1], b)) || (isAt(p[0], b) && isAt(p[1], a))) return id;
        }
        return 0;
    }
    // Measures the line's length, which adds a row to the table of variables.
    void Dimension(Vector_c a, Vector_c b) {
        const int line = Line(a, b);
        ASSERT_TRUE(line);
        system.Run("acmd_create_sketch_item_by_object", "distance", {"obj#" + std::to_string(line)});
    }

    // The long leg is dimensioned first and so is row 1, the thickness of 10 is row 2. With the
    // thickness hidden, the name has a single number: ANG120 is the angle with a leg of 120.
    void DrawAngle() {
        ASSERT_TRUE(drive::RunAction("SketchParametricCrossSection"));
        ASSERT_TRUE(edobIsCrossSectionEditorActive());
        Draw({"0,0", "80,0", "80,10", "10,10", "10,100", "0,100", "0,0", "0,0"});
        Dimension({0, 0, 0}, {0, 100, 0});
        Dimension({80, 0, 0}, {80, 10, 0});
        ASSERT_TRUE(drive::EditCell(variables, table, 1, "ParameterNameCol", "leg"));
        ASSERT_TRUE(drive::EditCell(variables, table, 2, "ParameterVisibility", "albl__No"));
    }
    void Save(const char* name) {
        ASSERT_TRUE(drive::RunAction("SketchSave"));
        system.Answer("letters", 1);
        // A name with a digit is refused and the dialog stays open, because digits after the
        // letters are read as values. The second name is then typed into the same dialog.
        ASSERT_TRUE(drive::Type("diaCrossSectionSketchDialog", "CrossSectionName", "ang7"));
        drive::PressButton("diaCrossSectionSketchDialog", "ok");
        ASSERT_TRUE(drive::Type("diaCrossSectionSketchDialog", "CrossSectionName", name));
        system.Press("diaCrossSectionSketchDialog", "ok");
        // The log is emptied first, so a question found afterwards can only come from closing.
        system.TakeLog();
        ASSERT_TRUE(drive::RunAction("SketchClose"));
        EXPECT_FALSE(edobIsCrossSectionEditorActive());
        EXPECT_EQ(system.TakeLog().find("Question"), std::string::npos) << "it was saved a moment ago";
    }

    System system;
};

}  // namespace

TEST_F(SketchEditor, AnAngleWithAParameterBecomesAProfile) {
    DrawAngle();
    Save("ang");

    // The second round repeats the checks after saving and opening the model, so the profile must
    // come from the file. The beam is made in the first round only.
    for (const bool isReopened : {false, true}) {
        EXPECT_NEAR(areaOf("ANG100"), 1700, 0.01) << isReopened;
        EXPECT_NEAR(areaOf("ANG120"), 1900, 0.01) << isReopened;
        if (!isReopened) {
            db_part_s beam;
            beam.profile = "ANG120";
            beam.material = "S235JR";
            beam.group = "3";
            const int id = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
            double weight = 0;
            ASSERT_TRUE(id && std::unique_ptr<coCommonObject_c>(models().GetObject(id))->GetProperty("WEIGHT", weight));
            // 1900 mm² over 2 m at 7850 kg/m³ weigh 29.83 kg.
            EXPECT_NEAR(weight, 1900e-6 * 2 * 7850, 0.01);
            models().CommitChanges();
            ASSERT_TRUE(system.SaveModel());
            system.CloseModel();
            ASSERT_TRUE(system.OpenModel());
        }
    }
}

TEST_F(SketchEditor, AStoredOneIsChangedWithItsParts) {
    DrawAngle();
    Save("ang");
    EXPECT_NEAR(areaOf("ANG"), 1700, 0.01);

    ASSERT_TRUE(edobEditCrossSectionSketch("ANG"));
    ASSERT_TRUE(drive::EditCell(variables, table, 1, "ParameterEquationCol", "150"));
    system.Answer("already has a cross section", 2);
    ASSERT_TRUE(drive::RunAction("SketchSave"));
    EXPECT_NEAR(areaOf("ANG"), 1700, 0.01) << "No";
    system.Answer("already has a cross section", 1);
    ASSERT_TRUE(drive::RunAction("SketchSave"));
    // With the leg at 150 the area is 80·10 + 140·10 = 2200. Answering 2 before left the stored
    // section as it was, and one Undo takes the replacement back.
    EXPECT_NEAR(areaOf("ANG"), 2200, 0.01);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_NEAR(areaOf("ANG"), 1700, 0.01);
}

TEST_F(SketchEditor, PartsKeepTheirSizesWhateverDimensionsASketchShows) {
    DrawAngle();
    Save("ang");
    const auto change = [&](int row, const char* column, const char* value) {
        ASSERT_TRUE(drive::EditCell(variables, table, row, column, value));
        system.Answer("already has a cross section", 1);
        drive::RunAction("SketchSave");
    };
    constexpr const char *isShown = "ParameterVisibility", *yes = "albl__Yes", *no = "albl__No";
    ASSERT_TRUE(edobEditCrossSectionSketch("ANG"));
    change(2, isShown, yes);
    // With a thickness of 10 this would be 1900, so a larger area shows that the 12 in the name is
    // used.
    EXPECT_GT(areaOf("ANG120*12"), 1950);
    change(1, isShown, no);
    // With the leg hidden, the one number left is the thickness, and the leg is 100 as drawn.
    EXPECT_NEAR(areaOf("ANG10"), 1700, 0.01);

    db_part_s part;
    part.profile = "ANG12";
    part.material = "S235JR";
    ASSERT_TRUE(models().CreateBeam(part, {0, 0, 0}, {2000, 0, 0}));
    models().CommitChanges();
    const double area = areaOf("ANG12");
    // Showing the leg again puts it behind the thickness. ANG12 thus still means a thickness of
    // 12, and the beam made above keeps its area.
    change(1, isShown, yes);
    EXPECT_NEAR(areaOf("ANG12"), area, 0.01) << "the leg comes behind the thickness, and is as drawn";
    EXPECT_NEAR(areaOf("ANG10*120"), 1900, 0.01);
    change(2, "ParameterNameCol", "thick");
    EXPECT_NEAR(areaOf("ANG12"), area, 0.01);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_NEAR(areaOf("ANG10*120"), 1900, 0.01);
    // Hiding the thickness would leave the 12 of that beam without a meaning, so the change is
    // refused and names of two numbers go on working.
    change(2, isShown, no);
    EXPECT_NE(drive::Dump("Message 2 dialog").find("and ANG12 has a value for it"), std::string::npos);
    EXPECT_NEAR(areaOf("ANG10*120"), 1900, 0.01);
    // The refused cell is set back first. The leg can then be hidden, as no part has given a value
    // for it.
    change(2, isShown, yes);
    change(1, isShown, no);
    EXPECT_NEAR(areaOf("ANG12"), area, 0.01) << "nobody has another leg";

    db_parameter_s variable;
    // A formula can produce a profile name that no part has yet. The one in the library names
    // ANG12*130, which is enough to keep the leg from being hidden.
    variable.formula = "if (P1 > 2) then \"ANG12*130\" else \"IPE200\" endif";
    change(1, isShown, yes);
    const int id = model::store::Db(model::store::DB_LIBRARY).Insert(variable);
    change(1, isShown, no);
    EXPECT_NEAR(areaOf("ANG10*120"), 1900, 0.01) << "a component may make such parts";
    // The formula is erased before sharing starts, so the next refusal can only be due to sharing.
    ASSERT_TRUE(model::store::Db(model::store::DB_LIBRARY).Erase(id) && models().CreateSharingHandler()->Start("service"));
    change(1, isShown, no);
    EXPECT_NEAR(areaOf("ANG10*120"), 1900, 0.01) << "others may have such parts";
}

TEST_F(SketchEditor, AnImportedOneLeavesPartsTheirSizes) {
    const std::string file = system / "ang.uel";
    const auto show = [](int row, const char* answer) {
        ASSERT_TRUE(edobEditCrossSectionSketch("ANG") && drive::EditCell(variables, table, row, "ParameterVisibility", answer));
    };
    const auto save = [&] {
        system.Answer("already has a cross section", 1);
        ASSERT_TRUE(drive::RunAction("SketchSave") && drive::RunAction("SketchClose"));
    };
    DrawAngle();
    Save("ang");
    show(2, "albl__Yes");  // the leg, then the thickness
    save();
    db_part_s part;
    part.profile = "ANG120*12";
    part.material = "S235JR";
    const int post = models().CreateBeam(part, {0, 0, 0}, {2000, 0, 0});
    models().CommitChanges();
    ASSERT_GT(models().DefineCustomPart("Post", "", {post}, {{0, 0, 0}}, true), 0);
    models().CommitChanges();
    ASSERT_TRUE(dccExportUserConnectionList({"Post"}, file, sysSystemDirectories_c::GetModelDirectory(), true));
    // The two steps take back the custom part and the beam it was made of. With no part left that
    // gives values, the order of the variables may be changed.
    ASSERT_TRUE(drive::RunAction("Undo") && drive::RunAction("Undo"));
    ASSERT_EQ(models().FindDefinition("Post"), 0);
    // Hiding the leg, saving and showing it again moves it to the end, so the model now reads
    // thickness*leg while the exported file reads leg*thickness.
    show(1, "albl__No");
    save();
    show(1, "albl__Yes");  // the other way round
    save();

    part.profile = "ANG12*120";
    const int beam = models().CreateBeam(part, {0, 0, 0}, {2000, 0, 0});
    models().CommitChanges();
    const double area = areaOf("ANG12*120");
    // While the beam exists, the import would turn its 12*120 into a leg of 12, so it fails as a
    // whole and Post isn't defined either. Once the beam is deleted, the same import succeeds and
    // the order of the file holds.
    for (const bool isUsed : {true, false}) {
        bool areProfilesChanged = false;
        EXPECT_EQ(dccImportUserConnections(file, sysSystemDirectories_c::GetModelDirectory(), areProfilesChanged, false, true), !isUsed);
        EXPECT_NEAR(areaOf(isUsed ? "ANG12*120" : "ANG120*12"), area, 0.01);
        EXPECT_EQ(models().FindDefinition("Post") == 0, isUsed) << "it has an ANG120*12";
        const std::string log = system.TakeLog();
        EXPECT_EQ(log.find("ANG Import succeeded") == log.npos, isUsed) << log;
        models().DeleteObject(beam);
        models().CommitChanges();
    }
}

TEST_F(SketchEditor, OneThatOnlyComesWithAComponentLeavesPartsTheirShape) {
    const std::string file = system / "post.uel";
    DrawAngle();
    Save("ang");
    db_part_s part;
    part.profile = "ANG100";
    part.material = "S235JR";
    const int post = models().CreateBeam(part, {0, 0, 0}, {2000, 0, 0});
    models().CommitChanges();
    ASSERT_GT(models().DefineCustomPart("Post", "", {post}, {{0, 0, 0}}, true), 0);
    models().CommitChanges();
    ASSERT_TRUE(dccExportUserConnectionList({"Post"}, file, sysSystemDirectories_c::GetModelDirectory(), true));
    // The file keeps a thickness of 10 while the model's own section gets 12. The name ANG100
    // reads the same in both, but stands for different areas.
    ASSERT_TRUE(edobEditCrossSectionSketch("ANG") && drive::EditCell(variables, table, 2, "ParameterEquationCol", "12"));
    system.Answer("already has a cross section", 1);
    ASSERT_TRUE(drive::RunAction("SketchSave") && drive::RunAction("SketchClose"));
    const double area = areaOf("ANG100");
    ASSERT_GT(area, 1750);

    const int beam = models().CreateBeam(part, {0, 3000, 0}, {2000, 3000, 0});
    models().CommitChanges();
    for (const bool isUsed : {true, false}) {  // by others than the component
        system.TakeLog();
        bool areProfilesChanged = false;
        EXPECT_TRUE(dccImportUserConnections(file, sysSystemDirectories_c::GetModelDirectory(), areProfilesChanged, false, true));
        // The import succeeds both times. With the beam in the model its own section stays and a
        // message says so; without it, the section of the file replaces it and the area is 1700
        // again.
        EXPECT_NEAR(areaOf("ANG100"), isUsed ? area : 1700, 0.01);
        EXPECT_EQ(system.TakeLog().find("keeps its own profiles of these names:\n\nANG") != std::string::npos, isUsed);
        models().DeleteObject(beam);
        models().CommitChanges();
    }
}

TEST_F(SketchEditor, ConstraintsAreAboutLinesOnly) {
    DrawAngle();
    const Ids_t items = models().GetChildren(models().GetCurrentSketch());
    const auto level = std::ranges::find_if(items, [](int id) {  // the system keeps a level line level
        const auto item = models().Sketches().Find(models().GetCurrentSketch(), id);
        return item && item->Record().kind == SKETCH_HORIZONTAL;
    });
    ASSERT_NE(level, items.end());
    system.Run("acmd_create_sketch_item_by_object", "horizontal distance",
               {"obj#" + std::to_string(Line({0, 0, 0}, {0, 100, 0})), "obj#" + std::to_string(*level)});
    // The second object is a constraint, not a line, so the command must leave the list of items
    // as it was.
    EXPECT_EQ(models().GetChildren(models().GetCurrentSketch()), items);
}

TEST_F(SketchEditor, UndoEndsWhereItBegan) {
    DrawAngle();
    const int sketch = models().GetCurrentSketch();
    // A hundred steps are far more than the drawing took. The surplus ones must neither fail nor
    // leave the sketch, and as many steps of redo bring the outline back.
    for (int i = 0; i < 100; ++i) ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(models().GetCurrentSketch(), sketch);
    EXPECT_FALSE(Line({0, 0, 0}, {80, 0, 0}));
    for (int i = 0; i < 100; ++i) ASSERT_TRUE(drive::RunAction("Redo"));
    EXPECT_TRUE(Line({0, 0, 0}, {80, 0, 0}));
}

TEST_F(SketchEditor, UndoDoesNotLeadBackIntoIt) {
    // The column gives the undo list a step older than the sketch, which shows where the second
    // Undo below leads.
    for (const char* line : {"action CreateColumn", "keyin 3000,4000", "action Interrupt"}) Play(line);
    const auto state = [] { return std::tuple(model::store::Db().Ids(DB_PART).size(), areaOf("ANG") > 0, applGetOpenViewIds().size()); };
    const auto before = state();
    DrawAngle();
    Save("ang");
    const auto [parts, isStored, views] = before;
    EXPECT_EQ(state(), std::tuple(parts, true, views));
    ASSERT_TRUE(drive::RunAction("Undo"));
    // The whole session counts as one step, so the first Undo removes the stored profile. The
    // second removes the column instead of stepping through the drawing, and the number of open
    // views shows that the editor stays closed.
    EXPECT_EQ(state(), before);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(state(), std::tuple(parts - 1, false, views));
    ASSERT_TRUE(drive::RunAction("Redo") && drive::RunAction("Redo"));
    EXPECT_EQ(state(), std::tuple(parts, true, views));
}

TEST_F(SketchEditor, ThePickedCrossSectionItselfIsNotDeleted) {
    DrawAngle();
    const int sketch = models().GetCurrentSketch();
    ASSERT_TRUE(drive::SelectTreeRow("diaSketchBrowser", "model_tree", 1'000'000));
    // The first row of the tree stands for the sketch itself, not for one of its lines. Deleting
    // it must leave the outline.
    ASSERT_EQ(selt_get_selected_ids(), Ids_t{sketch});
    drive::RunAction("DeleteSelected");
    EXPECT_TRUE(Line({0, 0, 0}, {80, 0, 0}));
}

TEST_F(SketchEditor, VariablesKeepWhatNobodyTyped) {
    DrawAngle();
    const auto leg = [] { return models().GetParameterRecords(models().GetCurrentSketch()).at(0); };
    ASSERT_TRUE(drive::EditCell(variables, table, 1, "ParameterEquationCol", "=100 + 1/3"));
    // 100.33 is the text that the cell shows for 100 + 1/3. Typing it again, or renaming the
    // variable, must not replace the exact value by the rounded one.
    ASSERT_TRUE(drive::EditCell(variables, table, 1, "ParameterEquationCol", "100.33"));
    ASSERT_TRUE(drive::EditCell(variables, table, 1, "ParameterNameCol", "height"));
    EXPECT_NEAR(std::get<double>(leg().value), 100 + 1. / 3, 1e-6) << "two decimals are shown";
    ASSERT_TRUE(drive::EditCell(variables, table, 2, "ParameterEquationCol", "=height / 10"));
    // The thickness D2 already depends on height, so this would close a circle. It is refused, and
    // the leg keeps its value without a formula.
    ASSERT_TRUE(drive::EditCell(variables, table, 1, "ParameterEquationCol", "=D2 * 10"));
    EXPECT_EQ(std::string(daf_getstatusbartext("main_frame", "status_text_1")), "Formula depends on itself");
    EXPECT_EQ(leg().formula, "");
}

TEST_F(SketchEditor, AFormulaInTheBrowserIsOneStepToUndo) {
    constexpr const char *browser = "diaSketchBrowser", *tree = "model_tree";
    DrawAngle();
    const int sketch = models().GetCurrentSketch();
    const auto thickness = [&] { return models().Sketches().Find(sketch, models().GetParameterRecords(sketch).at(1).id)->Record(); };
    int edited = 0;
    // Several rows read "Value", so each is selected in turn until the selection is the thickness.
    // Rows are opened on the way, as those below a closed one may not be there yet.
    for (int row = 1'000'000; row < 1'000'300 && !edited; ++row) {
        drive::OpenTreeRow(browser, tree, row, true);
        const diaCurrentDialogScope_c current{browser};
        std::string text;
        if (dad_treegetrow(tree, 0, row, FNK_BY_KEY, &text) != FNK_ERROR_OK || text != "Value" || !drive::SelectTreeRow(browser, tree, row))
            continue;
        if (selt_get_selected_ids() == Ids_t{thickness().id}) edited = row;
    }
    ASSERT_TRUE(drive::EditTreeRow(browser, tree, edited, "Value = leg / 5"));
    EXPECT_EQ(thickness().formula, "leg / 5");
    // The leg is 100, so leg / 5 gives 20. A single Undo has to take back both the formula and the
    // value that followed from it.
    EXPECT_NEAR(thickness().value, 20, 1e-6);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(thickness().formula, "");
    EXPECT_NEAR(thickness().value, 10, 1e-6);
}

TEST_F(SketchEditor, TheNextChamferIsAsItsDialogSays) {
    constexpr char dialog[] = "diaSketchChamferDialogNew";
    ASSERT_TRUE(drive::RunAction("SketchParametricCrossSection"));
    Draw({"0,0", "800,0", "800,500", "0,500", "0,0", "0,0"});
    ASSERT_TRUE(drive::DoubleClickToolButton("qz_sketching_toolbar", "SketchChamfer"));
    ASSERT_TRUE(drive::Choose(dialog, "chamfer_type", "Rounding"));
    EXPECT_FALSE(drive::Type(dialog, "proCHAMFER_Y", "5")) << "a rounding has only a radius";
    ASSERT_TRUE(drive::Type(dialog, "proCHAMFER_X", "40"));
    system.Press(dialog, "ok");

    Play("action Interrupt");
    const std::string lines[] = {std::to_string(Line({0, 0, 0}, {800, 0, 0})), std::to_string(Line({800, 0, 0}, {800, 500, 0}))};
    system.Run("acmd_create_sketch_item_by_object", "chamfer", {"obj#" + lines[0], "obj#" + lines[1]});
    std::string chamfers;
    for (const int id : models().GetChildren(models().GetCurrentSketch()))
        if (const auto item = models().Sketches().Find(models().GetCurrentSketch(), id); item && item->Record().kind == SKETCH_CHAMFER)
            chamfers += tools::FormatText("%g %g", item->Record().points[0].x, item->Record().points[0].y);
    // The numbers of all chamfers are run together without a separator, so this text also shows
    // that there is exactly one.
    EXPECT_EQ(chamfers, "20 40");
}

TEST_F(SketchEditor, ATubeKeepsItsBoreInTheMiddleAndHolesNeedRoom) {
    ASSERT_TRUE(drive::RunAction("SketchParametricCrossSection"));
    const int sketch = models().GetCurrentSketch();
    // Both circles have their centre at 50, 50. The second points lie 40 and 36 above it, which
    // are the outer radius and that of the bore.
    for (const char* line : {"action SketchCircle", "keyin 50,50", "keyin 50,90", "keyin 50,50", "keyin 50,86", "action Interrupt"})
        Play(line);
    for (const int id : models().GetChildren(sketch))
        if (models().Sketches().GetItemType(id) == SKETCH_CIRCLE)
            system.Run("acmd_create_sketch_item_by_object", "radius", {"obj#" + std::to_string(id)});
    // Something has to be selected when the editor closes, or the check for an empty selection
    // after Save would prove nothing.
    ASSERT_TRUE(drive::SelectRows(variables, table, {1}));
    Save("tube");
    EXPECT_TRUE(selt_get_selected_ids().empty()) << "what is gone is not selected";
    const model::ProfileOutline_s outline = models().GetProfileOutline("TUBE20*18");
    ASSERT_EQ(outline.holes.size(), 1u);
    geometry::Extrema_c outer, hole;
    for (const Vector_c& p : outline.outer) outer.Add(p);
    for (const Vector_c& p : outline.holes[0]) hole.Add(p);
    // The two corners of a box add up to twice its centre, so equal sums mean that the hole is
    // still in the middle.
    EXPECT_LT(geometry::Distance(outer.min + outer.max, hole.min + hole.max), 0.01);
    // A bore of radius 18 fills a square with sides of 36, whose diagonal is 36·√2, about 50.9.
    EXPECT_NEAR(geometry::Distance(hole.min, hole.max), 36 * std::sqrt(2), 0.1);
    EXPECT_FALSE(catalogs::ProfileCatalogs_i::Get()->GetProfileManager()->IsValidProfileName("TUBE18*20")) << "the hole would be outside";
}

TEST_F(SketchEditor, FiguresAreCopiedAndMovedAndUndoShowsInTheVariables) {
    ASSERT_TRUE(drive::RunAction("SketchParametricCrossSection"));
    const int sketch = models().GetCurrentSketch();
    const auto circles = [&] {
        std::string told;
        for (const int id : models().GetChildren(sketch))
            if (const auto item = models().Sketches().Find(sketch, id); item->Record().kind == SKETCH_CIRCLE)
                told += tools::FormatText("%.0f,%.0f ", item->Record().points[0].x, item->Record().points[0].y);
        return told;
    };
    for (const char* line : {"action SketchCircle", "keyin 50,50", "keyin 50,70", "action Interrupt"}) Play(line);
    const auto items = models().GetChildren(sketch);
    const int circle = *std::ranges::find_if(items, [](int id) { return models().Sketches().GetItemType(id) == SKETCH_CIRCLE; });
    Play("objects " + std::to_string(circle));
    for (const char* line : {"action Copy", "keyin 0,0", "keyin 30,0", "action Interrupt"}) Play(line);
    EXPECT_EQ(circles(), "50,50 80,50 ");
    // The circle is selected anew by its id, so Move acts on the original and the copy at 80, 50
    // stays where it is.
    Play("objects " + std::to_string(circle));
    for (const char* line : {"action Move", "keyin 0,0", "keyin 0,-20", "action Interrupt"}) Play(line);
    EXPECT_EQ(circles(), "50,30 80,50 ");

    system.Run("acmd_create_sketch_item_by_object", "radius", {"obj#" + std::to_string(circle)});
    ASSERT_TRUE(drive::EditCell(variables, table, 1, "ParameterEquationCol", "12"));
    EXPECT_NE(drive::Dump(variables).find("12.00"), std::string::npos);
    // The table must follow undo and redo by itself: nothing here opens it again between the
    // steps.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(drive::Dump(variables).find("12.00"), std::string::npos) << drive::Dump(variables);
    ASSERT_TRUE(drive::RunAction("Redo"));
    EXPECT_NE(drive::Dump(variables).find("12.00"), std::string::npos);
}

TEST_F(SketchEditor, UndoTakesAFigureFromTheViewAndTheBrowser) {
    ASSERT_TRUE(drive::RunAction("SketchParametricCrossSection"));
    const std::string view = applGetViewFirstWindowName(applGetOpenViewIds().back());
    // The world is named by the part of the window name before the blank, so "View_01 window_1"
    // would give "View_01". The editor's view was opened last, hence back().
    dxkworld_s* const drawn = dxw_findworld(view.substr(0, view.find(' ')).c_str());
    const auto shown = [drawn] { return lineara::Dump(drawn) + drive::Dump("diaSketchBrowser"); };
    for (const char* line : {"action SketchCircle", "keyin 50,50", "keyin 50,70", "action Interrupt"}) Play(line);
    // The branch is opened before the first dump, so that the rows of new figures show up in the
    // later ones.
    Play("tree diaSketchBrowser model_tree open \"Cross section/Its objects\"");
    const std::string before = shown();
    for (const char* line : {"action SketchCircle", "keyin 150,50", "keyin 150,70", "action Interrupt"}) Play(line);
    EXPECT_NE(shown(), before);
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(shown(), before);
}

TEST_F(SketchEditor, AnAngleIsThatOfItsCorner) {
    ASSERT_TRUE(drive::RunAction("SketchParametricCrossSection"));
    Draw({"0,0", "100,0", "0,100", "0,0", "0,0"});
    const std::string level = std::to_string(Line({0, 0, 0}, {100, 0, 0})), slope = std::to_string(Line({100, 0, 0}, {0, 100, 0}));
    system.Run("acmd_create_sketch_item_by_object", "angle", {"obj#" + level, "obj#" + slope});
    // The level line and the slope meet at 100, 0, where the legs of 100 and 100 make 45 degrees.
    // Going by the directions in which the lines were drawn would give 135.
    EXPECT_NEAR(std::get<double>(models().GetParameterRecords(models().GetCurrentSketch()).at(0).value), 45, 1e-6);
}
