/*
 * Draws one part into one 3-D view, as a solid with faces and edges or as a line. dglDrawPart
 * picks the layers, asks for a graphics object and lets PartDrawer_c fill it; if that yields
 * nothing, the fitted reference line takes its place. The drawer takes over what was compiled
 * earlier and then only repaints it, or else copies a known shape, or else builds the solid. The
 * material table has to be filled before any of these steps, since each takes its colours from
 * there. Extra centre and reference lines become objects of their own, told apart by their number.
 */
#include "view/dgl/part_drawing.h"

#include <algorithm>
#include <cstdio>
#include <optional>
#include <vector>

#include "base/kit/callback.h"
#include "base/model_library.h"
#include "corpa/objects/arcs.h"
#include "corpa/records/part.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "lumora/layers.h"
#include "plana/drawings.h"
#include "view/dgl/chamfer_marks.h"
#include "view/dgl/object_highlight.h"
#include "view/dgl/solid_faces.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_label_drawer.h"
#include "view/drawers/object_colours.h"
#include "view/libio/plot_buffer.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/kit_calls.h"
#include "view/scene/known_shapes.h"
#include "view/scene/polygon_meshes.h"
#include "view/scene/scene_tables.h"
#include "view/table/label_content.h"
#include "view/table/view_table.h"
#include "voluma/form.h"
#include "voluma/query_interface.h"

using geometry::Distance;

