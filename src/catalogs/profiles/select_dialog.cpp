// Choosing a profile for a field of another dialog.

#include <algorithm>
#include <memory>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_scan.h"
#include "catalogs/profiles/last_used.h"
#include "catalogs/profiles/profile_dialog.h"
#include "catalogs/profiles/profile_dialogs.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/profile_format.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/connections/catalog_fields.h"
#include "dialogs/object/object_dialogs.h"
#include "fundora/log.h"
#include "indexa/name_dimensions.h"
#include "indexa/profile_manager.h"

namespace {

// The field and callback names here are the keys by which this code reaches the controls, so they
// must match the names in the dialog's definition.
constexpr char dialogName[] = "diaSelectProfileDialog", showDetails[] = "chkButShowDetails",
               prefixField[] = "optMnuParametricProfilePrefix";

std::unique_ptr<diaLastUsedProfileOptionMenuControl_ci> lastUsed;  // of the open model; outlives the dialog

// Used for the label in the last-used menu. A name the formatter cannot convert is shown as it is
// stored, so an entry does not end up without a text.
std::string shownName(const std::string& profile) {
    std::string shown;
    return diaFormatParamProfString_c().ConvertToCurrentUnits(profile.c_str(), shown) ? shown : profile;
}

std::string familyOf(const std::string& profile) {  // TAPER of TAPER400*200, and of TAPER
    catalogs::ProfileManager_i& catalog = *catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    return catalog.IsLibraryProfile(profile) ? profile : catalog.GetParametricProfilePrefix(profile);
}

class diaProfileSelect_ci : public diaProfileCommon_ci {
public:
    diaProfileSelect_ci(const DString_c& name, const DString_c& definition);

    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;

private:
    bool ShowPartProfile();
    bool ShowLastUsed();
    bool ShowProfile(const std::string&);  // of any kind, also the prefix alone
    bool ShowParametricProfile(const std::string&);
    bool ShowProfileOfOtherUnits(const std::string&);
    bool ShowProfileOfEditor(const std::string&);
    bool ShowSelectedRow();
    void ShowPrefixes();
    bool Accept();
    bool UpdateDetails();
    void ShowAsLastUsed() { lastUsed->Show(record.name); }
    std::string SelectedRow() const {
        std::string name;
        return tree->GetSelectedProfileName(name) ? name : "";
    }

