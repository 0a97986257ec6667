/*
 * Runs joints and macros with a played application in place of a real one and checks what reaches
 * it. The master turns a connection into raw records, calls the application by function name and
 * hands back its result, so the handlers here either copy the records for inspection or return a
 * number found in them. Values are read by byte offset, which pins the layout that applications
 * rely on. Other tests cover how component numbers are sorted into kinds, how position texts are
 * made and what happens when a component is refused.
 */
#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/inp/applications.h"
#include "components/master/component_numbers.h"
#include "components/master/joint_input.h"
#include "components/master/joint_master.h"
#include "components/master/macro_master.h"
#include "components/played_application.h"
#include "corpa/records/component.h"
#include "dialogs/frame/about_dialog.h"
#include "geometry/current_system.h"
#include "support/system.h"

using namespace component;

namespace {

// Holds copies of the arguments, in the order of the call, so that they can be examined after the
// application has returned.
struct Sent_s {
    qz_joint_t joint;
    int number = 0, mode = 0;
    qz_joint_parameters_t parameters;
    qz_screw_groups_t screws;
    qz_weld_parameters_t welds;
    Vector_c up, point;
};

Sent_s sentFor(db_joint_c_tag connection) {
    Sent_s sent;
    const PlayedApplication played("basic_joints", "jcmd_run_standard_joint", [&](Application_c& application, Arguments_c& in) {
        // Braces evaluate their items from left to right, so each Next takes the argument that
        // belongs to the member in its place. In plain function call parentheses that order would
        // not be guaranteed.
        sent = {in.Next<qz_joint_t>(Reference),
                in.Int(),
                in.Int(),
                in.Next<qz_joint_parameters_t>(Value),
                in.Next<qz_screw_groups_t>(Array),
                in.Next<qz_weld_parameters_t>(Value),
                in.Next<Vector_c>(Reference),
                in.Next<Vector_c>(Reference)};
        // The application moves the work plane while it runs, as a real one may, so that the check
        // after the call can tell whether the user's plane was restored.
        Vector_c origin{5, 5, 5}, x{5, 9, 5}, y{5, 5, 9};
        int failed = 0;
        application.Call("ucmd_ebene", AsReference(origin), AsReference(x), AsReference(y), AsReference(failed));
        return 5;
    });
    EXPECT_EQ(jts_execute_joint(connection), 5);
    EXPECT_EQ(geometry::ToGlobal({1, 2, 3}), (Vector_c{1, 2, 3})) << "the work plane is the user's again";
    return sent;
}

int column(const char* profile, const char* material) {
    db_part_s part;
    part.profile = profile;
    part.material = material;
    return models().CreateBeam(part, {0, 0, 0}, {0, 0, 3000});
}

}  // namespace

TEST(Master, SendsTheValuesAtTheirPlaces) {
    System system;
    system.NewModel();
    db_joint_c_tag connection;
    connection.joint_no = 101;
    connection.main = 20;
    connection.secondaries = {21, 22};
    const std::pair<const char*, AttributeBlock_c::Value_t> values[] = {
        {"tpl11", 12.5},     {"partname15", "RIB"}, {"nw", 4},       {"lwd", "80"},  {"lbd10", "60 0.1 70"},       {"rw101", 9.0},
        {"diameter2", 16.0}, {"w3_type", 10},       {"w3_ftype", 2}, {"w4_type", 3}, {"w10_effective_throa", 4.0}, {"prefix_pos2", "P"}};
    for (const auto& [name, value] : values) ASSERT_TRUE(connection.attributes.Set(name, value)) << name;
    // This size serves the screws without a diameter of their own: the first group gets 24, while
    // the second keeps the 16 set above.
    optOptions_c::Get().SetString("QZ_BOLT_SIZE", "24");

    const Sent_s sent = sentFor(connection);
    EXPECT_EQ(std::tuple(sent.number, sent.mode, sent.joint.Get(Int_t{12}), sent.joint.Get(Int_t{48})), std::tuple(101, 1, 22, 2));
    EXPECT_EQ(sent.joint.Get(Text_t{68, 6}) + " " + sent.joint.Get(Text_t{282, 20}) + " " + sent.joint.Get(Text_t{302, 20}),
              "JOINT P\\1001 P\\2001");
    EXPECT_EQ(sent.parameters.Get(Double_t{472}), 12.5);
    EXPECT_EQ(sent.parameters.Get(Double_t{480}), UnsetDouble) << "a gap between fields";
    EXPECT_EQ(sent.parameters.Get(Text_t{2962, 22}), "RIB");
    const auto four = [](const auto& record, size_t at) { return record.Get(Field_s<std::array<double, 4>>{at}); };
    // Four screws have three gaps, so the single distance of 80 is repeated three times and the
    // fourth place stays unset.
    EXPECT_EQ(four(sent.screws[0], 136), (std::array{80.0, 80.0, 80.0, UnsetDouble}));
    // The 0.1 in the text arrives as an unset distance, and the last value, 70, is repeated to the
    // end.
    EXPECT_EQ(four(sent.screws[9], 944), (std::array{60.0, UnsetDouble, 70.0, 70.0}));
    EXPECT_EQ(sent.screws[9].Get(Double_t{1752}), 9);
    EXPECT_EQ(std::pair(sent.screws[0].Get(Double_t{48}), sent.screws[1].Get(Double_t{48})), std::pair(24.0, 16.0));
    // The fifth number joins both values of w3, 2 * 100 + 10 = 210; w4 has no ftype and keeps its
    // plain 3.
    EXPECT_EQ(sent.welds.Get(Field_s<std::array<int, 6>>{0}), (std::array{101, 10, UnsetInteger, UnsetInteger, 210, 3}));
    EXPECT_EQ(sent.welds.Get(Double_t{1600}), 4);

    connection.joint_no = 1101;
    // A detail may be placed at a point instead of a second part. Its coordinates then travel in
    // the last argument and its id in the record, but it does not count as a secondary.
    connection.secondaries = {models().StorePoint({1, 2, 3})};
    const Sent_s detail = sentFor(connection);
    EXPECT_EQ(std::tuple(detail.point, detail.joint.Get(Int_t{8}), detail.joint.Get(Int_t{48})),
              std::tuple(Vector_c{1, 2, 3}, connection.secondaries[0], 0));
}

