// A profile that changes along the part: drawn as a cross section, given variables and a name, used by a beam, taken to another model.

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "catalogs/components/package_exchange.h"
#include "catalogs/components/user_connections.h"
#include "catalogs/profiles/profile_export.h"
#include "catalogs/profiles/profile_import.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/sketch_editor.h"
#include "corpa/model/sketches.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "dialogs/model/model_list.h"
#include "fundora/directory.h"
#include "indexa/profile_manager.h"
#include "shell/script/appl_model_summary.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char editor[] = "diaProfileEditor", table[] = "diaParameterTableTable", catalogDialog[] = "diaModifyProfileDialog",
               tree[] = "treeProfileControl";

// Asked for anew at each call, so that no test holds on to a manager while it closes one model and
// opens another.
catalogs::ProfileManager_i& profiles() { return *catalogs::ProfileCatalogs_i::Get()->GetProfileManager(); }

// Each test starts in a new model and makes its profile as a user would, through actions and
// dialogs. MakeTaper leaves the editor open, so a test has to close it itself and say what becomes
// of unsaved changes.
class ParametricProfile : public testing::Test {
protected:
    ParametricProfile() { system.NewModel(); }

    static void Play(const std::string& line) {
        EXPECT_TRUE(vgRunScriptLine(line.c_str(), [](const char*) {})) << line;
    }
    // Looks through the current sketch for the line between the two points, in either direction
    // and within 0.01, and puts a distance on it. Without such a line the test fails but goes on.
    void Dimension(Vector_c a, Vector_c b) {
        for (const int id : models().GetChildren(models().GetCurrentSketch())) {
            const auto item = models().Sketches().Find(models().GetCurrentSketch(), id);
            if (!item || item->Record().kind != SKETCH_LINE) continue;
            const auto& p = item->Record().points;
            const auto isAt = [](const Vector_c& u, const Vector_c& v) { return std::hypot(u.x - v.x, u.y - v.y) < 0.01; };
            if ((isAt(p[0], a) && isAt(p[1], b)) || (isAt(p[0], b) && isAt(p[1], a)))
                return system.Run("acmd_create_sketch_item_by_object", "distance", {"obj#" + std::to_string(id)});
        }
        ADD_FAILURE();
    }
    void SketchRectangle() {  // BAR: h 100, b 50
        ASSERT_TRUE(drive::RunAction("SketchParametricCrossSection"));
        ASSERT_TRUE(drive::RunAction("SketchLines"));
        for (const char* corner : {"0,0", "50,0", "50,100", "0,100", "0,0", "0,0"}) Play(std::string("keyin ") + corner);
        Play("action Interrupt");
        // The order decides the rows of the parameter table: the upright side comes first and is
        // named h in row 1, the level one becomes b in row 2.
        Dimension({0, 0, 0}, {0, 100, 0});
        Dimension({0, 0, 0}, {50, 0, 0});
        ASSERT_TRUE(drive::EditCell("dobSketchParameterTableDialog", "dobParameterTable", 1, "ParameterNameCol", "h"));
        ASSERT_TRUE(drive::EditCell("dobSketchParameterTableDialog", "dobParameterTable", 2, "ParameterNameCol", "b"));
        ASSERT_TRUE(drive::RunAction("SketchSave"));
        ASSERT_TRUE(drive::Type("diaCrossSectionSketchDialog", "CrossSectionName", "bar"));
        system.Press("diaCrossSectionSketchDialog", "ok");
        ASSERT_TRUE(drive::RunAction("SketchClose"));
    }
    // Finds a variable's row by its name, counting from 1; 0 means that there is none and that a
    // failure has been noted.
    static int Row(const char* name) {
        // The table calls name no dialog and work on the current one, so the editor has to be that
        // while they run.
        const diaCurrentDialogScope_c scope{editor};
        // The row is filled in through its bare address, so the order and sizes of these fields
        // have to agree with the columns of the table.
        struct {
            char name[128], label[128], equation[1024], value[1024], type[128];
            int32_t valueType, visible;
        } row;
        // Both numbers go in by address, so they are set again before every call.
        for (int i = 1, key = 0, at = 1; dad_tablegetrow(table, &key, &at, &row); at = ++i, key = 0)
            if (!strcmp(row.name, name)) return i;
        ADD_FAILURE() << name << "\n" << drive::Dump(editor);
        return 0;
    }
    static void Set(const char* name, const char* column, const char* value) {
        EXPECT_TRUE(drive::EditCell(editor, table, Row(name), column, value)) << name << "\n" << drive::Dump(editor);
    }
    void MakeTaper() {  // TAPER h1*h2, as wide as P1, flush at the top
        SketchRectangle();
        ASSERT_TRUE(drive::RunAction("OpenProfileEditorFromMenu"));
        ASSERT_TRUE(drive::Choose("diaProfileEditorStartFromMenuDialog", "CrossSectionNamesOM", "BAR"));
        system.Press("diaProfileEditorStartFromMenuDialog", "ok");
        ASSERT_TRUE(diaProfileIsCrossSectionEditOpen());
        system.Press(editor, "add_variable");
        Set("P1", "ParameterEquationCol", "60");
        Set("P1", "ParameterVisibility", "albl__No");
        // The width goes down a chain, from P1 to CS1.b and from there to CS2.b. One change of P1
        // therefore widens both ends alike.
        Set("CS1.b", "ParameterEquationCol", "=P1");
        Set("CS2.b", "ParameterEquationCol", "=CS1.b");
        Set("CS2.VerPos", "ParameterEquationCol", "Top");
        system.Press(editor, "save_as");
        // The answer has to be ready before the button raises its message. The name with a digit
        // is turned down with it, and then the one of letters alone is accepted.
        system.Answer("letters", 1);
        drive::Type("diaProfileDefinitionSaveDialog", "csname", "taper2");
        drive::PressButton("diaProfileDefinitionSaveDialog", "ok");
        drive::Type("diaProfileDefinitionSaveDialog", "csname", "taper");
        system.Press("diaProfileDefinitionSaveDialog", "ok");
        EXPECT_TRUE(diaProfileIsCrossSectionEditOpen());
    }

