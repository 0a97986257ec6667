#include <algorithm>
#include <filesystem>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_scan.h"
#include "catalogs/components/catalog_messages.h"
#include "catalogs/materials/material_dialogs.h"
#include "catalogs/materials/material_files.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/text_field_formatters.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "fenestra/overview.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/text.h"

namespace {

bool isSame(const mdbPropertyDefinition_t& a, const mdbPropertyDefinition_t& b) {
    const auto values = [](const mdbPropertyDefinition_t& d) {
        return std::tie(d.name, d.label, d.category, d.materialType, d.designCode, d.quantityType, d.orderNumber);
    };
    return values(a) == values(b);
}

void readDefinitionLine(const std::string& line, mdbPropertyDefinition_t& definition) {
    std::string value;
    if (tool_get_key_value(line, "LabelString", value)) definition.label = value;
    const std::pair<const char*, int*> numbers[] = {{"Category", &definition.category},
                                                    {"MaterialType", &definition.materialType},
                                                    {"DesignCode", &definition.designCode},
                                                    {"QuantityType", &definition.quantityType},
                                                    {"OrderNumber", &definition.orderNumber}};
    for (const auto& [key, number] : numbers)
        if (tool_get_key_value(line, key, value)) *number = tools::ReadInteger(value).value_or(*number);
}

void setFlag(mdbMaterialItem_i& item, const std::string& name, const std::string& text) {
    for (const auto& [key, flag] : {std::pair("albl_Yes", true), std::pair("albl_No", false)})
        if (text == key || text == diaGetLabelText(key))
            item.SetBoolProperty(name, flag);  // older files have it in the language of their user
}

bool setValue(mdbMaterialItem_i& item, const std::string& name, const std::string& text) {  // false: 7850,5 is no number
    int kind = 0;
    if (!item.GetPropertyType(name, kind)) return true;
    if (kind == diaValueYesNo) {
        setFlag(item, name, text);
    } else if (kind == diaValueText) {
        item.SetStringProperty(name, text);
    } else {
        const std::optional<double> number = text.empty() ? std::optional(0.0) : tools::ReadNumber(text);
        if (!number) return false;
        if (kind == diaValueInteger)
            item.SetIntProperty(name, int(*number));
        else
            item.SetDoubleProperty(name, *number);
    }
    return true;
}

}  // namespace

// --- Reading

bool diaMaterialImport_c::Read(const std::string& path) {
    const std::optional<std::string> text = tools::LoadFile(path);
    return text && ReadText(os::ReadAsUtf8(*text, os::AnsiCodePage()));
}

bool diaMaterialImport_c::ReadText(const std::string& text) {
    definitions.clear();
    items.clear();
    std::string version;
    const std::vector<std::string> lines = StdStringSplit(text, '\n', false);
    if (lines.empty() || !tool_get_key_value(lines[0], "MATERIAL DATABASE EXPORT VERSION", version) || version != "1") return false;

    enum { Outside, InMaterial, InDefinition } place = Outside;
    mdbPropertyDefinition_t definition;
    Material_s material;
    for (const std::string& raw : lines) {
        const std::string line(tools::Trimmed(raw));
        std::string name, type;
        if (place == Outside) {
            if (tool_get_key_value(line, "PropertyName", name)) {
                definition = {0, 1, -1, -1, name, "", diaValueText, 0};
                place = InDefinition;
            } else if (tool_get_key_value(line, "MATERIAL_NAME", name) && tool_get_key_value(line, "MATERIAL_TYPE", type)) {
                material = {name, tools::ReadInteger(type).value_or(0), {}};
                place = InMaterial;
            }
        } else if (line.starts_with('}')) {
            if (place == InMaterial) items.push_back(material);
            if (place == InDefinition) definitions.push_back(definition);
            place = Outside;
        } else if (place == InDefinition) {
            readDefinitionLine(line, definition);
        } else if (const size_t isQuoted = line.starts_with('"'), end = line.find_first_of(isQuoted ? "\"" : " \t", isQuoted);
                   end != line.npos) {
            std::string_view value = tools::Trimmed(std::string_view(line).substr(end + isQuoted));
            if (value.size() > 1 && value.starts_with('"') && value.ends_with('"')) value = value.substr(1, value.size() - 2);
            material.values.emplace_back(line.substr(isQuoted, end - isQuoted), value);
        }
    }
    return place == Outside;  // else the end is missing
}

bool diaMaterialImport_c::ImportFile(const std::string& path) {
    if (!materials) return false;
    if (!Read(path)) {
        Refuse("material_import_file_not_readable", '"' + path + '"');
        return false;
    }
    isUnattended = false;
    action[Material] = action[Definition] = answer = -1;
    GoOn();
    return true;
}

bool diaMaterialImport_c::ImportFileUnattended(const std::string& path) {
    if (!materials || !Read(path)) {
        logPrintf(1, "Materials could not be imported from %s\n", path.c_str());
        return false;
    }
    isUnattended = true;
    action[Material] = action[Definition] = Replace;
    GoOn();
    return true;
}

bool diaMaterialImport_c::ImportFolder(const std::string& folder) {
    std::vector<std::string> files;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (entry.path().extension() == ".lis") files.push_back(entry.path());
    std::ranges::sort(files);
    return !files.empty() &&
           std::ranges::count_if(files, [this](const std::string& file) { return ImportFileUnattended(file); }) == std::ssize(files);
}

// --- Taking over

void diaMaterialImport_c::GoOn() {
    for (; !definitions.empty(); definitions.pop_front())
        if (!ApplyDefinition(definitions.front())) return;
    for (; !items.empty(); items.pop_front())
        if (!ApplyMaterial(items.front())) return;
    catalogTellNotImported(std::exchange(refused, {}));
    if (diaDialogManager_c* const manager = diaGetDialogManager()) manager->SendCommand(diaMaterialEditorName, "FILTER_MATERIAL_ITEMS");
}

