/*
 * Moves texts and graphic objects on the sheet after views and tables have found other places. The
 * constructor records where those stood; Follow compares that with where they stand now, gives
 * each note to the nearest one and shifts it accordingly. The recorded places are not renewed, so
 * Follow is meant to run once for each construction: a second call would measure moved notes
 * against the old places. placesOfNotes needs none of this and measures the notes as drawn.
 */
#include "plana/making/notes_on_sheet.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <span>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/drawer.h"
#include "plana/list.h"
#include "plana/presentation_factory.h"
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
    // Tables share the map with views under negative numbers, which keeps the two kinds of id
    // apart.
    for (const PlacedTable_s& table : tablesOn(sheetOf(*state().current))) places[-table.id] = table.place;
    return places;
}

// Zero inside the place, else the way to its nearest edge or corner: from 0..100 by 0..50 to the
// point (130, 90) it is hypot(30, 40) = 50.
double distance(const Rect_s& place, const Vector_c& p) {
    return std::hypot(std::max({place.x0 - p.x, 0.0, p.x - place.x1}), std::max({place.y0 - p.y, 0.0, p.y - place.y1}));
}

Ids_t notesOnSheet() {
    Ids_t notes = all().GetObjectIds(GR_O_TEXT, sheetWorld);
    std::ranges::copy(all().GetObjectIds(GR_O_GRAPHIC_OBJECT, sheetWorld), std::back_inserter(notes));
    return notes;
}

// A text counts with its position alone, not with the width of its words. If there are no points
// the result is empty, and Follow passes the object over.
std::optional<Rect_s> placeOf(int id) {
    std::optional<Rect_s> place;
    const auto add = [&place](const Rect_s& piece) { place = place ? place->With(piece) : piece; };
    if (const auto* text = state().current->store.Get<drText_s>(id))
        add({text->position.x, text->position.y, text->position.x, text->position.y});
    if (const auto* graphic = state().current->store.Get<drGraphic_s>(id))
        for (const drVertex_s& corner : graphic->points) add({corner.point.x, corner.point.y, corner.point.x, corner.point.y});
    return place;
}

Rect_s moved(const Rect_s& place, const Vector_c& by) { return {place.x0 + by.x, place.y0 + by.y, place.x1 + by.x, place.y1 + by.y}; }

// Beyond an edge a note keeps its distance to that edge, and between the edges it moves in
// proportion. If 0..100 becomes 50..170, a note at -20 moves by 50, one at 50 by 60 and one at 130
// by 70. A place without extent would lead to a division by zero, so along is 0 there.
double wayOf(double at, double low, double high, double lowNow, double highNow) {
    const double along = high > low ? std::clamp((at - low) / (high - low), 0.0, 1.0) : 0;
    return lowNow - low + along * (highNow - lowNow - (high - low));
}

}  // namespace

std::vector<Rect_s> placesOfNotes() {
    std::vector<Rect_s> places;
    for (const int id : notesOnSheet()) {
        const auto object = all().GetObjectById(id);
        const auto picture = object ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr;
        const geometry::Extrema_c own = picture ? grprGetExtrema(*picture) : geometry::Extrema_c();
        if (!own.IsEmpty()) places.push_back({own.min.x, own.min.y, own.max.x, own.max.y});
    }
    return places;
}

NotesOnSheet_c::NotesOnSheet_c() {
    // Without notes both members stay empty, which Follow takes as nothing to do.
    if (notesOnSheet().empty()) return;
    places = placesOnSheet();
    whole = arrangementOfViews().places;
}

void NotesOnSheet_c::Follow() const {
    constexpr double seen = 0.01;
    struct Note_s {
        int id;
        Rect_s place;
        Vector_c by;
    };
    std::map<int, std::vector<Note_s>> groups;  // by what they stand beside: the frame, hatch and words of a legend stay together
    const Places_t now = places.empty() ? Places_t() : placesOnSheet();
    for (const int id : now.empty() ? Ids_t() : notesOnSheet()) {
        const std::optional<Rect_s> place = placeOf(id);
        if (!place) continue;
        const Vector_c at{(place->x0 + place->x1) / 2, (place->y0 + place->y1) / 2, 0};
        // places can't be empty here, because now would be empty too and the loop would not run.
        const auto next = std::ranges::min_element(places, {}, [&at](const auto& other) { return distance(other.second, at); });
        const auto found = now.find(next->first);
        if (found == now.end()) continue;
        const Rect_s &was = next->second, &is = found->second;
        const Vector_c by{wayOf(at.x, was.x0, was.x1, is.x0, is.x1), wayOf(at.y, was.y0, was.y1, is.y0, is.y1), 0};
        groups[next->first].push_back({id, *place, by});
    }
    const drSheet_s sheet = sheetOf(*state().current);
    const Rect_s paper{0, 0, sheet.width, sheet.height};
    for (auto& [thing, notes] : groups) {
        const auto view = whole.find(thing);
        const Rect_s& was = view == whole.end() ? places.at(thing) : view->second;
        const auto getsLost = [&paper](const Note_s& note) { return paper.Holds(note.place) && !paper.Holds(moved(note.place, note.by)); };
        const auto isCovered = [&now](const Note_s& note) {
            return std::ranges::any_of(now, [&note](const auto& place) { return place.second.Touches(note.place); });
        };
        if (std::ranges::any_of(notes, getsLost)) {  // there is no room beside it any more: what stands there stays, if it can
            const auto isBeside = [&was](const Note_s& note) { return !was.Touches(note.place); };
            const auto others = std::ranges::partition(notes, isBeside);
            const std::span beside(notes.begin(), others.begin());
            // Decided once for all notes beside the thing, so that a legend isn't split into notes
            // that stay and notes that move.
            const bool mayStay = std::ranges::none_of(beside, isCovered);
            for (Note_s& note : beside) {
                const Rect_s& own = note.place;
                // Ends the way at the edge of the paper: with x from 10 to 60 on paper 420 wide,
                // by.x is kept between -10 and 360. The 0.0 keeps the limits in order for a note
                // that already reaches beyond an edge; it is not pushed further out.
                const Vector_c back{std::clamp(note.by.x, std::min(-own.x0, 0.0), std::max(paper.x1 - own.x1, 0.0)),
                                    std::clamp(note.by.y, std::min(-own.y0, 0.0), std::max(paper.y1 - own.y1, 0.0)), 0};
                note.by = mayStay ? Vector_c() : back;
            }
        }
        for (const auto& [id, place, by] : notes)
            if (std::hypot(by.x, by.y) > seen) moveObject(id, {[by](const Vector_c& p) { return p + by; }, true});
    }
}

}  // namespace drawings
