/*
 * Turns one model object into text for dumps. The position forms read the object's points with
 * qztReadObjectPosition and print them with positionText; the solid forms build the solid in
 * measure and print its counts and boxes. Both look at the type first and give an empty text for
 * one that the form doesn't know. Each form has its own layout and rounding, but they share
 * helpers, so a change to one of these shows in several forms at once.
 */
#include "testing/record_texts.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <map>
#include <set>

#include "base/model_library.h"
#include "corpa/objects/co_creator.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "testing/struct_crud.h"
#include "voluma/query_interface.h"

using geometry::Length;
using tools::FormatText;

namespace {

// The included file supplies the entries of this initializer, so it has to consist of pairs of
// number and name.
const std::map<int, std::string> typeNames = {
#include "testing/type_names.inc"
};

// The nearest multiple of 10, and one that also takes what lies a little above the middle down to the lower one.
int r5(double v) { return 10 * static_cast<int>((v + std::copysign(5, v)) / 10); }
int r3(double v) { return 10 * static_cast<int>((v + std::copysign(3.2222222222, v)) / 10); }

template <auto Round>
std::string triple(const Vector_c& v) {
    return FormatText("(%d,%d,%d)", Round(v.x), Round(v.y), Round(v.z));
}

// Axis and up are points, so the origin is subtracted to get directions. The length is taken
// before rounding and can differ from that of the printed direction: (14,14,0) prints as
// (10,10,0), but its length of 19.8 as 20.
template <auto Round>
std::string positionText(const qztObjectPosition_t& position) {
    const Vector_c direction = position.axis - position.origin;
    return "Origin:" + triple<Round>(position.origin) + " Dir:" + triple<Round>(direction) +
           " Up:" + triple<Round>(position.up - position.origin) + " Len:" + std::to_string(Round(Length(direction)));
}

// The father is asked for only when the library says that the object is in a component; otherwise
// component stays 0, and the records print that as InJointId.
struct ObjectKind_s {
    explicit ObjectKind_s(int id) {
        bool isInComponent = false;
        type = models().GetObjectType(id, &isInComponent);
        if (isInComponent) component = models().GetFather(id);
    }
    int type = 0, component = 0;
};

bool isOneOf(int type, std::initializer_list<int> types) { return std::ranges::find(types, type) != types.end(); }

// Both position forms start from this list, so a type added here brings new records into the dumps
// of both.
bool isBasicType(int type) {
    return isOneOf(type, {DB_POINT,
                          DB_PART,
                          DB_JOINT,
                          DB_MACRO,
                          DB_SCREW,
                          DB_WELDING,
                          DB_ASSEMBLY,
                          DB_LINE,
                          25,
                          26,
                          35,
                          DB_ADDMATERIAL,
                          DB_WELD_CUT,
                          DB_CIRCLE,
                          43,
                          DB_COMPONENT,
                          DB_REBAR,
                          DB_FOREIGN_OBJECT,
                          DB_LOADM_LOAD,
                          DB_POINT_LOAD,
                          DB_LINE_LOAD,
                          DB_AREA_LOAD,
                          DB_UNIFORM_LOAD,
                          DB_LOADGROUP,
                          DB_TEMPERATURE_LOAD,
                          DB_SURFACING});
}

// While isThere is false no solid was made, and the zeros are not measurements.
struct Measures_s {
    bool isThere = false;
    int faces = 0, vertices = 0, edges = 0;
    int facesSeen = 0, edgesSeen = 0;  // a curved surface is one face, however many facets it has
    Vector_c centre, size, ownSize;
};

Measures_s measure(int id) {
    Measures_s m;
    // The first box is to be in global coordinates, whatever system was current when the caller
    // came.
    const geometry::SystemScope global{geoTransformation_t()};
    const solids::SolidMode usual(solids::ModeUsual);
    // The setter returns the old value. It is put back right after the solid is made and before
    // the early return, so a failed solid doesn't leave the setting changed for others.
    const bool contoursBefore = models().SetInnerContoursExcluded(false);
    solids::Solid_t solid;
    if (models().dbGetObjectType(id) == DB_WELDING) {
        const auto weld = model::GetCoCreatorInterface()->CreateWeld();
        if (weld->Select(id)) solid = weld->GetSolid();
    } else {
        solid = solids::GetQueryInterface()->sol_create(id);
    }
    models().SetInnerContoursExcluded(contoursBefore);
    if (!solid) return m;

    m.isThere = true;
    m.faces = static_cast<int>(solid->faces.size());
    m.vertices = static_cast<int>(solid->vertices.size());
    m.edges = static_cast<int>(solid->edges.size());
    std::set<int> surfaces;
    // A face with surface 0 counts by itself; of those that share another number only the first
    // does, because insert then reports a new element. Surfaces 0, 0, 7, 7, 7 give 3.
    for (const solids::Face_s& face : solid->faces) m.facesSeen += face.surface == 0 || surfaces.insert(face.surface).second;
    m.edgesSeen = static_cast<int>(std::ranges::count_if(solid->edges, [](const auto& edge) { return edge.type != solids::EdgeSmooth; }));

    // This box has to be taken before MakeCurrent, which changes the system that the second one is
    // measured in.
    geometry::Extrema_c box;
    if (solids::GetSolidExtrema(solid, box)) {
        m.centre = (box.min + box.max) / 2;
        m.size = box.max - box.min;
    }
    if (models().MakeCurrent(id)) {  // the scope brings the global system back
        geometry::Extrema_c own;
        if (solids::GetSolidExtrema(solid, own)) m.ownSize = own.max - own.min;
    }
    return m;
}

// Form 4 adds the counts as seen, with a fixed 0 in the place of the vertices; other forms leave
// that part out. A solid that can't be made still gives a line, so the dump shows the failure.
std::string oneLineSolid(int id, int form) {
    const Measures_s m = measure(id);
    if (!m.isThere) return qztFormatRecordHeader(id) + " CreateSolid failed";
    std::string text = qztFormatRecordHeader(id) + FormatText(" FVE:(%d,%d,%d)", m.faces, m.vertices, m.edges);
    if (form == 4) text += FormatText(" cFVE:(%d,0,%d)", m.facesSeen, m.edgesSeen);
    return text + " GEC:" + triple<r5>(m.centre) + " GES:" + triple<r5>(m.size) + " LES:" + triple<r5>(m.ownSize);
}

}  // namespace

