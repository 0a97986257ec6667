// A mark, or another text with a leader line, looks for the nearest free place.

#include "plana/making/marks/places.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <optional>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/hand_places.h"
#include "plana/making/making.h"
#include "plana/making/marks/marked_point.h"
#include "plana/making/marks/wanted.h"
#include "plana/making/plan_room.h"
#include "plana/making/sheet.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

// Where nothing has all that is wanted: the nearest room in the quarters that are allowed.
std::optional<Vector_c> findRoomInQuarters(double width, double height, const Vector_c& tip, const Rect_s& inside,
                                           const std::vector<Rect_s>& taken, const Allowed_s& allowed) {
    // The distance allowed.from is split evenly over both axes, so the near corner of the text
    // lies on the diagonal at just that distance from the tip: 10 gives 7.07 to the side and 7.07
    // up.
    const double away = allowed.from * std::numbers::sqrt2 / 2;  // along both axes
    std::optional<Vector_c> best;
    double nearest = 0;
    for (const double up : {1, -1})
        for (const double side : {1, -1}) {
            if (!allowed.HasQuarter(side, up)) continue;
            // Two sides of the room are pulled in to the quarter, so that findRoom cannot answer
            // with a place on the wrong side of the tip.
            Rect_s room = inside;
            (side > 0 ? room.x0 : room.x1) = tip.x + side * away;
            (up > 0 ? room.y0 : room.y1) = tip.y + up * away;
            // The lower left corner of a text that sits as close to the tip as the quarter lets
            // it. With the tip at x = 100, away = 7.07 and a width of 20, it is 107.07 on the
            // right and 72.93 on the left.
            const Vector_c wanted{side > 0 ? room.x0 : room.x1 - width, up > 0 ? room.y0 : room.y1 - height, 0};
            const std::optional<Vector_c> free = findRoom(width, height, wanted, room, taken, allowed.to);
            const Vector_c found = free.value_or(wanted);
            // A quarter without room counts as infinitely far, so one with room beats it whatever
            // the order. If none has room, the first allowed quarter stays, even though others are
            // in the way; the result is empty only if no quarter is allowed.
            const double distance = free ? geometry::Distance(found, wanted) : HUGE_VAL;  // the last resort
            if (best && distance >= nearest) continue;
            best = found;
            nearest = distance;
        }
    return best;
}

// What a text keeps to that is set into a drawing: the sheet, without its tables and other views.
void keepToSheet(Allowed_s& allowed, const drView_s& view) {
    const Arrangement_s arrangement = arrangementOfViews();
    // Places on the sheet are shifted so that the origin of the view becomes zero, as the texts of
    // the view are measured. For an origin at (200, 150) the left edge of the sheet is at -200.
    const auto fromView = [&view](const Rect_s& r) {
        return Rect_s{r.x0 - view.origin.x, r.y0 - view.origin.y, r.x1 - view.origin.x, r.y1 - view.origin.y};
    };
    allowed.sheet = fromView({0, 0, arrangement.sheet.width, arrangement.sheet.height});
    for (const PlacedTable_s& table : tablesOn(arrangement.sheet))
        if (!(table.flags & GR_TABLE_TRANSPARENT)) allowed.kept.push_back(fromView(table.place));
    for (const auto& [id, place] : arrangement.places)
        if (id != view.id) allowed.kept.push_back(fromView(place));
}

// The result is relative to the position of the text and can reach into negative numbers: 30 by 8
// turned by a quarter turn spans -8 to 0 across and 0 to 30 upwards. Callers therefore add all
// four sides and not just a width and a height.
Rect_s turnedShape(double width, double height, double angle) {  // around its lower left corner
    Rect_s shape;
    const Vector_c along{std::cos(angle), std::sin(angle), 0}, up{-along.y, along.x, 0};
    for (const Vector_c& corner : {along * width, along * width + up * height, up * height})
        shape = shape.With({corner.x, corner.y, corner.x, corner.y});
    return shape;
}

}  // namespace

