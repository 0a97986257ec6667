#pragma once

// User-defined attributes of one object: names and values, sorted by name.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace model::store {

using Value_t = std::variant<int32_t, double, std::string>;

// A text that repeats in thousands of objects (names of attributes, login names) and therefore stands only once in memory.
class Name_c {
public:
    Name_c() : Name_c(std::string_view()) {}
    explicit Name_c(std::string_view);
    const std::string& Text() const { return *text; }
    operator const std::string&() const { return *text; }
    friend bool operator==(const Name_c&, const Name_c&) = default;
    friend bool operator==(const Name_c& a, std::string_view b) { return *a.text == b; }

private:
    const std::string* text;
};

// Reads like a std::map<std::string, Value_t>. Models hold millions of attributes and mostly ask for few: they lie packed in one block
// until somebody looks at them.
class Attributes_t {
public:
    using value_type = std::pair<Name_c, Value_t>;
    using const_iterator = std::vector<value_type>::const_iterator;

    const_iterator begin() const { return Entries().begin(); }
    const_iterator end() const { return Entries().end(); }
    size_t size() const { return Entries().size(); }
    bool empty() const { return packed.empty() && entries.empty(); }
    const_iterator find(std::string_view name) const;
    bool contains(std::string_view name) const { return find(name) != end(); }
    const Value_t* Get(std::string_view name) const;  // null when there is none

    void Set(std::string_view name, std::optional<Value_t> value);  // nullopt removes

    friend bool operator==(const Attributes_t& a, const Attributes_t& b);

    // For the store: values one by one, in ascending order of names, without unpacking.
    using Held_t = std::variant<int32_t, double, std::string_view>;
    void Append(Name_c name, const Held_t& value);  // behind all others; the block must be packed or empty
    template <class Function>
    void Each(Function function) const {  // function(const std::string& name, Held_t)
        for (size_t at = 0; at < packed.size();) {
            const auto [name, value] = Unpack(at);
            function(name.Text(), value);
        }
        for (const auto& [name, value] : entries) std::visit([&](const auto& held) { function(name.Text(), Held_t(held)); }, value);
    }
    void Pack() const;
    void Clear() {
        packed.clear();
        entries.clear();
    }

private:
    const std::vector<value_type>& Entries() const;
    std::pair<Name_c, Held_t> Unpack(size_t& at) const;

    // Always one of them: for each value its name, kind and content, one behind the other; or the values themselves.
    mutable std::string packed;
    mutable std::vector<value_type> entries;
};

}  // namespace model::store
