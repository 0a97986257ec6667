/*
 * Runs a script line by line and tells what came of each. vgRunScriptLine splits the text into
 * words, waits for a macro or clash check that still runs, and gives the verb to runHeard, which
 * listens during the work, compares the problems with what was expected, and prints the rest. A
 * problem is a text; an empty one means success. Static variables carry over from line to line the
 * expected pieces, a macro's complaints, the place in the log and the flags of the control verbs.
 * Lines must come from the user thread.
 */
#include "shell/startup/appl_script.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <utility>

#include "base/kit/fenestra_interface.h"
#include "base/messages/status_message.h"
#include "base/model_library.h"
#include "base/process/guest_folder.h"
#include "base/tools/dstring.h"
#include "clashcheck/clash_run.h"
#include "drawings/production/drawing_list_dialog.h"
#include "fenestra/drive.h"
#include "fenestra/refusals.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "openapi/model/changes_in_turn.h"
#include "os/environment.h"
#include "os/process.h"
#include "os/text.h"
#include "plana/drawings.h"
#include "scriva/host.h"
#include "scriva/macro.h"
#include "shell/lifecycle/open_questions.h"
#include "shell/script/listener.h"
#include "shell/script/verbs.h"
#include "shell/settings/appl_log.h"
#include "shell/startup/appl_exit.h"
#include "shell/startup/appl_startup.h"
#include "view/libio/autosave.h"

using namespace fenestra;

