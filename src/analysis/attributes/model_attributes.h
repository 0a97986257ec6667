#pragma once

// What the dialogs of new and existing analysis models hold, and the sets of it that are kept in ".admodel" files.

#include <string>
#include <string_view>
#include <vector>

#include "analysis/attributes/damping_dialog.h"

struct gr_resource_t;

struct dia_analysis_model_attributes_t {
#define TEXT(member, size, field) char member[size];
#define INTEGER(member, field) int member;
#define REAL(member, field) double member;
#include "analysis/attributes/model_attributes.inc"
#undef TEXT
#undef INTEGER
#undef REAL
};
gr_resource_t analysisModelAttributesLayout();

struct analysisSpectrum_s {                            // beside the record
    std::vector<double> modalRatios, periods, values;  // values in the units that the user sees
    std::vector<int> points;                           // of composite damping
    std::vector<double> ratiosX, ratiosY, ratiosZ;
};

extern dia_analysis_model_attributes_t analysisModelAttributesDefaults;  // of the next new model
extern dia_damping_dialog_t analysisModelAttributesDampingDefaults;
dia_analysis_model_attributes_t* analysisModelAttributesOf(std::string_view dialog);  // while it is open, else the defaults

std::string analysisModelAttributesGetDefaultEngine();  // the user's, else that of the options
