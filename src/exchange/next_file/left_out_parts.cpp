// What stands here from earlier files, or was sent, and the file no longer has. But its sender may not have had the last export yet.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <unordered_set>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/words.h"

namespace next_file {

using model::store::Db;

void Comparer_c::FindOutdated(Comparison_s& all) const {
    for (const auto& [id, mark] : marks)
        if (!all.hasSome && mark.file == all.file && !all.staying.contains(id) && (hasPlates || !models().IsPlate(id)) &&
            IsOfSender(id, mark))
            all.outdated.push_back(id);
    for (const auto& [part, earlier] : all.moved)
        if (isOfSent && (all.hasSome || !marks.contains(earlier))) all.outdated.push_back(earlier);
    std::ranges::copy_if(inOtherPieces, std::back_inserter(all.outdated), [&all](int id) { return !all.staying.contains(id); });
    const bool isWhole = !all.staying.empty() || (!all.isFew && !all.isVague);  // who sends only what he has changed sends nothing else
    if (isOfSent && isWhole && tellsProfiles) std::ranges::copy(FindLeftOut(all), std::back_inserter(all.outdated));
    sortOnce(all.outdated);
}

// Or else he has answered an earlier export, and ours has crossed his file in the mail.
bool Comparer_c::HasHadLast(const Comparison_s& all) const {
    size_t asLast = 0, asEarlier = 0;
    const auto weigh = [&](int earlier, const Words_t& his) {
        const auto last = sent.find(earlier);
        if (last == sent.end() || his.size() < End) return;
        const auto isNearer = [&his](const Words_t& one, const Words_t& other) {
            const auto hasEnds = [&his](const Words_t& words) { return std::equal(&his[Ends], &his[Ends] + 6, &words[Ends]); };
            return (his[Profile] == one[Profile] && his[Profile] != other[Profile]) || (hasEnds(one) && !hasEnds(other));
        };
        const std::vector<Words_t>& states = sentBefore.at(earlier);
        if (std::ranges::any_of(states, [&](const Words_t& state) { return isNearer(state, last->second); }))
            ++asEarlier;
        else if (std::ranges::all_of(states, [&](const Words_t& state) { return isNearer(last->second, state); }))
            ++asLast;
    };
    for (const auto& [part, earlier] : all.moved)
        if (sentBefore.contains(earlier)) weigh(earlier, wordsOf(part));
    for (const int id : all.staying) {
        if (!sentBefore.contains(id)) continue;
        const auto mark = marks.find(id);
        const bool isOther = all.changedHere.contains(id) || std::ranges::count(all.movedHere, id);
        weigh(id, isOther && mark != marks.end() ? mark->second.words : wordsOf(id));
    }
    return asEarlier <= asLast;
}

// Or else the copy of the model went to somebody else.
bool Comparer_c::HasHadCopy(const std::unordered_set<int>& inFile) const {
    return std::ranges::any_of(inFile, [this](int id) {
        const auto one = exports.find(id);
        return one != exports.end() && copies.contains(one->second) && newest.contains(id) && !marks.contains(id);
    });
}

// Of the members that were sent with most of these, those that the file no longer has. Plates and bent parts have no place in some.
Ids_t Comparer_c::FindLeftOut(const Comparison_s& all) const {
    std::unordered_set<int> inFile = all.staying;
    for (const auto& [part, earlier] : all.moved) inFile.insert(earlier);
    std::map<int, size_t> found;  // by exports
    std::map<int, Ids_t> lacking;
    const bool hasHadLast = HasHadLast(all), hasHadCopy = HasHadCopy(inFile);
    const auto hasHad = [&](int id, int exported) {
        if (!newest.contains(id)) return true;
        return copies.contains(exported) ? hasHadCopy : hasHadLast || exported != lastExport;
    };
    for (const auto& [id, exported] : exports) {
        const db_part_s& part = *Db().Get<db_part_s>(id);
        const bool isBent = part.radius != 0 || part.contour.size() > 2,
                   isPlate = hasAxesAlone ? model::objects::isPlate(part) : models().IsPlate(id);
        if ((isBent && !hasPlates) || (isPlate && (!hasPlates || hasAxesAlone)) || models().IsItem(id)) continue;
        if (inFile.contains(id))
            ++found[exported];
        else if (!marks.contains(id) && hasHad(id, exported))
            lacking[exported].push_back(id);
    }
    const auto last = std::ranges::max_element(found, {}, [](const auto& one) { return one.second; });
    if (last == found.end() || lacking[last->first].size() > last->second) return {};  // only some of them have come back
    return lacking[last->first];
}

}  // namespace next_file
