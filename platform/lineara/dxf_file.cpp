/*
 * Collects a drawing as DXF text in memory and writes it out as one file at the end. Entities of
 * the drawing run through begin, which gives them a handle, an owner, a layer and a line type and
 * appends them to the space in use: the model, a paper layout or a symbol block. Definitions lie
 * under cleaned upper-case names, and handles link entities, tables and objects. Outside blocks
 * the drawing methods also grow the extents, which the header and the first view need. Write sets
 * the order of the sections; once the header is written, no new handle may be taken.
 */
#include "lineara/dxf_file.h"

#include <charconv>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <numbers>

#include "fundora/misc.h"
#include "lineara/content.h"

namespace lineara {

namespace {

// DXF writes handles as hexadecimal digits without a prefix: 18 becomes "12".
std::string hex(int handle) {
    char text[16];
    std::snprintf(text, sizeof text, "%X", handle);
    return text;
}

// Handles of what every file has
enum Fixed_e {
    // Counting starts at 1 because handle 0 means "no object" in DXF. The list ends at 18, so
    // newHandle has to give numbers above that, or two objects would share a handle.
    VportTable = 1,
    LtypeTable,
    LayerTable,
    StyleTable,
    ViewTable,
    UcsTable,
    AppidTable,
    DimstyleTable,
    RecordTable,
    RootDictionary,
    GroupDictionary,
    LayoutDictionary,
    ImageDictionary,
    ActiveVport,
    ByBlock,
    ByLayer,
    Appid,
    Dimstyle
};

// Makes the map key under which names that differ only in case meet, as CAD programs treat them as
// one. The cast matters: a byte of a UTF-8 character may be negative as char, which toupper does
// not accept.
std::string key(std::string name) {
    for (char& c : name) c = char(std::toupper(static_cast<unsigned char>(c)));
    return name;
}

constexpr double degrees = 180 / std::numbers::pi;

// A line end inside a value would shift the pairs of code line and value line, and the rest of the
// file would be misread.
std::string oneLine(std::string text) {  // a text is one value: no line ends in it
    for (char& c : text)
        if (static_cast<unsigned char>(c) < ' ') c = ' ';
    return text;
}

std::string caretsKept(const std::string& text) {  // "^" begins a control character; with a blank behind it is itself
    std::string kept;
    for (const char c : text) kept += c == '^' ? "^ " : std::string(1, c);
    return kept;
}

}  // namespace

// Different names can end up as one: "a/b" and "a:b" both give "a_b". The result is never empty,
// which leaves the empty key in spaces to the model. The star is replaced too, so names such as
// "*Model_Space" are stored without passing through here.
std::string CleanDxfName(const std::string& name) {
    std::string clean = tools::CutUtf8(name, 255);
    for (char& c : clean)
        if (static_cast<unsigned char>(c) < ' ' || std::string_view("<>/\\\":;?*|=,`").find(c) != std::string_view::npos) c = '_';
    return clean.empty() ? "_" : clean;
}

// A DXF item is two lines, the group code and its value. Returning the object lets calls be
// chained, and their order is the order in the file.
DxfText_c& DxfText_c::operator()(int code, const std::string& value) {
    text += std::to_string(code) + "\n" + value + "\n";
    return *this;
}

DxfText_c& DxfText_c::operator()(int code, int value) { return (*this)(code, std::to_string(value)); }

DxfText_c& DxfText_c::operator()(int code, double value) {
    // The last digits differ from run to run. The file of an unchanged drawing is to stay the same.
    constexpr double steps = 1e8;  // in a unit
    // Up to 1e7 the product stays below 1e15, where a double still holds whole numbers exactly;
    // larger values go out unrounded. A third becomes 0.33333333.
    const double rounded = std::abs(value) < 1e7 ? std::round(value * steps) / steps : value;
    char digits[32];
    // The comparison with 0 turns a negative zero into a plain one, so "-0" is not written.
    // to_chars gives the shortest digits that read back the same and uses a point whatever the
    // locale; 32 characters hold any double.
    const auto end = std::to_chars(digits, digits + sizeof digits, rounded == 0 ? 0 : rounded).ptr;
    return (*this)(code, std::string(digits, end));
}

DxfFile_c::DxfFile_c() {
    // The model has the empty key. active points into the container, so its elements must stay in
    // place when layouts are added.
    spaces[""] = newSpace("*Model_Space", "Model");
    active = &spaces[""];
    // The layer may name its line type before that exists: only the name is stored, and tables()
    // looks it up when the file is written.
    DefineLayer("0", 7, "Continuous");
    DefineLineType("Continuous", "Solid line", 0, {});
    for (int type = 1; type <= 7; ++type) {
        Look_s look;
        look.type = type;
        const std::vector<double> pattern = LinePattern(look);
        double length = 0;
        // Gaps are negative in a DXF pattern, so the length of one repeat is the sum of the
        // absolute values: a dash of 3 and a gap of -1 make 4.
        for (const double piece : pattern) length += std::abs(piece);
        DefineLineType("GRAFOLINE0" + std::to_string(type - 1), "", length, pattern);
    }
    DefineStyle("Standard", "txt");
}

// Takes the handles of a space at once, so that entities can name their owner long before its
// record is written. Symbol blocks get the same five, though a layout object and a sheet viewport
// are written only for layouts.
DxfFile_c::Space_s DxfFile_c::newSpace(const std::string& name, const std::string& layout) {
    Space_s made;
    made.name = name;
    made.layout = layout;
    for (int* handle : {&made.record, &made.blockBegin, &made.blockEnd, &made.layoutObject, &made.viewport}) *handle = newHandle();
    return made;
}

DxfFile_c::Definition_s& DxfFile_c::define(Definitions_t& all, const std::string& name) {
    Definition_s& made = all[key(CleanDxfName(name))];
    // Handle 0 marks an entry that the map has just made. A repeated definition keeps its handle
    // and the first spelling, so earlier references stay valid; the caller then overwrites the
    // other values.
    if (!made.handle) {
        made.handle = newHandle();
        made.name = CleanDxfName(name);
    }
    return made;
}

void DxfFile_c::DefineLayer(const std::string& name, int colour, const std::string& lineType) {
    Definition_s& layer = define(layers, name);
    // Colours outside 1 to 255, such as 0 or 256 for "by block" and "by layer", mean nothing on a
    // layer itself and become 7.
    layer.number = colour >= 1 && colour <= 255 ? colour : 7;
    layer.other = lineType.empty() ? "Continuous" : CleanDxfName(lineType);
}

void DxfFile_c::DefineLineType(const std::string& name, const std::string& description, double length, std::vector<double> elements) {
    Definition_s& type = define(lineTypes, name);
    type.text = oneLine(description);
    type.length = length;
    type.elements = std::move(elements);
}

void DxfFile_c::DefineStyle(const std::string& name, const std::string& fontFile) { define(styles, name).text = oneLine(fontFile); }

void DxfFile_c::DefineImage(const std::string& name, const std::string& file, int width, int height) {
    Definition_s& image = define(images, name);
    image.text = oneLine(file);
    // For images, number holds the width and length the height in pixels. Both are at least 1
    // because Image() divides by them.
    image.number = std::max(width, 1);
    image.length = std::max(height, 1);
}

// To be asked before Image(), which throws for a name that was not defined.
bool DxfFile_c::HasImage(const std::string& name) const { return images.contains(key(CleanDxfName(name))); }

// Refuses "Model" in any case and names already taken. An empty name becomes "_" and so cannot
// replace the model.
bool DxfFile_c::AddLayout(const std::string& name, double width, double height) {
    const std::string clean = CleanDxfName(name), known = key(clean);
    if (known == "MODEL" || spaces.contains(known)) return false;
    const size_t before = layouts.size();  // the first one is the active paper space
    // The block names run "*Paper_Space", "*Paper_Space0", "*Paper_Space1" in the order of the
    // calls. That order also decides the tabs and which paper's entities go into the ENTITIES
    // section.
    Space_s layout = newSpace(before ? "*Paper_Space" + std::to_string(before - 1) : "*Paper_Space", clean);
    layout.width = width;
    layout.height = height;
    spaces[known] = std::move(layout);
    layouts.push_back(known);
    return true;
}

bool DxfFile_c::Activate(const std::string& layout) {
    // The empty name must not go through CleanDxfName, which would make it "_" and miss the model.
    // With an unknown name the active space stays as it was.
    const auto found = spaces.find(layout.empty() ? "" : key(CleanDxfName(layout)));
    if (found == spaces.end()) return false;
    active = &found->second;
    return true;
}

// The scale comes from the two heights: 100 on paper showing 5000 of the model is 1 to 50. The
// width seen is not passed, as it follows from the proportions on paper.
void DxfFile_c::AddViewport(Point_s centre, double width, double height, Point_s seen, double seenHeight, double by) {
    DxfText_c& out = begin("VIEWPORT", {}, "AcDbViewport");
    // Number 1 belongs to the sheet itself, which Write adds, so the numbers given here have to
    // begin at 2.
    const int number = ++active->viewports;
    out(10, centre)(40, width)(41, height)(68, number)(69, number)(12, seen.x)(22, seen.y)(13, 0.0)(23, 0.0)(14, 10.0)(24, 10.0)(15, 10.0)(
        25, 10.0);
    // Adding a full turn before fmod brings small negative angles into 0 to 360: a quarter turn
    // backwards, -90, becomes 270.
    out(16, 0.0)(26, 0.0)(36, 1.0)(17, 0.0)(27, 0.0)(37, 0.0)(42, 50.0)(43, 0.0)(44, 0.0)(45, seenHeight)(50, 0.0)(
        51, std::fmod(by * degrees + 360, 360))(72, 1000)(90, 32864);
}

// The empty result tells that this symbol has no block yet.
std::string DxfFile_c::Block(int number) const {
    const auto found = blocks.find(number);
    return found == blocks.end() ? "" : found->second.name;
}

std::string DxfFile_c::BeginBlock(int number) {
    // While block is set, the drawing methods leave the extents alone, since a symbol's
    // coordinates are not places in the drawing. Beginning a number again replaces its block by an
    // empty one with new handles.
    block = &(blocks[number] = newSpace("SYMBOL" + std::to_string(number), ""));
    return block->name;
}

// Entities

DxfText_c& DxfFile_c::begin(const char* kind, const DxfStroke_s& stroke, const char* subclass) {
    // An entity may use a layer or line type that nobody defined. It is defined here, so that the
    // tables, which are written later, hold the names the entity refers to. A line type without
    // elements is a solid line.
    if (!layers.contains(key(CleanDxfName(stroke.layer)))) DefineLayer(stroke.layer, 7, "Continuous");
    if (!lineTypes.contains(key(CleanDxfName(stroke.lineType)))) DefineLineType(stroke.lineType, "", 0, {});
    Space_s& to = space();
    DxfText_c& out = to.entities;
    out(0, kind)(5, hex(newHandle()))(330, hex(to.record))(100, "AcDbEntity");
    // Code 67 marks entities in paper space. Symbol blocks have an empty layout name and the model
    // is called "Model", so both go without it.
    if (!to.layout.empty() && to.layout != "Model") out(67, 1);
    out(8, CleanDxfName(stroke.layer))(6, CleanDxfName(stroke.lineType));
    // 256 is "by layer", as is weight -1 below. DXF assumes both when the code is absent.
    if (stroke.colour != 256) out(62, stroke.colour);
    if (stroke.weight != -1) out(370, stroke.weight);
    // The caller appends the entity's own values to this text, and must finish them before begin
    // is called again.
    return out(100, subclass);
}

// Turns counterclockwise about turn.about: with the origin as centre and a quarter turn, (1, 0)
// goes to (0, 1). Methods that write an angle add turnNow() to it themselves.
Point_s DxfFile_c::turned(Point_s p) const {
    if (turnNow() == 0) return p;
    const Point_s way = p - turn.about;
    const double c = std::cos(turn.by), s = std::sin(turn.by);
    return turn.about + Point_s{c * way.x - s * way.y, s * way.x + c * way.y};
}

void DxfFile_c::Polyline(const DxfStroke_s& stroke, const std::vector<DxfCorner_s>& given, bool closed) {
    std::vector<DxfCorner_s> corners = given;
    // Only the places turn. A bulge is the tangent of a quarter of the arc's angle and is not
    // changed by a rotation.
    for (DxfCorner_s& corner : corners) corner.at = turned(corner.at);
    if (corners.size() < 2) return;
    // Half the bulge is the height of the arc over its chord: a half circle has bulge 1 and rises
    // by 0.5 of its chord. The arc can reach beyond its ends, so the corners alone would give too
    // small a box.
    if (!block)
        for (size_t i = 0; i < corners.size(); ++i)
            i ? AddArc(extents, corners[i - 1].at, corners[i].at, corners[i - 1].bulge / 2) : extents.Add(corners[i].at);
    // A closed pair of corners or one with a bulge is not a plain line and has to stay a polyline.
    if (corners.size() == 2 && corners[0].bulge == 0 && !closed) {
        begin("LINE", stroke, "AcDbLine")(10, corners[0].at)(11, corners[1].at);
        return;
    }
    DxfText_c& out = begin("LWPOLYLINE", stroke, "AcDbPolyline")(90, int(corners.size()))(70, int(closed));
    for (const DxfCorner_s& c : corners) {
        out(10, c.at.x)(20, c.at.y);
        // A bulge belongs to the segment that starts at its corner, so it must follow directly on
        // that corner's coordinates.
        if (c.bulge != 0) out(42, c.bulge);
    }
}

void DxfFile_c::Circle(const DxfStroke_s& stroke, Point_s centre, double radius) {
    centre = turned(centre);
    if (!block) extents.Add(Box_s{centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius});
    begin("CIRCLE", stroke, "AcDbCircle")(10, centre)(40, radius);
}

void DxfFile_c::Point(const DxfStroke_s& stroke, Point_s p) {
    p = turned(p);
    if (!block) extents.Add(p);
    begin("POINT", stroke, "AcDbPoint")(10, p);
}

void DxfFile_c::Solid(const DxfStroke_s& stroke, const std::array<Point_s, 4>& corners) {
    std::array<Point_s, 4> c = corners;
    for (Point_s& p : c) p = turned(p);
    if (!block)
        for (const Point_s p : c) extents.Add(p);
    // SOLID expects its last two corners crosswise. Corners that run round the area, written as 0,
    // 1, 2, 3, would show as a bow tie.
    begin("SOLID", stroke, "AcDbTrace")(10, c[0])(11, c[1])(12, c[3])(13, c[2]);  // the last two change places
}

void DxfFile_c::Hatch(const DxfStroke_s& stroke, const std::vector<std::vector<Point_s>>& loops) {
    DxfText_c& out =
        begin("HATCH", stroke, "AcDbHatch")(10, Point_s{})(210, 0.0)(220, 0.0)(230, 1.0)(2, "SOLID")(70, 1)(71, 0)(91, int(loops.size()));
    for (const auto& loop : loops) {
        // The first loop is recognised by its address, so a later loop with equal corners still
        // counts as an inner one. The number of corners must match the pairs that follow.
        out(92, &loop == &loops.front() ? 3 : 2)(72, 0)(73, 1)(93, int(loop.size()));  // polylines, the first one the outermost
        for (const Point_s corner : loop) {
            const Point_s p = turned(corner);
            out(10, p.x)(20, p.y);
            if (!block) extents.Add(p);
        }
        out(97, 0);
    }
    // Style 0 fills by alternation, which makes holes of loops inside the first. The code 98
    // announces one seed point, so exactly one has to follow.
    out(75, 0)(76, 1)(98, 1)(10, 0.0)(20, 0.0);
}

// The box is taken from the outline before turning. The rotation goes into the two side vectors
// alone, and the outline stays relative to the box.
void DxfFile_c::Wipeout(const DxfStroke_s& stroke, std::vector<Point_s> outline) {
    Box_s box;
    for (const Point_s p : outline) box.Add(p);
    // An outline without area is dropped, as the box's width and height are divisors below. The
    // negated comparisons also catch values that are not numbers.
    if (outline.size() < 3 || !(box.Width() > 0) || !(box.Height() > 0)) return;
    if (outline.front() != outline.back()) outline.push_back(outline.front());
    // One handle serves the whole file. Being set, it also makes the header write the classes and
    // objects() the dictionary entry and the variables.
    if (!wipeoutFrames) wipeoutFrames = newHandle();
    const Point_s low = turned({box.x0, box.y0}), right = turned({box.x1, box.y0}), up = turned({box.x0, box.y1});
    if (!block)
        for (const Point_s p : {low, right, up, right + up - low}) extents.Add(p);
    // A picture of one pixel without a file. Its outline begins at the pixel's middle and counts downwards.
    DxfText_c& out = begin("WIPEOUT", stroke, "AcDbWipeout")(90, 0)(10, low)(11, right - low)(12, up - low)(13, 1.0)(23, 1.0)(340, "0")(
        70, 7)(280, 1)(281, 50)(282, 50)(283, 0)(360, "0")(71, 2)(91, int(outline.size()));
    // In a box from 0 to 10 both ways, the lower left corner becomes (-0.5, 0.5) and the point
    // (2.5, 10) becomes (-0.25, -0.5).
    for (const Point_s p : outline) out(14, (p.x - box.x0) / box.Width() - 0.5)(24, 0.5 - (p.y - box.y0) / box.Height());
}

void DxfFile_c::Text(const DxfStroke_s& stroke, Point_s at, double height, double angle, double stretch, double slant,
                     const std::string& style, const std::string& text) {
    // An unknown style is defined with its own name as the font file.
    if (!styles.contains(key(CleanDxfName(style)))) DefineStyle(style, style);
    at = turned(at);
    // Only the starting point counts for the extents, since the length of the text depends on a
    // font that is not measured here.
    if (!block) extents.Add(at);
    // Angles arrive in radians and DXF texts take degrees. The subclass marker at the end is no
    // slip: the format has it twice in a TEXT.
    begin("TEXT", stroke, "AcDbText")(10, at)(40, height)(1, caretsKept(oneLine(text)))(50, (angle + turnNow()) * degrees)(41, stretch)(
        51, slant * degrees)(7, CleanDxfName(style))(100, "AcDbText");
}

void DxfFile_c::Insert(const DxfStroke_s& stroke, const std::string& name, Point_s at, double scaleX, double scaleY, double angle) {
    at = turned(at);
    // The extents take the symbol as one unit wide around its origin: with scales 4 and 2 the
    // insertion point is grown by 2.
    if (!block) extents.Add(Box_s{at.x, at.y, at.x, at.y}.Grown(std::max(scaleX, scaleY) / 2));
    // The name is written as given, so it has to be one that Block or BeginBlock returned.
    begin("INSERT", stroke, "AcDbBlockReference")(2, name)(10, at)(41, scaleX)(42, scaleY)(43, 1.0)(50, (angle + turnNow()) * degrees);
}

void DxfFile_c::Image(const DxfStroke_s& stroke, const std::string& name, Point_s corner, double width, double height) {
    // Throws when the image is not defined; HasImage tells beforehand.
    const Definition_s& image = images.at(key(CleanDxfName(name)));
    const Point_s low = turned(corner), right = turned(corner + Point_s{width, 0}), up = turned(corner + Point_s{0, height});
    if (!block)
        for (const Point_s p : {low, right, up, right + up - low}) extents.Add(p);
    const double pixelsX = image.number, pixelsY = image.length;
    // The two vectors are the sides of one pixel, not of the picture: 200 pixels over a width of
    // 50 give 0.25 each. The clipping rectangle counts from pixel middles, hence -0.5 to the
    // number of pixels less 0.5, which is the whole picture.
    begin("IMAGE", stroke, "AcDbRasterImage")(90, 0)(10, low)(11, (right - low) * (1 / pixelsX))(12, (up - low) * (1 / pixelsY))(
        13, pixelsX)(23, pixelsY)(340, hex(image.handle))(70, 7)(280, 0)(281, 50)(282, 50)(283, 0)(71, 1)(91, 2)(14, -0.5)(24, -0.5)(
        14, pixelsX - 0.5)(24, pixelsY - 0.5);
}

// The file

void DxfFile_c::header(DxfText_c& out) {
    // Without entities the corners of an empty box would be no usable numbers.
    const Box_s box = extents.IsEmpty() ? Box_s{0, 0, 0, 0} : extents;
    out(0, "SECTION")(2, "HEADER")(9, "$ACADVER")(1, "AC1024")(9, "$DWGCODEPAGE")(3, codePage)(9, "$INSUNITS")(70, units)(
        9, "$MEASUREMENT")(70, metric);
    out(9, "$LTSCALE")(40, lineTypeScale)(9, "$EXTMIN")(10, Point_s{box.x0, box.y0})(9, "$EXTMAX")(10, Point_s{box.x1, box.y1});
    // The seed is the next free handle and must lie above those in use. It is written before the
    // objects that bear them, which works because tables, blocksOf and objects take no new ones.
    out(9, "$HANDSEED")(5, hex(nextHandle))(0, "ENDSEC")(0, "SECTION")(2, "CLASSES");
    // The picture and wipeout kinds are not built into the format and need a class entry, which is
    // written only if the drawing has them.
    for (const auto& [entity, name, isEntity] : {std::tuple{"IMAGEDEF", "AcDbRasterImageDef", 0}, {"IMAGE", "AcDbRasterImage", 1}})
        if (!images.empty()) out(0, "CLASS")(1, entity)(2, name)(3, "ISM")(90, isEntity ? 127 : 0)(91, 0)(280, 0)(281, isEntity);
    for (const auto& [entity, name, isEntity] : {std::tuple{"WIPEOUT", "AcDbWipeout", 1}, {"WIPEOUTVARIABLES", "AcDbWipeoutVariables", 0}})
        if (wipeoutFrames) out(0, "CLASS")(1, entity)(2, name)(3, "WipeOut")(90, isEntity ? 127 : 0)(91, 0)(280, 0)(281, isEntity);
    out(0, "ENDSEC");
}

void DxfFile_c::tables(DxfText_c& out) {
    const auto table = [&](const char* name, int handle, size_t count) {
        out(0, "TABLE")(2, name)(5, hex(handle))(330, "0")(100, "AcDbSymbolTable")(70, int(count));
    };
    const auto record = [&](const char* kind, int handle, int owner, const char* subclass, const std::string& name) -> DxfText_c& {
        // In a DIMSTYLE record code 5 has another meaning, so its handle stands under 105.
        out(0, kind)(std::string_view(kind) == "DIMSTYLE" ? 105 : 5, hex(handle))(330, hex(owner));
        return out(100, "AcDbSymbolTableRecord")(100, subclass)(2, name);
    };
    const auto end = [&] { out(0, "ENDTAB"); };
    // An empty drawing shows the unit square, so that the first view still has a height.
    const Box_s box = extents.IsEmpty() ? Box_s{0, 0, 1, 1} : extents;

    out(0, "SECTION")(2, "TABLES");
    table("VPORT", VportTable, 1);
    record("VPORT", ActiveVport, VportTable, "AcDbViewportTableRecord", "*Active")(70, 0)(10, 0.0)(20, 0.0)(11, 1.0)(21, 1.0)(
        12, (box.x0 + box.x1) / 2)(22, (box.y0 + box.y1) / 2)(16, 0.0)(26, 0.0)(36, 1.0)(17, 0.0)(27, 0.0)(37, 0.0)(
        40, std::max(box.Height(), 1e-3))(41, 1.5)(42, 50.0);
    end();

    // ByBlock and ByLayer are not in lineTypes but count as records, hence the 2.
    table("LTYPE", LtypeTable, lineTypes.size() + 2);
    for (const auto& [name, handle] : {std::pair{"ByBlock", ByBlock}, {"ByLayer", ByLayer}})
        record("LTYPE", handle, LtypeTable, "AcDbLinetypeTableRecord", name)(70, 0)(3, "")(72, 65)(73, 0)(40, 0.0);
    for (const auto& [unused, type] : lineTypes) {
        record("LTYPE", type.handle, LtypeTable, "AcDbLinetypeTableRecord", type.name)(70, 0)(3, type.text)(72, 65)(
            73, int(type.elements.size()))(40, type.length);
        for (const double element : type.elements) out(49, element)(74, 0);
    }
    end();

    table("LAYER", LayerTable, layers.size());
    for (const auto& [unused, layer] : layers) {
        // Checked only now, because a line type may be defined after the layer that uses it. One
        // that never came becomes "Continuous".
        const bool hasType = lineTypes.contains(key(layer.other));
        record("LAYER", layer.handle, LayerTable, "AcDbLayerTableRecord", layer.name)(70, 0)(62, layer.number)(
            6, hasType ? layer.other : "Continuous")(370, -3);
    }
    end();

    table("STYLE", StyleTable, styles.size());
    // The height 0 leaves the style's height open, so the one in each TEXT holds.
    for (const auto& [unused, style] : styles)
        record("STYLE", style.handle, StyleTable, "AcDbTextStyleTableRecord", style.name)(70, 0)(40, 0.0)(41, 1.0)(50, 0.0)(71, 0)(42, 2.5)(
            3, style.text)(4, "");
    end();

    table("VIEW", ViewTable, 0);
    end();
    table("UCS", UcsTable, 0);
    end();
    table("APPID", AppidTable, 1);
    record("APPID", Appid, AppidTable, "AcDbRegAppTableRecord", "ACAD")(70, 0);
    end();
    table("DIMSTYLE", DimstyleTable, 1);
    out(100, "AcDbDimStyleTable");
    record("DIMSTYLE", Dimstyle, DimstyleTable, "AcDbDimStyleTableRecord", "Standard")(70, 0);
    end();

    // Record and layout point at each other: here by 340, in the LAYOUT object by its last 330.
    // Symbols have no layout and write 0.
    table("BLOCK_RECORD", RecordTable, spaces.size() + blocks.size());
    for (const auto& [unused, s] : spaces)
        record("BLOCK_RECORD", s.record, RecordTable, "AcDbBlockTableRecord", s.name)(340, hex(s.layoutObject));
    for (const auto& [unused, s] : blocks) record("BLOCK_RECORD", s.record, RecordTable, "AcDbBlockTableRecord", s.name)(340, "0");
    end();
    out(0, "ENDSEC");
}

void DxfFile_c::blocksOf(DxfText_c& out) {
    const auto write = [&](const Space_s& s, bool withEntities) {
        const bool isPaper = !s.layout.empty() && s.layout != "Model";
        const auto common = [&](const char* kind, int handle, const char* subclass) -> DxfText_c& {
            out(0, kind)(5, hex(handle))(330, hex(s.record))(100, "AcDbEntity");
            if (isPaper) out(67, 1);
            return out(8, "0")(100, subclass);
        };
        common("BLOCK", s.blockBegin, "AcDbBlockBegin")(2, s.name)(70, 0)(10, Point_s{})(3, s.name)(1, "");
        if (withEntities) out.text += s.entities.text;
        common("ENDBLK", s.blockEnd, "AcDbBlockEnd");
    };
    out(0, "SECTION")(2, "BLOCKS");
    // DXF keeps the entities of the model and of the active paper, the first layout, in the
    // ENTITIES section. Their blocks stay empty here, or the entities would stand in the file
    // twice; other layouts and symbols carry theirs in the block.
    write(spaces[""], false);
    for (const std::string& layout : layouts) write(spaces[layout], layout != layouts.front());
    for (const auto& [unused, symbol] : blocks) write(symbol, true);
    // Leaves the ENTITIES section open for Write to fill; objects() begins by closing it.
    out(0, "ENDSEC")(0, "SECTION")(2, "ENTITIES");
}

void DxfFile_c::objects(DxfText_c& out) {
    const auto dictionary = [&](int handle, int owner) -> DxfText_c& {
        return out(0, "DICTIONARY")(5, hex(handle))(330, owner ? hex(owner) : "0")(100, "AcDbDictionary")(281, 1);
    };
    out(0, "ENDSEC")(0, "SECTION")(2, "OBJECTS");
    dictionary(RootDictionary, 0)(3, "ACAD_GROUP")(350, hex(GroupDictionary))(3, "ACAD_LAYOUT")(350, hex(LayoutDictionary));
    // These entries still belong to the root dictionary, so they must come before the next one
    // begins.
    if (!images.empty()) out(3, "ACAD_IMAGE_DICT")(350, hex(ImageDictionary));
    if (wipeoutFrames) out(3, "ACAD_WIPEOUT_VARS")(350, hex(wipeoutFrames));
    dictionary(GroupDictionary, RootDictionary);
    dictionary(LayoutDictionary, RootDictionary);
    for (const auto& [unused, s] : spaces) out(3, s.layout)(350, hex(s.layoutObject));
    int tab = 0;
    std::vector<std::string> all{""};
    // The tabs follow the order in which layouts were added, with the model as tab 0, and not the
    // order of the container.
    all.insert(all.end(), layouts.begin(), layouts.end());
    for (const std::string& name : all) {
        const Space_s& s = spaces[name];
        out(0, "LAYOUT")(5, hex(s.layoutObject))(330, hex(LayoutDictionary))(100, "AcDbPlotSettings")(1, "")(2, "")(4, "")(6, "")(40, 0.0)(
            41, 0.0)(42, 0.0)(43, 0.0)(44, s.width)(45, s.height)(46, 0.0)(47, 0.0)(48, 0.0)(49, 0.0)(140, 0.0)(141, 0.0)(142, 1.0)(
            143, 1.0)(70, name.empty() ? 1712 : 688)(72, 1)(73, 0)(74, 5)(7, "")(75, 16)(147, 1.0)(148, 0.0)(149, 0.0);
        out(100, "AcDbLayout")(1, s.layout)(70, 1)(71, tab++)(10, 0.0)(20, 0.0)(11, s.width)(21, s.height)(12, Point_s{})(14, Point_s{})(
            15, Point_s{s.width, s.height})(146, 0.0)(13, Point_s{})(16, Point_s{1, 0})(17, Point_s{0, 1})(76, 0)(330, hex(s.record));
    }
    // The names after it are its entries, so they have to be complete before the first IMAGEDEF
    // begins.
    if (!images.empty()) dictionary(ImageDictionary, RootDictionary);
    for (const auto& [unused, image] : images) out(3, image.name)(350, hex(image.handle));
    for (const auto& [unused, image] : images)
        out(0, "IMAGEDEF")(5, hex(image.handle))(330, hex(ImageDictionary))(100, "AcDbRasterImageDef")(90, 0)(1, image.text)(
            10, double(image.number))(20, image.length)(11, 1.0)(21, 1.0)(280, 1)(281, 0);
    if (wipeoutFrames) out(0, "WIPEOUTVARIABLES")(5, hex(wipeoutFrames))(330, hex(RootDictionary))(100, "AcDbWipeoutVariables")(70, 0);
    out(0, "ENDSEC")(0, "EOF");
}

// To be called once, after the last entity: it puts the sheet viewports into the spaces, and a
// second call would add them again under the same handles.
bool DxfFile_c::Write(const std::string& path) {
    // Has to happen before the header, since a new layout takes handles. It also ensures that
    // layouts.front() exists below.
    if (layouts.empty()) AddLayout("Layout1", 420, 297);  // CAD programs expect one
    for (const std::string& name : layouts) {             // each paper has a first viewport, the sheet itself
        Space_s& s = spaces[name];
        DxfText_c sheet;
        sheet(0, "VIEWPORT")(5, hex(s.viewport))(330, hex(s.record))(100, "AcDbEntity")(67, 1)(8, "0")(100, "AcDbViewport")(
            10, Point_s{s.width / 2, s.height / 2})(40, s.width)(41, s.height)(68, 1)(69, 1)(12, s.width / 2)(22, s.height / 2)(16, 0.0)(
            26, 0.0)(36, 1.0)(17, 0.0)(27, 0.0)(37, 0.0)(42, 50.0)(45, std::max(s.height, 1.0))(90, 32768);
        // Goes in front of what was drawn, because the first viewport of a paper is taken as the
        // sheet.
        s.entities.text.insert(0, sheet.text);
    }
    // Binary mode keeps the line ends as they are on every platform.
    std::ofstream file(path, std::ios::binary);
    DxfText_c part;
    header(part);
    tables(part);
    blocksOf(part);
    // The entities land between the opening of their section at the end of blocksOf and its
    // closing at the start of objects.
    file << part.text << spaces[""].entities.text << spaces[layouts.front()].entities.text;
    part.text.clear();
    objects(part);
    file << part.text;
    // Closing first writes out what is still buffered, so a full disk shows in the result. A file
    // that could not be opened ends in false as well.
    file.close();
    return file.good();
}

}  // namespace lineara
