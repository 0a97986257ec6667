#pragma once

// A call of another program, which can't read what stands on the screen: while one lives the user is asked nothing and finds no messages
// in his way. Questions are closed without an answer.

#include <functional>
#include <string>
#include <vector>

#include "base/plugins/refusals.h"
#include "fenestra/observer.h"

class qztOutsideCall_c : fenestra::Observer_i {
public:
    explicit qztOutsideCall_c(const char* name);
    ~qztOutsideCall_c() override;
    qztOutsideCall_c(const qztOutsideCall_c&) = delete;
    qztOutsideCall_c& operator=(const qztOutsideCall_c&) = delete;

    std::string Told();    // what a user would have read; closes the messages
    std::string WhyNot();  // of a call that has failed; the session log gets it, too

private:
    void OnFrame(fenestra::FrameEvent_e, const char* frame) override;
    std::optional<int> OnQuestion(const fenestra::Question_s&) override;
    std::optional<std::string> OnFile(const fenestra::FileRequest_s&) override;
    void Add(const std::string& text);

    dotCall_c call;
    std::string told;
    std::vector<std::string> shown;  // frames; their texts are written after they come up
    std::function<void(const std::string&)> errorListenerBefore;
};
