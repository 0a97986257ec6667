// Reference models in 2-D views: the edges of their bodies and their lines, in their own colours.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "corpa/model/reference_shapes.h"
#include "corpa/objects/co_reference.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/dr_grafo_drawers.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/drawers/object_colours.h"
#include "view/drawers/reference_edges.h"
#include "view/drawers/visibility_status.h"
#include "view/selection/object_kinds.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"

using model::ReferenceShape_s;

namespace {

// Compared with the display state of the whole model and again with that of a piece's own object.
constexpr int hidden = 3;

// Of lines that lie one behind the other, as at the top and the foot of a wall in a plan, one does.
class Lines_c {
public:
    // Height is dropped and both ends are rounded to cells of 0.01 mm, so ends that differ by
    // calculation noise become equal keys: 12.344 and 12.3449 both give cell 1234. The ends are
    // then put in ascending order, so that a line and its reverse count as the same line.
    void Add(const Vector_c& a, const Vector_c& b) {
        const auto cell = [](double value) { return static_cast<int64_t>(std::llround(value / step)); };
        std::pair from{cell(a.x), cell(a.y)}, to{cell(b.x), cell(b.y)};
        if (from == to) return;  // seen end-on
        if (to < from) std::swap(from, to);
        lines.push_back({from.first, from.second, to.first, to.second});
    }
    // Sorting must come first, because unique removes equal lines only where they are neighbours.
    void Draw() {
        std::ranges::sort(lines);
        lines.erase(std::unique(lines.begin(), lines.end()), lines.end());
        for (const auto& [x1, y1, x2, y2] : lines) {
            kit_dxg_move_world(double(x1) * step, double(y1) * step);
            kit_dxg_line_world(double(x2) * step, double(y2) * step);
        }
        // The collector is used again for the next piece. Without this its edges would be drawn
        // once more under that piece's pick number and colour.
        lines.clear();
    }

private:
    static constexpr double step = 0.01;  // mm
    std::vector<std::array<int64_t, 4>> lines;
};

class ReferenceDrawing_c {
public:
    // The chain stops at the first query that fails and leaves the drawing not ready, which its
    // user must test before anything else. The depth runs from -down to up along the plane's
    // normal: up 500 and down 200 give back -200 and front 500. Taking min and max keeps back
    // below front for negative values too.
    ReferenceDrawing_c() {
        const int world = wrld_get_draw_world();
        geoTransformation_t system;
        double up = 0, down = 0;
        isReady = drGetDisplaySystem(world, system) && applGetViewCamera(world, area.min, area.max) &&
                  applGetViewTransformation(world, plane) && applGetViewRange(world, up, down);
        toDisplay = system.toLocal;
        back = std::min(-down, up);
        front = std::max(-down, up);
    }
    explicit operator bool() const { return isReady; }

    bool MayShow(const geometry::Extrema_c& box) const {
        if (box.IsEmpty()) return true;  // it has none of its own
        const geometry::Extrema_c inPlane = geometry::TransformBox(plane.toLocal, box);
        // Two systems are in use here: the box is compared with the area as it is, and only its
        // depth is taken from the plane's system. A box that just touches the back or front still
        // counts.
        return box.Overlaps(area) && inPlane.max.z >= back && inPlane.min.z <= front;
    }

    void Draw(const ReferenceShape_s& shape, int owner) {
        const drObjectColour_t look = drGetObjectColour(owner, 1);
        if (look.transparency == 0) return;
        const model::ReferenceColour_s own = shape.colour.value_or(model::ReferenceColour_s());
        // A colour from the representation goes before the colour of the shape. A shape without
        // one gets the default reference colour, also matched to the nearest number.
        drSetColour(look.isColourRepresented ? drNumberOfColour(look) : drNearestColour(own.red, own.green, own.blue));
        const std::vector<Vector_c> corners = drPlacePoints(shape, shape.points, toDisplay),
                                    ends = drPlacePoints(shape, shape.lines, toDisplay);
        for (const auto& [a, b] : drEdgesOf(corners, shape.triangles)) edges.Add(corners[size_t(a)], corners[size_t(b)]);
        edges.Draw();
        // Points come in pairs, and an odd last one is passed over. A pair that begins where the
        // one before ended needs no new move: A-B, B-C is drawn as move A, line B, line C. The
        // test i < 2 also keeps ends[i - 2] from being read before the start.
        for (size_t i = 1; i < ends.size(); i += 2) {
            if (i < 2 || !(ends[i - 1] == ends[i - 2])) kit_dxg_move_world(ends[i - 1].x, ends[i - 1].y);
            kit_dxg_line_world(ends[i].x, ends[i].y);
        }
    }

private:
    geoMatrix4x3_t toDisplay;
    geoTransformation_t plane;
    geometry::Extrema_c area;
    double back = 0, front = 0;
    bool isReady = false;
    Lines_c edges;
};

}  // namespace

// Each piece can be picked, and has its own colour and can be hidden where the model knows it by itself.
bool drGRAFOReferenceModelDrawer_ci::Draw() {
    const auto* model = dynamic_cast<const rmReferenceObjectAggregate_c*>(object);
    ReferenceDrawing_c drawing;
    if (!model || !drawing) return false;
    const int id = model->GetId();
    // Comes after the checks, so a failed call leaves the old picture, and before the test for
    // hidden, so a hidden model loses its picture and the call still succeeds.
    drDeleteObjectSegment(id, 0);
    if (model->GetDisplayState() == hidden) return true;
    // From the number a piece has in the foreign file to the object that the model keeps for it.
    // Objects with a negative number are left out.
    std::map<int, int> known;  // by piece
    for (const int content : models().GetReferenceObjects(id))
        if (const int foreign = model::GetForeignObject(content); foreign >= 0) known[foreign] = content;

    const drSegmentScope_c segment(id, 0, sel_get_object_select_type(id));
    kit_ziv_g_setlt(1);
    for (int piece = 1, count = model::GetReferencePieceCount(id); piece <= count; ++piece) {
        if (!drawing.MayShow(model::GetReferenceBox(id, piece))) continue;
        if (drVisibilityStatusIsHidden(wrld_get_draw_world(), id, piece)) continue;
        // A piece without an object of its own falls back on the model's id, for colour and
        // display state alike. With an empty map the foreign number is not even asked for.
        const auto content = known.empty() ? known.end() : known.find(model::GetForeignObject(id, piece));
        const int owner = content == known.end() ? id : content->second;
        if (rmReferenceObjectAggregate_c itself; owner != id && itself.Select(owner) && itself.GetDisplayState() == hidden) continue;
        const auto shape = model::GetReferenceShape(id, piece);
        if (!shape) continue;
        // Must be set before the piece is drawn. It is the piece's own number, so skipped pieces
        // leave gaps and the others keep their numbers.
        dr_set_segment_pick_id(piece);
        drawing.Draw(*shape, owner);
    }
    return true;
}

bool drGRAFOReferenceModelObjectDrawer_ci::Draw() {  // it is a piece of its model, which draws it
    if (drIsDrawingDatabase()) return true;          // by itself
    const auto* content = dynamic_cast<const rmReferenceObjectAggregate_c*>(object);
    // All pieces share the segment of the model, so one of them is shown anew by drawing the model
    // as a whole. The local object has to live until Draw returns, as the drawer is bound to its
    // address.
    rmReferenceObjectAggregate_c whole;
    if (!content || !content->GetReferenceModel() || !whole.Select(content->GetReferenceModel())) return true;
    drGRAFOReferenceModelDrawer_ci drawer;
    drawer.Bind(&whole);
    return drawer.Draw();
}
