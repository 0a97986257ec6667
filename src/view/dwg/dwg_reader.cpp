/*
 * Reads a CAD drawing through the library's callbacks and turns it into symbol geometry or model
 * objects. read() registers the callbacks, points them to one shared state and starts the library.
 * Each shape callback sets up or uses the entity's axes, places the points with them and hands
 * lines, faces or points to a consumer. The consumer decides what they become: coloured lines and
 * triangles, beams and plates, or construction lines. The model makers also count what was made
 * and refused, from which dwgReadFile chooses its message.
 */
#include "view/dwg/dwg_reader.h"

#include <strings.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/tool_scan.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/reach.h"
#include "dialogs/parts/part_values.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/operations/object_creation.h"
#include "os/path.h"
#include "view/dwg/dwg_library.h"

using geometry::Cross, geometry::Distance, geometry::Length, geometry::Normalised;

namespace {

constexpr double shortest = 0.1;  // line that is taken over

// --- What becomes of lines and faces

struct Entity_s {  // the one that is being read
    // One entity serves a whole reading, so axes, thickness and colour stay in force until a
    // callback changes them.
    Vector_c x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    double scale = 1, thickness = 0;
    Vector_c offset;
    int colour = 1;

    // Derives the axes of the drawing plane from its normal alone, by the arbitrary axis rule of
    // DXF. A normal close to the z axis is crossed with y, others with z: (0, 0, 1) gives x = (1,
    // 0, 0), while (0, 0, -1) gives x = (-1, 0, 0), both with y = (0, 1, 0). A normal without
    // length leaves the axes as they were.
    void SetNormal(const Vector_c& normal) {
        if (!(Length(normal) > 0)) return;
        const auto unit = [](const Vector_c& v) { return Length(v) >= 0.01 ? Normalised(v) : v; };
        const bool isUpright = std::abs(normal.x) < 1.0 / 64 && std::abs(normal.y) < 1.0 / 64;
        z = normal;
        x = unit(Cross(isUpright ? Vector_c{0, 1, 0} : Vector_c{0, 0, 1}, z));
        y = unit(Cross(z, x));
    }
    // The offset is added after scaling and is not scaled itself: with the plain axes, scale 25.4
    // and offset (100, 0, 0), the point (10, 0, 0) lands at (354, 0, 0).
    Vector_c Placed(const Vector_c& p) const { return (x * p.x + y * p.y + z * p.z) * scale + offset; }
};

class Consumer_i {  // points are placed already
public:
    virtual ~Consumer_i() = default;
    virtual void AddLine(const Entity_s&, const Vector_c& from, const Vector_c& to) = 0;
    virtual void AddFace(const Entity_s&, const std::vector<Vector_c>& corners, unsigned visibleEdges) = 0;
    // Optional for a consumer: the symbol collector leaves it empty and so drops single points.
    virtual void AddPoint(const Vector_c&) {}
};

class SymbolCollector_c : public Consumer_i {
public:
    void AddLine(const Entity_s& entity, const Vector_c& from, const Vector_c& to) override {
        drawing.lines.push_back({from, to});
        drawing.lineColours.push_back(dwgColourFromIndex(entity.colour));
    }
    void AddFace(const Entity_s& entity, const std::vector<Vector_c>& corners, unsigned) override {
        // A fan around the first corner: four corners give the triangles 0, 1, 2 and 0, 2, 3. Each
        // gets its own colour entry, which keeps both lists equally long.
        for (size_t i = 2; i < corners.size(); ++i) {
            drawing.triangles.push_back({corners[0], corners[i - 1], corners[i]});
            drawing.triangleColours.push_back(dwgColourFromIndex(entity.colour));
        }
    }

    dwgSymbolDrawing_t drawing;
};

class ModelMaker_c : public Consumer_i {
public:
    int made = 0, refused = 0;
    bool isTooFar = false;  // some of the refused ones

    void AddPoint(const Vector_c& p) override { Count(models().CreatePoint(p), p); }

protected:
    // Object 0 means that the model refused it. The place is in the current system and is made
    // global for the test of reach; once one refused object was too far, the flag stays set.
    void Count(int object, const Vector_c& place) {
        ++(object ? made : refused);
        isTooFar |= !object && !model::objects::IsWithinReach(geometry::ToGlobal(place));
    }
};

class PartMaker_c : public ModelMaker_c {
public:
    explicit PartMaker_c(const dwgImport_t& settings) : settings(settings) {}

