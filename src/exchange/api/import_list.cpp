#include "exchange/api/import_list.h"

#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/tools/dstring.h"
#include "corpa/inquire/figures.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fundora/text.h"
#include "model/components/selected_parts.h"
#include "view/selection/selection_table.h"

namespace {

std::string placeOf(int part) {  // ", IPE400, 1-2/A/+5500"
    const auto* const record = model::store::Db().Get<db_part_s>(part);
    geometry::Extrema_c box;
    const std::string place = models().GetExtrema(part, 3, box) ? model::inquire::PositionCode(box, true) : "";
    return (record ? ", " + record->profile : "") + (place.empty() ? "" : ", " + place);
}

void add(std::vector<qzListLine_s>& lines, const std::vector<qzToldParts_s>& told) {
    for (const auto& [sentence, parts] : told) {
        if (sentence.empty()) continue;
        lines.push_back({std::string(tools::Trimmed(sentence)), parts});
        for (const int part : parts) lines.push_back({"    " + jointNamesOf({part}) + placeOf(part), {part}});
    }
}

}  // namespace

std::string qzNameAndPlace(int part) {
    const auto* const record = model::store::Db().Get<db_part_s>(part);
    std::string text = (record ? record->name : "") + placeOf(part);
    StdStringReplaceAll(text, ", ", " ");
    return text;
}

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
