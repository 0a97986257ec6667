/*
 * Draws the model's objects into a view, or erases and redraws chosen classes of them. Control
 * runs from drawDatabase, which handles dialog, progress and flags, to drawView, which finds
 * candidates through ViewVolume_c, sifts them by class, depth and filter, and passes each survivor
 * to dr_draw_object. That function picks a visitor with a drawer factory, or a drawer that works
 * on the plain record. The map reached remembers how far each view was drawn, so that a change of
 * reach can be followed by drawing what is missing. The view's system has to be current before a
 * ViewVolume_c is made or asked.
 */
#include "view/drawers/dr_draw_database.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <set>
#include <utility>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_object.h"
#include "corpa/records/beside_model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/defining_points.h"
#include "corpa/store/store.h"
#include "dialogs/questions/cancel_dialog.h"
#include "fundora/cancel.h"
#include "fundora/heap.h"
#include "fundora/log.h"
#include "fundora/long_work.h"
#include "fundora/process.h"
#include "fundora/timer.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/dgl/bolt_groups.h"
#include "view/dgl/grouping_boxes.h"
#include "view/dgl/object_symbols.h"
#include "view/dgl/part_drawing.h"
#include "view/dgl/work_area_marks.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_drawer_visitor.h"
#include "view/drawers/dr_handles.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/bolt_drawer.h"
#include "view/drawers/grafo/part_drawer.h"
#include "view/drawers/grafo/record_drawers.h"
#include "view/drawers/object_colours.h"
#include "view/drawers/put_off.h"
#include "view/drawers/shown_change.h"
#include "view/drawers/visibility_status.h"
#include "view/libio/draw_views.h"
#include "view/scene/graphics_objects.h"
#include "view/selection/filters/view_filters.h"
#include "view/selection/highlight_views.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "view/selection/shown_objects.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"
#include "view/windows/view_windows.h"
#include "view/world/current_world.h"
#include "view/world/segment_hash.h"
#include "view/world/view_extents.h"
#include "view/world/world_views.h"

