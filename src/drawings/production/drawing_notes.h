#pragma once

// What the user has to know of drawings that are made or printed: settings that they name and that can't be found, as when an office hands
// on only some of its files (the drawing gets the usual ones), views that don't fit on their sheet, and parts that leave views at an
// update, and anchors that a sheet doesn't show.

#include <string>
#include <vector>

std::string grMissingLayout();  // that of the open drawing, or of the one that is being made. "": it is there, or it has none
void grNoteMissingViewSettings(const std::string& file);
void grNoteMissingLayout();
void grNoteViewsBeyondSheet(int drawing);                                      // that is open, or is being made
void grNoteViewsUnderTables(int drawing);                                      // the same, where tables cover something in them
void grNotePartsCutOff(int drawing);                                           // that was just updated
void grNoteLostByHand(int drawing);                                            // the same: dimensions and notes of deleted parts
void grNoteBareParts(int drawing);                                             // the same, while it was frozen
void grNoteMarksLeftOut(int drawing, const std::vector<std::string>& before);  // by a smaller scale; `before`: views that had none already
double grScaleOfMainView();                                                    // of the open drawing; 0: it has none
void grNoteSmallerScale(int drawing, double wanted);                           // where the sheet had no room for that
void grNoteOtherScale(int drawing);                                            // of a plan or elevation that was just updated
void grNoteAnchorsLeftOut(const std::string& castUnit);

// While it lives, the notes of all drawings are collected; then the user reads them in one message. Without it they count for nothing.
class grDrawingNotesScope_c {
public:
    grDrawingNotesScope_c();
    ~grDrawingNotesScope_c();
    grDrawingNotesScope_c(const grDrawingNotesScope_c&) = delete;
    grDrawingNotesScope_c& operator=(const grDrawingNotesScope_c&) = delete;
};
