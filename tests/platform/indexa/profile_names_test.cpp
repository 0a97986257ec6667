/*
 * Reads profile names against the delivered catalogs and compares the results with known types,
 * sizes, outlines and section values. A text is sorted into a type and a subtype, brought into one
 * normal form and turned into dimensions; outlines, areas and properties are then asked for by the
 * same kind of name. The tests work through the profiles and options that their fixture supplies.
 * Refused names are checked beside accepted ones, so a reader that became too lenient fails as
 * well as one that became too strict.
 */
#include "catalog_fixture.h"

TEST_F(DeliveredCatalogs, UnderstandProfileTexts) {
    struct Case_s {
        std::string text, normal;
        int type, subType;
        double height, width;
    };
    // Reading ignores case and outer blanks, takes X, x and × for *, drops idle zeros of a
    // fraction and turns inches into millimetres: 1-1/2" is 1.5 * 25.4 = 38.1. Behind PL the first
    // number is the thickness and lands in width, so PL20*300 has height 300 and width 20. Without
    // a prefix 600*300 keeps its order, and a lone 250 is a width with height 0.
    const Case_s cases[] = {
        {"HEA300", "HEA300", 1, 1001, 290, 300},
        {" hea300 ", "HEA300", 1, 1001, 290, 300},
        {"PL20*300", "PL20*300", 5, 5001, 300, 20},
        {"pl20.0X300", "PL20*300", 5, 5001, 300, 20},
        {"PL20", "PL20", 5, 5001, 0, 20},
        {"FPL20*1000", "FPL20*1000", 52, 52001, 1000, 20},
        {"L200x100×10", "L200*100*10", 2, 2001, 200, 100},  // the rolled one, with its radii
        {"L201*100*10", "L201*100*10", 2, 2001, 201, 100},
        {"HI300-8-12*200", "HI300-8-12*200", 1, 1002, 300, 200},
        {"HI300-600-8-12*200", "HI300-600-8-12*200", 1, 1004, 300, 200},
        {"PD219.10*8", "PD219.1*8", 7, 7001, 219.1, 219.1},
        {"PD200*100*8", "PD200*100*8", 7, 7003, 200, 200},
        {"D20", "D20", 6, 6001, 20, 20},
        {"RHS130*70*5", "RHS130*70*5", 8, 8002, 130, 70},
        {"600*300", "600*300", 5, 5001, 600, 300},
        {"250", "250", 5, 5001, 0, 250},
        {"RCDL800*400-200*150", "RCDL800*400-200*150", 102, 102001, 800, 400},
        {"PL1-1/2\"*6\"", "PL38.1*152.4", 5, 5001, 152.4, 38.1},  // inch marks tell what they are
        {"HI20\"-1/2\"-3/4\"*1'", "HI508-12.7-19.05*304.8", 1, 1002, 508, 304.8},
    };
    for (const Case_s& c : cases) {
        int type = 0, subType = 0;
        EXPECT_TRUE(profiles->GetProfileTypeAndSubType(c.text, 1, type, subType)) << c.text;
        EXPECT_EQ(std::pair(type, subType), std::pair(c.type, c.subType)) << c.text;
        EXPECT_EQ(profiles->ConvertProfileName(c.text), c.normal) << c.text;
        // The normal form must be a fixed point: it is itself a name, and converting it again
        // changes nothing.
        EXPECT_EQ(profiles->ConvertProfileName(c.normal), c.normal);
        catalogs::ProfileData_s data;
        ASSERT_TRUE(profiles->GetProfileData(c.text, data));
        EXPECT_DOUBLE_EQ(data.v[1], c.height) << c.text;
        EXPECT_DOUBLE_EQ(data.v[2], c.width) << c.text;
    }
    // These lack a size, have a zero or negative one, a second decimal point, too many numbers or
    // an unknown prefix or size. The two texts of about 2000 characters must be refused too; the
    // message shows only their first 20.
    for (const std::string& text : {std::string(), std::string("PL"), std::string("PL20*"), std::string("PL-5"), std::string("PL0"),
                                    std::string("PL1.2.3"), std::string("PL20*300*5"), std::string("XYZ300"), std::string("600-300"),
                                    std::string("1*2*3"), std::string("HEA301"), std::string(2000, 'P'), "PL" + std::string(2000, '1')})
        EXPECT_FALSE(profiles->IsValidProfileName(text)) << text.substr(0, 20);
    // A text that cannot be read comes back unchanged, not empty.
    EXPECT_EQ(profiles->ConvertProfileName("no profile"), "no profile");
}

TEST_F(DeliveredCatalogs, EveryFamilyReadsItsOwnTemplateAndMakesASection) {
    int shapes = 0;
    for (int type = 1; type < 110; ++type)
        for (const catalogs::SubType_s& subType : profiles->GetSubTypes(type)) {
            std::vector<std::string> prefixes;
            std::string form;
            // Subtypes without a template or a parametric prefix cannot be written as a name with
            // sizes, so they are passed over; the count at the end keeps the test from succeeding
            // with hardly anything checked.
            if (!profiles->GetNameTemplate(type, subType.id, form) || !profiles->GetParametricPrefixes(prefixes, type, subType.id))
                continue;
            std::vector<pdbProfileParameter_t> defaults;
            ASSERT_TRUE(profiles->GetDefaultProperties(type, subType.id, defaults));
            for (const pdbProfileParameter_t& p : defaults) {
                // Each symbol stands in square brackets, hence the 2 added to its length. The
                // default is cut to a whole number, and one that is zero or negative becomes 300,
                // because a size of 0 would make the name invalid.
                const size_t at = form.find("[" + p.symbol + "]");
                if (at != std::string::npos) form.replace(at, p.symbol.size() + 2, std::to_string(int(p.value > 0 ? p.value : 300)));
            }
            for (const std::string& prefix : prefixes) {
                const std::string text = prefix + form;
                int foundType = 0, found = 0;
                EXPECT_TRUE(profiles->GetProfileTypeAndSubType(text, 1, foundType, found)) << text;
                EXPECT_EQ(found, subType.id) << text;
                for (const double place : {0.0, 0.5, 1.0}) {
                    catalogs::Outlines_t outline;
                    EXPECT_TRUE(profiles->GetCrossSections(text, place, 0, 1, outline)) << text;
                }
                EXPECT_GT(profiles->GetCrossSectionArea(text, 0), 10) << text;
                ++shapes;
            }
        }
    EXPECT_GT(shapes, 40);
}

