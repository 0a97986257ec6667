#pragma once

// The dialogs of what an analysis model is made of: nodes and links that a user has made, and single nodes and edges of its parts.

#include "base/attributes/attribute_resources.h"

bool diaShowAnalysisNodeDialogFor(int node);
bool diaShowAnalysisNodeLinkDialogFor(int link);
bool diaShowAnalysisBarNodeDialogFor(int part, int node);  // of physical parts
bool diaShowAnalysisAreaNodeDialogFor(int part, int corner);
bool diaShowAnalysisAreaEdgeDialogFor(int part, int contour, int edge);

// For attribute files
gr_resource_t adNodeLayout();
gr_resource_t adNodeLinkLayout();
void* adObjectDialogRecord(std::string_view dialog);  // null: another dialog
