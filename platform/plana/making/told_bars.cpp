/*
 * Keeps in an attribute of a mark how its bars were bent, as a sorted list of distances between
 * their points, and tells later whether the model still gives the same list. noteBars writes it
 * and areBentOtherwise compares it; both measure through sizesOfBars, so a change there makes
 * lists already stored in drawings look different.
 */
#include "plana/making/told_bars.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/objects/bars.h"
#include "corpa/records/rebar.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr char barsName[] = "__bars";  // attribute of the mark

// Of the first bar and the last one: their legs, and the ways across their bends, whichever end comes first
std::vector<double> sizesOfBars(int mark) {
    const auto* const of = state().current->store.Get<drMark_s>(mark);
    const auto* const record = of ? model().Get<db_rebar_s>(of->model) : nullptr;
    std::vector<double> sizes;
    if (!record) return sizes;
    const auto add = [&sizes](const reinforcement::Bar_s& bar) {
        // Points one apart give the legs, two or three apart the ways across bends. A U of 300,
        // 200 and 300 gives these legs, twice 360.6 across a bend, and 200 between its ends.
        for (const size_t apart : {1u, 2u, 3u})
            for (size_t i = apart; i < bar.points.size(); ++i) sizes.push_back(geometry::Distance(bar.points[i - apart], bar.points[i]));
    };
    const model::objects::Bars_s all = model::objects::MakeBars(*record);
    for (const std::vector<reinforcement::Bar_s>& bars : {all.longitudinal, all.cross})
        if (!bars.empty()) {
            add(bars.front());
            add(bars.back());
        }
    std::ranges::sort(sizes);
    return sizes;
}

std::vector<double> notedAt(int mark) {
    const auto* const row = state().current->store.Find(mark);
    const auto* const noted = row ? row->Attribute(barsName) : nullptr;
    const auto* const text = noted ? std::get_if<std::string>(noted) : nullptr;
    std::istringstream numbers(text ? *text : "");
    std::vector<double> sizes;
    for (double size = 0; numbers >> size;) sizes.push_back(size);
    return sizes;
}

bool areSame(const std::vector<double>& a, const std::vector<double>& b) {
    // The text keeps one decimal, so numbers read back may be 0.05 off. Lists of different lengths
    // differ.
    return std::ranges::equal(a, b, [](double one, double other) { return std::abs(one - other) < 0.5; });
}

}  // namespace

void noteBars(int mark) {
    const std::vector<double> now = sizesOfBars(mark);
    // Without bars to measure, the old note stays.
    if (now.empty() || areSame(now, notedAt(mark))) return;
    std::string text;
    for (const double size : now) text += tools::FormatText("%.1f ", size);
    state().current->store.SetAttribute(mark, barsName, text);
}

bool areBentOtherwise(int mark) {
    const std::vector<double> before = notedAt(mark);
    // Bars that were noted but can't be measured now count as bent otherwise.
    return !before.empty() && !areSame(before, sizesOfBars(mark));
}

}  // namespace drawings
