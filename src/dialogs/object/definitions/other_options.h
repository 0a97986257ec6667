#pragma once

// Lists that user-defined attributes choose from: another model may know the same text by another number.

#include <span>
#include <string>

namespace model::store {
class Store_c;
}

struct diaObjectOfOthers_s {
    model::store::Store_c* database;  // that it has come to
    int id;
};

// Their attributes keep their texts: they get the open model's numbers, and its lists learn what only the other model has, as it learns of
// attributes that it hasn't known. `folder` is that of the other model.
void diaTakeOptionsOfModel(const std::string& folder, std::span<const diaObjectOfOthers_s>);
