/*
 * Keeps the numbering settings, runs their dialog and turns them into the record that numbering
 * works with. The fields are written into m3_options, while a second copy holds what was last
 * applied, for Cancel. All settings but a few personal ones are also stored in the model as text;
 * before they are used, that text is compared with the one seen last and read again if it differs.
 * The series for family numbering are edited in a list of their own and reach the model only with
 * Apply or OK. An apply stores the rules first, then the series that have changed.
 */
#include "dialogs/numbering/numbering_settings.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <iomanip>
#include <optional>
#include <sstream>
#include <string>
#include <vector>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_dstring.h"
#include "corpa/model/shared_marks.h"
#include "corpa/store/store.h"
#include "dialogs/attributes/attribute_sets.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/numbering/numbering_attributes.h"
#include "model/numbering/numbering_results.h"

// The settings as edited, which may be ahead of the applied ones while the dialog is open.
m3_options_t m3_options;

namespace {

// One list for both tables below, so that a setting added here reaches the dialog, the files and
// the rules in the model together. Each name must be a member of m3_options_t and also the name of
// its dialog field.
#define NUMBERING_VALUES(X)                                                                                                              \
    X(get_menu), X(saveas_file), X(m3_tolerance), X(m3_tolerance_1), X(m3_tolerance_2), X(m3_tolerance_3), X(m3_renumber_all),           \
        X(m3_modified_options_om), X(m3_use_old_numbers), X(m3_holes), X(m3_profile_name), X(m3_new_options_om), X(m3_beam_orientation), \
        X(m3_column_orientation), X(m3_use_std_parts), X(m3_save_numbering_save), X(m3_automatic_cloning), X(checkbutton_3664),          \
        X(checkbutton_3664_1), X(checkbutton_3664_2), X(checkbutton_3664_3), X(m3_SortBy1), X(m3_SortBy2), X(m3_SortBy3),                \
        X(m3_SortByUDA1), X(m3_SortByUDA2), X(m3_SortByUDA3), X(radiobox_11900), X(radiobox), X(radiobox_1)
#define IN_DIALOG(name) DA_FIELD(m3_options_t, #name, name)
#define IN_FILE(name) GR_FIELD(m3_options_t, name)
constexpr da_field_t dialogFields[] = {NUMBERING_VALUES(IN_DIALOG), {}};
// Has no empty entry at its end, unlike the table for the dialog, because the code here walks and
// searches it as a range.
constexpr gr_resource_field_t fileFields[] = {NUMBERING_VALUES(IN_FILE)};

m3_options_t applied;  // what Cancel goes back to: every other button of the dialog writes its fields into m3_options

// --- The rules are the model's: whoever opens it, and all who share it, number by the same ones.

constexpr int project = 7;

// These names are skipped when the text is written and when it is read, so a change to them alone
// stores nothing in the model.
bool isOfUser(std::string_view name) {  // what is asked for once, and how the user works
    return name == "get_menu" || name == "saveas_file" || name == "m3_renumber_all" || name == "m3_save_numbering_save";
}

// Writes one line per setting, its name, a blank and its value, such as "m3_holes 1". Equal texts
// mean equal rules, which is how the rest of the code compares them.
std::string rulesOf(m3_options_t options) {
    std::ostringstream text;
    // 17 digits bring a double back exactly when the text is read; with fewer, a rule could come
    // back slightly changed.
    text << std::setprecision(17);
    for (const gr_resource_field_t& field : fileFields) {
        if (isOfUser(field.name)) continue;
        // The table gives the place of the value in the record as an offset, and the type name
        // says how to read it there.
        const void* const value = reinterpret_cast<const char*>(&options) + field.offset;
        text << field.name << ' ';
        if (field.type == "int") text << *static_cast<const int*>(value);
        if (field.type == "double") text << *static_cast<const double*>(value);
        if (field.type == "str") text << static_cast<const char*>(value);
        text << '\n';
    }
    return text.str();
}

// The reverse of rulesOf. Settings that the text does not mention keep their values in options.
void takeRules(const std::string& text, m3_options_t& options) {
    std::istringstream lines(text);
    // ignore() skips just the one blank after the name and getline takes the rest, so a text value
    // may be empty or have blanks in it.
    for (std::string name, value; lines >> name && lines.ignore() && std::getline(lines, value);) {
        const auto field = std::ranges::find(fileFields, std::string_view(name), &gr_resource_field_t::name);
        // Names that the table does not know are passed over, so a text with other settings in it
        // can still be read.
        if (field == std::end(fileFields) || isOfUser(name)) continue;
        void* const place = reinterpret_cast<char*>(&options) + field->offset;
        if (field->type == "int") *static_cast<int*>(place) = std::atoi(value.c_str());
        if (field->type == "double") *static_cast<double*>(place) = std::strtod(value.c_str(), nullptr);
        if (field->type == "str") tool_strncpy_safe(static_cast<char*>(place), value.c_str(), field->size);
    }
}

// The text of the rules last read or stored. As long as the model holds the same, followModel
// leaves the settings alone, and with them what the user has changed but not applied.
std::string taken;  // from the model

void followModel() {  // a colleague or an undo may have changed them
    std::string rules;
    if (!models().GetAttribute(project, model::numberingRules, rules) || rules == taken) return;
    takeRules(rules, m3_options);
    // The applied copy follows too; otherwise Cancel would bring back rules that the model no
    // longer has.
    takeRules(rules, applied);
    taken = rules;
}

// Remembering the text here keeps followModel from reading back what was just written. The commit
// is up to the caller.
void storeRules() {
    taken = rulesOf(m3_options);
    models().SetAttribute(project, model::numberingRules, taken);
}

constexpr char dialogName[] = "m3_dialog", familyList[] = "list_5188", addDialog[] = "m3AddSerieDialog", addList[] = "list_4695";

// --- Family numbering: the series of the model, until they are applied. Their index is their key in both lists.

std::vector<model::Series_s> series;

// The place in this array is the number of the bit: "MaterialButton" at index 3 stands for 1 << 3
// = 8. The flags are stored with the series, so a new button belongs at the end.
constexpr std::array comparisonButtons = {  // one bit each of Series_s::flags
    "MainPartProfileButton",
    "SecondaryPartsButton",
    "ChamfersButton",
    "MaterialButton",
    "OverallLengthButton",
    "CutsAndAddedMaterialButton",
    "NameButton",
    "SurfaceFinishButton",
    "TileSurfacesButton",
    "SurfaceMixButton",
    "ReinforcementBarsButton",
    "ReinforcementMeshButton",
    "PreStressStrandsButton",
    "EmbedObjectsButton"};

// Null unless exactly one item is selected and its key is a valid index. The pointer goes into the
// vector, so it must not be kept across anything that adds series.
model::Series_s* selectedIn(const char* list) {
    const std::vector<int> keys = diaListGetSelectedItemVector(list);
    return keys.size() == 1 && keys[0] >= 0 && keys[0] < std::ssize(series) ? &series[keys[0]] : nullptr;
}

// A series takes part when at least one flag is set, so each belongs to exactly one of the two
// lists. Sorting moves the items, but their keys still lead to the right series.
void fillList(const char* list, bool takesPart) {
    kit_dad_listclearitems(list);
    for (int index = 0; index < std::ssize(series); ++index)
        if (const char* name = series[index].name.c_str(); (series[index].flags != 0) == takesPart)
            kit_dad_listinsertitems(list, &name, &index, 1, 0);
    kit_dad_listsort(list);
}

int diaNumberingListSelectedCB() {
    const model::Series_s* selected = selectedIn(familyList);
    // Flags of 9 switch on the buttons at 0 and 3. Without a selected series all buttons are off
    // and disabled.
    for (size_t bit = 0; bit < comparisonButtons.size(); ++bit) {
        diaFieldSetAttribute0(comparisonButtons[bit], selected);
        diaFieldSetInt(comparisonButtons[bit], selected && selected->flags >> bit & 1);
    }
    return 0;
}

// The selected series must be an element of the vector, as its key is worked out from its address.
// The scope makes the main dialog current, also when the call comes from the add dialog.
void showFamilies(const model::Series_s* selected) {  // or the first one
    const diaCurrentDialogScope_c scope(dialogName);
    fillList(familyList, true);
    if (const int key = selected ? static_cast<int>(selected - series.data()) : 0; selected)
        kit_dad_listselectitems(familyList, &key, 1);
    else
        kit_dad_listselectpos(familyList, 1, 1);
    diaNumberingListSelectedCB();
}

int diaNumberingSetupFamilyOptionsCB(const char*, const char* button) {
    model::Series_s* selected = selectedIn(familyList);
    const auto found = std::ranges::find(comparisonButtons, std::string_view(button ? button : ""));
    if (!selected || found == comparisonButtons.end()) return 0;
    const unsigned bit = 1u << (found - comparisonButtons.begin());
    // Changes only the local copy. When the last bit goes, the flags are 0 and the series counts
    // as not taking part the next time the lists are filled.
    selected->flags = diaIsCheckBoxOn(button) ? selected->flags | bit : selected->flags & ~bit;
    return 0;
}

int diaOpenAddSerieDialogCB() {
    std::vector<model::Series_s> now;  // the model may have more by now; what the user has chosen so far stays
    models().GetSeries(now);
    // Matched by name. New ones are added at the end, so the keys already in the family list still
    // fit.
    for (model::Series_s& one : now)
        if (std::ranges::find(series, one.name, &model::Series_s::name) == series.end()) series.push_back(std::move(one));
    if (diaShowKitDialog(addDialog, addDialog, nullptr)) fillList(addList, false);
    return 0;
}

int diaAddSelectedSerieToFamilyNumbering() {
    model::Series_s* added = selectedIn(addList);
    if (!added) return 0;
    added->flags = 1;  // by the profile of the main part
    // Filled again because the series now has a flag and must leave this list; showFamilies then
    // shows it, selected, in the other.
    fillList(addList, false);
    showFamilies(added);
    return 0;
}

int diaRemoveSerieFromFamilyNumberingCB() {
    if (model::Series_s* removed = selectedIn(familyList)) {
        // No flags means no part in family numbering; the series itself remains and is offered
        // again by the add dialog.
        removed->flags = 0;
        showFamilies(nullptr);
    }
    return 0;
}

// --- Sorting

int diaNumberingSortByCB(const char*, const char* keyField, const char* suffix) {
    constexpr int byPartAttribute = 4, byAssemblyAttribute = 5;
    // The suffix ties a sort key to its attribute menu: "2" gives "m3_SortByUDA2".
    const DString_c menu = DString_c("m3_SortByUDA") + suffix;
    int key = 0;
    diaFieldGetValue(keyField, &key);
    const bool isByAttribute = key == byPartAttribute || key == byAssemblyAttribute;
    diaFieldSetAttribute1(menu, isByAttribute);
    // Key 4 offers the attributes of parts, key 5 those of assemblies. For other keys the menu is
    // only disabled and keeps its texts.
    if (isByAttribute) diaSetOptionMenuTexts(menu.String(), numGetNumberingAttributes(key == byPartAttribute ? DB_PART : DB_ASSEMBLY));
    return 0;
}

// Needed after the fields have been filled from a file or from the record, since the state of each
// attribute menu depends on its sort key.
void showSortKeys() {
    for (const char* suffix : {"1", "2", "3"}) diaNumberingSortByCB(dialogName, DString_c("m3_SortBy") + suffix, suffix);
}

// --- The buttons

int diaLoadNumberingAttrCB(const char* dialog) {
    dia_load_attr_value_cb(dialog);
    showSortKeys();
    return 0;
}

// Codes other than these three bring no message.
void showReadError(int code) {
    if (code == numbering::LOCKED) msgShowMessage1Dialog("dialog_err", "database_locked", {}, msgError);
    if (code == numbering::READ_ERROR) msgShowMessage1Dialog("dialog_err", "read_database2_error", {}, msgError);
    if (code == numbering::WRITE_ERROR) msgShowMessage1Dialog("dialog_err", "write_database2_error", {}, msgError);
}

// Compares with what the model holds now and stores only series whose flags differ. One that the
// model no longer has is skipped. True also when there was nothing to store.
bool storeSeries() {
    std::vector<model::Series_s> stored, changed;
    models().GetSeries(stored);
    for (const model::Series_s& one : series)
        if (const auto found = std::ranges::find(stored, one.name, &model::Series_s::name);
            found != stored.end() && found->flags != one.flags)
            changed.push_back(one);
    if (changed.empty()) return true;  // no step to undo, nothing to save
    unsigned flags = 0;
    const int result = models().StoreSeries(changed, nullptr, numMayUpgradeDatabase(), flags);
    // Two reports: the result tells why storing failed, and the flags tell of errors in writing.
    if (result != 1) {
        showReadError(result);
        numShowWriteErrors(flags);
    }
    return result == 1;
}

void apply() {
    // Compared before applied is overwritten, or the two would always be equal. If only personal
    // settings differ, they are applied without a change to the model.
    const bool areOthers = rulesOf(m3_options) != rulesOf(applied);
    applied = m3_options;
    if (!areOthers) return;
    storeRules();
    models().CommitChanges();
}

int diaNumberingSetupApplyCB() {
    apply();
    // A failure has already been shown by storeSeries; the choices stay in series and can be
    // applied again.
    storeSeries();
    return 0;
}

int diaNumberingSetupCancelCB() {
    // Undoes whatever the fields and other buttons have written since the last apply. The chosen
    // series are thrown away with it.
    m3_options = applied;
    series.clear();
    diaDeleteKitDialog(addDialog);
    return 0;
}

int diaNumberingSetupOkCB() {
    apply();
    // After apply() both copies are equal, so the cancel function serves only to clean up here. A
    // failed store gives 1 and keeps the series as the user chose them.
    return storeSeries() ? diaNumberingSetupCancelCB() : 1;
}

}  // namespace

