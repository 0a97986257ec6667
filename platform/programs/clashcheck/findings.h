#pragma once

// What the clash engine writes while it works. Any thread may tell something; each record goes into the file whole.

#include <cstdint>
#include <cstdio>
#include <memory>
#include <mutex>
#include <string>

#include "voluma/overlap.h"

class Findings_c {
public:
    explicit Findings_c(const char* path) : file(std::fopen(path, "wb"), std::fclose) {
        if (file) std::setvbuf(file.get(), nullptr, _IONBF, 0);
    }
    bool IsOpen() const { return file != nullptr; }

    void Progress(uint32_t done, uint32_t total);
    void Inside(int32_t inner, int32_t outer);
    void ExactMatch(int32_t a, int32_t b);
    void Clash(int32_t a, int32_t b, const solids::Overlap_s&);
    void CutThrough(int32_t a, int32_t b, const solids::Overlap_s&);  // the first goes through the second
    void Failed(int32_t id, const std::string& reason);

private:
    void Write(const std::string& record);

    std::unique_ptr<FILE, int (*)(FILE*)> file;
    std::mutex mutex;
};
