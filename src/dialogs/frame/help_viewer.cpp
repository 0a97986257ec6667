#include "dialogs/frame/help_viewer.h"

#include <charconv>
#include <cstdlib>
#include <cstring>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "fundora/misc.h"
#include "fundora/process.h"

namespace {

constexpr std::string_view redirect = "redirect=";
diaHelpViewer_t viewer = nullptr;

std::pair<size_t, size_t> redirectValue(std::string_view address) {  // from, to; npos without one
    const size_t at = address.find(redirect);
    if (at == address.npos) return {at, at};
    return {at + redirect.size(), std::min(address.find('&', at), address.size())};
}

int diaDisplayHTMLHelpTopicPCB(const char*, const char*, const char* address) {
    diaShowHelpViewerTopic(address);
    return 0;
}

}  // namespace

diaHelpViewer_t diaSetHelpViewerCB(diaHelpViewer_t callback) { return viewer = callback; }
bool diaHasHelpViewer() { return viewer; }

char* diaGetHelpViewerParameters(const char* text) {
    const std::string_view address = text ? text : "";
    const std::string installation = unx_get_version_text();
    return strdup(
        (diaGetRedirectTarget(address) + ' ' + kit_das_getcurrentlanguage() + ' ' + installation + ' ' + diaGetRedirectQuery(address))
            .c_str());
}

void diaFreeHelpViewerParameters(char* parameters) { std::free(parameters); }

int diaShowHelpViewerTopic(const char* address) {
    if (address && viewer) viewer(address);
    return address != nullptr;
}

int diaShowHelpTopic(const char* function, const char* parameter, const char* topic, const char* dialog, const char* keyword,
                     const char* helpParameter) {
    constexpr int controlKey = 17;
    const std::string address = diaGetHelpUrl(dialog ? dialog : "", "");
    if (optOptions_c::Get().GetBool("QZ_DEBUG_HELP_CALLBACK") && tools::getasynckeystate(controlKey)) {
        const auto line = [](const char* name, const char* value) { return std::string(name) + (value ? value : "") + '\n'; };
        const std::string text = line("Function  : ", function) + line("Parameter : ", parameter) + line("Topic     : ", topic) +
                                 line("Dialog    : ", dialog) + line("Keyword   : ", keyword) + line("HelpParam : ", helpParameter) +
                                 line("=> ", address.c_str());
        kit_dad_displayconfirmdialog("Help!", "main_frame", nullptr, text.c_str(), "OK");
    }
    diaShowHelpViewerTopic(address.empty() ? "cover" : address.c_str());
    return 0;
}

std::string diaGetHelpUrl(const std::string& dialog, const std::string& field) {
    const int top = dialog.empty() ? 0 : diaFindDialogObject(dialog.c_str());
    const int found = top && !field.empty() ? diaFindKitObject(top, field.c_str()) : 0;
    std::string address;
    for (int object = found ? found : top; object && address.empty(); object = object == top ? 0 : dao_getobjectparent(object))
        dao_getattributes(object, {{"HELPURL", &address}});
    return address;
}

std::string diaGetRedirectTarget(std::string_view address) {
    const auto [from, to] = redirectValue(address);
    return from == address.npos ? std::string(address) : diaPercentDecode(address.substr(from, to - from));
}

std::string diaGetRedirectQuery(std::string_view address) {
    const auto [from, to] = redirectValue(address);
    return from == address.npos ? std::string(address) : std::string(address).replace(from, to - from, "TARGET");
}

std::string diaPercentDecode(std::string_view text) {
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        unsigned char byte = 0;
        const char* const digits = text.data() + at + 1;
        const bool isCode = text[at] == '%' && at + 2 < text.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        result += isCode ? static_cast<char>(byte) : text[at];
        if (isCode) at += 2;
    }
    return result;
}

DA_CALLBACK(diaDisplayHTMLHelpTopicPCB);
