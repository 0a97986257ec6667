/*
 * Draws straight, angular, radial and curved dimensions on paper, and writes the numbers for them.
 * drawDimension picks the kind; the straight ones are the hard part, because the dimensions of a
 * chain share their room. For these the set is first grouped into links of equal neighbours, then
 * the figures of the whole chain are placed together, and at last one dimension draws its own
 * share of the result. Since each member asks for the same chain, the last links and the last
 * figures are kept under keys that name the revision, until forgetChain drops them. Lengths pass
 * through FormatDimension, which scales, rounds and trims them before PresentNumber puts in
 * separators.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>
#include <optional>
#include <span>
#include <tuple>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "corpa/records/rebar.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "plana/arcs.h"
#include "plana/contents.h"
#include "plana/dimension_line.h"
#include "plana/making/alike.h"
#include "plana/making/along_arc.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/making/turn_count.h"
#include "plana/making/unfolded.h"
#include "plana/state.h"
#include "plana/trees/tree.h"

using geometry::Dot;
using geometry::Normalised;

namespace drawings {

namespace {

// The options are read whenever one of these is made, and negative values count as 0. With factors
// of 1 the line begins 1 away from its point, goes 1.5 beyond the dimension line, and a shortened
// one is 4 long.
struct ExtensionLine_s {                                                                                   // on paper
    double gap = std::max(doubleOption("QZ_DIMENSION_EXTENSION_LINE_ORIGIN_OFFSET", 1), 0.0);              // beside its point
    double overshoot = 1.5 * std::max(doubleOption("QZ_DIMENSION_EXTENSION_LINE_AWAY_FACTOR", 1), 0.0);    // beyond the line
    double shortLength = 4 * std::max(doubleOption("QZ_DIMENSION_EXTENSION_LINE_TOWARD_FACTOR", 1), 0.0);  // before it
};

// Units: 0 the environment's (millimetres, or feet and inches), 1 mm, 2 cm, 3 m, 4 feet and inches, 5 inches, 6 feet. Precision: decimals +
// 1; of inches 1 a half, 2 a quarter … 5 a thirty-second.
constexpr int feetAndInches = 4;
// Millimetres in one unit, by the number of the unit. Entry 4 holds an inch and not a foot,
// because feet and inches are counted in parts of an inch.
constexpr double sizeOfUnit[] = {1, 1, 10, 1000, 25.4, 25.4, 304.8};
// Settles unit 0 by the environment, so that it comes out as 1 or 4. Other numbers are kept within
// the table above, which is indexed with the result.
int unitsOf(const drDimension_s& d) {
    if (d.units == 0) return boolOption("QZ_IMPERIAL") ? feetAndInches : 1;
    return std::clamp(static_cast<int>(d.units), 0, 6);
}
// A precision of 4 gives 16 parts. The limits allow from halves to sixty-fourths.
int partsOfInch(const drDimension_s& d) { return 1 << std::clamp(static_cast<int>(d.precision), 1, 6); }
// A precision of 1 gives no decimals and 3 gives two. The upper limit is 8.
int decimalsOf(const drDimension_s& d) { return std::clamp(static_cast<int>(d.precision) - 1, 0, 8); }

// A tag holds either a text that was typed, which is returned as it stands, or stored content that
// is filled in for an object. The lines of such content are joined into one with blanks between
// them.
std::string tagText(const drTag_s& tag, const drDimension_s& d) {
    if (tag.kind <= 1 || !tag.content) return tag.text;
    std::string text;
    // The first object that isn't left out speaks for the dimension; with none, the content is
    // filled in for object 0.
    const auto told = std::ranges::find_if_not(d.objects, LeftOut_c(d));
    for (const auto& line : linesOf(all().GetStoredText(tag.content), {told == d.objects.end() ? 0 : *told, d.view, 0, {}})) {
        if (!text.empty()) text += ' ';
        for (const drMarkElement_s& e : line) text += e.text;
    }
    return text;
}

bool isOfBars(const drDimension_s& d) {
    return std::ranges::any_of(d.objects, [](int object) { return model().Get<db_rebar_s>(object) != nullptr; });
}

// The sign between count and length. The option for bars goes first and needs just one bar among
// the objects; the one for bolts needs bolts throughout; otherwise it is an x.
std::string times(const drDimension_s& d) {
    if (const std::string ofBars = isOfBars(d) ? option("QZ_DIMENSION_MARK_MULTIPLIER") : std::string(); !ofBars.empty()) return ofBars;
    const std::string ofBolts = option("QZ_COMBINED_BOLT_DIM_CHARACTER");
    const auto isBolt = [](int object) { return model().Get<db_bolt_s>(object) != nullptr; };
    // The test for an empty list is needed because all_of is true when there is nothing to look
    // at.
    return !ofBolts.empty() && !d.objects.empty() && std::ranges::all_of(d.objects, isBolt) ? ofBolts : "x";
}

std::string equals(const drDimension_s& d) {
    const std::string ofBars = isOfBars(d) ? option("QZ_DIMENSION_MARK_CONNECTOR") : std::string();
    return ofBars.empty() ? "=" : ofBars;
}

// Builds prefix, number and postfix. Three equal lengths of 200 give 3x200, and with combine at 2
// they give 3x200=600. A hidden number takes its count and its sum with it, but leaves the tags
// standing.
std::string valueText(const drDimension_s& d, double value, int count = 1) {
    std::string number = d.text_hidden ? "" : all().FormatDimension(d, value);
    if (count > 1 && !d.text_hidden) number = std::to_string(count) + times(d) + number;
    if (count > 1 && !d.text_hidden && d.combine == 2) number += equals(d) + all().FormatDimension(d, value * count);
    std::string before = d.special ? "" : tagText(d.prefix, d), after = d.special ? "" : tagText(d.postfix, d);
    constexpr int ownText = 1;  // the user types his own blanks; a mark has none
    // A blank is added between the tag and the number when both exist and the tag doesn't bring
    // one along.
    if (d.prefix.kind > ownText && !before.empty() && !number.empty() && before.back() != ' ') before += ' ';
    if (d.postfix.kind > ownText && !after.empty() && !number.empty() && after.front() != ' ') after.insert(0, 1, ' ');
    return before + number + after;
}

drFont_c fontOf(const drDimension_s& d) {
    return drFont_c(drFont_s{fontOption("QZ_DIMENSION_FONT", d.font), d.text_colour, d.text_height});
}

// Brings an angle into the half turn in which texts can be read: 135 degrees become -45, 180
// become 0, and -90 become 90. The small constant keeps a line that is upright except for rounding
// from tipping over.
double readable(double angle) {  // from below or from the right
    // Beyond upright by so much it is not turned round yet.
    const double beyond = std::clamp(doubleOption("QZ_TEXT_ORIENTATION_EPSILON", 0), 0.0, 45.0) * std::numbers::pi / 180 + 1e-6;
    while (angle > std::numbers::pi / 2 + beyond) angle -= std::numbers::pi;
    while (angle <= -std::numbers::pi / 2 + beyond) angle += std::numbers::pi;
    return angle;
}

// Puts a text beside a line: its middle over `middle`, on the side that is up when it is read.
struct TextPlace_s {
    Vector_c at, along, up;  // its lower left corner, and how it is read
    double angle = 0, width = 0, height = 0;
};
// Gives the place without drawing, so that the cloud and the text agree on it. With a width of 10
// and a height of 3 over (50, 20), level, the corner is at (45, 20.8), or at (45, 18.5) where the
// text sits on the line itself.
TextPlace_s placeOver(const drDimension_s& d, const std::string& text, const Vector_c& middle, double lineAngle) {
    const drFont_c font = fontOf(d);
    const double width = widthOf(text, font), angle = readable(lineAngle);
    const Vector_c along{std::cos(angle), std::sin(angle), 0}, up{-along.y, along.x, 0};
    const double lift = d.text_on_line == 0 ? -font.GetHeight() / 2 : 0.8;
    return {middle - along * (width / 2) + up * lift, along, up, angle, width, font.GetHeight()};
}
void textOver(Tree_c& tree, const drDimension_s& d, const std::string& text, const Vector_c& middle, double lineAngle) {
    if (text.empty()) return;
    const auto [at, along, up, angle, width, height] = placeOver(d, text, middle, lineAngle);
    tree.Text(text, fontOf(d), at, angle);
    // Frame types 0 and 1 draw nothing around the text.
    if (d.frame > 1) {
        Frame_s frame = frameAround(d.frame, width, height);
        // The outline of a frame is given with the lower left corner of the text as its origin, so
        // it has to be turned and moved like the text.
        for (drVertex_s& v : frame.outline) v.point = at + along * v.point.x + up * v.point.y;
        tree.Pen(d.line_colour);
        tree.Outline(frame.outline, frame.closed);
    }
}

// The cloud around what tells something else since the user has last seen it
struct CloudSide_s {
    double clear;             // from the figures
    bool isStraight = false;  // it has no room for arcs
};
constexpr double clearOfCloud = 0.6;
// With a size of 5 an arc spans 2 on paper. The lower limit of 0.5 keeps a tiny or missing size
// from producing countless arcs, as the length of a side is divided by this.
double arcOfCloud() { return std::max(0.4 * doubleOption("QZ_ASSOCIATIVE_CHANGE_HIGHLIGHT_SIZE", 5), 0.5); }

// The sides from below on, as they are read counter-clockwise
void cloudAround(Tree_c& tree, const drDimension_s& d, const TextPlace_s& place, const std::array<CloudSide_s, 4>& sides) {
    if (isTurnedOff("QZ_HIGHLIGHT_ASSOCIATIVE_DIMENSION_CHANGES")) return;
    const int colour = intOption("QZ_DRAWING_CHANGE_HIGHLIGHT_COLOR", 0);
    // Colour 0 means that none was chosen.
    tree.Pen(colour ? colour : 154);
    const OptionSymbol_s symbol = symbolOption("QZ_ASSOCIATIVE_CHANGE_HIGHLIGHT_SYMBOL");
    // If the options name a symbol, it stands at the middle of the figure in place of the cloud,
    // and the distances at the sides don't count.
    if (symbol.number >= 0) {
        tree.Symbol(symbol.library, symbol.number, place.at + place.along * (place.width / 2) + place.up * (place.height / 2),
                    doubleOption("QZ_ASSOCIATIVE_CHANGE_HIGHLIGHT_SIZE", 5));
    } else {
        const auto& [below, right, above, left] = sides;
        const Vector_c x = place.along * (place.width + left.clear + right.clear),
                       y = place.up * (place.height + below.clear + above.clear),
                       corner = place.at - place.along * left.clear - place.up * below.clear;
        // The first corner is repeated at the end, so that each side runs from one entry to the
        // next and the last one closes the ring.
        const std::array corners{corner, corner + x, corner + x + y, corner + y, corner};
        for (size_t side = 0; side < sides.size(); ++side) {
            const Vector_c &from = corners[side], way = corners[side + 1] - from;
            // A whole number of half circles fills the side, at least one: a side of 11.2 with
            // arcs of 2 gets 6 arcs, each a little narrower.
            const double arcs = std::max(std::round(geometry::Length(way) / arcOfCloud()), 1.0);
            if (sides[side].isStraight) tree.Line(from, from + way);
            for (double i = 0; i < arcs && !sides[side].isStraight; ++i)
                tree.Arc(from + way * (i / arcs), from + way * ((i + 1) / arcs), BulgeOfSweep(std::numbers::pi));
        }
    }
    // Whoever draws after the cloud expects the colour of the dimension line.
    tree.Pen(d.line_colour);
}
// For figures that stand by themselves. Those of straight chains use textOver and a cloud of their
// own, which takes their neighbours into account.
void figureOver(Tree_c& tree, const drDimension_s& d, bool isChanged, const std::string& text, const Vector_c& middle, double lineAngle) {
    textOver(tree, d, text, middle, lineAngle);
    constexpr CloudSide_s free{clearOfCloud};
    if (isChanged) cloudAround(tree, d, placeOver(d, text, middle, lineAngle), {free, free, free, free});
}

// How far a line runs through a plan or an elevation before it comes out of it. 0: its chain stands inside.
double wayThroughBuilding(const drDimension_s& d, const Vector_c& point, const Vector_c& foot) {
    // Applies to uncurved views of the model that belong to no single part. The border is that of
    // the view's box on paper, so a line that isn't parallel to an axis answers 0 as well.
    const drView_s* view = state().current ? state().current->View(d.view) : nullptr;
    if (!view || view->part_id || view->view_type != GR_V_MODEL || !view->curve.empty()) return 0;
    const drBox_s box = ViewMap_c(*view).PaperBox();
    const Vector_c along = Normalised(foot - point);
    if (std::max(std::abs(along.x), std::abs(along.y)) < 0.9999) return 0;
    const double border = std::max(Dot(box.min, along), Dot(box.max, along));
    // With the point at 30, the border at 100 and the foot at 112 along the line, 70 are inside
    // the building. A foot that lies before the border means that the chain stands within the
    // view.
    return border < Dot(foot, along) ? border - Dot(point, along) : 0;
}

// Draws from the measured point to the dimension line, on paper. goesOn is false for a line that
// turns aside at its foot, where an overshoot would stick out past the bend.
void extensionLine(Tree_c& tree, const drDimension_s& d, const Vector_c& point, const Vector_c& foot, bool goesOn = true) {
    constexpr double longest = 15, stub = 3;  // else it would run across what stands between
    const double length = geometry::Distance(point, foot);
    const ExtensionLine_s line;
    // A point that lies almost on the dimension line needs no extension line. The second limit
    // also protects the direction below when the gap is 0.
    if (length < std::max(line.gap, 0.01)) return;
    const Vector_c along = Normalised(foot - point);
    const double through = d.short_extension ? 0 : wayThroughBuilding(d, point, foot);
    const bool isBroken = through > longest;
    // A shortened line keeps its last stretch: of 20 it starts at 16 if that length is 4. A broken
    // one leaves a stub at the point and starts again behind the border: with 70 inside and a gap
    // of 1 it has a stub from 1 to 4 and goes on from 71.
    const double from = d.short_extension ? std::max(line.gap, length - line.shortLength) : isBroken ? through + line.gap : line.gap;
    if (isBroken) tree.Line(point + along * line.gap, point + along * (line.gap + stub));
    tree.Line(point + along * from, foot + along * (goesOn ? line.overshoot : 0));
    // A short piece beside the point shows where a line belongs whose main part starts far away.
    // With a gap of 1 and a length of 4 it runs from 1 to 3, provided that the main part starts
    // beyond 6.
    if (d.short_extension2 && from > 2 * line.gap + line.shortLength)
        tree.Line(point + along * line.gap, point + along * (line.gap + line.shortLength / 2));
}

constexpr int withSum = 3;  // type of a chain
// The coordinate along the dimension line, which is square to the direction in which the extension
// lines run. For a direction of (0, 1) it is simply x.
double alongLine(const drDimension_s& d, const Vector_c& p) { return Dot(p, {d.direction.y, -d.direction.x, 0}); }
double placeOf(const drDimension_s& d, size_t i) { return alongLine(d, d.points[i]); }
// Just the share along the line counts, so points at different heights don't lengthen the
// dimension.
double measured(const drDimension_s& d) { return std::abs(placeOf(d, 1) - placeOf(d, 0)); }

// The smallest difference that the figures of a dimension tell: a sixteenth of an inch, a millimetre.
double unitOfFigures(const drDimension_s& d) {
    // Sixteenths of an inch give 1.5875, whole millimetres 1, and centimetres with one decimal 1
    // as well. Link_s::Told rounds places to this step.
    const int units = unitsOf(d);
    return units == feetAndInches ? sizeOfUnit[units] / partsOfInch(d) : sizeOfUnit[units] / std::pow(10, decimalsOf(d));
}

// A corner of the box around a part may lie beside its outline, or beyond the frame of the view. The extension line starts at what is seen.
Vector_c onPart(const drDimension_s& d, size_t i) {
    // The point is moved along the extension line alone. What the dimension measures stays the
    // same wherever the line begins.
    const Vector_c p = d.points[i], up = Normalised(d.direction);
    const drView_s* view = state().current ? state().current->View(d.view) : nullptr;
    if (!view || i >= d.objects.size() || i >= d.bases.size()) return p;
    // Clamps the point's coordinate along the extension line between two values and leaves the
    // other coordinate alone.
    const auto movedInto = [&](double low, double high) { return p + up * (std::clamp(Dot(p, up), low, high) - Dot(p, up)); };
    const bool isOfBuilding = !view->part_id && model().Get<db_part_s>(d.objects[i]);
    const bool isOfSection = view->part_id && cutsOut(*view) && model().Get<db_rebar_s>(d.objects[i]);  // bars go on beyond it
    // The box of the view has sides parallel to its axes, so it can limit only lines that run
    // along one of them.
    if ((isOfBuilding || isOfSection) && view->curve.empty() && std::max(std::abs(up.x), std::abs(up.y)) > 0.9999) {
        const double a = Dot(view->box.min, up), b = Dot(view->box.max, up);
        return movedInto(std::min(a, b), std::max(a, b));
    }
    // Points that were taken from the box of an object are moved onto the stretch that the object
    // really covers at this place. If no such stretch is found, the point stays.
    const bool isOfBox = d.bases[i].word > 0 && d.bases[i].word <= UPPER_EDGE;
    const auto reach = isOfBox && view->part_id ? reachAt(d.objects[i], view->system, p, up) : std::nullopt;
    return reach ? movedInto(reach->first, reach->second) : p;
}

// The pointers lead to records of the store or to the record that the caller holds, and they own
// nothing. A link must therefore not outlive either.
struct Link_s {  // of a chain: one dimension, or equal neighbours that are drawn as one
    const drDimension_s *first, *last;
    int count = 1;
    double start = 0;  // of the chain
    bool isChanged = false;
    std::string Text() const { return valueText(*first, count > 1 ? measured(*first) : Told(), count); }

    // Figures that are each rounded alone don't add up to that of the whole. So places are rounded, and the figure tells what is between.
    double Told() const {
        // Places 0, 100.4 and 200.8 in whole millimetres are rounded to 0, 100 and 201, and the
        // figures say 100 and 101, which add up to 201. Rounded alone, they would say 100 twice.
        const double unit = unitOfFigures(*first);
        const auto rounded = [&](size_t i) {
            constexpr double noise = 1e-3;  // halves go one way
            return std::floor(std::abs(placeOf(*first, i) - start) / unit + 0.5 + noise);
        };
        return std::abs(rounded(1) - rounded(0)) * unit;
    }
};
// From where the places of a chain are counted. Where it tells sums, too, that is the end at which those begin.
double startOf(const std::vector<const drDimension_s*>& chain) {
    // Normally the lowest place along the line. A chain with sums begins at the end nearer to its
    // reference point, which may be the highest place.
    std::vector<double> places;
    for (const drDimension_s* d : chain) places.insert(places.end(), {placeOf(*d, 0), placeOf(*d, 1)});
    const auto [least, most] = std::ranges::minmax(places);
    const double reference = alongLine(*chain.front(), chain.front()->reference);
    return chain.front()->sub_type == withSum && most - reference < reference - least ? most : least;
}
// Groups the set into runs of equal lengths. The record that is handed in takes the place of the
// stored one with the same number, so a dimension that is being changed is seen in its new state
// within its old chain.
std::vector<Link_s> findLinks(const drDimension_s& own) {
    std::vector<const drDimension_s*> members;
    for (const int id : own.set&& state().current ? all().GetMembers(own.set) : Ids_t())
        if (const auto* d = id == own.id ? &own : state().current->store.Get<drDimension_s>(id); d && d->points.size() > 1)
            members.push_back(d);
    // A dimension outside of a set, or missing from the one it names, forms a chain by itself. So
    // the list isn't empty when the start is looked for.
    if (!std::ranges::count(members, &own)) members = {&own};
    // A run of one can't be combined, whatever the property says.
    const size_t least = static_cast<size_t>(std::max(own.min_combine, 2));
    const double start = startOf(members);
    std::vector<Link_s> links;
    for (size_t i = 0, end = 0; i < members.size(); i = end) {
        const double value = measured(*members[i]);
        // Members join as long as they differ by less than 0.05 from the first of the run.
        // Comparing with the first and not with the neighbour keeps small differences from adding
        // up. Running dimensions, sub_type 2, stay single.
        end = i + 1;
        while (own.combine && own.sub_type != 2 && end < members.size() && std::abs(measured(*members[end]) - value) < 0.05) ++end;
        // A run that is too short is given up except for its first member, and the search goes on
        // with the second one. With a minimum of 3, lengths of 200, 200 and 300 give three links.
        if (end - i < least) end = i + 1;
        // One changed member marks the complete link, as its figure speaks for the run.
        const bool isChanged = std::any_of(members.begin() + i, members.begin() + end, [](const auto* d) { return !d->clouds.empty(); });
        links.push_back({members[i], members[end - 1], static_cast<int>(end - i), start, isChanged});
    }
    return links;
}

// The key holds what findLinks depends on: the drawing, the set, the revision of the store, and
// the three properties of the dimension that steer the grouping.
struct LastLinks_s {  // each dimension of a chain asks for them in turn
    std::tuple<const DrawingDb_c*, int, uint64_t, int, int, int> key;
    std::vector<Link_s> links;
};
// A single entry is enough, since the members of a chain are usually asked one after another. It
// lives as long as the program unless forgetChain empties it.
LastLinks_s& lastLinks() {
    static LastLinks_s links;
    return links;
}

// Compares the properties that decide where the dimension stands. Only a record that agrees with
// the store may use results that are kept under the store's revision.
const drDimension_s* asStored(const drDimension_s& own) {  // none: it is being dragged or changed
    const auto* const stored = own.set && state().current ? state().current->store.Get<drDimension_s>(own.id) : nullptr;
    const auto placeOf = [](const drDimension_s& d) { return std::tie(d.set, d.points, d.distance, d.direction, d.reference, d.clouds); };
    return stored && placeOf(*stored) == placeOf(own) ? stored : nullptr;
}

// Answers a copy in which the stored record has been replaced by the caller's. straight looks for
// its own record by address and would find nothing otherwise.
std::vector<Link_s> linksOf(const drDimension_s& own) {  // of its set, in order
    const drDimension_s* const stored = asStored(own);
    if (!stored) return findLinks(own);
    const DrawingDb_c* const db = state().current;
    const decltype(LastLinks_s::key) key{db, own.set, db->store.Revision(), own.combine, own.min_combine, own.sub_type};
    // The links are built from the stored record and not from the caller's, which may be a
    // temporary that is gone by the next call.
    if (LastLinks_s& last = lastLinks(); last.key != key) last = {key, findLinks(*stored)};
    std::vector<Link_s> links = lastLinks().links;
    for (Link_s& link : links)
        for (const drDimension_s** const end : {&link.first, &link.last})
            if (*end == stored) *end = &own;
    // The exchange was made in the copy, so the kept links still point into the store.
    return links;
}

// From the first point of the first member to the second point of the last one, so a combined link
// counts with its complete run.
double lengthOnPaper(const Link_s& link, const ViewMap_c& map, const Vector_c& across) {
    return std::abs(Dot(map.ToPaper(link.last->points[1]) - map.ToPaper(link.first->points[0]), across));
}
// As its properties want it where it is too narrow to read. At the ends of the chain figures can stand beyond it.
bool isTooNarrow(const Link_s& link, const std::vector<Link_s>& chain, const ViewMap_c& map, const Vector_c& across) {
    // The first member's properties speak for the link. Nothing is too narrow unless exaggeration
    // is switched on.
    const drDimension_s& d = *link.first;
    constexpr int running = 2;
    const bool isAtEnd = link.first == chain.front().first || link.last == chain.back().last;
    // Between neighbours the dimension must hold its text and 0.6 of air. At the ends of a chain
    // and for running dimensions the width from the properties alone decides.
    const double figure = isAtEnd || d.sub_type == running ? 0 : widthOf(link.Text(), fontOf(d)) + 0.6;
    return d.exaggeration && lengthOnPaper(link, map, across) < std::max(d.exaggeration_width, figure);
}

// All values are coordinates along one direction on paper. from and to belong to the dimension and
// stay fixed, while middle is where its text ends up; width contains the air on both sides.
struct Figure_s {  // the text of one dimension, along its line on paper
    int id = 0;
    double from = 0, to = 0, width = 0, middle = 0;
    double detour = 0;       // beyond the end of its chain, to be clear of a line there
    bool raised = false;     // it stands over the ends of extension lines
    bool isUpright = false;  // it reads along them
    double Middle() const { return (from + to) / 2; }
    // The width holds 1.2 of air, and half of that may be given up: a text of 6 has a width of 7.2
    // and fits a dimension of 6.6.
    bool Fits() const { return width - 0.6 <= to - from; }
};

// Where the strokes at the ends of a section's line cross a level, with its arrows and names, and how far figures beside that level reach
void addSectionLines(std::vector<double>& places, int view, const ViewMap_c& map, const Vector_c& across, double level) {
    // The height of the band beside the line in which figures have to be kept clear.
    constexpr double figures = 4;
    const Vector_c up{-across.y, across.x, 0};
    const double read = readable(std::atan2(across.y, across.x));
    const Vector_c over{-std::sin(read), std::cos(read), 0};  // from the line to its figures
    // Figures may stand above or below the line on paper, depending on how it is read, so the
    // level is taken over into that direction. In a mirrored view the arrows point to the other
    // side.
    const double line = Dot(up, over) * level, left = map.VectorToPaper({1, 0, 0}).x < 0 ? -1 : 1;
    // Takes two opposite corners of a sign's box. Boxes that lie outside the band beside the line
    // are passed over.
    const auto addSign = [&](const Vector_c& a, const Vector_c& b) {
        const auto [low, high] = std::minmax({Dot(a, over), Dot(b, over)});
        if (low > line + figures || high < line) return;
        // A sign is an area and not a line, so it is entered as a row of places: one from 10 to 15
        // gives 10, 12, 14 and 15. The gaps in between are too small for a figure to slip in.
        constexpr double narrowest = 2;  // no figure has room between two places
        const auto [from, to] = std::minmax({Dot(a, across), Dot(b, across)});
        for (double at = from; at < to; at += narrowest) places.push_back(at);
        places.push_back(to);
    };
    for (const int id : all().GetObjectIds(GR_O_SECTION_MARK, view)) {
        const auto* mark = state().current->store.Get<drSectionMark_s>(id);
        if (!mark || mark->has_middle) continue;
        const Vector_c a = map.ToPaper(mark->start), b = map.ToPaper(mark->end), along = Normalised(b - a);
        // Marks that aren't square to the dimension line don't cross it at a single place.
        if (std::abs(Dot(along, across)) > 0.001) continue;
        // The ends lie beyond the stored points by the common offset and the extension of that
        // end.
        const Vector_c first = a - along * (mark->LengthOffset + mark->extension[0]),
                       last = b + along * (mark->LengthOffset + mark->extension[1]);
        // The line of such a mark is drawn just at its ends, so it is in the way only where one of
        // these strokes comes near the level.
        const auto meets = [&](const Vector_c& from, const Vector_c& to) {
            const auto [low, high] = std::minmax({Dot(from, up), Dot(to, up)});
            return level > low - figures && level < high + figures;
        };
        if (meets(first, first + along * mark->WidthOffset1) || meets(last - along * mark->WidthOffset2, last))
            places.push_back(Dot(a, across));
        const Vector_c look = Vector_c{-along.y, along.x, 0} * left;
        for (const auto& [end, symbol] : {std::pair(first, mark->left.value), std::pair(last, mark->right.value)}) {
            const Vector_c half = along * (mark->ArrowWidth / 4);
            if (symbol.index) addSign(end - half, end + look * mark->ArrowLength + half);
            // The size 5 stands in where the symbol has none. The name is taken as a square of
            // this size around its middle.
            const double size = symbol.size > 0 ? symbol.size : 5;
            const Vector_c name = end - look * size + Vector_c{symbol.x, symbol.y, 0}, corner{size / 2, size / 2, 0};
            if (!mark->label_text.empty()) addSign(name - corner, name + corner);
        }
    }
}

// Where lines of the grid and of sections, and the extension lines of chains farther out, cross the line of this one, ascending.
std::vector<double> linesCrossing(const drDimension_s& own, const ViewMap_c& map, const Vector_c& across) {
    // Answers coordinates along the line of the dimension on paper, which the placing of figures
    // treats as obstacles. Without a view there are none.
    std::vector<double> places;
    const drView_s* view = state().current ? state().current->View(own.view) : nullptr;
    if (!view) return places;
    const Vector_c up{-across.y, across.x, 0};
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, own.view)) {  // they run on to their labels
        const auto* line = state().current->store.Get<drGridLine_s>(id);
        const Vector_c a = map.ToPaper(line->points[0]), b = map.ToPaper(line->points[1]);
        // Only grid lines that run square to the dimension line have one place on it.
        if (std::abs(Dot(Normalised(b - a), across)) < 0.001) places.push_back(Dot(a, across));
    }
    // The height of a dimension line on paper, away from what it measures.
    const auto levelOf = [&](const drDimension_s& d) { return Dot(map.ToPaper(d.reference), up) + d.distance; };
    const auto isFartherOut = [&](const drDimension_s* d) {
        // Farther out means the same direction and a line more than 1 beyond this one. Shortened
        // extension lines don't come down this far.
        return d && d->main_type <= 2 && !d->short_extension && Dot(d->direction, own.direction) > 0.999 && levelOf(*d) > levelOf(own) + 1;
    };
    for (const int id : all().GetObjectIds(GR_O_DIM_SET, own.view)) {
        const auto* set = state().current->store.Get<drDimensionSet_s>(id);
        if (set->members.empty() || !isFartherOut(state().current->store.Get<drDimension_s>(set->members.front()))) continue;
        for (const int member : set->members)
            if (const auto* d = state().current->store.Get<drDimension_s>(member))
                for (const Vector_c& p : d->points)
                    if (Dot(map.ToPaper(p), up) < levelOf(own)) places.push_back(Dot(map.ToPaper(p), across));
    }
    if (!view->part_id) addSectionLines(places, own.view, map, across, levelOf(own));  // else sections would get other scales
    const drBox_s box = map.PaperBox();
    geometry::Extrema_c main;
    if (const std::vector<int> parts = !view->part_id                                                ? std::vector<int>()
                                       : levelOf(own) < std::max(Dot(box.min, up), Dot(box.max, up)) ? partsIn(*view)
                                                                                                     : std::vector<int>();
        !parts.empty() && std::abs(across.y) > 0.999 && extentIn(view->system, parts.front(), main))
        places.push_back(Dot(map.ToPaper((main.min + main.max) / 2), across));  // a chain on the part meets its centre line, too
    // The functions that move figures go through these places in order and rely on it.
    std::ranges::sort(places);
    return places;
}

// Where the outline of the main part crosses the line of a chain that stands on it.
std::vector<double> edgesCrossing(const drDimension_s& own, const ViewMap_c& map, const Vector_c& across) {
    // Gives the two edges of the first part's box along the line, or nothing if the view shows no
    // single part, the line is inclined, or it runs above or below that box.
    const drView_s* view = state().current ? state().current->View(own.view) : nullptr;
    const std::vector<int> parts = view && view->part_id ? partsIn(*view) : std::vector<int>();
    geometry::Extrema_c main;
    if (parts.empty() || std::max(std::abs(across.x), std::abs(across.y)) < 0.999 || !extentIn(view->system, parts.front(), main))
        return {};
    const Vector_c up{-across.y, across.x, 0}, low = map.ToPaper(main.min), high = map.ToPaper(main.max);
    const double level = Dot(map.ToPaper(own.reference), up) + own.distance;
    if (level < std::min(Dot(low, up), Dot(high, up)) || level > std::max(Dot(low, up), Dot(high, up))) return {};
    return {Dot(low, across), Dot(high, across)};
}

void stepAside(Figure_s& f, const std::vector<double>& lines) {  // into the nearest stretch between them where it fits
    // A line may touch the air around the text, which is why the limit is 0.3 less than half the
    // width. A figure that nothing crosses keeps its place.
    if (std::ranges::none_of(lines, [&](double at) { return std::abs(at - f.middle) < f.width / 2 - 0.3; })) return;
    const double centre = f.middle;
    // Walks through the stretches between the lines and remembers the middle of the nearest one
    // that is wide enough. From 0 to 100 with a line at 50 and a width of 20, both middles are 25
    // away, and the first, at 25, is kept, since a later one must be nearer by more than 0.01.
    double from = f.from, nearest = 1e300;
    const auto reach = [&](double to) {
        const double middle = (from + to) / 2, way = std::abs(middle - centre);
        if (to - from > f.width - 0.6 && way < nearest - 0.01) {
            nearest = way;
            f.middle = middle;
        }
        from = to;
    };
    for (const double at : lines)
        if (at > f.from && at < f.to) reach(at);
    // The last stretch ends at the dimension's own end. If none was wide enough, the middle hasn't
    // been touched and the figure stays on the line that crosses it.
    reach(f.to);
}

// Beyond the end of its chain, and of a line that would cross it there
void standBeyond(Figure_s& f, bool isLast, const std::vector<double>& lines) {
    constexpr double farthest = 4;  // else nobody would look for it there
    // Starts half a width and 0.5 beyond the end.
    const double way = isLast ? 1 : -1, nearest = (isLast ? f.to : f.from) + way * (f.width / 2 + 0.5);
    f.middle = nearest;
    const auto passLine = [&](double at) {
        if (std::abs(at - f.middle) < f.width / 2 - 0.3) f.middle = at + way * f.width / 2;
    };
    // The lines are passed in the direction in which the figure moves, so having cleared one it is
    // still tested against the next.
    if (isLast)
        std::ranges::for_each(lines, passLine);
    else
        std::ranges::for_each(lines | std::views::reverse, passLine);
    // With an end at 100 and a width of 10 the figure starts at 105.5. A line at 103 moves it to
    // 108, a detour of 2.5. One at 107 would need 6.5, which is too far, so it goes back. The
    // detour is kept because figuresOfChain allows for it when it looks for lost figures.
    f.detour = std::abs(f.middle - nearest);
    if (f.detour > farthest) {
        f.middle = nearest;
        f.detour = 0;
    }
}

// Raised and upright figures stand where lines run on to their labels. They keep off them, and push others aside as far as they have room.
void keepRaisedOff(std::vector<Figure_s>& figures, const std::vector<double>& lines) {
    constexpr double farthest = 4, shared = 0.6;  // of the air between two figures
    const auto isCrossed = [&](const Figure_s& f) {
        return std::ranges::any_of(lines, [&f](double at) { return std::abs(at - f.middle) < f.width / 2 - 0.3; });
    };
    // Tries a place for one figure on a copy and pushes the neighbours on that side ahead of it.
    // Nothing is answered if one of those would come to stand on a line or too far from its
    // dimension, so the caller can try another place.
    const auto movedTo = [&](size_t i, double middle) -> std::optional<std::vector<Figure_s>> {
        std::vector<Figure_s> moved = figures;
        const int way = middle > moved[i].middle ? 1 : -1;
        moved[i].middle = middle;
        // Going left from the first figure the index wraps round to a huge number, which ends the
        // loop like the end of the list does.
        for (size_t next = i + size_t(way); next < moved.size(); i = next, next += size_t(way)) {
            Figure_s& other = moved[next];
            // Widths of 8 and 8 need 7.4 between their middles. If these are 5 apart, the
            // neighbour moves by 2.4; if there is no overlap, the rest of the row is left alone.
            const double overlap = (moved[i].width + other.width) / 2 - shared - way * (other.middle - moved[i].middle);
            if (overlap <= 0) break;
            other.middle += way * overlap;
            const double reach = std::abs(other.middle - other.Middle()) + (other.width - 1.2) / 2;
            // An upright figure gives way to another upright one but not to one that lies along
            // the line. The others may go as far as they still stand over their own dimension.
            const bool isLost = other.isUpright ? !figures[i].isUpright : reach > std::max(other.to - other.from, other.width) / 2;
            if (isCrossed(other) || isLost) return {};
        }
        return moved;
    };
    for (size_t i = 0; i < figures.size(); ++i) {
        // A copy, because the list is replaced below while the values are still in use.
        const Figure_s f = figures[i];
        if (!(f.raised || f.isUpright) || !isCrossed(f)) continue;
        // The candidates are just left and just right of each line, less than 4 away, and the
        // nearest is tried first.
        std::vector<double> places;
        for (const double at : lines)
            for (const double middle : {at - f.width / 2, at + f.width / 2})
                if (std::abs(middle - f.middle) < farthest) places.push_back(middle);
        std::ranges::stable_sort(places, {}, [&f](double middle) { return std::abs(middle - f.middle); });
        for (const double middle : places) {
            const auto moved = movedTo(i, middle);
            // A place beside one line can lie on the next, so the moved figure is tested again. If
            // no candidate works, it stays where it was.
            if (!moved || isCrossed((*moved)[i])) continue;
            figures = *moved;
            break;
        }
    }
}

// Raised figures stand on the other side of their line where the usual side is the one of the extension lines.
bool areRaisedAcross(const Vector_c& across) {
    // For a chain below its part, away from it is downwards, while the text is still read with its
    // top upwards. The two directions are opposed, and the answer is true.
    const double read = readable(std::atan2(across.y, across.x));
    return Dot({-std::sin(read), std::cos(read), 0}, {-across.y, across.x, 0}) < 0;
}

// They keep their order and make room for each other. Those that don't fit stand beyond the ends of the chain, or raised.
void spread(std::vector<Figure_s>& figures, const drDimension_s& dimension, const ViewMap_c& map, const Vector_c& across) {
    // Works in three steps: each figure gets a wish for its place, then overlapping ones are
    // pushed apart, and at last raised and upright ones are kept off crossing lines. The list must
    // be sorted along the line, since neighbours are found by index.
    const std::vector<double> crossing = linesCrossing(dimension, map, across);
    for (Figure_s& f : figures) {
        // The place is worked out anew, because spread can run twice over the same figures.
        f.middle = f.Middle();
        if (f.isUpright) continue;
        if (f.Fits()) {
            stepAside(f, crossing);
            continue;
        }
        // Beyond the chain there is room only beside its first and last figure. One in between is
        // raised over the line.
        if (&f == &figures.back() || &f == &figures.front())
            standBeyond(f, &f == &figures.back(), crossing);
        else
            f.raised = true;
    }
    // The outline of the part matters only where some figures have room and others don't, since it
    // limits how far the latter may lean towards the former.
    const bool isMixed = std::ranges::any_of(figures, &Figure_s::Fits) && !std::ranges::all_of(figures, &Figure_s::Fits);
    const std::vector<double> edges = isMixed ? edgesCrossing(dimension, map, across) : std::vector<double>();
    const auto isEdge = [&](double at) { return std::ranges::any_of(edges, [at](double edge) { return std::abs(edge - at) < 0.1; }); };
    struct Row_s {  // figures that touch
        size_t first, count;
        double start, width, weight, low = -1e300, high = 1e300;
        // If the limits leave less room than the width, the lower one wins.
        void Keep() { start = std::max(std::min(start, high - width), low); }  // between these
    };
    const auto upright = std::ranges::count_if(figures, &Figure_s::isUpright);
    // Figures with room weigh more than those without: 10 against 1. Where upright ones exist, a
    // lying figure with room weighs 100 for each of them, 500 with five, so that even the whole
    // column hardly moves it.
    const double standing = upright ? 100.0 * double(upright) : 10.0;  // a column of short figures pushes none that has room over its line
    // Places the chosen figures of a chain without overlap and in their order. Touching figures
    // are joined into rows, which are then laid out from left to right.
    const auto makeRoom = [&](std::vector<Figure_s>& chain, const std::vector<size_t>& among) {
        std::vector<Row_s> rows;
        for (size_t n = 0; n < among.size(); ++n) {
            const size_t i = among[n];
            const Figure_s& own = chain[i];
            const bool hasRoom = own.Fits();  // it stays over its dimension, and the others make way
            Row_s row{n, 1, own.middle - own.width / 2, own.width, !hasRoom ? 1.0 : own.isUpright ? 10.0 : standing};
            // A figure without room that leans against one with room stays on its own side if the
            // outline of the part runs between them.
            if (!hasRoom && i > 0 && chain[i - 1].Fits() && isEdge(own.from)) row.low = own.from + 0.3;  // not across the outline
            if (!hasRoom && i + 1 < chain.size() && chain[i + 1].Fits() && isEdge(own.to)) row.high = own.to - 0.3;
            row.Keep();
            // Joining may make the new row touch the one before, so this repeats until there is a
            // gap.
            for (; !rows.empty() && rows.back().start + rows.back().width > row.start + 1e-6; rows.pop_back()) {
                const Row_s& left = rows.back();
                // The start is the weighted mean of what both rows want. A row at 0 with width 10
                // and weight 10 meets one at 6 with weight 1: (0 * 10 + (6 - 10) * 1) / 11 puts
                // the joined row at -0.36, so the heavy one hardly moves and the other goes to
                // 9.64.
                const double weight = left.weight + row.weight,
                             start = (left.start * left.weight + (row.start - left.width) * row.weight) / weight;
                // The joined row takes its lower limit from the left one and its upper limit from
                // the right one.
                row = {left.first, left.count + row.count, start, left.width + row.width, weight, left.low, row.high};
                row.Keep();
            }
            rows.push_back(row);
        }
        for (Row_s& row : rows)
            for (const size_t i : std::span(among).subspan(row.first, row.count)) {
                Figure_s& f = chain[i];
                const double middle = row.start + f.width / 2;
                // A figure that was pushed by more than 0.3 and now sticks out of its dimension by
                // more than that has to be raised, or it would run into the extension lines. Being
                // raised earlier isn't taken back.
                f.raised |= std::abs(middle - f.middle) > 0.3 && std::abs(middle - f.Middle()) + f.width / 2 > (f.to - f.from) / 2 + 0.3;
                f.middle = middle;
                // The start serves as a cursor that moves on to the next figure of the row.
                row.start += f.width;
            }
    };
    std::vector<size_t> everyone(figures.size());
    std::iota(everyone.begin(), everyone.end(), 0);
    // Two attempts: all figures in one row, or the raised ones in a row of their own on the other
    // side of the line.
    std::vector<Figure_s> together = figures, apart = figures;
    makeRoom(together, everyone);
    const auto isPushedOff = [](const Figure_s& f) { return f.Fits() && !f.isUpright && f.raised; };
    if (areRaisedAcross(across) && std::ranges::any_of(together, isPushedOff)) {  // those across the line need no room among the others
        // The order within both groups is kept, which makeRoom relies on. The groups don't see
        // each other there, as the line lies between them.
        const auto acrossTheLine = std::ranges::stable_partition(everyone, [&](size_t i) { return !figures[i].raised; });
        makeRoom(apart, {everyone.begin(), acrossTheLine.begin()});
        makeRoom(apart, {acrossTheLine.begin(), acrossTheLine.end()});
        // The separate rows are taken only if they leave every figure that has room over its
        // dimension; else the common row stays.
        if (std::ranges::none_of(apart, isPushedOff)) together = apart;
    }
    figures = together;
    keepRaisedOff(figures, crossing);
}

// Places the figures of the complete chain on paper. If the first attempt leaves one too far from
// its dimension, those without room are set upright, where they are narrower, and the placing is
// repeated.
std::vector<Figure_s> figuresOfChain(const drDimension_s& own, const ViewMap_c& map, const Vector_c& across) {
    std::vector<Figure_s> figures;
    const std::vector<Link_s> links = linksOf(own);
    for (const Link_s& link : links) {
        if (isTooNarrow(link, links, map, across)) continue;  // it is drawn off the line
        // A chain may run against the direction across, so the ends are put in order. Here a
        // combined link covers its complete run.
        const double a = Dot(map.ToPaper(link.first->points[0]), across), b = Dot(map.ToPaper(link.last->points[1]), across);
        figures.push_back({link.first->id, std::min(a, b), std::max(a, b), widthOf(link.Text(), fontOf(own)) + 1.2, (a + b) / 2});
    }
    // spread expects neighbours side by side, and the order of the set may be the opposite of that
    // along the line.
    std::ranges::sort(figures, {}, &Figure_s::middle);
    spread(figures, own, map, across);
    // Where one has been pushed away from what it measures, nobody can tell any more which belongs where.
    const auto isLost = [](const Figure_s& f) { return std::abs(f.middle - f.Middle()) > (f.width + f.to - f.from) / 2 + 1.5 + f.detour; };
    if (std::ranges::any_of(figures, isLost)) {
        // Their strokes are higher than digits.
        const bool areFractions = std::ranges::any_of(links, [](const Link_s& link) { return std::ranges::count(link.Text(), '/') > 0; });
        for (Figure_s& f : figures)
            if (!f.Fits()) {
                // An upright figure takes up its height along the line instead of its length: with
                // letters of 3 it is 4 wide, or 4.4 in a chain with fractions. Fits judges it by
                // this new width from now on.
                f.isUpright = true;
                f.raised = false;
                f.width = fontOf(own).GetHeight() + (areFractions ? 1.4 : 1);
            }
        spread(figures, own, map, across);
    }
    return figures;
}

// Besides the chain itself the key names what else decides the places: the revision of the model,
// from which the outline and centre of the main part come, the direction and level of the line on
// paper, and the font.
struct LastChain_s {  // each of its dimensions asks for its figures in turn
    std::tuple<const DrawingDb_c*, int, uint64_t, uint64_t, double, double, long long, std::string, double, int, int> key;
    std::vector<Figure_s> figures;
};
LastChain_s& lastChain() {
    static LastChain_s chain;
    return chain;
}

// A dimension that is being dragged is worked out each time, because the key describes only what
// is stored.
std::vector<Figure_s> figuresOf(const drDimension_s& own, const ViewMap_c& map, const Vector_c& across) {
    const DrawingDb_c* const db = state().current;
    if (!asStored(own)) return figuresOfChain(own, map, across);
    const double level = Dot(map.ToPaper(own.reference), {-across.y, across.x, 0}) + own.distance;
    const decltype(LastChain_s::key) key{
        // The level is kept as a whole number of millionths, so that rounding errors between the
        // members of a chain don't spoil the match.
        db,       own.set,         db->store.Revision(), model().Revision(), across.x, across.y, std::llround(level * 1e6),
        own.font, own.text_height, own.combine,          own.min_combine};
    if (LastChain_s& last = lastChain(); last.key != key) last = {key, figuresOfChain(own, map, across)};
    return lastChain().figures;
}

// A flag on the extension line of a plate's face tells on which side of it the plate lies.
void drawPlateSides(Tree_c& tree, const drDimension_s& d, const Vector_c& first, const Vector_c& last) {
    model::Model_i* library = state().modelLibrary;
    const drView_s* view = state().current ? state().current->View(d.view) : nullptr;
    if (!library || !view) return;
    const Vector_c along{d.direction.y, -d.direction.x, 0}, up = Normalised(tree.map.VectorToPaper(d.direction));
    const Ids_t members = all().GetMembers(d.set);
    for (size_t i = 0; i < 2 && i < d.objects.size(); ++i) {
        const int plate = d.objects[i];
        // Neighbours share a point. Each dimension marks its last one, and the first member of the
        // set marks the first as well.
        if (i == 0 && !members.empty() && members.front() != d.id) continue;  // the dimension before has told it
        geometry::Extrema_c box;
        if ((!library->IsPlate(plate) && !library->IsContourPlate(plate)) || !extentIn(view->system, plate, box)) continue;
        const Vector_c size = box.max - box.min, middle = (box.min + box.max) / 2;
        // The extent of the plate along the dimension line, and how far its middle lies from the
        // point, with a sign for the side.
        const double thickness = std::abs(size.x * along.x) + std::abs(size.y * along.y), way = Dot(middle - d.points[i], along);
        const bool isAtMiddle = std::abs(way) < 0.1;
        // The plate must be seen on edge, so the extent along the line has to be its smallest, and
        // the point has to be on a face or at the middle. For a plate of 20 the way is 10 or 0; at
        // 5 nothing is drawn.
        if (thickness > std::min({size.x, size.y, size.z}) + 0.1 || (!isAtMiddle && std::abs(std::abs(way) - thickness / 2) > 0.1))
            continue;
        const Vector_c at = (i ? last : first) - up * d.side_offset, side = Normalised(tree.map.VectorToPaper(along)) * (way > 0 ? 1 : -1);
        const double read = readable(std::atan2(side.y, side.x));
        // The sign of the side doesn't say left or right, as a text on this line may be read the
        // other way round. So it is compared with the direction of reading.
        const bool isAtRight = side.x * std::cos(read) + side.y * std::sin(read) > 0;
        const int symbol = intOption(isAtMiddle  ? "QZ_DIMENSION_PLATE_SIDE_MARK_SYMBOL_CENTER"
                                     : isAtRight ? "QZ_DIMENSION_PLATE_SIDE_MARK_SYMBOL_RIGHT"
                                                 : "QZ_DIMENSION_PLATE_SIDE_MARK_SYMBOL_LEFT",
                                     0);
        // A symbol from the options goes first. Without one a filled triangle points to the side
        // of the plate, and a point at the middle gets no flag.
        if (symbol > 0) {
            tree.Pen(d.side_colour);
            tree.Symbol("bramix", symbol, at + up * (d.side_size / 2), d.side_size, read);
        } else if (!isAtMiddle) {
            tree.Solid({at, at + up * (d.side_size / 2) + side * (d.side_size / 2), at + up * d.side_size}, d.side_colour);
        }
    }
}

// A straight dimension on paper: the link of its chain that stands for it and for equal neighbours.
class Straight_c {
public:
    using Link_t = std::vector<Link_s>::const_iterator;
    // Keeps references to the object, the record and the links, and a position within the links,
    // so these must outlive it. The tree has to stay declared before the places on paper below,
    // since they are worked out with its map.
    Straight_c(const drObject_c& object, const drDimension_s& d, const std::vector<Link_s>& links, Link_t link)
        : object(object), d(d), links(links), link(link), tree(object, LEVEL_DIMENSION) {}

    Tree_t Draw() {
        tree.Pen(d.line_colour);
        const bool isDrawnWider = IsWider(*link);
        // There it begins to widen: at the line, or lower on the extension lines.
        const Vector_c bend = up * (isDrawnWider && d.exaggeration_origin == 1 ? d.exaggeration_height : 0);
        // A dimension that is drawn wider has its extension lines end at the bend, without an
        // overshoot, as slanting lines go on from there.
        extensionLine(tree, d, firstPoint, first - bend, !isDrawnWider);
        extensionLine(tree, d, lastPoint, last - bend, !isDrawnWider);
        if (isDrawnWider) {
            // The wide form has its own line and figure. It carries no arrows, side marks or tags.
            DrawWider(bend);
            return tree.Finish();
        }
        DrawLine();
        const Vector_c middle = DrawFigure();
        DrawSideMarks();
        DrawTags(middle);
        return tree.Finish();
    }

private:
    bool IsWider(const Link_s& of) const { return isTooNarrow(of, links, tree.map, across); }
    // Two arrows and 0.5 between them: with a width of 2.5 that takes 5.5.
    bool HasRoomForArrows(const Link_s& of) const { return lengthOnPaper(of, tree.map, across) >= 2 * d.arrow_width + 0.5; }

    // A narrow one is drawn wider, off its line. `bend`: from the line to where its extension lines turn aside.
    void DrawWider(const Vector_c& bend) {
        // A single narrow dimension is moved aside, towards where there is room. Several in a row
        // are spread together, so that their wide forms don't cover each other.
        const double width = WidthFor(*link);
        const bool isAlone = (link == links.begin() || !IsWider(*(link - 1))) && (link + 1 == links.end() || !IsWider(*(link + 1)));
        const Vector_c middle = (isAlone ? MiddleAside(width) : MiddleInFan(width)) + up * d.exaggeration_position;
        const Vector_c half = along * (width / 2);
        tree.Line(first - bend, middle - half);
        tree.Line(last - bend, middle + half);
        tree.Line(middle - half, middle + half);
        const double read = readable(angle);
        const bool isUpsideDown = Dot({-std::sin(read), std::cos(read), 0}, up) < -0.5;  // its text stands on the far side of its line
        // Where the text is read from the far side it would hang down from the line towards the
        // part. It is shifted by its height and twice the usual distance of 0.8.
        figureOver(tree, d, link->isChanged, text, middle + up * (isUpsideDown ? fontOf(d).GetHeight() + 1.6 : 0), angle);
    }
    // As wide as the properties want it, or as its text with 1 of air if that is more. Neighbours
    // in a fan use this for each other, so it must not depend on the dimension that asks.
    double WidthFor(const Link_s& of) const { return std::max(d.exaggeration_width, widthOf(isRunning ? text : of.Text(), fontOf(d)) + 1); }
    Vector_c MiddleInFan(double width) const {  // neighbours that are too narrow spread like a fan
        Link_t from = link, to = link;
        while (from != links.begin() && IsWider(*(from - 1))) --from;
        while (to + 1 != links.end() && IsWider(*(to + 1))) ++to;
        // The widths are lined up around the middle of the narrow run. Three of 8 come to 24, and
        // around 0 their middles stand at -8, 0 and 8. Each member works out the complete fan and
        // takes its own place.
        double whole = 0, before = 0;
        for (Link_t of = from; of <= to; ++of) {
            const double its = WidthFor(*of);
            whole += its;
            if (of < link) before += its;
        }
        const auto at = [&](const Vector_c& p) { return Dot(tree.map.ToPaper(p) - first, along); };
        const double centre = (at(from->first->points[0]) + at(to->last->points[1])) / 2;
        return first + along * (centre - whole / 2 + before + width / 2);
    }
    Vector_c MiddleAside(double width) const {
        enum Direction_e { LEFT, RIGHT };  // as it is read; else both ways
        // Half of what the wide form has more than the real one. Moved by this, one of its ends
        // lies over the real end and all the excess is on the other side.
        const double more = (width - geometry::Distance(first, last)) / 2;
        const auto isFree = [&](bool isNext) {  // up to the figure of the neighbour
            if (isNext ? link + 1 == links.end() : link == links.begin()) return true;
            const Link_s& of = isNext ? *(link + 1) : *(link - 1);
            // The neighbour's figure stands at its middle, so what is free beside it is half of
            // what its dimension has left over.
            return (lengthOnPaper(of, tree.map, across) - widthOf(of.Text(), fontOf(d))) / 2 > 2 * more;
        };
        // A direction of 0 means left here and 1 right. Other values leave the wide form centred.
        const double way = d.exaggeration_direction == LEFT ? -more : d.exaggeration_direction == RIGHT ? more : 0;
        const bool isToNext = Dot(forward, along) * way > 0;
        // The wanted side is taken if it is free, else the opposite one, else the wide form stays
        // at the middle.
        return (first + last) / 2 + forward * (isFree(isToNext) ? way : isFree(!isToNext) ? -way : 0);
    }

    void DrawLine() {
        const auto* const own = dynamic_cast<const drStraightDimension_c*>(&object);
        // A combined link ends at its last member, so that one's reach counts at the far end.
        const auto other = link->last == &d ? nullptr : all().GetStraightDimension(link->last->id);
        const double before = own ? own->GetEndReach(1) : 0, beyond = other ? other->GetEndReach(2) : own ? own->GetEndReach(2) : 0;
        tree.Line(first - along * before, last + along * beyond);
        // Running dimensions share their starting point, so they have an arrow only at the far
        // end. A neighbour is handed over as null at the ends of the chain.
        if (!isRunning) DrawArrow(first, -along, link == links.begin() ? nullptr : &*(link - 1));
        DrawArrow(last, along, link + 1 == links.end() ? nullptr : &*(link + 1));
    }
    // Without room for them slashes stand in place of arrows, or arrows from outside, where the next dimension has room for those.
    void DrawArrow(const Vector_c& tip, const Vector_c& out, const Link_s* next) {
        constexpr int slash = 3;
        const int shape = d.arrow_shape ? d.arrow_shape : 2;
        // Whatever the height of the arrows is, a slash is at least 1.5 high.
        const double slashHeight = std::max<double>(d.arrow_height, 1.5);
        const bool hasRoom = HasRoomForArrows(*link);
        // Arrows from outside lie over the neighbour and need room for its own two arrows as well.
        // At the end of the chain nothing is in the way.
        const bool isOutside = !hasRoom && d.short_dimension && !isRunning && (!next || HasRoomForArrows(*next));
        // There is no neighbour whose line could carry the arrow, so a tail of two arrow widths is
        // drawn for it.
        if (isOutside && !next) tree.Line(tip, tip + out * (2 * d.arrow_width));
        if (isOutside || hasRoom)
            tree.Arrow(shape, tip, isOutside ? -out : out, d.arrow_width, shape == slash ? slashHeight : d.arrow_height.value);
        else
            tree.Arrow(slash, tip, out, d.arrow_width, slashHeight);
    }

    Vector_c DrawFigure() {  // answers where it stands along the line
        const double upwards = std::atan2(up.y, up.x);
        if (isRunning) {
            // The figure of a running dimension stands at the end of its extension line and is
            // read along it.
            figureOver(tree, d, link->isChanged, text, last, upwards);
            return (first + last) / 2;
        }
        const std::vector<Figure_s> figures = figuresOf(d, tree.map, across);
        // The figure is taken for granted. That holds because narrow links are the ones left out
        // of the figures, and Draw has already sent those to DrawWider by the same test.
        const Figure_s& figure = *std::ranges::find(figures, d.id, &Figure_s::id);
        const Vector_c middle = MiddleOf(figure);
        const auto [at, textAngle] = StandOf(figure, text);
        textOver(tree, d, text, at, textAngle);
        if (link->isChanged) DrawCloud(figures);
        // The sum goes beyond the overshoot of the extension line at the last point, half its own
        // length farther out, since it is placed by its middle.
        if (d.sub_type == withSum) {  // what it comes to from the first point on, beyond the line
            const double overshoot = ExtensionLine_s().overshoot;
            const std::string sum = valueText(d, total);
            textOver(tree, d, sum, last + up * (widthOf(sum, fontOf(d)) / 2 + overshoot + 0.5), upwards);
        }
        return middle;
    }

    // The place of a figure is a coordinate on the whole sheet. Subtracting that of the first
    // point gives the way along the line.
    Vector_c MiddleOf(const Figure_s& figure) const { return first + across * (figure.middle - Dot(first, across)); }
    std::pair<Vector_c, double> StandOf(const Figure_s& figure, const std::string& its) const {  // its middle and how it is turned
        const double overshoot = ExtensionLine_s().overshoot, height = fontOf(d).GetHeight();
        if (figure.isUpright) {
            const double turned = readable(angle + std::numbers::pi / 2);
            // placeOver will lift the text by 0.8 beside its line. Half the height and this lift
            // are taken back here, so that an upright figure is centred on its place.
            const Vector_c centre = MiddleOf(figure) + up * (overshoot + 0.5 + widthOf(its, fontOf(d)) / 2),
                           aside{-std::sin(turned), std::cos(turned), 0};
            return {centre - aside * (d.text_on_line == 0 ? 0 : height / 2 + 0.8), turned};
        }
        // Raised figures stand away from the part. With an overshoot of 1.5 and letters of 3 that
        // is 1.2 up if the text is read that way, else 5.5 down, which makes room for its height.
        const double beyond = Dot(above, up) > 0 ? overshoot - 0.3 : -(overshoot + height + 1);  // never among the extension lines
        return {MiddleOf(figure) + above * (figure.raised ? beyond : 0), angle};
    }

    // One cloud stands around changed figures that are close to each other, and it leaves the others beside it readable. The first of them
    // draws it.
    void DrawCloud(const std::vector<Figure_s>& figures) {
        // With arcs of 2 a cloud needs 1.6 beside its figures, and changed figures less than 7.2
        // apart share one.
        const double reach = clearOfCloud + arcOfCloud() / 2, near = 2 * reach + 4;
        std::vector<Rect_s> others;
        std::vector<std::pair<std::vector<int>, Rect_s>> clouds;  // around which dimensions
        for (const Figure_s& figure : figures) {
            // Figures carry the number of the first member of their link, and the text to be
            // measured comes from there.
            const Link_s& of = *std::ranges::find(links, figure.id, [](const Link_s& one) { return one.first->id; });
            const Rect_s place = PlaceOf(figure, of.Text());
            if (!of.isChanged) {
                others.push_back(place);
                continue;
            }
            const auto isBeside = [&](const auto& cloud) {  // not below it: there the next line has its figures
                return place.y0 < cloud.second.y1 && place.y1 > cloud.second.y0 && cloud.second.Grown(near).Touches(place);
            };
            if (const auto cloud = std::ranges::find_if(clouds, isBeside); cloud != clouds.end()) {
                cloud->first.push_back(figure.id);
                cloud->second = cloud->second.With(place);
            } else {
                clouds.push_back({{figure.id}, place});
            }
        }
        // Each dimension works out the clouds of the complete chain. Only the one whose figure
        // opened a cloud goes on, so no cloud is drawn twice.
        const auto own = std::ranges::find(clouds, d.id, [](const auto& cloud) { return cloud.first.front(); });
        if (own == clouds.end()) return;
        Rect_s place = own->second;
        // An unchanged figure that stands between changed ones is taken into the cloud, as the
        // outline would run through it otherwise.
        for (const Rect_s& other : others)  // between them, though it may be raised
            if (other.x0 > place.x0 && other.x1 < place.x1 && place.Grown(reach).Touches(other)) place = place.With(other);
        for (const auto& cloud : clouds)
            if (&cloud != &*own) others.push_back(cloud.second);
        std::array<CloudSide_s, 4> sides;
        sides.fill({clearOfCloud});
        for (const Rect_s& other : others) {
            if (!place.Grown(reach).Touches(other)) continue;
            // In the order of the sides in cloudAround: below, right, above, left. The largest gap
            // tells on which side the neighbour lies, as the others are negative or smaller.
            const std::array gaps{place.y0 - other.y1, other.x0 - place.x1, other.y0 - place.y1, place.x0 - other.x1};
            const size_t side = static_cast<size_t>(std::ranges::max_element(gaps) - gaps.begin());
            // The outline is drawn halfway between the two and straight: with a gap of 0.8 it
            // keeps 0.4 from the figures. If nothing lies between them, the side keeps its arcs.
            if (gaps[side] > 0) sides[side] = {std::min(sides[side].clear, gaps[side] / 2), true};
        }
        // The rectangles are measured along the line as it is read and above it, so the corner is
        // turned back into a point on paper.
        const Vector_c corner = forward * place.x0 + above * place.y0;
        cloudAround(tree, d, {corner, forward, above, readable(angle), place.Width(), place.Height()}, sides);
    }
    // Upright figures are measured in the same directions as the others, so that all of them can
    // be compared. Two opposite corners are enough, as a text lies along one of the axes.
    Rect_s PlaceOf(const Figure_s& figure, const std::string& its) const {  // along its line as that is read, and above it
        const auto [middle, turned] = StandOf(figure, its);
        const TextPlace_s text = placeOver(d, its, middle, turned);
        const Vector_c end = text.at + text.along * text.width + text.up * text.height;
        const auto [x0, x1] = std::minmax({Dot(text.at, forward), Dot(end, forward)});
        const auto [y0, y1] = std::minmax({Dot(text.at, above), Dot(end, above)});
        return {x0, y0, x1, y1};
    }

    void DrawSideMarks() {  // on which side of the point the plate lies
        constexpr int automatic = 2;
        if (!d.side_mark) return;
        // The automatic way finds the side from the plates themselves. Otherwise the properties
        // name a symbol for each end, and a negative number leaves it out.
        if (d.side_mark == automatic) return drawPlateSides(tree, d, first, last);
        tree.Pen(d.side_colour);
        if (d.side_symbol1 >= 0) tree.Symbol("bramix", d.side_symbol1, first + up * d.side_offset, d.side_size, angle);
        if (d.side_symbol2 >= 0) tree.Symbol("bramix", d.side_symbol2, last + up * d.side_offset, d.side_size, angle);
    }

    // The middle lower tag stands below the line; the others at the ends of the set, three at each.
    void DrawTags(const Vector_c& middle) {
        // The rows beside the ends are 1.7 letter heights apart, 5.1 for letters of 3, with one
        // above the line, one on it and one below.
        const double row = d.text_height * 1.7;
        textOver(tree, d, tagText(d.tags[3], d), middle - above * row, angle);
        // The right end belongs to the last member of the link, which isn't this dimension if
        // several are drawn as one.
        const bool hasLeft = all().HasLeftTags(object.GetId(), d.set), hasRight = all().HasRightTags(link->last->id, d.set);
        // On the left, tags 0, 1 and 2 go from top to bottom; on the right, 6, 5 and 4 do.
        for (int i = 0; hasLeft && i < 3; ++i) DrawTagBeside(i, first + above * ((1 - i) * row), -along);
        for (int i = 0; hasRight && i < 3; ++i) DrawTagBeside(6 - i, last + above * ((1 - i) * row), along);
    }
    void DrawTagBeside(int tag, const Vector_c& end, const Vector_c& out) {
        constexpr int rightUpper = 6;
        const auto* set = tag == rightUpper && state().current ? state().current->store.Get<drDimensionSet_s>(d.set) : nullptr;
        // The grouping mark of the set takes the place of the upper right tag.
        const std::string its = set && set->grouping_mark ? groupingMark(*set) : tagText(d.tags[static_cast<size_t>(tag)], d);
        // Each tag has its bit here, counted from the lowest: a value of 5 turns tags 0 and 2.
        const bool isTurned = d.tag_rotation >> tag & 1;
        const double half = isTurned ? fontOf(d).GetHeight() : widthOf(its, fontOf(d)) / 2;
        textOver(tree, d, its, end + out * (half + 2), angle + (isTurned ? std::numbers::pi / 2 : 0));
    }

    const drObject_c& object;
    const drDimension_s& d;
    const std::vector<Link_s>& links;
    const Link_t link;
    Tree_c tree;

    // On paper: away from the part, and square to that
    const Vector_c up = Normalised(tree.map.VectorToPaper(d.direction)), across{up.y, -up.x, 0};
    // The first point is that of this dimension, the last one that of the member at the end of the
    // link. Both are moved to where the part is really seen.
    const Vector_c firstPoint = tree.map.ToPaper(onPart(d, 0)), lastPoint = tree.map.ToPaper(onPart(*link->last, 1));
    // The level of the line comes from the reference point that the chain has in common, so its
    // members stand in one row though their points lie at different heights.
    const Vector_c anchor = tree.map.ToPaper(d.reference) + up * d.distance;
    // The measured points, moved square to the line onto it.
    const Vector_c first = anchor + across * Dot(firstPoint - anchor, across), last = anchor + across * Dot(lastPoint - anchor, across);
    // Points that fall together on paper give no direction, so the line takes the one square to
    // the extension lines.
    const Vector_c along = geometry::Distance(first, last) > 0 ? Normalised(last - first) : across;  // the line
    const double angle = std::atan2(along.y, along.x);
    const Vector_c forward{std::cos(readable(angle)), std::sin(readable(angle)), 0}, above{-forward.y, forward.x, 0};  // as it is read
    const bool isRunning = d.sub_type == 2;  // its figure tells the distance from the first point of the chain
    // In the model, along the line, from the common reference to the end of the link. Running
    // figures and sums tell this.
    const double total = std::abs(Dot(link->last->points[1] - d.reference, {d.direction.y, -d.direction.x, 0}));
    const std::string text = isRunning ? valueText(d, total) : link->Text();
};

// Answers nothing for a dimension that has been combined into a neighbour, which isn't a failure.
// The search compares addresses and depends on linksOf having put in this very record.
Tree_t straight(const drObject_c& object, const drDimension_s& d) {
    if (d.points.size() < 2) return nullptr;
    const std::vector<Link_s> links = linksOf(d);
    const auto link = std::ranges::find(links, &d, &Link_s::first);
    if (link == links.end()) return nullptr;  // the first one of its equals stands for it
    return Straight_c(object, d, links, link).Draw();
}

}  // namespace

// Precision: the parts of a degree that are told, 10, 100 or 1000; below 10 as that of lengths. Format: 2 minutes, 3 and seconds.
std::string angleText(const drDimension_s& d, double degrees) {
    // The sign for degrees goes behind the number, or between degrees and minutes in the formats 2
    // and 3.
    const int precision = d.precision, format = d.format;
    char text[64];
    if (format == 2 || format == 3) {
        const int parts = format == 2 ? 60 : 3600;
        // Rounded once, in the smallest unit that is told, so that a carry reaches the degrees:
        // 29.9999 in minutes is 1800, which gives 30 and 00 and not 29 and 60.
        const long long all = std::llround(degrees * parts), rest = all % parts;
        if (format == 2)
            std::snprintf(text, sizeof text, "%02lld'", rest);
        else
            std::snprintf(text, sizeof text, "%02lld'%02lld\"", rest / 60, rest % 60);
        return std::to_string(all / parts) + degreeSign() + text;
    }
    // A precision of 100 gives two decimals, and so does 3. The small addition keeps a logarithm
    // slightly below a whole number from losing one.
    const int decimals = precision < 10 ? precision - 1 : static_cast<int>(std::log10(precision) + 1e-6);
    std::snprintf(text, sizeof text, "%.*f", std::clamp(decimals, 0, 4), degrees);
    std::string number = text;
    // 45.50 becomes 45.5 and 45.00 becomes 45. The test for the point protects whole numbers,
    // where 90 would turn into 9.
    if (number.find('.') != std::string::npos) number.erase(number.find_last_not_of('0') + 1);
    if (number.back() == '.') number.pop_back();
    all().PresentNumber(number, false);
    return number + degreeSign();
}

namespace {

std::string slopeText(double base, double rise) {
    // Base and rise in whole units, or else the rise in inches for a run of 12.
    if (!boolOption("QZ_IMPERIAL_TRIANGLES")) return tools::FormatText("%.0f / %.0f", base, rise);
    constexpr long long run = 12, parts = 16;  // inches to the foot, in sixteenths
    // For a base of 300 and a rise of 110 it comes to 70 sixteenths, that is 4 inches and 6
    // sixteenths; divided by their common 2, the text is 12 / 4 3/8.
    const long long all = std::llround(rise / base * run * parts), inches = all / parts, rest = all % parts, common = std::gcd(rest, parts);
    // Zero inches are left out in front of a fraction, but written if there is none.
    std::string text = inches || !rest ? std::to_string(inches) : "";
    if (rest) text += (inches ? " " : "") + std::to_string(rest / common) + '/' + std::to_string(parts / common);
    return std::to_string(run) + " / " + text;
}

double turnTo(const Vector_c& a, const Vector_c& b) {  // counter-clockwise
    // From above 0 to a full turn. A result that is almost the full turn counts as none, or equal
    // legs would be drawn as a complete circle.
    const double turn = std::atan2(b.y, b.x) - std::atan2(a.y, a.x), whole = turn <= 0 ? turn + 2 * std::numbers::pi : turn;
    return 2 * std::numbers::pi - whole < 1e-4 ? 0 : whole;  // the model has changed: both legs lie on one line
}

Tree_t angle(const drObject_c& object, const drDimension_s& d) {
    if (d.points.size() < 2) return nullptr;
    Tree_c tree(object, LEVEL_DIMENSION);
    tree.Pen(d.line_colour);
    // Legs that the program found go counter-clockwise in the model; those that the user picks as he sees them.
    const bool isMirrored = tree.map.VectorToPaper({1, 0, 0}).x < 0;
    // In a mirrored view the legs change places, so that the drawn arc covers the angle that was
    // meant. The choice between the two sides is exchanged with them, while 3, which is neither,
    // stays.
    const bool isReflected = isMirrored && !d.bases.empty() && isTurn(d.bases[0].word);
    const int sides = isReflected && (d.sides == 1 || d.sides == 2) ? 3 - d.sides : d.sides;
    const Vector_c centre = tree.map.ToPaper(d.centre), a = tree.map.ToPaper(d.points[isReflected ? 1 : 0]) - centre,
                   b = tree.map.ToPaper(d.points[isReflected ? 0 : 1]) - centre;
    // The distance is measured on paper from the vertex. Without one the arc goes through the
    // farther point.
    const double radius = d.distance > 0 ? d.distance : std::max(geometry::Length(a), geometry::Length(b));
    const double start = std::atan2(a.y, a.x);
    const double sweep = turnTo(a, b);
    // Mirrored like the view, so that both the arc and the figure are counted in the same sense.
    const auto leg = [&](size_t i) {
        const Vector_c way = d.points[i] - d.centre;
        return isMirrored ? Vector_c{-way.x, way.y, 0} : way;
    };
    const double told = isReflected ? turnTo(leg(1), leg(0)) : turnTo(leg(0), leg(1));  // other than on paper where the view is shortened
    const auto at = [&](double angle, double r) { return centre + Vector_c{r * std::cos(angle), r * std::sin(angle), 0}; };
    extensionLine(tree, d, centre + a, at(start, radius));
    extensionLine(tree, d, centre + b, at(start + sweep, radius));
    // The cosines keep the triangle to angles below about 87 degrees, as the rise grows without
    // limit towards the right angle. This applies to the angle on paper and to the one in the
    // model.
    if (d.sub_type == 3 && std::min(std::cos(sweep), std::cos(told)) > 0.05 &&
        sweep < std::numbers::pi) {  // a triangle of slope in place of the arc
        const std::string text = slopeText(d.triangle, d.triangle * std::tan(told));
        figureOver(tree, d, !d.clouds.empty(), text, at(start + sweep / 2, radius), start + sweep / 2);
        // The second leg is lengthened by the cosine, so its end stands square above the end of
        // the first and the triangle has a right angle there.
        tree.Strip({centre, at(start, radius), at(start + sweep, radius / std::cos(sweep))}, true);
        return tree.Finish();
    }
    if (sweep > 0) tree.Arc(at(start, radius), at(start + sweep, radius), BulgeOfSweep(sweep));
    const int shape = d.arrow_shape ? d.arrow_shape : 2;
    const auto tangent = [&](double angle, double sign) { return Vector_c{-std::sin(angle) * sign, std::cos(angle) * sign, 0}; };
    const std::string number = d.text_hidden ? "" : angleText(d, told * 180 / std::numbers::pi);
    const std::string text = tagText(d.prefix, d) + number + tagText(d.postfix, d);
    const double size = std::max(doubleOption("QZ_ANGLE_DIMENSION_SYMBOL_SIZE_FACTOR", 1), 0.1), arrow = d.arrow_width * size;
    const double width = widthOf(text, fontOf(d)), tail = 2 * arrow;
    // The arc must hold the figure and also two arrows, whichever takes more.
    const bool isNarrow = radius * sweep < std::max(width, tail);  // arrows from outside, and the figure beside them
    for (const auto& [end, sign] : {std::pair(start, -1.0), std::pair(start + sweep, 1.0)}) {
        const Vector_c tip = at(end, radius), out = tangent(end, sign);
        tree.Arrow(shape, tip, out * (isNarrow ? -1.0 : 1.0), arrow, d.arrow_height * size);
        if (!isNarrow) continue;
        // With 1 or 3 the figure stands beyond the second leg and with 2 beyond the first. The
        // line is lengthened by its width there.
        const bool hasFigure = sign > 0 ? sides & 1 : sides == 2;
        tree.Line(tip, tip + out * (tail + (hasFigure ? width : 0)));
        if (hasFigure) figureOver(tree, d, !d.clouds.empty(), text, tip + out * (tail + width / 2), std::atan2(out.y, out.x));
    }
    if (isNarrow) return tree.Finish();
    const double middle = start + sweep / 2, lineAngle = middle + std::numbers::pi / 2, read = readable(lineAngle);
    const bool isInside = Dot({-std::sin(read), std::cos(read), 0}, at(middle, 1) - centre) < 0;  // it stands outside of the arc
    // When the letters point to the centre, the text is moved out by its height and twice the
    // distance of 0.8, so it is as clear of the arc as elsewhere.
    figureOver(tree, d, !d.clouds.empty(), text, at(middle, radius + (isInside ? fontOf(d).GetHeight() + 1.6 : 0)), lineAngle);
    return tree.Finish();
}

// A positive distance puts the figure outside of the arc; zero or a negative one puts the line
// inside, through the centre.
Tree_t radius(const drObject_c& object, const drDimension_s& d) {
    if (d.points.empty()) return nullptr;
    Tree_c tree(object, LEVEL_DIMENSION);
    tree.Pen(d.line_colour);
    const Vector_c centre = tree.map.ToPaper(d.centre), onArc = tree.map.ToPaper(d.points[0]);
    const double told = geometry::Distance(d.points[0], d.centre) * (d.sub_type == diameterType ? 2 : 1);
    // A prefix that was typed replaces the sign for radius or diameter.
    const std::string text = (d.prefix.text.empty() && !d.text_hidden ? signOfRadius(d.sub_type) : "") + valueText(d, told);
    // Outside, the line must be long enough for the text and the arrow, even if the distance from
    // the properties is shorter.
    const double width = widthOf(text, fontOf(d)),
                 outside = d.distance > 0 ? std::max(d.distance, width + d.arrow_width + 1) : 0;  // clear of the arc
    const Vector_c out = Normalised(onArc - centre), end = onArc + out * outside;
    constexpr double longest = 60;  // on paper: a centre farther away lies in other views, or off the sheet
    const double toCentre = std::min(geometry::Distance(centre, onArc), longest);
    // A negative distance tells how far the line runs inwards from the arc. It can go beyond the
    // centre, but it doesn't shorten the way to it.
    const Vector_c inner = onArc - out * std::max(-d.distance, toCentre);  // the centre, or beyond it
    tree.Line(d.distance > 0 ? onArc : inner, end);
    tree.Arrow(d.arrow_shape ? d.arrow_shape : 2, onArc, d.distance > 0 ? -out : out, d.arrow_width, d.arrow_height);
    // Outside, the text ends where the line does. Inside, it stands at the middle between the arc
    // and the inner end.
    const Vector_c middle = d.distance > 0 ? end - out * (width / 2) : (inner + onArc) / 2;
    figureOver(tree, d, !d.clouds.empty(), text, middle, std::atan2(out.y, out.x));
    return tree.Finish();
}

Tree_t curved(const drObject_c& object, const drDimension_s& d) {  // along an arc around the centre
    if (d.points.size() < 2) return nullptr;
    Tree_c tree(object, LEVEL_DIMENSION);
    tree.Pen(d.line_colour);
    const Vector_c centre = tree.map.ToPaper(d.centre), a = tree.map.ToPaper(d.points[0]), b = tree.map.ToPaper(d.points[1]);
    // The line of the dimension is an arc around the same centre, farther out than the reference
    // point by the distance.
    const double r = geometry::Distance(tree.map.ToPaper(d.reference), centre) + d.distance;
    const Vector_c fa = centre + Normalised(a - centre) * r, fb = centre + Normalised(b - centre) * r;
    extensionLine(tree, d, a, fa);
    extensionLine(tree, d, b, fb);
    const Vector_c u = fa - centre, v = fb - centre;
    // Lies between minus and plus half a turn, with a sign for the direction, so the order of the
    // two points doesn't matter.
    const double sweep = std::atan2(u.x * v.y - u.y * v.x, u.x * v.x + u.y * v.y);  // the shorter way
    tree.Arc(fa, fb, BulgeOfSweep(sweep));
    const bool isOnBar = isCentreTied(d) && d.bases.back().word == ARC_CENTRE;  // not by hand
    // For a dimension tied to the centre of an arc the radius is asked of the object, with the
    // measured one as a hint. Otherwise the first point gives it.
    const double near = geometry::Distance(d.points[0], d.centre), modelRadius = isOnBar ? radiusOfFace(d.objects.back(), near) : near;
    const double turn = turnTo(d.points[0] - d.centre, d.points[1] - d.centre);
    // A radial one tells the length of the arc, else the straight way between the points: for a
    // quarter turn at a radius of 1000 that is 1571 or 1414. The smaller turn is used, as on
    // paper.
    const double value =
        d.radial ? std::min(turn, 2 * std::numbers::pi - turn) * modelRadius : geometry::Distance(d.points[0], d.points[1]);
    const double middle = std::atan2(u.y, u.x) + sweep / 2;
    figureOver(tree, d, !d.clouds.empty(), valueText(d, value), centre + Vector_c{std::cos(middle) * r, std::sin(middle) * r, 0},
               middle + std::numbers::pi / 2);
    const int shape = d.arrow_shape ? d.arrow_shape : 2;
    // Both arrows follow the tangent and point away from the arc between them, so their sign
    // changes with its direction.
    tree.Arrow(shape, fa, Vector_c{u.y, -u.x, 0} * (sweep > 0 ? 1 : -1), d.arrow_width, d.arrow_height);
    tree.Arrow(shape, fb, Vector_c{-v.y, v.x, 0} * (sweep > 0 ? 1 : -1), d.arrow_width, d.arrow_height);
    return tree.Finish();
}

}  // namespace

// The kept links point at records in the store and must not be used once that is gone. Empty keys
// hold no drawing, and as the caches are asked only with a current one, nothing matches until the
// next chain has been worked out.
void forgetChain() {
    lastChain() = {};
    lastLinks() = {};
}

Tree_t drawDimension(const drObject_c& object) {
    // The cast isn't checked: the caller must hand in an object whose record is a dimension.
    const auto& d = static_cast<const drDimension_s&>(object.Record());
    const drView_s* view = state().current ? state().current->View(d.view) : nullptr;
    // It isn't read below, but it has a name so that it lives until the tree is finished. Without
    // a view it is made from an empty one.
    const Unfolded_c flat(view ? *view : drView_s());
    switch (d.main_type) {
        case 3: return angle(object, d);
        case 4: return radius(object, d);
        case 5: return curved(object, d);
        default: return straight(object, d);
    }
}

// Numbers -----------------------------------------------------------------------------------------------------------------------------

std::string DrawingTexts_i::FormatDimension(const drDimension_s& d, double length) {
    const int units = unitsOf(d);
    char text[64];
    if (units == feetAndInches) {
        const int parts = partsOfInch(d);
        constexpr double noise = 1e-3;  // as in lists
        // Everything is counted in the smallest fraction and rounded once, so a carry runs through
        // to inches and feet. 1000 mm in sixteenths are 630, that is 3 feet, 3 inches and 6
        // sixteenths, written 3'-3 3/8".
        long long all = static_cast<long long>(std::abs(length) / 25.4 * parts + 0.5 + noise);
        const long long feet = all / (12 * parts), inches = all / parts % 12;
        long long top = all % parts, bottom = parts;
        // Reduces the fraction. The bottom is a power of two, so halving is enough.
        while (top && top % 2 == 0) {
            top /= 2;
            bottom /= 2;
        }
        // A negative length that is rounded to nothing gets no minus.
        std::string out = length < 0 && all ? "-" : "";
        if (feet) out += std::to_string(feet) + "'-";
        // Inches are written if there are feet before them, even as 0, or if no fraction follows.
        // A lone fraction gets a 0 in front only if the option asks for it.
        if (feet || inches || !top || boolOption("QZ_DISPLAY_ZERO_INCHES")) out += std::to_string(inches) + (top ? " " : "");
        if (top) out += std::to_string(top) + '/' + std::to_string(bottom);
        return isTurnedOff("QZ_ALLOW_INCH_MARK_IN_DIMENSIONS") ? out : out + '"';
    }
    std::snprintf(text, sizeof text, "%.*f", decimalsOf(d), length / sizeOfUnit[units]);
    std::string number = text;
    constexpr int keepsZeros = 0;
    if (d.format != keepsZeros && number.find('.') != std::string::npos) {
        number.erase(number.find_last_not_of('0') + 1);
        if (number.back() == '.') number.pop_back();
    }
    // A small negative length such as -0.3 without decimals would read -0.
    if (number.find_first_not_of("-0.") == std::string::npos && number.starts_with('-')) number.erase(0, 1);
    // Comes after the zeros have been trimmed, because from here on the decimal point may be
    // another character.
    PresentNumber(number, d.grouping);
    constexpr int inches = 5;
    return units == inches && boolOption("QZ_INCH_SIGN_ALWAYS") ? number + '"' : number;
}

// 1/4" = 1'-0", 1" = 10'-0": the paper that stands for a foot, or the feet that an inch stands for.
static std::string scaleInInches(double scale) {
    // Answers an empty text for a scale that can't be written neatly, and FormatScale then falls
    // back to a ratio.
    drDimension_s asWritten;
    asWritten.units = 4;
    asWritten.precision = 5;  // to the thirty-second
    // The tolerance grows with the number, and values near 0 don't count as whole.
    const auto isWhole = [](double number) { return number > 0.5 && std::abs(number - std::round(number)) < 1e-6 * number; };
    if (scale <= 1) return {};
    // At a scale of 48 a foot takes a quarter of an inch, which is 8 thirty-seconds, and this form
    // is used. At 120 it would take 3.2 of them, so the next line tells that an inch stands for 10
    // feet.
    if (isWhole(12 / scale * 32)) return all().FormatDimension(asWritten, 12 * 25.4 / scale) + " = 1'-0\"";
    return isWhole(scale / 12) ? "1\" = " + std::to_string(std::lround(scale / 12)) + "'-0\"" : std::string();
}

std::string DrawingTexts_i::FormatScale(double scale) {
    // Written as a negation so that it also catches a value that is no number.
    if (!(scale > 0)) return {};
    const std::string own = option("QZ_DRAWING_SCALE_SEPARATOR_CHAR"), separator = own.empty() ? ":" : own;
    // A separator of the user's own switches the form in inches off.
    if (boolOption("QZ_IMPERIAL") && separator == ":")
        if (const std::string text = scaleInInches(scale); !text.empty()) return text;
    char number[32];
    std::snprintf(number, sizeof number, "%g", scale < 1 ? 1 / scale : scale);
    // The 1 stands on the side of the smaller: 0.5 gives 2:1 and 20 gives 1:20.
    return scale < 1 ? number + separator + '1' : '1' + separator + number;
}

// Puts the separators of the options into a plain number, in place. It answers false and changes
// nothing if the text is empty or holds other characters, such as the marks of feet and inches.
bool DrawingTexts_i::PresentNumber(std::string& number, bool grouping) {
    // Where the whole part ends: at the point, or at the end of the text if there is none.
    const size_t end = std::min(number.find('.'), number.size());
    if (number.empty() || number.find_first_not_of("+-.0123456789") != std::string::npos) return false;
    const size_t begin = number.find_first_of("0123456789");
    if (const std::string separator = option("QZ_DIMENSION_DECIMAL_SEPARATOR"); !separator.empty() && end < number.size())
        number.replace(end, 1, separator);
    if (!grouping || begin == std::string::npos) return true;
    const std::string own = option("QZ_DIMENSION_DIGIT_GROUPING_CHARACTER"), between = own.empty() ? " " : own;
    const size_t count = static_cast<size_t>(std::max(intOption("QZ_DIMENSION_DIGIT_GROUPING_COUNT", 3), 1));
    // Goes from the point to the left, so the places still to come aren't shifted by what is put
    // in: 1234567 gets blanks at 4 and then at 1. The start at the first digit keeps a separator
    // from following the sign.
    for (size_t at = end; at > begin + count;) number.insert(at -= count, between);
    return true;
}

// The tags at the ends belong to the set. A dimension without members around it counts as both the
// first and the last.
bool DrawingTexts_i::HasLeftTags(int dimension, int set) {
    const Ids_t members = all().GetMembers(set);
    return members.empty() || members.front() == dimension;
}
bool DrawingTexts_i::HasRightTags(int dimension, int set) {
    const Ids_t members = all().GetMembers(set);
    return members.empty() || members.back() == dimension;
}
// A previous that isn't 0 asks for the member before, else it is the one after. 0 means that there
// is none, or that the dimension isn't in its set.
int DrawingTexts_i::GetNeighbourDimension(int dimension, int previous) {
    const Ids_t members = all().GetMembers(all().GetDimensionSetOf(dimension));
    const auto found = std::ranges::find(members, dimension);
    if (found == members.end()) return 0;
    if (previous) return found == members.begin() ? 0 : *(found - 1);
    return found + 1 == members.end() ? 0 : *(found + 1);
}

}  // namespace drawings

// What the figure of this dimension alone would tell. It takes the start from its chain, so the
// rounding is the same as in the drawing, but it doesn't count equal neighbours even where they
// are drawn as one. Fewer than two points give 0.
double drToldLength(const drDimension_s& d) {
    const std::vector<drawings::Link_s> links = d.points.size() > 1 ? drawings::linksOf(d) : std::vector<drawings::Link_s>();
    return links.empty() ? 0 : drawings::Link_s{&d, &d, 1, links.front().start}.Told();
}

// The numbers of those dimensions that share one figure with this one, in the order of the set and
// including itself. Other kinds than straight ones, and numbers that can't be read, come back
// alone.
std::vector<int> drDrawnAsOne(int dimension) {
    drDimension_s d;
    if (!drawings::all().ReadRecord(dimension, d) || d.main_type > 2) return {dimension};
    const Ids_t members = drawings::all().GetMembers(d.set);
    // The record is a local copy, so the links may point at it here but must not leave this
    // function; just their numbers are used.
    for (const drawings::Link_s& link : drawings::linksOf(d)) {
        const auto first = std::ranges::find(members, link.first->id), last = std::ranges::find(members, link.last->id);
        if (first == members.end() || last == members.end()) continue;
        // Both ends of the link belong to the run, hence the step past the last one in the search
        // and in the answer.
        if (std::find(first, last + 1, dimension) != last + 1) return {first, last + 1};
    }
    return {dimension};
}
