// Changes of the catalogs, their files, and what happens to damaged ones.

#include <filesystem>
#include <sstream>

#include "catalog_fixture.h"
#include "fundora/conversion.h"
#include "indexa/files.h"

// A profile with an outline and a property of its own goes through save, open and save. Comparing
// the two files byte by byte finds a value that is lost or written differently after loading. The
// quotes and the accented letter in the name test the escaping.
TEST_F(DeliveredCatalogs, SaveAndLoadGiveTheSameFile) {
    pdbProfileItem_c girder;
    girder.name = "MY \"GIRDER\" é";
    catalogs::ProfileManager_i& p = *profiles;
    pdbUserCrossSection_c section;
    for (const auto& [number, x, y] : {std::tuple(1, 0.0, 0.0), {2, 200.0, 0.0}, {3, 0.0, 100.5}})
        section.AddPoint({"", number, x, y, 0, 0, 0});
    const int id = p.AddUserCrossSection("TRIANGLE", section);
    ASSERT_GT(id, 0);
    PropertyDefinition colour{0, -1, "COLOUR", "c", "albl_Colour", pdbText, 5};
    ASSERT_TRUE(p.AddPropertyDefinition(colour));
    ASSERT_TRUE(girder.SetType(998, id));
    girder.SetText("COLOUR", 1, "green");
    ASSERT_TRUE(p.AddProfile(girder));
    ASSERT_TRUE(p.AddCrossSection(girder.name, 1));
    EXPECT_TRUE(p.HasUnsavedChanges());

    ASSERT_TRUE(p.SaveToFile(model / "profdb.bin"));
    const std::string saved = readFile(model / "profdb.bin");
    ASSERT_TRUE(catalogs::OpenCatalogs(model.path().string()));  // the model's own catalog comes before the delivered one
    // The manager behind p has to survive OpenCatalogs, as the tests go on using the same object
    // after reopening.
    double area = p.GetCrossSectionArea(girder.name, 0);
    // Half of 200 * 100.5, the right triangle from the three points.
    EXPECT_NEAR(area, 10050, 1e-6);
    std::string text;
    EXPECT_TRUE(p.GetProfileProperty(girder.name, "COLOUR", text) && text == "green");
    std::vector<double> places;
    EXPECT_TRUE(p.GetCrossSectionLocations(girder.name, places) && places == (std::vector<double>{0, 1}));
    ASSERT_TRUE(p.SaveToFile(model / "again.bin"));
    EXPECT_EQ(readFile(model / "again.bin"), saved);
    // /dev/full is a device and no folder, so nothing can be created below it and the save has to
    // report failure.
    EXPECT_FALSE(p.SaveToFile("/dev/full/profdb.bin"));
}

TEST_F(DeliveredCatalogs, ABrokenLineCostsThatLineOnly) {
    std::istringstream lines(readFile(runFolder() + "/catalogs/profdb.bin"));
    std::string damaged;
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        if (number == 5) line.resize(line.size() / 2);
        if (number == 9) line = R"({"profile":"NEW","type":1,"subtype":77777,"values":{}},)";
        damaged += line + "\n";
    }
    writeFile(model / "profdb.bin", damaged);
    const size_t before = profiles->ListProfiles(0).size();
    testing::internal::CaptureStdout();
    ASSERT_TRUE(catalogs::OpenCatalogs(model.path().string()));
    fflush(stdout);
    const std::string log = testing::internal::GetCapturedStdout();
    EXPECT_EQ(profiles->ListProfiles(0).size(), before - 2);
    EXPECT_NE(log.find("profdb.bin, line 5: "), std::string::npos) << log;
    EXPECT_NE(log.find("profdb.bin, line 9: unknown profile type"), std::string::npos) << log;
    // The first save would destroy the lines that could not be read, so a copy of the damaged file
    // has to be kept beside it. The second save replaces a sound file and must not add another
    // copy.
    ASSERT_TRUE(profiles->SaveToFile(model / "profdb.bin") && profiles->SaveToFile(model / "profdb.bin"));
    std::vector<std::string> kept;
    for (const auto& file : std::filesystem::directory_iterator(model.path()))
        if (file.path().string().find(".damaged_") != std::string::npos) kept.push_back(readFile(file.path()));
    EXPECT_EQ(kept, std::vector{damaged}) << "what the saved one lacks";

    // Here the file as a whole is unusable: empty, without a header, or of a version too new to
    // read. None of the three may stop the opening.
    for (const char* text : {"", "no catalog\n", "{\"format\":\"catalog/profiles\",\"version\":99,\"entries\":[\n]}\n"}) {
        writeFile(model / "profdb.bin", text);
        EXPECT_TRUE(catalogs::OpenCatalogs(model.path().string())) << "the delivered one takes its place";
        EXPECT_EQ(profiles->ListProfiles(0).size(), before);
    }
}

