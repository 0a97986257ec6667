// In the view of an object, marks stand outside of its parts and between the lines.

#include "plana/making/marks/places.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "geometry/vector_math.h"
#include "plana/making/features.h"
#include "plana/making/making.h"
#include "plana/making/shapes.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

// In the view of an object, marks stand outside of its parts and between the lines.
Obstacles_s obstaclesIn(const drView_s& view, int except, Taken_s& taken) {
    // Texts that are already placed are obstacles from the start; bodies and lines are gathered
    // below.
    Obstacles_s in{taken.texts, {}, {}};
    const ViewMap_c map(view);
    const Protection_c protection;
    std::vector<int> parts, bodies;  // with what covers them
    for (const int id : all().GetObjectIds(GR_O_DRAWING_PART, view.world))
        if (const auto* part = state().current->store.Get<drPart_s>(id)) {
            // Parts are kept apart from the bodies because only they are asked for holes further
            // down.
            if (part->kind == GR_K_PART) parts.push_back(part->model);
            if (part->kind == GR_K_PART || part->kind == GR_K_SURFACING || part->kind == GR_K_REBAR ||
                (part->kind == GR_K_BOLT && isStud(part->model)))
                bodies.push_back(part->model);
        }
    // Both corners go through the map one by one and are gathered in a new box, so it does not
    // matter which of them ends up lower on paper. The box is then grown by 1 as a margin.
    const auto onPaper = [&map](const geometry::Extrema_c& box) {
        geometry::Extrema_c paper;
        paper.Add(map.ToPaper(box.min));
        paper.Add(map.ToPaper(box.max));
        return rectOf(paper).Grown(1);
    };
    // If parts are not protected from text, marks may stand on them, and only their corners and
    // holes are kept free, as far as the options want that.
    const bool isOnParts = !protection.Holds(DR_PROTECT_PARTS, DR_COVER_TEXT);
    for (const int part : bodies)
        if (geometry::Extrema_c own; extentIn(view, part, own)) {
            for (const auto axis : {&Vector_c::x, &Vector_c::y}) {  // neighbours go on beyond the view
                own.min.*axis = std::max(own.min.*axis, view.box.min.*axis);
                own.max.*axis = std::min(own.max.*axis, view.box.max.*axis);
            }
            if (!isOnParts)
                in.bodies.push_back(onPaper(own));
            else if (protection.Holds(DR_PROTECT_CORNERS, DR_COVER_TEXT))
                for (const Vector_c& corner : {own.min, Vector_c{own.max.x, own.min.y, 0}, own.max, Vector_c{own.min.x, own.max.y, 0}})
                    in.bodies.push_back(onPaper({corner, corner}));
        }
    // With protected parts this is not needed: their whole boxes are obstacles already.
    if (isOnParts && protection.Holds(DR_PROTECT_HOLES, DR_COVER_TEXT))
        for (const Holes_s& holes : holesOf(parts, view.system)) in.bodies.push_back(onPaper(holes.box));
    // The ends matter only if whole dimension lines are not protected, since those are added as
    // lines below. The pieces are on paper already and do not go through the map.
    if (!protection.Holds(DR_PROTECT_DIMENSION_LINES, DR_COVER_TEXT) && protection.Holds(DR_PROTECT_DIMENSION_ENDS, DR_COVER_TEXT))
        for (const int id : all().GetObjectIds(GR_O_DIMENSION, view.world))
            eachPiece(id, [&](const grprPrimitive_c& piece) {
                const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece);
                for (const Vector_c& end : line ? std::vector{line->m_Start, line->m_End} : std::vector<Vector_c>())
                    in.bodies.push_back(Rect_s{end.x, end.y, end.x, end.y}.Grown(1));
            });
    // The lines of an object are kept in taken from one call to the next and read again only when
    // the store holds another record for it. Marks are placed one after another, and going through
    // the pieces of every line each time would be wasted work.
    const auto keepOff = [&](int id) {
        Taken_s::Drawn_s& drawn = taken.drawn[id];
        if (const auto& record = state().current->store.Find(id)->record; drawn.record != record) {
            // The old lines go together with the old record, or they would remain as obstacles
            // beside the new ones.
            drawn = {record, {}};
            eachPiece(id, [&drawn](const grprPrimitive_c& piece) {
                if (const auto* line = dynamic_cast<const grprLineSegmentPrimitive_ci*>(&piece))
                    drawn.lines.push_back({line->m_Start, line->m_End});
            });
        }
        std::ranges::copy(drawn.lines, std::back_inserter(in.lines));
    };
    // Grid lines are kept off whatever the protection says.
    for (const int id : all().GetObjectIds(GR_O_GRID_LINE, view.world)) keepOff(id);
    const std::pair<int, drProtected_e> lines[] = {{GR_O_DIMENSION, DR_PROTECT_DIMENSION_LINES},
                                                   {GR_O_MARK, DR_PROTECT_TEXTS},
                                                   {GR_O_WELD, DR_PROTECT_WELD_ARROWS},
                                                   {GR_O_SECTION_MARK, DR_PROTECT_SECTION_LINES}};
    for (const auto& [type, what] : lines)
        for (const int id : protection.Holds(what, DR_COVER_TEXT) ? all().GetObjectIds(type, view.world) : Ids_t())
            if (id != except) keepOff(id);
    return in;
}

}  // namespace drawings
