/*
 * Lets users work on one model through a plain folder that holds a copy of it and numbered packets
 * of changes. The packets form a chain: each leads from one baseline to the next, and the model's
 * own baseline tells which it holds and which comes next. Reading in and writing out both start
 * with findPackets, which mends packets, settles a write-out that was cut off and brings back lost
 * work. Writing out demands that the last packet has been read in, so that the chain doesn't fork.
 * Copies get their final name only when they are whole.
 */
#include "sharing/shared_folder.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/messages/report_display.h"
#include "base/messages/short_list.h"
#include "base/model_library.h"
#include "base/process/appl_path.h"
#include "base/tools/dstring.h"
#include "corpa/model/packets.h"
#include "corpa/model/shared_marks.h"
#include "corpa/model/unsaved_changes.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "dialogs/model/model_list.h"
#include "dialogs/numbering/numbering_settings.h"
#include "dialogs/questions/questions.h"
#include "dialogs/views/grid_dialogs.h"
#include "drawings/editor/drawing_session.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "model/copy_move/placement_checks.h"
#include "model/lifecycle/model_paths.h"
#include "model/lifecycle/reference_files.h"
#include "model/lifecycle/save_model.h"
#include "model/lifecycle/save_to_folder.h"
#include "sharing/conflict_list.h"
#include "sharing/packet_contents.h"
#include "sharing/shared_files.h"
#include "sharing/sharing_catalogs.h"
#include "sharing/sharing_operations.h"
#include "sharing/sharing_state.h"
#include "shell/lifecycle/open_model.h"
#include "shell/views/user_setup.h"

namespace fs = std::filesystem;

namespace {

void refuse(const char* id, const std::string& argument = {}) { msgShowMessage1Dialog("dialog_err", id, argument, msgWarning); }
void tell(const char* id, const std::string& argument = {}) { msgShowTextByMode("info", id, argument, msgInfo); }

// --- Where. The model's key names the shared folder: each user may reach it by another path.

std::string keyFile(const std::string& modelFolder) { return applJoinPath(modelFolder, "ModelSharing/Key/ModelSharingService.key"); }

constexpr char knownFolders[] = "SharedFolders";  // that this user has chosen or agreed to

// The folder is noted as known first, so agreesTo won't ask about one that the user has picked.
bool writeKey(const std::string& modelFolder, const std::string& shared) {
    diaSetRegistryInt(knownFolders, nullptr, shared.c_str(), 1);
    tool_mkdir(PathDirectoryOf(keyFile(modelFolder)));
    return tools::SaveFile(keyFile(modelFolder), shared);
}

bool agreesTo(const std::string& shared) {  // a model from a stranger may name any folder, and would get the user's changes there
    int isKnown = 0;
    diaGetRegistryInt(knownFolders, nullptr, shared.c_str(), &isKnown);
    if (isKnown) return true;
    std::string text = msgGetText("dialog", "ask_for_shared_folder");
    size_t position = 0;
    msgPutArgument(text, position, shared);
    if (!diaConfirmOkCancel(text.c_str())) return false;
    diaSetRegistryInt(knownFolders, nullptr, shared.c_str(), 1);
    return true;
}

bool isThere(const fs::path& path) {  // not where the network has gone
    std::error_code error;
    return fs::exists(path, error);
}

std::string askForFolder(const char* title) {
    char folder[1024] = {};
    kit_dad_directorybrowser(diaGetLabelText(title), diaGetModelsFolder().c_str(), folder, sizeof folder);
    return *folder ? cmdModelFolderPath(folder) : "";
}

std::string modelIn(const fs::path& shared) {  // that was offered there; empty: none
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(shared / "model", error))
        if (entry.path().extension() == ".db1") return entry.path();
    return {};
}

// --- Copies of the whole model

bool copyModel(const std::string& from, const std::string& name, const std::string& to) {
    std::error_code error;
    fs::create_directories(to, error);
    return !error && cmdCopyModelFiles({from, name}, {to, name}) &&
           fs::copy_file(applJoinPath(from, name + ".db1"), applJoinPath(to, name + ".db1"), fs::copy_options::overwrite_existing, error);
}

