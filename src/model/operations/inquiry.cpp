/*
 * Shows information about objects on request, and keeps dimensions on the selected parts while
 * measuring is switched on. The inquiries are single calls that end in a dialog or a highlight.
 * Measuring has state: the switch and the list of drawn graphics, which ToggleMeasures() and two
 * listeners work on. A new selection measures at once, a commit in the store by a posted call;
 * both remove the old dimensions and draw new ones.
 */
#include "model/operations/inquiry.h"

#include <string_view>
#include <utility>

#include "base/model_library.h"
#include "base/tools/progress.h"
#include "corpa/records/crud.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "fenestra/drive.h"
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
#include "view/libio/draw_views.h"
#include "view/libio/highlight.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "view/world/current_world.h"

int InquireObject(int object, int sub) {
    if (models().dbGetObjectType(object) == DB_SKETCH_ITEM) {
        io_inquire_sketch_item(object);
        return 0;
    }
    // Held until the function returns, so the record is read and the dialog is filled under the
    // same choice of store.
    const model::store::DbGuard shown(io_comparison_replaces(object) ? model::store::DB_COMPARE : model::store::CurrentDb());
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
    const Ids_t welds = mopGetSelectedObjects({SEL_WELD, SEL_WELD_INSIDE});
    // With no weld or several selected the list stays empty and nothing happens.
    const Ids_t parts = welds.size() == 1 ? models().GetConnection(welds[0]).parts : Ids_t();
    if (parts.empty()) return;
    if (parameter && std::string_view(parameter) == "ALL")
        InquireAllPartWelds(parts[0]);
    else
        io_highlight_objects({&parts[0], 1}, true, IO_SUBJECT);
}

namespace {

Ids_t measures;
bool isMeasuring = false;

void hideMeasures() {
    for (const int id : std::exchange(measures, {})) dglRemoveTemporaryGraphic(id, dglDimensionSubId);
}

void measureSelectedParts() {
    constexpr int sizes = 3;
    // Comes before the test of the view, so that changing to a view that isn't 3-D still removes
    // the old dimensions.
    hideMeasures();
    const int view = wrld_get_current_world();
    if (applGetViewType(view) != DR_VIEW_3D) return;
    const Ids_t parts = mopGetSelectedObjects({SEL_PART});
    Progress_c progress({}, parts.size());
    for (const int id : parts) {
        if (!progress.Next()) break;
        for (const drMeasure_s& measure : drawings::Drawings_i::Get()->GetMeasures(id, sizes)) {
            const Vector_c a = geometry::ToGlobal(measure.points[0]), b = geometry::ToGlobal(measure.points[1]),
                           inside = geometry::ToGlobal(measure.points[2]);
            const double length = geometry::Distance(a, b);
            if (length < 1) continue;
            // Moves the dimension line away from the inner point, by a third of the length but at
            // most 300: a length of 600 gives 200, one of 3000 gives 300.
            const Vector_c aside = geometry::Normalised(a - inside) * std::min(length / 3, 300.);
            // Noted before it is drawn, since hideMeasures() can remove only what is in this list.
            measures.push_back(dglNewTemporaryGraphicId());
            dglDrawDimension(measures.back(), view, length, a, b, a + aside, b + aside);
        }
    }
}

void measureAnew() {
    // A posted call may arrive after measuring was switched off; without this test it would draw
    // dimensions that nothing removes until the next switch.
    if (isMeasuring) measureSelectedParts();
}

class Follower_c : public model::store::StoreListener_i {
    void OnCommit(std::span<const model::store::Change_s> changes, model::store::Reason_e) override {
        if (!changes.empty()) fenestra::drive::Post(measureAnew);  // once the views have the new shapes
    }
};

}  // namespace

bool ToggleMeasures() {
    // Static, because the store keeps its address after this function has returned.
    static Follower_c follower;
    isMeasuring = !isMeasuring;
    if (isMeasuring) {
        sel_add_listener(measureSelectedParts);
        model::store::Db().AddListener(&follower);
        measureSelectedParts();
    } else {
        sel_remove_listener(measureSelectedParts);
        model::store::Db().RemoveListener(&follower);
        hideMeasures();
    }
    return isMeasuring;
}
