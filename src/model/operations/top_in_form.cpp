/*
 * Draws a half transparent red polygon over the face of a concrete part that is on top in the
 * form, for one object or for the whole selection. An object that isn't concrete itself is traced
 * through its assembly to the main part, which must be concrete too.
 */
#include "model/operations/top_in_form.h"

#include <algorithm>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/operations/selected_objects.h"
#include "view/dgl/temporary_graphics.h"
#include "view/selection/selection_table.h"

namespace {

bool DrawTopInFormFace(int part) {  // a little above the face, and seen from both sides
    constexpr int currentView = 0;
    std::array<Vector_c, 4> corners;
    if (!models().GetTopInFormFace(part, corners.data())) {
        msgShowNumbered(msgNoTopInForm, msgInfo);
        return false;
    }
    for (Vector_c& corner : corners) corner = geometry::ToLocal(corner);
    // The cross product of the diagonals: corners (0,0), (1,0), (1,1), (0,1) give (1,1) x (-1,1) =
    // 2 along z. Normalised, it lifts the polygon by exactly one unit.
    const Vector_c normal = geometry::Normalised(geometry::Cross(corners[2] - corners[0], corners[3] - corners[1]));
    for (Vector_c& corner : corners) corner += normal;
    dglTemporaryLook_t look;
    look.colour = {1, 0, 0};
    look.opacity = 0.5;
    if (!dglDrawTemporaryPolygonNewId(corners, look, currentView)) return false;
    // The opposite order of corners makes the second polygon face the other way.
    std::ranges::reverse(corners);
    return dglDrawTemporaryPolygonNewId(corners, look, currentView) != 0;
}

}  // namespace

int ShowTopInFormFaceOf(int object) {
    if (models().IsConcrete(object)) return DrawTopInFormFace(object);
    const int castUnit = models().GetAssemblyOf(object);
    const int main = castUnit && models().IsCastUnit(castUnit) ? models().GetMainPart(castUnit) : 0;
    return main && models().IsConcrete(main) && DrawTopInFormFace(main);
}

int ShowTopInFormFaceOfSelection() {
    return int(std::ranges::count_if(mopOpenComponents(selt_get_selected_ids()), [](int id) { return ShowTopInFormFaceOf(id); }));
}
