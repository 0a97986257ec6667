// Files from somebody who has gone on with a copy of this model.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <map>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "corpa/model/copied.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/parts.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"
#include "geometry/vector_math.h"

namespace next_file {

using model::store::Db;

namespace {

bool isGuid(const std::string& number) { return number.find('-') != number.npos; }

int standingAs(const std::string& number) {
    const model::store::Object_s* const row =
        isGuid(number) ? Db().Find(model::store::Guid_s::Parse(number)) : Db().Find(std::atoi(number.c_str()));
    return row ? row->id : 0;
}

bool areNear(const Line_t& line, const Line_t& other) {
    const auto isNear = [](const Vector_c& p, const Vector_c& q) { return geometry::Distance(p, q) < mostMoved; };
    return !line.empty() && std::ranges::equal(line, other, isNear);
}

}  // namespace

// Nobody has told of the copy: the file has most parts by their numbers here.
void Comparer_c::KnowCopied() {
    Ids_t all = before;
    std::erase_if(all, [this](int id) { return Db().Find(id)->father || marks.contains(id) || sent.contains(id); });
    Ids_t moved = model::MovedSinceSaved(all);
    std::ranges::sort(moved);
    std::map<int, int> his;  // parts of the file by what they are here
    std::vector<model::AsInCopy_s> alike;
    for (const int part : parts) {
        const int standing = standingAs(qzNumberInFile(part));
        if (!std::ranges::binary_search(all, standing) || !his.emplace(standing, part).second) continue;
        const Line_t line = endsOf(part).at, own = endsOf(standing).uncut;
        const bool hasItsProfile = Db().Get<db_part_s>(part)->profile == Db().Get<db_part_s>(standing)->profile;
        const bool isNear = hasItsProfile && std::ranges::binary_search(moved, standing) && areNear(line, own);
        alike.push_back({standing, isNear || areOneButForCuts(line, own), isCutFrom(line, own), hasItsProfile});
    }
    const auto sure = size_t(std::ranges::count_if(alike, &model::AsInCopy_s::isSure));
    if (sure < 2 || 2 * sure < his.size()) return;
    const model::CopiedSave_s copied = model::SaveOfCopy(alike);
    std::erase_if(his, [&](const auto& one) {  // both have drawn something since, which has got the same number
        return one.first >= copied.firstFree && !isGuid(qzNumberInFile(one.second));
    });
    const std::unordered_set<std::string> deleted = model::PartsDeletedSince(copied);
    for (const int part : parts)
        if (const std::string number = qzNumberInFile(part); deleted.contains(number)) deletedSinceCopied[number].push_back(part);
    Ids_t changed = model::ChangedSince(copied, all);
    std::ranges::sort(changed);
    for (const int id : all) {
        const auto part = his.find(id);
        if (!std::ranges::binary_search(changed, id))
            NoteAsCopied(id);
        else if (part != his.end())  // else it was drawn here since
            NoteAsInFile(id, part->second);
    }
}

void Comparer_c::NoteAsCopied(int id) {
    const db_part_s& part = *Db().Get<db_part_s>(id);
    called[id].push_back({part.name, part.group});
    sent.emplace(id, wordsWithAxisOf(id));
    exports.emplace(id, 0);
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
    exports.emplace(id, 0);
}

}  // namespace next_file