namespace {

bool isEnding = false, isLogShown = false, mayLeaveWorkUnsaved = false;
std::vector<std::string> expected;  // pieces of what the next line is to complain of

// --- Work that goes on beside the script: the next line finds it done

const char* nameWorkBeside() {
    // A macro in the middle of a step isn't counted, so a line run from within that step isn't
    // kept waiting for it.
    if (MacroIsRunning() && !MacroIsInStep()) return "the macro";
    return expClashCheckIsRunning() ? "the clash check" : nullptr;
}

// Ten minutes in milliseconds; the help of "wait" names the same time and has to follow a change.
constexpr int patience = 600'000;

void serveEvents(int milliseconds) {  // at most until that work has ended
    // steady_clock doesn't jump when the system time is set. Events are served in slices of 10 ms,
    // so that the end of the work is noticed soon.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    while (nameWorkBeside() && std::chrono::steady_clock::now() < end) das_processevents(10);
}

applProblem_t awaitWorkBeside() {
    serveEvents(patience);
    return nameWorkBeside() ? "it still runs; \"wait 3600000\" before this line gives it an hour more" : "";
}

// --- Verbs about the script itself

applProblem_t withNumber(const applScriptLine_s& line, void (*use)(int)) {
    // A missing number stands for 0, as in a bare "exit".
    const std::optional<int> number = line.words.size() < 2 ? 0 : tools::ReadInteger(line.words[1]);
    if (number) {
        use(*number);
        return "";
    }
    return applInQuotes(line.words[1]) + " is no number";
}

applProblem_t say(applScriptLine_s& line) {
    // Taken from the raw text behind the three letters of the verb, so quotes and blanks inside
    // are printed as written.
    line.shown = std::string(tools::Trimmed(line.text.substr(3))) + '\n';
    return "";
}

applProblem_t showLog(applScriptLine_s& line) {
    isLogShown = line.Word(1) != "off";
    return "";
}

applProblem_t expect(applScriptLine_s& line) {
    // Several such lines add up, and the next line that does work must bring all of them.
    expected.push_back(line.words[1]);
    return "";
}

applProblem_t discard(applScriptLine_s&) {
    mayLeaveWorkUnsaved = true;
    return "";
}

applProblem_t waitAWhile(applScriptLine_s& line) {
    return withNumber(line, [](int milliseconds) { nameWorkBeside() ? serveEvents(milliseconds) : void(das_processevents(milliseconds)); });
}

applProblem_t exitNow(applScriptLine_s& line) {
    return withNumber(line, [](int code) {
        vgApplicationExit(code);
        // Later lines are then passed over as done, and vgEndScript looks for nothing more.
        isEnding = true;
    });
}

// --- A line, and what came of it

// In 12'-6" the last sign is an inch mark: no word is quoted from its middle on.
std::string withInchMarks(std::string_view line) {
    std::string text;
    bool isQuoted = false;
    for (const char c : line) {
        const char before = text.empty() ? ' ' : text.back();
        // After the 6 of 12'-6" no quotation is open, so the sign gets a backslash and stays in
        // the word. In "W12" one is open after the 2, and the sign closes it. A sign that already
        // has its backslash is left alone.
        if (c == '"' && !isQuoted && before >= '0' && before <= '9')
            text += '\\';
        else if (c == '"' && before != '\\')
            isQuoted = !isQuoted;
        text += c;
    }
    return text;
}

std::string_view withoutMark(std::string_view line) {  // editors and spreadsheets begin their files with it
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    if (line.starts_with(byteOrderMark)) line.remove_prefix(byteOrderMark.size());
    return tools::Trimmed(line);
}

std::vector<std::string> wordsOf(std::string_view line) {
    if (line.starts_with('#')) return {};
    std::vector<std::string> words = os::SplitCommandLine(withInchMarks(line));
    // Only the tilde is replaced: ~/a.txt becomes the value of HOME followed by /a.txt.
    for (std::string& word : words)
        if (word.starts_with("~/")) word.replace(0, 1, os::GetEnv("HOME"));
    // The number is the place of the verb's last word. keyin 12'-6 1/2" arrives as three words;
    // the third is joined to the second with a blank, and two are left. Several blanks in a row
    // shrink to one.
    constexpr std::pair<std::string_view, size_t> values[] = {{"keyin", 1}, {"set", 3}, {"cell", 5}};
    for (const auto& [verb, place] : values)  // their last word may have blanks without quotes: 12'-6 1/2"
        if (!words.empty() && words[0] == verb)
            for (; words.size() > place + 1; words.erase(words.begin() + static_cast<long>(place) + 1))
                words[place] += ' ' + words[place + 1];
    return words;
}

// Such lines only prepare the next one: they neither wait for work nor use up what is expected. No
// words at all count, too, and that test must stay first, for words[0] needs a word. The names are
// those of applAnswerVerbs; a verb added there belongs here as well.
bool isPreparation(const std::vector<std::string>& words) {
    return words.empty() || words[0] == "answer" || words[0] == "file" || words[0] == "colour" || words[0] == "font" ||
           words[0] == "expect";
}

class NewLogLines_c {
public:
    // A log that hasn't grown or can't be opened gives "" and leaves begin where it was, so the
    // text can still come with a later call.
    std::string Take() {
        const int64_t end = applGetLogSize("log");
        const ToolFilePtr file = end > begin ? tool_open(applGetLogFilePath("log"), "r") : nullptr;
        if (!file) return {};
        std::string lines(end - begin, '\0');
        tool_fseek(file.get(), std::exchange(begin, end));
        // Cut to what was really read; else zero bytes would follow it.
        lines.resize(tool_fread(lines.data(), lines.size(), file.get()));
        return lines;
    }

private:
    // The object is made in the first runHeard, so what was logged before that stays out.
    int64_t begin = applGetLogSize("log");
};

// What the work has told at the bottom of the window, but for errors and warnings, which are heard anyway.
std::string statusSince(int messagesBefore, const std::string& notes, const std::vector<applProblem_t>& problems) {
    const char* const text = diaMessageCount() == messagesBefore ? nullptr : daf_getstatusbartext("main_frame", "status_text_1");
    const auto tellsIt = [text](const std::string& heard) { return heard.find(text) != heard.npos; };
    // The test for null has to come first, since tellsIt searches for text.
    return !text || !*text || tellsIt(notes) || std::ranges::any_of(problems, tellsIt) ? "" : "Status bar: " + std::string(text) + '\n';
}

// Takes what was expected out of the problems, and answers the pieces that did not come.
std::vector<std::string> takeExpected(std::vector<applProblem_t>& problems, const std::string& notes) {
    // The copy lets one problem serve several pieces: "no such file" is erased by the piece "file"
    // and still found for "no such". A note fulfils a piece, too, but is kept.
    const std::vector<applProblem_t> all = problems;
    std::vector<std::string> missing;
    for (const std::string& piece : std::exchange(expected, {})) {
        const auto hasPiece = [&](const applProblem_t& problem) { return problem.find(piece) != problem.npos; };
        if (std::ranges::none_of(all, hasPiece) && notes.find(piece) == notes.npos) missing.push_back(piece);
        std::erase_if(problems, hasPiece);
    }
    return missing;
}

// What the steps of a macro complain of is told when it has ended, and only as a note where it says that it has dealt with that.
void awaitEndOfMacro(int settledBefore, std::string& notes, std::vector<applProblem_t>& problems) {
    // Complaints wait here while the macro runs, so the lines given meanwhile don't fail by them.
    // The first line heard after its end tells them, ahead of its own and without repeats.
    static std::vector<applProblem_t> ofMacro;
    std::erase_if(problems, [](const applProblem_t& problem) { return std::ranges::count(ofMacro, problem) > 0; });
    problems.insert(problems.begin(), ofMacro.begin(), ofMacro.end());
    ofMacro.clear();
    if (MacroIsRunning()) {
        ofMacro.swap(problems);
    } else if (MacroCountSettled() != settledBefore) {
        for (const applProblem_t& problem : problems) notes += problem + '\n';
        problems.clear();
    }
}

// These must get through while work goes on: they prepare, bound the wait, end the program, or
// stop the very macro that others would wait for.
bool mayRunBeside(const std::vector<std::string>& words) {
    return isPreparation(words) || words[0] == "wait" || words[0] == "exit" || words == std::vector<std::string>{"push", "Macros", "stop"};
}

bool runHeard(applScriptLine_s& line, const std::function<applProblem_t()>& work, vgScriptPrint_t print) {
    static const drive::Hurry hurry;
    static NewLogLines_c log;
    const applGuestFolder_c folder;
    const int messagesBefore = diaMessageCount(), settledBefore = MacroCountSettled();
    // No words mean a step of the host here, for which isPreparation alone would answer yes.
    const bool prepares = !line.words.empty() && isPreparation(line.words);
    applScriptListener_c listener;
    const applProblem_t own = work();
    if (!prepares) das_processevents(0);

    auto [notes, problems, unanswered] = listener.Take();
    for (const applProblem_t& question : unanswered)  // a macro may have asked the same in each of its steps
        if (!std::ranges::count(problems, question)) problems.push_back(question);
    awaitEndOfMacro(settledBefore, notes, problems);
    // Added after the macro's complaints were put aside, so the verb's own failure is told with
    // this line even while a macro runs.
    if (!own.empty()) problems.push_back(own);
    if (line.words.empty())  // a step of the host: what has not come with it may be meant for the line after it
        expected = takeExpected(problems, notes);
    else if (!prepares)
        for (const std::string& piece : takeExpected(problems, notes))
            problems.push_back("no error or warning came with " + applInQuotes(piece));
    if (const applProblem_t question = problems.empty() ? "" : drive::QuestionBefore({}); !question.empty() && question != own)
        problems.push_back(question);

    const std::string logged = log.Take();
    std::string shown = line.shown + (isLogShown ? logged + statusSince(messagesBefore, notes, problems) : "") + notes;
    if (!problems.empty()) shown += "Could not be done: " + std::string(line.text) + '\n';
    for (applProblem_t& problem : problems) {
        StdStringReplaceAll(problem, "\n", "\n  ");
        shown += "  " + problem + '\n';
    }
    // Without a printer only failures are told, and they go to the log.
    if (print && !shown.empty()) print(shown.c_str());
    if (!print && !problems.empty()) logText(1, "Warning: vgRunScriptLine: " + shown);
    return problems.empty();
}

// What a clash check finds belongs to the line that began it, whether it runs at once or, with reference models, beside the script.
applProblem_t runVerb(applScriptLine_s& line) {
    if (!os::IsUtf8(line.text)) return "this isn't UTF-8, in which scripts are saved";
    if (line.Word(1) == drawingListDialog) gr_drawing_list_finish_checking();
    // Only a check that this line begins is awaited below; one that was already running isn't its
    // concern.
    const bool wasChecking = expClashCheckIsRunning();
    const applProblem_t problem = applRunScriptVerb(line);
    if (!wasChecking && expClashCheckIsRunning()) serveEvents(patience);
    return problem;
}

bool endWorkBeside(vgScriptPrint_t print) {
    const char* const work = nameWorkBeside();
    // It has no words, so runHeard takes it for a step of the host, and expected pieces that don't
    // come stay for the line that is waiting.
    applScriptLine_s line{work ? work : "", {}, {}};
    return !work || runHeard(line, awaitWorkBeside, print);
}

}  // namespace

