#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "fenestra/inside/tree.h"

// Frames: everything displayed stands in one, below the root.

namespace fenestra {

struct Frame_s : State_s {
    enum Kind_e { Main, Dialog, Bar, WorkArea } kind = Dialog;
    bool isHidden = false, isIconic = false, isMaximized = false, isGoing = false;
    bool isMeasured = false;  // a screen has told its size
    int x = 0, y = 0;
    int width = 0, height = 0;                  // as asked for; the content may need more
    std::vector<char*> records;                 // that the dialog is bound to
    std::map<std::string, std::string> status;  // status fields of the main frame
    std::string defaultButton;
    int focus = 0;  // the field
};

struct Size_s {
    int width = 0, height = 0;
};

Object_s* FindFrame(std::string_view name);                        // also one that is not displayed yet
Frame_s* FrameState(const Object_s* frame);                        // null until it is displayed
Object_s* FindDialog(std::string_view frame);                      // the displayed dialog in it, or null
Object_s* FrameOf(const Object_s& object);                         // the frame that an object stands in, or null
int StateOfFrame(std::string_view name);                           // 1 not there, 2 not displayed, 3 displayed, 4 hidden
Object_s& ShowFrame(std::string_view name, Frame_s::Kind_e kind);  // makes it where it is missing
fnk_error DeleteFrame(std::string_view name);                      // with its callbacks; refused while it is already going
void KeepMainFrame();                                              // its place and toolbars, for the next start
Size_s MeasureContent(const Object_s& frame);                      // what the content needs, by a simple text measure
std::string ShownLabel(std::string_view label);                    // translated, without accelerator marks

}  // namespace fenestra
