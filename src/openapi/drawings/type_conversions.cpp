/*
 * Translates code numbers between .NET and the library in both directions, and finds the .NET type
 * of a drawing object. One table of pairs serves both directions; a code missing from it is
 * asserted and replaced by a fallback. GetDotTypeOfObject picks a helper by the library's type,
 * and the helper looks at the object itself where that type is too coarse. dotGrEnumeratorMap_c
 * runs each object it is given through this and lists those that .NET knows and the caller wants.
 */
#include "openapi/drawings/type_conversions.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "openapi/drawings/object_handler.h"

// --- Tables ------------------------------------------------------------------------------------------------

namespace {

using Codes_t = std::span<const std::pair<int, int>>;  // .NET, library

// An empty result, not 0, stands for unknown, since 0 is a real library code in presentations and
// detailMarks.
std::optional<int> toLibrary(Codes_t codes, int code) {
    const auto found = std::ranges::find(codes, code, &std::pair<int, int>::first);
    return found == codes.end() ? std::nullopt : std::optional(found->second);
}

std::optional<int> toDotNet(Codes_t codes, int code) {
    const auto found = std::ranges::find(codes, code, &std::pair<int, int>::second);
    return found == codes.end() ? std::nullopt : std::optional(found->first);
}

// The assertion tests whether there is a code, not its value, so a found 0 passes. A missing one
// is reported, then replaced.
int codeOr(int otherwise, std::optional<int> code, const char* problem) {
    qzAssert(code, problem);
    return code.value_or(otherwise);
}

bool setCode(int otherwise, std::optional<int> code, int32_t& out, const char* problem) {
    out = codeOr(otherwise, code, problem);
    return code.has_value();
}

constexpr std::pair<int, int> drawingKinds[] = {{1, 3}, {2, 1}, {3, 2}, {4, 7}, {5, 9}, {6, 8}};
constexpr std::pair<int, int> editorTypes[] = {{1, 1}, {2, 2}, {3, 3}, {4, 4}, {5, 6}, {6, 5}};
// The library counts from 0 and .NET from 1, so 3 becomes 2. The first presentation is therefore
// the fallback 0 towards the library and 1 towards .NET.
constexpr std::pair<int, int> presentations[] = {{1, 0}, {2, 1}, {3, 2}, {4, 3}, {5, 4}, {6, 5}};
// The numbers are equal on both sides, but the table still sets the range: 0 or 8 is unknown.
constexpr std::pair<int, int> visibilities[] = {{1, 1}, {2, 2}, {3, 3}, {4, 4}, {5, 5}, {6, 6}, {7, 7}};
// 3 to 6 run backwards, each becoming 9 less itself: 3 is 6 and 4 is 5. 1 and 2 stay.
constexpr std::pair<int, int> straightEnds[] = {{1, 1}, {2, 2}, {3, 6}, {4, 5}, {5, 4}, {6, 3}};
constexpr std::pair<int, int> hookedEnds[] = {{1, 1}, {2, 2}, {3, 3}};
constexpr std::pair<int, int> detailMarks[] = {{1, 2}, {2, 0}, {3, 1}};

}  // namespace

int dotGrGetDBTypeFromDotDrawingType(int type) {
    return codeOr(0, toLibrary(drawingKinds, type), "!\"dotGrGetDBTypeFromDotDrawingType: Invalid DrawingType from .Net.\"");
}

int dotGrGetDotDrawingTypeFromDBType(int kind) { return codeOr(0, toDotNet(drawingKinds, kind), "!\"Invalid DrawingType.\""); }

int dotGrGetDrawingTypeFromDotDrawingType(int type) {
    return codeOr(0, toLibrary(editorTypes, type), "!\"dotGrGetDrawingTypeFromDotDrawingType: Invalid DrawingType from .Net.\"");
}

int dotGrGetDotDrawingTypeFromDrawingType(int type) { return codeOr(0, toDotNet(editorTypes, type), "!\"Invalid DrawingType.\""); }

bool ConvertDotRebarPresentationToRebarPresentation(int code, int32_t& out) {
    return setCode(0, toLibrary(presentations, code), out,
                   "!\"ConvertDotRebarPresentationToRebarPresentation: Invalid RebarRepresentation type in .Net.\"");
}

