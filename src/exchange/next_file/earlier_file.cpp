// Which of the earlier files this one is the next of.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ranges>
#include <string>

#include "base/model_library.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"

namespace next_file {

// Others may have sent more of the same frame.
bool Comparer_c::IsOfSender(int part, const Mark_s& mark) const {
    const auto known = toldBy.find(part);
    return !filesOfSender.contains(mark.file) || known == toldBy.end() || known->second.contains(sender);
}

Comparer_c::Origin_s Comparer_c::FindOrigin(const Ids_t& found) const {
    std::map<std::string, size_t> sizes, shares;
    for (const auto& [id, mark] : marks)
        if ((hasPlates || !models().IsPlate(id)) && IsOfSender(id, mark)) ++sizes[mark.file];
    for (const int id : found)
        if (const auto mark = marks.find(id); mark != marks.end()) ++shares[mark->second.file];
    const auto most = std::ranges::max_element(shares, {}, [](const auto& share) { return share.second; });
    if (most == shares.end()) return {};
    const size_t size = sizes[most->first];
    return {most->first, size ? double(most->second) / double(size) : 1};
}

void Comparer_c::FindFile(Comparison_s& all) {
    all.outdated = OnSameLines(all.staying);
    Ids_t found(all.staying.begin(), all.staying.end());
    found.insert(found.end(), all.outdated.begin(), all.outdated.end());
    isOfSent = true;
    all.moved = FindMoved(all.staying);
    const auto isMember = [](int id) { return !models().IsPlate(id); };
    all.hasMembers = std::ranges::any_of(parts, isMember) || std::ranges::any_of(all.staying, isMember);
    all.isFew = all.CountStanding() < fewestAlike;
    if (2 * all.CountStanding() < all.Count(parts) + all.Count(all.staying)) {  // the file is of another hall
        isOfSent = false;
        all.moved = FindMoved(all.staying);
    }
    const bool isWholeFrame = all.moved.size() >= fewestAlike;  // it may have other profiles at its new place
    for (const auto& [part, earlier] : all.moved)
        if (isWholeFrame || HasItsProfile(part, earlier) || isInPlaceOf(part, earlier)) found.push_back(earlier);
    sortOnce(found);
    const Origin_s origin = FindOrigin(found);
    all.hasSome = !origin.IsWhole() && isOfSent;
    if (origin.IsWhole() || all.hasSome) all.file = origin.file;  // else that hall has a row of columns in common with this one
    all.isVague = IsVague(all);
}

bool Comparer_c::IsSurelyThat(int part, int earlier) const {  // it may have moved here since it was sent
    if (HasGoneAlong(part, earlier) || (!isOtherFrame && FindByNumber(part) == earlier)) return true;
    const auto isThere = [ends = endsIn(wordsOf(part))](const Words_t& known) { return endsIn(known) == ends; };
    const auto last = sent.find(earlier);
    const auto others = sentBefore.find(earlier);
    return (last != sent.end() && isThere(last->second)) ||
           (others != sentBefore.end() && std::ranges::any_of(others->second | std::views::values, isThere)) || isInPlaceOf(part, earlier);
}

// New joists between those of an earlier file look like these, moved. It's no such file if it has all of them, or some in their old places.
bool Comparer_c::IsVague(const Comparison_s& all) const {
    Ids_t known;
    for (const auto& [id, mark] : marks)
        if (mark.file == all.file) known.push_back(id);
    if (all.file.empty()) std::ranges::copy(std::views::keys(sent), std::back_inserter(known));
    if (all.CountStanding() >= all.Count(known)) return false;
    const auto isSure = [this](const auto& pair) { return IsSurelyThat(pair.first, pair.second); };
    return all.staying.size() + size_t(std::ranges::count_if(all.moved, isSure)) < fewestAlike;
}

}  // namespace next_file