    diaCommonStringOptionMenuControl_ci prefixMenu{prefixField};
    std::string shownRow;
    DString_c partDialog, partField, partEnableField;
};

// The order matters. The check box is set before UpdateDetails, which reads it and stores its
// state again, and lastUsed is created before ShowAsLastUsed dereferences it. The menu object is
// made only when there is none yet, so a dialog opened later finds the entries of the earlier one.
diaProfileSelect_ci::diaProfileSelect_ci(const DString_c& name, const DString_c& definition) : diaProfileCommon_ci(name, definition) {
    m_Title = diaGetLabelText("albl_Select_profile");
    UpdateFrameTitle();
    Hide({"butUpdate", "contExchange", "butAdd", "butDelete", "contEquivalentType", "contCrossSection"});
    int hidden = 0;
    diaGetRegistryInt("GUI", "ProfileSelectionDialogDetails", "Visible", &hidden);  // 1 hides them
    // The registry value and the check box have opposite senses: a stored 1 clears the box, and
    // UpdateDetails writes the same inverted value back.
    diaFieldSetInt(showDetails, !hidden);
    UpdateDetails();
    SetEditable(false);
    if (!lastUsed) lastUsed = std::make_unique<diaLastUsedProfileOptionMenuControl_ci>("optMnuLastUsedProfileNames");
    ShowAsLastUsed();
    ResetNameFilter();
    LoadProfileTree(false);
}

// --- Commands

bool diaProfileSelect_ci::OnCommand(const DString_c& command) {
    if (command == "COMMAND_OK") {
        Accept();
        return true;
    }
    // A row that is already shown is not loaded again, because that would replace sizes edited
    // since then with those of the row. Another row must first load successfully before it is
    // accepted.
    if (command == "TREE_DOUBLE_CLICK") return (SelectedRow() == shownRow || ShowSelectedRow()) && Accept();
    if (command == "COMMAND_APPLY") return Accept();
    if (command == "SET_DETAILS_VISIBILITY") return UpdateDetails();
    if (command == "TREE_ROW_SELECTED") return ShowSelectedRow();
    // The chosen prefix replaces the one in the name, while the sizes in the tables stay.
    if (command == "PROFILE_PREFIX_CHANGED") return diaFieldGetString(prefixField, prefix) && UpdateParametricName();
    if (command == "REFRESH_PART_DIALOG_FIELDS") return UpdateParametricName();
    // The base class goes first because it changes the type or the values from which
    // UpdateParametricName then builds the name. For the commands listed below, the prefix menu
    // and the areas follow from that new state.
    if (!diaProfileCommon_ci::OnCommand(command)) return false;
    if (command == "PROFILE_TYPE_CHANGED" || command == "PROFILE_SUBTYPE_CHANGED" || command == "EDIT_STANDARD_VALUE_TABLE" ||
        command == "USE_INDUSTRY_STANDARDIZED_VALUES") {
        if (!UpdateParametricName()) return false;
        ShowPrefixes();
        UpdateCrossSectionAreas();
        return true;
    }
    return true;
}

bool diaProfileSelect_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "SET_PART_DIALOG_NAME") {
        partDialog = value;
        return true;
    }
    // This command does more than store a name: it reads the part's field at once.
    // SET_PART_DIALOG_NAME must therefore have arrived before it, which is the order in which
    // selectProfile sends them.
    if (command == "SET_PART_DIALOG_TEXT_FIELD_NAME") {
        partField = value;
        ShowPartProfile();
        return true;
    }
    if (command == "SET_PART_DIALOG_ENABLE_FIELD_NAME") {
        partEnableField = value;
        return true;
    }
    // The choice is read from the menu itself, so the value that comes with the command is not
    // used.
    if (command == "SET_LAST_USED_PROFILE_NAME") {
        ShowLastUsed();
        return true;
    }
    return diaProfileCommon_ci::OnCommandValue(command, value);
}

bool diaProfileSelect_ci::OnCommandData(const DString_c& command, void* data) {
    if (!diaProfileCommon_ci::OnCommandData(command, data)) return false;
    // The cast is reached only for this one command, whose data is a cell request. Other modes of
    // the request leave the sizes alone, so only Take needs a new name and new areas.
    const bool isTaken =
        command == "FORMAT_VALUE_COLUMN_CELL" && static_cast<diaProfileCellRequest_t*>(data)->mode == diaProfileCellRequest_t::Take;
    if (!isTaken) return true;
    const bool isNamed = UpdateParametricName();
    UpdateCrossSectionAreas();
    return isNamed;
}

// --- Showing a profile

bool diaProfileSelect_ci::ShowPartProfile() {
    std::string profile;
    {
        // The scope is closed before ShowProfile runs, since reading concerns the part's dialog
        // and showing concerns the fields of this one.
        const diaCurrentDialogScope_c part{partDialog};
        if (!part || !diaFieldGetString(partField, profile)) return false;
    }
    // Only a profile that could be shown enters the last-used list. The list keeps the stored name
    // next to the converted one.
    if (!ShowProfile(profile)) return false;
    lastUsed->AddLastUsed(shownName(profile), profile);
    ShowAsLastUsed();
    return true;
}

bool diaProfileSelect_ci::ShowLastUsed() {
    DString_c chosen;
    const bool isShown = lastUsed->GetText(chosen) && ShowProfile(chosen.String());
    // Done after failure as well: the menu goes back to the profile in the record, so it does not
    // keep a choice that could not be shown.
    ShowAsLastUsed();
    return isShown;
}

