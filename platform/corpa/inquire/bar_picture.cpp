/*
 * Turns the bars of one reinforcement record into flat strokes and texts with a box around them.
 * The constructor reads the record and keeps either bars with their shapes or the two layers of a
 * mesh; Draw then takes the way for a single bar or for a mesh. Both project the points onto a
 * plane, scale them to paper and hand them to one pen, which collects the picture. The order of
 * the texts matters: an earlier one keeps its place and a later one moves away from it.
 */
#include "corpa/inquire/bar_picture.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

#include "corpa/objects/access.h"
#include "corpa/objects/bars.h"
#include "geometry/vector_math.h"

namespace model {

using geometry::Cross;
using geometry::Dot;
using geometry::Normalised;

namespace {

constexpr double degree = std::numbers::pi / 180;

// The axes have to be perpendicular and of length 1, or lengths change in the projection. As z is
// x cross y, it points at the viewer.
struct Plane_s {
    Vector_c x, y, z;
    Vector_c At(const Vector_c& p) const { return {Dot(p, x), Dot(p, y), Dot(p, z)}; }
};

// Needs two points at least. A later leg wins only when it is more than 0.1 longer, so that
// rounding doesn't choose between equal legs: of 500, 500.05 and 800 it first keeps the 500, then
// takes the 800 and returns 3.
size_t longestLeg(const std::vector<Vector_c>& points) {  // ends at this point
    size_t longest = 1;
    const auto length = [&](size_t i) { return geometry::Distance(points[i - 1], points[i]); };
    for (size_t i = 2; i < points.size(); ++i)
        if (length(i) > length(longest) + 0.1) longest = i;
    return longest;
}

// For the axes 0 to 2 the points aren't read, so drawMesh may pass none. Otherwise x runs along
// the longest leg and y to the point farthest from its line. A leg from (0,0,0) to (1000,0,0) with
// an end turned up to (1000,0,300) gives y = (0,0,1), so the short leg points up in the picture.
Plane_s planeOf(const std::vector<Vector_c>& points, int axis) {
    if (axis == 0) return {{0, 1, 0}, {0, 0, 1}, {1, 0, 0}};
    if (axis == 1) return {{1, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    if (axis == 2) return {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const size_t longest = longestLeg(points);
    const Vector_c x = Normalised(points[longest] - points[longest - 1]);
    Vector_c up;  // to where most of the bar lies
    double most = 0;
    for (const Vector_c& p : points) {
        const Vector_c from = p - points[longest], square = from - x * Dot(from, x);
        if (const double distance = geometry::Length(square); distance > most + 0.1) {
            most = distance;
            up = square;
        }
    }
    // No point lies off the line, so the bar is straight and the model's vertical serves as up.
    // The double cross product leaves the part of it that is square to the bar. That part shrinks
    // to nothing for an upright bar, hence the model's x there.
    if (most < 0.1) up = std::fabs(x.z) < 0.9 ? Cross(Cross(x, {0, 0, 1}), x) : Vector_c{1, 0, 0};
    const Vector_c y = Normalised(up - x * Dot(up, x));
    return {x, y, Cross(x, y)};
}

// Upright is a quarter turn to the left: what lay 300 along x and 100 along y comes to (-100,
// 300). A given view leaves out both this turn and the axis.
Plane_s planeOf(const std::vector<Vector_c>& points, const PictureSettings_s& settings) {
    if (settings.seenAlong)
        return {settings.seenAlong->first, settings.seenAlong->second, Cross(settings.seenAlong->first, settings.seenAlong->second)};
    const Plane_s plane = planeOf(points, settings.rotationAxis);
    return settings.isUpright ? Plane_s{-plane.y, plane.x, plane.z} : plane;
}

std::vector<Vector_c> flattened(const std::vector<Vector_c>& points, const Plane_s& plane) {
    std::vector<Vector_c> flat;
    double low = 0, high = 0;
    for (const Vector_c& p : points) {
        flat.push_back(plane.At(p - points[0]));
        low = std::min(low, flat.back().z);
        high = std::max(high, flat.back().z);
    }
    const double depth = high - low > 1 ? 0.5 : 0;
    for (Vector_c& p : flat) p = {p.x + depth * p.z * std::cos(30 * degree), p.y + depth * p.z * std::sin(30 * degree), 0};
    return flat;
}

// Refers to the settings and texts that Draw was given, so it mustn't outlive that call.
class Pen_c {
public:
    Pen_c(const PictureSettings_s& settings, const PictureTexts_s& texts) : settings(settings), texts(texts) {}

    // The arc is the height of the bulge divided by the chord, positive to the right of the way
    // from start to end. From (0,0) to (10,0) with 0.5 it is a half circle whose crown (5,-5) goes
    // into the box too, as the ends alone would cut it off.
    void Stroke(const Vector_c& from, const Vector_c& to, double arc = 0, bool isBar = true) {
        picture.strokes.push_back({from, to, arc, isBar});
        const Vector_c chord = to - from;
        picture.box.Add(from);
        picture.box.Add(to);
        if (arc != 0) picture.box.Add((from + to) / 2 + Vector_c{chord.y, -chord.x, 0} * arc);
    }

    // Beside a place, on the side to which `away` points. Hooks and angles lie close together: what stands there already isn't repeated.
    void Text(const std::string& text, const Vector_c& at, double angle, const Vector_c& away, bool isAngle = false, bool isOnce = false) {
        // Applies to angles and to texts asked for once. With a height of 2, the same text within
        // 14 isn't written again.
        const auto isSame = [&](const Picture_s::Text_s& other) {
            return other.text == text && geometry::Distance(other.position, at) < 7 * texts.height;
        };
        if (text.empty() || ((isOnce || isAngle) && std::ranges::any_of(picture.texts, isSame))) return;
        const double width = texts.widthOf(text), height = texts.height, gap = 0.4 * height;
        const Vector_c along{std::cos(angle), std::sin(angle), 0}, up{-along.y, along.x, 0};
        // As far as the side of the text that looks at the place needs
        const double reach = gap + std::fabs(Dot(away, up)) * height / 2 + std::fabs(Dot(away, along)) * width / 2;
        // The text is centred at the reach, then moved back to its lower left corner. A level text
        // 6 wide and 2 high above its place has a gap of 0.8 and a reach of 1.8, so its corner
        // lies at (-3, 0.8) from there. Without a direction, as in the middle of a hoop, it is
        // centred on the place itself.
        Vector_c corner = at + away * reach - along * (width / 2) - up * (height / 2);
        // Upright box around the text, so for a slanted one it is larger than the text.
        const auto boxAt = [&](const Vector_c& from) {
            geometry::Extrema_c box;
            for (const Vector_c& p : {from, from + along * width, from + up * height, from + along * width + up * height}) box.Add(p);
            return box;
        };
        // Compares with earlier texts alone, not with strokes. Boxes that merely touch don't count
        // as overlapping.
        const auto isTaken = [&](const Vector_c& from) {
            const geometry::Extrema_c box = boxAt(from);
            return std::ranges::any_of(textBoxes, [&](const geometry::Extrema_c& other) {
                return box.min.x < other.max.x && other.min.x < box.max.x && box.min.y < other.max.y && other.min.y < box.max.y;
            });
        };
        constexpr int mostSteps = 8;  // a hook's length beside that of the side on which it lies
        // Half a height for each step, so at most four heights in all. After that the text stays
        // where it is, even over another; the limit also ends the loop where there is no direction
        // to move in.
        for (int step = 0; step < mostSteps && isTaken(corner); ++step) corner += away * (height / 2);
        textBoxes.push_back(boxAt(corner));
        picture.texts.push_back({corner, angle, text});
        // Only a frame needs the margin, and with it the picture's box grows, so that the frame
        // isn't cut off. A frame goes before an underline where both are set.
        const double margin = isAngle && texts.isAngleFramed ? gap / 2 : 0;
        const auto place = [&](double x, double y) { return corner + along * x + up * y; };
        const Vector_c corners[] = {place(-margin, -margin), place(width + margin, -margin), place(width + margin, height + margin),
                                    place(-margin, height + margin)};
        for (const Vector_c& p : corners) picture.box.Add(p);
        if (isAngle && texts.isAngleFramed)
            for (int i = 0; i < 4; ++i) Stroke(corners[i], corners[(i + 1) % 4], 0, false);
        else if (isAngle && texts.isAngleUnderlined)
            Stroke(place(0, -gap / 2), place(width, -gap / 2), 0, false);
    }

    // The point `inside` tells which side to avoid. A leg that runs to the left has 180 degrees
    // and is turned to 0; one that runs down has -90 and is turned to 90, like one that runs up.
    // The limits lie a degree beyond upright, so that legs a little out of plumb still read the
    // same way.
    void LegText(const std::string& text, const Vector_c& a, const Vector_c& b, const Vector_c& inside) {
        const Vector_c along = Normalised(b - a);
        double angle = std::atan2(along.y, along.x);
        if (angle > 91 * degree) angle -= std::numbers::pi;  // to be read from below or from the right
        if (angle <= -89 * degree) angle += std::numbers::pi;
        Vector_c away{-std::sin(angle), std::cos(angle), 0};
        // Where the point lies on the leg's own line, as with a straight bar, the small tolerance
        // keeps the text above it.
        if (Dot((a + b) / 2 - inside, away) < -0.01) away = -away;
        Text(text, (a + b) / 2, angle, away);
    }

    // The sum turns the direction by 45 degrees and makes it 1.41 long. With 0.35 to each side,
    // the mark becomes about as long as the text is high.
    void EndMark(const Vector_c& end, const Vector_c& next) {
        const Vector_c along = Normalised(next - end), slant = Vector_c{along.x - along.y, along.x + along.y, 0} * (0.35 * texts.height);
        Stroke(end - slant, end + slant, 0, false);
    }

    const PictureSettings_s& settings;
    const PictureTexts_s& texts;
    Picture_s picture;

private:
    std::vector<geometry::Extrema_c> textBoxes;
};

// Centre of the box, not the mean of the points, so closely set points don't pull it to their
// side.
Vector_c middleOf(const std::vector<Vector_c>& points) {
    geometry::Extrema_c box;
    for (const Vector_c& p : points) box.Add(p);
    return (box.min + box.max) / 2;
}

// Asks for the smallest and largest value in the group; a measure that isn't there counts as 0.
// The texts are compared, not the numbers, so a difference lost in rounding gives "250" and not
// "250-250", while a real one gives "250-400".
std::string measureOf(const std::vector<bendra::BarShape_s>& shapes, const std::string& name, const PictureTexts_s& texts,
                      bool byRules = false) {
    const std::string least = texts.lengthOf(bendra::EvaluateGroup(shapes, "MIN_" + name, byRules).value_or(0)),
                      most = texts.lengthOf(bendra::EvaluateGroup(shapes, "MAX_" + name, byRules).value_or(0));
    return least == most ? least : least + '-' + most;
}

// Where the rules of lists measure a hook by what the bar needs for it beyond its side, that is the figure for whoever bends it. The name
// of that measure; empty: the hook is measured as all sides are.
std::string measureOfHook(const std::vector<bendra::BarShape_s>& shapes, double straight, double angle, double radius) {
    // The bend is measured along the bar's centre line, then what the side already includes is
    // taken off. A straight end of 100 after 180 degrees with radius 20 and diameter 10 needs 100
    // + 78.5 - 20 - 10 = 148.5.
    constexpr double same = 0.5;
    const double diameter = shapes.front().diameter, beyondSide = straight + angle * degree * (radius + diameter / 2) - radius - diameter;
    std::string found;
    bool areOwnRules = false;
    for (char letter = 'A'; letter <= 'K'; ++letter) {
        const std::string name = std::string("DIM_") + letter;
        const double listed = bendra::EvaluateGroup({&shapes.front(), 1}, name).value_or(0);
        // The loop goes on after a match, since the rules may show in a later letter. If no
        // measure differs with and without them, a match is mere chance and is dropped at the end.
        areOwnRules = areOwnRules || std::fabs(listed - bendra::EvaluateGroup({&shapes.front(), 1}, name, false).value_or(0)) > same;
        if (found.empty() && std::fabs(listed - beyondSide) < same) found = name;
    }
    return areOwnRules ? found : "";
}

// A hoop by its diameter and the lap of its ends, another arc by its length and radius.
void measureArc(Pen_c& pen, const std::vector<Vector_c>& corners, const std::vector<bendra::BarShape_s>& arcs) {
    const std::string first = measureOf(arcs, "DIM_A", pen.texts);
    // A turn of more than 359 degrees is taken as a hoop; its lap is told only when it is longer
    // than 1.
    if (std::fabs(arcs[0].angles[0]) > 359) {
        const Vector_c middle = middleOf(corners);
        pen.Text("Ø" + first, middle, 0, {});
        if (bendra::EvaluateGroup(arcs, "MAX_DIM_B", false).value_or(0) > 1)
            pen.Text(measureOf(arcs, "DIM_B", pen.texts), corners[0], 0, Normalised(corners[0] - middle));
    } else {
        // The middle of the arc: with five corners the third one, with four the point between the
        // second and the third. The length goes outside of it, the radius to the inner side of the
        // chord.
        const Vector_c chord = (corners.front() + corners.back()) / 2,
                       top = (corners[(corners.size() - 1) / 2] + corners[corners.size() / 2]) / 2, outward = Normalised(top - chord);
        pen.Text(first, top, 0, outward);
        pen.Text("R" + pen.texts.lengthOf(arcs[0].radii[0]), chord, 0, -outward);
    }
}

// Seen along its axis: its diameter, how many turns it has, and how far each climbs.
void drawSpiral(Pen_c& pen, const std::vector<bendra::BarShape_s>& spirals) {
    // Drawn around the origin as two half circles, with the radius to the bar's centre line. One
    // scale serves both directions, so the circle stays round. The turns come from the first
    // spiral: 1800 degrees and a climb of 150 give "5 x 150".
    const bendra::BarShape_s& first = spirals.front();
    const Vector_c side{(first.radii[0] + first.diameter / 2) * pen.settings.scale[0], 0, 0};
    constexpr double halfCircle = 0.5;
    pen.Stroke(-side, side, halfCircle);
    pen.Stroke(side, -side, halfCircle);
    if (!pen.settings.dimensions) return;
    pen.Text("Ø" + measureOf(spirals, "DIM_A", pen.texts), {}, 0, {});
    pen.Text(std::to_string(std::lround(first.angles[0] / 360)) + " x " + measureOf(spirals, "DIM_B", pen.texts), {0, -side.x, 0}, 0,
             {0, -1, 0});
}

void drawBar(Pen_c& pen, const std::vector<reinforcement::Bar_s>& bars, const std::vector<bendra::BarShape_s>& shapes) {
    std::vector<bendra::BarShape_s> arcs;
    // These second shapes decide whether the bars are spirals or arcs and give the measures of
    // hooks and arcs. The legs, angles and radii of an ordinary bar come from `shapes`. Hooks are
    // copied over from there, as the points don't tell of them.
    for (const reinforcement::Bar_s& one : bars) {
        bendra::BarShape_s& arc = arcs.emplace_back(bendra::MakeBarShape(one.points, one.radii, one.diameter, 0));
        arc.startHook = shapes.front().startHook;
        arc.endHook = shapes.front().endHook;
    }
    if (arcs.front().rise > 0) return drawSpiral(pen, arcs);
    const reinforcement::Bar_s& bar = bars.front();
    const bendra::BarShape_s& shape = shapes.front();
    const PictureSettings_s& settings = pen.settings;
    std::vector<Vector_c> points = flattened(bar.points, planeOf(bar.points, settings));
    // At least one, as the constructor drops bars with fewer than two points.
    const size_t legs = points.size() - 1;

    double longest = 0;
    for (size_t i = 0; i < legs; ++i) longest = std::max(longest, geometry::Distance(points[i], points[i + 1]));
    // Recognised by a straight part shorter than 1, second from an end that has a hook: of five
    // legs, the second or the fourth.
    const auto isBend = [&](size_t leg) {  // one of the two bends of a hook follows the other
        return shape.legs[leg] < 1 && ((leg == 1 && shape.startHook) || (leg + 2 == legs && shape.endHook));
    };
    const auto isShort = [&](size_t leg) { return geometry::Distance(points[leg], points[leg + 1]) < longest / 3; };
    // The angle with index i lies between leg i and leg i + 1, so the last leg looks one back. An
    // end leg that the record doesn't call a hook still counts as one if it turns by more than 91
    // degrees and is shorter than a third of the longest.
    const auto isHook = [&](size_t leg) {  // that turns back beside its neighbour
        const bool isEnd = legs > 2 && (leg == 0 || leg + 1 == legs), isMeant = leg ? shape.endHook : shape.startHook;
        return isEnd && std::fabs(shape.angles[leg ? leg - 1 : 0]) > 91 && (isMeant || isShort(leg));
    };
    constexpr size_t mostLegs = 11;  // that the measures have letters for
    std::vector<std::string> lengths(legs);
    for (size_t i = 0; settings.dimensions && i < std::min(legs, mostLegs); ++i) {
        // Gets no figure, yet its letter is used up, since the letters follow the index of the
        // leg.
        if (isBend(i)) continue;
        lengths[i] = measureOf(shapes, std::string("DIM_") + char('A' + i), pen.texts);
        const bool isStart = i == 0;
        if (legs < 2 || (!isStart && i + 1 < legs)) continue;
        // With five legs, the last leg has bend 3 and next 3. If that leg only joins two bends,
        // the angle before it, 2, is added: two turns of 90 degrees make a hook of 180.
        const size_t bend = isStart ? 0 : legs - 2, next = isStart ? 1 : legs - 2;  // the one beside it, and the side that follows
        double angle = std::fabs(shape.angles[bend]);
        if (legs > 2 && isBend(next)) angle += std::fabs(shape.angles[isStart ? 1 : legs - 3]);
        const std::string hook = angle > 91 ? measureOfHook(arcs, shape.legs[i], angle, shape.radii[bend]) : "";
        if (!hook.empty()) lengths[i] = measureOf(arcs, hook, pen.texts, true);
    }

    // One factor for each leg; 1 leaves it as it is. The bends below use the factors too.
    std::vector<double> grown(legs, 1);
    std::vector<Vector_c> corners{{}};
    for (size_t i = 0; i < legs; ++i) {
        const Vector_c leg = points[i + 1] - points[i];
        // A hook's figure stands beside its end and not along it, so it asks for no length.
        const double length = geometry::Length(leg), toRead = isHook(i) || lengths[i].empty() ? 0 : 1.3 * pen.texts.widthOf(lengths[i]);
        // With a longest leg of 1000, a bend gets at least 80, a hook 150 and another leg 250. A
        // text 5 wide asks for 6.5 on paper, which at a scale of 0.01 is 650 of the bar, so a leg
        // of 200 grows by 3.25.
        const double least = std::max(longest * (isBend(i) ? 0.08 : isHook(i) ? 0.15 : 0.25), toRead / settings.scale[0]);
        if (settings.exaggeration && length > 0 && length < least) grown[i] = least / length;
        // Added to the corner before, so a leg that grows moves all that follows and the
        // directions stay.
        corners.push_back(corners.back() + Vector_c{leg.x * settings.scale[0], leg.y * settings.scale[1], 0} * grown[i]);
    }

    Vector_c from = corners[0];
    for (size_t i = 1; i < legs; ++i) {
        const Vector_c in = corners[i] - corners[i - 1], out = corners[i + 1] - corners[i];
        // Positive for a turn to the left.
        const double turn = std::atan2(in.x * out.y - in.y * out.x, Dot(in, out));
        // Grows with the longer drawn of its two legs, so that the bend keeps its looks beside it.
        const double radius = (shape.radii[i - 1] + bar.diameter / 2) * settings.scale[0] * std::max(grown[i - 1], grown[i]);
        // Distance from the corner to where the arc starts. The turn is capped at 3 radians,
        // because the tangent runs off to infinity at a full reversal. A leg between two bends
        // gives each of them half its length, so that their arcs don't overlap; an end leg gives
        // all of it.
        const double tangent = std::min({radius * std::tan(std::min(std::fabs(turn), 3.0) / 2), geometry::Length(in) / (i > 1 ? 2 : 1),
                                         geometry::Length(out) / (i + 1 < legs ? 2 : 1)});
        const Vector_c begin = corners[i] - Normalised(in) * tangent, end = corners[i] + Normalised(out) * tangent;
        pen.Stroke(from, begin);
        // Height over chord of an arc through this turn: 0.207 for 90 degrees. A left turn makes
        // it positive, so it bulges to the right, towards the corner.
        pen.Stroke(begin, end, std::tan(turn / 4) / 2);
        from = end;
    }
    pen.Stroke(from, corners[legs]);
    if (settings.endMark) {
        pen.EndMark(corners[0], corners[1]);
        pen.EndMark(corners[legs], corners[legs - 1]);
    }

    // Every bar of the group has to be an arc. Its short chords aren't legs with a figure each, so
    // the texts below are left out.
    if (std::ranges::all_of(arcs, bendra::IsArc)) {
        if (settings.dimensions) measureArc(pen, corners, arcs);
        return;
    }

    const auto [tightest, widest] = std::ranges::minmax_element(shape.radii);
    // The number of legs is tested before the two iterators are read, which need at least one
    // radius.
    const bool hasSeveralRadii = settings.bendingRadius == PictureSettings_s::WhereTheyDiffer && legs > 1 && *widest - *tightest > 0.1;
    const Vector_c middle = middleOf(corners);
    // Without dimensions the lengths are empty and Text drops them. The first and last leg keep
    // their figures away from the neighbouring leg, the others from the middle of the bar.
    for (size_t i = 0; i < legs; ++i) {
        // For a hook, the tip is the free end and the bend is the corner where it joins the bar.
        const Vector_c &tip = corners[i ? i + 1 : 0], &bend = corners[i ? i : 1];
        if (isHook(i))  // in a small stirrup its figure has no room
            pen.Text(lengths[i], isShort(i) ? tip : bend, 0, Normalised(isShort(i) ? tip - bend : bend - tip), false, true);
        else
            pen.LegText(lengths[i], corners[i], corners[i + 1],
                        legs == 1       ? middle
                        : i == 0        ? corners[2]
                        : i + 1 == legs ? corners[i - 1]
                                        : middle);
    }
    for (size_t i = 1; i < legs; ++i) {
        const Vector_c in = Normalised(corners[i] - corners[i - 1]), out = Normalised(corners[i + 1] - corners[i]);
        // Points out of the bend: coming along (1,0) and leaving along (0,1), it is (0.7,-0.7).
        const Vector_c outward = Normalised(in - out);
        const double angle = std::fabs(shape.angles[i - 1]);
        const bool isPartOfHook = isBend(i - 1) || isBend(i);
        const std::string radius = "R" + pen.texts.lengthOf(shape.radii[i - 1]);
        // Compared with the bend just before: radii of 100, 100 and 50 are told as R100 and R50.
        const bool isNext = i > 1 && std::fabs(shape.radii[i - 1] - shape.radii[i - 2]) < 0.1;  // told once for bends that are alike
        std::string bend;
        if (settings.bendingAngle && !isPartOfHook && std::fabs(angle - 90) > 0.5 && angle > 0.5)
            bend = std::to_string(std::lround(angle)) + "\xc2\xb0";
        // Where radii differ, the radius joins the angle in one text outside the bend. With the
        // setting 1 it stands alone on the inner side.
        if (hasSeveralRadii && !isNext) bend += (bend.empty() ? "" : " ") + radius;
        if (!bend.empty()) pen.Text(bend, corners[i], 0, outward, true);
        if (settings.bendingRadius == 1 && !isNext) pen.Text(radius, corners[i], 0, -outward);
    }
}

void drawMesh(Pen_c& pen, const std::vector<reinforcement::Bar_s>& bars, const std::vector<reinforcement::Bar_s>& cross) {
    const PictureSettings_s& settings = pen.settings;
    // The part of the cross wire that runs along the first bar is taken off, so y is square to x
    // even where the wires cross at a slant.
    const Vector_c origin = bars[0].points[0], x = Normalised(bars[0].points[1] - origin), along = cross[0].points[1] - cross[0].points[0];
    const Vector_c y = Normalised(along - x * Dot(along, x));
    const bool isOnAxes = settings.seenAlong || (settings.rotationAxis >= 0 && settings.rotationAxis <= 2);
    const Plane_s plane = isOnAxes ? planeOf({}, settings) : settings.isUpright ? Plane_s{-y, x, Cross(x, y)} : Plane_s{x, y, Cross(x, y)};
    // Collects the size before scaling, for the figures, while `place` returns points on paper.
    geometry::Extrema_c size;
    const auto place = [&](const Vector_c& p) {
        const Vector_c flat = plane.At(p - origin);
        size.Add(Vector_c{flat.x, flat.y, 0});
        return Vector_c{flat.x * settings.scale[0], flat.y * settings.scale[1], 0};
    };
    for (const auto* wires : {&bars, &cross}) {
        const Vector_c way = Normalised(place(wires->front().points[1]) - place(wires->front().points[0]));
        // Distance of the wire from the origin, across the direction of its layer.
        const auto offsetOf = [&](const reinforcement::Bar_s& wire) { return Cross(way, place(wire.points[0])).z; };
        const double last = offsetOf(wires->back());
        double drawn = offsetOf(wires->front());
        for (const reinforcement::Bar_s& wire : *wires) {
            constexpr double same = 1e-3, apart = 1;  // millimetres on paper: closer wires would be one dark area
            const double offset = offsetOf(wire), before = std::fabs(offset - drawn), behind = std::fabs(last - offset);
            // The first and last wire are drawn, as are those in line with the one drawn last. At
            // 0.6 apart, wires at 0, 0.6, 1.2, 1.8 and 2.4 leave 0, 1.2 and 2.4: the second is too
            // close to the first and the fourth to the third.
            const bool isDrawn = before < same || behind < same || std::min(before, behind) >= apart - same;
            if (isDrawn) drawn = offset;
            for (size_t i = 1; i < wire.points.size(); ++i) {
                const Vector_c from = place(wire.points[i - 1]), to = place(wire.points[i]);
                if (isDrawn) pen.Stroke(from, to, 0, false);
                // Wires that are left out still count for the box.
                pen.picture.box.Add(from);
                pen.picture.box.Add(to);
            }
        }
    }
    if (!settings.dimensions || size.IsEmpty()) return;
    // A copy, since each text makes the pen's own box larger and would move the second figure.
    const geometry::Extrema_c box = pen.picture.box;
    const Vector_c middle = (box.min + box.max) / 2;
    pen.LegText(pen.texts.lengthOf(size.max.x - size.min.x), box.min, {box.max.x, box.min.y, 0}, middle);
    pen.LegText(pen.texts.lengthOf(size.max.y - size.min.y), box.min, {box.min.x, box.max.y, 0}, middle);
}

}  // namespace

// Without a record all lists stay empty, IsEmpty is true and Draw gives an empty picture.
BarPicture_c::BarPicture_c(int id, int bar) {
    const auto* record = objects::read<db_rebar_s>(id);
    if (!record) return;
    objects::Bars_s made = objects::MakeBars(*record);
    const auto isLine = [](const reinforcement::Bar_s& one) { return one.points.size() > 1; };
    // The drawing reads the first two points of a bar without asking, so shorter ones have to go
    // here.
    std::erase_if(made.longitudinal, std::not_fn(isLine));
    std::erase_if(made.cross, std::not_fn(isLine));
    const auto bent = std::ranges::find_if(made.longitudinal, [](const auto& one) { return one.points.size() > 2; });
    if (!made.cross.empty() && bent != made.longitudinal.end()) {  // a bent mesh shows how it is bent
        bars = {*bent};
    } else {
        bars = std::move(made.longitudinal);
        cross = std::move(made.cross);
    }
    // Counts from 1, in what was kept above: of three bars, 2 takes the second and 4 leaves none.
    // 0 keeps the whole group, whose lengths may then appear as ranges.
    if (bar > 0) bars = size_t(bar) <= bars.size() ? std::vector{bars[size_t(bar) - 1]} : std::vector<reinforcement::Bar_s>();
    if (cross.empty())
        for (const reinforcement::Bar_s& one : bars) {
            // One shape for each bar in the same order. drawBar relies on it, and Draw calls it
            // only when there are no cross wires.
            bendra::BarShape_s& shape = shapes.emplace_back(bendra::MakeBarShape(one.points, one.radii, one.diameter, 0, false));
            shape.startHook = record->startHook.shape != 0;
            shape.endHook = record->endHook.shape != 0;
        }
}

Picture_s BarPicture_c::Draw(const PictureSettings_s& settings, const PictureTexts_s& texts) const {
    Pen_c pen(settings, texts);
    // Has to come before drawing, as both ways read the first bar.
    if (bars.empty()) return {};
    if (cross.empty())
        drawBar(pen, bars, shapes);
    else
        drawMesh(pen, bars, cross);
    return std::move(pen.picture);
}

}  // namespace model