const applScriptVerbs_t applAnswerVerbs{
    {"answer", "PIECE NUMBER",
     "the button for a question to come, by a piece of its title or text: answer Exit 1\n"
     "At the head of a script also for the model that the command line names",
     applRunKitOperation},
    {"file", "PIECE PATH", "the same for a box that asks for a file or folder", applRunKitOperation},
    {"colour", "R G B", "the same for a colour chooser, 0 to 255 each", applRunKitOperation},
    {"font", "FACE", "the same for a font chooser", applRunKitOperation},
    {"expect", "PIECE", "the next line must bring an error or warning with this text, and is done then", expect},
};

// Of these only wait and exit may run beside other work; the rest let it end first. Unlike the
// answer verbs, they all use up what was expected.
const applScriptVerbs_t applControlVerbs{
    {"say", "[TEXT]", "prints it", say},
    {"log", "[on|off]", "from now on with what the session log gets and the status bar tells", showLog},
    {"wait", "[MILLISECONDS]",
     "for work that goes on by itself; while a macro or a clash check runs, at most until it has ended.\n"
     "Other lines await its end, too, up to ten minutes",
     waitAWhile},
    {"discard", "", "the script may end with work that is not saved", discard},
    {"exit", "[CODE]", "ends the program at once, without saving", exitNow},
};