bool offerModel(const fs::path& shared) {  // to those who join: the new copy is whole before it takes the place of the old one
    const JobName_s job = db_get_jobname();
    const std::string place = shared / "model", fresh = place + ".new", old = place + ".old";
    std::error_code error;
    fs::remove_all(fresh, error);
    if (!copyModel(job.folder, job.name, fresh) || !cmdCopyReferenceFiles(fresh)) {
        fs::remove_all(fresh, error);
        return false;
    }
    // A rename onto a folder with files in it fails, so the last copy moves aside first, and an
    // older .old has to go before that. If the first rename fails, the second fails too, and its
    // error decides.
    fs::remove_all(old, error);
    if (isThere(place)) fs::rename(place, old, error);
    fs::rename(fresh, place, error);
    if (error) return false;
    fs::remove_all(old, error);
    return true;
}

// --- Packets

std::string placeOf(const fs::path& shared, int number) { return shared / "packets" / tools::FormatText("%05d", number); }

// The packets as links of a chain. If number 3 leads from baseline A to B, leadingOn has A: 3 and
// reached has B: 3, so a model at A reads it next, and one at B holds it. The maps are a snapshot
// of the folder, but the model's baseline is asked anew at each call, so Next moves on as packets
// are read in.
struct Packets_s {
    std::map<std::string, int> leadingOn;  // by the baseline that a packet follows
    std::map<std::string, int> reached;    // by the baseline that it leads to
    int last = 0;                          // also one that can't be read
    bool areAllReadable = true;

    int Next() const { return NextFrom(model::StateOfModel().before); }
    int NextFrom(const std::string& state) const {  // 0: none that can be read
        const auto next = leadingOn.find(state);
        return next == leadingOn.end() ? 0 : next->second;
    }
    // 0 if no packet leads to the model's baseline, as in a model that stands before the first.
    // Where it's less than last, something is still to be read in.
    int Own() const {  // the last one that the model holds
        const auto own = reached.find(model::StateOfModel().before);
        return own == reached.end() ? 0 : own->second;
    }
};

bool lookThrough(const fs::path& shared, Packets_s& packets) {
    std::error_code error;
    for (fs::directory_iterator at(shared / "packets", error); !error && at != fs::directory_iterator(); at.increment(error)) {
        // Names that don't start with a number, as those of unfinished copies, give 0 and are
        // passed over; "00012" gives 12.
        const int number = std::atoi(at->path().filename().c_str());
        if (number <= 0) continue;
        packets.last = std::max(packets.last, number);
        const model::PacketState_s state = model::StateOfPacket(at->path());
        if (!state.after.empty()) packets.leadingOn[state.before] = packets.reached[state.after] = number;
        packets.areAllReadable &= !state.after.empty();
    }
    if (error) refuse("shared_folder_not_found", shared);
    return !error;
}

// The last packets that the model has sent or read in stay in its folder. Where those of the others suffer later, they are put right.
fs::path keptFolder() { return applJoinPath(db_get_project_directory_name(), "ModelSharing/Last"); }

// For packet 60 it clears away 60 and above, which a failed try may have left, and 10 and below;
// 11 to 59 stay, which makes 50 with the new one. They are gathered first, since removing entries
// while the folder is being read may upset the iteration. The packet's own folder isn't made here,
// only the one around it.
fs::path freshKept(int number) {
    constexpr int mostKept = 50;  // more than any backup lacks
    std::error_code error;
    std::vector<fs::path> ended;
    for (fs::directory_iterator at(keptFolder(), error); !error && at != fs::directory_iterator(); at.increment(error))
        if (const int kept = std::atoi(at->path().filename().c_str()); kept >= number || kept <= number - mostKept)
            ended.push_back(at->path());
    for (const fs::path& packet : ended) fs::remove_all(packet, error);
    fs::create_directories(keptFolder(), error);
    return keptFolder() / tools::FormatText("%05d", number);
}

// Goes back from the model's baseline: at C, with A to B and B to C kept, it gives B to C, then A
// to B, and ends at the first gap. Each packet found is struck off, so baselines that form a ring
// can't hold it forever.
std::vector<fs::path> heldPackets() {  // of those kept, the ones that the model holds: the last one first
    std::map<std::string, fs::path> leadingTo;
    std::error_code error;
    for (fs::directory_iterator at(keptFolder(), error); !error && at != fs::directory_iterator(); at.increment(error))
        if (const std::string after = model::StateOfPacket(at->path()).after; !after.empty()) leadingTo[after] = at->path();
    std::vector<fs::path> held;
    std::string state = model::StateOfModel().before;
    for (auto found = leadingTo.find(state); found != leadingTo.end(); found = leadingTo.find(state)) {
        held.push_back(found->second);
        state = model::StateOfPacket(found->second).before;
        leadingTo.erase(found);
    }
    return held;
}

