/*
 * Keeps the phases, lots, revisions, running numbers and tasks of a model, most of them as rows of
 * the store, and answers which objects belong to them. Phases are asked for through PhaseIn, as
 * the number written in an object may differ from the one that counts. PhaseHandler_c edits phases
 * and moves selections between them, and relies on ModelLists_i for the current phase and the
 * phase of an object. Counters of running numbers are short texts in the meta data, and
 * SetSequenceNumber keeps them in step with the attributes of the objects.
 */
#include "corpa/model/lists.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <map>
#include <set>
#include <sstream>

#include "corpa/inquire/content_value.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/model/phase_of.h"
#include "corpa/model/rows.h"
#include "corpa/objects/cancellable_change.h"
#include "corpa/records/assembly.h"
#include "corpa/records/part.h"
#include "corpa/records/schedule.h"
#include "fundora/common.h"
#include "tables/numbered.h"

namespace model {

namespace {

// ---- Phases

const db_phase_c_tag* phaseOf(int id) { return db().Get<db_phase_c_tag>(id); }

// Goes from the number that users see to the id of the row. 0 means that there is no such phase,
// and callers use it as a plain yes or no.
int phaseId(int number) {
    for (const int id : db().Ids(DB_PHASE))
        if (const auto* phase = phaseOf(id); phase && phase->number == number) return id;
    return 0;
}

// Asks for the phase that counts, not for the number written in the object. Numbers that are
// merely written are dealt with by leave().
bool isPhaseUsed(int number) {
    return std::ranges::any_of(db().Ids(), [number](int id) {
        const store::Object_s& row = *db().Find(id);
        return Model_i::Get()->KindHasPhase(row.type) && PhaseIn(db(), row) == number;
    });
}

// Writes into such objects the phase that counts for them. If an object says 3 but counts as 2, it
// says 2 afterwards, so a later phase 3 can't claim it by the old number.
void leave(int phase) {  // what has gone into an assembly of another one may still say it
    for (const int id : db().Ids())
        if (const auto* said = recordOf<db_object_s>(db().Find(id)); said && said->phase == phase)
            if (const int its = PhaseIn(db(), *db().Find(id)); its != phase)
                changeObject(id, [its](db_object_s& object) { object.phase = its; });
}

// ---- Attributes as the phase manager shows them. Unit kinds: -2 integer, -1 text, else a quantity in the model's units

std::string shownValue(const store::Value_t* value) {
    if (!value) return {};
    if (const auto* text = std::get_if<std::string>(value)) return *text;
    if (const auto* whole = std::get_if<int32_t>(value)) return std::to_string(*whole);
    // The shortest exact form of a double has 24 characters at most, so this is enough. The end
    // comes from to_chars, as it writes no closing zero.
    char text[32];
    return {text, std::to_chars(text, std::end(text), std::get<double>(*value)).ptr};
}

std::optional<store::Value_t> typedValue(const std::string& text, int unitKind) {
    // No value at all: the attribute is removed, not set to an empty text.
    if (text.empty()) return {};
    if (unitKind == -1) return text;
    if (unitKind == -2 || unitKind == 0) {
        char* end = nullptr;
        const long whole = std::strtol(text.c_str(), &end, 10);
        // The whole text must be a number: "12" is stored as 12, but "12a" stays a text.
        if (*end == 0 && whole >= INT_MIN && whole <= INT_MAX) return static_cast<int32_t>(whole);
        return text;
    }
    double number = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc()) return text;
    return number;
}

Phase_s describePhase(int id, std::span<const AttributeField_s> fields) {
    const store::Object_s* row = db().Find(id);
    const auto* record = recordOf<db_phase_c_tag>(row);
    if (!record) return {};
    Phase_s phase{id, record->number, record->name, {}};
    // One entry for each field, empty if the phase lacks it, so that the values keep the order of
    // `fields`.
    for (const AttributeField_s& field : fields) phase.attributes.push_back(shownValue(row->Attribute(field.name)));
    return phase;
}

Ids_t selectedObjects() {
    std::vector<int> ids, subs, types;
    callbacks().GetSelectionArrays(ids, subs, types);
    // The selection may name ids that the model doesn't have. They go here, since callers use the
    // rows of the rest without asking again.
    std::erase_if(ids, [](int id) { return !db().Find(id); });
    return ids;
}

// ---- Running numbers: "highest free free …"

struct Counter_s {
    int highest = 0;
    std::set<int> freed;
};
std::string counterKey(const std::string& name) { return "sequence:" + name; }
Counter_s readCounter(const std::string& name) {
    Counter_s counter;
    // "7 3 5" means that 7 is the highest number given so far, and that 3 and 5 are free again.
    // Without an entry the counter starts at 0.
    std::istringstream words(metaText(counterKey(name)));
    words >> counter.highest;
    for (int number; words >> number;) counter.freed.insert(number);
    return counter;
}
std::vector<std::string> sequenceNames() {
    std::vector<std::string> names;
    std::istringstream text(metaText("sequences"));
    for (std::string name; std::getline(text, name);) names.push_back(name);
    return names;
}
void writeSequenceNames(const std::vector<std::string>& names) {
    std::string text;
    for (const std::string& name : names) text += name + "\n";
    db().SetMeta("sequences", text.empty() ? std::nullopt : std::optional<store::Value_t>(text));
}
void writeCounter(const std::string& name, const Counter_s& counter) {
    std::string text = std::to_string(counter.highest);
    for (const int number : counter.freed) text += " " + std::to_string(number);
    db().SetMeta(counterKey(name), text);
    std::vector<std::string> names = sequenceNames();
    // A counter that is written for the first time also enters its name in the list, through which
    // Sequences and DropSequence find it.
    if (std::ranges::find(names, name) == names.end()) {
        names.push_back(name);
        writeSequenceNames(names);
    }
}

}  // namespace

