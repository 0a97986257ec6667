#include "plana/making/notes_on_sheet.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/list.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

constexpr int sheetWorld = 10;

Places_t placesOnSheet() {  // of views without their marks, and of tables
    Places_t places;
    for (const int id : all().GetViews()) {
        const ViewMap_c map(*state().current->ViewById(id));
        const drBox_s box = map.PaperBox();
        const Vector_c low = box.min + map.Origin(), high = box.max + map.Origin();
        places[id] = {low.x, low.y, high.x, high.y};
    }
    for (const PlacedTable_s& table : tablesOn(sheetOf(*state().current))) places[-table.id] = table.place;
    return places;
}

double distance(const Rect_s& place, const Vector_c& p) {
    return std::hypot(std::max({place.x0 - p.x, 0.0, p.x - place.x1}), std::max({place.y0 - p.y, 0.0, p.y - place.y1}));
}

Ids_t notesOnSheet() {
    Ids_t notes = all().GetObjectIds(GR_O_TEXT, sheetWorld);
    std::ranges::copy(all().GetObjectIds(GR_O_GRAPHIC_OBJECT, sheetWorld), std::back_inserter(notes));
    return notes;
}

std::optional<Vector_c> placeOf(int id) {
    if (const auto* text = state().current->store.Get<drText_s>(id)) return text->position;
    const auto* graphic = state().current->store.Get<drGraphic_s>(id);
    if (!graphic || graphic->points.empty()) return {};
    geometry::Extrema_c box;
    for (const drVertex_s& corner : graphic->points) box.Add(corner.point);
    return (box.min + box.max) / 2;
}

double wayOf(double at, double low, double high, double lowNow, double highNow) {
    const double along = high > low ? std::clamp((at - low) / (high - low), 0.0, 1.0) : 0;
    return lowNow - low + along * (highNow - lowNow - (high - low));
}

}  // namespace

NotesOnSheet_c::NotesOnSheet_c() {
    if (!notesOnSheet().empty()) places = placesOnSheet();
}

void NotesOnSheet_c::Follow() const {
    constexpr double seen = 0.01;
    const Places_t now = places.empty() ? Places_t() : placesOnSheet();
    for (const int id : now.empty() ? Ids_t() : notesOnSheet()) {
        const std::optional<Vector_c> at = placeOf(id);
        if (!at) continue;
        const auto next = std::ranges::min_element(places, {}, [&at](const auto& place) { return distance(place.second, *at); });
        const auto found = now.find(next->first);
        if (found == now.end()) continue;
        const Rect_s &was = next->second, &is = found->second;
        const Vector_c by{wayOf(at->x, was.x0, was.x1, is.x0, is.x1), wayOf(at->y, was.y0, was.y1, is.y0, is.y1), 0};
        if (std::hypot(by.x, by.y) > seen) moveObject(id, {[by](const Vector_c& p) { return p + by; }, true});
    }
}

}  // namespace drawings
