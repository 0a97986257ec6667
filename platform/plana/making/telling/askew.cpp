// Plates and bars that stand askew on the main part.

#include "plana/making/telling/gatherer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/making/along_arc.h"
#include "plana/making/axis.h"
#include "plana/making/making.h"
#include "plana/making/ring.h"
#include "plana/making/what_to_dimension.h"
#include "plana/outdated.h"
#include "plana/state.h"
#include "plana/view_map.h"

using geometry::Dot;
using geometry::Extrema_c;

namespace drawings {

// Turns bars and plates that lean in the view into angles and skewed lines of dimensions. Bars get
// an angle from the level through TellAngle; plates get one from level or upright, whichever is
// nearer, through TellAngleAtFoot. GatherAskew reduces a plate to its two ends, adds its holes,
// and for one at an end goes on to its slant and the cuts of the main part. IsRepeated keeps what
// was told in askewPlates, so the order in which plates come decides which of a row is
// dimensioned.
std::vector<Feature_s> Gatherer_c::WorkPoints() const { return EndsOf(parts.front()); }

// The arms are ordered so that the turn from the first to the second is counterclockwise. From (0,
// 0) to (-300, 300) way is -1 and the product -300, so the slanted arm at 135 degrees comes before
// the level one at 180.
void Gatherer_c::TellAngle(const Feature_s& from, const Feature_s& to) {
    const double length = std::min(geometry::Distance(from.point, to.point), farthestArc * view.scale);
    const double way = to.point.x < from.point.x - same ? -1 : 1;
    const Feature_s along{parts.front(), 0, from.point + Vector_c{way * length, 0, 0}};
    const bool isLeftTurn = (to.point.y - from.point.y) * way > 0;
    AddAngle({{isLeftTurn ? along : to, isLeftTurn ? to : along, from}, {}, {}, length / view.scale, true});
}

// An end that featureAt does not give is left out, so a lone entry may be either one: its word
// tells which.
std::vector<Feature_s> Gatherer_c::EndsOf(int part) const {
    std::vector<Feature_s> ends;
    for (const int word : {WORK_START, WORK_END})
        if (const auto at = featureAt(part, word, view)) ends.push_back({part, word, *at});
    return ends;
}

bool Gatherer_c::IsBarAskew(int part) const {
    const std::vector<Feature_s> ends = EndsOf(part);
    if (ends.size() < 2 || normalOf(part, view.system) || isAlongArc(part)) return false;
    const Vector_c way = ends[1].point - ends[0].point, along = geometry::Normalised(way);
    const bool isSeenFromItsEnd = std::hypot(way.x, way.y) < 1;
    // It must lean against both axes yet stay nearly in the plane of the view, as a bar that also
    // runs in depth shows a distorted angle.
    return !isSeenFromItsEnd && std::min(std::abs(along.x), std::abs(along.y)) > askew && std::abs(along.z) < askew;
}

// As the fin plate on a raking column for a beam that comes from aside.
bool Gatherer_c::IsAskewOnTube(const Vector_c& normal) const {
    return std::min({std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)}) > askew && isRoundBar(parts.front());
}

int Gatherer_c::SideOf(const Extrema_c& box) const {
    constexpr int above = 2, below = 3;
    // Sums of the bounds compare the middles without halving: in a main part from 0 to 300, a box
    // from 200 to 260 gives 460 against 300 and goes above. Equal middles go below.
    return box.min.y + box.max.y > main.min.y + main.max.y ? above : below;
}

// Each plate of a line is tested by its own extent, so a chain may fill a gap: 150 to 300 fits
// between plates at 0 to 100 and 400 to 500. Touching is no overlap. The chain needs at least one
// point for minmax.
void Gatherer_c::PutClear(const Chain_s& one, std::vector<Chain_s>& lines) {
    const auto at = [](const Feature_s& f) { return f.point.x; };
    const auto [first, last] = std::ranges::minmax(one.points, {}, at);
    const auto isClear = [&, from = first.point.x, to = last.point.x](const Chain_s& line) {
        std::map<int, Extrema_c> plates;
        for (const Feature_s& f : line.points) plates[f.object].Add(f.point);
        return line.side == one.side &&
               std::ranges::none_of(plates, [&](const auto& plate) { return plate.second.min.x < to && plate.second.max.x > from; });
    };
    if (const auto line = std::ranges::find_if(lines, isClear); line != lines.end())
        std::ranges::copy(one.points, std::back_inserter(line->points));
    else
        lines.push_back(one);
}

