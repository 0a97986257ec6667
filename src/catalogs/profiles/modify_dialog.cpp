// Changing the profile catalog: profiles, their cross sections, and the rules that sort them.

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/code_page.h"
#include "catalogs/components/element_manager.h"
#include "catalogs/components/entries_in_use.h"
#include "catalogs/profiles/catalog_files.h"
#include "catalogs/profiles/exchange_dialogs.h"
#include "catalogs/profiles/profile_dialog.h"
#include "catalogs/profiles/profile_export.h"
#include "catalogs/profiles/profile_preview.h"
#include "catalogs/sketch/sketch_editor.h"
#include "catalogs/sketch/stored_sketches.h"
#include "corpa/model/sketch_figures.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"

namespace {

constexpr int mostCrossSections = 10;
constexpr char ruleDialog[] = "diaProfileManagerRules";

// Yes is 1 and anything else counts as no, so callers can treat every other outcome as a refusal.
bool asks(const std::string& message) {
    diaQuestion_c question;
    question.SetTitle("albl_Update_confirmation");
    question.SetMessage(message.c_str());
    question.SetThirdText("win_question");
    question.SetButton1("albl__Yes", 1);
    question.SetButton2("albl__No", 0);
    return question.Ask() == 1;
}

// Returns false whatever happens, so a caller can log, tell the user and fail in one return
// statement.
bool refuse(const char* log, const char* message) {
    logPrintf(1, "%s\n", log);
    msgShowMessageDialog("info", message);
    return false;
}

// SetType takes no section number, so the drawn section is tried on a scrap item, and only if it
// is accepted is its number written into the one section. Sections count from 1 here and from 0 in
// the vector.
bool setCrossSection(pdbProfileItem_c& item, int section, int drawn) {  // the others keep theirs: such profiles may taper
    pdbProfileItem_c trial;
    if (!trial.SetType(pdbUserCrossSection, drawn)) return false;
    item.sections[static_cast<size_t>(section) - 1].subType = drawn;
    return true;
}

std::string baseName(const char* label) {
    std::string name = diaGetLabelText(label);
    diaUpperCaseIfOption(name.data());
    return name;
}

// Edits the catalog in two stages. Values typed into the fields set valuesChanged and wait until
// UpdateProfile writes them to the catalog, which OfferUpdate asks about before the dialog moves
// on. Changes in the catalog set catalogChanged, and they last only if they are saved to the model
// folder; otherwise the destructor gives them up. Rules are edited in the shared tree cache and
// brought to the catalog by StoreRules.
class diaProfileModify_ci : public diaProfileCommon_ci {
public:
    diaProfileModify_ci(const DString_c& name, const DString_c& definition);
    ~diaProfileModify_ci() override;

    bool OnCommandData(const DString_c& command, void* data) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool OnCommand(const DString_c& command) override;

private:
    using Path_t = diaProfileTreeControl_ci::Path_t;

    bool ShowSelectedRow();
    bool ShowProfile(const std::string& name, int crossSection = 1);
    void ShowNothing();
    void OfferUpdate();  // asks what to do with values that are not in the catalog yet
    bool Ok();
    bool Cancel();

    bool AddProfile();
    bool EditProfile();
    bool CopyProfile();
    bool DeleteProfile();
    static bool DeleteSketch(const std::string& name);
    bool RenameProfile();
    bool UpdateProfile();
    bool AddCrossSection();
    bool DeleteCrossSection();
    bool SetCoordinate();

    bool StoreRules();
    bool EditRule(const std::string& values, Path_t);
    bool AddRule(const std::string& where);
    bool DeleteRule();
    bool DropNewRule();
    bool MoveRule(int step);
    bool SetRuleMaterial(int material, bool on);

