/*
 * Checks how changes to the model reach those who watch it: the registered callback, the commit
 * listeners, the undo steps and the change stamps. A stub application writes down what it is told
 * as lines of text, so comparing that text tests the order of the calls as well as their content.
 * Views are reported at once, while parts are drawn at the commit. The stub and the listeners
 * outlive the test that registers them, so their state has to be cleared or switched off between
 * tests.
 */
#include <gtest/gtest.h>

#include "corpa/model/callbacks.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "platform/corpa/open_model.h"
#include "tables/memora.h"

using namespace model;

namespace {

struct Application : ModelCB_i {  // writes down what it is told
    std::string told;
    std::function<void()> inCallback;
    int ViewRowChanged(const applView_t* old, const applView_t* now, int mode, int event) override {
        told += "view " + std::string(mode == 0 ? "undo " : mode == 1 ? "redo " : "") + std::to_string(event);
        told += old ? " old " + old->name : "";
        told += now ? " now " + now->name : "";
        told += "\n";
        // Emptied before it runs, as the function changes views itself and so comes back here;
        // otherwise it would call itself without end.
        if (inCallback) std::exchange(inCallback, {})();
        return 0;
    }
    // Just parts are written down; other types, such as the points a beam brings along, are
    // answered with 1 and leave no line.
    int PlotObject(int id, int type, bool, const geometry::Extrema_c*) override { return type == DB_PART ? Note("plot ", id) : 1; }
    int UnplotObject(int id, int type) override { return type == DB_PART ? Note("unplot ", id) : 1; }
    int FlushRedraw() override {
        told += "flush\n";
        return 1;
    }
    int Note(const char* what, int id) {
        told += what + std::to_string(id) + "\n";
        return 1;
    }
    std::string Take() { return std::exchange(told, {}); }
};
Application& application() {
    static auto* const one = new Application;  // the library keeps it for the life of the process
    ModelCB_i::RegisterModelCB(one);
    // Drops what an earlier test, or the opening of the model, has left in the text.
    one->Take();
    return *one;
}

}  // namespace

TEST(Changes, TheApplicationHearsOfEachChangeAndItsUndo) {
    const OpenModel m;
    Application& app = application();
    applView_t view;
    view.name = "plan";
    ASSERT_TRUE(m->InsertView(view));
    EXPECT_EQ(app.Take(), "view 1 now plan\n") << "before the call returns";
    m->CommitChanges();
    view.name = "section";
    ASSERT_TRUE(m->UpdateView(view));
    m->CommitChanges("rename");
    // The first flush belongs to the commit of the insertion, as the text wasn't taken in between.
    EXPECT_EQ(app.Take(), "flush\nview 2 old plan now section\nflush\n");

    const dbv::DatabaseGuard guard("Model");
    dbv::LogInfo_s step;
    ASSERT_EQ(dbv_getloginfo(0, 0, 0, step), 0);
    EXPECT_EQ(step.name, "rename");
    EXPECT_EQ(step.ids, Ids_t{view.id});
    // 0 undoes and 1 redoes. The undo reports the same event 2 with old and new exchanged; a redo
    // with nothing left to repeat gives -1001.
    ASSERT_EQ(dbv_undo(0), 0);
    EXPECT_EQ(app.Take(), "view undo 2 old section now plan\nflush\n");
    ASSERT_EQ(dbv_undo(1), 0);
    EXPECT_EQ(app.Take(), "view redo 2 old plan now section\nflush\n");
    EXPECT_EQ(dbv_undo(1), -1001);

    const int part = addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
    EXPECT_EQ(app.Take(), "") << "objects are drawn at the commit";
    m->CommitChanges();
    EXPECT_EQ(app.Take(), "plot " + std::to_string(part) + "\nflush\n");
    // While this mode is on, commits draw nothing. Switching it off draws what has gathered, with
    // the three changes of one part merged into one unplot and one plot.
    m->SetCommitMode(true);
    for (const char* comment : {"a", "b", "c"}) {
        store::Db().SetAttribute(part, "comment", comment);
        m->CommitChanges();
    }
    EXPECT_EQ(app.Take(), "");
    m->SetCommitMode(false);
    EXPECT_EQ(app.Take(), "unplot " + std::to_string(part) + "\nplot " + std::to_string(part) + "\nflush\n") << "once for all three";
}

namespace {

struct Plan_s : store::RecordOf<Plan_s, DB_DRAWING> {  // as the drawing list has them
    Ids_t objects;
    // The ids are handed over as references, not as plain numbers; the test below expects a
    // deleted one to leave the list.
    void Visit(store::FieldVisitor_i& visitor) override { visitor.Refs("objects", objects); }
};

}  // namespace

TEST(Changes, WhatAPlanShowsStaysAsItIsDrawnWhenOneOfItGoes) {
    const OpenModel m;
    Application& app = application();
    Plan_s plan;
    for (int i = 0; i < 3; ++i) plan.objects.push_back(addPart("BEAM", "HEA300", {0, i * 5000., 0}, {6000, i * 5000., 0}));
    ASSERT_TRUE(store::Db().Insert(plan));
    m->CommitChanges();
    app.Take();
    const int gone = plan.objects[1];
    ASSERT_TRUE(m->DeleteObject(gone));
    m->CommitChanges();
    EXPECT_EQ(store::Db().Get<Plan_s>(plan.id)->objects.size(), 2u);
    // The two parts that stay in the plan aren't drawn again, although the plan's own record has
    // changed.
    EXPECT_EQ(app.Take(), "unplot " + std::to_string(gone) + "\nflush\n");
}