// ---- Project

bool ModelLists_i::GetProject(db_project_c_tag& project) {
    const int id = Model_i::Get()->GetModelObject();
    const auto* record = db().Get<db_project_c_tag>(id);
    return record && project.Assign(*record);
}

// ---- Phases

bool PhaseHandler_c::SetCurrent(int number) {
    if (!phaseId(number)) return false;
    Model_i::Get()->SetCurrentPhase(number);
    return true;
}
int PhaseHandler_c::GetCurrent() { return Model_i::Get()->GetCurrentPhase(); }
std::vector<Phase_s> PhaseHandler_c::All(std::span<const AttributeField_s> fields) {
    std::vector<Phase_s> phases;
    for (const int id : db().Ids(DB_PHASE)) phases.push_back(describePhase(id, fields));
    // Sorted for display, as the store returns rows by id and not by phase number.
    std::ranges::stable_sort(phases, {}, &Phase_s::number);
    return phases;
}
std::vector<Phase_s> PhaseHandler_c::One(int id, std::span<const AttributeField_s> fields) {
    if (!phaseOf(id)) return {};
    return {describePhase(id, fields)};
}
bool PhaseHandler_c::OfSelection(std::vector<int>& numbers) {
    std::set<int> found;
    for (const int id : selectedObjects())
        if (const int number = Model_i::Get()->GetPhaseOfObject(id)) found.insert(number);
    numbers.assign(found.begin(), found.end());
    return !found.empty();
}

namespace {

Ids_t piecesOf(int component) {  // that are of a phase
    Ids_t pieces = db().Children(component);
    std::erase_if(pieces, [](int id) { return !Model_i::Get()->KindHasPhase(db().Find(id)->type); });
    return pieces;
}

tables::Numbers_c setOf(const Ids_t& ids) {
    tables::Numbers_c set;
    for (const int id : ids) set.Insert(id);
    return set;
}

// A connection goes with the last piece that it has made.
void takeComponents(Ids_t& moved, int phase) {
    tables::Numbers_c known = setOf(moved);
    // A piece is no hindrance if it moves as well or is in the target phase already. Of pieces 11,
    // 12 and 13, moving 11 and 12 takes the component along only if 13 is there.
    const auto isThere = [&](int piece) { return known.Contains(piece) || Model_i::Get()->GetPhaseOfObject(piece) == phase; };
    // The list grows during the loop, hence the index. A component that is added gets its own
    // turn, so one that contains it can follow.
    for (size_t i = 0; i < moved.size(); ++i) {
        const store::Object_s *row = db().Find(moved[i]), *father = row ? db().Find(row->father) : nullptr;
        if (!father || !IsComponentType(father->type) || known.Contains(father->id)) continue;
        if (!std::ranges::all_of(piecesOf(father->id), isThere)) continue;
        known.Insert(father->id);
        moved.push_back(father->id);
    }
}

}  // namespace

