/*
 * Turns rows of conditions into one filter per group of rows and a top expression that joins the
 * groups with the rows' parentheses, "And" and "Or". To test an object, Passes first finds the
 * objects related to it for each group, then lets Silent_c settle what the groups without any
 * count as, and evaluates the top expression. That expression calls back into Solve through
 * fSolveFilter, which tests the related objects against the group's own filter. The evaluation
 * record carries the related objects and the cache through this call.
 */
#include "view/selection/filters/compiled_filter.h"

#include <algorithm>
#include <charconv>
#include <ranges>

#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "fundora/log.h"
#include "groups/rules/rule_expression.h"
#include "view/selection/filter_values.h"
#include "view/selection/filters/related_objects.h"

namespace {

using Places_t = std::vector<size_t>;  // of rows

// Only enabled rows count. A surplus of opened parentheses is closed in the last enabled row,
// which must exist as the surplus came from some row; a surplus of closed ones is only reported.
void balanceParentheses(ObjectGroupRules_t& rows) {
    auto enabled = rows | std::views::filter(&ObjectGroupRule_s::isEnabled);
    int surplus = 0;
    for (const ObjectGroupRule_s& row : enabled) surplus += row.openParentheses - row.closeParentheses;
    if (!AreRuleParenthesesBalanced(rows)) msgShowInfo("info", "incorrect_parentheses_in_object_group_dialog");
    if (surplus > 0) {
        enabled.back().closeParentheses += surplus;
        logText(1, "Warning: Unbalanced parentheses in filter. More parentheses opened than closed.\n");
        logText(1, "Warning: Added closing parentheses in the last row. Filtering result may be incorrect.\n");
    } else if (surplus < 0) {
        logText(1, "Warning: Unbalanced parentheses in filter. More parentheses closed than opened.\n");
        logText(1, "Warning: Unable to correct automatically. Filtering result may be incorrect.\n");
    }
}

bool endsTerm(const ObjectGroupRule_s& row) { return row.closeParentheses > 0 || row.joint == "||"; }

bool gathersRows(const ObjectGroupRule_s& row) {
    return row.isEnabled && !endsTerm(row) &&
           (row.category == "co_assembly" || row.category == "LogicalBuildingAreaCategory" || row.category == "co_task");
}

// Gathers later rows of the same category from the same "And" term, so that one related object has
// to meet them all together. A row that opens a parenthesis stops the search, and so does the end
// of the term.
Places_t gatherGroup(ObjectGroupRules_t& rows, size_t first, std::vector<bool>& isTaken) {
    Places_t group{first};
    if (!gathersRows(rows[first])) return group;
    ObjectGroupRule_s* lastPassed = nullptr;  // will stand behind the group
    for (size_t at = first + 1; at < rows.size(); ++at) {
        ObjectGroupRule_s& row = rows[at];
        if (!row.isEnabled || isTaken[at]) continue;
        if (row.openParentheses > 0) break;
        const bool joins = row.category == rows[first].category;
        if (joins) {
            group.push_back(at);
            isTaken[at] = true;
        } else {
            lastPassed = &row;
        }
        if (!endsTerm(row)) continue;
        // The row that ended the term moves forward, so the last row it passes must now end the
        // term. From "A1 && B && A2 ||" comes "A1 && A2 && B ||", B having taken over the closing
        // parentheses and the "||".
        if (joins && lastPassed) {
            lastPassed->closeParentheses = std::exchange(row.closeParentheses, 0);
            lastPassed->joint = std::exchange(row.joint, "&&");
        }
        break;
    }
    return group;
}

// Reorders the rows, and answers the enabled ones by groups.
std::vector<std::span<const ObjectGroupRule_s>> groupRows(ObjectGroupRules_t& rows) {
    std::vector<bool> isTaken(rows.size());
    std::vector<Places_t> places;
    for (size_t first = 0; first < rows.size(); ++first)
        if (!isTaken[first]) places.push_back(gatherGroup(rows, first, isTaken));

    ObjectGroupRules_t ordered;
    for (const size_t at : places | std::views::join) ordered.push_back(std::move(rows[at]));
    rows = std::move(ordered);
    NormaliseRuleJoins(rows);

    std::vector<std::span<const ObjectGroupRule_s>> groups;
    for (size_t first = 0; const Places_t& group : places) {
        if (rows[first].isEnabled) groups.emplace_back(&rows[first], group.size());
        // Disabled rows form groups of their own and are left out of the answer, but must still be
        // counted to find the next group. The spans point into rows, which must not change its
        // size while they are used.
        first += group.size();
    }
    return groups;
}

std::string expressionOf(std::span<const ObjectGroupRule_s> group) {
    std::string text;
    for (ObjectGroupRule_s row : group) {
        // Parentheses belong to the top expression, so they are taken off a copy here. Inside a
        // group the rows are joined by "And" alone.
        row.openParentheses = row.closeParentheses = 0;
        if (!text.empty()) text += "&&";
        RuleToFilterExpression(text, row, false);
    }
    return text;
}

// Of a row that any object with one of these identifiers meets; otherwise none.
std::unordered_set<int> identifiersOf(std::span<const ObjectGroupRule_s> group) {
    const ObjectGroupRule_s& row = group.front();
    if (group.size() > 1 || row.property != "proId" || row.condition != "==") return {};
    if (row.category != "co_object" && row.category != "co_assembly") return {};  // others let some objects pass unasked
    std::vector<std::string> values;
    sel_split_filter_values(row.value, values, true);
    std::unordered_set<int> ids;
    for (const std::string& value : values) {
        int id = 0;
        const char* end = value.data() + value.size();
        // One value that is not wholly a number gives up the shortcut: "12 13" gives both
        // identifiers, "12 A*" gives none and the row is evaluated as an expression.
        if (const auto read = std::from_chars(value.data(), end, id); read.ec != std::errc() || read.ptr != end) return {};
        ids.insert(id);
    }
    return ids;
}

bool isTrue(const model::Value_t& value) {
    const auto* integer = std::get_if<int32_t>(&value);
    return integer && *integer >= 1;
}

}  // namespace

