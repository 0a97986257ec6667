/*
 * Draws, redraws and erases model objects in the open views. Nearly everything works on shared
 * state: the current world, the world that is drawn into, the current coordinate system and a
 * cached view record. So a function that draws into a view first takes an ioViewScope_c, then
 * calls io_activate_view, draws, and leaves the scope to restore what was there. Single objects go
 * through io_plot_object to plotInActiveView, whole views through io_redraw_view. The two
 * comparison switches decide which database is drawn and which objects pass.
 */
#include "view/libio/draw_views.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "analysis/manager/analysis_results.h"
#include "base/kit/groups.h"
#include "base/model_library.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/model/plan_setup.h"
#include "dialogs/questions/cancel_dialog.h"
#include "fenestra/workareas.h"
#include "fundora/search_tree.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "view/dgl/temporary_graphics.h"
#include "view/dgl/temporary_materials.h"
#include "view/dgl/work_area_marks.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/colour_by.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/object_colours.h"
#include "view/drawers/put_off.h"
#include "view/drawers/shown_change.h"
#include "view/drawers/sketch_drawers.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/shown_texts.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/scene_tables.h"
#include "view/selection/highlight_sets.h"
#include "view/selection/highlight_views.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"
#include "view/windows/view_camera.h"
#include "view/windows/view_windows.h"
#include "view/world/current_world.h"
#include "view/world/selection_frames.h"
#include "view/world/view_worlds.h"
#include "view/world/world_views.h"

using geometry::Extrema_c;
using model::store::DB_COMPARE;
using model::store::DB_MODEL;

