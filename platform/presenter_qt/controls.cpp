/*
 * Builds the Qt widget for each kind of field and pairs it with a function that brings the widget
 * up to date from the field. What the user does goes the other way: handlers hand a drive:: call
 * to Send or one of its relatives. They keep a copied address instead of a reference, and look the
 * field up again by its id when they need it. Text runs through Editor_c, which remembers what was
 * last shown and last sent; CommitText and FindRefused reach it through the children of the
 * widget. Buttons rely on that to commit typed text before they press.
 */
#include "presenter_qt/controls.h"
#include "fenestra/services.h"

#include "fenestra/inside/fields.h"
#include "presenter_qt/work_area.h"

namespace presenter {
namespace {

// The names address the field in drive:: calls, the id finds the object again. Copies, because the
// handlers that hold them run long after the maker has returned.
struct Address_s {
    explicit Address_s(const Object_s& field) : dialog(FrameOf(field)->Name()), name(field.Name()), id(field.id) {}
    std::string dialog, name;
    int id;
};

// Room for `count` digits plus 14 pixels: where a digit is 8 wide, 10 of them take 94.
int Letters(const QWidget* widget, int count) { return widget->fontMetrics().horizontalAdvance('0') * count + 14; }

// What the two kinds of text fields and the editable option menus have in common.
class Editor_c : public QObject {
public:
    // As a child of the widget it is deleted along with it, and Of finds it there.
    Editor_c(QWidget* widget, const Object_s& field) : QObject(widget), widget(widget), at(field) {
        Filter(widget, [this](QEvent& event) { return See(event); });
    }
    static Editor_c* Of(QWidget* widget) {
        // The class has no Q_OBJECT, which qobject_cast would need; dynamic_cast does without.
        for (QObject* child : widget ? widget->children() : QObjectList())
            if (auto* editor = dynamic_cast<Editor_c*>(child)) return editor;
        return nullptr;
    }

    // The maker must set both right after construction, as calling an empty std::function throws.
    std::function<QString()> read;
    std::function<void(const QString&)> write;
    bool isRefused = false;

    // Compares with what was last shown, not with what the widget holds: if the field still says
    // 12 while the user has typed 125, an update leaves the 125 alone.
    void Show(Object_s& field) {
        const QString text = Q(ShownText(field));
        if (text == shown) return;  // what the user is typing stays
        shown = text;
        Restore();
    }

    // Each key starts a timer of its own, and it commits only if the text is still the same when
    // it fires. After "1" and, 100 ms later, "12", the first timer finds "12" and does nothing;
    // the second one commits.
    void CommitSoon() {  // when the user pauses: buttons may wait for it
        constexpr int pause = 200;
        QTimer::singleShot(pause, this, [this, typed = read()] {
            if (typed == read()) Commit();
        });
    }

    // `sent` is set before the call goes out, so leaving the field after Enter doesn't send the
    // same text twice. A refused text isn't sent again either until it is changed or restored.
    void Commit() {
        const QString typed = read();
        if (typed == sent) return;
        sent = typed;
        const auto take = [self = QPointer(this), at = at, typed] {
            const bool isTaken = drive::TypeInto(at.dialog, at.name, typed.toStdString()) != drive::Typed_e::Refused;
            Object_s* field = FindObject(at.id);
            // The call may have closed the dialog or removed the field, and the user may have
            // typed on; in each case the answer no longer fits the widget.
            if (!self || !field || self->read() != typed) return;
            if (!isTaken) return self->Mark(true);
            // A text that was taken may come back in another form, so the field's own text is
            // shown. The old one is kept to tell whether the value has changed at all.
            const QString before = std::exchange(self->shown, Q(ShownText(*field)));
            self->Restore();
            TellIfTakenBack(typed, before, self->shown, self->widget, {0, self->widget->height() / 2});
        };
        // Restoring also resets `sent`, so the same text can be committed once more.
        Send(take, [self = QPointer(this)] {
            if (self) self->Restore();
        });
    }

private:
    void Restore() {
        // Writes only when there is a difference, since writing would move the cursor and forget
        // the undo steps. `sent` is read back from the widget because that is what Commit will
        // compare with.
        if (read() != shown) write(shown);
        sent = read();
        Mark(false);
    }

