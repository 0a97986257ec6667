/*
 * Serves a dialog that lists catalogue screws by two filters and lets them be inserted, changed
 * and deleted. One shared record, shown, stands between dialog and catalogue: readFields pulls the
 * typed values into it and builds a Screw_s, while writeFields goes the other way and then
 * relabels the parameters. Callbacks that change the catalogue afterwards bring the list or the
 * fields up to date and announce the change. Because shown holds the values last read,
 * diaGetFieldValues has to run before code relies on a filter or a type that the user may have
 * altered.
 */
#include <algorithm>
#include <array>
#include <cstdint>
#include <initializer_list>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "catalogs/bolts/bolt_catalog.h"
#include "catalogs/bolts/bolt_dialogs.h"
#include "catalogs/components/entries_in_use.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/text.h"

using catalogs::BoltCatalog_i;
using catalogs::Screw_s;

struct scdb_dialog_t {
    char filter_string[41] = "*", din_filter[26] = "*", screwname[41] = "";
    double diam = 0, length = 0;
    char din[26] = "";
    int32_t screwtype_om = -1;
    double weight = 0;
    std::array<double, 6> p{};
};

namespace {

scdb_dialog_t shown;

constexpr int sizeOfNumber = sizeof(double);
// Offset in bytes of the parameter numbered n, counted from 1: with doubles of 8 bytes, place(3)
// is 16 bytes past the start of p.
constexpr int place(int n) { return int(offsetof(scdb_dialog_t, p)) + (n - 1) * sizeOfNumber; }
constexpr da_field_t fields[] = {DA_FIELD(scdb_dialog_t, "filter_string", filter_string),
                                 DA_FIELD(scdb_dialog_t, "din_filter", din_filter),
                                 DA_FIELD(scdb_dialog_t, "screwname", screwname),
                                 DA_FIELD(scdb_dialog_t, "diam", diam),
                                 DA_FIELD(scdb_dialog_t, "length", length),
                                 DA_FIELD(scdb_dialog_t, "din", din),
                                 DA_FIELD(scdb_dialog_t, "screwtype_om", screwtype_om),
                                 DA_FIELD(scdb_dialog_t, "weight", weight),
                                 {"p1", place(1), sizeOfNumber},
                                 {"p2", place(2), sizeOfNumber},
                                 {"p3", place(3), sizeOfNumber},
                                 {"p4", place(4), sizeOfNumber},
                                 {"p5", place(5), sizeOfNumber},
                                 {"p6", place(6), sizeOfNumber},
                                 {}};

// What the six parameters are: for bolts, nuts, washers, special bolts and others. A type has no more than it names here.
// texts: scdb:p10 scdb:p20 scdb:p30 scdb:p40 scdb:p50 scdb:p60 scdb:p11 scdb:p21 scdb:p31 scdb:p42
constexpr const char* labels[5][6] = {{"p10", "p20", "p30", "p40", "p50", "p60"},
                                      {"p11", "p21", "p31", "p40", "p50", nullptr},
                                      {"p11", "p21", "p31", "p42", nullptr, nullptr},
                                      {"p10", nullptr, nullptr, nullptr, "p50", nullptr},
                                      {}};

// Types come in hundreds: 1 to 100 give row 0 of labels, 101 to 200 row 1, and 400 still gives row
// 3. Anything else, such as 0, 401 or the -1 of an empty dialog, gives 4, whose row names no
// parameter.
int classOf(int type) { return type >= 1 && type <= 400 ? (type - 1) / 100 : 4; }

// Goes by shown.screwtype_om, so the record must hold the current type before the call. Type 150
// is of class 1, for instance: p1 to p5 get labels and p6 has its attribute turned off.
void labelParameters() {
    for (int i = 0; i < 6; ++i) {
        const std::string field = "p" + std::to_string(i + 1);
        const char* const key = labels[classOf(shown.screwtype_om)][i];
        diaFieldSetAttribute1(field.c_str(), key != nullptr);
        // The key is its own fallback text. A parameter without a key keeps the label it had.
        if (key) diaFieldSetLabelText(field.c_str(), msgGetTextOrDefault("scdb", key, key).c_str());
    }
}

// A float is good for about seven significant digits, so writing seven and reading them back gives
// the double for the decimal that was meant. Text that can't be read counts as 0.
double widened(float value) { return tools::ReadNumber(tools::FormatText("%.7g", value)).value_or(0); }  // 5.3, not 5.300000190734863

// Leaves the two filters in the record alone. The labels come last because they depend on the type
// stored here.
bool writeFields(const Screw_s& screw) {
    tools::CopyUtf8(shown.screwname, screw.name);
    tools::CopyUtf8(shown.din, screw.standard);
    shown.diam = widened(screw.diameter);
    shown.length = widened(screw.length);
    shown.weight = widened(screw.weight);
    shown.screwtype_om = screw.type;
    const float parameters[] = {screw.p1, screw.p2, screw.p3, screw.p4, screw.p5, screw.p6};
    std::ranges::transform(parameters, shown.p.begin(), widened);
    const bool isDone = diaSetFieldValues();
    labelParameters();
    return isDone;
}

// Narrowing to float is the counterpart of widened: a typed 5.3 becomes the nearest float, which
// widened shows as 5.3 again.
Screw_s readFields() {
    diaGetFieldValues();
    Screw_s screw;
    tools::CopyUtf8(screw.name, shown.screwname);
    tools::CopyUtf8(screw.standard, shown.din);
    screw.diameter = float(shown.diam);
    screw.length = float(shown.length);
    screw.weight = float(shown.weight);
    screw.type = shown.screwtype_om;
    float* const parameters[] = {&screw.p1, &screw.p2, &screw.p3, &screw.p4, &screw.p5, &screw.p6};
    for (int i = 0; i < 6; ++i) *parameters[i] = float(shown.p[i]);
    return screw;
}

void clearFields() {
    Screw_s none;
    // Type -1 falls into class 4, so labelParameters turns off the attribute of all six
    // parameters.
    none.type = -1;
    writeFields(none);
}

// A name that the catalogue can't find clears the fields, so that the screw shown before doesn't
// stay on view.
void show(const std::string& name) {
    Screw_s screw;
    diaGetFieldValues();  // the filters stay as they are typed
    if (BoltCatalog_i::Get()->GetScrew(name, screw))
        writeFields(screw);
    else
        clearFields();
}

// Length and weight may be 0, the diameter may not. The type must lie from 1 to 400, the range
// that has parameter labels.
bool isUsable(const Screw_s& screw) {
    return *screw.name && *screw.standard && classOf(screw.type) < 4 && screw.diameter > 0 && screw.length >= 0 && screw.weight >= 0;
}

// --- Callbacks

int scdb_listCB() {
    const auto names = scdb_selected_names();
    // An update writes one record, so it is offered for exactly one selected name. With several
    // selected the fields show the first; with none they stay as they are.
    diaFieldSetAttribute0("update", names.size() == 1);
    if (!names.empty()) show(names[0]);
    return 0;
}

int scdb_select_screwCB() {
    scdb_refresh_screw_list();
    return 0;
}

int scdb_sctypeCB() {
    // The labels go by the record, so the newly chosen type has to be fetched into it first.
    diaGetFieldValues();
    labelParameters();
    return 0;
}

int scdb_insert_screwCB() {
    const Screw_s screw = readFields();
    // The check comes first, so that an unusable record never gets to the catalogue. Both failures
    // give the same message.
    if (!isUsable(screw) || !BoltCatalog_i::Get()->InsertScrew(screw)) {
        scdb_refuse("insfail");
        return 0;
    }
    scdb_refresh_screw_list(screw.name);
    scdb_catalog_changed(catalogs::ScrewTable);
    return 0;
}

int scdb_update_screwCB() {
    const Screw_s screw = readFields();
    if (!isUsable(screw) || !BoltCatalog_i::Get()->UpdateRecord(catalogs::ScrewTable, &screw)) {
        scdb_refuse("updfail");
        return 0;
    }
    // The list is not refilled here; the record is read back from the catalogue, so the fields
    // show what was stored.
    show(screw.name);
    scdb_catalog_changed(catalogs::ScrewTable);
    return 0;
}

// Bolts whose assembly has lost all its screws, nuts or washers of a standard get another length.
void tellOfLostStandards(std::set<std::string> standards) {
    // Keeps the standards of which no screw is left. If two of three screws of a standard were
    // deleted, the third is still found and the standard drops out of the set.
    std::erase_if(standards, [](const std::string& standard) {
        Screw_s any;
        tools::CopyUtf8(any.standard, standard);
        return BoltCatalog_i::Get()->GetScrewOfStandard(any, 1);
    });
    std::vector<std::string> assemblies;
    // Without a lost standard the list of assemblies stays empty and the loop below does nothing.
    if (!standards.empty()) BoltCatalog_i::Get()->FindAssemblies(assemblies, "", scdb_feedback());
    for (const std::string& name : assemblies)
        if (catalogs::Assembly_s row;
            BoltCatalog_i::Get()->GetAssembly(row, name, false) == 1 &&
            std::ranges::any_of(std::initializer_list<const char*>{row.screw, row.nut1, row.nut2, row.washer1, row.washer2, row.washer3},
                                [&](const char* standard) { return standards.contains(standard); }))
            catalogTellOfLostBolts(name);
}

int scdb_delete_screwCB() {
    std::set<std::string> standards;
    for (const std::string& name : scdb_selected_names()) {
        // The standard has to be read before the record is deleted. Screws that share a standard
        // leave one entry in the set.
        if (Screw_s screw; BoltCatalog_i::Get()->GetScrew(name, screw)) standards.insert(screw.standard);
        BoltCatalog_i::Get()->DeleteRecord(catalogs::ScrewTable, name);
    }
    scdb_refresh_screw_list();
    scdb_catalog_changed(catalogs::ScrewTable);
    // Has to follow the deletions, because it asks the catalogue which standards still have a
    // screw.
    tellOfLostStandards(std::move(standards));
    return 0;
}

int scdb_ok_screwCB() {
    diaDeleteKitDialog(scdb_screw_dialog);
    scdb_request_database_save();
    return 0;
}

}  // namespace

