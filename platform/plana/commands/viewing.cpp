// Views by hand: out of the model, out of others, their places, views of other drawings.

#include <algorithm>
#include <cmath>

#include "corpa/records/service_records.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/copies.h"
#include "plana/keep_on_sheet.h"
#include "plana/list.h"
#include "plana/making/details.h"
#include "plana/making/making.h"
#include "plana/making/notes_on_sheet.h"
#include "plana/making/plan_levels.h"
#include "plana/making/sheet.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"
#include "plana/work_on.h"

namespace drawings {

// Out of the model
// --------------------------------------------------------------------------------------------------------------------------------

int DrawingCommands_i::CreateViewFromModel(int modelView, int mode, const Vector_c& a, const Vector_c& b) {
    // Only AREA reads a and b, and only for x and y: the height stays open there. WORK_AREA keeps
    // the box that the pattern already has, and a number outside the three acts as WHOLE. What
    // comes back is the world of the new view, not its id, or 0 when none was made.
    enum Mode_e { AREA = 0, WHOLE = 1, WORK_AREA = 2 };
    const applView_t* row = nullptr;
    // The loop runs to its end, so of several views with this number the last one is taken.
    for (const int id : model().Ids(DB_VIEW))
        if (const auto* view = model().Get<applView_t>(id); view && view->view_number == modelView) row = view;
    if (!row || !state().current || !state().modelLibrary) return 0;
    grclaView_c pattern;
    all().PrepareGAView(pattern);
    drView_s& view = pattern.Fields();
    takeStored(view, 0);
    // A scale equal to the default counts as not chosen, even where somebody has set just that
    // value. Of several model views the last one in GetViews decides.
    if (view.scale == drView_s().scale)  // nobody has chosen another one: that of the plan which is there
        for (const int id : all().GetViews())
            if (const drView_s& plan = *state().current->ViewById(id); plan.view_type == GR_V_MODEL) view.scale = plan.scale;
    const double everything = 1e7;
    if (mode != WORK_AREA) {
        view.box.min = {-everything, -everything, -everything};
        view.box.max = {everything, everything, everything};
    }
    if (mode == AREA) {
        view.box.min.x = std::min(a.x, b.x);
        view.box.min.y = std::min(a.y, b.y);
        view.box.max.x = std::max(a.x, b.x);
        view.box.max.y = std::max(a.y, b.y);
    }
    const int id = addModelView(*row, view);
    if (!id) return 0;
    followGridPlanes();  // which they note
    followGridEnds();
    finishView(id, state().current->Properties());
    const int world = all().GetWorldOfView(id);
    // PlaceView takes the world and finds the id itself. Its answer is not used: the new view is
    // returned even when the sheet has no room for it.
    PlaceView(world);
    return world;
}

bool DrawingCommands_i::AddNamedView(const char* name, int drawing, const void* drawingSet, const void* viewSet, int kind, int,
                                     const Vector_c* place, int& viewId) {
    constexpr std::pair<std::string_view, int> names[] = {
        {"front", GR_V_FRONT}, {"back", GR_V_BACK}, {"down", GR_V_DOWN}, {"up", GR_V_UP}, {"3d", GR_V_3D}};
    // A string_view must not be built from a null pointer, so an empty text stands in for it.
    // Names are compared to the letter: "Front" finds nothing, and the call ends before viewId is
    // touched.
    const auto type = std::ranges::find(names, std::string_view(name ? name : ""), &std::pair<std::string_view, int>::first);
    if (type == std::end(names) || !state().modelLibrary) return false;
    // The lock is asked only of a drawing other than the active one, and before WorkOn_c, so that
    // no work begins on a locked one.
    if (drawing && drawing != all().GetActiveDrawingId() && lockOf(drawing) & LOCK_LOCKED) return false;
    WorkOn_c work(drawing ? drawing : all().GetActiveDrawingId());
    if (!work) return false;
    // A copy of the drawing's properties: what drawingSet changes goes into makeObjectView and
    // finishView for this view and is not written back to the drawing here.
    drDrawing_c settings;
    settings.Fields().Assign(state().current->Properties());
    if (drawingSet) callbacks().PutDrawingAttributesToObject(settings, drawingSet, kind);
    const drDrawing_s& d = settings.Fields();
    // The view takes over the fields of the handle only if PutViewAttributes succeeds; otherwise
    // it stays as makeObjectView passed it in.
    const auto attributes = [viewSet](drView_s& view) {
        grclaView_c handle;
        handle.Fields().Assign(view);
        if (viewSet && callbacks().PutViewAttributes(handle, viewSet, 0, 0)) view = handle.Fields();
    };
    std::vector<int> objects = d.object ? objectsOf(d.kind, d.object) : std::vector<int>();
    if (!d.object) {  // all that the model holds
        drView_s everything;
        everything.box.min = {-1e7, -1e7, -1e7};
        everything.box.max = {1e7, 1e7, 1e7};
        objects = shownIn(everything, d.kind);
    }
    viewId = makeObjectView(d, d.object, objects, type->second, {type->second, 2, "", ""}, attributes);
    if (viewId) {
        finishView(viewId, d);
        const auto view = all().GetViewObject(viewId, 0);
        // A given place is set as it is, and the other views are not arranged for it. Without one
        // PlaceView looks for room.
        if (place) {
            view->SetOrigin(*place);
            view->Modify();
        } else {
            PlaceView(view->GetWorld());
        }
    }
    // LeaveChanged stands on the left so that it runs even when no view was made; the other way
    // round, && would skip it.
    return work.LeaveChanged() && viewId;
}

// Out of other views
// ------------------------------------------------------------------------------------------------------------------------------

namespace {

// Shared end of the functions that make a view from another. Select comes after finishView, so the
// caller's handle is tied to the view as it is then, and its result is theirs.
bool finish(grclaView_c& view, const drView_s& made) {
    view.Fields().Assign(made);
    finishView(made.id, state().current->Properties());
    return view.Select(made.id);
}

}  // namespace

bool DrawingCommands_i::InsertSectionView(grclaView_c& view, grclaSectionMark_c& mark) {
    const auto source = all().GetViewObject(0, mark.GetViewId());
    // Work goes on in a copy, so a refused section leaves the fields of the caller's view alone.
    // The mark itself is handed to makeSection.
    drView_s made = view.Fields();
    made.placement |= DR_VIEW_PLACED_BY_HAND;
    if (!source || source->ForbidsSectionViews() || !makeSection(made, mark.Fields())) return false;
    postChange(mark.GetId());
    return finish(view, made);
}

bool DrawingCommands_i::CreateSectionArrows(int view, const Vector_c& a, const Vector_c& b) {
    drSectionMark_s mark;
    takeStored(mark, 0);
    mark.view = view;
    mark.start = a;
    mark.end = b;
    // Ends less than 1 apart are refused before anything is stored. The id of the mark is read
    // only after Insert has succeeded.
    if (geometry::Distance(a, b) < 1 || !state().current || !state().current->Insert(mark)) return false;
    postChange(mark.id);
    return true;
}

bool DrawingCommands_i::CreateDetailView(const Vector_c& place, grclaView_c& view, grclaDetailMark_c& mark) {
    drView_s made = view.Fields();
    made.origin = place;
    made.placement |= DR_VIEW_DETAIL | DR_VIEW_PLACED_BY_HAND;
    if (!makeDetail(made, mark.Fields())) return false;
    // The order counts: a mark without text first gets the letters of the cut group, which is
    // known only after makeDetail, and then a view without a name takes the text of the mark.
    if (mark.Fields().text.empty()) mark.Fields().text = nameOfCut(state().current->Properties().detail.aIndexText, made.cut_group);
    if (made.name.empty()) made.name = mark.Fields().text;
    if (mark.Fields().label != drLabel_s()) made.label = mark.Fields().label;  // the settings of the mark have more to say than the view's
    // Name and label were changed after makeDetail, so the record has to be written again before
    // finish works on it by its id.
    state().current->store.Update(made);
    return finish(view, made);
}

bool DrawingCommands_i::InsertDetailMark(grclaDetailMark_c& mark, int detailView) {
    // Callers give the world of the detail view, while the mark keeps its identifier.
    mark.Fields().made_view = all().GetIdentifierOfWorld(detailView);
    return mark.Insert();
}

bool DrawingCommands_i::CreateViewFromArea(const Vector_c& place, grclaView_c& view, grclaDetailMark_c& area) {
    drView_s made = view.Fields();
    made.origin = place;
    made.placement |= DR_VIEW_PLACED_BY_HAND;
    if (!makeDetail(made, area.Fields())) return false;
    made.cut_group = 0;  // no mark tells a letter
    state().current->store.Update(made);
    return finish(view, made);
}

std::string DrawingCommands_i::GetCutGroupText(int group) {
    std::string text;
    // Letters count without a zero, which is why 1 is taken off before each division. 28 gives 27
    // % 26 = 1, a B, then 27 / 26 = 1, an A before it: "AB". 26 is "Z", 27 "AA"; 0 and less give
    // an empty text.
    for (; group > 0; group = (group - 1) / 26) text.insert(text.begin(), static_cast<char>('A' + (group - 1) % 26));
    return text;
}

// Places
// ------------------------------------------------------------------------------------------------------------------------------------------

bool DrawingCommands_i::AlignViews(int view1, const Vector_c& p1, int view2, const Vector_c& p2, int direction) {
    const auto view = all().GetViewObject(0, view1);
    if (!view || view1 == view2 || !all().GetIdentifierOfWorld(view2)) return false;
    const ViewMap_c one = mapOf(view1), two = mapOf(view2);
    // The way on the sheet from the first point to the second. With (10, 20) and (50, 35) it is
    // (40, 15): direction 0 moves view1 by 15 in y, any other by 40 in x. view2 stays.
    const Vector_c by = two.ToPaper(p2) + two.Origin() - one.ToPaper(p1) - one.Origin();
    return view->SetOrigin(view->GetOrigin() + (direction ? Vector_c{by.x, 0, 0} : Vector_c{0, by.y, 0})) && view->Modify();
}

bool DrawingCommands_i::PlaceViews() {
    if (!state().current) return false;
    // Must be made before the views move and followed after, or the notes would have no old places
    // to start from. The other functions here that arrange views keep the same order.
    const NotesOnSheet_c notes;
    const bool haveRoom = rearrangeViews(state().current->Properties());
    notes.Follow();
    return haveRoom;
}

void KeepViewsOnSheet(const std::function<void()>& change) {
    // Arrangement and notes are both taken before the change runs, as they are what the result is
    // measured against.
    const Arrangement_s before = arrangementOfViews();
    const NotesOnSheet_c notes;
    change();
    drDrawing_s d = state().current->Properties();
    if (d.layout.size_searching_mode == 1 || haveRoomAsBefore(before)) return;
    // Only in the copy d; the properties of the drawing keep their own setting. The second attempt
    // runs only if the first finds no room.
    d.layout.autoscale = 0;
    if (!keepArrangement(d, false, before)) keepArrangement(d, true, before);
    notes.Follow();
}

bool DrawingCommands_i::PlaceView(int view) {
    const int id = all().GetIdentifierOfWorld(view);
    if (!id) return false;
    const NotesOnSheet_c notes;
    const bool hasRoom = rearrangeViews(state().current->Properties(), id);
    notes.Follow();
    return hasRoom;
}

// Views of other drawings
// -------------------------------------------------------------------------------------------------------------------------

namespace {

// Those that stand there keep their places, and the sheet gets larger where the new ones need it.
void findRoomForNewViews(const Arrangement_s& before) {
    drDrawing_s d = state().current->Properties();
    d.layout.autoscale = 0;
    const NotesOnSheet_c notes;
    if (!keepArrangement(d, false, before) && !keepArrangement(d, true, before)) arrangeViews(d, true);
    notes.Follow();
}

}  // namespace

bool DrawingCommands_i::IncludeViews(const char*) {  // of the drawings selected in the list
    // Kept here because WorkOn_c makes state().current the drawing that is read from, while the
    // copies go into this one.
    DrawingDb_c* into = state().current;
    std::vector<int> selected;
    callbacks().GetDrawingListSelection(selected);
    bool included = false;
    for (const int drawing : selected) {
        if (!into || drawing == into->drawing) continue;
        // Taken anew for each drawing, so views that came from the one before count as standing
        // there already.
        const Arrangement_s before = arrangementOfViews();
        WorkOn_c work(drawing);
        if (!work) continue;
        std::vector<int> copies;
        for (const int view : all().GetViews())
            if (!state().current->ViewById(view)->parent)
                if (const int copy = takeView(*state().current, view, *into, 0)) {
                    copies.push_back(copy);
                    linkViews(drawing, into->drawing, view, LINK_COPIED);
                }
        // Back to the receiving drawing first: findRoomForNewViews and the worlds in the events
        // are looked up in the current one.
        work.Leave(true);
        if (copies.empty()) continue;
        findRoomForNewViews(before);
        for (const int copy : copies) all().PostEvent(GR_E_VIEW_INSERTED, 0, copy, all().GetWorldOfView(copy), GR_O_DRAWING_VIEWS);
        included = true;
    }
    return included;
}

void DrawingCommands_i::RefreshLinks(int) { RepairLinks(all().GetActiveDrawingId()); }

std::vector<int> DrawingCommands_i::GetLinkedObjects(int drawing) { return model().Referrers(drawing, DB_DRAWING_LINK); }
// The typed Get makes sure that the id is a link before Erase, which would otherwise be given the
// id of any object.
bool DrawingCommands_i::RemoveLink(int id) { return model().Get<db_drawing_link_s>(id) && model().Erase(id); }

bool DrawingCommands_i::RepairLinks(int drawing) {  // by what the views of the drawing say
    WorkOn_c work(drawing);
    if (!work) return false;
    for (const int id : all().GetViews()) {
        const drView_s* view = state().current->ViewById(id);
        db_drawing_c_tag father;
        // A father whose entry cannot be read gets no link. The moved bit of the view alone
        // decides between the two kinds.
        if (view->father_drawing && all().ReadDrawingEntry(view->father_drawing, father))
            linkViews(view->father_drawing, drawing, id, view->placement & DR_VIEW_MOVED ? LINK_MOVED : LINK_COPIED);
    }
    work.Leave(true);
    return true;
}

}  // namespace drawings