bool ConvertRebarPresentationToDotRebarPresentation(int code, int32_t& out) {
    return setCode(1, toDotNet(presentations, code), out,
                   "!\"ConvertRebarPresentationToDotRebarPresentation: Invalid RebarRepresentation type in Core.\"");
}

bool ConvertDotRebarVisibilityToRebarVisibility(int code, int32_t& out) {
    return setCode(1, toLibrary(visibilities, code), out,
                   "!\"ConvertDotRebarVisibilityToRebarVisibility: Invalid RebarVisibility type in .Net.\"");
}

bool ConvertRebarVisibilityToDotRebarVisibility(int code, int32_t& out) {
    return setCode(1, toDotNet(visibilities, code), out,
                   "!\"ConvertRebarVisibilityToDotRebarVisibility: Invalid RebarVisibility type in Core.\"");
}

bool ConvertDotStraightEndSymbolTypeToStraightEndSymbolType(int code, int32_t& out) {
    setCode(1, toLibrary(straightEnds, code), out,
            "!\"ConvertDotStraightEndSymbolTypeToStraightEndSymbolType: Invalid StraightEndSymbolType from .Net side.\"");
    // The result of setCode is dropped: an unknown 9 gives 1 and still true, so the operation goes
    // on. The opposite direction returns false for an unknown code.
    return true;
}

bool ConvertStraightEndSymbolTypeToDotStraightEndSymbolType(int code, int32_t& out) {
    return setCode(1, toDotNet(straightEnds, code), out,
                   "!\"ConvertStraightEndSymbolTypeToDotStraightEndSymbolType: Invalid StraightEndSymbolType in Core side.\"");
}

bool ConvertDotHookedEndSymbolTypeToHookedEndSymbolType(int code, int32_t& out) {
    setCode(1, toLibrary(hookedEnds, code), out,
            "!\"ConvertDotHookedEndSymbolTypeToHookedEndSymbolType: Invalid HookedEndSymbolType from .Net side.\"");
    return true;
}

bool ConvertHookedEndSymbolTypeToDotStraightEndSymbolType(int code, int32_t& out) {
    return setCode(1, toDotNet(hookedEnds, code), out,
                   "!\"ConvertHookedEndSymbolTypeToDotStraightEndSymbolType: Invalid HookedEndSymbolType in Core side.\"");
}

int dotGrDetailMarkEnumeratorToCore(int code) { return codeOr(2, toLibrary(detailMarks, code), "!\"Unknown enumerator.\""); }
int dotGrDetailMarkEnumeratorToDotNet(int code) { return codeOr(0, toDotNet(detailMarks, code), "!\"Unknown enumerator.\""); }
// -1 becomes 0, which is no arrowhead in the library, so .NET's 0 has to move, to 2. A 2 stays 2,
// so both of these .NET codes end as the same arrowhead.
int dotGrTextCodeToCore(int code) { return code == -1 ? 0 : code == 0 ? 2 : code; }
// This isn't the full inverse: a 2 is told as 2, even if it came in as 0.
int dotGrTextCodeToDotNet(int code) { return code == 0 ? -1 : code; }

// --- Objects -----------------------------------------------------------------------------------------------

