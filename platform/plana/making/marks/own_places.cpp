// Marks that stand where they were put by themselves; and how many of them cover something.

#include <algorithm>
#include <cmath>
#include <iomanip>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/marks/wanted.h"
#include "plana/making/notes.h"
#include "plana/making/plan_room.h"
#include "plana/state.h"

namespace drawings {

namespace {

std::string ownPlacesKey(int viewId) { return keyOf(Note_e::MarkPlaces, viewId); }

// Gives nothing for an id that is neither a mark nor a weld mark, such as one deleted since it was
// noted.
std::optional<Vector_c> positionOf(const DrawingDb_c& db, int id) {
    if (const auto* mark = db.store.Get<drMark_s>(id)) return mark->position;
    if (const auto* weld = db.store.Get<drWeldMark_s>(id)) return weld->position;
    return {};
}

}  // namespace

std::set<int> marksIn(int viewId) {
    std::set<int> marks;
    for (const int type : {GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, all().GetWorldOfView(viewId))) marks.insert(id);
    return marks;
}

size_t marksThatCover(const drView_s& view) {
    constexpr size_t most = 300;  // the plan of a plant chooses its sheet by their number
    const Ids_t marks = all().GetObjectIds(GR_O_MARK, view.world);
    // Zero may also mean that nothing was counted: in other views, or with more than 300 marks.
    if (!isPlan(view) || view.view_type != GR_V_MODEL || marks.empty() || marks.size() > most) return 0;
    const PlanRoom_c room(view, takenIn(view.world, 0, DR_COVER_TEXT, false));
    return size_t(std::ranges::count_if(marks, [&room](int id) {
        // Texts are shrunk by 0.8 first, so that a mere touch does not count. A mark counts once,
        // however many of its texts cover something.
        return std::ranges::any_of(textsOf(id), [&room](const Rect_s& text) { return !room.IsFree(text.Grown(-0.8)); });
    }));
}

size_t coveredFigures(const drView_s& view) {
    // The lines of dimensions, marks and welds are all in the way of a figure, those of its own
    // dimension included.
    PlanRoom_c lines(view, std::vector<int>());
    for (const int type : {GR_O_DIMENSION, GR_O_MARK, GR_O_WELD})
        for (const int id : all().GetObjectIds(type, view.world)) lines.AddPicture(id);
    return size_t(std::ranges::count_if(all().GetObjectIds(GR_O_DIMENSION, view.world), [&lines](int id) {
        return std::ranges::any_of(textsOf(id), [&lines](const Rect_s& figure) { return !lines.IsFree(figure.Grown(-0.5)); });
    }));
}

std::set<int> ownPlaces(int viewId) {
    const DrawingDb_c& db = *state().current;
    const model::store::Value_t noted = db.store.Meta(ownPlacesKey(viewId), std::string());
    std::istringstream in(std::get_if<std::string>(&noted) ? std::get<std::string>(noted) : std::string());
    std::set<int> own;
    int id = 0;
    // The note is a row of id, x and y, and reading ends at the first thing that does not fit. A
    // mark noted at x 120.500 still counts at 120.505, but at 120.520 it has been moved and drops
    // out.
    for (Vector_c at; in >> id >> at.x >> at.y;)
        if (const auto now = positionOf(db, id); now && std::hypot(now->x - at.x, now->y - at.y) < 0.01) own.insert(id);
    return own;
}

std::set<int> freeMarks(const drView_s& view) {
    // Only views of an object have notes of places; elsewhere all marks are taken. Those placed by
    // hand are removed in both cases.
    std::set<int> free = view.part_id ? ownPlaces(view.id) : marksIn(view.id);
    std::erase_if(free, hasHandPlace);
    return free;
}

// The note is replaced as a whole, so marks has to hold all that are to stay free, not just the
// new ones.
void noteOwnPlaces(int viewId, const std::set<int>& marks) {
    const drView_s* view = state().current->ViewById(viewId);
    if (!view || !view->part_id) return;
    std::ostringstream out;
    // Without fixed decimals 12345.678 would be written as 12345.7, and ownPlaces would take the
    // mark for moved.
    out << std::fixed << std::setprecision(3);
    for (const int id : marks)
        if (const auto at = positionOf(*state().current, id)) out << id << ' ' << at->x << ' ' << at->y << ' ';
    state().current->store.SetMeta(ownPlacesKey(viewId), out.str());
}

}  // namespace drawings
