/*
 * Follows components that a user has made himself, custom parts and connections, from their
 * definition through placing, mirroring, editing and exploding. Tests define one from parts in the
 * model, choose it by name, run it elsewhere and compare the geometry or the number of its parts.
 * The fixture gives a new model and afterwards clears the editor, the begun input and the chosen
 * name. The last test compares property values and needs no model.
 */
#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "corpa/model/formulas.h"
#include "corpa/objects/modify.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "corpa/store/store.h"
#include "dialogs/object/component_dialog_file.h"
#include "dialogs/object/current_user_joint.h"
#include "fenestra/frames.h"
#include "fenestra/menus.h"
#include "fundora/log.h"
#include "geometry/vector_math.h"
#include "model/components/component_commands.h"
#include "model/components/component_editor.h"
#include "model/components/component_input.h"
#include "model/components/macro_commands.h"
#include "model/components/macro_input.h"
#include "model/components/property_values.h"
#include "model/components/selected_parts.h"
#include "support/model_support.h"
#include "support/system.h"
#include "view/selection/selection_table.h"
#include "view/table/view_table.h"
#include "voluma/query_interface.h"

namespace {

// Children also holds what is no part, such as surface treatments, so this is taken out before
// parts are counted.
Ids_t partsIn(int component) {
    Ids_t parts = model::store::Db().Children(component);
    std::erase_if(parts, [](int id) { return models().dbGetObjectType(id) != DB_PART; });
    return parts;
}

int defineBracket() {  // a custom part of one beam, with an instance
    const int instance = models().DefineCustomPart("Bracket", "", {addBeam(0)}, {{0, 0, 0}}, true);
    EXPECT_GT(instance, 0);
    models().CommitChanges();
    return instance;
}

class Components : public testing::Test {
protected:
    Components() { system.NewModel(); }
    // This body runs before the member system is destroyed, so the editor closes while its model
    // is still there. The begun input and the chosen name would otherwise pass on to the next
    // test.
    ~Components() override {
        jointCloseCustomComponentEditor();
        macroInputDefDrop();
        dia_set_current_user_joint_name("");
    }
    System system;
};

}  // namespace

TEST_F(Components, AMacroOfTheUserIsChosenAndPlaced) {
    defineBracket();
    EXPECT_EQ(jointSelectUserComponent("Console"), 0);
    EXPECT_EQ(jointSelectUserComponent("Bracket"), 1);
    EXPECT_TRUE(jointIsUserMacro());
    EXPECT_EQ(jointGetUserComponentType(), 4);
    EXPECT_EQ(jointGetPolygonInputKind(), 3);
    ASSERT_TRUE(macroInputDefFromComponentClass(-1));
    std::vector<int> types;
    // 1 asks for a further input, and 0 says that the input is complete.
    EXPECT_EQ(macroInputDefNext(types), 1);
    EXPECT_EQ(macroInputDefNext(types), 0) << "one point is enough";

    const int placed = macroRunUserMacroWithPoints({{0, 9000, 0}});
    ASSERT_GT(placed, 0);
    ASSERT_EQ(partsIn(placed).size(), 1u);
    geometry::Extrema_c box;
    EXPECT_TRUE(models().GetSolidExtrema(partsIn(placed)[0], box));
    // The middle of the box is compared, so the width of the profile does not matter.
    EXPECT_NEAR((box.min.y + box.max.y) / 2, 9000, 1);

    std::vector<model::Segment_s> edges;
    Vector_c min, max;
    EXPECT_TRUE(macroGetCustomPartEdges("Bracket", edges));
    EXPECT_GE(edges.size(), 12u);
    EXPECT_TRUE(macroGetCustomPartExtrema("Bracket", min, max));
    EXPECT_NEAR(max.x - min.x, 6000, 1);
    EXPECT_FALSE(macroGetCustomPartEdges("Console", edges));

    EXPECT_EQ(jointExplodeComponents({placed}), 1);
    models().CommitChanges();
    EXPECT_EQ(models().dbGetObjectType(placed), 0);
    // The beam of the first bracket and the one set free make two.
    EXPECT_EQ(beams(), 2) << "its parts stay";
}

