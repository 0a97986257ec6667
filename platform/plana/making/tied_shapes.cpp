/*
 * Makes clouds, circles, rectangles, polygons and lines in a view go along with the part features
 * that they enclose or touch. tieShape writes those features and their places as one string into
 * an attribute of the shape. followWhatTheySurround reads the string back, asks the held features
 * how far they have gone in the new view, moves the shape by that and ties it again. The next
 * update thus measures from the places of the latest tie.
 */
#include "plana/making/tied_shapes.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/making/features.h"
#include "plana/making/left_places.h"
#include "plana/making/places.h"
#include "plana/making/tied_notes.h"
#include "plana/object_fields.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr const char* surroundsName = "__surrounds";
constexpr const char* adriftName = "__adrift";  // the user has been told that it lost its part

bool isClosed(const drGraphic_s& g) {
    return g.shape == GR_S_CLOUD || g.shape == GR_S_CIRCLE || g.shape == GR_S_RECTANGLE || g.shape == GR_S_POLYGON;
}

bool isLine(const drGraphic_s& g) { return g.shape == GR_S_LINE || g.shape == GR_S_POLYLINE || g.shape == GR_S_ARC; }

// The points alone don't span a circle, so its box grows by half of `base`, which is thus taken as
// a diameter.
geometry::Extrema_c roomIn(const drGraphic_s& g) {
    geometry::Extrema_c room;
    for (const drVertex_s& corner : g.points) room.Add(corner.point);
    if (g.shape == GR_S_CIRCLE) room.Grow(g.base / 2);
    return room;
}

// Words from FIRST_BOLT up count even where the object itself has no part record.
bool isOfPart(const Feature_s& f) { return model().Get<db_part_s>(f.object) || f.word >= FIRST_BOLT; }

// The middle of a beam, say, has no corners.
std::vector<Feature_s> piecesIn(const geometry::Extrema_c& room, const drView_s& view) {
    // Nine places over the box, the middle first: for x from 0 to 400 they are tried at 200, 0 and
    // 400. The first one that hits a part becomes the front of the list, which later serves as the
    // place from which the shape keeps its distance. A part hit at several places is listed as
    // often, and so has more votes on the way to go.
    std::vector<Vector_c> places;
    for (const double x : {0.5, 0.0, 1.0})
        for (const double y : {0.5, 0.0, 1.0})
            places.push_back({room.min.x + (room.max.x - room.min.x) * x, room.min.y + (room.max.y - room.min.y) * y, 0});
    const std::vector<Feature_s> features = featuresAt(view, places);
    std::vector<Feature_s> pieces;
    for (const Vector_c& place : places)
        if (const Feature_s piece = placeOnPart(features, place, view); piece.object && isOfPart(piece))
            pieces.push_back(asTold(piece, view));
    return pieces;
}

// Three tries, from the strictest to the loosest: features strictly inside the box, then those on
// its outline, then whatever part lies under nine places of it. A later try is made when the one
// before found nothing.
std::vector<Feature_s> surroundedBy(const drGraphic_s& g, const drView_s& view) {
    geometry::Extrema_c room = roomIn(g);
    if (room.IsEmpty()) return {};
    // Holds `room` by reference, so that after Grow below the same test lets in what lies on the
    // outline.
    const auto isOutside = [&room](const Feature_s& f) {
        const bool isWithin = f.point.x > room.min.x && f.point.x < room.max.x && f.point.y > room.min.y && f.point.y < room.max.y;
        return !isWithin || !isOfPart(f) || f.word == CENTRE;
    };
    std::vector<Feature_s> inside = featuresIn(view);
    std::erase_if(inside, isOutside);
    if (!inside.empty()) return inside;
    room.Grow(view.scale);  // an opening, drawn around from corner to corner
    inside = featuresAt(view, {room.min, room.max, (room.min + room.max) / 2});
    std::erase_if(inside, isOutside);
    return inside.empty() ? piecesIn(roomIn(g), view) : inside;
}

