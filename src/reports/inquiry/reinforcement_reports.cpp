// Bars, strands, meshes and splices.

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/rebar.h"
#include "corpa/store/store.h"
#include "dialogs/controls/unit_formatters.h"
#include "reports/content/objects/tpl_object.h"
#include "reports/inquiry/attribute_section.h"
#include "reports/inquiry/kind_reports.h"

namespace {

// Zero doubles as "no unit": addLine tests the quantity as a truth value, so asItIs leaves both
// label and value unformatted.
constexpr int asItIs = 0, force = 100;

// One row of a report: the key of its label, the template attribute that is asked for, and the
// quantity that formats it. Rows that leave out the quantity are printed as they come.
struct Line_s {
    const char *label, *attribute;
    int quantity = asItIs;
};

// Converts a text that holds several values, as bar spacings do, where a single number would not
// be enough. A null result from the formatter falls back to the unchanged list.
std::string inUnits(const std::string& list, int quantity) {  // "150 10*200"
    constexpr int toText = 1;
    const void* const text = untApplyListFormatter("", "", toText, list.c_str(), "QZ_MACRO", quantity);
    return text ? static_cast<const char*>(text) : list;
}

// Asks the template content for one attribute and always adds a line: without an answer the value
// stays empty, but the label and its unit remain. With a quantity, an answer held as alternative 2
// of the variant is formatted as a list and the others as one number. With asItIs the answer is
// just turned into text.
void addLine(const char* key, const char* contentType, int id, const char* attribute, int quantity, io_inquire_lines_t& lines) {
    const tplAnswer_t value = tplAskContent(contentType, id, attribute);
    std::string text = value ? tplTypedValueToString(*value) : "";
    if (value && quantity)
        text = value->index() == 2 ? inUnits(text, quantity) : untFormatUnitValue(quantity, tplTypedValueToDouble(*value), 1);
    const std::string label = diaGetLabelText(key);
    lines.push_back(io_inquire_pad_label(quantity ? label + io_inquire_unit_suffix(quantity) : label) + text);
}

void addLines(std::initializer_list<Line_s> rows, const char* contentType, int id, io_inquire_lines_t& lines) {
    for (const Line_s& row : rows) addLine(row.label, contentType, id, row.attribute, row.quantity, lines);
}

// Both labels are written even when the phase is not known, with empty values, so the layout of
// the report stays the same.
void addPhase(const char* numberKey, const char* nameKey, int phase, bool isKnown, io_inquire_lines_t& lines) {
    io_inquire_add_labelled_text(lines, numberKey, isKnown ? std::to_string(phase) : "");
    io_inquire_add_labelled_text(lines, nameKey, isKnown ? models().GetPhaseName(phase) : "");
}

// A part of 0 means the bar has no host; the id is then left blank and no phase is looked up. A
// host phase of 0 is also treated as unknown. The user attributes are those of the reinforcement
// itself, not of the host.
void addHost(const db_rebar_s& rebar, const char* contentType, io_inquire_lines_t& lines) {  // and the section of attributes
    lines.emplace_back();
    io_inquire_add_labelled_text(lines, "albl_Father_id", rebar.part ? std::to_string(rebar.part) : "");
    addLines({{"albl_Cast_unit_position", "CAST_UNIT_POS"}}, contentType, rebar.id, lines);
    const int phase = rebar.part ? models().GetPhaseOfObject(rebar.part) : 0;
    addPhase("albl_Cast_unit_phase_number", "albl_Cast_unit_phase_name", phase, phase != 0, lines);
    lines.emplace_back();
    io_inquire_add_user_attributes(rebar.id, lines, false);
}

// The phase here is read from the record and passed as known, so even a 0 is printed, unlike the
// host's phase in addHost.
void addClassPhaseAndName(const db_rebar_s& rebar, io_inquire_lines_t& lines) {
    io_inquire_add_labelled_text(lines, "albl_Class", std::to_string(rebar.group));
    addPhase("albl_Phase_number", "albl_Phase_name", rebar.phase, true, lines);
    io_inquire_add_labelled_text(lines, "albl_Name", rebar.name);
}

}  // namespace

