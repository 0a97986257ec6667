/*
 * Opens, saves and closes the model file, and guards it with a lock so that two programs do not
 * write over each other. OpenDatabase takes the lock, reads the model or its autosave into the
 * store and remembers the identity of the file; Commit checks lock and identity before it writes,
 * and learns the new identity afterwards. Autosaves may be written by a worker thread from a
 * snapshot, and opening, saving and closing first wait for it. Closing goes in two steps:
 * CloseModelData empties the store and gives up the lock, then ResetViewData clears the shared
 * state.
 */
#include "corpa/model/file.h"

#include <sys/stat.h>
#include <sys/statvfs.h>

#include <array>
#include <cstdlib>
#include <filesystem>
#include <future>
#include <map>
#include <utility>

#include "corpa/history/history.h"
#include "corpa/model/as_saved.h"
#include "corpa/model/autosave_worker.h"
#include "corpa/model/copied.h"
#include "corpa/model/drawing_list.h"
#include "corpa/model/events.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/lock.h"
#include "corpa/model/model.h"
#include "corpa/model/save_log.h"
#include "corpa/model/sketch_solver.h"
#include "corpa/model/stamp_table.h"
#include "corpa/model/state.h"
#include "corpa/model/texts.h"
#include "corpa/model/unsaved_changes.h"
#include "corpa/records/service_records.h"
#include "corpa/store/authors.h"
#include "corpa/store/snapshot.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "indexa/catalogs.h"
#include "os/new_file.h"
#include "os/path.h"
#include "tables/memora.h"

