#pragma once

// DXF of any release, as text or binary: entities, blocks, layers, and their geometry as polylines, faces and texts. Files come from
// outside: nothing in them is trusted, and a broken one is refused as a whole. Of a drawing with sheets, only the model is read.

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "geometry/plain.h"

namespace Intakor {

struct DxfValue_s {
    int code;
    std::string_view text;
};

struct DxfEntity_s {
    std::string_view type;
    std::vector<DxfValue_s> values;
    std::vector<DxfEntity_s> vertices;  // of an old POLYLINE; the attributes of an INSERT

    std::string_view Text(int code, std::string_view missing = {}) const;  // the first value of that code
    double Number(int code, double missing = 0) const;
    bool HasCoordinates() const;  // false: one of them is no number
    int Int(int code, int missing = 0) const;
    Vector_c Point(int code) const;  // code, code + 10, code + 20
};

struct DxfBlock_s {
    Vector_c base;
    std::vector<DxfEntity_s> entities;
    std::string_view drawing;  // the file that holds its content; empty: this one
};

struct DxfShape_s {  // one piece of an entity, in the system of its normal (the arbitrary axis algorithm gives x and y)
    enum Kind { Polyline, Face, Solid, Text, Point } kind;
    std::vector<Vector_c> points;   // a closed polyline repeats its first one. Text: its place
    short edges[4] = {1, 1, 1, 1};  // of a face: visible
    double thickness = 0;
    Vector_c normal{0, 0, 1};
    std::string text, font;                     // with the font file of its style
    double height = 0, stretch = 1, angle = 0;  // radians
    Vector_c along{}, up{};                     // of a text: as long as its capital letters are high, and as it leans
};

class DxfFile_c {
public:
    static std::optional<DxfFile_c> Read(const std::string& path);        // null for what is no whole drawing
    static std::optional<std::string> ReadText(const std::string& path);  // binary DWG by way of LINEARA_DWG_CONVERTER
    static std::optional<DxfFile_c> Parse(std::string content);

    const std::vector<DxfEntity_s>& GetEntities() const { return entities; }
    const DxfBlock_s* FindBlock(std::string_view name) const;
    double GetMetres() const;  // that one of its units stands for; of a file that tells none a millimetre

    // Calls use(entity, colour index, shapes) for each entity that draws something, with the contents of inserted blocks in place. What
    // lies in a block comes in world coordinates, normal (0, 0, 1). A false answer ends the walk; so do 10 million entities: then false.
    using Use_t = std::function<bool(const DxfEntity_s&, int colour, const std::vector<DxfShape_s>&)>;
    // `isUnread`: there are solids, surfaces, double lines or other drawings, which are not drawn.
    bool ForEach(const Use_t&, bool* isUnread = nullptr) const;
    // The same for one of GetEntities, with its points. `left` counts down what all of them together may draw. `isUnread`: whatever else
    // can't be drawn counts, too.
    bool ForEachOf(const DxfEntity_s&, int& left, bool& isUnread, const Use_t&) const;
    static constexpr int mostEntities = 10'000'000;

private:
    struct Walk_s;
    std::vector<DxfShape_s> shapesOf(const DxfEntity_s&) const;
    bool walk(Walk_s&, const std::vector<DxfEntity_s>&, const geoMatrix4x3_t*, int depth, std::string_view blockLayer,
              int blockColour) const;

    std::shared_ptr<const std::string> content;  // all texts lie in it
    std::vector<DxfEntity_s> entities;
    std::map<std::string, DxfBlock_s> blocks;  // by name in capitals
    std::map<std::string, int> layerColours;   // below 0: the layer is off or frozen
    std::map<std::string, std::string> fonts;  // by style
    int insertUnits = 0;
};

geoMatrix4x3_t DxfAxes(const Vector_c& normal);  // from an entity's own system to the world

}  // namespace Intakor
