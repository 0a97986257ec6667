// Standard joint types: their list, and the dialog that offers them.

#include "misc/dstv_types.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/options/opt_options.h"
#include "misc/dstv_dialog.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

// A line with an asterisk in front names the columns of the rows below it, so IH1 for IPE300 has
// HP 300, BP 150 and MH+ 48.5. IH2A and IH2B name no profile and take theirs from IH2*. Row IH3
// has too few values and is logged instead of listed.
constexpr char list[] =
    "// Plates with four or more bolts\n"
    "*IH ST PR HP BP MH+\n"
    "IH1 DSTV IPE300 300 150 48.5\n"
    "IH2* DSTV IPE300 340 150 50\n"
    "IH1 DSTV IPE100 100 55 5\n"
    "OLD DIN HEA80 1 1 1\n"
    "IH3 DSTV IPE300 340\n"
    "*IH - -\n"
    "DIN = 4014-8.8\n"
    "*IH - NV NH\n"
    "IH2A - 2 4\n"
    "IH2B - 3 4\n"
    "*IW ST PR HP BP MH+\n"
    "IW1 DSTV IPE80 80 46 2\n";

std::string text(const std::vector<std::string>& names) {
    std::string all;
    for (const std::string& name : names) all += name + " ";
    return all;
}

}  // namespace

TEST(DstvTypes, VariantsRefineThePatternOfTheirBlock) {
    System system;
    EXPECT_EQ(text(dstvReadProfiles(list, "DSTV")), "IPE80 IPE100 IPE300 ") << "by size";
    // The pattern takes in DIN as well as DSTV, which adds HEA80.
    EXPECT_EQ(text(dstvReadProfiles(list, "D*")), "HEA80 IPE80 IPE100 IPE300 ");
    std::string types;
    for (const dstvType_t& type : dstvReadTypes(list, "IPE300"))
        types += type[DSTV_NAME] + " " + dstvValue(type, "HP") + " " + dstvValue(type, "NV") + " " + dstvValue(type, "DIN") + "\n";
    // IH1 has no variants, so NV and DIN stay empty. IH2A and IH2B add their own NV to the 340 of
    // IH2*, and IH2* itself shows the 3 of the last variant.
    EXPECT_EQ(types, "IH1 300  \nIH2A 340 2 4014-8.8\nIH2B 340 3 4014-8.8\nIH2* 340 3 4014-8.8\n");
    EXPECT_NE(system.TakeLog().find("wrong number of parameters in line: *IH ST PR HP BP MH+"), std::string::npos);
}

TEST(DstvTypes, TheDialogShowsWhatATypeCarries) {
    System system;
    // The unnamed stream closes at the end of this statement, so the file is complete before the
    // dialog reads it.
    std::ofstream(system / "dstv.lis") << list;
    const std::string folders = optOptions_c::Get().GetString("QZ_INP");
    optOptions_c::Get().SetString("QZ_INP", system / "");
    dia_show_dstv_dialog("");
    const char dialog[] = "Dstv joint attributes";
    EXPECT_TRUE(drive::SelectRows(dialog, "dstv_list", {3}));
    EXPECT_EQ(drive::Text(dialog, "mh_plus"), "48.5");
    EXPECT_TRUE(drive::Choose(dialog, "dstv_type", "IH2B"));
    // IH2B has no MH+ of its own; 50 comes from IH2*.
    EXPECT_EQ(drive::Text(dialog, "mh_plus"), "50");
    EXPECT_TRUE(drive::Type(dialog, "filter_string", "IPE8*"));
    system.Press(dialog, "select");
    // A new filter leaves no row selected, so the fields are empty until one is picked.
    EXPECT_EQ(drive::Text(dialog, "mh_plus"), "");
    EXPECT_TRUE(drive::SelectRows(dialog, "dstv_list", {1}));
    EXPECT_EQ(drive::Text(dialog, "dstv_type"), "IW1");
    system.Press(dialog, "cancel");
    optOptions_c::Get().SetString("QZ_INP", folders);
}
