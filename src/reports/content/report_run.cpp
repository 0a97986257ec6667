/*
 * Runs one template through the Wenta engine and leaves a text, an HTML page or a PDF. The
 * template is located, loaded and given a handler for its data, laid out once to learn its size,
 * and then run. For a PDF the engine draws into a graphics segment, which is saved as an
 * intermediate file and printed by a separate program. The reason of a failure and the misspelt
 * names stay in variables of this file until the next run clears them, so they have to be read
 * before that.
 */
#include "reports/content/report_run.h"

#include <cmath>
#include <cstdlib>

#include "base/messages/message.h"
#include "base/options/opt_options.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "os/path.h"
#include "os/process.h"
#include "plana/presentation_file.h"
#include "plana/presentation_model.h"
#include "reports/content/template_drawer.h"
#include "reports/content/template_files.h"
#include "reports/content/tpl_handler.h"

using namespace Wenta;

namespace {

std::string failure, engineMessage;
std::vector<std::string> misspeltNames;

// Returns false so that a caller can store the reason, log it and leave in one statement.
bool fail(const char* message, const std::string& argument) {
    failure = msgGetText("report", message);
    size_t position = 0;
    msgPutArgument(failure, position, argument);
    logPrintf(2, "Error: %s\n", failure.c_str());
    return false;
}

void LogTemplateFileName(const std::string& path) {
    constexpr char variable[] = "QZT_WRITE_TEMPLATE_FILENAMES_TO_FILE";
    // Whether the variable exists is settled at the first call and kept for the life of the
    // process; the name of the list is read at each call.
    static const bool isWanted = std::getenv(variable);
    const char* list = isWanted ? std::getenv(variable) : nullptr;
    if (const ToolFilePtr file = list ? tool_open(list, "a") : nullptr) tool_fwrite(path + '\n', file.get());
}

void preparePictureFolder(tplHandler_c& handler, const std::string& path) {
    const std::string folder = toolStripExtension(path) + "_images";
    tool_mkdir(folder, false);
    // The folder itself is asked for, not the result of making it, as it may be there from an
    // earlier run. Without it the pictures go to "./".
    const bool exists = tool_exist_directory(folder);
    handler.m_PictureFolder = exists ? folder : "./";
    handler.m_PictureFolderName = exists ? tools::GetFileName(folder) : "./";
}

double lengthOf(DtTemplate& layout, int code) {
    const tplValueHolder value = TplMake<DtValue>();
    double length = 0;
    layout.GetValue(code, value.get());
    value->GetDouble(&length);
    return length;
}

double pageHeightOf(DtTemplate& layout) {
    const double height = lengthOf(layout, DT_PAGE_HEIGHT);
    // A height below 1 counts as not given. The page then gets the upright A proportion: a width
    // of 210 makes about 297. The lower limit of 1 keeps wholePages from dividing by zero.
    return height >= 1 ? height : std::max(lengthOf(layout, DT_WIDTH) * std::sqrt(2.0), 1.0);
}

double wholePages(DtTemplate& layout, double height) {
    const double page = pageHeightOf(layout);
    // The small subtraction keeps rounding noise from adding a page: with pages of 297, a height
    // of 594.0000001 stays at 2 pages, while 600 needs 3 and gives 891. An empty report still
    // fills one page.
    return std::max(std::ceil(height / page - 1e-6), 1.0) * page;
}

bool WriteReportPresentationAndPrint(DtTemplate& layout, double height, const std::string& name, grprPresentationModelHelper_ci& graphics,
                                     const std::string& path) {
    const grprBinaryHeader_s header{.width = lengthOf(layout, DT_WIDTH), .height = wholePages(layout, height), .drawingName = name};
    grprView_ci view(0, {}, {}, 1);
    view.Add(graphics.GetCreatedSegment());

    const std::string picture = path + ".dpm";
    if (!grprWriteFile(picture, [&](grprBinarySerializer_c& file) { return file.SerializeHeader(header) && file.Serialize(view); }))
        return fail("not_written", picture);
    const std::string printer = optOptions_c::Get().GetString("QZBIN") + "/applications/vorsk/model/Presso/PressoCommand";
    auto process = os::Start(printer, {"printer:pdf", "dpm:" + picture, "out:" + path, "multiSheet:true", "selectPaperSizeForReport:true",
                                       "pageHeight:" + tools::ShortestNumber(pageHeightOf(layout))});
    // A program that couldn't be started counts as a failure just like an exit code other than 0,
    // and in both cases the intermediate picture is removed.
    if (process && process->Wait() == 0) return true;
    tool_remove_file(picture);
    return fail("not_printed", path);
}

}  // namespace

