/*
 * Translates between the bolt dialog's values and the record of a bolt group, in both directions.
 * Values have toggles, and those switched off leave the group as it is. A group keeps its
 * distances as typed text and also the positions made from them; when the two no longer agree, the
 * text is derived from the positions, with an offset that is added to the place shown. Sizes pass
 * through text in the user's units and are matched to the catalogue on the way back. Errors are
 * returned as message keys, null meaning none.
 */
#include "dialogs/parts/bolt_attributes.h"

#include <algorithm>
#include <cmath>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/tools/tool_dstring.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/co_bolt.h"
#include "fundora/conversion.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "indexa/bolts.h"

namespace {

using namespace model::objects;

catalogs::BoltCatalog_i& catalog() { return *catalogs::BoltCatalog_i::Get(); }

// --- Where the bolts of a group stand

struct Pattern_s {
    // The code for the kind of group, which decides how the two texts are read: as lists, as gaps
    // between lines or as a circle.
    int shape = 0;
    std::string x, y;
    double offset[2] = {};  // of the bolts from the places that the texts give
};

Pattern_s patternOf(const db_bolt_s& bolt) {  // as it was typed, unless single bolts were moved or deleted since
    Pattern_s pattern{bolt.shape, bolt.distX, bolt.distY};
    // The typed text holds if it still yields the stored positions, or if none are stored.
    // Otherwise all parts of the pattern are replaced by a description of the positions, which may
    // need an offset.
    if (!bolt.positions.empty() && bolt.positions != models().MakeBoltPositions(pattern.x, pattern.y, pattern.shape))
        models().DescribeBoltPositions(bolt.positions, pattern.x, pattern.y, pattern.shape, pattern.offset);
    return pattern;
}

db_place_s movedBy(db_place_s place, const double offset[2], double sign = 1) {
    place.d1[0] += sign * offset[0];
    // The second part follows the rotation: 0 adds it to the plane offset, 1 to the depth offset,
    // 2 and 3 subtract it from these. With rotation 2 and an offset of 10 and 5, d1[0] grows by 10
    // and planeOffset falls by 5. Sign -1 undoes this, provided the rotation is the same.
    if (place.rotation >= 0 && place.rotation <= 3)
        (place.rotation % 2 ? place.depthOffset : place.planeOffset) += sign * (place.rotation < 2 ? offset[1] : -offset[1]);
    return place;
}

std::string fitted(const std::string& list) {  // the whole distances that a field has room for
    constexpr size_t room = sizeof dia_screw_attr_t::sp_distx - 1;
    // Cuts at the last blank that fits, so no number is split. With room for 9, "100 200 300"
    // becomes "100 200". Without a blank it is cut at the room itself.
    return list.size() <= room ? list : list.substr(0, std::min(list.rfind(' ', room), room));
}

const char* checkPattern(const Pattern_s& pattern) {
    std::vector<double> x, y;
    if (!models().ParseList(pattern.y, y)) return "screw_err_disty";
    if (!models().ParseList(pattern.x, x)) return "screw_err_distx";
    // Gaps lie between lines, so two of them make three lines: "100 100". A leading 0 stands for
    // the first line itself, so "0 100 100" makes three as well. No gaps make one line.
    const auto lines = [](const std::vector<double>& gaps) { return double(gaps.size()) + (gaps.empty() || std::abs(gaps[0]) >= 0.001); };
    // The count is a double because a circle's number is typed freely and might not fit an
    // integer. An unknown shape keeps the 1 and goes on to the last test.
    double count = 1;
    switch (pattern.shape) {
        case BOLTS_LISTED: count = double(std::max({x.size(), y.size(), size_t(1)})); break;
        case BOLTS_IN_ARRAY: count = lines(x) * lines(y); break;
        // In a circle the first x value is the number of bolts, without its fraction or sign: 6.9
        // gives 6.
        case BOLTS_IN_CIRCLE: count = x.empty() ? 0 : std::trunc(std::abs(x[0])); break;
        default: msgShowNumbered(msgUnknownBoltGroup, msgPromptAndBell);
    }
    // Tested before the positions are made, so that an enormous group is turned down without
    // building it.
    if (count > MostBolts || count < 1) return count < 1 ? "screw_err_noscrew" : "screw_err_maxscrew";
    return models().MakeBoltPositions(pattern.x, pattern.y, pattern.shape).empty() ? "screw_err_far" : nullptr;
}

// --- From the dialog to a group

void setProperties(const dia_screw_attr_t& values, db_bolt_s& bolt) {
    if (values.sp_longholex_enable) bolt.slotX = values.sp_longholex;
    if (values.sp_longholey_enable) bolt.slotY = values.sp_longholey;
    // Both lengths are set alike, and dia_screw_bolt_to_attr shows the greater of them.
    if (values.sp_perflen_enable) bolt.perfLength = bolt.cutLength = values.sp_perflen;
    if (values.sp_extralen_enable) bolt.extraLength = values.sp_extralen;
    if (values.sp_assemblytype_enable) bolt.assemblyType = values.sp_assemblytype;
    if (values.sp_thread_in_enable) bolt.threadIn = values.sp_thread_in;
    if (values.LongHoleDirectionEnable) bolt.slotDirection = values.LongHoleDirection;
    if (values.LongHoleTypeEnable) bolt.slotType = values.LongHoleType;
    if (values.sp_connect_assemblies_enable) bolt.connectAssemblies = values.sp_connect_assemblies;
    // One toggle governs the parts of the bolt and their slotted holes together, so all that
    // follows depends on it.
    if (!values.sp_bolt_structure_enable) return;
    bolt.structure = coBolt_c::GetBoltStructureFromParameters(values.sp_bolt, values.sp_wash1, values.sp_wash2, values.sp_wash3,
                                                              values.sp_nut1, values.sp_nut2);
    // The dialog knows five slot flags. Whatever else the number holds is kept: were the five
    // together 31, slots of 37 would keep 32.
    const int beyondFifthPart = bolt.slots & ~coBolt_c::CalculateUnifiedLongHolesValue(1, 1, 1, 1, 1);
    bolt.slots = beyondFifthPart | coBolt_c::CalculateUnifiedLongHolesValue(values.sp_longhole1, values.sp_longhole2, values.sp_longhole3,
                                                                            values.sp_longhole4, values.sp_longhole5);
}

void setSizes(const dia_screw_attr_t& values, db_bolt_s& bolt) {
    // Taken before the size changes, so that the clearance is kept: size 20 with hole 22 becomes
    // 24 with 26.
    const double tolerance = values.sp_tolerance_enable ? values.sp_tolerance : bolt.hole - bolt.size;
    if (values.sp_standard_enable) bolt.standard = std::string(values.sp_standard).substr(0, 31);
    // The standard is set by now, and its sizes are the ones searched. A text that still matches
    // the present size is not read, as it may be rounded: 15.875 would come back from two
    // decimals.
    if (values.sp_size_enable && dia_screw_format_size(bolt.size) != values.sp_size)
        bolt.size = dia_screw_read_size(bolt.standard, values.sp_size);
    // Rounding in the sum must not pass for a change, since dia_screw_attr_to_bolt compares the
    // holes exactly.
    if (std::abs(bolt.size + tolerance - bolt.hole) > 1e-9) bolt.hole = bolt.size + tolerance;
    // A stud keeps its length in extraLength. This therefore has to follow setProperties, which
    // writes the ordinary extra length there. The standard shown and the group's own may differ
    // when the toggle is off, so both must be studs.
    if (values.StudLengthEnable && catalog().IsStudStandard(values.sp_standard) && catalog().IsStudStandard(bolt.standard))
        bolt.extraLength = dia_screw_read_value(catalog().GetLengths(bolt.standard, bolt.size), values.aStudLength);
}

void setPlace(const dia_screw_attr_t& values, db_place_s& place) {
    if (values.sp_dx1_enable) place.d1[0] = values.sp_dx1;
    if (values.sp_dy1_enable) place.d1[1] = values.sp_dy1;
    if (values.sp_dz1_enable) place.d1[2] = values.sp_dz1;
    if (values.sp_dx2_enable) place.d2[0] = values.sp_dx2;
    if (values.sp_dy2_enable) place.d2[1] = values.sp_dy2;
    if (values.sp_dz2_enable) place.d2[2] = values.sp_dz2;
    // A position and its offset share a toggle, so neither is applied without the other.
    if (values.sp_pos_plane_enable) {
        place.plane = values.sp_pos_plane;
        place.planeOffset = values.sp_value_pos_plane;
    }
    if (values.sp_rotation_enable) {
        place.rotation = values.sp_rotation;
        place.rotationOffset = values.sp_value_rotation;
    }
    if (values.sp_pos_depth_enable) {
        place.depth = values.sp_pos_depth;
        place.depthOffset = values.sp_value_pos_depth;
    }
}

void takeFirstOfCatalog(dia_screw_attr_t& values) {
    for (const std::string& standard : catalog().GetStandards(0)) {
        const std::vector<double> sizes = catalog().GetSizes(standard);
        // A standard without sizes can't make a bolt. If no standard has any, the values stay as
        // they are.
        if (sizes.empty()) continue;
        tools::CopyUtf8(values.sp_standard, standard);
        tools::CopyUtf8(values.sp_size, dia_screw_format_size(sizes.front()));
        return;
    }
}

}  // namespace