    void Mark(bool refused) {
        // Without a change there is nothing to do, and the tip doesn't pop up again. The default
        // palette further down brings the inherited colours back.
        if (std::exchange(isRefused, refused) == refused) return;
        QPalette colours;
        if (refused) {
            colours.setColor(QPalette::Base, 0xfde3e1);
            colours.setColor(QPalette::Text, 0xb3261e);
        }
        widget->setPalette(colours);
        const Object_s* field = FindObject(at.id);
        const bool isTooLong = field && IsTooLong(*field, read().toStdString());
        widget->setToolTip(refused ? Q(ShownLabel(isTooLong ? "albl_Text_too_long" : "albl_Value_refused")) : "");
        if (refused) QToolTip::showText(widget->mapToGlobal(QPoint(0, widget->height() / 2)), widget->toolTip(), widget);
    }

    // Answers true for keys that are used up here. Losing the focus to a popup doesn't commit,
    // because the user comes back to the field.
    bool See(QEvent& event) {
        if (event.type() == QEvent::FocusOut && static_cast<QFocusEvent&>(event).reason() != Qt::PopupFocusReason) Commit();
        if (event.type() != QEvent::KeyPress) return false;
        const auto& key = static_cast<QKeyEvent&>(event);
        if (key.key() == Qt::Key_Escape && isRefused) {
            Restore();
            return true;
        }
        const Object_s* field = FindObject(at.id);
        const bool isEnter = (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter) && !(key.modifiers() & Qt::ShiftModifier);
        // Without a callback Enter is passed on. With one, the text is committed first, so that it
        // is sent before the Enter that acts on it.
        if (!isEnter || !field || !field->Find("ACTIVATECALLBACK")) return false;
        Commit();
        Send([at = at] { drive::EnterText(at.dialog, at.name); });
        return true;
    }