DA_RECORD(scdb_dialog_t);
DA_DIALOG(scdb_dialog, fields);

void scdb_display_screw_dialog(const char* mode) {
    if (!diaShowKitDialog(scdb_screw_dialog, scdb_screw_dialog, &shown)) return;
    // The null test must come first, as a string_view can't be made from a null pointer. The two
    // filters are not among the fields below, so they are the same in either mode.
    const bool isEdited = mode && std::string_view(mode) == "edit";
    for (const char* field :
         {"update", "insert", "delete", "screwname", "din", "diam", "weight", "length", "screwtype_om", "p1", "p2", "p3", "p4", "p5", "p6"})
        diaFieldSetAttribute0(field, isEdited);
    scdb_refresh_screw_list();
}

// Does nothing if the scope can't be had for the screw dialog. A negative result of FindScrews
// leaves the list and the fields untouched, while a search that finds no names still refills the
// list.
void scdb_refresh_screw_list(const std::string& selected) {
    const diaCurrentDialogScope_c scope{scdb_screw_dialog};
    if (!scope) return;
    diaGetFieldValues();
    std::vector<std::string> names;
    if (BoltCatalog_i::Get()->FindScrews(names, shown.filter_string, shown.din_filter, scdb_feedback()) >= 0)
        show(scdb_fill_list(names, selected));
}

DA_CALLBACK(scdb_listCB);
DA_CALLBACK(scdb_select_screwCB);
DA_CALLBACK(scdb_sctypeCB);
DA_CALLBACK(scdb_insert_screwCB);
DA_CALLBACK(scdb_update_screwCB);
DA_CALLBACK(scdb_delete_screwCB);
DA_CALLBACK(scdb_ok_screwCB);
