#include "catalogs/materials/material_common.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "catalogs/materials/material_tree.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/text.h"
#include "indexa/catalogs.h"

namespace {

constexpr int firstMaterialRow = 11;  // those before it are the types

constexpr da_field_t fields[] = {DA_FIELD(dia_material_manager_t, "textName", name),
                                 DA_FIELD(dia_material_manager_t, "textAlias1", alias1),
                                 DA_FIELD(dia_material_manager_t, "textAlias2", alias2),
                                 DA_FIELD(dia_material_manager_t, "textAlias3", alias3),
                                 DA_FIELD(dia_material_manager_t, "textProfileDensity", profileDensity),
                                 DA_FIELD(dia_material_manager_t, "textPlateDensity", plateDensity),
                                 DA_FIELD(dia_material_manager_t, "textModulusOfElasticity", modulusOfElasticity),
                                 DA_FIELD(dia_material_manager_t, "textPoissonsRatio", poissonsRatio),
                                 DA_FIELD(dia_material_manager_t, "textThermalDilatation", thermalDilatation),
                                 DA_FIELD(dia_material_manager_t, "optMnuDesignCode1", designCode),
                                 DA_FIELD(dia_material_manager_t, "optMnuDesignCode2", designCode),
                                 DA_FIELD(dia_material_table_t, "colPropertyName", name),
                                 DA_FIELD(dia_material_table_t, "colPropertyValue", value),
                                 DA_FIELD(dia_material_table_t, "colPropertyUnit", unit),
                                 DA_FIELD(dia_material_table_t, "colUserAttributeName", name),
                                 DA_FIELD(dia_material_table_t, "colUserAttributeValue", value),
                                 DA_FIELD(dia_material_table_t, "colUserAttributeUnit", unit),
                                 {}};

double inFields(int quantity) { return quantity == 122 || quantity == 124 ? 1e6 : 1; }  // N/m²; the catalog has N/mm²

std::string storedText(const mdbMaterialItem_i& item, const std::string& name, int kind) {  // empty: the material has no such value
    bool flag = false;
    int whole = 0;
    double number = 0;
    std::string text;
    switch (kind) {
        case diaValueYesNo: return item.GetBoolProperty(name, flag) ? flag ? "albl_Yes" : "albl_No" : "";
        case diaValueInteger: return item.GetIntProperty(name, whole) ? std::to_string(whole) : "";
        case diaValueText: item.GetStringProperty(name, text); return text;
        default: return item.GetDoubleProperty(name, number) ? tools::ShortestNumber(number * inFields(kind)) : "";
    }
}

bool store(mdbMaterialItem_i& item, const std::string& name, int kind, const std::string& text) {
    if (text.empty() && storedText(item, name, kind).empty()) return true;
    switch (kind) {
        case diaValueYesNo: return item.SetBoolProperty(name, text == "albl_Yes");
        case diaValueInteger: return item.SetIntProperty(name, DString_c(text).ToInt());
        case diaValueText: return item.SetStringProperty(name, text);
        default: return item.SetDoubleProperty(name, tools::ReadNumber(text).value_or(0) / inFields(kind));
    }
}

}  // namespace

DA_RECORD(dia_material_manager_t);
DA_RECORD(dia_material_table_t);
DA_DIALOG(diaMaterialManager, fields);

mdbMaterialManager_i* diaMaterials() { return catalogs::MaterialCatalog_i::Get()->GetMaterialManager(); }

diaMaterialCommon_ci::diaMaterialCommon_ci(const DString_c& name, const DString_c& definition, const char* titleKey)
    : diaCommonDialog_ci(name, definition),
      tables{{{"tableDesignProperties", "colPropertyValue", 0, {}, {}}, {"tableUserAttributes", "colUserAttributeValue", 1, {}, {}}}} {
    Display(&record);
    m_Title = diaGetLabelText(titleKey);
    UpdateFrameTitle();
    constexpr std::pair<const char*, int> units[] = {
        {"Unitlabel_131_1", 131}, {"Unitlabel_131_2", 131}, {"Unitlabel_124_1", 124}, {"Unitlabel_310_1", 310}};
    for (const auto& [label, quantity] : units) diaFieldSetLabelText(label, untGetUnitLabel(quantity).c_str());
    tree = std::make_unique<diaCommonTreeControl_ci>("treeMaterialControl", m_FrameObject);
    for (Table_s& table : tables) table.control = std::make_unique<diaCommonTableControl_ci>(table.name, m_FrameObject);
}

