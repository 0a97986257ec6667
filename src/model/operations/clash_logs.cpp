/*
 * Writes the findings of clash checks into a log and a history, and reads or displays them
 * afterwards. BeginClashLog opens both files and writes the title, the LogClash functions add
 * lines and count the pairs by kind, and EndClashLog writes the closing line, closes the files and
 * then puts totals and notes below the log's title. The open files and the counts are shared by
 * all of these functions, so there can be one run at a time, in that order of calls.
 */
#include "model/operations/clash_logs.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <memory>
#include <optional>
#include <sstream>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/report_display.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "calvix/analysis.h"
#include "corpa/inquire/figures.h"
#include "corpa/model/reference_shapes.h"
#include "fundora/date.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/misc.h"
#include "fundora/process.h"
#include "fundora/text.h"
#include "intakor/reference_file.h"
#include "os/path.h"
#include "shell/settings/appl_log.h"

namespace {

constexpr const char *logOption = "QZ_CLASH_CHECK_LOG", *historyOption = "QZ_CLASH_CHECK_HISTORY";
// IsClashLogDisplayed recognizes a log by this beginning. If it is changed, logs written before
// are no longer recognized.
const std::string title = "*** Clash check (";

struct CloseFile_s {
    void operator()(FILE* file) const { std::fclose(file); }
};
using File_t = std::unique_ptr<FILE, CloseFile_s>;

std::string pathOf(const char* option) {  // none: it isn't written
    const std::string name = optOptions_c::Get().GetString(option);
    return name.empty() ? name : tool_create_full_filename(db_get_project_directory_name(), name);
}

// Null when the option has no name or the file can't be opened. The buffering has to be set before
// the first write.
File_t openFile(const char* option, const char* mode) {
    const std::string path = pathOf(option);
    File_t file(path.empty() ? nullptr : os::Fopen(path, mode));
    if (file) std::setvbuf(file.get(), nullptr, _IOLBF, BUFSIZ);  // each line is on the disk at once: a run may take long
    return file;
}

struct Files_s {  // open during a run
    File_t log, history;

