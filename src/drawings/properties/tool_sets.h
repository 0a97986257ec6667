#pragma once

// The dialog of a tool shows what the next text, line or mark gets. Modify there gives the selected ones only what the user has changed
// since (base/kit/tool_fields.h). So it is when a dialog was opened on one that is no longer selected, or with others that weren't then.

#include <optional>
#include <vector>

#include "base/kit/touched_fields.h"

struct gr_attr_dialog_t;

void grNoteSetOfTool(const gr_attr_dialog_t&);            // its fields are filled for the next object
void grNoteAppliedSetOfTool(const gr_attr_dialog_t&);     // and were applied to that: what is changed from then on is for others
void grNoteSetOfObject(const gr_attr_dialog_t&, int id);  // they are filled from it: by Get for all others, else for this one
void grNoteFollowedSet(const gr_attr_dialog_t&, const std::vector<char>& set);  // they show what has become of their object
void grForgetSetOfTool(const gr_attr_dialog_t&);  // they are filled from elsewhere: all that is ticked is meant

class grOnlyChanged_c {  // while Modify runs, what the user hasn't changed in the current dialog isn't ticked
public:
    explicit grOnlyChanged_c(const gr_attr_dialog_t&);
    ~grOnlyChanged_c();
    grOnlyChanged_c(const grOnlyChanged_c&) = delete;
    // Once the fields are read and accepted: what was changed in dialogs that this one opens, such as the place of a text
    void TickChanged();

private:
    void ShowObjectAgain() const;

    const gr_attr_dialog_t& row;
    bool isOfTool = false, isGiven = false;  // not refused
    std::vector<int> selected;
    std::vector<char> edited;  // with all ticks
    std::optional<diaWithoutUntouched_c> untouched;
};
