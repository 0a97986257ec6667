// Views: finding them, working in them, converting points.

#include <algorithm>

#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "lineara/kept.h"
#include "lineara/worlds.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

constexpr int sheet = 10, firstView = 11;

struct Work_s {
    int view;
    lineara::Kept_c<dxkgroup_s> group;
    geoTransformation_t system;
};
std::vector<Work_s>& works() {
    static std::vector<Work_s> stack;
    return stack;
}

int modelView = 0;  // the working view while it is none of a drawing

// The segment group of a view: made when something is first drawn into it. The sheet has one, too.
dxkgroup_s* groupOf(DrawingDb_c& db, int world) {
    const auto known = db.groups.find(world);
    if (known != db.groups.end()) return known->second;
    const drView_s* view = db.View(world);
    if (!view && world != sheet) return nullptr;
    // The group is made while the drawing's world is current, then the caller's world is put back.
    // Its origin is the view's, so what is drawn into it counts from there.
    dxkworld_s* const before = dxw_getcurrentworld();
    dxw_setcurrentworld(dxw_createworld(all().GetDrawingWorldName().c_str()));
    dxkgroup_s* group = view ? dxw_createsegmentgroup(view->origin.x, view->origin.y) : dxw_createsegmentgroup(0, 0);
    dxw_setcurrentworld(before);
    return db.groups[world] = group;
}

}  // namespace

void DrawingObjects_i::BeginActiveDrawingWork() {
    works().push_back({GetWorkingView(), dxw_getcurrentsegmentgroup(), geometry::Current()});
}

// Numbers below 10 go to modelView and leave the drawing's own working view as it was. For the
// sheet and its views the check comes before the first change, so a refused number leaves
// everything in place.
bool DrawingObjects_i::SetWorkingView(int view) {
    DrawingDb_c* db = state().current;
    if (view < sheet) {
        modelView = view;
        callbacks().SetCurrentWorld(view);
        return view > 0;
    }
    if (!db || (view != sheet && !db->View(view))) return false;
    // GetWorkingView prefers modelView, so without this the new view would stay hidden behind it.
    modelView = 0;
    db->workingView = view;
    callbacks().SetCurrentWorld(view);
    // Without a drawer, or in a drawing opened without presentation, no segment group is made and
    // the current one stays.
    if (state().drawer && db->mode != OPEN_WITHOUT_PRESENTATION)
        if (dxkgroup_s* group = groupOf(*db, view)) dxw_setcurrentsegmentgroup(group);
    if (const drView_s* record = db->View(view)) geometry::SetCurrent(systemOf(record->system));
    return true;
}

// Order matters: SetWorkingView can switch the segment group and the coordinate system, so the
// saved ones are put back after it. A call without a matching begin does nothing.
void DrawingObjects_i::EndActiveDrawingWork() {
    if (works().empty()) return;
    const Work_s before = works().back();
    works().pop_back();
    if (before.view != GetWorkingView()) SetWorkingView(before.view);
    if (before.group) dxw_setcurrentsegmentgroup(before.group.Get());
    geometry::SetCurrent(before.system);
}

int DrawingObjects_i::GetWorkingView() { return modelView ? modelView : state().current ? state().current->workingView : 0; }

// Finding -----------------------------------------------------------------------------------------------------------------------------

int DrawingObjects_i::GetIdentifierOfWorld(int view) {
    const drView_s* found = state().current ? state().current->View(view) : nullptr;
    return found ? found->id : 0;
}

// Id 0 stands for the sheet and gives 10; an id that isn't found gives 0.
int DrawingObjects_i::GetWorldOfView(int viewId) {
    if (viewId == 0) return sheet;
    const drView_s* view = state().current ? state().current->ViewById(viewId) : nullptr;
    return view ? view->world : 0;
}

// An ordered list goes down from the views without a parent, depth first. Ids 5, 7 and 9 with
// parents 7, 0 and 3 give 7, 5 and then 9, as there is no view 3. The depth limit bounds the
// recursion; views nested deeper, or in a ring of parents, are added by the last loop.
Ids_t DrawingObjects_i::GetViews(bool ordered) {
    if (!state().current) return {};
    const Ids_t ids = state().current->store.Ids(GR_O_DRAWING_VIEWS);
    if (!ordered) return ids;
    Ids_t sorted;
    const std::function<void(int, int)> add = [&](int parent, int depth) {
        for (const int id : ids)
            if (const drView_s* view = state().current->ViewById(id); view && view->parent == parent && depth < 100) {
                sorted.push_back(id);
                add(id, depth + 1);
            }
    };
    add(0, 0);
    for (const int id : ids)  // those whose parent is gone
        if (std::ranges::find(sorted, id) == sorted.end()) sorted.push_back(id);
    return sorted;
}

