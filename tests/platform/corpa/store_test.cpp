/*
 * Changes small stores by insert, update, erase, attribute and header, and checks that rows,
 * indexes, listener messages and the unsaved state follow. Changes gather in an open step until
 * Commit closes it; Rollback drops the open step, Step(0) goes back and Step(1) forward. A step
 * answers 0 when it was made and -1001 when there was none to make. Many tests compare whole
 * states as text from contentOf, so a leftover in any row shows. Only the last test works on the
 * shared databases behind Db.
 */
#include "corpa/store/store.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <random>
#include <set>

#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/records/service_records.h"
#include "corpa/store/follow_up.h"
#include "corpa/store/modelled.h"
#include "corpa/store/quiet.h"
#include "platform/corpa/store_content.h"

using namespace model::store;

namespace {

int addPoint(Store_c& store, Vector_c p, int father = 0) {
    db_point_s point;
    point.p = p;
    return store.Insert(point, father);
}

// start and end are identifiers of other objects, not positions; 0 stands for none, as it does for
// the father.
int addPart(Store_c& store, int start, int end, int father = 0) {
    db_part_s part;
    part.start = start;
    part.end = end;
    part.profile = "HEA300";
    return store.Insert(part, father);
}

// OnChange puts a space before each entry, while OnCommit joins its entries without one. Take
// empties the text, so each expectation sees only what came since the one before.
struct Listener_c : StoreListener_i {  // writes down what it hears
    std::string heard;
    void OnChange(const Change_s& change) override { heard += " " + Text(change); }
    void OnCommit(std::span<const Change_s> changes, Reason_e reason) override {
        heard += reason == Reason_e::Commit ? " commit("
                 : reason == Reason_e::Undo ? " undo("
                 : reason == Reason_e::Redo ? " redo("
                                            : " rollback(";
        for (const Change_s& change : changes) heard += Text(change);
        heard += ")";
    }
    void OnReload() override { heard += " reload"; }
    std::string Take() { return std::exchange(heard, {}); }
    static std::string Text(const Change_s& change) {
        // An insert has no state before and a deletion none after; a change has both. This is
        // checked for each entry that is written down.
        EXPECT_EQ(change.before == nullptr, change.kind == Change_s::Inserted);
        EXPECT_EQ(change.after == nullptr, change.kind == Change_s::Deleted);
        // The kind is the index into the three signs, so the enumerators must keep the order
        // inserted, changed, deleted.
        return std::string(1, "+~-"[change.kind]) + std::to_string(change.id);
    }
};

// The indexes hold what a look at every row finds.
void checkIndexes(const Store_c& store) {
    std::map<int, std::vector<int>> referrers, children, types;
    for (const int id : store.Ids()) {
        const Object_s& object = *store.Find(id);
        for (const int target : ReferencesOf(*object.record)) referrers[target].push_back(id);
        if (object.father) children[object.father].push_back(id);
        types[object.type].push_back(id);
        EXPECT_EQ(store.Find(object.guid), &object);
    }
    // Runs over all identifiers given out so far, also those without a row. For these the maps
    // yield an empty list, so an index entry left behind by an erased object shows. The lists must
    // also agree in order, which is that of Ids().
    for (int id = 101; id < store.PeekNextId(); ++id) {
        ASSERT_EQ(store.Referrers(id), referrers[id]) << id;
        ASSERT_EQ(store.Children(id), children[id]) << id;
    }
    for (const auto& [type, ids] : types) EXPECT_EQ(store.Ids(type), ids);
}

}  // namespace

