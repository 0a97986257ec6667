#pragma once

// Paths and files below everything else. Texts are UTF-8, paths native with '/'. Settings contain '\' and names whose letters differ in
// case from the file's: NativePath and FindPath are the one place that deals with it.

#include <cstdio>
#include <optional>
#include <string>
#include <string_view>

namespace os {

std::string NativePath(std::string_view path);               // '\' to '/', repeated separators to one, "./" dropped
std::optional<std::string> FindPath(std::string_view path);  // what exists under this name, whatever the case of letters; exact names win
std::string PathForWriting(std::string_view path);           // an existing file is used again, so that no second one differs only in case

FILE* Fopen(std::string_view path, const char* mode);              // for code that must have a FILE*; all else uses tool_fopen
bool ReplaceFile(const std::string& from, const std::string& to);  // renames over an existing file
bool SyncFile(const std::string& path);                            // file and folder are on the disk
std::string KeepDamagedFile(const std::string& path);  // copies it to <path>.damaged_<time>, before it is replaced; "" when it can't
std::string TemporaryFile(std::string_view prefix, std::string_view extension);  // made, empty, only for this user; "" when it can't be

class FileLock_c {  // a lock between processes of one machine, gone when its process dies. The file stays
public:
    FileLock_c() = default;
    ~FileLock_c() { Unlock(); }
    FileLock_c(FileLock_c&& other) noexcept : descriptor(other.descriptor) { other.descriptor = -1; }
    FileLock_c& operator=(FileLock_c&& other) noexcept;

    bool TryLock(std::string_view path, bool shared = false);  // makes the file when missing; false also when it can't be
    bool Lock(std::string_view path, int timeoutMs);           // waits for it
    void Unlock();
    bool IsLocked() const { return descriptor >= 0; }

private:
    int descriptor = -1;
};

}  // namespace os
