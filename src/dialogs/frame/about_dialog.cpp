#include "dialogs/frame/about_dialog.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/process/appl_idlehandler.h"
#include "components/master/developer_about.h"
#include "fundora/misc.h"

namespace {

constexpr std::time_t notTimed = -1, splashSeconds = 2;
std::time_t splashStart = notTimed;

int fitToContent(const char* frame) { return kit_daf_setframesize(frame, 10, 10); }

}  // namespace

int diaShowAboutDialog() {
    constexpr char dialog[] = "about_bramix_dialog";
    diaDisplayKitDialog(dialog, dialog, nullptr);
    const std::string build = " (" + std::string(diaGetLabelText("albl_Build")) + ' ' + unx_get_build_number_text() + ')';
    diaSetTextLabelText(dialog, "bramix_text", diaGetProductName());
    diaSetTextLabelText(dialog, "about_version_text", unx_get_version_text().c_str());
    diaSetTextLabelText(dialog, "about_build_number_text", build.c_str());
    diaSetTextLabelText(dialog, "about_released_text", unx_get_revision_date_text().c_str());
    return fitToContent(dialog);
}

int diaShowDeveloperAbout(const char* number) {
    constexpr char dialog[] = "dia_developer_about_dialog";
    constexpr int numbersOfDeveloper = 10'000'000, lastDeveloper = 214;
    const diaCurrentDialogScope_c restored;
    kit_dad_displaydialog(dialog, dialog, nullptr);
    for (const char* label : {"txtLblVersion", "txtLblDate", "txtLblCopyright"}) diaSetTextLabelText(dialog, label, " ");
    fitToContent(dialog);
    diaSetCurrentDialog(dialog);
    jntm_developer_about_info(std::clamp(number ? std::atoi(number) : 0, 0, lastDeveloper) * numbersOfDeveloper);
    kit_daf_refreshframe(dialog);
    return 0;
}

int diaShowSplash() {
    if (kit_dad_displaydialog("splash", "dia_splash", nullptr) == FNK_ERROR_OK) kit_daf_raiseframe("splash");
    if (splashStart == notTimed) applAddIdleFunction(1, diaSplashTimer);
    diaSplashTimer();
    return 0;
}

void diaSplashTimer() {
    const std::time_t now = std::time(nullptr);
    if (splashStart == notTimed) splashStart = now;
    if (now - splashStart <= splashSeconds) return;
    if (diaIsDialogDisplayed("splash")) diaDeleteKitDialog("splash");
    applRemoveIdleFunction(diaSplashTimer);
    splashStart = notTimed;
}