gr_resource_t diaNumberingSettingsLayout() { return {"m3_options_t", fileFields}; }
DA_RECORD(m3_options_t);
DA_DIALOG(m3_dialog, dialogFields);

int dia_open_numbering_settings() {
    if (models().GetPrivilege(901, "PartnumbersOptions") != 4) {
        msgShowWarningDialog("insufficient_privileges_for_numbering_settings", "dialog_err", "insufficient_privileges");
        return 0;
    }
    // Opens the access to the series, which EndSeries closes below. If it can't begin, the return
    // comes before that, so that there is no end without a beginning.
    if (const int result = models().BeginSeries(nullptr, numMayUpgradeDatabase()); result != 1) {
        showReadError(result);
        return 0;
    }
    // For a dialog already on screen, the applied copy must not be replaced: Cancel would then go
    // back to values that were never applied.
    if (!diaIsDialogDisplayed(dialogName)) {
        followModel();
        applied = m3_options;
    }
    if (diaShowKitDialog(dialogName, dialogName, &m3_options)) {
        FillAttributeFileOptionMenu("get_menu", ".num");
        models().GetSeries(series);
        // The add dialog is closed because series has just been loaded anew, and the keys in its
        // list were indexes into the old one.
        diaDeleteKitDialog(addDialog);
        showFamilies(nullptr);
        diaSetFieldValues();
        showSortKeys();
    }
    numShowWriteErrors(models().EndSeries());
    return 0;
}

