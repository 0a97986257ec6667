#include "components/inp/object_body.h"

#include <algorithm>
#include <span>

#include "base/messages/message.h"
#include "base/messages/message_status.h"
#include "components/inp/attribute_lines.h"
#include "components/inp/bolt_dialogs.h"
#include "components/inp/field_groups.h"
#include "components/inp/generated_tabs.h"
#include "components/inp/tokens.h"
#include "components/inp/weld_dialog.h"
#include "dialogs/object/object_dialog_scope.h"
#include "fundora/log.h"
#include "fundora/text.h"

namespace {

using enum InpMissing_e;

constexpr int mostParameterLines = 61, mostPartLines = 21, mostWelds = 10;
constexpr size_t mostIconSlots = 50, mostTabs = 40, mostPictures = 20, longestTabName = 39;

// --- Settings of the dialog object

struct Word_s {
    std::string_view word;
    int code;
};
constexpr int pickObject = 4, pickSequence = 5;
constexpr Word_s commandTypes[] = {{"one_point", 1},    {"two_points", 2},      {"polygon", 3},
                                   {"n_points", 6},     {"object", pickObject}, {"object_sequence", pickSequence},
                                   {"three_points", 12}};
constexpr Word_s objectTypes[] = {{"point", 1},    {"part", 2},      {"joint", 3},     {"raster", 7},
                                  {"fitting", 9},  {"screw", 10},    {"cut_part", 11}, {"cut_plane", 12},
                                  {"welding", 13}, {"add_part", 38}, {"object", 1001}, {"weld_preparation", 39}};
constexpr Word_s originTypes[] = {{"middle", 0},    {"extremabox", 1},      {"collision", 2},
                                  {"end_plane", 3}, {"plate_collision", 4}, {"jscollision", 4}};
constexpr Word_s autodirTypes[] = {{"autodir_na", 0},     {"autodir_basic", 1},    {"autodir_diagonal", 2}, {"autodir_splice", 3},
                                   {"autodir_detail", 4}, {"autodir_global_z", 5}, {"autodir_seating", 6},  {"autodir_primary_x", 7}};

bool readWord(std::span<const Word_s> words, const char* what, InpToken_s& token, int& code) {
    if (!inp_read_token(token)) return false;
    const auto found = std::ranges::find(words, token.text, &Word_s::word);
    if (found == words.end()) return inp_reject("Unknown %s type '%s'\n", what, token.text.c_str());
    code = found->code;
    return true;
}

bool readLastWord(std::span<const Word_s> words, const char* what, int& code) {
    InpToken_s token;
    int read = 0;
    if (!readWord(words, what, token, read) || !inp_expect(token, BracketAfter)) return false;
    code = read;
    return true;
}

bool readText(std::string& text) {
    InpToken_s token;
    if (!inp_read_item(token, BracketAfter)) return false;
    text = od_cut_text(token.text, 81);
    return true;
}

bool read_command() {
    InpToken_s token;
    int command = 0, objectType = 0;
    if (!readWord(commandTypes, "command", token, command)) return false;
    const bool takesObjects = command == pickObject || command == pickSequence;
    if (!(takesObjects ? inp_expect(token, CommaAfter) && readLastWord(objectTypes, "object", objectType)
                       : inp_expect(token, BracketAfter)))
        return false;
    od_add_input_step(command, objectType);
    return true;
}

bool read_draw(od_object_s& object) {
    return read_nonnegative_int(object.symbolNumber, ',', "Illegal symbol number") &&
           read_nonnegative_double(object.heightFactor, ',', "Illegal height factor") &&
           read_nonnegative_double(object.widthFactor, ',', "Illegal width factor") &&
           read_nonnegative_double(object.rotation, ',', "Illegal rotation value") &&
           read_nonnegative_double(object.slant, ')', "Illegal slant value");
}

bool readIconNumber(int& number) {
    InpToken_s token;
    if (!inp_read_token(token)) return false;
    number = token.Integer();
    return (number || inp_reject("Illegal icon number'%s'\n", token.text.c_str())) && inp_expect(token, CommaAfter);
}

bool read_icon(std::vector<od_component_entry_s>& icons) {
    od_component_entry_s icon;
    InpToken_s picture, label;
    if (!readIconNumber(icon.column) || !readIconNumber(icon.row)) return false;
    if (!inp_read_item(picture, CommaAfter) || !inp_read_item(label, SpacedBracketAfter)) return false;
    icon.place = int(icons.size());
    icon.bitmap = inp_without_bmp_ending(picture.text);
    icon.tip = label.text.empty() ? "" : msgGetTextOrDefault("j_d", label.text, label.text);
    icons.push_back(icon);
    return icons.size() <= mostIconSlots || inp_reject("Too many icons on one page '%zu'\n", icons.size());
}

bool readPartLine(const std::string& keyword, int& partLines, InpPartRows_s& rows) {
    if (partLines++ >= mostPartLines) return inp_reject("Too many part/profile lines defined\n");
    return keyword == "part" ? read_part_row(rows) : read_profile_row(rows);
}

// --- Tab pages

bool read_tab_page_header(InpTab_s& tab, bool& isCommon) {
    InpToken_s name, label, number;
    if (!inp_read_token(name)) return false;
    if (name.text.size() > longestTabName) return inp_reject("Too long tab name %zu \n", name.text.size());
    tab.name = name.text;
    isCommon = name.delimiter == ')';
    if (isCommon) return true;
    if (!inp_expect(name, Comma) || !inp_read_token(label)) return false;
    if (label.text.size() > longestTabName) return inp_reject("Too long tab label %zu \n", label.text.size());
    if (!inp_expect(label, Comma) || !inp_read_item(number, BracketAfter)) return false;
    tab.label = label.text;
    tab.number = std::min(number.Integer(), 100000);
    return true;
}

// picture(name [, width, height [, x, y]])
bool read_tab_picture(std::vector<InpPicture_s>& pictures) {
    InpToken_s token;
    if (!inp_read_token(token)) return false;
    if (token.text.size() > 35) return inp_reject("Too long tab picture name %zu \n", token.text.size());
    InpPicture_s picture{token.text, 110, 0, 16, 16};
    if (picture.name.find(".xbm") == std::string::npos && picture.name.find(".bmp") == std::string::npos) picture.name += ".xbm";
    const auto readPair = [&token](int& first, int& second) {
        if (token.delimiter != ',') return true;
        if (!inp_read_item(token, CommaAfter)) return false;
        first = token.Place();
        if (!inp_read_token(token)) return false;
        second = token.Place();
        return true;
    };
    if (!readPair(picture.width, picture.height) || !readPair(picture.x, picture.y) || !inp_expect(token, BracketAfter)) return false;
    pictures.push_back(picture);
    return true;
}

bool readTabStatements(InpTab_s& tab, bool isCommon, int level, int& partLines) {
    InpLines_s lines{.level = level, .isInTabPage = true};
    InpPartRows_s rows;
    for (InpToken_s token; inp_read_keyword(token);) {
        if (token.delimiter == '}') return true;
        const std::string& word = token.text;
        const auto readPartRow = [&] {
            const bool isFirst = rows.taken == 0;
            if (!readPartLine(word, partLines, rows)) return false;
            if (isFirst) inp_add_parts_row_labels(24 * (rows.last - 1), tab.number);
            return true;
        };
        const auto readStatement = [&] {
            if (word == "picture") return read_tab_picture(tab.pictures);
            if (word == "part" || word == "profile") return readPartRow();
            if (word == "attribute" || word == "unique_attribute") return inp_read_attribute(lines, word == "unique_attribute");
            if (word == "parameter") return inp_read_parameter_line(lines, tab.number);
            if (word == "bolt_structure") return read_bolt_structure(tab.pictures);
            if (word == "long_hole") return read_long_hole(tab.pictures);
            if (word == "slotted_hole") return read_slotted_hole(tab.pictures);
            if (word == "long_hole_with_option") return read_long_hole_with_option(tab.pictures, isCommon);
            if (word == "extra_length") return read_extra_length(tab.pictures);
            if (word == "toggle_group") return read_toggle_group();
            return true;  // unknown words are passed over
        };
        inp_set_page(tab.number);
        if (!readStatement()) return false;
        for (; !isCommon && tab.pictures.size() > mostPictures; tab.pictures.pop_back())
            inp_reject("read_tab_page_block: too many pictures defined %zu\n", tab.pictures.size());
    }
    return false;
}

bool skipBlock() {
    int depth = 1;
    for (InpToken_s token; depth > 0 && inp_read_keyword(token);) depth += (token.delimiter == '{') - (token.delimiter == '}');
    return depth == 0;
}

bool readCommonTab(InpTab_s& tab, int level, int& partLines) {
    if (!inp_read_opening_brace()) return false;
    const diaObjectDialogScope_c scope{nullptr};
    const od_class_s* shared = od_find_or_create_object_dialog(level ? "tab" : "jointtab", ".t", "");
    od_mark_user_tab_definition(level, tab.name);
    const bool isNew = od_create_common_tab(tab.name);
    od_object_s* object = isNew   ? od_create_object(int(shared->objects.size()) + 1, tab.name, level)
                          : level ? od_find_dialog_object(0, tab.name)
                                  : nullptr;
    if (!object) return skipBlock();
    od_make_object_current(object);
    const bool isRead = readTabStatements(tab, true, level, partLines);
    if (isNew)
        for (const auto& [name, x, y, width, height] : tab.pictures) od_add_common_tab_entry(name, 1, {width, height, x, y});
    return isRead;
}

void settleTabNumber(InpTab_s& tab, const InpDialogState_s& state) {
    od_place_definition_tab(state.level, tab.name, tab.label, tab.number);
    if (std::ranges::none_of(state.tabs, [&](const InpTab_s& other) { return other.number == tab.number && other.name != tab.name; }))
        return;
    tab.number = std::max(5, std::ranges::max(state.tabs, {}, &InpTab_s::number).number) + 1;
}

bool isBlockAhead() {
    const InpPosition_s here = inp_position();
    InpToken_s token;
    const bool isAhead = inp_read_token(token) && token.text.empty() && token.delimiter == '{';
    inp_return_to(here);
    return isAhead;
}

// --- The body

struct Body_s {
    InpDialogState_s& state;
    od_object_s& object;
    std::vector<od_component_entry_s>& icons;
    bool& weldingFailed;
    InpLines_s lines{};
    InpPartRows_s rows{};
    int partLines = 0;

