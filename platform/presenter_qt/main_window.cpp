/*
 * Shows the main frame with its menus, toolbars and messages, and the views as tabs, inner windows
 * or windows of their own. Update brings the widgets in line with the kit's objects; what the user
 * does goes back through Send as a call of drive, and its result returns with a later Update.
 * Main_c must exist before a view can be put inside it, for its central widget is the area that
 * ViewsOf hands out. The arrangement of views and of toolbars is kept in the registry and read
 * again when the main window is built and first filled.
 */
#include "presenter_qt/main_window.h"

#include "fenestra/frames.h"
#include "fenestra/inside/toolbars.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"
#include "presenter_qt/controls.h"
#include "presenter_qt/menus.h"
#include "presenter_qt/work_area.h"

namespace presenter {
namespace {

// Qt offers a key to the parents of the focused widget until one accepts it, so what arrives at
// the window was left over. Press and release both end here.
void PassKeysOn(QWidget* window) {  // those that no widget in it has taken
    Filter(window, [](QEvent& event) {
        const bool isKey = event.type() == QEvent::KeyPress || event.type() == QEvent::KeyRelease;
        if (isKey) SendKey(static_cast<QKeyEvent&>(event));
        return isKey;
    });
}

// The cast relies on Main_c, which sets a QMdiArea as its central widget. `main` must not be null.
QMdiArea* ViewsOf(QMainWindow* main) { return static_cast<QMdiArea*>(main->centralWidget()); }

// The user's choice between tabs and windows side by side is kept for the next start; the places of the windows are in the model.
constexpr const char* arrangementSection = "Frames\\views";

void KeepArrangementOfViews(bool asTabs) {
    const int32_t value = asTabs;
    das_setregistryvalue(arrangementSection, "TABS", 1, &value);
}

// Until the user has chosen, the views are tabs: 1 is both the initial value and the standard.
bool WereTabs() {
    int32_t value = 1;
    const int32_t standard = 1;
    das_getregistryvalue(arrangementSection, "TABS", 1, &value, &standard);
    return value != 0;
}

void ShowTabs(QMdiArea* views) {
    views->setViewMode(QMdiArea::TabbedView);
    // The tab bar exists only once the area is in tabbed mode, so the mode has to be set first.
    auto* tabs = views->findChild<QTabBar*>({}, Qt::FindDirectChildrenOnly);
    tabs->setExpanding(false);
    // A click on a tab must not take the keyboard away from the view.
    tabs->setFocusPolicy(Qt::NoFocus);
}

// --- Toolbars ------------------------------------------------------------------------------------

class Toolbar_c : public QToolBar {
public:
    explicit Toolbar_c(const Object_s& bar) : name(bar.Name()) {
        setObjectName(Q(name));
        setWindowTitle(LabelOf(bar));
        setFloatable(false);
        layout()->setSpacing(0);
        // `triggered` comes from the user alone, not from setVisible in ShowToolbars, so showing a
        // bar sends nothing back. The name is copied because the bar may be gone when the input
        // runs.
        On(toggleViewAction(), &QAction::triggered, [name = name](bool on) { Send([=] { drive::ShowToolbar(name, on); }); });
    }

    void Show(const Object_s& bar) {
        const int size = SearchRoot("globals", "globals")->Switch("LARGEICONS", false) ? 32 : 20;
        setIconSize({size, size});
        std::vector<int> now;
        for (const Object_s* entry : bar.children) now.push_back(entry->id);
        // The buttons are built anew only if the entries or their order differ; otherwise the loop
        // below just refreshes their state.
        if (now != entries) {
            qDeleteAll(actions());
            for (Object_s* entry : bar.children) Add(*entry);
            entries = now;
        }
        // Actions and children run in step: Add makes exactly one action for each child,
        // separators and menus included. An entry without an action would shift all that follow.
        for (int i = 0; QAction * action : actions()) {
            Object_s& entry = *bar.children[i++];
            action->setVisible(entry.Switch("VISIBLE", true));
            action->setEnabled(IsEntryEnabled(entry));
            if (!action->isSeparator() && !entry.Is("optionmenu")) action->setToolTip(TipOf(entry));
            // setChecked does not emit `triggered`, so the kit's value is not sent back as a
            // click.
            if (entry.Is("checkoption")) action->setChecked(CheckValue(entry));
            if (entry.Is("optionmenu")) ShowItems(static_cast<QComboBox*>(widgetForAction(action)), entry);
        }
    }

private:
    static QString TipOf(const Object_s& entry) {  // with its keys, which the user may change
        const Object_s* named = ActionOf(entry);
        const std::string keys = named ? named->Text("ACCELERATOR") : "";
        return LabelOf(entry) + (keys.empty() ? "" : " (" + Q(keys) + ')');
    }