// Moves what is selected to a phase, with what belongs to it. First the set is widened to members,
// assemblies of chosen main parts, what is listed with them, and site connectors. Then bolts and
// welds that hold to parts staying behind are taken out, and so are objects whose leader doesn't
// go. Phases are written only at the end, because all these decisions compare the phases from
// before the move. Returns whether anything was changed.
bool PhaseHandler_c::MoveSelection(int number) {
    if (!phaseId(number)) return false;
    Model_i& model = *Model_i::Get();
    const auto sorted = [](Ids_t ids) {
        std::ranges::sort(ids);
        ids.erase(std::ranges::unique(ids).begin(), ids.end());
        return ids;
    };
    const Ids_t chosen = sorted(model.WithMembers(selectedObjects()));
    const tables::Numbers_c areChosen = setOf(chosen);
    const auto isChosen = [&](int id) { return areChosen.Contains(id); };
    // Holds only assemblies that were not chosen themselves but whose main part was.
    tables::Numbers_c ofMainParts;  // assemblies: what is welded to a main part is erected with it
    Ids_t assembliesOfMainParts;
    for (const int id : chosen) {
        const auto* part = db().Get<db_part_s>(id);
        const auto* assembly = part ? db().Get<db_assembly_s>(part->assembly) : nullptr;
        if (assembly && assembly->mainObject == id && !isChosen(assembly->id) && ofMainParts.Insert(assembly->id))
            assembliesOfMainParts.push_back(assembly->id);
    }
    // A member in another phase than its assembly is not pulled along by the main part. Under an
    // assembly that was chosen itself, this makes no difference.
    const auto isElsewhere = [&](int member, int assembly) {  // somebody has put it there
        return ofMainParts.Contains(assembly) && model.GetPhaseOfObject(member) != model.GetPhaseOfObject(assembly);
    };
    // With every bolt and weld chosen there are no connectors left to look for, which spares the
    // search for listed members here and for site connectors below.
    const bool areAllChosen = std::ranges::all_of(db().Ids(DB_SCREW), isChosen) && std::ranges::all_of(db().Ids(DB_WELDING), isChosen);
    const auto isOpen = [&](int assembly) {  // something that is listed with it was not chosen
        const Ids_t members = areAllChosen ? model.GetAssemblyService()->GetAssemblyObjects(assembly, 1, 0) : GetListedMembers(assembly);
        return !std::ranges::all_of(members, isChosen);
    };
    Ids_t all, open, fresh = chosen;
    std::ranges::copy_if(assembliesOfMainParts, std::back_inserter(open), isOpen);
    std::ranges::copy(model.WithMembers(open), std::back_inserter(fresh));
    // Each round takes up the objects found last and looks for what is listed with the assemblies
    // among them. It ends when nothing new turns up.
    for (fresh = sorted(std::move(fresh)); !fresh.empty();) {
        open.clear();
        for (const int id : fresh)
            if (db().Get<db_assembly_s>(id))
                std::ranges::copy_if(GetListedMembers(id), std::back_inserter(open), [&](int member) { return !isElsewhere(member, id); });
        all.insert(all.end(), fresh.begin(), fresh.end());
        // `all` and `fresh` must both be sorted and have nothing in common: the merge and the
        // difference below depend on it.
        std::ranges::inplace_merge(all, all.end() - std::ssize(fresh));
        fresh.clear();
        std::ranges::set_difference(sorted(model.WithMembers(open)), all, std::back_inserter(fresh));
    }
    // Site bolts may be listed with a neighbour. A part that moves without its assembly takes none along.
    tables::Numbers_c known = all.size() == chosen.size() ? areChosen : setOf(all);
    Ids_t ofSite;
    for (const int id : areAllChosen ? Ids_t() : all)
        if (const auto* part = db().Get<db_part_s>(id); part && (known.Contains(part->assembly) || ofMainParts.Contains(part->assembly)))
            for (const Ids_t& connectors : {model.GetBolts(id), model.GetWelds(id)})
                std::ranges::copy_if(connectors, std::back_inserter(ofSite), [&](int one) { return !model.GetAssemblyOf(one); });
    for (const int id : ofSite) known.Insert(id);
    all.insert(all.end(), ofSite.begin(), ofSite.end());
    all = sorted(std::move(all));
    Ids_t moved = all;
    size_t seen = 0;
    // Two rounds are counted, this check and the writing: with 100 objects the total is 200.
    const auto isCancelled = [&] { return CancellableChange_c::IsCancelled(++seen, 2 * all.size()); };
    std::erase_if(moved, [&](int id) {  // what an assembly is fastened with stays with parts that are erected in its phase
        if (isCancelled()) return false;
        // What the user has chosen himself gets type 0 and so is never held back here.
        const int type = isChosen(id) || !db().Find(id) ? 0 : db().Find(id)->type;
        if (type != DB_SCREW && type != DB_WELDING) return false;
        const Ids_t parts = model.GetConnection(id).parts;
        const auto stays = [&](int part) { return part && !known.Contains(part); };
        const auto isInItsPhase = [&, own = model.GetPhaseOfObject(id)](int part) { return part && model.GetPhaseOfObject(part) == own; };
        if (std::ranges::none_of(parts, isInItsPhase)) return std::ranges::any_of(parts, stays);  // somebody has put it there
        // A bolt of phase 1 joins a beam of phase 1 that moves and a column that doesn't. If the
        // column is of phase 1, the bolt stays with it. If it is of phase 2, the bolt goes with
        // the beam.
        return std::ranges::any_of(parts, [&](int part) { return stays(part) && isInItsPhase(part); });
    });
    const tables::Numbers_c moving = moved.size() == all.size() ? known : setOf(moved);
    // What follows another object goes only if that one moves too or is in the target phase
    // already.
    std::erase_if(moved, [&](int id) {
        const int leader = LeaderIn(db(), *db().Find(id));
        return leader != id && !moving.Contains(leader) && model.GetPhaseOfObject(leader) != number;
    });
    // Needs the final list, since a piece that was held back above may keep its component where it
    // is.
    takeComponents(moved, number);
    bool done = false;
    for (const int id : moved) {
        if (isCancelled()) break;
        done |= changeObject(id, [&](db_object_s& object) { object.phase = number; });
    }
    return done;
}
Ids_t PhaseHandler_c::Objects(std::span<const int> numbers, bool assemblies) {
    const std::set<int> wanted(numbers.begin(), numbers.end());
    std::set<int> found;
    for (const int id : db().Ids()) {
        const auto* object = recordOf<db_object_s>(db().Find(id));
        if (!object || !Model_i::Get()->KindHasPhase(object->type) || !wanted.contains(PhaseIn(db(), *db().Find(id)))) continue;
        const auto isWanted = [&](int piece) { return wanted.contains(Model_i::Get()->GetPhaseOfObject(piece)); };
        if (IsComponentType(object->type) && !std::ranges::all_of(piecesOf(id), isWanted)) continue;  // its pieces stand for themselves
        found.insert(id);
        // The assembly is added without asking for its own phase: one piece in a wanted phase is
        // enough. Assemblies get in by no other way, as KindHasPhase doesn't name them.
        if (assemblies && object->assembly) found.insert(object->assembly);
    }
    return {found.begin(), found.end()};
}
int PhaseHandler_c::Add() {
    db_phase_c_tag phase;
    for (const int number : Model_i::Get()->GetPhaseNumbers()) phase.number = std::max(phase.number, number);
    // There is no higher number left, and counting on would overflow.
    if (phase.number == INT_MAX) return 0;
    phase.name = "Phase " + std::to_string(++phase.number);
    // The current phase must be read before the insertion. If 5 is still stored but was undone,
    // this gives the lowest phase, say 1; once a new phase 5 exists, 5 would count as current
    // again.
    const int current = GetCurrent(), id = db().Insert(phase);
    if (current != phase.number) Model_i::Get()->SetCurrentPhase(current);  // an undone one of this number may have been the current one
    return id;
}
bool PhaseHandler_c::Delete(int id) {
    const auto* phase = phaseOf(id);
    if (!phase || phase->number == GetCurrent() || isPhaseUsed(phase->number)) return false;
    // Objects that merely say this number are corrected before the phase goes, or they would keep
    // a number that no longer exists.
    leave(phase->number);
    return db().Erase(id);
}
// Returns the number that the phase has afterwards, or 0 if there is no such phase. `reason` tells
// why it was refused: 1 for the current phase, 2 for one in use, 3 for a number that is taken. It
// stays 0 if the number is the same or less than 1.
int PhaseHandler_c::ChangeNumber(int id, int number, int& reason) {
    reason = 0;
    const auto* record = phaseOf(id);
    if (!record) return 0;
    db_phase_c_tag phase = *record;
    if (phase.number == number || number < 1) return phase.number;
    // The search through all objects comes last, so it is spared when one of the quick checks
    // refuses already.
    reason = phase.number == GetCurrent() ? 1 : phaseId(number) ? 3 : isPhaseUsed(phase.number) ? 2 : 0;
    if (reason) return phase.number;
    leave(phase.number);
    phase.number = number;
    db().Update(phase);
    return number;
}
bool PhaseHandler_c::Rename(int id, const std::string& name) {
    const auto* record = phaseOf(id);
    if (!record) return false;
    db_phase_c_tag phase = *record;
    phase.name = name;
    return db().Update(phase);
}
bool PhaseHandler_c::SetAttribute(int id, const std::string& name, int unitKind, const std::string& text) {
    return phaseOf(id) && !name.empty() && db().SetAttribute(id, name, typedValue(text, unitKind));
}
bool PhaseHandler_c::Commit() { return Model_i::Get()->CommitChanges(); }

