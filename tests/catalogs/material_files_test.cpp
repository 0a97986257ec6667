/*
 * Checks how material catalogs are read from text files and written to them, against the material
 * manager of a fresh model. The fixture starts an editing session and rolls it back at the end,
 * while its helpers write a file, import it and look up a density. An import may leave a question
 * open for each material that differs from the catalog, and the tests answer these by pressing
 * buttons after the import has returned. Unattended imports and exports use the same manager
 * directly.
 */
#include "catalogs/materials/material_files.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/kit/dialog_kit_helpers.h"
#include "catalogs/materials/material_dialogs.h"
#include "fenestra/overview.h"
#include "fenestra/services.h"
#include "indexa/catalogs.h"
#include "support/system.h"

namespace {

constexpr char head[] = "MATERIAL DATABASE EXPORT VERSION = 1\n\n";

class MaterialFiles : public testing::Test {
protected:
    MaterialFiles() { materials->BeginMaterialEditing(); }
    ~MaterialFiles() override { materials->RestoreMaterialEditing(); }

    // The temporary stream is closed at the end of its statement, so the text is on disk before
    // the path is returned. Files with the same name are overwritten.
    std::string Write(const std::string& text, const std::string& name = "some.lis") {
        std::ofstream(system / name) << text;
        return system / name;
    }
    // A missing material gives -1, which keeps it apart from one whose density is 0.
    double Density(const char* name) {
        const auto item = materials->GetMaterialItem(name);
        return item ? item->GetProfileDensity() : -1;
    }
    // The handle held here ends with the call, although questions about conflicts stay open after
    // it.
    bool Import(const std::string& path) { return std::make_shared<diaMaterialImport_c>(materials)->ImportFile(path); }

    System system;
    // The comma makes the model exist before its manager is asked for. It relies on system being
    // declared first, since members are initialized in the order of their declaration and
    // destroyed in reverse.
    mdbMaterialManager_i* const materials = (system.NewModel(), catalogs::MaterialCatalog_i::Get()->GetMaterialManager());
};

// The closing brace follows values directly, so they must end with a line break of their own or be
// empty.
std::string material(const std::string& name, int type, const std::string& values) {
    return "MATERIAL_NAME = \"" + name + "\"; MATERIAL_TYPE = " + std::to_string(type) + ";\n{\n" + values + "};\n\n";
}

}  // namespace

TEST_F(MaterialFiles, ReadWhatOthersWrote) {
    // The material uses RECYCLED and RUSTPROOF before the file defines them, so values can't be
    // settled until the definitions have been read. The alias holds # and braces, which must not
    // count as syntax inside quotes.
    const std::string text = std::string(head) +
                             material("ALU 6082", 6,
                                      "    ALIAS_NAME1                    \"AL #1 {soft}\"\n"
                                      "    PROFILE_DENSITY                2.700000E+003\n"
                                      "    RECYCLED                       75\n"
                                      "    RUSTPROOF                      albl_Yes\n") +
                             "PropertyName = \"YIELD POINT\";\n{\n    QuantityType  = -2;\n};\n\n"
                             "PropertyName = \"RUSTPROOF\";\n{\n    Category      = 1;\n    QuantityType  = -3;\n};\n\n"
                             "PropertyName = \"RECYCLED\";\n{\n    Category      = 1;\n    MaterialType  = 0;\n    DesignCode    = -1;\n"
                             "    LabelString   = \"Recycled\";\n    QuantityType  = -2;\n    OrderNumber   = 3;\n};\n\n";
    ASSERT_TRUE(Import(Write(text)));
    const auto item = materials->GetMaterialItem("ALU 6082");
    ASSERT_TRUE(item);
    EXPECT_EQ(item->GetAlias1(), "AL #1 {soft}");
    EXPECT_EQ(item->GetProfileDensity(), 2700);
    int recycled = 0;
    EXPECT_TRUE(item->GetIntProperty("RECYCLED", recycled) && recycled == 75);
    bool isRustproof = false;
    EXPECT_TRUE(item->GetBoolProperty("RUSTPROOF", isRustproof) && isRustproof) << "in whatever language it was exported";

    EXPECT_FALSE(Density("COMMA") > 0);
    // A number that can't be read leaves out the whole material and is reported, yet the import as
    // a whole still succeeds.
    ASSERT_TRUE(Import(Write(head + material("COMMA", 6, "    PROFILE_DENSITY 2700,5\n"))));
    EXPECT_EQ(Density("COMMA"), -1) << "not 2700";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "COMMA: PROFILE_DENSITY can't be 2700,5", fenestra::drive::Dump("Message 1 dialog"));

    int yieldPoint = 355;
    // The change is made on the fetched item and has to be handed back with UpdateMaterialItem to
    // be in the export.
    EXPECT_TRUE(item->SetIntProperty("YIELD POINT", yieldPoint) && materials->UpdateMaterialItem(*item));

    // And back: a whole catalog that was written and read again is the same.
    ASSERT_TRUE(diaMaterialExport_c(materials).ExportCatalog(system / "all.lis"));
    EXPECT_TRUE(diaMaterialImport_c(materials).ImportFileUnattended(system / "all.lis"));
    ASSERT_TRUE(diaMaterialExport_c(materials).ExportCatalog(system / "again.lis"));
    expectSameFile(system / "again.lis", system / "all.lis");
    // The variable is set to 0 within the call, so 355 can only come from the catalog that was
    // read back.
    EXPECT_TRUE(materials->GetMaterialItem("ALU 6082")->GetIntProperty("YIELD POINT", yieldPoint = 0) && yieldPoint == 355);
}

