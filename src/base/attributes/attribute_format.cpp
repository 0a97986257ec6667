/*
 * Translates between records in memory and attribute files, which hold one key and one value to a
 * line. Reading splits the file into lines, lets an upgrade swap them for those of a converted
 * file, resolves each key to a typed address within the record and stores the value there. Writing
 * visits the fields of the resource and formats each as a line that the reader understands. Keys
 * without a field are passed over, and fields without a line keep what the caller had put in the
 * record, so it should be filled with defaults first.
 */
#include "base/attributes/attribute_format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <unordered_set>
#include <vector>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_resources.h"
#include "base/options/opt_options.h"
#include "base/tools/code_page.h"
#include "fundora/file.h"
#include "fundora/misc.h"
#include "fundora/text.h"
#include "os/inside.h"
#include "os/text.h"
#include "plana/drawings.h"

namespace {

struct Line_s {
    // The rest stays raw, with its quotes and blanks, because the type of the field decides where
    // the value ends, and that is known only once the key is resolved.
    std::string key, rest;  // rest: behind the delimiter of the key
};
using Lines_t = std::vector<Line_s>;

// What all lines of one file share. It borrows the dialog's name and the record, so it must not
// outlive the call that reads the file.
struct Target_s {
    std::string_view dialog, resource;
    void* record;
    bool isOfModel;  // its file

