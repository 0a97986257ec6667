/*
 * Builds the fields of the bolt page that the word in a screws line asks for, and returns the code
 * of that word. A word with an entry in the layout table gets labelled fields on rows of 24, where
 * the table says which directions exist, on which rows they stand and which fields are left out.
 * Unknown words and those that begin with "own" get a fixed set of fields in one place. Calls that
 * set a value, format or callback act on the field added just before them, so the order inside the
 * functions matters.
 */
#include "components/inp/bolt_dialogs.h"

#include <algorithm>
#include <array>

#include "components/inp/fields.h"
#include "components/inp/tokens.h"
#include "dialogs/object/engine/buttons.h"
#include "dialogs/object/engine/field_rules.h"
#include "dialogs/object/engine/unit_kinds.h"

namespace {

constexpr int rowHeight = 24, mainX = 140, secondX = 360, rightX = 410;

// A direction of a bolt group: a row with the count and the distances, and the list of spacings below it.
enum Line_e { Nw, Nw2, Nb, Nb2 };
// Both arrays are indexed by Line_e and must keep the order of its names.
constexpr std::array countNames = {"nw", "nw2", "nb", "nb2"}, listNames = {"lwd", "lwd2", "lbd", "lbd2"};

struct Distance_s {
    const char* name;
    Line_e line;
    int x;
};
// An entry becomes a field only if its direction has a row and the layout does not leave out its
// name.
constexpr Distance_s distances[] = {{"lwa", Nw, 220}, {"lwa2", Nw2, 220}, {"lba", Nb, 220},   {"lba2", Nb2, 220}, {"rw1", Nw, 300},
                                    {"rw2", Nw, 390}, {"rw21", Nw2, 300}, {"rw22", Nw2, 390}, {"rb1", Nb, 300},   {"rb21", Nb2, 300}};

struct Labels_s {
    std::string_view word;
    std::array<const char*, 4> counts;
    struct {
        const char *name, *label;
        int width;
    } headings[2];
};
constexpr Labels_s allLabels[] = {
#include "components/inp/bolt_labels.inc"
};

struct Layout_s {
    std::string_view word;
    // A count stands on its row and the list of spacings on the next one, so that row must stay
    // free: "double" uses 7, 9, 11 and 13 for counts and 8, 10, 12 and 14 for lists.
    std::array<int, 4> rows;  // by Line_e; 0: it has none
    int pictureRow;
    std::string_view without{};     // names, each between blanks
    std::string_view plainLists{};  // without a unit kind
    std::array<const char*, 2> assemblyLabels{};

