/*
 * Shows the kit's lists, tables and trees in Qt views without copying their texts: the models hold
 * ids, a row count or the shape of the tree, and read each cell from the kit when the view asks.
 * MakeRows and MakeTree build a view with its model and return it with a function that updates it
 * through Show. While Show runs, isShowing keeps selections made by the program from going back as
 * the user's. What the user does is sent to the drive operations, with the names of dialog and
 * field.
 */
#include "fenestra/inside/rows.h"

#include <algorithm>

#include "fenestra/inside/actions.h"
#include "fenestra/inside/toolbars.h"
#include "presenter_qt/controls.h"

// Lists, tables and trees. The rows stay in the kit: a view asks for those that it shows.

namespace presenter {
namespace {

// One with Shift, or Delete; those with Ctrl reach the kit anyhow.
bool IsShortcutOfPopup(int field, const QKeyEvent& key) {
    // Holds for each key below 127 and not only for letters; the limit lets the key be cast to one
    // char below. Qt gives letters as capitals, so Shift with the A key is looked up as "Shift+A".
    const bool isLetter = key.modifiers() == Qt::ShiftModifier && key.key() < 127;
    const bool isDelete = key.modifiers() == Qt::NoModifier && key.key() == Qt::Key_Delete;
    const Object_s* const list = isLetter || isDelete ? FindObject(field) : nullptr;
    const Object_s* const menu = list ? FindPopup(list->Text("POPUPMENU")) : nullptr;
    const std::string shortcut = isDelete ? "Delete" : "Shift+" + std::string(1, static_cast<char>(key.key()));
    // Only an entry with an action can match, and its ACCELERATOR must be spelled just like the
    // text made here.
    return menu && std::ranges::any_of(menu->children, [&](const Object_s* entry) {
               const Object_s* action = ActionOf(*entry);
               return action && action->Text("ACCELERATOR") == shortcut;
           });
}

// What the three have in common: the popup menu, Enter and double click.
void Connect(QAbstractItemView* view, const Object_s& field, std::function<int(const QModelIndex&)> rowOf) {
    // The lambdas carry copies of the names and the id, since the field may be gone when a signal
    // comes.
    const std::string dialog = FrameOf(field)->Name(), name = field.Name();
    view->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    view->setTabKeyNavigation(false);
    view->setContextMenuPolicy(Qt::CustomContextMenu);
    On(view, &QWidget::customContextMenuRequested, [=] { Send([=] { drive::OpenPopup(dialog, name); }); });
    // The row is worked out now and not inside Send, because the model may have changed before the
    // call runs.
    const auto activate = [=](const QModelIndex& index) { Send([=, row = rowOf(index)] { drive::ActivateRow(dialog, name, row); }); };
    On(view, &QAbstractItemView::doubleClicked, activate);
    // The order of the tests decides who gets a key: activation first, then Home and End, a
    // waiting command, a shortcut of the popup menu, and last the field's own callback. A field
    // with KEYCALLBACK skips the command and the shortcut, so that its callback gets those keys.
    Filter(view, [=, activates = bool(field.Find("ACTIVATECALLBACK")), takesKeys = bool(field.Find("KEYCALLBACK")),
                  id = field.id](QEvent& event) {
        // Keys that an open cell editor leaves unused travel up to the view. It doesn't have the
        // focus then, so they aren't taken here.
        if (event.type() != QEvent::KeyPress || !view->hasFocus()) return false;
        const auto& key = static_cast<QKeyEvent&>(event);
        if (activates && (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter) && view->currentIndex().isValid()) {
            activate(view->currentIndex());
            return true;
        }
        const bool isEnd = key.key() == Qt::Key_End, isHome = key.key() == Qt::Key_Home;  // else they only go along the row
        if ((isEnd || isHome) && key.modifiers() == Qt::NoModifier && qobject_cast<QTableView*>(view)) {
            // End in a table of 20 rows goes to row 19. Without rows it asks for row -1, for which
            // the model gives an invalid index. The column stays, or becomes the first if there
            // was no current cell.
            const int row = isEnd ? view->model()->rowCount() - 1 : 0;
            view->setCurrentIndex(view->model()->index(row, std::max(view->currentIndex().column(), 0)));
            return true;
        }
        if (!takesKeys && IsInBar(view) && IsCommandWaiting() && BeginsPosition(key)) {  // else the list looks for a name
            SendKey(key, false, view);
            return true;
        }
        if (!takesKeys && IsShortcutOfPopup(id, key)) {
            SendKey(key, true);
            return true;
        }
        // Only the keys 32 to 126 without Ctrl and Alt go to the callback; arrows, function keys
        // and the like stay with the view.
        if (!takesKeys || key.key() < ' ' || key.key() >= 127 || key.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) return false;
        SendKey(key, true);
        return true;
    });
}

// --- Lists and tables ----------------------------------------------------------------------------

class Table_c : public QAbstractTableModel {
public:
    // The view is the model's parent and so deletes it. The field is remembered by id and looked
    // up for each use, as the kit may remove it while the view still stands.
    Table_c(QTableView* view, const Object_s& field)
        : QAbstractTableModel(view), view(view), id(field.id), dialog(FrameOf(field)->Name()), name(field.Name()) {
        // This must come first: it creates the selection model that the next line connects to.
        view->setModel(this);
        On(view->selectionModel(), &QItemSelectionModel::selectionChanged, [this] { SendSelection(); });
        if (field.Switch("CLICKAGAIN", false)) TakeClicksOnChosen();
        // A click on the header only tells the kit which column it was. The model sorts nothing
        // itself.
        On(view->horizontalHeader(), &QHeaderView::sectionClicked, [this](int section) {
            if (const Object_s* column = Column(section))
                Send([dialog = dialog, name = name, column = column->Name()] { drive::PressHeader(dialog, name, column); });
        });
    }

