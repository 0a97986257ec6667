#pragma once

// A reference file's content while an importer makes it. For the library's own sources.

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "intakor/limits.h"
#include "intakor/reference_file.h"

namespace Intakor {

struct Row_s {              // what AttributeTableRow answers; sets are shared between objects
    std::vector<int> sets;  // in Content_s::sets
    std::optional<Product_s> product;
    std::optional<Material_s> material;
    std::optional<MaterialLayerSetUsage_s> layers;
    std::vector<std::pair<std::string, std::string>> pairs;

    int parametric = 0;  // Intaka::AttributeType_t
    std::string profile;
    Vector_c origin, xDir, along, extent;  // along: the extrusion, or the y direction of a box
    std::vector<double> dimensions;
    std::vector<Vector_c> outline;
};

struct Content_s {
    int format = FORMAT_NONE;
    Header_s header;
    geometry::Extrema_c box;
    std::vector<Layer_s> layers;
    std::vector<Object_s> objects;  // id and parent are indices here until the file is opened
    std::vector<geoMatrix4x3_t> placements;
    std::vector<Mesh_s> meshes;
    std::vector<Colour_s> colours;
    std::vector<Intaka::ReferenceObjectClass> classes;
    std::vector<CustomSet_s> sets;
    std::vector<Row_s> rows;  // of each object, and of the project behind them

    int AddColour(const Colour_s&);
    int AddClass(const Intaka::ReferenceObjectClass&);
    int AddLayer(const std::string& name);

private:
    std::map<std::string, int> places;  // of what was added, by its kind and name
    int placeOf(std::string key, size_t next);
};

struct Import_s {  // one reading
    const ImportOptions_s& options;
    const Progress_t& progress;
    std::string error;

    bool Goes(int done, int total) {
        if (!progress || progress(done, total)) return true;
        error = "cancelled";
        return false;
    }
    bool IsLeftOut(const std::string& layer) const;
};

// False, with the reason, when there is no whole file of the format.
bool ImportIfc(std::string bytes, Content_s&, Import_s&);
bool ImportDxf(std::string bytes, Content_s&, Import_s&);
bool ImportShapes(const std::string& path, Content_s&, Import_s&);  // STEP and IGES, by the content's format

std::string ToCache(Content_s&);
bool FromCache(std::string_view, Content_s&);

Guid_t GuidOf(std::string_view text);  // for objects to which the file gives none

}  // namespace Intakor
