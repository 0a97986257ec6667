/*
 * Opens, redraws and closes the worlds behind the views of the model and of drawings. Requests are
 * posted to the event queue with data copied for it, and come back through one dispatcher that
 * picks the handler. Plotting a view creates its entry's world, segment group and handles on first
 * use, then replaces the context that says what the model draws there. Deleting a view's world
 * releases these again, but keeps the entry if it has a row. The view map is the shared state, and
 * several calls act on whatever world or data is current, so the order of selecting and using
 * matters.
 */
#include "view/table/appl_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_memory.h"
#include "commands/kit/kit_drawer.h"
#include "fenestra/workareas.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "lineara/worlds.h"
#include "plana/drawings.h"
#include "plana/types.h"
#include "view/libio/draw_views.h"
#include "view/manipulation/notices.h"
#include "view/space/view_state.h"
#include "view/table/application_window.h"
#include "view/table/view_map.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_windows.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"
#include "view/world/selection_frames.h"
#include "view/world/view_extents.h"
#include "view/world/view_worlds.h"

namespace {

drawings::Drawings_i& queue() { return *drawings::Drawings_i::Get(); }

// While it is set, applNotifyViewChanged answers 1 but tells nobody.
bool isOpening = false;  // a view is being opened: its changes are no news

// Data of messages belong to the queue.

template <class T>
T* copyForQueue(const T& data) {
    T* copy = static_cast<T*>(tool_malloc(sizeof(T)));
    if (copy) *copy = data;
    return copy;
}

int applFreeViewOpenData(void** data) {
    // The pointer is cleared as it is freed, so a second call finds null instead of freed memory.
    tool_free(std::exchange(*data, nullptr));
    return 1;
}

// Folds a new request to open a view into one that is already waiting, so that the view is opened
// once for both.
int applMergeViewOpenData(void** fresh, void** queued) {
    // If the waiting message has no data, it takes over the new data. The new pointer is then
    // null, and the next line ends the merge.
    if (!*queued) std::swap(*fresh, *queued);
    if (!*fresh) return 1;
    const auto& more = *static_cast<const applViewOpenData_t*>(*fresh);
    auto& data = *static_cast<applViewOpenData_t*>(*queued);
    // A request with neither flags nor reach concerns the whole view. Joined with one that only
    // switches flag 4 on, it would look like a partial redraw, so keep is set to prevent that. The
    // test has to come before the fields are combined.
    const auto isForAll = [](const applViewOpenData_t& one) { return !(one.on | one.off) && !one.reach; };
    if (isForAll(more) || isForAll(data)) data.keep = 1;
    data.full |= more.full;
    data.keep |= more.keep;
    data.on |= more.on;
    data.off |= more.off;
    data.reach = std::max(data.reach, more.reach);
    return 1;
}

// A flat view's window that Undo brings back shows the square with which all of them begin.
bool isUnframed(int view) {
    double area[4];
    if (applGetViewType(view) != 0 || !applIsModelViewIndex(view)) return false;
    if (daw_getoriginal(applGetViewFirstWindowName(view).c_str(), area) != FNK_ERROR_OK) return false;
    const double least = std::min(area[2] - area[0], area[3] - area[1]);
    // The centre must be (500, 500) and the shorter side 1000. A window from (-200, 0) to (1200,
    // 1000) still counts, since only its longer side has grown.
    return std::abs(area[0] + area[2] - 1000) < 0.1 && std::abs(area[1] + area[3] - 1000) < 0.1 && std::abs(least - 1000) < 0.1;
}

// Handlers. Each answers 1 when done.

int applOpenViewMessage(int view, const applViewOpenData_t* data) {
    isOpening = true;
    // Only a request that asks for neither full nor keep may be met by redrawing a part, and not
    // while a comparison is displayed.
    const bool isPartial = data && !data->full && !data->keep && !io_get_comparison_display();
    const applReach_e reach = isPartial ? data->reach : APPL_REACH_SAME;
    bool done = isPartial && (data->on || data->off) && io_redraw_view_flags(view, data->on, data->off);
    // Opens the window unless redrawing by flags has already done the job. A reach needs the
    // window opened even after that.
    if (!done || reach) done = wrld_open_view_window(view, data && data->full, reach);
    if (done) wrld_draw_selection_frames();
    // The record goes to the window first, then representation and projection. A view that was
    // never framed is zoomed last, once these are in place.
    if (applGetViewType(view) == 1) {
        glApplyViewRecordToWindow(view);
        glApplyViewRepresentation(view);
        glApplyViewProjection(view);
        if (!glWasFramed(view)) wrld_zoom_view_to_workarea(view);
    }
    if (done && isUnframed(view)) wrld_zoom_view_to_workarea(view);
    wrld_follow_active_view();  // drawing has made this one current
    // Cleared before the notice below, so that changes made in answer to it are reported again.
    isOpening = false;
    if (done) dmNotifyViewOpened();
    return done;
}

int applUpdateRepresentationMessage(int view) {
    if (applGetViewType(view) == 1) {
        // The cached copy may still hold the old settings, so it is dropped before the
        // representation is applied.
        wrld_invalidate_view_record_cache();
        glApplyViewRepresentation(view);
        glApplyViewProjection(view);
    }
    return 1;
}

int applRecreateCameraMessage(int view) {
    if (applGetViewType(view) == 1) {
        glApplyViewRecordToWindow(view);
        glApplyViewRepresentation(view);
        glApplyViewProjection(view);
        // Comes after the record, representation and projection have been applied, so the reset
        // works with the new settings.
        glResetWindowCamera(view);
    }
    return 1;
}

// Plotting

// What the view draws: the objects at its plane, in another shape where the view shows a presentation state.
int createModelContext(const applView_t& row, int state) {
    const int kind = models().GetPresentationKind(state);  // 1 unfolded
    // The high bit decides which kinds count: with it, those above 1; without it, only kind 1, and
    // only if the lower bit is set. A state that does not count is passed on as 0.
    const bool isShaped = row.flags_e & 0x10000000 ? kind > 1 : row.flags_e & 0x80 && kind == 1;
    if (row.plane_flag) return models().CreateDrawContext(row.plane, isShaped ? state : 0);
    // Two leading values stay 0, and three points of three coordinates fill the other nine: the
    // origin of the view and the points 1000 along its x and y axes, all in global coordinates.
    double plane[11] = {};
    double* value = plane + 2;
    for (const Vector_c& point : {Vector_c{0, 0, 0}, Vector_c{1000, 0, 0}, Vector_c{0, 1000, 0}}) {
        const Vector_c global = geometry::TransformPoint(row.view_system.toGlobal, point);
        for (const double coordinate : {global.x, global.y, global.z}) *value++ = coordinate;
    }
    return models().CreateDrawContext(plane, isShaped ? state : 0);
}

void setSegmentBufferSize() {  // of the current world; only ever enlarged
    const int wanted = optOptions_c::Get().GetInt("QZ_HATCH_SEGMENT_BUFFER_SIZE");
    // An option of 0 stands for a million. A buffer that is already larger is left as it is.
    const int size = wanted ? wanted : 1000000;
    if (size > dxw_getsegmentbuffersize()) dxw_setsegmentbuffersize(size);
}

bool isDrawingBuffered() { return optOptions_c::Get().GetBool("QZ_ENABLE_DOUBLE_BUFFERING_IN_DRAWINGS"); }

void openEntry(applViewEntry_t& entry, int view, bool isModelView2d) {
    const geometry::Extrema_c box{{0, 0, -100}, {1000, 1000, 100}};
    entry.open = true;
    entry.drawingData = queue().CreateViewData(view);
    // The new data is selected before the set-up, which works on the selected view data.
    queue().SelectViewData(entry.drawingData);
    queue().SetUpView(box, 100, 1);
    entry.drawingView = queue().CreateViewHandle(view);
    // Only flat views of the model get a hash of segments; applDeleteViewWorld therefore tests for
    // it before destroying one.
    if (isModelView2d) entry.segmentHash = wrld_segment_hash_create();
    entry.modelView = models().CreateViewHandle(box);
    entry.origin = {};

    // 3-D views have a 2-D world, too, which no window shows: whoever makes a view current need not tell them apart.
    const std::string name = applIsDrawingViewIndex(view) ? queue().GetDrawingWorldName() : applGetViewWindowName(view);
    dxkworld_s* world = dxw_createworld(name.c_str());
    dxkgroup_s* const group = ziv_w_cregroup(world);
    entry.segmentGroup = group;
    ziv_w_selectgroup(group);
    // The rest is for drawings: their world becomes current, because buffering and buffer size
    // apply to the current one.
    if (applIsModelViewIndex(view)) return;
    dxw_setcurrentworld(world);
    if (isDrawingBuffered()) dxw_enablebuffering();
    setSegmentBufferSize();
}

}  // namespace

