/*
 * Carries the marks beside a dimension's value between the dimension, the mark dialogs and the
 * parent dialog of dimensions. One table of places ties each button and dialog to a text, a mark
 * record, a check box and a tag of the dimension, and the other functions look places up there or
 * walk through it. Reading turns a tag into mark content for the kind of object measured; writing
 * stores that content in the library of the drawing and leaves its number in the tag. The parent
 * dialog shows a fixed label in the text field where a mark takes the place of text.
 */
#include "drawings/properties/dimensions/dimension_marks.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <string>
#include <utility>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/marks/mark_contents.h"
#include "drawings/properties/record_layouts.h"
#include "fundora/log.h"
#include "plana/drawings.h"

namespace {

drawings::Drawings_i& plana() { return *drawings::Drawings_i::Get(); }

enum Side_e { ANY, LEFT, RIGHT };
// The member pointers let one loop or template serve all places; text, mark and isOn name the
// members of the set that belong together.
struct Place_s {
    const char *button, *dialog;
    char (gr_dim_at_t::*text)[32];
    gr_mark_at_t gr_dim_at_t::*mark;
    int gr_dim_at_t::*isOn;
    int tag;  // of drDimension_s::tags; -1 the prefix, -2 the postfix
    Side_e side;
};
// The names are pasted together: "Prefix" gives the button "butPrefixMark" and the members
// aPrefix, PrefixMark and Prefix_en. Tags 0 to 6 are both the index in the array of tags and the
// bit in tag_rotation.
constexpr Place_s places[] = {
#define PLACE(button, dialog, name, tag, side) \
    { "but" button "Mark", "dim_" dialog "_mark_dial", &gr_dim_at_t::a##name, &gr_dim_at_t::name##Mark, &gr_dim_at_t::name##_en, tag, side }
    PLACE("Prefix", "prefix", Prefix, -1, ANY),
    PLACE("Postfix", "postfix", Postfix, -2, ANY),
    PLACE("LeftUpperTag", "left_upper_tag", LeftUpperTag, 0, LEFT),
    PLACE("LeftMiddleTag", "left_middle_tag", LeftMiddleTag, 1, LEFT),
    PLACE("LeftLowerTag", "left_lower_tag", LeftLowerTag, 2, LEFT),
    PLACE("MiddleLowerTag", "middle_lower_tag", MiddleLowerTag, 3, ANY),
    PLACE("RightLowerTag", "right_lower_tag", RightLowerTag, 4, RIGHT),
    PLACE("RightMiddleTag", "right_middle_tag", RightMiddleTag, 5, RIGHT),
    PLACE("RightUpperTag", "right_upper_tag", RightUpperTag, 6, RIGHT),
#undef PLACE
};

// Being a template, it returns a const tag for a const dimension and a writable one otherwise. The
// prefix and postfix must be told apart first, as their negative numbers are no valid index.
template <class Dimension>
auto& tagAt(Dimension& dimension, const Place_s& place) {
    return place.tag == -1 ? dimension.prefix : place.tag == -2 ? dimension.postfix : dimension.tags[size_t(place.tag)];
}

// Each kind of measured objects has its own content.
std::pair<char (gr_mark_at_t::*)[4096], int> contentOf(const drDimension_s& dimension) {
    // Only the first object decides, so one dimension is taken to measure objects of one kind.
    // Without objects the kind is 0 and the default content is used. The second value is the
    // number of the content table that the dialog opens.
    switch (dimension.objects.empty() ? 0 : plana().GetModelObjectKind(dimension.objects.front())) {
        case GR_K_BOLT: return {&gr_mark_at_t::ContentString2, 1};
        case GR_K_REBAR: return {&gr_mark_at_t::ContentString4, 2};
        case GR_K_SURFACING: return {&gr_mark_at_t::ContentString3, 3};
        default: return {&gr_mark_at_t::ContentString1, 0};
    }
}

enum TagKind_e { NOTHING, PLAIN_TEXT, MARK };

void writeRotation(const gr_mark_at_t& set, drDimension_s& dimension, const Place_s& place) {  // only tags can be turned upwards
    // Tag 3 has bit 8. The prefix and postfix get 0, with which both branches below leave
    // tag_rotation unchanged.
    const uint32_t bit = place.tag < 0 ? 0 : 1u << place.tag;
    dimension.tag_rotation = set.Rotation ? dimension.tag_rotation | bit : dimension.tag_rotation & ~bit;
}

void readTag(gr_mark_at_t& set, const drDimension_s& dimension, const Place_s& place) {
    const drTag_s& tag = tagAt(dimension, place);
    set.Rotation = place.tag >= 0 && (dimension.tag_rotation >> place.tag & 1);
    const auto [text, table] = contentOf(dimension);
    // Plain text is turned into mark content in the font, colour and height of the dimension, so
    // that the mark dialog can start from it. Otherwise the stored content is read by its number.
    const std::string content = tag.kind == PLAIN_TEXT && !tag.text.empty()
                                    ? gr_text_to_mark_content(tag.text, dimension.font, dimension.text_colour, dimension.text_height)
                                    : plana().GetStoredText(tag.content);
    // A content of 4096 characters or more, which leaves no room for the closing zero, is shown as
    // empty and not cut, since a piece of it would be no valid content.
    grSetText(set.*text, content.size() < sizeof(set.*text) ? content : "");
    set.CurrentContentTableNumber = table;
    grSetText(set.FontAttr.font_name, dimension.font.value);
    set.FontAttr.text_colour = dimension.text_colour;
    set.FontAttr.height = dimension.text_height;
    set.FrameAttr.line_colour = dimension.text_colour;
    // The frame type in the dialog starts at 1, so a tag with 0 is shown as 1.
    set.FrameAttr.frame_type = std::max(tag.frame_type, 1);
}

void writeTag(const gr_mark_at_t& set, const drDimension_s& dimension, drTag_s& tag, bool onlyEnabled = true) {
    if (onlyEnabled && !set.content_en) return;
    std::string content = set.*contentOf(dimension).first;
    // A dimension without objects has been given ContentString1 above. If that is empty, the first
    // filled one of the contents for bolts, bars and surfacing is taken, in that order.
    if (dimension.objects.empty())  // a new one, which doesn't know yet what it measures
        for (const auto text : {&gr_mark_at_t::ContentString2, &gr_mark_at_t::ContentString4, &gr_mark_at_t::ContentString3})
            if (content.empty()) content = set.*text;
    // An equal content is left alone, so nothing is stored again for a tag that already shows it.
    if (tag.kind == MARK && plana().GetStoredText(tag.content) == content) return;
    // The old number goes along and the returned one replaces it. The text is cleared because the
    // tag now shows the content; an empty content leaves the tag with nothing.
    tag.content = plana().StoreText(tag.content, content);
    tag.text.clear();
    tag.kind = content.empty() ? NOTHING : MARK;
}

// The dialog of a mark
// ----------------------------------------------------------------------------------------------------------------------------

drDimension_s& dimensionOf(drObject_c& object) { return static_cast<drDimension_s&>(object.Record()); }
bool isDimension(drObject_c& object) { return dynamic_cast<drDimensionBase_c*>(&object); }

// The table of kinds holds plain function pointers, which can't carry a place with them. So the
// place is a template argument and each place gets its own pair of functions.
template <size_t place>
void readMark(void* to, const drObject_c& object) {
    const auto& dimension = static_cast<const drDimension_s&>(object.Record());
    readTag(*static_cast<gr_mark_at_t*>(to), dimension, places[place]);
}
template <size_t place>
void writeMark(const void* from, drObject_c& object) {
    drDimension_s& dimension = dimensionOf(object);
    const Side_e side = places[place].side;  // these stand at the ends of the set
    // Left tags are written only where the set has them at this dimension, and right ones
    // likewise. A dimension elsewhere in the set is skipped without change, rotation included.
    if (side == LEFT && !plana().HasLeftTags(dimension.id, dimension.set)) return;
    if (side == RIGHT && !plana().HasRightTags(dimension.id, dimension.set)) return;
    const auto& set = *static_cast<const gr_mark_at_t*>(from);
    writeTag(set, dimension, tagAt(dimension, places[place]));
    // Rotation needs two ticks, that of the content and its own.
    if (set.content_en && set.Rotation_en) writeRotation(set, dimension, places[place]);
}
template <size_t... place>
constexpr auto kindsOf(std::index_sequence<place...>) {
    return std::array{grObjectKind_s{places[place].dialog, isDimension, readMark<place>, writeMark<place>}...};
}
// Made from the places by index, so a line added there gets its object kind here without further
// work.
constexpr auto kinds = kindsOf(std::make_index_sequence<std::size(places)>());

const char* GetMarkContentDialogInstanceByButtonName(std::string_view button) {
    // This dialog belongs to the settings of drawings and is in no place, so it must be answered
    // before the search.
    if (button == "butEditRebarDimMarkContent") return "rebar_dimension_mark_dial";
    const auto place = std::ranges::find(places, button, [](const Place_s& p) { return std::string_view(p.button); });
    if (place != std::end(places)) return place->dialog;
    mainReportAssert("Invalid dialog name in GetMarkContentDialogInstanceByButtonName", "gr_dim_mark_attr", __LINE__);
    return nullptr;
}

int grDisplayDimensionMarkDialogCB(const char*, const char* button) {
    const char* dialog = GetMarkContentDialogInstanceByButtonName(button ? button : "");
    // An unknown or null button has no dialog to fill, and the callback ends before anything is
    // opened.
    if (!dialog) return FNK_ERROR_REFUSED;
    const int result = gr_fill_attr_dialog(dialog);
    const diaCurrentDialogScope_c scope{dialog};
    const auto place = std::ranges::find(places, std::string_view(dialog), &Place_s::dialog);
    const bool isOfSettings = place == std::end(places);  // of bars, in the settings of drawings
    // The test for the end of the places comes first, as the iterator may not be read there.
    // Prefix and postfix have negative tags, so the rotation is hidden for them too.
    diaSetFieldAttributeFlag("conRotation", diaFieldVisible, !isOfSettings && place->tag >= 0);
    for (const char* ofDimensions : {"apply", "modify", "get", "all_values"})
        diaSetFieldAttributeFlag(ofDimensions, diaFieldVisible, !isOfSettings);
    return result;
}

}  // namespace

DA_CALLBACK(grDisplayDimensionMarkDialogCB);

std::span<const grObjectKind_s> gr_dimension_mark_kinds() { return kinds; }

void gr_dimension_marks_from_dimension(gr_dim_at_t& set, const drDimension_s& dimension) {
    for (const Place_s& place : places) {
        const drTag_s& tag = tagAt(dimension, place);
        readTag(set.*place.mark, dimension, place);
        // The label overwrites the text of the place. It is the sign by which
        // gr_dimension_marks_to_dimension later knows that the mark counts and not the text.
        if (tag.kind > PLAIN_TEXT) grSetText(set.*place.text, diaGetLabelText("albl__Mark__"));
    }
}

void gr_dimension_marks_to_dimension(const gr_dim_at_t& set, drDimension_s& dimension, bool onlyEnabled) {
    const std::string_view itsMark = diaGetLabelText("albl__Mark__");
    for (const Place_s& place : places) {
        if (onlyEnabled && !(set.*place.isOn)) continue;
        drTag_s& tag = tagAt(dimension, place);
        // The label selects the mark. Another text matters here only if the tag is still a mark:
        // it then becomes plain text, or nothing if the text is empty. Tags that are plain already
        // are left to gr_dim_to_dimension, which in turn skips marks.
        if (set.*place.text == itsMark) {
            writeTag(set.*place.mark, dimension, tag, onlyEnabled);
            if (!onlyEnabled || (set.*place.mark).content_en) writeRotation(set.*place.mark, dimension, place);
        } else if (tag.kind == MARK) {
            tag.text = set.*place.text;
            tag.kind = tag.text.empty() ? NOTHING : PLAIN_TEXT;
        }
    }
}

void gr_show_dimension_mark_in_parent(const char* markDialog) {
    const auto place = std::ranges::find(places, std::string_view(markDialog), [](const Place_s& p) { return std::string_view(p.dialog); });
    const gr_attr_dialog_t* row = FindAttributeDialog(markDialog);
    // Ends for the mark dialog of bars too, which has no place and so no field in a parent.
    if (place == std::end(places) || !row) return;
    const auto& mark = *static_cast<const gr_mark_at_t*>(row->pCurrentAttributes);
    const diaCurrentDialogScope_c scope{row->pParentName};
    if (!scope || !mark.content_en) return;
    const std::string name = place->button, field = 'a' + name.substr(3, name.size() - 7);  // "butPrefixMark" stands beside "aPrefix"
    const std::string_view itsMark = diaGetLabelText("albl__Mark__");
    char shown[80] = "";
    diaGetFieldValue(field.c_str(), shown);
    // One filled content of the four is enough to show the label. With all empty, only the label
    // itself is removed, so a text typed by the user stays.
    if (*mark.ContentString1 || *mark.ContentString2 || *mark.ContentString3 || *mark.ContentString4)
        diaSetFieldValue(field.c_str(), itsMark.data());
    else if (shown == itsMark)
        diaSetFieldValue(field.c_str(), "");
    else
        return;
    // Ticks the box of the changed field; "aPrefix" without its first letter gives "Prefix_en".
    // The early return above leaves the box alone when nothing was changed.
    diaEnableOnCB(row->pParentName, field.c_str(), (field.substr(1) + "_en").c_str());
}
