/*
 * Publishes the model as a web page: a dialog record becomes a command, a template folder is
 * copied to the output folder with the variables in its pages filled in, and the model is written
 * there as a file and as a script. webPublishCommandFromRecord does the checks and the asking;
 * webPublishExecute takes the command as it is. Page and model can fail separately, and both are
 * weighed at the end. The steps share the cancel state, which is read for the last time before the
 * cancel dialog is closed.
 */
#include "misc/publishing/web_page.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_dialogs.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "base/process/appl_path.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/tool_scan.h"
#include "exchange/xml/xml_transfer.h"
#include "fundora/cancel.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "reports/content/object_attributes.h"
#include "view/drawers/solid_dump.h"

namespace {

bool isPage(const std::string& name) {
    return tool_match_wildcard("*.html", name.c_str(), 1) || tool_match_wildcard("*.htm", name.c_str(), 1);
}

// Just the name is lowered, so the ending has to be given in lower case.
bool hasEnding(const std::string& name, const std::string& ending) { return tools::AsciiLower(name).ends_with(ending); }

bool isSameOrInside(const std::string& path, const std::string& folder) {
    std::error_code failed;
    // Resolves links and dots even where the end of the path doesn't exist yet. The comparison
    // goes folder by folder, so web2 doesn't count as inside web.
    const std::filesystem::path inner = std::filesystem::weakly_canonical(path, failed),
                                outer = std::filesystem::weakly_canonical(folder, failed);
    return std::mismatch(outer.begin(), outer.end(), inner.begin(), inner.end()).first == outer.end();
}

// --- Where it goes

std::string messageWith(const char* label, const std::string& argument) {
    std::string text = diaGetLabelText(label);
    const size_t place = text.find("%s");
    // Exactly one place for the argument is filled; with none or with several the argument follows
    // the text after a dash.
    if (place == text.npos || text.find("%s", place + 1) != text.npos) return text + " - " + argument;
    return text.replace(place, 2, argument);
}

bool ask(const char* parent, const char* bitmap, const char* label, const std::string& output) {
    const std::string folder = std::filesystem::absolute(output).lexically_normal().string();  // "." tells nobody where
    const int answer =
        kit_dad_displayquestiondialog(diaGetLabelText("albl_Publish_as_web_page"), parent, bitmap, messageWith(label, folder).c_str(),
                                      diaGetLabelText("albl__Yes"), diaGetLabelText("albl__No"), nullptr, nullptr, nullptr, nullptr);
    kit_daf_refreshframe("main_frame");
    return answer == 1;
}

std::optional<std::string> checkOutputFolder(const char* parent, const std::string& target) {
    const std::string folder = target.find_first_of("/\\") == target.npos ? "." : tool_get_dir_from_filename(target);
    if (tool_exist_directory(folder)) {
        const bool hasPages = tool_get_dir_nfiles("*.html", folder) + tool_get_dir_nfiles("*.htm", folder) > 0;
        if (hasPages && !ask(parent, "warning", "albl_Directory___already_exists___", folder)) return std::nullopt;
        return folder;
    }
    const size_t separator = folder.find_last_of("/\\");
    // One missing folder is accepted without asking, more than one isn't: for a/b/c the question
    // comes when a/b is missing too. A folder directly under the root isn't deep.
    const bool isDeep = separator != folder.npos && separator > 0 && !tool_exist_directory(folder.substr(0, separator));
    if (isDeep && !ask(parent, "win_question", "albl_Directory_path_does_not_exist___", folder)) return std::nullopt;
    return folder;
}

// --- Pages

std::string escaped(const std::string& text) {  // fit for the text and for the quoted attributes of a page
    // One pass over the characters, so the & of an entity just written isn't escaped again: a<b&c
    // becomes a&lt;b&amp;c.
    std::string page;
    for (const char c : text) switch (c) {
            case '&': page += "&amp;"; break;
            case '<': page += "&lt;"; break;
            case '>': page += "&gt;"; break;
            case '"': page += "&quot;"; break;
            case '\'': page += "&#39;"; break;
            default: page += c;
        }
    return page;
}

std::optional<std::string> valueOf(const std::string& name, const cmdWebPublish_t& command) {
    if (name == "PAGE_TITLE") return escaped(command.pageTitle);
    if (name == "PUBLISHED_MODEL") return escaped(webPublishModelFileName(command));
    std::string text;
    int integer = 0, type = 0;
    double number = 0;
    if (name.empty() || !tplGetObjectAttribute(name, 0, text, integer, number, type, 3)) return std::nullopt;
    return type == 2 ? escaped(text) : type == 1 ? tool_ftoa_trimmed(1, 6, number) : std::to_string(integer);
}

bool expandPage(const std::string& from, const std::string& to, const cmdWebPublish_t& command) {
    const ToolFilePtr source = tool_open(from, "r");
    if (!source) return false;
    std::string page;
    // The page is collected in memory and saved in one go. Each line gets a line end, the last one
    // too.
    for (std::string line; !cncl_cancel_pressed() && tool_read_line(source.get(), line);)
        page += toolExpandVariables(line, "%", "%", [&](const std::string& name) { return valueOf(name, command); }) + "\n";
    return !cncl_cancel_pressed() && tools::SaveFile(to, page);  // no half page in the place of a whole one
}

bool copyTemplate(const std::string& from, const std::string& to, const cmdWebPublish_t& command) {  // what can be copied, is
    tool_mkdir(to);
    bool isWhole = tool_exist_directory(to);
    for (const std::string& name : tool_get_dir_files(from)) {
        if (cncl_cancel_pressed()) break;
        const std::string source = applJoinPath(from, name), target = applJoinPath(to, name);
        // &= still runs the copy after an earlier failure. After a cancel the answer may be true
        // though files are missing, so the caller asks for the cancel itself.
        isWhole &= tool_exist_directory(source) ? copyTemplate(source, target, command)
                   : isPage(name)               ? expandPage(source, target, command)
                                                : tool_copy_file_with_compression(source, target, false);
    }
    return isWhole;
}

// --- The model

std::string base64(const std::string& bytes) {
    constexpr char digits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string text;
    text.reserve(bytes.size() / 3 * 4 + 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        // The cast keeps bytes above 127 from turning negative and spilling into the other two.
        // Past the end it gives 0.
        const auto byte = [&](size_t at) { return at < bytes.size() ? uint32_t((unsigned char)bytes[at]) : 0; };
        const uint32_t three = byte(i) << 16 | byte(i + 1) << 8 | byte(i + 2);
        // Each digit takes 6 of the 24 bits; = stands for a byte that isn't there. The two bytes
        // Ma give TWE=.
        text += {digits[three >> 18], digits[three >> 12 & 63], i + 1 < bytes.size() ? digits[three >> 6 & 63] : '=',
                 i + 2 < bytes.size() ? digits[three & 63] : '='};
    }
    return text;
}

bool writeScript(const std::string& model) {
    const std::string script = model + ".js";
    // The script file first holds the packed model, which is read back and then replaced with the
    // script text.
    if (!tool_copy_file_with_compression(model, script, true)) return false;
    std::ifstream file(script, std::ios::binary);
    const std::string packed{std::istreambuf_iterator<char>(file), {}};
    file.close();
    // Base64 has no quotes or backslashes, so it fits between the quotes unescaped.
    return !packed.empty() && tools::SaveFile(script, "publishedModel(\"" + base64(packed) + "\");\n");
}

// Nothing is for no object to write or a cancel before the writing began; it is kept apart from
// Failed, which gets a message of its own.
enum Written_e { Done, Nothing, Failed };

Written_e writeModel(const cmdWebPublish_t& command) {
    std::set<int> ids = glObjectsWithSolids(!command.selectedOnly);
    // Screws alone don't make a model for the XML export: then the answer is Nothing. That export
    // isn't given this list, just whether the selection alone counts.
    if (!command.solidDump) std::erase_if(ids, [](int id) { return models().dbGetObjectType(id) == DB_SCREW; });
    if (ids.empty()) return Nothing;
    const geometry::SystemScope global{geoTransformation_t()};
    const std::string name = webPublishModelFileName(command), path = applJoinPath(command.outputFolder, name);
    const bool isWritten = command.solidDump ? glWriteSolidDump(path, true, ids)
                                             : qz_xml_export_model(path, name, command.tooltipTemplate, command.selectedOnly) != 0;
    return isWritten && writeScript(path) ? Done : Failed;
}

int diaWebPublishPCB(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    cmdWebPublish_t command;
    // The field values are fetched first, as the record is read right after. If that or a check
    // fails, nothing is published.
    if (kit_dad_getfieldvalues() == FNK_ERROR_OK && webPublishCommandFromRecord(dialog, webPublishRecord(), command))
        webPublishExecute(command);
    return 0;
}

}  // namespace