    explicit operator bool() const { return log || history; }
    // The mode is for the log alone; the history is only ever appended to. A file still open from
    // an earlier run is closed by the assignment.
    void Open(const char* mode) {
        log = openFile(logOption, mode);
        history = openFile(historyOption, "a");
    }
    bool Write(const std::string& line) const {
        bool isWritten = false;
        // With |= the second file gets its line even when the first has taken it. One success is
        // enough for true.
        for (const File_t* file : {&log, &history}) isWritten |= *file && std::fputs(line.c_str(), file->get()) >= 0;
        return isWritten;
    }
} files;

// Rewrites the file with the lines put in after its first line feed; without a name, a file or a
// line feed nothing changes. Of two calls, the text of the later one stands above that of the
// earlier.
void noteBelowTitle(const char* option, const std::string& lines) {  // when the log is whole
    const std::string path = pathOf(option);
    std::optional<std::string> log = path.empty() ? std::nullopt : tools::LoadFile(path);
    const size_t titleEnd = log ? log->find('\n') : std::string::npos;
    if (titleEnd != std::string::npos) tools::SaveFile(path, log->insert(titleEnd + 1, lines));
}

std::string now() {
    optOptions_c& options = optOptions_c::Get();
    return tools::get_current_date_string(options.IsImperialDate()) + " " + tools::get_current_time_string(options.IsImperialTime());
}

std::string brief(const std::string& name) { return tools::CutUtf8(std::string(tools::Trimmed(name)), 60); }

// What others know the object by: "P/3", or "IfcWall "Wall 12" of house.ifc"
std::string nameOf(int id, int sub) {
    const int foreign = model::GetForeignObject(id, sub);
    // An object of a reference file is named by its entity, its own name in quotes and the file;
    // others by their part position, if that is a string.
    if (const auto file = Intakor::ReferenceFile::Find(foreign)) {
        std::string text = file->GetIfcEntityName(foreign);
        if (const std::string name = brief(file->GetObject(foreign).name); !name.empty())
            text += (text.empty() ? "\"" : " \"") + name + '"';
        return text + " of " + brief(tools::GetFileName(file->GetPath()));
    }
    model::store::Value_t mark;
    const bool hasMark = models().GetReportValue(id, "PART_POS", mark) && std::holds_alternative<std::string>(mark);
    return hasMark ? std::get<std::string>(mark) : std::string();
}

std::string textOf(int id, int sub) {  // "Part id: 1234 HEA300 P/3, at 2-3/A"
    geometry::Extrema_c box = model::GetReferenceBox(id, sub);
    // An empty reference box means that the object's own extents give the place.
    if (box.IsEmpty()) models().GetExtrema(id, 0, box);
    const std::string name = nameOf(id, sub), place = model::inquire::PositionCode(box, true);
    std::string more = (name.empty() ? "" : " " + name) + (place.empty() ? "" : ", at " + place);
    // Only the added name and place are cleaned, so the "id:" of the identification text survives,
    // while a name like "id: 99" loses its colon. Line feeds go too, so a name can't start a line
    // of its own. The unsigned type matters: as negative chars, the bytes of UTF-8 letters beyond
    // ASCII would count as below a space and be blanked.
    const auto misleads = [](unsigned char c) { return c < ' ' || c == ':'; };  // a click on the line selects what stands behind "id:"
    std::ranges::replace_if(more, misleads, ' ');                               // and names may be a stranger's
    return models().GetIdentificationText(id) + (sub > 0 ? " (" + std::to_string(sub) + ")" : "") + more;
}

// --- How many there are of each kind: "SLAB with COLUMN". Among thousands one finds those that matter by it.

std::map<std::string, int> kinds;  // of this run

std::string kindOf(int id) {
    model::store::Value_t name;
    const bool isPart = models().dbGetObjectType(id) == DB_PART;
    if (isPart && models().GetReportValue(id, "NAME", name) && std::holds_alternative<std::string>(name))
        if (const std::string text = brief(std::get<std::string>(name)); !text.empty()) return text;
    const std::string text = models().GetIdentificationText(id);  // "Bolt id: 1234"
    // "Bolt id: 1234" gives "Bolt"; a text without " id:" is kept whole.
    return text.substr(0, text.find(" id:"));
}

void count(int a, int b) {
    // Sorting the two makes SLAB with COLUMN and COLUMN with SLAB one kind, kept as "COLUMN with
    // SLAB". The braces matter: this form of minmax returns copies, while the one with two
    // arguments would return references to temporaries that are gone by the next line.
    const auto [first, second] = std::minmax({kindOf(a), kindOf(b)});
    ++kinds[first + " with " + second];
}

std::string countsOfKinds() {  // the most frequent first; nothing where one look at the log tells it
    constexpr int few = 10;
    std::vector<std::pair<int, std::string>> counts;
    int all = 0;
    for (const auto& [kind, count] : kinds) {
        all += count;
        // Negative counts let a plain ascending sort put the most frequent first, with equal ones
        // in alphabetical order: 9 and 3 are kept as -9 and -3, and -9 comes first.
        counts.emplace_back(-count, kind);
    }
    // Up to ten pairs give an empty text, by which EndClashLog knows that there is nothing to put
    // below the title.
    if (all <= few) return {};
    std::ranges::sort(counts);
    std::string lines = "*** " + std::to_string(all) + " in all\n";
    for (const auto& [count, kind] : counts) lines += "***   " + std::to_string(-count) + " " + kind + "\n";
    return lines;
}

bool writePair(const char* begin, int a, int b, int subA, int subB, const char* between = " <-> ") {
    // Pairs are counted only while a file is open, so calls outside a run don't change the totals.
    if (files) count(a, b);
    return files && files.Write(begin + textOf(a, subA) + between + textOf(b, subB) + "\n");
}
// The piece numbers must move with their objects: 9 and 4 with pieces 1 and 2 are written as 4
// with piece 2, then 9 with piece 1. LogClashInside and LogClashOutside bypass this, as their
// order has a meaning.
bool writeOrdered(const char* begin, int a, int b, int subA, int subB) {
    if (a > b) {
        std::swap(a, b);
        std::swap(subA, subB);
    }
    return writePair(begin, a, b, subA, subB);
}

}  // namespace

bool BeginClashLog() {
    // EndClashLog leaves the counts as they are, so they have to be cleared here, or the next run
    // would add to them.
    kinds.clear();
    files.Open("w");
    return files.Write(title + db_get_username() + "): " + now() + "\n");
}

