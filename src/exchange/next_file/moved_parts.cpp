// What the engineer has moved a little is the same part still.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ranges>
#include <set>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "geometry/geo_extrema.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

Ids_t Comparer_c::OnSameLines(const std::unordered_set<int>& staying) const {
    const auto lineOf = [](int part) { return rounded(models().GetReferenceLine(part), 10); };
    std::set<std::vector<Cell_t>> taken;
    for (const int part : parts) taken.insert(lineOf(part));
    taken.erase(std::vector<Cell_t>());
    Ids_t found;
    if (taken.empty()) return found;
    std::ranges::copy_if(before, std::back_inserter(found), [&](int id) { return !staying.contains(id) && taken.contains(lineOf(id)); });
    if (!hasAxesAlone) return found;
    for (const int part : parts) {  // by which line those were drawn that no file has told yet, this one can't know
        const Line_t ends = endsOf(part).at;
        if (ends.empty()) continue;
        geometry::Extrema_c middle;
        middle.Add((ends[0] + ends[1]) / 2);
        middle.Grow(1);
        std::ranges::copy_if(models().ObjectsInBox(middle), std::back_inserter(found), [&](int id) {
            return std::ranges::binary_search(before, id) && !Db().Find(id)->father && !staying.contains(id) && !marks.contains(id) &&
                   !sent.contains(id) && haveOneAxis(part, id);
        });
    }
    sortOnce(found);
    return found;
}

bool Comparer_c::HasItsProfile(int part, int earlier) const {
    const std::string& his = Db().Get<db_part_s>(part)->profile;
    if (!tellsProfiles) return true;
    const auto mark = marks.find(earlier);
    const auto one = sent.find(earlier);
    const bool isMarked = mark != marks.end() && mark->second.words.size() >= End;
    if (!isMarked && one == sent.end()) return his == Db().Get<db_part_s>(earlier)->profile;
    const auto isIts = [text = word(his)](const Words_t& words) { return words[Profile] == text; };  // ours may be another one since
    const auto earlierOnes = sentBefore.find(earlier);
    return (isMarked && isIts(mark->second.words)) || (one != sent.end() && isIts(one->second)) ||
           (earlierOnes != sentBefore.end() && std::ranges::any_of(earlierOnes->second | std::views::values, isIts));
}

// Of several that a part may be, the one with its profile and name is nearest.
double Comparer_c::Otherness(int part, int earlier, double distance) const {
    if (distance < sameLine) return 0;
    return (HasItsProfile(part, earlier) ? 0 : mostMoved) + (IsCalledOtherwise(part, earlier) ? mostMoved / 2 : 0);
}

// And this one, who tells of himself, has neither sent it before nor got it.
bool Comparer_c::IsOfOthersAlone(int earlier) const {
    const auto known = toldBy.find(earlier);
    const auto isHis = [this](const std::string& who) {  // he may have gone on in a copy of his model
        const auto one = origins.find(who);
        return who == sender || (!origin.empty() && one != origins.end() && one->second == origin);
    };
    return !sender.empty() && !sent.contains(earlier) && known != toldBy.end() && std::ranges::none_of(known->second, isHis);
}

// Who has read the file of another firm has most of what that one has drawn. Else something near it is his own.
Ids_t Comparer_c::FindUnknownToSender(const std::unordered_set<int>& staying, const Pairs_t& moved) const {
    std::unordered_set<int> inFile = staying;
    for (const auto& [part, earlier] : moved) inFile.insert(earlier);
    std::map<std::set<std::string>, std::pair<Ids_t, size_t>> news;  // by those who have told them, and how many of them he has
    for (const int id : std::views::keys(marks)) {
        if (!CanHave(id) || !IsOfOthersAlone(id)) continue;
        auto& [all, found] = news[toldBy.at(id)];
        all.push_back(id);
        found += inFile.contains(id);
    }
    Ids_t unknown;
    for (const auto& [all, found] : std::views::values(news))
        if (2 * found < all.size()) unknown.insert(unknown.end(), all.begin(), all.end());
    std::ranges::sort(unknown);
    return unknown;
}

// A member that the engineer has moved a little, or lengthened by that, is the same one: nothing else can stand there.
Comparer_c::Pairs_t Comparer_c::FindMoved(const std::unordered_set<int>& staying) const {
    std::multimap<double, std::pair<int, std::vector<Vector_c>>> lines;  // of the earlier ones, by x
    const auto add = [&](int id, const Words_t& words) {
        const Line_t line = models().GetReferenceLine(id);
        if (staying.contains(id) || line.empty()) return;
        const Line_t known = line.size() == 2 ? endsFrom(words) : Line_t();  // the user may have moved it since
        for (const Line_t& one : {line, known})
            for (const Line_t& place : WithBays(one, id))
                if (!place.empty()) lines.emplace(place[0].x, std::pair(id, place));
    };
    for (const auto& [id, mark] : marks) add(id, mark.words);
    for (const auto& [id, words] : sent) add(id, words);
    for (const auto& [id, states] : sentBefore)
        for (const Words_t& words : states | std::views::values) add(id, words);
    std::vector<Way_s> ways;
    for (const int part : parts) {
        const std::vector<Vector_c> line = models().GetReferenceLine(part);
        if (line.empty()) continue;
        for (auto it = lines.lower_bound(line[0].x - mostMoved); it != lines.end() && it->first <= line[0].x + mostMoved; ++it) {
            const auto& [earlier, was] = it->second;
            double length = was.size() == line.size() ? 0 : mostMoved;
            for (size_t i = 0; i < line.size() && length < mostMoved; ++i) length = std::max(length, geometry::Distance(line[i], was[i]));
            if (length >= mostMoved && hasOtherHead(line, was)) length = mostMoved - 1;
            if (length > sameLine && !isOfSent && !marks.contains(earlier)) continue;
            if (length < mostMoved) ways.push_back({length + Otherness(part, earlier, length), part, earlier});
        }
    }
    for (const int part : isOtherFrame ? Ids_t() : parts)  // from a copy of the model: then it is the same one, however far it has gone
        if (const int own = FindByNumber(part); own && !staying.contains(own)) ways.push_back({mostMoved, part, own});
    std::vector<std::pair<int, int>> found = nearest(std::move(ways));
    const Ids_t unknown = FindUnknownToSender(staying, found);
    std::erase_if(found, [&](const auto& pair) {  // of another building beside it
        const auto& [part, earlier] = pair;
        const bool isOther = Otherness(part, earlier, mostMoved) > mostMoved || std::ranges::binary_search(unknown, earlier) ||
                             (IsOfOthersAlone(earlier) && (staying.size() < fewestAlike || IsCalledOtherwise(part, earlier)));
        return isOther && !HasGoneAlong(part, earlier) && !isInPlaceOf(part, earlier);
    });
    return found;
}

}  // namespace next_file
