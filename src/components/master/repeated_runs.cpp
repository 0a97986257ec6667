/*
 * Builds a connection of a series by giving again the commands that were noted for its precedent.
 * During the first run Recorder_c checks the commands against the table of known ones and keeps
 * those that change something, with their arguments and work plane. For a later connection repeat
 * shifts the planes by the distance between the two places, exchanges the identifiers and calls
 * the commands directly. The noted building hangs on the precedent, which the series shares. One
 * command that isn't known, or one identifier from outside, and nothing is kept.
 */
#include "components/master/repeated_runs.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "component_client/records.h"
#include "components/master/applications.h"
#include "components/rpc/witness.h"
#include "corpa/objects/precedents.h"
#include "corpa/records/component.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

using component::ucmd_connection_t;
using model::objects::Precedent_s;
using model::objects::RunInSeries;
using model::objects::RunInSeries_s;

namespace {

// Applications that make the same wherever they get the same answers.
constexpr std::string_view steadyApplications[] = {"basic_joints"};

// Of two that are alike the same connections join their own parts, and the same attributes are theirs. Of parts around them that isn't
// known.
enum Deed_e { Asks, AsksOfOwn, Plane, Order };

// Decides what the recorder does with a command: Order is noted; Asks, AsksOfOwn and Plane are
// only checked. The entry {Order, {}, 1} of ucmd_create_bolt says that no argument is itself an
// identifier, but argument 1 is a ucmd_connection_t whose parts are. An identifier that an entry
// leaves out would be repeated with the precedent's value.
struct Known_s {
    Deed_e deed = Asks;
    std::vector<size_t> objects{};  // its arguments that are identifiers
    int connection = -1;            // the one that lists parts
};

// Whoever calls another command is run each time.
const std::map<std::string_view, Known_s> known = {
    {"ucmdGetPartCenterLine", {Asks, {0}}},
    {"ucmdGetProfileCrossSectionLocations", {Asks}},
    {"ucmdGetProfileCrossSectionPoints", {Asks}},
    {"ucmd_approx_extrema", {Asks, {0}}},
    {"ucmd_clash_checking", {Asks, {0, 1}}},
    {"ucmd_durchstosz", {Asks, {0}}},
    {"ucmd_extrema", {Asks, {0}}},
    {"ucmd_get_attribute_value", {AsksOfOwn, {1}}},
    {"ucmd_get_joined_parts", {AsksOfOwn, {0, 1, 2}}},
    {"ucmd_get_joint_material", {Asks}},
    {"ucmd_get_joint_prim_and_secs", {Asks, {0}}},
    {"ucmd_get_jointbolt_standard", {Asks}},
    {"ucmd_get_object_children", {Asks, {0}}},
    {"ucmd_get_object_value_double", {Asks, {0}}},
    {"ucmd_get_part_joints", {AsksOfOwn, {0}}},
    {"ucmd_get_plate_name", {Asks}},
    {"ucmd_get_screw_item_from_screwdb", {Asks}},
    {"ucmd_imperial_unit_used", {Asks}},
    {"ucmd_select_coordsys", {Asks, {0}}},
    {"ucmd_select_part", {Asks, {0}}},
    {"ucmd_xc_current_plane", {Asks}},

    {"ucmd_ebene", {Plane}},
    {"ucmd_xc_goto_plane", {Plane}},

    {"ucmd_chamfer_polygon_vertex", {Order, {0}}},
    {"ucmd_create_beam", {Order}},
    {"ucmd_create_bolt", {Order, {}, 1}},
    {"ucmd_create_contour_plate", {Order}},
    {"ucmd_create_fitting", {Order, {0}}},
    {"ucmd_create_line_cut", {Order, {0}}},
    {"ucmd_create_part_cut", {Order, {0, 1}}},
    {"ucmd_create_welding", {Order, {}, 1}},
    {"ucmd_delobj", {Order, {0}}},
    {"ucmd_display_message_by_text", {Order}},
    {"ucmd_display_message_with_value", {Order}},
    {"ucmd_set_current_temporary_keeped_object_status", {Order}},
    {"ucmd_set_joint_status", {Order}},
};

// Commands are told apart by these beginnings: the first kind has to answer the identifier of a
// new object, the second can explain a failed run.
constexpr std::string_view makes = "ucmd_create_", tells = "ucmd_display_message_";

// Holds the plane that was current when the command came, which is why commands that merely set
// the plane need no order of their own. The result is the identifier that later orders of the
// precedent use for the made object.
struct Order_s {
    const RpcCommand_s* command;
    const Known_s* how;
    geoTransformation_t plane;
    std::vector<std::string> arguments;  // without the zeros at their ends
    int result = 0;
};

struct Building_s : Precedent_s::Building_i {
    int result = 0;
    std::vector<Order_s> orders;
};

// Calls the function with each identifier among the arguments, and puts what it answers in its place.
template <class Map>
bool mapObjects(const Known_s& how, rpc::Arguments_t arguments, Map map) {
    // An identifier of 0, or one that the map answers with 0, ends the whole mapping with false;
    // arguments before it are already changed then.
    const auto mapAt = [&](std::span<std::byte> bytes, size_t at) {
        int id = 0;
        std::memcpy(&id, &bytes[at], sizeof id);
        const int to = map(id);
        std::memcpy(&bytes[at], &to, sizeof to);
        return to != 0;
    };
    for (const size_t i : how.objects)
        if (!mapAt(arguments[i], 0)) return false;
    if (how.connection < 0) return true;
    const std::span<std::byte> record = arguments[static_cast<size_t>(how.connection)];
    int count = 0;
    std::memcpy(&count, &record[ucmd_connection_t::count.offset], sizeof count);
    // The count comes from the application's record, so it is held between 0 and MostParts: -1
    // reads no part, and a count above MostParts reads no further than the array.
    for (size_t i = 0; i < std::min<size_t>(static_cast<size_t>(std::max(count, 0)), ucmd_connection_t::MostParts); ++i)
        if (!mapAt(record, ucmd_connection_t::parts[i].offset)) return false;
    return true;
}

// Before notes an order ahead of its command, and After puts the result into the last one noted.
// Once isKnown is false it stays so, and both leave early. The list of objects is a copy, so it
// doesn't depend on the series staying alive during the run.
class Recorder_c : public RpcWitness_c {
public:
    explicit Recorder_c(const RunInSeries_s& run) : joined(run.joined), objects(run.objects) {}

