/*
 * Reads lines of a dialog description that stand for several fields and adds those fields to the
 * current page. A reader takes its tokens and gives up with false when one is missing; pictures go
 * to the caller's list. For the table of parts, a line is gathered into a row before its first
 * field is made, and the shared row counter moves once the line has proved complete. A setter
 * called after a field is made means that field, so the order of calls matters.
 */
#include "components/inp/field_groups.h"

#include <algorithm>
#include <array>
#include <cctype>

#include "components/inp/fields.h"
#include "components/inp/tokens.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/unit_kinds.h"

namespace {

using enum InpMissing_e;

// Equal to the default height of a field, so rows touch without a gap. Row 0 holds the column
// labels; row 3 begins at y 72.
constexpr int rowHeight = 24;

bool addSmallDistance(const std::string& name, int x, int y) { return inp_add_distance(name, {x, y, 60}, {name + "_enable"}); }

// The callers choose which name stands where: read_long_hole_with_option passes the two the other
// way round from the other readers.
void addHoleSizes(const char* lower, const char* upper, int x, int y) {
    addSmallDistance(lower, x + 125, y + 70);
    addSmallDistance(upper, x + 35, y + 25);
}

void addEffectLabel(const std::string& name, int x, int y) {
    inp_add_field(OD_LABEL_3, OD_UNIT_NOTHING, name, {x, y, 100}, {}, {"jd_bolt_Effect_in_modify", 50});
}

// --- The table of parts

struct Row_s {
    // An empty name means that the row has no such field; its column then stays blank.
    std::string label, numbering, material, secondNumbering, name;
    int number = 0;
};

// The word stays as it was on failure. The plain reference lets read_part_row use this as a
// predicate that fills an array and stops at the first missing item.
bool read_word_and_comma(std::string& word) {
    InpToken_s token;
    if (!inp_read_item(token, Comma)) return false;
    word = token.text;
    return true;
}

// numbering, material [, second numbering [, name] [, row]]
bool read_prefix_fields(Row_s& row, InpPartRows_s& rows) {
    // The first character of the fourth item tells a name from a row number, so a name cannot
    // begin with a digit. With two rows taken, "a, m)" gets row 3, "a, m, b, 7)" gets row 7 and no
    // name, and "a, m, b, n, 7)" gets both.
    InpToken_s token;
    row.number = rows.taken + 1;
    if (!read_word_and_comma(row.numbering) || !inp_read_token(token)) return false;
    row.material = token.text;
    if (token.delimiter != ')') {
        if (!inp_expect(token, Comma) || !inp_read_token(token)) return false;
        row.secondNumbering = token.text;
    }
    if (token.delimiter == ',') {
        if (!inp_read_token(token)) return false;
        // The cast is needed because isdigit is undefined for negative characters. An empty item
        // yields the terminating zero and so counts as a name, which leaves the name empty.
        const bool isNumber = std::isdigit(static_cast<unsigned char>(token.text[0]));
        if (!isNumber) row.name = token.text;
        const bool hasNumber = isNumber || token.delimiter == ',';
        if (hasNumber && !isNumber && !inp_read_token(token)) return false;
        if (hasNumber) row.number = token.Place();
    }
    // Checked before the counter changes, so that a line without its bracket takes no row.
    if (!inp_expect(token, BracketAfter)) return false;
    rows.last = row.number;
    // A second numbering fills the row below too, so the line counts twice. The count ignores
    // explicit numbers: after a first line of one row that is placed in row 5, a line without a
    // number goes to row 2.
    rows.taken += row.secondNumbering.empty() ? 1 : 2;
    return true;
}

void addText(int unitKind, const std::string& name, InpPlace_s place, const InpBox_s& box, const InpLabel_s& label) {
    inp_add_field(OD_STRING, unitKind, name, place, box, label);
    od_set_attribute_formatter_by_unit_kind(OD_STRING, unitKind);
    // The button begins where the field ends. The field is current again afterwards, which
    // read_profile_row needs for its text length.
    if (od_unit_kind_has_browse_button(unitKind)) inp_add_select_button(unitKind, name, place.x + place.width, place.y);
}

// Prefix and start number share one check box, which the prefix owns. The start number begins
// empty.
void addNumbering(const std::string& name, int y, const InpLabel_s& label) {
    addText(OD_UNIT_TEXT, "prefix_" + name, {398, y, 40}, {name + "_en"}, label);
    inp_add_field(OD_INTEGER, OD_UNIT_NUMBER, "startno_" + name, {439, y, 50}, {name + "_en", false});
    od_set_attribute_formatter_by_unit_kind(OD_INTEGER, OD_UNIT_NUMBER);
    od_set_attribute_value(OD_UNSET_INTEGER);
}

// Emptying the label in the row is what keeps later fields from repeating it; they get an empty
// key and width 0.
InpLabel_s takeLabel(Row_s& row, int width) {  // the first field of a row has it
    std::string label = std::exchange(row.label, {});
    return {label, label.empty() ? 0 : width};
}

void addRestOfRow(Row_s& row) {
    const int y = rowHeight * row.number;
    // Goes from left to right, so that the label lands on the leftmost field if no dimension or
    // profile has taken it. The second numbering stands one row lower and gets none.
    if (!row.numbering.empty()) addNumbering(row.numbering, y, takeLabel(row, 354));
    if (!row.material.empty()) addText(OD_UNIT_MATERIAL, row.material, {524, y, 100}, {row.material + "_en"}, takeLabel(row, 490));
    if (!row.secondNumbering.empty()) addNumbering(row.secondNumbering, y + rowHeight, {});
    if (!row.name.empty()) addText(OD_UNIT_TEXT, row.name, {683, y, 120}, {row.name + "_en"}, takeLabel(row, 630));
}

void addColumnLabels(const std::string& suffix, int y, int height, int materialX) {
    // The suffix keeps the names of different tabs apart, as a taken name makes no field.
    // Thickness, width and height at 200, 256 and 312 lie over the dimension columns of
    // read_part_row, which begin at 166, 222 and 278.
    inp_add_label("partname_lb" + suffix, "jd_Name", {683, y, 64, height}, 100);
    inp_add_label("material_lb" + suffix, "jd_Material", {materialX, y, 64, height}, 100);
    inp_add_label("pos_no_lb" + suffix, "jd_Pos_no", {398, y, 64, height}, 100);
    inp_add_label("hh_lb" + suffix, "jd_Height", {312, y, 24, height}, 20);
    inp_add_label("bb_lb" + suffix, "jd_Width", {256, y, 24, height}, 20);
    inp_add_label("tt_lb" + suffix, "jd_Thickness", {200, y, 24, height}, 20);
}

}  // namespace