// --- Commands

bool diaMaterialCommon_ci::OnCommandData(const DString_c& command, void* data) {
    return command == "FORMAT_VALUE_COLUMN_CELL" && data && FormatCell(*static_cast<diaCellFormat_s*>(data));
}

bool diaMaterialCommon_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    return command == "CHANGE_ACTIVE_DESIGN_CODE" && ChangeDesignCode(value);
}

bool diaMaterialCommon_ci::OnCommand(const DString_c& command) {
    if (command == "FILTER_MATERIAL_ITEMS") {
        if (!diaFieldGetString("textFilterString", filter)) return false;
        return (!filter.empty() || ResetFilter()) && RefreshTree();
    }
    if (command != "REFRESH_TABLE_DATA") return false;  // the units have changed
    if (!item) return false;
    TakeTables();
    FillTables();
    return true;
}

// --- The tree

std::optional<diaMaterialCommon_ci::Selected_s> diaMaterialCommon_ci::Selected() const {
    int parent = 0, row = 0;
    DString_c text;
    if (!tree->GetSelectedRow(&parent, &row, nullptr, text) || !row) return std::nullopt;
    if (row < firstMaterialRow) return Selected_s{row, {}};
    return Selected_s{parent, std::string(text.String())};
}

bool diaMaterialCommon_ci::SelectMaterial(const std::string& name) {
    return !name.empty() && tree->SelectRowByText(name.c_str()) && ShowMaterial(name);
}

bool diaMaterialCommon_ci::InsertBranch(int type) { return tree->InsertRow(0, type, 0, diaGetLabelText(diaMaterialTypeLabel(type)), ""); }

bool diaMaterialCommon_ci::RefreshTree() {
    const std::optional<Selected_s> selected = Selected();
    if (!tree->Clear()) return false;
    int row = firstMaterialRow;
    for (const auto& [type, names] : diaBuildMaterialTree(filter, hasAliasRows)) {
        InsertBranch(type);
        for (const std::string& name : names) tree->InsertRow(type, row++, 0, name.c_str(), "");
    }
    if (selected && !(!selected->text.empty() && tree->SelectRowByText(selected->text.c_str()))) tree->ExpandRow(selected->type);
    return true;
}

bool diaMaterialCommon_ci::ResetFilter() {
    filter = "*";
    return diaFieldSetString("textFilterString", "*");
}

// --- A material

bool diaMaterialCommon_ci::ShowMaterial(const std::string& name) {
    auto found = diaMaterials() ? diaMaterials()->GetMaterialItem(name) : nullptr;
    if (!found) return false;
    item = std::move(found);
    record = {};
    tools::CopyUtf8(record.name, item->GetName());
    tools::CopyUtf8(record.alias1, item->GetAlias1());
    tools::CopyUtf8(record.alias2, item->GetAlias2());
    tools::CopyUtf8(record.alias3, item->GetAlias3());
    record.profileDensity = item->GetProfileDensity();
    record.plateDensity = item->GetPlateDensity();
    record.modulusOfElasticity = item->GetModulusOfElasticity() * inFields(124);
    record.poissonsRatio = item->GetPoissonsRatio();
    record.thermalDilatation = item->GetThermalDilatation();
    record.designCode = item->GetActiveDesignCode();
    diaFieldSetValues();
    FillTables();
    return true;
}

