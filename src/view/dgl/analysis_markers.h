#pragma once

// Supports and other marks of an analysis model in the current 3-D view. Points are global; the counter numbers the markers.

#include <string>

#include "geometry/plain.h"
#include "view/dgl/object_symbols.h"

dglSymbolName_t dglBarSupportSymbol(int kind);   // -1 to 2; no file: nothing is drawn
dglSymbolName_t dglNodeSupportSymbol(int kind);  // -1, 1 to 4

int dglDrawBarSupports(const Vector_c& start, const Vector_c& end, int startKind, int endKind, int& counter);  // a little inside its ends
int dglDrawNodeSupport(const Vector_c& at, int kind, int& counter);
int dglDrawAnalysisLine(const Vector_c& start, const Vector_c& end, int colour, double width, int& counter);
int dglDrawAnalysisCross(const Vector_c& centre, double size, int& counter);
int dglDrawAnalysisText(const std::string& text, const Vector_c& at, int colour, int& counter);
int dglRemoveAnalysisMarkers();
