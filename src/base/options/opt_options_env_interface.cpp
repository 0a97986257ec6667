/*
 * Carries option values between the registry's types and the stores of the environment library. A
 * request names a level; the level is translated, its store fetched, and the typed call chosen by
 * the option's type or by the index of the value variant. Levels have to be created before options
 * are added, and names found in a store on adding are collected in one set for all levels until it
 * is cleared. The free functions at the end convert text to values and back, compare values and
 * hand them to the process environment.
 */
#include "base/options/opt_options_env_interface.h"

#include <charconv>
#include <cmath>

#include "base/options/opt_options.h"
#include "fundora/directory.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/environment.h"
#include "os/text.h"

namespace {

// A level outside the four cases fails the assertion and is then taken for the system level.
environment::OptionLevelEnum OptionLevelToEnvOptionLevel(optLevel_e level) {
    switch (level) {
        case optUser: return environment::User;
        case optModel: return environment::Model;
        case optDrawings: return environment::Drawings;
        case optSystem: return environment::System;
    }
    qzAssert(false, "OptionLevelToEnvOptionLevel");
    return environment::System;
}

// Null when the level has no store, so callers test it. The pointer is fetched for each request
// and not kept, as model levels are destroyed and created again.
environment::envOptions_c* storeOf(optLevel_e level) { return environment::Options(OptionLevelToEnvOptionLevel(level)); }

// Looks for an entry of this one type only, unlike IsDefined: a string stored under the name of an
// int option gives false here.
bool has(const environment::envOptions_c& options, const std::string& name, optType_e type) {
    switch (type) {
        case optBool: return options.HasBool(name);
        case optInt: return options.HasInt(name);
        case optDouble: return options.HasDouble(name);
        default: return options.HasString(name);
    }
}

// from_chars leaves the number untouched when it fails, so text without a number and int overflow
// both end as 0. "12 mm" gives 12, and "2.7" read as int gives 2.
template <class Number>
Number numberAtBeginning(std::string_view text) {
    text = tools::Trimmed(text);
    // from_chars accepts a minus sign but no plus sign.
    if (text.starts_with('+')) text.remove_prefix(1);
    Number number{};
    std::from_chars(text.data(), text.data() + text.size(), number);
    // "inf" and "nan" parse as doubles and would otherwise get into the stores.
    if constexpr (std::is_floating_point_v<Number>)
        if (!std::isfinite(number)) number = 0;
    return number;
}

}  // namespace

bool optOptionsEnvInterface_c::CreateSystemAndUserLevels() {
    ForgetPredefined();
    // Both calls run before their results are joined, so a failure at the first level does not
    // skip the second.
    const bool system = environment::CreateOptions(environment::System), user = environment::CreateOptions(environment::User);
    return qzAssert(system && user, "Result");
}

bool optOptionsEnvInterface_c::DestroySystemAndUserLevels() {
    const bool system = environment::DestructOptions(environment::System), user = environment::DestructOptions(environment::User);
    return qzAssert(system && user, "Result");
}

bool optOptionsEnvInterface_c::RecreateModelLevels() {
    ForgetPredefined();
    const bool model = environment::CreateOptions(environment::Model), drawings = environment::CreateOptions(environment::Drawings);
    return qzAssert(model && drawings, "Result");
}

bool optOptionsEnvInterface_c::DestroyModelLevels() {
    ForgetPredefined();
    const bool model = environment::DestructOptions(environment::Model), drawings = environment::DestructOptions(environment::Drawings);
    return qzAssert(model && drawings, "Result");
}

bool optOptionsEnvInterface_c::AddOption(const std::string& name, optLevel_e level, const optOptionMapItem_t& item, const std::string& text,
                                         bool replace) {
    environment::envOptions_c* const options = storeOf(level);
    if (!options) return false;
    if (has(*options, name, item.type)) {
        predefined.insert(name);
        return false;
    }
    // Reached only when no entry of the right type exists, so a loaded value of that type is not
    // lost here.
    if (replace) options->Remove(name);
    const auto value = optValueOf(item.type, item.type == optBool ? os::ToUpper(text) : text);
    return options->Add({name, item.isHidden, item.scope, item.affectsNumbering, value, value});
}

