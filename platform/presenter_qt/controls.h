#pragma once

#include "presenter_qt/kit.h"

// One widget for each field of the kit.

namespace presenter {

struct Control_s {
    QWidget* widget = nullptr;
    std::function<void(Object_s&, const Changes_s&)> show = nullptr;  // what the object holds now
    QLabel* label = nullptr;                                          // where the widget doesn't show its own
    bool isWatchful = false;                                          // shown after any change of its dialog
};

Control_s MakeControl(Object_s& field);  // without a widget for what is no field
Control_s MakeRows(Object_s& listOrTable);
Control_s MakeTree(Object_s& tree);

// Typed text reaches the kit when the user leaves the field. Text that the kit refuses stays there, marked, until it is put right.
// After `typed` has been handed over: says so at `where` when the value that was there `before` has come back instead.
void TellIfTakenBack(const QString& typed, const QString& before, const QString& now, QWidget* widget, QPoint where);
void CommitText(QWidget* field);        // any widget, or null
QWidget* FindRefused(QWidget* window);  // null when there is none

void ShowItems(QComboBox*, Object_s& optionmenu);
std::string ItemText(const Object_s& optionmenu, int index);  // by which drive finds that item

}  // namespace presenter
