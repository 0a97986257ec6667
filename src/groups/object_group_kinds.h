#pragma once

// The kinds of object groups. Each has its dialog, the extension of its files, and a check box among the saving options of all dialogs.

#include <span>
#include <string_view>

struct diaObjectGroupProperties_ci {
    const char *dialog, *extension, *checkBox;
    bool IsOfDrawings() const { return std::string_view(checkBox) == "AllDrawingsCBox"; }
};

inline constexpr const char *diaSelectGroupDialog = "diaSelectObjectGroup", *diaViewGroupDialog = "diaViewObjectGroup",
                            *diaPresentationGroupDialog = "diaPresentationObjectGroup",
                            *diaOrganizerGroupDialog = "diaOrganizerObjectGroup",
                            *diaDrawingSelectionGroupDialog = "diaSelDrawingObjectGroupDialogInstance";

std::span<const diaObjectGroupProperties_ci> diaObjectGroupKinds();

// Regardless of case; null: there is none.
const diaObjectGroupProperties_ci* FindDialogKindByName(std::string_view dialog);
const diaObjectGroupProperties_ci* FindDialogKindByExtension(std::string_view extension);  // with its dot
int CountDialogKindsByComboBox(std::string_view checkBox);
const char* GetObjectGroupExtension(std::string_view dialog);  // ".ObjGroup" for an unknown one
