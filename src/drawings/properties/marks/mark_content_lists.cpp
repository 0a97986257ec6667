#include "drawings/properties/marks/mark_content_lists.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <map>
#include <set>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/controls/table_control.h"
#include "dialogs/framework/da_dialogs.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/partial_sets.h"
#include "drawings/attributes/view_table.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/properties/dimensions/dimension_grouping.h"
#include "drawings/properties/dimensions/dimension_marks.h"
#include "drawings/properties/marks/mark_catalogues.h"
#include "drawings/properties/marks/view_mark_content.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/selection/selection_info.h"
#include "fundora/text.h"
#include "plana/drawings.h"

DA_RECORD(gr_mark_content_t);

namespace {

const char* at(const char* field) { return gr_mark_field(field); }
const char* mergedContent() { return at("gr_merge_selected_elements"); }
const char* ordinaryContent() { return at("gr_mark_selected_elements"); }
constexpr int firstRow = 101, mergedSlot = 2, lastTable = 6;

using Merge_t = drMarkElement_s::Merge_s;
constexpr std::string Merge_t::*mergeTexts[] = {
    &Merge_t::CCFont,           &Merge_t::CCFrame,           &Merge_t::CCPrefix,           &Merge_t::CCSeparator,
    &Merge_t::CCShowAlways,     &Merge_t::BlockSeparator,    &Merge_t::BlockPrefixFont,    &Merge_t::BlockPrefixFrame,
    &Merge_t::BlockPrefixMulti, &Merge_t::BlockPrefixSingle, &Merge_t::BlockSeparatorFont, &Merge_t::BlockSeparatorFrame};

// Contents in the order of the sets, which is not that of the tables.
struct State_s {
    int rowId = firstRow, table = 0;
    std::array<std::string, lastTable + 1> slots;
    std::array<bool, lastTable + 1> areEmptied{};    // by the user, who wants no such marks
    std::optional<gr_mark_font_at_t> fontOfUsual{};  // in which he has written what marks usually say

