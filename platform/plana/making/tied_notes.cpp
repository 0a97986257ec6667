/*
 * Keeps notes with the things they tell of when a view is made anew. tieNote stores on a note, as
 * text, the corner or edge it belongs to and the place of its tip; followNotes reads this back,
 * moves the note as far as its thing went, and ties it again. The stored tip is the test for all
 * this: if the note's tip is no longer there, the note was moved and the old tie isn't followed.
 * passTie and passLevel carry ties and level marks over to other objects. Losses gather per view
 * in a static list until TakeLostByHand empties it.
 */
#include "plana/making/tied_notes.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <sstream>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/records/part.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/levels.h"
#include "plana/making/lost_things.h"
#include "plana/making/making.h"
#include "plana/making/places.h"
#include "plana/making/shapes.h"
#include "plana/making/sloping_edges.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

constexpr const char* tieName = "__tied to";

struct Tie_s {
    Held_s held;
    Vector_c tip;  // of the note, in the system of the view
};

bool isPlain(const DrawingDb_c& db, const drText_s& text) {  // it stands on what it tells of, or right beside it
    return text.category != GR_T_NOTE && text.category != GR_T_LEVEL_MARK && db.store.Referrers(text.id, GR_O_LEADERLINE).empty();
}

// The end of the first leader line that has points; without one, the text's own place if it is
// plain, else its first point.
Vector_c tipOf(const DrawingDb_c& db, const drText_s& note) {
    for (const int id : db.store.Referrers(note.id, GR_O_LEADERLINE))
        if (const auto* line = db.store.Get<drLeaderLine_s>(id); line && !line->points.empty()) return line->points.back();
    return isPlain(db, note) ? note.position : note.first;
}

// Reads what textOf writes, in the same order: "12 3 100.000 200.000 150.000 260.000" is corner 3
// of object 12 at (100, 200), with the tip at (150, 260). Three more numbers give the other end of
// an edge. A note without the attribute yields an empty text, on which the first read fails, and
// so no tie.
std::optional<Tie_s> tieOf(const DrawingDb_c& db, int note) {
    const model::store::Value_t* stored = db.store.Find(note)->Attribute(tieName);
    const auto* text = stored ? std::get_if<std::string>(stored) : nullptr;
    std::istringstream in(text ? *text : std::string());
    Tie_s tie;
    // References into `tie.held`, so reading into them fills the tie itself.
    auto& [corner, otherEnd] = tie.held;
    if (!(in >> corner.object >> corner.word >> corner.point.x >> corner.point.y >> tie.tip.x >> tie.tip.y)) return {};
    // The object isn't written twice, as both ends belong to the same one. It is set only once the
    // whole end was read, because textOf takes a set object as the sign of an edge.
    if (in >> otherEnd.word >> otherEnd.point.x >> otherEnd.point.y) otherEnd.object = corner.object;
    return tie;
}

bool goesAlong(const DrawingDb_c& db, const drText_s& text) {  // level marks do so by themselves
    if (text.category == GR_T_NOTE || text.category == GR_T_LEVEL_MARK) return text.category == GR_T_NOTE && text.model;
    const drView_s* view = db.View(text.view);
    // Plain texts go along only in a view of the current drawing that isn't curved.
    return !isPlain(db, text) || (view && view->curve.empty() && &db == state().current);
}

int smallestOf(const std::vector<int>& parts, const drView_s& view) {  // 0: none
    const auto area = [&view](int part) {
        geometry::Extrema_c box;
        extentIn(view, part, box);
        return (box.max.x - box.min.x) * (box.max.y - box.min.y);
    };
    // Where parts lie over each other, the smaller box is the likelier target: a plate of 200 by
    // 200 wins over the beam of 6000 by 300 behind it.
    return parts.empty() ? 0 : *std::ranges::min_element(parts, {}, area);
}

int smallestPartAt(const Vector_c& tip, const drView_s& view) { return smallestOf(partsAt(featuresIn(view), tip), view); }