    void Add(Object_s& entry) {
        if (entry.Is("separator")) return void(addSeparator());
        if (entry.Is("optionmenu")) return AddMenu(entry);
        // The label is plain text here, so an ampersand is doubled, else Qt would take it for a
        // mnemonic mark.
        QAction* action = addAction(IconOf(entry), LabelOf(entry).replace('&', "&&"));
        const Object_s* named = ActionOf(entry);
        action->setCheckable(entry.Is("checkoption"));
        On(action, &QAction::triggered, [action, bar = name, button = entry.Name()] {
            // Qt has already flipped the button when this runs. Flipping it back keeps it at the
            // kit's value until Show sets the new one; toggle() does not emit `triggered`, so this
            // does not call itself.
            if (action->isCheckable()) action->toggle();  // the kit will tell
            Send([=] { drive::PressToolButton(bar, button); });
        });
        if (!named || !named->Find("COMMAND") || !entry.parent->Find("ACTIVATECALLBACK")) return;
        // The first click of the two has already pressed the button. The second is swallowed, for
        // Qt would otherwise treat it as another press.
        Filter(widgetForAction(action), [bar = name, button = entry.Name()](QEvent& event) {
            if (event.type() == QEvent::MouseButtonDblClick) Send([=] { drive::DoubleClickToolButton(bar, button); });
            return event.type() == QEvent::MouseButtonDblClick;
        });
    }

    void AddMenu(const Object_s& entry) {
        auto* box = new QComboBox;
        box->setFocusPolicy(Qt::NoFocus);
        box->setSizeAdjustPolicy(QComboBox::AdjustToContents);
        box->setToolTip(LabelOf(entry));
        // `activated` is emitted for the user's choice only, so filling the box sends nothing.
        On(box, &QComboBox::activated, [id = entry.id, frame = FrameOf(entry)->Name(), option = entry.Name()](int index) {
            if (const Object_s* menu = FindObject(id))
                Send([=, item = ItemText(*menu, index)] { drive::SetToolOption(frame, option, item); });
        });
        addWidget(box);
    }

    const std::string name;
    // The identifiers of the children that the present actions were made for, in their order.
    std::vector<int> entries;
};

// --- The messages of commands --------------------------------------------------------------------

// Where a message is longer than its line it ends in "…", and the whole of it is the tip. A click runs the frame's MESSAGEACTION.
class Message_c : public QLabel {
public:
    explicit Message_c(const Object_s& frame) : action(frame.Text("MESSAGEACTION")) {
        // The width of the text is ignored, so a long message cannot widen the window.
        setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        if (!action.empty()) setCursor(Qt::PointingHandCursor);
    }

private:
    // With 400 pixels and a second message of 120, the first may take 280. If the second needs
    // 300, it is counted with 200, which leaves 200 for the first; should that need just 150, the
    // second gets the remaining 250. A text that begins with the separator, or has none, is
    // treated as one message.
    QString Shown() const {  // the second of two messages has half of the line, or as much as it needs
        const QFontMetrics font = fontMetrics();
        const int room = contentsRect().width();
        const qsizetype second = std::max(text().indexOf(" -- "), qsizetype(0));
        const int first = room - std::min(font.horizontalAdvance(text().mid(second)), room / 2);
        if (!second || font.horizontalAdvance(text()) <= room) return font.elidedText(text(), Qt::ElideRight, room);
        const QString before = font.elidedText(text().left(second), Qt::ElideRight, first);
        return before + font.elidedText(text().mid(second), Qt::ElideRight, room - font.horizontalAdvance(before));
    }

    // Only the drawing is shortened; text() stays whole, and the tip compares the two to see
    // whether anything was cut off.
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        style()->drawItemText(&painter, contentsRect(), Qt::AlignLeft | Qt::AlignVCenter, palette(), isEnabled(), Shown(),
                              foregroundRole());
    }

    bool event(QEvent* event) override {
        if (event->type() == QEvent::ToolTip) {
            const Object_s* named = SearchRoot("action", action);
            // The tip is rich text, so signs like < in a message are escaped. If nothing is cut
            // off and there is no action, the tip is empty, and showText then shows none.
            QString tip = Shown() == text() ? QString() : "<p>" + text().toHtmlEscaped() + "</p>";
            if (named) tip += "<p><i>" + LabelOf(*named).toHtmlEscaped() + "</i></p>";
            QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(), tip, this);
            return true;
        }
        return QLabel::event(event);
    }

