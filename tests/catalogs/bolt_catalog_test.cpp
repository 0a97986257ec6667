// A new assembly of bolts appears in the dialog of bolts, and stays with the model.

#include <gtest/gtest.h>

#include <numeric>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "catalogs/bolts/bolt_dialogs.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "voluma/query_interface.h"

namespace drive = fenestra::drive;

namespace {

// Names of the dialogs that the tests drive, for screws, assemblies, bolt properties and the
// question where to save.
constexpr char screws[] = "scdb_dialog", assemblies[] = "scdb_ass_dialog", bolts[] = "screw_attrib", save[] = "scdb_savedb_dialog";
// For lines that have to succeed. A failure is reported with its line and the test goes on; where
// an import may be refused, the tests call vgRunScriptLine themselves.
void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

}  // namespace

// The dialog of bolts is opened before the assembly exists and stays open, so the later choice
// also proves that its list has been refreshed.
TEST(BoltCatalog, ANewAssemblyCanBeChosen) {
    System system;
    system.NewModel();
    play("action BoltProperties");
    // Must fail first, or the same choice after the insert would prove nothing.
    EXPECT_FALSE(drive::Choose(bolts, "sp_standard", "SITE-8.8"));

    play("action BoltAssemblyCatalog");
    ASSERT_TRUE(drive::Type(assemblies, "ass_din", "SITE-8.8"));
    ASSERT_TRUE(drive::Choose(assemblies, "screw_din_om", "4014"));
    ASSERT_TRUE(drive::Choose(assemblies, "nut1_din_om", "4032"));
    ASSERT_TRUE(drive::Choose(assemblies, "washer2_din_om", "7089"));
    system.Press(assemblies, "insert");
    system.Press(assemblies, "ok");
    // Pressing ok in the catalog leads to the question where to save, and the changes are kept
    // only once that is answered, too.
    system.Press(save, "ok");
    EXPECT_FALSE(diaIsDialogDisplayed(save));
    EXPECT_TRUE(drive::Choose(bolts, "sp_standard", "SITE-8.8"));
    EXPECT_TRUE(drive::Choose(bolts, "sp_size", "16"));

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    catalogs::Assembly_s found;
    // 1 means that the assembly was found. It is read after closing and opening the model, so it
    // comes from what was saved.
    EXPECT_EQ(catalogs::BoltCatalog_i::Get()->GetAssembly(found, "SITE-8.8", false), 1);
    EXPECT_STREQ(found.nut1, "4032");
}

TEST(BoltCatalog, AStandardGetsAnotherSize) {
    System system;
    system.NewModel();
    play("action BoltCatalog");
    ASSERT_TRUE(drive::Type(screws, "din_filter", "4014"));
    system.Press(screws, "filter");
    const std::string first = drive::Text(screws, "screwname");
    EXPECT_EQ(first, "4014-M8*40");
    system.Press(screws, "insert");  // this name exists
    ASSERT_TRUE(drive::Type(screws, "screwname", "4014-M14*50"));
    ASSERT_TRUE(drive::Type(screws, "diam", "14") && drive::Type(screws, "length", "50"));
    system.Press(screws, "insert");
    // Sizes are asked for by assembly: the new screw belongs to standard 4014, and so 14 turns up
    // under 4014-8.8.
    EXPECT_TRUE(std::ranges::count(catalogs::BoltCatalog_i::Get()->GetSizes("4014-8.8"), 14.0));

    ASSERT_TRUE(drive::Choose(screws, "screwtype_om", "Washer"));
    EXPECT_FALSE(drive::Type(screws, "p6", "1")) << "washers have no additional distance";
    system.Press(screws, "delete");
    // Delete takes away the screw inserted above although the type now says washer, so the size 14
    // is gone again.
    EXPECT_FALSE(std::ranges::count(catalogs::BoltCatalog_i::Get()->GetSizes("4014-8.8"), 14.0));
    ASSERT_TRUE(drive::Type(screws, "screwname", "OFF-M14*50") && drive::Type(screws, "din", "OFF"));
    system.Press(screws, "insert");
    EXPECT_EQ(drive::Text(screws, "din"), "OFF") << "the next one begins with it, though the filter hides it";
    system.Press(screws, "ok");
    ASSERT_TRUE(drive::Choose(save, "save_choice", "Do not save"));
    system.Press(save, "ok");

    play("action BoltAssemblyCatalog");
    // Without a change there would be nothing to save, and the next ok could not show which choice
    // the dialog offers.
    system.Press(assemblies, "delete");
    system.Press(assemblies, "ok");
    EXPECT_EQ(drive::Text(save, "save_choice"), "Folder of the model") << "who has once not saved would lose the next change, too";
}

