#pragma once

#include <string>

#include "corpa/store/store.h"

// Everything that a store holds, as text, one row a line: for comparing.
std::string contentOf(const model::store::Store_c& store);

// Gives every field of a record a value of its own, also in lists and structs. References get the identifiers 101, 102 …
void fillFields(model::store::Record_s& record);
