#pragma once

// Filters over model objects, and texts that records name by number.

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "corpa/store/record.h"

namespace model {

using store::Value_t;

using FilterFunction_t = std::function<void(Value_t& result, std::span<const Value_t> arguments, void* context)>;

class EvaluatedObject_c {  // an object under evaluation; each property is looked up once
public:
    explicit EvaluatedObject_c(int id);
    ~EvaluatedObject_c();
    int GetId() const;
    const Value_t& Property(const std::string& category, const std::string& name);  // 0 when unknown

private:
    struct Cache_s;
    std::unique_ptr<Cache_s> cache;
};

struct PropertyName_s {
    std::string name, label;
};
struct ColourAttribute_s {
    std::string name, label;
    int kind = 0;  // 0 integer, 1 double, 2 text
};

class ModelFilters_i {
public:
    int CreateFilter(int copyOf = 0);  // a copy takes over the expression, not the functions
    void DeleteFilter(int);
    bool SetFilterExpression(int, const std::string&);  // false: cannot be parsed, the old one stays
    std::string GetFilterExpression(int);
    bool RegisterFilterFunction(int, const std::string& name, int arguments, FilterFunction_t);
    bool EvaluateFilter(int, void* context, Value_t&);
    bool EvaluateFilterOn(int, EvaluatedObject_c&, Value_t&);
    std::unique_ptr<EvaluatedObject_c> CreateEvaluated(int object);

    int StoreFilterText(const std::string& rules);  // equal texts share a number; 0 none
    std::string GetFilterText(int number);
    std::string GetViewFilterText(int world);
    int StoreText(const std::string&);
    std::string GetText(int id, int lengthHint = 0);

    bool ListProperties(const std::string& type, std::vector<PropertyName_s>&);  // "co_part", "co_object"…; false: unknown type
    std::vector<ColourAttribute_s> GetColourAttributes();
};

}  // namespace model
