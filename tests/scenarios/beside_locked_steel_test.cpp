// A factory is locked, and its extension goes on changing: what is joined to locked steel stays joined, or is named.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/frames.h"
#include "support/steps.h"

namespace {

enum { ColumnOne, ColumnTwo, ColumnThree, FactoryGirder, NewGirder };

class BesideLockedSteel : public Steps {  // two columns and the girder between them
protected:
    BesideLockedSteel() {
        Do({"action SelectAll", "action CreateGrid", "set dia_grid_dialog chkbutMagnetic_1 1", "push dia_grid_dialog grid_modify"});
        for (const char* place : {"pos#0:0:0", "pos#6000:0:0", "pos#12000:0:0"}) system.Run("acmd_create_column", "", {place});
        for (const char* ends : {"pos#0:0:3600;6000:0:3600", "pos#6000:0:3600;12000:0:3600"})
            Do({std::string("run acmd_create_part_by_two_points beam ") + ends});
        parts = productmodel::Structural().ObjectIds(DB_PART);
        Connect();
        for (const int part : {ColumnOne, ColumnTwo, FactoryGirder}) models().LockObject(parts[size_t(part)]);
    }
    static void Connect() {
        Do({"action SelectAll", "action AutoConnection", "push diaAutoConnection connect", "push diaAutoConnection close",
            "action UnselectAll"});
    }
    static void Type(const std::string& field, const std::string& text, const std::vector<std::string>& expected = {}) {
        Do({"action SelectAll", "set dia_grid_dialog " + field + " \"" + text + '"', "answer \"New coordinates\" 1"});
        Do(expected);
        Do({"push dia_grid_dialog grid_modify", "action UnselectAll"});
    }
    int HeightOf(int part) const { return int(std::lround(models().GetAxisPoints(parts[size_t(part)]).back().z)); }
    static void ExpectSound() {
        for (const int id : productmodel::Structural().ObjectIds(DB_JOINT)) EXPECT_EQ(models().GetJointStatus(id), 0) << id;
    }
    Ids_t parts;
};

}  // namespace

TEST_F(BesideLockedSteel, GirdersOfTheExtensionStayAtLockedColumns) {
    const struct {
        const char* levels;
        int column, girder;
        std::vector<std::string> expected;
    } storeys[] = {{"0 4000 3600", 4000, 3600, {"expect \"Some objects are locked\""}}, {"0 3400 3600", 3600, 3600, {}}};
    for (const auto& [levels, column, girder, expected] : storeys) {
        Type("dia_grid_zcoord", levels, expected);
        EXPECT_EQ(HeightOf(ColumnThree), column) << levels;
        EXPECT_EQ(HeightOf(NewGirder), girder) << levels;
        ExpectSound();
    }
}

TEST_F(BesideLockedSteel, LoadsAndJoistsStayAtAGirderThatStays) {
    system.Run("acmd_create_column", "", {"pos#6000:5000:0"});
    const int column = productmodel::Structural().ObjectIds(DB_PART).back();
    Do({"run acmd_create_part_by_two_points beam pos#6000:0:3600;6000:5000:3600",
        "run acmd_create_part_by_two_points beam pos#6000:2500:3600;12000:2500:3600", "action CreateLineLoad", "keyin 6000,1000,3600",
        "keyin 6000,4000,3600", "action Interrupt"});
    const int joist = productmodel::Structural().ObjectIds(DB_PART).back(), load = model::store::Db().Ids(DB_LINE_LOAD).at(0);
    models().LockObject(column);
    const auto loaded = [load] { return model::store::Db().Get<db_load_s>(load)->points.at(0); };
    Type("dia_grid_xcoord", "0 7000 4*6000", {"expect \"Some objects are locked\""});
    EXPECT_NEAR(loaded().x, 6000, 0.1);
    EXPECT_NEAR(models().GetAxisPoints(joist).front().x, 6000, 0.1);
    EXPECT_NEAR(models().GetAxisPoints(joist).back().x, 13000, 0.1);
    Type("dia_grid_zcoord", "0 4000 3600", {"expect \"Some objects are locked\""});
    EXPECT_NEAR(loaded().z, 3600, 0.1);
}

TEST_F(BesideLockedSteel, JoistsAreNamedThatALockedOneLeavesUneven) {
    const auto beam = [](int x, int y, int toX, int toY, int z) {
        const auto at = [z](int x, int y) { return std::to_string(x) + ':' + std::to_string(y) + ':' + std::to_string(z); };
        Do({"run acmd_create_part_by_two_points beam pos#" + at(x, y) + ';' + at(toX, toY)});
        return productmodel::Structural().ObjectIds(DB_PART).back();
    };
    for (const int y : {8000, 13000}) beam(4500, y, 12000, y, 3600);  // girders that end at no line
    Ids_t joists;
    for (int x = 6000; x <= 12000; x += 1500) joists.push_back(beam(x, 8000, x, 13000, 3680));
    models().LockObject(joists[3]);
    Type("dia_grid_xcoord", "0 6300 5700 3*6000", {"expect \"Some objects are locked\""});
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "evenly apart, and no longer are: 2 BEAM.",
                        std::string(daf_getstatusbartext("main_frame", "status_text_1")));
}

