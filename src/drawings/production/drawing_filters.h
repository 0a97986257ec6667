#pragma once

// Which objects of the model drawings and views show: a filter for parts and one for neighbour parts, for each kind of drawing. A filter is
// a rule table as text. The dialog's text becomes the applied one, which new drawings get, when the drawing's properties are applied.

#include <string>
#include <string_view>

struct gr_attr_dialog_t;
struct gr_filter_at_t;

enum gratFilterType_e { GRAT_UNKNOWN_FILTER = -1, GRAT_SELECTION_FILTER = 10, GRAT_LAST_FILTER };  // in the order of gratFilterDialogs
enum gratPartType_e { GRAT_PART, GRAT_NEIGHBOR_PART };

struct gratFilterDialog_s {
    const char *instance, *properties, *extension;  // its object group dialog, the dialog above it, the ending of its files
    gratPartType_e partType;
};
const gratFilterDialog_s& gratFilterDialog(int type);
int gratFilterTypeFromDialogName(std::string_view instance);               // GRAT_UNKNOWN_FILTER: none
int gratFilterTypeFromDrawingType(int drawingKind, int partType);          // drawings::DrawingKind_e
int gratFilterTypeOfDrawingDialog(std::string_view dialog, int partType);  // "gdraw_dial", "view_dial"

struct gratFilterTexts_s {
    std::string applied, dialog;       // rule tables
    std::string saveAsName, loadName;  // the dialog's fields as they were last
};
gratFilterTexts_s& gratFilterTexts(int type);
const std::string& gratShownFilter(int type);  // what its dialog or panel shows now, and has shown last
std::string gratGetAppliedFilterTextForDrawing(int drawingKind, int partType);
const std::string& gratGetSelectionFilterText();  // what can be selected in drawings

// --- With the dialogs of drawing properties
void gratFillFilterDialogTexts(const char* dialog);  // it opens, with what is applied
void gratTakeFilterDialogTexts(const char* dialog);  // it was applied
void gratShowFilters(const char* dialog, const std::string& ofParts, const std::string& ofNeighbours);

// --- Files "standard.gd.filter" and "standard.gd.npfilter" beside the properties "standard.gd"
void gratLoadDrawingFilters(const gr_attr_dialog_t&, const std::string& file);
std::string gratReadFilterOfSetting(int type, const std::string& file);  // "standard.gd"
void gratForgetOldFilters(const gr_attr_dialog_t&);  // that older settings hold themselves: files beside them take their place
bool gratSaveDrawingFilters(const gr_attr_dialog_t&, const std::string& file);  // false also when a filter without rows took its file away

// The name without the extension, ".gdf". Files that were read once are remembered until one is written.
std::string gratReadFilterText(const std::string& file, const std::string& extension, const std::string& dialogType, bool& found);
std::string gratTextOfOldFilter(const gr_filter_at_t&);      // that settings from before the rule tables hold themselves
std::string gratReadOldFilterText(const std::string& file);  // from before the rule tables; empty when there is none
bool gratWriteFilterFile(const std::string& rules, const std::string& name, const std::string& extension);
bool gratConvertViewFilterToDrawingFilter(const std::string& name, const std::string& viewExtension, const std::string& drawingExtension);
