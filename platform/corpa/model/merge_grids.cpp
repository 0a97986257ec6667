/*
 * Merges the lines that two users have changed along one axis of a grid. MergeLines sorts each of
 * the three states by position and hands back one side as it is when the other has changed
 * nothing. Otherwise Axis_c walks along the lines that all three states have, adds up the merged
 * widths between them and puts in the lines that are new on either side. Labels come last, as they
 * go by the sorted result. Each step may set the one flag for a dispute, and none takes it back.
 */
#include "corpa/model/merge_grids.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <ranges>

#include "corpa/objects/grid_labels.h"

namespace model {

namespace {

// Positions come out of sums and differences of doubles, so unchanged ones may differ in their
// last digits; compared strictly, they would pass for changes.
bool isSame(double a, double b) { return std::abs(a - b) < 0.01; }

using Lines_t = std::vector<MergedLine_s>;
using Texts_t = std::vector<std::string>;

Lines_t along(int axis, const GridLines_t& all) {
    Lines_t lines;
    for (const GridLine_s& line : all)
        if (line.axis == axis) lines.push_back({line.plane, line.coordinate, line.label});
    std::ranges::stable_sort(lines, {}, &MergedLine_s::at);
    return lines;
}

// Plane 0 finds nothing, so a line without a plane counts as new instead of matching another such
// line. The pointer leads into `lines`.
const MergedLine_s* in(const Lines_t& lines, int plane) {
    const auto found = plane ? std::ranges::find(lines, plane, &MergedLine_s::plane) : lines.end();
    return found == lines.end() ? nullptr : &*found;
}

bool areSame(const Lines_t& a, const Lines_t& b) {
    return std::ranges::equal(a, b, [](const MergedLine_s& one, const MergedLine_s& other) {
        return one.plane == other.plane && isSame(one.at, other.at) && one.label == other.label;
    });
}

class Axis_c {
public:
    Axis_c(const Lines_t& before, const Lines_t& ours, const Lines_t& theirs) : before(before), ours(ours), theirs(theirs) {}

    MergedLines_s Merge() {
        for (const MergedLine_s& line : theirs)
            if (in(before, line.plane) && in(ours, line.plane)) common.push_back(line.plane);
        const auto placeHere = [this](int plane) { return in(ours, plane)->at; };
        // Widths between neighbours can be merged only while both sides have the common lines in
        // one order. Without that, or without a common line to start from, theirs are taken whole.
        if (common.empty() || !std::ranges::is_sorted(common, {}, placeHere)) return {theirs, true};
        const int first = common.front(), last = common.back();
        double at = Changed(in(before, first)->at, in(ours, first)->at, in(theirs, first)->at);
        Outside(first, at, [](double distance) { return distance < 0; });
        for (size_t i = 0; i < common.size(); ++i) {
            merged.push_back({common[i], at, {}});
            if (i + 1 < common.size()) at += Gap(common[i], common[i + 1], at);
        }
        Outside(last, at, [](double distance) { return distance > 0; });
        std::ranges::stable_sort(merged, {}, &MergedLine_s::at);
        Name();
        return {merged, isDisputed};
    }

private:
    // Where both have changed a value, theirs holds; it is a dispute only if the two new values
    // differ.
    double Changed(double was, double here, double there) {
        if (isSame(there, was)) return here;
        isDisputed |= !isSame(here, was) && !isSame(here, there);
        return there;
    }

    // Lines that only this side has, with their distance from `from`.
    Lines_t NewIn(const Lines_t& side, int from, auto isWanted) const {
        Lines_t fresh;
        const double begin = in(side, from)->at;
        for (const MergedLine_s& line : side)
            if (!in(before, line.plane) && isWanted(line.at - begin)) fresh.push_back({line.plane, line.at - begin, line.label});
        return fresh;
    }

    static bool areAlike(const Lines_t& a, const Lines_t& b) {
        return std::ranges::equal(a, b, [](const MergedLine_s& one, const MergedLine_s& other) { return isSame(one.at, other.at); });
    }

    void Add(const Lines_t& fresh, double at) {
        for (const MergedLine_s& line : fresh) merged.push_back({line.plane, at + line.at, {}});
    }

    // When both have added bays at this end, ours are left out. Other positions make that a
    // dispute, other labels do not.
    void Outside(int end, double at, auto isOutside) {  // bays that have come before the first line, or after the last
        const Lines_t here = NewIn(ours, end, isOutside), there = NewIn(theirs, end, isOutside);
        isDisputed |= !here.empty() && !there.empty() && !areAlike(here, there);
        Add(there.empty() ? here : there, at);
    }