void dia_get_numbering_settings(numbering::Settings_s& settings) {
    // Called first so that numbering uses the rules the model has now, even if the dialog was
    // never opened.
    followModel();
    // A tolerance of 2 goes out as 2.01, and one of 0 as 0.01.
    constexpr double margin = 0.01;  // so that a difference of just the tolerance is none
    const m3_options_t& o = m3_options;
    const int state = models().GetNumberingState();
    // The menu for modified objects gives two values: 0 compares and keeps, 2 only keeps, and
    // anything else does neither. Renumbering all passes 0 in place of the state. The free
    // attributes are left empty for the caller to fill. The initializers must stand in the order
    // in which the members are declared.
    settings = {.state = state,
                .renumber = o.m3_renumber_all ? 0 : state,
                .compareModified = o.m3_modified_options_om == 0,
                .compareNew = o.m3_new_options_om == 0,
                .keepModified = o.m3_modified_options_om == 0 || o.m3_modified_options_om == 2,
                .useOldNumbers = o.m3_use_old_numbers,
                .holes = o.m3_holes,
                .checks = {o.checkbutton_3664, o.checkbutton_3664_1, o.checkbutton_3664_2},
                .profileName = o.m3_profile_name,
                .check4 = o.checkbutton_3664_3 != 0,
                .beamOrientation = o.m3_beam_orientation != 0,
                .columnOrientation = o.m3_column_orientation != 0,
                .tolerance = o.m3_tolerance + margin,
                .tolerance1 = o.m3_tolerance_1 + margin,
                .tolerance2 = o.m3_tolerance_2 + margin,
                .tolerance3 = o.m3_tolerance_3 + margin,
                .smallTolerance = margin,
                .byConfiguration = optOptions_c::Get().GetBool("QZ_USE_CONFIGURATION_SPECIFIC_ASSEMBLY_NUMBERING"),
                .useStandardParts = o.m3_use_std_parts != 0,
                .saveBefore = dia_numbering_save_on(),
                .saveAfter = dia_numbering_save_on(),
                .automaticCloning = o.m3_automatic_cloning,
                .sortKeys = {o.m3_SortBy1, o.m3_SortBy2, o.m3_SortBy3},
                .sortAttributes = {o.m3_SortByUDA1, o.m3_SortByUDA2, o.m3_SortByUDA3},
                .sortOrder = {o.radiobox_11900, o.radiobox, o.radiobox_1},
                .freeAttributes = {}};
}