TEST_F(Components, AConnectionOfTheUserJoinsOtherParts) {
    const auto column = [](double x) {
        db_part_s part;
        part.profile = "HEA300";
        return models().CreateBeam(part, {x, 0, 0}, {x, 0, 4000});
    };
    const auto beam = [](double x) {
        db_part_s part;
        part.profile = "HEA200";
        return models().CreateBeam(part, {x, 0, 2000}, {x + 5000, 0, 2000});
    };
    const int main = column(0), secondary = beam(0);
    db_part_s plate;
    plate.profile = "PL10*200";
    const int clip = models().CreateBeam(plate, {150, 0, 1900}, {150, 0, 2100});
    // DefineComponent is not handed the plate; it takes the members from the selection, so the
    // plate is selected first and released afterwards.
    selt_select_object(SELT_ADD, clip, 0, SEL_PART);
    db_joint_c_tag definition;
    definition.name = "Clip";
    ASSERT_GT(models().DefineComponent(definition, main, {secondary}, {}), 0);
    models().CommitChanges();
    selt_unselect_all();

    ASSERT_EQ(jointSelectUserComponent("clip"), 1);
    EXPECT_STREQ(dia_get_current_user_joint_name(), "Clip") << "as it was defined";
    EXPECT_TRUE(jointIsUserConnection());
    EXPECT_EQ(jointGetComponentInputType(), 1) << "picking its only secondary part is enough";
    // Both members are new and stand 20000 away from the first pair, so the one part in the result
    // must be a new plate.
    const int made = jointCreateComponent(column(20000), {beam(20000)}, {});
    ASSERT_GT(made, 0);
    EXPECT_EQ(partsIn(made).size(), 1u) << "the plate";
    EXPECT_EQ(jointCreateComponentFromDialog(column(40000), {}, {}), 0);
}