    // Null: it has done what can't be repeated. One that fails tells why at its end, or has broken off.
    std::shared_ptr<const Building_s> Take(int result) {
        const std::vector<Order_s>& orders = building->orders;
        // A run that answers 0 with a message as its last order is kept: repeating it shows the
        // message again and answers 0. Without that message a failure gives null.
        const bool isDone = result > 0 || (!orders.empty() && orders.back().command->name.starts_with(tells));
        building->result = result;
        return isKnown && isDone ? building : nullptr;
    }

private:
    void Before(const RpcCommand_s& command, rpc::Arguments_t arguments) override {
        const auto found = known.find(command.name);
        isKnown &= found != known.end();
        if (!isKnown) return;
        const Known_s& how = found->second;
        isKnown &= mapObjects(how, arguments, [&](int id) {  // which stays: the command is to be carried out
            // An identifier that isn't found gets the place behind the last. With joined 2 and
            // objects {10, 20, 30}, 30 has place 2: known to Asks, but not to AsksOfOwn, whose
            // limit is 2. Objects made earlier in the same run pass for both.
            const auto place = std::ranges::find(objects, id) - objects.begin();
            const bool isAround = place < (how.deed == AsksOfOwn ? std::ptrdiff_t(joined) : std::ssize(objects));
            isKnown &= isAround || std::ranges::count(made, id) > 0;
            return id;
        });
        if (how.deed != Order || !isKnown) return;
        Order_s& order = building->orders.emplace_back(Order_s{&command, &how, geometry::Current(), {}});
        for (const std::span<std::byte> bytes : arguments) {
            const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
            // Big records are mostly zeros at their ends. A text of nothing but zeros gives npos,
            // and npos + 1 is 0, so an empty string is kept; repeat fills the zeros in again.
            order.arguments.emplace_back(text.substr(0, text.find_last_not_of('\0') + 1));
        }
    }
    void After(const RpcCommand_s& command, int result) override {
        if (!isKnown || known.at(command.name).deed != Order) return;
        building->orders.back().result = result;
        if (!command.name.starts_with(makes)) return;
        // Without an identifier from the precedent later orders couldn't be matched to the new
        // object, so a failed creation rules out repeating.
        isKnown &= result > 0;
        made.push_back(result);
    }

