#pragma once

#include <string>

// For viewers: with the shapes of profiles, colours, cut parts, and the text of a report about each part for its tooltip. `onlySelected`:
// else the whole model. 0: it failed.
int qz_xml_export_model(const std::string& file, const std::string& structure, const std::string& tooltipTemplate, bool onlySelected);
