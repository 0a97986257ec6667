#pragma once

// Between Qt and the dialog kit. The presenter is the kit's other half: it reads the kit's objects as they are, by identifier, and changes
// them only through drive.

#include "fenestra/inside/frame_state.h"
#include "fenestra/inside/tree.h"
#include "fenestra/refusals.h"
#include "fenestra/screen.h"
#include "presenter_qt/qt.h"

namespace presenter {

using namespace fenestra;

inline QString Q(const std::string& text) { return QString::fromStdString(text); }
QString LabelOf(const Object_s&);            // as it is read; an entry without one has that of its action
QString ButtonText(const Object_s&);         // with its mnemonic mark
QIcon IconNamed(const std::string& bitmap);  // null when there is none
void ForgetIcons();
QIcon IconOf(const Object_s& entry);                // its BITMAP, that of its action, or the one of its name
bool IsOn(const Object_s&, const char* attribute);  // VISIBLE, SENSITIVE: for it and all around it, up to its frame

// --- Input -------------------------------------------------------------------------------------------------------------------------------
// No callback of the system runs inside an event of Qt, for it may delete the widget, or wait for more input. Input is queued in order,
// and the kit's loop runs it.

constexpr char progressFrame[] = "progress_dialog";

// While a long job shows its progress, input is dropped. What had already changed on the screen is put right by `dropped`.
void Send(std::function<void()> input, std::function<void()> dropped = {});
// The same; replaces the last input if that has the same source and still waits.
void SendLatest(const void* source, std::function<void()> input, std::function<void()> dropped = {});
void ShowAgain(int object);                     // what the kit holds, whatever the user has done to its widget
void Report(std::function<void()> fact);        // sizes, focus, the job's own Cancel: never dropped
void SendClosing(std::function<void()> input);  // it may close its window: what is typed meanwhile goes to where the user is then
// Its fields take keys for themselves, but what is done with a value depends on them: Tab goes on to the next, Enter to the view.
bool IsInBar(const QWidget* field);
bool BeginsPosition(const QKeyEvent&);  // for a pick that waits
// isForKit: a dialog passes it on, and must not get it back. A single field that does so may lose the next keys to the dialog that opens.
void SendKey(const QKeyEvent&, bool isForKit = false, const QWidget* passedOnBy = nullptr);
void WatchKeys();  // from now on the kit knows Shift, Ctrl and Alt wherever they are pressed
int KitKeys(Qt::KeyboardModifiers);

template <class Sender, class Signal, class Handler>
void On(Sender* sender, Signal signal, Handler handler) {
    QObject::connect(sender, signal, sender, std::move(handler));
}

// Sees the events of a widget before it does; true swallows one.
void Filter(QObject* watched, std::function<bool(QEvent&)> handler);

// --- Windows -----------------------------------------------------------------------------------------------------------------------------

struct Changes_s {  // of one frame, since it was last brought up to date
    bool isRestructured = false, isMoved = false, isRaised = false, isLowered = false, areEntriesChanged = false;
    std::set<int> objects, pictures;
    int focus = 0, editedRows = 0;
};

class Window_i {  // shows one frame
public:
    virtual ~Window_i() = default;
    virtual QWidget* Widget() = 0;
    virtual void Update(const Object_s& frame, const Changes_s&) = 0;
    virtual QSize NeededSize() { return Widget()->size(); }
    virtual bool IsDue() { return false; }  // wants an update though nothing has changed
};

Window_i* WindowOf(int frame);  // null when there is none
void ShowChanges();
bool IsShowingChanges();
void ReportPlace(QWidget* window, const std::string& frame);  // from now on: its place, state, focus and close box

}  // namespace presenter
