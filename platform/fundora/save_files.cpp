/*
 * Replaces many files of one folder together. The paths are settled first; then up to eight
 * threads write each file's bytes to a new file beside its target and sync it; when all are done,
 * the calling thread puts the new files in place and syncs the folder once. A file that fails at
 * any step loses its new copy, and its index goes into the answer.
 */
#include "fundora/save_files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <thread>

#include "os/listing.h"
#include "os/new_file.h"
#include "os/path.h"
#include "os/text.h"

namespace {

bool writeToDisk(const std::string& path, std::string_view bytes) {
    const int descriptor = open(path.c_str(), O_WRONLY | O_CLOEXEC);
    if (descriptor < 0) return false;
    while (!bytes.empty()) {
        const ssize_t count = write(descriptor, bytes.data(), bytes.size());
        if (count < 0 && errno != EINTR) break;
        bytes.remove_prefix(size_t(std::max<ssize_t>(count, 0)));
    }
    const bool isSynced = fsync(descriptor) == 0 || errno == EINVAL;  // file systems without this notion
    return close(descriptor) == 0 && isSynced && bytes.empty();
}

}  // namespace

std::vector<size_t> tools::SaveFiles(std::string_view folder, std::span<const NewFile_s> files) {
    const std::string target = os::PathForWriting(folder);
    const auto present = os::ListFolder(target);  // read once: it may hold thousands of files
    std::vector<std::string> paths;
    for (const NewFile_s& file : files) {
        std::string& path = paths.emplace_back(target + "/" + file.name);
        // When only an entry of another spelling but the same NameKey exists, that one is replaced
        // under its own name.
        if (!present || access(path.c_str(), F_OK) == 0) continue;
        if (const auto other = present->byKey.find(os::NameKey(file.name)); other != present->byKey.end())
            path = target + "/" + present->entries[other->second].name;
    }

    std::vector<std::string> besides(files.size());
    // Not vector<bool>: its elements share bytes, and the threads write neighbouring ones at the
    // same time.
    std::vector<char> isWritten(files.size());
    {
        std::atomic<size_t> next = 0;
        std::vector<std::jthread> workers;  // the disk takes what several ask for in one go
        for (size_t count = std::min<size_t>(files.size(), 8); count > 0; --count)
            workers.emplace_back([&] {
                for (size_t i = next++; i < files.size(); i = next++) {
                    besides[i] = os::MakeBeside(paths[i]);
                    isWritten[i] = writeToDisk(besides[i], files[i].bytes);
                }
            });
    }
    // The jthreads have joined at the end of the block above, so the results are complete.
    std::vector<size_t> failed;
    for (size_t i = 0; i < files.size(); ++i) {
        if (isWritten[i] && os::ReplaceFile(besides[i], paths[i])) continue;
        unlink(besides[i].c_str());
        failed.push_back(i);
    }
    if (!files.empty()) os::SyncFile(target);
    return failed;
}