    // catalogChanged decides whether Ok and Cancel ask about saving. wasChanged holds its value
    // from before AddRule, for DropNewRule to put back.
    bool catalogChanged = false, wasChanged = false;
    Path_t newRule;  // while its dialog is open; before, the catalog was changed or not
    // Names of deleted profiles that were neither sketches nor library profiles. Their files are
    // dealt with in the destructor, when it is settled whether the deletion stands.
    std::vector<std::string> deletedDefinitions;
};

diaProfileModify_ci::diaProfileModify_ci(const DString_c& name, const DString_c& definition) : diaProfileCommon_ci(name, definition) {
    listsCrossSections = true;
    m_Title = diaGetLabelText("albl_Modify_profile_catalog");
    UpdateFrameTitle();
    Hide({"contLastUsed", "butApply", "chkButShowDetails", "chkButShowAllProfiles", "contEquivalentType", "contCrossSection"});
    ResetNameFilter();
    LoadProfileTree(false);
    ShowNothing();
    tree->ChoosePopupMenu();
    // The state kept here is what the destructor goes back to, so the two calls belong together as
    // a pair.
    if (Catalog()) Catalog()->StoreCatalogState();
}

// The order matters: dialogs that may still touch the catalog close first, then the catalog state
// is released, and only after that are files removed.
diaProfileModify_ci::~diaProfileModify_ci() {
    diaCloseProfileImportQuestion();
    diaCloseDialogByName("diaProfilePropertyDefinitions");  // it takes back its changes first
    if (Catalog()) Catalog()->ReleaseCatalogState();        // what was not saved goes
    // Tested after the release, when a deletion that was not saved has been undone: the definition
    // is then found again and its file stays.
    for (const std::string& name : deletedDefinitions)
        if (std::error_code ignored; Catalog() && !Catalog()->GetDefinitionKind(name))  // its file would bring it back
            std::filesystem::remove(std::filesystem::path(sysSystemDirectories_c::GetModelDirectory()) / "ParametricProfiles" /
                                        (cpMakeFileName(name.c_str()) + ".clb"),
                                    ignored);
    model::OfferStoredSketches();  // they were stored or deleted at once
    // The cached rule tree may hold changes, so the next user has to build it anew.
    if (catalogChanged) diaProfileRuleTreeCache().root.reset();
}

// --- Commands

bool diaProfileModify_ci::OnCommand(const DString_c& command) {
    if (command == "TREE_ROW_SELECTED") return ShowSelectedRow();
    if (command == "SELECT_POPUP_MENU") return tree->ChoosePopupMenu();
    if (command == "ADD_PROFILE_ITEM") return AddProfile();
    if (command == "EDIT_PROFILE_ITEM") return EditProfile();
    if (command == "COPY_PROFILE_ITEM") return CopyProfile();
    if (command == "DELETE_PROFILE_ITEM") return DeleteProfile();
    if (command == "UPDATE_PROFILE_ITEM") return UpdateProfile();
    if (command == "ADD_CROSS_SECTION") return AddCrossSection();
    if (command == "DELETE_CROSS_SECTION") return DeleteCrossSection();
    if (command == "CROSS_SECTION_NUMBER_CHANGED") {
        // The chosen number is read before OfferUpdate, because an accepted update ends by showing
        // the old section again.
        int section = 1;
        if (!crossSectionMenu.GetValue(&section)) return false;
        OfferUpdate();
        return ShowProfile(record.name, section);
    }
    if (command == "CROSS_SECTION_COORDINATE_CHANGED") return SetCoordinate();
    if (command == "EQUIVALENT_TYPE_CHANGED") return valuesChanged = diaFieldGetValue("optMnuEquivalentType", &record.equivalentType);
    if (command == "EDIT_PROFILE_RULE") {
        std::string values;
        Path_t path;
        // This edits a rule that existed before, so a later DROP_NEW_RULE must find no path and
        // delete nothing.
        newRule.clear();
        return tree->GetSelectedRuleValues(values) && tree->GetSelectedPath(path) && EditRule(values, path);
    }
    if (command == "DELETE_PROFILE_RULE") return DeleteRule();
    if (command == "DROP_NEW_RULE") return DropNewRule();
    if (command == "MOVE_PROFILE_RULE_UP") return MoveRule(-1);
    if (command == "MOVE_PROFILE_RULE_DOWN") return MoveRule(1);
    if (command == "SET_RULE_VALUES") return StoreRules();
    if (command == "SELECT_CURRENT_PROFILE") return ShowSelectedRow();
    // The assignment is meant: it sets the flag and returns true. The import sends this command
    // when it refreshes the dialog.
    if (command == "SET_DATABASE_UPDATED") return catalogChanged = true;
    if (command == "EXPORT_DATABASE") return diaExportProfileRules(diaProfileRuleTreeCache().root.get(), true);
    if (command == "EXPORT_SELECTED") {
        std::string name;
        // With a profile selected, that one goes to a file; otherwise the selected rule goes to a
        // folder.
        return tree->GetSelectedProfileName(name) ? diaExportOneProfile(name) : diaExportProfileRules(tree->SelectedRule(), false);
    }
    if (command == "COMMAND_OK") return Ok();
    if (command == "COMMAND_CANCEL") return Cancel();
    return diaProfileCommon_ci::OnCommand(command);
}

bool diaProfileModify_ci::OnCommandValue(const DString_c& command, const DString_c& value) {
    if (command == "RENAME_PROFILE_ITEM") return value == "txtFldProfileName" && RenameProfile();
    if (command == "DISPLAY_FILE_SELECTION_DIALOG") return diaImportProfiles(value == "pdbImportDirectory");
    if (command == "ADD_PROFILE_RULE") return AddRule(value.String());
    if (command == "SET_RULE_VALUES") {
        // The values were confirmed, so the rule no longer counts as new and DROP_NEW_RULE leaves
        // it alone.
        newRule.clear();
        return tree->SetRuleValues(value.String()) && StoreRules();
    }
    return diaProfileCommon_ci::OnCommandValue(command, value);
}

bool diaProfileModify_ci::OnCommandData(const DString_c& command, void* data) {
    // Checked once for all commands, since the casts below read through the pointer. The sender
    // must pass a Path_t for SELECT_PATH and an int for the materials, where 0 takes the material
    // away and any other value sets it.
    if (!data) return false;
    if (command == "SELECT_PATH") return tree->SelectPath(*static_cast<const Path_t*>(data));
    if (command == "SELECT_PROFILE_MATERIAL_STEEL") return SetRuleMaterial(diaRuleSteel, *static_cast<int*>(data));
    if (command == "SELECT_PROFILE_MATERIAL_CONCRETE") return SetRuleMaterial(diaRuleConcrete, *static_cast<int*>(data));
    return diaProfileCommon_ci::OnCommandData(command, data);
}

// --- Showing

void diaProfileModify_ci::ShowNothing() {
    SetProfileType(diaNoProfileType);
    SetEditable(false);
    for (const char* button : {"butUpdate", "butAdd", "butDelete"}) diaFieldSetAttribute0(button, false);
    // With no profile shown there is nothing to update, so OfferUpdate must not ask about values
    // left from the last one.
    valuesChanged = false;
}

bool diaProfileModify_ci::ShowProfile(const std::string& name, int crossSection) {
    if (!LoadProfile(name, crossSection)) {
        ShowNothing();
        return false;
    }
    SetEditable(true);
    for (const char* button : {"butUpdate", "butAdd", "butDelete"}) diaFieldSetAttribute0(button, true);
    // Profiles of this type get their form from a definition, so their type and the number of
    // their sections are locked.
    const bool isOfEditor = record.type == pdbDefinedProfile;
    if (isOfEditor)
        for (const char* field : {"optMnuProfileType", "optMnuProfileSubType", "butAdd", "butDelete"}) diaFieldSetAttribute0(field, false);
    // The first section marks the start of the profile and keeps its place, so the coordinate can
    // be edited only from section 2 on.
    diaFieldSetAttribute0("txtFldCrossSectionCoordinate", crossSection > 1 && !isOfEditor);
    UpdateCrossSectionAreas();
    tree->ChoosePopupMenu();
    // Reset last, so nothing that happened while the fields were being filled counts as a change
    // by the user.
    valuesChanged = false;
    return true;
}

// Shows what the selected row stands for: a library profile in full, a definition only as a form
// to look at, and nothing for a rule. Pending values of the profile shown before are offered for
// update first.
bool diaProfileModify_ci::ShowSelectedRow() {
    std::string name;
    tree->GetSelectedProfileName(name);
    if (valuesChanged) {
        // The path is taken before the question and selected again after it, so the row the user
        // has just chosen stays the selected one.
        Path_t path;
        tree->GetSelectedPath(path);
        OfferUpdate();
        tree->SelectPath(path);
    }
    const bool isLibrary = !name.empty() && Catalog() && Catalog()->IsLibraryProfile(name);
    // Hidden only when a name is selected that is not a library profile, as a bare definition has
    // no such values to show.
    SetVisible({"contAnalysisItems", "contCalculatedCrossSectionAreaAnalysisTab", "contUserAttributes"}, isLibrary || name.empty());
    if (isLibrary) return ShowProfile(name);
    ShowNothing();
    // ShowNothing has already locked the fields and it comes first, because it would also wipe the
    // type filled in here.
    if (int type = 0, subType = 0; !name.empty() && Catalog() && Catalog()->GetItemType(name, type, subType)) {
        record.category = diaParametricProfile;  // its form, to look at
        prefix = name;
        ShowProfileType(type);
        SetSubType(subType);
        SetName(name);
        diaFieldSetValues();
    }
    return tree->ChoosePopupMenu();
}

// A "no" drops the typed values by clearing the flag. Callers go on either way, so this must run
// before record is filled with another profile.
void diaProfileModify_ci::OfferUpdate() {
    if (valuesChanged && asks(std::string(diaGetLabelText("albl_Update")) + " " + record.name + "?"))
        UpdateProfile();
    else
        valuesChanged = false;
}

bool diaProfileModify_ci::Ok() {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!manager) return false;
    OfferUpdate();
    // Read after OfferUpdate, since an accepted update can itself change the catalog.
    if (!catalogChanged) return manager->CloseDialog(m_Name);
    constexpr char question[] = "diaProfileDatabaseSave";
    // The dialog stays open here; the question is told its name and takes over from there.
    return manager->ShowDialogByName(question) && manager->SendCommandValue(question, "SET_PARENT_DIALOG_NAME", m_Name);
}

