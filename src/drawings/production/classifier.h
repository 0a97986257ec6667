#pragma once

// Object-level settings, the classifier: drawing objects of the model objects that pass a filter look as an attribute file says, not as the
// drawing does. An ordered list of rows for each kind of drawing, and one for views. This is the data; classifier_use.h brings it to
// drawings.

#include <string>
#include <string_view>
#include <utility>
#include <vector>

enum gratKind_e { GRAT_SINGLE_PART = 1, GRAT_ASSEMBLY, GRAT_GENERAL, GRAT_CAST_UNIT, GRAT_VIEW };

int gratClassifierKindFromDrawingType(int drawingKind);  // drawings::DrawingKind_e. These four answer 0 or "" for what has no classifier
int gratClassifierKindFromDialogName(std::string_view dialog);  // of the classifier, or of the drawing's properties
const char* gratGetDrawingKindSuffix(int kind);                 // of the files of its properties
const char* gratGetDrawingFilterExtension(int kind);
const char* GetClassifierDialogName(int kind);
bool IsClassifierDialogName(std::string_view dialog);

struct grat_classifier_at_t {          // a row of the dialog's table
    char ModelObject[128] = "";        // a filter file
    char DrawingObjectType[128] = "";  // a label key, "albl_Part"
    char SettingsUsed[128] = "";       // an attribute file of that type; both names without their ending
    char MissingFilter[16] = "";       // the ending of a file that a drawing names and that is gone
    char MissingSettings[16] = "";

    friend bool operator==(const grat_classifier_at_t&, const grat_classifier_at_t&);  // whatever the case, and whatever is missing
};
using gratRows_t = std::vector<grat_classifier_at_t>;
grat_classifier_at_t gratMakeRow(std::string_view modelObject, std::string_view objectType, std::string_view settings);

// The types of drawing objects that rows can be about, by their label key. The code is that of the drawing library.
int gratObjectTypeCodeFromLabel(std::string_view label);  // 0: there is none
int gratObjectTypeCodeFromExtension(std::string_view extension);
std::string gratObjectTypeLabelFromCode(int code);
std::string gratObjectTypeExtensionFromLabel(std::string_view label, int kind);  // " ": not in drawings of this kind
int gratListObjectTypesForKind(int kind, std::vector<std::string>& labels);      // appends

// Files that rows may name, without their ending. For option menus, so " " when there is none.
int gratListAttributeFiles(const std::string& extension, std::vector<std::string>& list, bool keepExtension = false);
std::vector<std::string> gratListDrawingFilterFiles(int kind);
std::vector<std::string> gratListClassifierFilterFiles(int kind);                             // from which default rows are made
std::vector<std::string> gratListObjectTypeAttributeFiles(std::string_view label, int kind);  // empty for an unknown label

class gratClassifierDialogData_c {  // the rows of one kind: those in effect, and those in the dialog
public:
    explicit gratClassifierDialogData_c(int kind) : kind(kind) {}
    int GetKind() const { return kind; }
    const gratRows_t& GetAppliedRows() const { return applied; }
    const gratRows_t& GetDialogRows() const { return shown; }
    void SetAppliedRows(gratRows_t rows) { applied = std::move(rows); }
    void SetDialogRows(gratRows_t rows) { shown = std::move(rows); }
    void TakeDialogRows() { applied = shown; }
    void FillDialogRows() { shown = applied; }
    bool DialogRowsEqual(const gratRows_t& rows) const { return rows == shown; }
    void Clear() {
        applied.clear();
        shown.clear();
    }
    bool SetRefreshFlag(bool value) { return std::exchange(isRefreshed, value); }  // the one before
    bool GetRefreshFlag() const { return isRefreshed; }

private:
    int kind;
    bool isRefreshed = true;  // whether the dialog's update shows the rows anew
    gratRows_t applied, shown;
};
gratClassifierDialogData_c& gratGetClassifierDialogData(int kind);
gratClassifierDialogData_c& gratGetClassifierDialogDataByName(const char* dialog);  // or one below a drawing's properties

// Files "standard.gd.copt" beside the properties "standard.gd". Reading that fails leaves the rows; fileFound: there is such a file.
bool gratReadClassifierFile(const std::string& name, gratRows_t& rows, bool& fileFound);
bool gratWriteClassifierFile(const std::string& name, const gratRows_t& rows);  // without rows it deletes the model's file: false
