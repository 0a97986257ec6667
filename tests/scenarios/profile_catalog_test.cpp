// A girder gets its profile from the catalog, and the catalog a profile of the user's own.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "analysis/loads/current_load_group.h"
#include "analysis/loads/load_groups.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "catalogs/profiles/profile_export.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "indexa/files.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char chooser[] = "diaSelectProfileDialog", modify[] = "diaModifyProfileDialog", beam[] = "part_attrib",
               tree[] = "treeProfileControl";

// Fetches the manager anew on each call, so a test that closes one model and opens another never
// holds on to a reference from before.
catalogs::ProfileManager_i& profiles() { return *catalogs::ProfileCatalogs_i::Get()->GetProfileManager(); }

// gtest builds a new fixture for each test, so each one starts with its own System and a fresh
// model. The helpers work on dialogs by name. They report trouble through non-fatal expectations,
// so a test runs on after a failed selection or cell edit, and the dialog dump in the message
// shows where it stood.
class ProfileCatalog : public testing::Test {
protected:
    ProfileCatalog() { system.NewModel(); }

    // The tree call takes no dialog, so the scope makes the given one current until the return.
    // Callers also use the key as a truth value: 0 stands for a text that the tree doesn't show.
    static int Row(const char* dialog, const char* text) {
        const diaCurrentDialogScope_c scope{dialog};
        return dad_treefindrow(tree, text);
    }
    static void SelectRow(const char* dialog, const char* text) {
        EXPECT_TRUE(drive::SelectTreeRow(dialog, tree, Row(dialog, text))) << text << "\n" << drive::Dump(dialog);
    }
    // Leaves two dialogs open, the chooser and the part dialog it was called from. A test has to
    // close both, the chooser first.
    void OpenSelection() {
        drive::RunAction("PartProperties");
        system.Press(beam, "select_prof");
    }
    // The cell of a property, by its symbol.
    static void SetValue(const char* dialog, const char* symbol, const char* value) {
        // The table calls below look in the current dialog, so this scope has to live as long as
        // the loop.
        const diaCurrentDialogScope_c scope{dialog};
        struct {
            char name[64], symbol[32], value[256], unit[32];
        } row;
        // The call takes key and position by address, so both are set afresh for each row, while i
        // keeps the row number that EditCell needs. The loop ends when there is no further row.
        for (int i = 1, key = 0, at = 1; dad_tablegetrow("tableGeometricalProperties", &key, &at, &row); at = ++i, key = 0)
            if (!strcmp(row.symbol, symbol)) {
                EXPECT_TRUE(drive::EditCell(dialog, "tableGeometricalProperties", i, "colGeometryValue", value)) << drive::Dump(dialog);
                return;
            }
        // Reached only when no row has the symbol, since a match returns from within the loop.
        ADD_FAILURE() << symbol << "\n" << drive::Dump(dialog);
    }

    System system;
};

}  // namespace

