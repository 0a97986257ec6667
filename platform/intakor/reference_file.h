#pragma once

// The content of a foreign model file. Once read it never changes, so anybody may ask it from any thread; a newer file gives another
// content. Metres, in the file's own coordinate system. Objects are known by an identifier that is unique over all open files of this
// session and by a GUID that is the same after each reading: store only the latter.

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "geometry/plain.h"
#include "intaka/class.h"
#include "intakor/attribute_row.h"

namespace Intakor {

struct ImportOptions_s {
    std::string layers;         // that are read, separated by ';'; empty: all
    double tolerance = 0.0005;  // of meshes, metres
    bool cache = true;
};
using Progress_t = std::function<bool(int done, int total)>;  // false cancels, and nothing is left behind

struct Header_s {
    std::string timeStamp, viewDefinition, originatingSystem, schemaIdentifiers;
};
struct Layer_s {
    std::string name;
    bool shown = true;
    int count = 0;
};
struct Comparison_t {  // by object: 1 new 2 changed 4 deleted 8 equal
    std::vector<std::pair<int, int>> states;
};
struct Object_s {
    int id = -1, parent = -1;  // -1 at the top
    int layer = 0, mesh = -1;  // -1 without geometry
    int colour = 0, cls = 0;
    std::string name;
    std::array<uint8_t, 16> guid{};
    geometry::Extrema_c box;
};
struct Mesh_s {
    Vector_c origin;  // points are relative to it, so that far coordinates keep their digits
    std::vector<float> points;
    std::vector<uint32_t> triangles;
    std::vector<float> lines;  // pairs of points
    float lineWidth = 1;
    bool closed = false;
    std::vector<uint32_t> edges;  // pairs of indices, where faces meet at more than 20 degrees
};
struct Colour_s {
    uint8_t red = 255, green = 255, blue = 255, alpha = 255;
    bool twoSided = false;
};

struct ReferenceFile {
    // The open one when it still fits, else from the cache, else imported. Null and the reason; never a half-read content.
    static std::shared_ptr<const ReferenceFile> Open(const std::string& path, const ImportOptions_s& = {}, const Progress_t& = {},
                                                     std::string* error = nullptr);
    static std::shared_ptr<const ReferenceFile> Find(int foreignObject);  // the open file that it belongs to
    static void RemoveOldCache(uint64_t maxBytes = 4ull << 30);           // the longest unused first

    const std::string& GetPath() const;
    int GetFormat() const;  // 1 IFC 2 STEP 3 IGES 4 DXF
    const Header_s& GetHeader() const;
    int getObjectCountByClassIndexCount() const;  // classes that occur, by name
    Intaka::ReferenceObjectClass getClassOfObjectCountByClass(int) const;
    int getCountOfObjectCountByClass(int) const;
    std::vector<Layer_s> GetLayers() const;  // in the order of the file, also those left out
    const geometry::Extrema_c& GetBox() const;
    int GetCount() const;
    int GetFirst() const;                                                             // identifiers run from here without gaps
    Comparison_t Compare(const ReferenceFile& other, const bool (&option)[4]) const;  // geometry, place, name and class, attributes

    const Object_s& GetObject(int foreignObject) const;
    int FindByGuid(std::span<const uint8_t, 16>) const;  // -1 none
    std::span<const int> GetChildren(int) const;         // of -1: the top ones
    int GetLevel(int) const;                             // 0: the whole file
    int GetDepth() const;
    int GetAtLevel(int, int level) const;  // the ancestor that picking at the level means
    const Mesh_s& GetMesh(int mesh) const;
    const geoMatrix4x3_t& GetPlacement(int foreignObject) const;  // of its mesh, which may occur many times
    Colour_s GetColour(int colour) const;
    bool FillRow(int foreignObject, AttributeTableRow&) const;  // -1: the project
    const char* GetIfcEntityName(int foreignObject) const;      // "" for other formats

    ~ReferenceFile();
    struct Content_s;
    explicit ReferenceFile(std::unique_ptr<Content_s>);

private:
    std::unique_ptr<Content_s> content;
};

}  // namespace Intakor
