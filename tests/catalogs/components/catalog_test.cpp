/*
 * Checks a catalog of components from its data up to its dialog: the search for words, the text
 * files for elements, descriptions and folders, and the work of a user on the open catalog. The
 * file tests parse a text and compare it with what is written back, so a change to either side of
 * a format shows up. The dialog tests search or choose a collection, select rows by number, pick
 * an entry from the popup and read the result from a dump of the dialog. They rely on the order of
 * the rows, and each step works on what the one before has left.
 */
#include "catalogs/components/element_manager.h"

#include <gtest/gtest.h>

#include "base/model_library.h"
#include "catalogs/components/descriptions.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/folder_tree.h"
#include "corpa/store/store.h"
#include "fundora/file.h"
#include "model/components/component_editor.h"
#include "support/system.h"

using namespace fenestra;

namespace {

constexpr char catalog[] = "ElementCatalogDialog", table[] = "tableElements";

dccElement_s element(int number, const std::string& name, std::vector<std::string> keywords = {}) {
    dccElement_s made = dcc::MakeComponent(number, name);
    made.keywords = std::move(keywords);
    return made;
}

std::string namesOf(const dccElements_t& elements) {
    std::string names;
    for (const dccElement_s& each : elements) names += (names.empty() ? "" : " ") + each.name;
    return names;
}

std::string shown() { return drive::Dump(catalog); }
// Looks through the dump of the whole dialog, not only its table, so a text that also stands in
// another field would count as shown.
bool isShown(const std::string& text) { return shown().find(text) != std::string::npos; }

}  // namespace

// A search removes nothing from the list: hits are put into the group of search results, and the
// test collects those in list order. Case does not matter, and one matching word is enough.
TEST(CatalogSearch, FindsAnyOfTheWords) {
    System system;
    const dccElements_t all{element(12, "Stair"), element(1012, "Bolted foot"), element(1013, "Plate 12", {"bolt group"}),
                            element(1000012, "Truss")};
    for (const auto& [words, found] : {std::pair<std::string, std::string>{"bolt", "Bolted foot,Plate 12"},
                                       {"12", "Stair,Truss"},  // numbers as they are shown, never names
                                       {"10*", "Bolted foot,Plate 12"},
                                       {"ST truss", "Stair,Truss"},
                                       {"50%", ""}}) {
        dccElements_t searched = all;
        EXPECT_TRUE(dccElementManager_c::SearchText(words, searched));
        std::string result;
        for (const dccElement_s& each : searched)
            if (each.HasGroup(dccLabel("albl_Search_result"))) result += (result.empty() ? "" : ",") + each.name;
        EXPECT_EQ(result, found) << words;
    }
}

TEST(CatalogFiles, KeepWhatTheyHold) {
    System system;
    const std::string file = system / "ComponentCatalog.txt";
    // Columns are parted by tabs and the entries within one by bars. The lines ATTRIBUTE_FILE and
    // THUMBNAIL belong to the element above them.
    const std::string text =
        "COLLECTION\tStairs\t\n\n12\tStair\tAll|Stairs|\tsteel|deck\nATTRIBUTE_FILE\tmine\n-1000\tJoint\tAll|Custom\n"
        "THUMBNAIL\tx/own.bmp\n";
    ASSERT_TRUE(tools::SaveFile(file, text + "12\tBare\t\n"));
    std::vector<std::string> collections;
    dccElements_t elements;
    ASSERT_TRUE(dccComponentsDataFile_c::ReadCatalog(file, collections, elements));
    ASSERT_EQ(namesOf(elements), "Stair Joint Bare");
    // Read as "steel|deck" but given in alphabetical order. The comparison at the end shows that
    // the file keeps the original order.
    EXPECT_EQ(elements[0].KeywordsText(), "deck steel");
    EXPECT_EQ(elements[0].ShownName(), "mine");
    // An element whose line names no group is put into "All".
    EXPECT_EQ(elements[2].groups, std::vector<std::string>{"All"});
    elements.pop_back();
    // The tab in this name would split it into two columns. Writing succeeds but leaves the
    // element out, so the file equals the text without it.
    elements.push_back(element(13, "breaks\tthe line"));
    ASSERT_TRUE(dccComponentsDataFile_c::WriteCatalog(file, system / "", collections, elements));
    EXPECT_EQ(tools::LoadFile(file), text);
    EXPECT_FALSE(dccComponentsDataFile_c::ReadCatalog(system / "none", collections, elements));
}

