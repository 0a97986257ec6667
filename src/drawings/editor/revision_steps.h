#pragma once

// Revisions stand in the model, their marks in the open drawing. What one change does to both is taken back, repeated and saved together.

#include <functional>
#include <string>

namespace productmodel {
class DbStructCrud_i;
}

// Of the open drawing, before its marks change: as one step with them.
void grChangeRevisions(int drawing, const std::function<void(productmodel::DbStructCrud_i&)>& change);
void grKeepRevisionsOfStep(bool isMarkMade);  // after that: what no mark stands for is taken back

void grStepRevisions(const std::string& step, bool isUndo);  // after that step of the drawing
void grSaveRevisions();                                      // the drawing is saved
void grCloseRevisions();                                     // it is closed: they are again as it was saved