    void AddLine(const Entity_s& entity, const Vector_c& from, const Vector_c& to) override {
        db_part_s beam;
        if (!dia_new_part_from_object_name("beam", beam)) return;
        beam.profile = ProfileOf(entity);

        // The ends must be made global before the scope below changes the current system, and are
        // made local again inside it. The beam is thus created in the entity's own system, with
        // its origin at the offset.
        const Vector_c start = geometry::ToGlobal(from), end = geometry::ToGlobal(to);
        const auto axis = [](const Vector_c& v) { return Normalised(geometry::DirectionToGlobal(v)); };
        const geometry::SystemScope own(geometry::CoordinateSystem(geometry::ToGlobal(entity.offset), axis(entity.x), axis(entity.y)));
        // A shorter line makes no beam and doesn't count as refused.
        if (Distance(start, end) > shortest)
            Finish(models().CreateBeam(beam, geometry::ToLocal(start), geometry::ToLocal(end)), entity, geometry::ToLocal(end));
    }

    void AddFace(const Entity_s& entity, const std::vector<Vector_c>& corners, unsigned visibleEdges) override {
        // A plate is flat, so a bent face becomes two triangles that share the diagonal from
        // corner 0 to corner 2. These have three corners and can't be split again.
        if (corners.size() == 4 && IsBent(corners)) {
            AddFace(entity, {corners[0], corners[1], corners[2]}, visibleEdges);
            AddFace(entity, {corners[0], corners[2], corners[3]}, visibleEdges);
            return;
        }
        db_part_s plate;
        if (!dia_new_plate_from_object_name("contourplate", plate)) return;
        // A face with a height takes it as plate thickness: 0.5 at scale 20 gives "PL10".
        plate.profile = entity.thickness > 0 ? tools::FormatText("PL%.9g", entity.thickness * entity.scale) : settings.faceProfile;
        const int id = models().CreatePlate(plate, corners);
        if (id) ApplyCreationDialog(plate, "contourplate");
        Finish(id, entity, corners[0]);
    }

private:
    // The normal is that of a plane along both diagonals, and what is measured is how far corners
    // 0 and 1 lie apart along it. In a square of 100 with one corner lifted by 4 that is about 2,
    // so it is bent; lifted by 1 it gives about 0.5 and stays one plate.
    static bool IsBent(const std::vector<Vector_c>& corners) {  // as faces of a terrain are
        constexpr double little = 1;
        const Vector_c normal = Normalised(Cross(corners[2] - corners[0], corners[3] - corners[1]));
        return std::abs(geometry::Dot(corners[1] - corners[0], normal)) > little;
    }

    // A line with a height is a wall or a strip: its height goes behind the thickness of a plate, "PL10" or "PL10*50", or what else takes
    // it.
    std::string ProfileOf(const Entity_s& entity) const {
        constexpr int plate = 5;
        const std::string& given = settings.lineProfile;
        if (!(entity.thickness > 0)) return given;
        const double drawn = entity.thickness * entity.scale;
        // A height outside 0.1 to 80000 is replaced by 100.
        const std::string height = tools::FormatText("*%.9g", drawn < 0.1 || drawn > 80000 ? 100 : drawn);
        // In a plate the height replaces what follows the thickness: "PL10*50" with a height of
        // 3000 becomes "PL10*3000". Another profile gets the height appended, but only if the
        // result is a known profile; otherwise it stays as given.
        if (model::GetProfileSize(given).type == plate) return given.substr(0, given.find_first_of("*xX")) + height;
        return model::GetProfileSize(given + height).type ? given + height : given;
    }

    // Refused parts come here too, with part 0, so that they are counted; only a real part gets
    // the colour.
    void Finish(int part, const Entity_s& entity, const Vector_c& place) {
        Count(part, place);
        const auto [red, green, blue] = dwgColourFromIndex(entity.colour);
        if (part) models().SetAttribute(part, "vis_color", tools::FormatText("%6.3f %6.3f %6.3f", red, green, blue));
    }

