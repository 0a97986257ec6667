/*
 * Defines a table at run time, creates it under a number, fills it through a plain struct, and
 * takes it through a file and back. Table and index are fetched once by that number, and each step
 * builds on the rows left by the one before. At the end damaged copies of the same bytes must
 * leave the table as it was.
 */
#include "tables/lexo.h"

#include <gtest/gtest.h>

#include <cstring>

#include "fundora/file.h"
#include "support/folders.h"

namespace {

struct Device_s {
    char name[61];
    char plottype[11];
    int32_t orientation;
    char extension[11];
    int32_t pens[14];
};
// 61 + 11 = 72 puts orientation on a multiple of 4; extension ends at 87, one byte of padding puts
// pens at 88, and 14 * 4 more make 144. The widths in the definition have to fit this layout.
static_assert(sizeof(Device_s) == 144);

}  // namespace

TEST(Lexo, DefinedTablesAreWrittenAndReadAgain) {
    TableDefinition_s definition{
        "devices", {{"name", 3, 61}, {"plottype", 3, 11}, {"orientation", 0, 4}, {"extension", 3, 11}}, {{"command", {"name"}}}};
    for (int i = 1; i <= 14; i++) definition.fields.push_back({"pen" + std::to_string(i), 0, 4});
    ASSERT_TRUE(dbd_definevirtualtable(definition));
    EXPECT_FALSE(dbd_definevirtualtable(definition));
    EXPECT_FALSE(dbd_definevirtualtable({"wrong", {{"name", 3, 61}}, {{"command", {"missing"}}}}));
    EXPECT_FALSE(dbv::CreateVirtualTable("missing", 9216, 1, 1, 1));
    ASSERT_TRUE(dbv::CreateVirtualTable("devices", 9216, 1, 1, 1));
    EXPECT_FALSE(dbv::CreateVirtualTable("devices", 9216, 1, 1, 1));
    Table_t* table = dbd_gettable(9216);
    Index_t* index = dbd_getvirtualindexpointer(9216, "command");
    ASSERT_TRUE(table && index);

    Device_s device{};
    for (const auto& [name, pen] : {std::pair("Laser", 2), {"DWG", 4}, {"Plotter", 2}}) {
        std::strcpy(device.name, name);
        device.pens[13] = pen;
        EXPECT_EQ(dbf_insert(table, &device), 0);
    }
    const TemporaryFolder folder;
    const std::string path = folder / "plotdev.bin";
    ToolFile_c* file = tool_fopen(path, "wb");
    EXPECT_EQ(dbv_writetable(file, table), 0);
    EXPECT_TRUE(tool_fclose(&file));
    const std::string bytes = readFile(path);
    ASSERT_EQ(bytes.size(), 8 + 3 * sizeof device);

    const auto read = [&](const std::string& content, int mode) {
        writeFile(path, content);
        const ToolFilePtr input = tool_open(path, "rb");
        return dbv_readtableinmode(input.get(), table, mode);
    };
    // Emptied first, so that the row selected below can only come from the file.
    dbf_cleartable(table);
    EXPECT_EQ(read(bytes, 1), 0);
    std::strcpy(device.name, "Plotter");
    device.pens[13] = 0;
    EXPECT_EQ(dbf_select(index, &device), 0);
    EXPECT_EQ(device.pens[13], 2);
    EXPECT_EQ(read(bytes.substr(0, bytes.size() - 1), 1), -2) << "a file that was cut off adds nothing";
    // The first four bytes are the number of rows; with the low byte first these are 2147483647.
    EXPECT_EQ(read("\xff\xff\xff\x7f" + bytes.substr(4), 1), -2) << "a number of rows that the file can't hold";
    EXPECT_EQ(read(bytes.substr(0, 4) + "\x10" + bytes.substr(5), 1), -2);
    EXPECT_EQ(dbf_countrows(table), 3);
}
