#pragma once

// Questions that everybody asks. They wait for the answer: the pressed button from 1, 0 when the question was closed without one.

#include <initializer_list>
#include <string>
#include <vector>

// With a check box "don't ask again": from then on the stored answer comes at once, unless Shift is held. Null buttons are left out.
int diaAskQuestionRemembered(const char* title, const char* frame, const char* bitmap, const char* message,
                             std::initializer_list<const char*> buttons, const char* checkLabel);
bool diaAskYesNoRemembered(const char* title, const char* message);
int diaShowInfoRemembered(const char* message);  // 1, or 0 without a message
bool diaWarnCastUnitType();                      // true
int diaConfirmPoursSwitch(bool disable);         // 1 yes, 2 no
bool diaConfirmOkCancel(const char* message);

// Settings that came with a model may name any folder. It gets files when it lies in the model, or else when the user agrees.
bool diaMayWriteForModel(const std::string& folder);
bool diaMayWriteFromSet(const std::string& file);  // asks when the name of the file was read from settings of a model

enum diaButtonSet_e { diaButtonsOk = 1, diaButtonsYesNo, diaButtonsYesNoCancel, diaButtonsOwn };
enum diaAnswer_e { diaAnswerOk = 1, diaAnswerYes, diaAnswerNo, diaAnswerCancel };

// A diaAnswer_e, with own buttons the pressed one. Closed: cancel where that is a button, else 0.
int diaAskWithButtonSet(const char* titleKey, const char* messageKey, int buttonSet, const std::vector<std::string>* ownButtons,
                        const char* bitmap);

int diaShowWarningMessage(const char* dialog, const char* title, const char* message, const char* bitmap);  // 1 shown; doesn't wait
