/*
 * Saves and loads the settings of the options dialog as named files, and gives a model its first
 * options. Loading finds the file, checks that it is whole, fills the shared records and then
 * refreshes the dialog if it is open; the options themselves change when WriteAllOptions is called
 * after that, as is done for the "standard" file. Saving goes the other way: the records are first
 * filled from the open dialog or from the options, then written.
 */
#include "dialogs/options/option_files.h"

#include <array>

#include "analysis/dialogs/load_modelling.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/options/appl_property.h"
#include "dialogs/options/model_settings.h"
#include "dialogs/options/option_records.h"
#include "dialogs/options/options_dialogs.h"
#include "dialogs/options/preference_fields.h"
#include "fundora/file.h"

namespace {

constexpr char dialog[] = "dia_option_settings", extension[] = ".opt";

// The names are those that begin the lines of a record in the file; isWhole looks for the same
// four.
std::array<diaRecordInFile_s, 4> recordsInFile(diaOptionRecords_s& records) {
    return {{{"dia_option_settings", &records.general},
             {"dia_autosave", &records.autosave},
             {"dia_units", &records.units},
             {"dia_combination_attributes", &records.loads}}};
}

// Whether all records are there to their last fields, so that nobody works with half of the settings.
bool isWhole(const std::string& path) {
    const std::string text = tools::LoadFile(path).value_or("");
    const auto has = [&](const char* record, std::span<const diaOptionField_s> fields) {
        // Looks for the record's last field as "record.member ". The space keeps a longer member
        // name that begins alike from matching. A field added at the end of a list therefore makes
        // files without it count as damaged.
        return text.find(std::string(record) + '.' + std::string(fields.back().member) + ' ') != text.npos;
    };
    // A file that can't be loaded counts as empty text and fails here, as does one whose last line
    // was cut off.
    return text.ends_with('\n') && has("dia_option_settings", diaGeneralOptionFields()) && has("dia_autosave", diaAutosaveOptionFields()) &&
           has("dia_units", diaUnitOptionFields()) && has("dia_combination_attributes", diaLoadOptionFields());
}

// Models of earlier versions keep some settings as variables of their own.
void moveOldVariables() {
    constexpr int variables = 7;
    optOptions_c& options = optOptions_c::Get();
    // The type of value tells which kind of variable is asked for. The variable is removed whether
    // or not it was stored; with always, store is called for a missing one too.
    const auto take = [&](const char* name, auto value, auto store, bool always = false) {
        if (models().GetAttribute(variables, name, value) || always) store(value);
        models().RemoveAttribute(variables, name);
    };
    const auto text = [&](const char* option) {
        // The name is captured by copy, because the returned function outlives this call's
        // parameter.
        return [&options, option](const std::string& value) { options.SetString(option, value); };
    };
    const auto number = [&](const char* option) { return [&options, option](int value) { options.SetInt(option, value); }; };

    take("AnalysisCodeName", std::string(), [&](const std::string& name) {
        // The order has to match the menu, whose positions count from 1: "AISC" is at index 2 and
        // so becomes menu index 3, which is then turned into the code that the option keeps.
        constexpr std::array names = {"EuroCode", "BS", "AISC", "UBC", "CM66 (F)", "BAEL91 (F)", "IBC", "ACI"};
        const auto found = std::ranges::find(names, name);
        options.SetInt("QZ_ANALYSISCODE", diaMenuIndexToAnalysisCode(static_cast<int>(found - names.begin()) + 1));
    });
    take("__12_BOLT_FACTOR", 0.0, [&](double factor) { options.SetDouble("QZ_BOLT_EDGE_DISTANCE_FACTOR", factor); });
    take("__12_EDGE_DISTANCE", 0, number("QZ_BOLT_EDGE_DISTANCE_REFERENCE"));
    take("__12_PART_NUM_SEP", std::string(), text("QZ_PART_NUMBER_SEPARATOR"), true);  // a missing one meant none
    take("__12_REBAR_NUM_SEP", std::string(), text("QZ_REBAR_NUMBER_SEPARATOR"), true);
    take("__12_PART_NUM_TYPE", 0, number("QZ_PART_NUMBER_TYPE"));
}

}  // namespace

// Writes the shared records as they stand, so the caller has to fill them first.
bool SaveOptionFile(const char* name) { return diaWriteRecordsToFile(recordsInFile(diaOptionRecords()), name, extension); }

bool diaReadOptionFile(const char* name, bool mayBeMissing) {
    const std::string path = diaFindAttributeFile(extension, name);
    // Without a message end a missing file that may be missing and a name that is empty or blank;
    // the other failures checked here are told to the user.
    if (path.empty() && mayBeMissing) return false;
    if (std::string_view(name).find_first_not_of(' ') == std::string_view::npos) return false;  // the first entry of the menu
    if (path.empty() || !isWhole(path)) {
        const char* const message = path.empty() ? "options_file_not_found" : "options_file_is_damaged";
        msgShowMessage1Dialog("info", message, path.empty() ? name : path.c_str(), msgWarning);
        return false;
    }
    // These are the shared records, which is why the whole file is checked before the first of
    // them is read.
    for (const diaRecordInFile_s& each : recordsInFile(diaOptionRecords()))
        if (!diaReadDialogAttributeFile(each.name, each.record, name, extension)) return false;
    // With the dialog closed the records are still loaded, and the result is true.
    if (const diaCurrentDialogScope_c scope{dialog}) {
        diaFieldSetValues();
        diaGreyOptionFields();
        diaSetBoltStandardField(diaOptionRecords().general.jointbolt_standard);
    }
    return true;
}

void diaLoadStandardOptionsForModel(bool isForced) {
    constexpr char mark[] = "__CONV_LOAD_STDOPT";
    int value = 0;
    // The mark with value 1 tells a model whose settings are still in variables.
    const bool isOld = models().GetAttribute(7, mark, value) && value == 1;
    if (isForced || isOld || !applModelOptionsDatabaseExists()) {
        // With false, options set at the user's level stay as they are.
        if (diaReadOptionFile("standard", true)) WriteAllOptions(diaOptionRecords(), false);
        diaApplyModelSettingsFromOptions();
        // Comes after the standard file, so that the model's own old values replace those of the
        // file.
        if (isOld) moveOldVariables();
    }
    // Removed in every case, so that the old variables are not moved a second time.
    models().RemoveAttribute(7, mark);
}

// The file isn't looked for when the dialog is closed, so no message about it appears then.
int diaOptionSettingsLoad(const dia_attr_dialog_t&, const char* set) { return diaIsDialogDisplayed(dialog) && diaReadOptionFile(set); }

int diaOptionSettingsSave(const dia_attr_dialog_t&, const char* set) {
    if (const diaCurrentDialogScope_c scope{dialog})
        diaFieldGetValues();
    else
        ReadAllOptions(diaOptionRecords());  // not what was shown when the dialog was last open, perhaps in another model
    return SaveOptionFile(set);
}
