#pragma once

// Settings dialogs keep their values in one record each, and a named set of them in a file: standard.prt for "part_attrib".
// Which dialog has which record and ending, and the files of single records. Whole dialogs: attribute_sets.h.
// A dialog takes part once its record and layout are entered in shell/settings/attribute_records.cpp.

#include <span>
#include <string>

struct dia_attr_dialog_t {
    const char *dialog, *record, *extension;

    void* Record() const;  // the dialog's current values; null: it has none
};
std::span<const dia_attr_dialog_t> diaAttributeDialogs();
const dia_attr_dialog_t* diaFindAttributeDialogEntry(const char* dialog);

// The values that the dialogs had when this was first called: for a new model, before its own are read.
void diaResetDialogRecords();

// By the name of the record, "dia_part_attr". Reading answers 0, and leaves the record, when there is no such file.
int diaReadDialogAttributeFile(const char* recordName, void* record, const char* set, const char* extension);
int diaReadSelectFilterFile(const char* set, void* filter);
// When it fails the user is asked: 0 is the answer "stop".
int diaWriteDialogAttributeFile(const char* recordName, const void* record, const char* set, const char* extension,
                                const char* keyPrefix = nullptr);
bool diaAskContinueAfterFailedSave();
bool diaIsSetNamed(const std::string& set);  // else it can't be saved, and the user is asked for a name

struct diaRecordInFile_s {
    const char* name;  // begins each of its lines
    void* record;
};
bool diaWriteRecordsToFile(std::span<const diaRecordInFile_s>, const char* set, const char* extension);  // one behind the other

std::string diaFindAttributeFile(const char* extension,
                                 const char* set);  // in the attribute folders of model, project, firm, system; or ""
