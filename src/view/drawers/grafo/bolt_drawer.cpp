/*
 * Draws a bolt group into the segment of its object, as signs from the outlines of the model
 * library, as exact edges made by that library, or as both. The settings of the view choose,
 * separately for bolts and for holes. The display system is made current first, so the points that
 * are read, drawn and returned are those of the picture. Exact drawing needs its modes set
 * beforehand, which drPrepareBoltLibraryDrawing does from drBoltDisplaySettings.
 */
#include "view/drawers/grafo/bolt_drawer.h"

#include <algorithm>
#include <cstdio>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/connectors.h"
#include "lineara/primitives.h"
#include "view/drawers/dr_draw_database.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/drawing_scope.h"
#include "view/space/view_state.h"

namespace {

enum Representation_e { FAST = 1, EXACT = 2, EXACT_IF_SLOTTED = 3 };

// Asks for the outline with the measures that the group has along the axes of the view, then plays
// it in the group's own system. Without commands a message is printed and nothing is drawn.
void drawSigns(const db_bolt_s& bolts, const drPoints_t& p) {
    model::OutlineRequest_s request{.id = bolts.id, .type = DB_SCREW, .p = {p[0], p[1], p[2]}, .ends = 3};
    std::ranges::copy(drViewAxisMeasures(p), request.measures);
    const model::PenLines_s lines = models().GetOutline(request);
    if (lines.commands.empty()) std::printf("profile can not be drawn '%s'\n", bolts.standard.c_str());
    drPlayPenLines(lines, p);
}

drPoints_t drawBolts(int id) {
    const drDisplayScope_c display;
    if (!display) return {};
    db_bolt_s bolts;
    drPoints_t p;
    if (!drReadRecord(id, bolts)) {
        std::printf("Internal error: Object %d not found (part table)\n", id);
        return p;
    }
    if (!models().GetCoordinateSystem(id, p.data())) {
        std::printf("Internal error: Object coordsys not found %d\n", id);
        return p;
    }

    const int ofBolts = wrld_view_mode_bit3();
    int ofHoles = wrld_view_mode_bits56();
    // From here on the choice is one of the other two: 3 becomes 2 for a group with slots and 1
    // for one without.
    if (ofHoles == EXACT_IF_SLOTTED) ofHoles = bolts.slots ? EXACT : FAST;
    const bool hasDetail = wrld_view_detail_flag();

    drSetColour(1);
    // Deleted once, before both ways of drawing, since the signs extend the segment and must not
    // remove the exact edges. It also stands after the two reads, so a group that can not be read
    // keeps its old picture.
    drDeleteObjectSegment(id, 0);
    if (ofBolts == EXACT || ofHoles == EXACT) {
        if (hasDetail) drSetObjectVisibleRange(wrld_view_level_percent_high(), 0);
        if (drPrepareBoltLibraryDrawing(id)) models().DrawExact(id);
        drSetObjectVisibleRange(-1, -1);
    }
    dr_extend_segment(id, 0, bolts.selectType);
    if (hasDetail) dxg_setvisiblerange(wrld_view_level_percent_high(), 0);
    if (ofBolts == FAST || ofHoles == FAST) drawSigns(bolts, p);
    if (hasDetail) drShowAtEveryZoom();
    dr_close_segment();
    return p;
}

}  // namespace

int drDrawBoltObject(const db_object_s& object) {
    drDrawBolt(object);
    return 1;
}

drPoints_t drDrawBolt(const db_object_s& object) {
    // Read at the first call and kept; a later change of the option has no effect.
    static const bool isTraced = !optOptions_c::Get().GetString("TEST_LIB_DRAW").empty();
    const drPoints_t points = drawBolts(object.id);
    if (isTraced) std::printf("piipal ends\n");
    return points;
}

int drPrepareBoltLibraryDrawing(int id) {
    const model::BoltDisplay_s view = drBoltDisplaySettings();
    bool isInComponent = false;
    models().GetObjectType(id, &isInComponent);
    // The first two entries are bolts and holes on their own, the last two the same within
    // components.
    const bool showsBolts = view.shown[isInComponent ? 2 : 0], showsHoles = view.shown[isInComponent ? 3 : 1];
    if (!showsBolts && !showsHoles) return 0;
    const bool areHolesExact = view.holes == EXACT || (view.holes == EXACT_IF_SLOTTED && drBoltHoleTest(id));
    models().SetBoltDrawMode(showsBolts && view.bolts == EXACT ? 6 : 3);
    models().SetHoleDrawMode(showsHoles && areHolesExact ? 9 : 0);
    return 1;
}

int drBoltHoleTest(int id) {
    db_bolt_s bolts;
    // The flag alone is not enough: one of the two measures must be above 0. An unknown id gives
    // 0.
    return drReadRecord(id, bolts) && bolts.slots && (bolts.slotX > 0 || bolts.slotY > 0);
}

model::BoltDisplay_s drBoltDisplaySettings() {
    // In a drawing database the masks count as they stand. Elsewhere, bolts on and holes off stays
    // so, while both off becomes both on.
    const bool isWhole = drIsDrawingDatabase();
    const bool bolts = wrld_view_mask_a_test(0x8), holes = wrld_view_mask_a_test(0x20000);
    const bool boltsInComponents = wrld_view_mask_b_test(0x400), holesInComponents = wrld_view_mask_b_test(0x40000);
    // A view that shows neither bolts nor holes shows both when somebody asks for one group.
    const bool isAsked = !isWhole && !bolts && !holes, isAskedInComponents = !isWhole && !boltsInComponents && !holesInComponents;
    return {wrld_view_mode_bit3(),
            wrld_view_mode_bits56(),
            {bolts || isAsked, holes || isAsked, boltsInComponents || isAskedInComponents, holesInComponents || isAskedInComponents}};
}
