/*
 * Writes a joints.def into the project directory and checks which entry a query picks for a key
 * and a value. The queries load the file themselves and keep the entries in the shared
 * jointDefaults(). A test therefore has to set the units and write its file before the first
 * query, and the fixture empties the shared entries before and after.
 */
#include <fstream>

#include "command_model.h"
#include "components/commands/environment_queries.h"
#include "components/commands/joint_default_queries.h"
#include "components/commands/joint_defaults_file.h"
#include "fundora/directory.h"

using namespace component;

namespace {

class JointDefaults : public CommandModel {
protected:
    JointDefaults() { jointDefaults() = {}; }
    ~JointDefaults() override {
        jointDefaults() = {};
        // The unit setting is shared as well, and one test turns inches on.
        ucmd_set_imperial_unit_used(false);
    }

    static void Write(const std::string& text) { std::ofstream(db_get_project_directory_name() + "/joints.def") << text; }
    // Not every record has a second key; for those without one the argument is dropped at compile
    // time.
    template <class R>
    static R Asking(const char* key, const char* secondKey = "") {
        R record;
        record.Set(record.key, key);
        if constexpr (requires { R::secondKey; }) record.Set(record.secondKey, secondKey);
        return record;
    }
};

}  // namespace

TEST_F(JointDefaults, AreOffAsShipped) {
    auto record = Asking<qz_diag_dim_t>("");
    EXPECT_EQ(joint_default_get_diag_dim(record), 0);
    // The entries count as loaded even though the query found nothing.
    EXPECT_TRUE(jointDefaults().isLoaded);
}

TEST_F(JointDefaults, ChooseTheEntryByItsValue) {
    Write(
        "JOINTDEFAULT 1\r\n  // BOLTHEIGHT A 400 99 9\nBOLTHEIGHT A 300 16 2\nBOLTHEIGHT A 600 20 3\nBOLTHEIGHT B 500 24 4\n"
        "PROFILEBOLTDIM L 100 55\nPROFILEBOLTDIM L 200 75\nANGLECLBOLTPART 16 L80*8\nANGLECLBOLTPART 20 L100*10 3 4 5 6 7 8 9\n"
        "OURS 20 " +
        std::string(60, 'x') + " 2 nan 5\nUSE_DEF_PREFIXNAME 1\nPREFIXNAME END PLATE EP 101\nSHORT END PLATE EP\n");
    // The highest entry below the height is taken, or the first one if none is below. So 600 still
    // gets the entry for 300, and 601 gets the one for 600. At 450 the line after the slashes
    // would have given 99 had it been read.
    for (const auto& [height, diameter] : {std::pair(200., 16), {450, 16}, {600, 16}, {601, 20}, {0, 16}}) {
        auto bolt = Asking<qz_bolt_height_t>("BOLTHEIGHT", "A");
        EXPECT_TRUE(joint_default_get_bolt_by_height(height, bolt) && bolt.Get(bolt.diameter) == diameter) << height;
    }
    // Here an entry counts from its own size on, with a small tolerance: 199.995 reaches 200, and
    // 99 reaches nothing.
    for (const auto& [size, length] : {std::pair(99., 0), {150, 55}, {199.995, 75}}) {
        auto dim = Asking<qz_profile_bolt_dim_t>("PROFILEBOLTDIM", "L");
        EXPECT_EQ(joint_default_get_profile_bolt_dim(size, dim), length != 0);
        EXPECT_EQ(dim.Get(dim.lengths), length);
    }
    auto clip = Asking<qz_angleclip_boltpart_t>("ANGLECLBOLTPART"), ours = Asking<qz_angleclip_boltpart_t>("OURS");
    // This lookup wants the value itself, not the nearest below: 18 finds nothing, while 20.005
    // still counts as 20.
    EXPECT_FALSE(joint_default_get_angleclip_boltpart(18, clip));
    ASSERT_TRUE(joint_default_get_angleclip_boltpart(20.005, clip) && joint_default_get_angleclip_boltpart(20, ours));
    EXPECT_EQ(clip.Get(Text_t{40, 40}), "L100*10");
    EXPECT_EQ(clip.Get(Double_t{144}), 9);
    // The text of 60 characters is cut to 39, which leaves a byte for its end.
    EXPECT_EQ(ours.Get(Text_t{40, 80}), std::string(39, 'x'));
    EXPECT_EQ(ours.Get(Double_t{120}), 2);
    EXPECT_EQ(ours.Get(Double_t{136}), UnsetDouble);

    auto name = Asking<qz_prefix_name_t>("PREFIXNAME", "END"), incomplete = Asking<qz_prefix_name_t>("SHORT", "END");
    EXPECT_TRUE(joint_default_get_part_prefix_name(name) && name.Get(name.prefix) == "EP" && name.Get(name.start) == 101);
    // The entry lacks its number. It is asked for twice, since the first refusal must not let the
    // second succeed.
    EXPECT_FALSE(joint_default_get_part_prefix_name(incomplete) || joint_default_get_part_prefix_name(incomplete));
}

TEST_F(JointDefaults, TakeInchesAndEndAtALineThatIsTooLong) {
    ucmd_set_imperial_unit_used(true);
    Write("JOINTDEFAULT 1\nDIAGDEFDIM2 9\nDIAGDEFDIM 2.05 2.05 3 4 5 6 7 8 9 10 11\nDIAGDEFDIM 7\nOURS 1 2\n" + std::string(600, 'x') +
          "\nLATE 1\n");
    auto dim = Asking<qz_diag_dim_t>("DIAGDEFDIM"), ours = Asking<qz_diag_dim_t>("OURS"), late = Asking<qz_diag_dim_t>("LATE");
    ASSERT_EQ(joint_default_get_diag_dim(dim), 1);
    // The first number is cut to a whole one before it is converted, 2 x 25.4 = 50.8, while the
    // second keeps its fraction, 2.05 x 25.4 = 52.07. The eleventh is not converted. The similar
    // key before this entry and the repeated key after it are both passed over.
    for (const auto& [item, value] : {std::pair(0, 50.8), {1, 52.07}, {10, 11}, {11, UnsetDouble}})
        EXPECT_NEAR(dim.Get(dim.numbers[item]), value, 1e-9);
    EXPECT_EQ(joint_default_get_diag_dim(ours), 3);
    // Reading stops at the line of 600 characters, so nothing after it is known.
    EXPECT_EQ(joint_default_get_diag_dim(late), 0);
}
