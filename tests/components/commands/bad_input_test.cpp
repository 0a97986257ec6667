// Every command, with arguments that no application should send. It shows most under the sanitizers.

#include <limits>
#include <random>
#include <set>

#include "command_model.h"
#include "components/commands/bolt_commands.h"
#include "components/commands/component_creation.h"
#include "components/commands/coordinate_systems.h"
#include "components/commands/plate_commands.h"
#include "components/commands/rebar_commands.h"
#include "components/commands/ucmd_welding.h"
#include "components/rpc/dispatch.h"
#include "view/drawers/colour_by.h"
#include "view/libio/highlight.h"

using namespace component;

namespace {

// Makes up arguments for the commands from lists of odd values, real object ids and records that
// are known to work. Fill chooses by the code of an argument, Offer keeps the good records, and
// OfferBars creates reinforcement to get both ids and records. The draws come from one generator,
// so their order matters: an extra draw anywhere changes the arguments that follow.
class BadArguments : public CommandModel {
protected:
    template <class T>
    T OneOf(const std::vector<T>& values) {
        // The list must not be empty, as a remainder by 0 is undefined. So objects has to be
        // filled before the first Fill.
        return values[random() % values.size()];
    }
    // Goes through the bytes in steps of one T and overwrites about one place in rarity. With 1
    // that is every place, since any number % 1 is 0; with 60 most of a record survives. A rest
    // too short for a T stays as it is. memcpy is used because the bytes need not be aligned for
    // T.
    template <class T>
    void Sprinkle(std::span<std::byte> bytes, const std::vector<T>& values, size_t rarity) {
        for (size_t at = 0; at + sizeof(T) <= bytes.size(); at += sizeof(T))
            if (const T value = OneOf(values); random() % rarity == 0) std::memcpy(&bytes[at], &value, sizeof value);
    }

    void Fill(std::string_view code, std::span<std::byte> bytes) {
        if (code == "i" || code == "&i") return Sprinkle(bytes, random() % 2 ? objects : integers, 1);
        if (code.ends_with("d") || code.ends_with("p")) return Sprinkle(bytes, random() % 2 ? lengths : doubles, 1);
        // In three of four cases a record of the same size is copied in and then damaged in a few
        // places. The size is the only key, so the record may be meant for another command.
        if (const auto sound = soundRecords.find(bytes.size()); sound != soundRecords.end() && random() % 4) {  // to get past the door
            std::ranges::copy(sound->second, bytes.begin());
            return random() % 2 ? Sprinkle(bytes, doubles, 60) : Sprinkle(bytes, integers, 60);
        }
        // Doing nothing leaves the zeros with which the item was made. Filling it with A gives a
        // text without a closing null.
        switch (random() % 7) {
            case 0: return;
            case 1: return void(std::ranges::fill(bytes, std::byte('A')));
            case 2: return Sprinkle(bytes, doubles, 1);
            case 3: return Sprinkle(bytes, lengths, 1);
            case 4: return Sprinkle(bytes, integers, 1);
            case 5: return Sprinkle(bytes, objects, 1);
            default: PutText({reinterpret_cast<char*>(bytes.data()), bytes.size()}, OneOf(texts));
        }
    }
    template <class R>
    void Offer(const R& record) {
        const auto bytes = std::as_bytes(std::span(record.bytes));
        // A later record of the same size replaces the earlier one.
        soundRecords[bytes.size()].assign(bytes.begin(), bytes.end());
    }
    template <class R>
    void OfferBars(int (*create)(R&)) {
        R record;
        // The first object becomes the father of the bars, so objects must already begin with a
        // part.
        record.Set(R::father, objects.front());
        record.Set(R::common.size, "10");
        record.Set(R::common.grade, "B500B");
        // Some record types have one polygon and others a list of them. The choice is made while
        // compiling, and the branch that does not fit R is dropped.
        const ListField_s<Vector_c> shape = [] {
            if constexpr (requires { R::polygon; })
                return R::polygon;
            else
                return R::polygons[0];
        }();
        // Three corners, of which the first keeps the value that a new record has.
        record.Set(shape.count, 3);
        record.Set(shape.items[1], {500, 0, 0});
        record.Set(shape.items[2], {500, 300, 0});
        if constexpr (requires { R::polygons; }) {
            record.Set(R::polygons.count, 1);
            record.Set(R::end, {0, 0, 1000});
        }
        if constexpr (requires { R::spacingType; }) record.Set(R::spacingType, 2);
        objects.push_back(create(record));
        EXPECT_NE(objects.back(), 0);
        // Offered after the creation, which gets the record by reference and may write to it.
        Offer(record);
    }

