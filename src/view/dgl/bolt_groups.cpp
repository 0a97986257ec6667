/*
 * Draws bolt groups into a 3-D view, with bolts and holes as two objects of the same group.
 * dglDrawBoltGroup decides by the view's switches which of them are wanted; dglDrawBoltGroupPart
 * then recolours an object that has its geometry already, or lets BoltBuilder_c make it. The
 * builder uses an exact solid, made once and placed at each bolt, or plain figures, which bolts
 * that look alike can share. The current coordinate system and the bolt extras of the model are
 * changed on the way and put back.
 */
#include "view/dgl/bolt_groups.h"

#include <xxhash.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_bolt.h"
#include "corpa/records/types.h"
#include "geometry/current_system.h"
#include "geometry/geo_transformation.h"
#include "geometry/vector_math.h"
#include "indexa/bolts.h"
#include "lumora/layers.h"
#include "view/dgl/view_colors.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/object_colours.h"
#include "view/libio/draw_views.h"
#include "view/scene/kit_calls.h"
#include "view/scene/known_shapes.h"
#include "view/scene/polygon_meshes.h"
#include "view/scene/scene_tables.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Length;
using model::BoltPlace_s;

namespace {

// The values also go into the object and the keys of its pieces, which keeps bolts and holes
// apart.
enum Part_e { BOLTS = 1, HOLES = 2 };
// FIGURES asks for no solid; the other values go to sol_create as the accuracy.
enum SolidMode_e { FIGURES = 0, EXACT = -3, EXACT_SLOTS = -4 };

bool showsClashBolts = false;  // as large as the clash check takes them

int dglClashCheckBoltSolid() {
    int isOn = 0;
    kit_dam_getcheckvalue("gl_clash_check_bolt_solid", &isOn);
    if (std::exchange(showsClashBolts, isOn != 0) != (isOn != 0)) glRefreshWindowsOfCurrentWorld();
    return 1;
}

// The bit for plain figures wins over those for exact forms, and for holes 0x40 wins over
// DGL_EXACT_HOLES.
SolidMode_e solidModeOf(unsigned forms, Part_e part) {
    if (part == BOLTS) return forms & 0x04 ? FIGURES : forms & DGL_EXACT_BOLTS ? EXACT : FIGURES;
    return forms & 0x10 ? FIGURES : forms & 0x40 ? EXACT_SLOTS : forms & DGL_EXACT_HOLES ? EXACT : FIGURES;
}

solids::Solid_t solidOfOne(int id, Part_e part, SolidMode_e accuracy) {  // in its own system
    unsigned mode = solids::ModeUsual | (showsClashBolts ? solids::ModeClashBolts : 0u);
    if (part == HOLES) mode = (mode & ~solids::ModeCornerChamfers) | solids::ModeHoleBodies;
    const solids::SolidMode scope(mode);
    if (!showsClashBolts) return solids::GetQueryInterface()->sol_create(id, accuracy);

    optOptions_c& options = optOptions_c::Get();
    // The extras belong to the whole model, so they are set for this one solid and put back after
    // it. An extra of 0 goes back as switched off.
    const model::BoltExtras_s before = models().GetBoltExtras();
    models().SetBoltExtras(options.GetBool("QZ_BOLT_CLASH_CHECK_DIAM_EXTRA_ENABLE"), options.GetDouble("QZ_BOLT_CLASH_CHECK_DIAM_EXTRA"),
                           options.GetBool("QZ_BOLT_CLASH_CHECK_LENGTH_EXTRA_ENABLE"),
                           options.GetDouble("QZ_BOLT_CLASH_CHECK_LENGTH_EXTRA"));
    solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id, accuracy);
    models().SetBoltExtras(before.diameter != 0, before.diameter, before.length != 0, before.length);
    return solid;
}

std::vector<glMesh_t> meshesOf(const solids::Solid_c& solid, Part_e part) {
    std::vector<glMesh_t> meshes;
    for (const solids::Face_s& face : solid.faces) {
        // The condition means |z| above 0.99995, a normal within about 0.57 degrees of the axis of
        // the hole.
        const bool isEndOfHole = part == HOLES && 2 - 2 * std::abs(face.normal.z) < 0.0001;  // lifted off the face of the part
        std::vector<glLoop_t> loops;
        for (const solids::Loop_s& loop : std::span(solid.loops).subspan(face.firstLoop, face.loopCount)) {
            glLoop_t& points = loops.emplace_back();
            for (const int vertex : loop.vertices) points.push_back(solid.vertices[vertex] + face.normal * (isEndOfHole ? 0.11 : 0));
        }
        meshes.push_back(glTriangulateMesh(loops));
    }
    return meshes;
}