bool optOptionsEnvInterface_c::RemoveOption(const std::string& name, optLevel_e level) {
    environment::envOptions_c* const options = storeOf(level);
    return options && options->Remove(name);
}

bool optOptionsEnvInterface_c::IsDefined(const std::string& name, optLevel_e level) const {
    const environment::envOptions_c* const options = storeOf(level);
    return options && (options->HasBool(name) || options->HasInt(name) || options->HasDouble(name) || options->HasString(name));
}

// The cases follow the order of the alternatives in OptionValue_t; a change of that order must be
// repeated here and in optTextOf.
bool optOptionsEnvInterface_c::Set(const std::string& name, optLevel_e level, const environment::OptionValue_t& value) {
    environment::envOptions_c* const options = storeOf(level);
    if (!options) return false;
    switch (value.index()) {
        case 0: return options->SetBool(name, std::get<bool>(value));
        case 1: return options->SetInt(name, std::get<int>(value));
        case 2: return options->SetDouble(name, std::get<double>(value));
        default: return options->SetString(name, std::get<std::string>(value));
    }
}

// Without a store the result still holds the alternative that belongs to the type.
environment::OptionValue_t optOptionsEnvInterface_c::Get(const std::string& name, optLevel_e level, optType_e type) const {
    const environment::envOptions_c* const options = storeOf(level);
    if (!options) return optValueOf(type, "");
    switch (type) {
        case optBool: return options->GetBool(name);
        case optInt: return options->GetInt(name);
        case optDouble: return options->GetDouble(name);
        default: return options->GetString(name);
    }
}

bool optOptionsEnvInterface_c::LoadStoreLevel(optLevel_e level, const std::string& path, bool perUser) {
    environment::envOptions_c* const options = storeOf(level);
    return options && options->Load(tool_get_dir_from_filename(path), tools::GetFileName(path), perUser);
}

bool optOptionsEnvInterface_c::SaveStoreLevel(optLevel_e level, const std::string& path, bool unsavedChanges, bool systemSave,
                                              bool perUser) const {
    const environment::envOptions_c* const options = storeOf(level);
    const std::string folder = tool_get_dir_from_filename(path), file = tools::GetFileName(path);
    return options && !folder.empty() && !file.empty() && options->Save(folder, file, unsavedChanges, systemSave, perUser);
}

// Only the first word is tested: "2.5 mm" passes because of "2.5". Blank text passes too, and
// optValueOf makes it 0.
bool optTakesText(optType_e type, const std::string& text) {
    const std::string_view given = tools::Trimmed(text), word = given.substr(0, given.find_first_of(" \t"));  // a note may follow
    return (type != optInt && type != optDouble) || word.empty() || tools::ReadNumber(word);
}

environment::OptionValue_t optValueOf(optType_e type, const std::string& text) {
    switch (type) {
        case optBool: return optStringToBool(text);
        case optInt: return numberAtBeginning<int>(text);
        case optDouble: return numberAtBeginning<double>(text);
        default: return text;
    }
}

// Ten digits shorten long doubles: 1234567.891234 becomes "1234567.891".
std::string optTextOf(const environment::OptionValue_t& value, int significantDigits) {
    switch (value.index()) {
        case 0: return std::get<bool>(value) ? "TRUE" : "FALSE";
        case 1: return std::to_string(std::get<int>(value));
        case 2: return tools::FormatText("%.*g", significantDigits, std::get<double>(value));
        default: return std::get<std::string>(value);
    }
}

// Doubles are compared with an absolute tolerance, so 0.1 + 0.2 equals 0.3, and 1e-11 equals 0.
// Values of different types differ, even int 1 and double 1.0.
bool optIsSameValue(const environment::OptionValue_t& a, const environment::OptionValue_t& b) {
    const double *left = std::get_if<double>(&a), *right = std::get_if<double>(&b);
    return left && right ? std::abs(*left - *right) < 1e-10 : a == b;
}

// Empty text removes the variable, so that a later getenv finds none.
void optPutIntoEnvironment(const std::string& name, const std::string& text) { text.empty() ? os::UnsetEnv(name) : os::SetEnv(name, text); }
