#pragma once

// The progress dialog with its cancel button. It appears only after its delay, so short work never flashes.
// Texts are label keys. The application registers who shows it; without that, and when disabled, everything answers neutrally.

#include <functional>
#include <string>
#include <string_view>

// Option "cancel_button_hidden": no button; another text is the button's label. While one is open a further call only counts up. True.
bool cncl_display_cancel_dialog(int delayMs, std::string_view message = {}, std::string_view title = {}, std::string_view option = {},
                                std::string_view progressText = {}, int bars = 0);
bool cncl_delete_cancel_dialog();                  // counts down and closes at 0; harmless when closed
bool cncl_is_displayed();                          // open, shown already or still within its delay
bool cncl_cancel_pressed();                        // true from the press until the dialog is deleted. Cheap enough for each turn of a loop
void cncl_set_progress_pos(int bar, int percent);  // 1 the main bar, 2 the second
void cncl_set_progress_text(int line, std::string_view key);

// Independent dialogs for waits on other processes: a handle above 0
int cncl_display_cancel_dialog_n(int delayMs, std::string_view message, std::string_view title, std::string_view button);
bool cncl_cancel_pressed_n(int handle);
void cncl_delete_cancel_dialog_n(int handle);

void cncl_initialize_cancel_library(std::string_view product);
void cnclRegisterTranslationCB(std::function<std::string(const std::string& key)>);
void cnclSetProcessCreationData(std::string_view program, std::string_view description, std::string_view argument);  // kept, not used
void cnclEnableProgressDialog(bool);
void cnclRegisterProgressDialogCallbacks(
    std::function<int(const char* message, const char* title, const char* option, const char* progressText, int bars)> display,
    std::function<int()> remove, std::function<int(int line, const char* text)> setText,
    std::function<int(int bar, int percent)> setPosition,
    std::function<int()> getStatus);  // status 1: pressed; the others answer 1 for success

void cnclPressForTest();  // as if the user had pressed
