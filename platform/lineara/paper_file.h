#pragma once

#include <cairo.h>

#include <cstdio>
#include <string>

namespace lineara {

class PaperFile_c {  // the stream of a document. By a file's name the library reports success on a full disk
public:
    explicit PaperFile_c(const std::string& path) : file(std::fopen(path.c_str(), "wb")) {}
    ~PaperFile_c() { Close(); }
    PaperFile_c(const PaperFile_c&) = delete;
    PaperFile_c& operator=(const PaperFile_c&) = delete;

    static cairo_status_t Write(void* stream, const unsigned char* data, unsigned int length) {
        auto& paper = *static_cast<PaperFile_c*>(stream);
        if (paper.file && std::fwrite(data, 1, length, paper.file) == length) return CAIRO_STATUS_SUCCESS;
        paper.isWhole = false;
        return CAIRO_STATUS_WRITE_ERROR;
    }
    bool Close() {  // true when all was written
        if (!file || std::fclose(file) != 0) isWhole = false;
        file = nullptr;
        return isWhole;
    }

private:
    std::FILE* file;
    bool isWhole = true;
};

}  // namespace lineara
