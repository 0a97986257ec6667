/*
 * Turns the kit's description of a dialog into Qt widgets and keeps them in step with it. A
 * Dialog_c owns the window or dock widget; its Update builds a Content_c at the first call and
 * again after a restructuring, lets it show the changes, and then places, shows and focuses the
 * window. Content_c walks the object tree once, through Lines, AddLine, SideBySide and Add, and
 * from then on keeps ids and looks the objects up anew, since they may be gone. What the user does
 * goes the other way, to the kit, through Send and SendKey.
 */
#include "presenter_qt/dialog.h"

#include <QWindow>

#include "fenestra/inside/current.h"
#include "fenestra/inside/fields.h"
#include "presenter_qt/controls.h"
#include "presenter_qt/menus.h"

namespace presenter {
namespace {

using Objects_t = std::vector<Object_s*>;

// Works on a copy of the child list, so callers may take elements out of the result without
// touching the object tree.
Objects_t Managed(const Object_s& parent) {
    Objects_t children = parent.children;
    std::erase_if(children, [](const Object_s* child) { return !child->Switch("MANAGED", true) || child->Is("group"); });
    return children;
}

bool IsBox(const Object_s& object) { return object.Is("container") || object.Is("maincontainer") || object.Is("subframe"); }
bool IsAllButtons(const Object_s& object) {
    return !object.children.empty() && std::ranges::all_of(object.children, [](const Object_s* child) { return child->Is("pushbutton"); });
}
bool IsButtons(const Object_s& object) { return object.Is("pushbutton") || (object.Is("row") && IsAllButtons(object)); }
// Recursive: a container or row with a list somewhere inside is tall as well, so the spare height
// is passed down through the levels to the list. A subframe without children counts too.
bool IsTall(const Object_s& object) {  // takes the room that is left
    return object.Is("list") || object.Is("table") || object.Is("treecontrol") || object.Is("workarea") || object.Is("tabbedwindow") ||
           object.Switch("MULTILINE", false) || (object.Is("subframe") && object.children.empty()) ||
           std::ranges::any_of(object.children, [](const Object_s* child) { return IsTall(*child); });
}
// The test for tallness keeps out text with MULTILINE, which gets its label above it instead of
// beside it.
bool IsInput(const Object_s& object) { return (object.Is("text") || object.Is("optionmenu") || object.Is("scale")) && !IsTall(object); }
// Put uses the answer as a stretch factor, 1 or 0. Buttons that fill a box by themselves share its
// width, while the same buttons in a row keep their own size, as a row is no box. Such a box is
// not wide on account of its buttons.
bool IsWide(const Object_s& object) {
    return IsInput(object) || IsTall(object) || (IsBox(object) && object.Find("LABEL")) ||
           (object.Is("pushbutton") && object.Find("HEIGHT")) ||
           (object.Is("pushbutton") && IsBox(*object.parent) && IsAllButtons(*object.parent)) ||
           (!IsAllButtons(object) && std::ranges::any_of(object.children, [](const Object_s* child) { return IsWide(*child); }));
}

class Form_c : public QScrollArea {  // scrolls only where the screen is too small
public:
    // QScrollArea limits its own hint to a size derived from the font. The full size of the
    // contents is given instead, so that the window is made large enough to do without scroll
    // bars.
    QSize sizeHint() const override { return widget()->sizeHint().expandedTo(widget()->minimumSizeHint()); }
    // Half the screen at most, else a form larger than the screen would keep the window from being
    // made small enough to fit on it.
    QSize minimumSizeHint() const override { return sizeHint().boundedTo(screen()->availableSize() / 2); }
};

class Content_c : public QWidget {
public:
    // A last line of nothing but buttons is taken out of the form and put below the scroll area,
    // where it stays in view. Of a text, a container and a row with OK and Cancel, the first two
    // go into the form. The form is built first, so its objects stand before the bottom buttons in
    // `order`.
    explicit Content_c(const Object_s& frame) : frameName(frame.Name()) {
        Object_s* dialog = FindDialog(frameName);
        Objects_t lines = dialog ? Managed(*dialog) : Objects_t();
        // A single maincontainer is opened up, because its last line could not be recognised as
        // the row of buttons otherwise.
        if (lines.size() == 1 && lines[0]->Is("maincontainer")) lines = Managed(*lines[0]);
        Object_s* buttons = !lines.empty() && IsButtons(*lines.back()) ? lines.back() : nullptr;
        if (buttons) lines.pop_back();

        auto* column = new QVBoxLayout(this);
        const int margin = FrameState(&frame)->kind == Frame_s::Bar ? 2 : 12;
        column->setContentsMargins(margin, margin, margin, margin);
        column->setSpacing(12);
        if (frame.Find("MENU")) {
            auto* bar = new QMenuBar;
            FillMenuBar(bar, frame.Text("MENU"));
            column->setMenuBar(bar);
        }
        auto* form = new Form_c;
        form->setFrameShape(QFrame::NoFrame);
        form->setWidgetResizable(true);
        form->setFocusPolicy(Qt::NoFocus);
        form->setWidget(WithLayout(new QWidget, Lines(lines), true));
        // The hint of the form is read from the widget inside it, so a change in there has to be
        // passed on to the outer layout, which would go on using the old size. Returning false
        // lets the event reach the widget as well.
        Filter(form->widget(), [form](QEvent& event) {
            if (event.type() == QEvent::LayoutRequest) form->updateGeometry();
            return false;
        });
        column->addWidget(form, 1);
        if (buttons) {
            auto* row = new QHBoxLayout;
            row->setSpacing(6);
            row->addStretch();
            // A button that stands alone is handled as a row of one.
            for (Object_s* button : buttons->Is("row") ? Managed(*buttons) : Objects_t{buttons}) {
                bottom += static_cast<QPushButton*>(Add(*button).widget);
                row->addWidget(bottom.back());
            }
            column->addLayout(row);
        }
    }

