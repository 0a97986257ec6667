// Views that move to another drawing. Until their own drawing is saved, the other one doesn't know of them: so Undo, and closing without
// saving, leave each view in one drawing. What the mark of such a view says of it gets there in the same way.

#include <algorithm>
#include <cstdlib>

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

// The note is set to 1 when the view is moved and goes when the move is undone or taken back. A
// missing note reads as 0, so the view then counts as still here.
bool isAway(const DrawingDb_c& from, const MovedView_s& moved) { return from.store.Meta(moveKey(moved), 0) != model::store::Value_t(0); }

MovedLabel_s labelOf(const drSectionMark_s& mark) { return {mark.drawing, mark.label, {}, mark.label_text, true}; }
MovedLabel_s labelOf(const drDetailMark_s& mark) { return {mark.drawing, mark.label, {}, mark.text, false}; }

template <class Mark>
void collectLabels(const DrawingDb_c& db, std::map<int, MovedLabel_s>& labels) {
    for (const int id : db.store.Ids(Mark().type)) {
        const auto* mark = db.store.Get<Mark>(id);
        if (!mark || !mark->drawing) continue;
        MovedLabel_s& label = labels[id] = labelOf(*mark);
        // The number of each stored text is swapped for the text itself. Two snapshots then
        // compare by wording, even if the same words lie under another number.
        for (size_t i = 0; i < label.texts.size(); ++i) label.texts[i] = all().GetStoredText(std::exchange(label.label.tags[i].content, 0));
    }
}

// What has changed alone: the view may have been given a look of its own there.
bool takeChanges(drView_s& view, const MovedLabel_s& before, const MovedLabel_s& now) {
    // Merges three states: a field goes to the view only if it differs between before and now.
    // With symbol_size 5 before and 7 now, a view that had 9 gets 7; with 5 both times it keeps
    // its 9.
    drLabel_s label = view.label;
    const auto take = [&](auto drLabel_s::*field) {
        if (before.label.*field != now.label.*field) label.*field = now.label.*field;
    };
    for (int drLabel_s::*field : {&drLabel_s::symbol_index, &drLabel_s::line_length_type, &drLabel_s::symbol_colour, &drLabel_s::position,
                                  &drLabel_s::horizontal_position})
        take(field);
    for (double drLabel_s::*field : {&drLabel_s::symbol_x, &drLabel_s::symbol_y, &drLabel_s::symbol_size, &drLabel_s::custom_length})
        take(field);
    for (size_t i = 0; i < label.tags.size(); ++i) {
        // Snapshots carry 0 as the content, so the view's own text number is kept aside and put
        // back after the tag is copied. Without that the view would lose its text.
        const int content = label.tags[i].content;
        if (before.label.tags[i] != now.label.tags[i]) {
            label.tags[i] = now.label.tags[i];
            label.tags[i].content = content;
        }
        if (before.texts[i] != now.texts[i]) label.tags[i].content = all().StoreText(content, now.texts[i]);
    }
    const bool isRenamed = now.isNameOfView && before.name != now.name && view.name == before.name;  // else it has a title of its own
    if (isRenamed) view.name = now.name;
    if (label == view.label.value) return isRenamed;
    view.label = label;
    return true;
}

// Brings one changed label into the drawing that has the view. True also covers the case that
// nothing there needed a change; false, for a locked drawing or one that cannot be opened or left
// changed, makes tellLabels try again at its next call.
bool tellLabel(const DrawingDb_c& from, int mark, const MovedLabel_s& before, const MovedLabel_s& now) {
    const model::store::Value_t noted = from.store.Meta(movedViewKey(mark), std::string());
    const auto* copy = std::get_if<std::string>(&noted);
    const int made = copy ? std::atoi(copy->c_str()) : 0, father = from.drawing;
    if (lockOf(now.drawing) & LOCK_LOCKED) return false;
    WorkOn_c work(now.drawing);
    if (!work) return false;
    bool isChanged = false;
    for (const int id : all().GetViews()) {
        drView_s view = *state().current->ViewById(id);
        const bool isIt = made ? id == made  // drawings of December 2026 and before don't tell it: there both were called alike
                               : view.father_drawing == father && view.placement & DR_VIEW_MOVED && view.name == before.name;
        if (!isIt || !takeChanges(view, before, now)) continue;
        state().current->store.Update(view);
        postChange(id);
        isChanged = true;
    }
    if (isChanged) return work.LeaveChanged();
    work.Leave(true);
    return true;
}

void tellLabels(DrawingDb_c& from) {
    for (const auto& [mark, now] : movedLabels(from)) {
        // A mark seen for the first time is taken as already told. For a view just handed over,
        // handOverMovedViews has put in the label from the time of the move, so a label changed
        // from A to B before the save is still told.
        const auto told = from.told.try_emplace(mark, now).first;
        if (told->second == now) continue;
        // A drawing that is no longer in the model counts as told, else the error would come back
        // at the next call.
        if (!model().Find(now.drawing) || tellLabel(from, mark, told->second, now))
            told->second = now;
        else
            logPrintf(2, "Error: the label of a view that was moved from %s cannot be changed\n", from.name.c_str());
    }
}