TEST(CatalogFiles, DescriptionsWithCommasQuotesAndLines) {
    dccDescriptions_c descriptions;
    // A doubled quote stands for one quote, and a backslash followed by n for a line break, so
    // each description stays on one line of the file.
    const std::string text = "12,\"A \"\"thin\"\" plate, bent\\ntwice\"\n13,plain\n";
    // The three added lines have no number, no content or no description. They are skipped without
    // failing the whole text, and number 14 falls back to the name that the caller passes.
    ASSERT_TRUE(descriptions.Parse(text + "no number\n,\n14,\n"));
    EXPECT_EQ(descriptions.Get(12, ""), "A \"thin\" plate, bent\ntwice");
    EXPECT_EQ(descriptions.Get(14, "its name"), "its name");
    EXPECT_EQ(descriptions.Text(), text);
}

TEST(CatalogFolders, AreFiledCopiedAndMoved) {
    System system;
    dccFolderTree_c tree;
    // A slash parts the levels of a path, so one within a name is written as %2F: "Y%2FZ" is the
    // element "Y/Z".
    const std::string text = "/A/COMPONENT/12/X\n/A/COMPONENT/13/mine/Y%2FZ\n/A/B\n/C\n/C/B\n";
    ASSERT_TRUE(tree.Parse(text));
    EXPECT_EQ(tree.Text(), text);
    // A path is found with or without a slash at its end. The result 0 means that there is no such
    // folder.
    const int a = tree.FindByPath("A"), b = tree.FindByPath("A/B/"), c = tree.FindByPath("C");
    ASSERT_TRUE(a && b && c);
    EXPECT_EQ(tree.Find(a)->entries[1].Element().name, "Y/Z");
    EXPECT_FALSE(tree.Rename(a, "C")) << "taken";
    EXPECT_FALSE(tree.Rename(a, "x/y")) << "the file could not hold it";

    // The second round starts when "Copy of B" is taken, so the suggested name must count on to
    // "Copy(2) of B".
    for (const char* name : {"Copy of B", "Copy(2) of B"}) {
        ASSERT_TRUE(tree.Copy(b));
        EXPECT_EQ(tree.PasteName(a), name);
        EXPECT_TRUE(tree.Paste(a, name));
    }
    ASSERT_TRUE(tree.Cut(a));
    // B lies within A, which has been cut. An empty name means that pasting is not possible there.
    EXPECT_EQ(tree.PasteName(b), "") << "a folder cannot move into itself";
    ASSERT_TRUE(tree.Paste(c, tree.PasteName(c)));
    tree.SetCollections({"Stairs"});
    // A moves with its entries, its folder B and both copies. The collection set just before does
    // not appear in the text.
    EXPECT_EQ(tree.Text(), "/C\n/C/B\n/C/A/COMPONENT/12/X\n/C/A/COMPONENT/13/mine/Y%2FZ\n/C/A/B\n/C/A/Copy of B\n/C/A/Copy(2) of B\n");
}

TEST(ComponentCatalog, KeepsFavoritesKeywordsAndCollections) {
    System system;
    system.NewModel();
    ASSERT_TRUE(catalogShowElementCatalogDialog());
    const auto search = [&](const char* words) {
        return drive::Type(catalog, "txtFldSearch", words) && drive::PressButton(catalog, "butSearchButton");
    };
    // The popup works on the selected rows, so rows have to be selected before each call.
    const auto choose = [&](const char* entry) { return !drive::OpenPopup(catalog, table).empty() && drive::ChoosePopup(entry); };
    ASSERT_TRUE(search("plate"));
    ASSERT_TRUE(isShown("Base plate") && isShown("End plate")) << shown();

    // Row 2 is "End plate" in this result; the checks below rely on that order.
    ASSERT_TRUE(drive::SelectRows(catalog, table, {2}));
    ASSERT_TRUE(choose("SubOptAddToFavorites"));
    ASSERT_TRUE(drive::SelectRows(catalog, table, {2}));
    ASSERT_TRUE(choose("SubOptEditKeywords"));
    drive::Type("EditElementKeywords", "textFldCurrentKeyword", "our usual one");
    system.Press("EditElementKeywords", "butAdd");
    system.Press("EditElementKeywords", "ok");
    // This word stands only in the new keyword, so the result, and the collection stored from it,
    // leave out "Base plate".
    ASSERT_TRUE(search("usual"));
    EXPECT_FALSE(isShown("Base plate")) << shown();
    system.Press(catalog, "butStoreSearchResult");
    drive::Type("StoreElementCollection", "txtFldNewCollection", "Beams");
    system.Press("StoreElementCollection", "ok");
    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();

    // The model is opened again without opening the catalog by hand, so both the dialog and its
    // collection have to come from what was saved.
    ASSERT_TRUE(system.OpenModel());
    ASSERT_TRUE(isShown("\"our usual one\"")) << "the catalog is back with its last collection\n" << shown();
    EXPECT_EQ(drive::Text(catalog, "optMnuCollections"), "Beams");
    ASSERT_TRUE(drive::Choose(catalog, "optMnuCollections", "Favorites"));
    EXPECT_TRUE(isShown("End plate") && !isShown("Base plate")) << shown();
    drive::SetCheck(catalog, "butViewFoldersMode", true);
    EXPECT_TRUE(isShown("End plate")) << "filed in the folder of favorites, too\n" << shown();
    drive::SetCheck(catalog, "butViewSearchMode", true);
}