int DrawingObjects_i::GetHighestWorld() {
    int highest = 0;
    for (const int id : GetViews(false)) highest = std::max(highest, GetWorldOfView(id));
    return highest;
}

// Direct children only; id 0 asks for the views without a parent. The lambda can use the current
// drawing unchecked, because without one GetViews returns an empty list and it isn't called.
Ids_t DrawingObjects_i::GetChildViews(int viewId) {
    Ids_t children = GetViews(false);
    std::erase_if(children, [&](int id) {
        const drView_s* view = state().current->ViewById(id);
        return !view || view->parent != viewId;
    });
    return children;
}

// The paper box counts from the view's origin, so adding that gives sheet coordinates: a box from
// -5 to 20 in x at origin 100 starts at 95 and is 25 wide.
drFrame_s DrawingObjects_i::GetViewFrame(int viewId) {
    const drView_s* view = state().current ? state().current->ViewById(viewId) : nullptr;
    if (!view) return {};
    const drBox_s box = ViewMap_c(*view).PaperBox();
    return {box.min + view->origin, box.max.x - box.min.x, box.max.y - box.min.y};
}

// Takes the first frame from the end of the list that holds the point, edges included. Invisible
// views and those moved away are passed over, so that one beneath them can be found.
int DrawingObjects_i::GetViewAtPoint(double x, double y) {
    const Ids_t views = GetViews();
    for (auto id = views.rbegin(); id != views.rend(); ++id) {  // what lies in a view lies above it
        const drView_s* view = state().current->ViewById(*id);
        const drFrame_s frame = GetViewFrame(*id);
        const bool hidden = view->placement & (DR_VIEW_INVISIBLE | DR_VIEW_MOVED_AWAY);
        if (!hidden && x >= frame.origin.x && x <= frame.origin.x + frame.width && y >= frame.origin.y &&
            y <= frame.origin.y + frame.height)
            return view->world;
    }
    return sheet;
}

std::string DrawingObjects_i::GetDrawingWindowName() { return "View_10 window_1"; }
std::string DrawingObjects_i::GetDrawingWorldName() {  // a drawing opened in the background is drawn beside the editor's
    const DrawingDb_c* db = state().current;
    return !db || db->IsShown() ? "View_10" : "drawing_world_" + std::to_string(db->drawing);
}

// Gives 1 for an unknown view or a scale that isn't positive, so that the result can be a divisor.
double DrawingObjects_i::GetViewScale(int view) {
    const drView_s* found = state().current ? state().current->View(view) : nullptr;
    return found && found->scale > 0 ? found->scale : 1;
}

double DrawingObjects_i::GetDistanceFactor(int viewId, int view) { return GetViewScale(viewId ? GetWorldOfView(viewId) : view); }
Vector_c DrawingObjects_i::GetViewReferencePoint(int view) { return mapOf(view).Origin(); }

std::vector<drRect_s> DrawingObjects_i::GetViewRectangles(int view) {
    // An unknown view has to be caught here: mapOf would give the identity, whose Pieces returns
    // one rectangle and not none.
    if (!state().current || !state().current->View(view)) return {};
    std::vector<drRect_s> rectangles;
    for (const drBox_s& piece : mapOf(view).Pieces()) rectangles.push_back({piece.min, piece.max});
    return rectangles;
}

std::vector<drSegment_s> DrawingObjects_i::GetViewSegments(int view) {
    std::vector<drSegment_s> lines;
    for (const drRect_s& r : GetViewRectangles(view)) {
        const Vector_c corners[]{r.min, {r.max.x, r.min.y, 0}, r.max, {r.min.x, r.max.y, 0}};
        for (int i = 0; i < 4; ++i) lines.push_back({corners[i], corners[(i + 1) % 4]});
    }
    return lines;
}

// New, moved and deleted views --------------------------------------------------------------------------------------------------------

void DrawingObjects_i::RemoveWorld(int view) {
    DrawingDb_c* db = state().current;
    if (!db) return;
    for (const int id : GetObjectIds(0, view)) DeleteObjectById(id);
    if (const auto group = db->groups.find(view); group != db->groups.end()) {
        dxw_deletesegmentgroup(group->second, 1);
        // groupOf returns a known group without a check, so the entry has to go with it, or a
        // deleted group would be handed out.
        db->groups.erase(group);
    }
}