TEST_F(ProfileCatalog, AProfileIsChosenFromTheTree) {
    OpenSelection();
    // The chooser opens on the profile that the part dialog already shows.
    EXPECT_EQ(drive::Text(chooser, "txtFldProfileName"), drive::Text(beam, "profile"));
    SelectRow(chooser, "IPE300");
    EXPECT_NE(drive::Dump(chooser).find("5381.2 mm²"), std::string::npos) << "its area\n" << drive::Dump(chooser);
    system.Press(chooser, "ok");
    EXPECT_FALSE(diaIsDialogDisplayed(chooser));
    EXPECT_EQ(drive::Text(beam, "profile"), "IPE300");

    // A parametric one gets its dimensions in the table.
    system.Press(beam, "select_prof");
    SelectRow(chooser, "HI");
    // Only h is typed. The 10, 15 and 300 in the name come from the values that the form brings
    // along, so the name expected below also checks that these stay as they were.
    SetValue(chooser, "h", "450");
    EXPECT_EQ(drive::Text(chooser, "txtFldProfileName"), "HI450-10-15*300");
    // Apply hands the profile to the part dialog but keeps the chooser open, which the filter
    // steps below depend on.
    system.Press(chooser, "butApply");
    EXPECT_EQ(drive::Text(beam, "profile"), "HI450-10-15*300");

    // The filter leaves the rules that still have profiles.
    drive::Type(chooser, "txtFldFilterString", "UPN1");
    system.Press(chooser, "butFilter");
    EXPECT_TRUE(Row(chooser, "UPN100"));
    EXPECT_FALSE(Row(chooser, "UPN200") || Row(chooser, "IPE300") || Row(chooser, diaGetLabelText("albl_I_profiles")));
    SelectRow(chooser, "UPN100");
    // IPE300 is in this list because it was accepted with ok earlier in the test. Choosing it has
    // to win over UPN100, which was selected in the tree just before.
    EXPECT_TRUE(drive::Choose(chooser, "optMnuLastUsedProfileNames", "IPE300"));
    system.Press(chooser, "butApply");
    EXPECT_EQ(drive::Text(beam, "profile"), "IPE300") << "as it is shown, though the tree leaves it out";
    system.Press(chooser, "cancel");

    // The last ones are at hand.
    system.Press(beam, "select_prof");
    EXPECT_TRUE(Row(chooser, "IPE300")) << "the filter is gone";
    EXPECT_TRUE(drive::Choose(chooser, "optMnuLastUsedProfileNames", "IPE300"));
    system.Press(chooser, "ok");
    EXPECT_EQ(drive::Text(beam, "profile"), "IPE300");
    system.Press(beam, "cancel");
}

TEST_F(ProfileCatalog, LookingAtProfilesAndSavingLeaveWhatCanBeRedone) {
    db_part_s part;
    part.profile = "HEA300";
    part.material = "S235JR";
    // Each beam is committed by itself, which gives two steps to undo. With one commit for both,
    // the counts of 1 and 2 at the end could not be told apart.
    for (const double y : {0, 1000}) {
        ASSERT_TRUE(models().CreateBeam(part, {0, y, 0}, {5000, y, 0}));
        models().CommitChanges();
    }
    const auto beams = [] { return model::store::Db().Count(DB_PART); };
    // Takes back the second beam, so that there is something to redo while the dialogs are used.
    ASSERT_TRUE(drive::RunAction("Undo"));
    OpenSelection();
    SelectRow(chooser, "UPN140");
    system.Press(chooser, "ok");
    system.Press(beam, "cancel");
    // Had choosing a profile and cancelling left a step of its own, this press would use it up and
    // one beam would remain instead of none.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(beams(), 0u) << "at the first press";
    // Changing the current load group and saving come between undo and redo on purpose: neither
    // may throw away the two steps that the loop then redoes one at a time.
    ASSERT_TRUE(diaLoadMSetCurrentLoadGroup(loadmListGroups().back().id) && system.SaveModel());
    for (size_t i = 1; i <= 2; ++i) {
        ASSERT_TRUE(drive::RunAction("Redo"));
        EXPECT_EQ(beams(), i);
    }
}

