// Pours and the breaks between them in 3-D views.

#include <algorithm>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_objects.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "view/dgl/object_symbols.h"
#include "view/dgl/solid_faces.h"
#include "view/dgl/world_contexts.h"
#include "view/drawers/dr_label_drawer.h"
#include "view/drawers/object_colours.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/scene/graphics_primitives.h"
#include "view/scene/scene_tables.h"
#include "view/table/label_content.h"
#include "view/table/view_table.h"
#include "voluma/query_interface.h"

namespace {

constexpr int faces = GL_LAYER_OBJECTS, symbols = GL_LAYER_VIEW_SYMBOLS, texts = GL_LAYER_VIEW_CONTAINERS;
// The two parts get the same material in paintAndShow, so faces at breaks look like the rest of
// the body.
constexpr glPart_t body{0, 0, faces}, facesAtBreaks{0, 3, faces};

// The number serves as the class when the colour is looked up and as the palette colour when the
// representation gives none. What is called transparency is used as opacity: 7 with a limit of 3
// gives 3, and 0 stays 0, which is invisible.
glColour_t colourOf(int id, int number, int mostOpaque) {
    const drObjectColour_t look = drGetObjectColour(id, number);
    glColour_t colour = look.isColourRepresented ? dglGetObjectShade(id, number) : dglGetDarkPaletteColour(number);
    colour.opacity = std::min(look.transparency, mostOpaque);
    return colour;
}

// Last step of both drawers. The material is set anew each time, also for parts that were taken
// over, so a changed colour needs no new geometry.
bool paintAndShow(glObject_t& object, glColour_t colour, dglWorldContext_t& context) {
    const int material = dglSetMaterial(glSelectLayerOfType(object, faces), 1, colour, 1, 2, DGL_OWN_OPACITY);
    for (const glPart_t part : {body, facesAtBreaks}) glSetPartMaterial(object, part, material);
    // Opacity 0 means that the representation hides the object. It is counted, but still put into
    // the index.
    if (colour.opacity == 0) ++context.hiddenByRepresentation;
    glAddObjectRow(object);
    return glAddObjectToLayerIndex(object, context.world);
}

// Adds nothing when the view's row has no label content for objects, when the object has no
// extrema or when the label can't be composed. Otherwise the text stands in the middle of the
// object's box.
void addLabel(glObject_t& object) {
    std::string content;
    geometry::Extrema_c box;
    if (!applIsLabelContentObject(applGetViewRowId(object.ViewNum), content) || !models().GetExtrema(object.Id, 3, box)) return;
    const Vector_c at = (box.min + box.max) / 2;
    dglLabelDrawer_ci label;
    if (drawings::Drawings_i::Get()->ComposeLabel(label, object.Id, content, at, {1, 0, 0}, 0, 0, 3, 0, 1))
        glAddTextObject(object, 0, texts, label.GetText(), at, 0, 0, dglGetDefaultFontSize(), dglGetPartLabelColour());
}

// Each face is a list of loops, and each loop a list of indices into the vertices. The edges are
// drawn loop by loop, while the mesh takes all loops of a face at once.
void addSurface(glObject_t& object, const db_pour_break_s& surface) {
    for (const auto& face : surface.faces) {
        std::vector<glLoop_t> loops;
        for (const std::vector<int>& corners : face) {
            glLoop_t& points = loops.emplace_back();
            // As size_t a negative index becomes huge, so the one comparison below drops it
            // together with those past the end.
            for (const size_t corner : corners)
                if (corner < surface.vertices.size()) points.push_back(surface.vertices[corner]);
            glAddPolylineToObject(object, body, points, GL_STYLE_SOLID);
            // The polyline is open, so its last point is joined to the first. With two points that
            // would only repeat the line.
            if (points.size() > 2) glAddLineToObject(object, body, points.back(), points.front(), GL_STYLE_SOLID);
        }
        glAddMeshToObject(object, body, loops);
        // Turned round only after the edges are drawn, so the second mesh faces the other way
        // without doubling them.
        for (glLoop_t& points : loops) std::ranges::reverse(points);  // it is seen from both sides
        glAddMeshToObject(object, body, loops);
    }
}

}  // namespace

bool drGLPourObjectDrawer_ci::Draw() {
    // Read once, when the first pour is drawn, and kept from then on.
    static const int colour = optOptions_c::Get().GetInt("QZ_POUR_OBJECT_COLOR");
    constexpr unsigned pourClass = 0x20000000;
    const geometry::SystemScope global{geoTransformation_t()};
    const dglContext_t context = dglOpenWorldContext(world);
    if (!object || !object->GetId() || !context->isFilled) return false;
    const auto graphics = glNewObject(object->GetId(), 0, 0, 110, 2, context->world, context->labels ? faces | texts : faces);
    if (!graphics) return false;
    // A view that leaves pours out is no failure.
    if (!(context->viewFlags & pourClass)) return true;

    const int present = glTakeOverCompiledParts(*graphics);
    // The solid is fetched only when the faces layer is missing, as it costs a query. Without one,
    // label and material are still seen to.
    if (const solids::Solid_t solid = present & faces ? nullptr : solids::GetQueryInterface()->sol_create(object->GetId())) {
        // A solid with this flag gets no faces, only broken edges.
        const bool hasFaces = !(solid->flags & solids::SolidInPour);
        if (hasFaces) dglCreateSolidFaces(*solid, 0, *graphics, true, {}, faces);
        dglCreateSolidEdges(*solid, body, *graphics, hasFaces ? DGL_EDGES_SOLID : DGL_EDGES_BROKEN);
    }
    if (context->labels && !(present & texts)) addLabel(*graphics);
    return paintAndShow(*graphics, colourOf(object->GetId(), colour, 10), *context);
}

bool drGLPourBreakDrawer_ci::Draw() {
    const int valid = optOptions_c::Get().GetInt("QZ_POUR_BREAK_COLOR");
    const int invalid = optOptions_c::Get().GetInt("QZ_INVALID_POUR_BREAK_COLOR");  // it divides nothing
    const geometry::SystemScope global{geoTransformation_t()};
    const auto* surface = dynamic_cast<const coPourBreak_c*>(object);
    const dglContext_t context = dglOpenWorldContext(world);
    if (!surface || !surface->GetId() || !context->isFilled) return false;
    const int id = surface->GetId();
    const auto graphics = glNewObject(id, 0, 0, 59, 2, context->world, faces | symbols);
    if (!graphics) return true;

    const int present = glTakeOverCompiledParts(*graphics);
    // A break without a related pour object gets the other colour. The limit of 3 keeps breaks far
    // more see-through than pours, which may reach 10.
    const glColour_t colour = colourOf(id, models().GetRelated(id, DB_POUR_OBJECT).empty() ? invalid : valid, 3);
    // No symbol for a break that the representation hides.
    if (!(present & symbols) && colour.opacity) dglDrawPourBreakSymbol(id, *context, 0);
    if (!(present & faces)) addSurface(*graphics, surface->Record());
    // Whether the break is valid can change while its faces are kept, so the colour is applied
    // even if nothing was added.
    return paintAndShow(*graphics, colour, *context);
}
