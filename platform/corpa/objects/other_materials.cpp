/*
 * Tells parts of timber and the like from steel and concrete by the catalog type of their
 * material, and marks a connection that joins such a part with an attribute.
 */
#include "corpa/objects/other_materials.h"

#include <algorithm>

#include "corpa/objects/access.h"
#include "corpa/records/component.h"
#include "indexa/catalogs.h"

namespace model::objects {

bool IsOfOtherMaterial(int id) {
    constexpr int timber = 5, miscellaneous = 6;
    // An id that is no part, or a material whose type the catalog can't give, counts as not other.
    const auto* const part = read<db_part_s>(id);
    int type = 0;
    return part && !isConcretePart(*part) && ::catalogs::MaterialCatalog_i::Get()->GetMaterialType(part->material, type) &&
           (type == timber || type == miscellaneous);
}

bool JoinsOtherMaterial(int connection) {
    const auto* const joint = read<db_joint_c_tag>(connection);
    return joint && (IsOfOtherMaterial(joint->main) || std::ranges::any_of(joint->secondaries, IsOfOtherMaterial));
}

void NoteOtherMaterial(int connection) {
    constexpr const char* attribute = "__other_material";
    const bool isOther = JoinsOtherMaterial(connection);
    // A mark that no longer holds is given no value; a connection without a mark that needs none
    // isn't written to.
    if (isOther || find(connection)->Attribute(attribute))
        db().SetAttribute(connection, attribute, isOther ? std::optional<store::Value_t>(1) : std::nullopt);
}

}  // namespace model::objects