    // Only a reference, so the settings must outlive the maker.
    const dwgImport_t& settings;
};

class LineMaker_c : public ModelMaker_c {
public:
    void AddLine(const Entity_s& entity, const Vector_c& from, const Vector_c& to) override {
        if (!(Distance(from, to) > shortest)) return;
        Insert(from, to);
        if (!(entity.thickness > 0.1)) return;
        // A line with a height becomes the outline of an upright rectangle: the line itself, its
        // copy at the top and the two sides, each counted as an object of its own.
        const Vector_c up = entity.z * entity.thickness * entity.scale;
        Insert(from + up, to + up);
        Insert(from, from + up);
        Insert(to, to + up);
    }
    void AddFace(const Entity_s& entity, const std::vector<Vector_c>& corners, unsigned visibleEdges) override {
        // Bit i stands for the edge from corner i to the next, and the last edge closes the ring.
        // In a quad 5 draws the edges 0 to 1 and 2 to 3.
        for (size_t i = 0; i < corners.size(); ++i)
            if (visibleEdges >> i & 1) AddLine(entity, corners[i], corners[(i + 1) % corners.size()]);
    }

private:
    void Insert(const Vector_c& from, const Vector_c& to) {
        db_construction_s line;
        line.p = {from, to, to};
        line.group = 6;
        Count(models().CreateConstructionLine(line), to);
    }
};

// --- The library's callbacks, which have no room for data of ours

struct Reading_s {
    std::string file;
    Consumer_i& consumer;
    Entity_s entity;
};
// Set only while read() is running, and the callbacks use it without a check. That it isn't null
// also tells read() that another reading is under way.
Reading_s* reading = nullptr;

Vector_c pointAt(const double* xyz, int index) { return {xyz[3 * index], xyz[3 * index + 1], xyz[3 * index + 2]}; }

// Must come before the shape's points are placed, since Placed() uses the axes that are set here.
void beginShape(const Vector_c& normal, double thickness) {
    reading->entity.SetNormal(normal);
    reading->entity.thickness = thickness;
}

int addFace(int count, const double* xyz, unsigned visibleEdges) {
    if (count < 3) return 0;
    // Triangles may come as four points with the last one repeated. The points are compared as
    // drawn, before scaling.
    const bool isQuad = count > 3 && Distance(pointAt(xyz, 2), pointAt(xyz, 3)) > 0.01;
    std::vector<Vector_c> corners;
    for (int i = 0; i < (isQuad ? 4 : 3); ++i) corners.push_back(reading->entity.Placed(pointAt(xyz, i)));
    reading->consumer.AddFace(reading->entity, corners, visibleEdges);
    return 1;
}

// Makes one line fewer than there are points; fewer than two points make none and give 0.
int addPolyline(int count, auto pointOf) {
    const Entity_s& entity = reading->entity;
    for (int i = 1; i < count; ++i) reading->consumer.AddLine(entity, entity.Placed(pointOf(i - 1)), entity.Placed(pointOf(i)));
    return count >= 2;
}

void onUnit(double millimetres) { reading->entity.scale *= millimetres; }

int onEntityBegin(int type, int* next) {
    *next = type;
    return 1;
}

int onEntityEnd(int, int* next) {
    *next = 13;
    return 1;
}

int onColourIndex(int index) {
    reading->entity.colour = index;
    return 1;
}

int onColour(double, double, double) { return 1; }  // the index decides
bool onSkip(int) { return false; }

int onFont(const char* name, char* result) {
    if (!name || !*name) return 0;
    // The result needs room for 256 characters with the closing null; a longer path is cut.
    std::snprintf(result, 256, "%s", dwgFindFont(name, reading->file).c_str());
    return 1;
}

int onFace(int count, const double* xyz, const int16_t* edges) {
    // With three or four corners each flag decides on its edge: 1, 0, 1, 1 gives 1 + 4 + 8 = 13.
    // For other counts the edges all start as visible.
    unsigned visible = count == 3 || count == 4 ? 0 : 15;
    for (int i = 0; i < std::min(count, 4); ++i) visible |= unsigned(edges[i] != 0) << i;
    // The upright normal brings the plain axes back, which an earlier shape may have turned, and
    // the height of that shape is cleared.
    beginShape({0, 0, 1}, 0);
    return addFace(count, xyz, visible);
}

int onPoint(const double* xyz) {
    reading->entity.SetNormal({0, 0, 1});
    reading->consumer.AddPoint(reading->entity.Placed(pointAt(xyz, 0)));
    return 1;
}

int onSolid(int count, const double* xyz, double thickness, const double* normal) {
    beginShape(pointAt(normal, 0), thickness);
    return addFace(count, xyz, 15);
}

int onPolyline(int count, const double* xyz, double thickness, const double* normal) {
    beginShape(pointAt(normal, 0), thickness);
    return addPolyline(count, [=](int i) { return pointAt(xyz, i); });
}

// Sets neither normal nor thickness: the points get height 0 and are placed with the axes as they
// stand.
int onFlatPolyline(int count, const double* xy) {
    return addPolyline(count, [=](int i) { return Vector_c{xy[2 * i], xy[2 * i + 1], 0}; });
}

// --- One reading

enum Result_e { READ, READ_IN_PART, UNREADABLE, TOO_MUCH, NOT_TRIED };

std::string expanded(const std::string& file) {
    // A name between percent signs is looked up in the environment; an unset one is reported as
    // missing, not as empty text.
    return toolExpandVariables(file, "%", "%", [](const std::string& name) -> std::optional<std::string> {
        const char* value = std::getenv(name.c_str());
        return value ? std::optional<std::string>(value) : std::nullopt;
    });
}

// Reports failure only through its result, so that the callers decide whether the user hears of
// it. A call made during another reading gives NOT_TRIED and leaves that reading untouched.
Result_e read(const std::string& file, const dwgImport_t& settings, Consumer_i& consumer, bool heedsUnits) {
    using Library_t = dwgImportInterface_i;
    if (reading) return NOT_TRIED;
    // Made at the first reading and kept until the program ends. If the library is missing, the
    // holder stays without a reader, and later calls end at the next test without a second dialog
    // from here.
    static dwgImportHolder_c holder;
    if (!holder.Call(&Library_t::IsReady)) return NOT_TRIED;

    // The cast hides the signature from the compiler, so each callback must match what its slot is
    // called with.
    const auto set = [](auto slot, auto* callback) { holder.Call(slot, reinterpret_cast<dwgCallback_t>(callback)); };
    set(&Library_t::SetUnit, heedsUnits ? onUnit : nullptr);
    set(&Library_t::SetEntityBegin, onEntityBegin);
    set(&Library_t::SetEntityEnd, onEntityEnd);
    set(&Library_t::SetSkip, onSkip);
    set(&Library_t::SetColourIndex, onColourIndex);
    set(&Library_t::SetColour, onColour);
    set(&Library_t::SetFont, settings.createParts ? nullptr : onFont);  // letters don't become beams
    set(&Library_t::SetPoint, onPoint);
    const bool isFlat = settings.readMode != 0;
    if (isFlat) {
        set(&Library_t::SetFlatPolyline, onFlatPolyline);
    } else {
        set(&Library_t::SetFace, onFace);
        set(&Library_t::SetSolid, onSolid);
        set(&Library_t::SetPolyline, onPolyline);
    }
    holder.Call(&Library_t::SetOption, 0);

    Reading_s state{file, consumer, {.scale = settings.scale == 0 ? 1 : settings.scale, .offset = settings.offset}};
    // Declared after the state and therefore destroyed before it: the pointer is cleared while its
    // target still exists, on an early exit by exception as well. The bell gets back the setting
    // it had before.
    const struct Scope_s {
        bool wasBellOn = msgSetBellEnabled(false);
        ~Scope_s() {
            reading = nullptr;
            msgSetBellEnabled(wasBellOn);
        }
    } scope;
    reading = &state;
    const dwgReadOptions_s options{13, isFlat};
    const int result = holder.Call(&Library_t::Read, &holder, file.c_str(), settings.readMode, isFlat ? 0 : 2, &options);
    return result == 1 ? READ : result == dwgReadInPart ? READ_IN_PART : result == dwgDrawsTooMuch ? TOO_MUCH : UNREADABLE;
}

}  // namespace

