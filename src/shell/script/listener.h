#pragma once

// Hears what the program tells and asks while one lives, so that a script misses nothing that a user would see.
// Complaints are: each dialog or one-button box with the warning sign, and each error in the status line that rings the bell.

#include <string>
#include <vector>

#include "fenestra/observer.h"

// While one lives, the program speaks to somebody else, as to a client whose call it serves: that is none of the script's business.
class applSpeaksToOthers_c {
public:
    applSpeaksToOthers_c();
    ~applSpeaksToOthers_c();
    applSpeaksToOthers_c(const applSpeaksToOthers_c&) = delete;
    applSpeaksToOthers_c& operator=(const applSpeaksToOthers_c&) = delete;
};

class applScriptListener_c : fenestra::Observer_i {
public:
    applScriptListener_c();
    ~applScriptListener_c() override;
    applScriptListener_c(const applScriptListener_c&) = delete;
    applScriptListener_c& operator=(const applScriptListener_c&) = delete;

    struct Heard_s {
        std::string notes;                    // lines that only inform
        std::vector<std::string> complaints;  // each once
        std::vector<std::string> unanswered;  // questions for which no answer was waiting, and how to give one
    };
    Heard_s Take();

private:
    void OnFrame(fenestra::FrameEvent_e, const char* frame) override;
    std::optional<int> OnQuestion(const fenestra::Question_s&) override;
    std::optional<std::string> OnFile(const fenestra::FileRequest_s&) override;
    void OnOperation(const fenestra::drive::Operation_s&) override;

    void Read(const std::string& frame);
    void Complain(const std::string& text);
    void AddUnanswered(std::string piece, const std::string& text);

    Heard_s heard;
    std::vector<std::string> asked;   // the piece by which each of the unanswered ones is answered
    std::vector<std::string> unread;  // frames that came up; their texts are written after that
    std::function<void(const std::string&)> errorListenerBefore, warningListenerBefore;
};
