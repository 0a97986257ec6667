#include "plana/making/cut_views.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <ranges>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/copies.h"
#include "plana/making/making.h"
#include "plana/making/roles.h"
#include "plana/making/shapes.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Extrema_c;

namespace drawings {

namespace {

template <class Mark, class Use_t>
void eachMarkOf(int view, Use_t use) {
    for (const int id : all().GetObjectIds(Mark().type))
        if (const Mark mark = *state().current->store.Get<Mark>(id); mark.made_view == view && !mark.drawing) use(mark);
}

struct Thing_s {
    int original = 0, own = 0;  // 0: nothing stands for it
};

std::vector<Thing_s> thingsIn(const DrawingDb_c& pattern, const drView_s& was, const std::map<int, int>& roles) {
    std::vector<Thing_s> things;
    for (const int id : pattern.store.Ids(GR_O_DRAWING_PART)) {
        const auto* part = pattern.store.Get<drPart_s>(id);
        if (!part || part->view != was.world || part->neighbour) continue;
        const auto role = roles.find(part->model);
        things.push_back({part->model, role == roles.end() ? 0 : role->second});
    }
    return things;
}

bool isCutOut(const drView_s& view, const Extrema_c& thing) {  // a section may reach farther to its sides than its box tells
    Extrema_c room = view.box;
    if (isSection(view))
        for (const auto axis : {&Vector_c::x, &Vector_c::y}) {
            room.min.*axis = -1e9;
            room.max.*axis = 1e9;
        }
    return room.Overlaps(thing);
}

// From where a thing of the pattern lies in its view to where its like does. None: the pattern didn't show it there.
std::optional<Vector_c> wayTo(const Thing_s& thing, const Extrema_c& now, const drView_s& was, const drView_s& is, bool isSameModel) {
    Extrema_c before;
    if (isSameModel && extentIn(was.system, thing.original, before) && isCutOut(was, before))
        return (now.min + now.max - before.min - before.max) / 2;
    const model::store::Store_c* pattern = isSameModel ? nullptr : state().templates.get();
    if (!pattern || !pattern->Find(thing.original)) return {};
    return memberByPoints(model(), thing.own, systemOf(is.system)).middle -  // another model has no solids here
           memberByPoints(*pattern, thing.original, systemOf(was.system)).middle;
}

// How far the view has to go to show as many of its things as it can
Vector_c wayToThings(const drView_s& was, const drView_s& is, const std::vector<Thing_s>& things, bool isSameModel) {
    std::vector<Extrema_c> boxes;
    std::vector<Vector_c> ways;
    for (const Thing_s& thing : things) {
        Extrema_c now;
        if (!thing.own || !extentIn(is.system, thing.own, now)) continue;
        boxes.push_back(now);
        const std::optional<Vector_c> found = wayTo(thing, now, was, is, isSameModel);
        if (!found) continue;
        Vector_c way = *found;
        if (isSection(is))
            way.x = way.y = 0;
        else if (now.min.z < is.box.max.z && now.max.z > is.box.min.z)
            way.z = 0;
        ways.push_back(way);
    }
    const auto shown = [&](const Vector_c& way) {
        return std::ranges::count_if(boxes, [&](Extrema_c box) {
            box.min -= way;
            box.max -= way;
            return isCutOut(is, box);
        });
    };
    return ways.empty() || shown({}) ? Vector_c() : std::ranges::max(ways, {}, shown);
}

bool isLikeView(const drView_s& a, const drView_s& b) {  // looks along the same line
    const auto sight = [](const drView_s& view) { return geometry::TransformDirection(systemOf(view.system).toGlobal, {0, 0, 1}); };
    return a.view_type == b.view_type && a.part_id == b.part_id && b.curve.empty() && std::abs(geometry::Dot(sight(a), sight(b))) > 0.999;
}

bool shows(int viewId, int thing) {
    const drView_s& view = *state().current->ViewById(viewId);
    Extrema_c box;
    return extentIn(view.system, thing, box) && isCutOut(view, box);
}

void moveCutView(drView_s view, const Vector_c& way) {
    const Vector_c by = geometry::TransformDirection(systemOf(view.system).toGlobal, way);
    for (drCoordinateSystem_s* system : {&view.system, &view.display_system}) {
        system->origin += by;
        system->xPoint += by;
        system->yPoint += by;
    }
    state().current->store.Update(view);
    const auto follow = [&by](const auto& mark) {
        const drView_s* source = state().current->View(mark.view);
        if (!source) return;
        Vector_c there = geometry::TransformDirection(systemOf(source->system).toLocal, by);
        there.z = 0;
        moveObject(mark.id, {[there](const Vector_c& p) { return p + there; }, true});
    };
    eachMarkOf<drSectionMark_s>(view.id, follow);
    eachMarkOf<drDetailMark_s>(view.id, follow);
}

bool tellsOfCuts(const drView_s& view, int part) {
    return std::ranges::any_of(all().GetObjectIds(GR_O_DIMENSION, view.world), [part](int id) {
        const auto* d = state().current->store.Get<drDimension_s>(id);
        for (size_t i = 0; d && i < std::min(d->objects.size(), d->bases.size()); ++i)
            if (d->objects[i] == part && d->bases[i].word >= FIRST_CUT_CORNER) return true;
        return false;
    });
}

bool holdsWorkOfTheUser(const drView_s& view) {
    constexpr std::array types{GR_O_TEXT, GR_O_GRAPHIC_OBJECT, GR_O_PLUGIN, GR_O_SECTION_MARK, GR_O_DETAIL_MARK};
    return std::ranges::any_of(types, [&](int type) { return !all().GetObjectIds(type, view.world).empty(); }) ||
           std::ranges::any_of(all().GetObjectIds(GR_O_DIM_SET, view.world), isSetKept);
}

}  // namespace

void deleteCutView(int view) {
    const auto erase = [](const auto& mark) { all().DeleteObjectById(mark.id); };
    eachMarkOf<drSectionMark_s>(view, erase);
    eachMarkOf<drDetailMark_s>(view, erase);
    all().DeleteObjectById(view);
}

void followTheirThings(const DrawingDb_c& pattern, const Copies_c& copies, const std::map<int, int>& roles, bool isSameModel) {
    struct Move_s {
        Vector_c way;
        std::vector<Thing_s> things;
    };
    std::map<int, Move_s> moves;                                               // by view
    for (const auto& [original, copy] : copies.All() | std::views::reverse) {  // details of sections before these
        const drView_s *was = pattern.ViewById(original), *found = was ? state().current->ViewById(copy) : nullptr;
        if (!found || !found->part_id || !cutsOut(*found) || !found->curve.empty()) continue;
        const drView_s view = *found;
        std::vector<Thing_s> things = thingsIn(pattern, *was, roles);
        const int main = mainPartOf(view.part_id);
        if (state().modelLibrary->IsConcrete(main)) continue;  // its sections tell of the concrete itself
        std::erase_if(things, [main](const Thing_s& thing) { return thing.own == main; });
        if (things.empty() || tellsOfCuts(view, main)) continue;  // it was cut to show the part itself
        if (std::ranges::none_of(things, &Thing_s::own)) {
            if (!holdsWorkOfTheUser(view)) deleteCutView(copy);
        } else if (const Vector_c way = wayToThings(*was, view, things, isSameModel); !(way == Vector_c())) {
            moves[copy] = {way, things};
        }
    }
    while (!moves.empty()) {
        const auto [id, move] = *moves.begin();
        moves.erase(moves.begin());
        const drView_s view = *state().current->ViewById(id);
        const auto showsAll = [&](int other) {
            return other != id && !moves.contains(other) && isLikeView(view, *state().current->ViewById(other)) &&
                   std::ranges::all_of(move.things, [&](const Thing_s& thing) { return !thing.own || shows(other, thing.own); });
        };
        if (!holdsWorkOfTheUser(view) && std::ranges::any_of(all().GetViews(), showsAll))
            deleteCutView(id);
        else
            moveCutView(view, move.way);
    }
}

}  // namespace drawings