    std::optional<grResolvedField_s> Resolve(std::string_view key) const { return ResolveAttributeKey(key, dialog, resource, record); }
};

std::optional<AttributeFileUpgrade_s> upgrade;

// Stands for a line break within a text, which would otherwise end the line of the file.
// formatValue puts it in and textOf turns it back.
constexpr char lineBreak = '\x01';
constexpr std::string_view weldDialog = "dia_welding_attr";

// Lines and values ---------------------------------------------------------------------------------------------------------------------

std::string_view firstRun(std::string_view text, std::string_view delimiters) {
    // Text made of delimiters alone gives npos, which the minimum turns into its whole length, so
    // the result is empty. "  12 34" gives "12".
    text.remove_prefix(std::min(text.find_first_not_of(delimiters), text.size()));
    return text.substr(0, text.find_first_of(delimiters));
}

std::optional<Lines_t> readLines(const std::string& path) {
    std::optional<std::string> bytes = tools::LoadFile(path);
    if (!bytes) return std::nullopt;
    TellIfCutOff(path, *bytes);
    const int codePage = cpExportCodePageNumber();
    // UTF-16 has to be converted as a whole before it is split: its line break takes two bytes,
    // and a cut at one of them would shift the rest.
    if (bytes->starts_with("\xFF\xFE") || bytes->starts_with("\xFE\xFF")) bytes = os::ReadAsUtf8(*bytes, codePage);

    Lines_t lines;
    for (size_t at = 0, end; at < bytes->size(); at = end + 1) {
        end = std::min(bytes->find('\n', at), bytes->size());
        std::string line = os::ReadAsUtf8(std::string_view(*bytes).substr(at, end - at), codePage);  // one bad line spoils no other
        if (line.ends_with('\r')) line.pop_back();
        const std::string_view key = firstRun(line, " \t");
        const size_t behindKey = key.data() + key.size() - line.data();
        // One delimiter is skipped: "w_Size 5" has its key end at 6, so the rest starts at 7. A
        // blank line ends at its key, and the minimum keeps the start within the line.
        lines.push_back({std::string(key), line.substr(std::min(behindKey + 1, line.size()))});
    }
    return lines;
}

std::string_view valueOf(const Line_s& line, const grResolvedField_s& field) {
    if (field.type != "str") return firstRun(line.rest, " \t");
    const std::string_view rest = line.rest;  // between quotes tabs belong to the text
    const size_t first = rest.find_first_not_of(" \t"), last = rest.rfind('"');
    // A quoted text runs to the last quote of the line, so quotes inside it survive. Without a
    // pair of quotes it ends at the next tab, and blanks stay in it.
    return first != rest.npos && rest[first] == '"' && last > first ? rest.substr(first, last - first + 1) : firstRun(rest, "\t");
}

// Takes blanks off the outside, then one quote at each end. Blanks inside the quotes belong to the
// value and stay.
std::string TrimAttributeValue(std::string_view value) {
    while (value.starts_with(' ')) value.remove_prefix(1);
    if (value.starts_with('"')) value.remove_prefix(1);
    while (value.ends_with(' ')) value.remove_suffix(1);
    if (value.ends_with('"')) value.remove_suffix(1);
    return std::string(value);
}

std::string textOf(std::string_view value) {
    std::string text = TrimAttributeValue(value);
    std::ranges::replace(text, lineBreak, '\n');
    return text;
}

void storeText(const grResolvedField_s& field, std::string_view text) {
    // The text is cut to one byte less than the field, and strncpy fills up with zeros, so it
    // stays terminated: a field of 5 holds at most 4 bytes.
    std::strncpy(static_cast<char*>(field.address), tools::CutUtf8(text, field.size - 1).c_str(), field.size);
}

template <class T>
void storeNumber(const grResolvedField_s& field, std::string_view value) {  // the number that it begins with, if any
    // from_chars takes no plus sign. It stops at the first character that doesn't fit, so "12abc"
    // gives 12; without digits, out of range, or for "inf" and "nan", the field keeps its value.
    if (value.starts_with('+')) value.remove_prefix(1);
    T number{};
    if (std::from_chars(value.data(), value.data() + value.size(), number).ec == std::errc() && std::isfinite(number))
        *static_cast<T*>(field.address) = number;
}

bool comesBackEnabled(const Target_s& target, std::string_view key) {  // whatever was saved
    // Static, so the option is read once and a later change has no effect on this run.
    static const bool restoresEnables = optOptions_c::Get().GetBool("QZ_RESTORE_ENABLES");
    return !restoresEnables && IsEnableField(target.dialog, key);
}

void rename(std::string& key, std::string_view from, std::string_view to) {
    // Replaces the first match anywhere in the key, so a name in front of it is kept:
    // "dia_welding_attr.w_size" becomes "dia_welding_attr.w_Size".
    if (const size_t at = key.find(from); at != key.npos) key.replace(at, from.size(), to);
}

bool isOldColourKey(std::string_view key) {
    static const std::unordered_set<std::string_view> keys = {
#include "base/attributes/colour_keys.inc"
    };
    return keys.contains(key);
}

// Readers ------------------------------------------------------------------------------------------------------------------------------

void applyLine(Line_s line, const Target_s& target) {
    rename(line.key, "dd.KnockOffType", "dcd.KnockOffDimensionsType");
    const auto field = target.Resolve(line.key);
    if (!field) return;
    const std::string_view value = valueOf(line, *field);
    if (field->type == "str") {
        std::string text = textOf(value);
        if (!value.empty() && line.key.find("ContentString") != line.key.npos)
            drawings::Drawings_i::Get()->AdjustLineSpace(text, optOptions_c::Get().GetDouble("QZ_MARK_LINE_SPACE_FACTOR"));
        storeText(*field, text);
        // Noted at its full length, although the field may just have cut it; IsTextOfModel
        // therefore also accepts a piece.
        if (target.isOfModel) NoteTextOfModel(text);
    } else if (field->type == "double") {
        storeNumber<double>(*field, value);
    } else if (field->type == "char") {
        if (!value.empty()) *static_cast<char*>(field->address) = value.front();
    } else if (int& number = *static_cast<int*>(field->address); comesBackEnabled(target, line.key)) {
        // Set even when the line has no value.
        number = 1;
    } else if (!value.empty()) {
        storeNumber<int>(*field, value);
        // The number refers to the record itself, so this converts what storeNumber has just put
        // there.
        if (isOldColourKey(line.key)) number = drawings::Drawings_i::Get()->ConvertColour(number);
    }
}

void applyLines(const Lines_t& lines, const Target_s& target) {
    for (const Line_s& line : lines) applyLine(line, target);
}

void applyOldWeldLine(Line_s line, const Target_s& target) {
    constexpr std::string_view names[][2] = {{"w_type", "w_Type"},
                                             {"w_ftype", "w_Contour"},
                                             {"w_finish", "w_Finish"},
                                             {"w_angle", "w_Angle"},
                                             {"w_size", "w_Size"},
                                             {"w_length", "w_Length"},
                                             {"w_cc", "w_Pitch"},
                                             {"w_rft", "w_RootFace"},
                                             {"w_position", "w_Position"},
                                             {"w_stitch", "w_Intermittent"},
                                             {"w_around", "w_AroundWeld"},
                                             {"w_wtype", "w_WorkshopWeld"},
                                             {"w_connect_assemblies", "w_ConnectAssemblies"},
                                             {"w_effective_throat", "w_EffectiveThroat"},
                                             {"w_root_opening", "w_RootOpening"},
                                             {"w_text", "w_ReferenceText"}};
    // The new names have a capital behind "w_", so a key that has been renamed isn't caught by a
    // later pair.
    for (const auto& [from, to] : names) rename(line.key, from, to);
    // Lines without a value are left out here, because applyLine would store an empty text over
    // the one in the record.
    if (const auto field = target.Resolve(line.key); field && !valueOf(line, *field).empty()) applyLine(line, target);
}

// Old files of the weld dialog have its name before their keys. Where a line lacks it, the whole file is read as one of today.
void applyWeldLines(const Lines_t& lines, const Target_s& target) {
    const auto isOld = [](const Line_s& line) { return line.key.find(weldDialog) != line.key.npos; };
    // The whole file is applied when the loop gets to its last line without the dialog's name, so
    // it overrides old lines before it and yields to those behind it. If every line is old, this
    // is rend, but then the branch that dereferences it isn't reached.
    const auto lastOfToday = std::find_if_not(lines.rbegin(), lines.rend(), isOld);
    for (const Line_s& line : lines)
        if (isOld(line))
            applyOldWeldLine(line, target);
        else if (&line == &*lastOfToday)
            applyLines(lines, target);
}

std::string formatValue(const gr_resource_field_t& field, const void* address) {
    if (field.type == "int") return std::to_string(*static_cast<const int*>(address));
    if (field.type == "double") return FormatAttributeNumber(*static_cast<const double*>(address));
    const char* characters = static_cast<const char*>(address);
    if (field.type == "char") return {*characters};
    // A text may fill its field without a terminator, so the length is bounded by the size of the
    // field.
    std::string text(characters, strnlen(characters, field.size));
    std::erase(text, '\r');
    std::ranges::replace(text, '\n', lineBreak);
    return '"' + text + '"';
}

}  // namespace