bool knowsThisModel(const fs::path& shared) {  // perhaps as it was some packets ago, where the folder comes from a backup
    std::set<std::string> own{model::StateOfModel().before};
    for (const fs::path& packet : heldPackets()) own.insert(model::StateOfPacket(packet).before);
    std::error_code error;
    for (fs::directory_iterator at(shared / "packets", error); !error && at != fs::directory_iterator(); at.increment(error))
        if (const model::PacketState_s state = model::StateOfPacket(at->path()); own.contains(state.before) || own.contains(state.after))
            return true;
    return own.contains(model::BaselineOf(modelIn(shared)));
}

// Counts whole blocks: a file of 5000 bytes takes 2, or 8192 bytes, and a folder takes one. If the
// space can't be asked, the answer is yes, so that copyToOthers keeps the error it had.
bool hasRoomFor(const fs::path& packet, const fs::path& folder) {
    constexpr uintmax_t block = 4096;
    uintmax_t needed = 0;
    std::error_code error;
    for (fs::recursive_directory_iterator at(packet, error); !error && at != fs::recursive_directory_iterator(); at.increment(error))
        needed += (at->is_regular_file(error) ? at->file_size(error) / block + 1 : 1) * block;
    const fs::space_info space = fs::space(folder, error);
    return error || space.available >= needed;
}

bool copyToOthers(const fs::path& packet, const fs::path& place,
                  std::error_code& error) {  // whole, or not at all. Nobody else's is replaced
    // User and process in the name keep copies made at the same time apart, and since it doesn't
    // start with a digit, lookThrough passes it by.
    const fs::path fresh = place.parent_path() / (".new_" + db_get_username() + "_" + std::to_string(getpid()));
    std::error_code ignored;
    fs::remove_all(fresh, ignored);
    fs::copy(packet, fresh, fs::copy_options::recursive | fs::copy_options::copy_symlinks, error);
    const bool isWhole = !error && shrIsWholePacket(fresh);
    // The files are checked where they have arrived, and only then get their number. A rename
    // doesn't replace a folder with files in it, so a packet that somebody else has put there
    // meanwhile stays.
    if (isWhole) fs::rename(fresh, place, error);
    fs::remove_all(fresh, ignored);
    if (error && !hasRoomFor(packet, place.parent_path())) error = std::make_error_code(std::errc::no_space_on_device);  // some say "I/O"
    return isWhole && !error;
}

void mendHeldPackets(const fs::path& shared) {
    std::vector<fs::path> held = heldPackets();
    const fs::path last = held.empty() ? fs::path() : held.front();
    std::ranges::reverse(held);  // each needs the one before
    for (const fs::path& kept : held) {
        const int number = std::atoi(kept.filename().c_str());
        const fs::path place = placeOf(shared, number), previous = placeOf(shared, number - 1);
        const std::string there = model::StateOfPacket(place).after, reached = model::StateOfPacket(previous).after;
        const auto [before, here] = model::StateOfPacket(kept);
        // A full check reads all listed files of a packet, so an older one whose state can still
        // be read isn't checked again; only the last one is.
        if (!there.empty() && (there != here || kept != last)) continue;  // somebody else's, or looked at when it was the last one
        // Say packet 7 leads from B to C. It may be put back if packet 6 leads to B, or is there
        // but can't be read. If 6 is gone or leads to D, then 7 wouldn't fit and stays away.
        if (number > 1 && (reached.empty() ? !isThere(previous) : reached != before)) continue;  // others have gone on without it
        if (shrIsWholePacket(place) || !shrIsWholePacket(kept)) continue;
        std::error_code error;
        fs::remove_all(place, error);
        copyToOthers(kept, place, error);
    }
}

// That the others have the packet stands in a small file until the next save of the model: a large one isn't written twice for a few
// changes.
std::string sentFile() { return applJoinPath(db_get_project_directory_name(), "ModelSharing/Sent"); }

// The note names one baseline, so a note from an earlier packet doesn't match and needs no
// removal.
bool isNotedAsSent(const std::string& after) { return !after.empty() && tools::LoadFile(sentFile()) == after; }