// A corner takes the nearest feature within view.scale, else its place on the part beneath it.
// Corners over no part are left out, so the result may be shorter than the points; withEachCorner
// relies on that.
std::vector<Feature_s> underCorners(const drGraphic_s& g, const drView_s& view) {  // of a line; of each corner that lies on a part
    std::vector<Vector_c> corners;
    for (const drVertex_s& corner : g.points) corners.push_back(corner.point);
    const std::vector<Feature_s> features = featuresAt(view, corners);
    std::vector<Feature_s> under;
    for (const Vector_c& corner : corners) {
        const Feature_s near = nearestOf(features, corner, view.scale), feature = near.object ? near : placeOnPart(features, corner, view);
        if (isOfPart(feature)) under.push_back(asTold(feature, view));
    }
    return under;
}

// A line whose corners all lie on parts goes with each of them.
std::optional<Motion_s> withEachCorner(const drGraphic_s& g, const std::vector<Held_s>& under, const drView_s& view) {
    // Equal counts mean that under[i] belongs to point i. A line of 30 corners or more fails here,
    // since tieShape thins its list, and then moves as a whole.
    if (!isLine(g) || under.size() != g.points.size()) return {};
    std::vector<std::pair<Vector_c, Vector_c>> corners;  // before and now
    for (size_t i = 0; i < under.size(); ++i) {
        const auto way = under[i].WayIn(view);
        if (!way) return {};
        corners.emplace_back(g.points[i].point, g.points[i].point + *way);
    }
    // A point goes the way of the corner that was nearest to it: with corners at 0 and 1000, of
    // which the second moves by 50, a point at 900 goes to 950. `corners` is captured by value,
    // because the motion is used after this function has returned.
    const auto follow = [corners](const Vector_c& p) {
        const auto corner = std::ranges::min_element(corners, {}, [&p](const auto& one) { return geometry::Distance(one.first, p); });
        return p + corner->second - corner->first;
    };
    return Motion_s{follow, true};
}

// Reads groups of object, word, x and y. Object 0 marks the other end of the group before and
// takes over its object: "17 2 100 50 0 3 400 50" gives one held feature of object 17 with both
// its ends. Without the attribute the list is empty.
std::vector<Held_s> noted(int graphic) {
    const model::store::Value_t* stored = state().current->store.Find(graphic)->Attribute(surroundsName);
    const auto* text = stored ? std::get_if<std::string>(stored) : nullptr;
    std::istringstream in(text ? *text : std::string());
    std::vector<Held_s> held;
    for (Feature_s f; in >> f.object >> f.word >> f.point.x >> f.point.y;)
        if (f.object)
            held.push_back({f, {}});
        else if (!held.empty())  // of the one before, from its other end
            held.back().otherEnd = {held.back().place.object, f.word, f.point};
    return held;
}

// A line has lost the part at one of its ends, or another shape all that lay in it.
bool isAdrift(const drGraphic_s& g, const std::vector<Held_s>& surrounded) {
    const auto isGone = [](const Held_s& held) { return !model().Find(held.place.object); };
    // all_of is true for an empty list, so a closed shape that was tied to nothing has to be ruled
    // out first; any_of is false for it anyway.
    return isLine(g) ? std::ranges::any_of(surrounded, isGone) : !surrounded.empty() && std::ranges::all_of(surrounded, isGone);
}

// The attribute keeps the loss from being counted again at the next update. It goes when the shape
// is no longer adrift, so that a later loss is told anew.
void noteIfAdrift(int id, const std::vector<Held_s>& surrounded, const drView_s& view) {
    Store_c& store = state().current->store;
    const bool wasTold = store.Find(id)->Attribute(adriftName) != nullptr, isNow = isAdrift(*store.Get<drGraphic_s>(id), surrounded);
    if (isNow == wasTold) return;
    store.SetAttribute(id, adriftName, isNow ? std::optional<model::store::Value_t>(int32_t(1)) : std::nullopt);
    lostIn(view).shapes += isNow;
}

}  // namespace

