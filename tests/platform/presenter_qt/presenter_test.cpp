/*
 * Drives the kit through its C interface and its Qt widgets at once, and checks that each side
 * follows the other. A test describes a dialog as text, Show() reads and displays it, and Press()
 * or a hand-made event plays the user. Work waits in the event loop, so Settle() has to run
 * between an action and the look at its outcome. Callbacks named in the descriptions mostly do no
 * more than raise the shared counter calls, which tells whether and how often the kit called back.
 */
#include "presenter_qt/presenter.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QCheckBox>
#include <QHelpEvent>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QStatusBar>
#include <QTableView>
#include <QThread>
#include <QTimer>
#include <QToolTip>
#include <QTreeView>
#include <QWindow>

#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fenestra/frames.h"
#include "fenestra/lists.h"
#include "fenestra/objects.h"
#include "fenestra/questions.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"
#include "os/input.h"
#include "support/folders.h"

// The kit and its windows, on a screen in memory. Real input from an X server: tests/scenarios/real_input_test.cpp.

namespace drive = fenestra::drive;

namespace {

// Outlives the single test, so SetUp() puts it back to 0; a test that loops over several dialogs
// has to do so itself.
int calls = 0;
const char* countedFormat(const char*, const char*, int, const void*) {
    ++calls;
    return nullptr;
}

int counted() {
    ++calls;
    return 0;
}

// Switches off the button that is just being pressed: attribute 0 is whether a field can be used,
// as the wizard test sees from isEnabled().
int lastStep() {
    const int32_t off = 0;
    dad_setfieldattribute("next", 0, &off);
    return 0;
}

// Runs as the callback of the text field, so the default button changes while the Enter that ended
// the typing is still being handled.
int searchEdited() {
    dad_setdefaultbutton("search");
    return 0;
}

class Presenter : public testing::Test {
protected:
    void SetUp() override {
        static const da_userfunc_entry_t callbacks[] = {{"countedFormat", da_bind<countedFormat>},
                                                        {"counted", da_bind<counted>},
                                                        {"lastStep", da_bind<lastStep>},
                                                        {"searchEdited", da_bind<searchEdited>},
                                                        {}};
        // The descriptions refer to callbacks by these names, so they are made known before a test
        // reads its first one.
        da_addcallbacks(callbacks);
        calls = 0;
        // Qt chooses its platform when the application object is made, so the environment has to
        // be set before presenterStart().
        setenv("QT_QPA_PLATFORM", "offscreen", 1);
        setenv("XDG_RUNTIME_DIR", folder.path().c_str(), 1);
        ASSERT_TRUE(presenterStart(0));
    }
    void TearDown() override {
        dad_deletedialog("shown");
        // The deleted window needs turns of the event loop to go away, and these have to come
        // before the presenter stops.
        Settle();
        presenterStop();
    }

    // Uses the same name and title each time, so a dialog has to be deleted before the next Show()
    // in one test. A failed ASSERT here leaves only this helper, and the test itself goes on.
    void Show(const std::string& fields) {
        writeFile(folder / "shown.ail", "dialog shown \"Shown\" {\n" + fields + "\n}\n");
        ASSERT_EQ(das_readail((folder / "shown.ail").c_str(), nullptr), FNK_ERROR_OK);
        ASSERT_EQ(dad_displaydialog("shown", "shown", nullptr), FNK_ERROR_OK);
        Settle();
    }
    // Several turns, since what is handled in one can post events for the next.
    static void Settle() {
        for (int turn = 0; turn < 4; ++turn) das_processevents(0);
    }
    // Finds a window by its title, not by its kit name, and gives null if there is none. Hidden
    // windows are found as well, so being found doesn't mean being visible.
    static QWidget* Window(const char* title = "Shown") {
        for (QWidget* window : QApplication::topLevelWidgets())
            if (window->windowTitle() == title) return window;
        return nullptr;
    }
    // Sends the event straight to the widget, whether or not it has the focus. The text is what a
    // field inserts; the key alone would type nothing. No release follows.
    static void Press(QWidget* widget, int key, const QString& text = {}) {
        QKeyEvent event(QEvent::KeyPress, key, {}, text);
        QApplication::sendEvent(widget, &event);
        Settle();
    }

