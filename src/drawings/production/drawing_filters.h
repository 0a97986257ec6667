#pragma once

#include <string>

// Rule tables of filters, as texts.
std::string gratReadFilterText(const std::string& file, const std::string& extension, const std::string& dialogType, bool& found);
std::string gratGetAppliedFilterTextForDrawing(int drawingType, int partType);
