/*
 * Draws the records of analysis models in views. Each drawing function looks its record up by the
 * figure's id and leaves the figure without lines when the record is gone. A part shows its own
 * stored bars and areas first, then the axis computed in frame.cpp, along with numbered lines by
 * which single nodes and edges can be picked. registerFigures ties the three functions to their
 * record kinds, and the Accept methods at the end let visitors reach the matching objects.
 */
#include "calvix/figures.h"

#include <algorithm>
#include <array>

#include "calvix/frame.h"
#include "calvix/part.h"
#include "calvix/state.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_visitor.h"
#include "corpa/objects/line_figures.h"
#include "geometry/vector_math.h"

namespace analysis {

namespace {

using model::DrawnObject_s;
using model::objects::AddPolyline;

// What can be picked by itself, numbered as coAnalysisPart_c::GetElement has it: a cross at each node, a line inside each edge
void addElements(DrawnObject_s& figure, const std::vector<Vector_c>& line, bool isArea) {
    // The cap keeps the number ranges apart: with steps of 20 the last bar node gets 1001 + 19 *
    // 20 = 1381, well below 2001.
    constexpr size_t most = 20;
    constexpr int barNode = 1001, areaNode = 2001, areaEdge = 3001, step = 20;
    const size_t count = std::min(line.size(), most);
    Vector_c middle;
    // The mean takes in every point, also those past the cap, so that edges are shifted towards
    // the true middle.
    for (const Vector_c& p : line) middle += p / static_cast<double>(line.size());
    for (size_t i = 0; i < count; ++i) {
        const int number = static_cast<int>(i);
        for (const Vector_c& arm : {Vector_c{40, 0, 0}, Vector_c{0, 40, 0}, Vector_c{0, 0, 40}})
            figure.lines.push_back({line[i] - arm, line[i] + arm, 1, (isArea ? areaNode : barNode) + step * number});
        if (!isArea) continue;
        const Vector_c &a = line[i], &b = line[(i + 1) % line.size()];
        const Vector_c inside = geometry::Normalised(middle - (a + b) / 2) * 60;
        // The line covers the middle 60% of the edge, from 200 to 800 on one of 1000, and lies 60
        // inwards so that it doesn't coincide with the outline.
        figure.lines.push_back({a * 0.8 + b * 0.2 + inside, a * 0.2 + b * 0.8 + inside, 1, areaEdge + number});
    }
}

void drawPart(DrawnObject_s& figure) {  // columns orange, beams red, the others magenta
    const auto* part = db().Get<db_analysis_part_s>(figure.id);
    if (!part) return;
    figure.colour = part->analysisClass == 1 ? 63 : part->analysisClass == 2 ? 2 : 7;
    // Points are taken in pairs, so an odd one at the end is ignored.
    for (size_t i = 1; i < part->ownBars.size(); i += 2) figure.lines.push_back({part->ownBars[i - 1], part->ownBars[i]});
    for (const std::vector<Vector_c>& corners : part->ownAreas) AddPolyline(figure, corners, true);
    if (!part->part || !db().Find(part->part)) return;

    model::Model_i& library = *state().model;
    std::vector<Vector_c> line = axisOf(*part);
    const bool isArea = library.IsContourPlate(part->part);
    // placeAxis reads the second point, hence the size check. It has to run before the drawing, so
    // that line and crosses both show the moved axis.
    if (!isArea && line.size() > 1) placeAxis(*part, line);
    AddPolyline(figure, line, isArea);
    addElements(figure, line, isArea);
}

void drawNode(DrawnObject_s& figure) {  // a diamond; a supported one stands on a pyramid
    const auto* node = db().Get<db_analysis_node_s>(figure.id);
    if (!node) return;
    figure.colour = 3;
    const Vector_c at = node->position, x{60, 0, 0}, y{0, 60, 0}, z{0, 0, 60};
    for (const auto& [u, v] : {std::pair(x, y), {y, z}, {z, x}}) AddPolyline(figure, std::array{at + u, at + v, at - u, at - v}, true);
    if (!node->supported) return;
    const Vector_c below = at - z * 4;
    // The base lies 240 below the node and reaches 120 to each side.
    const std::array base{below + (x + y) * 2, below + (y - x) * 2, below - (x + y) * 2, below + (x - y) * 2};
    AddPolyline(figure, base, true);
    for (const Vector_c& corner : base) figure.lines.push_back({at, corner});
}

void drawLink(DrawnObject_s& figure) {
    const auto* link = db().Get<db_analysis_nodelink_s>(figure.id);
    const auto *a = link ? db().Get<db_analysis_node_s>(link->a) : nullptr, *b = link ? db().Get<db_analysis_node_s>(link->b) : nullptr;
    figure.colour = 6;
    if (a && b) figure.lines.push_back({a->position, b->position, 2});
}

}  // namespace

void registerFigures() {
    model::objects::RegisterFigure(DB_ANALYSIS_PART, drawPart);
    model::objects::RegisterFigure(DB_ANALYSIS_NODE, drawNode);
    model::objects::RegisterFigure(DB_ANALYSIS_NODELINK, drawLink);
}

}  // namespace analysis

// The visitor's answer is passed back unchanged.
bool coAnalysisPart_c::Accept(coVisitor_c& visitor) { return visitor.VisitAnalysisPart(this); }
bool coAnalysisNode_c::Accept(coVisitor_c& visitor) { return visitor.VisitAnalysisNode(this); }
bool coAnalysisNodeLink_c::Accept(coVisitor_c& visitor) { return visitor.VisitAnalysisNodeLink(this); }