// A weight that was set by hand has to win over the calculated one, while the surface beside it is
// still calculated.
TEST_F(DeliveredCatalogs, TheWeightThatTheMillMeasuredHolds) {
    pdbProfileItem_c rail;
    ASSERT_TRUE(profiles->GetProfileItem(rail, "HEA300"));
    rail.name = "RAIL";
    rail.SetNumber("WEIGHT_PER_UNIT_LENGTH", 1, 100);
    catalogs::ProfileData_s data;
    ASSERT_TRUE(profiles->AddProfile(rail) && profiles->GetProfileData("RAIL", data));
    EXPECT_EQ(data.v[13], 100);
    EXPECT_NEAR(data.v[12], 1.717, 0.005) << "calculated, in m²/m";
}

// Stored states form a stack: each ReleaseCatalogState undoes what was changed since the latest
// StoreCatalogState. The inner one brings IPE300 back but leaves HEA300 2, which was made before
// it; the outer one takes that away too.
TEST_F(DeliveredCatalogs, CancelGoesBackToTheStoredState) {
    catalogs::ProfileManager_i& p = *profiles;
    const auto content = [&] {
        EXPECT_TRUE(p.SaveToFile(model / "state.bin"));
        return readFile(model / "state.bin");
    };
    const std::string before = content();
    ASSERT_TRUE(p.StoreCatalogState());
    EXPECT_FALSE(p.MayImport());
    std::string created;
    ASSERT_TRUE(p.AddProfileItem("HEA300", 1, 1001, created));
    EXPECT_EQ(created, "HEA300 2");
    ASSERT_TRUE(p.StoreCatalogState());  // a dialog over the dialog
    ASSERT_TRUE(p.DeleteProfile("IPE300"));
    EXPECT_FALSE(p.IsValidProfileName("IPE300"));
    ASSERT_TRUE(p.ReleaseCatalogState());
    EXPECT_TRUE(p.IsValidProfileName("IPE300"));
    EXPECT_TRUE(p.IsValidProfileName("HEA300 2"));
    ASSERT_TRUE(p.ReleaseCatalogState());
    EXPECT_EQ(content(), before);
    EXPECT_TRUE(p.ReleaseCatalogState()) << "also without one";

    // The good entry comes first, so it could already be in when the second, with a taken name and
    // no diameter, is refused.
    const catalogs::ProfileEntry_s good{"A1", 6, 6001, {{"DIAMETER", 20.0}}}, bad{"HEA300", 6, 6001, {}};
    EXPECT_FALSE(p.InsertProfiles(std::vector{good, bad}));
    EXPECT_FALSE(p.IsLibraryProfile("A1")) << "all or none";
}