namespace {

using geometry::Extrema_c;

bool isDrawingDatabase = false;
int percentBefore = 0;  // of the bar of a longer piece of work, which the drawing ends

// --- One object

bool isDrawnByVisitor(int type) {
    // The numbers must stay in ascending order, because the binary search below would miss types
    // in an unsorted list. A type listed here goes to a visitor in both kinds of view and doesn't
    // reach the record drawers.
    static constexpr int types[] = {7,  13, 24, 30, 42, 46, 47, 48, 50, 51, 52, 53, 58, 59, 64, 72, 73,
                                    74, 76, 77, 78, 79, 80, 81, 83, 84, 85, 88, 89, 90, 91, 92, 93};
    return std::ranges::binary_search(types, type);
}

// The object made here is owned for the length of the call, while the factory is shared and stays
// alive. True means that the visitor ran, not that something became visible; false means that
// there was no object or no factory.
bool drawByVisitor(int id, int viewType, int world) {
    const std::unique_ptr<coCommonObject_c> object(models().GetObject(id));
    drDrawerFactory_c* factory = object ? GetDrawerFactory(viewType, world) : nullptr;
    if (!factory) return false;
    const std::unique_ptr<drDrawerVisitor_c> visitor(CreateDrawerVisitor());
    visitor->SetFactory(factory);
    object->Accept(*visitor);
    return true;
}

// The fittings and line cuts of a cut part stand where those of the part stand from which it was made.
bool isPlaneOfCutter(int id, int type) {
    // Only fittings and cuts are read as db_cut_s; for other types owner stays 0. A cut without a
    // record also gets 0 and is therefore drawn like an ordinary one.
    const auto* cut = type == DB_FITTING || type == DB_CUT ? model::store::Db().Get<db_cut_s>(id) : nullptr;
    const int owner = cut ? models().dbGetObjectType(cut->part) : 0;
    return owner == DB_ANTIMATERIAL || owner == DB_WELD_CUT;
}

// The type comes from the record itself, unlike in the 3-D twin, which is told it. A missing
// record and the plane of a cutter return before the callback; a type without a case reaches the
// end with result 0.
bool dr_draw_record_object_2d(int id) {
    const auto record = drReadRecord<db_object_s>(id);
    if (!record || isPlaneOfCutter(id, record->type)) return false;
    int result = 0;
    switch (record->type) {
        case DB_POINT: result = drDrawPointGrafo(*record); break;
        case DB_JOINT: result = drDrawJointGrafo(*record); break;
        case DB_MACRO: result = drDrawMacroGrafo(*record); break;
        case DB_FITTING:
        case DB_CUT: result = drDrawCutGrafo(*record); break;
        case DB_PART:
        case DB_ANTIMATERIAL:
        case DB_ADDMATERIAL:
        case DB_WELD_CUT: result = drDrawPartObject(*record); break;
        case DB_SCREW: result = drDrawBoltObject(*record); break;
    }
    // This runs whatever the drawer returned, so the callback also hears of objects for which
    // nothing was drawn.
    if (const drAfterDraw2d_t afterDraw = drGetAfterDraw2dCallback()) afterDraw(id, 0);
    return result;
}

// Reads the record in the form that the given drawer takes. Without a record the drawer isn't
// called and the result is false.
template <class Record_t>
bool drawRecord(int id, dglWorldContext_t& context, int (*draw)(const Record_t&, dglWorldContext_t&)) {
    const auto record = drReadRecord<Record_t>(id);
    return record && draw(*record, context);
}

bool dr_draw_record_object_3d(int id, int type, dglWorldContext_t& context) {
    if (isPlaneOfCutter(id, type)) return false;
    switch (type) {
        case DB_POINT: return drawRecord(id, context, dglDrawPointRecord);
        case DB_JOINT: return drawRecord(id, context, dglDrawJointRecord);
        case DB_MACRO: return drawRecord(id, context, dglDrawMacroRecord);
        case DB_FITTING:
        case DB_CUT: return drawRecord(id, context, dglDrawCutRecord);
        case DB_PART:
        case DB_ANTIMATERIAL:
        case DB_ADDMATERIAL:
        case DB_WELD_CUT: return drawRecord(id, context, dglDrawPart);
        case DB_SCREW: return drawRecord(id, context, dglDrawBoltGroup);
        default: return false;
    }
}

// What 3-D views have built under an identifier may be the object of the model or that of the compared one.
void forgetShapeOfOtherDatabase(int id) {
    static std::set<int> compared;
    // Both calls yield true just when the object changes sides: insert when it is new to the set,
    // erase when it was in it. An object drawn twice during a comparison and twice after it loses
    // its shape at the first and the third drawing, and keeps it at the others.
    if (drIsStatusDisplay() ? compared.insert(id).second : compared.erase(id)) glInvalidateObject(id);
}

// --- What lies in a view

bool isAnalysisObject(int type) { return type == DB_ANALYSIS_PART || type == DB_ANALYSIS_NODE || type == DB_ANALYSIS_NODELINK; }

// Looks at the view's normal in global coordinates and asks how far its largest component falls
// short of 1. The limit of 2e-6 is a tilt of about 0.002 radians, or 0.11 degrees. A plan view
// turned about its own normal keeps z = 1 and so isn't oblique.
bool dr_view_is_oblique(const applView_t& view) {
    const Vector_c z = geometry::Normalised(geometry::TransformDirection(view.view_system.toGlobal, {0, 0, 1}));
    return 1 - std::max({std::abs(z.x), std::abs(z.y), std::abs(z.z)}) >= 2e-6;
}

// Takes the box around the eight moved corners, which under a rotation is larger than the moved
// box itself. The bits of i choose the corner: i = 5 takes max.x, min.y and max.z.
Extrema_c transformed(const Extrema_c& box, const geoMatrix4x3_t& matrix) {
    Extrema_c result;
    for (int i = 0; i < 8; ++i)
        result.Add(geometry::TransformPoint(matrix,
                                            {i & 1 ? box.max.x : box.min.x, i & 2 ? box.max.y : box.min.y, i & 4 ? box.max.z : box.min.z}));
    return result;
}

// Searching goes in two steps: a global box for the index of the model, then, in oblique views and
// comparisons, a finer test of each object in the view's own system. The first step may find too
// much there, because the global box around a tilted slab also covers space outside it.
class ViewVolume_c {  // the work area of a view, as far as its depth reaches. To be asked while the view's system is the current one
public:
    explicit ViewVolume_c(const applView_t& view) : isCulled(dr_view_is_oblique(view) || drIsStatusDisplay()) {
        const Extrema_c area = transformed({view.box_min, view.box_max}, view.view_system.toLocal);
        // Depths are distances from the view plane, downwards with the sign turned. With
        // depth_down 500 and depth_up 1000 the range is -500 to 1000. Taking min and max keeps the
        // order when a depth is negative: depth_down -300 and depth_up 100 give 100 to 300.
        const double back = std::min(-view.depth_down, view.depth_up), front = std::max(-view.depth_down, view.depth_up);
        meetsWorkArea = view.depth_up > area.min.z && area.max.z > -view.depth_down;

        Extrema_c slab = area;
        // The searched slab is the depth range cut to the work area: a range of -500 to 1000 and
        // an area from -200 to 6000 leave -200 to 1000. If the two don't meet, searched stays
        // empty and Search finds no more than grids.
        slab.min.z = std::max(back, area.min.z);
        slab.max.z = std::min(front, area.max.z);
        if (!slab.IsEmpty()) searched = transformed(slab, view.view_system.toGlobal);

        // Unlike the slab, this box keeps the full depth range and isn't cut to the work area in
        // z.
        cull = {{area.min.x, area.min.y, back}, {area.max.x, area.max.y, front}};
        if (!qzAssert(geometry::Distance(area.min, area.max) > 1 && front - back > 1, "Result")) cull = {{}, {}};
    }

