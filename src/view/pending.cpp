#include <set>

#include "base/kit/callback.h"
#include "commands/acmd_command_stack.h"
#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "dialogs/frame/numeric_snap.h"
#include "fenestra/binding.h"
#include "fenestra/frames.h"
#include "fenestra/objects.h"
#include "fenestra/workareas.h"
#include "fundora/pending_call.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "view/drawers/dr_grafo_drawers.h"
#include "view/drawers/dr_handles.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_label_drawer.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/libio/autosave.h"
#include "view/libio/highlight.h"
#include "view/libio/pick_objects.h"
#include "view/libio/pick_position.h"
#include "view/libio/plot_buffer.h"
#include "view/mouse3d/clip_planes.h"
#include "view/mouse3d/cursor_graphics.h"
#include "view/mouse3d/highlight_states.h"
#include "view/mouse3d/mouse_events.h"
#include "view/mouse3d/mouse_manager.h"
#include "view/mouse3d/toleration.h"
#include "view/mouse3d/view_marks.h"
#include "view/selection/drawing_snap.h"
#include "view/selection/filter_values.h"
#include "view/selection/hierarchic_level.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/highlight_views.h"
#include "view/selection/model_selection.h"
#include "view/selection/numeric_snap.h"
#include "view/selection/object_kinds.h"
#include "view/selection/pick_state.h"
#include "view/selection/selection_table.h"
#include "view/selection/filters/view_filters.h"
#include "view/space/view_state.h"
#include "view/table/application_view.h"
#include "view/table/application_window.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"
#include "view/world/view_worlds.h"
#include "view/world/work_area_handlers.h"
#include "view/world/work_area_zoom.h"
#include "view/world/world_coordinates.h"
#include "view/world/world_views.h"

int drwSetViewFilterFromObjects(std::span<const int>, std::span<const int>) { return pendingCall("drwSetViewFilterFromObjects"), 0; }

// The mouse in 3-D views
int glRedrawView(int, unsigned, unsigned) { return pendingCall("glRedrawView"), 0; }
int glShowRotationCentreMarker(int, const Vector_c&) { return pendingCall("glShowRotationCentreMarker"), 0; }

// Others
PENDING_CALLBACK(glCloseLumoraCB);

// Symbols, bolts, bars and highlights in 3-D views

int glRemoveClosedModelRows() { return pendingCall("glRemoveClosedModelRows"), 0; }