std::string FormatAttributeNumber(double number) {
    const std::string text = tools::FormatText("%f", number);
    // Six decimals are kept if they read back as the same number: 0.5 is written as 0.500000. 1e-9
    // would become 0.000000 and read as 0, so it takes the shortest form instead.
    return tools::ReadNumber(text) == number ? text : tools::ShortestNumber(number);
}

// The resource and the file are checked before the first field is stored, so on false the record
// is unchanged. Success says that the file was read, not that any key matched.
bool ReadAttributeFile(const std::string& path, const char* dialog, void* record) {
    if (!dialog || !record) return false;
    const Target_s target{dialog, FindAttributeResourceName(dialog), record, os::IsDistrusted(path)};
    if (!FindAttributeResource(target.resource)) return false;
    std::optional<Lines_t> lines = readLines(path);
    if (!lines) return false;

    // If the converted file can't be read, the lines of the original one are used.
    if (const std::string other = upgrade ? upgrade->convertFile(path, dialog) : ""; !other.empty())
        if (auto converted = readLines(other)) lines = std::move(converted);
    (dialog == weldDialog ? applyWeldLines : applyLines)(*lines, target);
    // Must follow the lines, as it works on the record that they have filled.
    if (upgrade) upgrade->completeRecord(dialog, record);
    return true;
}

bool WriteAttributeResource(ToolFile_c* file, const char* dialog, const void* record, const char* prefix) {
    const std::string_view resource = dialog ? FindAttributeResourceName(dialog) : "";
    if (!file || !record || resource.empty()) return false;
    bool isWritten = true;
    const auto write = [&](const std::string& path, const gr_resource_field_t& field, const void* address) {
        // With &= each field is still written after a failure, but one failure makes the result
        // false, upon which WriteAttributeFile drops the file. Nested fields get their path in
        // front, as in "dcd.KnockOffDimensionsType 2".
        isWritten &= tool_fwrite((path.empty() ? "" : path + '.').append(field.name) + ' ' + formatValue(field, address) + '\n', file);
    };
    return grVisitAttributeFields(resource, prefix ? prefix : "", const_cast<void*>(record), write) && isWritten;
}

// The first key with this ending wins. No field is resolved, so the whole rest of the line is
// taken as text. A file that can't be read and a key that isn't there give the same nullopt.
std::optional<std::string> ReadAttributeText(const std::string& path, std::string_view keyEnding) {
    for (const Line_s& line : readLines(path).value_or(Lines_t()))
        if (line.key.ends_with(keyEnding)) return textOf(line.rest);
    return std::nullopt;
}

// Replaces an upgrade set earlier. Until the first call, files are read as they are.
void SetAttributeFileUpgrade(AttributeFileUpgrade_s wanted) { upgrade = wanted; }
