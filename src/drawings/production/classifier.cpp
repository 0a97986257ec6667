/*
 * Keeps the rows of object-level settings for each kind of drawing, and the tables that translate
 * between kinds, dialogs, object types and file extensions. The kind is the key to all of it: it
 * indexes the table of kinds, the extensions of a type and the array of row data. Kind 0 means
 * none and leads to empty strings or a spare entry, so callers get a valid answer even after a
 * failed assertion. Rows are read from a file into a temporary list and handed over only when the
 * whole file was good; writing an empty list removes the file instead.
 */
#include "drawings/production/classifier.h"

#include <algorithm>
#include <array>

#include "base/attributes/attribute_files.h"
#include "base/attributes/attribute_lists.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "fundora/archive.h"
#include "fundora/file.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "plana/drawings.h"

namespace {

struct Kind_s {
    const char *dialog, *properties, *suffix, *filter;
};
// The index is the value of gratKind_e, so the order must follow that enum: kinds[3] is
// GRAT_GENERAL with ".gd". Entry 0 is for what has no kind.
constexpr Kind_s kinds[] = {{"", "", "", ""},
                            {"wclassifier_dial", "wdraw_dial", ".wd", ".wdf"},
                            {"aclassifier_dial", "adraw_dial", ".ad", ".adf"},
                            {"gclassifier_dial", "gdraw_dial", ".gd", ".gdf"},
                            {"cuclassifier_dial", "cudraw_dial", ".cud", ".cuf"},
                            {"vclassifier_dial", "view_dial", ".vi", ".vf"}};

// A kind out of range is reported with the text of the caller and then answered from entry 0, so
// the three functions that use this return "" and never null.
const Kind_s& of(int kind, const char* otherwise) {
    return kinds[qzAssert(kind >= GRAT_SINGLE_PART && kind <= GRAT_VIEW, otherwise) ? kind : 0];
}

struct ObjectType_s {
    const char* label;
    int code;
    // Index 0 belongs to kind 1. A single space marks a type that this kind of drawing does not
    // have, and the functions below compare with exactly that string.
    std::array<const char*, 5> extensions;  // by kind
};
// The order here is the order in which types are offered, and the first one that a kind has
// becomes the type of a newly added row. Codes need not rise, but they must differ, because a
// search by code takes the first match.
constexpr ObjectType_s objectTypes[] = {
    {"albl_Part", 3, {".wdp", ".adp", ".gdp", ".cudp", ".vp"}},
    {"albl_Neighbour_part", 4, {".wdnp", ".adnp", ".gdnp", ".cudnp", ".vnp"}},
    {"albl_Rebar", 5, {" ", " ", ".gdr", ".cudr", ".vr"}},
    {"albl_Neighbor_reinforcing_bar", 14, {" ", " ", " ", ".cudnr", ".vnr"}},
    {"albl_Part_mark", 6, {".wpm", ".apm", ".gpm", ".cupm", ".vpm"}},
    {"albl_n_part_mark", 7, {".wnpm", ".anpm", ".gnpm", ".cunpm", ".vnpm"}},
    {"albl_Reinforcement_mark", 8, {" ", " ", ".gdrm", ".cudrm", ".vrm"}},
    {"albl_Neighbor_reinforcement_mark", 15, {" ", " ", " ", ".cudnrm", ".vnrm"}},
    {"albl_Joint_mark", 9, {".wjm", ".ajm", ".gjm", " ", ".vjm"}},
    {"albl_Bolt_mark", 10, {".wsm", ".asm", ".gsm", ".cusm", ".vsm"}},
    {"albl_Bolt", 12, {".wds", ".ads", ".gds", ".cuds", ".vs"}},
    {"albl_Weld_mark", 13, {".wdw", ".adw", ".gdw", ".cudw", ".vw"}},
    {"albl_Weld", 16, {".wdwo", ".adwo", ".gdwo", ".cudwo", ".vwo"}},
    {"albl_Dimensioning", 11, {".wdcd", ".adcd", " ", ".cudcd", " "}},
    {"albl_Surfacing_mark", 17, {".wdsurfm", ".adsurfm", ".gdsurfm", ".cudsurfm", ".vsurfm"}},
    {"albl_Surfacings", 18, {".wdsrf", ".adsrf", ".gdsrf", ".cudsrf", ".vsurf"}},
};
// The labels are compared as text, not as pointers, and here case matters, unlike in the
// comparison of rows.
const ObjectType_s* findType(std::string_view label) {
    const auto found = std::ranges::find(objectTypes, label, [](const ObjectType_s& type) { return std::string_view(type.label); });
    return found == std::end(objectTypes) ? nullptr : found;
}

constexpr const char *ending = ".copt", *title = "TITLE_CLASSIFIER", *group = "SECTION_CLASSIFIER_GROUP", *version = "1.00";

}  // namespace

