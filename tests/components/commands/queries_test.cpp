/*
 * Fills records, hands them to the query commands and reads the answers back, by member or by byte
 * offset. Several commands remember something between calls, such as the selection or the values
 * collected for the next custom part. The order of calls within a test therefore matters, and some
 * calls are there only to show that nothing of them is left over.
 */
#include <fstream>

#include "base/options/opt_options.h"
#include "command_model.h"
#include "components/commands/catalog_queries.h"
#include "components/commands/component_creation.h"
#include "components/commands/environment_queries.h"
#include "components/commands/geometry_queries.h"
#include "components/commands/model_changes.h"
#include "components/commands/object_lists.h"
#include "components/commands/object_queries.h"
#include "components/commands/user_messages.h"
#include "corpa/records/component.h"
#include "fundora/log.h"
#include "indexa/profile_manager.h"
#include "model/components/macro_input.h"
#include "view/selection/selection_table.h"

using namespace component;
using QueryCommands = CommandModel;

TEST_F(QueryCommands, ListInBatches) {
    Ids_t points;
    // One list holds 10,000 ids, so this number needs a second batch.
    for (int i = 0; i < 10500; ++i) points.push_back(ucmd_create_point({double(i), 0, 0}, 1));
    for (const int id : points) selt_select_object(SELT_ADD, id, 0, DB_POINT);
    qz_list_t list;
    const auto all = [&](const auto& next) {
        Ids_t ids;
        // Goes on until a call leaves the cursor where it was. Starting before at -1 lets the
        // first call happen although the cursor is 0.
        for (int cursor = 0, before = -1; std::exchange(before, cursor) != cursor;) {
            next(cursor);
            ids.insert(ids.end(), list.Items().begin(), list.Items().end());
        }
        return ids;
    };
    // This listing is begun and never finished. The next one starts with its own cursor at 0 and
    // must still deliver every point.
    int abandoned = 0;
    EXPECT_EQ(ucmdSelectObjectIds(abandoned, DB_POINT, list), 10000);
    EXPECT_EQ(all([&](int& cursor) { ucmdSelectObjectIds(cursor, DB_POINT, list); }), points);
    EXPECT_EQ(all([&](int& cursor) { ucmd_get_all_selected_objects(cursor, list); }), points);
    // The cursor counts objects already passed, so 10,500 - 10,498 = 2 are left.
    int late = 10498;
    EXPECT_EQ(ucmd_get_all_selected_objects(late, list), 2);
    EXPECT_EQ(ucmd_get_selected_objects(list), 10000);
    ucmdUnselectAllObjects();

    const int beam = Beam("IPE300", {}, {1000, 0, 0});
    // Uses up ids without making objects, so the search for the previous part has to cross a wide
    // gap.
    for (int i = 0; i < 1500; ++i) models().NextObjectId();
    const int last = Beam("IPE300", {}, {0, 1000, 0});
    EXPECT_EQ(models().db_last_object_id(DB_PART), last);
    EXPECT_EQ(models().db_previous_object_id(DB_PART, last), beam);
    EXPECT_EQ(models().db_previous_object_id(DB_PART, beam), 0);
}

TEST_F(QueryCommands, KeepAttributesByName) {
    db_joint_c_tag joint;
    // The number gives the prefix j144_ under which the attributes of this connection are stored.
    // A query may then leave the prefix out.
    joint.joint_no = 144;
    const int owner = model::store::Db().Insert(joint);
    qz_attribute_t sent, found;
    sent.Set(sent.owner, owner);
    sent.Set(sent.name, "j144_gap");
    sent.Set(sent.kind, 1);
    sent.Set(sent.number, 2.5);
    // An update needs an attribute that is already there; it does not create one.
    EXPECT_FALSE(ucmd_update_attribute(sent));
    EXPECT_NE(system.TakeLog().find("Update attribute failed: j144_gap\n"), std::string::npos);
    ASSERT_TRUE(ucmd_insert_attribute(sent));
    ASSERT_TRUE(ucmd_get_attribute_value("gap", owner, found));
    EXPECT_EQ(found.Get(found.number), 2.5);

    sent.Set(sent.kind, 2);
    sent.Set(sent.text, "wide");
    // Inserting under the same name replaces the value, even when its kind changes from number to
    // text.
    ASSERT_TRUE(ucmd_insert_attribute(sent) && ucmd_get_attribute_value("j144_gap", owner, found));
    EXPECT_EQ(found.Get(found.text), "wide");

    sent.Set(sent.owner, Beam("IPE300", {}, {1000, 0, 0}));
    ASSERT_TRUE(ucmd_insert_attribute(sent));
    // The name was stored with its prefix, and a beam has no number from which the prefix could be
    // added, so the short name finds nothing.
    EXPECT_FALSE(ucmd_get_attribute_value("gap", sent.Get(sent.owner), found)) << "the prefix of the component asked before";
    EXPECT_TRUE(ucmd_delete_attribute(sent));
    EXPECT_FALSE(ucmd_delete_attribute(sent));
}

