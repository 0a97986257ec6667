#pragma once

// The files through which the program and the clash engine talk: objects and rules go out, findings come back while the engine works.
// Lengths are in metres. The engine's side is platform/programs/clashcheck/.

#include <array>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "view/containers/geometry_container.h"

class TemporaryFile_c {  // gone with this object
public:
    explicit TemporaryFile_c(std::string_view prefix);
    ~TemporaryFile_c();
    TemporaryFile_c(const TemporaryFile_c&) = delete;
    TemporaryFile_c& operator=(const TemporaryFile_c&) = delete;

    const std::string& Path() const { return path; }  // empty when it couldn't be made
    void Remove();

private:
    std::string path;
};

struct ClashSolid_s {  // as a reference file stores it
    uint32_t type = 0;
    std::vector<char> bytes;
};

class ClashCheckInputWriter {
public:
    using Box_t = std::array<double, 6>;         // minimum, maximum
    using Placement_t = std::array<double, 12>;  // x axis, y axis, z axis, origin
    static constexpr Placement_t identity{1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};

    ClashCheckInputWriter();

    // Groups are what the rules name. False when the object couldn't be written; it is left out then.
    bool AddSolid(int id, int group, const Box_t&, const ClashSolid_s&, const Placement_t& = identity);
    bool AddMesh(int id, int group, const GeometryObjectLib::CGeometryContainer&);
    bool AddPair(int groupA, int groupB);  // these aren't tested against each other
    bool Finish();                         // after that nothing can be added. False when something is missing in the files

    const std::string& DataFile() const { return data.Path(); }
    const std::string& RulesFile() const { return rules.Path(); }

private:
    struct CloseFile_s {
        void operator()(FILE* file) const { std::fclose(file); }
    };
    using File_t = std::unique_ptr<FILE, CloseFile_s>;

    TemporaryFile_c data, rules;
    File_t dataStream, rulesStream;
    uint32_t objects = 0, pairs = 0;
    bool isComplete = true;
};

struct ClashCheckMessage {
    enum Kind_e { None, Inside, ExactMatch, Clash, ClashAtPoints, FailedSolid, CutThrough, OtherClash, Unused };
    using Item_t = std::array<double, 6>;  // a box

    int kind = None;
    int first = 0, second = 0;  // of `Inside` the second lies inside the first
    double value = 0;           // how deep a `Clash` is
    std::string text;           // the reason of a `FailedSolid`; at most 1023 bytes
    std::vector<Item_t> items;
    Item_t whole{};  // the box of a `Clash`, the two points of `ClashAtPoints`
};

class ClashCheckResultReader {
public:
    explicit ClashCheckResultReader(const std::string& path) : path(path) {}

    bool Next(ClashCheckMessage&);  // false while nothing complete is left; what is cut off comes whole later
    uint32_t Done() const { return done; }
    uint32_t Total() const { return total; }

private:
    std::string path, pending;
    size_t next = 0;    // in `pending`
    uint64_t read = 0;  // bytes of the file that are in `pending` or were there
    uint32_t done = 0, total = 0;
};
