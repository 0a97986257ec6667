/*
 * Keeps, for objects of a shared model that were changed or deleted here since the baseline, the
 * state they had before that: record, attributes and father. noteAgreed fills the map from batches
 * of changes and also follows where a grid dragged an object, so that a mere drag can be told from
 * a change by hand. OnlyDraggedHere and IsPutBackHere compare these places with the present row.
 * agreedAsText and readAgreed carry the map through a block of text; reading leans on the rows of
 * the model, which must be there first.
 */
#include "corpa/model/agreed.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <utility>
#include <vector>

#include "corpa/model/baseline.h"
#include "corpa/model/dump.h"
#include "corpa/model/events.h"
#include "corpa/model/model.h"
#include "corpa/model/place_of_record.h"
#include "corpa/model/rows.h"
#include "corpa/model/state.h"
#include "corpa/objects/dragged.h"
#include "corpa/store/body.h"

namespace model {

namespace {

using All_t = std::map<int, Agreed_s>;
All_t& all() { return perModel<All_t>(); }

// The record belongs to a row that is still in use, so the number goes into a clone. The caller
// has made sure that numberOf finds one in this type of record.
std::shared_ptr<store::Record_s> withNumber(const store::Record_s& record, const db_number_s& number) {
    std::shared_ptr<store::Record_s> copy = record.Clone();
    const_cast<db_number_s&>(*numberOf(copy.get())) = number;
    return copy;
}

bool isDragged(const Agreed_s& agreed, const store::Record_s& record) {
    return std::ranges::any_of(agreed.dragged, [&record](const auto& one) { return IsSamePlace(*one, record); });
}

// "12 5" gives 12 and leaves "5". Text that doesn't start with a number gives 0 and still loses
// one character; at the end of the text nothing more is cut.
int takeNumber(std::string_view& text) {  // and the blank behind it
    int value = 0;
    const char* const end = std::from_chars(text.data(), text.data() + text.size(), value).ptr;
    text.remove_prefix(std::min(text.size(), size_t(end - text.data()) + 1));
    return value;
}

}  // namespace

// The pointer holds until the entry is forgotten: a map doesn't move its entries when others are
// added.
const Agreed_s* agreedOn(int id) {
    const auto found = all().find(id);
    return found == all().end() ? nullptr : &found->second;
}

void noteAgreed(std::span<const store::Change_s> changes) {
    const std::map<int, objects::Dragged_s> dragged = objects::TakeDragged();
    if (state().readingIn || !Model_i::Get()->IsShared()) return;
    const int baseline = stampOfBaseline();
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL || !change.before || !travels(change.type)) continue;
        // Only the first change since the baseline finds the object still unchanged here; later
        // ones must not overwrite what was kept. A new entry also starts without drags.
        if (!changedHereAfter(change.id, baseline))
            all()[change.id] = {change.before->record, change.before->attributes, change.before->father};
        const auto by = dragged.find(change.id);
        const auto known = all().find(change.id);
        if (by == dragged.end() || known == all().end() || !change.after) continue;
        // The drag has to be this very change, from the same record to the same record. If
        // anything else was changed along with it, the records differ and it doesn't count.
        if (by->second.from != change.before->record || by->second.to != change.after->record) continue;
        Agreed_s& agreed = known->second;
        // Drags form a chain from the agreed place. Agreed at 0, dragged to 100 and on to 250,
        // both places are kept; but moved by hand to 300 and then dragged to 400, 400 isn't, as
        // 300 is no link of the chain.
        if (IsSamePlace(*by->second.from, *agreed.record) || isDragged(agreed, *by->second.from)) agreed.dragged.push_back(by->second.to);
    }
}

// The ids come in ascending order, as the map has them, and agreedAsText needs that for its binary
// search.
std::vector<int> OnlyDraggedHere() {
    std::vector<int> ids;
    const int baseline = stampOfBaseline();
    for (const auto& [id, agreed] : all()) {
        const store::Object_s* const row = agreed.dragged.empty() || !changedHereAfter(id, baseline) ? nullptr : db().Find(id);
        if (row && row->type == agreed.record->type && isDragged(agreed, *row->record)) ids.push_back(id);
    }
    return ids;
}

// A grid can also drag an object back to where it was agreed. That place is then among the drags,
// and the object counts as dragged, not as put back.
bool IsPutBackHere(int id) {
    const Agreed_s* const agreed = agreedOn(id);
    const store::Object_s* const row = agreed ? db().Find(id) : nullptr;
    return row && row->type == agreed->record->type && (agreed->isPutBack || !agreed->dragged.empty()) &&
           IsSamePlace(*agreed->record, *row->record) && !isDragged(*agreed, *row->record);
}

void setAgreed(int id, Agreed_s agreed) { all()[id] = std::move(agreed); }
void forgetAgreed() { all().clear(); }
// What is gone from the model keeps its entry, since no row is left to tell what was agreed.
void forgetAgreedOnUnchanged() {
    std::erase_if(
        all(), [baseline = stampOfBaseline()](const auto& one) { return db().Find(one.first) && !changedHereAfter(one.first, baseline); });
}

