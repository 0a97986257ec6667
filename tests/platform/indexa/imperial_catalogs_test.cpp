// The catalogs in inches: every row keeps what its own name promises, or what the printed table says.

#include <cmath>
#include <numbers>
#include <set>

#include "catalog_fixture.h"
#include "fundora/conversion.h"

namespace {

// A pound per foot in kg/m is 0.45359237 / 0.3048.
constexpr double inch = 25.4, poundPerFoot = 1.488164;

class ImperialCatalogs : public DeliveredCatalogs {
protected:
    void SetUp() override {
        // The base has to go first, because it installs the option table that Open changes.
        DeliveredCatalogs::SetUp();
        Open("/catalogs/imperial/");
    }
    void Open(const std::string& folder) {
        options.values["QZDATADIR"] = runFolder();
        options.values["QZ_PROFDB"] = runFolder() + folder;
        ASSERT_TRUE(catalogs::OpenCatalogs(model.path().string()));
    }
    double PoundsPerFoot(const std::string& name) { return profiles->GetCrossSectionArea(name, 0) * 7850e-6 / poundPerFoot; }
};

}  // namespace

// A name such as W12X26 promises about 12 inches of depth and 26 pounds per foot. The letters
// before the first digit give the series, and only the seven listed ones are read this way; in an
// angle or a tube the number after the X is a size.
TEST_F(ImperialCatalogs, RolledShapesWeighWhatTheirNamesSay) {
    int compared = 0;
    for (const auto& [name, parametric] : profiles->ListProfiles(0)) {
        const std::string series = name.substr(0, name.find_first_of("0123456789"));
        if (!std::set<std::string>{"W", "WT", "S", "M", "HP", "C", "MC"}.contains(series)) continue;
        const double promised = std::stod(name.substr(name.find('X') + 1));
        EXPECT_NEAR(PoundsPerFoot(name), promised, 0.02 * promised) << name;
        const double depth = std::stod(name.substr(name.find_first_of("0123456789")));
        catalogs::ProfileData_s data;
        ASSERT_TRUE(profiles->GetProfileData(name, data)) << name;
        // W12X26 is checked, as 26 is below 4 * 12 = 48, with a tolerance of 0.08 * 12 + 0.3 =
        // 1.26 inches.
        if (promised < 4 * depth) {  // heavy ones are deeper
            EXPECT_NEAR(data.v[1] / inch, depth, 0.08 * depth + 0.3) << name;
        }
        ++compared;
    }
    EXPECT_GT(compared, 650);
}