TEST(Store, KeepsRowsAndRefusesWhatDoesNotFit) {
    Store_c store;
    store.SetUser("eva");
    // The declarators are worked out from left to right, so start has its identifier when the part
    // is made.
    const int start = addPoint(store, {1, 2, 3}), part = addPart(store, start, start);
    EXPECT_EQ(start, 101) << "callers treat identifiers below 11 as no object";
    EXPECT_EQ(store.Get<db_part_s>(part)->profile, "HEA300");
    EXPECT_EQ(store.Find(part)->owner, "eva");
    // Get answers null when the record is of another kind, but finds it under its base
    // db_object_s.
    EXPECT_EQ(store.Get<db_point_s>(part), nullptr);
    EXPECT_NE(store.Get<db_object_s>(part), nullptr);

    db_part_s record = *store.Get<db_part_s>(part);
    const uint64_t revision = store.Revision();
    EXPECT_TRUE(store.Update(record));
    EXPECT_EQ(store.Revision(), revision) << "nothing differs, nothing happens";
    record.cover[5] = 30;
    EXPECT_TRUE(store.Update(record));
    // The first Update changed nothing and was not counted, so this is 1 and not 2.
    EXPECT_EQ(store.Find(part)->modification, 1);
    EXPECT_EQ(store.Get<db_part_s>(part)->cover[5], 30);

    record.type = DB_ANTIMATERIAL;
    EXPECT_FALSE(store.Update(record)) << "another type";
    record.type = DB_POINT;
    EXPECT_EQ(store.Insert(record), 0) << "a part is no point";
    record.type = DB_PART;
    record.id = 5000;
    EXPECT_FALSE(store.Update(record));
    EXPECT_FALSE(store.SetAttribute(5000, "comment", "x"));
    EXPECT_FALSE(store.Erase(5000));
    EXPECT_FALSE(store.SetHeader(part, {.father = part})) << "no object lies below itself";
    // Find by guid must lead to one object, so a guid that another object has is refused.
    EXPECT_FALSE(store.SetHeader(part, {.guid = store.Find(start)->guid}));

    db_lot_c_tag lot;
    // An identifier can be reserved ahead: Insert keeps it while it is free, and gives a new one
    // when the same record comes a second time.
    lot.id = store.NextId();
    const int reserved = lot.id;
    EXPECT_EQ(store.Insert(lot), reserved);
    EXPECT_NE(store.Insert(lot), reserved) << "a copy becomes an object of its own";
}

TEST(Store, ClassFlagsFollowTheFather) {
    Store_c store;
    db_joint_c_tag joint;
    // The part has no father yet, so it and the part below it both start with the flag 2.
    const int component = store.Insert(joint), part = addPart(store, 0, 0), below = addPart(store, 0, 0, part);
    const uint32_t outside = 1 << 1, inside = 1 << 8;
    EXPECT_EQ(store.Find(below)->flags, outside);
    // Only the upper part is moved, yet both go from 2 to 256: the change must pass on to what
    // lies below.
    EXPECT_TRUE(store.SetHeader(part, {.father = component}));
    EXPECT_EQ(store.Find(part)->flags, inside);
    EXPECT_EQ(store.Find(below)->flags, inside);
    // Nothing was committed, so the step back first closes the open step and then takes back the
    // inserts too.
    store.Journal().Step(0);
    EXPECT_EQ(store.Find(component), nullptr) << "all of it was one step";
}

