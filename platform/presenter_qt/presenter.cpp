/*
 * Connects the dialog kit to Qt: notices are gathered by frame, and windows are made, updated or
 * removed from them later. Presenter_c observes the kit; OnObject, OnFrame and OnFocus write into
 * its changes map, and ShowChanges works that off when the kit pumps or asks a question. The
 * exported functions start and stop the one presenter with its QApplication, display dialogs and
 * save pictures. Saving pictures needs a presenter that has been started.
 */
#include "presenter_qt/presenter.h"

#include <dlfcn.h>

#include <QDeadlineTimer>
#include <QThread>
#include <QTimer>
#include <QWindow>
#include <clocale>

#include "fenestra/asking.h"
#include "fenestra/dialogs.h"
#include "fenestra/services.h"
#include "presenter_qt/dialog.h"
#include "presenter_qt/main_window.h"
#include "presenter_qt/menus.h"
#include "presenter_qt/questions.h"

// Notices of the kit only mark what has changed; the windows follow when the kit's loop gives the toolkit its turn.

namespace presenter {
namespace {

class Asking_c {  // while Qt runs a loop of its own, until the user has answered
public:
    Asking_c() {
        // ServeWhileAsking runs every 200 ms for as long as this object lives, so a local one in a
        // question handler covers just the time of its dialog.
        QObject::connect(&timer, &QTimer::timeout, ServeWhileAsking);
        timer.start(200);
    }

private:
    QTimer timer;
};

class Presenter_c : public Observer_i {
public:
    explicit Presenter_c(bool isOffscreen) : isOffscreen(isOffscreen) {
        const QSize screen = QApplication::primaryScreen()->size();
        drive::SetScreenSize(screen.width(), screen.height());
        // Frames that exist before Attach get an empty entry, which is enough for the first
        // ShowChanges to make their windows.
        for (const Object_s* object : Root().children)
            if (object->Is("frame")) changes[object->id];
        patience.setSingleShot(true);
        patience.setTimerType(Qt::PreciseTimer);
        WatchKeys();
        Attach(this);
        // The wake-up ends the wait for events in OnPump, whose loop then tests again whether
        // calls are posted.
        SetWakeUp([] { QAbstractEventDispatcher::instance(qApp->thread())->wakeUp(); });
    }
    ~Presenter_c() override {
        // Notices end before the windows go. These are removed from the highest id down, so the
        // ones made after the main window go before it.
        SetWakeUp(nullptr);
        Detach(this);
        while (!windows.empty()) Remove(windows.rbegin()->first);
    }

    void OnObject(Change_e change, int id, const char* attribute) override {
        const Object_s* object = FindObject(id);
        if (!object || object->Is("string")) return;
        const std::string_view what = attribute ? attribute : "";
        // A change inside a frame is marked there and ends here. What follows deals with objects
        // outside of frames, such as popup menus, bitmaps and actions; the last two tests pass
        // theirs on to the main window.
        if (const Object_s* frame = FrameOf(*object)) return Mark(changes[frame->id], *object, what);
        if (what == "OPENED") popup = id;
        if (what == "ARRANGEMENT") arrangement = object->Text(what);
        if (what == "CLIPBOARD") QApplication::clipboard()->setText(das_getclipboardtext());
        if (object->Is("bitmap") && change == Change_e::Changed) ForgetIcons();
        if (main && (object->Is("action") || what == "LARGEICONS")) changes[main].areEntriesChanged = true;
        if (main && object->Is("mainoption")) changes[main].isRestructured = true;
    }

    void OnValue(int field) override { OnObject(Change_e::Changed, field, "VALUE"); }

    void OnFrame(FrameEvent_e event, const char* name) override {
        const Object_s* frame = FindFrame(name);
        if (!frame) return;
        Changes_s& marked = changes[frame->id];
        marked.isMoved |= event == FrameEvent_e::Moved;
        marked.isRaised |= event == FrameEvent_e::Raised;
        // The refresh names the frame, but the mark is set on its first child; a frame without
        // children has nothing to redraw.
        if (event == FrameEvent_e::Refresh && !frame->children.empty()) marked.pictures.insert(frame->children[0]->id);
        if (event == FrameEvent_e::Hidden && frame->id == job && windows.contains(job)) {
            // Read before hiding, as isVisible answers false afterwards. Remove needs it to decide
            // whether later windows must be raised.
            wasJobSeen = windows.at(job)->Widget()->isVisible();
            windows.at(job)->Widget()->hide();  // at once: views may now be drawn for long, and its button has no effect any more
        }
    }