void followQuietly(const std::string& packet) {
    const model::NoUnsavedChangesScope_c isKnownFromThatFile;
    shrFollowOwnPacket(packet);
}

bool commitQuietly(const std::string& packet) {
    const model::NoUnsavedChangesScope_c isKnownFromThatFile;
    return shrCommitWriteOut(true, packet).isSuccess;
}

// A write-out that was cut off before its commit: the packet is there, or it isn't.
void finishInterrupted(const fs::path& shared, const Packets_s& packets) {
    const std::string after = model::StateOfModel().after;
    if (after.empty()) return;
    // There are three ways to end it. The packet is in the folder and noted as sent: the model
    // only has to follow it. It's there without a note: it's committed as sent. It isn't there:
    // it's committed as not sent.
    const auto sent = packets.reached.find(after);
    if (sent != packets.reached.end() && isNotedAsSent(after))
        followQuietly(placeOf(shared, sent->second));
    else
        shrCommitWriteOut(sent != packets.reached.end(), {});
}

// If the small file can't be written, the whole model is saved instead, so that the commit isn't
// lost.
bool noteSent(const std::string& after) {  // in a model that was saved before it was sent
    return tools::SaveFile(sentFile(), after) || cmdSaveModel({.isBySystem = true, .mayAsk = true});
}

// A folder that was restored from a backup, and others have gone on from there: what is lost to them goes out again as work of this model.
bool returnToOthers(const fs::path& shared, const Packets_s& packets) {
    const std::string offered = model::BaselineOf(modelIn(shared));
    const auto isKnown = [&](const std::string& state) {
        return packets.reached.contains(state) || packets.leadingOn.contains(state) || state == offered;
    };
    // Where a packet can't be read, the model's baseline may be missing just because of that, so
    // nothing is taken as lost.
    if (!packets.areAllReadable || offered.empty() || isKnown(model::StateOfModel().before)) return true;
    std::vector<std::string> lost;
    // Collects from the last packet back to the first one that starts at a baseline the others
    // know. If they know B, and the model holds B to C and C to D, lost gets C to D, then B to C,
    // and both are taken back together. If no such start is found, or a step fails, the user is
    // told that the folder lacks changes.
    for (const fs::path& packet : heldPackets()) {
        lost.push_back(packet);
        if (!isKnown(model::StateOfPacket(packet).before)) continue;
        if (!shrTakeBackPackets(lost) || !cmdSaveModel({.isBySystem = true, .mayAsk = true})) break;
        tell("lost_changes_go_out_again", shared);
        return true;
    }
    refuse("shared_folder_lacks_changes", shared);
    return false;
}

// The order matters: mended packets have to be in place before the folder is looked through, an
// open write-out is settled by what was found there, and only then does the model's baseline show
// whether something is lost.
bool findPackets(const fs::path& shared, Packets_s& packets) {
    mendHeldPackets(shared);
    if (!lookThrough(shared, packets)) return false;
    finishInterrupted(shared, packets);
    return returnToOthers(shared, packets);
}

// --- The folder of the open model

fs::path askWhereItHasMoved(const std::string& before) {  // empty: nowhere, or to be tried again
    std::string text = diaGetLabelText("albl_Shared_folder_moved_question");
    size_t position = 0;
    msgPutArgument(text, position, before);
    if (kit_dad_displayquestiondialog(diaGetLabelText("albl_Sharing"), "main_frame", "win_question", text.c_str(),
                                      diaGetLabelText("albl_Choose_folder"), diaGetLabelText("albl__Cancel"), nullptr, nullptr, nullptr,
                                      nullptr) != 1)
        return {};
    const std::string shared = askForFolder("albl_Shared_model_to_join");
    if (shared.empty()) return {};
    // Checked before the key is written: tied to another model's folder, this one would look for
    // its next packet in a chain that isn't its own.
    if (!tool_exist_directory(applJoinPath(shared, "packets")) || !knowsThisModel(shared)) {
        refuse("another_shared_model", shared);
        return {};
    }
    return writeKey(db_get_project_directory_name(), shared) ? fs::path(shared) : fs::path();
}