TEST_F(DeliveredCatalogs, TheTreeHoldsEveryProfileOnce) {
    const auto tree = profiles->GetProfileTree("", false);
    ASSERT_TRUE(tree->IsValid());
    std::map<std::string, std::string> places;
    int items = 0;
    // Rules hang together by next among siblings and by children downwards, items by next. The
    // lambda gets itself as an argument because it cannot name itself while it is being defined.
    const auto walk = [&](const auto& self, const pdbProfileTreeRule_t* rule, const std::string& path) -> void {
        for (; rule; rule = rule->next.get()) {
            const std::string here = path + "/" + rule->name;
            for (const pdbProfileTreeItem_t* item = rule->items.get(); item; item = item->next.get()) {
                places[item->name] = here;
                ++items;
            }
            self(self, rule->children.get(), here);
        }
    };
    walk(walk, tree->Root(), "");
    EXPECT_EQ(items, tree->ProfileCount());
    EXPECT_EQ(places["HE300B"], "/albl_I_profiles/HEB");
    EXPECT_EQ(places["L100*100*10"], "/albl_L_profiles");
    EXPECT_EQ(places["RHS100*50*5"], "/albl_Rectangular_hollow_sections/RHS");
    EXPECT_EQ(places["CC"], "/albl_Other_profiles");
    EXPECT_EQ(profiles->GetProfileTree("HEA30*", false)->ProfileCount(), 1);

    // The first rule starts at its brace, without RULE_ITEM before it, and the last brace has no
    // partner in the text: the reader has to be able to begin and end within a larger block.
    std::istringstream stream(
        "    {\n        PROFILE_TYPE  = \"1 2\";\n        NAME_FILTER  = \"HE*\";\n        LABEL_STRING = \"Mine\";\n\n        RULE_ITEM\n "
        "       {\n"
        "            LABEL_STRING = \"Child\";\n        };\n    };\n    RULE_ITEM\n    {\n        LABEL_STRING = \"Second\";\n    };\n}\n");
    const auto rules = profiles->PrepareRuleTree(profiles->ReadRuleItems(stream));
    ASSERT_TRUE(rules && rules->children && rules->next);
    EXPECT_EQ(rules->profileTypes, (std::vector<int>{1, 2}));
    // A child points to its parent through level, which holds the id of the rule above.
    EXPECT_EQ(rules->children->level, rules->id);
    EXPECT_EQ(rules->next->name, "Second");
    EXPECT_EQ(rules->next->level, -6);
}

// The definition is an L with height h, width b and thickness t, its inner corner rounded with
// radius t/2. It is picked up from the ParametricProfiles folder of the model when the catalogs
// are opened.
TEST_F(DeliveredCatalogs, ParametricDefinitionsFromFiles) {
    const std::string text =
        "{\"format\":\"catalog/parametric\",\"version\":1,\"entries\":[\n"
        "{\"definition\":\"KX\",\"name\":\"[h]*[b]\",\"symbols\":[{\"symbol\":\"h\",\"value\":100},{\"symbol\":\"b\",\"value\":50},{"
        "\"symbol\":\"t\",\"value\":10}],"
        "\"contours\":[[[\"0\",\"0\"],[\"b\",\"0\"],[\"b\",\"t\"],[\"t\",\"t\",2,\"t/2\"],[\"t\",\"h\"],[\"0\",\"h\"]]]}\n]}\n";
    std::filesystem::create_directories(model / "ParametricProfiles");
    writeFile(model / "ParametricProfiles/kx.clb", text);
    ASSERT_TRUE(catalogs::OpenCatalogs(model.path().string()));
    int id = 0;
    EXPECT_TRUE(profiles->IsParametricProfile("KX", &id) && id > 0);
    EXPECT_TRUE(profiles->IsParametricProfileName("KX200*90"));
    EXPECT_FALSE(profiles->IsParametricProfileName("KX"));
    // Upright 200 * 10, foot (90 - 10) * 10, and the fillet in the inner corner, which adds the
    // square of radius 5 less a quarter circle: 2000 + 800 + 5.4. Small letters and X in place of
    // * are accepted on the way in.
    EXPECT_NEAR(profiles->GetCrossSectionArea("kx200X90", 0), 200 * 10 + 80 * 10 + (1 - 3.14159265 / 4) * 25, 0.1);
    EXPECT_EQ(profiles->ConvertProfileName("kx200X90"), "KX200*90");

    // The pair is the new name, then the existing definition: KX goes to the file as KY.
    model::catalogs::WriteClbProfileToFile({"KY", "KX"}, model / "ky.clb");
    EXPECT_EQ(model::catalogs::LoadClbProfilesFromFile(model / "ky.clb"), std::vector<std::string>{"KY"});
    EXPECT_TRUE(profiles->IsValidProfileName("KY200*90"));
    // Without its last 20 characters the text lacks the closing brackets and the last point. A
    // file that cannot be parsed and one that is not there give different exceptions.
    writeFile(model / "bad.clb", text.substr(0, text.size() - 20) + "\n");
    EXPECT_THROW(model::catalogs::LoadClbProfilesFromFile(model / "bad.clb"), model::catalogs::file_format_error);
    EXPECT_THROW(model::catalogs::LoadClbProfilesFromFile(model / "missing.clb"), model::catalogs::bad_file);
}

