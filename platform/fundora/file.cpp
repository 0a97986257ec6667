/*
 * Reads and writes plain and gzip-compressed files through one handle, and can replace a file only
 * once its new contents are complete. openFile resolves the path, and openNative chooses
 * compression from the file's first bytes, the caller's wish or the settings. Reading alternates
 * Fill, Unread and Skip; writing gathers blocks for Flush, so an error may show only at closing.
 * gr_fopen writes beside the target; after gr_fclose, gr_fmove puts the file in place, or gr_fdrop
 * gives it up. The compression settings and the list of unfinished files are shared between
 * threads, each behind its own mutex.
 */
#include "fundora/file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <cstring>
#include <filesystem>
#include <map>
#include <mutex>
#include <set>
#include <utility>

#include "fundora/directory.h"
#include "fundora/text.h"
#include "os/inside.h"
#include "os/new_file.h"
#include "os/path.h"
#include "os/text.h"

// One buffer serves reading and writing: `buffer` holds the bytes of the file from `start` on. When reading, those before `position` have
// been handed out; when writing, all of them wait for Flush.
class ToolFile_c {
public:
    // These are bits: a file opened with '+' has both and starts out reading. Comparing with ==
    // therefore means a file of that one direction only.
    enum Use_e { Read = 1, Written = 2 };
    ToolFile_c(int descriptor, gzFile compressed, int use, int64_t start)
        : descriptor(descriptor), compressed(compressed), use(use), writing(use == Written), start(start) {}

    // True means that the bytes were taken over, not that they are on the disk; what waits in the
    // buffer can still fail in a later Write or in Close.
    bool Write(std::string_view bytes) {
        if (!(use & Written)) return false;
        if (!writing) {
            if (!Seek(Position())) return false;  // the file may stand behind what was read ahead
            writing = true;
        }
        do {  // block by block: a large text takes no second piece of memory of its size
            const std::string_view part = bytes.substr(0, blockSize);
            buffer.append(part);
            bytes.remove_prefix(part.size());
            // The buffer held less than a block before and got at most one more, so it stays below
            // two blocks, 131072 bytes.
            if (buffer.size() >= blockSize && !Flush()) return false;
        } while (!bytes.empty());
        return true;
    }

    // More to read? False at the end, and when the rest can't be read.
    bool Fill() {
        // A file that was being written is flushed first and turned to reading at the same
        // position.
        if (!(use & Read) || (writing && !Seek(Position()))) return false;
        // Bytes not yet handed out are kept, so calling this again costs nothing and loses
        // nothing; tool_feof relies on that.
        if (position < buffer.size()) return true;
        // The old buffer is used up, so `start` moves behind it before its size changes. Otherwise
        // Position would be wrong after the first block.
        start += static_cast<int64_t>(buffer.size());
        buffer.resize(blockSize);
        position = 0;
        const auto length = compressed ? gzread(compressed, buffer.data(), blockSize) : read(descriptor, buffer.data(), blockSize);
        buffer.resize(std::max<ssize_t>(length, 0));
        int problem = Z_OK;
        // gzread may return 0 for a file that was cut off, just as at a proper end. Only gzerror
        // tells the two apart.
        if (length <= 0 && compressed) gzerror(compressed, &problem);
        failed = failed || length < 0 || problem != Z_OK;     // damaged or cut off
        if (compressed && start + length > mostUnpacked()) {  // made to fill the memory
            failed = true;
            buffer.clear();
        }
        return !buffer.empty();
    }
    // The view points into the buffer and holds until the next Fill, Write or Seek. Skip must not
    // go beyond its size, or `position` would leave the buffer.
    std::string_view Unread() const { return std::string_view(buffer).substr(position); }
    void Skip(size_t bytes) { position += bytes; }

    int64_t Position() const { return start + static_cast<int64_t>(writing ? buffer.size() : position); }

