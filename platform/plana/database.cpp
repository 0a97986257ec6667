// Open drawings: the stores in which they live, and their files.

#include "plana/database.h"

#include <algorithm>
#include <filesystem>

#include "corpa/model/autosave_worker.h"
#include "corpa/model/drawing_server.h"
#include "corpa/store/authors.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "lineara/segments.h"
#include "lineara/worlds.h"
#include "plana/copies.h"
#include "plana/drawer.h"
#include "plana/list.h"
#include "plana/making/plan_levels.h"
#include "plana/object_fields.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/trees/tree.h"
#include "plana/visits.h"
#include "tables/memora.h"

namespace fs = std::filesystem;

namespace drawings {

using model::store::Change_s;
using model::store::Reason_e;

namespace {

// Passes the undo calls of dbv on to the journal of one drawing's store. It holds references only,
// so close() detaches it before the store is destroyed.
class UndoOfDrawing_c : public dbv::Journal_i {
public:
    explicit UndoOfDrawing_c(model::store::Store_c& store) : store(store), journal(store.Journal()) {}
    int Step(int direction) override { return journal.Step(direction); }
    dbv::LogInfo_s Info(int direction) override {
        const model::store::StepInfo_s step = journal.Info(direction);
        return {static_cast<int>(step.ids.size()), step.ids, step.types, step.name};
    }
    int Savepoint() override { return journal.Mark(); }
    void ClearTo(int savepoint) override { journal.ClearTo(savepoint); }
    void Release(int savepoint) override { journal.Release(savepoint); }
    bool MayStep(int direction, std::string_view besides) override { return model::store::MayStep(store, direction, besides); }

private:
    model::store::Store_c& store;
    model::store::Journal_c& journal;
};

// One counter serves all drawings, so a number remembered from one of them cannot match another.
// The first number given is 1.
uint64_t nextShownRevision() {
    static uint64_t last = 0;
    return ++last;
}

}  // namespace

DrawingDb_c::DrawingDb_c(std::string key, int drawing, int mode)
    : name(std::move(key)), drawing(drawing), mode(mode), shownRevision(nextShownRevision()) {
    store.AddListener(this);
}

DrawingDb_c::~DrawingDb_c() { store.RemoveListener(this); }

// The id comes from the model's store, which keeps it unique across model and drawings. Returns 0
// if the id cannot be reserved; record.id has been overwritten even then.
int DrawingDb_c::Insert(model::store::Record_s& record) {
    record.id = model().GiveId();
    return store.Reserve(record.id) ? store.Insert(record) : 0;
}

const drView_s* DrawingDb_c::View(int world) const {
    // The index from world to view id is rebuilt at the first question after a change of the
    // store. If two views name the same world, the one listed later wins.
    if (worldsRevision != store.Revision()) {
        worlds.clear();
        for (const int id : store.Ids(GR_O_DRAWING_VIEWS))
            if (const auto* view = store.Get<drView_s>(id)) worlds[view->world] = id;
        worldsRevision = store.Revision();
    }
    const auto found = worlds.find(world);
    return found == worlds.end() ? nullptr : ViewById(found->second);
}

// Ids of one type, grouped by view and kept per type. The caller gets a copy, so later changes to
// the store do not disturb a loop over it.
std::vector<int> DrawingDb_c::IdsIn(int world, int type) const {
    InWorlds_s& known = inWorlds[type];
    // The exchange notes the new revision and compares the old one in the same step, so the groups
    // are rebuilt once per revision and type.
    if (std::exchange(known.revision, store.Revision()) != store.Revision()) {
        known.ids.clear();
        for (const int id : store.Ids(type)) known.ids[viewOf(*store.Find(id)->record)].push_back(id);
    }
    const auto found = known.ids.find(world);
    return found == known.ids.end() ? std::vector<int>() : found->second;
}

// Marks are inserted between the questions: so this index is kept, not built for each revision.
DrawingDb_c::Shown_t DrawingDb_c::ShownAs(const model::store::Object_s* row) {
    // The key is model object, view, type, id, in the order by which Shown() searches. Rows that
    // are neither part nor grid, and a null row, give the key of zeros.
    if (const auto* part = row ? dynamic_cast<const drPart_s*>(row->record.get()) : nullptr)
        return {part->model, part->view, row->type, row->id};
    const auto* grid = row ? dynamic_cast<const drGrid_s*>(row->record.get()) : nullptr;
    return grid ? Shown_t{grid->model, grid->view, row->type, row->id} : Shown_t{};
}

// Keeps the index of shown objects in step with single changes. A new row has zeros as its key
// before, a deleted one zeros after; such a key may enter the set, but Shown() turns object 0 away
// before it searches.
void DrawingDb_c::OnChange(const Change_s& change) {
    if (change.type != GR_O_DRAWING_PART && change.type != GR_O_DRAWING_PART_WELD && change.type != GR_O_GRID) return;
    const Shown_t before = ShownAs(change.before), after = ShownAs(change.after);
    // A change that leaves object, view, type and id alone, such as one of another field, does not
    // raise shownRevision.
    if (before == after) return;
    shownRevision = nextShownRevision();
    // Until Shown() has been asked there is no index to correct; it will then be built from the
    // whole store.
    if (!areShownKnown) return;
    shown.erase(before);
    shown.insert(after);
}

// After a reload the single changes are not known, so the index is dropped and built anew at the
// next question.
void DrawingDb_c::OnReload() {
    shownRevision = nextShownRevision();
    areShownKnown = false;
}

// Id of a row that shows the model object in the view, or 0. With several, the lowest type and
// then the lowest id wins: of {50, 3, t, 812} and {50, 3, t, 900}, object 50 in world 3 gives 812.
int DrawingDb_c::Shown(int modelObject, int world) const {
    if (!modelObject) return 0;
    if (!std::exchange(areShownKnown, true)) {
        shown.clear();
        for (const int type : {GR_O_DRAWING_PART, GR_O_DRAWING_PART_WELD, GR_O_GRID})
            for (const int id : store.Ids(type)) shown.insert(ShownAs(store.Find(id)));
    }
    // Zeros for type and id sort before real rows of the same object and view, so the search lands
    // on the first of them or on a foreign key, which the comparison below rejects.
    const auto first = shown.lower_bound({modelObject, world, 0, 0});
    return first != shown.end() && (*first)[0] == modelObject && (*first)[1] == world ? first->back() : 0;
}

// True if another mark in the same view has taken in this mark's object. The mark itself does not
// count: if it is the only one listed, 1 > 1 is false; with a second one, 2 > 1 is true.
bool DrawingDb_c::IsMerged(const drMark_s& mark) const {
    if (mergedRevision != store.Revision()) {
        merged.clear();
        for (const int id : store.Ids(GR_O_MARK))
            if (const auto* other = store.Get<drMark_s>(id))
                for (const int object : other->merged) merged[{other->view, object}].insert(id);
        mergedRevision = store.Revision();
    }
    const auto found = merged.find({mark.view, mark.model});
    return found != merged.end() && found->second.size() > found->second.count(mark.id);
}

// The first drawing record in the store; 0 means that there is none, by which OpenDrawing
// recognises a file without a drawing.
int DrawingDb_c::PropertiesId() const {
    const std::vector<int> ids = store.Ids(GR_O_DRAWING);
    return ids.empty() ? 0 : ids.front();
}

// Gives a copy, with default values if no record is stored, so callers need not test for null.
drDrawing_s DrawingDb_c::Properties() const {
    const auto* stored = store.Get<drDrawing_s>(PropertiesId());
    return stored ? *stored : drDrawing_s();
}

void DrawingDb_c::OnCommit(std::span<const Change_s> changes, Reason_e reason) {
    // Once false, this stays false until SaveDrawing sets it again. Changes to the drawing record,
    // the sheet or stored texts do not count. SaveDrawing passes the former snapshot on only while
    // it is true.
    areViewsAsSaved = areViewsAsSaved && std::ranges::all_of(changes, [](const Change_s& change) {
                          return change.type == GR_O_DRAWING || change.type == GR_O_SHEET || change.type == drStoredText_s().type;
                      });
    if (state().notifyModel && IsShown())
        for (const Change_s& change : changes) state().notifyModel(change.id, change.type);
    // A missing row counts as scale 0, so a view that is added or deleted with a scale other than
    // 0 is a change of scale too.
    const auto scaleOf = [](const auto* view) { return view ? static_cast<const drView_s&>(*view->record).scale : 0; };
    const bool haveScalesChanged = IsShown() && std::ranges::any_of(changes, [&](const Change_s& change) {
                                       return change.type == GR_O_DRAWING_VIEWS && scaleOf(change.before) != scaleOf(change.after);
                                   });
    if (haveScalesChanged)  // the title block tells them
        for (const int sheet : store.Ids(GR_O_SHEET)) all().PostEvent(GR_E_PROPERTIES, 0, sheet, 0, GR_O_SHEET);
    // What follows is for undo and redo. Rows that exist afterwards get the update event of their
    // type; those that are gone lose their presentation at once.
    if (reason == Reason_e::Change || reason == Reason_e::Commit) return;
    // Undone: nobody has posted events for these.
    for (const Change_s& change : changes)
        if (change.after)
            all().PostEvent(all().GetUpdateCode(change.type), 0, change.id, 0, change.type);
        else
            erasePresentation(*this, change.id);
}

// The store that drawing code works on: that of the current drawing, or the common one for
// drawings while none is current.
Store_c& objects() { return state().current ? state().current->store : model::store::Db(model::store::DB_DRAWINGS); }

// Finds the open drawing that holds an object, or null. The current one is asked first; as ids are
// unique across drawings, the order affects only the speed.
DrawingDb_c* owner(int id) {
    State_s& s = state();
    if (s.current && s.current->store.Find(id)) return s.current;
    for (const auto& db : s.open)
        if (db->store.Find(id)) return db.get();
    return nullptr;
}

void deleteWorld(DrawingDb_c& db) {  // in which it was drawn in the background
    // Another hidden copy of the same drawing uses the same world, which must then stay until the
    // last of them is closed.
    const auto isOther = [&](const auto& open) { return open.get() != &db && open->drawing == db.drawing && !open->IsShown(); };
    if (std::ranges::any_of(state().open, isOther)) return;
    // The world's name is asked for the current drawing, so db takes that place for this one call.
    // Setting the pointer directly leaves the virtual database and the name key alone.
    DrawingDb_c* const current = std::exchange(state().current, &db);
    const std::string name = all().GetDrawingWorldName();
    state().current = current;
    dxw_deleteworld(dxw_findworld(name.c_str()));
}

// Takes a drawing out of everything that refers to it and then destroys it. Null is allowed. The
// name key in the state stays; callers that go on with another drawing use makeCurrent.
void close(DrawingDb_c* db) {
    State_s& s = state();
    if (!db) return;
    forgetViewSolids(*db);
    // The loop runs over a copy of drawn, so it stays valid if erasing a presentation removes its
    // entry there.
    if (s.drawer)
        for (const auto& [id, world] : std::map(db->drawn)) erasePresentation(*db, id);
    for (const auto& [world, group] : db->groups) dxw_deletesegmentgroup(group, 0);
    if (!db->groups.empty() && !db->IsShown()) deleteWorld(*db);
    // The virtual database must not go on naming a drawing that is about to vanish.
    if (dbv::GetVirtualDatabase() == db->name) dbv::SetVirtualDatabase("Model");
    dbv::DetachJournal(db->name);
    if (s.current == db) s.current = nullptr;
    if (s.editor == db) s.editor = nullptr;
    // All these lists hold plain pointers, so they are cleared before the last line frees the
    // drawing. A handle set aside for it disappears as well, and restoring that handle then does
    // nothing.
    std::erase(s.before, db);
    std::erase_if(s.aside, [db](const auto& entry) { return entry.second == db; });
    std::erase_if(s.open, [db](const auto& open) { return open.get() == db; });
}

// Sets the pointer, the name key and the virtual database together. Null leads back to the model
// with an empty name.
void makeCurrent(DrawingDb_c* db) {
    state().current = db;
    state().name = db ? db->name : "";
    dbv::SetVirtualDatabase(db ? db->name : "Model");
}

namespace {

struct Access_s {
    std::string virtualDatabase;
    int database;
};
// One entry for each EnterDatabase that succeeded, the innermost last; this is what lets the
// brackets nest.
std::vector<Access_s>& accesses() {
    static std::vector<Access_s> stack;
    return stack;
}

}  // namespace

// The model-access bracket ------------------------------------------------------------------------------------------------------------

bool DrawingDatabase_i::EnterDatabase(const char* name) {
    // A null or empty name means the model.
    const std::string wanted = name && *name ? name : "Model";
    // Both settings are read before the switch, since LeaveDatabase has to bring back exactly
    // these.
    const Access_s before{dbv::GetVirtualDatabase(), model::store::CurrentDb()};
    // On failure nothing has been pushed, so a LeaveDatabase after it would end the bracket of an
    // outer caller.
    if (wanted != before.virtualDatabase && dbv::SetVirtualDatabase(wanted).empty()) return false;  // no such database
    accesses().push_back(before);
    // The model also needs its own store selected; for other names the selected store stays as it
    // is.
    if (wanted == "Model") model::store::SelectDb(model::store::DB_MODEL);
    return true;
}

void DrawingDatabase_i::LeaveDatabase() {
    if (!qzAssert(!accesses().empty(), "LeaveDatabase without EnterDatabase")) return;
    dbv::SetVirtualDatabase(accesses().back().virtualDatabase);
    model::store::SelectDb(accesses().back().database);
    accesses().pop_back();
}

std::string DrawingDatabase_i::GetCurrentDatabaseName() { return dbv::GetVirtualDatabase(); }

// The current drawing -----------------------------------------------------------------------------------------------------------------

int DrawingDatabase_i::GetActiveDrawingId() { return state().current ? state().current->drawing : 0; }
bool DrawingDatabase_i::gr_get_drawing_visibility() { return state().editor; }
std::string DrawingDatabase_i::GetDrawingDatabaseName() { return state().name; }

void DrawingDatabase_i::SetDrawingDatabaseName(const std::string& nameKey) {
    State_s& s = state();
    // The name is kept even if no such drawing is open, since NewDrawingDatabase takes its key
    // from it.
    s.name = nameKey;
    const auto open = std::ranges::find(s.open, nameKey, &DrawingDb_c::name);
    // An open drawing of that name becomes current. An empty name that matches none releases the
    // current drawing, unless it is the editor's.
    if (open != s.open.end())
        makeCurrent(open->get());
    else if (nameKey.empty() && s.current && s.current != s.editor)
        makeCurrent(nullptr);
}

bool DrawingDatabase_i::SaveDrawingDatabaseHandle(int& handle) {
    State_s& s = state();
    // Handles count upwards and are not reused. Pointer and name are kept apart, because the name
    // may have been set without a drawing to match; the pointer may be null.
    handle = ++s.lastHandle;
    s.aside[handle] = s.current;
    s.asideNames[handle] = s.name;
    return true;
}

bool DrawingDatabase_i::NewDrawingDatabase() {
    State_s& s = state();
    // List entry 0 marks a working database; SaveDrawing never matches it. The virtual database is
    // not switched here.
    s.open.push_back(std::make_unique<DrawingDb_c>(s.name, 0, OPEN_WITHOUT_PRESENTATION));
    s.current = s.open.back().get();
    return true;
}

void DrawingDatabase_i::CloseDrawingDatabase() {
    // The editor's drawing is closed only through CloseDrawing or when OpenDrawing replaces it.
    if (state().current != state().editor) close(state().current);
}

void DrawingDatabase_i::RestoreDrawingDatabaseHandle(int handle) {
    State_s& s = state();
    const auto saved = s.aside.find(handle);
    if (saved == s.aside.end()) return;
    // makeCurrent overwrites the name, so the saved one is put back after it. The handle is used
    // up by this.
    makeCurrent(saved->second);
    s.name = s.asideNames[handle];
    s.asideNames.erase(handle);
    s.aside.erase(saved);
    NotifyDrawingDatabaseRestored();
}

// Open --------------------------------------------------------------------------------------------------------------------------------

std::string drawingsFolder() {
    // Empty if there is no model folder. The last empty path element leaves a separator at the
    // end, so that file names can be appended directly.
    const std::string model = db_get_project_directory_name();
    return model.empty() ? std::string() : (fs::path(model) / "drawings" / "").string();
}

static std::shared_ptr<const model::store::Record_s> writeUnstored();

// Loads the file into a store that nobody else knows yet, so up to the cancel check a failure
// leaves the open drawings as they were. Only then does it become current, get its journal and be
// drawn.
bool DrawingDatabase_i::OpenDrawing(int drawing, int mode, DrawingOpenFeedback_i* feedback) {
    State_s& s = state();
    db_drawing_c_tag entry;
    if (!ReadDrawingEntry(drawing, entry) || drawingsFolder().empty()) return false;
    const bool forEditor = mode == OPEN_EDITOR;
    if (forEditor && HasUnsavedChanges()) return false;                                     // the caller asks the user first
    if (mode == OPEN_BACKGROUND && s.editor && s.editor->drawing == drawing) return false;  // two writers would undo each other's work

    auto db = std::make_unique<DrawingDb_c>(entry.key, drawing, mode);
    const std::string path = drawingsFolder() + entry.file;
    // A name that is not a plain file name is not loaded; the store stays empty and the check
    // below reports it.
    const model::store::LoadResult_s loaded = !tool_is_valid_filename(entry.file) ? model::store::LoadResult_s{} : db->store.Load(path);
    if (!loaded || !db->PropertiesId()) {
        const std::string why = loaded ? "it holds no drawing" : loaded.error;
        logPrintf(2, "Error: drawing %s: %s cannot be read: %s\n", entry.key.c_str(), path.c_str(), why.c_str());
        if (feedback) feedback->ShowMessage("file_cannot_be_read", path);
        std::error_code error;
        // exists() answers false both for a missing file and for a disk that cannot be asked; only
        // without an error is the file known to be gone, and only then is the entry marked.
        if (entry.file.empty() || (!fs::exists(path, error) && !error))  // a share that is away comes back
            changeEntryQuietly(drawing, [](db_drawing_c_tag& e) { setChange(e, CHANGE_ALL_DELETED); });
        return false;
    }
    if (feedback && feedback->IsCancelled()) return false;
    // The former drawing goes only now that the new one has been read.
    if (forEditor) close(s.editor);
    // Anchoring may change the store. Committing and then clearing the journal keeps that from
    // being a step to undo, and MarkSaved keeps a freshly opened drawing from counting as changed.
    anchorViews(*db);
    db->store.Journal().Commit();
    db->store.Journal().Clear();
    db->store.MarkSaved();

    DrawingDb_c* opened = db.get();
    s.open.push_back(std::move(db));
    // CloseBackgroundDrawing returns to this one. Background drawings nest, and the entry is null
    // if nothing was current.
    if (!forEditor) s.before.push_back(s.current);
    if (mode != OPEN_WITHOUT_PRESENTATION || forEditor) dbv::AttachJournal(entry.key, std::make_unique<UndoOfDrawing_c>(opened->store));
    makeCurrent(opened);
    if (forEditor) {
        s.editor = opened;
        beginUpdates();
        model::SetUnstoredWorkWriter(writeUnstored);
    }
    opened->told = movedLabels(*opened);
    all().PostEvent(GR_E_NEW_DRAWING, 0, 0, 0, GR_O_NEW_DRAWING);
    if (mode != OPEN_WITHOUT_PRESENTATION && s.drawer) {
        const std::vector<int> ids = opened->store.Ids();
        redraw({ids.begin(), ids.end()});
    }
    // In the background the drawing before becomes current again; for the editor nothing stays
    // open, as its former drawing has been closed above.
    if (areLinesCutShort(*opened)) {  // the user has cancelled
        if (!forEditor) {
            CloseBackgroundDrawing();
            return false;
        }
        close(opened);
        makeCurrent(nullptr);
        return false;
    }
    // The listeners are copied, so one of them may add or remove listeners while the loop runs.
    if (forEditor)
        for (const auto& listener : std::vector(s.loaded)) listener();
    return true;
}

void DrawingDatabase_i::CloseBackgroundDrawing() {
    State_s& s = state();
    // Does nothing if the current drawing is the editor's or if no background opening is left to
    // return from.
    if (!s.current || s.current == s.editor || s.before.empty()) return;
    DrawingDb_c* before = s.before.back();
    s.before.pop_back();
    close(s.current);
    makeCurrent(before);
    NotifyDrawingRestored();
}

void DrawingDatabase_i::AfterBackgroundOpen() {}

bool DrawingDatabase_i::CloseDrawing(const std::string& action, bool isSaveReported) {
    State_s& s = state();
    if (!s.editor) return true;
    if (action == "cancel") return false;
    // Kept in a variable, because the drawing is gone when the reports after close() need its
    // number.
    const int drawing = s.editor->drawing;
    if (action == "save" || action == "freeze") {
        // Events still waiting are dispatched with the editor's drawing current, so that what they
        // change gets into the file. If saving fails, the drawing stays open.
        makeCurrent(s.editor);
        FinishPendingEdits();
        if (!SaveDrawing(drawing)) return false;
        if (isSaveReported) ReserveDrawing(drawing, model::DRAWING_SAVED);
        // The present lock is kept: with 1 for locked and 2 for frozen, a locked drawing ends up
        // with 3.
        if (action == "freeze") SetDrawingLocks(drawing, LOCK_FROZEN | lockOf(drawing));
    } else if (action != "no" && action != "do_not_save") {
        logPrintf(2, "Error: unknown way to close a drawing: %s\n", action.c_str());
        return false;
    }
    close(s.editor);
    makeCurrent(nullptr);
    ReserveDrawing(drawing, model::DRAWING_CLOSED);
    for (const auto& listener : std::vector(s.closed)) listener();
    return true;
}

void DrawingDatabase_i::FinishPendingEdits(int) { all().DispatchEvents(); }
void DrawingDatabase_i::FlushEdits() {
    if (state().current) state().current->store.Journal().Commit();
}
bool DrawingDatabase_i::HasUnsavedChanges() { return state().editor && state().editor->store.HasUnsavedChanges(); }
bool DrawingDatabase_i::ReserveDrawing(int drawing, int mode) {
    return model::ReportDrawing(GetDatabaseNameOfDrawing(drawing), static_cast<model::DrawingReport_e>(mode), drawing);
}

// Save --------------------------------------------------------------------------------------------------------------------------------

namespace {

// The number behind the highest one in use, on the disk or in the list: a file that somebody still refers to is never written again.
std::string nextFile() {
    // Highest number given so far. Folder and list are searched again only when the folder or the
    // count of opened models changes.
    static long long last = 0;
    static std::pair<std::string, int> counted;  // folder and model; they are looked through once
    const std::string folder = drawingsFolder();
    std::error_code error;
    if (const std::pair now(folder, modelsOpened()); std::exchange(counted, now) != now) {
        last = 0;
        const auto look = [](const std::string& name) {
            // A letter, ten digits and three characters of ending make 14. Reading stops at the
            // dot: D0000000042.dg gives 42, so the next file is D0000000043.dg.
            if (name.size() == 14 && name[0] == 'D' && name.ends_with(".dg")) last = std::max(last, std::atoll(name.c_str() + 1));
        };
        for (const auto& file : fs::directory_iterator(folder, error)) look(file.path().filename().string());
        // Entries count too, since a file they name may be missing from the folder.
        for (const int id : model().Ids(DB_DRAWING))
            if (const auto* entry = model().Get<db_drawing_c_tag>(id)) look(entry->file);
    }
    char name[32];
    // Skips numbers whose files have appeared since the search.
    do std::snprintf(name, sizeof name, "D%010lld.dg", ++last);
    while (fs::exists(folder + name, error));
    return name;
}

}  // namespace

// Writes the store to a new file and returns its name, or an empty string on failure. The list
// entry is left alone; until the caller puts the name there, the list still leads to the former
// file.
std::string saveContent(DrawingDb_c& db) {
    const std::string folder = drawingsFolder();
    if (folder.empty()) return {};
    std::error_code error;
    fs::create_directories(folder, error);
    const std::string file = nextFile();
    const model::store::SaveResult_s saved = db.store.Save(folder + file);
    if (!saved) {
        logPrintf(2, "Error: drawing %s cannot be saved: %s\n", db.name.c_str(), saved.error.c_str());
        return {};
    }
    return file;
}

// What the editor holds, for an autosave: in a file of its own, which nobody but the autosaved list of drawings knows.
static std::shared_ptr<const model::store::Record_s> writeUnstored() {
    const DrawingDb_c* const editor = state().editor;
    // Without a drawing in the editor, unsaved changes or a list entry there is nothing to add.
    // The entry is copied below, so the real list keeps its file, and the drawing is not marked as
    // saved.
    const auto* listed = editor && all().HasUnsavedChanges() ? model().Get<db_drawing_c_tag>(editor->drawing) : nullptr;
    const std::string file = listed ? saveContent(*state().editor) : std::string();
    if (file.empty()) return nullptr;
    auto entry = std::make_shared<db_drawing_c_tag>(*listed);
    entry->file = file;
    return entry;
}

bool DrawingDatabase_i::SaveDrawing(int drawing, int how) {
    State_s& s = state();
    // Number 0 is excluded, as it would match working databases.
    const auto open = std::ranges::find_if(s.open, [&](const auto& db) { return db->drawing == drawing && drawing; });
    if (open == s.open.end() || (*open)->mode == OPEN_READ_ONLY) return false;
    DrawingDb_c& db = **open;
    const auto* listed = model().Get<db_drawing_c_tag>(drawing);
    // Both are asked before the steps below change the drawing; the choice of what to note in the
    // entry depends on the state before saving.
    const bool wasRight = listed && isRight(db, *listed), wasListed = isAsListed(db);
    anchorViews(db);
    db.store.Journal().Commit();
    const std::string before = listed && wasRight && db.areViewsAsSaved ? snapshotFile(listed->file) : "";
    std::string file = saveContent(db);
    // If the views cannot simply be handed over, the content is written once more under a new
    // number, and the entry gets that later file.
    if (!file.empty() && !handOverMovedViews(db)) file = saveContent(db);
    if (file.empty()) return false;
    // Read again, since the list may have changed in the steps between and the earlier pointer
    // need not hold.
    listed = model().Get<db_drawing_c_tag>(drawing);

    Ids_t shown = shownObjects(db);
    std::erase_if(shown, [](int id) { return !model().Find(id); });  // deleted since the drawing was made
    const drSheet_s sheet = sheetOf(db);
    const int object = db.Properties().object;
    // Worked out before the entry is rewritten. The name follows the object only if the entry was
    // named after it and the drawing now bears the object's name.
    const bool isNamedAfter = listed && isNamedAfterObject(model(), drawing, listed->name);
    const std::string objectsName = nameOfObject(model(), object);
    const model::store::Value_t noted = db.store.Meta(nameBeforeLevelMoved, std::string());
    const std::string formerName = std::holds_alternative<std::string>(noted) ? std::get<std::string>(noted) : std::string();
    // The drawing's object must exist, while the listed one is gone or has this one as its
    // successor.
    const bool isPassedOn =
        listed && model().Find(object) && (!model().Find(listed->object) || successorOf(*listed) == object);  // to another one of its mark
    const bool changed = changeEntryQuietly(drawing, [&](db_drawing_c_tag& entry) {
        entry.file = file;
        entry.width = sheet.width;
        entry.height = sheet.height;
        entry.layout = sheet.layout;
        entry.objects = shown;
        if (isPassedOn) entry.object = object;
        if (isNamedAfter && db.Properties().name == objectsName) entry.name = objectsName;
        if (!formerName.empty() && entry.name == formerName) entry.name = db.Properties().name;
        if (wasRight && !wasListed) setChange(entry, CHANGE_UPDATED);
        // A drawing that was right has its present content noted. Otherwise a new object is noted
        // as passed on, and if neither applies, a difference from the list is noted as taken back.
        if (wasRight)
            noteShown(db);  // it may have other views now
        else if (isPassedOn)
            notePassed(db);
        else if (!wasListed)
            noteTakenBack(db, entry);
        // Only a save by the user sets the date and the edited flag; an issued drawing is also
        // flagged as changed after issue.
        if (how == 1) {
            today(entry.modified);
            noteSeen(entry);
            entry.bits |= STATUS_EDITED;
            if (entry.issue & STATUS_ISSUED) entry.issue |= STATUS_CHANGED_AFTER_ISSUE;
        }
    });
    // Without the entry the new file is not in use, so the drawing goes on counting as unsaved.
    if (!changed) return false;
    db.store.MarkSaved();
    if (how == 1 && s.settings.createSnapshot) writeSnapshot(db, snapshotFile(file), before);
    // From here on, changes to views are measured against this save.
    db.areViewsAsSaved = true;
    return true;
}

// The editor --------------------------------------------------------------------------------------------------------------------------

int DrawingDatabase_i::GetEditorMode() { return state().editorMode; }
void DrawingDatabase_i::SetEditorMode(int mode) {
    // Values outside 1 to 3 are ignored and the former mode stays.
    if (mode >= 1 && mode <= 3) state().editorMode = mode;
}
int DrawingDatabase_i::ExchangeEditorState(int value) { return std::exchange(state().editorState, value); }
DrawingEditorSettings_s& DrawingDatabase_i::EditorSettings() { return state().settings; }
void DrawingDatabase_i::EnterEditor() {
    state().editorState = 1;
    for (const auto& listener : std::vector(state().opened)) listener();
}
void DrawingDatabase_i::LeaveEditor() { state().editorState = 0; }
void DrawingDatabase_i::PrepareEditor() {}
void DrawingDatabase_i::AfterLoad() { all().DispatchEvents(); }
int DrawingDatabase_i::AfterOpen() { return state().editor ? state().editor->drawing : 0; }
void DrawingDatabase_i::NotifyDrawingRestored() { NotifyDrawingDatabaseRestored(); }
void DrawingDatabase_i::NotifyDrawingDatabaseRestored() {
    // The working view belongs to the drawing, so it is set again whenever another one becomes
    // current this way.
    if (state().current) all().SetWorkingView(state().current->workingView);
}

}  // namespace drawings
