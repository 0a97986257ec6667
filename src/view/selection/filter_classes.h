#pragma once

// Filters: rows of conditions that an object meets or not.

#include <memory>
#include <span>
#include <string>

#include "corpa/records/service_records.h"

struct ObjectGroupRule_s {  // "co_assembly" "proId" "==" "12 13"
    int openParentheses = 0;
    bool isEnabled = true;
    std::string category, property, propertyText, condition, conditionText, value;
    int closeParentheses = 0;
    std::string joint;  // with the next row: "&&", "||"
};

class selFilter_c {
public:
    virtual ~selFilter_c() = default;
    virtual bool PassesFilter(int id, bool otherwise) = 0;  // otherwise: the answer for kinds of objects that no row is about
    virtual bool SetRows(std::span<const ObjectGroupRule_s>) = 0;
    virtual bool SetRowsFromText(const std::string&) = 0;
};
class selViewFilter_c : public selFilter_c {  // which objects a view shows
public:
    virtual bool LoadRows(const std::string& name) = 0;  // of a ".VObjGrp" file
    virtual std::string GetRowsAsText() const = 0;
    virtual bool HasObjectIdRow(int id) const = 0;  // a row names this very object
};

std::unique_ptr<selFilter_c> sel_create_select_filter();  // which can be selected
std::unique_ptr<selFilter_c> sel_create_drawing_filter();
std::unique_ptr<selViewFilter_c> sel_create_view_filter();           // null when there is no memory
bool sel_set_view_filter(applView_t& view, const selViewFilter_c&);  // the record is to be written back
selViewFilter_c* sel_get_view_filter(const applView_t&);
void sel_set_default_rule_table(const std::string&);  // for views that have no filter of their own
