#pragma once

// What single dialogs add to the loading and saving of their sets, in the order in which dialogs/attributes/attribute_sets.cpp gets there.

#include <optional>

#include "dialogs/attributes/attribute_files.h"

std::optional<int> diaLoadSetOfOwnKind(const dia_attr_dialog_t&, const char* set);  // nothing: the set is an ordinary record
void diaAfterRecordRead(const dia_attr_dialog_t&);                                  // from a file, which knows no units
void diaAfterFieldsLoaded(const dia_attr_dialog_t&);                                // only while it is displayed; it is current
void diaAfterSetLoaded(const dia_attr_dialog_t&, const char* set);
void diaAfterLoadButton(const dia_attr_dialog_t&);

void diaAfterFieldsRead(const dia_attr_dialog_t&);  // by the save button of a dialog that is no object dialog
std::optional<int> diaSaveSetOfOwnKind(const dia_attr_dialog_t&, const char* set);
void diaBeforeRecordSaved(const dia_attr_dialog_t&);
bool diaSaveBesideRecord(const dia_attr_dialog_t&, const char* set);  // false: failed
void diaRefillSetMenu(const dia_attr_dialog_t&);                      // of the current dialog