    bool MeetsWorkArea() const { return meetsWorkArea; }
    // Global; empty: an oblique view reaches no simple box.
    Extrema_c Reach() const { return isCulled ? Extrema_c() : searched; }

    // Outside comparisons the result is expected in ascending order, and each grid is inserted at
    // its place to keep it so: grid 5 goes into 3, 8 as 3, 5, 8, while grid 8 is already there and
    // is not doubled.
    Ids_t Search(unsigned classes) const {
        if (drIsStatusDisplay()) return withClass(productmodel::ShownObjectIds(), classes);  // only the model has an index
        Ids_t ids = searched.IsEmpty() ? Ids_t() : models().ObjectsInBox(searched, classes);
        for (const int grid : withClass(productmodel::ShownObjectIds(DB_RASTER), classes))  // they are seen at every level
            if (const auto place = std::ranges::lower_bound(ids, grid); place == ids.end() || *place != grid) ids.insert(place, grid);
        return ids;
    }

    // In a straight view the index has done the whole work and the answer is true at once.
    // Otherwise an object is dropped just when its box is known and lies outside; grids and
    // objects without a box stay.
    bool Holds(const db_object_s& object) const {  // of those that were found
        Extrema_c box;
        return !isCulled || object.type == DB_RASTER || !models().GetExtrema(object.id, 4, box) || box.Overlaps(cull);
    }

private:
    static Ids_t withClass(Ids_t ids, unsigned classes) {
        std::erase_if(ids, [=](int id) { return !(drReadRecord<db_object_s>(id).value_or(db_object_s()).flags & classes); });
        return ids;
    }

    bool isCulled, meetsWorkArea = false;
    Extrema_c searched, cull;  // global; in the view's system
};

// Settles once for a whole pass which filter holds. When the view names the standard filter and
// the model keeps a text for that view, the filter is built from the text; in other cases it is
// looked up from the view's record.
class ViewFilter_c {
public:
    explicit ViewFilter_c(applView_t record) : view(std::move(record)) {
        const std::string rules = view.view_filter == "standard" ? models().GetViewFilterText(view.view_number) : "";
        filter = rules.empty() ? sel_get_view_filter(view) : sel_create_view_filter();
        if (!rules.empty()) {
            filter->SetRowsFromText(rules);
            // The name is cleared in this copy and in the cached record, so that whoever reads
            // either of them no longer takes the view for one with the standard filter.
            view.view_filter.clear();
            wrld_put_view_record_cache(view);
        }
    }

