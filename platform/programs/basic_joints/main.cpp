// The application of the components that ship. The system starts it.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <optional>
#include <string>

#include "geometry/vector_math.h"
#include "meeting.h"

using namespace component;

namespace {

// Registers the handlers through which the system orders a joint or asks for the about texts, then
// waits in Application_c::Run. A joint handler reads its arguments into an Order_s in the order
// they were sent and passes it to run, which finds the make function by number and builds through
// a Workshop_c. A joint that can't be made arrives as a thrown Refused_s, which run turns into a
// welded substitute or a message. All handlers share one Commands_c, so run sets its view anew for
// each order. They return 1 when done, 0 when nothing was made.
constexpr int numbersOfDeveloper = 10'000'000;
constexpr struct {
    int number;  // as in basic_joints.inp; a detail's is 1000 higher
    void (*make)(Workshop_c&);
} components[] = {{11, MakeBraceGussets}, {33, MakeSplice},    {42, MakeSplice},      {101, MakeEndPlates},
                  {141, MakeWhatFits},    {144, MakeWhatFits}, {146, MakeTubeJoints}, {1101, MakeBasePlate}};
constexpr const char* about[] = {"Basic joints", "1.0", "2026", "Vorsk"};  // name, version, date, copyright

// A refusal here counts as 0, nothing lacking, so that run, which calls this while handling
// another refusal, still gets to tell the first reason.
double lackingOfHead(Workshop_c& shop) {
    try {
        return LackingOfHead(shop);
    } catch (const Refused_s&) {  // its parts have no sections
        return 0;
    }
}

bool mayBeTread(void (*make)(Workshop_c&)) { return make == MakeEndPlates || make == MakeWhatFits || make == MakeTubeJoints; }

// Who orders other plates for many connections at once doesn't mean to lose the treads among them, nor the clips of a ladder.
bool weldInsteadOfPlate(Workshop_c& shop) {
    // Treads come first and bring a warning, since they replace the plate that was ordered; clips
    // are welded without one. Both ways of failing end in TakeBack and false, so the caller can go
    // on to explain the refusal.
    try {
        if (WeldTreads(shop, true)) {
            shop.system.Warn("no_room_for_end_plate");
            return true;
        }
        if (WeldClips(shop)) return true;
        shop.TakeBack();
        return false;
    } catch (const Refused_s&) {
        shop.TakeBack();
        return false;
    }
}

// Such a knee brace covers more of the beam than its bolts find room on, whatever plate it gets. In degrees; empty: it is steep enough
std::string tooFlatFor(Workshop_c& shop) {
    constexpr double least = 30;
    const component::qz_joint_t& joint = shop.order.joint;
    const std::vector<Vector_c> axis = shop.system.CenterLine(joint.Get(joint.main)),
                                line = shop.system.CenterLine(joint.Get(joint.secondaries[0]));
    if (joint.Get(joint.count) < 1 || axis.size() != 2 || line.size() != 2) return {};
    const Vector_c x = geometry::Normalised(axis[1] - axis[0]), way = geometry::Normalised(line[1] - line[0]);
    // The length of the cross product is the sine, so the result lies between 0 and 90 whichever
    // way the lines run: 150 degrees gives 30. Rounding can lift the length just above 1, where
    // asin would give NaN, hence the min.
    const double angle = std::asin(std::min(geometry::Length(geometry::Cross(x, way)), 1.0)) * 180 / M_PI;
    if (angle < 1 || angle >= least) return {};  // or they go on in one line
    std::array<char, 16> text{};
    // Rounded down, because 29.97 would otherwise be told as 30.0, which is the limit itself and
    // not below it.
    std::snprintf(text.data(), text.size(), "%.1f", std::floor(angle * 10) / 10);
    return text.data();
}

// Its top or bottom ends there, but its axis passes below or above: a deep channel whose top is flush with a small tube
bool isTooDeepFor(Workshop_c& shop) {
    constexpr double within = 3, near = 50;
    const component::qz_joint_t& joint = shop.order.joint;
    const int member = joint.Get(joint.secondaries[0]);
    const std::vector<Vector_c> line = shop.system.CenterLine(member);
    if (joint.Get(joint.count) != 1 || line.size() != 2) return false;
    const Section_s section = shop.SectionOf(member);
    if (section.height <= shop.SectionOf(joint.Get(joint.main)).height) return false;  // it lies too high or too low
    // Tries both edges, drawn in a little from the outside: a section 200 high is probed at 97 and
    // -97 from its axis. From each end the search runs along the member for half its length, so
    // the two searches meet in the middle.
    for (const double aside : {section.height / 2 - within, within - section.height / 2})
        for (const auto& [end, other] : {std::pair(line[0], line[1]), {line[1], line[0]}}) {
            const Vector_c edge = end + section.up * aside;
            const auto met = FirstPiercing(shop, edge, geometry::Normalised(other - end), geometry::Distance(end, other) / 2);
            if (met && geometry::Distance(*met, edge) < near + section.width) return true;
        }
    return false;
}

int run(Commands_c& system, int number, Order_s& order) {
    // The remainder drops whatever stands above the last seven digits: 20'000'141 finds 141. An
    // unknown number returns 0 before the shared system is changed.
    const auto* component = std::ranges::find(components, number % numbersOfDeveloper, [](const auto& one) { return one.number; });
    if (component == std::end(components)) return 0;
    system.SeeInMirror(system.Attribute(order.joint.Get(qz_joint_t::id), "__mirror_image").value_or(0) > 0);
    order.point = system.Seen(order.point);
    // The system outlives the order, so these two are set to empty values before the workshop is
    // built on it.
    system.SeeStraight({});
    system.SeeAsOne({});
    Workshop_c shop(system, order);
    if (shop.Ordered("__other_material") > 0) {
        system.Tell("not_of_steel");
        return 0;
    }
    try {
        if (component->make != MakeSplice) shop.StraightenMain();
        if (component->make != MakeSplice) shop.ContinueMain();
        const bool isWeb = component->make != MakeSplice && shop.Ordered("__truss") > 0 && shop.HasNewValues(AngleWebs);
        if (component->make != MakeSplice && shop.Ordered("__lapped") > 0) {
            for (int i = 0; i < order.joint.Get(qz_joint_t::count); ++i) shop.WeldAround(order.joint.Get(order.joint.secondaries[i]), true);
            if (shop.Ordered("__on_edges") > 0) system.Warn("touches_with_edges");
            return 1;
        }
        if (component->make == MakeTubeJoints && WeldInHole(shop)) return 1;
        // Held until the try block is left, through whatever is made below. On a refusal it is
        // destroyed before the handler starts, so TakeBack and the substitutes run without it.
        std::optional<WholeMembers_c> whole;
        if (component->make != MakeSplice && component->make != MakeBasePlate) whole.emplace(shop);
        // The first attempt that returns true ends the chain, and the ordered component is made
        // when none does. Treads, angles and stays are tried just for the components that
        // mayBeTread names.
        if (!WeldAtLegs(shop) && !WeldOnStem(shop) &&
            !(mayBeTread(component->make) && (WeldTreads(shop) || WeldAngles(shop) || MakeStays(shop))))
            isWeb ? MakeTubeJoints(shop) : component->make(shop);
        if (const double tooHigh = shop.Ordered("__too_high"); tooHigh != 0)  // the column has been given another height alone
            system.Warn(tooHigh > 0 ? "head_too_high" : "head_too_low", shop.ToldToClear(std::abs(tooHigh)));
        return 1;
    } catch (const Refused_s& refused) {
        shop.TakeBack();
        if (mayBeTread(component->make) && weldInsteadOfPlate(shop)) return 1;
        const bool isForBolts = std::string_view(refused.reason) == "bolts_miss_part";
        const bool lacksMore = isForBolts || refused.reason == std::string_view("part_ends_at_gusset");  // than for the member alone
        // The column's own lack counts when the head is too low and the reason is one of the two
        // above, or when the head fits but the bolts miss. With ofHead 12 and columnLacks 20,
        // bolts_miss_part tells 20 and another reason 12. A negative ofHead, too high, stays as it
        // is. The sign is opposite to that of __too_high.
        const double ofHead = lackingOfHead(shop),
                     lacking = (ofHead > 0 && lacksMore) || (ofHead == 0 && isForBolts) ? std::max(ofHead, shop.columnLacks) : ofHead;
        if (lacking != 0)
            system.Tell(lacking > 0 ? "head_too_low" : "head_too_high", shop.ToldToClear(std::abs(lacking)));
        else if (const std::string degrees = isForBolts ? tooFlatFor(shop) : ""; !degrees.empty())
            system.Tell("meets_too_flat", degrees);
        else if (refused.reason == std::string_view("part_points_past") && isTooDeepFor(shop))
            system.Tell("too_deep_for_it");
        else
            refused.value.empty() ? system.Tell(refused.reason) : system.Tell(refused.reason, refused.value);
        return 0;
    }
}

// Each Next moves on to the following argument, so these three reads must keep their order. Of an
// array of screw groups the first is used.
void readParameters(Arguments_c& arguments, Order_s& order, bool hasTenGroups) {
    order.parameters = arguments.Next<qz_joint_parameters_t>(Value);
    order.screws = hasTenGroups ? arguments.Next<qz_screw_groups_t>(Array)[0] : arguments.Next<qz_screw_parameters_t>(Value);
    order.welds = arguments.Next<qz_weld_parameters_t>(Value);
}

int runStandard(Commands_c& system, Arguments_c& arguments) {
    Order_s order;
    order.joint = arguments.Next<qz_joint_t>(Reference);
    const int number = arguments.Int();
    // Read and dropped, as is the up direction below, to reach the arguments behind it.
    arguments.Int();  // the run mode: there is one bolt group in any case
    readParameters(arguments, order, true);
    arguments.Next<Vector_c>(Reference);  // the up direction: the plates follow their members
    order.point = arguments.Next<Vector_c>(Reference);
    return run(system, number, order);
}

int runForOther(Commands_c& system, Arguments_c& arguments, bool isDetail) {
    Order_s order;
    order.point = arguments.Point();  // the origin of the caller's frame; its two other points follow
    arguments.Point();
    arguments.Point();
    order.joint = arguments.Next<qz_joint_t>(Reference);
    const int base = arguments.Next<qz_number_pair_t>(Value).base;
    readParameters(arguments, order, !isDetail);
    // A detail may come with or without the 1000: 101 and 1101 both lead to the base plate, while
    // 101 from a joint leads to the end plates.
    return run(system, isDetail && base < 1000 ? base + 1000 : base, order);
}

// The sizes follow the order of about, one for each text buffer. With capacities, an integer
// stands after each buffer and has to be read past.
int tellAbout(Arguments_c& arguments, std::array<size_t, 4> sizes, bool withCapacities) {
    for (size_t i = 0; i < sizes.size(); ++i) {
        PutText(arguments.Text(sizes[i]), about[i]);
        if (withCapacities) arguments.Int();
    }
    return 1;
}

}  // namespace

