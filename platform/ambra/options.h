#pragma once

// Option values, one store for each level. It knows nothing of inheritance between levels, defaults or listeners: the option registry does.

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "ambra/store.h"

namespace environment {

enum OptionLevelEnum { System = 1, Model = 2, Drawings = 3, User = 4 };

using OptionValue_t = std::variant<bool, int, double, std::string>;  // the kind is its index: 0 bool, 1 int, 2 double, 3 string

struct OptionItem_c {
    std::string name;
    bool hidden = false;
    int scope = 0;  // 1 to 3, else 0
    bool extra = false;
    OptionValue_t value, initial;
};

inline OptionItem_c OptionBoolItem_c(std::string name, bool value) { return {std::move(name), false, 0, false, value, value}; }
inline OptionItem_c OptionIntItem_c(std::string name, int value) { return {std::move(name), false, 0, false, value, value}; }
inline OptionItem_c OptionFloatItem_c(std::string name, double value) { return {std::move(name), false, 0, false, value, value}; }
inline OptionItem_c OptionStringItem_c(std::string name, std::string value) { return {std::move(name), false, 0, false, value, value}; }

class envOptions_c : public SharedStore_c {
public:
    explicit envOptions_c(OptionLevelEnum level);

    bool Add(const OptionItem_c&);       // false when the name exists, whatever its kind
    bool Remove(std::string_view name);  // false when missing

    // Only when the option exists with that kind.
    std::optional<OptionItem_c> FindInt(std::string_view name) const { return FindItem<int>(name); }
    std::optional<OptionItem_c> FindString(std::string_view name) const { return FindItem<std::string>(name); }
    bool HasBool(std::string_view name) const { return FindValue<bool>(name); }
    bool HasInt(std::string_view name) const { return FindValue<int>(name); }
    bool HasDouble(std::string_view name) const { return FindValue<double>(name); }
    bool HasString(std::string_view name) const { return FindValue<std::string>(name); }

    // False when missing or of another kind.
    bool SetBool(std::string_view name, bool value) { return SetValue(name, value); }
    bool SetInt(std::string_view name, int value) { return SetValue(name, value); }
    bool SetDouble(std::string_view name, double value) { return SetValue(name, value); }
    bool SetString(std::string_view name, std::string value) { return SetValue(name, std::move(value)); }

    // False, 0, 0.0, empty when missing or of another kind.
    bool GetBool(std::string_view name) const { return GetValue<bool>(name); }
    int GetInt(std::string_view name) const { return GetValue<int>(name); }
    double GetDouble(std::string_view name) const { return GetValue<double>(name); }
    std::string GetString(std::string_view name) const { return GetValue<std::string>(name); }

    std::vector<std::string> Names() const;                                   // ascending
    bool Load(std::string_view folder, std::string_view file, bool perUser);  // false, and the store as it was, when missing or damaged

private:
    template <class T>
    const T* FindValue(std::string_view name) const {
        const auto found = items.find(name);
        return found == items.end() ? nullptr : std::get_if<T>(&found->second.value);
    }
    template <class T>
    T GetValue(std::string_view name) const {
        const T* value = FindValue<T>(name);
        return value ? *value : T();
    }
    template <class T>
    std::optional<OptionItem_c> FindItem(std::string_view name) const {
        return FindValue<T>(name) ? std::optional(items.find(name)->second) : std::nullopt;
    }
    template <class T>
    bool SetValue(std::string_view name, T value) {
        const T* old = FindValue<T>(name);
        if (!old) return false;
        if (*old == value) return true;
        const_cast<T&>(*old) = std::move(value);
        NoteChange(name);
        return true;
    }

    std::optional<std::string> GetEntry(const std::string& name) const override;
    bool SetEntry(const std::string& name, const std::optional<std::string>& entry) override;
    void WriteRows(Database_c&) const override;
    std::function<void()> ReadRows(Database_c&) override;

    std::map<std::string, OptionItem_c, std::less<>> items;
};

bool CreateOptions(OptionLevelEnum level);     // an empty store in place of the one before; false for no such level
bool DestructOptions(OptionLevelEnum level);   // false when it is missing
envOptions_c* Options(OptionLevelEnum level);  // null when it is missing. Don't keep it over open and close

}  // namespace environment
