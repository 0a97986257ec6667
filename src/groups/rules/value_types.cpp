/*
 * Decides what kind of value a property holds and translates such values between the form a user
 * types and the form stored with the model. The type tests consult fixed lists, the attributes of
 * a category and the attributes of reports. PropertyValueConverter works out a quantity and two
 * flags in its constructor, and its methods choose by them between profile, date, measure and
 * unchanged text. A list goes through Split first, since ToStored and ToShown take one value each.
 * Properties with a fixed list of values get name and value pairs from GetValueOptions, which can
 * be searched in either direction.
 */
#include "groups/rules/value_types.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "ambra/attributes.h"
#include "base/options/opt_options.h"
#include "dialogs/controls/profile_format.h"
#include "dialogs/controls/unit_formatters.h"
#include "dialogs/object/engine/records.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "groups/rules/categories.h"
#include "reports/content/content_attributes.h"
#include "view/selection/filter_values.h"

namespace {

// quantityOf returns one of these codes or another one below withoutUnit; 0 stands for no unit.
// The limit itself is excluded, so 400 and above become 0.
constexpr int angle = 5, length = 10, dimension = 14, area = 20, volume = 32, force = 100, weight = 102, moment = 200, temperature = 300,
              withoutUnit = 400;  // quantities
constexpr int toText = 1, toValue = 2;

// IsNumericProperty looks here first, so an entry overrides its later tests, even the one that
// rejects proPROFILE.
constexpr std::string_view numericProperties[] = {
#include "groups/rules/numeric_properties.inc"
};

// T becomes const char* for a list of literals. The comparison is still by content, because the
// value passed with such a list is a std::string.
template <class T>
bool isOneOf(const auto& value, std::initializer_list<T> values) {
    return std::ranges::find(values, value) != values.end();
}

bool isDateField(int type) { return isOneOf(type, {OD_UNIT_DATE, OD_UNIT_DATE_TIME_SEC, OD_UNIT_DATE_TIME_MIN}); }

// Works by exclusion: a kind from 1 to OD_UNIT_YES_NO is numeric unless listed here. A new text
// kind within that range must be added to the list, or its values are taken for numbers.
bool isNumericField(int type) {
    return type > 0 && type <= OD_UNIT_YES_NO &&
           !isOneOf(type,
                    {OD_UNIT_TEXT, OD_UNIT_PROFILE, OD_UNIT_MATERIAL, OD_UNIT_TEXT_LIST_DISTANCE, OD_UNIT_FILE_IN, OD_UNIT_FILE_OUT,
                     OD_UNIT_BOLT_STANDARD, OD_UNIT_SURFACELOAD, OD_UNIT_ANALYSIS_RESTRAINT, OD_UNIT_REBAR_MAIN, OD_UNIT_REBAR_STIRRUP,
                     OD_UNIT_STUD_STANDARD, OD_UNIT_PART_NAME, OD_UNIT_COMPONENT_NAME, OD_UNIT_REBAR_MESH, OD_UNIT_USERDEFINED});
}

// These two are accepted by name, without relying on what the report functions say about them.
bool isHoleAttribute(const std::string& name) { return name == "HOLE.DIAMETER" || name == "HOLE.HOLE_TOLERANCE"; }

int quantityOfTemplateAttribute(const std::string& name) {
    // Maps the unit types of report attributes to the quantity codes above. A type without an
    // entry, including the initial 0, gives a value without a unit.
    static const std::map<int, int> quantities{{1, angle}, {2, area}, {7, force}, {10, length}, {11, moment}, {18, volume}, {20, weight}};
    int unitType = 0;
    GetContentAttributeUnitType(name, unitType);
    return quantities.contains(unitType) ? quantities.at(unitType) : 0;
}

int quantityOf(const std::string& category, const std::string& property) {
    // These are lengths in whatever category they occur, so the test comes before any lookup.
    if (isOneOf(property, {"proLENGTH", "proLENGTH2", "proSIZE", "proSIZE2", "proREBAR_DIAMETER"})) return length;
    if (category == "TemplateCategory") return quantityOfTemplateAttribute(property);
    const od_attribute_s* attribute = FindCategoryAttribute(category, property);
    // The field kind is checked first, so a text attribute gets 0 and its values are never
    // converted.
    const int quantity = attribute && isNumericField(attribute->unitKind) ? od_unit_code(attribute->unitKind, attribute->value_type) : 0;
    return quantity > 0 && quantity < withoutUnit ? quantity : 0;
}

// The bitmap defaults to an empty text, so a row may consist of just a value and a key.
struct Option_s {
    int value;
    const char *key, *bitmap = "";
};

diaValueOptions_t makeOptions(std::initializer_list<Option_s> rows) {
    diaValueOptions_t options;
    for (const auto& [value, key, bitmap] : rows) options.emplace_back(key, DString_c(value), key, bitmap);
    return options;
}

// The include below stands inside the function body, so the lists it declares are local variables.
// objectTypes must not be const there, because it is sorted before it goes into the table.
std::map<std::string, diaValueOptions_t> InitValueOptionTable() {
#include "groups/rules/value_lists.inc"
    std::sort(objectTypes.begin(), objectTypes.end());
    return {{"co_weld::proTYPE", weldTypes},
            {"co_weld::proTYPE2", weldTypes},
            {"co_weld::proWELDING_SITE", weldPlaces},
            {"co_bolt::proBOLT_TYPE", boltPlaces},
            {"co_weld::proContour", weldContours},
            {"co_weld::proContour2", weldContours},
            {"co_weld::proWeldFinish", weldFinishes},
            {"co_weld::proWeldFinish2", weldFinishes},
            {"co_weld::proUserDefinedWeldCS", yesNo},
            {"co_weld::proWeldGrade", electrodeClasses},
            {"co_weld::proWeldNDTInspection", inspectionClasses},
            {"co_weld::proWeldProcessType", weldProcesses},
            {"co_weld::proIsAroundWeld", yesNo},
            {"co_weld::proIntermittentType", intermittentTypes},
            {"co_object::proIsComponent", yesNo},
            {"co_component::proIsConceptual", yesNo},
            {"co_object::proOBJECT_TYPE", objectTypes}};
}

// The label key comes first, the stored name second; both load type functions below rely on that
// order.
constexpr std::pair<const char*, const char*> loadTypes[] = {{"albl_line__load", "loadm_lineload"},
                                                             {"albl_point__load", "loadm_pointload"},
                                                             {"albl_area__load", "loadm_areaload"},
                                                             {"albl_uniform__load", "loadm_uniformload"},
                                                             {"albl_temperature__load", "loadm_temperatureload"}};

}  // namespace

