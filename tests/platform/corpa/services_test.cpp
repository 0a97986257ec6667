/*
 * These tests run the services of an open model: phases, the log of saves, sequence numbers,
 * distance lists, NC settings, stored texts, dumps, the database check and the history. Each opens
 * its own OpenModel, prepares objects directly in the store or with helpers such as addPart, and
 * then asks the service. CommitChanges ends a step, which Journal().Step(0) can take back; several
 * tests rely on that to tell lasting changes from undone ones. Where data must outlive the
 * session, the model is saved, closed and opened again from the same path. Display units and the
 * history manager are global, so the tests that change them set them back.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "corpa/history/history.h"
#include "corpa/model/nc_settings.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/registry.h"
#include "fundora/conversion.h"
#include "platform/corpa/open_model.h"
#include "platform/corpa/store_content.h"

using namespace model;

TEST(ModelLists, PhasesInUseStay) {
    const OpenModel m;
    const auto phases = m->CreatePhaseHandler();
    // A new model already has phase 1, so these get the numbers 2 and 3. Add returns the id of the
    // object, while SetCurrent and GetCurrent work with the number.
    const int second = phases->Add(), third = phases->Add();
    EXPECT_EQ(m->GetPhaseNumbers(), (std::vector<int>{1, 2, 3}));
    db_part_s part;
    part.phase = 2;
    store::Db().Insert(part);
    ASSERT_TRUE(phases->SetCurrent(3));
    EXPECT_FALSE(phases->Delete(second)) << "a part is in it";
    EXPECT_FALSE(phases->Delete(third)) << "the current one";
    int reason = 0;
    // ChangeNumber returns the number that the phase has afterwards, so a refusal gives the old
    // one. The reason is 2 for a phase with parts in it, 1 for the current phase and 3 for a
    // number that is already taken.
    EXPECT_EQ(phases->ChangeNumber(second, 7, reason), 2);
    EXPECT_EQ(reason, 2);
    EXPECT_EQ(phases->ChangeNumber(third, 7, reason), 3);
    EXPECT_EQ(reason, 1);
    // With phase 1 current, the third phase is neither current nor used, so only a taken number
    // can still stop the change.
    ASSERT_TRUE(phases->SetCurrent(1));
    EXPECT_EQ(phases->ChangeNumber(third, 2, reason), 3);
    EXPECT_EQ(reason, 3);
    EXPECT_EQ(phases->ChangeNumber(third, 7, reason), 7);
    EXPECT_TRUE(phases->Delete(third));
    EXPECT_FALSE(phases->SetCurrent(7));

    const int undone = phases->Add();
    ASSERT_TRUE(phases->SetCurrent(3));
    // The phase is erased behind the handler's back while it is the current one. Number 3 is then
    // free, and the next Add gives it out again.
    store::Db().Erase(undone);
    const int next = phases->Add();
    EXPECT_EQ(phases->GetCurrent(), 1) << "not the new one, though it has the same number";
    // The change succeeds only because the new phase is not taken for the current one.
    EXPECT_EQ(phases->ChangeNumber(next, 5, reason), 5);
}

TEST(ModelLists, TheLogOfSavesTellsWhatWasDeletedSinceTheLastSave) {
    const OpenModel m;
    const int beam = addPart("BEAM", "IPE300", {}, {100, 0, 0}), column = addPart("COLUMN", "HEA300", {}, {0, 0, 100});
    // This first save is the state against which the next one is compared.
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    // This part is made and erased between two saves. No saved model ever held it, so the log must
    // not tell of it.
    const int unsaved = addPart("RAIL", "IPE100", {}, {100, 0, 0});
    m->CommitChanges();
    for (const int id : {unsaved, beam}) store::Db().Erase(id);
    m->CommitChanges();
    store::Db().Erase(column);
    m->CommitChanges();
    // This takes back the last step, so the column is in the model again and doesn't count as
    // deleted.
    ASSERT_EQ(store::Db().Journal().Step(0), 0);
    ASSERT_TRUE(saveModel());
    const std::string log = readFile(m.path + ".log");
    EXPECT_NE(log.find("\tDeleted by "), log.npos) << log;
    // The beam has to be the last entry: neither the rail nor the column may follow it.
    EXPECT_TRUE(log.ends_with(": 1 x BEAM IPE300\n")) << log;
}

TEST(ModelLists, FreedNumbersOfASequenceComeBackFirst) {
    const OpenModel m;
    Ids_t parts;
    for (int i = 1; i <= 3; ++i) {
        parts.push_back(addPart("P", "HEA300", {}, {100, 0, 0}));
        // Asking for the next number doesn't reserve it; only SetSequenceNumber gives it to the
        // part. That is why the two calls go in pairs and count 1, 2, 3.
        EXPECT_EQ(m->GetNextSequenceNumber("no", parts.back()), i);
        ASSERT_TRUE(m->SetSequenceNumber({"no", parts.back(), i}, false));
    }
    EXPECT_FALSE(m->SetSequenceNumber({"no", parts[0], 9}, false)) << "it has one";
    // The last argument allows a number to be replaced. The part goes from 1 to 9, which frees 1,
    // and the next number is then 1 and not 10.
    ASSERT_TRUE(m->SetSequenceNumber({"no", parts[0], 9}, true));
    EXPECT_EQ(m->GetNextSequenceNumber("no", parts[1]), 1);
    EXPECT_EQ(m->GetHighestSequenceNumber("no"), 9);
    ASSERT_TRUE(saveModel());
    closeModel();
    ASSERT_TRUE(openModel(m.path));
    // The gap is still known after the model was closed and opened again.
    EXPECT_EQ(m->GetNextSequenceNumber("no", 0), 1);
    ASSERT_TRUE(m->DropSequence("no"));
    // Dropping the sequence ends the count but leaves the attribute on the parts.
    EXPECT_NE(store::Db().Find(parts[0])->Attribute("no"), nullptr);
    EXPECT_EQ(m->GetNextSequenceNumber("no", 0), 1);
}

TEST(ModelSettings, DistanceListsReadWhatTheyWrite) {
    const OpenModel m;
    // Each row holds a text, its values and the text written from them. Blanks and semicolons both
    // separate, and n*v stands for n equal values: 3*1000 gives three times 1000, 0*7 gives
    // nothing. Writing puts equal neighbours together again, but a single value gets no 1* in
    // front.
    const struct {
        const char* text;
        std::vector<double> values;
        const char* written;
    } lists[] = {{"3*1000 500;250", {1000, 1000, 1000, 500, 250}, "3*1000 500 250"},
                 {" 0.00 1200.50  -3 ", {0, 1200.5, -3}, "0 1200.5 -3"},
                 {"1*7", {7}, "7"},
                 {"0*7 1", {1}, "1"},
                 {"", {}, ""}};
    for (const auto& list : lists) {
        // The 99 must be gone afterwards, also for the empty text: the list is replaced, not added
        // to.
        std::vector<double> values{99};
        EXPECT_TRUE(m->ParseList(list.text, values)) << list.text;
        EXPECT_EQ(values, list.values) << list.text;
        EXPECT_EQ(m->FormatList(values), list.written);
    }
    std::vector<double> values{99};
    // Among these are a number too large for a double, a negative count, a huge count and a count
    // of a count. What stood before the bad item may stay in the list, as 1 and 2 do in "1 2 x".
    for (const char* text : {"12a", "3*", "*5", "1 2 x", "1e400", "-2*5", "999999999*1", "1 2*3*4"}) {
        EXPECT_FALSE(m->ParseList(text, values)) << text;
        EXPECT_LE(values.size(), 2u) << text << ": only what can be read";
    }

    constexpr double inch = 25.4;
    // Values are kept in millimetres, so 150.5 inches are 3822.7. The list mixes equal neighbours,
    // a bare fraction, whole feet and a negative value.
    const std::vector<double> bays{0, 150.5 * inch, 150.5 * inch, 0.75 * inch, 144 * inch, 6 * inch, -0.5 * inch};
    conversion::SetEnvImperial(true);
    conversion::SetEnvImperialInput(true);
    for (const bool markAfter : {false, true}) {
        conversion::EnableDisplayInchMarkAfterFractions(markAfter);
        const std::string written = m->FormatList(bays, 1);
        EXPECT_TRUE(m->ParseList(written, values, 1));
        // The lists are compared as written text, because the way through fractions of an inch may
        // change the last digits of a double.
        EXPECT_EQ(m->FormatList(values), m->FormatList(bays)) << written;
    }
    // These switches hold for the whole process; left on, they would make later tests read and
    // write inches.
    conversion::EnableDisplayInchMarkAfterFractions(false);
    conversion::SetEnvImperial(false);
    conversion::SetEnvImperialInput(false);
}

TEST(ModelSettings, NcSettingsAndFilterTextsComeBack) {
    const OpenModel m;
    NcSettingsFiles_c files;
    NcSettings_c settings;
    // Values that a text file loses easily: quotes and backslashes, a very small number, an empty
    // text, and 7 beside 7.0, which must come back as an integer and a double.
    const std::pair<const char*, store::Value_t> values[] = {
        {"text", "a \"b\" \\ c"}, {"whole", 7}, {"double", 7.0}, {"small", 1e-300}, {"empty", ""}};
    for (const auto& [name, value] : values) settings.Set(name, value);
    settings.SetLines("rows", {"1 2 3", "table x 9", ""});
    ASSERT_TRUE(files.Write("ours", settings));
    NcSettings_c read;
    ASSERT_TRUE(files.Read("ours", read));
    for (const auto& [name, value] : values) EXPECT_EQ(read.Get(name), value) << name;
    EXPECT_EQ(read.Lines("rows"), settings.Lines("rows"));
    const std::string text = readFile(settings.GetPath());
    // The file now ends in the middle of the rows. Read has to notice this and return false, and
    // the settings read before are still there.
    writeFile(settings.GetPath(), text.substr(0, text.rfind("table x")));
    EXPECT_FALSE(files.Read("ours", read)) << "cut off";
    EXPECT_EQ(read.Get("whole"), store::Value_t(7));
    // A name that leads out of the folder is refused.
    EXPECT_FALSE(files.Write("../outside", settings));

    const int first = m->StoreFilterText("a==1"), second = m->StoreFilterText("a==2");
    // Equal texts share one number, so storing a text again adds nothing.
    EXPECT_EQ(m->StoreFilterText("a==1"), first);
    EXPECT_NE(first, second);
    applView_t view;
    view.name = "plan";
    view.filter_number = second;
    ASSERT_TRUE(m->InsertView(view));
    // Only the first text is referred to, by the attribute below. Saving and opening again keeps
    // it and drops the other, whose number then gives an empty text.
    const int label = m->StoreText("used"), lost = m->StoreText("unused");
    store::Db().SetAttribute(addPart("P", "HEA300", {}, {100, 0, 0}), "label", label);
    m->CommitChanges();
    ASSERT_TRUE(saveModel());
    closeModel();
    ASSERT_TRUE(openModel(m.path));
    EXPECT_EQ(m->GetFilterText(store::Db().Get<applView_t>(view.id)->filter_number), "a==2");
    EXPECT_EQ(m->GetText(label), "used");
    EXPECT_EQ(m->GetText(lost), "");
}

TEST(ModelDiagnostics, ADumpHoldsEverythingAndABrokenOneChangesNothing) {
    const OpenModel m;
    for (int i = 0; i < 500; ++i) addPart("P", "HEA300", {}, {100, 0, 0});  // for the references
    for (int type = 1; type < 300; ++type) {
        const auto record = store::MakeRecord(type);
        if (!record || type == DB_DELETED_TRACE) continue;
        fillFields(*record);
        // Types that can't be divided by three get object 101 as father and the others none, so
        // the dump holds both nested and free records.
        const int id = store::Db().Insert(*record, type % 3 ? 101 : 0);
        store::Db().SetAttribute(id, "text", "a \"quoted\" line\nand \\ another");
        store::Db().SetAttribute(id, "whole", 7);
        store::Db().SetAttribute(id, "double", 7.0);
    }
    ASSERT_TRUE(m->WriteDump());
    const std::string file = m.folder + "/model.dmp", dump = readFile(file);
    // The store is emptied so that the second dump can only hold what was read from the first.
    for (const int id : store::Db().Ids()) store::Db().Erase(id);
    ASSERT_TRUE(m->ReadDump());
    ASSERT_TRUE(m->WriteDump("again.dmp"));
    const std::string again = readFile(m.folder + "/again.dmp");
    // Two empty dumps would be equal as well, so the first must have a fair size.
    EXPECT_GT(std::ranges::count(dump, '\n'), 1000);
    const auto [a, b] = std::ranges::mismatch(dump, again);
    // On a difference the message shows up to 150 characters before it and 100 after, kept within
    // the dump.
    EXPECT_TRUE(a == dump.end() && b == again.end()) << std::string(std::max(dump.begin(), a - 150), std::min(dump.end(), a + 100));

    const std::string before = modelContent();
    // The dump is broken in four ways: cut in the middle, cut there at the end of a line so that
    // each line left is whole, with a strange line in front, and with a record put in after the
    // first 36 characters. ReadDump must refuse each without having changed the model.
    for (const std::string& broken : {dump.substr(0, dump.size() / 2), dump.substr(0, dump.rfind('\n', dump.size() / 2) + 1), "x\n" + dump,
                                      dump.substr(0, 36) + " PART owner = 5\n" + dump}) {
        writeFile(file, broken);
        EXPECT_FALSE(m->ReadDump());
        EXPECT_EQ(modelContent(), before);
    }
}

TEST(ModelDiagnostics, ADumpReadBackKeepsComponentsWhole) {
    const OpenModel m;
    db_joint_c_tag shared, component;
    // The definition lives in the library store and the component in the model, so this reference
    // crosses stores and must come back with the same id.
    const int definition = component.definition = store::Db(store::DB_LIBRARY).Insert(shared);
    const int id = store::Db().Insert(component);
    Ids_t children;  // some come before it in the dump
    for (int i = 0; i < 8; ++i) store::Db().SetHeader(children.emplace_back(addPart("P", "HEA300", {}, {100, 0, 0})), {.father = id});
    // A copy and not a pointer, since the object itself is erased before the comparison.
    const store::Object_s before = *store::Db().Find(id);
    const uint32_t flags = store::Db().Find(children[0])->flags;
    ASSERT_TRUE(m->WriteDump());
    for (const int child : children) store::Db().Erase(child);
    store::Db().Erase(id);
    ASSERT_TRUE(m->ReadDump());
    const store::Object_s* const read = store::Db().Find(before.guid);
    ASSERT_TRUE(read);
    EXPECT_EQ(store::Db().Get<db_joint_c_tag>(read->id)->definition, definition);
    for (const int child : store::Db().Children(read->id)) EXPECT_EQ(store::Db().Find(child)->flags, flags);
    // The loop above would also pass with no children at all, so their number is checked too.
    EXPECT_EQ(store::Db().Children(read->id).size(), children.size());
}

TEST(ModelDiagnostics, ADumpTellsWhichOfTwoIsTheFather) {
    const OpenModel m;
    const int father = addPart("P", "HEA300", {}, {100, 0, 0}), child = addPart("P", "HEA300", {}, {100, 0, 0});
    for (const auto& [above, below] : {std::pair(father, child), std::pair(child, father)}) {  // either may come first in the dump
        // In the second round the pair is still nested from the first, with the new upper one
        // inside the other. It has to be taken out before the order can be turned round.
        store::Db().SetHeader(above, {.father = 0});
        ASSERT_TRUE(store::Db().SetHeader(below, {.father = above}));
        ASSERT_TRUE(m->WriteDump());
        // The store now gets the opposite nesting to that in the dump. Reading has to turn it
        // back, though setting one father before clearing the other would make a circle.
        store::Db().SetHeader(below, {.father = 0});
        ASSERT_TRUE(store::Db().SetHeader(above, {.father = below}));
        EXPECT_TRUE(m->ReadDump());
        EXPECT_EQ(store::Db().Find(below)->father, above);
        EXPECT_EQ(store::Db().Find(above)->father, 0);
    }
}

TEST(ModelDiagnostics, TheCheckFindsAndRepairsBrokenReferences) {
    const OpenModel m;
    int log = 0, correction = 0;
    EXPECT_TRUE(m->CheckDatabase(nullptr, log, correction));
    EXPECT_EQ(log, 3);
    int parts[3];
    for (int& part : parts) part = addPart("P", "HEA300", {}, {100, 0, 0});
    db_bolt_s bolt;
    bolt.parts.assign(parts, parts + 3);
    // Each bit of slots stands for a place in the list of parts, here the third.
    bolt.slots = 1 << 2;  // in the last one
    const int bolts = store::Db().Insert(bolt, parts[1]);
    store::Db().Erase(parts[1]);
    // The bolt outlives the part it was inserted under and refers to it twice, as its father and
    // in its list, which makes two problems.
    EXPECT_EQ(m->CountProblems(), 2);
    EXPECT_TRUE(m->CheckDatabase("CORRECT", log, correction));
    EXPECT_EQ(log, 1);
    EXPECT_EQ(correction, 1);
    EXPECT_NE(readFile(m.folder + "/check_database.log").find(std::to_string(parts[1])), std::string::npos);
    EXPECT_EQ(m->CountProblems(), 0);
    EXPECT_EQ(store::Db().Get<db_bolt_s>(bolts)->parts, (Ids_t{parts[0], parts[2]}));
    // With the middle part gone, the third one moves from place 2 to place 1, and its bit has to
    // move along, from 4 to 2. An unchanged value would point behind the end of the list.
    EXPECT_EQ(store::Db().Get<db_bolt_s>(bolts)->slots, 1 << 1) << "still in the same part";

    db_weld_s weld;
    weld.main = parts[0];
    weld.secondary = parts[1];
    const int welds = store::Db().Insert(weld);
    // Without this commit the weld and its removal would fall into one step, and taking back the
    // repair could not bring the weld back.
    m->CommitChanges();
    EXPECT_TRUE(m->CheckDatabase("CORRECT", log, correction));
    EXPECT_EQ(correction, 1);
    // A bolt with two parts left is mended, but a weld that has lost one of its two parts is
    // erased.
    EXPECT_FALSE(store::Db().Find(welds)) << "a weld of one part is none";
    EXPECT_TRUE(readFile(m.folder + "/check_database.log").starts_with("1 object"));
    EXPECT_EQ(m->CountProblems(), 0);
    m->CommitChanges();
    store::Db().Journal().Step(0);
    EXPECT_TRUE(store::Db().Find(welds));
}

TEST(History, OneEntryForEachObjectAndSave) {
    const OpenModel m;
    const auto history = libhistory::HistoryManager_c::GetInstance();
    const unsigned flags = libhistory::COLLECT;
    history->SetModel(m.folder, &flags);
    const int part = addPart("P", "HEA300", {}, {100, 0, 0});
    m->CommitChanges();
    m->SetSaveComment("first issue", "A");
    ASSERT_TRUE(saveModel());
    // Two committed changes before one save must give a single entry.
    for (const char* comment : {"x", "y"}) {
        store::Db().SetAttribute(part, "comment", comment);
        m->CommitChanges();
    }
    ASSERT_TRUE(saveModel());
    // This change is committed but taken back before the save, so it may not show up in the
    // history of the part.
    store::Db().SetAttribute(part, "comment", "taken back");
    m->CommitChanges();
    store::Db().Journal().Step(0);
    // Another part gives the third save something to record, while the first part has no change in
    // it.
    addPart("OTHER", "HEA300", {}, {0, 100, 0});
    m->CommitChanges();
    ASSERT_TRUE(saveModel());

    libhistory::HistoryData_c data(store::Db().Find(part)->guid.Text());
    ASSERT_TRUE(history->Load(data));
    // Three saves, but only two of them touched this part: one inserted it and one updated it.
    ASSERT_EQ(data.GetItemCount(), 2);
    EXPECT_EQ(data[0].action, libhistory::INSERTED);
    EXPECT_EQ(data[0].first, "first issue");
    EXPECT_EQ(data[1].action, libhistory::UPDATED);
    EXPECT_EQ(data.GetOwner(), m->GetCurrentUser());
    EXPECT_TRUE(m->ClearHistory());
    // The manager is a single shared object and would go on collecting for the tests that follow.
    const unsigned off = 0;
    history->SetModel({}, &off);
}