// Scales the axis to the distance: axis (0, 0, 2) and 30 give (0, 0, 30). An axis shorter than
// 0.01 would make the quotient huge, so it is added as it is, with the sign of the distance.
Vector_c along(const BoltPlace_s& bolt, double distance) {
    const double length = Length(bolt.axis);
    return bolt.at + bolt.axis * (length < 0.01 ? std::copysign(1.0, distance) : distance / length);
}

// Bolts or holes of one group. The global system is the current one.
class BoltBuilder_c {
public:
    BoltBuilder_c(const db_bolt_s& group, glObject_t& object, const dglWorldContext_t& context, int layerType, Part_e part)
        : object(object), context(context), layerType(layerType), part(part), isConverted(models().HasOwnTransformation(group.id)) {
        bolts = models().GetBoltPositions(group.id, &holes);
        // The offset of the first hole entry moves the whole group, and the later steps work with
        // the shifted places.
        if (!holes.empty())
            for (BoltPlace_s& bolt : bolts) bolt.at += holes.front().offset;
    }

    void Build(int material) {
        const SolidMode_e mode = solidModeOf(context.Forms(), part);
        // One solid serves the whole group, because it stands in its own system and toGlobal
        // places it for each bolt. Without a solid the figures are drawn.
        const solids::Solid_t solid = mode == FIGURES || bolts.empty() ? nullptr : solidOfOne(object.Id, part, mode);
        const std::vector<glMesh_t> meshes = solid && context.switches[0] ? meshesOf(*solid, part) : std::vector<glMesh_t>();
        if (solid && std::ranges::count(bolts, 0, &BoltPlace_s::parts))  // one of them hits nothing
            material = dglGetPaletteMaterial(object, 2, layerType, false);

        double radius = 0;
        // The numbers start at 1 and have no gaps; the recolouring in dglDrawBoltGroupPart relies
        // on that.
        for (int number = 0; const BoltPlace_s& bolt : bolts) {
            const glPart_t piece{++number, part, layerType};
            // The scope lasts through both branches and then restores the caller's system;
            // toGlobal keeps what the bolt needs. If no system can be set, the bolt stays unturned
            // at its place.
            if (const geometry::SystemScope restored(geometry::Current());
                dglSetAxisCoordinateSystem(bolt.at, -bolt.axis * 100, bolt.reference * 100)) {
                toGlobal = geometry::Current().toGlobal;
            } else {
                toGlobal = geoTransformation_t().toGlobal;
                toGlobal.t = bolt.at;
            }

            radius = PickRadius(bolt, radius);
            // The key of ShapeOf doesn't describe solids, nor the conversion of a group with its
            // own transformation, so neither is shared.
            const std::optional<DxShape_s> shape = solid || isConverted ? std::nullopt : std::optional(ShapeOf(bolt, radius));
            if (shape && glTakeOverShape(object, piece, *shape)) {
                glSetPartMaterial(object, piece, material);
                continue;
            }
            solid ? AddSolid(piece, *solid, meshes) : part == BOLTS ? AddAxisAndCross(piece, bolt) : AddOutline(piece, bolt);
            glSetPartMaterial(object, piece, material);
            if (shape) glNameShape(object, piece, *shape);
            const Vector_c front = Shown(along(bolt, bolt.front)), back = Shown(along(bolt, -bolt.back));
            if (radius >= 1 && glIsWithinBounds(front) && glIsWithinBounds(back))
                glAddLodstickLineToObject(object, piece, front, back, radius, material);
        }
    }

private:
    Vector_c Shown(const Vector_c& global) const { return isConverted ? models().ConvertPoint(object.Id, global) : global; }
    Vector_c Placed(const Vector_c& own) const { return Shown(geometry::TransformPoint(toGlobal, own)); }
    Vector_c Turned(const Vector_c& own) const { return geometry::TransformDirection(toGlobal, own); }

    // Rounding to millionths lets bolts that differ by numeric noise share a figure. Whatever else
    // a figure comes to depend on must go in here, or a bolt would take over the wrong one. A hole
    // entry that is slotted, not oversized and of mode 2 gives 1 + 0 + 8 = 9.
    DxShape_s ShapeOf(const BoltPlace_s& bolt, double radius) const {  // of its figure: all that it is drawn by, but for the place
        std::vector<double> values{double(part), radius,    bolt.front,          bolt.back,
                                   bolt.cross,   bolt.hole, bolts.front().slotX, bolts.front().slotY};
        for (const Vector_c& v : {bolt.axis, bolt.reference}) values.insert(values.end(), {v.x, v.y, v.z});
        for (const model::HoleEntry_s& hole : holes) values.push_back(hole.slotted + 2 * hole.oversized + 4 * hole.mode);
        std::vector<int64_t> words;
        for (const double value : values) words.push_back(std::llround(value * 1e6));
        const XXH128_hash_t hash = XXH3_128bits(words.data(), words.size() * sizeof words[0]);
        return {{hash.high64, hash.low64, 0}, glToKit(bolt.at)};
    }

