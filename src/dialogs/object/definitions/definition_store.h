#pragma once

// Definitions to and from the attribute store of the open model. False also when there is none.

#include "dialogs/object/definitions/attribute_definition.h"

bool diaReadAttributeDefinition(const std::string& name, diaObjectDBAttribute_c&);  // false leaves it as it is
bool diaWriteAttributeDefinition(const diaObjectDBAttribute_c&);                    // a failure is logged, and the old one stays
bool diaRetypeAttributeDefinition(const diaObjectDBAttribute_c&);                   // in place of one of another type, with its links
bool diaLinkAttributeObjectType(const std::string& name, const std::string& objectType);

// The attribute of this name in the object dialogs that begin with the prefix. False: none has it.
bool od_update_attribute_definition(const std::string& name, const diaObjectDBAttribute_c&, int dialogFieldType,
                                    const std::string& dialogPrefix = {});
