// Loads, in the work plane's directions.

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "calvix/analysis.h"
#include "corpa/records/load.h"
#include "corpa/store/store.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "reports/content/objects/tpl_object.h"
#include "reports/inquiry/attribute_section.h"
#include "reports/inquiry/kind_reports.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// These numbers go to the unit functions as the quantity, in the same place as IO_LENGTH.
enum Quantity_e { Force = 100, ForcePerLength = 110, ForcePerArea = 120, Moment = 200, MomentPerLength = 205, Temperature = 300 };
// A force of 5 per millimetre becomes 5000 per metre, and 0.002 per square millimetre becomes 2000
// per square metre.
constexpr double perMetre = 1e3, perSquareMetre = 1e6;  // loads are stored per millimetre

std::string label(const char* key) { return diaGetLabelText(key); }

// Takes a global vector and turns it into the work plane's directions, so callers must not convert
// it beforehand. The unit stands once, in the label, and the numbers are padded on the left so
// that lines below each other align.
void addVector(io_inquire_lines_t& lines, const std::string& name, int quantity, const Vector_c& global) {
    const Vector_c v = geometry::DirectionToLocal(global);
    const auto text = [quantity](double value) { return io_pad_left(untFormatUnitValue(quantity, value, 0), quantity == Moment ? 8 : 9); };
    const char* const forces[] = {"Fx = ", " Fy = ", " Fz = "};
    const char* const moments[] = {"Mxx = ", " Myy = ", " Mzz = "};
    // Only Moment switches to the moment names. The moment per length doesn't come through here,
    // as it is written as a single number.
    const auto& names = quantity == Moment ? moments : forces;
    lines.push_back(io_inquire_pad_label(name + io_inquire_unit_suffix(quantity)) + names[0] + text(v.x) + names[1] + text(v.y) + names[2] +
                    text(v.z));
}

void addLength(io_inquire_lines_t& lines, const char* key, double value) {
    io_inquire_add_quantity_line(lines, key, IO_LENGTH, value, true);
}

// The resultant is asked for as content rather than summed up here. A component that can't be had
// counts as 0.
void addTotal(io_inquire_lines_t& lines, int id) {
    const auto part = [id](const char* name) { return tplTypedValueToDouble(tplAskContent("LOAD", id, name).value_or(0.0)); };
    addVector(lines, label("albl_Total"), Force, {part("RESULTANT_X"), part("RESULTANT_Y"), part("RESULTANT_Z")});
}

// The frame shared by the load reports: it reads the record, writes the heading, lets body add its
// own lines, and closes with the user attributes between empty lines. Without a record nothing is
// appended and body isn't called.
template <class Body>
void report(int id, const char* heading, io_inquire_lines_t& lines, Body body) {
    const db_load_s* stored = model::store::Db().Get<db_load_s>(id);
    if (!stored) return;
    const db_load_s load = *stored;
    lines.insert(lines.end(), {label(heading), ""});
    body(load);
    lines.emplace_back();
    io_inquire_add_user_attributes(id, lines, false);
    lines.emplace_back();
}

}  // namespace

void io_inquire_point_load(int id, io_inquire_lines_t& lines) {
    report(id, "albl_Point_load", lines, [&](const db_load_s& load) {
        addVector(lines, label("albl_Force"), Force, load.magnitudes[0]);
        // Moments are stored with millimetres as the arm, so they are divided: 5000 becomes 5. The
        // force is a plain one and needs no factor.
        addVector(lines, label("albl_Moment"), Moment, load.moment / perMetre);
    });
}

void io_inquire_line_load(int id, io_inquire_lines_t& lines) {
    report(id, "albl_Line_load", lines, [&](const db_load_s& load) {
        // Index 0 is the start and 1 the end. It picks distance, force and moment together, so the
        // two blocks don't mix their values.
        for (int end = 0; end < 2; ++end) {
            addLength(lines, end ? "albl_Distance_from_end" : "albl_Distance_from_start", load.distances[end]);
            addVector(lines, label("albl_Force"), ForcePerLength, load.magnitudes[end] * perMetre);
            // No factor is needed here: a moment in millimetres per millimetre is the same number
            // as one in metres per metre.
            io_inquire_add_quantity_line(lines, "albl_Distributed_moment", MomentPerLength, (end ? load.moment2 : load.moment).x, true);
            lines.emplace_back();
        }
        addTotal(lines, id);
    });
}

void io_inquire_area_load(int id, io_inquire_lines_t& lines) {
    report(id, "albl_Area_load", lines, [&](const db_load_s& load) {
        // The stored points count from 0 and the labels from 1, so magnitudes[3] is shown as point
        // 4.
        for (int point = 0; point < 4; ++point)
            addVector(lines, label("albl_Force_at_point") + ' ' + std::to_string(point + 1), ForcePerArea,
                      load.magnitudes[point] * perSquareMetre);
        addLength(lines, "albl_Distance_from_edges", load.distances[0]);
        lines.emplace_back();
        addTotal(lines, id);
    });
}

void io_inquire_uniform_load(int id, io_inquire_lines_t& lines) {
    report(id, "albl_Uniform_load", lines, [&](const db_load_s& load) {
        // One magnitude holds for the whole area, where the area load has four.
        addVector(lines, label("albl_Magnitude"), ForcePerArea, load.magnitudes[0] * perSquareMetre);
        addLength(lines, "albl_Distance_from_edges", load.distances[0]);
        lines.emplace_back();
        addTotal(lines, id);
    });
}

void io_inquire_temperature_load(int id, io_inquire_lines_t& lines) {
    report(id, "albl_Temperature_load", lines, [&](const db_load_s& load) {
        constexpr int wide = 52;
        // The last number is the index into temperatures. It doesn't follow the order of the rows:
        // the vertical difference is at 2 but shown before the horizontal one at 1. The fourth
        // value is a length, hence its own quantity.
        const std::tuple<const char*, int, int> rows[] = {{"albl_LoadMTemperatureChange", Temperature, 0},
                                                          {"albl_LoadMVerticalTemperatureDifference", Temperature, 2},
                                                          {"albl_LoadMHorizontalTemperatureDifference", Temperature, 1},
                                                          {"albl_LoadMElongationOrShrinkage", IO_LENGTH, 3}};
        for (const auto& [key, quantity, which] : rows)
            lines.push_back(io_inquire_pad_label(label(key) + io_inquire_unit_suffix(quantity), wide) +
                            untFormatUnitValue(quantity, load.temperatures[which], 1));
    });
}

// The parts are added to what is already selected; nothing is deselected here first.
void io_inquire_select_load_targets(int load) {
    for (const int part : analysis::Analysis_i::Get()->GetLoadParts(load))
        selt_select_object(SELT_ADD, part, 0, sel_get_object_select_type(part));
}
