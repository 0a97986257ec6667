/*
 * Connects the content lines of section marks, detail marks and view labels with their own small
 * dialogs and with the parent dialog that has a button for each. A button's name leads to the
 * content dialog; the content dialog's name leads back to the button and to the parent's text
 * field that tells whether the line says something. Both directions rest on the families table and
 * on the digit that ends the common part of the name. Separate functions carry the ticked values
 * into a drawing's record and read them out again.
 */
#include "drawings/properties/marks/view_mark_content.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/attribute_dialogs.h"
#include "drawings/panels/dialog_panels.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/record_layouts.h"
#include "drawings/properties/shared_subsets.h"
#include "fundora/log.h"
#include "plana/classes/values.h"

namespace {

struct Family_s {
    std::string_view button, dialog, shown;  // "butSectionMarkA3" opens "section_mark_a3_dial"; "SectionMarkA3TextContent" tells of it
};
constexpr Family_s families[] = {
    {"butDetailMarkA", "detail_mark_a", "DetailMarkA"},
    {"butSectionMarkA", "section_mark_a", "SectionMarkA"},
    {"butDetailViewLabelA", "detail_view_label_a", "DetailViewMarkA"},
    {"butSectionViewLabelA", "section_view_label_a", "SectionViewMarkA"},
    {"butViewLabelA", "view_label_a", "ViewMarkA"},
};

// "wdraw_dial" gives "w" and "cudv_dial" gives "cu". The whole name must match, so any other
// parent gives an empty prefix.
std::string prefixOf(std::string_view parent) {  // dialogs of drawings have some of their own
    for (const char* drawing : {"cu", "w", "a", "g"})
        for (const char* rest : {"dv_dial", "dc_dial", "detail_dial", "draw_dial"})
            if (parent == std::string(drawing) + rest) return drawing;
    return "";
}

// "butSectionMarkA3" in "wdraw_dial" gives "wsection_mark_a3_dial". The last character is cut off
// to find the family and must be 1 to 5; an empty name is turned away first, as it has no last
// character. A name that the dialog table does not hold is logged and answered with an empty
// string, which the caller refuses.
std::string dialogOfButton(std::string_view button, std::string_view parent) {
    if (button.empty()) return "";
    const auto family = std::ranges::find(families, button.substr(0, button.size() - 1), &Family_s::button);
    const char number = button.back();
    if (family == std::end(families) || number < '1' || number > '5') return "";
    const std::string name = prefixOf(parent) + std::string(family->dialog) + number + "_dial";
    if (FindAttributeDialog(name.c_str())) return name;
    mainReportAssert("Invalid dialog name in GetMarkContentDialogInstanceByButtonName", "gr_view_reference_mark_attr", __LINE__);
    return "";
}

// The content dialogs share their fields, so the kind is told from the name: section marks show
// the fields for rotation and where to show, view labels the one for alignment, and detail marks
// neither. The flags are set after the dialog is filled, with it as the current dialog.
int grViewReferenceMarkContentCB(const char* parent, const char* button) {
    const std::string name = dialogOfButton(button ? button : "", parent ? parent : "");
    if (name.empty()) return FNK_ERROR_REFUSED;
    gr_fill_attr_dialog(name.c_str());
    const diaCurrentDialogScope_c scope{name.c_str()};
    const bool isSectionMark = name.find("section_mark") != name.npos, isLabel = name.find("view") != name.npos;
    for (const char* field : {"chkButShowOn_en", "optMnuShowOn", "optMnuTextRotation", "chkButTextRotation_en"})
        diaSetFieldAttributeFlag(field, diaFieldVisible, isSectionMark);
    for (const char* field : {"chkButTextAlign_en", "optMnuAlignment"}) diaSetFieldAttributeFlag(field, diaFieldVisible, isLabel);
    return 0;
}

// Only an underscore before "view_label_a" rules it out, so "wview_label_a1_dial", with its
// drawing prefix, still belongs to the plain view labels.
const Family_s* familyOf(std::string_view dialog) {  // "view_label_a" is also the end of two others
    const auto family = std::ranges::find_if(families, [&](const Family_s& f) {
        const size_t at = dialog.find(f.dialog);
        return at != dialog.npos && (f.dialog != "view_label_a" || dialog.find("_view_label_a") == dialog.npos);
    });
    return family == std::end(families) ? nullptr : &*family;
}

// The digit follows directly after the family's part of the name: "section_mark_a3_dial" fills
// "SectionMarkA3TextContent". The family must be the one familyOf found for this row, or the
// search would miss. The field gets a fixed label, or nothing when the content is empty, not the
// content itself.
void tellInParent(const gr_attr_dialog_t& row, const Family_s& family, const void* set) {  // the parent is the current dialog
    const std::string_view name = row.pDialogName;
    const std::string field = std::string(family.shown) + name[name.find(family.dialog) + family.dialog.size()] + "TextContent";
    const bool says = *static_cast<const gr_view_ref_mark_content_at_t*>(set)->ContentString;
    diaSetFieldValue(field.c_str(), says ? diaGetLabelText("albl__Mark__") : "");
}

// The check box has no name that could be built from the button's, so it is looked up among the
// objects under the button's parent and asked for its name. If no such line or box is found,
// nothing is ticked.
void tickInParent(const gr_attr_dialog_t& row, const Family_s& family) {  // the check box beside the button
    const std::string_view name = row.pDialogName;
    const std::string button = std::string(family.button) + name[name.find(family.dialog) + family.dialog.size()];
    const int line = dao_getobjectparent(diaFindKitObject(diaFindDialogObject(row.pParentName), button.c_str()));
    if (const int box = line > 1 ? kit_dao_findobject(line, "checkbutton", nullptr, 3) : 0) {
        std::string enable;
        dao_getobjectname(box, &enable);
        diaEnableOnCB(row.pParentName, button.c_str(), enable.c_str());
    }
}

int showContents(const char* dialog) {
    gr_show_mark_contents(dialog);
    return 1;
}

int contentsFilled(gr_attr_dialog_t* row) { return showContents(row->pDialogName); }
void showInPanel(grPanel_s& panel) { gr_show_mark_contents(panel.owner); }
[[maybe_unused]] const bool isHooked =
    grAddDialogHooks({.pRefreshCB = showContents, .pDisplayCB = contentsFilled, .pLoadCB = contentsFilled}, {"gr_detail_label_attrib"}) &&
    grAddPanelSteps({.refresh = showInPanel}, {"PanelContentSectionView", "PanelContentDetailView"});

}  // namespace

