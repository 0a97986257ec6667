/*
 * Holds what the process has set for showing solids, and keeps a book of the shapes made here, so
 * that a shape can be traced to its part and known as a flat one. The settings live in one static
 * object, while solid mode and selected shape are passed on to the solids library. A shape must be
 * made here before GetShape can tell whose it is, and releasing it clears both books.
 * HolesOnFlatPart and GetUnfoldingLines work from a fresh description of the part and need no such
 * shape.
 */
#include "corpa/objects/solid_settings.h"

#include <unordered_set>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/runs.h"
#include "corpa/objects/solid_source.h"
#include "fundora/common.h"
#include "voluma/query_interface.h"
#include "voluma/straighten.h"
#include "voluma/unfold.h"

namespace model {

using namespace objects;

namespace {

struct Settings_s {
    int boltDrawMode = 0, holeDrawMode = 0;
    bool innerContoursExcluded = false, filter = false;
    solids::HiddenLine_s hiddenLine;
    std::unordered_map<int, int> shapes;  // shape → part
    std::unordered_set<int> flatShapes;
};
Settings_s& settings() {
    static Settings_s now;
    return now;
}

// The option is worded as a refusal: without options, or with it off, the neutral axis is used.
bool unfoldsOnNeutralAxis() {
    return !options::Instance() || !options::Instance()->GetBool("QZ_UNFOLDING_DONT_USE_NEUTRAL_AXIS_FOR_RADIUS");
}

// 0 means that no shape came about; it is passed on but not noted.
int keepShape(int shape, int part) {
    if (shape) settings().shapes[shape] = part;
    return shape;
}
int keepFlat(int shape, int part) {
    if (shape) settings().flatShapes.insert(shape);
    return keepShape(shape, part);
}

}  // namespace

// The part is described without its own cuts, so that the given holes are the only ones laid flat
// with it. The result is empty if it has no body or cannot be unfolded.
std::vector<solids::Cut_s> objects::HolesOnFlatPart(int part, std::vector<solids::Cut_s> holes) {
    solids::Body_s body;
    if (!DescribeBody(part, body, solids::ModeBody)) return {};
    body.cuts = std::move(holes);
    if (solids::Bow_c(body)) {
        std::vector<int> sources;
        // The sources are put back by position, which relies on the holes keeping their order
        // while the body is straightened.
        for (solids::Cut_s& hole : body.cuts) sources.push_back(std::exchange(hole.source, 0));  // they are one group
        solids::Straighten(body);
        for (size_t i = 0; i < sources.size(); ++i) body.cuts[i].source = sources[i];
        return body.cuts;
    }
    return solids::Unfold(body, unfoldsOnNeutralAxis()) ? body.cuts : std::vector<solids::Cut_s>();
}

bool objects::IsSeenFlat(int part) {
    const int shape = Model_i::Get()->GetShape(part);
    return shape && settings().flatShapes.contains(shape);
}

unsigned ObjectSolidSettings_i::GetSolidMode() { return solids::GetSolidMode(); }
void ObjectSolidSettings_i::SetSolidMode(unsigned mode) { solids::SetSolidMode(mode); }
int ObjectSolidSettings_i::GetBoltDrawMode() { return settings().boltDrawMode; }
void ObjectSolidSettings_i::SetBoltDrawMode(int mode) { settings().boltDrawMode = mode; }
int ObjectSolidSettings_i::GetHoleDrawMode() { return settings().holeDrawMode; }
void ObjectSolidSettings_i::SetHoleDrawMode(int mode) { settings().holeDrawMode = mode; }

// The selected shape counts just for the part it was made from; other parts get 0 and are shown as
// built.
int ObjectSolidSettings_i::GetShape(int id) {
    const int shape = solids::GetSelectedShape();
    const auto found = settings().shapes.find(shape);
    return found != settings().shapes.end() && found->second == id ? shape : 0;
}
void ObjectSolidSettings_i::SelectShape(int shape) { solids::SelectShape(shape); }
int ObjectSolidSettings_i::MakeUnfolded(int id) { return keepFlat(solids::MakeUnfolded(id, unfoldsOnNeutralAxis()), id); }
int objects::MakeAsMade(int id) { return keepFlat(solids::MakeAsMade(id), id); }
int ObjectSolidSettings_i::MakeUndeformed(int id) { return keepShape(solids::MakeUndeformed(id), id); }
void ObjectSolidSettings_i::ReleaseShape(int shape) {
    solids::ReleaseShape(shape);
    settings().shapes.erase(shape);
    settings().flatShapes.erase(shape);
}

std::vector<std::string> ObjectSolidSettings_i::GetUnfoldingLines(int id, bool swapped) {
    // One line for each bend: its place and ends on the flat part, angle, inner radius. The ends are one where it turns within that face.
    std::vector<std::string> lines;
    solids::Body_s body;
    if (!DescribeBody(id, body)) return lines;
    for (const solids::Bend_s& bend : solids::BendsOf(body, unfoldsOnNeutralAxis())) {
        // The ends lie half a width to each side of the middle. A bend at 120 with a width of 200
        // gives 120 -100 120 100, or swapped -100 120 100 120.
        const double along = bend.place, low = -bend.width / 2, high = -low;
        char line[200];
        std::snprintf(line, sizeof line, "%10.2f %10.2f %10.2f %10.2f %10.2f %10.2f\n", swapped ? low : along, swapped ? along : low,
                      swapped ? high : along, swapped ? along : high, bend.angle, bend.radius);
        lines.push_back(line);
    }
    return lines;
}

bool ObjectSolidSettings_i::SetInnerContoursExcluded(bool on) { return std::exchange(settings().innerContoursExcluded, on); }
bool ObjectSolidSettings_i::AreInnerContoursExcluded() { return settings().innerContoursExcluded; }
void ObjectSolidSettings_i::SetHiddenLine(const solids::HiddenLine_s& line) { settings().hiddenLine = line; }
solids::HiddenLine_s ObjectSolidSettings_i::GetHiddenLine() { return settings().hiddenLine; }

bool ObjectSolidSettings_i::SetObjectFilter(bool on) { return std::exchange(settings().filter, on); }
bool ObjectSolidSettings_i::IsFilterOn() { return settings().filter; }
// With the filter on, an id that is not found counts as hidden too.
bool ObjectSolidSettings_i::IsHidden(int id) { return settings().filter && (!find(id) || IsAside(id)); }

}  // namespace model
