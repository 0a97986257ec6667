#include "dialogs/questions/solid_errors.h"

#include <set>
#include <string>
#include <utility>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "voluma/query_interface.h"

namespace {

std::set<std::string> tellNewErrors() {  // answers all
    static std::set<std::string> told;
    std::set<std::string> errors;
    for (const solids::SolidError_s& error : solids::GetErrors())
        if (models().dbGetObjectType(error.object)) errors.insert(std::to_string(error.object) + ": " + error.text);  // else it is deleted
    std::string news;
    for (const std::string& error : errors)
        if (!told.contains(error) && !news.ends_with("…")) news += news.empty() ? error : news.size() < 200 ? "; " + error : "; …";
    if (!news.empty()) msgShowTextByMode("error", "solid_is_incomplete", news, msgPrompt);
    return told = errors;
}

}  // namespace

int diaShowSolidErrorNotice(int count) {
    if (count < 1) return 0;
    const std::set<std::string> errors = tellNewErrors();
    static bool hasRun = false;
    if (errors.empty() || std::exchange(hasRun, true) || !optOptions_c::Get().GetBool("QZ_ENABLE_SOLID_ERROR_DIALOG")) return 0;

    constexpr const char* dialog = "solid_messages";
    const diaCurrentDialogScope_c restored;
    diaDisplayKitDialog(dialog, "diaSolidMessages", nullptr);
    if (!diaSetCurrentDialog(dialog)) return 0;
    for (const std::string& error : errors) dad_textadd("errors", (error + '\n').c_str());
    kit_daf_refreshframe(dialog);
    return 1;
}