// ---- Types

bool IsTaskDateProperty(const std::string& category, const std::string& property) {
    // The category matters: a property of the same name elsewhere is a date only if its field type
    // says so.
    return category == "co_task" &&
           isOneOf(property, {"proPlannedStartDate", "proPlannedEndDate", "proActualStartDate", "proActualEndDate"});
}

bool IsDateProperty(const std::string& category, const std::string& property) {
    return isDateField(GetAttributeFieldType(property)) || IsTaskDateProperty(category, property);
}

bool IsNumericProperty(const std::string& category, const std::string& property) {
    if (std::ranges::count(numericProperties, property)) return true;
    if (property == "proPROFILE") return false;
    // A number only for parts; in another category proNUMBER depends on the attribute lookup
    // below.
    if (property == "proNUMBER" && category == "co_part") return true;
    if (property == "proTaskCompleteness" || IsTaskDateProperty(category, property)) return true;
    const od_attribute_s* attribute = FindCategoryAttribute(category, property);
    return (attribute && isNumericField(attribute->unitKind)) || IsNumericTemplateAttribute(property);
}

bool IsNumericTemplateAttribute(const std::string& name) { return ContentAttributeIsNumeric(name) || isHoleAttribute(name); }

bool IsTemplateAttribute(const std::string& name) {
    std::string texts[3];
    int decimals = 0;
    // The prefix is tested first, so a name such as proLENGTH is never looked up among the report
    // attributes. The texts and decimals are only there to satisfy the call; the result alone
    // counts.
    return !name.starts_with("pro") && (name == "MATERIAL_TYPE" || isHoleAttribute(name) || GetContentAttributeInfo(name, texts, decimals));
}

// ---- Units

