#include "components/commands/environment_queries.h"

#include <limits>

#include "base/options/opt_options.h"
#include "base/tools/conversion_settings.h"
#include "components/commands/library_access.h"
#include "components/rpc/command.h"
#include "corpa/records/service_records.h"
#include "dialogs/model/project_properties.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "indexa/profile_manager.h"
#include "plana/drawings.h"

using namespace component;

namespace {

int imperialInput = -1;  // not yet known

bool isOn(std::string_view option) { return optOptions_c::Get().GetBool(option); }

int putOption(std::string_view option, std::span<char> out) {
    PutText(out, optOptions_c::Get().GetString(option));
    return 1;
}

// The format comes from outside: printf gets its one conversion, and only after that was checked.
std::optional<std::string> formatNumber(std::string_view format, double value) {
    const bool isWhole = format.find('d') != format.npos;
    std::string text;
    int conversions = 0;
    for (size_t i = 0; i < format.size(); ++i) {
        if (format[i] != '%' || (format.substr(i).starts_with("%%") && ++i)) {
            text += format[i];
            continue;
        }
        size_t end = i + 1;
        const auto skip = [&](std::string_view characters, int most) {
            while (most-- > 0 && end < format.size() && characters.find(format[end]) != characters.npos) ++end;
        };
        skip("-+ 0", 4);
        skip("0123456789", 2);
        if (format.substr(end).starts_with('.')) {
            ++end;
            skip("0123456789", 2);
        }
        const std::string start(format.substr(i, end - i));
        skip("l", 1);
        if (end == format.size() || ++conversions > 1 || !std::strchr(isWhole ? "di" : "feEgG", format[end])) return std::nullopt;
        if (isWhole && !(std::abs(value) < std::numeric_limits<int>::max())) return std::nullopt;
        const std::string conversion = start + format[i = end];
        text += isWhole ? tools::FormatText(conversion.c_str(), int(value)) : tools::FormatText(conversion.c_str(), value);
    }
    return conversions == 1 ? std::optional(text) : std::nullopt;
}

}  // namespace

void ucmd_set_imperial_unit_used(bool isImperial) { imperialInput = isImperial; }

int ucmd_imperial_unit_used() {
    if (!qzAssert(imperialInput != -1, "!\"Imperial input setting not initialized.\"")) imperialInput = isOn("QZ_IMPERIAL_INPUT");
    return imperialInput;
}

int ucmdIsImperialDate() { return isOn("QZ_IMPERIAL_DATE"); }
int ucmdIsImperialTime() { return isOn("QZ_IMPERIAL_TIME"); }

int ucmd_convert_metric_value_to_imperial(std::span<char> out, const char* format, double value, int width) {
    PutText(out, {});
    if (!ucmdIsValid(value)) return 0;
    if (!conversion::get_use_imperial_units()) {
        PutText(out, formatNumber(format, value).value_or(""));
        return int(TextIn(out).size());
    }
    PutText(out, conversion::auto_create_value_text(1, value, 3, std::clamp(width, 0, int(out.size()) - 1)));
    return 1;
}

int ucmdFormatParametricProfileNameToImperial(int denominator, std::span<char> profile) {
    if (!conversion::get_use_imperial_units_input()) return 0;
    const ConversionSettings_c before;
    conversion::set_max_fractions(denominator);
    conversion::set_input_case(1);
    const std::string name(TextIn(profile));
    if (!ucmdProfiles() || !ucmdProfiles()->IsParametricProfileName(name)) return 0;
    PutText(profile, models().ProfileToCurrent(name));
    return 1;
}

int ucmdConvertInputParamProfFromCurrentUnits(const char* profile, std::span<char> out) {
    return PutText(out, models().ProfileToInternal(profile));
}

int ucmdGetEnvironmentVariable(const char* option, std::span<char> out) { return putOption(option, out) && !TextIn(out).empty(); }

