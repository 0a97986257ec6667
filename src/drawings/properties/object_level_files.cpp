/*
 * Changes one part of a view's settings from a settings file, choosing that part by the file's
 * extension. The extension gives a type code and, through the dialog table, the name of the dialog
 * whose set has the layout of the file. The switch then runs one cycle for that type: fill the set
 * from the view, load the file over it, write the set back. All of this works on a copy of the
 * view, which replaces the caller's view only when the load succeeded.
 */
#include "drawings/properties/object_level_files.h"

#include <algorithm>

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/production/classifier.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/marks/mark_sets.h"
#include "drawings/properties/presentation_sets.h"
#include "drawings/properties/shared_subsets.h"
#include "plana/classes/view.h"

namespace {

using namespace shared_subsets;

// The numbers have to match what gratObjectTypeCodeFromExtension returns. Unnumbered names count
// on from the one before, so JOINT_MARK is 9 and BOLT_MARK 10. 11 is left out, which is why BOLT
// restarts at 12; a name inserted in the middle would shift those after it.
enum Type_e {  // as the drawing library counts them
    PART = 3,
    NEIGHBOUR,
    REBAR,
    PART_MARK,
    NEIGHBOUR_MARK,
    REBAR_MARK,
    JOINT_MARK,
    BOLT_MARK,
    BOLT = 12,
    WELD_MARK,
    NEIGHBOUR_REBAR,
    NEIGHBOUR_REBAR_MARK,
    WELD,
    SURFACING_MARK,
    SURFACING
};

// What the file leaves out stays as the view has it.
template <class Set, class Take, class Put>
bool change(const char* dialog, const std::string& file, const Take& take, const Put& put) {
    // The order matters: take fills the set first, so that the load replaces just what the file
    // names. If the load fails, put isn't called and the view's copy stays as it was.
    Set set{};
    take(set);
    if (!LoadAttributeFileInto(dialog, &set, file.c_str())) return false;
    put(set);
    return true;
}

}  // namespace

int gr_object_level_file_to_settings(const std::string& file, drView_s& view) {
    // Without a dot rfind gives npos, which min turns into the size of the name. substr then
    // returns an empty text instead of throwing. "steel.gdp" gives ".gdp", with the dot, as the
    // dialog table has it too.
    const std::string extension = file.substr(std::min(file.rfind('.'), file.size()));
    const int type = gratObjectTypeCodeFromExtension(extension);
    if (!type) return -1;
    const auto row =
        std::ranges::find_if(AttributeDialogs(), [&](const gr_attr_dialog_t& each) { return extension == each.pFileExtension; });
    // A known type without a dialog gives 0, the same as a file that couldn't be loaded. -1 is
    // kept for extensions without a type code.
    if (row == AttributeDialogs().end()) return 0;
    const char* dialog = row->pDialogName;

    // The setters of presentation_sets take a view handle, not a record, so the record is put into
    // a temporary one. v refers to the fields of that handle: marks, bolts and welds are written
    // to v directly, parts, bars and surfacing through the handle, and both end up in the same
    // record.
    grclaView_c handle;
    handle.Fields().Assign(view);
    drView_s& v = handle.Fields();
    const auto lines = [&](auto from, auto set) {
        return change<gr_dp_at_t>(
            dialog, file, [&](gr_dp_at_t& s) { from(s, v); }, [&](const gr_dp_at_t& s) { set(handle, s); });
    };
    const auto bars = [&](auto from, auto set) {
        return change<gr_vrebar_at_t>(
            dialog, file, [&](auto& s) { from(s, v); }, [&](const auto& s) { set(handle, s); });
    };
    // The kind is needed just for writing back. Bars and neighbour bars share the kind
    // reinforcement and differ only in the record that is passed.
    const auto mark = [&](drOwn<drMarkSet_s>& own, grMarkKind_e kind) {
        return change<gr_mark_at_t>(
            dialog, file, [&](auto& s) { gr_mark_from_library(s, own.value); },
            [&](const auto& s) { gr_mark_to_library(s, own.value, kind); });
    };
    bool isDone = false;
    switch (type) {
        case PART: isDone = lines(gr_vp_from_view_record, gr_vp_set_view); break;
        case NEIGHBOUR: isDone = lines(gr_vnp_from_view_record, gr_vnp_set_view); break;
        case REBAR: isDone = bars(gr_vrebar_from_view_record, gr_vrebar_set_view); break;
        case NEIGHBOUR_REBAR: isDone = bars(gr_vnrebar_from_view_record, gr_vnrebar_set_view); break;
        case PART_MARK: isDone = mark(v.part_mark, grMarkKind_e::part); break;
        case NEIGHBOUR_MARK: isDone = mark(v.neighbour_mark, grMarkKind_e::neighbourPart); break;
        case REBAR_MARK: isDone = mark(v.rebar_mark, grMarkKind_e::reinforcement); break;
        case NEIGHBOUR_REBAR_MARK: isDone = mark(v.neighbour_rebar_mark, grMarkKind_e::reinforcement); break;
        case JOINT_MARK: isDone = mark(v.connection_mark, grMarkKind_e::connection); break;
        case BOLT_MARK: isDone = mark(v.bolt_mark, grMarkKind_e::bolt); break;
        case SURFACING_MARK: isDone = mark(v.surfacing_mark, grMarkKind_e::surfacing); break;
        case BOLT:
            isDone = change<gr_scrw_at_t>(
                dialog, file, [&](auto& s) { gr_values_from_library(s, v.bolts.value); },
                [&](const auto& s) { gr_values_to_library(s, v.bolts.value); });
            break;
        case WELD_MARK:
            isDone = change<grat_weld_mark_at_t>(
                dialog, file, [&](auto& s) { weldMarks(Take_s(), s, v.weld_marks.value); },
                [&](const auto& s) { weldMarks(Put_s(), s, v.weld_marks.value); });
            break;
        case WELD:
            isDone = change<gr_weld_at_t>(
                dialog, file, [&](auto& s) { weldObjects(Take_s(), s, v.welds.value); },
                [&](const auto& s) { weldObjects(Put_s(), s, v.welds.value); });
            break;
        case SURFACING:
            isDone = change<gr_vsurfacing_at_t>(
                dialog, file, [&](auto& s) { gr_vsurf_from_view_record(s, v); }, [&](const auto& s) { gr_vsurf_set_view(handle, s); });
            break;
        default: break;
    }
    // Reached with false for a type that the switch doesn't know as well, so the caller's view is
    // then untouched and the result is 0.
    if (isDone) view = v;
    return isDone;
}
