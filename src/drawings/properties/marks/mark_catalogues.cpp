/*
 * Builds the lists of elements that marks can offer, once at start-up, each picked by type from
 * one table of labels and property names. The definition name of a dialog gives its kind, and the
 * kind chooses the list, for some kinds together with the tab, the dialog's name or the mesh flag.
 * The remaining functions turn an element type into the label that lists show or the property name
 * that contents use. Nothing here changes after start-up, so the pointers handed out stay valid.
 */
#include "drawings/properties/marks/mark_catalogues.h"

#include <algorithm>
#include <iterator>
#include <string_view>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/tools/dstring.h"
#include "fundora/log.h"

namespace {

// Searched by type from the top, so a second row of the same type would not be found.
constexpr grMarkOffer_s elements[] = {
#include "drawings/properties/marks/mark_elements.inc"
};

// Keeps the order given: first the types of the mark itself, then the common ones. Each type must
// have a row in elements, because the hit is used without a test.
grMarkCatalogue_t catalogue(std::initializer_list<int> types, std::initializer_list<int> last) {
    grMarkCatalogue_t offers;
    for (const auto& part : {types, last})
        for (const int type : part) offers.push_back(*std::ranges::find(elements, type, &grMarkOffer_s::type));
    return offers;
}

// The template, 89, has to stay last: ofDimensions takes it away with pop_back.
const std::initializer_list<int> anything = {1, 3, 90, 2, 46, 16, 89};  // what every mark can say
// Follows the one or two types that a view catalogue begins with. User attributes (16) and
// templates (89) are not among them.
const std::initializer_list<int> ofView = {84, 85, 86, 1, 3, 90, 2, 46};
const std::initializer_list<int> grouped = {1, 3, 46, 16};
const std::initializer_list<int> partTypes = {22, 23, 24, 10, 25, 38, 58, 28, 26, 27, 29, 57, 48, 49};
const std::initializer_list<int> boltTypes = {7, 8, 9, 10, 11, 12, 13, 14, 15, 17, 18, 19, 20, 47, 21, 48, 49};
const std::initializer_list<int> rebarTypes = {35, 36, 37, 38, 40, 41, 42, 43, 44, 45, 50, 51, 52, 91, 60};
const std::initializer_list<int> meshTypes = {35, 36, 73, 38, 61, 62, 41, 42, 43, 44, 63, 64, 65, 66, 67, 68, 69, 70, 74, 75, 60};

// The order of definitions counts: these are built from the lists above, and the arrays below copy
// them.
const grMarkCatalogue_t parts = catalogue(partTypes, anything), bolts = catalogue(boltTypes, anything),
                        rebars = catalogue(rebarTypes, anything), meshes = catalogue(meshTypes, anything),
                        surfaces = catalogue({35, 10, 38, 76, 77}, anything), chamfers = catalogue({35, 26, 87, 88}, anything),
                        pours = catalogue({10}, anything), pourBreaks = catalogue({}, anything),
                        merge = catalogue({53, 55, 56, 54}, {1, 3, 90, 2, 46});
// The second offer is type 25, MARK_NAME, which the contents of connections call JOINT_NAME. The
// index is fixed, so another type put in front would get the name instead.
// gr_mark_element_property reads the table and does not know of this change.
const grMarkCatalogue_t connections = [] {
    grMarkCatalogue_t offers = catalogue({30, 25, 31, 32, 79, 33, 34}, anything);
    offers[1].property = "JOINT_NAME";
    return offers;
}();
// The index is the tab of the dialog. ofDimensions takes the first five, so the order matters to
// both.
const grMarkCatalogue_t ofNotes[] = {parts, bolts, rebars, surfaces, chamfers, pours, pourBreaks};
const grMarkCatalogue_t ofGroupings[] = {catalogue(partTypes, grouped), catalogue(boltTypes, grouped),
                                         catalogue({35, 10, 38, 58, 39, 59}, grouped), catalogue({}, grouped)};
// The index is gr_mark_view_family minus 1: detail marks at 0, plain views at 4.
const grMarkCatalogue_t ofViews[] = {catalogue({81}, ofView), catalogue({81, 80}, ofView), catalogue({82}, ofView),
                                     catalogue({82, 80}, ofView), catalogue({83, 80}, ofView)};
const auto ofDimensions = [] {  // no templates in dimensions
    std::vector<grMarkCatalogue_t> tags(ofNotes, ofNotes + 5);
    for (grMarkCatalogue_t& offers : tags) offers.pop_back();
    return tags;
}();

// The place in this list is the kind, counted from 1, and grMarkDialog_e and the switch below rely
// on it: "gr_smark_attrib" is fourth and MARK_OF_BOLTS is 4. A name put in between would shift all
// that follow.
constexpr std::string_view definitions[] = {  // kind 1, 2 …
    "gr_dsm_attrib",
    "gr_apm_attrib",
    "gr_djm_attrib",
    "gr_smark_attrib",
    "gr_pmark_attrib",
    "gr_jmark_attrib",
    "gr_anpm_attrib",
    "gr_vpm_attrib",
    "gr_vsm_attrib",
    "gr_vjm_attrib",
    "gr_vnpm_attrib",
    "gr_vnrm_attrib",
    "gr_wpm_attrib",
    "gr_wnpm_attrib",
    "gr_mark_font",
    "gr_mark_frame",
    "gr_vrm_attrib",
    "gr_rebar_mark_attrib",
    "gr_mark_text",
    "gr_mark_symbol",
    "gr_mark_user_defined_attribute",
    "gr_merge_block_prefix_dialog",
    "gr_merge_groups_dist_dialog",
    "gr_merge_block_separator_dialog",
    "gr_mrm_attrib",
    "gr_mark_pullout",
    "gr_vsurfm_attrib",
    "gr_surf_mark_attrib",
    "gr_note_attrib",
    "gr_adcd_attrib",
    "gr_wdcd_attrib",
    "gr_cudcd_attrib",
    "gr_dim_mark_attrib",
    "gr_view_reference_mark_attrib",
    "gr_mark_template"};

// The contents that drawings begin with name their values as reports do.
std::string labelOfAttribute(const std::string& name) {
    constexpr std::pair<std::string_view, const char*> labels[] = {{"PROFILE", "albl_Profile"},
                                                                   {"HOLES_IN_VIEW", "albl_Holes"},
                                                                   {"BOLT_NUMBER", "albl_Number_of_bolts"},
                                                                   {"BOLT_DIAMETER", "albl_Bolt_diameter"},
                                                                   {"CONNECTION_CODE", "albl_Code"},
                                                                   {"NUMBER", "albl_Number"},
                                                                   {"SIZE", "albl_Diameter"},
                                                                   {"REBAR_POS", "albl_Position2"},
                                                                   {"CC_MAX", "albl_cc_max"},
                                                                   {"SURFACING_NAME", "albl_Surfacing_name"}};
    const auto found = std::ranges::find(labels, std::string_view(name), &std::pair<std::string_view, const char*>::first);
    // PROFILE is shown by the text of albl_Profile; a name without a row here is shown as it
    // stands.
    return found == std::end(labels) ? name : diaGetLabelText(found->second);
}

// Takes any index: a tab that is not there, or view family 0 turned into -1, gives null.
const grMarkCatalogue_t* at(std::span<const grMarkCatalogue_t> catalogues, int index) {
    return index >= 0 && index < int(catalogues.size()) ? &catalogues[index] : nullptr;
}

}  // namespace