DA_CALLBACK(grViewReferenceMarkContentCB);

// Each value is written only if it is ticked and differs, because setting it makes it the mark's
// own. The item works on the record through its pointer, so nothing has to be copied back.
void gr_mark_content_to_record(const gr_view_ref_mark_content_at_t& set, drContent_s& record) {
    drContentItem_c item(&record);
    if (set.Content_en && item.GetText() != set.ContentString) item.SetText(set.ContentString);
    if (set.TextPosition_en && item.GetPosition() != set.TextPosition) item.SetPosition(set.TextPosition);
    if (set.TextRotation_en && item.GetRotation() != set.TextRotation) item.SetRotation(set.TextRotation);
    if (set.ShowOn_en && item.GetShowOn() != set.ShowOn) item.SetShowOn(set.ShowOn);
    if (set.Alignment_en && item.GetAlignment() != set.Alignment) item.SetAlignment(set.Alignment);
    double across = 0, up = 0;
    item.GetOffsets(across, up);
    // Both offsets are set in one call, so the unticked one is passed as it was read: with 2 and 3
    // in the record and only a horizontal 5 ticked, SetOffsets gets 5 and 3. Differences up to
    // grSeenDifference are not written.
    const double newAcross = set.HorizontalOffset_en ? set.HorizontalOffset : across,
                 newUp = set.VerticalOffset_en ? set.VerticalOffset : up;
    if (std::abs(newAcross - across) > grSeenDifference || std::abs(newUp - up) > grSeenDifference) item.SetOffsets(newAcross, newUp);
}

void gr_mark_content_from_record(gr_view_ref_mark_content_at_t& set, const drContent_s& record) {
    shared_subsets::tag(shared_subsets::Take_s(), set, record);
}

// Reads the current values of the content dialog, where gr_show_mark_contents takes the stored
// ones. The parent has to be the current dialog before tellInParent sets its field, and if it
// can't be made so, nothing is done. The text changes only when the content is ticked, but the
// check box is handled either way.
void gr_show_mark_content_in_parent(const char* contentDialog) {
    const gr_attr_dialog_t* row = FindAttributeDialog(contentDialog);
    const Family_s* family = familyOf(contentDialog);
    const diaCurrentDialogScope_c scope{row ? row->pParentName : nullptr};
    if (!row || !family || !scope) return;
    if (static_cast<const gr_view_ref_mark_content_at_t*>(row->pCurrentAttributes)->Content_en)
        tellInParent(*row, *family, row->pCurrentAttributes);
    tickInParent(*row, *family);
}

// Goes through the whole dialog table for rows whose parent is this dialog. Child dialogs that
// belong to no family are passed over, so a parent may have others besides its content lines.
void gr_show_mark_contents(const char* dialog) {
    const diaCurrentDialogScope_c scope{dialog};
    if (!scope) return;
    for (const gr_attr_dialog_t& row : AttributeDialogs())
        if (const Family_s* family = std::string_view(row.pParentName) == dialog ? familyOf(row.pDialogName) : nullptr)
            tellInParent(row, *family, row.pStoredAttributes);
}
