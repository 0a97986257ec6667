/*
 * Runs the dialog of bolt assemblies and the smaller one that sets an additional distance for the
 * bolts of a standard. Each dialog has one record here that its fields are read into and written
 * from, so callbacks read the fields first, change the record and the menus, then write the fields
 * back. Inserting, updating and deleting go straight to the catalog; afterwards the list is filled
 * again and the other dialogs are told, which also notes the table as unsaved. Closing the
 * assembly dialog asks where to save. The refresh functions do nothing while their dialog is
 * closed.
 */
#include <algorithm>
#include <set>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "catalogs/bolts/bolt_catalog.h"
#include "catalogs/bolts/bolt_dialogs.h"
#include "catalogs/components/entries_in_use.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/parts/bolt_attributes.h"
#include "dialogs/parts/bolt_fields.h"
#include "fundora/conversion.h"
#include "fundora/text.h"

using catalogs::Assembly_s;
using catalogs::BoltCatalog_i;

struct scdb_ass_dialog_t {
    char filter_string[26] = "*";
    Assembly_s row;
};

struct scdb_add_dist_dialog_t {
    char screw_din_om[81] = "", screw_diam_om[21] = "";
    int32_t add_dist_type = 2, select_diam = 2;  // times the diameter, or a distance; all diameters, or one
    double add_dist = 0;
};

