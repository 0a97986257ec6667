// What stands here from earlier files, or was sent, and the file no longer has. But its sender may not have had the last export yet.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <cstddef>
#include <functional>
#include <iterator>
#include <map>
#include <ranges>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/words.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

namespace {

bool hasEndsOf(const Words_t& one, const Words_t& other) { return std::equal(&one[Ends], &one[Ends] + 6, &other[Ends]); }
bool runsAs(const Words_t& one, const Words_t& other) {  // wherever it has moved
    const Line_t line = endsFrom(one), its = endsFrom(other);
    constexpr double rounding = 2;
    return geometry::Distance(line[1] - line[0], its[1] - its[0]) < rounding;
}
bool haveSameShape(const Words_t& one, const Words_t& other) { return one[Profile] == other[Profile] && hasEndsOf(one, other); }

}  // namespace

// Another firm has brought it, and only copies of the model have told it to others.
bool Comparer_c::IsNewsOfOthers(int id) const {
    const auto known = toldBy.find(id);
    return !sender.empty() && known != toldBy.end() && !known->second.contains(sender) && (!exports.contains(id) || IsOnlyInCopies(id));
}

// He has something as only another firm has told it. `his`: the words of his file
bool Comparer_c::IsAsOthersTold(int id, const Words_t& his) const {
    const auto known = toldBy.find(id);
    const auto mark = marks.find(id);
    if (IsNewsOfOthers(id)) return true;
    if (sender.empty() || known == toldBy.end() || known->second.contains(sender) || mark == marks.end()) return false;
    const Words_t& theirs = mark->second.words;
    if (theirs.size() < End || !haveSameShape(theirs, his)) return false;
    const auto isTheirs = [&theirs](const Words_t& state) { return haveSameShape(state, theirs); };
    const auto last = sent.find(id);
    const auto states = sentBefore.find(id);
    return (last == sent.end() || !isTheirs(last->second)) &&
           (states == sentBefore.end() || std::ranges::none_of(states->second | std::views::values, isTheirs));
}

bool Comparer_c::HasHadOthers(const Comparison_s& all) const {
    return std::ranges::any_of(all.staying, [this](int id) { return IsAsOthersTold(id, wordsOf(id)); }) ||
           std::ranges::any_of(all.moved, [this](const auto& pair) { return IsAsOthersTold(pair.second, wordsOf(pair.first)); });
}

// Plates and slabs have no place in some files: there they aren't missing.
bool Comparer_c::CanHave(int id) const {
    return hasAxesAlone ? !model::objects::isPlate(*Db().Get<db_part_s>(id)) : hasPlates || !models().IsPlate(id);
}

void Comparer_c::FindOutdated(Comparison_s& all) const {
    FindLastHad(all);
    const bool hasHadOthers = HasHadOthers(all);
    for (const auto& [id, mark] : marks)
        if (!all.hasSome && mark.file == all.file && !all.staying.contains(id) && CanHave(id) && IsOfSender(id, mark) &&
            (hasHadOthers || !IsNewsOfOthers(id)))
            all.outdated.push_back(id);
    for (const auto& [part, earlier] : all.moved) {
        const auto mark = marks.find(earlier);
        const bool isOfOthers = mark != marks.end() && !IsOfSender(earlier, mark->second);  // he has got it from them
        if (isOfSent && (all.hasSome || mark == marks.end() || isOfOthers)) all.outdated.push_back(earlier);
    }
    std::ranges::copy_if(inOtherPieces, std::back_inserter(all.outdated), [&all](int id) { return !all.staying.contains(id); });
    const bool isWhole = !all.staying.empty() || (!all.isFew && !all.isVague);  // who sends only what he has changed sends nothing else
    if (isOfSent && isWhole && tellsProfiles) std::ranges::copy(FindLeftOut(all), std::back_inserter(all.outdated));
    sortOnce(all.outdated);
}

// States of a part that its sender may have had before he got the last one.
Comparer_c::States_t Comparer_c::StatesBeforeLast(int part) const {
    const auto others = sentBefore.find(part);
    States_t states = others == sentBefore.end() ? States_t() : others->second;
    const auto last = sent.find(part);
    const auto mark = marks.find(part);
    if (last == sent.end() || mark == marks.end() || mark->second.words.size() < End || haveSameShape(mark->second.words, last->second))
        return states;
    const auto number = answered.find(part);
    if (haveSameShape(wordsOf(part), last->second))  // his file had it so, and then we have changed and sent it
        states.emplace(number == answered.end() ? 0 : number->second, mark->second.words);
    return states;
}

