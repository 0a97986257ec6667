/*
 * Keeps each text once per store, with a count of its users, and hands out identifiers for it.
 * Storing looks the text up in an index: a hit raises the count, a miss inserts a row with one
 * user. Releasing lowers the count, and the row goes with its last user. Records that hold such
 * identifiers are walked by field name, so that a copy can take and give up its share of all its
 * texts in one pass.
 */
#include "plana/text_store.h"

#include <set>

#include "corpa/store/field_names.h"
#include "plana/state.h"

using model::store::Store_c;

void drStoredText_s::Visit(model::store::FieldVisitor_i& v) { VISIT_FIELDS(v, text, users); }

namespace drawings {

// The index is built at the first search and after each reload; from then on OnChange keeps it up
// to date.
int TextIndex_c::Find(const std::string& text) {
    if (!known) {
        ids.clear();
        for (const int id : store.Ids(drStoredText_s().type))
            if (const auto* row = store.Get<drStoredText_s>(id)) ids.emplace(row->text, id);
        known = true;
    }
    const auto found = ids.find(text);
    return found == ids.end() ? 0 : found->second;
}

// Until the index is built, changes can be ignored, since Find reads all rows anyway. An update
// takes the old text out and puts the new one in, even when only the count has changed.
void TextIndex_c::OnChange(const model::store::Change_s& change) {
    if (!known || change.type != drStoredText_s().type) return;
    const auto textOf = [](const model::store::Object_s* row) { return dynamic_cast<const drStoredText_s*>(row->record.get()); };
    if (change.before)
        if (const auto* text = textOf(change.before)) ids.erase(text->text);
    if (change.after)
        if (const auto* text = textOf(change.after)) ids.emplace(text->text, change.id);
}

namespace {

TextIndex_c& indexOf(Store_c& store) {  // the store of the model lives as long as the process
    // Never deleted, so its destructor does not reach for the store when the process ends.
    static TextIndex_c* const ofModel = new TextIndex_c(model::store::Db(model::store::DB_DRAWINGS));
    for (const auto& db : state().open)
        if (&db->store == &store) return db->texts;
    return *ofModel;
}

// The current drawing is searched first, then the model's own store, then the other open drawings.
// Zero and negative identifiers belong to no store.
Store_c* storeOf(int id) {
    if (id <= 0) return nullptr;
    if (state().current && state().current->store.Find(id)) return &state().current->store;
    if (Store_c& ofModel = model::store::Db(model::store::DB_DRAWINGS); ofModel.Find(id)) return &ofModel;
    DrawingDb_c* db = owner(id);
    return db ? &db->store : nullptr;
}

// Works on a copy and writes it back through the store, so that listeners hear of it. With 2
// users, -1 leaves 1 and updates the row; with 1 user it reaches 0 and erases it. An unknown
// identifier or a null store changes nothing.
void count(Store_c* store, int id, int by) {
    const auto* row = store ? store->Get<drStoredText_s>(id) : nullptr;
    if (!row) return;
    drStoredText_s changed = *row;
    changed.users += by;
    if (changed.users > 0)
        store->Update(changed);
    else
        store->Erase(id);
}

class Texts_c : public model::store::FieldVisitor_i {
public:
    explicit Texts_c(const std::function<void(int&)>& use) : use(use) {}

private:
    // Fields are recognised by name alone. A new field that holds a text identifier must be added
    // here, or copies of its record will not count that text.
    static bool holdsText(std::string_view field) {
        static const std::set<std::string_view> fields{"content",
                                                       "content_source",
                                                       "presentation",
                                                       "exclude_filter",
                                                       "scripts",
                                                       "rules",
                                                       "table",
                                                       "filter",
                                                       "neighbour_filter",
                                                       "dimensioning_rules",
                                                       "classifier",
                                                       "aPartGroupingElements",
                                                       "aBoltGroupingElements",
                                                       "aComponentGroupingElements",
                                                       "aCutsShapesGroupingElements"};
        return fields.contains(field);
    }
    // Elements of a list may come without a name; they then go by the innermost open list, so an
    // unnamed number inside "rules" counts as a text. Zero means no text and is skipped. The value
    // is passed by reference, so the callback can replace it.
    void Value(std::string_view name, int32_t& value) override {
        if (value && holdsText(name.empty() && !lists.empty() ? lists.back() : name)) use(value);
    }
    size_t BeginList(std::string_view name, size_t size, size_t) override {
        lists.push_back(name);
        return size;
    }
    void EndList() override { lists.pop_back(); }
    const std::function<void(int&)>& use;
    std::vector<std::string_view> lists;
};

}  // namespace

void visitTexts(model::store::Record_s& record, const std::function<void(int&)>& use) {
    Texts_c texts(use);
    record.Visit(texts);
}

// An identifier in the copy may change here: a text from another drawing gets a row in the current
// store.
CopiedTexts_c::CopiedTexts_c(model::store::Record_s& copy) : copy(copy) {
    visitTexts(copy, [](int& text) { text = all().CopyText(text); });
}

// Releases what the copy holds now, not what it held at first, so texts exchanged through
// StoreText in between stay balanced. The copied record must outlive this object.
CopiedTexts_c::~CopiedTexts_c() {
    visitTexts(copy, [](int& text) { all().ReleaseText(text); });
}

int shareText(const DrawingDb_c& from, int text, DrawingDb_c& to) {
    const auto* found = from.store.Get<drStoredText_s>(text);
    if (!found) return 0;
    drStoredText_s row = *found;
    if (const int id = to.texts.Find(row.text)) {
        count(&to.store, id, 1);
        return id;
    }
    // The row is new in the target: identifier and state start afresh, and the count is 1 even if
    // the source row had 7 users.
    row.id = row.state = 0;
    row.users = 1;
    return to.Insert(row);
}

// With previous 5 ("A", 1 user) and the text "B" in row 9 (2 users), row 9 goes to 3 users, row 5
// is erased and 9 is returned. An unchanged text returns early without counting, because the
// caller already has its share. An empty text only releases the previous one.
int DrawingTexts_i::StoreText(int previous, const std::string& text) {
    if (previous && GetStoredText(previous) == text) return previous;
    int id = 0;
    if (!text.empty()) {
        Store_c& store = objects();
        id = indexOf(store).Find(text);
        if (id) {
            count(storeOf(id), id, 1);
        } else {
            drStoredText_s row;
            row.text = text;
            row.users = 1;
            // An open drawing inserts through its own Insert, which picks an identifier unused by
            // the model and the other drawings.
            id = state().current ? state().current->Insert(row) : store.Insert(row);
        }
    }
    ReleaseText(previous);
    return id;
}

std::string DrawingTexts_i::GetStoredText(int id) {
    const Store_c* store = storeOf(id);
    const auto* row = store ? store->Get<drStoredText_s>(id) : nullptr;
    return row ? row->text : std::string();
}

int DrawingTexts_i::CopyText(int id) {
    // Zero also comes this way: it has no store, its text is empty, and the result is 0 again.
    if (storeOf(id) != &objects()) return StoreText(0, GetStoredText(id));  // from another drawing
    count(storeOf(id), id, 1);
    return id;
}

// Finds the row in whichever store holds it, not only in the current drawing.
void DrawingTexts_i::ReleaseText(int id) { count(storeOf(id), id, -1); }

// A filter is an ordinary counted text, so equal rule tables share one row.
int DrawingResources_i::StoreFilter(int previous, const std::string& ruleTable) { return all().StoreText(previous, ruleTable); }
std::string DrawingResources_i::GetFilterText(int id) { return all().GetStoredText(id); }

}  // namespace drawings