namespace {

int isComparisonShown = 0, isModelShownToo = 0;

constexpr unsigned gridClass = 1u << 14;
constexpr unsigned replaceableForms = 0x08000383;

// A list of its own, so loops over it don't depend on what drawing does to the open views.
std::vector<int> openModelViews() {
    std::vector<int> views = applGetOpenViewIds();
    std::erase_if(views, [](int view) { return view < 0 || !applIsModelViewIndex(view); });
    return views;
}

int activeView() { return applGetViewNumberFromName(dau_getactiveworkareaname()); }

// --- Objects

// Changes of the model come for all records, also for those that no view or not this view shows.
bool isShownByClass(int view, int id, int type) {
    const auto object = drReadRecord<db_object_s>(id);
    if (!object || (type == DB_POINT && drReadRecord<db_point_s>(id)->kind != 1)) return false;
    // Analysis objects are shown whatever classes the view has switched off.
    if (type == DB_ANALYSIS_PART || type == DB_ANALYSIS_NODE || type == DB_ANALYSIS_NODELINK) return true;
    unsigned shown = 0;
    return applGetViewFlags(view, shown) && object->flags & shown;
}

// Answers 1 also when nothing is drawn, because a distance whose object isn't selected is no
// failure.
int plotDistance(int view, int id) {  // shown while its object is selected
    const auto distance = drReadRecord<db_distance_s>(id);
    const bool isShown = distance && !selt_get_object_rows(distance->object).empty();
    const std::unique_ptr<coCommonObject_c> object(isShown ? models().GetObject(id) : nullptr);
    drDrawerFactory_c* const factory = object ? GetDrawerFactory(wrld_view_property_word(), view) : nullptr;
    if (factory) factory->CreateDistanceDrawer(object.get())->Draw();
    if (factory && wrld_view_property_word() == DR_VIEW_3D) glInvalidateWindow(view);
    return 1;
}

int plotInActiveView(int view, int id, unsigned forms) {
    // Only the cached record is changed, and io_plot_object_in_view discards it afterwards, so the
    // view keeps its own forms. Bits outside the mask stay as the view has them: flags_c 0x13 with
    // forms 0x80 becomes 0x90.
    if (applView_t record; forms & replaceableForms && wrld_get_view_record(view, record)) {
        record.flags_c = (record.flags_c & ~replaceableForms) | (forms & replaceableForms);
        wrld_put_view_record_cache(record);
    }
    const int type = models().dbGetObjectType(id), viewType = wrld_view_property_word();
    if (type == DB_DISTANCE) {
        drNoteShown(id);
        return plotDistance(view, id);
    }
    // From here on the object is known to have a record, which the dereference in the next step
    // relies on.
    if (!isShownByClass(view, id, type)) return 1;
    // An object that is put off counts as done, though nothing has been drawn yet.
    if (viewType == DR_VIEW_3D && drChangesOfMany_c::PutOff(view, *drReadRecord<db_object_s>(id))) return 1;
    if (!dr_draw_object(id, type, viewType, dglOpenWorldContext(view).get())) return 0;
    if (viewType == DR_VIEW_3D) glInvalidateWindow(view);
    // The new graphics don't carry the highlight of the old ones, so it is applied again.
    io_reapply_highlight(id, type);
    return 1;
}

void eraseFrom3dView(int view, int id, int sub, int type, bool force) {
    if (!force || glIsGridLabelType(type)) drNoteShown(id);
    // drErasePutOff is called with force too, so that a drawing still waiting is dropped. Without
    // force there is nothing more to erase when it answers true. A part of an object skips this,
    // as only whole objects are put off.
    if (!sub && drErasePutOff(view, id, force) && !force) return;
    dglRemoveTemporaryGraphic(id, sub);
    glDetachObject(id, sub, type, view);
    // Forced erasing, and any erasing of grid labels, takes the geometry out of all layers.
    // Otherwise only the listed layers go, and what other 3-D views share stays.
    if (force || glIsGridLabelType(type))
        glDeleteObjectFromWorlds(id, sub, type, view);
    else  // what the view has for itself alone is shown as long as it exists
        for (const int layerType :
             {GL_LAYER_VIEW_OBJECTS, GL_LAYER_VIEW_SYMBOLS, GL_LAYER_VIEW_LIBRARY, GL_LAYER_VIEW_CONTAINERS, GL_LAYER_VIEW_REBARS})
            glDeleteObjectFromWorlds(id, sub, type, view, layerType);
    if (type == SEL_WELD || type == SEL_WELD_INSIDE) glDeleteSymbolTemplate(type, id, 0, view);  // each weld is a symbol of its own
    glInvalidateWindow(view);
}

// Answers 0 for a view that is neither 2-D nor 3-D. In a 2-D view the object is noted only if it
// had a segment there.
int eraseFromActiveView(int view, int id, int sub, bool force) {
    const int type = sel_get_object_select_type(id), viewType = wrld_view_property_word();
    if (viewType == DR_VIEW_2D) {
        sel_remove_highlight_marks(id, sub);
        if (drDeleteObjectSegment(id, sub)) drNoteShown(id);
    } else if (viewType == DR_VIEW_3D) {
        eraseFrom3dView(view, id, sub, type, force);
    }
    return viewType == DR_VIEW_2D || viewType == DR_VIEW_3D;
}

// --- Views

void drawComparison(int fit) {
    // The model is drawn first and the other model over it, each only if its database can be made
    // current. The database and the colour mode are both put back, since later drawing depends on
    // them.
    const int database = models().GetCurrentDatabase();
    if (models().SetCurrentDatabase(DB_MODEL)) dr_draw_database(fit, 0, 0);  // at least what would be deleted
    // Set between the two drawings, so that it colours the other model alone.
    const int mode = drSetColorByMode(7);
    if (models().SetCurrentDatabase(DB_COMPARE)) dr_draw_database(fit, 0, 0);
    models().SetCurrentDatabase(database);
    drSetColorByMode(mode);
}

void drawAxisArrows() {
    // One closed outline in the shape of an L, from corner (-200, -200) round both arrows, with
    // the tips at 1000 on the x and y axes of the work plane.
    static constexpr Vector_c outline[] = {{700, -200}, {700, -300}, {1000, 0}, {700, 300},  {700, 200},  {200, 200},
                                           {200, 700},  {300, 700},  {0, 1000}, {-300, 700}, {-200, 700}, {-200, -200}};
    constexpr int segment = 1;
    geoTransformation_t workPlane;
    wrld_get_work_plane(workPlane);
    const geometry::SystemScope there(workPlane);
    // The symbol always has the same segment number, so the old one must go before it is drawn at
    // the new place.
    drDeleteObjectSegment(segment, 0);
    dr_create_segment(segment, 0, 0);
    drSetColour(2);
    kit_dxg_setlinetype(1);
    ndr_move_to({-200, -200, 0});
    for (const Vector_c& corner : outline) ndr_draw_to(corner);
    drSetColour(1);
    dr_close_segment();
}

void drawDecorations() {
    wrld_draw_selection_frames();
    io_draw_axis_symbols();
}

}  // namespace

