/*
 * Turns model geometry into calls of the kit, with bounds checked and units converted on the way.
 * Lines, faces, tubes and bars gather in the parts of a graphics object and wait there for
 * glAddObjectRow; symbol instances, texts and grid labels get their rows at once. A symbol is made
 * with glNewSymbol, filled with lines or triangles, filed with glAddSymbolTemplate and then placed
 * by its number as often as needed. The temporary graphics at the end only fill lists of points.
 * One switch, linesAreLocal, is shared by all callers and changes what addLine makes of its
 * points.
 */
#include "view/scene/graphics_primitives.h"

#include <algorithm>

#include "base/options/opt_options.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/containers/bitmap_fonts.h"
#include "view/containers/grid_lines.h"
#include "view/drawers/put_off.h"
#include "view/kit/dzx_object_library.h"
#include "view/kit/dzx_objects.h"
#include "view/kit/dzx_rebars.h"
#include "view/kit/dzx_symbols.h"
#include "view/scene/kit_calls.h"
#include "view/scene/materials.h"
#include "view/scene/polygon_meshes.h"
#include "view/scene/scene_tables.h"

using geometry::Distance, geometry::Dot;

namespace {

constexpr double symbolBound = 1e14;

// Read by addLine alone: edges, faces, tubes and symbols take global points whatever it says.
bool linesAreLocal = false;

// Compares the squared length, so anything shorter than about 0.00003 counts as null.
bool isNull(const Vector_c& v) { return Dot(v, v) <= 1e-9; }
bool isFinite(const Vector_c& p) { return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z); }
bool isLine(const Vector_c& a, const Vector_c& b) { return glIsWithinBounds(a) && glIsWithinBounds(b) && !isNull(b - a); }
// Relies on the broken styles being consecutive numbers; the same order picks the pattern in
// forEachDash.
bool isBroken(int style) { return style >= GL_STYLE_DASHED && style <= GL_STYLE_SPARSE; }

// The pattern of a style comes 2 to 100 times, so often for each unit of the line's length.
void forEachDash(const Vector_c& a, const Vector_c& b, int style, auto take) {
    struct Pattern_s {
        double frequency, dash, dotFrom = 0, dotTo = 0;  // parts of one repetition
    };
    // One entry for each style from GL_STYLE_DASHED on, in that order. The third also has a dot: a
    // dash over 0 to 0.4 of a repetition, then a dot from 0.65 to 0.75.
    constexpr Pattern_s patterns[] = {{8, 0.5}, {4, 0.5}, {2, 0.4, 0.65, 0.75}, {6, 0.25}};
    const double length = Distance(a, b);
    // Solid and very short lines go through in one piece. The negated comparison sends a length
    // that is not a number the same way.
    if (!isBroken(style) || !(length >= 0.01)) return take(a, b);
    const Pattern_s& pattern = patterns[style - GL_STYLE_DASHED];
    // With 8 repetitions per unit, a length of 0.5 gives 4, a length of 0.1 gives 1 and is raised
    // to 2, and a length of 50 gives 400 and is cut to 100.
    const int count = static_cast<int>(std::clamp(std::ceil(pattern.frequency * length), 2.0, 100.0));
    const Vector_c step = (b - a) / count;
    for (int i = 0; i < count; ++i) {
        // Each repetition ends with its gap, so the line stops short of b: with 4 repetitions and
        // a dash of 0.5 the last dash ends at 3.5 / 4, or 87.5 percent of the way.
        take(a + step * i, a + step * (i + pattern.dash));
        if (pattern.dotTo > 0) take(a + step * (i + pattern.dotFrom), a + step * (i + pattern.dotTo));
    }
}