    // The blanks on both sides keep "lwa" from matching inside "lwa2", so the table texts need a
    // blank at their beginning and end too. An empty text leaves nothing out.
    bool Has(const std::string& name) const { return without.find(' ' + name + ' ') == std::string_view::npos; }
    // The picture row also serves as the mark of a layout with two groups. Moving it to or from 16
    // therefore changes the headings, the second column and the position menus as well.
    bool HasTwoGroups() const { return pictureRow == 16; }
    // The entry found is used without a test, so each word in layouts needs one in allLabels.
    const Labels_s& Labels() const { return *std::ranges::find(allLabels, word, &Labels_s::word); }
};
constexpr Layout_s layouts[] = {
    {"standard", {6, 0, 9, 0}, 12},
    {"doppel", {6, 8, 10, 0}, 13, " rw21 rw22 lwtyp ", " lwd2 ", {"jd_bolt_doppel_Primary", "jd_bolt_doppel_Secondary"}},
    {"haunch", {6, 0, 8, 10}, 13, " positioning_lb ", "", {"jd_bolt_haunch_Rafter", "jd_bolt_haunch_Haunch"}},
    {"double", {7, 11, 9, 13}, 16},
    {"tukilevy", {7, 11, 9, 13}, 16, " rw21 rw22 rb21 ", " lbd "},
    {"boomerang", {7, 11, 9, 13}, 16, " sec_first_lb lwa lba lwa2 lba2 holetype "},
    {"fin_plate", {7, 11, 9, 13}, 16, " holetype ", " lwd lbd "},
};

// defaultValues is how many values must follow the word in the file, unless the bracket closes
// right behind it.
struct ScrewType_s {
    std::string_view word;
    int code, defaultValues;
};
constexpr ScrewType_s screwTypes[] = {
    {"no", 1, 0},      {"standard", 2, 2},  {"double_bolts", 3, 1}, {"doppel", 3, 1},  {"tukilevy", 4, 0}, {"double", 5, 0},
    {"haunch", 6, 0},  {"fin_plate", 7, 0}, {"boomerang", 8, 0},    {"n_bolts", 9, 0}, {"2_bolts", 30, 1}, {"own1", 20, 4},
    {"own2", 21, 4},   {"own3", 22, 4},     {"own4", 23, 4},        {"own5", 24, 4},   {"own1_2", 10, 4},  {"own2_2", 11, 4},
    {"own3_2", 12, 4}, {"own4_2", 13, 4},   {"own5_2", 14, 4}};

// Rows start at 0 and are 24 high, so row 6 is y 144.
InpPlace_s at(int x, int row, int width) { return {x, rowHeight * row, width}; }
InpBox_s boxOf(const std::string& name) { return {name + "_enable"}; }

// The options go to the field that was just added, so nothing may be created between the two
// calls.
void addMenu(const std::string& name, InpPlace_s place, void (*addOptions)(int), int initial, const InpLabel_s& label = {}) {
    inp_add_field(OD_OPTION, OD_UNIT_NOTHING, name, place, boxOf(name), label);
    addOptions(initial);
}

void addCount(const std::string& name, InpPlace_s place, const InpLabel_s& label = {}) {
    inp_add_field(OD_INTEGER, OD_UNIT_NUMBER, name, place, boxOf(name), label);
    od_set_attribute_value(OD_UNSET_INTEGER);
}

void addHeadings(const Layout_s& layout) {
    if (layout.HasTwoGroups())
        for (int x = mainX; const auto& heading : layout.Labels().headings)
            inp_add_label(heading.name, heading.label, at(std::exchange(x, secondX), 1, heading.width), 150);
    // The column headings take the row above the first count. It is free because the bolt
    // properties end one row higher: at 4 with one group, where the counts begin at 6, and at 5
    // with two, where they begin at 7.
    const int row = layout.rows[Nw] - 1;
    inp_add_label("No_lb", "jd_bolt_Number", at(mainX, row, 70), 100);
    if (layout.Has("sec_first_lb")) inp_add_label("sec_first_lb", "jd_bolt_Sec_first", at(220, row, 70), 100);
    inp_add_label("edge1_lb", "jd_bolt_Edge1", at(300, row, 70), 100);
    inp_add_label("edge2_lb", "jd_bolt_Edge2", at(390, row, 70), 100);
    if (!layout.HasTwoGroups() && layout.Has("positioning_lb"))
        inp_add_label("positioning_lb", "jd_bolt_Positioning", at(470, row, 100), 100);
    inp_add_label("effect_in_modify_lb", "jd_bolt_Effect_in_modify", at(55, layout.pictureRow, layout.word == "standard" ? 200 : 140), 150);
    inp_add_label("joint_bolt_xbm_lb", "joint_bolt_pixmap_1.xbm", {15, rowHeight * (layout.pictureRow + 1), 120, 80}, 200);
    inp_add_button("bolt_help", "jd_Help___", at(500, 1, 80), da_bind<od_component_help_cb>);
}

void addSize(const std::string& name, InpPlace_s place, const InpLabel_s& label = {}) {
    inp_add_field(OD_OPTION_FLOAT, OD_UNIT_BOLT_SIZE, name, place, {name + "_en"}, label);
    od_set_attribute_value(OD_UNSET_DOUBLE);
    inp_format_as_length();
}

void addBoltProperties(const Layout_s& layout) {
    const bool hasTwo = layout.HasTwoGroups();
    // With two groups, row 1 already holds their headings.
    const int row = hasTwo ? 2 : 1;
    addSize("diameter", at(mainX, row, 80), {"jd_bolt_Bolt_size", 130});
    if (hasTwo) addSize("diameter2", at(secondX, row, 80));
    if (inp_add_field(OD_STRING_OPTION, OD_UNIT_BOLT_STANDARD, "screwdin", at(mainX, row + 1, 80), {"screwdin_en"},
                      {"jd_bolt_Bolt_standard", 130}))
        od_attach_list_callback_by_unit_kind(OD_UNIT_BOLT_STANDARD, "screwdin");
    // Attribute files know these check boxes by their misspelt names.
    inp_add_unset_distance("tolerance", at(mainX, row + 2, 80), {"torerance_enable"}, {"jd_bolt_Tolerance", 130});
    if (hasTwo) inp_add_unset_distance("tolerance2", at(secondX, row + 2, 80), {"torerance2_enable"});
    // Layouts with these labels have one bolt group but two assembly types, shown side by side
    // with a label each. The others get one menu for each group, below its other properties.
    if (const auto [first, second] = layout.assemblyLabels; first) {
        addMenu("assembly_type", at(240, row + 3, 100), bolt_assembly_type_options, 0, {first, 100});
        addMenu("assembly_type2", at(470, row + 3, 100), bolt_assembly_type_options, 0, {second, 100});
    } else {
        addMenu("assembly_type", at(mainX, row + 3, 100), bolt_assembly_type_options, 0);
        if (hasTwo) addMenu("assembly_type2", at(secondX, row + 3, 100), bolt_assembly_type_options, 0);
    }
}

void addSpacings(const Layout_s& layout, Line_e line) {
    // Fields created while this object lives accept texts of 79, so it has to stand before the
    // list is added.
    const InpTextLengthScope_c longTexts(79);
    const std::string name = listNames[line];
    const bool isPlain = layout.plainLists.find(' ' + name + ' ') != std::string_view::npos;
    // The comparison relies on the enum order: Nw and Nw2 come before Nb and get the first
    // distance label, the other two the second.
    inp_add_field(OD_STRING, isPlain ? OD_UNIT_NOTHING : OD_UNIT_TEXT_LIST_DISTANCE, name, at(mainX, layout.rows[line] + 1, 300),
                  boxOf(name), {line < Nb ? "jd_bolt_Dist1" : "jd_bolt_Dist2", 130});
    inp_format_as_distance_list();
}

void addGroups(const Layout_s& layout) {
    // The rows come from the table, so this changes only the order in which the fields are created
    // and not where they stand.
    const bool areCountsFirst = layout.word == "standard";
    for (const Line_e line : {Nw, Nw2, Nb, Nb2}) {
        if (!layout.rows[line]) continue;
        addCount(countNames[line], at(mainX, layout.rows[line], 50), {layout.Labels().counts[line], 130});
        if (!areCountsFirst) addSpacings(layout, line);
    }
    if (areCountsFirst) {
        addSpacings(layout, Nw);
        addSpacings(layout, Nb);
    }
    // In "standard" the rows of Nw2 and Nb2 are 0, which leaves lwa, lba, rw1, rw2 and rb1.
    for (const auto& [name, line, x] : distances)
        if (layout.rows[line] && layout.Has(name)) inp_add_unset_distance(name, at(x, layout.rows[line], 50), boxOf(name));

    if (layout.HasTwoGroups()) return;
    if (layout.Has("lwtyp")) addMenu("lwtyp", at(470, layout.rows[Nw], 100), bolt_horizontal_position_options, 2);
    // The haunch layout is the only one with a single group that has a row for Nb2, so only there
    // is a second menu placed by it.
    if (layout.word == "haunch") {
        addMenu("lbtyp", at(470, layout.rows[Nb], 100), bolt_horizontal_position_options, 1);
        addMenu("lbtyp2", at(470, layout.rows[Nb2], 100), bolt_horizontal_position_options, 3);
    } else {
        addMenu("lbtyp", at(470, layout.rows[Nb], 100), bolt_vertical_position_options, 2);
    }
}

// All six boxes use the one enabling box bolt_picture_enable. Their offsets are measured from the
// row of the picture heading: with row 12, y is 288, and the washers and nut1 stand at 419.
void build_bolt_picture_fields(int row) {
    const int y = rowHeight * row;
    inp_add_check_box("bolt_or_hole", {185, y + rowHeight + 34, 20}, {"bolt_picture_enable"}, true);
    // This callback and the offset below belong to bolt_or_hole and must be set before the next
    // box is added.
    od_set_field_callback(da_bind<od_bolt_or_hole_cb>, "");
    od_set_toggle_offset(-141, -58);
    const InpBox_s shared{"bolt_picture_enable", false};
    inp_add_check_box("wash1", {25, y + 131, 20}, shared, false);
    inp_add_check_box("wash2", {65, y + 131, 20}, shared, false);
    inp_add_check_box("wash3", {105, y + 131, 20}, shared, true);
    inp_add_check_box("nut1", {145, y + 131, 20}, shared, true);
    inp_add_check_box("nut2", at(185, row + 4, 20), shared, false);
}

void addHoleColumn(const Layout_s& layout) {
    int row = layout.pictureRow;
    // Each call gives the next row down, so the order of the calls is the order on the page. A
    // layout without hole types moves stagger_type up by two rows.
    const auto next = [&row] { return at(rightX, row++, 80); };
    addMenu("thread_in", next(), bolt_yes_no_options, 1, {"jd_bolt_Thread_in_mat", 150});
    inp_add_distance("extralen", next(), boxOf("extralen"), {"jd_bolt_Extralen", 150});
    inp_add_distance("longholex", next(), boxOf("longholex"), {"jd_bolt_Longhole_X", 150});
    inp_add_distance("longholey", next(), boxOf("longholey"), {"jd_bolt_Longhole_Y", 150});
    if (layout.Has("holetype")) {
        // Taken in a statement of its own because C++ does not fix the order in which arguments
        // are evaluated; with two calls in the argument list the two menus could change places.
        const InpPlace_s type = next();
        inp_add_hole_menus(type, {"albl_Hole_Type_", 150}, next(), {"albl_Rotate_Slots_", 150});
    }
    addMenu("stagger_type", next(), bolt_stagger_options, 0, {"jd_bolt_Staggered_bolts", 150});
}

// The page is chosen first, as the fields are added to the current one.
void buildLayout(const Layout_s& layout) {
    inp_set_page(OD_BOLT_BOARD);
    addHeadings(layout);
    addBoltProperties(layout);
    addGroups(layout);
    build_bolt_picture_fields(layout.pictureRow);
    addHoleColumn(layout);
}

// All in one place and without labels: the component shows them in its own way.
void build_own_bolt_attributes() {
    inp_set_page(OD_BOLT_BOARD);
    constexpr InpPlace_s place{0, 0, 80};
    // A value is set only if the field was created; otherwise it could reach the one before.
    const auto add = [&](int valueType, int unitKind, std::initializer_list<const char*> names, std::optional<int> value = {}) {
        for (const char* name : names)
            if (inp_add_field(valueType, unitKind, name, place, boxOf(name)) && value) od_set_attribute_value(*value);
    };
    const auto addDistances = [&](std::initializer_list<const char*> names) {
        for (const char* name : names) inp_add_unset_distance(name, place, boxOf(name));
    };
    addDistances({"diameter", "diameter2"});
    add(OD_STRING, OD_UNIT_TEXT, {"screwdin", "screwdin2"});
    addDistances({"tolerance", "tolerance2"});
    add(OD_OPTION, OD_UNIT_NOTHING, {"assembly_type", "assembly_type2"});
    for (const char* name : countNames) addCount(name, place);
    add(OD_STRING, OD_UNIT_TEXT_LIST_DISTANCE, {"lwd", "lwd2", "lbd", "lbd2"});
    addDistances({"lwa", "lwa2", "lba", "lba2", "rw1", "rw2", "rw21", "rw22", "rb1", "rb2", "rb21", "rb22"});
    add(OD_OPTION, OD_UNIT_NOTHING, {"lwtyp", "lwtyp2"}, 2);
    add(OD_OPTION, OD_UNIT_NOTHING, {"lbtyp", "lbtyp2"}, 1);
    // Here the enabling box is a field of its own and is added before the six boxes that refer to
    // it. Those start with the same ticks as in build_bolt_picture_fields.
    inp_add_check_box("bolt_picture_enable", place, {"bolt_picture_enable"}, false);
    for (const std::string name : {"bolt_or_hole", "wash1", "wash2", "wash3", "nut1", "nut2"})
        inp_add_check_box(name, place, {"bolt_picture_enable", false}, name == "bolt_or_hole" || name == "wash3" || name == "nut1");
    for (const char* name : {"thread_in", "thread_in2"}) {
        inp_add_menu(name, place, boxOf(name), {{"jd_bolt_no", 1}, {"jd_bolt_yes", 2}});
        od_set_attribute_value(2);
    }
    // The box of longholex2 is called longhole2_enable, without the x; the other five follow their
    // field names.
    for (const std::string name : {"longholex", "longholex2", "longholey", "longholey2", "extralen", "extralen2"})
        inp_add_distance(name, place, boxOf(name == "longholex2" ? "longhole2" : name));
}

// They are not kept. False at the end of the file.
bool check_bolt_defaults(int count, InpToken_s& token) {
    // The delimiter behind the last token must be a comma before each value. For "standard" two
    // values are read, and the token then holds the delimiter behind the second, which the caller
    // checks for the bracket. A missing comma is reported but returns true, so that check still
    // decides.
    for (; count > 0; --count) {
        if (token.delimiter != ',')
            return !inp_reject("Warning:missing comma in defining bolt default values: '%s %c'\n", token.text.c_str(), token.delimiter);
        if (!inp_read_token(token)) return false;
    }
    return true;
}

}  // namespace

bool read_screws_line(int& screwType) {
    InpToken_s token;
    if (!inp_read_token(token)) return false;
    const auto type = std::ranges::find(screwTypes, token.text, &ScrewType_s::word);
    const bool isKnown = type != std::end(screwTypes);
    // Fields are created before an unknown word is rejected. The known words "no", "double_bolts",
    // "n_bolts" and "2_bolts" have no layout and do not begin with "own", so they create none.
    if (const auto layout = std::ranges::find(layouts, token.text, &Layout_s::word); layout != std::end(layouts))
        buildLayout(*layout);
    else if (!isKnown || token.text.starts_with("own"))
        build_own_bolt_attributes();
    // An unknown word leaves 1, the code of "no", in the result although the function returns
    // false.
    screwType = isKnown ? type->code : 1;
    if (!isKnown) return inp_reject("Unknown screw type '%s'\n", token.text.c_str());
    // A bracket right behind the word means that the default values were left out, which is
    // accepted for each type.
    return (token.delimiter == ')' || check_bolt_defaults(type->defaultValues, token)) && inp_expect(token, InpMissing_e::BracketAfter);
}
