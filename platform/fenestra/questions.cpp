/*
 * Settles questions, file boxes and choosers, and runs the one progress dialog. Each request goes
 * the same way: first to the queue filled through drive::Answer and its siblings, then to
 * AskObservers, and if neither answers, it is logged and ends as cancelled, or with 1 for a
 * question with a single button. The progress dialog is an ordinary dialog instead: ShowProgress
 * displays it, the job updates it and polls its status, and dad_deleteprogressdialog takes it
 * away. The queue, the file selection parameters and the stop flag live as long as the process.
 */
#include "fenestra/questions.h"

#include <algorithm>
#include <cstring>
#include <deque>

#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/fields.h"
#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/loop.h"
#include "fenestra/inside/notices.h"
#include "fenestra/services.h"
#include "fundora/log.h"
#include "os/printer.h"

namespace fenestra {
namespace {

// The kind decides which fields count: a question uses button, a file or printer uses text, a font
// uses text and numbers, a colour only numbers.
struct Answer_s {  // queued by a test or macro
    enum Kind_e { Question, File, Colour, Font, Printer } kind;
    std::string piece;
    int button = 0;
    std::string text;  // path, face or printer
    // Red, green and blue for a colour; weight and then italic as 0 or 1 for a font.
    int numbers[3] = {};
};
std::deque<Answer_s>& Answers() {
    static std::deque<Answer_s> answers;
    return answers;
}

std::string Translated(const char* text) { return text ? das_getstring(text) : ""; }

// The oldest answer of this kind whose piece occurs in the title or the message wins and leaves
// the queue, so it serves one request. An empty piece fits any request of its kind, so queue it
// behind the more specific ones.
std::optional<Answer_s> TakeAnswer(Answer_s::Kind_e kind, const std::string& title, const std::string& message) {
    // The line break keeps a piece from matching across the end of the title and the start of the
    // message.
    const std::string shown = ShownLabel(title) + '\n' + ShownLabel(message);
    const auto found =
        std::ranges::find_if(Answers(), [&](const Answer_s& a) { return a.kind == kind && shown.find(a.piece) != std::string::npos; });
    if (found == Answers().end()) return {};
    // Copied first, because erase makes the iterator invalid.
    Answer_s answer = *found;
    Answers().erase(found);
    return answer;
}

// Recorded before the operation that raised the question, whoever answers it.
void Record(const char* verb, const std::string& piece, drive::Value_t answer) { NotifyOperation({verb, {piece, std::move(answer)}}); }

void LogUnattended(const char* what, const std::string& title, const std::string& message) {
    logPrintf(1, "%s without a user: %s: %s\n", what, title.c_str(), message.c_str());
}

// The result is a position in question.buttons counted from 1, or 0 for closed. It is never above
// the number of buttons, and dad_displayquestiondialog relies on that when it uses it as an index.
int Ask(const Question_s& question) {
    const int count = static_cast<int>(question.buttons.size());
    int answer;
    if (const auto queued = TakeAnswer(Answer_s::Question, question.title, question.message)) {
        answer = queued->button;
    } else if (const auto given = AskObservers(question)) {
        answer = *given;
    } else {
        // Returns without Record, so an answer that nobody gave does not appear among the recorded
        // operations.
        answer = count == 1 ? 1 : 0;
        LogUnattended("Question", question.title, question.message);
        return answer;
    }
    // A number without a button counts as closed: with two buttons, 3 becomes 0.
    if (answer < 0 || answer > count) answer = 0;
    Record("answer", ShownLabel(question.message), static_cast<int64_t>(answer));
    return answer;
}

// An empty path means cancelled. A queued empty path therefore plays a user who cancels: it is
// neither logged as unattended nor recorded.
std::string AskFile(const FileRequest_s& request) {
    std::string path;
    // The start folder stands in for the message, so a piece can match the title or the folder.
    if (const auto queued = TakeAnswer(Answer_s::File, request.title, request.folder))
        path = queued->text;
    else if (const auto given = AskObservers(request))
        path = *given;
    else
        LogUnattended(request.kind == FileRequest_s::File ? "File selection" : "Folder selection", request.title, request.folder);
    if (!path.empty()) Record("file", ShownLabel(request.title), path);
    return path;
}

// Set once and used by every later file selection box until the next call replaces all three; the
// directory browser ignores them.
struct FileParameters_s {
    std::string folder, filter, extension;
};
FileParameters_s& FileParameters() {
    static FileParameters_s parameters;
    return parameters;
}

// --- The progress dialog: a dialog like any other, so that its button can be pressed -------------

constexpr const char* progressName = "progress_dialog";
// Raised by StopProgress and lowered only when ShowProgress starts the next dialog, so it outlives
// the dialog it belongs to.
bool isProgressStopped = false;

// Null both when no progress dialog is shown and when it has no such part, so callers need a
// single check.
Object_s* ProgressPart(const std::string& name) {
    Object_s* dialog = FindDialog(progressName);
    return dialog ? SearchObject(*dialog, {}, name) : nullptr;
}

void ShowText(const std::string& name, const std::string& text) {
    if (Object_s* label = ProgressPart(name); label && label->Is("textlabel")) StoreValue(*label, text);
}

intptr_t StopProgress(const da_args_t&) {  // the one who shows it deletes it, when all is taken back
    // Nothing is interrupted here; the job learns of it the next time it calls
    // dad_getprogressdialogstatus.
    isProgressStopped = true;
    ShowText("progress_message", Translated("albl_Cancelling"));
    // Greyed, so that it is not pressed again while the job winds up.
    if (Object_s* cancel = ProgressPart("progress_cancel")) SetSwitch(*cancel, "SENSITIVE", false);
    return 1;
}

// A definition already under the root is kept with its own layout, and the default one is built
// only when there is none. The class and callback of the button are set in both cases, or the
// button of an existing definition would not stop the job.
void DescribeProgress() {
    Object_s* definition = SearchRoot("dialog", progressName);
    if (!definition) {
        definition = &AddObject(Root(), "dialog", progressName);
        AddObject(*definition, "textlabel", "progress_message");
        for (const char* line : {"progress_text_1", "progress_text_2"}) AddObject(*definition, "textlabel", line);
        // The numbers in the names must run from 1 without a gap: ShowProgress stops at the first
        // missing bar, and dad_setprogresspos builds the name from its number.
        for (const char* bar : {"progress_bar_1", "progress_bar_2"}) AddObject(*definition, "scale", bar);
        SetAttribute(AddObject(*definition, "pushbutton", "progress_cancel"), "LABEL", "albl__Cancel");
    }
    if (Object_s* button = SearchObject(*definition, "pushbutton", "progress_cancel")) {
        SetAttribute(*button, "CLASS", "CANCEL");
        SetAttribute(*button, "PCALLBACK", StopProgress);
    }
}

fnk_error ShowProgress(const char* title, const std::string& message, const std::string& option, const std::string& text, int bars) {
    if (FindDialog(progressName)) return FNK_ERROR_REFUSED;  // one at a time
    const DialogScope current(nullptr);                      // the work that is shown goes on with its own dialog
    DescribeProgress();
    // Lowered before the display, or a stop of the previous job would end this one at its first
    // poll.
    isProgressStopped = false;
    if (dad_displaydialog(progressName, progressName, nullptr) != FNK_ERROR_OK) return FNK_ERROR_REFUSED;
    SetAttribute(*FindFrame(progressName), "TITLE", Translated(title));
    ShowText("progress_message", message);
    ShowText("progress_text_1", text);
    // With bars = 1 the first bar is shown and the second hidden; 0 hides them all.
    for (int i = 1; Object_s* bar = ProgressPart("progress_bar_" + std::to_string(i)); ++i) SetSwitch(*bar, "VISIBLE", i <= bars);
    if (Object_s* cancel = ProgressPart("progress_cancel")) {
        // The option has three readings: this word hides the button, an empty text keeps the label
        // of the definition, and anything else becomes the label.
        const bool isHidden = option == "cancel_button_hidden";
        SetSwitch(*cancel, "VISIBLE", !isHidden);
        if (!isHidden && !option.empty()) SetAttribute(*cancel, "LABEL", option);
    }
    PumpObservers(0);
    return FNK_ERROR_OK;
}

}  // namespace

namespace drive {

// Counts only the buttons that the question has. With the texts "Yes", "" and "No", the last is 2
// here, though dad_displayquestiondialog returns 3 for it.
void Answer(std::string_view piece, int button) { Answers().push_back({Answer_s::Question, std::string(piece), button, {}}); }
// Serves the file box and the directory browser alike.
void AnswerFile(std::string_view piece, std::string path) { Answers().push_back({Answer_s::File, std::string(piece), 0, std::move(path)}); }

void AnswerColour(std::string_view piece, int red, int green, int blue) {
    Answers().push_back({Answer_s::Colour, std::string(piece), 0, {}, {red, green, blue}});
}

void AnswerFont(std::string_view piece, std::string face, int weight, bool italic) {
    Answers().push_back({Answer_s::Font, std::string(piece), 0, std::move(face), {weight, italic}});
}

void AnswerPrinter(std::string_view piece, std::string printer) {
    Answers().push_back({Answer_s::Printer, std::string(piece), 0, std::move(printer)});
}

// Empties the queue as well, so that leftovers do not answer the questions of the next script; a
// second call gives 0.
int UnusedAnswers() {
    const int count = static_cast<int>(Answers().size());
    Answers().clear();
    return count;
}

}  // namespace drive
}  // namespace fenestra

