/*
 * Changes the state in which the kit shows objects, and remembers what to put back when the
 * pointer moves on. Grids go to their labels; other objects go row by row through the layers of a
 * view, where the new state is derived from the present one and recorded before it is written.
 * Restoring empties the record and writes to the kit directly, so it records nothing itself.
 * Records hold the object's identifier beside the kit's number and are checked against the row
 * that has the number now.
 */
#include "view/mouse3d/highlight_states.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>

#include "corpa/objects/grid_lines.h"
#include "corpa/records/grid.h"
#include "corpa/records/types.h"
#include "view/containers/grid_lines.h"
#include "view/drawers/dr_records.h"
#include "view/kit/dzx_objects.h"
#include "view/kit/dzx_rebars.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/pick_hits.h"
#include "view/mouse3d/toleration.h"
#include "view/mouse3d/view_events.h"
#include "view/scene/scene_tables.h"
#include "view/selection/selection_table.h"
#include "view/selection/view_switches.h"

namespace {

// The test for the override relies on the three highlighted states being consecutive.
enum State_e { Normal = 0, Selected = 100, Pointed = 101, Both = 102 };
constexpr int gridPlane = 3, none = -1;

struct Restore_s {
    int id, state;
};
std::map<std::pair<int, int>, Restore_s> restores;  // by the kit's layer and object; the views that share a layer share its states
int stateOverride = none;

bool hasStates(const GlLayerRow& layer) { return glIsObjectLayerType(layer.GlLayerType) || glIsRebarLayerType(layer.GlLayerType); }

std::optional<int> stateOf(const GlLayerRow& layer, int glId) {
    const auto read = glIsRebarLayerType(layer.GlLayerType) ? dzx_layerrebargetobjectstate : dzx_layergetobjectstate;
    int state = Normal;
    // Empty when the kit can't tell the state; rebar layers have calls of their own for reading
    // and writing.
    return read(glGetCurrentGlWorld(), layer.GlLayer, layer.GlStateblock, glId, &state) ? std::nullopt : std::optional(state);
}

bool setState(const GlLayerRow& layer, int glId, int state) {
    const auto write = glIsRebarLayerType(layer.GlLayerType) ? dzx_layerrebarobjectsetstate : dzx_layersetobjectstate;
    return !write(glGetCurrentGlWorld(), layer.GlLayer, layer.GlStateblock, glId, state);
}

// Restoring takes the pointing away, and leaves what was selected and unselected meanwhile.
void record(const GlLayerRow& layer, const ObjectRow& row, int current, int next, bool isRecording) {
    const std::pair key{layer.GlLayer, row.GlId};
    const auto known = restores.find(key);
    const bool isPointing = next == Pointed || next == Both;
    // The state to come back to. From 0 to 101 it is 0; from 100 to 102 it is 100; from 101 to 102
    // the object was selected while pointed at, so it is 100; from 101 to 0 it is 0.
    const int lasting = !isPointing ? next : next == Both && current == Pointed ? Selected : current;
    if (known == restores.end() || known->second.id != row.Id) {  // the kit gives numbers again that are free
        if (isRecording && (isPointing || stateOverride != none)) restores[key] = {row.Id, lasting};
    } else if (!isPointing || next != current) {
        known->second.state = lasting;
    }
}

bool highlightRow(const GlLayerRow& layer, const ObjectRow& row, int state, bool isRecording) {
    const auto current = stateOf(layer, row.GlId);
    const bool isBar = glIsRebarLayerType(layer.GlLayerType);
    int next = state;
    // An unreadable state equals none of these, so the requested one is then written as it is.
    if (state == Pointed && (current == Selected || current == Both)) next = Both;
    // A bar that is pointed at becomes plainly selected instead.
    if (state == Selected && current == Pointed && !isBar) next = Both;
    // Normal isn't replaced, so unmarking still works under an override.
    if (!isBar && stateOverride != none && state >= Selected && state <= Both) next = stateOverride;
    // Must come before the write, while the state that was read is still the one shown.
    if (current) record(layer, row, *current, next, isRecording);
    return setState(layer, row.GlId, next);
}

bool highlightRows(int state, int id, int sub, int view, int onlyType) {
    const bool isRecording = sel_rollover_highlight_active();
    int changed = 0, failed = 0;
    for (const GlLayerRow* layer : glListLayersOfView(view)) {
        if (!hasStates(*layer)) continue;
        for (const ObjectRow* row = glFirstObjectRow(*layer, id); row; row = glNextObjectRow(*layer, *row))
            if ((!sub || row->SubId == sub) && (!onlyType || row->ObjectType == onlyType))
                ++(highlightRow(*layer, *row, state, isRecording) ? changed : failed);
    }
    // One row that fails makes the result false even though others were changed, and so does
    // finding no row.
    return changed && !failed;
}

bool highlightGrid(int state, int grid, int line) {
    if (state != Normal && state != Selected && state != Pointed) return false;
    if (!line) {
        // The whole grid takes another path, which reports no failure.
        glSetGridLineHighlight(grid, state);
        return true;
    }
    bool isChanged = false;
    const auto drawn = drReadRecord<db_grid_s>(grid);
    const int count = drawn ? int(model::objects::LinesOf(*drawn).size()) : 0;
    for (const int view : glListWindowViewNums())
        for (const int shown : {line, line + count})  // in the view's plane, and in the work plane
            if (const GridLineRow* row = glSelectGridLineRow(grid, shown, view))
                isChanged |= !glGridSetLabelState(row->GlGrid, row->GlLabel, state == Selected ? 2 : state == Pointed);
    // Labels have their own scale: 2 selected, 1 pointed at, 0 normal. One label that was set is
    // enough for true.
    return isChanged;
}

}  // namespace

