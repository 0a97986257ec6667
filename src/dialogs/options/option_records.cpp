/*
 * Ties the members of four option records to dialog fields, options and lines of files. Tables
 * made at compile time from the .inc lists hold for each member its names, kind, offset and size,
 * and the rest of the code walks these tables instead of naming members. Reading fills a record
 * from the option registry; writing compares the record with the registry and sets what differs.
 * The analysis code is the exception: records hold its menu index, options the code, so it is
 * converted on both ways.
 */
#include "dialogs/options/option_records.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <vector>

#include "analysis/dialogs/load_modelling.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/options/opt_options.h"
#include "corpa/store/quiet.h"
#include "dialogs/framework/da_dialogs.h"
#include "fundora/misc.h"

namespace {

using Field_t = diaOptionField_s;

// The kind, offset and size are all that the code below knows of a member, so the kind has to fit
// its type: Int and Bool need an int, Double a double, Text and Label a char array. The default
// value and the size given in the lists are not used here.
#define OPTION_ROW(kind, member, field, option) \
    {#member, field, option, Field_t::kind, offsetof(Record_t, member), sizeof(Record_t::member)},
#define OPTION_INT(member, field, option, value) OPTION_ROW(Int, member, field, option)
#define OPTION_BOOL(member, field, option, value) OPTION_ROW(Bool, member, field, option)
#define OPTION_DOUBLE(member, field, option, value) OPTION_ROW(Double, member, field, option)
#define OPTION_TEXT(member, size, field, option, value) OPTION_ROW(Text, member, field, option)
#define OPTION_LABEL(member, size, field, option, value) OPTION_ROW(Label, member, field, option)
// For a type without a list this is a plain int, so that using its table as below doesn't compile.
template <class Record_t>
constexpr int fieldsOf = 0;
// The list is included between the braces, where its lines become rows. OPTION_ROW takes offset
// and size from the name Record_t, so each of these functions declares it for its own record
// first.
template <>
constexpr auto fieldsOf<dia_option_settings_t> = [] {
    using Record_t = dia_option_settings_t;
    return std::to_array<Field_t>({
#include "dialogs/options/general_options.inc"
    });
}();
template <>
constexpr auto fieldsOf<dia_autosave_dialog_t> = [] {
    using Record_t = dia_autosave_dialog_t;
    return std::to_array<Field_t>({
#include "dialogs/options/autosave_options.inc"
    });
}();
template <>
constexpr auto fieldsOf<dia_units_t> = [] {
    using Record_t = dia_units_t;
    return std::to_array<Field_t>({
#include "dialogs/options/unit_options.inc"
    });
}();
template <>
constexpr auto fieldsOf<dia_combination_attributes_t> = [] {
    using Record_t = dia_combination_attributes_t;
    return std::to_array<Field_t>({
#include "dialogs/options/load_options.inc"
    });
}();

// --- For the dialog kit and for files

constexpr size_t fieldCount = fieldsOf<dia_option_settings_t>.size() + fieldsOf<dia_autosave_dialog_t>.size() +
                              fieldsOf<dia_units_t>.size() + fieldsOf<dia_combination_attributes_t>.size();
constexpr auto dialogFields = [] {  // each field's container tells its record; ended by an empty row
    // One row more than there are fields, so an empty one is left at the end even if every field
    // is in the dialog. Fields without a dialog name are left out: of 10 fields with 2 such, 8
    // rows are filled and 3 stay empty.
    std::array<da_field_t, fieldCount + 1> rows{};
    size_t next = 0;
    const auto add = [&](const auto& fields) {
        for (const Field_t& field : fields)
            if (!field.field.empty()) rows[next++] = {field.field.data(), field.offset, field.size};
    };
    add(fieldsOf<dia_option_settings_t>);
    add(fieldsOf<dia_autosave_dialog_t>);
    add(fieldsOf<dia_units_t>);
    add(fieldsOf<dia_combination_attributes_t>);
    return rows;
}();

template <class Record_t>
constexpr auto layoutOf = [] {
    std::array<gr_resource_field_t, fieldsOf<Record_t>.size()> rows{};
    std::ranges::transform(fieldsOf<Record_t>, rows.begin(), [](const Field_t& field) {
        // A Bool is kept as an int in the record and so in the file. The comparison relies on the
        // order of the kinds: Int and Bool come before Double, Text and Label after it.
        const std::string_view type = field.kind < Field_t::Double ? "int" : field.kind == Field_t::Double ? "double" : "str";
        return gr_resource_field_t{type, field.member, field.offset, field.size};
    });
    return rows;
}();

DA_RECORD(dia_option_settings_t);
DA_RECORD(dia_autosave_dialog_t);
DA_RECORD(dia_units_t);
DA_RECORD(dia_combination_attributes_t);
// Only a pointer is handed over, without a count, hence the empty row at the end.
DA_DIALOG(dia_option_settings, dialogFields.data());

// --- Options

optOptions_c& options() { return optOptions_c::Get(); }

// The option of a Label holds the key of a text; the result is the text found for it, cut to leave
// room for the ending zero. A Text comes back uncut, and read and write cut it themselves.
std::string optionText(const Field_t& field) {
    const std::string text = options().GetString(field.option);
    return field.kind == Field_t::Label && !text.empty() ? tools::CutUtf8(diaGetLabelText(text.c_str()), field.size - 1) : text;
}

template <class Record_t>
void read(Record_t& record) {
    for (const Field_t& field : fieldsOf<Record_t>) {
        // A member without an option keeps the value it had in the record.
        if (field.option.empty()) continue;
        char* const place = reinterpret_cast<char*>(&record) + field.offset;
        if (field.kind == Field_t::Int) *reinterpret_cast<int*>(place) = options().GetInt(field.option);
        if (field.kind == Field_t::Bool) *reinterpret_cast<int*>(place) = options().GetBool(field.option);
        if (field.kind == Field_t::Double) *reinterpret_cast<double*>(place) = options().GetDouble(field.option);
        // Cut before it is copied, since snprintf counts bytes and could end in the middle of a
        // UTF-8 character.
        if (field.kind >= Field_t::Text) std::snprintf(place, field.size, "%s", tools::CutUtf8(optionText(field), field.size - 1).c_str());
    }
}

// A label stays one, and a text that is longer than its field stays whole, until the user changes it.
template <class Record_t>
void write(const Record_t& record, bool force) {
    for (const Field_t& field : fieldsOf<Record_t>) {
        // Without force, an option set at the user's level is passed over, so that loading
        // settings for a model doesn't replace the user's choice. With force it is set too.
        const bool isOfUser = options().GetOptionLevel(field.option) == optUser;
        if (field.option.empty() || (!force && isOfUser)) continue;
        const char* const place = reinterpret_cast<const char*>(&record) + field.offset;
        const auto set = [&](auto value, auto now, auto setter) {
            // The value now is formed as read forms it, so an untouched field compares equal. With
            // a field of 20 bytes and an option text of 30, the record holds 19; these equal the
            // cut text, nothing is set and the 30 stay.
            if (value == now) return;
            (options().*setter)(field.option, value);
            // A changed option that isn't the user's has to be saved with the model, so the model
            // counts as unsaved. Writing without force doesn't mark it.
            if (force && !isOfUser) model::store::MarkUnsaved(model::store::Db(model::store::DB_MODEL));
        };
        if (field.kind == Field_t::Int)
            set(*reinterpret_cast<const int*>(place), options().GetInt(field.option), &optOptions_c::SetInt);
        else if (field.kind == Field_t::Bool)
            set(*reinterpret_cast<const int*>(place) != 0, options().GetBool(field.option), &optOptions_c::SetBool);
        else if (field.kind == Field_t::Double)
            set(*reinterpret_cast<const double*>(place), options().GetDouble(field.option), &optOptions_c::SetDouble);
        else
            set(std::string(place), tools::CutUtf8(optionText(field), field.size - 1), &optOptions_c::SetString);
    }
}

}  // namespace

// The one set of records that option files are loaded into and saved from. It is made at the first
// call and keeps its contents between uses, so fill it before relying on it.
diaOptionRecords_s& diaOptionRecords() {
    static diaOptionRecords_s records;
    return records;
}

void ReadGeneralOptions(dia_option_settings_t& record) { read(record); }
void ReadAutosaveOptions(dia_autosave_dialog_t& record) { read(record); }
void ReadUnitOptions(dia_units_t& record) { read(record); }
void ReadLoadModellingOptions(dia_combination_attributes_t& record) {
    read(record);
    // After read the member holds the option's code; the dialog needs the place in the menu.
    // Calling read alone would leave the code there.
    record.AnalysisCode = diaAnalysisCodeToMenuIndex(record.AnalysisCode);
}
void ReadAllOptions(diaOptionRecords_s& records) {
    ReadGeneralOptions(records.general);
    ReadUnitOptions(records.units);
    ReadAutosaveOptions(records.autosave);
    ReadLoadModellingOptions(records.loads);
}

void WriteGeneralOptions(const dia_option_settings_t& record, bool force) { write(record, force); }
void WriteAutosaveOptions(const dia_autosave_dialog_t& record, bool force) { write(record, force); }
void WriteUnitOptions(const dia_units_t& record, bool force) { write(record, force); }
void WriteLoadModellingOptions(const dia_combination_attributes_t& record, bool force) {
    // The conversion is done in a copy, so the caller's record keeps its menu index. It has to
    // come before write, which compares the member with the code in the option.
    dia_combination_attributes_t stored = record;
    stored.AnalysisCode = diaMenuIndexToAnalysisCode(record.AnalysisCode);
    write(stored, force);
}
void WriteAllOptions(const diaOptionRecords_s& records, bool force) {
    WriteGeneralOptions(records.general, force);
    WriteAutosaveOptions(records.autosave, force);
    WriteUnitOptions(records.units, force);
    WriteLoadModellingOptions(records.loads, force);
}

std::span<const diaOptionField_s> diaGeneralOptionFields() { return fieldsOf<dia_option_settings_t>; }
std::span<const diaOptionField_s> diaAutosaveOptionFields() { return fieldsOf<dia_autosave_dialog_t>; }
std::span<const diaOptionField_s> diaUnitOptionFields() { return fieldsOf<dia_units_t>; }
std::span<const diaOptionField_s> diaLoadOptionFields() { return fieldsOf<dia_combination_attributes_t>; }

// The table is static because the returned span only points to it.
std::span<const gr_resource_t> diaOptionLayouts() {
    static const gr_resource_t layouts[] = {{"dia_option_settings_t", layoutOf<dia_option_settings_t>},
                                            {"dia_autosave_dialog_t", layoutOf<dia_autosave_dialog_t>},
                                            {"dia_units_t", layoutOf<dia_units_t>},
                                            {"dia_combination_attributes_t", layoutOf<dia_combination_attributes_t>}};
    return layouts;
}

bool diaHasOptionEffect(std::string_view option) {
    // A key without a text comes back unchanged, and this is what tells that the option has an
    // effect: for QZ_BOLT_SIZE the key is "idle_QZ_BOLT_SIZE", and if a text is found for it the
    // result is false.
    const std::string key = "idle_" + std::string(option);  // the build makes this text for options that no source names
    return diaGetLabelText(key.c_str()) == key;
}