// Groups that are about other objects than this one decide neither "And" nor "Or": they count as met or not met, whichever leaves the
// decision to the others.
class selCompiledFilter_c::Silent_c {
public:
    Silent_c(const std::vector<Group_s>& groups, const std::vector<std::vector<int>>& related)
        : groups(groups), related(related), values(groups.size(), true) {
        // With "And" alone, true is already the neutral value for every silent group. This also
        // covers an empty list, for which groups[0] may not be read.
        if (std::ranges::none_of(groups, &Group_s::isOr)) return;
        toOpen = groups[0].openParentheses;
        terms();
    }
    std::vector<bool> Values() && { return std::move(values); }

private:
    struct Piece_s {  // of the expression
        size_t from, to;
        bool isAbout;
    };
    Piece_s terms() {
        std::vector<Piece_s> all{factors()};
        while (goesOn() && groups[next - 1].isOr) all.push_back(factors());
        return decided(all, false);
    }
    Piece_s factors() {
        std::vector<Piece_s> all{factor()};
        while (goesOn() && !groups[next - 1].isOr) all.push_back(factor());
        return decided(all, true);
    }
    Piece_s factor() {
        if (toOpen > 0) {
            --toOpen;
            const Piece_s inner = terms();
            // Each level uses up one closing parenthesis of the last group read. While some are
            // left goesOn is false, which ends the inner levels first.
            toClose = std::max(toClose - 1, 0);
            return inner;
        }
        const size_t at = next++;
        toClose = groups[at].closeParentheses;
        // Read ahead, so that the next call of factor knows how many levels to enter before it
        // takes that group.
        toOpen = next < groups.size() ? groups[next].openParentheses : 0;
        return {at, next, !related[at].empty()};
    }
    bool goesOn() const { return next < groups.size() && toClose == 0; }
    Piece_s decided(const std::vector<Piece_s>& all, bool byOthers) {
        const bool isAbout = std::ranges::any_of(all, &Piece_s::isAbout);
        // A silent piece gets one value throughout, true beside "And" and false beside "Or", and
        // so has that value whatever joins it inside. In "(A && B) || C" with only C about the
        // object, A and B become false and C decides.
        for (const Piece_s& piece : all)
            if (isAbout && !piece.isAbout) std::fill(values.begin() + long(piece.from), values.begin() + long(piece.to), byOthers);
        return {all.front().from, all.back().to, isAbout};
    }

