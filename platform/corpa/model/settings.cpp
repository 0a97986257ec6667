/*
 * Turns distance lists into numbers and back, and keeps the settings that dialogs read and write.
 * Free helpers read and write single values, and ParseList and FormatList build on them.
 * RestraintValues_c keeps whole restraint fields and changes one section at a time, so a caller
 * hands in a field with ToText before it changes a section with ToValue. Switches and restraints
 * come from perModel, while the adaptivity and the weld sections are plain statics that don't
 * depend on a model. Surface patterns go through the named lists, and the user setup through the
 * reference model records.
 */
#include "corpa/model/settings.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <sstream>

#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/records/reference.h"
#include "fundora/conversion.h"
#include "fundora/file.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"

namespace model {

namespace {

// ---- Distance lists

constexpr size_t mostDistances = 10000;  // a typing error must not fill the memory

// The whole text must be a number, so "12mm" fails. from_chars takes no leading '+', hence the
// skip, but it does take "inf" and "nan", which isfinite turns away. After a failure value may
// have been written all the same.
bool readNumber(std::string_view text, double& value) {
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data() + (text.starts_with('+') ? 1 : 0), end, value);
    return error == std::errc() && stop == end && std::isfinite(value);
}
bool readDistance(const std::string& text, int flag, double& value) {
    if (!flag) return readNumber(text, value);
    const std::optional<double> length = conversion::ParseLength(text);
    if (length) value = *length;
    return length.has_value();
}

// Rounding comes first, then to_chars gives the shortest digits: 12.00004 becomes "12". A tiny
// negative such as -0.00001 rounds to negative zero, which would read "-0" without the comparison.
std::string shortest(double value) {  // without noise behind the fourth decimal
    char text[32];
    const double rounded = std::round(value * 1e4) / 1e4;
    return {text, std::to_chars(text, text + sizeof text, rounded == 0 ? 0 : rounded).ptr};
}

int adaptivity = 0;  // of the user's options, which are read before the model

struct Settings_s {
    int imaginary = 0;
    bool poursShown = false;
    RestraintValues_c restraints;
};
Settings_s& settings() { return perModel<Settings_s>(); }

::catalogs::ProfileManager_i* profiles() { return ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager(); }

// ---- Restraints

constexpr std::array<const char*, 6> components{"ux", "uy", "uz", "rx", "ry", "rz"};
// Nine digits fit an int32_t whatever they are, ten may not.
constexpr int mostSections = 9;

// Decides how a field is packed: true means one decimal digit for each section, false means texts
// between ';'. ToText and ToValue must both ask here, or one would misread what the other has
// written.
bool isOption(const std::string& field) {
    return field.ends_with("_type") || field == "restraint_comb" || field == "support_condition" || field == "use_restraints";
}
std::vector<std::string> entriesOf(const Value_t& value) {
    std::vector<std::string> entries;
    if (const auto* text = std::get_if<std::string>(&value)) {
        std::istringstream all(*text);
        for (std::string entry; std::getline(all, entry, ';');) entries.push_back(entry);
        // getline gives no entry for an empty text nor for what follows a last ';'. With this "a;"
        // has two entries and "" has one, so positions still match the sections. A value that is
        // no text has none.
        if (text->empty() || text->ends_with(';')) entries.emplace_back();
    }
    return entries;
}
std::string textOfShown(const Value_t& shown) {
    if (const auto* text = std::get_if<std::string>(&shown)) return *text;
    if (const auto* number = std::get_if<double>(&shown)) return shortest(*number);
    return std::to_string(std::get<int32_t>(shown));
}

}  // namespace

// Puts back the leading zeros that a number can't hold. With three sections seen, 12 becomes
// "012": 0 for the main part, 1 and 2 for the secondaries. A negative number or another type
// counts as 0. The count of sections grows here and never shrinks.
std::string RestraintValues_c::Digits(const Value_t& value) {
    const auto* number = std::get_if<int32_t>(&value);
    std::string digits = std::to_string(number && *number > 0 ? *number : 0);
    sections = std::max(sections, digits.size());
    return std::string(sections - digits.size(), '0') + digits;
}

// Remembers the whole field as well, which is what a later ToValue changes. A section beyond the
// stored ones shows 0 or an empty text.
Value_t RestraintValues_c::ToText(const std::string& field, const Value_t& value, int section) {
    fields[field] = value;
    const size_t place = static_cast<size_t>(std::clamp(section, 0, mostSections - 1));
    if (isOption(field)) {
        const std::string digits = Digits(value);
        return place < digits.size() ? digits[place] - '0' : 0;
    }
    const std::vector<std::string> entries = entriesOf(value);
    // Texts tell the number of sections, too, which options need for their leading zeros. The
    // count is not lowered by a shorter text.
    sections = std::clamp(entries.size(), sections, static_cast<size_t>(mostSections));
    const std::string entry = place < entries.size() ? entries[place] : std::string();
    double number = 0;
    if (field == "AD_profile" && readNumber(entry, number)) return number;
    return entry;
}

