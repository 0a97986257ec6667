/*
 * Builds the menus for a rule's property and condition. BuildPropertyList takes one of three ways:
 * a fixed list, the model's properties combined with the category's Offer_s record, or, for
 * co_object, the model's properties merged with the attributes of five categories. The last two
 * drop duplicates first and then change labels that would read alike, so that entries can be told
 * apart. ListConditions chooses among constant tables by the kind of value, and the checks of a
 * condition's code read the same tables.
 */
#include "groups/rules/properties.h"

#include <algorithm>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "dialogs/object/engine/records.h"
#include "groups/rules/value_types.h"

namespace {

using Property = coParameterizationProperty_c;

struct Entry_s {
    const char *label, *name;
};

struct Offer_s {  // of a category that is a type of the model
    std::string_view category;
    std::vector<Entry_s> fixed;
    std::vector<const char*> order;  // none: all that the model has, and no separator
    std::vector<const char*> dialogs;
};

// Both reference categories share one record. A category without a record gets the empty one, so
// its model properties stay in the model's order and no dialog adds attributes.
const Offer_s& offerOf(std::string_view category) {
    static const Offer_s offers[] = {
#include "groups/rules/offered_properties.inc"
    };
    static const Offer_s other;
    const auto found = std::ranges::find(offers, IsReferenceCategory(category) ? "reference_object" : category, &Offer_s::category);
    return found == std::end(offers) ? other : *found;
}

constexpr const char* templateAttributes[] = {
#include "groups/rules/template_attributes.inc"
};

constexpr Entry_s equality[] = {{"albl_Equals", "=="}, {"albl_DoesNotEqual", "!="}};
constexpr Entry_s dateOrder[] = {
    {"albl_LaterThan", ">"}, {"albl_LaterOrEqual", ">="}, {"albl_EarlierThan", "<"}, {"albl_EarlierOrEqual", "<="}};
// The codes are those of dateOrder and just the labels differ, so the checks of a code cover dates
// by reading this table. A code added to one table alone would break that.
constexpr Entry_s order[] = {{"albl_GreaterThan", ">"}, {"albl_GreaterOrEqual", ">="}, {"albl_LessThan", "<"}, {"albl_LessOrEqual", "<="}};
constexpr Entry_s patterns[] = {{"albl_BeginsWith", "*BEGINS*"}, {"albl_DoesNotBeginW", "*NOTBEGINS*"},
                                {"albl_EndsWith", "*ENDS*"},     {"albl_DoesNotEnd", "*NOTENDS*"},
                                {"albl_Contains", "*CONTAINS*"}, {"albl_DoesNotContain", "*NOTCONTAINS*"}};

bool holds(std::span<const Entry_s> entries, std::string_view name) { return std::ranges::count(entries, name, &Entry_s::name); }

void append(diaProperties_t& list, std::span<const Entry_s> entries) {
    for (const auto& [label, name] : entries) list.emplace_back(label, name);
}
void append(diaProperties_t& list, std::initializer_list<Entry_s> entries) { append(list, std::span(entries)); }

bool appendModelProperties(const std::string& type, diaProperties_t& list) {
    std::vector<model::PropertyName_s> properties;
    // On false nothing has been added. A property without a label is shown by its name.
    if (!models().ListProperties(type, properties)) return false;
    for (const auto& [name, label] : properties) list.emplace_back(label.empty() ? name : label, name);
    return true;
}

diaProperties_t listAttributes(const Offer_s& offer) {
    diaProperties_t list;
    for (const char* dialog : offer.dialogs)
        for (const od_attribute_s* attribute : ListDialogAttributes(dialog)) {
            const std::string& name = attribute->name;
            const bool isOwnOfAssembly = name == "AssemblyName" || name == "AssemblyStartNumber" || name == "AssemblyPrefix";
            if (name == "saveas_file" || name == "get_menu" || (offer.category == "co_assembly" && isOwnOfAssembly)) continue;
            // The first dialog that defines a name supplies the label, so the order of the dialogs
            // in the record matters.
            if (!std::ranges::count(list, name, &Property::GetName))
                list.emplace_back(attribute->label.empty() ? name : attribute->label, name);
        }
    append(list, {{"albl_Save_comment_id", "proPROJECT_CODE"}, {"albl_Save_comment", "proSAVE_COMMENT"}});
    std::stable_sort(list.begin(), list.end());
    return list;
}

bool listModelType(const std::string& category, diaProperties_t& list) {
    const Offer_s& offer = offerOf(category);
    diaProperties_t ours;
    if (!appendModelProperties(category, list)) return false;
    append(ours, {{"albl_Phase", "proPHASE"}, {"albl_Lot", "proLOT"}});
    append(ours, offer.fixed);
    // Our entry replaces the model's if both have the same label key, even where their names
    // differ. This must come before ours are inserted, or they would be erased as well.
    std::erase_if(list, [&](const Property& property) { return std::ranges::count(ours, property.GetLabel(), &Property::GetLabel); });
    list.insert(list.end(), ours.begin(), ours.end());

    // A copy, because the record is shared and constant while the list of keys may grow. Where an
    // order is given, a property in fixed also needs its label key there, or the ordering drops
    // it.
    if (std::vector keys = offer.order; !keys.empty()) {
        if (category == "co_part" && optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT")) keys.push_back("albl_Pour_phase");
        OrderPropertiesByLabel(list, keys);
        AppendSeparatorProperty(list);
    }
    diaProperties_t attributes = listAttributes(offer);
    std::erase_if(attributes, [&](const Property& attribute) { return std::ranges::count(list, attribute); });
    MakeAttributeLabelsUnique(list, attributes);
    list.insert(list.end(), attributes.begin(), attributes.end());
    return true;
}

bool listObject(diaProperties_t& list) {
    diaProperties_t others;
    if (!appendModelProperties("co_object", others)) return false;
    // Each of the five lists contains the two entries for save comments, and the test by name lets
    // them in once. For other shared names the earlier category wins.
    for (const char* category : {"co_part", "co_bolt", "co_weld", "CoRebar.Group", "co_assembly"})
        for (const Property& attribute : listAttributes(offerOf(category)))
            if (!std::ranges::count(others, attribute.GetName(), &Property::GetName)) others.push_back(attribute);
    append(list, {{"albl_Guid", "proGUID"},
                  {"albl_Phase", "proPHASE"},
                  {"albl_Id_number", "proId"},
                  {"albl_ObjectType", "proOBJECT_TYPE"},
                  {"albl_Is_component", "proIsComponent"}});
    AppendSeparatorProperty(list);
    std::erase_if(others, [&](const Property& other) { return std::ranges::count(list, other.GetName(), &Property::GetName); });
    // With no other properties to compare with, this can add names in parentheses but no "#1-"
    // prefixes. The sort follows so that it works on the final entries.
    MakeAttributeLabelsUnique({}, others);
    std::stable_sort(others.begin(), others.end());
    list.insert(list.end(), others.begin(), others.end());
    return true;
}

}  // namespace

bool BuildPropertyList(const std::string& category, diaProperties_t& list) {
    if (category == "co_object") return listObject(list);
    // This branch and the next two don't ask the model, so they can't fail; false comes from the
    // ways that need a type of the model.
    if (category == "co_component") {
        append(list, {{"albl_Name", "proSTRIPPED_NAME"},
                      {"albl_Joint_code", "proComponentCode"},
                      {"albl_Running_number", "proComponentRunningNumber"},
                      {"albl_Phase", "proPHASE"},
                      {"albl_Is_conceptual", "proIsConceptual"}});
    } else if (category == "TemplateCategory") {
        for (const char* name : templateAttributes) list.emplace_back(name, name);
    } else if (category == "LogicalBuildingAreaCategory") {
        append(list, {{"albl_LBA_Site", "proLBASite"},
                      {"albl_LBA_Building", "proLBABuilding"},
                      {"albl_LBA_Section", "proLBASection"},
                      {"albl_LBA_Storey", "proLBAStorey"}});
        AppendSeparatorProperty(list);
    } else {
        return listModelType(category, list);
    }
    return true;
}

std::span<const char* const> GetTemplateAttributeNames() { return templateAttributes; }

void OrderPropertiesByLabel(diaProperties_t& list, std::span<const char* const> labelKeys) {
    diaProperties_t ordered;
    // The outer loop runs over the keys, which sets the order: keys C, A on the labels A, B, C
    // give C, A. Properties that share a label keep their relative order.
    for (const char* key : labelKeys)
        std::ranges::copy_if(list, std::back_inserter(ordered), [&](const Property& property) { return property.GetLabel() == key; });
    list = std::move(ordered);
}

void AppendSeparatorProperty(diaProperties_t& list) { list.emplace_back(diaSeparatorLabel, diaSeparatorName); }

void MakeAttributeLabelsUnique(const diaProperties_t& own, diaProperties_t& attributes) {
    diaProperties_t distinct;
    for (const Property& attribute : attributes)
        if (!std::ranges::count(distinct, attribute)) distinct.push_back(attribute);
    attributes = distinct;
    // The count uses distinct because attributes changes during the loop. Of two entries
    // "Comment", named NOTE_1 and NOTE_2, both get their name added; counted in attributes, the
    // second would look unique once the first was renamed.
    for (Property& attribute : attributes)
        if (std::ranges::count(distinct, attribute.GetTranslatedLabel(), &Property::GetTranslatedLabel) > 1)
            attribute = {attribute.GetTranslatedLabel() + " (" + attribute.GetName() + ")", attribute.GetName()};

    // The number runs on over all clashes: if Name and then Class recur among the attributes, they
    // become #1-Name and #2-Class. A changed label no longer matches, so another property with the
    // same label doesn't number it again.
    int clashes = 0;
    for (const Property& property : own)
        for (Property& attribute : attributes)
            if (attribute.GetTranslatedLabel() == property.GetTranslatedLabel())
                attribute = {"#" + std::to_string(++clashes) + "-" + attribute.GetTranslatedLabel(), attribute.GetName()};
}

diaProperties_t ListConditions(const std::string& category, const std::string& property) {
    const bool isDate = IsDateProperty(category, property);
    diaProperties_t list;
    append(list, equality);
    // A text gets twelve conditions, the ordering ones included. A number or a date gets six,
    // without the patterns.
    if (!isDate && !IsNumericProperty(category, property)) append(list, patterns);
    append(list, isDate ? dateOrder : order);
    return list;
}

bool IsKnownCondition(std::string_view code) { return holds(equality, code) || holds(order, code) || holds(patterns, code); }
bool IsOrderingCondition(std::string_view code) { return holds(order, code); }
