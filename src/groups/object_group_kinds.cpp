/*
 * Holds the one table that ties each dialog to its file extension and check box, with lookups by
 * any of the three. Lookups ignore case and hand out pointers into the table, which stay valid for
 * the whole run and can be compared by address to tell whether two kinds are the same.
 */
#include "groups/object_group_kinds.h"

#include <algorithm>

#include "fundora/log.h"
#include "fundora/text.h"

namespace {

using Kind = diaObjectGroupProperties_ci;

// The ten drawing kinds share one check box, which is also how IsOfDrawings recognizes them, with
// exact case. A kind with a new box also needs it in the list in saving_options.cpp, or it is
// neither cleared nor counted there.
constexpr Kind kinds[] = {
    {"diaSelectObjectGroup", ".SObjGrp", "ModelSelectionCBox"},
    {"diaViewObjectGroup", ".VObjGrp", "ModelViewsCBox"},
    {"diaPresentationObjectGroup", ".PObjGrp", "ObjectRepresentationCBox"},
    {"diaOrganizerObjectGroup", ".OrgObjGrp", "OrganizerCBox"},
    {"diaDrawingViewObjectGroup", ".vf", "AllDrawingsCBox"},
    {"diaDrawingViewNPObjectGroup", ".vnf", "AllDrawingsCBox"},
    {"diaCUDrawingObjectGroupDialogInstance", ".cuf", "AllDrawingsCBox"},
    {"diaCUDrawingNPObjectGroupDialogInstance", ".cunf", "AllDrawingsCBox"},
    {"diaAssemblyDrawingObjectGroupDialogInstance", ".adf", "AllDrawingsCBox"},
    {"diaSinglePartDrawingObjectGroupDialogInstance", ".wdf", "AllDrawingsCBox"},
    {"diaSinglePartDrawingNPObjectGroupDialogInstance", ".wdnf", "AllDrawingsCBox"},
    {"diaAssemblyDrawingNPObjectGroupDialogInstance", ".adnf", "AllDrawingsCBox"},
    {"diaGADrawingObjectGroup", ".gdf", "AllDrawingsCBox"},
    {"diaGADrawingNPObjectGroup", ".gdnf", "AllDrawingsCBox"},
    {"diaSelDrawingObjectGroupDialogInstance", ".dsf", "DrawingSelectionCBox"},
};

const Kind* find(const char* Kind::*field, std::string_view text) {
    // The whole text has to match, so an extension is found only with its dot.
    const auto found = std::ranges::find_if(kinds, [&](const Kind& kind) { return tools::EqualIgnoringCase(kind.*field, text); });
    return found == std::end(kinds) ? nullptr : found;
}

}  // namespace

std::span<const Kind> diaObjectGroupKinds() { return kinds; }
const Kind* FindDialogKindByName(std::string_view dialog) { return find(&Kind::dialog, dialog); }
const Kind* FindDialogKindByExtension(std::string_view extension) { return find(&Kind::extension, extension); }

int CountDialogKindsByComboBox(std::string_view checkBox) {
    return int(std::ranges::count_if(kinds, [&](const Kind& kind) { return tools::EqualIgnoringCase(kind.checkBox, checkBox); }));
}

const char* GetObjectGroupExtension(std::string_view dialog) {
    if (const Kind* kind = FindDialogKindByName(dialog)) return kind->extension;
    // An unknown dialog is logged but still gets an extension, so callers need no test for null.
    mainAssertLog("Not (yet) known file extension for the specified dialog!", __FILE_NAME__, __LINE__);
    return ".ObjGroup";
}