// Expects the view to have its new origin already: the group takes that over, while dx and dy are
// for the children. A view without a group needs nothing, since groupOf will make it at the origin
// of that time.
void DrawingObjects_i::ViewMoved(grclaView_c& view, double dx, double dy, int) {
    DrawingDb_c* db = state().current;
    if (!db) return;
    if (const auto group = db->groups.find(view.GetWorld()); group != db->groups.end())
        dxw_setsegmentgroup_origin(group->second, view.GetOrigin().x, view.GetOrigin().y);
    for (const int id : GetChildViews(view.GetId())) {
        const auto child = GetViewObject(id, 0);
        child->SetOrigin(child->GetOrigin() + Vector_c{dx, dy, 0});
        child->Modify();  // takes its own children along
    }
}

// Points ------------------------------------------------------------------------------------------------------------------------------

void DrawingObjects_i::PointToView(Vector_c& p) { p = mapOf(GetWorkingView()).ToPaper(p); }
void DrawingObjects_i::PointFromView(Vector_c& p) { p = mapOf(GetWorkingView()).FromPaper(p); }
void DrawingObjects_i::VectorToView(Vector_c& v) { v = mapOf(GetWorkingView()).VectorToPaper(v); }
Vector_c DrawingObjects_i::SheetToGroup(Vector_c s) { return s - mapOf(GetWorkingView()).Origin(); }
Vector_c DrawingObjects_i::GroupToSheet(Vector_c p) { return p + mapOf(GetWorkingView()).Origin(); }

// Goes from the model units of one view over the sheet to those of the other. From scale 10 at
// origin 100 to scale 20 at origin 150, x = 700 gives paper 70, sheet 170, paper 20 and then 400.
void DrawingObjects_i::ConvertPoint(int fromView, int toView, Vector_c& p) {
    const ViewMap_c from = mapOf(fromView), to = mapOf(toView);
    p = to.FromPaper(from.ToPaper(p) + from.Origin() - to.Origin());
}

// Goes from the display system through global coordinates to the view's own system; FromCorePoint
// is the way back. Equal systems and unknown views leave the point as it is.
Vector_c DrawingObjects_i::ToCorePoint(int view, Vector_c p) {
    const drView_s* found = state().current ? state().current->View(view) : nullptr;
    if (!found || found->system == found->display_system) return p;
    return geometry::TransformPoint(systemOf(found->system).toLocal, geometry::TransformPoint(systemOf(found->display_system).toGlobal, p));
}

Vector_c DrawingObjects_i::FromCorePoint(int view, Vector_c p) {
    const drView_s* found = state().current ? state().current->View(view) : nullptr;
    if (!found || found->system == found->display_system) return p;
    return geometry::TransformPoint(systemOf(found->display_system).toLocal, geometry::TransformPoint(systemOf(found->system).toGlobal, p));
}

// What the application keeps for a view: plain records ----------------------------------------------------------------------------------

namespace {

struct ViewData_s {
    int view = 0;
    drBox_s box;
    double depth = 0, scale = 1;
};
struct ViewTable_s {
    std::map<int, ViewData_s> data;  // by handle
    int last = 0, selected = 0;
    // Handles count from 1 and aren't used again after a release, so 0 can mean that none is
    // selected, and a selection that was released finds nothing.
    int Create(int view) {
        data[++last] = {view, {}, 0, 1};
        return last;
    }
};
ViewTable_s viewData, viewHandles;

}  // namespace

int DrawingObjects_i::CreateViewData(int view) { return viewData.Create(view); }
int DrawingObjects_i::CreateViewHandle(int view) { return viewHandles.Create(view); }

bool DrawingObjects_i::SelectViewHandle(int handle) {
    const auto found = viewHandles.data.find(handle);
    if (found == viewHandles.data.end()) return false;
    viewHandles.selected = handle;
    return SetWorkingView(found->second.view);
}

// The assignment is meant: a handle in the table is at least 1, so its value counts as true. An
// unknown one leaves the selection alone.
bool DrawingObjects_i::SelectViewData(int handle) { return viewData.data.contains(handle) && (viewData.selected = handle); }
void DrawingObjects_i::ReleaseViewData(int handle) { viewData.data.erase(handle); }
void DrawingObjects_i::ReleaseViewHandle(int handle) { viewHandles.data.erase(handle); }

// Writes to the record chosen by SelectViewData; without one, or after its release, nothing
// happens.
void DrawingObjects_i::SetUpView(const geometry::Extrema_c& box, double depth, double scale) {
    if (const auto found = viewData.data.find(viewData.selected); found != viewData.data.end()) {
        found->second.box = box;
        found->second.depth = depth;
        found->second.scale = scale;
    }
}

}  // namespace drawings