TEST(Store, AThousandRandomChangesGoBackAndForthWithoutATrace) {
    // The library shares the journal and the identifier counter of the model. That is why only
    // model.Journal() is committed and stepped below, while the text covers both stores.
    Store_c model, library(model, 2);
    // The fixed seed makes a failure repeatable.
    std::mt19937 random(20240611);
    const auto pick = [&](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random); };
    std::vector<int> ids;
    std::set<int> everUsed;
    // Erased objects and those of the other store stay in ids, so many calls name an object that
    // their store does not hold. Before the first insert it gives 0.
    const auto any = [&] { return ids.empty() ? 0 : ids[pick(ids.size())]; };
    const auto all = [&] {
        // The note is added by hand because contentOf shows rows only.
        return contentOf(model) + "--\n" + contentOf(library) + std::get<std::string>(model.Meta("note", std::string()));
    };

    std::vector<std::string> states{all()};
    for (int change = 0; change < 1000; ++change) {
        // Four of five changes on average go to the model.
        Store_c& store = pick(5) ? model : library;
        const int id = any();
        switch (pick(9)) {
            case 0:
            case 1:
            case 2: {
                const int made = pick(2) ? addPoint(store, {double(change), 0, 0}, any()) : addPart(store, any(), any(), any());
                EXPECT_TRUE(everUsed.insert(made).second) << "an identifier was used twice";
                ids.push_back(made);
                break;
            }
            case 3:
                if (const auto* part = store.Get<db_part_s>(id)) {
                    db_part_s changed = *part;
                    changed.end = any();
                    changed.name = "P" + std::to_string(change);
                    EXPECT_TRUE(store.Update(changed));
                }
                break;
            case 4: store.Erase(id); break;
            // With only four names, later changes often overwrite or remove an attribute that is
            // there.
            case 5: store.SetAttribute(id, "a" + std::to_string(pick(4)), Value_t(int(change))); break;
            case 6: store.SetAttribute(id, "a" + std::to_string(pick(4)), std::nullopt); break;
            case 7: store.SetHeader(id, {.father = any()}); break;
            case 8: model.SetMeta("note", "change " + std::to_string(change)); break;
        }
        // Commits about every fourth change. A commit that leaves the text as it was adds no
        // state, so neighbours in states always differ.
        if (pick(4) == 0 && model.Journal().Commit() && states.back() != all()) states.push_back(all());
    }
    // Closes what the last round left open, so that the walk starts from the last state.
    if (model.Journal().Commit() && states.back() != all()) states.push_back(all());
    checkIndexes(model);
    checkIndexes(library);
    model.MarkSaved();

    // Steps that in the end changed nothing have no state of their own.
    const auto walk = [&](int direction, auto from, auto to) {
        for (auto state = from; model.Journal().Step(direction) == 0;) {
            const std::string now = all();
            // The store may call itself saved only where the text is that of the last state, which
            // MarkSaved saw.
            EXPECT_TRUE(model.HasUnsavedChanges() || now == states.back());
            if (now == *state) continue;
            // Moves on to the next state and checks the end first, since one step too many would
            // otherwise read past the list.
            ASSERT_NE(++state, to);
            ASSERT_EQ(now, *state);
        }
        // The walk must also arrive: backwards, the element before rend() is the first state, that
        // of the empty stores.
        EXPECT_EQ(all(), *std::prev(to));
    };
    // Reverse iterators let the same walk go from the last state to the first.
    walk(0, states.rbegin(), states.rend());
    checkIndexes(model);
    walk(1, states.begin(), states.end());
    EXPECT_FALSE(model.HasUnsavedChanges()) << "what was saved is there again";
    checkIndexes(model);
    checkIndexes(library);
    walk(0, states.rbegin(), states.rend());
    EXPECT_TRUE(everUsed.insert(addPoint(model, {})).second) << "an identifier came back after undo";
}

TEST(Store, KnowsWhetherWhatWasWorkedOutOfItStillHolds) {
    Store_c store;
    // The two numbers are only compared with earlier ones; their size means nothing here.
    const auto modelled = [&] { return ModelledRevision(store); };
    const auto moment = [&] { return MomentOf(store); };
    const int point = addPoint(store, {1, 2, 3});
    store.Journal().Commit();

    const auto before = modelled();
    db_revision_c_tag revision;
    EXPECT_TRUE(store.Insert(revision));
    EXPECT_EQ(modelled(), before) << "a drawing got one, and shows what it did";
    store.Journal().Commit();

    const auto known = moment();
    store.SetMeta("basis", 1);
    store.Journal().Commit();
    const auto later = moment();
    EXPECT_NE(later, known);
    // Going back must not bring a number that was already given to another state, or old results
    // would pass as current.
    store.Journal().Step(0);
    EXPECT_NE(moment(), later) << "the value is gone again";

    EXPECT_TRUE(store.Erase(point));
    const auto without = modelled();
    EXPECT_NE(without, before);
    // The erase was never committed, so Rollback alone brings the point back, and that counts as a
    // change again.
    store.Journal().Rollback();
    EXPECT_NE(modelled(), without) << "it is back";
    const auto there = modelled();
    store.Clear();
    EXPECT_NE(modelled(), there);
}