bool read_slotted_hole(std::vector<InpPicture_s>& pictures) {
    int x = 0, y = 0;
    if (!read_position_pair(x, y)) return false;
    pictures.push_back({"jnt_bpic_long_holes3.xbm", x, y, 160, 110});
    addHoleSizes("longholey", "longholex", x, y);
    // The menus get empty labels because the two labels added below stand to their left.
    inp_add_hole_menus({x + 125, y + 100, 80}, {}, {x + 125, y + 125, 80}, {});
    inp_add_label("hole_type_lb", "albl_Hole_Type_", {x + 5, y + 100, 80}, 100);
    inp_add_field(OD_LABEL, OD_UNIT_NOTHING, "hole_direction_lb", {x + 5, y + 125, 100}, {"hole_direction_lb_en", false},
                  {"albl_Rotate_Slots_", 100});
    return true;
}

bool read_long_hole(std::vector<InpPicture_s>& pictures) {
    int x = 0, y = 0;
    if (!read_position_pair(x, y)) return false;
    pictures.push_back({"jnt_bpic_long_holes.xbm", x, y, 160, 110});
    addHoleSizes("longholey", "longholex", x, y);
    return true;
}

bool read_long_hole_with_option(std::vector<InpPicture_s>& pictures, bool isCommonTab) {
    int x = 0, y = 0;
    if (!read_position_pair(x, y)) return false;
    // A small picture within four line pictures. In a common tab the right line stands 100 further
    // out, at x + 205.
    pictures.insert(pictures.end(), {{"jnt_bpic_long_holes.xbm", x + 105, y + 10, 68, 43},
                                     {"jnt_bpic_lh_vert_line_left.xbm", x, y, 2, 110},
                                     {"jnt_bpic_lh_vert_line_right.xbm", x + (isCommonTab ? 205 : 105), y, 2, 110},
                                     {"jnt_bpic_lh_hor_line_1.xbm", x + 2, y, 160, 2},
                                     {"jnt_bpic_lh_hor_line_2.xbm", x + 2, y + 138, 160, 2}});
    addHoleSizes("longholex", "longholey", x, y);
    return true;
}

bool read_extra_length(std::vector<InpPicture_s>& pictures) {
    int x = 0, y = 0;
    if (!read_position_pair(x, y)) return false;
    pictures.push_back({"jnt_bpic_extra_length.xbm", x + 3, y - 5, 80, 80});
    // A taken name is reported, yet the line counts as read and its picture stays in the list.
    if (!addSmallDistance("extralen", x + 38, y + 45)) inp_reject("duplicate attribute 'extra_length' was not created\n");
    return true;
}