    bool IsOn() const { return filter && !filter->IsAlwaysTrue(); }
    bool Accepts(const db_object_s& object) const {
        return sel_view_filter_accepts(object.id, object.type, object.type == DB_PLANE ? models().GetSubType(object.id) : 0, view,
                                       filter.get());
    }

private:
    applView_t view;
    std::shared_ptr<selViewFilter_c> filter;
};

unsigned shownClasses(int world) {
    unsigned classes = 0;
    applGetViewFlags(world, classes);
    return classes;
}

constexpr unsigned analysisClass = 0x1000000;  // searched in every view: such objects know themselves whether they are shown

// Analysis objects pass whatever the classes are, matching the search, which adds their class each
// time. In a redraw of a few classes they are therefore drawn again, and eraseObjects leaves them
// standing.
bool isWanted(const db_object_s& object, unsigned classes, const ViewVolume_c& volume) {
    if (!io_comparison_shows(object.id)) return false;
    return (object.flags & classes || isAnalysisObject(object.type)) && volume.Holds(object);
}

// --- The passes

template <class Work_t>
size_t forEachUntilCancelled(const Ids_t& ids, Work_t work) {  // how many
    // The bar moves about a hundred times, and the minimum of 1 keeps the modulo below from
    // dividing by zero: 50 objects give step 1, 250 give step 2.
    const size_t step = std::max<size_t>(ids.size() / 100, 1);
    size_t done = 0;
    const auto isCancelled = [] { return cncl_cancel_pressed() && !cnclTakingBack_c::IsAlive(); };  // by which nothing is left out
    while (done < ids.size() && !isCancelled()) {
        work(ids[done++]);
        // The bar runs from percentBefore to 100. If 60 percent were done before, 100 of 200
        // objects put it at 60 + 100 * 40 / 200 = 80. A single object doesn't touch it.
        if (ids.size() > 1 && done % step == 0)
            cncl_set_progress_pos(1, percentBefore + static_cast<int>(done * (100 - percentBefore) / ids.size()));
    }
    return done;
}

struct Touched_s {
    int id, type;
};

// The origin is marked even where the depth range misses the work area. Both keys held down
// together, or the option, suppress the two marks alike.
void drawOwnMarks(int viewType, const ViewVolume_c& volume) {
    constexpr int shift = 16, control = 17;
    if ((tools::getasynckeystate(shift) && tools::getasynckeystate(control)) || optOptions_c::Get().GetBool("QZ_HIDE_WORKAREA")) return;
    if (viewType != DR_VIEW_2D && viewType != DR_VIEW_3D) return;
    viewType == DR_VIEW_2D ? drDrawOriginMarkerGrafo() : dglDrawOriginInView();
    if (volume.MeetsWorkArea()) viewType == DR_VIEW_2D ? drDrawWorkAreaGrafo() : dglDrawWorkAreaInView();
}

// Returns what was erased together with its type, because showPartsOfErasedPours later has to pick
// out the pours.
std::vector<Touched_s> eraseObjects(int world, unsigned classes, const ViewVolume_c& volume) {
    std::vector<Touched_s> erased;
    forEachUntilCancelled(volume.Search(classes), [&](int id) {
        const int type = models().dbGetObjectType(id);
        if (isAnalysisObject(type)) return;
        io_unplot_object_part_in_view(world, id, 0, false);
        erased.push_back({id, type});
    });
    wrld_reload_current_view_record();
    return erased;
}

// What each view reached when it was drawn last; global, and empty where nobody can tell. One that reaches farther since then need not look
// at all objects.
std::map<int, Extrema_c> reached;

// Cuts from the outer box a slab on either side of the inner one along each axis. With inner x
// from 0 to 10 and outer x from -5 to 12 these are -5 to 0 and 10 to 12; a side that hasn't moved
// outwards gives none. The slabs overlap at edges and corners, so the result is unsorted and an
// object can occur several times.
Ids_t reachingOut(const Extrema_c& inner, const Extrema_c& outer, unsigned classes) {  // from the one box into the rest of the other
    Ids_t ids;
    for (double Vector_c::*side : {&Vector_c::x, &Vector_c::y, &Vector_c::z}) {
        Extrema_c below = outer, above = outer;
        below.max.*side = std::min(outer.max.*side, inner.min.*side);
        above.min.*side = std::max(outer.min.*side, inner.max.*side);
        for (const Extrema_c& slab : {below, above})
            if (slab.min.*side < slab.max.*side) std::ranges::copy(models().ObjectsInBox(slab, classes), std::back_inserter(ids));
    }
    return ids;
}

class Present_c {  // what needs no drawing when a view only becomes larger or smaller
public:
    explicit Present_c(const applView_t& view) : world(view.view_number), is3d(view.view_type == DR_VIEW_3D) {
        if (const model::store::Journal_c& journal = model::store::Db().Journal(); journal.HasOpenChanges()) changed = journal.Info(0).ids;
        // Holds looks numbers up by binary search, which needs them sorted. The list is a
        // snapshot: what changes after construction isn't in it.
        std::ranges::sort(changed);
    }
    bool Holds(int id) const {
        if (std::ranges::binary_search(changed, id)) return true;  // the end of their step draws them
        return isAlike(models().dbGetObjectType(id)) && IsShown(id);
    }
    // In 3-D an object that was put off counts as shown, though it has no picture yet; otherwise
    // following the reach would handle it as missing.
    bool IsShown(int id) const {
        return is3d ? glIsAnythingShown(id, world) || drIsPutOff(world, id) : wrld_segment_hash_find(id, 0) != nullptr;
    }

