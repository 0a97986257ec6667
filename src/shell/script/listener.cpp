#include "shell/script/listener.h"

#include <algorithm>
#include <utility>

#include "base/messages/error_listener.h"
#include "fenestra/overview.h"
#include "fenestra/refusals.h"
#include "shell/script/verbs.h"

using namespace fenestra;

namespace {
int others = 0;
}

applSpeaksToOthers_c::applSpeaksToOthers_c() { ++others; }
applSpeaksToOthers_c::~applSpeaksToOthers_c() { --others; }

applScriptListener_c::applScriptListener_c()
    : errorListenerBefore(msgSetErrorListener([this](const std::string& text) { Complain(text); })),
      warningListenerBefore(msgSetWarningListener([this](const std::string& text) { heard.notes += "Warning: " + text + '\n'; })) {
    Attach(this);
}

applScriptListener_c::~applScriptListener_c() {
    Detach(this);
    msgSetErrorListener(std::move(errorListenerBefore));
    msgSetWarningListener(std::move(warningListenerBefore));
}

applScriptListener_c::Heard_s applScriptListener_c::Take() {
    for (const std::string& frame : std::exchange(unread, {})) Read(frame);
    asked.clear();
    return std::exchange(heard, {});
}

void applScriptListener_c::OnFrame(FrameEvent_e event, const char* frame) {
    const bool comesUp = event == FrameEvent_e::Shown || event == FrameEvent_e::Raised;
    if (!comesUp && event != FrameEvent_e::Hidden) return;
    if (std::erase(unread, frame)) Read(frame);  // before it goes, or gets its next text
    if (comesUp && !others) unread.push_back(frame);
}

std::optional<int> applScriptListener_c::OnQuestion(const Question_s& question) {
    if (question.buttons.size() > 1) {
        std::string text = "the program asks " + applInQuotes(question.message) + "; a line before this one must answer it:";
        for (size_t i = 0; i < question.buttons.size(); ++i)
            text += "\n  answer " + applInQuotes(question.title) + ' ' + std::to_string(i + 1) + "   for " + question.buttons[i];
        AddUnanswered(question.message, text);
    } else if (question.bitmap == "warning" && question.check.empty()) {  // what the user may switch off is advice
        Complain(question.message);
    } else {
        heard.notes += question.title + ": " + question.message + '\n';
    }
    return std::nullopt;
}

std::optional<std::string> applScriptListener_c::OnFile(const FileRequest_s& request) {
    AddUnanswered(request.title,
                  "the program asks for a path; a line before this one must give it:\n  file " + applInQuotes(request.title) + " PATH");
    return std::nullopt;
}

void applScriptListener_c::OnOperation(const drive::Operation_s& operation) {
    if ((operation.verb != "answer" && operation.verb != "file") || operation.arguments.empty()) return;
    const auto* const piece = std::get_if<std::string>(&operation.arguments[0]);
    const auto answered = piece ? std::ranges::find(asked, *piece) : asked.end();  // another observer has
    if (answered == asked.end()) return;
    heard.unanswered.erase(heard.unanswered.begin() + (answered - asked.begin()));
    asked.erase(answered);
}

void applScriptListener_c::AddUnanswered(std::string piece, const std::string& text) {
    std::erase(piece, '&');  // it is answered as it is shown
    asked.push_back(std::move(piece));
    heard.unanswered.push_back(text);
}

void applScriptListener_c::Read(const std::string& frame) {
    const auto notice = drive::NoticeIn(frame);
    if (notice && notice->isWarning)
        Complain(notice->text);
    else if (notice)
        heard.notes += notice->title + ": " + notice->text + '\n';
    else if (const auto question = drive::QuestionIn(frame))
        heard.notes += question->title + ": " + drive::WithItsAnswers(*question) + '\n';
}

void applScriptListener_c::Complain(const std::string& text) {
    for (std::string& known : heard.complaints) {
        if (known.ends_with(text)) return;
        if (text.ends_with(known)) {  // a macro tells its line, too
            known = text;
            return;
        }
    }
    heard.complaints.push_back(text);
}
