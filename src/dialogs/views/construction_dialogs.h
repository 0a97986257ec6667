#pragma once

// The dialogs of construction lines and circles. What was last applied in them is what new ones get.

#include "base/attributes/attribute_resources.h"

struct db_construction_s;

struct dia_construction_object_t {
    double Extension;  // of a line, beyond both ends
    int EnableExtension, Color, EnableColor, Magnetic, EnableMagnetic;
    char aInFile[81], aOutFile[81];
};
dia_construction_object_t* diaGetConstructionLineRecord();  // of the dialog
gr_resource_t diaConstructionLayout();

bool diaShowConstructionDialog(const char* dialog, const char* definition);  // "dia_construction_line", "dia_construction_circle"
int diaCopyConstructionObjectAttributes();                                   // a loaded set is what new construction lines get

void diaGetConstructionLineDefaults(db_construction_s&);
void diaGetConstructionCircleDefaults(db_construction_s&);