    // Answers whether something has appeared, gone or got another text, so that the size may be another.
    bool Show(const Changes_s& changes) {
        // The first call reports a new shape in any case, so that Dialog_c gives the window its
        // size.
        bool isReshaped = isNew;
        const QWidget* standard = DefaultButton();
        for (const int id : order) {
            Object_s* object = FindObject(id);
            if (!object) continue;
            const Control_s& control = controls.at(id);
            const bool isVisible = IsOn(*object, "VISIBLE"), isSensitive = IsOn(*object, "SENSITIVE");
            for (QWidget* widget : {control.widget, static_cast<QWidget*>(control.label)}) {
                if (!widget) continue;
                // Must come before the widget is hidden or disabled below, since that is when Qt
                // would move the focus on.
                if (focusWidget() == widget && !(isVisible && isSensitive)) setFocus();  // else it goes on to the next, perhaps to Cancel
                // Qt counts a widget that has not been shown yet as hidden, so for new ones only
                // those that are to stay away need a call. Later, isHidden() equal to isVisible
                // means that the two disagree: hidden is true and visible is wanted. isVisible()
                // of the widget would not do, as it is false for everything in a closed window.
                if (isNew ? !isVisible : widget->isHidden() == isVisible) {
                    widget->setVisible(isVisible);
                    isReshaped = true;
                }
                widget->setEnabled(isSensitive);
            }
            // Set at each call, even for buttons the change doesn't name, because a change
            // elsewhere can make another button the default.
            if (auto* button = qobject_cast<QPushButton*>(control.widget)) button->setDefault(button == standard);
            // Visibility, sensitivity and the default button have been dealt with above for every
            // object found; from here on come just new, changed and watchful ones.
            if (!isNew && !changes.objects.contains(id) && !control.isWatchful) continue;
            isReshaped |= object->Is("textlabel") || object->Is("pushbutton");
            if (control.label) control.label->setText(ButtonText(*object));
            if (object->Find("TIP")) control.widget->setToolTip(Q(ShownLabel(object->Text("TIP"))));
            if (control.show) control.show(*object, changes);
        }
        // After the loop, when the labels and buttons have their texts, from which the letters are
        // taken.
        if (isNew || !changes.objects.empty()) GiveMnemonics();
        // Once for each Content_c, and after the loop, since it measures labels that have no text
        // before. `isNew` has to stay true until then for the tests above.
        if (std::exchange(isNew, false)) AlignLabels();
        return isReshaped;
    }