bool addLine(glObject_t& object, glPart_t name, Vector_c a, Vector_c b, int style) {
    const glCompiledPart_t* part = glEnsurePart(object, name);
    if (!part) return false;
    // Has to happen before glToKit, since the current system is one of model coordinates.
    if (linesAreLocal) {
        a = geometry::ToGlobal(a);
        b = geometry::ToGlobal(b);
    }
    int errors = 0;
    // The pattern is measured after the conversion, in kit units. A dash that fails doesn't stop
    // the others, but the line then counts as failed.
    forEachDash(glToKit(a), glToKit(b), style, [&](const Vector_c& from, const Vector_c& to) {
        errors |= dzx_layeraddshapec(object.GlWorld, part->layer->GlLayer, part->GlId, from, to);
    });
    return !errors;
}

// Answers the kit's error code, so 0 is success, unlike the public functions here. All three
// corners get the same normal, which makes the face look flat.
int addTriangle(const glObject_t& object, const glCompiledPart_t& part, const glTriangle_t& corners, const Vector_c& normal) {
    const Vector_c points[] = {glToKit(corners[0]), glToKit(corners[1]), glToKit(corners[2])}, normals[] = {normal, normal, normal};
    return dzx_layeraddtriangle(object.GlWorld, part.layer->GlLayer, part.GlId, points, normals);
}

// What is in the kit without a row could never be deleted again.
bool record(const glObject_t& object, GlLayerRow& layer, int subId, int subSubId, int glId) {
    // A new text or instance under the same three numbers replaces the old one, which leaves the
    // kit together with its row.
    if (const ObjectRow* old = glSelectObjectRow(layer, object.Id, subId, subSubId)) glDeleteGlObjectRow(layer, *old);
    return glInsertObjectRow(layer, {object.Id, subId, subSubId, glId, object.Flags, object.ObjectType});
}

// A symbol number of 0 fails both this and isBody, so a template that the kit refused to make
// takes no geometry.
bool isFlat(const SymbolTemplateRow& row) { return row.symbol && glIsSymbolLayerType(row.layer->GlLayerType); }
bool isBody(const SymbolTemplateRow& row) { return row.symbol && glIsLibraryLayerType(row.layer->GlLayerType); }

template <size_t corners>
bool areWithinBounds(std::span<const std::array<Vector_c, corners>> shapes) {
    return std::ranges::all_of(shapes, [](const auto& shape) {
        return std::ranges::all_of(shape, [](const Vector_c& p) { return glIsWithinBounds(p, symbolBound); });
    });
}

// Lays the corners out as one run of numbers. A flat symbol gets x and y as they are, a body gets
// all three divided by 1000: the point 500, 250, 1000 becomes 500, 250 for the one and 0.5, 0.25,
// 1 for the other. The kit is told the number of shapes, not of values: two lines in a body are 12
// floats and a count of 2.
template <size_t corners>
int addToSymbol(const SymbolTemplateRow& row, std::span<const std::array<Vector_c, corners>> shapes, auto addFlat, auto addToBody) {
    std::vector<double> pixels;
    std::vector<float> metres;
    for (const auto& shape : shapes)
        for (const Vector_c& p : shape) {
            if (isFlat(row)) pixels.insert(pixels.end(), {p.x, p.y});
            if (isBody(row)) metres.insert(metres.end(), {float(p.x / 1000), float(p.y / 1000), float(p.z / 1000)});
        }
    const int kit = glGetCurrentGlWorld(), count = static_cast<int>(shapes.size());
    if (isFlat(row)) return !addFlat(kit, row.layer->GlLayer, row.symbol, count, pixels.data());
    return isBody(row) && !addToBody(kit, row.layer->GlLayer, row.symbol, count, metres.data());
}

}  // namespace

// ---- Lines and faces

int glAddLineToObject(glObject_t& object, glPart_t part, const Vector_c& a, const Vector_c& b, int style) {
    return glAddPolylineToObject(object, part, std::array{a, b}, style);
}