TEST(Journal, TellsEachObjectOnce) {
    Store_c store;
    Listener_c listener;
    store.AddListener(&listener);
    Journal_c& journal = store.Journal();
    EXPECT_FALSE(journal.Commit());
    EXPECT_EQ(journal.Step(0), -1001);

    const int a = addPoint(store, {}), b = addPoint(store, {});
    store.SetAttribute(a, "colour", 3);
    store.Erase(b);
    // Single changes are told at once and in order, before the commit; the commit then tells one
    // entry for each object.
    EXPECT_EQ(listener.Take(), " +101 +102 ~101 -102");
    EXPECT_TRUE(journal.Commit("points"));
    EXPECT_EQ(listener.Take(), " commit(+101)") << "what came and went was never there";
    EXPECT_EQ(journal.Info(0).name, "points");
    EXPECT_EQ(journal.Info(0).ids, std::vector<int>{a});

    store.SetAttribute(a, "colour", 4);
    EXPECT_EQ(journal.Step(0), 0) << "an open step is closed and taken back";
    // The 3 belongs to the first step, so taking back the second leaves it instead of removing the
    // attribute.
    EXPECT_EQ(*store.Find(a)->Attribute("colour"), Value_t(3));
    EXPECT_EQ(listener.Take(), " ~101 commit(~101) ~101 undo(~101)");
    EXPECT_EQ(journal.Step(0), 0);
    EXPECT_EQ(journal.Step(1), 0);
    EXPECT_EQ(listener.Take(), " -101 undo(-101) +101 redo(+101)");
    // The step that set the colour to 4 could still be repeated here; this commit drops it.
    addPoint(store, {});
    journal.Commit();
    EXPECT_EQ(journal.Step(1), -1001) << "a new change ends what could be repeated";
    // The listener is declared after the store and is destroyed first, so the store must let go of
    // its pointer.
    store.RemoveListener(&listener);
}

TEST(Journal, SavePointsTakeBackAlsoCommittedSteps) {
    Store_c store;
    Journal_c& journal = store.Journal();
    const int a = addPoint(store, {});
    const std::string one = contentOf(store);
    // Both marks lie inside the step that is still open, so going back to them later has to split
    // a committed step.
    const int first = journal.Mark();
    store.SetAttribute(a, "n", 1);
    const std::string two = contentOf(store);
    const int second = journal.Mark();
    store.SetAttribute(a, "n", 2);
    journal.Commit();
    addPoint(store, {});
    journal.Commit();
    // This erase stays open, so the way back crosses one open and two committed steps.
    store.Erase(a);

    EXPECT_TRUE(journal.RollbackTo(second));
    EXPECT_EQ(contentOf(store), two);
    EXPECT_TRUE(journal.RollbackTo(first));
    EXPECT_EQ(contentOf(store), one);
    EXPECT_FALSE(journal.RollbackTo(second)) << "it lay behind the first";
    // Back at the first mark the insert of the point is open again, and this commit makes it a
    // step of its own.
    journal.Commit();
    EXPECT_EQ(journal.Step(0), 0);
    EXPECT_EQ(contentOf(store), "") << "what the step held before the save point is still in it";
    EXPECT_FALSE(journal.RollbackTo(first)) << "undone past it";
}

TEST(Journal, SavePointsHoldAfterWhatTheJournalHasLost) {  // rows that it was not to log, and those taken back
    Store_c store;
    Journal_c& journal = store.Journal();
    const int a = addPoint(store, {});
    journal.Commit();
    {
        const UnloggedScope_c unlogged(journal);
        store.SetAttribute(a, "n", 1);
    }
    const std::string before = contentOf(store);
    // In the first round the mark follows the unlogged change and a committed step is taken back.
    // In the second the mark counts a row that Rollback then removes, and the way back starts from
    // an open step.
    for (const bool isRolledBack : {false, true}) {
        const int added = isRolledBack ? addPoint(store, {}) : 0, mark = journal.Mark();
        if (added) journal.Rollback();
        addPoint(store, {});
        if (!added) journal.Commit();
        EXPECT_TRUE(journal.RollbackTo(mark));
        EXPECT_EQ(contentOf(store), before) << isRolledBack;
    }
}

