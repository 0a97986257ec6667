// Ends of several bars are moved in the analysis model.

#include <gtest/gtest.h>

#include "analysis/manager/model_manager.h"
#include "base/model_library.h"
#include "calvix/analysis.h"
#include "dialogs/object/dialog_dispatch.h"
#include "dialogs/object/object_openers.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

// The bars start with different offsets, so that a dialog which wrote all its fields to every
// selected end would make them equal and be found out. Ends of bars come first, then the axes of
// whole bars.
TEST(ElementDialogs, SeveralEndsGetOnlyTheOffsetThatWasChanged) {
    System system;
    system.NewModel();
    for (const char* line : {"action CreateBeam", "keyin 0,0,0", "keyin 6000,0,0", "keyin 0,3000,0", "keyin 6000,3000,0", "key 27",
                             "action SelectAll", "action NewAnalysisModel", "push diaAnalysisModelAttributesNew ok"})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    analysis::AnalysisModel_i& model = *analysisGetCurrentModel();
    const Ids_t bars = model.GetAnalysisParts();
    ASSERT_EQ(bars.size(), 2u);
    // The selection and the dialog know the start of a bar as 1001, while the offset functions of
    // the model take 0 for the same end.
    constexpr int start = 1001, typed = 7;
    std::vector<int> parts;
    for (const int bar : bars) {
        coAnalysisPart_c part;
        ASSERT_TRUE(part.Select(bar));
        // The offset functions want the id of the part, not that of the analysis part. As the list
        // has grown before its size is read, the first bar gets 10 and the second 20.
        parts.push_back(part.GetPartId());
        model.SetBarNodeOffsetType(parts.back(), 0, typed);
        model.SetBarNodeOffset(parts.back(), 0, {10.0 * double(parts.size()), 0, 0});
    }
    selt_unselect_all();
    for (const int bar : bars) selt_select_object(SELT_ADD, bar, start, DB_ANALYSIS_PART);
    ASSERT_TRUE(dia_set_dialog_from_analysis_object(bars[0], start));
    constexpr char dialog[] = "dia_analysis_bar_node_dialog";
    ASSERT_TRUE(drive::Type(dialog, "offset_z", "50")) << drive::Dump(dialog);
    system.Press(dialog, "modify");
    for (size_t i = 0; i < parts.size(); ++i) {
        Vector_c offset;
        model.GetBarNodeOffset(parts[i], 0, offset);
        EXPECT_EQ(std::pair(offset.x, offset.z), std::pair(10.0 * double(i + 1), 50.0)) << i;
    }

    constexpr char axes[] = "analysis_part_beam_dialog";  // the same of whole bars
    // Selects the bars, opens their dialog, types one field and gives it. The lambda returns
    // nothing, which ASSERT_TRUE needs; a failure there leaves only the lambda.
    const auto give = [&](const Ids_t& selected, const char* field, const char* value) {
        selt_unselect_all();
        for (const int bar : selected) selt_select_object(SELT_ADD, bar, 0, DB_ANALYSIS_PART);
        ASSERT_TRUE(dia_set_dialog_from_selection(""));
        EXPECT_TRUE(drive::Type(axes, field, value));
        system.Press(axes, "modify");
    };
    give({bars[1]}, "axis_offset_x", "-70");
    for (const char* step : {"Undo", "Redo"}) {
        EXPECT_TRUE(drive::RunAction(step));
        EXPECT_EQ(drive::Text(axes, "axis_offset_x"), step == std::string("Undo") ? "0.00" : "-70.00") << "it stays open";
    }
    // The bars now differ along X, 0 and -70. Typing only Y for both must leave the second at -70.
    give(bars, "axis_offset_y", "20");
    ASSERT_TRUE(dia_set_dialog_from_analysis_object(bars[1], 0));
    EXPECT_EQ(drive::Text(axes, "axis_offset_x") + ' ' + drive::Text(axes, "axis_offset_y"), "-70.00 20.00");
}
