/*
 * Checks how spellings from other programs become profile and material names of the catalog, and
 * what an import does with names that have no match. The first test calls qz_catalog_profile and
 * qz_catalog_material directly, after opening a model. The second sends four members through an
 * import and looks at the log, at the dialog and at the parts made.
 */
#include "exchange/api/catalog_names.h"

#include "exchange/exchange_run.h"

TEST(CatalogNames, AreFoundForOtherSpellings) {
    System system;
    system.NewModel();
    // HE200A stays as it is, while HE 200 A becomes HEA200. Blanks, decimal commas, crosses and
    // foreign prefixes are evened out, and equal sides are told once or twice as the catalog does:
    // RHS 100x100x5 gives SHS100*5, L 100x10 gives L100*100*10. FL 200x10 gets its smaller size
    // first, but with our own * the order is kept. W 12 X 26 must come back unchanged, blanks
    // included.
    for (const auto& [theirs, ours] : {std::pair<const char*, const char*>{"HEA200", "HEA200"},
                                       {"HE200A", "HE200A"},  // the catalog has both
                                       {"HEA 200", "HEA200"},
                                       {"HE 200 A", "HEA200"},
                                       {"IPBL200", "HEA200"},
                                       {"ipb 300", "HEB300"},
                                       {"IPE-300", "IPE300"},
                                       {"U200", "UPN200"},
                                       {"L100X100X10", "L100*100*10"},
                                       {"L 100x10", "L100*100*10"},
                                       {"L100X100X10.0", "L100*100*10"},
                                       {"SHS100X5", "SHS100*5"},
                                       {"RHS 100x100x5", "SHS100*5"},
                                       {"QRO100X100X5", "SHS100*5"},
                                       {"CHS168,3×5", "CHS168.3*5"},
                                       {"CHS500X9", "PD500*9"},  // no size of the catalog
                                       {"PL10X200", "PL10*200"},
                                       {"FL 200x10", "FL10*200"},
                                       {"FL200*10", "FL200*10"},  // as we write it, and mean it
                                       {"HI300-8-12*200", "HI300-8-12*200"},
                                       {"W12X26", "W12X26"},
                                       {"W 12 X 26", "W 12 X 26"},
                                       {"HE200M", "HE200M"},
                                       {"", ""}})
        EXPECT_EQ(qz_catalog_profile(theirs), ours) << theirs;
    // Additions such as +N and the word ASTM are dropped, and older names such as St 37-2 lead to
    // the grade that replaced them.
    for (const auto& [theirs, ours] : {std::pair<const char*, const char*>{"S355J2", "S355J2"},
                                       {"S355J2+N", "S355J2"},
                                       {"S355J2G3", "S355J2"},
                                       {"S235", "S235JR"},
                                       {"S 235 JR + AR", "S235JR"},
                                       {"St 37-2", "S235JR"},
                                       {"FE360B", "S235JR"},
                                       {"ASTM A36", "A36"},
                                       {"C25/30", "C25/30"},
                                       {"A992", "A992"}})
        EXPECT_EQ(qz_catalog_material(theirs), ours) << theirs;
}

TEST(CatalogNames, PartsWithoutOneAreCounted) {
    System system;
    system.NewModel();
    system.TakeLog();
    const std::string head = "Packet 00\na\nb\nc\nd\ne f\n0 g\nh\n0\nPacket 10\n\"meters\" 4\n";
    std::string members;
    // Three members have the unknown A993, but two of them also have the unknown W13X27 and are
    // left out. So the material is counted once, for the IPE 300, which is made and keeps A993 as
    // its material.
    for (const auto& [section, grade] : {std::pair("W13X27", "A993"), {"W13X27", "A993"}, {"IPE 300", "A993"}, {"L100X100X10", "S355J2+N"}})
        members += "1 1 1 1 \"b\" \"m\" 0\n\"" + std::string(section) + "\" \"" + grade +
                   "\" 0 0 0\n1 0 0 1 2 3 1 5 3 0 0\n0 0\n0 0 0 0 0 0\n0 0 0 0 0 0 0 0 0 0 0 0\n";
    import(1000008, "file", head + members, {{ "type", "0" }});
    const std::string log = system.TakeLog();
    EXPECT_NE(log.find("profile 'W13X27' is not in the catalog: 2 parts left out\n"), log.npos) << log;
    EXPECT_NE(log.find("material 'A993' is not in the catalog: 1 part made all the same\n"), log.npos) << log;
    const std::string told = fenestra::drive::Text("Unknown names dialog", "message_text");
    EXPECT_NE(told.find("\nW13X27 (2)\n"), told.npos) << told;
    EXPECT_TRUE(told.ends_with("\nA993 (1)")) << told;
    std::vector<std::string> parts;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
        db_part_s part;
        models().ReadObjectRecord(id, DB_PART, part);
        parts.push_back(part.profile + " " + part.material);
    }
    EXPECT_EQ(parts, (std::vector<std::string>{"IPE300 A993", "L100*100*10 S355J2"}));
}
