#include "corpa/model/copied.h"

#include <sys/stat.h>

#include "corpa/model/lock.h"
#include "corpa/model/state.h"
#include "fundora/directory.h"

namespace model {

namespace {

constexpr char savedIn[] = "saved_in";  // the number of the folder on its disk, or its path where such numbers don't last

std::string placeOf(const std::string& folder) {
    struct stat found = {};
    return hasLastingNumbers(folder) && stat(folder.c_str(), &found) == 0 ? std::to_string(found.st_ino) : folder;
}

}  // namespace

bool IsCopied() {
    const std::string before = db().Extra(savedIn);
    return state().open && !before.empty() && before != placeOf(tool_get_dir_from_filename(state().path));
}

void storePlace(const std::string& folder) { db().SetExtra(savedIn, placeOf(folder)); }

}  // namespace model
