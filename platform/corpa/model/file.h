#pragma once

// The open model as a file: open, create, save, save as, autosave, close. Names and folders come from the job name of
// "fundora/directory.h". A failed open leaves the open model as it was; a failed save leaves the file as it was.

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "corpa/model/save_results.h"
#include "corpa/model/users.h"

namespace model {

struct OpenRequest_s {
    std::string path;     // <…>/<name>.db1
    int kind = 0;         // 0 open, 1 create
    int libraryFlag = 0;  // handed back on reopening; no meaning here
    bool force = false;   // open although another user holds the lock: the lock is taken over
    int reopenState = 0;  // -1 while the model is opened again after a close for reopening
};

enum OpenResult_e { OPEN_FAILED = 0, OPEN_DONE = 1, OPEN_READ_ONLY = 5 };
enum OpenError_e : int {  // bits of the error word
    OPEN_ERROR_UNREADABLE = 1,
    OPEN_ERROR_DAMAGED = 2,
    OPEN_ERROR_DANGLING = 4,  // references to missing objects; opened all the same
    OPEN_ERROR_NEWER = 8,
    OPEN_ERROR_AUTOSAVE_VERSION = 0x40,
    OPEN_ERROR_NO_HEADER = 0x400
};

class ModelSave_c {  // a prepared save; nothing is written before Commit
public:
    // Writes the model beside the old file, runs `sideFiles` (which may refuse), and puts the new file in place.
    // False: nothing on disk has changed, and Results tells why.
    bool Commit(const std::function<bool()>& sideFiles = {});
    const ModelSaveResults_s& Results() const { return results; }

private:
    friend class ModelFile_i;
    ModelSave_c(bool systemSave, bool onExit, int reopenState, db::ModelSaveCallbacks_i* callbacks)
        : systemSave(systemSave), onExit(onExit), reopenState(reopenState), callbacks(callbacks) {}
    bool Refuse(std::shared_ptr<db::ModelSaveResult_s>, const std::string& reason);

    bool systemSave, onExit;
    int reopenState;
    db::ModelSaveCallbacks_i* callbacks;
    ModelSaveResults_s results;
};

class ModelFile_i {
public:
    // Before the first call of an open: nothing. In order: BeginOpen, PrepareOpen, OpenDatabase, SetUpNewModel (new models),
    // the name, EndOpen; and FinishOpenAttempt at the end of every attempt.
    int OpenDatabase(const OpenRequest_s&, int& errorBits, const LockRetry_t& = {});  // OpenResult_e; OpenError_e
    // After an open that failed: the content before the last save, when it is whole. It takes the place of the damaged file, which stays
    // beside it as "<name>.db1.damaged".
    bool HasBackup(const std::string& fullModelName);
    bool RestoreBackup(const std::string& fullModelName);
    bool IsModelOpen();
    void BeginOpen();  // drops what is cached of the last model
    void PrepareOpen() {}
    void EndOpen() {}
    void FinishOpenAttempt() {}
    int SetUpNewModel();  // 1: wrote the records that every model has
    void SetNewModelName(const std::string&);
    void SetOpenedModelName(const std::string&);
    void SetOpenedModelFolder(const std::string&);
    std::string GetModelName();
    void LogModelInformation();  // how many objects of each type

    std::string GetModelGuid();
    std::string GetCreatorName();
    int GetModelObject();  // the project object; 0 none

    bool HasUnsavedChanges();
    int IsSaved();     // 0: there are unsaved changes
    bool IsPerUser();  // side files are written for each user
    bool IsAutosaveOn();
    void SetAutosave(bool);  // on: open reads, save writes the autosave file, and the model stays marked as changed
    bool IsAutosaveQuestionHandled();
    void SetAutosaveQuestionHandled(bool);
    bool IsAutosaveRefused();  // nothing open, or in the middle of something that must not be saved

    void PrepareSave();  // before every save
    std::unique_ptr<ModelSave_c> SaveModel(bool systemSave, bool onExit = false, int reopenState = 0, db::ModelSaveCallbacks_i* = nullptr);

    // True when the file has an older format that the next save will raise; else equal numbers.
    bool GetDatabaseVersions(const std::string& fullModelName, int& before, int& after);
    int GetDatabaseVersion();                                                             // that this program writes
    bool ReadDatabaseVersion(const std::string& fullModelName, int& first, int& second);  // of a file, open or not
    bool NeedsSaveComment(const std::string& folder, const std::string& name);            // the user must be asked for one
    void SetSaveComment(const std::string& text, const std::string& code);                // for the next save

    bool CanSaveAs();
    bool PrepareSaveAs(bool interactive, int reopenState = 0);
    void SetSaveAsMode(int);  // 1: saves go to the job name of the moment, as a new model of its own
    void ResetFolderState();  // these three after the model's folder has changed
    void ResetPathCaches();
    void RefreshFolder();

    void PrepareClose();    // closing, in this order
    void CloseModelData();  // empties the store
    void ResetViewData();
    void CloseDatabase(const std::string& folder);  // at exit: also releases the lock
    void Shutdown();                                // both may be called twice
    void ReleaseRemaining();
};

}  // namespace model