// --- Kinds

int gratClassifierKindFromDrawingType(int type) {
    switch (type) {
        case drawings::KIND_SINGLE_PART: return GRAT_SINGLE_PART;
        case drawings::KIND_ASSEMBLY: return GRAT_ASSEMBLY;
        case drawings::KIND_GENERAL: return GRAT_GENERAL;
        case drawings::KIND_CAST_UNIT:
        case drawings::KIND_CAST_UNIT_ALONE: return GRAT_CAST_UNIT;
        default: qzAssert(false, "!\"Invalid type!\""); return 0;
    }
}

int gratClassifierKindFromDialogName(std::string_view dialog) {
    // The loop starts at 1 because entry 0 has empty names, which an empty dialog name would
    // match. Both "aclassifier_dial" and "adraw_dial" give 2.
    for (int kind = GRAT_SINGLE_PART; kind <= GRAT_VIEW; ++kind)
        if (dialog == kinds[kind].dialog || dialog == kinds[kind].properties) return kind;
    qzAssert(false, "!\"Not handled dialog instance!\"");
    return 0;
}

const char* gratGetDrawingKindSuffix(int kind) { return of(kind, "!\"Unknown file suffix.\"").suffix; }
const char* gratGetDrawingFilterExtension(int kind) { return of(kind, "!\"Not implemented for this dialog type!\"").filter; }
const char* GetClassifierDialogName(int kind) { return of(kind, "!\"Not handled dialog type!\"").dialog; }

bool IsClassifierDialogName(std::string_view dialog) {
    // Entry 0 is searched as well, hence the test for an empty name. Names of properties dialogs
    // give false here, and an unknown name is no error, so this can be asked before
    // gratClassifierKindFromDialogName, which asserts.
    return !dialog.empty() && std::ranges::any_of(kinds, [&](const Kind_s& kind) { return dialog == kind.dialog; });
}

// --- Rows

bool operator==(const grat_classifier_at_t& a, const grat_classifier_at_t& b) {
    return tools::EqualIgnoringCase(a.ModelObject, b.ModelObject) && tools::EqualIgnoringCase(a.DrawingObjectType, b.DrawingObjectType) &&
           tools::EqualIgnoringCase(a.SettingsUsed, b.SettingsUsed);
}

// The two missing marks keep their empty defaults: whether the files exist is found out when the
// table is filled.
grat_classifier_at_t gratMakeRow(std::string_view modelObject, std::string_view objectType, std::string_view settings) {
    grat_classifier_at_t row;
    tools::CopyUtf8(row.ModelObject, modelObject);
    tools::CopyUtf8(row.DrawingObjectType, objectType);
    tools::CopyUtf8(row.SettingsUsed, settings);
    return row;
}

int gratObjectTypeCodeFromLabel(std::string_view label) {
    const ObjectType_s* type = findType(label);
    return type ? type->code : 0;
}