TEST_F(ImperialCatalogs, OtherShapesHaveTheSizesOfTheirNames) {
    // Cuts the name at every X after the first digit and reads each piece as inches: the example
    // gives 3.5, 3 and 0.25. A piece that cannot be parsed becomes 0.
    const auto sides = [](const std::string& name) {  // "L3-1/2X3X1/4"
        std::vector<double> sizes;
        for (size_t at = name.find_first_of("0123456789"); at != std::string::npos;) {
            const size_t end = std::min(name.find('X', at), name.size());
            sizes.push_back(conversion::ParseLength(name.substr(at, end - at) + "\"").value_or(0) / inch);
            at = end < name.size() ? end + 1 : std::string::npos;
        }
        return sizes;
    };
    int angles = 0, tubes = 0;
    for (const auto& [name, parametric] : profiles->ListProfiles(0)) {
        const double area = profiles->GetCrossSectionArea(name, 0) / (inch * inch);
        if (name.starts_with("L")) {
            const auto size = sides(name);
            ASSERT_EQ(size.size(), 3u) << name;
            // Two legs that share the square at the corner: for L4X4X3/8 it is 0.375 * 7.625 =
            // 2.86 square inches. The roundings are left out, hence the wider tolerance.
            const double expected = size[2] * (size[0] + size[1] - size[2]);
            EXPECT_NEAR(area, expected, 0.025 * expected) << name;
            ++angles;
        } else if (name.starts_with("HSS")) {
            const auto size = sides(name);
            // Two sizes mean a round tube, three a rectangular one with radius 2t outside and t
            // inside. Four corners of radius r lack (4 - pi) * r * r against square ones, outside
            // as well as in the hole, which leaves the difference 4tt - tt. HSS6X6X3/8 comes to
            // 8.4375 - 0.362 = 8.075 square inches, the 27.48 pounds per foot of the list below.
            const double t = size.back(), corners = 4 - std::numbers::pi;
            const double expected = size.size() == 2 ? std::numbers::pi * t * (size[0] - t)
                                                     : 2 * t * (size[0] + size[1] - 2 * t) - corners * (4 * t * t - t * t);
            EXPECT_NEAR(area, expected, 0.01 * expected) << name;
            ++tubes;
        }
    }
    EXPECT_GT(angles, 100);
    EXPECT_GT(tubes, 200);
    for (const auto& [name, weight] : std::map<std::string, double>{{"PIPE1-1/2STD", 2.72},
                                                                    {"PIPE2XS", 5.03},
                                                                    {"PIPE4STD", 10.8},
                                                                    {"PIPE8XS", 43.43},
                                                                    {"HSS6X6X3/8", 27.48},
                                                                    {"L4X4X3/8", 9.8},
                                                                    {"L6X4X1/2", 16.2}})
        EXPECT_NEAR(PoundsPerFoot(name), weight, 0.015 * weight) << name;
    // For these the stored weight is read instead of being worked out from the area.
    for (const auto& [name, sold] : std::map<std::string, double>{{"L5X3-1/2X5/16", 8.7}, {"L8X8X1", 51}}) {
        double weight = 0;
        ASSERT_TRUE(profiles->GetProfileProperty(name, "WEIGHT_PER_UNIT_LENGTH", weight));
        EXPECT_NEAR(weight / poundPerFoot, sold, 0.003 * sold) << name << ": tables leave out its roundings";
    }
}

TEST_F(ImperialCatalogs, RolledShapesAreFoundHoweverOneWritesTheirNames) {
    conversion::set_use_imperial_units_input(true);
    // Sizes are compared by value, so .25 finds 1/4. P with one size leads to the STD pipe and PX
    // to the XS one, while P with three sizes is a parametric tube and is converted to mm: 4, 2
    // and 1/4 inches are 101.6, 50.8 and 6.35.
    for (const auto& [typed, name] : std::map<std::string, std::string>{{"HSS4X4X.25", "HSS4X4X1/4"},
                                                                        {"HSS 4*4*0.375", "HSS4X4X3/8"},
                                                                        {"L3.5X3.5X1/4", "L3-1/2X3-1/2X1/4"},
                                                                        {"L3 1/2X3 1/2X1/4", "L3-1/2X3-1/2X1/4"},
                                                                        {"HSS6.625X.280", "HSS6.625X0.280"},
                                                                        {"P1-1/2", "PIPE1-1/2STD"},
                                                                        {"p 2", "PIPE2STD"},
                                                                        {"PX1-1/4", "PIPE1-1/4XS"},
                                                                        {"P4*2*1/4", "P101.6*50.8*6.35"},
                                                                        {"PL.5*6", "PL12.7*152.4"}})
        EXPECT_EQ(profiles->ProfileToInternal(typed), name);
    // Two walls of 12 take up 24, which is more than 20; a tube of exactly 24 is still accepted.
    EXPECT_FALSE(profiles->IsValidProfileName("P20*20*12")) << "its walls are thicker than the tube";
    EXPECT_TRUE(profiles->IsValidProfileName("P24*24*12"));
    conversion::set_use_imperial_units_input(false);
}

