#pragma once

// Shows a drawing object as it is given, whatever is stored, while the user drags it.

#include <vector>

#include "plana/classes/object.h"
#include "plana/records/objects.h"

class drPreview_c {
public:
    // A copy appears beside what is stored, anything else in its place: afterwards an event has to bring that back.
    explicit drPreview_c(bool isCopy = false) : isCopy(isCopy) {}
    ~drPreview_c() { Hide(); }
    drPreview_c(const drPreview_c&) = delete;
    drPreview_c& operator=(const drPreview_c&) = delete;

    bool Show(const drObject_c&, std::vector<drLeaderLine_s> leaderLines = {});  // the latter in the place of stored ones
    bool Move(const Vector_c& onPaper);  // what is shown, from where it was shown first. Its presentation is not made again
    void Hide();

private:
    const bool isCopy;
    int shown = 0;  // as the drawer knows it
    int world = 0;
};
