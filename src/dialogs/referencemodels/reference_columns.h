#pragma once

// What lists of reference models show of each: its file, whether it is visible, and the user's own attributes.

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/kit/fenestra_interface.h"

class diaCommonTableControl_ci;

struct dia_reference_visibility_table_t {  // a row of the kit; its columns are called as its members, "colUA1" to "colUA50"
    int32_t IdColumn;
    char NameColumn[256];
    int32_t VisibilityColumn;
    char ModifiedDateColumn[26];
    char colUA[50][64];
};
const da_field_t* diaReferenceColumnFields();  // up to an empty one

class diaReferenceColumns_c {
public:
    void ShowTitles(diaCommonTableControl_ci&, const char* dialog);  // hides the columns that no attribute needs
    bool ReadRow(int referenceModel, dia_reference_visibility_table_t&);
    int GetKind(const std::string& column) const;  // of an attribute's values: diaValueKind_e or a quantity

    // A click on a title makes it the first key, and again turns the order; the two keys before it follow.
    void SortBy(int columnObject, const char* table);
    bool Sort(const char* table);

private:
    struct Attribute_s {
        std::string name, label;
        int kind;
        bool isMenu;
    };
    int Compare(const dia_reference_visibility_table_t&, const dia_reference_visibility_table_t&, int key);

    std::array<int, 3> keys{1, 0, 0};
    bool isDescending = false;
    std::vector<Attribute_s> attributes;
    std::map<int, int64_t> fileTimes;  // by reference model
};
