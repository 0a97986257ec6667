/*
 * Collects the names of user attributes that the environment definitions mark as relevant for
 * numbering, optionally wrapped for the comparison of parts.
 */
#include "dialogs/object/numbering_attributes.h"

#include "ambra/attributes.h"

std::vector<std::string> numGetNumberingAttributes(const char* type) {
    std::vector<std::string> result;
    const environment::envAttributes_c* definitions = environment::Attributes();
    if (!definitions) return result;
    // Integers come first, then floats, then strings; without definitions the result is empty.
    for (const auto& names : {definitions->IntNames(type), definitions->FloatNames(type), definitions->StringNames(type)})
        for (const std::string& name : names)
            if (definitions->IsNumbering(name)) result.push_back(name);
    return result;
}

std::vector<numFreeODAttribute_s> numGetFreeAttributes() {
    std::vector<numFreeODAttribute_s> result;
    for (const std::string& name : numGetNumberingAttributes("part")) result.push_back({name});
    return result;
}
