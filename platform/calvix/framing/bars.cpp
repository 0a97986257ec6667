/*
 * Sorts analysis parts into bars and areas and appends them to the frame. AddPart takes the part's
 * own bars and areas first, then tries a plate, then a wall, and otherwise cuts the axis into a
 * bar for each straight piece. Twins share one bar on the line midway between them. AddBar sets
 * the section's direction and the settings for joining; JoinPieces then tells the pieces where
 * they lie along their part, so it must run before bars of another part are appended.
 */
#include "calvix/framing/builder.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/objects/part_forms.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "geometry/vector_math.h"

// Parts as bars, two that lie side by side as one.

using geometry::Distance;
using geometry::Dot;

namespace analysis::framing {

namespace {

// Either of the two may hold the settings. The greater offset counts, without its sign and
// rounded: -12.6 and 0 give 13. Without settings it is 0.
int gapOf(int part, int twin) {
    db_part_s record;
    model::TwinSettings_s settings;
    if (!model::ReadTwinProfile(part, record, settings) && !model::ReadTwinProfile(twin, record, settings)) return 0;
    return static_cast<int>(std::lround(std::max(std::abs(settings.dx), std::abs(settings.dy))));
}

}  // namespace

bool Builder_c::AddPlate(const db_analysis_part_s& part) {  // false: it is none
    model::Model_i& library = *state().model;
    if (!library.IsPlate(part.part) && !library.IsContourPlate(part.part)) return false;
    std::vector<Vector_c> corners;
    if (part.physicalFrozen && part.frozenAxis.size() > 2)
        corners = part.frozenAxis;
    else if (library.IsContourPlate(part.part))
        for (const db_corner_s& corner : library.GetContour(part.part, false)) corners.push_back(corner.p);
    // With fewer than three corners it isn't taken as a plate, and AddPart goes on to make a wall
    // or a bar of it.
    if (corners.size() < 3) return false;
    AddArea(part, corners, model::GetProfileSize(profileOf(part)).Thickness());
    return true;
}

// Those from the first one on are pieces of one part, which runs on where it bends a little
void Builder_c::JoinPieces(size_t first) {
    double length = 0;
    for (size_t i = first; i < frame.bars.size(); ++i) {
        // Pieces of 1000 and 2000 get 0 and 1000 here, and both get 3000 as whole. IsFirst and
        // IsLast rest on these values.
        frame.bars[i].before = length;
        length += frame.bars[i].Length();
    }
    for (size_t i = first; i < frame.bars.size(); ++i) frame.bars[i].whole = length;
    constexpr double bend = 0.87;  // 30 degrees
    for (size_t i = first; i + 1 < frame.bars.size(); ++i) {
        Bar_s &bar = frame.bars[i], &next = frame.bars[i + 1];
        bar.runsOn[1] = next.runsOn[0] = Dot(geometry::Normalised(bar.b - bar.a), geometry::Normalised(next.b - next.a)) > bend;
    }
}

void Builder_c::AddPart(const db_analysis_part_s& part) {
    model::Model_i& library = *state().model;
    // An odd point at the end is left out. These bars don't go through JoinPieces: before and
    // whole stay 0, so each counts as both first and last.
    for (size_t i = 0; i + 1 < part.ownBars.size(); i += 2)
        AddBar(part, part.ownBars[i], part.ownBars[i + 1], geometry::Length(part.ownUp) > 0.5 ? part.ownUp : Vector_c{0, 0, 1},
               static_cast<int>(i / 2));
    for (const std::vector<Vector_c>& corners : part.ownAreas) AddArea(part, corners, 0);
    if (!part.part || !db().Find(part.part) || part.analysisType == ANALYSIS_IGNORED) return;
    if (AddPlate(part)) return;
    constexpr int wall = 3;
    if (part.analysisClass == wall) return AddWall(part);
    std::vector<Vector_c> axis = axisOf(model, part);
    if (axis.size() < 2) {
        frame.warnings.push_back(textOfPart(part.part) + " has no axis");
        return;
    }
    Vector_c p[3];
    Vector_c up{0, 0, 1};
    if (library.GetCoordinateSystem(part.part, p)) up = geometry::Normalised(p[2] - p[0]);
    const db_analysis_part_s* const twin = TwinOf(part);
    if (twin && twin->id < part.id) return;  // which has taken it
    double apart = 0;
    if (twin) {
        const std::vector<Vector_c> beside = AxisBeside(axis, *twin);
        apart = Distance(axis[0], beside[0]);
        for (size_t i = 0; i < 2; ++i) axis[i] = (axis[i] + beside[i]) / 2;
    }
    placeAxis(part, axis);
    const size_t first = frame.bars.size();
    Vector_c before = geometry::Normalised(axis[1] - axis[0]);
    up = up - before * Dot(up, before);
    const std::vector<Vector_c> middle = lineOf(part.part, true);
    for (size_t i = 0; i + 1 < axis.size(); ++i) {
        const Vector_c along = geometry::Normalised(axis[i + 1] - axis[i]);
        // Tilts up by the turn that takes before to along, and relies on up being square to
        // before. From x to z, an up of z becomes (0,0,1) - (1,0,1) = (-1,0,0). At a full reversal
        // bend is 0, and up stays as it is, still square to the line.
        if (const double bend = 1 + Dot(before, along); bend > 1e-6)  // the section turns with the part, and not about its axis
            up = up - (before + along) * (Dot(up, along) / bend);
        // AddBar leaves out pieces shorter than 1 mm; without this check back() could be the piece
        // before or another part's bar.
        const size_t known = frame.bars.size();
        AddBar(part, axis[i], axis[i + 1], up, static_cast<int>(i));
        if (frame.bars.size() > known && middle.size() == axis.size() && !part.physicalFrozen) {
            const Vector_c beside = middle[i] - axis[i];
            frame.bars.back().toMiddle = beside - along * Dot(beside, along);
        }
        if (geometry::Length(along) > 0.5) before = along;
    }
    for (size_t i = first; twin && i < frame.bars.size(); ++i) {
        Bar_s& bar = frame.bars[i];
        bar.twin = twin->part;
        bar.gap = gapOf(part.part, twin->part);
        // The bar lies midway, so the outer faces are half the distance farther away: 60 apart
        // adds 30. A negative reach marks a part that isn't joined and must stay negative.
        if (bar.reach >= 0) bar.reach += apart / 2;
    }
    JoinPieces(first);
}

// The other one of two equal profiles side by side, where the model takes them as one member
const db_analysis_part_s* Builder_c::TwinOf(const db_analysis_part_s& part) const {
    const auto* one = model.twinProfiles ? db().Get<db_part_s>(part.part) : nullptr;
    const auto* other = one ? db().Get<db_part_s>(one->twin) : nullptr;
    // Both records must name each other; a link from one side only makes no twins.
    if (!other || other->twin != one->id || other->profile != one->profile || other->material != one->material) return nullptr;
    for (const int id : db().Referrers(other->id, DB_ANALYSIS_PART))
        if (const auto* twin = db().Get<db_analysis_part_s>(id);
            twin && twin->part == other->id && twin->analysisModel == model.id && twin->analysisType != ANALYSIS_IGNORED)
            return AreBeside(part, *twin) ? twin : nullptr;
    return nullptr;
}

std::vector<Vector_c> Builder_c::AxisBeside(const std::vector<Vector_c>& axis,
                                            const db_analysis_part_s& twin) const {  // it may run the other way
    std::vector<Vector_c> other = axisOf(model, twin);
    if (other.size() == 2 && Dot(axis[1] - axis[0], other[1] - other[0]) < 0) std::swap(other[0], other[1]);
    return other;
}

bool Builder_c::AreBeside(const db_analysis_part_s& part, const db_analysis_part_s& twin) const {  // somebody may have moved one of them
    const std::vector<Vector_c> axis = axisOf(model, part);
    // AxisBeside reads two points of this axis, so its size must be known before the call.
    if (axis.size() != 2) return false;
    const std::vector<Vector_c> other = AxisBeside(axis, twin);
    const model::ProfileSize_s& size = model::GetProfileSize(profileOf(part));
    return other.size() == 2 && Distance(axis[1] - axis[0], other[1] - other[0]) < 1 &&
           Distance(axis[0], other[0]) < size.height + size.width + gapOf(part.part, twin.part) + 1;
}

void Builder_c::AddWall(const db_analysis_part_s& part) {  // between the bottom and the top of its middle
    const std::vector<Vector_c> middle = lineOf(part.part, true);
    Vector_c p[3];
    if (middle.size() < 2 || !state().model->GetCoordinateSystem(part.part, p)) return;
    const model::ProfileSize_s& size = model::GetProfileSize(profileOf(part));
    const Vector_c up = geometry::Normalised(p[2] - p[0]) * (size.height / 2);
    std::vector<Vector_c> corners;
    for (const Vector_c& at : middle) corners.push_back(at - up);
    // Back along the top, so that the outline doesn't cross itself: two points give 0 and 1 below,
    // then 1 and 0 above.
    for (size_t i = middle.size(); i-- > 0;) corners.push_back(middle[i] + up);
    AddArea(part, corners, size.width);
}

void Builder_c::AddBar(const db_analysis_part_s& part, const Vector_c& a, const Vector_c& b, const Vector_c& up, int segment) {
    if (Distance(a, b) < 1) return;
    Bar_s bar;
    bar.id = ids.Of(part.id, Kind_e::BAR, segment);
    bar.analysisPart = part.id;
    bar.part = part.part;
    bar.segment = segment;
    bar.a = a;
    bar.b = b;
    const Vector_c along = geometry::Normalised(b - a), across = up - along * Dot(up, along);
    // Stands in for an up that runs along the bar, as z does on a column. A steep bar takes x,
    // others z, so the substitute is never parallel to the bar.
    const Vector_c other = std::abs(along.z) > 0.9 ? Vector_c{1, 0, 0} : Vector_c{0, 0, 1};
    bar.up = geometry::Length(across) > 1e-3 ? geometry::Normalised(across) : geometry::Normalised(other - along * Dot(other, along));
    // A section of 300 by 150 with a tolerance of 20 reaches 170. A negative tolerance gives -1,
    // which puts the part among the lonely ones below.
    bar.reach = part.connectivityTolerance < 0 ? -1 : std::ranges::max(sizeOf(profileOf(part))) / 2 + part.connectivityTolerance;
    bar.keepsAxis = keepsAxis(model, part);
    bar.mayStay = !bar.keepsAxis && part.keepAxis == asTheModel;
    bar.isExact = model.exactConnectivity;
    bar.merge = least;
    // A rule goes before the settings of the model and the part, but a negative keepAxis or
    // exactConnectivity in it leaves them as they are. The merge distance can only grow by it.
    if (const PriorityRule_s* rule = joins.PriorityOf(part.part)) {
        bar.priority = rule->priority;
        bar.merge = std::max(least, rule->mergeDistance);
        if (rule->keepAxis >= 0) {
            bar.keepsAxis = rule->keepAxis != 0;
            bar.mayStay = false;
        }
        if (rule->exactConnectivity >= 0) bar.isExact = rule->exactConnectivity != 0;
    }
    if (bar.reach < 0 && bar.part) lonely.insert(bar.part);
    frame.bars.push_back(std::move(bar));
}

}  // namespace analysis::framing
