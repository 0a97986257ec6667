#include "dialogs/frame/help.h"

#include <algorithm>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "components/inp/application_help.h"
#include "dialogs/frame/about_dialog.h"
#include "dialogs/frame/help_viewer.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/misc.h"
#include "fundora/process.h"
#include "fundora/registry.h"
#include "os/text.h"

namespace {

constexpr char tipDialog[] = "TooltipDialog", tipSwitch[] = "TooltipDialogBarCheck", tipPages[] = "menutips.chm";

std::string option(const char* name) { return optOptions_c::Get().GetString(name); }
bool isShiftDown() { return tools::getasynckeystate(16); }
std::string supportTool() { return applJoinPath(option("QZBIN"), "applications/Vorsk/Tools/SupportTool/SupportTool.exe"); }

struct WebPage_s {
    std::string_view entry;
    const char *registryValue, *option, *standard;  // asked in this order; the last is a key of the message files
    bool isOfMachine = false;
};
constexpr WebPage_s webPages[] = {
    {"www_support", "WWWAddress", "QZ_SUPPORT_WWW_ADDRESS", "support_default_address"},
    {"BramixHome", "BramixHomePage", "QZ_BRAMIX_HOME_PAGE_ADDRESS", "product_default_address"},
    {"VorskHome", "VorskHomePage", "QZ_VORSK_HOME_PAGE_ADDRESS", "company_default_address"},
    {"faq", "FAQAddress", "QZ_SUPPORT_FAQ_ADDRESS", "faq_default_address"},
    {"product_news", "ProductNewsAddress", "QZ_SUPPORT_PRODUCT_NEWS_ADDRESS", "downloads_default_address", true},
    {"downloads", "DownloadsAddress", "QZ_SUPPORT_DOWNLOADS_ADDRESS", "downloads_default_address", true}};

void openWebPage(const WebPage_s& page) {
    constexpr int machine = 2;
    std::string address = page.isOfMachine ? tools::reg_query_string_value(machine, "SOFTWARE\\Vorsk\\Bramix\\Support", page.registryValue)
                                           : diaGetRegistryText("Support", page.registryValue, "");
    if (address.empty()) address = option(page.option);
    if (address.empty()) address = diaGetLabelText(page.standard);
    const std::string lower = os::ToLower(address);
    const bool isWeb = lower.starts_with("http://") || lower.starts_with("https://");  // a setting must not start a program
    if (!isWeb || !tools::OpenDocument(address)) msgShowMessage1Dialog("dialog_err", "web_page_not_opened", address, msgWarning);
}

void showTopic(const char* topic) { diaHasHelpViewer() ? void(diaShowHelpViewerTopic(topic)) : diaTellThatNoHelpIsInstalled(); }

std::string findHelpFile(const std::string& folder, const std::string& name) {
    const std::string language = kit_das_getcurrentlanguage(), start = applJoinPath(folder, name);
    const bool hasOwnHelp = language != "ptg" && language != "rus";
    for (const std::string& code : {hasOwnHelp ? language : "enu", std::string("enu")})
        if (const std::string file = start + '_' + code + ".HLP"; tool_exist_file(file)) return file;
    return start + ".HLP";
}

void showTipPage(const std::string& name) {
    const std::string address = "ms-its:" + option("QZ_HELP_PATH") + '\\' + tipPages + "::/Tips/" + name + ".html";
    kit_dao_setattributes(diaFindKitObject(diaFindDialogObject(tipDialog), "TipFrame"), "HELPURL", address);
}

int remembered(const char* name) {
    int isOn = 1;
    diaGetRegistryInt("GUI", name, "Visible", &isOn);
    return isOn;
}

int diaDeleteTooltipDialogCB() {
    diaSetCheckValue(tipSwitch, 0);
    diaSetRegistryInt("GUI", tipSwitch, "Visible", 0);
    das_setmenuentrycallback(nullptr);
    return 1;
}

}  // namespace

// ---- The menu

int acmd_help(const char* keyword) {
    const std::string_view entry = keyword ? keyword : "";
    if (entry == "splash") return diaShowSplash();
    if (entry == "mailto_support" && isShiftDown())
        diaShowCalculator();
    else if (entry == "mailto_support")
        diaOpenSupportTool();
    else if (entry == "contents")
        showTopic("cover");
    else if (entry == "release_notes")
        showTopic("rel_cover");
    else if (entry == "videos")
        showTopic("videos");
    else if (entry == "using")
        diaTellThatNoHelpIsInstalled();
    else if (const auto page = std::ranges::find(webPages, entry, &WebPage_s::entry); page != std::end(webPages))
        openWebPage(*page);
    else
        diaShowAboutDialog();
    return 0;
}

