#include "catalogs/materials/material_tree.h"

#include "base/tools/tool_scan.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"

namespace {

constexpr struct {
    const char *label, *keyword;
} types[] = {{"albl_All", ""},
             {"albl_Steel", "Steel"},
             {"albl_Concrete", "Concrete"},
             {"albl_Reinforcement_bar", "Rebar"},
             {"albl_Reinforcement_mesh", "RebarMesh"},
             {"albl_Timber", "Timber"},
             {"albl_Miscellaneous", "Misc"}};

auto typeRow(int type) { return types[type > 0 && type < int(std::size(types)) ? type : 0]; }

}  // namespace

diaMaterialTree_t diaBuildMaterialTree(const std::string& filter, bool withAliases) {
    diaMaterialTree_t tree;
    mdbMaterialManager_i* const materials = catalogs::MaterialCatalog_i::Get()->GetMaterialManager();
    if (!materials) return tree;
    const auto add = [&](int type, const std::string& name) {
        if (!name.empty() && tool_match_wildcard(filter.c_str(), name.c_str(), 1)) tree[type].insert(name);
    };
    for (const auto& item : materials->GetMaterialItems()) {
        add(item->GetType(), item->GetName());
        if (!withAliases) continue;
        for (const std::string& alias : {item->GetAlias1(), item->GetAlias2(), item->GetAlias3()})
            if (!alias.empty()) {
                add(item->GetType(), alias);
                break;
            }
    }
    return tree;
}

const char* diaMaterialTypeLabel(int type) { return typeRow(type).label; }
const char* diaMaterialTypeKeyword(int type) { return typeRow(type).keyword; }

int diaMaterialTypeOfKeyword(std::string_view keyword) {
    for (int type = 1; type < int(std::size(types)); ++type)
        if (keyword == types[type].keyword) return type;
    return 0;
}