    const TemporaryFolder folder;
};

}  // namespace

TEST_F(Presenter, RefusedTextStaysAndHoldsTheDialogOpen) {
    Show("text count \"Count\" TYPE int DEFAULT 3\npushbutton ok \"OK\" CLASS OK CALLBACK counted");
    auto* line = Window()->findChild<QLineEdit*>();
    const QColor usual = line->palette().base().color();
    // One event carries both characters. The result is no int, so Enter must neither reach the OK
    // button nor throw the text away.
    Press(line, Qt::Key_X, "3x");
    Press(line, Qt::Key_Return);
    EXPECT_EQ(calls, 0);
    EXPECT_EQ(line->text().toStdString(), "3x");
    EXPECT_NE(line->palette().base().color(), usual);

    Press(line, Qt::Key_Escape);
    ASSERT_TRUE(Window()) << "the first Esc is for the field";
    EXPECT_EQ(line->text().toStdString(), "3");
    EXPECT_EQ(line->palette().base().color(), usual);

    const int32_t seven = 7, no = 0;
    dad_setfieldvalue("count", &seven);
    // Attribute 2 is whether the user may edit: 0 makes the line read-only. Enter in it still
    // presses OK.
    dad_setfieldattribute("count", 2, &no);
    Settle();
    EXPECT_EQ(line->text().toStdString(), "7");
    EXPECT_TRUE(line->isReadOnly());
    Press(line, Qt::Key_Return);
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(Window());
}

TEST_F(Presenter, AButtonThatWaitsForANameNeedsNoTab) {
    Show("text name \"Name\" TYPE char LENGTH 80 LIVE TRUE CALLBACK counted\ntext note \"Note\" TYPE char LENGTH 80 CALLBACK counted");
    const QList<QLineEdit*> lines = Window()->findChildren<QLineEdit*>();
    for (QLineEdit* line : lines) {
        Press(line, Qt::Key_A, "a");
        Press(line, Qt::Key_B, "b");
    }
    // Waits for the pause in real time, about a second at most, and stops at the first call. Two
    // letters in each field must give one call in all: four would mean a call for each letter.
    for (int turn = 0; turn < 100 && calls == 0; ++turn) {
        QThread::msleep(10);
        Settle();
    }
    EXPECT_EQ(calls, 1) << "once, when the typing pauses; the other field waits for its end";
    EXPECT_EQ(drive::Text("shown", "name"), "ab");
}

TEST_F(Presenter, EnterDoesWhatTheOnlyButtonBesideCancelOffers) {
    Show("text place \"Place\"\nrow { pushbutton make \"Make\" CALLBACK counted; pushbutton cancel \"albl__Cancel\" CLASS CANCEL }");
    // Neither button is of class OK and no default was set, so Enter has only the count of buttons
    // beside Cancel to go by.
    Press(Window()->findChild<QLineEdit*>(), Qt::Key_Return);
    EXPECT_EQ(calls, 1);
}

