/*
 * Fills the menus of the bolt dialog from the catalog and keeps its fields in step with each
 * other. The standard decides which sizes there are, and standard and size decide the stud
 * lengths, so menus are filled and chosen in that order both by the callbacks and when a whole set
 * of values is written. The kit moves values between the fields and the one applied record;
 * reading and writing here therefore swap other values into that record for a moment and put the
 * applied ones back. The last size and stud length used with a standard are remembered for when it
 * is chosen again.
 */
#include "dialogs/parts/bolt_fields.h"

#include <algorithm>
#include <map>
#include <utility>

#include "base/attributes/attribute_lists.h"
#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/kit/option_menus.h"
#include "base/kit/tool_fields.h"
#include "base/kit/touched_fields.h"
#include "corpa/objects/bolts.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "indexa/bolts.h"

namespace {

using Fields_t = std::initializer_list<const char*>;

constexpr const char* studLength = "optMnuStudLength";
const Fields_t slottedParts = {"sp_longhole1", "sp_longhole2", "sp_longhole3", "sp_longhole4", "sp_longhole5"};
const Fields_t washersAndNuts = {"sp_wash1", "sp_wash2", "sp_wash3", "sp_nut1", "sp_nut2"};

struct dia_screw_memory_entry_t {
    double size;
    std::string studLength;
};
std::map<std::string, dia_screw_memory_entry_t> remembered;  // the last choice with each standard
// Points into the map above, whose entries don't move when others are added. Null until a
// selection has been remembered for the first time.
const dia_screw_memory_entry_t* lastChoice = nullptr;

// Both kinds of entry of the list become plain bindings of a field to a member. The vector is
// static because the kit gets a bare pointer to it; the partition runs at each call, but being
// stable it changes nothing after the first.
const da_field_t* boundFields() {
    static std::vector<da_field_t> fields = {
#define VALUE(member, field) DA_FIELD(dia_screw_attr_t, field, member),
#define TOGGLE VALUE
#include "dialogs/parts/bolt_attr_fields.inc"
#undef VALUE
#undef TOGGLE
    };
    std::ranges::stable_partition(fields, [](const da_field_t& field) { return field.name != nullptr; });  // the first without ends them
    return fields.data();
}

catalogs::BoltCatalog_i& catalog() { return *catalogs::BoltCatalog_i::Get(); }

int numberOf(const char* field) {
    int32_t number = 0;
    diaGetFieldValue(field, &number);
    return number;
}

std::string chosenStandard() { return diaFieldText("sp_standard"); }
// The text is read against the sizes of the standard that the field has now, so the standard must
// be in place before this is called.
double chosenSize() { return dia_screw_read_size(chosenStandard(), diaFieldText("sp_size").c_str()); }
// A size that the standard lacks gives false before the menu is touched, so the menu keeps its
// choice.
bool chooseSize(double size) {
    return dia_screw_has_size(chosenStandard(), size) && diaSetFieldValue("sp_size", dia_screw_format_size(size).c_str());
}

void allow(Fields_t fields, bool isAllowed) {
    for (const char* field : fields) diaSetFieldAttributeFlag(field, diaFieldSensitive, isAllowed);
}

// --- Menus

void fill(const char* field, const std::vector<std::string>& items) {
    // A menu without items gets a single empty one.
    diaSetOptionMenuTexts(field, items.empty() ? std::vector<std::string>{""} : items);
}

// Values that round to the same text give one item, at the place of the first, and the order is
// otherwise kept.
std::vector<std::string> textsOf(const std::vector<double>& values, std::string (*format)(double)) {
    std::vector<std::string> texts;
    for (const double value : values)
        if (std::string text = format(value); std::ranges::find(texts, text) == texts.end()) texts.push_back(text);
    return texts;
}

}  // namespace

std::vector<std::string> dia_screw_format_size_list(const std::vector<double>& sizes) { return textsOf(sizes, dia_screw_format_size); }

void dia_screw_fill_standard_menu(const std::string& shown) {
    constexpr int boltsAndStuds = 2;
    std::vector<std::string> standards = catalog().GetStandards(boltsAndStuds);
    std::ranges::stable_partition(standards, [](const std::string& name) { return name == diaGetLabelText("albl_Default"); });
    // A standard that the list lacks is added at its end, but only if the catalog has sizes for
    // it; otherwise the menu can't show it and the caller finds that out when choosing it.
    if (std::ranges::find(standards, shown) == standards.end() && !catalog().GetSizes(shown).empty()) standards.push_back(shown);
    fill("sp_standard", standards);
}

