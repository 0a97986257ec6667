// Bolts, holes and welds.

#include <cmath>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/inquire/content_value.h"
#include "corpa/records/connectors.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "reports/content/objects/tpl_bolt.h"
#include "reports/inquiry/kind_reports.h"
#include "reports/inquiry/number_format.h"

namespace {

// Any value but 0 means workshop. Bolts pass their assembly type and welds their shop field.
const char* siteOrWorkshop(int isWorkshop) { return diaGetLabelText(isWorkshop ? "albl_Workshop" : "albl_Site"); }

void addLength(io_inquire_lines_t& lines, const char* key, double value) {
    io_inquire_add_quantity_line(lines, key, IO_LENGTH, value, true);
}

// The first id is the one joined to and is written last. A single part 10 gives "10" without an
// arrow, and an empty list gives "0".
void addConnectedParts(const Ids_t& parts, io_inquire_lines_t& lines) {  // "11, 12 -> 10": the others, then the one that they are joined to
    std::string text;
    for (size_t i = 1; i < parts.size(); ++i) text += (i > 1 ? ", " : "") + std::to_string(parts[i]);
    if (!text.empty()) text += " -> ";
    lines.push_back(std::string(diaGetLabelText("albl_Connected_part_id_numbers_")) + ' ' + text +
                    std::to_string(parts.empty() ? 0 : parts[0]));
}

}  // namespace

// Reports bolts and bare holes alike. isHole picks the heading and the diameter, and drops the
// lines that need a real bolt: name, tolerance, extra length, assembly type and thread.
void io_inquire_bolt(int id, io_inquire_lines_t& lines) {
    const db_bolt_s* stored = model::store::Db().Get<db_bolt_s>(id);
    if (!stored) return;
    const db_bolt_s bolt = *stored;
    const bool isHole = tplGetBoltKind(id) == tplBoltKind_e::HolesOnly;
    // Content that the model can't give counts as 0.0, so its line still appears.
    const auto valueOf = [id](const char* name) { return model::GetContentValue("BOLT", id, name).value_or(0.0); };
    const auto add = [&](const char* key, const std::string& text) { io_inquire_add_labelled_text(lines, key, text); };

    lines.insert(lines.end(), {diaGetLabelText(isHole ? "albl_Hole" : "albl_Bolt"), ""});
    if (!isHole) add("albl_Name", tplTypedValueToString(valueOf("NAME")));
    // Whether the user works in fractions of an inch is read off the formatted size, by its
    // closing inch mark.
    const bool isInFractions = untFormatUnitValue(IO_LENGTH, bolt.size, 1).ends_with('"');
    // In that case a size of exactly 16 becomes "M16". A 5/8 inch bolt is 15.875 mm, not a whole
    // number, so it takes the other branch and is shown as a length.
    if (!isHole && isInFractions && bolt.size == std::round(bolt.size))  // 5/8" would be another bolt than M16
        add("albl_Diameter", "M" + std::to_string(std::lround(bolt.size)));
    else
        addLength(lines, "albl_Diameter", isHole ? bolt.hole : bolt.size);
    addLength(lines, "albl_Length", tplTypedValueToDouble(valueOf("LENGTH")));
    addLength(lines, "albl_Edge_distance", tplTypedValueToDouble(valueOf("EDGE_DISTANCE")));
    if (!isHole) {
        // The tolerance is the play between hole and bolt: a hole of 18 for a bolt of 16 gives 2.
        addLength(lines, "albl_Tolerance", bolt.hole - bolt.size);
        addLength(lines, "albl_Extralength", bolt.extraLength);
    }
    addLength(lines, "albl_Cut_length", bolt.cutLength);
    if (!isHole) add("albl_Assembly_type", siteOrWorkshop(bolt.assemblyType));
    add("albl_Bolt_structure", std::to_string(bolt.structure));
    if (!isHole) add("albl_Threadinmaterial", diaGetLabelText(bolt.threadIn ? "albl_Yes" : "albl_No"));
    // A slot of up to 0.01 in both directions counts as a round hole and gets no line. If one
    // direction is longer, both are written, so 10 and 0 appear side by side under one label with
    // the unit.
    if (std::abs(bolt.slotX) > 0.01 || std::abs(bolt.slotY) > 0.01)
        lines.push_back(io_inquire_pad_label(diaGetLabelText("albl_Long_hole") + io_inquire_unit_suffix(IO_LENGTH)) +
                        untFormatUnitValue(IO_LENGTH, bolt.slotX, 1) + ' ' + untFormatUnitValue(IO_LENGTH, bolt.slotY, 1));

    lines.insert(lines.end(), {"", diaGetLabelText("albl_Coordinates") + io_inquire_unit_suffix(IO_LENGTH)});
    // The numbers start at 1 and follow the order in which the model returns the positions.
    int number = 0;
    for (const model::BoltPlace_s& place : models().GetBoltPositions(id))
        io_inquire_add_coordinates_line(lines, std::to_string(++number), false, place.at, 0, false);
    lines.emplace_back();
    addConnectedParts(bolt.parts, lines);
}