bool EndClashLog(bool isCancelled) {
    // When no file is open, both are opened for appending, so that the closing line doesn't empty
    // an existing log.
    if (!files) files.Open("a");
    const std::string counts = countsOfKinds();
    // The history gets the totals here, at the end of the run's lines; the log gets them below its
    // title once it is closed.
    if (files.history) std::fputs(counts.c_str(), files.history.get());
    const bool isWritten = files.Write((isCancelled ? GetCancelledCheckNote() : "*** Operation finished: ") + now() + "\n\n");
    // The files must be closed before noteBelowTitle loads and saves the log by its path.
    files = {};
    if (!counts.empty()) noteBelowTitle(logOption, counts);
    // Comes last so that the note on the incomplete check stands directly below the title, above
    // the totals.
    if (isCancelled) NoteCancelledCheck(logOption);
    return isWritten;
}

std::string GetCancelledCheckNote() { return std::string("*** ") + diaGetLabelText("albl_Check_is_incomplete") + ' '; }

void NoteCancelledCheck(const char* option) { noteBelowTitle(option, GetCancelledCheckNote() + '\n'); }

bool LogClash(int a, int b, int subA, int subB) { return writeOrdered("Clash -> ", a, b, subA, subB); }
bool LogClashCutThrough(int a, int b, int subA, int subB) { return writeOrdered("Clash: Cut through -> ", a, b, subA, subB); }
bool LogClashExactMatch(int a, int b, int subA, int subB) { return writeOrdered("Clash: Exact match -> ", a, b, subA, subB); }
bool LogClashInside(int inner, int outer, int subInner, int subOuter) {
    return writePair("Clash: Inside -> ", inner, outer, subInner, subOuter, " is inside ");
}
bool LogClashOutside(int bars, int part, int, int) { return writePair("Clash: Outside the concrete -> ", bars, part, 0, 0); }
// Failed solids and notes belong to no pair and are left out of the totals by kind.
bool LogClashFailedSolid(int id, const std::string& reason) {
    return files && files.Write("Clash: Failed solid, " + textOf(id, 0) + ", reason: " + reason + "\n");
}
bool LogClashNote(const std::string& text) { return files && files.Write("*** " + text + "\n"); }

std::string GetLoggedClashes(size_t most) {
    const std::string path = pathOf(logOption);
    const auto log = path.empty() ? std::nullopt : tools::LoadFile(path);
    std::istringstream lines(log.value_or(""));
    std::string text;
    size_t count = 0;
    // Counting goes on after the limit to learn how many are left out: 30 such lines with a limit
    // of 20 give 20 lines and "and 10 more". Failed solids count as well, since their lines begin
    // with "Clash"; lines with "***" don't.
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with("Clash") && ++count <= most) text += line + '\n';
    return count > most ? text + "and " + std::to_string(count - most) + " more\n" : text;
}

int DisplayClashHistory() { return DisplayTextFile(optOptions_c::Get().GetString(historyOption), true); }
int DisplayClashLog() { return DisplayTextFile(optOptions_c::Get().GetString(logOption), false); }
bool IsClashLogDisplayed() {
    constexpr int firstLine = 0;
    std::vector<std::string> lines;
    const diaCurrentDialogScope_c list{"qz_report"};
    // The order of these tests matters: lines[0] is read only after the dialog was found and its
    // first line fetched.
    return list && kit_dad_listitemstostrings("list_list", &firstLine, 1, &lines) == FNK_ERROR_OK && lines[0].starts_with(title);
}

int DisplayTextFile(const std::string& name, bool scrollToEnd) {
    if (name.empty()) return 0;
    std::fflush(nullptr);  // logs that are being written
    const auto inModelFolder = [](const std::string& file) { return tool_create_full_filename(db_get_project_directory_name(), file); };
    const std::string path = name == "Bramix.log"     ? applGetLogFilePath("log")
                             : name == "Analysis.log" ? analysis::Analysis_i::Get()->GetLogPath()
                             : name == "history.log"  ? inModelFolder(db_get_jobname().name + ".db1.log")
                                                      : inModelFolder(name);
    if (!tool_exist_file(path)) return 0;
    int hasViewer = 0;
    // If the mark can't be read or isn't set, or the document doesn't open, the list dialog below
    // takes over. scrollToEnd has an effect only there.
    if (kit_dam_getcheckvalue("DisplayWithExternalViewer", &hasViewer) == FNK_ERROR_OK && hasViewer && tools::OpenDocument(path)) return 1;
    return qzShowReportFileInListDialog(path.c_str(), scrollToEnd);
}