bool diaMaterialImport_c::ApplyDefinition(const mdbPropertyDefinition_t& read) {
    mdbPropertyDefinition_t wanted = read, known;
    if (!materials->GetPropertyDefinition(read.name, known)) {
        if (!materials->AddPropertyDefinition(wanted)) Refuse("property_definition_could_not_be_imported", '"' + read.name + '"');
        return true;
    }
    if (isSame(read, known)) return true;
    const int chosen = action[Definition] >= 0 ? action[Definition] : std::exchange(answer, -1);
    if (chosen < 0 || chosen == Merge) return Ask(Definition, read.name);
    wanted.id = known.id;
    if (chosen == Replace) materials->UpdatePropertyDefinition(wanted);
    return true;
}

bool diaMaterialImport_c::IsAsKnown(const Material_s& read) const {
    diaMaterialImport_c known(materials);
    return known.ReadText(diaMaterialExport_c(materials).TextOf({read.name})) && known.items.size() == 1 && known.items[0] == read;
}

bool diaMaterialImport_c::ApplyMaterial(const Material_s& read) {
    auto item = materials->GetMaterialItem(read.name);
    int chosen = Replace;
    if (item && IsAsKnown(read)) return true;
    if (item) {
        const int forAll = action[Material];
        if (item->GetType() != read.type && forAll != Replace) {
            logPrintf(1,
                      "Existing material \"%s\" could not be imported,\nbecause it is different type than material in the import file.\n",
                      read.name.c_str());
            Refuse("existing_material_could_not_be_imported", '"' + read.name + '"');
            return true;
        }
        chosen = forAll >= 0 ? forAll : std::exchange(answer, -1);
        if (chosen < 0) return Ask(Material, read.name);
        if (chosen == Leave) return true;
    }
    const bool isNew = !item;
    if (chosen == Replace) item = materials->CreateMaterialItem();
    item->SetName(read.name);
    item->SetType(read.type);
    for (const auto& [name, value] : read.values)
        if (!setValue(*item, name, value)) {
            refused.push_back(read.name + ": " + name + " can't be " + value);
            return true;
        }
    if (!item->CheckName())
        Refuse("material_name_maximum_length_is_number_characters", "31");
    else if (!(isNew ? materials->InsertMaterialItem(*item) : materials->UpdateMaterialItem(*item)))
        refused.push_back(read.name + ": the catalog does not take it");
    return true;
}

void diaMaterialImport_c::Refuse(const char* message, const std::string& argument) const {
    logPrintf(1, "Material import: %s %s\n", message, argument.c_str());
    if (!isUnattended) msgShowMessage1Dialog("info", message, argument, msgWarning);
}

// --- Questions

bool diaMaterialImport_c::Ask(Object_e object, const std::string& name) {
    diaShowMaterialImportConfirmation(object, name, shared_from_this());
    return false;
}

bool diaMaterialImport_c::OnConfirmation(int object, int chosen, int mode) {
    if (object != Material && object != Definition) return false;
    const bool isForAll = mode == ForAll && !(object == Definition && chosen == Merge);
    (isForAll ? action[object] : answer) = chosen;
    GoOn();
    return true;
}

namespace {

constexpr char questionName[] = "diaMaterialImportConfirmation";

struct Question_s {
    int object;
    std::string name;
    std::shared_ptr<diaMaterialImport_c> importer;
};

class diaMaterialImportConfirmation_ci : public diaCommonDialog_ci {
public:
    diaMaterialImportConfirmation_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        DisplayDirect();
    }

    bool OnCommandData(const DString_c& command, void* data) override {
        if (command != "SET_QUESTION" || !data) return false;
        asked = *static_cast<const Question_s*>(data);
        const bool isMaterial = asked.object == diaMaterialImport_c::Material;
        diaFieldSetAttribute1("butMerge", isMaterial);
        const std::string text = diaGetLabelText(isMaterial ? "albl_Existing_material" : "albl_Existing__different_property");
        return diaFieldSetLabelText("txtLblQuestion", (text + " " + asked.name).c_str());
    }

    bool OnCommand(const DString_c& command) override {
        const int action = command == "REPLACE_ITEM" ? diaMaterialImport_c::Replace
                           : command == "MERGE_ITEM" ? diaMaterialImport_c::Merge
                           : command == "LEAVE_ITEM" ? diaMaterialImport_c::Leave
                                                     : -1;
        if (action < 0 || !asked.importer) return false;
        const int mode = diaIsCheckBoxOn("chkButApplyMode") ? diaMaterialImport_c::ForAll : diaMaterialImport_c::ForThis;
        // The next question may have the same name, and opens before this one is closed.
        const Question_s answered = std::exchange(asked, {});
        diaCloseDialogByName(m_Name);
        return answered.importer->OnConfirmation(answered.object, action, mode);
    }

private:
    Question_s asked{};
};

}  // namespace

DIA_FACTORY(diaMaterialImportConfirmation_ci);

void diaShowMaterialImportConfirmation(int object, const std::string& name, const std::shared_ptr<diaMaterialImport_c>& importer) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    Question_s question{object, name, importer};
    const DString_c dialog = (questionName + name).c_str();
    if (manager && manager->ShowDialog(dialog, questionName)) manager->SendCommandData(dialog, "SET_QUESTION", &question);
}

void diaCloseMaterialImportConfirmations() {
    for (const auto& dialog : fenestra::drive::OpenDialogs())
        if (dialog.name.starts_with(questionName)) diaCloseDialogByName(dialog.name.c_str());
}