fs::path sharedFolder() {  // empty, and told: not shared, or out of reach
    const std::string folder = tools::LoadFile(keyFile(db_get_project_directory_name())).value_or("");
    if (!shrIsSharedModelWithRuntimeIds()) {
        refuse("model_not_shared");
        return fs::path();
    }
    if (!tool_exist_directory(applJoinPath(folder, "packets"))) return askWhereItHasMoved(folder);
    return agreesTo(folder) ? fs::path(folder) : fs::path();
}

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
    if (isThere(shared)) return refuse("shared_folder_exists", shared);
    if (!gr_save_drawing_and_model()) return;

    std::error_code error;
    fs::create_directories(applJoinPath(shared, "packets"), error);
    // The save has to come before offerModel, which copies the model's files as they are on disk.
    // What the others know is noted only once that copy is in place.
    if (!error && writeKey(job.folder, shared) && shrStartSharing(shared) && cmdSaveModel({.isBySystem = true, .mayAsk = true}) &&
        offerModel(shared)) {
        shrRememberFiles(job.folder);
        shrRememberCatalogs();
        shrUpdateSharingCommands();
        return tell("model_is_shared", shared);
    }
    // The folder wasn't there before, so all that is removed comes from this try.
    shrExcludeFromSharing(true);
    fs::remove_all(shared, error);
    refuse("sharing_not_started", shared);
}

void askToShowNewParts(const std::set<int>& known) {
    Ids_t parts = productmodel::Structural().ObjectIds(DB_PART);
    std::erase_if(parts, [&known](int part) { return known.contains(part); });
    cmdAskToShowAll(parts);
    models().CommitChanges();
}

// Else "Modify" in a dialog that has stayed open would take back what others have typed.
void showInGridDialog(const model::News_s& news) {
    const std::vector<int> grids = productmodel::Structural().ObjectIds(DB_RASTER);
    if (grids.size() != 1 || !diaIsDialogDisplayed("dia_grid_dialog")) return;
    const std::string guid = models().GetGuidText(grids[0]);
    if (std::ranges::count(news.all, guid, &model::Conflict_s::guid)) diaShowGridDialogForObject(grids[0], 0);
}

// The special texts are for lists of one kind; a mixed list gets the general one. An empty list
// counts as all marks, which fits a display that was called for by marks alone.
const char* warningOf(const std::vector<model::Conflict_s>& conflicts) {
    const auto areAll = [&](model::Conflict_s::What_e what) {
        return std::ranges::all_of(conflicts, [what](const model::Conflict_s& one) { return one.what == what; });
    };
    return areAll(model::Conflict_s::Remarked)     ? "sharing_marks"
           : areAll(model::Conflict_s::Renumbered) ? "sharing_numbers"
                                                   : "sharing_conflicts";
}

std::string marksOf(const model::News_s& news) {  // that stand for something else now, or in another workshop
    std::string text;
    for (const auto& [id, marks] :
         {std::pair("issued_marks", &news.issuedMarks), {"issued_elsewhere", &news.issuedElsewhere}, {"kept_marks", &news.keptMarks}})
        if (!marks->empty()) text += ". " + msgGetText("numbering", id) + msgShortList(*marks);
    return text;
}

void leaveRulesOfBefore(model::News_s& news, const std::string& rules) {  // also those that this model had only from its user's last one
    for (model::Conflict_s& one : news.all)
        if (one.guid.ends_with(model::numberingRules))
            std::erase_if(one.fields, [&rules](model::Conflict_s::Field_s& field) {
                // The line breaks put in front let a name match only at the start of a line, the
                // first one included, and make the position fit rules itself. With the lines "A 1"
                // and "B 2" and the field B, line is 4 and value is 6, so ours becomes "2". In the
                // last line find gives npos, and substr takes the rest.
                const size_t line = ('\n' + rules).find('\n' + field.name + ' ');
                if (line == std::string::npos) return false;
                const size_t value = line + field.name.size() + 1;
                field.ours = rules.substr(value, rules.find('\n', value) - value);
                return field.ours == field.theirs;
            });
}