int gratObjectTypeCodeFromExtension(std::string_view extension) {
    const auto type = std::ranges::find_if(objectTypes, [&](const ObjectType_s& each) {
        // The length test keeps out " ", which stands for "not in this kind" and would otherwise
        // match the first type that has it, "albl_Rebar" with code 5. With ".gdrm" the search ends
        // at code 8.
        return extension.size() > 1 &&
               std::ranges::count(each.extensions, extension, [](const char* own) { return std::string_view(own); });
    });
    return type == std::end(objectTypes) ? 0 : type->code;
}

std::string gratObjectTypeLabelFromCode(int code) {
    const auto type = std::ranges::find(objectTypes, code, &ObjectType_s::code);
    return type == std::end(objectTypes) ? "" : type->label;
}

std::string gratObjectTypeExtensionFromLabel(std::string_view label, int kind) {
    const ObjectType_s* type = findType(label);
    // An unknown label gives " " quietly, as the kind is checked only once the type is known. For
    // "albl_Rebar", kind 3 reads index 2, ".gdr", while kind 1 reads index 0, " ".
    return type && qzAssert(kind >= GRAT_SINGLE_PART && kind <= GRAT_VIEW, "!\"Invalid dialog type!\"") ? type->extensions[kind - 1] : " ";
}

// Kind 0 adds nothing and raises no assertion. A single part drawing gets 12 of the 16 types, a
// view 15, without dimensioning. The result counts the labels that were in the list before as
// well.
int gratListObjectTypesForKind(int kind, std::vector<std::string>& labels) {
    for (const ObjectType_s& type : objectTypes)
        if (kind && gratObjectTypeExtensionFromLabel(type.label, kind) != " ") labels.push_back(type.label);
    return int(labels.size());
}

// --- Files that rows name

int gratListAttributeFiles(const std::string& extension, std::vector<std::string>& list, bool keepExtension) {
    // The cache is off while the files are listed, so that recently added or deleted ones are
    // seen, and is then set back to what it was, because other code may have turned it off
    // already.
    const bool wasCached = IsAttributeFileCacheOn();
    SetAttributeFileCacheOn(false);
    for (const grListItem_s& file : ListAttributeFilesToArrays(extension, "attributes"))
        list.push_back(keepExtension ? file.name + extension : file.name);
    SetAttributeFileCacheOn(wasCached);
    // The blank is added only if the whole list is empty, including what the caller had in it.
    if (list.empty()) list.push_back(" ");
    return int(list.size());
}

std::vector<std::string> gratListDrawingFilterFiles(int kind) {
    std::vector<std::string> list;
    if (const std::string extension = gratGetDrawingFilterExtension(kind); !extension.empty()) gratListAttributeFiles(extension, list);
    return list;
}

std::vector<std::string> gratListClassifierFilterFiles(int kind) {
    // General arrangement rows are made from ".gdf" filters, the rows of all other kinds from the
    // ".vf" filters of views.
    return gratListDrawingFilterFiles(kind == GRAT_GENERAL ? GRAT_GENERAL : GRAT_VIEW);
}

// Three results are possible: nothing for an unknown label, a single " " for a known type that
// this kind does not have or that has no files, and otherwise the names of the files. Callers take
// an empty list as the sign of a wrong type.
std::vector<std::string> gratListObjectTypeAttributeFiles(std::string_view label, int kind) {
    std::vector<std::string> list;
    if (const std::string extension = gratObjectTypeExtensionFromLabel(label, kind); extension != " ")
        gratListAttributeFiles(extension, list);
    else if (findType(label))
        list.push_back(" ");
    return list;
}

// --- The rows of each kind

gratClassifierDialogData_c& gratGetClassifierDialogData(int kind) {
    // The array is made at the first call and lives to the end of the program, so the references
    // that are handed out stay valid. Each entry stands at the index of its kind; entry 0 is
    // shared by all invalid kinds.
    static std::array<gratClassifierDialogData_c, 6> all{gratClassifierDialogData_c(0),
                                                         gratClassifierDialogData_c(GRAT_SINGLE_PART),
                                                         gratClassifierDialogData_c(GRAT_ASSEMBLY),
                                                         gratClassifierDialogData_c(GRAT_GENERAL),
                                                         gratClassifierDialogData_c(GRAT_CAST_UNIT),
                                                         gratClassifierDialogData_c(GRAT_VIEW)};
    return all[qzAssert(kind >= GRAT_SINGLE_PART && kind <= GRAT_VIEW, "!\"Invalid classifier dialog type!\"") ? kind : 0];
}

