/*
 * Translates between one definition that has room for integers, floats and texts and the store's
 * separate record types for them. Writing picks the record type from valueType and hands the
 * record to an action; reading tries the three types in turn and adds the matching default and
 * options. The functions that use the store give up first if there is none. The last one passes a
 * definition on to the object dialogs instead.
 */
#include "dialogs/object/definitions/definition_store.h"

#include "ambra/attributes.h"
#include "dialogs/object/engine/definitions.h"
#include "fundora/log.h"

using environment::Attributes;

namespace {

// The types of value and options follow from the record, so a list of another kind doesn't
// compile. objectType isn't copied: diaLinkAttributeObjectType() makes that tie.
template <class Record>
Record recordOf(const diaObjectDBAttribute_c& from, const decltype(Record::defaultValue)& value, const decltype(Record::options)& options) {
    Record record;
    record.name = from.name;
    record.label = from.label;
    record.optionLabels = from.optionLabels;
    record.fieldType = from.fieldType;
    record.tag = from.tag;
    record.hidden = from.hidden;
    record.unique = from.unique;
    record.numbering = from.numbering;
    record.defaultValue = value;
    record.options = options;
    return record;
}

// The action must accept each of the three record types. It can use Attributes() unchecked, as it
// isn't run without a store, nor for a valueType that has no record type.
template <class Action>
bool withRecordOf(const diaObjectDBAttribute_c& from, Action action) {
    using namespace environment;
    if (!Attributes()) return false;
    switch (from.valueType) {
        case OD_KIND_INTEGER: return action(recordOf<ObjectIntAttribute_c>(from, from.defaultInteger, from.integerOptions));
        case OD_KIND_DOUBLE: return action(recordOf<ObjectFloatAttribute_c>(from, from.defaultFloat, from.floatOptions));
        case OD_KIND_TEXT: return action(recordOf<ObjectStringAttribute_c>(from, from.defaultString, from.stringOptions));
        default: return false;
    }
}

// The caller adds the default and the options, since their types depend on the kind.
diaObjectDBAttribute_c definitionOf(const environment::ObjectBaseAttribute_c& record, od_kind_e kind) {
    diaObjectDBAttribute_c to;
    to.name = record.name;
    to.label = record.label;
    to.valueType = kind;
    to.fieldType = record.fieldType;
    to.tag = record.tag;
    to.hidden = record.hidden;
    to.unique = record.unique;
    to.numbering = record.numbering;
    if (kind != OD_KIND_DOUBLE) to.optionLabels = record.optionLabels;
    return to;
}

}  // namespace

// Success overwrites the whole of the target, so an objectType set before the call is lost. The
// first type that knows the name wins: integer, then text, then float.
bool diaReadAttributeDefinition(const std::string& name, diaObjectDBAttribute_c& to) {
    if (!Attributes()) return false;
    if (const auto record = Attributes()->SelectInt(name); record.found) {
        to = definitionOf(record, OD_KIND_INTEGER);
        to.defaultInteger = record.defaultValue;
        to.integerOptions = record.options;
        return true;
    }
    if (const auto record = Attributes()->SelectString(name); record.found) {
        to = definitionOf(record, OD_KIND_TEXT);
        to.defaultString = record.defaultValue;
        to.stringOptions = record.options;
        return true;
    }
    if (const auto record = Attributes()->SelectFloat(name); record.found) {
        to = definitionOf(record, OD_KIND_DOUBLE);
        to.defaultFloat = record.defaultValue;
        to.floatOptions = record.options;
        return true;
    }
    return false;
}

bool diaWriteAttributeDefinition(const diaObjectDBAttribute_c& definition) {
    const bool isWritten = withRecordOf(definition, [&](const auto& record) {
        if (!Attributes()->Exists(record.name)) return Attributes()->Insert(record);
        // Replacing is the second choice, for when Modify() fails, as for a name that is stored
        // under another type.
        return Attributes()->Modify(record) || diaRetypeAttributeDefinition(definition);
    });
    // Reached too when the lambda never ran, for want of a store or of a fitting valueType.
    if (!isWritten) logPrintf(1, "ERROR: Attribute %s for %s could not be set\n", definition.name.c_str(), definition.objectType.c_str());
    return isWritten;
}

bool diaRetypeAttributeDefinition(const diaObjectDBAttribute_c& definition) {
    return withRecordOf(definition, [](const auto& record) { return Attributes()->Replace(record); });
}

bool diaLinkAttributeObjectType(const std::string& name, const std::string& objectType) {
    environment::envAttributes_c* store = Attributes();
    // The object type has to exist before the link, hence this order; if it can't be added,
    // nothing is linked. A type added here stays even when Link() fails.
    return store && (store->HasObjectType(objectType) || store->AddObjectType(objectType)) && store->Link(name, objectType);
}

bool od_update_attribute_definition(const std::string& name, const diaObjectDBAttribute_c& to, int dialogFieldType,
                                    const std::string& dialogPrefix) {
    const od_option_list_s options{to.integerOptions, to.stringOptions, to.optionLabels, to.defaultInteger, to.defaultString};
    return od_redefine_attribute(name, dialogPrefix, {to.label, dialogFieldType, to.fieldType, to.numbering, to.unique, options});
}