    void OnFocus(const char* name, const char* field) override {
        const Object_s* frame = FindFrame(name);
        // The field's name only tells that there is a focus to set; which one is read from the
        // frame's state. An empty name means the window itself, which is raised.
        if (frame && *field) changes[frame->id].focus = FrameState(frame)->focus;
        if (frame && !*field) changes[frame->id].isRaised = true;
    }

    void OnCursor(int isWaiting) override {
        // Restoring first keeps this handler from stacking cursors: two waiting notices in a row
        // still need only one restore.
        QApplication::restoreOverrideCursor();
        if (isWaiting) QApplication::setOverrideCursor(Qt::WaitCursor);
    }

    std::optional<int> OnQuestion(const Question_s& question) override {
        // Offscreen nobody can answer, so the empty optional goes back at once and no dialog
        // opens.
        if (isOffscreen) return {};
        const Asking_c asking;
        return AskQuestion(question, Asker());
    }
    std::optional<std::string> OnFile(const FileRequest_s& request) override {
        if (isOffscreen) return {};
        const Asking_c asking;
        return AskFile(request, Asker());
    }
    bool OnChooser(ChooserRequest_s& request) override {
        if (isOffscreen) return false;
        const Asking_c asking;
        return AskChoice(request, Asker());
    }

    // Shows what is marked, then lets Qt run, and answers whether posted calls are waiting. A pump
    // that comes while windows are being updated returns at once, so updates don't nest.
    bool OnPump(int milliseconds) override {
        if (isShowing) return false;
        const bool hadWindow = MainWindow() && MainWindow()->isVisible();
        ShowChanges();
        if (!hadWindow && !isOffscreen) AwaitMainWindow();
        // The single-shot timer is the deadline. With 50 it stays active until its timeout event,
        // which also ends the wait below; with 0 it isn't started, the events at hand are served
        // once and the loop is skipped.
        milliseconds > 0 ? patience.start(milliseconds) : QApplication::processEvents();
        while (patience.isActive() && !HasPostedCalls()) QApplication::processEvents(QEventLoop::WaitForMoreEvents);
        patience.stop();
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);  // Qt leaves that to a loop of its own
        return HasPostedCalls();
    }

    void ShowChanges() {
        // A nested call returns here and leaves its marks to the loop that is already running.
        if (std::exchange(isShowing, true)) return;
        // A window that says it is due gets an entry even though no notice came for it.
        for (const auto& [id, window] : windows)
            if (window->IsDue()) changes[id];
        while (!changes.empty()) {  // oldest frame first, so the main window is there for the others
            // The entry leaves the map before it is shown. Whatever is marked for the same frame
            // meanwhile makes a new entry, which this loop serves too.
            const auto changed = changes.extract(changes.begin());
            Show(changed.key(), changed.mapped());
        }
        // Done after the loop, when new views have their windows. The order is used up even if
        // there is no main window to arrange.
        if (const std::string how = std::exchange(arrangement, {}); MainWindow() && !how.empty()) ArrangeViews(MainWindow(), how == "TILE");
        if (const Object_s* menu = FindObject(std::exchange(popup, 0))) ShowPopup(*menu, QApplication::activeWindow());
        isShowing = false;
    }

    std::map<int, std::unique_ptr<Window_i>> windows;  // by frame
    bool isShowing = false;

private:
    static void Mark(Changes_s& marked, const Object_s& object, std::string_view what) {
        if (what == "PICTURE") return void(marked.pictures.insert(object.id));
        marked.isLowered |= what == "LOWERED";
        if (what == "EDITROW") marked.editedRows = object.id;
        const Object_s* shown = &object;  // items and columns are shown by their field, pages by their tabs
        while (shown->Is("optionbutton") || shown->Is("column")) shown = shown->parent;
        // An option button or a column doesn't restructure the frame, because shown is then its
        // parent. If a column's MANAGED changes, only its table is entered in objects.
        marked.isRestructured |= shown == &object && (what.empty() || what == "MANAGED" || what == "MENU");
        // A tab page is entered as its parent. The frame itself is left out, except when its
        // toolbars are hidden or shown.
        if (!object.Is("frame") || what == "TOOLBARSHIDDEN") marked.objects.insert(object.Is("tabbeditem") ? object.parent->id : shown->id);
    }

