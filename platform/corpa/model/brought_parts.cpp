/*
 * Keeps for each model the records that brought parts and their points had before their first
 * change here, and the cuts that came with such parts. Commits feed the map through noteBrought;
 * broughtAsText turns it into lines, and broughtIn reads such lines back out of a store. Whether a
 * part counts as brought hangs on its import attribute beginning with its own guid, so guid and
 * attribute have to change together, as in TakeGuid.
 */
#include "corpa/model/brought_parts.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <string_view>

#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/records/part.h"
#include "corpa/store/body.h"

namespace model {

namespace {

Brought_t& brought() { return perModel<Brought_t>(); }

// A point has no note of its own: it counts if at least one part that refers to it is brought.
bool isOfBrought(const store::Object_s& row) {
    if (row.type == DB_PART) return IsBrought(row);
    return row.type == DB_POINT &&
           std::ranges::any_of(db().Referrers(row.id, DB_PART), [](int part) { return IsBrought(*db().Find(part)); });
}

}  // namespace

bool IsBrought(const store::Object_s& part) {
    const store::Value_t* const note = part.Attribute(objects::ImportedAttribute);
    const auto* const text = note ? std::get_if<std::string>(note) : nullptr;
    return text && text->starts_with(part.guid.Text());
}

// Does nothing if the object is missing, has this guid already, or the guid is in use in that
// store.
void TakeGuid(store::Store_c& to, int id, const store::Guid_s& guid) {
    const store::Object_s* const row = to.Find(id);
    if (!row || row->guid == guid || to.Find(guid)) return;
    // Has to be read before the header changes, as IsBrought compares the note with the present
    // guid.
    const std::string note = IsBrought(*row) ? std::get<std::string>(*row->Attribute(objects::ImportedAttribute)) : std::string();
    // Kept from before the attribute is set and written back with the header, so the object keeps
    // its time of change.
    const int64_t modified = row->modified;
    // Swaps the guid at the front and keeps the rest of the note; this relies on guid texts being
    // of one length.
    if (!note.empty()) to.SetAttribute(id, objects::ImportedAttribute, store::Value_t(guid.Text() + note.substr(guid.Text().size())));
    store::HeaderChange_s header;
    header.guid = guid;
    header.modified = modified;
    to.SetHeader(id, header);
}

// Two passes, as a cut may stand in the list before the part it belongs to: the first gathers the
// parts now coming, the second looks for their cuts.
void noteBrought(std::span<const store::Change_s> changes) {
    static constexpr std::string_view mark[]{"number"};
    std::set<int> coming;
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL || !change.after) continue;
        const store::Value_t* const before = change.before ? change.before->Attribute(objects::ImportedAttribute) : nullptr;
        const store::Value_t* const now = change.type == DB_PART ? change.after->Attribute(objects::ImportedAttribute) : nullptr;
        if (now && IsBrought(*change.after) && (!before || *before != *now)) coming.insert(change.id);
        // The first change wins: once an id is in the map, later commits leave its record alone. A
        // mere change of number doesn't count.
        if (change.before && (change.type == DB_PART || change.type == DB_POINT) && !brought().contains(change.id) &&
            !store::SameBody(*change.before->record, *change.after->record, mark) && isOfBrought(*change.before))
            brought().emplace(change.id, change.before->record);
    }
    // New cuts without a father are noted as they came, with the record after the commit, since
    // they have none before it.
    for (const store::Change_s& change : coming.empty() ? std::span<const store::Change_s>() : changes)
        if (change.db == store::DB_MODEL && !change.before && std::ranges::count(kindsOfCuts, change.type) && !change.after->father &&
            std::ranges::any_of(referencesOf(*change.after->record), [&coming](int part) { return coming.contains(part); }))
            brought().emplace(change.id, change.after->record);
}

const Brought_t& broughtHere() { return brought(); }

// Lines "id type body"
std::string broughtAsText() {
    std::string text;
    for (const auto& [id, record] : brought()) {
        // Objects erased since then are left out of the text, though the map still holds them.
        if (!db().Find(id)) continue;
        text += std::to_string(id) + ' ' + std::to_string(record->type) + ' ';
        store::WriteBody(*record, text);
        text += '\n';
    }
    return text;
}

Brought_t broughtIn(const store::Store_c& model) {
    Brought_t all;
    std::istringstream text(model.Extra(broughtBlock));
    std::string body;
    // The rest of the line is the body, blanks included. Reading ends at the first line that
    // doesn't begin with two numbers.
    for (int id = 0, type = 0; text >> id >> type && std::getline(text >> std::ws, body);) {
        const std::shared_ptr<store::Record_s> record = store::MakeRecord(type);
        store::Unknown_t unknown;
        // Skips what no longer fits the model, such as an id that is gone or now belongs to an
        // object of another type.
        if (!record || !model.Find(id) || model.Find(id)->type != type || !store::ReadBody(body, *record, unknown)) continue;
        record->id = id;
        all.emplace(id, record);
    }
    return all;
}

// Replaces the whole map; what was noted before in this model is dropped.
void readBrought() { brought() = broughtIn(db()); }

}  // namespace model