TEST_F(BesideLockedSteel, AChordIsNamedThatBendsAtItsSpliceWithALockedOne) {
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    for (const char* ends : {"18000:3000:3500;22000:3000:2700", "22000:3000:2700;26000:3000:1900"})
        Do({std::string("run acmd_create_part_by_two_points beam pos#") + ends});
    const Ids_t all = productmodel::Structural().ObjectIds(DB_PART);
    Connect();
    models().LockObject(all.back());
    Do({"action SelectAll", "set dia_grid_dialog dia_grid_zcoord \"0 4000 3600\"", "answer \"New coordinates\" 1"});
    vgRunScriptLine("push dia_grid_dialog grid_modify", nullptr);  // false, as not everything can follow
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "have a bend where they meet now: BEAM",
                        std::string(daf_getstatusbartext("main_frame", "status_text_1")));
}

TEST_F(BesideLockedSteel, PostsAndDiagonalsStayBetweenLockedChords) {
    Do({"action PartProperties", "set part_attrib position_depth Middle", "push part_attrib ok"});
    Ids_t girder;
    for (const char* ends : {"18000:0:0;24100:0:0", "18000:0:2500;24100:0:2500", "24000:0:0;24000:0:2500", "18000:0:2500;24000:0:0"}) {
        Do({std::string("run acmd_create_part_by_two_points beam pos#") + ends});
        girder.push_back(productmodel::Structural().ObjectIds(DB_PART).back());
    }
    for (const size_t chord : {0, 1}) models().LockObject(girder[chord]);
    Type("dia_grid_xcoord", "0 3*6000 6300 6000", {"expect \"Some objects are locked\""});
    for (const size_t part : {2, 3}) EXPECT_NEAR(models().GetAxisPoints(girder[part]).back().x, 24000, 0.1) << part;
}

TEST_F(BesideLockedSteel, JointsAtTheSeamFollowAWiderBay) {
    Type("dia_grid_xcoord", "0 6000 7000 3*6000");
    EXPECT_EQ(std::lround(models().GetAxisPoints(parts[NewGirder]).back().x), 13000);
    ExpectSound();
}

TEST_F(BesideLockedSteel, JointsThatWouldDrillALockedColumnAreNamedEachTime) {
    Do({"action PartProperties", "push part_attrib all_values", "objects " + std::to_string(parts[NewGirder]),
        "set part_attrib profile_enable 1"});
    for (const char* profile : {"HEA400", "HEA450"}) {
        Do({std::string("set part_attrib profile ") + profile, "expect \"2/A/+3600. A locked part would get other holes or cuts\"",
            "expect \"Some objects are locked\"", "push part_attrib modify"});
    }
    Do({"action SelectAll", "action UnlockObjects"});
    ExpectSound();
}

TEST_F(BesideLockedSteel, JointsThatWereLockedThemselvesFollowWhenTheyAreUnlocked) {
    const auto lowest = [](const std::string& name) {
        double z = 1e9;
        for (const int id : productmodel::Structural().ObjectIds(DB_PART)) {
            constexpr int globalBox = 3;
            geometry::Extrema_c box;
            if (model::store::Db().Get<db_part_s>(id)->name == name && models().GetExtrema(id, globalBox, box)) z = std::min(z, box.min.z);
        }
        return z;
    };
    const std::string girder = "objects " + std::to_string(parts[NewGirder]);
    Do({"action SelectAll", "action LockObjects", "action UnselectAll", girder, "action UnlockObjects", "action PartProperties",
        "push part_attrib all_values", girder, "set part_attrib profile_enable 1", "set part_attrib profile HEA450",
        "expect \"Some objects are locked\"", "push part_attrib modify"});
    const double girders = lowest("BEAM");
    EXPECT_GT(lowest("END PLATE"), girders + 50);
    Do({"action SelectAll", "action UnlockObjects"});
    EXPECT_LT(lowest("END PLATE"), girders + 1);
    ExpectSound();
}

TEST_F(BesideLockedSteel, AGirderWhoseColumnsComeBackIsJoinedAgain) {
    system.Run("acmd_create_column", "", {"pos#6000:5000:0"});
    Do({"run acmd_create_part_by_two_points beam pos#6000:0:3600;6000:5000:3600"});
    const int crossing = productmodel::Structural().ObjectIds(DB_PART).back();
    Do({"action SelectAll", "action UnlockObjects", "action UnselectAll"});
    Connect();
    for (const int part : {parts[FactoryGirder], crossing}) models().LockObject(part);
    const auto lengthOfGirder = [this] {
        constexpr int solid = 0;
        geometry::Extrema_c box;
        EXPECT_TRUE(models().GetExtrema(parts[FactoryGirder], solid, box));
        return box.max.x - box.min.x;
    };
    const double length = lengthOfGirder();
    const std::string locked = "expect \"Some objects are locked\"";
    Type("dia_grid_xcoord", "0 7000 4*6000", {"expect \"Its parts have been moved apart\"", locked});
    EXPECT_NEAR(lengthOfGirder(), length, 0.1) << "it is locked";
    Type("dia_grid_xcoord", "0 6000 7000 3*6000");
    EXPECT_NEAR(lengthOfGirder(), length, 0.1);
    ExpectSound();
}

TEST_F(BesideLockedSteel, ASecondBasePlateIsAskedAbout) {
    const int column = parts[ColumnThree];
    const std::string pick = "pick \"View_01 window_1\" 12000 0 1000", place = "keyin 12000,0,0";
    Do({"action \"Detail 1101\"", pick, place});
    const size_t plates = productmodel::Structural().ObjectIds(DB_PART).size();
    const double length = models().GetLength(column);
    Do({"answer \"Similar objects\" 2", pick, place, "action Interrupt"});
    EXPECT_EQ(productmodel::Structural().ObjectIds(DB_PART).size(), plates);
    EXPECT_EQ(models().GetLength(column), length);
}