DA_CALLBACK(diaWebPublishPCB);

diaWebPublishRecord_t& webPublishRecord() {
    static diaWebPublishRecord_t record;
    return record;
}

std::string webPublishModelFileName(const cmdWebPublish_t& command) {
    const std::string ending = command.solidDump ? ".zsol" : ".xml", name = command.fileName.empty() ? "model" : command.fileName;
    // No name gives model.xml, House.XML stays, and house.zsol published as XML becomes
    // house.zsol.xml.
    return hasEnding(name, ending) ? name : name + ending;
}

std::string webPublishTemplateRoot() {
    const std::string root = optOptions_c::Get().GetString("QZ_WEB_PUBLISHING_TEMPLATE_DIRECTORY");
    return root.empty() ? optOptions_c::Get().GetString("QZ_DIR") + "/nt/WebTemplates" : root;
}

std::string webPublishTemplateFolder(const std::string& name) {
    const std::string root = webPublishTemplateRoot();
    return root.empty() || name.empty() ? "" : applJoinPath(root, name);
}

bool webPublishCommandFromRecord(const char* parent, const diaWebPublishRecord_t& record, cmdWebPublish_t& command) {
    const std::string target = record.target, file = tools::GetFileName(target);
    command.fileName = file == "." || file == ".." ? "" : file;
    command.templateFolder = webPublishTemplateFolder(record.webTemplate);
    const std::string folder = target.find_first_of("/\\") == target.npos ? "." : tool_get_dir_from_filename(target);
    // Copying a template into itself would meet its own output. This comes before
    // checkOutputFolder, so nobody is asked about a folder that is refused anyway.
    if (!command.templateFolder.empty() && isSameOrInside(folder, command.templateFolder)) {
        msgShowMessage1Dialog("dialog_err", "web_page_inside_template", folder, msgWarning);
        return false;
    }
    const std::optional<std::string> output = checkOutputFolder(parent, target);
    if (!output) return false;
    command.outputFolder = *output;
    command.pageTitle = record.pageTitle;
    command.tooltipTemplate = webPublishResolveTooltip(record.tooltip);
    command.selectedOnly = record.what == 2;
    command.solidDump = record.format != 0;
    command.openPage = record.openPage != 0;
    return true;
}