    bool ReadWelding() {
        if (state.weldCount >= mostWelds) return inp_reject("Too many welding lines defined\n");
        if (!read_welding_line(state.weldCount)) {
            weldingFailed = true;
            return false;
        }
        return ++state.weldCount;
    }

    bool ReadStatement(const std::string& word) {
        InpToken_s unused;
        if (word == "attribute") {
            inp_set_page(INP_ATTRIBUTE_PAGE);
            return inp_read_attribute(lines, false);
        }
        if (word == "parameter" && lines.placed + lines.unlabelled >= mostParameterLines)
            return inp_reject("Too many parameter lines defined\n");
        if (word == "parameter") return inp_read_parameter_line(lines, INP_PICTURE_PAGE);
        if (word == "tab_page") return read_tab_page_block(state, partLines);
        if (word == "part" || word == "profile") {
            inp_set_page(INP_PARTS_PAGE);
            return readPartLine(word, partLines, rows);
        }
        if (word == "screws") return read_screws_line(object.screwType);
        if (word == "welding") return ReadWelding();
        if (word == "welding_picture") return read_welding_picture(state.weldPicture);
        if (word == "notch") return read_notch_line();
        if (word == "command") return read_command();
        if (word == "com_class") return readText(object.secondText);
        if (word == "helpurl") return readText(object.helpText);
        if (word == "draw") return read_draw(object);
        if (word == "depend") return read_nonnegative_int(object.dependMenuNumber, ')', "Illegal iconmenu number");
        if (word == "modify") return read_nonnegative_int(object.iconMenuNumber, ')', "Illegal iconmenu number");
        if (word == "icon") return read_icon(icons);
        if (word == "max_secondaries") return read_count_and_bracket(object.repeatCount, "Illegal number of secondaries");
        if (word == "npolygon_points") return read_count_and_bracket(object.pointCount, "Illegal number of polygon points");
        if (word == "origin_type") return readLastWord(originTypes, "origin", object.originType);
        if (word == "autodir_type") return readLastWord(autodirTypes, "autodir", object.autodirType);
        if (word == "standard_joint") {
            object.standardJoint = 1;
            return inp_read_token(unused);
        }
        if (word == "picture_used") return inp_read_item(unused, BracketAfter);  // the picture tab is there in any case
        return inp_reject("Unknown token '%s'\n", word.c_str());
    }