    // An empty box, which a view not yet drawn gets from the map as well, leads to the full
    // search. Otherwise the strips beyond the old reach are searched, and to them come the objects
    // of types that aren't alike, wherever they lie in the new reach, since these are drawn again
    // even if they are shown.
    Ids_t Search(const ViewVolume_c& volume, unsigned classes) const {  // at least all that has to be drawn
        const Extrema_c before = reached[world], reach = volume.Reach();
        if (before.IsEmpty() || reach.IsEmpty()) return volume.Search(classes);
        Ids_t ids = reachingOut(before, reach, classes);
        for (int type = DB_PART; type < DB_VIEW; ++type)
            if (!isAlike(type) && type != DB_ASSEMBLY && model::store::Db().Count(type))
                std::ranges::copy_if(model::store::Db().Ids(type), std::back_inserter(ids), [&](int id) {
                    const auto* object = model::store::Db().Find(id);
                    Extrema_c box;
                    return object->flags & classes && (type == DB_RASTER || (models().GetExtrema(id, 3, box) && box.Overlaps(reach)));
                });
        // The strips overlap one another and the lists by type, so without this an object would be
        // erased and drawn more than once.
        std::ranges::sort(ids);
        ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
        return ids;
    }

private:
    static bool isAlike(int type) {  // others may look different in a view that reaches farther
        static constexpr int alike[] = {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_FITTING,
                                        DB_CUT,  DB_JOINT,        DB_SCREW,       DB_WELDING,  DB_REBAR};
        return std::ranges::find(alike, type) != std::end(alike);
    }