namespace {

template <class R>
std::optional<R> read(int id) {
    R record;
    return dotGrLibrary().ReadRecord(id, record) ? std::optional(std::move(record)) : std::nullopt;
}

int typeOfText(int id) {
    const auto text = read<drText_s>(id);
    if (!text) return DOT_GR_NONE;
    switch (text->category) {
        case GR_T_TEXT: return DOT_GR_TEXT;
        case GR_T_NOTE: return DOT_GR_MARK;
        case GR_T_SYMBOL: return DOT_GR_SYMBOL;
        // Both categories are expected here and are kept from .NET without an assertion; only an
        // unknown category raises one.
        case GR_T_LEVEL_MARK:
        case GR_T_REVISION_MARK: return DOT_GR_NONE;
        default: qzAssert(false, "!\"Missing text type\""); return DOT_GR_NONE;
    }
}

int typeOfDimension(int id) {
    const auto dimension = read<drDimension_s>(id);
    if (!dimension) return DOT_GR_NONE;
    switch (dimension->main_type) {
        case 1:
        case 2: return DOT_GR_STRAIGHT_DIMENSION;
        case 3: return DOT_GR_ANGLE_DIMENSION;
        case 4: return DOT_GR_RADIUS_DIMENSION;
        case 5: return dimension->radial ? DOT_GR_CURVED_DIMENSION_RADIAL : DOT_GR_CURVED_DIMENSION_ORTHOGONAL;
        default: qzAssert(false, "!\"Incorrect dimension type\""); return DOT_GR_NONE;
    }
}

// The first member decides the kind of the set, and the others aren't looked at. An empty set, or
// one that starts with an angle or a radius, has no .NET type.
int typeOfDimensionSet(int id) {
    const std::vector<int> members = dotGrLibrary().GetMembers(id);
    switch (members.empty() ? DOT_GR_NONE : typeOfDimension(members.front())) {
        case DOT_GR_STRAIGHT_DIMENSION: return DOT_GR_STRAIGHT_DIMENSION_SET;
        case DOT_GR_CURVED_DIMENSION_RADIAL: return DOT_GR_CURVED_DIMENSION_SET_RADIAL;
        case DOT_GR_CURVED_DIMENSION_ORTHOGONAL: return DOT_GR_CURVED_DIMENSION_SET_ORTHOGONAL;
        default: return DOT_GR_NONE;
    }
}

int typeOfGraphic(int id) {
    constexpr int background = 150;  // the colour of patches, which only cover other lines
    const auto graphic = read<drGraphic_s>(id);
    if (!graphic) return DOT_GR_NONE;
    // This has to come before the shape: a foreign object is told by its file_type, whatever shape
    // or colour its graphic record has.
    if (drForeignObject_s foreign; dotGrLibrary().GetForeignObject(id, foreign)) {
        constexpr int types[] = {DOT_GR_HYPERLINK, DOT_GR_TEXT_FILE, DOT_GR_EMBEDDED_OBJECT, DOT_GR_DRAWING_LINK};
        // The check guards the index below: file_type 1 reads types[0] and 4 reads types[3];
        // anything else gives none.
        const bool isKnown = qzAssert(foreign.file_type >= 1 && foreign.file_type <= 4, "!\"Unknown foreign object type\"");
        return isKnown ? types[foreign.file_type - 1] : DOT_GR_NONE;
    }
    // The colour hides only lines, rectangles and polygons; a circle or an arc in it is still
    // told.
    const bool isCover = graphic->color == background;
    switch (graphic->shape) {
        case GR_S_LINE: return isCover ? DOT_GR_NONE : DOT_GR_LINE;
        case GR_S_CIRCLE: return DOT_GR_CIRCLE;
        case GR_S_RECTANGLE: return isCover ? DOT_GR_NONE : DOT_GR_RECTANGLE;
        case GR_S_POLYGON: return isCover ? DOT_GR_NONE : DOT_GR_POLYGON;
        case GR_S_POLYLINE: return DOT_GR_POLYLINE;
        case GR_S_ARC: return DOT_GR_ARC;
        case GR_S_CLOUD: return DOT_GR_CLOUD;
        default: return DOT_GR_NONE;
    }
}

int typeOfRebar(int id) {
    const std::unique_ptr<drObject_c> object = dotGrLibrary().GetObjectById(id);
    // The cast gives null both for an object that isn't found and for one that isn't a drRebar_c.
    // Either ends as kind 0 in the default case, whose assertion is raised only for a rebar of
    // unknown kind.
    const auto* rebar = dynamic_cast<const drRebar_c*>(object.get());
    switch (rebar ? rebar->GetKind() : 0) {
        case 1: return DOT_GR_SINGLE_REBAR;
        case 2: return DOT_GR_REBAR_GROUP;
        case 3: return DOT_GR_REBAR_MESH;
        case 4: return DOT_GR_REBAR_STRAND;
        case 5: qzAssert(false, "!\"GetRebarDotType: Pullouts should not be found.\""); return DOT_GR_NONE;
        default: qzAssert(!rebar, "!\"GetRebarDotType: Unknown rebar type.\""); return DOT_GR_NONE;
    }
}

int typeOfModelObject(int id) {
    switch (dotGrLibrary().GetModelObjectKind(id)) {
        case GR_K_PART: return DOT_GR_PART;
        case GR_K_JOINT: return DOT_GR_CONNECTION;
        case GR_K_BOLT: return DOT_GR_BOLT;
        case GR_K_WELD: return DOT_GR_WELD;
        case GR_K_REBAR: return typeOfRebar(id);
        case GR_K_REFERENCE: return DOT_GR_REFERENCE_MODEL;
        case GR_K_SURFACING: return DOT_GR_SURFACING;
        case GR_K_CHAMFER: return DOT_GR_EDGE_CHAMFER;
        case GR_K_POUR_BREAK: return DOT_GR_POUR_BREAK;
        default: return DOT_GR_NONE;
    }
}

int typeOfView(int id) {
    const std::unique_ptr<grclaView_c> view = dotGrLibrary().GetViewObject(id, 0);
    return !view ? DOT_GR_NONE : view->IsContainer() ? DOT_GR_CONTAINER_VIEW : DOT_GR_VIEW;
}

// A mark whose record can't be read counts as DOT_GR_SECTION_MARK, while typeOfText and
// typeOfDimension give none then.
int typeOfSectionMark(int id) {
    const auto mark = read<drSectionMark_s>(id);
    return mark && mark->has_middle ? DOT_GR_CURVED_SECTION_MARK : DOT_GR_SECTION_MARK;
}

}  // namespace

