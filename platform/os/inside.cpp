/*
 * Decides whether paths stay inside a folder once links are followed, and remembers one folder
 * whose links must not lead out. Both questions rest on following a path to its end, even where
 * the target doesn't exist yet. FindStrangers lists what doesn't belong in a folder.
 * DistrustFolder sets the remembered folder, which IsDistrusted and LeadsOut then consult under a
 * shared lock, so several threads can ask at once.
 */
#include "os/inside.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <mutex>
#include <optional>
#include <set>
#include <shared_mutex>
#include <utility>

#include "os/report.h"

namespace fs = std::filesystem;

namespace {

bool isLink(const std::string& path) {
    struct stat state;
    return lstat(path.c_str(), &state) == 0 && S_ISLNK(state.st_mode);
}

// Where a path leads, also by a link to what doesn't exist: a file that is written there would come to be.
std::optional<fs::path> followed(const fs::path& start) {
    constexpr int mostLinks = 40;
    std::error_code error;
    fs::path path = fs::absolute(start, error);
    for (int links = 0; links < mostLinks && !error; ++links) {
        // This resolves the part of the path that exists; a link to a missing target can remain,
        // and is replaced by hand below.
        path = fs::weakly_canonical(path, error);
        if (error) break;
        fs::path link;  // the first one that leads nowhere
        for (const fs::path& part : path) {
            link /= part;
            if (isLink(link)) break;
        }
        if (!isLink(link)) return path;
        // If /m/a links to the missing /x/y, then /m/a/b becomes /x/y/b. An absolute target
        // replaces the parent, a relative one is appended to it. The next round resolves the
        // result again.
        path = link.parent_path() / fs::read_symlink(link, error) / path.lexically_relative(link);
    }
    return std::nullopt;
}

// Compares whole components, so /a/bc is not below /a/b. The folder counts as below itself.
bool isBelow(const fs::path& folder, const fs::path& path) { return std::ranges::mismatch(folder, path).in1 == folder.end(); }

struct {
    std::shared_mutex lock;
    std::string folder;              // "" none
    std::vector<std::string> names;  // of the folder, each with a '/' at its end: as it is called, and with all links followed
    std::set<std::string> told;
} distrusted;

std::string firstLink(const std::string& path, size_t begin) {  // in its part behind the folder; "" none
    // For the folder /m/ and the path /m/a/b this tests /m/a, then the whole path; links in the
    // folder's own path don't count.
    for (size_t end = path.find('/', begin); end != path.npos; end = path.find('/', end + 1))
        if (std::string part = path.substr(0, end); isLink(part)) return part;
    return isLink(path) ? path : "";
}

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
    std::vector<fs::path> folders{box};  // each on its own: one that can't be read doesn't hide the others
    while (!folders.empty()) {
        const fs::path current = std::move(folders.back());
        folders.pop_back();
        fs::directory_iterator at(current, error);
        if (error == std::errc::permission_denied) {  // who packed it may have let files in it be opened, but not listed
            fs::permissions(current, fs::perms::owner_read, fs::perm_options::add, error);
            at = fs::directory_iterator(current, error);
        }
        for (const fs::directory_iterator end; !error && at != end; at.increment(error)) {
            std::error_code gone;
            const fs::file_type type = at->symlink_status(gone).type();  // links to folders are not followed
            if (type == fs::file_type::directory) folders.push_back(at->path());
            // Skips entries whose type can't be read, along with plain files and folders. What
            // remains are links and special files such as sockets or pipes.
            if (gone || type == fs::file_type::regular || type == fs::file_type::directory) continue;
            std::string target;
            if (type == fs::file_type::symlink) {
                // A link that can't be followed to an end is listed too, like one that leads out.
                if (const auto place = followed(at->path()); place && isBelow(box, *place)) continue;
                target = fs::read_symlink(at->path(), gone);
            }
            strangers.push_back({at->path().lexically_relative(box), target});
        }
    }
    std::ranges::sort(strangers, {}, &Stranger_s::name);
    return strangers;
}

void os::DistrustFolder(std::string folder) {
    std::vector<std::string> names;
    std::error_code error;
    // Worked out before taking the lock, so that slow file access doesn't hold up readers. The '/'
    // at the end keeps /m/model from matching /m/model2.
    if (!folder.empty())
        for (const fs::path& name : {fs::absolute(folder, error), fs::weakly_canonical(folder, error)}) names.push_back(name / "");
    const std::unique_lock guard(distrusted.lock);
    distrusted.folder = std::move(folder);
    distrusted.names = std::move(names);
    distrusted.told.clear();
}

bool os::IsDistrusted(const std::string& path) {
    const std::shared_lock guard(distrusted.lock);
    return !distrusted.folder.empty() && LiesInside(distrusted.folder, path);
}

bool os::LeadsOut(const std::string& path) {
    std::shared_lock guard(distrusted.lock);
    if (distrusted.names.empty()) return false;
    std::error_code error;
    const std::string full = path.starts_with('/') ? path : fs::absolute(path, error).string();
    const auto name = std::ranges::find_if(distrusted.names, [&](const std::string& folder) { return full.starts_with(folder); });
    const std::string link = name == distrusted.names.end() ? "" : firstLink(full, name->size());
    // A link that leads out is no matter if the path as a whole ends inside again.
    if (link.empty() || LiesInside(distrusted.folder, full)) return false;
    // A shared lock can't be upgraded: asking for the exclusive one while holding it would
    // deadlock.
    guard.unlock();
    std::unique_lock telling(distrusted.lock);
    const bool isNew = distrusted.told.insert(link).second;
    telling.unlock();
    // Reported once per link until another folder is set, and with no lock held, so a slow log
    // doesn't block other threads.
    if (isNew) Report("Error: this leads out of the folder of the model, and is not followed: " + link);
    return true;
}
