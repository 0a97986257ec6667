/*
 * Collects, name by name, how object dialogs declare an attribute and sets this against the
 * model's definition. AddDeclaration files each object type as agreeing or under a variant;
 * AcceptVariant later makes a variant the reference and turns the former reference into a variant.
 * The collection exists from diaCreateObjectDialogConflicts to diaDeleteObjectDialogConflicts. A
 * separate list holds the differences that the user has hidden; restoring it needs the
 * declarations to be added first, as it is checked against the variants.
 */
#include "dialogs/object/definitions/conflicts.h"

#include <algorithm>
#include <optional>
#include <set>

#include "ambra/attributes.h"
#include "corpa/store/store.h"
#include "dialogs/object/definitions/definition_store.h"
#include "fundora/log.h"

namespace {

struct diaObjectAttributeHiddenConflict_c {
    std::string name, objectType;
    int fingerprint;
};

std::optional<diaObjectDialogConflicts_c> collection;
// Independent of the collection: creating, clearing or deleting that leaves this list alone.
std::vector<diaObjectAttributeHiddenConflict_c> hidden;

auto findHidden(const std::string& name, const std::string& objectType) {
    return std::ranges::find_if(hidden, [&](const auto& one) { return one.name == name && one.objectType == objectType; });
}

// Objects hold the bare number, which would have no text if its option vanished. With 0 1 2
// before, 0 2 in the new definition and an object that has 1, the result is 0 2 1. Nothing is kept
// when the type changes or the old labels don't match the options in number.
void keepUsedOptions(const diaObjectDBAttribute_c& before, diaObjectDBAttribute_c& to) {
    if (before.valueType != to.valueType || before.optionLabels.size() != before.integerOptions.size()) return;
    std::set<int> used;
    const model::store::Store_c& objects = model::store::Db();
    for (const int id : objects.Ids())
        if (const auto* value = objects.Find(id)->Attribute(to.name); value && std::holds_alternative<int>(*value))
            used.insert(std::get<int>(*value));
    for (size_t i = 0; i < before.integerOptions.size(); ++i)
        if (const int option = before.integerOptions[i]; used.contains(option) && !std::ranges::count(to.integerOptions, option)) {
            to.integerOptions.push_back(option);
            to.optionLabels.push_back(before.optionLabels[i]);
        }
}

}  // namespace

int diaObjectDialogConflicts_c::AddDeclaration(const diaObjectUIAttribute_c& asDeclared, diaObjectDBAttribute_c& holding) {
    const std::string &name = asDeclared.name, &objectType = asDeclared.objectType;
    // This comes before the reference is read, so that a new attribute is compared with what was
    // just written.
    if (environment::Attributes() && !environment::Attributes()->Exists(name)) diaWriteAttributeDefinition(asDeclared);
    diaLinkAttributeObjectType(name, objectType);

    // The place is an index, as pointers into the vector would break when it grows. For a new name
    // it is that of the element appended next.
    const auto [place, isNew] = byName.try_emplace(name, conflicts.size());
    if (isNew) {
        diaObjectDBAttribute_c& reference = conflicts.emplace_back().reference;
        // When the model can't supply a definition, the first declaration serves as reference.
        if (!diaReadAttributeDefinition(name, reference)) reference = asDeclared;
        reference.objectType.clear();
    }
    auto& [reference, agreeing, variants] = conflicts[place->second];
    holding = reference;
    // Flags without meaning are taken from the declaration, so that they can't make it disagree.
    if (diaAttributeHasNoNumbering(objectType, name)) holding.numbering = asDeclared.numbering;
    if (diaAttributeHasNoUniqueness(objectType)) holding.unique = asDeclared.unique;

    diaObjectUIAttribute_c declared = asDeclared;
    // Without this, a list that was merely reordered would count as a variant. If the model has 0
    // Left, 1 Right and the file 0 Right, 1 Left, the declared options become 1 0, which agrees.
    declared.TakeOptionNumbersOf(reference);
    const bool agrees = declared.IsSameDefinition(holding);
    // An agreeing declaration from a shared tab page still joins a variant that came from the same
    // page. A disagreeing one joins a variant of equal definition.
    auto variant = std::ranges::find_if(variants, [&](const diaObjectAttributeVariant_s& one) {
        return agrees ? !declared.source.empty() && one.definition.source == declared.source : one.definition.IsSameDefinition(declared);
    });
    if (agrees && variant == variants.end()) {
        agreeing.push_back(objectType);
        // There is no difference left to hide.
        diaUnhideAttributeDifference(name, objectType);
        // In the example above 1 0 differs from the declared 0 1, so the dialog gets the
        // renumbered definition, in the file's order.
        if (declared.integerOptions == asDeclared.integerOptions) return 0;
        holding = declared;
        return 1;
    }
    if (variant == variants.end()) variant = variants.insert(variant, {declared, {}});
    variant->objectTypes.push_back(objectType);
    return 1;
}

// The pointer is good until the variants or conflicts change.
diaObjectAttributeVariant_s* diaObjectDialogConflicts_c::FindVariant(const std::string& name, const std::string& objectType) {
    if (const auto place = byName.find(name); place != byName.end())
        for (diaObjectAttributeVariant_s& variant : conflicts[place->second].variants)
            if (std::ranges::count(variant.objectTypes, objectType)) return &variant;
    return nullptr;
}