ioViewScope_c::ioViewScope_c() : current(wrld_get_current_world()), drawn(wrld_get_draw_world()), system(geometry::Current()) {}

// The world that is drawn into is set after the current one, so the change of the current world
// can't decide it. The coordinate system comes back last, when the member system is destroyed
// after this body.
ioViewScope_c::~ioViewScope_c() {
    if (current && current != wrld_get_current_world()) wrld_set_current_world(current);
    wrld_set_draw_world(drawn);
}

// The record must be loaded before its coordinate system can be read from the cache. When that
// loading fails the current world has already changed, and only an ioViewScope_c held by the
// caller puts it back.
int io_activate_view(int view) {
    if (!wrld_set_current_world(view) || !wrld_load_view_record(view)) return 0;
    wrld_set_draw_world(view);
    geometry::SetCurrent(wrld_get_cached_view_record()->view_system);
    return 1;
}

// ---- Objects

bool io_extrema_in_view_depth(int view, const Extrema_c* box) {
    double up = 0, down = 0;
    geoTransformation_t system;
    // What can't be judged counts as within the depth: an object too many is drawn rather than one
    // too few.
    if (!view || !box || !applGetViewRange(view, up, down) || !applGetViewTransformation(view, system)) return true;
    // Sorted, so a range whose limits are the wrong way round still works.
    const auto [back, front] = std::minmax({-down, up});
    const Vector_c half = (box->max - box->min) / 2;
    const auto& normal = system.toLocal.r[2];
    const double middle = geometry::TransformPoint(system.toLocal, box->min + half).z;
    // Half the thickness of the box along the view's normal, without turning all eight corners.
    // Half sizes 100, 200, 50 and a normal of (0.6, 0.8, 0) give 60 + 160 = 220. With its middle
    // at 700 the box begins at 480, so a view that ends at 500 still shows it.
    const double reach = std::abs(normal[0] * half.x) + std::abs(normal[1] * half.y) + std::abs(normal[2] * half.z);
    return middle + reach >= back && middle - reach <= front;
}

bool io_reapply_highlight(int id, int) {
    sel_restore_highlight(id);
    return selt_is_object_selected(id, 0, 0);
}

int io_plot_object_in_view(int view, int id, const Extrema_c* box, unsigned forms) {
    const ioViewScope_c restored;
    // Answers 1 when there is nothing to draw here, also when the view can't be activated. The
    // depth is asked first, which spares the change of view for objects outside it.
    if (!id || !io_extrema_in_view_depth(view, box) || !io_activate_view(view)) return 1;
    const int result = plotInActiveView(view, id, forms);
    // The cached record may carry the forms of this one call and must not serve the next drawing.
    wrld_invalidate_view_record_cache();
    return result;
}

int io_plot_object(int id, const Extrema_c* box) {
    const int database = models().GetCurrentDatabase();
    if (database != DB_MODEL && database != DB_COMPARE) return 0;
    if (database == DB_COMPARE) {
        // While the other model is current, objects that are equal in both, or that the filter
        // rejects, are not drawn singly.
        const unsigned flags = models().GetChangeFlags(id);
        if (!io_comparison_filter(flags) || flags & DR_STATUS_EQUAL) return 0;
    }

    // An item of the open sketch is not drawn by itself: the whole sketch is.
    if (const int sketch = models().GetCurrentSketch(); sketch && models().dbGetObjectType(id) == DB_SKETCH_ITEM) {
        drNoteShown(id);
        drDrawSketchItems(sketch);  // marks and dimensions go with the lines
        return 1;
    }
    const std::vector<int> views = openModelViews();
    if (views.empty()) return 0;
    // Without a box from the caller the object's own is fetched once for all views. When that
    // fails too, the box stays null and no view is ruled out by its depth.
    Extrema_c own;
    if (models().dbGetObjectType(id) == DB_RASTER)
        box = nullptr;  // grids are seen at every level
    else if (!box && models().GetExtrema(id, 3, own))
        box = &own;
    // One view that fails turns the answer to 0. Views where the object is hidden or filtered out
    // don't count.
    int result = 1;
    for (const int view : views)
        if (!drVisibilityStatusIsHidden(view, id) && !drIsFilteredOut(view, id)) result &= io_plot_object_in_view(view, id, box, 0);
    return result;
}

