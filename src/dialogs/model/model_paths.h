#pragma once

// Paths and texts as they come from dialogs and XML files. (Blanks at both ends: tools::Trimmed.)

#include <string>
#include <string_view>

namespace tinyxml2 {
class XMLElement;
}

// With one separator between them, and after a folder without a name. Unlike applJoinPath also for a name that begins with one.
std::string diaMakeFilePath(std::string_view folder, std::string_view name);
std::string diaGetXmlElementText(const tinyxml2::XMLElement*);  // trimmed; "" for null
