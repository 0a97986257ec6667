#pragma once

// A copy of the open model is imported, and files have gone to and fro beside it. Most don't tell GUIDs: what one has got that way is found
// by what exports have told of it.

#include <string>

#include "corpa/model/other_models.h"

model::SameParts_c::Parts_t qzFindSameParts(const std::string& folder, const model::store::Store_c& copy);
