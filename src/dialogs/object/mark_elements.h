#pragma once

// The two tables of the current dialog in which the content of a label is put together: "ElementsTable" and "SelectedElementsTable".

#include <span>

void diaFillMarkElementTables(const char* content);
void diaReadMarkElementTables(std::span<char> content);  // stays as it is when they can't be read
