/*
 * Keeps small things such as welds, screws and pieces of connections out of large views until they
 * can be made out. While a view is filled, an object is measured and stored by view instead of
 * drawn; when somebody looks, those that are in sight and large enough on the screen are taken out
 * and drawn. Measurements are set aside for reuse while a view is drawn anew. Around a change that
 * may be taken back, a copy of what was waiting is kept, with a list of the objects touched since,
 * so that the former state can be restored without measuring.
 */
#include "view/drawers/put_off.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/types.h"
#include "corpa/store/journal.h"
#include "corpa/store/store.h"
#include "fundora/search_tree.h"
#include "geometry/vector_math.h"
#include "lumora/scenes.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/object_colours.h"
#include "view/drawers/shown_change.h"
#include "view/kit/dzx_windows.h"
#include "view/scene/graphics_objects.h"
#include "view/scene/scene_tables.h"

namespace {

struct Detail_s {  // metres
    int id;
    std::array<float, 3> low, high;
    // What Find compares with a pixel. For symbols it is the size of the sign, not of the box.
    float size;
};

bool isSeen(const IDxSight& sight, const std::array<float, 3>& low, const std::array<float, 3>& high) {
    return sight.Touches({low[0], low[1], low[2]}, {high[0], high[1], high[2]});
}

struct Room_s {
    // Starts inside out, so that the first detail sets all six limits. A room only grows.
    std::array<float, 3> low{1e9f, 1e9f, 1e9f}, high{-1e9f, -1e9f, -1e9f};

