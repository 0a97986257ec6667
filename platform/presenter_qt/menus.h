#pragma once

#include "presenter_qt/kit.h"

// Menus are filled when they open, so they never are out of date.

namespace presenter {

// Actions or buttons without a mnemonic get the first letter that is free, at the start of a word if possible.
template <class Item>
void AddMnemonics(const QList<Item*>& items) {
    QString taken;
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
}

void FillMenuBar(QMenuBar*, const std::string& menu);
void ShowPopup(const Object_s& menu, QWidget* parent);  // at the pointer

}  // namespace presenter
