// A new material is added, chosen for a beam, and saved with the model.

#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_part.h"
#include "corpa/records/crud.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char editor[] = "diaModifyMaterialDialog", selection[] = "diaSelectMaterialDialog", tree[] = "treeMaterialControl";

// A line that fails is reported with its text, but the test goes on, because this is an EXPECT.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }
// Both dialogs call their tree by the same name, so the dialog's name is enough to tell them
// apart. The path is the branch and the material, joined by a slash.
void select(const char* dialog, const std::string& path) { play(std::string("tree ") + dialog + " " + tree + " select \"" + path + '"'); }

// Stays 0 unless the model has exactly one part, so a missing beam and a doubled one both fail the
// comparison with the expected weight.
double weightOfBeam() {
    const Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    double weight = 0;
    if (parts.size() == 1) model::GetCoCreatorInterface()->CreateFromObject(parts[0])->GetProperty("WEIGHT", weight);
    return weight;
}

}  // namespace

TEST(MaterialCatalog, ANewMaterialIsUsedAndSaved) {
    System system;
    system.NewModel();
    play("action MaterialCatalog");
    select(editor, "Miscellaneous");
    EXPECT_FALSE(drive::Type(editor, "textName", "X")) << "no material is selected";
    const auto entries = drive::OpenPopup(editor, tree);
    EXPECT_TRUE(std::ranges::count(entries, "subOptionRebarMeshType")) << "the catalog has no meshes yet";
    ASSERT_TRUE(drive::ChoosePopup("subOptAddMaterialItem"));
    ASSERT_TRUE(drive::Type(editor, "textName", "Aluminium"));
    ASSERT_TRUE(drive::Type(editor, "textAlias1", "AL"));
    // Both densities get the same value, so the weight below doesn't depend on which of them a
    // plate profile uses.
    ASSERT_TRUE(drive::Type(editor, "textProfileDensity", "2700") && drive::Type(editor, "textPlateDensity", "2700"));
    system.Press(editor, "butUpdate");
    select(editor, "Steel/S235JR");
    EXPECT_EQ(drive::Text(editor, "textName"), "S235JR");
    EXPECT_EQ(drive::Text(editor, "textModulusOfElasticity"), "210000.0") << "N/mm2";
    ASSERT_TRUE(drive::EditCell(editor, "tableDesignProperties", 1, "colPropertyValue", "240"));
    // The edited cell is still pending when another material is selected, and that brings up the
    // question. The answer must therefore be registered before the next selection.
    system.Answer("Update S235JR?", 2);  // no
    select(editor, "Miscellaneous/Aluminium");
    EXPECT_EQ(drive::Text(editor, "textProfileDensity"), "2700.0");
    system.Press(editor, "butOk");
    system.Press("diaMaterialDatabaseSave", "butSave");
    EXPECT_FALSE(diaIsDialogDisplayed(editor));

    play("action PartProperties");
    play("set part_attrib profile PL10*170");
    system.Press("part_attrib", "select_mat");
    select(selection, "Miscellaneous/Aluminium");
    EXPECT_FALSE(drive::Type(selection, "textProfileDensity", "1")) << "only shown here";
    system.Press(selection, "butOk");
    EXPECT_FALSE(diaIsDialogDisplayed(selection));
    EXPECT_EQ(drive::Text("part_attrib", "material"), "Aluminium");
    // The properties must be applied before the beam is created, since it takes its profile and
    // material from them.
    system.Press("part_attrib", "apply");
    play("action CreateBeam");
    play("keyin 0,0");
    play("keyin 2000,0");
    // 0.010 m * 0.170 m * 2 m is 0.0034 m3, and at 2700 kg/m3 that weighs 9.18 kg.
    EXPECT_NEAR(weightOfBeam(), 9.18, 1e-6);

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_NEAR(weightOfBeam(), 9.18, 1e-6) << "the catalog stands in the model's folder";
    play("action PartProperties");
    // Typed in lower case while the alias is AL, so the search has to ignore case.
    play("set part_attrib material al");
    EXPECT_EQ(drive::Text("part_attrib", "material"), "Aluminium") << "an alias gives its material";
}

