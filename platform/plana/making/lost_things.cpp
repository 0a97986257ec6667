#include "plana/making/lost_things.h"

#include <algorithm>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "plana/copies.h"
#include "plana/making/making.h"
#include "plana/outdated.h"
#include "plana/state.h"

namespace drawings {

namespace {

using Ties_t = std::set<std::pair<int, int>>;  // objects of the model, and the words of their places

struct Lost_s {
    int drawing = 0, world = 0, id = 0;
    std::unique_ptr<DrawingDb_c> content;
    std::set<int> missing;  // objects that the model had no more
    Ties_t left;            // what a chain measures without them: less than two places leave none of it

    bool IsWholeAgain() const {
        return std::ranges::all_of(missing, [](int object) { return model().Find(object) != nullptr; });
    }
};

std::vector<Lost_s>& lostThings() {  // an undo reaches no farther back than the model was opened
    static std::vector<Lost_s> lost;
    static int opened = 0;
    if (std::exchange(opened, modelsOpened()) != modelsOpened()) lost.clear();
    return lost;
}

Ties_t tiesOf(const DrawingDb_c& db, int id) {
    Ties_t ties;
    if (const auto* note = db.store.Get<drText_s>(id)) ties.emplace(note->model, 0);
    const auto* set = db.store.Get<drDimensionSet_s>(id);
    for (const int member : set ? set->members : std::vector<int>())
        if (const auto* d = db.store.Get<drDimension_s>(member))
            for (size_t i = 0; i < std::min(d->objects.size(), d->bases.size()); ++i)
                if (d->objects[i]) ties.emplace(d->objects[i], d->bases[i].word);
    return ties;
}

// Nobody has changed or deleted since what the update had left of it.
bool isAsLeft(const Lost_s& lost) {
    const DrawingDb_c& db = *state().current;
    return db.store.Find(lost.id) ? tiesOf(db, lost.id) == lost.left : lost.left.size() < 2;
}

void bringBack(Lost_s& lost) {
    DrawingDb_c& db = *state().current;
    if (db.store.Find(lost.id)) all().DeleteObjectById(lost.id);
    Copies_c copies(*lost.content, db);
    copies.Add(lost.id);
    if (!copies.InsertAsTheyAre()) return;
    for (const auto& [id, made] : copies.All()) {
        drText_s note;
        if (all().ReadRecord(made, note)) {
            note.associated = all().GetDrawingObjectOf(note.model, note.view);
            db.store.Update(note);
        }
        all().PostEvent(GR_E_REBUILD, 0, made, lost.world, all().GetObjectType(made));
    }
}

}  // namespace

void rememberLost(int id) {
    DrawingDb_c& db = *state().current;
    const auto* set = db.store.Get<drDimensionSet_s>(id);
    const auto* note = db.store.Get<drText_s>(id);
    if (!db.drawing || !(note || (set && isSetKept(id)))) return;
    Lost_s lost{db.drawing, note ? note->view : set->view, id, nullptr, {}, {}};
    for (const auto& tie : tiesOf(db, id)) model().Find(tie.first) ? void(lost.left.insert(tie)) : void(lost.missing.insert(tie.first));
    if (lost.missing.empty()) return;
    const auto* first = set && !set->members.empty() ? db.store.Get<drDimension_s>(set->members.front()) : nullptr;
    if (first && first->main_type > 2) lost.left.clear();  // an angle or a radius can't do without one
    lost.content = std::make_unique<DrawingDb_c>(db.name, db.drawing, OPEN_WITHOUT_PRESENTATION);
    Copies_c copies(db, *lost.content);
    copies.Add(id);
    if (copies.InsertAsTheyAre()) lostThings().push_back(std::move(lost));
}

void bringBackLost(const drView_s& view) {
    std::vector<Lost_s>& things = lostThings();
    for (size_t i = things.size(); i-- > 0;) {  // a chain may have lost one part after the other
        Lost_s& lost = things[i];
        if (lost.drawing != state().current->drawing || lost.world != view.world || !lost.IsWholeAgain()) continue;
        if (isAsLeft(lost)) bringBack(lost);
        things.erase(things.begin() + std::ptrdiff_t(i));
    }
}

}  // namespace drawings