TEST_F(DeliveredCatalogs, WallsThatStandInEachOtherMakeNoProfile) {
    // The walls together must fit into the outer size: two of 140 need 280 and do not fit into
    // 260, two of 60 need 120 and do not fit into 100.
    for (const char* text :
         {"HI260-10-140*113", "T150-10-200*150", "L50*50*60", "RHS100*60", "PD100*60", "HK400-10-250*300", "HK400-200-20*300"})
        EXPECT_FALSE(profiles->IsValidProfileName(text)) << text;
    // The limit itself is allowed for flanges and tubes: 2 * 130 = 260 and 2 * 50 = 100 still
    // pass.
    for (const char* text : {"HI260-10-130*113", "L50*50*49", "RHS100*50", "PD100*50", "HK400-10-190*300"})
        EXPECT_TRUE(profiles->IsValidProfileName(text)) << text;
}

TEST_F(DeliveredCatalogs, SeparatorOfTheOption) {
    // The separator changes only how sizes are written. PL20*300 is still read with a star, and a
    // name found in the library keeps the spelling it has there.
    options.values["QZ_PARAMETRIC_PROFILE_SEPARATOR"] = "X";
    catalogs::options::SetInstance(&options);
    EXPECT_EQ(profiles->ConvertProfileName("PL20*300"), "PL20X300");
    EXPECT_EQ(profiles->ConvertProfileName("L200X100X10"), "L200*100*10") << "names of the library stay";
}

TEST_F(DeliveredCatalogs, SectionValuesAgreeWithTheTables) {
    struct Case_s {
        const char *name, *property;
        // A fraction of the value, not an absolute distance: 0.005 allows half a percent.
        double value, tolerance;  // cm, as printed
    };
    // The factors turn printed centimetres into millimetres: 1e2 for an area, 1e3 for a modulus,
    // 1e4 for a moment of inertia and 1e6 for warping. The last row can be checked by hand, as a
    // solid rectangle has the plastic modulus 100 * 100 * 100 / 4 = 250e3.
    for (const Case_s& c : {Case_s{"HEA300", "CROSS_SECTION_AREA", 112.5e2, 0.005},
                            {"HEA300", "MOMENT_OF_INERTIA_X", 18263e4, 0.005},
                            {"HEA300", "MOMENT_OF_INERTIA_Y", 6310e4, 0.005},
                            {"HEA300", "PLASTIC_MODULUS_X", 1383e3, 0.005},
                            {"HEA300", "SECTION_MODULUS_X", 1260e3, 0.005},
                            {"HEA300", "RADIUS_OF_GYRATION_Y", 74.9, 0.005},
                            {"HEA300", "TORSION_CONSTANT", 85.2e4, 0.1},
                            {"HEA300", "WARPING_CONSTANT", 1200e9, 0.02},
                            {"HEA300", "COVER_AREA", 1.717e6, 0.005},
                            {"IPE300", "MOMENT_OF_INERTIA_X", 8356e4, 0.005},
                            {"IPE300", "TORSION_CONSTANT", 20.1e4, 0.12},
                            {"UPN200", "MOMENT_OF_INERTIA_X", 1910e4, 0.01},
                            {"UPN200", "MOMENT_OF_INERTIA_Y", 148e4, 0.02},
                            {"L100*100*10", "MOMENT_OF_INERTIA_X", 177e4, 0.01},
                            {"SHS100*5", "TORSION_CONSTANT", 439e4, 0.05},
                            {"SHS60*5", "WEIGHT_PER_UNIT_LENGTH", 8.42, 0.001},
                            {"SHS60*5", "MOMENT_OF_INERTIA_X", 53.3e4, 0.002},
                            {"SHS120*6.3", "WEIGHT_PER_UNIT_LENGTH", 22.2, 0.003},
                            {"SHS120*6.3", "MOMENT_OF_INERTIA_X", 603e4, 0.002},
                            {"RHS100*50*5", "WEIGHT_PER_UNIT_LENGTH", 10.8, 0.003},
                            {"RHS100*50*5", "MOMENT_OF_INERTIA_X", 167e4, 0.003},
                            {"RHS100*50*5", "MOMENT_OF_INERTIA_Y", 54.3e4, 0.002},
                            {"CHS114.3*5", "MOMENT_OF_INERTIA_Y", 257e4, 0.01},
                            {"PL100*100", "PLASTIC_MODULUS_Y", 250e3, 0.001}}) {
        double value = 0;
        ASSERT_TRUE(profiles->GetProfileProperty(c.name, c.property, value)) << c.name << c.property;
        EXPECT_NEAR(value, c.value, c.tolerance * c.value) << c.name << " " << c.property;
    }
}