// Sizes, pitches and flags come from the stored record, while the position and the seam lengths
// are asked for as content by name. An id without a record appends nothing.
void io_inquire_weld(int id, io_inquire_lines_t& lines) {
    const db_weld_s* stored = model::store::Db().Get<db_weld_s>(id);
    if (!stored) return;
    const db_weld_s weld = *stored;
    const std::string format = optOptions_c::Get().GetString("QZ_WELD_NUMBER_FORMAT");
    lines.insert(lines.end(), {std::string(diaGetLabelText("albl_Weld")) + " (" + diaGetLabelText("albl_Number_") + ' ' +
                                   io_inquire_format_number(format, weld.number) + ')',
                               ""});

    // Also reads the two seam lengths further down. A missing value counts as 0.
    const auto coordinate = [id](const char* name) {
        return tplTypedValueToDouble(model::GetContentValue("WELD", id, name).value_or(0.0));
    };
    const Vector_c centre{coordinate("WELD_POSITION_X"), coordinate("WELD_POSITION_Y"), coordinate("WELD_POSITION_Z")};
    const std::vector<Vector_c> line = models().GetReferenceLine(id);
    const auto addPoint = [&](const char* key, const Vector_c& p) {
        io_inquire_add_coordinates_line(lines, diaGetLabelText(key), true, p, IO_LABEL_WIDTH, false);
    };
    addPoint("albl_Position", geometry::ToLocal(centre));
    // With fewer than two points in the reference line, a zero vector keeps the line in place.
    addPoint("albl_Up_direction", line.size() > 1 ? line[1] - line[0] : Vector_c{});
    io_inquire_add_labelled_text(lines, "albl_Weld_type", siteOrWorkshop(weld.shop));
    io_inquire_add_labelled_text(lines, "albl_Edge_Around", diaGetLabelText(weld.around ? "albl_Around" : "albl_Edge"));
    // Index 0 is the marked edge and index 1 the counter edge. The same index picks the seam in
    // the record and the name of its length, so the two must stay in step.
    for (const auto& [heading, seam] : {std::pair("albl_Marked_edge", 0), {"albl_Counter_edge", 1}}) {
        lines.insert(lines.end(), {"", diaGetLabelText(heading)});
        addLength(lines, "albl_Size", weld.seams[seam].size);
        addLength(lines, "albl_Length", coordinate(seam ? "WELD_LENGTH2" : "WELD_LENGTH1"));
        addLength(lines, "albl_Period", weld.seams[seam].pitch);
    }
    lines.emplace_back();
    // The main part goes first because addConnectedParts puts the first id behind the arrow: main
    // 10 and secondary 11 read "11 -> 10".
    addConnectedParts({weld.main, weld.secondary}, lines);
}
