// Files from somebody who has gone on with a copy of this model.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <functional>
#include <map>
#include <optional>
#include <ranges>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "corpa/model/as_saved.h"
#include "corpa/model/copied.h"
#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/file_names.h"
#include "exchange/api/parts.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

namespace {

bool isGuid(const std::string& number) { return number.find('-') != number.npos; }

bool areNear(const Line_t& line, const Line_t& other) {  // or as long and as steep, however far from each other
    const auto isNear = [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < mostMoved; };
    constexpr double mostCut = 600;
    return line.size() == 2 && other.size() == 2 &&
           (std::ranges::equal(line, other, isNear) || geometry::Distance(line[1] - line[0], other[1] - other[0]) < mostCut);
}

bool stoodOnlyBefore(int id, const Line_t& line) {
    bool stood = false;
    if (!areAtSamePlaces(line, endsOf(id).uncut)) model::LookAsSaved(id, 0, [&](int) { stood |= areAtSamePlaces(line, endsOf(id).uncut); });
    return stood;
}

}  // namespace

int Comparer_c::StandingAs(const std::string& number) {
    const model::store::Object_s* const row =
        isGuid(number) ? Db().Find(model::store::Guid_s::Parse(number)) : Db().Find(std::atoi(number.c_str()));
    return row ? row->id : 0;
}

// Nobody has told of the copy: the file has most parts by their numbers here.
void Comparer_c::KnowCopied() {
    Ids_t all = before;
    std::erase_if(all, [this](int id) { return Db().Find(id)->father || marks.contains(id); });
    model::CopiedSave_s copied;
    const std::map<int, int> his = FindByNumbers(all, copied);
    if (his.empty()) return;
    std::unordered_map<std::string, std::string> deleted = model::PartsDeletedSince(copied);
    std::erase_if(deleted, [this](const auto& one) { return sentAndGone.contains(one.second); });
    for (const int part : parts)
        if (const std::string number = qzNumberInFile(part); deleted.contains(number)) deletedSinceCopied[number].push_back(part);
    for (const int id : all)
        if (id < copied.firstFree) firstExports[id] = 0;
    const auto isFromSave = [this](const auto& one) { return IsFromSave(one.first, one.second); };
    const bool isSure = !parted.empty() || !deletedSinceCopied.empty() || std::ranges::any_of(his, isFromSave);
    if (isSure) NoteCopy(all, his, copied);  // else he may have it all from files: some keep the GUIDs
    isFromCopy = isSure || !isGuid(qzNumberInFile(his.begin()->second));
}

// Parts of the file by what they are here, if most are the same still; and what was copied, at least.
std::map<int, int> Comparer_c::FindByNumbers(const Ids_t& all, model::CopiedSave_s& copied) const {
    Ids_t moved = model::MovedSinceSaved(all);
    std::ranges::sort(moved);
    std::map<int, int> his;
    std::vector<model::AsInCopy_s> alike;
    for (const int part : parts) {
        const int standing = StandingAs(qzNumberInFile(part));
        if (!std::ranges::binary_search(all, standing) || !his.emplace(standing, part).second) continue;
        const Line_t line = endsOf(part).at, own = endsOf(standing).uncut;
        const bool hasItsProfile = Db().Get<db_part_s>(part)->profile == Db().Get<db_part_s>(standing)->profile;
        const bool isNear = hasItsProfile && std::ranges::binary_search(moved, standing) && areNear(line, own);
        const bool hasItsPlace = isCutFrom(line, own) && !stoodOnlyBefore(standing, line);
        const bool isSure = isNear || haveOneAxis(part, standing) || FindByNumber(part) == standing;
        alike.push_back({standing, isSure, hasItsPlace, hasItsProfile});
    }
    const auto sure = size_t(std::ranges::count_if(alike, &model::AsInCopy_s::isSure));
    const size_t least = parted.empty() ? 2 : 1;  // else the file itself tells that it comes from a copy
    if (sure < least || 2 * sure < his.size()) return {};
    copied = model::SaveSince(FirstSaveLike(his, model::SaveOfCopy(alike).commit));
    std::erase_if(his, [&](const auto& one) {  // both have drawn something since, which has got the same number
        return one.first >= copied.firstFree && !isGuid(qzNumberInFile(one.second));
    });
    return his;
}