// Of one that stands on the main part and ends in the air. What holds both ends of others tells how they lie.
void Gatherer_c::TellSlantOfBar(int part) {
    const auto isAlike = [this](const drView_s& other) { return LooksAlong(other) && !cutsOut(other) ? 0 : unseen; };
    if (state().modelLibrary->IsPolybeam(part) || state().modelLibrary->IsConcrete(part) || !isBestView(view, isAlike)) return;
    // The reference line is held against boxes taken in view.system, so it has to be read in that
    // system.
    const geometry::SystemScope scope(systemOf(view.system));
    const std::vector<Vector_c> line = state().modelLibrary->GetReferenceLine(part);
    if (line.size() != 2 || std::abs(line[0].z - line[1].z) > 1) return;  // another view shows its angle
    // The bar itself is left out, as its own ends would lie in its box.
    const auto isAt = [&](int other, const Vector_c& end) {
        Extrema_c box;
        constexpr double near = 20;
        if (other == part || !extentIn(view.system, other, box)) return false;
        box.Grow(near);
        return std::ranges::all_of(std::array{X, Y, &Vector_c::z},
                                   [&](Axis_t axis) { return end.*axis > box.min.*axis && end.*axis < box.max.*axis; });
    };
    const std::vector<Feature_s> ends = EndsOf(part);
    // If the start is not at the main part, the other end is only assumed to be the foot; the next
    // test proves it. The main part is among parts, so a bar with both ends on it gets no angle.
    const size_t foot = isAt(parts.front(), line[0]) ? 0 : 1, tip = 1 - foot;
    if (isAt(parts.front(), line[foot]) && std::ranges::none_of(parts, [&](int other) { return isAt(other, line[tip]); }))
        TellAngle(ends[foot], ends[tip]);
}

// Of a row of equal plates the first one tells where their holes are.
bool Gatherer_c::IsRepeated(int plate, double height) {
    constexpr double level = 5;
    const std::string mark = all().GetPositionText(plate, 2);
    const auto isLike = [&](const auto& told) { return told.first == mark && std::abs(told.second - height) < level; };
    if (!mark.empty() && std::ranges::any_of(askewPlates, isLike)) return true;
    // Asking also records, so a second call for the same marked plate would find itself. Repeats
    // are not recorded: of equal plates at 0, 4 and 8 the one at 4 is dropped, but the one at 8 is
    // too far from 0 and is told.
    askewPlates.emplace_back(mark, height);
    return false;
}

static Vector_c mainWayOf(const Vector_c& way) {  // level or upright
    return std::abs(way.x) > std::abs(way.y) ? Vector_c{way.x > 0 ? 1.0 : -1.0, 0, 0} : Vector_c{0, way.y > 0 ? 1.0 : -1.0, 0};
}

// A tip 30 aside and 400 above its foot is measured from the upright. The cross product is then
// negative, so the tip comes first and the turn stays counterclockwise.
void Gatherer_c::TellAngleAtFoot(const Feature_s& foot, const Feature_s& tip) {
    constexpr double beyond = 5;  // on paper
    const Vector_c way = tip.point - foot.point;
    const double length = std::min(std::hypot(way.x, way.y), farthestArc * view.scale);
    const Feature_s square{parts.front(), 0, foot.point + mainWayOf(way) * length};
    const bool isLeftTurn = geometry::Cross(square.point - foot.point, way).z > 0;
    AddAngle({{isLeftTurn ? square : tip, isLeftTurn ? tip : square, foot}, {}, {}, length / view.scale + beyond, true});
}

// Its holes tell where it stands.
void Gatherer_c::TellAngleRoundTube(int plate) {
    const auto seesItAlike = [this](const drView_s& other) { return LooksAlong(other) && !cutsOut(other) ? 0 : unseen; };
    const auto foot = traceAt(plate, TRACE_FOOT, view), tip = traceAt(plate, TRACE_TIP, view);
    if (foot && tip && isBestView(view, seesItAlike)) TellAngleAtFoot({plate, TRACE_FOOT, *foot}, {plate, TRACE_TIP, *tip});
}

