#include "exchange/api/import_list.h"

#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "corpa/inquire/figures.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/text.h"
#include "model/components/selected_parts.h"
#include "view/selection/selection_table.h"

namespace {

std::string lineOf(int part) {  // "    RAFTER 166, IPE400, 1-2/A/+5500"
    const auto* const record = model::store::Db().Get<db_part_s>(part);
    geometry::Extrema_c box;
    const std::string place = models().GetExtrema(part, 3, box) ? model::inquire::PositionCode(box, true) : "";
    return "    " + jointNamesOf({part}) + (record ? ", " + record->profile : "") + (place.empty() ? "" : ", " + place);
}

void add(std::vector<qzListLine_s>& lines, const std::vector<qzToldParts_s>& told) {
    for (const auto& [sentence, parts] : told) {
        if (parts.empty()) continue;
        lines.push_back({std::string(tools::Trimmed(sentence)), parts});
        for (const int part : parts) lines.push_back({lineOf(part), {part}});
    }
}

}  // namespace

void qzLeaveToUser(const std::vector<qzToldParts_s>& toDecide, const std::vector<qzToldParts_s>& others) {
    std::vector<qzListLine_s> lines;
    add(lines, toDecide);
    if (!lines.empty()) {
        selt_unselect_all();
        for (const auto& [sentence, parts] : toDecide)
            for (const int id : parts) selt_select_object_by_text(std::to_string(id).c_str(), false);
        sel_notify_listeners();
        add(lines, others);
    }
    qzShowObjectsInListDialog("import_changes", "albl_Import_to_look_at", lines);
}
