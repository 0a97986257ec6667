/*
 * Counts the parts of the open model by kind and writes one line of text for each kind.
 */
#include "shell/startup/appl_model_summary.h"

#include <map>

#include "corpa/model/model.h"
#include "corpa/records/crud.h"
#include "fundora/directory.h"
#include "fundora/text.h"

std::string applGetModelSummary() {
    model::Model_i& models = *model::Model_i::Get();
    if (!models.IsModelOpen()) return {};
    std::map<std::string, int> pieces;
    for (auto part = productmodel::Structural().Each<db_part_s>(); part; ++part) {
        if (part->type != DB_PART) continue;  // the others belong to one
        model::Position_s position;
        const bool isNumbered = models.IsNumbered(part->id) && models.GetPosition(part->id, position);
        // The whole formatted line is the key: pieces alike in everything it shows are counted
        // together, and the map sorts them by name first. Lengths are rounded, so 5999.6 and
        // 6000.2 mm both count as 6000.
        ++pieces[tools::FormatText("%-12s %-12s %-10s %8.0f mm  %s", part->name.c_str(), part->profile.c_str(), part->material.c_str(),
                                   models.GetLength(part->id), isNumbered ? position.text.c_str() : "not numbered")];
    }
    std::string summary = tool_get_dir_from_filename(db_get_full_modelname()) + '\n';
    for (const auto& [part, count] : pieces) summary += tools::FormatText("%4d x ", count) + part + '\n';
    if (pieces.empty()) summary += "   no parts\n";
    return summary;
}