namespace {

constexpr int contourPlate = 51, bentPlate = 52;  // geometry types
constexpr int pourOutline = 5, ownOutline = 6;    // parts of the graphics object of a part in a pour
constexpr int labelLayer = GL_LAYER_VIEW_CONTAINERS;
constexpr unsigned QuickMode =
    solids::ModeFittings | solids::ModePlaneCuts | solids::ModeCutParts | solids::ModeCornerChamfers;  // no holes

// --- Lines

enum Line_e { CENTRE_LINE, REFERENCE_LINE, FITTED_REFERENCE_LINE };

// A centre line with fewer than two points falls back to the unfitted reference line. The outline
// of a contour plate is closed by repeating its first point, so four corners give five points.
std::vector<Vector_c> pointsOf(int id, Line_e line) {
    std::vector<Vector_c> points;
    if (line == CENTRE_LINE) points = model::objects::MiddleLineOf(id);
    if (points.size() > 1) return points;
    points = models().GetReferenceLine(id, line == FITTED_REFERENCE_LINE);  // that needs no profile
    if (points.size() > 2 && models().IsContourPlate(id)) points.push_back(Vector_c(points.front()));
    return points;
}

// Moves the end 100 further away from its neighbour: with the end at x = 0 and the neighbour at x
// = 500 it goes to x = -100. Points closer than 0.1 give no reliable direction, so the end then
// stays.
void extend(Vector_c& end, const Vector_c& neighbour) {
    if (Distance(end, neighbour) >= 0.1) end += geometry::Normalised(end - neighbour) * 100;
}

// False when there are fewer than two points, so callers can tell that nothing was added.
// Extending works on both ends: a line from 0 to 500 runs from -100 to 600.
bool dglAddPartLine(glObject_t& object, glPart_t part, Line_e line, int material, int style = GL_STYLE_SOLID, bool isExtended = false) {
    std::vector<Vector_c> points = pointsOf(object.Id, line);
    if (points.size() < 2) return false;
    if (isExtended) {
        extend(points.front(), points[1]);
        extend(points.back(), points.end()[-2]);
    }
    return glAddPolylineToObject(object, part, points, style) && glSetPartMaterial(object, part, material);
}

// The line is an object with its own number, on the layer of this view. If that layer was taken
// over from an earlier compilation, the line is in it already and only the index entry is renewed.
// 0 means that no object could be had.
int dglDrawPartLine(const db_part_s& part, int number, int world, Line_e line, int style, bool isExtended, unsigned flags) {
    constexpr int layerType = GL_LAYER_VIEW_OBJECTS;
    const auto object = glNewObject(part.id, 0, number, part.selectType, flags, world, layerType);
    if (!object) return 0;
    if (glTakeOverCompiledParts(*object) != layerType) {
        const int material = dglGetObjectMaterial(part.id, drClassOfText(part.group), glSelectLayerOfType(*object, layerType), false);
        dglAddPartLine(*object, {0, number, layerType}, line, material, style, isExtended);
        glAddObjectRow(*object);
    }
    return glAddObjectToLayerIndex(*object, world);
}

// --- The stick that stands for a part when that is too far away to be seen

double distanceFromLine(const Vector_c& p, const Vector_c& a, const Vector_c& b) {
    // Length of the cross product with the unit direction, so the line counts as endless. For p =
    // (3, 4, 0) and a line along x through the origin it is 4.
    return geometry::Length(geometry::Cross(p - a, geometry::Normalised(b - a)));
}

// Measures the box in the part's own system and takes the larger of its y and z sizes, leaving out
// x. The scope puts the current system back on each return, which matters because the drawing code
// relies on the global one.
double sectionSizeOf(int id, double otherwise) {
    const geometry::SystemScope restored(geometry::Current());
    geometry::Extrema_c box;
    if (!models().MakeCurrent(id) || !models().GetExtrema(id, 0, box)) return otherwise;
    return std::max(box.max.y - box.min.y, box.max.z - box.min.z);
}

// Gives up without a stick if any point is out of bounds. The axis of a plate runs from its first
// point to the one farthest from it, and the radius reaches the point farthest off that axis: a
// plate of 400 by 300 gets its diagonal of 500 and a radius of 240. Other parts keep all points of
// their centre line and take the radius from the profile's sizes.
void dglAddPartPickAxis(glObject_t& object, int layerType, const gdGeometryData_s& profile, int material) {
    const bool isPlate = profile.type == contourPlate || profile.type == bentPlate;
    std::vector<Vector_c> points = pointsOf(object.Id, isPlate ? REFERENCE_LINE : CENTRE_LINE);
    if (points.size() < 2 || !std::ranges::all_of(points, [](const Vector_c& p) { return glIsWithinBounds(p); })) return;
    const Vector_c start = points[0], end = std::ranges::max(points, {}, [&](const Vector_c&p) { return Distance(p, start); });

    const auto& size = profile.data.values;
    double radius = isPlate ? 1 : std::max({size[0][0], size[0][1], size[1][0], size[1][1]});
    if (isPlate) {
        for (const Vector_c& point : points) radius = std::max(radius, distanceFromLine(point, start, end));
        points = {start, end};
    }
    // Profile sizes are of no use when they are almost 0, and they do not cover added material, so
    // the size is measured then. If that fails too, the length of the axis serves.
    if (radius < 0.01 || !models().GetChildren(object.Id, DB_ADDMATERIAL).empty()) radius = sectionSizeOf(object.Id, Distance(start, end));
    glAddLodstickToObject(object, {0, 0, layerType}, points, radius, material);
}

// --- The part

struct Layers_s {
    int body = 0;  // the layer type of the solid, or of the line in its place
    // What the object is asked to hold: the layer of the body, with that of the labels where the
    // view has them.
    int mask = 0;
    unsigned flags = 0;
    int presentation = 0;  // the state in which the view shows parts unfolded or undeformed
};

// Only the last case uses the layer that views share. Lines stay on the view's own layer, and so
// do solids in a presentation state, because their shape depends on that state; these get no
// labels.
Layers_s dglGetPartLayerSettings(const dglWorldContext_t& context) {
    const int labels = context.labels ? labelLayer : 0;
    const unsigned solid = context.Forms() & (DGL_FAST_PARTS | DGL_EXACT_PARTS);
    if (!solid) return {GL_LAYER_VIEW_OBJECTS, GL_LAYER_VIEW_OBJECTS | labels, DGL_PARTS_AS_LINES};
    const int state = models().GetContextState(applGetViewModelContext(context.world));
    if (state && models().GetPresentationKind(state)) return {GL_LAYER_VIEW_OBJECTS, GL_LAYER_VIEW_OBJECTS, solid, state};
    return {GL_LAYER_OBJECTS, GL_LAYER_OBJECTS | labels, solid};
}

// Works on one object for the length of one Compile. It keeps references to the part, the context,
// the layers and the object, so all four must outlive it. The continuous material mode is switched
// for its lifetime and put back by the destructor.
class PartDrawer_c {
public:
    PartDrawer_c(const db_part_s& part, dglWorldContext_t& context, const Layers_s& layers, glObject_t& object)
        : part(part),
          context(context),
          layers(layers),
          object(object),
          objectClass(drClassOfText(part.group)),
          pour(part.id),
          isInPour(part.type == DB_PART && pour.IsValid()),
          wasContinuous(dglSetContinuousMaterialMode(isInPour)) {}
    ~PartDrawer_c() { dglSetContinuousMaterialMode(wasContinuous); }