TEST_F(MaterialFiles, ConflictsAreAsked) {
    const std::string steel = "    PROFILE_DENSITY                8.000000E+03\n";
    // The three steels exist with a density of 7850 and the file says 8000, so each raises a
    // question. One is merged, one left and one replaced.
    const std::string path = Write(head + material("S235JR", 1, steel) + material("S275JR", 1, steel) + material("S355JR", 1, steel));
    ASSERT_TRUE(Import(path));
    EXPECT_EQ(Density("S235JR"), 7850) << "it waits for the answer";
    system.Press("diaMaterialImportConfirmationS235JR", "butMerge");
    EXPECT_EQ(Density("S235JR"), 8000);
    EXPECT_EQ(materials->GetMaterialItem("S235JR")->GetModulusOfElasticity(), 210000) << "the file doesn't have it";
    system.Press("diaMaterialImportConfirmationS275JR", "butLeave");
    EXPECT_EQ(Density("S275JR"), 7850);
    ASSERT_TRUE(fenestra::drive::SetCheck("diaMaterialImportConfirmationS355JR", "chkButApplyMode", true));
    system.Press("diaMaterialImportConfirmationS355JR", "butReplace");
    EXPECT_EQ(Density("S355JR"), 8000);
    // Replacing drops what the file doesn't have, so the modulus becomes 0, while the merge above
    // kept 210000.
    EXPECT_EQ(materials->GetMaterialItem("S355JR")->GetModulusOfElasticity(), 0);
}

TEST_F(MaterialFiles, BadOnesChangeNothing) {
    const std::string block = material("S235JR", 1, "    PROFILE_DENSITY                1.0E+00\n");
    // The last text holds a complete block for S235JR before the unclosed one. Its density of 1
    // must not arrive either, so a file has to be read to its end before anything is changed.
    for (const std::string& text : {std::string(), "MATERIAL DATABASE EXPORT VERSION = 2\n\n" + block,
                                    head + block + "MATERIAL_NAME = \"X\"; MATERIAL_TYPE = 1;\n{\n"}) {
        EXPECT_FALSE(Import(Write(text)));
        EXPECT_FALSE(diaMaterialImport_c(materials).ImportFileUnattended(Write(text)));
    }
    EXPECT_EQ(Density("S235JR"), 7850);

    const size_t count = materials->GetMaterialItems().size();
    // All three are skipped without making the import fail. C24 is in the catalog with type 5, and
    // the 1 in the file must not change that.
    EXPECT_TRUE(Import(Write(head + material(std::string(32, 'x'), 1, "") + material("C24", 1, "") + material("GLASS", 12, ""))))
        << "too long, of another type, and of none";
    EXPECT_EQ(materials->GetMaterialItems().size(), count);
    EXPECT_EQ(materials->GetMaterialItem("C24")->GetType(), 5);
    EXPECT_FALSE(diaMaterialImport_c(materials).ImportFolder(system / "nowhere"));
}

TEST_F(MaterialFiles, WhatIsTheSameIsNoQuestion) {
    ASSERT_TRUE(diaMaterialExport_c(materials).ExportCatalog(system / "all.lis"));
    // The export was made before this change, so S355JR is the one material that differs from the
    // file: 7900 here against 7850 there.
    auto changed = materials->GetMaterialItem("S355JR");
    ASSERT_TRUE(changed && changed->SetDoubleProperty("PROFILE_DENSITY", 7900) && materials->UpdateMaterialItem(*changed));
    ASSERT_TRUE(Import(system / "all.lis"));
    system.Press("diaMaterialImportConfirmationS355JR", "butReplace");
    EXPECT_EQ(Density("S355JR"), 7850);
    for (const auto& dialog : fenestra::drive::OpenDialogs())
        EXPECT_FALSE(dialog.name.starts_with("diaMaterialImportConfirmation")) << dialog.name;
}

TEST_F(MaterialFiles, AQuestionClosesWithTheEditor) {
    constexpr char question[] = "diaMaterialImportConfirmationS235JR";
    ASSERT_TRUE(diaShowMaterialManager(diaMaterialEditorName));
    ASSERT_TRUE(Import(Write(head + material("S235JR", 1, "    PROFILE_DENSITY                8.000000E+03\n"))));
    ASSERT_NE(fenestra::drive::Dump(question), "");
    fenestra::drive::CloseFrame(diaMaterialEditorName);
    // Pending events are worked off first, so that closing the editor has taken effect on the
    // question before it is looked for.
    das_processevents(0);
    EXPECT_EQ(fenestra::drive::Dump(question), "");
}

TEST_F(MaterialFiles, APropertyNeverTakesTheNameOfAFixedOne) {  // the density of all materials would go with it
    mdbPropertyDefinition_t colour;
    colour.name = "COLOUR";
    colour.label = "Colour";
    colour.quantityType = -1;
    // Reading the definition back fills in what the catalog gave it, so that the updates below
    // refer to the stored one. A new label is accepted, the name of a fixed property is not.
    ASSERT_TRUE(materials->AddPropertyDefinition(colour) && materials->GetPropertyDefinition("COLOUR", colour));
    colour.label = "Paint";
    EXPECT_TRUE(materials->UpdatePropertyDefinition(colour));
    colour.name = "PROFILE_DENSITY";
    EXPECT_FALSE(materials->UpdatePropertyDefinition(colour));
}
