// A change of the grid that takes apart what belongs together, or puts it into each other, says so.

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "support/steps.h"

namespace {

class PartedParts : public Steps {
protected:
    static constexpr const char* Parted = "stand apart, or in each other: ";

    static void MakeMagnetic(const std::string& bays) {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1"});
        Type(bays);
    }
    static std::string Type(const std::string& bays) {  // answers what the program tells
        Do({"set dia_grid_dialog dia_grid_xcoord \"" + bays + "\"", "answer \"New coordinates\" 1"});
        static std::string told;
        told.clear();
        EXPECT_TRUE(vgRunScriptLine("push dia_grid_dialog grid_modify", [](const char* text) { told += text; }));
        return told;
    }
    static void Beam(const std::string& from, const std::string& to) {
        Do({"run acmd_create_part_by_two_points beam pos#" + from + ";" + to});
    }
};

}  // namespace

TEST_F(PartedParts, PostsThatStandElsewhereOnTheirFootingAreNamed) {
    MakeMagnetic("0 2000 13000");
    Do({"action CreateColumn", "keyin 0,0", "keyin 2000,0", "action PadFootingProperties", "set diaConcretePadFooting profile 2800*1200",
        "set diaConcretePadFooting top 0", "set diaConcretePadFooting bottom -800", "push diaConcretePadFooting ok",
        "action CreatePadFooting", "keyin 1000,0", "action Interrupt"});
    const std::string told = Type("0 2400 13000");
    EXPECT_NE(told.find(std::string(Parted) + "2. COLUMN, FOOTING"), told.npos) << told;
}

TEST_F(PartedParts, APostIsNotTakenBackByARafterThatEndsBesideIt) {
    Beam("0:0:4500", "7500:0:6510");
    Beam("15000:0:4500", "7500:0:6510");
    Beam("9250:0:0", "9250:0:5870");
    const int post = productmodel::Structural().ObjectIds(DB_PART).back();
    Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "objects " + std::to_string(post),
        "action MoveTranslate", "set Move dx -2500", "expect \"moved apart\"", "push Move dia_move_apply"});
    MakeMagnetic("0 5*7200");
    geometry::Extrema_c box;
    ASSERT_TRUE(models().GetExtrema(post, 0, box));
    EXPECT_LT(box.max.z, 6000) << "it ends under the left rafter";
}
