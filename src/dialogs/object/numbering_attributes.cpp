#include "dialogs/object/numbering_attributes.h"

#include "ambra/attributes.h"

std::vector<numFreeODAttribute_s> numGetFreeAttributes() {
    std::vector<numFreeODAttribute_s> result;
    const environment::envAttributes_c* definitions = environment::Attributes();
    if (!definitions) return result;
    for (const auto& names : {definitions->IntNames("part"), definitions->FloatNames("part"), definitions->StringNames("part")})
        for (const std::string& name : names)
            if (definitions->IsNumbering(name)) result.push_back({name});
    return result;
}