// Each case builds a component, mirrors it about three lines and compares the corners of its
// solids with the computed image. The comparison is repeated after both have got new offsets and
// after the definition has been edited, because running a component builds it anew and the
// mirroring must outlast that.
TEST_F(Components, ThoseOfTheUserAreMirroredAndTurnedWithTheirMembers) {
    const auto member = [](const char* profile, const Vector_c& a, const Vector_c& b) {
        db_part_s part;
        part.profile = profile;
        return models().CreateBeam(part, a, b);
    };
    // Comparing corners needs neither the names nor the order of the parts. A child for which no
    // solid is created is passed over.
    const auto corners = [](int component) {
        std::vector<Vector_c> all;
        for (const int id : model::store::Db().Children(component))  // parts and their treatments
            if (const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id))
                all.insert(all.end(), solid->vertices.begin(), solid->vertices.end());
        return all;
    };
    // The component comes first, so position 0 of what Mirror or RotateCopy returns is its image.
    // Where there is no joint record the component is returned alone.
    const auto withInputs = [](int component) {
        Ids_t all{component};
        if (const auto* joint = model::store::Db().Get<db_joint_c_tag>(component)) {
            all.push_back(joint->main);
            all.insert(all.end(), joint->secondaries.begin(), joint->secondaries.end());
        }
        return all;
    };
    enum Kind_e { JOINT, DETAIL, CUSTOM_PART };
    const struct {
        const char* name;
        Vector_c end;  // of the main part, which begins at 0, 0, 0
        Kind_e kind;
        Vector_c corner;  // where the members are
    } cases[] = {{"Joint", {0, 0, 4000}, JOINT, {150, 0, 2000}},
                 {"Foot", {0, 0, 4000}, DETAIL, {0, 0, 0}},
                 {"Lug", {6000, 0, 0}, DETAIL, {2000, 0, 0}},
                 {"Sloping", {5000, 1000, 2000}, DETAIL, {2500, 500, 1000}},
                 {"Post", {}, CUSTOM_PART, {2000, 0, 0}}};
    for (const auto& [name, end, kind, at] : cases) {
        const int main = kind == CUSTOM_PART ? 0 : member("HEA300", {}, end),
                  beam = kind == JOINT ? member("UPN200", {0, 0, 2000}, {5000, 0, 2000}) : 0;
        // An angle with unequal legs that lies askew has no symmetry, so an image that was merely
        // turned would not fit.
        const int angle = member("L100*50*8", at + Vector_c{0, 150, 0}, at + Vector_c{100, 180, 0}),
                  lug = member("PL10*100", at + Vector_c{20, 60, 30}, at + Vector_c{220, 60, 30});
        // Moves the second end from 220, 60, 30 to 20, 60, 230, counted from at, so the plate that
        // lay along x becomes a post 200 high.
        ASSERT_TRUE(models().MoveSubObject(lug, 2, 0, {-200, 0, 200})) << "a post that was raised by its end";
        db_surface_s paint;
        paint.thickness = 5;
        paint.face = "s1";
        db_surface_s other = paint;
        ASSERT_TRUE(models().CreateSurface(paint, angle, {}) && models().CreateSurface(other, lug, {}));
        const Ids_t members{angle, lug, paint.id, other.id};
        for (const int id : members) selt_select_object(SELT_ADD, id, 0, SEL_PART);
        db_joint_c_tag definition;
        definition.name = name;
        // A custom part is handed its members and its point. A joint gets a secondary part and a
        // detail a point instead, and both find their members in the selection.
        const int first = kind == CUSTOM_PART ? models().DefineCustomPart(name, "", members, {at}, true)
                          : kind == JOINT     ? models().DefineComponent(definition, main, {beam}, {})
                                              : models().DefineComponent(definition, main, {}, {at});
        ASSERT_GT(first, 0) << name;
        selt_unselect_all();
        models().CommitChanges();
        if (kind == CUSTOM_PART) model::store::Db().SetAttribute(first, "OnPlane", 1);  // left of its point
        ASSERT_TRUE(models().RunComponent(first));
        const double x = 9000, y = -7000;
        // acos(0) is a quarter turn, so the mirror line runs first along x, then askew, then along
        // y.
        for (const double radians : {0.0, 0.3, std::acos(0)}) {
            const auto expectImage = [&, c = std::cos(radians), s = std::sin(radians)](
                                         const std::vector<Vector_c>& have, const std::vector<Vector_c>& wanted, const char* when) {
                // Without corners the loop would check nothing and pass, so an empty list is a
                // failure. Equal counts rule out corners left over.
                ASSERT_FALSE(wanted.empty());
                ASSERT_EQ(have.size(), wanted.size()) << name << ' ' << radians << ' ' << when;
                for (const Vector_c& p : wanted) {
                    // off is twice the distance of p from the line through x, y. For radians 0 the
                    // origin gives 2 * 7000 = 14000 and lands at 0, -14000; for a quarter turn off
                    // is 18000 and it lands at 18000, 0.
                    const double off = 2 * ((p.y - y) * c - (p.x - x) * s);
                    const Vector_c mirrored{p.x + off * s, p.y - off * c, p.z};
                    EXPECT_TRUE(std::ranges::any_of(have, [&](const Vector_c& q) { return geometry::Distance(q, mirrored) < 0.1; }))
                        << name << ' ' << radians << ' ' << when << ": " << mirrored.x << ' ' << mirrored.y << ' ' << mirrored.z;
                }
            };
            const auto mirror = [&](int component, model::MirrorMode_e mode) {
                const int image = models().Mirror(withInputs(component), mode, x, y, radians).at(0);
                models().CommitChanges();
                return image;
            };
            const int copy = mirror(first, model::MIRROR_COPY);
            expectImage(corners(copy), corners(first), "copied");
            // Mirroring twice gives the start again, so image and original can swap roles here.
            expectImage(corners(copy), corners(mirror(copy, model::MIRROR_COPY)), "a copy of the copy");
            for (const int id : {first, copy}) {  // counts for details
                ASSERT_TRUE(models().ApplyAttributes(id, {{"horizontal_offset", {}, 1, 40.0}, {"vertical_offset", {}, 1, 10.0}}));
                ASSERT_TRUE(models().RunComponent(id));
            }
            expectImage(corners(copy), corners(first), "moved on the section");

            const std::vector<Vector_c> before = corners(first);
            // It is run after the move so that the corners come from the definition and not just
            // from moved solids. The second mirroring brings it back to where the copy is its
            // image.
            mirror(first, model::MIRROR_MOVE);
            ASSERT_TRUE(models().RunComponent(first));
            expectImage(corners(first), before, "moved");
            mirror(first, model::MIRROR_MOVE);
            ASSERT_TRUE(models().RunComponent(first));

            ASSERT_EQ(cmdOpenCustomComponentEditor(name), 1);
            const int edited = jointGetEditedCustomComponentId();
            std::string fault;
            // The post is moved and its offset tied to a formula, and after saving both instances
            // must still be images of each other. The moves add up, as each angle edits what the
            // one before has saved.
            for (const int part : partsIn(edited))
                if (model::store::Db().Get<db_part_s>(part)->profile == "PL10*100") {
                    models().MoveObjects({part}, {5, 10, 15});
                    ASSERT_TRUE(model::SetFormula(edited, part, "proPOSITION_ON_PLANE_OFFSET", "25", fault)) << fault;
                }
            ASSERT_EQ(jointSaveAndCloseCustomComponentEditor(name, 0), 1);
            expectImage(corners(copy), corners(first), "defined anew");
        }
        // A quarter turn about y takes x, y, z to z, y, -x: the top of an upright column at 0, 0,
        // 4000 goes to 4000, 0, 0.
        const int lying = models().RotateCopy(withInputs(first), {}, {0, 1, 0}, std::acos(0)).at(0);
        ASSERT_TRUE(models().RunComponent(lying));
        for (const Vector_c& p : corners(first))
            EXPECT_TRUE(std::ranges::any_of(corners(lying),
                                            [&](const Vector_c& q) {
                                                return geometry::Distance(q, {p.z, p.y, -p.x}) < 0.1;
                                            }))
                << name << ", laid down";
        if (kind != JOINT) continue;
        const std::vector<Vector_c> before = corners(first);
        // This is half a turn of the connection alone. It must be refused and leave the corners
        // where they were, since its place follows from the parts it joins.
        EXPECT_FALSE(models().RotateMove({first}, {}, {0, 0, 1}, 2 * std::acos(0)));
        for (const Vector_c& p : before)
            EXPECT_TRUE(std::ranges::any_of(corners(first), [&](const Vector_c& q) { return geometry::Distance(q, p) < 0.1; }))
                << "without its parts it stays between them";
    }
}