void tieShape(int id) {
    DrawingDb_c& db = *state().current;
    const auto* g = db.store.Get<drGraphic_s>(id);
    const drView_s* view = g && (isClosed(*g) || isLine(*g)) && !currentPlugin() ? db.View(g->view) : nullptr;
    if (!view || !view->curve.empty()) return;
    constexpr size_t enough = 30;
    const std::vector<Feature_s> inside = isLine(*g) ? underCorners(*g, *view) : surroundedBy(*g, *view);
    std::ostringstream out;
    // The default of six digits would write 123456.7 as 123457.
    out.precision(12);
    const auto write = [&out](int object, const Feature_s& f) {
        out << object << ' ' << f.word << ' ' << f.point.x << ' ' << f.point.y << ' ';
    };
    // The step grows with the list, so that no more than 30 are kept: 29 features are written in
    // full, 30 with step 2 give 15, and 100 with step 4 give 25. The first is kept in either case.
    for (size_t i = 0; i < inside.size(); i += 1 + inside.size() / enough) {
        const Held_s held = heldBy(inside[i], *view);
        write(held.place.object, held.place);
        if (held.otherEnd.object) write(0, held.otherEnd);
    }
    // Written even when nothing was found: an empty string replaces the old tie, and the shape
    // then follows nothing.
    db.store.SetAttribute(id, surroundsName, out.str());
}

bool surroundsSomething(int graphic) { return !noted(graphic).empty(); }

void followWhatTheySurround(const drView_s& before, const drView_s& view) {
    constexpr double same = 1;
    // With other cuts the view may show the same thing at another place on paper, so shapes are
    // placed anew even if nothing in the model has moved.
    const bool isShownElsewhere = before.cuts_x != view.cuts_x || before.cuts_y != view.cuts_y;
    for (const int id : all().GetObjectIds(GR_O_GRAPHIC_OBJECT, view.world)) {
        const bool isDrawnByUser = !isPlaceSign(id);
        if (!isDrawnByUser && !view.part_id) continue;  // it goes with the lines of the grid
        std::vector<Vector_c> ways;
        const std::vector<Held_s> surrounded = noted(id);
        if (isDrawnByUser) noteIfAdrift(id, surrounded, view);
        for (const Held_s& held : surrounded)
            if (const auto one = held.WayIn(view)) ways.push_back(*one);
        // The axes are voted on separately, and a way needs more than half of the votes: x ways of
        // 50, 50 and 0 give 50, while 50 and 0 give none and x stays 0.
        Vector_c way;  // of most of them: parts may have got other profiles, too
        for (const auto axis : {&Vector_c::x, &Vector_c::y})
            for (const Vector_c& one : ways) {
                const auto isAlike = [&](const Vector_c& other) { return std::abs(other.*axis - one.*axis) < same; };
                if (2 * size_t(std::ranges::count_if(ways, isAlike)) > ways.size()) way.*axis = one.*axis;
            }
        // One moved feature is enough to go on, even if the vote gives no way: the corners of a
        // line may still go singly.
        const bool isMoved = std::ranges::any_of(ways, [](const Vector_c& one) { return geometry::Length(one) > same; });
        if (ways.empty() || (!isMoved && !isShownElsewhere)) continue;
        const auto corners =
            isShownElsewhere ? std::nullopt : withEachCorner(*state().current->store.Get<drGraphic_s>(id), surrounded, view);
        // Corners are tried first, as they let a line stretch between two parts; otherwise the
        // whole shape goes the voted way, measured from the first held place.
        moveObject(id, corners ? *corners : withThing(surrounded.front().place.point, way, before, view));
        tieShape(id);
    }
}

}  // namespace drawings