int gr_mark_kind_of_set(const char* definition) {
    const auto found = std::ranges::find(definitions, std::string_view(definition ? definition : ""));
    return found == std::end(definitions) ? 0 : int(found - std::begin(definitions)) + 1;
}

bool gr_mark_single_content_kind(int kind) {
    constexpr int single[] = {3, MARK_OF_BOLTS, MARK_OF_PARTS, MARK_OF_CONNECTIONS, 10, MARK_OF_REBAR, 27, 28, MARK_OF_VIEW};
    return std::ranges::count(single, kind);
}

bool gr_mark_merged_content_kind(int kind) { return kind == MARKS_OF_NEIGHBOUR_REBARS || kind == MARKS_OF_REBARS || kind == MERGED_MARK; }
// Kind 31 has no name in the enum but lies in the range, so the three kinds must stay consecutive.
bool gr_mark_grouping_kind(int kind) { return kind >= GROUPING_OF_ASSEMBLIES && kind <= GROUPING_OF_CAST_UNITS; }

int gr_mark_view_family(const char* dialog) {
    constexpr std::string_view families[] = {"detail_mark_a", "detail_view_label_a", "section_mark_a", "section_view_label_a",
                                             "view_label_a"};
    const std::string_view name = dialog ? dialog : "";
    for (size_t i = 0; i < std::size(families); ++i)  // "view_label_a" is also the end of two others
        if (name.find(families[i]) != name.npos) return int(i) + 1;
    return 0;
}