TEST_F(Presenter, EnterAfterTheLastStepOfAWizardDoesNotCancelAndATypedPositionGoesOn) {
    writeFile(folder / "typed.ail", "action typed \"Typed\" CALLBACK counted ACCELERATOR 7\n");
    ASSERT_EQ(das_readail((folder / "typed.ail").c_str(), nullptr), FNK_ERROR_OK);
    // Cancel has the counting callback too, so an Enter that reached it would show in calls.
    Show("row { pushbutton next \"Next\" CALLBACK lastStep; pushbutton cancel \"albl__Cancel\" CLASS CANCEL CALLBACK counted }");
    QPushButton* next = Window()->findChildren<QPushButton*>().front();
    next->setFocus();
    next->click();
    Settle();
    ASSERT_FALSE(next->isEnabled());
    // Disabling the focused button moves the focus, so the widget is asked for afresh. The nearest
    // candidate is Cancel, and Enter must not press it.
    Press(Window()->focusWidget(), Qt::Key_Return);
    EXPECT_EQ(calls, 0);
    EXPECT_TRUE(Window());
    Press(Window()->focusWidget(), Qt::Key_7, "7");
    EXPECT_EQ(calls, 1);

    QWidget* const wizard = Window();  // the first key has opened the field for positions, and the window manager takes its time
    writeFile(folder / "position.ail", "dialog position \"Position\" { text place \"Place\" TYPE char LENGTH 80 }\n");
    ASSERT_EQ(das_readail((folder / "position.ail").c_str(), nullptr), FNK_ERROR_OK);
    ASSERT_EQ(dad_displaydialog("position", "position", nullptr), FNK_ERROR_OK);
    Settle();
    // Sent to the wizard although the new dialog is open already, as happens to keys typed before
    // the focus has moved. The comma must turn up in the new field.
    Press(wizard->focusWidget(), Qt::Key_Comma, ",");
    EXPECT_EQ(Window("Position")->findChild<QLineEdit*>()->text().toStdString(), ",");
    // TearDown() deletes only the dialog named shown.
    dad_deletedialog("position");
}

TEST_F(Presenter, TheFirstEnterSearchesForWhatWasTyped) {
    Show(
        "text wanted \"Search\" TYPE char LENGTH 80 CALLBACK searchEdited\npushbutton search \"Search\" CALLBACK counted\n"
        "pushbutton all \"All\"");
    auto* line = Window()->findChild<QLineEdit*>();
    Press(line, Qt::Key_A, "a");
    // With two ordinary buttons neither is the only choice. The same Enter has to run the field's
    // callback first, which makes search the default, and then press it.
    Press(line, Qt::Key_Return);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(drive::Text("shown", "wanted"), "a");
}

TEST_F(Presenter, UndoIsForWhatWasTypedSinceEnterAndThenForWhatThatHasDone) {
    writeFile(folder / "undo.ail", "action undo \"Undo\" CALLBACK counted ACCELERATOR \"Ctrl+Z\"\n");
    ASSERT_EQ(das_readail((folder / "undo.ail").c_str(), nullptr), FNK_ERROR_OK);
    Show("text name \"Name\" TYPE char LENGTH 80\npushbutton modify \"Modify\"");
    auto* line = Window()->findChild<QLineEdit*>();
    const auto undo = [line] {
        constexpr int control = 17;
        QKeyEvent event(QEvent::KeyPress, Qt::Key_Z, Qt::ControlModifier);
        // The modifier of the event is for Qt, drive::Key for the key state the kit keeps itself.
        // Both have to say that Ctrl is down, and it is let go afterwards so that later keys don't
        // count as shortcuts.
        drive::Key(control, true);
        QApplication::sendEvent(line, &event);
        Settle();
        drive::Key(control, false);
    };
    Press(line, Qt::Key_A, "a");
    undo();
    EXPECT_EQ(std::pair(line->text().toStdString(), calls), std::pair(std::string(), 0));
    Press(line, Qt::Key_B, "b");
    Press(line, Qt::Key_Return);
    // Enter has taken over "b" and pressed Modify, so there is no fresh typing left to undo. The
    // text stays, and Ctrl+Z goes to the action instead.
    undo();
    EXPECT_EQ(std::pair(line->text().toStdString(), calls), std::pair(std::string("b"), 1));
}

TEST_F(Presenter, AFieldShowsHowItsValueBeginsAndALogItsEnd) {
    Show(
        "text first \"First\"\ntext second \"Second\" DEFAULT \"a value longer than its field\"\n"
        "text log \"Log\" TYPE char MULTILINE TRUE MAXLINES 200 EDITABLE FALSE");
    // Qt leaves the cursor at the end after setText(), which would show the tail of a long value.
    EXPECT_EQ(Window()->findChildren<QLineEdit*>().at(1)->cursorPosition(), 0);
    const QScrollBar* scrolled = Window()->findChild<QPlainTextEdit*>()->verticalScrollBar();
    for (int line = 0; line < 20; ++line) {
        dad_textadd("log", "told\n");
        Settle();
    }
    // Without this the next check would prove nothing: if all lines fitted, value and maximum
    // would both be 0.
    EXPECT_GT(scrolled->maximum(), 0);
    EXPECT_EQ(scrolled->value(), scrolled->maximum());
}