TEST_F(Components, ShopWeldsOfAConnectionJoinTheAssembliesOfItsParts) {
    const auto member = [](const char* profile, const Vector_c& a, const Vector_c& b) {
        db_part_s part;
        part.profile = profile;
        return models().CreateBeam(part, a, b);
    };
    const auto column = [&](double x) { return member("HEA300", {x, 0, 0}, {x, 0, 4000}); };
    const auto beam = [&](double x) { return member("HEA200", {x, 0, 2000}, {x + 5000, 0, 2000}); };
    // connectAssemblies makes this a weld that brings both parts into one assembly.
    const auto weld = [](int main, int secondary) {
        db_weld_s seam;
        seam.connectAssemblies = 1;
        EXPECT_TRUE(models().CreateWeld(seam, main, secondary));
        return seam.id;
    };
    const auto define = [](const char* name, int main, int secondary, const Ids_t& members) {
        for (const int id : members) selt_select_object(SELT_ADD, id, 0, SEL_PART);
        db_joint_c_tag definition;
        definition.name = name;
        EXPECT_GT(models().DefineComponent(definition, main, {secondary}, {}), 0);
        models().CommitChanges();
        selt_unselect_all();
    };
    const auto connect = [](const char* name, int main, int secondary) {
        EXPECT_EQ(jointSelectUserComponent(name), 1);
        const int made = jointCreateComponent(main, {secondary}, {});
        EXPECT_GT(made, 0);
        models().CommitChanges();
        return made;
    };
    const auto assemblyOf = [](int part) { return models().GetAssemblyOf(part); };

    int main = column(0), secondary = beam(0);
    // This connection consists of nothing but a weld, whereas Plate brings a part of its own that
    // is welded to both members.
    define("Seam", main, secondary, {weld(main, secondary)});
    main = column(10000);
    secondary = beam(10000);
    const int plate = member("PL10*200", {10150, 0, 1900}, {10150, 0, 2100});
    define("Plate", main, secondary, {plate, weld(secondary, plate), weld(main, plate)});

    main = column(20000);
    secondary = beam(20000);
    // own is read before the connection is made. Afterwards the beam must have joined the column's
    // assembly and not the other way round, and running the connection again must not change that.
    const int own = assemblyOf(main), seam = connect("Seam", main, secondary);
    EXPECT_EQ(std::pair(assemblyOf(main), assemblyOf(secondary)), std::pair(own, own));
    EXPECT_TRUE(models().RunComponent(seam));
    EXPECT_EQ(std::pair(assemblyOf(main), assemblyOf(secondary)), std::pair(own, own));

    for (const char* name : {"Seam", "Plate"}) {  // to a rib of another column, which keeps its mark and drawing
        const double x = *name == 'S' ? 30000 : 40000;
        // The rib is welded to other before the connection is made, so main meets an assembly that
        // exists already.
        const int other = column(x + 5000), rib = member("PL10*200", {x + 4800, 0, 2000}, {x + 4850, 0, 2000});
        weld(other, rib);
        main = column(x);
        const int before = assemblyOf(other);
        connect(name, main, rib);
        EXPECT_EQ(assemblyOf(other), before) << name;
        EXPECT_EQ(assemblyOf(rib), before) << name;
        // With Seam the main column moves into the assembly of other; with Plate it stays out of
        // it.
        EXPECT_EQ(assemblyOf(main) == before, *name == 'S') << "a new plate joins no two that were there";
    }
}