    size_t ShownSlot() const {
        constexpr size_t slotOfTable[] = {0, 1, 3, 2, 4, 5, 6};
        return slotOfTable[table];
    }
    std::string* Shown() { return table >= 0 && table <= lastTable ? &slots[ShownSlot()] : nullptr; }
};
std::map<std::string, State_s, std::less<>> states;

constexpr char (gr_mark_at_t::*contents[])[4096] = {&gr_mark_at_t::ContentString1,        &gr_mark_at_t::ContentString2,
                                                    &gr_mark_at_t::ContentString3,        &gr_mark_at_t::ContentString4,
                                                    &gr_mark_at_t::ChamferContentString,  &gr_mark_at_t::PourContentString,
                                                    &gr_mark_at_t::PourBreakContentString};

constexpr char (gr_dcd_at_t::*groupings[])[4096] = {&gr_dcd_at_t::aPartGroupingElements, &gr_dcd_at_t::aBoltGroupingElements,
                                                    &gr_dcd_at_t::aCutsShapesGroupingElements, &gr_dcd_at_t::aComponentGroupingElements};

int kindOf(const gr_attr_dialog_t& row) { return gr_mark_kind_of_set(row.pDefinitionName); }

// --- What marks usually say: that of all marks of a drawing or view whose content is empty

std::optional<drUsualMark_e> usualMarkOf(int kind) {
    switch (kind) {
        case 1:
        case 9: return DR_USUAL_BOLT_MARK;
        case 2:
        case 7:
        case 8:
        case 11:
        case 13:
        case 14: return DR_USUAL_PART_MARK;
        case 3:
        case 10: return DR_USUAL_CONNECTION_MARK;
        case MARKS_OF_NEIGHBOUR_REBARS:
        case MARKS_OF_REBARS: return DR_USUAL_BARS_MARK;
        case 27: return DR_USUAL_SURFACING_MARK;
        default: return std::nullopt;
    }
}

bool isOfArrangement(const char* dialog) {  // drawings of more than one object
    constexpr int generalArrangement = 1;
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    const std::string_view top = row ? grTopDialog(*row).pDialogName : "";
    return top == "view_dial" ? gratGetViewPropertiesDrawingType() == generalArrangement : top == "gdraw_dial";
}

std::string asListed(const std::string& content, const char* dialog) {  // as a list gives it back
    auto elements = gr_mark_content_to_elements(content).value_or(grMarkElements_t());
    for (drMarkElement_s& element : elements) element = gr_mark_element(gr_mark_row(element, dialog));
    return gr_elements_to_mark_content(std::move(elements));
}

std::string usualContent(const char* dialog, int kind, size_t slot, const gr_mark_font_at_t& font) {
    constexpr size_t ofMeshes = 3;
    auto mark = usualMarkOf(kind);
    if (!mark) return "";
    if (mark == DR_USUAL_BARS_MARK && slot == mergedSlot) return "";
    if (mark == DR_USUAL_BARS_MARK && slot == ofMeshes) mark = DR_USUAL_MESH_MARK;
    return asListed(drawings::Drawings_i::Get()->GetUsualMarkContent(*mark, isOfArrangement(dialog),
                                                                     drFont_s{font.font_name, font.text_colour, font.height}),
                    dialog);
}

// What such marks say where the content is empty: the same as others, or what is usual.
std::string standIn(const State_s& state, const char* dialog, int kind, size_t slot, const gr_mark_font_at_t& font) {
    constexpr size_t ofSecondary = 1, ofSecondaryBelow = 3;
    if (usualMarkOf(kind) == DR_USUAL_PART_MARK && slot == ofSecondaryBelow && !state.slots[ofSecondary].empty())
        return state.slots[ofSecondary];
    return slot && slot != mergedSlot && !state.slots[0].empty() ? state.slots[0] : usualContent(dialog, kind, slot, font);
}

gr_mark_font_at_t firstFont(const char* list) {
    gr_mark_font_at_t font{};
    if (gr_mark_content_t row; diaTableGetRowAt(list, 1, &row)) {
        grSetText(font.font_name, row.font_name);
        font.text_colour = row.colour;
        font.height = row.height;
    }
    return font;
}

void dropEmptied(gr_mark_at_t& set, const State_s& state, int kind) {
    using Switch_t = int gr_mark_at_t::*;
    constexpr std::pair<Switch_t, Switch_t> ofParts[] = {{&gr_mark_at_t::for_main, &gr_mark_at_t::for_main_en},
                                                         {&gr_mark_at_t::for_sec, &gr_mark_at_t::for_sec_en},
                                                         {&gr_mark_at_t::ForSubassMain, &gr_mark_at_t::ForSubassMain_en},
                                                         {&gr_mark_at_t::ForSubassSecondary, &gr_mark_at_t::ForSubassSecondary_en}};
    const bool isOfParts = usualMarkOf(kind) == DR_USUAL_PART_MARK;
    for (size_t slot = 0; slot < std::size(ofParts); ++slot) {
        if (!state.areEmptied[slot] || (!isOfParts && slot)) continue;
        const auto [wanted, enable] = isOfParts ? ofParts[slot] : std::pair(&gr_mark_at_t::create, &gr_mark_at_t::create_en);
        set.*wanted = 0;
        set.*enable = 1;
    }
}

void takeFromSet(const gr_attr_dialog_t& row) {
    State_s& state = states[row.pDialogName];
    state.rowId = firstRow;
    state.areEmptied = {};
    state.fontOfUsual.reset();
    if (kindOf(row) == MARK_OF_VIEW) {
        state.slots[0] = static_cast<const gr_view_ref_mark_content_at_t*>(row.pCurrentAttributes)->ContentString;
        return;
    }
    if (gr_mark_grouping_kind(kindOf(row))) {
        const auto& set = *static_cast<const gr_dcd_at_t*>(row.pCurrentAttributes);
        for (size_t i = 0; i < std::size(groupings); ++i) state.slots[i] = set.*groupings[i];
        state.table = std::clamp(set.CurrentContentTableNumber, 0, 3);
        return;
    }
    const auto& set = *static_cast<const gr_mark_at_t*>(row.pCurrentAttributes);
    for (size_t i = 0; i < std::size(contents); ++i) state.slots[i] = set.*contents[i];
    state.table = set.CurrentContentTableNumber;
}

void putIntoSet(const gr_attr_dialog_t& row, const State_s& state) {
    const int kind = kindOf(row);
    if (kind == MARK_OF_VIEW)
        return grSetText(static_cast<gr_view_ref_mark_content_at_t*>(row.pCurrentAttributes)->ContentString, state.slots[0]);
    if (gr_mark_grouping_kind(kind)) {
        auto& set = *static_cast<gr_dcd_at_t*>(row.pCurrentAttributes);
        for (size_t i = 0; i < std::size(groupings); ++i) grSetText(set.*groupings[i], state.slots[i]);
        set.CurrentContentTableNumber = state.table;
        return;
    }
    auto& set = *static_cast<gr_mark_at_t*>(row.pCurrentAttributes);
    if (gr_mark_single_content_kind(kind)) {
        for (const size_t i : {0, 1, 3}) grSetText(set.*contents[i], state.slots[0]);
        grSetText(set.ContentString3, state.slots[kind == MARK_OF_PARTS ? 0 : 2]);
    } else {
        for (size_t i = 0; i < std::size(contents); ++i) grSetText(set.*contents[i], state.slots[i]);
    }
    set.CurrentContentTableNumber = state.table;
    if (usualMarkOf(kind)) dropEmptied(set, state, kind);
    if (state.fontOfUsual) {
        grSetText(set.FontAttr.font_name, state.fontOfUsual->font_name);
        set.FontAttr.text_colour = state.fontOfUsual->text_colour;
        set.FontAttr.height = state.fontOfUsual->height;
    }
}

void showContents(const char* dialog, int kind, const gr_mark_font_at_t& font) {
    State_s& state = states[dialog];
    if (gr_mark_grouping_kind(kind))
        gr_dim_grouping_select_number(dialog, state.table);
    else if (!gr_mark_single_content_kind(kind))
        diaSetFieldValue(at("gr_mark_tab_page_option"), &state.table);
    const std::string* shown = state.Shown();
    const bool isUsual = shown && shown->empty() && !state.areEmptied[state.ShownSlot()];
    gr_mark_content_fill_list(dialog, ordinaryContent(),
                              isUsual ? standIn(state, dialog, kind, state.ShownSlot(), font)
                              : shown ? *shown
                                      : "");
    if (gr_mark_merged_content_kind(kind)) gr_mark_content_fill_list(dialog, mergedContent(), state.slots[mergedSlot]);
}

void keepShown(State_s& state, const char* dialog, int kind, const std::string& text) {
    std::string& content = *state.Shown();
    const size_t slot = state.ShownSlot();
    state.areEmptied[slot] = usualMarkOf(kind) && text.empty();
    const gr_mark_font_at_t font = firstFont(ordinaryContent());
    if (text.empty() || !content.empty() || text != standIn(state, dialog, kind, slot, font)) {
        content = text;
    } else if (text == usualContent(dialog, kind, slot, font)) {
        state.fontOfUsual = font;
    }
}

void keepContents(State_s& state, const char* dialog, int kind) {
    if (!state.Shown()) state.table = lastTable;
    // What can't be kept whole leaves the last good content.
    if (const auto text = kind == MERGED_MARK ? std::nullopt : gr_mark_content_list_to_text(ordinaryContent()))
        keepShown(state, dialog, kind, *text);
    if (const auto text = gr_mark_merged_content_kind(kind) ? gr_mark_content_list_to_text(mergedContent()) : std::nullopt)
        state.slots[mergedSlot] = *text;
}

void showCatalogue(const char* dialog, const char* list, const grMarkCatalogue_t* catalogue) {
    diaTableDeleteAllRows(list);
    int id = firstRow;
    for (const grMarkOffer_s& offer : catalogue ? *catalogue : grMarkCatalogue_t()) {
        if (offer.type == MARK_BLOCK_SEPARATOR) continue;  // all groups of a merged mark say the same
        drMarkElement_s element;
        element.kind = offer.type;
        element.name = offer.property;
        gr_mark_content_t row = gr_mark_row(element, dialog);
        const bool isAsked = offer.type == MARK_TEXT || offer.type == MARK_SYMBOL || offer.type == MARK_USER_ATTRIBUTE;
        const bool isProperty = !isAsked && offer.type != MARK_TEMPLATE;
        DString_c label;
        if (isProperty && gr_mark_property_label(&label, offer.type, dialog) && offer.type != MARK_BACK_SPACE)
            grSetText(row.text, std::string(label));
        else
            grSetText(row.text, diaGetLabelText(offer.label));
        diaTableInsertRow(list, id++, 0, &row);
    }
}

void showCatalogues(const char* dialog, int kind) {
    const int table = gr_mark_current_table(dialog);
    showCatalogue(dialog, at("gr_mark_elements"),
                  gr_mark_catalogue_of(kind, dialog, table, kind == MARK_OF_REBAR && gr_mark_any_mesh_selected()));
    if (gr_mark_merged_content_kind(kind)) showCatalogue(dialog, at("gr_merge_elements"), &gr_mark_merge_catalogue());
}

void setSensitive(std::initializer_list<const char*> fields, bool on) {
    for (const char* field : fields) diaSetFieldAttributeFlag(at(field), diaFieldSensitive, on);
}

void resetButtons() {
    setSensitive({"gr_add_element", "gr_remove_element", "gr_internal_frame", "gr_move_element_up", "gr_move_element_down", "FontContainer",
                  "gr_merge_add_element", "gr_merge_remove_element", "gr_merge_internal_frame", "gr_merge_move_element_up",
                  "gr_merge_move_element_down", "merge_FontContainer"},
                 false);
    diaSetFieldAttributeFlag(at("UnitContainer"), diaFieldVisible, false);
}

void showMergedLook(const gr_attr_dialog_t& row) {  // the next elements are written so
    const auto& set = *static_cast<const gr_mark_at_t*>(row.pCurrentAttributes);
    diaSetFieldValue(at("merge_font_name"), set.FontAttr.font_name);
    diaSetFieldValue(at("merge_text_colour"), &set.FontAttr.text_colour);
    diaSetFieldValue(at("merge_height"), &set.FontAttr.height);
    diaSetFieldValue(at("merge_text_frame"), &set.FrameAttr.frame_type);
    diaSetFieldValue(at("merge_text_line_colour"), &set.FrameAttr.line_colour);
}

// In the life of the dialog
// -----------------------------------------------------------------------------------------------------------------------------------

int dialogFilled(gr_attr_dialog_t* row) {
    gr_mark_show_content(row->pDialogName);
    return 1;
}

// Its set has other values now.
int dialogRefreshed(const char* dialog) {
    gr_mark_show_content(dialog);
    return 1;
}
int contentLoaded(gr_attr_dialog_t* row) {
    takeFromSet(*row);
    showContents(row->pDialogName, kindOf(*row), gr_mark_default_font(*row));
    return 1;
}

int contentTaken(gr_attr_dialog_t* row) {
    gr_mark_content_to_set(*row);
    return 1;
}

int contentApplied(gr_attr_dialog_t* row) {
    contentTaken(row);
    if (kindOf(*row) == MARK_OF_VIEW) gr_show_mark_content_in_parent(row->pDialogName);
    if (kindOf(*row) == MARK_OF_DIMENSION) gr_show_dimension_mark_in_parent(row->pDialogName);
    return 1;
}

const bool isHooked = grAddDialogHooks({.pRefreshCB = dialogRefreshed,
                                        .pDisplayCB = dialogFilled,
                                        .pApplyCB = contentApplied,
                                        .pSaveCB = contentTaken,
                                        .pLoadCB = contentLoaded},
                                       {"gr_dsm_attrib",       "gr_apm_attrib",
                                        "gr_djm_attrib",       "gr_smark_attrib",
                                        "gr_pmark_attrib",     "gr_jmark_attrib",
                                        "gr_anpm_attrib",      "gr_vpm_attrib",
                                        "gr_vsm_attrib",       "gr_vjm_attrib",
                                        "gr_vnpm_attrib",      "gr_vnrm_attrib",
                                        "gr_wpm_attrib",       "gr_wnpm_attrib",
                                        "gr_vrm_attrib",       "gr_rebar_mark_attrib",
                                        "gr_mrm_attrib",       "gr_vsurfm_attrib",
                                        "gr_surf_mark_attrib", "gr_note_attrib",
                                        "gr_dim_mark_attrib",  "gr_view_reference_mark_attrib"});

// Where they are shown

struct Panel_s {
    const char *dialog, *place;
};
constexpr Panel_s panels[] = {{"vpm_dial", "vpm."},
                              {"vsm_dial", "vsm."},
                              {"vjm_dial", "vjm."},
                              {"vnpm_dial", "vnpm."},
                              {"vsurfm_dial", "vsurfm."},
                              {"vrm_dial", "vrm."},
                              {"vnrm_dial", "NeighborRebarMark."}};
std::string currentPlace;

const Panel_s* panelOf(const char* dialog, const char* field) {
    const std::string_view name = dialog ? dialog : "", inside = field ? field : "";
    const auto panel = std::ranges::find_if(
        panels, [&](const Panel_s& each) { return name == each.dialog || (name == "view_dial" && inside.starts_with(each.place)); });
    return panel == std::end(panels) ? nullptr : panel;
}

}  // namespace

