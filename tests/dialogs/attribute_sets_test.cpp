/*
 * Saves and loads named sets of dialog values as files in the model's attributes folder. Much of
 * it is driven through the grid dialog, which the fixture opens in a fresh model; later tests walk
 * the tables of attribute dialogs and part dialogs instead. Writing, name lookup, privileges,
 * listeners and the check for files cut short are tried in turn, and the listeners and privileges
 * set by a test are taken back inside it.
 */
#include "dialogs/attributes/attribute_sets.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>

#include "base/attributes/attribute_lists.h"
#include "corpa/model/model.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/parts/part_attributes.h"
#include "dialogs/views/grid_dialogs.h"
#include "fenestra/dialogs.h"
#include "support/locked_folder.h"
#include "support/system.h"

namespace drive = fenestra::drive;
namespace fs = std::filesystem;

namespace {

constexpr const char* dialog = "dia_grid_dialog";

class AttributeSets : public testing::Test {
protected:
    AttributeSets() {
        system.NewModel();
        drive::RunAction("CreateGrid");
    }
    ~AttributeSets() override { diaCloseGridDialog(); }

    void SaveAs(const char* name, const char* labels) {
        EXPECT_TRUE(drive::Type(dialog, "dia_grid_xtext", labels) && drive::Type(dialog, "saveas_file", name));
        system.Press(dialog, "grid_save_as");
    }
    std::string LabelsOf(const char* name) {
        EXPECT_TRUE(drive::Choose(dialog, "get_menu", name)) << drive::Dump(dialog);
        system.Press(dialog, "grid_load");
        return drive::Text(dialog, "dia_grid_xtext");
    }
    std::string File(const std::string& name) const { return system / ("hall/attributes/" + name); }

    System system;
};

// Global, because the listeners are plain functions with nothing to carry a target.
std::string heard;
void onLoad(const char* name, const char* set, int result) {
    heard += std::string("load ") + name + ' ' + set + (result ? "; " : " failed; ");
}
void onSave(const char*, const char* set, int, int isSaveAs) { heard += std::string(isSaveAs ? "save as " : "save ") + set + "; "; }

}  // namespace

TEST_F(AttributeSets, AreSavedInTheModelAndLoadedByName) {
    SaveAs("wide", "W1 W2");
    EXPECT_EQ(drive::Text(dialog, "get_menu"), "wide");
    EXPECT_EQ(LabelsOf("standard"), "1 2 3 4 5 6");
    EXPECT_EQ(LabelsOf("wide"), "W1 W2");
    EXPECT_EQ(drive::Text(dialog, "saveas_file"), "wide");

    SaveAs("standard", "mine");
    // A new model has no standard of its own, so the labels come from the system again.
    system.NewModel("other");
    EXPECT_STREQ(diaGetGridDialogRecord()->xtext, "1 2 3 4 5 6");
    ASSERT_TRUE(system.OpenModel());
    EXPECT_STREQ(diaGetGridDialogRecord()->xtext, "mine") << "the model's standard comes before that of the system";
}

TEST_F(AttributeSets, NeverLeaveTheirFolder) {
    // Slashes in a name become underscores, so the two steps up turn into part of a file name.
    SaveAs("../../up", "U");
    EXPECT_TRUE(fs::exists(File(".._.._up.grd")));
    EXPECT_EQ(drive::Text(dialog, "get_menu"), ".._.._up");
    // The file really exists outside, so the zero below means the name is refused and not that
    // nothing was found.
    writeFile(system / "hall/outside.grd", "xtext \"outside\"\n");
    EXPECT_EQ(diaLoadAllAttributes(dialog, "../outside"), 0);
    EXPECT_EQ(diaFindAttributeFile(".grd", "../outside"), "");
}

TEST_F(AttributeSets, ThatCannotBeWrittenKeepTheOldFileAndAsk) {
    SaveAs("kept", "old");
    const LockedFolder locked(fs::path(File("kept.grd")).parent_path());
    ASSERT_TRUE(drive::Type(dialog, "dia_grid_xtext", "new"));
    system.Answer("kept.grd", 2);
    system.Press(dialog, "grid_save");
    for (const int answer : {1, 2}) {
        system.Answer("kept.grd", answer);
        // Answer 1 accepts the first failure and leads to a second question about the .more file;
        // answer 2 stops at the first.
        if (answer == 1) system.Answer("kept.grd.more", answer);
        EXPECT_EQ(diaSaveDialogAttributeSet(dialog, "kept"), answer == 1) << "Yes goes on as if it had been saved";
    }
    EXPECT_EQ(LabelsOf("kept"), "old");
}

TEST_F(AttributeSets, NamedStandardTakeAPrivilege) {
    // The denial goes by the beginning of the name, here with a capital: Standard_copy falls under
    // it and my_standard does not.
    writeFile(File("privileges.inp"), "SaveStandard * 0\n");
    model::Model_i::Get()->RefreshPrivileges();
    EXPECT_EQ(diaSaveDialogAttributeSet(dialog, "Standard_copy"), 0);
    EXPECT_EQ(diaSaveDialogAttributeSet(dialog, "my_standard"), 1);
    EXPECT_EQ(ListAttributeFilesToVector(".grd"), (grNames_t{"standard", "my_standard"}));
    fs::remove(File("privileges.inp"));
    // Read again after the file is gone, or the denial would last beyond this test.
    model::Model_i::Get()->RefreshPrivileges();
}