int glAddPolylineToObject(glObject_t& object, glPart_t part, std::span<const Vector_c> points, int style) {
    // Broken lines are drawn a second time, solid, in a part of their own. Its SubSubId of -1
    // keeps it apart from the dashes and out of the way of glNextSubSubId.
    const glPart_t solidCopy{part.SubId, -1, part.LayerType};
    bool isDrawn = false;
    for (size_t i = 1; i < points.size(); ++i) {
        // Pieces without length or out of bounds are left out and the rest is still drawn; one
        // drawn piece is enough for the answer 1.
        if (!isLine(points[i - 1], points[i])) continue;
        isDrawn |= addLine(object, part, points[i - 1], points[i], style);
        if (isBroken(style)) addLine(object, solidCopy, points[i - 1], points[i], GL_STYLE_SOLID);
    }
    // Only after the loop, because glSetPartMaterial looks for the part and doesn't make it.
    if (isDrawn && isBroken(style))
        glSetPartMaterial(object, solidCopy, glGetLayerTypeMaterial(glSelectLayerOfType(object, part.LayerType), 4, {0, 0, 0, 1}, 1, 2, 2));
    return isDrawn;
}

int glAddEdgeToObject(glObject_t& object, glPart_t name, const Vector_c& a, const Vector_c& b, const Vector_c& normal1,
                      const Vector_c& normal2, int kind) {
    // One null normal is allowed, as for an edge with a face on one side only; two leave nothing
    // to judge the edge by.
    if (!isLine(a, b) || (isNull(normal1) && isNull(normal2))) return 0;
    const glCompiledPart_t* part = glEnsurePart(object, name);
    if (!part) return 0;
    // Kinds 0 and 4 are drawn however the faces lie. Kinds 1 and 2 are drawn only where the faces
    // bend: for unit normals, 0.9999 is an angle of about 0.8 degrees. With one null normal the
    // product is 0, so the edge counts as a crease.
    const bool isSharp = kind == 0 || kind == 4, isCrease = (kind == 1 || kind == 2) && Dot(normal1, normal2) < 0.9999;
    // Leaving out a smooth edge is the right result and not a failure, hence 1. The part exists by
    // now, even if it stays empty.
    if (!isSharp && !isCrease) return 1;
    const auto add = isSharp ? dzx_layeraddshapea : dzx_layeraddshapeb;
    return !add(object.GlWorld, part->layer->GlLayer, part->GlId, glToKit(a), glToKit(b), normal1, normal2);
}

// Triangles share the first point: five points give 0-1-2, 0-2-3 and 0-3-4, which suits convex
// outlines. A triangle that the kit refuses is logged and the answer stays 1; fewer than three
// points also give 1, with nothing drawn.
int glAddTriangleFanToObject(glObject_t& object, glPart_t name, std::span<const Vector_c> points, const Vector_c& normal) {
    const glCompiledPart_t* part = points.empty() ? nullptr : glEnsurePart(object, name);
    if (!part) return 0;
    for (size_t i = 2; i < points.size(); ++i)
        if (addTriangle(object, *part, {points[0], points[i - 1], points[i]}, normal))
            logPrintf(1, "Libgl/gl_draw: dzx_layeraddtriangle failed\n");
    return 1;
}

int glAddMeshToObject(glObject_t& object, glPart_t name, std::span<const glLoop_t> loops) {
    const glCompiledPart_t* part = glEnsurePart(object, name);
    if (!part) {
        logPrintf(1, "Libgl/gl_draw: Invalid layer or object id (out of memory?)\n");
        return 0;
    }
    const glMesh_t mesh = glTriangulateMesh(loops);
    // Loops that yield no triangle count as an error from the start. Otherwise one refused
    // triangle is enough for the answer 0, though the others stay in the part.
    int errors = mesh.triangles.empty();
    for (const glTriangle_t& triangle : mesh.triangles) errors |= addTriangle(object, *part, triangle, mesh.normal);
    return !errors;
}

int glAddCompiledShapeToObject(glObject_t& object, glPart_t name, const DxMesh_s& mesh) {
    const glCompiledPart_t* part = glEnsurePart(object, name);
    if (!part) return 0;
    // The mesh goes in as it stands, without glToKit, so its coordinates must suit the kit
    // already.
    const int error = dzx_layercreatecompiledobject(object.GlWorld, part->layer->GlLayer, part->GlId, mesh);
    if (error) logPrintf(1, "dzx_layercreatecompiledobject() failed: %d\n", error);
    return qzAssert(!error, "!\"dzx_layercreatecompiledobject() failed\"");
}

