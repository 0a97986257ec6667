/*
 * Compares two objects and tells the user why their numbers differ, and opens the dialogs in which
 * he assigns numbers himself. The model library does the comparing and answers with a code or with
 * bits, which the tables here turn into message names. Bars take one path, parts and assemblies
 * another: if the library can't compare those, the user is asked to number first, and the same
 * comparison is queued to run afterwards. The menu commands at the end enter with the kind as
 * text.
 */
#include "model/numbering/compare_objects.h"

#include <string>
#include <string_view>

#include "base/kit/callback.h"
#include "base/kit/fenestra_interface.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "corpa/records/types.h"
#include "dialogs/numbering/numbering_dialogs.h"
#include "model/numbering/number_objects.h"
#include "model/numbering/numbering_check.h"
#include "model/operations/selected_objects.h"
#include "plana/drawings.h"
#include "view/libio/highlight.h"

namespace {

struct Difference_s {
    unsigned flag;
    const char* message;
};

constexpr Difference_s ofRebars[] = {{0, "equal"},
                                     {1, "pos_num_prefix"},
                                     {2, "rebar_name"},
                                     {4, "rebar_size"},
                                     {8, "rebar_grade"},
                                     {0x10, "rebar_shape"},
                                     {0x20, "free_attribute"},
                                     {0x40, "rebar_geometry"},
                                     {0x80, "rebar_numbering"},
                                     {0x100, "not_2_rebars_selected"},
                                     {0x200, "rebar_number_of_bars"},
                                     {0x400, "rebar_spacings"},
                                     {0x800, "rebar_hook"}};

// Several may be set; the first one here is told.
constexpr Difference_s ofParts[] = {{0x1, "pos_num_prefix"},  {0x8, "part_name"},      {0x10, "profil"},         {0x20, "material"},
                                    {0x40, "finish"},         {0x100, "components"},   {0x2, "screw_type"},      {0x200, "no_of_parts"},
                                    {0x4, "planes_geometry"}, {0x80, "screws_number"}, {0x400, "free_attribute"}};

void compareRebars(const Ids_t& bars) {
    if (bars.size() != 2) {
        msgShowByMode("diff", "not_2_rebars_selected", msgPrompt);
        return;
    }
    const unsigned code = models().CompareRebars(numGetSettings(), bars[0], bars[1]);
    // The answer is matched as one whole code, not bit by bit as for parts below. 0 has a row of
    // its own and tells that the bars are equal.
    for (const auto& [flag, message] : ofRebars)
        if (code == flag) msgShowByMode("diff", message, msgPrompt);
}

void compareParts(const Ids_t& objects, const std::string& kind) {
    // The count is checked after this conversion, so what matters is how many entries it yields,
    // not how many objects were selected.
    const Ids_t pair = models().ToSearchList(objects, kind == "assembly");
    if (pair.size() != 2) {
        msgShowByMode("diff", "not_2_selected", msgPromptAndBell);
        return;
    }
    numbering::Settings_s settings = numGetSettings();
    settings.comparison = true;
    numComparisonResult_s result;
    if (!models().CompareObjects(settings, pair, result)) {
        // 1 means that the numbering dialog is open. The lambda keeps its own copies of the
        // objects and the kind, since it is to run after this call has returned, and it starts the
        // whole comparison anew.
        if (numCheckNumberingBeforeDrawing(1, 0))
            drawings::Drawings_i::Get()->RunAfterNumbering([objects, kind] { numCompareObjects(kind.c_str(), objects); });
        return;
    }
    const char* message = "equal";
    // The order of the table decides, not the value of the bit: flags 0x12 hold 0x10 and 0x2, and
    // "profil" is told because it stands before "screw_type". Without a match the message stays
    // "equal".
    for (const auto& [flag, difference] : ofParts)
        if (result.flags & flag) {
            message = difference;
            break;
        }
    msgShowByMode("diff", message, msgPrompt);
    for (const Ids_t* side : {&result.first, &result.second})
        for (const int id : *side) io_highlight_object(id, true);
}

}  // namespace

int numCompareTwoObjects(const char* kind) {
    const std::string_view what = kind ? kind : "";
    // A null kind selects in the same way as "part", but numCompareObjects then finds no kind that
    // fits and tells nothing.
    numCompareObjects(
        kind, what == "rebar" ? mopGetSelectedObjects({SEL_REBAR, SEL_REBAR_INSIDE}) : mopGetSelectedForNumbers(what == "assembly"));
    return 0;
}

void numCompareObjects(const char* kind, const Ids_t& objects) {
    const std::string text = kind ? kind : "";
    if (text == "rebar") compareRebars(objects);
    if (text == "part" || text == "assembly") compareParts(objects, text);
}

int numShowAssignNumberDialog(const char* kind) {
    struct Dialog_s {
        std::string_view kind;
        const char* name;
        int prefix, start, position;  // 1 can be edited, 0 can't, -1 as the dialog tells
    };
    static constexpr Dialog_s dialogs[] = {{"part", "assign_part_number", 0, 0, -1},
                                           {"assembly", "assign_assembly_number", 0, 0, -1},
                                           {"multi_part", "assign_part_multi_number", -1, -1, -1},
                                           {"multi_assembly", "assign_assembly_multi_number", -1, -1, -1},
                                           {"family", "assign_family_number", 0, 1, 1}};
    for (const Dialog_s& dialog : dialogs) {
        // A null or unknown kind matches no row, so no dialog opens and the result is 0.
        if (!kind || dialog.kind != kind) continue;
        const fnk_error result = kit_dad_displaydialog(dialog.name, dialog.name, nullptr);
        if (result != FNK_ERROR_OK) return result;
        kit_dad_setcurrentdialog(dialog.name);
        const auto enable = [](const char* field, int on) {
            // -1 leaves the field as the dialog has it, 0 and 1 are written. For "family" this
            // disables Prefix and enables StartNumber and Position.
            if (on >= 0) kit_dad_setfieldattribute(field, 0, &on);
        };
        enable("Prefix", dialog.prefix);
        enable("StartNumber", dialog.start);
        enable("Position", dialog.position);
        numFillAssignDialog(dialog.name);
        enable("PositionText", 0);
        return result;
    }
    return 0;
}

DA_CALLBACK_AS(acmd_compare_two_objects, numCompareTwoObjects);
DA_CALLBACK_AS(acmdAssignPositionNumber, numShowAssignNumberDialog);