// What table means depends on the kind: for both lists of rebar marks 2 stands for meshes, for
// notes, groupings and dimensions it is an index, and elsewhere it is ignored. isMesh counts for
// MARK_OF_REBAR alone, dialog for MARK_OF_VIEW alone.
const grMarkCatalogue_t* gr_mark_catalogue_of(int kind, const char* dialog, int table, bool isMesh) {
    switch (kind) {
        case 1:
        case MARK_OF_BOLTS:
        case 9: return &bolts;
        case 2:
        case MARK_OF_PARTS:
        case 7:
        case 8:
        case 11:
        case 13:
        case 14: return &parts;
        case 3:
        case MARK_OF_CONNECTIONS:
        case 10: return &connections;
        case MARKS_OF_NEIGHBOUR_REBARS:
        case MARKS_OF_REBARS: return table == 2 ? &meshes : &rebars;
        case MARK_OF_REBAR: return isMesh ? &meshes : &rebars;
        case 27:
        case 28: return &surfaces;
        case MARK_NOTE: return at(ofNotes, table);
        case GROUPING_OF_ASSEMBLIES:
        case GROUPING_OF_ASSEMBLIES + 1:
        case GROUPING_OF_CAST_UNITS: return at(ofGroupings, table);
        case MARK_OF_DIMENSION: return at(ofDimensions, table);
        case MARK_OF_VIEW: return at(ofViews, gr_mark_view_family(dialog) - 1);
        default: return nullptr;
    }
}

const grMarkCatalogue_t& gr_mark_merge_catalogue() { return merge; }

bool gr_mark_property_label(DString_c* to, int type, const char* dialog) {
    if (!to) return false;
    // True although nothing is appended: such an element is labelled by its own name, which is not
    // known here.
    if (type == MARK_USER_ATTRIBUTE) return true;
    // Types 7 to 88 and 91 go on. Texts, symbols, frames, templates and spaces have no property to
    // name.
    if (type < 7 || type >= MARK_TEMPLATE) {
        if (type != 91) return false;
    }
    const char* label = nullptr;
    if (type == MARK_BACK_SPACE)
        label = "albl_Back_space";
    else if (type == 71 || type == 72)
        label = type == 71 ? "albl_Mesh_net_area" : "albl_Mesh_cross_area";
    else if ((type == 81 || type == 82) && gr_mark_view_family(dialog) == 5)
        label = "albl_View_name";
    else if (const auto found = std::ranges::find(elements, type, &grMarkOffer_s::type); found != std::end(elements))
        label = found->label;
    // Appended, not assigned, so a caller can put something in front.
    if (label) *to = std::string(*to) + diaGetLabelText(label);
    return label != nullptr;
}

// Texts and symbols show what they say, spacing and frame ends a sign of their own, and everything
// else its name between the start and end signs.
std::string gr_mark_element_label(int type, const std::string& name, const std::string& text, const char* dialog) {
    const auto say = [](const char* key) { return std::string(diaGetLabelText(key)); };
    const auto bracketed = [&](const std::string& inside) {
        return say("albl_Mark_element_start_symbol") + inside + say("albl_Mark_element_end_symbol");
    };
    switch (type) {
        case MARK_TEXT:
        case MARK_SYMBOL: return text;
        case MARK_LINE_FEED: return say("albl_Mark_line_feed_symbol");
        case MARK_BACK_SPACE: return say("albl_Mark_back_space_symbol");
        case MARK_SPACE: return say("albl_Mark_space_symbol");
        case MARK_FRAME_START: return say("albl_Mark_frame_start_symbol");
        case MARK_FRAME_END: return say("albl_Mark_frame_end_symbol");
        case MARK_TEMPLATE: return bracketed(say("albl_Template") + " - " + name);
        case MARK_USER_ATTRIBUTE: return bracketed(labelOfAttribute(name));
        default: break;
    }
    DString_c label;
    // The result is not needed: a type without a label leaves the brackets empty.
    gr_mark_property_label(&label, type, dialog);
    return bracketed(std::string(label));
}

std::string GetMarkElementPropertyName(int type) {
    const auto found = std::ranges::find(elements, type, &grMarkOffer_s::type);
    if (found == std::end(elements)) {
        mainReportAssert("!\"Failed to find PropertyName for the given PropertyType.\"", "gr_mark_content_attr_hdl", __LINE__);
        return "";
    }
    // Falls back to the label where the table has no property name, while gr_mark_element_property
    // gives "" for the same type.
    return *found->property ? found->property : diaGetLabelText(found->label);
}

const char* gr_mark_element_property(int type) {
    const auto found = std::ranges::find(elements, type, &grMarkOffer_s::type);
    return found == std::end(elements) ? "" : found->property;
}