    const size_t joined;
    const Ids_t objects;
    Ids_t made;
    bool isKnown = true;
    const std::shared_ptr<Building_s> building = std::make_shared<Building_s>();
};

geoTransformation_t shifted(geoTransformation_t system, const Vector_c& by) {
    system.toGlobal.t += by;
    // Local coordinates are the turned global ones plus t, so the shift has to be turned before it
    // is taken off. Without rotation, an origin at x 100 shifted by 50 changes toGlobal.t from 100
    // to 150 and toLocal.t from -100 to -150.
    system.toLocal.t = system.toLocal.t - geometry::TransformDirection(system.toLocal, by);
    return system;
}

// Empty when an identifier has no counterpart or a creation fails; what earlier orders did stays
// done. The copy is only shifted, not turned.
std::optional<int> repeat(const Building_s& building, const RunInSeries_s& run) {
    const Precedent_s& precedent = *run.precedent;
    const Vector_c by = run.place - precedent.place;
    std::map<int, int> made;
    // Looks first among the objects made in this repetition, then takes the one at the same place
    // in the list: with {10, 20} and {11, 21}, 20 becomes 21.
    const auto here = [&](int id) {
        if (const auto own = made.find(id); own != made.end()) return own->second;
        const auto place = std::ranges::find(precedent.objects, id) - precedent.objects.begin();
        return place < std::ssize(run.objects) ? run.objects[static_cast<size_t>(place)] : 0;
    };
    for (const Order_s& order : building.orders) {
        std::vector<std::vector<double>> memory;  // aligned for all that commands take
        std::vector<std::span<std::byte>> arguments;
        for (size_t i = 0; i < order.arguments.size(); ++i) {
            const size_t size = rpc::ItemOfCode(rpc::ArgumentCode(order.command->arguments, i)).size;
            // New doubles are zero, which restores the cut ends. A size of 12 takes two doubles,
            // but the span keeps 12 bytes. When the outer vector grows, the inner ones are moved
            // with their memory, so earlier spans stay valid.
            std::vector<double>& bytes = memory.emplace_back((size + sizeof(double) - 1) / sizeof(double));
            std::memcpy(bytes.data(), order.arguments[i].data(), order.arguments[i].size());
            arguments.emplace_back(reinterpret_cast<std::byte*>(bytes.data()), size);
        }
        if (!mapObjects(*order.how, arguments, here)) return {};
        geometry::SetCurrent(shifted(order.plane, by));
        const int result = order.command->function(arguments).value_or(0);
        if (!order.command->name.starts_with(makes)) continue;
        if (result <= 0) return {};
        // If the precedent's beam was 500 and this one is 730, a later order that names 500 gets
        // 730.
        made[order.result] = result;
    }
    return building.result;
}

int runs = 0;

bool isSteady(int component) {
    std::string name;
    return jntmGetApplicationName(component, name) && std::ranges::count(steadyApplications, name);
}

}  // namespace

int jntmRunAsPrecedent(const db_joint_c_tag& connection, const std::function<int()>& run) {
    RunInSeries_s* const series = RunInSeries();
    if (!series || !series->mayRepeat || !isSteady(connection.joint_no)) {
        ++runs;
        return run();
    }
    // Null also when the last run couldn't be noted; then this connection runs its application and
    // is noted in turn.
    if (const auto* building = dynamic_cast<const Building_s*>(series->precedent->building.get())) {
        if (const std::optional<int> result = repeat(*building, *series)) return *result;
        // The orders may be half done, so the application isn't run on top of them; the next call
        // with this series goes straight to run.
        series->mayRepeat = false;
        return 0;
    }
    ++runs;
    Recorder_c recorder(*series);
    const int result = run();
    // The series is asked for again because the run may have ended it, and the old pointer would
    // then be stale.
    if (RunInSeries_s* const still = RunInSeries()) still->precedent->building = recorder.Take(result);
    return result;
}

int jntmCountRuns() { return runs; }
