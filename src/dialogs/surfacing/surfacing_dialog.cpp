#include <algorithm>
#include <memory>
#include <optional>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/option_menus.h"
#include "base/model_library.h"
#include "catalogs/materials/material_check.h"
#include "catalogs/materials/material_dialogs.h"
#include "corpa/objects/co_objects.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/list_controls.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/framework/model_values.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/engine/dialog_names.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/field_callbacks.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/object_values.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/parts/part_dialogs.h"
#include "dialogs/parts/product_finishes.h"
#include "dialogs/questions/question.h"
#include "dialogs/surfacing/surfacing_attributes.h"
#include "dialogs/surfacing/surfacing_patterns.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"
#include "model/operations/xbc_object.h"
#include "view/selection/selection_table.h"

namespace {

constexpr const char *dialogName = "surfacing_dialog", *objectDialog = "surfacing", *noPattern = "UNDEFINED";
constexpr const char* toggles[] = {"TypeEnable",   "name_enable",     "finish_enable",         "material_enable", "profile_enable",
                                   "group_enable", "FatherCutEnable", "position_depth_enable", "more_enable",     "PatternTypeEnable"};

dia_surfacing_attr_t& shown = diaGetSurfacingDialogRecord();

std::string appliedPattern;  // as it stands in treatments

std::optional<db_surface_s> readSurface(int id) {
    db_surface_s surface;
    const bool isRead = models().dbGetObjectType(id) == DB_SURFACING && models().ReadObjectRecord(id, DB_SURFACING, surface);
    return isRead ? std::optional(surface) : std::nullopt;
}

int shownType() {  // writes the first back where none was chosen
    int32_t type = 0;
    diaGetFieldValue("Type", &type);
    if (type < SurfacingConcreteFinish || type > SurfacingSteelFinish) diaFieldSetInt("Type", type = SurfacingConcreteFinish);
    return type;
}

void fillNames(const char* field, const std::vector<std::string>& names) {
    if (!names.empty()) diaSetOptionMenuTexts(field, names);
}

std::string pictureOf(const std::string& pattern) {
    std::string picture = "pattern_" + tools::AsciiLower(pattern);
    std::ranges::replace(picture, ' ', '_');
    return picture;
}

void fillFinishes(int type) {
    const std::vector<std::string> finishes = diaGetProductFinishes(type);
    if (finishes.empty()) return;
    fillNames("surfacing_name_menu", finishes);
    std::string finish;
    diaFieldGetString("finish", finish);
    if (!std::ranges::count(finishes, finish)) diaFieldSetString("finish", (finish = finishes.front()).c_str());
    diaFieldSetString("surfacing_name_menu", finish.c_str());
}

void followType(int type) {
    const bool isFinish = type == SurfacingConcreteFinish, isTiles = type == SurfacingTiles;
    std::string material;
    diaFieldGetString("material", material);
    if (isFinish) {
        diaFieldSetDouble("thickness", 1);
        diaFieldSetString("profile", tools::FormatText("PL%f", 1.0).c_str());
        if (!material.empty()) tools::CopyUtf8(shown.LastUsedMaterial, material);
        diaFieldSetString("material", "");
    } else if (material.empty() && *shown.LastUsedMaterial) {
        diaFieldSetString("material", shown.LastUsedMaterial);
    }
    for (const char* field : {"thickness", "material", "select_mat"}) diaFieldSetAttribute0(field, !isFinish);
    for (const char* field : {"SurfacingPatternTab", "PatternTypeMenu", "PatternDefinitionTable"}) diaFieldSetAttribute0(field, isTiles);
    diaFieldSetAttribute0("color_menu", !isTiles);  // tiles have colours of their own
}

class diaSurfaceTreatment_ci : public diaCommonDialog_ci {
public:
    diaSurfaceTreatment_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        const diaCurrentDialogScope_c scope;
        shown = diaGetSurfacingAttributes();
        if (const diaObjectDialogScope_c own{objectDialog}) od_applied_attr_to_dial_attr(1, od_current_object_dialog());
        if (!Display(&shown)) return;
        FillAttributeFileOptionMenu("get_menu", ".srf");
        table = std::make_unique<diaSurfacingPatternTable_ci>("PatternDefinitionTable", m_FrameObject);
        Refresh();
        ShowPattern(appliedPattern.empty() ? diaFindSurfacingPattern(PatternName()) : diaReadSurfacingPattern(appliedPattern));
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK") {
            if (!Apply()) return false;
            dia_close_object_dialog(objectDialog);
            return true;
        }
        if (command == "COMMAND_CANCEL") {
            dia_close_object_dialog(objectDialog);
            return true;
        }
        if (command == "COMMAND_REFRESH") {
            Refresh();
            return true;
        }
        if (command == "COMMAND_SHOW_PATTERN") {
            ShowPattern(diaFindSurfacingPattern(PatternName()));
            return true;
        }
        if (command == "COMMAND_EDIT_PATTERN_TABLE_ROW") {
            int position = 0;
            return table && table->GetCurrentRow(&position) && table->Accept(position);
        }
        return diaCommonDialog_ci::OnCommand(command);
    }

    bool OnCommandValue(const DString_c& command, const DString_c& set) override {
        const std::string name = set.String();
        if (command == "COMMAND_SAVE_SURFACE_PATTERN_TABLE") {
            if (table->Pattern().name.empty()) return true;  // there is nothing to keep
            const std::string file = "attributes/" + SanitizeAttributeFileName(".srfp", name);
            return diaSaveSurfacingPattern(tool_create_full_filename(sysSystemDirectories_c::GetModelDirectory(), file), table->Read());
        }
        if (command != "COMMAND_LOAD_SURFACE_PATTERN_TABLE") return false;
        const std::string path = diaFindAttributeFile(".srfp", name.c_str());
        diaSurfacingPattern_s pattern = diaFindSurfacingPattern(PatternName());
        const bool isLoaded = !path.empty() && diaLoadSurfacingPattern(path, pattern);
        ShowPattern(pattern);
        return isLoaded;
    }

    bool Apply() override {
        if (!IsMaterialKnown() || !ReadFields()) return false;
        diaGetSurfacingAttributes() = shown;
        appliedPattern = shown.Type == SurfacingTiles ? diaSurfacingPatternText(table->Read()) : "";
        uda_apply(objectDialog);
        return true;
    }

    bool CanModify() override {  // modifies; other objects among the selected ones are passed over
        if (!IsMaterialKnown() || !ReadFields()) return false;
        const diaSurfacingPattern_s read = table->Read();
        const std::string pattern = diaSurfacingPatternText(read);
        const geometry::SystemScope global{geoTransformation_t()};
        const model::ChangeBracket bracket;
        Ids_t modified;
        for (const int id : models().MapSelection(selt_get_selected_ids())) {
            std::optional<db_surface_s> surface = readSurface(id);
            if (!surface) continue;
            diaWriteSurfacing(shown, *surface, false);
            if (surface->treatment != SurfacingTiles)
                surface->pattern.clear();
            else if (shown.PatternTypeEnable && diaStoreSurfacingPattern(read))
                surface->pattern = pattern;
            if (models().db_update_Interface(*surface)) modified.push_back(id);
        }
        if (shown.more_enable) uda_modify_objects_with_dialog(objectDialog, modified);
        return !modified.empty();
    }

    bool GetFromObject(const int* id) override {
        const std::optional<db_surface_s> surface = readSurface(id ? *id : 0);
        if (!surface) return false;
        diaReadSurfacing(*surface, shown);
        diaSetFieldValues();
        Refresh();
        ShowPattern(diaReadSurfacingPattern(surface->pattern));
        const int state = diaGetDialogEnableState();
        SetAllEnables(&state);
        od_update_user_attribute_dialog(objectDialog, *id);
        return true;
    }

    bool ToggleEnables() override {
        int isOn = 0;
        diaFieldGetValue(toggles[0], &isOn);
        const int state = !isOn;
        return SetAllEnables(&state);
    }

    bool SetAllEnables(const int* state) override {
        for (const char* toggle : toggles) diaFieldSetInt(toggle, *state);
        return true;
    }

