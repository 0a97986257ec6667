// Drawing layouts: <name>.lay in the attribute folders, JSON with the lists sizes, sheets and tables.

#include "plana/layouts.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <nlohmann/json.hpp>
#include <set>

#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/json.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/text_order.h"
#include "plana/outdated.h"
#include "plana/records/layout_tables.h"
#include "plana/state.h"

using nlohmann::json;

// A layout held in memory. A table names its sheet by `identifier`, which is how ListTables and
// DeleteSheet find what belongs together. Edits go through `insert`, `modify` and `erase`, which
// also set `modified`.
class drLayout_c {
public:
    std::string name;
    std::vector<gr_layout_size_t> sizes;
    std::vector<gr_layout_sheet_t> sheets;
    std::vector<gr_layout_table_t> tables;
    // Highest identifier so far, shared by the three lists. It doesn't fall when rows are erased,
    // so `insert` doesn't hand out the number of an erased row again while the layout is open.
    int last = 0;  // identifier
    bool modified = false;
};

namespace drawings {

namespace {

// Owns the open layouts. Callers hold bare pointers, which stay valid when the vector grows
// because each layout is allocated on its own; they end when the layout is closed.
std::vector<std::unique_ptr<drLayout_c>>& open() {
    static std::vector<std::unique_ptr<drLayout_c>> layouts;
    return layouts;
}

// Not an owner: null or a layout in `open()`.
drLayout_c* current = nullptr;

// Appends at the end, which OpenLayout and `templateTables` count on when they take a layout back
// with `pop_back`. A layout of the same name that is open already isn't looked for.
drLayout_c* add(std::string name) {
    auto layout = std::make_unique<drLayout_c>();
    layout->name = std::move(name);
    return open().emplace_back(std::move(layout)).get();
}

// The name gets .lay behind it and becomes a file name, so separators of both kinds are refused:
// "a/b" would name a file in a subfolder.
bool isName(const std::string& name) {
    return staysInside(name) && name.find_first_of("/\\") == std::string::npos && tool_is_valid_filename(name);
}

template <size_t N>
void put(char (&field)[N], const std::string& whole) {  // cut at a whole character
    // N - 1 leaves room for the closing zero: a field of 8 bytes keeps at most 7 bytes of text,
    // and fewer if the cut would split a character.
    const std::string text = tools::CutUtf8(whole, N - 1);
    std::copy(text.begin(), text.end(), field);
    field[text.size()] = 0;
}
// A missing member gives an empty field. One that isn't a string throws, which `load` catches.
template <size_t N>
void put(char (&field)[N], const json& from, const char* key) {
    put(field, from.value(key, std::string()));
}

// Each member once, for both directions
template <class Field>
void fields(gr_layout_size_t& s, Field f) {
    // These keys are the file format. Under another key `read` would not find the value in
    // existing files and would quietly keep the default.
    f("kind", s.kind);
    f("width", s.width);
    f("height", s.height);
    f("step_x", s.step_x);
    f("step_y", s.step_y);
    f("max_x", s.max_x);
    f("max_y", s.max_y);
}

template <class Field>
void fields(gr_layout_sheet_t& s, Field f) {
    f("margin_x", s.margin_x);
    f("margin_y", s.margin_y);
    f("space_x", s.space_x);
    f("space_y", s.space_y);
}

// The table's `file` isn't here, being a text field that needs `put`; `load` and SaveLayout treat
// it on their own, together with the GUID of a key plan.
template <class Field>
void fields(gr_layout_table_t& t, Field f) {
    f("sheet", t.sheet);
    f("reference", t.reference);
    f("scale", t.scale);
    f("offset_x", t.offset_x);
    f("offset_y", t.offset_y);
    f("anchor", t.anchor);
    f("reference_anchor", t.reference_anchor);
    f("flags", t.flags);
}

// Takes a copy because `fields` wants a row it may change, even when the values are only read.
template <class T>
json write(T row) {
    json j{{"id", row.identifier}, {"name", row.name}};
    fields(row, [&j](const char* key, const auto& value) { j[key] = value; });
    return j;
}

// `id` is required and throws when it is missing. The members in `fields` keep the value of a
// fresh row if the file lacks them, so files without a newer member can still be read.
template <class T>
T read(const json& j) {
    T row;
    row.identifier = j.at("id");
    // Not stored in the file. `insert` and `modify` set the same state.
    row.state = 2;
    put(row.name, j, "name");
    fields(row, [&j](const char* key, auto& value) { value = j.value(key, value); });
    return row;
}

constexpr const char* drawingKey = "drawing";  // of a key plan: GUID of its entry in the drawing list

// Adds the GUID to a key plan's row. An entry found by name gives its own; otherwise the name may
// itself be a GUID, left by a deleted drawing, and is kept. If neither helps, the row goes on with
// the name alone.
void tieToDrawing(json& table, int flags, const std::string& nameKey) {
    if (!(flags & GR_TABLE_KEY_PLAN)) return;
    const model::store::Object_s* entry = model().Find(all().FindDrawing(nameKey));
    if (const std::string guid = entry ? entry->guid.Text() : model::store::Guid_s::Parse(nameKey).Text(); !guid.empty())
        table[drawingKey] = guid;
}

// A key plan goes on showing its drawing when that gets another name. In a model without that drawing the name tells it. One that was
// deleted leaves its GUID in place of the name, which another drawing may get.
void followDrawing(gr_layout_table_t& table, const std::string& guid) {
    const model::store::Object_s* entry = model().Find(model::store::Guid_s::Parse(guid));
    // `now` is empty when the model has no such entry, and also when the entry is there but marked
    // as deleted. Only the second case puts the GUID in the name's place.
    const std::string old = table.file, now = entry ? all().GetDatabaseNameOfDrawing(entry->id) : "", name = table.name;
    if (entry && now.empty()) put(table.file, guid);
    if (now.empty() || now == old) return;
    put(table.file, now);
    // If "G   [3]" became "G   [4]", the title "Key plan : G   [3]" keeps its first 18 - 7 = 11
    // characters and ends as "Key plan : G   [4]". A title that ends otherwise stays.
    if (name.ends_with(old)) put(table.name, name.substr(0, name.size() - old.size()) + now);  // "Key plan : G   [3]"
}

// Fills the layout while reading, so after a failure it holds part of the file and the caller has
// to drop it. The three lists must be there, though they may be empty. Names that key plans
// followed don't set `modified`.
bool load(drLayout_c& layout, const std::string& path) {
    try {
        const json file = tools::ReadJson(path);
        for (const json& j : file.at("sizes")) {
            gr_layout_size_t& size = layout.sizes.emplace_back(read<gr_layout_size_t>(j));
            // A size has room for four sheets; further ones in the file are passed over.
            const std::vector<int> sheets = j.value("sheets", std::vector<int>());
            std::copy_n(sheets.begin(), std::min<size_t>(sheets.size(), 4), size.sheets);
        }
        for (const json& j : file.at("sheets")) put(layout.sheets.emplace_back(read<gr_layout_sheet_t>(j)).table_set, j, "table_set");
        for (const json& j : file.at("tables")) {
            gr_layout_table_t& table = layout.tables.emplace_back(read<gr_layout_table_t>(j));
            put(table.file, j, "file");
            if (table.flags & GR_TABLE_KEY_PLAN) followDrawing(table, j.value(drawingKey, std::string()));
        }
    } catch (const json::exception& error) {
        logPrintf(2, "Error: layout %s: %s\n", path.c_str(), error.what());
        return false;
    }
    // Goes over all three lists because they share one counter. If their highest identifiers are
    // 4, 9 and 7, `last` becomes 9 and the next new row gets 10.
    const auto highest = [&layout](const auto& rows) {
        for (const auto& row : rows) layout.last = std::max(layout.last, row.identifier);
    };
    highest(layout.sizes);
    highest(layout.sheets);
    highest(layout.tables);
    return true;
}

// Invalid UTF-8 is replaced, where `dump` would throw by default, so a stray byte in a name
// doesn't stop the saving.
std::string textOf(const json& file) { return file.dump(1, ' ', false, json::error_handler_t::replace) + '\n'; }

// Keeps a positive identifier that this list doesn't have yet, otherwise gives the next one; the
// caller reads it from `row`. With `last` at 9, a row with 0 gets 10, while a row with 15 keeps it
// and moves `last` to 15.
template <class T>
int insert(drLayout_c* layout, std::vector<T> drLayout_c::*rows, T& row) {
    if (!layout) return 0;
    const auto isUsed = [&](int id) { return std::ranges::count((layout->*rows), id, &T::identifier) > 0; };
    if (row.identifier <= 0 || isUsed(row.identifier)) row.identifier = ++layout->last;
    layout->last = std::max(layout->last, row.identifier);
    row.state = 2;
    (layout->*rows).push_back(row);
    layout->modified = true;
    return 1;
}

// Replaces the whole row, so the caller has to start from a complete one. An unknown identifier
// gives 0 and doesn't count as a modification.
template <class T>
int modify(drLayout_c* layout, std::vector<T> drLayout_c::*rows, const T& row) {
    if (!layout) return 0;
    const auto found = std::ranges::find(layout->*rows, row.identifier, &T::identifier);
    if (found == (layout->*rows).end()) return 0;
    *found = row;
    found->state = 2;
    layout->modified = true;
    return 1;
}

template <class T>
int erase(drLayout_c* layout, std::vector<T> drLayout_c::*rows, int id) {
    if (!layout || !std::erase_if(layout->*rows, [id](const T& row) { return row.identifier == id; })) return 0;
    layout->modified = true;
    return 1;
}

std::string layoutFolder() { return db_get_project_directory_name() + "/attributes"; }

// Works on the files in the model's own attribute folder, not on layouts that are open. A file is
// written only if one of its tables changed, and one that isn't a proper layout doesn't keep the
// others from being done.
void changeTablesOfModel(const std::function<void(json& table)>& change) {
    for (const std::string& name : tool_get_files_from_dir(layoutFolder(), "*.lay")) {
        const std::string path = tool_create_full_filename(layoutFolder(), name);
        try {
            json file = tools::ReadJson(path);
            const json before = file;
            for (json& table : file.at("tables")) change(table);
            if (file != before) tools::SaveFile(path, textOf(file));
        } catch (const json::exception&) {  // whoever opens it is told
        }
    }
}

}  // namespace

void tieKeyPlans() {
    static std::pair<std::string, int> tied;
    // Runs once for each opening of a model, as it reads all its layout files. Noting the new pair
    // and comparing it with the old one is a single step. Key plans saved later are tied by
    // SaveLayout.
    if (const std::pair now(layoutFolder(), modelsOpened()); std::exchange(tied, now) == now) return;
    changeTablesOfModel([](json& table) {
        // A row that has its GUID is left alone: its name may be out of date by now and could lead
        // to another drawing.
        if (!table.contains(drawingKey)) tieToDrawing(table, table.value("flags", 0), table.value("file", std::string()));
    });
}

void emptyKeyPlans(const std::set<std::string>& guids) {
    if (guids.empty()) return;
    changeTablesOfModel([&](json& table) {
        // Has to be done when the entry is erased. Later `followDrawing` can't tell an erased
        // drawing from one that this model never had.
        if (const std::string guid = table.value(drawingKey, std::string()); guids.contains(guid)) table["file"] = guid;
    });
}

drLayout_c* DrawingResources_i::GetCurrentLayout() { return current; }

int DrawingResources_i::SetCurrentLayout(drLayout_c* layout) {
    // Null is allowed and means that no layout is current; a pointer that isn't in `open()` is
    // refused.
    if (layout && std::ranges::none_of(open(), [layout](const auto& known) { return known.get() == layout; })) return 0;
    current = layout;
    return 1;
}

int DrawingResources_i::CloseCurrentLayout() {
    // `current` is cleared first, so it doesn't point to a freed layout. Without a current layout
    // nothing matches and the result is 0.
    drLayout_c* closed = std::exchange(current, nullptr);
    return static_cast<int>(std::erase_if(open(), [closed](const auto& known) { return known.get() == closed; }));
}

drLayout_c* DrawingResources_i::CreateLayout(const char* name) {
    drLayout_c* layout = name && isName(name) ? add(name) : nullptr;
    if (layout) layout->modified = true;  // there is no file yet
    return layout;
}

drLayout_c* DrawingResources_i::OpenLayout(const char* name) {
    if (!name || !isName(name)) return nullptr;
    const std::string path = FindAttributeFile(std::string(name) + ".lay", nullptr, "r");
    if (path.empty()) return nullptr;
    drLayout_c* layout = add(name);
    if (load(*layout, path)) return layout;
    // Still the layout added above, since `load` adds none.
    open().pop_back();
    return nullptr;
}

int DrawingResources_i::DeleteLayout(const char* name) {
    if (!name || !isName(name)) return 0;
    // Looks in the model's folder only, so a layout that ListLayouts found elsewhere stays. A
    // layout open under this name isn't closed.
    const std::string path = tool_create_full_filename(db_get_project_directory_name() + "/attributes", std::string(name) + ".lay");
    return tool_exist_file(path) && tool_remove_file(path);
}

int DrawingResources_i::SaveLayout(drLayout_c* layout) {
    if (!layout) return 0;
    json sizes = json::array(), sheets = json::array(), tables = json::array();
    for (const auto& size : layout->sizes) {
        json j = write(size);
        // Zeros are free places and are left out, so 5, 0, 7, 0 is saved as [5, 7]. A size without
        // sheets gets no such member, which `load` takes as an empty list.
        for (const int sheet : size.sheets)
            if (sheet) j["sheets"].push_back(sheet);
        sizes.push_back(std::move(j));
    }
    for (const auto& sheet : layout->sheets) {
        json j = write(sheet);
        j["table_set"] = sheet.table_set;
        sheets.push_back(std::move(j));
    }
    for (const auto& table : layout->tables) {
        json j = write(table);
        j["file"] = table.file;
        // The row in memory has no GUID, so it is found again from the name at each saving.
        tieToDrawing(j, table.flags, table.file);
        tables.push_back(std::move(j));
    }
    const json file{{"sizes", sizes}, {"sheets", sheets}, {"tables", tables}};
    const std::string path = FindAttributeFile(layout->name + ".lay", nullptr, "w");
    if (path.empty() || !tools::SaveFile(path, textOf(file))) return 0;
    // Only now, so that a failed saving leaves the layout modified.
    layout->modified = false;
    return 1;
}

bool DrawingResources_i::IsLayoutModified(drLayout_c* layout) { return layout && layout->modified; }
std::string DrawingResources_i::GetLayoutName(drLayout_c* layout) { return layout ? layout->name : std::string(); }

drLayout_c* DrawingResources_i::CopyLayout(drLayout_c* layout, const char* name) {
    if (!layout || !name || !isName(name)) return nullptr;
    // `add` may move the vector's contents, but the layout itself stays in place and can still be
    // read. The assignment brings the old name along, so the new one is set after it.
    drLayout_c* copy = add(name);
    *copy = *layout;
    copy->name = name;
    copy->modified = true;
    return copy;
}

std::vector<std::string> DrawingResources_i::ListLayouts() {
    // A layout found in several folders is listed once.
    std::set<std::string, tools::NaturalOrder_s> names;
    for (const std::string& folder : sysSystemDirectories_c::GetSystemDirectories("attributes"))
        for (const std::string& file : tool_get_files_from_dir(folder, "*.lay")) names.insert(toolStripExtension(file));
    return {names.begin(), names.end()};
}

std::vector<gr_layout_sheet_t> DrawingResources_i::ListSheets(drLayout_c* layout) {
    return layout ? layout->sheets : std::vector<gr_layout_sheet_t>();
}

std::vector<gr_layout_table_t> DrawingResources_i::ListTables(drLayout_c* layout, int sheet) {
    // A copy, so callers may delete tables while they go through the result. Sheet 0 switches the
    // filter off.
    std::vector<gr_layout_table_t> tables = layout ? layout->tables : std::vector<gr_layout_table_t>();
    if (sheet) std::erase_if(tables, [sheet](const gr_layout_table_t& table) { return table.sheet != sheet; });
    return tables;
}

std::vector<gr_layout_size_t> DrawingResources_i::ListFixedSizes(drLayout_c* layout) {
    std::vector<gr_layout_size_t> sizes = layout ? layout->sizes : std::vector<gr_layout_size_t>();
    std::erase_if(sizes, [](const gr_layout_size_t& size) { return size.kind != 1; });
    return sizes;
}

int DrawingResources_i::GetCalculatedSize(drLayout_c* layout, gr_layout_size_t& size) {
    if (!layout) return 0;
    // Kind 2 is the calculated size and kind 1 a fixed one, as the insert methods set them. `size`
    // stays untouched if there is none.
    const auto found = std::ranges::find(layout->sizes, 2, &gr_layout_size_t::kind);
    if (found == layout->sizes.end()) return 0;
    size = *found;
    return 1;
}

int DrawingResources_i::InsertFixedSize(drLayout_c* layout, gr_layout_size_t& size) {
    size.kind = 1;
    return insert(layout, &drLayout_c::sizes, size);
}

int DrawingResources_i::InsertCalculatedSize(drLayout_c* layout, gr_layout_size_t& size) {
    // Kind and name are set in the caller's row even if it is then refused.
    size.kind = 2;
    std::snprintf(size.name, sizeof size.name, "calculated");
    gr_layout_size_t other;
    return GetCalculatedSize(layout, other) ? 0 : insert(layout, &drLayout_c::sizes, size);  // there is at most one
}

int DrawingResources_i::InsertSheet(drLayout_c* layout, gr_layout_sheet_t& sheet) { return insert(layout, &drLayout_c::sheets, sheet); }
int DrawingResources_i::InsertTable(drLayout_c* layout, gr_layout_table_t& table) { return insert(layout, &drLayout_c::tables, table); }
int DrawingResources_i::DeleteSize(drLayout_c* layout, int id) { return erase(layout, &drLayout_c::sizes, id); }
int DrawingResources_i::DeleteTable(drLayout_c* layout, int id) { return erase(layout, &drLayout_c::tables, id); }

int DrawingResources_i::DeleteSheet(drLayout_c* layout, int id) {
    // The tables go with their sheet, or they would name one that isn't there. The result tells of
    // the sheet alone.
    for (const gr_layout_table_t& table : ListTables(layout, id)) DeleteTable(layout, table.identifier);
    return erase(layout, &drLayout_c::sheets, id);
}

int DrawingResources_i::ModifySize(drLayout_c* layout, const gr_layout_size_t& size) { return modify(layout, &drLayout_c::sizes, size); }

int DrawingResources_i::ModifySheet(drLayout_c* layout, const gr_layout_sheet_t& sheet) {
    return modify(layout, &drLayout_c::sheets, sheet);
}

int DrawingResources_i::ModifyTable(drLayout_c* layout, const gr_layout_table_t& table) {
    return modify(layout, &drLayout_c::tables, table);
}

// Templates that the tables of the drawing's layout show
// ----------------------------------------------------------------------------------------

namespace {

// Takes the layout named by the open drawing. If it names none, or the current one, the current
// layout serves with its unsaved changes; another is opened for this call only.
std::vector<gr_layout_table_t> templateTables(DrawingResources_i& resources) {
    const std::string wanted = state().current ? state().current->Properties().layout.layout : std::string();
    const bool isCurrent = wanted.empty() || (current && current->name == wanted);
    drLayout_c* layout = isCurrent ? current : resources.OpenLayout(wanted.c_str());
    std::vector<gr_layout_table_t> tables = resources.ListTables(layout);
    std::erase_if(tables, [](const gr_layout_table_t& table) { return table.flags & (GR_TABLE_KEY_PLAN | GR_TABLE_FOREIGN); });
    // Only what was opened here is taken back; after a failed opening there is nothing to remove.
    // The tables were copied before.
    if (layout && !isCurrent) open().pop_back();
    return tables;
}

}  // namespace

std::vector<std::string> DrawingResources_i::GetPlacedTemplates() {
    std::vector<std::string> names;
    // A template placed twice is listed twice.
    for (const gr_layout_table_t& table : templateTables(*this)) names.emplace_back(table.file);
    return names;
}

bool DrawingResources_i::GetTemplateName(int table, std::string& name) {
    for (const gr_layout_table_t& row : templateTables(*this))
        if (row.identifier == table) {
            name = row.file;
            return true;
        }
    return false;
}

}  // namespace drawings