namespace model {

namespace {

constexpr int formatVersion = 1;  // of the files that this program writes

// ---- Is the file still the one that we know? Somebody may have saved the model after taking over the lock.

struct FileId_s {
    uint64_t inode = 0;
    int64_t size = -1, seconds = 0, nanoseconds = 0;
    friend bool operator==(const FileId_s&, const FileId_s&) = default;
};
// A missing file gives size −1, which no existing file has, not even an empty one. The nanoseconds
// tell apart two saves within one second.
FileId_s identify(const std::string& path) {
    struct stat s = {};
    if (stat(path.c_str(), &s) != 0) return {};
    return {s.st_ino, s.st_size, s.st_mtim.tv_sec, s.st_mtim.tv_nsec};
}

// Describes the model file itself, even when the content came from an autosave. It has to be
// renewed after each step that changes the file or its path, else Commit takes our own file for
// somebody else's.
FileId_s& knownFile() {
    static FileId_s id;
    return id;
}

// ---- The undo of the application comes through the virtual-table library

class ModelJournal_c : public dbv::Journal_i {
    int Step(int direction) override { return db().Journal().Step(direction); }
    dbv::LogInfo_s Info(int direction) override {
        store::StepInfo_s step = db().Journal().Info(direction);
        // The elements of a braced list are evaluated from left to right, so the size is read
        // before the ids are moved away.
        return {static_cast<int>(step.ids.size()), std::move(step.ids), std::move(step.types), std::move(step.name)};
    }
    int Savepoint() override { return db().Journal().Mark(); }
    void ClearTo(int savepoint) override { db().Journal().ClearTo(savepoint); }
    void Release(int savepoint) override { db().Journal().Release(savepoint); }
    bool MayStep(int direction, std::string_view besides) override { return store::MayStep(db(), direction, besides); }
};

// ---- Locking before a model is opened

class OpeningLock_c {  // gives back what was there before, unless the opening succeeds
public:
    explicit OpeningLock_c(std::string path) : path(std::move(path)) {}
    // Does nothing for a lock that was ours before Take, since taken is then still false. After a
    // takeover the former owners are written back.
    ~OpeningLock_c() {
        if (!taken || kept) return;
        if (before.empty())
            releaseLock(path);
        else
            writeLocks(path, before);
    }
    bool Take(bool force, const LockRetry_t& retry) {
        for (;;) {
            // Read anew in each round, so that the destructor restores the owners found just
            // before the lock was taken.
            before = readLocks(path);
            const std::optional<LockOwner_s> previous = readLock(path);
            if (previous && previous->IsUs()) return true;  // the model is open already, or opened again
            if (!previous && takeLock(path)) return taken = true;
            if (!previous) {
                // The lock could not be taken although nobody holds it, so trying again would not
                // help.
                if (!readLock(path)) return false;  // not writable
                continue;                           // somebody was faster
            }
            // The same user may go on elsewhere: the program that loses the lock is refused at its next save.
            if (force || previous->user == db_get_username() || !previous->IsAlive()) return taken = takeOverLock(path);
            // Without a callback a lock of somebody else ends the attempt at once. With one, the
            // loop goes on for as long as it returns true.
            if (!retry || !retry(previous->user, previous->since, false)) return false;
        }
    }
    void Keep() { kept = true; }

private:
    std::string path;
    LockOwners_t before;
    bool taken = false, kept = false;
};

// Asks for the folder as well as for the file, because the backup is written beside the model.
// Only with create is a missing folder made.
bool canWrite(const std::string& path, bool create) {
    const std::string folder = tool_get_dir_from_filename(path);
    if (create && !tool_exist_directory(folder)) tool_mkdir(folder);
    if (tool_exist_file(path) && !tool_file_is_available(path, "w")) return false;
    return tool_file_is_available(tool_create_full_filename(folder, ".writable"), "w");
}

std::string backupOf(const std::string& path) { return path + ".bak"; }

// A save replaces the backup. What it held stays under the time when it was saved: "hall.db1.2026-12-27_120728.bak".
void keepOlderBackup(const std::string& path) {
    const std::string backup = backupOf(path);
    int day, month, year, hour, minute, second;
    if (!tools::GetDateAndTimePrimitives(tool_get_file_modification_time(backup), true, day, month, year, hour, minute, second)) return;
    const std::string name = path + tools::FormatText(".%04d-%02d-%02d_%02d%02d%02d", year, month, day, hour, minute, second);
    std::string kept = name + ".bak";
    // Two backups may carry the same second; the later one then gets _2, _3 and so on before its
    // ending.
    for (int i = 2; tool_exist_file(kept); ++i) kept = name + "_" + std::to_string(i) + ".bak";
    std::error_code error;
    // A hard link gives the content a second name without copying it. The copy is for file systems
    // that have no such links.
    std::filesystem::create_hard_link(backup, kept, error);
    if (error) std::filesystem::copy_file(backup, kept, error);  // a missing backup is no reason to refuse a save
}

void setRuntimeIds() { dbv::ModelSharingInterface_c::s_RuntimeIdEnabled = db().Meta("runtime_ids", 0) == Value_t(1); }

// Does nothing if the phase exists, so createModel and SetUpNewModel may both ask for phase 1.
void ensurePhase(int number) {
    for (const int id : db().Ids(DB_PHASE))
        if (const auto* phase = db().Get<db_phase_c_tag>(id); phase && phase->number == number) return;
    db_phase_c_tag phase;
    phase.number = number;
    phase.name = "Phase " + std::to_string(number);
    db().Insert(phase);
}

// Fills the store only; the file comes into being with the first save.
void createModel() {
    db().Clear();
    store::Journal_c& journal = db().Journal();
    journal.SetLogging(false);  // a new model begins without anything to undo
    db().SetMeta("creator", db_get_username());
    ensurePhase(1);
    journal.SetLogging(true);
}

// ---- Saving

void writeHistory() {
    const auto manager = libhistory::HistoryManager_c::GetInstance();
    if (!manager->IsCollecting()) return;
    std::vector<libhistory::HistoryManager_c::Entry_s> entries = changesSinceSave();
    for (auto& entry : entries) {
        entry.item.first = state().comment;
        entry.item.second = state().revisionCode;
    }
    libhistory::HistoryManager_c::Entry_s save;
    save.guid = db().ModelGuid().Text();
    save.item = {libhistory::SAVED, tools::current_time_ms() / 1000, db_get_username(), state().comment, state().revisionCode};
    entries.push_back(std::move(save));
    if (manager->Append(entries))
        forgetChangesSinceSave();  // else the next save tries again
    else
        printError("Warning: could not write the change history\n");
}

bool hasPassedToOtherWindow(const std::string& path) {  // of this user: both would write one file of autosaves
    const auto owner = readLock(path);
    return owner && !owner->IsUs() && owner->user == db_get_username() && owner->IsAlive();
}

// A scope, so that each way out of Commit takes the flag back. Meanwhile a second Commit is
// refused, and so is an autosave.
struct Saving_s {  // while a save runs
    Saving_s() { state().saving = true; }
    ~Saving_s() { state().saving = false; }
};

// The reason for the last failed opening or save, which LastFileProblem hands out. Both clear it
// when they begin.
std::string lastProblem;

// ---- The worker of the autosave

bool isAutosaveByWorker = false;
// Stays valid after the worker has finished, until TakeAutosaveOutcome fetches the result.
// waitForWorker only waits and leaves the result in place.
std::future<store::SaveResult_s> worker;

void waitForWorker() {
    if (worker.valid()) worker.wait();
}

std::function<std::shared_ptr<const store::Record_s>()>& unstoredWorkWriter() {
    static std::function<std::shared_ptr<const store::Record_s>()> writer;
    return writer;
}

// The unstored work is put into the snapshot alone, so an autosave contains it while the model
// stays unchanged. Without a writer, or when it returns null, the snapshot is the plain content of
// the store.
store::Snapshot_c snapshotForAutosave() {
    const std::shared_ptr<const store::Record_s> work = unstoredWorkWriter() ? unstoredWorkWriter()() : nullptr;
    store::Snapshot_c snapshot(db());
    if (work) snapshot.Replace(store::DB_MODEL, work);
    return snapshot;
}

// The snapshot and the function for the stamps are made here on the calling thread, before the
// worker starts; the worker gets them as its own, with a copy of the path. An outcome that was not
// fetched is replaced.
void startWorker(const std::string& path) {
    const auto write = [path](store::Snapshot_c snapshot, const std::function<void(store::Snapshot_c&)>& addStamps) {
        addStamps(snapshot);
        return snapshot.Save(path);
    };
    // The policy matters: a deferred call would start only when somebody waits, and
    // IsAutosaveBeingWritten would report it as running until then.
    worker = std::async(std::launch::async, write, snapshotForAutosave(), stampsForSnapshot());
}

}  // namespace

// While such an object exists, Commit hands autosaves to the worker; other saves are not affected.
// The destructor sets the flag to false whatever it was before, so these scopes are not made for
// nesting.
AutosaveByWorker_c::AutosaveByWorker_c() { isAutosaveByWorker = true; }
AutosaveByWorker_c::~AutosaveByWorker_c() { isAutosaveByWorker = false; }

// Waiting for zero seconds only asks. A finished worker whose outcome has not been fetched counts
// as no longer writing.
bool IsAutosaveBeingWritten() { return worker.valid() && worker.wait_for(std::chrono::seconds(0)) != std::future_status::ready; }

// Empty if there was no worker or its outcome has been taken already. While the worker still runs,
// the call blocks until it is done.
std::optional<AutosaveOutcome_s> TakeAutosaveOutcome() {
    if (!worker.valid()) return {};
    const store::SaveResult_s result = worker.get();
    if (!result) printError("Error: the model was not saved automatically: %s\n", result.error.c_str());
    return AutosaveOutcome_s{result.ok, result.error};
}

void SetUnstoredWorkWriter(std::function<std::shared_ptr<const store::Record_s>()> writer) { unstoredWorkWriter() = std::move(writer); }

std::string LastFileProblem() { return lastProblem; }

// ---- Open

int ModelFile_i::OpenDatabase(const OpenRequest_s& request, int& errorBits, const LockRetry_t& retry) {
    errorBits = 0;
    lastProblem.clear();
    // The worker may still be writing the very autosave that is read below.
    waitForWorker();
    const std::string path = os::NativePath(request.path);
    const bool create = request.kind == 1;
    if (path.empty()) {
        errorBits = OPEN_ERROR_UNREADABLE;
        return OPEN_FAILED;
    }
    if (!create && !tool_exist_file(path)) {
        printError("Error: no model file %s\n", path.c_str());
        errorBits = OPEN_ERROR_UNREADABLE;
        return OPEN_FAILED;
    }
    if (!canWrite(path, create)) return OPEN_READ_ONLY;

    // From here on each early return gives the lock back, until Keep is called.
    OpeningLock_c lock(path);
    if (!lock.Take(request.force, retry)) return OPEN_FAILED;

    State_s& s = state();
    Model_i::Get();  // its listeners hear of the new model
    std::string source = path;
    if (create) {
        createModel();
    } else {
        // An autosave is read in place of the model, but path stays that of the model, so lock and
        // later saves concern the right file.
        if (const std::string saved = s.autosave ? db_get_auto_save_full_dbname(path) : std::string(); !saved.empty()) source = saved;
        store::LoadResult_s result = db().Load(source);
        errorBits = static_cast<int>(result.problems);
        if (source != path && (result.problems & store::LoadResult_s::Newer)) errorBits |= OPEN_ERROR_AUTOSAVE_VERSION;
        if (!result) {
            lastProblem = source + ": " + result.error;
            printError("Error: could not read %s: %s\n", source.c_str(), result.error.c_str());
            // The hint is given only if the model file itself could not be read, since the backup
            // says nothing about a broken autosave. HasBackup reads the whole backup to be sure.
            if (source == path && HasBackup(path)) printError("The model before its last save is whole: %s\n", backupOf(path).c_str());
            return OPEN_FAILED;
        }
        dropLostFromDrawingList();
        // References missing from drawings are not reported. If no others remain, the error bit
        // for them is cleared as well.
        std::erase_if(result.dangling, [](const store::Dangling_s& missing) {
            return missing.db == store::DB_MODEL && db().Find(missing.id)->type == DB_DRAWING;
        });
        if (result.dangling.empty()) errorBits &= ~OPEN_ERROR_DANGLING;
        for (const store::Dangling_s& missing : result.dangling)
            print("Warning: object %d refers to the missing object %d\n", missing.id, missing.target);
        dropUnusedTexts();
        LearnIssuedLater(path);
        // Comes after the tidying above, so that it can neither be undone nor counts as an unsaved
        // change.
        db().Journal().Clear();
        db().MarkSaved();
    }

    // The former model keeps its lock until the new one has been read; a failed opening does not
    // give it up.
    if (!s.path.empty() && s.path != path) releaseLock(s.path);
    lock.Keep();
    s.open = true;
    s.dataClosed = false;
    s.path = path;
    s.name = tools::GetFileName(toolStripExtension(path));
    // MarkSaved above makes the store look saved, yet the content of an autosave is not in the
    // model file. This flag keeps HasUnsavedChanges true until a real save.
    s.fromAutosave = s.viewsChanged = source != path;
    s.commented = false;
    knownFile() = identify(path);
    db().SetUser(db_get_username());
    store::SelectDb(store::DB_MODEL);
    setRuntimeIds();
    dbv::AttachJournal("Model", std::make_unique<ModelJournal_c>());
    openCatalogs(tool_get_dir_from_filename(path));
    return OPEN_DONE;
}

// Loads the backup into a store of its own, so the open model is not touched. The whole file is
// read, which takes time with a large model.
bool ModelFile_i::HasBackup(const std::string& fullModelName) {
    store::Store_c content;
    return content.Load(backupOf(fullModelName)).ok;
}

// Refuses if another living program holds the lock, if the model is open here, or if the backup
// cannot be read. The backup is copied, not moved, and so remains.
bool ModelFile_i::RestoreBackup(const std::string& fullModelName) {
    const std::string path = os::NativePath(fullModelName), damaged = path + ".damaged";
    const auto owner = readLock(path);
    if ((owner && !owner->IsUs() && owner->IsAlive()) || (state().open && state().path == path) || !HasBackup(path)) return false;
    std::error_code failed;
    os::NewFile_c restored(path);
    std::filesystem::copy_file(backupOf(path), restored.Path(), std::filesystem::copy_options::overwrite_existing, failed);
    // The damaged file is put aside only after the copy has succeeded, so a full disk leaves it in
    // its place. An earlier .damaged file is replaced.
    if (!failed && tool_exist_file(path)) std::filesystem::rename(path, damaged, failed);
    return !failed && restored.Replace();
}

bool ModelFile_i::IsModelOpen() { return state().open; }
void ModelFile_i::BeginOpen() { Model_i::Get()->ResetCaches(); }

// Adds what a model needs at least, phase 1 and a project with the GUID of the model. Logging is
// off meanwhile, so the user cannot undo these.
int ModelFile_i::SetUpNewModel() {
    if (!state().open) return 0;
    store::Journal_c& journal = db().Journal();
    journal.SetLogging(false);
    ensurePhase(1);
    Model_i::Get()->SetCurrentPhase(1);
    db_project_c_tag project;
    if (!Model_i::Get()->GetProject(project)) {
        project.guid = GetModelGuid();
        db().Insert(project);
    }
    journal.SetLogging(true);
    return 1;
}

void ModelFile_i::SetNewModelName(const std::string& name) { state().name = name; }
void ModelFile_i::SetOpenedModelName(const std::string& name) { state().name = name; }
// The argument is not used: ResetFolderState asks for the present full name itself.
void ModelFile_i::SetOpenedModelFolder(const std::string&) { ResetFolderState(); }
std::string ModelFile_i::GetModelName() { return state().name; }

void ModelFile_i::LogModelInformation() {
    for (int type = 1; type < DB_OBJECT; ++type)
        if (const size_t count = db().Count(type)) logPrintf(6, "%s: %zu\n", std::string(TypeName(type)).c_str(), count);
}

std::string ModelFile_i::GetModelGuid() { return state().open ? db().ModelGuid().Text() : std::string(); }
std::string ModelFile_i::GetCreatorName() { return metaText("creator"); }

// 0 if the model has no project; of several, the first counts.
int ModelFile_i::GetModelObject() {
    const Ids_t projects = db().Ids(DB_PROJECT);
    return projects.empty() ? 0 : projects.front();
}

bool ModelFile_i::HasUnsavedChanges() { return state().open && !state().dataClosed && (state().fromAutosave || db().HasUnsavedChanges()); }
int ModelFile_i::IsSaved() { return !HasUnsavedChanges(); }

bool ModelFile_i::IsPerUser() { return state().autosave || Model_i::Get()->IsMultiUser(); }
bool ModelFile_i::IsAutosaveOn() { return state().autosave; }
void ModelFile_i::SetAutosave(bool on) { state().autosave = on; }
bool ModelFile_i::IsAutosaveQuestionHandled() { return state().autosaveQuestionHandled; }
void ModelFile_i::SetAutosaveQuestionHandled(bool handled) { state().autosaveQuestionHandled = handled; }

// True without an open model, during a save, an undo or the reading of a sharing packet, and while
// an edit context is active.
bool ModelFile_i::IsAutosaveRefused() {
    const State_s& s = state();
    return !s.open || s.dataClosed || s.saving || s.undoing || s.readingIn || Model_i::Get()->GetEditContext();
}

// ---- Save

void ModelFile_i::PrepareSave() { Model_i::Get()->SetBufferComponents(0); }

std::unique_ptr<ModelSave_c> ModelFile_i::SaveModel(bool systemSave, bool onExit, int reopenState, db::ModelSaveCallbacks_i* callbacks) {
    return std::unique_ptr<ModelSave_c>(new ModelSave_c(systemSave, onExit, reopenState, callbacks));
}

// Returns false in each case, so that Commit can leave with it. The reason goes to the log and to
// LastFileProblem, the result to the caller's list.
bool ModelSave_c::Refuse(std::shared_ptr<db::ModelSaveResult_s> result, const std::string& reason) {
    printError("Error: the model was not saved: %s\n", reason.c_str());
    lastProblem = reason;
    results.list.push_back(std::move(result));
    return false;
}

bool ModelSave_c::Commit(const std::function<bool()>& sideFiles) {
    State_s& s = state();
    const auto plain = [](int kind) { return std::make_shared<db::ModelSaveResult_s>(kind); };
    if (!s.open || s.dataClosed) return Refuse(plain(db::SAVE_SEE_LOG), "no model is open");
    if (s.saving) return Refuse(plain(db::SAVE_SEE_LOG), "another save is under way");
    const Saving_s saving;
    lastProblem.clear();
    // Worker and save might otherwise write at the same time.
    waitForWorker();

    // An autosave goes to its own target even while "save as" is on.
    const bool autosave = s.autosave, asNew = s.saveAs && !autosave;
    const std::string path = autosave ? db_auto_save_target(s.path) : asNew ? db_get_full_modelname() : s.path;
    const std::string folder = tool_get_dir_from_filename(path);
    if (!tool_exist_directory(folder)) return Refuse(plain(db::SAVE_WRITE_ERROR), "there is no folder " + folder);
    if (!canWrite(path, false)) return Refuse(std::make_shared<db::ModelLocked_s>(false), folder + " is read-only");
    struct statvfs disk = {};
    // Less than 64 KB is refused beforehand: with blocks of 4096 bytes, 15 free ones are too few
    // and 16 will do. If the disk cannot be asked, the save goes on.
    if (statvfs(folder.c_str(), &disk) == 0 && disk.f_bavail * disk.f_frsize < 65536)
        return Refuse(plain(db::SAVE_WRITE_ERROR), "the disk is full");

    const auto isOurs = [&] {  // nobody else works in the model, and nobody else has saved it since we know it
        if (autosave) return !hasPassedToOtherWindow(s.path);
        if (!asNew && tool_exist_file(path) && identify(path) != knownFile()) return false;
        // If nobody holds the lock, the check takes it, so it is more than a question.
        const auto owner = readLock(path);
        return owner ? owner->IsUs() : takeLock(path);
    };
    // Has to be read before isOurs, which may take the lock itself. A failed "save as" gives back
    // only a lock that was not there before.
    const bool lockedBefore = readLock(path).has_value();
    if (!isOurs()) return Refuse(plain(db::SAVE_LOCK_LOST), "another program has taken over or saved " + path);

    const bool isByWorker = autosave && isAutosaveByWorker;
    {
        const NoUnsavedChangesScope_c aboutItself;  // so undo and redo still come back to what was saved
        if (callbacks) callbacks->WriteViewSetup();
        storeUsers();
        storeReferenceVersions();
        // The entries, the note of the save and the place belong to real saves; an autosave leaves
        // them as they are.
        if (!autosave) storeEntries();
        if (!autosave) storeSaved();
        if (!autosave) storePlace(folder);
    }
    if (isByWorker) {
        // The files beside the model are written here and not by the worker, and before it starts.
        // True then means only that the autosave is under way: no result is listed, and the
        // outcome comes through TakeAutosaveOutcome.
        if (sideFiles && !sideFiles()) return Refuse(plain(db::SAVE_SEE_LOG), "the files beside the model could not be written");
        startWorker(path);
        return true;
    }
    const store::Guid_s guid = db().ModelGuid();
    // A model saved under a new name becomes one of its own. The GUID is set before the snapshot
    // is taken, so that the file contains it; the old one is kept for a failure.
    if (asNew) db().SetModelGuid(store::Guid_s::Make());

    if (!autosave && tool_exist_file(backupOf(path)) && optionIsOn("QZ_STORE_MULTIPLE_BAK_FILES")) keepOlderBackup(path);
    bool refused = false, lost = false;
    store::Snapshot_c content = autosave ? snapshotForAutosave() : store::Snapshot_c(db());
    addStamps(content);
    // The callback decides whether the save may be completed. It looks at the lock again because
    // writing may have taken long, and it keeps a lost lock apart from failed side files, since
    // they are reported differently.
    const store::SaveResult_s result = content.Save(path, [&] {
        lost = !isOurs();
        refused = !lost && sideFiles && !sideFiles();
        if (!lost && !refused) lost = !isOurs();  // the files beside the model may have taken long
        return !lost && !refused;
    });
    if (!result) {
        if (asNew) db().SetModelGuid(guid);
        if (asNew && !lockedBefore) releaseLock(path);
        if (lost) return Refuse(plain(db::SAVE_LOCK_LOST), "another program has taken over or saved " + path);
        if (refused) return Refuse(plain(db::SAVE_SEE_LOG), "the files beside the model could not be written");
        return Refuse(std::make_shared<db::DbWriteError_s>(0x1), result.error);
    }

    // After an autosave the model still counts as unsaved, and comment, path and identity stay as
    // they were.
    if (!autosave) {
        s.path = path;
        s.fromAutosave = false;
        // Without this the next Commit would see a changed file and refuse to save.
        knownFile() = identify(path);
        db().MarkSaved(result);
        // The copy has a new GUID, so the changes collected so far are not written to the history
        // under it.
        if (asNew)
            forgetChangesSinceSave();
        else
            writeHistory();
        appendSaveLog(path);
        s.comment.clear();
        s.revisionCode.clear();
        // The next save asks for a comment again.
        s.commented = false;
        if (callbacks) callbacks->DeleteUnneededDrawingFiles();
    }
    results.list.push_back(plain(db::SAVE_DONE));
    return true;
}

// True only if the file is older than this program's format; before and after then differ. A file
// that cannot be read, or one of the same format, gives false and twice the present version.
bool ModelFile_i::GetDatabaseVersions(const std::string& fullModelName, int& before, int& after) {
    int second = 0;
    after = formatVersion;
    if (ReadDatabaseVersion(fullModelName, before, second) && before < after) return true;
    before = after;
    return false;
}

int ModelFile_i::GetDatabaseVersion() { return formatVersion; }

// Without a whole number as major version the result is false and both arguments stay untouched. A
// missing minor version counts as 0.
bool ModelFile_i::ReadDatabaseVersion(const std::string& fullModelName, int& first, int& second) {
    const auto major = store::PeekMeta(fullModelName, "version_major"), minor = store::PeekMeta(fullModelName, "version_minor");
    const auto* number = major ? std::get_if<int32_t>(&*major) : nullptr;
    if (!number) return false;
    first = *number;
    const auto* minorNumber = minor ? std::get_if<int32_t>(&*minor) : nullptr;
    second = minorNumber ? *minorNumber : 0;
    return true;
}

// Calling SetSaveComment is enough to end the question until the next save, even with an empty
// text.
bool ModelFile_i::NeedsSaveComment(const std::string&, const std::string&) {
    return optionIsOn("QZ_SAVE_WITH_COMMENT") && !state().commented;
}

void ModelFile_i::SetSaveComment(const std::string& text, const std::string& code) {
    state().comment = text;
    state().revisionCode = code;
    state().commented = true;
}

bool ModelFile_i::CanSaveAs() { return true; }
bool ModelFile_i::PrepareSaveAs(bool, int) { return true; }

void ModelFile_i::SetSaveAsMode(int on) {
    const bool before = std::exchange(state().saveAs, on != 0);
    if (before && !on) ResetFolderState();  // the model may have moved to its final folder meanwhile
}

// Follows a model whose folder or name has changed while it is open. The identity is taken anew
// from the new path, else the next save would be refused.
void ModelFile_i::ResetFolderState() {
    State_s& s = state();
    const std::string path = db_get_full_modelname();
    if (!s.open || path.empty() || path == s.path) return;
    // Only a folder in which we hold the lock is ours: the job name may stand for a model that is about to be opened.
    if (const auto owner = readLock(path); !owner || !owner->IsUs()) return;
    s.path = path;
    s.name = tools::GetFileName(toolStripExtension(path));
    knownFile() = identify(path);
}

void ModelFile_i::ResetPathCaches() { Model_i::Get()->ResetCaches(); }
void ModelFile_i::RefreshFolder() { ResetFolderState(); }

// ---- Close

void ModelFile_i::PrepareClose() { closeModelDialogs(); }

// The order counts: the worker finishes first, the journal is detached before the store is
// emptied, and the lock goes last. A second call does nothing. The state still says open until
// ResetViewData.
void ModelFile_i::CloseModelData() {
    State_s& s = state();
    if (!s.open || s.dataClosed) return;
    waitForWorker();
    s.dataClosed = true;  // from here on nothing can be saved over the file
    dbv::DetachJournal("Model");
    store::SelectDb(store::DB_MODEL);
    Model_i::Get()->CloseComparison();
    db().Clear();
    // The emptied store must not count as an unsaved change.
    db().MarkSaved();
    releaseLock(s.path);
}

// Works only after CloseModelData. All of the state goes except the two settings of the autosave,
// which outlive the model.
void ModelFile_i::ResetViewData() {
    State_s& s = state();
    if (!s.dataClosed) return;  // the model is only opened again, or its views are drawn anew
    const bool autosave = s.autosave, handled = s.autosaveQuestionHandled;
    s = {};
    s.autosave = autosave;
    s.autosaveQuestionHandled = handled;
    dbv::ModelSharingInterface_c::s_RuntimeIdEnabled = false;
}

// May be called when nothing is open; both steps then return at once. A folder is given to release
// its lock as well.
void ModelFile_i::CloseDatabase(const std::string& folder) {
    CloseModelData();
    ResetViewData();
    if (!folder.empty()) releaseLock(databaseOfFolder(folder));
}

void ModelFile_i::Shutdown() { CloseDatabase({}); }
void ModelFile_i::ReleaseRemaining() { Shutdown(); }

}  // namespace model