    System system;
};

}  // namespace

TEST_F(ParametricProfile, ATaperedOneIsMadeUsedAndChanged) {
    MakeTaper();
    // Answer 2 lets unsaved changes go and answer 1 saves them, as the loop further down shows.
    system.Answer("Save the profile", 2);
    system.Press(editor, "close");
    ASSERT_FALSE(diaProfileIsCrossSectionEditOpen());
    EXPECT_FALSE(profiles().IsValidProfileName("UNNAMED"));
    EXPECT_TRUE(model::store::Db(model::store::DB_MODEL).Ids(DB_PART).empty()) << "the preview is gone";

    db_part_s beam;
    beam.profile = "TAPER400*200";
    beam.material = "S235JR";
    beam.group = "3";
    const int id = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
    double weight = 0;
    const auto weigh = [&] {
        // Fetches the object anew for each weighing, so that a changed profile shows at once; the
        // pointer deletes it afterwards. Without the property the weight counts as 0.
        return std::unique_ptr<coCommonObject_c>(models().GetObject(id))->GetProperty("WEIGHT", weight) ? weight : 0;
    };
    ASSERT_TRUE(id);
    // The height falls evenly from 400 to 200, on average 0.3 m. With 0.06 m of width and 2 m of
    // length that makes 282.6 kg.
    EXPECT_NEAR(weigh(), 0.3 * 0.06 * 2 * 7850, 0.01);
    models().CommitChanges();

    // Wider, by the one variable; a change that is not saved goes.
    for (const bool isSaved : {false, true}) {
        // The unsaved pass comes first and has to leave 282.6 kg; the saved one then gives 0.3 *
        // 0.08 * 2 * 7850 = 376.8 kg. The beam itself is never touched, it follows its profile.
        ASSERT_TRUE(diaProfileEditorOpen("TAPER"));
        Set("P1", "ParameterEquationCol", "80");
        system.Answer("Save the profile", isSaved ? 1 : 2);
        system.Press(editor, "close");
        EXPECT_NEAR(weigh(), 0.3 * (isSaved ? 0.08 : 0.06) * 2 * 7850, 0.01);
    }
    // One step back has to remove the beam, although the editor has been opened and closed twice
    // since it was made.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_FALSE(models().GetObjectType(id));
    ASSERT_TRUE(diaProfileEditorOpen("TAPER"));
    // Opens and saves between undo and redo, which would fail if the editor's own objects counted
    // as a new step.
    system.Answer("Save the profile", 1);
    system.Press(editor, "close");
    ASSERT_TRUE(drive::RunAction("Redo"));
    EXPECT_TRUE(models().GetObjectType(id)) << "the preview is no step of the user's";
    ASSERT_TRUE(diaProfileEditorOpen("TAPER"));
    // While the editor is open the database has two parts, the beam and the preview. The summary
    // must not show the preview, and a model saved in this state has to open with the beam alone.
    EXPECT_EQ(model::store::Db().Ids(DB_PART).size(), 2u);
    EXPECT_EQ(applGetModelSummary().find("PREVIEW"), std::string::npos);
    ASSERT_TRUE(system.SaveModel()) << "as the automatic save does, and plug-ins may";
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(model::store::Db().Ids(DB_PART), Ids_t{id}) << "the preview is no part to make";
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*200", 1), 200 * 80, 0.1);
}

