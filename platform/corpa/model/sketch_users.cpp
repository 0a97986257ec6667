/*
 * Finds out whether anything still depends on a stored sketch. `IsSketchInUse` goes through the
 * objects of the model and of the library and stops at the first user; only if there is none does
 * it ask the profile catalog through `ProfilesMadeOfSketch`.
 */
#include "corpa/model/sketch_users.h"

#include <algorithm>

#include "corpa/model/sketch_figures.h"
#include "corpa/model/state.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "indexa/catalogs.h"
#include "indexa/profile_items.h"
#include "indexa/profile_manager.h"

namespace model {

std::string ProfilesMadeOfSketch(const std::string& sketch) {
    ::catalogs::ProfileManager_i* const profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    int id = 0;
    std::string names;
    if (!profiles || !profiles->FindParametricCrossSection(sketch, id)) return names;
    // The subtype is compared only for sections of this type, where it holds the identifier of the
    // cross section found above.
    const auto isIt = [&](const pdbCrossSection_c& section) { return section.type == pdbDefinedProfile && section.subType == id; };
    for (const std::string& name : profiles->GetMultiCSProfileNames())
        if (const auto item = profiles->GetProfileByName(name); item && std::ranges::any_of(item->sections, isIt))
            names += (names.empty() ? "" : ", ") + name;
    return names;
}

bool IsSketchInUse(const std::string& sketch) {
    const auto names = [&](const std::string& text) { return IsProfileOfSketch(text, sketch); };
    const auto isUser = [&](const store::Object_s& row) {
        if (const auto* part = dynamic_cast<const db_part_s*>(row.record.get())) return names(part->profile);
        if (const auto* variable = dynamic_cast<const db_parameter_s*>(row.record.get())) {
            const auto* text = std::get_if<std::string>(&variable->value);
            // In a formula the name follows a quotation mark, as in "LIP200*75". Here the
            // beginning is enough, with no look at the next character.
            return (text && names(*text)) || variable->formula.find('"' + sketch) != std::string::npos;
        }
        bool isNamed = false;  // in the dialog of a component
        if (row.attributes)
            row.attributes->Each([&](const std::string&, const store::Attributes_t::Held_t& value) {
                if (const auto* text = std::get_if<std::string_view>(&value)) isNamed |= names(std::string(*text));
            });
        return isNamed;
    };
    for (const int number : {store::DB_MODEL, store::DB_LIBRARY})
        for (const int type : {DB_PART, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_WELD_CUT, DB_PARAMETER, DB_JOINT, DB_MACRO})
            if (std::ranges::any_of(db(number).Ids(type), [&](int id) { return isUser(*db(number).Find(id)); })) return true;
    return !ProfilesMadeOfSketch(sketch).empty();
}

}  // namespace model
