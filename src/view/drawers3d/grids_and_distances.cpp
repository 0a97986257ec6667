// The drawers of dr_gl_drawers.h that build their lines themselves.

#include <algorithm>
#include <cmath>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_objects.h"
#include "corpa/objects/grid_sections.h"
#include "corpa/records/types.h"
#include "dialogs/views/view_settings.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/dgl/dimensions.h"
#include "view/dgl/figures.h"
#include "view/dgl/measures.h"
#include "view/drawers/dr_records.h"
#include "view/drawers3d/dr_gl_drawers.h"
#include "view/scene/scene_tables.h"
#include "view/snapping/snap_toolbar.h"
#include "view/space/view_state.h"
#include "view/windows/view_camera.h"
#include "view/world/world_views.h"

namespace {

// Lines go to the first layer, the text of a distance to the second.
constexpr int layers = GL_LAYER_VIEW_OBJECTS | GL_LAYER_VIEW_CONTAINERS;

// Cuts after 20 characters, not bytes. In UTF-8 the bytes of the form 10xxxxxx continue a
// character, so only the others are counted, and the cut falls just before the 21st. Twenty
// two-byte letters, 40 bytes, stay whole. The cut also ends the loop.
std::string shortened(std::string label) {
    constexpr size_t longest = 20;
    for (size_t at = 0, letters = 0; at < label.size(); ++at)
        if ((label[at] & 0xC0) != 0x80 && ++letters > longest) label.resize(at);
    return label;
}

// Along x from 0 to the length. The arrowheads of a short one stand outside.
std::vector<glLoop_t> dimensionFigure(double length) {
    // At length 100 the heads reach inwards to 30 and 70, and the line between them fills that
    // gap. At 40 the head is -30: the heads stand at -30 and 70, and the line runs all the way
    // from 0 to 40.
    const double head = length >= 60 ? 30 : -30, inset = std::max(head, 0.0);
    std::vector<glLoop_t> lines{{{0, -30, 0}, {0, 30, 0}},
                                {{0, 0, 0}, {head, 10, 0}, {head, -10, 0}, {0, 0, 0}},
                                {{length, 0, 0}, {length - head, 10, 0}, {length - head, -10, 0}, {length, 0, 0}}};
    // A distance of nearly nothing keeps its first tick and the two arrowheads, but has no line
    // and no second tick.
    if (length > 0.1) lines.insert(lines.end(), {{{inset, 0, 0}, {length - inset, 0, 0}}, {{length, -30, 0}, {length, 30, 0}}});
    return lines;
}

}  // namespace

// A grid lies in the planes in which picks do: that of the view, or the work plane.
bool drGLGridDrawer_ci::Draw() {
    const auto* grid = dynamic_cast<const grdGrid_c*>(object);
    applView_t view;
    if (!qzAssert(grid, "pGrid") || !wrld_get_view_record(world, view)) return false;
    const bool isShown = view.flags_a & diaViewShowsGrids && !(view.flags_e & diaViewGridsHidden);
    const bool picksInView = diaGetSnapPlane() == 1, picksInWorkPlane = diaGetSnapPlane() == 4;
    // If the two planes are the same, the view's own lines come only when picks are in the view
    // plane; otherwise picks in the work plane would bring the same lines twice. If they differ,
    // both sets can be seen together, except in projection 2.
    const bool isInView = isShown && (wrld_view_plane_is_work_plane(world) ? picksInView : !(view.projection == 2 && picksInWorkPlane));
    geoTransformation_t workPlane;
    wrld_get_work_plane(workPlane);

    const geometry::SystemScope global{geoTransformation_t()};
    const auto graphics = glNewObject(grid->GetId(), 0, 0, SEL_GRID, 0, world, layers);
    if (!graphics) return false;
    const bool labelsFollow = optOptions_c::Get().GetBool("QZ_ADJUST_GRID_LABELS");
    const auto addLines = [&](const geoTransformation_t& plane, bool ofWorkPlane, int numbersFrom) {
        for (const GridLine_s& line : model::GetGridLinesInPlane(grid->Record(), plane)) {
            const std::string label = shortened(line.label);
            glAddGridLineLabel(*graphics, numbersFrom + line.number, {line.a, line.b, label, label}, labelsFollow, false, ofWorkPlane);
        }
    };
    // The lines depend on the current planes, so they are made anew at each drawing and the old
    // ones have to go first.
    glDeleteGridLines(grid->GetId(), 0, world);
    if (isInView) addLines(view.view_system, false, 0);
    if (picksInWorkPlane) addLines(workPlane, true, isInView ? static_cast<int>(grid->GetLines().size()) : 0);
    glUpdateGridAndAxes(world);
    return glAddObjectToLayerIndex(*graphics, world);
}

