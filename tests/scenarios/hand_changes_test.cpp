// Plates and bolts of connections that somebody has moved by hand stay so, whatever happens to what they join.

#include <algorithm>
#include <cmath>

#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "scenarios/connected_steel.h"

using model::store::Db;

namespace {

class HandChanges : public ConnectedSteel {
protected:
    static std::string Ids(int type, const std::string& name = {}) {
        std::string ids;
        for (const int id : Db().Ids(type))
            if (name.empty() || Db().Get<db_part_s>(id)->name == name) ids += " " + std::to_string(id);
        return ids;
    }
    static void Move(const std::string& ids, const std::string& by) {
        Play("objects" + ids + "\naction MoveTranslate\npush Move dia_move_clear\nset Move " + by +
             "\npush Move dia_move_apply\npush Move dia_move_ok");
    }
    static void LowerPlates() { Move(Ids(DB_PART, "END PLATE") + Ids(DB_SCREW), "dz -100"); }
    static std::vector<int> Heights(int type, const std::string& name = {}) {  // of the lower ends of plates, and of bolts
        std::vector<int> heights;
        std::istringstream ids(Ids(type, name));
        for (int id = 0; ids >> id;) {
            geometry::Extrema_c box;
            models().GetExtrema(id, 3, box);
            heights.push_back(int(std::lround(box.min.z)));
        }
        return heights;
    }
    static void ExpectPlatesAt(int height, size_t count, const std::string& after) {
        EXPECT_EQ(Heights(DB_PART, "END PLATE"), std::vector(count, height)) << after;
        const std::vector<int> bolts = Heights(DB_SCREW);
        EXPECT_EQ(bolts.size(), count) << after;
        for (const int bolt : bolts) EXPECT_TRUE(bolt > height && bolt < height + 310) << after << ": " << bolt;
        Components();  // which warn of nothing
    }
};

}  // namespace

TEST_F(HandChanges, LoweredPlatesAndBoltsStayAtTheirBeamWhenItsPartsChange) {
    Columns("HEA400", 0, 3600, "0,0 6000,0");
    Beams("BEAM", "HEA300", "0,0,3000 6000,0,3000");
    Connect();
    LowerPlates();
    ExpectPlatesAt(2600, 2, "moved");
    const auto change = [](const std::string& ids, const std::string& value) {
        Play("objects" + ids + "\naction PartProperties\npush part_attrib get\npush part_attrib all_values\nset part_attrib " + value +
             "\npush part_attrib modify\npush part_attrib cancel");
    };
    change(Ids(DB_PART, "COLUMN"), "profile HEA450");
    ExpectPlatesAt(2600, 2, "heavier columns");
    change(Ids(DB_PART, "BEAM"), "material S275JR");
    Move(Ids(DB_PART, "BEAM"), "dz 200");
    ExpectPlatesAt(2800, 2, "a higher beam");
    Move(Ids(DB_PART, "END PLATE") + Ids(DB_SCREW), "dz -20");
    Move(Ids(DB_PART, "BEAM"), "dz -200");
    ExpectPlatesAt(2580, 2, "moved twice");
}

TEST_F(HandChanges, LoweredPlatesAndBoltsAreCopiedAsTheyAre) {
    Columns("HEA400", 0, 3600, "0,0");
    Beams("BEAM", "HEA300", "0,0,3000 6000,0,3000");
    Connect();
    Play("objects" + Ids(DB_PART, "COLUMN") + Ids(DB_PART, "BEAM") +
         "\naction CopyTranslate\npush Copy dia_copy_clear\nset Copy dy 5000\nset Copy no_of_copies 2\npush Copy dia_copy_apply");
    LowerPlates();
    Play("objects" + Ids(DB_JOINT) + "\npush Copy dia_copy_apply\npush Copy dia_copy_ok");
    ExpectPlatesAt(2600, 3, "to equal bays");
    Play(
        "action SelectAll\naction CopyMirror\nset Copy/mirror x0 8000\nset Copy/mirror angle 90\npush Copy/mirror dia_copy_mirror_apply\n"
        "push Copy/mirror dia_copy_mirror_ok");
    ExpectPlatesAt(2600, 6, "the other half");
}