    const std::vector<Group_s>& groups;
    const std::vector<std::vector<int>>& related;
    std::vector<bool> values;
    size_t next = 0;
    int toOpen = 0, toClose = 0;
};

struct selCompiledFilter_c::Evaluation_s {
    selObjectCache_t& cache;
    std::vector<std::vector<int>> related;  // for each group
    std::vector<bool> silent = {};          // what those count as that are about nothing here
};

selCompiledFilter_c::selCompiledFilter_c(ObjectGroupRules_t& rows) : top(models().CreateFilter()) {
    balanceParentheses(rows);
    NormaliseRuleJoins(rows);
    std::string text, joint;
    for (const auto group : groupRows(rows)) {
        // The argument is the group's index, as the group is added only below. Two groups give
        // "fSolveFilter(0)&&fSolveFilter(1)"; the joint is put before the next group, so the last
        // one is dropped.
        text += joint + std::string(group.front().openParentheses, '(') + "fSolveFilter(" + std::to_string(groups.size()) + ")" +
                std::string(group.back().closeParentheses, ')');
        joint = group.back().joint;
        groups.push_back({group.front().category, models().CreateFilter(), identifiersOf(group), group.front().openParentheses,
                          group.back().closeParentheses, joint == "||"});
        if (groups.back().ids.empty()) models().SetFilterExpression(groups.back().filter, expressionOf(group));
    }
    models().SetFilterExpression(top, text.empty() ? "1" : text);
    // The function keeps the this pointer, so the object must stay at its address until the
    // destructor deletes the top filter.
    models().RegisterFilterFunction(top, "fSolveFilter", 1, [this](model::Value_t& result, auto arguments, void* evaluation) {
        result = int32_t(Solve(std::get<int32_t>(arguments[0]), *static_cast<Evaluation_s*>(evaluation)));
    });
}

selCompiledFilter_c::~selCompiledFilter_c() {
    models().DeleteFilter(top);
    for (const Group_s& group : groups) models().DeleteFilter(group.filter);
}

std::string selCompiledFilter_c::GetTopExpression() const { return models().GetFilterExpression(top); }

bool selCompiledFilter_c::Contains(std::string_view text) const {
    return std::ranges::any_of(groups,
                               [&](const Group_s& group) { return models().GetFilterExpression(group.filter).find(text) != text.npos; });
}

bool selCompiledFilter_c::IsAbout(int id) const {
    std::vector<int> related;
    return std::ranges::any_of(groups, [&](const Group_s& group) { return GetRelatedObjects(group.category, id, related); });
}

bool selCompiledFilter_c::Passes(int id, selObjectCache_t& cache, bool otherwise) const {
    Evaluation_s evaluation{cache, std::vector<std::vector<int>>(groups.size())};
    bool isFound = false;
    // Uses |= so that the related objects are found for every group, even after one has answered;
    // Silent_c and Solve read all the lists.
    for (size_t i = 0; i < groups.size(); ++i) isFound |= GetRelatedObjects(groups[i].category, id, evaluation.related[i]);
    if (!isFound) return otherwise;
    evaluation.silent = Silent_c(groups, evaluation.related).Values();
    model::Value_t result;
    // An evaluation that fails counts as not passed.
    return models().EvaluateFilter(top, &evaluation, result) && isTrue(result);
}

// A group is met if any one related object meets it. Known identifiers are compared directly;
// otherwise the evaluated object is made once and kept in the caller's cache for other groups and
// later calls with that cache.
bool selCompiledFilter_c::Solve(size_t group, Evaluation_s& evaluation) const {
    const std::vector<int>& related = evaluation.related[group];
    if (related.empty()) return evaluation.silent[group];
    return std::ranges::any_of(related, [&](int id) {
        if (const auto& ids = groups[group].ids; !ids.empty()) return ids.contains(id);
        auto& object = evaluation.cache[id];
        if (!object) object = models().CreateEvaluated(id);
        model::Value_t result;
        return models().EvaluateFilterOn(groups[group].filter, *object, result) && isTrue(result);
    });
}