// Who welds a plate on sets it by the place of its foot on the face, and by the angle at which it stands there.
void Gatherer_c::TellSlant(const Feature_s& low, const Feature_s& high) {
    const Vector_c middle = (main.min + main.max) / 2;
    const auto isNearer = [&](const Feature_s& a, const Feature_s& b) {
        return std::hypot(a.point.x - middle.x, a.point.y - middle.y) < std::hypot(b.point.x - middle.x, b.point.y - middle.y);
    };
    // Here foot has to stay a reference: tip is found by comparing its address with that of low,
    // and a copy would make tip low every time.
    const Feature_s &foot = isNearer(low, high) ? low : high, &tip = &foot == &low ? high : low;
    TellAngleAtFoot(foot, tip);
    const Vector_c way = tip.point - foot.point, out = mainWayOf(way);
    const bool isAside = out.x != 0;
    const bool isRight = out.x > 0, isTop = out.y > 0;
    // The two corners bound the face from which the plate leans out, with the foot between them:
    // for a plate to the right, the lower and upper right corners of the main box.
    AddSkewed({{cornerOf(parts.front(), main, isAside && isRight, !isAside && isTop), foot,
                cornerOf(parts.front(), main, !isAside || isRight, isAside || isTop)},
               isAside ? Vector_c{0, 1, 0} : Vector_c{1, 0, 0},
               out * -1.0});
}

// A plate that the view sees from its edge, but not upright: along it lie its holes, and at an end how far it stands out over the main
// part.
void Gatherer_c::GatherAskew(int plate, const Vector_c& normal, bool isAtEnd) {
    const Vector_c along{-normal.y, normal.x, 0};
    const auto place = [&](const Feature_s& f) { return Dot(f.point, along); };
    std::vector<Feature_s> ends = featuresOf(plate, view), corners;
    std::erase_if(ends, [](const Feature_s& f) {
        return f.word != WORK_START && f.word != WORK_END && (f.word < FIRST_PLATE_CORNER || f.word >= FIRST_BOLT);
    });
    if (!IsSeenEdgeOn(plate) || ends.size() < 2) return;
    const auto length = [&] {
        const auto [first, last] = std::ranges::minmax(ends, {}, place);
        return place(last) - place(first);
    };
    if (length() < 1) {  // its reference line is seen as a point: by the corners of its outer face
        // Taken before ends is cleared, and signed: with the plate at -40 from the middle, corners
        // at -45 and -35 weigh 1800 and 1400, so the outer pair sorts first on either side.
        const double away = Dot(ends.front().point - (main.min + main.max) / 2, normal);
        ends.clear();
        for (int word = TURNED_CORNER; word < TURNED_CORNER + 4; ++word)
            if (const auto corner = featureAt(plate, word, view)) ends.push_back({plate, word, *corner});
        if (ends.size() < 4) return;
        std::ranges::sort(ends, std::greater(), [&](const Feature_s& f) { return Dot(f.point, normal) * away; });
        ends.resize(2);
    }
    // Measured again, since ends may now hold corners, and these can fall together as well.
    if (length() < 1) return;
    const auto [low, high] = std::ranges::minmax(ends, {}, place);
    // Here minmax gave copies, so low and high outlive the list that is replaced.
    ends = {low, high};
    const Vector_c out = normal * (Dot(low.point - (main.min + main.max) / 2, normal) > 0 ? 1 : -1);
    // Starting with the two ends lets a longer list mean that holes were found. With the setting
    // off, bolts is empty and no group matches.
    std::vector<Feature_s> holes = ends;
    const Ids_t bolts = settings.screw_sec_internal ? state().modelLibrary->GetBolts(plate) : Ids_t();
    for (const Holes_s& group : holesOf({plate}, view.system))
        if (std::ranges::count(bolts, group.bolts)) std::ranges::copy(group.centres, std::back_inserter(holes));
    // The order of the tests matters because IsRepeated records: plates without holes, and those
    // at an end, are not entered from here.
    if (holes.size() > ends.size() && (isAtEnd || !IsRepeated(plate, (low.point.y + high.point.y) / 2)))
        AddSkewed({.points = holes, .along = along, .out = out, .mayTurn = true});
    if (!isAtEnd) return;
    if (IsSeenAlongMain()) TellSlant(low, high);
    constexpr double near = 50;  // its thickness, and where in it the reference line lies
    for (const Cut_s& cut : cutsOf(parts.front(), view.system))
        for (const Feature_s& corner : cut.corners)
            if (std::abs(Dot(corner.point - low.point, normal)) < near) corners.push_back(corner);
    if (corners.empty()) return;
    const auto [first, last] = std::ranges::minmax(corners, {}, place);
    // The plate's ends and the outermost cut corners share one line, whose outer pieces tell how
    // far one stands out over the other. If there are holes, their line was already added with the
    // same out, hence 16 in place of 8.
    AddSkewed({{low, high, first, last}, along, out, holes.size() > ends.size() ? 16.0 : 8.0});
}

}  // namespace drawings
