#pragma once

// What views have drawn, put off or erased since a change of many objects began. When that is taken back, nothing else looks different from
// before, so only this is drawn anew.

#include <optional>
#include <vector>

#include "fundora/long_work.h"

class drShownChange_c {  // from its beginning to its end
public:
    drShownChange_c();
    ~drShownChange_c();
    drShownChange_c(const drShownChange_c&) = delete;
    drShownChange_c& operator=(const drShownChange_c&) = delete;
};

class drTakingBack_c {  // while all of it is taken back
public:
    drTakingBack_c();
    ~drTakingBack_c();
    drTakingBack_c(const drTakingBack_c&) = delete;
    drTakingBack_c& operator=(const drTakingBack_c&) = delete;

private:
    const cnclTakingBack_c bar;
};

bool drIsChangeShown();  // such a change is under way
void drNoteShown(int object);
std::optional<std::vector<int>> drObjectsToShowAgain();  // each once; nothing: it is not known