// Reports a bar, a spiral or a strand, which share one record type. An id without such a record
// adds no lines. Most values are asked from the template content under the type name, while class,
// phase, name and pull force come straight from the record.
void io_inquire_rebar(int id, io_inquire_lines_t& lines) {
    constexpr int spiral = 5;
    const db_rebar_s* stored = model::store::Db().Get<db_rebar_s>(id);
    if (!stored) return;
    // The rest of the function reads this copy, so it does not depend on the store's pointer
    // staying valid through the calls below.
    const db_rebar_s rebar = *stored;
    // The strand test comes first: a strand whose form equals the spiral value is still reported
    // as a strand.
    const bool isStrand = rebar.kind == REBAR_STRAND, isSpiral = !isStrand && rebar.form == spiral;
    const char* type = isStrand ? "STRAND" : "REBAR";
    lines.insert(lines.end(), {diaGetLabelText(isSpiral ? "albl_Spiral_rebar" : "albl_Reinforcement_bar"), ""});
    addLines({{"albl_Position", "REBAR_POS"}, {"albl_Shape", "SHAPE"}}, type, id, lines);
    addLines({isSpiral ? Line_s{"albl_Number_of_rounds", "NUMBER_OF_ROUNDS"} : Line_s{"albl_Number_of_bars", "NUMBER"}}, type, id, lines);
    if (isSpiral) addLines({{"albl_Spiral_rise", "CC_MAX", IO_LENGTH}}, type, id, lines);
    addLines({{"albl_Grade", "GRADE"}, {"albl_Size", "SIZE"}}, type, id, lines);
    const tplAnswer_t rounds = isSpiral ? tplAskContent(type, id, "NUMBER_OF_ROUNDS") : tplAnswer_t();
    // Length and weight are divided by this. The lower limit of 1 keeps a spiral with 0 rounds
    // from dividing by zero, and bars and strands, which have no rounds answer, get 1 and keep
    // their full values. A spiral of 4 rounds and length 12000 shows 3000 per round.
    const double share = rounds ? std::max(tplTypedValueToDouble(*rounds), 1.0) : 1;  // of the one bar that a spiral is
    // A missing answer is shown as 0 here, whereas addLine leaves the value empty.
    const auto addShare = [&](const char* label, const char* attribute, int quantity) {
        const tplAnswer_t whole = tplAskContent(type, id, attribute);
        io_inquire_add_quantity_line(lines, label, quantity, whole ? tplTypedValueToDouble(*whole) / share : 0, true);
    };
    addShare(isSpiral ? "albl_Length_per_round" : "albl_Length", "LENGTH", IO_LENGTH);
    addShare(isSpiral ? "albl_Weight_per_round" : "albl_Weight", "WEIGHT", IO_WEIGHT);
    addClassPhaseAndName(rebar, lines);
    if (isStrand) {
        lines.emplace_back();
        constexpr double kilonewton = 1000;  // in which the record has it
        // The record's value is scaled up before formatting, so a tension of 150 is passed on as
        // 150000.
        io_inquire_add_quantity_line(lines, "albl_StrandPullForce", force, rebar.tension * kilonewton, true);
        addLines({{"albl_StrandNPattern", "STRAND_N_PATTERN"}, {"albl_StrandUnbondedStrands", "STRAND_UNBONDED"}}, type, id, lines);
    }
    addHost(rebar, type, lines);
}

// Uses the same record type as the bars, but asks for its attributes as "MESH". That name must
// also go to addHost, which uses it to look up the cast unit position.
void io_inquire_rebar_mesh(int id, io_inquire_lines_t& lines) {
    const db_rebar_s* stored = model::store::Db().Get<db_rebar_s>(id);
    if (!stored) return;
    const db_rebar_s mesh = *stored;
    lines.insert(lines.end(), {diaGetLabelText("albl_Reinforcement_mesh"), ""});
    // The diameters have no quantity and appear as the template gives them. The spacings have one,
    // so an answer in text form such as "150 10*200" goes through inUnits, while a plain number is
    // formatted as a single length.
    addLines({{"albl_Position", "MESH_POS"},
              {"albl_Grade", "GRADE"},
              {"albl_Catalog_Name", "CATALOG_NAME"},
              {"albl_LongitudinalDiameters", "CC_DIAMETER_LONG"},
              {"albl_CrossingDiameters", "CC_DIAMETER_CROSS"},
              {"albl_LongitudinalSpacings", "CC_LONG", IO_LENGTH},
              {"albl_CrossingSpacings", "CC_CROSS", IO_LENGTH},
              {"albl_Length", "LENGTH", IO_LENGTH},
              {"albl_Width", "WIDTH", IO_LENGTH},
              {"albl_Area", "AREA", IO_AREA},
              {"albl_Weight", "WEIGHT", IO_WEIGHT}},
             "MESH", id, lines);
    addClassPhaseAndName(mesh, lines);
    addHost(mesh, "MESH", lines);
}

// A splice has its own record, and its values are read from there without asking the template
// content. It gets no class, phase or host lines, only its own data and the user attributes.
void io_inquire_rebar_splice(int id, io_inquire_lines_t& lines) {
    const db_splice_s* stored = model::store::Db().Get<db_splice_s>(id);
    if (!stored) return;
    const db_splice_s splice = *stored;
    lines.insert(lines.end(), {diaGetLabelText("albl_Rebar_splice"), ""});
    io_inquire_add_labelled_text(lines, "albl_Rebar_splice_joint_type", std::to_string(splice.jointType));
    io_inquire_add_labelled_text(lines, "albl_Lap_length", untFormatUnitValue(IO_LENGTH, splice.lapLength, 1));
    io_inquire_add_labelled_text(lines, "albl_Bar_positions", std::to_string(splice.barPositions));
    lines.emplace_back();
    io_inquire_add_user_attributes(id, lines, false);
}
