/*
 * Defines components from parts in the model, picks them as the current one by name, places them
 * with ail_create_user_joint and checks where their parts come to lie. The definition has to be
 * committed and selected before the command starts. The selected name outlives a single command,
 * so the fixture resets it when a test ends.
 */
#include "corpa/records/component.h"
#include "commands/model/model_view.h"
#include "corpa/records/types.h"
#include "dialogs/object/current_user_joint.h"
#include "fenestra/frames.h"
#include "geometry/vector_math.h"
#include "model/components/component_commands.h"
#include "model/components/component_input.h"
#include "view/selection/selection_table.h"

namespace {

class ComponentCommands : public ModelView {
protected:
    // GoogleTest builds a new fixture for each test, so this runs after each of them and keeps a
    // chosen component from reaching the next.
    ~ComponentCommands() override {
        macroInputDefDrop();
        dia_set_current_user_joint_name("");
    }
};

}  // namespace

TEST_F(ComponentCommands, CustomPartsArePlacedByPicks) {
    Do("ail_create_part_by_two_points", "beam", "0,0 1000,0");
    ASSERT_GT(library().DefineCustomPart("Bracket", "", all(DB_PART), {{0, 0, 0}}, true), 0);
    library().CommitChanges();
    ASSERT_TRUE(jointSelectUserComponent("Bracket"));
    Do("ail_create_user_joint", "", "0,5000 0,7000");
    std::vector<double> places;
    for (const int id : all(DB_PART)) places.push_back(library().GetAxisPoints(id)[0].y);
    // The beam that served for the definition stays at y = 0, and each of the two picks adds one
    // part at its own height.
    EXPECT_EQ(places, (std::vector<double>{0, 5000, 7000}));
    Do("ail_explode_joint", "", "500,5000 500,7000");
    EXPECT_EQ(all(DB_MACRO).size(), 1u);
}

TEST_F(ComponentCommands, ConnectionsTakeAMainPartAndOthers) {
    Do("ail_create_part_by_two_points", "beam", "0,0 6000,0 3000,0 3000,3000 2900,200 3100,200");
    const Ids_t parts = all(DB_PART);
    ASSERT_EQ(parts.size(), 3u);
    // The third beam is not among the arguments of DefineComponent; it gets there by being
    // selected, so the selection must stand until the component is defined.
    selt_select_object(SELT_ADD, parts[2], 0, SEL_PART);
    db_joint_c_tag definition;
    definition.name = "Clip";
    ASSERT_GT(library().DefineComponent(definition, parts[0], {parts[1]}, {}), 0);
    library().CommitChanges();
    selt_unselect_all();

    Do("ail_create_part_by_two_points", "beam", "0,10000 6000,10000 3000,10000 3000,13000");
    ASSERT_TRUE(jointSelectUserComponent("Clip"));
    struct Prompt {
        const char *callback, *key, *shown;
    };
    // The prompts depend on the component chosen above: Clip was defined with one secondary part,
    // hence "1 in total" and "1 at most".
    for (const auto& [callback, key, shown] : {
             Prompt{"acmdDisplayConditionalPrompt", "Pick_main_object", "Pick the main part"},
             Prompt{"acmdDisplayPickSecondaryPartsPrompt", "albl_Pick_secondary_part", "Pick the secondary part (1 in total)"},
             Prompt{"acmdDisplayPickSecondaryPartsPrompt", "albl_Pick_next_secondary_part",
                    "All secondary parts are picked (1 at most): end with the middle button"},
         }) {
        system.Run(callback, key, {"pos#0:0:0"});
        EXPECT_TRUE(std::string(daf_getstatusbartext("main_frame", "status_text_1")).ends_with(shown))
            << daf_getstatusbartext("main_frame", "status_text_1");
    }
    Do("ail_create_user_joint", "", "1000,10000 3000,12000 3000,12000+");
    const Ids_t connections = all(DB_JOINT);
    ASSERT_EQ(connections.size(), 2u);
    EXPECT_EQ(library().GetConnection(connections[1]).parts.size(), 2u);
    // Three beams of the definition, two new ones and one new clip make six.
    ASSERT_EQ(all(DB_PART).size(), 6u) << "with a clip of its own";
    // The first clip starts at 2900,200 beside a main part at y = 0; the second main part lies at
    // y = 10000, so its clip belongs at 2900,10200.
    EXPECT_LT(geometry::Distance(library().GetAxisPoints(all(DB_PART).back())[0], {2900, 10200, 0}), 0.01) << "where the first one has it";

    // Running the first connection again must not move its clip to the newer parts.
    ASSERT_TRUE(library().RunComponent(connections[0]));
    EXPECT_LT(geometry::Distance(library().GetAxisPoints(parts[2])[0], {2900, 200, 0}), 0.01) << "the first one stays";
}
