#include "plana/making/recesses.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <optional>
#include <sstream>
#include <string>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/callbacks.h"
#include "plana/making/family.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/shapes.h"
#include "plana/mark_words.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

long Recess_s::Depth() const { return std::lround(box.max.z - box.min.z); }

std::vector<Recess_s> recessesIn(const drView_s& view) {
    constexpr int contourPlate = 2;
    const auto* const part = model().Get<db_part_s>(mainPartOf(view.part_id));
    std::vector<Recess_s> recesses;
    geometry::Extrema_c main;
    const bool isFlat = part && (part->kind % 10 == contourPlate || familyOf(*part) == Family_e::Wall);
    if (!isFlat || !state().modelLibrary->IsConcrete(part->id) || !extentIn(view, part->id, main)) return recesses;
    for (const Cut_s& cut : cutsOf(part->id, view.system)) {
        const bool isOpenInFront = cut.box.max.z > main.max.z - 1, isOpenBehind = cut.box.min.z < main.min.z + 1;
        if (cut.name.starts_with('c') && isOpenInFront != isOpenBehind) recesses.push_back({std::atoi(cut.name.c_str() + 1), cut.box});
    }
    return recesses;
}

std::vector<Recess_s> recessesBesideSections(const drView_s& front) {
    std::vector<Recess_s> left = recessesIn(front);
    for (const int id : left.empty() ? std::vector<int>() : all().GetViews()) {
        const drView_s& section = *state().current->ViewById(id);
        if (section.view_type != GR_V_SECTION) continue;
        const geoTransformation_t from = systemOf(front.system), to = systemOf(section.system);
        std::erase_if(left, [&](const Recess_s& recess) {
            geometry::Extrema_c box;
            for (const Vector_c& corner : {recess.box.min, recess.box.max})
                box.Add(geometry::TransformPoint(to.toLocal, geometry::TransformPoint(from.toGlobal, corner)));
            const double plane = section.box.max.z;
            return box.min.z < plane - 1 && box.max.z > plane + 1 && box.Overlaps(section.box);
        });
    }
    return left;
}