// Points are left out, and joints and macros are followed down to what they contain. Component 0
// has no children and gives 1.
int io_plot_object_tree(int component) {
    int result = 1;
    for (const int id : component ? models().GetChildren(component) : Ids_t()) {
        const int type = models().dbGetObjectType(id);
        if (type != DB_POINT) result &= io_plot_object(id, nullptr);
        if (type == DB_JOINT || type == DB_MACRO) result &= io_plot_object_tree(id);
    }
    return result;
}

int io_unplot_object_in_view(int view, int id, int sub, bool* wasErased, bool force) {
    const ioViewScope_c restored;
    // Set before anything can fail, so the caller gets a defined value even if the view can't be
    // activated.
    if (wasErased) *wasErased = false;
    if (!io_activate_view(view)) return 0;
    const int isDone = eraseFromActiveView(view, id, sub, force);
    if (wasErased) *wasErased = wrld_view_property_word() == DR_VIEW_3D;
    wrld_invalidate_view_record_cache();
    return isDone;
}

int io_unplot_object_in_active_view(int id, bool force) { return eraseFromActiveView(wrld_get_draw_world(), id, 0, force); }

int io_unplot_object(int id) {
    const std::vector<int> views = openModelViews();
    int result = !views.empty();
    const int database = models().GetCurrentDatabase();
    if (database != DB_MODEL && database != DB_COMPARE) return result;
    const auto isShownIn = [id](int view) { return glIsAnythingShown(id, view); };
    // Must come before the erasing, as afterwards no view would show anything of the object. The
    // views are only asked while changes are being shown.
    if (drIsChangeShown() && std::ranges::any_of(views, isShownIn)) drNoteShown(id);
    bool isGoneFromScene = false;
    for (const int view : views) {
        bool wasErased = false;
        // Forced, so the shared geometry goes as well: the object has changed or is gone for every
        // view.
        result &= io_unplot_object_in_view(view, id, 0, &wasErased, true);
        isGoneFromScene |= wasErased;
    }
    // What 3-D views share outlives them, and the next one must not find the old shape.
    if (!isGoneFromScene && glGetCurrentWorld()) glDeleteObjectFromWorlds(id, 0, sel_get_object_select_type(id), 0);
    dglForgetTemporaryMaterials(id);
    if (!models().dbGetObjectType(id)) drVisibilityStatusForget(id);  // its number may come back with another object
    return result;
}

int io_redraw_object_in_gl_view(int id) {
    const int view = wrld_get_current_world();
    if (applGetViewType(view) != DR_VIEW_3D) return 0;
    // The old geometry has to be invalid before the object is plotted again, or the view could go
    // on using it.
    glInvalidateObject(id);
    io_plot_object_in_view_now(view, id, 0);
    return 0;
}

bool io_views_depend_on_numbers() {
    // A plain search of the filter text: the word anywhere in the rows of one view is enough.
    return io_views_tell([](selViewFilter_c& filter) { return filter.GetRowsAsText().find("POSITION") != std::string::npos; });
}

// ---- Views

int io_redraw_view(int view, int mode, int fit, unsigned on, unsigned off, int keep) {
    const ioViewScope_c restored;
    if (!io_activate_view(view)) return 0;
    // Only a full redraw starts from an empty view. Mode 1 draws over what is there, and with
    // classes given the rest of the picture must stay.
    if (mode != 1 && !on && !off) wrld_clear_view_graphics(view, keep);
    io_activate_view(view);  // clearing has visited other views
    // A comparison is drawn in full each time: on and off have no effect, and the open sketch and
    // the target point are left out.
    if (isComparisonShown) {
        drawComparison(fit);
        return 1;
    }
    dr_draw_database(fit, on, off);
    if (const int sketch = models().GetCurrentSketch()) drDrawSketchItems(sketch);
    // Only a view that was framed and still has a window row gets its target point.
    if (const GlWindowRow* window = glWasFramed(view) ? glSelectWindowRow(view) : nullptr) drShowTargetPoint(view, window->Centre);
    return 1;
}

