/*
 * Serves .NET callers who list, read, add, change, delete and link definitions of user attributes
 * in the store that Attributes() gives. The exported functions at the end pass their record
 * through dotServe to a function above, which translates between the fixed-size record and the
 * store's typed definitions. A definition is an integer, float or string class, so inserting and
 * modifying share one dispatcher on the record's type, while selecting can try the three in turn.
 * Object types travel as numbers in the records and as names in the store.
 */
#include "openapi/model/attribute_definitions.h"

#include "ambra/attributes.h"
#include "dialogs/object/engine/dialog_names.h"
#include "openapi/catalogs/catalog_lists.h"

namespace {

using namespace environment;

// Their codes are their places, from 1. Some dialogs of drawings have the names that the component definitions give them.
std::vector<std::string> objectTypes() {
    // The order is part of the interface: the code of "part" is 1, that of "column" 3 and that of
    // the last entry 33. A new type belongs at the end, as one put in between would shift the
    // codes of those after it.
    return {"part",
            "beam",
            "column",
            "beamortho",
            "twinprofile",
            "contourplate",
            "foldedplate",
            "concrete_beam",
            "concrete_column",
            "pad_footing",
            "strip_footing",
            "concrete_panel",
            "concrete_slab",
            "rebar",
            "surfacing",
            "welding",
            "bolt",
            "steelassembly",
            "precastassembly",
            "insituassembly",
            "pour_object",
            "pour_break",
            "grid",
            "project",
            "phase",
            "task",
            "reference",
            "reference_part",
            od_single_drawing_dialog_name(),
            od_assembly_drawing_dialog_name(),
            "gadrawing",
            "multidrawing",
            od_cast_unit_drawing_dialog_name()};
}

// Code 0 and codes beyond the list give an empty name. listDefinitions hands that on to the store,
// whereas linkObjectType refuses it.
std::string nameOfCode(uint32_t code) {
    const std::vector<std::string> types = objectTypes();
    return code >= 1 && code <= types.size() ? types[code - 1] : "";
}
// The reverse of nameOfCode: "column" is found at index 2 and gives 3. A name that is not in the
// list gives 0, which no type has as its code.
uint32_t codeOfName(std::string_view name) {
    const std::vector<std::string> types = objectTypes();
    const auto found = std::ranges::find(types, name);
    return found == types.end() ? 0 : uint32_t(found - types.begin()) + 1;
}

// One row of the list; its type has the same numbers as the type of dotcatUserPropertyItem_t.
struct Entry_s {
    std::string name;
    uint32_t type;
};

// Integers come first, then floats, then strings, so the rows of one type stay together. Without a
// store the list is empty, which is no error here.
std::vector<Entry_s> listDefinitions(const dotcatUserPropertyList_t& record) {
    std::vector<Entry_s> entries;
    const envAttributes_c* store = Attributes();
    if (!store) return entries;
    const std::string type = nameOfCode(record.objectType);
    for (const std::string& name : store->IntNames(type)) entries.push_back({name, 0});
    for (const std::string& name : store->FloatNames(type)) entries.push_back({name, 1});
    for (const std::string& name : store->StringNames(type)) entries.push_back({name, 2});
    return entries;
}

void putDefinition(const Entry_s& entry, int i, dotcatUserPropertyList_t& record) {
    dotWrite(record.names[i], entry.name);
    record.types[i] = entry.type;
}

// --- Between a definition and its record -------------------------------------------------------------------

void take(const dotcatUserPropertyItem_t& record, int& value) { value = record.integer; }
// The overloads of take are chosen by the type of the target, so definitionOf can be written once
// for the three kinds of definition. Each reads only the member that fits that type.
void take(const dotcatUserPropertyItem_t& record, double& value) { value = record.number; }
void take(const dotcatUserPropertyItem_t& record, std::string& value) { value = dotRead(record.text); }
void take(const dotcatUserPropertyOption_t& record, int& value) { value = record.integer; }
void take(const dotcatUserPropertyOption_t& record, double& value) { value = record.number; }
void take(const dotcatUserPropertyOption_t& record, std::string& value) { value = dotRead(record.text); }

// The counterparts of take: the type of the value decides which member is written, and the other
// two keep what the caller had in them.
template <class Record>
void give(int value, Record& record) {
    record.integer = value;
}
template <class Record>
void give(double value, Record& record) {
    record.number = value;
}
template <class Record>
void give(const std::string& value, Record& record) {
    dotWrite(record.text, value);
}

// Builds a definition from a record, the reverse of writeDefinition. The caller names the
// Definition class, and the type of its defaultValue selects the overload of take.
template <class Definition>
Definition definitionOf(const dotcatUserPropertyItem_t& record) {
    Definition definition;
    definition.name = dotRead(record.name);
    definition.label = dotRead(record.label);
    definition.fieldType = int(record.fieldType);
    definition.tag = int(record.tag);
    definition.hidden = int(record.isHidden);
    definition.numbering = record.isNumbering != 0;
    definition.unique = record.isUnique != 0;
    take(record, definition.defaultValue);
    // The count comes from the caller, so it is limited to the array: with 60 told, the first 50
    // options are read. Values and labels are appended in pairs and keep the same index.
    for (const dotcatUserPropertyOption_t& option : std::span(record.options).first(std::min<size_t>(record.optionCount, 50))) {
        take(option, definition.options.emplace_back());
        definition.optionLabels.push_back(dotRead(option.label));
    }
    return definition;
}

// Returns 0 and leaves the record alone if the store found nothing; selectDefinition relies on
// this to try the next type with the same record.
template <class Definition>
int writeDefinition(const Definition& definition, int type, dotcatUserPropertyItem_t& record) {
    if (!definition.found) return 0;
    dotWrite(record.name, definition.name);
    dotWrite(record.label, definition.label);
    // Tells a caller who asked for any type which one it was.
    record.type = type;
    record.fieldType = definition.fieldType;
    record.tag = definition.tag;
    record.isNumbering = definition.numbering;
    record.isUnique = definition.unique;
    record.isHidden = definition.hidden;
    give(definition.defaultValue, record);
    // Options that have no room in the record are dropped. Entries after the count are not
    // cleared, so only those below it are valid.
    record.optionCount = uint32_t(std::min(definition.options.size(), std::size(record.options)));
    for (uint32_t i = 0; i < record.optionCount; ++i) {
        give(definition.options[i], record.options[i]);
        // There may be fewer labels than options; the rest get an empty label.
        dotWrite(record.options[i].label, i < definition.optionLabels.size() ? definition.optionLabels[i] : "");
    }
    return 1;
}

// Turns the type number of the record into a definition class and calls the operation with it,
// which is why the operations are generic lambdas. The check of the store comes first because they
// use Attributes() without one of their own.
template <class Operation>
int ofItsType(const dotcatUserPropertyItem_t& record, Operation operation) {
    if (!Attributes()) return 0;
    switch (record.type) {
        case 0: return operation(definitionOf<ObjectIntAttribute_c>(record));
        case 1: {
            const auto definition = definitionOf<ObjectFloatAttribute_c>(record);
            // Only floats need this check: the default and each option must be numbers before the
            // store gets them.
            return dotAreNumbers({&definition.defaultValue, 1}) && dotAreNumbers(definition.options) && operation(definition);
        }
        case 2: return operation(definitionOf<ObjectStringAttribute_c>(record));
        default: return 0;
    }
}

// --- Operations --------------------------------------------------------------------------------------------

int selectDefinition(dotcatUserPropertyItem_t& record) {
    const envAttributes_c* store = Attributes();
    const std::string name = dotRead(record.name);
    const int wanted = record.type;
    if (!store) return 0;
    // The first hit ends the search, so with a type below 0 an integer definition wins over a
    // float or string one of that name. A type above 2 matches no line and gives 0.
    return ((wanted < 0 || wanted == 0) && writeDefinition(store->SelectInt(name), 0, record)) ||
           ((wanted < 0 || wanted == 1) && writeDefinition(store->SelectFloat(name), 1, record)) ||
           ((wanted < 0 || wanted == 2) && writeDefinition(store->SelectString(name), 2, record));
}

int selectObjectTypes(dotcatUserPropertyObjectTypes_t& record) {
    // Reset first, as the count is also the next free place in the loop. Types of the store
    // without a code here are left out, and so are those beyond the 100 places. The result is 1
    // even if there are none.
    record.count = 0;
    if (const envAttributes_c* store = Attributes())
        for (const std::string& type : store->ObjectTypes(dotRead(record.name)))
            if (const uint32_t code = codeOfName(type); code && record.count < std::size(record.types)) record.types[record.count++] = code;
    return 1;
}

int linkObjectType(const dotcatUserPropertyObjectTypeOperation_t& record) {
    envAttributes_c* store = Attributes();
    const std::string name = dotRead(record.name);
    const std::string type = nameOfCode(record.objectType);
    if (!store || name.empty() || type.empty()) return 0;
    // An operation other than 1 or 2 changes nothing and gives 0.
    return record.operation == 1 ? store->Link(name, type) : record.operation == 2 && store->Unlink(name, type);
}

}  // namespace