// The marks that made a view keep what its label says, and where it has gone.
template <class Mark>
void follow(int view, int drawing, int copy) {
    // Runs while the view is still in the current drawing, as its label is read there without a
    // check for null.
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
        mark.made_view = back;
        mark.drawing = 0;
        from.store.Update(mark);
    }
}

// Works both ways: puts the copy into the target or, if it was delivered and the move has since
// been undone, deletes it there. The caller changes isDelivered only on true.
bool handOver(const DrawingDb_c& from, const MovedView_s& moved) {
    if (lockOf(moved.target) & LOCK_LOCKED) return false;
    WorkOn_c work(moved.target);
    if (!work) return false;
    bool isDone = true;
    if (moved.isDelivered) {
        all().DeleteObjectById(moved.copy);
    } else {
        // The copy has to keep its number in the target: placing it, deleting it later and the
        // notes at the marks all rely on moved.copy.
        Copies_c copies(*moved.content, *state().current);
        copies.Add(moved.copy);
        isDone = copies.InsertAsTheyAre();
        if (isDone) all().PlaceView(all().GetWorldOfView(moved.copy));
    }
    if (!isDone) {
        work.Leave(true);
        return false;
    }
    // The links change only after LeaveChanged has succeeded, so a failure leaves them as they
    // were.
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

// Undoes a move whose delivery failed, from the copy in moved.content. The view can come back
// under another number, so its marks are pointed to it anew.
void takeBack(DrawingDb_c& from, const MovedView_s& moved) {
    const int back = takeView(*moved.content, moved.copy, from, 0);
    if (!back) return;
    drView_s view = *from.ViewById(back);
    view.father_drawing = 0;
    view.placement &= ~uint32_t(DR_VIEW_MOVED);
    from.store.Update(view);
    followBack<drSectionMark_s>(from, moved.copy, back);
    followBack<drDetailMark_s>(from, moved.copy, back);
    // From here isAway answers false, which equals isDelivered, so the next call leaves this view
    // alone.
    from.store.SetMeta(moveKey(moved), std::nullopt);
    from.store.Journal().Commit();
    if (state().current == &from) postChange(back);
}

}  // namespace

bool handOverMovedViews(DrawingDb_c& from) {
    bool isAsStored = true;
    for (MovedView_s& moved : from.moved) {
        const bool isGone = isAway(from, moved);
        // Work is needed in two cases: moved but not delivered, and delivered but undone. A move
        // undone before it was delivered is false on both sides, and the target is not touched.
        if (isGone == moved.isDelivered) continue;
        if (handOver(from, moved)) {
            moved.isDelivered = isGone;
            for (const auto& [mark, label] : moved.labels) from.told[mark] = label;
            continue;
        }
        logPrintf(2, "Error: the other drawing of a view that was moved from %s cannot be changed\n", from.name.c_str());
        if (!isGone) continue;  // the next save tries again
        takeBack(from, moved);
        isAsStored = false;
    }
    tellLabels(from);
    return isAsStored;
}

std::map<int, MovedLabel_s> movedLabels(const DrawingDb_c& db) {
    std::map<int, MovedLabel_s> labels;
    collectLabels<drSectionMark_s>(db, labels);
    collectLabels<drDetailMark_s>(db, labels);
    return labels;
}

bool DrawingCommands_i::MoveViewToDrawing(drView_s& view, int drawing, bool& stop) {
    DrawingDb_c* from = state().current;
    stop = false;
    // Here stop stays false: the move is refused, but not because of the target's state. It
    // becomes true when the target is locked or cannot be opened.
    if (!from || drawing == from->drawing || !from->ViewById(view.id)) return false;
    stop = lockOf(drawing) & LOCK_LOCKED;
    if (stop) return false;
    WorkOn_c work(drawing);
    stop = !work;
    if (stop) return false;
    // This was a trial opening. It must end before the lines below, as all() and state().current
    // would otherwise mean the target.
    work.Leave(true);

    MovedView_s moved;
    moved.view = view.id;
    moved.target = drawing;
    // The copy sits in a store of its own, so handOver and takeBack need nothing of the view in
    // this drawing any more.
    moved.content = std::make_unique<DrawingDb_c>("", from->drawing, OPEN_WITHOUT_PRESENTATION);
    moved.copy = takeView(*from, view.id, *moved.content, DR_VIEW_MOVED);
    if (!moved.copy) return false;
    from->store.SetMeta(moveKey(moved), 1);
    follow<drSectionMark_s>(view.id, drawing, moved.copy);
    follow<drDetailMark_s>(view.id, drawing, moved.copy);
    moved.labels = movedLabels(*from);
    // Just the marks of this view stay, those whose note holds the number of this copy. Labels of
    // views moved earlier are dropped.
    std::erase_if(moved.labels, [&](const auto& label) {
        return from->store.Meta(movedViewKey(label.first)) != model::store::Value_t(std::to_string(moved.copy));
    });
    from->moved.push_back(std::move(moved));
    return true;
}

}  // namespace drawings
