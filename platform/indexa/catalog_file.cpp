#include "indexa/catalog_file.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "fundora/file.h"
#include "fundora/log.h"
#include "os/path.h"

namespace catalogs {

namespace {

constexpr int currentVersion = 1;

std::string fileAt(const std::string& path) {  // however its path is written
    return std::filesystem::path(os::FindPath(path).value_or(path)).lexically_normal();
}
std::set<std::string> damaged;  // files, until they are replaced

// To copy or write an entry takes a call for each level.
bool isTooDeep(std::string_view line) {
    constexpr int deepest = 100;
    int depth = 0;
    return std::ranges::any_of(line, [&depth](char c) {
        depth += (c == '[' || c == '{') - (c == ']' || c == '}');
        return depth > deepest;
    });
}

}  // namespace

bool ReadCatalogFile(const std::string& path, const std::string& format, const TakeEntry_t& take, const BrokenLine_t& tell) {
    const std::string file = fileAt(path);
    damaged.erase(file);
    const auto broken = [&](int number, const std::string& reason) {
        if (number) damaged.insert(file);
        tell(number, reason);
    };
    const auto content = tools::LoadFile(path);
    if (!content) {
        broken(0, "cannot be opened");
        return false;
    }
    std::string_view rest = *content;
    int number = 0;
    const auto nextLine = [&](std::string_view& line) {
        if (rest.empty()) return false;
        const size_t end = rest.find('\n');
        line = rest.substr(0, end);
        rest = end == std::string_view::npos ? std::string_view() : rest.substr(end + 1);
        while (!line.empty() && (line.back() == '\r' || line.back() == ' ')) line.remove_suffix(1);
        ++number;
        return true;
    };

    std::string_view line;
    if (!nextLine(line)) {
        broken(1, "empty");
        return false;
    }
    const Json_t head = Json_t::parse(std::string(line) + "]}", nullptr, false);
    if (!head.is_object() || !head.contains("format") || head["format"] != format) {
        broken(1, "not a file of the format " + format);
        return false;
    }
    if (!head.contains("version") || !head["version"].is_number_integer() || head["version"].get<int>() > currentVersion) {
        broken(1, "written by a newer version");
        return false;
    }

    bool isWhole = false;
    while (nextLine(line)) {
        isWhole |= line == "]}";
        if (line.empty() || line == "]}") continue;
        if (line.back() == ',') line.remove_suffix(1);
        try {
            if (isTooDeep(line)) throw std::runtime_error("it is nested too deep");
            take(Json_t::parse(line));
        } catch (const std::exception& e) {
            broken(number, e.what());
        }
    }
    if (!isWhole) broken(number, "the end is missing");
    return true;
}

BrokenLine_t LogBrokenLines(const std::string& path) {
    return [path](int line, const std::string& reason) {
        logText(
            2, line ? "Error: " + path + ", line " + std::to_string(line) + ": " + reason + "\n" : "Error: " + path + ": " + reason + "\n");
    };
}

bool IsDamaged(const std::string& path) { return damaged.contains(fileAt(path)); }

std::string CatalogText(const std::string& format, const std::vector<Json_t>& entries) {
    std::string text = "{\"format\":\"" + format + "\",\"version\":" + std::to_string(currentVersion) + ",\"entries\":[\n";
    for (size_t i = 0; i < entries.size(); ++i) {
        text += entries[i].dump(-1, ' ', false, Json_t::error_handler_t::replace);
        text += i + 1 < entries.size() ? ",\n" : "\n";
    }
    return text + "]}\n";
}

bool SaveCatalogFile(const std::string& path, const std::string& text) {
    if (const auto found = damaged.find(fileAt(path)); found != damaged.end()) {
        if (const std::string copy = tool_exist_file(path) ? os::KeepDamagedFile(*found) : ""; !copy.empty())
            logText(2, "Warning: " + path + " was damaged; it is kept as " + copy + "\n");
        else if (tool_exist_file(path))
            return false;
        damaged.erase(found);
    }
    return tools::SaveFile(path, text);
}

}  // namespace catalogs