int glAddLodstickToObject(glObject_t& object, glPart_t name, std::span<const Vector_c> points, double radius, int material) {
    constexpr size_t mostSegments = 64, manyPoints = 16;
    const bool isValid = std::ranges::all_of(points, [](const Vector_c& p) { return glIsWithinBounds(p); });
    if (!qzAssert(isValid, "!\"Invalid coordinate value(s) in lodstick point.\"")) return 0;
    // Unlike the other primitives this one doesn't make the part: the caller must have called
    // glEnsurePart before.
    const glCompiledPart_t* part = glFindPart(object, name);
    if (!part || points.size() < 2) return 0;
    // Written as a negation so that a radius that is not a number is refused too. What passes is
    // raised to at least 1.01 below.
    if (!(radius >= 0.999)) {
        logPrintf(1, "Libgl/gl_draw Too small an object to draw!\n");
        return 0;
    }
    std::vector<dzxSegment_s> segments;
    // From 16 points on every second point is skipped after the first segment. With 20 points the
    // segments run 0-1, 1-3, 3-5 and so on to 17-19, ten instead of 19. The limit of 64 segments
    // reaches as far as point 127; a longer line ends there.
    for (size_t from = 0, last = points.size() - 1; from < last && segments.size() < mostSegments;) {
        const size_t to = std::min(from + (from && points.size() >= manyPoints ? 2 : 1), last);
        segments.push_back({glToKit(points[from]), glToKit(points[to])});
        from = to;
    }
    glSetPartMaterial(object, name, material);
    return !dzx_layeraddtubes(object.GlWorld, part->layer->GlLayer, part->GlId, segments, std::max(radius, 1.01) / 1000);
}

int glAddLodstickLineToObject(glObject_t& object, glPart_t part, const Vector_c& a, const Vector_c& b, double radius, int material) {
    return Distance(a, b) > 1e-9 && glAddLodstickToObject(object, part, std::array{a, b}, radius, material);
}

// Material 0 sets nothing and answers 0, and so does a part that is missing or not on an object
// layer.
int glSetPartMaterial(glObject_t& object, glPart_t name, int material) {
    const glCompiledPart_t* part = glIsObjectLayerType(name.LayerType) ? glFindPart(object, name) : nullptr;
    return part && material && !dzx_layerobjectsetmaterial(object.GlWorld, part->layer->GlLayer, part->GlId, material);
}

int glGetPartMaterial(const glObject_t& object, glPart_t name, int& material) {
    const glCompiledPart_t* part = glIsObjectLayerType(name.LayerType) ? glFindPart(object, name) : nullptr;
    return part && !dzx_layerobjectgetmaterial(object.GlWorld, part->layer->GlLayer, part->GlId, &material);
}

bool glHasVisiblePart(int id, int objectType, int view) {
    // What is put off counts as visible without a look at its rows. This is settled before the
    // loop, whose glIsObjectShown calls drDrawPutOff for the same object.
    if (drIsPutOff(view, id)) return true;
    for (const GlLayerRow* layer : glListLayersOfView(view))
        for (const ObjectRow& row : glListObjectRows(*layer, id))  // bolts are pieces only, without a whole
            if (int opacity = 0; glGetMaterialOpacity(glGetObjectRowMaterial(*layer, row), *layer, opacity) && opacity > 0 &&
                                 glIsObjectShown(id, row.SubId, row.SubSubId, objectType, view))
                return true;
    return false;
}

// ---- Reinforcing bars

void glSetBarAxis(glBarRecord_t& bar, const Vector_c& start, const Vector_c& end, double radius) {
    // The record holds kit units: a radius of 16 is kept as 0.016. A point that is not finite
    // becomes the origin and such a radius 0, so the kit gets usable numbers in any case.
    bar.start = isFinite(start) ? glToKit(start) : Vector_c();
    bar.end = isFinite(end) ? glToKit(end) : Vector_c();
    bar.radius = std::isfinite(radius) ? radius / 1000 : 0;
}

