#include "testing/outside_call.h"

#include <utility>

#include "base/messages/error_listener.h"
#include "fenestra/drive.h"
#include "fenestra/overview.h"

using namespace fenestra;

qztOutsideCall_c::qztOutsideCall_c(const char* name)
    : call(name), errorListenerBefore(msgSetErrorListener([this](const std::string& text) { Add(text); })) {
    AttachFirst(this);
}

qztOutsideCall_c::~qztOutsideCall_c() {
    Told();
    Detach(this);
    msgSetErrorListener(std::move(errorListenerBefore));
}

std::string qztOutsideCall_c::Told() {
    for (const std::string& frame : std::exchange(shown, {})) {
        const auto notice = drive::NoticeIn(frame);
        const auto question = drive::QuestionIn(frame);
        if (!notice && !question) continue;
        Add(notice ? notice->text : question->text);
        drive::CloseFrame(frame);
    }
    return told;
}

std::string qztOutsideCall_c::WhyNot() {
    const std::string text = Told();
    dotRefuse(text.empty() ? "it names no such object or file, or can't be done with it" : text);
    call.TellRefusal([] { return std::string(); });
    return dotLastRefusal();
}

void qztOutsideCall_c::OnFrame(FrameEvent_e event, const char* frame) {
    if (event == FrameEvent_e::Shown) shown.emplace_back(frame);
}

std::optional<int> qztOutsideCall_c::OnQuestion(const Question_s& question) {
    Add(question.message);
    return question.buttons.size() == 1 ? 1 : 0;
}

std::optional<std::string> qztOutsideCall_c::OnFile(const FileRequest_s& request) {
    Add(request.title);
    return "";
}

void qztOutsideCall_c::Add(const std::string& text) {
    if (!text.empty() && told.find(text) == told.npos) told += (told.empty() ? "" : "\n") + text;
}
