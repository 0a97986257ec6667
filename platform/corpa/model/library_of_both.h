#pragma once

// Definitions of components and sketches in the packets of a shared model: what others have deleted of them, or this user where others have
// placed it. Only for the sources of this folder.

#include <string>

#include "corpa/model/transfer.h"
#include "corpa/store/store.h"

namespace model {

void writeWholeLists(store::Store_c& file);  // what the library has, beside what has changed in it: so the others see what was deleted

// Who saves a definition or a sketch makes its members anew. Those that it had here go with the state that has been replaced.
void dropFormerMembers(const Transfer_s& t, std::string& conflicts);
// Who writes a packet has all that others have sent. A definition or a sketch that he lacks was deleted there; one that is in use here goes
// to him again.
void dropDeletedDefinitions(const store::Store_c& file);

// Others have placed what was deleted here. Their next packet brings it again.
constexpr const char* missingDefinition = "missing_definition:";  // of an instance: GUID
void findMissingDefinitions();

}  // namespace model
