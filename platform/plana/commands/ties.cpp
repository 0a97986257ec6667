// What drawing objects follow: points of dimensions, places along parts, bars and welds.

#include <algorithm>
#include <cmath>
#include <sstream>

#include "corpa/model/model.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/commands/helpers.h"
#include "plana/commands/path.h"
#include "plana/making/making.h"
#include "plana/making/places.h"
#include "plana/making/shapes.h"
#include "plana/presentation_factory.h"
#include "plana/view_map.h"

namespace drawings {

// Of the selected dimension sets, else of all: the first point, the last one, zero. All three: every point.
void DrawingCommands_i::SetAssociativity(bool upperLeft, bool lowerRight, bool zero) {
    std::vector<int> sets;
    for (const drSelected_s& s : selection())
        if (s.type == GR_O_DIM_SET || s.type == GR_O_DIMENSION)
            sets.push_back(s.type == GR_O_DIM_SET ? s.id : all().GetDimensionSetOf(s.id));
    if (sets.empty()) sets = all().GetObjectIds(GR_O_DIM_SET);
    for (const int set : sets) {
        const Ids_t members = all().GetMembers(set);
        for (const int id : members) {
            drDimension_s d;
            if (!all().ReadRecord(id, d) || d.points.empty()) continue;
            if (d.main_type > 2 && !d.bases.empty() && isTurn(d.bases[0].word)) continue;  // no corner tells more of its part
            // Ties are worked out on a copy for all points, and the chosen ones are then taken
            // over. The other points of d keep their old base and object.
            drDimension_s tied = d;
            tie(tied);
            tieToPlaces(tied);
            // Both lists get the length that tying made. That must be at least one entry for each
            // point, since the loop below reads tied by the index of the point.
            d.bases.resize(tied.bases.size());
            d.objects.resize(tied.objects.size());
            if (d.main_type > 2) {
                // Types above 2 can carry entries after those of the points. They belong to no
                // point, so they are taken over whatever the flags say.
                std::copy(tied.bases.begin() + std::ptrdiff_t(d.points.size()), tied.bases.end(),
                          d.bases.begin() + std::ptrdiff_t(d.points.size()));
                std::copy(tied.objects.begin() + std::ptrdiff_t(d.points.size()), tied.objects.end(),
                          d.objects.begin() + std::ptrdiff_t(d.points.size()));
            }
            for (size_t i = 0; i < d.points.size(); ++i) {
                // The ends are those of the whole set, in the order of GetMembers. In a set of
                // dimensions 7, 8 and 9 with two points each, first is true for point 0 of 7 and
                // last for point 1 of 9.
                const bool first = id == members.front() && i == 0, last = id == members.back() && i + 1 == d.points.size();
                const bool origin = d.sub_type == 2 && i == 0;
                if ((upperLeft && lowerRight && zero) || (first && upperLeft) || (last && lowerRight) || (origin && zero)) {
                    d.bases[i] = tied.bases[i];
                    d.objects[i] = tied.objects[i];
                }
            }
            all().WriteRecord(d);
        }
    }
}

void DrawingCommands_i::RefreshAssociativity() { SetAssociativity(true, true, true); }

// Rules stand at the view, a line for each: the planes, two values, triples.
namespace {

// Rules already stored at views are found by this name, so a change to it would lose them.
constexpr const char* rulesName = "associativity rules";

std::string lineOf(const drAssociativityRule_s& rule) {
    std::ostringstream line;
    // Tabs part the fields and line ends part the rules, so both become blanks inside a label.
    // Otherwise ruleOf would read the rest of the rule shifted.
    const auto label = [](std::string text) {
        std::ranges::replace_if(
            text, [](char c) { return c == '\t' || c == '\n'; }, ' ');
        return text;
    };
    line << rule.first.kind << '\t' << label(rule.first.label) << '\t' << rule.second.kind << '\t' << label(rule.second.label) << '\t'
         << rule.value1 << ' ' << rule.value2;
    for (const auto& [a, b, c] : rule.fits) line << ' ' << a << ' ' << b << ' ' << c;
    return line.str();
}

drAssociativityRule_s ruleOf(const std::string& text) {
    drAssociativityRule_s rule;
    std::istringstream line(text);
    std::string field;
    const auto number = [&] { return std::getline(line, field, '\t') ? std::atoi(field.c_str()) : 0; };
    rule.first.kind = number();
    std::getline(line, rule.first.label, '\t');
    rule.second.kind = number();
    std::getline(line, rule.second.label, '\t');
    line >> rule.value1 >> rule.value2;
    // Three numbers are taken at a time until a read fails: 4 5 6 7 after the two values gives one
    // triple, 4 5 6, and the 7 is dropped.
    for (std::array<int, 3> fit{}; line >> fit[0] >> fit[1] >> fit[2];) rule.fits.push_back(fit);
    return rule;
}

}  // namespace

std::vector<drAssociativityRule_s> DrawingCommands_i::GetAssociativityRules(int view) {
    std::vector<drAssociativityRule_s> rules;
    std::string text;
    const int id = all().GetIdentifierOfWorld(view);
    if (id) all().GetObjectStringProperty(id, rulesName, text);
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) rules.push_back(ruleOf(line));
    return rules;
}

