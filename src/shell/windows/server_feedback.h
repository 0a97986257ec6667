#pragma once

// What the user sees while the model library waits for the server of a shared model.

#include <string>

#include "corpa/model/users.h"

class ComDbProcessControl_c : public cdbProcessControl_i, public common::ProgressFeedback_i, public common::MessageFeedback_i {
public:
    bool IsCancelled() override { return isStopped; }
    void CloseNotResponding() override;

    bool SetProgress(int attempt) override;          // -1: the server gave no identifier. Each tenth attempt asks the user
    void Message(const std::string& text) override;  // "WARNING|…|text" is shown, "INFORMATIONAL|…|text" is logged

private:
    int attempts = 0;
    bool isStopped = false;
};

class CoUtilErrorHandler_c : public common::ErrorFeedback_i {
public:
    void Error(int code) override;
};
