#include "calvix/framing/joints.h"

#include <algorithm>
#include <cmath>

#include "calvix/bodies.h"
#include "calvix/connectivity.h"
#include "calvix/state.h"
#include "geometry/vector_math.h"

using geometry::Dot;

namespace analysis::framing {

double steepnessOf(const Bar_s& bar) { return std::abs((bar.b - bar.a).z) / bar.Length(); }

// Within which length another one meets the end of a bar: as far as its profile reaches. But what lies across on a short bracket would
// get a much longer lever there.
double reachAtEnd(const Bar_s& bar, double onBar, const Bar_s& other, double onOther) {
    const double usual = std::max(other.reach, 0.0) + 1;
    if (bar.part == other.part || steepnessOf(bar) > 0.2 || steepnessOf(other) > 0.2) return usual;
    if (std::abs(Dot(geometry::Normalised(bar.b - bar.a), geometry::Normalised(other.b - other.a))) > 0.3) return usual;
    const auto halfHeight = [](const Bar_s& of) {
        const Body_s body = bodyOf(of);
        return std::abs(body.axes[1].z) * body.half[1] + std::abs(body.axes[2].z) * body.half[2];
    };
    const double above = (other.At(onOther) + other.toMiddle - bar.At(onBar) - bar.toMiddle).z;
    return above > 0.9 * (halfHeight(bar) + halfHeight(other)) ? std::min(usual, std::max(bar.Length() / 20, merged)) : usual;
}

Bar_s besideAxis(Bar_s bar) {  // along the middle of the part
    bar.a += bar.toMiddle;
    bar.b += bar.toMiddle;
    return bar;
}

bool isAskedFor(const Join_s& join) { return join.status == CONNECTION_ALWAYS || join.isMerged || join.isLinked; }

bool areAskew(const Bar_s& s, const Bar_s& t) {
    const double cosine = std::abs(Dot(geometry::Normalised(s.b - s.a), geometry::Normalised(t.b - t.a)));
    return cosine > 0.3 && cosine < 0.95;
}

// Members
bool isHingedAtItsEnds(const db_analysis_part_s& part) {  // and goes through at nodes between, or these could move across it
    return part.analysisType == ANALYSIS_TRUSS || part.analysisType == ANALYSIS_TENSION || part.analysisType == ANALYSIS_COMPRESSION;
}

// A beam on top of another would be bent down to its axis, and lose the lever of what pushes it sideways. What meets the other one
// within its depth has none, wherever the line of that is.
bool lieOnEachOther(const Bar_s& s, const Bar_s& t, double onS, double onT) {
    const Vector_c between = t.At(onT) - s.At(onS), way = geometry::Normalised(between);
    if (std::abs(way.z) < 0.98) return false;
    double depth = 0;
    for (const Bar_s* bar : {&s, &t}) {
        const auto* part = db().Get<db_analysis_part_s>(bar->analysisPart);
        if (!part || isHingedAtItsEnds(*part) || std::abs(geometry::Normalised(bar->b - bar->a).z) > 0.2) return false;
        const auto [height, width] = sizeOf(profileOf(*part));
        depth += std::abs(Dot(bar->up, way)) > 0.7 ? height / 2 : width / 2;
    }
    return std::min(Dot(between, way), Dot(between + t.toMiddle - s.toMiddle, way)) > 0.9 * depth;
}

bool hasSupportAt(const Bar_s& bar, int end) {
    const auto* part = db().Get<db_analysis_part_s>(bar.analysisPart);
    return part && (end ? bar.IsLast() && part->end.kind == 1 : bar.IsFirst() && part->start.kind == 1);
}

bool hasSupport(const db_analysis_part_s& part) { return part.start.kind || part.end.kind; }

bool isUpright(const Bar_s& bar) { return steepnessOf(bar) > 0.9; }

bool staysFor(const Bar_s& s, const Bar_s& t) {  // the second one, where the end of the first goes to it
    return s.priority != t.priority ? t.priority > s.priority : steepnessOf(t) > steepnessOf(s) + 0.1;
}

}  // namespace analysis::framing
