/*
 * Finds the user attributes that matter when objects are compared for numbering. One function
 * filters the definitions by object type; the other joins its results for parts and screws into
 * the form that the numbering settings take.
 */
#include "dialogs/numbering/numbering_attributes.h"

#include <algorithm>

#include "ambra/attributes.h"
#include "corpa/records/types.h"
#include "dialogs/object/user_attribute_values.h"

std::vector<std::string> numGetNumberingAttributes(int objectType) {
    std::vector<std::string> result;
    const environment::envAttributes_c* definitions = environment::Attributes();
    if (!definitions) return result;
    const std::vector<std::string> dialogs = uda_dialogs_of_object_type(objectType);
    // An attribute needs both: the mark for numbering, and a link to at least one dialog of this
    // object type.
    const auto counts = [&](const std::string& name) {
        return definitions->IsNumbering(name) &&
               std::ranges::any_of(dialogs, [&](const std::string& dialog) { return definitions->IsLinked(name, dialog); });
    };
    // The names come out grouped by type: integers, then floats, then strings.
    for (const auto& names : {definitions->IntNames(), definitions->FloatNames(), definitions->StringNames()})
        std::ranges::copy_if(names, std::back_inserter(result), counts);
    return result;
}

std::vector<numFreeODAttribute_s> numGetFreeAttributes() {
    std::vector<std::string> names = numGetNumberingAttributes(DB_PART);
    // A name that parts and screws share is added once.
    for (const std::string& name : numGetNumberingAttributes(DB_SCREW))
        if (!std::ranges::count(names, name)) names.push_back(name);
    std::vector<numFreeODAttribute_s> result;
    for (const std::string& name : names) result.push_back({name});
    return result;
}