void dia_load_numbering_rules() {
    // With nothing remembered, the rules are read even if the text is the same as before. A model
    // without rules leaves the settings as they are.
    taken.clear();
    followModel();
}

std::string dia_numbering_rules() {
    followModel();
    return rulesOf(m3_options);
}

// Puts the settings in use into the model, unless it already has the same ones.
void dia_keep_numbering_rules() {
    std::string rules;
    if (models().GetAttribute(project, model::numberingRules, rules) && rules == rulesOf(m3_options)) return;
    model::store::Journal_c& journal = model::store::Db().Journal();
    // Lives to the end of the function, so it covers the storing below. With changes already open
    // it stays empty, and the rules become part of that step.
    std::optional<model::store::UnloggedScope_c> apart;
    if (!journal.HasOpenChanges()) apart.emplace(journal);  // a run that gave no number is no step to undo
    storeRules();
}

bool dia_numbering_save_on() { return m3_options.m3_save_numbering_save != 0; }

DA_CALLBACK(diaLoadNumberingAttrCB);
DA_CALLBACK(diaNumberingSortByCB);
DA_CALLBACK(diaNumberingListSelectedCB);
DA_CALLBACK(diaNumberingSetupFamilyOptionsCB);
DA_CALLBACK(diaOpenAddSerieDialogCB);
DA_CALLBACK(diaAddSelectedSerieToFamilyNumbering);
DA_CALLBACK(diaRemoveSerieFromFamilyNumberingCB);
DA_CALLBACK(diaNumberingSetupApplyCB);
DA_CALLBACK(diaNumberingSetupOkCB);
DA_CALLBACK(diaNumberingSetupCancelCB);