bool DrawingCommands_i::SetAssociativityRules(int view, const drAssociativityRule_s& rule) {  // one more
    const int id = all().GetIdentifierOfWorld(view);
    if (!id) return false;
    std::string text;
    all().GetObjectStringProperty(id, rulesName, text);
    // Appends without looking for an equal rule, so a rule set twice is there twice. The line end
    // is needed, else the next rule would run on in this one.
    all().SetObjectStringProperty(id, rulesName, text + lineOf(rule) + '\n');
    return true;
}

bool DrawingCommands_i::DeleteAssociativityRules(int view) {
    const int id = all().GetIdentifierOfWorld(view);
    if (id) all().SetObjectStringProperty(id, rulesName, "");
    // True says that the view was found, not that it had rules.
    return id;
}

// Places
// ------------------------------------------------------------------------------------------------------------------------------------------

namespace {

enum Where_e { ON_ITS_LINES, ALSO_WITHIN };
// Makes the object's presentation and measures to each piece that has a start and an end, as a
// straight line between the two, so a curved piece counts by its chord. Without an object, a
// presentation or such a piece, p comes back unchanged.
Vector_c nearestShown(int id, const Vector_c& p, Where_e where = ON_ITS_LINES) {  // on the lines that the object shows, or between them
    const auto object = id ? all().GetObjectById(id) : nullptr;
    const auto tree = object ? grprGraphicalPresentationFactory_ci::CreatePresentation(*object) : nullptr;
    Vector_c nearest = p;
    double least = 1e300;
    geometry::Extrema_c whole;
    if (tree)
        grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
            const auto* line = dynamic_cast<const grprPathable_c*>(&piece);
            if (!line) return;
            whole.Add(line->Start());
            whole.Add(line->End());
            const Vector_c on = Path_c(std::vector{line->Start(), line->End()}).NearestPoint(p);
            if (const double distance = geometry::Distance(on, p); distance < least) {
                least = distance;
                nearest = on;
            }
        });
    // The box spans the ends of the pieces, not their true shape. If a square from (0,0) to
    // (10,10) is drawn, p at (4,5) stays with ALSO_WITHIN, while ON_ITS_LINES moves it to (0,5).
    const bool isWithin = p.x >= whole.min.x && p.x <= whole.max.x && p.y >= whole.min.y && p.y <= whole.max.y;
    return where == ALSO_WITHIN && isWithin ? p : nearest;
}

}  // namespace

Vector_c DrawingCommands_i::NearestPointOnMarked(int mark, const Vector_c& p) { return nearestShown(all().GetAssociatedObject(mark), p); }

Vector_c DrawingCommands_i::NearestPointOnAssociated(int text, const Vector_c& p) {
    const int object = all().GetAssociatedObject(text);
    // If the number has no object type in this drawing, it is looked up as something shown in the
    // text's view, and the drawing object found there is used.
    return nearestShown(all().GetObjectType(object) ? object : all().GetDrawingObjectOf(object, all().GetViewOfObject(text)), p);
}

// p changes only when the answer is true: the mark's model object must be shown in this view and
// be a bar.
bool DrawingCommands_i::NearestPointOnRebar(int mark, int view, Vector_c& p) {
    const int bar = all().GetDrawingObjectOf(all().GetModelObject(mark), view);
    if (!bar || all().GetModelObjectKind(bar) != GR_K_REBAR) return false;
    p = nearestShown(bar, p);
    return true;
}

std::vector<Vector_c> DrawingCommands_i::GetWeldLine(int weld) {
    // Without a current drawing or a working view, the current system takes the place of the
    // view's.
    const drView_s* view = state().current ? state().current->View(all().GetWorkingView()) : nullptr;
    return weldPath(weld, view ? view->system : pointsOf(geometry::Current()));
}

Vector_c DrawingCommands_i::GetPlacingPoint(int object, int, const Vector_c& p) {  // where a leader line to the object ends
    return nearestShown(object, p, ALSO_WITHIN);
}

}  // namespace drawings
