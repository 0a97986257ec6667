#pragma once

#include <string>

#include "fenestra/binding.h"

// What the user is asked while the caller waits. Without a user: a question with one button answers 1, others 0 (closed without an
// answer), file boxes and choosers are cancelled.

// The number of the pressed button from 1, 0 = closed. A null button text = no button.
int dad_displayquestiondialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button1,
                              const char* button2, const char* button3, const char* button4, const char* button5, const char* button6);
int dad_displayquestiondialog_ex(const char* title, const char* frame, const char* bitmap, const char* message, const char* const* buttons,
                                 int count, const char* check, int* checked);  // with a check box
int dad_displayconfirmdialog(const char* title, const char* frame, const char* bitmap, const char* message, const char* button);

// filter: "text|pattern|…||". The handler runs before the call returns; 0 = a file was chosen.
fnk_error dad_setfileselectionparameters(const char* folder, const char* filter, const char* extension);
fnk_error dad_displayfileselectionbox(const char* title, int (*selected)(const char* path));
int dad_directorybrowser(const char* title, const char* start, char* folder, int size);  // 1 chosen; cancelled: 0 and an empty buffer

// 1 = confirmed; else the outputs stay as they are.
int dad_choosecolour(int* red, int* green, int* blue, uint32_t custom[16], int flags);
int dad_choosefont(const char* owner, std::string* face, int* weight, int* italic, int points);
int dad_chooseprinter(const char* owner, std::string* printer, std::string* settings);  // settings as os::PrinterSettings_s::ToText

// One progress dialog at a time. The status serves waiting input first; it is 1 after its button or Esc was pressed.
fnk_error dad_displayprogressdialog(const char* message, const char* frame, const char* title, const char* option, const char* progresstext,
                                    int bars);
fnk_error dad_displayprogressmarquee(const char* title, const char* frame, const char* text);
fnk_error dad_deleteprogressdialog();
fnk_error dad_setprogresstext(int line, const char* text);
fnk_error dad_setprogresspos(int bar, int percent);
int dad_getprogressdialogstatus();