// Lines "N id number family member prefix" for what was only numbered, else "O id type body", and below it "F father", "G" where only a
// grid has moved it, "B" where it was moved back from there, "D" where all have deleted it, and "name = value" for each attribute.
std::function<std::string()> agreedAsText() {
    // Entries are copied with all that depends on the present state already worked out, so the
    // function returned needs neither the map nor the rows when it writes the text later.
    struct Entry_s {
        int id;
        bool isOnlyNumbered, isOnlyDragged, isPutBack;
        Agreed_s agreed;
    };
    std::vector<Entry_s> entries;
    const int baseline = stampOfBaseline();
    const std::vector<int> dragged = OnlyDraggedHere();
    for (const auto& [id, agreed] : all()) {
        const int content = stampsOf(id).content;
        const bool isThere = db().Find(id) != nullptr;
        // With the baseline at 40 and the content stamped 35, something here has changed, but not
        // the content: a line with the old number is enough, as the rest can be had from the row.
        if (!isThere || changedHereAfter(id, baseline))
            entries.push_back({id, isThere && (content <= baseline || isForeign(content)), std::ranges::binary_search(dragged, id),
                               IsPutBackHere(id), agreed});
    }
    return [entries = std::move(entries)] {
        std::string text;
        for (const auto& [id, isOnlyNumbered, isOnlyDragged, isPutBack, agreed] : entries) {
            const db_number_s* const number = isOnlyNumbered ? numberOf(agreed.record.get()) : nullptr;
            if (number) {
                text += "N " + std::to_string(id);
                for (const int value : {number->number, number->family, number->familyNumber}) text += ' ' + std::to_string(value);
                text += ' ' + number->prefix + '\n';
                continue;
            }
            text += "O " + std::to_string(id) + ' ' + std::to_string(agreed.record->type) + ' ';
            store::WriteBody(*agreed.record, text);
            text += '\n';
            if (agreed.father) text += "F " + std::to_string(agreed.father) + '\n';
            if (isOnlyDragged) text += "G\n";
            if (isPutBack) text += "B\n";
            if (agreed.isGoneForAll) text += "D\n";
            for (const auto& [name, value] : agreed.attributes ? *agreed.attributes : store::Attributes_t())
                text += name.Text() + " = " + valueAsText(value) + '\n';
        }
        return text;
    };
}

void readAgreed() {
    const std::string text = db().Extra(agreedBlock);
    store::Attributes_t attributes;
    int last = 0;
    // Attributes follow their object line by line, so they are handed over only when the next
    // object begins or the text ends. Clearing the id makes stray lines below a numbered or
    // unreadable entry go unheeded.
    const auto finish = [&] {
        if (last && !attributes.empty()) all()[last].attributes = std::make_shared<store::Attributes_t>(std::exchange(attributes, {}));
        last = 0;
    };
    for (size_t at = 0; at < text.size();) {
        const size_t end = std::min(text.find('\n', at), text.size());
        std::string_view line(text.data() + at, end - at);
        at = end + 1;
        const bool isNumber = line.starts_with("N "), isObject = line.starts_with("O ");
        if (!isNumber && !isObject) {
            const size_t equals = line.find(" = ");
            // An attribute whose name begins with "F " has an equals sign in its line, and so
            // isn't taken for a father.
            if (last && equals == line.npos && line.starts_with("F ")) {
                line.remove_prefix(2);
                all()[last].father = takeNumber(line);
            }
            // The text tells only that it was dragged, not the way there: the present place stands
            // for the whole chain.
            if (const store::Object_s* const row = last && line == "G" ? db().Find(last) : nullptr) all()[last].dragged = {row->record};
            if (last && line == "B") all()[last].isPutBack = true;
            if (last && line == "D") all()[last].isGoneForAll = true;
            store::Value_t value;
            if (last && equals != line.npos && valueFromText(std::string(line.substr(equals + 3)), value))
                attributes.Set(line.substr(0, equals), value);
            continue;
        }
        finish();
        line.remove_prefix(2);
        const int id = takeNumber(line);
        const store::Object_s* row = db().Find(id);
        if (isNumber) {
            db_number_s number;
            for (int* value : {&number.number, &number.family, &number.familyNumber}) *value = takeNumber(line);
            // The prefix comes last and takes the rest of the line, blanks and all: "N 12 5 1 3 A
            // B" gives the prefix "A B".
            number.prefix = line;
            if (row && numberOf(row->record.get())) all()[id] = {withNumber(*row->record, number), row->attributes, row->father};
            continue;
        }
        const std::shared_ptr<store::Record_s> record = store::MakeRecord(takeNumber(line));
        store::Unknown_t unknown;
        // A type that can't be made or a body that can't be read drops the entry, together with
        // the lines below it.
        if (!record || !store::ReadBody(line, *record, unknown)) continue;
        record->id = id;
        all()[id] = {record, nullptr, 0};
        last = id;
    }
    finish();
}

}  // namespace model