// He may have answered an earlier export, and ours has crossed his file in the mail.
void Comparer_c::FindLastHad(Comparison_s& all) const {
    size_t asLast = 0, asEarlier = 0;
    const auto weigh = [&](int earlier, const std::function<Words_t()>& inFile) {
        const States_t states = StatesBeforeLast(earlier);
        const auto one = sent.find(earlier);
        const Words_t his = states.empty() || one == sent.end() ? Words_t() : inFile();
        if (his.size() < End) return;
        const Words_t& last = one->second;
        const auto isNearer = [&his](const Words_t& one, const Words_t& other) {
            return (his[Profile] == one[Profile] && his[Profile] != other[Profile]) || (hasEndsOf(his, one) && !hasEndsOf(his, other)) ||
                   (runsAs(his, one) && !runsAs(his, other));
        };
        const auto known = std::find_if(states.rbegin(), states.rend(), [&](const auto& one) { return isNearer(one.second, last); });
        if (known != states.rend()) {  // the first that told so: he needn't have had more
            ++asEarlier;
            all.lastHad = std::max(all.lastHad, known->first);
        } else if (std::ranges::all_of(states | std::views::values, [&](const Words_t& state) { return isNearer(last, state); })) {
            ++asLast;
        }
    };
    for (const auto& [part, earlier] : all.moved) weigh(earlier, [part = part] { return wordsOf(part); });
    for (const int id : all.staying) {
        const auto mark = marks.find(id);
        const bool isOther = all.changedHere.contains(id) || std::ranges::count(all.movedHere, id);
        weigh(id, [&] { return isOther && mark != marks.end() ? mark->second.words : wordsOf(id); });
    }
    all.hasHadLast = asEarlier < asLast || (asEarlier == asLast && !isFromCopy);
    if (all.hasHadLast) all.lastHad = lastExport;
}

bool Comparer_c::IsOnlyInCopies(int id) const {
    const auto one = exports.find(id);
    return one != exports.end() && std::ranges::all_of(one->second, [this](int number) { return copies.contains(number); });
}

// Or else the copy of the model went to somebody else.
bool Comparer_c::HasHadCopy(const std::unordered_set<int>& inFile) const {
    return std::ranges::any_of(inFile, [this](int id) { return IsOnlyInCopies(id) && !marks.contains(id); });
}

// Of the members that were sent with most of these, those that the file no longer has. Bent parts, too, have no place in some.
Ids_t Comparer_c::FindLeftOut(const Comparison_s& all) const {
    std::unordered_set<int> inFile = all.staying;
    for (const auto& [part, earlier] : all.moved) inFile.insert(earlier);
    struct Export_s {
        size_t found = 0;
        Ids_t lacking;
        auto Fit() const { return std::ptrdiff_t(found) - std::ptrdiff_t(lacking.size()); }
    };
    std::map<int, Export_s> answers;
    const bool hasHadCopy = HasHadCopy(inFile);
    const auto hasHad = [&](int id) {
        if (IsOnlyInCopies(id)) return hasHadCopy;
        const auto first = firstExports.find(id);
        return all.hasHadLast || first == firstExports.end() || first->second <= all.lastHad;
    };
    for (const auto& [id, numbers] : exports) {
        const db_part_s& part = *Db().Get<db_part_s>(id);
        const bool isBent = part.radius != 0 || part.contour.size() > 2;
        if ((isBent && !hasPlates) || !CanHave(id) || models().IsItem(id)) continue;
        const bool isFound = inFile.contains(id), isLacking = !isFound && !marks.contains(id) && hasHad(id);
        for (const int number : numbers) {
            if (isFound) ++answers[number].found;
            if (isLacking) answers[number].lacking.push_back(id);
        }
    }
    // The last export, unless an earlier one, of another firm's parts, is clearly nearer to the file
    std::ptrdiff_t best = 0;
    for (const auto& [number, one] : answers) best = std::max(best, one.Fit());
    for (const auto& one : std::views::values(answers) | std::views::reverse)
        if (one.Fit() >= 0 && one.Fit() + std::ptrdiff_t(fewestAlike) > best) return one.lacking;
    return {};  // only some of them have come back
}

}  // namespace next_file
