/*
 * Turns Qt events into queued input for the kit, and finds the icons and texts that the kit's
 * objects show. What the user does passes through Report, which posts it to the kit's loop, or
 * into a local list while HandOver gives a field a late key. Send adds a test for a running job,
 * SendLatest merges repeated input, and SendKey decides between a field and the kit when the key's
 * turn comes. The state they share is `latest`, `overtaking` and `caused`. WatchKeys filters the
 * whole application, so it can take a typed key before a widget sees it.
 */
#include "presenter_qt/kit.h"

#include "fenestra/inside/actions.h"
#include "fenestra/inside/current.h"
#include "fenestra/inside/notices.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/observer.h"
#include "fenestra/services.h"

namespace presenter {
namespace {

// The watched object is its parent and deletes it, so nobody has to keep or free a filter. What
// the handler captures must live as long as that object.
class Filter_c : public QObject {
public:
    Filter_c(QObject* watched, std::function<bool(QEvent&)> handler) : QObject(watched), handler(std::move(handler)) {
        watched->installEventFilter(this);
    }
    bool eventFilter(QObject*, QEvent* event) override { return handler(*event); }

private:
    std::function<bool(QEvent&)> handler;
};

// An empty text counts as missing: only then is the entry's action asked. Without an action the
// result is the entry's own empty text.
std::string Inherited(const Object_s& entry, const char* attribute) {
    const Object_s* action = entry.Text(attribute).empty() ? ActionOf(entry) : nullptr;
    return (action ? *action : entry).Text(attribute);
}

// Icons that could not be found are kept too, as null icons, so a name is looked up once until
// ForgetIcons.
std::map<std::string, QIcon> icons;

// The desktop's own icon; else the one of the theme that is installed with the program, in the colour of texts.
QIcon ThemeIcon(const QString& name) {
    if (QIcon::themeName() != "Adwaita" && QIcon::hasThemeIcon(name)) return QIcon::fromTheme(name);
    const QString file = "/usr/share/icons/Adwaita/scalable/actions/" + name + "-symbolic.svg";
    if (!QFile::exists(file)) return {};
    QIcon tinted;
    for (const int size : {16, 32, 48}) {
        QPixmap pixmap = QIcon(file).pixmap(QSize(size, size), 1.0);
        QPainter painter(&pixmap);
        // SourceIn keeps the transparency of the drawing and replaces its colour. The colour is
        // fixed in the pixmap: after a change of palette a cached icon keeps the old one until
        // ForgetIcons.
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.fillRect(pixmap.rect(), QApplication::palette().windowText().color().lightness() < 128 ? 0x3d4a5c : 0xdde3ea);
        painter.end();
        tinted.addPixmap(pixmap);
    }
    return tinted;
}

// A THEME goes before a FILE, and both before the pixels of the picture itself. Each failure gives
// a null icon.
QIcon LoadIcon(const std::string& name) {
    const Object_s* bitmap = FindObject(dau_loadbitmap(name.c_str(), nullptr));
    if (!bitmap) return {};
    if (bitmap->Find("THEME")) return ThemeIcon(Q(bitmap->Text("THEME")));
    if (bitmap->Find("FILE")) {
        const QString file = Q(bitmap->Text("FILE"));
        QIcon icon(file);
        icon.addFile(file, {}, QIcon::Selected);  // else the colour of the selected row covers it
        return icon;
    }
    std::vector<uint32_t> pixels = PicturePixels(bitmap->id);
    if (pixels.empty()) return {};
    // The top byte of each pixel is set to full opacity; the picture has no transparent parts.
    for (uint32_t& pixel : pixels) pixel |= 0xFF000000;
    const QImage image(reinterpret_cast<uchar*>(pixels.data()), bitmap->Number("WIDTH"), bitmap->Number("HEIGHT"), QImage::Format_RGB32);
    // The image only borrows the memory of `pixels`, which ends with this function; hence the
    // copy.
    return QPixmap::fromImage(image.copy());
}

// The input that SendLatest may still replace. The queue owns it; the weak pointer expires by
// itself when the entry has run or was dropped.
struct Latest_s {
    const void* source = nullptr;
    std::weak_ptr<std::function<void()>> input;
} latest;

// The kit's number of a key, or 0 if it has none. Letters and digits keep their code, F5 gives 112
// + 4 = 116, and a sign such as '-' gives SignKeys + 45, which keeps it apart from Insert, the 45
// in the table.
int VirtualKey(const QKeyEvent& event) {
    static const std::map<int, int> named{{Qt::Key_Backspace, 8}, {Qt::Key_Tab, 9},       {Qt::Key_Backtab, 9}, {Qt::Key_Return, 13},
                                          {Qt::Key_Enter, 13},    {Qt::Key_Escape, 27},   {Qt::Key_Space, 32},  {Qt::Key_PageUp, 33},
                                          {Qt::Key_End, 35},      {Qt::Key_PageDown, 34}, {Qt::Key_Home, 36},   {Qt::Key_Left, 37},
                                          {Qt::Key_Up, 38},       {Qt::Key_Right, 39},    {Qt::Key_Down, 40},   {Qt::Key_Insert, 45},
                                          {Qt::Key_Delete, 46}};
    const int key = event.key();
    if ((key >= 'A' && key <= 'Z') || (key >= '0' && key <= '9')) return key;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12) return 112 + key - Qt::Key_F1;
    if (key > ' ' && key < 127) return SignKeys + key;
    const auto found = named.find(key);
    return found != named.end() ? found->second : 0;
}

// --- Typing ahead: a key goes to the window that is current when its turn comes ------------------

int overtaking = 0;                                    // waiting inputs after which another window may be current
std::vector<std::function<void()>>* caused = nullptr;  // by a key that is handed to a field late; that comes before all else

// Enter and Backspace yield a text as well, so they count as typed. Tab is left to IsTab.
bool IsTyped(const QKeyEvent& key) {
    return !key.text().isEmpty() && key.key() != Qt::Key_Tab && !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
}

QWidget* CurrentField() {  // null when the user is in no dialog
    // The input before this one may have opened or closed a dialog; the windows must follow before
    // the focus is read.
    ShowChanges();
    const Object_s* frame = CurrentFrame();
    Window_i* window = FrameState(frame) && FrameState(frame)->kind == Frame_s::Dialog ? WindowOf(frame->id) : nullptr;
    QWidget* const inBar = IsInBar(QApplication::focusWidget()) ? QApplication::focusWidget() : nullptr;  // perhaps not the current frame
    // If both the focus and the current dialog are in bars, the widget that really has the focus
    // counts, not the one the dialog remembers.
    const bool isInDialog = window && window->Widget()->isVisible() && !(inBar && IsInBar(window->Widget()));
    return isInDialog ? window->Widget()->focusWidget() : inBar;
}

bool IsTab(const QKeyEvent& key) { return VirtualKey(key) == 9 && !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier)); }