bool glHighlightObject(int state, int id, int sub, int view, int type) {
    if (!glGetCurrentWorld()) return false;
    // Pointing inside a grid is the exception: it is shown on the rows of the object, not on
    // labels.
    if (type == SEL_GRID || (type == SEL_GRID_INSIDE && state != Pointed)) return highlightGrid(state, id, sub);
    if (const auto plane = type == SEL_PLANE ? drReadRecord<db_plane_s>(id) : std::nullopt; plane && plane->kind == gridPlane) return false;
    // A pour break is marked in all its pieces, whichever one was given.
    return highlightRows(state, id, type == SEL_POUR_BREAK ? 0 : sub, view, 0);
}

bool glHighlightViewObjects(int view, int id, int type, int state) { return highlightRows(state, id, 0, view, type); }

void glSetHighlightOverride(int state) { stateOverride = state == 1 ? Selected : state; }

bool glRestoreHighlights() {
    bool isDone = true;
    // The table is emptied first, so each record is used once, even if its write fails.
    for (const auto& [key, restore] : std::exchange(restores, {})) {
        GlLayerRow* layer = glSelectLayerRowByGlLayer(key.first);  // it may have gone with its view or model
        const ObjectRow* row = layer ? glSelectObjectRowByGlId(*layer, key.second) : nullptr;
        // What has gone, or whose number now belongs to another object, is skipped and isn't a
        // failure.
        if (row && row->Id == restore.id) isDone &= setState(*layer, key.second, restore.state);
    }
    return isDone;
}

void glForgetHighlights(int glLayer, int glId) { restores.erase({glLayer, glId}); }

void glSelectHighlightedObject() {
    const GlWindowRow* window = glSelectWindowRow(glGetViewUnderMouse());
    if (restores.empty() || !window) return;
    // Control wins when both keys are held.
    const int view = window->ViewNum, event = glIsControlHeld() ? FNK_EVENT_TOGGLE : glIsShiftHeld() ? FNK_EVENT_EXTEND : FNK_EVENT_SELECT;
    // A plain click on what is already selected would change nothing; the first record stands for
    // all of them.
    if (event == FNK_EVENT_SELECT && selt_is_object_selected(restores.begin()->second.id, 0, 0)) return;
    if (!glClipPlaneUnderCursor(*window)) glClearClipPlaneMarks(view);
    // Only the point is wanted from this toleration, so the hits from before are put back before
    // the selector gets the event.
    glSavePickHits();
    const auto found = glTolerateViewPoint(*window, true);
    glRestorePickHits();
    if (found) glPostToSelector(view, event, found->point);
    glSetViewNavigationMode(GL_REQUEST_IDLE);
}