TEST(MaterialCatalog, WhatIsNotSavedIsGone) {
    System system;
    system.NewModel();
    db_part_s beam;
    beam.profile = "IPE300";
    beam.material = "S355JR";
    beam.group = "3";
    // The beam makes S355JR a material in use, which is what the question about deleting it counts
    // below.
    ASSERT_GT(models().CreateBeam(beam, {0, 0, 0}, {6000, 0, 0}), 0);
    models().CommitChanges();
    play("action MaterialCatalog");
    select(editor, "Steel/S235JR");
    drive::OpenPopup(editor, tree);
    ASSERT_TRUE(drive::ChoosePopup("MaterialCopy"));
    EXPECT_EQ(drive::Text(editor, "textName"), "S235JR COPY");
    EXPECT_EQ(drive::Text(editor, "textAlias1"), "") << "S235 goes on meaning the first one";
    // Two outcomes pass: the dialog refuses the input, or it accepts the typing but doesn't keep
    // the name.
    EXPECT_FALSE(drive::Type(editor, "textName", "S355JR") && drive::Text(editor, "textName") == "S355JR") << "taken";
    drive::OpenPopup(editor, tree);
    ASSERT_TRUE(drive::ChoosePopup("MaterialDelete"));
    select(editor, "Steel/S355JR");
    drive::OpenPopup(editor, tree);
    // The text has to match the material and the number of objects, here the one beam. The unused
    // copy was deleted above without an answer being prepared.
    system.Answer("that have S355JR: 1.", 1);
    ASSERT_TRUE(drive::ChoosePopup("MaterialDelete"));
    system.Press(editor, "butOk");
    // Cancelling the save leaves the editor open, so it has to be cancelled as well before the
    // catalog is opened anew.
    system.Press("diaMaterialDatabaseSave", "butCancel");
    system.Press(editor, "butCancel");
    play("action MaterialCatalog");
    // This selection is the check itself: S355JR must be in the tree again after its deletion was
    // given up.
    select(editor, "Steel/S355JR");
    system.Press(editor, "butCancel");
}

TEST(MaterialCatalog, GetsPropertiesOfItsOwn) {
    System system;
    system.NewModel();
    constexpr char definitions[] = "diaMaterialPropertyDefinitions", table[] = "tablePropertyDefinitions";
    play("action MaterialCatalog");
    select(editor, "Steel/S235JR");
    system.Press(editor, "butUserAttributeDefinitions");
    system.Press(definitions, "butAdd");  // it comes last: user attributes stand behind design properties
    // Five design properties stand before it, which makes the new one row 6. The name is typed
    // with a space at its end and is looked up without it below, so the dialog has to trim it.
    ASSERT_TRUE(drive::EditCell(definitions, table, 6, "colPropertyName", "RECYCLED "));
    ASSERT_TRUE(drive::EditCell(definitions, table, 6, "colPropertyQuantityType", "Boolean"));
    ASSERT_TRUE(drive::EditCell(definitions, table, 6, "colPropertyLabel", "Recycled"));
    system.Press(definitions, "butOk");
    ASSERT_TRUE(drive::EditCell(editor, "tableUserAttributes", 1, "colUserAttributeValue", "Yes"));
    system.Press(editor, "butUpdate");
    bool isRecycled = false;
    // Fetches the material anew at each call, so it sees the current definitions. The result tells
    // whether the property exists, and isRecycled receives its value.
    const auto value = [&] {
        return catalogs::MaterialCatalog_i::Get()->GetMaterialManager()->GetMaterialItem("S235JR")->GetBoolProperty("RECYCLED", isRecycled);
    };
    EXPECT_TRUE(value() && isRecycled);

    mdbMaterialManager_i* const materials = catalogs::MaterialCatalog_i::Get()->GetMaterialManager();
    mdbPropertyDefinition_t imported;
    imported.name = "IMPORTED";
    imported.quantityType = 77;  // of another program
    ASSERT_TRUE(materials->AddPropertyDefinition(imported));
    // Opening the definitions and confirming them without an edit must not turn the unknown
    // quantity type 77 into one the dialog knows.
    system.Press(editor, "butUserAttributeDefinitions");
    system.Press(definitions, "butOk");
    EXPECT_TRUE(materials->GetPropertyDefinition("IMPORTED", imported) && imported.quantityType == 77);
    // Left in place, IMPORTED would sort before RECYCLED and be row 6 in the table below, so the
    // wrong definition would be deleted.
    materials->DeletePropertyDefinition(imported.id);

    system.Press(editor, "butDesignDefinitions");
    ASSERT_TRUE(drive::PressHeader(definitions, table, "colPropertyName"));  // FCK FCK_CUBE FMK FU FY RECYCLED
    ASSERT_TRUE(drive::SelectRows(definitions, table, {6}));
    system.Press(definitions, "butDelete");
    system.Press(definitions, "butCancel");
    EXPECT_TRUE(value()) << "values come back with their definition";
    system.Press(editor, "butCancel");
    // Cancelling the editor also takes back what butUpdate had already put into the catalog.
    EXPECT_FALSE(value());
}
