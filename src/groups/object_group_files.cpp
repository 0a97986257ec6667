/*
 * Reads, writes, finds and lists the files that hold the rows of object groups. Reading goes from
 * a name to a path, then through the archive row by row into a temporary list, which replaces the
 * caller's rows only when everything was valid. Writing mirrors this field by field, with values
 * turned into a stored form and back. The revision counter and the attribute file cache are both
 * touched on each write, so that later lookups notice new files.
 */
#include "groups/object_group_files.h"

#include <algorithm>
#include <chrono>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "dialogs/attributes/attribute_files.h"
#include "drawings/production/drawing_filters.h"
#include "fundora/archive.h"
#include "fundora/date.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "groups/object_group_kinds.h"
#include "groups/rules/properties.h"
#include "groups/rules/value_types.h"
#include "plana/drawings.h"
#include "view/selection/filter_values.h"

namespace {

using Row = ObjectGroupRule_s;

constexpr const char *title = "TITLE_OBJECT_GROUP", *rowSection = "SECTION_OBJECT_GROUP", *empty = "Empty";

int64_t secondsOf(const std::string& date) {  // 0: it is none
    const bool isImperial = optOptions_c::Get().GetBool("QZ_IMPERIAL_DATE");
    return tools::parse_date_string(date, isImperial, isImperial);
}

// Each of the listed values by itself.
std::string convertValues(const Row& row, std::string (PropertyValueConverter::*convert)(const std::string&) const) {
    const PropertyValueConverter converter(row.category, row.property);
    // Without a unit the text stays as it is, with its separators untouched.
    if (!converter.HasUnit()) return row.value;
    std::string text;
    for (const std::string& value : converter.Split(row.value, false)) {
        if (!text.empty()) text += sel_get_filter_separator();
        text += (converter.*convert)(value);
    }
    return text;
}

// A date with its year first, which reads the same wherever the month stands for the user. Phrases stay.
std::string storedValue(const Row& row) {
    if (!IsDateProperty(row.category, row.property)) return convertValues(row, &PropertyValueConverter::ToStored);
    const int64_t seconds = secondsOf(row.value);
    // Text that is no date is stored as typed. Otherwise the time of day is dropped: 86400 seconds
    // become "1970-01-02".
    if (!seconds) return row.value;
    const std::chrono::year_month_day date{std::chrono::floor<std::chrono::days>(std::chrono::sys_seconds(std::chrono::seconds(seconds)))};
    return tools::FormatText("%04d-%02u-%02u", int(date.year()), unsigned(date.month()), unsigned(date.day()));
}

std::string shownValue(Row row, const std::string& version) {
    if (row.value == empty) return {};
    if (!IsDateProperty(row.category, row.property)) return convertValues(row, &PropertyValueConverter::ToShown);
    // Version 1.02 has underscores for the spaces in dates. Values with "albl" are left alone,
    // since replacing theirs would break the label's name.
    if (version == "1.02" && row.value.find("albl") == row.value.npos) std::ranges::replace(row.value, '_', ' ');
    std::erase(row.value, '"');
    // A date goes to ToShown as its seconds in digits; a phrase that doesn't parse goes there as
    // text.
    if (const int64_t seconds = secondsOf(row.value)) row.value = std::to_string(seconds);
    return PropertyValueConverter(row.category, row.property).ToShown(row.value);
}

bool makesSense(const Row& row) {
    const auto isCount = [](int count) { return count >= 0 && count <= selMostParentheses; };
    return IsKnownCategory(row.category) && IsKnownCondition(row.condition) && isCount(row.openParentheses) &&
           isCount(row.closeParentheses) && (row.joint.empty() || row.joint == "&&" || row.joint == "||");
}

bool readRow(Archive_c& archive, const std::string& version, Row& row) {
    // The fold stops at the first value that can't be read. The order of the fields has to match
    // writeRow exactly, because nothing in a row names them.
    const auto read = [&](auto&... values) { return ((archive >> values).Good() && ...); };
    int checkBox = 0;
    if (!archive.ReadSectionBegin(rowSection) ||
        !read(row.openParentheses, checkBox, row.category, row.property, row.propertyText, row.condition, row.conditionText, row.value,
              row.closeParentheses, row.joint) ||
        !archive.ReadSectionEnd())
        return false;
    row.isEnabled = checkBox != 0;
    row.value = shownValue(row, version);
    // Has to come before makesSense, which accepts an empty joint, "&&" or "||" but not the word
    // "Empty".
    if (row.joint == empty) row.joint.clear();
    return makesSense(row);
}

void writeRow(Archive_c& archive, const Row& row) {
    const auto write = [&](const auto&... values) { ((archive << values << "\n"), ...); };
    // An empty value or joint is written as a word, so that its line is never blank; readRow turns
    // it back.
    const auto filled = [](const std::string& text) { return text.empty() ? empty : text; };
    archive.WriteSectionBegin(rowSection);
    write(row.openParentheses, int(row.isEnabled), row.category, row.property, row.propertyText, row.condition, row.conditionText,
          filled(storedValue(row)), row.closeParentheses, filled(row.joint));
    archive.WriteSectionEnd();
}

}  // namespace