    void mouseReleaseEvent(QMouseEvent* event) override {
        if (event->button() == Qt::LeftButton && !action.empty()) Send([action = action] { drive::RunAction(action); });
    }

    const std::string action;
};

// --- The main window -----------------------------------------------------------------------------

class Main_c : public QMainWindow, public Window_i {
public:
    explicit Main_c(const Object_s& frame) : name(frame.Name()), section("Frames\\" + name) {
        auto* views = new QMdiArea;
        views->setBackground(palette().window().color().darker(112));
        views->setTabsClosable(true);
        views->setTabsMovable(true);
        views->setDocumentMode(true);
        views->setFocusPolicy(Qt::NoFocus);
        if (WereTabs()) ShowTabs(views);
        setCentralWidget(views);
        for (QLabel*& field : status) {
            // The first of the five fields takes the messages and all the room that is left; the
            // others stand at the right in the size of their text.
            field = &field == status ? new Message_c(frame) : new QLabel;
            field->setTextFormat(Qt::PlainText);
            field->setContentsMargins(6, 1, 6, 1);
            &field == status ? statusBar()->addWidget(field, 1) : statusBar()->addPermanentWidget(field);
        }
        setFocusPolicy(Qt::ClickFocus);
        PassKeysOn(this);
        ReportPlace(this, name);

        const Frame_s& state = *FrameState(&frame);
        const QRect room = screen()->availableGeometry(), wanted(state.x, state.y, state.width, state.height);
        // A place that is not wholly on the screen, as after a change of monitors, is given up:
        // the window is maximized, and its normal size is the free area less 40 pixels on each
        // side.
        setGeometry(room.contains(wanted) ? wanted : room.marginsRemoved({40, 40, 40, 40}));
        if (state.isMaximized || !room.contains(wanted)) setWindowState(Qt::WindowMaximized);
    }

    QWidget* Widget() override { return this; }

    void Update(const Object_s& frame, const Changes_s& changes) override {
        const Frame_s& state = *FrameState(&frame);
        setWindowTitle(Q(frame.Text("TITLE")));
        for (int i = 0; i < 5; ++i) {
            const auto text = state.status.find("status_text_" + std::to_string(i + 1));
            // A text that is missing clears its field. Line breaks and runs of blanks become
            // single blanks, as the field has one line.
            status[i]->setText(text != state.status.end() ? Q(text->second).simplified() : "");
        }
        // The exchange stands first so that it runs each time; behind the other test it could be
        // skipped, and `menu` would keep an old name.
        if (std::exchange(menu, frame.Text("MENU")) != menu || changes.isRestructured) FillMenuBar(menuBar(), menu);
        if (changes.isRestructured || changes.areEntriesChanged || !changes.objects.empty()) ShowToolbars(frame);
        if (changes.isMoved && !state.isMeasured) resize(state.width, state.height);
        if (changes.isRaised && isVisible()) {
            raise();
            activateWindow();
        }
        // Last, so that the window appears with its menus and toolbars already in place.
        if (state.isHidden != isHidden()) setVisible(!state.isHidden);
    }

private:
    void ShowToolbars(const Object_s& frame) {
        // Bars whose object is gone are deleted first, which also takes them out of the window.
        std::erase_if(toolbars, [](const auto& each) { return !FindObject(each.first); });
        bool isChanged = false;
        for (const Object_s* described : frame.children) {
            if (!described->Is("toolbar")) continue;
            auto& bar = toolbars[described->id];
            if (!bar) {
                bar = std::make_unique<Toolbar_c>(*described);
                const std::string side = described->Text("SIDE");
                addToolBar(side == "LEFT"     ? Qt::LeftToolBarArea
                           : side == "RIGHT"  ? Qt::RightToolBarArea
                           : side == "BOTTOM" ? Qt::BottomToolBarArea
                                              : Qt::TopToolBarArea,
                           bar.get());
                // Hidden whether it is wanted or not: the comparison below then finds a wanted bar
                // still hidden, shows it and notes the change.
                bar->hide();
                // Half a second passes between lifting or dropping a bar and saving, so the state
                // is not taken in the middle of the move. With `this` as its context the timer
                // lapses if the window is deleted.
                On(bar.get(), &QToolBar::topLevelChanged, [this] { QTimer::singleShot(500, this, [this] { KeepArrangement(); }); });
            }
            const bool isShown = IsToolbarShown(*described);
            if (isShown) bar->Show(*described);
            if (isShown == bar->isHidden()) {
                bar->setVisible(isShown);
                isChanged = true;
            }
        }
        // restoreState finds bars by their object names, so they must exist before. It may also
        // show or hide them, hence the second pass, which sets them right again. The flag is set
        // before the call, so there is no third.
        if (!std::exchange(isRestored, true) && RestoreArrangement()) ShowToolbars(frame);
        if (isChanged) WrapToolbars();
    }