    // Gives null beyond the last section and also for a column that the kit has removed. The loops
    // over sections end at the first null.
    Object_s* Column(int section) const { return section < static_cast<int>(columns.size()) ? FindObject(columns[section]) : nullptr; }
    int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : count; }
    // At least one, so that a list without columns still shows its rows; data then takes the text
    // of the whole row.
    int columnCount(const QModelIndex&) const override { return std::max<int>(columns.size(), 1); }

    QVariant headerData(int section, Qt::Orientation, int role) const override {
        const Object_s* column = Column(section);
        return column && role == Qt::DisplayRole ? LabelOf(*column) : QVariant();
    }

    QVariant data(const QModelIndex& index, int role) const override {
        Object_s *field = FindObject(id), *column = Column(index.column());
        // Rows count from 0 in Qt and from 1 in the kit. The kit may have lost rows since the last
        // Show: with 4 left, Qt's row 4 is position 5 and gives nothing.
        const int position = index.row() + 1;
        if (!field || position > RowsOf(*field).Count()) return {};
        if (role == Qt::DisplayRole || role == Qt::EditRole)
            return column ? Q(CellText(*field, position, *column)) : field->Is("list") ? Q(RowsOf(*field).Text(position)) : QString();
        if (!column) return {};
        // One alert colours the cells of the whole row white on red, and the tooltip tells all its
        // reasons.
        if (role == Qt::BackgroundRole || role == Qt::ForegroundRole || role == Qt::ToolTipRole) {
            const QString alert = AlertOf(*field, position);
            if (alert.isEmpty() || role == Qt::ToolTipRole) return alert.isEmpty() ? QVariant() : alert;
            return QColor(role == Qt::BackgroundRole ? Qt::red : Qt::white);
        }
        // Numbers, dates and other types than text stand at the right. A column with items shows
        // their labels and stays at the left.
        if (role == Qt::TextAlignmentRole && TypeOf(*column) != Type_e::Text && column->children.empty())
            return int(Qt::AlignRight | Qt::AlignVCenter);
        // The picture is that of the item whose value the cell holds; a value without an item, or
        // an item without BITMAP, has none.
        if (role == Qt::DecorationRole && !column->children.empty())
            if (const Object_s* item = FindItem(*column, CellValue(*field, position, *column)); item && item->Find("BITMAP"))
                return IconNamed(item->Text("BITMAP"));
        return {};
    }