namespace {
class Sketches_c : public catalogs::SketchSource_i {  // one rectangle, h by b
public:
    // Registered for its own lifetime only, so the object has to exist before a sketch is used; as
    // a local of the test it is gone before the fixture closes the catalogs.
    Sketches_c() { catalogs::SetSketchSource(this); }
    ~Sketches_c() override { catalogs::SetSketchSource(nullptr); }
    bool GetOutlines(const std::string&, std::span<const catalogs::ProfileValue_s> values, catalogs::Outlines_t& outline) override {
        double h = 100, b = 50;
        // A value not called h ends up in b, and one that is not passed keeps its default of 100
        // or 50.
        for (const catalogs::ProfileValue_s& v : values) (v.name == "h" ? h : b) = v.value;
        outline.assign(1, {});
        // Counterclockwise from the origin, so point 0 is the lower left corner and point 2 the
        // upper right one; the test below relies on these indices.
        for (const auto& [y, z] : {std::pair(0.0, 0.0), {b, 0.0}, {b, h}, {0.0, h}}) {
            outline[0].emplace_back().y = y;
            outline[0].back().z = z;
        }
        return true;
    }
    bool GetParameters(const std::string&, std::vector<pdbProfileParameter_t>& parameters) override {
        parameters = {{"h", "", "h", 10, 100, {}}, {"b", "", "b", 10, 50, {}}};
        return true;
    }
    bool FindSketch(const std::string&, int& sketch, int& version) override {
        sketch = 5;
        version = 1;
        return true;
    }
};
}  // namespace