int partBeside(int text, const drView_s& view) {
    constexpr double near = 3;  // on paper
    const ViewMap_c map(view);
    const std::vector<Rect_s> shown = textsOf(text);
    const std::vector<Feature_s> features = shown.empty() ? std::vector<Feature_s>() : featuresIn(view);
    std::vector<int> parts, beside;
    for (size_t i = 0; i + 2 < features.size(); ++i) {
        // Relies on featuresIn listing the corners of a box one after another, so that word 3
        // comes two places after word 1.
        if (features[i].word != 1 || features[i + 2].word != 3 || !model().Get<db_part_s>(features[i].object)) continue;
        const Vector_c a = map.ToPaper(features[i].point), b = map.ToPaper(features[i + 2].point);  // corners of a box
        const Rect_s place{std::min(a.x, b.x), a.y, std::max(a.x, b.x), b.y};
        const auto touches = [&shown](const Rect_s& box) {
            return std::ranges::any_of(shown, [&box](const Rect_s& own) { return own.Touches(box); });
        };
        // Parts that the text touches are kept apart from those merely within 3 of it, which count
        // only if it touches none.
        if (touches(place.Grown(near))) (touches(place) ? parts : beside).push_back(features[i].object);
    }
    return smallestOf(parts.empty() ? beside : parts, view);
}

std::vector<Feature_s> cornersOfOpening(int part, const Vector_c& tip, const drView_s& view) {  // that is there; none: no opening is
    constexpr double beside = 1;
    geometry::Extrema_c own;
    const auto holds = [](const geometry::Extrema_c& box, const Vector_c& p, double margin) {
        return p.x > box.min.x - margin && p.x < box.max.x + margin && p.y > box.min.y - margin && p.y < box.max.y + margin;
    };
    // The cut has to lie more than 1 inside the part's box on all sides. In a part from 0 to 1000,
    // a cut from 0 to 200 is an end cut and is passed over, while one from 400 to 600 is an
    // opening. The tip itself may stand up to 1 outside the cut.
    for (const Cut_s& cut : extentIn(view.system, part, own) ? cutsOf(part, view.system) : std::vector<Cut_s>())
        if (holds(own, cut.box.min, -beside) && holds(own, cut.box.max, -beside) && holds(cut.box, tip, beside)) return cut.corners;
    return {};
}

// Plans tie to the openings of parts, too; the other cuts of steel lie at its ends, and are made anew with each connection.
std::vector<Feature_s> cornersOf(int object, const Vector_c& tip, const drView_s& view) {
    if (view.part_id || !model().Get<db_part_s>(object)) return featuresOf(object, view);
    if (!state().modelLibrary->IsConcrete(object)) {
        const std::vector<Feature_s> corners = cornersOfOpening(object, tip, view);
        return corners.empty() ? featuresOf(object, view) : corners;
    }
    // For concrete only the features at the tip count. Unlike for steel, nothing is put in their
    // place if none belongs to the object.
    std::vector<Feature_s> corners = featuresAt(view, {tip});
    std::erase_if(corners, [object](const Feature_s& f) { return f.object != object; });
    return corners;
}

bool goThrough(int bolts, int part) { return std::ranges::count(state().modelLibrary->GetBolts(part), bolts) > 0; }

Feature_s holeAt(const Vector_c& tip, int part, const drView_s& view) {  // or bolt; `part`: 0 any
    std::vector<Feature_s> holes = featuresIn(view);
    std::erase_if(holes, [part](const Feature_s& f) {
        return f.word < FIRST_BOLT || f.word >= FIRST_CUT_CORNER || (part && !goThrough(f.object, part));
    });
    constexpr double radius = 15;
    // The reach is 1 on paper but at least 15 in the model: 15 at a scale of 10, 50 at a scale of
    // 50.
    return nearestOf(holes, tip, std::max(radius, view.scale));
}

// Ties are stored with three decimals, so a tip read back differs slightly from the one measured;
// an exact comparison would take it for moved.
bool isAt(const Vector_c& a, const Vector_c& b) { return std::hypot(a.x - b.x, a.y - b.y) < 0.01; }

std::string textOf(const Tie_s& tie) {
    const auto& [corner, otherEnd] = tie.held;
    const std::string text =
        tools::FormatText("%d %d %.3f %.3f %.3f %.3f", corner.object, corner.word, corner.point.x, corner.point.y, tie.tip.x, tie.tip.y);
    if (!otherEnd.object) return text;
    return text + tools::FormatText(" %d %.3f %.3f", otherEnd.word, otherEnd.point.x, otherEnd.point.y);
}

