/*
 * Builds a column and a beam, adds bolts, a weld and a cut one after another, and judges each by
 * how many pixels of a shaded view it changes. The picture taken before them is compared again
 * after the undo steps, so the camera has to stand alike both times.
 */
#include <gtest/gtest.h>

#include "base/model_library.h"
#include "dialogs/views/view_settings.h"
#include "shell/lifecycle/undo_redo.h"
#include "support/shaded_view.h"
#include "support/system.h"
#include "view/table/e3_view.h"
#include "view/table/view_table.h"

// A bolt group, a weld and a cut are added at a corner of a frame, and a rendered view shows each.

TEST(ConnectedFrame, BoltsAWeldAndACutAppearAndGoWithUndo) {
    System system;
    system.NewModel();
    db_part_s column, girder;
    column.profile = "HEA240";
    column.group = "7";
    girder.profile = "IPE400";
    girder.group = "3";
    column.material = girder.material = "S235JR";
    girder.place.rotation = 1;
    girder.place.depth = 2;
    models().CreateColumn(column, {}, {0, 0, 1}, 0, 3900);
    models().CreateBeam(girder, {115, 0, 3600}, {1500, 0, 3600});
    models().CommitChanges();

    const int view = openShadedView();
    applView_t record;
    applGetViewRecord(record, view);
    // The mask clears bits 0, 2 and 4 to 7, and the OR sets 1, 3, 5 and 8, so the low byte ends as
    // 0x2A whatever it held, and bits above 8 stay as they were.
    record.flags_c = (record.flags_c & ~0xF5u) | 0x12A;  // parts, bolts, holes and welds exactly
    applUpdateViewRowAndRedraw(record);
    lookAt(view, {700, 0, 3500}, {-1, 2, -1}, 2.5);
    const ViewPicture bare(view);

    const auto pixelsOf = [&](auto create) {
        const ViewPicture before(view);
        EXPECT_TRUE(create());
        models().CommitChanges();
        return ViewPicture(view).From(before).pixels;
    };
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.hole = 22;
    bolts.cutLength = 100;
    bolts.structure = 0x16;
    bolts.positions = {{0, -50, 0}, {0, 50, 0}, {100, -50, 0}, {100, 50, 0}};
    EXPECT_GT(pixelsOf([&] { return models().CreateBolts(bolts, {girder.id}, {400, 0, 3600}, {1400, 0, 3600}); }), 4 * 100);
    db_weld_s weld;
    weld.seams[0].type = 10;
    weld.seams[0].size = 10;
    weld.around = 1;
    EXPECT_GT(pixelsOf([&] { return models().CreateWeld(weld, column.id, girder.id); }), 300);
    const Vector_c plane[] = {{1000, -300, 3100}, {1300, 300, 3100}, {1000, -300, 3700}};
    EXPECT_GT(pixelsOf([&] { return models().CreateLineCut(girder.id, plane); }), 5000);

    // Each pixelsOf() call commits once, so three undos take back the cut, the weld and the bolts.
    for (int i = 0; i < 3; ++i) cmdPerformUndo();
    lookAt(view, {700, 0, 3500}, {-1, 2, -1}, 2.5);
    EXPECT_LT(ViewPicture(view).From(bare).pixels, 20);
}
