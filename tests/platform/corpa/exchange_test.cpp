#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "corpa/model/callbacks.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "fundora/directory.h"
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
        all.insert(row->guid.Text() + " " + part->name + " " + part->profile + " " + std::to_string(start ? start->p.x : -1));
    }
    return all;
}
int partNamed(const std::string& name) {
    for (const int id : store::Db().Ids(DB_PART))
        if (store::Db().Get<db_part_s>(id)->name == name) return id;
    return 0;
}
void change(const std::string& name, const std::function<void(db_part_s&)>& how) {
    db_part_s part = *store::Db().Get<db_part_s>(partNamed(name));
    how(part);
    EXPECT_TRUE(store::Db().Update(part));
    Model_i::Get()->CommitChanges();
}
void writeOut(const std::string& folder) {
    const auto sharing = Model_i::Get()->CreateSharingHandler();
    ASSERT_TRUE(sharing->WriteOut(1, folder).success);
    ASSERT_TRUE(sharing->CommitWriteOut(1, true, folder).success);
}
void readIn(const std::string& folder) {
    const auto sharing = Model_i::Get()->CreateSharingHandler();
    sharing->PrepareReadIn();
    ASSERT_TRUE(sharing->ReadIn(1, folder).success);
    sharing->CommitReadIn(true);
}
std::string dump() {  // identifiers apart: those differ between the models of a group
    const std::string file = "dump.txt", folder = sysSystemDirectories_c::GetModelDirectory();
    EXPECT_TRUE(Model_i::Get()->WriteDump(file));
    return readFile(folder + "/" + file);
}
std::string packetFolder(const OpenModel& m, const std::string& name) { return m.folder + "/" + name; }

}  // namespace

