#include "tables/lexo.h"

#include <gtest/gtest.h>

#include <cstring>

#include "fundora/file.h"
#include "support/folders.h"
#include "tables/memora.h"

namespace {

struct Device_s {
    char name[61];
    char plottype[11];
    int32_t orientation;
    char extension[11];
    int32_t pens[14];
};
static_assert(sizeof(Device_s) == 144);

std::string names(int number) {
    std::string text;
    for (const std::string& name : dbv::ColumnTexts(number, "name", "%s")) text += name + ' ';
    return text;
}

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
    dbf_cleartable(table);
    EXPECT_EQ(read(bytes, 1), 0);
    std::strcpy(device.name, "Plotter");
    device.pens[13] = 0;
    EXPECT_EQ(dbf_select(index, &device), 0);
    EXPECT_EQ(device.pens[13], 2);
    EXPECT_EQ(read(bytes.substr(0, bytes.size() - 1), 1), -2) << "a file that was cut off adds nothing";
    EXPECT_EQ(read("\xff\xff\xff\x7f" + bytes.substr(4), 1), -2) << "a number of rows that the file can't hold";
    EXPECT_EQ(read(bytes.substr(0, 4) + "\x10" + bytes.substr(5), 1), -2);
    EXPECT_EQ(names(9216), "Laser DWG Plotter ");

    EXPECT_EQ(dbv::ColumnTexts(9216, "pen14", "%5.1f"), (std::vector<std::string>{"  2.0", "  4.0"})) << "each value once";
    EXPECT_EQ(dbv::ColumnTexts(9216, "name", "<%-6.3s>", "pen14", "2"), (std::vector<std::string>{"<Las   >", "<Plo   >"}));
    EXPECT_EQ(dbv::ColumnTexts(1, "name", "%s").size(), 0u);
}

TEST(Lexo, OtherLibrariesShowTheirRowsByNumber) {
    struct Bolts_c : dbv::RowSource_i {
        size_t Count() override { return 2; }
        bool Select(size_t row) override {
            (size = 16 + 4 * static_cast<int>(row));
            return row < 2;
        }
        dbv::Value_t Get(std::string_view column) override {
            return column == "size" ? dbv::Value_t(size / 10.0) : dbv::Value_t("M" + std::to_string(size));
        }
        int size = 0;
    };
    EXPECT_TRUE(dbv::RegisterRows(9202, std::make_unique<Bolts_c>()));
    EXPECT_EQ(dbv::ColumnTexts(9202, "name", "%s", "size", "2"), std::vector<std::string>{"M20"});
    EXPECT_TRUE(dbv::RegisterRows(9202, nullptr));
    EXPECT_EQ(dbv::GetRows(9202), nullptr);
}
