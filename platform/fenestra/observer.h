#pragma once

#include <optional>
#include <string>
#include <vector>

#include "fenestra/drive.h"

// What a screen presenter, a macro recorder or a log hears. Notices come after the change, may come in bursts and must be cheap.
// A presenter reads the tree with dao_…, values with drive::Text and the row functions, and sends input only through drive.
// The entry of a toolbar that names no BITMAP shows the picture of its own name.

namespace fenestra {

enum class Change_e { Created, Changed, Deleted };  // Deleted: before it goes
enum class FrameEvent_e { Shown, Hidden, Raised, Moved, Titled, StatusText, Refresh };

struct Question_s {
    std::string title, frame, bitmap, message;
    std::vector<std::string> buttons;
    std::string check;  // text of the check box; "" = none
    bool* checked = nullptr;
};
struct FileRequest_s {
    enum Kind_e { File, Folder } kind = File;
    std::string title, folder, filter, extension;
};
struct ChooserRequest_s {
    enum Kind_e { Colour, Font, Printer } kind = Colour;
    std::string owner;
    int red = 0, green = 0, blue = 0;  // colour
    uint32_t* custom = nullptr;        // 16 colours of the user's own
    std::string face;                  // font
    int weight = 400, points = 0;
    bool italic = false;
    std::string printer, settings;  // printer
};

struct Observer_i {
    virtual ~Observer_i() = default;
    virtual void OnObject(Change_e, int /*object*/, const char* /*attribute*/) {}
    virtual void OnValue(int /*field*/) {}  // value, rows, selection or sensitivity of a field changed
    virtual void OnFrame(FrameEvent_e, const char* /*frame*/) {}
    virtual void OnFocus(const char* /*dialog*/, const char* /*field*/) {}
    virtual void OnCursor(int /*kind*/) {}
    virtual void OnOperation(const drive::Operation_s&) {}                          // a user operation is about to run
    virtual void OnMissed() {}                                                      // the last one was a click that has met nothing
    virtual void OnDisabledKey(const char* /*action*/) {}                           // its keys were pressed, but it is disabled just now
    virtual std::optional<int> OnQuestion(const Question_s&) { return {}; }         // blocks; nullopt = not mine, 0 = closed
    virtual std::optional<std::string> OnFile(const FileRequest_s&) { return {}; }  // "" = cancelled
    virtual bool OnChooser(ChooserRequest_s&) { return false; }                     // true = confirmed
    virtual bool OnPump(int /*milliseconds*/) { return false; }  // gives the toolkit its turn in the event loop; true = had input
};
std::vector<uint32_t> PicturePixels(int bitmap);  // 0xRRGGBB, of a bitmap object without a FILE; its size is WIDTH and HEIGHT

void Attach(Observer_i* observer);       // any number
void AttachFirst(Observer_i* observer);  // asked before the others
void Detach(Observer_i* observer);

}  // namespace fenestra