int main(int count, char** words) {
    if (count == 2 && std::string_view(words[1]) == "--version") {
        std::printf("%s %s\n", about[0], about[1]);
        return 0;
    }
    if (count != 1) {
        std::fputs("This program takes no arguments: Vorsk Girdex starts it.\n", stderr);
        return 2;
    }

    Application_c application(words[0]);
    // The handlers hold this by reference, so it must live until Run returns.
    Commands_c system(application);
    application.On("jcmd_run_standard_joint", [&](Arguments_c& arguments) { return runStandard(system, arguments); });
    application.On("scmd_joint_in_other_application", [&](Arguments_c& arguments) { return runForOther(system, arguments, false); });
    application.On("scmd_detail_in_other_application", [&](Arguments_c& arguments) { return runForOther(system, arguments, true); });
    application.On("mcmdDeveloperAboutInfo", [](Arguments_c& arguments) { return tellAbout(arguments, {128, 64, 32, 128}, true); });
    application.On("mcmd_developer_about_info", [](Arguments_c& arguments) { return tellAbout(arguments, {50, 20, 20, 50}, false); });
    application.On("mcmd_inquire_object_info", [&](Arguments_c&) {
        system.AddInfoText(std::string("Computed by ") + about[0] + " " + about[1] + ". The strength is not checked.");
        return 1;
    });
    return application.Run();
}
