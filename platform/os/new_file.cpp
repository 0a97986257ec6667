/*
 * Writes files by way of a second one in the same folder. NewFile_c makes it empty, the caller
 * fills and closes it, and Replace brings it to the disk and renames it; otherwise the destructor
 * deletes it. CopyFile works through this class, and KeepOtherNames through CopyFile.
 */
#include "os/new_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <random>
#include <utility>

#include "os/inside.h"
#include "os/path.h"

namespace {

// RemoveLeftBeside knows leftovers by these letters and their number, so both belong to the format
// of the names. Being 32, they come up equally often from the remainder.
constexpr std::string_view letters = "abcdefghijklmnopqrstuvwxyz234567";
constexpr size_t addedLetters = 12;

}  // namespace

std::string os::NameBeside(const std::string& target, std::string_view extension) {
    constexpr size_t longestName = 255;
    // With ".tmp" 238 bytes are left for the old name: 238 + 1 + 12 + 4 = 255. Without a slash,
    // rfind gives npos and begin wraps to 0.
    const size_t begin = target.rfind('/') + 1, room = longestName - addedLetters - 1 - extension.size();
    std::string name = target.substr(0, begin + std::min(target.size() - begin, room)) + '.';
    std::random_device random;
    for (size_t i = 0; i < addedLetters; ++i) name += letters[random() % letters.size()];
    return name.append(extension);
}

std::string os::MakeBeside(const std::string& target, std::string_view extension) {
    std::string name = NameBeside(target, extension);
    if (LeadsOut(name)) return {};
    // O_EXCL fails when the name is taken, even by a link.
    const int descriptor = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0666);
    if (descriptor < 0) return {};
    struct stat old;  // who may read it stays as it was; we must be able to write it
    // A file with mode 0444 gives 0644 here.
    if (stat(target.c_str(), &old) == 0 && S_ISREG(old.st_mode)) fchmod(descriptor, (old.st_mode & 0777) | S_IRUSR | S_IWUSR);
    close(descriptor);
    return name;
}

void os::RemoveLeftBeside(const std::string& target) {
    namespace fs = std::filesystem;
    constexpr std::string_view extension = ".tmp";
    const fs::path place = target;
    const std::string begin = place.filename().string() + '.';
    const auto yesterday = fs::file_time_type::clock::now() - std::chrono::hours(24);
    std::error_code error, ignored;
    for (fs::directory_iterator at(place.has_parent_path() ? place.parent_path() : fs::path("."), error), end; !error && at != end;
         at.increment(error)) {
        const std::string name = at->path().filename().string();
        // The first character that isn't one of the letters must be the dot of the extension,
        // right after the twelve.
        const bool isOurs = name.size() == begin.size() + addedLetters + extension.size() && name.starts_with(begin) &&
                            name.ends_with(extension) && name.find_first_not_of(letters, begin.size()) == begin.size() + addedLetters;
        if (!isOurs) continue;
        const auto written = fs::last_write_time(at->path(), ignored);
        if (!ignored && written < yesterday) fs::remove(at->path(), ignored);
    }
}

bool os::CopyFile(const std::string& from, const std::string& to) {
    namespace fs = std::filesystem;
    std::error_code error;
    const fs::path target = PathForWriting(to);
    if (target.has_parent_path()) fs::create_directories(target.parent_path(), error);
    NewFile_c copy(target);
    // The constructor has already made the file, so copying has to overwrite it.
    return fs::copy_file(from, copy.Path(), fs::copy_options::overwrite_existing, error) && copy.Replace();
}

bool os::KeepOtherNames(const std::string& path) {
    struct stat state;
    const bool hasOthers = stat(path.c_str(), &state) == 0 && S_ISREG(state.st_mode) && state.st_nlink > 1;
    // The copy takes over this name only; the other hard links keep the old file. A missing file
    // needs nothing and gives true.
    return !hasOthers || CopyFile(path, path);
}

os::NewFile_c::NewFile_c(std::string path, std::string_view extension)
    : target(std::move(path)), beside(target.empty() ? "" : MakeBeside(target, extension)) {}

os::NewFile_c::~NewFile_c() {
    if (!beside.empty()) unlink(beside.c_str());
}

bool os::NewFile_c::Replace() {
    // Content must be on the disk before the rename, or a crash could leave the name with an
    // incomplete file.
    if (beside.empty() || !SyncFile(beside) || !ReplaceFile(beside, target)) return false;
    // An empty name tells the destructor that there is nothing to delete.
    beside.clear();
    return true;
}
