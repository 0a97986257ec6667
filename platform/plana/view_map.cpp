/*
 * Converts coordinates of one view between model and paper, shortening each gap to a strip of
 * fixed width. Along measures paper length with the gaps taken in; ToPaper and FromPaper add the
 * mirroring and the shift that keeps zero at zero. The constructor has to fill in the gaps before
 * it measures that shift. Results count from the view's origin, so callers add it to reach the
 * sheet.
 */
#include "plana/view_map.h"

#include <algorithm>
#include <cmath>

#include "geometry/vector_math.h"
#include "plana/state.h"

namespace drawings {

// Takes out the plain length hidden by each gap and puts in its share of the strip. With scale 10,
// strip 5 and a gap from 100 to 300, 400 gives 40 + 200 * (5 / 200 - 1 / 10) = 25. The break
// relies on ascending gaps.
double ViewMap_c::Axis_s::Along(double m) const {
    double paper = m / scale;
    for (const drGap_s& g : gaps) {
        if (m <= g.from) break;
        const double hidden = std::min(m, g.to) - g.from;
        paper += hidden * (gap / (g.to - g.from) - 1 / scale);
    }
    return paper;
}

double ViewMap_c::Axis_s::ToPaper(double m) const {
    const double p = gaps.empty() ? m / scale : Along(m) - zero;
    return mirrored ? -p : p;
}

// Undoes ToPaper in reverse order; each further gap overwrites the result so far. In the example
// of Along, paper 20 lies behind the strip from 10 to 15 and gives 300 + (20 - 15) * 10 = 350.
double ViewMap_c::Axis_s::FromPaper(double p) const {
    if (mirrored) p = -p;
    if (gaps.empty()) return p * scale;
    p += zero;
    double m = p * scale;  // as long as no gap lies before it
    for (const drGap_s& g : gaps) {
        const double begin = Along(g.from), end = Along(g.to);
        if (p <= begin) break;
        m = p < end ? g.from + (p - begin) / std::max(end - begin, 1e-9) * (g.to - g.from) : g.to + (p - end) * scale;
    }
    return m;
}

ViewMap_c::ViewMap_c(const drView_s& view)
    : box(view.box),
      origin(view.origin),
      scale(std::isfinite(view.scale) && view.scale > 0 ? view.scale : 1),
      gap(std::max(view.cut_length, 0.0)),
      reflected((view.flags & DR_VIEW_REFLECTED) != 0) {
    const auto axis = [&](const std::vector<drGap_s>& gaps, bool mirrored) {
        Axis_s a;
        a.scale = scale;
        a.gap = gap;
        a.mirrored = mirrored;
        for (const drGap_s& g : gaps)  // gaps are ascending and apart; others come from damaged files
            if (g.to > g.from && (a.gaps.empty() || g.from >= a.gaps.back().to)) a.gaps.push_back(g);
        // Not 0 when a gap begins below zero: with scale 10, strip 5 and a gap from -300 to -100
        // it is -15.
        a.zero = a.Along(0);
        return a;
    };
    x = axis(view.cuts_x, reflected);
    y = axis(view.cuts_y, false);
}

std::vector<drBox_s> ViewMap_c::Pieces() const {
    const auto pieces = [](const Axis_s& axis, double from, double to) {
        std::vector<drGap_s> seen;
        for (const drGap_s& g : axis.gaps) {
            if (g.from > from && g.from < to) seen.push_back({from, g.from});
            if (g.to > from) from = std::min(g.to, to);
        }
        if (from < to || seen.empty()) seen.push_back({from, to});
        return seen;
    };
    std::vector<drBox_s> boxes;
    for (const drGap_s& across : pieces(x, box.min.x, box.max.x))
        for (const drGap_s& up : pieces(y, box.min.y, box.max.y)) {
            const Vector_c a = ToPaper({across.from, up.from, 0}), b = ToPaper({across.to, up.to, 0});
            drBox_s piece;
            piece.min = {std::min(a.x, b.x), a.y, 0};
            piece.max = {std::max(a.x, b.x), b.y, 0};
            boxes.push_back(piece);
        }
    // A mirrored x axis delivers its pieces from right to left.
    std::ranges::sort(boxes, {}, [](const drBox_s& b) { return std::pair(b.min.x, b.min.y); });
    return boxes;
}

drBox_s ViewMap_c::PaperBox() const {
    const Vector_c a = ToPaper({box.min.x, box.min.y, 0}), b = ToPaper({box.max.x, box.max.y, 0});
    drBox_s paper;
    paper.min = {std::min(a.x, b.x), a.y, 0};
    paper.max = {std::max(a.x, b.x), b.y, 0};
    return paper;
}

// y is made anew from z and x, so yPoint need not stand at a right angle to the x axis.
geoTransformation_t systemOf(const drCoordinateSystem_s& s) {
    const Vector_c x = geometry::Normalised(s.xPoint - s.origin);
    const Vector_c z = geometry::Normalised(geometry::Cross(x, s.yPoint - s.origin));
    return geometry::Length(z) < 0.5 ? geoTransformation_t() : geometry::CoordinateSystem(s.origin, x, geometry::Cross(z, x));
}

drCoordinateSystem_s pointsOf(const geoTransformation_t& s) {
    return {s.toGlobal.t, geometry::TransformPoint(s.toGlobal, {1, 0, 0}), geometry::TransformPoint(s.toGlobal, {0, 1, 0})};
}

ViewMap_c mapOf(int world) {
    const drView_s* view = state().current ? state().current->View(world) : nullptr;
    return view ? ViewMap_c(*view) : ViewMap_c();
}

}  // namespace drawings
