// Dimensions of drawings. The parameter of a command is the kind of dimension, as the drawing library names it.

#include <array>

#include "base/kit/callback.h"
#include "base/messages/message_dialogs.h"
#include "commands/drawing/drawing_change.h"
#include "commands/model/picks.h"
#include "drawings/selection/selection_info.h"
#include "fundora/log.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

int acmd_create_dimension(acmd_context_t* context, void*, const char* kind) {
    Picks_c picks(context);
    // As in the other commands here, the picks are read into locals first and the change itself
    // waits in a lambda, so that acmd_gr_change can take back what a failed one did halfway.
    const int view = picks.View(1);
    const std::vector<Vector_c> points = picks.Points(1);
    return acmd_gr_change(picks, [&] { return plana().CreateDimension(view, points, kind); });
}

// Create is a method of the drawing library fixed at compile time, which lets angle and radius
// dimensions share this body. Both use picks 1 to 4, in that order.
template <auto Create>
int createFromFourPoints(acmd_context_t* context, void*, const char* kind) {
    Picks_c picks(context);
    const int view = picks.View(1);
    const std::array points{picks.Point(1), picks.Point(2), picks.Point(3), picks.Point(4)};
    return acmd_gr_change(picks, [&] { return (plana().*Create)(view, points, kind); });
}

int acmd_create_curved_dimension(acmd_context_t* context, void*, const char* kind) {
    Picks_c picks(context);
    const int view = picks.View(1);
    // Picks 1 to 3 give the arc; those from 4 on are the points to be dimensioned.
    const std::array arc{picks.Point(1), picks.Point(2), picks.Point(3)};
    const std::vector<Vector_c> points = picks.Points(4);
    return acmd_gr_change(picks, [&] {
        // CreateCurvedDimension is not handed the arc, so it has to be set before, within the same
        // change.
        plana().SetDimensionArc(arc[0], arc[1], arc[2]);
        return plana().CreateCurvedDimension(view, points, kind);
    });
}

int acmd_create_grid_dimensions(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    return acmd_gr_change(picks, [&] { return plana().CreateGridDimensions(view); });
}

// For methods that need just a view and a point: adding a dimension point and setting the zero
// point.
template <auto Change>
int changeAtPoint(acmd_context_t* context) {
    Picks_c picks(context);
    const int view = picks.View(1);
    const Vector_c point = picks.Point(1);
    return acmd_gr_change(picks, [&] { return (plana().*Change)(view, point); });
}

int acmd_remove_dim_point(acmd_context_t* context) {
    Picks_c picks(context);
    // The dimension and the point both come from pick 1: the object says which dimension loses a
    // point, the position which point.
    const int view = picks.View(1), dimension = picks.Object(1);
    const Vector_c point = picks.Point(1);
    return acmd_gr_change(picks, [&] { return plana().RemoveDimensionPoint(view, point, dimension); });
}

int acmdRemoveDimPointCloud(acmd_context_t* context) {
    Picks_c picks(context);
    const int dimension = picks.Object(1);
    const Vector_c point = picks.Point(1);
    return acmd_gr_change(picks, [&] { return plana().RemoveDimensionPointCloud(dimension, point); });
}

int acmd_set_dimension_direction(acmd_context_t* context) {
    Picks_c picks(context);
    const Vector_c from = picks.Point(1), to = picks.Point(2);
    // Do instead of acmd_gr_change: setting the direction makes no attempt that could be taken
    // back and doesn't update the drawing.
    return picks.Do([&] {
        plana().SetDimensionDirection(from, to);
        logPrintf(1, "Set line\n");
    });
}

int acmd_clear_dimension_direction() {
    // Two equal points have no direction between them, which is how the setting is cleared.
    plana().SetDimensionDirection({}, {});
    return 0;
}

int acmdFlipOutsideDimension(acmd_context_t* context) {
    Picks_c picks(context);
    const int dimension = picks.Object(1);
    return acmd_gr_change(picks, [&] { return plana().FlipDimension(dimension); });
}

// Whatever is not a single dimension is taken for a set, so callers may pass only these two types.
// Of the reasons for a failure, only 1 brings a message.
bool flip(const drSelected_s& item) {
    if (item.type == GR_O_DIMENSION) return plana().FlipDimension(item.id);
    int reason = 0;
    if (plana().FlipDimensionSet(item.id, &reason)) return true;
    if (reason == 1) msgShowMessageDialog("dim_flipping", "cannot_flip_dimension_group");
    return false;
}

int acmdFlipOutsideDimensionSelected() {
    int count = 0;
    for (const drSelected_s& item : grseSelectionInfo_c().Items()) {
        if (item.type != GR_O_DIMENSION && item.type != GR_O_DIM_SET) continue;
        // The first failure ends the loop, but earlier flips stay. With a dimension, a set that
        // fails and another dimension, only the first is flipped; count is 1 and the drawing is
        // updated.
        if (!flip(item)) break;
        ++count;
    }
    if (count) plana().Update();
    return 0;
}

}  // namespace

DA_CALLBACK(acmd_create_dimension);
// Both names lead to one function, so only the parameter can make a difference.
DA_CALLBACK_AS(acmd_create_ortho_dimension, acmd_create_dimension);
DA_CALLBACK_AS(acmd_create_angle_dimension, createFromFourPoints<&drawings::Drawings_i::CreateAngleDimension>);
DA_CALLBACK_AS(acmd_create_radius_dimension, createFromFourPoints<&drawings::Drawings_i::CreateRadiusDimension>);
DA_CALLBACK(acmd_create_curved_dimension);
DA_CALLBACK(acmd_create_grid_dimensions);
DA_CALLBACK_AS(acmd_add_dim_point, changeAtPoint<&drawings::Drawings_i::AddDimensionPoint>);
DA_CALLBACK_AS(acmd_set_dim_zero_point, changeAtPoint<&drawings::Drawings_i::SetDimensionZeroPoint>);
DA_CALLBACK(acmd_remove_dim_point);
DA_CALLBACK(acmdRemoveDimPointCloud);
DA_CALLBACK(acmd_set_dimension_direction);
DA_CALLBACK(acmd_clear_dimension_direction);
DA_CALLBACK(acmdFlipOutsideDimension);
DA_CALLBACK(acmdFlipOutsideDimensionSelected);