    bool Compile() {  // whether there is something to show
        const int present = glTakeOverCompiledParts(object);
        dglSetObjectLayerColours(objectClass, object, layers.body, false, materials);
        const int own = materials[layers.body][DGL_SLOT_SECOND];
        int opacity = 10;
        glGetMaterialOpacity(own, *glSelectLayerOfType(object, layers.body), opacity);
        // dglDrawPart compares this count before and after, and leaves out the extra lines of a
        // part that is hidden.
        if (opacity == 0) ++context.hiddenByRepresentation;

        // A layer that was taken over but has no body in it does not count, and the body is built
        // anew.
        const bool isThere = present & layers.body && glFindPart(object, Body());
        const bool isBuilt = !isThere && Build() && glAddObjectRow(object);
        if (isThere) Recolour(own);
        // Asked apart from the body, since a shared solid may have been there before while this
        // view still lacks its label.
        if (opacity && layers.mask & ~present & labelLayer) DrawLabel();
        // Marks that were just built in a visible part have their colour from Build. Old ones are
        // repainted, and those of a hidden part get its own material so that they vanish with it.
        if (isThere || !opacity) PaintChamferMarks(opacity ? materials[layers.body][DGL_SLOT_CHAMFER] : own);
        if (isInPour) PaintOutlines(own, opacity && layers.body == GL_LAYER_OBJECTS);
        return isThere || isBuilt;
    }

private:
    glPart_t Body(int number = 0) const { return {0, number, layers.body}; }

    int Material() const {
        const dglSlot_e slot = part.type == DB_ANTIMATERIAL  ? DGL_SLOT_CUT_PART
                               : part.type == DB_ADDMATERIAL ? DGL_SLOT_ADDED_MATERIAL
                               : part.type == DB_WELD_CUT    ? DGL_SLOT_WELD_CUT
                                                             : DGL_SLOT_SECOND;
        return materials[layers.body][slot];
    }

    // Tries the cheapest way first: a plain line if the view wants no solids, then a copy of a
    // known shape, then a new solid. A profile error or a failed solid ends in the centre line.
    bool Build() {
        if (layers.flags == DGL_PARTS_AS_LINES)
            return dglAddPartLine(object, Body(), context.firstLine ? CENTRE_LINE : FITTED_REFERENCE_LINE, Material());
        const gdGeometryResult_s profile = gdGeometryDataProvider_c(part.type, part.kind).GetData(part.profile);
        const std::optional<DxShape_s> shape = profile.error ? std::nullopt : ShapeOf(profile.geometry.type);
        const bool isCopied = shape && glTakeOverShape(object, Body(), *shape);
        if (!isCopied && (profile.error || !AddSolid(profile.geometry.type)))
            return dglAddPartLine(object, Body(), CENTRE_LINE, Material());

        // The marks belong to the object and not to the shape, so they are added before the return
        // for copies.
        const int marks = materials[layers.body][DGL_SLOT_CHAMFER];
        if (context.drawChamfers && profile.geometry.type == contourPlate)
            dglDrawProfileChamferMarks(part, object, marks, layers.body);
        else if (context.drawChamfers && part.contour.size() > 2)
            dglDrawPartChamferMarks(part, object, marks, layers.body);
        if (isCopied) {
            // The key of a shape holds no colour, so the copy must be given that of this part.
            glSetPartMaterial(object, Body(), Material());
            return true;
        }
        dglAddPartPickAxis(object, layers.body, profile.geometry, Material());
        if (shape && !solids::HasError(part.id)) glNameShape(object, Body(), *shape);  // each with an error has to tell of it
        return true;
    }

