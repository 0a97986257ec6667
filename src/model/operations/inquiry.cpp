#include "model/operations/inquiry.h"

#include <string_view>
#include <utility>

#include "base/model_library.h"
#include "corpa/records/crud.h"
#include "fundora/log.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"
#include "reports/inquiry/inquiry_dialog.h"
#include "reports/inquiry/kind_reports.h"
#include "reports/inquiry/object_inquiry.h"
#include "view/dgl/dimensions.h"
#include "view/dgl/temporary_graphics.h"
#include "view/drawers/dr_drawer_factory.h"
#include "view/libio/highlight.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

int InquireObject(int object, int sub) {
    if (models().dbGetObjectType(object) == DB_SKETCH_ITEM) {
        io_inquire_sketch_item(object);
        return 0;
    }
    db_object_s record;
    record.id = object;
    if (std::unique_ptr<productmodel::DbStructCrud_i>(productmodel::CrudObject_c::CreateDbStructCrud())->Read(record))
        return io_display_inquire_object_dialog(&record, sub);
    logPrintf(1, "Inquiry: the model has no object %d\n", object);
    io_clear_inquire_dialog();
    return 0;
}

void InquirePartWelds(int part) { io_highlight_part_welds(part); }
void InquireAllPartWelds(int part) { io_show_part_weldings(part); }

void InquireSelectedWeldParts(const char* parameter) {
    const Ids_t welds = mopGetSelectedObjects({13, 113});
    const Ids_t parts = welds.size() == 1 ? models().GetConnection(welds[0]).parts : Ids_t();
    if (parts.empty()) return;
    if (parameter && std::string_view(parameter) == "ALL")
        InquireAllPartWelds(parts[0]);
    else
        io_highlight_objects({&parts[0], 1}, true, IO_SUBJECT);
}

namespace {
Ids_t measures;
}

void HideMeasures() {
    for (const int id : std::exchange(measures, {})) dglRemoveTemporaryGraphic(id, dglDimensionSubId);
}

void MeasureSelectedParts() {
    constexpr int part = 4, sizes = 3;
    HideMeasures();
    const int view = wrld_get_current_world();
    if (applGetViewType(view) != DR_VIEW_3D) return;
    for (const int id : mopGetSelectedObjects({part}))
        for (const drMeasure_s& measure : drawings::Drawings_i::Get()->GetMeasures(id, sizes)) {
            const Vector_c a = geometry::ToGlobal(measure.points[0]), b = geometry::ToGlobal(measure.points[1]),
                           inside = geometry::ToGlobal(measure.points[2]);
            const double length = geometry::Distance(a, b);
            if (length < 1) continue;
            const Vector_c aside = geometry::Normalised(a - inside) * std::min(length / 3, 300.);
            measures.push_back(dglNewTemporaryGraphicId());
            dglDrawDimension(measures.back(), view, length, a, b, a + aside, b + aside);
        }
}