std::string qztTypeCodeName(int type) {
    const auto name = typeNames.find(type);
    return name != typeNames.end() ? name->second : std::to_string(type);
}

std::string qztTypeCodeNameV1(int type) { return type >= 74 && type <= 90 ? std::to_string(type) : qztTypeCodeName(type); }

// The points of the first read give origin, axis and up, and fewer than three mean failure before
// position is touched. If the second read gives two points, they replace origin and axis; without
// them the first result stands and is still a success.
bool qztReadObjectPosition(int id, qztObjectPosition_t& position) {
    const geometry::SystemScope global{geoTransformation_t()};
    db_frame_s system, picked;
    if (!qztGetStructCrud()->ReadPosition(id, 0, system) || system.count < 3) return false;
    position = {system.p[0], system.p[1], system.p[2]};
    if (!qztGetStructCrud()->ReadPosition(id, 31, picked) || picked.count < 2) return true;
    // Up moves along with the new origin, so its direction stays. With the system at (0,0,0), up
    // at (0,0,1) and a picked start of (100,0,0), it becomes (100,0,1).
    position = {picked.p[0], picked.p[1], picked.p[0] + (system.p[2] - system.p[0])};
    return true;
}

// Ids are padded on the right to six places, so that the columns of one-line records line up; a
// longer id is not cut.
std::string qztFormatRecordHeader(int id) {
    const ObjectKind_s kind(id);
    return FormatText("Id:%-6d Type:%s Subtype:%d InJointId:%-6d", id, qztTypeCodeName(kind.type).c_str(), models().GetSubType(id),
                      kind.component);
}

std::string qztFormatPositionRecord(int id) {
    const ObjectKind_s kind(id);
    if (!isBasicType(kind.type)) return {};
    qztObjectPosition_t position;
    qztReadObjectPosition(id, position);
    return FormatText("Id:%d Type:%s Subtype:%d InJointId:%d\nId:%d ", id, qztTypeCodeName(kind.type).c_str(), models().GetSubType(id),
                      kind.component, id) +
           positionText<r5>(position);
}

// The levels add up: the comparisons use the order of the enum, so qztWithPourTypes takes the
// analysis types, too. The ranges rest on the numbering of the DB_ constants, and a new constant
// within one is included without a change here.
std::string qztFormatPositionRecordV2(int id, qztPositionTypes_t types) {
    const int type = models().dbGetObjectType(id);
    const bool isTold = isBasicType(type) || type == DB_ANTIMATERIAL ||
                        (types >= qztWithAnalysisTypes && type >= DB_REBAR_SPLICE && type <= DB_CHAMFER) ||
                        (types >= qztWithPourTypes && type >= DB_POUR_BREAK && type <= DB_REFERENCE_MODEL_OBJECT);
    if (!isTold) return {};
    qztObjectPosition_t position;
    qztReadObjectPosition(id, position);
    return qztFormatRecordHeader(id) + ' ' + positionText<r3>(position);
}

std::string qztFormatSolidRecord(int id) {
    if (!isOneOf(models().dbGetObjectType(id), {DB_PART, DB_SURFACING})) return {};
    const Measures_s m = measure(id);
    if (!m.isThere) return FormatText("Id:%d CreateSolid failed", id);
    return FormatText("Id:%d Faces:%d Vertexes:%d Edges:%d\n", id, m.faces, m.vertices, m.edges) +
           FormatText("Id:%d Global extrema center:", id) + triple<r5>(m.centre) + " Size:" + triple<r5>(m.size) + '\n' +
           FormatText("Id:%d Local extrema Size:", id) + triple<r5>(m.ownSize);
}

// Pours are dropped before the call, since the newer form would take them as parts; the 3 keeps
// the counts as seen out of the line.
std::string qztFormatSolidRecordV2(int id, bool withParts, bool withWelds) {
    return models().dbGetObjectType(id) == DB_POUR_OBJECT ? std::string() : qztFormatSolidRecordV3(id, withParts, withWelds, 3);
}

std::string qztFormatSolidRecordV3(int id, bool withParts, bool withWelds, int form) {
    const int type = models().dbGetObjectType(id);
    const bool isPart = isOneOf(type, {DB_PART, DB_SURFACING, DB_ANTIMATERIAL, DB_ADDMATERIAL, DB_POUR_OBJECT});
    return (isPart && withParts) || (type == DB_WELDING && withWelds) ? oneLineSolid(id, form) : std::string();
}
