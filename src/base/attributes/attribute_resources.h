#pragma once

// Resources: the layouts of dialog records, by which attribute files are written and read field by field.
//
//     constexpr gr_resource_field_t fields[] = {GR_FIELD(dia_x_t, name), GR_FIELD(dia_x_t, name_enable)};
//     const gr_resource_t diaXResource{"dia_x_t", fields};
//
// The model side and the drawing side each register their own pair of tables immediately before they read or write.

#include <cstddef>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

struct gr_resource_field_t {
    std::string_view type;  // "int", "double", "char", "str", or the name of the resource of a nested record
    std::string_view name;  // its key in the file
    int offset;
    int size;  // of a text: with the terminator
};
struct gr_resource_t {
    std::string_view name;
    std::span<const gr_resource_field_t> fields;
};
struct gr_resource_map_entry_t {
    std::string_view dialog, resource;
};

template <class T>
consteval std::string_view grFieldType() {
    if constexpr (std::is_same_v<T, int>) return "int";
    if constexpr (std::is_same_v<T, double>) return "double";
    if constexpr (std::is_same_v<T, char>) return "char";
    if constexpr (std::is_same_v<std::remove_extent_t<T>, char>) return "str";
    throw "a nested record takes GR_NESTED";
}
#define GR_FIELD(record, member) GR_FIELD_AS(record, #member, member)
#define GR_FIELD_AS(record, key, member) \
    { grFieldType<decltype(record::member)>(), key, int(offsetof(record, member)), int(sizeof(record::member)) }
#define GR_NESTED(record, member, resource) \
    { #resource, #member, int(offsetof(record, member)), int(sizeof(record::member)) }

// The tables are not copied. In both the first row of a name counts.
void SetAttributeResourceTable(std::span<const gr_resource_t>);
void SetAttributeResourceMap(std::span<const gr_resource_map_entry_t>);
const gr_resource_t* FindAttributeResource(std::string_view name);
std::string_view FindAttributeResourceName(std::string_view dialog);  // empty: none

struct grResolvedField_s {
    void* address;
    std::string_view type;  // never that of a record
    int size;
};
// A key is a path of field names joined by dots, with or without the prefix and a dot before it.
std::optional<grResolvedField_s> ResolveAttributeKey(std::string_view key, std::string_view prefix, std::string_view resource,
                                                     void* record);
bool SetAttributeIntField(std::string_view resource, std::string_view field, int value, void* record);  // not in nested records

// Enable fields hold the check boxes that tell which values of a dialog are applied. They are known by their names.
bool IsEnableField(std::string_view prefix, std::string_view key);
bool SetAttributeEnableFields(std::string_view dialog, void* record, int value);  // all of them, in nested records too

// Calls visit(prefix, field, address) for each value of a record in order; the prefix grows by the names of nested records.
// False, with a line on standard output, at a resource that is not registered.
using grFieldVisitor_t = std::function<void(const std::string& prefix, const gr_resource_field_t&, void* address)>;
bool grVisitAttributeFields(std::string_view resource, const std::string& prefix, void* record, const grFieldVisitor_t& visit);
