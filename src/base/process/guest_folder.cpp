#include "base/process/guest_folder.h"

#include <system_error>

#include "base/model_library.h"
#include "base/process/appl_resources.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "os/environment.h"
#include "scriva/host.h"

namespace {

bool isInside = false;  // of a call

void enter(const std::filesystem::path& folder) {
    std::error_code ignored;
    if (!folder.empty()) std::filesystem::current_path(folder, ignored);
}

}  // namespace

bool applIsGuest() {
    static const bool is = tools::GetFileName(os::ExecutablePath()) != tools::GetFileName(applGetApplicationFileName());
    return is;
}

applGuestFolder_c::applGuestFolder_c() : isOutermost(scriva::host::IsUserThread() && applIsGuest() && !isInside) {
    if (!isOutermost) return;
    isInside = true;
    std::error_code ignored;
    folder = std::filesystem::current_path(ignored);
    if (models().IsModelOpen()) enter(db_get_jobname().folder);
}

applGuestFolder_c::~applGuestFolder_c() {
    if (!isOutermost) return;
    enter(folder);
    isInside = false;
}
