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

class Attributes_t {  // reads like a std::map<std::string, Value_t>
public:
    using value_type = std::pair<Name_c, Value_t>;
    using const_iterator = std::vector<value_type>::const_iterator;

    const_iterator begin() const { return entries.begin(); }
    const_iterator end() const { return entries.end(); }
    size_t size() const { return entries.size(); }
    bool empty() const { return entries.empty(); }
    const_iterator find(std::string_view name) const;
    bool contains(std::string_view name) const { return find(name) != end(); }
    const Value_t* Get(std::string_view name) const;  // null when there is none

    void Set(std::string_view name, std::optional<Value_t> value);                             // nullopt removes
    void Append(Name_c name, Value_t value) { entries.emplace_back(name, std::move(value)); }  // names must come in ascending order
    void Reserve(size_t count) { entries.reserve(count); }

    friend bool operator==(const Attributes_t&, const Attributes_t&) = default;

private:
    std::vector<value_type> entries;
};

}  // namespace model::store
