/*
 * Builds Qt menus from the kit's menu descriptions and reports a chosen entry back as a path of
 * names. Fill writes one level of a menu and MakeEntry makes one action for it; an entry with
 * children gets a submenu that calls Fill again when it is about to show. The callback handed down
 * through both decides whether the path goes to the menu bar's operation or to the popup's.
 */
#include "presenter_qt/menus.h"

#include "fenestra/inside/toolbars.h"

namespace presenter {
namespace {

using Choose_t = std::function<void(const std::string& path)>;

void Fill(QWidget* menu, const Object_s& described, const std::string& above, const Choose_t& choose);

QAction* MakeEntry(QWidget* menu, const Object_s& entry, const std::string& path, const Choose_t& choose) {
    if (entry.Is("mainoption") || !entry.children.empty()) {
        auto* below = new QMenu(ButtonText(entry), menu);
        // Only the id is kept and looked up on each opening, so an entry that has gone meanwhile
        // is not touched.
        On(below, &QMenu::aboutToShow, [=, id = entry.id] {
            if (const Object_s* left = FindObject(id)) Fill(below, *left, path + '/', choose);
        });
        return below->menuAction();
    }
    const Object_s* named = ActionOf(entry);
    const std::string keys = named ? named->Text("ACCELERATOR") : "";  // only shown: the kit reads the keys
    auto* action = new QAction(ButtonText(entry) + (keys.empty() ? "" : '\t' + Q(keys)), menu);
    action->setCheckable(entry.Is("checkoption"));
    action->setChecked(entry.Is("checkoption") && CheckValue(entry));
    if (!action->isCheckable()) action->setIcon(IconOf(entry));
    On(action, &QAction::triggered, [=] { Send([=] { choose(path); }); });
    On(action, &QAction::hovered, [owner = entry.parent->Name(), name = entry.Name()] { Send([=] { drive::PointAtEntry(owner, name); }); });
    return action;
}

void Fill(QWidget* menu, const Object_s& described, const std::string& above, const Choose_t& choose) {
    // A submenu's action belongs to its QMenu, so the menu is deleted and takes the action along.
    for (QAction* old : menu->actions()) delete (old->menu() ? static_cast<QObject*>(old->menu()) : old);
    for (const Object_s* entry : described.children) {
        if (!entry->Switch("VISIBLE", true)) continue;
        // An entry without a name goes by its label. "Open" below "File" becomes "File/Open".
        const std::string path = above + (entry->Name().empty() ? entry->Text("LABEL") : entry->Name());
        QAction* action = entry->Is("separator") ? new QAction(menu) : MakeEntry(menu, *entry, path, choose);
        action->setSeparator(entry->Is("separator"));
        action->setEnabled(IsEntryEnabled(*entry));
        menu->addAction(action);
    }
    AddMnemonics(menu->actions());
}

}  // namespace

void FillMenuBar(QMenuBar* bar, const std::string& menu) {
    if (const Object_s* described = SearchRoot("menu", menu))
        Fill(bar, *described, "", [menu](const std::string& path) { drive::ChooseMenu(menu, path); });
}

void ShowPopup(const Object_s& described, QWidget* parent) {
    // QPointer turns null when the parent deletes the menu, so the next call deletes nothing
    // twice.
    static QPointer<QMenu> menu;
    delete menu;
    menu = new QMenu(parent);
    Fill(menu, described, "", [](const std::string& path) { drive::ChoosePopup(path); });
    menu->popup(QCursor::pos());
}

}  // namespace presenter
