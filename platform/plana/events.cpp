/*
 * Collects events, delivers them in rounds and redraws what they touch, and keeps drawings in step
 * with numbering, undo and changes of the model. Posted events pass the modes of the open scopes,
 * which may drop or hold them, and wait in one queue until DispatchEvents empties it.
 * RefreshDrawingsAfterChange delivers, commits the journal and delivers again. After a numbering,
 * followObjects compares each drawing with the mark of its object and passes it on, marks it as
 * changed or gives its name up. The messages at the end are kept for the log files.
 */
#include "plana/events.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "corpa/records/part.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "os/path.h"
#include "os/text.h"
#include "plana/list.h"
#include "plana/making/grid_labels.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/step_names.h"
#include "plana/trees/tree.h"
#include "plana/visits.h"

namespace drawings {

namespace {

// Handlers may post events while others are delivered; this bound ends a chain that would go on
// for ever.
constexpr int mostRounds = 1000;

// The event owns its data, but a copy shares the pointer, so just one of the copies may be freed.
struct Event_s {
    int code, origin, object, view, type;
    void* data;
    EventDataOps_s ops;

    // Without a function of its own the data must come from malloc. The pointer is cleared, so a
    // second call on the same event does nothing.
    void Free() {
        if (!data) return;
        if (ops.free)
            ops.free(&data);
        else
            std::free(data);
        data = nullptr;
    }
};

class Events_c {  // in the order of their first posting
public:
    bool IsEmpty() const { return events.empty(); }
    // The keys hold positions in the vector that is handed out, so they go with it. The caller now
    // has to free the events.
    std::vector<Event_s> Take() {
        byKey.clear();
        return std::exchange(events, {});
    }
    // Events are equal when code, object, view and type agree and compare, if there is one,
    // returns 0. The origin does not count. The fresh event is either queued or freed here, so the
    // caller must not use its data afterwards.
    void Add(Event_s fresh) {  // an equal one that waits takes it in
        std::vector<size_t>& equals = byKey[{fresh.code, fresh.object, fresh.view, fresh.type}];
        for (const size_t i : equals)
            if (Event_s& queued = events[i]; !fresh.ops.compare || fresh.ops.compare(fresh.data, queued.data) == 0) {
                if (fresh.ops.merge) {
                    fresh.ops.merge(&fresh.data, &queued.data);
                } else if (fresh.data) {  // the newest data count
                    // After the old data are freed the swap leaves null in the fresh event, so
                    // freeing that one below does no harm. The functions move along with the data
                    // they belong to. A fresh event without data leaves the old data in place.
                    queued.Free();
                    std::swap(queued.data, fresh.data);
                    queued.ops = fresh.ops;
                }
                // The first origin that is not 0 stays; collect reads it for GR_E_NEIGHBOURS.
                if (!queued.origin) queued.origin = fresh.origin;
                return fresh.Free();
            }
        equals.push_back(events.size());
        events.push_back(fresh);
    }

private:
    std::vector<Event_s> events;
    // Positions in events by code, object, view and type. They hold because events are only
    // appended until Take empties both.
    std::map<std::array<int, 4>, std::vector<size_t>> byKey;
};

// The state that posting and delivering share. Scopes nest, the last one being the innermost.
struct Queue_s {
    Events_c events;
    struct Scope_s {
        std::map<std::pair<int, int>, int> modes;  // (type, code) → mode; type 0: any
        Events_c held;                             // of mode 8
    };
    std::vector<Scope_s> scopes;
    bool delivering = false;