std::unique_ptr<PhaseHandler_c> ModelLists_i::CreatePhaseHandler() { return std::make_unique<PhaseHandler_c>(); }

int ModelLists_i::GetCurrentPhase() {  // not undone with the last change, so it stands beside the journal
    const int number = std::atoi(db().Extra("current_phase").c_str());
    if (phaseId(number)) return number;
    const std::vector<int> left = GetPhaseNumbers();  // its phase may have been undone
    // The lowest number stands in, or 1 without any phase. Nothing is stored, so if the phase
    // comes back by redoing, it is current again.
    return left.empty() ? 1 : left.front();
}
void ModelLists_i::SetCurrentPhase(int number) {
    // Setting the same phase again writes nothing and doesn't call the hook.
    if (number < 1 || number == GetCurrentPhase()) return;
    db().SetExtra("current_phase", std::to_string(number));
    if (hooks().phaseStatus) hooks().phaseStatus();
}
bool ModelLists_i::HasPhase(int number) { return phaseId(number); }
std::string ModelLists_i::GetPhaseName(int number) {
    const auto* phase = phaseOf(phaseId(number));
    return phase ? phase->name : std::string();
}
int ModelLists_i::GetPhaseOfObject(int object) {
    const store::Store_c& model = store::Db().Find(object) ? store::Db() : db();  // perhaps a compared one
    const store::Object_s* row = model.Find(object);
    // Assemblies are let in here although KindHasPhase doesn't name them. Other kinds without a
    // phase give 0, as does an unknown object.
    return row && (row->type == DB_ASSEMBLY || KindHasPhase(row->type)) ? PhaseIn(model, *row) : 0;
}
bool ModelLists_i::KindHasPhase(int type) {
    static const std::set<int> kinds{DB_PART,       DB_JOINT,          DB_MACRO,     DB_SCREW,        DB_WELDING,         DB_COMPONENT,
                                     DB_REBAR,      DB_FOREIGN_OBJECT, DB_SURFACING, DB_REBAR_SPLICE, DB_POUR_BREAK,      DB_POUR_OBJECT,
                                     DB_POINT_LOAD, DB_LINE_LOAD,      DB_AREA_LOAD, DB_UNIFORM_LOAD, DB_TEMPERATURE_LOAD};
    return kinds.contains(type);
}
std::vector<int> ModelLists_i::GetPhaseNumbers() {
    std::vector<int> numbers;
    for (const int id : db().Ids(DB_PHASE))
        if (const auto* phase = phaseOf(id)) numbers.push_back(phase->number);
    // GetCurrentPhase takes the first of these as the lowest.
    std::ranges::sort(numbers);
    return numbers;
}
bool ModelLists_i::GetPhaseAttribute(int number, const std::string& name, Value_t& value) {
    const store::Object_s* row = db().Find(phaseId(number));
    const Value_t* stored = row ? row->Attribute(name) : nullptr;
    // Without such an attribute `value` keeps what the caller has put there.
    if (stored) value = *stored;
    return stored;
}