grMarkFields_c::grMarkFields_c(const char* dialog, const char* field) : window(dialog ? dialog : ""), placeBefore(currentPlace) {
    const bool isWindow = !IsDialogWithPanels("view_dial") || (diaIsDialogDisplayed(dialog) && !IsDialogWithPanels(dialog));
    const Panel_s* panel = isWindow ? nullptr : panelOf(dialog, field);
    const gr_attr_dialog_t* found = FindAttributeDialog(panel ? panel->dialog : dialog);
    if (found) row = *found;
    if (found && panel) {
        window = found->pParentName;
        row.pCurrentAttributes = found->pStoredAttributes;
    }
    currentPlace = panel ? panel->place : "";
    scope.emplace(window.c_str());
    isShown = found && *scope;
}

grMarkFields_c::~grMarkFields_c() { currentPlace = placeBefore; }

const char* gr_mark_field(const char* name) {
    static std::set<std::string> names;  // they last
    return currentPlace.empty() ? name : names.insert(currentPlace + name).first->c_str();
}

// Rows
// --------------------------------------------------------------------------------------------------------------------------------------------------------

gr_mark_content_t gr_mark_row(const drMarkElement_s& element, const char* dialog) {
    gr_mark_content_t row{};
    grSetText(row.text, element.text);
    row.type = element.kind;
    grSetText(row.value, element.name);
    row.pair_id = element.pair;
    row.frame_type = element.frame_type;
    grSetText(row.font_name, element.font);
    row.colour = element.colour;
    row.height = element.height;
    for (size_t i = 0; i < std::size(mergeTexts); ++i) grSetText(row.merge[i], element.merge.*mergeTexts[i]);
    std::ranges::copy(element.pullout, row.pullout);
    row.unit = element.unit;
    row.precision = element.precision;
    row.format = element.format;
    gr_mark_refresh_element_text(row, dialog);
    return row;
}