int io_redraw_view_and_symbol(int view, int mode, int keep) {
    const int result = io_redraw_view_objects(view, mode, 0, keep);
    io_draw_axis_symbol(view);
    wrld_draw_selection_frames();
    return result;
}

int io_redraw_all_views_flags(unsigned on, unsigned off) {
    for (const int view : openModelViews()) io_redraw_view_flags(view, on, off);
    return 1;
}

// The grid class is named both as disappearing and as appearing, so the grids are drawn anew and
// all else stays. The same is done in io_draw_axis_symbols.
int io_redraw_snap_views() {
    int result = 0;
    for (const int view : openModelViews()) result |= io_redraw_view_flags(view, gridClass, gridClass);
    return result;
}

int io_redraw_all_views(int fit, int mode, int keep) {
    const std::vector<int> views = openModelViews();
    int result = !views.empty();
    // Results are switched on for all the views and the decorations together, and off again only
    // at the end.
    analysisShowResults(true);
    for (const int view : views) result &= io_redraw_view_objects(view, mode, fit, keep);
    drawDecorations();
    analysisShowResults(false);
    return result;
}

int io_refresh_view(int view, int keepExtents) {
    // The extents are determined before drawing, so that the redraw finds the new ones.
    if (!keepExtents) srch_calculate_tree_minmax();
    return io_redraw_view_objects(view, 0, 0, 0);
}

// Tries the short way first, where dr_follow_reach adapts what is already drawn. If that declines,
// or a comparison is shown, the view is redrawn in full.
int io_follow_reach(int view, bool isSmaller) {
    if (!isComparisonShown) {
        srch_calculate_tree_minmax();
        const ioViewScope_c restored;
        if (!io_activate_view(view)) return 0;
        if (dr_follow_reach(isSmaller)) return 1;
    }
    return io_refresh_view(view, 0);
}

int io_refresh_all_views(int keepExtents) {
    // Determined once here, and each view is then told to keep them: with five views that is one
    // calculation and not five.
    if (!keepExtents) srch_calculate_tree_minmax();
    int result = 1;
    for (const int view : openModelViews()) result &= io_refresh_view(view, 1);
    drawDecorations();
    return result;
}

int io_refresh_selected_views(int keepExtents) {
    std::vector<int> ids, subs, types;
    selt_get_selected_arrays(ids, subs, types);
    int result = 0;
    for (size_t i = 0; i < ids.size(); ++i)
        if (types[i] == DB_VIEW && ids[i] > 0) result |= io_refresh_view(ids[i], keepExtents);
    // Reached also when the selected views all failed, since the result is then still 0.
    if (!result) result = io_refresh_view(activeView(), keepExtents);
    drawDecorations();
    return result;
}

// A 3-D view is marked for painting by its number; others are redrawn through the name of their
// window.
int io_redraw_view_by_name(int view) {
    const std::string name = applGetViewWindowName(view);
    if (applGetViewType(view) == DR_VIEW_3D)
        glInvalidateWindow(view);
    else
        daw_redrawworld(name.c_str());
    return 1;
}

int io_redraw_views_by_name() {
    for (const int view : applGetOpenViewIds()) io_redraw_view_by_name(view);
    return 1;
}

int io_draw_axis_symbol(int view) {
    // A 3-D view isn't activated for this, so nothing has to be put back. Other views draw the
    // arrows themselves and need the scope.
    if (applGetViewType(view) == DR_VIEW_3D) {
        const int result = wpRedrawWorkPlaneSymbol(view);
        glUpdateGridAndAxes(view);
        glInvalidateWindow(view);
        return result;
    }
    const ioViewScope_c restored;
    if (view < 1 || !applIsModelViewIndex(view) || !io_activate_view(view)) return 0;
    drawAxisArrows();
    return 1;
}

