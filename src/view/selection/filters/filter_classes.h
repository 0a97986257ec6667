#pragma once

// Filters: rows of conditions that an object meets or not. A row speaks of the object itself or of those related to it (its assemblies,
// components, tasks), and is met when one of them meets it, or when there is none. A filter without rows passes everything.
// It is compiled once, for its first object; that may complete its parentheses and joins, and reorder its rows.

#include <functional>
#include <memory>
#include <unordered_map>

#include "view/selection/filters/filter_rule.h"

namespace model {
class EvaluatedObject_c;
}

// The properties of objects as far as they were looked up. Several filters may share one while the model does not change.
using selObjectCache_t = std::unordered_map<int, std::shared_ptr<model::EvaluatedObject_c>>;

class selCompiledFilter_c;

class selFilter_c {
public:
    virtual ~selFilter_c() = default;

    // otherwise: the answer for objects that no row is about
    virtual bool PassesFilter(int id, bool otherwise);
    bool PassesFilter(int id, selObjectCache_t&, bool otherwise);
    bool IsAlwaysTrue();
    bool IsAbout(int id);  // false: it has rows, and none of them speaks of such an object

    const ObjectGroupRules_t& GetRows() const { return rows; }
    std::string GetRowsAsText() const { return sel_rules_to_text(rows); }
    bool SetRows(std::span<const ObjectGroupRule_s>);  // true
    bool SetRowsFromText(const std::string&);          // false for the empty text, which leaves no rows
    // From the attribute folders. False leaves the rows as they are; the user is told of a damaged file.
    bool LoadFromFile(const std::string& name, const char* extension);

    bool HasReferenceObjectRows() const;
    bool ExpressionContains(std::string_view) const;                     // such as the name of a property; false before it is compiled
    virtual bool HasObjectIdRow(int id) const;                           // a row names this very object
    bool RemapObjectIds(const std::function<void(int from, int& to)>&);  // false without rows

protected:
    void LoadOrPassNothing(const std::string& name, const char* extension);

private:
    const selCompiledFilter_c& Compiled();

    ObjectGroupRules_t rows;
    std::shared_ptr<const selCompiledFilter_c> compiled;  // copies share it
    bool passesNothing = false;
};

class selSelectFilter_c : public selFilter_c {  // which objects can be selected
public:
    selSelectFilter_c() = default;
    explicit selSelectFilter_c(const std::string& name) { LoadOrPassNothing(name, ".SObjGrp"); }
    bool LoadByName(const std::string& name);  // a ".SObjGrp" file, else an old ".msf"; false leaves the rows
};

class selViewFilter_c : public selFilter_c {};  // which objects a view shows

class selPresentationFilter_c : public selFilter_c {  // which objects a row of a representation colours
public:
    explicit selPresentationFilter_c(const std::string& name) { LoadOrPassNothing(name, ".PObjGrp"); }
    using selFilter_c::PassesFilter;
    bool PassesFilter(int id, selObjectCache_t& cache) { return PassesFilter(id, cache, false); }
};

class selDrawingFilter_c : public selFilter_c {
public:
    // Whether objects outside components are shown, and those in components: 1 is on.
    bool SetFirstOption(int value) {
        firstOption = value == 1;
        return true;
    }
    bool SetSecondOption(int value) {
        secondOption = value == 1;
        return true;
    }
    bool GetFirstOption() const { return firstOption; }
    bool GetSecondOption() const { return secondOption; }

    // Narrow the whole filter to these positions; null adds nothing. True
    bool AddNumberingPositionRow(const char* value) { return AddRow("co_part", "proNUMBERING_POSITION", value); }
    bool AddAssemblyPositionRow(const char* value) { return AddRow("co_assembly", "proASSEMBLY_POSITION", value); }

private:
    bool AddRow(const char* category, const char* property, const char* value);

    bool firstOption = false, secondOption = false;
};

inline std::unique_ptr<selFilter_c> sel_create_filter() { return std::make_unique<selFilter_c>(); }
inline std::unique_ptr<selSelectFilter_c> sel_create_select_filter() { return std::make_unique<selSelectFilter_c>(); }
inline std::unique_ptr<selViewFilter_c> sel_create_view_filter() { return std::make_unique<selViewFilter_c>(); }
inline std::unique_ptr<selDrawingFilter_c> sel_create_drawing_filter() { return std::make_unique<selDrawingFilter_c>(); }

// By name. A group that can't be read is reported, and no object belongs to it.
std::unique_ptr<selSelectFilter_c> sel_create_select_filter_by_name(const std::string& name);  // null for the empty name
selPresentationFilter_c* sel_get_presentation_filter(const std::string& name);                 // read once; it lives until it is forgotten
int sel_forget_presentation_filter(const std::string& name);                                   // its file has changed. 1
void sel_forget_presentation_filters();
