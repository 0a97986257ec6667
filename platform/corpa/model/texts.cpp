/*
 * Keeps texts in rows that are named by number, and named lists in meta values of the model.
 * keepText looks a text up in an index held per model, which the first call fills from the store,
 * and inserts a row only when none fits. The filter and text methods pass through keepText and
 * textOf, whereas named lists are packed into a single string that listIn takes apart again.
 */
#include "corpa/model/texts.h"

#include <unordered_map>
#include <unordered_set>

#include "corpa/model/filters.h"
#include "corpa/model/settings.h"
#include "corpa/model/state.h"
#include "corpa/records/service_records.h"
#include "corpa/store/walk.h"

namespace model {

namespace {

struct Texts_s {
    std::unordered_map<std::string, int> byText;  // behind a digit for the kind; checked at use, for rows come and go with undo
    bool built = false;
};

std::string keyOf(int kind, const std::string& text) { return static_cast<char>('0' + kind) + text; }

}  // namespace

int keepText(int kind, const std::string& text) {
    if (text.empty()) return 0;
    Texts_s& texts = perModel<Texts_s>();
    if (!std::exchange(texts.built, true))
        for (const int id : db().Ids(DB_STORED_TEXT))
            if (const auto* row = db().Get<db_text_s>(id)) texts.byText.emplace(keyOf(row->kind, row->text), id);

    // A new key starts with 0 here. The row is then compared in full, so a number whose row has
    // gone or now holds something else leads to a new row, and the index entry is overwritten
    // through this reference.
    int& id = texts.byText[keyOf(kind, text)];
    if (const auto* row = db().Get<db_text_s>(id); row && row->kind == kind && row->text == text) return id;
    db_text_s row;
    row.kind = kind;
    row.text = text;
    return id = db().Insert(row);
}

std::string textOf(int id) {
    const auto* row = db().Get<db_text_s>(id);
    return row ? row->text : std::string();
}

void dropUnusedTexts() {
    std::unordered_set<int> unused;
    // Rows of other kinds are left alone: filter rules, for one, are named by a view's
    // filter_number, which the walk below doesn't look at.
    for (const int id : db().Ids(DB_STORED_TEXT))
        if (const auto* row = db().Get<db_text_s>(id); row && row->kind == STORED_TEXT) unused.insert(id);
    if (unused.empty()) return;
    for (const int number : {store::DB_MODEL, store::DB_LIBRARY, store::DB_DRAWINGS})  // labels name their text in an attribute
        store::Walk(db(number), db(number).Ids(), [&](int id) {
            if (const store::Object_s* row = db(number).Find(id); row->attributes)
                row->attributes->Each([&](const std::string&, const store::Attributes_t::Held_t& value) {
                    // Any integer attribute counts as a use, whatever its name. A chance match
                    // merely keeps a text.
                    if (const auto* text = std::get_if<int32_t>(&value)) unused.erase(*text);
                });
        });
    for (const int id : unused) db().Erase(id);
}

int ModelFilters_i::StoreFilterText(const std::string& rules) { return keepText(FILTER_RULES, rules); }
std::string ModelFilters_i::GetFilterText(int number) { return textOf(number); }
std::string ModelFilters_i::GetViewFilterText(int world) {
    for (const int id : db().Ids(DB_VIEW))
        if (const auto* view = db().Get<applView_t>(id); view && view->view_number == world) return textOf(view->filter_number);
    return {};
}
int ModelFilters_i::StoreText(const std::string& text) { return keepText(STORED_TEXT, text); }
std::string ModelFilters_i::GetText(int id, int) { return textOf(id); }

// Named lists: their texts in one row, each behind its length, so that a text may hold anything.

std::string listKey(const std::string& key) { return "list:" + key; }

std::vector<std::string> listIn(const std::string& text) {
    std::vector<std::string> list;
    // Place 0 holds the "L". "L2:ab3:c:d" gives "ab" from place 3, goes on at 5 and gives "c:d". A
    // missing colon or a length beyond the end stops the reading; what was read before is kept.
    for (size_t at = 1; at < text.size();) {
        const size_t colon = text.find(':', at);
        const size_t length = colon == std::string::npos ? 0 : std::strtoul(text.c_str() + at, nullptr, 10);
        if (colon == std::string::npos || length > text.size() - colon - 1) break;
        list.push_back(text.substr(colon + 1, length));
        at = colon + 1 + length;
    }
    return list;
}

std::vector<std::string> ModelSettings_i::GetNamedList(const std::string& key) { return listIn(metaText(listKey(key))); }
bool ModelSettings_i::StoreNamedList(const std::string& key, const std::vector<std::string>& list) {
    if (key.empty()) return false;
    std::string text = "L";  // an empty list exists, too
    for (const std::string& item : list) text += std::to_string(item.size()) + ":" + item;
    db().SetMeta(listKey(key), text);
    return true;
}

}  // namespace model
