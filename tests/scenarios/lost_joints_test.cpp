// Whatever a command does to parts that others are bolted to: what holds nothing any more after it is told.

#include <string>

#include "corpa/objects/changes.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "scenarios/connected_steel.h"

using model::store::Db;

namespace {

class LostJoints : public ConnectedSteel {
protected:
    static std::string Told(const std::string& script) {
        static std::string told;
        told.clear();
        std::istringstream lines(script);
        for (std::string line; std::getline(lines, line);) vgRunScriptLine(line.c_str(), [](const char* text) { told += text; });
        return told;
    }
    static std::string Last(int type) { return std::to_string(models().db_last_object_id(type)); }
    static int Warnings() {
        int count = 0;
        for (const int id : Db().Ids(DB_JOINT)) count += models().GetJointStatus(id) != 0;
        return count;
    }
};

}  // namespace

TEST_F(LostJoints, AConnectionWarnsWhileItsBoltsStandInAnOpening) {
    Beams("GIRDER", "IPE330", "0,0,3000 4000,0,3000");
    const int girder = models().db_last_object_id(DB_PART);
    Beams("JOIST", "IPE240", "2000,0,3000 2000,4000,3000");
    Connect();
    ASSERT_EQ(Warnings(), 0);
    LieInTheMiddle();
    Beams("CUTTER", "D200", "2100,-300,2835 2100,60,2835");
    const int cutter = models().db_last_object_id(DB_PART);
    const int cut = models().CutPartWithPart(girder, cutter);
    ASSERT_TRUE(cut && models().CommitChanges());
    EXPECT_EQ(Warnings(), 1);
    ASSERT_TRUE(models().DeleteObject(cut) && models().CommitChanges());
    EXPECT_EQ(Warnings(), 0);
}
