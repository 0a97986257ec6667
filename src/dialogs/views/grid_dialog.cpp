/*
 * Creates grids from the values of a dialog, changes the selected ones and reads a grid back into
 * the fields. One shared record holds the values with switches that say which of them apply, and a
 * table of member pointers lets the same loops serve x, y and z. Coordinate texts hold a first
 * position and then distances, so checks of places add them up first. A change asks its questions
 * for all grids before it writes one of them, and labels are worked out from the old coordinates
 * before the new ones replace them.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <memory>
#include <numeric>
#include <ranges>
#include <sstream>

#include "base/attributes/attribute_lists.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/error_listener.h"
#include "base/messages/message.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/message_log.h"
#include "base/messages/message_status.h"
#include "base/tools/tool_dstring.h"
#include "base/tools/unit_settings.h"
#include "corpa/model/model.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/grid_labels.h"
#include "corpa/records/crud.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/modify_objects.h"
#include "dialogs/object/object_dialog_scope.h"
#include "dialogs/object/user_attributes.h"
#include "dialogs/questions/question.h"
#include "dialogs/views/grid_dialogs.h"
#include "dialogs/views/grid_followers.h"
#include "drawings/selection/selection_info.h"
#include "fundora/conversion.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "model/operations/whole_change.h"
#include "view/selection/select_switches.h"
#include "view/selection/selection_table.h"

namespace {

using Record = dia_grid_dialog_t;
using Grid_t = std::unique_ptr<grdGrid_c>;
using model::objects::FollowedHeight, model::objects::FollowedLabels, model::objects::HeightsOf, model::objects::Levels_s,
    model::objects::NextLabel;

constexpr const char* dialogName = "dia_grid_dialog";
Record values;

constexpr gr_resource_field_t fileFields[] = {GR_FIELD(Record, xcoord),
                                              GR_FIELD(Record, ycoord),
                                              GR_FIELD(Record, zcoord),
                                              GR_FIELD(Record, xtext),
                                              GR_FIELD(Record, ytext),
                                              GR_FIELD(Record, ztext),
                                              GR_FIELD(Record, xleft),
                                              GR_FIELD(Record, xright),
                                              GR_FIELD(Record, yleft),
                                              GR_FIELD(Record, yright),
                                              GR_FIELD(Record, zleft),
                                              GR_FIELD(Record, zright),
                                              GR_FIELD(Record, x0),
                                              GR_FIELD(Record, y0),
                                              GR_FIELD(Record, z0),
                                              GR_FIELD(Record, aInFile),
                                              GR_FIELD(Record, aOutFile),
                                              GR_FIELD(Record, XCoordEnabled),
                                              GR_FIELD(Record, YCoordEnabled),
                                              GR_FIELD(Record, ZCoordEnabled),
                                              GR_FIELD(Record, XLabelEnabled),
                                              GR_FIELD(Record, YLabelEnabled),
                                              GR_FIELD(Record, ZLabelEnabled),
                                              GR_FIELD(Record, XLeftBelowEnabled),
                                              GR_FIELD(Record, YLeftBelowEnabled),
                                              GR_FIELD(Record, ZLeftBelowEnabled),
                                              GR_FIELD(Record, XRightAboveEnabled),
                                              GR_FIELD(Record, YRightAboveEnabled),
                                              GR_FIELD(Record, ZRightAboveEnabled),
                                              GR_FIELD(Record, X0Enabled),
                                              GR_FIELD(Record, Y0Enabled),
                                              GR_FIELD(Record, Z0Enabled),
                                              GR_FIELD(Record, MagneticEnabled),
                                              GR_FIELD(Record, Magnetic),
                                              GR_FIELD(Record, ExtForMagAreaEnabled),
                                              GR_FIELD(Record, ExtForMagArea),
                                              GR_FIELD(Record, LockedEnabled),
                                              GR_FIELD(Record, Locked),
                                              GR_FIELD(Record, UserDefinedAttrEnabled),
                                              GR_FIELD(Record, ColorEnabled),
                                              GR_FIELD(Record, Color)};

// The names matter beyond the binding: SetAllEnables writes the common state to the fields whose
// names end in Enabled, so a check box named otherwise is passed over, as chkbutMagnetic_1 is,
// which holds a value. The empty last entry has no name, which is why that loop tests for one.
constexpr da_field_t kitFields[] = {DA_FIELD(Record, "dia_grid_xcoord", xcoord),
                                    DA_FIELD(Record, "dia_grid_ycoord", ycoord),
                                    DA_FIELD(Record, "dia_grid_zcoord", zcoord),
                                    DA_FIELD(Record, "dia_grid_xtext", xtext),
                                    DA_FIELD(Record, "dia_grid_ytext", ytext),
                                    DA_FIELD(Record, "dia_grid_ztext", ztext),
                                    DA_FIELD(Record, "dia_grid_xleft", xleft),
                                    DA_FIELD(Record, "dia_grid_xright", xright),
                                    DA_FIELD(Record, "dia_grid_yleft", yleft),
                                    DA_FIELD(Record, "dia_grid_yright", yright),
                                    DA_FIELD(Record, "dia_grid_zleft", zleft),
                                    DA_FIELD(Record, "dia_grid_zright", zright),
                                    DA_FIELD(Record, "dia_grid_x0", x0),
                                    DA_FIELD(Record, "dia_grid_y0", y0),
                                    DA_FIELD(Record, "dia_grid_z0", z0),
                                    DA_FIELD(Record, "get_menu", aInFile),
                                    DA_FIELD(Record, "saveas_file", aOutFile),
                                    DA_FIELD(Record, "chkbutXCoordEnabled", XCoordEnabled),
                                    DA_FIELD(Record, "chkbutYCoordEnabled", YCoordEnabled),
                                    DA_FIELD(Record, "chkbutZCoordEnabled", ZCoordEnabled),
                                    DA_FIELD(Record, "chkbutXLabelEnabled", XLabelEnabled),
                                    DA_FIELD(Record, "chkbutYLabelEnabled", YLabelEnabled),
                                    DA_FIELD(Record, "chkbutZLabelEnabled", ZLabelEnabled),
                                    DA_FIELD(Record, "chkbutXLeftBelowEnabled", XLeftBelowEnabled),
                                    DA_FIELD(Record, "chkbutYLeftBelowEnabled", YLeftBelowEnabled),
                                    DA_FIELD(Record, "chkbutZLeftBelowEnabled", ZLeftBelowEnabled),
                                    DA_FIELD(Record, "chkbutXRightAboveEnabled", XRightAboveEnabled),
                                    DA_FIELD(Record, "chkbutYRightAboveEnabled", YRightAboveEnabled),
                                    DA_FIELD(Record, "chkbutZRightAboveEnabled", ZRightAboveEnabled),
                                    DA_FIELD(Record, "chkbutX0Enabled", X0Enabled),
                                    DA_FIELD(Record, "chkbutY0Enabled", Y0Enabled),
                                    DA_FIELD(Record, "chkbutZ0Enabled", Z0Enabled),
                                    DA_FIELD(Record, "chkbutMagneticEnabled", MagneticEnabled),
                                    DA_FIELD(Record, "chkbutMagnetic_1", Magnetic),
                                    DA_FIELD(Record, "chkbutUserDefinedAttributesEnabled", UserDefinedAttrEnabled),
                                    {}};

struct Axis_s {
    char (Record::*coordinates)[1024], (Record::*labels)[1024];
    double Record::*left, Record::*right, Record::*origin;
    int Record::*coordinatesOn, Record::*labelsOn, Record::*leftOn, Record::*rightOn, Record::*originOn;
    double Vector_c::*component;
};
// The order is x, y, z and has to stay so: the same index picks the entry in the coordinates,
// labels and extensions of a grid, and index 2 is taken for the levels.
constexpr Axis_s axes[] = {
    {&Record::xcoord, &Record::xtext, &Record::xleft, &Record::xright, &Record::x0, &Record::XCoordEnabled, &Record::XLabelEnabled,
     &Record::XLeftBelowEnabled, &Record::XRightAboveEnabled, &Record::X0Enabled, &Vector_c::x},
    {&Record::ycoord, &Record::ytext, &Record::yleft, &Record::yright, &Record::y0, &Record::YCoordEnabled, &Record::YLabelEnabled,
     &Record::YLeftBelowEnabled, &Record::YRightAboveEnabled, &Record::Y0Enabled, &Vector_c::y},
    {&Record::zcoord, &Record::ztext, &Record::zleft, &Record::zright, &Record::z0, &Record::ZCoordEnabled, &Record::ZLabelEnabled,
     &Record::ZLeftBelowEnabled, &Record::ZRightAboveEnabled, &Record::Z0Enabled, &Vector_c::z}};

// A list that is longer than its field is shown up to the last item that fits, and stays as it is until the user changes that.
std::string fitted(const std::string& list) {
    // 1023 characters and the closing null. A longer list is cut at the last blank at or before
    // position 1023, and that blank is dropped; without a blank there, the text is cut at 1023.
    constexpr size_t room = sizeof Record::xcoord - 1;
    return list.size() <= room ? list : list.substr(0, std::min(list.rfind(' ', room), room));
}

// --- New coordinates for a grid that exists

enum Answer_e { No, Yes, Cancel };

// The first value is a position, so a zero there is fine, while a later zero puts a line on the
// one before: 0 3000 0 4000 gives 0, 3000, 3000 and 7000. A list that can't be parsed counts as
// having none.
bool doLinesCoincide(const std::string& coordinates) {
    std::vector<double> list;
    return model::Model_i::Get()->ParseList(coordinates, list) && std::ranges::count(list | std::views::drop(1), 0.0) > 0;
}

// Empty coordinates pass. Otherwise the text has to parse to at least one value, and each line has
// to lie within the limit, which is itself allowed. For 0 600000 500000 the sums are 0, 600000 and
// 1100000, so the list is refused although no number in it is too large. Text that can't be parsed
// gets the same message. Coinciding lines bring a notice but no refusal.
bool checkRange(const char* coordinates) {
    constexpr double limit = 1'000'000;
    std::vector<double> list;
    const auto isInside = [](double value) { return std::abs(value) <= limit; };
    const bool isList = *coordinates && model::Model_i::Get()->ParseList(coordinates, list) && !list.empty();
    std::partial_sum(list.begin(), list.end(), list.begin());  // all but the first are distances
    if (!*coordinates || (isList && std::ranges::all_of(list, isInside))) {
        if (doLinesCoincide(coordinates)) msgShowInfo("info", "grid_lines_coincide");
        return true;
    }
    msgShowMessage1Dialog("dialog_err", "grid_coordinate_value_exceed_min_max_value", untFormatUnitValue(10, limit, 3), msgWarning);
    logPrintf(1, "Grid coordinate value exceed min/max value +-%.3f\n", limit);
    return false;
}

// No labels at all pass in silence, and so does a list that can't be parsed. Four lines with the
// labels A B C bring the notice.
void tellOfMissingLabels(const char* coordinates, const char* labels) {
    std::vector<double> list;
    std::istringstream words(labels);
    const auto count = std::distance(std::istream_iterator<std::string>(words), {});
    if (count && model::Model_i::Get()->ParseList(coordinates, list) && count < std::ssize(list))
        msgShowInfo("info", "grid_lines_without_labels");
}

bool checkRanges(const Record& record) {
    return std::ranges::all_of(axes,
                               [&](const Axis_s& axis) { return !(record.*axis.coordinatesOn) || checkRange(record.*axis.coordinates); });
}

bool isWithinReach(const Record& record) {
    std::vector<double> lengths;
    for (const Axis_s& axis : axes)
        for (const auto& [on, value] :
             {std::pair(axis.originOn, axis.origin), std::pair(axis.leftOn, axis.left), std::pair(axis.rightOn, axis.right)})
            if (record.*on) lengths.push_back(record.*value);
    return diaGridIsWithinReach(lengths);
}

// "6' 8" 5'" are two lengths, and three may have been meant. Empty: each name that is new here has its line, or lost none.
std::string namesWithoutLine(const Record& record, const db_grid_s& grid) {
    std::string text;
    for (int i = 0; i < 3; ++i) {
        std::vector<double> former, now;
        std::istringstream in(record.*axes[i].labels);
        const std::vector<std::string> names{std::istream_iterator<std::string>(in), {}};
        auto* const model = model::Model_i::Get();
        if (!model->ParseList(record.*axes[i].coordinates, now) || now.size() >= names.size()) continue;
        const bool areNew = grid.labels[i] != record.*axes[i].labels;
        // With unchanged names and no fewer lines than before, the surplus names had no line
        // already, and the user isn't told of them.
        if (!areNew && model->ParseList(grid.coordinates[i], former) && former.size() <= now.size()) continue;
        std::partial_sum(now.begin(), now.end(), now.begin());
        std::string places, others;
        // For names 1 2 3 and coordinates 0 6000 the sums are 0 and 6000: places lists 1 and 2
        // with these, others gets 3. The first of the others has the index now.size(), hence no
        // comma before it.
        for (size_t k = 0; k < names.size(); ++k)
            if (k < now.size())
                places += (k ? ", " : "") + names[k] + ' ' + untFormatUnitValue(10, now[k], 1);
            else
                others += (k > now.size() ? ", " : "") + names[k];
        text += "\n\n" + tools::FormatText(msgGetText("info", "grid_names_without_line").c_str(), places.c_str(), others.c_str());
    }
    return text;
}

// A failed range check answers No, not Cancel: the grid keeps its coordinates, but the caller
// still applies the other values. Cancel makes it leave the grid alone.
int confirmCoordinates(const Record& record, const db_grid_s& grid) {
    if (!checkRanges(record)) return No;
    diaQuestion_c question;
    question.SetThirdText("warning");
    question.SetTitle("albl_Replace_confirmation");
    question.SetMessage((diaGetLabelText("albl_Er_ConfirmUpdatingCoordinatesOverrideChanges") + namesWithoutLine(record, grid)).c_str());
    question.SetButton1("albl__Yes", Yes);
    question.SetButton2("albl__No", No);
    question.SetButton3("albl__Cancel", Cancel);
    return question.Ask();
}

// A level whose height was typed, and not its distance from the one before, lies higher than it is called. Empty: none does
std::string levelTypedAsHeight(const Levels_s& levels) {
    // A label tells a height when moving that height by 1000 would change the label. This way the
    // form of such labels is left to FollowedHeight.
    const auto tells = [](const std::string& label, double height) {
        constexpr double other = 1000;
        return FollowedHeight(label, height, height + other) != label;
    };
    std::vector<double> typed;
    const std::vector<double> heights = HeightsOf(levels.coordinates);
    std::istringstream in(levels.labels);
    const std::vector<std::string> words{std::istream_iterator<std::string>(in), {}};
    if (!model::Model_i::Get()->ParseList(levels.coordinates, typed)) return {};
    // Say the levels 0 3000 6000 have the labels +0 +3000 +6000, and these tell heights. The third
    // level lies at 9000, but its label tells the typed 6000 and not 9000, so the text names that
    // label and what it would be at 9000. The first such level ends the search.
    for (size_t i = 0; i < std::min(words.size(), heights.size()); ++i)
        if (tells(words[i], typed[i]) && !tells(words[i], heights[i]))
            return tools::FormatText(msgGetText("info", "grid_level_typed_as_height").c_str(), words[i].c_str(),
                                     FollowedHeight(words[i], typed[i], heights[i]).c_str());
    return {};
}

// Writes the record and the field together, so that the two agree. Callers pass labels that fit
// the field, cut by fitted where needed, or the copy could end within an item.
void showLabels(int axis, const std::string& labels) {
    constexpr const char* fields[] = {"dia_grid_xtext", "dia_grid_ytext", "dia_grid_ztext"};
    char(&text)[1024] = values.*axes[axis].labels;
    if (labels == text) return;
    tool_strncpy_safe(text, labels.c_str(), sizeof text);
    diaSetFieldValue(fields[axis], text);
}

// --- Labels that are a series: 1 2 3, A B C, X9 X10

// It goes on for lines that are new, unless it had ended before the last line already.
std::string continued(const std::string& labels, const std::string& formerCoordinates, const std::string& coordinates) {
    // The series goes on when the last word follows the one before it: with 1 2 3 for three lines
    // and now five lines, 4 and 5 are added. Fewer than two words show no series, and fewer words
    // than former lines mean that it had ended early. Words before the last two aren't looked at,
    // so A 1 2 goes on with 3. With fewer lines nothing is removed.
    std::istringstream in(labels);
    const std::vector<std::string> words{std::istream_iterator<std::string>(in), {}};
    std::vector<double> former, now;
    auto* const model = model::Model_i::Get();
    if (!model->ParseList(formerCoordinates, former) || !model->ParseList(coordinates, now)) return labels;
    if (words.size() < 2 || words.size() < former.size() || words.back() != NextLabel(words[words.size() - 2])) return labels;
    std::string all = labels, last = words.back();
    for (size_t i = words.size(); i < now.size(); ++i) {
        last = NextLabel(last);
        all += ' ' + last;
    }
    return all;
}

// What the labels of a grid are, once it has these values.
std::string labelsFrom(const Record& record, const db_grid_s& grid, int i, bool hasNewCoordinates) {
    const Axis_s& axis = axes[i];
    // The grid's labels are compared as they would be shown. So a list cut to the field's length
    // counts as unchanged, and the full list in the grid isn't replaced by its beginning.
    if (record.*axis.labelsOn && fitted(grid.labels[i]) != record.*axis.labels) return record.*axis.labels;
    // Index 2, the levels, is left out: their labels follow the heights and are changed in
    // CanModify.
    return hasNewCoordinates && i < 2 ? continued(grid.labels[i], grid.coordinates[i], record.*axis.coordinates) : grid.labels[i];
}

// --- The dialog

// The origin of a grid that exists is shown and changed in global coordinates, whatever the work plane is.
class diaGrid_ci : public diaCommonDialog_ci {
public:
    diaGrid_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        Display(&values);
        levels = values.zcoord;
    }

    // The labels of the levels are brought in line before the grid is created, since creation
    // reads the shared record. Both sides get the same labels and differ in the coordinates alone:
    // those now typed and those the labels belonged to. After that levels moves on even if
    // creation fails, because the shown labels already match.
    bool Apply() override {
        if (!diaGetFieldValues()) return false;
        showLabels(2, fitted(FollowedLabels({values.zcoord, values.ztext}, {levels, values.ztext})));
        levels = values.zcoord;
        return diaCreateGridFromDialog() && AfterModify() == 1;
    }
    bool Ok() override { return Apply() && diaCloseGridDialog(); }
    bool GetObjectDialogName(DString_c& name) override {
        name = "grid";
        return true;
    }

    // Carries out the change itself and doesn't merely tell whether it is possible. Grids are
    // opened and altered in memory while the user is asked; then all are written in one operation.
    // If that isn't kept, the labels in the fields and levels stay as they were.
    bool CanModify() override {
        if (!diaGetFieldValues()) return false;
        const std::vector<int> grids = diaGetSelectedGrids();
        if (grids.empty()) {
            const sel_select_filter_t& switches = sel_get_select_switches();
            msgShowInfo("info", switches.sel_grid || switches.sel_grid_line ? "select_a_grid" : "grids_are_not_selectable");
            return false;
        }
        const geometry::SystemScope global{geoTransformation_t()};
        std::string labels[] = {values.xtext, values.ytext, values.ztext};
        // Has to start before the first change; the function it returns is called after the work
        // and gives the text for the user.
        const auto followers = diaWatchGridFollowers();
        std::vector<Grid_t> changed;  // all questions come before the work
        bool haveCoinciding = false;
        std::string hint;
        for (const int id : grids) {
            Grid_t grid(model::GetCoCreatorInterface()->OpenGrid(id));
            if (!grid) continue;
            // References, so after diaGridApplyToObject they show the new values, while former has
            // to hold the old ones for the comparison.
            const std::string &coordinates = grid->Record().coordinates[2], &texts = grid->Record().labels[2];
            const Levels_s former{coordinates, texts};
            // Cancel, or a value out of reach, leaves out this grid; the others go on.
            if (!diaGridApplyToObject(*grid, values, true)) continue;
            if (const std::string now = FollowedLabels({coordinates, texts}, former); now != texts) {
                grid->Record().labels[2] = now;
                labels[2] = fitted(now);
            }
            // If a grid got a continued series, the field shows it: with 1 2 3 typed and 1 2 3 4
            // in the grid, the field becomes 1 2 3 4. Labels of a grid that begin otherwise are
            // not shown.
            for (const int i : {0, 1})
                if (grid->Record().labels[i].starts_with(labels[i])) labels[i] = fitted(grid->Record().labels[i]);
            haveCoinciding |= std::ranges::any_of(grid->Record().coordinates, doLinesCoincide);
            if (const std::string found = levelTypedAsHeight({coordinates, texts}); !found.empty()) hint = found;
            changed.push_back(std::move(grid));
        }
        // The grids are modified inside one change that is kept or dropped as a whole. The user
        // attributes need the ids of all modified grids, so they come after the loop, and
        // AfterModify after both.
        const bool isKept = mopChangeWhole("albl_Moving_objects", [&] {
            Ids_t modified;
            for (const Grid_t& grid : changed) {
                grid->Modify();  // magnetic planes take along what lies on them
                modified.push_back(grid->Record().id);
            }
            if (values.UserDefinedAttrEnabled) uda_modify_objects_with_dialog("grid", modified);
            AfterModify();
        });
        if (!isKept) return false;
        for (const int i : {0, 1, 2}) showLabels(i, labels[i]);
        levels = values.zcoord;
        if (haveCoinciding) hint = msgGetText("info", "grid_lines_coincide");
        if (!hint.empty()) msgTellWarningListener(hint);
        const std::string parts = followers();
        if (!hint.empty() || !parts.empty()) msgShowInfoRaw(hint + (hint.empty() || parts.empty() ? "" : " ") + parts);
        return true;
    }

    // Reads in global coordinates, as CanModify writes. Here levels has to take the coordinates
    // just read, or the next Apply would move the labels from those of the grid shown before. The
    // switches get the state that the dialog has now, and the fields are written once the record
    // is complete.
    bool GetFromObject(const int* id) override {
        const geometry::SystemScope global{geoTransformation_t()};
        const Grid_t grid(model::GetCoCreatorInterface()->OpenGrid(*id));
        if (!grid) return false;
        diaGridReadFromObject(*grid, values);
        levels = values.zcoord;
        const int state = diaGetDialogEnableState();
        SetAllEnables(&state);
        diaSetFieldValues();
        if (const diaObjectDialogScope_c scope{"grid"}) uda_read_object_into_dialog(*id, 1, DB_RASTER);
        return true;
    }

    // The record is set first, and a state that is neither 0 nor 1 ends this before a field is
    // touched.
    bool SetAllEnables(const int* state) override {
        if (!diaGridSetRecordEnables(values, *state)) return false;  // some have no check box
        for (const da_field_t& field : kitFields)
            if (field.name && std::string_view(field.name).ends_with("Enabled")) diaSetFieldValue(field.name, state);
        return true;
    }

private:
    std::string levels;  // to which the shown labels belong
};

}  // namespace

DA_RECORD(dia_grid_dialog_t);
DA_DIALOG(dia_grid_dialog, kitFields);
DIA_FACTORY(diaGrid_ci);

dia_grid_dialog_t* diaGetGridDialogRecord() { return &values; }
gr_resource_t diaGridDialogLayout() { return {"dia_grid_dialog_t", fileFields}; }

// The selection may yield a grid more than once, under either of the two types; each id is kept
// once, in the order fetched. The cursor is reset first, or the loop could go on where an earlier
// one had stopped.
std::vector<int> diaGetSelectedGrids() {
    std::vector<int> grids;
    selt_reset_select_cursor();
    for (int id, sub, type; gr_select_fetch_next(&id, &sub, &type);)
        if ((type == SEL_GRID || type == SEL_GRID_INSIDE) && !std::ranges::count(grids, id)) grids.push_back(id);
    return grids;
}

int diaShowGridDialog() {
    // Asked before the dialog is shown, or it would be true each time. An open dialog isn't filled
    // again, so typed values stay.
    const bool wasShown = diaIsDialogDisplayed(dialogName);
    if (!diaShowDialogByName(dialogName) || !diaSetCurrentDialog(dialogName)) return 0;
    FillAttributeFileOptionMenu("get_menu", ".grd");
    if (!wasShown) diaSendCommandToDialog(dialogName, "COMMAND_GET", "");  // Modify would give a selected grid the axes of another one
    return 1;
}

int diaCloseGridDialog() {
    diaCloseDialogByName(dialogName);
    return diaGetDialogManager() != nullptr;
}

// With a sub the dialog for the plane is opened. Otherwise the grid is opened once to see that it
// exists, and freed again. The id is sent after the dialog is shown, so that its values replace
// those that diaShowGridDialog may have asked for from the selection.
bool diaShowGridDialogForObject(int id, int sub) {
    if (id && sub) {
        const int plane = model::Model_i::Get()->GetSubObject(id, sub);
        return plane && diaShowGridPlaneDialogForPlane(plane);
    }
    return Grid_t(model::GetCoCreatorInterface()->OpenGrid(id)) && diaShowGridDialog() &&
           diaGetDialogManager()->SendCommandData(dialogName, "COMMAND_GET", &id);
}

int diaCreateGridFromDialog() {
    const Grid_t grid(model::GetCoCreatorInterface()->CreateGrid());
    // A new grid takes all values, also those whose boxes are off. This changes the switches in
    // the record, not the boxes on the screen.
    diaGridSetRecordEnables(values, 1);
    if (std::ranges::none_of(axes, [](const Axis_s& axis) { return *(values.*axis.coordinates); })) {
        msgShowInfo("info", "grid_needs_coordinates");
        return false;
    }
    tellOfMissingLabels(values.xcoord, values.xtext);  // those of the levels follow the coordinates
    tellOfMissingLabels(values.ycoord, values.ytext);
    std::string hint = levelTypedAsHeight({values.zcoord, values.ztext});
    if (!hint.empty()) msgShowInfoRaw(hint);
    // Has to be done here, as diaGridApplyToObject checks these ranges when it asks for
    // confirmation, and here it is told not to ask.
    if (!checkRanges(values)) return false;
    if (std::ranges::any_of(axes, [](const Axis_s& axis) { return doLinesCoincide(values.*axis.coordinates); }))
        hint = msgGetText("info", "grid_lines_coincide");
    if (!hint.empty()) msgTellWarningListener(hint);
    return diaGridApplyToObject(*grid, values, false) && grid->Insert();
}

// The limit holds in both directions and is itself allowed; an empty list passes.
bool diaGridIsWithinReach(std::span<const double> lengths) {
    constexpr double limit = 1e10;
    if (std::ranges::all_of(lengths, [](double length) { return std::abs(length) <= limit; })) return true;
    msgShowMessage1Dialog("dialog_err", "grid_coordinate_value_exceed_min_max_value", untFormatUnitValue(10, limit, 3), msgWarning);
    return false;
}

bool diaGridApplyToObject(grdGrid_c& object, const Record& record, bool confirm) {
    if (!isWithinReach(record)) return false;
    db_grid_s& grid = object.Record();
    // Compares with what the field would show, so a list too long for it counts as new when the
    // user has edited it, and not before.
    const auto hasNewCoordinates = [&](int i) {
        return record.*axes[i].coordinatesOn && fitted(grid.coordinates[i]) != record.*axes[i].coordinates;
    };
    const bool isAnyNew = hasNewCoordinates(0) || hasNewCoordinates(1) || hasNewCoordinates(2);
    if (isAnyNew && confirm)
        for (const int i : {0, 1})
            tellOfMissingLabels(record.*axes[i].coordinates, labelsFrom(record, grid, i, hasNewCoordinates(i)).c_str());
    // Without new coordinates there is no question. No keeps the grid's coordinates, but the
    // labels, origin, extensions and the values below are still applied. Without confirm, new
    // coordinates are taken as if the user had said Yes.
    const int answer = !isAnyNew ? No : confirm ? confirmCoordinates(record, grid) : Yes;
    if (answer == Cancel) return false;
    object.SetCoordinateUpdate(answer == Yes);

    for (int i = 0; i < 3; ++i) {
        const Axis_s& axis = axes[i];
        // This and the labels have to come before the coordinates are assigned, since both compare
        // with what the grid still holds.
        const bool isNew = answer == Yes && hasNewCoordinates(i);
        grid.labels[i] = labelsFrom(record, grid, i, isNew);
        if (isNew) grid.coordinates[i] = record.*axis.coordinates;
        if (record.*axis.originOn) grid.origin.*axis.component = record.*axis.origin;
        if (record.*axis.leftOn) grid.extensions[i][0] = record.*axis.left;
        if (record.*axis.rightOn) grid.extensions[i][1] = record.*axis.right;
    }
    if (record.MagneticEnabled) grid.magnetic = record.Magnetic;
    if (record.ExtForMagAreaEnabled) grid.magneticExtension = record.ExtForMagArea;
    if (record.LockedEnabled) grid.locked = record.Locked;
    if (record.ColorEnabled) grid.colour = record.Color;
    return true;
}

// The lists are fitted before they are copied, so that diaGridApplyToObject and labelsFrom later
// see them as unchanged. The switches are left as they are.
void diaGridReadFromObject(const grdGrid_c& object, Record& record) {
    const db_grid_s& grid = object.Record();
    for (int i = 0; i < 3; ++i) {
        const Axis_s& axis = axes[i];
        tool_strncpy_safe(record.*axis.coordinates, fitted(grid.coordinates[i]).c_str(), sizeof(record.*axis.coordinates));
        tool_strncpy_safe(record.*axis.labels, fitted(grid.labels[i]).c_str(), sizeof(record.*axis.labels));
        record.*axis.origin = grid.origin.*axis.component;
        record.*axis.left = grid.extensions[i][0];
        record.*axis.right = grid.extensions[i][1];
    }
    record.Magnetic = grid.magnetic;
    record.ExtForMagArea = grid.magneticExtension;
    record.Locked = grid.locked;
    record.Color = grid.colour;
}

// A value other than 0 and 1 changes nothing and gives false, which SetAllEnables passes on.
bool diaGridSetRecordEnables(Record& record, int value) {
    if (value != 0 && value != 1) return false;
    for (const Axis_s& axis : axes)
        for (const auto enable : {axis.coordinatesOn, axis.labelsOn, axis.leftOn, axis.rightOn, axis.originOn}) record.*enable = value;
    record.MagneticEnabled = record.LockedEnabled = record.ColorEnabled = record.ExtForMagAreaEnabled = value;
    record.UserDefinedAttrEnabled = value;
    return true;
}
