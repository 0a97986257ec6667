/*
 * Turns the attributes of a model object into report text. An attribute is first looked up among
 * the definitions of the attribute dialogs: if one is found, its unit code and options decide how
 * the value is written, otherwise the stored type and the name do. io_inquire_add_user_attributes
 * builds a whole section in this way and adds access rights, while io_get_attribute_text formats a
 * single defined value. Both go through definedValue, so a defined attribute reads the same in
 * either place.
 */
#include "reports/inquiry/attribute_section.h"

#include <algorithm>
#include <optional>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/tools/unit_settings.h"
#include "corpa/inquire/content_value.h"
#include "dialogs/controls/unit_formatters.h"
#include "dialogs/object/attribute_texts.h"
#include "dialogs/object/engine/queries.h"
#include "dialogs/object/user_attribute_values.h"
#include "fundora/date.h"

namespace {

using Attribute_t = model::AttributeRow_s;
// The order matters: io_get_attribute_text stores the index of the value's variant as the type, so
// integer, double and text must stay 0, 1 and 2.
enum ValueType_e { Integer, Double, Text };
// The negative codes mark values without a physical unit. The three date codes must stay
// consecutive, since definedValue tests them as a range.
enum Unit_e {
    FlagUnit = -3,
    IntegerUnit = -2,
    TextUnit = -1,
    Temperature = 300,
    PlainNumber = 400,
    Date = 401,
    DateAndMinute = 402,
    DateAndSecond = 403
};

// Converting a double that doesn't fit into an int is undefined, so it is limited first:
// 3000000000 becomes 2147483647. Fractions are cut off.
int wholeOf(const Attribute_t& attribute) { return int(std::clamp(attribute.number, -2147483648.0, 2147483647.0)); }
// The label serves as key and as fallback, so a label without a translation is shown as it is.
std::string translated(const std::string& label) { return msgGetTextOrDefault("j_d", label, label); }

// Fields that the dialog keeps for its own use; the section leaves them out.
bool belongsToDialog(std::string_view name) {
    constexpr std::string_view fields[] = {"name_enable",         "get_menu",     "saveas_file",
                                           "AssemblyStartNumber", "AssemblyName", "AssemblyPrefix"};
    return std::ranges::count(fields, name) > 0;
}

std::optional<od_attribute_info_s> definitionOf(const std::string& name, int objectType) {
    // Part definitions are tried first, whatever the object type. Then the dialogs of the type are
    // searched in order, and the first match wins.
    if (auto ofParts = od_find_part_attribute_info(name)) return ofParts;
    for (const std::string& dialog : uda_dialogs_of_object_type(objectType))
        for (const od_attribute_info_s& info : od_attribute_tables(dialog))
            if (info.name == name) return info;
    return {};
}

std::string dateText(int moment, int unit) {
    // Zero and negative moments count as no date.
    if (moment <= 0) return "";
    optOptions_c& options = optOptions_c::Get();
    return tools::get_date_time_string_ex(moment, {.withTime = unit != Date,
                                                   .withSeconds = unit == DateAndSecond,
                                                   .imperialDate = options.IsImperialDate(),
                                                   .imperialTime = options.IsImperialTime()});
}

// The order of the tests decides: text first, then unset values, dates and option labels, and only
// then plain numbers and units.
std::string definedValue(const Attribute_t& attribute, int unit, int objectType, bool trimmed) {
    if (attribute.type == Text) return od_format_attribute_value(objectType, attribute.name, attribute.text).value_or(attribute.text);
    const int whole = wholeOf(attribute);
    // An unset value has to be caught before the date and unit branches, which would otherwise
    // write it as if it were a real number.
    if (whole == OD_UNSET_INTEGER || unit == FlagUnit) return "";
    if (unit >= Date && unit <= DateAndSecond) return dateText(whole, unit);
    // For an attribute with options the stored number is only a choice, so its translated label is
    // shown. A number without a label goes on to the tests below.
    if (attribute.type == Integer)
        if (const auto option = od_get_option_value_label(objectType, attribute.name, whole, false)) return translated(*option);
    if (unit == IntegerUnit) return std::to_string(whole);
    if (unit == TextUnit) return attribute.text;
    // Temperatures need an offset as well as a factor, so they are converted here before the
    // common formatting.
    const double number = unit == Temperature  // the scales don't begin at the same place
                              ? untKelvinToDisplay(attribute.number) * units::GetConversionFactor(untGetUnitSettings(), Temperature)
                              : attribute.number;
    return untFormatUnitValue(unit, number, trimmed);
}

std::string undefinedValue(const Attribute_t& attribute, bool trimmed) {
    if (attribute.type == Text) return attribute.text;
    const std::string& name = attribute.name;
    if (name == "DateAndTime") return dateText(wholeOf(attribute), DateAndMinute);  // when a reference model was inserted
    if (attribute.type != Double) return std::to_string(wholeOf(attribute));
    // Without a definition only the name can tell a length: "TILE_A" is written as one, "TILE_TC"
    // as a plain number.
    const bool isLength = name.starts_with("TILE_") && name.find("MC") == name.npos && name.find("TC") == name.npos;
    return untFormatUnitValue(isLength ? int(IO_LENGTH) : PlainNumber, attribute.number, trimmed);
}

std::optional<std::string> io_inquire_format_user_attribute(const Attribute_t& attribute, int objectType, bool trimmed) {
    const std::string& name = attribute.name;
    if (const auto definition = definitionOf(name, objectType)) {
        const std::string label = translated(definition->label.empty() ? name : definition->label);
        return io_inquire_pad_label(label + io_inquire_unit_suffix(definition->unitCode)) +
               definedValue(attribute, definition->unitCode, objectType, trimmed);
    }
    // Tested after the search for a definition, so a reserved name that a dialog defines is still
    // shown. An empty result tells the caller to write no line.
    if (models().IsReservedName(name) || name.starts_with("__") || name == "gr_xaxes_reversed") return {};
    return io_inquire_pad_label(name) + undefinedValue(attribute, trimmed);
}

std::string privilegeName(int privilege) {
    constexpr const char* keys[] = {"albl_Privilege_none", "albl_Privilege_view", "albl_Privilege_limited", "albl_Privilege_full"};
    // Privileges count from 1 and the keys from 0, so 3 gives the "limited" label. Other numbers
    // give an empty text.
    return privilege >= 1 && privilege <= 4 ? diaGetLabelText(keys[privilege - 1]) : "";
}

// Builds the bracket behind an attribute line, with the access level, the users' privileges and
// the owner. An attribute without privileges of its own gets no bracket.
std::string privilegesOf(int id, const Attribute_t& attribute) {
    constexpr int none = 1;
    std::string users;
    // An entry without a user name applies to everyone and is written with that label.
    for (const auto& [user, privilege] : models().GetAttributePrivileges(id, attribute.name))
        users += (users.empty() ? "" : ",") + (user.empty() ? io_inquire_owner_name(0) : user) + ':' + privilegeName(privilege);
    if (users.empty()) return "";
    std::string text = std::string("     [") + diaGetLabelText("albl_Privilege") + '=' + privilegeName(attribute.access);
    // With access "none" the list of users is withheld and only the level is shown.
    text += attribute.access == none ? ", " : " (" + users + "), ";
    if (const int owner = models().GetOwnerId(id)) text += std::string(diaGetLabelText("albl_Owner")) + '=' + io_inquire_owner_name(owner);
    return text + ']';
}

}  // namespace