    Qt::ItemFlags flags(const QModelIndex& index) const override {
        const Object_s* column = Column(index.column());
        // The field must be editable and the column sensitive. A column with items then passes
        // even if its own EDITABLE is false, since that only rules out typing there.
        const bool isEditable = column && column->parent->Switch("EDITABLE", true) && column->Switch("SENSITIVE", true) &&
                                (!column->children.empty() || column->Switch("EDITABLE", true));
        return QAbstractTableModel::flags(index).setFlag(Qt::ItemIsEditable, isEditable);
    }

    bool setData(const QModelIndex& index, const QVariant& value, int) override {
        const Object_s* column = Column(index.column());
        // An editor closed without a change sends nothing.
        if (!column || value == data(index, Qt::EditRole)) return false;
        // The edit runs later, when the view may be gone or the model reset. The QPointer turns
        // null in the first case and the persistent index invalid in the second, so both are
        // tested before the cell is read again.
        Send([self = QPointer(this), dialog = dialog, name = name, cell = QPersistentModelIndex(index), position = index.row() + 1,
              column = column->Name(), typed = value.toString(), before = data(index, Qt::EditRole).toString()] {
            drive::EditCell(dialog, name, position, column, typed.toStdString());
            // After the edit the cell's text is read anew and compared with what was typed and
            // what stood there before. Where the old text was blank this is left out.
            if (self && cell.isValid() && !before.trimmed().isEmpty())
                TellIfTakenBack(typed, before, cell.data().toString(), self->view->viewport(), self->view->visualRect(cell).center());
        });
        // True only says that the edit is on its way. The cell goes on showing what the kit holds.
        return true;
    }

    void Show(Object_s& field, const Changes_s& changes) {
        // Resetting and selecting below emit the same signals as the user's clicks; SendSelection
        // stays quiet while this is set.
        isShowing = true;
        Rows_c& rows = RowsOf(field);
        std::vector<int> now;
        for (const Object_s* column : ColumnsOf(field)) now.push_back(column->id);
        // A reset drops the selection and closes editors, so it is done only for other columns or
        // another number of rows. Changed texts need no more than the repaint at the end.
        if (now != columns || rows.Count() != count) {
            // Columns are fitted when rows come into an empty table. Later resets leave the widths
            // that the user has set.
            const bool isFirstFill = count == 0;
            beginResetModel();
            columns = now;
            count = rows.Count();
            // The ids of the ALERT columns are collected here, so AlertOf needn't go through all
            // columns for each cell that is painted.
            alerts.clear();
            std::ranges::copy_if(columns, std::back_inserter(alerts),
                                 [](int column) { return FindObject(column)->Switch("ALERT", false); });
            endResetModel();
            if (isFirstFill) FitColumns();
        }
        view->horizontalHeader()->setSortIndicatorShown(false);
        for (int section = 0; const Object_s* column = Column(section); ++section) {
            view->setColumnHidden(section, !column->Switch("VISIBLE", true) || !column->Switch("MANAGED", true));
            // 1 shows the ascending arrow and -1 the descending one; other values show none. If
            // several columns have one, the last wins, as the header has a single indicator.
            if (const int arrow = column->Number("SORTARROW"); std::abs(arrow) == 1) {
                view->horizontalHeader()->setSortIndicatorShown(true);
                view->horizontalHeader()->setSortIndicator(section, arrow > 0 ? Qt::AscendingOrder : Qt::DescendingOrder);
            }
        }
        // Comes after the reset, which has cleared the selection, and before edit, which opens on
        // the current cell set here.
        ShowSelection(rows);
        // The view scrolls only when SHOWNROW differs from the last time. Scrolling at each update
        // would pull the user back from where he has scrolled to.
        if (const int wanted = field.Number("SHOWNROW"); std::exchange(shownRow, wanted) != wanted) view->scrollTo(index(wanted - 1, 0));
        if (changes.editedRows == id) view->edit(view->currentIndex());
        view->viewport()->update();
        view->horizontalHeader()->viewport()->update();
        isShowing = false;
    }

private:
    // Gives one line for each alert column with a text in this row, and an empty string if nothing
    // is wrong.
    QString AlertOf(Object_s& field, int position) const {  // what is wrong with the row
        QStringList found;
        for (const int id : alerts)
            if (Object_s* column = FindObject(id))
                if (const std::string text = CellText(field, position, *column); !text.empty()) found << LabelOf(*column) + ": " + Q(text);
        return found.join('\n');
    }

