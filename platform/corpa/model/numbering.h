#pragma once

// Position numbers. A series is {kind, prefix, start number}. Objects that are equal in what the settings compare get the same number.
// The number stands in the object's record, the series keeps which object got which; only objects that changed since are looked at.

#include <array>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "corpa/model/users.h"
#include "corpa/records/object.h"
#include "fundora/common.h"

namespace db {
class ModelSaveCallbacks_i;
}

struct numFreeODAttribute_s {  // a user attribute that takes part in numbering
    std::string name;
};

struct numComparisonResult_s {
    virtual ~numComparisonResult_s() = default;
    std::vector<int> first, second;  // the objects that differ, on each side
    unsigned flags = 0;              // 0x1 series 0x2 bolt type 0x4 geometry 0x8 name 0x10 profile 0x20 material 0x40 finish 0x80 bolts
};                                   // 0x100 components 0x200 number of parts 0x400 user attributes

namespace numbering {

struct Settings_s {  // the values of the settings dialog, in its order
    int state = 0;
    int renumber = 0;  // 0: renumber all
    int compareModified = 1, compareNew = 1, keepModified = 0, useOldNumbers = 0;
    int holes = 1, checks[3] = {1, 1, 1}, profileName = 1;  // checks: reinforcement, embedded objects, surface treatment
    bool check4 = false, beamOrientation = false, columnOrientation = false;
    double tolerance = 1.01, tolerance1 = 1.01, tolerance2 = 1.01, tolerance3 = 1.01, smallTolerance = 0.01;
    bool byConfiguration = false, useStandardParts = false;
    bool saveBefore = false, saveAfter = false;
    int automaticCloning = 1;
    int sortKeys[3] = {0, 0, 0};  // 0 none, 1 x, 2 y, 3 z, 4 part attribute, 5 assembly attribute
    std::string sortAttributes[3];
    int sortOrder[3] = {1, 1, 1};  // 1 ascending

    bool full = false;  // look at every object, not only at the changed ones
    bool objectsGiven = false, comparison = false;
    std::vector<numFreeODAttribute_s> freeAttributes;
};

struct Lock_s {  // held while numbers are given and written; released by dropping it
    std::string folder;
};

class DatabaseHelper_i {
public:
    virtual ~DatabaseHelper_i() = default;
    virtual std::shared_ptr<Lock_s> Lock(const model::LockRetry_t& = {}) = 0;  // null while another lock or a save is under way
    virtual bool CanSave() = 0;
    virtual bool IsLocked() = 0;  // by another user
};

class NumbererFeedback_i : public common::MessageFeedback_i, public common::ProcessControl_i {};

struct Results_s {
    std::array<int, 3> repaired{};  // parts, assemblies, bars whose stored number was wrong
    bool full = false;
};

enum State_e : unsigned { CONCEPTUAL = 1, HIGHEST_REACHED = 2, LOCKED = 4, READ_ERROR = 8, WRITE_ERROR = 0x10, CANCELLED = 0x20 };

class Numberer_c {
public:
    explicit Numberer_c(std::function<void(int done, int all)> progress) : progress(std::move(progress)) {}
    // False: nothing has changed, see State. Without objects the whole model. Writes "numberingresults.txt" into the model folder.
    bool Run(Settings_s&, std::span<const int> objects, std::shared_ptr<Lock_s>, NumbererFeedback_i*, const model::LockRetry_t& = {});
    unsigned Overflow() const { return overflow; }  // 1 parts, 2 assemblies, 4 bars: a series has run into the next one
    Results_s Results() const { return results; }
    unsigned State() const { return state; }  // State_e

private:
    std::function<void(int, int)> progress;
    unsigned overflow = 0, state = 0;
    Results_s results;
};

}  // namespace numbering

namespace model {

struct Position_s {
    std::string text;           // "P/12", the mark
    int first = 0, second = 0;  // number = first - 1 + second
    int kind = 0;               // as db_numbering_s::kind
};
struct Series_s {
    std::string name;
    unsigned flags = 0;  // what family numbering compares; 0: takes no part
};

class ModelNumbering_i {
public:
    std::shared_ptr<numbering::DatabaseHelper_i> GetNumberingDatabase();
    std::unique_ptr<numbering::Numberer_c> CreateNumberer(std::function<void(int done, int all)> progress = {});
    unsigned WriteNumbering(std::shared_ptr<numbering::Lock_s>,
                            const LockRetry_t& = {});  // 0; 4 locked 0x10 write 0x40 conflicts 0x80 lock lost
    void EndNumbering();                               // the end of every command
    void AfterNumbering();
    int GetNumberingState();  // 1: some object has a number
    bool IsNumberingAvailable();

    void MarkForNumbering(int kind, int drawing);  // objects that a drawing command waits for
    void MarkForNumbering(std::span<const int>);
    bool IsMarkedForNumbering();
    bool AreAssembliesMarked();
    Ids_t ChooseForNumbering(std::span<const int>, bool full);  // parts, assemblies and bars among them

    bool IsNumbered(int id);  // has a number and has not changed since
    bool AreNumbered(std::span<const int>);
    int IsNotNumbered(int id);
    bool GetPosition(int id, Position_s&);
    Ids_t ObjectsAtPosition(const Position_s&);
    bool GetAssignedNumber(int kind, std::span<const int>, std::string& prefix, int& start, int& position);  // false: they differ
    std::string FormatPosition(int kind, const std::string& prefix, int start, int position);

    // Kinds 0 part, 1 assembly, 2 and 3 the same with a prefix of their own, 5 family.
    // 1 done, 2 the group holds different objects, 3 number first, 0 refused.
    int AssignNumber(const numbering::Settings_s&, int kind, const std::string& prefix, int start, int position, std::span<const int>,
                     bool all, common::MessageFeedback_i*);
    int AssignRebarNumber(const numbering::Settings_s&, std::span<const int>, const std::string& prefix, int start, int position);
    // 0 equal, 1 series, 2 name, 4 size, 8 grade, 0x10 shape, 0x20 attribute, 0x40 geometry, 0x80 not numbered, 0x100 no bars,
    // 0x200 number of bars, 0x400 spacings, 0x800 hooks
    int CompareRebars(const numbering::Settings_s&, int a, int b);
    bool CompareObjects(numbering::Settings_s&, std::span<const int>, numComparisonResult_s&);  // false: number first
    Ids_t ToSearchList(std::span<const int>, bool assemblies);

    bool ClearNumbers(std::span<const int>);
    int GivePreliminaryMark(int id);                                              // 1 done; 0 refused
    int NumberWelds(int start, bool reuse, bool old, bool clear, bool selected);  // 1 done
    int GetWeldStartNumber();

    // The table of series for the settings dialog: 1 done, else 4 locked, 8 unreadable, 16 not writable.
    int BeginSeries(db::ModelSaveCallbacks_i*, bool upgrade);
    unsigned EndSeries();
    bool GetSeries(std::vector<Series_s>&);
    int StoreSeries(const std::vector<Series_s>&, db::ModelSaveCallbacks_i*, bool upgrade, unsigned& flags);
    void SetNumberingListener(std::function<void()>);  // after each run that changed something
};

}  // namespace model
