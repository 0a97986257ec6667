// Views that move to another drawing. Until their own drawing is saved, the other one doesn't know of them: so Undo, and closing without
// saving, leave each view in one drawing.

#include "plana/moved_views.h"

#include <algorithm>

#include "corpa/records/service_records.h"
#include "fundora/log.h"
#include "plana/commands/helpers.h"
#include "plana/copies.h"
#include "plana/list.h"
#include "plana/work_on.h"

namespace drawings {

namespace {

std::string movedViewKey(int mark) { return "moved view of mark " + std::to_string(mark); }
std::string moveKey(const MovedView_s& moved) { return "view moved away " + std::to_string(moved.copy); }  // undone with the move

bool isAway(const DrawingDb_c& from, const MovedView_s& moved) { return from.store.Meta(moveKey(moved), 0) != model::store::Value_t(0); }

// The marks that made a view keep what its label says, and where it has gone.
template <class Mark>
void follow(int view, int drawing, int copy) {
    for (const int id : all().GetObjectIds(Mark().type)) {
        Mark mark;
        if (!all().ReadRecord(id, mark) || mark.made_view != view) continue;
        mark.drawing = drawing;
        mark.label = state().current->ViewById(view)->label;
        for (drContent_s& tag : mark.label.tags) tag.content = tag.content ? all().CopyText(tag.content) : 0;
        state().current->store.Update(mark);
        state().current->store.SetMeta(movedViewKey(id), std::to_string(copy));
    }
}

template <class Mark>
void followBack(DrawingDb_c& from, int copy, int back) {
    const model::store::Value_t wanted = std::to_string(copy);
    for (const int id : from.store.Ids(Mark().type)) {
        Mark mark;
        if (from.store.Meta(movedViewKey(id)) != wanted || !from.store.Read(id, mark)) continue;
        mark.made_view = back, mark.drawing = 0;
        from.store.Update(mark);
    }
}

bool handOver(const DrawingDb_c& from, const MovedView_s& moved) {
    WorkOn_c work(moved.target);
    if (!work) return false;
    bool isDone = true;
    if (moved.isDelivered) {
        all().DeleteObjectById(moved.copy);
    } else {
        Copies_c copies(*moved.content, *state().current);
        copies.Add(moved.copy);
        isDone = copies.InsertAsTheyAre();
        if (isDone) all().PlaceView(all().GetWorldOfView(moved.copy));
    }
    if (!isDone) {
        work.Leave(true);
        return false;
    }
    if (!work.LeaveChanged()) return false;
    changeListQuietly([&] {
        if (moved.isDelivered)
            unlinkView(from.drawing, moved.target, moved.view);
        else
            linkViews(from.drawing, moved.target, moved.view, LINK_MOVED);
    });
    changeEntryQuietly(moved.target, [](db_drawing_c_tag& entry) { setChange(entry, CHANGE_UPDATED); });
    return true;
}

void takeBack(DrawingDb_c& from, const MovedView_s& moved) {
    const int back = takeView(*moved.content, moved.copy, from, 0);
    if (!back) return;
    drView_s view = *from.ViewById(back);
    view.father_drawing = 0, view.placement &= ~uint32_t(DR_VIEW_MOVED);
    from.store.Update(view);
    followBack<drSectionMark_s>(from, moved.copy, back);
    followBack<drDetailMark_s>(from, moved.copy, back);
    from.store.SetMeta(moveKey(moved), std::nullopt);
    from.store.Journal().Commit();
    if (state().current == &from) postChange(back);
}

}  // namespace

bool handOverMovedViews(DrawingDb_c& from) {
    bool isAsStored = true;
    for (MovedView_s& moved : from.moved) {
        const bool isGone = isAway(from, moved);
        if (isGone == moved.isDelivered) continue;
        if (handOver(from, moved)) {
            moved.isDelivered = isGone;
            continue;
        }
        logPrintf(2, "Error: the other drawing of a view that was moved from %s cannot be changed\n", from.name.c_str());
        if (!isGone) continue;  // the next save tries again
        takeBack(from, moved);
        isAsStored = false;
    }
    return isAsStored;
}

bool DrawingCommands_i::MoveViewToDrawing(drView_s& view, int drawing, bool& stop) {
    DrawingDb_c* from = state().current;
    stop = false;
    if (!from || drawing == from->drawing || !from->ViewById(view.id)) return false;
    WorkOn_c work(drawing);
    stop = !work;
    if (stop) return false;
    work.Leave(true);

    MovedView_s moved{view.id, drawing, std::make_unique<DrawingDb_c>("", from->drawing, OPEN_WITHOUT_PRESENTATION)};
    moved.copy = takeView(*from, view.id, *moved.content, DR_VIEW_MOVED);
    if (!moved.copy) return false;
    from->store.SetMeta(moveKey(moved), 1);
    follow<drSectionMark_s>(view.id, drawing, moved.copy);
    follow<drDetailMark_s>(view.id, drawing, moved.copy);
    from->moved.push_back(std::move(moved));
    return true;
}

bool ChangeMovedView(int drawing, int mark, const std::string& name, const std::function<void(drView_s&)>& change) {
    DrawingDb_c& from = *state().current;
    const model::store::Value_t noted = from.store.Meta(movedViewKey(mark), std::string());
    const auto* copy = std::get_if<std::string>(&noted);
    const int made = copy ? std::atoi(copy->c_str()) : 0;
    if (const auto moved = std::ranges::find(from.moved, made, &MovedView_s::copy); made && moved != from.moved.end()) {
        state().current = moved->content.get();  // where texts of its label go
        drView_s view = *state().current->ViewById(made);
        change(view);
        state().current->store.Update(view);
        state().current = &from;
        if (!moved->isDelivered) return true;
    }
    const int father = from.drawing;
    WorkOn_c work(drawing);
    if (!work) return false;
    bool isChanged = false;
    for (const int id : all().GetViews()) {
        drView_s view = *state().current->ViewById(id);
        if (view.father_drawing != father || !(view.placement & DR_VIEW_MOVED) || (made ? id != made : view.name != name)) continue;
        change(view);
        state().current->store.Update(view);
        postChange(id);
        isChanged = true;
    }
    return work.LeaveChanged() && isChanged;
}

}  // namespace drawings