    void FitColumns() {
        view->resizeColumnsToContents();
        // A given WIDTH wins. Otherwise the content gets 12 more pixels within 70 and 320: 40
        // becomes 70, 100 becomes 112 and 400 becomes 320.
        for (int section = 0; const Object_s* column = Column(section); ++section)
            view->setColumnWidth(section, column->Number("WIDTH", std::clamp(view->columnWidth(section) + 12, 70, 320)));
    }

    void ShowSelection(Rows_c& rows) {
        // Neighbouring rows are joined into runs, so the rows 2, 3, 4 and 7 need two ranges, 2 to
        // 4 and 7 to 7, instead of four. This keeps the selection small when thousands of rows are
        // chosen.
        std::vector<std::pair<int, int>> runs;
        for (const uint32_t slot : rows.Selection()) {
            const int row = rows.PositionOf(slot) - 1;
            if (runs.empty() || runs.back().second != row - 1) runs.emplace_back(row, row);
            runs.back().second = row;
        }
        QItemSelection selection;
        for (const auto& [first, last] : runs) selection.select(index(first, 0), index(last, columnCount({}) - 1));
        if (selection == view->selectionModel()->selection()) return;
        view->selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
        // The current cell moves only if it lies outside the new selection, so the user keeps his
        // place. NoUpdate leaves the selection just made as it is.
        if (!runs.empty() && !selection.contains(view->currentIndex()))
            view->selectionModel()->setCurrentIndex(index(runs[0].first, 0), QItemSelectionModel::NoUpdate);
    }

    // A click on the only chosen row changes no selection, so selectionChanged doesn't come. The
    // press notes whether the row was already selected, and the click then sends the selection
    // again. A double click clears the note, because it is sent as an activation.
    void TakeClicksOnChosen() {  // they begin once more what a row stands for
        Filter(view->viewport(), [this](QEvent& event) {
            // Asked at the press, before the view handles it; at the click the row is selected in
            // any case.
            if (event.type() == QEvent::MouseButtonPress)
                isChosen = view->selectionModel()->isSelected(view->indexAt(static_cast<QMouseEvent&>(event).pos()));
            if (event.type() == QEvent::MouseButtonDblClick) isChosen = false;
            return false;
        });
        On(view, &QAbstractItemView::clicked, [this] {
            if (std::exchange(isChosen, false) && view->selectionModel()->selectedRows().size() == 1) SendSelection();
        });
    }