TEST_F(QueryCommands, MakeAConnectionFromItsBlock) {
    qz_joint_attr_t block;
    // A fill that is no default value shows which bytes the initialisation writes and which it
    // leaves alone. A text gets only its first byte cleared: 560 becomes 0 while 561 keeps the x.
    block.bytes.fill('x');
    ucmd_initialize_joint_attributes(block);
    for (const size_t offset : {0, 452, 584 + 184 * 8, 2320, 2836}) EXPECT_EQ(block.Get(Int_t{offset}), UnsetInteger) << offset;
    for (const size_t offset : {456, 552, 2240, 2840, 5768}) EXPECT_EQ(block.Get(Double_t{offset}), UnsetDouble) << offset;
    for (const size_t offset : {560, 5776, 6796 + 22, 7996, 10996 + 290 * 7 + 210}) EXPECT_EQ(block.bytes[offset], 0) << offset;
    for (const size_t offset : {561, 636, 13316}) EXPECT_EQ(block.bytes[offset], 'x') << offset;
    EXPECT_EQ(block.Get(Int_t{2372 + 44}), 110);

    std::filesystem::create_directories(system / "hall/attributes");
    std::ofstream(system / "hall/attributes/thick.j999") << "joint_attributes.tpl1 25.0\n";
    // The path would lead to the very same file, but a name with a way out of the directory is
    // refused.
    EXPECT_FALSE(ucmd_get_joint_dial_attr_by_attr_name(999, "../attributes/thick", block));
    ASSERT_TRUE(ucmd_get_joint_dial_attr_by_attr_name(999, "thick", block));

    qz_joint_t joint;
    joint.Set(joint.main, Beam("HEA300", {}, {0, 0, 4000}));
    joint.Set(joint.number, 999);
    for (int phase = 2; phase <= 3; ++phase) models().CreatePhaseHandler()->Add();
    // The secondaries are made in phase 3, while the main part was made before. The connection is
    // later expected in phase 3 as well, although phase 1 is current again when it is created.
    models().SetCurrentPhase(3);
    for (size_t i = 0; i < 10; ++i) joint.Set(joint.secondaries[i], Beam("IPE300", {0, 0, 300. * i}, {3000, 0, 300. * i}));
    models().SetCurrentPhase(1);
    // Only ten secondaries are filled in, so a count of 11 is refused. A count of 3 takes the
    // first three and ignores the rest.
    joint.Set(joint.count, 11);
    EXPECT_FALSE(ucmd_create_joint(joint, block));
    joint.Set(joint.count, 3);
    const int id = ucmd_create_joint(joint, block);
    int number = 0, main = 0, count = 0;
    std::array<int, 100> secondaries;
    ASSERT_TRUE(ucmd_get_joint_prim_and_secs(id, number, main, count, secondaries));
    EXPECT_EQ(std::tuple(number, main, count, secondaries[2]), std::tuple(999, joint.Get(joint.main), 3, joint.Get(joint.secondaries[2])));
    // The value has come from the attribute file through the block into the stored connection.
    EXPECT_EQ(std::get<double>(ucmdRead<db_joint_c_tag>(id)->attributes.Get("tpl1")), 25);
    EXPECT_EQ(std::pair(models().GetPhaseOfObject(id), models().GetCurrentPhase()), std::pair(3, 1));
}