// Messages

void applPostViewMessage(int message, int view, int origin, const int* data) {
    queue().PostEvent(message, origin, view, view, GR_O_MODEL_VIEW, data ? copyForQueue(*data) : nullptr);
}

void applPostOpenViewMessage(int view, const applViewOpenData_t& data) {
    // Hands the queue the means to free and merge this data, which a plain view message does
    // without.
    const drawings::EventDataOps_s ops{applFreeViewOpenData, [](const void*, const void*) { return 0; }, applMergeViewOpenData};
    queue().PostEvent(APPL_OPEN_VIEW, 0, view, view, GR_O_MODEL_VIEW, copyForQueue(data), ops);
}

int applDispatchViewMessage(int message, int, int, int view, void* data) {
    switch (message) {
        case APPL_OPEN_VIEW: return applOpenViewMessage(view, static_cast<const applViewOpenData_t*>(data));
        case APPL_REDRAW_VIEW: applRedrawView(view, static_cast<const int*>(data)); return 1;
        case APPL_DELETE_WORLD: applDeleteViewWorld(view); return 1;
        case APPL_UPDATE_REPRESENTATION: return applUpdateRepresentationMessage(view);
        case APPL_RECREATE_CAMERA: return applRecreateCameraMessage(view);
    }
    return qzAssert(false, "!\"Unknown message sent to view\"");
}

