// Dimensions of plans beyond those of the grid: where the parts of a group stand. The folder `groups` finds the places, and the lines for
// them.

#include <algorithm>
#include <map>
#include <sstream>
#include <string>
#include <variant>
#include <vector>

#include "plana/making/chain_distance.h"
#include "plana/making/groups/group_chains.h"
#include "plana/making/groups/points.h"
#include "plana/making/making.h"
#include "plana/making/notes.h"
#include "plana/making/own_chains.h"
#include "plana/making/radial_bases.h"
#include "plana/making/round_steel_in_plans.h"
#include "plana/making/round_walls_in_plans.h"
#include "plana/making/settings.h"
#include "plana/resources.h"
#include "plana/state.h"
#include "plana/view_bits.h"

namespace drawings {

namespace {

std::string textOf(const model::store::Value_t& note) {
    return std::get_if<std::string>(&note) ? std::get<std::string>(note) : std::string();
}

// A rule makes chains along X by bit 1 of `creation` and along Y by bit 2. Those with neither bit
// are dropped here, so that they take up no row.
std::vector<drObjectGroupRule_s> rulesOf(const drDrawing_s& d) {
    std::vector<drObjectGroupRule_s> rules = all().ParseObjectGroupRules(all().GetStoredText(d.object_dimensioning.rules));
    std::erase_if(rules, [](const auto& rule) { return !(rule.creation & 3); });
    return rules;
}

}  // namespace

// A MaxOutsideDimNr of 0 or less sets no limit. Five rules with a limit of 3 give 3 rows; a
// drawing that isn't a general one gives 0.
int groupChains(const drDrawing_s& d) {
    const int wanted = d.kind == KIND_GENERAL ? static_cast<int>(rulesOf(d).size()) : 0, most = d.object_dimensioning.MaxOutsideDimNr;
    return most > 0 ? std::min(wanted, most) : wanted;
}

bool hasGroupChains(const drDrawing_s& d, bool atLevelLines, bool atFarEnds) {
    return groupChains(d) && std::ranges::any_of(rulesOf(d), [&](const drObjectGroupRule_s& rule) {
               return rule.creation & (atLevelLines ? 2 : 1) && (atLevelLines ? rule.y : rule.x) == int(atFarEnds);
           });
}

GroupChains_c::GroupChains_c(const drView_s& view, const drDrawing_s& d)
    : view(view),
      d(d),
      noted(textOf(state().current->store.Meta(groupsKey(view.id)))),
      isDetail(isOfDetail(view, noted)),
      onAnchors(isFromAbove(view) ? columnsOnAnchors(view) : std::map<int, Feature_s>()),
      lost(lostPoints(view.id)),
      turned(view),
      pattern(patternOf(d.dimensions)),
      step(std::clamp(pattern.spacing / 2, 5.0, 20.0)),
      rows(groupChains(d)) {}

// The note holds two words for each chain, its sets and the last one, without saying whose they
// are. They are read back by position alone, so the order of the rules, and X before Y within a
// rule, has to be the same here as when they were written. When the note ends early, the chains
// that follow count as not there before.
void GroupChains_c::Dimension() {
    std::vector<drObjectGroupRule_s> rules = rulesOf(d);
    // A detail has room for one rule: the first, which then makes chains in both directions
    // whatever its own bits say.
    if (isDetail && !rules.empty()) {
        rules.resize(1);
        rules.front().creation = 3;
    }
    std::istringstream before(noted);
    std::string now;
    for (const drObjectGroupRule_s& rule : rules) {
        ++row;
        int known = 0;
        const std::vector<int> parts =
            partsOfGroup(view, callbacks().GetDrawingFilterText(rule.group, ".SObjGrp", "diaGADrawingObjectGroup", &known));
        pattern.tags[2].kind = rule.tag.empty() ? 0 : 1;
        pattern.tags[2].text = rule.tag;
        for (const Axis_t axis : {X, Y}) {
            if (!(rule.creation & (axis == X ? 1 : 2))) continue;
            Chain_s chain{.axis = axis, .isFar = (axis == X ? rule.x : rule.y) == 1, .parts = parts};
            chain.up.*(axis == X ? Y : X) = chain.isFar ? 1 : -1;
            chain.wasThere = bool(before >> chain.sets >> chain.last);
            LeaveOutTurnedGrids(chain);
            addGridPoints(chain.grid, view, axis);
            isDetail ? GatherDetail(chain) : GatherGroup(chain);
            now += Renew(chain);
        }
    }
    // Written after the last rule, as the texts that Renew gives back make up the whole new note,
    // in the order of the chains.
    state().current->store.SetMeta(groupsKey(view.id), now);
    const bool isNew = noted.empty();
    // Just the first run sets this, when there was no note; later ones leave it as it is.
    if (isNew) state().current->store.SetAttribute(view.id, leavesOutDimensions, int32_t(!isAllTold));
    if (!rows || isDetail) return;
    dimensionRoundWalls(view, d, isNew);
    dimensionRoundSteel(view, d, isNew);
    dimensionRadialBases(view, d, isNew);
    dimensionAskewWalls(view, d.dimensions, step, isNew);
}

void dimensionGroups(int viewId, const drDrawing_s& d) {
    const drView_s* found = state().current->ViewById(viewId);
    if (!found || found->view_type == GR_V_3D || found->placement & DR_VIEW_OBLIQUE || !found->curve.empty() || !state().modelLibrary)
        return;
    // A copy, because `found` points into the store, which is written to while the chains are
    // made.
    const drView_s view = *found;
    GroupChains_c(view, d).Dimension();
    // Dropped after the chains are made, since GroupChains_c asks for the lost points when it is
    // constructed.
    if (!view.part_id) state().current->store.SetMeta(keyOf(Note_e::LostPoints, viewId), std::nullopt);
}

// The old sets go first, while the note still has their numbers; one that was deleted in the
// meantime is passed over. Once the note is forgotten, dimensionGroups works as if for the first
// time.
void dimensionGroupsAnew(int viewId, const drDrawing_s& d) {
    changeGroups(viewId, [](std::string& sets, std::string&) {
        for (const int set : numbersOf(sets))
            if (state().current->store.Find(set)) all().DeleteObjectById(set);
    });
    forgetGroups(viewId);
    dimensionGroups(viewId, d);
    keepChainsApart(viewId);
    noteDimensioned({viewId});
}

}  // namespace drawings
