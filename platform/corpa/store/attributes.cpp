#include "corpa/store/attributes.h"

#include <algorithm>
#include <unordered_set>

namespace model::store {

namespace {

struct TextHash_s {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

}  // namespace

Name_c::Name_c(std::string_view name) {
    static const std::string none;
    static auto& names = *new std::unordered_set<std::string, TextHash_s, std::equal_to<>>;  // lives as long as the process
    if (name.empty()) {
        text = &none;
        return;
    }
    auto found = names.find(name);
    if (found == names.end()) found = names.emplace(name).first;
    text = &*found;
}

Attributes_t::const_iterator Attributes_t::find(std::string_view name) const {
    const auto place =
        std::ranges::lower_bound(entries, name, {}, [](const value_type& entry) -> std::string_view { return entry.first.Text(); });
    return place != entries.end() && place->first == name ? place : entries.end();
}

const Value_t* Attributes_t::Get(std::string_view name) const {
    const auto found = find(name);
    return found == end() ? nullptr : &found->second;
}

void Attributes_t::Set(std::string_view name, std::optional<Value_t> value) {
    const auto place =
        std::ranges::lower_bound(entries, name, {}, [](const value_type& entry) -> std::string_view { return entry.first.Text(); });
    const bool present = place != entries.end() && place->first == name;
    if (present && value)
        place->second = std::move(*value);
    else if (present)
        entries.erase(place);
    else if (value)
        entries.emplace(place, Name_c(name), std::move(*value));
}

}  // namespace model::store
