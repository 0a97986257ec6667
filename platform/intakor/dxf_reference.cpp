// DXF as a reference file: one object for each entity and each insert.

#include <cmath>

#include "geometry/vector_math.h"
#include "intakor/content.h"
#include "intakor/dxf.h"
#include "lineara/strokes.h"

namespace Intakor {

namespace {

// The palette: 1 to 9 by name, 250 to 255 greys, between them 24 hues with five brightnesses, each also pale.
Colour_s colourOf(int index) {
    static constexpr uint8_t named[][3] = {{255, 255, 255}, {255, 0, 0},   {255, 255, 0},   {0, 255, 0},     {0, 255, 255},
                                           {0, 0, 255},     {255, 0, 255}, {255, 255, 255}, {128, 128, 128}, {192, 192, 192}};
    if (index < 0 || index > 255) index = 7;
    if (index < 10) return {named[index][0], named[index][1], named[index][2], 255, true};
    if (index >= 250) {
        // 250 gives 51, 252 gives 51 + 408 / 5 = 132 and 255 gives 255. Multiplying first keeps
        // 204 / 5 from being cut to 40.
        const auto grey = static_cast<uint8_t>(51 + (index - 250) * 204 / 5);
        return {grey, grey, grey, 255, true};
    }
    static constexpr double brightness[] = {1, 0.65, 0.5, 0.3, 0.15};
    // The tens give the hue on a circle of 6, a quarter apart; the last digit halved picks the
    // brightness, and an odd index lifts the darkest channel to half the top. Index 30 has hue 0.5
    // and no lift: red is 255, green 255 * 0.5 = 128, blue 0. Index 31 gives 255, 191, 128.
    const double hue = (index / 10 - 1) / 4.0, top = 255 * brightness[index % 10 / 2], low = index % 2 ? top / 2 : 0;
    const auto part = [&](double middle) {
        // The distance runs round the circle: hue 5.75 is 0.25 away from red at 0, not 5.75.
        const double far = std::abs(std::remainder(hue - middle, 6));
        return static_cast<uint8_t>(std::lround(low + (top - low) * std::clamp(2 - far, 0.0, 1.0)));
    };
    return {part(0), part(2), part(4), 255, true};
}

// Gathers what one entity draws. Triangles index into points, while lines holds separate segments,
// two ends each.
struct Drawn_s {
    std::vector<Vector_c> points, lines;  // metres
    std::vector<uint32_t> triangles;
    geometry::Extrema_c extent;  // but for the arms of crosses
    int colour = 7;