// Settles pending values and saving but does not close the dialog, so EditProfile can use it
// before it closes the dialog itself. The cached tree is dropped in any case, whether the user
// saved or not.
bool diaProfileModify_ci::Cancel() {
    OfferUpdate();
    if (catalogChanged && asks(std::string(diaGetLabelText("albl_Save_to_model_folder")) + "?")) diaSaveProfilesToModelFolder();
    diaProfileRuleTreeCache().root.reset();
    return true;
}

// --- Profiles

bool diaProfileModify_ci::AddProfile() {
    catalogs::ProfileManager_i* const catalog = Catalog();
    if (!catalog) return false;
    OfferUpdate();
    int type = record.type, subType = record.subType;
    // With a rule selected the type comes from the rule, and subtype 0 means that one has yet to
    // be picked.
    if (!tree->IsProfileItemSelected()) {
        type = tree->GetSelectedRuleType();
        subType = 0;
    }
    if (!type || type == pdbDefinedProfile) {  // definitions come from sketches and files
        type = 1;
        subType = 0;
    }
    const auto subTypes = catalog->GetSubTypes(type);
    // Takes the first subtype when none is given. A rule without a type thus ends with type 1 and
    // the first subtype listed for it.
    if (!subType && !subTypes.empty()) subType = subTypes[0].id;
    const std::string base = baseName("albl_Profile");
    std::string selected, created;
    // With a multi-section profile selected, the new one is made from it instead of from a bare
    // type.
    const bool isParametric = tree->GetSelectedProfileName(selected) && catalog->IsMultiCSProfile(selected);
    if (!(isParametric ? catalog->AddProfileItemFrom(selected, base, created) : catalog->AddProfileItem(base, type, subType, created)))
        return false;
    catalogChanged = true;
    // The filter could hide the new name, so it is cleared before the tree is loaded again.
    ResetNameFilter();
    return ReloadTree() && ShowProfile(created);
}

