// The files of the profile catalog: the export text, and the standard sizes.

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "catalogs/profiles/profile_export.h"
#include "catalogs/profiles/profile_import.h"
#include "catalogs/profiles/standard_values.h"
#include "fenestra/overview.h"
#include "indexa/profile_manager.h"
#include "support/system.h"

namespace {

// Gives each test a new model and the profile manager that goes with it. The pointer is fetched
// once and stays in use after a test calls NewModel again, so the manager has to outlive a change
// of model.
class ProfileFiles : public testing::Test {
protected:
    ProfileFiles() {
        system.NewModel();
        catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    }

    System system;
    catalogs::ProfileManager_i* catalog = nullptr;
};

// As other programs write it: carriage returns, exponents of three digits, several fields in one line.
const std::string text =
    "PROFILE DATABASE EXPORT VERSION = 3\r\n\r\n"
    "TREE_RULES\r\n{\r\n    RULE_ITEM\r\n    {\r\n        PROFILE_TYPE  = \"1 2\";\r\n        NAME_FILTER  = \"HE*\";\r\n"
    "        LABEL_STRING = \"Mine\";\r\n        MATERIAL_TYPES = \"1\";\r\n    };\r\n}\r\n\r\n"
    "PROFILE_NAME = \"WB 1\";\r\n{\r\n    TYPE = 1; SUB_TYPE = 1002; COORDINATE = 0.000;\r\n    {\r\n"
    "        \"HEIGHT\"                            5.000000000E+002\r\n        \"WIDTH\"  2.5E2\r\n        \"WEB_THICKNESS\" 10\r\n"
    "        \"FLANGE_THICKNESS\" 2.000000000E+001\r\n        \"COLOUR\" \"sky blue\"\r\n    }\r\n}\r\n\r\n"
    "PROFILE_NAME = \"WEDGE\";\r\n{\r\n    TYPE = 998; SUB_TYPE = \"TRIANGLE\"; COORDINATE = 0.000;\r\n    {\r\n    }\r\n}\r\n\r\n"
    "CROSS_SECTION_NAME = \"TRIANGLE\";\r\n{\r\n"
    "    POINT_NUMBER = 1;\r\n    {\r\n        POINT_X = 0.00; POINT_Y = 0.00;\r\n    }\r\n"
    "    POINT_NUMBER = 2;\r\n    {\r\n        POINT_X = 200.00; POINT_Y = 0.00;\r\n    }\r\n"
    "    POINT_NUMBER = 3;\r\n    {\r\n        POINT_X = 0.00; POINT_Y = 100.50;\r\n    }\r\n};\r\n\r\n"
    "PROPERTY_NAME = \"COLOUR\";\r\n{\r\n    PROFILE_TYPE = -1;\r\n    SYMBOL = \"c\";\r\n    QUANTITY_TYPE = -1;\r\n    ORDER_NUMBER = "
    "5;\r\n};\r\n";

}  // namespace