    double Gap(int from, int to, double at) {  // answers its width, and adds what lies in it
        const auto widthIn = [&](const Lines_t& side) { return in(side, to)->at - in(side, from)->at; };
        const double was = widthIn(before), wide = widthIn(ours), wideThere = widthIn(theirs);
        const auto in = [](double width) { return [width](double distance) { return distance > 0 && distance < width; }; };
        Lines_t here = NewIn(ours, from, in(wide)), there = NewIn(theirs, from, in(wideThere));
        // Both have divided this bay. Theirs come with their own width and ours go, as new lines
        // of both would otherwise lie among each other.
        if (!here.empty() && !there.empty()) {
            isDisputed |= !areAlike(here, there) || !isSame(wide, wideThere);
            Add(there, at);
            return wideThere;
        }
        const auto isOneBay = [&] {
            const auto first = std::ranges::find(before, from, &MergedLine_s::plane);
            return std::next(first) != before.end() && std::next(first)->plane == to;
        };
        // Both changes of width add up. Was 6000; ours puts a bay of 3000 behind it, which makes
        // 9000; theirs widens it to 7000: 7000 + 9000 - 6000 = 10000, and our line at 6000 moves
        // on to 7000 below.
        double width = wideThere + wide - was;
        // A plain bay that both have widened must not grow twice: 6500 here and 7000 there give
        // 7000 and a dispute, not 7500.
        if (here.empty() && there.empty() && isOneBay()) width = Changed(was, wide, wideThere);
        if (width <= 0) {
            isDisputed = true;
            here.clear();
            width = wideThere;
        }
        // A bay that has come behind the old one lies behind it still, when that has another width.
        for (auto [fresh, more] : {std::pair(&here, wideThere - was), {&there, wide - was}})
            for (MergedLine_s& line : *fresh)
                if (line.at > was - 0.01) line.at += more;
        // Ours must lie within the merged width, or they would cross the next common line: one at
        // 5000 goes when the bay has shrunk from 6000 to 4000.
        std::erase_if(here, [width](const MergedLine_s& line) { return line.at <= 0 || line.at >= width; });
        Add(here, at);
        Add(there, at);
        return width;
    }

    static Texts_t labelsOf(const Lines_t& lines) {
        Texts_t labels;
        for (const MergedLine_s& line : lines) labels.push_back(line.label);
        return labels;
    }

    // Compares only as many labels as both have: A, B, C, D after A, B, C is no renaming.
    bool IsRenamed(const Lines_t& side) const {  // else a series has gone on, at most
        const size_t known = std::min(side.size(), before.size());
        return !std::ranges::equal(labelsOf(side) | std::views::take(known), labelsOf(before) | std::views::take(known));
    }

    void Name() {
        const bool haveRenamed = IsRenamed(ours), haveOthers = IsRenamed(theirs);
        if (!haveRenamed || !haveOthers) {
            // The side that has renamed gives the series. If neither has, the longer one does, and
            // theirs when both are equally long.
            const Lines_t& side = haveRenamed || (!haveOthers && ours.size() > theirs.size()) ? ours : theirs;
            const Texts_t series = objects::ContinuedLabels(labelsOf(side), merged.size());
            for (size_t i = 0; i < series.size(); ++i) merged[i].label = series[i];
            if (!series.empty()) return;
        }
        for (MergedLine_s& line : merged) {
            const MergedLine_s *const was = in(before, line.plane), *const here = in(ours, line.plane),
                                      *const there = in(theirs, line.plane);
            const auto tellsHeight = [](const MergedLine_s& one) {
                return objects::FollowedHeight(one.label, one.at, one.at + 1000) != one.label;
            };
            const MergedLine_s* named = there ? there : here;
            if (was && here && there && here->label != was->label && here->label != there->label) {
                // A label that tells a height follows its line and does not count as given. Ours
                // holds unless theirs is a given name; if ours is one too, theirs holds and it is
                // a dispute.
                const bool isGiven = there->label != was->label && !tellsHeight(*there) && haveOthers;
                if (!isGiven) named = here;
                isDisputed |= isGiven && haveRenamed && !tellsHeight(*here);
            }
            line.label = objects::FollowedHeight(named->label, named->at, line.at);
        }
    }

    const Lines_t &before, &ours, &theirs;
    std::vector<int> common;  // planes
    Lines_t merged;
    bool isDisputed = false;
};

}  // namespace

MergedLines_s MergeLines(int axis, const GridLines_t& before, const GridLines_t& ours, const GridLines_t& theirs) {
    const Lines_t was = along(axis, before), here = along(axis, ours), there = along(axis, theirs);
    if (areSame(here, was)) return {there, false};
    if (areSame(there, was)) return {here, false};
    return Axis_c(was, here, there).Merge();
}

}  // namespace model