    QMainWindow* MainWindow() const { return windows.contains(main) ? static_cast<QMainWindow*>(windows.at(main)->Widget()) : nullptr; }

    void AwaitMainWindow() {  // a long job may follow at once, and would leave it black
        const QDeadlineTimer end(500);
        // Ends with the first exposure or after 500 ms. The window is asked for anew in each turn,
        // since the events served in between may take it away.
        while (MainWindow() && MainWindow()->isVisible() && !MainWindow()->windowHandle()->isExposed() && !end.hasExpired()) {
            QThread::msleep(2);
            QApplication::processEvents();
        }
    }

    QWidget* Asker() {
        // The windows are brought up to date before a dialog covers them, and the waiting cursor
        // is lifted so that it doesn't stay over the question.
        ShowChanges();
        QApplication::restoreOverrideCursor();
        return QApplication::activeWindow() ? QApplication::activeWindow() : MainWindow();
    }

    void Remove(int id) {
        if (id == main) {  // with all that stands in it; what the kit still displays comes back by itself
            // Each other window is taken out and gets an entry in changes. Show then makes it anew
            // if its frame still has a state; if not, it has nothing left to remove.
            while (windows.size() > 1) {
                const int other = windows.begin()->first != id ? windows.begin()->first : windows.rbegin()->first;
                windows.extract(other);
                changes[other];
            }
            main = 0;
        }
        // extract takes the window out of the map before it is destroyed, so WindowOf no longer
        // finds it while its destructor runs.
        windows.extract(id);
        // A window manager now brings to the front from where the job was started. What came up meanwhile stands before that.
        for (auto later = windows.upper_bound(id); id == job && wasJobSeen && later != windows.end(); ++later)
            changes[later->first].isRaised = true;
    }

    void Show(int id, Changes_s& changed) {
        const Object_s* frame = FindObject(id);
        const Frame_s* state = FrameState(frame);
        // A frame without a state is no longer displayed, so its window goes.
        if (!state) return Remove(id);
        if (!windows.contains(id)) {
            auto window = state->kind == Frame_s::Main       ? MakeMainWindow(*frame)
                          : state->kind == Frame_s::WorkArea ? MakeViewWindow(*frame, MainWindow())
                                                             : MakeDialog(*frame, MainWindow());
            // Without a window the marks are dropped; the next notice for this frame tries again.
            if (!window) return;
            if (state->kind == Frame_s::Main) {
                main = id;
                QApplication::setWindowIcon(IconNamed("fnk_defaulticon32"));
            }
            if (frame->Name() == progressFrame) job = id;
            windows[id] = std::move(window);
            // A new window has shown nothing yet, so its first Update must build everything,
            // whatever the notices said.
            changed.isRestructured = true;
        }
        windows[id]->Update(*frame, changed);
    }

