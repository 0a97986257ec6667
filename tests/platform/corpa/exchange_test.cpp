/*
 * The tests build a small model in a folder, copy its file as a second user's model, work on both,
 * and bring the work together again by packets, by importing or copying a model, or by accepting a
 * plan. The store is shared state: store::Db() and Model_i::Get() speak of whichever model was
 * opened last, so openModel decides whose data the following lines see, and work that is to be
 * found later must be saved before the next openModel. Ids are compared only where a test fixes
 * them, since the same object may carry another id in another model; names, guids and whole dumps
 * serve instead. In the packet tests both sides must end with equal content or with the listed
 * remains.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <set>

#include "corpa/model/callbacks.h"
#include "corpa/model/conflicts.h"
#include "corpa/model/numbering.h"
#include "corpa/model/sketch_figures.h"
#include "corpa/objects/assemblies.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/assembly.h"
#include "corpa/records/component.h"
#include "corpa/records/component_input.h"
#include "corpa/records/connectors.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "corpa/records/schedule.h"
#include "corpa/records/sketch.h"
#include "fundora/directory.h"
#include "indexa/catalogs.h"
#include "indexa/profile_manager.h"
#include "platform/corpa/open_model.h"

using namespace model;

namespace {

// What a model says, identifiers apart: those differ between the models of a group.
std::set<std::string> partsByGuid() {
    std::set<std::string> all;
    for (const int id : store::Db().Ids(DB_PART)) {
        const store::Object_s* row = store::Db().Find(id);
        const auto* part = store::Db().Get<db_part_s>(id);
        const auto* start = store::Db().Get<db_point_s>(part->start);
        // A part whose start point cannot be found is written with -1 as its x, so it still takes
        // part in the comparison. The guid comes first, so two results are equal only if the very
        // same objects are there and not just parts of like name and profile.
        all.insert(row->guid.Text() + " " + part->name + " " + part->profile + " " + std::to_string(start ? start->p.x : -1));
    }
    return all;
}

// Gives the first part of that name, or 0 if there is none, and many tests use that 0 as proof
// that a part is gone. Only rows of type DB_PART are searched: a plate that has been attached to a
// column has become DB_ADDMATERIAL and is no longer found here.
int partNamed(const std::string& name) {
    for (const int id : store::Db().Ids(DB_PART))
        if (store::Db().Get<db_part_s>(id)->name == name) return id;
    return 0;
}

// Works on a copy of the record, because the store hands out its rows for reading only, then
// writes the copy back and commits. The part is looked up before the edit, so the edit itself may
// rename it. The name must belong to an existing part, as the result of Get is dereferenced at
// once.
void change(const std::string& name, const std::function<void(db_part_s&)>& how) {
    db_part_s part = *store::Db().Get<db_part_s>(partNamed(name));
    how(part);
    EXPECT_TRUE(store::Db().Update(part));
    Model_i::Get()->CommitChanges();
}

// Writing out takes two steps, the packet itself and then its confirmation with true. A failed
// ASSERT in here leaves only this helper and not the test that called it, so such a test runs on
// and reports later checks as well.
void writeOut(const std::string& folder) {
    const auto sharing = Model_i::Get()->CreateSharingHandler();
    ASSERT_TRUE(sharing->WriteOut(1, folder).success);
    ASSERT_TRUE(sharing->CommitWriteOut(1, true, folder).success);
}

// The order is fixed: prepare, read, then commit. CommitReadIn(true) keeps what was read, while
// false takes it back, which the first test tries out by calling the three steps itself.
void readIn(const std::string& folder) {
    const auto sharing = Model_i::Get()->CreateSharingHandler();
    sharing->PrepareReadIn();
    ASSERT_TRUE(sharing->ReadIn(1, folder).success);
    sharing->CommitReadIn(true);
}

std::string dump() {  // identifiers apart: those differ between the models of a group
    // WriteDump gets the bare file name, and the text is read from the directory of the open
    // model. Since it is returned as a string, a test can keep the dump of one model and compare
    // it after the other has been opened.
    const std::string file = "dump.txt", folder = sysSystemDirectories_c::GetModelDirectory();
    EXPECT_TRUE(Model_i::Get()->WriteDump(file));
    return readFile(folder + "/" + file);
}

// Packets lie in numbered folders beside the first model, whichever of the two models writes them,
// so both sides reach them by the same path.
std::string packetFolder(const OpenModel& m, const std::string& name) { return m.folder + "/" + name; }

}  // namespace

// Covers the kinds of difference in one round. BEAM is changed by both in different fields and
// keeps both changes, BRACE is changed by both in the same field and takes the packet's value,
// COLUMN is erased by one side, and each side adds one part. Three parts less one plus two make
// the four counted at the end.
TEST(Exchange, PacketsBringTwoModelsTogetherAndLoseNothing) {
    const OpenModel m("eva");
    for (const char* name : {"BEAM", "COLUMN", "BRACE"}) addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    // The file is copied only after sharing has been started and the model saved, so both sides
    // begin with the same objects under the same guids. Whatever is not yet saved at this moment
    // would be missing from the copy.
    std::filesystem::copy_file(m.path, udo);

    ASSERT_TRUE(openModel(udo));
    change("BEAM", [](db_part_s& part) { part.profile = "HEA400"; });
    change("BRACE", [](db_part_s& part) { part.profile = "IPE200"; });
    store::Db().Erase(partNamed("COLUMN"));
    for (int i = 0; i < 5; ++i) store::Db().NextId();  // identifiers drift apart
    addPart("FROM_UDO", "IPE200", {500, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    writeOut(fromUdo);
    EXPECT_FALSE(store::Db().Journal().CanStep(0)) << "nobody may undo what all others have";
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    change("BEAM", [](db_part_s& part) { part.name = "MY_BEAM"; });
    change("BRACE", [](db_part_s& part) { part.profile = "IPE300"; });
    addPart("FROM_EVA", "IPE300", {700, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    // Kept as the state to return to: the two readings that follow are both given up and must
    // leave exactly this content.
    const std::string before = modelContent();
    {
        const auto sharing = m->CreateSharingHandler();
        sharing->PrepareReadIn();
        ASSERT_TRUE(sharing->ReadIn(1, fromUdo).success);
        // Makes sure that the packet really changed something; otherwise the comparison after the
        // withdrawal would prove nothing.
        EXPECT_NE(modelContent(), before);
        sharing->CommitReadIn(false);  // the service reported a failure
        EXPECT_EQ(modelContent(), before);
        // The same handler is used for a second attempt after the first was taken back. A folder
        // without a packet lets ReadIn fail, and the failed attempt is closed with false as well,
        // again without a trace in the model.
        sharing->PrepareReadIn();
        EXPECT_FALSE(sharing->ReadIn(1, m.folder).success) << "no packet";
        sharing->CommitReadIn(false);
        EXPECT_EQ(modelContent(), before);
    }
    // The reading that was withdrawn has already met the same conflicts. With the log removed,
    // what is found in it below can only come from the reading that counts. Removing a file that
    // does not exist is no error for std::filesystem::remove.
    std::filesystem::remove(m.folder + "/conflict.log");
    readIn(fromUdo);
    const std::string conflicts = readFile(m.folder + "/conflict.log");
    // BRACE had become IPE300 here and IPE200 in the packet. The packet wins, so the value to look
    // for in the log is the one that was lost.
    EXPECT_NE(conflicts.find("IPE300"), std::string::npos) << "what the packet replaced is written down";
    EXPECT_EQ(store::Db().Get<db_part_s>(partNamed("MY_BEAM"))->profile, "HEA400") << "each has changed something else";
    // Two checks in one sum: no opening brace stands in the log, and partNamed gives 0 because
    // COLUMN is gone.
    EXPECT_EQ(std::ranges::count(conflicts, '{') + partNamed("COLUMN"), 0);
    // Written after the packet was read, so that the other side receives the merged result and can
    // arrive at the same dump.
    writeOut(fromEva);
    const std::string eva = dump();
    EXPECT_EQ(store::Db().Count(DB_PART), 4u);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    EXPECT_EQ(dump(), eva);
    writeOut(packetFolder(m, "3"));
    // A store of its own loads the packet's file, so its rows can be counted without disturbing
    // the model that is open.
    store::Store_c packet;
    ASSERT_TRUE(packet.Load(packetFolder(m, "3") + "/model.db"));
    EXPECT_EQ(packet.Count(DB_PART), 0u) << "what came from others is not sent back";
}

// Each side deletes a part that the other still works with: udo deletes COLUMN, which eva bolts,
// and eva deletes BEAM, whose profile udo changes. Both deletions hold, so BRACE and PLATE remain.
// The test also lets both sides give the number 7 to a new phase and a new lot.
TEST(Exchange, WhatOneDeletesStaysDeletedThoughTheOtherUsesIt) {
    const OpenModel m("eva");
    for (const char* name : {"BEAM", "COLUMN", "BRACE", "PLATE"}) addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    // Called with another name in each model, so after the exchange there are two phases and two
    // lots that claim number 7.
    const auto addPhaseAndLot = [](const char* name) {
        db_phase_c_tag phase;
        db_lot_c_tag lot;
        phase.number = lot.number = 7;
        phase.name = lot.name = name;
        EXPECT_TRUE(store::Db().Insert(phase) && store::Db().Insert(lot));
    };
    ASSERT_TRUE(openModel(udo));
    addPhaseAndLot("ROOF");
    change("BEAM", [](db_part_s& part) { part.profile = "HEA400"; });
    ASSERT_TRUE(m->DeleteObject(partNamed("COLUMN")));
    m->CommitChanges();
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    addPhaseAndLot("WALLS");
    // Here phase 7 means WALLS. The part and the current phase are set to it so that the test can
    // see whether they follow when WALLS has to take another number.
    change("PLATE", [](db_part_s& part) { part.phase = 7; });
    m->SetCurrentPhase(7);
    ASSERT_TRUE(m->DeleteObject(partNamed("BEAM")));
    // The bolt group names a part that the packet will delete, along with two that stay.
    db_bolt_s bolts;
    bolts.parts = {partNamed("COLUMN"), partNamed("BRACE"), partNamed("PLATE")};
    store::Db().Insert(bolts);
    m->CommitChanges();
    readIn(fromUdo);
    EXPECT_EQ(store::Db().Count(DB_PART), 2u);
    // Two parts with a start and an end point each: the points of the deleted parts must have gone
    // with them.
    EXPECT_EQ(store::Db().Count(DB_POINT), 4u);
    // HEA400 was udo's work on BEAM, which is lost because BEAM was deleted here, so the log has
    // to mention it.
    EXPECT_NE(readFile(m.folder + "/conflict.log").find("HEA400"), std::string::npos);
    std::map<int, std::string> phases, lots;
    for (const int id : store::Db().Ids(DB_PHASE))
        phases[store::Db().Get<db_phase_c_tag>(id)->number] = store::Db().Get<db_phase_c_tag>(id)->name;
    for (const int id : store::Db().Ids(DB_LOT)) lots[store::Db().Get<db_lot_c_tag>(id)->number] = store::Db().Get<db_lot_c_tag>(id)->name;
    // The phase and lot that came with the packet keep number 7 and the ones made here move to 8,
    // so the two names joined read ROOFWALLS. A missing number would make at() throw and fail the
    // test.
    for (auto& names : {phases, lots}) EXPECT_EQ(names.at(7) + names.at(8), "ROOFWALLS") << "two of one number are two";
    // PLATE was put into WALLS when that was phase 7. Its number has to move along to 8, or it
    // would silently land in ROOF; the same goes for the current phase checked next.
    EXPECT_EQ(store::Db().Get<db_part_s>(partNamed("PLATE"))->phase, 8);
    EXPECT_EQ(m->GetCurrentPhase(), 8);
    const auto* left = store::Db().Get<db_bolt_s>(store::Db().Ids(DB_SCREW).at(0));
    // The entry of the deleted COLUMN may be blanked to 0 or dropped from the list, as both leave
    // two entries that are not 0. The next check asks that each of these leads to an object that
    // exists.
    EXPECT_EQ(std::ranges::count_if(left->parts, [](int part) { return part != 0; }), 2);
    EXPECT_TRUE(std::ranges::all_of(left->parts, [](int part) { return !part || store::Db().Find(part); }));
    writeOut(fromEva);
    const std::string eva = dump();

    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    EXPECT_EQ(dump(), eva);
}

// BEAM is deleted and then brought back by an import, so the packet must not report it as deleted.
// PLATE is not deleted but turned into a part of COLUMN, and the other model must likewise lose it
// as a part and gain it as added material.
TEST(Exchange, WhatWasDeletedAndCameBackStaysWithTheOthers) {
    const OpenModel m("eva");
    const int beam = addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
    const int column = addPart("COLUMN", "HEA300", {0, 0, 0}, {0, 0, 3000}), plate = addPart("PLATE", "PL10*100", {0, 0, 0}, {0, 0, 500});
    m->CommitChanges();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service") && saveModel());
    // The copy gets a folder to itself because ImportModel is given a folder and not a file.
    std::filesystem::create_directory(m.folder + "/udo");
    const std::string udo = m.folder + "/udo/udo.db1", fromEva = packetFolder(m, "1");
    std::filesystem::copy_file(m.path, udo);
    // Taken before the deletion, so that both questions below about what has been deleted since
    // then cover it.
    const int stamp = m->GetChangeStamp();
    ASSERT_TRUE(m->DeleteObject(beam));
    m->CommitChanges();
    unsigned errors = 0;
    ASSERT_EQ(m->ImportModel(m.folder + "/udo", {}, errors), 0);
    m->CommitChanges();
    // BEAM has come back with the import, so its deletion no longer counts, although it happened
    // after the stamp.
    EXPECT_TRUE(m->ListDeletedSince(stamp).empty());
    ASSERT_TRUE(m->AttachToPart(column, plate));
    m->CommitChanges();
    EXPECT_FALSE(m->ListDeletedSince(stamp).empty()) << "a plate that is part of the column now is none any more";
    writeOut(fromEva);
    const std::string eva = dump();
    ASSERT_TRUE(saveModel() && openModel(udo));
    // Called only to empty the list of conflicts, so that the check after reading sees just those
    // that this packet causes.
    TakeConflicts();
    readIn(fromEva);
    EXPECT_TRUE(TakeConflicts().empty());
    EXPECT_TRUE(partNamed("BEAM"));
    EXPECT_EQ(partNamed("PLATE"), 0);
    ASSERT_EQ(store::Db().Ids(DB_ADDMATERIAL).size(), 1u) << "the plate";
    // The link to the column is compared through partNamed in the model now open, as ids cannot be
    // taken over from the model that wrote the packet.
    EXPECT_EQ(store::Db().Get<db_part_s>(store::Db().Ids(DB_ADDMATERIAL)[0])->part, partNamed("COLUMN"));
    EXPECT_EQ(dump(), eva);
}

// A part refers to its lot by the id of the lot's row, while users see the lot's number. The ids
// drift apart and both sides use number 3 for different lots, so reading a packet has to translate
// the one and settle the other.
TEST(Exchange, ObjectsStayInTheirLotsAndLotsOfOneNumberApart) {
    const OpenModel m("eva");
    for (const char* name : {"BEAM", "COLUMN", "BRACE"}) addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    const auto fillLot = [](int number, const char* lotName, const char* part) {
        db_lot_c_tag lot;
        lot.number = number;
        lot.name = lotName;
        // The lot is inserted while the lambda is being made, before change looks up the part.
        // What is stored in the part is the row id returned by Insert and not the lot number. The
        // commit inside change covers the lot as well.
        change(part, [id = store::Db().Insert(lot)](db_part_s& one) { one.lot = id; });
    };
    fillLot(2, "ROOF", "BRACE");
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    // Gives number and name of the lot for the three parts in a fixed order, each followed by a
    // blank, so one string such as "3WEST 4EAST 2ROOF " shows the whole assignment. A lot that is
    // not found adds no name.
    const auto lots = [&] {
        std::string text;
        for (const char* part : {"BEAM", "COLUMN", "BRACE"}) {
            const int number = m->GetLotNumberOfObject(partNamed(part));
            const auto* lot = store::Db().Get<db_lot_c_tag>(m->FindLot(number));
            text += std::to_string(number) + (lot ? lot->name : "") + ' ';
        }
        return text;
    };

    ASSERT_TRUE(openModel(udo));
    for (int i = 0; i < 5; ++i) store::Db().NextId();  // identifiers drift apart
    fillLot(3, "WEST", "BEAM");
    // BRACE is changed in something other than its lot. It travels in the packet and must still
    // arrive in ROOF, the lot both sides know.
    change("BRACE", [](db_part_s& part) { part.profile = "HEA400"; });
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    fillLot(3, "EAST", "COLUMN");
    readIn(fromUdo);
    // WEST comes with number 3 and keeps it, EAST was made here with the same number and moves to
    // 4, and ROOF, which existed before the copy, stays 2.
    EXPECT_EQ(lots(), "3WEST 4EAST 2ROOF ");
    writeOut(fromEva);
    const std::string eva = dump();

    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    // The udo model had no EAST before, and it must take it as number 4 so that its own WEST can
    // go on as 3.
    EXPECT_EQ(lots(), "3WEST 4EAST 2ROOF ");
    EXPECT_EQ(dump(), eva);
}

// Writes a packet in today's form, strips it of what it says about lots, and reads it in. The part
// must take the new profile and still keep the lot it had.
TEST(Exchange, APacketOfAnEarlierVersionLeavesObjectsInTheirLots) {
    const OpenModel m("eva");
    addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
    db_lot_c_tag roof;
    roof.number = 2;
    const int lot = store::Db().Insert(roof);
    change("BEAM", [&](db_part_s& part) { part.lot = lot; });
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1");
    std::filesystem::copy_file(m.path, udo);
    ASSERT_TRUE(openModel(udo));
    change("BEAM", [](db_part_s& part) { part.profile = "HEA400"; });
    writeOut(fromUdo);

    store::Store_c packet;
    ASSERT_TRUE(packet.Load(fromUdo + "/model.db"));
    const int beam = packet.Ids(DB_PART).at(0);
    // The part in the packet carries the lot's row id just as the model does. The id alone is what
    // remains for the reading side once the extra entries are gone.
    EXPECT_EQ(packet.Get<db_part_s>(beam)->lot, lot) << "that version goes on reading packets";
    std::string elsewhere = packet.Extra("elsewhere");
    // An entry of "elsewhere" is a line made of a row id, a blank and a guid. The line for the lot
    // is put together here to find it exactly.
    const std::string line = std::to_string(lot) + " " + store::Db().Find(lot)->guid.Text() + "\n";
    // This has to hold before the line is cut out: std::string::erase throws if it is given npos
    // as its position.
    ASSERT_NE(elsewhere.find(line), elsewhere.npos);
    // Only the one line about the lot is taken out. Other entries stay, so the rest of the packet
    // can still be read.
    packet.SetExtra("elsewhere", elsewhere.erase(elsewhere.find(line), line.size()));
    packet.SetExtra("lots_by_row", {});
    ASSERT_TRUE(packet.Save(fromUdo + "/model.db"));

    ASSERT_TRUE(openModel(m.path));
    readIn(fromUdo);
    EXPECT_EQ(store::Db().Get<db_part_s>(partNamed("BEAM"))->profile, "HEA400");
    EXPECT_EQ(m->GetLotNumberOfObject(partNamed("BEAM")), 2);
}

// Two connections with a plate each. Each side deletes one connection and changes the plate of the
// other, so each deletion meets work of the other side, once as a deletion that arrives and once
// as one made here.
TEST(Exchange, TellsWhoHasWorkedOnAConnectionThatTheOtherDeletes) {
    const OpenModel m("eva");
    int joints[2] = {};
    for (int& joint : joints) {
        db_joint_c_tag record;
        joint = store::Db().Insert(record);
        // The address tells the turns apart: only the first element lies at the start of the
        // array, so its plate is named FIRST and the next one SECOND.
        const int plate = addPart(&joint == joints ? "FIRST" : "SECOND", "PL10*100", {0, 0, 0}, {200, 0, 0});
        // The header's father makes the plate a piece of the connection, and this is how deleting
        // the connection reaches the plate.
        ASSERT_TRUE(joint && store::Db().SetHeader(plate, {.father = joint}));
    }
    m->CommitChanges();
    // The two guids are of different kinds: the first is that of a connection, the second that of
    // a plate. They are read now because these objects will be deleted in one of the models.
    const std::string first = store::Db().Find(joints[0])->guid.Text(), second = store::Db().Find(partNamed("SECOND"))->guid.Text();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1");
    std::filesystem::copy_file(m.path, udo);

    const auto work = [&](int deleted, const char* changed) {
        ASSERT_TRUE(m->DeleteObject(joints[deleted]) && m->CommitChanges());
        db_part_s plate = *store::Db().Get<db_part_s>(partNamed(changed));
        plate.profile = "PL20*100";  // by a user: what connections make anew is no change of theirs
        // The change goes through the model's own update and not straight to the store, as other
        // tests do it, so that it counts as the user's work on the plate.
        ASSERT_TRUE(m->db_update_Interface(plate) && m->CommitChanges());
    };
    ASSERT_TRUE(openModel(udo));
    // The udo model deletes the first connection and works on the plate of the second; further
    // down eva does it the other way round.
    work(0, "SECOND");
    writeOut(fromUdo);
    ASSERT_TRUE(openModel(m.path));
    work(1, "FIRST");
    TakeConflicts();
    readIn(fromUdo);
    std::map<std::string, Conflict_s::What_e> told;
    for (const Conflict_s& conflict : TakeConflicts()) told[conflict.guid] = conflict.what;
    // The first connection was deleted by the packet although its plate was changed here. The
    // second was deleted here, and the packet holds only the changed plate, so the conflict names
    // the plate's guid.
    const std::map<std::string, Conflict_s::What_e> expected{{first, Conflict_s::DeletedByOthers}, {second, Conflict_s::DeletedHere}};
    EXPECT_EQ(told, expected) << "the connection, or its part where that is all that has come";
}

namespace {

// Makes a beam along x from 0 to the given length at the given y, commits, and returns its id.
// Since it starts at x = 0, the x of its end point is its length, which marks() relies on. Beams
// of equal length and profile have the same shape and so share a mark, wherever they lie.
int beam(double length, double y = 0, const std::string& profile = "HEA300") {
    db_part_s part;
    part.profile = profile;
    part.material = "S235JR";
    part.partNumber = {"P", 1};
    part.assemblyNumber = {"A", 1};
    const int id = Model_i::Get()->CreateBeam(part, {0, y, 0}, {length, y, 0});
    Model_i::Get()->CommitChanges();
    return id;
}

// Numbers the model and commits. Run is handed a lock on the numbering database, taken for the
// duration of the call.
void number() {
    numbering::Settings_s settings;
    settings.renumber = 1;
    EXPECT_TRUE(Model_i::Get()->CreateNumberer()->Run(settings, {}, Model_i::Get()->GetNumberingDatabase()->Lock(), nullptr));
    Model_i::Get()->CommitChanges();
}

using Marks_t = std::multimap<int, int>;
// Equal lengths may occur more than once, hence the multimap. Entries of one length keep the order
// in which the parts are listed, and comparing two multimaps heeds that order, so {1, 1}, {1, 2}
// is not the same as {1, 2}, {1, 1}.
Marks_t marks() {  // by the length in metres
    Marks_t all;
    for (const int id : store::Db().Ids(DB_PART)) {
        const auto* part = store::Db().Get<db_part_s>(id);
        // Lengths in millimetres become whole metres: an end at x = 3000 gives the key 3.
        all.emplace(std::lround(store::Db().Get<db_point_s>(part->end)->p.x / 1000), part->number.number);
    }
    return all;
}

}  // namespace

// Each side welds a pair of beams, and each deletes the main part of the other's pair. The udo
// model deletes beam 0 and welds 2 to 1, the eva model deletes 1 and welds 3 to 0. Both welds lose
// their main part, so no weld is left, and beams 2 and 3 remain.
TEST(Exchange, WhoBuiltOnWhatTheOtherDeletedIsTold) {
    const OpenModel m("eva");
    const Ids_t beams = {beam(1000), beam(2000), beam(3000), beam(4000)};
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    // The parameters are positions in the list of beams and not ids. The size does nothing for the
    // geometry that the test looks at; it makes each weld recognisable in the log.
    const auto work = [&](size_t deleted, size_t main, size_t secondary, double size) {
        db_weld_s weld;
        weld.seams[0].size = size;
        weld.shop = weld.connectAssemblies = 1;
        // The beam to delete is never one of the two just welded, so the weld still exists when
        // the packet is written.
        ASSERT_TRUE(m->CreateWeld(weld, beams[main], beams[secondary]) && m->DeleteObject(beams[deleted]));
        m->CommitChanges();
    };
    ASSERT_TRUE(openModel(udo));
    work(0, 1, 2, 77);
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    work(1, 0, 3, 88);
    readIn(fromUdo);
    const std::string conflicts = readFile(m.folder + "/conflict.log");
    // Both losses must be told: the weld of 77 came with the packet and found its main part
    // deleted, the weld of 88 was here and lost its main part to the packet.
    for (const char* size : {"size = 77", "size = 88"}) EXPECT_NE(conflicts.find(size), std::string::npos) << size << "\n" << conflicts;
    EXPECT_EQ(store::Db().Count(DB_WELDING), 0u);
    EXPECT_EQ(store::Db().Count(DB_PART), 2u);
    // After their welds are gone, the two beams must still belong to an assembly that exists, or
    // they would keep the id of one that went with the deleted main part.
    for (const int id : store::Db().Ids(DB_PART))
        EXPECT_TRUE(store::Db().Find(store::Db().Get<db_part_s>(id)->assembly)) << "each stands for itself again";
    writeOut(fromEva);
    const std::string eva = dump();

    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    EXPECT_EQ(dump(), eva);
}

// The udo model attaches various things to a beam and a grid while eva deletes both. When the
// packet arrives, whatever cannot exist without the beam or the grid must not be left behind as an
// empty row.
TEST(Exchange, WhatCameWithoutAMainPartOrAPickDoesNotStayAHusk) {
    const OpenModel m("eva");
    const Ids_t beams = {beam(1000), beam(2000), beam(3000)};
    db_weld_s weld;
    weld.shop = weld.connectAssemblies = 1;
    // Beams 1 and 2 are welded to beam 0 and, in the next step, to each other. When beam 0 is
    // deleted, the two still hold together, so one assembly remains and needs a new main part.
    for (const int other : {beams[1], beams[2]}) ASSERT_TRUE(m->CreateWeld(weld, beams[0], other));
    ASSERT_TRUE(m->CreateWeld(weld, beams[1], beams[2]));
    db_grid_s grid;
    const int gridId = store::Db().Insert(grid);
    m->CommitChanges();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1");
    std::filesystem::copy_file(m.path, udo);

    ASSERT_TRUE(openModel(udo));
    db_macro_c_tag detail;
    detail.inputs = {{1, {beams[0]}, {}}};
    db_plane_s line;
    line.grid = gridId;
    db_load_s warmth, force;
    db_equation_s formula;
    db_distance_s distance;
    db_rebar_s bar;
    warmth.type = DB_TEMPERATURE_LOAD;
    // The five records name their part in differently called fields. A list of pointers to these
    // fields lets one loop set them all to the beam that the other side deletes.
    for (int* const part : {&warmth.part, &force.part, &formula.object, &distance.object, &bar.part}) *part = beams[0];
    // Records of different types go in through their common base, so Insert has to tell them apart
    // by what they are and not by the type it is called with.
    for (store::Record_s* const one : std::initializer_list<store::Record_s*>{&detail, &line, &warmth, &force, &formula, &distance, &bar})
        ASSERT_TRUE(store::Db().Insert(*one));
    number();
    writeOut(fromUdo);

    ASSERT_TRUE(openModel(m.path));
    ASSERT_TRUE(m->DeleteObject(beams[0]) && m->DeleteObject(gridId));
    m->CommitChanges();
    ASSERT_EQ(store::Db().Count(DB_ASSEMBLY), 1u);
    readIn(fromUdo);
    const int main = store::Db().Get<db_assembly_s>(store::Db().Ids(DB_ASSEMBLY).at(0))->mainObject;
    // Which of the two welded beams becomes the main part is left open. Beam 0, or an id that
    // leads nowhere, would be wrong.
    EXPECT_TRUE(main == beams[1] || main == beams[2]) << main;
    for (const int type : {DB_MACRO, DB_PLANE, DB_TEMPERATURE_LOAD, DB_EQUATION, DB_DISTANCE, DB_REBAR})
        EXPECT_EQ(store::Db().Count(type), 0u) << TypeName(type);
    // The load without a type of its own is counted as a point load and stays although its part is
    // gone, unlike the temperature load, which means nothing without the part it warms.
    EXPECT_EQ(store::Db().Count(DB_POINT_LOAD), 1u) << "it has a place of its own";
}

// One side welds a plate to another part, the other side attaches the same plate to a column, so
// the plate changes its type from part to added material. The weld must survive and go on pointing
// to the plate. Four runs cover both orders and both roles of the plate in the weld.
TEST(Exchange, WhatOneWeldsToAPlateStaysWhenTheOtherMakesItPartOfAColumn) {
    for (const bool isWeldFirst : {false, true})
        for (const bool isMain : {false, true}) {
            // The model is made inside the loops, so each run starts from a fresh one and its
            // packets do not meet those of the run before.
            const OpenModel m("eva");
            const int column = addPart("COLUMN", "HEA300", {0, 0, 0}, {0, 0, 3000});
            const int plate = beam(500, 0, "PL10*100"), other = beam(400, 0, "PL10*100");
            m->CommitChanges();
            ASSERT_TRUE(m->CreateSharingHandler()->Start("service") && saveModel());
            const std::string udo = m.folder + "/udo.db1", first = packetFolder(m, "1"), second = packetFolder(m, "2");
            std::filesystem::copy_file(m.path, udo);
            const auto work = [&](bool isWeld) {
                db_weld_s weld;
                weld.shop = weld.connectAssemblies = 1;
                // One call does either job: the weld yields an id, compared with 0, and attaching
                // yields its success. With isMain the plate is the main part of the weld,
                // otherwise the secondary one.
                ASSERT_TRUE(isWeld ? m->CreateWeld(weld, isMain ? plate : other, isMain ? other : plate) != 0
                                   : m->AttachToPart(column, plate));
                m->CommitChanges();
            };
            // Unlike in most tests here, the first packet comes from eva. The udo model does the
            // opposite job before it reads, so its own step has been made without knowledge of the
            // first.
            work(isWeldFirst);
            writeOut(first);
            ASSERT_TRUE(saveModel() && openModel(udo));
            work(!isWeldFirst);
            readIn(first);
            const std::string which = std::string(isWeldFirst ? "welded first" : "attached first") + (isMain ? ", as main part" : "");
            ASSERT_EQ(store::Db().Count(DB_WELDING), 1u) << which;
            const auto* weld = store::Db().Get<db_weld_s>(store::Db().Ids(DB_WELDING)[0]);
            // The end of the weld that named the plate must find it under its new type. If the
            // weld had kept an id that no longer exists, Find would give no row.
            EXPECT_EQ(store::Db().Find(isMain ? weld->main : weld->secondary)->type, DB_ADDMATERIAL) << which;
            // The weld joins assemblies, and the plate now belongs to the column's. So the part at
            // the other end of the weld has to belong to it too.
            EXPECT_EQ(m->GetAssemblyOf(isMain ? weld->secondary : weld->main), m->GetAssemblyOf(partNamed("COLUMN"))) << which;
            writeOut(second);
            const std::string both = dump();
            ASSERT_TRUE(openModel(m.path));
            readIn(second);
            EXPECT_EQ(dump(), both) << which;
        }
}

// The same as with the weld, for bolts. They hold their parts in a list without main and
// secondary, so only the order of the two steps is varied.
TEST(Exchange, WhatOneBoltsToAPlateStaysWhenTheOtherMakesItPartOfAColumn) {
    for (const bool isBoltFirst : {false, true}) {
        const OpenModel m("eva");
        const int column = addPart("COLUMN", "HEA300", {0, 0, 0}, {0, 0, 3000});
        const int plate = beam(500, 0, "PL10*100"), other = beam(400, 0, "PL10*100");
        ASSERT_TRUE(m->CreateSharingHandler()->Start("service") && saveModel());
        const std::string udo = m.folder + "/udo.db1", first = packetFolder(m, "1"), second = packetFolder(m, "2");
        std::filesystem::copy_file(m.path, udo);
        const auto work = [&](bool isBolting) {
            db_bolt_s bolts;
            bolts.size = 20;
            bolts.standard = "7990";
            ASSERT_TRUE(isBolting ? m->CreateBolts(bolts, {plate, other}, {100, 0, 0}, {200, 0, 0}) != 0 : m->AttachToPart(column, plate));
            m->CommitChanges();
        };
        work(isBoltFirst);
        writeOut(first);
        ASSERT_TRUE(saveModel() && openModel(udo));
        work(!isBoltFirst);
        readIn(first);
        ASSERT_EQ(store::Db().Count(DB_SCREW), 1u) << isBoltFirst;
        // The plate must still be one of the two bolted parts. A list of one would mean that it
        // was dropped when it became added material.
        EXPECT_EQ(store::Db().Get<db_bolt_s>(store::Db().Ids(DB_SCREW)[0])->parts.size(), 2u) << isBoltFirst;
        writeOut(second);
        const std::string both = dump();
        ASSERT_TRUE(openModel(m.path));
        readIn(second);
        EXPECT_EQ(dump(), both) << isBoltFirst;
    }
}

// Both sides number new parts on their own and hand out mark 2 to different shapes: udo to the
// beam of 2 m, eva to that of 5 m. After the exchange one of them has to give way, while marks
// that are not in dispute stay.
TEST(Exchange, MarksStayWhenOthersReadThePartsAndNoneStandsForTwo) {
    const OpenModel m("eva");
    beam(1000);
    // Numbered before the copy is made, so both sides agree that the beam of 1 m has mark 1.
    number();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    ASSERT_TRUE(openModel(udo));
    for (const double length : {2000, 3000, 3000, 4000}) beam(length);
    number();
    EXPECT_EQ(marks(), (Marks_t{{1, 1}, {2, 2}, {3, 3}, {3, 3}, {4, 4}}));
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    beam(5000);
    number();
    readIn(fromUdo);
    number();
    // Once the packet is in, marks 1 to 4 are taken and 2 is taken twice. The beam of 5 m that was
    // here keeps 2, and the beam of 2 m that came gets 5, the next number. The two beams of 3 m go
    // on sharing mark 3.
    const Marks_t all{{1, 1}, {2, 5}, {3, 3}, {3, 3}, {4, 4}, {5, 2}};
    EXPECT_EQ(marks(), all) << "only what has the same mark as another shape gets a new one";
    writeOut(fromEva);

    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    number();
    // Numbering again in the other model must change nothing, or the marks would wander back and
    // forth with each exchange.
    EXPECT_EQ(marks(), all);
    // Two beams of known shapes and one of a new shape. The first two take the marks settled
    // above, 5 and 2, and the beam of 6 m gets 6.
    beam(2000);
    beam(5000);
    beam(6000);
    number();
    EXPECT_EQ(marks(), (Marks_t{{1, 1}, {2, 5}, {2, 5}, {3, 3}, {3, 3}, {4, 4}, {5, 2}, {5, 2}, {6, 6}}));
}

TEST(Exchange, MarksOfAnImportedModelStay) {  // they stand on drawings and NC files of who gave them
    const OpenModel m("mine");
    beam(1000);
    // Equal to the first beam apart from its place, so both get mark 1 here. In the copy it is
    // given another profile, and with it another mark.
    const int changed = beam(1000, 1000);
    number();
    ASSERT_TRUE(saveModel());
    std::filesystem::create_directory(m.folder + "/other");
    const std::string other = m.folder + "/other/other.db1";
    std::filesystem::copy_file(m.path, other);
    ASSERT_TRUE(openModel(other));
    db_part_s part = *store::Db().Get<db_part_s>(changed);
    part.profile = "HEA200";
    ASSERT_TRUE(store::Db().Update(part));
    // Made only to use up mark 3. After it is deleted, the beam of 5 m still has 4, which leaves a
    // gap that later numbering must not close.
    const int passing = beam(4000);
    beam(5000);
    number();
    ASSERT_TRUE(m->DeleteObject(passing));
    store::HeaderChange_s header;
    // Puts the changed beam of the copy at a later time than the one in the first model, so that
    // the import takes the copy's state for the newer one.
    header.modified = store::Db().Find(changed)->modified + 10;
    store::Db().SetHeader(changed, header);
    m->CommitChanges();
    // The unchanged beam keeps 1, the beam with the new profile has 2, and the beam of 5 m has 4
    // because 3 went to the beam that was deleted.
    const Marks_t all{{1, 1}, {1, 2}, {5, 4}};
    ASSERT_EQ(marks(), all);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    unsigned errors = 0;
    ASSERT_EQ(m->ImportModel(m.folder + "/other", {}, errors), 0);
    m->CommitChanges();
    number();
    // Numbering after the import gives the same marks as in the copy: 4 does not move down to 3.
    EXPECT_EQ(marks(), all);
}

TEST(Exchange, AConnectionChangedFromBothSidesHasItsPiecesOnce) {
    // The object is static because a pointer to it is registered and may be used after this
    // function has returned.
    static struct Application_s : ModelCB_i {
        int ExecuteJoint(db_joint_c_tag& joint) override {  // a plate, and another one when a member is heavy
            int plates = 1;
            for (const int id : {joint.main, joint.secondaries.at(0)})
                if (store::Db().Get<db_part_s>(id)->profile == "HEA400") plates = 2;
            for (db_part_s plate; plates > 0; --plates) {
                // The record is used again in the next turn, so its id is cleared to have a plate
                // of its own created and not to refer to the one before.
                plate.id = 0;
                plate.profile = "PL10";
                // Counting down, two plates lie at x = 200 and x = 100, a single one at x = 100.
                // So the first plate has the same place whether or not there is a second.
                const double x = plates * 100;
                EXPECT_GT(Model_i::Get()->CreatePlate(plate, {{x, 0, 0}, {x, 200, 0}, {x, 200, 200}, {x, 0, 200}}), 0);
            }
            return 1;
        }
    } application;
    ModelCB_i::RegisterModelCB(&application);
    const OpenModel m("eva");
    const int column = beam(3000), girder = beam(6000, 500);
    db_joint_c_tag joint;
    joint.joint_no = 144;
    ASSERT_GT(m->InsertComponent(joint, column, {girder}, {}), 0);
    m->CommitChanges();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    // Makes a member heavy and commits, which lets the connection run again. Two members and two
    // plates make four parts, so the count shows that the second plate has been added.
    const auto strengthen = [](int id) {
        db_part_s part = *store::Db().Get<db_part_s>(id);
        part.profile = "HEA400";
        EXPECT_TRUE(store::Db().Update(part));
        Model_i::Get()->CommitChanges();
        EXPECT_EQ(store::Db().Count(DB_PART), 4u);
    };

    ASSERT_TRUE(openModel(udo));
    strengthen(column);
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());
    ASSERT_TRUE(openModel(m.path));
    strengthen(girder);
    readIn(fromUdo);
    // The packet heats up the danger of a fifth part: both sides have added a second plate of
    // their own, with different guids, for different reasons. Only one of them may stay.
    EXPECT_EQ(store::Db().Count(DB_PART), 4u) << "each side had added the second plate";
    writeOut(fromEva);
    const std::string eva = dump();
    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    EXPECT_EQ(dump(), eva);
    writeOut(packetFolder(m, "3"));
    store::Store_c packet;
    ASSERT_TRUE(packet.Load(packetFolder(m, "3") + "/model.db"));
    // The udo model has only read since its last packet. Pieces that the connection made anew
    // while reading are not its own work and must not go out again.
    EXPECT_EQ(packet.Count(DB_PART), 0u);
}

// A user splits the plate of a connection and welds a beam to the piece. In a model that gets all
// this by packet or by copying, running the connection again must make the plate whole and carry
// the weld over to it.
TEST(Exchange, WhatIsOnPiecesOfAConnectionsPlateStaysInOtherModelsToo) {
    static struct Application_s : ModelCB_i {
        int ExecuteJoint(db_joint_c_tag&) override {
            db_part_s plate;
            plate.profile = "PL10";
            return Model_i::Get()->CreatePlate(plate, {{0, 0, 0}, {200, 0, 0}, {200, 200, 0}, {0, 200, 0}}) > 0;
        }
    } application;
    ModelCB_i::RegisterModelCB(&application);
    const OpenModel m("eva");
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", other = m.folder + "/other.db1", fromEva = packetFolder(m, "1");
    std::filesystem::copy_file(m.path, udo);
    db_joint_c_tag joint;
    joint.joint_no = 144;
    // The order of the three matters, as each is found through the one before: the connection
    // makes the plate, the plate is its first child, and the cut from x = -50 to 250 at y = 120
    // runs past both edges of the 200 wide plate and so parts it fully.
    const int connection = m->InsertComponent(joint, beam(3000), {beam(6000, 500)}, {}), plate = m->GetChildren(connection, DB_PART).at(0),
              piece = m->SplitByPolygon(plate, {{-50, 120, 0}, {250, 120, 0}});
    db_weld_s weld;
    ASSERT_TRUE(piece && m->CreateWeld(weld, piece, beam(300, 200)));
    m->CommitChanges();
    writeOut(fromEva);
    ASSERT_TRUE(saveModel());

    // At first the connection has two children, the plate and its piece. Running it builds one
    // whole plate again, and the weld, which had the piece as its main part, must now name that
    // plate.
    const auto expectWhole = [&](const char* where) {
        const int id = store::Db().Ids(DB_JOINT).at(0);
        EXPECT_EQ(m->GetChildren(id, DB_PART).size(), 2u) << where;
        ASSERT_TRUE(m->RunComponent(id));
        ASSERT_EQ(m->GetChildren(id, DB_PART).size(), 1u) << where;
        ASSERT_EQ(store::Db().Count(DB_WELDING), 1u) << where;
        EXPECT_EQ(store::Db().Get<db_weld_s>(store::Db().Ids(DB_WELDING)[0])->main, m->GetChildren(id, DB_PART)[0]) << where;
    };
    ASSERT_TRUE(openModel(udo));
    for (int i = 0; i < 20; ++i) beam(1000);  // identifiers differ from now on
    m->CommitChanges();
    readIn(fromEva);
    expectWhole("read in");
    // With true, openModel starts a model at a path where there is no file yet. One beam is added
    // so that ids here differ from those of the model to be copied.
    ASSERT_TRUE(openModel(other, true));
    beam(1000);
    Ids_t created;
    ASSERT_EQ(m->CopyFromModel(m.path, "", created), 1);
    expectWhole("copied");
}

// Importing takes over the objects themselves, so a second import finds nothing new. Copying makes
// new objects each time. The results differ as well: ImportModel gives 0 for success,
// CopyFromModel gives 1.
TEST(Exchange, AnotherModelIsImportedOnceAndCopiedAsOftenAsWanted) {
    const OpenModel m("open");
    addPart("OURS", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    std::filesystem::create_directory(m.folder + "/other");
    const std::string other = m.folder + "/other/other.db1";
    ASSERT_TRUE(openModel(other, true));
    const int theirs = addPart("THEIRS", "IPE300", {700, 0, 0}, {6000, 0, 0}), post = addPart("POST", "HEA300", {0, 0, 0}, {0, 0, 3000});
    // The attribute holds the id of another part as plain text. Such a reference is easy to miss
    // when ids are given anew, which is why the copies are checked for it below.
    ASSERT_TRUE(m->SetAttribute(theirs, "AD_clash_with", std::to_string(post)));  // joined by hand for the analysis
    m->CommitChanges();
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    static struct Application_s : ModelCB_i {
        size_t partsSaved = 0;
        int AutoSaveModel() override {
            // Records how many parts there are at the moment of the autosave. One part means that
            // nothing of the other model had come in yet.
            partsSaved = store::Db().Count(DB_PART);
            return 1;
        }
    } application;
    ModelCB_i::RegisterModelCB(&application);
    unsigned errors = 0;
    EXPECT_EQ(m->ImportModel(m.folder + "/other", {}, errors), 0);
    EXPECT_EQ(application.partsSaved, 1u) << "an autosave comes first";
    EXPECT_EQ(store::Db().Count(DB_PART), 3u);
    EXPECT_EQ(m->ImportModel(m.folder + "/other", {}, errors), 3) << "identical";
    // Three results of an import are told apart here: 0 when something was taken, 3 when there is
    // nothing new, and 2 when the folder does not exist.
    EXPECT_EQ(m->ImportModel(m.folder + "/nowhere", {}, errors), 2);
    Ids_t created;
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(m->CopyFromModel(m.folder + "/other", "1", created), 1);
        ASSERT_EQ(created.size(), 2u);
        EXPECT_EQ(store::Db().Get<db_part_s>(created[0])->name, "THEIRS");
        std::string partner;
        EXPECT_TRUE(m->GetAttribute(created[0], "AD_clash_with", partner));
        // Each copy has to point to the copy of POST made in the same go, and not to the original
        // or to the one of the turn before.
        EXPECT_EQ(partner, std::to_string(created[1]));
    }
    // Three parts after the import and two more for each of the two copies.
    EXPECT_EQ(store::Db().Count(DB_PART), 7u);
    // The second argument picks phases. The other model has no parts in phases 2 to 9, so nothing
    // is copied and the result is 0.
    EXPECT_EQ(m->CopyFromModel(m.folder + "/other", "2-9", created), 0);
    EXPECT_TRUE(m->HasUnsavedChanges());
}

// The open model has the groups Snow and Crane, both of the snow kind. The other model has a Snow
// of the same kind and a Crane of another. Loads may join a group only if name and kind agree.
TEST(Exchange, LoadsOfAnotherModelComeIntoTheGroupOfTheirName) {
    enum { LiveLoad = 1005, SnowLoad = 1012 };
    const OpenModel m("open");
    const auto addGroup = [](const char* name, int kind) {
        db_loadgroup_s group;
        group.name = name;
        group.kind = kind;
        return store::Db().Insert(group);
    };
    const int snow = addGroup("Snow", SnowLoad);
    addGroup("Crane", SnowLoad);
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    std::filesystem::create_directory(m.folder + "/other");
    ASSERT_TRUE(openModel(m.folder + "/other/other.db1", true));
    beam(1000);
    for (const int group : {addGroup("Crane", LiveLoad), addGroup("Snow", SnowLoad)}) {
        db_load_s load;
        load.type = DB_LINE_LOAD;
        load.loadGroup = group;
        load.points = {{0, 0, 0}, {1000, 0, 0}};
        ASSERT_TRUE(store::Db().Insert(load));
    }
    m->CommitChanges();
    ASSERT_TRUE(saveModel());

    // The model is opened from its saved file for each turn, so the copy does not find what the
    // import brought. The expected result is written as !isWhole because success is 0 for the
    // import and 1 for the copy.
    for (const bool isWhole : {true, false}) {
        ASSERT_TRUE(openModel(m.path));
        unsigned errors = 0;
        Ids_t created;
        EXPECT_EQ(isWhole ? m->ImportModel(m.folder + "/other", {}, errors) : m->CopyFromModel(m.folder + "/other", "", created), !isWhole);
        const Ids_t loads = store::Db().Ids(DB_LINE_LOAD);
        ASSERT_EQ(loads.size(), 2u) << isWhole;
        std::set<std::string> groups;
        for (const int id : loads) groups.insert(store::Db().Get<db_loadgroup_s>(store::Db().Get<db_load_s>(id)->loadGroup)->name);
        // Snow agrees in both and is shared. The Crane that comes in is of another kind than the
        // one here, so it gets a name of its own, which makes three groups in all.
        EXPECT_EQ(groups, (std::set<std::string>{"Crane (2)", "Snow"})) << "one name stands for one kind";
        EXPECT_EQ(store::Db().Count(DB_LOADGROUP), 3u);
        // The id is that of the group that was here first, which shows that the load joined it and
        // not a second group of the same name.
        EXPECT_EQ(m->GetLoadsOfGroup(snow).size(), 1u);
    }
}

// The copy is made before an assembly is formed and a plate of the connection is deleted.
// Importing this older state must neither undo the assembly nor bring back the plate with its cut
// and weld.
TEST(Exchange, AnOlderCopyLeavesAssembliesAndConnectionsAsTheyAre) {
    const OpenModel m("mine");
    const Ids_t parts{beam(1000), beam(2000)};
    const int plate = beam(100);
    db_joint_c_tag joint;
    joint.main = parts[0];
    store::HeaderChange_s made;
    made.father = store::Db().Insert(joint);
    // Makes the plate a piece of the connection after the fact, as the connection here was
    // inserted as a bare row and has not built anything itself.
    store::Db().SetHeader(plate, made);
    const Vector_c corner[3] = {{50, 0, 0}, {50, 100, 0}, {50, 0, 100}};
    db_weld_s weld;
    ASSERT_TRUE(m->CreateLineCut(plate, corner) && m->CreateWeld(weld, parts[0], plate));  // by the user
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    std::filesystem::create_directory(m.folder + "/copy");
    std::filesystem::copy_file(m.path, m.folder + "/copy/copy.db1");
    ASSERT_TRUE(m->GetAssemblyService()->MakeAssembly(parts));
    ASSERT_TRUE(m->DeleteObject(plate));
    m->CommitChanges();
    const std::string before = modelContent();
    unsigned errors = 0;
    // The result for nothing new: all that the copy still has, including the plate, is older than
    // what was done here.
    EXPECT_EQ(m->ImportModel(m.folder + "/copy", {}, errors), 3);
    EXPECT_EQ(modelContent(), before);

    // The copy takes the connection as it is now.
    store::HeaderChange_s later;
    // Sets the connection to a later time than it has in the copy, so that its present state,
    // without the plate, counts as the newer one.
    later.modified = store::Db().Find(*made.father)->modified + 10;
    store::Db().SetHeader(*made.father, later);
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    ASSERT_TRUE(openModel(m.folder + "/copy/copy.db1"));
    ASSERT_EQ(store::Db().Count(DB_PART), 3u);
    // Now the import goes the other way, into the copy. The plate leaves with the newer state of
    // its connection, so three parts become two.
    EXPECT_EQ(m->ImportModel(m.folder, {}, errors), 0);
    EXPECT_EQ(store::Db().Count(DB_PART), 2u);
}

// Of four parts only the beam lies outside phase 2. Copying that phase must bring the other three
// and shorten or leave out whatever reached across to the beam: a weld, a connection and one
// bolted part.
TEST(Exchange, APhaseOfAnotherModelComesWithoutWhatItsNeighboursHeld) {
    const OpenModel m("open");
    ASSERT_TRUE(saveModel());
    const std::string other = m.folder + "/other.db1";
    ASSERT_TRUE(openModel(other, true));
    db_part_s given;
    given.profile = "PL10*100";
    const int beam = m->CreateBeam(given, {0, 0, 0}, {6000, 0, 0}), rib = m->CreateBeam(given, {0, 0, 0}, {0, 0, 300}),
              lug = m->CreateBeam(given, {0, 0, 300}, {0, 0, 400}), ear = m->CreateBeam(given, {0, 0, 400}, {0, 0, 500});
    db_weld_s toBeam, toRib;
    toRib.connectAssemblies = 1;
    ASSERT_TRUE(beam && ear && m->CreateWeld(toBeam, beam, rib) && m->CreateWeld(toRib, rib, lug));
    db_bolt_s bolts;
    bolts.size = 20;
    bolts.standard = "7990";
    // One bit for each bolted part: 4 is the third bit and so means the third part, the ear.
    bolts.slots = 4;
    ASSERT_TRUE(m->CreateBolts(bolts, {beam, lug, ear}, {0, 0, 400}, {0, 0, 500}));
    db_joint_c_tag joint;
    joint.joint_no = 144;
    joint.main = beam;
    joint.secondaries = {rib};
    ASSERT_TRUE(store::Db().Insert(joint));
    db_phase_c_tag phase;
    phase.number = 2;
    phase.name = "ROOF";
    db_lot_c_tag first;
    first.number = 7;
    first.name = "WEST";
    const int lot = store::Db().Insert(first);
    ASSERT_TRUE(store::Db().Insert(phase) && lot);
    // Puts everything but the beam into phase 2 and the lot, whatever type it has. Rows that are
    // not of the common object type, such as the lot itself, have no phase and are passed over.
    for (const int id : store::Db().Ids())
        if (id != beam && store::Db().Get<db_object_s>(id)) {
            // The store's row is read only, so it is cloned with its full type. The casts to a
            // reference below would throw for a wrong type, which the condition above rules out.
            const std::shared_ptr<store::Record_s> record = store::Db().Find(id)->record->Clone();
            dynamic_cast<db_object_s&>(*record).phase = 2;
            dynamic_cast<db_object_s&>(*record).lot = lot;
            ASSERT_TRUE(store::Db().Update(*record));
        }
    m->CommitChanges();
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    Ids_t created;
    ASSERT_EQ(m->CopyFromModel(other, "2", created), 1);
    EXPECT_EQ(store::Db().Count(DB_PART), 3u);
    // Counts the parts whose lot has the number 7. The lot was not in the open model, so it has to
    // come along with them.
    EXPECT_EQ(std::ranges::count(store::Db().Ids(DB_PART), 7, [&](int id) { return m->GetLotNumberOfObject(id); }), 3);
    EXPECT_EQ(m->GetPhaseName(2), "ROOF");
    // The weld between rib and lug came. The one to the beam had one end outside the phase and was
    // left out, as was the connection whose main part is the beam.
    EXPECT_EQ(store::Db().Count(DB_WELDING), 1u);
    EXPECT_EQ(store::Db().Count(DB_JOINT), 0u);
    ASSERT_EQ(store::Db().Count(DB_SCREW), 1u);
    const db_bolt_s& copy = *store::Db().Get<db_bolt_s>(store::Db().Ids(DB_SCREW)[0]);
    EXPECT_EQ(copy.parts.size(), 2u);
    // Without the beam the list holds lug and ear, so the ear moves from third to second place and
    // its bit from 4 to 2. Left at 4, it would point past the end of the list.
    EXPECT_EQ(copy.slots, 2) << "still in the last part";
    // Rib and lug are joined by their weld into one assembly and the ear forms the other. Each
    // must have a main part although the beam is missing.
    EXPECT_EQ(store::Db().Count(DB_ASSEMBLY), 2u);
    for (const int id : store::Db().Ids(DB_ASSEMBLY)) EXPECT_TRUE(store::Db().Get<db_assembly_s>(id)->mainObject);
}

// The later version keeps SAME, changes MOVED, lacks GONE and adds NEW. The plan marks these
// differences, and accepting them all must lead to exactly the parts of that version, with the
// same guids.
TEST(Exchange, APlanIsAcceptedPieceByPiece) {
    const OpenModel m("open");
    for (const char* name : {"SAME", "MOVED", "GONE"}) addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string next = m.folder + "/next.db1";
    std::filesystem::copy_file(m.path, next);
    ASSERT_TRUE(openModel(next));
    change("MOVED", [](db_part_s& part) { part.profile = "HEA400"; });
    store::Db().Erase(partNamed("GONE"));
    addPart("NEW", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const auto wanted = partsByGuid();

    ASSERT_TRUE(openModel(m.path));
    PlanService_c& plans = m->Plans();
    const int plan = plans.Create("week 12", 1);
    ASSERT_TRUE(plan);
    // A name can be used for one plan only; a second attempt gives 0.
    EXPECT_EQ(plans.Create("week 12", 1), 0);
    ASSERT_TRUE(plans.Import(next));
    ASSERT_EQ(plans.Execute(plan), 1);
    // Only the lowest four bits are compared: 8 for an unchanged part, 2 for a changed one and 4
    // for one that the later version no longer has.
    EXPECT_EQ(m->GetChangeFlags(partNamed("SAME")) & 0xfu, 8u);
    EXPECT_EQ(m->GetChangeFlags(partNamed("MOVED")) & 0xfu, 2u);
    EXPECT_EQ(m->GetChangeFlags(partNamed("GONE")) & 0xfu, 4u);
    // An ignored part is passed over by AcceptAll and keeps its state, yet it stays in the plan:
    // once the mark is lifted, the next AcceptAll takes it.
    EXPECT_TRUE(plans.Ignore(partNamed("MOVED")));
    EXPECT_GT(plans.AcceptAll(), 0);
    EXPECT_EQ(store::Db().Get<db_part_s>(partNamed("MOVED"))->profile, "HEA300") << "ignored";
    EXPECT_TRUE(plans.Unignore(partNamed("MOVED")));
    EXPECT_GT(plans.AcceptAll(), 0);
    plans.Close(true);
    EXPECT_EQ(partsByGuid(), wanted);
}

// Parts are accepted singly, and each has to bring the lot it belongs to. One lot has a number
// that is free here, the other has number 3, which this model has given to a lot of its own.
TEST(Exchange, WhatIsAcceptedAloneComesWithItsLot) {
    const OpenModel m("open");
    for (const char* name : {"RAFTER", "POST"}) addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string next = m.folder + "/next.db1";
    std::filesystem::copy_file(m.path, next);
    const auto makeLot = [](int number, const char* name) {
        db_lot_c_tag lot;
        lot.number = number;
        lot.name = name;
        return store::Db().Insert(lot);
    };
    ASSERT_TRUE(openModel(next));
    // Both lots are made as the list is built, before the first part is changed, and are handed on
    // as row ids.
    for (const auto& [part, lot] : {std::pair("RAFTER", makeLot(2, "ROOF")), std::pair("POST", makeLot(3, "THEIRS"))})
        change(part, [&](db_part_s& one) { one.lot = lot; });
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    const int ours = makeLot(3, "OURS");
    m->CommitChanges();
    PlanService_c& plans = m->Plans();
    const int plan = plans.Create("week 12", 1);
    ASSERT_TRUE(plans.Import(next));
    ASSERT_TRUE(plans.Open(plan));
    // The expected numbers: ROOF keeps 2, while THEIRS becomes 4.
    for (const auto& [part, lot] : {std::pair("RAFTER", 2), std::pair("POST", 4)}) {  // where ours is the third
        EXPECT_TRUE(plans.Accept(partNamed(part)));
        m->CommitChanges();
        EXPECT_EQ(m->GetLotNumberOfObject(partNamed(part)), lot);
        EXPECT_EQ(m->GetChangeFlags(partNamed(part)), 0x88u) << part << " isn't listed again";
    }
    EXPECT_EQ(store::Db().Get<db_lot_c_tag>(ours)->name, "OURS");
    plans.Close(true);
}

// The user accepts a cut only. The planes that bound it are rows of their own and have to come
// with it, at first when the cut is new and later when just one of its ends has moved.
TEST(Exchange, ACutIsAcceptedWithThePlanesThatEndIt) {
    const OpenModel m("open");
    for (const char* name : {"BEAM", "POST"}) addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string next = m.folder + "/next.db1";
    std::filesystem::copy_file(m.path, next);
    ASSERT_TRUE(openModel(next));
    // Three points of a plane across the beam at x = 3000. POST is fitted to it before it is used
    // for the cut, so that the cut has an end there.
    const Vector_c end[] = {{3000, 0, 0}, {3000, 100, 0}, {3000, 0, 100}};
    ASSERT_TRUE(m->CreateFitting(partNamed("POST"), end));
    const int theirs = m->CutPartWithPart(partNamed("BEAM"), partNamed("POST"));
    // The guid is what finds the cut in both models and in the comparison store; its id need not
    // be the same there.
    const store::Guid_s guid = store::Db().Find(theirs)->guid;
    m->CommitChanges();

    // Begins by saving the model that is open, which at both calls is the later version, and only
    // then goes back to the first. The plan imports the file, so unsaved changes would not be in
    // it. Each call needs a new plan name.
    const auto accept = [&](const char* name) {  // the cut alone
        ASSERT_TRUE(saveModel() && openModel(m.path));
        PlanService_c& plans = m->Plans();
        const int plan = plans.Create(name, 1);
        ASSERT_TRUE(plans.Import(next) && plans.Open(plan));
        // What is to be accepted is looked up in the comparison store, as a new cut has no row in
        // the model yet.
        EXPECT_TRUE(plans.Accept(store::Db(store::DB_COMPARE).Find(guid)->id));
        m->CommitChanges();
        plans.Close(true);
    };
    // Exactly one plane must refer to the cut. A second one would mean that the old plane had
    // stayed beside the moved one.
    const auto isEndedAt = [&](double x) {
        const Ids_t planes = store::Db().Referrers(store::Db().Find(guid)->id, DB_FITTING);
        return planes.size() == 1 && store::Db().Get<db_cut_s>(planes[0])->p[0].x == x;
    };
    accept("new");
    EXPECT_TRUE(isEndedAt(3000));
    // Moving the end by 500 takes it from 3000 to 3500. The first model is saved before, so the
    // cut accepted above is still there when the second plan is made.
    ASSERT_TRUE(saveModel() && openModel(next) && m->MoveSubObject(theirs, 2, 0, {500, 0, 0}) && m->CommitChanges());
    accept("lengthened");
    EXPECT_TRUE(isEndedAt(3500));
}

// Both sides have gone on from one copy. The plan may bring what the others did, but it must not
// undo what was done only here, nor delete a part that has been changed or bolted here since.
TEST(Exchange, APlanLeavesAloneWhatOnlyTheUserHasDone) {
    const OpenModel m("open");
    for (const char* name : {"SAME", "OURS", "THEIRS", "GONE THERE", "GONE HERE", "GONE, BUT CHANGED", "GONE, BUT BOLTED"})
        addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string copy = m.folder + "/copy.db1";
    std::filesystem::copy_file(m.path, copy);
    const auto setProfile = [](const char* name, const char* profile) { change(name, [&](db_part_s& part) { part.profile = profile; }); };
    const auto erase = [&](const char* name) { EXPECT_TRUE(m->DeleteObject(partNamed(name))); };

    ASSERT_TRUE(openModel(copy));
    for (const char* name : {"GONE THERE", "GONE, BUT CHANGED", "GONE, BUT BOLTED"}) erase(name);
    setProfile("THEIRS", "HEA400");
    const int theirNew = addPart("NEW THERE", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    erase("GONE HERE");
    setProfile("OURS", "HEA500");
    setProfile("GONE, BUT CHANGED", "HEA500");
    db_bolt_s bolts;
    bolts.parts = {partNamed("GONE, BUT BOLTED")};
    ASSERT_TRUE(store::Db().Insert(bolts));
    // New parts are added until their ids reach the id of the new part in the copy. So the same
    // number stands for different objects in the two files, and opening the plan has to sort that
    // out.
    int ourNew = 0;
    while (ourNew < theirNew) ourNew = addPart("NEW HERE", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();

    const auto content = [] {
        std::multiset<std::string> parts;
        for (const int id : store::Db().Ids(DB_PART))
            if (const auto* part = store::Db().Get<db_part_s>(id); part->name != "NEW HERE") parts.insert(part->name + " " + part->profile);
        return parts;
    };
    const auto before = content();
    // The number of parts just added depends on how the ids fall, so it is measured and not
    // written down. The parts called NEW HERE are kept out of the lists for the same reason.
    const size_t newHere = store::Db().Count(DB_PART) - before.size();
    PlanService_c& plans = m->Plans();
    const int plan = plans.Create("week 12", 1);
    // The plan is committed by itself, apart from the accepting that follows. One step back can
    // then undo the accepting and leave the plan in place.
    m->CommitChanges();
    ASSERT_TRUE(plans.Import(copy));
    ASSERT_TRUE(plans.Open(plan));
    for (const int id : store::Db(store::DB_COMPARE).Ids()) {
        const store::Object_s* same = store::Db().Find(id);
        EXPECT_TRUE(!same || same->guid == store::Db(store::DB_COMPARE).Find(id)->guid) << "a number means one object in both";
    }
    EXPECT_EQ(m->GetChangeFlags(partNamed("NEW HERE")), 0x88u);
    EXPECT_EQ(m->GetChangeFlags(partNamed("OURS")), 0x88u);
    EXPECT_GT(plans.AcceptAll(), 0);
    m->CommitChanges();
    EXPECT_EQ(plans.Count(usualPlanActions), 0);
    EXPECT_EQ(content(), (std::multiset<std::string>{"SAME HEA300", "OURS HEA500", "THEIRS HEA400", "GONE, BUT CHANGED HEA500",
                                                     "GONE, BUT BOLTED HEA300", "NEW THERE HEA300"}));
    // GONE THERE leaves and NEW THERE arrives, so the number of listed parts stays six.
    EXPECT_EQ(store::Db().Count(DB_PART), 6 + newHere);
    // The whole accepting is one step for undo. Afterwards the model is as before, and the plan
    // must offer its actions again.
    EXPECT_EQ(store::Db().Journal().Step(0), 0);
    EXPECT_EQ(content(), before);
    EXPECT_GT(plans.Count(usualPlanActions), 0);
    plans.Close(false);
}

// Two versions of one part are loaded one after the other under the same id. The second result
// must come from the second version and not from a shape worked out for the first.
TEST(Exchange, AComparedPartHasTheShapeOfTheLatestVersion) {
    const OpenModel m("open");
    const int part = addPart("BEAM", "PL20*200", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string theirs = m.folder + "/theirs.db1", next = m.folder + "/next.db1";
    std::filesystem::copy_file(m.path, theirs);
    change("BEAM", [](db_part_s& beam) { beam.profile = "PL40*200"; });
    ASSERT_TRUE(saveModel());
    std::filesystem::copy_file(m.path, next);
    const auto volumeIn = [&](const std::string& version) {
        EXPECT_TRUE(m->LoadComparison(version));
        double volume = 0;
        {
            // While the guard lives, the model's functions work on the comparison store. The inner
            // block ends it before the comparison is closed.
            const store::DbGuard guard(store::DB_COMPARE);
            volume = m->GetMass(part).volume;
        }
        m->CloseComparison();
        return volume;
    };
    // The volume is thickness by width by length: 20 * 200 * 6000 is 24 million, and twice that
    // for the plate of 40.
    EXPECT_NEAR(volumeIn(theirs), 20 * 200 * 6000., 1);
    EXPECT_NEAR(volumeIn(next), 40 * 200 * 6000., 1);
}

// The plan deletes a girder that the user has changed here. The girder stays, so it must stay in
// the connection as well, although the copy's version of the connection names only the other one.
TEST(Exchange, AGirderThatThePlanDeletesButTheUserChangedStaysConnected) {
    static struct Application_s : ModelCB_i {
        int ExecuteJoint(db_joint_c_tag& joint) override {  // a plate for each girder
            for (size_t i = 0; i < joint.secondaries.size(); ++i) {
                db_part_s plate;
                plate.profile = "PL10";
                const double x = 100. * static_cast<double>(i);
                EXPECT_GT(Model_i::Get()->CreatePlate(plate, {{x, 0, 0}, {x, 200, 0}, {x, 200, 200}, {x, 0, 200}}), 0);
            }
            return 1;
        }
    } application;
    ModelCB_i::RegisterModelCB(&application);
    const OpenModel m("open");
    const int column = beam(3000), left = beam(6000, 500), right = beam(6000, 1000);
    db_joint_c_tag joint;
    joint.joint_no = 144;
    const int id = m->InsertComponent(joint, column, {left, right}, {});
    ASSERT_GT(id, 0);
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string copy = m.folder + "/copy.db1";
    std::filesystem::copy_file(m.path, copy);
    const auto strengthen = [](int part) {
        db_part_s changed = *store::Db().Get<db_part_s>(part);
        changed.profile = "HEA400";
        EXPECT_TRUE(store::Db().Update(changed));
        Model_i::Get()->CommitChanges();
    };

    ASSERT_TRUE(openModel(copy));
    strengthen(left);
    EXPECT_TRUE(m->DeleteObject(right));
    m->CommitChanges();
    // Column and left girder with a single plate: the connection has run again and lost the plate
    // of the deleted girder.
    EXPECT_EQ(store::Db().Count(DB_PART), 3u);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    strengthen(right);
    PlanService_c& plans = m->Plans();
    const int plan = plans.Create("week 12", 1);
    m->CommitChanges();
    ASSERT_TRUE(plans.Import(copy) && plans.Open(plan));
    EXPECT_GT(plans.AcceptAll(), 0);
    m->CommitChanges();
    EXPECT_EQ(store::Db().Get<db_part_s>(left)->profile, "HEA400");
    // Both girders in their old order, although the accepted version knew only the left one.
    EXPECT_EQ(store::Db().Get<db_joint_c_tag>(id)->secondaries, (Ids_t{left, right}));
    // Three members and two plates. The connection has been built from the merged list and not
    // taken over with the one plate it had in the copy.
    EXPECT_EQ(store::Db().Count(DB_PART), 5u) << "with a plate each";
    // Closed and opened again, the plan compares anew. The girder that was kept here still differs
    // from the copy, but it must not be offered again.
    EXPECT_TRUE(plans.Close(true) && plans.Open(plan));
    EXPECT_EQ(plans.Count(usualPlanActions), 0) << "what is settled does not come up again";
    plans.Close(true);
}

// A placed component refers to a definition in the library, which is a store of its own. Accepting
// the component must bring the definition too, and the reference must lead to the row in this
// model's library.
TEST(Exchange, APlanBringsCustomComponentsWithTheirDefinition) {
    const OpenModel m("open");
    beam(3000);
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string copy = m.folder + "/copy.db1";
    std::filesystem::copy_file(m.path, copy);
    ASSERT_TRUE(openModel(copy));
    ASSERT_GT(m->DefineCustomPart("Bracket", "", {beam(500)}, {{0, 0, 0}}, true), 0);
    m->CommitChanges();
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    PlanService_c& plans = m->Plans();
    const int plan = plans.Create("week 12", 1);
    m->CommitChanges();
    ASSERT_TRUE(plans.Import(copy) && plans.Open(plan));
    // Opening the plan alone does not touch the library; the definition comes with the accepting.
    EXPECT_EQ(m->FindDefinition("Bracket"), 0);
    EXPECT_GT(plans.AcceptAll(), 0);
    m->CommitChanges();
    const Ids_t brackets = store::Db().Ids(DB_MACRO);
    ASSERT_EQ(brackets.size(), 1u);
    EXPECT_GT(m->FindDefinition("Bracket"), 0);
    EXPECT_EQ(store::Db().Get<db_macro_c_tag>(brackets[0])->definition, m->FindDefinition("Bracket"));
    // Building the component again from the definition proves that its members came too. The beam
    // and the bracket's own beam make two parts.
    EXPECT_TRUE(m->UpdateInstance(brackets[0]));
    EXPECT_EQ(store::Db().Count(DB_PART), 2u);
    plans.Close(true);
}

// Models pass back and forth twice. After the first round both have HEA400 for X and Y. Then only
// eva changes them to HEA500, so the second plan from udo has nothing newer to offer and must not
// bring HEA400 back, while udo has to receive HEA500.
TEST(Exchange, NobodyGetsHisOwnOldWorkBackWhenModelsAreExchangedAgain) {
    const OpenModel m("eva");
    for (const char* name : {"X", "Y"}) addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1";
    std::filesystem::copy_file(m.path, udo);
    const auto work = [&](const std::string& model, std::initializer_list<const char*> parts, const char* profile) {
        ASSERT_TRUE(openModel(model));
        for (const char* name : parts) change(name, [&](db_part_s& part) { part.profile = profile; });
        ASSERT_TRUE(saveModel());
    };
    // Takes all that one model has to offer into another and saves the result, so that the next
    // round starts from it. The name must be new each time, as a plan name cannot be used twice.
    const auto take = [&](const std::string& into, const std::string& from, const char* name) {
        ASSERT_TRUE(openModel(into));
        PlanService_c& plans = m->Plans();
        const int plan = plans.Create(name, 1);
        m->CommitChanges();
        ASSERT_TRUE(plans.Import(from) && plans.Open(plan));
        plans.AcceptAll();
        m->CommitChanges();
        EXPECT_TRUE(plans.Close(true));
        ASSERT_TRUE(saveModel());
    };
    work(udo, {"X"}, "HEA400");
    work(m.path, {"Y"}, "HEA400");
    take(m.path, udo, "first from udo");
    take(udo, m.path, "first from eva");
    work(m.path, {"X", "Y"}, "HEA500");
    take(m.path, udo, "second from udo");
    for (const char* name : {"X", "Y"}) EXPECT_EQ(store::Db().Get<db_part_s>(partNamed(name))->profile, "HEA500") << name;
    take(udo, m.path, "second from eva");
    for (const char* name : {"X", "Y"}) EXPECT_EQ(store::Db().Get<db_part_s>(partNamed(name))->profile, "HEA500") << name;
}

// A definition consists of a row and its members. When two sides have stored it anew, the members
// of one version must replace those of the other and not add to them, and the components placed in
// the model must be built from the version that holds.
TEST(Exchange, ACustomComponentThatTwoHaveEditedHasItsMembersOnce) {
    const OpenModel m("eva");
    const int instance = m->DefineCustomPart("Bracket", "", {beam(500), beam(700, 200)}, {{0, 0, 0}}, true);
    m->CommitChanges();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    const auto members = [&] { return store::Db(store::DB_LIBRARY).Children(m->FindDefinition("Bracket")).size(); };
    // The number of members to compare with all through the test, taken before anyone has edited
    // the definition.
    const size_t usual = members();
    // Edits the first part of the model, which belongs to the placed component, and stores that
    // component as the new definition under its old name. Storing must already replace the
    // members, which the last check makes sure of.
    const auto save = [&](const char* profile) {
        db_part_s part = *store::Db().Get<db_part_s>(store::Db().Ids(DB_PART).at(0));
        part.profile = profile;
        ASSERT_TRUE(store::Db().Update(part) && m->StoreDefinition(instance, "Bracket", {}));
        m->CommitChanges();
        ASSERT_EQ(members(), usual);
    };
    const auto profilesIn = [](int component) {
        std::multiset<std::string> profiles;
        for (const int id : store::Db().Children(component))
            if (const auto* part = store::Db().Get<db_part_s>(id)) profiles.insert(part->profile);
        return profiles;
    };
    // One member has been edited, the other keeps the profile that beam() gives it.
    const std::multiset<std::string> edited{"IPE200", "HEA300"};
    ASSERT_TRUE(openModel(udo));
    save("IPE200");
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());

    // In the first turn only the packet has a new definition, in the second this side has edited
    // it too. The model is opened from its file each time, so the second turn does not see the
    // first.
    for (const bool hasOwn : {false, true}) {
        ASSERT_TRUE(openModel(m.path));
        if (hasOwn) save("IPE400");
        db_macro_c_tag placed;
        placed.name = "Bracket";
        placed.joint_no = -1;
        placed.definition = m->FindDefinition("Bracket");
        placed.points = {{0, 5000, 0}};
        ASSERT_TRUE(m->InsertMacro(placed, macroInput_t(), nullptr) && m->CommitChanges());
        readIn(fromUdo);
        EXPECT_EQ(members(), usual) << hasOwn;
        // InsertMacro has filled in the id of the placed component. It was built from the older
        // definition before the packet came, so its members have to be made anew while reading.
        EXPECT_EQ(profilesIn(placed.id), edited) << "Udo doesn't know it, so it is built here";
        EXPECT_TRUE(m->RunComponent(instance));
        EXPECT_EQ(profilesIn(instance), edited) << hasOwn;
        m->CommitChanges();
    }
    // The version stored here in the second turn gave way to the packet's, so its profile must be
    // found in the log.
    EXPECT_NE(readFile(m.folder + "/conflict.log").find("IPE400"), std::string::npos);
    writeOut(fromEva);
    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    EXPECT_EQ(members(), usual);

    // The same when a whole model is imported.
    save("IPE500");
    ASSERT_TRUE(saveModel());
    const std::string other = m.folder + "/other/other.db1";
    std::filesystem::create_directory(m.folder + "/other");
    std::filesystem::copy_file(udo, other);
    for (const bool takes : {false, true}) {
        ASSERT_TRUE(openModel(m.path));
        save("IPE600");
        unsigned errors = 0;
        // The callback answers whether the other version is to be taken. Either answer must leave
        // one set of members.
        m->ImportModel(
            m.folder + "/other", [&](int) { return takes; }, errors);
        EXPECT_EQ(members(), usual) << takes;
    }
}

// Both sides store a sketch and two components under the same names without knowing of each other.
// A sketch of one name can exist once, so the first one holds. Components with equal content
// become one, and with different content the later one gets a new name.
TEST(Exchange, WhatTwoHaveStoredUnderOneNameIsOneThing) {
    const OpenModel m("eva");
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    const store::Store_c& library = store::Db(store::DB_LIBRARY);
    // The sketch differs in its width and the component Other in the length of one beam, while
    // Bracket is the same on both sides.
    const auto work = [&](double width, double ofOther) {
        db_sketch_s sketch;
        sketch.name = "HAT";
        const int id = store::Db(store::DB_LIBRARY).Insert(sketch);
        db_sketch_item_s line;
        line.sketch = id;
        line.points = {{0, 0, 0}, {width, 0, 0}};
        ASSERT_TRUE(store::Db(store::DB_LIBRARY).Insert(line, id));
        for (const char* name : {"Bracket", "Other"})
            ASSERT_TRUE(m->DefineCustomPart(name, "", {beam(500), beam(*name == 'B' ? 700 : ofOther, 200)}, {{0, 0, 0}}, true));
        m->CommitChanges();
    };
    const auto expectOne = [&] {
        ASSERT_EQ(library.Ids(DB_SKETCH_ITEM).size(), 1u);
        EXPECT_EQ(library.Get<db_sketch_item_s>(library.Ids(DB_SKETCH_ITEM)[0])->points[1].x, 200) << "who was first holds";
        std::multiset<std::string> names;
        for (const DefinitionRow_s& row : m->GetDefinitions()) names.insert(row.name);
        EXPECT_EQ(names, (std::multiset<std::string>{"Bracket", "Other", "Other_2"})) << "of different content both stay";
        // One definition now serves the components of both sides, so it has two instances.
        EXPECT_EQ(m->GetInstances("Bracket", 0).size(), 2u);
        for (const char* name : {"Other", "Other_2"}) {
            const Ids_t instances = m->GetInstances(name, 0);
            ASSERT_EQ(instances.size(), 1u);
            EXPECT_EQ(store::Db().Get<db_macro_c_tag>(instances[0])->name, name);
            double longest = 0;
            for (const int part : store::Db().Children(instances[0]))
                if (const auto* piece = store::Db().Get<db_part_s>(part))
                    longest = std::max(longest, store::Db().Get<db_point_s>(piece->end)->p.x);
            // The sixth character is the terminating zero in "Other" and an underscore in
            // "Other_2". So the packet's component with its beam of 800 keeps the name, and the
            // one made here with 900 is renamed.
            EXPECT_EQ(longest, name[5] ? 900 : 800);
        }
    };
    ASSERT_TRUE(openModel(udo));
    work(200, 800);
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    work(300, 900);
    const std::string before = modelContent();
    TakeConflicts();
    {
        // The attempt that is taken back must also restore the library: names, sketch and
        // references as they were.
        const auto sharing = m->CreateSharingHandler();
        sharing->PrepareReadIn();
        ASSERT_TRUE(sharing->ReadIn(1, fromUdo).success);
        sharing->CommitReadIn(false);
        EXPECT_EQ(modelContent(), before);
    }
    readIn(fromUdo);
    expectOne();
    std::set<std::string> told;
    // Cuts each description off before " id", since the ids that follow depend on the model. The
    // set then holds each text once.
    for (const Conflict_s& conflict : TakeConflicts()) told.insert(conflict.object.substr(0, conflict.object.find(" id")));
    EXPECT_EQ(told, (std::set<std::string>{"Detail (Bracket)", "Detail Other_2", "Sketch HAT"})) << "two brackets in one place";
    writeOut(fromEva);

    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    expectOne();
}

// Both definitions are deleted by one side while the other places one of them. The definition in
// use must come back for both with its members, and the other must be gone for both.
TEST(Exchange, ADeletedComponentIsGoneForAllUnlessOneHasPlacedIt) {
    const OpenModel m("eva");
    for (const char* name : {"Needless", "Needed"}) {
        const int instance = m->DefineCustomPart(name, "", {beam(500), beam(700, 200)}, {{0, 0, 0}}, true);
        // Deletes the placed component only. The definition stays in the library, so nothing in
        // the model uses it when the copy is made.
        ASSERT_TRUE(m->DeleteObject(instance) && m->CommitChanges());
    }
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    // One definition is left, with one reference to it from model and library together. At least
    // two children show that it came back with its members and not as a bare row.
    const auto expectNeeded = [&] {
        ASSERT_EQ(m->GetDefinitions().size(), 1u);
        const int definition = m->FindDefinition("Needed");
        EXPECT_EQ(store::Db(store::DB_LIBRARY).Referrers(definition).size() + store::Db().Referrers(definition).size(), 1u);
        EXPECT_GE(store::Db(store::DB_LIBRARY).Children(definition).size(), 2u);
    };
    ASSERT_TRUE(openModel(udo));
    for (const char* name : {"Needless", "Needed"}) ASSERT_TRUE(m->DeleteDefinition(name));
    // Besides adding a part, beam() commits, which takes in the two deletions before the packet is
    // written.
    beam(1000);
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    const auto place = [&] {
        db_macro_c_tag placed;
        placed.name = "Needed";
        placed.joint_no = -1;
        placed.definition = m->FindDefinition("Needed");
        placed.points = {{0, 5000, 0}};
        ASSERT_TRUE(m->InsertMacro(placed, macroInput_t(), nullptr) && m->CommitChanges());
    };
    place();
    readIn(fromUdo);
    expectNeeded();
    writeOut(fromEva);
    ASSERT_TRUE(saveModel());
    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    expectNeeded();

    // Placed there before anybody knows that it is deleted here.
    ASSERT_TRUE(m->DeleteObject(m->GetInstances("Needed", 0).at(0)) && m->DeleteDefinition("Needed") && m->CommitChanges());
    ASSERT_TRUE(saveModel());
    // The component placed earlier is still here, since the udo model has deleted it without
    // writing a packet yet. A second one is now placed, and both sides have work that the other
    // does not know.
    ASSERT_TRUE(openModel(m.path));
    place();
    writeOut(packetFolder(m, "3"));
    ASSERT_TRUE(saveModel());
    ASSERT_TRUE(openModel(udo));
    readIn(packetFolder(m, "3"));
    db_macro_c_tag moved = *store::Db().Get<db_macro_c_tag>(m->GetInstances("Needed", 0).at(0));
    // What came from others is not sent back, so the component is moved to make it udo's own
    // change. Packet 4 then holds both the deletion of the definition and a component that needs
    // it.
    moved.points[0].x += 100;
    ASSERT_TRUE(store::Db().Update(moved) && m->CommitChanges());
    writeOut(packetFolder(m, "4"));
    ASSERT_TRUE(saveModel());
    ASSERT_TRUE(openModel(m.path));
    readIn(packetFolder(m, "4"));
    // The first component has been deleted by the packet and the second one stays, so a single
    // reference is left.
    expectNeeded();
    writeOut(packetFolder(m, "5"));
    ASSERT_TRUE(openModel(udo));
    readIn(packetFolder(m, "5"));
    expectNeeded();
}

// Like the test before, for sketches: a part uses a sketch through the name of its profile and not
// through a reference to its row, and this use has to keep the sketch as well.
TEST(Exchange, ADeletedSketchIsGoneForAllUnlessOneHasAPartOfIt) {
    const OpenModel m("eva");
    store::Store_c& library = store::Db(store::DB_LIBRARY);
    for (const char* name : {"TOP", "HAT"}) {
        db_sketch_s sketch;
        sketch.name = name;
        db_sketch_item_s line;
        line.sketch = library.Insert(sketch);
        line.points = {{0, 0, 0}, {200, 0, 0}};
        ASSERT_TRUE(library.Insert(line, line.sketch));
    }
    m->CommitChanges();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    // Gives the names of the sketches, each with a blank, and the number of their lines. "HAT 1"
    // is one sketch with its line, "0" an empty library; a line without its sketch would show in
    // the number.
    const auto left = [&] {
        std::string names;
        for (const int id : library.Ids(DB_SKETCH)) names += library.Get<db_sketch_s>(id)->name + " ";
        return names + std::to_string(library.Ids(DB_SKETCH_ITEM).size());
    };
    ASSERT_TRUE(openModel(udo));
    for (const char* name : {"TOP", "HAT"}) ASSERT_TRUE(coUserSection_c().Remove(name));
    m->CommitChanges();
    ASSERT_EQ(left(), "0");
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    // The profile HAT200*20 is made from the sketch HAT. Nothing uses TOP, so only that one is
    // deleted by the packet.
    addPart("RAIL", "HAT200*20", {0, 0, 0}, {3000, 0, 0});
    m->CommitChanges();
    readIn(fromUdo);
    EXPECT_EQ(left(), "HAT 1");
    writeOut(fromEva);
    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    EXPECT_EQ(left(), "HAT 1") << "it comes again, with the part";
}

// What is counted or stored outside the objects has to travel too. Three beams take the numbers 1
// to 3, so in the other model the next one has to be 4, or a number would be given twice.
TEST(Exchange, RunningNumbersGoOnWhereOthersHaveStopped) {
    const OpenModel m("eva");
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", packet = packetFolder(m, "1");
    std::filesystem::copy_file(m.path, udo);
    for (const int number : {1, 2, 3}) ASSERT_TRUE(m->SetSequenceNumber({"delivery", beam(1000 * number), number}, false));
    ASSERT_TRUE(m->StoreSurfacePattern({"Herringbone", 0, {"tile"}}) && m->CommitChanges());
    writeOut(packet);
    ASSERT_TRUE(openModel(udo));
    readIn(packet);
    EXPECT_EQ(m->GetNextSequenceNumber("delivery", 0), 4);
    EXPECT_EQ(m->GetSurfacePatterns()["Herringbone"].lines, std::vector<std::string>{"tile"});
}

// A component with a sketched section is taken from another model, by copying and by importing.
// The model it comes to has neither the sketch nor the definition, and then, in the second half,
// another definition of the same name.
TEST(Exchange, PartsOfAnotherModelComeWithTheirSectionsAndDefinitions) {
    const OpenModel m("open");
    ASSERT_TRUE(saveModel());
    std::filesystem::create_directory(m.folder + "/other");
    ASSERT_TRUE(openModel(m.folder + "/other/other.db1", true));
    store::Store_c& library = store::Db(store::DB_LIBRARY);
    db_sketch_s sketch;
    sketch.name = "HAT";
    const int id = library.Insert(sketch);
    const Vector_c corners[] = {{0, 0, 0}, {200, 0, 0}, {200, 10, 0}, {0, 10, 0}};
    for (int i = 0; i < 4; ++i) {
        db_sketch_item_s line;
        line.sketch = id;
        // The modulo closes the outline: the fourth line runs from the last corner back to the
        // first.
        line.points = {corners[i], corners[(i + 1) % 4]};
        ASSERT_TRUE(library.Insert(line, id));
    }
    // Has to come before the beam with the profile HAT is made, so that the stored sketch can be
    // found as a section.
    OfferStoredSketches();
    ASSERT_TRUE(m->DefineCustomPart("Bracket", "", {beam(500, 0, "HAT"), beam(700, 200)}, {{0, 0, 0}}, true) && m->CommitChanges());
    ASSERT_TRUE(saveModel());
    for (const bool isWhole : {false, true}) {
        ASSERT_TRUE(openModel(m.path));
        auto* const profiles = ::catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
        // Makes sure that the section is not left over from the other model or from the turn
        // before; otherwise the area below would prove nothing.
        ASSERT_FALSE(profiles->IsSketchedProfile("HAT"));
        unsigned errors = 0;
        Ids_t created;
        EXPECT_EQ(isWhole ? m->ImportModel(m.folder + "/other", {}, errors) : m->CopyFromModel(m.folder + "/other", "", created),
                  isWhole ? 0 : 1);
        // The outline is 200 by 10, which gives 2000.
        EXPECT_NEAR(profiles->GetCrossSectionArea("HAT", 0), 2000, 0.1);
        EXPECT_EQ(m->GetInstances("Bracket", 0).size(), 1u);
        EXPECT_TRUE(m->FindDefinition("Bracket"));
    }

    // One of the same name, but not the same: both go on.
    for (const bool isWhole : {false, true}) {
        ASSERT_TRUE(openModel(m.path));
        // The Bracket here has one beam, the one that comes has two. The newcomer becomes
        // Bracket_2, and each component must still be built from its own definition.
        ASSERT_TRUE(m->DefineCustomPart("Bracket", "", {beam(900)}, {{0, 0, 0}}, true) && m->CommitChanges());
        unsigned errors = 0;
        Ids_t created;
        EXPECT_EQ(isWhole ? m->ImportModel(m.folder + "/other", {}, errors) : m->CopyFromModel(m.folder + "/other", "", created),
                  isWhole ? 0 : 1);
        for (const char* name : {"Bracket", "Bracket_2"}) {
            const Ids_t instances = m->GetInstances(name, 0);
            ASSERT_EQ(instances.size(), 1u) << name;
            EXPECT_TRUE(m->RunComponent(instances[0]));
            EXPECT_EQ(store::Db().Children(instances[0]).size(), store::Db(store::DB_LIBRARY).Children(m->FindDefinition(name)).size());
        }
        if (isWhole) continue;
        // Copied once more, the definition is recognised as the one already renamed. Its component
        // joins Bracket_2, and no third definition is made.
        ASSERT_EQ(m->CopyFromModel(m.folder + "/other", "", created), 1);
        ASSERT_EQ(m->GetInstances("Bracket_2", 0).size(), 2u);
        for (const int id : m->GetInstances("Bracket_2", 0)) EXPECT_EQ(store::Db().Get<db_macro_c_tag>(id)->name, "Bracket_2");
    }
}

// One record is changed by both sides in the same field, which would otherwise be a conflict. From
// A, B, C one side takes out A and the other B, and each adds a part. Removals and additions are
// merged, so C and the two new parts remain.
TEST(Exchange, AListThatTwoHaveChangedHasWhatEachOfThemWants) {
    const OpenModel m("eva");
    const auto add = [](const char* name, double y) { return addPart(name, "HEA300", {0, y, 0}, {6000, y, 0}); };
    db_task_s task;
    task.objects = {add("A", 1000), add("B", 2000), add("C", 3000)};
    ASSERT_TRUE(store::Db().Insert(task) && m->CommitChanges());
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    // Hides the helper of the same name within this test. It takes one part out of the task's list
    // and adds a new one, but the part taken out stays in the model.
    const auto change = [&](const char* out, const char* in, double y) {
        db_task_s changed = *store::Db().Get<db_task_s>(store::Db().Ids(DB_TASK).at(0));
        std::erase(changed.objects, partNamed(out));
        changed.objects.push_back(add(in, y));
        ASSERT_TRUE(store::Db().Update(changed) && m->CommitChanges());
    };
    const auto expectBoth = [] {
        std::multiset<std::string> names;
        for (const int id : store::Db().Get<db_task_s>(store::Db().Ids(DB_TASK).at(0))->objects)
            names.insert(store::Db().Get<db_part_s>(id)->name);
        EXPECT_EQ(names, (std::multiset<std::string>{"C", "FROM_EVA", "FROM_UDO"}));
    };
    ASSERT_TRUE(openModel(udo));
    change("A", "FROM_UDO", 4000);
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());
    ASSERT_TRUE(openModel(m.path));
    change("B", "FROM_EVA", 5000);
    // Emptied first, so that the check after reading shows that merging the two lists is not
    // reported as a conflict.
    TakeConflicts();
    readIn(fromUdo);
    EXPECT_TRUE(TakeConflicts().empty());
    expectBoth();
    writeOut(fromEva);
    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    expectBoth();
}