TEST_F(Presenter, ADialogGetsAsLowAsTheRestAllows) {
    Show("text first \"First\" MULTILINE TRUE\ntext second \"Second\" MULTILINE TRUE");
    const QSize before = Window()->size();
    int width = 0, height = 0;
    daf_getframesize("shown", &width, &height);
    EXPECT_EQ(QSize(width, height), before);
    dad_setfieldvisible("second", 0);
    // 10 is less than the dialog can shrink to. The first field keeps its room, and the hidden one
    // must give up its own, which is more than 40.
    daf_setframesize("shown", width, 10);
    Settle();
    EXPECT_EQ(Window()->width(), before.width());
    EXPECT_LT(Window()->height(), before.height() - 40);
}

TEST_F(Presenter, ADoubleClickIsEitherForTheRowOrForItsText) {
    for (const auto& [callback, isEdited] : {std::pair("", true), {"ACTIVATECALLBACK counted", false}}) {
        Show(std::string("table rows ") + callback + " { column name \"Name\" TYPE char LENGTH 20 }");
        dad_tableinsertrow("rows", 1, 0, "one");
        Settle();
        auto* view = Window()->findChild<QTableView*>();
        // Without a callback for it, the double click opens the cell for editing; with one it
        // belongs to the row, and the trigger has to be off.
        EXPECT_EQ(bool(view->editTriggers() & QAbstractItemView::DoubleClicked), isEdited);
        dad_deletedialog("shown");
        Settle();
    }
}

TEST_F(Presenter, AClickOnTheChosenRowCountsWhereItBeginsSomething) {
    for (const auto& [again, callsOfTwo] : {std::pair("", 1), {"CLICKAGAIN TRUE ", 2}}) {
        Show(std::string("table rows ") + again + "CALLBACK counted { column name \"Name\" TYPE char LENGTH 20 EDITABLE FALSE }");
        dad_tableinsertrow("rows", 1, 0, "one");
        Settle();
        auto* view = Window()->findChild<QTableView*>();
        const QPointF place = view->visualRect(view->model()->index(0, 0)).center();
        // Both rounds share the counter. The first click chooses the row and counts in either
        // case; the second finds it chosen and counts only with CLICKAGAIN.
        calls = 0;
        for (int click = 0; click < 2; ++click)
            for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
                QMouseEvent event(type, place, view->viewport()->mapToGlobal(place), Qt::LeftButton, Qt::LeftButton, {});
                // An item view gets its mouse events through the viewport, and place is in the
                // viewport's coordinates.
                QApplication::sendEvent(view->viewport(), &event);
                Settle();
            }
        EXPECT_EQ(calls, callsOfTwo);
        dad_deletedialog("shown");
        Settle();
    }
}