    void SendSelection() {
        if (isShowing) return;
        // Ranges come in the order in which they were selected. The set sorts the rows and holds
        // each one once.
        std::set<int> chosen;
        for (const QItemSelectionRange& range : view->selectionModel()->selection())
            for (int row = range.top(); row <= range.bottom(); ++row) chosen.insert(chosen.end(), row + 1);
        std::vector<int> positions(chosen.begin(), chosen.end());
        // The current row goes to the end and the others keep their order: 2, 3 and 5 with 3 as
        // the current one are sent as 2, 5, 3.
        std::ranges::stable_partition(positions, [current = view->currentIndex().row() + 1](int position) { return position != current; });
        SendLatest(
            this, [dialog = dialog, name = name, positions] { drive::SelectRows(dialog, name, positions); }, [id = id] { ShowAgain(id); });
    }

    QTableView* const view;
    const int id;
    const std::string dialog, name;
    // What the view was last told. Show compares it with the kit's state to decide on a reset, so
    // it may change only between beginResetModel and endResetModel.
    std::vector<int> columns, alerts;
    int count = 0, shownRow = 0;
    bool isShowing = false, isChosen = false;
};

// A column with items is edited by choosing one; with EDITABLE TRUE also by typing.
class Cells_c : public QStyledItemDelegate {
public:
    explicit Cells_c(Table_c* table) : QStyledItemDelegate(table), table(table) {}

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        const Object_s* column = table->Column(index.column());
        // Columns without items get Qt's usual editor for the type of the value.
        if (!column || column->children.empty()) return QStyledItemDelegate::createEditor(parent, option, index);
        auto* box = new QComboBox(parent);
        box->setEditable(column->Switch("EDITABLE", false));
        // Without a completer a typed text stays as it is and isn't filled up to the name of an
        // item.
        box->setCompleter(nullptr);
        for (const Object_s* item : column->children) box->addItem(IconNamed(item->Text("BITMAP")), LabelOf(*item));
        // A choice is committed at once instead of when the editor loses the focus. The cast is
        // needed because createEditor is const and the signal commitData isn't.
        On(box, &QComboBox::activated, [box, self = const_cast<Cells_c*>(this)] { self->commitData(box); });
        // The icons grow to the largest one among the items, up to widestPicture across. The items
        // must have been added before.
        for (int item = 0; item < box->count(); ++item)
            box->setIconSize(box->iconSize().expandedTo(box->itemIcon(item).actualSize({widestPicture, box->iconSize().height()})));
        return box;
    }

    // Items that are only pictures, such as colours, have no text to tell them apart: they go by their names.
    void setEditorData(QWidget* editor, const QModelIndex& index) const override {
        QStyledItemDelegate::setEditorData(editor, index);
        auto* box = qobject_cast<QComboBox*>(editor);
        const Object_s* column = table->Column(index.column());
        // The editor may still be open when the kit has fewer rows than the view knows.
        if (!box || !column || index.row() >= RowsOf(*column->parent).Count()) return;
        // A value that belongs to no item leads to the end of the list, and the box keeps what the
        // base class has set.
        const auto item = std::ranges::find(column->children, FindItem(*column, CellValue(*column->parent, index.row() + 1, *column)));
        if (item != column->children.end()) box->setCurrentIndex(static_cast<int>(item - column->children.begin()));
    }

    void setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const override {
        const auto* box = qobject_cast<QComboBox*>(editor);
        const Object_s* column = table->Column(index.column());
        // Without a box, or with nothing chosen in it, -1 becomes the largest size_t and fails the
        // comparison with the number of items below.
        const size_t chosen = box ? box->currentIndex() : -1;
        // An item without a visible text is handed over by its name. A box that can be typed into
        // is left out, as its text counts and not its index.
        if (column && chosen < column->children.size() && !box->isEditable() && box->currentText().trimmed().isEmpty())
            model->setData(index, Q(column->children[chosen]->Name()));
        else
            QStyledItemDelegate::setModelData(editor, model, index);
    }

    static constexpr int widestPicture = 80;

private:
    Table_c* const table;
};

// --- Trees ---------------------------------------------------------------------------------------