gratClassifierDialogData_c& gratGetClassifierDialogDataByName(const char* dialog) {
    std::string name = dialog ? dialog : "";
    // Climbs from parent to parent until a dialog has none, and the name of the topmost one
    // decides the kind. A dialog that is not in the table is taken by its own name.
    for (const gr_attr_dialog_t* row = FindAttributeDialog(dialog); row && *row->pParentName; row = FindAttributeDialog(row->pParentName))
        name = row->pParentName;
    return gratGetClassifierDialogData(gratClassifierKindFromDialogName(name));
}

// --- Their files

bool gratReadClassifierFile(const std::string& name, gratRows_t& rows, bool& fileFound) {
    const std::string path = FindAttributeFileInFolders(SanitizeAttributeFileName(ending, name));
    Archive_c archive;
    fileFound = !path.empty() && archive.Open(path, Archive_c::Load);
    if (!fileFound || !archive.ReadSectionBegin(title)) return false;

    gratRows_t read;
    std::string found, label;
    int count = 0;
    bool isGood = archive.ReadVersionNumber(found) && found == version;
    // With another version the count stays 0 and no group is read.
    if (isGood) archive >> label >> count;
    while (count-- > 0 && archive.ReadSectionBegin(group)) {  // to the end, so that the log names every damaged one
        std::string type, object, settings;
        // The file has the type before the model object, while gratMakeRow takes the object first.
        archive >> type >> object >> settings;
        const bool isWhole = archive.Good();
        if (archive.ReadSectionEnd() && isWhole) {
            read.push_back(gratMakeRow(object, type, settings));
        } else {
            logPrintf(2, "Corrupted classifier group definition in %s\n", path.c_str());
            isGood = false;
        }
    }
    if (!archive.ReadSectionEnd()) {
        // Logged only if nothing was wrong before, so that a damaged group is not reported a
        // second time.
        if (isGood) logPrintf(2, "Corrupted classifier definition in %s\n", path.c_str());
        isGood = false;
    }
    if (isGood) rows = std::move(read);
    return isGood;
}

bool gratWriteClassifierFile(const std::string& name, const gratRows_t& rows) {
    const std::string path = drawings::Drawings_i::Get()->FindAttributeFile(SanitizeAttributeFileName(ending, name), "attributes", "w");
    // Done before the rows are looked at, because deleting the file changes the folder just as
    // writing does.
    ClearAttributeFileCache();
    if (rows.empty()) {
        !path.empty() && tool_remove_file(path);
        return false;
    }
    Archive_c archive;
    bool isWritten = !path.empty() && archive.Open(path, Archive_c::Store);
    if (isWritten) {
        isWritten = archive.WriteSectionBegin(title) && archive.WriteVersionNumber(version);
        archive << "Count=" << int(rows.size()) << "\n";
        for (const grat_classifier_at_t& row : rows) {
            isWritten = isWritten && archive.WriteSectionBegin(group);
            archive << row.DrawingObjectType << "\n" << row.ModelObject << "\n" << row.SettingsUsed << "\n";
            isWritten = isWritten && archive.WriteSectionEnd();
        }
        // The call stands first here, and in the next line, so that the section is ended and the
        // archive closed even after an earlier failure. In the loop the order is the other way
        // round: after a failure no more sections are begun.
        isWritten = archive.WriteSectionEnd() && isWritten;
        isWritten = archive.Close() && isWritten;
    }
    if (!isWritten) logPrintf(2, "Failed to open %s for writing attributes\n", path.c_str());
    return isWritten;
}