TEST_F(ProfileFiles, ProfilesComeInWithWhatTheyNeed) {
    writeFile(system / "a.lis", text);
    dpmProfileImport_c import(catalog, {}, diaImportReplace);
    ASSERT_TRUE(import.AddFile(system / "a.lis"));
    ASSERT_EQ(import.GetSelections().size(), 3u);
    EXPECT_FALSE(catalog->IsLibraryProfile("WB 1")) << "only asked about";
    EXPECT_TRUE(import.Import(import.GetSelections()));
    // Two flanges of 250 by 20 and a web of 500 - 2 * 20 = 460 by 10 make 14600 mm2.
    EXPECT_NEAR(catalog->GetCrossSectionArea("WB 1", 0), 2 * 250 * 20 + 460 * 10, 1e-6);
    // The triangle's legs are 200 and 100.5, so its area is 200 * 100.5 / 2 = 10050.
    EXPECT_NEAR(catalog->GetCrossSectionArea("WEDGE", 0), 10050, 1e-6);
    std::string colour;
    EXPECT_TRUE(catalog->GetProfileProperty("WB 1", "COLOUR", colour) && colour == "sky blue");
    EXPECT_EQ(catalog->GetRuleTree()->FirstRule()->name, "Mine");

    // Written and read again, into a new catalog, they are the same.
    const auto before = catalog->GetProfileByName("WB 1"), wedge = catalog->GetProfileByName("WEDGE");
    ASSERT_TRUE(dpmProfileExport_c(catalog).ExportCatalogToFile(system / "all.lis"));
    // A different model, so that nothing of the first import is there to hide a gap in the
    // exported file.
    system.NewModel("other");
    dpmProfileImport_c back(catalog, {}, diaImportReplace);
    ASSERT_TRUE(back.AddFile(system / "all.lis") && back.Import(back.GetSelections()));
    // Compares the contents of the two profiles, not their pointers. The first one was fetched
    // before the model changed.
    EXPECT_EQ(*catalog->GetProfileByName("WB 1"), *before);
    EXPECT_NEAR(catalog->GetCrossSectionArea("WEDGE", 0), 10050, 1e-6);
    EXPECT_EQ(catalog->GetRuleTree()->FirstRule()->name, "Mine");
}

TEST_F(ProfileFiles, AProfileHasTheNameOfItsCrossSection) {  // as "Define cross section" makes them
    // The first tuple is written out because the list takes its element type from it, and the
    // braced ones are converted to that. The points make a right triangle of 200 * 100 / 2 =
    // 10000.
    for (const auto& [number, x, y] : {std::tuple(1, 0.0, 0.0), {2, 200.0, 0.0}, {3, 0.0, 100.0}})
        catalog->AddUserProfilePoint({"OWN1", number, x, y, 0, 0, 0});
    ASSERT_TRUE(catalog->UpdateUserProfiles());
    ASSERT_TRUE(dpmProfileExport_c(catalog).ExportProfileToTextFile(system / "own.lis", "OWN1"));
    // The order matters: the first round imports into a model that has neither profile nor cross
    // section, and the second deletes the profile which that round brought in.
    for (const bool isDeleted : {false, true}) {  // its cross section stays
        if (isDeleted)
            catalog->DeleteProfile("OWN1");
        else
            system.NewModel("other");
        dpmProfileImport_c import(catalog, {}, diaImportReplace);
        ASSERT_TRUE(import.AddFile(system / "own.lis") && import.Import(import.GetSelections())) << isDeleted;
        EXPECT_NEAR(catalog->GetCrossSectionArea("OWN1", 0), 10000, 1e-6);
    }
}

TEST_F(ProfileFiles, NamesTellTheThicknessOfASheet) {  // with the options that ship
    EXPECT_EQ(catalog->ConvertProfileName("CC200*70*20*1.25"), "CC200*70*20*1.25");
    // 1.3 / 1.25 is 1.04, so an area more than 1.03 times as large shows that 1.25 was not rounded
    // to 1.3 on the way.
    EXPECT_GT(catalog->GetCrossSectionArea("CC200*70*20*1.3", 0), 1.03 * catalog->GetCrossSectionArea("CC200*70*20*1.25", 0));
    // The thickness keeps its two decimals, while the width is rounded to one.
    EXPECT_EQ(catalog->ConvertProfileName("PL6.35*211.38"), "PL6.35*211.4");
}