    // Tries in turn the field asked for, the first editable text, the default button and, except
    // in a bar, an editable text without a label. When a line is to be typed over, its text is
    // selected so that the next key replaces it; otherwise the cursor goes to its end.
    void Focus(int field) {
        const auto give = [](const Control_s& to, bool isTypedOver) {
            to.widget->setFocus(Qt::OtherFocusReason);
            auto* line = qobject_cast<QLineEdit*>(to.widget);
            if (line && isTypedOver) line->selectAll();
            if (line && !isTypedOver) line->end(false);
        };
        // A field without a label may hold the first keys of what is being typed.
        if (controls.contains(field)) return give(controls.at(field), controls.at(field).label);
        // isVisibleTo(this) leaves out fields on a tab that isn't in front, yet accepts fields
        // while the window itself is still hidden.
        const auto firstText = [this](bool mayLackLabel) -> const Control_s* {
            for (const int id : order)
                if (const Object_s* object = FindObject(id); object && object->Is("text") && object->Switch("EDITABLE", true))
                    if (const Control_s& text = controls.at(id);
                        text.widget->isEnabled() && text.widget->isVisibleTo(this) && (text.label || mayLackLabel))
                        return &text;
            return nullptr;
        };
        // `order` counts boxes and buttons too. A text without a label, OK and Cancel make three,
        // so that text gets the focus; with six or more controls it is passed over here.
        if (const Control_s* text = firstText(order.size() < 6)) return give(*text, text->label);  // past the row of saved properties
        if (QWidget* button = DefaultButton()) return button->setFocus(Qt::OtherFocusReason);
        const Control_s* text = IsBar() ? nullptr : firstText(true);
        if (text) give(*text, true);
    }

private:
    // A name set in the frame's state decides alone, and if no button has it there is no default.
    // Without a name the first OK button is taken. Failing that, a dialog with a text and exactly
    // two buttons, the second being Cancel, takes the first: text, Create, Cancel gives Create,
    // but a third button gives none. This relies on `order` following the layout.
    QPushButton* DefaultButton() const {
        const Frame_s* state = FrameState(FindFrame(frameName));
        const std::string named = state ? state->defaultButton : "";
        std::vector<const Object_s*> buttons;
        bool hasText = false;
        for (const int id : order) {
            const Object_s* object = FindObject(id);
            if (!object) continue;
            hasText |= object->Is("text");
            if (!object->Is("pushbutton")) continue;
            if (named.empty() ? object->Text("CLASS") == "OK" || object->Text("LABEL") == "albl__OK" : object->Name() == named)
                return static_cast<QPushButton*>(controls.at(id).widget);
            buttons.push_back(object);
        }
        const bool hasOnlyCancelBeside = hasText && named.empty() && buttons.size() == 2 && buttons[1]->Text("LABEL") == "albl__Cancel";
        if (hasOnlyCancelBeside) return static_cast<QPushButton*>(controls.at(buttons[0]->id).widget);  // "Create", "Change"
        return nullptr;
    }

    // Asks the parent and not the kind of the frame, because a bar without a main window gets an
    // ordinary window. True only once Update has put the content into the dock.
    bool IsBar() const { return qobject_cast<QDockWidget*>(parentWidget()); }

    // Qt hands Tab up from the focused field through its parents, so it passes here. In a bar the
    // focus chain runs through the whole main window; the loop goes round it, skips what is
    // outside this content and ends where it began, so Tab stays in the bar.
    bool focusNextPrevChild(bool isForward) override {  // the main window, which a bar is part of, leaves Tab to the kit
        if (!IsBar()) return QWidget::focusNextPrevChild(isForward);
        QWidget *const from = focusWidget(), *to = from;
        const auto step = [&] { return to = isForward ? to->nextInFocusChain() : to->previousInFocusChain(); };
        while (from && step() != from)
            if (isAncestorOf(to) && to->focusPolicy() & Qt::TabFocus && to->isVisible() && to->isEnabled()) {
                to->setFocus(isForward ? Qt::TabFocusReason : Qt::BacktabFocusReason);
                return true;
            }
        return false;
    }