    bool Seek(int64_t target) {
        // Waiting bytes belong to the old position and must be written before the move. A
        // compressed file that is being written can't be moved in at all.
        if (target < 0 || (writing && (compressed || !Flush()))) return false;
        // Within the buffer only `position` changes. This is limited to files that are only read:
        // with '+', Write calls Seek to bring the descriptor back from the end of the block to the
        // logical position. After 100 of 65536 buffered bytes it must really move to 100, or the
        // text would land at 65536.
        if (!writing && target >= start && target <= start + static_cast<int64_t>(buffer.size()) && use == Read) {
            position = target - start;
            return true;
        }
        if ((compressed ? gzseek(compressed, target, SEEK_SET) : lseek(descriptor, target, SEEK_SET)) != target) return false;
        buffer.clear();
        position = 0;
        start = target;
        // Even a file that is only written leaves the writing state here; the next Write seeks to
        // the same place once more and enters it again.
        writing = false;
        return true;
    }

    // This must run before the object is deleted, because no destructor flushes or closes. For a
    // file that is only read the result is true even after damage; Failed tells of that.
    bool Close() {
        if (writing) Flush();
        // gzclose also closes the descriptor, so only one of the two may be called. When writing,
        // it puts out the last compressed bytes, so its failure means lost contents; after mere
        // reading nothing can be lost.
        if ((compressed ? gzclose(compressed) != Z_OK : close(descriptor) != 0) && use & Written) failed = true;
        if (failed && !removedOnFailure.empty()) unlink(removedOnFailure.c_str());
        return !failed || use == Read;
    }

    bool Failed() const { return failed; }

    std::string removedOnFailure;  // its own path, for a file beside the one that it will replace

private:
    static constexpr size_t blockSize = 1 << 16;

    // The limit is 32 MiB and 40 times the size on disk: a file of 1 MiB may unpack to 72 MiB. If
    // the size can't be read the limit is 0, and the first unpacked bytes already count as a
    // failure.
    int64_t mostUnpacked() const {  // what people write shrinks to a tenth, at most to a thirtieth
        struct stat state;
        return fstat(descriptor, &state) == 0 ? (32 << 20) + 40 * static_cast<int64_t>(state.st_size) : 0;
    }

    bool Flush() {
        std::string_view rest = buffer;
        while (!rest.empty() && !failed) {
            // gzwrite reports the length as an int, so a part must stay within that range.
            const size_t part = std::min<size_t>(rest.size(), 1 << 30);
            const auto written =
                compressed ? gzwrite(compressed, rest.data(), static_cast<unsigned>(part)) : write(descriptor, rest.data(), part);
            // A call may take only some of the bytes; the loop offers the rest again. An
            // interrupted write to a plain file is repeated, and everything else ends the loop.
            if (written > 0)
                rest.remove_prefix(written);
            else if (compressed || errno != EINTR)
                failed = true;
        }
        // The buffer is emptied after a failure too. As `failed` stays set, later calls write
        // nothing and keep returning false, so no file goes on behind a gap.
        start += static_cast<int64_t>(buffer.size());
        buffer.clear();
        return !failed;
    }

    // With a compressed file this belongs to `compressed`, and only fstat still uses it directly.
    int descriptor;
    gzFile compressed;  // null for a plain file
    int use;
    bool writing;  // what the buffer serves at the moment
    std::string buffer;
    size_t position = 0;
    int64_t start;
    bool failed = false;
};

