#pragma once

// Properties of objects by name ("proPROFILE"). One table tells for each class which field of the record a name means.

#include <string>
#include <vector>

#include "corpa/objects/co_object.h"

namespace model::objects {

struct Property_s {
    const char* owner;  // "co_object": all; else the first class name of the family
    const char* name;
    int kind;  // of PropertyValue_s
    const char* label;
    const char* field;  // path of the record's field; # stands for the sub-object. '@': worked out by a function
};

const Property_s* FindProperty(const store::Record_s&, const std::string& name);  // null unknown; without regard to case behind "pro"
std::vector<PropertyEntry_s> PropertiesOf(const store::Record_s&, int group);

// `sub`: corner or bolt, from 1. Points in the system of the record.
bool ReadProperty(const store::Record_s&, const Property_s&, int sub, PropertyValue_s&);
int WriteProperty(store::Record_s&, const Property_s&, int sub, const PropertyValue_s&);  // PropertyStatus_e

}  // namespace model::objects
