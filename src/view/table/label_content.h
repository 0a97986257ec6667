#pragma once

// The label of an object in model views: a text of the model, to which the object's attribute "__LabelContentId" refers.

#include <string>

int applGetLabelText(int textId, std::string& text);           // 1; without such a text 0 and ""
int applIsLabelContentObject(int object, std::string& text);   // 1: it has a label, which is answered
int applHasLabelContent(int object, const std::string& text);  // 1: just this label
int applSetLabelContent(int object, const std::string& text);  // 1 when it was changed
