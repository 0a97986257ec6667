#pragma once

// Commands through which an application tells the user something: texts by message group and key, highlights, colours.

#include <span>

#include "component_client/records.h"

int ucmd_display_message_with_value(const char* group, const char* key, const char* value);  // in place of its "%s"
int ucmd_display_message_by_text(const char* group, const char* key, int mode);              // msgMode_e
int ucmd_xc_display_message(int mode, const char* group, const char* key);                   // 1 as a prompt, 2 with the bell too
// Kind 0 in the message part of the status line, 1 in its error part, 2 in a dialog. The texts, filled from the first, stand for "%s".
int ucmdDisplayMessageWithSubtext(int kind, const char* group, const char* key, const char* text1, const char* text2, const char* text3,
                                  const char* text4);
// 0: there is no translation, and the text is its key.
int ucmdGetTranslatedMessageByName(const char* group, const char* key, std::span<char> text);
int ucmdGetTranslatedMessageByNumber(const char* group, int number, std::span<char> text);

int ucmdGetRefusal(std::span<char> text);  // why the last command that answered 0 has made or changed nothing
int ucmd_add_info_text(const char* line);  // to the inquiry dialog, when that is open
int ucmdPrintToLog(const char* text);
int ucmdDisplayReport(const char* file);

int ucmdHighlightObjects(const component::qz_list_t& list, int colour);
int ucmdUnHighlightObjects(const component::qz_list_t& list);
int ucmdGetAttributeName(int index, std::span<char> name);  // of the user attributes that objects.inp defines, from 0
int ucmdSetPresentationColor(int mode, const char* attribute, const char* value);        // 0 by class, 1 by such an attribute, 2 by lot
int ucmdGetObjectPresentation(int id, int objectClass, int& colour, int& transparency);  // 10: opaque
int ucmdGetRGBByColor(int colour, int& red, int& green, int& blue, int& transparency);   // each from 0 to 10
