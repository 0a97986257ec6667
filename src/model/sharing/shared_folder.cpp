/*
 * Shares a model through a plain folder. Its "packets" folder holds numbered packets of changes,
 * and its "model" folder a whole copy for those who join. Each packet leads from one baseline to
 * the next, so readIn follows this chain from the baseline of the open model, and writeOut adds a
 * packet only at its end. shrShareByFolder picks the command by its name, and the commands tell
 * the user themselves how they ended.
 */
#include "model/sharing/shared_folder.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "corpa/model/packets.h"
#include "dialogs/model/model_list.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "model/lifecycle/open_model.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/save_to_folder.h"
#include "model/sharing/sharing_operations.h"
#include "model/sharing/sharing_state.h"
#include "reports/content/report_display.h"

namespace fs = std::filesystem;

namespace {

void refuse(const char* id, const std::string& argument = {}) { msgShowMessage1Dialog("dialog_err", id, argument, msgWarning); }
void tell(const char* id, const std::string& argument = {}) { msgShowTextByMode("info", id, argument, msgInfo); }

// --- Where. The model's key names the shared folder: each user may reach it by another path.

std::string keyFile(const std::string& modelFolder) { return applJoinPath(modelFolder, "ModelSharing/Key/ModelSharingService.key"); }

bool writeKey(const std::string& modelFolder, const std::string& shared) {
    // The key lies two folders deep in the model, and they must exist before it is saved.
    tool_mkdir(PathDirectoryOf(keyFile(modelFolder)));
    return tools::SaveFile(keyFile(modelFolder), shared);
}

fs::path sharedFolder() {  // empty, and told: not shared, or out of reach
    const std::string folder = tools::LoadFile(keyFile(db_get_project_directory_name())).value_or("");
    // This is checked before the folder, so that a model that isn't shared doesn't get the message
    // about a folder out of reach.
    if (!shrIsSharedModelWithRuntimeIds()) return refuse("model_not_shared"), fs::path();
    // The folder counts as reached only if it has "packets" in it.
    if (!tool_exist_directory(applJoinPath(folder, "packets"))) return refuse("shared_folder_not_found", folder), fs::path();
    return folder;
}

std::string askForFolder(const char* title) {
    char folder[1024] = {};
    kit_dad_directorybrowser(diaGetLabelText(title), diaGetModelsFolder().c_str(), folder, sizeof folder);
    // The buffer stays empty when nothing was chosen, and callers take an empty path as a cancel.
    return *folder ? cmdModelFolderPath(folder) : "";
}

// --- Copies of the whole model

bool copyModel(const std::string& from, const std::string& name, const std::string& to) {
    std::error_code error;
    fs::create_directories(to, error);
    // The .db1 is copied by a step of its own, and join() needs it to learn the name of the model.
    return !error && cmdCopyModelFiles({from, name}, {to, name}) &&
           fs::copy_file(applJoinPath(from, name + ".db1"), applJoinPath(to, name + ".db1"), fs::copy_options::overwrite_existing, error);
}

bool offerModel(const fs::path& shared) {  // to those who join: the new copy is whole before it takes the place of the old one
    const JobName_s job = db_get_jobname();
    const std::string place = shared / "model", fresh = place + ".new", old = place + ".old";
    std::error_code error;
    // Clears what an interrupted attempt may have left, so that old files don't mix with the new
    // copy.
    fs::remove_all(fresh, error);
    if (!copyModel(job.folder, job.name, fresh)) return fs::remove_all(fresh, error), false;
    fs::remove_all(old, error);
    // An error here needs no check of its own: if the old copy is still in place, the next rename
    // can't put a folder over a folder with files, and fails as well.
    if (fs::exists(place)) fs::rename(place, old, error);
    fs::rename(fresh, place, error);
    if (error) return false;
    // The new copy is in place by now, so a failure to delete the old one doesn't count.
    return fs::remove_all(old, error), true;
}

// --- Packets

struct Packets_s {
    std::map<std::string, std::string> next;  // baseline -> the packet that leads on from it
    std::map<std::string, int> reached;       // baselines to which packets lead
    int last = 0;
};

Packets_s packetsIn(const fs::path& shared) {
    Packets_s packets;
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(shared / "packets", error)) {
        // "00012" gives 12. A packet still being written has a name that begins with ".new_",
        // which gives 0, so it is passed over.
        const int number = std::atoi(entry.path().filename().c_str());
        const model::PacketState_s state = number > 0 ? model::StateOfPacket(entry.path()) : model::PacketState_s();
        // A packet whose state can't be read still counts here, so its number isn't given out
        // again.
        packets.last = std::max(packets.last, number);
        if (state.after.empty()) continue;
        packets.next[state.before] = entry.path();
        packets.reached[state.after] = number;
    }
    return packets;
}

