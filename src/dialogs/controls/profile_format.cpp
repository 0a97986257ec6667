/*
 * Converts profile names between the stored form and the one the user sees, and accepts what is
 * typed into profile fields. The kit calls one callback for all three jobs, and its type picks the
 * method of the formatter. Both conversions go through converted, which changes the global
 * conversion settings for the length of the call and touches only names that count as parametric.
 */
#include "dialogs/controls/profile_format.h"

#include <cstdio>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "dialogs/object/object_dialogs.h"
#include "fundora/conversion.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"

namespace {

constexpr std::string_view hiddenMenuText = "WOBBLYCAT, FROGZS";
constexpr int profileDimension = 14;

// Changes settings that the whole process shares, so an object must live no longer than the
// conversion that needs it.
class ProfileUnits_c {  // the conversions work in the units of profiles for the length of a scope
public:
    ProfileUnits_c() {
        conversion::set_use_imperial_units_input(conversion::get_use_imperial_units());  // what is shown must read back as the same
        if (!diaFormatParamProfString_c::IsImperialQuantity(profileDimension)) return;
        conversion::set_use_imperial_units(true);
        conversion::set_use_imperial_units_input(true);
        conversion::set_max_fractions(128);
        conversion::set_input_case(1);
    }
    // Restores in either case, because the input setting has been changed even where profiles
    // aren't imperial.
    ~ProfileUnits_c() {
        conversion::set_units(units);
        conversion::set_use_imperial_units_input(isInputImperial);
        conversion::set_max_fractions(fractions);
        conversion::set_input_case(inputCase);
    }

private:
    // These initializers run before the constructor's body and so catch the settings as they were
    // before it changes them.
    int units = conversion::get_units(), fractions = conversion::get_max_fractions(), inputCase = conversion::get_input_case();
    bool isInputImperial = conversion::get_use_imperial_units_input();
};

std::string converted(const char* text, std::string (model::ModelSettings_i::*convert)(const std::string&)) {
    if (!text || !*text) return {};
    // Must stand before the return: the test and the conversion both run under these settings, and
    // the result is complete before they are put back.
    const ProfileUnits_c units;
    return text != hiddenMenuText && diaFormatParamProfString_c::IsParametricProfile(text) ? (models().*convert)(text) : text;
}

bool keepsCase(std::string_view dialog) {  // filters, whose values may be patterns and names of the user's
    return dialog == "diaPresentationObjectGroup" || dialog == "diaSelectObjectGroup" || dialog == "diaViewObjectGroup" ||
           dialog == "diaOrganizerObjectGroup";
}

const void* dia_format_param_prof_callback(const char* dialog, const char* field, int type, const void* value) {
    enum { Show = 1, Read, Accept };
    // One text for each type, so a Read doesn't overwrite what a Show returned. A pointer holds
    // until the next call with the same type.
    static std::string results[Accept];  // the kit reads them after the call
    // The type is also the index, less one: 1 to 3 use results 0 to 2, and any other value would
    // reach outside the array.
    if (type < Show || type > Accept) {
        std::printf("Illegal format pValue: %d", type);
        return nullptr;
    }
    const diaFormatParamProfString_c formatter;
    const auto* text = static_cast<const char*>(value);
    std::string result;
    if (type == Show) formatter.ConvertToCurrentUnits(text, result);
    if (DString_c stored; type == Read && formatter.ConvertFromCurrentUnits(text, stored)) result = stored.String();
    if (type == Accept) formatter.AcceptInput(dialog, field, text, result);
    // For Show and Read this text becomes a null, while Accept hands it back like any other.
    if (type != Accept && result == hiddenMenuText) return nullptr;
    // Changes the text in place, before it is copied into results. A call without a dialog is
    // treated like a dialog that isn't a filter.
    if (!dialog || !keepsCase(dialog)) diaUpperCaseIfOption(result.data());
    return (results[type - 1] = result).c_str();
}

}  // namespace

// The typed text is passed on unconverted. As a side effect, an unmarked attribute gets its mark,
// provided that od_is_other_object_dialog holds for the dialog. With any of the three pointers
// null the result is empty and nothing is marked.
bool diaFormatParamProfString_c::AcceptInput(const char* dialog, const char* field, const char* typed, std::string& result) const {
    result = dialog && field && typed ? typed : "";
    if (dialog && field && typed && od_is_attribute_unmarked(dialog, field) && od_is_other_object_dialog(dialog))
        od_set_attribute_mark(dialog, field);
    return !result.empty();
}

bool diaFormatParamProfString_c::ConvertFromCurrentUnits(const char* text, DString_c& result) const {
    result = converted(text, &model::ModelSettings_i::ProfileToInternal);
    return !result.IsEmpty();
}

bool diaFormatParamProfString_c::ConvertToCurrentUnits(const char* text, std::string& result) const {
    result = converted(text, &model::ModelSettings_i::ProfileToCurrent);
    return !result.empty();
}

bool diaFormatParamProfString_c::IsImperialQuantity(int quantity) { return untGetUnitSettings().IsImperialInput(quantity); }

// Tells whether a name needs converting. A name that the library knows as typed doesn't, and
// without a profile manager none does. Otherwise it is enough that the name or its internal form
// is parametric, or that the internal form is in the library.
bool diaFormatParamProfString_c::IsParametricProfile(const std::string& text) {
    auto* profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
    if (!profiles || profiles->IsLibraryProfile(text)) return false;
    const std::string internal = profiles->ProfileToInternal(text);  // of L4*4*3/8 the rolled one
    return profiles->IsParametricProfileName(text) || profiles->IsParametricProfileName(internal) || profiles->IsLibraryProfile(internal);
}

DA_CALLBACK(dia_format_param_prof_callback);