TEST(ComponentCatalog, KeywordsGoToWhatTheirDialogWasOpenedFor) {
    System system;
    system.NewModel();
    ASSERT_TRUE(catalogShowElementCatalogDialog());
    const auto show = [&](const char* words) {
        return drive::Type(catalog, "txtFldSearch", words) && drive::PressButton(catalog, "butSearchButton");
    };
    ASSERT_TRUE(show("plate"));
    constexpr char adding[] = "AddElementsKeyword";
    ASSERT_TRUE(drive::SelectRows(catalog, table, {1, 2}) && !drive::OpenPopup(catalog, table).empty());
    ASSERT_TRUE(drive::ChoosePopup("SubOptAddKeyword"));
    const std::string before = shown();
    // The selection moves to row 3 after each keyword. The second one must still go to rows 1 and
    // 2, for which the keyword dialog was opened.
    for (const char* keyword : {"firstword", "secondword"}) {
        ASSERT_TRUE(drive::Type(adding, "txtFldAddKeyword", keyword));
        system.Press(adding, "butAdd");
        drive::SelectRows(catalog, table, {3});
    }
    for (const char* keyword : {"firstword", "secondword"}) {
        ASSERT_TRUE(show(keyword));
        EXPECT_TRUE(isShown("Base plate") && isShown("End plate")) << keyword << '\n' << shown() << before;
    }

    drive::SetCheck(catalog, "butViewOrCloseDescription", true);
    ASSERT_TRUE(drive::SelectRows(catalog, table, {1}));
    const std::string longText(3000, 'd');
    ASSERT_TRUE(drive::Type(catalog, "txtDescription", longText));
    drive::Answer("Save the changed", 1);
    system.Press(catalog, "butSaveDescription");
    // Going to another row and back fills the field anew, so the comparison sees the saved
    // description and not the text just typed.
    drive::SelectRows(catalog, table, {2});
    drive::SelectRows(catalog, table, {1});
    EXPECT_EQ(drive::Text(catalog, "txtDescription"), longText);
}

// Removing an entry from the catalog leaves the model alone, while deleting the custom component
// also removes its objects from the model, unless its editor is open.
TEST(ComponentCatalog, DeletesJustWhatItSays) {
    System system;
    system.NewModel();
    system.Run("acmd_create_column", "", {"pos#0:0:0"});
    const int post = models().DefineCustomPart("Post", "", {model::store::Db().Ids(DB_PART).at(0)}, {{0, 0, 0}}, true);
    ASSERT_GT(post, 0);
    models().CommitChanges();
    dccElementManager_c manager;
    manager.InitializePaths();
    dccElement_s published = dcc::MakeCustomPart("Post");
    // The entry is listed under the name of its attribute file, so the checks look for this text
    // and not for "Post".
    published.attributeFile = "Heavy post";
    ASSERT_TRUE(manager.SaveModelCatalog({}, {published}));
    ASSERT_TRUE(catalogShowElementCatalogDialog() && catalogRefreshComponentCatalog());
    ASSERT_TRUE(drive::Choose(catalog, "optMnuCollections", "Custom"));
    const auto deleteFirst = [](const char* entry) {
        return drive::SelectRows(catalog, table, {1}) && !drive::OpenPopup(catalog, table).empty() && drive::ChoosePopup(entry);
    };
    ASSERT_TRUE(isShown("Heavy post")) << shown();
    system.Answer("Remove this entry from the catalog", 1);
    ASSERT_TRUE(deleteFirst("SubOptDeleteSketch"));
    EXPECT_FALSE(isShown("Heavy post")) << shown();
    EXPECT_TRUE(models().dbGetObjectType(post));

    ASSERT_TRUE(jointOpenCustomComponentEditor("Post"));
    const int edited = jointGetEditedCustomComponentId();
    // The open editor has to come first, since the second round deletes the definition for good.
    // While it is open, its own object counts as well, which makes 2; even a confirmed deletion
    // then leaves the definition and that object in place.
    for (const bool isOpen : {true, false}) {
        if (!isOpen) jointCloseCustomComponentEditor();
        system.Answer(isOpen ? "Post: 2 in the model" : "Post: 1 in the model", 1);
        EXPECT_TRUE(deleteFirst("SubOptDeleteCustomComponent")) << shown();
        EXPECT_EQ(models().FindDefinition("Post") != 0, isOpen);
        EXPECT_EQ(models().dbGetObjectType(edited) != 0, isOpen) << "what the user works on";
    }
    EXPECT_FALSE(models().dbGetObjectType(post));
}