TEST(Master, PositionsAndKinds) {
    System system;
    system.NewModel();
    optOptions_c::Get().SetString("QZ_STARTNO_PART_WELD_PRIM", "A\\50");
    // A prefix alone replaces only the letters and keeps the 50 of the option. Position 6 starts
    // at 3001. The last text is cut to 19 characters, 16 + 1 + 2, which with its end fits the 20
    // bytes that the joint record has for it.
    const std::tuple<const char*, int, int, const char*> positions[] = {
        {"", UnsetInteger, 1, "A\\50"}, {"B", UnsetInteger, 1, "B\\50"},   {"", 7, 1, "7"},
        {"", UnsetInteger, 6, ""},      {"X", UnsetInteger, 6, "X\\3001"}, {"ABCDEFGHIJKLMNOP", 12345, 2, "ABCDEFGHIJKLMNOP\\12"}};
    for (const auto& [prefix, start, position, text] : positions) EXPECT_EQ(jntmFillJointPosition(prefix, start, position), text);

    // Kind 2 counts from 1000, so 9,999,999 becomes 9,998,999. In 150,001,028 the 1000 is taken
    // off as well, after the group, which leaves 28.
    for (const auto& [number, kind, within] :
         {std::tuple(-1, 5, -1), {999, 1, 999}, {1000, 2, 0}, {9'999'999, 2, 9'998'999}, {30'000'075, 3, 75}, {150'001'028, 4, 28}})
        EXPECT_EQ(std::pair(jntmGetComponentKind(number), jntmGetComponentNumberInKind(number)), std::pair(kind, within)) << number;
}

TEST(Master, PrecastComponentsRefuseSteel) {
    System system;
    system.NewModel();
    db_joint_c_tag connection;
    connection.joint_no = 150'001'028;
    connection.points = {{0, 0, 0}};
    connection.main = column("400*400", "C30/37");
    EXPECT_EQ(jts_execute_joint(connection), 0) << "allowed, but nobody computes it";
    connection.main = column("HEA240", "S235JR");
    // The answer is given beforehand because the message comes up inside the call that follows.
    system.Answer("precast", 1);
    EXPECT_EQ(jts_execute_joint(connection), -2);
}

TEST(Master, MacrosGoToTheirApplicationByTheirOwnNumber) {
    System system;
    system.NewModel();
    const PlayedApplication played("basic_joints", "mcmd_run_macro",
                                   [](Application_c&, Arguments_c& in) { return in.Next<qz_macro_t>(Reference).Get(Int_t{16}); });
    db_macro_c_tag macro;
    macro.joint_no = 1'000'009;
    EXPECT_EQ(jts_execute_macro(macro), 9);
    macro.joint_no = 1'000'004;
    EXPECT_NE(jts_execute_macro(macro), 4) << "an exchange format";

    const TemporaryFolder own;
    // The 5 gives this application the numbers from 50,000,000, which is how the master finds it
    // for the macros below.
    writeFile(own / "application.inp", "\"towers\" 5\n\"towers.inp\"\n");
    ASSERT_TRUE(appl_read_application_file(own.path()));
    const PlayedApplication towers("towers", "mcmd_run_macro",
                                   [](Application_c&, Arguments_c& in) { return in.Next<qz_macro_t>(Reference).Get(Int_t{16}); });
    for (const int described : {50'000'021, 51'000'021}) {  // as a macro of the user, and as one of the system
        macro.joint_no = described;
        // Only the 1,000,000 that marks a macro of the system is taken off, so both numbers reach
        // the application as the same one, with its group still in it.
        EXPECT_EQ(jts_execute_macro(macro), 50'000'021);
    }
}

TEST(Master, TheDeveloperIsAskedInTheOlderFormToo) {
    System system;
    const PlayedApplication played("basic_joints", "mcmd_developer_about_info", [](Application_c&, Arguments_c& in) {
        // The whole buffer is filled without an end mark. The title must still stop at 49
        // characters, the last byte being kept for the end.
        std::ranges::fill(in.Text(50), 'n');
        PutText(in.Text(20), "2.5");
        return 1;
    });
    diaShowDeveloperAbout("0");
    EXPECT_EQ(diaGetFrameTitle("dia_developer_about_dialog"), std::string(49, 'n'));
}