void diaMaterialCommon_ci::FillTables() {
    int32_t code = 0;
    diaFieldGetValue("optMnuDesignCode1", &code);
    for (Table_s& table : tables) {
        table.control->Clear();
        table.properties.clear();
        std::vector<std::string> names;
        item->GetPropertyNames(table.category, code < -1 || code > 9 ? 0 : code, names);
        for (const std::string& name : names) {
            int kind = diaValueText;
            item->GetPropertyType(name, kind);
            const std::string label = item->GetPropertyLabel(name);
            dia_material_table_t row{};
            tools::CopyUtf8(row.name, label.empty() ? name : diaGetLabelText(label.c_str()));
            tools::CopyUtf8(row.value, storedText(*item, name, kind));
            if (kind > 0) tools::CopyUtf8(row.unit, untGetUnitLabel(kind));
            table.properties.push_back({name, kind});
            table.control->InsertRow(int(table.properties.size()), 0, &row);
        }
    }
}

void diaMaterialCommon_ci::ClearFields() {
    record = {};
    item.reset();
    isEdited = false;
    diaFieldSetValues();
    diaFieldSetAttribute0("textName", false);
    for (Table_s& table : tables) {
        table.control->Clear();
        table.properties.clear();
    }
}

void diaMaterialCommon_ci::SetValuesSensitive(bool isOn) {
    for (const char* field : {"textAlias1", "textAlias2", "textAlias3", "textProfileDensity", "textPlateDensity", "textModulusOfElasticity",
                              "textPoissonsRatio", "textThermalDilatation", "optMnuDesignCode1", "optMnuDesignCode2",
                              "tableDesignProperties", "tableUserAttributes"})
        diaFieldSetAttribute0(field, isOn);
}

bool diaMaterialCommon_ci::ChangeDesignCode(const char* menu) {
    const std::string_view changed = menu, first = "optMnuDesignCode1", second = "optMnuDesignCode2";
    int32_t code = 0;
    if ((changed != first && changed != second) || !diaFieldGetValue(menu, &code)) return false;
    diaFieldSetInt(changed == first ? second.data() : first.data(), code);
    if (!item) return false;
    TakeTables();
    FillTables();
    return isEdited = true;
}

bool diaMaterialCommon_ci::FormatCell(diaCellFormat_s& cell) const {
    for (const Table_s& table : tables) {
        int position = 0;
        if (std::string_view(cell.column) != table.valueColumn || !table.control->GetCurrentRow(&position)) continue;
        if (position < 1 || position > std::ssize(table.properties)) return false;
        diaTextFieldFormatter_c formatter(cell.value, table.properties[position - 1].kind);
        cell.result = *cell.value ? formatter.Format(cell.callbackType) : "";
        return true;
    }
    return false;
}

bool diaMaterialCommon_ci::TakeTables() {
    for (const Table_s& table : tables)
        for (int position = 1; position <= std::ssize(table.properties); ++position) {
            const Property_s& property = table.properties[position - 1];
            dia_material_table_t row;
            if (!diaTableGetRowAt(table.name, position, &row) || !store(*item, property.name, property.kind, row.value)) return false;
        }
    return true;
}

bool diaMaterialCommon_ci::TakeValues() {
    if (!item || !diaFieldGetValues()) return false;
    item->SetStringProperty("ALIAS_NAME1", record.alias1);
    item->SetStringProperty("ALIAS_NAME2", record.alias2);
    item->SetStringProperty("ALIAS_NAME3", record.alias3);
    item->SetDoubleProperty("PROFILE_DENSITY", record.profileDensity);
    item->SetDoubleProperty("PLATE_DENSITY", record.plateDensity);
    item->SetDoubleProperty("MODULUS_OF_ELASTICITY", record.modulusOfElasticity / inFields(124));
    item->SetDoubleProperty("POISSONS_RATIO", record.poissonsRatio);
    item->SetDoubleProperty("THERMAL_DILATATION", record.thermalDilatation);
    item->SetIntProperty("ACTIVE_DESIGN_CODE", record.designCode);
    return TakeTables();
}