TEST_F(Presenter, ALargeTableCostsWhatItShows) {
    Show("table rows { column number \"Number\" TYPE int FORMATCALLBACK countedFormat }");
    const auto widgets = QApplication::allWidgets().size();
    // row[0] is both the key and the value of the only column, so the number shown in a row tells
    // which row it is.
    for (int32_t row[2] = {1}; row[0] <= 100000; ++row[0]) dad_tableinsertrow("rows", row[0], 0, row);
    dad_tablesetrowselected("rows", 70000, FNK_BY_KEY, 0, 1);
    dad_tableshowrow("rows", 70000, FNK_BY_KEY);
    Settle();
    auto* view = Window()->findChild<QTableView*>();
    EXPECT_EQ(view->model()->rowCount(), 100000);
    // No cell or row may bring a widget of its own, and the formatter may run only for about what
    // is on the screen, not 100000 times.
    EXPECT_EQ(QApplication::allWidgets().size(), widgets);
    EXPECT_LT(calls, 1000);
    EXPECT_NEAR(view->rowAt(0), 70000, 20);

    Press(view, Qt::Key_Down);
    // Text() gives the value of the chosen row, so moving down from key 70000 must reach the kit
    // as 70001.
    EXPECT_EQ(drive::Text("shown", "rows"), "70001");
    dao_setattributes(dao_findobject(1, "column", "number", 0), {{"FORMATCALLBACK", nullptr}});
    // Edits through the model, as a cell editor does. The kit must then hold the 5 instead of
    // 70001.
    view->model()->setData(view->currentIndex(), "5");
    Settle();
    EXPECT_EQ(drive::Text("shown", "rows"), "5");
    Press(view, Qt::Key_End);
    EXPECT_EQ(drive::Text("shown", "rows"), "100000");
    Press(view, Qt::Key_Home);
    EXPECT_EQ(drive::Text("shown", "rows"), "1");
    dad_tabledeleterow("rows", FNK_ALL, FNK_ALL_ROWS, 0);
    Settle();
    EXPECT_EQ(view->model()->rowCount(), 0);
}

TEST_F(Presenter, TheDeleteKeyWorksInListsWhoseMenuDeletes) {
    writeFile(folder / "erase.ail",
              "action erase \"Erase\" CALLBACK counted ACCELERATOR Delete\npopupmenu list_erase { suboption erase }\n");
    ASSERT_EQ(das_readail((folder / "erase.ail").c_str(), nullptr), FNK_ERROR_OK);
    Show("list lines");
    const char* const line = "BEAM 126";
    const int key = 0;
    dad_listsetitems("lines", &line, &key, 1);
    Settle();
    auto* const view = Window()->findChild<QAbstractItemView*>();
    view->setFocus();
    // The action with this accelerator exists, but the list has no menu that offers it yet, so the
    // key must do nothing.
    Press(view, Qt::Key_Delete);
    EXPECT_EQ(calls, 0) << "in a report, say";
    dao_setattributes(dao_findobject(1, "list", "lines", 0), {{"POPUPMENU", "list_erase_popup"}});
    Press(view, Qt::Key_Delete);
    EXPECT_EQ(calls, 1);
}

TEST_F(Presenter, ARowIsRedWhileSomethingIsMissingInIt) {
    Show(
        "table rows { column name \"Name\" TYPE char LENGTH 7; column lost \"Missing file\" TYPE char LENGTH 7 VISIBLE FALSE ALERT TRUE }");
    // Rows are handed over as raw memory: 7 characters and the closing zero make 8 bytes for each
    // column, in the order of the columns.
    constexpr struct { char name[8], lost[8]; } rows[] = {{"whole", ""}, {"broken", "a.wdf"}};
    for (const auto& row : rows) dad_tableinsertrow("rows", 0, 0, &row);
    Settle();
    const auto shown = [](int row, int role) { return Window()->findChild<QTableView*>()->model()->index(row, 0).data(role); };
    EXPECT_FALSE(shown(0, Qt::BackgroundRole).isValid());
    EXPECT_EQ(shown(1, Qt::BackgroundRole).value<QColor>(), QColor(Qt::red));
    // The column itself is invisible, so the tip has to name it: its title, then the value that
    // raised the alert.
    EXPECT_EQ(shown(1, Qt::ToolTipRole).toString(), "Missing file: a.wdf");
}