TEST_F(ParametricProfile, TheCatalogsDialogsKnowItsOwnSizes) {
    MakeTaper();
    system.Answer("Save the profile", 1);
    system.Press(editor, "close");
    // The areas at both ends: place 0 belongs to the first height in the name and place 1 to the
    // second.
    const auto areas = [] {
        return std::pair(profiles().GetCrossSectionArea("TAPER400*200", 0), profiles().GetCrossSectionArea("TAPER400*200", 1));
    };
    const auto before = areas();
    Play("action ProfileCatalog");
    Play("tree diaModifyProfileDialog treeProfileControl select \"Other profiles/TAPER\"");
    // Updating and then leaving the catalog must not change a profile whose sizes come from its
    // own variables.
    system.Press(catalogDialog, "butUpdate");
    system.Answer("folder", 1);
    system.Press(catalogDialog, "cancel");
    EXPECT_EQ(areas(), before);

    constexpr char part[] = "part_attrib", chooser[] = "diaSelectProfileDialog";
    Play("action PartProperties");
    drive::Type(part, "profile", "TAPER400*200");
    system.Press(part, "select_prof");
    // The second row is the second height, so the chosen name changes from 400*200 to 400*150.
    ASSERT_TRUE(drive::EditCell(chooser, "tableGeometricalProperties", 2, "colGeometryValue", "150")) << drive::Dump(chooser);
    system.Press(chooser, "ok");
    EXPECT_EQ(drive::Text(part, "profile"), "TAPER400*150");
    system.Press(part, "select_prof");
    Play("tree diaSelectProfileDialog treeProfileControl activate \"I profiles/HEA/HEA240\"");
    EXPECT_EQ(drive::Text(part, "profile"), "HEA240") << "as by a double click";
    system.Press(part, "cancel");
}