TEST_F(Components, TheEditorBringsAllInstancesUpToDate) {
    const int first = defineBracket();
    ASSERT_EQ(jointSelectUserComponent("Bracket"), 1);
    const int other = macroRunUserMacroWithPoints({{0, 9000, 0}});
    models().CommitChanges();
    const int version = models().GetVersion(models().FindDefinition("Bracket"));

    EXPECT_EQ(cmdOpenCustomComponentEditor("Console"), 0);
    EXPECT_FALSE(jointIsCustomComponentEditorOpen());
    ASSERT_EQ(cmdOpenCustomComponentEditor("Bracket"), 1);
    const int edited = jointGetEditedCustomComponentId();
    EXPECT_EQ(cmdOpenCustomComponentEditor("Bracket"), 1) << "its views come back";
    EXPECT_EQ(jointGetEditedCustomComponentId(), edited) << "one at a time";
    // While the editor is open the save command is off and the edited instance is the edit
    // context, into which new parts go.
    EXPECT_FALSE(dam_isactionenabled("acmd_save_model"));
    EXPECT_EQ(models().GetEditContext(), edited);
    EXPECT_EQ(macroRunUserMacroWithPoints({{0, 0, 0}}), 0) << "it can't contain itself";
    EXPECT_NE(std::string(daf_getstatusbartext("main_frame", "status_text_1")), "");

    // Added in the edit context, this beam becomes part of the component, so both instances go
    // from one part to two.
    addBeam(500);
    ASSERT_EQ(jointSaveAndCloseCustomComponentEditor("Bracket", 0), 1);
    EXPECT_FALSE(jointIsCustomComponentEditorOpen());
    EXPECT_EQ(models().GetEditContext(), 0);
    EXPECT_EQ(models().dbGetObjectType(edited), 0) << "it was made for the editor";
    EXPECT_EQ(models().GetVersion(models().FindDefinition("Bracket")), version + 1);
    for (const int instance : {first, other}) EXPECT_EQ(partsIn(instance).size(), 2u);
    geometry::Extrema_c box;
    ASSERT_TRUE(models().GetSolidExtrema(partsIn(other)[0], box));
    EXPECT_NEAR((box.min.y + box.max.y) / 2, 9000, 1) << "and stands where it stood";
    EXPECT_NEAR((box.min.z + box.max.z) / 2, 0, 1);
    Vector_c min, max;
    EXPECT_TRUE(macroGetCustomPartExtrema("Bracket", min, max));
    EXPECT_NEAR(max.z, 150, 6) << "however high the editor had put it";
}

