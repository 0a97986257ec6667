#pragma once

// Undo and redo. A step is everything that changed between two commits; it holds the rows before and after, so it costs what it
// changed, whatever the size of the model, and brings rows back exactly: identifier, GUID, owner, times.

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace model::store {

struct Object_s;
struct Shared_s;

struct Change_s {
    int db = 0;
    int32_t id = 0, type = 0;
    enum Kind_e { Inserted, Updated, Deleted } kind = Updated;
    const Object_s* before = nullptr;  // null when inserted; both are valid during the call only
    const Object_s* after = nullptr;   // null when deleted
};

enum class Reason_e { Change, Commit, Undo, Redo, Rollback };

struct StoreListener_i {  // called in the order of registration; may remove itself
    virtual ~StoreListener_i() = default;
    virtual void OnChange(const Change_s&) {}                      // at once, also while undoing: keep indexes here
    virtual void BeforeCommit() {}                                 // last moment for changes that belong to the step
    virtual void OnCommit(std::span<const Change_s>, Reason_e) {}  // one entry for each object that differs; redraw and events here
    virtual void OnReload() {}  // another model stands in the store (loaded, cleared): build indexes anew
};

struct StepInfo_s {
    std::string name;
    std::vector<int> ids, types;  // in step
};

class Journal_c {
public:
    bool Commit(std::string name = {});    // closes the open step; false when nothing was open
    bool Rollback();                       // takes the open changes back
    int Step(int direction);               // 0 undo, 1 redo; answers 0 done, -1001 nothing to take back or repeat
    StepInfo_s Info(int direction) const;  // what that step would change
    bool CanStep(int direction) const;
    bool HasOpenChanges() const;
    void Clear();           // forgets all steps; open changes stay made
    void SetLogging(bool);  // off while loading, importing packets, upgrading. Steps that no longer fit the rows are dropped, not forced
    bool IsLogging() const;
    Reason_e Running() const;  // why OnChange is called at the moment; while it is not Change the store refuses changes

    // Save points: numbers from 1. They survive a commit; Clear drops them, and so does undoing past them.
    int Mark();
    bool RollbackTo(int mark);  // takes back everything since, committed or not; what the step held before stays open
    bool Release(int mark);
    bool ClearTo(int mark);  // forgets all steps before the save point

    struct State_s;  // internal

private:
    friend struct Shared_s;
    explicit Journal_c(Shared_s& shared);
    ~Journal_c();
    std::unique_ptr<State_s> state;
};

// A piece of work that happens whole or not at all: its end takes back what has changed since, unless Keep was called.
class SavePoint_c {
public:
    explicit SavePoint_c(Journal_c& journal) : journal(journal), mark(journal.Mark()) {}
    ~SavePoint_c() {
        if (!isKept) journal.RollbackTo(mark);
        journal.Release(mark);
    }
    SavePoint_c(const SavePoint_c&) = delete;
    SavePoint_c& operator=(const SavePoint_c&) = delete;
    void Keep() { isKept = true; }

private:
    Journal_c& journal;
    const int mark;
    bool isKept = false;
};

class UnloggedScope_c {  // what changes while it lives is no deed of the user: undo leaves it as it is
public:
    explicit UnloggedScope_c(Journal_c& journal) : journal(journal), wasLogging(journal.IsLogging()) { journal.SetLogging(false); }
    ~UnloggedScope_c() { journal.SetLogging(wasLogging); }
    UnloggedScope_c(const UnloggedScope_c&) = delete;
    UnloggedScope_c& operator=(const UnloggedScope_c&) = delete;

private:
    Journal_c& journal;
    const bool wasLogging;
};

}  // namespace model::store