TEST(BoltCatalog, BoltsThatStandAlreadyFollowIt) {
    System system;
    system.NewModel();
    db_part_s part;
    part.profile = "PL20*200";
    const int plate = models().CreateBeam(part, {0, 0, 0}, {1000, 0, 0});
    db_bolt_s group;
    group.standard = "4014-8.8";
    group.size = 20;
    group.hole = 22;
    group.cutLength = 100;
    group.positions = {{0, 0, 0}};
    // Hides the dialog name bolts for the rest of this test.
    const int bolts = models().CreateBolts(group, {plate}, {500, 0, 0}, {600, 0, 0});
    models().CommitChanges();
    // Builds the solid anew on each call and measures the diagonal of its box, so it follows the
    // catalog as it is at that moment.
    const auto length = [&] {
        const geometry::Extrema_c box = solids::GetQueryInterface()->sol_create(bolts)->box;
        return geometry::Distance(box.min, box.max);
    };
    const double before = length();
    auto* const catalog = catalogs::BoltCatalog_i::Get();
    std::vector<std::string> names;
    // Takes the M20 screws of all lengths, because the test does not fix which length the group
    // has been given.
    catalog->FindScrews(names, "4014-M20*", "", scdb_feedback());
    for (const std::string& name : names) {
        catalogs::Screw_s screw;
        ASSERT_TRUE(catalog->GetScrew(name, screw));
        screw.p1 += 30;  // its head
        EXPECT_TRUE(catalog->UpdateRecord(catalogs::ScrewTable, &screw));
    }
    // The records are changed first and announced once, after the loop; this is the step that lets
    // bolts already in the model follow.
    scdb_catalog_changed(catalogs::ScrewTable);
    scdb_request_database_save();
    ASSERT_TRUE(drive::Choose(save, "save_choice", "Do not save"));
    system.Press(save, "ok");
    // The head grows by 30, but the diagonal of a box grows by less than one of its sides, so only
    // 20 are asked for.
    EXPECT_GT(length(), before + 20);
}

TEST(BoltCatalog, AnImportReplacesWhatTheUserAgreesTo) {
    System system;
    system.NewModel();
    auto* const catalog = catalogs::BoltCatalog_i::Get();
    const std::string file = system / "mine.bolts", name = "4014-M8*40";
    catalogs::Screw_s screw;
    ASSERT_TRUE(catalog->GetScrew(name, screw));
    catalog->ExportScrews({name}, file);
    const float exported = screw.weight;
    // Makes the catalog differ from the exported file in exactly one record, which is the count
    // that the question must name.
    screw.weight = 1;
    ASSERT_TRUE(catalog->UpdateRecord(catalogs::ScrewTable, &screw));
    play("action BoltCatalog");
    // The refusal has to come first: once the record is replaced, catalog and file agree and there
    // would be nothing left to ask.
    for (const bool isReplaced : {false, true}) {
        system.Answer("other values in this file: 1.", isReplaced ? 1 : 2);
        drive::AnswerFile("", file);
        system.Press(screws, "import");
        EXPECT_TRUE(catalog->GetScrew(name, screw) && screw.weight == (isReplaced ? exported : 1));
    }
}

TEST(BoltCatalog, WhoDeletesAllNutsIsToldOfTheBoltsThatHadThem) {
    System system;
    system.NewModel();
    db_part_s part;
    part.profile = "PL20*200";
    db_bolt_s group;
    group.standard = "4014-8.8";
    group.size = 20;
    group.positions = {{0, 0, 0}};
    ASSERT_TRUE(models().CreateBolts(group, {models().CreateBeam(part, {0, 0, 0}, {1000, 0, 0})}, {500, 0, 0}, {600, 0, 0}));
    play("action BoltCatalog");
    ASSERT_TRUE(drive::Type(screws, "din_filter", "4032"));
    system.Press(screws, "filter");
    std::vector<std::string> names;
    // The number of nuts found sets the number of rows, filled with 1, 2, 3 and so on since rows
    // count from 1. It fits only while the filter in the dialog lists the same records as this
    // search.
    std::vector<int> rows(size_t(catalogs::BoltCatalog_i::Get()->FindScrews(names, "", "4032", scdb_feedback())));
    std::iota(rows.begin(), rows.end(), 1);
    ASSERT_TRUE(drive::SelectRows(screws, "component_list", rows));
    // The one group of bolts created above uses the assembly 4014-8.8, so the question must name
    // it with a count of 1.
    system.Answer("have 4014-8.8: 1.", 1);
    system.Press(screws, "delete");
}

TEST(BoltCatalog, AnAssemblyKeepsAStandardThatTheCatalogHasLost) {
    System system;
    system.NewModel();
    auto* const catalog = catalogs::BoltCatalog_i::Get();
    catalogs::Assembly_s row;
    ASSERT_EQ(catalog->GetAssembly(row, "4014-8.8", false), 1);
    std::vector<std::string> names;
    // A copy, because row is read again further down and the nut must be compared with what it was
    // before.
    const std::string nut = row.nut1;
    catalog->FindScrews(names, "", nut, scdb_feedback());
    for (const std::string& name : names) catalog->DeleteRecord(catalogs::ScrewTable, name);
    play("action BoltAssemblyCatalog");
    ASSERT_TRUE(drive::SelectRows(assemblies, "component_list", {1}));
    // The dialog still shows the standard from the assembly, although no record of it is left to
    // choose from.
    EXPECT_EQ(drive::Text(assemblies, "nut1_din_om"), nut);
    system.Press(assemblies, "update");  // refused: there is no such nut
    ASSERT_EQ(catalog->GetAssembly(row, "4014-8.8", false), 1);
    EXPECT_EQ(row.nut1, nut);
    system.Press(assemblies, "ok");
}

