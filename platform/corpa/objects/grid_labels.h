#pragma once

// Labels of grid lines that follow by themselves: levels that tell their height, and series such as 1 2 3, A B C, X9 X10.

#include <string>
#include <vector>

namespace model::objects {

std::string MetricHeight(double);    // +3600
std::string DecimalFeet(double);     // +11.811', as in older models
std::string FeetAndInches(double);   // +11'-9-3/4
std::string NextLabel(std::string);  // of the series; empty: it has none

// The label of a level that has moved: its new height, if it told the old one, as +3600, +3.60 or +11'-9-3/4.
std::string FollowedHeight(const std::string& label, double was, double now);

struct Levels_s {  // as the fields of a grid have them
    std::string coordinates, labels;
};
std::vector<double> HeightsOf(const std::string& coordinates);  // of a list of distances
// Each label that told the height of its level follows it, unless others have been given with the new heights. Names such as GF stay.
std::string FollowedLabels(const Levels_s& now, const Levels_s& former);

// As many as there are lines: a series goes on. None: it is no series.
std::vector<std::string> ContinuedLabels(std::vector<std::string>, size_t lines);

}  // namespace model::objects