namespace {

struct {
    std::mutex lock;
    bool enabled = false;
    std::set<std::string> extensions;  // in small letters, with the dot; empty: all
} compression;

// Files of the model, but not what users read and edit themselves
bool isCompressedByDefault(const std::string& path) {
    // db_get_jobname takes the lock of the model while this one is held, so code that holds the
    // model's lock must not call in here.
    const std::lock_guard guard(compression.lock);
    if (!compression.enabled) return false;
    const std::string extension = os::ToLower(tools::GetFileNameExtension(path));
    static const std::set<std::string> plain = {".log", ".ini", ".txt", ".csv", ".xml", ".err", ".lis", ".html", ".htm"};
    // The fixed list goes first: ".txt" stays plain even when the filter names it.
    if (plain.contains(extension) || (!compression.extensions.empty() && !compression.extensions.contains(extension))) return false;
    const std::string folder = db_get_jobname().folder;
    // The added '/' keeps neighbours out: with the model in "/m/hall", a file in "/m/hall2" isn't
    // part of it.
    return !folder.empty() && std::filesystem::absolute(path).string().starts_with(folder + "/");
}

bool beginsCompressed(int descriptor) {
    unsigned char magic[2];
    // A gzip file begins with 1F 8B. pread leaves the position at 0, so the reader that follows
    // still gets these two bytes.
    return pread(descriptor, magic, 2, 0) == 2 && magic[0] == 0x1F && magic[1] == 0x8B;
}

std::string existing(std::string_view path) { return os::FindPath(path).value_or(""); }

// `compress` decides for files that are written; without it the mode and the settings do.
ToolFile_c* openNative(const std::string& native, std::string_view mode, std::optional<bool> compress) {
    const bool append = mode.starts_with('a'), replace = mode.starts_with('w'), both = mode.find('+') != std::string_view::npos;
    const bool writes = append || replace || both;
    // Appending asks for reading too, because beginsCompressed must look at what is already there.
    const int access = both || append ? O_RDWR : replace ? O_WRONLY : O_RDONLY;
    // This has to come before the opening, since O_TRUNC empties the file at once.
    if (writes && !os::KeepOtherNames(native)) return nullptr;
    // A pipe that nobody writes into would keep us waiting.
    const int descriptor = open(native.c_str(),
                                access | O_CLOEXEC | O_NONBLOCK |
                                    (append    ? O_CREAT | O_APPEND
                                     : replace ? O_CREAT | O_TRUNC
                                               : 0),
                                0666);
    struct stat state;
    // Only regular files are read, but writing may also go to a device or a pipe, just not to a
    // folder.
    if (descriptor < 0 || fstat(descriptor, &state) != 0 || (writes ? S_ISDIR(state.st_mode) : !S_ISREG(state.st_mode))) {
        if (descriptor >= 0) close(descriptor);
        return nullptr;
    }

    // Writing to a pipe or a device should wait when it is full. Without this the write would fail
    // with EAGAIN, which Flush takes for a lasting error.
    if (!S_ISREG(state.st_mode)) fcntl(descriptor, F_SETFL, fcntl(descriptor, F_GETFL) & ~O_NONBLOCK);

    // The contents decide, not the name or the mode: what is appended to a compressed file is
    // compressed as well, and to a plain file it stays plain.
    bool packed = state.st_size > 0 && !replace && beginsCompressed(descriptor);
    // A file opened with 'w' has been emptied by now, so its size is 0 and it is treated as a new
    // one. With '+' a new file is always plain.
    if (writes && state.st_size == 0 && !both)
        packed = compress.value_or(mode.find('z') != std::string_view::npos || isCompressedByDefault(native));
    gzFile file = nullptr;
    if (packed) {
        const size_t level = mode.find_first_of("123456789");
        // "w9" becomes "wb9"; without a digit zlib takes its usual level.
        const std::string gzMode = (writes ? "wb" : "rb") + (writes && level != std::string_view::npos ? std::string(1, mode[level]) : "");
        if (!both) file = gzdopen(descriptor, gzMode.c_str());
        if (!file) {  // nothing can be changed in the middle of a compressed file
            // `file` is null, so gzdopen hasn't taken over the descriptor and it must be closed
            // here.
            close(descriptor);
            return nullptr;
        }
        // zlib accepts a buffer size only before the first read or write.
        gzbuffer(file, 1 << 16);
    }
    const int use = both ? ToolFile_c::Read | ToolFile_c::Written : writes ? ToolFile_c::Written : ToolFile_c::Read;
    // Appending to a plain file begins behind its contents, so tool_ftell counts from the
    // beginning of the file. For a compressed one the size on disk says nothing about the unpacked
    // position, and the count begins at 0.
    return new ToolFile_c(descriptor, file, use, append && !packed ? state.st_size : 0);
}

ToolFile_c* openFile(std::string_view path, std::string_view mode, std::optional<bool> compress = {}) {
    // The first letter must be 'r', 'a' or 'w'; what follows it is left to openNative.
    if (path.empty() || mode.empty() || std::string_view("raw").find(mode.front()) == std::string_view::npos) return nullptr;
    return openNative(mode.front() == 'r' ? existing(path) : os::PathForWriting(path), mode, compress);
}

// What gr_fopen has begun, by the path that it will have
struct {
    std::mutex lock;
    std::map<std::string, std::string> besides;
} unfinished;

std::string takeUnfinished(const std::string& target) {
    const std::lock_guard guard(unfinished.lock);
    // Taking the entry out under the lock gives it to one caller only, so two threads can't both
    // move or delete the same file.
    const auto found = unfinished.besides.extract(target);
    return found ? found.mapped() : std::string();
}

bool copyBytes(const std::string& from, const std::string& to) {  // as they are, also compressed ones
    std::error_code failed;
    const std::string beside = os::NameBeside(to);
    std::filesystem::copy(from, beside,
                          std::filesystem::copy_options::recursive | std::filesystem::copy_options::copy_symlinks |
                              std::filesystem::copy_options::overwrite_existing,
                          failed);
    // The copy is complete and on the disk before it takes the name, so a failure on the way
    // leaves an existing target as it was.
    if (!failed && os::SyncFile(beside) && os::ReplaceFile(beside, to)) return true;
    std::filesystem::remove_all(beside, failed);
    return false;
}

}  // namespace