    int world;
    bool is3d;
    Ids_t changed;
};

// What lies beyond the new reach of a view leaves it. False, and nothing done: it is quicker to draw the view anew.
bool eraseBeyond(const applView_t& view) {
    // ViewVolume_c below turns the work area into this system, so the scope has to come first.
    const geometry::SystemScope inView(view.view_system);
    const Extrema_c reach = ViewVolume_c(view).Reach();
    if (reached[view.view_number].IsEmpty() || reach.IsEmpty()) return false;
    constexpr double far = 1e12;
    const Ids_t outside = reachingOut(reach, {{-far, -far, -far}, {far, far, far}}, ~0u);
    // Decided before anything is erased, so that false leaves the view untouched. In a model of
    // 10000 objects more than 5000 hits give up; an object in a corner counts once for each slab
    // that it meets.
    if (outside.size() > model::store::Db().Count() / 2) return false;
    const Present_c present(view);
    for (const int id : outside) {
        const int type = models().dbGetObjectType(id);
        Extrema_c box;
        // The strips also find objects that merely cross the border. Those still overlap the reach
        // and stay, as do grids and objects without a box.
        const bool isBeyond = type != DB_RASTER && models().GetExtrema(id, 3, box) && !box.Overlaps(reach);
        if (isBeyond && present.IsShown(id)) io_unplot_object_part_in_view(view.view_number, id, 0, false);
    }
    wrld_reload_current_view_record();
    return true;
}

bool canPutOff(size_t objects, const dglWorldContext_t& context) {
    const bool hasTexts = context.labels || context.display[4];  // which are as large as ever
    return drIsLargeView(objects) && !hasTexts && !io_get_comparison_display();
}

// Serves three kinds of drawing: the whole view, certain classes, and, with present, what is
// missing after a change of reach. The first alone resets the visibility status, the counts and
// the putting off, because the other two see just a part of the view.
std::vector<Touched_s> drawObjects(const applView_t& view, unsigned drawMask, bool wasErased, const ViewVolume_c& volume,
                                   const Present_c* present) {
    const int world = view.view_number;
    const unsigned shown = shownClasses(world);
    wrld_remember_view_display_transformation(world);
    const dglContext_t context = view.view_type == DR_VIEW_3D ? dglOpenWorldContext(world) : nullptr;
    const bool isWhole = !drawMask && !wasErased && !present, isCounted = isWhole && context && drVisibilityStatusIsEnabled();
    if (isWhole) drVisibilityStatusClear(world);
    if (isCounted) context->filteredOut = context->hiddenByRepresentation = 0;

    const ViewFilter_c filter(view);
    if (isWhole && filter.IsOn()) drVisibilityStatusSetFiltered(world, model::store::Db().PeekNextId());
    std::vector<Touched_s> drawn;
    const unsigned searched = shown | analysisClass;
    const Ids_t found = present ? present->Search(volume, searched) : volume.Search(searched);
    if (isWhole && context) drStartPuttingOff(world, canPutOff(found.size(), *context));
    db_object_s object;  // of which no more is asked than its number, type and classes
    forEachUntilCancelled(found, [&](int id) {
        if (drIsDefiningPoint(id) || (present && present->Holds(id))) return;
        // Holds and the drawers work in the current system, so it is set anew for each object
        // instead of relying on how the drawing of the one before left it.
        geometry::SetCurrent(view.view_system);
        const model::store::Object_s* const row = model::store::Db().Find(id);
        if (!row || drVisibilityStatusIsHidden(world, id)) return;
        object.id = id;
        object.type = row->type;
        object.flags = row->flags;
        // A redraw of certain classes searches all shown classes and narrows them here to
        // drawMask.
        if (!isWanted(object, drawMask ? drawMask : shown, volume)) return;
        // This comes before the filter: an object that the filter now rejects has to lose its old
        // picture too, and one that is drawn again must not stand there twice.
        if (present && !isAnalysisObject(object.type)) io_unplot_object_part_in_view(world, id, 0, false);
        if (filter.Accepts(object)) {
            // An object that is put off leaves at once, so it is neither listed as drawn nor
            // highlighted here.
            if (context && drPutOff(world, object)) return;
            if (view.view_type == DR_VIEW_2D && !wasErased && object.type == DB_RASTER) io_unplot_object_part_in_view(world, id, 0, false);
            if (!wrld_get_cached_view_record()) wrld_reload_current_view_record();
            dr_draw_object(id, object.type, view.view_type, context.get());
        } else if (context) {
            ++context->filteredOut;
        }
        drawn.push_back({id, object.type});
        io_reapply_highlight(id, object.type);
    });

    if (isCounted) {
        drVisibilityStatusSetFilteredCount(world, context->filteredOut);
        drVisibilityStatusAddHiddenByRepresentationCount(world, context->hiddenByRepresentation);
        drVisibilityStatusLog(world);
    }
    return drawn;
}

// --- Pours: a view shows either them or the parts whose concrete they hold

void showPartsOfErasedPours(const std::vector<Touched_s>& erased, dglWorldContext_t& context) {
    for (const auto& [id, type] : erased)
        if (type == DB_POUR_OBJECT)
            for (const int part : models().GetPourMembers(id)) dr_draw_object(part, models().dbGetObjectType(part), DR_VIEW_3D, &context);
}

// Removes the parts that drawn pours stand for, and also drawn parts that have valid continuous
// material information. Only the removal of members of a pour can lead to the refresh below.
void hidePartsOfDrawnPours(const std::vector<Touched_s>& drawn, const dglWorldContext_t& context) {
    const auto remove = [&](int id) {
        const int type = sel_get_object_select_type(id);
        return glIsObjectShown(id, 0, 0, type, context.world) && glDetachObject(id, 0, type, context.world);
    };
    bool wasMemberRemoved = false;
    for (const auto& [id, type] : drawn) {
        if (type == DB_PART && cmContinuousMaterialInfo_c(id).IsValid()) remove(id);
        if (type == DB_POUR_OBJECT)
            for (const int part : models().GetPourMembers(id)) wasMemberRemoved |= remove(part);
    }

    static bool isRefreshing = false;
    // The refresh draws the view and can lead back here, where the flag ends the circle. It is
    // tested last, so that it is set just when the refresh really follows.
    if (!wasMemberRemoved || !context.labels || std::exchange(isRefreshing, true)) return;
    io_refresh_view(context.world, 0);  // their labels go only with the whole picture
    isRefreshing = false;
}

// Repeats the drawing of replaced classes in the other open 3-D views, without erasing. Mask 0
// ends it at once, and the flag keeps a drawing started from here from going round the views
// again.
bool dr_draw_database_in_other_views(int fit, unsigned classes) {
    constexpr unsigned sharedByViews = 0x2A | 0x46C61500;
    static bool isRepeating = false;
    bool isAnyDrawn = false;
    if (!(classes & sharedByViews) || std::exchange(isRepeating, true)) return isAnyDrawn;
    {
        const ioViewScope_c restored;
        const int drawn = wrld_get_draw_world();
        for (const int view : applGetOpenViewIds()) {
            if (view == drawn || applGetViewType(view) != DR_VIEW_3D || !io_activate_view(view)) continue;
            dr_draw_database(fit, classes, 0);
            isAnyDrawn = true;
        }
    }
    isRepeating = false;
    return isAnyDrawn;
}

// Without masks the whole view is drawn; with eraseMask alone it is only erased; with both,
// erasing comes first so that the new pictures survive.
void drawView(const applView_t& view, unsigned drawMask, unsigned eraseMask, bool onlyMissing) {
    const geometry::SystemScope inView(view.view_system);
    const selDimensionsOfFew_c dimensions(selt_count_selected(true));
    const ViewVolume_c volume(view);
    if (!drawMask && !eraseMask) drawOwnMarks(view.view_type, volume);

    std::vector<Touched_s> erased, drawn;
    if (eraseMask) erased = eraseObjects(view.view_number, eraseMask, volume);
    const auto present = onlyMissing ? std::optional<Present_c>(view) : std::nullopt;
    if (drawMask || !eraseMask) drawn = drawObjects(view, drawMask, eraseMask != 0, volume, present ? &*present : nullptr);
    // Must follow drawObjects, whose search still needs the old reach. A cancelled drawing stores
    // an empty box, so that the next change of reach searches the whole volume instead of counting
    // on objects that were not drawn.
    if (!drawMask && !eraseMask) reached[view.view_number] = cncl_cancel_pressed() ? Extrema_c() : volume.Reach();
    if (view.view_type != DR_VIEW_3D) return;

    const dglContext_t context = dglOpenWorldContext(view.view_number);
    if (view.flags_c & DGL_SHOWS_POURS)
        hidePartsOfDrawnPours(drawn, *context);
    else
        showPartsOfErasedPours(erased, *context);
    if (!drawMask && !eraseMask) dglDrawBoxesOfSelected(view.view_number);
    drDrawPutOffInSight(view.view_number);
    glInvalidateWindow(view.view_number);
}

}  // namespace

