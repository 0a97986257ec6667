#include "base/attributes/attribute_resources.h"

#include <algorithm>
#include <cstdio>

#include "base/options/opt_options.h"

namespace {

std::span<const gr_resource_t> resources;
std::span<const gr_resource_map_entry_t> nameMap;

bool isValue(const gr_resource_field_t& field) {
    return field.type == "int" || field.type == "double" || field.type == "str" || field.type == "char";
}

void* addressOf(const gr_resource_field_t& field, void* record) { return static_cast<char*>(record) + field.offset; }

const gr_resource_field_t* findField(std::string_view resourceName, std::string_view name) {
    const gr_resource_t* resource = FindAttributeResource(resourceName);
    if (!resource) return nullptr;
    const auto found = std::ranges::find(resource->fields, name, &gr_resource_field_t::name);
    return found == resource->fields.end() ? nullptr : &*found;
}

bool firstOccursAtEnd(std::string_view text, std::string_view piece) {
    return text.ends_with(piece) && text.find(piece) == text.size() - piece.size();
}

}  // namespace

void SetAttributeResourceTable(std::span<const gr_resource_t> table) { resources = table; }
void SetAttributeResourceMap(std::span<const gr_resource_map_entry_t> map) { nameMap = map; }

const gr_resource_t* FindAttributeResource(std::string_view name) {
    const auto found = std::ranges::find(resources, name, &gr_resource_t::name);
    return found == resources.end() ? nullptr : &*found;
}

std::string_view FindAttributeResourceName(std::string_view dialog) {
    const auto found = std::ranges::find(nameMap, dialog, &gr_resource_map_entry_t::dialog);
    return found == nameMap.end() ? std::string_view() : found->resource;
}

std::optional<grResolvedField_s> ResolveAttributeKey(std::string_view key, std::string_view prefix, std::string_view resource,
                                                     void* record) {
    if (const size_t at = key.find(std::string(prefix) + '.'); !prefix.empty() && at != key.npos) key.remove_prefix(at + prefix.size() + 1);
    for (;;) {
        const size_t dot = key.find('.');
        const gr_resource_field_t* field = findField(resource, key.substr(0, dot));
        if (!field || isValue(*field) != (dot == key.npos)) return std::nullopt;
        record = addressOf(*field, record);
        if (isValue(*field)) return grResolvedField_s{record, field->type, field->size};
        resource = field->type;
        key.remove_prefix(dot + 1);
    }
}

bool SetAttributeIntField(std::string_view resource, std::string_view name, int value, void* record) {
    const gr_resource_field_t* field = findField(resource, name);
    if (!field || field->type != "int") return false;
    *static_cast<int*>(addressOf(*field, record)) = value;
    return true;
}

bool IsEnableField(std::string_view prefix, std::string_view key) {
    constexpr std::string_view switchesAreValues[] = {"dia_drframe",          "dia_layer", "dia_autosave", "dia_option_settings",
                                                      "dia_bolt_clash_check", "m3_options"};
    if (prefix.find("filter") != prefix.npos || key.find('.', key.find("filter")) != key.npos) return false;
    if (std::ranges::count(switchesAreValues, prefix)) return false;
    return firstOccursAtEnd(key, "_enable") || firstOccursAtEnd(key, "_en") || key == "use_part_end_en" || key == "cre_end_views_en";
}

bool SetAttributeEnableFields(std::string_view dialog, void* record, int value) {
    static const bool isDisabled = optOptions_c::Get().GetBool("QZ_DISABLE_DRAWING_DIALOG_ENABLE_HANDLING");
    const std::string_view resource = FindAttributeResourceName(dialog);
    if (isDisabled || resource.empty()) return false;
    return grVisitAttributeFields(resource, std::string(dialog), record, [=](const auto& prefix, const auto& field, void* address) {
        if (field.type == "int" && IsEnableField(prefix, field.name)) *static_cast<int*>(address) = value;
    });
}

bool grVisitAttributeFields(std::string_view name, const std::string& prefix, void* record, const grFieldVisitor_t& visit) {
    const gr_resource_t* resource = FindAttributeResource(name);
    if (!resource) {
        std::fputs("Unknown resource name\n", stdout);
        return false;
    }
    for (const gr_resource_field_t& field : resource->fields) {
        void* address = addressOf(field, record);
        if (isValue(field))
            visit(prefix, field, address);
        else if (!grVisitAttributeFields(field.type, (prefix.empty() ? "" : prefix + '.').append(field.name), address, visit))
            return false;
    }
    return true;
}