ToolFile_c* tool_fopen(std::string_view path, std::string_view mode) { return openFile(path, mode); }

bool tool_fclose(ToolFile_c** file) {
    if (!file || !*file) return true;
    // The caller's pointer becomes null before anything is closed, so a second call finds nothing
    // to do and returns true.
    const std::unique_ptr<ToolFile_c> closing(std::exchange(*file, nullptr));
    return closing->Close();
}

int tool_fprintf(ToolFile_c* file, const char* format, ...) {
    if (!file) return -1;
    va_list arguments;
    va_start(arguments, format);
    const std::string text = tools::FormatTextVA(format, arguments);
    va_end(arguments);
    return file->Write(text) ? static_cast<int>(text.size()) : -1;
}

bool tool_fwrite(std::string_view bytes, ToolFile_c* file) { return file && file->Write(bytes); }

size_t tool_fread(char* target, size_t size, ToolFile_c* file) {
    size_t done = 0;
    // The request may span several blocks. Fewer bytes than `size` come back only at the end of
    // the file or after an error.
    while (file && done < size && file->Fill()) {
        const std::string_view part = file->Unread().substr(0, size - done);
        std::memcpy(target + done, part.data(), part.size());
        file->Skip(part.size());
        done += part.size();
    }
    return done;
}

// Unlike feof of C, this looks ahead and is true as soon as nothing is left, before a read has
// failed. It is also true for a file that is only written.
bool tool_feof(ToolFile_c* file) { return !file || !file->Fill(); }
bool tool_fseek(ToolFile_c* file, int64_t position) { return file && file->Seek(position); }
int64_t tool_ftell(ToolFile_c* file) { return file ? file->Position() : -1; }