using namespace fenestra;

int dad_displayquestiondialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button1,
                              const char* button2, const char* button3, const char* button4, const char* button5, const char* button6) {
    Question_s question{Translated(title), frame ? frame : "", bitmap ? bitmap : "", Translated(message), {}, {}};
    std::vector<int> numbers{0};  // an empty text is no button either, but those behind it keep their numbers
    for (int number = 0; const char* button : {button1, button2, button3, button4, button5, button6}) {
        // A null text takes no number, an empty one does: after "Yes" and a null, "No" returns 2,
        // after "Yes" and an empty text it returns 3.
        number += button != nullptr;
        if (button && *button) {
            question.buttons.push_back(Translated(button));
            numbers.push_back(number);
        }
    }
    // Entry 0 stands for closed and each button added one more, so every result of Ask has its
    // entry.
    return numbers[Ask(question)];
}

// Unlike the call with six texts, this returns the position among the buttons without translating
// it back: null entries are skipped and not counted, and an empty text is still a button.
int dad_displayquestiondialog_ex(const char* title, const char* frame, const char* bitmap, const char* message, const char* const* buttons,
                                 int count, const char* check, int* checked) {
    Question_s question{Translated(title), frame ? frame : "", bitmap ? bitmap : "", Translated(message), {}, Translated(check)};
    for (int i = 0; buttons && i < count; ++i)
        if (buttons[i]) question.buttons.push_back(Translated(buttons[i]));
    // The question works on a bool while the caller holds an int, so the state is copied in and
    // out, even when the question is closed without an answer.
    bool isChecked = checked && *checked;
    if (checked) question.checked = &isChecked;
    const int answer = Ask(question);
    if (checked) *checked = isChecked;
    return answer;
}