// The corner of a part that is called so; of its cuts, which have words of their own, the nearest one of that kind.
Feature_s cornerLike(int part, int word, const Vector_c& place, const drView_s& view) {
    // Words below zero are asked for directly and aren't searched among the listed corners.
    if (const auto within = word < 0 ? featureAt(part, word, view) : std::nullopt) return {part, word, *within};
    std::vector<Feature_s> corners = featuresOf(part, view);
    if (const auto same = std::ranges::find(corners, word, &Feature_s::word); same != corners.end()) return *same;
    const auto isCut = [](int word) { return word >= FIRST_CUT_CORNER; };
    // Words of the same corner in different cuts lie a multiple of `cornersOfACut` apart: for
    // FIRST_CUT_CORNER + 1, the word that is `cornersOfACut` higher will do as well. The nearest
    // of them is taken, as the order of the cuts may differ.
    std::erase_if(corners, [&](const Feature_s& f) { return !isCut(f.word) || (f.word - word) % cornersOfACut != 0; });
    return isCut(word) ? nearestOf(corners, place, 1e9) : Feature_s();
}

// What stands far from the middle of a part goes with the edges beside it, as shapes and dimensions there do, or keeps its height.
Feature_s cornerBeside(int object, const Vector_c& tip, const drView_s& view) {
    constexpr double middle = 300;
    constexpr int lastOfBox = 4;
    const Feature_s corner = nearestOf(cornersOf(object, tip, view), tip, 1e9);
    const bool isOfBox = corner.word == CENTRE || (corner.word > 0 && corner.word <= lastOfBox);
    if (!isOfBox || !model().Get<db_part_s>(object) || !view.curve.empty()) return corner;
    const Feature_s place = placeOn(object, tip, view);
    const bool isInside = corner.word == CENTRE && std::hypot(corner.point.x - tip.x, corner.point.y - tip.y) >= middle;
    // With the centre nearest but 300 or more away, the tip is held by its place on the part. The
    // same goes for a place that lies on an edge with two ends; otherwise the nearest corner
    // serves.
    return isInside || heldBy(place, view).otherEnd.object ? asTold(place, view) : corner;
}

}  // namespace

// Finds the object first, then a hole or corner on it. If either is missing it returns early and
// leaves an earlier tie as it was.
void tieNote(int id) {
    DrawingDb_c* db = owner(id);  // maybe another one than the user works on
    drText_s note;
    const drView_s* view = db && db->store.Read(id, note) && goesAlong(*db, note) ? db->View(note.view) : nullptr;
    if (!view) return;
    const Vector_c tip = tipOf(*db, note);
    const bool isTold = note.model || db != state().current, isBeside = !isTold && isPlain(*db, note);
    // In a drawing other than the current one nothing is looked up by place: only the object that
    // the note names itself will do, and 0 ends it here.
    const int object = isTold ? note.model : isBeside ? partBeside(id, *view) : smallestPartAt(tip, *view);
    if (!object) return;
    // A first point within 10 on paper of the tip, 200 at a scale of 20, is a better guide to the
    // hole than the tip.
    const bool isAtClick = isPlain(*db, note) && note.category != GR_T_SYMBOL && geometry::Distance(note.first, tip) < 10 * view->scale;
    const Feature_s hole = db != state().current || isBeside ? Feature_s() : holeAt(isAtClick ? note.first : tip, note.model, *view);
    // A hole goes before the corners of the part, so the tie may name the bolts instead of the
    // part; followNotes allows for that with goThrough.
    const Feature_s corner = hole.object ? hole : cornerBeside(object, tip, *view);
    if (!corner.object) return;
    db->store.SetAttribute(id, tieName, textOf({heldBy(corner, *view), tip}));
}

// `roleOf` gives the object that takes the place of the tied one, or 0 if there is none.
void passTie(int id, const std::function<int(int)>& roleOf) {
    DrawingDb_c& db = *state().current;
    drText_s note;
    std::optional<Tie_s> tie = tieOf(db, id);
    const drView_s* view = tie && all().ReadRecord(id, note) ? db.View(note.view) : nullptr;
    if (!view) return;
    Feature_s& place = tie->held.place;
    const int own = roleOf(place.object);
    const Feature_s corner = own ? cornerLike(own, place.word, place.point, *view) : Feature_s();
    // The new object is joined with the old point on purpose: the tie still tells where the thing
    // was when the note was placed, so followNotes can move the note by the difference. `place`
    // refers into `held`, whose new value is complete before it is assigned.
    tie->held = {{own, corner.word, place.point}, {}};
    db.store.SetAttribute(id, tieName, corner.object ? std::optional<model::store::Value_t>(textOf(*tie)) : std::nullopt);
}

