// Drawings of objects and of model views, from their settings to the finished sheet.

#include <algorithm>
#include <iterator>
#include <map>
#include <set>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/copies.h"
#include "plana/cut_off.h"
#include "plana/firm_options.h"
#include "plana/list.h"
#include "plana/made_anew.h"
#include "plana/making/all_bases.h"
#include "plana/making/border.h"
#include "plana/making/chain_distance.h"
#include "plana/making/curve.h"
#include "plana/making/features.h"
#include "plana/making/kept_extents.h"
#include "plana/making/lean_to.h"
#include "plana/making/left_places.h"
#include "plana/making/making.h"
#include "plana/making/own_chains.h"
#include "plana/making/plan_detail.h"
#include "plana/making/plan_levels.h"
#include "plana/making/roof.h"
#include "plana/making/settings.h"
#include "plana/making/sheet.h"
#include "plana/making/single_parts.h"
#include "plana/making/unfolded.h"
#include "plana/making_progress.h"
#include "plana/state.h"
#include "plana/text_store.h"
#include "plana/trees/tree.h"
#include "plana/view_map.h"
#include "plana/work_on.h"
#include "voluma/query_interface.h"

namespace drawings {

namespace {

// Builds drawings of objects and of model views in the drawing that is current in the shared
// state. CreateDrawing fills the properties, taken from a drawing being replaced, from the
// application or from fallback settings, and makes the views of an object; general and multi
// drawings leave it without views. AddModelViews brings views into a drawing from rows of the
// model, then runs FinishContent for dimensions and marks and PlaceContent for the arrangement.
// The scale is settled between dimensions and marks, because a new scale means dimensioning again.
// Views of single parts within an assembly drawing go through helpers of their own, which keep
// equal parts from being shown twice.
void takeWorkshopSettings(drDrawing_s& d, bool general) {  // where the application has none: all that is needed to build from it
    d.part_mark.create = 1;
    d.object_dimensioning.GridLineDims = d.object_dimensioning.GridLineOverallDims = 1;
    d.grid.text_frame = 4;  // a circle
    // General and multi drawings stop here with their grid setting untouched; the lines below are
    // for drawings of objects, where the grid is switched off and bolts, rebars and welds get
    // marks.
    if (general) {
        d.part_mark.for_sec = 0;
        return;
    }
    d.grid.grid_on = 0;
    d.bolt_mark.create = d.rebar_mark.create = d.weld_marks.create = 1;
    d.dimensioning.main_part_bevel = 2;
    d.dimensioning.main_part_shape = d.dimensioning.assembly_extrema = d.dimensioning.RebarDimensioningOn = 1;
    d.dimensioning.CloseRebarDimMarkToFather = d.dimensioning.SubassemblyPosition = d.dimensioning.SubassemblySecondaryParts = 1;
    d.dimensioning.EmbeddedObjects = 2;
}

// Borrowed, not owned: it points into the list of open drawings or at the copy that a MadeAnew_c
// holds, so it is valid while that object lives. Null means that a new drawing gets its settings
// in the ordinary way.
const DrawingDb_c* before = nullptr;  // whose properties a new drawing gets

bool takeAsBefore(drDrawing_s& d) {
    if (!before) return false;
    // The texts go before the assignment, which overwrites their ids; afterwards nothing would
    // know which ones to release.
    visitTexts(d, [](int& text) { all().ReleaseText(text); });
    d = before->Properties();
    // The copied ids belong to the store of the earlier drawing. Each is replaced by one valid in
    // the current drawing.
    visitTexts(d, [](int& text) { text = shareText(*before, text, *state().current); });
    return true;
}

}  // namespace

// Prefers the drawing as it is open, with changes not yet stored, and otherwise loads it read-only
// from its file. If the entry, the file or the properties can't be read, the pointer stays null
// and creation goes on as for any new drawing.
MadeAnew_c::MadeAnew_c(int drawing) {
    const auto open = std::ranges::find_if(state().open, [drawing](const auto& db) { return db->drawing == drawing; });
    if (open != state().open.end()) {
        before = open->get();
        return;
    }
    db_drawing_c_tag entry;
    if (!all().ReadDrawingEntry(drawing, entry) || entry.file.empty()) return;
    stored = std::make_unique<DrawingDb_c>(entry.key, drawing, OPEN_READ_ONLY);
    if (stored->store.Load(drawingsFolder() + entry.file) && stored->PropertiesId()) before = stored.get();
}
// The body of a destructor runs before its members are destroyed, so the pointer is cleared before
// the loaded copy goes.
MadeAnew_c::~MadeAnew_c() { before = nullptr; }

// Returns a set of bits, 0 when all went well. A solid that fails for the first object sets
// IMPOSSIBLE, for a later one PROBLEMS. If the first and third of three fail, the result is 2 | 1
// = 3; if only the second fails, it is 1. No objects at all count as impossible.
int DrawingCreation_i::PrepareObject(int object, int kind, const void*) {
    enum Problem_e { PROBLEMS = 1, IMPOSSIBLE = 2 };
    const std::vector<int> objects = objectsOf(kind, object);
    int result = objects.empty() ? IMPOSSIBLE : 0;
    for (const int id : objects) {
        // What is no part, or can't be tried because no solids are at hand, is passed over without
        // counting as a problem.
        if (!model().Get<db_part_s>(id) || !state().solids || state().solids->sol_create(id)) continue;
        result |= id == objects.front() ? IMPOSSIBLE : PROBLEMS;
    }
    return result;
}

// Needs a current drawing that already has its properties record, which is updated here and not
// added. For drawings of objects the result also depends on getting at least one view; general and
// multi drawings succeed without views.
bool DrawingCreation_i::CreateDrawing(const std::string& name, int object, int kind, const std::string&, const std::string (&titles)[4]) {
    DrawingDb_c* db = state().current;
    if (!db || !db->PropertiesId() || !CanCreate(kind)) return false;
    db->name = name;
    drDrawing_c handle;
    handle.Fields().Assign(db->Properties());
    handle.Fields().kind = kind;  // tells whose settings it gets
    const bool general = kind == KIND_GENERAL || kind == KIND_MULTI;
    // The order decides who provides the settings: the earlier drawing comes first, and the
    // application is not asked if there is one.
    const bool given = takeAsBefore(handle.Fields()) || (general ? callbacks().PutGeneralDrawingAttributesToObject(handle, nullptr)
                                                                 : callbacks().PutDrawingAttributesToObject(handle, nullptr, kind));
    drDrawing_s& d = handle.Fields();
    if (!given) takeWorkshopSettings(d, general);
    // Set after the settings are taken, since taking them from an earlier drawing replaces the
    // whole record, including id, kind and object.
    d.id = db->PropertiesId();
    d.kind = kind;
    d.object = object;
    // A multi drawing with four empty titles keeps the name and titles that came with its
    // settings. In other cases titles[0] becomes the name and titles[1] to titles[3] become
    // d.titles[0] to d.titles[2], even where they are empty.
    const bool isNamedBySettings = kind == KIND_MULTI && std::ranges::count(titles, "") == std::ssize(titles);
    if (!isNamedBySettings) d.name = titles[0];
    for (size_t i = 0; i < 3 && !isNamedBySettings; ++i) d.titles[i] = titles[i + 1];
    db->store.Update(d);
    drFrames_s frames;
    if (before)
        takeFrames(*before, *db);
    else if (callbacks().GetFramesOfNewDrawings(frames))
        all().SetDrawingFrames(frames);
    if (general && d.layout.size_searching_mode == 1) {  // also where no view comes that would need it
        drSheet_s sheet = sheetOf(*db);
        sheet.width = d.layout.width;
        sheet.height = d.layout.height;
        db->store.Update(sheet);
    }
    if (general) return true;
    const std::vector<int> objects = objectsOf(kind, object);
    return !objects.empty() && !makeObjectViews(d, object, objects).empty();
}

bool DrawingCreation_i::NeedsPostCreation(int kind, const void*, int) {
    return kind == KIND_ASSEMBLY && state().current && state().current->Properties().layout.include_single_parts;
}

// The views of a part as its own drawing shows them. False: it has none.
static bool takeExistingViews(DrawingDb_c& to, int part) {
    // From here on the part's own drawing is the current one, which is why the target comes in as
    // a parameter. Leave ends that before the result goes back to the caller.
    const int drawing = all().GetDrawingOfObject(part, KIND_SINGLE_PART);
    WorkOn_c work(drawing);
    if (!drawing || !work) return false;
    DrawingDb_c& from = *state().current;
    bool isAnyTaken = false;
    for (const int id : all().GetViews())
        if (const drView_s* view = from.ViewById(id); view && !view->parent && view->part_id)
            isAnyTaken |= takeView(from, id, to, DR_VIEW_SINGLE_PART) != 0;
    work.Leave(true);
    return isAnyTaken;
}

// Makes views for the parts of an assembly, one set for each position text, and returns the ids of
// the views that are new. They have no dimensions or marks yet: addSinglePartViews adds these at
// once, while after PostCreation that is left to FinishContent.
static std::vector<int> makeSinglePartViews(const drDrawing_s& of) {
    DrawingDb_c& db = *state().current;
    // A copy, because the settings for single parts must not reach the properties of the assembly
    // drawing.
    drDrawing_s d = of;
    const CopiedTexts_c texts(d);
    takeSinglePartSettings(d);
    std::vector<int> parts = objectsOf(KIND_ASSEMBLY, d.object), made;
    std::erase_if(parts, [](int object) { return !model().Get<db_part_s>(object); });
    // Hides the pointer of the same name above: here these are the views that existed at the
    // start, against which the new ones are told apart at the end.
    const std::vector<int> before = all().GetViews();
    std::set<std::string> positions;
    for (const int id : before)  // also of an equal part in another assembly, from whose drawing they were taken
        if (const drView_s& view = *db.ViewById(id); view.placement & DR_VIEW_SINGLE_PART && model().Get<db_part_s>(view.part_id))
            positions.insert(all().GetPositionText(view.part_id, 2));
    // What counts is that a text is stored for the part, not what it says. The note outlasts the
    // views, so views that were deleted don't come back until dropSinglePartViews removes it.
    for (const int part : parts)  // the user may have deleted them
        if (std::holds_alternative<std::string>(db.store.Meta(neededViews(part)))) positions.insert(all().GetPositionText(part, 2));
    for (const int part : parts) {
        // The insertion fails for a position already there, whether from an existing view, a note
        // or an earlier turn of this loop. With parts at P1, P1 and P2 the second is skipped.
        if (!positions.insert(all().GetPositionText(part, 2)).second) continue;
        if (boolOption("QZ_USE_EXISTING_SINGLE_PART_DRAWINGS_IN_ASSEMBLY_DRAWINGS") && takeExistingViews(db, part)) {
            // Written where views were taken from another drawing, so that a later run finds the
            // part settled even without them.
            db.store.SetMeta(neededViews(part), std::string());
            continue;
        }
        bool isFirst = true;
        for (const int id : makeObjectViews(d, part, objectsOf(KIND_SINGLE_PART, part))) {
            drView_s view = *db.ViewById(id);
            view.placement |= DR_VIEW_SINGLE_PART;
            // The exchange comes first in the condition, so it happens even if the first view has
            // a name. Later views of the part then stay without one instead of getting the
            // position text.
            if (std::exchange(isFirst, false) && view.name.empty()) view.name = all().GetPositionText(part, 2);  // which of them it is
            db.store.Update(view);
        }
    }
    // Comparing with the list from the start catches views made here and views taken from other
    // drawings alike.
    std::ranges::copy_if(all().GetViews(), std::back_inserter(made), [&](int id) { return !std::ranges::count(before, id); });
    return made;
}

bool DrawingCreation_i::PostCreation(bool) {
    if (!state().current) return false;
    makeSinglePartViews(state().current->Properties());
    return true;
}

namespace {

// Curved views leave early, with neither grids nor dimensions, and are not noted as dimensioned.
// In a general drawing, bolt views are dimensioned as bases and the others by groups; in other
// drawings the kind of view makes no difference here.
void dimensionAll(int id, const drDrawing_s& d) {  // and its grids
    // Nothing reads this object; it acts through its constructor and destructor, so it must stay a
    // named variable that lives to the end of the function.
    const Unfolded_c flat(*state().current->ViewById(id));
    if (Curve_c(*state().current->ViewById(id))) return;  // lines of the grid would cross it askew
    addGrids(id, d);
    if (d.kind != KIND_GENERAL)
        dimensionView(id, d);
    else
        state().current->ViewById(id)->view_type == GR_V_BOLT ? dimensionBase(id, d) : dimensionGroups(id, d);
    keepChainsApart(id);
    noteDimensioned({id});
}

void markAll(int id) {
    const Unfolded_c flat(*state().current->ViewById(id));
    if (Curve_c(*state().current->ViewById(id))) return markView(id, true);
    // Both sets are read before marking, since afterwards old marks can't be told from new ones.
    const std::set<int> known = marksIn(id), own = ownPlaces(id);
    leaveToGroupingMarks(id);
    markView(id, true);
    std::set<int> now = marksIn(id);
    // What remains are marks that are new or whose place was the program's own. With known marks
    // 1, 2, 3, own places 1, 2 and marks 1 to 4 afterwards, mark 3 drops out and 1, 2 and 4 are
    // noted.
    std::erase_if(now, [&](int mark) { return known.contains(mark) && !own.contains(mark); });  // the user has placed them
    noteOwnPlaces(id, now);
    notePlaces(*state().current->ViewById(id));
}

}  // namespace

void finishView(int id, const drDrawing_s& d) {
    dimensionAll(id, d);
    markAll(id);
}

// Unlike PostCreation, this also finishes the new views, with the settings of the assembly drawing
// and not those for single parts.
std::vector<int> addSinglePartViews(const drDrawing_s& d) {
    if (d.kind != KIND_ASSEMBLY || !d.layout.include_single_parts) return {};
    const std::vector<int> made = makeSinglePartViews(d);
    for (const int id : made) finishView(id, d);
    return made;
}

void dropSinglePartViews(const drDrawing_s& d) {
    // The ids were listed before the first deletion, so a view may be gone when its turn comes;
    // hence the test for null.
    for (const int id : all().GetViews())
        if (const drView_s* view = state().current->ViewById(id); view && view->placement & DR_VIEW_SINGLE_PART) all().DeleteObjectById(id);
    // Without its note a part counts as not yet shown, and makeSinglePartViews will make its views
    // again.
    for (const int part : objectsOf(KIND_ASSEMBLY, d.object)) state().current->store.SetMeta(neededViews(part), std::nullopt);
}

// Empties a view of dimensions, marks, welds and texts, whoever placed them, but keeps the view.
// Section marks stay, as they are not in the list of types, and just lose their extension.
void forgetContent(int id) {
    forgetMarks(id);
    const int world = all().GetWorldOfView(id);
    for (const int type : {GR_O_DIM_SET, GR_O_DIMENSION, GR_O_MARK, GR_O_WELD, GR_O_TEXT})
        for (const int object : all().GetObjectIds(type, world)) all().DeleteObjectById(object);
    for (const int mark : all().GetObjectIds(GR_O_SECTION_MARK, world))
        if (drSectionMark_s record; all().ReadRecord(mark, record)) {
            record.extension = {};
            state().current->store.Update(record);
        }
}

namespace {
class Sheets_c {  // that the layout may take, with the scales that it allows
public:
    // Without autoscale the list of scales is empty, and ScaleOf then answers 0 for any view. A
    // fixed sheet size leaves a single size to try.
    explicit Sheets_c(const drDrawing_s& d)
        : scales(d.layout.autoscale ? scalesIn(d.layout.view_scales) : std::vector<double>()),
          sizes(d.layout.size_searching_mode == 1 ? std::vector{std::pair(d.layout.width, d.layout.height)}
                                                  : sizesOf(d.layout.layout, d.layout.take)) {
        // Ascending order makes the first match the smallest sufficient number, which is the
        // largest drawing that fits.
        std::ranges::sort(scales);
    }
    // The first smaller scale at which the view fits on one; 0: it fits as it is, or at none.
    double ScaleOf(const drView_s& view, const Rect_s& whole) const {
        const Rect_s own = PaperOf(view, view.scale);
        const auto fits = [&](double scale) {
            const Rect_s box = PaperOf(view, scale);
            return std::ranges::any_of(sizes, [&](const std::pair<double, double>& size) {
                // The room around the view is whole minus own, measured at the present scale, and
                // is added unchanged at the scale tried. If own is 600 wide and whole 700, a view
                // that comes to 300 needs 300 + 700 - 600 = 400. Width and height must both fit
                // the same sheet.
                return box.Width() + whole.Width() - own.Width() <= size.first &&  // dimensions keep their size on paper
                       box.Height() + whole.Height() - own.Height() <= size.second;
            });
        };
        if (scales.empty() || fits(view.scale)) return 0;
        const auto fitting = std::ranges::find_if(scales, [&](double scale) { return scale > view.scale && fits(scale); });
        return fitting != scales.end() ? *fitting : 0;
    }
    // With the view's own box as the whole, the added room is zero.
    double ScaleOf(const drView_s& view) const { return ScaleOf(view, PaperOf(view, view.scale)); }  // without dimensions

private:
    // Takes the view by value, so that trying a scale changes nothing outside.
    static Rect_s PaperOf(drView_s view, double scale) {
        view.scale = scale;
        const drBox_s box = ViewMap_c(view).PaperBox();
        return Rect_s{box.min.x, box.min.y, box.max.x, box.max.y};
    }
    std::vector<double> scales;
    std::vector<std::pair<double, double>> sizes;
};

// What fits on no sheet at its scale would get its marks and dimensions for nothing.
void takeScaleThatFits(const drDrawing_s& d) {
    const Sheets_c sheets(d);
    double least = 0;
    // The view that needs the greatest scale number decides for the others, so that they keep a
    // common scale. Zero from all of them means no change.
    for (const int id : all().GetViews())
        if (const drView_s view = *state().current->ViewById(id); view.view_type == GR_V_MODEL)
            least = std::max(least, sheets.ScaleOf(view, annotatedBox(view)));
    for (const int id : least > 0 ? all().GetViews() : std::vector<int>()) {
        const drView_s was = *state().current->ViewById(id);
        const bool goesAlong = was.view_type == GR_V_MODEL || was.view_type == GR_V_3D;  // else that seems to be wanted larger
        // Views are only made smaller. With 80 needed, views at 50 and 75 go to 80, and one at 100
        // stays.
        if (!goesAlong || was.scale >= least) continue;
        drView_s view = was;
        view.scale = least;
        state().current->store.Update(view);
        followScale(was, view, freeMarks(was));
    }
}
}  // namespace

// Handles views that have no dimension yet, so it can run again after views are added without
// redoing the finished ones. Views of objects are finished one by one; general drawings go through
// all dimensions first, then the scale, then the marks.
void DrawingCreation_i::FinishContent() {
    DrawingDb_c* db = state().current;
    if (!db) return;
    const drDrawing_s d = db->Properties();
    std::vector<int> views = all().GetViews();
    std::erase_if(views, [db](int id) {
        const drView_s* view = db->ViewById(id);
        return !view || !all().GetObjectIds(GR_O_DIMENSION, view->world).empty();
    });
    if (d.kind != KIND_GENERAL) {
        for (const int id : views) finishView(id, d);
        return;
    }
    // The scale at which each view was dimensioned. Where the fitting changes it, a model view
    // gets its group dimensions anew before its marks are added.
    std::map<int, double> scales;
    for (const int id : views) {
        dimensionAll(id, d);
        scales[id] = db->ViewById(id)->scale;
    }
    takeScaleThatFits(d);  // before thousands of marks look for their places
    for (const auto& [id, scale] : scales) {
        if (db->ViewById(id)->scale != scale && db->ViewById(id)->view_type == GR_V_MODEL) dimensionGroupsAnew(id, d);
        markAll(id);
    }
}

// In a drawing without an object the list stays empty, and otherwise holds just the views that
// belong to a part; arrangeNewViews is called in both cases.
void DrawingCreation_i::PlaceContent() {
    if (!state().current) return;
    const drDrawing_s d = state().current->Properties();
    std::vector<int> views = d.object ? all().GetViews() : std::vector<int>();
    std::erase_if(views, [](int id) { return !state().current->ViewById(id)->part_id; });
    // Read before arranging and noted again after it, so that the notes match the dimensions as
    // arranging leaves them.
    const std::vector<int> untouched = viewsDimensionedByProgram();
    arrangeNewViews(d, views);
    noteDimensioned(untouched);
}

// Model views
// -------------------------------------------------------------------------------------------------------------------------------------

void DrawingCreation_i::PrepareGAView(grclaView_c& view) {
    view.Fields().view_type = GR_V_MODEL;
    if (!state().current) return;
    const drDrawing_s d = state().current->Properties();
    takeSettings(view.Fields(), d);
    takeScope(view.Fields(), d.views);
    // Comes last, since it starts from the scale that the settings have put into the view.
    view.Fields().scale = allowedScale(d, view.Fields().scale);
}

namespace {
// Compares directions of unit length: a distance of 0.01 is an angle of about 0.6 degrees. Turning
// the display about the normal makes no difference, but looking from behind gives a distance of 2
// and so counts as oblique.
bool isPlane(const applView_t& row) {  // seen at a right angle to its plane
    const Vector_c normal = geometry::TransformDirection(row.view_system.toGlobal, {0, 0, 1});
    return geometry::Distance(geometry::TransformDirection(row.display_system.toLocal, normal), {0, 0, 1}) < 0.01;
}

// Gives the box of the row in the axes of the view. All eight corners are transformed because the
// axes may be turned: a square with sides of 10 turned by 45 degrees needs a box about 14.1 wide.
// A row whose corners coincide has no area and gets 1e7 in each direction.
drBox_s workAreaOf(const applView_t& row, const drCoordinateSystem_s& axes) {
    const double everything = 1e7;
    geometry::Extrema_c area;
    const geoTransformation_t system = systemOf(axes);
    if (!(row.box_min == row.box_max))
        for (const double x : {row.box_min.x, row.box_max.x})
            for (const double y : {row.box_min.y, row.box_max.y})
                for (const double z : {row.box_min.z, row.box_max.z}) area.Add(geometry::TransformPoint(system.toLocal, {x, y, z}));
    if (area.IsEmpty()) {
        area.Add(Vector_c{-everything, -everything, -everything});
        area.Add(Vector_c{everything, everything, everything});
    }
    return area;
}

// A view is as deep as its properties say. Its work area limits that where it was fitted to a part of the building, not where it ends short
// of what has been built since.
drView_s withDepthOf(const applView_t& row, drView_s view) {
    if (row.depth_up + row.depth_down <= 0) return view;
    const std::vector<GridPlace_s> lines = gridPlaces(view.system, &Vector_c::z);
    double &low = view.box.min.z, &high = view.box.max.z;
    // A box wholly above or below the plane of the view gives way to the depths. Limiting both
    // ways could turn it inside out: from 500 to 900 with 300 upwards, low would stay 500 and high
    // become 300.
    const bool isBeside = low >= 0 || high <= 0;
    // Both tests come before low and high are changed, which are references into the box. With
    // lines at -5000 and 8000, a box from -2000 to 9000 and depths of 3000 down and 10000 up, low
    // stays at -2000, as the box misses the first line, and high becomes 10000.
    const bool holdsFirst = lines.empty() || low <= lines.front().at, holdsLast = lines.empty() || high >= lines.back().at;
    low = isBeside || holdsFirst ? -row.depth_down : std::max(low, -row.depth_down);
    high = isBeside || holdsLast ? row.depth_up : std::min(high, row.depth_up);
    return view;
}
}  // namespace

static drView_s viewOfPlan(const applView_t& plan) {
    drView_s view;
    view.view_type = GR_V_MODEL;
    view.system = pointsOf(plan.view_system);
    view.box = workAreaOf(plan, view.system);
    return withDepthOf(plan, view);
}

// Without a sloping roof to add, the answer is the depth of the row and not the top of the box,
// which the work area may have cut lower.
double HeightShownBy(const applView_t& plan) {
    const drView_s view = viewOfPlan(plan);
    const drBox_s whole = withSlopingRoof(view);
    return whole == view.box ? plan.depth_up : whole.max.z;
}

bool ShowsWithItsRafter(const applView_t& plan, int part) { return isOnWholeRafter(viewOfPlan(plan), part); }

// Turns a row of the model into a view of the current drawing and returns its id, or 0 if it was
// not added. The pattern comes by value, so several rows can share it. The box is first widened
// for roof, bases and parts, then narrowed to what is shown; the steps build on each other, and
// their order matters.
int addModelView(const applView_t& row, drView_s view) {
    view.id = view.state = view.world = 0;
    view.view_type = GR_V_MODEL;
    if (const std::string title = viewTitle(KIND_GENERAL); view.name.empty())  // each keeps its own name, to be told from the others
        view.name = title.empty() || row.name.empty() ? title + row.name : title + ' ' + row.name;
    const bool isOblique = row.projection != 0 && !isPlane(row);  // is drawn as the user sees it
    if (isOblique) view.view_type = GR_V_3D;
    view.system = view.display_system = pointsOf(isOblique ? row.display_system : row.view_system);
    keepExtentsIn(view.system);
    // A box set in the pattern wins over the work area of the row and is also not opened around
    // the parts later on.
    const bool hasOwnArea = !(view.box == drBox_s());
    if (!hasOwnArea) view.box = workAreaOf(row, view.system);
    if (!isOblique) view = withDepthOf(row, view);
    const drBox_s roof = isOblique ? view.box : withSlopingRoof(view);
    const bool hasRoof = !(roof == view.box);
    // The top before the roof is added. If the box ends at 3000 and the roof reaches 7500, the box
    // grows to 7500 while leaveOutTowers and noteRoof still get 3000.
    const double top = view.box.max.z;
    view.box = roof;
    if (!isOblique) view.box = withAllBases(view);
    std::vector<int> shown = shownIn(view, KIND_GENERAL);
    const bool showsParts = std::ranges::any_of(shown, [](int id) { return model().Get<db_part_s>(id) != nullptr; });
    if (!hasOwnArea && !isOblique && showsParts) {
        view.box = openedAroundAll(view, shown);
        // The box has changed, so what it shows must be collected again.
        shown = shownIn(view, KIND_GENERAL);
    }
    if (hasRoof) leaveOutTowers(shown, view, top);
    // Keeps the box as it is before limitBox draws it in.
    view.restriction = view.box;
    limitBox(view, shown);
    view.display_box = view.box;
    shorten(view, shown);
    drView_s fitting = view;  // as large as it can become
    // ScaleOf gives 0 where no change is needed or possible, and the maximum then keeps the
    // present scale. Small things are thus judged by the scale the view may end up with, while the
    // view itself is added at its own.
    if (view.view_type == GR_V_MODEL) fitting.scale = std::max(view.scale, Sheets_c(state().current->Properties()).ScaleOf(view));
    leaveOutSpecks(fitting, shown);
    const int id = addView(view, shown);
    if (id) noteCutParts(view);
    if (id && !isOblique) noteRoof(id, hasRoof, top);
    if (id && !isOblique) noteBases(view);
    if (const drDrawing_s d = state().current->Properties(); id && d.views.IsAnchorPlanDrawing) addBaseViews(id, d);
    return id;
}

// Ids without a row in the model are passed over; a view that can't be added ends the work with
// false, and the ones before it stay.
bool DrawingCreation_i::AddModelViews(const std::vector<int>& views, grclaView_c& pattern) {
    if (!state().current || !state().modelLibrary) return false;
    const std::vector<int> before = all().GetViews();
    for (const int id : views)
        if (const auto* row = model().Get<applView_t>(id); row && !addModelView(*row, pattern.Fields())) return false;
    followGridPlanes();  // which they note
    followGridEnds();
    followLevelNames();
    // A first fitting, before there are dimensions, so that these are made at a suitable scale;
    // FinishContent fits again with the room they take.
    takeScaleThatFits(state().current->Properties());
    FinishContent();
    if (isMakingCancelled()) return false;
    // Scales of the new views before they are arranged. Where PlaceContent changes one, the group
    // dimensions no longer suit the view and are made anew.
    std::map<int, double> scales;
    for (const int id : all().GetViews())
        if (!std::ranges::count(before, id)) scales[id] = state().current->ViewById(id)->scale;
    PlaceContent();
    for (const auto& [id, scale] : scales)
        if (const drView_s* view = state().current->ViewById(id); view->view_type == GR_V_MODEL && view->scale != scale)
            dimensionGroupsAnew(id, state().current->Properties());
    for (const int id : state().settings.createSnapshot ? all().GetViews() : std::vector<int>())  // which takes them
        if (!isMakingCancelled()) computeLines(*state().current->ViewById(id));
    return !isMakingCancelled();
}

}  // namespace drawings