// Starts from the field as last remembered, or from nothing if it is new, and remembers the
// result.
Value_t RestraintValues_c::ToValue(const std::string& field, const Value_t& shown, int section) {
    const size_t place = static_cast<size_t>(std::clamp(section, 0, mostSections - 1));
    Value_t& whole = fields[field];
    if (isOption(field)) {
        std::string digits = Digits(whole);
        sections = std::max(sections, place + 1);
        // Zeros go to the right, for sections that had no digit yet. For 12 with two sections
        // seen, setting section 2 to 3 gives "120", then "123". The clamp below keeps the option
        // to one digit, otherwise it would shift into its neighbours.
        digits.resize(sections, '0');
        const auto* option = std::get_if<int32_t>(&shown);
        digits[place] = static_cast<char>('0' + std::clamp(option ? *option : 0, 0, 9));
        return whole = std::atoi(digits.c_str());
    }
    std::vector<std::string> entries = entriesOf(whole);
    // Fills the gap with empty entries: "a;b" with "c" for section 3 becomes "a;b;;c".
    entries.resize(std::max(entries.size(), place + 1));
    entries[place] = textOfShown(shown);
    std::string text = entries[0];
    for (size_t i = 1; i < entries.size(); ++i) text += ";" + entries[i];
    return whole = text;
}

int RestraintValues_c::GetType(int section, int component) const {
    if (component < 1 || component > 6) return 0;
    const auto found = fields.find(std::string(components[static_cast<size_t>(component - 1)]) + "_type");
    // ToText writes to its object, so a copy is asked and this one stays as it is. The names end
    // in "_type", for which ToText answers an integer, as std::get needs.
    return found == fields.end() ? 0 : std::get<int32_t>(RestraintValues_c(*this).ToText(found->first, found->second, section));
}
void RestraintValues_c::SetType(int section, int component, int type) {
    if (component >= 1 && component <= 6) ToValue(std::string(components[static_cast<size_t>(component - 1)]) + "_type", type, section);
}
void RestraintValues_c::SetSpring(int section, int component, double value) {
    if (component >= 1 && component <= 6) ToValue(std::string(components[static_cast<size_t>(component - 1)]) + "_spring", value, section);
}
void RestraintValues_c::SetSupport(int section, int value) { ToValue("support_condition", value, section); }

// ---- Distance lists and profile texts

bool ModelSettings_i::ParseList(const std::string& text, std::vector<double>& values, int flag) {
    // Words that can't be read are passed over and the others kept, so values is usable even when
    // the answer is false. "3*100 50" gives 100 100 100 50, and a count of 0 adds nothing.
    values.clear();
    bool readable = true;
    for (const std::string& word : conversion::SplitLengthList(text)) {
        const size_t star = word.find('*');
        double count = 1, value = 0;
        if (star != std::string::npos && (!readNumber(word.substr(0, star), count) || count < 0 || count != std::floor(count))) {
            readable = false;
            continue;
        }
        // The sum is compared as a double before count is cast to size_t below, so a huge count is
        // refused rather than converted out of range.
        if (!readDistance(star == std::string::npos ? word : word.substr(star + 1), flag, value) ||
            static_cast<double>(values.size()) + count > mostDistances) {
            readable = false;
            continue;
        }
        values.insert(values.end(), static_cast<size_t>(count), value);
    }
    return readable;
}

std::string ModelSettings_i::FormatList(std::span<const double> values, int flag) {
    std::string text;
    for (size_t i = 0; i < values.size();) {
        // A run is measured against its first value, not against its neighbour, so slowly growing
        // distances can't creep into one group. 100 100 100 50 becomes "3*100 50".
        size_t next = i + 1;
        while (next < values.size() && std::fabs(values[next] - values[i]) < 1e-4) ++next;
        if (!text.empty()) text += ' ';
        if (next - i > 1) text += std::to_string(next - i) + "*";
        const std::string value = flag ? conversion::auto_create_value_text(1, values[i], 2, 0) : shortest(values[i]);
        if (text.ends_with("' ") && value.ends_with('"') && value.find('\'') == std::string::npos && next - i == 1)
            text += "0'-";  // else 20' 6" were one length
        text += value;
        i = next;
    }
    return text;
}

