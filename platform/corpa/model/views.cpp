/*
 * Reads and writes the view and window rows of the model, passes changes of view rows on as
 * callbacks, and keeps the handles, draw contexts and presentation states with which views are
 * drawn. The rows live in the database; the rest is held in two static objects that all instances
 * of ModelViews_i share. For drawing, a presentation state is created and filled first, then a
 * context is made that names it, and selecting the context makes its state current.
 * KeepPresentationState belongs after the making of the context; from then on the state goes with
 * its last context.
 */
#include "corpa/model/views.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <memory>
#include <set>

#include "corpa/model/callbacks.h"
#include "corpa/model/events.h"
#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "fundora/cancel.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

namespace model {

namespace {

// ---- Row callbacks, which may be held back

struct RowChange_s {
    std::shared_ptr<const applView_t> before, after;
    int mode, event;
};
// Both flags suppress the callback: reported is the lasting switch, quiet holds for a single
// update.
struct Rows_s {
    bool reported = true, quiet = false;
};
Rows_s& rows() {
    static Rows_s data;
    return data;
}

void report(const RowChange_s& change) {
    // Either side of a change can be null, so after is tested before its number and name are read.
    if (hooks().viewLog && change.after && change.after->view_number > 0 && change.event == 1)
        logText(1, "View row " + std::to_string(change.after->id) + " \"" + change.after->name + "\"\n");
    callbacks().ViewRowChanged(change.before.get(), change.after.get(), change.mode, change.event);
}

// The identifiers are collected when the table asks for an iterator, and a row is looked up when
// it is reached. One erased in between makes the reader answer false instead of leaving a dangling
// pointer.
template <class T>
db::Table_c<T> tableOf(std::function<Ids_t()> ids) {
    return db::Table_c<T>([ids = std::move(ids)] {
        return db::Iterator_c<T>(ids(), [](int id, T& record) {
            const T* row = db().Get<T>(id);
            return row && record.Assign(*row);
        });
    });
}

// ---- What views draw

struct Presentation_s {  // a presentation state
    std::vector<UndeformedRequest_s> undeformed;
    std::vector<int> unfolded;
    std::map<int, int> shapes;  // part -> handle of its other shape
    int imaginary = 0;          // component
    bool kept = false;          // lives until its last context goes
};
struct Context_s {
    std::array<double, 11> plane{};
    int state = 0;
};
// Handles, contexts and states draw their numbers from the one counter next: a handle 1 may be
// followed by a context 2 and a state 3. 0 stands for none in each of the current fields.
struct Display_s {  // handles stay while a model is opened again: the views that hold them stay, too
    std::map<int, geometry::Extrema_c> handles;
    std::map<int, Context_s> contexts;
    std::map<int, Presentation_s> states;
    int next = 1, handle = 0, context = 0, state = 0;
};
Display_s& display() {
    static Display_s data;
    return data;
}

// Does nothing for a state that has not been handed over or that a context still names. Otherwise
// its shapes are released before the entry goes, as their handles are stored nowhere else here.
void dropUnusedState(int state) {
    const auto found = display().states.find(state);
    if (found == display().states.end() || !found->second.kept) return;
    if (std::ranges::any_of(display().contexts, [&](const auto& entry) { return entry.second.state == state; })) return;
    for (const auto& [part, shape] : found->second.shapes) Model_i::Get()->ReleaseShape(shape);
    display().states.erase(found);
    if (display().state == state) display().state = 0;
}

Presentation_s* stateOf(int number) {
    const auto found = display().states.find(number);
    return found == display().states.end() ? nullptr : &found->second;
}

// A null row, or one that is no part, counts as not deformed. A deforming axis is enough even when
// the four amounts are zero.
bool isDeformed(const store::Object_s* row) {
    const auto* part = row ? dynamic_cast<const db_part_s*>(row->record.get()) : nullptr;
    return part && (part->warping1 != 0 || part->warping2 != 0 || part->cambering != 0 || part->shortening != 0 || part->deformingAxis);
}

// Does the plane of the request cut the part lengthways?
bool liesIn(const UndeformedRequest_s& plane, int part) {
    Vector_c p[3];
    geometry::Extrema_c box;
    // The points of the request are global, so the axes and the box of the part have to be fetched
    // in the global system, too.
    const geometry::SystemScope global{geoTransformation_t()};
    if (!Model_i::Get()->GetCoordinateSystem(part, p) || !Model_i::Get()->GetExtrema(part, 3, box)) return false;
    const Vector_c normal = geometry::Normalised(geometry::Cross(plane.p[1] - plane.p[0], plane.p[2] - plane.p[0]));
    // The part's axis must be square to the normal, which means parallel to the plane. The limit
    // 0.01 is a sine and allows about 0.57 degrees.
    if (std::abs(geometry::Dot(normal, geometry::Normalised(p[1] - p[0]))) > 0.01) return false;
    const Vector_c half = (box.max - box.min) / 2;
    // Half the size of the box as measured along the normal. With the normal (0, 0, 1) and a box
    // from z 0 to 300 it is 150: a plane at z 100 is 50 from the middle and cuts the box, one at z
    // 302 is 152 away and misses it even with the tolerance of 1.
    const double reach = std::abs(normal.x) * half.x + std::abs(normal.y) * half.y + std::abs(normal.z) * half.z;
    return std::abs(geometry::Dot(normal, (box.min + box.max) / 2 - plane.p[0])) <= reach + 1;
}

constexpr int loadLimits = 20;

}  // namespace

void tellViewRow(std::shared_ptr<const applView_t> before, std::shared_ptr<const applView_t> after, int mode, int event) {
    Rows_s& r = rows();
    if (!r.reported || r.quiet) callbacks().InvalidateViewRecordCache();  // the change is told later, or never
    if (!r.reported || r.quiet) return;
    RowChange_s change{std::move(before), std::move(after), mode, event};
    report(change);
}

bool ModelViews_i::ReadView(int id, applView_t& view) {
    const auto* row = db().Get<applView_t>(id);
    return row && view.Assign(*row);
}
bool ModelViews_i::InsertView(applView_t& view) { return db().Insert(view) != 0; }
bool ModelViews_i::UpdateView(const applView_t& view) { return db().Update(view); }
bool ModelViews_i::DeleteView(int id) {
    if (!db().Get<applView_t>(id)) return false;
    for (const int task : db().Referrers(id, DB_TASK)) TaskService_c().Detach(task, {id});  // it was selected when the task was made
    return db().Erase(id);
}
// The earlier flag is put back rather than cleared, so a quiet update inside another one does not
// end the silence of the outer one.
bool ModelViews_i::UpdateViewQuietly(const applView_t& view) {
    const bool before = std::exchange(rows().quiet, true);
    const bool done = db().Update(view);
    rows().quiet = before;
    return done;
}

db::Table_c<applView_t> ModelViews_i::ListModelViews() {
    return tableOf<applView_t>([] { return db().Ids(DB_VIEW); });
}
db::Table_c<db_applwindow_s> ModelViews_i::Windows(int view) {
    // The number is captured by value because the table runs this function after Windows has
    // returned.
    return tableOf<db_applwindow_s>([view] {
        Ids_t ids = db().Ids(DB_WINDOW);
        std::erase_if(ids, [&](int id) {
            const auto* window = db().Get<db_applwindow_s>(id);
            return !window || window->view_number != view;
        });
        return ids;
    });
}
bool ModelViews_i::InsertWindow(db_applwindow_s& window) { return db().Insert(window) != 0; }
bool ModelViews_i::DeleteWindow(int id) { return db().Get<db_applwindow_s>(id) && db().Erase(id); }
std::vector<int> ModelViews_i::GetViewIds() { return db().Ids(DB_VIEW); }

// The switch is stored as a bool, so the answer is 0 or 1: after a call with 7 the next one
// answers 1.
int ModelViews_i::SetViewUpdateSwitch(int on) { return std::exchange(rows().reported, on != 0); }

bool ModelViews_i::NeedsViewReload(const std::function<void()>& reload) {
    if (!state().viewsChanged) return false;
    // Cleared before the reload runs, so that a change noted during it is still found by the next
    // call. Without a reload function the flag is cleared all the same.
    state().viewsChanged = false;
    if (reload) reload();
    return true;
}

// The view is sought by its view_number, not by its row identifier, and the first match is
// changed. The update takes the ordinary way, so the callback follows unless it is held back.
bool ModelViews_i::SetViewRepresentation(int world, const std::string& name) {
    for (applView_t& view : ListModelViews())
        if (view.view_number == world) {
            view.representation = name;
            return UpdateView(view);
        }
    return false;
}

// The new handle becomes the current one at once.
int ModelViews_i::CreateViewHandle(const geometry::Extrema_c& box) {
    Display_s& d = display();
    d.handles[d.next] = box;
    return d.handle = d.next++;
}
bool ModelViews_i::SelectViewHandle(int handle) {
    if (handle && !display().handles.contains(handle)) return false;
    display().handle = handle;
    return true;
}
void ModelViews_i::ReleaseViewHandle(int handle) {
    display().handles.erase(handle);
    if (display().handle == handle) display().handle = 0;
}

// The points start at the third number: indices 2 to 4, 5 to 7 and 8 to 10. Three points on one
// line span no plane, their cross product is nearly zero, and the answer is 0. The new context
// becomes current, but the current presentation state changes only with SelectDrawContext.
int ModelViews_i::CreateDrawContext(const double plane[11], int state) {
    if (!plane) return 0;
    const auto point = [&](int i) { return Vector_c{plane[2 + 3 * i], plane[3 + 3 * i], plane[4 + 3 * i]}; };
    const Vector_c normal = geometry::Cross(point(1) - point(0), point(2) - point(0));
    if (geometry::Length(normal) < 1e-6) return 0;
    Display_s& d = display();
    Context_s& context = d.contexts[d.next];
    std::copy_n(plane, 11, context.plane.begin());
    // An unknown state is stored as none, so the context is still made.
    context.state = d.states.contains(state) ? state : 0;
    return d.context = d.next++;
}
bool ModelViews_i::SelectDrawContext(int context) {
    Display_s& d = display();
    if (context && !d.contexts.contains(context)) return false;
    d.context = context;
    d.state = context ? d.contexts[context].state : 0;
    return true;
}
void ModelViews_i::ReleaseDrawContext(int context) {
    Display_s& d = display();
    // The state is read while the context exists and dropped after it is erased; the other way
    // round, the context would still count as a user of it.
    const int state = GetContextState(context);
    d.contexts.erase(context);
    if (d.context == context) d.context = 0;
    dropUnusedState(state);
}
int ModelViews_i::GetContextState(int context) {
    const auto found = display().contexts.find(context);
    return found == display().contexts.end() ? 0 : found->second.state;
}

int ModelViews_i::GetPresentationState() { return display().state; }
bool ModelViews_i::SetPresentationState(int state) {
    if (state && !stateOf(state)) return false;
    display().state = state;
    return true;
}
int ModelViews_i::GetPresentationKind(int number) {
    const Presentation_s* state = stateOf(number);
    // The first kind that applies wins: a state with both unfolded and undeformed parts answers 1.
    // A state that is unknown or still empty answers 0.
    return !state ? 0 : !state->unfolded.empty() ? 1 : !state->undeformed.empty() ? 2 : state->imaginary ? 3 : 0;
}
bool ModelViews_i::ToPresentation(std::span<Vector_c>) { return false; }  // marks stay where the deformed part has them
int ModelViews_i::CreatePresentationState() {
    Display_s& d = display();
    // Indexing alone creates the empty entry under the new number.
    d.states[d.next];
    return d.next++;
}
// Without an object, the request is spread over the deformed parts that lie in its plane. A part
// for which no shape can be made is left out and shows as built, yet the request is recorded, so
// the state counts as undeformed even with no shape.
bool ModelViews_i::AddUndeformed(int number, const UndeformedRequest_s& request) {
    Presentation_s* state = stateOf(number);
    if (!state) return false;
    Ids_t objects{request.object};
    if (!request.object) {
        objects = db().Ids(DB_PART);
        std::erase_if(objects, [&](int part) { return !isDeformed(db().Find(part)) || !liesIn(request, part); });
    }
    for (const int object : objects)
        if (const int shape = Model_i::Get()->MakeUndeformed(object)) state->shapes[object] = shape;
    state->undeformed.push_back(request);
    return true;
}
// Unlike AddUndeformed, this fails when no shape comes about, and the state stays as it was.
bool ModelViews_i::AddUnfolded(int number, int part) {
    Presentation_s* state = stateOf(number);
    const int shape = state ? Model_i::Get()->MakeUnfolded(part) : 0;
    if (!shape) return false;
    state->shapes[part] = shape;
    state->unfolded.push_back(part);
    return true;
}
// A state made earlier for the component is used again; the component is looked up only when a new
// one has to be made.
int ModelViews_i::GetImaginaryState(int component) {
    for (const auto& [number, state] : display().states)
        if (state.imaginary == component) return number;
    if (!db().Find(component)) return 0;
    const int number = CreatePresentationState();
    display().states[number].imaginary = component;
    return number;
}
void ModelViews_i::KeepPresentationState(int number) {
    if (Presentation_s* state = stateOf(number)) {
        state->kept = true;
        // A state that no context names yet is dropped right here, so its contexts have to be made
        // before this call.
        dropUnusedState(number);
    }
}
int ModelViews_i::GetShownShape(int number, int part) {
    const Presentation_s* state = stateOf(number);
    const auto shape = state ? state->shapes.find(part) : std::map<int, int>::const_iterator();
    // Without a state the iterator above belongs to no map and must not be compared, hence the
    // test of state first.
    return state && shape != state->shapes.end() ? shape->second : 0;
}

bool ModelViews_i::GetUndeformedRequest(int object, UndeformedRequest_s& request) {
    const store::Object_s* row = db().Find(object);
    if (!isDeformed(row)) return false;
    request.object = object;
    Vector_c p[3];
    // The points come in the current system and are turned into global ones. If the part gives no
    // system, the caller's points stay as they are and the answer is still true.
    if (Model_i::Get()->GetCoordinateSystem(object, p)) std::ranges::transform(p, request.p, geometry::ToGlobal);
    return true;
}
bool ModelViews_i::MakeUndeformedRequest(const Vector_c p[3], UndeformedRequest_s& request) {
    if (!p || geometry::Length(geometry::Cross(p[1] - p[0], p[2] - p[0])) < 1e-6) return false;
    // The reset leaves the object at 0, so the request stands for whatever lies in the plane.
    request = {};
    std::transform(p, p + 3, request.p, geometry::ToGlobal);
    return true;
}

bool ModelViews_i::CreateGridViews(int grid, const GridViewRequest_s& request) {
    const store::Object_s* row = db().Find(grid);
    if (!row || row->type != DB_RASTER) return false;
    bool made = false;
    // A direction with 0 is skipped; for the others the callback gets the whole request. With x 0,
    // y 3 and z 1 it is called for y and z, and one direction that yields views is enough for
    // true.
    for (const auto& [direction, wanted] : {std::pair('x', request.x), std::pair('y', request.y), std::pair('z', request.z)})
        if (wanted > 0 && callbacks().CreateGridPlaneViews(direction, grid, request) > 0) made = true;
    return made;
}

void ModelViews_i::EndDrawing() {
    if (Model_i::Get()->GetSolidMode() == solids::ModeUsual) return;
    print("Warning: the solid mode was left at 0x%X\n", Model_i::Get()->GetSolidMode());
    // Put back so that whoever asks for solids after the drawing gets them in the usual mode.
    Model_i::Get()->SetSolidMode(solids::ModeUsual);
}

bool ModelViews_i::ComputeHiddenLines(std::span<const int> objects) {
    // Building the solids is what takes long; drawers then find them in the cache.
    for (const int id : objects) {
        // Asked before each object, so a cancel takes effect between two solids, and those built
        // before it are not undone.
        if (cncl_cancel_pressed()) return false;
        solids::GetQueryInterface()->sol_create(id);
    }
    return true;
}

int ModelViews_i::GetDisplayMode() { return store::CurrentDb() == store::DB_COMPARE ? 3 : 1; }

bool ModelViews_i::GetLoadLimits(double out[20]) {
    const std::string text = metaText("load_limits");
    if (text.empty()) return false;
    const char *at = text.data(), *end = at + text.size();
    for (int i = 0; i < loadLimits; ++i) {
        while (at < end && *at == ' ') ++at;
        // from_chars does not skip blanks itself, hence the loop above. Where it finds no number
        // it leaves the value untouched, so a short text leaves the rest of out as the caller had
        // it.
        at = std::from_chars(at, end, out[i]).ptr;
    }
    return true;
}
void ModelViews_i::SetLoadLimits(const double in[20]) {
    std::string text;
    for (int i = 0; i < loadLimits; ++i) {
        char number[32];
        text += i ? " " : "";
        // to_chars writes the shortest text that reads back as the same double, whatever the
        // locale; that takes at most 24 characters, so 32 are enough.
        text.append(number, std::to_chars(number, number + sizeof number, in[i]).ptr);
    }
    const store::UnloggedScope_c apart(db().Journal());  // how loads are drawn is no work to undo
    db().SetMeta("load_limits", text);
}

}  // namespace model