dia_screw_attr_t& dia_screw_get_attr() {
    // One set for the whole program, handed out by reference: changes by a caller last until the
    // next one.
    static dia_screw_attr_t values;
    return values;
}

gr_resource_t diaBoltDialogLayout() {
    static constexpr gr_resource_field_t fields[] = {
#define VALUE(member, field) GR_FIELD(dia_screw_attr_t, member),
#define TOGGLE VALUE
#include "dialogs/parts/bolt_attr_fields.inc"
#undef VALUE
#undef TOGGLE
    };
    return {"dia_screw_attr_t", fields};
}

void dia_screw_set_all_enables(dia_screw_attr_t& values, int value) {
// Values expand to nothing here, so just the toggles are set and the contents stay.
#define VALUE(member, field)
#define TOGGLE(member, field) values.member = value;
#include "dialogs/parts/bolt_attr_fields.inc"
#undef VALUE
#undef TOGGLE
}

std::string dia_screw_format_value(double value) {
    if (!conversion::get_use_imperial_units_input()) return tool_ftoa_trimmed(0, 2, value);
    return conversion::create_value_text(1, value, conversion::get_max_fractions(), true);
}

std::string dia_screw_format_size(double size) {
    constexpr double sixteenth = 25.4 / 16;
    // Imperial sizes are multiples of 1/16", that is 1.5875 mm. 19.05 is twelve of them and shown
    // in inches, 20 is 0.6375 off and becomes "M20". The limit is narrow on purpose of such sizes
    // as 27, which lies just 0.0125 from 17/16".
    const bool isMetric = std::abs(std::remainder(size, sixteenth)) > 0.01;
    return isMetric && conversion::get_use_imperial_units_input() ? std::string("M") + tool_ftoa_trimmed(0, 2, size)
                                                                  : dia_screw_format_value(size);
}

