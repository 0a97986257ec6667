/*
 * Collects what a read-in has done to this user's work as a list of conflicts per model, with one
 * entry per object. ReplacedConflict and LostConflict build single entries as readable text: the
 * first compares two states of an object field by field, the second describes one object and where
 * it was. TellConflicts merges new entries into the list by GUID, so that several packets add up
 * to one story. TakeConflicts hands the list out and empties it, after dropping what has meanwhile
 * returned to this user's values.
 */
#include "corpa/model/conflicts.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <type_traits>
#include <utility>

#include "corpa/inquire/figures.h"
#include "corpa/model/agreed.h"
#include "corpa/model/dump.h"
#include "corpa/model/made_unlike.h"
#include "corpa/model/model.h"
#include "corpa/model/rows.h"
#include "corpa/records/grid.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/service_records.h"
#include "corpa/records/types.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"

namespace model {

namespace {

// `places` maps the GUID of a conflict to its index in `conflicts`. The indexes stay right because
// entries are only appended and both members are emptied together in TakeConflicts; erasing single
// entries here would break them.
struct Told_s {
    std::vector<Conflict_s> conflicts;
    std::map<std::string, size_t> places;  // by object
};
Told_s& told() { return perModel<Told_s>(); }

std::string kindOf(int type) {  // as the menus call it
    static constexpr std::pair<int, const char*> words[] = {
        {DB_JOINT, "Connection"},           {DB_MACRO, "Detail"}, {DB_SCREW, "Bolts"},         {DB_WELDING, "Weld"},
        {DB_ANTIMATERIAL, "Part cut"},      {DB_RASTER, "Grid"},  {DB_REBAR, "Reinforcement"}, {DB_FOREIGN_OBJECT, "Reference model"},
        {DB_SURFACING, "Surface treatment"}};
    const auto found = std::ranges::find(words, type, &std::pair<int, const char*>::first);
    if (found != std::end(words)) return found->second;
    // Types without a word of their own get it from their type name: FOO_BAR would become "Foo
    // bar". The arithmetic on the first character needs a letter there.
    std::string text = tools::AsciiLower(TypeName(type));
    std::ranges::replace(text, '_', ' ');
    if (!text.empty()) text[0] = char(text[0] - 'a' + 'A');
    return text;
}

// The object may come from another store, so it is looked up here by GUID and must have the same
// type. If it is found, the text carries the id that it has here; otherwise it is put together
// from the record alone, with name and profile as far as they are filled.
std::string nameOf(const store::Object_s& object) {
    if (const store::Object_s* here = db().Find(object.guid); here && here->type == object.type) {
        const std::string described = Model_i::Get()->GetDescription(here->id);
        if (const auto* phase = dynamic_cast<const db_phase_c_tag*>(object.record.get()))
            return kindOf(DB_PHASE) + " " + std::to_string(phase->number);
        if (const auto* lot = dynamic_cast<const db_lot_c_tag*>(object.record.get()))
            return kindOf(DB_LOT) + " " + std::to_string(lot->number);
        // Splits the description at the first " (": "Beam (P/3)" gives "Beam" and " (P/3)", and
        // with the id "Beam (P/3) id: 126". Other types than parts keep only the bracket and take
        // their kind from kindOf. Without a bracket, a part keeps its whole description.
        const size_t name = described.find(" (");
        const std::string kind = object.type == DB_PART ? described.substr(0, name) : kindOf(object.type);
        return kind + (name == described.npos ? "" : described.substr(name)) + " id: " + std::to_string(here->id);
    }
    std::string text = kindOf(object.type);
    for (const char* field : {"name", "profile"})
        if (const std::string value = TextField_c::Of(*object.record, field); !value.empty()) text += " " + value;
    return text;
}

std::string partsOf(const store::Object_s& component) {  // " (COLUMN, GIRDER)", those that are still there
    std::string text;
    std::set<int> seen;
    // A component can refer to one part several times; `seen` lets its name appear once for each
    // id.
    for (const int id : IsComponentType(component.type) ? referencesOf(*component.record) : Ids_t())
        if (const auto* part = seen.insert(id).second ? db().Get<db_part_s>(id) : nullptr; part && !part->name.empty())
            text += (text.empty() ? " (" : ", ") + part->name;
    return text.empty() ? text : text + ')';
}

// The row that stands in the model wins; only for an id without one is the agreed state asked. The
// result is null if neither exists, and it is borrowed, so callers must not keep it across
// changes.
const store::Record_s* recordThen(int id) {  // of one that has gone, too
    const store::Object_s* const row = db().Find(id);
    const Agreed_s* const before = row ? nullptr : agreedOn(id);
    return row ? row->record.get() : before ? before->record.get() : nullptr;
}

// Goes from the GUID to the trace of the deletion, from there to the id that the object had, and
// with that to its agreed record. Null if there is no trace or nothing was agreed on.
const store::Record_s* recordOfDeleted(const std::string& guid) {  // here, since the last packet
    for (const int id : db().Ids(DB_DELETED_TRACE))
        if (const auto& trace = *db().Get<db_deleted_s>(id); trace.guid == guid) return recordThen(trace.object);
    return nullptr;
}

std::string placeOf(const store::Record_s& record) {
    geometry::Extrema_c box;
    const auto addPoints = [&box](const store::Record_s& one) {
        for (const int id : store::ReferencesOf(one))
            if (const auto* point = dynamic_cast<const db_point_s*>(recordThen(id))) box.Add(point->p);
        if (const auto* part = dynamic_cast<const db_part_s*>(&one))
            for (const db_corner_s& corner : part->contour) box.Add(corner.p);
    };
    addPoints(record);
    // Only a record that gave no points of its own goes one step further, to the points of the
    // parts it refers to. Otherwise the box would grow from the object to its neighbours.
    if (box.IsEmpty())  // bolts, connections
        for (const int id : store::ReferencesOf(record))
            if (const auto* part = dynamic_cast<const db_part_s*>(recordThen(id))) addPoints(*part);
    return inquire::PositionCode(box);
}

// Flattens record and user attributes into one map, so that two states can be compared by name.
// Attributes are added last and replace a record field of the same name.
std::map<std::string, std::string> fieldsOf(const store::Object_s& object, const NameOf_t& nameOfReference) {
    std::map<std::string, std::string> fields;
    const auto add = [&](const std::string& name, std::string value) {
        // Takes off the quotes around a text: "S235" with quotes has six characters, of which the
        // middle four stay. A lone quote is left as it is.
        if (value.size() > 1 && value.starts_with('"')) value = value.substr(1, value.size() - 2);
        fields[name] = value;
    };
    for (const std::string& line : fieldsAsText(*object.record, nameOfReference)) {
        // Splits at the first " = ", so a value may contain the same characters again.
        const size_t equals = line.find(" = ");
        add(line.substr(0, equals), line.substr(equals + 3));
    }
    if (object.attributes)
        object.attributes->Each([&](const std::string& name, const store::Attributes_t::Held_t& value) {
            std::visit(
                [&](const auto& held) {
                    if constexpr (std::is_arithmetic_v<std::decay_t<decltype(held)>>)
                        add(name, tools::ShortestNumber(held));
                    else
                        add(name, std::string(held));
                },
                value);
        });
    return fields;
}

// As it was told when the other state came: lines of the grid may have brought it back since.
bool isStillThere(const Conflict_s& conflict, const Conflict_s::Field_s& field) {
    const store::Object_s* const row = db().Find(store::Guid_s::Parse(conflict.guid));
    const auto* const part = row ? dynamic_cast<const db_part_s*>(row->record.get()) : nullptr;
    const auto* const point = !part                   ? nullptr
                              : field.name == "start" ? db().Get<db_point_s>(part->start)
                              : field.name == "end"   ? db().Get<db_point_s>(part->end)
                                                      : nullptr;
    // `ours` holds a point as "x y z". Fields other than start and end have no point here, and an
    // empty or unreadable text fails to parse; both count as not back. The small tolerance absorbs
    // what the numbers lost as text.
    std::istringstream text(field.ours);
    Vector_c before;
    return point && text >> before.x >> before.y >> before.z && geometry::Distance(point->p, before) < 0.01;
}

// A later packet may have changed it once more, which is no conflict of its own.
bool isAsBefore(const Conflict_s& conflict, Conflict_s::Field_s& field) {
    const store::Object_s* const row = db().Find(store::Guid_s::Parse(conflict.guid));
    const std::string now = row ? TextField_c::Of(*row->record, field.name) : std::string();
    // Also brings `theirs` up to the present value, so the caller gets the field as it now stands
    // even when the answer is false. An empty reading changes nothing and never counts as equal.
    if (!now.empty()) field.theirs = now;
    return now == field.ours && !now.empty();
}

}  // namespace

Conflict_s ReplacedConflict(const store::Store_c& database, const store::Object_s& ours, const NameOf_t& here,
                            const store::Object_s& theirs, const NameOf_t& there,
                            const std::function<bool(const std::string& field)>& isDisputed) {
    Conflict_s conflict = LostConflict(Conflict_s::Replaced, ours);
    const auto before = fieldsOf(ours, here), after = fieldsOf(theirs, there);
    const auto valueIn = [](const auto& fields, const std::string& name) {
        const auto found = fields.find(name);
        return found == fields.end() ? std::string() : found->second;
    };
    // Two passes are needed: this one finds fields that differ or are missing there, the next
    // those that exist only there. A missing field reads as empty, so one that is empty here and
    // missing there is no difference.
    for (const auto& [name, value] : before)
        if (const std::string other = valueIn(after, name); other != value) conflict.fields.push_back({name, value, other});
    for (const auto& [name, value] : after)
        if (!before.contains(name)) conflict.fields.push_back({name, {}, value});
    // Has to run before the renaming below, since isDisputed is asked with the names of the
    // record, such as "p", and not with "start" or "end".
    std::erase_if(conflict.fields, [&](const Conflict_s::Field_s& field) { return !isDisputed(field.name); });

    // Users know the points of a part or a connection as its own.
    const auto* point = dynamic_cast<const db_point_s*>(ours.record.get());
    // The conflict moves to the first object that refers to the point, under whose GUID
    // TellConflicts then files it. Both ends of a part thereby meet in one entry. For a user that
    // is no part, "p" becomes "start".
    const Ids_t users = point && point->kind != 1 ? database.Referrers(ours.id) : Ids_t();
    if (const store::Object_s* user = users.empty() ? nullptr : database.Find(users.front())) {
        conflict.guid = user->guid.Text();
        conflict.object = nameOf(*user);
        const auto* part = dynamic_cast<const db_part_s*>(user->record.get());
        for (Conflict_s::Field_s& field : conflict.fields)
            if (field.name == "p") field.name = part && part->end == ours.id ? "end" : "start";
    }
    if (const auto* plane = dynamic_cast<const db_plane_s*>(ours.record.get()); plane && plane->grid)  // and lines as those of the grid
        if (const store::Object_s* grid = database.Find(plane->grid)) {
            conflict.guid = grid->guid.Text();
            conflict.object = nameOf(*grid);
            // The single differences of the line are given up for one field without values, so
            // several changed lines of a grid merge into one entry.
            conflict.fields = {{"planes", {}, {}}};
        }
    return conflict;
}

// For DeletedHere, `lost` is the other side's object: its references are ids of their model and
// mean nothing here. Hence no part names are added, and the place comes from the record that this
// model had before the deletion. Only records derived from db_object_s get a place.
Conflict_s LostConflict(Conflict_s::What_e what, const store::Object_s& lost) {
    const bool isFromElsewhere = what == Conflict_s::DeletedHere;  // it names parts by the identifiers that they have there
    const bool isGone = !isFromElsewhere && !db().Find(lost.guid);
    Conflict_s conflict{what, lost.guid.Text(), nameOf(lost) + (isGone ? partsOf(lost) : std::string()), {}};
    const store::Record_s* const then = isFromElsewhere ? recordOfDeleted(conflict.guid) : lost.record.get();
    if (then && dynamic_cast<const db_object_s*>(then)) conflict.place = placeOf(*then);
    return conflict;
}

// Looks from both sides: bars changed by others on a part with an opening of ours, and our bars on
// a part whose opening others have changed. The result always names the bars, each once and in
// order of id, as the set removes those found both ways.
std::vector<Conflict_s> BarsAndOpeningsOfBoth(const std::set<int>& changedByOthers, const std::function<bool(int)>& isOurs) {
    std::set<int> bars;
    for (const int id : changedByOthers) {
        const store::Object_s* const row = db().Find(id);
        const auto* const rebar = recordOf<db_rebar_s>(row);
        const auto* const opening = row && row->type == DB_ANTIMATERIAL ? recordOf<db_part_s>(row) : nullptr;
        if (rebar && std::ranges::any_of(db().Referrers(rebar->part, DB_ANTIMATERIAL), isOurs)) bars.insert(id);
        if (opening) std::ranges::copy_if(db().Referrers(opening->part, DB_REBAR), std::inserter(bars, bars.end()), isOurs);
    }
    std::vector<Conflict_s> all;
    for (const int id : bars) all.push_back(LostConflict(Conflict_s::InOpening, *db().Find(id)));
    return all;
}

void TellConflicts(const std::vector<Conflict_s>& conflicts, const std::string& writer) {
    for (Conflict_s one : conflicts) {
        one.writer = writer;
        // The size before the push is the index of the new entry. If the GUID is known, nothing is
        // inserted and `place` leads to the existing one, which also keeps its first writer.
        const auto [place, isNew] = told().places.try_emplace(one.guid, told().conflicts.size());
        if (isNew) {
            told().conflicts.push_back(std::move(one));
            continue;
        }
        Conflict_s& known = told().conflicts[place->second];
        // These kinds are told only of objects that have no entry yet; to a known conflict they
        // add nothing.
        if (one.what == Conflict_s::InOpening || one.what == Conflict_s::InJoint || one.what == Conflict_s::Doubled) continue;
        // Replaced is the weakest kind: it adds fields to a known entry but does not hide that the
        // object was, say, deleted.
        if (one.what != Conflict_s::Replaced) known.what = one.what;
        if (one.what == Conflict_s::Remarked || one.what == Conflict_s::Renumbered) known.object = one.object;
        for (const Conflict_s::Field_s& field : one.fields) {
            const auto found = std::ranges::find(known.fields, field.name, &Conflict_s::Field_s::name);
            if (found == known.fields.end())
                known.fields.push_back(field);
            else if (found->theirs == field.ours)
                found->theirs = field.theirs;  // it has changed twice
        }
    }
}

// The id must stand in the model, as the row is used unchecked. The answer holds until
// TakeConflicts empties the list; a point whose conflict was filed under its part is not found by
// its own id.
bool isInConflict(int id) { return told().places.contains(db().Find(id)->guid.Text()); }

std::vector<Conflict_s> TakeConflicts() {
    // Has to come before the exchange, or what it tells would wait for the next call.
    TellMadeUnlike();
    std::vector<Conflict_s> conflicts = std::exchange(told(), {}).conflicts;
    std::erase_if(conflicts, [](Conflict_s& one) {
        const auto isAsItWas = [](const Conflict_s::Field_s& field) { return field.ours == field.theirs; };
        if (one.what == Conflict_s::Remarked) return std::ranges::all_of(one.fields, isAsItWas);
        if (one.what != Conflict_s::Replaced) return false;
        // Takes out the fields that are back at this user's values, and the whole conflict once
        // none is left. The count before && matters: an entry that had no fields from the start
        // stays. isAsBefore runs only if isStillThere says no, and refreshes `theirs` of the
        // fields that remain.
        return std::erase_if(one.fields, [&](Conflict_s::Field_s& field) { return isStillThere(one, field) || isAsBefore(one, field); }) &&
               one.fields.empty();
    });
    return conflicts;
}

}  // namespace model
