/*
 * Keeps the named values of a component as a sparse map beside a fixed table of names, kinds and
 * capacities. The table yields byte positions at compile time and an index by name at first use.
 * Get falls back on the unset value where the map has no entry. Set checks and converts a value
 * against the table, then changes the map, which is copied first if another holder shares it.
 */
#include <algorithm>
#include <array>
#include <atomic>
#include <unordered_map>

#include "corpa/records/component.h"
#include "fundora/misc.h"

namespace {

using model::store::Value_t;

// The numbers equal the indexes of the alternatives in Value_t, on which Set relies, and TypeAt
// hands them out.
enum Kind_e { Integer, Double, Text };
struct Attribute_s {
    std::string_view name;
    int kind, capacity;
};
// The order of the entries fixes their positions: one put in between can shift those behind it.
constexpr Attribute_s attributes[] = {
#include "corpa/records/joint_attributes.inc"
};
constexpr int blockStart = 608;  // byte position of the block in the classic record

// Integers and doubles stand at multiples of their size, texts anywhere.
constexpr auto positions = [] {
    std::array<int, std::size(attributes)> result{};
    int position = blockStart;
    for (size_t i = 0; i < result.size(); ++i) {
        const int alignment = attributes[i].kind == Text ? 1 : attributes[i].capacity;
        // Rounds up to the next multiple: 612 with alignment 8 gives (612 + 7) / 8 * 8 = 616,
        // while 608 stays.
        position = (position + alignment - 1) / alignment * alignment;
        result[i] = position;
        position += attributes[i].capacity;
    }
    return result;
}();

const Attribute_s* at(int position) {
    // A binary search will do, as positions rise with the index. A position inside a field finds
    // the next field and gives null.
    const auto found = std::ranges::lower_bound(positions, position);
    return found != positions.end() && *found == position ? &attributes[found - positions.begin()] : nullptr;
}

const Attribute_s* named(std::string_view name) {
    static const auto byName = [] {
        std::unordered_map<std::string_view, const Attribute_s*> result;
        for (const Attribute_s& attribute : attributes) result.emplace(attribute.name, &attribute);
        return result;
    }();
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

Value_t unsetValue(const Attribute_s* attribute) {
    if (attribute && attribute->kind == Double) return AttributeBlock_c::UnsetDouble;
    if (attribute && attribute->kind == Text) return std::string();
    return AttributeBlock_c::UnsetInteger;
}

const Value_t* heldValue(const model::store::SharedValues_t& values, const std::string& name) {  // null: unset
    if (!values) return nullptr;
    const auto found = values->find(name);
    return found != values->end() ? &found->second : nullptr;
}

// Those that nobody else has. An autosave may just have let go of them, on its thread: the fence has it finished with reading.
model::store::Values_t& ownValues(model::store::SharedValues_t& values) {
    using model::store::Values_t;
    if (!values)
        values = std::make_shared<Values_t>();
    else if (values.use_count() > 1)
        values = std::make_shared<Values_t>(*values);
    std::atomic_thread_fence(std::memory_order_acquire);
    return const_cast<Values_t&>(*values);
}

}  // namespace

Value_t AttributeBlock_c::Get(std::string_view name) const {
    const Value_t* held = heldValue(values, std::string(name));
    return held ? *held : unsetValue(named(name));
}

bool AttributeBlock_c::Set(std::string_view name, Value_t value) {
    const Attribute_s* attribute = named(name);
    if (!attribute) return false;
    // Converted before the kinds are compared, so a double field takes integers; an unset integer
    // becomes -2147483648.0 and unsets it.
    if (attribute->kind == Double && value.index() == Integer) value = static_cast<double>(std::get<int32_t>(value));
    if (value.index() != static_cast<size_t>(attribute->kind)) return false;
    // One byte of the capacity stays free: with 80, a text of 79 bytes is kept whole and one of 80
    // is cut. Cutting comes before the comparison below, so that a long text which shrinks to the
    // held one counts as no change.
    if (std::string* text = std::get_if<std::string>(&value); text && text->size() >= static_cast<size_t>(attribute->capacity))
        *text = tools::CutUtf8(*text, static_cast<size_t>(attribute->capacity) - 1);

    const std::string key(name);
    const bool isUnset = value == unsetValue(attribute);
    const Value_t* held = heldValue(values, key);
    if (held ? !isUnset && *held == value : isUnset) return true;  // those who share them go on doing so
    if (isUnset)
        ownValues(values).erase(key);
    else
        ownValues(values).insert_or_assign(key, std::move(value));
    return true;
}

int AttributeBlock_c::PositionOf(std::string_view name) {
    const Attribute_s* attribute = named(name);
    // The pointer leads into the table, so the difference is the index, which positions shares.
    return attribute ? positions[static_cast<size_t>(attribute - attributes)] : -1;
}

int AttributeBlock_c::TypeAt(int position) {
    const Attribute_s* attribute = at(position);
    return attribute ? attribute->kind : -1;
}

int AttributeBlock_c::CapacityAt(int position) {
    const Attribute_s* attribute = at(position);
    return attribute ? attribute->capacity : 0;
}

std::vector<std::string_view> AttributeBlock_c::Names() {
    std::vector<std::string_view> names;
    for (const Attribute_s& attribute : attributes) names.push_back(attribute.name);
    return names;
}

void AttributeBlock_c::Visit(model::store::FieldVisitor_i& v) { v.Shared("attributes", values); }
