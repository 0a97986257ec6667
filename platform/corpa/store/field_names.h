#pragma once

// For records whose fields carry the names of their members: VISIT_FIELDS(v, a, b) is v.Field("a", a), v.Field("b", b).

#include <algorithm>
#include <string_view>

#include "corpa/store/fields.h"

namespace model::store {

template <class... Fields>
void VisitFields(FieldVisitor_i& v, std::string_view names, Fields&... fields) {
    const auto next = [&names] {  // the compiler writes "a, b"
        const size_t end = std::min(names.find(','), names.size());
        const std::string_view name = names.substr(0, end);
        names.remove_prefix(std::min(names.size(), end + 2));
        return name;
    };
    (v.Field(next(), fields), ...);
}

}  // namespace model::store

#define VISIT_FIELDS(v, ...) model::store::VisitFields(v, #__VA_ARGS__, __VA_ARGS__)
