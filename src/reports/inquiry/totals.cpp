/*
 * Shows figures about many objects in inquiry dialogs: a centre of gravity from sums that the
 * caller has made, and the number of objects in the model. Counts go by type code into a map
 * first, and are then summed by the kinds of countedKinds for the lines of the dialog.
 */
#include "reports/inquiry/totals.h"

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "calvix/records.h"
#include "corpa/records/crud.h"
#include "geometry/geo_transformation.h"
#include "reports/inquiry/inquiry_dialog.h"
#include "view/libio/highlight.h"

namespace {

struct CountedKind_s {
    const char* label;
    std::vector<int> types;
};
const CountedKind_s countedKinds[] = {
#include "reports/inquiry/counted_kinds.inc"
};

}  // namespace

void io_display_center_of_gravity_dialog(const io_inquire_totals_t& totals) {
    Vector_c centre;
    // Without noticeable weight the division would give no usable place; then no point is created
    // and centre keeps its initial value. A moment.x of 5000 with a weight of 10 gives 500.
    if (const double weight = totals.momentWeight; weight > 0.1) {
        centre = {totals.moment.x / weight, totals.moment.y / weight, totals.moment.z / weight};
        // The sums are global, while the point created next and the coordinates line both take the
        // converted place.
        geo_transform_points_to_local(1, &centre);
        io_highlight_object_list(Ids_t{models().CreatePoint(centre, 1)}, true);
    }
    io_inquire_lines_t lines;
    io_inquire_add_coordinates_line(lines, diaGetLabelText("albl_Center_of_gravity"), true, centre, IO_LABEL_WIDTH, false);
    io_inquire_add_empty_line(lines);
    io_inquire_add_weight_line(lines, "albl_Total_weight", totals.weight, false);
    io_inquire_add_weight_line(lines, "albl_Total_net_weight", totals.netWeight, false);
    io_inquire_add_weight_line(lines, "albl_Total_gross_weight", totals.grossWeight, false);
    io_inquire_add_area_line(lines, "albl_Total_area", totals.area);
    io_show_inquire_dialog(IO_INQUIRE_CENTER_OF_GRAVITY, lines);
}

io_inquire_object_counts_t io_inquire_count_model_objects() {
    io_inquire_object_counts_t counts;
    for (const CountedKind_s& kind : countedKinds)
        for (const int type : kind.types) counts[type] = int(productmodel::Structural().ObjectIds(type).size());
    if (analysis::ModelSet_i* models = analysis::Analysis_i::Get()->GetModelSet())
        counts[DB_ANALYSIS_MODEL] = int(models->GetIds().size());  // without the one that holds the defaults of new parts
    return counts;
}

void io_inquire_add_object_counts(io_inquire_lines_t& lines, const io_inquire_object_counts_t& counts) {
    int total = 0;
    for (const CountedKind_s& kind : countedKinds) {
        int count = 0;
        // DB_ANALYSIS_MODEL has no entry when there is no model set; a missing type counts as 0.
        for (const int type : kind.types) count += counts.contains(type) ? counts.at(type) : 0;
        io_inquire_add_labelled_text(lines, kind.label, std::to_string(count));
        total += count;
    }
    lines.push_back(io_inquire_rule('-', 36));
    io_inquire_add_labelled_text(lines, "albl_Total", std::to_string(total));
}

int io_count_model_objects() {
    // This agrees with the total of the dialog as long as each type in the map stands under
    // exactly one kind.
    int total = 0;
    for (const auto& [type, count] : io_inquire_count_model_objects()) total += count;
    return total;
}

void io_display_model_size_dialog() {
    io_inquire_lines_t lines{diaGetLabelText("albl_Model_size"), ""};
    io_inquire_add_object_counts(lines, io_inquire_count_model_objects());
    io_show_inquire_dialog(IO_INQUIRE_MODEL_SIZE, lines);
}
