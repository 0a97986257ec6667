/*
 * Runs the automatic connection of selected parts with the types, parameters and rule sets chosen
 * in a dialog. One static record holds the choices; it outlives the dialog, and the fields, the
 * run and the text stored in the model all work from it. Opening a model takes its stored choice
 * once, then reloads the rules and refreshes the menus. A run hands the choices to the model
 * library, notes them in the model and only then connects. A component from the catalog comes back
 * later, to the dialog and field remembered when the picker was opened.
 */
#include "components/autoconnection/connection_dialog.h"

#include <algorithm>
#include <cstdio>
#include <sstream>
#include <string>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "base/model_library.h"
#include "base/plugins/plugin_manager.h"
#include "components/autoconnection/rule_data.h"
#include "components/autoconnection/rule_roots.h"
#include "components/autoconnection/settings_dialogs.h"
#include "components/autoconnection/setup_dialogs.h"
#include "components/editor/catalog_picker.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/model_values.h"
#include "model/components/dialog_values.h"
#include "model/components/selected_parts.h"

namespace {

constexpr const char* dialogName = "diaAutoConnection";
constexpr int framings = 6;

dia_autoconnection_t settings;
std::string pickingDialog, pickingField;  // who waits for the catalog

// Ties the fields of one framing to its places in the arrays: fields count from 1 and arrays from
// 0, so optConnectionType1 is type[0].
#define FRAMING(n)                                                       \
    DA_FIELD(dia_autoconnection_t, "optConnectionType" #n, type[n - 1]), \
        DA_FIELD(dia_autoconnection_t, "optParameters" #n, parameters[n - 1])
constexpr da_field_t fields[] = {FRAMING(1),
                                 FRAMING(2),
                                 FRAMING(3),
                                 FRAMING(4),
                                 FRAMING(5),
                                 FRAMING(6),
                                 DA_FIELD(dia_autoconnection_t, "optConnectionTypeRoot", ruleSet),
                                 DA_FIELD(dia_autoconnection_t, "optParametersRoot", defaultsGroup),
                                 {}};
#undef FRAMING

// Index 0 with "optParameters" gives "optParameters1", matching the field table.
std::string fieldOf(const char* stem, int index) { return stem + std::to_string(index + 1); }

// Built-in components are shown by number, custom ones by name and plug-ins by the name meant for
// display. A name that can't be found leaves the label empty.
std::string labelOf(int component) {
    if (component >= 0 && component <= autoJointCustom) return std::to_string(component);
    const std::string name = autoJointComponentName(component);
    std::string shown;
    if (component > 0) return name;
    PluginDisplayName(name, shown);
    return shown;
}

bool exists(int component) {
    // The query below selects a dialog class; this scope puts the earlier one back on return.
    // Plug-ins and custom components count as present without being asked for.
    const jointDialogScope_c restoring;
    return component < 0 || component > autoJointCustom || jointSelectDialogClass("joint", component);
}

void fillTypeMenu(int index) {
    const int count = exists(settings.offered[index]) ? 3 : 2;  // no application may bring it along
    const std::string offered = labelOf(settings.offered[index]);
    const char* labels[] = {diaGetLabelText("albl_AutoConnection"), diaGetLabelText("albl_None"), offered.c_str()};
    // -1 leaves the type to the rules and -2 makes no connection. The offered component comes
    // last, so a count of 2 leaves it out.
    const int values[] = {-1, -2, settings.offered[index]};
    diaSetOptionMenuInts(fieldOf("optConnectionType", index).c_str(), labels, values, count);
}

void fillFramings() {
    const char* labels[] = {diaGetLabelText("albl_ZoveVurazoru"), diaGetLabelText("albl_No_ZoveVurazoru")};
    constexpr int values[] = {1, 0};
    for (int index = 0; index < framings; ++index) {
        kit_dad_labeltext(fieldOf("lblFramingCondition_", index).c_str(), diaGetLabelText(autoJointFramingLabel(index + 1)));
        fillTypeMenu(index);
        diaSetOptionMenuInts(fieldOf("optParameters", index).c_str(), labels, values, 2);
    }
}

// The model remembers with which rules and kinds it was connected: a bay that is added another day gets the same. Custom components have no
// lasting numbers.
constexpr int project = 7;
constexpr const char* choiceAttribute = "__autoconnection";

// Six pairs of type and parameters, then the rule set. With the first type 11, the others -1, all
// parameters 1 and the set "My rules" it reads "11 1 -1 1 -1 1 -1 1 -1 1 -1 1 My rules".
std::string choiceAsText() {  // empty: the usual one
    const dia_autoconnection_t usual;
    const std::vector<std::string> ruleSets = diaGetRuleRootNames(autoJointConnections);
    // The first rule set is the usual one, which is also what fillRootMenu falls back on.
    const bool hasUsualRules = !*settings.ruleSet || ruleSets.empty() || ruleSets[0] == settings.ruleSet;
    if (hasUsualRules && std::ranges::equal(settings.type, usual.type) && std::ranges::equal(settings.parameters, usual.parameters))
        return {};
    std::string text;
    for (int index = 0; index < framings; ++index) {
        // A custom component is stored as -1, so its number can't reach a later session.
        const int type = settings.type[index] > autoJointCustom ? -1 : settings.type[index];
        text += std::to_string(type) + ' ' + std::to_string(settings.parameters[index]) + ' ';
    }
    // The name goes last because it may contain spaces; the reader takes all that remains.
    return text + settings.ruleSet;
}

bool hasTakenChoice = false;  // since the model was opened

void takeChoiceOfModel() {
    std::string text, ruleSet;
    // Marked as taken even if the model has no choice stored. Loading the rules again in the same
    // model therefore doesn't overwrite what the user has chosen since.
    if (std::exchange(hasTakenChoice, true) || !models().GetAttribute(project, choiceAttribute, text)) return;
    std::istringstream words(text);
    for (int index = 0, type = 0, parameters = 0; index < framings && words >> type >> parameters; ++index) {
        settings.type[index] = type;
        settings.parameters[index] = parameters;
        // The type menu has only one entry besides automatic and none, so a stored built-in type
        // must be the offered one to be shown.
        if (type > 0) settings.offered[index] = type;
    }
    // Skips the space after the last number. If no name follows, or the numbers broke off early,
    // the current rule set stays; a name too long for the field is cut.
    if (std::getline(words >> std::ws, ruleSet)) std::snprintf(settings.ruleSet, sizeof settings.ruleSet, "%s", ruleSet.c_str());
}

void noteChoiceInModel() {  // before the run, which commits
    std::string before;
    models().GetAttribute(project, choiceAttribute, before);
    // Writes only on a change. Back at the usual choice the text is empty and replaces the one
    // stored before.
    if (const std::string now = choiceAsText(); now != before) models().SetAttribute(project, choiceAttribute, now);
}

void handOverNames() { models().SetCurrentRuleSets(settings.defaultsGroup, settings.ruleSet); }

void fillRootMenu(const char* field, int kind, char (&current)[81]) {
    const std::vector<std::string> names = diaGetRuleRootNames(kind);
    diaSetOptionMenuTexts(field, names);
    // A name that still exists is kept and nothing is handed over. Otherwise the first name, or an
    // empty one, goes into the record, the field and the model library alike.
    if (*current && std::ranges::count(names, std::string_view(current))) return;  // else it was renamed or deleted, or is another model's
    std::snprintf(current, sizeof current, "%s", names.empty() ? "" : names[0].c_str());
    diaSetFieldValue(field, current);
    handOverNames();
}

void fillRootMenus() {
    fillRootMenu("optConnectionTypeRoot", autoJointConnections, settings.ruleSet);
    fillRootMenu("optParametersRoot", autoJointDefaults, settings.defaultsGroup);
}

int diaACDisplayConnectionBrowserCB(const char* dialog, const char*, const char* typeField) {
    if (!dialog || !typeField) return -1;
    // Both are noted before the picker opens, as diaACConnectionPicked needs them to find its way
    // back.
    pickingDialog = dialog;
    pickingField = typeField;
    return diaOpenComponentCatalogPicker("ACConnectionBrowserCB") ? 0 : -1;
}

}  // namespace

DA_RECORD(dia_autoconnection_t);
DA_DIALOG(diaAutoConnection, fields);
DA_CALLBACK(diaACDisplayConnectionBrowserCB);

// Gives the record itself and not a copy, so a change by the caller counts in the next run.
dia_autoconnection_t& diaAutoConnectionSettings() { return settings; }

std::string diaAutoConnectionCurrentRuleSetName() { return models().IsRuleSetUsed() ? settings.ruleSet : ""; }

int diaAutoConnectionCB() {
    model::AutoSettings_s run;
    std::ranges::copy(settings.type, run.type);
    std::ranges::copy(settings.parameters, run.parameters);
    models().SetAutoSettings(run);
    handOverNames();  // the user may have chosen others since the menus were filled
    noteChoiceInModel();
    // The order within this line matters: the switch is turned on and its former state kept before
    // the connecting starts. The next line restores that state, so a switch that was already on
    // stays on.
    const int before = models().SwitchAutoConnection(1), made = jointAutoConnectSelection();
    models().SwitchAutoConnection(before);
    return made;
}
DA_CALLBACK(diaAutoConnectionCB);

int diaShowAutoConnectionDialog() {
    const bool wasOpen = diaIsDialogDisplayed(dialogName);
    // If the dialog is already open, its fields may hold newer choices than the record, so they
    // are read first.
    if (const diaCurrentDialogScope_c scope{dialogName}) diaGetFieldValues();  // choices that were not yet used
    // The display call is given the record itself, so the choices are held here and put back after
    // it.
    const dia_autoconnection_t kept = settings;
    kit_dau_setdlgminmaxbutton(1);
    // The button setting is switched on just for this call and off again before the result is
    // looked at, so a failure doesn't leave it on.
    const bool isShown = kit_dad_displaydialog(dialogName, dialogName, &settings) == FNK_ERROR_OK;
    kit_dau_setdlgminmaxbutton(0);
    if (!isShown) return 0;
    settings = kept;
    // Menus are filled only on opening, and before the values are set, so that each value finds
    // its entry.
    if (!wasOpen) {
        fillFramings();
        fillRootMenus();
    }
    diaSetFieldValues();
    return 1;
}

void diaACConnectionPicked(int component) {
    const diaCurrentDialogScope_c scope{pickingDialog.c_str()};
    // If the dialog that asked has gone, the scope is false and the pick is dropped. A field that
    // isn't one of the six type fields changes nothing either.
    for (int index = 0; scope && index < framings; ++index) {
        if (pickingField != fieldOf("optConnectionType", index)) continue;
        settings.offered[index] = settings.type[index] = component;
        // The menu must offer the new component before the field is set to it.
        fillTypeMenu(index);
        diaSetFieldValue(pickingField.c_str(), &component);
    }
}

void diaRefreshAutoConnectionMenus() {
    if (const diaCurrentDialogScope_c scope{dialogName}) fillRootMenus();
}

void diaLoadRulesOfModel() {
    // Comes before the menus are refreshed, since these check the rule set's name against the
    // rules just loaded and replace it if it isn't there.
    takeChoiceOfModel();
    autoJointRuleData().Reload();
    diaRefreshAutoConnectionMenus();
    diaShowRulesOfModel();
}

// Clearing the flag lets the next model's stored choice be read. Types and offers above
// autoJointCustom, such as 1000000003, go back to their defaults; the other choices carry over.
[[maybe_unused]] static const bool areForgotten = diaForgetWithModel([] {  // the numbers of custom components mean others in the next one
    hasTakenChoice = false;
    const dia_autoconnection_t usual;
    for (int index = 0; index < framings; ++index)
        for (const auto list : {&dia_autoconnection_t::type, &dia_autoconnection_t::offered})
            if ((settings.*list)[index] > autoJointCustom) (settings.*list)[index] = (usual.*list)[index];
});