// ---- Lots

int ModelLists_i::FindLot(int number) {
    for (const int id : db().Ids(DB_LOT))
        if (const auto* lot = db().Get<db_lot_c_tag>(id); lot && lot->number == number) return id;
    return 0;
}
db::Table_c<db_lot_c_tag> ModelLists_i::Lots() {
    return db::Table_c<db_lot_c_tag>([] {
        return db::Iterator_c<db_lot_c_tag>(db().Ids(DB_LOT), [](int id, db_lot_c_tag& lot) {
            const auto* record = db().Get<db_lot_c_tag>(id);
            return record && lot.Assign(*record);
        });
    });
}
// Takes the id of the lot, not its number. Only assemblies that name the lot themselves are
// returned, not those that get it from a parent.
Ids_t ModelLists_i::LotAssemblies(int lot) {
    struct Known_s {
        const store::Store_c* store = nullptr;
        uint64_t revision = 0;
        std::map<int, Ids_t> byLot;
    };
    Known_s& known = perModel<Known_s>();  // the selection asks at each change
    // The grouping holds for one store at one revision, and any change of either makes it anew.
    if (known.store != &db() || known.revision != db().Revision()) {
        known = {&db(), db().Revision(), {}};
        for (const int id : db().Ids(DB_ASSEMBLY))
            if (const auto* assembly = db().Get<db_assembly_s>(id); assembly && assembly->lot) known.byLot[assembly->lot].push_back(id);
    }
    const auto found = known.byLot.find(lot);
    return found == known.byLot.end() ? Ids_t() : found->second;
}
int ModelLists_i::GetLotNumberOfObject(int object) {
    const auto* record = recordOf<db_object_s>(db().Find(object));
    // A part in an assembly is answered by that assembly, whatever lot is written in the part
    // itself.
    if (record && record->type != DB_ASSEMBLY && record->assembly) record = recordOf<db_object_s>(db().Find(record->assembly));
    // The nearest assembly with a lot decides: if a part's assembly has none but its parent has
    // lot 4, the answer is 4. The limit ends the climb should parents form a ring.
    for (int depth = 0; record && !record->lot && depth < 100; ++depth) {  // it goes with the assembly that it is in
        const auto* assembly = dynamic_cast<const db_assembly_s*>(record);
        if (!assembly || !assembly->parent) break;
        record = db().Get<db_assembly_s>(assembly->parent);
    }
    const auto* lot = record ? db().Get<db_lot_c_tag>(record->lot) : nullptr;
    return lot ? lot->number : 0;
}