namespace {

// Shared by all callbacks of the assembly dialog. It holds what was last read from the fields, so
// call diaGetFieldValues before relying on it.
scdb_ass_dialog_t shown;
scdb_add_dist_dialog_t distance;

constexpr char distanceDialog[] = "scdb_add_dist_dialog";

// The row is nested in the dialog record, so the offset of a field is that of the row plus that of
// the member within it.
#define ROW_FIELD(field, member) \
    { field, int32_t(offsetof(scdb_ass_dialog_t, row) + offsetof(Assembly_s, member)), sizeof(Assembly_s::member) }
// The empty entry at the end closes the table; loops over it must skip an entry without a name.
constexpr da_field_t fields[] = {DA_FIELD(scdb_ass_dialog_t, "filter_string", filter_string),
                                 ROW_FIELD("ass_din", ass_din),
                                 ROW_FIELD("din", din),
                                 ROW_FIELD("screw_din_om", screw),
                                 ROW_FIELD("nut1_din_om", nut1),
                                 ROW_FIELD("nut2_din_om", nut2),
                                 ROW_FIELD("washer1_din_om", washer1),
                                 ROW_FIELD("washer2_din_om", washer2),
                                 ROW_FIELD("washer3_din_om", washer3),
                                 ROW_FIELD("material", material),
                                 ROW_FIELD("surf_finish", surf_finish),
                                 ROW_FIELD("grade", grade),
                                 ROW_FIELD("short_name", short_name),
                                 ROW_FIELD("prod_grade", prod_grade),
                                 {}};
constexpr da_field_t distanceFields[] = {
    DA_FIELD(scdb_add_dist_dialog_t, "screw_din_om", screw_din_om),   DA_FIELD(scdb_add_dist_dialog_t, "screw_diam_om", screw_diam_om),
    DA_FIELD(scdb_add_dist_dialog_t, "add_dist_type", add_dist_type), DA_FIELD(scdb_add_dist_dialog_t, "select_diam", select_diam),
    DA_FIELD(scdb_add_dist_dialog_t, "add_dist", add_dist),           {}};

// Labels and values belong together by position and must be equally many, as the count is taken
// from the labels. The pointers lead into the callers' strings, which have to live until the call
// returns.
void setMenu(const char* menu, const std::vector<std::string>& labels, const std::vector<std::string>& values) {
    std::vector<const char*> texts[2];
    for (const std::string& label : labels) texts[0].push_back(label.c_str());
    for (const std::string& value : values) texts[1].push_back(value.c_str());
    diaSetOptionMenuStrings(menu, texts[0].data(), texts[1].data(), int(labels.size()));
}

// What the assembly has stands in the menu even when the catalog has lost it: the next update must not choose another one.
void fillMenu(const char* menu, std::vector<std::string> standards, bool mayBeNone, const std::string& chosen) {
    if (!chosen.empty() && !std::ranges::count(standards, chosen)) standards.push_back(chosen);
    std::vector<std::string> labels = standards;
    if (mayBeNone) {
        // Both lists get the entry at the front, so that they stay parallel; an empty value stands
        // for none.
        labels.insert(labels.begin(), diaGetLabelText("albl_None"));
        standards.insert(standards.begin(), "");
    }
    setMenu(menu, labels, standards);
}

void fillMenus() {  // studs have neither nuts nor washers
    const catalogs::StandardLists_s standards = BoltCatalog_i::Get()->GetStandardLists();
    const bool isStud = BoltCatalog_i::Get()->HasNoNutsOrWashers(shown.row.screw);
    const Assembly_s& row = shown.row;
    // Unlike nuts and washers, the bolt has no entry for none: insert and update refuse a row
    // without it.
    fillMenu("screw_din_om", standards.screws, false, row.screw);
    const std::vector<std::string> none, &nuts = isStud ? none : standards.nuts, &washers = isStud ? none : standards.washers;
    for (const auto& [menu, chosen] : {std::pair("nut1_din_om", row.nut1), {"nut2_din_om", row.nut2}}) fillMenu(menu, nuts, true, chosen);
    for (const auto& [menu, chosen] :
         {std::pair("washer1_din_om", row.washer1), {"washer2_din_om", row.washer2}, {"washer3_din_om", row.washer3}})
        fillMenu(menu, washers, true, chosen);
    diaFieldSetAttribute0("add_dist_pb", !isStud);
}

void tellLostStandards(const Assembly_s& row) {
    catalogs::Screw_s screw;
    // The record is both question and answer, so the standard is copied in anew for each one.
    // Asking for the first entry is enough to learn whether the catalog still has any of that
    // standard.
    for (const char* standard : {row.screw, row.nut1, row.nut2, row.washer1, row.washer2, row.washer3})
        if (tools::CopyUtf8(screw.standard, standard); *standard && !BoltCatalog_i::Get()->GetScrewOfStandard(screw, 1))
            msgShowPromptText("scdb", "ass_not_fnd", standard);
}

// Reads the row anew from the catalog and shows it; an unknown or empty name clears the fields.
// The menus are filled before the values are set, so that each value already has its entry.
void show(const std::string& name) {
    diaGetFieldValues();  // the filter stays as it is typed
    Assembly_s found;
    shown.row = BoltCatalog_i::Get()->GetAssembly(found, name, false) == 1 ? found : Assembly_s();
    fillMenus();
    diaSetFieldValues();
    tellLostStandards(shown.row);
}

// --- Callbacks

int scdb_asslistCB() {
    const auto names = scdb_selected_names();
    // With several selected the first is shown, but one set of fields can update only one
    // assembly.
    diaFieldSetAttribute0("update", names.size() == 1);
    if (!names.empty()) show(names[0]);
    return 0;
}

int scdb_select_assCB() {
    scdb_refresh_ass_list();
    return 0;
}

int scdb_ass_screwdin_CB() {
    diaGetFieldValues();
    // Must be emptied before the menus are filled, because fillMenu adds whatever the row still
    // has and would bring the nuts and washers of the former bolt back.
    if (BoltCatalog_i::Get()->HasNoNutsOrWashers(shown.row.screw))
        for (char* standard : {shown.row.nut1, shown.row.nut2, shown.row.washer1, shown.row.washer2, shown.row.washer3}) *standard = '\0';
    fillMenus();
    diaSetFieldValues();
    return 0;
}

int scdb_insert_assCB() {
    diaGetFieldValues();
    // A copy, since the refresh below reads another row into the shared record. The name is handed
    // on, so the new assembly is shown even when the filter leaves it out of the list.
    const Assembly_s row = shown.row;
    if (!*row.ass_din || !*row.screw || !BoltCatalog_i::Get()->InsertAssembly(row)) {
        scdb_refuse("insfail");
        return 0;
    }
    scdb_refresh_ass_list(row.ass_din);
    scdb_catalog_changed(catalogs::AssemblyTable);
    return 0;
}

int scdb_update_assCB() {
    diaGetFieldValues();
    const Assembly_s row = shown.row;
    if (!*row.screw || !BoltCatalog_i::Get()->UpdateRecord(catalogs::AssemblyTable, &row)) {
        scdb_refuse("updfail");
        return 0;
    }
    // Shows what the catalog now has, not what was typed.
    show(row.ass_din);
    scdb_catalog_changed(catalogs::AssemblyTable);
    return 0;
}

int scdb_delete_assCB() {
    // Taken before the refresh, which selects another entry; the names are needed once more at the
    // end.
    const std::vector<std::string> names = scdb_selected_names();
    for (const std::string& name : names) BoltCatalog_i::Get()->DeleteRecord(catalogs::AssemblyTable, name);
    scdb_refresh_ass_list();
    scdb_catalog_changed(catalogs::AssemblyTable);
    std::ranges::for_each(names, catalogTellOfLostBolts);
    return 0;
}

int scdb_ok_assCB() {
    // The distance dialog takes its bolt from this one and closes with it.
    diaDeleteKitDialog(distanceDialog);
    diaDeleteKitDialog(scdb_ass_dialog);
    scdb_request_database_save();
    return 0;
}

// --- Additional distance of all bolts of a standard

int scdb_load_diam_optionmenu_CB() {
    diaFieldGetValue("screw_din_om", distance.screw_din_om);
    // Sorted, and without repeats: a standard with 20 x 50, 20 x 60 and 16 x 40 gives the two
    // entries 16 and 20.
    std::set<float> diameters;
    catalogs::Screw_s screw;
    // Entries of a standard are numbered from 1, and the first number without one ends the loop.
    // The standard is set again each time because the call fills the same record.
    for (int which = 1; tools::CopyUtf8(screw.standard, distance.screw_din_om), BoltCatalog_i::Get()->GetScrewOfStandard(screw, which);
         ++which)
        diameters.insert(screw.diameter);
    std::vector<std::string> labels, values;
    for (const float diameter : diameters) {
        labels.push_back(dia_screw_format_size(diameter));
        // The value is plain text that scdb_update_add_distCB turns back into a number, while the
        // label is only for reading.
        values.push_back(tools::FormatText("%.7g", diameter));
    }
    setMenu("screw_diam_om", labels, values);
    return 0;
}

int scdb_select_diam_rbox_CB() {
    int32_t choice = 0;
    diaFieldGetValue("select_diam", &choice);
    // Choice 1 means all diameters, for which the menu has no use.
    diaFieldSetAttribute0("screw_diam_om", choice != 1);
    return 0;
}

int scdb_add_distCB() {
    if (diaSetCurrentDialog(distanceDialog)) {
        diaRaiseKitDialog(distanceDialog);
        return 0;
    }
    if (!diaShowKitDialog(distanceDialog, distanceDialog, &distance)) return 0;
    fillMenu("screw_din_om", BoltCatalog_i::Get()->GetStandardLists().screws, false, {});
    diaFieldSetString("screw_din_om", shown.row.screw);
    // The diameters depend on the standard just set and the menu's state on the choice kept in the
    // record, so both callbacks are run once at the start, in this order.
    scdb_load_diam_optionmenu_CB();
    scdb_select_diam_rbox_CB();
    if (conversion::get_use_imperial_units_input()) diaFieldSetAttribute0("add_dist_type", false);
    return 0;
}

int scdb_update_add_distCB() {
    const diaCurrentDialogScope_c scope{distanceDialog};
    if (!scope || !diaGetFieldValues()) return 0;
    const bool isForAll = distance.select_diam == 1;
    // The catalog gets a lowest and a highest diameter: 0 to 10000 for all, 20 to 20 for the text
    // "20". Text that is no number gives -1 to -1, a range without bolts.
    const double diameter = isForAll ? 0 : tools::ReadNumber(distance.screw_diam_om).value_or(-1);
    int updated = 0, failed = 0;
    BoltCatalog_i::Get()->SetAdditionalDistance(distance.screw_din_om, diameter, isForAll ? 10000 : diameter, distance.add_dist_type,
                                                distance.add_dist, updated, failed);
    // Some bolts may fail while others are updated; the refusal is told, and the dialogs are still
    // refreshed for the rest.
    if (failed) scdb_refuse("updfail");
    if (!updated) return 0;
    // Has to be open first, as refreshing the list does nothing while the dialog is closed.
    if (!diaIsDialogDisplayed(scdb_screw_dialog)) scdb_display_screw_dialog("edit");
    scdb_refresh_screw_list();
    scdb_catalog_changed(catalogs::ScrewTable);
    return 0;
}

}  // namespace

