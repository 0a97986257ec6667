/*
 * Keeps phases and lots of two models from meeting under one number. MoveNumbersApart and
 * TakeNumbersOfThere renumber in the open model, TakeNumbersOfHere in the other store, with at
 * most a note left in this one. Lots go first and need no more, as objects hold their row; phases
 * are held by number, so a map from the former number to the new one is then carried through the
 * objects. Notes in the Meta values, by GUID, remember what was decided or asked, so that a later
 * exchange follows it.
 */
#include "corpa/model/numbers_apart.h"

#include <algorithm>
#include <map>
#include <memory>
#include <utility>

#include "corpa/model/events.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/model/transfer.h"
#include "corpa/records/service_records.h"
#include "fundora/text.h"

namespace model {

namespace {

Conflict_s renumbered(const store::Object_s& row, const std::string& kind, int before, int now) {
    Conflict_s conflict = LostConflict(Conflict_s::Renumbered, row);
    conflict.fields = {{tools::AsciiLower(kind), std::to_string(before), std::to_string(now)}};
    return conflict;
}

// The name follows the number only where it was made from it: "Phase 2" becomes "Phase 5", while
// "Stairs" stays. The row is found again after Update, so that the conflict tells of it as it is
// now.
template <class Record>
int giveNumber(int id, int number, const std::string& kind, std::vector<Conflict_s>& told) {  // answers the one before
    Record ours = *db().Get<Record>(id);
    const int before = std::exchange(ours.number, number);
    if (ours.name == kind + " " + std::to_string(before)) ours.name = kind + " " + std::to_string(number);
    db().Update(ours);
    told.push_back(renumbered(*db().Find(id), kind, before, number));
    return before;
}

struct Apart_s {
    const store::Store_c& packet;
    const int baselineStamp;
    std::vector<Conflict_s>& told;
    Ids_t changed{};