// ---- Revisions

int ModelLists_i::GetLastRevision(int drawing) {
    int last = 0;
    for (const int id : db().Referrers(drawing, DB_REVISION))
        if (const auto* revision = db().Get<db_revision_c_tag>(id)) last = std::max(last, revision->number);
    return last;
}
bool ModelLists_i::GetRevision(int drawing, int number, db_revision_c_tag& revision) {
    for (const int id : db().Referrers(drawing, DB_REVISION))
        if (const auto* record = db().Get<db_revision_c_tag>(id); record && record->number == number) return revision.Assign(*record);
    return false;
}

// ---- Running numbers

int ModelLists_i::GetNextSequenceNumber(const std::string& attribute, int) {
    const Counter_s counter = readCounter(attribute);
    // The lowest free number comes first: with 3 and 5 free and 7 the highest it is 3, with none
    // free 8. Nothing is reserved, so the answer stays the same until SetSequenceNumber is called.
    return counter.freed.empty() ? counter.highest + 1 : *counter.freed.begin();
}
bool ModelLists_i::SetSequenceNumber(const Sequence_s& sequence, bool override) {
    const store::Object_s* row = db().Find(sequence.object);
    if (!row || sequence.name.empty()) return false;
    const Value_t* stored = row->Attribute(sequence.name);
    // Copied before the attribute is overwritten. 0 counts as not numbered, so such an object can
    // get a number without `override`.
    const int previous = stored && std::holds_alternative<int32_t>(*stored) ? std::get<int32_t>(*stored) : 0;
    if (previous && !override) return false;
    if (stored && !std::holds_alternative<int32_t>(*stored)) return false;  // the name is that of a text or a length
    if (!db().SetAttribute(sequence.object, sequence.name, Value_t(sequence.number))) return false;
    Counter_s counter = readCounter(sequence.name);
    if (previous) counter.freed.insert(previous);
    // This comes after the insertion, so that giving an object the number it has already doesn't
    // leave that number free. Going from 3 to 8 with 7 as the highest frees 3 and makes 8 the
    // highest.
    counter.freed.erase(sequence.number);
    counter.highest = std::max(counter.highest, sequence.number);
    writeCounter(sequence.name, counter);
    return true;
}
int ModelLists_i::GetHighestSequenceNumber(const std::string& name) { return readCounter(name).highest; }
bool ModelLists_i::ClearSequence(const std::string& name) {
    bool found = false;
    for (const int id : db().Ids())
        if (const store::Object_s* row = db().Find(id); row && std::get_if<int32_t>(row->Attribute(name)))
            found |= db().SetAttribute(id, name, std::nullopt);
    // DropSequence stands first so that it runs even if numbers were found.
    return DropSequence(name) || found;
}
bool ModelLists_i::DropSequence(const std::string& name) {
    std::vector<std::string> names = sequenceNames();
    // The objects keep their numbers; only the counter and its entry in the list go.
    if (std::erase(names, name) == 0) return false;
    writeSequenceNames(names);
    db().SetMeta(counterKey(name), std::nullopt);
    return true;
}
db::Table_c<Sequence_s> ModelLists_i::Sequences() {
    return db::Table_c<Sequence_s>([] {
        const std::vector<std::string> names = sequenceNames();
        Ids_t places(names.size());
        // The iterator goes through whole numbers, so places in the list of names stand in for
        // ids.
        for (size_t i = 0; i < places.size(); ++i) places[i] = static_cast<int>(i);
        // The names are copied into the function, as it is used after this scope has ended. Each
        // counter is read when its turn comes.
        return db::Iterator_c<Sequence_s>(places, [names](int i, Sequence_s& sequence) {
            sequence.name = names[static_cast<size_t>(i)];
            sequence.number = readCounter(sequence.name).highest;
            return true;
        });
    });
}

