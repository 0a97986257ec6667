/*
 * Lists the finishes of one type of surface treatment from a settings file, or a single built-in
 * entry when there is no such file.
 */
#include "dialogs/parts/product_finishes.h"

#include <algorithm>

#include "fundora/directory.h"
#include "fundora/file.h"

namespace {

std::string finishOf(int type, const std::string& line) {  // 1CF01 "Broom finish"; empty: it tells of none, or of another type
    const size_t first = line.find('"'), last = line.rfind('"');
    if (first == line.npos || line[0] != '0' + type) return {};
    std::string code = line.substr(1, first - 1);
    std::erase_if(code, [](char c) { return c == ' ' || c == '\t'; });
    // A name without a closing quote runs to the end of the line.
    const std::string name = line.substr(first + 1, first == last ? line.npos : last - first - 1);
    return code.empty() || name.empty() ? std::string() : code + " - " + name;
}

}  // namespace

std::vector<std::string> diaGetProductFinishes(int& type) {
    if (type == 0) type = 1;
    const std::vector<std::string> folders = sysSystemDirectories_c::GetSystemDirectories();
    const std::string path = tools::CachedFileSystem_c::GetFileFullPath(folders, "product_finishes.dat");
    // Only a missing file leads to the built-in entries; a file without lines of the type gives an
    // empty list, as does a type outside 1 to 4 here.
    if (path.empty()) {
        constexpr const char* builtIn[] = {"CF - Concrete finish", "SP - Special mix", "TS - Tile surface", "SF - Steel finish"};
        return type >= 1 && type <= 4 ? std::vector<std::string>{builtIn[type - 1]} : std::vector<std::string>();
    }
    std::vector<std::string> finishes;
    for (const std::string& line : tool_read_lines(path))
        if (std::string finish = finishOf(type, line); !finish.empty()) finishes.push_back(std::move(finish));
    return finishes;
}