namespace {

std::map<int, int> ownTexts(int viewId) {  // by cut; the user may have deleted them
    const model::store::Value_t stored = state().current->store.Meta(keyOf(Note_e::Depths, viewId), std::string());
    std::istringstream in(std::get_if<std::string>(&stored) ? std::get<std::string>(stored) : std::string());
    std::map<int, int> texts;
    for (int text = 0, cut = 0; in >> text >> cut;) texts[cut] = text;
    return texts;
}

std::string textOf(const Recess_s& recess) {  // "150 deep"
    return lengthText(double(recess.Depth())) + ' ' + callbacks().GetLabelString("albl_deep");
}

Rect_s onPaper(const drView_s& view, const Recess_s& recess) {
    const ViewMap_c map(view);
    const Vector_c a = map.ToPaper(recess.box.min), b = map.ToPaper(recess.box.max);
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

// In the recess, or right beside it. None: other things stand there.
std::optional<Rect_s> roomAt(const Rect_s& recess, double width, double height, const std::vector<Rect_s>& others) {
    constexpr double margin = 1, apart = 4;
    const auto placeAt = [&](double x, double y) { return Rect_s{x - width / 2, y - height / 2, x + width / 2, y + height / 2}; };
    std::vector<Rect_s> places;
    for (const double share : {0.5, 0.35, 0.65, 0.2, 0.8}) {
        const double x = std::lerp(recess.x0, recess.x1, share), y = std::lerp(recess.y0, recess.y1, share);
        if (const Rect_s inside = placeAt((recess.x0 + recess.x1) / 2, y); recess.Holds(inside.Grown(margin))) places.push_back(inside);
        places.push_back(placeAt(recess.x1 + apart + width / 2, y));
        places.push_back(placeAt(recess.x0 - apart - width / 2, y));
        places.push_back(placeAt(x, recess.y1 + apart + height / 2));
        places.push_back(placeAt(x, recess.y0 - apart - height / 2));
    }
    const auto isFree = [&](const Rect_s& place) {
        return std::ranges::none_of(others, [&](const Rect_s& other) { return other.Touches(place.Grown(margin)); });
    };
    const auto found = std::ranges::find_if(places, isFree);
    return found == places.end() ? std::nullopt : std::optional(*found);
}

std::optional<Rect_s> roomFor(int text, const drView_s& view, const Recess_s& recess, std::vector<Rect_s> others) {
    const std::vector<Rect_s> shapes = textsOf(text);
    if (shapes.empty()) return {};
    for (const Recess_s& other : recessesIn(view))
        if (other.cut != recess.cut) others.push_back(onPaper(view, other));
    return roomAt(onPaper(view, recess), shapes.front().Width(), shapes.front().Height(), others);
}

Vector_c nearestIn(const Rect_s& recess, const Rect_s& text) {  // where its leader line ends
    const auto within = [](double value, double low, double high) {
        const double edge = std::min(1.0, (high - low) / 2);
        return std::clamp(value, low + edge, high - edge);
    };
    return {within((text.x0 + text.x1) / 2, recess.x0, recess.x1), within((text.y0 + text.y1) / 2, recess.y0, recess.y1), 0};
}

int addText(const drView_s& view, const Recess_s& recess, Taken_s& taken) {
    const Vector_c middle = (recess.box.min + recess.box.max) / 2;
    drText_s text;
    text.view = view.world;
    text.kind = 1;
    text.text = textOf(recess);
    text.first = text.second = text.third = {middle.x, middle.y, 0};
    text.position = beside(view, text.first);
    if (!state().current->Insert(text)) return 0;
    const Rect_s own = onPaper(view, recess);
    const std::optional<Rect_s> place = roomFor(text.id, view, recess, taken.texts);
    if (place) {
        const ViewMap_c map(view);
        text.position = map.FromPaper({place->x0, place->y0, 0});
        text.first = text.second = text.third = map.FromPaper(nearestIn(own, *place));
        state().current->store.Update(text);
        taken.texts.push_back(*place);
    }
    if (!place || !own.Holds(*place)) addLeader(text.id, text.position, text.first);
    if (!place) placeFreely(text.id, taken);
    all().PostEvent(GR_E_REBUILD, 0, text.id, view.world, GR_O_TEXT);
    return text.id;
}

void correct(int id, const Recess_s& recess) {
    drText_s text;
    const std::string now = textOf(recess), unit = now.substr(now.rfind(' '));
    if (!all().ReadRecord(id, text) || text.text == now || !text.text.ends_with(unit)) return;  // else the user has written something else
    text.text = now;
    text.changed = true;
    state().current->store.Update(text);
    all().PostEvent(GR_E_REBUILD, 0, id, text.view, GR_O_TEXT);
}

}  // namespace

void tellDepths(const drView_s& view, bool onlyNew) {
    std::map<int, int> own = ownTexts(view.id);
    const std::vector<Recess_s> recesses = view.view_type == GR_V_FRONT ? recessesIn(view) : std::vector<Recess_s>();
    const auto isLikeFirst = [&recesses](const Recess_s& recess) { return recess.Depth() == recesses.front().Depth(); };
    const bool areAlike = std::ranges::all_of(recesses, isLikeFirst);
    if (own.empty() && areAlike) return;
    Taken_s taken{takenIn(view.world), {}};
    std::string told;
    for (const Recess_s& recess : areAlike ? std::vector<Recess_s>() : recessesBesideSections(view)) {
        const auto known = onlyNew ? own.find(recess.cut) : own.end();
        const int text = known == own.end() ? addText(view, recess, taken) : known->second;
        if (known != own.end()) {
            correct(text, recess);
            own.erase(known);
        }
        told += std::to_string(text) + ' ' + std::to_string(recess.cut) + ' ';
    }
    for (const auto& [cut, text] : own)
        if (state().current->store.Find(text)) all().DeleteObjectById(text);
    state().current->store.SetMeta(keyOf(Note_e::Depths, view.id),
                                   told.empty() ? std::nullopt : std::optional<model::store::Value_t>(told));
}

}  // namespace drawings
