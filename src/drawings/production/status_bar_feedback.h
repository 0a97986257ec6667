#pragma once

#include "plana/callbacks.h"

class DrawingsStatusBarFeedback_c : public DrawingsStatusBarFeedback_i {  // what the drawing library is doing, in the main frame
public:
    void Message(const std::string& labelKey) override;
    void Clear() override;
};
