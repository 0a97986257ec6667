#include "reports/content/object_attributes.h"

#include <optional>

#include "base/model_library.h"
#include "corpa/inquire/query.h"
#include "corpa/objects/co_object.h"

namespace {

using Answer_t = std::optional<model::Value_t>;

template <class Query>
Answer_t ask(int id, std::string_view name) {
    Query query;
    if (!query.Select(id)) return {};
    if (double real = 0; query.Get(name, real)) return real;
    if (std::string text; query.Get(name, text)) return text;
    return {};
}

Answer_t userAttribute(int id, const std::string& name) {
    const std::unique_ptr<coCommonObject_c> object(models().GetObject(id));
    if (!object || !object->StartUserAttributes()) return {};
    std::string each;
    for (PropertyValue_s value; object->NextUserAttribute(each, value);)
        if (each == name)
            return value.kind == 0 ? Answer_t(value.integer) : value.kind == 2 ? Answer_t(value.text) : Answer_t(value.number);
    return {};
}

Answer_t valueOf(int id, const std::string& name) {
    if (model::Value_t value; models().GetReportValue(id, name, value)) return value;
    const size_t dot = name.find('.');
    if (dot == name.npos) return userAttribute(id, name);

    const std::string prefix = name.substr(0, dot), rest = name.substr(dot + 1);
    if (prefix == "USERDEFINED") return userAttribute(id, rest);
    if (prefix == "ASSEMBLY" || (prefix == "CAST_UNIT" && models().IsInCastUnit(id))) return valueOf(models().GetAssemblyOf(id), rest);
    if (prefix == "MAINPART" || prefix == "MAIN_PART") return valueOf(models().GetMainPart(id), rest);
    if (prefix == "REBAR" && models().dbGetObjectType(id) == DB_REBAR) return valueOf(id, rest);
    if (prefix == "HOLE") return ask<TplHoleQuery_i>(id, rest);
    if (prefix == "NUT") return ask<TplNutQuery_i>(id, rest);
    if (prefix == "WASHER") return ask<TplWasherQuery_i>(id, rest);
    return userAttribute(id, name);
}

}  // namespace

bool tplGetObjectAttribute(const std::string& name, int id, std::string& text, int& integer, double& real, int& type, int wanted) {
    const Answer_t value = wanted >= 0 && wanted <= 3 ? valueOf(id, name) : std::nullopt;
    if (!value || (wanted == 2 && !std::holds_alternative<std::string>(*value))) return false;
    type = int(value->index());
    integer = type == 0 ? std::get<0>(*value) : 0;
    real = type == 1 ? std::get<1>(*value) : 0;
    text = type == 2 ? std::get<2>(*value) : "";
    return true;
}