    // Never seeded, so it starts alike in each run, and a failure can be met again.
    std::minstd_rand random;
    std::vector<int> objects;
    std::map<size_t, std::vector<std::byte>> soundRecords;  // by size
    const std::vector<int> integers = {0, 1, 2, 3, 4, 7, -1, 100, 101, 300, 99999, UnsetInteger, std::numeric_limits<int>::max()};
    // The 0 stands twice among the lengths, so it comes up in one of three draws.
    const std::vector<double> lengths = {0, 0, 1, 100, 500, -1000}, doubles = {0, 1, NAN, INFINITY, 1e300, -9e10, 1e-300, UnsetDouble};
    const std::vector<std::string> texts = {"%s%s%n", "HEA300", "PL10*", "7990", "../x", "\xff\xc3"};
};

}  // namespace

TEST_F(BadArguments, NeitherCrashNorSpoilTheModel) {
    const int beam = Beam("IPE300", {}, {1000, 0, 0});
    std::vector<Vector_c> corners = {{0, 0, 0}, {500, 0, 0}, {0, 500, 0}};
    const int plate = ucmd_create_contour_plate(Part("PL10"), 3, corners);
    const int bolts = ucmd_create_bolt(Bolts({{100, 50, 0}}), Joining({beam, plate}), {}, {1000, 0, 0});
    objects = {beam,
               plate,
               bolts,
               ucmd_create_welding({}, Joining({beam, plate})),
               ucmdCreateSurfacing(plate, Part("PL2"), 3, corners),
               models().GetAssemblyOf(beam),
               ucmd_create_point({}, 1),
               Beam("400*400", {}, {0, 0, 3000}, "C30/37")};
    // An id of 0 would mean that a creation failed, and the commands would then be tried on less
    // than intended.
    ASSERT_EQ(std::ranges::count(objects, 0), 0);
    OfferBars<ucmdSingleRebar_t>(ucmdRebar_ci::CreateSingleRebar);
    OfferBars<ucmdRebarGroup_t>(ucmdRebar_ci::CreateRebarGroup);
    OfferBars<ucmdRebarMesh_t>(ucmdRebar_ci::CreateRebarMesh);
    OfferBars<ucmdStrandGroup_t>(ucmdRebar_ci::CreateStrandGroup);
    models().CommitChanges();

    ucmd_part_record_t part = Bolts({{100, 50, 0}});
    part.Set(part.profile, "PL10*100");
    qz_screw_t screw;
    ucmd_select_screw(bolts, screw);
    qz_part_t read;
    read.Set(read.id, beam);
    read.Set(read.profile, "HEA300");
    Offer(part);
    Offer(screw);
    Offer(read);
    Offer(Joining({beam, plate}));
    Offer(ucmd_weld_record_t());

    // These start programs or write catalogs.
    const std::set<std::string_view> spared = {"ucmd_set_application", "ucmd_joint_in_other_application",
                                               "ucmd_detail_in_other_application", "ucmd_save_profile_database", "ucmd_insert_crossec"};
    const unsigned solidMode = models().GetSolidMode();
    for (const RpcCommand_s& command : RpcCommandTable()) {
        if (spared.contains(command.name)) continue;
        SCOPED_TRACE(command.name);
        // Without arguments one round would be like the next, so a single one is enough.
        for (int round = 0; round < (command.arguments.empty() ? 1 : 60); ++round) {
            std::vector<std::vector<std::byte>> items;
            // The number of items made so far is the index of the next argument, and an empty code
            // ends the list. A new item is filled with zeros.
            for (std::string_view code; !(code = rpc::ArgumentCode(command.arguments, items.size())).empty();)
                Fill(code, items.emplace_back(rpc::ItemOfCode(code).size));
            int savepoint = models().CreateSavepoint();
            // The spans point into items, which must therefore be complete before they are made
            // and stay until the command returns.
            command.function(std::vector<std::span<std::byte>>(items.begin(), items.end()));
            // The command may have changed the database, the solid mode or the work plane. They
            // are set back before the check, which would otherwise measure under other conditions,
            // and before the next round.
            models().SetCurrentDatabase(1);
            models().SetSolidMode(solidMode);
            geometry::SetCurrent({});
            for (const int id : model::store::Db().Ids()) {
                geometry::Extrema_c box;
                // Objects without extents pass. For the others one NaN or infinite coordinate is
                // enough to make the distance not finite, which shows that a bad number got into
                // the model.
                ASSERT_TRUE(!models().GetExtrema(id, 3, box) || std::isfinite(geometry::Distance(box.min, box.max)))
                    << models().GetIdentificationText(id);
            }
            // Takes back what the round did to the model, so that the ids in objects stay good for
            // the next one.
            models().RollbackToSavepoint(savepoint);
            models().DeleteSavepoint(savepoint);
        }
    }
    // Switches that the commands may have left at odd values get fixed ones before the model is
    // saved.
    models().SetInnerContoursExcluded(false);
    models().SetImaginarySwitch(0);
    models().SetKeepStatus(0);
    ucmd_set_update_part_callback_status(1);
    ucmdCreateMacro(0);  // the second forgets what was collected
    drSetColorByClass();
    io_redraw_highlighted();
    // The last check: after all the rounds the model can still be written.
    EXPECT_TRUE(system.SaveModel());
}