TEST_F(Presenter, ATreeFollowsTheKitAndTheKitTheUser) {
    Show("treecontrol tree OPENCALLBACK counted CHECKCALLBACK counted");
    dad_treeinsertrow("tree", FNK_TREE_TOP, 1, 0, "Parts");
    dad_treeinsertrow("tree", 1, 2, 0, "Beams");
    dad_treesetrowselected("tree", 0, 1, FNK_BY_KEY, 1);
    Settle();
    auto* view = Window()->findChild<QTreeView*>();
    // Right opens Parts, Down goes to Beams, Space ticks it. Opening and ticking call back once
    // each, hence the 2 below; in the dump the star marks the chosen row.
    for (const int key : {Qt::Key_Right, Qt::Key_Down, Qt::Key_Space}) Press(view, key);
    EXPECT_EQ(drive::Dump("shown"), "shown \"Shown\"\n  treecontrol tree\n    - Parts\n       * [x] Beams\n");
    EXPECT_EQ(calls, 2);

    dad_treedeleterow("tree", 0, 2, FNK_BY_KEY, 0);
    Settle();
    EXPECT_EQ(view->model()->rowCount(view->model()->index(0, 0)), 0);
}

TEST_F(Presenter, ALongJobHearsOnlyItsCancel) {
    Show("text place \"Place\" DEFAULT here\ncheckbutton wide \"Wide\"\npushbutton more \"More\" CALLBACK counted");
    auto* line = Window()->findChild<QLineEdit*>();
    auto* check = Window()->findChild<QCheckBox*>();
    line->setFocus();
    // Changed in the widget only, while the kit still holds "here". The end of the test expects
    // the kit's value back.
    line->setText("there");
    ASSERT_EQ(dad_displayprogressdialog("Working", nullptr, "Job", nullptr, "", 1), FNK_ERROR_OK);
    // These clicks come during the job, so neither the tick nor the callback of More may get
    // through.
    check->click();
    Window()->findChild<QPushButton*>()->click();
    EXPECT_EQ(dad_getprogressdialogstatus(), 0);
    while (!Window("Job")->isVisible()) dad_getprogressdialogstatus();
    EXPECT_EQ(Window("Job")->windowHandle()->transientParent(), Window()->windowHandle()) << "which has the keys again afterwards";
    // The only button of the progress window is its cancel. The status goes from 0 to 1 once it
    // was pressed.
    Window("Job")->findChild<QPushButton*>()->click();
    EXPECT_EQ(dad_getprogressdialogstatus(), 1);
    EXPECT_FALSE(Window("Job")->findChild<QPushButton*>()->isEnabled()) << "it shows that it was pressed, however long the way back is";
    writeFile(folder / "told.ail", "dialog told \"Told\" { text why \"Why\" }\n");
    ASSERT_EQ(das_readail((folder / "told.ail").c_str(), nullptr), FNK_ERROR_OK);
    dad_displaydialog("told", "told", nullptr);
    dad_getprogressdialogstatus();
    dad_deleteprogressdialog();
    // Looked at before the next Settle(): deleting has to hide the window at once, even if the
    // object goes later.
    EXPECT_FALSE(Window("Job") && Window("Job")->isVisible()) << "though the loop may not come to its turn for long";
    Window()->activateWindow();  // as a window manager does
    Settle();
    EXPECT_EQ(QApplication::activeWindow(), Window("Told")) << "what the job had to tell";
    dad_deletedialog("told");
    Settle();
    EXPECT_EQ(calls, 0);
    EXPECT_FALSE(Window("Job"));
    EXPECT_EQ(line->text().toStdString(), "here") << "what was not heard doesn't stay on the screen";
    EXPECT_FALSE(check->isChecked());
}

TEST_F(Presenter, AQuestionThatIsClosedHasNoAnswer) {
    for (const auto& [key, answer] : {std::pair{Qt::Key_Return, 1}, {Qt::Key_Escape, 0}}) {
        // The question returns only when it is answered, so the key is queued beforehand and
        // arrives while the question waits.
        QTimer::singleShot(0, [key = key] {
            QKeyEvent event(QEvent::KeyPress, key, {});
            QApplication::sendEvent(Window("Ask"), &event);
        });
        EXPECT_EQ(dad_displayquestiondialog("Ask", nullptr, nullptr, "Delete?", "Yes", "No", nullptr, nullptr, nullptr, nullptr), answer);
    }
}

