#pragma once

// What parts say in model views. The display settings put it together in two tables of the current dialog: "ElementsTable" offers
// elements, "SelectedElementsTable" has those of the label in their order.

#include <span>

struct dia_label_element_t {  // a row of both
    char label[256];
    int type;       // as in the content of marks
    char name[80];  // of an attribute
};

void diaFillMarkElementTables(const char* content);
void diaReadMarkElementTables(std::span<char> content);  // stays as it is without elements, and where it has no room for them
