/*
 * Switches to another drawing for a while and back again, opening it if it isn't open yet. Each
 * successful VisitDrawing puts what was current on a stack and LeaveVisitedDrawing takes it off,
 * so the calls have to come in pairs and may nest. A drawing that a visit opened is saved if it
 * has changed, closed, and kept in memory for the next visit, one at a time.
 */
#include "plana/visits.h"

#include <algorithm>
#include <utility>

#include "fundora/log.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "tables/memora.h"

namespace drawings {

namespace {

struct Visit_s {
    DrawingDb_c* before;
    std::string name, virtualDatabase;
    bool isOpened;
};
std::vector<Visit_s>& visits() {
    static std::vector<Visit_s> stack;
    return stack;
}

struct Kept_s {  // the drawing that was left last. A stored file never changes, so it holds while the list names the same one
    std::unique_ptr<DrawingDb_c> db;
    std::string file;
    int model = 0;
};
Kept_s& kept() {
    static Kept_s kept;
    return kept;
}

std::string fileOf(int drawing) {
    const auto* entry = model().Get<db_drawing_c_tag>(drawing);
    return entry ? entry->file : std::string();
}

bool openAgain(int drawing) {
    // The kept drawing is taken out in any case, so one that doesn't fit is freed on return.
    Kept_s last = std::exchange(kept(), {});
    if (!last.db || last.db->drawing != drawing || last.file.empty() || last.file != fileOf(drawing) || last.model != modelsOpened())
        return false;
    state().open.push_back(std::move(last.db));
    makeCurrent(state().open.back().get());
    return true;
}

bool leaveOpened(DrawingDb_c* db) {
    auto& open = state().open;
    all().DispatchEvents();
    const bool isStored = !db->store.HasUnsavedChanges() || all().SaveDrawing(db->drawing);
    const auto place = std::ranges::find(open, db, &std::unique_ptr<DrawingDb_c>::get);
    // Ownership leaves the list first, so that db stays valid for close and fileOf. If saving
    // failed, the drawing is destroyed on return and a later visit can't take it from memory.
    std::unique_ptr<DrawingDb_c> left = std::move(*place);
    open.erase(place);
    close(db);
    if (isStored) kept() = {std::move(left), fileOf(db->drawing), modelsOpened()};
    return isStored;
}

}  // namespace

bool VisitDrawing(int drawing) {
    State_s& s = state();
    Visit_s visit{s.current, s.name, dbv::GetVirtualDatabase(), false};
    // Number 0 is left out, as the drawing of EmptyDrawing_c has it.
    const auto open = std::ranges::find_if(s.open, [drawing](const auto& db) { return drawing && db->drawing == drawing; });
    if (open != s.open.end()) {
        if (s.current != open->get()) makeCurrent(open->get());
    } else if (openAgain(drawing)) {
        visit.isOpened = true;
    } else if (drawing > 0 && all().OpenDrawing(drawing, OPEN_WITHOUT_PRESENTATION)) {
        s.before.pop_back();  // this visit knows it
        visit.isOpened = true;
    } else {
        return false;
    }
    visits().push_back(std::move(visit));
    return true;
}

bool LeaveVisitedDrawing() {
    State_s& s = state();
    if (!qzAssert(!visits().empty(), "LeaveVisitedDrawing without VisitDrawing")) return false;
    const Visit_s visit = std::move(visits().back());
    visits().pop_back();
    const bool isStored = !visit.isOpened || !s.current || leaveOpened(s.current);
    // The former drawing may have been closed meanwhile, so its pointer is compared with the open
    // ones before use. If it is gone, no drawing becomes current.
    const bool isThere = std::ranges::any_of(s.open, [&](const auto& db) { return db.get() == visit.before; });
    if (DrawingDb_c* const before = isThere ? visit.before : nullptr; before != s.current) {
        makeCurrent(before);
        all().NotifyDrawingRestored();
    }
    s.name = visit.name;
    dbv::SetVirtualDatabase(visit.virtualDatabase);
    return isStored;
}

EmptyDrawing_c::EmptyDrawing_c() : before(state().current) {
    empty = state().open.emplace_back(std::make_unique<DrawingDb_c>("empty", 0, OPEN_WITHOUT_PRESENTATION)).get();
    state().current = empty;
}

// The former drawing has to outlive this object, as its pointer is put back as it was.
EmptyDrawing_c::~EmptyDrawing_c() {
    close(empty);
    state().current = before;
}

}  // namespace drawings
