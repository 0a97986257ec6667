// A floor on columns, with braces, is connected in one command: each end gets what its framing condition asks for, and nothing clashes.

#include <gtest/gtest.h>

#include <map>
#include <sstream>

#include "base/model_library.h"
#include "components/autoconnection/connection_dialog.h"
#include "components/rpc/rpclib.h"
#include "corpa/records/component.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

using model::store::Db;

namespace {

class ConnectedFloor : public testing::Test {
protected:
    ConnectedFloor() {
        for (const auto& one : dia_part_dialogs()) applied.push_back(one.values);
        system.NewModel();
    }
    ~ConnectedFloor() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
        diaAutoConnectionSettings() = {};
        rpc_CloseAllConnections();
    }

    static void Play(const std::string& script) {
        std::istringstream lines(script);
        for (std::string line; std::getline(lines >> std::ws, line);) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    static void Beams(const std::string& name, const std::string& profile, const std::string& positions) {
        Play("action PartProperties\nset part_attrib name " + name + "\nset part_attrib profile " + profile +
             "\npush part_attrib ok\naction CreateBeam");
        std::istringstream each(positions);
        for (std::string position; each >> position;) Play("keyin " + position);
        Play("action Interrupt");
    }

    static std::map<int, int> Components() {  // how many there are by their numbers
        std::map<int, int> counts;
        for (const int id : Db().Ids(DB_JOINT)) {
            ++counts[Db().Get<db_joint_c_tag>(id)->joint_no];
            EXPECT_EQ(models().GetJointStatus(id), 0) << Db().Get<db_joint_c_tag>(id)->joint_no;
        }
        return counts;
    }
    std::string Clashes() {
        Play("action SelectAll\naction ClashCheckManager");
        std::istringstream log(readFile(system / "hall/ClashCheck.log"));
        std::string clashes;
        for (std::string line; std::getline(log, line);)
            if (line.starts_with("Clash")) clashes += line + '\n';
        return clashes;
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(ConnectedFloor, InOneCommandAndNothingClashes) {
    Play(R"(
        action ColumnProperties
        set column_attrib profile HEA240
        set column_attrib bottom 0
        set column_attrib top 4500
        push column_attrib ok
        action CreateColumn
        keyin 0,0
        keyin 6000,0
        keyin 0,6000
        keyin 6000,6000
        action Interrupt
        action "Detail 1101"
        pick "View_01 window_1" 0 0 2000
        keyin 0,0,0
        pick "View_01 window_1" 6000 0 2000
        keyin 6000,0,0
        pick "View_01 window_1" 0 6000 2000
        keyin 0,6000,0
        pick "View_01 window_1" 6000 6000 2000
        keyin 6000,6000,0
        action Interrupt
        action ColumnProperties
        set column_attrib profile HEA200
        set column_attrib bottom 4500
        set column_attrib top 8000
        push column_attrib ok
        action CreateColumn
        keyin 0,0
        keyin 6000,0
        action Interrupt)");
    Beams("PRIMARY", "IPE360", "0,0,3500 6000,0,3500 0,6000,3500 6000,6000,3500");
    Beams("SECONDARY", "IPE240",
          "0,0,3500 0,6000,3500 6000,0,3500 6000,6000,3500 2000,0,3500 2000,2500,3500 2000,2500,3500 2000,6000,3500");
    Beams("TRIMMER", "IPE160", "4000,0,3660 4000,6000,3660");  // on top of the primary beams
    Beams("BRACE", "L80*80*8", "0,0,0 0,6000,3500 6000,6000,0 6000,0,3500 0,6000,0 6000,6000,3500");
    Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close");
    EXPECT_EQ(Components(), (std::map<int, int>{{11, 6}, {33, 1}, {42, 2}, {101, 10}, {141, 2}, {1101, 4}}));
    EXPECT_EQ(Clashes(), "");
}
