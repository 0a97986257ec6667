/*
 * Exercises the model tree and the assembly tree through their dialogs and checks that tree,
 * selection and stored model keep in step both ways. The tests start from a System with a new
 * model, create parts through models() or script lines, open a browser by its action, then compare
 * text dumps, row keys or records read back. Tree calls that take no dialog name run inside a
 * diaCurrentDialogScope_c. After changes made outside the tree, das_processevents(0) usually comes
 * before the next look at it.
 */
#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "corpa/model/formulas.h"
#include "corpa/objects/co_creator.h"
#include "corpa/objects/co_objects.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fenestra/lists.h"
#include "fenestra/services.h"
#include "shell/startup/appl_script.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

namespace drive = fenestra::drive;

namespace {

constexpr const char *browser = "diaModelBrowser", *tree = "model_tree";
// Row keys are taken to count up from here without gaps, so loops can try firstRow, firstRow + 1
// and so on; 0 therefore serves as "no row".
constexpr int firstRow = 1'000'000;

void select(int id) {
    selt_unselect_all();
    selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
    // The notification comes last, so that the listeners it calls find the new object and not the
    // emptied table.
    sel_notify_listeners();
}

}  // namespace

TEST(ModelBrowser, FollowsTheModelAndIsFollowed) {
    System system;
    system.NewModel();
    db_part_s part;
    part.profile = "HEA300";
    part.material = "S235JR";
    Ids_t beams;
    // The ids are kept in the order of creation, and the check of the rows expects the tree to
    // list the beams in that order.
    for (const double y : {0, 1000}) beams.push_back(models().CreateBeam(part, {0, y, 0}, {5000, y, 0}));
    models().CommitChanges();
    ASSERT_TRUE(drive::RunAction("ModelBrowser"));

    std::vector<int> rows;  // of both beams, whatever else is listed
    // Ten keys are tried. A row counts if it leaves exactly one object selected and that is one of
    // the beams; a heading that selects both or nothing is passed over.
    for (int row = firstRow; row < firstRow + 10; ++row)
        if (drive::SelectTreeRow(browser, tree, row))
            if (const std::vector<int> selected = selt_get_selected_ids(); selected.size() == 1 && std::ranges::count(beams, selected[0]))
                rows.push_back(selected[0]);
    EXPECT_EQ(rows, beams);

    const auto selectedRow = [] {
        const diaCurrentDialogScope_c current{browser};
        int row = 0;
        dad_treegetrowselected(tree, nullptr, &row, nullptr, nullptr);
        return row;
    };
    select(beams[0]);
    const int first = selectedRow();
    select(beams[1]);
    // The second beam's row directly follows the first, which holds as long as the first beam's
    // row is closed.
    EXPECT_EQ(selectedRow(), first + 1);

    // The second beam is opened because the first is deleted further down; its open rows must come
    // through refresh, deletion and undo.
    ASSERT_TRUE(drive::OpenTreeRow(browser, tree, first + 1, true));
    const std::string opened = drive::Dump(browser);
    EXPECT_NE(opened.find(" Properties\n"), opened.npos) << opened;
    system.Press(browser, "refresh");
    EXPECT_EQ(drive::Dump(browser), opened) << "what was open stays open";

    select(beams[0]);
    ASSERT_TRUE(drive::RunAction("DeleteSelected"));
    das_processevents(0);
    EXPECT_LT(drive::Dump(browser).size(), opened.size());
    ASSERT_TRUE(drive::RunAction("Undo"));
    das_processevents(0);
    // The text to compare with was taken while this beam was selected, so the same selection is
    // restored first.
    select(beams[1]);
    EXPECT_EQ(drive::Dump(browser), opened) << "it follows the model";
    drive::CloseFrame(browser);
}

TEST(ModelBrowser, RowsTellMarkNameProfileAndPlace) {
    System system;
    system.NewModel();
    const auto play = [](std::initializer_list<const char*> lines) {
        for (const char* line : lines) EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    };
    // Numbering runs before the browsers open, which is why the expected rows start with the marks
    // P\1 and A\1.
    play({"action CreateBeam", "keyin 0,0,3000", "keyin 6000,0,3000", "key 27", "action SelectAll", "action NumberModified",
          "action ModelBrowser", "action AssemblyBrowser"});
    const auto hasRow = [](const char* dialog, const std::string& text) {
        das_processevents(0);
        const std::string shown = drive::Dump(dialog);
        // The text must follow a space and end its line; what stands before that space is not
        // compared.
        EXPECT_NE(shown.find(' ' + text + '\n'), shown.npos) << text << '\n' << shown;
    };
    hasRow(browser, "P\\1 BEAM HEA300, A/1, 3000");
    hasRow("diaAssemblyBrowser", "A\\1 BEAM HEA300, A/1, 3000");
    // Rows are named by their path from the top. The slash in A/1 belongs to the row's text,
    // although slashes also part the levels.
    play({"tree diaModelBrowser model_tree open \"All objects/P\\1 BEAM HEA300, A/1, 3000\"", "objects 126", "action PartProperties",
          "push part_attrib get", "set part_attrib name LINTEL", "push part_attrib modify", "push part_attrib cancel"});
    hasRow(browser, "LINTEL HEA300, A/1, 3000");
    drive::CloseFrame("diaAssemblyBrowser");
    drive::CloseFrame(browser);
}