TEST_F(ParametricProfile, ItsNamesGoOnTellingTheSameSizes) {
    MakeTaper();
    db_part_s beam;
    beam.profile = "TAPER400*200";
    beam.material = "S235JR";
    const int id = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
    models().CommitChanges();
    // Swaps what the second number in a name means: so far the height at the far end, from now on
    // the width.
    Set("P1", "ParameterVisibility", "albl__Yes");
    Set("CS2.h", "ParameterVisibility", "albl__No");
    system.Press(editor, "save");
    EXPECT_NE(drive::Dump("Message 2 dialog").find("from CS2.h on, and TAPER400*200 has values"), std::string::npos) << drive::Dump(editor);
    // With the beam gone no part uses a name in the old sense, and the same save goes through.
    ASSERT_TRUE(models().DeleteObject(id));
    models().CommitChanges();
    system.Press(editor, "save");
    system.Answer("Save the profile", 1);
    system.Press(editor, "close");
    ASSERT_FALSE(diaProfileIsCrossSectionEditOpen());
    // 70 is now the width, and the hidden height of the far end stays at the 100 of the sketch.
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*70", 1), 100 * 70, 0.1) << "nobody has had the old names";
}

TEST_F(ParametricProfile, AnImportedOneLeavesPartsTheirSizes) {
    MakeTaper();
    const std::string file = system / "taper.uel";
    ASSERT_TRUE(dpmProfileExport_c(&profiles()).ExportProfile(file, "TAPER"));
    // The exported file still has the old meaning of the names while the catalog gets the new one,
    // so the two disagree about TAPER400*70.
    Set("P1", "ParameterVisibility", "albl__Yes");
    Set("CS2.h", "ParameterVisibility", "albl__No");
    system.Press(editor, "save");
    system.Press(editor, "close");
    db_part_s beam;
    beam.profile = "TAPER400*70";
    beam.material = "S235JR";
    ASSERT_TRUE(models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0}));
    models().CommitChanges();
    // The plain import has to come first, as it is refused and leaves the width of 70. Following
    // the others then puts the file's definition in place, where 70 is a height again and the
    // width is 60.
    for (const bool isOfOthers : {false, true}) {  // who share the model: all have the same catalog
        dpmProfileImport_c import(&profiles(), {}, diaImportReplace);
        if (isOfOthers) import.FollowOthers();
        ASSERT_TRUE(import.AddFile(file));
        EXPECT_EQ(import.Import(import.GetSelections()), isOfOthers);
        EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*70", 0), 400 * (isOfOthers ? 60 : 70), 0.1);
    }
}

TEST_F(ParametricProfile, ItGoesAlongWithComponents) {
    MakeTaper();
    const std::string file = system / "post.uel";
    db_part_s beam;
    beam.profile = "TAPER400*200";
    beam.material = "S235JR";
    const int post = models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0});
    models().CommitChanges();
    ASSERT_GT(models().DefineCustomPart("Post", "", {post}, {{0, 0, 0}}, true), 0);
    models().CommitChanges();
    ASSERT_TRUE(dccExportUserConnectionList({"Post"}, file, sysSystemDirectories_c::GetModelDirectory(), true));
    // Takes back the definition and the beam, one step each. No part then uses the old names, so
    // the editor can save the swapped meaning.
    ASSERT_TRUE(drive::RunAction("Undo") && drive::RunAction("Undo"));
    Set("P1", "ParameterVisibility", "albl__Yes");
    Set("CS2.h", "ParameterVisibility", "albl__No");
    system.Press(editor, "save");
    system.Press(editor, "close");
    beam.profile = "TAPER400*70";
    ASSERT_TRUE(models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0}));
    models().CommitChanges();
    const auto import = [&] {
        bool areProfilesChanged = false;
        return dccImportUserConnections(file, sysSystemDirectories_c::GetModelDirectory(), areProfilesChanged, false, true);
    };
    // Both have to be false: the import refuses, and it leaves no half-made component behind.
    EXPECT_FALSE(import() || models().FindDefinition("Post")) << "it would be 200 mm wide";
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*70", 0), 400 * 70, 0.1);
    system.CloseModel();

    system.NewModel("other");
    EXPECT_TRUE(import() && models().FindDefinition("Post"));
    EXPECT_EQ(system.TakeLog().find("lack what the imported components need"), std::string::npos);
    // In a model without such a profile the component brings its own, with the exported width of
    // 60.
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*200", 1), 200 * 60, 0.1);

    // The model's own parts keep their shape, and the user learns that the component gets it, too.
    constexpr char told[] = "keeps its own profiles of these names:\n\nTAPER";
    EXPECT_TRUE(import());
    EXPECT_EQ(system.TakeLog().find(told), std::string::npos) << "it is the same";
    ASSERT_TRUE(diaProfileEditorOpen("TAPER"));
    Set("P1", "ParameterEquationCol", "90");
    system.Answer("Save the profile", 1);
    system.Press(editor, "close");
    EXPECT_TRUE(import());
    // The width stays at the model's own 90 and does not go back to the 60 of the file.
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*200", 1), 200 * 90, 0.1);
    EXPECT_NE(system.TakeLog().find(told), std::string::npos);
}