TEST_F(Components, TheEditorEndsWithItsModel) {
    defineBracket();
    ASSERT_EQ(cmdOpenCustomComponentEditor("Bracket"), 1);
    // The model is closed with the editor still open. The editor must go too and leave nothing to
    // the next model, neither its edit context nor the block on saving.
    system.CloseModel();
    EXPECT_FALSE(jointIsCustomComponentEditorOpen());
    system.NewModel("next");
    EXPECT_EQ(models().GetEditContext(), 0);
    EXPECT_TRUE(dam_isactionenabled("acmd_save_model"));
    defineBracket();
    EXPECT_EQ(cmdOpenCustomComponentEditor("Bracket"), 1);
}

TEST_F(Components, AModelThatIsSavedDuringTheEditHasNoEditedCopy) {
    defineBracket();
    // Counted before the editor opens, because the edited copy adds parts to the store and none of
    // them may be in the model that is read back.
    const int count = beams();
    // Tells whether the model may become a template and whether it may be shared; both are off
    // during the edit.
    const auto mayLeaveModel = [] {
        return std::pair(dam_isactionenabled("SaveAsModelTemplate"), dam_isactionenabled("StartModelSharing"));
    };
    EXPECT_EQ(mayLeaveModel(), std::pair(1, 1));
    ASSERT_EQ(cmdOpenCustomComponentEditor("Bracket"), 1);
    EXPECT_EQ(mayLeaveModel(), std::pair(0, 0));
    EXPECT_GT(model::store::Db().Count(DB_PART), size_t(count));
    EXPECT_TRUE(system.SaveModel());  // as a numbering does by itself
    system.CloseModel();

    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(beams(), count);
    EXPECT_FALSE(models().HasUnsavedChanges());
    EXPECT_EQ(mayLeaveModel(), std::pair(1, 1));
    // The first letter is left out to find Editor as well as editor.
    for (const int view : applGetOpenViewIds()) EXPECT_EQ(applGetViewName(view).find("ditor"), std::string::npos);
}

TEST_F(Components, ADialogGoesBackWithItsComponent) {
    defineBracket();
    const std::string dialog = componentDialogFilePath("Bracket");
    // The model is saved with this text in the dialog file. The editor then replaces the file, but
    // the model is closed without another save, so opening it must bring the text back.
    writeFile(dialog, "as saved");
    EXPECT_TRUE(system.SaveModel());
    ASSERT_EQ(cmdOpenCustomComponentEditor("Bracket"), 1);
    ASSERT_EQ(jointSaveAndCloseCustomComponentEditor("Bracket", 1), 1);
    EXPECT_NE(readFile(dialog), "as saved");
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    EXPECT_EQ(readFile(dialog), "as saved");
}

TEST_F(Components, CommandsKnowNumbersAndNames) {
    const int asserts = mainGetAssertCount();
    system.Answer("acro", 1);
    // S is no number, which raises the count of asserts; 12 is one, so that it is unknown gives 0
    // and no assert.
    EXPECT_EQ(macroRunCommand("S"), 0);
    EXPECT_EQ(mainGetAssertCount(), asserts + 1);
    system.Answer("acro", 1);
    EXPECT_EQ(macroRunCommand("12"), 0) << "there is no such component";
    EXPECT_EQ(mainGetAssertCount(), asserts + 1);
    EXPECT_EQ(macroRunPluginOrMacro(macroInputClear(), nullptr, nullptr), 0) << "nothing was begun";
}