drMarkElement_s gr_mark_element(const gr_mark_content_t& row) {
    drMarkElement_s element;
    if (row.type == MARK_TEXT || row.type == MARK_SYMBOL) element.text = row.text;
    element.kind = row.type;
    element.name = row.value;
    element.pair = row.pair_id;
    element.frame_type = row.frame_type;
    element.font = row.font_name;
    element.colour = row.colour;
    element.height = row.height;
    for (size_t i = 0; i < std::size(mergeTexts); ++i) element.merge.*mergeTexts[i] = row.merge[i];
    std::ranges::copy(row.pullout, element.pullout.begin());
    element.unit = row.unit;
    element.precision = row.precision;
    element.format = row.format;
    return element;
}

void gr_mark_refresh_element_text(gr_mark_content_t& row, const char* dialog) {
    grSetText(row.text, gr_mark_element_label(row.type, row.value, std::string(row.text), dialog));
}

// Lists
// -------------------------------------------------------------------------------------------------------------------------------------------------------

int gr_mark_new_row_id(const char* dialog) { return ++states[dialog].rowId; }

void gr_mark_insert_row(const char* dialog, const char* list, int position, const gr_mark_content_t& row) {
    diaTableInsertRow(list, gr_mark_new_row_id(dialog), position, &row);
}

