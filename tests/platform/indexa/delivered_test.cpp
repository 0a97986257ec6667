// The catalogs that ship: every name that programs contain, every row against the printed tables.

#include <filesystem>
#include <fstream>
#include <sstream>

#include "catalog_fixture.h"

namespace {

// Reads a semicolon-separated file into one map per row, keyed by the heads of the first line.
// Quotes get no special treatment, and a row must not have more cells than the head line, as
// heads[i] is not checked. A file that cannot be opened gives no rows.
std::vector<std::map<std::string, std::string>> table(const std::filesystem::path& path) {
    std::ifstream file(path);
    std::vector<std::string> heads;
    std::vector<std::map<std::string, std::string>> rows;
    for (std::string line; std::getline(file, line);) {
        std::istringstream cells(line);
        std::vector<std::string> values;
        for (std::string cell; std::getline(cells, cell, ';');) values.push_back(cell);
        if (heads.empty()) {
            heads = values;
            continue;
        }
        rows.emplace_back();
        for (size_t i = 0; i < values.size(); ++i) rows.back()[heads[i]] = values[i];
    }
    return rows;
}

}  // namespace

TEST_F(DeliveredCatalogs, ResolveEveryNameThatProgramsContain) {
    for (const char* name : {"HE300A", "HE400A", "HEA200", "HEA300", "L200*100*10", "PL1.0", "PL5", "PL20", "PL200", "PL50*50",
                             "FPL20*1000", "HI100-10-10*100", "D9", "600*300", "400*400", "300*600", "1200*1200", "2500*120", "250"}) {
        int type = 0;
        EXPECT_TRUE(profiles->IsValidProfileName(name)) << name;
        EXPECT_TRUE(profiles->GetProfileType(name, type) && type > 0) << name;
    }
    auto* materials = catalogs::MaterialCatalog_i::Get()->GetMaterialManager();
    ASSERT_TRUE(materials);
    for (const char* name : {"S235JR", "A36", "K40-1", "A500HW", "Misc_Undefined", "Concrete_Undefined", "ANTIMATERIAL"}) {
        std::string found;
        // The name found has to be the one asked for, so an alias that leads to another name would
        // fail here.
        EXPECT_TRUE(materials->FindMaterialName(name, found) && found == std::string(name)) << name;
    }
    catalogs::Assembly_s assembly;
    std::string("7990").copy(assembly.ass_din, sizeof assembly.ass_din);
    // Zero is the good result here, whereas GetAssembly answers 1.
    EXPECT_EQ(catalogs::BoltCatalog_i::Get()->GetAssemblyByName(assembly), 0);

    ASSERT_TRUE(catalogs::GetRebarCatalog() && catalogs::GetMeshCatalog());
    const catalogs::Rebar_s* bar = catalogs::GetRebarCatalog()->Find("A500HW", "12", 1);
    EXPECT_TRUE(bar && bar->bendingRadius == 60);
    EXPECT_TRUE(catalogs::GetMeshCatalog()->Find("B500A", "A142"));
}

TEST_F(DeliveredCatalogs, AgreeWithThePrintedMasses) {
    const std::filesystem::path source = std::filesystem::path(runFolder()) / "../../data/catalogs/source";
    int compared = 0;
    for (const char* series : {"ipe", "hea", "heb", "upn", "l"})
        for (auto& row : table(source / (std::string(series) + ".csv"))) {
            const double mass = std::stod(row["kg/m"]);
            // Areas are in mm² and steel weighs 7850 kg/m³, so 1000 mm² make 7.85 kg/m.
            const double computed = profiles->GetCrossSectionArea(row["name"], 0) * 7850e-6;
            EXPECT_NEAR(computed, mass, 0.015 * mass) << row["name"];
            ++compared;
        }
    // A source table that is missing yields no rows and so no failure above; the count catches
    // that.
    EXPECT_GT(compared, 160);
}

TEST_F(DeliveredCatalogs, EveryProfileHasASoundOutline) {
    const auto names = profiles->ListProfiles(0);
    ASSERT_GT(names.size(), 400u);
    for (const auto& [name, parametric] : names) {
        catalogs::Outlines_t outline;
        ASSERT_TRUE(profiles->GetCrossSections(name, 0, 1, 1000, outline)) << name;
        double area = 0;
        for (const auto& loop : outline)
            for (size_t i = 0; i < loop.size(); ++i) {
                // The remainder pairs the last point with the first, so a loop must not repeat its
                // start at the end.
                const auto &a = loop[i], &b = loop[(i + 1) % loop.size()];
                EXPECT_GT(std::hypot(a.y - b.y, a.z - b.z), 1e-4) << name;
                // Shoelace formula with a sign: counterclockwise loops add, and holes have to run
                // the other way to be taken off. A 100 by 100 square with an 80 by 80 hole gives
                // 10000 - 6400 = 3600. A negative sum would fail below, since it makes the
                // tolerance negative too.
                area += (a.y * b.z - b.y * a.z) / 2;
            }
        EXPECT_NEAR(area, profiles->GetCrossSectionArea(name, 0), 0.002 * area) << name;
        catalogs::ProfileData_s data;
        ASSERT_TRUE(profiles->GetProfileData(name, data)) << name;
        double left = 0, right = 0, bottom = 0, top = 0;
        // Only the first loop is measured, so it has to be the outer one. The limits start at
        // zero, which therefore has to lie within its extent.
        for (const auto& p : outline[0]) {
            left = std::min(left, p.y);
            right = std::max(right, p.y);
            bottom = std::min(bottom, p.z);
            top = std::max(top, p.z);
        }
        EXPECT_NEAR(top - bottom, data.v[1], 0.01) << name << ": the height lies along z";
        EXPECT_NEAR(right - left, data.v[2], 0.01) << name;
        // The middle of the height has to be at z = 0; nothing of the kind is asked of y.
        EXPECT_NEAR(top + bottom, 0, 0.001) << name;
    }
}

TEST_F(DeliveredCatalogs, BoltsHaveSizesLengthsAndScrews) {
    auto* bolts = catalogs::BoltCatalog_i::Get();
    EXPECT_EQ(bolts->GetStandards(0),
              (std::vector<std::string>{"4014-8.8", "4014-8.8-I", "4014-8.8-U", "4017-8.8", "4017-8.8-I", "4017-8.8-U", "7990", "7990-I",
                                        "7990-U", "10642-8.8", "14399-4", "14399-4-I", "14399-4-U", "Anchor-8.8"}));
    EXPECT_EQ(bolts->GetStandards(1), std::vector<std::string>{"13918-SD1"});
    EXPECT_EQ(bolts->GetSizes("7990"), (std::vector<double>{12, 16, 20, 24, 27, 30}));
    EXPECT_EQ(bolts->GetLengths("14399-4", 12).size(), 13u);
    EXPECT_TRUE(bolts->IsStudStandard("13918-SD1"));
    EXPECT_TRUE(bolts->HasNoNutsOrWashers("13918-SD1"));
    catalogs::Screw_s screw;
    // Length 57 goes up to the next one there is, 60, but 500 finds nothing. A diameter has to
    // match: 21 does not become 20 or 24.
    ASSERT_TRUE(bolts->FindScrew(screw, 20, "7990", 57));
    EXPECT_STREQ(screw.name, "7990-M20*60");
    EXPECT_FLOAT_EQ(screw.p2, 23.5f);
    EXPECT_FALSE(bolts->FindScrew(screw, 20, "7990", 500));
    EXPECT_FALSE(bolts->FindScrew(screw, 21, "7990", 50));
}