TEST(Exchange, PacketsBringTwoModelsTogetherAndLoseNothing) {
    const OpenModel m("eva");
    for (const char* name : {"BEAM", "COLUMN", "BRACE"}) addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);

    ASSERT_TRUE(openModel(udo));
    change("BEAM", [](db_part_s& part) { part.profile = "HEA400"; });
    store::Db().Erase(partNamed("COLUMN"));
    for (int i = 0; i < 5; ++i) store::Db().NextId();  // identifiers drift apart
    addPart("FROM_UDO", "IPE200", {500, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    writeOut(fromUdo);
    EXPECT_FALSE(store::Db().Journal().CanStep(0)) << "nobody may undo what all others have";
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    change("BEAM", [](db_part_s& part) { part.name = "MY_BEAM"; });
    addPart("FROM_EVA", "IPE300", {700, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    const std::string before = modelContent();
    {
        const auto sharing = m->CreateSharingHandler();
        sharing->PrepareReadIn();
        ASSERT_TRUE(sharing->ReadIn(1, fromUdo).success);
        EXPECT_NE(modelContent(), before);
        sharing->CommitReadIn(false);  // the service reported a failure
        EXPECT_EQ(modelContent(), before);
        sharing->PrepareReadIn();
        EXPECT_FALSE(sharing->ReadIn(1, m.folder).success) << "no packet";
        sharing->CommitReadIn(false);
        EXPECT_EQ(modelContent(), before);
    }
    std::filesystem::remove(m.folder + "/conflict.log");
    readIn(fromUdo);
    const std::string conflicts = readFile(m.folder + "/conflict.log");
    EXPECT_NE(conflicts.find("MY_BEAM"), std::string::npos) << "what the packet replaced is written down";
    EXPECT_EQ(std::ranges::count(conflicts, '{') + partNamed("COLUMN"), 0);
    writeOut(fromEva);
    const std::string eva = dump();
    EXPECT_EQ(store::Db().Count(DB_PART), 4u);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    EXPECT_EQ(dump(), eva);
    writeOut(packetFolder(m, "3"));
    store::Store_c packet;
    ASSERT_TRUE(packet.Load(packetFolder(m, "3") + "/model.db"));
    EXPECT_EQ(packet.Count(DB_PART), 0u) << "what came from others is not sent back";
}

TEST(Exchange, WhatOneDeletesStaysDeletedThoughTheOtherUsesIt) {
    const OpenModel m("eva");
    for (const char* name : {"BEAM", "COLUMN", "BRACE", "PLATE"}) addPart(name, "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(m->CreateSharingHandler()->Start("service"));
    ASSERT_TRUE(saveModel());
    const std::string udo = m.folder + "/udo.db1", fromUdo = packetFolder(m, "1"), fromEva = packetFolder(m, "2");
    std::filesystem::copy_file(m.path, udo);
    ASSERT_TRUE(openModel(udo));
    change("BEAM", [](db_part_s& part) { part.profile = "HEA400"; });
    ASSERT_TRUE(m->DeleteObject(partNamed("COLUMN")));
    m->CommitChanges();
    writeOut(fromUdo);
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    ASSERT_TRUE(m->DeleteObject(partNamed("BEAM")));
    db_bolt_s bolts;
    bolts.parts = {partNamed("COLUMN"), partNamed("BRACE"), partNamed("PLATE")};
    store::Db().Insert(bolts);
    m->CommitChanges();
    readIn(fromUdo);
    EXPECT_EQ(store::Db().Count(DB_PART), 2u);
    EXPECT_EQ(store::Db().Count(DB_POINT), 4u);
    EXPECT_NE(readFile(m.folder + "/conflict.log").find("HEA400"), std::string::npos);
    const auto* left = store::Db().Get<db_bolt_s>(store::Db().Ids(DB_SCREW).at(0));
    EXPECT_EQ(std::ranges::count_if(left->parts, [](int part) { return part != 0; }), 2);
    EXPECT_TRUE(std::ranges::all_of(left->parts, [](int part) { return !part || store::Db().Find(part); }));
    writeOut(fromEva);
    const std::string eva = dump();

    ASSERT_TRUE(openModel(udo));
    readIn(fromEva);
    EXPECT_EQ(dump(), eva);
}

TEST(Exchange, AnotherModelIsImportedOnceAndCopiedAsOftenAsWanted) {
    const OpenModel m("open");
    addPart("OURS", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    std::filesystem::create_directory(m.folder + "/other");
    const std::string other = m.folder + "/other/other.db1";
    ASSERT_TRUE(openModel(other, true));
    addPart("THEIRS", "IPE300", {700, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());

    ASSERT_TRUE(openModel(m.path));
    static struct Application_s : ModelCB_i {
        size_t partsSaved = 0;
        int AutoSaveModel() override { return partsSaved = store::Db().Count(DB_PART), 1; }
    } application;
    ModelCB_i::RegisterModelCB(&application);
    unsigned errors = 0;
    EXPECT_EQ(m->ImportModel(m.folder + "/other", {}, errors), 0);
    EXPECT_EQ(application.partsSaved, 1u) << "an autosave comes first";
    EXPECT_EQ(store::Db().Count(DB_PART), 2u);
    EXPECT_EQ(m->ImportModel(m.folder + "/other", {}, errors), 3) << "identical";
    EXPECT_EQ(m->ImportModel(m.folder + "/nowhere", {}, errors), 2);
    Ids_t created;
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(m->CopyFromModel(m.folder + "/other", "1", false, created), 1);
        ASSERT_EQ(created.size(), 1u);
        EXPECT_EQ(store::Db().Get<db_part_s>(created[0])->name, "THEIRS");
    }
    EXPECT_EQ(store::Db().Count(DB_PART), 4u);
    EXPECT_EQ(m->CopyFromModel(m.folder + "/other", "2-9", false, created), 0);
    EXPECT_TRUE(m->HasUnsavedChanges());
}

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
    EXPECT_EQ(plans.Create("week 12", 1), 0);
    ASSERT_TRUE(plans.Import(next));
    ASSERT_EQ(plans.Execute(plan), 1);
    EXPECT_EQ(m->GetChangeFlags(partNamed("SAME")) & 0xfu, 8u);
    EXPECT_EQ(m->GetChangeFlags(partNamed("MOVED")) & 0xfu, 2u);
    EXPECT_EQ(m->GetChangeFlags(partNamed("GONE")) & 0xfu, 4u);
    EXPECT_TRUE(plans.Ignore(partNamed("MOVED")));
    EXPECT_GT(plans.AcceptAll(), 0);
    EXPECT_EQ(store::Db().Get<db_part_s>(partNamed("MOVED"))->profile, "HEA300") << "ignored";
    EXPECT_TRUE(plans.Unignore(partNamed("MOVED")));
    EXPECT_GT(plans.AcceptAll(), 0);
    plans.Close(true);
    EXPECT_EQ(partsByGuid(), wanted);
}