int applNotifyViewChanged() {
    if (!isOpening) dmNotifyViewChanged();
    return 1;
}

// Worlds

void applRedrawView(int view, const int* data) {
    applView_t row;
    // With a value other than 0 the view keeps the presentation state of its present context.
    // Otherwise 0 is passed and applPlotView chooses.
    if (applGetViewRecord(row, view)) applPlotView(row, data && *data ? models().GetContextState(applGetViewModelContext(view)) : 0);
}

void applPlotView(const applView_t& row, int state) {
    if (!row.visibility || row.view_number <= 0) return;
    // Looking up the number adds an empty entry for a view that has none yet, which is then opened
    // below.
    applViewEntry_t& entry = applViewMap()[row.view_number];
    // An open view stays in the state it was plotted with; one that is opened now takes the
    // model's present state.
    if (!state) state = entry.open ? models().GetContextState(entry.modelContext) : models().GetPresentationState();
    if (!entry.open) openEntry(entry, row.view_number, applIsModelViewIndex(row.view_number) && row.view_type == 0);
    const int before = std::exchange(entry.modelContext, createModelContext(row, state));  // a state lives as long as a context has it
    // Released only after the new context exists, so that the state they may share is held
    // throughout.
    if (before) models().ReleaseDrawContext(before);
}

void applDeleteViewWorld(int view) {
    const auto found = applViewMap().find(view);
    if (found == applViewMap().end()) return;
    applViewEntry_t& entry = found->second;
    if (entry.open) {
        wrld_set_current_world(view);
        if (entry.drawingData) queue().ReleaseViewData(entry.drawingData);
        queue().ReleaseViewHandle(entry.drawingView);
        models().ReleaseViewHandle(entry.modelView);
        if (entry.segmentHash) {
            // The call that destroys a hash takes no argument and works on the one that is set, so
            // this view's own is set first.
            wrld_set_segment_hash(entry.segmentHash);
            wrld_segment_hash_destroy();
        }
        if (entry.modelContext) models().ReleaseDrawContext(entry.modelContext);

        // The world is found through the group, so this has to happen before the group is deleted.
        dxw_setcurrentworld(ziv_w_inqgroupworld(entry.segmentGroup.Get()));
        KitDrawerInstance().RemoveViewsOfCurrentWorld();
        wrld_draw_selection_frame(view, false);
        dxw_deletesegmentgroup(entry.segmentGroup.Get(), 0);
        if (applIsDrawingViewIndex(view) && isDrawingBuffered()) dxw_invalidateworld();
    }
    // A blank entry with only the row and the window name replaces the old one, so no released
    // handle stays behind and the next plot opens the view afresh. Without a row the entry leaves
    // the map.
    applViewEntry_t closed;
    closed.row = entry.row;
    closed.windowName = entry.windowName;
    if (closed.row)
        entry = closed;
    else
        applViewMap().erase(found);
}

void applSetViewSegmentGroupOrigin(double x, double y, double z, int view) {
    // Tested before the lookup, which would otherwise add an entry for an unknown view.
    if (!applIsViewOpen(view)) return;
    applViewEntry_t& entry = applViewMap()[view];
    dxkgroup_s* const group = entry.segmentGroup.Get();
    if (!group) return;
    const auto usable = [](double value) { return std::abs(value) < 1e11 ? value : 0; };  // also false for what is no number
    // Only x and y are limited, and only they reach the group; z is just remembered in the entry.
    // An x of 1e12 becomes 0, while 5000 stays.
    entry.origin = {usable(x), usable(y), z};
    ziv_w_setgrouporigin(group, entry.origin.x, entry.origin.y, 1, 1);
}