TEST_F(DeliveredCatalogs, SketchesAndProfilesOfSeveralSketches) {
    Sketches_c sketches;
    ASSERT_TRUE(profiles->AddSketchAsCrossSection(5, "LIP"));
    // The sizes fill the parameters in the order of GetParameters: h = 200 and b = 75, which makes
    // 15000.
    EXPECT_TRUE(profiles->IsSketchedProfile("LIP200*75"));
    EXPECT_NEAR(profiles->GetCrossSectionArea("LIP200*75", 0), 15000, 1e-6);

    auto item = profiles->CreateMultiCSProfileItem();
    auto* multi = dynamic_cast<pdbMultiCSProfileItem_i*>(item.get());
    ASSERT_TRUE(multi);
    ASSERT_TRUE(multi->AddCrossSection(5, 1) && multi->AddCrossSection(5, 1));
    for (const char* name : {"P1", "P2"}) ASSERT_TRUE(multi->AddUserParameter({name, "", 0, 1, "", "300", true, 0}));
    // A leading equals sign makes the text an equation over the parameters; one with an unknown
    // name, like P3 below, is refused at once.
    ASSERT_TRUE(multi->SetValue("CS1.h", 1, "=P1"));
    ASSERT_TRUE(multi->SetValue("CS2.h", 2, "=P2/2"));
    EXPECT_FALSE(multi->SetValue("CS2.h", 2, "=P3"));
    EXPECT_FALSE(multi->SetValue("CS2.Location", 2, 1.5)) << "behind the part";
    // Hidden parameters do not appear in the name, so TAPER800*400 sets P1 = 800 and P2 = 400
    // alone, and both widths stay 50.
    for (const char* name : {"CS1.b", "CS2.b"}) ASSERT_TRUE(multi->SetVisible(name, false));
    double value = 0;
    EXPECT_TRUE(multi->Evaluate("x", "P1 + P2", value) && value == 600);
    // A circle of equations is accepted when it is set and fails only when it is evaluated, so
    // both parameters go back to 300 before the profile is added.
    ASSERT_TRUE(multi->SetUserParameter("P2", 1, "=P1", ""));
    ASSERT_TRUE(multi->SetUserParameter("P1", 1, "=P2", ""));
    EXPECT_FALSE(multi->Evaluate("x", "P1", value)) << "a loop";
    for (const char* name : {"P1", "P2"}) ASSERT_TRUE(multi->SetUserParameter(name, 1, "300", ""));
    item->SetName("TAPER");
    ASSERT_TRUE(profiles->AddProfile(*item));
    EXPECT_TRUE(profiles->IsMultiCSProfile("TAPER800*400"));
    std::string another;
    ASSERT_TRUE(profiles->AddProfileItemFrom("TAPER", "PROFILE", another));
    EXPECT_NEAR(profiles->GetCrossSectionArea("PROFILE800*400", 0), 800 * 50, 1e-6);
    EXPECT_NEAR(profiles->GetCrossSectionArea("TAPER800*400", 0), 800 * 50, 1e-6);
    EXPECT_NEAR(profiles->GetCrossSectionArea("TAPER800*400", 1), 200 * 50, 1e-6);
    catalogs::Outlines_t outline;
    ASSERT_TRUE(profiles->GetCrossSections("TAPER800*400", 0.5, 1, 1, outline));
    // Half way the height is (800 + 200) / 2 = 500, and the sections are centred on z = 0, hence
    // 250 for the upper corner.
    EXPECT_NEAR(outline[0][2].z, 250, 1e-6);
    ASSERT_TRUE(profiles->SaveToFile(model / "profdb.bin"));
    ASSERT_TRUE(catalogs::OpenCatalogs(model.path().string()));
    EXPECT_NEAR(profiles->GetCrossSectionArea("TAPER800*400", 1), 200 * 50, 1e-6);

    // A third one between them, flush with the top; it takes the place of the second when that goes.
    item = profiles->GetMultiCSProfileItem("TAPER");
    // multi still points into the former item, so it has to be taken from the new one.
    multi = dynamic_cast<pdbMultiCSProfileItem_i*>(item.get());
    ASSERT_TRUE(multi->AddCrossSection(5, 1));
    ASSERT_TRUE(multi->SetVisible("CS3.h", false) && multi->SetVisible("CS3.b", false) && multi->SetValue("CS3.VerPos", 3, "Top"));
    ASSERT_TRUE(multi->SetValue("CS3.h", 3, "=CS1.b*2"));
    // The third section is 50 * 2 = 100 high with its top at 800 / 2 = 400, so its bottom is at
    // 300. After the first round section 2 is deleted, and the same place has to look the same; in
    // the second round the deletion is refused, as two sections have to remain.
    for (const int count : {3, 2}) {
        ASSERT_TRUE(profiles->UpdateProfile(*item));
        ASSERT_TRUE(profiles->GetCrossSections("TAPER800*400", 0.5, 1, 1, outline));
        EXPECT_NEAR(outline[0][2].z, 400, 1e-6) << count;
        EXPECT_NEAR(outline[0][0].z, 300, 1e-6) << count;
        ASSERT_EQ(multi->DeleteCrossSection(2), count == 3);
    }
    Variable_s variable;
    // The former CS3 is now CS2 and has kept its own setting.
    EXPECT_TRUE(multi->FindVariable("CS2.VerPos", 2, variable) && variable.equation == "Top");
}

