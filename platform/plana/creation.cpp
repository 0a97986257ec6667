// The brackets around the making of drawings, and how a finished one gets into the list.

#include "plana/creation.h"

#include <algorithm>

#include "corpa/model/model.h"
#include "corpa/model/number_run.h"
#include "fundora/text_order.h"
#include "plana/list.h"
#include "plana/making/kept_extents.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/trees/tree.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

// Lives on between calls, as DrawingCreation_i has no fields of its own: each instance sees the
// same scopes, modes and counters.
struct Creation_s {
    std::vector<int> scopes;  // handles of the working databases put aside
    int mode = 0, sinceAutosave = 0;
    bool defaultClassifiers = false, recreate = false, converted = true;
};
Creation_s& creation() {
    static Creation_s creation;
    return creation;
}

// Changes a copy and writes it back through the store. False, with `change` not run, when no
// drawing is open or it has no properties.
bool changeProperties(const std::function<void(drDrawing_s&)>& change) {  // of the current drawing
    DrawingDb_c* db = state().current;
    if (!db || !db->PropertiesId()) return false;
    drDrawing_s properties = db->Properties();
    change(properties);
    return db->store.Update(properties);
}

}  // namespace

bool DrawingCreation_i::CanCreate(int kind) { return ToEditorType(kind) != 0 && !drawingsFolder().empty(); }

// General and multi drawings need no object. A single part drawing needs a part, the other kinds
// an assembly, where cast units and the two cast unit kinds must go together. Without a model
// library nothing counts as a cast unit, so those two kinds are refused.
bool DrawingCreation_i::CanHaveDrawing(int kind, int object) {
    if (!CanCreate(kind)) return false;
    if (kind == KIND_GENERAL || kind == KIND_MULTI) return true;
    const model::store::Object_s* row = model().Find(object);
    if (!row) return false;
    if (kind == KIND_SINGLE_PART) return row->type == DB_PART;
    if (row->type != DB_ASSEMBLY) return false;
    const bool castUnit = state().modelLibrary && state().modelLibrary->IsCastUnit(object);
    return castUnit == (kind == KIND_CAST_UNIT || kind == KIND_CAST_UNIT_ALONE);
}

// Handles form a stack, so scopes nest: the end of an inner one brings back the database put aside
// at its beginning.
void DrawingCreation_i::BeginCreationScope() {
    int handle = 0;
    all().SaveDrawingDatabaseHandle(handle);
    creation().scopes.push_back(handle);
    beginKeepingExtents();
}
void DrawingCreation_i::EndCreationScope() {
    // An end without a beginning does nothing, which keeps endKeepingExtents paired with
    // beginKeepingExtents.
    if (creation().scopes.empty()) return;
    all().RestoreDrawingDatabaseHandle(creation().scopes.back());
    creation().scopes.pop_back();
    endKeepingExtents();
}

bool DrawingCreation_i::GetDrawingName(int kind, int object, int sheet, std::string& nameKey) {
    return grdrDrawingName_c::GetDrawingName(kind, object, sheet, nameKey);
}

void DrawingCreation_i::BeginCreation() {}
void DrawingCreation_i::EndCreation() { all().DispatchEvents(); }
void DrawingCreation_i::CleanUpAfterDrawing() {
    if (state().solids) state().solids->DropSolids();
}
void DrawingCreation_i::SetBatchMode(int on, int recreate) {
    state().batch = on;
    creation().recreate = recreate;
}

// The properties record must exist before settings are made, as changeProperties gives up without
// it. Clearing the journal keeps these two insertions out of it.
void DrawingCreation_i::OpenTables(int) {
    all().NewDrawingDatabase();
    drDrawing_s properties;
    drSheet_s sheet;
    state().current->Insert(properties);
    state().current->Insert(sheet);
    state().current->store.Journal().Clear();
}
void DrawingCreation_i::CloseTables() { all().CloseDrawingDatabase(); }