TEST(ModelBrowser, AScriptTypesAFormulaIntoARowThatItHasNotSelected) {
    System system;
    system.NewModel();
    // The rows are opened from the outside in before the inner one is edited. Without the quoting
    // of C++ and of the script, the formula reads "RAL " + 9005: a text and a number, joined to
    // RAL 9005.
    for (const char* line :
         {"action CreateBeam", "keyin 0,0,0", "keyin 6000,0,0", "key 27", "action ModelBrowser",
          "tree diaModelBrowser model_tree open \"All objects/BEAM HEA300, A/1, 0\"",
          "tree diaModelBrowser model_tree open \"All objects/BEAM HEA300, A/1, 0/Properties\"",
          "tree diaModelBrowser model_tree edit \"All objects/BEAM HEA300, A/1, 0/Properties/Finish\" \"Finish = \\\"RAL \\\" + 9005\""})
        EXPECT_TRUE(vgRunScriptLine(line, nullptr)) << line;
    EXPECT_EQ(model::store::Db().Get<db_part_s>(models().db_last_object_id(DB_PART))->finish, "RAL 9005");
    drive::CloseFrame(browser);
}

TEST(ModelBrowser, APropertyFollowsThatOfAnotherPart) {
    System system;
    system.NewModel();
    db_part_s part;
    part.profile = "HEA300";
    part.material = "S235JR";
    part.group = "3";
    const int leader = models().CreateBeam(part, {0, 0, 0}, {5000, 0, 0}),
              follower = models().CreateBeam(part, {0, 900, 0}, {5000, 900, 0});
    models().CommitChanges();
    const auto profileOf = [](int id) {
        db_part_s read;
        models().ReadObjectRecord(id, DB_PART, read);
        return read.profile;
    };
    ASSERT_TRUE(drive::RunAction("ModelBrowser"));
    // Searches all rows by key until no further one is found, and gives the key or 0. Both beams
    // can show the same label, so the row must also select exactly this object.
    const auto choose = [&](int id, const std::string& label) {  // and open its menu
        select(id);
        const diaCurrentDialogScope_c current{browser};
        int row = 0;
        dad_treegetrowselected(tree, nullptr, &row, nullptr, nullptr);
        drive::OpenTreeRow(browser, tree, row, true);
        std::string text;
        // The added colon lets one test serve for rows with and without a value: "Profile: HEA300"
        // and the bare "Formulas" both match, a longer label does not. The menu is tried last, so
        // it opens on the matching row alone and stays open for ChoosePopup.
        for (row = firstRow; dad_treegetrow(tree, 0, row, FNK_BY_KEY, &text) == FNK_ERROR_OK; ++row)
            if ((text + ':').starts_with(label + ':') && drive::SelectTreeRow(browser, tree, row) && selt_get_selected_ids() == Ids_t{id} &&
                !drive::OpenPopup(browser, tree).empty())
                return row;
        return 0;
    };
    ASSERT_TRUE(choose(leader, "Profile"));
    ASSERT_TRUE(drive::ChoosePopup("subOptModelBrowserCopyReference"));
    const int row = choose(follower, "Profile");
    // The copied reference to the leader's profile comes from the clipboard and becomes the right
    // side of the follower's formula.
    ASSERT_TRUE(drive::EditTreeRow(browser, tree, row, std::string("Profile = ") + das_getclipboardtext()));

    const std::unique_ptr<coCommonObject_c> changed(models().GetObject(leader));
    ASSERT_TRUE(changed->SetProperty("proPROFILE", "IPE400") && changed->Modify());
    // Nothing here touches the follower itself; its new profile comes from the formula alone.
    models().CommitChanges();
    EXPECT_EQ(profileOf(follower), "IPE400");
    ASSERT_TRUE(drive::EditTreeRow(browser, tree, row, "Profile = \"none such\""));
    EXPECT_EQ(profileOf(follower), "IPE400");
    drive::OpenPopup(browser, tree);
    ASSERT_TRUE(drive::ChoosePopup("subOptModelBrowserEquationDelete"));
    EXPECT_EQ(model::GetFormula(follower, "proPROFILE"), "");

    // In a row of its own a formula says what it sets.
    ASSERT_TRUE(choose(follower, "Formulas"));
    ASSERT_TRUE(drive::ChoosePopup("subOptModelBrowserEquationAdd"));
    const auto selectedRow = [] {
        const diaCurrentDialogScope_c current{browser};
        int own = 0;
        dad_treegetrowselected(tree, nullptr, &own, nullptr, nullptr);
        return own;
    };
    // The key of the added formula is read from the selection, so adding it has to leave the new
    // row selected.
    const int own = selectedRow();
    const auto shown = [](int at) {
        const diaCurrentDialogScope_c current{browser};
        std::string text;
        dad_treegetrow(tree, 0, at, FNK_BY_KEY, &text);
        return text;
    };
    ASSERT_TRUE(drive::EditTreeRow(browser, tree, own, "Profil = \"HEB200\""));
    EXPECT_EQ(shown(own), "Profil = \"HEB200\"") << "to be mended";
    ASSERT_TRUE(drive::EditTreeRow(browser, tree, own, "Profile = \"HEB200\""));
    EXPECT_EQ(profileOf(follower), "HEB200");
    EXPECT_EQ(shown(row), "Profile = \"HEB200\"") << "the property tells it, too";
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_EQ(profileOf(follower), "IPE400");
    das_processevents(0);
    // A plain value is shown with a colon, a formula with an equals sign; the colon tells that the
    // undo took the formula away as well as its result.
    EXPECT_EQ(shown(row), "Profile: IPE400");
    EXPECT_EQ(drive::Dump(browser).find("HEB200"), std::string::npos) << "nor among the formulas";
    drive::CloseFrame(browser);
}

