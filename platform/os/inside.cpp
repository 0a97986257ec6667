#include "os/inside.h"

#include <algorithm>
#include <filesystem>
#include <optional>

namespace fs = std::filesystem;

namespace {

bool isLink(const fs::path& path) {
    std::error_code error;
    return fs::is_symlink(fs::symlink_status(path, error));
}

// Where a path leads, also by a link to what doesn't exist: a file that is written there would come to be.
std::optional<fs::path> followed(const fs::path& start) {
    constexpr int mostLinks = 40;
    std::error_code error;
    fs::path path = fs::absolute(start, error);
    for (int links = 0; links < mostLinks && !error; ++links) {
        path = fs::weakly_canonical(path, error);
        if (error) break;
        fs::path link;  // the first one that leads nowhere
        for (const fs::path& part : path) {
            link /= part;
            if (isLink(link)) break;
        }
        if (!isLink(link)) return path;
        path = link.parent_path() / fs::read_symlink(link, error) / path.lexically_relative(link);
    }
    return std::nullopt;
}

bool isBelow(const fs::path& folder, const fs::path& path) { return std::ranges::mismatch(folder, path).in1 == folder.end(); }

}  // namespace

bool os::LiesInside(const std::string& folder, const std::string& path) {
    const auto box = followed(folder), place = followed(path);
    return box && place && isBelow(*box, *place);
}

std::vector<os::Stranger_s> os::FindStrangers(const std::string& folder) {
    std::vector<Stranger_s> strangers;
    std::error_code error;
    const fs::path box = fs::canonical(folder, error);
    if (error) return strangers;
    const auto options = fs::directory_options::skip_permission_denied;  // links to folders are not followed
    for (fs::recursive_directory_iterator at(box, options, error); !error && at != fs::recursive_directory_iterator();
         at.increment(error)) {
        const fs::file_type type = at->symlink_status(error).type();
        if (type == fs::file_type::regular || type == fs::file_type::directory) continue;
        std::string target;
        if (type == fs::file_type::symlink) {
            if (const auto place = followed(at->path()); place && isBelow(box, *place)) continue;
            target = fs::read_symlink(at->path(), error);
        }
        strangers.push_back({at->path().lexically_relative(box), target});
    }
    return strangers;
}
