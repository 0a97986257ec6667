/*
 * Lists the files under a folder, one line each with a hash, the size and the relative path, and
 * later checks the folder against that list. Both ways go through lineOf, so a check builds the
 * line again and compares it. The closing line shows that the list was written to its end.
 */
#include "sharing/packet_contents.h"

#include <cstdint>
#include <filesystem>
#include <sstream>

#include "fundora/file.h"
#include "fundora/text.h"

namespace fs = std::filesystem;

namespace {

constexpr const char *listName = "contents.txt", *lastLine = "end\n";

std::string lineOf(const fs::path& folder, const std::string& file) {  // empty: it can't be read
    const std::optional<std::string> content = tools::LoadFile((folder / file).string());
    if (!content) return {};
    uint64_t sum = 14695981039346656037u;
    for (const char c : *content) sum = (sum ^ static_cast<unsigned char>(c)) * 1099511628211u;
    return tools::FormatText("%016llx %zu ", static_cast<unsigned long long>(sum), content->size()) + file + '\n';
}

}  // namespace

bool shrWritePacketContents(const std::string& folder) {
    std::string list;
    std::error_code error;
    fs::remove(fs::path(folder) / listName, error);  // of a try that failed: it must not list itself
    for (const auto& entry : fs::recursive_directory_iterator(folder, error)) {
        if (!entry.is_regular_file()) continue;
        const std::string line = lineOf(folder, fs::relative(entry.path(), folder).string());
        if (line.empty()) return false;
        list += line;
    }
    return !error && tools::SaveFile((fs::path(folder) / listName).string(), list + lastLine);
}

bool shrIsWholePacket(const std::string& folder) {
    const std::string list = tools::LoadFile((fs::path(folder) / listName).string()).value_or("");
    // A list that is missing or cut off lacks the closing line and fails here, before any listed
    // file is read.
    if (!list.ends_with(lastLine)) return false;
    std::istringstream lines(list.substr(0, list.size() - std::string_view(lastLine).size()));
    for (std::string line; std::getline(lines, line);) {
        const size_t size = line.find(' '), file = size == line.npos ? size : line.find(' ', size + 1);
        // The path is all that follows the second space, so in "00ab 12 a b.txt" it's "a b.txt".
        // One with ".." is refused before it's opened.
        if (file == line.npos || line.find("..", file) != line.npos || lineOf(folder, line.substr(file + 1)) != line + '\n') return false;
    }
    return true;
}
