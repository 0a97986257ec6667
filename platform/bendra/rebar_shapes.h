#pragma once

// The shape of a bent bar and its measures, by rule files that a user can write and by a built-in evaluator that knows every bar.
// Millimetres and degrees.

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "geometry/plain.h"

// The evaluators: files in the order in which they were added, the built-in one last.
void InitializeRebarShapeEvaluatorContainer();             // a second call changes nothing
void ClearRebarShapeEvaluatorContainer();                  // also without a container
bool AddRebarShapeEvaluator(const std::string& ruleFile);  // false: unreadable or ill-formed, told in the log; nothing is added
bool UpdateRebarShapeEvaluators();                         // reads changed files again; one that became unreadable keeps its rules

namespace bendra {

struct BarShape_s {              // a bar as its axis, hooks included as legs
    std::vector<double> legs;    // straight length between the tangent points of the bends
    std::vector<double> angles;  // change of direction at each bend: one fewer than legs
    std::vector<double> twists;  // between the planes of neighbouring bends: one fewer than angles; 0: a plane bar
    std::vector<double> radii;   // inner radius of each bend
    double diameter = 0, weightPerMetre = 0;
    double rise = 0;  // of a round spiral in each turn; it is one bend of all its turns
    bool startHook = false, endHook = false;
};
// From an axis with sharp corners. Bends that make an arc become one, of up to two turns; without `joinsArcs` each corner has its own.
BarShape_s MakeBarShape(std::span<const Vector_c> axis, std::span<const double> radii, double diameter, double weightPerMetre,
                        bool joinsArcs = true);

bool IsArc(const BarShape_s&);  // nothing of it is straight; from 360 degrees on it is a hoop, or a spiral

BarShape_s AsLettered(const BarShape_s&);  // from the end at which its side A lies

std::optional<double> Evaluate(const BarShape_s&, std::string_view quantity);  // "DIM_A", "ANG_S", "WEIGHT" …; empty: nobody knows the name
// Of a group: MAX_… and …_MAX, MIN_… and …_MIN are the extremes, a plain name the first bar's value.
// Without rules only the built-in evaluator is asked.
std::optional<double> EvaluateGroup(std::span<const BarShape_s>, std::string_view quantity, bool withRules = true);
std::string ShapeCode(const BarShape_s&);      // "UNKNOWN" when nothing matches
std::string InternalShape(const BarShape_s&);  // the built-in evaluator's letter

}  // namespace bendra