TEST_F(Presenter, PointerMovesAreMergedAndNothingStaysPressed) {
    ASSERT_TRUE(daw_createworkarea("area", nullptr, nullptr, "world", "Area"));
    daw_displayworkarea("area", nullptr);
    Settle();
    // Static, because the callback is a plain function pointer and can't capture anything.
    static std::vector<double> heard;
    heard.clear();
    das_seteventcallback([](fnk_event_t* event) {
        heard.push_back(event->x[0]);
        return 0;
    });
    QWidget* canvas = Window("Area")->focusProxy();
    const auto mouse = [&](QEvent::Type type, int x, Qt::MouseButton button) {
        QMouseEvent event(type, QPointF(x, 10), QPointF(x, 10), button, button, {});
        QApplication::sendEvent(canvas, &event);
    };
    // Nothing is settled in between, so all events pile up. Moves 1 to 100 become one at 100, the
    // press keeps them apart from the rest, and 101 to 200 become one at 200.
    for (int x = 1; x <= 200; ++x) {
        mouse(QEvent::MouseMove, x, Qt::NoButton);
        if (x == 100) mouse(QEvent::MouseButtonPress, x, Qt::LeftButton);
    }
    Settle();
    EXPECT_EQ(heard, (std::vector<double>{100, 200})) << "but not across a press";

    drive::Key(17, true);
    QEvent away(QEvent::WindowDeactivate);
    // A window that loses the focus won't see the key go up, so Ctrl has to be released for it.
    QApplication::sendEvent(Window("Area"), &away);
    Settle();
    EXPECT_FALSE(os::GetKeyState(17));

    mouse(QEvent::MouseButtonPress, 5, Qt::LeftButton);
    Window("Area")->close();
    // The release comes after the close but before Settle(), while the canvas pointer is still
    // used; the area must close all the same.
    mouse(QEvent::MouseButtonRelease, 5, Qt::LeftButton);
    Settle();
    EXPECT_EQ(daw_getworkareastate("area"), 1);
    EXPECT_FALSE(Window("Area"));
    // The callback would otherwise stay in place for the tests that follow.
    das_seteventcallback(nullptr);
}

TEST_F(Presenter, AMessageLongerThanItsLineCanBeReadAndLeadsToTheOthers) {
    writeFile(folder / "main.ail",
              "action readAll \"Show all\" CALLBACK counted\nframe main_of_test TITLE \"Main of test\" MESSAGEACTION readAll\n");
    ASSERT_EQ(das_readail((folder / "main.ail").c_str(), nullptr), FNK_ERROR_OK);
    ASSERT_EQ(daf_displayhostedmdiframe("main_of_test"), FNK_ERROR_OK);
    // More than 2000 characters, so it can't fit into the line and the tip has to hold it in full.
    const std::string message = "Parts that touched each other now stand apart: " + std::string(2000, 'x') + " at the end";
    daf_setstatusbartext("main_of_test", "status_text_1", message.c_str());
    Settle();
    auto* line = Window("Main of test")->findChild<QStatusBar*>()->findChild<QLabel*>();
    const auto tip = [line] {
        QHelpEvent event(QEvent::ToolTip, {1, 1}, line->mapToGlobal(QPoint(1, 1)));
        QApplication::sendEvent(line, &event);
        return QToolTip::text().toStdString();
    };
    EXPECT_NE(tip().find(message), std::string::npos) << tip();
    daf_setstatusbartext("main_of_test", "status_text_1", "Model saved.");
    Settle();
    EXPECT_EQ(tip().find("Model saved."), std::string::npos) << "that is read where it stands";

    // A release alone counts as the click, and it runs the action named by MESSAGEACTION.
    QMouseEvent click(QEvent::MouseButtonRelease, QPointF(1, 1), QPointF(1, 1), Qt::LeftButton, Qt::NoButton, {});
    QApplication::sendEvent(line, &click);
    Settle();
    EXPECT_EQ(calls, 1);
    // The frame is no dialog, so TearDown() doesn't take it away.
    dao_deleteobject(dao_findobject(1, "frame", "main_of_test", 0));
    Settle();
}
