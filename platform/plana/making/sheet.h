#pragma once

// Tables on the sheet: where the drawing's layout puts them. For the library's own sources.

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "plana/making/room.h"
#include "plana/records.h"
#include "plana/records/layout_tables.h"

namespace drawings {

class DrawingDb_c;

int toldDrawing();  // of which the tables tell: the current one, -1 before it is stored
struct PlacedTable_s {
    int id = 0;
    std::string file;
    Rect_s place;  // on the sheet
    double scale = 1;
    int flags = 0;  // gr_layout_table_e
};
struct SheetFrame_s {  // a line around the sheet, or fold marks
    int number = 0, pen = 0;
    double x1 = 0, y1 = 0, x2 = 0, y2 = 0;  // from its edges
    bool IsLine() const { return number < 2; }
};
std::vector<SheetFrame_s> framesOn(const drSheet_s&);  // as the user has set them for the drawing
void takeFrames(const DrawingDb_c& from, DrawingDb_c& to);

using TableSizes_t = std::map<int, std::pair<double, double>>;                         // of the tables, by their identifiers
std::vector<PlacedTable_s> tablesOn(const drSheet_s&, TableSizes_t* known = nullptr);  // of the current drawing; `known` is filled
bool areViewsClearOfTables();                                                          // but for those on which views may stand

std::vector<int> viewsUnderTables();         // of which one hides parts, figures or texts
void makeRoomForTables(const drDrawing_s&);  // that have grown over them

using Places_t = std::map<int, Rect_s>;  // of views with their dimensions and marks, on the sheet
struct Arrangement_s {
    Places_t places;
    drSheet_s sheet;
    bool areClear = true;  // of tables
};
Arrangement_s arrangementOfViews();
// What stood on the sheet, clear of its margins or of another view before the model changed still does.
bool haveRoomAsBefore(const Arrangement_s& before, int only = 0);
// Views make way for those that have grown, and else stay as they were arranged. New ones stand where there is room. `resize`: on a larger
// sheet, or at a smaller scale, if it must be. False: that can't be, and nothing has changed.
bool isArrangedByHand();  // at least one view
bool keepArrangement(const drDrawing_s&, bool resize, const Arrangement_s& before);
// In the drawing of an object, where it must be: also where something has come to the frame of the sheet
void makeRoom(const drDrawing_s&, const Arrangement_s& before, bool hasNewViews);
// All that may move, or one, on the sheet as it is, or on a larger one if its size is as the content needs. False: there is no room
bool rearrangeViews(const drDrawing_s&, int only = 0);
void keepInsideFrames();  // all together, where they can

struct Margins_s {
    double x = 10, y = 10, spaceX = 10, spaceY = 10;
};
Margins_s marginsOf(const drSheet_s&);
Rect_s roomOn(const drSheet_s&, const Margins_s&);                                        // for views: within its margins and frames
std::vector<double> scalesIn(const std::string& list);                                    // that the settings of a layout allow: "5 10 15"
double allowedScale(const drDrawing_s&, double wanted);                                   // that, but none larger than all of these
std::vector<std::pair<double, double>> sizesOf(const std::string& layout, int take = 2);  // of paper, ascending; drLayoutSet_s::take

}  // namespace drawings
