#pragma once

// What a foreign model file holds: its objects as a tree, their meshes, colours and attributes. A content never changes once it is read, so
// any thread may ask it; a newer file gives a new content, and who still shows the old one keeps it alive. Metres, in the file's own
// system.

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "geometry/plain.h"
#include "intaka/class.h"
#include "intakor/attribute_row.h"

namespace Intakor {

enum Format_e { FORMAT_NONE, FORMAT_IFC, FORMAT_DXF, FORMAT_STEP, FORMAT_IGES };

struct ImportOptions_s {
    std::string layers{};  // names with ';' between them that are left out
    double tolerance = 0.0005;
    bool cache = true;
};
using Progress_t = std::function<bool(int done, int total)>;  // false cancels

struct Header_s {
    std::string timeStamp, viewDefinition, originatingSystem, schemaIdentifiers;
};
struct Layer_s {
    std::string name;
    bool shown = true;
    int count = 0;
};
using Guid_t = std::array<uint8_t, 16>;

struct Object_s {
    int id = -1;                // for this session, unique over all open files; models store GUIDs only
    int parent = -1;            // -1 at the top
    int layer = -1, mesh = -1;  // -1: none
    int colour = -1, cls = -1;
    std::string name;
    Guid_t guid{};
    geometry::Extrema_c box;    // in its place
    bool isIncomplete = false;  // the file tells its form, but not so that it can be read
};
struct Mesh_s {
    Vector_c origin;            // of the points and lines, so that large coordinates keep their digits
    std::vector<float> points;  // x y z
    std::vector<uint32_t> triangles;
    std::vector<float> lines;  // pairs of points
    float lineWidth = 0;
    bool closed = false;
    std::vector<uint32_t> edges;  // pairs of points: where faces meet at more than 20°
};
struct Colour_s {
    uint8_t red = 255, green = 255, blue = 255, alpha = 255;
    bool twoSided = false;
    friend bool operator==(const Colour_s&, const Colour_s&) = default;
};

enum Change_e { CHANGE_NEW = 1, CHANGE_MODIFIED = 2, CHANGE_DELETED = 4, CHANGE_NONE = 8 };
using Comparison_t = std::map<Guid_t, int>;

struct Content_s;  // as importers make it and the cache keeps it: content.h

struct ReferenceFile {
    // The open one when it still fits the file, else from the cache, else imported. Null and the reason; never a half-read content.
    static std::shared_ptr<const ReferenceFile> Open(const std::string& path, const ImportOptions_s& = {}, const Progress_t& = {},
                                                     std::string* error = nullptr);
    static std::shared_ptr<const ReferenceFile> Find(int foreignObject);  // the open file that it belongs to
    static void RemoveOldCache(uint64_t maxBytes = 4ull << 30);           // the least recently used first

    const std::string& GetPath() const { return path; }
    const Header_s& GetHeader() const;

    int getObjectCountByClassIndexCount() const;  // the classes that occur, by name
    Intaka::ReferenceObjectClass getClassOfObjectCountByClass(int) const;
    int getCountOfObjectCountByClass(int) const;
    std::vector<Layer_s> GetLayers() const;  // also those that the options leave out

    const geometry::Extrema_c& GetBox() const;
    int GetCount() const;
    int GetFirst() const { return first; }  // identifiers run from here without gaps

    const Object_s& GetObject(int foreignObject) const;
    int FindByGuid(std::span<const uint8_t, 16>) const;         // -1: none
    std::span<const int> GetChildren(int foreignObject) const;  // of -1: those at the top
    const Mesh_s& GetMesh(int mesh) const;                      // objects of one shape share it
    const geoMatrix4x3_t& GetPlacement(int foreignObject) const;
    Colour_s GetColour(int colour) const;  // white where the file says nothing
    Intaka::ReferenceObjectClass GetClass(int foreignObject) const;
    const char* GetIfcEntityName(int foreignObject) const;      // "IfcBeam"; "" for other formats
    bool FillRow(int foreignObject, AttributeTableRow&) const;  // -1: the project

    // By GUID. The options: geometry, place, name and class, attributes; all false means all.
    Comparison_t Compare(const ReferenceFile& other, const bool option[4]) const;

    ReferenceFile(std::string path, std::unique_ptr<Content_s>);
    ~ReferenceFile();

private:
    void GiveOwnGuids(const std::vector<int>& doubles);

    std::string path;
    std::unique_ptr<Content_s> content;
    int first = 0;
    std::vector<std::vector<int>> children;  // [0]: at the top
    std::vector<int> levels;
    std::map<Guid_t, int> byGuid;
    std::vector<std::pair<Intaka::ReferenceObjectClass, int>> classCounts;
};

}  // namespace Intakor