    void Add(const Detail_s& detail) {
        for (size_t i = 0; i < 3; ++i) {
            low[i] = std::min(low[i], detail.low[i]);
            high[i] = std::max(high[i], detail.high[i]);
        }
    }
};

// A view's, in groups of neighbouring numbers: a connection makes its pieces one after the other. A plant has thousands of groups, and who
// moves the mouse asks each time, so neighbouring groups have a common room.
class Details_c {
public:
    bool Contains(int id) const {
        const auto group = groups.find(id / inGroup);
        return group != groups.end() && std::ranges::binary_search(group->second.details, id, {}, &Detail_s::id);
    }
    // Keeps the group ascending by id, which Contains and Take rely on for their binary searches.
    // An id already present is not looked for, so the caller takes it out first.
    void Insert(const Detail_s& detail) {
        Group_s& group = groups[detail.id / inGroup];
        std::vector<Detail_s>& details = group.details;
        // Grows by a quarter and 8 instead of the library's larger steps: 100 full places become
        // 133. This saves memory at such numbers.
        if (details.size() == details.capacity()) details.reserve(details.size() * 5 / 4 + 8);  // a plant has half a million
        details.insert(std::ranges::lower_bound(details, detail.id, {}, &Detail_s::id), detail);
        group.room.Add(detail);
        // Id 100000 falls into group 390 and room 6, which spans groups 384 to 447.
        rooms[detail.id / inGroup / inRoom].Add(detail);
    }
    std::optional<Detail_s> Take(int id) {
        const auto group = groups.find(id / inGroup);
        if (group == groups.end()) return {};
        std::vector<Detail_s>& details = group->second.details;
        const auto place = std::ranges::lower_bound(details, id, {}, &Detail_s::id);
        if (place == details.end() || place->id != id) return {};
        const Detail_s taken = *place;
        details.erase(place);
        // The rooms stay as large as they were. That costs some needless tests in Find but can't
        // give a wrong result, since each detail is tested by itself.
        if (details.empty()) groups.erase(group);
        return taken;
    }
    void TakeAll(Details_c& others) {
        // Into an empty store the other is moved whole, and the loop below then finds nothing. In
        // either case the other ends up empty.
        if (groups.empty()) std::swap(*this, others);
        for (const auto& [number, group] : std::exchange(others, {}).groups)
            for (const Detail_s& detail : group.details) Insert(detail);
    }
    std::vector<Detail_s> Find(const IDxSight& sight) const {  // those that can be made out
        constexpr double leastPixels = 2;
        std::vector<Detail_s> found;
        // Goes from coarse to fine: a common room out of sight spares its 64 groups, and a group
        // out of sight spares its details.
        for (const auto& [place, room] : rooms) {
            if (!isSeen(sight, room.low, room.high)) continue;
            const auto end = groups.lower_bound((place + 1) * inRoom);
            for (auto group = groups.lower_bound(place * inRoom); group != end; ++group) {
                if (!isSeen(sight, group->second.room.low, group->second.room.high)) continue;
                for (const Detail_s& d : group->second.details) {
                    const Vector_c middle{(d.low[0] + d.high[0]) / 2, (d.low[1] + d.high[1]) / 2, (d.low[2] + d.high[2]) / 2};
                    // Pixel gives the width of a pixel at that place, in metres like the size. At
                    // 0.05 a detail needs 0.1: a weld symbol of 0.192 is drawn. At 0.1 it would
                    // need 0.2 and goes on waiting.
                    if (d.size >= leastPixels * sight.Pixel(middle) && isSeen(sight, d.low, d.high)) found.push_back(d);
                }
            }
        }
        return found;
    }

private:
    static constexpr int inGroup = 256, inRoom = 64;
    struct Group_s {
        std::vector<Detail_s> details;  // ascending
        Room_s room;
    };
    std::map<int, Group_s> groups;
    std::map<int, Room_s> rooms;
};

struct LargeView_s {
    Details_c details;
    Details_c hidden;  // and while it is drawn anew all: what has not changed meanwhile need not be measured again
};
// A view has an entry here exactly while it is treated as large.
std::map<int, LargeView_s> views;
size_t objectsOfLarge = 50'000;
// Counts the nested changes of many objects that are under way; the outermost one keeps the copy
// and draws at the end.
int changesOfMany = 0;

// Of a change that may still be taken back: by view, what it had put off when it began to be drawn. A plant has nearly a million such
// details.
std::optional<std::map<int, Details_c>> detailsBefore;
std::vector<int> changedSince;  // objects that were or are among them

// While a copy is kept the object is only listed, for drPutOffAsBefore to return if the copy can't
// be used; otherwise it is reported at once.
void noteChanged(int object) { detailsBefore ? changedSince.push_back(object) : drNoteShown(object); }

void keepDetails() {
    // A copy that exists must not be replaced, as it holds the state before the first change.
    if (detailsBefore || !drIsChangeShown()) return;
    detailsBefore.emplace();
    for (const auto& [view, large] : views) detailsBefore->emplace(view, large.details);
}
bool isAskedFor = false;  // by us: then it doesn't count what else is under way

bool findBox(int id, geometry::Extrema_c& box) {  // mostly all of them have just been searched for
    // The search tree is asked only while the model database is current; for others, or when it
    // has no box, the library is asked.
    const bool isKnown = model::store::CurrentDb() == model::store::DB_MODEL && srchFindBox(1, id, box);
    return isKnown || models().GetExtrema(id, 3, box);
}

bool isPieceOfConnection(const db_object_s& object) {  // a plate, or how it has cut a member
    static constexpr int pieces[] = {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_FITTING, DB_CUT};
    // The type is compared first, so the store is searched only for kinds that can be pieces.
    const auto* row = std::ranges::count(pieces, object.type) ? model::store::Db().Find(object.id) : nullptr;
    return row && row->father && models().dbGetObjectType(row->father) == DB_JOINT;
}

// An empty result means that the object can't wait and has to be drawn now: it is of another kind,
// or has no box.
std::optional<Detail_s> detailOf(const db_object_s& object) {
    const bool isSymbol = object.type == DB_WELDING || object.type == DB_JOINT;
    geometry::Extrema_c box;
    if (!isSymbol && object.type != DB_SCREW && !isPieceOfConnection(object)) return {};
    if (!findBox(object.id, box)) return {};
    constexpr double weldSymbol = 192, jointSymbol = 250, besides = 500;  // symbols stand beside their object
    const double size = object.type == DB_WELDING ? weldSymbol : isSymbol ? jointSymbol : geometry::Distance(box.min, box.max);
    // Widens the box by 500 mm on behalf of the sign beside the object. For the other kinds the
    // size is the diagonal of the box.
    if (isSymbol) box.Grow(besides);
    const auto inMetres = [](const Vector_c& p) { return std::array{float(p.x / 1000), float(p.y / 1000), float(p.z / 1000)}; };
    return Detail_s{object.id, inMetres(box.min), inMetres(box.max), float(size / 1000)};
}

void draw(int view, LargeView_s& of, const std::vector<Detail_s>& details) {
    Ids_t ids;
    for (const Detail_s& detail : details) {
        // Each is taken out before the drawing starts. The count that comes back covers the front
        // of the list, so with 6 of 10 drawn the last 4 are put in again and wait for the next
        // look.
        of.details.Take(detail.id);
        ids.push_back(detail.id);
    }
    const size_t drawn = ids.empty() ? 0 : dr_draw_objects_in_view(view, ids);
    for (const Detail_s& left : std::span(details).subspan(drawn)) of.details.Insert(left);  // the user has cancelled
}

}  // namespace

bool drIsLargeView(size_t objects) { return objects >= objectsOfLarge; }
// Returns the former limit, so that a caller can set it back.
size_t drSetLargeView(size_t objects) { return std::exchange(objectsOfLarge, objects); }

void drStartPuttingOff(int view, bool isLarge) {
    // The view is filled anew, so its copy no longer fits. If it stays large, drPutOffAsBefore
    // finds it without a copy and restores none.
    if (detailsBefore) detailsBefore->erase(view);
    if (!isLarge) return void(views.erase(view));
    LargeView_s& drawn = views[view];
    // What waited so far becomes the stock of measurements, from which putOff takes as the objects
    // come by again.
    drawn.hidden.TakeAll(drawn.details);
}

