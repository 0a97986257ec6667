#pragma once

// One field of a record by its path: "place.planeOffset", "seams[1].size", "contour[#].x" with the number that stands for #.

#include <string>
#include <vector>

#include "corpa/objects/co_object.h"

namespace model::objects {

bool ReadField(const store::Record_s&, const std::string& path, int number, PropertyValue_s&);
// Numbers may come as texts and the other way round. False: no such field; `fits` false: a text that is no number.
bool WriteField(store::Record_s&, const std::string& path, int number, const PropertyValue_s&, bool& fits);

void SetInteger(PropertyValue_s&, int);  // fills the value in all its forms and leaves the kind
void SetNumber(PropertyValue_s&, double);
void SetText(PropertyValue_s&, const std::string&);

}  // namespace model::objects
