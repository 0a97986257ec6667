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
#include "fundora/directory.h"

namespace model {

namespace {

constexpr char savedIn[] = "saved_in";  // the number of the folder on its disk, or its path where such numbers don't last

std::string placeOf(const std::string& folder) {
    struct stat found = {};
    return hasLastingNumbers(folder) && stat(folder.c_str(), &found) == 0 ? std::to_string(found.st_ino) : folder;
}

constexpr char savesBlock[] = "saves";  // the last commits before them

std::vector<int> saves() {
    std::istringstream text(db().Extra(savesBlock));
    return {std::istream_iterator<int>(text), {}};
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

int lastMoveOf(int part) {
    const auto* const record = db().Get<db_part_s>(part);
    const int last = record ? std::max(stampsOf(record->start).own, stampsOf(record->end).own) : 0;
    return std::max(last, lastChangeOf(part, ofPlace));
}

}  // namespace

Ids_t ChangedSinceCopied(const std::vector<AsInCopy_s>& some, const Ids_t& all) {
    int known = 0;
    for (const auto& [part, hasItsPlace, hasItsProfile] : some) {
        if (hasItsPlace) known = std::max(known, lastMoveOf(part));
        if (hasItsProfile) known = std::max(known, lastChangeOf(part, ofProfile));
    }
    const std::vector<int> saved = saves();
    const auto save = std::ranges::lower_bound(saved, known);
    if (save != saved.end()) known = *save;
    Ids_t changed;
    std::ranges::copy_if(all, std::back_inserter(changed), [known](int id) {
        return std::max({lastMoveOf(id), lastChangeOf(id, ofProfile), lastChangeOf(id, ofOthers)}) > known;
    });
    return changed;
}

bool IsCopied() {
    const std::string before = db().Extra(savedIn);
    return state().open && !before.empty() && before != placeOf(tool_get_dir_from_filename(state().path));
}

void storePlace(const std::string& folder) {
    db().SetExtra(savedIn, placeOf(folder));
    std::vector<int> all = saves();
    if (!all.empty() && all.back() == currentStamp()) return;
    all.push_back(currentStamp());
    constexpr size_t most = 200;
    std::string text;
    for (size_t i = all.size() - std::min(all.size(), most); i < all.size(); ++i) text += std::to_string(all[i]) + ' ';
    db().SetExtra(savesBlock, text);
}

}  // namespace model