// What the field reports while it handles the key runs at once, ahead of the inputs already queued
// behind that key. `caused` is reset before they run, so whatever they report in turn is queued as
// usual.
void HandOver(QWidget* field, QKeyEvent& key) {
    std::vector<std::function<void()>> inputs;
    caused = &inputs;
    QApplication::sendEvent(field, &key);
    caused = nullptr;
    for (const auto& input : inputs) input();
}

}  // namespace

bool IsInBar(const QWidget* field) {
    while (field && !qobject_cast<const QDockWidget*>(field)) field = field->parentWidget();
    return field;
}

bool BeginsPosition(const QKeyEvent& key) { return key.text().size() == 1 && QString("0123456789-.,@$#!*").contains(key.text()); }

QString LabelOf(const Object_s& object) { return Q(ShownLabel(Inherited(object, "LABEL"))); }

// An ampersand between blanks is meant as a sign and is doubled for Qt: "Cut & Paste" becomes "Cut
// && Paste", while "&Open" keeps its mnemonic.
QString ButtonText(const Object_s& object) {
    return QString::fromUtf8(das_getstring(Inherited(object, "LABEL").c_str())).replace(" & ", " && ");
}

QIcon IconNamed(const std::string& name) {
    if (name.empty()) return {};
    const auto [found, isNew] = icons.try_emplace(name);
    if (isNew) found->second = LoadIcon(name);
    return found->second;
}