std::string ModelSettings_i::ProfileToInternal(const std::string& text) { return profiles() ? profiles()->ProfileToInternal(text) : text; }
std::string ModelSettings_i::ProfileToCurrent(const std::string& text) { return profiles() ? profiles()->ProfileToCurrent(text) : text; }
std::string ModelSettings_i::ConvertProfileName(const std::string& text) {
    return profiles() ? profiles()->ConvertProfileName(text) : text;
}

// ---- Patterns, stored entries

std::map<std::string, SurfacePattern_s> ModelSettings_i::GetSurfacePatterns() {
    std::map<std::string, SurfacePattern_s> patterns;
    for (const std::string& name : GetNamedList("surface_patterns")) {
        std::vector<std::string> lines = GetNamedList("surface_pattern:" + name);
        // A name without stored lines is left out, as the first line must hold the type.
        if (lines.empty()) continue;
        SurfacePattern_s& pattern = patterns[name];
        pattern.name = name;
        pattern.type = std::atoi(lines[0].c_str());
        pattern.lines.assign(lines.begin() + 1, lines.end());
    }
    return patterns;
}
bool ModelSettings_i::StoreSurfacePattern(const SurfacePattern_s& pattern) {
    if (pattern.name.empty()) return false;
    // The name is listed once, however often the pattern is stored. Its lines are written each
    // time, the type first, as GetSurfacePatterns expects them.
    std::vector<std::string> names = GetNamedList("surface_patterns");
    if (std::ranges::find(names, pattern.name) == names.end()) {
        names.push_back(pattern.name);
        StoreNamedList("surface_patterns", names);
    }
    std::vector<std::string> lines{std::to_string(pattern.type)};
    lines.insert(lines.end(), pattern.lines.begin(), pattern.lines.end());
    return StoreNamedList("surface_pattern:" + pattern.name, lines);
}

void ModelSettings_i::SetDefaultAdaptivity(int mode) { adaptivity = std::clamp(mode, 0, 2); }
int ModelSettings_i::GetDefaultAdaptivity() { return adaptivity; }
RestraintValues_c& ModelSettings_i::Restraints() { return settings().restraints; }
void ModelSettings_i::SetPoursShown(bool shown) { settings().poursShown = shown; }
bool ModelSettings_i::ArePoursShown() { return settings().poursShown; }
int ModelSettings_i::GetImaginarySwitch() { return settings().imaginary; }
int ModelSettings_i::SetImaginarySwitch(int on) { return std::exchange(settings().imaginary, on); }

// ---- The user's setup file: which reference models are shown

bool ModelSettings_i::WriteUserSetup(std::ostream& out) {
    // The line holds the identifier and the display value. Identifiers without a record are
    // skipped.
    for (const int id : Model_i::Get()->GetReferenceModels())
        if (const auto* reference = db().Get<db_reference_s>(id)) out << "REFE " << id << ' ' << reference->display << '\n';
    return out.good();
}
void ModelSettings_i::BeginUserSetup(int) {}
int ModelSettings_i::FindSetupName(const std::string& name) {
    const Ids_t models = Model_i::Get()->GetReferenceModelsOf(name);
    return models.empty() ? 0 : models.front();
}
void ModelSettings_i::AddSetupReference(int id, int value) {
    const auto* record = db().Get<db_reference_s>(id);
    // Other display values than 1 and 3 are ignored, and so is an unknown identifier. The stored
    // record is const, so a copy is changed and handed to Update.
    if (!record || (value != 1 && value != 3)) return;
    db_reference_s reference = *record;
    reference.display = value;
    db().Update(reference);
}

// ---- User-defined cross sections of welds: lines "name <tab> section"

namespace catalogs::welds::crosssection {

namespace {
std::map<std::string, std::string>& sections() {
    static std::map<std::string, std::string> all;
    return all;
}
}  // namespace

bool LoadFromFile(const std::string& path) {
    // Emptied before anything can fail: after an unreadable file the catalog is empty, not the
    // former one.
    sections().clear();
    if (!tool_exist_file(path)) return true;
    const std::optional<std::string> text = tools::LoadFile(path);
    if (!text) return false;
    std::istringstream lines(*text);
    // Lines without a tab or without a name are dropped. The first tab separates, so a section may
    // contain more of them, and a later line of the same name wins.
    for (std::string line; std::getline(lines, line);)
        if (const size_t tab = line.find('\t'); tab != std::string::npos && tab > 0) sections()[line.substr(0, tab)] = line.substr(tab + 1);
    return true;
}
bool WriteToFile(const std::string& path) {
    // Neither an existing file nor an empty catalog is an error, and nothing is written for them.
    if (tool_exist_file(path) || sections().empty()) return true;
    std::string text;
    for (const auto& [name, section] : sections()) text += name + "\t" + section + "\n";
    return tools::SaveFile(path, text);
}

}  // namespace catalogs::welds::crosssection

}  // namespace model