bool diaProfileModify_ci::EditProfile() {  // in the editor of its kind, which this dialog makes room for
    std::string name;
    if (!Catalog() || !tree->GetSelectedProfileName(name)) return false;
    const bool isSketch = Catalog()->IsSketchedProfile(name);
    if (!isSketch && !Catalog()->IsMultiCSProfile(name)) return false;
    if (diaProfileIsCrossSectionEditOpen()) diaProfileCloseCrossSectionEdit();
    // Asked again because closing the other editor may not succeed; in that case this dialog stays
    // as it is.
    if (diaProfileIsCrossSectionEditOpen()) return false;
    Cancel();
    diaCloseDialogByName(m_Name);
    // Uses only local variables, since the members may be gone once the dialog has been closed.
    return isSketch ? edobEditCrossSectionSketch(name.c_str()) : diaProfileEditorOpen(name);
}

bool diaProfileModify_ci::CopyProfile() {
    std::string name, copy;
    catalogs::ProfileManager_i* const catalog = Catalog();
    // Comes before copying, so that values the user accepts are in the copy too.
    OfferUpdate();
    if (!catalog || !tree->GetSelectedProfileName(name) || !catalog->MakeCopyName(name, baseName("albl_Copy"), copy) ||
        !catalog->CopyProfileItem(name, copy))
        return false;
    catalogChanged = true;
    return ReloadTree() && ShowProfile(copy);
}