TEST_F(AttributeSets, AreToldToListenersAndServeDialogsOutsideTheTable) {
    diaRegisterLoadAllCallback(onLoad);
    diaRegisterSaveAllCallback(onSave);
    diaRegisterDialogLoadFunction("own", [](const char*, const char* set) -> int { return *set == 'a'; });
    SaveAs("a", "A");
    system.Press(dialog, "grid_save");
    for (const char* name : {dialog, "own", "nobody"}) diaLoadAllAttributes(name, "a");
    diaLoadAllAttributes(dialog, "missing");
    EXPECT_EQ(diaSaveDialogAttributeSet("nobody", "a"), 0);
    EXPECT_TRUE(diaUnregisterLoadAllCallback(onLoad) && diaUnregisterSaveAllCallback(onSave));
    // Comes after both listeners are off, so it adds nothing to the text compared below.
    diaLoadAllAttributes(dialog, "a");
    EXPECT_EQ(heard, "save as a; save a; load dia_grid_dialog a; load own a; load nobody a failed; load dia_grid_dialog missing failed; ");
    EXPECT_NE(system.TakeLog().find("Unknown dialog 'nobody'\n"), std::string::npos);
}

TEST_F(AttributeSets, AreWrittenAndReadByJustTheDialogsThatHaveRecords) {
    ASSERT_EQ(diaAttributeDialogs().size(), 75u);
    for (const dia_attr_dialog_t& row : diaAttributeDialogs()) {
        SCOPED_TRACE(row.dialog);
        const std::string set = row.dialog, file = File(set + row.extension);
        const bool hasRecord = row.Record();
        ASSERT_EQ(diaSaveDialogAttributeSet(row.dialog, set.c_str()), hasRecord);
        ASSERT_EQ(fs::exists(file), hasRecord);
        // Gives the load a file to find, so that it fails for want of a record.
        if (!hasRecord) writeFile(file, "");
        const bool isLoadedAlways = set != "dia_option_settings";  // options are only read into their open dialog
        EXPECT_EQ(diaLoadAllAttributes(row.dialog, set.c_str()), hasRecord && isLoadedAlways);
    }
}

TEST_F(AttributeSets, ThatWereCutOffOnTheirWayAreNamed) {
    constexpr char warning[] = "Damaged settings";
    const auto loadAs = [&](const dia_attr_dialog_t& row, const std::string& text) {
        const std::string file = "sent" + std::string(row.extension);
        writeFile(File(file), text);
        // Clears the warning of an earlier load, so that the text read below belongs to this one.
        dad_deletedialog(warning);
        diaLoadAllAttributes(row.dialog, "sent");
        return drive::Text(warning, "message_text").find(file) != std::string::npos;
    };
    int count = 0;
    for (const dia_attr_dialog_t& row : diaAttributeDialogs()) {
        SCOPED_TRACE(row.dialog);
        const bool isOwnKind = std::string_view(row.dialog) == "dia_option_settings";
        if (!row.Record() || isOwnKind || !diaSaveDialogAttributeSet(row.dialog, "sent")) continue;
        const std::string whole = readFile(File("sent" + std::string(row.extension)));
        // Marks the starts of the second line and the last one. For three lines of one letter
        // each, 6 bytes with their line ends, first is 2 and last is 4, so the part between them
        // is the middle line. Searching from size - 2 steps over the final line end.
        const size_t first = whole.find('\n') + 1, last = whole.rfind('\n', whole.size() - 2) + 1;
        EXPECT_FALSE(loadAs(row, whole));
        EXPECT_FALSE(loadAs(row, whole.substr(first, last - first))) << "as earlier versions wrote them";
        // Cut at a line end near the middle, so each line left is whole and what shows the damage
        // is the lost ending.
        EXPECT_TRUE(loadAs(row, whole.substr(0, whole.rfind('\n', whole.size() / 2) + 1)));
        EXPECT_TRUE(loadAs(row, ""));
        ++count;
    }
    // Guards against the skips above leaving the loop with hardly a dialog to try.
    EXPECT_GT(count, 50);
    dad_deletedialog(warning);
}

TEST_F(AttributeSets, NamedStandardLeaveNothingOfWhatAPartDialogHeldBefore) {
    const gr_resource_t layout = diaPartDialogLayout();
    for (dia_part_dialog_entry_t& part : dia_part_dialogs()) {
        SCOPED_TRACE(part.dialog);
        ASSERT_TRUE(diaSaveDialogAttributeSet(part.dialog, "fresh"));
        // Fills the values with letters that the standard set has to overwrite. A text field keeps
        // its last byte, so one of 16 bytes gets 15 letters. Switches and file names are left as
        // they were.
        for (const gr_resource_field_t& field : layout.fields)
            if (!field.name.ends_with("_enable") && !field.name.ends_with("File"))
                std::memset(reinterpret_cast<char*>(&part.values) + field.offset, 'A', field.size - (field.type == "str"));
        ASSERT_TRUE(diaLoadAllAttributes(part.dialog, "standard") && diaSaveDialogAttributeSet(part.dialog, "again"));
        const std::string ending = diaFindAttributeDialogEntry(part.dialog)->extension;
        expectSameFile(File("again" + ending), File("fresh" + ending));
    }
}
