/*
 * Reads folders into sorted lists and keeps these for the whole process, by the path as it was
 * given. Each call asks for the state of the folder and reads it again only when that differs from
 * the remembered one. The lock is not held while a folder is read, so two threads may read the
 * same one, and the later result stays. Lists are shared and constant: who holds one keeps it when
 * the cache is emptied.
 */
#include "os/listing.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <ctime>
#include <mutex>

#include "os/text.h"

namespace {

struct Remembered_s {
    struct stat folder;
    std::shared_ptr<const os::Listing_s> listing;
};
struct Cache_s {
    std::mutex lock;
    std::unordered_map<std::string, Remembered_s> folders;
};
Cache_s& cache() {
    // Never destroyed, so it can still be used while the program ends.
    static auto& theCache = *new Cache_s;
    return theCache;
}

bool sameState(const struct stat& a, const struct stat& b) {
    return a.st_ino == b.st_ino && a.st_dev == b.st_dev && a.st_mtim.tv_sec == b.st_mtim.tv_sec && a.st_mtim.tv_nsec == b.st_mtim.tv_nsec;
}

bool isFolder(DIR* folder, const dirent& entry) {
    // Only links and unknown types cost another call; a link that leads nowhere is no folder.
    if (entry.d_type != DT_LNK && entry.d_type != DT_UNKNOWN) return entry.d_type == DT_DIR;
    struct stat target;
    return fstatat(dirfd(folder), entry.d_name, &target, 0) == 0 && S_ISDIR(target.st_mode);
}

}  // namespace

std::shared_ptr<const os::Listing_s> os::ListFolder(const std::string& path) {
    struct stat state;
    // Taken before reading: a change in between makes the next comparison fail.
    if (stat(path.c_str(), &state) != 0) return nullptr;
    {
        const std::lock_guard guard(cache().lock);
        const auto known = cache().folders.find(path);
        if (known != cache().folders.end() && sameState(known->second.folder, state)) return known->second.listing;
    }

    DIR* folder = opendir(path.c_str());
    if (!folder) return nullptr;
    const auto listing = std::make_shared<Listing_s>();
    while (const dirent* entry = readdir(folder)) {
        const std::string name = entry->d_name;
        if (name != "." && name != "..") listing->entries.push_back({name, isFolder(folder, *entry)});
    }
    closedir(folder);
    std::ranges::sort(listing->entries, {}, &Listing_s::Entry_s::name);
    for (size_t i = 0; i < listing->entries.size(); ++i) listing->byKey.emplace(NameKey(listing->entries[i].name), i);

    // The time of a folder has a grain: one that has just changed may change again without showing it, and is not remembered.
    if (state.st_mtim.tv_sec + 2 < std::time(nullptr)) {
        // Changed in second 100, a folder is remembered from second 103 on.
        const std::lock_guard guard(cache().lock);
        if (cache().folders.size() > 2000) cache().folders.clear();
        cache().folders[path] = {state, listing};
    }
    return listing;
}

void os::ForgetFolders() {
    const std::lock_guard guard(cache().lock);
    cache().folders.clear();
}
