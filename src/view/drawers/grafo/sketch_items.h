#pragma once

#include "corpa/model/sketch_figures.h"

class coViewSpace_c;

// One item of a sketch, by its kind, into a segment of its own. True when it is drawn, or is a constraint that has no sign.
bool drDrawSketchItem(const model::SketchFigure_s&, coViewSpace_c&);