// A distance runs from its plane to a handle of its object; it has no offset to the side.
bool drGLDistanceDrawer_ci::Draw() {
    const geometry::SystemScope global{geoTransformation_t()};
    // No object or no record ends in a null graphics object and so in false.
    const auto distance = object ? drReadRecord<db_distance_s>(object->GetId()) : std::nullopt;
    const auto graphics = distance ? glNewObject(distance->id, 0, 0, SEL_DISTANCE, 3, world, layers) : nullptr;
    if (!graphics) return false;
    const int drawn = glTakeOverCompiledParts(*graphics);
    const std::vector<Vector_c> handles = models().GetReferenceLine(distance->object);
    // A negative value turns the direction round, so that the length can be positive. With a
    // handle at 200 and -500 along x, the figure starts at 700 and runs back to 200.
    const Vector_c x = geometry::Normalised(distance->direction) * (distance->value < 0 ? -1 : 1);

    // Without a handle or a direction nothing is built, but the object still gets into the layer
    // index.
    if (drawn != layers && !handles.empty() && geometry::Length(x) > 0) {
        const double length = std::abs(distance->value);
        // Handle numbers start at 1 and are brought into range: 0 takes the first, 5 of 2 takes
        // the last.
        const Vector_c start = handles[std::clamp<int>(distance->subObject, 1, handles.size()) - 1] - x * length;
        // The sideways axis for ticks and arrowheads, square to x. A nearly vertical x would leave
        // almost nothing of the cross product with z, so y takes its place there.
        const Vector_c y = geometry::Normalised(geometry::Cross(std::abs(x.z) < 0.999 ? Vector_c{0, 0, 1} : Vector_c{0, 1, 0}, x));
        dglFloatColour_t ink;
        // Comes before both branches because it also sets the ink, which the text needs even when
        // the lines are there already.
        const int material = dglGetGridMaterial(*graphics, GL_LAYER_VIEW_OBJECTS, distance->kind != 0, ink);  // the same two colours
        if (constexpr glPart_t part{0, 0, GL_LAYER_VIEW_OBJECTS}; !(drawn & part.LayerType)) {
            for (const glLoop_t& line : dimensionFigure(length))
                for (const auto& [a, b] : dglSegmentsOf(line))
                    if (geometry::Distance(a, b) > 0.01)
                        glAddLineToObject(*graphics, part, start + x * a.x + y * a.y, start + x * b.x + y * b.y, GL_STYLE_SOLID);
            glSetPartMaterial(*graphics, part, material);
            // At least 20 long, however short the distance is.
            glAddLodstickLineToObject(*graphics, part, start, start + x * std::max(length, 20.0), 100, material);
            glAddObjectRow(*graphics);
        }
        // Tested apart from the lines, so that a missing text can be added alone. It stands
        // halfway along.
        if (!(drawn & GL_LAYER_VIEW_CONTAINERS) && length > 0.1)
            dglAddText(*graphics, 0, dglMeasureText({&length, 1}), start + x * (length / 2), ink, 0, GL_LAYER_VIEW_CONTAINERS);
    }
    return glAddObjectToLayerIndex(*graphics, world);
}
