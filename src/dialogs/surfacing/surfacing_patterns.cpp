#include "dialogs/surfacing/surfacing_patterns.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <sstream>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "dialogs/controls/unit_formatters.h"
#include "fundora/archive.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"

namespace {

constexpr const char *dialogName = "surfacing_dialog", *column = "ValueColumn", *fileVersion = "1.00";
constexpr int length = 10, angle = 5;

// tile_length a albl_Tile_length albl_Length 200
std::string lineOf(const diaPatternProperty_s& property) {
    return property.key + ' ' + property.symbol + ' ' + property.name + ' ' + property.kind + ' ' + tools::ShortestNumber(property.value);
}

bool readProperty(const std::string& line, diaPatternProperty_s& property) {
    std::istringstream words(line);
    std::string value;
    if (!(words >> property.key >> property.symbol >> property.name >> property.kind >> value)) return false;
    const std::optional<double> number = tools::ReadNumber(value);
    const bool isKnown = property.kind == "albl_Length" || property.kind == "albl_Angle" || property.kind == "albl_Color";
    if (!number || !isKnown) return false;
    property.value = *number;
    return true;
}

std::vector<diaSurfacingPattern_s> shippedPatterns() {
    const std::string path =
        tools::CachedFileSystem_c::GetFileFullPath(sysSystemDirectories_c::GetSystemDirectories(), "surfacing_patterns.dat");
    std::vector<diaSurfacingPattern_s> patterns;
    if (path.empty()) return patterns;
    for (const std::string& line : tool_read_lines(path)) {
        const std::string text(tools::Trimmed(line));
        if (text.empty() || text[0] == '#') continue;
        if (line[0] != ' ' && line[0] != '\t')
            patterns.push_back({text, {}});
        else if (diaPatternProperty_s property; !patterns.empty() && readProperty(text, property))
            patterns.back().properties.push_back(std::move(property));
    }
    return patterns;
}

// Between what the user reads in his units and the number that is stored. Empty: not readable.
std::string formatted(const diaPatternProperty_s& property, int callbackType, const std::string& text) {
    const void* const answer = property.kind == "albl_Angle"
                                   ? untApplyCommonFormatter(dialogName, column, callbackType, text.c_str(), "QZ_MACRO", angle)
                                   : untCreateLengthFormatter(dialogName, column, callbackType, text.c_str(), "QZ_MACRO", length, true);
    return answer ? static_cast<const char*>(answer) : "";
}

bool readValue(diaPatternProperty_s& property, const char* typed) {
    if (property.kind == "albl_Color") {
        int red, green, blue, end = 0;
        if (std::sscanf(typed, "%d %d %d %n", &red, &green, &blue, &end) < 3 || typed[end]) return false;
        if (std::max({red, green, blue}) > 255 || std::min({red, green, blue}) < 0) return false;
        property.value = red * 65536 + green * 256 + blue;
        return true;
    }
    const std::optional<double> number = tools::ReadNumber(formatted(property, 2, typed));
    if (!number) return false;
    property.value = *number;
    return true;
}

}  // namespace

// --- Where patterns are kept

std::vector<diaSurfacingPattern_s> diaGetSurfacingPatterns() {
    std::vector<diaSurfacingPattern_s> patterns = shippedPatterns();
    for (const auto& [name, stored] : models().GetSurfacePatterns()) {
        diaSurfacingPattern_s pattern{name, {}};
        for (const std::string& line : stored.lines)
            if (diaPatternProperty_s property; readProperty(line, property)) pattern.properties.push_back(std::move(property));
        if (pattern.properties.empty()) continue;
        const auto shipped = std::ranges::find(patterns, name, &diaSurfacingPattern_s::name);
        shipped == patterns.end() ? patterns.push_back(std::move(pattern)) : void(*shipped = std::move(pattern));
    }
    return patterns;
}

diaSurfacingPattern_s diaFindSurfacingPattern(const std::string& name) {
    const std::vector<diaSurfacingPattern_s> patterns = diaGetSurfacingPatterns();
    const auto found = std::ranges::find(patterns, name, &diaSurfacingPattern_s::name);
    return found == patterns.end() ? diaSurfacingPattern_s() : *found;
}

bool diaStoreSurfacingPattern(const diaSurfacingPattern_s& pattern) {
    model::SurfacePattern_s stored{pattern.name, 0, {}};
    for (const diaPatternProperty_s& property : pattern.properties) stored.lines.push_back(lineOf(property));
    return !stored.lines.empty() && models().StoreSurfacePattern(stored);
}

// --- In a treatment: "Running bond;tile_length=200;tile_height=50"

std::string diaSurfacingPatternText(const diaSurfacingPattern_s& pattern) {
    std::string text = pattern.name;
    for (const diaPatternProperty_s& property : pattern.properties)
        text += ';' + property.key + '=' + tools::ShortestNumber(property.value);
    return text;
}