// A write-out that was cut off before its commit: the packet is there, or it isn't.
void finishInterrupted(const Packets_s& packets) {
    // A state with "after" set means that a write-out was begun and not settled. If a packet leads
    // to that baseline it was sent, and the commit says so; otherwise it is committed as not sent.
    if (const std::string after = model::StateOfModel().after; !after.empty()) shrCommitWriteOut(packets.reached.contains(after), {});
}

// True if somebody has already written a packet that starts from this model's baseline.
bool isFollowed(const Packets_s& packets) { return packets.next.contains(model::StateOfModel().before); }

// --- The commands

void start() {
    const JobName_s job = db_get_jobname();
    if (job.name.empty()) return refuse("no_model_to_share");
    if (shrIsSharedModelWithRuntimeIds()) return refuse("model_shared_already");
    if (kit_dad_displayquestiondialog(diaGetLabelText("albl_Sharing"), "main_frame", "win_question",
                                      diaGetLabelText("albl_Share_through_folder_question"), diaGetLabelText("albl_Choose_folder"),
                                      diaGetLabelText("albl__Cancel"), nullptr, nullptr, nullptr, nullptr) != 1)
        return;
    const std::string parent = askForFolder("albl_Folder_for_shared_models");
    if (parent.empty()) return;
    const std::string shared = applJoinPath(parent, job.name);
    // Only a folder that doesn't exist yet is accepted, so the clean-up at the end deletes nothing
    // but what was made here.
    if (fs::exists(shared)) return refuse("shared_folder_exists", shared);
    if (!cmdSaveModel(false, true)) return;

    std::error_code error;
    fs::create_directories(applJoinPath(shared, "packets"), error);
    // The order matters: the model is saved after sharing has started, and only then copied, so
    // that those who join get a model that is already shared.
    if (!error && writeKey(job.folder, shared) && shrStartSharing(shared) && cmdSaveModel(true, true) && offerModel(shared)) {
        shrUpdateSharingCommands();
        return tell("model_is_shared", shared);
    }
    // Whichever step failed, the model leaves sharing again and the half-made folder is removed.
    shrExcludeFromSharing(true);
    fs::remove_all(shared, error);
    refuse("sharing_not_started", shared);
}

bool readIn(const fs::path& shared) {  // all that has come
    const std::string conflicts = applJoinPath(db_get_project_directory_name(), "conflict.log");
    const auto sizeOfConflicts = [&] { return tools::LoadFile(conflicts).value_or("").size(); };
    // Measured before anything is read in: if the log is longer afterwards, this run has added
    // conflicts.
    const size_t before = sizeOfConflicts();
    const Packets_s packets = packetsIn(shared);
    finishInterrupted(packets);
    int count = 0;
    // With packets from A to B and from B to C, a model at A reads both and stops at C, where
    // nothing leads on. The baseline is asked for anew each time, because the commit of a packet
    // moves it.
    for (auto next = packets.next.find(model::StateOfModel().before); next != packets.next.end();
         next = packets.next.find(model::StateOfModel().before), ++count) {
        // The commit is called after a failure too, with false. The loop then ends, since later
        // packets build on the one that failed, while those before it are already committed.
        const bool isRead = shrBeginReadIn(false) && shrReadIn(next->second).isSuccess;
        shrCommitReadIn(isRead, false);
        if (!isRead) return refuse("packet_not_read_in", next->second), false;
    }
    if (count)
        tell("packets_read_in", std::to_string(count));
    else
        tell("no_packets");
    if (sizeOfConflicts() > before) {
        refuse("sharing_conflicts");
        qzShowReportInListDialog(conflicts.c_str());
    }
    return true;
}