bool webPublishExecute(const cmdWebPublish_t& command) {
    cncl_display_cancel_dialog(1000, {}, {}, {}, {}, 1);
    // copyTemplate makes the output folder; without a template the next line has to, before the
    // model is written.
    const bool hasPage = command.templateFolder.empty() || copyTemplate(command.templateFolder, command.outputFolder, command);
    if (command.templateFolder.empty()) tool_mkdir(command.outputFolder);
    const Written_e written = cncl_cancel_pressed() ? Nothing : writeModel(command);
    const bool isCancelled = cncl_cancel_pressed();
    cncl_delete_cancel_dialog();
    if (isCancelled) return false;
    // A page that failed without a model to show falls through to the message that there were no
    // parts.
    if (written == Failed || (written == Done && !hasPage)) {
        msgShowMessage1Dialog("dialog_err", "web_page_not_written", command.outputFolder, msgError);
        return false;
    }
    if (written == Done) {
        if (command.openPage) tools::OpenDocument(applJoinPath(command.outputFolder, "index.html"));
        return true;
    }
    logPrintf(1, command.selectedOnly ? "Didn't publish any parts - objects were not selected\n"
                                      : "Didn't publish any parts - no parts found in model or failed to create any\n");
    msgShowMessageDialog("dialog_err", command.selectedOnly ? "no_parts_exported_from_selected" : "no_parts_exported_from_full_model");
    return false;
}

// --- Tooltips

std::vector<std::string> webPublishTooltipFolders() {
    std::vector<std::string> folders;
    // The order of the setting is kept, as webPublishResolveTooltip takes the first folder that
    // knows the name.
    for (const std::string& folder : applSplitAtSeparator(optOptions_c::Get().GetString("QZ_TEMPLATE_DIRECTORY_SYSTEM"), ';'))
        if (const std::string path = applJoinPath(folder, "tooltips"); tool_exist_directory(path)) folders.push_back(path);
    return folders;
}

webTooltipCatalogue_t webPublishReadTooltips(const std::string& folder) {
    webTooltipCatalogue_t catalogue;
    const ToolFilePtr file = tool_open(applJoinPath(folder, "WebViewerTooltips.ini"), "r");
    catalogue.isThere = file != nullptr;
    // Reading ends at the first empty answer. A line is split at its first =, and lines without
    // one are skipped. The label is stored as its text, which is what FileOf compares.
    for (std::string line; file && !(line = tools::ReadLineIgnoreComments(file.get())).empty();)
        if (const size_t sign = line.find('='); sign != line.npos)
            catalogue.labelsAndFiles.emplace_back(diaGetLabelText(line.substr(0, sign).c_str()), line.substr(sign + 1));
    return catalogue;
}

std::optional<std::string> webTooltipCatalogue_t::FileOf(const std::string& label) const {
    const auto line = std::ranges::find(labelsAndFiles, label, &std::pair<std::string, std::string>::first);
    return line == labelsAndFiles.end() ? std::nullopt : std::optional(line->second);
}

// The answer has no extension: a file part.tpl gives tooltips\part. An empty or default name gives
// an empty answer, and a name in no catalogue is taken for a file name itself.
std::string webPublishResolveTooltip(const std::string& name) {
    if (name.empty() || name == diaGetLabelText("albl_Default")) return "";
    for (const std::string& folder : webPublishTooltipFolders())
        if (const std::optional<std::string> file = webPublishReadTooltips(folder).FileOf(name))
            return "tooltips\\" + toolStripExtension(*file);
    return "tooltips\\" + toolStripExtension(name);
}