// ---- The archive

bool ReadObjectGroupArchive(Archive_c& archive, ObjectGroupRules_t& rows) {
    std::string version, label;
    int count = 0;
    if (!archive.ReadSectionBegin(title) || !archive.ReadVersionNumber(version)) return false;
    if (version != "1.05" && version != "1.04" && version != "1.03" && version != "1.02") return false;
    if (!(archive >> label).Good() || !(archive >> count).Good() || count < 0) return false;
    // Rows are collected here and moved out at the very end, so a file that fails at its last row
    // changes nothing for the caller.
    ObjectGroupRules_t read;
    while (count-- > 0)
        if (!readRow(archive, version, read.emplace_back())) return false;
    if (!archive.ReadSectionEnd()) return false;  // more rows than it said
    rows = std::move(read);
    return true;
}

bool WriteObjectGroupArchive(Archive_c& archive, std::span<const Row> rows) {
    if (!archive.WriteSectionBegin(title) || !archive.WriteVersionNumber("1.05")) return false;
    // The reader takes a label and then the number of rows, so this line has to precede them.
    archive << "Count=" << int(rows.size()) << "\n";
    for (const Row& row : rows) writeRow(archive, row);
    return archive.WriteSectionEnd();
}

// ---- Files

bool LoadObjectGroupFile(const std::string& path, ObjectGroupRules_t& rows) {
    if (Archive_c archive; archive.Open(path, Archive_c::Load) && ReadObjectGroupArchive(archive, rows)) return true;
    logPrintf(2, "Filter file corrupt: %s\n", path.c_str());
    msgShowMessage1Dialog("dialog_err", "object_group_unreadable", path, msgWarning);
    return false;
}

bool LoadObjectGroupByName(ObjectGroupRules_t& rows, const std::string& name, const char* extension) {
    // A name without a file gives false with no message; a file that can't be read is reported by
    // LoadObjectGroupFile.
    const std::string path = FindObjectGroupFile(name, extension);
    return !path.empty() && LoadObjectGroupFile(path, rows);
}

bool LoadSelectionObjectGroupByName(ObjectGroupRules_t& rows, const std::string& name) {
    return LoadObjectGroupByName(rows, name, ".SObjGrp");
}

namespace {
uint64_t revision = 0;
}  // namespace
uint64_t GetObjectGroupRevision() { return revision; }

bool WriteObjectGroupFile(const std::string& path, std::span<const Row> rows) {
    // Raised before the attempt and also when it fails, since a failed write may already have
    // changed the file.
    ++revision;
    Archive_c archive;
    // Closing is part of success: a file that can't be closed properly is reported as not saved.
    const bool isWritten = archive.Open(path, Archive_c::Store) && WriteObjectGroupArchive(archive, rows) && archive.Close();
    ClearAttributeFileCache();
    if (!isWritten) msgShowMessage1Dialog("dialog_err", "object_group_not_saved", path, msgError);
    return isWritten;
}