    const bool isOffscreen;
    std::map<int, Changes_s> changes;
    int main = 0, job = 0, popup = 0;  // job: the window of its progress
    bool wasJobSeen = false;
    std::string arrangement;
    QTimer patience;
};

Presenter_c* running = nullptr;

// Qt ends the process when it can't connect, so a display of X is tried first.
bool DisplayAnswers() {
    // A platform chosen in the environment is left to Qt, as it need not be X at all.
    if (!qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) return true;
    void* xcb = dlopen("libxcb.so.1", RTLD_NOW);
    if (!xcb) return false;
    // Without a name xcb takes the display from the environment. It returns a connection object
    // even when it fails, so the error has to be asked for separately.
    void* connection = reinterpret_cast<void* (*)(const char*, int*)>(dlsym(xcb, "xcb_connect"))(nullptr, nullptr);
    // It stays open: a server without clients resets itself.
    return reinterpret_cast<int (*)(void*)>(dlsym(xcb, "xcb_connection_has_error"))(connection) == 0;
}

bool SavePictures(const std::string& frame, Window_i& window, const QDir& folder, void (*print)(const char*)) {
    // The main window gives one picture; another window with tabs gives one for each visible page.
    auto* tabs = qobject_cast<QMainWindow*>(window.Widget()) ? nullptr : window.Widget()->findChild<QTabWidget*>();
    bool isSaved = true;
    for (int page = 0; page < (tabs ? tabs->count() : 1); ++page) {
        if (tabs && !tabs->isTabVisible(page)) continue;
        if (tabs) {
            // With its signals blocked, turning the page isn't taken for a choice of the user.
            const QSignalBlocker quiet(tabs);
            tabs->setCurrentIndex(page);
        }
        QApplication::processEvents();
        // The number is that of the page, counted from 1 and left out for the first. If the second
        // of three pages is hidden, A/B gives A_B.png and A_B-3.png.
        const QString file = folder.filePath(Q(frame).replace('/', '_') + (page ? '-' + QString::number(page + 1) : "") + ".png");
        isSaved &= window.Widget()->grab().save(file);
        print(qPrintable(QString("%1  %2 x %3\n").arg(file).arg(window.NeededSize().width()).arg(window.NeededSize().height())));
    }
    return isSaved;
}

}  // namespace

Window_i* WindowOf(int frame) { return running && running->windows.contains(frame) ? running->windows.at(frame).get() : nullptr; }
void ShowChanges() { running->ShowChanges(); }
bool IsShowingChanges() { return !running || running->isShowing; }

}  // namespace presenter

using namespace presenter;

int presenterStart(int isOffscreen) {
    // A second start succeeds without doing anything, whatever its argument.
    if (running) return 1;
    if (!isOffscreen && !DisplayAnswers()) return 0;
    // The file is deleted at the end of this function, so it is still there when QApplication
    // reads it.
    QTemporaryFile screen;
    if (isOffscreen && screen.open()) {  // the smallest screen that every dialog must fit
        screen.write(R"({"screens": [{"name": "picture", "width": 1366, "height": 768, "logicalDpi": 96, "logicalBaseDpi": 96}]})");
        screen.flush();
        qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + screen.fileName().toLocal8Bit());
    }
    if (isOffscreen) qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});  // of what such a screen lacks
    // QApplication keeps references to the count and the arguments, so they must live as long as
    // it does.
    static char name[] = "VorskGirdex";
    static char* arguments[] = {name, nullptr};
    static int count = 1;
    // Copied into a string, because a later setlocale may overwrite what this pointer shows.
    const std::string locale = std::setlocale(LC_ALL, nullptr);  // Qt takes the user's, with its decimal comma
    new QApplication(count, arguments);
    std::setlocale(LC_ALL, locale.c_str());
    // Windows come and go with the kit's frames, so closing the last one must not end Qt.
    QApplication::setQuitOnLastWindowClosed(false);
    running = new Presenter_c(isOffscreen);
    return 1;
}

void presenterStop() {
    if (!running) return;
    // running is null before the destructor starts, so WindowOf answers null from then on. Windows
    // and icons go before QApplication, which they need.
    delete std::exchange(running, nullptr);
    ForgetIcons();
    delete qApp;
}

int presenterShowDialog(const char* definition) {
    std::vector<std::string> names;
    // The names are copied first, so that displaying a dialog can change Root's children without
    // upsetting this walk.
    for (const Object_s* object : Root().children)
        if (object->Is("dialog") && (object->Name() == definition || std::string_view(definition) == "all"))
            names.push_back(object->Name());
    for (const std::string& name : names)
        if (!FindDialog(name)) dad_displaydialog(name.c_str(), name.c_str(), nullptr);
    return !names.empty();
}

int presenterSavePictures(const char* folder, void (*print)(const char* text)) {
    for (int turns = 0; turns < 5; ++turns) das_processevents(60);  // until views have their sizes and their content
    ShowChanges();
    // One failure, of the folder or of a file, makes the answer 0, but the other pictures are
    // still tried.
    bool isSaved = QDir().mkpath(folder);
    for (const auto& [id, window] : running->windows)
        if (window->Widget()->isVisible()) isSaved &= SavePictures(FindObject(id)->Name(), *window, QDir(folder), print);
    return isSaved;
}
