#include "shell/script/macro_witness.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "base/messages/error_listener.h"
#include "dialogs/views/expand_questions.h"
#include "fenestra/observer.h"
#include "fenestra/overview.h"

using namespace fenestra;

namespace {

class Witness_c : Observer_i {
public:
    Witness_c() : listenerBefore(msgSetErrorListener([this](const std::string& text) { Complain(text); })) { AttachFirst(this); }
    ~Witness_c() override {
        Detach(this);
        msgSetErrorListener(std::move(listenerBefore));
    }
    Witness_c(const Witness_c&) = delete;
    Witness_c& operator=(const Witness_c&) = delete;

    std::vector<std::string> Take() {
        for (const std::string& frame : std::exchange(unread, {})) Read(frame);
        Complain(std::exchange(asked, ""));
        return std::exchange(complaints, {});
    }

private:
    void OnFrame(FrameEvent_e event, const char* frame) override {
        const bool comesUp = event == FrameEvent_e::Shown || event == FrameEvent_e::Raised;
        if (!comesUp && event != FrameEvent_e::Hidden) return;
        if (std::erase(unread, frame)) Read(frame);
        if (comesUp) unread.emplace_back(frame);  // its text is written after that
    }
    std::optional<int> OnQuestion(const Question_s& question) override {
        if (diaIsAskingToExpand()) return std::nullopt;  // the step is done
        if (question.buttons.size() > 1)
            asked = question.message;
        else if (question.bitmap == "warning" && question.check.empty())  // what the user may switch off is advice
            Complain(question.message);
        return std::nullopt;
    }
    void OnOperation(const drive::Operation_s& operation) override {
        if (operation.verb != "answer" || operation.arguments.size() != 2) return;
        const std::string question = std::exchange(asked, "");
        if (operation.arguments[1] == drive::Value_t(int64_t{0})) Complain(question);  // closed without an answer
    }
    void Read(const std::string& frame) {
        if (const auto notice = drive::NoticeIn(frame); notice && notice->isWarning) Complain(notice->text);
    }
    void Complain(const std::string& text) {
        if (!text.empty() && !std::ranges::count(complaints, text)) complaints.push_back(text);
    }

    std::vector<std::string> complaints, unread;
    std::string asked;  // the question that waits
    msgErrorListener_t listenerBefore;
};

}  // namespace

MacroVerdict_t applWitnessMacroStep() {
    return [witness = std::make_shared<Witness_c>()](const std::string& step) mutable {
        const std::vector<std::string> complaints = witness->Take();
        witness = nullptr;
        MacroRefusal_s refusal;
        for (const std::string& text : complaints) {
            refusal.isTold = msgTellErrorListener(step + ": " + text);  // for the script, or the client, that has started the macro
            refusal.why += (refusal.why.empty() ? "" : "\n") + text;
        }
        return refusal;
    };
}