int ucmd_get_database_directory(std::span<char> folder, std::span<char> name) {
    const JobName_s job = db_get_jobname();
    PutText(folder, job.folder);
    PutText(name, job.name);
    return 1;
}

int ucmd_get_project_attributes(qz_project_t& out) {
    constexpr int order[] = {1, 2, 3, 9, 5, 6, 7, 8, 10, 11};  // of the dialog's texts
    db_project_c_tag project;
    if (!models().GetProject(project)) diaGetProjectProperties(project);
    for (size_t i = 0; i < std::size(order); ++i) out.Set(out.texts[i], project.text[order[i] - 1]);
    return 1;
}

int ucmdGetDrawingIdByName(const char* name) { return drawings::Drawings_i::Get(0)->FindDrawing(name); }

int ucmd_get_plate_name(std::span<char> out) { return putOption("QZ_PLATE_NAME", out); }
int ucmd_get_folded_plate_name(std::span<char> out) { return putOption("QZ_FOLDED_PLATE_NAME", out); }
int ucmd_get_jointbolt_standard(std::span<char> out) { return putOption("QZ_BOLT_STANDARD", out); }
int ucmd_get_joint_material(std::span<char> out) { return putOption("QZ_PART_MATERIAL", out); }
int ucmd_get_joint_pos4_parameter(std::span<char> out) { return putOption("QZ_STARTNO_ASSEMBLY_LOOSE", out); }

int ucmd_get_joint_default_pos_numbers_and_material(std::span<char> weldedToMain, std::span<char> weldedToSecondary,
                                                    std::span<char> loosePart, std::span<char> looseAssembly, std::span<char> material) {
    putOption("QZ_STARTNO_PART_WELD_PRIM", weldedToMain);
    putOption("QZ_STARTNO_PART_WELD_SEC", weldedToSecondary);
    putOption("QZ_STARTNO_PART_LOOSE", loosePart);
    ucmd_get_joint_pos4_parameter(looseAssembly);
    return ucmd_get_joint_material(material);
}

int ucmd_check_flat_length_also() { return isOn("QZ_CHECK_FLAT_LENGTH_ALSO"); }
int ucmd_get_use_flat_designation() { return isOn("QZ_USE_FLAT_DESIGNATION"); }

int ucmd_get_flat_name(std::span<char> out) {
    PutText(out, drawings::Drawings_i::Get(0)->GetFlatName());
    return !TextIn(out).empty();
}

int ucmd_plate_is_flat_bar(const char* profile, double& thickness, double& width) {
    return drawings::Drawings_i::Get(0)->IsFlatBar(profile, thickness, width);
}

RPC_COMMAND(ucmd_imperial_unit_used);
RPC_COMMAND(ucmdIsImperialDate);
RPC_COMMAND(ucmdIsImperialTime);
RPC_COMMAND(ucmd_convert_metric_value_to_imperial);
RPC_COMMAND(ucmdFormatParametricProfileNameToImperial);
RPC_COMMAND(ucmdConvertInputParamProfFromCurrentUnits);
RPC_COMMAND(ucmdGetEnvironmentVariable);
RPC_COMMAND(ucmd_get_database_directory);
RPC_COMMAND(ucmd_get_project_attributes);
RPC_COMMAND(ucmdGetDrawingIdByName);
RPC_COMMAND(ucmd_get_plate_name);
RPC_COMMAND(ucmd_get_folded_plate_name);
RPC_COMMAND(ucmd_get_jointbolt_standard);
RPC_COMMAND(ucmd_get_joint_material);
RPC_COMMAND(ucmd_get_joint_pos4_parameter);
RPC_COMMAND(ucmd_get_joint_default_pos_numbers_and_material);
RPC_COMMAND(ucmd_check_flat_length_also);
RPC_COMMAND(ucmd_get_use_flat_designation);
RPC_COMMAND(ucmd_get_flat_name);
RPC_COMMAND(ucmd_plate_is_flat_bar);
