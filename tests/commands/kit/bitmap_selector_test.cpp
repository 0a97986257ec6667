/*
 * Drives the bitmap selector with simulated mouse and wheel input and compares what it reports
 * with what is expected. The fixture is the selector's handler as well: requests for pictures go
 * into one list, and changes of selection and activations into one text that a test compares as a
 * whole. The expected numbers follow from a frame of 370 by 300 and cells of 120 by 120. Filling
 * the selector empties the text but not the list of requests.
 */
#include "base/kit/bitmap_selector.h"

#include <gtest/gtest.h>

#include "fenestra/dialogs.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"
#include "lineara/lineara.h"
#include "pixela/raster.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

class BitmapSelector : public testing::Test, protected IKitBitmapSelectorHandler {
protected:
    // The dialog has to be on display before Create, which looks for the subframe "pictures" in
    // it.
    BitmapSelector() {
        writeFile(system / "pictures.ail", "dialog test_pictures { subframe pictures WIDTH 370 HEIGHT 300 }");
        das_readail((system / "pictures.ail").c_str(), nullptr);
        dad_displaydialog("test_pictures", "test_pictures", nullptr);
        EXPECT_TRUE(selector->Create("test_pictures", "pictures", 100, 80, "Arial"));  // cells of 120 by 120: three in a row
        selector->SetHandler(this);
    }
    // The selector goes first, because it was given the address of this handler and, through
    // GetBitmap, that of the picture.
    ~BitmapSelector() override {
        selector.reset();
        ras_destroy(picture);
    }

    // Identifiers start at 100, so index 4 has identifier 104 and the two can't be mistaken for
    // each other in the trace.
    void Fill(int count) {
        std::vector<kitLabelledBitmap_t> bitmaps;
        for (int i = 0; i < count; ++i) bitmaps.push_back({100 + i, "cell " + std::to_string(i)});
        selector->SetBitmaps(bitmaps);
        trace.clear();
    }
    ras_image_s* GetBitmap(int id) override {
        asked.push_back(id);
        return picture;
    }
    // Indexes are written in the order of GetSelection, so the tests check that order, too.
    void OnSelectionChanged() override {
        trace += "selected";
        for (const int index : selector->GetSelection()) trace += ' ' + std::to_string(index);
        trace += '\n';
    }
    void OnActivated(int id) override { trace += "activated " + std::to_string(id) + '\n'; }

    // In the middle of a cell
    double X(int index) const { return 60 + 120 * (index % 3); }
    // Rows go down from zero, hence the minus: index 5 is column 2 of row 1, with its middle at
    // 300, -180.
    double Y(int index) const { return -60 - 120 * (index / 3); }
    void Click(int index, int keys = 0) { drive::Click(selector->GetWorkAreaName(), X(index), Y(index), 1, keys); }
    void Drag(int from, int to) { drive::Drag(selector->GetWorkAreaName(), X(from), Y(from), X(to), Y(to)); }
    std::string Shown() { return lineara::Dump(daw_getworldpointer(selector->GetWorldName().c_str())); }
    // The area is left, bottom, right, top. The top is 0 at the first row and becomes negative
    // when scrolled down.
    double Top() {
        double area[4]{};
        daw_getworkareacoordinates(selector->GetWorkAreaName().c_str(), area);
        return area[3];
    }

    System system;
    std::unique_ptr<IKitBitmapSelector> selector = CreateKitBitmapSelector();
    ras_image_s* picture = ras_create(200, 80, 24, 0);
    std::vector<int> asked;
    std::string trace;
};

}  // namespace

// Shift takes the range from 5 back to 2, control removes 3 and then appends 0 at the end. The
// drag spans columns 1 to 2 of rows 0 to 1, which are the cells 1, 2, 4 and 5.
TEST_F(BitmapSelector, SelectsByMouse) {
    constexpr int shift = 4, control = 8;
    Fill(8);
    Click(5);
    Click(2, shift);
    Click(3, control);
    Click(0, control);
    Drag(1, 5);
    // No line in the expected trace belongs to this click.
    Click(8);  // an empty place
    drive::DoubleClick(selector->GetWorkAreaName(), X(4), Y(4));
    EXPECT_EQ(trace,
              "selected 5\n"
              "selected 2 3 4 5\n"
              "selected 2 4 5\n"
              "selected 2 4 5 0\n"
              "selected 1 2 4 5\n"
              "selected 4\n"
              "activated 104\n");
    // Two indexes go in, and the last one alone is selected afterwards.
    selector->SetSelection(std::vector{0, 3});
    EXPECT_EQ(selector->GetSelection(), std::vector{3});
}

TEST_F(BitmapSelector, LooksForPicturesWhenTheyComeNear) {
    Fill(60);  // 20 rows, of which 2.5 are visible
    // Twelve are four rows of three, one row more than can be seen even in part.
    EXPECT_EQ(asked.size(), 12u);
    const fnk_event_t wheel{FNK_EVENT_WHEEL, selector->GetWorkAreaName().c_str(), nullptr, 0, 0, -480, 0, 0, nullptr, nullptr};
    EXPECT_EQ(KitBitmapSelectorHandleScroll(&wheel), 1);
    // The wheel's delta is taken as a distance: -480 is four rows down, and twelve more pictures
    // are asked for.
    EXPECT_EQ(Top(), -480);
    EXPECT_EQ(asked.size(), 24u);
    fnk_event_t back = wheel;
    // From -480 this would lead to 120, above the first row.
    back.delta = 600;
    KitBitmapSelectorHandleScroll(&back);
    EXPECT_EQ(Top(), 0) << "not beyond the first row";
    back.delta = -100000;
    KitBitmapSelectorHandleScroll(&back);
    EXPECT_EQ(Top(), 300 - 20 * 120) << "nor beyond the last";
}

TEST_F(BitmapSelector, LabelsFitTheirCells) {
    selector->SetBitmaps({{1, "short"}, {2, "a label that is much too long for one cell"}});
    // The minimum turns a label that wasn't found into an empty text; substr would throw for npos
    // and hide the dump that the expectation prints.
    const std::string shown = Shown(), label = shown.substr(std::min(shown.find("\"short\""), shown.size()));
    EXPECT_NE(label.substr(0, label.find('\n')).find("colour 0"), std::string::npos) << "black on white\n" << shown;
    EXPECT_NE(shown.find("...\""), std::string::npos) << shown;
    Click(1);
    EXPECT_EQ(Shown().find("...\""), std::string::npos) << "a selected label is shown whole";
}