TEST_F(Components, SomePartsAreLeftToTheirComponents) {
    optOptions_c& options = optOptions_c::Get();
    const Ids_t made = partsIn(defineBracket());
    const int beam = addBeam(2000);
    db_part_s plate;
    plate.profile = "PL10*200";
    plate.name = "STIFFENER";
    const int stiffener = models().CreateBeam(plate, {0, 3000, 0}, {500, 3000, 0});
    const Ids_t all{made[0], beam, stiffener};
    // At first parts of components may be connected and plates may not; the two options set next
    // turn both around.
    EXPECT_EQ(jointConnectableParts(all), (Ids_t{made[0], beam}));
    options.SetBool("QZ_CONNECT_MACRO_PARTS_IN_AUTOCONNECTION", false);
    options.SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", true);
    EXPECT_EQ(jointConnectableParts(all), (Ids_t{beam, stiffener}));
    // The star stands for any rest of the name, so STIFFENER is left out although plates are now
    // allowed.
    options.SetString("QZ_OMITTED_PART_NAME_IN_AUTOCONNECTION", "STIFF*");
    EXPECT_EQ(jointConnectableParts(all), Ids_t{beam});
    // The options outlive this test and are put back by hand. The checks above are EXPECT, so a
    // failure there does not skip this.
    options.SetString("QZ_OMITTED_PART_NAME_IN_AUTOCONNECTION", "");
    options.SetBool("QZ_CONNECT_MACRO_PARTS_IN_AUTOCONNECTION", true);
    options.SetBool("QZ_CONNECT_PLATE_PROFILES_IN_AUTOCONNECTION", false);
}

TEST(PropertyValues, AreComparedByWhatTheySay) {
    // Fills one field through set and leaves the others at their defaults, with kind telling which
    // field counts.
    const auto value = [](int kind, const auto& set) {
        PropertyValue_s made;
        made.kind = kind;
        set(made);
        return made;
    };
    const auto number = [&](int kind, double is) { return value(kind, [=](PropertyValue_s& v) { v.number = is; }); };
    const auto whole = [&](int is) { return value(0, [=](PropertyValue_s& v) { v.integer = is; }); };
    const auto text = [&](const char* is) { return value(2, [=](PropertyValue_s& v) { v.text = is; }); };
    const auto point = [&](double x) { return value(4, [=](PropertyValue_s& v) { v.point.x = x; }); };
    // Numbers that are 1e-7 apart agree and those 0.1 apart do not; for points 0.009 is near
    // enough and 0.02 is not. Texts differ by capitals but agree with a number that they spell.
    // Kinds 1 and 3 differ even when both hold 2, whereas a whole 12 equals the number 12.
    const struct {
        PropertyValue_s a, b;
        bool areEqual;
    } rows[] = {{whole(3), whole(3), true},     {number(1, 2), number(1, 2 + 1e-7), true}, {number(3, 2), number(3, 2.1), false},
                {text("a"), text("A"), false},  {text("2.5"), number(1, 2.5), true},       {number(1, 2.5), text("2.4"), false},
                {text("12"), whole(12), true},  {whole(12), number(1, 12), true},          {point(0), point(0.009), true},
                {point(0), point(0.02), false}, {number(1, 2), number(3, 2), false},       {whole(0), point(0), false}};
    for (const auto& [a, b, areEqual] : rows) {
        EXPECT_EQ(PropertyValuesAreEqual(a, b), areEqual) << a.kind << " " << b.kind << " " << b.number;
        EXPECT_EQ(PropertyValuesAreEqual(b, a), areEqual) << a.kind << " " << b.kind << " " << b.number;
    }
}
