#include "corpa/objects/solid_settings.h"

#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/place.h"
#include "corpa/objects/runs.h"
#include "fundora/common.h"
#include "voluma/query_interface.h"

namespace model {

using namespace objects;

namespace {

struct Settings_s {
    int boltDrawMode = 0, holeDrawMode = 0, chamferDrawing = 1;
    bool innerContoursExcluded = false, filter = false;
    solids::HiddenLine_s hiddenLine;
    std::unordered_map<int, int> shapes;  // shape → part
};
Settings_s& settings() {
    static Settings_s now;
    return now;
}

int keepShape(int shape, int part) {
    if (shape) settings().shapes[shape] = part;
    return shape;
}

}  // namespace

unsigned ObjectSolidSettings_i::GetSolidMode() { return solids::GetSolidMode(); }
void ObjectSolidSettings_i::SetSolidMode(unsigned mode) { solids::SetSolidMode(mode); }
int ObjectSolidSettings_i::GetSectionMode() { return solids::GetSectionMode(); }
void ObjectSolidSettings_i::SetSectionMode(int mode) { solids::SetSectionMode(mode); }
int ObjectSolidSettings_i::GetBoltDrawMode() { return settings().boltDrawMode; }
void ObjectSolidSettings_i::SetBoltDrawMode(int mode) { settings().boltDrawMode = mode; }
int ObjectSolidSettings_i::GetHoleDrawMode() { return settings().holeDrawMode; }
void ObjectSolidSettings_i::SetHoleDrawMode(int mode) { settings().holeDrawMode = mode; }
void ObjectSolidSettings_i::SetChamferDrawing(int on) { settings().chamferDrawing = on; }

int ObjectSolidSettings_i::GetShape(int id) {
    const int shape = solids::GetSelectedShape();
    const auto found = settings().shapes.find(shape);
    return found != settings().shapes.end() && found->second == id ? shape : 0;
}
void ObjectSolidSettings_i::SelectShape(int shape) { solids::SelectShape(shape); }
int ObjectSolidSettings_i::MakeUnfolded(int id) {
    const bool innerRadius = options::Instance() && options::Instance()->GetBool("QZ_UNFOLDING_DONT_USE_NEUTRAL_AXIS_FOR_RADIUS");
    return keepShape(solids::MakeUnfolded(id, !innerRadius), id);
}
int ObjectSolidSettings_i::MakeUndeformed(int id) { return keepShape(solids::MakeUndeformed(id), id); }
void ObjectSolidSettings_i::ReleaseShape(int shape) {
    solids::ReleaseShape(shape);
    settings().shapes.erase(shape);
}

std::vector<std::string> ObjectSolidSettings_i::GetUnfoldingLines(int id, bool swapped) {
    // One line for each bend: its place and ends on the flat part, angle, inner radius.
    std::vector<std::string> lines;
    const db_part_s* part = read<db_part_s>(id);
    PartAxes_s axes;
    if (!part || !isPolybeam(*part) || !PlacePart(*part, axes)) return lines;
    double along = 0;
    for (size_t i = 1; i + 1 < part->contour.size(); ++i) {
        const Vector_c in = part->contour[i].p - part->contour[i - 1].p, out = part->contour[i + 1].p - part->contour[i].p;
        along += geometry::Length(in);
        const Vector_c turn = geometry::Cross(geometry::Normalised(in), geometry::Normalised(out));
        const double angle =
            std::atan2(geometry::Length(turn), geometry::Dot(geometry::Normalised(in), geometry::Normalised(out))) * 180 / M_PI;
        if (angle < 0.01) continue;
        const double sign = geometry::Dot(turn, axes.frame.z) + geometry::Dot(turn, axes.frame.y) < 0 ? -1 : 1;
        const double low = -std::max(axes.height, axes.width) / 2, high = -low;
        char line[200];
        std::snprintf(line, sizeof line, "%10.2f %10.2f %10.2f %10.2f %10.2f %10.2f\n", swapped ? low : along, swapped ? along : low,
                      swapped ? high : along, swapped ? along : high, sign * angle, part->contour[i].x);
        lines.push_back(line);
    }
    return lines;
}

void ObjectSolidSettings_i::BeginGeometryBatch() { solids::SetSectionMode(1); }
void ObjectSolidSettings_i::EndGeometryBatch() { solids::SetSectionMode(0); }
bool ObjectSolidSettings_i::SetInnerContoursExcluded(bool on) { return std::exchange(settings().innerContoursExcluded, on); }
bool ObjectSolidSettings_i::AreInnerContoursExcluded() { return settings().innerContoursExcluded; }
void ObjectSolidSettings_i::SetHiddenLine(const solids::HiddenLine_s& line) { settings().hiddenLine = line; }
solids::HiddenLine_s ObjectSolidSettings_i::GetHiddenLine() { return settings().hiddenLine; }

bool ObjectSolidSettings_i::SetObjectFilter(bool on) { return std::exchange(settings().filter, on); }
bool ObjectSolidSettings_i::IsFilterOn() { return settings().filter; }
bool ObjectSolidSettings_i::IsHidden(int id, int) { return settings().filter && (!find(id) || IsAside(id)); }

}  // namespace model