bool drIsDefiningPoint(int id) { return model::store::IsDefiningPoint(model::store::Db(), id); }

bool drIsDrawingDatabase() { return isDrawingDatabase; }
void drSetDrawingDatabase(bool on) { isDrawingDatabase = on; }

bool dr_draw_object(int id, int type, int viewType, dglWorldContext_t* context) {
    tools::PrepareHeap();
    drNoteShown(id);
    if (viewType == DR_VIEW_3D) forgetShapeOfOtherDatabase(id);
    // An object that isn't represented loses its old segment, and the result is true, since
    // nothing remains to be done for it.
    if (viewType == DR_VIEW_2D && !drIsObjectRepresented(id, type)) {
        drDeleteObjectSegment(id, 0);
        return true;
    }
    if (isDrawnByVisitor(type)) return drawByVisitor(id, viewType, context ? context->world : wrld_get_current_world());
    if (viewType == DR_VIEW_2D) return dr_draw_record_object_2d(id);
    if (viewType != DR_VIEW_3D || !context) return false;
    // The 3-D record drawers run in the global system, whatever system the caller had set for the
    // view.
    const geometry::SystemScope global{geoTransformation_t()};
    return dr_draw_record_object_3d(id, type, *context);
}

size_t dr_draw_objects_in_view(int view, const Ids_t& ids) {
    const ioViewScope_c restored;
    const applView_t* cached = wrld_get_cached_view_record();
    // Copied by value, because activating the other view may replace what the pointer shows. At
    // the end the copy goes back into the cache, or the cache is emptied if it held nothing
    // before.
    const auto record = cached ? std::optional(*cached) : std::nullopt;
    const bool wasDrawing = isDrawingDatabase;
    // A view that can't be activated reports all objects as done, so that a caller who goes on
    // from the count doesn't try them again.
    if (!io_activate_view(view)) return ids.size();
    isDrawingDatabase = true;
    const selDimensionsOfFew_c dimensions(selt_count_selected(true));
    const geoTransformation_t system = geometry::Current();
    const int viewType = applGetViewType(view);
    const dglContext_t context = viewType == DR_VIEW_3D ? dglOpenWorldContext(view) : nullptr;
    const size_t drawn = forEachUntilCancelled(ids, [&](int id) {
        const int type = models().dbGetObjectType(id);
        geometry::SetCurrent(system);
        dr_draw_object(id, type, viewType, context.get());
        io_reapply_highlight(id, type);
    });
    isDrawingDatabase = wasDrawing;
    record ? wrld_put_view_record_cache(*record) : wrld_invalidate_view_record_cache();
    return drawn;
}

