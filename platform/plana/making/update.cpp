// A drawing follows its model: what is gone leaves, what is new comes in, dimensions and marks go where their parts went. What the user
// placed stays.

#include <algorithm>
#include <cmath>
#include <set>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/list.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/state.h"
#include "plana/work_on.h"

namespace drawings {

namespace {

double measured(const drDimension_s& d) {
    return d.points.size() < 2 ? 0 : std::abs(geometry::Dot(d.points.back() - d.points.front(), {d.direction.y, -d.direction.x, 0}));
}

void followParts(const drView_s& view) {
    DrawingDb_c& db = *state().current;
    // Dimensions
    std::set<int> sets;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world)) {
        drDimension_s d;
        if (!all().ReadRecord(id, d)) continue;
        const double before = measured(d);
        bool changed = false, lost = false;
        for (size_t i = 0; i < d.points.size() && i < d.objects.size() && i < d.bases.size(); ++i) {
            if (!d.objects[i] || !d.bases[i].word) continue;
            const auto now = featureAt(d.objects[i], d.bases[i].word, view);
            lost |= !now;
            if (!now || *now == d.points[i]) continue;
            d.points[i] = d.bases[i].point = *now;
            changed = true;
        }
        if (changed && d.points.size() > 1 && std::abs(measured(d) - before) > 0.5) d.clouds.push_back(d.points.back());
        if (lost) {
            all().DeleteObjectById(id);
            sets.insert(d.set);
        } else if (changed) {
            db.store.Update(d);
            sets.insert(d.set);
            all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_DIMENSION);
        }
    }
    for (const int id : sets)
        if (const auto* set = db.store.Get<drDimensionSet_s>(id)) placeLine(drDimensionSet_s(*set));

    // Marks: the end of the leader line follows, the text stays
    for (const int id : all().GetObjectIds(GR_O_MARK, view.world)) {
        drMark_s mark;
        if (!all().ReadRecord(id, mark)) continue;
        const auto now = markedPoint(mark.model, view);
        const std::string text = markText(mark);
        if (!mark.shown.empty() && text != mark.shown) mark.changed = true;
        if (text != mark.shown) mark.shown = text, db.store.Update(mark);
        if (!now || geometry::Distance(*now, mark.base.point) < 1e-6) continue;
        mark.base.point = *now;
        db.store.Update(mark);
        for (const int lineId : db.store.Referrers(id, GR_O_LEADERLINE)) {
            drLeaderLine_s line;
            if (!all().ReadRecord(lineId, line) || line.points.empty()) continue;
            line.points.back() = *now;
            line.end = mark.base;
            db.store.Update(line);
        }
        all().PostEvent(GR_E_REBUILD, 0, id, view.world, GR_O_MARK);
    }
    all().RefreshWeldMarks(view.world);
}

}  // namespace

void followModel() {
    DrawingDb_c& db = *state().current;
    const drDrawing_s d = db.Properties();
    for (const int viewId : all().GetViews()) {
        const drView_s* found = db.ViewById(viewId);
        if (!found) continue;
        drView_s view = *found;
        std::map<int, int> shown;  // model object → part
        for (const int id : all().GetObjectIds(0, view.world))
            if (const auto* part = db.store.Get<drPart_s>(id)) shown[part->model] = id;
        for (const auto& [object, part] : shown)
            if (!model().Find(object)) all().DeleteObjectById(part);

        const std::vector<int> objects = shownIn(view, d.kind);
        for (const int object : objects)
            if (!shown.contains(object)) {
                drPart_s part = partIn(view, object);
                db.Insert(part);
            }
        for (const auto& [object, part] : shown)  // left the assembly or the box
            if (model().Find(object) && !std::ranges::count(objects, object) && db.store.Get<drPart_s>(part) &&
                !db.store.Get<drPart_s>(part)->neighbour)
                all().DeleteObjectById(part);
        if (view.part_id && !cutsOut(view)) {
            const drView_s before = view;
            fitBox(view, objects);
            shorten(view, objects);
            if (!(before.box == view.box) || before.cuts_x != view.cuts_x || before.cuts_y != view.cuts_y) db.store.Update(view);
        }
        followParts(view);
        all().PostEvent(GR_E_VIEW_CONTENT, 0, viewId, view.world, GR_O_DRAWING_VIEWS);
    }
    all().DispatchEvents();
    db.store.Journal().Commit();
}

namespace {

bool store(int drawing, int changeState) {
    return all().SaveDrawing(drawing, 0) && changeEntryQuietly(drawing, [changeState](db_drawing_c_tag& e) { setChange(e, changeState); });
}

}  // namespace

void DrawingCreation_i::BeginUpdateRun() { state().batch = true; }
void DrawingCreation_i::EndUpdateRun() { state().batch = false; }
void DrawingCreation_i::BeginDrawingUpdate(int) {}
void DrawingCreation_i::EndDrawingUpdate(int) {}
bool DrawingCreation_i::NeedsRecreation(unsigned status, int) { return status & STATUS_EMPTY; }

bool DrawingCreation_i::UpdateDrawing(int drawing, int, int&) {
    if (lockOf(drawing) & LOCK_LOCKED) return false;
    WorkOn_c work(drawing);
    if (!work) return false;
    followModel();
    const bool stored = store(drawing, CHANGE_UPDATED);
    work.Leave(true);
    return stored;
}

// Texts alone: quantities and marks
bool DrawingCreation_i::RefreshDrawing(int drawing, bool partsOnly) {
    WorkOn_c work(drawing);
    if (!work) return false;
    if (!partsOnly)
        for (const int type : {GR_O_MARK, GR_O_TEXT})
            for (const int id : all().GetObjectIds(type)) all().PostEvent(GR_E_REBUILD, 0, id, all().GetViewOfObject(id), type);
    all().DispatchEvents();
    const bool stored = store(drawing, CHANGE_UPDATED);
    work.Leave(true);
    return stored;
}

bool DrawingCreation_i::RebuildDrawing(int drawing) {  // the caller stores it; FinishUpdate closes it
    WorkOn_c work(drawing);
    if (!work) return false;
    followModel();
    work.Leave(false);
    return true;
}

bool DrawingCreation_i::FinishUpdate(int drawing, int) {
    if (state().current && state().current != state().editor && state().current->drawing == drawing) all().CloseBackgroundDrawing();
    return changeEntryQuietly(drawing, [](db_drawing_c_tag& e) {
        if (e.status != CHANGE_ALL_DELETED) setChange(e, CHANGE_UPDATED);
    });
}

}  // namespace drawings
