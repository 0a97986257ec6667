#pragma once

// What lies in a model's folder and holds there in place of what all other models have: sizes of profiles, templates. The model may have
// come from another office.

#include <string>
#include <vector>

#include "indexa/files.h"

void catalogTellOfOwnFiles();  // when the user opens the model: once, and again when they are others
void catalogNoteOwnFiles();    // he has just changed them himself
std::string catalogListSizes(const std::vector<catalogs::OtherSize_s>&);  // "\nIPE200  t 8.5 (17)", the size there in brackets