int qzLogTemplateMessage(const char* text) {
    // Kept whatever the option says, because qzRunReportTemplate uses the last message as the
    // reason when a template can't be loaded.
    engineMessage = text;
    if (optOptions_c::Get().GetBool("QZ_SHOW_TEMPLATE_LOG_MESSAGES")) logPrintf(1, "Wenta: %s\n", text);
    return 0;
}

std::string qzResolveReportPath(const std::string& name) {
    const bool isInModel = name.starts_with("./") || name.starts_with(".\\");
    // The two signs of the prefix are cut off: "./a.txt" becomes a.txt in the model folder. Any
    // other name is just brought into the form of the platform.
    return os::NativePath(isInModel ? tool_create_full_filename(db_get_project_directory_name(), name.substr(2)) : name);
}

const std::string& qzGetReportFailure() { return failure; }
const std::vector<std::string>& qzGetMisspeltNames() { return misspeltNames; }

bool qzRunReportTemplate(const std::string& name, const std::string& outputName, bool selectedOnly, const std::vector<int>* objects) {
    failure.clear();
    misspeltNames.clear();
    std::string source;
    if (!LocateTemplateFile(name, source, tplReportTemplate)) return fail("template_missing", name);
    LogTemplateFileName(source);
    const auto manager = TplMake<DtManager>("fullbitmapcontrol");
    manager->SetSymbolPath(GetTemplateSymbolPath().c_str());
    manager->SetLogCallback(qzLogTemplateMessage);
    DtTemplate* layout = manager->Load(source.c_str());
    if (!layout) return fail("template_broken", engineMessage);

    const std::string path = qzResolveReportPath(outputName);
    Progress_c progress("albl_Creating_the_report");
    tplHandler_c handler;
    handler.m_Progress = &progress;
    // A given list of objects goes before selectedOnly, which then has no effect.
    handler.m_Mode = objects ? tplSourceList : selectedOnly ? tplSourceSelected : tplSourceAll;
    if (objects) handler.SetObjectTable(*objects);
    const bool isTable = tools::AsciiLower(path).ends_with(".csv");
    // A template that isn't graphical gives text whatever the file is called. A graphical one
    // gives text for "a.csv", graphics for "a.pdf" and HTML for "a.html".
    handler.m_OutputKind = !layout->IsGraphical() || isTable ? tplOutputText : path.ends_with(".pdf") ? tplOutputGraphics : tplOutputHtml;
    if (handler.m_OutputKind == tplOutputHtml) preparePictureFolder(handler, path);
    layout->SetHandler(&handler);

    const bool isPdf = handler.m_OutputKind == tplOutputGraphics;
    const auto output = TplMake<DtOutput>();
    output->SetDrawer(&GetTemplateDrawer());
    double width = 0, height = 0;
    // This first pass only measures. The height has to be known before SetSettings, as the start
    // of a PDF depends on it. Like the other calls of the engine here, it returns 0 on success.
    if (output->Layout(layout, 0, 1, false, &width, &height)) return fail("not_written", path);
    if (progress.IsCancelled()) return false;
    // For example, a report 400 high on pages of 297 takes two pages, 594 in all, and starts at
    // 194.
    const double bottom = isPdf ? wholePages(*layout, height) - height : 0;  // the report hangs from the top of the first page
    output->SetSettings({.destination = isPdf ? 2 : 1, .format = handler.m_OutputKind, .y = bottom, .target = path.c_str()});
    grprPresentationModelHelper_ci graphics;
    // The drawer sends its primitives to the open segment, so this has to come before Run.
    if (isPdf) graphics.OpenSegment(0, 0, 0, 0);
    if (output->SetTransparent(1) || output->SetFirstPage(0) || output->SetColours(255) || output->Begin() || output->Run(layout, 0, 1))
        return fail("not_written", path);
    // A cancelled run returns false with an empty failure text, which tells it from one that went
    // wrong.
    if (progress.IsCancelled()) return false;  // so far nothing is written
    misspeltNames = handler.FindMisspeltNames();
    for (const std::string& word : misspeltNames) logPrintf(1, "Nothing in the list has a value \"%s\"\n", word.c_str());
    // The PDF is printed before Finish, so a failed print ends the run with its own reason.
    if (isPdf && !WriteReportPresentationAndPrint(*layout, height, name, graphics, path)) return false;
    return output->Finish(!optOptions_c::Get().GetBool("QZ_HTML_REPORT_LEAVE_INTERMEDIATE_FILES")) == 0 || fail("not_written", path);
}
