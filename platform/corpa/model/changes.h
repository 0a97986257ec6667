#pragma once

// Changes of the model: the current database, undo steps, stamps, and who is told.

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "corpa/store/record.h"

namespace model {

struct StampEntry_s {
    int id = 0;
    std::string guid;
    int type = 0;
};

enum CommitState_e { COMMIT_IDLE = 0, COMMIT_RUNNING = 1, COMMIT_BULK = 2 };

class ModelChanges_i {
public:
    // The current database: 1 model, 2 component definitions and sketches, 3 comparison or open plan, 4 drawings.
    int GetCurrentDatabase();
    int SetCurrentDatabase(int number);  // the previous one; 0 and nothing changed when refused

    bool CommitChanges(const char* comment = nullptr);  // closes the undo step, redraws, tells the listeners; false: nothing was open
    int GetCommitState();                               // CommitState_e
    void SetCommitMode(bool bulk);                      // many changes at once: one redraw at the end
    void FinishCommit();

    void SetUndoMode(bool);  // on while a step is undone or redone: the model can't be saved meanwhile
    void UpdateAfterUndo();
    bool ClearUndoLog();

    int CreateSavepoint();                // from 1
    int RollbackToSavepoint(int number);  // 1 done, 0 unknown
    int DeleteSavepoint(int& number);     // 1 done; the number becomes 0

    int NextObjectId();  // reserved: two calls give two numbers
    int PeekNextObjectId();

    int GetChangeStamp();                                    // number of the last commit
    bool ChangedAfter(int object, int stamp, int test = 0);  // test 0 record or attributes, 1 members or owner, 2 position number
    std::vector<StampEntry_s> ListDeletedSince(int first, int second = 0);
    int GetStampTimeId(const std::string& guid);  // number of the commit with this GUID; -1 none
    void GetModificationStamps(int& first, int& second);
    std::string GetModificationStampGuid();                           // of the last commit
    std::string GetWriteOutStampGuid();                               // of the last write-out
    bool SetStamp(const std::string& key, const std::string& value);  // free texts, saved with the model
    std::string GetStamp(const std::string& key);

    void SetBufferComponents(int on);  // 1: components are rebuilt once, when it goes back to 0; nests
    void SetKeepDisabled(int);
    int GetKeepMisses() { return 0; }
    int GetKeepStatus();  // 1: new objects take no number over from those that their component had before
    void SetKeepStatus(int);

    // Listeners. Commit listeners run after each commit, undo and redo that changed something, in the order of registration.
    void AddCommitListener(std::function<int()>);
    void AddAttributeObserver(std::function<void(int id, const std::string& name)>);
    // An entry of the drawing list was inserted (`old` null), changed, deleted (`now` null).
    void SetDrawingListHandler(std::function<int(const store::Record_s* now, const store::Record_s* old)>);
    void SetDrawingForwarder(std::function<void(int event, int id, int type)>);  // every record: 1 inserted, 2 changed, 3 deleted
    void RegisterDialogCloser(const std::string& name, std::function<void()>);   // called once when the model closes
    void UnregisterDialogCloser(const std::string& name);
};

}  // namespace model