double dia_screw_read_value(const std::vector<double>& offered, const std::string& text) {
    // The M marks a metric size; the rest is read like any other text.
    if (text.starts_with('M')) return dia_screw_read_value(offered, text.substr(1));
    constexpr double halfSixteenth = 25.4 / 32;
    const bool isInches = text.find_first_of("'\"") != text.npos;
    // The inch signs decide, not the units in force, so a text written under other units is still
    // understood. Text that is no number gives 0.
    const double read = isInches ? conversion::convert_input_length_value(text) : tools::ReadNumber(text).value_or(0);
    const auto distance = [read](double value) { return std::abs(value - read); };
    const auto nearest = std::ranges::min_element(offered, {}, distance);
    // Snaps to the nearest value offered, as the text may be rounded. Inches may be half a
    // sixteenth off, other texts half of the second decimal: "15.88" finds 15.875, which the added
    // 1e-6 keeps from failing on rounding. With nothing near enough, or nothing offered, the
    // number counts as read.
    return nearest != offered.end() && distance(*nearest) <= (isInches ? halfSixteenth : 0.005) + 1e-6 ? *nearest : read;
}
double dia_screw_read_size(const std::string& standard, const char* text) {
    return dia_screw_read_value(catalog().GetSizes(standard), text);
}

void dia_screw_take_units(dia_screw_attr_t& values) {
    // Rewrites size and stud length in the units of now: "20" becomes "M20" under imperial input.
    // The size is read first because the lengths offered depend on it. A text that gives no
    // positive number is left alone.
    const double size = dia_screw_read_size(values.sp_standard, values.sp_size);
    const double length = dia_screw_read_value(catalog().GetLengths(values.sp_standard, size), values.aStudLength);
    if (size > 0) tools::CopyUtf8(values.sp_size, dia_screw_format_size(size));
    if (length > 0) tools::CopyUtf8(values.aStudLength, dia_screw_format_value(length));
}

