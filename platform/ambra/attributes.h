#pragma once

// Definitions of user-defined attributes and the object types that they are linked to; one store for the open model.

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "ambra/store.h"

namespace environment {

struct ObjectBaseAttribute_c {
    virtual ~ObjectBaseAttribute_c() = default;
    std::string name, label;
    int fieldType = 0, tag = 0, hidden = 0;
    std::vector<std::string> optionLabels;
    bool unique = false, numbering = false;
    bool found = false;  // set by the select functions
};
struct ObjectIntAttribute_c : ObjectBaseAttribute_c {
    int defaultValue = 0;
    std::vector<int> options;
};
struct ObjectFloatAttribute_c : ObjectBaseAttribute_c {
    double defaultValue = 0.0;
    std::vector<double> options;
};
struct ObjectStringAttribute_c : ObjectBaseAttribute_c {
    std::string defaultValue;
    std::vector<std::string> options;
};

class envAttributes_c : public SharedStore_c {
public:
    static constexpr size_t MaxNameLength = 19;  // bytes; longer names would be cut in records and never be found again

    envAttributes_c();

    ObjectIntAttribute_c SelectInt(std::string_view name) const { return Select<ObjectIntAttribute_c>(name); }
    ObjectFloatAttribute_c SelectFloat(std::string_view name) const { return Select<ObjectFloatAttribute_c>(name); }
    ObjectStringAttribute_c SelectString(std::string_view name) const { return Select<ObjectStringAttribute_c>(name); }

    bool Insert(const ObjectIntAttribute_c& definition) { return InsertDefinition(definition); }  // false when the name is empty, too long
    bool Insert(const ObjectFloatAttribute_c& definition) { return InsertDefinition(definition); }  // or exists in any type
    bool Insert(const ObjectStringAttribute_c& definition) { return InsertDefinition(definition); }
    bool Modify(const ObjectIntAttribute_c& definition) { return ModifyDefinition(definition); }  // false when missing or of another type
    bool Modify(const ObjectFloatAttribute_c& definition) { return ModifyDefinition(definition); }
    bool Modify(const ObjectStringAttribute_c& definition) { return ModifyDefinition(definition); }
    bool Replace(const ObjectBaseAttribute_c& definition);  // of any of the three types; keeps all links. False when missing
    bool Delete(std::string_view name);                     // with its links

    bool Exists(std::string_view name) const { return definitions.contains(name); }
    bool IsNumbering(std::string_view name) const;  // does it matter when objects are numbered; false when missing
    bool IsUnique(std::string_view name) const;     // is it meant for one object, and not for its copies; false when missing

    // Ascending; without an object type all definitions.
    std::vector<std::string> IntNames(std::string_view objectType = {}) const { return NamesOf<ObjectIntAttribute_c>(objectType); }
    std::vector<std::string> FloatNames(std::string_view objectType = {}) const { return NamesOf<ObjectFloatAttribute_c>(objectType); }
    std::vector<std::string> StringNames(std::string_view objectType = {}) const { return NamesOf<ObjectStringAttribute_c>(objectType); }

    // Object types are texts of the system: "part", "beam", "steelassembly"…
    std::vector<std::string> ObjectTypes(std::string_view name) const;  // that this definition is linked to, ascending
    bool HasObjectType(std::string_view type) const { return objectTypes.contains(type); }
    bool AddObjectType(std::string_view type);  // false when empty or known
    bool IsLinked(std::string_view name, std::string_view type) const;
    bool Link(std::string_view name, std::string_view type);    // false for an unknown name or type, true when already linked
    bool Unlink(std::string_view name, std::string_view type);  // false when not linked

private:
    friend bool InitializeAttributes(std::string_view folder, std::string_view file, bool unsavedChanges);

    using Definition_t = std::variant<ObjectIntAttribute_c, ObjectFloatAttribute_c, ObjectStringAttribute_c>;
    struct Entry_s {
        Definition_t definition;
        std::set<std::string, std::less<>> types;
    };

    template <class T>
    const T* Find(std::string_view name) const {
        const auto found = definitions.find(name);
        return found == definitions.end() ? nullptr : std::get_if<T>(&found->second.definition);
    }
    template <class T>
    T Select(std::string_view name) const {
        const T* definition = Find<T>(name);
        T copy = definition ? *definition : T();
        copy.found = definition;
        return copy;
    }
    template <class T>
    bool ModifyDefinition(const T& definition) {
        return Find<T>(definition.name) && InsertOrReplace(definition);
    }
    template <class T>
    std::vector<std::string> NamesOf(std::string_view objectType) const {
        std::vector<std::string> names;
        for (const auto& [name, entry] : definitions)
            if (std::holds_alternative<T>(entry.definition) && (objectType.empty() || entry.types.contains(objectType)))
                names.push_back(name);
        return names;
    }
    bool InsertDefinition(Definition_t definition);
    bool InsertOrReplace(Definition_t definition);

    std::optional<std::string> GetEntry(const std::string& name) const override;
    bool SetEntry(const std::string& name, const std::optional<std::string>& entry) override;
    void WriteRows(Database_c&) const override;
    std::function<void()> ReadRows(Database_c&) override;

    std::map<std::string, Entry_s, std::less<>> definitions;
    std::set<std::string, std::less<>> objectTypes;
};

// Where log lines and assertions of this library go; told at each open. True.
bool Initialize(std::function<void(int level, const std::string& text)> log,
                std::function<void(const std::string& text, const std::string& source, int line)> assertion);

// Makes the store and reads the file. A missing one gives an empty store and true. A damaged one is set aside as <file>.damaged_<time>:
// an empty store, a log line and false.
bool InitializeAttributes(std::string_view folder, std::string_view file, bool unsavedChanges);
void FinalizeAttributes();      // without saving
envAttributes_c* Attributes();  // null without an open model. Don't keep it over open and close

}  // namespace environment