TEST_F(DeliveredCatalogs, ProfileTextsInFeetAndInches) {
    conversion::set_use_imperial_units(true);
    conversion::set_use_imperial_units_input(true);
    EXPECT_EQ(profiles->ProfileToInternal("PL3/4\"*10\""), "PL19.05*254");
    EXPECT_EQ(profiles->ProfileToInternal("PL1/2\"*1'-2\""), "PL12.7*355.6");
    EXPECT_EQ(profiles->ProfileToInternal("L200*100*10"), "L200*100*10") << "names of the library stay";
    // Each pair is checked both ways. 10 mm is shown as 0.3937", which is 9.99998 mm, so the way
    // back has to round to come out at 10 again. 3.96875 mm is exactly 5/32".
    for (const auto& [stored, shown] :
         {std::pair("PL19.05*254", "PL3/4\"*10\""), {"PL3.96875*152.4", "PL5/32\"*6\""}, {"PL10*150", "PL0.3937\"*5.9055\""}}) {
        EXPECT_EQ(profiles->ProfileToCurrent(stored), shown) << "the workshop buys by this name";
        EXPECT_EQ(profiles->ProfileToInternal(shown), stored);
    }
    for (const auto convert : {&catalogs::ProfileManager_i::ProfileToCurrent, &catalogs::ProfileManager_i::ProfileToInternal})
        EXPECT_EQ((profiles->*convert)("W12X26"), "W12X26") << "nobody knows its units, nor finds out what is missing";
    // The unit switches are not part of the fixture, so they would stay on for the tests that
    // follow.
    conversion::set_use_imperial_units(false);
    conversion::set_use_imperial_units_input(false);
    EXPECT_EQ(profiles->ProfileToInternal("PL20*300"), "PL20*300");
}

TEST_F(DeliveredCatalogs, MaterialsBoltsAndBarsChangeAndComeBack) {
    mdbMaterialManager_i* materials = catalogs::MaterialCatalog_i::Get()->GetMaterialManager();
    double strength = 0;
    EXPECT_TRUE(catalogs::MaterialCatalog_i::Get()->GetProperty("s355", "FY", strength) && strength == 355) << "by its alias";
    // Restoring undoes the rename, so the file that is saved afterwards and opened at the end of
    // the test still has S355JR.
    ASSERT_TRUE(materials->BeginMaterialEditing());
    ASSERT_TRUE(materials->RenameMaterialItem("S355JR", "S355"));
    EXPECT_FALSE(materials->MaterialExists("S355JR"));
    EXPECT_FALSE(materials->IsMaterialNameOk(std::string(32, 'x')));
    ASSERT_TRUE(materials->RestoreMaterialEditing());
    EXPECT_TRUE(materials->MaterialExists("S355JR"));
    EXPECT_EQ(materials->SaveDatabase(model / "matdb.bin"), 0);

    auto* bolts = catalogs::BoltCatalog_i::Get();
    int updated = 0, failed = 0;
    EXPECT_TRUE(bolts->SetAdditionalDistance("7990", 16, 20, 1, 0.5, updated, failed));
    EXPECT_GT(updated, 30);
    // The export has to take the screws along with the assembly: one is deleted below and must be
    // back after the import.
    bolts->ExportAssemblies({"7990"}, model / "mine.bass", true);
    catalogs::Screw_s screw;
    ASSERT_TRUE(bolts->GetScrew("7990-M20*60", screw));
    EXPECT_EQ(screw.p6, 10);
    ASSERT_TRUE(bolts->DeleteRecord(catalogs::ScrewTable, "7990-M20*60"));
    EXPECT_FALSE(bolts->InsertAssembly([] {
        catalogs::Assembly_s a;
        strcpy(a.ass_din, "new");
        strcpy(a.screw, "unknown");
        return a;
    }()));
    bolts->ImportAssemblies(model / "mine.bass");
    EXPECT_TRUE(bolts->GetScrew("7990-M20*60", screw));

    model::catalogs::WriteRebarDefinitionToFolder("12", "A500HW", model.path().string());
    // Starts as true, so the call has to clear it: the bar read back is the one already in the
    // catalog.
    bool changed = true;
    model::catalogs::AppendRebarDefinitionsFromFolder(model.path().string(), changed);
    EXPECT_FALSE(changed);
    EXPECT_THROW(model::catalogs::WriteRebarDataItemToFile("13", "A500HW", 1, model / "x"), model::catalogs::not_found);

    ASSERT_TRUE(catalogs::OpenCatalogs(model.path().string()));
    EXPECT_TRUE(catalogs::MaterialCatalog_i::Get()->GetProperty("S355JR", "FY", strength) && strength == 355);
}

