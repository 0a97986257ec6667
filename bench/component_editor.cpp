// What it costs to open and close the editor of custom components among 1,000 and 100,000 parts, and to save a component with 100 and with
// 1,000 instances; in processor time. The exit code is 1 when a target is missed.

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <functional>

#include "base/model_library.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "model/components/component_editor.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace {

// Measures how the cost of the component editor grows, in two halves with a model of their own.
// The first defines an end plate, places instances of it and times saving the component; the
// second defines a post, fills the model with beams and times opening and closing the editor. The
// definition has to come first in each half, because the editor and the instances find it by its
// name. Each pair of times goes through told, and main joins the answers into the exit code.
double milliseconds(const std::function<void()>& work) {  // the least of three
    double least = 1e9;
    for (int i = 0; i < 3; ++i) {
        const std::clock_t start = std::clock();
        work();
        least = std::min(least, double(std::clock() - start) / CLOCKS_PER_SEC * 1000);
    }
    return least;
}

int beam(const char* profile, const Vector_c& a, const Vector_c& b) {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.up = {0, 1, 0};
    return models().CreateBeam(part, a, b);
}

std::pair<int, int> columnWithBeam(double y) {
    return {beam("HEA300", {0, y, 0}, {0, y, 4000}), beam("IPE300", {0, y, 3000}, {6000, y, 3000})};
}

constexpr const char *post = "Post", *endPlate = "End plate";

void definePost() { models().DefineCustomPart(post, "", {beam("HEA300", {0, -9000, 0}, {0, -9000, 3000})}, {{0, -9000, 0}}, true); }

void defineEndPlate() {  // with a fitting, a weld and bolts
    const auto [column, other] = columnWithBeam(0);
    const int plate = beam("PL20*170", {155, 0, 2840}, {155, 0, 3160});
    // Three points with x = 165 give an upright plane across the beam. It lies 10 beyond the
    // plate's axis at 155, which is half of the 20 in the plate's profile.
    const Vector_c front[] = {{165, 0, 3000}, {165, 1000, 3000}, {165, 0, 4000}};
    models().CreateFitting(other, front);
    db_weld_s weld;
    models().CreateWeld(weld, other, plate);
    db_bolt_s bolts;
    bolts.standard = "7990";
    bolts.size = 20;
    bolts.distX = "200";
    bolts.distY = "100";
    bolts.up = {1, 0, 0};
    bolts.cutLength = 200;
    models().CreateBolts(bolts, {column, plate}, {165, 0, 2900}, {165, 0, 3100});
    selt_unselect_all();
    // Leaves the plate as the one selected object when DefineComponent is called; the column and
    // the beam are passed as arguments, the plate is not.
    selt_select_object(SELT_ADD, plate, 0, sel_get_object_select_type(plate));
    db_joint_c_tag joint;
    joint.name = endPlate;
    if (!models().DefineComponent(joint, column, {other}, {})) std::fprintf(stderr, "there is no end plate\n");
    selt_unselect_all();
}

void placeEndPlates(int count) {
    // Kept between calls, so that new columns never stand on old ones: the first 99 go from y =
    // 2000 to 198000, and the next call goes on at 200000. The one from defineEndPlate stands at
    // 0.
    static double y = 0;
    for (int i = 0; i < count; ++i) {
        const auto [column, other] = columnWithBeam(y += 2000);
        db_joint_c_tag joint;
        joint.name = endPlate;
        joint.joint_no = -1;
        joint.definition = models().FindDefinition(endPlate);
        models().InsertComponent(joint, column, {other}, {}, nullptr);
    }
    models().CommitChanges();
}

double openAndClose() {
    return milliseconds([] {
        if (!jointOpenCustomComponentEditor(post)) std::fprintf(stderr, "the editor has no views\n");
        jointCloseCustomComponentEditor();
    });
}
// Opening and closing stay outside the time, unlike in openAndClose. The three saves share one
// session of the editor, and the commit after each is counted.
double save() {
    jointOpenCustomComponentEditor(endPlate);
    const double cost = milliseconds([] {
        if (!jointSaveCustomComponent(endPlate, 0)) std::fprintf(stderr, "it was not saved\n");
        models().CommitChanges();
    });
    jointCloseCustomComponentEditor();
    return cost;
}

bool told(const char* what, double one, double other, double atMost) {
    std::fprintf(stderr, "%-40s %8.1f %8.1f %6.1f, at most %.0f\n", what, one, other, other / one, atMost);
    // The growth decides, not the time itself: from 10 ms to 120 ms is 12 and still within a limit
    // of 12.
    return other / one <= atMost;
}

}  // namespace

int main() {
    System system;
    std::fprintf(stderr, "ms\n");
    system.NewModel("instances");
    defineEndPlate();
    // With the one from defineEndPlate these make 100; the 900 below make it 1,000.
    placeEndPlates(99);
    const double few = save();
    placeEndPlates(900);
    bool isFine = told("save, 100 to 1,000 instances", few, save(), 12);

    system.NewModel("parts");
    definePost();
    const auto fill = [](size_t parts) {
        // Starts at the number of parts already stored, so the second call adds just what is
        // missing up to 100,000.
        for (size_t i = model::store::Db().Count(DB_PART); i < parts; ++i)
            beam("IPE300", {i % 300 * 7000.0, i / 300 * 1000.0, 0}, {i % 300 * 7000.0 + 6000, i / 300 * 1000.0, 0});
        models().CommitChanges();
    };
    fill(1000);
    const double small = openAndClose();
    fill(100'000);
    // &= calls told even if the first target was missed, so both lines are printed; && would skip
    // the second measurement.
    isFine &= told("open and close, 1,000 to 100,000 parts", small, openAndClose(), 2);
    return isFine ? 0 : 1;
}
