/*
 * Builds small steel models for drawing tests and reads back what their drawings show. The
 * settings object answers the library's callbacks in place of an application; a test fills in its
 * functions before it makes a drawing, because the library calls them while the drawing is made.
 * The fixture's helpers insert parts, welds, cuts and holes, and commit and number the reference
 * beam, after which a plan or elevation can be drawn. Texts and the methods built on it read the
 * presentations of the open drawing, so they belong inside a Draw callback or wherever a drawing
 * is open.
 */
#pragma once

#include <algorithm>
#include <array>
#include <cstdlib>
#include <functional>
#include <map>
#include <set>

#include "corpa/objects/grid_lines.h"
#include "object_drawings_fixture.h"
#include "plana/callbacks.h"
#include "plana/classes/dimensions.h"
#include "plana/presentation_factory.h"

struct DrawingSettings_s : drawings::DrawingsCB_i {    // in place of the application's dialogs and files
    std::function<void(drDrawing_s&)> drawing;         // null: the library's own
    std::string filter, file;                          // settings of single objects: whose name is `filter` …
    std::function<void(model::store::Record_s&)> own;  // … get those of `file`
    std::function<void(drDimension_s&)> properties;    // of dimensions, whatever their file is called
    std::function<void(drDrawing_s&)> singleParts;     // in the drawing of their assembly, whatever their file is called
    std::map<std::string, std::string> texts;          // attributes of any object

    int PutDrawingAttributesToObject(drDrawing_c& d, const void*, int) override {
        if (drawing) drawing(d.Fields());
        // The result says whether anything was set: 0 leaves the library with its own values.
        return drawing != nullptr;
    }
    int PutGeneralDrawingAttributesToObject(drDrawing_c& d, const void* set) override { return PutDrawingAttributesToObject(d, set, 0); }
    // The name of a filter is its own text, which PassesFilter then compares with the name of a
    // part.
    std::string GetDrawingFilterText(const std::string& name, const std::string&, const std::string&, int* found) override {
        *found = 1;
        return name;
    }
    int LoadIncludedSinglePartAttributes(drDrawing_c& d, const std::string&) override {
        if (singleParts) singleParts(d.Fields());
        return singleParts != nullptr;
    }
    int GetObjectAttribute(const std::string& name, int, std::string& text, int&, double&, int& type) override {
        // The object is ignored, so an attribute holds for all of them. Checking first keeps the
        // lookup below from adding an empty entry.
        if (!texts.contains(name)) return 0;
        text = texts[name];
        type = 3;
        return 1;
    }
    int PassesFilter(const std::string& rules, int object) override {
        // Get gives null for an object that is not a part. It passes empty rules only, while the
        // rule "PLATE" lets through what Plate() makes.
        const auto* part = model::store::Db(1).Get<db_part_s>(object);
        return rules.empty() || (part && part->name == rules);
    }
    int ApplyDimensionAttributeFile(const std::string&, drDimensionBase_c& dimension, grclaDimensionSetBase_c*) override {
        if (properties) properties(dimension.Dimension());
        return properties != nullptr;
    }
    int FillStoredAttributes(int, int, const std::string& name, model::store::Record_s& record) override {
        // Both are needed, a function and the right file name; otherwise 0 says that nothing was
        // filled in.
        if (!own || name != file) return 0;
        own(record);
        return 1;
    }
};

struct WorkshopDrawings : ObjectDrawings {  // steel as a workshop gets it. Webs lie in the plane z = 0, and y is up
    WorkshopDrawings() {
        // The settings are shared by all tests, so leftovers are cleared before they are
        // registered.
        settings = {};
        drawings::Register(settings);
    }
    // Clears functions that may refer to variables of the finished test. The object itself is
    // static and stays alive, since it was registered with the library.
    ~WorkshopDrawings() override { settings = {}; }
    inline static DrawingSettings_s settings;

