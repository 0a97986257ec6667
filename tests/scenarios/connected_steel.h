/*
 * Drives a model the way a user does, by script lines, and reads back what came of it. Columns and
 * Beams set a profile in a dialog, start a command and hand their positions to Type, which keys
 * them in; Connect then selects everything and runs the automatic connection. Components, from the
 * store, and Clashes, from the log of the clash check, give the results. The values of the part
 * dialogs are saved by the constructor and put back by the destructor, which also closes the RPC
 * connections.
 */
#pragma once

// Frames that a test draws by a script, connects, and asks what came of it.

#include <gtest/gtest.h>

#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "base/model_library.h"
#include "components/rpc/rpclib.h"
#include "corpa/objects/connections.h"
#include "corpa/records/component.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "fundora/directory.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

class ConnectedSteel : public testing::Test {
protected:
    ConnectedSteel() {
        for (const auto& one : dia_part_dialogs()) applied.push_back(one.values);
        system.NewModel();
    }
    ~ConnectedSteel() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
        rpc_CloseAllConnections();
    }

    // Blank lines and leading blanks are skipped by std::ws. A line that fails is reported with
    // its text, and the lines after it still run.
    static void Play(const std::string& script) {
        std::istringstream lines(script);
        for (std::string line; std::getline(lines >> std::ws, line);) EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line;
    }
    static void Columns(const std::string& profile, int bottom, int top, const std::string& positions) {
        Play("action ColumnProperties\nset column_attrib profile " + profile + "\nset column_attrib bottom " + std::to_string(bottom) +
             "\nset column_attrib top " + std::to_string(top) + "\npush column_attrib ok\naction CreateColumn");
        Type(positions);
    }
    static void Type(const std::string& positions) {
        std::istringstream each(positions);
        for (std::string position; each >> position;) Play("keyin " + position);
        Play("action Interrupt");
    }
    static void Beams(const std::string& name, const std::string& profile, const std::string& positions) {
        Play("action PartProperties\nset part_attrib name " + name + "\nset part_attrib profile " + profile +
             "\npush part_attrib ok\naction CreateBeam");
        Type(positions);
    }

    static void LieInTheMiddle() { Play("action PartProperties\nset part_attrib position_depth Middle\npush part_attrib ok"); }

    static void Connect() { Play("action SelectAll\naction AutoConnection\npush diaAutoConnection connect\npush diaAutoConnection close"); }

    // Also expects that no component has a reason in its status, so a test that drops the result
    // still checks this.
    static std::map<int, int> Components() {  // how many there are by their numbers
        std::map<int, int> counts;
        for (const int id : model::store::Db().Ids(DB_JOINT)) {
            ++counts[model::store::Db().Get<db_joint_c_tag>(id)->joint_no];
            EXPECT_EQ(model::objects::ReasonOfStatus(id), "") << model::store::Db().Get<db_joint_c_tag>(id)->joint_no;
        }
        return counts;
    }
    // Empty when no line of the log starts with Clash, else those lines, so a failed comparison
    // shows them.
    std::string Clashes() {
        Play("action SelectAll");
        vgRunScriptLine("action ClashCheckManager", nullptr);  // false where there are clashes
        std::istringstream log(readFile(db_get_project_directory_name() + "/ClashCheck.log"));
        std::string clashes;
        for (std::string line; std::getline(log, line);)
            if (line.starts_with("Clash")) clashes += line + '\n';
        return clashes;
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};