    void keyPressEvent(QKeyEvent* event) override {  // what no field has taken
        const bool isBar = IsBar();
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
            auto* focused = qobject_cast<QPushButton*>(focusWidget());
            // Before the button is pressed, so that its action finds the text just typed in the
            // kit.
            CommitText(focusWidget());
            const auto press = [](QPushButton* button) {
                if (button && !button->isHidden()) button->click();
            };
            // A focused button goes before the default one. Where there is neither, the search is
            // repeated through Send, and the QPointer is needed because Update may delete this
            // content before that runs.
            if (QPushButton* button = focused ? focused : DefaultButton())
                press(button);
            else  // what has been typed may make one the default button
                Send([press, self = QPointer(this)] { press(self ? self->DefaultButton() : nullptr); });
        } else if (event->key() == Qt::Key_Escape && !isBar) {
            window()->close();
        } else if (event->key() == Qt::Key_F1 || event->modifiers() & Qt::ControlModifier || event->key() == Qt::Key_Escape) {
            // Escape gets here from a bar alone; in a window it has closed it above.
            SendKey(*event, true);
        } else if (BeginsPosition(*event)) {  // or goes on in the field for it, which is open though its window isn't active yet
            SendKey(*event, CurrentFrame() && CurrentFrame()->Name() == frameName);
        }
    }
    void keyReleaseEvent(QKeyEvent* event) override { SendKey(*event); }

    static QWidget* WithLayout(QWidget* widget, QLayout* layout, bool isTight) {
        if (isTight) layout->setContentsMargins({});
        widget->setLayout(layout);
        return widget;
    }

    // Builds the widget for an object and, for a container, those of its children by way of Box or
    // Tabs. The id is noted after that, so children stand before their container in `order`. The
    // reference returned stays good while more are added, as a std::map doesn't move its elements.
    Control_s& Add(Object_s& object) {
        Control_s control = MakeControl(object);
        if (control.widget)
            Filter(control.widget, [dialog = frameName, name = object.Name()](QEvent& event) {
                // The names are captured by value, because the object may be gone by the time the
                // user enters the field.
                if (event.type() == QEvent::FocusIn) Send([=] { drive::FocusField(dialog, name); });
                return false;
            });
        // A field without LABEL text gets no label, which Focus takes as a sign not to select its
        // contents.
        const bool needsLabel = control.widget && (IsInput(object) || IsTall(object)) && !object.Text("LABEL").empty();
        if (needsLabel) (control.label = new QLabel)->setBuddy(control.widget);
        if (!control.widget) control = object.Is("tabbedwindow") ? Tabs(object) : Box(object);
        order.push_back(object.id);
        return controls[object.id] = std::move(control);
    }

    // A container without a label leaves no trace but its layout. In the title of a group box each
    // & is doubled, since Qt takes a single one as the mark of a mnemonic: "Cut & Paste" is set as
    // "Cut && Paste".
    Control_s Box(Object_s& object) {
        if (object.Is("bulletinboard")) return {Board(object)};
        if (object.Is("row")) return {WithLayout(new QWidget, SideBySide(Managed(object)), true)};
        if (object.Text("LABEL").empty()) return {WithLayout(new QWidget, Lines(Managed(object)), true)};
        auto* group = new QGroupBox;
        WithLayout(group, Lines(Managed(object)), false);
        return {group, [group](Object_s& object, const Changes_s&) { group->setTitle(LabelOf(object).replace('&', "&&")); }};
    }

    // X and Y become the left and top margins of a layout made for the child alone. Children with
    // the same ROW and COLUMN share a cell and lie over each other there, kept apart by these
    // margins.
    QWidget* Board(const Object_s& board) {  // each child in its own cell, or at its own place
        auto* grid = new QGridLayout;
        for (Object_s* child : Managed(board)) {
            QLayout* cell = SideBySide({child});
            const bool isBeside = child->Is("pushbutton") && child->Text("LABEL") == "...";  // placed for fields that are higher than ours
            // A "..." button at Y 52 gets a margin of 48, and one at Y 2 gets 0, since the margin
            // is not let below zero.
            cell->setContentsMargins(child->Number("X"), std::max(child->Number("Y") - (isBeside ? 4 : 0), 0), 0, 0);
            QWidget* widget = controls.at(child->id).widget;
            const bool isPlaced = child->Find("X") || child->Find("Y");
            if (child->Number("WIDTH") > 0 && (IsInput(*child) || (isPlaced && child->Is("pushbutton"))))
                widget->setFixedWidth(child->Number("WIDTH"));
            if (isPlaced && (child->Is("checkbutton") || (child->Is("textlabel") && !child->Find("BITMAP"))))
                widget->setMinimumHeight(child->Number("HEIGHT"));  // level with its field
            // Without an alignment the child fills its cell; a placed one must not be stretched or
            // centred, or its margins would no longer give its position.
            grid->addLayout(cell, child->Number("ROW"), child->Number("COLUMN"), isPlaced ? Qt::AlignLeft | Qt::AlignTop : Qt::Alignment());
        }
        return WithLayout(new QWidget, grid, true);
    }