bool diaProfileModify_ci::DeleteSketch(const std::string& name) {  // and its entry in the catalog of components
    dccElementManager_c manager;
    manager.InitializePaths();
    // Writability is tested before anything is deleted; otherwise the sketch could go while its
    // entry in the component catalog stays.
    if (!manager.IsModelCatalogWritable() || !edobDeleteCrossSectionSketch(name)) return false;
    manager.RemoveElement(name);
    // Committed at once, so unlike other changes in this dialog this one is not taken back by
    // leaving without saving.
    models().CommitChanges();
    return true;
}

bool diaProfileModify_ci::DeleteProfile() {
    std::string name;
    Path_t path;
    if (!Catalog() || !tree->GetSelectedProfileName(name) || !tree->GetSelectedPath(path)) return false;
    // Both kinds are found out before the deletion, as the catalog cannot tell them for a profile
    // it no longer has.
    const bool isSketch = Catalog()->IsSketchedProfile(name), isDefinition = !isSketch && !Catalog()->IsLibraryProfile(name);
    if (!(isSketch ? DeleteSketch(name) : Catalog()->DeleteProfile(name))) return false;
    if (isDefinition) deletedDefinitions.push_back(name);
    catalogChanged = true;
    // The typed values belonged to the deleted profile, so they must not be offered for update
    // when the selection moves.
    valuesChanged = false;
    ReloadTree();
    // Without its last part the path leads to the rule that held the profile, and that row is
    // selected instead.
    path.pop_back();
    tree->SelectPath(path);
    ShowNothing();
    catalogTellOfLostProfile(name);
    return tree->ChoosePopupMenu();
}

