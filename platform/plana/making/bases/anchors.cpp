// The anchors of a base: how many there are, how thick and how long.

#include "plana/making/bases/bases.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/bolts.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/mark_words.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

std::vector<Feature_s> boltsOf(const Base_s& base, const drView_s& view) {
    std::vector<Feature_s> points;
    for (const int bolts : base.bolts) std::ranges::copy(featuresOf(bolts, view), std::back_inserter(points));
    return points;
}

// Counts the bolts by size, length and standard, in the order in which they are met. Lengths are
// compared with that of the first bolt of a sort.
std::vector<Anchors_s> anchorsOf(const Base_s& base, const drCoordinateSystem_s& system) {
    std::vector<Anchors_s> sorts;
    // Until the end of this function places are told in `system`, so the boxes are too.
    const geometry::SystemScope scope(systemOf(system));
    for (const int id : base.bolts) {
        const auto* bolts = model().Get<db_bolt_s>(id);
        if (bolts->structure & 1) continue;
        // Metric bolts get an empty standard, so those that differ in nothing else are counted as
        // one sort.
        const std::string standard = model::objects::InchSizeOf(bolts->size).empty() ? "" : bolts->standard;
        for (const model::BoltPlace_s& bolt : state().modelLibrary->GetBoltPositions(id)) {
            const auto isSame = [&](const Anchors_s& a) {
                return a.size == bolts->size && std::abs(a.length - bolt.length) < 0.5 && a.standard == standard;
            };
            auto sort = std::ranges::find_if(sorts, isSame);
            if (sort == sorts.end()) sort = sorts.insert(sort, {0, bolts->size, bolt.length, standard, {}});
            ++sort->count;
            const Vector_c axis = geometry::Normalised(bolt.axis);
            // `front` is measured along the axis and `back` against it: with 30 and 370 on an
            // upright axis the box goes from 370 below the bolt's place to 30 above it.
            for (const double end : {bolt.front, -bolt.back}) sort->box.Add(bolt.at + axis * end);
        }
    }
    return sorts;
}

// Each sort begins with a comma, so that the text can follow other words; without sorts it is
// empty. The length is rounded to whole units first.
std::string textOf(const std::vector<Anchors_s>& sorts) {
    std::string text;
    for (const Anchors_s& anchors : sorts) {
        const std::string inches = model::objects::InchSizeOf(anchors.size), count = std::to_string(anchors.count),
                          length = lengthText(std::round(anchors.length));
        text += inches.empty() ? ", " + count + ' ' + option("QZ_BOLT_MARK_DIAMETER_PREFIX", "M") + lengthText(anchors.size) + 'x' + length
                               : ", (" + count + ") " + inches + "Ø x " + length + ' ' + anchors.standard;
    }
    return text;
}

}  // namespace drawings