TEST_F(ProfileFiles, ADamagedFileChangesNothing) {
    // Changes the first occurrence in a copy of the text. The old string must occur in it, or
    // replace throws.
    const auto with = [](const std::string& old, const std::string& now) {
        return std::string(text).replace(text.find(old), old.size(), now);
    };
    // 100000 rules nested in each other and never closed: a reader that calls itself for each
    // level must give up before the stack runs out.
    std::string deep = "PROFILE DATABASE EXPORT VERSION = 3\nTREE_RULES\n{\n";
    for (int i = 0; i < 100000; ++i) deep += "RULE_ITEM\n{\n";
    // The saved catalog is the measure of what changed, so a difference anywhere in that file is
    // noticed, not just in the profiles named here.
    const std::string before = [&] {
        catalog->SaveToFile(system / "before");
        return readFile(system / "before");
    }();
    // Several cases are sound up to the damage: "truncated" ends in the cross section, after two
    // complete profiles, and the cut-off key follows the whole text. "inf" passes many number
    // parsers, so it has to be rejected as a coordinate by itself.
    const std::pair<const char*, std::string> cases[] = {
        {"version", with("VERSION = 3", "VERSION = 4")},
        {"truncated", text.substr(0, text.find("POINT_NUMBER = 2"))},
        {"not finite", with("100.50", "inf")},
        {"empty", ""},
        {"deep rules", deep},
        {"cut off within a name's key", text + "PROFILE_NA"},
        {"a later rule cut off", text.substr(0, text.find("}\r\n\r\nPROFILE_NAME")) + "RULE_ITEM\r\n{\r\n"}};
    for (const auto& [what, content] : cases) {
        writeFile(system / "bad.lis", content);
        dpmProfileImport_c import(catalog, {}, diaImportReplace);
        // The result alone isn't enough: Import is called after the failure too, and whatever is
        // still selected must not reach the catalog.
        EXPECT_FALSE(import.AddFile(system / "bad.lis")) << what;
        import.Import(import.GetSelections());
        catalog->SaveToFile(system / "after");
        EXPECT_EQ(readFile(system / "after"), before) << what;
    }

    // What can't be right doesn't come, and is named. The rest does.
    const auto own = [](const std::string& name, const char* height, const char* web, const char* flange) {
        return "PROFILE_NAME = \"" + name + "\";\n{\n TYPE = 1; SUB_TYPE = 1001; COORDINATE = 0.000;\n {\n \"HEIGHT\" " + height +
               "\n \"WIDTH\" 0.113e3\n \"WEB_THICKNESS\" " + web + "\n \"FLANGE_THICKNESS\" " + flange + "\n }\n}\n";
    };
    // The width is the one dimension that own fixes, at 113 mm. It is replaced as well, so that
    // the whole profile is in metres and its height of 0.26 would be read as less than 1 mm.
    std::string inMetres = own("METRES", "0.26", "0.0094", "0.0141");
    inMetres.replace(inMetres.find("0.113e3"), 7, "0.113");
    // THICK has two flanges of 140, together 280, in a height of 260. SOUND comes last, so it also
    // shows that reading goes on after the three bad ones.
    writeFile(system / "edited.lis", "PROFILE DATABASE EXPORT VERSION = 3\n" + own("COMMA", "260", "9,4", "14,1") +
                                         own("THICK", "260", "9.4", "140") + inMetres + own("SOUND", "260", "9.4", "14.1"));
    dpmProfileImport_c import(catalog, {}, diaImportReplace);
    ASSERT_TRUE(import.AddFile(system / "edited.lis"));
    // False means that something was left out, not that nothing came in.
    EXPECT_FALSE(import.Import(import.GetSelections()));
    const std::string told = fenestra::drive::Dump("Message 1 dialog");
    for (const char* part : {"COMMA: WEB_THICKNESS can't be 9,4", "THICK: its walls have no room", "METRES: it is smaller than 1 mm"})
        EXPECT_PRED_FORMAT2(testing::IsSubstring, part, told);
    for (const char* name : {"COMMA", "THICK", "METRES"}) EXPECT_FALSE(catalog->IsLibraryProfile(name)) << name;
    EXPECT_TRUE(catalog->IsLibraryProfile("SOUND"));

    // An old file stays when a new one can't be written.
    ASSERT_TRUE(catalog->CopyProfileItem("IPE300", "NO \"QUOTES\""));
    writeFile(system / "old.lis", "old");
    // Names stand between quotes in the text, so one that has quotes itself can't be written. The
    // failure must be found before the existing file is touched.
    EXPECT_FALSE(dpmProfileExport_c(catalog).ExportProfileToTextFile(system / "old.lis", "NO \"QUOTES\""));
    EXPECT_EQ(readFile(system / "old.lis"), "old");
    EXPECT_EQ(dpmProfileExport_c::GetExportFileName("A/B"), "A_B_renamed.lis");
}