// Works in two steps: the stored profile first gets its new name in the catalog, then
// UpdateProfile writes the other field values under that name. When the first step fails, the old
// name is put back into the field.
bool diaProfileModify_ci::RenameProfile() {
    std::string typed;
    const std::string before = record.name;
    catalogs::ProfileManager_i* const catalog = Catalog();
    if (!catalog || !diaFieldGetString("txtFldProfileName", typed)) return false;
    const std::string name(tools::Trimmed(typed));
    if (name != typed) diaFieldSetString("txtFldProfileName", name);
    if (name == before) return true;

    const auto rename = [&] {
        if (tools::EqualIgnoringCase(name, "UNNAMED"))
            return refuse("UNNAMED is not an allowed profile name. Rename failed.", "unnamed_is_not_an_allowed_profile_name");
        const auto item = catalog->GetProfileByName(before);
        if (!item || name.empty()) return false;
        item->SetName(name);
        // When only the case differs, as from "abc" to "ABC", the old entry has to go before the
        // new one is added. For a really new name the old entry is deleted only after the new one
        // is in, so a refused name loses nothing.
        const bool isSameName = tools::EqualIgnoringCase(name, before);  // the catalog doesn't take it beside the old one
        const bool isThere = catalog->IsLibraryProfile(name);
        if (isSameName && !isThere) catalog->DeleteProfile(before);
        if (isThere || !catalog->AddProfile(*item))
            return refuse("Profile name already exists in database. Rename failed.", "profile_name_already_exists_in_database");
        return isSameName || catalog->DeleteProfile(before);
    };
    if (!rename()) {
        diaFieldSetString("txtFldProfileName", before);
        return false;
    }
    catalogChanged = true;
    // Must come before UpdateProfile, which looks the profile up by the name in record.
    SetName(name);
    const bool isShown = UpdateProfile() && ReloadTree() && tree->SelectProfileItem(name);
    // Told last, when the profile is already in the catalog and in the tree under its new name.
    catalogTellOfLostProfile(before);
    return isShown;
}