void ForgetIcons() { icons.clear(); }

QIcon IconOf(const Object_s& entry) {
    const std::string bitmap = Inherited(entry, "BITMAP");
    return IconNamed(bitmap.empty() ? entry.Name() : bitmap);
}

// The frame itself is not asked: the walk ends there, and one object on the way that is off
// settles the answer.
bool IsOn(const Object_s& object, const char* attribute) {
    for (const Object_s* above = &object; above && !above->Is("frame"); above = above->parent)
        if (!above->Switch(attribute, true)) return false;
    return true;
}

void Report(std::function<void()> fact) {
    // Anything queued in between ends the merging. With value 1, a click, value 2, the second
    // value gets an entry of its own instead of overtaking the click.
    latest = {};
    caused ? caused->push_back(std::move(fact)) : drive::Post(std::move(fact));
}

void Send(std::function<void()> input, std::function<void()> dropped) {
    Report([input = std::move(input), dropped = std::move(dropped)] {
        // Tested when the input's turn comes, not when it is sent: the job may have begun or ended
        // in between.
        if (!FindDialog(progressFrame))
            input();
        else if (dropped)
            dropped();
    });
}

void ShowAgain(int object) {
    // The object may have been deleted while the input waited.
    if (FindObject(object)) NotifyValue(object);
}

void SendLatest(const void* source, std::function<void()> input, std::function<void()> dropped) {
    // Only the input is exchanged: it keeps its place in the queue and the `dropped` of the first
    // call.
    if (const auto waiting = latest.input.lock(); waiting && latest.source == source) return void(*waiting = std::move(input));
    const auto shared = std::make_shared<std::function<void()>>(std::move(input));
    Send(
        [shared] {
            // Reset before it runs. Otherwise a SendLatest from within the input would overwrite
            // the function that is just running, and the new input would be lost.
            if (latest.input.lock() == shared) latest = {};
            (*shared)();
        },
        std::move(dropped));
    // This must follow Send, whose Report clears `latest`.
    latest = {source, shared};
}

void SendClosing(std::function<void()> input) {
    ++overtaking;
    // Lowered by an entry of its own through Report: were it part of the input, a running job
    // could drop it and the count would stay raised for good.
    Report([] { --overtaking; });
    Send(std::move(input));
}

void SendKey(const QKeyEvent& event, bool isForKit, const QWidget* passedOnBy) {
    const int key = VirtualKey(event);
    if (event.type() != QEvent::KeyPress) {
        if (key && !event.isAutoRepeat()) Report([key] { drive::Key(key, false); });
        return;
    }
    // From here until the entry runs, WatchKeys queues typed keys behind this one, so they keep
    // their order.
    ++overtaking;
    // Qt's event is gone when the entry runs, so a new one is made from its parts. It is shared
    // because std::function needs something it can copy.
    Report([key, isForKit, passedOnBy,
            press = std::shared_ptr<QKeyEvent>(new QKeyEvent(event.type(), event.key(), event.modifiers(), event.text()))] {
        --overtaking;
        if (FindDialog(progressFrame) && press->key() != Qt::Key_Escape) return;
        QWidget* const field = !isForKit && (IsTyped(*press) || IsTab(*press)) && !FindDialog(progressFrame) ? CurrentField() : nullptr;
        // A field that passed the key on itself would get it back and pass it on again; the key
        // goes to the kit instead.
        if (field && field != passedOnBy)
            HandOver(field, *press);
        else if (key)
            drive::Key(key, true);
    });
}

