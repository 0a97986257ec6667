/*
 * Remembers the saves of a model inside the model itself and works out from them which save a copy
 * of it stems from. storePlace writes the folder and a list of commits, each with the first id
 * then free; the other functions read these. By comparing them with the stamps of objects and the
 * history of fields, they tell which parts have moved, changed or gone since a given save.
 */
#include "corpa/model/copied.h"

#include <sys/stat.h>

#include <algorithm>
#include <iterator>
#include <sstream>
#include <string_view>
#include <vector>

#include "corpa/model/events.h"
#include "corpa/model/field_history.h"
#include "corpa/model/lock.h"
#include "corpa/model/state.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "fundora/directory.h"

namespace model {

namespace {

constexpr char savedIn[] = "saved_in";  // the number of the folder on its disk, or its path where such numbers don't last

// The path also serves when stat fails. The result is only compared as text with an earlier one.
std::string placeOf(const std::string& folder) {
    struct stat found = {};
    return hasLastingNumbers(folder) && stat(folder.c_str(), &found) == 0 ? std::to_string(found.st_ino) : folder;
}

constexpr char savesBlock[] = "saves";  // words "commit/firstFree"

// Reads "12/340 " as commit 12 with 340 as the first free id. Order is that of storing, oldest
// first, on which the searches below rely.
std::vector<CopiedSave_s> saves() {
    std::vector<CopiedSave_s> all;
    std::istringstream text(db().Extra(savesBlock));
    for (CopiedSave_s save; text >> save.commit; all.push_back(save))
        if (text.peek() == '/') text.ignore() >> save.firstFree;
    return all;
}

// An estimate from below: an object changed after the commit no longer shows that it stood there
// before. With id 5 last stamped 3 and id 9 last stamped 8, commit 4 gives 6.
int firstFreeAfter(int commit) {  // as far as what has stood there since tells it
    int last = 0;
    for (const int id : db().Ids())
        if (db().Find(id)->type != DB_DELETED_TRACE && stampsOf(id).Last() <= commit) last = std::max(last, id);
    return last + 1;
}

using Fields_t = std::vector<std::string_view>;
const Fields_t ofPlace{"up", "place", "contour", "radius", "curvePlane"}, ofProfile{"profile"}, ofOthers{"name", "material", "group"};

int lastChangeOf(int part, const Fields_t& some) {
    int last = 0;
    for (const auto& [name, changes] : fieldHistory().Fields())
        if (std::ranges::count(some, std::string_view(name).substr(0, name.find('.'))))
            if (const int32_t* const packed = changes.Find(part)) last = std::max(last, FieldHistory_c::Change_s(*packed).commit);
    return last;
}

// The ends are objects with stamps of their own, so moving one leaves no trace in the fields of
// the part. A part that is gone is judged by its field history alone.
int lastMoveOf(int part) {
    const auto* const record = db().Get<db_part_s>(part);
    const int last = record ? std::max(stampsOf(record->start).content, stampsOf(record->end).content) : 0;  // also by a grid
    return std::max(last, lastChangeOf(part, ofPlace));
}

// With saves 10/100 and 20/150, id 120 gives 20. A save without a known first free id counts as
// having the part; 0 means that no save has it yet.
int firstSaveWith(int id, const std::vector<CopiedSave_s>& saved) {  // as early as it may have been
    const auto has = [id](const CopiedSave_s& save) { return !save.firstFree || id < save.firstFree; };
    const auto save = std::ranges::find_if(saved, has);
    return save == saved.end() ? 0 : save->commit;
}

}  // namespace

Ids_t MovedSinceSaved(const Ids_t& all) {
    const std::vector<CopiedSave_s> saved = saves();
    Ids_t moved;
    std::ranges::copy_if(all, std::back_inserter(moved), [&saved](int id) {
        const int first = firstSaveWith(id, saved);
        return first && lastMoveOf(id) > first;
    });
    return moved;
}

CopiedSave_s SaveSince(int commit) {
    const std::vector<CopiedSave_s> saved = saves();
    // The first save at or after the commit: with saves at 10 and 20, 12 gives 20. After the last
    // one, as with 25, the commit itself stands in for a save.
    const auto save = std::ranges::lower_bound(saved, commit, {}, &CopiedSave_s::commit);
    CopiedSave_s found = save == saved.end() ? CopiedSave_s{commit} : *save;
    if (!found.firstFree) found.firstFree = firstFreeAfter(found.commit);
    return found;
}

// Raises a lower bound for the age of the copy. A part found at its present place shows that the
// copy was saved after its last move; one that is sure but elsewhere shows only that it existed.
CopiedSave_s SaveOfCopy(const std::vector<AsInCopy_s>& some) {
    const std::vector<CopiedSave_s> saved = saves();
    int known = 0;
    for (const AsInCopy_s& one : some)
        if (one.isSure) known = std::max(known, one.hasItsPlace ? lastMoveOf(one.part) : firstSaveWith(one.part, saved));
    // The places must be settled first: their bound tells which ids existed by then, and only
    // those parts may raise it further by their profile.
    const int firstFree = SaveSince(known).firstFree;
    for (const AsInCopy_s& one : some)
        if (one.hasItsProfile && one.part < firstFree) known = std::max(known, lastChangeOf(one.part, ofProfile));
    return SaveSince(known);
}

Ids_t ChangedSince(int commit, const Ids_t& all) {
    Ids_t changed;
    std::ranges::copy_if(all, std::back_inserter(changed), [commit](int id) {
        return std::max({lastMoveOf(id), lastChangeOf(id, ofProfile), lastChangeOf(id, ofOthers)}) > commit;
    });
    return changed;
}

std::unordered_map<std::string, std::string> PartsDeletedSince(const CopiedSave_s& save) {
    std::unordered_map<std::string, std::string> deleted;
    for (const int id : db().Ids(DB_DELETED_TRACE)) {
        const auto& trace = *db().Get<db_deleted_s>(id);
        if (trace.objectType != DB_PART || trace.stamp <= save.commit) continue;
        deleted.emplace(trace.guid, trace.guid);
        // Found by GUID or by id as text. The id is entered only if it was given before the save,
        // as the copy cannot know a later part by it.
        if (trace.object < save.firstFree) deleted.emplace(std::to_string(trace.object), trace.guid);
    }
    return deleted;
}

bool IsCopied() {
    const std::string before = db().Extra(savedIn);
    return state().open && !before.empty() && before != placeOf(tool_get_dir_from_filename(state().path));
}

CopiedSave_s lastSave() {
    const std::vector<CopiedSave_s> all = saves();
    return all.empty() ? CopiedSave_s() : all.back();
}

void storePlace(const std::string& folder) {
    db().SetExtra(savedIn, placeOf(folder));
    std::vector<CopiedSave_s> all = saves();
    // Without a new commit only the folder is renewed. This keeps the commits free of repeats.
    if (!all.empty() && all.back().commit == currentStamp()) return;
    all.push_back({currentStamp(), db().PeekNextId()});
    constexpr size_t most = 200;
    std::string text;
    // Keeps the newest 200: of 250 entries it starts at 50, of 30 at 0. The min keeps the unsigned
    // subtraction from wrapping.
    for (size_t i = all.size() - std::min(all.size(), most); i < all.size(); ++i)
        text += std::to_string(all[i].commit) + '/' + std::to_string(all[i].firstFree) + ' ';
    db().SetExtra(savesBlock, text);
}

}  // namespace model