    // Phases or lots. Answers the numbers that have changed, from before to now.
    template <class Record>
    std::map<int, int> Move(int type, const std::string& kind) {
        std::map<int, int> moved;
        // Both stores count, so that a number given out from here is free in either of them.
        int highest = 0;
        for (const store::Store_c* database : {&packet, static_cast<const store::Store_c*>(&db())})
            for (const int id : database->Ids(type)) highest = std::max(highest, database->Get<Record>(id)->number);
        for (const int id : packet.Ids(type)) {
            const Record& theirs = *packet.Get<Record>(id);
            // One that stands here under the same GUID is the same, and has no twin to part from.
            // A twin moves only if it was changed here after the baseline, and only while the next
            // number is at most 999'999'999.
            const int twin = db().Find(packet.Find(id)->guid) ? 0 : twinOf(db(), theirs);
            if (!twin || !changedHereAfter(twin, baselineStamp) || highest > 999'999'998) continue;
            const Record& ours = *db().Get<Record>(twin);
            const store::Guid_s guid = db().Find(twin)->guid;
            // A packet that has the GUID, or has it among its deleted ones, has met this one
            // already, so its number stays. So does that of a namesake, whatever the case:
            // "Stairs" and "stairs" are one.
            const bool isKnownThere = packet.Find(guid) || packet.Extra("deleted").find(guid.Text()) != std::string::npos;
            if (isKnownThere || tools::AsciiLower(ours.name) == tools::AsciiLower(theirs.name)) continue;

            ++highest;
            changed.push_back(twin);
            moved[giveNumber<Record>(twin, highest, kind, told)] = highest;
        }
        return moved;
    }
};

}  // namespace

Ids_t MoveNumbersApart(const store::Store_c& packet, int baselineStamp, std::vector<Conflict_s>& told) {
    Apart_s apart{packet, baselineStamp, told};
    apart.Move<db_lot_c_tag>(DB_LOT, "Lot");  // which objects know by its row
    const std::map<int, int> phases = apart.Move<db_phase_c_tag>(DB_PHASE, "Phase");
    // With phase 2 moved to 7, an object in 2 follows only if it was changed here after the
    // baseline; the others are left to the phase 2 of the packet. The clone keeps the full type of
    // the record, of which only the phase is changed.
    for (const int id : phases.empty() ? Ids_t() : db().Ids()) {
        const auto* record = recordOf<db_object_s>(db().Find(id));
        const auto moved = record ? phases.find(record->phase) : phases.end();
        if (moved == phases.end() || !changedHereAfter(id, baselineStamp)) continue;
        const std::shared_ptr<store::Record_s> copy = record->Clone();
        dynamic_cast<db_object_s&>(*copy).phase = moved->second;
        if (db().Update(*copy)) apart.changed.push_back(id);
    }
    return std::move(apart.changed);
}

namespace {

// Of a phase or lot of another model, by its GUID: what stands for it here, or 0 where it has come itself, under another number.
constexpr const char* knownAs = "known_as:";

// Points into the value it is given, which has to outlive the pointer. Null means that there is no
// note, as Meta is asked with a text for default; a note of 0 is still a note.
const int* noteOn(const store::Value_t& note) { return std::get_if<int32_t>(&note); }

// Lists and NC files that are out tell the numbers of this model. That of a phase is only changed while nothing is in it.
bool keepsNumber(const store::Object_s& here, const store::Store_c& other) {
    // A note there settles it for both kinds. Without one, a lot doesn't keep its number, and a
    // phase does if it is the current one or has an object in it here.
    const store::Value_t given = other.Meta(knownAs + here.guid.Text(), std::string());  // by an import there
    const auto* const phase = recordOf<db_phase_c_tag>(&here);
    if (noteOn(given) || !phase) return noteOn(given);
    return phase->number == Model_i::Get()->GetCurrentPhase() || std::ranges::any_of(db().Ids(), [&](int id) {
               const auto* const object = recordOf<db_object_s>(db().Find(id));
               return object && object->phase == phase->number;
           });
}

void changeUnseen(store::Store_c& other, const store::Record_s& record) {  // as if nobody had touched it there
    store::HeaderChange_s header;
    // Read before Update and put back after it, so that the stamp doesn't show the renumbering as
    // work done there.
    header.modified = other.Find(record.id)->modified;
    other.Update(record);
    other.SetHeader(record.id, header);
}

// What is the same as one that is unknown here, or 0.
template <class Record>
int sameHere(const store::Store_c& other, const Record& theirs, int twin, const std::string& kind) {
    // Tells a chosen name from one made of kind and number: "Phase 4" is no name of its own under
    // number 4, but it is one under number 5.
    const auto hasOwnName = [&kind](const Record& one) { return one.name != kind + " " + std::to_string(one.number); };
    const auto isNamesake = [&](int id) {  // and not one that both have
        return tools::AsciiLower(db().Get<Record>(id)->name) == tools::AsciiLower(theirs.name) && !other.Find(db().Find(id)->guid);
    };
    const bool isFirst = twin && kind == "Phase" && theirs.number == 1;  // with which each model begins
    // The twin goes before other namesakes. Phase 1 of both is one phase, unless both have names
    // of their own. After that only a chosen name is looked for: "Stairs", 4 there, finds
    // "stairs", 7 here, while "Phase 4" finds nothing more.
    if (twin && (isNamesake(twin) || (isFirst && !(hasOwnName(*db().Get<Record>(twin)) && hasOwnName(theirs))))) return twin;
    const Ids_t all = hasOwnName(theirs) ? db().Ids(theirs.type) : Ids_t();
    const auto namesake = std::ranges::find_if(all, isNamesake);
    return namesake == all.end() ? 0 : *namesake;
}

// Answers the numbers that have changed, from before to now.
template <class Record>
std::map<int, int> takeNumbersOfHere(store::Store_c& other, const std::string& kind, bool isComparison, std::vector<Conflict_s>& told) {
    const int type = Record().type;
    int highest = 0;
    for (const store::Store_c* database : {static_cast<const store::Store_c*>(&other), static_cast<const store::Store_c*>(&db())})
        for (const int id : database->Ids(type)) highest = std::max(highest, database->template Get<Record>(id)->number);
    std::map<int, int> moved;
    for (const int id : other.Ids(type)) {
        Record theirs = *other.Get<Record>(id);
        const int before = theirs.number, twin = twinOf(db(), theirs);
        const store::Guid_s guid = other.Find(id)->guid;
        const store::Object_s* const same = db().Find(guid);
        const store::Value_t note = db().Meta(knownAs + guid.Text(), std::string());
        const int* const known = noteOn(note);
        // The same one is here, but twinOf doesn't lead to it. It takes the number of here if
        // there is a note or a twin, or if keepsNumber says so; else it keeps the one it has
        // there.
        const bool isElsewhere = same && twin != same->id && (known || twin || keepsNumber(*same, other));
        const Record* ours = isElsewhere ? recordOf<Record>(same) : nullptr;
        if (!same && known) ours = db().Get<Record>(*known);
        if (!same && !ours) {
            const int here = sameHere(other, theirs, twin, kind);
            // Without twin or namesake its number is free here, and stays. Otherwise the decision
            // is noted, also a 0, so that the next import doesn't decide anew.
            if ((!twin && !here) || highest > 999'999'998) continue;
            if (!isComparison) db().SetMeta(knownAs + guid.Text(), here);
            ours = db().Get<Record>(here);
        }
        // With 7 as the highest number, an unknown one whose 3 is taken here becomes 8, and one
        // with a counterpart gets the number of that. One that is here too, and is not elsewhere,
        // passes both branches unchanged and drops out below.
        if (!same && !ours)
            theirs.number = ++highest;
        else if (ours)
            theirs.number = ours->number;
        if (theirs.number == before) continue;
        moved[before] = theirs.number;
        if (theirs.name == kind + " " + std::to_string(before)) theirs.name = kind + " " + std::to_string(theirs.number);
        changeUnseen(other, theirs);
        // Only fresh numbers are told; taking the number of a counterpart is no conflict.
        if (!ours) told.push_back(renumbered(*other.Find(id), kind, before, theirs.number));
    }
    return moved;
}

}  // namespace

namespace {

constexpr const char* askedNumber = "asked_number:";  // of a phase or lot, by its GUID: the number there, about which the user was asked

NumbersQuestion_c::Ask_t& question() {
    static NumbersQuestion_c::Ask_t ask;
    return ask;
}

// By row. None where one of them is taken here.
template <class Record>
std::map<int, int> numbersOfThere(const store::Store_c& copy) {
    std::map<int, int> numbers;
    for (const int id : db().Ids(Record().type)) {
        const store::Guid_s& guid = db().Find(id)->guid;
        const auto* const theirs = recordOf<Record>(copy.Find(guid));
        const store::Value_t note = copy.Meta(knownAs + guid.Text(), std::string()), asked = db().Meta(askedNumber + guid.Text(), 0);
        // A note of 0 in the copy says that it took this one in under another number. What was
        // declined before is left out as long as the number there is still the same.
        const bool isRenumberedThere = theirs && noteOn(note) && !*noteOn(note) && theirs->number != db().Get<Record>(id)->number;
        if (isRenumberedThere && asked != store::Value_t(theirs->number)) numbers[id] = theirs->number;
    }
    // Compares with the numbers as they would be afterwards: 2 -> 3 and 3 -> 2 can go together,
    // but 2 -> 3 can't if another row keeps 3. One that isn't free withdraws the whole offer.
    const auto isFree = [&](const auto& one) {
        return std::ranges::none_of(db().Ids(Record().type), [&](int id) {
            const auto next = numbers.find(id);
            return id != one.first && (next == numbers.end() ? db().Get<Record>(id)->number : next->second) == one.second;
        });
    };
    return std::ranges::all_of(numbers, isFree) ? numbers : std::map<int, int>();
}

template <class Record>
std::string textOf(const std::map<int, int>& numbers) {
    std::string text;
    for (const auto& [id, number] : numbers) {
        const Record& ours = *db().Get<Record>(id);
        text += (text.empty() ? "" : ", ") + ours.name + ": " + std::to_string(ours.number) + " -> " + std::to_string(number);
    }
    return text;
}

void noteAsked(const std::map<int, int>& numbers) {
    const store::UnloggedScope_c apart(db().Journal());
    for (const auto& [id, number] : numbers) db().SetMeta(askedNumber + db().Find(id)->guid.Text(), store::Value_t(number));
}

// Answers the numbers that have changed, from before to now.
template <class Record>
std::map<int, int> renumber(const std::map<int, int>& numbers, const std::string& kind, std::vector<Conflict_s>& told) {
    // Swapped numbers stay apart here, as {2: 3, 3: 2}; the caller looks up an object once, so
    // none is moved back.
    std::map<int, int> moved;
    for (const auto& [id, number] : numbers) moved[giveNumber<Record>(id, number, kind, told)] = number;
    return moved;
}

}  // namespace

// There is one question for the whole program. A second instance would replace that of the first,
// and the end of either clears it, so two must not overlap.
NumbersQuestion_c::NumbersQuestion_c(Ask_t ask) { question() = std::move(ask); }
NumbersQuestion_c::~NumbersQuestion_c() { question() = nullptr; }

std::vector<Conflict_s> TakeNumbersOfThere(const store::Store_c& copy) {
    std::vector<Conflict_s> told;
    const std::map<int, int> lots = numbersOfThere<db_lot_c_tag>(copy), phases = numbersOfThere<db_phase_c_tag>(copy);
    // Without a question nobody can agree, and the numbers of here stay.
    if (!question() || (lots.empty() && phases.empty())) return told;
    const std::string ofPhases = textOf<db_phase_c_tag>(phases), ofLots = textOf<db_lot_c_tag>(lots);
    const bool isTaken = question()(ofPhases + (ofPhases.empty() || ofLots.empty() ? "" : ", ") + ofLots);
    if (!isTaken) {  // else both have the same, unless it is undone
        noteAsked(lots);
        noteAsked(phases);
        return told;
    }
    // The current phase is kept by number, too. It is read before anything moves, and follows at
    // the end.
    const int currentPhase = Model_i::Get()->GetCurrentPhase();
    renumber<db_lot_c_tag>(lots, "Lot", told);  // which objects know by its row
    const std::map<int, int> moved = renumber<db_phase_c_tag>(phases, "Phase", told);
    for (const int id : moved.empty() ? Ids_t() : db().Ids()) {
        const auto* const record = recordOf<db_object_s>(db().Find(id));
        const auto now = record ? moved.find(record->phase) : moved.end();
        if (now == moved.end()) continue;
        const std::shared_ptr<store::Record_s> copyOfIt = record->Clone();
        dynamic_cast<db_object_s&>(*copyOfIt).phase = now->second;
        db().Update(*copyOfIt);
    }
    if (const auto current = moved.find(currentPhase); current != moved.end()) Model_i::Get()->SetCurrentPhase(current->second);
    return told;
}

std::vector<Conflict_s> TakeNumbersOfHere(store::Store_c& other, bool isComparison) {
    std::vector<Conflict_s> told;
    takeNumbersOfHere<db_lot_c_tag>(other, "Lot", isComparison, told);
    const std::map<int, int> phases = takeNumbersOfHere<db_phase_c_tag>(other, "Phase", isComparison, told);
    // The objects there follow their phases by number, again with their stamps kept.
    for (const int id : phases.empty() ? Ids_t() : other.Ids()) {
        const auto* record = recordOf<db_object_s>(other.Find(id));
        const auto moved = record ? phases.find(record->phase) : phases.end();
        if (moved == phases.end()) continue;
        const std::shared_ptr<store::Record_s> copy = record->Clone();
        dynamic_cast<db_object_s&>(*copy).phase = moved->second;
        changeUnseen(other, *copy);
    }
    return told;
}

}  // namespace model