int glAddBarSphere(glBarRecord_t& bar, double radius, const Vector_c& centre) {
    // Refused here rather than replaced, so the record keeps only the spheres that were good, in
    // the order in which they came.
    if (!std::isfinite(radius) || !isFinite(centre)) return 0;
    bar.spheres.push_back({glToKit(centre), radius / 1000});
    return 1;
}

int glAddReinforcementToObject(glObject_t& object, glPart_t name, const glBarRecord_t& bar, int material) {
    const GlLayerRow* layer = glIsRebarLayerType(name.LayerType) ? glSelectLayerOfType(object, name.LayerType) : nullptr;
    if (!layer) return 0;
    // The record is read only when the bar is made. A part that is there already keeps its shape
    // and at most gets another material.
    if (!glFindPart(object, name)) {
        std::vector<dzxBend_s> bends;
        for (const auto& [centre, radius] : bar.spheres) bends.push_back({centre, radius});
        int glId = 0;
        if (dzx_layerrebarobjectcreate(object.GlWorld, layer->GlLayer, object.Id, bar.start, bar.end, bar.radius, bends, &glId)) return 0;
        glAppendPart(object, name, glId);
    }
    // Here material 0 means that the bar keeps what it has, and that counts as done. The part
    // can't be missing, as it was either found or just appended to a layer known to exist.
    return !material || !dzx_layerrebarobjectsetmaterial(object.GlWorld, layer->GlLayer, glFindPart(object, name)->GlId, material);
}

// ---- Symbols

SymbolTemplateRow glNewSymbol(int type, int subType, int key, GlLayerRow& layer) {
    // The symbol number stays 0 when the layer takes no symbols. Nothing is filed in the layer
    // yet: that is left to glAddSymbolTemplate.
    SymbolTemplateRow row{type, subType, key, &layer};
    if (glIsSymbolLayerType(layer.GlLayerType)) dzx_symbollibrarycreatesymbol(glGetCurrentGlWorld(), layer.GlLayer, &row.symbol);
    if (glIsLibraryLayerType(layer.GlLayerType)) dzx_layerobjlibobjectcreate(glGetCurrentGlWorld(), layer.GlLayer, &row.symbol);
    return row;
}

int glAddSymbolTemplate(const SymbolTemplateRow& row) {
    if (!row.symbol) return 0;
    // An entry already under this key stays as it is, so glFindSymbolTemplate should be asked
    // before a symbol is made.
    row.layer->symbols.try_emplace({row.Type, row.SubType, row.Key}, row.symbol);
    return 1;
}

int glFindSymbolTemplate(int type, int subType, int key, const GlLayerRow& layer) {
    const auto found = layer.symbols.find({type, subType, key});
    // 0 can't be mistaken for a symbol, because glAddSymbolTemplate refuses to file that number.
    return found == layer.symbols.end() ? 0 : found->second;
}

int glSetSymbolMaterial(const SymbolTemplateRow& row, int material) {
    const auto set = isFlat(row) ? dzx_symbolsetmaterial : dzx_layerobjlibobjectsetmaterial;
    return row.symbol && !set(glGetCurrentGlWorld(), row.layer->GlLayer, row.symbol, material);
}

int glAddSymbolLines(const SymbolTemplateRow& row, std::span<const glSegment_t> lines) {
    return qzAssert(areWithinBounds(lines), "!\"3D line coordinates outside allowed bounds.\"") &&
           addToSymbol(row, lines, dzx_symboladdlines, dzx_layerobjlibobjectsetlines);
}

// The pattern is measured in the symbol's own coordinates, before any division by 1000. At 8
// repetitions per unit a line of length 5 gets 40 of them, and from 12.5 on it has the full 100.
int glAddSymbolStyledSegments(const SymbolTemplateRow& row, std::span<const glSegment_t> lines, int style) {
    std::vector<glSegment_t> dashes;
    for (const auto& [a, b] : lines)
        forEachDash(a, b, style, [&](const Vector_c& from, const Vector_c& to) { dashes.push_back({from, to}); });
    return glAddSymbolLines(row, dashes);
}

