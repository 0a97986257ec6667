#include "plana/text_store.h"

#include "corpa/store/field_names.h"
#include "plana/state.h"

using model::store::Store_c;

void drStoredText_s::Visit(model::store::FieldVisitor_i& v) { VISIT_FIELDS(v, text, users); }

namespace drawings {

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
    static TextIndex_c* const ofModel = new TextIndex_c(model::store::Db(model::store::DB_DRAWINGS));
    for (const auto& db : state().open)
        if (&db->store == &store) return db->texts;
    return *ofModel;
}

Store_c* storeOf(int id) {
    if (id <= 0) return nullptr;
    if (state().current && state().current->store.Find(id)) return &state().current->store;
    if (Store_c& ofModel = model::store::Db(model::store::DB_DRAWINGS); ofModel.Find(id)) return &ofModel;
    DrawingDb_c* db = owner(id);
    return db ? &db->store : nullptr;
}

void count(int id, int by) {
    Store_c* store = storeOf(id);
    const auto* row = store ? store->Get<drStoredText_s>(id) : nullptr;
    if (!row) return;
    drStoredText_s changed = *row;
    changed.users += by;
    if (changed.users > 0)
        store->Update(changed);
    else
        store->Erase(id);
}

}  // namespace

int DrawingTexts_i::StoreText(int previous, const std::string& text) {
    if (previous && GetStoredText(previous) == text) return previous;
    int id = 0;
    if (!text.empty()) {
        Store_c& store = objects();
        id = indexOf(store).Find(text);
        if (id) {
            count(id, 1);
        } else {
            drStoredText_s row;
            row.text = text;
            row.users = 1;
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
    if (storeOf(id) != &objects()) return StoreText(0, GetStoredText(id));  // from another drawing
    count(id, 1);
    return id;
}

void DrawingTexts_i::ReleaseText(int id) { count(id, -1); }

int DrawingResources_i::StoreFilter(int previous, const std::string& ruleTable) { return all().StoreText(previous, ruleTable); }
std::string DrawingResources_i::GetFilterText(int id) { return all().GetStoredText(id); }

}  // namespace drawings