    // Until the user arranges them, toolbars fill line after line.
    void WrapToolbars() {
        if (isArranged) return;
        std::map<Qt::ToolBarArea, int> filled;
        for (const auto& [id, bar] : toolbars) {
            const bool isUpright = bar->orientation() == Qt::Vertical;
            const int length = bar->isHidden() ? 0 : isUpright ? bar->sizeHint().height() : bar->sizeHint().width();
            int& line = filled[toolBarArea(bar.get())];
            // With a width of 1000 and bars of 600, 300 and 200, the first two fill 900 and the
            // third would reach 1100, so it begins a new line of 200. A hidden bar has length 0
            // and causes no break, nor does the first bar of a line.
            const bool breaks = length && line && line + length > (isUpright ? height() - 150 : width());
            // Only breaks that differ are touched, since this runs at each resize.
            if (breaks != toolBarBreak(bar.get())) breaks ? insertToolBarBreak(bar.get()) : removeToolBarBreak(bar.get());
            line = breaks ? length : line + length;
        }
    }

    void KeepArrangement() {
        // From now on WrapToolbars leaves the bars where the user has put them.
        isArranged = true;
        // The state is binary; base64 makes it a text without zero bytes, which can be passed as a
        // C string.
        das_setregistryvalue(section.c_str(), "Arrangement", 4, saveState().toBase64().constData());
    }

    bool RestoreArrangement() {
        const char* kept = nullptr;
        das_getregistryvalue(section.c_str(), "Arrangement", 4, &kept, nullptr);
        // If nothing is kept, or Qt rejects it, the bars count as not arranged and go on wrapping.
        return isArranged = kept && restoreState(QByteArray::fromBase64(kept));
    }

    void resizeEvent(QResizeEvent*) override { WrapToolbars(); }
    // Tab does not move the focus in this window, so it stays an ordinary key and can reach
    // PassKeysOn.
    bool focusNextPrevChild(bool) override { return false; }

    const std::string name, section;
    std::string menu;
    QLabel* status[5];
    // By the identifier of the toolbar object. The members are destroyed before the base class, so
    // each bar leaves the window before Qt deletes the remaining children.
    std::map<int, std::unique_ptr<Toolbar_c>> toolbars;
    bool isRestored = false, isArranged = false;
};

// --- Work areas ----------------------------------------------------------------------------------

class View_c : public Window_i {
public:
    View_c(const Object_s& frame, QMainWindow* main) {
        // Used without a test: MakeViewWindow makes a view only for a frame that has a work area.
        const Object_s& described = *SearchObject(const_cast<Object_s&>(frame), "workarea", {});
        const Frame_s& state = *FrameState(&frame);
        const std::string name = frame.Name();
        area = new WorkArea_c(described);
        const bool floats = described.Text("WORKAREATYPE") == "ZOOM" && described.Text("PARENT") != "FNK_MDI_PARENT";
        if (!main || floats) {
            window = area;
            QRect place(state.x, state.y, state.width, state.height);
            if (main) {  // it stays above the main window, and begins where it hides neither menu nor tools
                area->setParent(main, Qt::Dialog | Qt::WindowTitleHint | Qt::WindowMinMaxButtonsHint | Qt::WindowCloseButtonHint);
                constexpr int titleAndTools = 70;  // the line of tools comes with it
                const QPoint free = main->centralWidget()->mapToGlobal(QPoint(0, titleAndTools));
                // If the inside of the main window begins at (100, 130), the free corner is (100,
                // 200): a view at (110, 150) moves to (110, 200), one at (300, 400) stays. A view
                // that begins outside the main window, perhaps on another screen, is not moved.
                if (main->frameGeometry().contains(place.topLeft()))
                    place.moveTo(std::max(place.x(), free.x()), std::max(place.y(), free.y()));
            } else {
                area->setParent(nullptr, Qt::Window);
            }
            area->setGeometry(place);
            ReportPlace(area, name);
            return;
        }
        views = ViewsOf(main);
        window = inner = views->addSubWindow(area);
        // Closing must not delete it: the kit decides on that, and the destructor does the
        // deleting.
        inner->setAttribute(Qt::WA_DeleteOnClose, false);
        inner->setWindowIcon(IconNamed("CreateView"));
        for (QAction* action : inner->actions()) action->setShortcuts(QList<QKeySequence>());  // the keys are the kit's
        inner->resize(QSize(state.width, state.height).boundedTo(views->size()));
        if (views->viewMode() != QMdiArea::TabbedView) inner->move(state.x, state.y);
        ReportPlace(inner, name);
        On(inner, &QMdiSubWindow::windowStateChanged, [name, views = views](Qt::WindowStates old, Qt::WindowStates now) {
            // `now & ~old` holds the states that are new. An activation that comes from showing
            // changes is the kit's own doing and is not reported as the user's.
            if (now & ~old & Qt::WindowActive && !IsShowingChanges()) Send([name] { drive::FocusFrame(name); });
            // Maximizing one view among windows side by side turns them all into tabs. The mode
            // changes in the next turn of the event loop, not in the midst of the inner window's
            // own change.
            if (now & ~old & Qt::WindowMaximized && views->viewMode() != QMdiArea::TabbedView)
                QTimer::singleShot(0, views, [views] {
                    ShowTabs(views);
                    KeepArrangementOfViews(true);
                });
        });
    }
    ~View_c() override {
        // `window` is null if Qt has already deleted it along with its parent. `views` may be gone
        // then too, so it is used only after that test, and the mode is read before the removal.
        const bool hasTabs = inner && window && views->viewMode() == QMdiArea::TabbedView;
        // This takes the inner window out without deleting it; the work area in it goes with the
        // delete that follows.
        if (inner && window) views->removeSubWindow(inner);
        delete window;
        QMdiSubWindow* next = hasTabs ? views->currentSubWindow() : nullptr;
        if (next && !next->isMaximized()) next->showMaximized();  // else it lies among the tabs in a size of its own
    }

