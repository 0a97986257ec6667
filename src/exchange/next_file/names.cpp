// Names, numbering series and names of profiles that differ between the file and the model.

#include "exchange/next_file/comparer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "base/model_library.h"
#include "corpa/objects/co_part.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/profile_data.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "exchange/api/file_names.h"
#include "exchange/api/parts.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"

namespace next_file {

using model::store::Db;

// Tells whether none of the names known for the earlier part matches that of the new one. Without
// tellsNames or an entry in called the answer is no; an entry with an empty list makes it yes, as
// none_of holds for nothing.
bool Comparer_c::IsCalledOtherwise(int part, int earlier) const {
    const auto known = called.find(earlier);
    const std::string& name = Db().Get<db_part_s>(part)->name;
    const auto isIts = [&name](const qzCalled_s& word) { return qzIsCalled(name, word.name); };
    return tellsNames && known != called.end() && std::ranges::none_of(known->second, isIts);
}

// Files have other names for sections of simple shapes.
void Comparer_c::NameProfilesAsHere() const {
    using Key_t = std::array<int64_t, 5>;
    // Two names count as one section if type and four dimensions agree once rounded to a tenth:
    // 200.04 and 200 both become 2000. There is no key for a failed lookup, another shape or a
    // nonzero words[3], and such a profile keeps its name.
    const auto keyOf = [](const std::string& profile) -> std::optional<Key_t> {
        constexpr int flat = 5, rod = 6, tube = 7, box = 8;
        const gdGeometryResult_s found = gdGeometryDataProvider_c(0, 0).GetData(profile);
        const int type = found.geometry.type;
        const posGeometryData_c& data = found.geometry.data;
        if (found.error || data.words[3] || (type != flat && type != rod && type != tube && type != box)) return std::nullopt;
        Key_t key{type};
        for (size_t i = 0; i < 4; ++i) key[i + 1] = std::llround(data.values[i][0] * 10);
        return key;
    };
    // A set, so that each profile is looked up once however many parts have it. Its order also
    // settles which name wins below: emplace keeps the first, so of several names for one section
    // the alphabetically first is used.
    std::set<std::string> names;
    std::map<Key_t, std::string> known;
    for (const int id : before) names.insert(Db().Get<db_part_s>(id)->profile);
    for (const std::string& name : names)
        if (const auto key = keyOf(name)) known.emplace(*key, name);
    for (const int id : parts) {
        db_part_s part = *Db().Get<db_part_s>(id);
        // A name that earlier parts already use is left alone, even if another one has the same
        // dimensions.
        const auto key = names.contains(part.profile) ? std::nullopt : keyOf(part.profile);
        const auto here = key ? known.find(*key) : known.end();
        if (here == known.end()) continue;
        part.profile = here->second;
        Db().Update(part);
    }
}

// Gives new parts the numbering series of the first earlier part with the same profile and the
// same stance, upright or not.
void Comparer_c::JoinSeries(const std::string& file) const {
    if (takesSeries == qzNextFile_c::OfNone) return;
    const auto kindOf = [](int id) {
        const std::vector<Vector_c> line = models().GetReferenceLine(id);
        // Upright means that the ends lie less than 1 apart in plan: from (0, 0, 0) to (0.5, 0.5,
        // 3000) it is about 0.71, so yes. A line with more than two points never is.
        const bool isUpright = line.size() == 2 && std::hypot(line[1].x - line[0].x, line[1].y - line[0].y) < 1;
        return std::pair(Db().Get<db_part_s>(id)->profile, isUpright);
    };
    std::map<std::pair<std::string, bool>, int> known;
    for (const int id : before) {
        const auto mark = marks.find(id);
        const bool isOfFile = file.empty() ? !Db().Find(id)->father : mark != marks.end() && mark->second.file == file;
        if (Db().Find(id) && isOfFile) known.emplace(kindOf(id), id);
    }
    for (const int id : parts) {
        const auto alike = known.find(kindOf(id));
        // With OfUntold a part that already has a series keeps it; otherwise the earlier one's
        // replaces it.
        if (alike == known.end() || (takesSeries == qzNextFile_c::OfUntold && !qzIsWithoutSeries(id))) continue;
        db_part_s part = *Db().Get<db_part_s>(id);
        part.partNumber = Db().Get<db_part_s>(alike->second)->partNumber;
        part.assemblyNumber = Db().Get<db_part_s>(alike->second)->assemblyNumber;
        Db().Update(part);
    }
}

// Sorts what the file calls known parts into names to take and names to keep. The pointers to
// members let the same steps serve for names and for groups.
Comparer_c::News_s Comparer_c::FindNews(const Comparison_s& all, std::string qzCalled_s::*field, std::string db_part_s::*own) const {
    News_s news;
    size_t asTold = 0;
    for (const auto& [id, one] : all.told) {
        const std::string& his = one.called.*field;
        const auto known = called.find(id);
        if (his.empty() || known == called.end() || !Db().Find(id) || Db().Find(id)->father) continue;
        const auto isKnown = [&](const std::string& name) {
            return std::ranges::any_of(known->second, [&](const qzCalled_s& word) { return qzIsCalled(name, word.*field); });
        };
        const std::string& mine = Db().Get<db_part_s>(id)->*own;
        // If the field was empty in all that is known of the part, there is nothing to tell a
        // change by, so it is passed over.
        if (std::ranges::all_of(known->second, [&](const qzCalled_s& word) { return (word.*field).empty(); })) continue;
        // The order of the cases matters. With "B1" known, "B1" in the file counts as told; "C7"
        // there and here needs nothing; "C7" there and "B1" here is taken unless the part is
        // locked; "C7" there and "X" here is kept, as the user named it.
        if (isKnown(his))
            ++asTold;
        else if (qzIsCalled(his, mine))
            continue;
        else if (isKnown(mine) && !model::objects::IsLocked(id))
            news.names.emplace(id, his);
        else
            news.kept.insert(id);
    }
    // If not one name is as told and at least fewestAlike differ, the names come from another way
    // of naming and none of them is news.
    const bool hasOwnWords = asTold == 0 && news.names.size() + news.kept.size() >= fewestAlike;  // his program, for all
    return hasOwnWords ? News_s() : news;
}

// What the engineer calls otherwise is called so here, unless the user has given it a name of his own. So are classes.
void Comparer_c::TakeNames(Comparison_s& all) {
    News_s names = FindNews(all, &qzCalled_s::name, &db_part_s::name), classes = FindNews(all, &qzCalled_s::group, &db_part_s::group);
    // Name and group of a part are put together first, so that it is opened and modified once. An
    // empty string stands for no change of that field.
    std::map<int, qzCalled_s> changes;
    for (const auto& [id, name] : names.names) changes[id].name = name;
    for (const auto& [id, name] : classes.names) changes[id].group = name;
    // A part kept for both its name and its group is listed once.
    names.kept.merge(classes.kept);
    all.calledHere.assign(names.kept.begin(), names.kept.end());
    for (const auto& [id, to] : changes) {
        const std::unique_ptr<coPart_c> part = openPart(id);
        if (!part) continue;
        if (!to.name.empty()) part->Record().name = to.name;
        if (!to.group.empty()) part->Record().group = to.group;
        // A part that could not be modified is not counted, and one already in the list of changed
        // parts is not added again.
        if (!part->Modify() || std::ranges::count(all.changed, id)) continue;
        all.changed.push_back(id);
        if (!std::ranges::count(all.movedHere, id)) ++all.renamed;
    }
}

}  // namespace next_file
