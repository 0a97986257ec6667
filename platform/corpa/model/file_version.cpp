/*
 * Describes one state of a file as "<size> <time> <sum of its bytes>" and compares by the stamp
 * first, so that the bytes are read again only when size or time differs.
 */
#include "corpa/model/file_version.h"

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <vector>

namespace model {

namespace {

std::string sumOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> block(1 << 20);
    uint64_t sum = 14695981039346656037u;
    // The last block is usually short and sets the fail state, so the count decides whether there
    // is still something to sum.
    while (file.read(block.data(), static_cast<std::streamsize>(block.size())) || file.gcount())
        for (std::streamsize i = 0; i < file.gcount(); ++i) sum = (sum ^ static_cast<unsigned char>(block[i])) * 1099511628211u;
    return std::to_string(sum);
}

// "120 77 9" gives "9"; without a blank, npos + 1 is 0 and the whole text stays.
std::string afterLastBlank(const std::string& version) { return version.substr(version.rfind(' ') + 1); }

}  // namespace

std::string FileStamp(const std::string& path) {
    std::error_code sizeFailed, timeFailed;
    const auto size = std::filesystem::file_size(path, sizeFailed);
    const auto time = std::filesystem::last_write_time(path, timeFailed);
    return sizeFailed || timeFailed ? std::string() : std::to_string(size) + ' ' + std::to_string(time.time_since_epoch().count());
}

std::string FileVersion(const std::string& path) { return FileStamp(path) + ' ' + sumOf(path); }

bool IsSameVersion(const std::string& version, const std::string& path) {
    return version.starts_with(FileStamp(path) + ' ') || afterLastBlank(version) == sumOf(path);
}

}  // namespace model