    // The pages don't go through Add and so have no entry in `controls`; their titles and states
    // are set by the function returned here. An index into `pages` is also the index of the tab.
    Control_s Tabs(const Object_s& window) {
        auto* tabs = new QTabWidget;
        std::vector<int> pages;
        for (const Object_s* page : Managed(window)) {
            tabs->addTab(WithLayout(new QWidget, Lines(Managed(*page)), false), "");
            pages.push_back(page->id);
        }
        // Connected after the pages are in, because the first one added becomes current and would
        // be reported as the user's choice. Qt gives -1 when no tab is left.
        On(tabs, &QTabWidget::currentChanged, [pages, dialog = frameName](int number) {
            if (const Object_s* page = number >= 0 ? FindObject(pages[number]) : nullptr)
                Send([=, name = page->Name()] { drive::ShowTab(dialog, name); });
        });
        return {tabs, [=](Object_s& window, const Changes_s&) {
                    // Hiding a tab or choosing the current one below would otherwise send the
                    // kit's own change back to it as a ShowTab.
                    const QSignalBlocker quiet(tabs);
                    for (int number = 0; number < tabs->count(); ++number) {
                        const Object_s* page = FindObject(pages[number]);
                        if (!page) continue;
                        tabs->setTabText(number, LabelOf(*page).replace('&', "&&"));
                        tabs->setTabEnabled(number, page->Switch("SENSITIVE", true));
                        if (const bool isVisible = page->Switch("VISIBLE", true); tabs->isTabVisible(number) != isVisible)
                            tabs->setTabVisible(number, isVisible);
                        if (page->Name() == window.Text("CURRENTITEM")) tabs->setCurrentIndex(number);
                    }
                    tabs->setMinimumWidth(std::min(tabs->tabBar()->sizeHint().width(), 1200));  // room for the names of all
                }};
    }

    // A tall field has its label above it and others have it on the left. The stretch is 1 or 0:
    // beside a text, a "..." button keeps its size and the text takes the rest. A text label that
    // ends its parent's children stretches too.
    void Put(QBoxLayout* row, const Object_s& object, const Control_s& control, bool withLabel) {
        const int stretch =
            IsWide(object) || (object.Is("textlabel") && !object.Find("BITMAP") && &object == object.parent->children.back());
        if (control.label && withLabel && IsTall(object)) {
            auto* titled = new QVBoxLayout;
            titled->addWidget(control.label);
            titled->addWidget(control.widget, 1);
            return row->addLayout(titled, 1);
        }
        if (control.label && withLabel) {
            if (row->count()) row->addSpacing(6);
            row->addWidget(control.label);
        }
        row->addWidget(control.widget, stretch);
    }

    // The label of `labelledElsewhere` is made but not placed, so the caller must do that. If
    // nothing in the row stretches, empty space at the end keeps the items together on the left.
    QLayout* SideBySide(const Objects_t& objects, const Object_s* labelledElsewhere = nullptr) {
        auto* row = new QHBoxLayout;
        row->setSpacing(std::ranges::any_of(objects, [](const Object_s* each) { return IsBox(*each) || each->Find("BITMAP"); }) ? 10 : 6);
        for (Object_s* object : objects) Put(row, *object, Add(*object), object != labelledElsewhere);
        bool isFilled = false;
        for (int i = 0; i < row->count(); ++i) isFilled |= row->stretch(i) > 0;
        if (!isFilled) row->addStretch();
        return row;
    }