// type has to be the object's own, since the helpers read id as that kind of record. The sheet is
// known by its id alone, before type counts.
int GetDotTypeOfObject(int id, int type) {
    if (id == dotGrSheet) return DOT_GR_SHEET;
    switch (type) {
        case GR_O_SHEET: return DOT_GR_SHEET;
        case GR_O_TEXT: return typeOfText(id);
        case GR_O_DIMENSION: return typeOfDimension(id);
        case GR_O_DIM_SET: return typeOfDimensionSet(id);
        case GR_O_DRAWING_PART:
        // Both types stand for an object of the model, and its kind there decides, not which of
        // the two came in.
        case GR_O_DRAWING_PART_WELD: return typeOfModelObject(id);
        case GR_O_DRAWING_VIEWS: return typeOfView(id);
        case GR_O_MARK: return dotGrLibrary().IsMergedMark(id) ? DOT_GR_MERGED_MARK : DOT_GR_MARK;
        case GR_O_SECTION_MARK: return typeOfSectionMark(id);
        case GR_O_GRID: return DOT_GR_GRID;
        case GR_O_WELD: return DOT_GR_WELD_MARK;
        case GR_O_GRAPHIC_OBJECT: return typeOfGraphic(id);
        case GR_O_GRID_LINE: return DOT_GR_GRID_LINE;
        case GR_O_DETAIL_MARK: return DOT_GR_DETAIL_MARK;
        case GR_O_PLUGIN: return DOT_GR_PLUGIN;
        case GR_O_LEADERLINE: return DOT_GR_LEADER_LINE;
        case GR_O_DIMENSION_LINK: return DOT_GR_DIMENSION_LINK;
        default: return DOT_GR_NONE;
    }
}

// out stays the caller's and must outlive this object. A null is asserted but accepted: Add then
// adds nothing.
dotGrEnumeratorMap_c::dotGrEnumeratorMap_c(dotGrFoundObjects_t* out, std::vector<int32_t> wanted) : out(out), wanted(std::move(wanted)) {
    qzAssert(out, "m_pEnumeratorMap");
}

bool dotGrEnumeratorMap_c::Add(int id) {
    const int type = out ? GetDotTypeOfObject(id, dotGrLibrary().GetObjectType(id)) : DOT_GR_NONE;
    const bool isWanted = wanted.empty() || std::ranges::count(wanted, type) > 0;
    // Objects without a .NET type and the sheet are dropped even if wanted names them. An id added
    // twice is listed twice.
    if (type != DOT_GR_NONE && type != DOT_GR_SHEET && isWanted) out->push_back({id, type});
    return true;
}
