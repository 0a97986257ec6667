// The demonstration's frame goes to the workshop.

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "base/messages/message.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "corpa/store/store.h"
#include "dialogs/parts/part_values.h"
#include "fabrication/dialogs/nc_dialogs.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

constexpr char dialog[] = "diaNCFilesDialog";

void play(const std::string& line) { EXPECT_TRUE(vgRunScriptLine(line.c_str(), nullptr)) << line; }

class NcFiles : public testing::Test {
protected:
    NcFiles() {
        for (const auto& dialog : dia_part_dialogs()) applied.push_back(dialog.values);
        system.NewModel();
        std::ifstream script(runFolder() + "/examples/demonstration.txt");
        std::string line;
        while (std::getline(script, line) && line != "action SelectAll") {
        }
        do play(line);
        while (std::getline(script, line) && !line.starts_with("say Numbered"));
    }
    ~NcFiles() override {
        for (size_t i = 0; i < applied.size(); ++i) dia_part_dialogs()[i].values = applied[i];
        *diaGetNcFilesRecord() = {};
    }

    static std::string Folder() { return db_get_project_directory_name() + "/DSTV_Profiles"; }
    // Name, quantity, profile, code and length of each file
    static std::vector<std::string> Files() {
        std::vector<std::string> found;
        for (const std::string& name : tool_get_files_from_dir(Folder(), "*.nc1")) {
            const std::vector<std::string> lines = tool_read_lines(Folder() + "/" + name, 4);
            found.push_back(name + " " + lines.at(7) + " " + lines.at(8) + " " + lines.at(9) + " " + lines.at(10));
        }
        return found;
    }

    System system;
    std::vector<dia_part_attr_t> applied;
};

}  // namespace

TEST_F(NcFiles, OfTheDemonstration) {
    play("action NumberModified");
    play("action CreateNCFiles");
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "0"));
    system.Press(dialog, "create");
    const std::vector<std::string> expected{"P_1.nc1 6 HEA240 I 3600.00", "P_2.nc1 3 IPE400 I 7200.00", "P_3.nc1 4 IPE200 I 6000.00"};
    EXPECT_EQ(Files(), expected);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "P_2.nc1", tools::LoadFile(db_get_project_directory_name() + "/dstv_nc.log").value_or(""));
    system.Press(dialog, "close");
}

TEST_F(NcFiles, NeedNumbersAndAFolder) {
    play("action CreateNCFiles");
    ASSERT_TRUE(drive::Choose(dialog, "PartsOption", "0"));
    system.Press(dialog, "create");
    EXPECT_TRUE(Files().empty());
    EXPECT_NE(drive::Dump("run_numbering"), "") << "the user is asked to number first";
    system.Press("run_numbering", "numbering_run");
    EXPECT_EQ(Files().size(), 3u) << "and the files follow";

    const std::string earlier = tools::LoadFile(Folder() + "/P_1.nc1").value_or("");
    ASSERT_FALSE(earlier.empty());
    for (const std::string& name : tool_get_files_from_dir(Folder())) tool_remove_file(Folder() + "/" + name);
    ASSERT_TRUE(tool_rmdir(Folder(), true));
    ASSERT_TRUE(tools::SaveFile(Folder(), "a file in place of the folder"));
    system.Press(dialog, "create");
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "dstv_nc.log", drive::Dump("nc_faults"));
    system.Press(dialog, "close");
}
