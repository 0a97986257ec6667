// The sheet: its border, frames, fold marks and tables.

#include <fstream>

#include "plana/making/sheet.h"
#include "plana/presentation_file.h"
#include "plana/presentation_model.h"
#include "plana/state.h"
#include "plana/trees/tree.h"

namespace drawings {

namespace {

// Another drawing as it was saved last, at the scale of the table.
std::unique_ptr<grprPrimitive_c> drawSnapshot(const std::string& nameKey, const PlacedTable_s& table) {
    // Gives null if the file cannot be read or its header has no version; drawSheet then leaves
    // that table out.
    std::ifstream file(all().GetSnapshotName(all().FindDrawing(nameKey)), std::ios::binary);
    grprBinarySerializer_c snapshot(file);
    if (!file || !snapshot.DeserializeHeader().version) return nullptr;
    auto plan = std::make_unique<grprGraphicalSegment_ci>();
    // The pieces go under one segment that bears the id and class of the table.
    plan->m_PickId = table.id;
    plan->m_Class = GR_LAYOUT_TABLE;
    plan->m_Level = LEVEL_SHEET;
    while (auto piece = snapshot.Deserialize()) {
        // Each piece is moved to the lower left corner of the table and scaled as it is read,
        // until no more come.
        grprPlace(*piece, {table.place.x0, table.place.y0, 0}, table.scale);
        plan->Add(std::move(piece));
    }
    return plan;
}

}  // namespace

Tree_t drawSheet(const drObject_c& object) {
    // The cast is unchecked, so the object must hold a sheet.
    const auto& sheet = static_cast<const drSheet_s&>(object.Record());
    Tree_c tree(object, LEVEL_SHEET);
    tree.Pen(153);
    tree.Strip({{0, 0, 0}, {sheet.width, 0, 0}, {sheet.width, sheet.height, 0}, {0, sheet.height, 0}}, true);
    for (const SheetFrame_s& f : framesOn(sheet)) {
        tree.Pen(f.pen);
        if (f.IsLine()) {
            // For a line frame, x2 and y2 are distances from the right and top edges: on a width
            // of 420, an x2 of 10 puts the right side at 410.
            const double right = sheet.width - f.x2, top = sheet.height - f.y2;
            tree.Strip({{f.x1, f.y1, 0}, {right, f.y1, 0}, {right, top, 0}, {f.x1, top, 0}}, true);
            continue;
        }
        constexpr double mark = 5;  // from the edge, where the paper is folded
        // Marks go leftwards from the right edge: width 420 and x1 190 give 230 and 40. The test
        // of x1 within the condition keeps a step of zero from looping without end.
        for (double x = sheet.width - f.x1; f.x1 > 0 && x > 0; x -= f.x1) tree.Line({x, 0, 0}, {x, f.y2 > 0 ? f.y2 : mark, 0});
        // Here the steps go upwards from the bottom edge, with x2 as the length of the marks.
        for (double y = f.y1; f.y1 > 0 && y < sheet.height; y += f.y1) tree.Line({0, y, 0}, {f.x2 > 0 ? f.x2 : mark, y, 0});
    }
    for (const PlacedTable_s& table : tablesOn(sheet)) {
        // This flag is tested first, so it wins if a table has both.
        if (table.flags & GR_TABLE_KEY_PLAN) {
            if (auto plan = drawSnapshot(table.file, table)) tree.Add(std::move(plan));
            continue;
        }
        if (table.flags & GR_TABLE_FOREIGN) {
            drForeignObject_s file;
            file.identifier = table.file;
            drBox_s frame;
            frame.min = {table.place.x0, table.place.y0, 0};
            frame.max = {table.place.x1, table.place.y1, 0};
            drawDxf(tree, file, frame);
            continue;
        }
        if (!callbacks().CreateTemplateOutput(table.file, toldDrawing())) continue;
        grprPresentationModelHelper_ci helper;
        // The segment must be open before the template is drawn and is fetched afterwards. The
        // output that was created is deleted again even if no segment came of it.
        helper.OpenSegment(table.id, LEVEL_SHEET, GR_LAYOUT_TABLE, 0);
        callbacks().DrawTemplateOutput(table.file, table.place.x0, table.place.y0, table.scale, 0, 0);
        if (auto segment = helper.GetCreatedSegment()) tree.Add(std::move(segment));
        callbacks().DeleteTemplateOutput(table.file);
    }
    return tree.Finish();
}

}  // namespace drawings