static bool putOff(int view, const db_object_s& object) {
    const auto found = views.find(view);
    if (found == views.end() || !drIsObjectRepresented(object.id, object.type)) return false;  // those are counted when they are drawn
    std::optional<Detail_s> detail = found->second.hidden.Take(object.id);
    // Measured only if there is no earlier result, and only if the view doesn't show the object
    // already; what is shown is not put off.
    if (!detail && !glIsAnythingShown(object.id, view)) detail = detailOf(object);
    if (!detail) return false;
    found->second.details.Insert(*detail);
    return true;
}

bool drPutOff(int view, const db_object_s& object) {
    const bool isPutOff = putOff(view, object);
    if (isPutOff) drNoteShown(object.id);
    return isPutOff;
}

bool drIsPutOff(int view, int id) {
    const auto found = views.find(view);
    return found != views.end() && found->second.details.Contains(id);
}

bool drErasePutOff(int view, int id, bool hasChanged) {
    const auto found = views.find(view);
    if (found == views.end()) return false;
    const auto detail = found->second.details.Take(id);
    if (detail) hasChanged ? noteChanged(id) : drNoteShown(id);
    // After a change the stored box no longer holds and is dropped; an unchanged object's detail
    // is set aside for putOff. The answer tells only whether the object was waiting.
    if (hasChanged)
        found->second.hidden.Take(id);
    else if (detail)
        found->second.hidden.Insert(*detail);
    return detail.has_value();
}

bool drDrawPutOff(int view, int id) {
    bool isDrawn = false;
    for (auto& [number, large] : views)
        if (const auto detail = !view || view == number ? large.details.Take(id) : std::nullopt) {
            draw(number, large, {*detail});
            isDrawn = true;
        }
    return isDrawn;
}

void drDrawPutOffInSight(int view) {
    const GlWindowRow* window = views.contains(view) ? glSelectWindowRow(view) : nullptr;
    if (!window) return;
    // Measurements still left belong to objects that did not come by again while the view was
    // filled.
    views[view].hidden = {};
    // Set just around the look, so that the overload below is not turned away because of work
    // under way.
    isAskedFor = true;
    dzx_windowlook(glGetCurrentGlWorld(), window->GlWindow);
    isAskedFor = false;
}

void drDrawPutOffInSight(int, int scene, int sceneContext, const IDxSight& sight) {
    // Somebody may look while a command shows how far it is.
    const bool isUnderWay = drIsDrawingDatabase() || model::store::Db().Journal().HasOpenChanges();
    if (isUnderWay && !isAskedFor) return;
    for (auto& [view, large] : views) {
        const GlWindowRow* window = glSelectWindowRow(view);
        // Scene and context must both match, as views may share one of them. The first match is
        // drawn and ends the search.
        if (!window || window->GlScene != scene || window->GlSceneContext != sceneContext) continue;
        return draw(view, large, large.details.Find(sight));
    }
}

std::vector<int> drPutOffAsBefore() {
    if (!detailsBefore) return {};
    // The copy is used only if it covers each view that is large now; a partial return would mix
    // two states.
    const bool isWhole = std::ranges::all_of(views, [](const auto& view) { return detailsBefore->contains(view.first); });
    for (auto& [view, details] : *detailsBefore)
        if (const auto large = views.find(view); isWhole && large != views.end()) large->second.details = std::move(details);
    detailsBefore.reset();
    std::vector<int> changed = std::exchange(changedSince, {});
    // Empty when there was no copy or everything was restored; otherwise the caller gets the
    // objects that were touched.
    return isWhole ? std::vector<int>() : changed;
}

void drForgetPutOffBefore() {
    detailsBefore.reset();
    changedSince = {};
}

drChangesOfMany_c::drChangesOfMany_c(size_t count) : areMany(count >= 1000) {
    // The copy has to be made before the first object changes, so only the outermost change of
    // 1000 or more makes it, ahead of the count.
    if (areMany && !changesOfMany) keepDetails();
    changesOfMany += areMany;
}
drChangesOfMany_c::~drChangesOfMany_c() {
    // Small changes never raised the count and leave it alone. Only the last large one goes on to
    // draw.
    if (!areMany || --changesOfMany) return;
    // The numbers are copied first, so the loop doesn't depend on the map staying the same while
    // views are drawn.
    std::vector<int> changed;
    for (const auto& [view, large] : views) changed.push_back(view);
    for (const int view : changed) drDrawPutOffInSight(view);
}

bool drChangesOfMany_c::PutOff(int view, const db_object_s& object) {
    // Outside a change of many, nothing is put off here and the caller draws the object.
    if (!changesOfMany || !putOff(view, object)) return false;
    noteChanged(object.id);
    return true;
}