// Indices 1 to 9 are fixed colours, 10 to 249 combine a hue with a shade, 250 to 255 are greys,
// and others give black. The tens choose the hue and the last digit the shade: 34 takes the third
// hue, (1, 0.4, 0), times 0.6, which is (0.6, 0.24, 0).
dwgColour_t dwgColourFromIndex(int index) {
    static constexpr dwgColour_t plain[] = {{1, 0, 0}, {1, 1, 0}, {0, 1, 0},       {0, 1, 1},      {0, 0, 1},
                                            {1, 0, 1}, {1, 1, 1}, {0.5, 0.5, 0.5}, {0.7, 0.7, 0.7}};
    static constexpr dwgColour_t hues[] = {{1, 0, 0},   {1, 0.2, 0}, {1, 0.4, 0}, {1, 0.8, 0}, {1, 1, 0},   {0.8, 1, 0},
                                           {0.4, 1, 0}, {0.2, 1, 0}, {0, 1, 0},   {0, 1, 0.2}, {0, 1, 0.4}, {0, 1, 0.8},
                                           {0, 1, 1},   {0, 0.8, 1}, {0, 0.4, 1}, {0, 0.2, 1}, {0, 0, 1},   {0.2, 0, 1},
                                           {0.4, 0, 1}, {0.8, 0, 1}, {1, 0, 1},   {1, 0, 0.8}, {1, 0, 0.4}, {1, 0, 0.2}};
    if (index < 1 || index > 255) return {};
    if (index < 10) return plain[index - 1];
    // Runs from a sixth at 250 to white at 255.
    if (const double grey = (index - 249) / 6.0; index >= 250) return {grey, grey, grey};

    const int shade = index % 10;
    dwgColour_t colour = hues[index / 10 - 1];
    for (double& component : colour) component *= (5 - shade / 2) / 5.0;
    if (shade % 2 == 0) return colour;
    const double limit = shade < 5 ? 0.8 : shade < 9 ? 0.4 : 0.2, paler = shade < 5 ? 0.4 : 0.2;
    auto& [red, green, blue] = colour;
    if (red < limit && (red += paler) < limit) {
        green += paler;
        blue += paler;
    }
    return colour;
}