bool tool_read_line(ToolFile_c* file, std::string& line, int flags) {
    const auto unwanted = [&] {
        const std::string_view text = tools::Trimmed(line);
        // Bit 1 passes over blank lines and bit 2 over comments. "//" may be indented, but '#' and
        // ';' must be the first character of the line, which is why bit 4 trims only after this
        // test.
        return (flags & 1 && text.empty()) || (flags & 2 && (text.starts_with("//") || line.starts_with('#') || line.starts_with(';')));
    };
    do {
        if (!file || !file->Fill()) return false;
        line.clear();
        // A line can go on in the next block, so pieces are joined until a '\n' turns up. From
        // "ab\ncd" the part is "ab", shorter than the rest, and Skip takes 3 bytes. A last line
        // without '\n' counts too.
        for (bool ended = false; !ended && file->Fill();) {
            const std::string_view unread = file->Unread(), part = unread.substr(0, unread.find('\n'));
            line += part;
            ended = part.size() < unread.size();
            file->Skip(part.size() + ended);
        }
        if (line.ends_with('\r')) line.pop_back();
    } while (unwanted());
    if (flags & 4) line = std::string(tools::Trimmed(line));
    return true;
}

std::vector<std::string> tool_read_lines(std::string_view path, int flags) {
    std::vector<std::string> lines;
    const ToolFilePtr file = tool_open(path, "r");
    // A file that can't be opened gives no lines, just like an empty one.
    for (std::string line; tool_read_line(file.get(), line, flags);) lines.push_back(line);
    return lines;
}

ToolFile_c* gr_fopen(std::string_view path, std::string_view mode, bool compress) {
    if (mode.starts_with('r')) return openFile(path, mode);
    // An earlier attempt at the same target that was neither moved nor dropped is given up.
    gr_fdrop(path);
    const std::string target = os::PathForWriting(path), beside = path.empty() ? "" : os::MakeBeside(target);
    if (beside.empty()) return nullptr;
    // Appending needs the old contents, so they are first copied into the new file, packed or
    // unpacked as `compress` says. If that copy fails nothing is opened, or the later move would
    // lose them.
    const bool isReady = !mode.starts_with('a') || !tool_exist_file(path) || tool_copy_file_with_compression(path, beside, compress);
    ToolFile_c* const file = isReady ? openFile(beside, mode, compress) : nullptr;
    if (!file) {
        unlink(beside.c_str());
        return nullptr;
    }
    file->removedOnFailure = beside;
    const std::lock_guard guard(unfinished.lock);
    // The entry is made last, so gr_fmove finds only files that could be opened.
    unfinished.besides[target] = beside;
    return file;
}

bool gr_fclose(ToolFile_c** file) { return tool_fclose(file); }

bool gr_fmove(std::string_view path) {
    const std::string target = os::PathForWriting(path), beside = takeUnfinished(target);
    if (beside.empty()) return false;
    // The file must be closed by now, since Close writes the last block. Syncing before the
    // replacement keeps a crash from leaving the name with contents that never reached the disk.
    if (os::SyncFile(beside) && os::ReplaceFile(beside, target)) return true;
    unlink(beside.c_str());
    return false;
}

void gr_fdrop(std::string_view path) {
    if (const std::string beside = takeUnfinished(os::PathForWriting(path)); !beside.empty()) unlink(beside.c_str());
}

bool tool_copy_file_with_compression(std::string_view from, std::string_view to, bool compress) {
    struct stat state;
    // Reading unpacks and writing packs as asked, so this also turns a compressed file into a
    // plain one and back.
    ToolFilePtr source = tool_open(from, "r");
    if (!source || stat(existing(from).c_str(), &state) != 0) return false;
    os::NewFile_c copy(os::PathForWriting(to));
    ToolFilePtr target(openFile(copy.Path(), "w", compress));
    const bool copied = target && tool_copy_file_contents(source.get(), target.get());
    // Closing stands first so that it also happens after a failed copy, and the last bytes are
    // written before the times are set; writing later would change them again.
    if (!(tool_close(target) && copied)) return false;
    const timespec times[2] = {state.st_atim, state.st_mtim};
    utimensat(AT_FDCWD, copy.Path().c_str(), times, 0);
    return copy.Replace();
}

bool tool_copy_file_contents(ToolFile_c* from, ToolFile_c* to) {
    if (!from || !to) return false;
    while (from->Fill()) {
        if (!to->Write(from->Unread())) return false;
        from->Skip(from->Unread().size());
    }
    // Fill gives false at the end and after an error alike; only Failed separates them. Bytes may
    // still wait in `to`, so the caller must check its closing as well.
    return !from->Failed();
}