bool io_inquire_get_attribute(const coCommonObject_c& object, const char* name, io_inquire_value_t& value) {
    PropertyValue_s property;
    // Converted into a local first, so that the caller's value stays untouched when the property
    // is missing or has no type.
    io_inquire_value_t converted;
    if (object.GetProperty(name, property)) io_property_value_to_record(property, converted);
    if (!converted.type) return false;
    value = std::move(converted);
    return true;
}

std::optional<std::string> io_get_attribute_text(int id, const std::string& name) {
    const auto value = model::GetUserAttribute(id, name);
    // Type 0 stands for a missing value or object. It skips the search for a definition, and the
    // function returns nothing.
    const int type = value ? models().dbGetObjectType(id) : 0;
    const auto definition = type ? definitionOf(name, type) : std::nullopt;
    if (!definition) return {};
    Attribute_t attribute;
    attribute.name = name;
    attribute.type = int(value->index());
    // Exactly one of the three tests matches, and the field that belongs to the type is filled.
    if (const auto* text = std::get_if<std::string>(&*value)) attribute.text = *text;
    if (const auto* whole = std::get_if<int32_t>(&*value)) attribute.number = *whole;
    if (const auto* real = std::get_if<double>(&*value)) attribute.number = *real;
    constexpr bool isTrimmed = true;
    return definedValue(attribute, definition->unitCode, type, isTrimmed);
}

void io_inquire_add_user_attributes(int id, io_inquire_lines_t& lines, bool trimmed) {
    const int type = models().dbGetObjectType(id);
    // Without an object there is no section at all. An object without attributes still gets the
    // heading.
    if (!type) return;
    lines.push_back(diaGetLabelText("albl_More_"));
    for (const Attribute_t& attribute : models().GetAttributes(id))
        if (!belongsToDialog(attribute.name))
            if (const auto line = io_inquire_format_user_attribute(attribute, type, trimmed))
                lines.push_back(*line + privilegesOf(id, attribute));
}

std::string io_inquire_owner_name(int user) { return user ? models().GetUserName(user) : diaGetLabelText("albl_Everyone"); }