namespace {

std::vector<std::string> joinedProfiles(const std::vector<std::string>& words) {  // PL1/2"*5 1/4" is one
    std::vector<std::string> profiles;
    for (const std::string& word : words) {
        // A missing slash gives npos, which is never smaller than the other position, so a word
        // without one is no fraction. In 1/4" the slash is at 1 and neither * nor ' follows, so it
        // is. In 5*1/4 the * comes first, so that word starts a profile of its own.
        const bool isFraction = std::isdigit(static_cast<unsigned char>(word[0])) && word.find('/') < word.find_first_of("*'");
        // The word before must end in a digit: after PL1/2"*5 the fraction belongs to the 5,
        // whereas after a closing inch mark a new profile begins.
        if (isFraction && !profiles.empty() && std::isdigit(static_cast<unsigned char>(profiles.back().back())))
            profiles.back() += ' ' + word;
        else
            profiles.push_back(word);
    }
    return profiles;
}

std::string convertedProfile(const std::string& text, bool toStored) {
    // The asterisk is taken off because only the name before it is to be converted, and it is put
    // back afterwards. If the conversion fails, the whole text is returned as it came.
    const std::string end = text.ends_with('*') ? "*" : "";  // PL1/2* stands for all of that thickness
    const std::string name = text.substr(0, text.size() - end.size());
    const diaFormatParamProfString_c format;
    std::string shown;
    DString_c stored;
    if (toStored) return format.ConvertFromCurrentUnits(name.c_str(), stored) ? stored.String() + end : text;
    return format.ConvertToCurrentUnits(name.c_str(), shown) ? shown + end : text;
}

}  // namespace

PropertyValueConverter::PropertyValueConverter(const std::string& category, const std::string& property)
    : quantity(quantityOf(category, property)),
      isDate(IsDateProperty(category, property)),
      isProfileInInches(property.ends_with("PROFILE") && diaFormatParamProfString_c::IsImperialQuantity(dimension)) {}

std::string PropertyValueConverter::Format(int direction, const std::string& value) const {
    const char *dialog = "diaSelectObjectGroup", *field = "value", *type = "QZ_MACRO", *text = value.c_str();
    // Lengths and temperatures have formatters of their own; other quantities share the common
    // one. The direction is toText or toValue.
    const void* result = quantity == length        ? untCreateLengthFormatter(dialog, field, direction, text, type, quantity, false)
                         : quantity == temperature ? untApplyTemperatureFormatter(dialog, field, direction, text, type, quantity)
                                                   : untApplyCommonFormatter(dialog, field, direction, text, type, quantity);
    // A null result means that nothing was converted, so callers get their own text back.
    return result ? static_cast<const char*>(result) : value;
}

// Tests the current unit by a sample. If the user works in a unit ten times the stored one, 1000
// comes back as 10000 and the answer is false.
bool PropertyValueConverter::IsInModelUnit() const { return tools::ReadNumber(Format(toValue, "1000")) == 1000; }

std::vector<std::string> PropertyValueConverter::Split(const std::string& list, bool removeQuotes) const {
    std::vector<std::string> values;
    sel_split_filter_values(list, values, removeQuotes);
    // Only a space as separator can tear a value apart; with another one the pieces are already
    // whole.
    if (sel_get_filter_separator() != ' ') return values;
    if (isProfileInInches) return joinedProfiles(values);
    if (quantity != length) return values;
    // Also true for an empty text, which is why the loop asks for a slash separately.
    const auto consistsOf = [](const std::string& text, const char* characters) { return text.find_first_not_of(characters) == text.npos; };
    for (size_t i = 1; i < values.size(); ++i)
        if (consistsOf(values[i - 1], "0123456789'-") && consistsOf(values[i], "0123456789/\"") && std::ranges::count(values[i], '/')) {
            // From 8, 1/4", 9 and 1/2" the first pass makes 8 1/4", 9 and 1/2". The index then
            // moves on to 1/2", which joins the 9.
            values[i - 1] += ' ' + values[i];
            values.erase(values.begin() + i);
        }
    return values;
}

std::string PropertyValueConverter::ToStored(const std::string& shown) const {
    if (isProfileInInches) return convertedProfile(shown, true);
    const bool mayBeMeasure =
        shown.find_first_not_of("0123456789+-.,/'\" eE") == shown.npos && shown.find_first_of("0123456789") != shown.npos;
    // A plain number already in the model's unit is returned as typed, since formatting it again
    // could cost digits.
    if (!quantity || !mayBeMeasure || (tools::ReadNumber(shown) && IsInModelUnit())) return shown;
    const std::optional<double> number = tools::ReadNumber(Format(toValue, shown));
    // Fifteen significant digits are what a double can hold reliably. A text the formatter cannot
    // turn into a number stays as typed.
    return number ? tools::FormatText("%.15g", *number) : shown;
}