// Sorts the name into one of four kinds and hands it to the loader for that kind. A name of
// unknown type returns before anything is changed, so the dialog keeps what it showed. After a
// loader has run, the menu, areas and details are refreshed even if it failed, because the type
// and the tables may have changed by then.
bool diaProfileSelect_ci::ShowProfile(const std::string& profile) {
    catalogs::ProfileManager_i* const catalog = Catalog();
    int type = 0, subType = 0;
    if (!catalog || !catalog->GetItemType(profile, type, subType)) return false;
    // A family from the profile editor counts here only if its name contains symbols, that is,
    // sizes that can be edited. Without them it is handled like any other library profile and has
    // a fixed size.
    const bool isOfEditor = catalog->IsMultiCSProfile(profile) && !catalogs::NameSymbols(familyOf(profile)).empty();
    // Found by exclusion: the name is valid, yet it is no library entry, no parametric name and no
    // definition.
    const bool isOfOtherUnits = catalog->IsValidProfileName(profile) && !catalog->IsLibraryProfile(profile) &&
                                !catalog->IsParametricProfileName(profile) && !catalog->GetDefinitionKind(profile);
    // A profile of the editor may be in the library too. Excluding it here sends it to the
    // parametric side, where its sizes can be changed.
    const bool hasFixedSize = (catalog->IsLibraryProfile(profile) && !isOfEditor) || isOfOtherUnits;
    const int category = hasFixedSize ? diaCatalogProfile : diaParametricProfile;
    // Both are reset before a loader runs. A leftover ownForm would make ShowPrefixes hide the
    // menu for an ordinary parametric profile.
    SetProfileType(diaNoProfileType);
    ownForm.clear();
    record.category = category;
    SetEditable(category == diaParametricProfile);
    // Placed after SetEditable so that this setting has the last word: the name and the type stay
    // disabled even for a parametric profile.
    for (const char* field : {"txtFldProfileName", "optMnuProfileType"}) diaFieldSetAttribute0(field, false);
    diaFieldSetAttribute0("optMnuProfileSubType", category == diaParametricProfile && type != pdbDefinedProfile);
    const bool isShown = isOfOtherUnits ? ShowProfileOfOtherUnits(profile)
                         : hasFixedSize ? LoadProfile(profile)
                         : isOfEditor   ? ShowProfileOfEditor(profile)
                                        : ShowParametricProfile(profile);
    // Read after the loader, which may itself have selected another row, such as that of the
    // prefix. A double click compares against this row.
    shownRow = SelectedRow();
    ShowPrefixes();
    UpdateCrossSectionAreas();
    UpdateDetails();
    return isShown;
}

bool diaProfileSelect_ci::ShowParametricProfile(const std::string& profile) {
    catalogs::ProfileManager_i& catalog = *Catalog();
    int type = 0, subType = 0;
    catalog.GetItemType(profile, type, subType);
    const bool isPrefix = catalog.GetDefinitionKind(profile);
    prefix = isPrefix ? profile : catalog.GetParametricProfilePrefix(profile);
    ShowProfileType(type);
    SetSubType(subType);
    std::string nameTemplate;
    std::vector<pdbProfileValue_t> values;
    // A prefix alone holds no sizes to parse. For a full name, the template tells which part of it
    // belongs to which dimension, and both tables take the values before the standards are
    // applied.
    if (!isPrefix && catalog.GetNameTemplate(type, subType, nameTemplate) && catalog.ParseParametricName(profile, nameTemplate, values)) {
        geometry->UpdateValues(values);
        standard->UpdateValues(values);
        UseIndustryStandards();
    }
    std::vector<std::string> prefixes;
    catalog.GetParametricPrefixes(prefixes, type, subType);
    if (!tree->SelectProfileItem(prefix) && !prefixes.empty()) tree->SelectProfileItem(prefixes[0]);  // the tree has one of each family
    return UpdateParametricName();
}

// W10X49 in millimetres: the part keeps it, and the tree has no row for it.
bool diaProfileSelect_ci::ShowProfileOfOtherUnits(const std::string& profile) {
    int type = 0, subType = 0;
    if (!Catalog()->GetItemType(profile, type, subType)) return false;
    ShowProfileType(type);
    SetSubType(subType);
    // The name is set directly instead of being built from sizes, and the whole name also serves
    // as the prefix, since it belongs to no parametric family.
    SetName(profile);
    diaFieldSetValues();
    prefix = profile;
    return FillTables(profile, 1);
}

