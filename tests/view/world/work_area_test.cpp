/*
 * Drives the zooming, panning and resizing of a work area and reads back the world coordinates it
 * shows. The fixture makes a sheet of 120 by 60 pixels that shows 120 by 60 units, so at first a
 * pixel is a unit. Further tests close the window of a model view and check the hash that finds
 * the segments of an object.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "fenestra/frames.h"
#include "fenestra/menus.h"
#include "fenestra/workareas.h"
#include "os/input.h"
#include "plana/drawings.h"
#include "support/system.h"
#include "view/table/view_table.h"
#include "view/world/segment_hash.h"
#include "view/world/work_area_zoom.h"

namespace {

namespace drive = fenestra::drive;

std::string areaOf(const char* workarea) {
    double area[4] = {};
    daw_getworkareacoordinates(workarea, area);
    std::string text;
    // Gives left, bottom, right and top, rounded to whole units.
    for (const double side : area) text += (text.empty() ? "" : " ") + std::to_string(std::lround(side));
    return text;
}

class WorkAreas : public testing::Test {
protected:
    void SetUp() override {
        const int place[] = {0, 0, 120, 60};
        const double area[] = {0, 0, 120, 60};
        daw_createworkarea(name, nullptr, place, "test_sheet", "Sheet");
        daw_displayworkarea(name, area);
        for (auto& [entry, before] : switches) {
            // The old value is kept for TearDown, as these switches outlive the test and would
            // change how zooming and panning behave.
            dam_getcheckvalue(entry, &before);
            dam_setcheckvalue(entry, 0);
        }
    }
    void TearDown() override {
        for (const auto& [entry, before] : switches) dam_setcheckvalue(entry, before);
        daw_deleteworkarea(name);
    }

    static constexpr const char* name = "sheet";
    System system;
    std::pair<const char*, int> switches[2] = {{"zoom_centered", 0}, {"middle_button_pan", 0}};
};

}  // namespace

TEST_F(WorkAreas, ZoomAndComeBack) {
    const waPoint_t middle{{60, 30, 0}, name};
    EXPECT_TRUE(waZoomIn(&middle));
    // Zooming in shows two thirds of each side around the point, 120 to 80; zooming out shows one
    // and a half times, 120 to 180.
    EXPECT_EQ(areaOf(name), "20 10 100 50");
    EXPECT_TRUE(waZoomOriginal(nullptr) && waZoomOut(&middle));
    EXPECT_EQ(areaOf(name), "-30 -15 150 75");
    EXPECT_TRUE(waZoomPrevious(name));
    EXPECT_EQ(areaOf(name), "0 0 120 60");

    // Pixels count from the top, so this is the point (30, 45). The area grows by 1.2 to 144 by
    // 72, and the point stays a quarter from the left: (30 + 6) / 144.
    EXPECT_TRUE(drive::Pointer(name, {.kind = drive::PointerInput_s::Wheel, .x = 30, .y = 15, .delta = -240}));
    EXPECT_EQ(areaOf(name), "-6 -9 138 63") << "what is under the pointer stays there";
    waZoomOriginal(name);
    // The corners are given from upper right to lower left; the zooms sort them.
    const waPoint_t corners[] = {{{30, 20, 0}, name}, {{10, 10, 0}, name}};
    EXPECT_TRUE(waZoomNewWindow(corners[0], &corners[1]));
    EXPECT_EQ(areaOf("Zoom 1 - sheet"), "10 10 30 20");
    daw_deleteworkarea("Zoom 1 - sheet");
    EXPECT_TRUE(waZoomAreaIn(corners));
    EXPECT_EQ(areaOf(name), "10 10 30 20");
    EXPECT_FALSE(waZoomOriginal("nowhere"));
}

TEST_F(WorkAreas, ArePanned) {
    // The event holds pointers to these arrays, so a later change to x[1] moves the drag's end
    // without building a new event.
    double x[] = {50, 60}, y[] = {30, 35};
    fnk_event_t drag{FNK_EVENT_INMOVE, name, "test_sheet", 0, 2, 0, 1, 0, x, y};
    EXPECT_TRUE(waPanHandler(&drag, ""));
    // The drag goes 10 right and 5 up, so the area moves as far the other way.
    EXPECT_EQ(areaOf(name), "-10 -5 110 55");

    // With this button the area keeps moving in idle time until STOP, so each step below is
    // followed by some idling.
    drag.button = 2;
    EXPECT_TRUE(waPanHandler(&drag, ""));
    drive::Idle(20);
    EXPECT_EQ(areaOf(name), "-10 -5 110 55") << "too near to where it began";
    x[1] = 100;
    EXPECT_TRUE(waPanHandler(&drag, ""));
    drive::Idle(20);
    EXPECT_TRUE(waPanHandler(&drag, "STOP"));
    const std::string stopped = areaOf(name);
    EXPECT_NE(stopped, "-10 -5 110 55");
    drive::Idle(20);
    EXPECT_EQ(areaOf(name), stopped);

    constexpr int middleButton = 4;
    os::SetKeyState(middleButton, true);
    EXPECT_TRUE(waPanHandler(&drag, ""));
    os::SetKeyState(middleButton, false);
    drive::Idle(20);
    EXPECT_EQ(areaOf(name), stopped) << "the button was let go elsewhere";
}

TEST_F(WorkAreas, ShowTheSameAfterResizingToAndFro) {
    // The last size is the first one again, so nothing may be lost on the way through a narrower
    // and a wider frame.
    for (const auto& [width, height] : {std::pair(60, 60), std::pair(240, 60), std::pair(120, 60)}) daf_setframesize(name, width, height);
    EXPECT_EQ(areaOf(name), "0 0 120 60");
}

TEST_F(WorkAreas, TakeTheirViewAlong) {
    system.NewModel();
    system.OpenView(3);
    EXPECT_TRUE(drive::CloseFrame("View_03 window_1"));
    // Works off the events that closing the frame may have left waiting, before the view is asked
    // for.
    drawings::Drawings_i::Get()->DispatchEvents();
    EXPECT_FALSE(applIsViewOpen(3));
}

TEST(SegmentHash, FindsTheLastSegmentOfAnObject) {
    int first, second;
    // The hash only hands these pointers back, so addresses of plain integers will do.
    dxksegment_s* const segments[] = {reinterpret_cast<dxksegment_s*>(&first), reinterpret_cast<dxksegment_s*>(&second)};
    wrld_set_segment_hash(wrld_segment_hash_create());
    for (dxksegment_s* segment : segments) wrld_segment_hash_insert(7, 1, segment);
    EXPECT_EQ(wrld_segment_hash_find(7, 1), segments[1]);
    // Removing takes off only the latest segment under the key, and the one inserted before it is
    // found again.
    wrld_segment_hash_remove(7, 1);
    EXPECT_EQ(wrld_segment_hash_find(7, 1), segments[0]);
    EXPECT_EQ(wrld_segment_hash_find(7, 0), nullptr);
    wrld_segment_hash_destroy();
}