void passLevel(int id, const drText_s& original, const drView_s& before) {
    drText_s text;
    const drView_s* view = all().ReadRecord(id, text) && text.model ? state().current->View(text.view) : nullptr;
    // On a slope the edge alone doesn't say where the mark stands, so its place is found again
    // from the original in the view as it was.
    const int edge = view ? edgeOfLevel(id) : 0, word = isOnSlope(edge) ? placeOn(original.model, original.first, before).word : edge;
    const auto was = word ? featureAt(original.model, word, before) : std::nullopt;
    const Feature_s corner = was ? cornerLike(text.model, word, *was, *view) : Feature_s();
    if (!corner.object) return;
    const Vector_c way{corner.point.x - was->x, corner.point.y - was->y, 0};
    // The mark moves as far as its corner differs from the original's: from a height of 3000 to
    // one of 3200 it goes up 200. Only then is it tied, at its new place.
    moveObject(id, {[way](const Vector_c& p) { return p + way; }, true});
    tieLevel(id);
}

bool isTied(int text) {
    drText_s note;
    const auto tie = all().ReadRecord(text, note) && goesAlong(*state().current, note) ? tieOf(*state().current, text) : std::nullopt;
    return tie && isAt(tie->tip, tipOf(*state().current, note));
}

// The point at the thing moves with it in the model, while the other points keep their distance
// from it on paper. A text 10 away on paper stays 10 away, even if that grows from 200 to 500 in
// the model as the scale goes from 20 to 50.
Motion_s withThing(const Vector_c& thing, const Vector_c& way, const drView_s& before, const drView_s& now) {
    const ViewMap_c from(before), to(now);
    const Vector_c was = from.ToPaper(thing), is = to.ToPaper(thing + way);
    return {[=](const Vector_c& p) { return isAt(p, thing) ? p + way : to.FromPaper(is + from.ToPaper(p) - was); }, true};
}

namespace {
std::vector<LostByHand_s>& lost() {
    static std::vector<LostByHand_s> views;
    return views;
}
}  // namespace

// The reference points into a vector: it holds only until another view is added or TakeLostByHand
// takes the list.
LostByHand_s& lostIn(const drView_s& view) {
    const auto known = std::ranges::find(lost(), view.name, &LostByHand_s::view);
    if (known != lost().end()) return *known;
    lost().emplace_back().view = view.name;
    return lost().back();
}
std::vector<LostByHand_s> TakeLostByHand() { return std::exchange(lost(), {}); }

// A note on a shape drawn by hand follows that shape; others follow their tie if it still holds,
// and are then tied anew. `before` is the view as the notes were placed in it.
void followNotes(const drView_s& before, const drView_s& view, const HandShapes_c& shapes) {
    // Other cuts shift places on paper even where nothing moved in the model, so notes have to be
    // placed again all the same.
    const bool isShownElsewhere = before.cuts_x != view.cuts_x || before.cuts_y != view.cuts_y;
    for (const int id : all().GetObjectIds(GR_O_TEXT, view.world)) {
        drText_s note;
        if (!all().ReadRecord(id, note) || !goesAlong(*state().current, note)) continue;
        if (note.category == GR_T_NOTE && !model().Find(note.model)) {  // it has nothing to tell any more
            ++lostIn(view).notes;
            rememberLost(id);
            all().DeleteObjectById(id);
            continue;
        }
        const auto tie = tieOf(*state().current, id);
        // Such a text is reported but stays in the drawing, and may find another thing to be tied
        // to below.
        if (tie && !model().Find(tie->held.place.object) && !isPlain(*state().current, note)) lostIn(view).texts.push_back(note.text);
        const Vector_c tip = tipOf(*state().current, note);
        if (const auto onShape = note.model ? std::nullopt : shapes.PlaceNow(tip)) {
            if (!isAt(*onShape, tip) || isShownElsewhere) moveObject(id, withThing(tip, *onShape - tip, before, view));
            continue;
        }
        const int object = tie ? tie->held.place.object : 0;
        // A note that names a part accepts a tie to that part or to bolts through it, and to
        // nothing else.
        const bool isOfThis = tie && (!note.model || object == note.model || goThrough(object, note.model));
        const bool holds = isOfThis && isAt(tie->tip, tip);  // else it was moved
        const auto wayOfThing = holds ? tie->held.WayIn(view) : std::nullopt;
        const Vector_c way = wayOfThing.value_or(Vector_c());
        // The thing is where it was and so is the note: the stored tie remains right.
        if (wayOfThing && isAt(way, {}) && !isShownElsewhere) continue;
        // Without a known way the note moves by zero, which still keeps its distance on paper in
        // the new view.
        if (holds) moveObject(id, withThing(tie->tip, way, before, view));
        // Stores the tip as it is now. Without this, the next run would take the note just moved
        // for one moved by hand.
        tieNote(id);
    }
}

}  // namespace drawings
