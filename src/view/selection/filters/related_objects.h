#pragma once

#include <string_view>
#include <vector>

// Appends the objects on which a row of this category is tested for the object: itself, the part that it shapes, its components,
// assemblies, tasks, pours or reference model. False: such a row says nothing about it.
bool GetRelatedObjects(std::string_view category, int id, std::vector<int>& related);

bool BelongsToOnePart(int type);  // such as a cut: the rows for parts test that part in its place
