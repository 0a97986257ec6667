/*
 * Draws an object that comes as solids, lines, texts and symbols into one segment of the current
 * view. Its geometry is taken from global coordinates to the display system, which is made current
 * before anything is converted. Surface treatments without solids go to their own drawer, and
 * planes that belong to a grid count as drawn. Colour comes from the figure or, when it gives 0,
 * from the record of the object.
 */
#include "view/drawers/grafo/library_figures.h"

#include <memory>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/grid.h"
#include "geometry/vector_math.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/grafo/part_drawer.h"
#include "view/drawers/object_colours.h"

namespace {

bool removesOrAddsMaterial(int type) { return type == DB_ANTIMATERIAL || type == DB_ADDMATERIAL || type == DB_WELD_CUT; }

// A record read as the wrong type fails, so the reads also sort the objects: parts, then surfaces,
// then the rest. An object without a handle gets colour 1.
int ownColour(const db_object_s& object) {
    if (object.type == DB_SCREW) return 1;
    if (db_part_s part; drReadRecord(object.id, part)) return drGetPartRecordColour(part);
    if (db_surface_s surface; drReadRecord(object.id, surface)) return drGetPartRecordColour(surface);
    if (object.type == DB_POUR_OBJECT) return drGetRecordColour(object.id, optOptions_c::Get().GetString("QZ_POUR_OBJECT_COLOR"));
    const std::unique_ptr<coCommonObject_c> handle(models().GetObject(object.id));
    return drGetRecordColour(object.id, std::to_string(handle ? handle->GetColour() : 1));
}

void drawEdges(const solids::Solid_c& solid) {
    const geoMatrix4x3_t toDisplay = geometry::Current().toLocal;
    const auto facesViewer = [&](int face) { return geometry::TransformDirection(toDisplay, solid.faces[face].normal).z > 1e-9; };
    for (const solids::Edge_s& edge : solid.edges) {
        const bool isRound = edge.type == solids::EdgeSmooth || edge.type == solids::EdgeTangent;
        // A round edge is drawn where one of its faces looks at the viewer and the other does not:
        // normals with z 0.3 and -0.3 make a silhouette, 0.3 and 0.1 do not. Sharp edges are drawn
        // from whatever side they are seen.
        if (isRound && facesViewer(edge.left) == facesViewer(edge.right)) continue;
        const Vector_c a = geometry::TransformPoint(toDisplay, solid.vertices[edge.a]);
        const Vector_c b = geometry::TransformPoint(toDisplay, solid.vertices[edge.b]);
        kit_dxg_move_world(a.x, a.y);
        kit_dxg_line_world(b.x, b.y);
    }
}

void drawText(const model::DrawnObject_s::Text_s& text) {
    const Vector_c at = geometry::ToLocal(text.at);
    if (text.height <= 0) return ndr_draw_text(at.x, at.y, 0, text.text);
    ndr_set_text_attributes("romsim", 0, 1, 0, text.height, 0.75, 0);
    ndr_draw_text_cb(at.x, at.y, 0, text.text.c_str());
}

}  // namespace

int drDrawLibraryObjectGrafo(const model::DrawnObject_s& figure) {
    if (figure.type == DB_SURFACING && figure.solids.empty()) return drDrawSurfaceTreatment(figure.id);
    if (db_plane_s plane; figure.type == DB_PLANE && drReadRecord(figure.id, plane) && plane.grid) return 1;  // a line of its grid
    const drDisplayScope_c display;
    db_object_s object;
    // Returns before the segment is opened, so an object that can not be read keeps its old
    // picture.
    if (!display || !drReadRecord(figure.id, object)) return 0;

    drSetColour(figure.colour ? figure.colour : ownColour(object));
    const drSegmentScope_c segment(figure.id, 0, object.selectType);
    kit_ziv_g_setlt(removesOrAddsMaterial(figure.type) ? 4 : 1);
    for (const solids::Solid_t& solid : figure.solids) drawEdges(*solid);
    for (const model::DrawnObject_s::Line_s& line : figure.lines) {
        // A line with a piece number is picked as that piece, others as the object. The number is
        // set back after the loop for texts and symbols.
        dr_set_segment_pick_id(line.piece ? line.piece : figure.id);
        kit_ziv_g_setlt(line.lineType);
        drDrawLine(std::array{geometry::ToLocal(line.a), geometry::ToLocal(line.b)});
    }
    dr_set_segment_pick_id(figure.id);
    kit_ziv_g_setlt(1);
    for (const model::DrawnObject_s::Text_s& text : figure.texts) drawText(text);
    for (const model::DrawnObject_s::Symbol_s& symbol : figure.symbols) {
        constexpr int cross = 1, millimetres = 3;
        const Vector_c at = geometry::ToLocal(symbol.at);
        // A symbol that can not be drawn is replaced by a cross, so that its place still shows.
        if (!ndr_draw_symbol(symbol.number, at, 1, millimetres, millimetres)) ndr_draw_symbol(cross, at, 1, millimetres, millimetres);
    }
    return 1;
}