bool dwgReadFile(const std::string& name, const dwgImport_t& settings) {
    const std::string file = expanded(name);
    PartMaker_c parts(settings);
    LineMaker_c lines;
    // Both makers exist, but only the chosen one gets the geometry, so its counts alone describe
    // the result.
    ModelMaker_c& maker = settings.createParts ? static_cast<ModelMaker_c&>(parts) : lines;
    const Result_e result = read(file, settings, maker, true);
    if (result == UNREADABLE) {
        const bool isBinary = file.size() > 4 && strcasecmp(file.c_str() + file.size() - 4, ".dwg") == 0;
        // The first case that fits gives the text: no name, then no such file, and only for a file
        // that is there does the extension matter.
        std::string text = msgGetText("dwg", file.empty()          ? "no_name"
                                             : !os::FindPath(file) ? "no_file"
                                             : isBinary            ? "unreadable_dwg"
                                                                   : "unreadable");
        size_t position = 0;
        msgPutArgument(text, position, file);
        msgShowDialogText("Message dialog", text, msgWarning);
    }
    if (result == TOO_MUCH) msgShowMessage1Dialog("dwg", "too_much", file, msgWarning);
    // Relies on the order of Result_e, where the two results that deliver geometry come first.
    // NOT_TRIED ends here without a message of its own.
    if (result > READ_IN_PART) return false;
    // What was made before or after a refusal stays in the model; only the message and the return
    // value tell of the gap.
    if (maker.refused)
        msgShowMessage2Dialog("dwg", maker.isTooFar ? "too_far" : "incomplete", std::to_string(maker.made), std::to_string(maker.refused),
                              msgWarning);
    else if (!maker.made)
        msgShowMessage1Dialog("dwg", "empty", file, msgWarning);
    else if (result == READ_IN_PART)
        msgShowMessage1Dialog("dwg", "in_part", std::to_string(maker.made), msgWarning);
    return maker.made && !maker.refused;
}

// Runs with default settings and without the file's units, so a symbol keeps the measures of its
// drawing.
dwgSymbolDrawing_t dwgReadSymbolDrawing(const std::string& file) {
    SymbolCollector_c collector;
    return read(expanded(file), {}, collector, false) <= READ_IN_PART ? std::move(collector.drawing) : dwgSymbolDrawing_t();
}

std::string dwgFindFont(const std::string& font, const std::string& drawing) {
    if (font.empty()) return {};
    // Cuts at either kind of slash, so a Windows path in the drawing works too: "C:\fonts\txt.shx"
    // gives "txt.shx". A name without a slash stays whole.
    const std::string name = font.substr(font.find_last_of("/\\") + 1), folder = optOptions_c::Get().GetString("DWG_FONTPATH");
    const std::string besideDrawing = std::filesystem::path(drawing).parent_path() / name;
    for (const std::string& path : {font, name, folder.empty() ? name : (std::filesystem::path(folder) / name).string(), besideDrawing})
        if (const auto found = os::FindPath(path)) return *found;
    // Not found anywhere: the last place tried is returned all the same, so only an empty font
    // name gives an empty path.
    return besideDrawing;
}