    std::optional<DxShape_s> ShapeOf(int geometryType) const {  // none: it is built for this part alone
        // The edges in a pour depend on the whole pour, and a presentation state changes the
        // shape, so neither may be shared.
        if (isInPour || layers.presentation) return std::nullopt;
        const solids::SolidMode mode(ModeOfSolid());
        const solids::Form_s form = solids::FormOfObject(part.id, context.solidMode);
        if (!form) return std::nullopt;
        // Whatever changes the look but not the form has to go in here, or a part would copy a
        // body with other faces or edges. A part of type t with all faces, the first switch on and
        // the second off gives t * 256 + 4 + 2.
        const uint64_t way =
            uint64_t(part.type) << 8 | ShowsAllFaces(geometryType) << 2 | (context.switches[0] != 0) << 1 | (context.switches[1] != 0);
        return DxShape_s{{form.key[0], form.key[1], way}, glToKit(form.place)};
    }
    unsigned ModeOfSolid() const { return layers.flags & DGL_FAST_PARTS ? QuickMode : solids::ModeUsual; }
    // Used both for the key in ShapeOf and for the faces in AddSolid; the two must agree.
    bool ShowsAllFaces(int geometryType) const {
        return context.isPlain || geometryType == 5 || geometryType == contourPlate || geometryType == bentPlate;
    }

    solids::Solid_t ShownSolid() const {
        const int shape = layers.presentation ? models().GetShownShape(layers.presentation, part.id) : 0,
                  before = solids::GetSelectedShape();
        // The selection outlives this call, so it is made just before the solid is created and the
        // former one is put back right after.
        solids::SelectShape(shape);
        solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part.id, context.solidMode);
        solids::SelectShape(before);
        return solid;
    }

    bool AddSolid(int geometryType) {
        const solids::SolidMode mode(ModeOfSolid());
        const solids::Solid_t solid = ShownSolid();
        if (!solid) {
            std::printf("GL: Unable to create solid for object no %d.\n", part.id);
            return false;
        }

        // Cut parts, added material and weld cuts have no faces here, just broken edges, and these
        // ignore both switches.
        const bool hasFaces = part.type == DB_PART && !(solid->flags & solids::SolidInPour);
        bool isAdded =
            hasFaces && context.switches[0] && dglCreateSolidFaces(*solid, 0, object, ShowsAllFaces(geometryType), materials, layers.body);
        // With both switches off this is false, and Build then draws the centre line instead.
        if (hasFaces && !context.switches[1]) return isAdded;

        // Concrete that is poured as one shows the edges of the whole, so no seams; its own ones only while it is selected.
        if (const solids::Solid_t whole = isInPour && hasFaces && !layers.presentation ? pour.GetSolid(context.solidMode) : nullptr) {
            // The box limits the edges of the whole pour to those near this part. It is grown a
            // little so that edges lying right on its sides are kept.
            geometry::Extrema_c near = solid->box;
            near.Grow(0.1);
            isAdded |= dglCreateSolidEdges(*whole, Body(pourOutline), object, DGL_EDGES_SOLID, &near);
            // The call comes before isAdded, as the other order would skip these edges once
            // something had been added.
            return dglCreateSolidEdges(*solid, Body(ownOutline), object, DGL_EDGES_SOLID) || isAdded;
        }
        return dglAddSolidEdgesAndMaterial(*solid, 0, object, Material(), hasFaces ? DGL_EDGES_SOLID : DGL_EDGES_BROKEN, layers.body) ||
               isAdded;
    }

    void Recolour(int wanted) {  // what was built before: the representation or the colour mode may be another one now
        int old = 0;
        glGetPartMaterial(object, Body(), old);
        // The wanted colour is the one that Material() gives to a DB_PART; the other types have
        // slots of their own and keep what they have.
        if (part.type != DB_PART || old == wanted) return;
        glSetPartMaterial(object, Body(), wanted);
        glSetPartMaterial(object, Body(3), materials[layers.body][DGL_SLOT_CUT_FACES]);
    }