TEST(Journal, NeverOverwritesChangesThatItDidNotSee) {
    Store_c store;
    Journal_c& journal = store.Journal();
    const int a = addPoint(store, {});
    journal.Commit();
    store.SetAttribute(a, "n", 1);
    journal.Commit();
    const int b = addPoint(store, {});
    journal.Commit();
    journal.SetLogging(false);
    store.SetAttribute(a, "n", 2);
    journal.SetLogging(true);
    EXPECT_EQ(journal.Step(0), 0);
    // This step would take n back from 1, but n became 2 while nothing was logged. It is refused,
    // and the 2 stays.
    EXPECT_EQ(journal.Step(0), -1001);
    EXPECT_EQ(*store.Find(a)->Attribute("n"), Value_t(2));
    EXPECT_EQ(journal.Step(1), 0) << "what was taken back before can still be repeated";
    EXPECT_TRUE(store.Find(b));
}

TEST(Journal, KnowsWhatWasSavedWhenItComesBack) {
    Store_c store;
    Journal_c& journal = store.Journal();
    const int a = addPoint(store, {});
    journal.Commit();
    const auto note = [&](int value) { store.SetAttribute(a, "n", value); };
    const auto unlogged = [&] {
        const UnloggedScope_c scope(journal);
        addPoint(store, {});
    };
    // What happens in a quiet scope does not make the store unsaved, although it adds a row. The
    // value comes from the row count and so differs at each call.
    const auto quiet = [&] {
        const QuietScope_c scope(store);
        unlogged();
        store.SetExtra("window", std::to_string(store.Count()));
    };
    // The cases share one store and run in this order, each starting from what the one before
    // left. Each must end with the content it began with.
    const std::pair<const char*, std::function<void()>> returns[] = {
        {"undo",
         [&] {
             note(1);
             journal.Commit();
             journal.Step(0);
         }},
        {"undo and redo",
         [&] {
             journal.Step(0);
             journal.Step(1);
         }},
        {"undo of two",
         [&] {
             note(2);
             journal.Commit();
             note(3);
             journal.Commit();
             journal.Step(0);
             journal.Step(0);
         }},
        {"rollback",
         [&] {
             note(4);
             journal.Rollback();
         }},
        {"save point",
         [&] {
             // The save point takes back everything since its start when it leaves the scope, here
             // the committed 5 and the open 6.
             const SavePoint_c start(journal);
             note(5);
             journal.Commit();
             note(6);
         }},
        {"the view turned meanwhile",
         [&] {
             note(7);
             quiet();
             note(8);
             journal.Commit();
             quiet();
             journal.Step(0);
         }},
    };
    for (const auto& [name, work] : returns) {
        store.MarkSaved();
        work();
        EXPECT_FALSE(store.HasUnsavedChanges()) << name;
    }
    const std::pair<const char*, std::function<void()>> others[] = {
        {"undo of what was saved", [&] { journal.Step(0); }},
        {"another change in its place",
         [&] {
             // There are as many steps as at the save but with other content, so counting steps
             // would not be enough to tell.
             journal.Step(0);
             note(10);
             journal.Commit();
         }},
        {"a change that undo leaves",
         [&] {
             note(11);
             // The point is added without the journal, so the step back returns n to 9 but leaves
             // the point.
             unlogged();
             note(12);
             journal.Commit();
             journal.Step(0);
         }},
        {"one after the step",
         [&] {
             note(13);
             journal.Commit();
             unlogged();
             journal.Step(0);
         }},
        {"a block",
         [&] {
             note(14);
             // Outside a quiet scope such a block makes the store unsaved, and undoing the step
             // beside it does not change that.
             store.SetExtra("block", "new");
             journal.Commit();
             journal.Step(0);
         }},
    };
    for (const auto& [name, work] : others) {
        // Gives each case a step that belongs to the saved state, so that an undo can go behind
        // the save.
        note(9);
        journal.Commit();
        store.MarkSaved();
        work();
        EXPECT_TRUE(store.HasUnsavedChanges()) << name;
    }
}