bool tool_rename_file(std::string_view from, std::string_view to) {
    const auto source = os::FindPath(from);
    if (!source) return false;
    // "Name" to "name" changes the letters of one file.
    const std::string target =
        os::CompareNoCase(os::NativePath(from), os::NativePath(to)) == 0 ? os::NativePath(to) : os::PathForWriting(to);
    struct stat state;
    if (lstat(target.c_str(), &state) == 0 && S_ISDIR(state.st_mode)) return false;
    if (os::ReplaceFile(*source, target)) return true;
    // EXDEV means that the two paths lie on different file systems, where renaming is impossible
    // and copying takes its place. The source goes only after the copy stands; if it can't be
    // removed, both exist and the result is false.
    if (errno != EXDEV || !copyBytes(*source, target)) return false;
    std::error_code failed;
    std::filesystem::remove_all(*source, failed);
    return !failed;
}

bool tool_remove_file(std::string_view path) {
    const auto found = os::FindPath(path);
    // A file that isn't there counts as removed unless os::LeadsOut answers true.
    return found ? unlink(found->c_str()) == 0 : !os::LeadsOut(os::NativePath(path));
}

bool tool_compare_files(std::string_view a, std::string_view b) {
    const ToolFilePtr one = tool_open(a, "r"), other = tool_open(b, "r");
    if (!one || !other) return false;
    while (one->Fill() && other->Fill()) {
        // The blocks may differ in length: with 65536 and 40000 bytes waiting, 40000 are compared,
        // and then only the second file reads on. Compressed files are compared by what they
        // contain.
        const size_t common = std::min(one->Unread().size(), other->Unread().size());
        if (one->Unread().substr(0, common) != other->Unread().substr(0, common)) return false;
        one->Skip(common);
        other->Skip(common);
    }
    // Equal means that both ended together and without an error; a file that is the beginning of
    // the other still has bytes left on one side.
    return !one->Fill() && !other->Fill() && !one->Failed() && !other->Failed();
}

bool tool_exist_file(std::string_view path) {
    const auto found = os::FindPath(path);
    struct stat state;
    return found && stat(found->c_str(), &state) == 0 && S_ISREG(state.st_mode);
}

bool tool_file_is_available(std::string_view path, std::string_view mode) {
    const bool writes = mode.find_first_of("wa+") != std::string_view::npos;
    if (tool_exist_file(path)) return access(existing(path).c_str(), writes ? W_OK : R_OK) == 0;
    if (mode.starts_with('r') || path.empty() || tool_exist_directory(path)) return false;
    // A new file needs a folder that may be written and entered. Nothing is made to find out.
    const std::string folder = tool_get_dir_from_filename(os::PathForWriting(path));
    return access(folder.empty() ? "." : folder.c_str(), W_OK | X_OK) == 0;
}

int64_t tool_get_file_size(std::string_view path) {
    struct stat state;
    // This is the size on disk, so a compressed file may give fewer bytes than tool_fread
    // delivers.
    return stat(existing(path).c_str(), &state) == 0 ? state.st_size : -1;
}

int64_t tool_get_file_modification_time(std::string_view path) {
    struct stat state;
    return stat(existing(path).c_str(), &state) == 0 ? state.st_mtim.tv_sec : 0;
}

void dbSetFileCompressEnabled(bool enabled) {
    const std::lock_guard guard(compression.lock);
    compression.enabled = enabled;
}

void dbSetFileCompressFilter(std::string_view extensions) {
    const std::lock_guard guard(compression.lock);
    compression.extensions.clear();
    while (!extensions.empty()) {
        const std::string word = os::ToLower(extensions.substr(0, extensions.find_first_of(" ,;")));
        extensions.remove_prefix(std::min(word.size() + 1, extensions.size()));
        // "*.DAT, b" gives ".dat" and ".b"; the empty word between comma and space is passed over.
        // "*.*" has no letters and adds nothing, so alone it leaves the set empty, which stands
        // for all extensions.
        const size_t letters = word.find_first_not_of("*.");  // "ext", ".ext" and "*.ext"
        if (letters != std::string::npos) compression.extensions.insert("." + word.substr(letters));
    }
}