void WatchKeys() {
    Filter(qApp, [held = Qt::KeyboardModifiers()](QEvent& event) mutable {
        const QEvent::Type type = event.type();
        if (type == QEvent::WindowDeactivate) held = {};  // as in the kit
        const bool isInput = type == QEvent::KeyPress || type == QEvent::KeyRelease || type == QEvent::MouseButtonPress ||
                             type == QEvent::MouseButtonRelease || type == QEvent::MouseMove || type == QEvent::Wheel;
        // Only events from the window system count. Those that HandOver sends are not spontaneous;
        // without this test they would be queued again.
        if (!isInput || !event.spontaneous()) return false;
        // The cast matters, since modifiers() is not virtual: that of QKeyEvent already counts the
        // Shift, Ctrl or Alt that is being pressed or released.
        const Qt::KeyboardModifiers now =
            event.isPointerEvent() ? static_cast<QInputEvent&>(event).modifiers() : static_cast<QKeyEvent&>(event).modifiers();
        // Only differences are told: if Ctrl was held and now Ctrl and Shift are, the kit hears 16
        // down and nothing about 17.
        for (const auto& [modifier, key] : {std::pair{Qt::ShiftModifier, 16}, {Qt::ControlModifier, 17}, {Qt::AltModifier, 18}})
            if (const bool isDown = now & modifier; isDown != held.testFlag(modifier)) Report([key, isDown] { drive::Key(key, isDown); });
        held = now;
        if (type == QEvent::KeyPress || type == QEvent::KeyRelease) {
            const int key = VirtualKey(static_cast<QKeyEvent&>(event));
            const bool isDown = type == QEvent::KeyPress;
            // A release is told wherever the focus is, a press only while it is in a bar.
            if (key && key < SignKeys && (!isDown || IsInBar(QApplication::focusWidget()))) Report([=] { drive::HoldKey(key, isDown); });
        }
        if (type != QEvent::KeyPress || QApplication::activeModalWidget() || QApplication::activePopupWidget()) return false;
        const auto& key = static_cast<QKeyEvent&>(event);
        const bool isAhead = (overtaking && IsTyped(key)) || (IsTab(key) && IsInBar(QApplication::focusWidget()));
        // The key is swallowed as well, else the field that has the focus now would also take it.
        if (isAhead) SendKey(key);
        return isAhead;
    });
}

int KitKeys(Qt::KeyboardModifiers modifiers) { return (modifiers & Qt::ShiftModifier ? 4 : 0) | (modifiers & Qt::ControlModifier ? 8 : 0); }

void Filter(QObject* watched, std::function<bool(QEvent&)> handler) { new Filter_c(watched, std::move(handler)); }

void ReportPlace(QWidget* window, const std::string& frame) {
    Filter(window, [window, frame](QEvent& event) {
        switch (event.type()) {
            case QEvent::Show:
            case QEvent::Move:
            case QEvent::Resize:
                // Without border and title, whose sizes are not known when it is placed the next time.
                if (const QRect inner = window->geometry(); window->isVisible() && !(window->isWindow() && window->isMaximized()))
                    drive::PlaceFrame(frame, inner.x(), inner.y(), inner.width(), inner.height());  // calls nobody back
                break;
            case QEvent::WindowStateChange: drive::SetFrameState(frame, window->isMinimized(), window->isMaximized()); break;
            case QEvent::WindowActivate:
                // A view among the others is no window in Qt's sense; it tells its focus by its
                // own state change.
                if (window->isWindow()) Send([frame] { drive::FocusFrame(frame); });
                break;
            case QEvent::WindowDeactivate:
                if (window->isWindow()) Report(drive::LoseFocus);
                break;
            case QEvent::Close:  // the kit decides
                // Send would drop the closing of the progress window, because that very window is
                // open.
                if (const auto close = [frame] { drive::CloseFrame(frame); }; frame == progressFrame)
                    Report(close);
                else
                    Send(close);
                event.ignore();
                return true;
            default: break;
        }
        return false;
    });
}

}  // namespace presenter
