/*
 * Loads an XML mapping into a list of entries and looks up there what an exported line gets
 * instead of its layer and line type. Load comes first and turns the words for weight and colour
 * into numbers; Map then searches the entries. The search for the file itself stands apart and
 * yields its path.
 */
#include "drawings/output/line_type_mapping.h"

#include <algorithm>

#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/xml_helpers.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

using Element_t = tinyxml2::XMLElement;
std::string textOf(const Element_t& element, const char* name) { return XmlGetAttributeString(&element, name, ""); }

// The lower bound of -3 keeps a typed number off weightNotSet: "-7" becomes -3, the default.
int weightOf(const std::string& text) {
    const std::string value = tools::AsciiLower(text);
    if (value.empty()) return expSegmentAttributes_t::weightNotSet;
    if (value == "bylayer") return -1;
    if (value == "byblock") return -2;
    return value == "default" ? -3 : std::max(tool_atoi(value.c_str()), -3);
}

// "300" becomes 256, by layer, and "-5" becomes 0, by block, so a number in the text cannot yield
// colourNotSet.
int colourOf(const std::string& text) {
    const std::string value = tools::AsciiLower(text);
    if (value.empty()) return expSegmentAttributes_t::colourNotSet;
    if (value == "bylayer") return 256;
    return value == "byblock" ? 0 : std::clamp(tool_atoi(value.c_str()), 0, 256);
}

}  // namespace

bool expLineTypeMapper_c::Load(const std::string& path) {
    entries.clear();
    const auto content = tools::LoadFile(path);
    tinyxml2::XMLDocument document;
    if (!content || document.Parse(content->c_str(), content->size()) != tinyxml2::XML_SUCCESS) return false;
    const Element_t* root = document.FirstChildElement("Mapper");
    const std::string version = root ? textOf(*root, "Version") : "";
    // Without a root the version is empty, so this also guards the use of root below.
    if (version != "1.0" && version != "1.1") return false;
    for (const Element_t* element = root->FirstChildElement(); element; element = element->NextSiblingElement()) {
        const Element_t *from = element->LastChildElement("From"), *to = element->LastChildElement("To");
        if (!from || !to) continue;
        const Entry_s entry{
            textOf(*element, "LayerName"),
            textOf(*from, "LineType"),
            {textOf(*to, "LayerName"), textOf(*to, "LineType"), weightOf(textOf(*to, "Weight")), colourOf(textOf(*to, "Color"))}};
        // "1.0" needs a line type; "1.1" takes a layer alone too. An entry with just a weight or
        // colour is dropped.
        const bool hasTarget = !entry.target.lineType.empty() || (version == "1.1" && !entry.target.layer.empty());
        if (hasTarget) entries.push_back(entry);
    }
    return true;
}

// The comparison is exact, with capitals. The first fitting entry in file order wins, but one for
// the layer beats one without a layer wherever that stands.
std::optional<expSegmentAttributes_t> expLineTypeMapper_c::Map(const std::string& layer, const std::string& lineType) const {
    const auto find = [&](const std::string& wanted) {
        return std::ranges::find_if(entries, [&](const Entry_s& e) { return e.layer == wanted && e.lineType == lineType; });
    };
    auto found = find(layer);
    if (found == entries.end()) found = find("");
    if (found == entries.end()) return {};
    expSegmentAttributes_t target = found->target;
    // Weight and colour are not filled in here, so callers must expect the "not set" values.
    if (target.layer.empty()) target.layer = layer;
    if (target.lineType.empty()) target.lineType = lineType;
    return target;
}

std::string expFindLineTypeMapping(const std::string& name) {
    if (tool_exist_file(name)) return name;
    if (std::string found = drawings::Drawings_i::Get()->FindAttributeFile(name, nullptr, "r"); !found.empty()) return found;
    std::string found = applFindInFolders(applSplitAtSeparator(optOptions_c::Get().GetString("QZ_INP"), ';'), name);
    if (found.empty()) logPrintf(1, "Line type mapping file '%s' not found\n", name.c_str());
    return found;
}