int glAddSymbolStyledPolyline(const SymbolTemplateRow& row, std::span<const Vector_c> points, int style) {
    std::vector<glSegment_t> lines;
    for (size_t i = 1; i < points.size(); ++i) lines.push_back({points[i - 1], points[i]});
    return glAddSymbolStyledSegments(row, lines, style);
}

int glAddSymbolObjectLines(const SymbolTemplateRow& row, std::span<const float> metres) {
    // A value that is not a number fails the comparison and is refused with those that are too
    // large.
    const bool isValid = std::ranges::all_of(metres, [](float value) { return std::abs(value) <= symbolBound; });
    if (!isBody(row) || !qzAssert(isValid, "!\"3D line coordinates outside allowed bounds.\"")) return 0;
    // Six floats make a line, and a remainder is ignored: 14 floats are two lines. They are in
    // metres already and not divided again.
    return !dzx_layerobjlibobjectsetlines(glGetCurrentGlWorld(), row.layer->GlLayer, row.symbol, int(metres.size() / 6), metres.data());
}

int glAddSymbolTriangles(const SymbolTemplateRow& row, std::span<const glTriangle_t> triangles) {
    return qzAssert(areWithinBounds(triangles), "!\"Triangle coordinates outside allowed bounds.\"") &&
           addToSymbol(row, triangles, dzx_symboladdtriangles, dzx_layerobjlibobjectsettriangles);
}

int glAddSymbolMesh(const SymbolTemplateRow& row, std::span<const glLoop_t> loops) {
    // Only bodies can take a mesh. Its normal is dropped, since the kit gets nothing but the
    // corners here.
    return isBody(row) && glAddSymbolTriangles(row, glTriangulateMesh(loops).triangles);
}

int glAddSymbolInstanceToObject(glObject_t& object, glPart_t part, int symbol, const glPlacement_t& place) {
    GlLayerRow* row = glSelectLayerOfType(object, part.LayerType);
    if (!row || !glIsWithinBounds(place.point)) return 0;
    const int kit = object.GlWorld, layer = row->GlLayer;
    int instance = 0;
    // Flat symbols take a position only; axis, degrees and scale of the placement are ignored for
    // them.
    if (glIsSymbolLayerType(part.LayerType)) {
        if (dzx_symbollibrarycreateinstance(kit, layer, symbol, &instance)) return 0;
        dzx_symbolinstancesetposition(kit, layer, instance, glToKit(place.point));
    } else {
        if (dzx_layerobjlibinstancecreate(kit, layer, symbol, &instance)) return 0;
        dzx_layerobjlibinstancesetposition(kit, layer, instance, glToKit(place.point));
        if (std::abs(place.degrees) > 0.0001) dzx_layerobjlibinstancesetrotation(kit, layer, instance, place.axis, place.degrees);
        // The bounds test serves to ask whether the scale is nearly 1 on all axes: a scale of 1,
        // 1, 2 leaves 0, 0, 1, which is outside 0.0001, and so it is set.
        if (!glIsWithinBounds(place.scale - Vector_c{1, 1, 1}, 0.0001)) dzx_layerobjlibinstancesetscale(kit, layer, instance, place.scale);
    }
    // The instance never enters object.parts, so glAddObjectRow doesn't see it and its row has to
    // be made here.
    return record(object, *row, part.SubId, part.SubSubId, instance);
}

// ---- Texts