bool dia_screw_has_size(const std::string& standard, double size) {
    return std::ranges::any_of(catalog().GetSizes(standard), [=](double known) { return std::abs(known - size) < 0.0001; });
}

const char* dia_screw_check_attr(const dia_screw_attr_t& values) {
    const double size = dia_screw_read_size(values.sp_standard, values.sp_size);
    // Size and tolerance make the hole: 20 with -20 leaves none. A size that can't be read is not
    // judged here.
    if (size > 0 && size + values.sp_tolerance <= 0) return "screw_err_hole";
    return checkPattern({values.sp_rastertype, values.sp_distx, values.sp_disty});
}

void dia_screw_new_bolt_record(db_bolt_s& bolt) {
    dia_screw_attr_t& applied = dia_screw_get_attr();
    // Replaces standard and size in the applied values themselves, so the next bolt starts from
    // them, too.
    if (!dia_screw_has_size(applied.sp_standard, dia_screw_read_size(applied.sp_standard, applied.sp_size))) takeFirstOfCatalog(applied);
    // A copy, because all toggles go on for a new bolt and the dialog's own are to stay.
    dia_screw_attr_t values = applied;
    dia_screw_set_all_enables(values, 1);
    // Positions stay empty, which patternOf takes as typed text that still holds.
    bolt = {};
    setProperties(values, bolt);
    setSizes(values, bolt);
    setPlace(values, bolt.place);
    bolt.group = values.sp_group;
    bolt.shape = values.sp_rastertype;
    bolt.distX = values.sp_distx;
    bolt.distY = values.sp_disty;
}