int io_draw_axis_symbols() {
    constexpr int workPlane = 4;
    const std::vector<int> views = openModelViews();
    const bool showsWorkPlaneGrid = !views.empty() && diaGetSnapPlane() == workPlane;
    int result = !views.empty();
    for (const int view : views) {
        if (showsWorkPlaneGrid) {
            // These small redraws must not bring up the cancel dialog. The former setting is put
            // back after each view, as a caller may have forbidden it already.
            const int before = diaGetCancelDialogAllowed();
            diaSetCancelDialogAllowed(0);
            io_redraw_view_flags(view, gridClass, gridClass);
            diaSetCancelDialogAllowed(before);
        }
        result &= io_draw_axis_symbol(view);
    }
    // The cache was last used for one of these views, so the next reader has to load its own
    // record.
    wrld_invalidate_view_record_cache();
    return result;
}

int io_get_view_mode_word(int view) {
    applView_t record;
    // 0 is also the answer when the record can't be read.
    return applGetViewRecord(record, view < 1 ? activeView() : view) ? record.projection : 0;
}

int io_toggle_view_display_word() {
    int result = 0;
    for (const int view : openModelViews()) {
        applView_t record;
        if (!applGetViewRecord(record, view) || (record.projection != 0 && record.projection != 2)) continue;
        // Exchanges 0 and 2. Views with another projection were passed over above.
        record.projection = 2 - record.projection;
        // The open view follows only when the table has taken the change, so the two don't differ.
        if (applUpdateViewRow(record)) {
            wrld_modify_view(record);
            result = 1;
        }
    }
    return result;
}

int io_set_view_extents(int view, const Extrema_c& corners) {
    // Adding both corners to an empty box sorts them: (500, 0, 0) and (100, 300, 0) become (100,
    // 0, 0) and (500, 300, 0).
    Extrema_c box;
    for (const Vector_c& corner : {corners.min, corners.max}) box.Add(corner);
    if (!applSetViewCamera(view, box.min, box.max)) return 0;
    drawings::Drawings_i::Get(0)->DisplayChanged();
    return 1;
}

// ---- Comparison

int io_get_comparison_display() { return isComparisonShown; }

int io_set_comparison_display(int on) {
    isComparisonShown = on;
    return 1;
}

int io_get_draw_model_too() { return isModelShownToo; }

int io_set_draw_model_too(int on) {
    isModelShownToo = on;
    return 1;
}

// Hidden outweighs everything else, and ignored objects need the first setting. What is left
// passes if the plan has an action for it, or by the second setting if it has none.
int io_comparison_filter(unsigned flags) {
    if (!isComparisonShown || flags & DR_STATUS_HIDDEN) return 0;
    if (flags & DR_STATUS_IGNORED && !diaPlanGetSetting1()) return 0;
    return diaPlanGetAction(flags) || diaPlanGetSetting2();  // what nothing is done with
}

bool io_comparison_deletes(int id) {
    // The status display doesn't treat deleted objects apart; there io_comparison_shows goes by
    // the filter alone.
    if (!isComparisonShown || drIsStatusDisplay()) return false;
    const unsigned flags = models().GetChangeFlags(id);
    return flags & DR_STATUS_DELETED && io_comparison_filter(flags);
}

bool io_comparison_replaces(int id) {
    if (!isComparisonShown) return false;
    // Both questions must be put to the other model, as the same number may have different flags
    // in ours. The guard holds until the answer has been worked out.
    const model::store::DbGuard other(DB_COMPARE);
    return models().IsKnownObject(id) && io_comparison_filter(models().GetChangeFlags(id));
}

// The status display goes by the filter alone, and without a comparison everything is shown.
// Otherwise an object must be one that the comparison deletes, unless the model is shown too, and
// in both cases it gives way to the other model's object of the same number. If 42 was changed
// there and passes the filter, ours is not shown even with the model switched on.
bool io_comparison_shows(int id) {
    if (drIsStatusDisplay()) return io_comparison_filter(models().GetChangeFlags(id));
    if (!isComparisonShown) return true;
    if (!isModelShownToo && !io_comparison_deletes(id)) return false;
    return !io_comparison_replaces(id);
}