DA_RECORD(scdb_ass_dialog_t);
DA_RECORD(scdb_add_dist_dialog_t);
DA_DIALOG(scdb_ass_dialog, fields);
DA_DIALOG(scdb_add_dist_dialog, distanceFields);

void scdb_display_ass_dialog(const char* mode) {
    if (!diaShowKitDialog(scdb_ass_dialog, scdb_ass_dialog, &shown)) return;
    // Comes before the attributes are set: filling the menus switches the distance button by the
    // kind of bolt, which the last line has to overrule when nothing may be edited.
    scdb_refresh_ass_list();
    const bool isEdited = mode && std::string_view(mode) == "edit";
    for (const da_field_t& field : fields)
        if (field.name && std::string_view(field.name) != "filter_string") diaFieldSetAttribute0(field.name, isEdited);
    for (const char* button : {"update", "insert", "delete"}) diaFieldSetAttribute0(button, isEdited);
    if (!isEdited) diaFieldSetAttribute0("add_dist_pb", false);
}

void scdb_refresh_ass_list(const std::string& selected) {
    const diaCurrentDialogScope_c scope{scdb_ass_dialog};
    if (!scope) return;
    diaGetFieldValues();
    std::vector<std::string> names;
    // A negative answer leaves list and fields as they were. Otherwise the name that the list
    // settled on is shown, and an empty one clears the fields.
    if (BoltCatalog_i::Get()->FindAssemblies(names, shown.filter_string, scdb_feedback()) >= 0) show(scdb_fill_list(names, selected));
}

