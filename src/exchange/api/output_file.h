#pragma once

#include <string>
#include <string_view>

#include "fundora/file.h"

// A file that is written piece by piece, so that a large one takes no memory. It takes its place when it is closed, whole or not at all.
class OutputFile_c {
public:
    explicit OutputFile_c(const std::string& path) : path(path), file(gr_fopen(path, "w", false)) {}
    ~OutputFile_c() {
        gr_fclose(&file);
        gr_fdrop(path);  // unless it has taken its place
    }
    OutputFile_c(const OutputFile_c&) = delete;
    OutputFile_c& operator=(const OutputFile_c&) = delete;

    void operator+=(std::string_view text) { isSound = isSound && tool_fwrite(text, file); }
    bool Close() {
        const bool isClosed = gr_fclose(&file);
        return isSound && isClosed && gr_fmove(path);
    }

private:
    const std::string path;
    ToolFile_c* file;
    bool isSound = true;
};
