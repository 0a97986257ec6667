#pragma once

// The first column of a rule: the kind of object that it is about, such as "co_part".

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "fundora/common.h"

struct od_attribute_s;

class coParameterizationProperty_c : public common::ParameterizationProperty_c {  // an entry of a menu: category, property or condition
public:
    coParameterizationProperty_c() = default;
    coParameterizationProperty_c(const std::string& labelKey, const std::string& name);
};
using diaProperties_t = std::vector<coParameterizationProperty_c>;

bool GetCategoryById(int id, coParameterizationProperty_c&);  // 0 to 14, without 10
diaProperties_t ListCategories();                             // as the menu offers them
bool IsKnownCategory(std::string_view);                       // also those that only files name
bool IsReferenceCategory(std::string_view);

// --- Their objects

constexpr int diaAnyObjectType = 1001;
std::span<const int> CategoryObjectTypes(std::string_view);
int GetCategoryObjectTypes(std::string_view, std::vector<int>& types);  // appends them; how many, -1 for "any"
const char* CategoryDatabaseTypes(std::string_view);                    // for commands that pick: "DB_PART;DB_SURFACING"

// --- Their user-defined attributes

std::vector<const od_attribute_s*> ListDialogAttributes(const std::string& objectDialog);
const od_attribute_s* FindCategoryAttribute(std::string_view category, const std::string& property);
int GetAttributeFieldType(const std::string& property);  // an od_unit_kind_e, whichever dialog has it; 0 none