TEST_F(QueryCommands, MakeACustomPartWithCollectedValues) {
    ASSERT_TRUE(models().DefineCustomPart("stub", "", {Beam("PL100*100", {}, {300, 0, 0})}, {{}, {1000, 0, 0}}, true));
    const std::array<Vector_c, 3> points = {{{0, 2000, 0}, {0, 3000, 0}}};
    ucmdAddMacroAttributeInt("lost", 1);
    // The array holds three points, so a count of four is refused. The value collected just before
    // must go with the refused call and not reach the next custom part.
    EXPECT_FALSE(ucmdCreateUserMacro("stub", 4, points));
    std::filesystem::create_directories(system / "hall/attributes");
    std::ofstream(system / "hall/attributes/mine.p_stub") << "stub_attributes.holes 2\nstub_attributes.note \"new\"\n";
    // The file sets holes to 2 and the later call sets it to 3; the later one wins, and the note
    // from the file stays.
    ASSERT_TRUE(ucmdLoadUserMacroAttributes("stub", "mine") && ucmdAddMacroAttributeInt("holes", 3));
    // The object returned here lives until the end of this statement. What is collected meanwhile
    // is dropped with it, and the values collected before are still there afterwards.
    if (const auto run = ucmdStartCollecting()) ucmdAddMacroAttributeInt("lost", 1);  // by an application that ends there
    const int id = ucmdCreateUserMacro("stub", 2, points);

    qz_attribute_t found;
    EXPECT_FALSE(ucmd_get_attribute_value("lost", id, found));
    EXPECT_TRUE(ucmd_get_attribute_value("note", id, found) && found.Get(found.text) == "new");
    EXPECT_TRUE(ucmd_get_attribute_value("holes", id, found) && found.Get(found.number) == 3);
    qz_list_t members;
    // Running the custom part again replaces its members, so there is still one and not two.
    ASSERT_TRUE(ucmdReExecuteMacro(id) && ucmd_get_object_children(id, DB_PART, members) && members.count == 1);
    // The definition ran along x and the input points run along y, so the beam turns with them and
    // starts at 2000. It keeps its length of 300.
    EXPECT_TRUE(Fills(members.items[0], {-50, 50, 2000, 2300, -50, 50}));
    EXPECT_EQ(ucmd_get_object_father(members.items[0], DB_MACRO), id);
}

TEST_F(QueryCommands, AnswerFromTheCatalogs) {
    qz_profile_data_t data;
    ASSERT_TRUE(ucmdGetProfileData("HEA300", data));
    EXPECT_EQ(data.Get(data.values[4]), 14);

    qz_new_profiles_t profiles;
    qz_new_profiles_t::Entry_s entry;
    entry.Set(entry.name, "OWN400");
    entry.Set(entry.typeName, "I");
    entry.Set(entry.subType, 1002);
    size_t i = 0;
    // Height, width, web and flange, as the volume below confirms: two flanges of 200 x 20 and a
    // web of 400 - 2 x 20 = 360 by 10.
    for (const double size : {400, 200, 10, 20}) entry.Set(entry.dimensions[i++], size);
    profiles.Set(profiles.count, 1);
    profiles.Set(profiles.entries, entry);
    ASSERT_TRUE(ucmd_insert_profile(profiles));
    EXPECT_NEAR(models().GetMass(Beam("OWN400", {}, {1000, 0, 0})).volume, 1000 * (2 * 200 * 20 + 360 * 10), 1);
    EXPECT_FALSE(ucmd_insert_profile(profiles)) << "the name is taken";
    // The insertion above succeeds only while the name is free, so the entry is taken out again.
    ucmdProfiles()->DeleteProfile("OWN400");

    qz_screw_assembly_t assembly;
    qz_screw_item_t screw;
    ASSERT_TRUE(ucmd_get_screw_ass_by_ass_standard("7990", assembly));
    // 61 is not a stocked length, and the next longer one is given.
    ASSERT_TRUE(ucmd_get_screw_item_from_screwdb(screw, 20, assembly.Get(assembly.standards[1]).c_str(), 61));
    EXPECT_EQ(screw.Get(screw.length), 65);
    double density = 0;
    EXPECT_TRUE(ucmd_get_material_property_double("S235JR", "PROFILE_DENSITY", density) && density == 7850);

    qz_rebar_entry_t bar, again;
    ASSERT_TRUE(ucmdGetAllRebarDbData(2, bar));
    // Only the first 48 bytes are handed over to identify the bar, and the query has to fill in
    // all the others.
    std::copy_n(bar.bytes.begin(), 48, again.bytes.begin());
    EXPECT_TRUE(ucmdGetRebarDbData(again) && again.bytes == bar.bytes);
}

TEST_F(QueryCommands, FormatOneNumberAndNothingElse) {
    // A format is accepted with a single conversion of a number, and a doubled percent sign does
    // not count as one. With %d the value 12.7 is cut to 12. Refused formats leave an empty text
    // and return 0, among them a width that would never fit into 30 characters.
    const std::pair<const char*, const char*> cases[] = {{"%d", "12"},
                                                         {"t=%6.2f%%", "t= 12.70%"},
                                                         {"%lf", "12.700000"},
                                                         {"%s", ""},
                                                         {"%n%f", ""},
                                                         {"%f %f", ""},
                                                         {"%*f", ""},
                                                         {"%f wide", ""},
                                                         {"%", ""},
                                                         {"%999999f", ""},
                                                         {"none", ""}};
    std::array<char, 30> text;
    for (const auto& [format, expected] : cases) {
        EXPECT_EQ(ucmd_convert_metric_value_to_imperial(text, format, 12.7, 0), int(std::strlen(expected))) << format;
        EXPECT_STREQ(text.data(), expected);
    }
    // The message is printed as it stands and never used as a format, so its percent signs come
    // out unchanged.
    ucmdPrintToLog("100%s%n\n");
    EXPECT_NE(system.TakeLog().find("100%s%n"), std::string::npos);

    const int assertions = mainGetAssertCount();
    EXPECT_EQ(ucmd_imperial_unit_used(), 0);
    EXPECT_EQ(mainGetAssertCount(), assertions) << "the start has told the setting";
}