    QWidget* Widget() override { return window; }

    void Update(const Object_s& frame, const Changes_s& changes) override {
        const Frame_s& state = *FrameState(&frame);
        // Read before anything below shows the window, for it also decides about the focus at the
        // end.
        const bool appears = !state.isHidden && window->isHidden();
        window->setWindowTitle(Q(frame.Text("TITLE")));
        area->Update(changes);
        // Among tabs a view is maximized when it appears. Side by side that happens only if the
        // kit has moved it to the maximized state, and the handler in the constructor then changes
        // to tabs. All else merely follows isHidden.
        if (inner && (views->viewMode() == QMdiArea::TabbedView ? appears : changes.isMoved && state.isMaximized))
            inner->showMaximized();
        else if (state.isHidden != window->isHidden())
            window->setVisible(!state.isHidden);
        // Put off until the present updates are through, so that none of them activates another
        // view afterwards.
        if (changes.isLowered && inner) QTimer::singleShot(0, views, [views = views] { views->activateNextSubWindow(); });
        // Other updates must leave the focus alone, or a mere change of contents would take it
        // from where the user is typing.
        if (!appears && !changes.isRaised) return;
        inner ? views->setActiveSubWindow(inner) : window->raise();
        area->setFocus();
    }

private:
    // Either the work area itself or the inner window around it. Qt may delete it with its parent;
    // the pointer then becomes null and the destructor leaves it alone.
    QPointer<QWidget> window;
    WorkArea_c* area;
    QMdiArea* views = nullptr;
    // Null for a view in a window of its own; `views` is then null as well.
    QMdiSubWindow* inner = nullptr;
};

}  // namespace

std::unique_ptr<Window_i> MakeMainWindow(const Object_s& frame) { return std::make_unique<Main_c>(frame); }

// Null for a frame without a work area. The cast is there because SearchObject takes an object
// that is not const.
std::unique_ptr<Window_i> MakeViewWindow(const Object_s& frame, QMainWindow* main) {
    return SearchObject(const_cast<Object_s&>(frame), "workarea", {}) ? std::make_unique<View_c>(frame, main) : nullptr;
}

void ArrangeViews(QMainWindow* main, bool isTiled) {
    QMdiArea* views = ViewsOf(main);
    // Tiling and cascading need separate windows, so the tabs end first, and that counts as the
    // user's choice for the next start.
    views->setViewMode(QMdiArea::SubWindowView);
    KeepArrangementOfViews(false);
    isTiled ? views->tileSubWindows() : views->cascadeSubWindows();
    for (QMdiSubWindow* inner : views->subWindowList())
        static_cast<WorkArea_c*>(inner->widget())->ReportSize();  // the kit has guessed another one meanwhile
}

}  // namespace presenter
