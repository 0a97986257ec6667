#pragma once

// Two small dialogs ask by which attribute, or by which limits of the utilization, a row of the representation is to colour its objects.

#include <string>

inline constexpr const char *diaColorByAttributeDialog = "diaObjectColorByAttribute",
                            *diaColorByAnalysisDialog = "diaObjectRepresentationByAnalysis";

// What they send to the representation dialog
inline constexpr const char *diaAddAttributeCommand = "Add selected attribute to the color column",  // std::string[2]: name, label
    *diaAddAnalysisCommand = "Add selected analysis utilization check to the color column",          // double[4]
        *diaSetRowColorCommand = "Set the color of the selected row";                                // int

std::string diaGetColorAttributeLabel(const std::string& name);  // the name itself when the model offers no such attribute
