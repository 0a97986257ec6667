#include "dialogs/model/model_paths.h"

#include "base/process/appl_path.h"
#include "base/tools/xml_helpers.h"
#include "fundora/text.h"

std::string diaMakeFilePath(std::string_view folder, std::string_view name) {
    return NormalizePathSeparators(std::string(folder).append(folder.empty() ? "" : "/").append(name));
}

std::string diaGetXmlElementText(const tinyxml2::XMLElement* element) {
    return element ? std::string(tools::Trimmed(XmlGetText(element))) : std::string();
}