TEST_F(ProfileFiles, FilesOfAFolderDoNotSpoilEachOther) {
    const std::string wedge = "PROFILE_NAME = \"WEDGE\"", mine = "PROFILE_NAME = \"MINE\"";
    writeFile(system / "a.lis", text);
    std::string second = text;
    // The second file keeps the cross section's name TRIANGLE but gives it other points, and it
    // makes WB 1 600 high. Both files thus disagree on a shared name, once for a cross section and
    // once for a profile.
    second.replace(second.find(wedge), wedge.size(), mine);
    second.replace(second.find("100.50"), 6, "300.00");
    second.replace(second.find("5.000000000E+002"), 16, "6.000000000E+002");
    writeFile(system / "b.lis", second);
    dpmProfileImport_c import(catalog, {}, diaImportReplace);
    ASSERT_TRUE(import.ImportDirectory(system / "") && import.Import(import.GetSelections()));
    // Still the 100.5 of the first file: the TRIANGLE read later must not reshape the profile that
    // came with the earlier one.
    EXPECT_NEAR(catalog->GetCrossSectionArea("WEDGE", 0), 10050, 1e-6);
    // 200 * 300 / 2 = 30000, from the points in the second file.
    EXPECT_NEAR(catalog->GetCrossSectionArea("MINE", 0), 30000, 1e-6) << "the file's own triangle";
    // The web is 600 - 2 * 20 = 560 high here, which gives 15600 and not the 14600 of the first
    // file.
    EXPECT_NEAR(catalog->GetCrossSectionArea("WB 1", 0), 2 * 250 * 20 + 560 * 10, 1e-6) << "the last file's";
}

TEST(StandardSizes, OfferWhatFitsTheDimensionsAbove) {
    // Each set has a line with its name, one with the dimensions and one with their units, then
    // its rows, up to an empty line.
    std::istringstream file("HEB\nh b tw\nmm mm mm\n100 100 6\n120 120 6.5\n120 80 5\n\nRING, more words\nd t\nmm in\n100 0 4\"\n");
    std::vector<diaStandardValueSet_t> sets = diaReadStandardValueSets(file);
    ASSERT_EQ(sets.size(), 2u);
    diaStandardValueSet_t& heb = sets[0];
    using Values_t = std::vector<double>;
    // 120.4 is in no row and has to be taken as 120, which leaves the rows with b = 120 and b =
    // 80.
    heb.Find("h")->chosen = 120.4;
    // Nothing stands above h, so its own choice doesn't narrow the list, and 120 is offered once
    // although two rows have it.
    EXPECT_EQ(heb.GetValues("h", true), (Values_t{100, 120}));
    EXPECT_EQ(heb.GetValues("b", true), (Values_t{120, 80}));
    heb.Find("b")->chosen = 80;
    // With h near 120 and b at 80, the row "120 80 5" is the one that remains.
    EXPECT_EQ(heb.GetValues("tw", true), (Values_t{5}));
    EXPECT_EQ(heb.GetValues("tw", false), (Values_t{6, 5})) << "6.5 is as good as 6";
    // The row is 100, 0 and 4" under two dimensions. With the 0 skipped, t gets the 4 inches, 4 *
    // 25.4 = 101.6 mm.
    EXPECT_NEAR(sets[1].GetValues("t", false)[0], 101.6, 1e-9) << "a 0 takes no place";
}
