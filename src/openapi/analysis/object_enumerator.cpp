/*
 * Lists the identifiers of one kind of object and hands them out in pages. The first call of a
 * client gathers the whole list, which is kept under that client until its last page is told.
 * Later calls only move the start, so all pages come from the same state of the model.
 */
#include "openapi/analysis/object_enumerator.h"

#include <map>
#include <numeric>

namespace {

// Objects without identifiers are told by their position, counted from 0.
Ids_t positions(size_t count) {
    Ids_t all(count);
    std::iota(all.begin(), all.end(), 0);
    return all;
}

Ids_t listLoadGroups(analysis::AnalysisModel_i& model) {
    Ids_t ids;
    model.BeginLoadGroups();
    // An identifier of 0 ends the walk.
    for (vamLoadGroup_c group; const int id = model.NextLoadGroup(group);) ids.push_back(id);
    model.EndLoadGroups();
    return ids;
}
Ids_t listCombinations(analysis::AnalysisModel_i& model) {
    Ids_t ids;
    model.BeginCombinations();
    for (LoadCombination_c combination; model.NextCombination(combination);) ids.push_back(combination.id);
    model.EndCombinations();
    return ids;
}

Ids_t list(analysis::AnalysisModel_i& model, const dotAdEnumeratorRecord& r) {
    AnalysisArea_c area;
    // Besides counting, this leaves the area in the shared variable, and the case of hole edges
    // relies on that.
    const auto holes = [&](int id) { return model.GetArea(id, area) ? area.holes.size() : 0; };
    switch (r.kind) {
        case DOT_AD_PART: return model.GetAnalysisParts();
        case DOT_AD_BAR: return model.GetBars(r.first);
        case DOT_AD_AREA: return model.GetAreas(r.first);
        case DOT_AD_MEMBER: return model.GetMembers(r.second);
        case DOT_AD_HOLE:
        case DOT_AD_HOLE_2: return positions(holes(r.second));
        case DOT_AD_OUTLINE_EDGE: return positions(model.GetArea(r.first, area) ? area.outline.edges.size() : 0);
        // The order matters: the call of holes loads the area and gives 0 if there is none, so the
        // hole is indexed only after its number has been checked.
        case DOT_AD_HOLE_EDGE: return positions(r.second >= 0 && size_t(r.second) < holes(r.first) ? area.holes[r.second].edges.size() : 0);
        case DOT_AD_NODE: return model.GetNodes();
        case DOT_AD_NODE_LINK: return model.GetNodeLinks();
        case DOT_AD_CONNECTIVITY_RULE: return positions(model.GetConnectivityRules().size());
        case DOT_AD_CROSS_SECTION: return model.GetCrossSections();
        case DOT_AD_SUB_SECTION: {
            Ids_t ids = positions(model.GetSubSectionCount(r.first));
            // Sub-sections count from 1, so three of them are told as 1, 2 and 3.
            for (int& id : ids) ++id;
            return ids;
        }
        case DOT_AD_MATERIAL: return model.GetSectionMaterials(model.GetCrossSectionName(r.first));
        case DOT_AD_DIAPHRAGM: return model.GetDiaphragms();
        case DOT_AD_LOAD_GROUP: return listLoadGroups(model);
        case DOT_AD_LOAD_COMBINATION: return listCombinations(model);
        default:
            // Relies on the kinds of area nodes having consecutive values. Whatever is left goes
            // to dotAdListLoads, which gives an empty list for kinds it does not know.
            if (r.kind >= DOT_AD_BAR_NODE && r.kind <= DOT_AD_HOLE_EDGE_NODE) return dotAdListAreaNodes(model, r.kind, r.first, r.second);
            return dotAdListLoads(model, r.kind);
    }
}

std::vector<dotAdFound_t> find(const dotAdEnumeratorRecord& r) {
    std::vector<dotAdFound_t> found;
    constexpr int objects = 3;
    if (r.type != objects) return found;
    Ids_t ids;
    if (r.kind == DOT_AD_MODEL) {
        ids = analysis::Analysis_i::Get()->GetModelSet()->GetIds();
    } else {
        analysis::AnalysisModel_i* const model = dotAdGetAnalysisModel(r.modelName);
        if (!model) return found;
        // Returned directly, as these entries bring their own kinds, while the others all get the
        // kind that was asked for.
        if (r.kind == DOT_AD_DESIGN_PARAMETER) return dotAdListDesignParameters(*model, r);
        ids = list(*model, r);
    }
    for (const int id : ids) found.push_back({id, r.kind});
    return found;
}

int enumerate(dotAdEnumeratorRecord& r) {
    // The key is the client alone, so a client can have only one listing under way at a time.
    static std::map<dotClientId_t, std::vector<dotAdFound_t>> waiting;  // for clients that have not seen the end yet
    if (r.start < 0) return 1;
    auto known = waiting.find(r.client);
    if (r.start == 0 || known == waiting.end()) {
        if (known != waiting.end()) waiting.erase(known);  // one that was given up
        std::vector<dotAdFound_t> found = find(r);
        if (found.empty()) return 0;
        known = waiting.emplace(r.client, std::move(found)).first;
    }
    const std::vector<dotAdFound_t>& all = known->second;
    // Keeps the subtraction below from wrapping around when the start lies past the end; the count
    // is then 0.
    const size_t start = std::min<size_t>(r.start, all.size());
    r.count = int(std::min(all.size() - start, dotAdListSize));
    for (int i = 0; i < r.count; ++i) {
        r.ids[i] = all[start + i].id;
        r.kinds[i] = all[start + i].kind;
    }
    // With 250 objects the starts 0, 99 and 198 give 99, 99 and 52. As 198 + 52 is 250, the third
    // page is the last and the list is dropped, which must come after copying because all refers
    // into it.
    r.more = start + r.count < all.size();
    if (!r.more) waiting.erase(known);
    return 1;
}

}  // namespace

int DotAnalysisExportEnumeratorHandler(dotAdEnumeratorRecord* record) { return dotAdServe(enumerate, record); }
