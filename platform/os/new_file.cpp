#include "os/new_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <random>
#include <utility>

#include "os/inside.h"
#include "os/path.h"

std::string os::NameBeside(const std::string& target, std::string_view extension) {
    constexpr std::string_view letters = "abcdefghijklmnopqrstuvwxyz234567";
    constexpr size_t longestName = 255, addedLetters = 12;
    const size_t begin = target.rfind('/') + 1, room = longestName - addedLetters - 1 - extension.size();
    std::string name = target.substr(0, begin + std::min(target.size() - begin, room)) + '.';
    std::random_device random;
    for (size_t i = 0; i < addedLetters; ++i) name += letters[random() % letters.size()];
    return name.append(extension);
}

std::string os::MakeBeside(const std::string& target, std::string_view extension) {
    std::string name = NameBeside(target, extension);
    if (LeadsOut(name)) return {};
    const int descriptor = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0666);
    if (descriptor < 0) return {};
    close(descriptor);
    return name;
}

bool os::CopyFile(const std::string& from, const std::string& to) {
    namespace fs = std::filesystem;
    std::error_code error;
    const fs::path target = PathForWriting(to);
    if (target.has_parent_path()) fs::create_directories(target.parent_path(), error);
    NewFile_c copy(target);
    return fs::copy_file(from, copy.Path(), fs::copy_options::overwrite_existing, error) && copy.Replace();
}

bool os::KeepOtherNames(const std::string& path) {
    struct stat state;
    const bool hasOthers = stat(path.c_str(), &state) == 0 && S_ISREG(state.st_mode) && state.st_nlink > 1;
    return !hasOthers || CopyFile(path, path);
}

os::NewFile_c::NewFile_c(std::string path, std::string_view extension)
    : target(std::move(path)), beside(target.empty() ? "" : MakeBeside(target, extension)) {}

os::NewFile_c::~NewFile_c() {
    if (!beside.empty()) unlink(beside.c_str());
}

bool os::NewFile_c::Replace() {
    if (beside.empty() || !SyncFile(beside) || !ReplaceFile(beside, target)) return false;
    beside.clear();
    return true;
}