    void FinishPartsTable() const {
        const InpExtent_s extent = inp_group_extent(INP_MAIN_DIALOG);
        inp_add_parts_header();
        inp_add_tab_page("tab", INP_PARTS_PAGE, "jd_Parts", {8, -46, std::max(extent.right, 580) + 8, extent.bottom + 54});
    }
};

}  // namespace

bool read_object(InpDialogState_s& state, std::vector<od_component_entry_s>& icons, bool& weldingFailed) {
    Body_s body{state, *od_current_object(), icons, weldingFailed, {.level = state.level}};
    for (InpToken_s token; inp_read_keyword(token);) {
        if (token.delimiter == '}') {
            if (body.rows.taken) body.FinishPartsTable();
            return true;
        }
        if (!body.ReadStatement(token.text) || !inp_expect(token, OpeningBracket)) break;
    }
    msgBell();
    logText(1, "Error in reading object\n");
    return false;
}

bool read_tab_page_block(InpDialogState_s& state, int& partLines) {
    InpTab_s tab;
    bool isCommon = false;
    if (!read_tab_page_header(tab, isCommon)) return false;
    if (isCommon) return readCommonTab(tab, state.level, partLines);
    if (!od_current_object()) return false;

    if (state.level) settleTabNumber(tab, state);
    const bool isShared = !tab.name.empty() && od_insert_template_tab(tab.name, tab.number, state.level);
    if (isShared)
        for (const auto& [name, words] : od_get_common_tab_entries(tab.name))
            if (tab.pictures.size() < mostPictures) tab.pictures.push_back({name, words[2], words[3], words[0], words[1]});
    if ((!isShared || isBlockAhead()) && !(inp_read_opening_brace() && readTabStatements(tab, false, state.level, partLines))) return false;
    if (state.tabs.size() < mostTabs)
        state.tabs.push_back(std::move(tab));
    else
        inp_reject("read_tab_page_block: too many tabs defined %zu\n", mostTabs + 1);
    return true;
}

std::string inp_without_bmp_ending(const std::string& picture) {
    return tools::AsciiLower(picture).ends_with(".bmp") ? picture.substr(0, picture.size() - 4) : picture;
}