TEST_F(QueryCommands, TellOfObjects) {
    // The second beam is turned, but its length is also 1000, from 600 and 800. Place and
    // direction do not count in the comparison, whereas the length of 1100 does.
    const int a = Beam("IPE300", {}, {1000, 0, 0}), b = Beam("IPE300", {0, 500, 0}, {600, 1300, 0});
    EXPECT_TRUE(ucmdComparePartsOrAssemblies(a, b));
    EXPECT_FALSE(ucmdComparePartsOrAssemblies(a, Beam("IPE300", {}, {1100, 0, 0})));
    std::array<char, 39> guid;
    // Of the 10 bytes allowed one goes to the end of the text, so 9 characters arrive although the
    // array is larger.
    ASSERT_TRUE(ucmdGetObjectGuid(a, guid, 10));
    EXPECT_EQ(guid.data(), models().GetGuidText(a).substr(0, 9));
    qz_object_t object;
    ASSERT_TRUE(ucmd_select_object(a, object));
    EXPECT_EQ(object.Get(Int_t{32}), models().GetAssemblyOf(a));
    EXPECT_EQ(ucmd_get_object_modification_id(99999), -1);

    qz_list_t list;
    list.Add(a);
    list.Add(b);
    const int assembly = ucmdCombineAssemblies(list);
    ucmd_xc_select_assembly_parts(assembly, list);
    EXPECT_EQ(Ids_t(list.Items().begin(), list.Items().end()), (Ids_t{a, b}));

    const std::array concrete = {Beam("400*400", {}, {0, 0, 3000}, "C30/37"), Beam("400*400", {0, 0, 3000}, {600, 0, 3000}, "C30/37")};
    int main = 0;
    ASSERT_TRUE(ucmdGetCastUnitConcreteObjectIds(ucmdCreateCastUnit(2, concrete), main, list));
    // The first part handed over becomes the main one.
    EXPECT_EQ(std::pair(main, list.count), std::pair(concrete[0], 2));
    // An assembly of steel parts is not a cast unit and gives no components.
    EXPECT_FALSE(ucmdGetCastUnitComponentIds(assembly, list));

    // In DXF the codes 10 and 20 give the start of the line and 11 and 21 its end, so it runs from
    // 1, 2 to 3, 4.
    std::ofstream(system / "hall/shape.dxf") << "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n1\n20\n2\n11\n3\n21\n4\n0\nENDSEC\n0\nEOF\n";
    models().SetAttribute(a, "filename", "shape.dxf");
    qz_points_t points;
    ASSERT_EQ(ucmd_xc_select_part_polygon(a, 9999, points), 2);
    EXPECT_TRUE(IsAt(points.items[1], {3, 4, 0}));
    const int corners = ucmd_xc_select_part_polygon(a, 0, points);
    // The number returned counts the corners of the section only, which lie at the middle, x =
    // 500. The two points after them are the ends of the beam, so a reader has to look past the
    // count.
    EXPECT_EQ(std::tuple(points.items[0].x, points.items[corners].x, points.items[corners + 1].x), std::tuple(500, 0, 1000));
}

TEST_F(QueryCommands, RememberWhichPieceWasPicked) {
    const int beam = Beam("HEA200", {}, {1000, 0, 0});
    macroInput_t picked;
    // Piece 3 of the beam is picked first, then the beam as a whole, for which the piece is 0.
    ASSERT_TRUE(macroInputAddOneItem(picked, beam, 3) && macroInputAddOneItem(picked, beam, 0));
    db_macro_c_tag component;
    component.joint_no = 7;
    const int id = models().InsertMacro(component, picked);
    qz_macro_input_t apart, joined, whole;
    ASSERT_TRUE(ucmd_get_macro_input_ex(id, 1, apart) && ucmd_get_macro_input(id, 1, joined) && ucmd_get_macro_input(id, 2, whole));
    EXPECT_EQ(std::pair(apart.Get(apart.objects[0]), apart.Get(apart.seconds[0])), std::pair(beam, 3));
    // Beam and piece share one number, made negative to tell it from a plain id: beam 12 with
    // piece 3 would give -1203. Taking them apart again works only for pieces below 100.
    EXPECT_EQ(joined.Get(joined.objects[0]), -(100 * beam + 3));
    EXPECT_EQ(whole.Get(whole.objects[0]), beam);
}