void dia_screw_bolt_to_attr(const db_bolt_s& bolt, dia_screw_attr_t& values) {
    values.sp_assemblytype = bolt.assemblyType;
    values.sp_thread_in = bolt.threadIn;
    values.sp_connect_assemblies = bolt.connectAssemblies;
    values.LongHoleDirection = bolt.slotDirection;
    values.LongHoleType = bolt.slotType;
    values.sp_longholex = bolt.slotX;
    values.sp_longholey = bolt.slotY;
    values.sp_perflen = std::max(bolt.perfLength, bolt.cutLength);  // connections have set only one of them
    const bool isStud = catalog().IsStudStandard(bolt.standard);
    values.sp_extralen = isStud ? 0 : bolt.extraLength;  // which is the whole length of a stud
    values.sp_tolerance = bolt.hole - bolt.size;
    coBolt_c::GetSeparateLongHoles(bolt.slots, values.sp_longhole1, values.sp_longhole2, values.sp_longhole3, values.sp_longhole4,
                                   values.sp_longhole5);
    coBolt_c::GetValuesFromBoltStructure(bolt.structure, values.sp_bolt, values.sp_wash1, values.sp_wash2, values.sp_wash3, values.sp_nut1,
                                         values.sp_nut2);
    tools::CopyUtf8(values.sp_standard, bolt.standard);
    tools::CopyUtf8(values.sp_size, dia_screw_format_size(bolt.size));
    // A stud without a length of its own in extraLength shows the bolt's length.
    if (isStud) tools::CopyUtf8(values.aStudLength, dia_screw_format_value(bolt.extraLength > 0 ? bolt.extraLength : bolt.length));

    const Pattern_s pattern = patternOf(bolt);
    values.sp_rastertype = pattern.shape;
    tools::CopyUtf8(values.sp_distx, fitted(pattern.x));
    tools::CopyUtf8(values.sp_disty, fitted(pattern.y));
    // A shortened text must not replace the longer one in the group, so its toggle goes off.
    // Nothing here turns it on again.
    if (values.sp_distx != pattern.x) values.sp_distx_enable = 0;
    if (values.sp_disty != pattern.y) values.sp_disty_enable = 0;
    if (values.sp_distx != pattern.x || values.sp_disty != pattern.y) logPrintf(1, "Error: Too long bolt definition.\n");

    // The texts describe the pattern without the offset, so the place shown has to include it for
    // the bolts to stand where they are.
    const db_place_s place = movedBy(bolt.place, pattern.offset);
    values.sp_dx1 = place.d1[0];
    values.sp_dy1 = place.d1[1];
    values.sp_dz1 = place.d1[2];
    values.sp_dx2 = place.d2[0];
    values.sp_dy2 = place.d2[1];
    values.sp_dz2 = place.d2[2];
    values.sp_pos_plane = place.plane;
    values.sp_value_pos_plane = place.planeOffset;
    values.sp_rotation = place.rotation;
    values.sp_value_rotation = place.rotationOffset;
    values.sp_pos_depth = place.depth;
    values.sp_value_pos_depth = place.depthOffset;
}

const char* dia_screw_attr_to_bolt(const dia_screw_attr_t& values, db_bolt_s& bolt) {
    // Changes are made on a copy, so the group is untouched when an error is returned.
    db_bolt_s changed = bolt;
    setProperties(values, changed);
    setSizes(values, changed);
    // Asked just when size or standard changed: a group whose size the catalogue lacks can still
    // be edited otherwise.
    if ((changed.size != bolt.size || changed.standard != bolt.standard) && !dia_screw_has_size(changed.standard, changed.size))
        return "screw_err_size";
    if (changed.hole != bolt.hole && changed.hole <= 0) return "screw_err_hole";

    const Pattern_s before = patternOf(bolt);
    Pattern_s pattern = before;
    if (values.sp_group_enable) pattern.shape = values.sp_rastertype;
    // Compared with the shortened text, as the dialog shows it: a long list that nobody touched
    // stays whole.
    if (values.sp_distx_enable && values.sp_distx != fitted(before.x)) pattern.x = values.sp_distx;
    if (values.sp_disty_enable && values.sp_disty != fitted(before.y)) pattern.y = values.sp_disty;

    changed.place = movedBy(bolt.place, before.offset);  // as the dialog shows it
    setPlace(values, changed.place);
    if (pattern.shape == before.shape && pattern.x == before.x && pattern.y == before.y) {
        // The stored positions still contain the offset, so it is taken out of the place again.
        // With an offset of 10, d1[0] of 100 is shown as 110; typing 120 stores 110.
        changed.place = movedBy(changed.place, before.offset, -1);
    } else {
        // New positions are made from the texts alone, so here the offset stays in the place. A
        // pattern that didn't change is not checked.
        if (const char* error = checkPattern(pattern)) return error;
        changed.shape = pattern.shape;
        changed.distX = pattern.x;
        changed.distY = pattern.y;
        changed.positions = models().MakeBoltPositions(pattern.x, pattern.y, pattern.shape);
    }
    bolt = std::move(changed);
    return nullptr;
}