bool read_bolt_structure(std::vector<InpPicture_s>& pictures) {
    int x = 0, y = 0;
    if (!read_position_pair(x, y)) return false;
    x += 2;
    pictures.push_back({"jnt_bpic_bolt_parts_in_modify.xbm", x, y, 130, 153});
    addEffectLabel("effect_in_modify_lb", x + 45, y + 110);
    inp_add_check_box("bolt_or_hole", {x + 135, y + 35, 24}, {"bolt_picture_enable"}, true);
    // Callback and offset are meant for bolt_or_hole, so they must be set before the next check
    // box becomes current.
    od_set_field_callback(da_bind<od_bolt_or_hole_cb>, "");
    od_set_toggle_offset(-96, 70);
    // Not owned: these five follow the box that bolt_or_hole has made, so one click enables the
    // whole group.
    const InpBox_s shared{"bolt_picture_enable", false};
    inp_add_check_box("wash1", {x + 15, y + 85, 24}, shared, false);
    inp_add_check_box("wash2", {x + 42, y + 85, 24}, shared, false);
    inp_add_check_box("wash3", {x + 67, y + 85, 24}, shared, true);
    inp_add_check_box("nut1", {x + 95, y + 85, 24}, shared, true);
    inp_add_check_box("nut2", {x + 135, y + 65, 24}, shared, false);
    return true;
}

bool read_toggle_group() {
    InpToken_s x, y, name, dx, dy, value;
    if (!inp_read_item(x, Comma) || !inp_read_item(y, Comma)) return false;
    InpBox_s box;
    // Repeats while a comma follows the value. "10, 20, a, 5, 6, 1, b, 30, 6, 0)" puts a at 15, 26
    // and b at 40, 26, both enabled by a_en. Toggles are added as they are read, so an error
    // further on leaves the earlier ones in place.
    do {
        if (!inp_read_item(name, Comma) || !inp_read_item(dx, Comma) || !inp_read_item(dy, Comma)) return false;
        if (!inp_read_item(value, BracketOrCommaAfter)) return false;
        if (box.isOwned) {
            box.name = name.text + "_en";
            addEffectLabel(name.text + "_lb", x.Place() + 20, y.Place() + 2);
        }
        inp_add_check_box(name.text, {x.Place() + dx.Place(), y.Place() + dy.Place(), 24}, box, value.Integer());
        // Ownership ends with the first toggle, whose offset leads back to the origin of the
        // group: 15 - 5 = 10.
        if (std::exchange(box.isOwned, false)) od_set_toggle_offset(-dx.Place(), -dy.Place());
    } while (value.delimiter == ',');
    return true;
}

bool read_part_row(InpPartRows_s& rows) {
    Row_s row;
    std::array<std::string, 3> dimensions;
    if (!read_word_and_comma(row.label) || !std::ranges::all_of(dimensions, read_word_and_comma) || !read_prefix_fields(row, rows))
        return false;
    InpBox_s box;
    // x moves on for an empty name too, so that the other dimensions keep their columns.
    for (int x = 166; const std::string& name : dimensions) {
        if (!name.empty()) {
            // The first dimension present makes the check box and the others share it. With only
            // the second and third given, the second owns it at x 222.
            box = box.name.empty() ? InpBox_s{name + "_en"} : InpBox_s{box.name, false};
            inp_add_unset_distance(name, {x, rowHeight * row.number, 56}, box, takeLabel(row, x - 20));
        }
        x += 56;
    }
    addRestOfRow(row);
    return true;
}

bool read_profile_row(InpPartRows_s& rows) {
    Row_s row;
    std::string profile;
    if (!read_word_and_comma(row.label) || !read_word_and_comma(profile) || !read_prefix_fields(row, rows)) return false;
    const InpLabel_s label = takeLabel(row, 146);
    if (!profile.empty()) {
        // The profile takes the width of all three dimension columns, 3 * 56 = 168.
        addText(OD_UNIT_PROFILE, profile, {166, rowHeight * row.number, 168}, {profile + "_en"}, label);
        od_set_text_length(59);
    }
    addRestOfRow(row);
    return true;
}

void inp_add_parts_header() {
    // Selects the page itself, whereas inp_add_parts_row_labels adds to whichever page is current.
    inp_set_page(INP_PARTS_PAGE);
    addColumnLabels("", 0, 24, 534);
}

void inp_add_parts_row_labels(int y, int tab) { addColumnLabels(std::to_string(tab), y, 20, 524); }