// One process plays both users by swapping the shared file. A save has to apply the user's own
// changes since opening to what the file holds by then; writing out the whole catalog would lose
// OTHERS and bring back the 65 long screw.
TEST_F(DeliveredCatalogs, TwoUsersSaveBoltsForAllModels) {
    const TemporaryFolder shared;
    for (const char* file : {"profdb.bin", "screwdb.db", "assdb.db"})
        std::filesystem::copy(runFolder() + "/catalogs/" + file, shared.path() / file);
    options.values["QZ_PROFDB"] = shared.path();
    auto* const bolts = catalogs::BoltCatalog_i::Get();
    struct : common::MessageFeedback_i {
        void Message(const std::string& text) override { ADD_FAILURE() << text; }
    } feedback;
    // One addition and one deletion for each user, since a merge that only adds would pass with
    // additions alone.
    const auto add = [&](const char* name, const char* old) {
        catalogs::Screw_s screw;
        ASSERT_TRUE(bolts->GetScrew("7990-M20*60", screw));
        strcpy(screw.name, name);
        ASSERT_TRUE(bolts->InsertScrew(screw) && bolts->DeleteRecord(catalogs::ScrewTable, old));
    };
    const auto save = [&](const std::string& file) { return bolts->SaveDatabase("QZ_PROFDB", file, catalogs::ScrewTable, 1, feedback); };

    // The other one saves while this one has the catalog open.
    add("OTHERS", "7990-M20*65");
    ASSERT_TRUE(save("screwdb.db"));
    const std::string theirs = readFile(shared / "screwdb.db");
    // Back to the delivered file, so that this user opens it without the change of the other.
    std::filesystem::copy_file(runFolder() + "/catalogs/screwdb.db", shared / "screwdb.db",
                               std::filesystem::copy_options::overwrite_existing);
    ASSERT_TRUE(catalogs::OpenCatalogs(model.path()));
    add("MINE", "7990-M20*70");
    writeFile(shared / "screwdb.db", theirs);
    ASSERT_TRUE(save("screwdb.db"));

    ASSERT_TRUE(catalogs::OpenCatalogs(model.path()));
    std::string found;
    for (const char* name : {"OTHERS", "MINE", "7990-M20*65", "7990-M20*70"})
        if (catalogs::Screw_s screw; bolts->GetScrew(name, screw)) found += std::string(name) + ' ';
    EXPECT_EQ(found, "OTHERS MINE ");

    const std::string newer = "{\"format\":\"catalog/bolts\",\"version\":99,\"entries\":[\n]}\n";
    writeFile(shared / "screwdb.db", newer);
    struct : common::MessageFeedback_i {
        void Message(const std::string& text) override { told += text; }
        std::string told;
    } refusal;
    // A file of a newer version is refused with a message and has to stay byte for byte as it was.
    EXPECT_FALSE(bolts->SaveDatabase("QZ_PROFDB", "screwdb.db", catalogs::ScrewTable, 1, refusal));
    EXPECT_EQ(refusal.told, "openfail");
    EXPECT_EQ(readFile(shared / "screwdb.db"), newer);
}

