/*
 * Works out which fields of an object were changed and keeps, for each field and object, the
 * number of the last commit that did so. noteFields holds on to the records as they were before a
 * commit; stampFields later compares them with the present ones under the commit numbers that the
 * objects then carry. The stamped history is shared with autosaves and with the state before an
 * import, so it is copied before a change whenever somebody else holds it. Text and Of carry it
 * into the store and back.
 */
#include "corpa/model/field_history.h"

#include <algorithm>
#include <charconv>
#include <memory>
#include <string_view>

#include "corpa/model/events.h"
#include "corpa/model/merge.h"
#include "corpa/model/merge_fields.h"
#include "corpa/model/state.h"
#include "corpa/records/types.h"
#include "corpa/store/body.h"

namespace model {

namespace {

using Members_t = std::vector<std::pair<std::string_view, std::string_view>>;

// Takes the opening quote and returns the place behind the closing one. A backslash skips the
// character after it; the result is clamped because such a skip may step past the end.
const char* behindText(const char* at, const char* end) {
    for (++at; at < end && *at != '"'; ++at) at += *at == '\\';
    return std::min(at + 1, end);
}

// Splits the outermost level only and relies on there being no blanks between the signs. The views
// point into json, which has to outlive them.
Members_t membersOf(std::string_view json) {  // of an object, as the store writes it
    Members_t members;
    const char *at = json.data() + 1, *const end = json.data() + json.size();
    while (at < end && *at == '"') {
        const char* const key = at + 1;
        at = behindText(at, end);
        const std::string_view name(key, size_t(at - key) - 1);
        const char* const value = ++at;  // behind the colon
        // A comma or brace ends the value only at depth 0. Texts are skipped whole, so brackets
        // inside them are not counted.
        for (int depth = 0; at < end && (depth > 0 || (*at != ',' && *at != '}'));) {
            depth += *at == '{' || *at == '[';
            depth -= *at == '}' || *at == ']';
            at = *at == '"' ? behindText(at, end) : at + 1;
        }
        members.emplace_back(name, std::string_view(value, size_t(std::min(at, end) - value)));
        ++at;
    }
    return members;
}

// Follows objects down to their leaves and joins the names with dots; a list counts as one field.
// {"a":{"b":1},"c":[1,2]} adds what fieldOf makes of a.b and of c.
void addFields(const std::string& path, std::string_view json, std::vector<std::string>& fields) {
    for (const auto& [name, value] : membersOf(json))
        if (const std::string field = path + std::string(name); value.starts_with('{'))
            addFields(field + '.', value, fields);
        else
            fields.push_back(fieldOf(field));
}

struct Was_s {
    std::shared_ptr<const store::Record_s> record;
    std::shared_ptr<const store::Attributes_t> attributes;
};

struct History_s {
    std::shared_ptr<FieldHistory_c> stamped = std::make_shared<FieldHistory_c>();  // an autosave may still read it
    std::map<int, Was_s> noted;                                                    // as it was before
    std::shared_ptr<FieldHistory_c> beforeImport;                                  // null: none in this session
    std::string imports;                                                           // the notes on them, with the last one
};
History_s& history() { return perModel<History_s>(); }

struct Noted_s {
    int id;
    Was_s before, after;
    int commit;
};
// Leaves out objects that are gone by now or whose number stands for another type.
std::vector<Noted_s> noted() {
    std::vector<Noted_s> all;
    for (const auto& [id, before] : history().noted)
        if (const store::Object_s* const row = db().Find(id); row && row->type == before.record->type)
            all.push_back({id, before, {row->record, row->attributes}, stampsOf(id).content});
    return all;
}

void stamp(FieldHistory_c& fields, const std::vector<Noted_s>& all, bool isByGrid) {
    for (const auto& [id, before, after, commit] : all)
        fields.Note(id, *before.record, before.attributes.get(), *after.record, after.attributes.get(), {commit, isByGrid});
    fields.PutNoted();
}

// Without a before or an after the object was created or deleted, and there are no fields to
// compare.
bool isOfUsers(const store::Change_s& change) {
    return change.db == store::DB_MODEL && change.before && change.after && change.type != DB_POINT && !isOwnBusiness(change.type) &&
           !change.after->father && change.before->type == change.after->type;
}

}  // namespace

void FieldHistory_c::Note(int id, const store::Record_s& before, const store::Attributes_t* attributesBefore, const store::Record_s& after,
                          const store::Attributes_t* attributes, Change_s change) {
    std::vector<std::string> changed;
    std::string different;
    if (&before != &after) store::WriteDifference(after, before, different);
    // An entry that only the old record has shows up in the opposite direction alone. The search
    // starts at 1 to pass over the outermost brace, so only nested objects cost a second
    // comparison.
    if (different.find('{', 1) != different.npos) {  // entries of maps may have gone
        std::string gone;
        store::WriteDifference(before, after, gone);
        addFields({}, gone, changed);
    }
    if (different.size() > 2) addFields({}, different, changed);
    if (attributesBefore != attributes) {
        static const store::Attributes_t none;
        const store::Attributes_t &was = attributesBefore ? *attributesBefore : none, &is = attributes ? *attributes : none;
        // Both directions are needed to find added as well as removed attributes.
        for (const auto& [one, other] : {std::pair(&was, &is), {&is, &was}})
            for (const auto& [name, value] : *one)
                if (const store::Value_t* const same = other->Get(name.Text()); !same || *same != value)
                    changed.push_back('@' + name.Text());
    }
    for (const std::string& field : changed) noted[field].emplace_back(id, change.Packed());
}

void FieldHistory_c::PutNoted() {
    for (auto& [field, changes] : std::exchange(noted, {})) fields[field].Put(std::move(changes));
}

// Entries of other commits stay, and so does the mark of the grid: from commit 7 to 9, a dragged
// change packed as 15 becomes 19.
void FieldHistory_c::Restamp(const std::set<int>& ids, int before, int now) {
    for (auto& [field, changes] : fields)
        for (const int id : ids)
            if (const int32_t* const packed = changes.Find(id))
                if (const Change_s change(*packed); change.commit == before) changes[id] = Change_s(now, change.isDragged).Packed();
}

// A line "begin last", then lines "commit isDragged id id … field".
std::string FieldHistory_c::Text(int lastCommit) const {
    std::string text = std::to_string(begin) + ' ' + std::to_string(lastCommit) + '\n';
    for (const auto& [field, changes] : fields) {
        // Objects with the same commit and mark share a line: 12 and 15, dragged in commit 7, give
        // "7 1 12 15 " and the field.
        std::map<Change_s, std::string> lines;
        for (const auto& [id, packed] : changes) lines[Change_s(packed)] += std::to_string(id) + ' ';
        for (const auto& [change, ids] : lines)
            text += std::to_string(change.commit) + (change.isDragged ? " 1 " : " 0 ") + ids + field + '\n';
    }
    return text;
}

FieldHistory_c FieldHistory_c::Of(const store::Store_c& model) {
    const std::string text = model.Extra(fieldBlock);
    const char *at = text.data(), *const end = at + text.size();
    // On failure the position stays where it was. The loop over the ids relies on this: it stops
    // at the field, which is then read from its first character.
    const auto take = [&](int& value) {  // and the blank behind it
        const auto [next, error] = std::from_chars(at, end, value);
        if (error != std::errc() || next == end || (*next != ' ' && *next != '\n')) return false;
        at = next + 1;
        return true;
    };
    FieldHistory_c history;
    const int stored = lastCommitOf(model);
    if (int last = 0; !take(history.begin) || !take(last) || last != stored) {  // an earlier program has worked on it since
        // Knows now answers yes only from this commit on.
        history.begin = stored;
        return history;
    }
    for (int commit = 0, isDragged = 0, id = 0; take(commit) && take(isDragged);) {
        std::vector<int> ids;
        while (take(id)) ids.push_back(id);
        const char* const line = std::find(at, end, '\n');
        const std::string field(at, line);
        for (const int one : ids)
            if (model.Find(one)) history.noted[field].emplace_back(one, Change_s(commit, isDragged != 0).Packed());
        at = std::min(line + 1, end);
    }
    history.PutNoted();
    return history;
}

const FieldHistory_c& fieldHistory() {
    stampFields(false);
    return *history().stamped;
}

// The oldest state is kept when an object changes several times before stamping. A field that goes
// from 1 to 2 and back to 1 is then not booked at all.
void noteFields(std::span<const store::Change_s> changes) {
    for (const store::Change_s& change : changes)
        if (isOfUsers(change)) history().noted.try_emplace(change.id, Was_s{change.before->record, change.before->attributes});
}

void stampFields(bool isByGrid) {
    History_s& all = history();
    if (all.noted.empty()) return;
    // Another holder must not see its history change.
    if (all.stamped.use_count() > 1) all.stamped = std::make_shared<FieldHistory_c>(*all.stamped);
    stamp(*all.stamped, noted(), isByGrid);
    all.noted.clear();
}

void restampFields(const std::set<int>& ids, int before, int now) {
    std::shared_ptr<FieldHistory_c>& fields = history().stamped;
    if (ids.empty()) return;
    if (fields.use_count() > 1) fields = std::make_shared<FieldHistory_c>(*fields);
    fields->Restamp(ids, before, now);
}

// The second pointer makes the next stamping work on a copy. The notes already include this
// import.
void keepFieldsForUndo() {
    history().beforeImport = history().stamped;
    history().imports = metaText(importNotes);
}

bool bringFieldsBack() {
    History_s& all = history();
    // Undoing the import makes its notes shorter again; otherwise another step was undone.
    if (!all.beforeImport || metaText(importNotes).size() >= all.imports.size()) return false;
    all = {std::move(all.beforeImport), {}, nullptr, {}};
    return true;
}

// Gathers everything at the call, so the returned function needs nothing of the model. What is
// noted goes into the text but also stays noted.
std::function<std::string()> fieldHistoryAsText() {
    return [fields = std::shared_ptr<const FieldHistory_c>(history().stamped), all = noted(), last = currentStamp()] {
        FieldHistory_c now = *fields;
        stamp(now, all, false);
        return now.Text(last);
    };
}

void readFieldHistory() { history() = {std::make_shared<FieldHistory_c>(FieldHistory_c::Of(db())), {}, nullptr, {}}; }

}  // namespace model