void scdb_refresh_ass_dialog_menus() {
    const diaCurrentDialogScope_c scope{scdb_ass_dialog};
    if (!scope) return;
    // Keeps what the user has typed but not yet stored, which writing the fields back would
    // otherwise replace with older values.
    diaGetFieldValues();
    fillMenus();
    diaSetFieldValues();
}

void scdb_refresh_bolt_properties_dialog() {
    const diaCurrentDialogScope_c scope{diaBoltDialog};
    if (!scope) return;
    // Read before the menu is filled and written afterwards, so that the choice in the open dialog
    // outlasts the new list.
    const dia_screw_attr_t values = dia_screw_read_fields();
    dia_screw_fill_standard_menu();
    dia_screw_write_fields(values);
}

DA_CALLBACK(scdb_asslistCB);
DA_CALLBACK(scdb_select_assCB);
DA_CALLBACK(scdb_ass_screwdin_CB);
DA_CALLBACK(scdb_insert_assCB);
DA_CALLBACK(scdb_update_assCB);
DA_CALLBACK(scdb_delete_assCB);
DA_CALLBACK(scdb_ok_assCB);
DA_CALLBACK(scdb_add_distCB);
DA_CALLBACK(scdb_load_diam_optionmenu_CB);
DA_CALLBACK(scdb_select_diam_rbox_CB);
DA_CALLBACK(scdb_update_add_distCB);