// Collects the field values of the section shown in one item and hands it to the catalog with a
// single call at the end. From the first value that is refused on, nothing more is set, and the
// user gets a message instead of a half-done update.
bool diaProfileModify_ci::UpdateProfile() {
    catalogs::ProfileManager_i* const catalog = Catalog();
    const auto item = catalog ? catalog->GetProfileByName(record.name) : nullptr;
    const int section = record.crossSection;
    if (!item || !item->SetCoordinate(record.coordinate, section)) return false;
    int type = 0, subType = 0;
    item->GetType(section, type, subType);
    // The profile editor alone changes the sketches of its profiles.
    const bool isSameType = item->IsParametricForm() || (type == record.type && subType == record.subType);
    // Three cases: an unchanged type is left alone, a change from one drawn section to another
    // touches this section only, and any other change sets the type of the whole item.
    bool isFine = isSameType || (type == pdbUserCrossSection && record.type == type ? setCrossSection(*item, section, record.subType)
                                                                                    : item->SetType(record.type, record.subType));
    if (record.type == pdbUserCrossSection) isFine = isFine && item->SetInteger("EQUIVALENT_TYPE", section, record.equivalentType);
    PropertyDefinition definition;
    for (const diaProfileTableControl_ci* table : {geometry.get(), analysis.get(), attributes.get()})
        for (const pdbProfileParameter_t& property : table->Properties()) {
            double calculated = 0;
            // An analysis value equal to what the catalog gives is not written, as it would then
            // stay fixed when the geometry changes. If the catalog gives 28.5, a shown 28.5 is
            // skipped, but a typed 30 is stored.
            const bool isCalculated = table == analysis.get() &&
                                      catalog->GetProfileProperty(item->GetName(), property.name, calculated, section) &&
                                      property.value == calculated;
            // The table also lists attributes the section does not have; while they are blank they
            // are skipped, or every blank row would become an attribute. One that the section does
            // have is written even when empty, so it can be cleared.
            const bool isEmpty = table == attributes.get() && !item->sections[size_t(section) - 1].Find(property.name) &&
                                 property.text.empty() && !property.value;
            // The definition may have been deleted while the table still shows its row; writing it
            // could make the whole update fail.
            const bool isGone = table == attributes.get() && !catalog->FindPropertyDefinition(property.name, definition);
            if (isCalculated || isEmpty || isGone) continue;
            if (property.kind == pdbText)
                isFine = isFine && item->SetText(property.name, section, property.text);
            else if (property.kind == pdbInteger)
                isFine = isFine && item->SetInteger(property.name, section, property.AsInt());
            else if (property.kind == pdbFlag)
                isFine = isFine && item->SetFlag(property.name, section, property.AsFlag());
            else
                isFine = isFine && item->SetNumber(property.name, section, property.value);
        }
    if (isFine && !item->HasRoomForWalls()) return refuse("The walls of the profile have no room in it.", "profile_walls_have_no_room");
    // The revision tells whether the update really altered anything. If it stays the same,
    // catalogChanged keeps its value and closing does not ask about saving for nothing.
    const uint64_t before = catalog->Revision();
    if (!isFine || !catalog->UpdateProfile(*item)) return refuse("The profile could not be updated.", "profile_could_not_be_updated");
    catalogChanged |= catalog->Revision() != before;
    const std::filesystem::path shared = std::filesystem::path(sysSystemDirectories_c::GetModelDirectory()) / "Environment" / "Profiles";
    // The file is written only if the folder is already there; the folder is not created, and the
    // outcome of the export does not affect the result.
    if (std::error_code error; std::filesystem::is_directory(shared, error))  // a model that keeps its profiles as files too
        dpmProfileExport_c(catalog).ExportProfileToTextFile(shared / dpmProfileExport_c::GetExportFileName(item->GetName()),
                                                            item->GetName());
    // Reading the profile back shows what the catalog now holds and clears valuesChanged.
    return ShowProfile(item->GetName(), section);
}

// --- Cross sections

bool diaProfileModify_ci::AddCrossSection() {
    if (record.crossSection >= mostCrossSections) {
        const std::string most = std::to_string(mostCrossSections);
        logPrintf(1, "Profile can have only %s cross sections.\n", most.c_str());
        msgShowMessage1Dialog("info", "profile_can_have_only_number_cross_sections", most, msgWarning);
        return false;
    }
    OfferUpdate();
    if (!Catalog() || !Catalog()->AddCrossSection(record.name, record.crossSection)) return false;
    catalogChanged = true;
    // The new section is placed after the one shown: from section 2 on, it becomes section 3 and
    // is displayed.
    return ShowProfile(record.name, record.crossSection + 1);
}

bool diaProfileModify_ci::DeleteCrossSection() {
    if (record.crossSection <= 1) return refuse("First cross section can not be deleted!", "first_cross_section_can_not_be_deleted");
    // Values typed for this section are not offered for update, since they go with it; ShowProfile
    // then clears the flag while showing the section before.
    if (!Catalog() || !Catalog()->DeleteCrossSection(record.name, record.crossSection)) return false;
    catalogChanged = true;
    return ShowProfile(record.name, record.crossSection - 1);
}

// An accepted place goes into record only and reaches the catalog with the next UpdateProfile. A
// refused one is replaced in the field by the last good value, so field and record stay the same.
// Both 0 and 1 are allowed.
bool diaProfileModify_ci::SetCoordinate() {
    double place = 0;
    if (!diaFieldGetValue("txtFldCrossSectionCoordinate", &place)) return false;
    const bool isTooFar = record.crossSection == 1 && std::abs(place) > 0.1;
    if (place >= 0 && place <= 1 && !isTooFar) {
        record.coordinate = place;
        return valuesChanged = true;
    }
    diaFieldSetDouble("txtFldCrossSectionCoordinate", record.coordinate);
    return isTooFar ? refuse("First cross section coordinate must be 0.0!", "first_cross_section_coordinate_must_be_zero")
                    : refuse("Coordinate value must be between 0.0 and 1.0!", "coordinate_value_must_be_between_zero_and_one");
}