class Tree_c : public QAbstractItemModel {  // an index carries the id of its row
public:
    // As in the table, setModel comes before the first connection, because it creates the
    // selection model. All three signals go through Tell, which drops those that Show has caused.
    Tree_c(QTreeView* view, const Object_s& field)
        : QAbstractItemModel(view), view(view), id(field.id), dialog(FrameOf(field)->Name()), name(field.Name()) {
        view->setModel(this);
        On(view->selectionModel(), &QItemSelectionModel::currentChanged, [this](const QModelIndex& at) { Tell(drive::SelectTreeRow, at); });
        On(view, &QTreeView::expanded, [this](const QModelIndex& at) { Tell(drive::OpenTreeRow, at, true); });
        On(view, &QTreeView::collapsed, [this](const QModelIndex& at) { Tell(drive::OpenTreeRow, at, false); });
    }

    // Qt means the root when it passes an invalid index; that is row 0 here, for which shape has
    // an entry from the start.
    static int Id(const QModelIndex& index) { return index.isValid() ? static_cast<int>(index.internalId()) : 0; }
    int columnCount(const QModelIndex&) const override { return 1; }
    int rowCount(const QModelIndex& parent) const override { return static_cast<int>(shape.at(Id(parent)).children.size()); }
    // canOpen answers and not the number of children, so the kit decides which rows can be opened,
    // even one that has no children yet.
    bool hasChildren(const QModelIndex& parent) const override { return shape.at(Id(parent)).canOpen; }
    QModelIndex parent(const QModelIndex& index) const override { return IndexOf(shape.at(Id(index)).parent); }
    QModelIndex index(int row, int column, const QModelIndex& parent) const override {
        // hasIndex tests row and column against the counts, so the access to children stays within
        // its bounds.
        return hasIndex(row, column, parent) ? IndexOf(shape.at(Id(parent)).children[row]) : QModelIndex();
    }

    QVariant data(const QModelIndex& index, int role) const override {
        Object_s* field = FindObject(id);
        // The kit may have dropped a row that the shape still holds until the next Show.
        if (!field || !TreeOf(*field).rows.contains(Id(index))) return {};
        const TreeRow_s& row = TreeOf(*field).rows.at(Id(index));
        if (role == Qt::DisplayRole || role == Qt::EditRole) return Q(row.text);
        if (role == Qt::DecorationRole && !row.bitmap.empty()) return IconNamed(std::string(row.bitmap));
        // 2 is checked and 3 is partly checked; every other state shows an empty box.
        if (role == Qt::CheckStateRole && hasChecks)
            return row.checked == 2 ? Qt::Checked : row.checked == 3 ? Qt::PartiallyChecked : Qt::Unchecked;
        return {};
    }

    Qt::ItemFlags flags(const QModelIndex& index) const override {
        return QAbstractItemModel::flags(index).setFlag(Qt::ItemIsEditable, isEditable).setFlag(Qt::ItemIsUserCheckable, hasChecks);
    }

    bool setData(const QModelIndex& index, const QVariant& value, int role) override {
        // Nothing is stored here. The kit gets the new state or text, and data reads from there
        // what it has made of it.
        if (role == Qt::CheckStateRole)
            Tell(drive::CheckTreeRow, index, value.toInt() == Qt::Checked);
        else
            Tell(drive::EditTreeRow, index, value.toString().toStdString());
        return true;
    }

