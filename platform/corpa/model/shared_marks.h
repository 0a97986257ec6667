#pragma once

// Marks of objects that several users of a shared model have numbered at the same time: each ends as that of one shape, for all of them.

#include <map>
#include <string>
#include <unordered_set>

#include "corpa/model/transfer.h"
#include "corpa/records/object.h"
#include "corpa/store/store.h"
#include "fundora/text_order.h"

namespace numbering {
struct Settings_s;
}

namespace model {

constexpr char numberingRules[] = "__numbering_rules";  // of the project, a line for each field of their dialog: name and value

// After a read-in. Two shapes of one mark get two, and equal ones that were numbered apart get one. What came keeps its mark, unless only
// the one here stands on an issued drawing. Who worked here is told. Of several packets, after the last, or after one that could not be
// read: what follows the lines of grids has its own marks again only then.
void SettleMarks(const numbering::Settings_s&, bool isNextToCome = false);

// Before a write-out. Whoever reads it in sees that a part has still the shape that its mark was given for; so does who has changed it.
void ConfirmMarks(const numbering::Settings_s&);

// ---- For the library's own sources

std::string MarkText(int id);                                    // as users read it
numbering::Settings_s SettingsOfSharing(numbering::Settings_s);  // as a run after a read-in or before a write-out numbers

void WriteMarks(store::Store_c& packet, const Ids_t& changed);  // those that are up to date
void NoteConfirmed(const Ids_t&);                               // numbered anew with the same outcome: their rows don't tell that
bool HasConfirmed();                                            // or issued: others must know
std::unordered_set<int> NoteMarks(const store::Store_c& packet, const Transfer_s&,
                                  const std::map<int, std::string>& before);  // for SettleMarks. What is numbered as it came
void AwaitMarksOfOthers();                                                    // a read-in begins
void ForgetMarksOfPacket();                                                   // that is taken back
void EndRemarked();                                                           // all others have been told

struct IssuedForOthers_s {  // marks of what was read in, or had them here: the workshop has something else under these
    using Marks_t = std::map<std::string, std::string, tools::NaturalOrder_s>;  // and the same with the pieces
    Marks_t here, elsewhere;                                                    // by whom that was issued
};
IssuedForOthers_s TakeMarksIssuedForOthers();  // of all read-ins since the last call

}  // namespace model