int glAddTextObject(glObject_t& object, int subId, int layerType, const std::string& text, const Vector_c& at, double orientationX,
                    double orientationY, double size, const std::array<float, 4>& rgba) {
    // Looked up by the object's view and not among its layers, so the layer mask of glNewObject
    // needn't name it.
    GlLayerRow* layer = glIsContainerLayerType(layerType) ? glSelectLayerRow(layerType, object.ViewNum) : nullptr;
    // The limit on size also turns away what is not a number and keeps the conversion to int below
    // in range.
    if (!layer || text.empty() || !glIsWithinBounds(at) || !(std::abs(size) < 1e6)) return 0;
    // The fraction is cut off, so sizes 12.2 and 12.7 of one colour share a font. Each layer keeps
    // its fonts, and a style is created there once.
    const glTextStyle_t style{static_cast<int>(size), rgba};
    if (!layer->fonts.contains(style)) {
        const int font = glTextCreateFont(object.GlWorld, layer->GlLayer, style.size, {rgba[0], rgba[1], rgba[2], rgba[3]}, {0, 0, 0, 0},
                                          optOptions_c::Get().GetString("QZ_DEFAULT_FONT"));
        if (!font) return 0;
        glTextSetFontSwitch(font, true);
        layer->fonts[style] = font;
    }
    const int made = glTextCreate(layer->fonts[style], text, glToKit(at), orientationX, orientationY);
    return made && record(object, *layer, subId, 0, made);
}

int glAddGridLineLabel(glObject_t& object, int line, const glGridLabel_t& label, bool labelsShown, bool highlighted, bool ofWorkPlane) {
    // A label that exists is left as it is, with its old texts and state. To change it, its row
    // must be deleted first.
    if (glSelectGridLineRow(object.Id, line, object.ViewNum)) return 1;
    const GlWindowRow* window = glSelectWindowRow(object.ViewNum);
    if (!window || !isLine(label.start, label.end)) return 0;
    const int grid = ofWorkPlane ? window->WorkPlaneGrid : window->Grid;
    const int made = glGridAddLabel(grid, {glToKit(label.start), label.startText, -8, 8, labelsShown},
                                    {glToKit(label.end), label.endText, -8, 8, labelsShown});
    if (!made) return 0;
    if (highlighted) glGridSetLabelState(grid, made, 2);
    return glInsertGridLineRow({object.Id, line, object.ViewNum, grid, made});
}

const std::string& glGetFontPath() {
    // Read at the first call and kept, so a later change of the option has no effect while the
    // program runs.
    static const std::string path = optOptions_c::Get().GetString("GRK_FONTPATH") + "/romsim.glfon";
    return path;
}

// ---- Temporary graphics

void glAppendSegment(std::vector<Vector_c>& list, const Vector_c& a, const Vector_c& b) {
    // The list holds kit units, two points for each segment. Callers pass model coordinates, or
    // the points would be converted twice.
    list.insert(list.end(), {glToKit(a), glToKit(b)});
}

void glAppendPolylineSegments(std::vector<Vector_c>& list, std::span<const Vector_c> points) {
    for (size_t i = 1; i < points.size(); ++i) glAppendSegment(list, points[i - 1], points[i]);
}

void glAppendStyledSegments(std::vector<Vector_c>& list, std::span<const Vector_c> pairs, int style) {
    constexpr double mostPieces = 100001;  // a line may run to the horizon
    // Points 0 and 1 make a line, 2 and 3 the next; an odd one at the end is ignored.
    for (size_t i = 1; i < pairs.size(); i += 2) {
        const Vector_c &a = pairs[i - 1], &b = pairs[i];
        const double length = Distance(a, b);
        if (style == GL_STYLE_SOLID) glAppendSegment(list, a, b);
        // A short line is still drawn when it is solid, but left out when it is broken.
        if (style == GL_STYLE_SOLID || !(length >= 0.01)) continue;
        // One piece for each 100 units, made odd so that the line begins and ends with a dash: a
        // length of 1000 gives 10, made 11, and so 6 dashes with 5 gaps. The upper limit is odd
        // itself, so the last step can't exceed it.
        const int pieces = static_cast<int>(std::clamp(length / 100, 3.0, mostPieces)) | 1;
        for (int piece = 0; piece < pieces; piece += 2)
            glAppendSegment(list, a + (b - a) * piece / pieces, a + (b - a) * (piece + 1) / pieces);
    }
}

// Holds for all objects until the next call, so whoever turns it on has to turn it off again.
void glSetGlobalTransformationMode(bool on) { linesAreLocal = on; }