    // A fan about the first corner: four corners give 0 1 2 and 0 2 3. Fewer than three add points
    // but no triangle. Neighbouring faces don't share points.
    void Face(const std::vector<Vector_c>& corners) {
        const auto first = static_cast<uint32_t>(points.size());
        points.insert(points.end(), corners.begin(), corners.end());
        for (uint32_t i = 2; i < corners.size(); ++i) triangles.insert(triangles.end(), {first, first + i - 1, first + i});
    }
    // The centre comes in metres, so the arms are 10 cm long in any drawing unit. Just the centre
    // enters the extent, lest the arms widen the box of the whole content.
    void Cross(const Vector_c& centre) {
        constexpr double arm = 0.1;
        lines.insert(lines.end(), {centre, centre});  // by which picks know it as a point
        for (const Vector_c& way : {Vector_c{arm, 0, 0}, {0, arm, 0}, {0, 0, arm}})
            for (const Vector_c& end : {centre - way, centre + way})
                lines.insert(lines.end(), {centre, end});  // that the centre can be picked
        extent.Add(centre);
    }
    // AddShape leaves the extent alone; it is fed here with whatever was appended since the two
    // sizes were taken.
    void Add(const DxfShape_s& shape, double metres) {
        if (shape.kind == DxfShape_s::Point) return Cross(shape.points[0] * metres);
        const size_t pointsBefore = points.size(), linesBefore = lines.size();
        AddShape(shape, metres);
        for (size_t i = pointsBefore; i < points.size(); ++i) extent.Add(points[i]);
        for (size_t i = linesBefore; i < lines.size(); ++i) extent.Add(lines[i]);
    }
    void AddShape(const DxfShape_s& shape, double metres) {
        const geoMatrix4x3_t axes = DxfAxes(shape.normal);
        if (shape.kind == DxfShape_s::Text) {
            for (const std::vector<Vector_c>& stroke : lineara::TextStrokes(shape.height > 0 ? shape.text : ""))
                for (size_t i = 1; i < stroke.size(); ++i)
                    for (const Vector_c& p : {stroke[i - 1], stroke[i]})
                        lines.push_back(geometry::TransformPoint(axes, shape.points[0] + shape.along * p.x + shape.up * p.y) * metres);
            return;
        }
        // The thickness is added to z before the axes apply, so it goes along the shape's normal
        // whichever way that points.
        const auto placed = [&](double up) {
            std::vector<Vector_c> all;
            for (const Vector_c& p : shape.points) all.push_back(geometry::TransformPoint(axes, p + Vector_c{0, 0, up}) * metres);
            return all;
        };
        const std::vector<Vector_c> bottom = placed(0), top = shape.thickness ? placed(shape.thickness) : std::vector<Vector_c>();
        const bool isFilled = shape.kind != DxfShape_s::Polyline;
        if (isFilled) Face(bottom);
        if (isFilled && !top.empty()) Face(top);
        // Filled shapes have a side from the last corner back to the first, polylines don't: four
        // points give four sides or three. Added on the left, the 1 can't underflow for a shape
        // without points.
        for (size_t i = 0; i + !isFilled < bottom.size(); ++i) {
            const size_t next = (i + 1) % bottom.size();
            if (!top.empty()) {
                Face({bottom[i], bottom[next], top[next], top[i]});
            } else if (!isFilled) {
                lines.push_back(bottom[i]);
                lines.push_back(bottom[next]);
            }
        }
    }
};

int classOf(std::string_view type) {
    return type == "TEXT"       ? Intaka::DWG_TEXT
           : type == "MTEXT"    ? Intaka::DWG_MTEXT
           : type == "POLYLINE" ? Intaka::DWG_POLYFACEMESH
           : type == "3DSOLID"  ? Intaka::DWG_3DSOLID
           : type == "BODY"     ? Intaka::DWG_BODY
           : type == "REGION"   ? Intaka::DWG_REGION
                                : Intaka::DWG_BLOCKTABLE;
}

// Floats lose precision far from zero: at 5,000,000 m they step by half a metre. So points are
// stored about the middle of the box, which needs at least one point. The box takes in the arms of
// crosses, unlike Drawn_s::extent.
Mesh_s meshOf(const Drawn_s& drawn, geometry::Extrema_c& box) {
    for (const auto* points : {&drawn.points, &drawn.lines})
        for (const Vector_c& p : *points) box.Add(p);
    Mesh_s mesh;
    mesh.origin = (box.min + box.max) / 2;
    const auto add = [&](std::vector<float>& to, const std::vector<Vector_c>& points) {
        for (const Vector_c& p : points)
            for (const double value : {p.x - mesh.origin.x, p.y - mesh.origin.y, p.z - mesh.origin.z})
                to.push_back(static_cast<float>(value));
    };
    add(mesh.points, drawn.points);
    add(mesh.lines, drawn.lines);
    mesh.triangles = drawn.triangles;
    mesh.lineWidth = mesh.lines.empty() ? 0 : 0.002f;
    return mesh;
}

}  // namespace

// False comes with import.error when the file is refused or draws too much, and without one set
// here when Goes stops the import. By then content may be partly filled.
bool ImportDxf(std::string bytes, Content_s& content, Import_s& import) {
    const auto file = DxfFile_c::Parse(std::move(bytes));
    if (!file) {
        import.error = "the file is damaged or cut off";
        return false;
    }
    content.format = FORMAT_DXF;
    const double metres = file->GetMetres();
    size_t drawnSoFar = 0;
    // One allowance for all entities: ForEachOf counts it down, so that many small inserts can't
    // add up to more.
    int left = DxfFile_c::mostEntities;
    const auto& entities = file->GetEntities();
    for (size_t i = 0; i < entities.size(); ++i) {
        const DxfEntity_s& entity = entities[i];
        if (!import.Goes(static_cast<int>(i), static_cast<int>(entities.size()))) return false;
        Object_s object;
        object.id = static_cast<int>(content.objects.size());
        const std::string layer(entity.Text(8, "0")), handle(entity.Text(5)), type(entity.type), block(entity.Text(2));
        object.layer = content.AddLayer(layer);
        ++content.layers[object.layer].count;
        content.layers[object.layer].shown = !import.IsLeftOut(layer);
        object.cls = content.AddClass({3, classOf(entity.type), type});
        object.name = type == "INSERT" ? block : type;
        if (const DxfBlock_s* inserted = type == "INSERT" ? file->FindBlock(block) : nullptr; inserted && !inserted->drawing.empty())
            object.name = inserted->drawing;
        // A handle names the entity wherever it stands in the file. Without one the position has
        // to serve: the fourth entity, a LINE, becomes LINE3, and that shifts when others are put
        // before it.
        object.guid = GuidOf(handle.empty() ? type + std::to_string(i) : "handle " + handle);

        Drawn_s drawn;
        bool isUnread = false;
        object.isIncomplete = !entity.HasCoordinates();
        // Entities on left-out layers or with broken coordinates keep their object and row but
        // draw nothing. If the walk is cut short, the whole import fails rather than one object.
        if (content.layers[object.layer].shown && !object.isIncomplete &&
            !file->ForEachOf(entity, left, isUnread, [&](const DxfEntity_s&, int colour, const std::vector<DxfShape_s>& shapes) {
                // An insert can draw in several colours, but an object has one: the last wins.
                drawn.colour = colour;
                for (const DxfShape_s& shape : shapes) drawn.Add(shape, metres);
                const size_t points = drawn.points.size() + drawn.lines.size();
                return points < 4 * mostInObject && drawnSoFar + points < 2 * mostInFile;
            })) {
            import.error = drawsTooMuch;
            return false;
        }
        object.isIncomplete = object.isIncomplete || isUnread;
        drawnSoFar += drawn.points.size() + drawn.lines.size();
        if (!drawn.points.empty() || !drawn.lines.empty()) {
            object.mesh = static_cast<int>(content.meshes.size());
            constexpr int ink = 7;  // black on white paper
            const bool isInk = drawn.colour == ink && drawn.triangles.empty();
            object.colour = content.AddColour(isInk ? Colour_s{0, 0, 0, 255, true} : colourOf(drawn.colour));
            content.meshes.push_back(meshOf(drawn, object.box));
            content.box.Add(drawn.extent);
        }
        Row_s row;
        row.pairs = {{"LAYER", layer}, {"TYPE", type}};
        if (!handle.empty()) row.pairs.emplace_back("HANDLE", handle);
        if (type == "INSERT") row.pairs.emplace_back("BLOCK", block);
        if (const auto text = entity.Text(1); type.ends_with("TEXT") && !text.empty()) row.pairs.emplace_back("TEXT", text);
        // The list also holds the vertices of old polylines, which are passed over here. An
        // attribute has its tag in 2 and its text in 1.
        for (const DxfEntity_s& attribute : entity.vertices)
            if (attribute.type == "ATTRIB") row.pairs.emplace_back(attribute.Text(2), attribute.Text(1));
        // These three lists run in step: the same index is the same object in each.
        content.objects.push_back(std::move(object));
        content.placements.emplace_back();
        content.rows.push_back(std::move(row));
    }
    // One row more than there are objects; the IFC import puts the project into it.
    content.rows.emplace_back();
    return true;
}

}  // namespace Intakor
