// The paper of the open drawing, and frames on it.

#include <cstdio>

#include "plana/layouts.h"
#include "plana/list.h"
#include "plana/making/sheet.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr char framesName[] = "frames";

// Works on a copy of the sheet: SetSize changes only this copy, and nothing reaches the drawing
// until Modify writes it back.
class Sheet_c final : public drSheet_c {
public:
    explicit Sheet_c(const drSheet_s& sheet) : sheet(sheet) {}
    bool GetSize(double& width, double& height) override {
        width = sheet.width;
        height = sheet.height;
        return true;
    }
    bool SetSize(double width, double height) override {
        // The negated test refuses NaN as well as zero and negative sizes.
        if (!(width > 0 && height > 0)) return false;
        sheet.width = width;
        sheet.height = height;
        return true;
    }
    void GetWindowPlacement(int (&words)[14]) override { std::copy(sheet.window.begin(), sheet.window.end(), words); }
    bool Modify() override {
        // Looked up by the sheet's id, not taken from the current drawing, which may be another
        // one since GetSheet.
        DrawingDb_c* db = owner(sheet.id);
        return db && db->store.Update(sheet);
    }

private:
    drSheet_s sheet;
};

}  // namespace

std::unique_ptr<drSheet_c> DrawingResources_i::GetSheet() {
    const DrawingDb_c* db = state().current;
    return db ? std::make_unique<Sheet_c>(sheetOf(*db)) : nullptr;
}

int FindTemplateTable(double x, double y) {
    const DrawingDb_c* db = state().current;
    if (!db) return 0;
    // A rectangle without size, so that Holds tests a single point; the first table that fits is
    // taken.
    const Rect_s point{x, y, x, y};
    for (const PlacedTable_s& table : tablesOn(sheetOf(*db)))
        if (!(table.flags & (GR_TABLE_KEY_PLAN | GR_TABLE_FOREIGN)) && table.place.Holds(point)) return table.id;
    return 0;
}

// Kept with the sheet as a text: frames and fold marks that are on, each with its corners and pen.
bool DrawingResources_i::SetDrawingFrames(const drFrames_s& frames) {
    DrawingDb_c* db = state().current;
    const int sheet = db ? sheetOf(*db).id : 0;
    if (!sheet) return false;
    std::string text;
    for (int i = 0; i < 10; ++i)
        if (frames.enable[i]) {
            // Frame 0 from 10, 10 to 410, 287 with pen 1 becomes "0 10.000 10.000 410.000 287.000
            // 1;". framesOn reads this pattern, so both must change together.
            char row[160];
            std::snprintf(row, sizeof row, "%d %.3f %.3f %.3f %.3f %d;", i, frames.x1[i], frames.y1[i], frames.x2[i], frames.y2[i],
                          frames.pen[i]);
            text += row;
        }
    all().SetObjectStringProperty(sheet, framesName, text);
    keepInsideFrames();
    all().PostEvent(GR_E_PROPERTIES, 0, sheet, 0, GR_O_SHEET);
    return true;
}

void takeFrames(const DrawingDb_c& from, DrawingDb_c& to) {
    const model::store::Object_s* sheet = from.store.Find(sheetOf(from).id);
    // A source without a sheet record or without frames hands on nullopt.
    const model::store::Value_t* frames = sheet ? sheet->Attribute(framesName) : nullptr;
    to.store.SetAttribute(sheetOf(to).id, framesName, frames ? std::optional(*frames) : std::nullopt);
}

std::vector<SheetFrame_s> framesOn(const drSheet_s& sheet) {
    std::string text;
    if (sheet.id) all().GetObjectStringProperty(sheet.id, framesName, text);
    std::vector<SheetFrame_s> frames;
    for (const char* at = text.c_str(); *at;) {
        SheetFrame_s f;
        int length = 0;
        // %n isn't counted among the six values and is filled only once the semicolon has matched.
        // A length of 0 thus means a row that is cut short; reading ends there and keeps the
        // frames before it.
        if (std::sscanf(at, "%d %lf %lf %lf %lf %d;%n", &f.number, &f.x1, &f.y1, &f.x2, &f.y2, &f.pen, &length) != 6 || !length) break;
        at += length;
        frames.push_back(f);
    }
    return frames;
}

}  // namespace drawings