void Comparer_c::NoteCopy(const Ids_t& all, const std::map<int, int>& his, const model::CopiedSave_s& copied) {
    Ids_t changed = model::ChangedSince(copied.commit, all);
    std::ranges::sort(changed);
    const bool numbersPlates = isGuid(qzNumberInFile(his.begin()->second));  // as they are here
    for (const int id : all) {
        const auto part = his.find(id);
        const bool isPlate = !numbersPlates && id < copied.firstFree && model::objects::isPlate(*Db().Get<db_part_s>(id));
        if (!std::ranges::binary_search(changed, id))
            NoteAsCopied(id);
        else if (part == his.end() && !isPlate)
            continue;  // he has deleted it, or it was drawn here since
        else if (!model::LookAsSaved(id, copied.commit, [&](int) { NoteAsCopied(id); }) && part != his.end() && !sent.contains(id))
            NoteAsInFile(id, part->second);  // else it was drawn here since
    }
}

// The file has something of it as it was saved, and as no export has told it.
bool Comparer_c::IsFromSave(int id, int his) const {
    const auto last = sent.find(id);
    if (last == sent.end()) return true;
    const db_part_s& part = *Db().Get<db_part_s>(his);
    const Line_t line = endsOf(his).at;
    enum : size_t { OfProfile, OfGrade, OfLine, OfName, Count };
    std::array<bool, Count> saved{}, told{false, !tells(UntoldOf(his), noGrade), line.empty(), !IsCalledOtherwise(his, id)};
    const bool isKnown = model::LookAsSaved(id, 0, [&](int) {
        const db_part_s& own = *Db().Get<db_part_s>(id);
        saved[OfProfile] |= own.profile == part.profile;
        saved[OfGrade] |= own.material == part.material;
        saved[OfLine] |= areOneButForCuts(line, endsOf(id).uncut);
        saved[OfName] |= qzIsCalled(part.name, own.name);
    });
    if (!isKnown) return false;
    const auto addTold = [&](const Words_t& words) {
        const std::optional<Sent_s> one = sentFrom(words);
        told[OfProfile] |= words[Profile] == word(part.profile);
        told[OfGrade] |= words[Grade] == word(part.material);
        told[OfLine] |= !one || areOneButForCuts(line, one->ends);
    };
    addTold(last->second);
    if (const auto states = sentBefore.find(id); states != sentBefore.end())
        std::ranges::for_each(states->second | std::views::values, addTold);
    return !std::ranges::equal(told, saved, std::greater_equal());
}

// What the file has as some save had it was copied no earlier than the first of these.
int Comparer_c::FirstSaveLike(const std::map<int, int>& his, int commit) const {
    int first = commit;
    for (const auto& [id, part] : his) {
        bool isFound = false;
        int before = 0;  // the last save that had it otherwise
        model::LookAsSaved(id, commit, [&, id = id, part = part](int save) {
            const db_part_s &one = *Db().Get<db_part_s>(part), &own = *Db().Get<db_part_s>(id);
            const bool isLike = one.profile == own.profile && areOneButForCuts(endsOf(part).at, endsOf(id).uncut);
            if (isLike) before = 0;
            if (!isLike && isFound && !before) before = save;
            isFound |= isLike;
        });
        first = std::max(first, before + 1);
    }
    return first;
}

void Comparer_c::NoteAsCopied(int id) {  // as it stands now; there may be several states that he may have
    const db_part_s& part = *Db().Get<db_part_s>(id);
    called[id].push_back({part.name, part.group});
    exports[id].insert(0);
    if (sent.emplace(id, wordsWithAxisOf(id)).second) return;
    States_t& states = sentBefore[id];
    states.emplace(states.empty() ? 0 : std::min(states.rbegin()->first, 1) - 1, wordsWithAxisOf(id));
}

void Comparer_c::NoteAsInFile(int id, int his) {  // so ours stays: he may not have touched it
    Words_t words = wordsWithAxisOf(id);
    const Words_t other = wordsWithAxisOf(his);
    if (!hasAxesAlone) {
        words = other;
    } else if (words.size() == other.size()) {
        words[Profile] = other[Profile];
        std::copy(other.begin() + axis, other.end(), words.begin() + axis);
    }
    sent.emplace(id, std::move(words));
    exports[id].insert(0);
}

}  // namespace next_file
