/*
 * Keeps filters in one static table under numbers and evaluates their parsed expressions, with or
 * without a model object. A filter gets its expression from SetFilterExpression, which parses it
 * once; evaluate then runs a copy of it and lets FilterNames_c answer the calls, first from the
 * filter's registered functions and then from the built-in ones. Object properties come through
 * EvaluatedObject_c, which remembers each answer, so one such object can serve several filters
 * cheaply. The last part lists the properties and attributes that rules can name.
 */
#include "corpa/model/filters.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <map>
#include <optional>
#include <set>

#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "corpa/model/state.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/equations.h"
#include "expression/expression.h"
#include "fundora/date.h"
#include "fundora/text.h"
#include "fundora/text_order.h"

namespace model {

namespace {

struct Filter_s {
    std::string text;
    std::optional<expression::Expression_c> expression;
    struct Function_s {
        int arguments;
        FilterFunction_t function;
    };
    std::map<std::string, Function_s> functions;
    // Limits the warning about unknown names to one for each expression; setting a new expression
    // clears it.
    bool warned = false;
};
struct Filters_s {
    std::map<int, Filter_s> all;
    // Counts up and is never lowered, so the number of a deleted filter is not given out again,
    // and 0 stays free for "no filter".
    int next = 1;
};
Filters_s& filters() {
    static Filters_s data;
    return data;
}

Filter_s* filterOf(int handle) {
    const auto found = filters().all.find(handle);
    return found == filters().all.end() ? nullptr : &found->second;
}

Value_t fromExpression(const expression::Value_t& value) {  // whole numbers are integers: callers test for at least 1
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    const double number = std::get<double>(value);
    // 3.0 becomes the integer 3, while 2.5 and 3000000000.0 stay doubles; the limit keeps the cast
    // within int32_t.
    if (number == std::floor(number) && std::fabs(number) < 2147483648.0) return static_cast<int32_t>(number);
    return number;
}

int64_t currentDate() {  // wall clock, like the dates that users typed
    // A value from the callback wins over the clock and is taken as it is, without the offset to
    // local time.
    if (int64_t seconds = 0; callbacks().Get4DToolValue(seconds)) return seconds;
    const int64_t now = tools::current_time_ms() / 1000;
    return now + tools::GetLocalTimeOffsetFromUTC(now);
}

// Three pilcrow signs stand for "empty", both as Unicode characters and as single bytes 0xB6.
bool isEmptySign(const std::string& text) { return text.empty() || text == "\u00b6\u00b6\u00b6" || text == "\xb6\xb6\xb6"; }

// `a op b` for the functions that take their operator as a text.
double compare(const expression::Value_t& a, const std::string& op, const expression::Value_t& b) {
    const auto* right = std::get_if<std::string>(&b);
    if (right && isEmptySign(*right)) {
        // An empty right side asks whether the left one is empty, and there the number 0 counts as
        // empty: 0 == "" gives 1 and 0 != "" gives 0. The ordering operators give 0.
        const bool empty = isEmptySign(expression::Text(a)) || (std::holds_alternative<double>(a) && std::get<double>(a) == 0);
        return op == "!=" ? !empty : op == "==" ? empty : 0;
    }
    // From here on both sides are compared as numbers, texts included; an unknown operator gives
    // 0.
    const double x = expression::Number(a), y = expression::Number(b);
    if (op == "==") return x == y;
    if (op == "!=") return x != y;
    if (op == "<") return x < y;
    if (op == "<=") return x <= y;
    if (op == ">") return x > y;
    if (op == ">=") return x >= y;
    return 0;
}

// By whole days. A date that was never given is neither early nor late.
double compareDates(const expression::Value_t& a, const std::string& op, const expression::Value_t& b) {
    // Rounding down puts 86399 in day 0 and 90000 in day 1, so two times of the same day are
    // equal.
    const auto dayOf = [](const expression::Value_t& seconds) { return std::floor(expression::Number(seconds) / 86400); };
    // Both 0 and INT32_MIN mark a date that was not given.
    const bool isGiven = expression::Number(a) != 0 && expression::Number(a) != INT32_MIN;
    // A text on the right is usually the empty sign. A missing date is passed as 0, which compare
    // takes for empty, so INT32_MIN == "" holds as well.
    if (std::holds_alternative<std::string>(b)) return compare(isGiven ? a : 0.0, op, b);
    return isGiven ? compare(dayOf(a), op, dayOf(b)) : op == "!=";
}

// Properties that rules see as reports do, by their name there; else null.
const char* reportNameOf(int id, const std::string& property) {
    if (property == "proSAVE_COMMENT") return "COMMENT";
    if (property == "proPROJECT_CODE") return "REVISION_CODE";
    if (property == "proLOT") return "LOT_NUMBER";
    if (property == "OBJECT_LOCKED") return "OBJECT_LOCKED";
    // proNAME is renamed for assemblies only; other objects find it in the usual way.
    return property == "proNAME" && Model_i::Get()->dbGetObjectType(id) == DB_ASSEMBLY ? "ASSEMBLY_NAME" : nullptr;
}

// The names of the sites, buildings, sections or storeys in which an object lies: "proLBAStorey".
std::vector<std::string> areasOf(int id, const std::string& property) {
    std::vector<std::string> names;
    if (!property.starts_with("proLBA")) return names;
    Model_i& library = *Model_i::Get();
    // A hierarchic object answers for itself, any other object through the hierarchic objects that
    // refer to it. "proLBAStorey" is asked for as "LBA_STOREY", and nodes without such a value are
    // left out.
    for (const int node : library.dbGetObjectType(id) == DB_HIERARCHIC_OBJECT ? Ids_t{id} : db().Referrers(id, DB_HIERARCHIC_OBJECT))
        if (Value_t name; library.GetReportValue(node, "LBA_" + tools::AsciiUpper(property.substr(6)), name))
            names.push_back(expression::Text(objects::ToExpression(name)));
    return names;
}

// Made for a single evaluation. An empty answer from Call means that the name, with that number of
// arguments, is not known here.
class FilterNames_c : public expression::Names_i {
public:
    FilterNames_c(const Filter_s& filter, EvaluatedObject_c* object, void* context) : filter(filter), object(object), context(context) {}

