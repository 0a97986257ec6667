#pragma once

// What a user wants for a part in all analysis models stands in its attributes: a list of the parts that it is joined to, negative where it
// must not be, and whether it is joined to no others.

#include <functional>
#include <string>

#include "corpa/records/object.h"
#include "corpa/store/attributes.h"

namespace model::objects {

constexpr char connectedPartsAttribute[] = "AD_clash_with", onlyThoseAttribute[] = "AD_excl_clash_with";
Ids_t ReadConnectedParts(const std::string&);  // separated by blanks, commas, colons or semicolons; without zeros
std::string WriteConnectedParts(const Ids_t&);

// The part has other partners now: a new identifier for each, 0 for those that it leaves.
void RenumberPartners(store::Attributes_t&, const std::function<int(int)>& newId);

// Of a part that was divided each piece has to do with the partners beside it; of two that become one, the whole with all of them.
void SharePartners(int first, int second, const std::function<bool(int partner)>& isOnSecond);
void JoinPartners(int kept, int gone);

}  // namespace model::objects