// ---- Tasks

Ids_t TaskService_c::TasksOf(int object) { return db().Referrers(object, DB_TASK); }
Ids_t TaskService_c::ObjectsOf(int task) {
    const auto* record = db().Get<db_task_s>(task);
    return record ? record->objects : Ids_t();
}
bool TaskService_c::Attach(int id, const Ids_t& objects) {
    const auto* record = db().Get<db_task_s>(id);
    if (!record) return false;
    db_task_s task = *record;
    // The set keeps an object from being attached twice and puts the ids in ascending order. Ids
    // that the model doesn't have are passed over.
    std::set<int> all(task.objects.begin(), task.objects.end());
    for (const int object : objects)
        if (db().Find(object)) all.insert(object);
    task.objects.assign(all.begin(), all.end());
    return db().Update(task);
}
bool TaskService_c::Detach(int id, const Ids_t& objects) {
    const auto* record = db().Get<db_task_s>(id);
    if (!record) return false;
    db_task_s task = *record;
    // Objects that were not attached are ignored, and the rest keep their order.
    std::erase_if(task.objects, [&](int object) { return std::ranges::find(objects, object) != objects.end(); });
    return db().Update(task);
}
bool TaskService_c::IsListed(int task) { return db().Get<db_task_s>(task); }
std::unique_ptr<TaskService_c> ModelLists_i::CreateTaskService() { return std::make_unique<TaskService_c>(); }

}  // namespace model