    std::optional<expression::Value_t> Call(const std::string& name, std::span<const expression::Value_t> a) override {
        // Own functions come first and must fit in name and number of arguments, so a filter can
        // replace a built-in function; with another number of arguments the built-in one is still
        // reached.
        if (const auto own = filter.functions.find(name);
            own != filter.functions.end() && own->second.arguments == static_cast<int>(a.size())) {
            std::vector<Value_t> arguments;
            for (const expression::Value_t& value : a) arguments.push_back(fromExpression(value));
            // A function that sets no result yields 0.
            Value_t result = 0;
            own->second.function(result, arguments, context);
            return objects::ToExpression(result);
        }
        if (name == "fCurDate" && a.empty()) return double(currentDate());
        // Without an object, nothing beyond the filter's own functions and fCurDate can be
        // answered.
        if (!object) return {};
        const auto text = [&](size_t i) { return expression::Text(a[i]); };
        const auto property = [&](const std::string& category, const std::string& of) {
            return objects::ToExpression(object->Property(category, of));
        };
        if (name == "fContPro" && a.size() == 2) return property(text(0), text(1));
        // The empty category makes Property try the report template attributes first for names
        // that do not begin with "pro".
        if (name == "fTplContPro" && a.size() == 1) return property({}, text(0));
        if (name == "fDatePro" && a.size() == 3) return compareDates(property({}, text(0)), text(1), a[2]);
        if (name == "fPhaseBySecs" && a.size() == 4) return compare(property(text(0), text(1)), text(2), a[3]);
        if (name == "fGenericContPro" && a.size() == 4) {
            // An object may lie in several areas, so there can be several values; without areas
            // the plain property is the single value.
            std::vector<std::string> values = areasOf(object->GetId(), text(1));
            if (values.empty()) values.push_back(expression::Text(property(text(0), text(1))));
            const std::string pattern = isEmptySign(text(3)) ? "" : text(3);
            const bool found = std::ranges::any_of(values, [&](const std::string& value) { return tools::MatchesPattern(value, pattern); });
            // "!=" holds only if no value matches: for an object in storeys "1" and "2", != "1"
            // gives 0. Any other operator is treated as "==".
            return found == (text(2) != "!=") ? 1.0 : 0.0;
        }
        return {};
    }

private:
    const Filter_s& filter;
    EvaluatedObject_c* object;
    void* context;
};

bool evaluate(int handle, EvaluatedObject_c* object, void* context, Value_t& result) {
    Filter_s* filter = filterOf(handle);
    // On false the result is left untouched; a new filter without an expression ends here too.
    if (!filter || !filter->expression) return false;
    FilterNames_c names(*filter, object, context);
    const expression::Expression_c expression = *filter->expression;  // a function may change the filter
    std::string unknown;
    result = fromExpression(expression.Evaluate(&names, &unknown));
    // The exchange stands last in the condition, so an evaluation without unknown names does not
    // use up the one warning.
    if (filter = filterOf(handle); filter && !unknown.empty() && !std::exchange(filter->warned, true))
        print("Warning: unknown name %s in the filter %s\n", unknown.c_str(), filter->text.c_str());
    return true;
}

}  // namespace

// ---- An object and the properties it was asked for

struct EvaluatedObject_c::Cache_s {
    int id = 0;
    // Stays null until a property has to be read from the object itself.
    std::unique_ptr<coCommonObject_c> object;
    // The keys begin with "t:" for an empty category and "p:" for any other, because the same name
    // may be looked up differently in the two cases.
    std::map<std::string, Value_t> values;
};

EvaluatedObject_c::EvaluatedObject_c(int id) : cache(std::make_unique<Cache_s>()) { cache->id = id; }
// Defined here because the unique_ptr needs the complete Cache_s to delete it.
EvaluatedObject_c::~EvaluatedObject_c() = default;
int EvaluatedObject_c::GetId() const { return cache->id; }

const Value_t& EvaluatedObject_c::Property(const std::string& category, const std::string& name) {
    // The entry is made before the lookup and holds an empty text, so a property that nobody
    // supplies stays an empty text and is not searched for again. Map entries do not move, so
    // returned references survive later lookups.
    const auto [entry, isNew] = cache->values.emplace((category.empty() ? "t:" : "p:") + name, std::string());
    Value_t& value = entry->second;
    if (!isNew) return value;
    if (const char* reported = reportNameOf(cache->id, name)) {
        Model_i::Get()->GetReportValue(cache->id, reported, value);
        return value;
    }
    if ((category.empty() && !name.starts_with("pro")) || name == "REBAR.SHAPE") {  // an attribute of the report templates
        std::string text;
        int integer = 0, type = 0;
        double real = 0;
        // Once the callback answers, the search ends, even if the type is none of the three; if it
        // declines, the object itself is asked below.
        if (callbacks().GetObjectAttribute(name, cache->id, text, integer, real, type)) {
            if (type == 1) value = integer;
            if (type == 2) value = real;
            if (type == 3) value = text;
            return value;
        }
    }
    if (!cache->object) cache->object.reset(Model_i::Get()->GetObject(cache->id));
    PropertyValue_s property;
    if (cache->object && cache->object->GetProperty(name, property)) {
        if (property.kind == 0) value = property.integer;
        // Kinds 1 and 3 both carry their value in the number field.
        if (property.kind == 1 || property.kind == 3) value = property.number;
        if (property.kind == 2) value = property.text;
    }
    return value;
}

// ---- Filters

int ModelFilters_i::CreateFilter(int copyOf) {
    Filter_s filter;
    // An unknown number, such as the default 0, gives a filter without an expression, which
    // evaluates to false until one is set.
    if (const Filter_s* source = filterOf(copyOf)) {
        filter.text = source->text;
        filter.expression = source->expression;
    }
    filters().all[filters().next] = std::move(filter);
    return filters().next++;
}

void ModelFilters_i::DeleteFilter(int handle) { filters().all.erase(handle); }

bool ModelFilters_i::SetFilterExpression(int handle, const std::string& text) {
    Filter_s* filter = filterOf(handle);
    if (!filter) return false;
    std::string error;
    // Parsed into a local first, so that a text with errors changes nothing in the filter.
    std::optional<expression::Expression_c> expression = expression::Expression_c::Parse(text, &error);
    if (!expression) {
        print("Warning: the filter %s is not understood: %s\n", text.c_str(), error.c_str());
        return false;
    }
    filter->text = text;
    filter->expression = std::move(expression);
    filter->warned = false;
    return true;
}

std::string ModelFilters_i::GetFilterExpression(int handle) {
    const Filter_s* filter = filterOf(handle);
    return filter ? filter->text : std::string();
}

bool ModelFilters_i::RegisterFilterFunction(int handle, const std::string& name, int arguments, FilterFunction_t function) {
    Filter_s* filter = filterOf(handle);
    if (!filter || !function || name.empty()) return false;
    // A second registration under the same name replaces the first, even if its number of
    // arguments differs.
    filter->functions[name] = {arguments, std::move(function)};
    return true;
}

// The context goes through to the registered functions; no object is given, so property functions
// count as unknown names.
bool ModelFilters_i::EvaluateFilter(int handle, void* context, Value_t& result) { return evaluate(handle, nullptr, context, result); }

// Registered functions get a null context here and must be able to cope with it.
bool ModelFilters_i::EvaluateFilterOn(int handle, EvaluatedObject_c& object, Value_t& result) {
    return evaluate(handle, &object, nullptr, result);
}

std::unique_ptr<EvaluatedObject_c> ModelFilters_i::CreateEvaluated(int object) { return std::make_unique<EvaluatedObject_c>(object); }

// ---- What rules may ask

bool ModelFilters_i::ListProperties(const std::string& type, std::vector<PropertyName_s>& properties) {
    if (type == "co_object") {  // what every object has
        // Entries are appended here and below; what the caller's list already holds stays.
        properties.insert(properties.end(), {{"proGUID", "albl_Guid"}, {"proId", "albl_Id_number"}});
        return true;
    }
    // A temporary object is created just to read its property table.
    const std::unique_ptr<coCommonObject_c> object(GetCoCreatorInterface()->CreateByName(type));
    if (!object) return false;
    for (const PropertyEntry_s& entry : object->GetProperties()) properties.push_back({entry.name, entry.label});
    return true;
}

std::vector<ColourAttribute_s> ModelFilters_i::GetColourAttributes() {
    struct Known_s {
        const store::Store_c* store = nullptr;
        uint64_t revision = 0;
        std::vector<ColourAttribute_s> all;
    };
    Known_s& known = perModel<Known_s>();  // finding them takes a walk over all parts
    // The store is compared as well as the revision, since two stores can have the same revision
    // number.
    if (known.store == &db() && known.revision == db().Revision()) return known.all;
    known = {&db(), db().Revision(), {}};
    std::vector<ColourAttribute_s>& all = known.all;
    std::vector<PropertyName_s> properties;
    ListProperties("co_part", properties);
    // The part's own properties are listed as text, whatever type they have.
    for (const PropertyName_s& property : properties) all.push_back({property.name, property.label, 2});
    std::map<std::string, int> attributes;
    for (const int id : db().Ids(DB_PART))
        if (const store::Object_s* row = db().Find(id); row && row->attributes)
            row->attributes->Each([&](const std::string& name, const store::Attributes_t::Held_t& value) {
                // The first part that has an attribute decides its kind; emplace ignores later
                // ones. The kind is the index in the variant, so its order must agree with
                // ColourAttribute_s::kind.
                attributes.emplace(name, static_cast<int>(value.index()));
            });
    // The map puts these names in order without duplicates; with no label of their own, they serve
    // as their labels.
    for (const auto& [name, kind] : attributes) all.push_back({name, name, kind});
    return all;
}

}  // namespace model
