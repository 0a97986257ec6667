/*
 * Draws the forces of one part as a curve along its axis, with the extreme value written beside
 * it. Showing asks the model for the graph, clears the views, draws and then remembers what is
 * shown. A refresh uses that memory to draw the same graph again, or clears the views when it
 * can't. Clearing the views also forgets the graph, so it must be remembered last.
 */
#include "analysis/manager/member_graph.h"

#include <algorithm>
#include <cmath>

#include "analysis/manager/model_display.h"
#include "analysis/manager/model_manager.h"
#include "analysis/manager/models_table.h"
#include "analysis/manager/result_units.h"
#include "base/kit/dialog_kit_helpers.h"
#include "geometry/vector_math.h"
#include "view/dgl/analysis_markers.h"

namespace {

// The axis of a part, member after member
struct Axis_s {
    // Never decreasing. A point that repeats the one before it gets the same way, so two entries
    // may be equal.
    std::vector<std::pair<double, Vector_c>> points;  // ways from its start
    explicit Axis_s(analysis::AnalysisModel_i& model, int part) {
        for (const int member : model.GetPartMembers(part))
            for (const Vector_c& p : model.GetMemberPoints(member))
                points.emplace_back(points.empty() ? 0 : points.back().first + geometry::Distance(points.back().second, p), p);
    }
    // Needs at least one point; ways beyond either end give the end point.
    Vector_c At(double way) const {
        // The first point at or beyond the way, so the one before lies truly short of it and the
        // division can't be by zero, even with repeated points. With ways 0, 3000, 3000 and 5000,
        // a way of 4000 lies halfway between the last two.
        const auto next = std::ranges::lower_bound(points, way, {}, [](const auto& point) { return point.first; });
        if (next == points.begin()) return points.front().second;
        if (next == points.end()) return points.back().second;
        const auto& [before, a] = *std::prev(next);
        return a + (next->second - a) * ((way - before) / (next->first - before));
    }
};

struct Extreme_s {
    size_t place = 0;
    double value = 0;
};
// The value furthest from zero, with its sign. The first of equals stays: -5, 3, 5 gives place 0
// and -5. An empty list gives place 0 and value 0.
Extreme_s extremeOf(const std::vector<double>& values) {
    Extreme_s extreme;
    for (size_t i = 0; i < values.size(); ++i)
        if (std::abs(values[i]) > std::abs(extreme.value)) extreme = {i, values[i]};
    return extreme;
}

// Model 0 means that no graph is shown.
struct Shown_s {
    int model = 0, part = 0, kind = 0;
} shown;

void draw(analysis::AnalysisModel_i& model, int part, int kind) {
    constexpr int bendingZ = 2, torsion = 3, stress = 4, shearY = 6, colour = 2, textColour = 7;
    const MemberGraph_s graph = model.GetLastGraph();
    const Axis_s axis(model, part);
    AnalysisBar_c bar;
    const Ids_t bars = model.GetBars(part);
    if (graph.values.empty() || axis.points.size() < 2 || bars.empty() || !model.GetBar(bars.front(), bar)) return;
    const Extreme_s greatest = extremeOf(graph.values), least = extremeOf(graph.least);
    // Both lists share one extreme and so one scale. The least values win only when strictly
    // further from zero; an empty list counts as 0.
    const Extreme_s& extreme = std::abs(least.value) > std::abs(greatest.value) ? least : greatest;
    const analysisResultUnit_e unit = kind == stress ? ANALYSIS_STRESS : kind <= torsion ? ANALYSIS_MOMENT : ANALYSIS_FORCE;
    const auto textOf = [&](double value) { return analysisResultText(unit, value, kind == stress ? 1 : 2); };
    // Compared as texts, so whatever would be shown as zero counts as zero. The curve then lies on
    // the axis and nothing is divided by the tiny value.
    const bool isNothing = textOf(std::abs(extreme.value)) == textOf(0);  // but errors of rounding
    const double most = isNothing ? 0 : std::abs(extreme.value);
    const bool isAcross = kind == bendingZ || kind == shearY;  // in the plane in which it acts
    const Vector_c aside = isAcross ? geometry::Normalised(geometry::Cross(bar.c, bar.b - bar.a)) : geometry::Normalised(bar.c);
    // A fifth of the length within limits: 6000 gives 1200, 500 gives 200 and 10000 gives 1500.
    const double height = std::clamp(0.2 * axis.points.back().first, 200.0, 1500.0);

    int counter = 0;
    for (const std::vector<double>* const values : {&graph.values, &graph.least}) {
        // The outline starts on the axis and returns to it after the last value, so each curve is
        // closed at both ends.
        Vector_c last = axis.At(0);
        for (size_t i = 0; i < values->size(); ++i) {
            const Vector_c foot = axis.At(graph.positions[i]), top = foot + aside * (most > 0 ? height * (*values)[i] / most : 0);
            dglDrawAnalysisLine(last, top, colour, 30, counter);
            dglDrawAnalysisLine(foot, top, colour, 10, counter);
            last = top;
        }
        if (!values->empty()) dglDrawAnalysisLine(last, axis.At(axis.points.back().first), colour, 30, counter);
    }
    std::string text = textOf(isNothing ? 0 : extreme.value);
    if (const std::string state = analysisResultStateText(model); state != diaGetLabelText("albl_Up_to_date")) text += " (" + state + ')';
    // A tenth beyond the tip of the curve, on the side the sign gives it: 1320 from the axis where
    // the height is 1200.
    const Vector_c at = axis.At(graph.positions[extreme.place]) + aside * (most > 0 ? height * extreme.value / most * 1.1 : 0);
    if (!graph.text.empty()) text = graph.text + ": " + text;
    if (!graph.least.empty()) text = std::string(diaGetLabelText("albl_Greatest_of_all_combinations")) + ", " + text;
    dglDrawAnalysisText(text, at, textColour, counter);
}

}  // namespace

bool analysisShowMemberGraph(analysis::AnalysisModel_i& model, int part, int kind) {
    int points = 0;
    // Without results the views and the remembered graph stay as they were.
    if (!model.ShowMemberGraph(0, part, kind, points)) return false;
    analysisRefreshDisplay();
    draw(model, part, kind);
    shown = {model.GetId(), part, kind};
    return true;
}

void analysisRefreshMemberGraph(bool isQuick) {
    if (!shown.model) return;
    // A copy, as drawing anew clears the remembered one on its way.
    const Shown_s wanted = shown;
    analysis::AnalysisModel_i* const model = analysisGetCurrentModel();
    const bool isThere = model && model->GetId() == wanted.model && model->HasPart(wanted.part);
    // Whatever keeps the graph from being drawn again ends in clearing the views, which also
    // forgets it.
    if (!isQuick || !isThere || !analysisShowMemberGraph(*model, wanted.part, wanted.kind)) analysisRefreshDisplay();
}

void analysisForgetMemberGraph() { shown = {}; }
