#pragma once

// Where an object lies, apart from whatever else its record tells. Only for the sources of this folder.

#include <memory>
#include <string>

#include "corpa/store/record.h"

namespace model {

bool IsSamePlace(const store::Record_s&, const store::Record_s&);  // of one object, at two times
std::shared_ptr<store::Record_s> AtPlaceOf(const store::Record_s&, const store::Record_s& other);
bool IsPlaceOfGrid(const std::string& field);  // or of one of its lines

}  // namespace model
