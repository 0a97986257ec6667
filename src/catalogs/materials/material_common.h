#pragma once

// What the editor of the material catalog and the selection of a material have in common: both show the description "diaMaterialManager",
// each without the fields that it doesn't need.

#include <array>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "catalogs/materials/property_definitions.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/controls/tree_control.h"
#include "dialogs/framework/common_dialog.h"
#include "indexa/materials.h"

struct dia_material_manager_t {
    char name[32], alias1[32], alias2[32], alias3[32];
    double profileDensity, plateDensity, modulusOfElasticity, poissonsRatio, thermalDilatation;
    int32_t designCode;
};

struct dia_material_table_t {  // a property: the value as it is stored, "albl_Yes" or "albl_No" for a truth value
    char name[64], value[256], unit[32];
};

mdbMaterialManager_i* diaMaterials();  // null before the catalog is loaded

class diaMaterialCommon_ci : public diaCommonDialog_ci {
public:
    diaMaterialCommon_ci(const DString_c& name, const DString_c& definition, const char* titleKey);
    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;

protected:
    struct Selected_s {
        int type;
        std::string text;  // of a material's row; empty when its type is selected
    };
    std::optional<Selected_s> Selected() const;
    bool SelectMaterial(const std::string& name);  // its row, and shows it

    bool ShowMaterial(const std::string& name);  // false: unknown, and nothing changes
    void ClearFields();
    bool RefreshTree();  // keeps what is selected
    bool ResetFilter();
    bool InsertBranch(int type);
    void SetValuesSensitive(bool);  // all but the name
    bool TakeValues();              // from the fields and tables into the copy; false: one was refused

    dia_material_manager_t record{};
    std::unique_ptr<diaCommonTreeControl_ci> tree;
    std::unique_ptr<mdbMaterialItem_i> item;  // a copy of the material that is shown; null: none is
    std::string filter = "*";
    bool hasAliasRows = false;
    bool isEdited = false;  // it has values that were not stored

private:
    struct Property_s {
        std::string name;
        int kind;  // diaValueKind_e, or a quantity
    };
    struct Table_s {
        const char *name, *valueColumn;
        int category;
        std::unique_ptr<diaCommonTableControl_ci> control;
        std::vector<Property_s> properties;  // row by row
    };
    void FillTables();
    bool TakeTables();
    bool FormatCell(diaCellFormat_s&) const;
    bool ChangeDesignCode(const char* menu);

    std::array<Table_s, 2> tables;
};
