/*
 * Builds the text of a label item by item and draws the result. AddLabelItem fetches the object by
 * its id, itemText chooses the source by the kind of item, and the text found is appended with a
 * blank. An empty optional means that the object has no such item, which adds nothing; an empty
 * text is still an item. drDrawLabelText is called once the items have been added.
 */
#include "view/drawers/dr_label_drawer.h"

#include <memory>
#include <optional>

#include "base/model_library.h"
#include "corpa/objects/profile_data.h"
#include "dialogs/object/attribute_texts.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "plana/drawings.h"
#include "view/drawers/dr_kernel.h"

namespace {

using Text_t = std::optional<std::string>;

// These numbers arrive from the drawing library as the kind of an item, so they must keep their
// values.
enum LabelItem_e {
    MATERIAL = 10,
    ATTRIBUTE = 16,
    ASSEMBLY_POSITION = 22,
    PART_POSITION = 23,
    PROFILE = 24,
    NAME = 25,
    CLASS = 38,
    CAST_UNIT = 91
};

Text_t property(const coCommonObject_c& object, const char* name) {
    std::string text;
    return object.GetProperty(name, text) ? Text_t(text) : std::nullopt;
}

Text_t reportedValue(int id, const std::string& name) {
    std::string text;
    return drawings::Drawings_i::Get(0)->GetReportProperty(name, id, text) ? Text_t(text) : std::nullopt;
}

// Objects outside cast units have no such item. An empty name stands for the position of the cast
// unit.
Text_t castUnit(int id, const std::string& name) {
    return models().IsInCastUnit(id) ? reportedValue(id, name.empty() ? "CAST_UNIT_POS" : name) : std::nullopt;
}

// Looks for the object's own attribute first and falls back on the report property of that name.
// The walk keeps its place in the object, so it has to be started anew each time.
Text_t userAttribute(coCommonObject_c& object, const std::string& wanted) {
    std::string name;
    PropertyValue_s value;
    object.StartUserAttributes();
    while (object.NextUserAttribute(name, value)) {
        if (name != wanted) continue;
        const int type = object.GetType();
        Text_t text = value.kind == 1 ? tools::FormatText("%.3f", value.number) : value.text;
        // An integer may stand for an option or a date, so those texts are tried first. Only when
        // neither exists does 3 show as "3"; a number of kind 1, such as 2.5, shows as "2.500".
        if (value.kind == 0) {
            text = od_get_option_value_label(type, name, value.integer, false);
            if (!text) text = od_get_date_attribute_text(type, name, value.integer);
            if (!text) text = std::to_string(value.integer);
        }
        return od_format_attribute_value(type, name, *text).value_or(*text);
    }
    return reportedValue(object.GetId(), wanted);
}

Text_t position(int id, bool ofAssembly) {
    std::string assembly, part;
    const bool hasBoth = drawings::Drawings_i::Get(0)->GetPositionTexts(id, assembly, part);
    if (!hasBoth && models().dbGetObjectType(id) != DB_PART) return {};  // a part that was never numbered shows just that
    const std::string& text = ofAssembly ? assembly : part;
    // An assembly position is in doubt when the assembly isn't numbered, whatever the state of the
    // part. "B/1" then becomes "B/1(?)", and a text that ends with the mark already isn't marked
    // twice.
    const bool isInDoubt = !models().IsNumbered(ofAssembly ? models().GetAssemblyOf(id) : id);
    return isInDoubt && !text.ends_with("(?)") ? text + "(?)" : text;
}

Text_t itemText(coCommonObject_c& object, int kind, const std::string& name) {
    switch (kind) {
        case MATERIAL: return property(object, "proMATERIAL");
        case NAME: return property(object, "proNAME");
        case CLASS: return property(object, "proCLASS");
        case PROFILE: {
            // Only a profile whose size data has a type is converted; other names are shown as
            // they are.
            const Text_t profile = property(object, "proPROFILE");
            return profile && model::GetProfileSize(*profile).type ? models().ProfileToCurrent(models().ConvertProfileName(*profile))
                                                                   : profile;
        }
        case CAST_UNIT: return castUnit(object.GetId(), name);
        // The cast unit position may also come as an attribute, and goes the same way as its own
        // kind so that the check for cast units holds.
        case ATTRIBUTE: return name == "CAST_UNIT_POS" ? castUnit(object.GetId(), name) : userAttribute(object, name);
        case ASSEMBLY_POSITION:
        case PART_POSITION: return position(object.GetId(), kind == ASSEMBLY_POSITION);
    }
    qzAssert(false, "false");
    return {};
}

}  // namespace

bool drLabelDrawer_ci::AddLabelItem(const char* name, int id, int, int, int, int kind, int) {
    // The object fetched here is owned and deleted on return.
    const std::unique_ptr<coCommonObject_c> object(models().GetObject(id));
    const Text_t item = object ? itemText(*object, kind, name ? name : "") : std::nullopt;
    if (item) text += *item + ' ';
    return item.has_value();
}

bool drDrawLabelText(const drLabelDrawer_ci& label, const Vector_c& at, double radians) {
    if (label.GetText().empty()) return false;
    ndr_select_view_font();
    ndr_text_at({at.x, at.y, 0}, radians, label.GetText());
    return true;
}