    void Show(Object_s& field, const Changes_s& changes) {
        isShowing = true;
        const Tree_s& tree = TreeOf(field);
        isEditable = field.Switch("EDITABLE", false);
        // Boxes appear if the field has a callback for them, or as soon as one row has a state
        // other than 1.
        hasChecks = field.Find("CHECKCALLBACK") || std::ranges::any_of(tree.rows, [](const auto& row) { return row.second.checked != 1; });
        // A row is known if it can be opened as before and has the same children in the same
        // order. Texts, pictures and checks don't count, as the repaint below reads them anew.
        const auto isKnown = [&](const auto& row) {
            const auto known = shape.find(row.first);
            return known != shape.end() && known->second.canOpen == row.second.CanOpen() && known->second.children == row.second.children;
        };
        // The sizes are compared too, since a row that the kit has removed would not be met on the
        // walk through its rows.
        if (shape.size() != tree.rows.size() || !std::ranges::all_of(tree.rows, isKnown)) Reshape(tree);
        // Row 0 is the root and has no index, so it is skipped. Expanding emits a signal, which
        // isShowing keeps from the kit.
        for (const auto& [row, held] : tree.rows)
            if (row && held.CanOpen() && view->isExpanded(IndexOf(row)) != held.isOpen) view->setExpanded(IndexOf(row), held.isOpen);
        // Follows the reshaping, so that the index is made from the new shape, and comes before
        // edit, which works on the current row.
        if (Id(view->currentIndex()) != tree.selected) view->setCurrentIndex(IndexOf(tree.selected));
        if (changes.editedRows == id) view->edit(view->currentIndex());
        view->viewport()->update();
        isShowing = false;
    }

private:
    // Qt asks upwards as well as downwards, so each row knows its parent and its number among the
    // siblings, besides its children.
    struct Place_s {
        int parent = 0, number = 0;
        std::vector<int> children;
        bool canOpen = false;
    };

    // Row 0 and rows that are not in the shape give an invalid index, which Qt takes for the root
    // or for none. The id travels inside the index, so Id gets it back without a search.
    QModelIndex IndexOf(int row) const { return row && shape.contains(row) ? createIndex(shape.at(row).number, 0, row) : QModelIndex(); }

    void Reshape(const Tree_s& tree) {
        // Both are read before the reset, which clears the view's current row and its scroll
        // position.
        const int scrolled = view->verticalScrollBar()->value();
        const bool isOtherRow = Id(view->currentIndex()) != tree.selected;
        beginResetModel();
        shape.clear();
        for (const auto& [row, held] : tree.rows) {
            shape[row].children = held.children;
            shape[row].canOpen = held.CanOpen();
            // The map has no order, so a child may get its entry here before its own turn. Parent
            // and number are set from the parent's side, children and canOpen in the row's own
            // turn, so neither overwrites the other.
            for (int number = 0; const int child : held.children) {
                shape[child].parent = row;
                shape[child].number = number++;
            }
        }
        endResetModel();
        // The scroll bar gets its new range when the view has laid out the rows again, so the old
        // position is set from the event loop. With view as the context, the timer does nothing
        // once the view is gone.
        QTimer::singleShot(0, view, [view = view, scrolled, isOtherRow] {
            view->verticalScrollBar()->setValue(scrolled);
            // Only if the kit has selected another row is it brought into sight; otherwise the old
            // position stays.
            if (isOtherRow) view->scrollTo(view->currentIndex());
        });
    }

    template <class Operation, class... More>
    void Tell(Operation operation, const QModelIndex& index, More... more) {
        // The row's id is read here, because an index doesn't outlive a reset and the call runs
        // later.
        if (!isShowing && index.isValid())
            Send([=, dialog = dialog, name = name, row = Id(index)] { operation(dialog, name, row, more...); });
    }

    QTreeView* const view;
    const int id;
    const std::string dialog, name;
    std::unordered_map<int, Place_s> shape{{0, {}}};  // as the view knows it; texts and states are read from the kit
    bool isShowing = false, isEditable = false, hasChecks = false;
};

}  // namespace