bool diaIsHelpViewerInstalled() {
    const std::string folder = applJoinPath(option("QZBIN"), "ApplicationFeatures");
    return tool_exist_file_in_directory(folder, "HelpViewer.dll") && tool_exist_file_in_directory(folder, "helpviewerconfig.xml");
}

void diaTellThatNoHelpIsInstalled() {
    kit_dad_displayconfirmdialog(diaGetLabelText("albl_Learn_Vorsk_Girdex"), "main_frame", nullptr,
                                 diaGetLabelText("albl_Doc_cannot_be_accessed_because_no_Help_installed"), diaGetLabelText("albl__OK"));
}

bool diaIsSupportToolInstalled() { return tool_exist_file(supportTool()) || tool_exist_file(PathRemoveExtension(supportTool())); }

bool diaOpenSupportTool() {
    if (diaIsSupportToolInstalled()) return tools::is_valid_shell(tools::StartProgram(supportTool()));
    msgShowMessageDialog("dialog_err", "support_tool_not_installed");
    return false;
}

bool diaOpenThirdPartyLicences() {
    if (tools::OpenDocument(applJoinPath(option("QZ_DIR"), "thirdpartylicenses"))) return true;
    msgShowMessageDialog("dialog_err", "licenses_lie_with_packages");
    return false;
}

int diaShowCalculator() {
    diaSetMinMaxButtons(1);
    const int status = diaDisplayKitDialog("Calculator", "Calculator", nullptr);
    diaSetMinMaxButtons(0);
    return status;
}

// ---- Help files

std::string diaFindHelpFile(const std::string& name) { return findHelpFile(option("QZBIN"), name); }

std::string diaFindApplicationHelpFile() {
    std::string folder, name;
    return inp_get_current_application_help(folder, name) ? findHelpFile(folder, name) : "";
}

int diaWinHelpJump(const char* kind, const char* key1, const char* key2) {
    const std::string file = kind && kind == std::string_view("bramix") ? diaFindHelpFile(kind) : diaFindApplicationHelpFile();
    if (file.empty() || !key1 || !key2) return 1;
    logPrintf(1, "No viewer for KEY_%s_%s in %s\n", key1, key2, file.c_str());
    diaTellThatNoHelpIsInstalled();
    return 1;
}

// ---- Tool tips

int diaInitHyperTooltips(int on) {
    const std::string folder = option("QZ_HELP_PATH");
    const bool isWanted = on && tool_exist_directory(folder);  // else no help is installed, which is no failure
    const bool isLoaded = isWanted && dah_loadtooltips(applJoinPath(folder, "tooltips.chm").c_str()) == FNK_ERROR_OK;
    const int areShown = isLoaded ? remembered("HyperTooltips") : 0;
    dah_showtooltips(areShown);
    if (on) diaSetCheckValue("HyperTooltips", areShown);
    if (!folder.empty() && tool_exist_file_in_directory(folder, tipPages) && remembered(tipSwitch)) {
        diaSetCheckValue(tipSwitch, 1);
        diaShowTooltipDialog(1);
    }
    return isLoaded || !isWanted;
}

int diaShowTooltipDialog(int on) {
    if (!on) {
        diaDeleteKitDialog(tipDialog);
        return diaDeleteTooltipDialogCB();
    }
    if (diaDisplayKitDialog(tipDialog, tipDialog, nullptr) != FNK_ERROR_OK) return 1;
    diaSetFieldAttributeFlag("CloseTooltipButton", diaFieldVisible, false);
    diaSetRegistryInt("GUI", tipSwitch, "Visible", 1);
    das_setmenuentrycallback(MenuEntryCB);
    showTipPage("initialPage");
    return 1;
}

int MenuEntryCB(const char* menu, const char* entry) {
    if (!diaIsDialogDisplayed(tipDialog)) return 0;
    const std::string name = diaMakeTipName(menu, entry);
    if (optOptions_c::Get().GetBool("QZ_DEBUG_HYPERTOOLTIPS") && isShiftDown()) kit_das_setclipboardtext(name.c_str());
    showTipPage(name);
    return 0;
}

std::string diaMakeTipName(const char* menu, const char* entry) {
    constexpr std::string_view unfit = "%\\@$.|!", instead = "p_adxIe";
    std::string name = tools::CutUtf8(std::string(menu ? menu : "") + (entry ? entry : ""), 255);
    for (char& c : name)
        if (const size_t at = unfit.find(c); at != unfit.npos) c = instead[at];
    return name;
}

DA_CALLBACK(acmd_help);
DA_CALLBACK(diaDeleteTooltipDialogCB);