int dad_displayconfirmdialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button) {
    // The default text guarantees one button, so the question returns 1 when nobody is there. An
    // empty text leaves no button, and the result is then 0.
    return dad_displayquestiondialog(title, frame, bitmap, message, button ? button : "albl__OK", nullptr, nullptr, nullptr, nullptr,
                                     nullptr);
}

fnk_error dad_setfileselectionparameters(const char* folder, const char* filter, const char* extension) {
    FileParameters() = {folder ? folder : "", filter ? filter : "", extension ? extension : ""};
    return FNK_ERROR_OK;
}

fnk_error dad_displayfileselectionbox(const char* title, int (*selected)(const char* path)) {
    const auto& [folder, filter, extension] = FileParameters();
    const std::string path = AskFile({FileRequest_s::File, Translated(title), folder, filter, extension});
    if (path.empty()) return FNK_ERROR_REFUSED;
    // The path lives only until this function returns, so the handler must copy what it wants to
    // keep.
    if (selected) selected(path.c_str());
    return FNK_ERROR_OK;
}

int dad_directorybrowser(const char* title, const char* start, char* folder, int size) {
    if (!folder || size < 1) return 0;
    const std::string chosen = AskFile({FileRequest_s::Folder, Translated(title), start ? start : "", {}, {}});
    // The size includes the closing zero: a path of 9 characters needs 10. A longer one is
    // reported like a cancelled choice.
    const bool fits = !chosen.empty() && chosen.size() < static_cast<size_t>(size);
    std::strcpy(folder, fits ? chosen.c_str() : "");  // half a path would be another folder
    return fits;
}

