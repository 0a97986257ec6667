// Moving, copying, cutting, placing and hiding what is selected.

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <set>
#include <utility>

#include "corpa/records/part.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/commands/path.h"
#include "plana/copies.h"
#include "plana/dimension_line.h"
#include "plana/making/features.h"
#include "plana/making/hand_places.h"
#include "plana/making/levels.h"
#include "plana/making/making.h"
#include "plana/making/settings.h"
#include "plana/making/shapes.h"
#include "plana/making/tied_notes.h"
#include "plana/making/tied_shapes.h"
#include "plana/object_fields.h"
#include "plana/selected_views.h"
#include "plana/view_bits.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Length;
using model::store::Record_s;

namespace drawings {

// With a cursor of 0 the loop never starts and nothing is closed, so the result is empty. For a
// view the cursor yields its world, which is turned into the identifier of the view here, because
// the commands below look views up by that identifier.
drSelection_t selection() {
    drSelection_t chosen;
    const int cursor = callbacks().OpenAllRecordsCursor();
    for (drSelected_s s; cursor && callbacks().FetchCursorObject(cursor, &s.id, &s.sub, &s.type);) {
        if (s.type == GR_O_DRAWING_VIEWS) s.id = all().GetIdentifierOfWorld(s.id);
        chosen.push_back(s);
    }
    if (cursor) callbacks().CloseSelectionCursor(cursor);
    return chosen;
}

// An id without an object has type 0, and then no event goes out. The update code depends on the
// type, so the object must still exist when this is called.
void postChange(int id) {
    const int type = all().GetObjectType(id);
    if (type) all().PostEvent(all().GetUpdateCode(type), 0, id, all().GetViewOfObject(id), type);
}

// Moving
// ------------------------------------------------------------------------------------------------------------------------------------------

namespace {

// Only the part of the movement along `out` counts. With distance 10, `out` (0, 1) and a movement
// of (4, 3) on paper the new distance is 13, and the 4 sideways are dropped. Pulling the line in
// too far stops at drLeastDistance.
void moveLine(drDimension_s& d, const Motion_s& m) {  // it goes out or in; what is measured stays
    const ViewMap_c map = mapOf(d.view);
    const drDimensionLine_s line = drLineOf(d);
    const Vector_c place = map.FromPaper(line.Place());
    d.distance = std::max(line.distance + Dot(map.ToPaper(m.to(place)) - line.Place(), line.out), drLeastDistance(d));
}

// A radius or angle that the program has found in a part stays tied to it as long as it stands there.
void keepTurn(const drDimension_s& before, drDimension_s& d) {
    // `before` holds the ties from before tieMoved ran, and `d` those it found. The old ties come
    // back only if the part still has a turn of the same word whose centre lies within 0.5 of the
    // moved one.
    const drView_s* view = state().current ? state().current->View(d.view) : nullptr;
    if (!view || d.main_type < 3 || before.bases.empty() || before.objects.empty() || !isTurn(before.bases[0].word)) return;
    const std::vector<Turn_s> turns = turnsOf(before.objects[0], view->system);
    const auto turn = std::ranges::find(turns, before.bases[0].word, &Turn_s::word);
    if (turn == turns.end() || std::hypot(turn->centre.x - d.centre.x, turn->centre.y - d.centre.y) > 0.5) return;
    d.objects = before.objects;
    d.bases = before.bases;
    // The bases take over their object and word from before but the new places of the points. The
    // two lists may differ in length, so the shorter one limits the loop.
    for (size_t i = 0; i < std::min(d.bases.size(), d.points.size()); ++i) d.bases[i].point = d.points[i];
}

template <class Object, class R>
Vector_c middleOf(const R& record) {  // of its words, on paper from their lower left corner
    // A temporary object gets the fields just to be measured; nothing is stored.
    Object object;
    object.Fields() = record;
    double width = 0, height = 0;
    all().GetFrameSize(object, 0, width, height);
    return {width / 2, height / 2, 0};
}

// What is written stays readable: where it would stand upside down, it turns round about its middle. Without an angle it stands level.
template <class Middle>
void moveLabel(Vector_c& position, double* angle, int view, const Motion_s& m, Middle middle) {
    // `position` is the lower left corner of the words in coordinates of the view, while `angle`
    // and the size are measured on paper. That is why directions go through the map and back.
    const ViewMap_c map = mapOf(view);
    // Taking the difference of two moved points leaves the displacement out, so that just the
    // turning or mirroring of a direction remains.
    const auto turned = [&](const Vector_c& onPaper) {
        const Vector_c step = geometry::Normalised(map.VectorFromPaper(onPaper));
        const Vector_c there = geometry::Normalised(map.VectorToPaper(m.to(position + step) - m.to(position)));
        return there == Vector_c() ? onPaper : there;  // in a part of the view that is left out
    };
    const auto along = [](double of) { return Vector_c{std::cos(of), std::sin(of), 0}; };
    const auto up = [](double of) { return Vector_c{-std::sin(of), std::cos(of), 0}; };
    const double before = angle ? *angle : 0;
    // Both directions must be taken before `position` changes, since `turned` starts from it. Two
    // are needed because a mirroring may leave one of them as it was and reverse the other.
    const Vector_c textAlong = turned(along(before)), textUp = turned(up(before));
    position = m.to(position);
    // A mere displacement ends here, without the words being measured.
    if (Length(textAlong - along(before)) + Length(textUp - up(before)) < 1e-6) return;
    // The angle is brought into the range above -90 and up to 90 degrees. A text turned to 135
    // degrees is written at -45, and one at -90 at 90; the small tolerance keeps rounding from
    // flipping an upright text.
    double now = angle ? std::atan2(textAlong.y, textAlong.x) : 0;
    if (now > std::numbers::pi / 2 + 1e-6) now -= std::numbers::pi;
    if (now <= -std::numbers::pi / 2 + 1e-6) now += std::numbers::pi;
    if (std::abs(now) < 1e-9) now = 0;
    if (angle) *angle = now;
    // `middle` is called only now, because measuring is needed just for what has turned.
    const Vector_c half = middle();
    // Shifts the corner so that the middle stays where the motion brought it. With half a size of
    // (10, 2), turned by 180 degrees about a corner at (0, 0), the words stand level again, the
    // corner goes to (-20, -4) and the middle is at (-10, -2).
    position = map.FromPaper(map.ToPaper(position) + (textAlong - along(now)) * half.x + (textUp - up(now)) * half.y);
}

}  // namespace

// Changes the record alone; storing it, its leader lines, members and events are up to the caller.
// With `m.whole` the points that tie an object to its surroundings move too, otherwise mostly what
// is written. False means that a record of this type, or with this kind of motion, stays as it
// was.
bool transform(Record_s& record, const Motion_s& m) {
    const auto move = [&m](auto&... points) { ((points = m.to(points)), ...); };
    // The image of a vector: the displacement cancels out, and what remains is turning, mirroring
    // and scale.
    const auto turn = [&m](const Vector_c& at, const Vector_c& v) { return m.to(at + v) - m.to(at); };
    // The images of the x and y axes keep their sense of rotation unless the motion mirrors; then
    // the z of their cross product is negative.
    const auto isMirrored = [&turn] { return geometry::Cross(turn({}, {1, 0, 0}), turn({}, {0, 1, 0})).z < 0; };
    if (auto* text = dynamic_cast<drText_s*>(&record)) {
        // Remembered before anything moves, because the y of `first` is the level that the mark
        // tells.
        const double level = text->first.y;
        // A symbol turns about its position itself, so its half size counts as zero; other texts
        // turn about the middle of their words.
        moveLabel(text->position, &text->angle, text->view, m,
                  [text] { return text->category == GR_T_SYMBOL ? Vector_c() : middleOf<grclaText_c>(*text); });
        move(text->second, text->third);
        if (m.whole || !text->associated) move(text->first);                       // one that belongs to an object goes on pointing to it
        if (text->category == GR_T_LEVEL_MARK && !m.whole) text->first.y = level;  // which it goes on telling
    } else if (auto* mark = dynamic_cast<drMark_s*>(&record)) {
        // Has to be compared before moveLabel changes `position`.
        const bool isBeside = mark->position == mark->beside;
        moveLabel(mark->position, &mark->angle, mark->view, m, [mark] { return middleOf<grclaMark_c>(*mark); });
        if (m.whole) move(mark->base.point);
        // `beside` follows only a mark that stood there. After a motion that is not whole it keeps
        // its old value and so differs from `position`.
        if (m.whole && isBeside) mark->beside = mark->position;
    } else if (auto* weld = dynamic_cast<drWeldMark_s*>(&record)) {
        // A weld mark has no angle, so it stays level. The middle comes from both sides of its
        // shape, which may reach to the left of the position as well as to the right.
        moveLabel(weld->position, nullptr, weld->view, m, [weld] {
            const Rect_s shape = shapeOf(*weld);
            return Vector_c{(shape.x0 + shape.x1) / 2, (shape.y0 + shape.y1) / 2, 0};
        });
        if (m.whole) move(weld->base.point);
    } else if (auto* graphic = dynamic_cast<drGraphic_s*>(&record);
               graphic && graphic->shape >= GR_S_LINK && graphic->shape <= GR_S_DRAWING_LINK && graphic->points.size() == 2) {
        // Both corners take the displacement of the middle. Corners (0, 0) and (4, 2) turned by 90
        // degrees about the origin become (-3, 1) and (1, 3): the middle goes from (2, 1) to (-1,
        // 2) and the size stays.
        const Vector_c middle = (graphic->points[0].point + graphic->points[1].point) / 2, by = m.to(middle) - middle;
        for (drVertex_s& v : graphic->points) v.point += by;  // files stand upright, and keep their size
    } else if (graphic) {
        const Vector_c x = turn({}, {1, 0, 0});
        const bool turnsRound = isMirrored();
        // A rectangle is stored in a form that can only stand square to the axes. Turned by 90
        // degrees the x axis becomes (0, 1), the product is 0 and it stays a rectangle; at 30
        // degrees the product is about 0.43 and it becomes a polygon.
        if (graphic->shape == GR_S_RECTANGLE && std::abs(x.x * x.y) > 1e-9) {
            // Must come before the points are moved, so that the corners are those of the unturned
            // rectangle. The cut over all four sides ends where it began, and that repeated point
            // goes, since a polygon closes itself.
            graphic->points = Path_c(*graphic).Cut(0, 4);
            graphic->points.pop_back();
            graphic->shape = GR_S_POLYGON;
        }
        for (drVertex_s& v : graphic->points) {
            v.point = m.to(v.point);
            // The sign of a bulge says to which side the arc curves, and mirroring exchanges the
            // sides.
            if (turnsRound) v.bulge = -v.bulge;
        }
    } else if (auto* dimension = dynamic_cast<drDimension_s*>(&record)) {
        // Without a whole motion the measured points stay and just the dimension line goes out or
        // in.
        if (!m.whole) {
            moveLine(*dimension, m);
            return true;
        }
        // Turned while the reference still has its old place, since the direction is taken at that
        // point.
        dimension->direction = geometry::Normalised(turn(dimension->reference, dimension->direction));
        for (Vector_c& p : dimension->points) move(p);
        move(dimension->centre, dimension->reference);
        const bool wasAsSeen = countsAsSeen(*dimension);
        // Taken after the points have moved but before tieMoved, so it has the old objects and
        // bases together with the new points, as keepTurn needs them.
        const drDimension_s before = *dimension;
        tieMoved(*dimension);
        keepTurn(before, *dimension);
        // Mirroring calls for the legs to be exchanged, and so does a change in whether the
        // dimension counts as seen. When both happen they cancel out, and the legs stay.
        if (isMirrored() != (wasAsSeen != countsAsSeen(*dimension))) swapLegs(*dimension);
    } else if (auto* leader = dynamic_cast<drLeaderLine_s*>(&record)) {
        if (leader->points.empty()) return false;
        if (m.whole)
            for (Vector_c& p : leader->points) move(p);
        else
            move(leader->points.front());
        // `start` and `end` repeat the first and last point of the line and must be kept equal to
        // them.
        leader->start.point = leader->points.front();
        leader->end.point = leader->points.back();
    } else if (auto* detail = dynamic_cast<drDetailMark_s*>(&record)) {
        move(detail->label_point);
        if (m.whole) move(detail->centre, detail->boundary);
    } else if (auto* section = dynamic_cast<drSectionMark_s*>(&record)) {
        // A section mark stays put unless the motion is whole, as its line says where the section
        // lies; grid lines and plug-ins below are treated the same way.
        if (!m.whole) return false;
        move(section->start, section->end, section->middle);
    } else if (auto* line = dynamic_cast<drGridLine_s*>(&record)) {
        if (!m.whole) return false;
        move(line->points[0], line->points[1]);
    } else if (auto* plugin = dynamic_cast<drPlugin_s*>(&record)) {  // its next run draws around the same points
        if (!m.whole) return false;
        // The motion is given in coordinates of the plug-in's own view, so points picked in other
        // views must not be put through it.
        for (drPluginInput_s& input : plugin->inputs)
            for (Vector_c& p : input.points)
                if (input.view == plugin->view) move(p);
    } else {
        return false;
    }
    return true;
}

namespace {

void beginLeaderLines(int id) {  // where their text or mark stands now, which may have turned round
    const Ids_t lines = owner(id)->store.Referrers(id, GR_O_LEADERLINE);
    // The object is built only if there are lines to correct.
    const auto object = lines.empty() ? nullptr : all().GetObjectById(id);
    const auto* label = dynamic_cast<const grclaPlaceable_c*>(object.get());
    Vector_c position;
    if (!label || !label->GetPosition(position)) return;
    for (const int line : lines)
        if (drLeaderLine_s leader; all().ReadRecord(line, leader) && !leader.points.empty() && !(leader.points.front() == position)) {
            // Lines that already begin at the right place are not written, which spares the store
            // a change.
            leader.points.front() = leader.start.point = position;
            owner(id)->store.Update(leader);
        }
}

void pointToNearest(int id) {  // unless the user has dragged the end of its leader line
    drMark_s mark;
    const Ids_t lines = owner(id)->store.Referrers(id, GR_O_LEADERLINE);
    drLeaderLine_s leader;
    // Only a mark of the current drawing with exactly one leader line is considered.
    if (owner(id) != state().current || lines.size() != 1 || !all().ReadRecord(id, mark) || !all().ReadRecord(lines.front(), leader))
        return;
    // An end that still lies within 0.01 of the base point has not been dragged away, so a new
    // nearest point may be chosen for it.
    if (!leader.points.empty() && geometry::Distance(leader.points.back(), mark.base.point) < 0.01) pointToNearestWall(id);
}

}  // namespace

// Moves an object with its members, the children of a plug-in and its leader lines, and reports
// whether anything moved. The id has to be in the store of its owner; an id without an owner gives
// false.
bool moveObject(int id, const Motion_s& m) {
    DrawingDb_c* db = owner(id);
    if (!db) return false;
    // Works on a copy, so that the stored record changes only through Update.
    const std::shared_ptr<Record_s> record = db->store.Find(id)->record->Clone();
    bool moved = false;
    // Because of `|=` each member is moved, even after an earlier one has succeeded.
    for (const int member : all().GetMembers(id)) moved |= moveObject(member, m);
    if (const auto* plugin = dynamic_cast<const drPlugin_s*>(record.get()))
        for (const int child : plugin->children) moved |= moveObject(child, m);
    // A set has no position of its own that transform could change, so the answer then depends on
    // its members, which have sent their own events.
    if (!transform(*record, m)) return moved;
    db->store.Update(*record);
    // The lines go after the stored label. transform moves their beginning like a point, but a
    // label that was turned readable has had its corner shifted, so beginLeaderLines then puts the
    // beginning at the real position.
    for (const int line : db->store.Referrers(id, GR_O_LEADERLINE)) moveObject(line, m);
    beginLeaderLines(id);
    if (record->type == GR_O_TEXT) tieNote(id);
    // When only the label has moved, another point of the object may have become the nearest.
    if (record->type == GR_O_MARK && !m.whole) pointToNearest(id);
    if (record->type == GR_O_GRAPHIC_OBJECT && db == state().current) tieShape(id);
    postChange(id);
    return true;
}

namespace {

// From coordinates of the view to the sheet. Points of different views can be compared only there.
Vector_c onSheet(int view, const Vector_c& p) {
    const ViewMap_c map = mapOf(view);
    return map.ToPaper(p) + map.Origin();
}

// The same displacement on paper, whatever the scale of the view.
Motion_s shift(int view, const Vector_c& by, bool whole = false) {
    // A step of 10 on paper becomes 200 in a view of scale 20. The map is held by the motion
    // itself, so it remains usable after this function has returned.
    return {[map = mapOf(view), by](const Vector_c& p) { return map.FromPaper(map.ToPaper(p) + by); }, whole};
}

// A movement of the sheet, for objects of a view.
Motion_s through(int view, const std::function<Vector_c(const Vector_c&)>& onSheet) {
    // The origin of the view is added before the movement and taken off afterwards, so that
    // objects in several views turn about one and the same point of the sheet.
    return {
        [map = mapOf(view), onSheet](const Vector_c& p) { return map.FromPaper(onSheet(map.ToPaper(p) + map.Origin()) - map.Origin()); },
        true};
}

bool canCopy(const drSelected_s& s) {
    drWeldMark_s weld;
    switch (s.type) {
        case GR_O_TEXT:
        case GR_O_GRAPHIC_OBJECT:
        case GR_O_DIMENSION:
        case GR_O_DIM_SET:
        case GR_O_DRAWING_VIEWS:
        case GR_O_PLUGIN: return true;
        case GR_O_WELD: return all().ReadRecord(s.id, weld) && !weld.weld;  // others belong to their weld
        default: return false;
    }
}

// Marks, detail marks, leader lines and welds of the model may be moved but not copied.
bool canMove(const drSelected_s& s) {
    return canCopy(s) || s.type == GR_O_MARK || s.type == GR_O_WELD || s.type == GR_O_DETAIL_MARK || s.type == GR_O_LEADERLINE;
}

// Marks, notes and welds of the model go on pointing to their object; what was drawn by hand takes its leader lines along.
bool standsByItself(int id) {
    drWeldMark_s weld;
    switch (all().GetObjectType(id)) {
        case GR_O_TEXT: return !all().GetAssociatedObject(id) && !all().IsLevelMark(id);
        case GR_O_WELD: return all().ReadRecord(id, weld) && !weld.weld;
        case GR_O_PLUGIN: {  // unless it measures something, or was told an object
            drPlugin_s plugin;
            // The member `object` itself serves as the condition: an input with an object other
            // than 0 ties the plug-in to the model.
            return all().ReadRecord(id, plugin) && std::ranges::none_of(plugin.inputs, &drPluginInput_s::object) &&
                   std::ranges::none_of(plugin.children, [](int child) {
                       return all().GetObjectType(child) == GR_O_DIM_SET || all().GetObjectType(child) == GR_O_DIMENSION;
                   });
        }
        // Shapes land here too, yet they move as a whole, because transform does not ask `whole`
        // for them. Dimensions land here and therefore move only their line when dragged.
        default: return false;
    }
}

// Of these only what is written moves, and the leader lines begin there.
bool pointsToModel(int id) {
    switch (all().GetObjectType(id)) {
        case GR_O_TEXT:
        case GR_O_MARK:
        case GR_O_WELD:
        case GR_O_DETAIL_MARK:
        case GR_O_LEADERLINE: return !standsByItself(id);
        default: return false;
    }
}

// `by` is measured on the sheet. False if there is no such view or if it refuses the change.
bool moveView(int viewId, const Vector_c& by) {
    const auto view = all().GetViewObject(viewId, 0);
    return view && view->SetOrigin(view->GetOrigin() + by) && view->Modify();
}

Vector_c middleOfFrame(int viewId) {  // on the sheet
    const drFrame_s frame = all().GetViewFrame(viewId);
    return frame.origin + Vector_c{frame.width / 2, frame.height / 2, 0};
}

// `selected` comes by value, as leaveToViews works on it. If two dimensions of set 7 and the set
// itself are selected, the result holds 7 once; a dimension without a set stands for itself. The
// order is that of the selection.
std::vector<int> wholeObjects(drSelection_t selected, bool (*takes)(const drSelected_s&)) {  // of a dimension its set, each once
    std::vector<int> ids;
    leaveToViews(selected);
    for (const drSelected_s& s : selected) {
        if (!takes(s)) continue;
        const int set = s.type == GR_O_DIMENSION ? all().GetDimensionSetOf(s.id) : 0;
        const int id = set ? set : s.id;
        if (!std::ranges::count(ids, id)) ids.push_back(id);
    }
    return ids;
}

// The part to which a text or its leader line points. Where several lie one above the other, one that is called like the part before.
int partUnder(const drText_s& text, std::map<int, std::vector<Feature_s>>& known) {  // known: by view
    // Needs a current drawing. Without the view or the former part the text keeps the part it has.
    const drView_s* view = state().current->View(text.view);
    const auto* before = model().Get<db_part_s>(text.model);
    if (!view || !before) return text.model;
    // The end of the leader line says better than the text where it points, so it takes
    // precedence.
    Vector_c at = text.first;
    for (const int line : state().current->store.Referrers(text.id, GR_O_LEADERLINE))
        if (drLeaderLine_s leader; all().ReadRecord(line, leader) && !leader.points.empty()) at = leader.points.back();
    // The features of a view are worked out once and then serve all other copies in that view.
    const auto [features, isNew] = known.try_emplace(text.view);
    if (isNew) features->second = featuresIn(*view);
    constexpr double nearOnPaper = 5;  // from the edge of a high part to that of a lower one
    // First the parts exactly at the point, and only if there are none those near it, with the
    // distance on paper converted by the scale.
    std::vector<int> parts = partsAt(features->second, at);
    if (parts.empty()) parts = partsAt(features->second, at, nearOnPaper * view->scale);
    if (parts.empty() || std::ranges::count(parts, text.model)) return text.model;
    // Pairs compare their first member first, and false comes before true: a part with the former
    // name wins over any other, whatever its size. Among equals in this the one with the smaller
    // extent in the view wins.
    return *std::ranges::min_element(parts, {}, [&](int part) {
        geometry::Extrema_c box;
        extentIn(*view, part, box);
        return std::pair(model().Get<db_part_s>(part)->name != before->name, (box.max.x - box.min.x) * (box.max.y - box.min.y));
    });
}

void tieCopy(int id, std::map<int, std::vector<Feature_s>>& known) {  // to what it stands at now
    drText_s text;
    if (!all().ReadRecord(id, text) || !text.model) return;
    // A level mark has been given its part in copyMoved already, according to its level.
    if (text.category != GR_T_LEVEL_MARK) text.model = partUnder(text, known);
    // The copy may stand in another view or at another part, so the drawing object has to be
    // looked up anew for both.
    if (text.associated) text.associated = all().GetDrawingObjectOf(text.model, text.view);
    state().current->store.Update(text);
    tieLevel(id);
}

// Copies of the selection, moved; views on the sheet, all others in `toView`, or 0 their own view.
bool copyMoved(const drSelection_t& selected, int toView, const Vector_c& by, const std::function<Motion_s(int view)>& motion) {
    DrawingDb_c* db = state().current;
    if (!db) return false;
    // Views and single objects are copied apart, because a view only shifts its origin, while
    // single objects are put through the motion.
    Copies_c views(*db, *db), others(*db, *db);
    for (const int id : wholeObjects(selected, canCopy)) (db->ViewById(id) ? views : others).Add(id);
    // If the views cannot be inserted, the other objects are not tried. What stands inside a
    // copied view needs no change, since its coordinates are relative to the view.
    const bool done = views.Insert([&](Record_s& record) {
        if (auto* view = dynamic_cast<drView_s*>(&record)) view->origin += by;
    }) && others.Insert([&](Record_s& record) {
        int* view = viewField(record);
        const auto* leader = dynamic_cast<const drLeaderLine_s*>(&record);
        // Read before the view is replaced, since the motion starts from the view of the original.
        // A leader line has no view field and takes that of its owner.
        const int from = view ? *view : leader ? all().GetViewOfObject(leader->owner) : 0;
        auto* dimension = dynamic_cast<drDimension_s*>(&record);
        // Has to be asked before the view changes, for comparison with the answer in the new view.
        const bool wasAsSeen = dimension && countsAsSeen(*dimension);
        // Compares with the plug-in's old view and so must run before that is replaced below.
        if (auto* plugin = dynamic_cast<drPlugin_s*>(&record); plugin && toView)
            for (drPluginInput_s& input : plugin->inputs)
                if (input.view == plugin->view) input.view = toView;
        if (view && toView) *view = toView;
        if (dimension && wasAsSeen != countsAsSeen(*dimension)) swapLegs(*dimension);
        transform(record, motion(from));
        if (auto* text = dynamic_cast<drText_s*>(&record); text && text->category == GR_T_LEVEL_MARK)
            if (all().GetLevelValues(text->first, text->model, text->view, text->level, text->level2))  // where it stands now
                takePartBelow(*text);
    });
    // Ties are renewed only after all copies are in the store, when labels and leader lines can be
    // found together.
    std::map<int, std::vector<Feature_s>> known;
    for (const auto& [original, copy] : others.All()) {
        beginLeaderLines(copy);
        if (all().GetObjectType(copy) == GR_O_TEXT) tieCopy(copy, known);
        if (all().GetObjectType(copy) == GR_O_GRAPHIC_OBJECT) tieShape(copy);
        if (all().GetObjectType(copy) == GR_O_DIM_SET) keepSet(copy);  // also of one that the program has made
    }
    // Events go out last, so that whoever receives them finds the copies tied and complete.
    for (const auto* copies : {&views, &others})
        for (const auto& [original, copy] : copies->All()) postChange(copy);
    // An empty selection, or one in which nothing can be copied, counts as failure.
    return done && !(views.All().empty() && others.All().empty());
}

}  // namespace

bool DrawingCommands_i::MoveObjects(const drSelection_t& selected, const Vector_c& from, int fromView, const Vector_c& to, int toView) {
    // Both points are brought to the sheet first, so they may belong to views with different
    // scales and origins.
    const Vector_c by = onSheet(toView, to) - onSheet(fromView, from);
    bool moved = false;
    const std::vector<int> ids = wholeObjects(selected, canMove);
    for (const int id : ids)
        moved |= all().GetObjectType(id) == GR_O_DRAWING_VIEWS ? moveView(id, by)
                                                               : moveObject(id, shift(all().GetViewOfObject(id), by, standsByItself(id)));
    // A second round, so that linked dimensions and the remembered places by hand are dealt with
    // when all objects have reached their new place.
    for (const int id : ids) {
        const int type = all().GetObjectType(id);
        if (type == GR_O_DIM_SET) takeLinkedAlong(id);
        if (type == GR_O_DIM_SET || type == GR_O_MARK || type == GR_O_WELD) keepHandPlace(id, true);
    }
    return moved;
}

// Into another view goes what stands in the first one, as large as it is there.
bool DrawingCommands_i::CopyObjects(const drSelection_t& selected, const Vector_c& from, int fromView, const Vector_c& to, int toView) {
    const Vector_c by = onSheet(toView, to) - onSheet(fromView, from);
    return copyMoved(selected, fromView == toView ? 0 : toView, by, [&](int view) {
        if (fromView == toView) return shift(view, by, true);
        // Lengths in the view are kept and not those on paper. With `from` (100, 0) and `to` (500,
        // 200) the point (130, 10) goes to (530, 210), whatever the two scales are.
        return Motion_s{[&from, &to](const Vector_c& p) { return to + (p - from); }, true};
    });
}

namespace {

// Sets both marks of a place chosen by hand; FreePlace resets the same two when it is asked to
// place again.
void fixDimensions(const drSelection_t& dragged) {
    const auto isDimension = [](const drSelected_s& s) { return s.type == GR_O_DIMENSION || s.type == GR_O_DIM_SET; };
    for (const int set : wholeObjects(dragged, isDimension))
        for (const int id : all().GetMembers(set))
            if (drDimension_s d; all().ReadRecord(id, d)) {
                d.fixed = true;
                d.placing.mode = 1;
                all().WriteRecord(d);
            }
}

}  // namespace

// A handle of a line drawn by hand or of a leader line; other handles move their object. The ends of a dimension line have been pulled
// already, and the line stays where it is.
bool DrawingCommands_i::MoveDragged(const Vector_c& from, const Vector_c& to, int view, const drSelection_t& selected) {
    const Vector_c by = onSheet(view, to) - onSheet(view, from);
    drSelection_t whole;
    std::set<int> pulled;  // sets of dimensions
    for (const drSelected_s& s : selected)
        if (s.type == GR_O_DIMENSION && (s.sub == 1 || s.sub == 2)) pulled.insert(all().GetDimensionSetOf(s.id));
    bool moved = !pulled.empty();
    for (const drSelected_s& s : selected) {
        // The other dimensions of a pulled set are left out as well, otherwise the line would
        // still be moved along with them.
        if (s.type == GR_O_DIMENSION && pulled.contains(all().GetDimensionSetOf(s.id))) continue;
        const Motion_s m = shift(all().GetViewOfObject(s.id), by);
        // Handles count from 1: first the n points, then the segments between them, n - 1 in an
        // open line and n in a closed one. In an open line of 3 points handle 5 is the second
        // segment and moves points 1 and 2, counted from 0. Handle 0 and numbers beyond the last
        // give false, and the object then moves as a whole.
        const auto moveHandle = [&](auto& points, bool closed, auto&& pointOf) {
            const int n = static_cast<int>(points.size()), sub = s.sub - 1;
            if (sub < 0 || sub >= 2 * n - !closed) return false;
            const auto move = [&](int i) {
                Vector_c& p = pointOf(points[static_cast<size_t>(i)]);
                p = m.to(p);
            };
            move(sub % n);
            // A segment takes both its ends along; the remainder leads from the last point of a
            // closed line back to the first.
            if (sub >= n) move((sub + 1) % n);
            return true;
        };
        drGraphic_s graphic;
        drLeaderLine_s leader;
        const bool isGraphic = s.type == GR_O_GRAPHIC_OBJECT && all().ReadRecord(s.id, graphic);
        if (isGraphic && (graphic.shape == GR_S_LINE || graphic.shape == GR_S_POLYLINE || graphic.shape == GR_S_POLYGON) &&
            moveHandle(graphic.points, graphic.shape == GR_S_POLYGON, [](drVertex_s& v) -> Vector_c& { return v.point; })) {
            moved |= all().WriteRecord(graphic);
        } else if (s.type == GR_O_LEADERLINE && all().ReadRecord(s.id, leader) &&
                   moveHandle(leader.points, false, [](Vector_c& p) -> Vector_c& { return p; })) {
            moved |= all().WriteRecord(leader);
            // The label that owns the line is told, as its own record has not changed.
            postChange(leader.owner);
        } else {
            whole.push_back(s);
        }
    }
    // With nothing left to move MoveObjects returns false, and the answer is whether a handle or a
    // dimension line has been moved.
    if (!MoveObjects(whole, from, view, to, view)) return moved;
    if (boolOption("QZ_CHANGE_DRAGGED_DIMENSIONS_TO_FIXED")) fixDimensions(whole);
    return true;
}

namespace {

// The arrow of a level mark on a part goes along the edge whose level it tells.
void slideArrow(int id, const Vector_c& by) {
    drText_s text;
    // The move before this left `first` of an associated text alone, so the arrow has to be
    // shifted separately.
    if (!all().ReadRecord(id, text) || text.category != GR_T_LEVEL_MARK || !text.associated) return;
    // Sideways only: the y of the arrow is the level, and a vertical share would make the mark
    // tell another one.
    const Motion_s aside = shift(text.view, {by.x, 0, 0});
    text.first = aside.to(text.first);
    all().WriteRecord(text);
    for (const int leader : owner(id)->store.Referrers(id, GR_O_LEADERLINE))
        if (drLeaderLine_s line; all().ReadRecord(leader, line) && !line.points.empty()) {
            // `end` repeats the last point, so both get the same value.
            line.points.back() = line.end.point = aside.to(line.points.back());
            all().WriteRecord(line);
        }
    postChange(id);
}

}  // namespace

bool DrawingCommands_i::ResizeDragged(const Vector_c& from, const Vector_c& to, int view, const drSelection_t& selected) {
    // The text moves first; the arrows follow only if that has succeeded.
    if (!MoveObjects(selected, from, view, to, view)) return false;
    for (const drSelected_s& s : selected)
        if (s.type == GR_O_TEXT) slideArrow(s.id, onSheet(view, to) - onSheet(view, from));
    return true;
}

// Puts copies at `to` and leaves the selected objects where they are; nothing is turned.
bool DrawingCommands_i::RotateDragged(const Vector_c& from, const Vector_c& to, int view, const drSelection_t& selected) {
    return CopyObjects(selected, from, view, to, view);
}

namespace {

enum Mode_e { MODE_MOVE = 1, MODE_COPY = 2 };

// Counts the measured points that are tied to an object; 0 stands for a point without one.
size_t pointsOnParts(int set) {
    size_t count = 0;
    for (const int id : all().GetMembers(set))
        if (drDimension_s d; all().ReadRecord(id, d)) count += d.objects.size() - static_cast<size_t>(std::ranges::count(d.objects, 0));
    return count;
}

// What measures parts may go to their other side, but not leave them: it would tell another length.
bool turnDimensions(int set, const Motion_s& m) {
    const size_t before = pointsOnParts(set);
    // Keep is reached only if as many points lie on parts as before; on the earlier return the
    // attempt is not kept.
    model::store::SavePoint_c attempt(owner(set)->store.Journal());
    if (!moveObject(set, m) || pointsOnParts(set) < before) return false;
    attempt.Keep();
    return true;
}

// The movement is given on the sheet. A mode other than the two does nothing and gives false.
bool moveOrCopy(int mode, const std::function<Vector_c(const Vector_c&)>& onSheet) {
    drSelection_t chosen = selection();
    std::erase_if(chosen, [](const drSelected_s& s) { return s.type == GR_O_DRAWING_VIEWS; });  // RotateViews turns them
    if (mode == MODE_COPY) return copyMoved(chosen, 0, {}, [&](int view) { return through(view, onSheet); });
    bool moved = false;
    for (const int id : mode == MODE_MOVE ? wholeObjects(chosen, canMove) : std::vector<int>()) {
        Motion_s motion = through(all().GetViewOfObject(id), onSheet);
        // Replaces the value set by `through`. Unlike in MoveObjects, dimensions are moved whole
        // here, with their measured points.
        motion.whole = !pointsToModel(id);
        moved |= all().GetObjectType(id) == GR_O_DIM_SET ? turnDimensions(id, motion) : moveObject(id, motion);
    }
    return moved;
}

// Positive degrees turn counterclockwise: (1, 0) about the origin by 90 goes to (0, 1). The values
// are captured by copy, so the function may outlive the call.
std::function<Vector_c(const Vector_c&)> rotation(const Vector_c& origin, double degrees) {
    const double angle = degrees * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
    return [=](const Vector_c& p) {
        const Vector_c d = p - origin;
        return origin + Vector_c{c * d.x - s * d.y, s * d.x + c * d.y, d.z};
    };
}

}  // namespace

bool DrawingCommands_i::MirrorSelected(int mode, const Vector_c& origin, double degrees) {
    const double angle = degrees * std::numbers::pi / 180;
    const Vector_c along{std::cos(angle), std::sin(angle), 0};
    // Keeps the share along the axis and reverses the one across it. For a horizontal axis through
    // the origin (3, 2) becomes (6, 0) - (3, 2) = (3, -2).
    return moveOrCopy(mode, [&](const Vector_c& p) { return origin + along * (2 * Dot(p - origin, along)) - (p - origin); });
}

bool DrawingCommands_i::RotateSelected(int mode, const Vector_c& origin, double degrees, int copies) {
    if (mode != MODE_COPY) return moveOrCopy(mode, rotation(origin, degrees));
    bool done = false;
    // Each copy is made from the selection with a multiple of the angle, so 30 degrees and 3
    // copies give 30, 60 and 90. When moving, `copies` is not used.
    for (int i = 1; i <= copies; ++i) done |= moveOrCopy(mode, rotation(origin, i * degrees));
    return done;
}

bool DrawingCommands_i::RotateViews(const std::vector<int>& viewIds, double degrees) {
    bool done = false;
    for (const int id : viewIds) {
        const drView_s* found = state().current ? state().current->ViewById(id) : nullptr;
        if (!found || !all().IsViewRotatable(id)) continue;
        drView_s view = *found;
        const Vector_c middle = middleOfFrame(id);  // stays where it is
        // The system turns back; what stands in the view turns with the parts.
        const auto turn = rotation({}, degrees), back = rotation({}, -degrees);
        const geoTransformation_t system = systemOf(view.system);
        // With 90 degrees the new x axis lies along the old -y and the new y axis along the old x.
        // A part at (1, 0) then has the coordinates (0, 1), which is just what `turn` does with
        // the objects drawn in the view.
        const auto axis = [&](const Vector_c& p) { return geometry::TransformPoint(system.toGlobal, back(p)); };
        view.system = view.display_system = {axis({}), axis({1, 0, 0}), axis({0, 1, 0})};
        // The upright box around all eight turned corners. An area of 10 by 4 becomes 4 by 10 at
        // 90 degrees, but about 9.9 by 9.9 at 45, so it can grow.
        const auto turned = [&turn](const drBox_s& of) {
            geometry::Extrema_c box;
            for (const double x : {of.min.x, of.max.x})
                for (const double y : {of.min.y, of.max.y})
                    for (const double z : {of.min.z, of.max.z}) box.Add(turn({x, y, z}));
            return box;
        };
        // A restriction equal to an empty box means that there is none, and turning it would be
        // pointless.
        const bool hasArea = !view.part_id && !(view.restriction == drBox_s());  // also while the user's size holds
        if (hasArea) view.restriction = turned(view.restriction);
        std::vector<int> objects;
        for (const int part : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
            if (all().GetModelObjectKind(part) != GR_K_JOINT) objects.push_back(all().GetModelObject(part));
        // The turned box comes first; fitBox may then fit it to the parts, except in model views
        // and in those with a size of their own.
        view.box = view.display_box = turned(view.box);
        if (view.view_type != GR_V_MODEL && !(view.placement & DR_VIEW_OWN_SIZE)) fitBox(view, objects);
        shorten(view, objects);
        grclaView_c handle;
        handle.Fields().Assign(view);
        // If the view refuses, its objects must not be turned either, so the rest is left out.
        if (!handle.Modify()) continue;
        if (hasArea) {  // nobody has sized it
            handle.Fields().placement = view.placement;
            state().current->store.Update(handle.Fields());
        }
        // moveObject takes members and children along, so handling a set besides its dimensions,
        // or a child besides its plug-in, would turn them twice: 30 degrees would become 60.
        for (const int object : all().GetObjectIds(0, view.world))  // sets of dimensions and plug-ins take theirs along
            if (all().GetObjectType(object) != GR_O_DIM_SET && !grclaPlugin_c::IsPluginChild(object)) moveObject(object, {turn, true});
        // The frame has changed with the box and the objects, so its middle is measured again and
        // the view shifted back by the difference.
        moveView(id, middle - middleOfFrame(id));
        done = true;
    }
    return done;
}

// What can be done
// ----------------------------------------------------------------------------------------------------------------------------------

namespace {

bool isPath(const drSelected_s& s) {
    drGraphic_s graphic;
    return s.type == GR_O_GRAPHIC_OBJECT && all().ReadRecord(s.id, graphic) && !Path_c(graphic).IsEmpty();
}

// The first piece stays the object that was cut, the others are new.
bool replaceBy(const drGraphic_s& cut, const std::vector<std::vector<drVertex_s>>& pieces) {
    // Nothing is left of the object, so it goes entirely.
    if (pieces.empty()) return all().DeleteObjectById(cut.id);
    for (size_t i = 0; i < pieces.size(); ++i) {
        drGraphic_s piece = cut;
        piece.points = pieces[i];
        // The shape follows from the points that are left: more than two make a polyline, two an
        // arc or a line depending on the bulge.
        piece.shape = piece.points.size() > 2 ? GR_S_POLYLINE : std::abs(piece.points[0].bulge) > 0 ? GR_S_ARC : GR_S_LINE;
        piece.base = geometry::Distance(piece.points.front().point, piece.points.back().point);
        piece.height = piece.points[0].bulge * piece.base;
        const auto isOldEnd = [](const drVertex_s& a, const drVertex_s& b) { return geometry::Distance(a.point, b.point) < 1e-6; };
        // Bit 1 of the position is the arrow at the beginning and bit 2 that at the end. A line
        // with both, cut once, gives a first piece with 1 and a second with 2.
        if (!isOldEnd(piece.points.front(), cut.points.front())) piece.arrow.position &= ~1;  // no arrow stands at a cut
        if (!isOldEnd(piece.points.back(), cut.points.back())) piece.arrow.position &= ~2;
        if (i == 0) {
            state().current->store.Update(piece);
        } else {
            // Without an id of its own the piece would still stand for the object that was cut.
            piece.id = piece.state = 0;
            // Each new piece gets its own copies of the texts instead of sharing those of the
            // first.
            visitTexts(piece, [](int& text) { text = all().CopyText(text); });
            state().current->Insert(piece);
        }
        postChange(piece.id);
    }
    return true;
}

// `places` must be in ascending order. An open path with End 2 and cuts at 0.5 and 1.2 gives three
// pieces. A closed one with End 4 and cuts at 1 and 3 gives two, from 1 to 3 and from 3 to 5, the
// latter passing the start; a single cut just opens it.
bool cutAt(const drGraphic_s& graphic, const Path_c& path, std::vector<double> places) {
    if (path.IsClosed()) {  // begins and ends at the first cut
        if (places.empty()) return false;
        places.push_back(places.front() + path.End());
    } else {
        places.insert(places.begin(), 0);
        places.push_back(path.End());
    }
    std::vector<std::vector<drVertex_s>> pieces;
    // Pieces of fewer than two points, as from a cut right at an end, are left out.
    for (size_t i = 0; i + 1 < places.size(); ++i)
        if (auto piece = path.Cut(places[i], places[i + 1]); piece.size() > 1) pieces.push_back(std::move(piece));
    return replaceBy(graphic, pieces);
}

}  // namespace

bool DrawingCommands_i::HasCopyable() { return std::ranges::any_of(selection(), canCopy); }
// One suitable object is enough; the commands pass over the others.
bool DrawingCommands_i::HasMovable() { return std::ranges::any_of(selection(), canMove); }
bool DrawingCommands_i::HasDividable() { return std::ranges::any_of(selection(), isPath); }
bool DrawingCommands_i::HasSplittable() { return HasDividable(); }

bool DrawingCommands_i::DivideSelected(int parts) {
    bool done = false;
    for (const drSelected_s& s : selection()) {
        drGraphic_s graphic;
        if (parts < 2 || !isPath(s) || !all().ReadRecord(s.id, graphic)) continue;
        const Path_c path(graphic);
        std::vector<double> places = path.Divide(parts);
        // A closed path has as many pieces as cuts, so it needs one more at its start.
        if (path.IsClosed()) places.insert(places.begin(), 0);
        done |= cutAt(graphic, path, places);
    }
    return done;
}

bool DrawingCommands_i::SplitObject(int view, const Vector_c& p) {
    int nearest = 0;
    double least = 2 * all().GetViewScale(view);  // within 2 mm on paper
    drGraphic_s graphic;
    for (const int id : all().GetObjectIds(GR_O_GRAPHIC_OBJECT, view)) {
        if (!all().ReadRecord(id, graphic)) continue;
        const Path_c path(graphic);
        // An empty path gets a distance that can never be the least.
        const double distance = path.IsEmpty() ? 1e300 : geometry::Distance(path.At(path.Nearest(p)), p);
        if (distance <= least) {
            least = distance;
            nearest = id;
        }
    }
    // Read again, because `graphic` holds the last object of the loop and not the nearest.
    if (!nearest || !all().ReadRecord(nearest, graphic)) return false;
    const Path_c path(graphic);
    const double place = path.Nearest(p);
    // A cut at the end of an open path would leave a piece without length. A closed path may be
    // cut anywhere, and is opened there.
    if (!path.IsClosed() && (place < 1e-6 || place > path.End() - 1e-6)) return false;
    return cutAt(graphic, path, {place});
}

bool DrawingCommands_i::TrimObject(int id, const Vector_c& p, const std::vector<int>& cutters) {  // the piece under the point goes
    drGraphic_s graphic, other;
    if (!all().ReadRecord(id, graphic)) return false;
    const Path_c path(graphic);
    if (path.IsEmpty()) return false;
    std::vector<double> places;
    for (const int cutter : cutters)
        if (cutter != id && all().ReadRecord(cutter, other))
            for (const double place : path.Crossings(Path_c(other))) places.push_back(place);
    // upper_bound below needs the order, and the crossings come from several cutters.
    std::ranges::sort(places);
    // One crossing does not bound a piece of a closed path; it takes two.
    if (places.empty() || (path.IsClosed() && places.size() < 2)) return false;
    const double at = path.Nearest(p);
    const auto after = std::ranges::upper_bound(places, at);
    if (path.IsClosed()) {
        // Keeps what runs from the next crossing round to the one before the point. With End 4,
        // crossings at 1 and 3 and the point at 2, that is 3 to 5; with the point at 0.5 it is 1
        // to 3.
        const double from = after == places.end() ? places.front() : *after;
        const double to = after == places.begin() ? places.back() : *std::prev(after);
        return replaceBy(graphic, {path.Cut(from, to > from ? to : to + path.End())});
    }
    std::vector<std::vector<drVertex_s>> pieces;
    // With End 1, crossings at 0.2 and 0.7 and the point at 0.5, the pieces 0 to 0.2 and 0.7 to 1
    // remain. Beyond the outermost crossing only one side remains.
    if (after != places.begin()) pieces.push_back(path.Cut(0, *std::prev(after)));
    if (after != places.end()) pieces.push_back(path.Cut(*after, path.End()));
    std::erase_if(pieces, [](const auto& piece) { return piece.size() < 2; });
    return replaceBy(graphic, pieces);
}

// Deleting, placing, hiding
// -------------------------------------------------------------------------------------------------------------------------

namespace {

template <class Mark>
void deleteMarksOf(int view) {  // which would lead nowhere
    // Searches the whole drawing, as the mark stands in another view than the one it made. Marks
    // that name a drawing stay.
    for (const int id : all().GetObjectIds(Mark().type))
        if (Mark mark; all().ReadRecord(id, mark) && mark.made_view == view && !mark.drawing) all().DeleteObjectById(id);
}

}  // namespace

bool DrawingCommands_i::DeleteObjects(const drSelection_t& selected) {
    bool done = false;
    std::set<int> equals;  // of selected dimensions, which stand for them
    // Collected before anything is deleted, while the selected dimensions can still be asked.
    for (const drSelected_s& s : selected)
        if (s.type == GR_O_DIMENSION) std::ranges::copy(drDrawnAsOne(s.id), std::inserter(equals, equals.end()));
    for (const drSelected_s& s : selected) {
        if (s.type == GR_O_SHEET || s.type == GR_O_DRAWING) continue;
        if (s.type == GR_O_DRAWING_VIEWS) {
            deleteMarksOf<drSectionMark_s>(s.id);
            deleteMarksOf<drDetailMark_s>(s.id);
        }
        // May be null, for instance when the mark has just gone together with its view.
        const auto object = all().GetObjectById(s.id);
        if (auto* mark = dynamic_cast<grclaMark_c*>(object.get())) mark->PrepareDelete();
        done |= object && object->Delete();
    }
    for (const int id : equals) done |= all().DeleteObjectById(id);
    return done;
}

bool DrawingCommands_i::FreePlace(bool again, const drSelection_t& selected) {
    if (!state().freePlacing || !state().current) return false;
    bool done = false;
    for (const drSelected_s& s : selected) {
        const auto object = all().GetObjectById(s.id);
        auto* placed = dynamic_cast<grclaHasLeaderLineContainer_c*>(object.get());
        if (!placed) continue;
        // A place fixed earlier is released only on request; otherwise the object keeps that
        // state.
        if (again && placed->IsFixed()) {
            placed->SetPlacingFixed(false);
            placed->Modify();
        }
        keepHandPlace(s.id, false);
        // Its own id is handed over so that the object does not stand in its own way.
        Taken_s taken{takenIn(placed->GetViewId(), s.id), {}};
        done |= placeFreely(s.id, taken);
    }
    std::vector<int> lines;  // of dimensions whole ones; a set 0 stands for all that the program has made
    for (const drSelected_s& s : selected) {
        if (s.type != GR_O_DIMENSION && s.type != GR_O_DIM_SET) continue;
        // Sets kept by hand are left out here. The id 0 itself then ends at the check for a set
        // below.
        if (!s.id)
            for (const int set : all().GetObjectIds(GR_O_DIM_SET))
                if (!isSetKept(set)) lines.push_back(set);
        const int set = s.type == GR_O_DIM_SET ? s.id : all().GetDimensionSetOf(s.id);
        if (!set || std::ranges::count(lines, set)) continue;
        lines.push_back(set);
        keepHandPlace(set, false);
        for (const int id : again ? all().GetMembers(set) : Ids_t())
            if (drDimension_s d; all().ReadRecord(id, d)) {
                d.placing.mode = 0;
                d.fixed = false;
                state().current->store.Update(d);
            }
    }
    // placeLinesFreely has to stand first: after `done ||` it would be skipped as soon as a label
    // had been placed.
    return placeLinesFreely(lines) || done;
}

namespace {

bool setHidden(const drSelection_t& selected, uint32_t bit, bool on) {
    // Turns false if some object has no field for hiding; the others are changed all the same.
    bool possible = true;
    const auto set = [&](int id) {
        DrawingDb_c* db = owner(id);
        if (!db) return;
        const std::shared_ptr<Record_s> record = db->store.Find(id)->record->Clone();
        uint32_t* hidden = hiddenField(*record);
        if (!hidden) {
            possible = false;
            return;
        }
        *hidden = on ? *hidden | bit : *hidden & ~bit;
        // A part repeats its being hidden in the drawing in its flags, and both must agree.
        auto* part = dynamic_cast<drPart_s*>(record.get());
        if (part && bit == DR_HIDDEN_IN_DRAWING)
            part->flags = on ? part->flags | DR_PART_HIDDEN_IN_DRAWING : part->flags & ~static_cast<uint32_t>(DR_PART_HIDDEN_IN_DRAWING);
        db->store.Update(*record);
        postChange(id);
    };
    const auto withMarks = [&](int id) {
        set(id);
        // The marks of a part are hidden and shown with it, or they would point to nothing
        // visible.
        for (const int mark : state().current->store.Referrers(id, GR_O_MARK)) set(mark);
    };
    for (const drSelected_s& s : selected) {
        const Ids_t members = all().GetMembers(s.id);
        const auto* part = state().current ? state().current->store.Get<drPart_s>(s.id) : nullptr;
        if (!members.empty()) {
            // For a set the members carry the field that counts, so they are changed instead of
            // the set.
            for (const int member : members) set(member);
        } else if (part && bit == DR_HIDDEN_IN_DRAWING) {  // wherever it is shown
            // The same object of the model may appear in several views, each time as a drawing
            // part of its own, and all of these are changed.
            const int object = part->model;
            for (const int type : {GR_O_DRAWING_PART, GR_O_DRAWING_PART_WELD})
                for (const int id : all().GetObjectIds(type))
                    if (all().GetModelObject(id) == object) withMarks(id);
        } else if (part) {
            withMarks(s.id);
        } else {
            set(s.id);
        }
    }
    return possible;
}

}  // namespace

// True also for an empty selection, as nothing in it was impossible.
bool DrawingCommands_i::HideInView(const drSelection_t& selected) { return setHidden(selected, DR_HIDDEN_IN_VIEW, true); }
bool DrawingCommands_i::ShowInView(const drSelection_t& selected) { return setHidden(selected, DR_HIDDEN_IN_VIEW, false); }
bool DrawingCommands_i::HideInDrawing(const drSelection_t& selected) { return setHidden(selected, DR_HIDDEN_IN_DRAWING, true); }
bool DrawingCommands_i::ShowInDrawing(const drSelection_t& selected) { return setHidden(selected, DR_HIDDEN_IN_DRAWING, false); }

}  // namespace drawings
