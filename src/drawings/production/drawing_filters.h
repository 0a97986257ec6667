#pragma once

#include <string>

// Rule tables of filters, as texts.
std::string gratReadFilterText(const std::string& file, const std::string& extension, const std::string& dialogType, bool& found);
std::string gratGetAppliedFilterTextForDrawing(int drawingType, int partType);
std::string gratReadOldFilterText(const std::string& file);  // from before the rule tables; empty when there is none