    // The grid has three columns: a leading check box, the name, and the fields. A check box
    // without text, the label "Size" and a text go to 0, 1 and 2. A single button starts at 1 and
    // spans two columns, or at 0 and spans three where the group has leaders. `objects` is a copy,
    // because takeFirst removes from it.
    void AddLine(QGridLayout* grid, int line, Objects_t objects, bool hasLeaders) {
        const auto takeFirst = [&] {
            QWidget* widget = Add(*objects.front()).widget;
            objects.erase(objects.begin());
            return widget;
        };
        int column = !hasLeaders;
        if (IsLed(objects)) grid->addWidget(takeFirst(), line, column++);
        // Refers to the object and not to its place in the vector, so it outlives the erasing in
        // takeFirst.
        const Object_s& first = *objects.front();
        const bool namesNext = objects.size() > 1 && IsInput(*objects[1]) && first.Is("textlabel") && !first.Find("BITMAP");
        const bool isLabelled = IsInput(first) && !first.Text("LABEL").empty();
        const bool headsLine = objects.size() > 1 && first.Is("checkbutton");
        if (hasLeaders && first.Is("checkbutton")) column = 1;
        if (namesNext || headsLine) {
            labels.push_back({grid, takeFirst()});
            grid->addWidget(labels.back().second, line, 1);
        }
        if (namesNext || headsLine || isLabelled) column = 2;
        grid->addLayout(SideBySide(objects, isLabelled ? &first : nullptr), line, column, 1, 3 - column);
        // Only after SideBySide, which makes the field and its label through Add.
        if (isLabelled) {
            labels.push_back({grid, controls.at(first.id).label});
            grid->addWidget(labels.back().second, line, 1);
        }
    }

    static bool IsLed(const Objects_t& line) { return line.size() > 1 && line[0]->Is("checkbutton") && line[0]->Text("LABEL").empty(); }

    // Rows are taken apart here and their children laid straight into the grid, so that names and
    // fields line up from one line to the next. An empty row uses up no line.
    QLayout* Lines(const Objects_t& objects) {
        auto* grid = new QGridLayout;
        grid->setHorizontalSpacing(8);
        grid->setVerticalSpacing(5);
        grid->setColumnStretch(2, 1);
        // Decided for the whole group, so that lines without a leading check box leave the same
        // column free.
        const bool hasLeaders = std::ranges::any_of(objects, [](const Object_s* each) { return each->Is("row") && IsLed(Managed(*each)); });
        int line = 0;
        for (Object_s* object : objects) {
            const Objects_t inLine = object->Is("row") ? Managed(*object) : Objects_t{object};
            if (inLine.empty()) continue;
            AddLine(grid, line, inLine, hasLeaders);
            grid->setRowStretch(line, IsTall(*object));
            // A row has been taken apart above without an Add of its own, so controls.at would
            // throw for it.
            if (IsTall(*object) && !object->Is("row"))  // a hidden one leaves its room to the others
                Filter(controls.at(object->id).widget, [grid, line](QEvent& event) {
                    if (event.type() == QEvent::HideToParent || event.type() == QEvent::ShowToParent)
                        grid->setRowStretch(line, event.type() == QEvent::ShowToParent);
                    return false;
                });
            ++line;
        }
        // With nothing tall among the lines, an empty one below them takes the spare height and
        // the others stay together at the top.
        if (std::ranges::none_of(objects, [](const Object_s* each) { return IsTall(*each); })) grid->setRowStretch(line, 1);
        return grid;
    }

    // Letters go first to the bottom buttons, then to labels outside the tabs, then to each page,
    // and last to the buttons outside the tabs, which have to avoid the letters of all pages. Two
    // pages may use the same letter. What lies on no page is filed under null.
    void GiveMnemonics() {  // each tab has all letters that are not used around it
        std::map<const Object_s*, std::pair<QList<QLabel*>, QList<QPushButton*>>> pages;
        for (const int id : order) {
            const Object_s* page = FindObject(id);
            while (page && !page->Is("tabbeditem")) page = page->parent;
            if (QLabel* label = controls.at(id).label) pages[page].first += label;
            if (auto* button = qobject_cast<QPushButton*>(controls.at(id).widget)) pages[page].second += button;
        }
        const QString taken = AddMnemonics(pages[nullptr].first, AddMnemonics(bottom));
        QString onTabs;
        for (const auto& [page, items] : pages)
            if (page) onTabs += AddMnemonics(items.second, AddMnemonics(items.first, taken));
        AddMnemonics(pages[nullptr].second, taken + onTabs);
    }