diaSurfacingPattern_s diaReadSurfacingPattern(const std::string& text) {
    std::istringstream pieces(text);
    std::string name, piece;
    std::getline(pieces, name, ';');
    diaSurfacingPattern_s pattern = diaFindSurfacingPattern(name);
    pattern.name = name;
    while (std::getline(pieces, piece, ';')) {
        const size_t end = std::min(piece.find('='), piece.size());
        const auto found = std::ranges::find(pattern.properties, piece.substr(0, end), &diaPatternProperty_s::key);
        const std::optional<double> value = end < piece.size() ? tools::ReadNumber(piece.substr(end + 1)) : std::nullopt;
        if (value && found != pattern.properties.end()) found->value = *value;
    }
    return pattern;
}

// --- The table

dia_surfacing_pattern_t diaSurfacingPatternTable_ci::rowOf(const diaPatternProperty_s& property) const {
    dia_surfacing_pattern_t row{};
    const int colour = int(property.value);
    tools::CopyUtf8(row.PropertyColumn, diaGetLabelText(property.name.c_str()));
    tools::CopyUtf8(row.SymbolColumn, property.symbol);
    if (property.kind == "albl_Color")
        tools::CopyUtf8(row.ValueColumn, tools::FormatText("%d %d %d", colour >> 16 & 255, colour >> 8 & 255, colour & 255));
    else {
        tools::CopyUtf8(row.ValueColumn, formatted(property, 1, tools::FormatText("%.2f", property.value)));
        tools::CopyUtf8(row.UnitColumn, untGetUnitLabel(property.kind == "albl_Angle" ? angle : length));
    }
    return row;
}

void diaSurfacingPatternTable_ci::Show(diaSurfacingPattern_s shown) {
    pattern = std::move(shown);
    Clear();
    for (size_t i = 0; i < pattern.properties.size(); ++i) {
        const dia_surfacing_pattern_t row = rowOf(pattern.properties[i]);
        InsertRow(int(i) + 1, 0, &row);
    }
}

bool diaSurfacingPatternTable_ci::Accept(int position) {
    dia_surfacing_pattern_t row{};
    if (position < 1 || position > int(pattern.properties.size()) || !GetRow(position, &row)) return false;
    diaPatternProperty_s& property = pattern.properties[size_t(position) - 1];
    const bool isRead = readValue(property, row.ValueColumn);
    row = rowOf(property);
    return SetRowAllColumns(position, &row) && isRead;
}

diaSurfacingPattern_s diaSurfacingPatternTable_ci::Read() const {
    diaSurfacingPattern_s read = pattern;
    dia_surfacing_pattern_t row{};
    for (size_t i = 0; i < read.properties.size(); ++i)
        // The table rounds; what still reads as it was shown keeps its value.
        if (GetRow(int(i) + 1, &row) && std::string_view(row.ValueColumn) != rowOf(read.properties[i]).ValueColumn)
            readValue(read.properties[i], row.ValueColumn);
    return read;
}

// --- Files. A value is its eight bytes, so that it comes back as it was.

bool diaSaveSurfacingPattern(const std::string& path, const diaSurfacingPattern_s& pattern) {
    Archive_c archive;
    if (!qzAssert(!pattern.properties.empty() && archive.Open(path, Archive_c::Store), "The surface pattern was not saved")) return false;
    archive.WriteVersionNumber(fileVersion);
    archive << pattern.name << int(pattern.properties.size()) << "\n";
    for (const diaPatternProperty_s& property : pattern.properties) {
        unsigned char bytes[sizeof(double)];
        std::memcpy(bytes, &property.value, sizeof bytes);
        archive << property.key;
        for (const unsigned char byte : bytes) archive << int(byte);
        archive << "\n";
    }
    return archive.Close();
}

bool diaLoadSurfacingPattern(const std::string& path, diaSurfacingPattern_s& pattern) {
    Archive_c archive;
    std::string version, name, key;
    int count = 0;
    if (!archive.Open(path, Archive_c::Load) || !archive.ReadVersionNumber(version)) return false;
    archive >> name >> count;
    diaSurfacingPattern_s loaded = diaFindSurfacingPattern(name);
    if (!qzAssert(version == fileVersion && archive.Good() && !loaded.name.empty() && count == int(loaded.properties.size()),
                  "This surface pattern is unknown, or has changed"))
        return false;
    for (int i = 0; i < count; ++i) {
        unsigned char bytes[sizeof(double)];
        archive >> key;
        for (unsigned char& byte : bytes) {
            int value = 0;
            archive >> value;
            byte = static_cast<unsigned char>(value);
        }
        const auto property = std::ranges::find(loaded.properties, key, &diaPatternProperty_s::key);
        if (!qzAssert(archive.Good() && property != loaded.properties.end(), "This surface pattern has changed")) return false;
        std::memcpy(&property->value, bytes, sizeof bytes);
    }
    pattern = std::move(loaded);
    return true;
}