int dotcatExportEnumerateUserProperties(dotcatUserPropertyList_t* list) {
    // listDefinitions gathers the rows and putDefinition writes one of them into place i;
    // dotcatEnumerate does the rest.
    return dotServe([](dotcatUserPropertyList_t& record) { return dotcatEnumerate<Entry_s>(record, listDefinitions, putDefinition); },
                    list);
}
int dotcatExportSelectUserPropertyItem(dotcatUserPropertyItem_t* item) { return dotServe(selectDefinition, item); }
int dotcatExportInsertUserPropertyItem(dotcatUserPropertyItem_t* item) {
    const auto insert = [](const auto& definition) { return Attributes()->Insert(definition); };
    return dotServe([&](dotcatUserPropertyItem_t& record) { return ofItsType(record, insert); }, item);
}
int dotcatExportModifyUserPropertyItem(dotcatUserPropertyItem_t* item) {
    const auto modify = [](const auto& definition) { return Attributes()->Modify(definition); };
    return dotServe([&](dotcatUserPropertyItem_t& record) { return ofItsType(record, modify); }, item);
}
int dotcatExportDeleteUserPropertyItem(const char* name) {
    // dotServe hands over a reference to what the pointer points at, here the first character, so
    // its address is the whole name again.
    return dotServe([](const char& first) { return Attributes() && Attributes()->Delete(&first); }, name);
}
int dotcatExportSelectUserPropertyItemObjectTypes(dotcatUserPropertyObjectTypes_t* types) { return dotServe(selectObjectTypes, types); }
int dotcatExportUserPropertyItemObjectTypeOperation(dotcatUserPropertyObjectTypeOperation_t* link) {
    return dotServe(linkObjectType, link);
}