    void AddSolid(glPart_t piece, const solids::Solid_c& solid, const std::vector<glMesh_t>& meshes) {
        for (const glMesh_t& mesh : meshes)
            for (const auto& [a, b, c] : mesh.triangles)
                glAddTriangleFanToObject(object, piece, std::array{Placed(a), Placed(b), Placed(c)}, Turned(mesh.normal));
        if (!context.switches[1]) return;
        for (const solids::Edge_s& edge : solid.edges)
            if (edge.type != solids::EdgeSmooth && edge.type != solids::EdgeTangent)
                glAddEdgeToObject(object, piece, Placed(solid.vertices[edge.a]), Placed(solid.vertices[edge.b]),
                                  Turned(solid.faces[edge.left].normal), Turned(solid.faces[edge.right].normal), 0);
    }

    // The axis runs from front to back, and the cross stands at the front end. A cross of 30
    // reaches 15 to either side; without a size it reaches 1.
    void AddAxisAndCross(glPart_t piece, const BoltPlace_s& bolt) {
        const Vector_c head = along(bolt, bolt.front), tip = along(bolt, -bolt.back);
        const double r = bolt.cross > 0 ? bolt.cross / 2 : 1;
        glAddLineToObject(object, piece, Shown(head), Shown(tip), GL_STYLE_SOLID);
        for (const Vector_c& arm : {Turned({r, 0, 0}), Turned({0, r, 0})})
            glAddLineToObject(object, piece, Shown(head + arm), Shown(head - arm), GL_STYLE_SOLID);
    }

    // Twelve points make a circle or a slot. In a slot the quarter points come twice and the
    // stretch pulls them apart: with hole 22, x = 10 and y = 0, points 3 and 4 lie at (5, 11) and
    // (-5, 11) and make a straight side, and the whole is 32 by 22.
    void AddOutline(glPart_t piece, const BoltPlace_s& bolt) {
        static constexpr int slotDegrees[] = {0, 0, 45, 90, 90, 135, 180, 180, 225, 270, 270, 315};
        size_t entry = 0;
        while (entry < holes.size() && !holes[entry].slotted) entry += 2;
        const bool isOversized = entry < holes.size() && holes[entry].oversized, isSlot = entry < holes.size() && !isOversized;
        double x = bolts.front().slotX, y = bolts.front().slotY;
        const double radius = (bolt.hole + (isOversized ? x : 0)) / 2;
        // The pairs of entries take turns in direction: x and y are swapped for mode 2 if the
        // slotted entry is 0, for mode 1 if it is 2, and for mode 2 again if it is 4.
        if (isSlot && holes.front().mode == (entry / 2 % 2 ? 1 : 2)) std::swap(x, y);

        std::vector<Vector_c> points;
        for (int i = 0; i < 12; ++i) {
            const double angle = (isSlot ? slotDegrees[i] : 30 * i) * std::numbers::pi / 180;
            const Vector_c stretch{(i >= 4 && i <= 9 ? -x : x) / 2, (i >= 1 && i <= 6 ? y : -y) / 2, 0};
            points.push_back(Placed(Vector_c{std::cos(angle), std::sin(angle), 0} * radius + stretch * isSlot));
        }
        points.push_back(points.front());
        for (const double end : {bolt.front, -bolt.back}) {  // on both faces: between them nobody would see it
            std::vector<Vector_c> ring = points;
            // The points are converted already, so the way to the face must be the difference of
            // two converted points as well.
            const Vector_c way = Shown(along(bolt, end)) - Shown(bolt.at);
            for (Vector_c& point : ring) point += way;
            glAddPolylineToObject(object, piece, ring, GL_STYLE_SOLID);
        }
    }

    // A bolt with both parts and nuts below 0 takes the radius of the one before it; Build starts
    // with 0. The hole of the first bolt plus the smaller slot size is the least that comes out.
    double PickRadius(const BoltPlace_s& bolt, double ofPrevious) const {
        double radius = bolt.parts >= 0 || bolt.nuts >= 0 ? std::max(bolt.cross, bolt.head) : ofPrevious;
        if (radius <= 0.01 && (bolt.parts >= 0 || bolt.nuts >= 0)) radius = std::max(bolt.front, bolt.length);
        return std::max(radius, bolts.front().hole + std::min(bolt.slotX, bolt.slotY));
    }

