/*
 * Answers questions about report attributes from a contentattributes.lst that is searched for on
 * first need and then kept in one shared list. Every lookup goes through definitions(), which
 * loads the file when nothing is held; a failed search or load leaves nothing held, so the next
 * question tries again. A list once loaded is not compared with the file again, so
 * ReleaseContentAttributes has to run before another one can take effect.
 */
#include "reports/content/content_attributes.h"

#include <algorithm>
#include <optional>

#include "base/options/opt_options.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "ruvo/definitions.h"

namespace {

// The position is the answer: GetContentAttributeUnitType returns the index plus one, so "Angle"
// gives 1 and "Weight/length" 21. Reordering or inserting entries changes the numbers that callers
// receive.
constexpr std::string_view unitTypes[] = {
    "Angle",      "Area",         "Area/length", "Date",   "Date&&Time",        "Density",       "Force",
    "Force/area", "Force/length", "Length",      "Moment", "Moment_of_inertia", "Moment/length", "Section_modulus",
    "Stress",     "Temperature",  "Time",        "Volume", "Warping_modulus",   "Weight",        "Weight/length"};

std::optional<CtDefinitions> loaded;

CtDefinitions* definitions() {
    // emplace creates the list before Load fills it, so a failed load must reset it; otherwise the
    // empty list would count as loaded.
    if (std::string path; !loaded && FindContentAttributesFile(path) && !loaded.emplace().Load(path.c_str())) loaded.reset();
    return loaded ? &*loaded : nullptr;
}

std::string dataTypeOf(const std::string& name) {
    std::string type;
    if (CtDefinitions* list = definitions()) list->GetType(name.c_str(), &type, nullptr, nullptr, nullptr, nullptr);
    return type;
}

}  // namespace

bool FindContentAttributesFile(std::string& path) {
    const auto option = [](const char* name) { return std::string(optOptions_c::Get().GetString(name)); };
    const std::string editor = option("QZ_PATRONA_DIRECTORY");
    // The first folder that has the file wins, so the project directory comes before the firm.
    // Unset options stay empty and are skipped, which keeps "/contentattributes.lst" and
    // "/settings" at the root out of the search.
    for (const std::string& folder : {db_get_project_directory_name(), option("QZ_PROJECT"), option("QZ_FIRM"), option("QZ_PATRONA_INI"),
                                      editor.empty() ? editor : editor + "/settings"})
        if (const std::string file = folder + "/contentattributes.lst"; !folder.empty() && tool_exist_file(file)) {
            path = file;
            return true;
        }
    return false;
}

void ReleaseContentAttributes() { loaded.reset(); }

bool GetContentAttributeInfo(const std::string& name, std::string (&texts)[3], int& decimals) {
    CtDefinitions* list = name.empty() ? nullptr : definitions();
    const auto find = [&](const char* attribute) { return list->GetDefinition(attribute, &texts[0], &texts[1], &texts[2], &decimals); };
    // The two long hole limits borrow the definition of LONG_HOLE_X, but only when they have no
    // entry of their own.
    return list && (find(name.c_str()) || ((name == "LONGHOLE_MIN" || name == "LONGHOLE_MAX") && find("LONG_HOLE_X")));
}

bool GetContentAttributeUnitType(const std::string& name, int& unitType) {
    std::string texts[3];
    int decimals = 0;
    const auto found = GetContentAttributeInfo(name, texts, decimals) ? std::ranges::find(unitTypes, texts[0]) : std::end(unitTypes);
    unitType = found == std::end(unitTypes) ? 0 : int(found - unitTypes) + 1;
    return unitType != 0;
}

bool ContentAttributeIsFloat(const std::string& name) { return dataTypeOf(name) == "FLOAT"; }
bool ContentAttributeIsNumeric(const std::string& name) { return ContentAttributeIsFloat(name) || dataTypeOf(name) == "INTEGER"; }