TEST(BoltCatalog, AdditionalDistanceAndFiles) {
    System system;
    system.NewModel();
    auto* const catalog = catalogs::BoltCatalog_i::Get();
    // Gives -1 when the screw is missing, so one call checks both that a record exists and which
    // distance it has.
    const auto distanceOf = [&](const char* name) {
        catalogs::Screw_s screw;
        return catalog->GetScrew(name, screw) ? screw.p6 : -1;
    };
    constexpr char distance[] = "scdb_add_dist_dialog";
    play("action BoltAssemblyCatalog");
    system.Press(assemblies, "add_dist_pb");
    // The distance goes to diameter 10 only: M10*50 gets 4, while M8*50 keeps its 1.25.
    ASSERT_TRUE(drive::Choose(distance, "screw_diam_om", "10") && drive::Type(distance, "add_dist", "4"));
    system.Press(distance, "apply");
    EXPECT_EQ(distanceOf("4014-M10*50"), 4);
    EXPECT_EQ(distanceOf("4014-M8*50"), 1.25f) << "a pitch, as delivered";

    drive::AnswerFile("Export bolt assemblies", system / "mine");
    system.Press(assemblies, "export");  // with its bolts
    catalog->DeleteRecord(catalogs::AssemblyTable, "4014-8.8");
    // Removing the bolt as well as the assembly shows that the import brings back both from one
    // file.
    catalog->DeleteRecord(catalogs::ScrewTable, "4014-M10*50");
    drive::AnswerFile("Import bolt assemblies", system / "mine.bass");
    system.Press(assemblies, "import");
    EXPECT_EQ(distanceOf("4014-M10*50"), 4);
    EXPECT_EQ(drive::Text(assemblies, "ass_din"), "4014-8.8");
    drive::AnswerFile("Import bolts", system / "nowhere.bolts");
    system.Press(screws, "import");  // told, and nothing changes
    EXPECT_EQ(distanceOf("4014-M10*50"), 4);
    std::string cut = readFile(system / "mine.bass");
    // Ends the file before its last closing brackets. The lines that are left look whole, so only
    // the missing end tells that it is incomplete.
    cut.resize(cut.rfind("]}"));
    writeFile(system / "cut.bass", cut);
    catalog->DeleteRecord(catalogs::AssemblyTable, "4014-8.8");
    drive::AnswerFile("Import bolt assemblies", system / "cut.bass");
    system.Press(assemblies, "import");
    catalogs::Assembly_s row;
    EXPECT_EQ(catalog->GetAssembly(row, "4014-8.8", false), 2) << "a file that was cut off between two lines";
    // The export adds the extension itself, so this name meets the existing cut.bass and the user
    // is asked.
    drive::AnswerFile("Export bolt assemblies", system / "cut");
    system.Answer("exists already", 2);
    system.Press(assemblies, "export");
    EXPECT_EQ(readFile(system / "cut.bass"), cut) << "the user didn't want to replace it";

    play("action ExportBolts");
    const std::string listing = system / "hall/screwdb.lis", all = readFile(listing);
    // Deleted before the imports, so that a list taken even in part would bring it back and be
    // noticed.
    catalog->DeleteRecord(catalogs::ScrewTable, "4014-M10*50");
    constexpr size_t lastColumns = 5;
    writeFile(listing, all.substr(0, all.size() - lastColumns));
    vgRunScriptLine("action ImportBolts", nullptr);
    EXPECT_EQ(distanceOf("4014-M10*50"), -1) << "a list that was cut off changes nothing";
    // The full list already holds a good line for this bolt, so the -1 below shows that one bad
    // line refuses the whole list. 1e99 is too large for a float; the other text lacks the columns
    // for sizes.
    const std::string heavy = all + "4014-M10*50\t4014\t1\t10\t50\t1e99\t0\t0\t0\t0\t0\t0\n",
                      narrow = "name\tstandard\n4014-M10*50\t4014\n";
    for (const std::string& text : {heavy, narrow}) {
        writeFile(listing, text);
        vgRunScriptLine("action ImportBolts", nullptr);
        EXPECT_EQ(distanceOf("4014-M10*50"), -1) << "sizes that no bolt has, or none";
    }
    // The same list, complete again, is accepted, so the refusals above were due to the changed
    // texts.
    writeFile(listing, all);
    play("action ImportBolts");
    EXPECT_EQ(distanceOf("4014-M10*50"), 4);
    system.Press(screws, "ok");
    system.Press(assemblies, "ok");
    ASSERT_TRUE(drive::Choose(save, "save_choice", "Do not save"));
    system.Press(save, "ok");
}