bool readIn(const fs::path& shared, bool isJoining = false) {  // all that has come
    const Ids_t before = productmodel::Structural().ObjectIds(DB_PART);
    model::TakeConflicts();  // the lists tell of this time only
    model::TakeNews();
    shrTakeChangedSettings();
    const std::string rules = dia_numbering_rules();
    Packets_s packets;
    if (!findPackets(shared, packets)) return false;
    applWriteViewSetup();  // each packet has views and switches read anew, which the last save has written
    int count = 0;
    const char* problem = nullptr;
    std::string packet;
    // The folder isn't looked through again: a packet that was read in moves the model's baseline,
    // and Next looks up the one that starts there. The loop ends at 0 or at the first problem, so
    // no packet is read in over a gap.
    for (int next = packets.Next(); next && !problem; next = packets.Next()) {
        packet = placeOf(shared, next);
        if (!shrIsWholePacket(packet)) {
            problem = "packet_damaged";
            continue;
        }
        const fs::path kept = freshKept(next);
        std::error_code error;
        // The model reads from its own copy, which heldPackets can find later; if copying fails,
        // it reads the shared one.
        fs::copy(packet, kept, fs::copy_options::recursive | fs::copy_options::copy_symlinks, error);
        const int following = packets.NextFrom(model::StateOfPacket(packet).after);
        // A damaged follower doesn't count, since the loop stops there and this packet is the last
        // one read in.
        const bool isOneOfMany = following && shrIsWholePacket(placeOf(shared, following));
        const bool isRead = shrBeginReadIn(false) && shrReadIn(error ? packet : kept.string()).isSuccess;
        shrCommitReadIn(isRead, false, isRead && isOneOfMany);
        if (isRead)
            ++count;
        else
            problem = "packet_not_read_in";
    }
    // No packet follows on the model's baseline, yet higher numbers exist. With 4 held and 6 the
    // last, packet 5 is named in the message.
    if (!problem && packets.Own() < packets.last) {
        problem = "packet_damaged";
        packet = placeOf(shared, packets.Own() + 1);
    }

    const std::vector<model::Conflict_s> conflicts = model::TakeConflicts();  // who has just joined has done nothing yet
    model::News_s news = model::TakeNews();
    leaveRulesOfBefore(news, rules);
    const std::string settings = shrTakeChangedSettings(), marks = shrDescribeMarks(news);
    const std::string shown = isJoining ? "" : shrShowConflicts(conflicts, marks, false, shrDescribeNewsBeside(conflicts, news, settings));
    const bool hasConflicts = !shown.empty();
    showInGridDialog(news);
    const std::string described = isJoining ? "" : marks + shrDescribeNews(news, settings);
    const bool hasNews = !described.empty();
    // News of packets that were read in before a problem are kept and shown all the same; the
    // refusal comes after them.
    if (count) shrKeepNews(hasConflicts ? shown : described);
    if (hasNews && !hasConflicts) shrShowNews();
    if (problem) {
        refuse(problem, packet);
        return false;
    }
    if (count)
        tell("packets_read_in", std::to_string(count) + (hasNews ? ". " + shrCountsOf(news) + marksOf(news) : ""));
    else
        tell("no_packets");
    if (hasConflicts) msgShowMessage1Dialog("dialog_err", warningOf(conflicts), {}, msgCaution);
    if (count) askToShowNewParts({before.begin(), before.end()});
    return true;
}

bool writeOut(const fs::path& shared, bool isTold) {
    Packets_s packets;
    if (!findPackets(shared, packets)) return false;
    // Anything sent now would start from a baseline that the others have left behind.
    if (packets.Own() < packets.last) {
        refuse("read_in_first");
        return false;
    }
    models().CommitChanges();
    const shrResult_s found = shrWriteOut({}, shrFindOut);
    // Only a search that worked may end here; after one that failed, the write-out below is tried,
    // and tells of its own failure.
    if (found.isSuccess && std::ranges::none_of(found.items, &common::SharingItem_s::status) && !shrHaveFilesChanged() &&
        !shrHaveCatalogsChanged()) {
        if (isTold) tell("nothing_to_write_out");
        return true;
    }

    // The model knows of the packet before the others see it. Whose packet has the number is the next; nobody's takes its place.
    const fs::path place = placeOf(shared, packets.last + 1), packet = freshKept(packets.last + 1);
    // Saved with the write-out still open: if the program ends after this, finishInterrupted finds
    // the baseline in the saved model and settles it by whether the packet is in the folder.
    const bool isWritten = shrWriteOut(packet, shrWritePacket).isSuccess && cmdSaveModel({.isBySystem = true, .mayAsk = true});
    std::error_code error;
    // Somebody may have sent a packet of this number since the folder was looked through. One that
    // comes even later makes the rename in copyToOthers fail.
    const bool isSent = isWritten && !isThere(place) && copyToOthers(packet, place, error);
    if (isSent) {
        const std::string after = model::StateOfModel().after;
        const bool isCommitted = commitQuietly(place) && noteSent(after);
        if (isTold && isCommitted) tell("changes_written_out", place);
        return isCommitted;
    }
    // The saved model may still have the open write-out, so its withdrawal has to be saved, too.
    if (shrCommitWriteOut(false, place).isSuccess) cmdSaveModel({.isBySystem = true, .mayAsk = true});
    if (isWritten && isThere(place))
        refuse("read_in_first");
    else
        refuse("changes_not_written_out", shared.string() + (error ? '\n' + error.message() : ""));
    return false;
}