// Writes the content file first and the list row second, so a failed file leaves the list as it
// was. Needs a current database, a name and a kind that CanCreate accepts; 0 means refused or
// failed.
int DrawingCreation_i::StoreDrawing(const std::string& name, int object, int kind, int flags, const std::string (&texts)[4], int sheet) {
    DrawingDb_c* db = state().current;
    if (!db || name.empty() || !CanCreate(kind) || areLinesCutShort(*db)) return 0;
    // texts[0] is the name, texts[1] to texts[3] become titles 0 to 2. A sheet below 1 counts as
    // 1, here and in the entry.
    changeProperties([&](drDrawing_s& p) {
        p.kind = kind;
        p.object = object;
        p.sheet = std::max(sheet, 1);
        p.name = texts[0];
        for (int i = 0; i < 3; ++i) p.titles[static_cast<size_t>(i)] = texts[i + 1];
    });
    anchorViews(*db);
    db->store.Journal().Commit();
    db->name = name;
    const std::string file = saveContent(*db);
    if (file.empty()) return 0;

    db_drawing_c_tag entry;  // one that is made anew keeps its row, its revisions and its attributes
    const int known = all().FindDrawing(name);
    if (known) all().ReadDrawingEntry(known, entry);
    const drSheet_s paper = sheetOf(*db);
    entry.key = name;
    entry.name = texts[0];
    entry.kind = kind;
    entry.object = object;
    entry.sheet = std::max(sheet, 1);
    entry.flags = flags;
    entry.bits = STATUS_EXISTS;
    setChange(entry, CHANGE_NONE);
    if (entry.issue & STATUS_ISSUED) entry.issue |= STATUS_CHANGED_AFTER_ISSUE;
    entry.width = paper.width;
    entry.height = paper.height;
    entry.layout = paper.layout;
    entry.file = file;
    entry.objects = shownObjects(*db);
    // A new row gets its creation date, a known one keeps that and gets a modification date.
    today(known ? entry.modified : entry.created);
    if (!all().WriteDrawingEntry(entry)) return 0;
    // Looked up again, as a new drawing has no number before its row is written.
    const int drawing = all().FindDrawing(name);
    // A reused row could still hold these from an earlier cloning.
    for (const char* source : {"__cloned from", "__cloned in", "__cloned how"}) model().SetAttribute(drawing, source, {});
    // GetCreationData reads the titles back from these properties.
    for (int i = 1; i < 4; ++i) all().SetModelUserProperty(drawing, "__drawing title " + std::to_string(i), texts[i]);
    db->drawing = drawing;
    noteShown(*db);
    db->store.MarkSaved();
    if (state().settings.createSnapshot) writeSnapshot(*db, snapshotFile(file));
    countForAutosave();
    return drawing;
}

// General arrangement drawings
// ------------------------------------------------------------------------------------------------------------------

namespace {

// Takes the first free number, so gaps are filled: with 1 and 3 taken it settles on 2. The search
// also ends when no name can be made.
std::string nextNumbered(int kind) {
    std::string key;
    for (int number = 1; grdrDrawingName_c::GetDrawingName(kind, 0, number, key) && all().FindDrawing(key); ++number) {
    }
    return key;
}

}  // namespace

std::string DrawingCreation_i::CreateGADrawing(const std::string (&texts)[4]) {
    if (!state().current || !CanCreate(KIND_GENERAL)) return {};
    const std::string name = nextNumbered(KIND_GENERAL);
    return CreateDrawing(name, 0, KIND_GENERAL, "", texts) ? name : std::string();
}

std::string DrawingCreation_i::GetViewName(int modelView) {
    const auto* view = model().Get<applView_t>(modelView);
    return view ? view->name : std::string();
}

// Null counts as empty. Asking in both orders tells equal names, 0, from greater ones, 1.
int DrawingCreation_i::CompareNames(const char* a, const char* b) {
    const std::string_view first = a ? a : "", second = b ? b : "";
    return tools::NaturalLess(first, second) ? -1 : tools::NaturalLess(second, first) ? 1 : 0;
}

int DrawingCreation_i::ExchangeCreationMode(int mode) { return std::exchange(creation().mode, mode); }
int DrawingCreation_i::GetCreationMode() { return creation().mode; }
bool DrawingCreation_i::ExchangeDefaultClassifiers(bool on) { return std::exchange(creation().defaultClassifiers, on); }
void DrawingCreation_i::AfterWizard() { creation().mode = 0; }

