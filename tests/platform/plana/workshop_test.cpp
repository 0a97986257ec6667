#include "workshop_fixture.h"

using namespace drawings;

TEST_F(WorkshopDrawings, TellAllOfTheReferenceBeamOnce) {
    MakeReferenceBeam();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_ASSEMBLY, library->GetAssemblyOf(beam)), 0));
    ExpectLegible("beam");
    EXPECT_EQ(Chains(), (Lines_t{"6000", "6020", "300", "150",                 // overall
                                 "3200 300 2350 150", "90 100 110", "260 40",  // opening and cope
                                 "5950 50", "75 70 70 85",                     // holes in the web,
                                 "1200 80 4720", "32 86 32",                   // in the flange,
                                 "20 110 20", "60 175 65 40",                  // in the end plate
                                 "20 1995 4005", "25 150 25", "20 300 80",     // plates along the beam; the end plate
                                 "10.7 278.6 10.7", "78.5 66.5 5"}));          // the stiffener
    EXPECT_EQ(Words(GR_O_MARK), (Lines_t{"3 Ø22", "4 Ø14", "6 Ø26", "/1", "IPE300", "P/1", "PL20*200", "P/2", "PL10*66.45"}));
    EXPECT_EQ(Words(GR_O_WELD), (Lines_t{"4", "4", "6"}));
    drView_s front;
    ASSERT_TRUE(all.ReadRecord(all.GetViews().front(), front));
    EXPECT_EQ(front.cuts_x.size(), 4u);
    for (const drGap_s& gap : front.cuts_x) EXPECT_TRUE(gap.to < 3200 || gap.from > 3500) << "the opening keeps its shape";
}

TEST_F(WorkshopDrawings, TellAllOfAPlate) {
    MakeReferenceBeam();
    ASSERT_TRUE(all.OpenDrawing(MakeDrawing(KIND_SINGLE_PART, endPlate), 0));
    ExpectLegible("plate");
    EXPECT_EQ(Chains(), (Lines_t{"200", "400", "30 170", "370 30", "45 110 45", "80 175 105 40"}));
    EXPECT_EQ(Words(GR_O_MARK), (Lines_t{"6 Ø26", "P/1", "PL20*200"}));
}