    // Within a scope the exact type goes before type 0, but any entry of an inner scope beats
    // those further out: an inner (0, code) with mode 2 wins over an outer (type, code) with mode
    // 8. Without an entry the mode is 0.
    int ModeOf(int type, int code) const {  // the innermost scope that knows it decides
        for (auto scope = scopes.rbegin(); scope != scopes.rend(); ++scope)
            for (const int of : {type, 0})
                if (const auto found = scope->modes.find({of, code}); found != scope->modes.end()) return found->second;
        return 0;
    }
};

Queue_s& queue() {
    static Queue_s queue;
    return queue;
}

void post(Event_s event) {
    Queue_s& q = queue();
    const int mode = q.ModeOf(event.type, event.code);
    // Mode 2 drops the event, whose data must still be freed. Mode 8 holds it in the innermost
    // scope, even if an outer one set the mode; there is a scope then, since modes come from
    // nowhere else. Other modes let it into the queue.
    if (mode == 2) return event.Free();
    (mode == 8 ? q.scopes.back().held : q.events).Add(event);
}

// What an event means for the objects of a drawing.
void collect(const Event_s& event, std::set<int>& redrawn) {
    const auto inView = [&](int view) {
        for (const int id : all().GetObjectIds(0, view)) redrawn.insert(id);
    };
    // The codes of the switch count for views only. For other types -1 leads past the cases to the
    // general rules below.
    switch (event.type == GR_O_DRAWING_VIEWS ? event.code : -1) {
        case GR_E_VIEW_FRAME:
        case GR_E_VIEW_LABELS:
            if (event.object)
                redrawn.insert(event.object);
            else
                for (const int id : all().GetObjectIds(GR_O_DRAWING_VIEWS)) redrawn.insert(id);
            return;
        // Views are arranged again only if this one had room before, is not fixed and has none
        // now, so views that overlapped already stay where they are.
        case GR_E_NEIGHBOURS: {
            followSettings(event.object);
            const drView_s* view = state().current->ViewById(event.object);
            const bool hadRoom = event.origin || (view && view->view_type == GR_V_3D);  // then it has been turned
            if (view && hadRoom && !view->fixed && !viewsHaveRoom(event.object))
                arrangeViews(state().current->Properties(), false, event.object);
            return;
        }
        case GR_E_VIEW_CONTENT:
        case GR_E_VIEW_BOX:
        case GR_E_VIEW_INSERTED:
            for (const int id : all().GetObjectIds(GR_O_DRAWING_VIEWS)) redrawn.insert(id);  // titles tell scales where there are several
            // Without an object the event stands for all views, and the contents of each are
            // redrawn.
            for (const int id : event.object ? Ids_t{event.object} : all().GetObjectIds(GR_O_DRAWING_VIEWS)) {
                redrawn.insert(id);
                inView(all().GetWorldOfView(id));
            }
            return;
    }
    if (event.type == GR_O_NEW_DRAWING) return;
    if (event.object) redrawn.insert(event.object);
    // Labels that meet depend on each other, so a change of one grid line redraws the lines of its
    // view whose labels touch it.
    if (const auto* line = state().current->store.Get<drGridLine_s>(event.object))  // the stroke of a label begins behind the one before it
        for (const int id : all().GetObjectIds(GR_O_GRID_LINE, line->view))
            if (const auto* other = state().current->store.Get<drGridLine_s>(id); other && doLabelsMeet(*line, *other)) redrawn.insert(id);
    if (event.type == GR_O_DIMENSION) orderSet(all().GetDimensionSetOf(event.object));  // its look may be another one
    // A mere change of properties does not reach the objects that depend on the part.
    if (event.type != GR_O_DRAWING_PART || event.code == GR_E_PROPERTIES) return;
    for (const int id : all().GetRelatedObjects(event.object)) redrawn.insert(id);  // marks and dimensions follow their part
    const auto* part = state().current->store.Get<drPart_s>(event.object);
    // Chamfers refer to the part in the model and have drawing objects of their own, which are
    // looked up in the same view.
    for (const int id : part && part->kind == GR_K_PART ? model().Referrers(part->model) : Ids_t())
        if (const int chamfer = model().Get<db_chamfer_s>(id) ? all().GetDrawingObjectOf(id, part->view) : 0) redrawn.insert(chamfer);
}

}  // namespace

// Without functions all events with the same key count as equal, the newest data replace the older
// ones, and std::free releases them.
void DrawingEvents_i::PostEvent(int code, int origin, int object, int view, int type, void* data) {
    post({code, origin, object, view, type, data, {}});
}

void DrawingEvents_i::PostEvent(int code, int origin, int object, int view, int type, void* data, const EventDataOps_s& ops) {
    post({code, origin, object, view, type, data, ops});
}

// Delivers until nothing waits. Each round takes the whole queue, so what handlers post meanwhile
// comes in the next round.
void DrawingEvents_i::DispatchEvents() {
    Queue_s& q = queue();
    if (q.delivering) return;  // the call that is at it goes on until the queue is empty
    const struct Delivery_s {  // ends also when a plug-in throws
        bool& isUnderWay;
        explicit Delivery_s(bool& flag) : isUnderWay(flag) { isUnderWay = true; }
        ~Delivery_s() { isUnderWay = false; }
    } delivery(q.delivering);
    std::set<int> redrawn;
    bool havePartsChanged = false, arePluginsTold = false;
    for (int round = 0; !q.events.IsEmpty(); ++round) {
        // When the bound is reached, the events still waiting are freed without being delivered.
        if (!qzAssert(round < mostRounds, "events post each other without end")) {
            for (Event_s& event : q.events.Take()) event.Free();
            break;
        }
        for (Event_s& event : q.events.Take()) {
            // Events of model views and plug-ins go out even when no drawing is open; the others
            // need a current one.
            if (event.type == GR_O_MODEL_VIEW)
                callbacks().DispatchViewMessage(event.code, event.origin, event.object, event.view, event.data);
            else if (event.type == GR_O_PLUGIN && event.code == GR_E_RUN_PLUGIN)
                callbacks().UpdatePluginObjects(event.object);
            else if (state().current)
                collect(event, redrawn);
            // Stays set over the rounds, because the plug-ins are told only once the queue has run
            // empty.
            havePartsChanged |= state().current && event.type == GR_O_DRAWING_PART;
            event.Free();
        }
        // Waiting for an empty queue draws an object once, however many events named it. The set
        // is emptied before the call, so ids of later rounds start a new one.
        if (q.events.IsEmpty() && !redrawn.empty()) redraw(std::exchange(redrawn, {}));      // may post again
        if (q.events.IsEmpty() && havePartsChanged && !std::exchange(arePluginsTold, true))  // once: plug-ins may change parts themselves
            callbacks().UpdatePluginObjectsNow();
    }
}

// The first delivery comes before the commit, so changes that handlers make belong to the same
// step. The second takes care of what the commit may have posted. Within a scope nothing is
// committed.
void DrawingEvents_i::RefreshDrawingsAfterChange() {
    DispatchEvents();
    if (!IsCommitDeferred() && state().current) {
        model::store::Journal_c& journal = state().current->store.Journal();
        if (journal.HasOpenChanges()) journal.Commit(TakeStepName());
        DispatchEvents();
    }
    if (state().editor && !state().batch) callbacks().RedrawDrawingWindow();
}

// Any open scope defers the commit, whatever its modes are.
bool DrawingEvents_i::IsCommitDeferred() { return !queue().scopes.empty(); }

void DrawingEvents_i::BeginEventScope() { queue().scopes.emplace_back(); }
void DrawingEvents_i::SetEventMode(int code, int mode) { SetEventMode(0, code, mode); }

// The mode belongs to the innermost scope and ends with it.
void DrawingEvents_i::SetEventMode(int type, int code, int mode) {
    if (qzAssert(!queue().scopes.empty(), "SetEventMode outside of a scope")) queue().scopes.back().modes[{type, code}] = mode;
}

// Held events are taken out before the scope is destroyed and posted after it is gone, so the
// scopes around it decide anew: an outer mode 2 still drops them, an outer mode 8 holds them
// further.
void DrawingEvents_i::EndEventScope() {
    Queue_s& q = queue();
    if (!qzAssert(!q.scopes.empty(), "EndEventScope without BeginEventScope")) return;
    const std::vector<Event_s> held = q.scopes.back().held.Take();
    q.scopes.pop_back();
    for (const Event_s& event : held) post(event);
}

int DrawingEvents_i::GetUpdateCode(int type) {
    switch (type) {
        case GR_O_DRAWING_VIEWS: return GR_E_VIEW_CONTENT;
        case GR_O_DRAWING: return GR_E_PROPERTIES;
        default: return GR_E_REBUILD;
    }
}

// Numbering ---------------------------------------------------------------------------------------------------------------------------

void DrawingEvents_i::RunAfterNumbering(std::function<void()> action) {
    if (action) state().afterNumbering.push_back(std::move(action));
}

// Drops the waiting actions without running them and returns how many there were.
int DrawingEvents_i::NumberingCancelled() { return static_cast<int>(std::exchange(state().afterNumbering, {}).size()); }

namespace {

// Both "B [P/7]" as sheet 1 and "B [P/7 - 2]" as sheet 2 give "B [P/7", so sheets of one mark
// compare equal. The end is cut by length alone, so the key has to end with its sheet.
std::string nameOfFirstSheet(const db_drawing_c_tag& entry) {  // without its bracket
    const std::string sheet = entry.sheet > 1 ? " - " + std::to_string(entry.sheet) + "]" : "]";
    return entry.key.substr(0, entry.key.size() - sheet.size());
}

// The mark in its name is that of other objects now, whose drawings get the name with their next update.
void giveNameUp(int drawing, const db_drawing_c_tag& entry) {
    const std::string mark = nameOfFirstSheet(entry);
    // The search begins behind its own sheet and not below 2: sheet 1 tries " - 2]", then " - 3]",
    // until a name is free.
    int next = entry.sheet + 1;
    const auto name = [&] { return mark + " - " + std::to_string(std::max(next, 2)) + "]"; };
    while (all().FindDrawing(name())) ++next;
    FollowMark(drawing, name(), entry.kind);
}

// What has got the mark of another drawing that stays, or of one that comes to it first, is shown there. This one goes on with what has its
// own mark now.
void leaveToOthers() {
    const auto isOnItsWay = [](const db_drawing_c_tag& entry) { return (entry.bits & STATUS_MARK_CHANGED) != 0; };
    // Another drawing counts if it has the name and keeps it, or if it is on its way to the name
    // from a different mark. Sheets that come from the same mark do not stand in each other's way.
    const auto isShownElsewhere = [&](const db_drawing_c_tag& entry, const std::string& name) {
        const auto* other = model().Get<db_drawing_c_tag>(all().FindDrawing(name));
        if (other && !isOnItsWay(*other)) return true;
        other = model().Get<db_drawing_c_tag>(DrawingOnItsWayTo(name, entry.object));
        return other && nameOfFirstSheet(*other) != nameOfFirstSheet(entry);
    };
    // Goes round again as long as a drawing has lost its changed mark, since that can decide the
    // case of others. A round without such a change ends the loop.
    for (bool isSettled = false; !std::exchange(isSettled, true);)  // who stays may keep others where they are
        for (const int id : all().GetAllDrawingIds()) {
            // A copy, because the calls below change the stored entry.
            const db_drawing_c_tag entry = *model().Get<db_drawing_c_tag>(id);
            // The object that bears the old mark now; 0 if nobody does, and then the drawing is
            // left as it is.
            const int holder = isOnItsWay(entry) ? objectCalledAs(entry) : 0;
            std::string key;
            if (!holder || !grdrDrawingName_c::GetDrawingName(entry.kind, entry.object, 1, key)) continue;  // all sheets go one way
            if (!isShownElsewhere(entry, key)) continue;
            // If a drawing is already coming to this name with the holder, this one makes room.
            // Otherwise it takes the holder over, its name is right again and the changed mark
            // goes.
            if (DrawingOnItsWayTo(entry.key, holder)) {
                giveNameUp(id, entry);
            } else {
                passOn(id, holder);
                changeEntryQuietly(id, [](db_drawing_c_tag& e) { e.bits &= ~STATUS_MARK_CHANGED; });
            }
            isSettled &= isOnItsWay(*model().Get<db_drawing_c_tag>(id));  // it keeps a name that has no room for another number
        }
}

// The piece that it shows is gone, and others have come to its mark. It goes on with those, unless they bring their own drawing along.
void leaveToNewcomers(int drawing) {
    const db_drawing_c_tag entry = *model().Get<db_drawing_c_tag>(drawing);
    const int newcomer = objectCalledAs(entry);
    // Having the mark is not enough: the drawing must also be named after an object with the name
    // of the newcomer.
    const bool isOfSuch = newcomer && isNamedAfterObject(model(), drawing, nameOfObject(model(), newcomer));
    if (isOfSuch && !DrawingOnItsWayTo(entry.key, newcomer))
        passOn(drawing, newcomer);
    else
        giveNameUp(drawing, entry);
}

// A drawing of an object that has another mark now needs another name.
void followObjects() {
    const OldMarks_t marks = oldMarks();
    // Set aside until the loop is through, because leaveToNewcomers asks DrawingOnItsWayTo, which
    // relies on the changed marks that the loop sets.
    std::vector<int> orphans;
    for (const int id : all().GetAllDrawingIds()) {
        db_drawing_c_tag entry = *model().Get<db_drawing_c_tag>(id);
        std::string key;
        if (!model().Find(entry.object)) {
            const bool isTaken = isMarkOfOthers(entry);
            // For a piece that is gone, the object that had its old mark comes first, then one of
            // the same form that bears the mark now. If neither is found and others have the mark,
            // the drawing waits as an orphan.
            if (const int heir = isTaken || !successorOf(entry) ? heirOf(entry, marks) : 0) {
                passOn(id, heir);
                // passOn changes the stored entry, not this copy, and the rest of the loop needs
                // the new object.
                entry.object = heir;
            } else if (const int like = isTaken ? likeShown(entry) : 0) {  // it has come to the mark of the piece that is gone
                passOn(id, like);
                entry.object = like;
            } else if (isTaken) {
                orphans.push_back(id);
            }
        }
        if (!entry.object) continue;
        if (!grdrDrawingName_c::GetDrawingName(entry.kind, entry.object, entry.sheet, key)) continue;
        bool renamed = key != entry.key;
        const bool hasLeft = entry.bits & STATUS_MARK_CHANGED;  // who has its old mark now may be quite another object
        // A drawing that has just lost its name may keep it by going on with another object: first
        // the keeper of the mark, then one of the form it shows. One already marked as changed is
        // not tried again.
        int keeper = renamed && !hasLeft ? keeperOfMark(entry.object) : 0;
        if (!keeper && renamed && !hasLeft) keeper = likeShown(entry);
        if (keeper) {
            passOn(id, keeper);
            // Asked again for the new object: if its name is the key, the drawing does not count
            // as renamed.
            renamed = grdrDrawingName_c::GetDrawingName(entry.kind, keeper, entry.sheet, key) && key != entry.key;
        }
        // The mark in the entry is right already, so the entry is not touched.
        if (renamed == hasLeft) continue;
        changeEntryQuietly(id,
                           [&](db_drawing_c_tag& e) { e.bits = renamed ? e.bits | STATUS_MARK_CHANGED : e.bits & ~STATUS_MARK_CHANGED; });
    }
    std::ranges::for_each(orphans, leaveToNewcomers);
    // Comes last, as it works on the changed marks that all steps before have set or cleared.
    leaveToOthers();
}

}  // namespace

void FollowNumbersOfOthers() {
    followObjects();
    forgetWhoHasCome();
}

// followObjects reads the old marks, so they may be forgotten only after it.
std::vector<drNewMark_s> FollowNumbers() {
    followObjects();
    std::vector<drNewMark_s> marks = marksWithoutDrawing();
    forgetOldNumbers();
    return marks;
}

// Marks and texts may show numbers, so all of them are rebuilt before the waiting actions run. The
// list is emptied first: an action that registers another one leaves it for the next numbering.
void DrawingEvents_i::AfterNumbering() {
    if (state().current)
        for (const int type : {GR_O_MARK, GR_O_TEXT})
            for (const int id : all().GetObjectIds(type)) PostEvent(GR_E_REBUILD, 0, id, 0, type);
    DispatchEvents();
    for (const auto& action : std::exchange(state().afterNumbering, {})) action();
}

void DrawingEvents_i::AfterUndo() {
    // A deleted drawing that comes back gives way to one of its name that was made and stored since.
    std::map<std::string, const db_drawing_c_tag*> newest;  // the greatest file number is the last one stored
    Ids_t older;
    for (const int id : model().Ids(DB_DRAWING)) {
        const auto* entry = model().Get<db_drawing_c_tag>(id);
        if (!entry || !entry->exists) continue;
        const auto [place, isFirst] = newest.try_emplace(entry->key, entry);
        if (isFirst) continue;
        // The swap puts the greater file number into the map and leaves the older entry in hand.
        // With files 4 and 9 under one name, 9 stays and 4 is hidden, whichever comes first.
        if (place->second->file < entry->file) std::swap(place->second, entry);
        older.push_back(entry->id);
    }
    // Done after the loop, so that no entry changes while the map still compares them.
    for (const int id : older) changeEntryQuietly(id, [](db_drawing_c_tag& entry) { entry.exists = false; });
    RefreshDrawingsAfterChange();
}

// Changes of the model ----------------------------------------------------------------------------------------------------------------

void DrawingEvents_i::ModelEvent(int event, int object, int type) {
    if (type == DB_REVISION && state().editor && !state().batch) {  // the sheet lists them
        for (const int sheet : all().GetObjectIds(GR_O_SHEET)) PostEvent(GR_E_PROPERTIES, 0, sheet, 0, GR_O_SHEET);
        DispatchEvents();
        callbacks().RedrawDrawingWindow();
    }
    // Records of the drawing list itself are no change of what a drawing shows.
    if (type == DB_DRAWING || type == DB_DRAWING_LINK || type == DB_REVISION) return;
    // Only for drawings without a digest: the others are compared with the model when their status is read.
    for (const int id : model().Referrers(object, DB_DRAWING)) {
        const auto* entry = model().Get<db_drawing_c_tag>(id);
        if (!entry || !entry->exists || hasDigest(id)) continue;
        const bool documented = entry->object == object;
        // With event 3, a drawing that documents the object or lists fewer than two gets
        // CHANGE_ALL_DELETED. One that lists three and documents another gets CHANGE_PARTS.
        const int change = event == 3 && (documented || entry->objects.size() < 2) ? CHANGE_ALL_DELETED : CHANGE_PARTS;
        // CHANGE_ALL_DELETED is not replaced by a lesser change, and an entry that has the status
        // already is not written again.
        if (entry->status == change || entry->status == CHANGE_ALL_DELETED) continue;
        changeEntryQuietly(id, [change](db_drawing_c_tag& e) {
            setChange(e, change);
            if (e.issue & STATUS_ISSUED) e.issue |= STATUS_CHANGED_AFTER_ISSUE;
        });
    }
}

// Listeners ---------------------------------------------------------------------------------------------------------------------------

void DrawingEvents_i::AddDrawingLoadedListener(std::function<void()> listener) { state().loaded.push_back(std::move(listener)); }
void DrawingEvents_i::AddEditorOpenedListener(std::function<void()> listener) { state().opened.push_back(std::move(listener)); }
void DrawingEvents_i::AddEditorClosedListener(std::function<void()> listener) { state().closed.push_back(std::move(listener)); }

void DrawingEvents_i::NotifyObjectChange(int object) { PostEvent(GR_E_REBUILD, 0, object, 0, all().GetObjectType(object)); }

// Messages ----------------------------------------------------------------------------------------------------------------------------

namespace {

// Lines are kept in memory only while folder is set; the debug file is written to directly.
struct Messages_s {
    std::string debugFile, folder;
    std::vector<std::string> kept;
};
Messages_s& messages() {
    static Messages_s messages;
    return messages;
}

}  // namespace

void DrawingEvents_i::ReportMessage(int level, const std::string& text) {
    const std::string line = text.ends_with('\n') ? text : text + '\n';
    logText(level, line);
    // The file is opened and closed for each message, so the lines before stay on disk if the
    // program ends suddenly.
    if (!messages().debugFile.empty()) std::ofstream(os::PathForWriting(messages().debugFile), std::ios::app) << line;
    if (!messages().folder.empty()) messages().kept.push_back(line);
}

void DrawingGraphics_i::StartDebugLog(const std::string& folder) {
    messages().debugFile = tool_create_full_filename(folder, "drawing_debug.log");
    // Opening it this way empties the file of an earlier run.
    std::ofstream(os::PathForWriting(messages().debugFile), std::ios::trunc);
}

void DrawingGraphics_i::SetMessageLog(bool on, const std::string& folder) {
    messages().folder = on ? folder : "";
    // Switching on and switching off both drop the lines kept so far, so they have to be saved
    // before.
    messages().kept.clear();
}

// The lines stay in memory, so a later call writes them again together with the newer ones.
void DrawingGraphics_i::SaveMessageLog() {
    if (messages().folder.empty()) return;
    std::string text;
    for (const std::string& line : messages().kept) text += line;
    tools::SaveFile(tool_create_full_filename(messages().folder, "drawing_messages.log"), text);
}

void DrawingGraphics_i::CreatePreview(const char* option) {
    const std::string file = all().GetPreviewFile(all().GetDrawingDatabaseName());
    if (file.empty() || !state().snapshot) return;
    std::error_code error;
    // An error is not reported here; the snapshot is taken all the same.
    std::filesystem::create_directories(std::filesystem::path(file).parent_path(), error);
    state().snapshot(option, file.c_str());
}

void DrawingEvents_i::DisplayChanged() {
    if (!state().current) return;
    // Computed before the redraw, which covers every object of the drawing.
    computeCutShort(*state().current);
    const std::vector<int> ids = state().current->store.Ids();
    redraw({ids.begin(), ids.end()});
}

}  // namespace drawings