    QWidget* const widget;
    const Address_s at;
    QString shown, sent;
};

void ReportSelection(const Address_s& at, int start, int end) {
    // Qt's end lies behind the last character, the one passed on is the last itself: 2 to 5
    // becomes 2 to 4, and an empty selection at 3 becomes 3 to 2.
    drive::SelectText(at.dialog, at.name, start, end - 1);  // calls nobody back
}

Control_s MakeLine(const Object_s& field) {
    auto* line = new QLineEdit;
    const bool isNumber = TypeOf(field) != Type_e::Text;
    const auto isText = [](const Object_s* each) { return each->Is("text"); };
    const bool isAlone = !field.parent->Is("row");
    // Text fields of a row share 28 letters; the count includes this field, so it is at least 1.
    // Four fields with a limit of 10 get 7 each. A text alone with a limit of 80 wants 28 and is
    // held at 22; a number alone gets 9.
    const int share = 28 / (isAlone ? 1 : static_cast<int>(std::ranges::count_if(field.parent->children, isText)));
    line->setMinimumWidth(
        Letters(line, std::clamp(std::min(share, isNumber ? 9 : TextLimit(field)), 5, TextLimit(field) > (isAlone ? 60 : 100) ? 22 : 14)));
    line->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    if (field.Switch("PASSWORD", false)) line->setEchoMode(QLineEdit::Password);
    auto* editor = new Editor_c(line, field);
    editor->read = [line] { return line->text(); };
    editor->write = [line](const QString& text) {
        line->setText(text);
        if (!line->hasFocus()) line->setCursorPosition(0);  // a narrow field shows how its value begins
    };
    // textEdited is emitted for the user's typing but not for setText, so showing a value doesn't
    // commit it.
    if (field.Switch("LIVE", false)) On(line, &QLineEdit::textEdited, [editor] { editor->CommitSoon(); });
    Filter(line, [line](QEvent& event) {  // undo is for what was typed since Enter; then for what that has done
        if (event.type() != QEvent::KeyPress) return false;
        auto& key = static_cast<QKeyEvent&>(event);
        if (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter) line->setText(line->text());  // forgets the steps
        const bool isForProgram =
            (key.matches(QKeySequence::Undo) && !line->isUndoAvailable()) || (key.matches(QKeySequence::Redo) && !line->isRedoAvailable());
        if (isForProgram) SendKey(key, true);
        return isForProgram;
    });
    On(line, &QLineEdit::selectionChanged, [line, at = Address_s(field)] {
        // Without a selection selectionStart gives -1, which becomes 0. Changes made while the
        // focus is elsewhere are not reported.
        if (line->hasFocus()) ReportSelection(at, std::max(line->selectionStart(), 0), std::max(line->selectionEnd(), 0));
    });
    return {line, [=](Object_s& field, const Changes_s&) {
                line->setReadOnly(!field.Switch("EDITABLE", true));
                editor->Show(field);
            }};
}

class Lines_c : public QPlainTextEdit {
public:
    bool isLog = false;  // whoever opens it looks for what was told last

private:
    void showEvent(QShowEvent* event) override {
        QPlainTextEdit::showEvent(event);
        if (!isLog) return;
        moveCursor(QTextCursor::End);
        QTimer::singleShot(0, this, [this] { verticalScrollBar()->setValue(verticalScrollBar()->maximum()); });  // it has its size by then
    }
};

Control_s MakeLines(const Object_s& field) {
    auto* lines = new Lines_c;
    lines->setTabChangesFocus(true);
    lines->setMinimumSize(Letters(lines, 36), 4 * lines->fontMetrics().lineSpacing());
    if (field.Text("FONT") == "fixed") {  // a report, whose columns are made of blanks
        lines->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
        lines->setLineWrapMode(QPlainTextEdit::NoWrap);
        lines->setMinimumSize(Letters(lines, 94), 28 * lines->fontMetrics().lineSpacing());
    }
    lines->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    auto* editor = new Editor_c(lines, field);
    editor->read = [lines] { return lines->toPlainText(); };
    // Decides whether the end is kept in view, both when text arrives and when the widget is
    // shown.
    const bool isLog = field.Find("MAXLINES") || FrameState(FrameOf(field))->kind == Frame_s::Bar;
    lines->isLog = isLog;
    // Text that continues the old one is inserted at its end instead of replacing everything: "a
    // b" after "a" inserts " b". The cursor has to move there first, as insertPlainText writes at
    // the cursor and over a selection. A report that is replaced keeps the cursor at its
    // beginning, so it is read from the top.
    editor->write = [=](const QString& text) {
        const QString old = lines->toPlainText();
        const bool isAppended = !old.isEmpty() && text.startsWith(old);
        if (!isAppended) lines->setPlainText(text);
        if (isAppended || !lines->isReadOnly() || isLog) lines->moveCursor(QTextCursor::End);
        if (isAppended) lines->insertPlainText(text.mid(old.size()));
        if (isLog) lines->ensureCursorVisible();
    };
    On(lines, &QPlainTextEdit::selectionChanged,
       [lines, at = Address_s(field)] { ReportSelection(at, lines->textCursor().selectionStart(), lines->textCursor().selectionEnd()); });
    return {lines, [=](Object_s& field, const Changes_s&) {
                lines->setReadOnly(!field.Switch("EDITABLE", true));
                editor->Show(field);
            }};
}

Control_s MakeMenu(const Object_s& field) {
    auto* box = new QComboBox;
    box->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    box->setMaxVisibleItems(24);
    Editor_c* editor = nullptr;
    if (TakesAnyText(field)) {
        box->setEditable(true);
        // Typed text goes to the field through the editor: the box must not add it to its items,
        // nor a completer alter it on the way.
        box->setInsertPolicy(QComboBox::NoInsert);
        box->setCompleter(nullptr);
        box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
        box->setMinimumContentsLength(24);
        editor = new Editor_c(box, field);
        editor->read = [box] { return box->currentText(); };
        editor->write = [box](const QString& text) {
            box->setEditText(text);
            if (!box->lineEdit()->hasFocus()) box->lineEdit()->setCursorPosition(0);
        };
    } else if (field.children.empty()) {
        box->setMinimumContentsLength(10);
    }
    // `activated` is emitted for the user's choice, not when ShowItems sets the index. The text of
    // the item is worked out at once, while the index still fits the menu.
    On(box, &QComboBox::activated, [at = Address_s(field)](int index) {
        if (const Object_s* menu = FindObject(at.id))
            Send([at, item = ItemText(*menu, index)] { drive::Choose(at.dialog, at.name, item); }, [at] { ShowAgain(at.id); });
    });
    return {box, [=](Object_s& field, const Changes_s&) {
                // ShowItems sets the current item and with it the text of an editable box. What
                // was typed is put back, because Show returns early when the field's text is
                // unchanged and would leave the item's text standing.
                const QString typed = box->currentText();
                ShowItems(box, field);
                if (editor) {
                    box->setEditText(typed);
                    editor->Show(field);
                }
            }};
}

Control_s MakeCheck(const Object_s& field) {
    QAbstractButton* check = nullptr;
    if (field.Switch("BUTTON", false)) {  // stays down while it is on
        check = new QPushButton;
        check->setCheckable(true);
    } else {
        check = new QCheckBox;
    }
    // Qt has switched the button already when this runs; ShowAgain brings it back in line with the
    // field.
    On(check, &QAbstractButton::clicked,
       [at = Address_s(field)](bool on) { Send([=] { drive::SetCheck(at.dialog, at.name, on); }, [=] { ShowAgain(at.id); }); });
    return {check, [check](Object_s& field, const Changes_s&) {
                check->setText(ButtonText(field));
                check->setIcon(IconNamed(field.Text("BITMAP")));
                // On for a whole number other than 0; a value of another type shows as off.
                const auto* number = std::get_if<int32_t>(&ValueOf(field).value);
                check->setChecked(number && *number);
            }};
}

// Icons are square. A wider picture, such as a symbol of a weld, would shrink into that square: it keeps its own size.
template <class Widget>
void MakeRoomForWidePicture(Widget& widget, const std::string& name) {
    const Object_s* bitmap = name.empty() ? nullptr : FindObject(dau_loadbitmap(name.c_str(), nullptr));
    if (bitmap && bitmap->Number("WIDTH") > bitmap->Number("HEIGHT"))
        widget.setIconSize({bitmap->Number("WIDTH"), bitmap->Number("HEIGHT")});
}

Control_s MakeButton(const Object_s& field) {
    auto* button = new QPushButton;
    if (field.Find("HEIGHT")) {
        button->setMinimumHeight(field.Number("HEIGHT"));
        // The icon takes half the height: a HEIGHT of 48 gives 24 by 24.
        button->setIconSize(QSize(1, 1) * field.Number("HEIGHT") / 2);
    }
    Filter(button, [button](QEvent& event) {  // at once: Qt would show the press first, and the next key would overtake it
        if (event.type() == QEvent::Shortcut) button->click();
        return event.type() == QEvent::Shortcut;
    });
    On(button, &QPushButton::clicked, [button, at = Address_s(field), cancels = field.Text("CLASS") == "CANCEL"] {
        // A shortcut leaves the focus in the text field, so no loss of focus commits what was
        // typed there.
        CommitText(button->window()->focusWidget());
        (at.dialog == progressFrame ? Report : SendClosing)([=, window = QPointer(button->window())] {
            // Looked up within the call, not at the click, because a refusal shows only once the
            // committed text has been answered. The window may be gone by then, which FindRefused
            // takes as nothing refused.
            if (QWidget* refused = cancels ? nullptr : FindRefused(window))  // it would go on with a value that the user doesn't see
                return refused->setFocus(Qt::TabFocusReason);
            drive::PressButton(at.dialog, at.name);
        });
    });
    return {button, [button](Object_s& field, const Changes_s&) {
                // The blanks keep the text off the picture, so they are added only where there are
                // both.
                const bool isApart = field.Find("BITMAP") && !ButtonText(field).isEmpty();
                button->setText((isApart ? "  " : "") + ButtonText(field));
                button->setIcon(IconNamed(field.Text("BITMAP")));
                MakeRoomForWidePicture(*button, field.Text("BITMAP"));
            }};
}

Control_s MakeLabel() {
    auto* label = new QLabel;
    // Otherwise Qt would guess from the text whether it is markup.
    label->setTextFormat(Qt::PlainText);
    return {label, [label](Object_s& field, const Changes_s&) {
                if (const QIcon icon = IconNamed(field.Text("BITMAP")); !icon.isNull()) {
                    const Object_s& bitmap = *SearchRoot("bitmap", field.Text("BITMAP"));
                    label->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
                    return label->setPixmap(icon.pixmap(bitmap.Number("WIDTH", 32), bitmap.Number("HEIGHT", 32)));
                }
                label->setText(LabelOf(field));
                // Measured as the widest line of the text. Above 70 letters it wraps, and the
                // minimum of 56 keeps the layout from squeezing it into a narrow column; a shorter
                // text takes that minimum back.
                const bool isLong = label->fontMetrics().size(0, label->text()).width() > Letters(label, 70);
                label->setWordWrap(isLong);
                label->setMinimumWidth(isLong ? Letters(label, 56) : 0);
            }};
}

// The first alternative is taken as it is, the second is rounded, 2.6 to 3, and other values count
// as 0.
int Position(Object_s& scale) {
    const FieldValue_t& value = ValueOf(scale).value;
    return value.index() == 0 ? std::get<0>(value) : value.index() == 1 ? qRound(std::get<1>(value)) : 0;
}

Control_s MakeScale(const Object_s& field) {
    const Address_s at(field);
    if (at.dialog == progressFrame) {
        auto* bar = new QProgressBar;
        bar->setMinimumWidth(Letters(bar, 44));
        return {bar, [bar](Object_s& field, const Changes_s&) { bar->setValue(Position(field)); }};
    }
    auto* slider = new QSlider(Qt::Horizontal);
    slider->setMinimumWidth(150);
    On(slider, &QSlider::valueChanged, [=](int position) {
        SendLatest(
            slider, [=] { drive::DragScale(at.dialog, at.name, position); }, [=] { ShowAgain(at.id); });
    });
    return {slider, [slider](Object_s& field, const Changes_s&) {
                // setRange and setValue emit valueChanged too, which would send the program's own
                // value back as if it had been dragged.
                const QSignalBlocker quiet(slider);
                // The range comes first, or the new value would be cut to the old one: 150 would
                // stop at a former maximum of 100.
                slider->setRange(field.Number("MINIMUM", 0), field.Number("MAXIMUM", 100));
                slider->setValue(Position(field));
            }};
}

Control_s MakeArea(Object_s& place) {
    // A frame around a work area passes that area on; otherwise the place itself is drawn.
    const Object_s* inside = SearchObject(place, "workarea", {});
    auto* area = new WorkArea_c(inside ? *inside : place);
    // The wanted size is a minimum only up to a limit, so the window can still be made smaller: a
    // WIDTH of 1200 asks for 600.
    area->setMinimumSize(std::min(place.Number("WIDTH", 300), 600), std::min(place.Number("HEIGHT", 200), 400));
    area->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    return {area, [area](Object_s&, const Changes_s& changes) { area->Update(changes); }, nullptr, true};
}

Control_s MakeSeparator(const Object_s& field) {
    auto* line = new QFrame;
    line->setFrameStyle((field.parent->Is("row") ? QFrame::VLine : QFrame::HLine) | QFrame::Sunken);
    return {line};
}

}  // namespace

// An object of none of these kinds gets an empty Control_s. A subframe becomes an area only if it
// is empty or begins with a work area; the test for emptiness has to precede the look at its first
// child.
Control_s MakeControl(Object_s& field) {
    if (field.Is("text")) return field.Switch("MULTILINE", false) ? MakeLines(field) : MakeLine(field);
    if (field.Is("optionmenu")) return MakeMenu(field);
    if (field.Is("checkbutton")) return MakeCheck(field);
    if (field.Is("pushbutton")) return MakeButton(field);
    if (field.Is("textlabel") || field.Is("bitmap")) return MakeLabel();
    if (field.Is("scale")) return MakeScale(field);
    if (field.Is("list") || field.Is("table")) return MakeRows(field);
    if (field.Is("treecontrol")) return MakeTree(field);
    if (field.Is("workarea") || (field.Is("subframe") && (field.children.empty() || field.children[0]->Is("workarea"))))
        return MakeArea(field);
    return field.Is("separator") ? MakeSeparator(field) : Control_s{};
}

// Speaks up when the text shown is the same as before although something else was typed: 99 over
// 10.0 that stays 10.0. Typing 10 is the same number and brings no tip, nor does empty text or a
// difference in case or outer blanks.
void TellIfTakenBack(const QString& typed, const QString& before, const QString& now, QWidget* widget, QPoint where) {
    bool isNumber = false;
    const bool isSameNumber = typed.toDouble(&isNumber) == now.toDouble() && isNumber;
    if (now == before && !isSameNumber && !typed.isEmpty() && typed.trimmed().compare(now, Qt::CaseInsensitive) != 0)
        QToolTip::showText(widget->mapToGlobal(where), Q(ShownLabel("albl_Value_taken_back")), widget);
}

void CommitText(QWidget* field) {
    if (Editor_c* editor = Editor_c::Of(field)) editor->Commit();
}

// Fields that are disabled or hidden are passed over, as the user couldn't correct them and the
// button would stay blocked.
QWidget* FindRefused(QWidget* window) {
    for (QWidget* field : window ? window->findChildren<QWidget*>() : QWidgetList())
        if (const Editor_c* editor = Editor_c::Of(field); editor && editor->isRefused && field->isEnabled() && !field->isHidden())
            return field;
    return nullptr;
}

void ShowItems(QComboBox* box, Object_s& menu) {
    const QSignalBlocker quiet(box);
    const int count = static_cast<int>(menu.children.size());
    bool isSame = box->count() == count;
    // The items are rebuilt only if an id or a label differs. The id is stored with each item, so
    // the current one is found by it even where labels are alike.
    for (int i = 0; isSame && i < count; ++i)
        isSame = box->itemData(i) == menu.children[i]->id && box->itemText(i) == LabelOf(*menu.children[i]);
    if (!isSame) {
        box->clear();
        for (const Object_s* item : menu.children) box->addItem(IconNamed(item->Text("BITMAP")), LabelOf(*item), item->id);
        if (count) MakeRoomForWidePicture(*box, menu.children[0]->Text("BITMAP"));
    }
    // Without a match findData gives -1, and nothing is selected.
    box->setCurrentIndex(box->findData(ValueOf(menu).item));
}

std::string ItemText(const Object_s& menu, int index) {
    if (index < 0 || index >= static_cast<int>(menu.children.size())) return {};
    const Object_s* item = menu.children[index];
    // Takes the first text that leads back to this very item. If two pictures share an empty
    // label, the search finds the first of them, so the second one goes by its name or, failing
    // that, its value. An index outside the menu gives an empty text.
    for (const std::string& text : {item->Text("LABEL"), item->Name(), item->Text("VALUESTRING"), item->Text("VALUEINT")})
        if (FindItemByText(menu, text) == item) return text;  // items that are pictures all have the same label
    return item->Text("LABEL");
}

}  // namespace presenter