// Makes the same wait as vgRunScriptLine does before a line, without running the line. Null counts
// as a blank line and needs no wait.
int vgAwaitScriptWork(const char* line, vgScriptPrint_t print) {
    return isEnding || mayRunBeside(wordsOf(withoutMark(line ? line : ""))) || endWorkBeside(print);
}

int vgRunScriptLine(const char* text, vgScriptPrint_t print) {
    const char* const flaw = !text                           ? "there is no line"
                             : !scriva::host::IsUserThread() ? "refused, for it came from another thread"
                                                             : nullptr;
    if (flaw) {
        logPrintf(1, "Warning: vgRunScriptLine: %s\n", flaw);
        return 0;
    }
    applScriptLine_s line{withoutMark(text), {}, {}};
    line.words = wordsOf(line.text);
    // Blank lines and comments don't reach runHeard, so expected pieces outlast them.
    if (line.words.empty() || isEnding) return 1;
    // When the work doesn't end in time or brings a problem, the line itself isn't run.
    if (!mayRunBeside(line.words) && !endWorkBeside(print)) return 0;
    dotBuildWaitingConnections("");
    diaNextDeedBegins();
    return runHeard(
        line, [&line] { return runVerb(line); }, print);
}

int vgRunScriptStep(const char* name, void (*step)(), vgScriptPrint_t print) {
    applScriptLine_s line{name, {}, {}};
    return runHeard(
        line,
        [&] {
            step();
            return "";
        },
        print);
}

int vgEndScript(vgScriptPrint_t print) {
    const auto lookForWhatIsLeft = []() -> applProblem_t {
        if (const applProblem_t question = drive::QuestionBefore({}); !question.empty()) return question;
        io_finish_autosave();
        if (!models().IsModelOpen()) return "";
        if (mayLeaveWorkUnsaved) {
            io_clear_autosaved_flag();  // that of an import goes, too
            cmdForgetAutosaveOfLostWork();
            return "";
        }
        // One problem is told at a time, and the model comes before the drawing.
        if (models().HasUnsavedChanges())
            return "the model has changes that are not saved: \"action acmd_save_model\" keeps them, \"discard\" gives them up";
        if (drawings::Drawings_i::Get()->HasUnsavedChanges())
            return "the open drawing has changes that are not saved: \"action SaveDrawing\" keeps them, \"discard\" gives them up";
        return "";
    };
    // With "exit" as its word this is neither a step of the host nor a preparation, so pieces that
    // are still expected are now told as missing.
    applScriptLine_s line{"the end of the script", {"exit"}, {}};
    return isEnding || (endWorkBeside(print) && runHeard(line, lookForWhatIsLeft, print));
}

// True for blank lines, comments and null as well.
int vgIsScriptPreparation(const char* line) { return isPreparation(wordsOf(withoutMark(line ? line : ""))); }

// print must not be null here, though the functions above allow it.
void vgPrintScriptHelp(vgScriptPrint_t print) { print(applDescribeScriptVerbs().c_str()); }

int vgMainLoop() {
    const int code = das_mainloop();
    applExitFunction();  // here everything still lives that the exit list of the process would find half destroyed
    return code;
}