TEST(AssemblyBrowser, ShowsEachMemberInItsOwnAssembly) {
    System system;
    system.NewModel();
    db_part_s part;
    part.profile = "HEA300";
    part.material = "S235JR";
    Ids_t beams;
    for (const double y : {0, 1000, 2000}) beams.push_back(models().CreateBeam(part, {0, y, 0}, {5000, y, 0}));
    model::AssemblyService_c& service = *models().GetAssemblyService();
    const int inner = service.MakeAssembly({beams[0], beams[1]}), whole = service.MakeAssembly({inner, beams[2]});
    ASSERT_TRUE(inner && whole);
    models().CommitChanges();
    ASSERT_TRUE(drive::RunAction("AssemblyBrowser"));
    select(beams[0]);  // opens the rows above it
    const std::string shown = drive::Dump("diaAssemblyBrowser");
    const auto count = [&](const std::string& text) {
        int number = 0;
        for (size_t at = shown.find(text); at != shown.npos; at = shown.find(text, at + 1)) ++number;
        return number;
    };
    // Three rows for the beams and two for the assemblies inner and whole. A member listed a
    // second time outside its own assembly would raise the count.
    EXPECT_EQ(count("HEA300, "), 3 + 2) << shown;

    const int late = models().CreateBeam(part, {0, 3000, 0}, {5000, 3000, 0});
    unsigned flags = 0;
    ASSERT_EQ(models().CreateAssemblyAdder()->AddObjects(inner, {late}, false, flags), 1);
    models().CommitChanges();
    das_processevents(0);
    EXPECT_GT(drive::Dump("diaAssemblyBrowser").size(), shown.size()) << "it follows its members, too";

    // Each browser tells the others what it has selected, also when one of them has been closed.
    const auto selectedRow = [] {
        const diaCurrentDialogScope_c current{browser};
        int row = 0;
        dad_treegetrowselected(tree, nullptr, &row, nullptr, nullptr);
        return row;
    };
    ASSERT_TRUE(drive::RunAction("ModelBrowser"));
    // Both are selected in turn so that the rows above both are open before the key of the second
    // is noted.
    for (const int id : {late, beams[1]}) select(id);
    const int before = selectedRow();
    // Goes down the assembly tree until a row selects the late beam alone; the assertion ends the
    // loop when the keys run out.
    for (int row = firstRow; selt_get_selected_ids() != Ids_t{late}; ++row)
        ASSERT_TRUE(drive::SelectTreeRow("diaAssemblyBrowser", tree, row));
    const int after = selectedRow();
    EXPECT_NE(after, before);
    drive::CloseFrame("diaAssemblyBrowser");
    select(beams[1]);
    EXPECT_EQ(selectedRow(), before);
    drive::CloseFrame(browser);
}
