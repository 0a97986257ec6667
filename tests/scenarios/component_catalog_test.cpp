/*
 * Drives the component catalog from search to placed connection, and compares connections by the
 * profiles of their plates. The fixture makes columns with beams as places to connect, finds
 * catalog rows by reading the dialog as text, and picks points in the view. One test publishes a
 * changed End plate and places the new entry; the other defines a connection, exports it and
 * imports it into a second model. Selecting a catalog row starts a placing command, so it is
 * followed by Place or by an interrupt.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

#include "base/model_library.h"
#include "catalogs/components/element_catalog.h"
#include "catalogs/components/element_manager.h"
#include "catalogs/components/host_interface.h"
#include "components/played_application.h"
#include "corpa/records/component.h"
#include "corpa/records/part.h"
#include "corpa/store/store.h"
#include "fenestra/commands.h"
#include "fenestra/workareas.h"
#include "fundora/file.h"
#include "geometry/vector_math.h"
#include "support/system.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"

// A detailer finds End plate in the catalog, places it, keeps its settings as an entry of his own, and takes a connection of his own to
// another model.

namespace drive = fenestra::drive;
using model::store::Db;

namespace {

constexpr char catalog[] = "ElementCatalogDialog", table[] = "tableElements";

class ComponentCatalog : public testing::Test {
protected:
    ComponentCatalog() { system.NewModel(); }
    // Runs even when an ASSERT has ended the test early, so a command still waiting for picks is
    // interrupted before system is destroyed.
    ~ComponentCatalog() override {
        das_sendmessage("INTERRUPT");
        rpc_CloseAllConnections();
        selt_unselect_all();
    }

    // Columns are made with CreateBeam too; side goes in as the up vector and fixes the rotation
    // about the axis. Commits at once, so the id can be used directly.
    static int Member(const char* profile, Vector_c a, Vector_c b, Vector_c side) {
        db_part_s part;
        part.profile = profile;
        part.material = "S235JR";
        part.group = "3";
        part.up = side;
        const int id = models().CreateBeam(part, a, b);
        models().CommitChanges();
        return id;
    }
    // The column comes first in the result, the beam second; DefineComponent below relies on that.
    static Ids_t Frame(double y) {  // a column and a beam that leaves it
        return {Member("HEA240", {0, y, 0}, {0, y, 4000}, {0, 1, 0}), Member("IPE400", {0, y, 3000}, {6000, y, 3000}, {0, 1, 0})};
    }
    // Picks near the foot of the column, then the middle of the beam, as 3000 is half of its 6000.
    // The last pick is 1000 beside the beam, clear of both members. A row must have been selected
    // before.
    void Place(double y) {  // what the catalog has started
        system.Pick(-100, y + 110, 0);
        system.Pick(3000, y, 3000);
        EXPECT_TRUE(drive::Pick(dau_getactiveworkareaname(), 3000, y + 1000, 3000, 2));
        das_sendmessage("INTERRUPT");
    }
    // The row of an entry that a search shows; 0: none
    static int Search(const std::string& words, const std::string& name) {
        drive::Type(catalog, "txtFldSearch", words);
        drive::PressButton(catalog, "butSearchButton");
        // Keeps the text from the table's head line on. Without such a line find gives npos, and
        // std::min turns that into an empty rest instead of an exception from substr.
        const std::string shown = drive::Dump(catalog), rows = shown.substr(std::min(shown.find("\n       |"), shown.size()));
        // The spaces before the name and the bar after it keep longer names from matching: "End
        // plate_1" is not taken for "End plate".
        const size_t found = rows.find("      " + name + " |");
        // Skips the line break in front of the head line and counts the others up to the match, so
        // an entry directly below the head is row 1, as SelectRows counts.
        return found == rows.npos ? 0 : int(std::ranges::count(rows.substr(1, found), '\n'));
    }
    // Children that are not parts are passed over; a joint without parts gives an empty string.
    static std::string Plates(int joint) {
        std::string profiles;
        for (const int id : Db().Children(joint))
            if (const auto* part = Db().Get<db_part_s>(id)) profiles += part->profile + ' ';
        return profiles;
    }
    static void Select(int id) {
        selt_unselect_all();
        selt_select_object(SELT_ADD, id, 0, sel_get_object_select_type(id));
        sel_notify_listeners();
    }

    System system;
};

}  // namespace

TEST_F(ComponentCatalog, EndPlateIsFoundPlacedAndPublished) {
    Frame(0);
    // The second frame stays free until the published entry is placed on it.
    Frame(5000);
    ASSERT_TRUE(drive::RunAction("ComponentCatalog"));
    ASSERT_TRUE(Search("plate", "Base plate"));
    const int row = Search("plate", "End plate");
    ASSERT_TRUE(row) << drive::Dump(catalog);
    ASSERT_TRUE(drive::SelectRows(catalog, table, {row}));
    Place(0);
    ASSERT_EQ(Db().Ids(DB_JOINT).size(), 1u);
    const int joint = Db().Ids(DB_JOINT)[0];

    Select(joint);
    ASSERT_TRUE(drive::RunAction("acmd_display_selected_object_dialog"));
    drive::Type("joint_101", "tpl1", "25");
    system.Press("joint_101", "modify_button");
    const std::string plates = Plates(joint);
    EXPECT_TRUE(plates.starts_with("PL25*")) << plates;
    // The dialog is left with 12 applied while the joint was modified with 25. An entry that took
    // its values from the dialog would fail the comparison of plates below.
    drive::Type("joint_101", "tpl1", "12");
    system.Press("joint_101", "apply_button");
    system.Press("joint_101", "CANCEL_button");

    Select(joint);
    ASSERT_TRUE(drive::RunAction("PublishComponent"));
    EXPECT_EQ(drive::Text("PublishInCatalogDialog", "txtFldComponentName"), "End plate_1");
    drive::Type("PublishInCatalogDialog", "txtFldComponentName", "Thick one");
    // A second manager adds a collection while the publishing dialog is open. Pressing ok must not
    // write an older list over it, so "Ours" is looked for afterwards.
    dccElementManager_c meanwhile;
    meanwhile.InitializePaths();
    ASSERT_TRUE(meanwhile.AddCollection("Ours", {}));
    system.Press("PublishInCatalogDialog", "ok");
    std::vector<std::string> collections;
    EXPECT_TRUE(meanwhile.ReadModelCollections(collections) && std::ranges::count(collections, "Ours"));
    const int own = Search("thick", "Thick one");
    ASSERT_TRUE(own) << drive::Dump(catalog);
    ASSERT_TRUE(drive::SelectRows(catalog, table, {own}));
    Place(5000);
    ASSERT_EQ(Db().Ids(DB_JOINT).size(), 2u);
    EXPECT_EQ(Plates(Db().Ids(DB_JOINT)[1]), plates) << "as the published one was";

    selt_unselect_all();
    // The answer is laid ready before the action that asks. With nothing selected no dialog may
    // open, hence the empty dump.
    system.Answer("Select a component", 1);
    ASSERT_TRUE(drive::RunAction("PublishComponent"));
    EXPECT_EQ(drive::Dump("PublishInCatalogDialog"), "");
}

TEST_F(ComponentCatalog, AConnectionOfOnesOwnMovesToAnotherModel) {
    const Ids_t frame = Frame(0);
    // The plate spans 2900 to 3100, centred on the beam's axis at 3000. It is not passed to
    // DefineComponent but only selected beforehand.
    Select(Member("PL10*200", {120, 0, 2900}, {120, 0, 3100}, {0, 1, 0}));
    db_joint_c_tag clip;
    clip.name = "Clip";
    const int first = models().DefineComponent(clip, frame[0], {frame[1]}, {});
    ASSERT_GT(first, 0);
    models().CommitChanges();
    const std::string plates = Plates(first);
    // An empty string here would let the comparison after the import succeed without any plate.
    ASSERT_NE(plates, "");

    // A host program adds data of its own to the package, and gets them back.
    diaNewComponentCatalogSetGetCatalogXmlDataCallback(
        [](const char* const* names, int count) { return strdup(count == 1 && std::string_view(names[0]) == "Clip" ? "<clip/>" : ""); });
    ASSERT_TRUE(drive::RunAction("ComponentCatalog") && catalogRefreshComponentCatalog());
    ASSERT_TRUE(Search("clip", "Clip"));
    // Neither Undo nor Redo is followed by a refresh call, so a new search alone has to show the
    // change.
    ASSERT_TRUE(drive::RunAction("Undo"));
    EXPECT_FALSE(Search("clip", "Clip")) << "it is gone";
    ASSERT_TRUE(drive::RunAction("Redo"));
    EXPECT_TRUE(Search("clip", "Clip"));
    ASSERT_TRUE(drive::Choose(catalog, "optMnuCollections", "Custom") && drive::SelectRows(catalog, table, {1}));
    // Selecting the row has started placing; that is ended before the export.
    das_sendmessage("INTERRUPT");
    drive::AnswerFile("Export", system / "clip.uel");
    ASSERT_TRUE(!drive::OpenPopup(catalog, table).empty() && drive::ChoosePopup("SubOptExport"));
    // Taken back before the import, so the <clip/> reported there must come from the package.
    diaNewComponentCatalogSetGetCatalogXmlDataCallback(nullptr);
    system.CloseModel();

    system.NewModel("other");
    // Static, because the lambda passed as a callback captures nothing and can still reach it;
    // cleared because it would outlive a repeated run of the test.
    static std::string told;
    told.clear();
    const auto import = [&] {
        return catalogImportUserConnections((system / "clip.uel").c_str(), (system / "other").c_str(),
                                            [](const char* key, const char* value) { told += std::string(key) + '=' + value + '\n'; });
    };
    ASSERT_EQ(import(), 1);
    EXPECT_TRUE(told.starts_with("ComponentName=Clip\nCatalogXmlData=<clip/>\nCatalogTxtData=-1000\tClip\t")) << told;
    // The new model starts without members, so the imported connection needs a frame of its own.
    Frame(0);
    const int row = Search("clip", "Clip");
    ASSERT_TRUE(row) << drive::Dump(catalog);
    ASSERT_TRUE(drive::SelectRows(catalog, table, {row}));
    Place(0);
    ASSERT_EQ(Db().Ids(DB_JOINT).size(), 1u);
    EXPECT_EQ(Plates(Db().Ids(DB_JOINT)[0]), plates);

    // Clip is already there, so the second import asks, and the answer is no. The result is 1 all
    // the same; only the unchanged revision shows that nothing was written.
    system.Answer("Replace custom component", 3);
    const uint64_t before = Db(model::store::DB_LIBRARY).Revision();
    EXPECT_EQ(import(), 1) << "nothing else was wanted";
    EXPECT_EQ(Db(model::store::DB_LIBRARY).Revision(), before) << "no";
}
