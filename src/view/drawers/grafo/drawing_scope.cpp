#include "view/drawers/grafo/drawing_scope.h"

#include <algorithm>
#include <cstdio>
#include <memory>

#include "base/kit/groups.h"
#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "geometry/geo_matrix.h"
#include "view/drawers/dr_kernel.h"
#include "view/drawers/dr_segment.h"
#include "view/drawers/grafo/record_drawers.h"
#include "view/space/view_state.h"
#include "view/table/view_table.h"

namespace {

geoTransformation_t viewPlane() {
    geoTransformation_t system = geometry::Current();
    applGetViewTransformation(wrld_get_draw_world(), system);
    return system;
}

}  // namespace

bool drReadRecord(int id, model::store::Record_s& record) {
    static const std::unique_ptr<productmodel::DbStructCrud_i> records(productmodel::CrudObject_c::CreateDbStructCrud());
    record.id = id;
    return records->Read(record);
}

drDisplayScope_c::drDisplayScope_c() : hasWorld(wrld_get_draw_world() != 0) {
    if (!hasWorld) std::printf("** world_num = 0 \n");
    if (geoTransformation_t display; drGetDisplaySystem(wrld_get_draw_world(), display)) geometry::SetCurrent(display);
}

drSegmentScope_c::drSegmentScope_c(int object, int piece, int segmentClass) {
    drDeleteObjectSegment(object, piece);
    dr_create_segment(object, piece, segmentClass);
}
drSegmentScope_c::~drSegmentScope_c() { dr_close_segment(); }

double drViewDepthOf(const Vector_c& point) { return geometry::TransformPoint(viewPlane().toLocal, geometry::ToGlobal(point)).z; }

bool drDepthsInView(double a, double b) {
    double up = 1000, down = 1000;
    applGetViewRange(wrld_get_draw_world(), up, down);
    return std::max(a, b) >= std::min(-down, up) && std::min(a, b) <= std::max(-down, up);
}

bool drObjectInViewDepth(int id) {
    const geometry::SystemScope plane(viewPlane());
    geometry::Extrema_c box;
    return !models().GetExtrema(id, 4, box) || drBoxInViewDepth(box);
}

void drDrawLine(std::span<const Vector_c> points) {
    for (size_t i = 0; i < points.size(); ++i) (i ? ndr_draw_to : ndr_move_to)(points[i]);
}

void drShowAtEveryZoom() { dxg_setvisiblerange(drGetVisibleRangeUnlimitedFirst(), drGetVisibleRangeUnlimitedSecond()); }

void drPlayPenLines(const model::PenLines_s& lines, const std::array<Vector_c, 3>& system, int lineType) {
    geoMatrix4x3_t toDisplay;
    if (!geo_matrix_from_three_points(system[0], system[1], system[2], toDisplay)) return;
    int piece = 0, penType = 0;
    for (size_t i = 0; i < lines.commands.size(); ++i) {
        const int command = lines.commands[i];
        const Vector_c to = geometry::TransformPoint(toDisplay, lines.points[lines.at[i] - 1]);
        if (command < 0) dr_set_segment_pick_id(++piece);
        if (command <= 0) {
            kit_dxg_move_world(to.x, to.y);
            continue;
        }
        if (const int type = lineType ? lineType : command; type != penType) kit_ziv_g_setlt(penType = type);
        kit_dxg_line_world(to.x, to.y);
    }
}