TEST(Journal, AViewClosedWithoutItStaysClosedAndEndsNothing) {
    Store_c store;
    Journal_c& journal = store.Journal();
    const int a = addPoint(store, {});
    journal.Commit();
    applView_t view;
    {
        const UnloggedScope_c unlogged(journal);
        // The identifier is kept in the record because Update finds its row by it.
        view.id = store.Insert(view);
    }
    journal.Commit();
    view.name = "(Preview)";
    ASSERT_TRUE(store.Update(view));
    journal.Commit();
    {
        const UnloggedScope_c unlogged(journal);
        store.Erase(view.id);
    }
    // This step holds only the new name of a view that is gone. It must still answer 0 and not
    // bring the view back, so that the next one reaches the point.
    EXPECT_EQ(journal.Step(0), 0);
    EXPECT_EQ(journal.Step(0), 0);
    EXPECT_FALSE(store.Find(a));
    EXPECT_EQ(journal.Step(1), 0);
    EXPECT_EQ(journal.Step(1), 0);
    EXPECT_TRUE(store.Find(a));
    EXPECT_FALSE(store.Find(view.id));
}

TEST(Journal, WhatFollowsFromAStepIsUndoneWithIt) {
    Store_c store;
    Journal_c& journal = store.Journal();
    const auto follow = [&](Vector_c p) {
        // Changes made within this scope join the last committed step when no step is open.
        const FollowUpScope_c scope(store);
        return addPoint(store, p);
    };
    const auto stepsBack = [&] {
        // Notes how many objects are left after each step back, until no step is left.
        std::string counts;
        while (journal.Step(0) == 0) counts += " " + std::to_string(store.Ids().size());
        return counts;
    };
    follow({0, 0, 0});
    EXPECT_EQ(stepsBack(), "") << "with no step before it stays made";

    addPoint(store, {1, 0, 0});
    journal.Commit("first");
    const int second = addPoint(store, {2, 0, 0});
    journal.Commit("second");
    follow({3, 0, 0});
    EXPECT_FALSE(journal.HasOpenChanges());
    EXPECT_EQ(journal.Info(0).name, "second");
    addPoint(store, {4, 0, 0});
    follow({5, 0, 0});
    EXPECT_TRUE(journal.HasOpenChanges()) << "it belongs to the open step";
    // Six objects: the open step held two and leaves 4, "second" with its follow-up leaves 2,
    // "first" leaves 1. The very first point belongs to no step and stays.
    EXPECT_EQ(stepsBack(), " 4 2 1");
    while (journal.Step(1) == 0) {
    }
    EXPECT_EQ(store.Ids().size(), 6);
    journal.Step(0);
    {
        const FollowUpScope_c scope(store);
        store.Erase(second);
    }
    // The follow-up erase joined "second", which now leads from 3 objects back to 2.
    EXPECT_EQ(stepsBack(), " 2 1") << "it may change what the step has made";
    const auto before = store.Ids();
    {
        const SavePoint_c whole(journal);
        addPoint(store, {6, 0, 0});
        journal.Commit();
        follow({7, 0, 0});
        EXPECT_FALSE(journal.HasOpenChanges());
    }
    EXPECT_EQ(store.Ids(), before) << "a save point before the step takes both back";
    addPoint(store, {8, 0, 0});
    // Taken while the point before it is still uncommitted, so the save point ends up inside the
    // step that Commit closes.
    const SavePoint_c apart(journal);
    addPoint(store, {9, 0, 0});
    journal.Commit();
    follow({10, 0, 0});
    EXPECT_TRUE(journal.HasOpenChanges()) << "one within it needs the steps apart";
}

TEST(Store, DatabasesByNumber) {
    EXPECT_EQ(CurrentDb(), DB_MODEL);
    {
        // Selects the library and puts the earlier selection back at the end of the block.
        const DbGuard guard(DB_LIBRARY);
        EXPECT_EQ(&Db(), &Db(DB_LIBRARY));
        // An unknown number gives 0 and leaves the selection as it was.
        EXPECT_EQ(SelectDb(9), 0);
        EXPECT_EQ(CurrentDb(), DB_LIBRARY);
    }
    EXPECT_EQ(CurrentDb(), DB_MODEL);
    const int a = addPoint(Db(DB_MODEL), {}), b = addPoint(Db(DB_LIBRARY), {});
    EXPECT_NE(a, b) << "one counter for the whole file";
    // One journal serves all databases: a rollback through the drawings removes both points and
    // leaves the shared stores empty.
    EXPECT_TRUE(Db(DB_DRAWINGS).Journal().Rollback());
    EXPECT_EQ(Db(DB_MODEL).Count() + Db(DB_LIBRARY).Count(), 0u);
}
