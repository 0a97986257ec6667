/*
 * Reads the settings of a run from attributes of its macro object, and the text of the files that
 * it imports. The typed readers all go through get_attribute_value, which fills text, number and
 * integer from one record; the qz…Parameter functions on top of them put a default in place of
 * what is not given. The rest finds files along the configured folders and rounds or writes
 * lengths, in steps of inches where the options ask for them.
 */
#include "exchange/api/parameters.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "component_client/command_records.h"
#include "components/commands/object_queries.h"
#include "exchange/api/sender.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/text.h"
#include "os/text.h"

namespace {

// Converting a double that int can't hold is undefined, so such values become unset instead. NaN
// fails the comparison and ends there, too.
int wholeNumber(double value) { return std::abs(value) < 2147483647.0 ? int(value) : component::UnsetInteger; }

std::string withoutBlanks(std::string_view text) {
    const size_t first = text.find_first_not_of(' ');
    return first == text.npos ? std::string() : std::string(text.substr(first, text.find_last_not_of(' ') - first + 1));
}

}  // namespace

int get_attribute_value(std::string_view name, int object, qz_attribute_value_t& value) {
    value = {};
    component::qz_attribute_t found;
    if (!ucmd_get_attribute_value(std::string(name.substr(0, 19)).c_str(), object, found)) return 0;
    if (found.Get(found.kind) == 2) {
        value.text = found.Get(found.text);
        // A text that fills the record's field up to its terminator may have been cut off, so the
        // model is asked for the full one.
        if (value.text.size() == found.text.size - 1) models().GetAttribute(object, found.Get(found.name), value.text);  // it goes on
        // Reads as far as the text is a number: "12.5 mm" gives 12.5 and the integer 12, a text
        // without a number gives 0. strtod also accepts "inf" and "nan", which the next line turns
        // into 0.
        value.number = std::strtod(value.text.c_str(), nullptr);
        if (!std::isfinite(value.number)) value.number = 0;
    } else {
        value.number = found.Get(found.number);
    }
    value.integer = wholeNumber(value.number);
    return 1;
}

int qz_get_attribute_int(std::string_view name, int object, int& out) {
    qz_attribute_value_t value;
    const int found = get_attribute_value(name, object, value);
    // Written even if nothing was found: the caller's former value is then replaced by the unset
    // one.
    out = value.integer;
    return found;
}

int qz_get_attribute_double(std::string_view name, int object, double& out) {
    qz_attribute_value_t value;
    const int found = get_attribute_value(name, object, value);
    out = value.number;
    return found;
}

int qz_get_attribute_string(std::string_view name, int object, std::string& out) {
    qz_attribute_value_t value;
    get_attribute_value(name, object, value);
    out = withoutBlanks(value.text);
    return !out.empty();
}

int qzIntParameter(std::string_view name, int object, int otherwise) {
    int value = 0;
    return qz_get_attribute_int(name, object, value) && value != component::UnsetInteger ? value : otherwise;
}

double qzDoubleParameter(std::string_view name, int object, double otherwise) {
    double value = 0;
    return qz_get_attribute_double(name, object, value) && value != component::UnsetDouble ? value : otherwise;
}

std::string qzTextParameter(std::string_view name, int object) {
    std::string text;
    qz_get_attribute_string(name, object, text);
    return text;
}

Vector_c qzOriginParameter(int object) {
    return {qzDoubleParameter("origin_x", object, 0), qzDoubleParameter("origin_y", object, 0), qzDoubleParameter("origin_z", object, 0)};
}

// The result has its backslash even if both attributes are missing: "\1". qzSeries takes it apart
// again.
std::string qz_get_numbering_text(std::string_view prefix, std::string_view start, int object) {
    return qzTextParameter(prefix, object) + "\\" + std::to_string(qzIntParameter(start, object, 1));
}

std::string qz_get_option_string(std::string_view option) { return optOptions_c::Get().GetString(option); }

int qz_get_model_folder(std::string& folder, std::string& name) {
    const JobName_s job = db_get_jobname();
    folder = job.folder;
    name = job.name;
    return !name.empty();
}

int qz_locate_file(const std::string& name, std::string& path) {
    std::string folders = db_get_jobname().folder;
    for (const char* option : {"QZ_PROJECT", "QZ_FIRM", "QZ_SYSTEM"}) folders += ";" + qz_get_option_string(option);
    path = tools::LocateFile(folders, name);
    return !path.empty();
}

std::optional<std::string> qz_open_model_file(const std::string& name, std::string& path) {
    path = name;
    if (name.empty()) return std::nullopt;
    // Only a bare name is looked for in the model's folder; one with a slash or a colon is already
    // a path.
    if (name.find_first_of("\\/:") == name.npos) {
        path = db_get_jobname().folder + "/" + name;
        if (!tool_exist_file(path)) {
            if (!tool_exist_file(name)) return std::nullopt;
            path = name;
        }
    }
    const std::optional<std::string> content = tools::LoadFile(path);
    if (!content) return std::nullopt;
    std::string text = os::ReadAsUtf8(*content, os::AnsiCodePage());
    while (text.ends_with('\x1A') || text.ends_with('\0')) text.pop_back();  // with which old programs end a file
    // Files that end their lines with a carriage return alone would otherwise be one long line. A
    // single line feed anywhere shows that the file isn't one of them, and its carriage returns
    // stay.
    if (text.find('\n') == text.npos) std::ranges::replace(text, '\r', '\n');
    qzNoteSendingModel(text);
    return text;
}

// The step doubles from 0.79375 up to 50.8 and then grows by 25.4, until `lower` and `step`
// enclose the size. For 10 they are 6.35 and 12.7, and 12.7 is nearer. A tie goes up, the sign is
// kept, and 0 gives 0.79375, not 0.
double qz_imperial_step(double length) {
    const double size = std::abs(length);
    double lower = 0.79375, step = lower;
    while (size > step) {
        lower = step;
        step += step < 26 ? step : 25.4;
    }
    const double nearest = step - size <= size - lower ? step : lower;
    return length < 0 ? -nearest : nearest;
}

double qz_round_to_step(double value, double step) {
    if (!qz_get_option_string("QZ_IMPERIAL_INPUT").empty()) step = qz_imperial_step(step);
    // Zero has to leave before the shift below, which would raise it by a whole step.
    if (value == 0 || step == 0) return 0;
    // With step 5, 12 becomes 11.999, the multiple below is 10, and the result 15; 10 becomes
    // 9.999 and so comes back to 10 instead of going on to 15. With step -5, 12 gives 10.
    value += step < 0 ? 0.001 : -0.001;  // what is a multiple already stays one
    const double size = std::abs(value), down = size - std::fmod(size, std::abs(step));
    if (step < 0) return std::copysign(down, value);
    return value < -0.002 ? -(down + step) : down + step;
}

std::string qz_format_plate_thickness(double thickness) {
    const int least = optOptions_c::Get().GetBool("QZ_IMPERIAL_INPUT") ? 4 : 1;  // 1/16" are 1.5875 mm
    const int decimals = std::clamp(optOptions_c::Get().GetInt("QZ_PLATE_ROUNDING_DECIMALS"), least, 9);
    std::string text = tools::FormatText("%.*f", decimals, thickness);
    // Relies on a decimal point in the text, which `least` ensures: "12.50" becomes "12.5" and
    // "10.0" becomes "10.", but a plain "10" would shrink to "1".
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}