    glObject_t& object;
    const dglWorldContext_t& context;
    const int layerType;
    const Part_e part;
    const bool isConverted;
    std::vector<BoltPlace_s> bolts;
    std::vector<model::HoleEntry_s> holes;
    geoMatrix4x3_t toGlobal;  // of the bolt whose turn it is, with z along its axis
};

int dglDrawBoltGroupPart(const db_bolt_s& group, dglWorldContext_t& context, Part_e part, int selectType) {
    if (!group.parts.empty() && std::ranges::none_of(group.parts, drIsPartRepresented)) {  // they would float in the air
        ++context.hiddenByRepresentation;
        return io_unplot_object_part_in_view(context.world, group.id, 0, false);
    }
    const int layerType = models().HasOwnTransformation(group.id) ? GL_LAYER_VIEW_OBJECTS : GL_LAYER_OBJECTS;
    const auto object =
        glNewObject(group.id, 0, part, selectType, context.Forms() & (part == BOLTS ? 0x0C : 0x70), context.world, layerType);
    if (!object) return 0;
    const bool isThere = glRecompileObjectSubPart(*object) & layerType;

    const drObjectColour_t look = drGetObjectColour(group.id, drClassOfText(group.group));
    const bool hasBoltColour = !drIsStatusDisplay() && (look.auxiliary == -2 || (group.group.empty() && !look.isColourRepresented));
    const int material = hasBoltColour
                             ? dglGetBoltMaterial(*object, context, layerType, part, look.transparency, group.assemblyType == 1)
                             : dglGetObjectMaterial(group.id, drClassOfText(group.group), glSelectLayerOfType(*object, layerType), false);
    if (isThere) {
        const int warning = dglGetPaletteMaterial(*object, 2, layerType, false);
        // Ends at the first number without a piece. Pieces with the warning material keep it,
        // because the bolts aren't looked at again here.
        for (int number = 1, old = 0; glGetPartMaterial(*object, {number, part, layerType}, old); ++number)
            if (old != material && old != warning) glSetPartMaterial(*object, {number, part, layerType}, material);
    } else {
        BoltBuilder_c(group, *object, context, layerType, part).Build(material);
        glAddObjectRow(*object);
    }
    if (look.transparency == 0) ++context.hiddenByRepresentation;
    return glAddObjectToLayerIndex(*object, context.world);
}

}  // namespace

DA_CALLBACK(dglClashCheckBoltSolid);

// For axis (0, 0, 1) and reference (1, 0, 0) the second and third points lie at (-1, 0, 0) and (0,
// 1, 0) from the origin. The cross product of these two points against the axis, so the builder
// passes the bolt's axis negated to get z along it. A reference parallel to the axis makes the
// three points coincide.
bool dglSetAxisCoordinateSystem(const Vector_c& origin, const Vector_c& axis, const Vector_c& reference) {
    const Vector_c side = Cross(axis, reference);
    return geo_set_transformation_by_three_points(origin, origin + Cross(axis, side), origin + side);
}

int dglDrawBoltGroup(const db_bolt_s& group, dglWorldContext_t& context) {
    if (group.id < 11) return 0;
    const bool isStud = catalogs::BoltCatalog_i::Get()->IsStudStandard(group.standard),
               isInComponent = group.selectType == SEL_BOLTS_INSIDE;
    // A view that shows neither bolts nor holes shows both when somebody asks for this group.
    const unsigned shown = isInComponent ? context.display[1] & 0x40400 : context.display[0] & 0x20008;
    // With shown = 0x08 the bolts are drawn without the holes; with 0 neither is held back, unless
    // this is a drawing database.
    const auto isShown = [&](unsigned plain, unsigned inComponent) {
        return shown ? (shown & (isInComponent ? inComponent : plain)) != 0 : !drIsDrawingDatabase();
    };
    const int selectType = isInComponent ? SEL_BOLTS_INSIDE : SEL_BOLTS;
    constexpr int holesOnly = 6;
    // Stays 0 if nothing is drawn; when both parts are, the holes have the last word.
    int result = 0;
    if (!coBolt_c::TestStructure(group.structure, holesOnly) && isShown(0x08, 0x400))
        result = dglDrawBoltGroupPart(group, context, BOLTS, selectType);
    if (!isStud && isShown(0x20000, 0x40000)) result = dglDrawBoltGroupPart(group, context, HOLES, selectType);
    return result;
}
