#pragma once

#include <string>
#include <string_view>
#include <vector>

// What only a screen can tell the kit, and what only a screen asks of it. As in drive.h, false means that nothing was done.

namespace fenestra::drive {

void SetScreenSize(int width, int height);
bool PlaceFrame(std::string_view frame, int x, int y, int width, int height);  // where it is now; from then on its size is not guessed
bool SetFrameState(std::string_view frame, bool isIconic, bool isMaximized);
bool FocusFrame(std::string_view frame);  // the main frame hands the focus to its active work area
bool FocusField(std::string_view dialog, std::string_view field);
bool SelectText(std::string_view dialog, std::string_view field, int first, int last);  // characters from 0; none: last below first
bool ResizeArea(int area, int width, int height);                                       // a work area or subframe, in its own pixels
bool ScrollArea(int area, bool isVertical, int position);
bool EnterText(std::string_view dialog, std::string_view field);  // Enter in a text field; false when it has no callback for that
bool ShowToolbar(std::string_view toolbar, bool isShown);
void PointAtEntry(std::string_view menu, std::string_view entry);
void LoseFocus();  // keys and buttons will be released where the kit can't hear it: they count as released now, and drags end

}  // namespace fenestra::drive

namespace fenestra {

// The picture of a work area or subframe. The observers hear of a new one as a change of its attribute PICTURE.
struct PictureForm_s {
    int width = 0, height = 0;
    int pixelBytes = 4;  // 4: words 0xFFRRGGBB; 3: bytes red, green, blue. Rows from the top, without gaps
};
PictureForm_s FormOfPicture(int area);
bool PaintPicture(int area, unsigned char* pixels);

// The event handler of an external frame that is also this has a picture. The frame's Invalidate tells that there is a new one.
struct PictureSource_i {
    virtual bool OnRender(int width, int height, unsigned char* rgb) = 0;

protected:
    ~PictureSource_i() = default;
};

std::vector<std::string> PrinterNames();  // for the chooser

// A toolkit that waits in OnPump must stop as soon as a call is posted. `wake` is called for each, from any thread; null removes it.
void SetWakeUp(void (*wake)());
bool HasPostedCalls();

}  // namespace fenestra