int dad_choosecolour(int* red, int* green, int* blue, uint32_t custom[16], int) {
    if (!red || !green || !blue) return 0;
    // The choice is made on a copy, so the caller's values stay untouched on cancel. Whatever
    // comes back is clamped at the end: a queued 300 is returned as 255.
    ChooserRequest_s request;
    request.red = *red;
    request.green = *green;
    request.blue = *blue;
    request.custom = custom;
    if (const auto queued = TakeAnswer(Answer_s::Colour, "Colour", "")) {
        request.red = queued->numbers[0];
        request.green = queued->numbers[1];
        request.blue = queued->numbers[2];
    } else if (!AskObservers(request)) {
        LogUnattended("Colour chooser", "", "");
        return 0;
    }
    *red = std::clamp(request.red, 0, 255);
    *green = std::clamp(request.green, 0, 255);
    *blue = std::clamp(request.blue, 0, 255);
    return 1;
}

int dad_choosefont(const char* owner, std::string* face, int* weight, int* italic, int points) {
    if (!face || !weight || !italic) return 0;
    ChooserRequest_s request;
    request.kind = ChooserRequest_s::Font;
    request.owner = owner ? owner : "";
    request.face = *face;
    request.weight = *weight;
    request.italic = *italic;
    request.points = points;
    // A piece can match the owner or the face that is set at present.
    if (const auto queued = TakeAnswer(Answer_s::Font, request.owner, *face)) {
        request.face = queued->text;
        request.weight = queued->numbers[0];
        request.italic = queued->numbers[1];
    } else if (!AskObservers(request)) {
        LogUnattended("Font chooser", request.owner, *face);
        return 0;
    }
    *face = request.face;
    *weight = request.weight;
    *italic = request.italic;
    return 1;
}

int dad_chooseprinter(const char* owner, std::string* printer, std::string* settings) {
    if (!printer || !settings) return 0;
    ChooserRequest_s request;
    request.kind = ChooserRequest_s::Printer;
    request.owner = owner ? owner : "";
    request.printer = *printer;
    request.settings = *settings;
    if (const auto queued = TakeAnswer(Answer_s::Printer, request.owner, *printer)) {
        request.printer = queued->text;
        // The settings passed in belong to the former printer; emptied, they are fetched anew for
        // the queued one below.
        request.settings.clear();
    } else if (!AskObservers(request)) {
        LogUnattended("Printer chooser", request.owner, *printer);
        return 0;
    }
    if (request.settings.empty()) {  // those that the printer reports
        const auto own = os::GetSettings(request.printer);
        // Fails before either output is written, so printer and settings never come from different
        // choices.
        if (!own) return 0;
        request.settings = own->ToText();
    }
    *printer = request.printer;
    *settings = request.settings;
    return 1;
}

fnk_error dad_displayprogressdialog(const char* message, const char*, const char* title, const char* option, const char* progresstext,
                                    int bars) {
    return ShowProgress(title, Translated(message), Translated(option), Translated(progresstext), bars);
}

fnk_error dad_displayprogressmarquee(const char* title, const char*, const char* text) {
    // Neither a bar nor a cancel button is visible, only the title and the text.
    return ShowProgress(title, Translated(text), "cancel_button_hidden", {}, 0);
}

fnk_error dad_deleteprogressdialog() { return FindDialog(progressName) ? DeleteFrame(progressName) : FNK_ERROR_REFUSED; }

fnk_error dad_setprogresstext(int line, const char* text) {
    const std::string name = "progress_text_" + std::to_string(line);
    if (!text || !ProgressPart(name)) return FNK_ERROR_REFUSED;
    ShowText(name, Translated(text));
    return FNK_ERROR_OK;
}

fnk_error dad_setprogresspos(int number, int percent) {
    Object_s* bar = ProgressPart("progress_bar_" + std::to_string(number));
    if (!bar) return FNK_ERROR_REFUSED;
    if (!bar->Switch("VISIBLE", true)) {  // who tells how far he is has a bar
        SetSwitch(*bar, "VISIBLE", true);
        NotifyValue(bar->id);
    }
    const FieldValue_t value = std::clamp(percent, 0, 100);
    // A job may report the same percentage many times; only a change reaches the observers.
    if (ValueOf(*bar).value == value) return FNK_ERROR_OK;
    StoreValue(*bar, value);
    PumpObservers(0);  // the job may never ask for the status
    return FNK_ERROR_OK;
}

int dad_getprogressdialogstatus() {
    if (!FindDialog(progressName)) return 0;
    // Serving the input can run StopProgress, so the old state is kept to notice a press that
    // happens during this very call.
    const bool wasStopped = isProgressStopped;
    ServeWaitingInput();
    if (isProgressStopped && !wasStopped) PumpObservers(0);  // it shows that it was pressed, however long the way back is
    return isProgressStopped;
}