    // The fields of groups that stand below each other begin at the same place.
    void AlignLabels() {
        const auto around = [](const QGridLayout* grid) { return grid->parentWidget()->parentWidget(); };
        const auto isStacked = [](const QGridLayout* grid) { return qobject_cast<QGroupBox*>(grid->parentWidget()); };
        std::map<std::pair<const QWidget*, int>, int> widest;
        const auto placeOf = [&](const QGridLayout* grid) { return std::pair(around(grid), PlaceInRow(grid->parentWidget())); };
        for (const auto& [grid, label] : labels)
            if (isStacked(grid)) widest[placeOf(grid)] = std::max(widest[placeOf(grid)], label->sizeHint().width());
        for (const auto& [grid, label] : labels)
            if (isStacked(grid)) grid->setColumnMinimumWidth(1, widest[placeOf(grid)]);
    }

    // The place is counted among all children of the row, unmanaged ones included.
    int PlaceInRow(const QWidget* group) const {  // from 1; 0 when it has its line for itself
        for (const auto& [id, control] : controls)
            if (const Object_s* object = control.widget == group ? FindObject(id) : nullptr; object && object->parent->Is("row"))
                return static_cast<int>(std::ranges::find(object->parent->children, object) - object->parent->children.begin()) + 1;
        return 0;
    }

    const std::string frameName;
    std::map<int, Control_s> controls;
    // Ids, children before their container and the bottom buttons last.
    std::vector<int> order;
    QList<QPushButton*> bottom;
    // What stands in the name column, label or check box, with its grid.
    std::vector<std::pair<QGridLayout*, QWidget*>> labels;
    bool isNew = true;
};

// The constructor makes an empty window and leaves it hidden; the content comes with the first
// Update, which has to precede NeededSize.
class Dialog_c : public Window_i {
public:
    Dialog_c(const Object_s& frame, QMainWindow* main) : isProgress(frame.Name() == progressFrame) {
        const Object_s* description = FindDialog(frame.Name());
        if (main && FrameState(&frame)->kind == Frame_s::Bar) {
            window = dock = new QDockWidget(main);
            // QMainWindow needs the object name to save and restore the place of a dock.
            dock->setObjectName(Q(frame.Name()));
            const bool isBeside = description && description->Text("SIDE") == "RIGHT";
            main->addDockWidget(isBeside ? Qt::RightDockWidgetArea : Qt::BottomDockWidgetArea, dock);
            dock->hide();  // else it comes with the main window, also when it is closed
        } else {
            constexpr Qt::WindowFlags buttons =
                Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowMinMaxButtonsHint | Qt::WindowCloseButtonHint;
            const bool givesWay = description && description->Switch("GIVESWAY", false);  // to the main window, when that is clicked
            window = new QWidget(main, givesWay ? Qt::Window : frame.Switch("MINMAXBUTTONS", false) ? Qt::Dialog | buttons : Qt::Dialog);
            (new QVBoxLayout(window))->setContentsMargins({});
            if (isProgress) window->setWindowModality(Qt::ApplicationModal);
        }
        ReportPlace(window, frame.Name());
        age.start();
    }
    // The main window deletes its children when it goes first. The QPointer is null then, and
    // nothing is deleted twice.
    ~Dialog_c() override { delete window; }

    QWidget* Widget() override { return window; }
    QSize NeededSize() override { return content->sizeHint(); }
    // Tells that a progress window is still waiting. No timer is set here: it appears with an
    // Update that comes after the wait.
    bool IsDue() override { return isProgress && window->isHidden(); }