std::vector<gr_mark_content_t> gr_mark_read_list_rows(const char* list) {
    std::vector<gr_mark_content_t> rows;
    for (gr_mark_content_t row; diaTableGetRowAt(list, int(rows.size()) + 1, &row);) rows.push_back(row);
    return rows;
}

bool gr_mark_content_fill_list(const char* dialog, const char* list, const std::string& content) {
    diaTableDeleteAllRows(list);
    const auto elements = gr_mark_content_to_elements(content);
    for (const drMarkElement_s& element : elements ? *elements : grMarkElements_t())
        gr_mark_insert_row(dialog, list, 0, gr_mark_row(element, dialog));
    return elements.has_value();
}

std::optional<std::string> gr_mark_content_list_to_text(const char* list) {
    std::vector<int> keys;
    if (kit_dad_listgetitems(list, &keys) != FNK_ERROR_OK) return {};
    grMarkElements_t elements;
    for (const gr_mark_content_t& row : gr_mark_read_list_rows(list)) elements.push_back(gr_mark_element(row));
    if (elements.empty()) return "";
    std::string text = gr_elements_to_mark_content(std::move(elements));
    return text.empty() ? std::nullopt : std::optional(std::move(text));
}

// The dialog
// --------------------------------------------------------------------------------------------------------------------------------------------------