TEST_F(ParametricProfile, ItsSketchStaysAsLongAsItDoes) {
    MakeTaper();
    system.Answer("Save the profile", 2);
    system.Press(editor, "close");
    // The sketch can go only after the profile that is built from it. The refused deletion has to
    // leave the areas as they were, and once TAPER is deleted the same call succeeds.
    EXPECT_FALSE(dia_delete_user_joint("BAR"));
    EXPECT_NE(drive::Dump("Message 2 dialog").find("BAR was not deleted: profiles consist of it"), std::string::npos);
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*200", 1), 200 * 60, 0.1);
    ASSERT_TRUE(profiles().DeleteProfile("TAPER"));
    EXPECT_TRUE(dia_delete_user_joint("BAR"));
    EXPECT_FALSE(profiles().IsValidProfileName("BAR"));
}

TEST_F(ParametricProfile, ItReachesTheOthersOfASharedModel) {
    namespace fs = std::filesystem;
    const std::string shared = system / "shared/" + db_get_jobname().name;
    ASSERT_TRUE(drive::RunAction("ComponentCatalog"));  // which writes its folders into the model
    for (const char* folder : {"shared", "udo"}) fs::create_directories(system / folder);
    // Both answers are laid ready before the command that asks for them.
    system.Answer("No sharing service is installed", 1);
    drive::AnswerFile("Folder for shared models", system / "shared");
    system.Run("acmdLaunchModelSharingActions", "start");
    MakeTaper();
    system.Answer("Save the profile", 2);
    system.Press(editor, "close");
    db_part_s beam;
    beam.profile = "TAPER400*200";
    beam.material = "S235JR";
    ASSERT_TRUE(models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0}));
    models().CommitChanges();
    // Written out twice in a row: the first time makes the packet, the second has nothing to tell
    // and must not make another.
    for (int i = 0; i < 2; ++i) system.Run("acmdSynchronizationWriteOutCB");
    EXPECT_TRUE(fs::exists(shared + "/packets/00001")) << system.TakeLog();
    EXPECT_FALSE(fs::exists(shared + "/packets/00002")) << "nothing has changed";

    system.CloseModel();
    // Joins from a folder of its own, as a second user would, and has to receive the beam together
    // with its profile.
    diaSetModelsFolder(system / "udo");
    drive::AnswerFile("Folder of the shared model", shared);
    system.Run("acmdLaunchModelSharingActions", "join");
    EXPECT_EQ(model::store::Db().Ids(DB_PART).size(), 1u) << system.TakeLog();
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*200", 1), 200 * 60, 0.1);
    system.Run("acmdSynchronizationWriteOutCB");
    EXPECT_FALSE(fs::exists(shared + "/packets/00002")) << "it is no change of his";

    ASSERT_TRUE(diaProfileEditorOpen("TAPER"));
    Set("P1", "ParameterEquationCol", "80");
    system.Answer("Save the profile", 1);
    system.Press(editor, "close");
    // Three corners make a triangle with legs of 200 and 100, thus an area of 200 * 100 / 2 =
    // 10000, which is checked after reading in.
    for (const auto& [number, x, y] : {std::tuple(1, 0.0, 0.0), {2, 200.0, 0.0}, {3, 0.0, 100.0}})
        profiles().AddUserProfilePoint({"OWN1", number, x, y, 0, 0, 0});
    beam.profile = "OWN1";
    // The points are added one by one before this call, and the beam comes after it because it
    // needs the finished profile.
    ASSERT_TRUE(profiles().UpdateUserProfiles() && models().CreateBeam(beam, {0, 0, 0}, {2000, 0, 0}));
    models().CommitChanges();
    system.Run("acmdSynchronizationWriteOutCB");
    EXPECT_TRUE(fs::exists(shared + "/packets/00002")) << system.TakeLog();
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    system.Run("acmdSynchronizationReadInCB");
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*200", 1), 200 * 80, 0.1) << system.TakeLog();
    EXPECT_NEAR(profiles().GetCrossSectionArea("OWN1", 0), 10000, 1e-6) << "drawn, not sketched";
    // What has just been read in must not be sent out again as a change.
    system.Run("acmdSynchronizationWriteOutCB");
    EXPECT_FALSE(fs::exists(shared + "/packets/00003"));
}