TEST(Changes, ACallbackMayChangeViewsItself) {
    const OpenModel m;
    Application& app = application();
    applView_t a, b;
    a.name = "a";
    b.name = "b";
    m->InsertView(a);
    m->InsertView(b);
    app.Take();
    // Runs while the change from "a" to "a2" is still being reported, and changes the other view
    // first, then the same one again.
    app.inCallback = [&] {
        b.name = "b2";
        m->UpdateView(b);
        a.name = "a3";
        m->UpdateView(a);
    };
    a.name = "a2";
    m->UpdateView(a);
    // The last line has "a2" as the old name, so the outer change was already stored when its
    // callback ran. The outer call must not write "a2" again after it, or the name read below
    // would be wrong.
    EXPECT_EQ(app.Take(), "view 2 old a now a2\nview 2 old b now b2\nview 2 old a2 now a3\n");
    applView_t stored;
    ASSERT_TRUE(m->ReadView(a.id, stored));
    EXPECT_EQ(stored.name, "a3");
}

TEST(Changes, ListenersRunInTheirOrderAndMayCommitThemselves) {
    const OpenModel m;
    static std::string order;  // listeners stay for the life of the process
    static bool active;
    order.clear();
    active = true;
    m->AddCommitListener([] {
        if (active) order += 'a';
        return 0;
    });
    m->AddCommitListener([] {
        if (!active) return 0;
        order += 'b';
        // Ends the recursion. The first round makes "ab", two letters, so it commits again; the
        // inner round makes "abab", four letters, and stops; the dot follows when the inner commit
        // has returned.
        if (order.size() < 3) {
            addPart("MADE", "HEA300", {0, 0, 0}, {1000, 0, 0});
            Model_i::Get()->CommitChanges();
            order += '.';
        }
        return 0;
    });
    addPart("BEAM", "HEA300", {0, 0, 0}, {6000, 0, 0});
    const int mark = store::Db().Journal().Mark();
    addPart("TRIED", "HEA300", {0, 0, 0}, {6000, 0, 0});  // as a connection that fails
    // The rollback takes the part back and the release gives up the mark; neither may call the
    // listeners, as the step itself goes on.
    ASSERT_TRUE(store::Db().Journal().RollbackTo(mark) && store::Db().Journal().Release(mark));
    EXPECT_EQ(order, "") << "the step has not ended";
    m->CommitChanges();
    EXPECT_EQ(order, "abab.");
    EXPECT_FALSE(m->CommitChanges()) << "nothing is open";
    EXPECT_EQ(order, "abab.");
    // The listeners can't be removed here, so they are silenced for the tests that follow.
    active = false;
}

TEST(Changes, StampsTellWhatChangedSince) {
    const OpenModel m;
    const int a = addPart("A", "HEA300", {0, 0, 0}, {6000, 0, 0}), b = addPart("B", "HEA300", {0, 0, 0}, {6000, 0, 0});
    m->CommitChanges();
    const int stamp = m->GetChangeStamp();
    // The text of b's guid is taken now, as b is erased before the comparison needs it.
    const std::string guid = m->GetModificationStampGuid(), deleted = store::Db().Find(b)->guid.Text();
    EXPECT_FALSE(m->ChangedAfter(a, stamp));
    store::Db().SetAttribute(a, "comment", "x");
    store::Db().Erase(b);
    // This part comes and goes within the step, so it must not appear among the deleted ones: the
    // list below holds b alone.
    const int mark = store::Db().Journal().Mark();
    addPart("TRIED", "HEA300", {0, 0, 0}, {6000, 0, 0});  // as a connection that fails, or that is built again
    ASSERT_TRUE(store::Db().Journal().RollbackTo(mark) && store::Db().Journal().Release(mark));
    m->CommitChanges();
    EXPECT_TRUE(m->ChangedAfter(a, stamp));
    ASSERT_EQ(m->ListDeletedSince(stamp).size(), 1u);
    EXPECT_EQ(m->ListDeletedSince(stamp).front().guid, deleted);
    EXPECT_EQ(m->GetStampTimeId(guid), stamp);

    const dbv::DatabaseGuard guard("Model");
    // Brings b back and restores the comment of a, yet a still counts as changed since the stamp.
    dbv_undo(0);
    EXPECT_TRUE(m->ListDeletedSince(stamp).empty()) << "it is back";
    EXPECT_TRUE(m->ChangedAfter(a, stamp)) << "an undo is a change, too";

    ASSERT_TRUE(saveModel());
    const std::string last = m->GetModificationStampGuid();
    closeModel();
    // Stamps have to survive saving and loading: the last guid, the stamp belonging to the earlier
    // guid and the change of a are all asked for again.
    ASSERT_TRUE(openModel(m.path));
    EXPECT_EQ(m->GetModificationStampGuid(), last);
    EXPECT_EQ(m->GetStampTimeId(guid), stamp);
    EXPECT_TRUE(m->ChangedAfter(a, stamp));
}