private:
    bool ReadFields() {
        const std::string kept = shown.LastUsedMaterial;
        shownType();
        if (!diaGetFieldValues()) return false;
        tools::CopyUtf8(shown.LastUsedMaterial, kept);
        return true;
    }

    static bool IsMaterialKnown() {
        std::string material, name;
        if (shownType() == SurfacingConcreteFinish) return true;
        if (diaFieldGetString("material", material) &&
            catalogs::MaterialCatalog_i::Get()->GetMaterialManager()->FindMaterialName(material, name))
            return true;
        diaQuestion_c question;
        question.SetTitle("albl_Surface_treatment_properties");
        question.SetMessage(material.empty() ? "albl_Surfacing_needs_material" : "albl_Illegal_material");
        question.SetThirdText("warning");
        question.SetButton1("albl_Close", 3);
        question.Ask();
        return false;
    }

    static std::string PatternName() {
        std::string name;
        diaFieldGetString("PatternTypeMenu", name);
        return name;
    }

    // Fields that follow from others, which are in the record and not on the screen
    void Refresh() {
        for (const char* field : {"Type", "finish", "profile", "part_group"}) diaFieldSetAttribute1(field, false);
        const std::string pattern = PatternName();
        std::vector<std::string> names;
        for (const diaSurfacingPattern_s& one : diaGetSurfacingPatterns()) names.push_back(one.name);
        if (names.empty()) names = {noPattern};
        fillNames("PatternTypeMenu", names);
        diaFieldSetString("PatternTypeMenu", std::ranges::count(names, pattern) ? pattern.c_str() : names.front().c_str());

        const int type = shownType();
        diaFieldSetInt("type_menu", type);
        fillFinishes(type);
        std::string text;
        if (double thickness; diaFieldGetString("profile", text) && (thickness = diaSurfacingThickness(text.c_str())) > 0)
            diaFieldSetDouble("thickness", thickness);
        followType(type);
        diaFieldGetString("part_group", text);
        diaFieldSetInt("color_menu", std::atoi(text.c_str()));
    }

    void ShowPattern(diaSurfacingPattern_s pattern) {
        if (!table) return;
        if (!pattern.name.empty()) diaFieldSetString("PatternTypeMenu", pattern.name.c_str());
        SetTextLabelBitmap("TxtLblPatternPicture", pictureOf(pattern.name).c_str());
        table->Show(std::move(pattern));
    }

    std::unique_ptr<diaSurfacingPatternTable_ci> table;
};

