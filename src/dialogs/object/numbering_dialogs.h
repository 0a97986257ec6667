#pragma once

// The dialogs of numbering: its settings, its results, and numbers that the user assigns himself.

#include <memory>

#include "corpa/model/numbering.h"

void dia_get_numbering_settings(numbering::Settings_s&);  // as they were last applied
int numOpenM3Dialog();                                    // the settings; only for users who may change them. 0
bool numIsSaveWithCommentChosen();
void numShowResultsDialog(std::shared_ptr<numbering::Lock_s>);  // its buttons write the numbers or open the model again
int numFillAssignDialog(const char* dialog);                    // from the selected objects
