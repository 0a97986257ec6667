// Texts, symbols, marks, weld marks.

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <numbers>
#include <numeric>
#include <optional>
#include <set>
#include <unordered_map>
#include <utility>

#include "corpa/model/model.h"
#include "geometry/vector_math.h"
#include "plana/arcs.h"
#include "plana/contents.h"
#include "plana/making/equal_marks.h"
#include "plana/making/features.h"
#include "plana/making/levels.h"
#include "plana/making/making.h"
#include "plana/mark_words.h"
#include "plana/outdated.h"
#include "plana/presentation_file.h"
#include "plana/state.h"
#include "plana/trees/blocks.h"
#include "plana/trees/leader_lines.h"
#include "plana/trees/tree.h"

namespace drawings {

namespace {

constexpr double weldLine = 7;  // length of the reference line, in heights of its letters

// Splits at line breaks, giving each line one element with the same font, colour and height. The
// loop runs while `at` is not past the end, so an empty text still gives one line and "a\n" gives
// two, the second empty.
Block_s layOutText(const std::string& text, const drFont_s& font, double height) {
    std::vector<std::vector<drMarkElement_s>> lines(1);
    drMarkElement_s element;
    element.font = font.FontName;
    element.colour = font.text_colour;
    element.height = height;
    for (size_t at = 0; at <= text.size();) {
        const size_t end = std::min(text.find('\n', at), text.size());
        element.text = text.substr(at, end - at);
        lines.back() = {element};
        at = end + 1;
        if (at <= text.size()) lines.emplace_back();
    }
    return layOut(lines);
}

// Where a leader line meets the frame: the middle of the side that looks at its end, or of the upper or lower edge if it would cross the
// text from there.
Vector_c anchorOf(const Block_s& block, const Vector_c& at, double angle, int frameType, const Vector_c& target) {
    // The work is done in the block's own system, with its lower left corner at the origin: the
    // target is turned back by the angle here, and the result is turned forward again at the end.
    const Vector_c size = frameSize(frameType, block.width, block.height);
    const Vector_c local = turned(target - at, -angle);
    constexpr double least = 0.6;  // it doesn't touch the letters
    // Half of what the frame adds to the width is the gap beside the text, but at least 0.6. A
    // target exactly above the middle counts as left, because only a greater x goes to the right
    // side.
    const double air = std::max((size.x - block.width) / 2, least), x = local.x > block.width / 2 ? block.width + air : -air;
    Vector_c anchor{x, frameType == 7 ? -0.5 : block.height / 2, 0};
    const Frame_s frame = frameAround(frameType, block.width, block.height);
    Rect_s own{0, 0, block.width, block.height};
    for (const Vector_c& p : Chords(frame.outline, frame.closed, 0.05)) own = own.With({p.x, p.y, p.x, p.y});
    // For a text of 20 x 4 in frame 2 and a target at (10, 30), the first anchor is (-1, 2). A
    // line from there would cut through the box, which reaches up to 5, so the anchor becomes (10,
    // 5).
    if (own.IsCrossedBy(anchor, local))
        anchor = {block.width / 2, local.y > block.height / 2 ? std::max(own.y1, block.height + least) : std::min(own.y0, -least), 0};
    return at + turned(anchor, angle);
}

Block_s blockOf(const drText_s& t) {
    if (t.category == GR_T_SYMBOL) {  // what a frame and leader lines see of it
        Block_s sign;
        sign.width = sign.height = t.height;
        return sign;
    }
    // A stored content takes precedence over the text in the record. Without one, a level mark has
    // its text worked out by levelText, and other categories show their text as it stands.
    if (t.content) return layOut(linesOf(all().GetStoredText(t.content), {t.model, t.view, 0, {}}), t.model, t.view);
    return layOutText(t.category == GR_T_LEVEL_MARK ? levelText(t) : t.text, t.font, t.height);
}

std::string distancesBetweenGroups(const drMark_s& m, const drMarkElement_s::Merge_s& how) {  // from middle to middle, along their row
    const drView_s* view = state().current ? state().current->View(m.view) : nullptr;
    geometry::Extrema_c row;
    std::vector<Vector_c> middles;
    std::vector<int32_t> groups = m.merged;
    groups.push_back(m.model);
    // A group without extents in this view is skipped, and without a view all are. Fewer than two
    // middles leave no distance to tell, so the result is empty and mergedContent drops the piece.
    for (const int group : groups)
        if (geometry::Extrema_c box; view && extentIn(*view, group, box)) row.Add(middles.emplace_back((box.min + box.max) / 2));
    if (middles.size() < 2) return {};
    // The row runs along x or y, whichever way the middles spread further. Sorting along that axis
    // makes the differences below positive and puts neighbours next to each other, whatever the
    // order of the merged groups.
    const auto along = row.max.x - row.min.x < row.max.y - row.min.y ? &Vector_c::y : &Vector_c::x;
    std::ranges::sort(middles, {}, along);
    std::vector<std::string> distances;
    drDimension_s whole;
    whole.precision = 1;
    for (size_t i = 1; i < middles.size(); ++i) {
        const double length = middles[i].*along - middles[i - 1].*along;
        const std::string distance = boolOption("QZ_IMPERIAL") ? lengthText(length) : all().FormatDimension(whole, length);
        // Unless the setting is "1", equal distances are told once. They are compared as formatted
        // text, so middles at 0, 200, 400 and 700 give the texts for 200 and 300, and lengths that
        // differ by less than the format shows count as equal.
        if (how.CCShowAlways == "1" || !std::ranges::count(distances, distance)) distances.push_back(distance);
    }
    std::string text = how.CCPrefix;
    // Comparing addresses finds the first entry; comparing the texts would also leave out the
    // separator before a later distance that reads the same.
    for (const std::string& distance : distances) text += (&distance == &distances.front() ? "" : how.CCSeparator) + distance;
    return text;
}

// What a mark says that stands for several groups of bars, as its settings put it together. "": they don't.
std::string mergedContent(const drMark_s& m) {
    enum Piece_e { TEXT = 1, PREFIX = 53, SINGLE_CONTENT, DISTANCES, BETWEEN_BLOCKS };
    constexpr int ofBars = 4;
    constexpr size_t ofMerged = 2;
    // Only marks of bars that have merged groups get a pattern. An empty or unreadable one returns
    // "", upon which blockOf falls back to putting a count before the usual content.
    const std::string pattern = m.kind == ofBars && !m.merged.empty() ? all().GetStoredText(m.set.value.content[ofMerged]) : "";
    std::vector<drMarkElement_s> pieces, single, whole;
    if (pattern.empty() || !all().ParseMarkContent(pattern, 1, pieces)) return {};
    all().ParseMarkContent(all().GetStoredText(m.content), 1, single);
    for (drMarkElement_s& piece : pieces) {
        if (piece.kind == SINGLE_CONTENT) {
            whole.insert(whole.end(), single.begin(), single.end());
            continue;
        }
        if (piece.kind == BETWEEN_BLOCKS) continue;  // all groups say the same
        if (piece.kind == PREFIX) {
            constexpr std::string_view number = "%NUMBER%";
            piece.text = piece.merge.BlockPrefixMulti;
            // The merged groups don't include the mark's own, hence the one more: with two others,
            // "%NUMBER%x" becomes "3x". Only the first occurrence is replaced.
            if (const size_t at = piece.text.find(number); at != std::string::npos)
                piece.text.replace(at, number.size(), std::to_string(m.merged.size() + 1));
            // A prefix that ends in a digit would run into a number that follows it, so "3" before
            // "8" is kept apart as "3 8".
            if (!piece.text.empty() && piece.text.back() >= '0' && piece.text.back() <= '9') piece.text += ' ';
        } else if (piece.kind == DISTANCES) {
            piece.text = distancesBetweenGroups(m, piece.merge);
        }
        // What has been worked out goes on as plain text, since the rebuilt content is parsed
        // again by linesOf. Pieces that came out empty are left out altogether.
        if (piece.kind == PREFIX || piece.kind == DISTANCES) {
            piece.kind = TEXT;
            if (piece.text.empty()) continue;
        }
        whole.push_back(std::move(piece));
    }
    return all().BuildMarkContent(whole, std::string::npos);
}

std::vector<std::vector<drMarkElement_s>> linesOfMark(const std::string& content, const ContentSource_s& source) {
    auto lines = linesOf(content, source);
    for (auto& line : lines)
        for (drMarkElement_s& e : line) e.font = fontOption("QZ_MARK_FONT", e.font);
    return lines;
}

// A mark that tells what assemblies are called counts these, however many parts of one it stands for.
void countAssembliesOnce(std::vector<int>& objects, const drMark_s& m) {
    // Does nothing unless the content has an element for the assembly position and none for the
    // part position. With a part position in it, the parts differ in what is told of them and each
    // has to count.
    std::vector<drMarkElement_s> elements;
    all().ParseMarkContent(all().GetStoredText(m.content), 1, elements);
    constexpr int assemblyPosition = 22, partPosition = 23;
    const auto tells = [&elements](int kind) { return std::ranges::count(elements, kind, &drMarkElement_s::kind) > 0; };
    if (!tells(assemblyPosition) || tells(partPosition)) return;
    model::Model_i& library = *state().modelLibrary;
    const std::string told = markText(m);
    std::set<int> mains;
    // The mark is tried on the main part of each object. If it says the same there, or the object
    // is that main part, only the first object with this main part stays: two plates of one
    // assembly and one of another count as 2. Objects without a main part, or with another text
    // there, are kept.
    std::erase_if(objects, [&](int part) {
        const int main = library.GetMainPart(library.GetAssemblyOf(part));
        drMark_s its = m;
        its.model = main;
        const bool isAssembly = main && (main == part || markText(its) == told);
        return isAssembly && !mains.insert(main).second;
    });
}

// The merged content of bar groups comes first and is laid out as it is. Otherwise the mark's own
// content is used, and if the mark stands for several objects its first line gets a number in
// front and, for parts, the text of their sides behind.
Block_s blockOf(const drMark_s& m) {
    constexpr int ofParts = 0;
    const ContentSource_s source{m.model, m.view, 0, {}};
    if (const std::string merged = mergedContent(m); !merged.empty()) return layOut(linesOfMark(merged, source), m.model, m.view);
    auto lines = linesOfMark(all().GetStoredText(m.content), source);
    if (!m.merged.empty() && !lines.front().empty()) {  // it stands for several
        std::vector<int> objects(m.merged.begin(), m.merged.end());
        // `merged` holds the others only, so the mark's own object is added before anything is
        // counted or asked for its sides.
        objects.push_back(m.model);
        if (m.kind == ofParts) countAssembliesOnce(objects, m);
        const Sides_s sides = m.kind == ofParts ? sidesOf(objects, m.view) : Sides_s{};
        const std::string postfix = sides.Text();
        // Taken after countAssembliesOnce has thinned out the list. With two parts near and two
        // far the number is 4, and it is halved to 2 unless the option for that case asks for all
        // of them; which option counts depends on whether one or several are near.
        size_t number = objects.size();
        if (!postfix.empty() && sides.near && sides.far &&  // as many on each side
            !boolOption(sides.near == 1 ? "QZ_COUNT_BOTH_PARTS_IN_NSFS_PART_MARK" : "QZ_COUNT_ALL_PARTS_IN_NSFS_REPEATED_PART_MARK"))
            number /= 2;
        // The number and the postfix copy the first element, which gives them its font, height and
        // colour. This is why an empty first line is ruled out above.
        drMarkElement_s text = lines.front().front();
        text.kind = 1;
        if (!postfix.empty()) {
            text.text = postfix;
            lines.front().push_back(text);
        }
        const std::string separator = option("QZ_MULTIPLIER_SEPARATOR_FOR_MERGED_PART_MARK");
        text.text = std::to_string(number) + (separator.empty() ? "x" : separator);
        constexpr int ofBars = 4, numberOfBars = 41;
        // This reference has to be taken after the postfix is appended, because push_back may move
        // the elements.
        drMarkElement_s& first = lines.front().front();
        const bool tellsOne = first.text == "1" && (first.kind == numberOfBars || first.name.starts_with("NUMBER"));
        if (m.kind == ofBars && tellsOne)  // "8 Ø12", not "8x1 Ø12"
            first.text = std::to_string(number);
        else if (number > 1)
            lines.front().insert(lines.front().begin(), text);
    }
    return layOut(lines, m.model, m.view);
}

// The upright box around a turned rectangle whose lower left corner is `at`. A text of 10 x 2 at
// the origin, turned by a quarter, gives x from -2 to 0 and y from 0 to 10.
Rect_s rectOf(const Vector_c& size, const Vector_c& at, double angle) {
    Rect_s rect{at.x, at.y, at.x, at.y};
    for (const Vector_c& corner : {Vector_c{size.x, 0, 0}, {size.x, size.y, 0}, {0, size.y, 0}}) {
        const Vector_c p = at + turned(corner, angle);
        rect = rect.With({p.x, p.y, p.x, p.y});
    }
    return rect;
}

// Of the part that a mark stands beside. None: it stands on it.
std::optional<Rect_s> partBeside(const drMark_s& mark, const Rect_s& text, const ViewMap_c& map) {
    const drView_s* view = state().current ? state().current->View(mark.view) : nullptr;
    geometry::Extrema_c box;
    // Without a view or extents there is no part to avoid either, so placeOfSign treats the mark
    // as if it stood on its part.
    if (!view || !extentIn(*view, mark.model, box)) return {};
    const Vector_c a = map.ToPaper(box.min), b = map.ToPaper(box.max);
    // Smallest and largest are sorted out again after the mapping, since a view that is turned on
    // paper can swap the two corners.
    const Rect_s part{std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    return part.Touches(text) ? std::nullopt : std::optional(part);
}

std::vector<Rect_s> figuresNear(const Rect_s& place, int world, const ViewMap_c& map) {  // of straight dimensions
    constexpr double beside = 10;                                                        // where short ones have their figures
    std::vector<Rect_s> figures;
    for (const int id : all().GetObjectIds(GR_O_DIMENSION, world)) {
        const auto* d = state().current->store.Get<drDimension_s>(id);
        if (!d || d->main_type > 2) continue;
        // `on` is a point of the dimension line on paper: the reference, moved by the distance
        // along the direction of the dimension.
        const Vector_c up = geometry::Normalised(map.VectorToPaper(d->direction)), on = map.ToPaper(d->reference) + up * d->distance;
        geometry::Extrema_c line;
        // Drops each measured point onto the dimension line. With `up` pointing along y and the
        // line at y = 10, a point at (5, 3) lands on (5, 10).
        for (const Vector_c& p : d->points) line.Add(map.ToPaper(p) + up * geometry::Dot(on - map.ToPaper(p), up));
        // A coarse test against the line widened by 10 comes first, so that textsOf is asked only
        // for dimensions that can have figures near the place. One without points has no line and
        // is skipped.
        if (!line.IsEmpty() && Rect_s{line.min.x, line.min.y, line.max.x, line.max.y}.Grown(beside).Touches(place))
            std::ranges::copy(textsOf(id), std::back_inserter(figures));
    }
    return figures;
}

// The sign is centred on this point and 4 high, so it ends 1 before the text. The offset turns
// with the text.
Vector_c beforeText(const Vector_c& text, double angle) { return text + turned({-3, 1.25, 0}, angle); }

// Of another mark, to keep clear of it: each changed one asks for all around it, each time that it is measured or drawn.
Vector_c sizeOfText(const drMark_s& m) {
    struct Known_s {
        int content, model;
        size_t merged;
        Vector_c size;
    };
    static std::unordered_map<int, Known_s> sizes;
    static std::pair<uint64_t, uint64_t> moment;
    const std::pair now(contentRevision(), state().current->ShownRevision());
    // Stores the present moment and compares it with the last one in a single step. Any change of
    // the contents or of the shown drawing empties the cache, as the text may then say something
    // else.
    if (std::exchange(moment, now) != now) sizes.clear();
    const auto known = sizes.find(m.id);
    // The size also has to belong to the same content, model and number of merged objects;
    // otherwise the mark is measured again and the entry replaced.
    if (known != sizes.end() && known->second.content == m.content && known->second.model == m.model &&
        known->second.merged == m.merged.size())
        return known->second.size;
    const Block_s block = blockOf(m);
    const Vector_c size{block.width, block.height, 0};
    sizes.insert_or_assign(m.id, Known_s{m.content, m.model, m.merged.size(), size});
    return size;
}

// The sign that a mark has changed stands before it, or where it covers neither its part nor a figure, another mark or a sign before one.
Vector_c placeOfSign(const drMark_s& mark, const Block_s& block, const Vector_c& at, const ViewMap_c& map) {
    // `half` is half the height of the sign and `away` the distance from its middle to the text.
    // `longest` and `highest` limit how far off another mark may begin and still be looked at.
    constexpr double away = 3, half = 2, longest = 100, highest = 20;  // other marks
    const auto around = [](const Vector_c& p) { return Rect_s{p.x, p.y, p.x, p.y}.Grown(half); };
    const Ids_t marks = all().GetObjectIds(GR_O_MARK, mark.view);
    const Rect_s own = rectOf({block.width, block.height, 0}, at, mark.angle);
    const std::optional<Rect_s> part = partBeside(mark, own, map);
    const std::vector<Rect_s> figures = figuresNear(own.Grown(away + half), mark.view, map);
    std::map<int, Rect_s> others;  // their texts, measured once for all places
    const auto textOf = [&](const drMark_s& other) {
        // A text is measured when it is first asked for. Several places are tried in turn, and the
        // same neighbours come up for most of them.
        const auto [known, isNew] = others.try_emplace(other.id);
        if (isNew) known->second = rectOf(sizeOfText(other), map.ToPaper(other.position), other.angle).Grown(0.5);
        return known->second;
    };
    const auto isFree = [&](const Vector_c& p) {
        // What stands close to the left of the text goes on above and below it: a column, the beams at it and their grid line.
        const bool isSqueezed = part && p.x < own.x0 && part->x1 <= own.x0 && own.x0 - part->x1 < away + half;
        if (isSqueezed || (part && part->Touches(around(p)))) return false;
        if (std::ranges::any_of(figures, [&](const Rect_s& figure) { return figure.Touches(around(p)); })) return false;
        // Other marks are sorted out by their position before their text is measured, which costs
        // more. A level text runs right and up from its position, so the search reaches far to the
        // left and down: for a sign at the origin, x from -102 to 7 and y from -22 to 4.
        const Rect_s sign = around(p), level{sign.x0 - longest, sign.y0 - highest, sign.x1 + away + half, sign.y1 + half};
        return std::ranges::none_of(marks, [&](int id) {
            const auto* other = id == mark.id ? nullptr : state().current->store.Get<drMark_s>(id);
            if (!other) return false;
            const Vector_c there = map.ToPaper(other->position);
            // A turned text may come from any direction, so for it the sign is widened by
            // `longest` on all sides.
            if (!(other->angle == 0 ? level : sign.Grown(longest)).Holds({there.x, there.y, there.x, there.y})) return false;
            return (other->changed && around(beforeText(there, other->angle)).Touches(sign)) || textOf(*other).Touches(sign);
        });
    };
    // Beside the text, the sign is level with its upper or lower edge. For a text from y = 0 to 6,
    // `lower` is 4 and the sign covers 2 to 6, so it doesn't rise above the text; `upper` is 2,
    // and it doesn't sink below.
    const double left = own.x0 + half, lower = own.y1 - half, upper = own.y0 + half;  // beside a part above or below the text
    // The order is the preference, since the first free place is taken.
    for (const Vector_c& p : {beforeText(at, mark.angle),
                              {own.x1 + away, at.y + 1.25, 0},
                              {own.x0 - away, lower, 0},
                              {own.x1 + away, lower, 0},
                              {own.x0 - away, upper, 0},
                              {own.x1 + away, upper, 0},
                              {left, own.y1 + away, 0},
                              {left, own.y0 - away, 0}})
        if (isFree(p)) return p;
    // If no place is free the sign stands at the usual one: covering something is accepted,
    // leaving the sign out is not.
    return beforeText(at, mark.angle);
}

}  // namespace

Tree_t drawText(const drObject_c& object) {
    const auto& t = static_cast<const drText_s&>(object.Record());
    Tree_c tree(object, LEVEL_MARK);
    tree.Pen(t.line_colour);
    Vector_c at = tree.map.ToPaper(t.position);
    double angle = t.angle;
    if (t.category == GR_T_SYMBOL) {
        tree.Pen(t.text_colour);
        tree.Symbol(t.text, t.symbol, at, t.height, angle);
        const Block_s sign = blockOf(t);
        const Vector_c corner = at - turned({t.height / 2, t.height / 2, 0}, angle);
        draw(tree, sign, corner, angle, t.frame_type, t.line_colour);
        drawLeaderLines(tree, object, t.line_colour, t.arrow,
                        [&](const Vector_c& next) { return anchorOf(sign, corner, angle, t.frame_type, next); });
        return tree.Finish();
    }
    const Block_s block = blockOf(t);
    const bool alongLine = t.kind == 2 || t.kind == 3 || t.kind == 512 || t.kind == 10003;
    // Two equal points give no direction; the text then keeps its own position and angle.
    if (alongLine && !(t.first == t.second)) {
        const Vector_c a = tree.map.ToPaper(t.first), b = tree.map.ToPaper(t.second), along = b - a;
        angle = std::atan2(along.y, along.x);
        // A line that runs to the left at 180 degrees gets its text at 0, and one at 135 degrees
        // at -45. The small tolerance keeps upright lines, at 90 degrees either way, from flipping
        // through rounding.
        if (std::abs(angle) > std::numbers::pi / 2 + 1e-6)
            angle += angle > 0 ? -std::numbers::pi : std::numbers::pi;  // readable from below
        // Centres the text over the middle of the line, 1 above it. It uses the final angle, so
        // "above" is as the reader sees it after a flip.
        at = (a + b) / 2 + turned({-block.width / 2, 1, 0}, angle);
    }
    draw(tree, block, at, angle, t.frame_type, t.line_colour);
    drawLeaderLines(tree, object, t.line_colour, t.arrow,
                    [&](const Vector_c& next) { return anchorOf(block, at, angle, t.frame_type, next); });
    if (t.changed && !isTurnedOff("QZ_HIGHLIGHT_MARK_CONTENT_CHANGES")) {
        tree.Pen(t.line_colour);
        tree.Symbol("bramix", 40, beforeText(at, angle), 4);
    }
    return tree.Finish();
}

Tree_t drawMark(const drObject_c& object) {
    const auto& m = static_cast<const drMark_s&>(object.Record());
    const drMarkSet_s& set = m.set.value;
    const Block_s block = blockOf(m);
    // A mark with nothing to say draws nothing at all, neither frame nor leader line.
    if (block.pieces.empty()) return nullptr;
    Tree_c tree(object, LEVEL_MARK);
    const Vector_c at = tree.map.ToPaper(m.position);
    draw(tree, block, at, m.angle, set.frame_type, set.line_colour);
    constexpr int ofParts = 0, ofNeighbours = 3;
    // A default arrow provides the height and width that hold when the options don't set them.
    const drArrow_s usual, arrow{2, set.ArrowType, doubleOption("QZ_MARK_LEADER_LINE_ARROW_HEIGHT", usual.height),
                                 doubleOption("QZ_MARK_LEADER_LINE_ARROW_LENGTH", usual.width)};
    LeaderLook_s look{doubleOption("QZ_MARK_LEADER_LINE_EXTENSION_LENGTH", 0)};
    // With short lines turned off, straight leader lines under the minimum length, 5 unless set
    // otherwise, are left out by drawLeaderLines. Other kinds of marks keep theirs.
    if ((m.kind == ofParts || m.kind == ofNeighbours) && isTurnedOff("QZ_DRAW_SHORT_LEADER_LINES_OF_PART_MARKS"))
        look.shortest = doubleOption("QZ_DRAW_SHORT_LEADER_LINES_OF_PART_MARKS_MINIMUM_LENGTH", 5);
    // A mark whose position equals `beside` gets no leader line.
    if (!(m.position == m.beside))
        drawLeaderLines(
            tree, object, set.line_colour, arrow, [&](const Vector_c& next) { return anchorOf(block, at, m.angle, set.frame_type, next); },
            look);
    if (m.changed && !isTurnedOff("QZ_HIGHLIGHT_MARK_CONTENT_CHANGES")) {
        tree.Pen(set.line_colour);
        tree.Symbol("bramix", 40, placeOfSign(m, block, at, tree.map), 4);
    }
    return tree.Finish();
}

// Sizes of what is drawn --------------------------------------------------------------------------------------------------------------

namespace {

Block_s blockOf(const drObject_c& object) {
    if (const auto* text = dynamic_cast<const drText_s*>(&object.Record())) return blockOf(*text);
    if (const auto* mark = dynamic_cast<const drMark_s*>(&object.Record())) return blockOf(*mark);
    return {};
}

}  // namespace

void DrawingTexts_i::GetContentSize(drObject_c& object, int& lines, double& height) {
    const Block_s block = blockOf(object);
    lines = block.lines;
    height = block.height;
}

void DrawingTexts_i::GetFrameSize(drObject_c& object, int frame, double& width, double& height) {
    const Block_s block = blockOf(object);
    const Vector_c size = frameSize(frame, block.width, block.height);
    width = size.x;
    height = size.y;
}

// Moves the point up, as seen by the text, by half of what the given height has beyond content and
// frame. With frame 2, content 5 high needs 7; at a height of 11 the point moves by (11 - 5 - 2) /
// 2 = 2.
void DrawingTexts_i::MoveFramePoint(int frame, double angle, double height, double contentHeight, Vector_c& p) {
    const double more = frameSize(frame, contentHeight, contentHeight).y - contentHeight;
    p += turned({0, (height - contentHeight - more) / 2, 0}, angle);
}

// Weld marks --------------------------------------------------------------------------------------------------------------------------

namespace {

// That style knows no letter before the size and no second line, and joins length and pitch with a dash.
bool isAiscStyle() { return boolOption("QZ_AISC_WELD_MARK"); }

// "%g" drops trailing zeros: 6.0 reads "6" and 3.5 stays "3.5". It keeps six significant digits.
std::string number(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%g", value);
    return text;
}

// In firms that work in inches: 5/16, 2 1/2 and, where they want feet, 3'-0
std::string sizeText(double value, bool hasFeet = false) {
    if (!boolOption("QZ_IMPERIAL")) return number(value);
    constexpr long long parts = 32;
    // Everything is counted in whole 32nds of an inch, so feet, inches and the fraction always add
    // up. 8 mm are 10 of them, and dividing by the common factor 2 gives 5/16.
    const long long all = std::llround(value / 25.4 * parts), feet = hasFeet ? all / (12 * parts) : 0;
    const long long inches = all / parts - 12 * feet, rest = all % parts, common = std::gcd(rest, parts);
    std::string text = feet ? std::to_string(feet) + "'-" : "";
    // Inches are written even when they are 0 if nothing else would be, or if feet stand before
    // them: 914.4 mm gives 3'-0 and a zero size gives "0".
    if (inches || !rest || feet) text += std::to_string(inches);
    if (rest) text += (inches || feet ? " " : "") + std::to_string(rest / common) + '/' + std::to_string(parts / common);
    return boolOption("QZ_ALLOW_INCH_MARK_IN_WELD_SYMBOLS") ? text + '"' : text;
}
std::string lengthText(double value) { return sizeText(value, isTurnedOff("QZ_USE_ONLY_INCHES_IN_WELD_LENGTH")); }

// Without a pitch only the length is told, or nothing if that is missing too. Otherwise 50 and 150
// read "50 (150)" for a stitch weld and "50-150" for others; the separator can be set.
std::string textBehind(const drWeldSide_s& side) {
    const std::string length = side.length > 0 ? lengthText(side.length) : "";
    if (side.cc <= 0) return length;
    if (side.stitch && !isAiscStyle()) return length + " (" + lengthText(side.cc) + ")";
    const std::string separator = option("QZ_WELD_LENGTH_CC_SEPARATOR_CHAR");
    return length + (separator.empty() ? "-" : separator) + lengthText(side.cc);
}

// Joins the number of joints, the weld's number and its reference with blanks, as in "4x 12 A".
// Parts that are missing leave no blank, and an empty result means that the text asks for no tail.
std::string textOfTail(const drWeldMark_s& w) {
    const size_t joints = markedJoints(w.id);
    std::string text = joints > 1 ? std::to_string(joints) + 'x' : "";
    for (const std::string& own : {w.number ? std::to_string(w.number) : "", w.reference})
        if (!own.empty()) text += (text.empty() ? "" : " ") + own;
    return text;
}

std::string textBefore(const drWeldSide_s& side) {
    return (isAiscStyle() ? "" : side.prefix) + (side.size > 0 ? sizeText(side.size) : "") +
           (side.EffectiveThroat > 0 ? '(' + sizeText(side.EffectiveThroat) + ')' : "");
}

drFont_c fontOf(const drWeldMark_s& w) { return drFont_c(drFont_s{fontOption("QZ_WELD_FONT", w.FontName), w.weld_colour, w.wheight}); }

// The symbols stand in the middle of the line, which is longer than usual where the texts beside them need it.
struct WeldLine_s {
    explicit WeldLine_s(const drWeldMark_s& w) {
        const double h = w.wheight;
        const drFont_c font = fontOf(w);
        const auto widest = [&](auto text) { return std::max(widthOf(text(w.above), font), widthOf(text(w.below), font)); };
        // drawSide ends the text before the symbol one height away from it, so 1.6 leaves 0.6 of a
        // height free at the start of the line. The wider of the two sides decides, as both
        // symbols share one place.
        symbol = std::max(weldLine / 2 * h, 1.6 * h + widest(textBefore));
        // The text behind starts one height after the symbol, which leaves 0.3 beyond it. `symbol`
        // must be set first. With letters of 3.5 and no texts the line is 24.5 long and the symbol
        // stands at 12.25.
        length = std::max({symbol + weldLine / 2 * h, symbol + 1.3 * h + widest(textBehind), doubleOption("QZ_MIN_WELD_LINE_LENGTH", 0)});
    }
    double symbol, length;
};

// Finish and angle stand beyond the symbol and its contour, one beyond the other; in heights of the letters from the middle of the symbol.
constexpr double rowHeight = 1.3;
double firstRow(const drWeldSide_s& side) { return side.contour ? 1.5 : 1.1; }

// Numbers of the weld types in the symbol library "welds": their own numbers. What stands below the line hangs from it.
void drawSide(Tree_c& tree, const drWeldMark_s& w, const drWeldSide_s& side, const Vector_c& at, int sign) {  // `at`: of the symbol
    if (side.type == 0 && side.size == 0) return;
    const double h = w.wheight;
    const drFont_c font = fontOf(w);
    // Text is placed by its lower left corner. Below the line it therefore goes down by its own
    // height as well, which leaves the same gap of 0.4 on both sides.
    const double y = sign > 0 ? 0.4 * h : -1.4 * h;
    const std::string size = textBefore(side);
    const Vector_c middle = at + Vector_c{0, sign * 0.7 * h, 0};
    tree.Text(size, font, at + Vector_c{-h - widthOf(size, font), y, 0}, 0);
    tree.Pen(w.weld_colour);
    // The size is negative below the line. With its middle 0.7 away and a height of 1.4, the
    // symbol just reaches the line from either side.
    if (side.type) tree.Symbol("welds", side.type, middle, sign * 1.4 * h);
    tree.Text(textBehind(side), font, at + Vector_c{h, y, 0}, 0);
    if (side.contour) tree.Symbol("welds", 100 + side.contour, middle + Vector_c{0, sign * 1.1 * h, 0}, sign * h);
    double away = firstRow(side);
    // Each call writes one row centred on the symbol and moves the next one further out. Below the
    // line the height of the letters is added: without a contour the rows start at -2.1 and -3.4
    // heights from the middle.
    const auto beyond = [&](const std::string& text) {
        tree.Text(text, font, middle + Vector_c{-widthOf(text, font) / 2, (sign > 0 ? away : -away - 1) * h, 0}, 0);
        away += rowHeight;
    };
    constexpr const char* finishes[] = {"", "G", "M", "C", "F", "S"};  // ground, machined, chipped, finished, smooth
    // The test keeps the index within the table; a finish outside it writes nothing and takes up
    // no row.
    if (side.finish > 0 && side.finish < int(std::size(finishes))) beyond(finishes[side.finish]);
    if (side.angle > 0) beyond(number(side.angle) + degreeSign());
    constexpr int groove[] = {2, 3, 4, 5, 6, 7, 8, 9, 21, 22};
    // An opening of zero is shown only for the types in this list, and only if the option asks for
    // it.
    const bool showsNone = std::ranges::count(groove, side.type) && boolOption("QZ_DRAW_ROOT_OPENING_EVEN_WHEN_ZERO");
    if (side.RootOpening > 0 || showsNone) {  // inside the symbol
        drFont_c small = font;
        small.SetHeight(0.6 * h);
        const std::string opening = sizeText(side.RootOpening);
        tree.Text(opening, small, middle + Vector_c{-widthOf(opening, small) / 2, sign > 0 ? 0 : -0.6 * h, 0}, 0);
    }
}

}  // namespace

// The box is relative to the start of the reference line and leaves out the line to the weld. It
// repeats the measures of drawSide and drawWeldMark, so a change there has to be made here too.
Rect_s shapeOf(const drWeldMark_s& w) {
    const double h = w.wheight;
    const auto height = [h](const drWeldSide_s& side) {
        const int rows = (side.angle > 0) + (side.finish > 0);
        // With an angle but no contour this is 0.7 + 1.1 + 1.3 = 3.1 heights, while the row itself
        // ends at 2.8. Without rows or contour a symbol or size takes 1.5, and an empty side keeps
        // 0.6.
        return rows || side.contour ? (0.7 + firstRow(side) + rowHeight * rows) * h : side.type || side.size > 0 ? 1.5 * h : 0.6 * h;
    };
    const std::string text = textOfTail(w);
    const double tail = w.w_weld || !text.empty() ? 1.3 * h + widthOf(text, fontOf(w)) : 0;
    return {0, -height(w.below), WeldLine_s(w).length + tail, std::max(height(w.above), w.w_workshop ? 2.5 * h : 0)};
}

Tree_t drawWeldMark(const drObject_c& object) {
    // A copy, so that the object's record stays as it is when takeWeld gets hold of it. This comes
    // before the line is measured, because its length depends on the texts.
    drWeldMark_s w = static_cast<const drWeldMark_s&>(object.Record());
    takeWeld(w);
    Tree_c tree(object, LEVEL_MARK);
    const Vector_c at = tree.map.ToPaper(w.position);
    const WeldLine_s line(w);
    const double h = w.wheight, length = line.length;
    tree.Pen(w.line_colour);
    tree.Line(at, at + Vector_c{length, 0, 0});
    if (w.line_shape == 1 && !isAiscStyle()) {  // the second line, dashed
        tree.Pen(w.line_colour, 2);
        tree.Line(at + Vector_c{0, -0.3 * h, 0}, at + Vector_c{length, -0.3 * h, 0});
    }
    drawSide(tree, w, w.above, at + Vector_c{line.symbol, 0, 0}, 1);
    drawSide(tree, w, w.below, at + Vector_c{line.symbol, 0, 0}, -1);
    // drawSide leaves the pen in the colour of the weld, and the dashed line may have changed its
    // type; both are put back for the rest.
    tree.Pen(w.line_colour);
    // A base point at the origin counts as not set. The tip then coincides with the start, and
    // neither line nor arrow is drawn.
    const Vector_c tip = w.base.point == Vector_c{} ? at : tree.map.ToPaper(w.base.point);
    const std::string text = textOfTail(w);
    const bool tail = w.w_weld || !text.empty();
    // The line to the weld leaves from the right end if the tip lies beyond the middle, but a tail
    // occupies that end and forces it to the left one. The circle and the flag go to the same
    // knee.
    const Vector_c knee = !tail && tip.x > at.x + length / 2 ? at + Vector_c{length, 0, 0} : at;
    if (!(tip == at)) {
        tree.Line(knee, tip);
        tree.Arrow(std::max(w.arrow.type, 1), tip, tip - knee, w.arrow.width * 2.5, w.arrow.height);
    }
    if (w.w_around) tree.Circle(knee, 0.4 * h);
    if (w.w_workshop) {  // a flag: welded on site
        tree.Line(knee, knee + Vector_c{0, 2.5 * h, 0});
        tree.Solid({knee + Vector_c{0, 2.5 * h, 0}, knee + Vector_c{1.5 * h, 2 * h, 0}, knee + Vector_c{0, 1.5 * h, 0}}, w.line_colour);
    }
    if (tail) {
        const Vector_c end = at + Vector_c{length, 0, 0};
        tree.Line(end, end + Vector_c{h, h, 0});
        tree.Line(end, end + Vector_c{h, -h, 0});
        const drFont_c font = fontOf(w);
        tree.Text(text, font, end + Vector_c{1.3 * h, -h / 2, 0}, 0);
    }
    return tree.Finish();
}

}  // namespace drawings
