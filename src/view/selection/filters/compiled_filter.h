#pragma once

// Rows as expressions of the model library: one for each group of rows, and one that joins the groups,
//     (fSolveFilter(0)||fSolveFilter(1))&&fSolveFilter(2)
// A row is a group of its own, but for rows on assemblies, areas or tasks that are joined by "and": one and the same must meet them all.

#include <unordered_set>

#include "view/selection/filters/filter_classes.h"

class selCompiledFilter_c {
public:
    explicit selCompiledFilter_c(ObjectGroupRules_t& rows);  // completes them, and brings the rows of each group together
    ~selCompiledFilter_c();
    selCompiledFilter_c(const selCompiledFilter_c&) = delete;
    selCompiledFilter_c& operator=(const selCompiledFilter_c&) = delete;

    bool Passes(int id, selObjectCache_t&, bool otherwise) const;
    bool IsAbout(int id) const;             // some row is
    bool Contains(std::string_view) const;  // in the expression of a group
    std::string GetTopExpression() const;   // empty when the parentheses make no sense: then nothing passes

private:
    struct Group_s {
        std::string category;
        int filter;
        std::unordered_set<int> ids;  // a list of identifiers, which can be long, in place of an expression
        int openParentheses, closeParentheses;
        bool isOr;  // with the next one
    };
    class Silent_c;
    struct Evaluation_s;
    bool Solve(size_t group, Evaluation_s&) const;

    int top;
    std::vector<Group_s> groups;
};
