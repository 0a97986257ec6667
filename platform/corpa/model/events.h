#pragma once

// From the store's notices to everybody who follows the model. Only for the sources of this folder.

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_set>
#include <vector>

#include "corpa/history/history.h"
#include "corpa/records/object.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"

namespace model {

namespace store {
class Snapshot_c;
}

void startListening();   // to the store; once
void announceWaiting();  // what a bulk change held back: one redraw, then the commit listeners

struct Stamps_s {      // numbers of the commits that last changed an object
    int content = 0;   // its record or attributes
    int members = 0;   // what belongs to it, or what it belongs to
    int position = 0;  // its position number
    int own = 0;       // the content, and not only what the lines of a grid have taken along
    int place = 0;     // where it lies, and not only as the lines of a grid have taken it along
    int Last() const { return std::max({content, members, position}); }
};
Stamps_s stampsOf(int id);
void setStamps(int id, const Stamps_s&);  // after a commit that is not to count for this object
int currentStamp();
bool changedHereAfter(int id, int stamp);             // by us: not by a packet that was read in
Ids_t changedHereAfter(int stamp);                    // all of them, also those that are gone
bool isForeign(int stamp);                            // a commit of changes that a packet brought
const db_number_s* numberOf(const store::Record_s*);  // null: never numbered

// Attributes of import plans: "taken 12" tells that commit 12 took objects over from a model as that commit (its GUID) had left it,
// "settled" that everything up to there was decided.
constexpr const char *takenNote = "taken ", *settledNote = "settled";
constexpr const char* importNotes =
    "imports";  // of the model: a line for each import of a copy, as "12 GUID", or "-12 GUID" when nothing came of it

// For those who share the model: which copies were imported after a commit, and which objects are since then as they came. Else each of
// them would take what has come that way for a change of his colleague.
std::string importsAfter(int stamp);
void takeImportsOfOthers(const std::string& imports);  // after the commit that has read them in

struct ChangedFields_s {                 // attributes begin with "@"
    std::set<std::string> own, dragged;  // by a grid
};
struct Parting_s {                         // where the open model and a copy of it went on apart
    int stamp = 0;                         // the last commit that both have
    std::unordered_set<int> changedThere;  // objects of the copy, apart from numbering and from what is known already
    std::string lastThere;                 // GUID of its last commit
    std::unordered_set<int> takenFromIt;   // commits here that imported it
    int knownThere = 0;                    // the last commit here that both have, or that it has imported
    int takenThere = 0;                    // the last commit there that both have, or that was imported here
    bool isTakenLast = true;               // else it has imported this model since
    bool isYounger = false;                // the copy went on later than this model
    std::unordered_set<int> draggedHere;   // objects that have only gone along with a grid since
    std::unordered_set<int> draggedThere;
    std::unordered_set<int> leftInPlaceThere;  // but for a grid; something else on them may have changed
    std::unordered_set<int> keptThere;         // objects of the copy that it has kept as they were there when it was to take them from here
    std::unordered_set<int> builtThere;        // of those changed there, what its connections have made anew when it took from here
    std::unordered_set<int> markedThere;       // objects of the copy that have got their mark there since
    std::unordered_set<int> numberedLastThere;               // of these, what has not changed after that
    std::unordered_set<int> marksTakenBefore;                // of these, whose mark was the same when the copy was imported last
    std::unordered_set<int> drawnThere;                      // drawings of the copy that were changed since it was imported last
    bool areFieldsKnown = false;                             // else an earlier program has worked on one of them
    std::map<int, ChangedFields_s> fieldsHere, fieldsThere;  // that the other model doesn't know yet, by object
};
std::optional<Parting_s> partingFrom(const store::Store_c& copy);  // none: they never were one model
// Of an object that was changed in both. Changes are dated by the second: of two within one, that in the younger model is the later one,
// whoever asks.
bool isLaterThere(const Parting_s&, const store::Object_s& here, const store::Object_s& there);
int lastCommitOf(const store::Store_c&);
void addStamps(store::Snapshot_c&);  // which has just been taken, to be saved
void storeStamps();                  // into the store, before a packet is read in
void restoreStamps();                // to what storeStamps left there: after changes that were taken back as if they had never been

std::vector<libhistory::HistoryManager_c::Entry_s> changesSinceSave();  // one for each object that differs; empty while nobody collects
std::optional<libhistory::HistoryEntryItem_s> changeSinceSave(int id);
void forgetChangesSinceSave();

void forgetOperation();    // which is taken back
void reportOperation();    // failed components and locked objects of the last operation, when there are some
void closeModelDialogs();  // those that must not outlive the model

// A row of the view table has changed; mode and event as in ModelCB_i::ViewRowChanged.
void tellViewRow(std::shared_ptr<const applView_t> before, std::shared_ptr<const applView_t> after, int mode, int event);

}  // namespace model