void ReportMissingObjectGroup(const std::string& name) { msgShowMessage1Dialog("dialog_err", "object_group_missing", name, msgWarning); }

bool IsObjectGroupFile(const std::string& path) {
    Archive_c archive;
    return archive.Open(path, Archive_c::Load) && archive.ReadSectionBegin(title);
}

std::string FindObjectGroupFile(const std::string& name, const char* extension) {
    if (name.empty()) return {};
    const std::string path = diaFindAttributeFile(extension, name.c_str());
    // The kind's own extension wins; the old one is tried only when there is no such file.
    return path.empty() ? diaFindAttributeFile(".ObjGroup", name.c_str()) : path;
}

std::string GetObjectGroupSavePath(const std::string& name, const char* extension) {
    return name.empty() ? ""
                        : drawings::Drawings_i::Get()->FindAttributeFile(SanitizeAttributeFileName(extension, name), "attributes", "w");
}

std::string ObjectGroupFileToSerializedText(const std::string& dialog, const std::string& name, const std::string& extension, bool& found) {
    found = false;
    if (dialog.empty() || name.empty()) return {};
    const std::string ending = extension.empty() ? GetObjectGroupExtension(dialog) : extension;
    ObjectGroupRules_t rows;
    const std::string path = diaFindAttributeFile(ending.c_str(), name.c_str());
    // The beginning of the file decides how it is read. If it is an object group but damaged,
    // found stays false and the older reader is not tried.
    if (IsObjectGroupFile(path)) {
        found = LoadObjectGroupFile(path, rows);
        return sel_rules_to_text(rows);
    }
    const std::string old = gratReadOldFilterText(SanitizeAttributeFileName(ending, name));
    found = !old.empty();
    return old;
}

// ---- Lists

int diaListAttributeFiles(const std::string& extension, bool allowDuplicates, const char* separator, std::vector<std::string>& list) {
    if (extension.empty()) return 0;
    const bool wasCached = IsAttributeFileCacheOn();
    // The folders are read afresh, so files added since the cache was filled are listed too. The
    // previous setting is put back right after.
    SetAttributeFileCacheOn(false);
    grNames_t names = ListAttributeFilesToVector(extension);
    SetAttributeFileCacheOn(wasCached);
    // Duplicates are looked for in what the list held before this call, not among the new names.
    std::erase_if(names, [&](const std::string& name) { return name == " " || (!allowDuplicates && std::ranges::count(list, name)); });
    std::ranges::sort(names);
    // Added after sorting so that it stays in front. It is counted in the result: two names behind
    // a separator give 3.
    if (separator && !names.empty()) names.insert(names.begin(), separator);
    list.insert(list.end(), names.begin(), names.end());
    return int(names.size());
}

std::vector<std::string> ListObjectGroupFiles(std::span<const char* const> extensions) {
    constexpr const char* separators[] = {nullptr, "----------------", "-----------------"};
    std::vector<std::string> list;
    // The first two extensions may repeat names, later ones add only new names. The separators
    // differ in length by one dash, which keeps the second and third entries distinct.
    for (size_t i = 0; i < extensions.size(); ++i) diaListAttributeFiles(extensions[i], i < 2, separators[std::min<size_t>(i, 2)], list);
    // Removes every "standard", wherever it was listed, and puts a single one on top.
    if (std::erase(list, "standard")) list.insert(list.begin(), "standard");
    return list;
}

std::string GetNewObjectGroupName(const char* extension) {
    const std::string base = diaGetLabelText("albl_newFilter");
    std::string name = base;
    // Tries the plain label, then the label with 1, 2 and so on until no file has that name.
    // Nothing is reserved, so a second call before saving gives the same name.
    for (int number = 1; !diaFindAttributeFile(extension, name.c_str()).empty(); ++number) name = base + std::to_string(number);
    return name;
}
