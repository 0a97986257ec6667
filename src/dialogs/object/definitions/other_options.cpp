/*
 * Brings objects that came from another model into line with the open model's attribute store.
 * First it takes over definitions that the open model lacks; then it goes through the integer
 * attributes whose options have texts, finds the number that each option has here, and rewrites
 * the objects' values. Options that these objects use and that are new here join the open model's
 * list, and a callback announces the change.
 */
#include "dialogs/object/definitions/other_options.h"

#include <algorithm>

#include "ambra/attributes.h"
#include "corpa/store/store.h"
#include "dialogs/object/definitions/conflicts.h"

namespace {

struct Attributes_c : environment::envAttributes_c {  // as the other model defines them
    explicit Attributes_c(const std::string& folder) { LoadFile(folder, "environment.db"); }
};

diaObjectDBAttribute_c optionsOf(const environment::ObjectIntAttribute_c& attribute) {
    diaObjectDBAttribute_c options;
    options.integerOptions = attribute.options;
    options.optionLabels = attribute.optionLabels;
    return options;
}

// So that one can tell which of the objects' attributes have no field in a dialog here.
void takeDefinitions(const Attributes_c& theirs, std::span<const diaObjectOfOthers_s> objects, environment::envAttributes_c& own) {
    // A definition that is already here stays, even if theirs differs.
    const auto take = [&](const std::string& name) {
        if (own.Exists(name) || !theirs.Exists(name)) return;
        own.Insert(theirs.SelectInt(name));  // one of them has it
        own.Insert(theirs.SelectFloat(name));
        own.Insert(theirs.SelectString(name));
        for (const std::string& type : theirs.ObjectTypes(name)) {
            own.AddObjectType(type);
            own.Link(name, type);
        }
    };
    for (const auto& [database, id] : objects)
        if (const model::store::Object_s* const object = database->Find(id); object && object->attributes)
            object->attributes->Each([&](const std::string& name, const auto&) { take(name); });
}

}  // namespace

// Values are rewritten in place, so pass each object once: where 1 becomes 2 and 2 becomes 1, a
// second pass would turn the value back.
void diaTakeOptionsOfModel(const std::string& folder, std::span<const diaObjectOfOthers_s> objects) {
    environment::envAttributes_c* const own = environment::Attributes();
    const Attributes_c theirs(folder);
    if (own) takeDefinitions(theirs, objects, *own);
    const auto isNamed = [](const auto& attribute) {
        return !attribute.options.empty() && attribute.options.size() == attribute.optionLabels.size();
    };
    // Without an open store the list is empty, so the loop never touches the null pointer.
    for (const std::string& name : own ? theirs.IntNames() : std::vector<std::string>()) {
        environment::ObjectIntAttribute_c known = own->SelectInt(name);
        const environment::ObjectIntAttribute_c there = theirs.SelectInt(name);
        if (!isNamed(known) || !isNamed(there)) continue;
        diaObjectDBAttribute_c here = optionsOf(there);
        // True when the two lists share no text except empty ones, as with lists in two languages.
        const bool isTranslated = std::ranges::none_of(there.optionLabels, [&](const std::string& label) {
            return !label.empty() && std::ranges::count(known.optionLabels, label) != 0;
        });
        here.TakeOptionNumbersOf(optionsOf(known), isTranslated);
        // Looks at the list as it grows, so an option that two objects use is added once.
        const auto isKnown = [&](int option) { return std::ranges::count(known.options, option) != 0; };
        // The numbers are the same and known here, so neither a value nor the list would change.
        if (here.integerOptions == there.options && std::ranges::all_of(there.options, isKnown)) continue;

        bool learns = false;
        for (const auto& [database, id] : objects) {
            const model::store::Object_s* object = database->Find(id);
            const model::store::Value_t* value = object ? object->Attribute(name) : nullptr;
            const int* const option = value ? std::get_if<int>(value) : nullptr;
            // A place in their list is the same place in the renumbered one: with theirs {0, 1}
            // and here {0, 5}, a value of 1 becomes 5. A value that isn't an integer or isn't in
            // their list stays as it is.
            const size_t place = option ? std::ranges::find(there.options, *option) - there.options.begin() : there.options.size();
            if (place == there.options.size()) continue;
            const int number = here.integerOptions[place];
            if (number >= 0 && !isKnown(number)) {
                known.options.push_back(number);
                known.optionLabels.push_back(there.optionLabels[place]);
                learns = true;
            }
            if (number != *option) database->SetAttribute(id, name, number);
        }
        // Stored once for each attribute, after its objects; a list that Modify() refuses isn't
        // announced.
        if (learns && own->Modify(known)) diaAttributeDefinitionChangedCB(name, environment::Changed);
    }
}