TEST_F(DeliveredCatalogs, TwoUsersSaveProfilesForAllModels) {
    const TemporaryFolder shared;
    const std::string file = shared / "profdb.bin", delivered = readFile(runFolder() + "/catalogs/profdb.bin");
    writeFile(file, delivered);
    options.values["QZ_PROFDB"] = shared.path();
    // Opens afresh, so each user starts from what the file holds at that time. The three points
    // make a right triangle of size * size / 2: 5000 for 100 and 20000 for 200.
    const auto change = [&](const char* name, double size, const char* old) {
        ASSERT_TRUE(catalogs::OpenCatalogs(model.path()));
        for (const auto& [number, x, y] : {std::tuple(1, 0.0, 0.0), {2, size, 0.0}, {3, 0.0, size}})
            ASSERT_TRUE(profiles->AddUserProfilePoint({name, number, x, y}));
        ASSERT_TRUE(profiles->DeleteProfile(old));
    };
    change("OTHERS", 100, "HEA100");
    ASSERT_TRUE(catalogs::SaveProfilesForAllModels(file, false));
    const std::string theirs = readFile(file);
    writeFile(file, delivered);
    change("MINE", 200, "HEA120");
    writeFile(file, theirs);  // while this one has the catalog open
    ASSERT_TRUE(catalogs::SaveProfilesForAllModels(file, false));

    ASSERT_TRUE(catalogs::OpenCatalogs(model.path()));
    EXPECT_NEAR(profiles->GetCrossSectionArea("OTHERS", 0), 5000, 1e-6);
    EXPECT_NEAR(profiles->GetCrossSectionArea("MINE", 0), 20000, 1e-6);
    EXPECT_TRUE(!profiles->IsLibraryProfile("HEA100") && !profiles->IsLibraryProfile("HEA120") && profiles->IsLibraryProfile("HEA140"));

    writeFile(file, "{\"format\":\"catalog/profiles\",\"version\":99,\"entries\":[\n]}\n");
    EXPECT_FALSE(catalogs::SaveProfilesForAllModels(file, false)) << "what a newer version has written stays";
}

// The folder of the firm has only profdb.bin. The other catalogs then have to come from the data
// directory, so each one is looked for on its own.
TEST_F(DeliveredCatalogs, AFirmKeepsOnlyTheCatalogsThatItHasChanged) {
    const TemporaryFolder firm;
    options.values["QZ_PROFDB"] = firm.path();
    options.values["QZDATADIR"] = runFolder();
    pdbProfileItem_c girder = *profiles->GetProfileByName("HEA300");
    girder.name = "GIRDER OF THE FIRM";
    ASSERT_TRUE(profiles->AddProfile(girder) && profiles->SaveToFile(firm / "profdb.bin"));
    ASSERT_TRUE(catalogs::OpenCatalogs(model.path()));
    EXPECT_TRUE(profiles->IsLibraryProfile(girder.name));
    EXPECT_TRUE(catalogs::MaterialCatalog_i::Get()->GetMaterialManager()->MaterialExists("S355JR"));
    EXPECT_FALSE(catalogs::BoltCatalog_i::Get()->GetStandards(2).empty());

    // The switch changes where the missing catalogs come from, but the firm's own file still
    // counts.
    options.values["QZ_IMPERIAL"] = "TRUE";
    ASSERT_TRUE(catalogs::OpenCatalogs(model.path()));
    EXPECT_TRUE(profiles->IsLibraryProfile(girder.name));
    EXPECT_TRUE(catalogs::MaterialCatalog_i::Get()->GetMaterialManager()->MaterialExists("A992")) << "the rest is in inches, too";
}