    void PaintChamferMarks(int material) {
        // Corners count from 1, as 0 is the number of the body. Not each corner has a mark, hence
        // the search first.
        for (int corner = 1; corner <= std::ssize(part.contour); ++corner)
            if (glFindPart(object, {corner, 0, layers.body})) glSetPartMaterial(object, {corner, 0, layers.body}, material);
    }

    // Both outlines are in the object all the time, and their materials decide which one is seen.
    // When the part is hidden or not on the shared layer, both take its own material.
    void PaintOutlines(int own, bool takeTurns) {
        glSetPartMaterial(object, Body(pourOutline), takeTurns ? glGetOutlineMaterial(object, own) : own);
        glSetPartMaterial(object, Body(ownOutline), takeTurns ? glGetSelectedOutlineMaterial(object, own) : own);
    }

    void DrawLabel() {
        std::string content;
        geometry::Extrema_c box;
        if (part.type != DB_PART || !applIsLabelContentObject(applGetViewRowId(context.world), content)) return;
        if (!models().GetExtrema(part.id, 3, box)) return;
        // The middle of the box: from (0, 0, 0) to (1000, 200, 300) the label stands at (500, 100,
        // 150).
        const Vector_c at = (box.min + box.max) / 2;
        dglLabelDrawer_ci label;
        if (drawings::Drawings_i::Get()->ComposeLabel(label, part.id, content, at, {1, 0, 0}, 0, 0, 3, 0, 1) && !label.GetText().empty())
            glAddTextObject(object, 0, labelLayer, label.GetText(), at, 0, 0, dglGetDefaultFontSize(), dglGetPartLabelColour());
    }

    const db_part_s& part;
    dglWorldContext_t& context;
    const Layers_s& layers;
    glObject_t& object;
    const int objectClass;
    // Must stay before isInPour, and that before wasContinuous: members are initialised in this
    // order and each needs the one before.
    const cmContinuousMaterialInfo_c pour;
    const bool isInPour, wasContinuous;
    dglMaterialTable_t materials;
};

int dglSetUnfolding() {  // no drawer asks for the switch itself: a view knows whether it unfolds
    glRefreshWindowsOfCurrentWorld();
    return PlotBufferFlush();
}

}  // namespace

DA_CALLBACK(dglSetUnfolding);

int dglDrawPart(const db_part_s& part, dglWorldContext_t& context) {
    if (context.Forms() & DGL_SHOWS_POURS && cmContinuousMaterialInfo_c(part.id).IsValid()) return 0;  // its pour stands for it
    const int world = context.world;
    const bool isOnlyMarked = context.Forms() & DGL_PARTS_MARKED_BY_LINE;
    const Layers_s layers = dglGetPartLayerSettings(context);
    const auto object = isOnlyMarked ? nullptr : glNewObject(part.id, 0, 0, part.selectType, layers.flags, world, layers.mask);

    const int hiddenBefore = context.hiddenByRepresentation;
    // The drawer is a temporary and is gone once the condition is evaluated, so the material mode
    // is back before any line is drawn.
    if (!object || !PartDrawer_c(part, context, layers, *object).Compile()) {
        // If the part is already shown under number 0, the line takes number 1 and does not
        // replace it.
        const int number = dglIsObjectShown(part.id, 0, part.selectType, world) ? 1 : 0;
        return dglDrawPartLine(part, number, world, FITTED_REFERENCE_LINE, GL_STYLE_SOLID, false,
                               isOnlyMarked ? DGL_PARTS_MARKED_BY_LINE : layers.flags);
    }
    int result = glAddObjectToLayerIndex(*object, world), number = 1;
    if (layers.flags == DGL_PARTS_AS_LINES || context.hiddenByRepresentation != hiddenBefore) return result;
    if (context.firstLine) result = dglDrawPartLine(part, number++, world, CENTRE_LINE, GL_STYLE_DASHED, true, layers.flags);
    if (context.secondLine) result = dglDrawPartLine(part, number, world, REFERENCE_LINE, GL_STYLE_SOLID, false, layers.flags);
    return result;
}