Control_s MakeRows(Object_s& field) {
    auto* view = new QTableView;
    auto* table = new Table_c(view, field);
    // setItemDelegate takes no ownership; the delegate is a child of the table model and goes with
    // it.
    view->setItemDelegate(new Cells_c(table));
    view->setSelectionBehavior(QAbstractItemView::SelectRows);
    // If a double click activates the row, it must not open an editor as well. Editing then begins
    // with a click on a selected cell or with the edit key.
    const auto byDoubleClick = field.Find("ACTIVATECALLBACK") ? QAbstractItemView::NoEditTriggers : QAbstractItemView::DoubleClicked;
    view->setEditTriggers(byDoubleClick | QAbstractItemView::SelectedClicked | QAbstractItemView::EditKeyPressed);
    view->setHorizontalScrollMode(QAbstractItemView::ScrollPerPixel);
    view->setIconSize({Cells_c::widestPicture, 16});
    view->setShowGrid(false);
    view->setWordWrap(false);
    view->setAlternatingRowColors(field.Is("table"));
    int width = 0;
    for (const Object_s* column : field.children) width += column->Number("WIDTH", 95);
    // Three columns without WIDTH give 3 * 95 + 4 = 289. With a WIDTH of 40 each the sum is 124,
    // and the 95 for each column make it 285. The result stays within 200 and 860.
    view->setMinimumSize(std::clamp(std::max(width + 4, static_cast<int>(field.children.size()) * 95), 200, 860),
                         field.Number("HEIGHT", 160));
    if (field.Text("FONT") == "fixed") {  // the lines of a report, whose columns are made of blanks
        view->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
        view->setMinimumSize(view->fontMetrics().horizontalAdvance('0') * 100, 20 * view->fontMetrics().lineSpacing());
    }
    view->verticalHeader()->hide();
    // Set after the font, since the height of a row is taken from its metrics.
    view->verticalHeader()->setDefaultSectionSize(view->fontMetrics().height() + 8);
    QHeaderView* header = view->horizontalHeader();
    header->setVisible(field.Is("table"));
    header->setStretchLastSection(field.Text("FONT") != "fixed");
    header->setHighlightSections(false);
    header->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    // Limits how many rows are measured when columns are fitted, as each one has to be read from
    // the kit.
    header->setResizeContentsPrecision(50);
    if (!header->stretchLastSection()) header->setSectionResizeMode(QHeaderView::ResizeToContents);  // wide reports scroll
    QObject::disconnect(header, SIGNAL(sectionPressed(int)), view, nullptr);                         // it sorts, and selects nothing
    Connect(view, field, [](const QModelIndex& index) { return index.row() + 1; });
    // narrowest is the width set above, kept before the updates change it, so that a report can
    // become narrower again.
    return {view, [view, table, isReport = field.Text("FONT") == "fixed", narrowest = view->minimumWidth()](Object_s& field,
                                                                                                            const Changes_s& changes) {
                table->Show(field, changes);
                if (!isReport) return;
                view->horizontalHeader()->resizeSections(QHeaderView::ResizeToContents);
                const int around = 2 * view->frameWidth() + view->style()->pixelMetric(QStyle::PM_ScrollBarExtent);
                // The lower bound of clamp must not exceed the upper one, hence the max for small
                // screens. On a screen 1366 wide a report asks for 1266 at most, and the rest
                // scrolls.
                const int widest = std::max(view->screen()->availableSize().width() - 100, narrowest);
                view->setMinimumWidth(std::clamp(view->horizontalHeader()->length() + around, narrowest, widest));
            }};
}

Control_s MakeTree(Object_s& field) {
    auto* view = new QTreeView;
    auto* tree = new Tree_c(view, field);
    view->setHeaderHidden(true);
    view->setUniformRowHeights(true);
    // A double click opens no editor here, as Connect sends it to the kit as an activation.
    view->setEditTriggers(QAbstractItemView::SelectedClicked | QAbstractItemView::EditKeyPressed);
    view->setMinimumSize(field.Number("WIDTH", 220), field.Number("HEIGHT", 160));
    // For trees the kit gets the id of the row, where lists and tables send a position counted
    // from 1.
    Connect(view, field, Tree_c::Id);
    return {view, [tree](Object_s& field, const Changes_s& changes) { tree->Show(field, changes); }};
}

}  // namespace presenter