TEST_F(ImperialCatalogs, BoltsAndBarsHaveTheSizesOfTheTrade) {
    auto* bolts = catalogs::BoltCatalog_i::Get();
    EXPECT_EQ(bolts->GetStandards(0).size(), 17u);
    EXPECT_EQ(bolts->GetSizes("A325N"), (std::vector<double>{12.7, 15.875, 19.05, 22.225, 25.4, 28.575, 31.75, 34.925, 38.1}));
    catalogs::Screw_s screw;
    // 2.1 inches go up to the next length, 2 1/4.
    ASSERT_TRUE(bolts->FindScrew(screw, 0.75 * inch, "A325N", 2.1 * inch));
    EXPECT_STREQ(screw.name, "A325-3/4X2-1/4");
    for (const std::string& standard : bolts->GetStandards(0)) {
        catalogs::Assembly_s assembly;
        ASSERT_EQ(bolts->GetAssembly(assembly, standard, false), 1);
        // Nuts and washers are found by the same call as screws, with their standard from the
        // assembly and a length of 0.
        for (const double size : bolts->GetSizes(standard)) {
            EXPECT_TRUE(bolts->FindScrew(screw, size, assembly.nut1, 0)) << standard << " has no nut for " << size;
            ASSERT_TRUE(bolts->FindScrew(screw, size, assembly.washer2, 0)) << standard << " has no washer for " << size;
            // p3 may lie between 0.01 mm below the bolt size and 1/8 inch plus 0.01 mm above it.
            EXPECT_NEAR(screw.p3 - size, inch / 16, inch / 16 + 0.01) << standard << ": the washer goes over the bolt";
        }
    }
    // The number of a bar counts eighths of an inch: #3 is 3 * 25.4 / 8 = 9.525 mm.
    for (const auto& [size, eighths] : std::map<std::string, int>{{"#3", 3}, {"#4", 4}, {"#8", 8}}) {
        const auto* bar = catalogs::GetRebarCatalog()->Find("A615-60", size, 1);
        ASSERT_TRUE(bar) << size;
        EXPECT_NEAR(bar->nominalDiameter, eighths * inch / 8, 1e-9);
    }
    for (const catalogs::Rebar_s& bar : catalogs::GetRebarCatalog()->All()) {
        if (bar.size[0] != '#') continue;
        const double area = std::numbers::pi / 4 * bar.nominalDiameter * bar.nominalDiameter;
        EXPECT_NEAR(bar.area, area, 0.02 * area) << bar.size;
        EXPECT_NEAR(bar.weightPerMetre, area * 7850e-6, 0.01 * area * 7850e-6) << bar.size;
    }
    double strength = 0;
    EXPECT_TRUE(catalogs::MaterialCatalog_i::Get()->GetProperty("A992", "FY", strength));
    EXPECT_NEAR(strength, 344.7, 0.1);
}

// Looking up a name has to reach further than listing: IPE300 is found with the inch catalogs open
// and W12X26 with the metric ones, the latter with an unchanged area, though ListProfiles gives
// fewer names after the change. Otherwise a model would lose its profiles in the other
// environment; the same goes for materials, bolts and bars.
TEST_F(ImperialCatalogs, AModelKeepsWhatItWasBuiltWithInTheOtherUnits) {
    const auto area = [&](const char* profile) { return profiles->GetCrossSectionArea(profile, 0); };
    const double wide = area("W12X26"), angle = area("L8X8X1");
    EXPECT_GT(area("IPE300"), 5000);
    const auto listed = profiles->ListProfiles(0).size();
    Open("/catalogs/");
    EXPECT_NEAR(area("W12X26"), wide, 1e-6);
    EXPECT_NEAR(area("L8X8X1"), angle, 1e-6);
    EXPECT_LT(profiles->ListProfiles(0).size(), listed) << "the lists offer what the environment has";
    EXPECT_EQ(catalogs::MaterialCatalog_i::Get()->GetDensity("4000PSI"), 2403);
    catalogs::Screw_s screw;
    EXPECT_TRUE(catalogs::BoltCatalog_i::Get()->FindScrew(screw, 0.75 * inch, "A325N", 50));
    EXPECT_TRUE(catalogs::GetRebarCatalog()->Find("A615-60", "#5", 1));
}