int giveToNew(coCommonObject_c& surface) {
    db_surface_s& record = static_cast<coSurface_c&>(surface).Record();
    diaWriteSurfacing(diaGetSurfacingAttributes(), record, true);
    if (record.treatment == SurfacingTiles && !appliedPattern.empty()) {
        record.pattern = appliedPattern;
        diaStoreSurfacingPattern(diaReadSurfacingPattern(appliedPattern));
    }
    return 1;
}

[[maybe_unused]] static const bool isForgotten = diaForgetWithModel([] { appliedPattern.clear(); });

// --- Fields. Each switches its check box on.

int diaSurfacingTypeSCB(const char* dialog, const char* field, const char* toggle) {
    int32_t type = 0;
    diaGetFieldValue("type_menu", &type);
    diaFieldSetInt("Type", type);
    fillFinishes(type);
    followType(type);
    diaSendCommandToDialog(dialogName, "COMMAND_SHOW_PATTERN", "");
    for (const char* of : {"finish_enable", "material_enable", "profile_enable", "PatternTypeEnable"}) diaEnableOnCB(dialog, field, of);
    return diaEnableOnCB(dialog, field, toggle);
}

int diaSurfacingNameSCB(const char* dialog, const char* field, const char* toggle) {
    std::string finish;
    if (diaFieldGetString("surfacing_name_menu", finish)) diaFieldSetString("finish", finish.c_str());
    return diaEnableOnCB(dialog, field, toggle);
}

int diaSurfacingThicknessCB(const char* dialog, const char* field, const char* toggle) {
    double thickness = 0;
    if (shownType() != SurfacingConcreteFinish && diaGetFieldValue("thickness", &thickness)) {
        diaFieldSetDouble("thickness", thickness = std::max(std::abs(thickness), 0.01));
        diaFieldSetString("profile", tools::FormatText("PL%f", thickness).c_str());
    }
    return diaEnableOnCB(dialog, field, toggle);
}

int diaSurfacingColorSCB(const char* dialog, const char* field, const char* toggle) {
    int32_t colour = 0;
    if (diaGetFieldValue("color_menu", &colour)) diaFieldSetString("part_group", std::to_string(colour).c_str());
    return diaEnableOnCB(dialog, field, toggle);
}

int diaSurfacingMaterialBCB(const char* dialog) {
    constexpr const char* kinds[] = {"", "", "Concrete", "Misc", "Steel"};
    const int type = shownType();
    if (type != SurfacingConcreteFinish)
        diaOpenMaterialSelection(
            dialog, (std::string("TextField = material; CheckButton = material_enable; MaterialType = ") + kinds[type]).c_str());
    return 0;
}

int diaUpdatePatternTableMCB(const char* dialog, const char* field, const char* toggle) {
    diaSendCommandToDialog(dialogName, "COMMAND_SHOW_PATTERN", "");
    return diaEnableOnCB(dialog, field, toggle);
}

int diaEditSurfacingPatternTableECB() { return diaSendCommandToDialog(dialogName, "COMMAND_EDIT_PATTERN_TABLE_ROW", "") ? 0 : 8; }
int diaLoadSurfacingAttrCB(const char* dialog) { return dia_load_attr_value_cb(dialog); }

}  // namespace

DIA_FACTORY(diaSurfaceTreatment_ci);
[[maybe_unused]] static const bool isRegistered = xbcObject_c::RegisterDialog(DB_SURFACING, -1, giveToNew);
DA_CALLBACK(diaSurfacingTypeSCB);
DA_CALLBACK(diaSurfacingNameSCB);
DA_CALLBACK(diaSurfacingThicknessCB);
DA_CALLBACK(diaSurfacingColorSCB);
DA_CALLBACK(diaSurfacingMaterialBCB);
DA_CALLBACK_AS(diaCheckSurfacingMaterialMCB, diaCheckMaterialField);
DA_CALLBACK(diaUpdatePatternTableMCB);
DA_CALLBACK(diaEditSurfacingPatternTableECB);
DA_CALLBACK(diaLoadSurfacingAttrCB);

bool diaShowSurfacingDialog() { return diaGetDialogManager() && diaGetDialogManager()->ShowDialogByName(dialogName); }

void diaRefreshSurfacingDialogFields() {
    if (const diaCurrentDialogScope_c scope{dialogName}) diaSendCommandToDialog(dialogName, "COMMAND_REFRESH", "");
}

bool dia_apply_surface_treatment_to_object(int id) {
    std::optional<db_surface_s> surface = readSurface(id);
    if (!surface || diaGetSurfacingAttributes().Type != SurfacingTiles || appliedPattern.empty()) return false;
    surface->pattern = appliedPattern;
    return models().db_update_Interface(*surface);
}