bool writeOut(const fs::path& shared, bool isTold) {
    const Packets_s packets = packetsIn(shared);
    // Has to come before isFollowed, which looks at the baseline that this commit may change.
    finishInterrupted(packets);
    if (isFollowed(packets)) return refuse("read_in_first"), false;
    models().CommitChanges();
    // This first pass only finds out whether there is anything to write. If no item has a status
    // it ends with success, so that a baseline can also be made when there are no new changes.
    const shrResult_s found = shrWriteOut({}, shrFindOut);
    if (found.isSuccess && std::ranges::none_of(found.items, &common::SharingItem_s::status))
        return isTold ? tell("nothing_to_write_out") : void(), true;

    // The model knows of the packet before the others see it. Whose packet has the number is the next; nobody's takes its place.
    const fs::path fresh = shared / "packets" / (".new_" + db_get_username() + "_" + std::to_string(getpid())),
                   place = shared / "packets" / tools::FormatText("%05d", packets.last + 1);
    std::error_code error;
    const bool isWritten = shrWriteOut(fresh, shrWritePacket).isSuccess && cmdSaveModel(true, true);
    // If the last packet is 00007, this one becomes 00008. User name and process number in the
    // temporary name keep two writers apart until the rename.
    if (isWritten) fs::rename(fresh, place, error);
    const bool isSent = isWritten && !error;
    // The outcome is committed either way and the model saved again, so that its state agrees with
    // what is in the folder.
    const bool isCommitted = shrCommitWriteOut(isSent, place).isSuccess && cmdSaveModel(true, true);
    if (isSent) return isTold && isCommitted ? tell("changes_written_out", place) : void(), isCommitted;
    fs::remove_all(fresh, error);
    // The packet was written but its number is taken: somebody else was faster, and his changes
    // have to be read in first.
    if (isWritten && fs::exists(place))
        refuse("read_in_first");
    else
        refuse("changes_not_written_out", shared);
    return false;
}

void join() {
    const fs::path shared = askForFolder("albl_Shared_model_to_join");
    if (shared.empty()) return;
    std::string name;
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(shared / "model", error))
        if (entry.path().extension() == ".db1") name = entry.path().stem();
    // No .db1 was found, be it that the folder holds no shared model or that it can't be read.
    if (name.empty()) return refuse("no_shared_model", shared);
    const std::string folder = applJoinPath(diaGetModelsFolder().empty() ? diaGetDefaultModelsFolder() : diaGetModelsFolder(), name);
    // Also protects the folder from the clean-up below, which must only remove a copy made here.
    if (fs::exists(folder)) return refuse("model_exists_already", folder);
    // The key is written after the copy and holds the path by which this user reaches the shared
    // folder.
    if (!copyModel(shared / "model", name, folder) || !writeKey(folder, shared)) {
        fs::remove_all(folder, error);
        return refuse("shared_model_not_copied", folder);
    }
    // readIn works on the open model, so it may only run if the new copy really is the one that
    // was opened. It brings the packets written since the copy was offered.
    if (cmdOpenModel_ci::cmdOpenSelectedDatabase(folder, "", true, false) && cmdIsCurrentModelFolder(applJoinPath(folder, name + ".db1")))
        readIn(shared);
}

}  // namespace

// Returns 0 for every name, known or not; success and failure reach the user only as messages.
int shrShareByFolder(const char* method) {
    const std::string_view name = method ? method : "";
    if (name == "SharingUI.TarvoStartSharing") return start(), 0;
    if (name == "SharingUI.TarvoJoinSharing") return join(), 0;
    const bool isIn = name == "SharingUI.ReadIn", isOut = name == "SharingUI.WriteOut", isBaseline = name == "SharingUI.CreateBaseline";
    if (!isIn && !isOut && !isBaseline) return 0;
    const fs::path shared = sharedFolder();
    if (shared.empty()) return 0;
    if (isIn) readIn(shared);
    if (isOut) writeOut(shared, true);
    // The changes go out as a packet first, so that the copy offered next stands at the end of the
    // chain and those who join have little to read in.
    if (isBaseline && writeOut(shared, false)) {
        if (offerModel(shared))
            tell("baseline_created");
        else
            refuse("changes_not_written_out", shared);
    }
    return 0;
}