TEST_F(ParametricProfile, ItGoesToAnotherModelWithItsSketch) {
    MakeTaper();
    system.Answer("Save the profile", 2);
    system.Press(editor, "close");
    const std::string file = system / "taper.uel";
    const auto select = [](const char* name) {
        int row = 0;
        {
            // The search names no dialog and needs this scope; the inner block ends it before the
            // row is selected by way of the dialog's name.
            const diaCurrentDialogScope_c scope{catalogDialog};
            row = dad_treefindrow(tree, name);
        }
        EXPECT_TRUE(drive::SelectTreeRow(catalogDialog, tree, row)) << name;
    };
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    select("TAPER");
    drive::AnswerFile("", file);
    ASSERT_FALSE(drive::OpenPopup(catalogDialog, tree).empty());
    ASSERT_TRUE(drive::ChoosePopup("ExportSelected"));
    system.Press(catalogDialog, "cancel");
    system.CloseModel();

    system.NewModel("other");
    // Neither the profile nor its sketch is here yet, so what is found later came out of the file.
    ASSERT_FALSE(profiles().IsValidProfileName("TAPER") || profiles().IsValidProfileName("BAR"));
    const auto import = [&](const char* decision) {
        drive::AnswerFile("", file);
        system.Press(catalogDialog, "butImport");
        // Both rows are selected before the decision is pressed, so it holds for the two of them.
        EXPECT_TRUE(drive::SelectRows("diaProfileConflictHandling", "ProfileTable", {1, 2})) << drive::Dump("diaProfileConflictHandling");
        system.Press("diaProfileConflictHandling", decision);
        system.Press("diaProfileConflictHandling", "butContinue");
    };
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    import("butReplace");
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*200", 0), 400 * 60, 0.1);
    EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*200", 1), 200 * 60, 0.1);
    system.Press(catalogDialog, "ok");
    system.Press("diaProfileDatabaseSave", "butYes");

    // What is there stays or is replaced, as the user says.
    for (const bool isReplaced : {false, true}) {
        ASSERT_TRUE(diaProfileEditorOpen("TAPER"));
        // Sets the width apart from the 60 in the file, so that the area tells which one has won:
        // 400 * 90 = 36000 if the model's own stays, 400 * 60 = 24000 if it is replaced.
        Set("P1", "ParameterEquationCol", "90");
        system.Answer("Save the profile", 1);
        system.Press(editor, "close");
        ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
        import(isReplaced ? "butReplace" : "butLeave");
        EXPECT_NEAR(profiles().GetCrossSectionArea("TAPER400*200", 0), 400 * (isReplaced ? 60 : 90), 0.1);
        system.Press(catalogDialog, "ok");
        // The question about saving need not come up in both passes, so it is answered only where
        // it is shown.
        if (diaIsDialogDisplayed("diaProfileDatabaseSave")) system.Press("diaProfileDatabaseSave", "butYes");
    }
}