    void Update(const Object_s& frame, const Changes_s& changes) override {
        // Noted before Show, after which `frame` itself may no longer exist.
        const int id = frame.id;
        const bool isBuilt = !content || changes.isRestructured;
        if (isBuilt) {
            delete content;
            content = new Content_c(frame);
            dock ? dock->setWidget(content) : window->layout()->addWidget(content);
            Filter(content, [this](QEvent& event) {  // some widgets know their size only when they are shown
                // Comparing with `fitted` ends the round of resizing and new layout requests once
                // the size is right.
                if (event.type() == QEvent::LayoutRequest && isPlaced && NeededSize() != fitted) Fit(window->size());
                return false;
            });
        }
        const bool isReshaped = content->Show(changes);
        if (!FindObject(id)) return;  // by a format callback
        const Frame_s state = *FrameState(&frame);
        window->setWindowTitle(Q(frame.Text("TITLE")));
        window->setEnabled(frame.Switch("SENSITIVE", true));
        // Before the window is shown, so that it doesn't appear first and jump afterwards.
        if (!dock && (isReshaped || changes.isMoved)) Place(state, changes.isMoved);

        constexpr int shortJob = 400;  // milliseconds: no window flashes up for it
        // A job of 300 ms ends without a window; an Update at 450 ms shows it. `appears` must be
        // read before setVisible below.
        const bool isShown = !state.isHidden && (!isProgress || age.elapsed() > shortJob), appears = isShown && window->isHidden();
        if (isShown && !state.isIconic && window->isMinimized()) window->showNormal();
        // A window manager brings to the front what a closed window belonged to: that is where the job was started.
        if (const QWidget* starter = QApplication::activeWindow(); appears && isProgress && starter && window->winId())
            window->windowHandle()->setTransientParent(starter->windowHandle());
        if (isShown == window->isHidden()) window->setVisible(isShown);
        if (isBuilt || changes.focus) content->Focus(changes.focus ? changes.focus : state.focus);
        if (!dock && isShown && !appears && (changes.isRaised || changes.focus)) {
            window->raise();
            window->activateWindow();
        }
    }

private:
    // Grows to what the content needs, keeps `wanted` where that is larger, and stops at the
    // screen less a margin. With room for 1270 by 760, a content of 500 by 900 becomes 760 high
    // and is widened by a scroll bar, which would otherwise cover part of the width and call for a
    // second one.
    QSize Fit(QSize wanted) {
        const QSize room = window->screen()->availableSize() - QSize(10, 40);
        fitted = NeededSize();
        QSize size = fitted.expandedTo({20 * window->fontMetrics().height(), 0});  // for the title
        if (size.height() > room.height()) size.rwidth() += window->style()->pixelMetric(QStyle::PM_ScrollBarExtent);
        window->resize(size.expandedTo(wanted).boundedTo(room));
        return window->size();
    }

    void Place(const Frame_s& state, bool isMoved) {
        // Layouts remember their sizes, so these are dropped and waiting layout requests carried
        // out first; Fit would measure the old contents otherwise.
        for (QLayout* layout : content->findChildren<QLayout*>()) layout->invalidate();
        QApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);  // what has been hidden takes no room any more
        window->layout()->invalidate();
        window->layout()->activate();
        const QRect room = window->screen()->availableGeometry();
        // The stored size counts at the first placing and when the kit has moved the window;
        // otherwise the size the user has given it is kept.
        const QSize size = Fit(isMoved || !isPlaced ? QSize(state.width, state.height) : window->size());
        QPoint place(state.x, state.y);
        // The first call goes on in any case. Later ones stop here, with the size already fitted,
        // unless the kit asks for another position.
        if (std::exchange(isPlaced, true) && (!isMoved || place == window->geometry().topLeft())) return;
        // Centred on the parent window, or on the screen without one: around (960, 540), a window
        // of 400 by 300 goes to (761, 391).
        if (place == QPoint(200, 150))  // it has never been anywhere
            place = (window->parentWidget() ? window->parentWidget()->geometry() : room).center() - QRect({}, size).center();
        const int top = room.top() + 30;  // below its title
        // std::clamp needs a lower bound that isn't above the upper one, hence the std::max. A
        // window too large for the room then starts at its left edge or top.
        window->setGeometry({QPoint(std::clamp(place.x(), room.left(), std::max(room.left(), room.right() - size.width())),
                                    std::clamp(place.y(), top, std::max(top, room.bottom() - size.height() - 5))),
                             size});
    }

    const bool isProgress;
    QPointer<QWidget> window;
    QDockWidget* dock = nullptr;
    Content_c* content = nullptr;
    QElapsedTimer age;
    // The needed size at the last Fit, not the size the window got.
    QSize fitted;
    // Stays false for a dock, which is not placed here, so the filter in Update leaves its size
    // alone.
    bool isPlaced = false;
};

}  // namespace

std::unique_ptr<Window_i> MakeDialog(const Object_s& frame, QMainWindow* main) { return std::make_unique<Dialog_c>(frame, main); }

}  // namespace presenter
