/*
 * Finds files whose paths are written with backslashes or other capitals than on the disk, and
 * opens, replaces and locks them. NativePath evens out the separators, findPath looks the parts up
 * in folder listings, and FindPath and PathForWriting turn away what LeadsOut reports. Fopen and
 * FileLock_c take their paths through these. ReplaceFile and SyncFile use paths as they are: they
 * are the last steps of NewFile_c, which in turn serves CopyFile here.
 */
#include "os/path.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <thread>
#include <vector>

#include "os/environment.h"
#include "os/inside.h"
#include "os/listing.h"
#include "os/new_file.h"
#include "os/text.h"

namespace {

// Follows links, so one that leads nowhere doesn't exist.
bool exists(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

std::string join(const std::string& folder, std::string_view name) {
    std::string path = folder;
    if (!path.empty() && path.back() != '/') path += '/';
    return path.append(name);
}

// The path of what has the name in an existing folder, whatever its capitals.
std::optional<std::string> findIn(const std::string& folder, const std::string& name, const os::Listing_s& listing) {
    const auto entry = listing.byKey.find(os::NameKey(name));
    if (entry == listing.byKey.end()) return std::nullopt;
    return join(folder, listing.entries[entry->second].name);
}

// "a/b" gives "a", "/a" gives "/", and "a" gives "", which callers read as the current folder.
std::string folderOf(const std::string& path) {  // of a native path without a separator at its end
    const size_t separator = path.rfind('/');
    if (separator == std::string::npos) return {};
    return path.substr(0, std::max<size_t>(separator, 1));
}

// Works for folders too, since reading access is enough for fsync.
bool sync(const std::string& path) {
    const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return false;
    const bool written = fsync(descriptor) == 0 || errno == EINVAL;  // file systems without this notion
    close(descriptor);
    return written;
}

// The exact spelling wins and costs a single call; listings are needed only after it fails.
std::optional<std::string> findPath(std::string found) {  // of a native path
    if (exists(found)) return found;
    while (found.size() > 1 && found.back() == '/') found.pop_back();

    // Mostly a file is sought in one folder after the other, and all of these exist.
    if (const std::string folder = folderOf(found); const auto siblings = os::ListFolder(folder.empty() ? "." : folder))
        return findIn(folder, found.substr(found.rfind('/') + 1), *siblings);

    // Cut off what does not exist, then look up each part that was cut.
    std::vector<std::string> missing;
    // For "Maps/E1/a.txt" with "maps/e1/A.TXT" on the disk, all three parts are cut, the last one
    // first. Taken from the back they return in order: "maps", "maps/e1", "maps/e1/A.TXT".
    while (!found.empty() && found != "/" && !exists(found)) {
        const size_t separator = found.rfind('/');
        missing.push_back(found.substr(separator + 1));
        found = folderOf(found);
    }
    for (; !missing.empty(); missing.pop_back()) {
        std::string next = join(found, missing.back());
        // Below a corrected folder the next part may exist just as it is spelled.
        if (!exists(next)) {
            const auto listing = os::ListFolder(found.empty() ? "." : found);
            if (!listing) return std::nullopt;
            const auto entry = findIn(found, missing.back(), *listing);
            if (!entry) return std::nullopt;
            next = *entry;
        }
        found = std::move(next);
    }
    if (found.empty()) return std::nullopt;
    return found;
}

// Nothing can be made here. Its name tells why, where it appears in a message.
constexpr char nowhere[] = "/dev/null/outside of the model";

}  // namespace

// "a\.\b//c\" becomes "a/b/c/": empty parts and "." drop out, a separator at the end stays. ".."
// is kept, because after a link it doesn't lead back to the folder named before it.
std::string os::NativePath(std::string_view path) {
    std::string native;
    native.reserve(path.size());
    for (size_t begin = 0; begin < path.size();) {
        size_t end = begin;
        while (end < path.size() && path[end] != '/' && path[end] != '\\') ++end;
        const std::string_view part = path.substr(begin, end - begin);
        const bool separated = end < path.size();
        if (!part.empty() && (part != "." || (native.empty() && !separated))) native.append(part).append(separated ? "/" : "");
        // An empty first part means that the path began with a separator, so it is absolute.
        if (begin == 0 && part.empty()) native = "/";
        begin = end + 1;
    }
    // Only dots and separators were there, as in "./": that is the current folder, while an empty
    // path stays empty.
    return native.empty() && !path.empty() ? "." : native;
}

std::optional<std::string> os::FindPath(std::string_view path) {
    auto found = findPath(NativePath(path));
    if (found && LeadsOut(*found)) found.reset();
    return found;
}

// An existing file is written under the name it has, so that other capitals don't make a second
// one. For a new file only the folder is looked up: "Maps/new.txt" goes to "maps/new.txt" if that
// folder exists. Where there is no folder either, the path comes back as it was told, and the
// caller has to make the folder.
std::string os::PathForWriting(std::string_view path) {
    if (auto found = FindPath(path)) return *found;
    std::string native = NativePath(path);
    // FindPath returns nothing for these as well as for missing files, so they must be told apart
    // here; otherwise they would pass for new ones.
    if (LeadsOut(native)) return nowhere;
    const size_t separator = native.rfind('/');
    if (separator == std::string::npos || separator == 0) return native;
    const auto folder = FindPath(native.substr(0, separator));
    return folder ? join(*folder, native.substr(separator + 1)) : native;
}

FILE* os::Fopen(std::string_view path, const char* mode) {
    std::string native(mode);
    // "t" is no mode of the C library here. "rt" ends up as "re", where "e" keeps the file from
    // programs started later.
    std::erase(native, 't');
    const bool reading = native.starts_with('r');
    // A file not found for reading becomes "", which fopen refuses.
    const std::string file = reading ? FindPath(path).value_or("") : PathForWriting(path);
    return reading || KeepOtherNames(file) ? std::fopen(file.c_str(), (native + "e").c_str()) : nullptr;
}

bool os::ReplaceFile(const std::string& from, const std::string& to) {
    struct stat there;  // devices and pipes are no files that another could stand for
    const bool isOther = stat(to.c_str(), &there) == 0 && !S_ISREG(there.st_mode) && !S_ISDIR(there.st_mode);
    // A missing target is no obstacle. Both paths must be on one file system, or rename fails.
    return !isOther && rename(from.c_str(), to.c_str()) == 0;
}

bool os::SyncFile(const std::string& path) {
    const std::string folder = folderOf(path);
    // The folder holds the name, the file its content: each needs its own sync.
    return sync(path) && sync(folder.empty() ? "." : folder);
}

std::string os::KeepDamagedFile(const std::string& path) {
    char time[32];
    const std::time_t now = std::time(nullptr);
    std::tm local;
    std::strftime(time, sizeof time, ".damaged_%Y%m%d_%H%M%S", localtime_r(&now, &local));
    const std::string copy = path + time;
    // The damaged file stays where it is. A second copy within the same second replaces the first.
    return CopyFile(path, copy) ? copy : "";
}

std::string os::TemporaryFile(std::string_view prefix, std::string_view extension) {
    std::string path = join(KnownFolder(Folder_e::Temporary), prefix) + "XXXXXX" + std::string(extension);
    // The six X are overwritten in place, so path holds the real name afterwards. The file exists
    // from here on, and the caller has to remove it.
    const int descriptor = mkostemps(path.data(), static_cast<int>(extension.size()), O_CLOEXEC);
    if (descriptor < 0) return {};
    close(descriptor);
    return path;
}

os::FileLock_c& os::FileLock_c::operator=(FileLock_c&& other) noexcept {
    // A lock held before isn't released here but passes to the other object.
    std::swap(descriptor, other.descriptor);
    return *this;
}

bool os::FileLock_c::TryLock(std::string_view path, bool shared) {
    // The old lock is gone even if the new one can't be had.
    Unlock();
    const std::string native = PathForWriting(path);
    descriptor = open(native.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    if (descriptor < 0) descriptor = open(native.c_str(), O_RDONLY | O_CLOEXEC);  // somebody else's file
    // The lock belongs to this opening of the file, so two objects in one program exclude each
    // other too.
    if (descriptor >= 0 && flock(descriptor, (shared ? LOCK_SH : LOCK_EX) | LOCK_NB) != 0) Unlock();
    return IsLocked();
}

// Only the pauses are counted. A timeout of 12 tries at 0, 5, 10 and 15 ms, one of 0 tries once.
bool os::FileLock_c::Lock(std::string_view path, int timeoutMs) {
    for (int waited = 0; !TryLock(path); waited += 5) {
        if (waited >= timeoutMs) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return true;
}

void os::FileLock_c::Unlock() {
    // Closing gives the lock back; the file itself remains.
    if (descriptor >= 0) close(descriptor);
    descriptor = -1;
}
