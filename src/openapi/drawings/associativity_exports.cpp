/*
 * Carries the associativity rule of a view between the record that .NET code passes and the
 * library's own form. Planes are numbers on one side and labels on the other, and one table turns
 * them both ways. The fits travel outside the record: they come from the client's integer lists
 * before a rule is stored and go back there when it is selected. Insert and modify share one
 * function, which deletes the view's rules before it sets the new one.
 */
#include "openapi/drawings/associativity_exports.h"

#include <algorithm>

#include "openapi/drawings/client_lists.h"

namespace {

// Indexed by dotGrPlaneType_e, so the order must stay that of the enum: 3 gives the label that
// ends in Right.
constexpr std::string_view planes[] = {"",
                                       "albl_PlaneExtremaBottom",
                                       "albl_PlaneExtremaTop",
                                       "albl_PlaneExtremaRight",
                                       "albl_PlaneExtremaLeft",
                                       "albl_PlaneExtremaFront",
                                       "albl_PlaneExtremaBehind",
                                       "albl_PlaneCentralAxisHorizontal",
                                       "albl_PlaneCentralAxisVertical",
                                       "albl_PlaneCentralAxisPerpendicular",
                                       "PlaneNearest"};

drAssociativityRule_s::Plane_s planeOf(const dotGrAssociativityRule_t::Plane_s& from) {
    // A type such as 11 or -1 falls back to the empty label, which keeps the index inside the
    // table.
    const bool isKnown = from.type > DOT_GR_PLANE_NONE && from.type <= DOT_GR_PLANE_NEAREST;
    return {from.value, std::string(planes[isKnown ? from.type : DOT_GR_PLANE_NONE])};
}

dotGrAssociativityRule_t::Plane_s tellPlane(const drAssociativityRule_s::Plane_s& from) {
    // An empty label is found at 0, no plane; one that the table lacks is told as the nearest.
    const auto found = std::ranges::find(planes, from.label);
    return {from.kind, found == std::end(planes) ? int32_t(DOT_GR_PLANE_NEAREST) : int32_t(found - planes)};
}

bool set(dotGrAssociativityRule_t& record) {
    drAssociativityRule_s rule{planeOf(record.first), planeOf(record.second), {}, record.value, 0};
    std::vector<int32_t> fits;
    dotGrPopIntList(fits);
    qzAssert(fits.size() % 3 == 0, "aFitRules.GetCount() % 3 == 0");
    // Each three are turned round, so 1, 2, 3 is stored as 3, 2, 1; select turns them back.
    // Numbers left over after the last full three are dropped.
    for (size_t i = 0; i + 3 <= fits.size(); i += 3) rule.fits.push_back({fits[i + 2], fits[i + 1], fits[i]});
    const int world = dotGrViewIdToWorld(record.head.view.id);
    return dotGrLibrary().DeleteAssociativityRules(world) && dotGrLibrary().SetAssociativityRules(world, rule);
}

bool remove(dotGrAssociativityRule_t& record) { return dotGrLibrary().DeleteAssociativityRules(dotGrViewIdToWorld(record.head.view.id)); }

bool select(dotGrAssociativityRule_t& record) {
    const std::vector<drAssociativityRule_s> rules = dotGrLibrary().GetAssociativityRules(dotGrViewIdToWorld(record.head.view.id));
    if (rules.empty()) return true;
    const drAssociativityRule_s& rule = rules.front();
    record.first = tellPlane(rule.first);
    record.second = tellPlane(rule.second);
    record.value = rule.value1;
    std::vector<int32_t> fits;
    for (const std::array<int, 3>& fit : rule.fits) fits.insert(fits.end(), fit.rbegin(), fit.rend());
    dotGrPushIntList(std::move(fits));
    return true;
}

}  // namespace

uint32_t dotGrExportAssociativityRuleHandler(dotGrAssociativityRule_t* rule) {
    return dotGrServe(
        rule,
        {.remove = remove, .insert = set, .modify = set, .select = select, .rules = {.answer = DOT_GR_ANSWERS_RESULT, .hasLists = true}});
}
