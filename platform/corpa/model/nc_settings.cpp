/*
 * Keeps settings of the NC output and turns them into text files and back. Reading and listing go
 * through all attribute folders, while writing and deleting touch only that of the open model. The
 * kind of a value is not written down but told by its form: quotes mean text, bare digits a whole
 * number, a point or exponent a double. So written() and read() must change together.
 */
#include "corpa/model/nc_settings.h"

#include <charconv>
#include <set>
#include <sstream>

#include "fundora/directory.h"
#include "fundora/file.h"

// A file holds the rules, and behind "* " a line `name value` for each value, texts in quotes, and for each table a line
// `table name count` with its lines below. Programs that only know the rules take the others for comments. Older files have no "* ".

namespace {

std::vector<std::string> folders() { return sysSystemDirectories_c::GetSystemDirectories("attributes"); }

// Empty when no model is open or the name cannot be that of a file; callers take that as failure.
std::string pathToWrite(const std::string& name, const std::string& extension) {
    const std::string model = sysSystemDirectories_c::GetModelDirectory();
    if (model.empty() || !tool_is_valid_filename(name + extension)) return {};
    return tool_create_full_filename(tool_create_full_filename(model, "attributes"), name + extension);
}

std::string written(const NcSettings_c::Value_t& value) {
    if (const auto* text = std::get_if<std::string>(&value)) {
        std::string quoted = "\"";
        for (const char c : *text) {
            if (c == '"' || c == '\\') quoted += '\\';
            // A value has one line, so a line break within a text becomes a blank and does not
            // come back on reading.
            quoted += c == '\n' ? ' ' : c;
        }
        return quoted + "\"";
    }
    if (const auto* whole = std::get_if<int32_t>(&value)) return std::to_string(*whole);
    char text[32];
    std::string number(text, std::to_chars(text, text + sizeof text, std::get<double>(value)).ptr);
    // to_chars gives "3" for 3.0, which would come back as a whole number, hence "3.0". The "n"
    // spares "inf" and "nan", the "e" numbers such as "1e+30".
    return number.find_first_of(".en") == std::string::npos ? number + ".0" : number;
}

bool read(std::string_view text, NcSettings_c::Value_t& value) {
    if (text.size() >= 2 && text.front() == '"' && text.back() == '"') {
        std::string plain;
        for (size_t i = 1; i + 1 < text.size(); ++i) {
            // A backslash takes the next character as it stands, but not the closing quote: one
            // right before that stands for itself.
            if (text[i] == '\\' && i + 2 < text.size()) ++i;
            plain += text[i];
        }
        value = plain;
        return true;
    }
    const char* end = text.data() + text.size();
    // Whole numbers are tried first and must use up the text: "3.0" stops at the point and goes on
    // to the double.
    if (int32_t whole = 0; std::from_chars(text.data(), end, whole).ptr == end) {
        value = whole;
        // Empty text also ends where it begins, without a number having been read.
        return !text.empty();
    }
    double number = 0;
    if (std::from_chars(text.data(), end, number).ptr != end) return false;
    value = number;
    return true;
}

}  // namespace

NcSettings_c::Value_t NcSettings_c::Get(const std::string& name) const {
    const auto found = values.find(name);
    return found == values.end() ? Value_t(0) : found->second;
}

void NcSettings_c::Set(const std::string& name, const Value_t& value) { values[name] = value; }

const std::vector<std::string>& NcSettings_c::Lines(const std::string& table) const {
    // Lets a reference be returned for an unknown table without adding that table.
    static const std::vector<std::string> none;
    const auto found = tables.find(table);
    return found == tables.end() ? none : found->second;
}

void NcSettings_c::SetLines(const std::string& table, std::vector<std::string> lines) { tables[table] = std::move(lines); }

std::vector<std::string> NcSettingsFiles_c::List() const {
    std::vector<std::string> names;
    std::set<std::string> known;
    for (const std::string& folder : folders())
        for (const std::string& file : tools::CachedFileSystem_c::GetSystemFiles(folder, extension))
            if (std::string name = toolStripExtension(file); known.insert(name).second) names.push_back(std::move(name));
    return names;
}

bool NcSettingsFiles_c::Read(const std::string& name, NcSettings_c& settings) const {
    const std::string path =
        tool_is_valid_filename(name + extension) ? tools::CachedFileSystem_c::GetFileFullPath(folders(), name + extension) : "";
    const std::optional<std::string> content = path.empty() ? std::nullopt : tools::LoadFile(path);
    if (!content) return false;
    // Filled apart from `settings`, which is replaced only once the whole file has been read; each
    // early return leaves it untouched.
    NcSettings_c loaded;
    std::istringstream lines(*content);
    const auto next = [&](std::string& line) {
        if (!std::getline(lines, line)) return false;
        if (line.ends_with('\r')) line.pop_back();
        if (line.starts_with("* ")) line.erase(0, 2);
        return true;
    };
    for (std::string line; next(line);) {
        const size_t blank = line.find(' ');
        // Tested before the values, so a value whose name is a single capital letter would be read
        // as a rule.
        if (blank == 1 && line[0] >= 'A' && line[0] <= 'Z') {
            loaded.rules.push_back(line);
            continue;
        }
        if (line.empty() || blank == std::string::npos) continue;
        if (line.starts_with("table ")) {
            std::istringstream words(line.substr(6));
            std::string table;
            size_t count = 0;
            if (!(words >> table >> count)) return false;
            std::vector<std::string>& rows = loaded.tables[table];
            // Rows are taken by count and not looked at, so one may look like a rule or a value.
            // The count is tested first, or the line after the table would be swallowed.
            for (std::string row; rows.size() < count && next(row);) rows.push_back(row);
            // The file ends within the table, so none of it is used.
            if (rows.size() < count) return false;
        } else if (NcSettings_c::Value_t value; read(std::string_view(line).substr(blank + 1), value)) {
            loaded.values[line.substr(0, blank)] = value;
        } else {
            return false;
        }
    }
    loaded.path = path;
    settings = std::move(loaded);
    return true;
}

bool NcSettingsFiles_c::Write(const std::string& name, NcSettings_c& settings) const {
    const std::string path = pathToWrite(name, extension);
    if (path.empty()) return false;
    std::string text;
    for (const std::string& rule : settings.rules) text += rule + "\n";
    for (const auto& [field, value] : settings.values) text += "* " + field + " " + written(value) + "\n";
    for (const auto& [table, rows] : settings.tables) {
        // The count must match the lines that follow, so a row may not contain a line break.
        text += "* table " + table + " " + std::to_string(rows.size()) + "\n";
        for (const std::string& row : rows) text += "* " + row + "\n";
    }
    tool_mkdir(tool_get_dir_from_filename(path));
    if (!tools::SaveFile(path, text)) return false;
    // Set only after saving, so a failed attempt keeps the path of the earlier file.
    settings.path = path;
    return true;
}

bool NcSettingsFiles_c::Delete(const std::string& name) const {
    const std::string path = pathToWrite(name, extension);
    return !path.empty() && tool_exist_file(path) && tool_remove_file(path);
}