std::string PropertyValueConverter::ToShown(const std::string& stored) const {
    if (isProfileInInches) return convertedProfile(stored, false);
    const std::optional<double> number = tools::ReadNumber(stored);
    // The limit keeps the cast to whole seconds within range. A larger number is not shown as a
    // date but goes on to the unit test below.
    if (number && isDate && std::abs(*number) < 1e12)
        return tools::Date_c(int64_t(*number)).GetString(optOptions_c::Get().GetBool("QZ_IMPERIAL_DATE"));
    return !number || !quantity || IsInModelUnit() ? stored : Format(toText, stored);
}

std::optional<double> PropertyValueConverter::Tolerance() const {
    if (quantity == length) return 0.5;
    if (quantity == area || quantity == volume) return 1.0;
    if (quantity == weight) return 0.01;
    // No tolerance for the rest, angles and plain numbers among them.
    return {};
}

std::optional<double> GetPropertyTolerance(const std::string& category, const std::string& property) {
    return PropertyValueConverter(category, property).Tolerance();
}

// ---- Fixed lists

namespace {

std::optional<diaValueOptions_t> optionsOf(const od_attribute_s& menu) {
    if (menu.value_type != OD_OPTION && menu.value_type != OD_STRING_OPTION) return {};
    diaValueOptions_t options;
    for (const od_option_s& option : menu.options) {
        // With an offset of 1 the option values 0, 1 and 2 become -1, 0 and 1, and the first of
        // them is stored as an empty text.
        const int number = option.value - menu.optionOffset;  // below 0: the object has none
        // A string option is stored by its text, so the number matters for OD_OPTION alone.
        const std::string value = menu.value_type != OD_OPTION ? option.text : number < 0 ? "" : std::to_string(number);
        if (!option.label.empty()) options.emplace_back(option.label, value, option.label, "");
    }
    // With the texts 1, 2 and 3 for the values 0, 1 and 2, nobody could tell which of them a saved rule means.
    const bool isAmbiguous = std::ranges::any_of(options, [&](const diaOptionButton_ci& one) {
        // An option whose name equals its own value does no harm. The name 1 for the value 0 does
        // if another option has the value 1.
        return std::ranges::any_of(options, [&](const auto& other) { return one.name == other.value && one.value != other.value; });
    });
    return options.empty() || isAmbiguous ? std::nullopt : std::optional(options);
}

}  // namespace

bool IsOwnAttribute(const std::string& property) {
    const environment::envAttributes_c* definitions = environment::Attributes();
    // Without definitions no attribute counts as the user's own, so its options are not offered
    // either.
    return definitions && definitions->Exists(property) && property != "OBJECT_LOCKED";  // which rules see as reports do, by its text
}

bool HasEmptyOption(const std::string& category, const std::string& property) {
    const od_attribute_s* own = IsOwnAttribute(property) ? FindCategoryAttribute(category, property) : nullptr;
    // Matches optionsOf: only with an offset can the number fall below 0 and the stored value
    // become empty.
    return own && own->value_type == OD_OPTION && own->optionOffset;
}

std::optional<diaValueOptions_t> GetValueOptions(const std::string& category, const std::string& property) {
    // Built once, at the first call. The table is searched before the user's own attributes, so
    // its entries take precedence.
    static const auto table = InitValueOptionTable();
    if (const auto found = table.find(category + "::" + property); found != table.end()) return found->second;
    const od_attribute_s* own = IsOwnAttribute(property) ? FindCategoryAttribute(category, property) : nullptr;
    return own ? optionsOf(*own) : std::nullopt;
}

bool GetValueOptionText(const diaValueOptions_t& options, const std::string& value, std::string& name) {
    const auto found = std::ranges::find(options, DString_c(value), &diaOptionButton_ci::value);
    if (found == options.end()) return false;
    name = found->name.String();
    return true;
}

std::string ValueLabelToStoredValue(const diaValueOptions_t& options, const std::string& name) {
    // If several options share a name, the first one decides the value.
    const auto found = std::ranges::find(options, DString_c(name), &diaOptionButton_ci::name);
    return found == options.end() ? name : found->value.String();
}

std::string LoadTypeLabelToName(const std::string& text) {
    // Accepts the key as well as its text in the user's language. LoadTypeNameToLabel returns the
    // key, so its result can be turned back here.
    for (const auto& [key, name] : loadTypes)
        if (text == key || text == diaGetLabelText(key)) return name;
    return text;
}

std::string LoadTypeNameToLabel(const std::string& text) {
    for (const auto& [key, name] : loadTypes)
        if (text == name) return key;
    return text;
}