std::string tools::ReadLineIgnoreComments(ToolFile_c* file, int commentKind) {
    std::string line;
    for (bool inBlock = false; tool_read_line(file, line, 1 | 4);) {
        if (!inBlock && line.starts_with("/*")) inBlock = true;
        if (inBlock) {
            const size_t end = line.find("*/");
            if (end == std::string::npos) continue;
            inBlock = false;
            line = std::string(Trimmed(std::string_view(line).substr(end + 2)));
        }
        // A returned line is never empty, so an empty result means the end of the file. Lines with
        // '#' are comments only for kind 0.
        if (!line.empty() && !line.starts_with("//") && !(commentKind == 0 && line.starts_with('#'))) return line;
    }
    return {};
}

bool tools::SaveFile(std::string_view path, std::string_view bytes) {
    if (path.empty()) return false;
    os::NewFile_c target(os::PathForWriting(path));
    // The file is written plain whatever the settings say. The path is used as os::NewFile_c gives
    // it, without being resolved again.
    ToolFilePtr file(openNative(target.Path(), "w", false));
    const bool written = tool_fwrite(bytes, file.get());
    return tool_close(file) && written && target.Replace();
}

std::optional<std::string> tools::LoadFile(std::string_view path) {
    const ToolFilePtr file = tool_open(path, "r");
    if (!file) return std::nullopt;
    std::string bytes;
    std::error_code unknown;
    // The size is only a hint that saves moving the text as it grows; a compressed file will need
    // more.
    if (const auto size = std::filesystem::file_size(existing(path), unknown); !unknown) bytes.reserve(size);
    for (; file->Fill(); file->Skip(file->Unread().size())) bytes += file->Unread();
    // A damaged or cut off file gives no value instead of its first part, while an empty file
    // gives an empty text.
    return file->Failed() ? std::nullopt : std::optional(std::move(bytes));
}

class tools::FOut_c::Buffer_c : public std::streambuf {
public:
    explicit Buffer_c(ToolFile_c* file) : file(file) {}
    bool Close() { return tool_close(file); }

protected:
    // No buffer is set up in the stream, so single characters come here and longer texts to
    // xsputn; ToolFile_c gathers them into blocks.
    int_type overflow(int_type c) override {
        const char byte = traits_type::to_char_type(c);
        return tool_fwrite({&byte, 1}, file.get()) ? c : traits_type::eof();
    }
    std::streamsize xsputn(const char* bytes, std::streamsize count) override {
        return tool_fwrite({bytes, static_cast<size_t>(count)}, file.get()) ? count : 0;
    }

private:
    ToolFilePtr file;
};

tools::FOut_c::FOut_c(std::string_view path, int level, bool compress) : stream(nullptr) {
    ToolFile_c* const file = openFile(path, level >= 1 && level <= 9 ? "w" + std::to_string(level) : "w", compress);
    buffer = std::make_unique<Buffer_c>(file);
    // Setting the buffer clears the state of the stream, so the badbit for a file that couldn't be
    // opened has to follow it.
    stream.rdbuf(buffer.get());
    // Numbers are written with a point and without grouping, whatever the global locale is.
    stream.imbue(std::locale::classic());
    if (!file) stream.setstate(std::ios::badbit);
}

// The result is lost here; who needs to know whether everything was written calls Close before.
tools::FOut_c::~FOut_c() { Close(); }
std::ostream& tools::FOut_c::Stream() { return stream; }
// Closing comes first so that it happens even when the stream has failed before; the state then
// adds the errors of earlier output.
bool tools::FOut_c::Close() { return buffer->Close() && stream.good(); }