bool DrawingCreation_i::IsNumberingUpToDate(const std::vector<int>& objects) {
    return !state().modelLibrary || state().modelLibrary->AreNumbered(objects);
}
// A drawing that isn't in the list counts as up to date. Objects gone from the model are dropped,
// from a plan those without a number as well: of 5 numbered, 6 unnumbered and 7 deleted, a plan
// asks for 5 alone, another drawing for 5 and 6.
bool DrawingCreation_i::IsNumberingUpToDate(int drawing) {
    db_drawing_c_tag entry;
    if (!all().ReadDrawingEntry(drawing, entry)) return true;
    Ids_t objects = entry.objects;
    if (entry.object) objects.push_back(entry.object);
    const auto hasNumber = [](int id) {
        const db_number_s* number = model::positionOf(id);
        return number && number->number;
    };
    const bool isPlan = all().GetDrawingKind(drawing) == KIND_GENERAL;  // it shows what stands there already, which nobody numbers
    std::erase_if(objects, [&](int id) { return !model().Find(id) || (isPlan && !hasNumber(id)); });
    return IsNumberingUpToDate(objects);
}

// Gathers what a drawing needs to be made again. An object number of 0 passes; one that the model
// no longer has answers false.
bool DrawingCreation_i::GetCreationData(int drawing, drCreationData_s& data) {
    db_drawing_c_tag entry;
    if (!all().ReadDrawingEntry(drawing, entry) || (entry.object && !model().Find(entry.object))) return false;
    // A name taken from the object follows its present name; a name given otherwise stays.
    const bool isNamedAfter = entry.object && isNamedAfterObject(model(), drawing, entry.name);
    const std::string name = isNamedAfter ? nameOfObject(model(), entry.object) : entry.name;
    data = {entry.kind, entry.object, entry.sheet, "standard", {name}};
    if (const auto properties = all().GetDrawing(drawing)) data.file = properties->Fields().style;
    for (int i = 1; i < 4; ++i) {
        PropertyValue_t title;
        all().GetModelUserProperty(drawing, "__drawing title " + std::to_string(i), title);
        const std::string* text = std::get_if<std::string>(&title);
        // A missing title goes in as empty text, which keeps the three titles at positions 1 to 3,
        // after the name.
        data.texts.push_back(text ? *text : std::string());
    }
    return true;
}

std::vector<int> DrawingCreation_i::GetRelatedDrawings(int drawing) {
    std::vector<int> sources;
    for (const DrawingLink_s& link : all().GetDrawingLinks(drawing, 1)) sources.push_back(link.source);
    // unique drops only equal neighbours, so the sort has to come first: 8, 3, 8 becomes 3, 8.
    std::ranges::sort(sources);
    sources.erase(std::ranges::unique(sources).begin(), sources.end());
    return sources;
}

// StoreDrawing calls this once its drawing is in the list, so refused ones don't count.
void countForAutosave() { ++creation().sinceAutosave; }
int DrawingCreation_i::GetDrawingsSinceAutosave() { return creation().sinceAutosave; }
void DrawingCreation_i::ResetAutosaveCount() { creation().sinceAutosave = 0; }

// Settings of the current drawing
// -----------------------------------------------------------------------------------------------------------------

void DrawingCreation_i::SetListHiddenObjects(bool on) {
    changeProperties([on](drDrawing_s& p) { p.layout.ListHiddenObjectsInReports = on; });
}
bool DrawingCreation_i::GetListHiddenObjects() {
    const auto* d = state().current ? state().current->store.Get<drDrawing_s>(state().current->PropertiesId()) : nullptr;
    return d && d->layout.ListHiddenObjectsInReports;
}

// A model saved under another name: its folder is copied, drawings name objects as before
// ----------------------------------------------------------

int DrawingCreation_i::ConvertDrawings(const std::vector<int>& drawings) {
    // Converts nothing and reports all as done; MarkNotConverted turns ConversionResult to false
    // until the next call of this.
    creation().converted = true;
    return static_cast<int>(drawings.size());
}
void DrawingCreation_i::MarkNotConverted() { creation().converted = false; }
bool DrawingCreation_i::IsReadyForSaveAs() { return true; }
bool DrawingCreation_i::ConversionResult() { return creation().converted; }

}  // namespace drawings