    // What a new drawing has without an application, and then a change
    void Set(std::function<void(drDrawing_s&)> change) {
        // The change runs last, so it can switch off again what is turned on here. It is captured
        // by value because it is called long after Set has returned, once for each drawing that
        // asks. A second Set replaces the first.
        settings.drawing = [change](drDrawing_s& d) {
            d.part_mark.create = d.bolt_mark.create = d.rebar_mark.create = d.weld_marks.create = 1;
            d.dimensioning.main_part_shape = d.dimensioning.assembly_extrema = 1;
            change(d);
        };
    }
    db_grid_s Grid(const std::array<std::string, 3>& coordinates, const std::array<std::string, 3>& labels) {  // x, y, z
        db_grid_s grid;
        std::ranges::copy(coordinates, grid.coordinates);
        std::ranges::copy(labels, grid.labels);
        // Comes before MakePlanes, so that the planes are made for a grid that is already stored.
        EXPECT_TRUE(model::store::Db(1).Insert(grid));
        model::objects::MakePlanes(grid);
        return grid;
    }
    int Plate(const std::string& profile, const std::vector<Vector_c>& corners) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.name = "PLATE";
        part.partNumber.prefix = "P";
        return library->CreatePlate(part, corners);
    }
    int Weld(int main, int secondary, double size, bool around) {
        db_weld_s weld;
        weld.seams[0].type = 10;
        weld.seams[0].size = size;
        // A weld that goes around has one seam; any other gets the same seam on its second side.
        if (!around) weld.seams[1] = weld.seams[0];
        weld.around = around;
        weld.shop = weld.connectAssemblies = 1;
        return library->CreateWeld(weld, main, secondary);
    }
    int Cut(int part, double x0, double y0, double x1, double y1) {
        db_part_s cut;
        cut.profile = "PL400";
        // Two opposite corners give a rectangle in z = 0, the plane of the webs: (3200, -60) and
        // (3500, 40) open 300 by 100.
        return library->CreatePolygonCut(cut, part, {{x0, y0, 0}, {x1, y0, 0}, {x1, y1, 0}, {x0, y1, 0}});
    }
    // The first hole lies at `origin`; x and y span the face that is drilled.
    int Holes(int part, const Vector_c& origin, const Vector_c& x, const Vector_c& y, const char* along, const char* across, double hole) {
        // Until the end of the method, points are read in the axes of the face, so the bolts start
        // at its origin and run along its x.
        const geometry::SystemScope face(geometry::CoordinateSystem(origin, x, y));
        db_bolt_s bolts;
        // The bolt is 2 thinner than its hole: a hole of 22 gets a bolt of 20.
        bolts.size = hole - 2;
        bolts.hole = hole;
        bolts.standard = "7990";
        bolts.distX = along;
        bolts.distY = across;
        bolts.shape = 1;
        bolts.structure = 1;
        bolts.cutLength = 100;
        return library->CreateBolts(bolts, {part}, {}, {100, 0, 0});
    }
    void MakeReferenceBeam() {
        beam = Beam({0, 0, 0}, {6000, 0, 0});
        // Five corners, because one is cut off by 30 each way: from (230, -70) to (200, -100) in y
        // and z.
        endPlate = Plate("PL20", {{-10, -170, -100}, {-10, -170, 100}, {-10, 230, 100}, {-10, 230, -70}, {-10, 200, -100}});
        stiffener = Plate("PL10", {{2000, -139.3, 3.55}, {2000, -139.3, 70}, {2000, 139.3, 70}, {2000, 139.3, 3.55}});
        Weld(beam, endPlate, 6, true);
        Weld(beam, stiffener, 4, false);
        // Reaches past the beam's end at 6000, so the notch is open there and takes 150 off its
        // length.
        Cut(beam, 5850, 110, 6100, 200);
        opening = Cut(beam, 3200, -60, 3500, 40);
        // The local x points up, so "70 70" puts three holes at y = -75, -5 and 65.
        webHoles = Holes(beam, {5950, -75, 0}, {0, 1, 0}, {-1, 0, 0}, "70 70", "0", 22);
        Holes(beam, {1200, 150, 0}, {1, 0, 0}, {0, 0, -1}, "80", "86", 14);
        Holes(endPlate, {-10, -90, 0}, {0, 1, 0}, {0, 0, 1}, "175 105", "110", 26);
        // The finished model is committed before it is numbered, and the numbers are then
        // committed on their own.
        Commit();
        Number();
        Commit();
    }
    template <class Record, class Change>
    static void Edit(int id, Change change) {
        // The change works on a copy, which Update then writes back. The id must belong to a
        // record of this type, as the pointer is followed without a check.
        Record record = *model::store::Db(1).Get<Record>(id);
        change(record);
        EXPECT_TRUE(model::store::Db(1).Update(record));
    }
    static void MoveEnds(int part, const Vector_c& start, const Vector_c& end) {
        const db_part_s record = *model::store::Db(1).Get<db_part_s>(part);
        // Start and end are shifts, not new positions. The ends are point records of their own, so
        // the part's record is only read.
        Edit<db_point_s>(record.start, [&](db_point_s& point) { point.p += start; });
        Edit<db_point_s>(record.end, [&](db_point_s& point) { point.p += end; });
    }
    static applView_t Level0() {
        applView_t level;
        level.name = "Level 0";
        return level;
    }
    int MakeElevation(double scale) {  // seen from the front
        applView_t front;
        front.name = "Grid A";
        // With x to the right and z up, the view's normal is (1, 0, 0) x (0, 0, 1) = (0, -1, 0):
        // one looks from negative y towards the webs.
        front.view_system = front.display_system = geometry::CoordinateSystem({0, 0, 0}, {1, 0, 0}, {0, 0, 1});
        return MakePlan(scale, front);
    }
    int MakePlan(double scale, applView_t level = Level0()) {
        level.depth_up = level.depth_down = 500;
        // Has to come before Draw, whose callback names the level by its id.
        model::store::Db(1).Insert(level);
        return Draw("G   [1]", [&] {
            all.CreateDrawing("G   [1]", 0, drawings::KIND_GENERAL, "", {"Plan", "", "", ""});
            grclaView_c pattern;
            all.PrepareGAView(pattern);
            // Set after PrepareGAView, which could otherwise replace the scale with its own.
            pattern.Fields().scale = scale;
            EXPECT_TRUE(all.AddModelViews({level.id}, pattern));
        });
    }
    int Status(int drawing) {
        db_drawing_c_tag entry;
        // 0 also stands for an entry that cannot be read.
        return all.ReadDrawingEntry(drawing, entry) ? entry.status : 0;
    }
    bool Update(int drawing) {
        int keep = 0;
        return all.UpdateDrawing(drawing, 1, keep);
    }
    static void Commit() { model::store::Db(1).Journal().Commit(); }

    // Of the open drawing
    struct Text_s {
        std::string text;
        geometry::Extrema_c box;  // on the sheet
    };
    std::vector<Text_s> Texts(int type = 0, int world = 0) {
        std::vector<Text_s> texts;
        // Without a world, the objects of the whole drawing are taken.
        for (const int id : world ? all.GetObjectIds(type, world) : all.GetObjectIds(type)) {
            const auto object = all.GetObjectById(id);
            const auto tree = object ? all.CreatePresentation(*object) : nullptr;
            if (!tree) continue;
            drView_s view;
            // A view is placed by its own record, any other object by that of the view it lies in.
            if (!all.ReadRecord(id, view)) all.ReadRecord(all.GetIdentifierOfWorld(all.GetViewOfObject(id)), view);
            grprForEach(*tree, [&](const grprPrimitive_c& piece, const grprGraphicalPrimitiveGroup_ci*) {
                const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece);
                if (!text || text->m_Text == " ") return;
                const geometry::Extrema_c box = grprGetExtrema(piece);
                // Boxes are relative to the view: a corner at (10, 5) in a view at (100, 50) lies
                // at (110, 55) on the sheet.
                texts.push_back({text->m_Text, {box.min + view.origin, box.max + view.origin}});
            });
        }
        return texts;
    }
    using Lines_t = std::multiset<std::string>;
    Lines_t Words(int type) {
        // A multiset leaves the order out of the comparison but still counts repeated words.
        Lines_t words;
        for (const Text_s& text : Texts(type)) words.insert(text.text);
        return words;
    }
    Lines_t Chains() {  // as they are printed
        Lines_t chains;
        for (const int set : all.GetObjectIds(GR_O_DIM_SET)) {
            // One line for each set, its members' texts joined by spaces, such as "100 200". A set
            // without texts still counts, as an empty line.
            std::string line;
            for (const int id : all.GetMembers(set))
                if (const auto tree = all.CreatePresentation(*all.GetObjectById(id)))  // of equal neighbours only the first has one
                    grprForEach(*tree, [&](const grprPrimitive_c& piece, auto*) {
                        if (const auto* text = dynamic_cast<const grprTextPrimitive_ci*>(&piece))
                            line += (line.empty() ? "" : " ") + text->m_Text;
                    });
            chains.insert(line);
        }
        return chains;
    }
    // DRAWING_PICTURES names a folder that gets the sheet, to look at.
    void ExpectLegible(const std::string& name) {
        // The inner brackets are needed: they make a string first, whereas adding '/' to the bare
        // pointer would only move it.
        if (const char* pictures = std::getenv("DRAWING_PICTURES")) all.WritePresentationData(pictures + ('/' + name) + ".dpm");
        drExtents_s sheet;
        ASSERT_TRUE(all.GetDrawingExtents(sheet));
        const std::vector<Text_s> texts = Texts();
        for (size_t i = 0; i < texts.size(); ++i) {
            const geometry::Extrema_c& a = texts[i].box;
            EXPECT_TRUE(a.min.x > -0.01 && a.min.y > -0.01 && a.max.x < sheet.width + 0.01 && a.max.y < sheet.height + 0.01)
                << texts[i].text << " leaves the sheet";
            // Takes the smaller side, so that a box that is flat in one direction fails too.
            EXPECT_GT(std::min(a.max.x - a.min.x, a.max.y - a.min.y), 0.5) << texts[i].text << " has no size";
            // Compares each pair once, and no text with itself.
            for (size_t k = 0; k < i; ++k) {
                const geometry::Extrema_c& b = texts[k].box;
                // Boxes cover each other only if they overlap both ways: x from 0 to 10 and 9 to
                // 20 share 1, but y from 0 to 3 and 3 to 6 share nothing, so these two merely
                // touch.
                EXPECT_FALSE(std::min(a.max.x, b.max.x) - std::max(a.min.x, b.min.x) > 0.01 &&
                             std::min(a.max.y, b.max.y) - std::max(a.min.y, b.min.y) > 0.01)
                    << name << ": " << texts[i].text << " covers " << texts[k].text;
            }
        }
    }

    // Identifiers for the tests, 0 until MakeReferenceBeam has run.
    int beam = 0, endPlate = 0, stiffener = 0, opening = 0, webHoles = 0;
};