void dia_screw_fill_stud_length_menu() {
    fill(studLength, textsOf(catalog().GetLengths(chosenStandard(), chosenSize()), dia_screw_format_value));
}

namespace {

void dia_screw_fill_size_menu() { fill("sp_size", dia_screw_format_size_list(catalog().GetSizes(chosenStandard()))); }

// Overwrites the entry of the standard and makes it the last choice. Any pointer to that entry
// sees the new values from here on.
void dia_screw_remember_selection() { lastChoice = &(remembered[chosenStandard()] = {chosenSize(), diaFieldText(studLength)}); }

// --- Rules

void applySlotRules() {
    // Slot fields need at least one slotted part. An oversize hole has one measure and no
    // direction: with one part ticked and type 1, type and X are open, while direction and Y are
    // not.
    const bool hasSlots = std::ranges::any_of(slottedParts, diaIsCheckBoxOn), isOversize = numberOf("optMnuLongHoleType") == 1;
    diaFieldSetLabelText("sp_longholex", diaGetLabelText(isOversize ? "albl_Oversize_" : "albl_LongholeX_"));
    allow({"optMnuLongHoleType", "chkButLongHoleTypeEnable", "sp_longholex", "sp_longholex_enable"}, hasSlots);
    allow({"optMnuLongHoleDirection", "chkButLongHoleDirectionEnable", "sp_longholey", "sp_longholey_enable"}, hasSlots && !isOversize);
}

void dia_screw_apply_stud_rules() {
    const bool isStud = catalog().IsStudStandard(chosenStandard());
    diaSetFieldAttributeFlag("contStudLength", diaFieldVisible, isStud);
    allow({"sp_thread_in", "sp_thread_in_enable", "sp_extralen", "sp_extralen_enable", "sp_tolerance", "sp_tolerance_enable", "sp_bolt",
           "optMnuLongHoleType", "chkButLongHoleTypeEnable", "optMnuLongHoleDirection", "chkButLongHoleDirectionEnable", "sp_longholex",
           "sp_longholex_enable", "sp_longholey", "sp_longholey_enable"},
          !isStud);
    allow(slottedParts, !isStud);
    allow(washersAndNuts, !isStud);
    // Must come after the calls above, which open the slot fields of any standard that isn't one
    // of studs; the slot rules then close those that don't apply. For studs the tick for holes
    // without bolts is taken away, as its field can't be reached.
    if (isStud)
        diaFieldSetInt("sp_bolt", 0);
    else
        applySlotRules();
}

// --- Callbacks

int dia_sp_load_diam_optionmenu_cb(const char* dialog, const char* field, const char* toggle) {
    dia_screw_apply_stud_rules();
    // Taken before the menu is filled again, so that the same size can be looked for among those
    // of the new standard.
    const double size = chosenSize();
    dia_screw_fill_size_menu();
    const auto found = remembered.find(chosenStandard());
    // The last choice with this very standard, or failing that the last one with any. It must be
    // used up before the selection is remembered below, since that may overwrite the entry it
    // points to.
    const dia_screw_memory_entry_t* earlier = found == remembered.end() ? lastChoice : &found->second;
    if (!chooseSize(size) && earlier) chooseSize(earlier->size);  // else the menu is at its first size
    dia_screw_fill_stud_length_menu();
    if (earlier) diaSetFieldValue(studLength, earlier->studLength.c_str());
    dia_screw_remember_selection();
    return diaEnableOnCB(dialog, field, toggle);
}

int dia_sp_size_optionmenu_cb(const char* dialog, const char* field, const char* toggle) {
    // The lengths on offer depend on the size, so they are renewed before the selection is
    // remembered.
    dia_screw_fill_stud_length_menu();
    dia_screw_remember_selection();
    return diaEnableOnCB(dialog, field, toggle);
}

int diaStudLengthChangedCB(const char* dialog, const char* field, const char* toggle) {
    dia_screw_remember_selection();
    return diaEnableOnCB(dialog, field, toggle);
}

int diaLongHoleCheckBoxCB(const char* dialog, const char* field, const char* toggle) {
    applySlotRules();
    return diaEnableOnCB(dialog, field, toggle);
}

int diaLongHoleTypeOptionMenuCB(const char* dialog, const char* field) {
    return diaLongHoleCheckBoxCB(dialog, field, "chkButLongHoleTypeEnable");
}

int dia_sp_bolt_cb(const char* dialog, const char*, const char* toggle) {
    if (diaIsCheckBoxOn("sp_bolt")) {
        for (const char* item : washersAndNuts) diaFieldSetInt(item, 0);
    } else if (std::ranges::none_of(washersAndNuts, diaIsCheckBoxOn)) {
        // Only when nothing is ticked does the usual set of one washer and one nut come back; a
        // choice made in the meantime stays.
        diaFieldSetInt("sp_wash3", 1);
        diaFieldSetInt("sp_nut1", 1);
    }
    return diaEnableOnCB(dialog, nullptr, toggle);  // with washers and nuts
}

// The kit writes from the bound record, so the values stand in it just for the call. Without
// putting the applied ones back, showing a group would change what new bolts are made from.
void write(const dia_screw_attr_t& values) {
    const dia_screw_attr_t applied = std::exchange(dia_screw_get_attr(), values);
    diaSetFieldValues();
    dia_screw_get_attr() = applied;
}

int dia_sp_all_values_cb() {
    static bool areOn = true;
    dia_screw_attr_t values = dia_screw_read_fields();
    // The state is turned before it is used, so the first press switches all toggles off. It
    // belongs to the button and isn't derived from the toggles as they are.
    dia_screw_set_all_enables(values, areOn = !areOn);
    write(values);
    return 0;
}

}  // namespace