// --- Rules

bool diaProfileModify_ci::StoreRules() {
    // The callers have already changed the cached tree; here the whole of it goes to the catalog.
    if (!Catalog() || !Catalog()->GetRuleTree()->SetTree(diaProfileRuleTreeCache().root.get())) return false;
    catalogChanged = true;
    Path_t path;
    // Taken before the reload, which builds the rows anew; the path of names finds the same row
    // again afterwards.
    tree->GetSelectedPath(path);
    if (!ReloadTree()) return false;
    tree->SelectPath(path);
    return true;
}

// Opens the rule dialog and gives it the values, the name of this dialog and the path. The address
// sent is that of a local copy, so it holds only during the call. Text that cannot be read stops
// everything before a dialog appears.
bool diaProfileModify_ci::EditRule(const std::string& text, Path_t path) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    diaProfileRuleValues_t values;
    if (!manager || !values.Read(text)) return false;
    values.dialog = m_Name.String();
    return manager->ShowDialogByName(ruleDialog) && manager->SendCommandValue(ruleDialog, "SET_RULE_VALUES", values.Text()) &&
           manager->SendCommandData(ruleDialog, "SET_PATH_LABELS", &path);
}

bool diaProfileModify_ci::AddRule(const std::string& where) {
    std::string values;
    Path_t path;
    tree->GetSelectedPath(path);
    // Noted before StoreRules, which sets catalogChanged to true.
    wasChanged = catalogChanged;
    if (!tree->NewRule(where, values) || !StoreRules()) return false;
    diaProfileRuleValues_t rule;
    rule.Read(values);
    // "This" puts the new rule beside the selected one, any other place below it: with A, B
    // selected and a new rule R, the path becomes A, R or else A, B, R.
    if (where == "This" && !path.empty()) path.pop_back();
    path.push_back(rule.name);
    tree->SelectPath(path);
    newRule = path;
    return tree->GetSelectedRuleValues(values) && EditRule(values, path);  // its number is that of the new tree
}

// Takes back a rule whose dialog was given up. The path is emptied first, so a second call deletes
// nothing, and the rule is selected by path because the user may have moved on to another row.
bool diaProfileModify_ci::DropNewRule() {
    const Path_t path = std::exchange(newRule, {});
    if (path.empty() || !tree->SelectPath(path) || !DeleteRule()) return false;
    // Adding and deleting cancel each other out, but DeleteRule has set the flag; the old value
    // spares the user a question about saving.
    catalogChanged = wasChanged;
    return true;
}

bool diaProfileModify_ci::DeleteRule() {
    Path_t path;
    if (!tree->GetSelectedPath(path) || !tree->DeleteSelectedRule() || !StoreRules()) return false;
    // The rule itself is gone, so the row above it in the tree is selected and shown.
    path.pop_back();
    tree->SelectPath(path);
    return ShowSelectedRow();
}

bool diaProfileModify_ci::MoveRule(int step) {
    Path_t path;
    // The path is made of names, not of positions, so it still leads to the rule after the move.
    // Each step runs only if the one before succeeded, so a move that is refused stores nothing.
    return tree->GetSelectedPath(path) && tree->MoveSelectedRule(step) && StoreRules() && tree->SelectPath(path);
}

bool diaProfileModify_ci::SetRuleMaterial(int material, bool on) {
    int parent = 0, row = 0, position = 0;
    DString_c text;
    // Only the row number is used; the other values are there because the call fills them all in.
    return tree->GetSelectedRow(&parent, &row, &position, text) && tree->SetRuleMaterial(row, material, on) && StoreRules();
}

}  // namespace

DIA_FACTORY(diaProfileModify_ci);
