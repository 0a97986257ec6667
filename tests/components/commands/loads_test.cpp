// Area loads and wind groups as component applications ask for them: records of fixed places.

#include <cstring>

#include "analysis/loads/load_groups.h"
#include "command_model.h"
#include "components/rpc/command.h"
#include "corpa/records/load.h"

// The list is expanded with a macro that receives each name, here to declare the functions, so
// another command needs only one more entry.
#define LOAD_COMMANDS(COMMAND) \
    COMMAND(ucmdCreateAreaLoad) COMMAND(ucmdModifyAreaLoad) COMMAND(ucmdSelectAreaLoad) COMMAND(ucmdGetWindLoadGroupInDir)
#define DECLARE(name) std::optional<int> rpc_command_##name(rpc::Arguments_t);
LOAD_COMMANDS(DECLARE)

namespace {

class LoadCommands : public CommandModel {
protected:
    // Values are copied as bytes because a place in the record has neither a type nor a guaranteed
    // alignment.
    template <class T>
    void Put(size_t offset, const T& value) {
        std::memcpy(&record[offset], &value, sizeof value);
    }
    // The command works on the record itself, so its results are found there afterwards. An empty
    // answer throws and fails the test.
    int Run(std::optional<int> (*command)(rpc::Arguments_t)) {
        const std::span<std::byte> arguments[] = {record};
        return command({arguments, 1}).value();
    }
    // The direction travels as an argument of its own, and the answer is written to group.
    int Wind(int direction) {
        std::array<std::byte, 4> first;
        std::memcpy(first.data(), &direction, 4);
        const std::span<std::byte> arguments[] = {first, group};
        return rpc_command_ucmdGetWindLoadGroupInDir({arguments, 2}).value();
    }
    template <class T>
    static T Get(std::span<const std::byte> from, size_t offset) {
        T value;
        std::memcpy(&value, &from[offset], sizeof value);
        return value;
    }
    // The record lives for the whole test: what one call puts or writes is still there for the
    // next.
    std::array<std::byte, 3176> record{};
    std::array<std::byte, 48> group{};
};

}  // namespace

TEST_F(LoadCommands, MakeAWindLoadInItsGroup) {
    EXPECT_EQ(Wind(0), 0);
    EXPECT_EQ(Wind(7), 0);
    ASSERT_EQ(Wind(4), 1);
    const int id = Get<int>(group, 0);
    // The name is cut after 20 characters.
    EXPECT_STREQ(reinterpret_cast<const char*>(&group[4]), "Wind load in -x dire");
    EXPECT_EQ(Get<int>(group, 28), 1013);
    EXPECT_EQ(Get<int>(group, 32), 4);
    ASSERT_EQ(Wind(4), 1);
    EXPECT_EQ(Get<int>(group, 0), id) << "found again";
    const int never = Get<int>(group, 40);  // together with other wind of this number
    EXPECT_GT(never, 0);
    for (const auto& [direction, number] : {std::pair(2, never), {3, 0}}) {
        ASSERT_EQ(Wind(direction), 1);
        EXPECT_EQ(Get<int>(group, 40), number) << direction;
    }

    const double corners[][3] = {{0, 0, 0}, {0, 6000, 0}, {0, 6000, 3000}};
    Put(8, corners);
    // The points begin at 8 and take 24 bytes each, and the load group stands at 2408, so 100
    // points fit.
    Put(4, 101);
    EXPECT_EQ(Run(rpc_command_ucmdCreateAreaLoad), 0) << "more points than fit";
    Put(4, 3);
    EXPECT_EQ(Run(rpc_command_ucmdCreateAreaLoad), 0) << "without a load group";
    Put(2408, id);
    Put(2932, 1001);
    // The model keeps N/mm², so -500 is divided by a million and becomes -0.0005.
    for (int corner = 0; corner < 4; ++corner) Put(2944 + 24 * corner, -500.0);  // N/m² along x
    ASSERT_EQ(Run(rpc_command_ucmdCreateAreaLoad), 1);
    const int load = Get<int>(record, 0);
    db_load_s made;
    ASSERT_TRUE(models().ReadObjectRecord(load, DB_AREA_LOAD, made));
    EXPECT_EQ(made.loadGroup, id);
    EXPECT_EQ(made.points.size(), 3);
    for (const Vector_c& pressure : made.magnitudes) EXPECT_NEAR(pressure.x, -0.0005, 1e-12);

    // The id that the creation wrote at the start of the record tells which load to change.
    Put(2944, -1000.0);
    EXPECT_EQ(Run(rpc_command_ucmdModifyAreaLoad), 1);
    ASSERT_TRUE(models().ReadObjectRecord(load, DB_AREA_LOAD, made));
    EXPECT_NEAR(made.magnitudes[0].x, -0.001, 1e-12);
    const auto sent = record;
    EXPECT_EQ(Run(rpc_command_ucmdSelectAreaLoad), 1);
    // Nothing in the record may differ after reading the load back, so what is written and what is
    // read use the same places and units.
    EXPECT_EQ(sent, record);
    Put(0, 999999);
    EXPECT_EQ(Run(rpc_command_ucmdSelectAreaLoad), 0);
}