// Its sizes are the variables that stand in its name, not those of its sketches.
bool diaProfileSelect_ci::ShowProfileOfEditor(const std::string& profile) {
    prefix = familyOf(profile);
    const auto item = Catalog()->GetProfileByName(prefix);
    auto* const variables = dynamic_cast<pdbMultiCSProfileItem_i*>(item.get());
    int type = 0, subType = 0;
    // The cast gives null both for a family that was not found and for an item of another class,
    // so this one test covers both before item is used.
    if (!variables || !item->GetType(1, type, subType)) return false;
    ShowProfileType(type);
    SetSubType(subType);

    std::string family;
    std::vector<std::string> sizes, separators;
    Catalog()->SplitProfileName(profile, family, sizes, separators);
    std::vector<pdbProfileParameter_t> properties;
    for (const std::string& name : catalogs::NameSymbols(prefix)) {
        Variable_s variable;
        double value = 0;
        if (!variables->FindVariable(name, 0, variable) || !variables->Evaluate(name, variable.equation, value)) return false;
        // The number of properties so far is the index of the current symbol. For TAPER400*200 the
        // first symbol gets 400 and the second 200, while a third would keep the value of its own
        // equation. For TAPER alone all of them keep theirs.
        if (properties.size() < sizes.size()) value = tool_atof(sizes[properties.size()].c_str());
        constexpr int lengthVariable = 1, length = 10, angle = 1;
        properties.push_back({name, variable.label, name, variable.valueType == lengthVariable ? length : angle, value, {}});
        // Builds the pattern of the name: symbols h and b give [h]*[b].
        ownForm += (ownForm.empty() ? "[" : "*[") + name + "]";
    }
    standard->Empty();
    UseIndustryStandards();
    tree->SelectProfileItem(prefix);
    // The table is filled first because the name is made from its values.
    return geometry->Fill(properties) && UpdateParametricName();
}

bool diaProfileSelect_ci::ShowSelectedRow() {
    std::string profile;
    // A row without a profile is no error. Clearing the type makes Accept refuse until a profile
    // is chosen.
    if (!tree->GetSelectedProfileName(profile)) {
        SetProfileType(diaNoProfileType);
        SetEditable(false);
        UpdateDetails();
        return true;
    }
    const bool isShown = ShowProfile(profile);
    if (!isShown && !record.type) {
        logPrintf(1, "Profile \"%s\" not selected - unknown type\n", profile.c_str());
        msgShowMessage1Dialog("info", "profile_not_selected_unknown_type", '"' + profile + '"', msgWarning);
    }
    ShowAsLastUsed();
    return isShown;
}

// A plate may be a PL, a BL or an FL: one shape, whose name is what workshops go by.
void diaProfileSelect_ci::ShowPrefixes() {
    std::vector<std::string> prefixes;
    if (record.category == diaParametricProfile && ownForm.empty()) Catalog()->GetParametricPrefixes(prefixes, record.type, record.subType);
    // The menu appears only if there is a real choice and the current prefix is part of it. For
    // fixed-size profiles and those of the editor the list was never filled, so the menu is
    // hidden.
    const bool offers = prefixes.size() > 1 && std::ranges::find(prefixes, prefix) != prefixes.end();
    SetVisible({prefixField}, offers);
    if (!offers) return;
    prefixMenu.SetEmpty();
    for (const std::string& one : prefixes) prefixMenu.AddEntry(one, one);
    prefixMenu.UpdateList();
    // Set last, when the entry it refers to is in the menu.
    diaFieldSetString(prefixField, prefix);
}

bool diaProfileSelect_ci::UpdateDetails() {
    const bool shows = diaIsCheckBoxOn(showDetails);
    int32_t wasShown = 0;
    // Read before the visibility changes, so that the frame is narrowed only when the details go
    // from shown to hidden. Otherwise each profile shown would reset a width that the user has
    // set.
    diaGetFieldAttribute("contProfileDetails", diaFieldVisible, &wasShown);
    SetVisible({"contProfileDetails"}, shows);
    SetVisible({"contEquivalentType", "contCrossSection"}, record.type == pdbUserCrossSection);
    int width = 0, height = 0;
    if (!shows && wasShown && GetFrameSize(&width, &height)) SetFrameSize(10, height);  // as narrow as the tree allows
    return diaSetRegistryInt("GUI", "ProfileSelectionDialogDetails", "Visible", !shows);
}

// --- Giving it to the part

