/*
 * Holds the attributes of an object in one of two forms, a packed block of bytes or a sorted
 * vector, and changes between them on demand. Append and Pack fill the block; lookups and Set go
 * through Entries, which unpacks it and gives its memory back. Names are kept once per process, so
 * either form holds just a pointer for a name, and comparing two names compares pointers.
 */
#include "corpa/store/attributes.h"

#include <algorithm>
#include <cstring>
#include <unordered_set>

#include "corpa/store/lazy_forms.h"

namespace model::store {

namespace {

// With this the set can be searched by a string_view, without building a string for each lookup.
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
    // Elements of an unordered_set keep their address when it grows, and none is removed here, so
    // the pointer stays good. Equal texts get the same pointer, on which the comparison of names
    // relies.
    auto found = names.find(name);
    if (found == names.end()) found = names.emplace(name).first;
    text = &*found;
}

// ---- The packed form

void Attributes_t::Append(Name_c name, const Held_t& value) {
    // The name goes in as its pointer, so a block means something only within this process. With
    // pointers of 8 bytes a whole number takes 8 + 1 + 4 = 13 bytes.
    char head[sizeof name + 1];
    std::memcpy(head, &name, sizeof name);
    // Unpack tests these indexes as numbers: 0 whole number, 1 double, 2 text. The order of types
    // in Held_t must not change without it.
    head[sizeof name] = static_cast<char>(value.index());
    packed.append(head, sizeof head);
    if (const auto* text = std::get_if<std::string_view>(&value)) {
        const uint32_t length = static_cast<uint32_t>(text->size());
        packed.append(reinterpret_cast<const char*>(&length), sizeof length).append(*text);
    } else if (const auto* whole = std::get_if<int32_t>(&value)) {
        packed.append(reinterpret_cast<const char*>(whole), sizeof *whole);
    } else {
        packed.append(reinterpret_cast<const char*>(&std::get<double>(value)), sizeof(double));
    }
}

// Moves the position behind the value it returns. A text is a view into the block and dies with
// it.
std::pair<Name_c, Attributes_t::Held_t> Attributes_t::Unpack(size_t& at) const {
    const auto take = [&](auto& value) {
        // Values lie at odd addresses in the block, so they are copied out and not read in place.
        std::memcpy(&value, packed.data() + at, sizeof value);
        at += sizeof value;
    };
    std::pair<Name_c, Held_t> result;
    take(result.first);
    char kind = 0;
    take(kind);
    if (kind == 0) {
        take(result.second.emplace<0>());
    } else if (kind == 1) {
        take(result.second.emplace<1>());
    } else {
        uint32_t length = 0;
        take(length);
        result.second = std::string_view(packed.data() + at, length);
        at += length;
    }
    return result;
}

void Attributes_t::Pack() const {
    if (entries.empty()) return;
    static Attributes_t packing;  // kept for its memory
    packing.packed.clear();
    for (const auto& [name, value] : entries) std::visit([&](const auto& held) { packing.Append(name, held); }, value);
    packed = std::string(packing.packed);  // exactly as long as needed
    // Clearing would keep the memory; the swap frees it. Iterators and pointers from find and Get
    // end here.
    std::vector<value_type>().swap(entries);
}

const std::vector<Attributes_t::value_type>& Attributes_t::Entries() const {
    if (!packed.empty()) {
        const std::lock_guard lock(lazyForms);
        for (size_t at = 0; at < packed.size();) {
            const auto [name, value] = Unpack(at);
            std::visit(
                [&](const auto& held) {
                    if constexpr (std::is_same_v<std::remove_cvref_t<decltype(held)>, std::string_view>)
                        entries.emplace_back(name, std::string(held));
                    else
                        entries.emplace_back(name, held);
                },
                value);
        }
        // Comes last, because the texts above are views into the block. Its emptiness also marks
        // the unpacked form.
        std::string().swap(packed);
    }
    return entries;
}

// ---- As a map

namespace {

std::string_view nameOf(const Attributes_t::value_type& entry) { return entry.first.Text(); }

}  // namespace

Attributes_t::const_iterator Attributes_t::find(std::string_view name) const {
    const auto place = std::ranges::lower_bound(Entries(), name, {}, nameOf);
    return place != entries.end() && place->first == name ? place : entries.end();
}

const Value_t* Attributes_t::Get(std::string_view name) const {
    const auto found = find(name);
    return found == end() ? nullptr : &found->second;
}

// Unpacks first, since only the vector can be changed. A new entry goes in at the place found,
// which keeps the order that the searches need; removing a name that isn't there does nothing.
void Attributes_t::Set(std::string_view name, std::optional<Value_t> value) {
    Entries();
    const auto place = std::ranges::lower_bound(entries, name, {}, nameOf);
    const bool present = place != entries.end() && place->first == name;
    if (present && value)
        place->second = std::move(*value);
    else if (present)
        entries.erase(place);
    else if (value)
        entries.emplace(place, Name_c(name), std::move(*value));
}

// Two packed blocks are compared as bytes and stay packed. Once either side is unpacked, both are.
bool operator==(const Attributes_t& a, const Attributes_t& b) {
    return a.entries.empty() && b.entries.empty() ? a.packed == b.packed : a.Entries() == b.Entries();
}

}  // namespace model::store
