// In a plan marks stand beside their part, along it or on it, and are led away from it where it has no room.

#include "plana/making/marks/places.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/records/rebar.h"
#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/marks/wanted.h"
#include "plana/making/plan_room.h"
#include "plana/making/settings.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

bool isAtOnePlace(const drMark_s& mark, const drView_s& view) {  // what it stands for: also parts one behind the other
    return std::ranges::all_of(mark.merged, [&](int object) {
        drMark_s other = mark;
        other.model = object;
        const auto at = markedPoint(other, view);
        return at && std::hypot(at->x - mark.base.point.x, at->y - mark.base.point.y) < view.scale;
    });
}

// A part that runs upwards and is long enough for a text along it
bool hasRoomAlong(int part, const drView_s& view, double width) {
    constexpr double slender = 4;
    const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
    const Vector_c way = start && end ? *end - *start : Vector_c();
    geometry::Extrema_c box;
    if (state().modelLibrary->IsContourPlate(part))  // a floor between joists, or a plank of one
        return extentIn(view, part, box) && box.max.y - box.min.y > width * view.scale;
    if (std::abs(way.x) > 0.001 * std::abs(way.y) || std::abs(way.y) < width * view.scale || !extentIn(view, part, box)) return false;
    return box.max.y - box.min.y > slender * (box.max.x - box.min.x);
}

// Two purlins at a ridge, say: a text along one of them tells both.
bool areSideBySide(const drMark_s& mark, const drView_s& view, double width) {
    constexpr double apart = 6;  // on paper
    const auto isBeside = [&](int object) {
        drMark_s other = mark;
        other.model = object;
        const auto at = markedPoint(other, view);
        return at && std::hypot(at->x - mark.base.point.x, at->y - mark.base.point.y) < apart * view.scale &&
               hasRoomAlong(object, view, width);
    };
    return mark.merged.size() == 1 && isBeside(mark.merged.front()) && hasRoomAlong(mark.model, view, width);
}

bool isLargerThan(double onPaper, int part, const drView_s& view) {
    geometry::Extrema_c box;
    return extentIn(view, part, box) && std::max(box.max.x - box.min.x, box.max.y - box.min.y) > onPaper * view.scale;
}

bool runsLikeText(int part, const drView_s& view) {
    const auto start = featureAt(part, WORK_START, view), end = featureAt(part, WORK_END, view);
    return start && end && std::abs(end->y - start->y) < 0.001 * std::abs(end->x - start->x);
}

// Around its position, as it is read. A line that runs between two words of a mark doesn't hide them.
std::vector<Rect_s> wordsOf(const drMark_s& mark, const Vector_c& at) {
    constexpr int withoutFrame = 1;
    std::vector<Rect_s> words;
    if (mark.set.value.frame_type > withoutFrame || (mark.angle != 0 && !isTurnedWithPart(mark))) return words;
    eachPiece(mark.id, [&](const grprPrimitive_c& piece) {
        const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece);
        if (!text || text->m_Text.empty()) return;
        const auto box = grprGetExtrema(piece);
        const Vector_c low = box.min - at, high = box.max - at;
        const Rect_s whole = mark.angle == 0 ? Rect_s{low.x, low.y, high.x, high.y} : Rect_s{low.y, -high.x, high.y, -low.x};
        const double letter = whole.Width() / double(text->m_Text.size());
        size_t end = 0;
        for (size_t from = 0; (from = text->m_Text.find_first_not_of(' ', end)) != std::string::npos;) {
            end = std::min(text->m_Text.find(' ', from), text->m_Text.size());
            words.push_back({whole.x0 + double(from) * letter, whole.y0, whole.x0 + double(end) * letter, whole.y1});
        }
    });
    return words;
}

// Other texts stand between it and its part: without a leader line it belongs to nothing.
bool isApart(const Vector_c& at, const Rect_s& text, int part, const drView_s& view) {
    geometry::Extrema_c box;
    if (!extentIn(view, part, box)) return false;
    const ViewMap_c map(view);
    const Vector_c a = map.ToPaper(box.min), b = map.ToPaper(box.max);
    const Rect_s body{std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    const double row = 1.5 * std::min(text.Width(), text.Height());
    return !body.Grown(row).Touches({at.x + text.x0, at.y + text.y0, at.x + text.x1, at.y + text.y1});
}

// A post of which nobody would see where it stands
bool hidesIt(const Vector_c& at, const Rect_s& text, int part, const drView_s& view) {
    geometry::Extrema_c box;
    if (!extentIn(view, part, box)) return false;
    const ViewMap_c map(view);
    const Vector_c a = map.ToPaper(box.min), b = map.ToPaper(box.max), middle = (a + b) / 2;
    const double longer = std::max(std::abs(a.x - b.x), std::abs(a.y - b.y));
    const bool isOnIt = middle.x > at.x + text.x0 && middle.x < at.x + text.x1 && middle.y > at.y + text.y0 && middle.y < at.y + text.y1;
    return isOnIt && longer < std::max(text.Width(), text.Height()) / 2;
}

}  // namespace

bool isTurnedWithPart(const drMark_s& mark) {
    const auto* turned = std::get_if<double>(state().current->store.Find(mark.id)->Attribute(turnedWithPart));
    return turned && mark.angle != 0 && std::abs(*turned - mark.angle) < 1e-6;
}