void dr_set_hidden_line_options() {
    optOptions_c& options = optOptions_c::Get();
    // Starts from the settings that the model has, so fields not set below keep their values.
    solids::HiddenLine_s settings = models().GetHiddenLine();
    settings.hidden = options.GetInt("QZ_HIDDEN_LINES_TYPE") != 1;
    settings.on = true;
    settings.bolts = options.GetInt("QZ_HIDDEN_LINES_SOLID_BOLTS");
    settings.settings[0] = 9;
    settings.settings[1] = 0;
    // The two masks differ by 0x408, the same bits that drawDatabase calls boltClasses.
    settings.classes = settings.bolts ? 0x50A : 0x102;
    settings.rest[0] = settings.rest[1] = 0;
    models().SetHiddenLine(settings);
}

static void drawDatabase(int fit, unsigned drawMask, unsigned eraseMask, bool onlyMissing) {
    constexpr int ofReading = 60;  // when a model is opened
    percentBefore = cncl_is_displayed() ? ofReading : 0;
    const bool canCancel = diaGetCancelDialogAllowed() && cncl_display_cancel_dialog(2000, "albl_Drawing_the_view", {}, {}, {}, 1);
    drSetDrawingDatabase(true);
    dr_set_hidden_line_options();
    if (fit) wrld_zoom_to_workarea();

    applView_t view;
    // If the record can't be had, drawing is left out, but the steps below still put away flag,
    // dialog and caches and end the drawing.
    const bool isThere = wrld_reload_current_view_record() && wrld_get_view_record(wrld_get_draw_world(), view);
    if (isThere) drawView(view, drawMask, eraseMask, onlyMissing);

    wrld_clear_display_system_cache();
    drSetDrawingDatabase(false);
    if (canCancel) cncl_delete_cancel_dialog();
    percentBefore = 0;
    constexpr unsigned boltClasses = 0x408;  // views share their form: that of the view counts which somebody has changed last
    // Only classes both erased and drawn count as replaced: drawMask 0x408 with eraseMask 0x40A
    // gives 0x408. The drawings that follow pass eraseMask 0, get 0 here and so start no further
    // round.
    const unsigned replaced = isThere && view.view_type == DR_VIEW_3D ? drawMask & eraseMask : 0;
    if (dr_draw_database_in_other_views(fit, replaced) && replaced & boltClasses) dr_draw_database(0, replaced & boltClasses, 0);
    models().EndDrawing();
}

void dr_draw_database(int fit, unsigned drawMask, unsigned eraseMask) { drawDatabase(fit, drawMask, eraseMask, false); }

bool dr_follow_reach(bool isSmaller) {
    applView_t view;
    // A smaller view first loses what lies beyond its reach. The drawing below is needed even
    // then: it renews the marks and the objects that look different, and stores the new reach.
    if (isSmaller && !(wrld_get_view_record(wrld_get_draw_world(), view) && eraseBeyond(view))) return false;
    drawDatabase(0, 0, 0, true);
    return true;
}

// False also stands for cases without an answer, such as an unknown object or view; true needs a
// filtered view whose filter rejects the object.
bool drIsFilteredOut(int world, int id) {
    if (!drVisibilityStatusIsFiltered(world) || drVisibilityStatusWasAskedFor(world, id)) return false;
    // The pieces of a connection are made anew with each change.
    if (drVisibilityStatusIsNew(world, models().GetTopFather(id))) return false;
    applView_t view;
    const int type = models().dbGetObjectType(id);
    if (!type || !applGetViewRecord(view, world)) return false;
    if (view.view_filter == "standard" && !models().GetViewFilterText(world).empty()) view.view_filter.clear();  // as ViewFilter_c does
    return !sel_view_filter_accepts(id, type, type == DB_PLANE ? models().GetSubType(id) : 0, view, sel_get_view_filter(view).get());
}

std::vector<int> drListObjectsOfView(int world) {
    applView_t view;
    if (!applGetViewRecord(view, world)) return {};
    const geometry::SystemScope inView(view.view_system);
    const ViewVolume_c volume(view);
    const ViewFilter_c filter(view);
    const unsigned shown = shownClasses(world);
    Ids_t ids = volume.Search(shown | analysisClass);
    // Applies the tests of hiding, class, depth and filter as drawObjects does for a whole view,
    // so a change to them there has to be made here too.
    std::erase_if(ids, [&](int id) {
        const auto object = drReadRecord<db_object_s>(id);
        return !object || drVisibilityStatusIsHidden(world, id) || !isWanted(*object, shown, volume) || !filter.Accepts(*object);
    });
    return ids;
}