// Returns true only if the object was changed and stored. Its rectangle enters taken in either
// case, so a run over many objects has to pass the same taken on: each one then avoids those
// before it. A fixed object is not searched a place for, but takes up its space.
bool placeFreely(int id, Taken_s& taken) {
    const std::unique_ptr<drObject_c> object = all().GetObjectById(id);
    auto* placed = dynamic_cast<grclaHasLeaderLineContainer_c*>(object.get());
    const drView_s* view = placed ? state().current->View(placed->GetViewId()) : nullptr;
    Vector_c position;
    if (!placed || !placed->GetPosition(position)) return false;
    const ViewMap_c map = view ? ViewMap_c(*view) : ViewMap_c();
    double width = 0, height = 0;
    const auto* mark = dynamic_cast<const drMark_s*>(&object->Record());
    all().GetFrameSize(*object, mark ? mark->set.value.frame_type : 1, width, height);
    const auto* weld = dynamic_cast<const drWeldMark_s*>(&object->Record());
    // Only a text that has a leader line counts as text below; one without has no tip and is
    // placed near its present position.
    const auto* text = placed->GetLeaderLineContainer().Count() ? dynamic_cast<const drText_s*>(&object->Record()) : nullptr;
    // A mark that was turned with its part starts upright again and is turned anew only if
    // placeInPlan chooses so. Its stored angle is compared at the end, so a mark that merely turns
    // back is stored too.
    const bool wasTurned = mark && view && !placed->IsFixed() && isTurnedWithPart(*mark);
    double angle = wasTurned ? 0 : mark ? mark->angle : text ? text->angle : 0;
    Rect_s shape = weld ? shapeOf(*weld) : turnedShape(width, height, angle);
    const drPlacing_s placing = placed->GetPlacingAttributes().Record();
    constexpr double farthest = 100;  // where the settings set no limit
    const double margin = placing.margin;
    Allowed_s allowed;
    allowed.from = std::max(allowed.from, placing.min);
    // The upper limit never falls below 10 or below the lower limit, so the range cannot be empty:
    // max_search 4 with min 15 gives 15, and max_search 0 gives 100.
    allowed.to = std::max({placing.max_search > 0 ? placing.max_search : farthest, 10.0, allowed.from});
    allowed.quarters = unsigned(placing.quarters);
    if (mark) allowed.along = placeAlong(*mark);
    if (text && view && !placed->IsFixed()) keepToSheet(allowed, *view);
    Vector_c wanted = map.ToPaper(position);
    // The shift happens before the search, so the search starts from the shifted place. As moved
    // compares with the old position, the shift alone is enough to have the text stored.
    if (constexpr double shortest = 5; text && !placed->IsFixed() && geometry::Distance(wanted, map.ToPaper(text->first)) < shortest)
        wanted += Vector_c{2 * shortest, 2 * shortest, 0};  // otherwise nobody sees its leader line
    Vector_c found = wanted;
    bool isBeside = false;
    std::optional<Segment_s> leaderLine;  // in a plan
    if (!placed->IsFixed()) {
        std::optional<Vector_c> place;
        const bool hasTip = view && (mark || weld || text);
        const Vector_c tip = !hasTip ? Vector_c() : map.ToPaper(mark ? mark->base.point : weld ? weld->base.point : text->first);
        // The height above the position at which the leader line meets the text: halfway up, or at
        // the base for a weld.
        const double leader = weld ? 0 : height / 2;
        if (hasTip && isPlan(*view)) {
            // Built at the first object in a plan from the texts taken so far, then shared through
            // taken. Later texts have to be added to it as well, which happens below.
            if (!taken.plan) taken.plan = std::make_shared<PlanRoom_c>(*view, taken.texts);
            constexpr double upright = std::numbers::pi / 2;
            const Rect_s turned = turnedShape(width, height, upright);
            const InPlan_s own{*view, mark, tip, shape, angle == 0 ? std::optional(turned) : std::nullopt, width, leader, margin, wanted};
            const PlanPlace_s inPlan = placeInPlan(own, *taken.plan, taken.texts, allowed);
            place = inPlan.at;
            isBeside = inPlan.isBeside;
            // From here on shape and angle have to belong together, since the leader line, the
            // recorded rectangle and the stored angle are all derived from them.
            if (inPlan.isTurned) {
                shape = turned;
                angle = upright;
            }
            // The line ends at the side of the text that faces the tip. With the tip at x = 50 and
            // a shape from 0 to 30, a place at 80 gives 80, and a place at 10 gives 40.
            if (place && !isBeside) leaderLine = {tip, {place->x + (place->x > tip.x ? shape.x0 : shape.x1), place->y + leader, 0}};
        } else if (hasTip) {
            place = findRoomAround(tip, shape.Grown(margin), leader, obstaclesIn(*view, id, taken), allowed);
        }
        if (!place) {
            // The search works with the lower left corner of the box including its margin, not
            // with the position of the text. The offset is added to the wanted place and taken off
            // the result again.
            const Vector_c corner{shape.x0 - margin, shape.y0 - margin, 0};
            const double widthAround = shape.Width() + 2 * margin, heightAround = shape.Height() + 2 * margin;
            std::vector<Rect_s> others = taken.texts;
            others.insert(others.end(), allowed.kept.begin(), allowed.kept.end());
            const Rect_s room = allowed.sheet ? *allowed.sheet : view ? inside(*view) : Rect_s{0, 0, 1e4, 1e4};
            place = hasTip && !allowed.IsAnyQuarter() ? findRoomInQuarters(widthAround, heightAround, tip, room, others, allowed)
                                                      : findRoom(widthAround, heightAround, wanted + corner, room, others, allowed.to);
            if (place) *place -= corner;
        }
        found = place.value_or(wanted);
    }
    const bool moved = geometry::Distance(found, map.ToPaper(position)) > 1e-6;
    const Rect_s own{found.x + shape.x0, found.y + shape.y0, found.x + shape.x1, found.y + shape.y1};
    // This comes before the early return, because an object that stays where it is blocks its
    // place for the next ones too.
    taken.texts.push_back(own);
    taken.drawn.erase(id);
    if (taken.plan) taken.plan->Add(own);
    // A leader line is set only in the branch that has made taken.plan, so the pointer is there.
    if (leaderLine) taken.plan->AddLeader(*leaderLine);
    const bool isTurned = mark && angle != mark->angle;
    if (!moved && !isBeside && !isTurned) return false;
    const Vector_c to = map.FromPaper(found);
    // Read before SetPosition, because they are written back after it.
    const Vector_c ends[] = {placed->GetPlacingPoint(0), placed->GetPlacingPoint(1), placed->GetPlacingPoint(2)};
    placed->SetPosition(to);
    for (int i = 0; text && i < 3; ++i) placed->SetPlacingPoint(i, ends[i]);  // it goes on pointing there
    if (auto* record = dynamic_cast<drMark_s*>(&object->Record())) {
        if (isBeside) record->beside = record->position;  // as it was stored: to the last digit
        record->angle = angle;
        if (isTurned) state().current->store.SetAttribute(id, turnedWithPart, angle);
    }
    for (int i = 0; i < placed->GetLeaderLineContainer().Count(); ++i) {
        const auto line = placed->GetLeaderLineContainer().Get(i);
        std::vector<Vector_c> points = line->GetPoints();
        if (points.empty()) continue;
        // Only the first point follows the text; the others, with the tip, stay.
        points.front() = to;
        line->SetPoints(points);
        line->Modify();
    }
    // Asked before Modify and set again after it, so that being placed here does not change
    // whether the object counts as placed by hand.
    const bool isKept = hasHandPlace(id);
    const bool isDone = placed->Modify();
    keepHandPlace(id, isKept);
    return isDone;
}

}  // namespace drawings