TEST_F(ProfileCatalog, EndPlatesFollowAGirderWhoseProfileGetsLower) {
    // Builds a column and a girder on it at a height of 3400, then connects them, which adds the
    // end plate. The lines depend on each other: the profile is set before the girder is created,
    // and Interrupt ends that command before everything is selected.
    for (const char* line : {"action CreateColumn", "keyin 0,0", "action PartProperties", "set part_attrib profile HEA300",
                             "push part_attrib ok", "action CreateBeam", "keyin 0,0,3400", "keyin 6000,0,3400", "action Interrupt",
                             "action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    const auto heightOfPlate = [] {
        geometry::Extrema_c box;
        // Takes the last part in the store for the plate, as the connection creates it after the
        // column and the girder. A step that adds another part later would make this measure the
        // wrong one.
        EXPECT_TRUE(models().GetExtrema(model::store::Db().Ids(DB_PART).back(), 3, box));
        return std::lround(box.max.z - box.min.z);
    };
    EXPECT_EQ(heightOfPlate(), 310) << system.TakeLog();
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    SelectRow(modify, "HEA300");
    SetValue(modify, "h", "250");
    system.Press(modify, "butUpdate");
    system.Press(modify, "ok");
    system.Press("diaProfileDatabaseSave", "butYes");
    // The plate stands 20 mm taller than the girder: 290 + 20 = 310 at first, and 250 + 20 = 270
    // once h is 250. Nobody connects again in between, so the plate must have followed the
    // catalog.
    EXPECT_EQ(heightOfPlate(), 270) << system.TakeLog();
}

TEST_F(ProfileCatalog, ADrawnProfileGetsItsOldNameBack) {
    // Three corners of a right triangle with legs of 200 and 100, hence the area of 200 * 100 / 2
    // = 10000 expected below. The points become a profile with UpdateUserProfiles.
    for (const auto& [number, x, y] : {std::tuple(1, 0.0, 0.0), {2, 200.0, 0.0}, {3, 0.0, 100.0}})
        profiles().AddUserProfilePoint({"Purlin", number, x, y, 0, 0, 0});
    ASSERT_TRUE(profiles().UpdateUserProfiles() && drive::RunAction("ProfileCatalog"));
    SelectRow(modify, "Purlin");
    // Each name typed renames the same profile, so its area has to be found under the new name at
    // once. The last round goes back to a name that it had before.
    for (const char* name : {"PURLIN", "EAVES", "PURLIN"}) {
        drive::Type(modify, "txtFldProfileName", name);
        EXPECT_NEAR(profiles().GetCrossSectionArea(name, 0), 10000, 1e-6);
    }
    // Renaming leaves no copies behind. The first name differs from the present one only in its
    // capitals, so this lookup tells them apart.
    EXPECT_FALSE(profiles().IsLibraryProfile("Purlin") || profiles().IsLibraryProfile("EAVES"));
    // This name is taken. The drawn profile has to keep its own name, and the library profile its
    // area, instead of one replacing the other.
    drive::Type(modify, "txtFldProfileName", "IPE300");
    EXPECT_TRUE(profiles().IsLibraryProfile("PURLIN"));
    EXPECT_NEAR(profiles().GetCrossSectionArea("IPE300", 0), 5381, 1);
    system.Press(modify, "cancel");
}

TEST_F(ProfileCatalog, ACopyWithThickerFlangesStaysWithTheModel) {
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    SelectRow(modify, "IPE300");
    ASSERT_FALSE(drive::OpenPopup(modify, tree).empty());
    ASSERT_TRUE(drive::ChoosePopup("CopyProfile"));
    // After the copy, the dialog works on the new profile, so the name and the thickness typed
    // here go to the copy. The check on the area of IPE300 below would fail if they reached the
    // original.
    drive::Type(modify, "txtFldProfileName", "MY300");
    SetValue(modify, "t", "12");
    system.Press(modify, "butUpdate");
    // Area in mm² times 6000 mm times 7.85e-6 kg/mm³. The original would give 5381 * 0.0471 = 253
    // kg, so the tolerance of 0.5 clearly tells the thicker flanges from the old ones.
    EXPECT_NEAR(profiles().GetCrossSectionArea("MY300", 0) * 6000 * 7.85e-6, 271, 0.5) << "kg of a beam of 6 m";
    EXPECT_NEAR(profiles().GetCrossSectionArea("IPE300", 0), 5381, 1);
    system.Press(modify, "ok");
    system.Press("diaProfileDatabaseSave", "butYes");
    EXPECT_FALSE(diaIsDialogDisplayed(modify));

    // Closing and reopening shows that the copy comes from what was saved and not from what the
    // manager still had in memory.
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    OpenSelection();
    SelectRow(chooser, "MY300");
    system.Press(chooser, "ok");
    EXPECT_EQ(drive::Text(beam, "profile"), "MY300");
    system.Press(beam, "cancel");

    // A change that is not saved goes with the dialog.
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    SelectRow(modify, "MY300");
    drive::OpenPopup(modify, tree);
    ASSERT_TRUE(drive::ChoosePopup("DeleteProfile"));
    // The manager drops the profile as soon as it is deleted in the dialog, before anything is
    // saved. Cancelling therefore has to bring it back, not just close the window.
    EXPECT_FALSE(profiles().IsLibraryProfile("MY300"));
    // The reply is given before the press, because the question comes up while cancel is being
    // handled.
    system.Answer("folder", 2);
    system.Press(modify, "cancel");
    EXPECT_TRUE(profiles().IsLibraryProfile("MY300"));
}

TEST_F(ProfileCatalog, EachCrossSectionKeepsItsPlace) {
    constexpr char place[] = "txtFldCrossSectionCoordinate", section[] = "optMnuCrossSectionNumber";
    for (const auto& [number, x, y] : {std::tuple{1, 0, 0}, {2, 200, 0}, {3, 0, 300}})
        profiles().AddUserProfilePoint({.profile = "OWN", .number = number, .x = double(x), .y = double(y)});
    ASSERT_TRUE(profiles().UpdateUserProfiles());
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    SelectRow(modify, "OWN");
    system.Press(modify, "butAdd");
    ASSERT_TRUE(drive::Type(modify, place, "0.4")) << drive::Dump(modify);
    // Leaving a cross section with a changed place raises a question. This reply keeps the change,
    // which is why 0.4 is found again when section 2 is chosen.
    system.Answer("Update", 1);
    ASSERT_TRUE(drive::Choose(modify, section, "1"));
    EXPECT_FALSE(drive::Type(modify, place, "0.4")) << "the first lies at the start";
    ASSERT_TRUE(drive::Choose(modify, section, "2"));
    // Compared as a number, so the digits that the field shows after the point don't matter.
    EXPECT_EQ(std::stod(drive::Text(modify, place)), 0.4);
    EXPECT_TRUE(drive::Type(modify, place, "0.5"));
    // Cancelling now meets two questions, one about the 0.5 just typed and one about the catalog,
    // so two replies are prepared.
    system.Answer("Update", 2);
    system.Answer("folder", 2);
    system.Press(modify, "cancel");
}

TEST_F(ProfileCatalog, WhatTheUserDefinesGetsAValue) {
    constexpr char definitions[] = "diaProfilePropertyDefinitions", attributes[] = "tableUserAttributes";
    // With a button, a definition is added first. With nullptr, the name and label in row 1 are
    // overwritten, which renames the definition that is there.
    const auto define = [&](const char* button, const char* name) {
        system.Press(modify, "butDefinitions");
        if (button) system.Press(definitions, button);
        for (const char* column : {"colPropertyName", "colPropertyLabel"})
            EXPECT_TRUE(drive::EditCell(definitions, "tablePropertyDefinitions", 1, column, name)) << drive::Dump(definitions);
        system.Press(definitions, "butOk");
    };
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    SelectRow(modify, "IPE300");
    define("butAdd", "PAINT");
    EXPECT_NE(drive::Dump(modify).find("        PAINT |"), std::string::npos) << "its label\n" << drive::Dump(modify);
    ASSERT_TRUE(drive::EditCell(modify, attributes, 1, "colAttributeValue", "red")) << drive::Dump(modify);
    // Gives -1 for a property that the profile doesn't have, so a failed lookup can't pass the
    // comparisons with the earlier values below.
    const auto valueOf = [](const char* profile, const char* property) {
        double value = 0;
        return profiles().GetProfileProperty(profile, property, value) ? value : -1;
    };
    const double area = valueOf("IPE300", "CROSS_SECTION_AREA"), modulus = valueOf("IPE300", "SECTION_MODULUS_X");
    ASSERT_TRUE(drive::EditCell(modify, "tableAnalysisProperties", 2, "colAnalysisValue", "8356")) << "cm⁴, as the mill measured it";
    system.Press(modify, "butUpdate");
    // The table takes cm⁴ while the manager works in mm⁴: 8356 * 10000 = 83560000.
    EXPECT_EQ(valueOf("IPE300", "MOMENT_OF_INERTIA_X"), 83560000);
    SetValue(modify, "t", "12");
    system.Press(modify, "butUpdate");
    // A typed moment of inertia must not freeze the other values. Area and section modulus still
    // follow the thicker flange.
    EXPECT_GT(valueOf("IPE300", "CROSS_SECTION_AREA"), area) << "what nobody typed is calculated still";
    EXPECT_GT(valueOf("IPE300", "SECTION_MODULUS_X"), modulus);

    define(nullptr, "COATING");  // another name, the same property
    std::string colour;
    // The value was given under PAINT. It has to be found under the new name, and no longer under
    // the old one.
    EXPECT_TRUE(profiles().GetProfileProperty("IPE300", "COATING", colour) && colour == "red");
    EXPECT_FALSE(profiles().GetProfileProperty("IPE300", "PAINT", colour));
    EXPECT_EQ(profiles().GetProfileByName("IPE200")->GetProperty("COATING", 1), catalogs::Value_t(std::string())) << "none was given";

    // A file that defines it otherwise doesn't change it unasked.
    drive::AnswerFile("", system / "coated.lis");
    drive::OpenPopup(modify, tree);
    ASSERT_TRUE(drive::ChoosePopup("ExportSelected"));
    PropertyDefinition mine;
    ASSERT_TRUE(profiles().FindPropertyDefinition("COATING", mine));
    // The file was written with the former symbol, so changing it here makes the catalog and the
    // file disagree, and the import has to ask.
    mine.symbol = "mine";
    ASSERT_TRUE(profiles().OverwritePropertyDefinition(mine));
    drive::AnswerFile("", system / "coated.lis");
    system.Press(modify, "butImport");
    system.Press("diaProfileImportConfirmationCOATING", "butLeave");
    constexpr char conflicts[] = "diaProfileConflictHandling";
    ASSERT_TRUE(drive::SelectRows(conflicts, "ProfileTable", {1}));
    system.Press(conflicts, "butReplace");
    system.Press(conflicts, "butContinue");
    // The lookup fills mine again from the catalog, so the symbol compared is the stored one and
    // not the one set above.
    EXPECT_TRUE(profiles().FindPropertyDefinition("COATING", mine) && mine.symbol == "mine");
    system.Answer("folder", 2);
    system.Press(modify, "cancel");
}

TEST_F(ProfileCatalog, AFormFromAFileCanBeDeleted) {
    const std::filesystem::path folder = std::filesystem::path(sysSystemDirectories_c::GetModelDirectory()) / "ParametricProfiles";
    std::filesystem::create_directory(folder);
    // The corners are formulas in b and h, so one outline serves each size of the form.
    const std::vector<catalogs::ClbPoint_s> rectangle{
        {"0", "0", 0, {}, {}}, {"b", "0", 0, {}, {}}, {"b", "h", 0, {}, {}}, {"0", "h", 0, {}, {}}};
    ASSERT_TRUE(
        profiles().RegisterParametricProfile({"KX", "[h]*[b]", {{"h", "Height", 10, 200}, {"b", "Width", 10, 90}}, {rectangle}, false}));
    // Registering alone puts the form in the manager. The file is written as well so that the test
    // can watch what deleting does to both.
    model::catalogs::WriteClbProfileToFile({"", "KX"}, folder / "KX.clb");
    // Leaves the dialog open with the deletion pending, so the caller decides whether it is
    // cancelled or saved.
    const auto remove = [&] {
        ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
        SelectRow(modify, "KX");
        drive::OpenPopup(modify, tree);
        ASSERT_TRUE(drive::ChoosePopup("DeleteProfile"));
    };
    remove();
    system.Answer("folder", 2);
    system.Press(modify, "cancel");
    EXPECT_TRUE(profiles().GetDefinitionKind("KX") && std::filesystem::exists(folder / "KX.clb")) << "not saved, so nothing has gone";
    remove();
    system.Press(modify, "ok");
    system.Press("diaProfileDatabaseSave", "butYes");
    // Saving has to remove both. A file left behind would fail this even though the manager no
    // longer knows the form.
    EXPECT_FALSE(profiles().GetDefinitionKind("KX") || std::filesystem::exists(folder / "KX.clb"));
}

TEST_F(ProfileCatalog, RulesSortTheTree) {
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    SelectRow(modify, diaGetLabelText("albl_U_profiles"));
    ASSERT_FALSE(drive::OpenPopup(modify, tree).empty());
    ASSERT_TRUE(drive::ChoosePopup("AddNextLevelRule"));
    constexpr char rule[] = "diaProfileManagerRules";
    drive::Type(rule, "txtFldRuleName", "Small");
    // A space separates two patterns. UPN80 matches the first and UPN100 the second, while UPN200
    // matches neither and so stays directly under the U profiles.
    drive::Type(rule, "txtFldNameFilterString", "UPN80 UPN1*");
    system.Press(rule, "ok");
    const auto parentOf = [&](const char* text) {
        const diaCurrentDialogScope_c scope{modify};
        int parent = 0, row = 0, position = 0;
        std::string found;
        // The parent can be read only for the selected row, so the row is selected by its key
        // first.
        dad_treesetrowselected(tree, 0, dad_treefindrow(tree, text), FNK_BY_KEY, 1);
        dad_treegetrowselected(tree, &parent, &row, &position, &found);
        return parent;
    };
    EXPECT_EQ(parentOf("UPN80"), Row(modify, "Small"));
    EXPECT_EQ(parentOf("UPN200"), Row(modify, diaGetLabelText("albl_U_profiles")));
    EXPECT_EQ(parentOf("Small"), Row(modify, diaGetLabelText("albl_U_profiles")));
    system.Answer("folder", 2);
    system.Press(modify, "cancel");
}

TEST_F(ProfileCatalog, ProfilesGoToAnotherModel) {
    ASSERT_TRUE(profiles().CopyProfileItem("IPE300", "MY300"));
    const auto mine = profiles().GetProfileByName("MY300");
    mine->SetNumber("FLANGE_THICKNESS", 1, 12);
    // The changed thickness is handed back to the catalog here, so that the export below writes
    // 12.
    ASSERT_TRUE(profiles().UpdateProfile(*mine));
    const std::string file = system / "mine.lis";
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    SelectRow(modify, "MY300");
    drive::AnswerFile("", file);
    drive::OpenPopup(modify, tree);
    ASSERT_TRUE(drive::ChoosePopup("ExportSelected"));
    system.Press(modify, "cancel");
    system.CloseModel();

    system.NewModel("other");
    ASSERT_FALSE(profiles().IsLibraryProfile("MY300"));
    constexpr char conflicts[] = "diaProfileConflictHandling";
    // The file name is set before the press that asks for it. Row 1 is the profile, and the
    // decision has to be made before continuing.
    const auto import = [&](const char* decision) {
        drive::AnswerFile("", file);
        system.Press(modify, "butImport");
        EXPECT_TRUE(drive::SelectRows(conflicts, "ProfileTable", {1})) << drive::Dump(conflicts);
        system.Press(conflicts, decision);
        system.Press(conflicts, "butContinue");
    };
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    import("butReplace");
    ASSERT_TRUE(profiles().IsLibraryProfile("MY300"));
    // Compares whole profiles by value. The one on the right was read in the first model and is
    // still held after that model was closed.
    EXPECT_EQ(*profiles().GetProfileByName("MY300"), *mine);

    const auto changed = profiles().GetProfileByName("MY300");
    PropertyDefinition colour{0, -1, "COLOUR", "c", "albl_Colour", pdbText, 5};
    ASSERT_TRUE(profiles().AddPropertyDefinition(colour));
    changed->SetNumber("FLANGE_THICKNESS", 1, 20);
    changed->SetText("COLOUR", 1, "red");
    ASSERT_TRUE(profiles().UpdateProfile(*changed));
    import("butLeave");
    // The catalog now has a thickness of 20 and a colour, the file 12 and no colour. Leaving keeps
    // the 20, merging takes the 12 but keeps the colour, and replacing drops the colour too.
    EXPECT_EQ(*profiles().GetProfileByName("MY300"), *changed);
    import("butMerge");
    EXPECT_EQ(profiles().GetProfileByName("MY300")->GetProperty("FLANGE_THICKNESS", 1), catalogs::Value_t(12.0));
    EXPECT_EQ(profiles().GetProfileByName("MY300")->GetProperty("COLOUR", 1), catalogs::Value_t("red"))
        << "what the file doesn't have stays";
    import("butReplace");
    EXPECT_EQ(*profiles().GetProfileByName("MY300"), *mine);

    // A whole catalog, of which one profile is new here and one has other values: these stand before the thousands that are the same.
    ASSERT_TRUE(dpmProfileExport_c(&profiles()).ExportCatalogToFile(system / "all.lis"));
    // Deleted after the export, so the file has a profile that the catalog lacks. UPN200 is
    // changed below to give one that differs.
    ASSERT_TRUE(profiles().DeleteProfile("MY300"));
    const auto other = profiles().GetProfileByName("UPN200");
    other->SetNumber("FLANGE_THICKNESS", 1, 20);
    ASSERT_TRUE(profiles().UpdateProfile(*other));
    drive::AnswerFile("", system / "all.lis");
    system.Press(modify, "butImport");
    const std::string dump = drive::Dump(conflicts);
    const size_t added = dump.find("MY300 | New"), differing = dump.find("UPN200 | Existing"), same = dump.find("Same in both");
    // A text that isn't found gives npos, the largest value, so a missing first or second one
    // breaks the order by itself. Only the last needs its own check.
    EXPECT_TRUE(added < differing && differing < same && same != dump.npos) << dump.substr(0, 2000);
    system.Answer("folder", 2);
    system.Press(modify, "cancel");
}

TEST_F(ProfileCatalog, WhatIsNotSavedStaysOutOfTheModel) {
    const auto area = [] { return profiles().GetCrossSectionArea("HEA300", 0); };
    const double before = area();
    drive::RunAction("ProfileCatalog");
    SelectRow(modify, "HEA300");
    SetValue(modify, "b", "350");
    system.Press(modify, "butUpdate");
    // Updating reaches the manager at once: 50 mm more width on two flanges of 14 mm adds 1400
    // mm², far beyond the margin of 100.
    EXPECT_GT(area(), before + 100);
    system.Press(modify, "ok");
    system.Press("diaProfileDatabaseSave", "butNo");
    ASSERT_TRUE(diaIsDialogDisplayed(modify)) << "to go on, or to cancel";
    // The manager still holds the wider flange at this moment. The last check, after reopening,
    // shows that this save didn't write it.
    ASSERT_TRUE(system.SaveModel()) << "as the automatic save does";
    system.Answer("folder", 2);
    system.Press(modify, "cancel");
    EXPECT_NEAR(area(), before, 0.1);
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_NEAR(area(), before, 0.1);
}

TEST_F(ProfileCatalog, OneImportedRuleKeepsTheOthersAndEightBitFilesTheirLetters) {
    constexpr char conflicts[] = "diaProfileConflictHandling";
    const auto rules = [] {
        std::string names;
        // Walks the top level only, in order. Comparing the joined names therefore catches a rule
        // that was lost, doubled or moved.
        for (const auto* one = profiles().GetRuleTree()->FirstRule(); one; one = one->next.get()) names += one->name + ' ';
        return names;
    };
    const std::string before = rules();
    const std::filesystem::path folder = system / "exported";
    std::filesystem::create_directories(folder);
    ASSERT_TRUE(drive::RunAction("ProfileCatalog"));
    SelectRow(modify, diaGetLabelText("albl_I_profiles"));
    drive::OpenPopup(modify, tree);
    drive::AnswerFile("", folder);
    ASSERT_TRUE(drive::ChoosePopup("ExportSelected"));
    // Set a second time because the export and the import each ask for a folder.
    drive::AnswerFile("", folder);
    system.Press(modify, "butImportDirectory");
    // Continues without a decision. The dialog has to stay, which the selection in the next line
    // proves.
    vgRunScriptLine("push diaProfileConflictHandling butContinue", nullptr);
    ASSERT_TRUE(drive::SelectRows(conflicts, "ProfileTable", {1})) << "nothing is left out before the user has said so";
    EXPECT_NE(drive::Dump(conflicts).find("| I profiles |"), std::string::npos) << drive::Dump(conflicts);
    system.Press(conflicts, "butMerge");
    system.Press(conflicts, "butContinue");
    EXPECT_EQ(rules(), before);

    SelectRow(modify, diaGetLabelText("albl_I_profiles"));
    drive::OpenPopup(modify, tree);
    ASSERT_TRUE(drive::ChoosePopup("AddNextLevelRule"));
    system.Press("diaProfileManagerRules", "cancel");
    // The popup puts a row with this label into the tree for the new rule, and cancelling its
    // dialog has to take that row away again.
    EXPECT_FALSE(Row(modify, diaGetLabelText("albl_Rule_name"))) << "a new rule that was cancelled";

    SelectRow(modify, "IPE300");
    drive::OpenPopup(modify, tree);
    const std::string file = system / "girder.lis";
    drive::AnswerFile("", file);
    ASSERT_TRUE(drive::ChoosePopup("ExportSelected"));
    std::string text = tools::LoadFile(file).value();
    // The byte C4 is Ä in Latin-1 but isn't valid UTF-8 before a G. The import has to convert it
    // for the name to be found in UTF-8 below.
    text.replace(text.find("IPE300"), 6, "TR\xC4GER1");
    ASSERT_TRUE(std::ofstream(file) << text);
    // The rules lie beside the profile file under its name with .rules added, and the import finds
    // them without being told. The stream is a temporary, so the file is closed before the import
    // starts.
    ASSERT_TRUE(std::ofstream(file + ".rules")
                << "TREE_RULES\n{\n    RULE_ITEM\n    {\n        PROFILE_TYPE  = \"1\";\n        NAME_FILTER  = \"HE*\";\n"
                   "        LABEL_STRING = \"Flanges\";\n        MATERIAL_TYPES = \"1\";\n    };\n}\n");
    drive::AnswerFile("", file);
    system.Press(modify, "butImport");
    ASSERT_TRUE(drive::SelectRows(conflicts, "ProfileTable", {2})) << "the rules of the file beside it";
    system.Press(conflicts, "butMerge");
    system.Press(conflicts, "butContinue");
    EXPECT_TRUE(profiles().IsLibraryProfile("TRÄGER1"));
    EXPECT_NE(rules().find("Flanges"), std::string::npos);
    system.Answer("folder", 2);
    system.Press(modify, "cancel");
}
