#pragma once

// Files. One handle for plain and compressed ones: reading finds out by itself which it is, writing compresses with a "z" in the mode.
// Paths may contain '\' and differ from the file's name in the case of letters. Any thread may call what stands here.
// A full disk shows at closing at the latest: whoever writes looks at the answer of tool_fclose.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <ostream>
#include <string>
#include <string_view>
#include <vector>

class ToolFile_c;

// Modes "r", "w", "a", each with "b", "z", "+" in any order; null on failure. Text and binary are the same.
ToolFile_c* tool_fopen(std::string_view path, std::string_view mode);
bool tool_fclose(ToolFile_c**);  // clears the pointer; true when everything was written. Null is true

struct ToolFileCloser {
    void operator()(ToolFile_c* file) const { tool_fclose(&file); }
};
using ToolFilePtr = std::unique_ptr<ToolFile_c, ToolFileCloser>;
inline ToolFilePtr tool_open(std::string_view path, std::string_view mode) { return ToolFilePtr(tool_fopen(path, mode)); }
inline bool tool_close(ToolFilePtr& file) {  // for writers that own their file
    ToolFile_c* open = file.release();
    return tool_fclose(&open);
}

int tool_fprintf(ToolFile_c*, const char* format, ...) __attribute__((format(printf, 2, 3)));  // characters written or -1; always '.'
bool tool_fwrite(std::string_view bytes, ToolFile_c*);
size_t tool_fread(char* buffer, size_t size, ToolFile_c*);
bool tool_feof(ToolFile_c*);                     // true as soon as nothing is left to read
bool tool_fseek(ToolFile_c*, int64_t position);  // slow in a compressed file that is read, false in one that is written
int64_t tool_ftell(ToolFile_c*);

// The next line, of any length, without its end ("\n" or "\r\n"); false at the end of the file.
// Flags add up: 1 skips empty lines, 2 skips comments (lines that begin with "//" after blanks, or with '#' or ';' in column 1), 4 trims.
bool tool_read_line(ToolFile_c*, std::string& line, int flags = 0);
std::vector<std::string> tool_read_lines(std::string_view path, int flags = 0);  // a whole small file; empty when it can't be opened

// Written beside the target, and renamed by gr_fmove once closed.
ToolFile_c* gr_fopen(std::string_view path, std::string_view mode, bool compress);
bool gr_fclose(ToolFile_c**);
bool gr_fmove(std::string_view path);  // true when everything was written and the file stands in place; else the old file is whole
void gr_fdrop(std::string_view path);  // in place of gr_fmove, for what is not worth keeping

// All of these answer true for success, unlike functions of similar names in the C library.
bool tool_copy_file_with_compression(std::string_view from, std::string_view to, bool compress);  // keeps the modification time
bool tool_copy_file_contents(ToolFile_c* from, ToolFile_c* to);                                   // the rest of one, behind the other
bool tool_rename_file(std::string_view from, std::string_view to);          // replaces an existing file; moves a folder to a free name, too
bool tool_remove_file(std::string_view path);                               // true when it is gone afterwards
bool tool_compare_files(std::string_view a, std::string_view b);            // equal contents, compressed or not
bool tool_exist_file(std::string_view path);                                // a regular file
bool tool_file_is_available(std::string_view path, std::string_view mode);  // could be opened so; changes nothing
int64_t tool_get_file_size(std::string_view path);                          // -1 when missing
int64_t tool_get_file_modification_time(std::string_view path);             // seconds since 1970 UTC; 0 when missing

// What tool_fopen does for files in the model folder when the mode has no "z". Logs, exports and settings stay plain.
void dbSetFileCompressEnabled(bool);
void dbSetFileCompressFilter(std::string_view extensions);  // separated by blanks, ',' or ';'; empty: all

namespace tools {

// The next line that is neither empty nor a comment, trimmed; empty at the end of the file. Comments begin with "//" or, for kind 0 only,
// with '#'; "/*" at the beginning of a line opens a block up to "*/".
std::string ReadLineIgnoreComments(ToolFile_c*, int commentKind = 0);

bool SaveFile(std::string_view path, std::string_view bytes);  // beside the target, flushed, renamed: all or nothing
std::optional<std::string> LoadFile(std::string_view path);

class FOut_c {  // an output stream into a file, whose numbers have '.' whatever the locale
public:
    FOut_c(std::string_view path, int level, bool compress);  // level: of compression, 1 to 9; others mean the usual one
    ~FOut_c();
    FOut_c(const FOut_c&) = delete;
    FOut_c& operator=(const FOut_c&) = delete;

    std::ostream& Stream();
    bool Close();  // true when everything was written

private:
    class Buffer_c;
    std::unique_ptr<Buffer_c> buffer;
    std::ostream stream;
};

}  // namespace tools
