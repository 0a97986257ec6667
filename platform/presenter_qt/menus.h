#pragma once

#include "presenter_qt/kit.h"

// Menus are filled when they open, so they never are out of date.

namespace presenter {

// Actions, buttons or labels without a mnemonic get the first letter that is free, at the start of a word if possible.
// Answers the letters that are taken then.
template <class Item>
QString AddMnemonics(const QList<Item*>& items, QString taken = {}) {
    for (const Item* item : items) taken += QKeySequence::mnemonic(item->text()).toString().right(1).toLower();
    for (const bool onlyInitials : {true, false})
        for (Item* item : items) {
            QString text = item->text();
            if (!QKeySequence::mnemonic(text).isEmpty()) continue;
            for (int i = 0; i < text.size() && text[i] != '\t'; ++i) {
                if (!text[i].isLetter() || taken.contains(text[i].toLower()) || (onlyInitials && i > 0 && text[i - 1] != ' ')) continue;
                taken += text[i].toLower();
                item->setText(text.insert(i, '&'));
                break;
            }
        }
    return taken;
}

void FillMenuBar(QMenuBar*, const std::string& menu);
void ShowPopup(const Object_s& menu, QWidget* parent);  // at the pointer

}  // namespace presenter