bool diaObjectDialogConflicts_c::FindDeclaredDefinition(const std::string& name, const std::string& objectType,
                                                        diaObjectUIAttribute_c& to) {
    const diaObjectAttributeVariant_s* variant = FindVariant(name, objectType);
    if (!variant) return false;
    to = variant->definition;
    return true;
}

bool diaObjectDialogConflicts_c::AcceptVariant(const std::string& name, const std::string& objectType) {
    diaObjectAttributeVariant_s* variant = FindVariant(name, objectType);
    if (!variant) return false;
    auto& [reference, agreeing, variants] = conflicts[byName.at(name)];
    diaObjectUIAttribute_c accepted = variant->definition;
    keepUsedOptions(reference, accepted);
    // The collection is touched only after this has succeeded.
    if (!ApplyDefinition(accepted)) return false;
    variant->definition = accepted;
    // Only the base part changes places, so the variant keeps its source and its dialog field
    // type; the latter is derived anew below, as the options are others now.
    std::swap(reference, static_cast<diaObjectDBAttribute_c&>(variant->definition));
    // If A and B agreed and C had the variant, C agrees now and A and B stand under the variant.
    std::swap(agreeing, variant->objectTypes);
    variant->definition.dialogFieldType = variant->definition.GetDialogFieldType();
    // Nobody had agreed with the old reference, so no object type is left that declares it.
    if (variant->objectTypes.empty()) variants.erase(variants.begin() + (variant - variants.data()));
    return true;
}

std::vector<std::string> diaObjectDialogConflicts_c::GetUndeclaredNames() const {
    std::vector<std::string> names;
    if (const environment::envAttributes_c* store = environment::Attributes())
        for (const auto& known : {store->IntNames(), store->FloatNames(), store->StringNames()})
            std::ranges::copy_if(known, std::back_inserter(names), [&](const std::string& name) { return !byName.contains(name); });
    return names;
}

// The model comes first: when writing or linking fails, the dialogs are not updated. Whether a
// dialog took the update does not affect the result.
bool diaObjectDialogConflicts_c::ApplyDefinition(const diaObjectUIAttribute_c& declared) {
    if (!diaWriteAttributeDefinition(declared) || !diaLinkAttributeObjectType(declared.name, declared.objectType)) return false;
    od_update_attribute_definition(declared.name, declared, declared.dialogFieldType);
    return true;
}

bool diaObjectDialogConflicts_c::ApplyModelDefinition(const std::string& name) {
    diaObjectDBAttribute_c definition;
    return diaReadAttributeDefinition(name, definition) &&
           od_update_attribute_definition(name, definition, definition.GetDialogFieldType());
}

int diaCreateObjectDialogConflicts() {
    // Each creation needs a deletion before the next one.
    qzAssert(!collection, "false");
    collection.emplace();
    return 1;
}

int diaDeleteObjectDialogConflicts() {
    collection.reset();
    return 1;
}

int diaClearObjectDialogConflicts() {
    if (!collection) return 0;
    // The old collection is destroyed here, and with it what FindVariant or Conflicts pointed to.
    collection.emplace();
    return 1;
}
diaObjectDialogConflicts_c* diaGetObjectDialogConflicts() { return collection ? &*collection : nullptr; }

bool diaAttributeDefinitionChangedCB(const std::string& name, environment::ObjectOperation_e operation) {
    // Other operations, and changes while there is no collection, count as handled.
    return !collection || operation != environment::Changed || collection->ApplyModelDefinition(name);
}

// --- Hidden differences

bool diaIsAttributeDifferenceHidden(const std::string& name, const std::string& objectType) {
    return findHidden(name, objectType) != hidden.end();
}

bool diaHideAttributeDifference(const diaObjectUIAttribute_c& declared) {
    // The fingerprint records the declaration as it is now; hiding the same pair again keeps the
    // first one.
    if (!diaIsAttributeDifferenceHidden(declared.name, declared.objectType))
        hidden.push_back({declared.name, declared.objectType, declared.GetDefinitionHash()});
    return true;
}

bool diaUnhideAttributeDifference(const std::string& name, const std::string& objectType) {
    const auto found = findHidden(name, objectType);
    if (found == hidden.end()) return false;
    hidden.erase(found);
    return true;
}

std::vector<std::string> diaGetHiddenAttributeDifferences() {
    std::vector<std::string> texts;
    for (const auto& [name, objectType, fingerprint] : hidden) texts.push_back(name + '/' + objectType + '/' + std::to_string(fingerprint));
    return texts;
}

void diaSetHiddenAttributeDifferences(const std::vector<std::string>& texts) {
    hidden.clear();
    if (!collection) return;
    for (const std::string& text : texts) {
        // "A/Part/55" is split at its first two slashes into A, Part and 55. Text with fewer
        // slashes is skipped.
        const size_t first = text.find('/'), second = first == text.npos ? first : text.find('/', first + 1);
        if (second == text.npos) continue;
        const std::string name = text.substr(0, first), objectType = text.substr(first + 1, second - first - 1);
        // An entry survives only if that object type still has a variant with the same
        // fingerprint. One that agrees by now is dropped too.
        if (diaObjectUIAttribute_c declared; collection->FindDeclaredDefinition(name, objectType, declared) &&
                                             declared.GetDefinitionHash() == std::strtoll(text.c_str() + second + 1, nullptr, 10))
            hidden.push_back({name, objectType, declared.GetDefinitionHash()});
    }
}
