#pragma once

// A copy of this model is imported, and both offices have numbered since. Whoever of them takes in the other one's work gets the same
// marks: those that both have known, or given to the same objects, hold, then those on issued drawings, then those of what was drawn first.

#include <map>
#include <string>
#include <unordered_set>
#include <vector>

#include "corpa/model/conflicts.h"
#include "corpa/model/issued_marks.h"
#include "corpa/model/number_run.h"
#include "corpa/model/other_marks.h"
#include "corpa/records/object.h"
#include "corpa/records/service_records.h"
#include "corpa/store/store.h"

namespace numbering {
struct Settings_s;
}

namespace model {

// After the import, with the numbers before it. Marks that give way are told. False: all have theirs.
bool SettleMarksOfCopy(const numbering::Settings_s&, Numbers_t before);

struct MarksOfBoth_s {
    std::vector<std::string> here, there;      // "P/1 → P/2", on prints that were made here, and on those that come from there
    std::vector<std::string> issuedForOthers;  // on prints that were made here or there, and of something else now
};
// After that: with the marks that each object had before, here or there, in what is told of it.
MarksOfBoth_s MarksSince(const Numbers_t& before, std::vector<Conflict_s>& told);

// ---- For the library's own sources

struct MarksOfCopy_s {
    int since = 0;                                    // the last commit that both have
    std::map<int, db_number_s> given{};               // there since then, by objects here
    std::unordered_set<int> ours{};                   // of these, to which this office has given another one at the same time
    std::unordered_set<int> alike{};                  // here, which both have given the same mark
    std::unordered_set<int> settled{};                // here, whose marks were settled when the copy was imported before
    std::unordered_set<int> issued{};                 // here, whose marks others know from issued drawings or NC files
    Numbers_t there{};                                // all given there since then
    Ids_t current{};                                  // with the marks of the copy, which are still theirs there
    std::string basis{};                              // by which they were given there
    std::map<SeriesName_s, db_numbering_s> series{};  // which tell what they were given for
    IssuedPieces_t pieces{};                          // which the workshop has from there
    std::vector<KnownNumber_s> gone{};  // given in one of both since then, to what is gone or has changed: perhaps it is in the workshop
    std::vector<KnownNumber_s> made{};  // the same, but surely: on issued drawings or in NC files of one of both
};
void NoteMarksOfCopy(MarksOfCopy_s);

// These have come from a model that knows nothing of the marks here. One that stood for something which is gone is perhaps in the workshop:
// they get another one with the next numbering.
void LeaveMarksOfGone(const Ids_t& came);

}  // namespace model
