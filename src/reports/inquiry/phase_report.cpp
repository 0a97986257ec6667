/*
 * Lists the phases of the model with their attributes and the number of objects of each type. The
 * attribute fields are fetched once and serve both the phase query and the labels, so value i of a
 * phase belongs to field i. Objects are counted in one pass before any phase is written, and each
 * phase then looks up its own number.
 */
#include <algorithm>
#include <cstdlib>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "corpa/records/crud.h"
#include "dialogs/model/phase_table.h"
#include "reports/inquiry/inquiry_dialog.h"
#include "reports/inquiry/totals.h"

namespace {

constexpr int ruleWidth = 63;

std::map<int, io_inquire_object_counts_t> countByPhase() {
    std::map<int, io_inquire_object_counts_t> counts;
    for (const auto& [type, count] : io_inquire_count_model_objects()) {
        // Types without objects are skipped before their ids are asked for. Assemblies are counted
        // whatever KindHasPhase says.
        if (!count || !(models().KindHasPhase(type) || type == DB_ASSEMBLY)) continue;
        for (const int id : productmodel::Structural().ObjectIds(type)) ++counts[models().GetPhaseOfObject(id)][type];
    }
    return counts;
}

void addAttributes(const model::Phase_s& phase, const std::vector<diaPhaseAttribute_s>& attributes, io_inquire_lines_t& lines) {
    io_inquire_add_labelled_text(lines, "albl_Name", phase.name.empty() ? " " : phase.name);
    // Runs from the last attribute to the first. Testing before decrementing keeps the unsigned
    // index from wrapping: with 3 fields it takes 2, 1, 0. The shorter list sets the limit.
    for (size_t i = std::min(attributes.size(), phase.attributes.size()); i-- > 0;) {
        const auto& [stored, label, unitKind] = attributes[i];
        // Values are stored as text, so a quantity is parsed before it is formatted in its unit.
        // An empty one stays empty instead of turning into 0.
        const bool isQuantity = unitKind >= 1 && !phase.attributes[i].empty();
        lines.push_back(io_inquire_pad_label(msgGetTextOrDefault("j_d", label, label) + io_inquire_unit_suffix(unitKind)) +
                        (isQuantity ? untFormatUnitValue(unitKind, std::atof(phase.attributes[i].c_str()), 1) : phase.attributes[i]));
    }
}

}  // namespace

int io_display_inquire_phases_dialog() {
    const std::vector<diaPhaseAttribute_s> attributes = diaGetPhaseAttributeFields();
    std::vector<model::AttributeField_s> fields;
    for (const diaPhaseAttribute_s& attribute : attributes) fields.push_back(attribute.stored);
    const std::vector<model::Phase_s> phases = models().CreatePhaseHandler()->All(fields);
    if (phases.empty()) return 1;

    std::map<int, io_inquire_object_counts_t> counts = countByPhase();
    io_inquire_lines_t lines{""};
    io_inquire_add_labelled_text(lines, "albl_Number_of_phases", std::to_string(phases.size()));
    for (const model::Phase_s& phase : phases) {
        lines.insert(lines.end(), {"", io_inquire_rule('=', ruleWidth)});
        io_inquire_add_labelled_text(lines, "albl_Phase", std::to_string(phase.number));
        lines.push_back(io_inquire_rule('-', ruleWidth));
        addAttributes(phase, attributes, lines);
        lines.push_back(io_inquire_rule('-', ruleWidth));
        // For a phase without objects, operator[] creates empty counts, so the phase is still
        // listed.
        io_inquire_add_object_counts(lines, counts[phase.number]);
        lines.push_back(io_inquire_rule('=', ruleWidth));
    }
    io_show_inquire_dialog(IO_INQUIRE_PHASES, lines);
    return 1;
}