void gr_mark_show_content(const char* dialog) {
    const grMarkFields_c fields{dialog};
    if (!fields) return;
    const int kind = kindOf(fields.Row());
    takeFromSet(fields.Row());
    showContents(dialog, kind, gr_mark_default_font(fields.Row()));
    showCatalogues(dialog, kind);
    if (gr_mark_merged_content_kind(kind)) showMergedLook(fields.Row());
    resetButtons();
}

bool gr_mark_shows_merged_tab(int kind) {
    if (kind == MERGED_MARK) return true;
    const char* tab = gr_mark_merged_content_kind(kind) ? kit_dad_gettabbeditem(at("gr_rebar_mark_tabbed_window")) : nullptr;
    return tab && std::string_view(tab) == at("gr_merged_mark_tab");
}

grMarkLists_s gr_mark_lists(int kind) {
    return gr_mark_shows_merged_tab(kind) ? grMarkLists_s{at("gr_merge_elements"), mergedContent()}
                                          : grMarkLists_s{at("gr_mark_elements"), ordinaryContent()};
}

int gr_mark_current_table(const char* dialog) {
    const auto state = states.find(std::string_view(dialog));
    return state == states.end() ? 0 : state->second.table;
}

bool gr_mark_is_content_dialog(const char* dialog) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    return row && kindOf(*row) != 0;
}

void gr_mark_change_table(const char* dialog) {
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    const int kind = row ? kindOf(*row) : 0;
    if (!kind) return;
    State_s& state = states[dialog];
    keepContents(state, dialog, kind);
    int32_t table = 0;
    if (gr_mark_grouping_kind(kind))
        state.table = gr_dim_grouping_get_number(dialog, state.table);
    else if (diaGetFieldValue(at("gr_mark_tab_page_option"), &table))
        state.table = table;
    showContents(dialog, kind, gr_mark_default_font(*row));
    if (!gr_mark_single_content_kind(kind)) showCatalogues(dialog, kind);
    resetButtons();
}

void gr_mark_content_to_set(const gr_attr_dialog_t& row) {
    const grMarkFields_c fields{row.pDialogName};
    State_s& state = states[row.pDialogName];
    if (fields) keepContents(state, row.pDialogName, kindOf(row));
    putIntoSet(fields ? fields.Row() : row, state);
}

gr_mark_font_at_t gr_mark_default_font(const gr_attr_dialog_t& row) {
    const int kind = kindOf(row);
    if (gr_mark_grouping_kind(kind)) return {};  // only the values count
    gr_mark_font_at_t font = kind == MARK_OF_VIEW ? static_cast<const gr_view_ref_mark_content_at_t*>(row.pCurrentAttributes)->FontAttr
                                                  : static_cast<const gr_mark_at_t*>(row.pCurrentAttributes)->FontAttr;
    if (gr_mark_shows_merged_tab(kind)) {
        char name[256] = "";
        if (diaGetFieldValue(at("merge_font_name"), name)) grSetText(font.font_name, name);
        diaGetFieldValue(at("merge_text_colour"), &font.text_colour);
        diaGetFieldValue(at("merge_height"), &font.height);
    }
    return font;
}

gr_mark_frame_at_t gr_mark_default_frame(const gr_attr_dialog_t& row) {
    const int kind = kindOf(row);
    if (gr_mark_grouping_kind(kind)) return {};
    gr_mark_frame_at_t frame = kind == MARK_OF_VIEW ? static_cast<const gr_view_ref_mark_content_at_t*>(row.pCurrentAttributes)->FrameAttr
                                                    : static_cast<const gr_mark_at_t*>(row.pCurrentAttributes)->FrameAttr;
    if (gr_mark_shows_merged_tab(kind)) {
        diaGetFieldValue(at("merge_text_frame"), &frame.frame_type);
        diaGetFieldValue(at("merge_text_line_colour"), &frame.line_colour);
    }
    return frame;
}

gr_mark_unit_at_t gr_mark_default_unit(const gr_attr_dialog_t& row) {
    return kindOf(row) == MARK_OF_VIEW || gr_mark_grouping_kind(kindOf(row))
               ? gr_mark_unit_at_t()
               : static_cast<const gr_mark_at_t*>(row.pCurrentAttributes)->UnitAttr;
}

bool gr_mark_any_mesh_selected() {
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    return std::ranges::any_of(grseSelectionInfo_c().Items(),
                               [&](const drSelected_s& item) { return plana.GetRebarGroupKind(plana.GetModelObject(item.id)) >= 6; });
}
