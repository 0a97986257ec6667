// Two users share a model through a folder. Each has changes of his own; in the end both have all of them, once.

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "dialogs/model/model_list.h"
#include "model/lifecycle/open_model.h"
#include "model/model_support.h"
#include "model/sharing/sharing_operations.h"
#include "model/sharing/sharing_state.h"
#include "support/system.h"

namespace fs = std::filesystem;
namespace drive = fenestra::drive;

namespace {

// Lists the parts of the open model as name and profile. A multiset keeps equal ones apart, so a
// part that arrived twice would show. A part without a name gives a text that begins with a space.
std::multiset<std::string> parts() {
    std::multiset<std::string> all;
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part)) all.insert(part.name + ' ' + part.profile);
    return all;
}
// Changes only the first part that has the given name. That is why three calls with an empty name,
// one after the other, name the three new beams. When no part has the name, nothing is updated.
void change(const std::string& from, const std::string& name, const std::string& profile) {
    for (const int id : productmodel::Structural().ObjectIds(DB_PART))
        if (db_part_s part; models().ReadObjectRecord(id, DB_PART, part) && part.name == from) {
            part.name = name, part.profile = profile;
            EXPECT_TRUE(std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Update(part));
            break;
        }
    models().CommitChanges();
}

}  // namespace

TEST(SharedFolder, BringsTwoUsersTogetherAndLosesNothing) {
    System system;
    // A failed ASSERT_TRUE in here leaves only the lambda, and the test goes on in whatever model
    // is open.
    const auto open = [&](const char* user) { ASSERT_TRUE(cmdOpenModelFromCommandLine((system / user + "/hall").c_str())); };
    const std::string shared = system / "shared/hall";
    fs::create_directories(system / "shared");
    fs::create_directories(system / "eva");
    fs::create_directories(system / "udo");
    system.NewModel("eva/hall");
    for (const double y : {0, 1000, 2000}) addBeam(y);
    change("", "ONE", "HEA300");
    change("", "TWO", "HEA300");
    change("", "THREE", "HEA300");

    system.Answer("No sharing service is installed", 1);
    drive::AnswerFile("Folder for shared models", system / "shared");
    system.Run("acmdLaunchModelSharingActions", "start");
    ASSERT_TRUE(shrIsSharedModelWithRuntimeIds()) << system.TakeLog();

    diaSetModelsFolder(system / "udo");
    drive::AnswerFile("Folder of the shared model", shared);
    system.Run("acmdLaunchModelSharingActions", "join");
    // Joining leaves Udo's new copy open, so what follows up to the next open is his work.
    ASSERT_EQ(parts(), (std::multiset<std::string>{"ONE HEA300", "TWO HEA300", "THREE HEA300"})) << system.TakeLog();

    // Udo changes one and adds one, and an option; his first packet is followed by another.
    change("ONE", "UDO", "HEA400");
    addBeam(5000);
    optOptions_c::Get().SetInt("QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD", 33);
    system.Run("acmdSynchronizationWriteOutCB");
    change("UDO", "UDO2", "HEA400");
    system.Run("acmdSynchronizationWriteOutCB");
    EXPECT_TRUE(fs::exists(shared + "/packets/00002")) << system.TakeLog();
    // No change was made since the second packet, so writing out a third time must not leave an
    // empty one in the folder.
    system.Run("acmdSynchronizationWriteOutCB");
    EXPECT_FALSE(fs::exists(shared + "/packets/00003")) << "nothing has changed";

    // Eva has changed another one. What is no next packet, or not whole, changes nothing of hers.
    open("eva");
    EXPECT_NE(optOptions_c::Get().GetInt("QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD"), 33);
    change("TWO", "EVA", "IPE300");
    const auto before = parts();
    // Does by hand what the read in command does, so that the packet can be chosen: begin, read,
    // then commit with the result, which is false for a refused packet. It is true only when the
    // packet was refused and both the parts and the option are as before.
    const auto refuses = [&](const std::string& packet) {
        EXPECT_TRUE(shrBeginReadIn(false));
        const bool isRead = shrReadIn(packet).isSuccess;
        shrCommitReadIn(isRead, false);
        return !isRead && parts() == before && optOptions_c::Get().GetInt("QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD") != 33;
    };
    // Eva has read neither packet, so the second can't come before the first.
    EXPECT_TRUE(refuses(shared + "/packets/00002")) << "out of order";
    for (const char* file : {"model.db", "optmodel.db", "contents.txt"}) {
        const std::string cut = system / "cut";
        // Each round starts from a whole copy, so that just one file is cut to half its size and
        // has to be noticed by itself.
        fs::remove_all(cut);
        fs::copy(shared + "/packets/00001", cut, fs::copy_options::recursive);
        fs::resize_file(cut + "/" + file, fs::file_size(cut + "/" + file) / 2);
        EXPECT_TRUE(refuses(cut)) << file;
    }
    // Packets of Udo's wait to be read in, so Eva is told to do that first and no third packet is
    // written.
    system.Run("acmdSynchronizationWriteOutCB");
    EXPECT_NE(drive::Text("Message 1 dialog", "message_text").find("Read them in first"), std::string::npos);
    system.Press("Message 1 dialog", "warning_ok");
    EXPECT_FALSE(fs::exists(shared + "/packets/00003"));

    system.Run("acmdSynchronizationReadInCB");
    // Both packets are taken in order: ONE became UDO and then UDO2. Eva's own change of TWO, not
    // yet written out, has survived, and the last entry is the beam without a name that Udo added.
    const std::multiset<std::string> all{"UDO2 HEA400", "EVA IPE300", "THREE HEA300", " HEA300"};
    EXPECT_EQ(parts(), all) << system.TakeLog();
    EXPECT_EQ(optOptions_c::Get().GetInt("QZ_DELETE_UNNECESSARY_DG_FILES_SAFETY_PERIOD"), 33);
    system.Run("acmdSynchronizationReadInCB");
    EXPECT_EQ(parts(), all) << "once is enough";
    // Eva's change goes out now that she has read his. Udo reads it below and must arrive at the
    // same four parts.
    system.Run("acmdSynchronizationWriteOutCB");
    ASSERT_TRUE(system.SaveModel());

    open("udo");
    system.Run("acmdSynchronizationReadInCB");
    EXPECT_EQ(parts(), all) << system.TakeLog();
    ASSERT_TRUE(system.SaveModel());

    // Leaving takes away the sharing and nothing of the content.
    system.Answer("Take this model out of sharing", 1);
    system.Run("acmdExcludeFromSharing");
    EXPECT_FALSE(shrIsSharedModelWithRuntimeIds());
    EXPECT_EQ(parts(), all);
}
