#pragma once

// The built-in families of profiles. For the catalog's own sources.

#include <string>
#include <string_view>
#include <vector>

#include "indexa/outline.h"

namespace catalogs {

struct FamilyProperty_s {
    std::string name, symbol;
    double value = 0;  // of a new profile
};

struct NameTemplate_s {  // "[h]-[s]-[t]*[b]"
    std::string text;
    std::vector<std::string> symbols, separators;  // separators[i] stands between symbols i and i + 1
};
NameTemplate_s ReadNameTemplate(const std::string& text);  // without symbols when it is no template

struct Family_s {
    int type = 0, subType = 0;
    std::string label;
    std::vector<FamilyProperty_s> properties;
    std::vector<NameTemplate_s> templates;
    std::vector<std::string> prefixes;
    Shape_c shape;

    const FamilyProperty_s* Find(std::string_view property) const;
};

const std::vector<Family_s>& Families();
const Family_s* FindFamily(int type, int subType);

struct PropertyInfo_s {  // of the properties that the catalog itself knows
    const char* name;
    const char* label;
    int kind;      // quantity, or pdbPropertyKind_e
    int category;  // 0 geometry, 1 analysis
    int order;
};
const PropertyInfo_s* FindPropertyInfo(std::string_view name);
double ValueOfNewProfile(const FamilyProperty_s&);  // a round one in the user's units, too

}  // namespace catalogs