bool diaProfileSelect_ci::Accept() {
    const std::string profile = record.name;  // as shown; the tree need not have it
    std::string before;
    if (!record.type || profile.empty()) {
        msgShowInfo("info", "no_profile_is_selected");
        return false;
    }
    {
        // The fields in this block are those of the part's dialog. The scope ends before the
        // last-used menu, which belongs to this dialog, is updated.
        const diaCurrentDialogScope_c part{partDialog};
        if (!part || !diaFieldGetString(partField, before)) return false;
        // An unchanged name is neither marked nor written again, but the enable step below runs in
        // both cases.
        if (before != profile) {
            if (od_is_other_object_dialog(partDialog)) od_set_attribute_mark(partDialog, partField);
            diaFieldSetString(partField, profile);
        }
        diaEnableOnCB(nullptr, partField, partEnableField);
    }
    lastUsed->AddLastUsed(shownName(profile), profile);
    ShowAsLastUsed();
    return true;
}

// --- Callbacks

int selectProfile(const char* dialog, const char*, const char* parameter) {
    std::string field, enableField, material;
    diaDialogManager_c* const manager = diaGetDialogManager();
    // TextField and CheckButton are required. MaterialType may be absent, and then the tree is not
    // limited to one material.
    if (!manager || !dialog || !parameter || !tool_get_key_value(parameter, "TextField", field) ||
        !tool_get_key_value(parameter, "CheckButton", enableField))
        return FNK_ERROR_REFUSED;
    const DString_c part = dialog;
    // Stored before the dialog is shown, because its constructor already loads the tree.
    diaProfileRuleTreeCache().material = tool_get_key_value(parameter, "MaterialType", material) ? material : "All";
    manager->CloseDialog(dialogName);
    // The chain stops at the first failure. The dialog name precedes the field name because the
    // latter makes the dialog read the part's profile immediately.
    return manager->ShowDialog(dialogName, "diaProfileManager") && manager->SendCommandValue(dialogName, "SET_PART_DIALOG_NAME", part) &&
                   manager->SendCommandValue(dialogName, "SET_PART_DIALOG_TEXT_FIELD_NAME", field) &&
                   manager->SendCommandValue(dialogName, "SET_PART_DIALOG_ENABLE_FIELD_NAME", enableField)
               ? FNK_ERROR_OK
               : FNK_ERROR_REFUSED;
}

}  // namespace

DIA_FACTORY(diaProfileSelect_ci);
// One function serves the three callback names, since the calling dialog and its fields arrive as
// arguments.
DA_CALLBACK_AS(dia_part_attr_select_prof_cb, selectProfile);
DA_CALLBACK_AS(dia_column_attr_select_prof_cb, selectProfile);
DA_CALLBACK_AS(dia_crosssect_attr_select_prof_cb, selectProfile);

// The counter may restart only together with the tree: newRule takes its ids from it, and rules
// still in the tree would otherwise share ids with new ones.
void diaProfileCatalogCacheRelease() {
    diaProfileRuleTreeCache().root.reset();
    diaProfileRuleTreeCache().nextRow = 1;
}
// Call this only when the dialog is closed, as an open one uses lastUsed without testing it. The
// next dialog creates it again.
void diaProfileDialogRelease() { lastUsed.reset(); }

// What was typed into a field of a profile.
int diaSelectProfileForFieldCB(const char*, const char* field, const char* checkBox) {
    std::string profile;
    catalogs::ProfileManager_i* const catalog = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    if (!catalog || !diaFieldGetString(field, profile)) return FNK_ERROR_REFUSED;
    // Written back to the field before the check, so the user sees the spelling that was looked
    // up, even if it is refused.
    diaUpperCaseIfOption(profile.data());
    diaFieldSetString(field, profile);
    // An empty field passes and turns the check box on like a valid name. A refused name leaves
    // the check box as it was.
    if (!profile.empty() && !catalog->IsValidProfileName(profile)) {
        logPrintf(1, "Profile name specified not found in the database!\n");
        msgShowByMode("info", "profile_not_found_in_database", msgPromptAndBell);
        return FNK_ERROR_REFUSED;
    }
    diaFieldSetInt(checkBox, 1);
    return FNK_ERROR_OK;
}