DA_RECORD(dia_screw_attr_t);
DA_DIALOG(screw_attrib, boundFields());
DA_CALLBACK(dia_sp_load_diam_optionmenu_cb);
DA_CALLBACK(dia_sp_size_optionmenu_cb);
DA_CALLBACK(diaStudLengthChangedCB);
DA_CALLBACK(diaLongHoleCheckBoxCB);
DA_CALLBACK(diaLongHoleTypeOptionMenuCB);
DA_CALLBACK(dia_sp_bolt_cb);
DA_CALLBACK(dia_sp_all_values_cb);

bool dia_screw_display_dialog() {
    const bool wasDisplayed = diaIsDialogDisplayed(diaBoltDialog);
    dia_screw_attr_t& applied = dia_screw_get_attr();
    dia_screw_set_all_enables(applied, diaGetDialogEnableState());
    if (!diaShowKitDialog(diaBoltDialog, diaBoltDialog, &applied)) return false;
    dia_screw_write_fields(applied);
    diaNoteShownObject(diaNextObject);
    // The menu of attribute files is filled only when the dialog wasn't on display yet.
    if (!wasDisplayed) FillAttributeFileOptionMenu("get_menu", ".scr");
    return true;
}

dia_screw_attr_t dia_screw_read_fields() {
    const dia_screw_attr_t applied = dia_screw_get_attr();
    diaGetFieldValues();
    // By now the bound record holds what the fields have; the exchange hands that out and restores
    // the applied values in one step.
    return std::exchange(dia_screw_get_attr(), applied);
}

bool dia_screw_write_fields(const dia_screw_attr_t& values) {
    // Writes everything first, then goes through the menus again, since a choice can only be set
    // once its menu has been filled for the standard and size before it.
    write(values);
    dia_screw_fill_standard_menu(values.sp_standard);
    const bool hasStandard = diaSetFieldValue("sp_standard", values.sp_standard);
    dia_screw_apply_stud_rules();
    // The stud rules have just cleared this tick if the standard is one of studs, so the given
    // value is written once more.
    diaFieldSetInt("sp_bolt", values.sp_bolt);
    dia_screw_fill_size_menu();
    const bool hasSize = chooseSize(dia_screw_read_size(values.sp_standard, values.sp_size));
    dia_screw_fill_stud_length_menu();
    // A length that can't be shown counts only with a stud standard. It costs the length its
    // toggle, but doesn't make the result false.
    const bool hasLength = diaSetFieldValue(studLength, values.aStudLength) || !catalog().IsStudStandard(chosenStandard());
    if (!hasStandard) diaFieldSetInt("sp_standard_enable", 0);
    if (!hasSize) diaFieldSetInt("sp_size_enable", 0);
    if (!hasLength) diaFieldSetInt("chkButStudLengthEnable", 0);
    dia_screw_label_distances();
    dia_screw_remember_selection();
    return hasStandard && hasSize;
}

void dia_screw_label_distances() {
    // In a circle the same two fields hold the number of bolts and the diameter, instead of the
    // distances in X and Y.
    const bool isCircle = numberOf("sp_rastertype") == model::objects::BOLTS_IN_CIRCLE;
    diaFieldSetLabelText("sp_distx", diaGetLabelText(isCircle ? "albl_Number_of_bolts_" : "albl_Bolt_dist_X_"));
    diaFieldSetLabelText("sp_disty", diaGetLabelText(isCircle ? "albl_Diameter_" : "albl_Bolt_dist_Y_"));
}