// Who started sharing has chosen the folder around it.
fs::path sharedModelIn(const fs::path& folder) {
    // A folder with a model of its own is taken as it is. Otherwise a single shared model inside
    // is meant; with none or several the folder is returned unchanged, and join finds no name in
    // it.
    std::vector<fs::path> inside;
    std::error_code error;
    for (fs::directory_iterator at(folder, error); !error && at != fs::directory_iterator(); at.increment(error))
        if (!modelIn(at->path()).empty()) inside.push_back(at->path());
    return modelIn(folder).empty() && inside.size() == 1 ? inside.front() : folder;
}

void join() {
    const std::string chosen = askForFolder("albl_Shared_model_to_join");
    if (chosen.empty()) return;
    const fs::path shared = sharedModelIn(chosen);
    const std::string name = fs::path(modelIn(shared)).stem();
    std::error_code error;
    if (name.empty()) return refuse("no_shared_model", shared);
    const std::string folder = applJoinPath(diaGetModelsFolder().empty() ? diaGetDefaultModelsFolder() : diaGetModelsFolder(), name);
    if (isThere(folder)) return refuse("model_exists_already", folder);
    if (!copyModel(shared / "model", name, folder) || !writeKey(folder, shared)) {
        fs::remove_all(folder, error);
        return refuse("shared_model_not_copied", folder);
    }
    // shrRememberFiles lists the files of the open model, so nothing may be noted unless that is
    // the one just copied.
    if (!cmdOpenModel_ci::cmdOpenSelectedDatabase(folder, "") || !cmdIsCurrentModelFolder(applJoinPath(folder, name + ".db1"))) return;
    // Has to come before readIn: files of the copy that aren't on the list would count as changed
    // here, and newer ones in the packets would be turned away.
    shrRememberFiles(folder);
    shrRememberCatalogs();
    readIn(shared, true);
}

}  // namespace

// Needs no shared folder: the kept packets are searched for the one that leads to the noted
// baseline. Without a matching note nothing happens here, and findPackets settles the open
// write-out later.
void shrFollowSentPacket() {
    const std::string after = model::StateOfModel().after;
    if (!isNotedAsSent(after)) return;
    std::error_code error;
    for (fs::directory_iterator at(keptFolder(), error); !error && at != fs::directory_iterator(); at.increment(error))
        if (model::StateOfPacket(at->path()).after == after) return followQuietly(at->path());
}

// Null and unknown method names do nothing. Starting and joining find their own folder; the other
// commands need that of the open model, and end quietly where sharedFolder gives none.
void shrShareByFolder(const char* method) {
    const std::string_view name = method ? method : "";
    if (name == "SharingUI.TarvoStartSharing") {
        start();
        return;
    }
    if (name == "SharingUI.TarvoJoinSharing") {
        join();
        return;
    }
    const bool isIn = name == "SharingUI.ReadIn", isOut = name == "SharingUI.WriteOut", isBaseline = name == "SharingUI.CreateBaseline";
    if (!isIn && !isOut && !isBaseline) return;
    const fs::path shared = sharedFolder();
    if (shared.empty()) return;
    if (isIn) readIn(shared);
    if (isOut) writeOut(shared, true);
    // writeOut comes first, as it makes sure that all packets are read in and the model's own
    // changes are sent. The save then puts that state into the files that offerModel copies, so
    // those who join later start from the end of the chain.
    if (isBaseline && writeOut(shared, false)) {
        if (cmdSaveModel({.isBySystem = true, .mayAsk = true}) && offerModel(shared))
            tell("baseline_created");
        else
            refuse("changes_not_written_out", shared);
    }
}
