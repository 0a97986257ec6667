#include <algorithm>
#include <tuple>

#include "base/messages/message_dialogs.h"
#include "catalogs/materials/material_files.h"
#include "catalogs/materials/material_tree.h"
#include "dialogs/controls/text_field_formatters.h"
#include "fundora/file.h"
#include "fundora/text.h"

namespace {

using tools::FormatText;

constexpr int fixedValues = 9;

std::string valueText(const mdbMaterialItem_i& item, const std::string& name) {
    int kind = diaValueText, whole = 0;
    bool flag = false;
    double number = 0;
    std::string text;
    item.GetPropertyType(name, kind);
    switch (kind) {
        case diaValueYesNo: item.GetBoolProperty(name, flag); return flag ? "albl_Yes" : "albl_No";  // for catalogs in any language
        case diaValueInteger: item.GetIntProperty(name, whole); return std::to_string(whole);
        case diaValueText: item.GetStringProperty(name, text); return '"' + text + '"';
        default: item.GetDoubleProperty(name, number); return FormatText("%E", number);
    }
}

std::string itemText(const mdbMaterialItem_i& item, const std::vector<std::string>& ownProperties) {
    constexpr std::array<const char*, fixedValues> fixed = {"ALIAS_NAME1",     "ALIAS_NAME2",        "ALIAS_NAME3",
                                                            "PROFILE_DENSITY", "PLATE_DENSITY",      "MODULUS_OF_ELASTICITY",
                                                            "POISSONS_RATIO",  "THERMAL_DILATATION", "ACTIVE_DESIGN_CODE"};
    std::string text = FormatText("MATERIAL_NAME = \"%s\"; MATERIAL_TYPE = %d;\n{\n", item.GetName().c_str(), item.GetType());
    const auto add = [&](const std::string& name) {
        const std::string shown = name.find_first_of(" \t") == name.npos ? name : '"' + name + '"';  // else it would end at the blank
        text += FormatText("    %-30s %s\n", shown.c_str(), valueText(item, name).c_str());
    };
    std::ranges::for_each(fixed, add);
    std::ranges::for_each(ownProperties, add);
    return text + "};\n\n";
}

std::string definitionText(const mdbPropertyDefinition_t& definition) {
    std::string text = "PropertyName = \"" + definition.name + "\";\n{\n";
    const auto add = [&](const char* key, const std::string& value) { text += FormatText("    %-13s = %s;\n", key, value.c_str()); };
    add("Category", std::to_string(definition.category));
    add("MaterialType", std::to_string(definition.materialType));
    add("DesignCode", std::to_string(definition.designCode));
    add("LabelString", '"' + definition.label + '"');
    add("QuantityType", std::to_string(definition.quantityType));
    add("OrderNumber", std::to_string(definition.orderNumber));
    return text + "};\n\n";
}

}  // namespace

bool diaMaterialExport_c::ExportCatalog(const std::string& path) const {
    std::vector<std::string> names;
    for (const auto& [type, ofType] : diaBuildMaterialTree()) names.insert(names.end(), ofType.begin(), ofType.end());
    return Write(path, names, true);
}

bool diaMaterialExport_c::ExportItem(const std::string& path, const std::string& name) const { return Write(path, {name}, false); }

bool diaMaterialExport_c::ExportBranch(const std::string& path, int type) const {
    const diaMaterialTree_t tree = diaBuildMaterialTree();
    const auto branch = tree.find(type);
    return branch != tree.end() && Write(path, {branch->second.begin(), branch->second.end()}, false);
}

std::string diaMaterialExport_c::TextOf(const std::vector<std::string>& names, bool withAllDefinitions) const {
    std::string text = "MATERIAL DATABASE EXPORT VERSION = 1\n\n";
    std::set<std::string> used;  // without their definitions another catalog would pass these properties over
    for (const std::string& name : names) {
        const auto item = materials->GetMaterialItem(name);
        std::vector<std::string> own;
        if (!item) continue;
        materials->GetMaterialPropertyNames(name, own);
        text += itemText(*item, own);
        used.insert(own.begin(), own.end());
    }
    std::vector<mdbPropertyDefinition_t> definitions = materials->GetPropertyDefinitions();
    std::ranges::sort(definitions, {}, [](const mdbPropertyDefinition_t& d) {
        return std::tuple(d.category, d.materialType, d.designCode, d.orderNumber, d.name);
    });
    for (const mdbPropertyDefinition_t& definition : definitions)
        if (withAllDefinitions || used.contains(definition.name)) text += definitionText(definition);
    return text;
}

bool diaMaterialExport_c::Write(const std::string& path, const std::vector<std::string>& names, bool withAllDefinitions) const {
    if (!materials) return false;
    if (tools::SaveFile(path, TextOf(names, withAllDefinitions))) return true;
    msgShowMessage1Dialog("info", "error_writing_material_export_file", '"' + path + '"', msgWarning);
    return false;
}