PlanPlace_s placeInPlan(const InPlan_s& own, const PlanRoom_c& room, const std::vector<Rect_s>& texts, Allowed_s allowed) {
    constexpr double readable = 20;  // among many leader lines; else it stays at its part
    const drMark_s* mark = own.mark;
    const Rect_s shape = own.shape.Grown(own.margin);
    const auto beside = [&](const Rect_s& as) { return room.Beside(mark->model, as, own.margin, allowed); };
    const auto around = [&](const Allowed_s& where) { return room.Around(own.tip, shape, own.leader, where); };
    const bool mayStay = mark && mark->kind != 1 && isAtOnePlace(*mark, own.view);
    if (const auto at = mayStay ? beside(own.shape) : std::nullopt) return {at, true};
    const bool mayTurn = mayStay && own.turned && hasRoomAlong(mark->model, own.view, own.width);
    if (const auto at = mayTurn ? beside(*own.turned) : std::nullopt) return {at, true, true};

    const bool ofBars = mark && model().Get<db_rebar_s>(mark->model);  // which lie close together, and have no face to write on
    Allowed_s near = allowed;
    near.to = std::min(near.to, std::max(near.from, readable));
    if (mark && !mayStay && !ofBars && own.turned && areSideBySide(*mark, own.view, own.width)) {
        if (const auto at = around(near)) return {at};
        if (const auto at = beside(*own.turned)) return {at, true, true};
    }
    const bool staysNear = mayStay && !ofBars;
    if (const auto at = around(staysNear ? near : allowed)) return {at};
    if (ofBars) {
        const auto at =
            findRoom(shape.Width(), shape.Height(), own.tip + Vector_c{shape.x0, shape.y0, 0}, inside(own.view), texts, allowed.to);
        if (at) return {*at - Vector_c{shape.x0, shape.y0, 0}};
    }
    constexpr double farther = 45;
    const auto outside = [&](double from, double to) -> std::optional<Vector_c> {
        constexpr double right = 60, higher = 30;
        const drBox_s box = ViewMap_c(own.view).PaperBox();
        for (const double beyond : {0.0, higher}) {  // the sheet gets no higher by it, unless they would lie on each other
            Allowed_s far = allowed;
            far.from = beyond > 0 ? allowed.from : from;
            far.to = std::min(allowed.to, to);
            far.sheet = {box.min.x - beyond, box.min.y - beyond, box.max.x + right, box.max.y + beyond};
            if (const auto at = around(far)) return at;
        }
        return {};
    };
    if (mayStay && isConcrete(mark->model))  // marks of footings are long
        if (const auto at = outside(staysNear ? near.to : allowed.to, farther)) return {at};
    if (!mayStay) return {};
    const bool isFloor = isFromAbove(own.view) && state().modelLibrary->IsContourPlate(mark->model);
    constexpr double edge = 2;
    geometry::Extrema_c floor;
    const bool isNarrow =
        isFloor && extentIn(own.view, mark->model, floor) && floor.max.x - floor.min.x < (own.width + 2 * edge) * own.view.scale;
    const bool isTurned = mayTurn && (!isFloor || isNarrow);  // across the joists below it, not along them
    const Rect_s &text = isTurned ? *own.turned : own.shape, place = isFloor ? text.Grown(own.margin) : text;
    const bool hasWords = !isFloor && (isTurned || runsLikeText(mark->model, own.view));
    std::vector<Rect_s> words = hasWords ? wordsOf(*mark, own.at) : std::vector<Rect_s>();
    for (Rect_s& word : words)
        if (isTurned) word = {-word.y1, word.x0, -word.y0, word.x1};
    const auto across = room.Across(mark->model, place, words.empty() ? std::vector{place} : words, own.margin, allowed);
    if (words.empty()) words = {text};
    // In a detail the parts around it may be so large that it has no side where no other one would seem to be meant.
    const auto hasRoomOnIt = [&] {  // less than a dot
        return room.IsFree({own.tip.x + text.x0, own.tip.y + text.y0, own.tip.x + text.x1, own.tip.y + text.y1});
    };
    const bool isEnclosed = !across && (isFloor ? isNarrow : isLargerThan(1, mark->model, own.view) || !hasRoomOnIt());
    const bool isLost =
        across && !isFloor && (isApart(*across, text, mark->model, own.view) || hidesIt(*across, text, mark->model, own.view));
    if (isEnclosed || isLost || (across && ((isNarrow && !isTurned) || room.CoversMuch(*across, words)))) {
        Allowed_s far = allowed;
        far.from = std::max(allowed.from, near.to);
        far.to = std::min(allowed.to, farther);
        if (const auto at = around(far)) return {at};
        far.from = allowed.from;
        if (const auto at = room.AroundOverFew(own.tip, shape, own.leader, far)) return {at};
        if (const auto at = hasWords ? std::nullopt : outside(farther, allowed.to)) return {at};  // along its part it is read as its own
    }
    const Vector_c onIt = isFloor ? own.tip - Vector_c{(text.x0 + text.x1) / 2, (text.y0 + text.y1) / 2, 0} : own.tip;
    const Vector_c at = across.value_or(onIt);
    if (isFloor)  // narrower than its mark, as one of several covers side by side: each has a row of its own
        for (const int row : {0, -1, 1, -2, 2}) {
            const Vector_c there = at + Vector_c{0, row * 1.2 * text.Height(), 0};
            const Rect_s own{there.x + text.x0, there.y + text.y0, there.x + text.x1, there.y + text.y1};
            if (std::ranges::none_of(texts, [&own](const Rect_s& other) { return other.Touches(own); }))
                return {there, true, isTurned && across};
        }
    return {at, true, isTurned && across};  // less than a dot
}

}  // namespace drawings
