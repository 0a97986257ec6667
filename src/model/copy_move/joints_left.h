#pragma once

// A joint between pours divides all that is cast in one. When some of that is moved away, it may part nothing any more.

#include <map>

#include "plana/selection.h"

class cmdJointsLeft_c {
public:
    explicit cmdJointsLeft_c(const drSelection_t& moving);  // before that
    void Tell() const;                                      // what is cast in fewer pours now

private:
    std::map<int, size_t> before;  // by part
};
